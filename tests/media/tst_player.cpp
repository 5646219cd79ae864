/*
 * Plays one clip of numbered frames in a real player window and judges the player by the frame
 * number read from the grabbed picture, along with its position and signals. A test builds a
 * Screen on an address or a file, drives its player, and polls with the QTRY macros, because
 * loading, seeking and drawing need the event loop. The films come from a local test cloud that
 * answers from a sample folder, or from files that ffmpeg makes out of the same clip. The cloud
 * and the folder of made files are shared by all tests, whereas each Screen starts with a new
 * player and empty signal records.
 */
#include "framecounter.h"

#include <support/testcloud.h>

#include <cloud/coursewarefolder.h>

#include <KvoCamera/kvoavplayer.h>
#include <KvoUtils/kvoutils.h>

#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QSignalSpy>
#include <QTest>

namespace {

// The length of one frame, which ties places to pictures: 10000 ms is frame 250, and the 30000 ms
// of the clip are frames 0 to 749.
constexpr int FrameMs = 40;
constexpr int ClipMs = 30000;
const QString Clip = QStringLiteral("/courseware/Counting.mp4");
const QString Stream = QStringLiteral("/courseware/Counting-streamed.mp4/stream.m3u8");
const QString EncryptedStream = QStringLiteral("/courseware/Counting-encrypted.mp4/stream.m3u8");

// A player with its picture, and every signal that it sent.
class Screen
{
public:
    // The spies are members, so they already listen when this body runs and miss nothing that
    // setFile may send.
    explicit Screen(const QString &file)
    {
        player.widget()->resize(640, 360);
        player.widget()->show();
        player.setVolume(0);
        player.setFile(file);
    }

    // Counts from the construction of the Screen and wants exactly one signal, so it suits the
    // first load only.
    bool load()
    {
        player.load();
        return waitUntil([this] { return loaded.count() == 1; });
    }
    QImage picture() { return player.widget()->grab().toImage(); }
    int frame() { return frameNumber(picture()); }
    // Whole division, so every position within a frame gives that frame: 10000 to 10039 ms all
    // give 250.
    int expectedFrame() const { return int(player.position() / FrameMs); }

    // Must stay above the spies: members are built in the order of declaration, and each spy
    // connects to this player.
    KvoAVPlayer player{nullptr};
    QSignalSpy loaded{&player, &KvoAVPlayer::loaded};
    QSignalSpy states{&player, &KvoAVPlayer::stateChanged};
    QSignalSpy stops{&player, &KvoAVPlayer::stopped};
    QSignalSpy errors{&player, &KvoAVPlayer::error};
};

} // namespace

// Qt Test runs the private slots in their order, each after its _data slot. As m_cloud serves them
// all, tests that change answers use names of their own or, like the last one, put the answers
// back.
class TestPlayer : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void playsWhatIsAsked_data();
    void playsWhatIsAsked();
    void isSilentWhenNothingChanges();
    void endsAndStartsOver();
    void repeats();
    void saysWhatIsWrong_data();
    void saysWhatIsWrong();
    void refusesTheWrongKey();
    void playsOddFiles_data();
    void playsOddFiles();
    void turnsFilmsUpright_data();
    void turnsFilmsUpright();
    void showsPicturesThatHadToWait();
    void waitsForSlowServers();
    void tellsThatItWaits();
    void goesOnAfterItBrokeOff();

private:
    void unlock(KvoAVPlayer &player);
    QString convert(const QStringList &options, const QString &name);

    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QTemporaryDir m_files;
};

void TestPlayer::initTestCase()
{
    // A QSignalSpy can record an argument only if its type is registered, and the Screen's state
    // spy is built in each test.
    qRegisterMetaType<emPlayState>();
    m_cloud->setHandler(m_folder);
}

void TestPlayer::playsWhatIsAsked_data()
{
    QTest::addColumn<QString>("path");
    QTest::newRow("file") << Clip;
    QTest::newRow("stream") << Stream;
    QTest::newRow("encrypted stream") << EncryptedStream;
}

// Gives the player access to the encrypted stream, as the service grants it.
void TestPlayer::unlock(KvoAVPlayer &player)
{
    QByteArray publicKey, privateKey;
    // Each call makes a new pair. The public half goes into the request for the token, the private
    // half to the player, and the two must belong together.
    QVERIFY(KvoUtils::generalRSAPair(publicKey, privateKey));
    // Asks the folder directly instead of over the network, so no event loop is needed here.
    const CloudAnswer answer = m_folder.answer({"POST", "cloudspace/api/vodcloud/getM3u8Token",
        {{"publicKey", publicKey}, {"fileUrl", EncryptedStream}}, {}, {}});
    const QJsonObject data = QJsonDocument::fromJson(answer.body).object().value("data").toObject();
    player.setCryptoMode(true);
    player.setCryptoHlsParam(privateKey, data.value("token").toString().toLatin1(), {});
}

void TestPlayer::playsWhatIsAsked()
{
    QFETCH(QString, path);
    Screen screen(m_cloud.address() + path);
    KvoAVPlayer &player = screen.player;
    if (path == EncryptedStream)
        unlock(player);
    // Asked before loading, so the player has to keep the place until the film is there: 10000 /
    // 40 is frame 250.
    player.seek(10000);
    QVERIFY(screen.load());
    QVERIFY(qAbs(player.duration() - ClipMs) < 200);
    QTRY_COMPARE(screen.frame(), 250);

    player.play();
    QTRY_VERIFY(screen.frame() > 260);
    player.seek(20000);
    QTRY_VERIFY(screen.frame() >= 500);
    player.pause(true);
    // Both sides are read anew at each try, so this waits until the picture has caught up with the
    // place where the pause fell.
    QTRY_COMPARE(screen.frame(), screen.expectedFrame());
    player.widget()->hide();
    player.seek(5000);
    // While the window is hidden the picture can't tell when the seek is done, so the signal must.
    // The spy starts after the seek, which works because the signal comes later, from the event
    // loop.
    QSignalSpy arrived(&player, &KvoAVPlayer::seekFinished);
    QVERIFY(arrived.wait(Patience));
    player.widget()->show();
    QTRY_COMPARE(screen.frame(), 125);
    player.stop();
    QTRY_COMPARE(screen.frame(), 0);
    QVERIFY(player.position() < 40); // a stream's first picture may stand a little behind its start
    // One change each for play, pause and stop; the four seeks add none.
    QCOMPARE(screen.states.count(), 3);
    QCOMPARE(screen.stops.count(), 1);
}

void TestPlayer::isSilentWhenNothingChanges()
{
    Screen screen(m_cloud.address() + Clip);
    KvoAVPlayer &player = screen.player;
    // Stopping what is stopped, loading twice and setting the present state must together give one
    // loaded signal and nothing else.
    player.stop();
    player.load();
    player.load();
    player.setState(PlayStopped);
    QTRY_COMPARE(screen.loaded.count(), 1);
    player.load();
    player.stop();
    QVERIFY(screen.states.isEmpty() && screen.stops.isEmpty());

    player.play();
    player.setState(PlayPlaying);
    player.play();
    // No event loop has run since play(), so the change must be announced within the call, and the
    // two repeated requests must stay silent.
    QCOMPARE(screen.states.count(), 1);
    QTRY_VERIFY(player.position() > 200);
    QCOMPARE(screen.loaded.count(), 1);
    // The cloud lists requests without the leading slash, which mid(1) takes off.
    QCOMPARE(m_cloud->requests(Clip.mid(1)).count() > 0, true);
}

void TestPlayer::endsAndStartsOver()
{
    Screen screen(m_cloud.address() + Clip);
    KvoAVPlayer &player = screen.player;
    QVERIFY(screen.load());
    player.seek(player.duration());
    player.setState(PlayPaused); // as who comes to a class where it stands there
    QCOMPARE(player.position(), player.duration());

    // Leaves half a second to play, so the film reaches its end by itself; it must then stop once
    // and show its first frame again.
    player.seek(ClipMs - 500);
    player.play();
    QTRY_COMPARE(screen.stops.count(), 1);
    QCOMPARE(player.state(), PlayStopped);
    QTRY_COMPARE(screen.frame(), 0);

    // Calls play() from inside the stopped signal, so the player must already be fit to start
    // again when it sends it.
    connect(&player, &KvoAVPlayer::stopped, &player, &KvoAVPlayer::play);
    player.play();
    QTRY_VERIFY(screen.frame() > 3);
    player.seek(ClipMs + 5000); // the end is the end
    QTRY_COMPARE(screen.stops.count(), 2);
    // Over 100 ms shows that it runs, under 5000 ms that it has left the end where it was put.
    const auto playsFromItsStart
        = [&] { return player.isPlaying() && player.position() > 100 && player.position() < 5000; };
    QTRY_VERIFY(playsFromItsStart());

    // 35000 lies behind the end and 29980 within the last frame, 749. Both must show frame 748 or
    // 749 and then play from the start. The connection above still holds, so running out first and
    // starting again passes too.
    for (const int place : {ClipMs + 5000, ClipMs - 20}) {
        player.pause(true);
        player.seek(place);
        QTRY_VERIFY(screen.frame() > ClipMs / FrameMs - 3);
        player.play();
        QTRY_VERIFY(playsFromItsStart());
    }
    player.pause(true);
    player.seek(ClipMs);
    player.play(); // before it is there
    QTRY_VERIFY(playsFromItsStart());
}

void TestPlayer::repeats()
{
    Screen screen(m_cloud.address() + Clip);
    KvoAVPlayer &player = screen.player;
    player.setRepeat(-1);
    QVERIFY(screen.load());
    player.seek(ClipMs - 500);
    player.play();
    // From 29500 ms a position this low can only be reached by passing the end. The checks below
    // want that turn to be silent: no stop, and no second change of state.
    QTRY_VERIFY(player.position() > 100 && player.position() < 5000);
    QCOMPARE(screen.states.count(), 1);
    QVERIFY(screen.stops.isEmpty());
}

void TestPlayer::saysWhatIsWrong_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<int>("error");
    QTest::newRow("no such file") << m_cloud.address() + "/courseware/none.mp4" << int(OpenError);
    QTest::newRow("no server") << "http://127.0.0.1:9/clip.mp4" << int(OpenError);
    QTest::newRow("no video") << m_cloud.address() + "/courseware/Notes.txt" << int(FormatError);
    // This source and the next are generated by FFmpeg itself and need neither file nor server, so
    // the player has to turn them down by their address.
    QTest::newRow("the decoder's own pictures") << "av://lavfi:testsrc" << int(OpenError);
    QTest::newRow("the same as a file") << "file:av://lavfi:testsrc" << int(OpenError);
}

void TestPlayer::saysWhatIsWrong()
{
    QFETCH(QString, file);
    QFETCH(int, error);
    Screen screen(file);
    KvoAVPlayer &player = screen.player;
    // Plays without loading first, so the player must load by itself, and its failure must leave
    // the state as it was.
    player.play();
    QTRY_COMPARE(screen.errors.count(), 1);
    const auto reason = screen.errors.first().first().value<KVOAVPlayerError>();
    QCOMPARE(int(reason.error()), error);
    QVERIFY(!reason.decoderErrorString().isEmpty());
    QVERIFY(screen.states.isEmpty() && screen.loaded.isEmpty());

    player.load(); // once more, and no better
    QTRY_COMPARE(screen.errors.count(), 2);
}

void TestPlayer::refusesTheWrongKey()
{
    Screen screen(m_cloud.address() + EncryptedStream);
    unlock(screen.player);
    QByteArray publicKey, privateKey;
    KvoUtils::generalRSAPair(publicKey, privateKey);
    // Replaces what unlock() set, while crypto mode stays on: a private key whose public half was
    // never sent, and a token that the service didn't give.
    screen.player.setCryptoHlsParam(privateKey, "bm8gdG9rZW4=", {});
    screen.player.load();
    QTRY_COMPARE(screen.errors.count(), 1);
    QCOMPARE(screen.errors.first().first().value<KVOAVPlayerError>().error(), KeyError);
}

QString TestPlayer::convert(const QStringList &options, const QString &name)
{
    // Copies the streams without encoding them again, so the frame numbers stay. Each call needs a
    // new name, since ffmpeg, without input to ask on, won't overwrite a file.
    const QString file = m_files.filePath(name);
    const QString clip
        = QCoreApplication::applicationDirPath() + QStringLiteral("/../courseware/Counting.mp4");
    QProcess::execute(QStringLiteral("ffmpeg"),
        QStringList{"-nostdin", "-v", "error", "-i", clip, "-c", "copy"} + options + QStringList{file});
    return file;
}

void TestPlayer::playsOddFiles_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<bool>("hasPicture");
    QTest::newRow("no sound") << convert({"-an"}, "silent.mp4") << true;
    QTest::newRow("no picture") << convert({"-vn"}, "dark.mp4") << false;
    // In live mode the Matroska writer doesn't go back to fill in the length.
    QTest::newRow("length unknown") << convert({"-f", "matroska", "-live", "1"}, "live.mkv") << true;

    // With faststart the index stands before the pictures, so the first half of the file still has
    // it and can be opened. Otherwise the cut would take the index away.
    QFile whole(convert({"-movflags", "+faststart"}, "whole.mp4")), half(m_files.filePath("half.mp4"));
    QVERIFY(whole.open(QIODevice::ReadOnly) && half.open(QIODevice::WriteOnly));
    half.write(whole.read(whole.size() / 2));
    QTest::newRow("cut short") << half.fileName() << true;
}

void TestPlayer::playsOddFiles()
{
    QFETCH(QString, file);
    QFETCH(bool, hasPicture);
    Screen screen(file);
    KvoAVPlayer &player = screen.player;
    player.play();
    QTRY_VERIFY(player.position() > 200);
    // After 200 ms the picture is past frame 5, so a film with video gives a number above 0, and
    // one without must not.
    QCOMPARE(screen.frame() > 0, hasPicture);
    QVERIFY(screen.errors.isEmpty());
}

void TestPlayer::turnsFilmsUpright_data()
{
    QTest::addColumn<int>("degrees"); // by which the phone lay on its side
    for (const int degrees : {90, 180, 270})
        QTest::addRow("%d", degrees) << degrees;
}

void TestPlayer::turnsFilmsUpright()
{
    QFETCH(int, degrees);
    const QString rotation = QStringLiteral("rotate=%1").arg(degrees);
    Screen screen(convert({"-metadata:s:v:0", rotation}, rotation + ".mp4"));
    // A quarter turn swaps width and height, so the window is swapped too and the film fills it; a
    // half turn keeps 640 x 360.
    if (degrees != 180)
        screen.player.widget()->resize(360, 640);
    QVERIFY(screen.load());
    screen.player.seek(10000);
    // Turns the grabbed picture back to how the clip was filmed, as frameNumber() reads it only
    // that way.
    const auto onItsSide = [&] { return screen.picture().transformed(QTransform().rotate(degrees)); };
    QTRY_COMPARE(frameNumber(onItsSide()), 250);
}

// The film stands, and its window has no time when the picture of a place comes.
void TestPlayer::showsPicturesThatHadToWait()
{
    Screen screen(convert({}, "copy.mp4"));
    QVERIFY(screen.load());
    for (const int frame : {250, 500}) {
        screen.player.seek(frame * FrameMs);
        // Blocks the event loop, so the new picture arrives while the window can't draw; it must
        // still appear afterwards, with no further signal to help it.
        QTest::qSleep(1000);
        QTRY_COMPARE(screen.frame(), frame);
    }
}

void TestPlayer::waitsForSlowServers()
{
    CloudAnswer slow = m_folder.answer({"GET", Clip.mid(1), {}, {}, {}});
    slow.delayMs = 1000;
    m_cloud->setAnswers("slow.mp4", {slow});
    Screen screen(m_cloud.address() + "/slow.mp4");
    // All three calls fall into the second in which the server holds back its answer, so the
    // player must remember both the wish to play and the place.
    screen.player.load();
    screen.player.play();
    screen.player.seek(4000);
    QVERIFY(screen.states.isEmpty()); // it doesn't play yet
    // 4000 ms is frame 100, so a higher number shows that it went to the place and plays on from
    // there.
    QTRY_VERIFY(screen.frame() > 100);
    QCOMPARE(screen.loaded.count(), 1);
    QCOMPARE(screen.states.count(), 1);

    // Nobody waits for a player that is thrown away.
    slow.delayMs = 20000;
    m_cloud->setAnswers("slow.mp4", {slow});
    // The first Screen asked for this name too, so only one request more than before proves that
    // the new player is waiting.
    const int asked = m_cloud->requests("slow.mp4").count();
    QElapsedTimer time;
    {
        Screen another(m_cloud.address() + "/slow.mp4");
        another.player.load();
        QTRY_COMPARE(m_cloud->requests("slow.mp4").count(), asked + 1);
        // Started once the request has arrived, so that the time covers little but the destruction
        // of the player, which must not sit out the 20 seconds.
        time.start();
    }
    QVERIFY(time.elapsed() < slow.delayMs / 2);
}

void TestPlayer::tellsThatItWaits()
{
    CloudAnswer slow = m_folder.answer({"GET", Clip.mid(1), {}, {}, {}});
    // Half the rate that the clip needs on average: 3000000 bytes over 30000 ms would be 100000 a
    // second, so the server would send 50000 and playing must run dry.
    slow.bytesPerSecond = int(QFileInfo(slow.bodyFile).size() * 1000 / ClipMs / 2);
    m_cloud->setAnswers("thin.mp4", {slow});
    Screen screen(m_cloud.address() + "/thin.mp4");
    QSignalSpy waits(&screen.player, &KvoAVPlayer::waiting);
    QVERIFY(screen.load());
    screen.player.play();
    // value() gives an empty list while the signal is still to come, so the comparison can be
    // tried again without reading past the end.
    QTRY_COMPARE(waits.value(0), QVariantList{true});
    QTRY_COMPARE(waits.value(1), QVariantList{false});
}

// The end of what the server still had is not the end of the video.
void TestPlayer::goesOnAfterItBrokeOff()
{
    // Eight parts of 4 seconds cover the 30 seconds. Part 0 is never taken away, so the film can
    // load and play up to 4000 ms.
    constexpr int PartMs = 4000, Parts = 8;
    const auto setMissing = [this](bool missing) {
        for (int part = 1; part < Parts; ++part) {
            const QString path = QStringLiteral("courseware/Counting-streamed.mp4/stream%1.ts").arg(part);
            m_cloud->setAnswers(
                path, {missing ? CloudAnswer::notFound() : m_folder.answer({"GET", path, {}, {}, {}})});
        }
    };
    setMissing(true);
    Screen screen(m_cloud.address() + Stream);
    KvoAVPlayer &player = screen.player;
    // One second before the gap, so that playing runs into it soon.
    player.seek(PartMs - 1000);
    player.play();
    QTRY_COMPARE(screen.errors.count(), 1);
    QVERIFY(screen.stops.isEmpty());
    // The player must stay where the pictures ended, near 4000 ms, and not jump to the end or the
    // start.
    QVERIFY2(qAbs(player.position() - PartMs) < 500, qPrintable(QString::number(player.position())));

    setMissing(false);
    player.play();
    // Frame 105 lies in part 1, so the player has fetched what was missing before, with play()
    // alone and no new load.
    QTRY_VERIFY(screen.frame() > PartMs / FrameMs + 5);
}

QTEST_MAIN(TestPlayer)
#include "tst_player.moc"
