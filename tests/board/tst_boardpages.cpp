/*
 * Drives a board widget with simulated mouse, wheel, key and input-method events and checks it by
 * its page number, its snapshot and its grabbed pixels. A fresh board is made before a test and
 * destroyed after it, while the folder and the cloud stay from test to test. The program has a
 * second role: started with "show" and two paths, it opens a board file in a process of its own
 * and saves pictures of two pages, which the test that started it compares with its own. Loading
 * ends with a signal, so a spy is set up before the call.
 */
#include <support/fulldisk.h>
#include <support/testcloud.h>

#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainterbase.h>

#include <QPdfDocument>
#include <QProcess>
#include <QSignalSpy>
#include <QtConcurrent>
#include <QTemporaryDir>
#include <QTest>

using namespace BoardToolType;

namespace {

// newBoard() gives the window this size too, so a pixel of the viewport is one unit of the board
// and the numbers in the tests serve as both. Page n begins at n * 590: page 2 at 1180.
constexpr QSize Page(1280, 590);

const BoardToolPen Pen(FreeHand, 6, Qt::red, Solid);

// The caller owns the board. The background is set here, before a test begins, and knowsItsColor()
// relies on this not counting as a change. The 50 is the number of pages: turns() finds page 49
// the last one.
std::unique_ptr<KvoXPainter> newBoard()
{
    std::unique_ptr<KvoXPainter> board(
        KvoXPainterBase::factoryNew(nullptr, Page.width(), Page.height(), 50, 0, true, 0));
    board->resize(Page);
    board->setBackgroundBrush(Qt::white);
    board->show();
    // This also runs in show(), outside any test, where a failed check could not be reported. So
    // the whole process ends instead.
    if (!QTest::qWaitForWindowActive(board.get()))
        qFatal("No board appears");
    return board;
}

// How the board looks there, once its pictures have come. On a busy machine those who decode them may rest
// for a while.
QImage seen(KvoXPainter &board, double page)
{
    // Eight equal grabs in a row, 30 ms apart, so the board has to rest for about a quarter of a
    // second before its picture counts.
    constexpr int Still = 8;
    // The board stays on this page afterwards, so what a test draws after seen() lands there.
    board.gotoPage(page);
    QImage image = board.grab().toImage();
    for (int still = 0; still < Still;) {
        QTest::qWait(30);
        const QImage next = board.grab().toImage();
        // Any change starts the count again: a picture that appears after five equal grabs sets it
        // back to 0, and eight more are needed.
        still = next == image ? still + 1 : 0;
        image = next;
    }
    return image;
}

// What another process does: it opens a board file and keeps pictures of two pages.
int show(const QString &file, const QString &picture)
{
    const std::unique_ptr<KvoXPainter> board = newBoard();
    QSignalSpy loaded(board.get(), &KvoXPainter::loadEdbFinished);
    board->loadEdbFile(file);
    // The result becomes the exit code that looksTheSameElsewhere() waits for. A load that fails
    // or takes too long, or a picture that can't be written, gives 1, and the steps after it are
    // skipped.
    return loaded.wait(Patience) && seen(*board, 0).save(picture + "0.png")
            && seen(*board, 29).save(picture + "29.png")
        ? 0
        : 1;
}

} // namespace

// The board as the editor has it: pages that scroll, in a window of their shape.
class TestBoardPages : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    // Runs before each row of a test with data as well, so no row sees what another one has drawn.
    void init() { m_board = newBoard(); }
    void cleanup() { m_board.reset(); }

    void turns();
    void staysAtItsPlace();
    void countsWhatIsUsed();
    void textsStayOnTheirPage();
    void deletesTheSelection();
    void isKeptUnderTheHand();
    void knowsItsColor();
    void takesPictures();
    void putsPicturesBesideWriting();
    void treatsPicturesAsItems();
    void cutsAPieceOfTheScreen_data();
    void cutsAPieceOfTheScreen();
    void looksTheSameElsewhere();
    void savesSmallerPictures_data();
    void savesSmallerPictures();
    void staysWhenLoadingFails_data();
    void staysWhenLoadingFails();
    void loadsFromTheCloud();
    void takesOtherPages();
    void failsToWrite();

private:
    QString photo(const QSize &size, const char *format = "jpg");
    void insert(const QStringList &files);
    void drag(const QVector<QPoint> &path);
    void drawOn(double page);

    TestCloud m_cloud;
    // Shared by all tests of a run. Names must differ where contents do, or one test would
    // overwrite what another still needs.
    QTemporaryDir m_folder;
    std::unique_ptr<KvoXPainter> m_board;
};

void TestBoardPages::initTestCase()
{
    // User 7 matters in loadsFromTheCloud(), where a board owned by 7 may be saved in its place
    // and one owned by 8 may not.
    KvoEngine::CoreEngine::instance()->signIn({7, "Teacher", {}});
}

// A picture of many colors, so that every place of it can be told.
QString TestBoardPages::photo(const QSize &size, const char *format)
{
    // Red grows to the right, green grows downwards, and blue changes between 0 and 200 in squares
    // of 50 pixels. In a picture of 300 x 200 the pixel at (150, 100) is (127, 127, 200), as 3 + 2
    // is odd.
    QImage image(size, QImage::Format_RGB32);
    for (int y = 0; y < size.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < size.width(); ++x)
            line[x] = qRgb(255 * x / size.width(), 255 * y / size.height(), (x / 50 + y / 50) % 2 * 200);
    }
    // The name holds the width alone: 300 x 200 becomes "300.jpg". Asking twice for one size
    // writes the same file again, but two heights with one width would replace each other.
    const QString path = m_folder.filePath(QString("%1.%2").arg(size.width()).arg(format));
    return image.save(path, format, 90) ? path : QString();
}

// The sizes are left empty, so the board has to find them out from the files. A failed check in
// here leaves this helper and not the test that called it, though the test then counts as failed.
void TestBoardPages::insert(const QStringList &files)
{
    std::vector<std::pair<QString, QSize>> list;
    for (const QString &file : files)
        list.push_back({file, {}});
    const int before = int(m_board->snapshot().items.size());
    m_board->insertImages(list);
    QVERIFY(m_board->isModified() && m_board->hasImage());
    QCOMPARE(int(m_board->snapshot().items.size()), before + files.size());
}

// The path needs at least one point. With exactly one it is a tap: a press, a move on the spot and
// a release. The moves are built by hand so that they carry the pressed left button.
void TestBoardPages::drag(const QVector<QPoint> &path)
{
    QTest::mousePress(m_board->viewport(), Qt::LeftButton, {}, path.first());
    for (const QPoint &place : path) {
        QMouseEvent move(QEvent::MouseMove, place, Qt::LeftButton, Qt::LeftButton, {});
        QCoreApplication::sendEvent(m_board->viewport(), &move);
    }
    QTest::mouseRelease(m_board->viewport(), Qt::LeftButton, {}, path.last());
}

// Leaves the pen chosen and the page in view. Tests rely on both when they call drag() next
// without choosing anything.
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
    // Pages may be shown in part. From 7.5 the previous page is 7, the one that has begun above,
    // and not 6.5.
    m_board->gotoPage(7.5);
    QCOMPARE(m_board->currentPage(), 7.5);
    m_board->previousPage();
    QCOMPARE(m_board->currentPage(), 7.0);

    // Pages that don't exist are ignored rather than replaced by the nearest one, which would give
    // 0 and 49. NaN is tried too because it compares false with every number and so slips through
    // a simple check of the range.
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
        // One notch of an ordinary wheel, 120 units downwards. It has to scroll by less than a
        // page.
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
        // The height is rounded down, so the window hasn't quite the shape of a page: 400 * 590 /
        // 1280 gives 184 and not 184.375. The page must stay exactly 30 all the same.
        m_board->resize(width, width * Page.height() / Page.width());
        QCOMPARE(m_board->currentPage(), 30.0);
        // The scene keeps its units whatever the width of the window, so the top of page 30 is at
        // 17700 in all sizes.
        QCOMPARE(m_board->mapToScene(0, 0).y(), 30.0 * Page.height());
    }
    QVERIFY(turned.isEmpty());
}

void TestBoardPages::countsWhatIsUsed()
{
    QCOMPARE(m_board->pageCount(), 1);
    // Pages count from 0, so a line on page 29 makes 30 of them, however empty those before it
    // are.
    drawOn(29);
    QCOMPARE(m_board->pageCount(), 30);
    // With a pen of 6 the ink at 588 reaches to about 591, beyond the end of the page at 590. It
    // must not count as use of the next page.
    drag({{100, 588}, {300, 588}}); // at the very edge it is still that page
    QCOMPARE(m_board->pageCount(), 30);

    // No page that is used goes.
    m_board->setPageLimit(10);
    // The limit is 10 by now, but the line on page 29 keeps the pages up to it within reach. Page
    // 30 is beyond them and is ignored.
    m_board->gotoPage(29);
    QCOMPARE(m_board->currentPage(), 29.0);
    m_board->gotoPage(30);
    QCOMPARE(m_board->currentPage(), 29.0);

    m_board->clearBoard();
    QCOMPARE(m_board->pageCount(), 1);
    // With nothing drawn the limit holds again, and page 0 is the only one left to show.
    m_board->setPageLimit(1);
    QCOMPARE(m_board->currentPage(), 0.0);
}

void TestBoardPages::textsStayOnTheirPage()
{
    m_board->gotoPage(1);
    m_board->setBoardTool(BoardToolText(24, Qt::black), 0, 0);
    // Near the upper edge and 10 pixels above the lower one, where three lines of text find no
    // room below the click and the text has to move up.
    for (const int y : {10, m_board->viewport()->height() - 10}) {
        drag({{100, y}});
        QTest::keyClicks(m_board.get(), "Sun\rRain\rSnow");
        m_board->beginBoardSwitch();
        // Items are ordered by their id and the newest comes last, which is why the tests read
        // rbegin() for what was just made.
        const QRectF text = m_board->snapshot().items.rbegin()->second.bounds;
        // Dividing the middle by the height of a page and cutting off the fraction gives its page:
        // 885 / 590 is 1.5, so page 1. The next check keeps the lower edge above 1180, where page
        // 2 begins.
        QCOMPARE(int(text.center().y() / m_board->boardHeight()), 1);
        QVERIFY(text.bottom() <= 2 * m_board->boardHeight());
    }
}

void TestBoardPages::deletesTheSelection()
{
    drawOn(4);
    drag({{100, 300}, {500, 300}});
    m_board->deleteSelection(); // with the pen there is none
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
    // Now the right tool is chosen, but nothing is selected yet, so both lines stay.
    m_board->deleteSelection();
    QCOMPARE(int(m_board->snapshot().items.size()), 2);

    // The frame spans heights 250 to 350. It holds the line at 300 and misses the one between 100
    // and 120, which is left.
    drag({{50, 250}, {600, 350}});
    m_board->deleteSelection();
    QCOMPARE(int(m_board->snapshot().items.size()), 1);
}

// The editor keeps the board from time to time, whatever its user is doing.
void TestBoardPages::isKeptUnderTheHand()
{
    QWidget *page = m_board->viewport();
    const auto dragMeanwhile = [&](const QPoint &from, const QPoint &to) {
        const auto moveTo = [page](const QPoint &place) {
            QMouseEvent move(QEvent::MouseMove, place, Qt::LeftButton, Qt::LeftButton, {});
            QCoreApplication::sendEvent(page, &move);
        };
        QTest::mousePress(page, Qt::LeftButton, {}, from);
        moveTo((from + to) / 2);
        // The result is dropped on purpose. Taking a snapshot must neither end nor split what the
        // mouse is doing between its two moves.
        m_board->snapshot();
        moveTo(to);
        QTest::mouseRelease(page, Qt::LeftButton, {}, to);
    };
    m_board->setBoardTool(BoardToolPen(Rectangle, 6, Qt::red, Solid), 0, 0);
    dragMeanwhile({100, 100}, {300, 200});
    QCOMPARE(int(m_board->snapshot().items.size()), 1);
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
    drag({{50, 50}, {350, 250}});
    dragMeanwhile({200, 150}, {300, 250});
    // The rectangle from (100, 100) to (300, 200) has its middle at (200, 150). Dragged by (100,
    // 100) it comes to (300, 250), so the half way before the snapshot wasn't counted twice or
    // lost.
    QCOMPARE(m_board->snapshot().items.begin()->second.bounds.center(), QPointF(300, 250));

    const auto text = [this] { return m_board->snapshot().items.rbegin()->second.text; };
    m_board->setBoardTool(BoardToolText(24, Qt::black), 0, 0);
    QTest::mouseClick(page, Qt::LeftButton, {}, {600, 300});
    // Taken while the text is still empty. It must stay open, or the keys that follow would write
    // nothing.
    m_board->snapshot();
    QTest::keyClicks(m_board.get(), "Fog");
    QCOMPARE(text(), QString("Fog"));
    QTest::keyClick(m_board.get(), Qt::Key_A, Qt::ControlModifier);
    // The selection has to outlast the snapshot as well: the next letters replace "Fog", where a
    // lost selection would give "FogRain".
    m_board->snapshot();
    QTest::keyClicks(m_board.get(), "Rain");
    QCOMPARE(text(), QString("Rain"));
    QTest::keyClick(m_board.get(), Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(m_board.get(), Qt::Key_Delete);
    QCOMPARE(text(), QString());
    QTest::keyClicks(m_board.get(), "Snow");
    QCOMPARE(text(), QString("Snow"));

    // An input method still shows what it makes of the keys as he clicks elsewhere.
    QInputMethodEvent composing("ing", {});
    QCoreApplication::sendEvent(m_board.get(), &composing);
    // The click ends the text, and the letters still being composed have to be taken into it:
    // "Snow" and "ing".
    QTest::mouseClick(page, Qt::LeftButton, {}, {900, 300});
    QCOMPARE(text(), QString("Snowing"));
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

void TestBoardPages::takesPictures()
{
    m_board->gotoPage(2);
    // Gives the place within page 2 by taking off the height of the two pages above. The number
    // counts the items in the order in which they were inserted.
    const auto placeOf = [this](int number) {
        const std::map<BoardId, BoardItem> items = m_board->snapshot().items;
        return std::next(items.begin(), number)->second.bounds.translated(0, -2 * Page.height());
    };
    insert({photo({300, 200})});
    // (1280 - 300) / 2 is 490 and (590 - 200) / 2 is 195.
    QCOMPARE(placeOf(0), QRectF(490, 195, 300, 200)); // in the middle, not enlarged
    insert({photo({3000, 1000})});
    // Too wide for the page, so it is made smaller until its width fits.
    QCOMPARE(placeOf(1).width(), 1280.0);

    insert({photo({3000, 1000}), photo({300, 200}), photo({1000, 2000})});
    // Items 0 and 1 come from the calls above and may lie over one another. The three that were
    // inserted together must share the page without touching.
    for (int a = 2; a < 5; ++a) {
        QVERIFY(QRectF(QPointF(), Page).contains(placeOf(a)));
        for (int b = 2; b < a; ++b)
            QVERIFY(!placeOf(a).intersects(placeOf(b)));
    }
    QCOMPARE(m_board->pageCount(), 3);

    // Once however often it shows.
    const BoardSnapshot board = m_board->snapshot();
    // Five items, but three different files: those of 300 x 200 and 3000 x 1000 were inserted
    // twice and have to share their picture.
    std::set<BoardPicturePointer> pictures;
    for (const auto &[id, item] : board.items)
        pictures.insert(item.picture);
    QCOMPARE(int(pictures.size()), 3);

    // A file that is missing and one that is no picture, namely this program, are both left out.
    // insert() can't be used, since it expects the number of items to grow.
    m_board->insertImages(
        {{m_folder.filePath("none.jpg"), {}}, {QCoreApplication::applicationFilePath(), {}}});
    QCOMPARE(int(m_board->snapshot().items.size()), 5);
    m_board->clearBoard();
    QVERIFY(!m_board->hasImage());
}

void TestBoardPages::putsPicturesBesideWriting()
{
    drawOn(0);
    insert({photo({2000, 1500})});
    const std::map<BoardId, BoardItem> items = m_board->snapshot().items;
    QVERIFY(items.rbegin()->second.isPicture());
    const QRectF line = items.begin()->second.bounds;
    QVERIFY(!items.rbegin()->second.bounds.intersects(line));

    // A drag moves the picture also when it has come to lie over writing.
    const auto left = [this] { return m_board->snapshot().items.rbegin()->second.bounds.left(); };
    const double before = left();
    // Changing to the pen and back before either drag makes the second one take hold of the
    // picture anew, where it lies after the first. Together they move it 240 to the left.
    for (const int distance : {200, 40}) {
        m_board->setBoardTool(Pen, 0, 0);
        m_board->setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
        drag({{800, 300}, {800 - distance, 300}});
    }
    QVERIFY(m_board->snapshot().items.rbegin()->second.bounds.intersects(line));
    QCOMPARE(left(), before - 240);
}

void TestBoardPages::treatsPicturesAsItems()
{
    insert({photo({300, 200})});
    m_board->setBoardTool(Pen, 0, 0);
    drag({{600, 300}, {680, 300}});
    // The line runs from 600 to 680 at height 300, within the picture that spans 490 to 790.
    // seen() waits until the picture is decoded, or this pixel would be red even if the picture
    // hid the line later.
    QCOMPARE(seen(*m_board, 0).pixelColor(640, 300), QColor(Qt::red)); // on top of it

    const auto picture = [this] { return m_board->snapshot().items.begin()->second.bounds; };
    const QRectF place = picture();
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
    drag({{580, 260}, {700, 340}}); // a frame around the line
    QCOMPARE(m_board->keyBlockCount(), 1);
    QCOMPARE(picture(), place);
    drag({{520, 250}}); // only this selects the picture below it
    // There and back again: after 20 to the right the place differs, after 20 to the left it is
    // the old one. The start at (520, 250) lies on the picture both times.
    for (const int distance : {20, -20}) {
        drag({{520, 250}, {520 + distance, 250}});
        QCOMPARE(picture() == place, distance < 0);
    }

    const auto count = [this] { return int(m_board->snapshot().items.size()); };
    m_board->setBoardTool(BoardToolEraser(Medium), 0, 0);
    drag({{500, 300}, {780, 300}});
    QCOMPARE(count(), 1); // the line, not the picture below it

    m_board->setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
    drag({{640, 250}, {740, 350}});
    // The drag moved it by (100, 100) from (490, 195).
    QCOMPARE(picture(), QRectF(590, 295, 300, 200));
    m_board->setBoardTool(BoardToolEraser(WholeStroke), 0, 0);
    // The eraser starts at 500, left of the picture that now begins at 590, and passes over it.
    // Only a touch that begins on the picture takes it away, as the next one at (700, 400) does.
    drag({{500, 300}, {700, 300}}); // begins beside it
    QCOMPARE(count(), 1);
    drag({{700, 400}});
    QCOMPARE(count(), 0);
}

void TestBoardPages::cutsAPieceOfTheScreen_data()
{
    QTest::addColumn<QString>("end");
    for (const char *end : {"frame", "escape", "close"})
        QTest::newRow(end) << QString(end);
}

void TestBoardPages::cutsAPieceOfTheScreen()
{
    QFETCH(QString, end);
    // A color of its own, by which the piece that was cut out can be recognized at the end.
    m_board->setBackgroundBrush(Qt::green);
    QSignalSpy finished(m_board.get(), &KvoXPainter::cutPictureFinished);
    QSignalSpy canceled(m_board.get(), &KvoXPainter::cutPictureCanceled);
    m_board->startScreenshot(false);
    m_board->startScreenshot(false); // one at a time
    // Gives the window in which the piece is chosen, or null as long as the board itself is the
    // modal one or the window isn't active.
    const auto picker = [this] {
        QWidget *window = QApplication::activeModalWidget();
        return window != m_board.get() && QTest::qWaitForWindowActive(window) ? window : nullptr;
    };
    QTRY_VERIFY(QApplication::activeModalWidget());
    QVERIFY(picker());

    if (end == "escape")
        QTest::keyClick(picker(), Qt::Key_Escape);
    if (end == "close")
        picker()->close();
    if (end == "frame") {
        QTest::mouseClick(picker(), Qt::LeftButton, {}, {5, 5}); // isn't meant yet
        const QPoint corner = m_board->mapToGlobal({100, 100});
        QTest::mousePress(picker(), Qt::LeftButton, {}, corner);
        // Both corners belong to the frame, so an offset of (99, 49) makes a piece of 100 x 50.
        QTest::mouseRelease(picker(), Qt::LeftButton, {}, corner + QPoint(99, 49));
    }
    QTRY_VERIFY(!QApplication::activeModalWidget());
    // Exactly one signal comes in all three cases, although startScreenshot() was called twice.
    QCOMPARE(finished.size(), end == "frame" ? 1 : 0);
    QCOMPARE(canceled.size(), end == "frame" ? 0 : 1);

    const std::map<BoardId, BoardItem> items = m_board->snapshot().items;
    QCOMPARE(int(items.size()), finished.size());
    if (items.empty())
        return;
    const BoardPicturePointer picture = items.begin()->second.picture;
    QCOMPARE(picture->size(), QSize(100, 50));
    QCOMPARE(picture->decoded(picture->size()).pixelColor(50, 25), QColor(Qt::green));
}

void TestBoardPages::looksTheSameElsewhere()
{
    m_board->setBackgroundBrush(QColor("#252525"));
    drawOn(0);
    insert({photo({4000, 3000}), photo({1500, 2000})});
    drawOn(29);
    // A picture that comes from memory, so no file on the disk stands behind it.
    m_board->insertPixmap(m_board->grab({200, 50, 400, 200}), true, {}, true);
    const QImage first = seen(*m_board, 0);
    const QImage last = seen(*m_board, 29);

    const QString path = m_folder.filePath("board");
    QVERIFY(m_board->saveEdb(path + ".edb", 0));
    // Writing a file this way doesn't count as saving the board: it stays modified.
    QVERIFY(m_board->isModified());
    // Starts this same program in its second role. A new process shares nothing with this one but
    // the file, so whatever the file lacks would be missing in its pictures.
    QCOMPARE(QProcess::execute(QCoreApplication::applicationFilePath(), {"show", path + ".edb", path}), 0);
    QCOMPARE(QImage(path + "0.png").convertToFormat(first.format()), first);
    QCOMPARE(QImage(path + "29.png").convertToFormat(last.format()), last);

    // Shrinks both to 32 x 16 and allows no byte to differ by 12 or more, as another way of
    // painting changes the edges a little. A row is 128 bytes without padding, so the pixels can
    // be read in one run.
    const auto looksLike = [](const QImage &page, const QImage &board) {
        const QImage small
            = page.convertToFormat(QImage::Format_RGB32).scaled(32, 16, {}, Qt::SmoothTransformation);
        const QImage expected
            = board.convertToFormat(QImage::Format_RGB32).scaled(32, 16, {}, Qt::SmoothTransformation);
        int most = 0;
        for (int i = 0; i < 32 * 16 * 4; ++i)
            most = qMax(most, qAbs(small.constBits()[i] - expected.constBits()[i]));
        return most < 12;
    };
    QVERIFY(m_board->savePng(path + ".png", QColor("#252525"), {}));
    const QImage png(path + ".png");
    // All pages stand below one another in one image, 17700 pixels high. The last one begins at
    // 17110.
    QCOMPARE(png.size(), QSize(Page.width(), 30 * Page.height()));
    QVERIFY(looksLike(png.copy(QRect(QPoint(), Page)), first));
    QVERIFY(looksLike(png.copy(QRect(QPoint(0, 29 * Page.height()), Page)), last));

    // In the background of a small computer.
    QThreadPool *threads = QThreadPool::globalInstance();
    // With one thread in the pool, which toImage() itself occupies, it would wait forever for any
    // help it asked of the same pool.
    threads->setMaxThreadCount(1);
    // The snapshot is taken here, in the thread of the widget. The other thread gets just this
    // copy and doesn't touch the board.
    const QFuture<QImage> shared
        = QtConcurrent::run([board = m_board->snapshot()] { return board.toImage("#252525", Page.width()); });
    QTRY_VERIFY(shared.isFinished());
    threads->setMaxThreadCount(QThread::idealThreadCount());
    QCOMPARE(shared.result().convertToFormat(png.format()), png);

    QVERIFY(m_board->savePdf(path + ".pdf", QColor("#252525")));
    QPdfDocument pdf;
    QCOMPARE(pdf.load(path + ".pdf"), QPdfDocument::NoError);
    QCOMPARE(pdf.pageCount(), 30);
    QVERIFY(looksLike(pdf.render(0, Page), first));
    QVERIFY(looksLike(pdf.render(29, Page), last));
}

void TestBoardPages::savesSmallerPictures_data()
{
    QTest::addColumn<int>("mode");
    QTest::addColumn<QSize>("size");
    QTest::newRow("as it came") << 0 << QSize(4000, 3000);
    // At the height of the page, 590, the picture is about 786.7 wide. Twice that is 1573 x 1180,
    // and three times is 2360 x 1770.
    QTest::newRow("as it shows") << 1 << QSize(1573, 1180);
    QTest::newRow("half as much again") << 2 << QSize(2360, 1770);
}

void TestBoardPages::savesSmallerPictures()
{
    QFETCH(int, mode);
    QFETCH(QSize, size);
    const QString original = photo({4000, 3000});
    insert({original});
    const QString path = m_folder.filePath("small.edb");
    QVERIFY(m_board->saveEdb(path, mode));

    QSignalSpy loaded(m_board.get(), &KvoXPainter::loadEdbFinished);
    m_board->loadEdbFile(path);
    QVERIFY(loaded.wait(Patience));
    const BoardItem picture = m_board->snapshot().items.begin()->second;
    QCOMPARE(picture.picture->size(), size);
    // Fewer pixels must not change the place on the page: the picture still fills its height.
    QCOMPARE(picture.bounds.height(), 590.0);
    QFile file(original);
    QVERIFY(file.open(QIODevice::ReadOnly));
    // Mode 0 keeps the very bytes of the file, while the other modes have to write the picture
    // anew.
    QCOMPARE(picture.picture->bytes() == file.readAll(), mode == 0);
}

void TestBoardPages::staysWhenLoadingFails_data()
{
    QTest::addColumn<QString>("url");
    QTest::newRow("no file") << QString();
    QTest::newRow("nothing there") << m_cloud.address() + "/nothing.edb";
    QTest::newRow("no board") << m_cloud.address() + "/page.html";
    // staysWhenLoadingFails() writes a good board to this path, so nothing but the kind of its
    // address can make the loading fail.
    QTest::newRow("a file of this computer") << QUrl::fromLocalFile(m_folder.filePath("good.edb")).toString();
}

void TestBoardPages::staysWhenLoadingFails()
{
    QFETCH(QString, url);
    m_cloud->setAnswers("page.html", {CloudAnswer()});
    drawOn(3);
    QVERIFY(m_board->saveEdb(m_folder.filePath("good.edb"), 0));
    const QImage before = seen(*m_board, 3);

    QSignalSpy loaded(m_board.get(), &KvoXPainter::loadEdbFinished);
    QSignalSpy failed(m_board.get(), &KvoXPainter::loadEdbFailed);
    if (url.isEmpty())
        m_board->loadEdbFile(m_folder.filePath("missing.edb"));
    else
        m_board->loadEdbFromUrl(8, url, true);
    // The failure has to be told later and not from within the call, so nothing may have arrived
    // yet.
    QVERIFY(failed.isEmpty());
    QVERIFY(failed.wait(Patience));
    QVERIFY(!failed.first().first().toString().isEmpty());
    QVERIFY(loaded.isEmpty());
    // Neither the drawing nor the state of the board may suffer: it is still modified and still
    // knows that it can be saved in its place.
    QCOMPARE(seen(*m_board, 3), before);
    QVERIFY(m_board->isModified() && m_board->inPlaceSaveFlag());
}

void TestBoardPages::loadsFromTheCloud()
{
    drawOn(3);
    const QString path = m_folder.filePath("cloud.edb");
    QVERIFY(m_board->saveEdb(path, 0));
    QFile file(path);
    QVERIFY(file.open(QIODevice::ReadOnly));
    CloudAnswer answer;
    answer.body = file.readAll();
    m_cloud->setAnswers("cloud.edb", {answer});

    for (const quint64 owner : {8, 7}) {
        m_board->clearBoard();
        QSignalSpy loaded(m_board.get(), &KvoXPainter::loadEdbFinished);
        // The next call takes the place of this one, whose failure must not disturb the load that
        // follows.
        m_board->loadEdbFile(m_folder.filePath("missing.edb")); // dropped for the next
        m_board->loadEdbFromUrl(owner, m_cloud.address() + "/cloud.edb", true);
        QVERIFY(loaded.wait(Patience));
        QCOMPARE(m_board->pageCount(), 4);
        // clearBoard() has just changed the board, yet a loaded one starts unmodified.
        QVERIFY(!m_board->isModified());
        QCOMPARE(m_board->inPlaceSaveFlag(), owner == 7);
    }
}

// A board over the picture of an exam has a page of its shape.
void TestBoardPages::takesOtherPages()
{
    // A page of another shape and a limit of one page. Loading it has to bring its size along, and
    // the limit can be raised afterwards.
    const std::unique_ptr<KvoXPainter> other(KvoXPainterBase::factoryNew(nullptr, 600, 800, 1, 0, true, 0));
    const QString path = m_folder.filePath("exam.edb");
    QVERIFY(other->saveBoardFile(path));
    QSignalSpy loaded(m_board.get(), &KvoXPainter::loadEdbFinished);
    m_board->loadEdbFile(path);
    QVERIFY(loaded.wait(Patience));
    QCOMPARE(QSize(m_board->boardWidth(), m_board->boardHeight()), QSize(600, 800));
    QCOMPARE(m_board->snapshot().color, QColor(Qt::white)); // it has none of its own
    m_board->setPageLimit(50);
    m_board->gotoPage(12);
    QCOMPARE(m_board->currentPage(), 12.0);
}

void TestBoardPages::failsToWrite()
{
    insert({photo({1500, 2000})});
    const QString path = m_folder.filePath("full");
    // True as soon as one of the four ways succeeds, so its negation demands that all of them
    // fail.
    const auto writes = [this](const QString &path) {
        return m_board->saveEdb(path + ".edb", 0) || m_board->saveEdb(path + ".edb", 1)
            || m_board->savePng(path + ".png", Qt::white, {}) || m_board->savePdf(path + ".pdf", Qt::white);
    };
    {
        // The limit holds until the end of this block. The picture inserted above makes what is
        // written larger than 1000.
        const FullDisk disk(1000);
        QVERIFY(!writes(path));
    }
    // A write that was broken off must leave no piece of a file behind.
    QVERIFY(QDir(m_folder.path()).entryList({"full*"}).isEmpty());
    QVERIFY(!writes(m_folder.filePath("no folder/board")));
}

// Written by hand instead of by QTEST_MAIN because of the second role. Without "show" and exactly
// two paths the arguments go to QTest, so single tests can be chosen as usual.
int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    if (argc == 4 && qstrcmp(argv[1], "show") == 0)
        return show(QString::fromLocal8Bit(argv[2]), QString::fromLocal8Bit(argv[3]));
    TestBoardPages test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_boardpages.moc"
