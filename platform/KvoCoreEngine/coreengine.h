#pragma once

#include <QVariant>

namespace KvoEngine {

// Who is signed in, and where the cloud is. The servers are settings: scheme and host, no slash at the end.
class CoreEngine final
{
public:
    static CoreEngine *instance();

    void signIn(quint64 userId) { m_userId = userId; }
    quint64 userId() const { return m_userId; }

    QString webHost() const; // pages, pictures, media, documents and downloads
    QString apiHost() const; // requests to the cloud service, and its online documents

    // A switch that is turned on for some users at a time.
    QVariant stagedRollout(const QString &key, const QVariant &defaultValue) const;

    // The user acted on a resource that had been loaded before, such as ("pdf", "retry", address).
    void reportResourceAction(const QString &kind, const QString &action, const QString &url);

private:
    CoreEngine() = default;

    quint64 m_userId = 0;
};

} // namespace KvoEngine
