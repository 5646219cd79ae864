#pragma once

#include <LinkEngine/soundserver.h>

#include <QByteArray>

struct pa_stream;

// Sends what is heard of one sound of this program to the class, as long as it lives.
class PageSoundTap final : private SoundServer::Client
{
    Q_DISABLE_COPY(PageSoundTap)

public:
    PageSoundTap(const std::shared_ptr<SoundServer> &server, uint32_t sound);
    ~PageSoundTap();

private:
    void onConnected(pa_context *context) override;
    void onLost() override { SoundServer::end(m_stream); }
    void onStateChanged();
    void read();

    const std::shared_ptr<SoundServer> m_server;
    const uint32_t m_sound;
    const quint8 m_source;
    pa_stream *m_stream = nullptr;
    bool m_isListening = false;
    QByteArray m_heard; // not sent yet
};
