#pragma once

#include "livestream.h"
#include "soundcodec.h"

#include <QSet>

#include <atomic>
#include <map>
#include <memory>

// The sound that this member shares with the class. It has several sources, which the listeners mix.
class ClassSound final : public QObject
{
    Q_OBJECT

public:
    static constexpr char Stream[] = "sound";
    // Of all that is given to it: 16 bits in the machine's order.
    static constexpr int Channels = 2;
    static constexpr int Rate = 44100;

    static ClassSound *instance();

    void setShared(const QString &key, bool shared); // until the class ends
    bool isWanted() const { return m_isWanted; } // shared, and somebody listens. On any thread

    static quint8 newSource();
    void send(quint8 source, const QByteArray &pcm); // on any thread

signals:
    void wantedChanged(bool wanted);

private:
    ClassSound();
    void updateWanted();
    void endClass();

    QSet<QString> m_keys;
    std::unique_ptr<StreamSource> m_source;
    std::map<quint8, SoundCodec::Encoder> m_encoders; // by source
    std::atomic_bool m_isWanted = false;
};
