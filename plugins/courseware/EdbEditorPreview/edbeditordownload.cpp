/*
 * Saves a copy of the board on this computer and opens it, or its folder, once it is there. Two
 * members hold the state: an empty m_downloadedFilePath means nothing has been started, a path
 * without m_isDownloaded means a transfer is under way, and both together mean the copy can be
 * opened. The button acts on that state, while progress and status reports carry a uuid and count
 * only if it equals m_downloadUuid.
 */
#include "edbeditorpreview.h"

#include "common/cloudfileoperation.h"
#include "common/localfile.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewaredownloader/coursewaredownloader.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoUtils/kvoutils.h>

#include <QDebug>
#include <QFile>
#include <QProgressBar>
#include <QPushButton>

void EdbEditorPreview::downloadBtnSlot()
{
    if (m_isDownloaded && !QFile::exists(m_downloadedFilePath)) { // the user has removed it
        // Clears the path too, so this same click goes on to start a new download.
        forgetDownload();
        showButtons();
    }
    if (m_isDownloaded)
        onMenuOpenFile();
    else if (m_downloadedFilePath.isEmpty()) // else it is on its way
        m_downloader->startDownload(m_fileName, m_downloadUuid);
}

void EdbEditorPreview::onDownloadOk(QString savePath)
{
    m_downloadedFilePath = std::move(savePath);
    m_progressBar->setValue(0);
    showButtons();
    QMap<QString, QVariant> values = originOf(m_fileKey);
    values.insert(QStringLiteral("file_id"), m_fileKey.sourceId);
    trackUse(QStringLiteral("下载"), values);
}

void EdbEditorPreview::onDownloadError(QString errorString)
{
    ThemeMessageBox<1>::warning(this, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), errorString);
}

void EdbEditorPreview::downloadProgress(QString uuid, int progress)
{
    if (uuid != m_downloadUuid || progress < 1)
        return;
    m_progressBar->setValue(progress);
    if (progress == 100)
        qInfo() << "EdbEditorPreview downloadProgress done" << uuid;
}

void EdbEditorPreview::downloadStatus(QString uuid, FileTransferState::TransferState state)
{
    if (uuid != m_downloadUuid)
        return;
    // Without a path the next click starts over instead of taking the transfer as still running.
    if (state == FileTransferState::Failed)
        m_downloadedFilePath.clear();
    if (state == FileTransferState::Finished) {
        qInfo() << "EdbEditorPreview downloadStatus done" << uuid << state;
        setDownloaded(true);
    }
    showButtons();
}

void EdbEditorPreview::setDownloaded(bool on)
{
    m_isDownloaded = on;
    m_downloadBtn->setProperty("downloaded", on);
    // A style rule that tests a property is matched again only on a repolish; until then the old
    // picture would stay.
    repolish(m_downloadBtn);
}

// Whatever is on this computer or on its way there: the button gets the board anew.
void EdbEditorPreview::forgetDownload()
{
    if (m_downloadedFilePath.isEmpty())
        return; // he may be choosing a place just now: that download counts
    // Late reports of the former transfer carry the old uuid, so they no longer match and are
    // dropped.
    m_downloadUuid = KvoBaseUtils::createUuid();
    m_downloadedFilePath.clear();
    setDownloaded(false);
}

void EdbEditorPreview::dropdownBtnSlot()
{
    constexpr QPoint BelowArrow(-28, 19);
    KvoMenu menu(KvoMenu::Light);
    menu.setItemMargins({16, 0, 16, 0});
    menu.setArrow(Qt::AlignTop, 35);
    menu.addAction(trId("ID_Open"), this, &EdbEditorPreview::onMenuOpenFile);
    menu.addAction(trId("ID_OpenFolder"), this, &EdbEditorPreview::onMenuOpenFolder);
    // Offset from the button's top left corner: a button at (500, 10) on the screen opens the menu
    // at (472, 29).
    menu.exec(m_downloadBtn->mapToGlobal(QPoint()) + BelowArrow);
}

void EdbEditorPreview::onMenuOpenFile()
{
    openLocalFile(m_downloadedFilePath);
}

void EdbEditorPreview::onMenuOpenFolder()
{
    showInExplorer(m_downloadedFilePath);
}
