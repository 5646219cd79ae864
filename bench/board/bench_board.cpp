// How long the board keeps the screen waiting, with many strokes over a long document.
// Run it in a release build: scripts/with-display build/release/bin/bench_board

#include <KvoPainter/boardtoolbase.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QMouseEvent>
#include <QPainter>
#include <QRandomGenerator>
#include <QScrollArea>
#include <QScrollBar>
#include <QTest>
#include <QVBoxLayout>

#include <algorithm>
#include <cstdio>

namespace {

constexpr QSize Page(1280, 1810);
constexpr double Frame = 16; // ms

double residentMegabytes()
{
    QFile status(QStringLiteral("/proc/self/statm"));
    return status.open(QFile::ReadOnly) ? status.readAll().split(' ').at(1).toDouble() * 4096 / (1 << 20) : 0;
}

// What the widgets of the window have to show anew, now and not at the next turn of the screen.
void paint(QWidget *window)
{
    QEvent update(QEvent::UpdateRequest);
    QCoreApplication::sendEvent(window, &update);
}

// The window of a document: a tall widget in a scroll area, with a board over it or without.
class Document
{
public:
    Document(int pages, bool withBoard)
    {
        auto *content = new QWidget;
        content->setAutoFillBackground(true);
        content->setFixedSize(Page.width(), pages * Page.height());
        area.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
        area.setWidget(content);
        area.resize(Page.width(), 800);
        if (withBoard) {
            board = KvoXPainterBase::factoryNew(content, 1280, 590, 1, 0, true, 0);
            auto *layout = new QVBoxLayout(content);
            layout->setContentsMargins({});
            layout->addWidget(board);
            board->setScrollMode(true);
            board->setLogicSize(content->width(), content->height(), true);
        }
        area.show();
        if (!QTest::qWaitForWindowExposed(&area))
            qFatal("No window appears");
    }

    void mouse(QEvent::Type type, const QPointF &place)
    {
        const bool isDown = type != QEvent::MouseButtonRelease;
        QMouseEvent event(type, place, type == QEvent::MouseMove ? Qt::NoButton : Qt::LeftButton,
            isDown ? Qt::LeftButton : Qt::NoButton, Qt::NoModifier);
        QCoreApplication::sendEvent(board->viewport(), &event);
    }

    // Handwriting: a wave of some words' length.
    void write(const QPointF &start, int points)
    {
        mouse(QEvent::MouseButtonPress, start);
        for (int i = 1; i < points; ++i)
            mouse(QEvent::MouseMove, start + QPointF(4 * i, 15 * std::sin(i / 2.0)));
        mouse(QEvent::MouseButtonRelease, start);
    }

    void fill(int strokes, int height)
    {
        QRandomGenerator random(1);
        board->setBoardTool(BoardToolPen(BoardToolType::FreeHand, 3, Qt::red, BoardToolType::Solid));
        for (int i = 0; i < strokes; ++i)
            write(QPointF(random.bounded(Page.width() - 200), random.bounded(height)), 40);
        QCoreApplication::processEvents();
    }

    QScrollArea area;
    KvoPainterBase::KvoPainter *board = nullptr;
};

struct Times
{
    double median = 0;
    double slow = 0; // one in a hundred takes longer
};

template <class Step>
Times measure(Document &document, int count, Step step)
{
    std::vector<double> times;
    paint(&document.area);
    for (int i = 0; i < count; ++i) {
        QElapsedTimer timer;
        timer.start();
        step(i);
        paint(&document.area);
        times.push_back(timer.nsecsElapsed() / 1e6);
    }
    std::sort(times.begin(), times.end());
    return {times.at(times.size() / 2), times.at(times.size() * 99 / 100)};
}

Times scroll(Document &document)
{
    return measure(document, 200, [&](int) {
        QScrollBar *bar = document.area.verticalScrollBar();
        bar->setValue(bar->value() + 120);
    });
}

bool report(const char *what, const Times &times, const Times &bare)
{
    const bool inFrame = times.slow < Frame;
    std::printf("%-44s %6.2f ms, slow ones %6.2f ms, %5.1f times the bare one%s\n", what, times.median,
        times.slow, times.median / bare.median, inFrame ? "" : "  MORE THAN A FRAME");
    return inFrame;
}

} // namespace

int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    constexpr int Strokes = 5000;
    bool good = true;

    Document bare(100, false);
    const Times bareScroll = scroll(bare);

    Document document(100, true);
    document.fill(Strokes, document.board->height() - 100);
    const double before = residentMegabytes();
    good &= report("Scroll, 5000 strokes on 100 pages", scroll(document), bareScroll);
    std::printf("%-44s %6.1f MB more after scrolling\n", "", residentMegabytes() - before);

    const int top = document.area.verticalScrollBar()->value();
    document.mouse(QEvent::MouseButtonPress, QPointF(50, top + 300));
    const auto draw = [&](int i) {
        document.mouse(QEvent::MouseMove, QPointF(50 + i * 3, top + 300 + 100 * std::sin(i / 20.0)));
    };
    good &= report("Draw, 5000 strokes on 100 pages", measure(document, 300, draw), bareScroll);
    document.mouse(QEvent::MouseButtonRelease, QPointF(900, top + 300));

    Document crowded(100, true);
    crowded.fill(Strokes, 700);
    crowded.mouse(QEvent::MouseButtonPress, QPointF(50, 300));
    const auto drawCrowded = [&](int i) {
        crowded.mouse(QEvent::MouseMove, QPointF(50 + i * 3, 300 + 100 * std::sin(i / 20.0)));
    };
    good &= report("Draw, 5000 strokes on one screen", measure(crowded, 300, drawCrowded), bareScroll);

    for (const int pages : {10, 100, 1000}) {
        const double empty = residentMegabytes();
        Document tall(pages, true);
        tall.fill(100, tall.board->height() - 100);
        for (int i = 0; i < 50; ++i) {
            tall.area.verticalScrollBar()->setValue(i * tall.area.verticalScrollBar()->maximum() / 50);
            paint(&tall.area);
        }
        std::printf("%4d pages, 50 places visited: %25.1f MB\n", pages, residentMegabytes() - empty);
    }
    return good ? 0 : 1;
}
