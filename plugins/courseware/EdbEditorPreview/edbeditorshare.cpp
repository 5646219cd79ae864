#include "edbeditorpreview.h"

#include "common/cloudfileoperation.h"
#include "common/localfile.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "kvosharewidget.h"

#include <async/qtfuture.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoCommon/sharetochattool.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/kvoxpainter.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/backgroundcolorbox.h>

#include <QFile>
#include <QProgressBar>
#include <QPushButton>
#include <QtConcurrent>

// --- Sharing

void EdbEditorPreview::shareBtnSlot()
{
    trackUse(QStringLiteral("转发"));
    qInfo() << "CloudFileOperation EDB Share:" << m_fileName << KvoEngine::CoreEngine::instance()->nickname();

    m_shareWidget = new KvoShareWidget(this);
    m_shareWidget->setWindowModality(Qt::ApplicationModal);
    connect(m_shareWidget, &KvoShareWidget::signalClosed, m_shareWidget, &QObject::deleteLater);
    connect(m_shareWidget, &KvoShareWidget::signalShareToZembra, this, &EdbEditorPreview::shareToChat);
    m_shareWidget->show();

    constexpr int Width = 795; // pixels
    KvoFuture::observe(QtConcurrent::run([board = m_edbView->snapshot(), color = backgroundColor()] {
        return board.toImage(color, Width);
    }))
        .subscribe(
            m_shareWidget,
            [popup = m_shareWidget](const QImage &board) { popup->setPixMap(QPixmap::fromImage(board)); },
            [] {});
}

void EdbEditorPreview::shareToChat()
{
    if (m_isNewBoard)
        ShareToChatTool::instance()->shareCloudFile(m_fileKey.userFileId, m_shareWidget,
            m_fileKey.isClassFile, m_fileKey.courseId, false, {}, false, 0);
    else
        emit signalShareFile(m_shareWidget.data());
}

QColor EdbEditorPreview::backgroundColor() const
{
    return QColor(QRgb(m_backColorBox->getSelectedColor()));
}

// --- Downloading

void EdbEditorPreview::downloadBtnSlot()
{
    if (m_isDownloaded && !QFile::exists(m_downloadedFilePath)) { // the user has removed it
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
    repolish(m_downloadBtn);
}

// Whatever is on this computer or on its way there: the button gets the board anew.
void EdbEditorPreview::forgetDownload()
{
    if (m_downloadedFilePath.isEmpty())
        return; // he may be choosing a place just now: that download counts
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

// --- Usage

void EdbEditorPreview::trackUse(const QString &operation, const QMap<QString, QVariant> &values) const
{
    const bool isBoard = m_fileName.size() > 4 && m_fileName.endsWith(QLatin1String(".edb"));
    QMap<QString, QVariant> event{
        {QStringLiteral("operation_type"), operation},
        {QStringLiteral("file_type"), isBoard ? QStringLiteral("Zembra板书") : QStringLiteral("Zembra文件")},
        {QStringLiteral("file_name"), m_fileName},
        {QStringLiteral("file_id"), m_fileId},
    };
    for (auto value = values.begin(); value != values.end(); ++value)
        event.insert(value.key(), value.value());
    trackCloudFileOperation(m_fileKey, event);
}
