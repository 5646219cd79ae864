// How long the board of the editor keeps one waiting when it is full: pages of handwriting, and photos.
// Run it in a release build: scripts/with-display build/release/bin/bench_pages

#include "boardtimes.h"
#include "fullboard.h"

#include <support/quietmoment.h>

#include <KvoBase/wholefile.h>
#include <KvoPainter/boarddocument.h>
#include <KvoPainter/boardpainting.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainter/kvoxpainterbase.h>

#include <QApplication>
#include <QBuffer>
#include <QImageReader>
#include <QMouseEvent>
#include <QPainter>
#include <QPainterPath>
#include <QPdfWriter>
#include <QRandomGenerator>
#include <QSaveFile>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

#include <cmath>
#include <cstdio>

namespace {

bool staysInFrame(const char *what, const Times &times)
{
    return atMost(what, times.slow, Frame);
}

// How long nothing else happens at most while a board is opened.
double longestTurn(KvoXPainter &board, const QString &path)
{
    // The spy must exist before loading starts, or a signal sent at once would be missed. The loop
    // runs its full 3 seconds in any case; if the board hasn't reported by then, infinity comes
    // back, which no limit allows.
    QSignalSpy loaded(&board, &KvoXPainter::loadEdbFinished);
    board.loadEdbFile(path);
    double longest = 0;
    QElapsedTimer all, turn;
    all.start();
    while (all.elapsed() < 3000) {
        turn.start();
        QCoreApplication::processEvents();
        longest = std::max(longest, turn.nsecsElapsed() / 1e6);
    }
    return loaded.isEmpty() ? qInf() : longest;
}

// The median of five runs, so the work has to be something that can be done five times over.
template <class Work>
double milliseconds(Work work)
{
    std::vector<double> times;
    for (int i = 0; i < 5; ++i) {
        QElapsedTimer timer;
        timer.start();
        work();
        times.push_back(timer.nsecsElapsed() / 1e6);
    }
    return median(times);
}

// Plays the mouse on a board. It keeps a reference, so the board has to outlive it, and an event
// has been handled when press(), move() or release() returns.
class Hand
{
public:
    explicit Hand(KvoXPainter &board)
        : m_board(board)
    { }

    void press(const QPointF &place) { send(QEvent::MouseButtonPress, place, Qt::LeftButton); }
    void move(const QPointF &place) { send(QEvent::MouseMove, place, Qt::NoButton); }
    void release(const QPointF &place) { send(QEvent::MouseButtonRelease, place, Qt::LeftButton); }

private:
    void send(QEvent::Type type, const QPointF &place, Qt::MouseButton button)
    {
        const Qt::MouseButtons held = type == QEvent::MouseButtonRelease ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, place, place, place, button, held, Qt::NoModifier);
        QCoreApplication::sendEvent(m_board.viewport(), &event);
    }

    KvoXPainter &m_board;
};

bool measureView(KvoXPainter &board)
{
    Hand hand(board);
    bool good = staysInFrame("turn", measure(&board, Pages, [&](int i) { board.gotoPage(i); }));
    good &= staysInFrame("scroll", measure(&board, 300, [&](int i) { board.gotoPage(i * 0.15); }));

    // Drawing, selecting and erasing go to different pages, so the strokes that one adds or takes
    // away don't change what the next has to handle.
    board.gotoPage(2);
    board.setBoardTool(BoardToolPen({}, 3, Qt::red, {}), 0, 0);
    good &= staysInFrame("draw", measure(&board, 300, [&](int i) {
        const QPointF place(50 + i * 3, 300 + 100 * std::sin(i / 20.0));
        i == 0 ? hand.press(place) : hand.move(place);
        if (i == 299)
            hand.release(place);
    }));

    board.gotoPage(5);
    board.setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
    // Even steps pull the frame from corner to corner of the page, odd ones let go, so twenty
    // steps make ten selections. The tool is chosen again after each release, before the next
    // press.
    good &= staysInFrame("select the strokes of a page", measure(&board, 20, [&](int i) {
        if (i % 2 == 0) {
            hand.press({0, 0});
            hand.move({1279, 589});
        } else {
            hand.release({1279, 589});
        }
        if (i % 2 != 0)
            board.setBoardTool(BoardToolBase(Board::FrameSelection), 0, 0);
    }));

    // This selection is left standing, as the tool isn't chosen anew: the next press, at (600,
    // 300), is meant to take hold of it.
    hand.press({0, 0});
    hand.move({1279, 589});
    hand.release({1279, 589});
    good &= staysInFrame("drag them", measure(&board, 100, [&](int i) {
        const QPointF place(600 + i % 50, 300 + i % 20);
        i == 0 ? hand.press({600, 300}) : hand.move(place);
        if (i == 99)
            hand.release(place);
    }));

    // Counts on across the five passes of measure(), which therefore erase on the pages 8 to 12.
    int page = 8;
    board.setBoardTool(BoardToolEraser(BoardToolType::Medium), 0, 0);
    good &= staysInFrame("erase", measure(&board, 300, [&](int i) {
        const QPointF place(20 + i * 4, 300 + 200 * std::sin(i / 10.0));
        if (i == 0)
            board.gotoPage(page++); // a full one for each pass
        i == 0 ? hand.press(place) : hand.move(place);
        if (i == 299)
            hand.release(place);
    }));
    return good;
}

bool measurePhoto(const EdbFile &file)
{
    // fullBoard() puts the photos first, so the first edit holds one; with another kind of edit
    // std::get would throw.
    const BoardPicturePointer photo = std::get<PlacePicture>(file.edits.first()).picture;
    const QSize size(800, 533);
    const double bare = milliseconds([&] {
        QBuffer buffer;
        buffer.setData(photo->bytes());
        QImageReader reader(&buffer);
        reader.setScaledSize(size);
        reader.read();
    });
    return atMost("decode a photo", milliseconds([&] { photo->decoded(size); }), 1.3 * bare);
}

bool measureFiles(const BoardSnapshot &board, const QString &folder)
{
    const QString path = folder + "/board";
    QByteArray bytes;
    // Has to be written before the bare reading, which in turn fills the bytes for the bare
    // writing. So the plain write stores just what the board's own file holds.
    board.saveBoardFile(path + ".edb");
    const double bareReading = milliseconds([&] {
        QFile file(path + ".edb");
        file.open(QIODevice::ReadOnly);
        bytes = file.readAll();
    });
    std::printf("  %.0f MB\n", bytes.size() / 1e6);
    const double bareWriting = milliseconds([&] { WholeFile::write(path + ".bytes", bytes); });
    bool good = atMost("write", milliseconds([&] { board.saveBoardFile(path + ".edb"); }), 1.3 * bareWriting);
    good &= atMost("read and check", milliseconds([&] {
        QFile file(path + ".edb");
        file.open(QIODevice::ReadOnly);
        EdbFile::read(file);
    }),
        1.5 * bareReading);
    return good;
}

// The same with nothing but Qt's own means.
void paintAll(QPainter &painter, const BoardSnapshot &board, int page, double pictureScale)
{
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // Board coordinates run on through the pages: page 3 covers y = 1770 to 2360 at a height of
    // 590. An item across the border of two pages is painted for both.
    const QRectF area(0, page * board.page.height(), board.page.width(), board.page.height());
    for (const auto &[id, item] : board.items) {
        if (!item.bounds.intersects(area))
            continue;
        if (item.isPicture()) {
            QBuffer buffer;
            buffer.setData(item.picture->bytes());
            QImageReader reader(&buffer);
            // With a pictureScale of 2, a picture 800 wide is decoded 1600 wide and still drawn at
            // 800 units, so it keeps more detail where the output is finer.
            reader.setScaledSize((item.bounds.size() * pictureScale).toSize());
            painter.drawImage(item.bounds, reader.read());
            continue;
        }
        // An item without a picture must have at least one point here. The inner points serve as
        // control points, and each curve ends halfway to the next one: points 0, 1, 2 and 3 give
        // two curves, ending midway between 1 and 2 and midway between 2 and 3.
        QPainterPath path(fromBoard(item.points.first()));
        for (int i = 1; i + 1 < item.points.size(); ++i) {
            path.quadTo(
                fromBoard(item.points.at(i)), fromBoard(item.points.at(i) + item.points.at(i + 1)) / 2);
        }
        painter.strokePath(
            path, QPen(QColor(item.color), item.size, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
    }
}

bool measureExports(const BoardSnapshot &board, const QString &folder)
{
    const double barePng = milliseconds([&] {
        // One image for the whole board, 1280 by 50 * 590 = 29500 pixels, so the pages need no
        // shift.
        QImage image(board.page.width(), board.page.height() * board.pages, QImage::Format_RGB32);
        image.fill(Qt::white);
        {
            // The painter has to be gone before the image is saved, hence the scope.
            QPainter painter(&image);
            for (int page = 0; page < board.pages; ++page)
                paintAll(painter, board, page, 1);
        }
        image.save(folder + "/bare.png");
    });
    bool good = atMost(
        "export a PNG", milliseconds([&] { board.savePng(folder + "/b.png", Qt::white); }), 1.3 * barePng);

    const double barePdf = milliseconds([&] {
        QPdfWriter writer(folder + "/bare.pdf");
        writer.setPageSize(QPageSize(board.page, {}, QPageSize::ExactMatch));
        writer.setPageMargins({});
        QPainter painter(&writer);
        // Turns board units into those of the writer. At its default 1200 dots per inch a page of
        // 1280 points is about 21333 wide, which gives a scale of 16.7 both ways.
        painter.scale(
            double(writer.width()) / board.page.width(), double(writer.width()) / board.page.width());
        for (int page = 0; page < board.pages; ++page) {
            if (page > 0)
                writer.newPage();
            painter.save();
            // Page 2 is moved up by 1180, so that its rows 1180 to 1770 land at 0 to 590. Saving
            // and restoring keeps the scale but not the shift.
            painter.translate(0, -page * board.page.height());
            paintAll(painter, board, page, 2);
            painter.restore();
        }
    });
    good &= atMost(
        "export a PDF", milliseconds([&] { board.savePdf(folder + "/b.pdf", Qt::white); }), 1.3 * barePdf);
    return good;
}

} // namespace

int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    std::printf("%d strokes and %d photos on %d pages\n", Pages * StrokesOnPage, Photos, Pages);

    const QTemporaryDir folder;
    const EdbFile file = fullBoard();
    QSaveFile saved(folder.filePath("board.edb"));
    // The file gets its name only with commit(), so the board can't be loaded before that.
    if (!saved.open(QIODevice::WriteOnly) || !file.write(saved) || !saved.commit())
        qFatal("No board to measure");

    const std::unique_ptr<KvoXPainter> board(
        KvoXPainterBase::factoryNew(nullptr, Page.width(), Page.height(), Pages, 0, true, 0));
    board->resize(Page);
    board->show();
    if (!QTest::qWaitForWindowExposed(board.get()))
        qFatal("No board appears");
    bool good = holdsInAQuietMoment([&] {
        return atMost("others wait while it opens", longestTurn(*board, folder.filePath("board.edb")), Frame);
    });
    // Taken after the board has opened and before measureView() draws and erases on it, so files
    // and exports are measured with the full one.
    const BoardSnapshot snapshot = board->snapshot();
    good &= atMost("take a snapshot", milliseconds([&] { board->snapshot(); }), Frame);
    good &= measureView(*board);
    good &= measurePhoto(file);
    good &= measureFiles(snapshot, folder.path());
    good &= measureExports(snapshot, folder.path());
    return good ? 0 : 1;
}
