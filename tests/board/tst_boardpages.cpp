#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainterbase.h>

#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>

using namespace BoardToolType;

namespace {

constexpr QSize Page(1280, 590);

const BoardToolPen Pen(FreeHand, 6, Qt::red, Solid);

} // namespace

// The board as the editor has it: pages that scroll, in a window of their shape.
class TestBoardPages : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void cleanup() { m_board.reset(); }

    void turns();
    void staysAtItsPlace();
    void countsWhatIsUsed();
    void deletesTheSelection();
    void knowsItsColor();

private:
    void drag(const QVector<QPoint> &path);
    void drawOn(double page);

    std::unique_ptr<KvoXPainter> m_board;
};

void TestBoardPages::init()
{
    m_board.reset(KvoXPainterBase::factoryNew(nullptr, Page.width(), Page.height(), 50, 0, true, 0));
    m_board->resize(Page);
    m_board->setBackgroundBrush(Qt::white);
    m_board->show();
    QVERIFY(QTest::qWaitForWindowActive(m_board.get()));
}

void TestBoardPages::drag(const QVector<QPoint> &path)
{
    QTest::mousePress(m_board->viewport(), Qt::LeftButton, {}, path.first());
    for (const QPoint &place : path) {
        QMouseEvent move(QEvent::MouseMove, place, Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(m_board->viewport(), &move);
    }
    QTest::mouseRelease(m_board->viewport(), Qt::LeftButton, {}, path.last());
}

void TestBoardPages::drawOn(double page)
{
    m_board->setBoardTool(Pen, 0, 0);
    m_board->gotoPage(page);
    drag({{100, 100}, {300, 120}, {500, 100}});
}

void TestBoardPages::turns()
{
    QSignalSpy turned(m_board.get(), &KvoXPainter::currentPageChanged);
    m_board->gotoPage(6);
    QCOMPARE(turned.takeFirst(), QVariantList({6.0}));
    m_board->nextPage();
    QCOMPARE(m_board->currentPage(), 7.0);
    m_board->gotoPage(7.5);
    QCOMPARE(m_board->currentPage(), 7.5);
    m_board->previousPage();
    QCOMPARE(m_board->currentPage(), 7.0);

    for (const double outside : {-1.0, 50.0, qQNaN()}) {
        m_board->gotoPage(outside);
        QCOMPARE(m_board->currentPage(), 7.0);
    }
    m_board->gotoPage(49);
    m_board->nextPage();
    QCOMPARE(m_board->currentPage(), 49.0);

    // By the wheel too, with a tool or without.
    for (const BoardToolBase &tool : {BoardToolBase(), BoardToolBase(Pen)}) {
        m_board->setBoardTool(tool, 0, 0);
        m_board->gotoPage(3);
        QWheelEvent wheel({640, 300}, m_board->mapToGlobal(QPoint(640, 300)), {}, {0, -120}, Qt::NoButton, {},
            Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(m_board->viewport(), &wheel);
        QVERIFY(m_board->currentPage() > 3 && m_board->currentPage() < 4);
    }
}

void TestBoardPages::staysAtItsPlace()
{
    m_board->gotoPage(30);
    QSignalSpy turned(m_board.get(), &KvoXPainter::currentPageChanged);
    for (int width = 400; width < 2000; width += 123) {
        m_board->resize(width, width * Page.height() / Page.width());
        QCOMPARE(m_board->currentPage(), 30.0);
        QCOMPARE(m_board->mapToScene(0, 0).y(), 30.0 * Page.height());
    }
    QVERIFY(turned.isEmpty());
}

void TestBoardPages::countsWhatIsUsed()
{
    QCOMPARE(m_board->pageCount(), 1);
    drawOn(29);
    QCOMPARE(m_board->pageCount(), 30);
    drag({{100, 588}, {300, 588}}); // at the very edge it is still that page
    QCOMPARE(m_board->pageCount(), 30);

    // No page that is used goes.
    m_board->setPageLimit(10);
    m_board->gotoPage(29);
    QCOMPARE(m_board->currentPage(), 29.0);
    m_board->gotoPage(30);
    QCOMPARE(m_board->currentPage(), 29.0);

    m_board->clearBoard();
    QCOMPARE(m_board->pageCount(), 1);
    m_board->setPageLimit(1);
    QCOMPARE(m_board->currentPage(), 0.0);
}

void TestBoardPages::deletesTheSelection()
{
    drawOn(4);
    drag({{100, 300}, {500, 300}});
    m_board->deleteSelection(); // with the pen there is none
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
    m_board->deleteSelection();
    QCOMPARE(int(m_board->snapshot().items.size()), 2);

    drag({{50, 250}, {600, 350}});
    m_board->deleteSelection();
    QCOMPARE(int(m_board->snapshot().items.size()), 1);
}

void TestBoardPages::knowsItsColor()
{
    QVERIFY(!m_board->isModified()); // the first one belongs to the set-up
    const int revision = m_board->revision();
    m_board->setBackgroundBrush(Qt::black);
    QVERIFY(m_board->isModified());
    QVERIFY(m_board->revision() != revision);
    QCOMPARE(m_board->snapshot().color, QColor(Qt::black));
}

QTEST_MAIN(TestBoardPages)
#include "tst_boardpages.moc"
