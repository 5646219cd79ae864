#pragma once

#include <QObject>

class QUrl;
class QWidget;

// Fetches documents as files into folders that the user chooses, several at once. The window says how each
// ends.
class FolderDownload final : public QObject
{
    Q_OBJECT

public:
    explicit FolderDownload(QWidget *window); // the dialog's, too

    void onDownLoadOnlineDocByUrl(const QString &address); // asks for the folder

private:
    void onLocalBrowseConfirm(const QUrl &url, const QString &folder);

    QWidget *const m_window;
};
