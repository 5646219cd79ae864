#pragma once

#include <KvoCamera/kvolivescreen.h>

class AudioPlayer;

// Brings the screen that is shown here to the class, and its sound to the class and to this computer's
// speakers.
class CastPublisher final
{
public:
    CastPublisher();
    ~CastPublisher();

    void show(const QImage &picture);
    void play(const QByteArray &pcm, bool here, bool inClass);

private:
    // Members watch one of them: it depends on the mode of the casting window.
    KvoLiveScreen m_ordinary;
    KvoLiveScreen m_other;
    AudioPlayer *const m_speakers;
    AudioPlayer *const m_class;
};
