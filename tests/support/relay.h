#pragma once

#include <LinkEngine/classjournal.h>
#include <LinkEngine/classroomlink.h>

#include <QFile>
#include <QFileInfo>
#include <QLocalSocket>

#include <csignal>

#include <sys/socket.h>
#include <sys/un.h>

// The process that listens there; 0: none does.
inline pid_t processAt(const QString &address)
{
    QLocalSocket socket;
    socket.connectToServer(address);
    ucred peer{};
    socklen_t size = sizeof(peer);
    getsockopt(int(socket.socketDescriptor()), SOL_SOCKET, SO_PEERCRED, &peer, &size);
    return peer.pid;
}

// The process in the middle of a class.
inline pid_t relayOf(const QString &room)
{
    return processAt(ClassroomLink::addressOf(room));
}

inline QString journalOf(const QString &room)
{
    return ClassJournal::pathOf(QFileInfo(ClassroomLink::addressOf(room)).fileName());
}

// As some minutes after all have left.
inline void endClass(const QString &room)
{
    ::kill(relayOf(room), SIGKILL);
    QFile::remove(journalOf(room));
}

// As when a network fails: the relay hears nothing of it from this process. False when there was no
// connection.
inline bool cutConnection(const QString &address)
{
    bool found = false;
    const QByteArray path = address.toLocal8Bit();
    for (int descriptor = 3; descriptor < 1024; ++descriptor) {
        sockaddr_un peer{};
        socklen_t size = sizeof(peer);
        if (getpeername(descriptor, reinterpret_cast<sockaddr *>(&peer), &size) == 0 && path == peer.sun_path)
            found = shutdown(descriptor, SHUT_RDWR) == 0;
    }
    return found;
}
