#include "classmemory.h"

#include <mole/molename.h>

#include <algorithm>

namespace {

// What a message takes beside its name and data, roughly.
constexpr qint64 Overhead = 128;

bool isWindow(const ClassMemory::Subject &subject)
{
    return subject.first != MOLE::StatusName::Extension && subject.second != MOLE::GlobalDataId;
}

} // namespace

ClassMemory::Subject ClassMemory::subjectOf(const QByteArray &statusName)
{
    const MOLE::StatusName name = MOLE::splitStatusName(QString::fromUtf8(statusName));
    return {name.kind, name.fileId};
}

bool ClassMemory::hasRoomFor(const Message &message, bool isAuthorized) const
{
    const qint64 size = message.size() + Overhead;
    if (m_bytes + size > MostBytes)
        return false;
    if (!isAuthorized && m_bytesOf.value(message.uid) + size > MostBytesInShare)
        return false;
    if (message.kind != Message::Status)
        return true;

    const Subject subject = subjectOf(message.name);
    if (m_statusOf.contains(subject))
        return true;
    const auto isOwn = [&](const KeptStatus &kept) { return kept.opener == message.uid; };
    if (!isAuthorized && std::count_if(m_statuses.begin(), m_statuses.end(), isOwn) >= MostStatusesInShare)
        return false;
    const auto isOpen = [](const KeptStatus &kept) { return isWindow(subjectOf(kept.message.name)); };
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
    default:
        break;
    }
}

void ClassMemory::keepStatus(const Message &status)
{
    const Subject subject = subjectOf(status.name);
    if (subject.second.isEmpty())
        return;

    const auto before = m_statusOf.constFind(subject);
    const quint64 opener = before == m_statusOf.constEnd() ? status.uid : (*before)->opener;
    forget(subject);
    if (!status.data.isEmpty()) {
        m_statusOf.insert(subject, m_statuses.insert(m_statuses.end(), {status, opener}));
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
    count((*kept)->message, -1);
    m_statuses.erase(*kept);
    m_statusOf.erase(kept);
}

void ClassMemory::count(const Message &message, int sign)
{
    const qint64 change = sign * (message.size() + Overhead);
    m_bytes += change;
    qint64 &own = m_bytesOf[message.uid];
    own += change;
    if (own == 0)
        m_bytesOf.remove(message.uid);
}

std::vector<Message> ClassMemory::messages() const
{
    std::vector<Message> messages;
    for (const quint64 uid : m_authorized)
        messages.push_back({Message::Authority, {}, toBytes(AuthorityChange{uid, true})});
    for (const KeptStatus &kept : m_statuses) {
        if (kept.opener != kept.message.uid) {
            messages.push_back(kept.message);
            messages.back().uid = kept.opener;
        }
        messages.push_back(kept.message);
    }
    for (const std::vector<Message> &strokes : m_strokes)
        messages.insert(messages.end(), strokes.begin(), strokes.end());
    return messages;
}

std::vector<Message> ClassMemory::statuses() const
{
    std::vector<Message> statuses;
    for (const KeptStatus &kept : m_statuses)
        statuses.push_back(kept.message);
    return statuses;
}

Message ClassMemory::status(const QByteArray &name) const
{
    const auto kept = m_statusOf.constFind(subjectOf(name));
    return kept == m_statusOf.constEnd() ? Message{Message::Status, name} : (*kept)->message;
}

bool ClassMemory::isOthers(const Subject &window, quint64 uid) const
{
    const auto kept = m_statusOf.constFind(window);
    return kept != m_statusOf.constEnd() && (*kept)->opener != uid;
}

const std::vector<Message> &ClassMemory::strokes(const QByteArray &channel) const
{
    static const std::vector<Message> none;
    const auto strokes = m_strokes.constFind(channel);
    return strokes == m_strokes.constEnd() ? none : *strokes;
}

bool ClassMemory::hasOthersStrokes(const QByteArray &channel, quint64 uid) const
{
    const std::vector<Message> &kept = strokes(channel);
    return std::any_of(kept.begin(), kept.end(), [uid](const Message &stroke) { return stroke.uid != uid; });
}
