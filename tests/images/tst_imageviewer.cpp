/*
 * Drives a single viewer with direct calls and hand-made input events, and checks where the
 * picture then lies and which signals are sent. init() builds a new viewer for every test, so none
 * depends on what another left behind. Places are compared in pixels or, through placeIn(), as
 * parts of the viewer; the second form is also what setImageContainerGeometryWithRatio() takes, so
 * a place can be carried from one viewer to another of a different size.
 */
#include <KvoCommon/imageviewer.h>

#include <QPainter>
#include <QSignalSpy>
#include <QTest>
#include <QWheelEvent>

#include <limits>

namespace {

constexpr QSize Photo(1200, 800);

QPixmap photo(const QSize &size = Photo)
{
    QPixmap pixmap(size);
    pixmap.fill(Qt::white);
    return pixmap;
}

// The part of the viewer that the picture takes.
QRectF placeIn(const ImageViewer &viewer)
{
    const QPointF corner = viewer.getImageContainerPoint();
    const QSizeF size = viewer.getImageContainerSize();
    return {corner.x() / viewer.width(), corner.y() / viewer.height(), size.width() / viewer.width(),
        size.height() / viewer.height()};
}

bool isSame(const QRectF &one, const QRectF &other)
{
    // The tolerance is absolute, since an edge may lie at zero, where a relative one would accept
    // no difference.
    constexpr double Near = 1e-6;
    return qAbs(one.left() - other.left()) < Near && qAbs(one.top() - other.top()) < Near
        && qAbs(one.width() - other.width()) < Near && qAbs(one.height() - other.height()) < Near;
}

} // namespace

class TestImageViewer : public QObject
{
    Q_OBJECT

private slots:
    void init();

    void fitsAndStaysFitted();
    void keepsThinLinesWhenSmall();
    void showsTheSamePartInEverySize_data();
    void showsTheSamePartInEverySize();
    void zoomsWhereTheHandIs();
    void keepsThePictureInView();
    void isSilentAboutWhatTheProgramDoes();
    void refusesPlacesThatAreNone_data();
    void refusesPlacesThatAreNone();
    void turnsInQuarters();
    void obeysOnlyWhoMayOperate();

private:
    // Turns a corner and a size into the centre and size that the viewer expects: {0.1, 0.1, 3, 3}
    // becomes the centre (1.6, 1.6) with the size 3 x 3.
    void setPlace(const QRectF &place)
    {
        m_viewer->setImageContainerGeometryWithRatio(
            place.center().x(), place.center().y(), place.width(), place.height());
    }
    void turnWheel(const QPointF &place, int notches);

    std::unique_ptr<ImageViewer> m_viewer;
};

// Runs before each test and each data row. The tests count on these numbers: a viewer of 600 x
// 300, and a photo of 1200 x 800 in it.
void TestImageViewer::init()
{
    m_viewer = std::make_unique<ImageViewer>();
    m_viewer->resize(600, 300);
    m_viewer->setAuthority(true);
    m_viewer->setEnableZoom(true);
    m_viewer->loadPixmap(photo());
    m_viewer->show();
    QVERIFY(QTest::qWaitForWindowExposed(m_viewer.get()));
}

// One notch is 120 units, the usual step of a wheel, and a negative count turns the other way.
// sendEvent() returns after the viewer has handled the event, so callers may check at once.
void TestImageViewer::turnWheel(const QPointF &place, int notches)
{
    QWheelEvent event(place, m_viewer->mapToGlobal(place.toPoint()), {}, {0, 120 * notches}, {}, {},
        Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(m_viewer->viewport(), &event);
}

void TestImageViewer::fitsAndStaysFitted()
{
    // The tighter side decides: 600 / 1200 is 0.5 and 300 / 800 is 0.375, so the photo takes 450 x
    // 300 in the middle. At 300 x 300 the width is tighter, with 300 / 1200 = 0.25.
    QCOMPARE(m_viewer->getImageContainerSize(), QSizeF(450, 300));
    QCOMPARE(m_viewer->getImageContainerCenterPoint(), QPointF(300, 150));
    m_viewer->resize(300, 300);
    QCOMPARE(m_viewer->getImageContainerSize(), QSizeF(300, 200));
    QCOMPARE(m_viewer->getImageScale(), 0.25);

    m_viewer->adjustViewerToImageSize();
    QCOMPARE(m_viewer->getImageScale(), 1.0);
    // Loading fits again, although the scale was 1 just before: 300 / 40 = 7.5 gives 300 x 150.
    m_viewer->loadPixmap(photo({40, 20})); // a small one grows
    QCOMPARE(m_viewer->getImageContainerSize(), QSizeF(300, 150));
}

// At 110 / 1600 a line of 4 pixels is about 0.28 of a pixel high. Picking single source pixels
// would drop most of the lines, so this passes only if the viewer averages while it shrinks.
void TestImageViewer::keepsThinLinesWhenSmall()
{
    constexpr int Lines = 10;
    QPixmap paper(1600, 1600);
    paper.fill(Qt::white);
    QPainter painter(&paper);
    for (int line = 0; line < Lines; ++line)
        painter.fillRect(0, 83 + 157 * line, paper.width(), 4, Qt::black);
    painter.end();
    m_viewer->resize(110, 110);
    m_viewer->loadPixmap(paper);

    const QImage shown = m_viewer->grab().toImage();
    int seen = 0;
    for (int y = 1; y < shown.height(); ++y) {
        // Even a line that is split evenly over two rows darkens each to about 220, below the
        // limit of 235. Only the step from light to grey is counted, so such a line still counts
        // once.
        const auto isGrey = [&](int row) { return qGray(shown.pixel(shown.width() / 2, row)) < 235; };
        seen += isGrey(y) && !isGrey(y - 1);
    }
    QCOMPARE(seen, Lines);
}

void TestImageViewer::showsTheSamePartInEverySize_data()
{
    QTest::addColumn<int>("angle");
    QTest::addColumn<double>("scale");
    // A scale of 0 leaves the picture fitted and skips the dragging. The others lie above and
    // below the fitted scale.
    QTest::newRow("fitted") << 0 << 0.0;
    QTest::newRow("large") << 0 << 1.5;
    QTest::newRow("small") << 180 << 0.1;
    QTest::newRow("turned and large") << 90 << 2.0;
}

void TestImageViewer::showsTheSamePartInEverySize()
{
    QFETCH(int, angle);
    QFETCH(double, scale);
    m_viewer->setupImageAndPainter(angle);
    m_viewer->adjustImageToViewerSize();
    if (scale > 0) {
        m_viewer->setImageScale(scale);
        QTest::mousePress(m_viewer->viewport(), Qt::LeftButton, {}, {100, 100});
        // The move is built by hand to name the left button as held, which makes it part of a
        // drag.
        QMouseEvent move(QEvent::MouseMove, QPointF(180, 130), Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(m_viewer->viewport(), &move);
        QTest::mouseRelease(m_viewer->viewport(), Qt::LeftButton, {}, {180, 130});
    }

    // All the viewers here are twice as wide as high, so the same parts can hold on both axes. The
    // place is set before the viewer is shown, and must outlast the showing and the resizing.
    ImageViewer other;
    other.resize(1400, 700);
    other.loadPixmap(photo());
    other.setupImageAndPainter(m_viewer->getImageRotate());
    const QRectF place = placeIn(*m_viewer);
    other.setImageContainerGeometryWithRatio(
        place.center().x(), place.center().y(), place.width(), place.height());
    other.show();
    QVERIFY(isSame(placeIn(other), place));
    other.resize(200, 100);
    QVERIFY(isSame(placeIn(other), place));
    m_viewer->resize(1000, 500);
    QVERIFY(isSame(placeIn(*m_viewer), place));
}

void TestImageViewer::zoomsWhereTheHandIs()
{
    m_viewer->setImageScale(1);
    const QPointF hand(150, 200);
    // The point of the picture under the hand, as a part of the picture. With the photo centred at
    // scale 1 its corner is at (-300, -250), so the hand is at (450 / 1200, 450 / 800).
    const auto partAtHand = [&] {
        const QPointF distance = hand - m_viewer->getImageContainerPoint();
        return QPointF(distance.x() / m_viewer->getImageContainerSize().width(),
            distance.y() / m_viewer->getImageContainerSize().height());
    };
    const QPointF before = partAtHand();
    turnWheel(hand, 3);
    QVERIFY(m_viewer->getImageScale() > 1.5);
    QVERIFY((partAtHand() - before).manhattanLength() < 1e-6);

    // Far more notches than either limit needs: at each end the matching zoom must be reported as
    // disabled, and the scale must stay above zero.
    turnWheel(hand, 100);
    QVERIFY(!m_viewer->getZoominEnableState());
    turnWheel(hand, -200);
    QVERIFY(!m_viewer->getZoomoutEnableState());
    QVERIFY(m_viewer->getImageScale() > 0);
}

void TestImageViewer::keepsThePictureInView()
{
    m_viewer->setImageScale(1);
    QTest::mousePress(m_viewer->viewport(), Qt::LeftButton, {}, {100, 100});
    QMouseEvent move(QEvent::MouseMove, QPointF(5000, -5000), Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(m_viewer->viewport(), &move);
    // The drag goes far beyond both edges. The photo stops with its left edge at 0 and its bottom
    // edge on the viewer's, so its top is at 300 - 800 = -500.
    QCOMPARE(m_viewer->getImageContainerPoint(), QPointF(0, 300 - 800));
}

void TestImageViewer::isSilentAboutWhatTheProgramDoes()
{
    QSignalSpy sizes(m_viewer.get(), &ImageViewer::imageSizeChange);
    QSignalSpy places(m_viewer.get(), &ImageViewer::imagePositionChange);
    m_viewer->adjustViewerToImageSize();
    m_viewer->adjustImageToViewerSize();
    m_viewer->setImageContainerGeometry({-10, -10, 900, 600});
    setPlace({0.1, 0.1, 3, 3});
    m_viewer->rotateImage(false);
    m_viewer->resize(700, 300);
    QTest::qWait(60); // longer than places are held back
    QCOMPARE(sizes.size() + places.size(), 0);

    // A zoom by the user's command is reported, which also proves that the spies above were able
    // to hear something.
    m_viewer->zoominImage();
    QCOMPARE(sizes.size(), 1);
}

void TestImageViewer::refusesPlacesThatAreNone_data()
{
    constexpr double Inf = std::numeric_limits<double>::infinity();
    constexpr double NaN = std::numeric_limits<double>::quiet_NaN();
    QTest::addColumn<QVector<double>>("place");
    // The numbers are the centre's x and y, then width and height, as parts of the viewer.
    QTest::newRow("no number") << QVector<double>{0.5, NaN, 1, 1};
    QTest::newRow("far away") << QVector<double>{-Inf, 0.5, 1, 1};
    QTest::newRow("endless") << QVector<double>{0.5, 0.5, Inf, 1};
    // This one is finite, so a check for infinity and NaN alone would let it through.
    QTest::newRow("too large") << QVector<double>{0.5, 0.5, 1e300, 1e300};
    QTest::newRow("nothing") << QVector<double>{0.5, 0.5, 0, 0};
    QTest::newRow("less than nothing") << QVector<double>{0.5, 0.5, -1, -1};
}

void TestImageViewer::refusesPlacesThatAreNone()
{
    QFETCH(QVector<double>, place);
    m_viewer->setImageScale(1);
    const QRectF before = placeIn(*m_viewer);
    m_viewer->setImageContainerGeometryWithRatio(place[0], place[1], place[2], place[3]);
    // A refused place must leave the old one as it was, not fall back to the fitted one.
    QCOMPARE(placeIn(*m_viewer), before);
}

void TestImageViewer::turnsInQuarters()
{
    for (const int angle : {90, 180, 270, 0}) {
        m_viewer->rotateImage(false);
        QCOMPARE(m_viewer->getImageRotate(), angle);
    }
    m_viewer->rotateImage(true);
    QCOMPARE(m_viewer->getImageRotate(), 270);
    // On its side the photo is 800 x 1200, and the height is tighter: 300 / 1200 = 0.25 gives 200
    // x 300.
    const QSizeF size = m_viewer->getImageContainerSize();
    QCOMPARE(size.height(), 300.0);
    QCOMPARE(size.width(), 200.0);

    // The viewer stands at 270 before the first of these, so a result of 0 shows that a wrong
    // angle resets the turn and isn't just ignored. The extreme values would overflow in careless
    // arithmetic.
    for (const int angle : {45, -1, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()}) {
        m_viewer->setupImageAndPainter(angle);
        QCOMPARE(m_viewer->getImageRotate(), 0);
    }
}

void TestImageViewer::obeysOnlyWhoMayOperate()
{
    // At scale 1 the photo is larger than the viewer, so without the lock both the wheel and the
    // drag would have room to change its place.
    m_viewer->setImageScale(1);
    m_viewer->setAuthority(false);
    const QRectF before = placeIn(*m_viewer);
    turnWheel({100, 100}, 1);
    QTest::mousePress(m_viewer->viewport(), Qt::LeftButton, {}, {100, 100});
    QMouseEvent move(QEvent::MouseMove, QPointF(150, 150), Qt::LeftButton, Qt::LeftButton, {});
    QCoreApplication::sendEvent(m_viewer->viewport(), &move);
    QCOMPARE(placeIn(*m_viewer), before);
}

QTEST_MAIN(TestImageViewer)
#include "tst_imageviewer.moc"
