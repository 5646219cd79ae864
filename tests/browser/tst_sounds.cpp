/*
 * Lets two pages hum at different pitches, shares the sound of one and checks what arrives in the
 * class stream. Each packet is decoded, its pitch is worked out from the sign changes and noted in
 * a set, which the test clears and reads again to see what is heard now. The teacher has to be
 * signed in and in the session first, and both pages have to hum before sharing starts.
 */
#include "browsertest.h"

#include <support/soundroom.h>

#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/classsound.h>
#include <LinkEngine/livestream.h>
#include <LinkEngine/model.h>
#include <LinkEngine/shareaudioinfo.h>

namespace {

constexpr quint64 Teacher = 7;

// Hums at "frequency" as soon as it is told.
const char Page[] = R"(<script>
    function hum(frequency) {
        const context = new AudioContext();
        const volume = new GainNode(context, {gain: 0.4});
        const tone = new OscillatorNode(context, {frequency});
        tone.connect(volume).connect(context.destination);
        tone.start();
    }
</script>)";

// How often the sound changes its sign in a second: twice its frequency.
int signChanges(const QByteArray &pcm)
{
    const auto *samples = reinterpret_cast<const qint16 *>(pcm.constData());
    // A frame has four bytes, two 16-bit samples; the index 2 * i looks at the first channel only.
    const int frames = pcm.size() / 4;
    int changes = 0;
    for (int i = 1; i < frames; ++i)
        changes += (samples[2 * i] < 0) != (samples[2 * i - 2] < 0);
    return frames ? changes * ClassSound::Rate / frames : 0;
}

} // namespace

class TestSounds : public QObject
{
    Q_OBJECT

private slots:
    void sharesThePageThatIsShared();
};

// Another page, heard at the same time, stays out of it.
void TestSounds::sharesThePageThatIsShared()
{
    SoundRoom room;
    KvoEngine::CoreEngine::instance()->signIn({Teacher, "Clara", {}});
    ClassroomSession session;
    session.userId = Teacher;
    session.role = ClassroomSession::Teacher;
    session.isLocal = true;
    Model::join(session);
    StreamWatch listener(Teacher, ClassSound::Stream);
    QSet<int> heard; // hundreds of hertz
    std::map<char, SoundCodec::Decoder> decoders; // by source
    connect(&listener, &StreamWatch::sound, this, [&](const QByteArray &packet) {
        // The first byte names the source and the rest is its sound. Each source has its own
        // decoder, made at its first packet, because a decoder carries state from packet to
        // packet.
        const QByteArray pcm = decoders[packet.front()].decode(packet.mid(1));
        if (!pcm.isEmpty())
            heard.insert(qRound(signChanges(pcm) / 200.0));
    });

    TestPages pages;
    pages.add("hum", Page);
    KvoWebView shared, other;
    QVERIFY(show(shared, pages.url("hum")));
    QVERIFY(show(other, pages.url("hum")));
    valueOf(shared, "hum(1000)");
    QTRY_VERIFY(room.loudness() > 5000);
    valueOf(other, "hum(400)");
    QTRY_VERIFY(room.loudness() > 20000); // both

    shared.SetAudioFlag(QCefWebPage::SharedAudio);
    ShareAudioInfo(QStringLiteral("window"), nullptr).startShareAudio();
    QTRY_VERIFY(heard.contains(10));
    heard.clear();
    // Needs to be heard again after clearing, so the sound goes on and wasn't a single packet.
    QTRY_VERIFY(heard.contains(10));
    QTest::qWait(500);
    QVERIFY2(!heard.contains(4), "only the shared page belongs there");

    // He plugs headphones in.
    QProcess::execute("pactl", {"load-module", "module-null-sink", "sink_name=headphones"});
    QProcess::execute("pactl", {"set-default-sink", "headphones"});
    QTest::qWait(500); // what was on its way is here
    // The comma expression clears, listens for 200 ms and yields the last part, at each try anew.
    QTRY_VERIFY((heard.clear(), QTest::qWait(200), heard.contains(10)));

    ShareAudioInfo(QStringLiteral("window"), nullptr).stopShareAudio();
    QTRY_VERIFY((heard.clear(), QTest::qWait(200), heard.isEmpty()));
    Model::leave();
}

int main(int argc, char *argv[])
{
    return runBrowserTests<TestSounds>(argc, argv);
}

#include "tst_sounds.moc"
