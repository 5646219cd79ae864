#pragma once

#include <LinkEngine/classrelay.h>

#include <QCoreApplication>
#include <QTimer>

// Ends the relay's program a while after the last member has gone: someone may only be coming back.
class EndWhenEmpty final : public QTimer
{
public:
    explicit EndWhenEmpty(const ClassRelay &relay)
    {
        setSingleShot(true);
        setInterval(3000);
        connect(this, &QTimer::timeout, qApp, &QCoreApplication::quit);
        connect(&relay, &ClassRelay::memberCountChanged, this, [this](int count) {
            if (count == 0)
                start();
            else
                stop();
        });
        start();
    }
};
