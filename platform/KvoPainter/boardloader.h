#pragma once

#include "boarddocument.h"
#include "edbfile.h"

#include <KvoUtils/filedownloader.h>

#include <functional>
#include <memory>

// What a board file holds, ready to be shown.
struct LoadedBoard
{
    std::optional<EdbFile> file; // none: it can't be read
    std::shared_ptr<BoardDocument> document;
    QByteArray version; // of a file from the cloud
};

// Reads a board file away from the GUI thread. Each start ends with one signal, never inside the call; the
// next one drops it.
class BoardLoader final : public QObject
{
    Q_OBJECT

public:
    using Reading = std::optional<EdbFile> (*)(const QByteArray &);

    using QObject::QObject;

    void loadFile(const QString &path);
    void loadUrl(const QUrl &url, Reading read = EdbFile::fromBytes); // http and https only

signals:
    void loaded(const LoadedBoard &board);
    void failed(const QString &reason); // translated

private:
    void read(std::function<LoadedBoard()> read);

    std::unique_ptr<FileDownloader> m_download;
    int m_newest = 0;
};
