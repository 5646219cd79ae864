#include "classmemory.h"

#include <mole/molename.h>

#include <algorithm>

namespace {

// What a message takes beside its name and data, roughly.
constexpr qint64 Overhead = 128;

} // namespace

ClassMemory::Subject ClassMemory::subjectOf(const QByteArray &statusName)
{
    const MOLE::StatusName name = MOLE::splitStatusName(QString::fromUtf8(statusName));
    return {name.kind, name.fileId};
}

bool ClassMemory::isWindow(const Subject &subject)
{
    return subject.first != MOLE::StatusName::Extension && subject.second != MOLE::GlobalDataId;
}

bool ClassMemory::hasRoomFor(const Message &message) const
{
    if (m_bytes + message.size() + Overhead > MostBytes)
        return false;
    if (message.kind != Message::Status)
        return true;

    const Subject subject = subjectOf(message.name);
    if (m_statusOf.contains(subject))
        return true;
    const auto isOpen = [](const Message &kept) { return isWindow(subjectOf(kept.name)); };
    return !isWindow(subject) || std::count_if(m_statuses.begin(), m_statuses.end(), isOpen) < MostWindows;
}

void ClassMemory::keep(const Message &message)
{
    switch (message.kind) {
    case Message::Status:
        keepStatus(message);
        break;
    case Message::Stroke:
        m_strokes[message.name].push_back(message);
        count(message, 1);
        break;
    case Message::ClearStrokes:
        for (const Message &stroke : strokes(message.name))
            count(stroke, -1);
        m_strokes.remove(message.name);
        break;
    case Message::Authority:
        AuthorityChange change;
        if (!fromBytes(message.data, change))
            break;
        if (change.authorized)
            m_authorized.insert(change.uid);
        else
            m_authorized.erase(change.uid);
        break;
    case Message::Ready:
        m_beginning = message.time;
        break;
    default:
        break;
    }
}

void ClassMemory::keepStatus(const Message &status)
{
    const Subject subject = subjectOf(status.name);
    if (subject.second.isEmpty())
        return;

    forget(subject);
    if (!status.data.isEmpty()) {
        m_statusOf.insert(subject, m_statuses.insert(m_statuses.end(), status));
        count(status, 1);
        return;
    }
    // A closed window is not minimised either, even if nobody said so.
    if (subject.first != MOLE::StatusName::Extension)
        forget({MOLE::StatusName::Extension, subject.second});
}

void ClassMemory::forget(const Subject &subject)
{
    const auto kept = m_statusOf.find(subject);
    if (kept == m_statusOf.end())
        return;
    count(**kept, -1);
    m_statuses.erase(*kept);
    m_statusOf.erase(kept);
}

void ClassMemory::count(const Message &message, int sign)
{
    m_bytes += sign * (message.size() + Overhead);
}

std::vector<Message> ClassMemory::messages() const
{
    std::vector<Message> messages{{Message::Ready, {}, {}, 0, 0, 0, m_beginning}};
    for (const quint64 uid : m_authorized)
        messages.push_back({Message::Authority, {}, toBytes(AuthorityChange{uid, true})});
    messages.insert(messages.end(), m_statuses.begin(), m_statuses.end());
    for (const std::vector<Message> &strokes : m_strokes)
        messages.insert(messages.end(), strokes.begin(), strokes.end());
    return messages;
}

std::vector<Message> ClassMemory::statuses() const
{
    return {m_statuses.begin(), m_statuses.end()};
}

Message ClassMemory::status(const QByteArray &name) const
{
    const auto kept = m_statusOf.constFind(subjectOf(name));
    return kept == m_statusOf.constEnd() ? Message{Message::Status, name} : **kept;
}

const std::vector<Message> &ClassMemory::strokes(const QByteArray &channel) const
{
    static const std::vector<Message> none;
    const auto strokes = m_strokes.constFind(channel);
    return strokes == m_strokes.constEnd() ? none : *strokes;
}
