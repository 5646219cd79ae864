/*
 * Ties a stream that is offered or watched to the hub for the life of an object: the constructor
 * announces it, the destructor takes it back. Each object hears what the hub receives and picks
 * its own by name, a source by the bare kind, a watcher by "uid/kind". Without a hub nothing is
 * sent or heard.
 */
#include "livestream.h"

#include "livehub.h"

StreamSource::StreamSource(const QByteArray &kind, QObject *parent)
    : QObject(parent)
    , m_kind(kind)
    , m_hub(LiveHub::instance())
{
    if (!m_hub)
        return;
    connect(m_hub, &LiveHub::received, this, &StreamSource::receive);
    m_hub->offer(m_kind, this);
}

StreamSource::~StreamSource()
{
    if (m_hub)
        m_hub->endOffer(m_kind, this);
}

bool StreamSource::isIdle() const
{
    return m_hub && m_hub->isIdle();
}

bool StreamSource::sendPicture(const QByteArray &data, bool isComplete)
{
    return counts() && m_hub->send(Message::Picture, m_kind, data, isComplete);
}

void StreamSource::sendSound(const QByteArray &data)
{
    if (counts())
        m_hub->send(Message::Sound, m_kind, data, false);
}

void StreamSource::receive(const Message &message)
{
    if (message.name != m_kind)
        return;
    // A request that comes when another source holds the kind is meant for that one. Here it
    // counts as the end of watching, and unwatched() comes once, as m_isWatched is cleared with
    // it.
    if (message.kind == Message::StreamWanted && counts()) {
        m_isWatched = true;
        emit completeWanted(message.flags & Message::Missed);
    } else if (m_isWatched
        && (message.kind == Message::StreamUnwanted || message.kind == Message::StreamWanted)) {
        m_isWatched = false;
        emit unwatched();
    }
}

bool StreamSource::counts() const
{
    return m_hub && m_hub->source(m_kind) == this;
}

// For uid 7 and kind "cam" the name is "7/cam", as the relay writes it on what it passes on.
StreamWatch::StreamWatch(quint64 uid, const QByteArray &kind, QObject *parent)
    : QObject(parent)
    , m_name(QByteArray::number(uid) + '/' + kind)
    , m_hub(LiveHub::instance())
{
    if (!m_hub)
        return;
    connect(m_hub, &LiveHub::received, this, &StreamWatch::receive);
    m_hub->watch(m_name);
}

StreamWatch::~StreamWatch()
{
    if (m_hub)
        m_hub->leave(m_name);
}

void StreamWatch::receive(const Message &message)
{
    if (message.name != m_name)
        return;
    if (message.kind == Message::Picture)
        emit picture(message.data, message.flags & Message::Complete);
    else if (message.kind == Message::Sound)
        emit sound(message.data);
}
