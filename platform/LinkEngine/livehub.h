#pragma once

#include "message.h"

#include <QHash>
#include <QObject>

class ClassroomLink;

// The streams that this member offers and watches in a class: told to the relay once for all who ask here,
// and again after a lost connection. See StreamSource and StreamWatch.
class LiveHub final : public QObject
{
    Q_OBJECT

public:
    explicit LiveHub(ClassroomLink &link);

    static LiveHub *instance(); // of the class that the user is in; null outside

    void offer(const QByteArray &kind) { change(m_offered, kind, 1, Message::OfferStream); }
    void endOffer(const QByteArray &kind) { change(m_offered, kind, -1, Message::EndStream); }
    void watch(const QByteArray &name) { change(m_watched, name, 1, Message::WatchStream); }
    void leave(const QByteArray &name) { change(m_watched, name, -1, Message::LeaveStream); }
    bool send(Message::Kind kind, const QByteArray &stream, const QByteArray &data, bool isComplete);
    bool isIdle() const;

    void receive(const Message &message);
    void startOver(); // the connection is back

signals:
    void received(const Message &message);

private:
    void change(QHash<QByteArray, int> &streams, const QByteArray &name, int by, Message::Kind kind);

    ClassroomLink &m_link;
    QHash<QByteArray, int> m_offered;
    QHash<QByteArray, int> m_watched;
};
