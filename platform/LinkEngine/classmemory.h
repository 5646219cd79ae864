#pragma once

#include "classteachers.h"
#include "keptstrokes.h"

#include <QHash>
#include <QString>

#include <array>
#include <list>
#include <set>
#include <utility>
#include <vector>

// What a class keeps for members who come later: the last status of each window until it closes, the strokes
// of each board channel until it is cleared, the steps in a text until a status has them, the members with
// authority, who teaches, and when it began.
class ClassMemory final
{
public:
    // Every member names a window by its file id alone, whatever else the name of its status holds.
    using Subject = std::pair<int, QString>; // MOLE::StatusName::Kind, file id
    static Subject subjectOf(const Message &message); // of no status: none
    static bool isWindow(const Subject &subject); // not only whether one is minimised, or the state of all
    static bool isTextStep(const Message &message);

    // Above what any class needs.
    static constexpr int MostWindows = 60;
    static constexpr size_t MostStatuses = 1000; // a newcomer gets all of them
    static constexpr qint64 MostBytes = 128 * 1024 * 1024; // of strokes, and once more of statuses
    bool hasRoomFor(const Message &message) const { return hasRoomFor(message, subjectOf(message)); }
    bool hasRoomFor(const Message &message, const Subject &subject) const;
    // One student must not take it all.
    static constexpr int MostWindowsOfOne = 20;
    static constexpr int MostOtherStatusesOfOne = 200;
    static constexpr qint64 MostStatusBytesOfOne = MostBytes / 4;
    static constexpr qint64 MostStrokeBytesOfOne = 16 * 1024 * 1024;
    bool isTooMuchOfOne(const Message &message, const Subject &subject) const;
    // The number-th window in the classroom; 0: not a new one.
    int numberOf(const Message &status, const Subject &subject) const;
    // Of one that comes late: leaves out what the class has already, or has changed since it was sent. False:
    // nothing else is in it.
    bool bringUpToDate(Message &late, const Subject &subject) const;
    // Its sender may not have heard yet where another one has put the window, which it has all the same.
    void putInPlace(Message &status, const Subject &subject) const;

    // A Status, Stroke, ClearStrokes, Authority, Joined, Ready or a step in a text; of others nothing is
    // kept.
    void keep(const Message &message) { keep(message, subjectOf(message)); }
    void keep(const Message &message, const Subject &subject);
    std::vector<Message> messages() const; // as many as it takes to fill another memory with the same
    qint64 size() const { return m_strokeBytes + m_statusBytes; }

    std::vector<Message> statuses() const; // the newest last
    Message status(const QByteArray &name) const; // without data when the window is not open
    const Message *find(const Subject &subject) const; // its status; null when it is not open
    // Who has opened it, or the last teacher to lead it since, whoever explains there now. 0: it isn't open.
    quint64 ownerOf(const Subject &subject) const;

    const std::vector<Message> &strokes(const QByteArray &channel) const; // or the steps in a text
    QList<QByteArray> channels() const { return m_strokes.keys(); }
    Message clearingOf(const QByteArray &channel) const; // the last one; without a time: not known

    const std::set<quint64> &authorized() const { return m_authorized; }
    qint64 authorityEnd(quint64 uid) const; // when this user lost it; 0: still has it, or never had it
    const ClassTeachers &teachers() const { return m_teachers; }
    qint64 beginning() const { return m_beginning; } // 0: nobody has come yet

private:
    // The last change of each field of StatusChanges: by which member, and when.
    using LastChanges = std::array<Message, 3>;

    bool hasEndedSince(const Subject &subject, const Message &late) const;
    bool hasChangedSince(const Subject &window, const Message &late) const;
    bool bringStatusUpToDate(Message &late, const Subject &subject) const;
    void keepStatus(const Message &status, const Subject &subject);
    void forget(const Subject &subject);
    void forgetSteps(const QString &fileId, qint64 until);
    void count(const KeptStrokes &strokes, int sign);
    void keepChanges(const Subject &subject, const Message &status);
    void keepEnd(const Subject &subject, const Message &end);

    std::list<Message> m_statuses;
    QHash<Subject, std::list<Message>::iterator> m_statusOf;
    QHash<Subject, LastChanges> m_changes; // of what is open
    QHash<Subject, quint64> m_owners; // the same
    QHash<QByteArray, KeptStrokes> m_strokes;
    QHash<Subject, Message> m_ends; // of windows and channels: by which member, and when
    std::set<quint64> m_authorized;
    QHash<quint64, qint64> m_authorityEnds;
    ClassTeachers m_teachers;
    qint64 m_beginning = 0;

    qint64 m_strokeBytes = 0;
    QHash<quint64, qint64> m_strokeBytesOf; // each user
    qint64 m_statusBytes = 0;
};
