// How quickly documents are shown, against Qt PDF's bare rendering of the same pages at the same size.
// Run it in a release build: scripts/with-display build/release/bin/bench_pdf

#include "hostresources.h"
#include "mixeddocument.h"

#include "pdf/pdfcontrolform.h"
#include "pdf/pdfform.h"
#include "pdf/sequentialpagewidget.h"

#include <support/quietmoment.h>
#include <support/result.h>

#include <QApplication>
#include <QBackingStore>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QPdfDocument>
#include <QProcess>
#include <QScrollArea>
#include <QScrollBar>
#include <QTemporaryDir>
#include <QWindow>

#include <algorithm>
#include <cstdio>
#include <thread>

static constexpr int pageCount = 500;
static constexpr QSize windowSize(1280, 800);

static double milliseconds(const QElapsedTimer &timer)
{
    return timer.nsecsElapsed() / 1e6;
}

// The second number in statm counts resident pages, taken here as 4096 bytes each: 25000 pages
// give 102.4 MB, with a million bytes to the MB.
static double residentMegabytes()
{
    QFile file("/proc/self/statm");
    file.open(QFile::ReadOnly);
    return file.readAll().split(' ').at(1).toLongLong() * 4096 / 1e6;
}

// QDir also counts "." and "..", so the number is two above that of the threads. It serves only to
// compare two moments.
static uint threadCount()
{
    return QDir("/proc/self/task").count();
}

// The picture is thrown away, as only the time it takes matters. The size is in device pixels,
// from Viewer::pictureSize(), so that both sides fill equally many.
static void renderBare(QPdfDocument &document, int page, const QSize &size)
{
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdf::RenderAnnotations | QPdf::RenderForceHalftone);
    document.render(page, size, options);
}

// Spins rather than sleeps, since processEvents() returns when nothing is pending. It can last
// longer than asked by as much as the last event takes.
static void runFor(double ms)
{
    QElapsedTimer timer;
    for (timer.start(); milliseconds(timer) < ms;)
        QApplication::processEvents(QEventLoop::AllEvents, 1);
}

// Read when a Viewer is made, so it has to be set before. main() sets it once, after the
// measurements that need the form of a class.
static bool isOutsideClass = false;

// The document form of a class, or the one outside, in a window that stays.
class Viewer final
{
public:
    // The cast gives both branches the common type that the conditional operator needs. The form
    // is a child of the window, yet ~Viewer() deletes it, so that the next viewer finds the window
    // empty.
    explicit Viewer(QWidget *window)
        : m_window(window)
        , m_form(
              isOutsideClass ? static_cast<PdfFormBase *>(new PdfForm(window)) : new PdfControlForm(window))
    {
        m_form->resize(window->size());
        m_form->show();
        QApplication::processEvents();
    }
    Viewer(QWidget *window, const QString &path)
        : Viewer(window)
    {
        open(path);
    }
    ~Viewer() { delete m_form; }

    void open(const QString &path) { m_form->setPdfLocation(QUrl::fromLocalFile(path)); }
    // Without a call of open() before, this never ends.
    void waitUntilOpen() const
    {
        while (!m_form->isScrollRangeReady())
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    PdfFormBase *form() const { return m_form; }
    SequentialPageWidget *pages() const { return m_form->pageWidget(); }
    // Found by its object name, which the form therefore has to keep.
    QScrollBar *bar() const { return m_form->findChild<QScrollArea *>("scrollArea")->verticalScrollBar(); }

    // A page shown at 600 x 800 on a screen with a ratio of 2 gives 1200 x 1600.
    QSize pictureSize(int page) const // in device pixels
    {
        return (pages()->pageDisplaySize(page) * m_window->devicePixelRatioF()).toSize();
    }

    // Whether the window's own picture has the top of the page.
    bool shows(int page) const
    {
        // Works where Qt paints the window into a QImage. With another kind of backing store the
        // cast gives null, shows() stays false and waitFor() doesn't return.
        const auto *window = dynamic_cast<QImage *>(m_window->backingStore()->paintDevice());
        const QPoint corner = pages()->mapTo(m_window, QPoint(0, qRound(pages()->pageTop(page))));
        // 600 to the right and 10 below the page's upper edge, within the coloured strip. The
        // picture is addressed in device pixels, hence the ratio. A point outside the window
        // counts as not shown.
        const QPoint point = (corner + QPoint(600, 10)) * m_window->devicePixelRatioF();
        if (!window || !window->rect().contains(point))
            return false;
        const QColor colour = window->pixelColor(point);
        const QColor expected = pageColour(page);
        // Scaling and rounding may shift a colour a little. Neighbouring pages differ by at least
        // 37 in red, so a tolerance below 8 can't mix them up.
        return qAbs(colour.red() - expected.red()) < 8 && qAbs(colour.green() - expected.green()) < 8
            && qAbs(colour.blue() - expected.blue()) < 8;
    }

    // Looks again after each batch of events and has no time limit, so the page must have been
    // asked for before.
    void waitFor(int page) const
    {
        while (!shows(page))
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

private:
    Q_DISABLE_COPY(Viewer)

    QWidget *const m_window;
    PdfFormBase *const m_form;
};

static bool measureMemory(QWidget *window, const QString &path)
{
    // Has to divide pageCount / 2: the loop visits 0, 5, 10 and so on, and only at exactly 250 is
    // the memory for half of the document noted.
    constexpr int step = 5;
    const double before = residentMegabytes();
    Viewer viewer(window, path);
    viewer.waitUntilOpen();
    double half = 0;
    for (int page = 0; page < pageCount; page += step) {
        viewer.form()->setCurrentPage(page, true);
        viewer.waitFor(page);
        if (page == pageCount / 2)
            half = residentMegabytes() - before;
    }
    const double all = residentMegabytes() - before;
    const QSize size = viewer.pictureSize(0);
    // Four bytes a pixel: 1240 x 1754 pixels make 8.7 MB. The second half of the document may add
    // less than one such picture.
    const double picture = 4.0 * size.width() * size.height() / 1e6;
    return printResult(all < half + picture,
        "memory: %.0f MB after half of the document, %.0f MB after all of it; ten pictures are %.0f MB; "
        "that it doesn't grow",
        half, all, 10 * picture);
}

// Others may use this computer at the same time: the quickest tenth of all runs counts.
static bool measureOpening(QWidget *window, const QString &path)
{
    QVector<double> bare, shown;
    for (int run = 0; run < 60; ++run) {
        QElapsedTimer timer;
        QSize size;
        {
            Viewer viewer(window);
            runFor(100); // in a class the file is fetched first
            // The form stands already, so the time runs from handing over the file until the first
            // page is in the window.
            timer.start();
            viewer.open(path);
            viewer.waitFor(0);
            shown.append(milliseconds(timer));
            size = viewer.pictureSize(0);
        } // nothing else is rendered from here on

        timer.start();
        // A thread of its own loads and renders the page, as the document is created and used
        // there. join() follows at once, so the GUI thread does nothing meanwhile. Loading counts
        // here, as it does for the viewer.
        std::thread([&] {
            QPdfDocument document;
            document.load(path);
            renderBare(document, 0, size);
            bare.append(milliseconds(timer));
        }).join();
    }
    return compare("opening: the first page is there", quantile(shown, 0.1), quantile(bare, 0.1), 1.2);
}

// From the list of pages, by a bookmark, after another member: to a page far away, of which there is no
// picture.
static bool measureJumping(QWidget *window, const QString &path)
{
    constexpr int jumps = 60;
    QVector<double> bare, shown;
    QVector<QSize> sizes;
    // Gives pages 1, 212, 423, 136 and so on, within 1 to 498. As 211 and 498 share no factor, the
    // 60 targets all differ, and each lies at least 211 pages from the one before.
    const auto target = [](int jump) { return 1 + jump * 211 % (pageCount - 2); };
    QElapsedTimer timer;
    {
        Viewer viewer(window, path);
        viewer.waitUntilOpen();
        for (int jump = 0; jump < jumps; ++jump) {
            runFor(400); // a look at the last one; those next to it are there
            timer.start();
            viewer.form()->setCurrentPage(target(jump), true);
            viewer.waitFor(target(jump));
            shown.append(milliseconds(timer));
            sizes.append(viewer.pictureSize(target(jump)));
        }
    }

    // Loaded outside the timer, since the viewer also had its document open before the first jump.
    // The viewer is gone by now and takes no time from the bare rendering.
    QPdfDocument document;
    document.load(path);
    for (int jump = 0; jump < jumps; ++jump) {
        timer.start();
        renderBare(document, target(jump), sizes.at(jump));
        bare.append(milliseconds(timer));
    }
    return compare("jumping: the page is there", median(shown), median(bare), 1.5);
}

// Seven pages a second, as fast as a held key turns them. No frame may be white, and the last page comes
// soon.
static bool measureLeafing(QWidget *window, const QString &path)
{
    constexpr int turns = 60;
    // About 143 ms a page. With a look every 16 ms that makes at most nine looks a page and 540 in
    // all, of which more than nine in ten must show the page.
    constexpr double stay = 1000.0 / 7;
    Viewer viewer(window, path);
    viewer.waitUntilOpen();
    runFor(500);

    int frames = 0;
    int complete = 0;
    for (int page = 1; page <= turns; ++page) {
        QElapsedTimer timer;
        timer.start();
        viewer.form()->setCurrentPage(page, true);
        while (milliseconds(timer) < stay) {
            runFor(16);
            ++frames;
            complete += viewer.shows(page) ? 1 : 0;
        }
    }
    return printResult(complete > 0.9 * frames,
        "leafing: %d of %d frames show their page at seven pages a second; nine of ten", complete, frames);
}

// Someone who looks for something turns three pages a second. Returns whether the page was there at once.
static bool turnTo(Viewer &viewer, int page)
{
    runFor(330);
    // Goes the way of a real key instead of setCurrentPage(), so the viewer has to be on the page
    // before. Events are handled just once before the look: a picture that isn't ready by then
    // counts as late.
    QKeyEvent key(QEvent::KeyPress, Qt::Key_PageDown, Qt::NoModifier);
    viewer.form()->onWatchedKeysPressed(&key);
    QApplication::processEvents();
    return viewer.shows(page);
}

// The same after a look elsewhere, when no picture of the page is left.
static bool turnToAgain(Viewer &viewer, int page)
{
    // The order matters: the far end first, then the page before, from which the key leads to the
    // wanted page again.
    for (int place : {pageCount - 1, page - 1}) {
        viewer.form()->setCurrentPage(place, true);
        viewer.waitFor(place);
    }
    return turnTo(viewer, page);
}

static bool measurePaging(QWidget *window, const QString &path)
{
    constexpr int turns = 50;
    QVector<double> bare;
    QVector<QSize> sizes;
    int missing = 0;
    {
        Viewer viewer(window, path);
        viewer.waitUntilOpen();
        for (int page = 1; page <= turns; ++page) {
            // Others may use this computer at the same time: a page has a second chance.
            if (!turnTo(viewer, page) && !turnToAgain(viewer, page))
                ++missing;
            // Also after a miss, so that the next turn starts from a page that is really there.
            viewer.waitFor(page);
            sizes.append(viewer.pictureSize(page));
        }
    }

    QElapsedTimer timer;
    QPdfDocument document;
    document.load(path);
    for (int page = 1; page <= turns; ++page) {
        timer.start();
        renderBare(document, page, sizes.at(page - 1));
        bare.append(milliseconds(timer));
    }
    // Only the missing pages decide; the bare times are printed to show what rendering on demand
    // would cost.
    return printResult(missing == 0,
        "paging: %d of %d next pages there at once, though bare rendering takes %.0f ms, at most %.0f ms",
        turns - missing, turns, median(bare), quantile(bare, 1));
}

// Sixty frames a second, more than twenty pages in each second, with the thumbnails open.
static bool measureScrolling(QWidget *window, const QString &path)
{
    constexpr int frames = 600;
    Viewer viewer(window, path);
    viewer.waitUntilOpen();
    // Only the form of a class has thumbnails. For the form outside, the cast would give null, so
    // this must run before isOutsideClass is set.
    qobject_cast<PdfControlForm *>(viewer.form())->setThumbnailShown(true);
    runFor(500);

    QVector<double> holds;
    for (int i = 0; i < frames; ++i) {
        double longest = 0;
        QElapsedTimer frame, turn;
        frame.start();
        // Started before the bar moves, so the scrolling that setValue() does directly belongs to
        // the first hold.
        turn.start();
        viewer.bar()->setValue(i * 600);
        // Keeps handling events until the frame's time is over. Each pass is timed alone, and the
        // longest one is how long input would have had to wait in this frame.
        do {
            QApplication::processEvents();
            longest = qMax(longest, milliseconds(turn));
            turn.start();
        } while (milliseconds(frame) < Frame);
        holds.append(longest);
    }
    // Of 600 frames, about six may take longer than this.
    const double slow = quantile(holds, 0.99);
    return printResult(slow < Frame,
        "scrolling: the GUI thread is held for %.1f ms in a frame (99 %%: %.1f ms, most: %.1f ms); 99 %% "
        "within it",
        median(holds), slow, quantile(holds, 1));
}

// Runs in the processes that measureClosing() starts.
static bool closeWhileRendering(QWidget *window, const QString &path)
{
    const uint before = threadCount();
    for (int run = 0; run < 500; ++run) {
        Viewer viewer(window, path);
        // Waits 0 to 11 ms in turn and never for the document to be open, so that closing meets
        // loading and rendering at different stages. The viewer is deleted at the end of each
        // pass.
        runFor(run % 12);
        viewer.form()->setCurrentPage(run % pageCount, true);
        QApplication::processEvents();
    }
    // A thread that outlives its viewer would raise the count.
    return threadCount() <= before;
}

// Two thousand times in all, in processes side by side.
static bool measureClosing(const QString &path)
{
    QProcess processes[4];
    // With a path as its argument the program does nothing but closeWhileRendering(). A crash
    // shows in the exit status, a leftover thread in the exit code.
    for (QProcess &process : processes)
        process.start(QApplication::applicationFilePath(), {path});
    int good = 0;
    for (QProcess &process : processes) {
        process.waitForFinished(-1);
        good += process.exitStatus() == QProcess::NormalExit && process.exitCode() == 0 ? 1 : 0;
    }
    return printResult(good == 4,
        "closing: 4 times 500 documents while pages are rendered, without a crash or a thread left");
}

int main(int argc, char *argv[])
{
    // Each line goes out when it is complete, even into a pipe or a file.
    setvbuf(stdout, nullptr, _IOLBF, 0);
    qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &text) {
        if (type == QtWarningMsg || type == QtCriticalMsg)
            fprintf(stderr, "%s\n", qPrintable(text));
    });
    QApplication application(argc, argv);
    installHostTexts();
    QWidget window;
    window.resize(windowSize);
    window.show();
    // Until the window is exposed nothing is painted, and shows() would have no picture to look
    // at.
    while (!window.windowHandle()->isExposed())
        QApplication::processEvents(QEventLoop::WaitForMoreEvents);

    // Comes before a document is written: such a process reads the file of the one that started
    // it, whose temporary folder lasts until its own main() ends.
    if (argc == 2)
        return closeWhileRendering(&window, argv[1]) ? 0 : 1;

    QTemporaryDir folder;
    const QString path = folder.filePath("mixed.pdf");
    writeMixedDocument(path, pageCount);

    bool good = measureMemory(&window, path);
    good &= holdsInAQuietMoment([&] { return measureOpening(&window, path); });
    good &= measureJumping(&window, path);
    good &= holdsInAQuietMoment([&] { return measureLeafing(&window, path); });
    good &= holdsInAQuietMoment([&] { return measurePaging(&window, path); });
    good &= holdsInAQuietMoment([&] { return measureScrolling(&window, path); });
    good &= measureClosing(path);

    puts("outside a class:");
    isOutsideClass = true;
    good &= holdsInAQuietMoment([&] { return measureOpening(&window, path); });
    good &= holdsInAQuietMoment([&] { return measureLeafing(&window, path); });
    good &= holdsInAQuietMoment([&] { return measurePaging(&window, path); });
    return good ? 0 : 1;
}
