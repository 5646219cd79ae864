#pragma once

#include <LinkEngine/soundserver.h>

#include <QMap>
#include <QObject>

class PageSoundTap;
struct pa_sink_input_info;

// Takes the sound of pages with SharedAudio from the sound server, while the class wants it.
//
// The browser tells the server nothing about a sound's page. But it tells which page begins to be heard: the
// oldest sound without a page is that one's.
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
        bool isNew = true; // a page may still say that it is heard
        std::unique_ptr<PageSoundTap> tap;
    };

    PageSounds();
    ~PageSounds() override;
    void onConnected(pa_context *context) override;
    void onLost() override;
    static void onInfo(pa_context *context, const pa_sink_input_info *info, int end, void *sounds);
    void addSound(uint32_t index);
    bool hasSound(const QObject *page) const;
    void followServer();
    void leaveServer();
    void updateTaps();

    std::shared_ptr<SoundServer> m_server; // from the first sound on
    pa_context *m_context = nullptr; // of the server, once connected
    QList<const QObject *> m_shared;
    QList<const QObject *> m_audible; // the last to begin at the end
    QList<const QObject *> m_expected; // of these, whose sound the server hasn't told of yet
    std::map<uint32_t, Sound> m_sounds; // by the server's number
};
