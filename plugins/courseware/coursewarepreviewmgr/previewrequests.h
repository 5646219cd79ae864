#pragma once

#include "filekey.h"

#include <QHash>
#include <QMap>
#include <QPointer>

// What was asked for with a file.
struct PreviewRequest
{
    explicit PreviewRequest(const QString &fileName = QString())
        : fileName(fileName)
    { }

    QString fileName; // as shown
    QString fileUrl; // where a download gets the file; empty: the cloud is asked
    QPointer<QWidget> previewWidget; // null while the cloud is asked what the file is
    QString localFilePath; // a copy on this computer
    QString shareText1; // of a file from a chat: what it takes to share it again
    QString shareText2;
    bool isCourseFile = false; // an online document that belongs to a course, as its permission says
};

// The files that are open outside a class or on their way there, each of them once.
class PreviewRequests final : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    static void bringToFront(QWidget *window);

    // True: the file is here or on its way. Its window, if it has one, comes to the front.
    bool raiseExistingPreview(const FileKey &key) const;

    bool contains(const FileKey &key) const { return m_requests.contains(key); }
    bool isOnItsWay(const FileKey &key) const { return contains(key) && !value(key).previewWidget; }
    void insert(const FileKey &key, const PreviewRequest &request) { m_requests.insert(key, request); }
    PreviewRequest value(const FileKey &key) const { return m_requests.value(key); }
    PreviewRequest take(const FileKey &key);

    // The file is here as long as the window is. One that the window has shown before is gone.
    void setWindow(const FileKey &key, QWidget *window);
    void removeWindow(QObject *window);
    FileKey keyOf(QObject *window) const { return m_keys.value(window); }

private:
    QMap<FileKey, PreviewRequest> m_requests;
    QHash<QObject *, FileKey> m_keys; // by window; at its end a window can't be asked any more
};
