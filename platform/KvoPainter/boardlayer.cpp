#include "boardlayer.h"

#include <LinkEngine/model.h>

BoardLayer::~BoardLayer()
{
    close();
}

void BoardLayer::edit(const BoardEdit &edit)
{
    m_document.apply(edit);
    send(edit);
}

void BoardLayer::send(const BoardEdit &edit)
{
    if (m_channel.isEmpty()) {
        m_unsent.append(edit);
        return;
    }
    const QPointer<Model> model = Model::getInstance();
    if (model && m_directions & Send)
        model->sendFootpath(m_channel, toRecord(edit));
}

void BoardLayer::clear()
{
    m_document.clear();
    m_unsent.clear();
    const QPointer<Model> model = Model::getInstance();
    if (model && m_directions & Send && !m_channel.isEmpty())
        model->clearFootpath({m_channel});
}

void BoardLayer::open(const QString &channel, int directions)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || channel.isEmpty() || channel == m_channel)
        return;

    close();
    m_channel = channel;
    m_directions = directions;
    m_document.clear();
    const QVector<BoardEdit> unsent = std::exchange(m_unsent, {});
    for (const BoardEdit &edit : unsent)
        this->edit(edit);
    if (!(directions & Receive))
        return;

    connect(model, &Model::footpathInform, this,
        [this](const QString &name, const QByteArray &record, quint64 uid) {
            if (name == m_channel)
                receive(record, uid);
        });
    connect(model, &Model::footpathCleared, this, [this](const QString &name) {
        if (name == m_channel)
            m_document.clear();
    });
    model->regFootpath(channel);
}

void BoardLayer::close()
{
    if (m_channel.isEmpty())
        return;
    if (const QPointer<Model> model = Model::getInstance()) {
        disconnect(model, nullptr, this, nullptr);
        model->unRegFootpath(m_channel);
    }
    m_channel.clear();
}

void BoardLayer::receive(const QByteArray &record, quint64 uid)
{
    if (const std::optional<BoardEdit> edit = fromRecord(record))
        m_document.apply(*edit);
    else
        qWarning(
            "Board %s: no edit, the %d bytes from member %llu", qPrintable(m_channel), record.size(), uid);
}
