#include "mixeddocument.h"

#include "pdf/sequentialpagewidget.h"

#include <QApplication>
#include <QBackingStore>
#include <QElapsedTimer>
#include <QFile>
#include <QPdfDocument>
#include <QScrollArea>
#include <QScrollBar>
#include <QTemporaryDir>

#include <algorithm>
#include <cstdio>

static constexpr int pageCount = 500;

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

static QImage renderBare(QPdfDocument &document, int page, const QSize &size)
{
    QPdfDocumentRenderOptions options;
    options.setRenderFlags(QPdf::RenderAnnotations | QPdf::RenderForceHalftone);
    return document.render(page, size, options);
}

// The page view in a scroll area, as the forms use it.
class Viewer final
{
public:
    Viewer()
    {
        m_area.setWidgetResizable(true);
        m_area.setFrameShape(QFrame::NoFrame);
        m_area.setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
        m_area.setWidget(m_view);
        m_area.resize(1280, 800);
        m_area.show();
        QApplication::processEvents();
        m_view->scaleToWidth(m_area.viewport()->width());
    }

    SequentialPageWidget *view() const { return m_view; }
    void scrollTo(int position) { m_area.verticalScrollBar()->setValue(position); }
    int position() const { return m_area.verticalScrollBar()->value(); }
    int end() const { return m_area.verticalScrollBar()->maximum(); }

    QSize pictureSize(int page) const { return m_view->pageDisplaySize(page).toSize(); }

    // Whether the window's own picture shows the top of the page.
    bool shows(int page) const
    {
        const auto *window = dynamic_cast<QImage *>(m_area.backingStore()->paintDevice());
        const QPoint point(200, qRound(m_view->pageTop(page)) - position() + 10);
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

private:
    QScrollArea m_area;
    SequentialPageWidget *m_view = new SequentialPageWidget;
};

static void measureOpening(const QString &path)
{
    QVector<double> bare, shown;
    for (int run = 0; run < 15; ++run) {
        Viewer viewer;
        QPdfDocument document;
        QElapsedTimer timer;
        QObject::connect(&document, &QPdfDocument::statusChanged, [&timer](QPdfDocument::Status status) {
            if (status == QPdfDocument::Ready)
                timer.start();
        });
        viewer.view()->setDocument(&document);
        document.load(path);
        viewer.waitFor(0);
        shown.append(milliseconds(timer));
        const QSize size = viewer.pictureSize(0);
        viewer.view()->setDocument(nullptr);

        QPdfDocument other;
        other.load(path);
        timer.start();
        renderBare(other, 0, size);
        bare.append(milliseconds(timer));
    }
    const double ratio = quantile(shown, 0.5) / quantile(bare, 0.5);
    printf("opening: first page after %.1f ms, bare render %.1f ms, ratio %.2f\n", quantile(shown, 0.5),
        quantile(bare, 0.5), ratio);
}

static void measurePaging(const QString &path)
{
    QPdfDocument document;
    document.load(path);
    Viewer viewer;
    viewer.view()->setDocument(&document);
    viewer.waitFor(0);

    QVector<double> waits, bare;
    int missing = 0;
    for (int page = 1; page < 120; ++page) {
        QElapsedTimer timer;
        timer.start();
        while (milliseconds(timer) < 150) // someone who looks for something turns pages at this pace
            QApplication::processEvents(QEventLoop::AllEvents, 5);

        timer.start();
        viewer.scrollTo(qRound(viewer.view()->pageTop(page)));
        QApplication::processEvents();
        missing += viewer.shows(page) ? 0 : 1;
        viewer.waitFor(page);
        waits.append(milliseconds(timer));
    }
    QPdfDocument other;
    other.load(path);
    for (int page = 1; page < 120; ++page) {
        QElapsedTimer timer;
        timer.start();
        renderBare(other, page, viewer.pictureSize(page));
        bare.append(milliseconds(timer));
    }
    printf(
        "paging: next page after %.1f ms (99 %%: %.1f ms), bare render %.1f ms (99 %%: %.1f ms), ratio %.2f, "
        "%d of %d not there at once\n",
        quantile(waits, 0.5), quantile(waits, 0.99), quantile(bare, 0.5), quantile(bare, 0.99),
        quantile(waits, 0.5) / quantile(bare, 0.5), missing, waits.size());
    viewer.view()->setDocument(nullptr);
}

static void measureScrolling(const QString &path)
{
    const double empty = residentMegabytes();
    QPdfDocument other;
    other.load(path);
    for (int page = 0; page < pageCount; ++page)
        renderBare(other, page, QSize(1270, 1600));
    const double bare = residentMegabytes() - empty;

    QPdfDocument document;
    document.load(path);
    Viewer viewer;
    viewer.view()->setDocument(&document);
    viewer.waitFor(0);

    QVector<double> holds;
    for (int position = 0; position < viewer.end(); position += 90) {
        QElapsedTimer frame;
        frame.start();
        viewer.scrollTo(position);
        do {
            QElapsedTimer timer;
            timer.start();
            QApplication::processEvents();
            holds.append(milliseconds(timer));
        } while (milliseconds(frame) < 4);
    }
    printf("scrolling: the GUI thread is held for %.2f ms (99 %%), %.2f ms at most, in %d turns\n",
        quantile(holds, 0.99), quantile(holds, 1), holds.size());
    printf("memory: %.0f MB more after all pages; bare rendering of them keeps %.0f MB, ten pictures are "
           "%.0f MB\n",
        residentMegabytes() - empty - bare, bare, 10 * 1270 * 1800 * 4 / 1e6);
    viewer.view()->setDocument(nullptr);
}

static void closeWhileRendering(const QString &path)
{
    const auto threads = [] { return QDir("/proc/self/task").count(); };
    const uint before = threads();
    for (int run = 0; run < 2000; ++run) {
        auto document = std::make_unique<QPdfDocument>();
        document->load(path);
        Viewer viewer;
        viewer.view()->setDocument(document.get());
        QApplication::processEvents();
        viewer.scrollTo(run * 400);
        QApplication::processEvents();
        viewer.view()->setDocument(nullptr);
    }
    printf("closing: 2000 times while a page is rendered, %d threads before, %d after\n", before, threads());
}

int main(int argc, char *argv[])
{
    qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &, const QString &text) {
        if (type != QtInfoMsg)
            fprintf(stderr, "%s\n", qPrintable(text));
    });
    setvbuf(stdout, nullptr, _IOLBF, 0);
    QApplication application(argc, argv);
    QTemporaryDir folder;
    const QString path = folder.filePath("mixed.pdf");
    writeMixedDocument(path, pageCount);

    if (argc > 1) {
        const double empty = residentMegabytes();
        QPdfDocument document;
        document.load(path);
        if (QByteArray(argv[1]) == "bare") {
            for (int page = 0; page < pageCount; ++page) {
                renderBare(document, page, QSize(1270, 1600));
                if (page % 50 == 0)
                    printf("%d %.0f\n", page, residentMegabytes() - empty);
            }
        } else {
            Viewer viewer;
            viewer.view()->setDocument(&document);
            for (int page = 0; page < pageCount; ++page) {
                viewer.scrollTo(qRound(viewer.view()->pageTop(page)));
                viewer.waitFor(page);
                if (page % 50 == 0)
                    printf("%d %.0f\n", page, residentMegabytes() - empty);
            }
            viewer.view()->setDocument(nullptr);
        }
        return 0;
    }
    measureOpening(path);
    measurePaging(path);
    measureScrolling(path);
    closeWhileRendering(path);
}
