#pragma once

#include "accessdisconnected.h"
#include "moleantmoveitem.h"

#include <QObject>

#include <functional>

// Where events of the server connection come in.
class ServerEvents final : public QObject
{
    Q_OBJECT

public:
    static ServerEvents *instance();

signals:
    void received(std::shared_ptr<MoleAntMoveItem> item);
    void received(std::shared_ptr<Relay::AccessDisconnected> event);
};

// Calls back with every event of one kind, on the GUI thread, while it lives and its parent does. The parent
// does not own it.
template <class Event>
class SignalListener final
{
    Q_DISABLE_COPY(SignalListener)

public:
    SignalListener(std::function<void(std::shared_ptr<Event>)> callback, QObject *parent)
        : m_connection(QObject::connect(ServerEvents::instance(),
            qOverload<std::shared_ptr<Event>>(&ServerEvents::received), parent, std::move(callback)))
    { }
    ~SignalListener() { QObject::disconnect(m_connection); }

private:
    const QMetaObject::Connection m_connection;
};
