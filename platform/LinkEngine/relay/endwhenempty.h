#pragma once

#include <LinkEngine/classrelay.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QFile>
#include <QTimer>

// Ends the relay's program, and with it the class, some minutes after the last member has gone: he may come
// back for what is open there. Without its socket nobody can.
class EndWhenEmpty final : public QTimer
{
public:
    EndWhenEmpty(const ClassRelay &relay, const QString &socket)
    {
        setInterval(3000);
        connect(&relay, &ClassRelay::memberCountChanged, this, [this](int count) {
            m_end.setRemainingTime(5 * 60 * 1000);
            if (count == 0)
                start();
            else
                stop();
        });
        connect(this, &QTimer::timeout, this, [this, socket] {
            if (m_end.hasExpired() || !QFile::exists(socket))
                QCoreApplication::quit();
        });
        start();
    }

private:
    QDeadlineTimer m_end{0}; // of a class to which nobody has come
};
