#pragma once

#include "soundserver.h"

#include <QByteArray>

struct pa_stream;

// Plays sound of 16 bits as it comes. Of what comes faster than it can be heard, the oldest is lost.
class SoundOutput final : private SoundServer::Client
{
    Q_DISABLE_COPY(SoundOutput)

public:
    SoundOutput(int channels, int rate, const QByteArray &device = {}); // empty: the default one
    ~SoundOutput();

    void play(const char *pcm, int size); // on any thread; never waits for the device

private:
    void onConnected(pa_context *context) override;
    void onLost() override { SoundServer::end(m_stream); }
    void flush();
    int bytesIn(int ms) const;

    const int m_channels;
    const int m_rate;
    const QByteArray m_device;
    const std::shared_ptr<SoundServer> m_server;
    pa_stream *m_stream = nullptr;
    QByteArray m_waiting;
    int m_leastWaiting = 0; // bytes, since it was last judged
    int m_judged = 0; // bytes that have come since
};
