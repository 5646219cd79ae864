/*
 * Hands every call on to one shared connection, whose run() occupies a detached thread.
 */
#include "vncsession.h"

#include "vncconnection.h"

#include <thread>

VncSession::VncSession(int socket, const QByteArray &password, int patience, QObject *parent)
    : QObject(parent)
    , m_connection(std::make_shared<VncConnection>(socket, password, patience, this))
{
    // The captured shared_ptr keeps the connection alive for as long as run() needs it, even after
    // this object is destroyed.
    std::thread([connection = m_connection] { connection->run(); }).detach();
}

VncSession::~VncSession()
{
    // The connection may outlive this object.
    m_connection->leaveSession();
}

void VncSession::sendPointer(const QPoint &place, int buttons)
{
    m_connection->add({false, 0, place, buttons});
}

void VncSession::sendKey(quint32 symbol, bool pressed)
{
    m_connection->add({true, symbol, QPoint(), pressed});
}

void VncSession::paint(QPainter &painter, const QRect &target, const QRect &exposed)
{
    m_connection->paint(painter, target, exposed);
}
