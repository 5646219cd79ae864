#pragma once

#include <QHash>
#include <QString>

class QObject;
class WindowStack;

// Files that were asked for and have not opened yet: the cloud says first what they are. Each is known by its
// resolver.
class OpeningFiles final
{
public:
    struct File
    {
        QString windowId;
        bool takesWindow = false;
        QString waitingId; // under which all members list it until it opens; empty: they don't
    };

    void add(const QObject *resolver, const File &file) { m_files.insert(resolver, file); }
    File take(const QObject *resolver) { return m_files.take(resolver); }
    bool isWaitedFor(const QString &waitingId) const;
    bool isOnItsWay(const QString &windowId) const;
    int newWindows(const WindowStack &open) const;

private:
    QHash<const QObject *, File> m_files;
};
