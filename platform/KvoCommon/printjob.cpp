#include "printjob.h"

#include "documentpages.h"

#include <KvoBase/wholefile.h>

#include <QFileInfo>
#include <QPageSize>
#include <QPainter>
#include <QPdfWriter>
#include <QPrinter>
#include <QSaveFile>
#include <QTextDocument>
#include <QThread>
#include <QTimer>

#include <cups/cups.h>

namespace {

constexpr int Resolution = 300; // dots per inch
constexpr double PointsPerInch = 72;

// Notices when only a part was written, which the writer of the PDF file doesn't.
class CheckedFile final : public QSaveFile
{
public:
    using QSaveFile::QSaveFile;

    bool commitAll() { return m_isWhole && WholeFile::commit(*this); }

protected:
    qint64 writeData(const char *data, qint64 size) override
    {
        const qint64 written = QSaveFile::writeData(data, size);
        m_isWhole = m_isWhole && written == size;
        return written;
    }

private:
    bool m_isWhole = true;
};

// A file's pages are as large as the document's, a printer's as its paper.
void setPage(QPdfWriter &writer, const QSizeF &points)
{
    writer.setPageSize(QPageSize(points, QPageSize::Point, QString(), QPageSize::ExactMatch));
}

void setPage(QPrinter &printer, const QSizeF &points)
{
    printer.setPageOrientation(
        points.width() > points.height() ? QPageLayout::Landscape : QPageLayout::Portrait);
}

// With a margin and page numbers.
QString pagesOf(const QString &document)
{
    if (!document.endsWith(QLatin1String(".txt")))
        return document;
    const QString pages = document + QStringLiteral(".pdf");
    QPdfWriter writer(pages);
    writer.setPageSize(QPageSize(QPageSize::A4));
    QTextDocument text(QString::fromUtf8(WholeFile::read(document)));
    QFont font = text.defaultFont();
    font.setPointSize(11); // the program's own may be measured in pixels, and paper has many
    text.setDefaultFont(font);
    text.print(&writer);
    return pages;
}

} // namespace

PrintJob::PrintJob(const QString &document, const QString &printer, const QString &path, QObject *parent)
    : QObject(parent)
    , m_thread(QThread::create([=] {
        const bool success = print(document, printer, path);
        if (!m_isStopped)
            emit finished(success, m_problem);
    }))
{
    connect(m_thread.get(), &QThread::finished, this, [this] {
        m_hasEnded = true;
        if (m_isLeft)
            deleteLater();
    });
    // Once somebody listens: without its program it ends at once.
    QTimer::singleShot(0, m_thread.get(), [this] { m_thread->start(); });
}

PrintJob::~PrintJob()
{
    m_isStopped = true;
    m_thread->wait();
}

void PrintJob::Leave::operator()(PrintJob *job) const
{
    job->m_isStopped = true;
    job->m_isLeft = true;
    job->disconnect();
    if (job->m_hasEnded)
        job->deleteLater();
}

bool PrintJob::print(const QString &document, const QString &printerName, const QString &path)
{
    const QString pages = pagesOf(document);
    if (!printerName.isEmpty()) {
        QPrinter printer;
        printer.setPrinterName(printerName);
        printer.setDocName(QFileInfo(document).completeBaseName());
        printer.setColorMode(QPrinter::Color); // some queues don't say that they can
        printer.setResolution(Resolution);
        if (!printer.isValid() || !printPages(pages, printer) || printer.printerState() == QPrinter::Error)
            return false;
        // Qt says nothing of a queue that has refused the job.
        const bool isTaken = cupsLastError() < IPP_STATUS_REDIRECTION_OTHER_SITE;
        if (!isTaken)
            m_problem = QString::fromUtf8(cupsLastErrorString());
        return isTaken;
    }

    if (path.isEmpty())
        return !DocumentPages(pages, m_isStopped).sizes().isEmpty();
    CheckedFile file(path);
    if (!file.open(QIODevice::WriteOnly))
        return false;
    QPdfWriter writer(&file);
    writer.setResolution(Resolution);
    writer.setPageMargins({});
    return printPages(pages, writer) && file.commitAll();
}

template <class Device>
bool PrintJob::printPages(const QString &document, Device &device)
{
    DocumentPages pages(document, m_isStopped);
    const QVector<QSizeF> sizes = pages.sizes();
    if (sizes.isEmpty())
        return false;

    QPainter painter;
    bool isOrdered = false;
    for (int page = 0; page < sizes.size(); ++page) {
        const QSizeF &points = sizes.at(page);
        setPage(device, points);
        const bool isReady = page == 0 ? painter.begin(&device) : device.newPage();
        if (!isReady)
            return false;

        const QSize paper(device.width(), device.height());
        const QSize size = (points * Resolution / PointsPerInch).toSize().scaled(paper, Qt::KeepAspectRatio);
        if (!isOrdered)
            pages.order(page, size);
        const QImage picture = pages.take();
        if (picture.isNull())
            return false;
        // The next one is drawn while this one goes to the paper. Of another size it has to wait for its own.
        isOrdered = page + 1 < sizes.size() && sizes.at(page + 1) == points;
        if (isOrdered)
            pages.order(page + 1, size);
        painter.drawImage((paper.width() - size.width()) / 2, (paper.height() - size.height()) / 2, picture);
        emit progress(page + 1, sizes.size());
    }
    return painter.end();
}
