// How long a photo of 24 megapixels keeps the user waiting, and zooming and turning it.
// Run it in a release build: scripts/with-display build/release/bin/bench_images

#include <board/boardtimes.h>
#include <support/photo.h>
#include <support/processortime.h>
#include <support/quietmoment.h>
#include <support/result.h>

#include <KvoCommon/imageviewer.h>
#include <KvoCommon/pictureloader.h>
#include <KvoPainter/boardtoolbase.h>

#include <QApplication>
#include <QEventLoop>
#include <QMouseEvent>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>
#include <QtMath>

#include <algorithm>
#include <cstdio>

namespace {

constexpr double MostAgainstQt = 1.3;
constexpr int Passes = 7; // the quickest counts

// Until it is on the screen; inGui is what of it keeps the GUI thread busy.
double load(PictureLoader &loader, ImageViewer &viewer, const QString &path, double &inGui)
{
    const Stopwatch time(Program), guiTime(GuiThread);
    QEventLoop loop;
    // The loop ends once the picture is set, fitted and painted, so all of that is in both times.
    // The callback has to come out of the event loop, as a quit() before exec() is lost.
    loader.loadFile(path, [&](const ScaledPicture &picture) {
        viewer.setPicture(picture);
        viewer.setupImageAndPainter(0);
        viewer.adjustImageToViewerSize();
        paint(&viewer);
        loop.quit();
    });
    loop.exec();
    inGui = guiTime.elapsed();
    return time.elapsed();
}

// Both ways load the same file for the same size, in turns. Each of the three values keeps its own
// minimum, so they may come from different passes. With 100 ms for the bare way, 129 ms passes and
// 130 ms doesn't.
bool reportLoading(const QString &path, ImageViewer &viewer)
{
    PictureLoader loader(nullptr);
    double bare = 1e9, shown = 1e9, inGui = 1e9;
    for (int pass = 0; pass < Passes; ++pass) {
        double busy = 0;
        bare = std::min(bare, bareLoad(path, viewer.size()));
        shown = std::min(shown, load(loader, viewer, path, busy));
        inGui = std::min(inGui, busy);
    }
    return printResult(shown < MostAgainstQt * bare && inGui < Frame,
        "  show a photo: %.0f ms, %.2f times Qt's decode and scale; %.1f ms of it in the GUI thread", shown,
        shown / bare, inGui);
}

// Does a series of steps and paints after each. The quickest of the passes is kept for each step
// by itself: a chance delay in one pass drops out, while a step that is slow in every pass stays
// slow. Step i has to mean the same in each pass for this.
template <class Step>
bool report(const char *what, ImageViewer &viewer, int count, Step step)
{
    std::vector<double> times(count, 1e9);
    for (int pass = 0; pass < Passes; ++pass) {
        for (int i = 0; i < count; ++i) {
            const Stopwatch time(GuiThread);
            step(i);
            paint(&viewer);
            times[i] = std::min(times[i], time.elapsed());
        }
    }
    const double slow = quantile(times, 0.99);
    return printResult(
        slow < Frame, "  %-22s %6.2f ms, slow ones %6.2f ms; within a frame", what, median(times), slow);
}

// Draws 100 strokes through real mouse events, each a press, 39 moves and a release. sendEvent
// returns only when the event is handled, so all ink is there when this returns.
void write(ImageViewer &viewer)
{
    KvoPainterBase::KvoPainter *board = viewer.getPainter();
    board->setBoardTool(BoardToolPen(BoardToolType::FreeHand, 4, Qt::red, BoardToolType::Solid));
    const auto mouse = [board](QEvent::Type type, const QPointF &place) {
        QMouseEvent event(type, place, Qt::LeftButton, Qt::LeftButton, Qt::NoModifier);
        QCoreApplication::sendEvent(board->viewport(), &event);
    };
    // The fixed seed gives the same strokes in each run on a board of the same size.
    QRandomGenerator random(2);
    for (int stroke = 0; stroke < 100; ++stroke) {
        const QPointF start(random.bounded(board->width()), random.bounded(board->height()));
        mouse(QEvent::MouseButtonPress, start);
        // Three pixels to the right for each point, in a wave of 10 up and down; the last point is
        // 117 to the right of the start.
        for (int point = 1; point < 40; ++point)
            mouse(QEvent::MouseMove, start + QPointF(3 * point, 10 * qSin(point / 2.0)));
        mouse(QEvent::MouseButtonRelease, start);
    }
}

bool measure(const QString &path, const QSize &size)
{
    ImageViewer viewer;
    viewer.setAuthority(true);
    viewer.setEnableEdit(true);
    viewer.resize(size);
    viewer.show();
    if (!QTest::qWaitForWindowExposed(&viewer))
        qFatal("No window appears");

    std::printf("%d x %d pixels\n", size.width(), size.height());
    bool good = reportLoading(path, viewer);
    // Written after the loading and before the rest, so that zooming and turning are measured with
    // ink on the board.
    write(viewer);
    const double fitted = viewer.getImageScale();
    // Each scale is reckoned from the fitted one, not from the last, so every pass goes through
    // the same 100 scales: from the fitted size up to 1.03 to the power of 99, about 18.7 times
    // that.
    good &= report("zoom", viewer, 100, [&](int i) { viewer.setImageScale(fitted * std::pow(1.03, i)); });
    // Fitting the picture again after the turn belongs to the step and is in its time.
    good &= report("turn", viewer, 40, [&](int) {
        viewer.rotateImage(false);
        viewer.adjustImageToViewerSize();
    });
    return good;
}

} // namespace

int main(int argc, char **argv)
{
    const QApplication application(argc, argv);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const QTemporaryDir folder;
    const QString path = makePhoto(folder);
    bool good = true;
    // &= lets the larger sizes run even if a smaller one has failed. Each check makes its own
    // viewer.
    for (const QSize &size : {QSize(600, 310), QSize(1280, 720), QSize(1920, 1080)})
        good &= holdsInAQuietMoment([&] { return measure(path, size); });
    return good ? 0 : 1;
}
