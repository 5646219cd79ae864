#pragma once

#include "message.h"

#include <QHash>
#include <QObject>
#include <QVector>

class ClassroomLink;
class StreamSource;

// The streams that this member offers and watches in a class: told to the relay once for all who ask here,
// and again after a lost connection. See StreamSource and StreamWatch.
class LiveHub final : public QObject
{
    Q_OBJECT

public:
    explicit LiveHub(ClassroomLink &link);

    static LiveHub *instance(); // of the class that the user is in; null outside

    // A window that makes its browser anew has two sources of a kind for a moment: the last one counts.
    void offer(const QByteArray &kind, const StreamSource *source);
    void endOffer(const QByteArray &kind, const StreamSource *source);
    const StreamSource *source(const QByteArray &kind) const;
    void watch(const QByteArray &name);
    void leave(const QByteArray &name);
    bool send(Message::Kind kind, const QByteArray &stream, const QByteArray &data, bool isComplete);
    bool isIdle() const;

    void receive(const Message &message);
    void stop(); // the connection is lost: nobody watches any more
    void startOver(); // it is back, and the relay says who watches

signals:
    void received(const Message &message);

private:
    ClassroomLink &m_link;
    QHash<QByteArray, QVector<const StreamSource *>> m_offered;
    QHash<QByteArray, int> m_watched;
};
