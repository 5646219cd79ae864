#pragma once

#include <QObject>

// The client's transfer list: it downloads what is added, and the owners follow their files by id.
class FileTransferState final : public QObject
{
    Q_OBJECT

public:
    enum TransferState { Waiting, Transferring, Failed, Finished };
    Q_ENUM(TransferState)

    static FileTransferState *instance();

signals:
    // Emitted by whoever wants a file. All callers pass 0 and two empty texts.
    void signalAddDownloadFile(const QString &url, const QString &savePath, const QString &uuid, int,
        const QString &, const QString &);

    void signalUpdateTransferProgress(const QString &uuid, int progress); // 0 to 100
    void signalUpdateTransferState(const QString &uuid, FileTransferState::TransferState state);

private:
    FileTransferState();

    void download(const QString &url, const QString &savePath, const QString &uuid);
};
