#pragma once

#include <LinkEngine/classrelay.h>

#include <QCoreApplication>
#include <QFile>
#include <QTimer>

#include <ctime>

// Ends the relay's program, and with it the class, some minutes after the last member has gone: until then
// members may come back for what is open there. Also ends it when its socket is gone, since nobody can come
// in any more.
class EndWhenEmpty final : public QTimer
{
public:
    EndWhenEmpty(ClassRelay &relay, const QString &socket)
        : m_relay(relay)
        , m_socket(socket)
    {
        setInterval(3000);
        connect(&relay, &ClassRelay::memberCountChanged, this, &EndWhenEmpty::follow);
        connect(this, &QTimer::timeout, this, [this] {
            if (!isOver() && QFile::exists(m_socket))
                return;
            m_relay.forgetWhatWasLeft();
            QCoreApplication::quit();
        });
        start();
    }

    // Somebody comes, maybe before the timer has noticed that the computer had slept.
    void openDoor()
    {
        if (isOver())
            m_relay.forgetWhatWasLeft();
    }

    // The computer is being switched off, and may end the members a little earlier or later. What is open
    // waits for the next relay.
    void endInOrder()
    {
        constexpr int TogetherSeconds = 10;
        m_isEnding = true;
        if (m_count > 0)
            return;
        if (seconds() <= m_emptySince + TogetherSeconds)
            m_relay.endInOrder();
        QCoreApplication::quit();
    }

private:
    bool isOver() const { return m_count == 0 && seconds() > m_emptySince + m_patience; }

    void follow(int count)
    {
        m_count = count;
        m_emptySince = seconds();
        m_patience = 5 * 60;
        if (m_count == 0 && m_isEnding)
            endInOrder();
    }

    // The time counts, too, for which the computer has slept.
    static qint64 seconds()
    {
        timespec time{};
        clock_gettime(CLOCK_BOOTTIME, &time);
        return time.tv_sec;
    }

    ClassRelay &m_relay;
    const QString m_socket;
    int m_count = 0;
    qint64 m_emptySince = seconds();
    int m_patience = 10; // seconds, for the first member
    bool m_isEnding = false;
};
