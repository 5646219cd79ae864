#pragma once

#include <QObject>
#include <QUrl>

class FileDownloader;
class QWidget;

// Fetches a document as a file into a folder that the user chooses. How it ends stands in the log.
class FolderDownload final : public QObject
{
    Q_OBJECT

public:
    explicit FolderDownload(QWidget *window); // the dialog's

    void start(const QString &url); // asks for the folder

private:
    void fetchInto(const QString &folder);

    QWidget *const m_window;
    FileDownloader *const m_downloader;
    QUrl m_url;
};
