#include "classmemory.h"

#include <mole/molename.h>

void ClassMemory::keepStatus(const Message &status)
{
    const MOLE::StatusName name = MOLE::splitStatusName(QString::fromUtf8(status.name));
    if (name.fileId.isEmpty())
        return;

    const Subject subject(name.kind, name.fileId);
    forget(subject);
    if (!status.data.isEmpty()) {
        m_statusOf.insert(subject, m_statuses.insert(m_statuses.end(), status));
        return;
    }
    // A closed window is not minimised either, even if nobody said so.
    if (name.kind != MOLE::StatusName::Extension)
        forget({MOLE::StatusName::Extension, name.fileId});
}

void ClassMemory::forget(const Subject &subject)
{
    const auto kept = m_statusOf.find(subject);
    if (kept == m_statusOf.end())
        return;
    m_statuses.erase(*kept);
    m_statusOf.erase(kept);
}

bool ClassMemory::keepStroke(const Message &stroke)
{
    std::vector<Message> &strokes = m_strokes[stroke.name];
    strokes.push_back(stroke);
    return strokes.size() == 1;
}

const std::vector<Message> &ClassMemory::strokes(const QByteArray &channel) const
{
    static const std::vector<Message> none;
    const auto strokes = m_strokes.constFind(channel);
    return strokes == m_strokes.constEnd() ? none : *strokes;
}
