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

void LiveHub::change(QHash<QByteArray, int> &streams, const QByteArray &name, int by, Message::Kind kind)
{
    int &count = streams[name];
    const bool wasOpen = count > 0;
    count += by;
    const bool isOpen = count > 0;
    if (!isOpen)
        streams.remove(name);
    // Who comes as well has to hear the same: that somebody watches, or what a complete picture looks like.
    if (isOpen != wasOpen || by > 0)
        m_link.send({kind, name});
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

void LiveHub::startOver()
{
    for (auto stream = m_offered.cbegin(); stream != m_offered.cend(); ++stream)
        m_link.send({Message::OfferStream, stream.key()});
    for (auto stream = m_watched.cbegin(); stream != m_watched.cend(); ++stream)
        m_link.send({Message::WatchStream, stream.key()});
}
