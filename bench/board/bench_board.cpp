// How long the board keeps the screen waiting, with thousands of strokes over a long document.
// Run it in a release build: scripts/with-display build/release/bin/bench_board

#include "boardtimes.h"

#include <board/fullscribble.h>
#include <support/quietmoment.h>

#include <KvoPainter/boardtoolbase.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>

#include <QApplication>
#include <QFile>
#include <QMouseEvent>
#include <QPainter>
#include <QProcess>
#include <QRandomGenerator>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>
#include <QVBoxLayout>

#include <cstdio>

#include <malloc.h>

namespace {

constexpr QSize Page(1280, 1810);
constexpr QSize View(1280, 800);
constexpr int Strokes = 5000;

// The second field of statm counts resident pages of memory. With 4096 bytes each, a count of
// 25600 gives 25600 * 4096 / (1 << 20) = 100 MB. If the file can't be opened, the result is 0.
double residentMegabytes()
{
    malloc_trim(0); // what is free already goes back to the system, at any time
    QFile status(QStringLiteral("/proc/self/statm"));
    return status.open(QFile::ReadOnly) ? status.readAll().split(' ').at(1).toDouble() * 4096 / (1 << 20) : 0;
}

// The window of a document: a tall widget in a scroll area, with a board over it or without.
class Document
{
public:
    // The order matters: setWidth() works on the widget that the area already holds, and the board
    // takes its logical size from the content after that. The area owns the content, which is the
    // parent of the board, so nothing is deleted here. Without a board the pointer stays null, and
    // mouse() and fill() must not be called.
    Document(int pages, bool withBoard)
        : m_pages(pages)
    {
        auto *content = new QWidget;
        content->setAutoFillBackground(true);
        area.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        area.setWidget(content);
        setWidth(View.width());
        if (withBoard) {
            board = KvoXPainterBase::factoryNew(content, 1280, 590, 1, 0, true, 0);
            auto *layout = new QVBoxLayout(content);
            layout->setContentsMargins({});
            layout->addWidget(board);
            board->setScrollMode(true);
            board->setLogicSize(content->width(), content->height(), true);
            board->setBoardTool(BoardToolPen(BoardToolType::FreeHand, 3, Qt::red, BoardToolType::Solid));
        }
        area.show();
        if (!QTest::qWaitForWindowExposed(&area))
            qFatal("No window appears");
    }

    // The height follows the width, as if the pages were zoomed: 100 pages are 181000 pixels tall
    // at a width of 1280, and 124438 at 880. The product is taken as double because 1000 * 1810 *
    // 1280 is more than an int holds.
    void setWidth(int width)
    {
        area.resize(width, View.height());
        area.widget()->setFixedSize(width, qRound(double(m_pages) * Page.height() * width / Page.width()));
    }

    void scrollTo(int position) { area.verticalScrollBar()->setValue(position); }

    // sendEvent() delivers the event before it returns, so the time of the handler counts in a
    // measured step.
    void mouse(QEvent::Type type, const QPointF &place)
    {
        const bool isDown = type != QEvent::MouseButtonRelease;
        QMouseEvent event(type, place, place, place,
            type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton, isDown ? Qt::LeftButton : Qt::NoButton,
            Qt::NoModifier);
        QCoreApplication::sendEvent(board->viewport(), &event);
    }

    // Handwriting: waves of some words' length.
    void fill(int strokes, int height)
    {
        // The fixed seed gives the same strokes in each run. A start lies at most at x = 1079, and
        // the last move goes 4 * 39 = 156 further, so a wave ends before the right edge at 1280.
        QRandomGenerator random(1);
        for (int i = 0; i < strokes; ++i) {
            const QPointF start(random.bounded(Page.width() - 200), random.bounded(height));
            mouse(QEvent::MouseButtonPress, start);
            for (int point = 1; point < 40; ++point)
                mouse(QEvent::MouseMove, start + QPointF(4 * point, 15 * std::sin(point / 2.0)));
            mouse(QEvent::MouseButtonRelease, start);
            if (i % 50 == 0)
                paint(&area);
        }
    }

    QScrollArea area;
    KvoPainterBase::KvoPainter *board = nullptr;

private:
    const int m_pages;
};

Times scroll(Document &document)
{
    return measure(&document.area, 200, [&](int i) { document.scrollTo(i * 120); });
}

Times turnPages(Document &document)
{
    return measure(&document.area, 99, [&](int i) { document.scrollTo(i * Page.height()); });
}

// Narrows the document from 1280 to 1280 - 8 * 49 = 888 pixels and leaves it so; whoever needs the
// full width afterwards has to set it again.
Times resize(Document &document)
{
    return measure(&document.area, 50, [&](int i) { document.setWidth(View.width() - 8 * i); });
}

// What was stretched during the resizing becomes sharp a moment later: how long nothing else happens then.
Times settle(Document &document)
{
    std::vector<double> longest;
    for (int i = 0; i < 20; ++i) {
        // The widths alternate between 1272 and 1264, so each round changes the size again.
        document.setWidth(View.width() - 8 * (i % 2 + 1));
        paint(&document.area);
        double most = 0;
        QElapsedTimer all, turn;
        for (all.start(); all.elapsed() < 250;) {
            turn.start();
            QCoreApplication::processEvents();
            most = std::max(most, turn.nsecsElapsed() / 1e6);
        }
        longest.push_back(most);
    }
    std::sort(longest.begin(), longest.end());
    // With 20 rounds this is index 18, the second longest.
    return {median(longest), longest.at(longest.size() * 9 / 10)};
}

// One stroke in each pass, between x = 50 and 947 and y = 200 and 400, which the window shows when
// the document is scrolled to its top.
Times draw(Document &document)
{
    return measure(&document.area, 300, [&](int i) {
        const QPointF place(50 + i * 3, 300 + 100 * std::sin(i / 20.0));
        document.mouse(i == 0 ? QEvent::MouseButtonPress : QEvent::MouseMove, place);
        if (i == 299)
            document.mouse(QEvent::MouseButtonRelease, place);
    });
}

// A board that hears somebody else's scribble, with a pen as broad as that. Most of it is painted in the
// background.
class Bystander
{
public:
    // The window already stands when this body runs, as m_document is built first. BeginStroke
    // carries the id of the points that follow, so both edits belong to one stroke.
    explicit Bystander(int size)
    {
        EdbFile scribble;
        scribble.page = View;
        const AddPoints points = fullScribble({1, 1}, View);
        scribble.edits = {BeginStroke{points.id, {}, {}, size, 0xffff0000, points.points.last()}, points};
        m_scribble = scribble.toBytes();
    }

    void hear()
    {
        m_document.board->addBoardData(m_scribble);
        paint(&m_document.area);
    }

private:
    Document m_document{1, true};
    QByteArray m_scribble;
};

// For steps that time themselves. The slow figure is index 7 of the nine sorted times, so a single
// outlier doesn't count.
template <class Step>
Times measureSome(Step step)
{
    std::vector<double> times;
    for (int i = 0; i < 9; ++i)
        times.push_back(step(i));
    std::sort(times.begin(), times.end());
    return {median(times), times.at(times.size() - 2)};
}

Times hear(int size)
{
    return measureSome([size](int) {
        Bystander bystander(size);
        QElapsedTimer timer;
        timer.start();
        bystander.hear();
        return timer.nsecsElapsed() / 1e6;
    });
}

// How long a document stands still while somebody scrolls it beside such a board.
Times scrollBeside(Document &document)
{
    return measureSome([&document](int i) {
        Bystander bystander(100);
        bystander.hear();
        double longest = 0;
        for (int step = 0; step < 50; ++step) {
            QElapsedTimer timer;
            timer.start();
            // Each run goes on where the one before it ended: the second starts at 50 * 120 =
            // 6000, and the ninth ends at 449 * 120 = 53880.
            document.scrollTo((50 * i + step) * 120);
            paint(&document.area);
            longest = std::max(longest, timer.nsecsElapsed() / 1e6);
            QCoreApplication::processEvents();
        }
        return longest;
    });
}

// Only the slow figure decides; the ratio to the document without a board is just printed. The
// measurement happens inside the callable, so each call of it takes new times.
template <class Measure>
bool report(const char *what, const Times &bare, Measure measure)
{
    return holdsInAQuietMoment([&] {
        const Times times = measure();
        return printResult(times.slow < Frame,
            "  %-34s %6.2f ms, slow ones %6.2f ms, %4.1f times without a board; within a frame", what,
            times.median, times.slow, times.median / bare.median);
    });
}

bool measureTimes()
{
    Document bare(100, false);
    const Times bareScroll = scroll(bare);
    const Times bareTurn = turnPages(bare);
    const Times bareResize = resize(bare);

    Document document(100, true);
    document.fill(Strokes, document.board->height() - 100);
    bool good = report("scroll, strokes on 100 pages", bareScroll, [&] { return scroll(document); });
    good &= report("turn pages, strokes on 100 pages", bareTurn, [&] { return turnPages(document); });
    good &= report("resize, strokes on 100 pages", bareResize, [&] { return resize(document); });
    // resize() has left the document 888 pixels wide, and draw() needs the top in view.
    document.setWidth(View.width());
    document.scrollTo(0);
    good &= report("draw, strokes on 100 pages", bareScroll, [&] { return draw(document); });

    Document written(100, true);
    written.fill(200, View.height() - 100);
    good &= report("resize, a screen full of words", bareResize, [&] { return resize(written); });
    good &= report("become sharp after that", bareResize, [&] { return settle(written); });

    good &= report("hear a thin scribble of 20 kB", bareScroll, [&] { return hear(1); });
    good &= report("hear a broad scribble of 20 kB", bareScroll, [&] { return hear(100); });
    good &= report("scroll beside that", bareScroll, [&] { return scrollBeside(document); });

    Document crowded(100, true);
    crowded.fill(Strokes, View.height() - 100);
    good &= report("draw, strokes on one screen", bareScroll, [&] { return draw(crowded); });
    return good;
}

// What a board takes after fifty places of it were on screen.
double boardMegabytes(int pages)
{
    const double before = residentMegabytes();
    Document document(pages, true);
    // The number of strokes doesn't depend on the number of pages, so a difference comes from the
    // size of the document.
    document.fill(100, document.board->height() - 100);
    for (int i = 0; i < 50; ++i) {
        document.scrollTo(i * document.area.verticalScrollBar()->maximum() / 50);
        paint(&document.area);
    }
    QTest::qWait(500); // what was painted in the background arrives, or is given up
    // Evaluated while the document still exists, so its memory is in the difference.
    return residentMegabytes() - before;
}

bool measureMemory()
{
    constexpr int Rounds = 5;
    std::vector<double> lows, talls; // how much of a board is painted at a given moment varies
    for (int i = 0; i < Rounds; ++i) {
        lows.push_back(boardMegabytes(10));
        talls.push_back(boardMegabytes(1000));
    }
    const double low = median(lows);
    const double tall = median(talls);
    return printResult(tall < low + 1,
        "  memory: %.1f MB with 10 pages, %.1f MB with 1000; that it doesn't grow", low, tall);
}

} // namespace

int main(int argc, char **argv)
{
    if (argc == 1) {
        int failures = 0;
        // Qt reads the scale factor when the application starts, so each scale gets a process of
        // its own. A child that fails or can't be started counts as one failure, which makes the
        // exit code 0, 1 or 2.
        for (const QString &scale : {QStringLiteral("1"), QStringLiteral("2")}) {
            qputenv("QT_SCALE_FACTOR", scale.toLatin1());
            failures += QProcess::execute(QString::fromLocal8Bit(argv[0]), {scale}) != 0;
        }
        return failures;
    }

    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    std::printf("%d strokes on a screen with scale %s\n", Strokes, argv[1]);
    const QApplication application(argc, argv);
    const bool inTime = measureTimes();
    // The memory comes first in this condition, so it is measured and reported even when the times
    // were too slow.
    return measureMemory() && inTime ? 0 : 1;
}
