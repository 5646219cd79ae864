#include "downloadbutton.h"

#include "common/localfile.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewaredownloader.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoUtils/kvoutils.h>

#include <QFile>
#include <QProgressBar>
#include <QPushButton>

DownloadButton::DownloadButton(const Parts &parts, std::function<QString()> fileName, QWidget *window)
    : QObject(window)
    , m_parts(parts)
    , m_fileName(std::move(fileName))
    , m_window(window)
{
    showParts();
    connect(parts.button, &QPushButton::clicked, this, &DownloadButton::onClicked);
    connect(parts.menuButton, &QPushButton::clicked, this, &DownloadButton::showMenu);
    const auto *transfers = FileTransferState::instance();
    connect(transfers, &FileTransferState::signalUpdateTransferProgress, this, &DownloadButton::onProgress);
    connect(transfers, &FileTransferState::signalUpdateTransferState, this, &DownloadButton::onTransfer);
}

void DownloadButton::follow(CoursewareDownloader *downloader)
{
    if (m_downloader) {
        m_downloader->disconnect(this);
        if (!m_downloader->isBusy()) // else the former file is still downloaded
            m_downloader->deleteLater();
    }
    m_downloader = downloader;
    connect(downloader, &CoursewareDownloader::ok, this, &DownloadButton::onPlaceChosen);
    connect(downloader, &CoursewareDownloader::failed, this, [this](const QString &reason) {
        ThemeMessageBox<1>::warning(m_window, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), reason);
    });
    setState(Absent);
}

void DownloadButton::forget()
{
    if (m_state != Absent)
        setState(Absent);
}

void DownloadButton::setVisible(bool visible)
{
    m_isVisible = visible;
    showParts();
}

void DownloadButton::setState(State state)
{
    if (state == Absent)
        m_transfer = KvoBaseUtils::createUuid(); // one may still be on its way
    if (m_state == Here)
        m_parts.button->setToolTip(m_downloadTip);
    if (state == Here) {
        m_downloadTip = m_parts.button->toolTip();
        m_parts.button->setToolTip(trId("ID_Open"));
    }
    m_state = state;
    m_parts.progress->setValue(0);
    m_parts.button->setProperty("downloaded", state == Here);
    repolish(m_parts.button);
    showParts();
}

void DownloadButton::showParts()
{
    m_parts.button->setVisible(m_isVisible);
    m_parts.progress->setVisible(m_isVisible && m_state == OnItsWay && m_parts.progress->value() > 0);
    m_parts.menuButton->setVisible(m_isVisible && m_state == Here);
}

void DownloadButton::onClicked()
{
    if (m_state == Here && !QFile::exists(m_path)) // the user has removed it
        setState(Absent);
    if (m_state == Here)
        openLocalFile(m_path);
    else if (m_state == Absent && m_mayDownload())
        m_downloader->startDownload(m_fileName(), m_transfer);
}

void DownloadButton::onPlaceChosen(const QString &path)
{
    m_path = path;
    setState(OnItsWay);
    emit placeChosen();
}

void DownloadButton::onProgress(const QString &transfer, int progress)
{
    if (transfer != m_transfer)
        return;
    m_parts.progress->setValue(progress);
    showParts();
}

void DownloadButton::onTransfer(const QString &transfer, FileTransferState::TransferState state)
{
    if (transfer != m_transfer)
        return;
    if (state == FileTransferState::Finished)
        setState(Here);
    else if (state == FileTransferState::Failed)
        setState(Absent);
}

void DownloadButton::showMenu()
{
    KvoMenu menu(KvoMenu::Light);
    menu.setItemMargins(m_menuPlace.itemMargins);
    menu.setArrow(Qt::AlignTop, m_menuPlace.arrow);
    menu.addAction(trId("ID_Open"), this, [this] { openLocalFile(m_path); });
    menu.addAction(trId("ID_OpenFolder"), this, [this] { showInExplorer(m_path); });
    menu.exec(m_menuPlace.below->mapToGlobal(m_menuPlace.offset));
}
