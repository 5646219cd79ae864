/*
 * Turns requests for downloads into FileDownloader objects and reports their course under the
 * caller's id. A request arrives as the object's own signal signalAddDownloadFile, which the
 * constructor connects to download(). Several can run side by side, since what belongs to one
 * transfer lives in its downloader and in the lambdas connected to it.
 */
#include "filetransferstate.h"

#include "filedownloader.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QApplication>
#include <QDebug>
#include <QEventLoopLocker>

#include <memory>

FileTransferState *FileTransferState::instance()
{
    static FileTransferState state;
    return &state;
}

FileTransferState::FileTransferState()
{
    qRegisterMetaType<TransferState>();
    // The slot takes the first three arguments; Qt drops the rest.
    connect(this, &FileTransferState::signalAddDownloadFile, this, &FileTransferState::download);
}

void FileTransferState::download(const QString &url, const QString &savePath, const QString &uuid)
{
    const auto downloader = new FileDownloader(QUrl(url), qApp);
    downloader->setFileLocation(savePath);
    downloader->keepPlace();
    // Who quits meanwhile has his file all the same: the program ends after it.
    const auto end
        = [this, downloader, uuid, stay = std::make_shared<QEventLoopLocker>()](TransferState state) {
              // With the downloader go its connections, and with them the last copies of the lock
              // that keeps the program running.
              downloader->deleteLater();
              emit signalUpdateTransferState(uuid, state);
          };

    connect(downloader, &FileDownloader::progress, this, [this, uuid](qint64 received, qint64 total) {
        // Without a known total there is no percentage and nothing is sent. 1500 of 6000 bytes
        // gives 25.
        if (total > 0)
            emit signalUpdateTransferProgress(uuid, static_cast<int>(received * 100 / total));
    });
    connect(downloader, &FileDownloader::finished, this, [end] { end(Finished); });
    connect(downloader, &FileDownloader::error, this, [end, savePath](int code, const QString &text) {
        qWarning() << "Download to" << savePath << "failed:" << code << text;
        constexpr int ReadMs = 5000; // he may be busy elsewhere
        const bool isOurs = code == FileDownloader::CannotSave; // then the user can do something about it
        SimpleMessagePopup::popupSimpleMessage(
            isOurs ? text : qtTrId("ID_downloadfailed"), ReadMs, QApplication::activeWindow());
        end(Failed);
    });
    downloader->startDownload();
    // Finished and Failed can't come inside startDownload(), so Transferring still reaches the
    // owners first.
    emit signalUpdateTransferState(uuid, Transferring);
}
