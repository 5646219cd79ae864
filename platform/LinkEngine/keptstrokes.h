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
    const QHash<quint64, qint64> &sizes() const { return m_sizes; } // in bytes, of each user's

    // Last, or in the place of what it replaces. That comes back.
    static std::vector<Message> addTo(std::vector<Message> &messages, const Message &message);

private:
    using Number = std::pair<quint64, quint32>; // of one of a sender's last 65536 messages
    static Number numberOf(const Message &stroke);
    void forget(const std::vector<Message> &strokes);

    std::vector<Message> m_strokes;
    QMultiHash<Number, QByteArray> m_dataOf;
    QHash<quint64, qint64> m_sizes;
};
