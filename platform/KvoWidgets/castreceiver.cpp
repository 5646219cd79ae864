/*
 * Listens for connections and turns those with the right code into CastingDevice objects. A
 * connection goes from welcome(), which waits for its greeting, to admit(), which asks for
 * permission if somebody has set one, and then to deviceCame(). Until it is admitted the socket is
 * the receiver's direct child; afterwards it belongs to its device.
 */
#include "castreceiver.h"

#include "castcode.h"
#include "castingdevice.h"
#include "castsocket.h"

#include <QDebug>
#include <QPointer>
#include <QTcpSocket>
#include <QTimer>
#include <QUuid>

namespace {

constexpr int GreetingTimeMs = 5000;
constexpr int MostDevices = 50; // far above what a class has
constexpr int LongestName = 60;

QString nameOf(const CastGreeting &greeting)
{
    // The name comes from the device: line breaks and runs of spaces shrink to single spaces
    // before it is cut to 60 characters.
    const QString name = greeting.name.simplified().left(LongestName);
    if (!name.isEmpty())
        return name;
    return greeting.type == 1 ? QStringLiteral("AppleDevice") : QStringLiteral("DlnaDevice");
}

} // namespace

CastReceiver::CastReceiver(QObject *parent)
    : QObject(parent)
{
    connect(&m_server, &QTcpServer::newConnection, this, [this] {
        while (QTcpSocket *socket = m_server.nextPendingConnection())
            welcome(new CastSocket(socket, this));
    });
}

bool CastReceiver::start()
{
    // A server that listens already can't listen anew, and guests that came with the old code must
    // go.
    stop();
    m_code = CastCode::create();
    for (quint16 port = CastSocket::FirstPort; port <= CastSocket::LastPort; ++port) {
        if (m_server.listen(QHostAddress::Any, port))
            return true;
    }
    // Without a port given, the system chooses a free one.
    return m_server.listen(QHostAddress::Any); // the QR code names it
}

void CastReceiver::stop()
{
    m_server.close();
    // Direct children only: these sockets have no device yet. The others go with their devices.
    for (CastSocket *guest : findChildren<CastSocket *>(QString(), Qt::FindDirectChildrenOnly))
        guest->deleteLater();
    dismissDevices();
}

void CastReceiver::dismissDevices()
{
    for (CastingDevice *device : findChildren<CastingDevice *>())
        device->deleteLater();
}

void CastReceiver::welcome(CastSocket *socket)
{
    socket->noticeLoss();
    connect(socket, &CastSocket::closed, socket, &QObject::deleteLater);
    // As the socket's child the timer can't outlive it. It limits only the wait for the greeting,
    // not the time that a user takes to answer.
    auto *patience = new QTimer(socket);
    patience->setSingleShot(true);
    connect(patience, &QTimer::timeout, socket, &CastSocket::close);
    patience->start(GreetingTimeMs);

    connect(socket, &CastSocket::received, this, [=](CastSocket::Kind kind, const QByteArray &data) {
        // This cuts the connections to the receiver alone. The one that deletes the socket once it
        // is closed stays, since the socket itself is its target.
        socket->disconnect(this); // it has nothing more to say until it is answered
        patience->stop();
        CastGreeting greeting;
        if (kind != CastSocket::Hello || !CastGreeting::fromBytes(data, greeting)) {
            socket->close();
        } else if (!CastCode::isSame(m_code, greeting.code)) {
            qInfo() << "casting refused, the code is wrong:" << socket->peer();
            socket->send(CastSocket::WrongCode);
            socket->close();
        } else {
            admit(socket, greeting);
        }
    });
}

void CastReceiver::admit(CastSocket *socket, const CastGreeting &greeting)
{
    const KvoAirPlayerSenderConnectionInfo info{
        socket->peer(), nameOf(greeting), QUuid::createUuid().toString(QUuid::WithoutBraces), greeting.type};
    const Answer answer = [this, guard = QPointer<CastSocket>(socket), info](bool allowed) {
        if (!guard)
            return; // it has given up
        // Counted when the answer comes, not when the question is asked, since other devices may
        // have been let in meanwhile.
        if (!allowed || findChildren<CastingDevice *>().size() >= MostDevices) {
            guard->send(CastSocket::Refused);
            guard->close();
            return;
        }
        // Takes away the socket's own deletion on closing. From here on left() deletes the device,
        // and the socket with it.
        guard->disconnect(guard); // it belongs to the device from now on
        auto *device = new CastingDevice(guard, info, this);
        connect(device, &CastingDevice::left, device, &QObject::deleteLater);
        emit deviceCame(device);
    };
    if (m_permission)
        m_permission(info.name, socket, answer);
    else
        answer(true);
}
