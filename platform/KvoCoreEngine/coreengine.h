#pragma once

#include <QObject>
#include <QVariant>

class QUrl;

namespace KvoEngine {

// Who is signed in, and where the cloud is. The servers are settings: scheme and host, no slash at the end.
class CoreEngine final : public QObject
{
    Q_OBJECT

public:
    struct User
    {
        quint64 id = 0;
        QString nickname;
        QString telephone;
        QString disk = {}; // which of his cloud disks, where he has several: see OwnFiles
    };

    static CoreEngine *instance();

    void signIn(const User &user);
    quint64 userId() const { return m_user.id; }
    QString nickname() const { return m_user.nickname; }
    QString telephone() const { return m_user.telephone; }
    QString disk() const { return m_user.disk; }

    QString webHost() const; // pages, pictures, media, documents and downloads
    // Whether the service itself has made a page, on whichever of its servers: it may then ask the client for
    // more than any other. Pages that users have made lie under another name of the server.
    bool isOnWebHost(const QUrl &page) const;
    QString apiHost() const; // requests to the cloud service, and its online documents
    QString epptHost() const; // decks made in the client; webHost() unless set
    QString fileHost() const; // files to print; webHost() unless set
    // Where a page is asked for again that the first one didn't deliver; the same unless set.
    QString webRetryHost() const;
    QString epptRetryHost() const;

    qint64 timestamp(); // another one at each call

    // A switch that is turned on for some users at a time.
    QVariant stagedRollout(const QString &key, const QVariant &defaultValue) const;

    // The user acted on a resource that had been loaded before, such as ("pdf", "retry", address).
    void reportResourceAction(const QString &kind, const QString &action, const QString &url);

signals:
    // The client uploads the file, soon or later, and tells the user what became of it.
    void signalSaveToCloudDisk(const QString &path, quint64 folderId);
    void savedToCloudDisk(const QString &path, quint64 userFileId, const QString &fileName);

private:
    CoreEngine() = default;

    User m_user;
    qint64 m_lastTimestamp = 0;
};

} // namespace KvoEngine
