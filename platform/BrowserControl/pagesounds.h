#pragma once

#include <LinkEngine/soundserver.h>

#include <QMap>
#include <QObject>

class PageSoundTap;
struct pa_sink_input_info;

// Takes the sound of pages with SharedAudio from the sound server, while the class wants it.
//
// The browser tells the server nothing about a sound's page. But it tells which page begins to be heard, so
// the newest sounds are that one's.
class PageSounds final
    : public QObject
    , private SoundServer::Client
{
    Q_OBJECT

public:
    static PageSounds *instance();

    void setShared(const QObject *page, bool shared);
    void setAudible(const QObject *page, bool audible);
    void remove(const QObject *page);

private:
    struct Sound
    {
        const QObject *page = nullptr;
        bool isNew = true; // no page has begun to be heard since
        std::unique_ptr<PageSoundTap> tap;
    };

    PageSounds();
    ~PageSounds() override;
    void onConnected(pa_context *context) override;
    static void onInfo(pa_context *context, const pa_sink_input_info *info, int end, void *sounds);
    void updateServer();
    void updateTaps();

    std::shared_ptr<SoundServer> m_server; // while a page is shared
    QList<const QObject *> m_shared;
    QList<const QObject *> m_audible; // the last to begin at the end
    std::map<uint32_t, Sound> m_sounds; // by the server's number
};
