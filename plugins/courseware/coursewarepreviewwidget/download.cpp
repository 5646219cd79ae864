// The download, and the file once it is there.

#include "coursewarepreviewwidget.h"

#include "common/localfile.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "ui_coursewarepreviewwidget.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>

#include <QDebug>
#include <QFile>

// The downloader is a child of the window and goes with it. Its outcome arrives later, through one
// of these two signals.
void CoursewarePreviewWidget::createDownloader()
{
    m_downloader = new CoursewareDownloader(m_fileKey, this);
    connect(m_downloader, &CoursewareDownloader::ok, this, &CoursewarePreviewWidget::onDownloadOk);
    connect(m_downloader, &CoursewareDownloader::failed, this, &CoursewarePreviewWidget::onDownloadError);
}

void CoursewarePreviewWidget::on_btn_download_clicked()
{
    // Must precede the test below: if the file is gone, forgetDownload() clears m_downloaded and
    // the same click starts a new download. A click during a transfer does nothing.
    if (m_downloaded && !QFile::exists(m_localFilePath)) // the user has removed it
        forgetDownload();
    if (m_downloaded)
        onMenuOpenFile();
    else if (!m_isDownloading)
        downloadFile();
}

void CoursewarePreviewWidget::downloadFile()
{
    // The id passed here is the one by which downloadProgress() and downloadStatus() recognize
    // their reports.
    m_downloader->startDownload(m_fileName, m_downloadUuid);
}

void CoursewarePreviewWidget::onDownloadOk(const QString &savePath)
{
    // Kept for opening the file or its folder, and for the check on the next click.
    m_localFilePath = savePath;
    trackCloudFileOperation(QStringLiteral("下载"), usageFileType(), m_fileKey.isClassFile);
    qInfo() << "CloudFileOperation Download:" << m_fileKey.userFileId << m_fileKey.sourceKind
            << KvoEngine::CoreEngine::instance()->nickname();
}

void CoursewarePreviewWidget::onDownloadError(const QString &errorString)
{
    ThemeMessageBox<1>::warning(
        this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), errorString, QMessageBox::Ok);
}

void CoursewarePreviewWidget::downloadProgress(const QString &uuid, int progress)
{
    // Drops reports of other transfers. The bar first appears at 1, not at 0.
    if (uuid != m_downloadUuid || progress < 1)
        return;
    ui->bar_progress->setValue(progress);
    ui->bar_progress->show();
    if (progress == 100)
        qInfo() << "CoursewarePreviewWidget downloadProgress done" << uuid;
}

void CoursewarePreviewWidget::downloadStatus(const QString &uuid, FileTransferState::TransferState state)
{
    if (uuid != m_downloadUuid)
        return;
    // Any state but Transferring ends the transfer, so after a failure the bar goes and the next
    // click can try again. Only Finished marks the file as downloaded.
    m_isDownloading = state == FileTransferState::Transferring;
    if (!m_isDownloading)
        ui->bar_progress->hide();
    if (state != FileTransferState::Finished)
        return;

    qInfo() << "CoursewarePreviewWidget downloadStatus done" << uuid << state;
    setDownloaded(true);
}

void CoursewarePreviewWidget::setDownloaded(bool downloaded)
{
    // Keeps flag, arrow and button style in step. The style sheet doesn't notice a changed
    // property until the repolish.
    m_downloaded = downloaded;
    ui->btn_dropdown->setVisible(downloaded);
    ui->btn_download->setProperty("downloaded", downloaded);
    repolish(ui->btn_download);
}

void CoursewarePreviewWidget::forgetDownload()
{
    // With a new id, late reports of the old transfer no longer match and can't bring back the bar
    // or the downloaded state.
    m_downloadUuid = KvoBaseUtils::createUuid(); // one may still be on its way
    m_isDownloading = false;
    ui->bar_progress->hide();
    setDownloaded(false);
}

void CoursewarePreviewWidget::on_btn_dropdown_clicked()
{
    constexpr QPoint BelowArrow(-35, 15);
    KvoMenu menu(KvoMenu::Light);
    menu.setItemMargins({12, 0, 10, 0});
    menu.setArrow(Qt::AlignTop, 25);
    menu.addAction(trId("ID_Open"), this, &CoursewarePreviewWidget::onMenuOpenFile);
    menu.addAction(trId("ID_OpenFolder"), this, &CoursewarePreviewWidget::onMenuOpenFolder);
    // QPoint() is the button's top left corner: with that at (500, 40), the menu is placed at
    // (465, 55).
    menu.exec(ui->btn_dropdown->mapToGlobal(QPoint()) + BelowArrow);
}

void CoursewarePreviewWidget::onMenuOpenFile()
{
    openLocalFile(m_localFilePath);
}

void CoursewarePreviewWidget::onMenuOpenFolder()
{
    showInExplorer(m_localFilePath);
}
