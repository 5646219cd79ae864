#include "folderdownload.h"

#include "common/outsideaddress.h"
#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoBase/kvosettings.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>

#include <QDir>
#include <QFileDialog>

FolderDownload::FolderDownload(QWidget *window)
    : QObject(window)
    , m_window(window)
    , m_downloader(new FileDownloader(this))
{
    connect(m_downloader, &FileDownloader::finished, this, [] { qInfo() << "onDownloadFinish::"; });
    connect(m_downloader, &FileDownloader::error, this,
        [](int code, const QString &text) { qInfo() << "onDonloadError::" << code << text; });
}

void FolderDownload::start(const QString &url)
{
    m_url = QUrl(url);
    if (!isWebAddress(m_url)) {
        qWarning() << "A document is not downloaded, its address is no web address:" << m_url.scheme();
        return;
    }
    auto *dialog = new QFileDialog(
        m_window, trId("ID_ModifyPath"), KvoSettings::instance(QString())->getSaveAsFilesPath());
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(QFileDialog::Directory);
    dialog->setOptions(QFileDialog::ShowDirsOnly | QFileDialog::ReadOnly);
    // Once the dialog has finished: there may be something to say.
    connect(dialog, &QFileDialog::fileSelected, this, &FolderDownload::fetchInto, Qt::QueuedConnection);
    dialog->open();
}

void FolderDownload::fetchInto(const QString &folder)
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
    const QString name = m_url.path(QUrl::FullyDecoded).section(QLatin1Char('/'), -1);
    if (name.isEmpty()) {
        qWarning() << "A document is not downloaded, its address names no file";
        return;
    }
    const QString path
        = KvoUtils::handleSameFileName(QDir(folder).filePath(KvoUtils::toPathEscaped(name)), false);
    qInfo() << "nativePath" << QDir::toNativeSeparators(path);
    m_downloader->setTargetUrl(m_url);
    m_downloader->setFileLocation(path);
    m_downloader->startDownload();
}
