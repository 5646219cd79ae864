#pragma once

#include <QProcess>

// A sound server whose only device is heard by nobody but the test. All programs that start meanwhile play
// there.
class SoundRoom final
{
public:
    SoundRoom();
    ~SoundRoom();

    void hang(bool hangs); // it answers nobody
    int loudness(); // the highest sample of the last 50 ms, of 32767

private:
    QProcess m_server;
    QProcess m_ear;
    QByteArray m_heard;
};
