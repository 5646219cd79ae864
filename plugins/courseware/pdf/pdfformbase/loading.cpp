/*
 * Brings a document from its address to the screen. setPdfLocation clears the state of the
 * document before, then loads a local file at once or starts a download, whose bytes
 * onFileDownloaded stores in a temporary file on a worker thread. Either way load hands a file
 * name to the page widget, which reports back through onFirstPageReady and onPdfReady. Failures on
 * the way meet in showErrorMsg, and retryLoading resumes from the furthest point reached.
 */
#include "pdfformbase.h"

#include "common/cloudresourcereload.h"
#include "common/filesizetext.h"
#include "common/textid.h"
#include "pdf/pdfsidepanel.h"
#include "pdf/sequentialpagewidget.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/errorwidget.h>

#include <async/qtfuture.h>
#include <QDebug>
#include <QLabel>
#include <QSlider>
#include <QStackedWidget>
#include <QtConcurrent>

void PdfFormBase::setPdfLocation(const QUrl &url)
{
    setScrollBarOffset(0.0);
    m_originOffsetFromTop = 0.0;
    m_pageScrollTimer.stop();
    m_pageCount = 0; // of the document before: it is neither shown again nor scrolled
    m_scrollRangeReady = false;
    m_location = url;
    // The old downloader takes its connections along when it goes, as well as the pending
    // subscription that would load its stored file.
    if (m_downloader)
        m_downloader->deleteLater();
    if (url.isLocalFile())
        load(url.toLocalFile());
    else
        startDownload(url);
}

void PdfFormBase::startDownload(const QUrl &url)
{
    m_downloader = new FileDownloader(this);
    m_downloader->calcSpeed(true);
    m_downloader->setDownloadLimit(m_downloadLimit);
    m_downloader->setCacheEnable(m_cacheEnable);
    m_downloader->setTargetUrl(url);
    connect(m_downloader, &FileDownloader::progress, this, &PdfFormBase::setDownloadProgress);
    connect(m_downloader, &FileDownloader::speed, this, &PdfFormBase::setDownloadSpeed);
    connect(m_downloader, &FileDownloader::contentLengthChanged, this, &PdfFormBase::setFileSize);
    connect(m_downloader, &FileDownloader::finished, this, &PdfFormBase::onFileDownloaded);
    connect(m_downloader, &FileDownloader::error, this, &PdfFormBase::showErrorMsg);
    // Kept apart from the set-up, so that retryLoading can start the same downloader again without
    // connecting its signals twice.
    download();
}

void PdfFormBase::download()
{
    m_parts.progress->setValue(0);
    m_percentLabel->hide();
    m_parts.stack->setCurrentWidget(m_parts.downloadPage);
    m_downloader->startDownload();
}

void PdfFormBase::setDownloadProgress(qlonglong received, qlonglong total)
{
    // The slider counts hundredths of a percent: a file may have more bytes than it has numbers.
    m_parts.progress->setMaximum(10000);
    // 5 MB of 20 MB gives 2500, which placePercent prints as 25.00%. A total that is not known yet
    // counts as 0 percent rather than as a divisor.
    m_parts.progress->setValue(total > 0 ? int(10000.0 * received / total) : 0);
    m_percentLabel->show();
    placePercent();
}

// Centred over the slider's handle.
void PdfFormBase::placePercent()
{
    const int value = m_parts.progress->value();
    // The centre of the handle is taken to stop 7 pixels short of either end. A slider at x 100
    // and 415 wide leaves 107 to 507, so a value of 2500 puts the handle at 207.
    const QRect slider = m_parts.progress->geometry().adjusted(7, 0, -7, 0);
    const QPointF handle = slider.topLeft() + QPointF(slider.topRight() - slider.topLeft()) * value / 10000.0;
    m_percentLabel->setText(QString("%1%").arg(value / 100.0, 0, 'f', 2));
    // The text changes in width, as from 9.99% to 10.00%, so the label takes its new size before
    // it is centred by it.
    m_percentLabel->adjustSize();
    m_percentLabel->move(
        handle.toPoint() - QPoint(m_percentLabel->width() / 2, m_percentLabel->height() + 5));
}

void PdfFormBase::setDownloadSpeed(qlonglong bytes, qlonglong ms)
{
    // 500000 bytes in 250 ms make 2000000 bytes per second.
    m_parts.speed->setText(fileSizeText(qlonglong(bytes * 1000.0 / ms)) + "/s");
}

void PdfFormBase::setFileSize(qlonglong fileSize)
{
    m_parts.size->setText(fileSizeText(fileSize));
}

void PdfFormBase::onFileDownloaded()
{
    const QByteArray data = m_downloader->downloadedData();
    if (data.isEmpty()) {
        qInfo() << "empty pdf file";
        showErrorMsg(-1, trId("ID_emptyfile"));
        return;
    }
    // The local copy shares the bytes, so they outlive this and pass to the worker.
    m_downloader->clearDownloadedData();
    using File = std::shared_ptr<TemporaryFileEx>;
    // Runs on a worker thread and so touches nothing of the form: it holds the bytes and the file
    // by value. A short write counts as a failure, and the flush makes the bytes visible to
    // whoever opens the file by name. A null result means failure.
    const auto store = [data, file = std::make_shared<TemporaryFileEx>()] {
        if (file->open() && file->write(data) == data.size() && file->flush())
            return file;
        qWarning() << "the document can't be stored:" << file->errorString();
        return File();
    };
    const auto onStored = [this](const File &file) {
        m_downloader->deleteLater();
        if (!file) {
            showErrorMsg(-1, trId("ID_pdfform_CannotStoreFile"));
            return;
        }
        // Holds on to the file object for as long as m_file names its file.
        m_tempFile = file;
        load(file->fileName());
    };
    // Another document may be asked for meanwhile: then this downloader goes.
    KvoFuture::observe(QtConcurrent::run(store)).subscribe(m_downloader, onStored, [] {});
}

void PdfFormBase::load(const QString &file)
{
    // Remembered for the side panel and for retryLoading, which can then load again without a
    // download.
    m_file = file;
    m_pageWidget->setDocument(file, m_initialPage);
}

void PdfFormBase::dropDocument()
{
    if (m_downloader)
        m_downloader->deleteLater();
    m_pageWidget->setDocument(QString());
}

void PdfFormBase::onFirstPageReady()
{
    // With another initial page, page 0 would flash up before the jump; then the document shows in
    // onPdfReady.
    if (m_initialPage == 0)
        m_parts.stack->setCurrentWidget(m_parts.documentPage);
}

void PdfFormBase::onPdfReady()
{
    // Also keeps the index below from becoming -1.
    if (m_pageWidget->pageCount() == 0) {
        showErrorMsg(-1, trId("ID_pdfform_PageCountIsXero"));
        return;
    }

    // From here on the view may move to its place at any moment.
    m_sidePanel->setDocument(m_file, m_pageWidget->bookmarks());
    m_sidePanel->setOriginPageSize(m_pageWidget->pageSizes());
    // An initial page of 12 in a document of 10 pages becomes index 9. This has to precede
    // setPageCount, which shows m_currentPage + 1.
    m_currentPage = qMin(m_initialPage, m_pageWidget->pageCount() - 1);
    m_sidePanel->setCurrentPage(m_currentPage);
    setPageCount(m_pageWidget->pageCount());
    onParsePdfFinished();
    emit signalPdfReady();

    recaculateHeight();
    if (!m_scrollRangeReady) // the pages had their size before
        onScrollBarRangeChanged();
}

void PdfFormBase::onParsePdfFinished()
{
    m_parts.stack->setCurrentWidget(m_parts.documentPage);
    // Applies what setAuthority was told while there were no pages to control.
    setControlEnabled(m_authority);
}

void PdfFormBase::setPageCount(int count)
{
    log("setPageCount");
    m_pageCount = count;
    setCurrentPageText(m_currentPage + 1, count);
}

void PdfFormBase::showErrorMsg(int errorCode, const QString &errorString)
{
    log("showErrorMsg") << errorCode << errorString;
    if (!hasPages()) // else its pages soon show again
        setControlEnabled(false);
    m_parts.stack->setCurrentWidget(m_parts.errorPage);
    m_parts.errorPage->setErrorHintWithAutoReload(errorString);

    CloudResourceFailure failure;
    failure.status = errorCode;
    failure.text = errorString;
    // Names the address asked for, not the temporary file.
    failure.loadUrl = failure.resourceUrl = m_location.toString();
    failure.fromClassroom = m_fromClassroom;
    failure.namesLesson = m_fromClassroom;
    failure.userFileId = m_userFileId;
    failure.fileType = m_fileType;
    reportCloudResourceReload(failure);
}

// There are three ways back: with pages at hand the stored file is loaded again, with a downloader
// the download is resumed, and otherwise, as for a local file, everything starts anew.
void PdfFormBase::retryLoading()
{
    if (hasPages()) { // the program that draws them has died
        KvoEngine::CoreEngine::instance()->reportResourceAction("pdf", "retry", m_location.toString());
        load(m_file);
        m_parts.stack->setCurrentWidget(m_parts.documentPage);
        return;
    }
    log("retryLoading");
    if (m_downloader) // it has what came before the line broke
        download();
    else
        setPdfLocation(m_location);
}
