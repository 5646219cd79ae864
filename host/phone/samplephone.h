#pragma once

#include <QByteArray>
#include <QImage>

// A phone that shows a clock, and ticks.
class SamplePhone final
{
public:
    static constexpr int TickMs = 100; // of sound at a time

    explicit SamplePhone(const QString &receiver)
        : m_receiver(receiver)
    { }

    QImage picture() const;
    QByteArray nextSound();

private:
    const QString m_receiver;
    int m_ticks = 0;
};
