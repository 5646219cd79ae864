#pragma once

#include <QByteArray>

// A scale that goes up and down for ever, as sound that a device can cast.
class Tune final
{
public:
    static constexpr int Rate = 44100;

    QByteArray next(int ms); // 2 channels, 16 bits

private:
    qint64 m_frame = 0;
};
