#include "folderdownload.h"

#include "common/outsideaddress.h"
#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoBase/kvosettings.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QDir>
#include <QFileDialog>

FolderDownload::FolderDownload(QWidget *window)
    : QObject(window)
    , m_window(window)
{ }

void FolderDownload::onDownLoadOnlineDocByUrl(const QString &address)
{
    const QUrl url(address);
    if (!isWebAddress(url)) {
        qWarning() << "A document is not downloaded, its address is no web address:" << url.scheme();
        return;
    }
    auto *dialog = new QFileDialog(
        m_window->window(), trId("ID_ModifyPath"), KvoSettings::instance(QString())->getSaveAsFilesPath());
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(QFileDialog::Directory);
    dialog->setOptions(QFileDialog::ShowDirsOnly | QFileDialog::ReadOnly);
    connect(this, &QObject::destroyed, dialog, &QDialog::reject);
    // Once the dialog has finished: there may be something to say.
    connect(
        dialog, &QFileDialog::fileSelected, this,
        [this, url](const QString &folder) { onLocalBrowseConfirm(url, folder); }, Qt::QueuedConnection);
    dialog->open();
}

void FolderDownload::onLocalBrowseConfirm(const QUrl &url, const QString &folder)
{
    if (folder.isEmpty())
        return;
    QString problem;
    if (!KvoUtils::folderIsWriteable(folder, problem)) {
        ThemeMessageBox<0>::information(
            m_window, KvoUtils::getMessageBoxTitle(QMessageBox::Information), problem);
        return;
    }
    // The page names the file: it stays in the folder, and takes the place of none.
    const QString name = url.path(QUrl::FullyDecoded).section(QLatin1Char('/'), -1);
    if (name.isEmpty()) {
        qWarning() << "A document is not downloaded, its address names no file";
        SimpleMessagePopup::popupSimpleMessage(trId("ID_downloadfailed"), m_window);
        return;
    }
    const QString path
        = KvoUtils::handleSameFileName(QDir(folder).filePath(KvoUtils::toPathEscaped(name)), false);
    qInfo() << "nativePath" << QDir::toNativeSeparators(path);
    auto *downloader = new FileDownloader(this);
    connect(downloader, &FileDownloader::finished, this, [this, downloader, path] {
        qInfo() << "onDownloadFinish::";
        SimpleMessagePopup::popupSimpleMessage(
            trId("ID_documenteditor_Downloaded").arg(QFileInfo(path).fileName()), m_window);
        downloader->deleteLater();
    });
    connect(downloader, &FileDownloader::error, this, [this, downloader](int code, const QString &text) {
        qInfo() << "onDonloadError::" << code << text;
        const bool isOurs = code == FileDownloader::CannotSave; // then the user can do something about it
        SimpleMessagePopup::popupSimpleMessage(isOurs ? text : trId("ID_downloadfailed"), m_window);
        downloader->deleteLater();
    });
    downloader->setTargetUrl(url);
    downloader->setFileLocation(path);
    downloader->keepPlace();
    downloader->startDownload();
}
