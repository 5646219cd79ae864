#pragma once

#include "message.h"

#include <QHash>

#include <vector>

// The strokes of one channel, or the steps in a text, as a class keeps them.
class KeptStrokes final
{
public:
    void add(const Message &stroke);
    void removeUntil(qint64 time);

    const std::vector<Message> &all() const { return m_strokes; } // the oldest first
    bool contains(const Message &stroke) const; // its sender has said it before
    qint64 size() const { return m_size; } // in bytes

    // Last, or in the place of what it replaces. That comes back.
    static std::vector<Message> addTo(std::vector<Message> &messages, const Message &message);

private:
    using Number = std::pair<quint64, quint32>; // of one of a sender's last 65536 messages
    static Number numberOf(const Message &stroke);
    void forget(const std::vector<Message> &strokes);

    std::vector<Message> m_strokes;
    QMultiHash<Number, QByteArray> m_dataOf;
    qint64 m_size = 0;
};
