#include "hostresources.h"
#include "mixeddocument.h"

#include "pdf/pdfcontrolform.h"
#include "pdf/sequentialpagewidget.h"

#include <QApplication>
#include <QBackingStore>
#include <QElapsedTimer>
#include <QKeyEvent>
#include <QScrollArea>
#include <QScrollBar>
#include <QTemporaryDir>

#include <algorithm>
#include <cstdio>
#include <thread>

static constexpr int pageCount = 500;
static constexpr QSize windowSize(1280, 800);

static double milliseconds(const QElapsedTimer &timer)
{
    return timer.nsecsElapsed() / 1e6;
}

// The value below which the given part of all values lies.
static double quantile(QVector<double> values, double part)
{
    std::sort(values.begin(), values.end());
    return values.at(int(part * (values.size() - 1)));
}

static double residentMegabytes()
{
    QFile file("/proc/self/statm");
    file.open(QFile::ReadOnly);
    return file.readAll().split(' ').at(1).toLongLong() * 4096 / 1e6;
}

static uint threadCount()
{
    return QDir("/proc/self/task").count();
}

static void renderBare(QPdfDocument &document, int page, const QSize &size)
{
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdf::RenderAnnotations | QPdf::RenderForceHalftone);
    document.render(page, size, options);
}

static void runFor(double ms)
{
    QElapsedTimer timer;
    for (timer.start(); milliseconds(timer) < ms;)
        QApplication::processEvents(QEventLoop::AllEvents, 1);
}

// The document form of a class in a window of its own.
class Viewer final
{
public:
    Viewer()
    {
        m_form->resize(windowSize);
        m_window.resize(windowSize);
        m_window.show();
        QApplication::processEvents();
    }
    explicit Viewer(const QString &path)
        : Viewer()
    {
        open(path);
    }

    void open(const QString &path) { m_form->setPdfLocation(QUrl::fromLocalFile(path)); }

    PdfControlForm *form() const { return m_form; }
    SequentialPageWidget *pages() const { return m_form->pageWidget(); }
    QScrollBar *bar() const { return m_form->findChild<QScrollArea *>("scrollArea")->verticalScrollBar(); }

    // Whether the window's own picture has the top of the page.
    bool shows(int page) const
    {
        const auto *window = dynamic_cast<QImage *>(m_window.backingStore()->paintDevice());
        const QPoint point = pages()->mapTo(&m_window, QPoint(600, qRound(pages()->pageTop(page)) + 10));
        if (!window || !window->rect().contains(point))
            return false;
        const QColor colour = window->pixelColor(point);
        const QColor expected = pageColour(page);
        return qAbs(colour.red() - expected.red()) < 8 && qAbs(colour.green() - expected.green()) < 8
            && qAbs(colour.blue() - expected.blue()) < 8;
    }

    void waitFor(int page) const
    {
        while (!shows(page))
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

    void waitUntilOpen() const
    {
        while (!m_form->isScrollRangeReady())
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
    }

private:
    QWidget m_window;
    PdfControlForm *m_form = new PdfControlForm(&m_window);
};

static void measureMemory(const QString &path)
{
    const double before = residentMegabytes();
    Viewer viewer(path);
    viewer.waitUntilOpen();
    double half = 0;
    for (int page = 0; page < pageCount; ++page) {
        viewer.form()->setCurrentPage(page, true);
        viewer.waitFor(page);
        if (page == pageCount / 2)
            half = residentMegabytes();
    }
    const QSize page = viewer.pages()->pageDisplaySize(0).toSize();
    printf("memory: %.0f MB after half of all pages, %.0f MB after all; ten pictures are %.0f MB\n",
        half - before, residentMegabytes() - before, 10.0 * page.width() * page.height() * 4 / 1e6);
}

// Others may use this computer at the same time: the quickest tenth of all runs counts.
static void measureOpening(const QString &path)
{
    QVector<double> bare, shown;
    for (int run = 0; run < 60; ++run) {
        QElapsedTimer timer;
        QSize size;
        {
            Viewer viewer;
            timer.start();
            viewer.open(path);
            viewer.waitFor(0);
            shown.append(milliseconds(timer));
            size = viewer.pages()->pageDisplaySize(0).toSize();
        } // nothing else is rendered from here on

        timer.start();
        std::thread([&] {
            QPdfDocument document;
            document.load(path);
            renderBare(document, 0, size);
            bare.append(milliseconds(timer));
        }).join();
    }
    printf("opening: first page after %.1f ms, bare loading and rendering %.1f ms, ratio %.2f\n",
        quantile(shown, 0.1), quantile(bare, 0.1), quantile(shown, 0.1) / quantile(bare, 0.1));
}

// Someone who looks for something turns three pages a second.
static void measurePaging(const QString &path)
{
    QVector<double> waits, bare;
    QVector<QSize> sizes;
    int missing = 0;
    QElapsedTimer timer;
    {
        Viewer viewer(path);
        viewer.waitUntilOpen();
        for (int page = 1; page < 100; ++page) {
            runFor(330);
            timer.start();
            QKeyEvent key(QEvent::KeyPress, Qt::Key_PageDown, Qt::NoModifier);
            viewer.form()->onWatchedKeysPressed(&key);
            QApplication::processEvents();
            missing += viewer.shows(page) ? 0 : 1;
            viewer.waitFor(page);
            waits.append(milliseconds(timer));
            sizes.append(viewer.pages()->pageDisplaySize(page).toSize());
        }
    }

    QPdfDocument document;
    document.load(path);
    for (int page = 1; page < 100; ++page) {
        timer.start();
        renderBare(document, page, sizes.at(page - 1));
        bare.append(milliseconds(timer));
    }
    printf("paging: next page after %.1f ms, bare rendering %.1f ms, ratio %.2f; %d of %d pages not there at "
           "once\n",
        quantile(waits, 0.5), quantile(bare, 0.5), quantile(waits, 0.5) / quantile(bare, 0.5), missing,
        waits.size());
}

// Sixty frames a second through the whole document, with the thumbnails open.
static void measureScrolling(const QString &path)
{
    Viewer viewer(path);
    viewer.waitUntilOpen();
    viewer.form()->setThumbnailShown(true);
    runFor(500);

    QVector<double> holds;
    const int step = viewer.bar()->maximum() / 1500;
    for (int position = 0; position < viewer.bar()->maximum(); position += step) {
        double longest = 0;
        QElapsedTimer frame, turn;
        frame.start();
        turn.start();
        viewer.bar()->setValue(position);
        do {
            QApplication::processEvents();
            longest = qMax(longest, milliseconds(turn));
            turn.start();
        } while (milliseconds(frame) < 16);
        holds.append(longest);
    }
    printf("scrolling: the GUI thread is held for %.1f ms in a frame (99 %%: %.1f ms, most: %.1f ms)\n",
        quantile(holds, 0.5), quantile(holds, 0.99), quantile(holds, 1));
}

static void closeWhileRendering(const QString &path)
{
    const uint before = threadCount();
    for (int run = 0; run < 2000; ++run) {
        Viewer viewer(path);
        runFor(run % 40);
        viewer.form()->setCurrentPage(run % pageCount, true);
        QApplication::processEvents();
    }
    printf(
        "closing: 2000 times while pages are rendered; %u threads before, %u after\n", before, threadCount());
}

int main(int argc, char *argv[])
{
    setvbuf(stdout, nullptr, _IOLBF, 0);
    qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &text) {
        if (type == QtWarningMsg || type == QtCriticalMsg)
            fprintf(stderr, "%s\n", qPrintable(text));
    });
    QApplication application(argc, argv);
    installHostTexts();
    QTemporaryDir folder;
    const QString path = folder.filePath("mixed.pdf");
    writeMixedDocument(path, pageCount);

    measureMemory(path);
    measureOpening(path);
    measurePaging(path);
    measureScrolling(path);
    closeWhileRendering(path);
}
