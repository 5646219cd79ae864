/*
 * Keeps the sources offered for each kind and the number of watchers for each name, and tells the
 * link what changes. Incoming messages go out to all through received(). Both tables outlast a
 * lost connection: stop() tells the sources that nobody watches, and startOver() announces
 * everything again from the tables.
 */
#include "livehub.h"

#include "classroomlink.h"
#include "model.h"

LiveHub::LiveHub(ClassroomLink &link)
    : m_link(link)
{ }

LiveHub *LiveHub::instance()
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->liveHub() : nullptr;
}

void LiveHub::offer(const QByteArray &kind, const StreamSource *source)
{
    m_offered[kind].append(source);
    m_link.send({Message::OfferStream, kind}); // answered with whether somebody watches
}

void LiveHub::endOffer(const QByteArray &kind, const StreamSource *source)
{
    // Must be asked before the removal, which may make another source the last one.
    const bool counted = source == this->source(kind);
    m_offered[kind].removeOne(source);
    // With A and then B offered, the end of A sends nothing, while the end of B offers the stream
    // anew for A. Only when the last of them ends does EndStream go out.
    if (m_offered.value(kind).isEmpty()) {
        m_offered.remove(kind);
        m_link.send({Message::EndStream, kind});
    } else if (counted) {
        m_link.send({Message::OfferStream, kind}); // the one before goes on
    }
}

const StreamSource *LiveHub::source(const QByteArray &kind) const
{
    const auto sources = m_offered.constFind(kind);
    // last() needs a list that is not empty; endOffer() sees to that by removing the entry
    // together with its last source.
    return sources == m_offered.cend() ? nullptr : sources->last();
}

void LiveHub::watch(const QByteArray &name)
{
    ++m_watched[name];
    m_link.send({Message::WatchStream, name}); // also for a second one: it needs a complete picture as well
}

void LiveHub::leave(const QByteArray &name)
{
    // Each leave() needs a watch() before it. After two of those, the first leave() only counts
    // down to 1 and the second one tells the relay.
    if (--m_watched[name] > 0)
        return;
    m_watched.remove(name);
    m_link.send({Message::LeaveStream, name});
}

bool LiveHub::send(Message::Kind kind, const QByteArray &stream, const QByteArray &data, bool isComplete)
{
    return m_link.sendLive({kind, stream, data, quint8(isComplete ? Message::Complete : 0)});
}

bool LiveHub::isIdle() const
{
    return m_link.isLiveIdle();
}

void LiveHub::receive(const Message &message)
{
    emit received(message);
}

void LiveHub::stop()
{
    // A copy of the keys, as a slot may begin or end an offer and so change m_offered during the
    // loop.
    const QList<QByteArray> kinds = m_offered.keys();
    for (const QByteArray &kind : kinds)
        emit received({Message::StreamUnwanted, kind});
}

void LiveHub::startOver()
{
    // A kind with several sources is offered once, since the relay sees only this one connection.
    for (auto stream = m_offered.cbegin(); stream != m_offered.cend(); ++stream)
        m_link.send({Message::OfferStream, stream.key()});
    for (auto stream = m_watched.cbegin(); stream != m_watched.cend(); ++stream)
        m_link.send({Message::WatchStream, stream.key()});
}
