/*
 * Plays generated tones through audio players and measures with SoundRoom whether they can be
 * heard. Before each test a local teacher signs in and joins a class, which he leaves afterwards.
 * A player must be given its format and then be started before its sound counts. Sound for the
 * class goes through ClassSound, which is wanted only while something is shared and somebody
 * listens.
 */
#include <support/soundroom.h>

#include <KvoCamera/audioplayer.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/classsound.h>
#include <LinkEngine/model.h>
#include <LinkEngine/openaudiorecv.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QTest>

#include <cmath>
#include <thread>

namespace {

constexpr quint64 Teacher = 7;
constexpr int Rate = 44100;

// Two channels of 16 bits, so a frame takes 4 bytes. The sine repeats after 44100 / 441 = 100
// frames: tone(100) is one whole wave.
QByteArray tone(int frames)
{
    QVector<qint16> samples;
    for (int i = 0; i < frames; ++i) {
        const auto sample = qint16(10000 * std::sin(i * 2 * M_PI * 441 / Rate));
        samples << sample << sample;
    }
    return QByteArray(reinterpret_cast<const char *>(samples.constData()), samples.size() * 2);
}

struct Player
{
    explicit Player(AudioPlayerType type)
        : player(CreateAudioPlayer(type, QStringLiteral("test"), 1.0, nullptr, 0, false, false))
    {
        player->setPcmFormat(2, 16, Rate);
    }
    ~Player() { DeleleAudioPlayer(player); }
    AudioPlayer *operator->() const { return player; }

    AudioPlayer *const player;
};

} // namespace

class TestLiveSound : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { std::thread(&ClassSound::instance).join(); } // as a phone's sound may
    void init()
    {
        KvoEngine::CoreEngine::instance()->signIn({Teacher, "Clara", {}});
        ClassroomSession session;
        session.userId = Teacher;
        session.role = ClassroomSession::Teacher;
        session.isLocal = true;
        Model::join(session);
    }
    void cleanup() { Model::leave(); }

    void playsHere()
    {
        SoundRoom room;
        Player player(LocalAudioPlayer);
        player->play(tone(100).constData(), 100); // not started: nobody hears it
        player->start({}, 0, 0);
        const QByteArray second = tone(Rate);
        player->play(second.constData(), Rate); // before the sound server has answered
        QTRY_VERIFY(room.loudness() > 5000);
        player->stop();
        QTRY_VERIFY(room.loudness() == 0);
    }

    void reachesTheClassWhileShared()
    {
        SoundRoom room;
        Player shared(ClassAudioPlayer), watching(MemberAudioPlayer);
        shared->start({}, 0, 0);
        const QByteArray second = tone(Rate);
        // Every call first feeds another 2205 frames, a twentieth of a second, and then measures.
        // So a wait that repeats it also keeps the sound going.
        const auto isHeard = [&] {
            shared->play(second.constData(), Rate / 20);
            return room.loudness() > 5000;
        };

        auto listener = std::make_unique<OpenAudioRecv>(Teacher);
        QVERIFY(!waitUntil(isHeard, 300));
        ShareAudioInfo(QStringLiteral("one"), nullptr).startShareAudio();
        ShareAudioInfo(QStringLiteral("other"), nullptr).startShareAudio();
        QTRY_VERIFY(isHeard());
        // The share called "other" goes on, so the sound is still wanted. It stops being wanted
        // when the listener goes, though the share remains.
        ShareAudioInfo(QStringLiteral("one"), nullptr).stopShareAudio();
        QVERIFY(ClassSound::instance()->isWanted());
        listener.reset();
        QTRY_VERIFY(!ClassSound::instance()->isWanted());
        QTRY_VERIFY(room.loudness() == 0);

        watching->setUserId(Teacher);
        watching->start({}, 0, 0);
        QTRY_VERIFY(isHeard());
        ShareAudioInfo(QStringLiteral("other"), nullptr).stopShareAudio();
        QTRY_VERIFY(!isHeard());
    }

    void outlivesTheSoundServer()
    {
        Player player(LocalAudioPlayer);
        player->start({}, 0, 0);
        const QByteArray sound = tone(Rate / 20);
        for (int i = 0; i < 2; ++i) {
            SoundRoom room;
            // The comma plays a piece before each measurement. In the second round the room is a
            // new one, but the player is the same and isn't started again.
            QTRY_VERIFY((player->play(sound.constData(), Rate / 20), room.loudness() > 5000));
        }
    }

    void isSilentWithoutSoundServer()
    {
        Player player(LocalAudioPlayer);
        player->start({}, 0, 0);
        // Ten seconds of sound in all, with no SoundRoom. The test passes if these calls come
        // back.
        for (int i = 0; i < 100; ++i)
            player->play(tone(Rate / 10).constData(), Rate / 10);
    }
};

QTEST_GUILESS_MAIN(TestLiveSound)
#include "tst_livesound.moc"
