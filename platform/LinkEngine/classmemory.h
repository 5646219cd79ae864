#pragma once

#include "message.h"

#include <QHash>
#include <QString>

#include <list>
#include <utility>
#include <vector>

// What a class keeps for members who come later: the last status of each window until it closes, and the
// strokes of each board channel until it is cleared.
class ClassMemory final
{
public:
    void keepStatus(const Message &status);
    const std::list<Message> &statuses() const { return m_statuses; } // the newest last

    // True for the first stroke of its channel.
    bool keepStroke(const Message &stroke);
    void clearStrokes(const QByteArray &channel) { m_strokes.remove(channel); }
    const std::vector<Message> &strokes(const QByteArray &channel) const;
    QList<QByteArray> channels() const { return m_strokes.keys(); }

private:
    // Every member names a window by its file id alone, whatever else its name holds.
    using Subject = std::pair<int, QString>;

    void forget(const Subject &subject);

    std::list<Message> m_statuses;
    QHash<Subject, std::list<Message>::iterator> m_statusOf;
    QHash<QByteArray, std::vector<Message>> m_strokes;
};
