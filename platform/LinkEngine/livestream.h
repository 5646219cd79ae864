#pragma once

#include <QObject>
#include <QPointer>

class LiveHub;
struct Message;

// Live pictures and sound on their way through the class: nothing of them is kept, and who is too slow misses
// some. All on the GUI thread. Outside a class both do nothing, and they serve only the class in which they
// were made.
//
// The kind of a stream is any short text that source and watchers agree on.

// A stream that this member offers.
class StreamSource final : public QObject
{
    Q_OBJECT

public:
    explicit StreamSource(const QByteArray &kind, QObject *parent = nullptr);
    ~StreamSource() override;

    bool isWatched() const { return m_isWatched && counts(); } // else nothing need be made
    bool isIdle() const; // all pictures have left: time for the next one
    // isComplete: it can be shown without those before it. False: it was dropped, the next has to be
    // complete.
    bool sendPicture(const QByteArray &data, bool isComplete);
    void sendSound(const QByteArray &data);

signals:
    void completeWanted(bool hasMissed); // somebody has come, or was too slow for some
    void unwatched();

private:
    void receive(const Message &message);
    bool counts() const; // no later source of this member offers the same

    const QByteArray m_kind;
    const QPointer<LiveHub> m_hub;
    bool m_isWatched = false;
};

// A stream of some member, this one or another, from the next complete picture on.
class StreamWatch final : public QObject
{
    Q_OBJECT

public:
    StreamWatch(quint64 uid, const QByteArray &kind, QObject *parent = nullptr);
    ~StreamWatch() override;

signals:
    void picture(const QByteArray &data, bool isComplete);
    void sound(const QByteArray &data);

private:
    void receive(const Message &message);

    const QByteArray m_name;
    const QPointer<LiveHub> m_hub;
};
