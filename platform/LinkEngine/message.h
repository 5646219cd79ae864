#pragma once

#include <mole/molename.h>
#include <mole/statuschanges.h>

#include <QByteArray>
#include <QDeadlineTimer>

#include <optional>

// What the members of a class and their relay tell each other. uid and clientId are the sender's; the relay
// takes them from the connection, whatever the message says, and the time from its clock.
struct Message
{
    enum Kind : quint8 {
        // First word of a member. The relay passes it on, and sends a newcomer those of all members, the own
        // one last.
        Joined = 1, // name: user name, data: MemberTraits
        // The last word of a member. Without it this member may want to come back: then the relay says so,
        // with the time. data: MemberTraits. It also tells newcomers of the teachers before them.
        Left,
        Ready, // from the relay: all that the class had kept has been sent. time: when the class began
        Authority, // data: AuthorityChange
        Status,
        AntMove,
        Stroke,
        ClearStrokes, // data: the first stroke of what follows, which comes only with the clearing
        Confirmed, // from the relay: it has such a message, with this serial. data: Confirmation
        Seen, // the oldest message that the relay wanted an answer to
        ChannelFilled, // from the relay: a channel has its first stroke
        OpenChannel,
        CloseChannel,

        // Live pictures and sound, of which nothing is kept. The name is that of the stream, see LiveRelay.
        OfferStream,
        EndStream,
        WatchStream,
        LeaveStream,
        StreamWanted, // from the relay to the stream's sender: somebody needs a complete picture
        StreamUnwanted, // nobody watches any more
        Picture,
        Sound,
        LastKind = Sound,
    };
    enum Flag : quint8 {
        SendBack = 0x1, // the sender wants it too
        Late = 0x2, // from a member whose line was gone. time: when it was sent
        StartOver = 0x4, // the channel is sent again from its beginning
        AnswerWhenSeen = 0x8, // the relay wants to know when this member goes on from here
        Complete = 0x10, // a picture that can be shown without the ones before it
        Unfinished = 0x20, // of a picture; the rest follows, and other messages may come between
        Missed = 0x40, // StreamWanted: somebody was too slow for the pictures before
    };

    static constexpr int MaxNameSize = 4096;
    static constexpr int LongestUserName = 200; // letters
    static constexpr int MaxDataSize = 16 * 1024 * 1024;
    static constexpr int HeaderSize = 32;

    bool isLive() const { return kind == Picture || kind == Sound; }
    bool isTextStep() const // of a code editor
    {
        return kind == AntMove && name.startsWith(MOLE::AntCavePrefix.toLatin1());
    }
    // The relay tells its sender that it has it.
    bool isConfirmed() const
    {
        return kind == Status || kind == Stroke || kind == ClearStrokes || kind == Authority || isTextStep();
    }
    bool fits() const { return name.size() <= MaxNameSize && data.size() <= MaxDataSize; }
    qint64 size() const { return qint64(HeaderSize) + name.size() + data.size(); } // on the way
    qint64 keptSize() const { return size() + 128; } // in memory, roughly

    // In ms, by the clock of this computer, on which the whole class runs. So a message that waits until a
    // program wakes up is known to be old. What the class has from before the computer's start has a time,
    // too.
    static constexpr qint64 ComputerStart = 10'000'000'000;
    static qint64 now() { return ComputerStart + QDeadlineTimer::current(Qt::PreciseTimer).deadline(); }
    qint64 age() const { return time == 0 ? 0 : qMax(0LL, now() - time); }

    Kind kind = Ready;
    QByteArray name = {};
    QByteArray data = {};
    quint8 flags = 0;
    quint64 uid = 0;
    uchar clientId = 0;
    qint64 time = 0; // when the relay took it; of a status, when its sender said it
    quint16 serial = 0; // its sender's
    // Of a stroke: it takes the place of its sender's strokes in that channel whose data begins with the same
    // bytes, so many of them. 0: of none.
    quint8 keySize = 0;
    // Of a status: what has changed, if its sender says so.
    std::optional<StatusChanges::Fields> changes = {};

    bool changesField(StatusChanges::Field field) const { return !changes || *changes & field; }
};

struct MemberTraits
{
    quint8 role;
    quint8 groupId;
    quint8 isGroupLeader;
    quint8 reserved; // fills the place before the next one
    quint32 clientType;
};

struct Confirmation
{
    enum Answer : quint8 {
        Taken,
        NoRight, // its sender had no authority any more
        NoWindow, // of that kind and opener
        NoRoom, // the class can't keep more
    };

    Answer answer;
    quint8 windowNumber; // of a window that is new: how many the classroom has with it. Else 0
};

struct AuthorityChange
{
    quint64 uid;
    quint64 authorized;
};

template <class Record>
QByteArray toBytes(const Record &record)
{
    return QByteArray(reinterpret_cast<const char *>(&record), sizeof(Record));
}

// False when the bytes are no such record.
template <class Record>
bool fromBytes(const QByteArray &bytes, Record &record)
{
    if (bytes.size() != sizeof(Record))
        return false;
    memcpy(&record, bytes.constData(), sizeof(Record));
    return true;
}
