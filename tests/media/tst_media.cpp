/*
 * Runs programs of class members against one local cloud server and checks that the media players
 * of all of them agree. Each test starts members, wraps each in a Screen and sends it commands by
 * name; the answers come back as JSON and are compared. A Screen speaks to the window that it
 * found last, so id() or isLoaded() has to come before clicks, seeks and questions. What one
 * member does reaches the others later, so most checks wait with QTRY macros, and a plain QVERIFY
 * stands where something must hold at once. Tests that replace the cloud's answer for a sample
 * file put a working one back before they end.
 */
#include <support/slowlines.h>
#include <support/soundroom.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

namespace {

// Compared with the "state" that a player reports, and sent as such by "sendPlayer". A player that
// has come to its end reports 0.
constexpr int Playing = 1, Paused = 2;
// So 25 frames make a second: frame 300 of the clip is at 12000 ms.
constexpr int FrameMs = 40;
constexpr int LateStartMs = 1000; // of a player on a busy computer
const QString Clip = QStringLiteral("Counting.mp4");
const QString Sound = QStringLiteral("Beeps.mp3");

// The first window with a player, as one member has it.
class Screen
{
public:
    // Finds no window yet: m_id stays empty until id() is called.
    explicit Screen(TestMember &member)
        : m_member(member)
    { }

    // Leaves m_id as it is, so wait for isLoaded() or id() before anything else is asked of the
    // new window.
    void open(const QString &file) { m_member.ask("open", {{"file", file}}); }
    QString id() // looks for the window; all below is asked of the one found last
    {
        // Without a window the missing first element becomes an empty object and then an empty
        // string. That is how the tests see that a window has closed.
        m_id = m_member.ask("windows").toArray().first().toObject().value("id").toString();
        return m_id;
    }
    QJsonObject player() { return ask("player").toObject(); }
    // id() comes first because player() asks the window in m_id. While there is no window,
    // player() isn't asked at all.
    bool isLoaded() { return !id().isEmpty() && player().value("loaded").toBool(); }
    int state() { return player().value("state").toInt(); }
    int position() { return player().value("position").toInt(); }
    // Both limits are exclusive. State and position come from one answer, so they belong to the
    // same moment.
    bool isPlayingWithin(int from, int to) // ms
    {
        const QJsonObject now = player();
        const int position = now.value("position").toInt();
        return now.value("state") == Playing && position > from && position < to;
    }
    // -1 while the picture shows no frame. A sound window answers without "frame", which makes 0
    // here.
    int frame() { return player().value("frame").toInt(); }

    bool isEnabled(const char *widget) { return read(widget, "enabled").toBool(); }
    bool isVisible(const char *widget) { return read(widget, "visible").toBool(); }
    QJsonValue read(const char *widget, const char *property)
    {
        return ask("read", {{"widget", widget}, {"property", property}});
    }
    void click(const char *widget) { ask("click", {{"widget", widget}}); }
    void pointAt(const char *widget) { ask("pointAt", {{"widget", widget}}); }
    // Presses the slider where that time is.
    void seek(int ms)
    {
        // The slider's time runs between margins of 12 pixels at both ends. With a width of 324,
        // 20000 ms gives 12 + 20000 * 300 / 30000 = 212. One pixel is then 100 ms, so a test can't
        // expect the exact time after a seek. Multiplying before dividing keeps the whole-number
        // division from losing the place.
        constexpr int Margin = 12, ClipMs = 30000;
        const int width = read("positionSlider", "width").toInt();
        const int x = Margin + ms * (width - 2 * Margin) / ClipMs;
        ask("click", {{"widget", "positionSlider"}, {"at", QJsonArray{x, 6}}});
    }
    // Adds the window found last, replacing any "window" the caller gave. Commands that concern
    // the whole member go to TestMember::ask() directly.
    QJsonValue ask(const char *command, QJsonObject arguments = {})
    {
        arguments.insert("window", m_id);
        return m_member.ask(command, arguments);
    }

    // For who wants to see it.
    void picture(const QString &name)
    {
        // Without the variable it returns at once, so no test may rely on the wait below.
        if (!qEnvironmentVariableIsSet("QUARNEL_PICTURES"))
            return;
        QTest::qWait(300); // until the screen shows what there is
        // The tag of the data row goes in front, so the rows of one test give their pictures
        // different names.
        m_member.takePicture(QStringLiteral("%1-%2").arg(QTest::currentDataTag(), name));
    }

    // How many ms this one is ahead, with the time between the two questions taken out.
    int aheadOf(Screen &other)
    {
        // Each answer carries the clock time at which it was given. If this one is at 5000 at time
        // 100000 and the other at 5080 at time 100100, the result is 5000 - 5080 + 100 = 20. That
        // holds only while both play at normal speed: for paused players the time between the
        // questions would count as a lead. The sum is done in doubles, as the clock's milliseconds
        // don't fit an int.
        const QJsonObject mine = player(), its = other.player();
        return int(mine.value("position").toDouble() - its.value("position").toDouble()
            + its.value("time").toDouble() - mine.value("time").toDouble());
    }

private:
    // Not owned. The member has to outlive the Screen, so tests declare it first.
    TestMember &m_member;
    // Goes stale when the window is closed or made anew, until id() looks again.
    QString m_id;
};

} // namespace

class TestMedia : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    // Qt Test calls the function ending in _data first and then runs the test once for each row.
    void classWatchesTogether_data();
    void classWatchesTogether();
    void othersActOnce();
    void nextStepLastsOnSlowLines();
    void sliderGoesWithTheRight();
    void repeatsForEverybody();
    void soundHasSpeeds();
    void soundDeviceChanges();
    void soundServerHangs();
    void soundServerRestarts();
    void shortLossTurnsNothingBack();
    void classGoesOnWhileTheTeacherSleeps();
    void newcomersPlayWhereTheClassIs();
    void slowLinesLoadOnce();
    void playsWhileItLoads();
    void saysWhyNothingPlays();
    void soundComesOnceItCan();
    void playsOnFromTheChosenPlace_data();
    void playsOnFromTheChosenPlace();
    void badStatusesChangeNothing();
    void electronicClassroom();
    void narrowSoundKnowsThatItRepeats();

private:
    // Shared by all tests of the class, so answers set in one test stay for the next.
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestMedia::initTestCase()
{
    // Qt Test runs this once before the first test, so the sample files are there for all of them.
    m_cloud.setHandler(m_folder);
}

void TestMedia::classWatchesTogether_data()
{
    QTest::addColumn<QString>("file");
    QTest::newRow("video") << Clip;
    QTest::newRow("encrypted stream") << "Counting-encrypted.mp4";
    QTest::newRow("sound") << Sound;
}

// One run through a lesson: open, play, seek, pause, a late member, the end, play again and close.
// The others must follow the teacher at each step.
void TestMedia::classWatchesTogether()
{
    QFETCH(QString, file);
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(file);
    // Finds the windows of both as well, which the clicks below need.
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacher.picture("opened");

    teacher.click("playButton");
    QTRY_COMPARE(student.state(), Playing);
    QTRY_VERIFY(student.position() > 300);
    const int ahead = student.aheadOf(teacher);
    QVERIFY2(qAbs(ahead) < LateStartMs, qPrintable(QString::number(ahead)));
    teacher.picture("playing");

    teacher.seek(20000);
    // The range leaves room for the slider's coarse pixels and for the time played since, but ends
    // before the clip does.
    QTRY_VERIFY(student.isPlayingWithin(19000, 29000));
    teacher.click("playButton");
    QTRY_COMPARE(student.state(), Paused);

    TestMember lateMember(2, m_cloud);
    Screen late(lateMember);
    QTRY_VERIFY(late.isLoaded());
    for (Screen *screen : {&student, &late}) {
        QTRY_COMPARE(screen->state(), Paused);
        // Two frames are 80 ms, the same tolerance as for the pictures in the next check. For a
        // sound both frames are 0, so that check then says nothing.
        QTRY_VERIFY(qAbs(screen->position() - teacher.position()) <= 2 * FrameMs);
        QTRY_VERIFY(qAbs(screen->frame() - teacher.frame()) <= 2);
    }
    late.picture("late");

    // The right end of the slider. Pressing play there has to begin again from the start, hence
    // the range from 0 to 20000 for everybody.
    teacher.seek(30000);
    QTRY_VERIFY(late.position() > 29900);
    teacher.click("playButton");
    for (Screen *screen : {&teacher, &student, &late})
        QTRY_VERIFY(screen->isPlayingWithin(0, 20000));

    // Closing it at the teacher's has to close it for the class.
    teacherMember.ask("close", {{"window", teacher.id()}});
    QTRY_VERIFY(student.id().isEmpty() && late.id().isEmpty());
}

// A student with the right, and then the assistant, control the player, and each action must take
// effect for both members.
void TestMedia::othersActOnce()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    // Holds before "authorize", so what he does below is possible only by the right he gets.
    QVERIFY(!student.isEnabled("playButton"));
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.isEnabled("playButton"));

    student.click("playButton");
    QTRY_COMPARE(teacher.state(), Playing);
    student.ask("swipe", {{"x", 105}});
    // Playback alone can't get here from the start in the five seconds that QTRY_VERIFY waits, so
    // it's the swipe that moved it.
    QTRY_VERIFY(teacher.position() > 10000);
    QTRY_VERIFY(student.position() >= 10000);
    teacherMember.ask("tellAssistant", {{"play", false}});
    QTRY_COMPARE(student.state(), Paused);
    // The class is paused here, so exact positions can be compared. Home goes to 0, and Right from
    // there to 5000.
    for (const auto &[key, position] : {std::pair("Home", 0), {"Right", 5000}}) {
        student.ask("type", {{"widget", "positionSlider"}, {"key", key}});
        QTRY_COMPARE(teacher.position(), position);
        QTRY_COMPARE(student.position(), position);
    }
    teacherMember.ask("tellAssistant", {{"play", true}});
    QTRY_COMPARE(student.state(), Playing);

    // Back to the start, and once more: by then the class has played on.
    for (int i = 0; i < 2; ++i) {
        // Waits until the class is past 2500, so that a position below 2000 can only come from the
        // Home key.
        QTRY_VERIFY(teacher.position() > 2500);
        student.ask("type", {{"widget", "positionSlider"}, {"key", "Home"}});
        QTRY_VERIFY(teacher.position() < 2000);
    }
}

// The teacher's player reaches the chosen place, or the end, when the student has already gone on.
void TestMedia::nextStepLastsOnSlowLines()
{
    // Declared before the members, so it is in place when they start and goes only after they have
    // ended.
    const SlowLines slow("600,10");
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.isEnabled("playButton"));
    student.click("playButton");
    QTRY_VERIFY(teacher.position() > 300);
    student.click("playButton");
    QTRY_COMPARE(teacher.state(), Paused);
    // Paused players must agree to the millisecond, not just roughly.
    QTRY_COMPARE(teacher.position(), student.position());

    student.seek(12345);
    // Frame 300 is at 12000 ms, a little before the chosen 12345, which leaves room for the width
    // of a pixel.
    QTRY_VERIFY(teacher.frame() > 300);
    student.click("playButton");
    QTRY_COMPARE(teacher.state(), Playing);
    // Not waited for: the student pressed play himself, and the teacher's start mustn't have
    // thrown him back.
    QVERIFY(student.isPlayingWithin(12000, 29000));

    // The student wants to see it again, and the teacher's player comes to the end before it hears of that.
    teacher.seek(28000);
    QTRY_VERIFY(student.position() > 29400);
    student.seek(10000);
    for (Screen *screen : {&teacher, &student})
        QTRY_VERIFY(screen->isPlayingWithin(12000, 27000)); // all have heard of the end by then
}

void TestMedia::sliderGoesWithTheRight()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    const QJsonObject user{{"user", double(studentMember.userId())}};
    teacherMember.ask("authorize", user);
    QTRY_VERIFY(student.isEnabled("positionSlider"));
    teacher.click("playButton");
    QTRY_VERIFY(student.position() > 300);
    teacher.click("playButton");
    QTRY_COMPARE(student.state(), Paused);

    // Drags from x = 12, where seek() has the zero of the slider, to x = 60.
    student.ask("drag",
        {{"widget", "positionSlider"}, {"held", true},
            {"path", QJsonArray{QJsonArray{12, 6}, QJsonArray{60, 6}}}});
    QTRY_VERIFY(student.position() > 3000);
    teacherMember.ask("authorize", {{"user", user.value("user")}, {"on", false}});
    // Without the right his own place no longer counts: he has to return to the teacher's, to
    // within one frame.
    QTRY_VERIFY(qAbs(student.position() - teacher.position()) <= FrameMs);
}

void TestMedia::repeatsForEverybody()
{
    TestMember teacherMember(0, m_cloud, {"--client=1"}); // the only one of hers by now
    TestMember studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacher.click("repeatButton");
    // Half a second before the end, so both soon come to it. Being found near the start
    // afterwards, with no further click, shows that the clip repeats.
    teacher.seek(29500);
    teacher.click("playButton");
    for (Screen *screen : {&teacher, &student})
        QTRY_VERIFY(screen->isPlayingWithin(300, 20000));

    // Who acts before he has heard of it doesn't switch it off again, for nobody.
    teacher.click("playButton");
    QTRY_COMPARE(student.state(), Paused);
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.isEnabled("positionSlider"));
    QTRY_COMPARE(student.position(), teacher.position());
    // Stands for a member who hasn't heard of the repeat: it says 0 while the class has it on.
    student.ask("sendPlayer", {{"state", Paused}, {"position", teacher.position()}, {"repeat", 0}});
    TestMember lateMember(2, m_cloud);
    Screen late(lateMember);
    QTRY_VERIFY(late.isLoaded());
    // -1 is the value with repeat on, 0 with it off. The late member knows only what the class has
    // kept, so this shows that the old word didn't change it.
    QCOMPARE(late.player().value("repeat").toInt(), -1);
}

void TestMedia::soundHasSpeeds()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Sound);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    // Pointing at the button is enough to open the speeds. The click that follows mustn't close
    // them, which is why it is checked without waiting.
    teacher.pointAt("speedButton");
    QTRY_VERIFY(teacher.isVisible("QSpeedWidget"));
    teacher.click("speedButton"); // as most do who point at it
    QVERIFY(teacher.isVisible("QSpeedWidget"));
    teacher.picture("speeds");
    teacherMember.ask("click", {{"widget", "toolButton_4"}}); // 1.5
    teacher.pointAt("playButton");
    // Pointing elsewhere has to release the button again.
    QTRY_VERIFY(!teacher.read("speedButton", "checked").toBool());
    QVERIFY(!student.isEnabled("speedButton"));
    teacher.click("playButton");
    QTRY_VERIFY(student.position() > 300);

    // Divides the progress in the sound by the time passed on the clock. 1500 ms of sound in 1000
    // ms gives 1.5, and the limits shut out the normal speed of 1. The time comes with the
    // player's answer, so a slow answer doesn't spoil the result. QTRY_VERIFY repeats the whole
    // measurement, at least a second each time.
    const auto isFaster = [&student] { // but for moments in which the computer is busy
        const QJsonObject before = student.player();
        QTest::qWait(1000);
        const QJsonObject after = student.player();
        const auto passed
            = [&](const char *what) { return after.value(what).toDouble() - before.value(what).toDouble(); };
        const double speed = passed("position") / passed("time");
        return speed > 1.3 && speed < 1.7;
    };
    QTRY_VERIFY(isFaster());
}

// Changes the device once while paused and once while playing. Place, volume, repeat and state
// have to survive it.
void TestMedia::soundDeviceChanges()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacher.click("repeatButton");
    teacher.seek(15000);
    QTRY_VERIFY(qAbs(student.position() - 15000) < 300);
    teacher.click("volumeButton"); // he wants to hear nothing
    // The command reopens the media windows only of the member that is asked, so both are told.
    const auto changeDevices = [&] {
        for (TestMember *member : {&teacherMember, &studentMember})
            member->ask("changeSoundDevice");
    };
    changeDevices();
    // isLoaded() looks the window up again, which is needed because the change may have replaced
    // it.
    for (Screen *screen : {&teacher, &student})
        QTRY_VERIFY(screen->isLoaded() && qAbs(screen->position() - 15000) < 300);
    QCOMPARE(teacher.player().value("volume").toInt(), 0);
    teacher.click("playButton");
    QTRY_VERIFY(student.position() > 15300);

    changeDevices();
    for (Screen *screen : {&teacher, &student})
        QTRY_VERIFY(screen->isPlayingWithin(15500, 25000));
    QCOMPARE(teacher.player().value("repeat").toInt(), -1);
}

// Its players hang with it. The class goes on, and who leaves it ends his program.
void TestMedia::soundServerHangs()
{
    // Declared before the member and so destroyed after it: the member's program has to end while
    // the sound server still hangs.
    SoundRoom room;
    TestMember member(0, m_cloud);
    Screen screen(member);
    screen.open(Clip);
    QTRY_VERIFY(screen.isLoaded());
    screen.click("playButton");
    QTRY_VERIFY(screen.position() > 500);

    room.hang(true);
    QElapsedTimer time;
    time.start();
    // Each round pauses, seeks and plays again. The last place is 500 ms before the end, about as
    // long as the wait, so the end may also come while the server hangs.
    for (const int place : {5000, 15000, 29500}) {
        screen.click("playButton");
        screen.seek(place);
        screen.click("playButton");
        QTest::qWait(500);
    }
    member.ask("changeSoundDevice"); // he tries another one
    screen.ask("close");
    // For everything since the server hung, including the 1500 ms of waits in the loop.
    constexpr int AtOnceMs = 15000;
    QVERIFY2(time.elapsed() < AtOnceMs, qPrintable(QString::number(time.elapsed())));
}

void TestMedia::soundServerRestarts()
{
    constexpr int Audible = 1000;
    // A pointer, so that the test can end the room and start another under a running member.
    auto room = std::make_unique<SoundRoom>();
    TestMember member(0, m_cloud);
    Screen screen(member);
    screen.open(Sound);
    QTRY_VERIFY(screen.isLoaded());
    // Keeps the sound from ending before the test has listened to it again.
    screen.click("repeatButton");
    screen.click("playButton");
    QTRY_VERIFY(room->loudness() > Audible);

    // Needed before the new room is made: a plain assignment would start the second while the
    // first still exists.
    room.reset();
    QTest::qWait(1000); // it goes on in silence
    room = std::make_unique<SoundRoom>();
    // Pauses and plays again, after which the sound must be heard from the new server.
    screen.click("playButton");
    screen.click("playButton");
    QTRY_VERIFY(room->loudness() > Audible);
}

void TestMedia::shortLossTurnsNothingBack()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacher.click("playButton");
    QTRY_VERIFY(student.position() > 4000); // the class has kept the start
    teacherMember.ask("cut");
    QTRY_COMPARE(teacher.state(), Playing);
    // Takes the first position after the loss and then checks it without waiting. Waiting for 4000
    // would also pass if the player had begun again at 0, as it gets that far within the five
    // seconds.
    QTRY_VERIFY(teacher.position() > 0);
    QVERIFY(teacher.position() > 4000);
    QVERIFY(student.position() > 4000);
}

void TestMedia::classGoesOnWhileTheTeacherSleeps()
{
    constexpr int SleepMs = 9000, NextWordMs = 6000;
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacher.click("playButton");
    QTRY_VERIFY(student.position() > 1000);
    letWrite(teacherMember, studentMember);
    for (const bool beginsAnew : {false, true}) { // what she reads of that as she wakes is old
        // Suspended before the student seeks, so she can learn of it only after waking.
        teacherMember.suspend(true);
        if (beginsAnew)
            student.seek(0);
        QTest::qWait(SleepMs);
        teacherMember.suspend(false);
        // In both rounds the student has played for 9 seconds by now, from 0 in the second, so he
        // is past 8000. He is asked every 200 ms for 6 seconds, and must not be thrown back by
        // what the teacher says as she wakes.
        for (const QDeadlineTimer heard(NextWordMs); !heard.hasExpired(); QTest::qWait(200))
            QVERIFY(student.position() > SleepMs - 1000);
        // She has to catch up with the class, not the class with her.
        QVERIFY(qAbs(teacher.aheadOf(student)) < 2000);
    }
}

// However old the last word of the class is.
void TestMedia::newcomersPlayWhereTheClassIs()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacher.click("playButton");
    QTRY_VERIFY(student.position() > 3000);
    // The student is left alone and plays on, so the right place is his and no longer that of the
    // teacher's last status.
    teacherMember.ask("leave");
    QTRY_VERIFY(student.position() > 4000);

    TestMember lateMember(2, m_cloud);
    teacherMember.ask("join");
    Screen late(lateMember);
    for (Screen *screen : {&late, &teacher}) {
        QTRY_VERIFY(screen->isLoaded() && screen->state() == Playing);
        QTRY_VERIFY(screen->position() > 4000);
        const int ahead = screen->aheadOf(student);
        // Twice the usual tolerance, in either direction.
        QVERIFY2(qAbs(ahead) < 2 * LateStartMs, qPrintable(QString::number(ahead)));
    }
}

void TestMedia::slowLinesLoadOnce()
{
    const QString path = "courseware/" + Clip;
    CloudAnswer answer = m_folder.answer({"GET", path, {}, {}, {}});
    CloudAnswer slow = answer;
    // Only the copy that comes second in the list is delayed, so that the student is still loading
    // while the class goes on.
    slow.delayMs = 2500;
    m_cloud.setAnswers(path, {answer, slow});

    TestMember teacherMember(0, m_cloud);
    Screen teacher(teacherMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded());
    teacher.click("playButton");
    // Counted once the teacher has loaded, so that further requests are the student's.
    const int asked = m_cloud.requests(path).size();
    TestMember studentMember(1, m_cloud);
    Screen student(studentMember);
    QTRY_COMPARE(m_cloud.requests(path).size(), asked + 1);
    // Sends him one status after another while he loads. None of them may make him request the
    // file again, so the count below has to stay the same.
    while (!student.isLoaded())
        teacher.ask("sendPlayer", {{"state", Playing}, {"position", teacher.position()}});
    QCOMPARE(m_cloud.requests(path).size(), asked + 1);
    QTRY_COMPARE(student.state(), Playing);
    QTRY_VERIFY(student.position() > 300 && qAbs(student.aheadOf(teacher)) < 2000);
    // The later tests need the file without delay.
    m_cloud.setAnswers(path, {answer});
}

// The class begins without him.
void TestMedia::playsWhileItLoads()
{
    const QString path = "courseware/" + Clip;
    const CloudAnswer answer = m_folder.answer({"GET", path, {}, {}, {}});
    CloudAnswer slow = answer;
    slow.delayMs = 3000;
    TestMember teacherMember(0, m_cloud);
    Screen teacher(teacherMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded());

    // Set after the teacher has loaded, so only the assistant has to wait for the file.
    m_cloud.setAnswers(path, {slow});
    TestMember assistantMember(1, m_cloud, {"--assistant"});
    Screen assistant(assistantMember);
    // Waits for the window and not for isLoaded(), because the click has to come while the file is
    // still loading.
    QTRY_VERIFY(!assistant.id().isEmpty());
    assistant.click("playButton");
    QTRY_COMPARE(teacher.state(), Playing);
    // Any place in the clip will do here; whether it is the right one is measured next.
    QTRY_VERIFY(assistant.isPlayingWithin(0, 30000));
    const int ahead = assistant.aheadOf(teacher);
    QVERIFY2(qAbs(ahead) < 2000, qPrintable(QString::number(ahead)));
    m_cloud.setAnswers(path, {answer});
}

void TestMedia::saysWhyNothingPlays()
{
    const QString path = "courseware/" + Clip;
    m_cloud.setAnswers(path, {CloudAnswer::notFound()});
    TestMember teacherMember(0, m_cloud);
    Screen teacher(teacherMember);
    teacher.open(Clip);
    QTRY_VERIFY(!teacher.id().isEmpty());
    // A file that isn't found must show the error in the window, not just leave it empty.
    QTRY_VERIFY(teacher.isVisible("errorWidget"));
    teacher.picture("error");

    m_cloud.setAnswers(path, {m_folder.answer({"GET", path, {}, {}, {}})});
    // The file can be had now, and pressing play has to load it. Frame 5 is at 200 ms, so the
    // picture really moves on.
    teacher.click("playButton");
    QTRY_VERIFY(teacher.frame() > 5);
    QVERIFY(!teacher.isVisible("errorWidget"));
    teacher.pointAt("volumeButton");
    QTRY_VERIFY(teacher.isVisible("volumeSlider"));
    teacher.picture("hover");
}

void TestMedia::soundComesOnceItCan()
{
    const QString path = "courseware/" + Sound;
    m_cloud.setAnswers(path, {CloudAnswer::notFound()});
    TestMember teacherMember(0, m_cloud);
    Screen teacher(teacherMember);
    teacher.open(Sound);
    // Waits for the first request too. Otherwise the good answer could be set before the player
    // has met the failure.
    QTRY_VERIFY(!teacher.id().isEmpty() && !m_cloud.requests(path).isEmpty());
    QVERIFY(!teacher.isEnabled("playButton"));
    m_cloud.setAnswers(path, {m_folder.answer({"GET", path, {}, {}, {}})});
    // Nobody clicks here: the player has to try again by itself.
    QTRY_VERIFY(teacher.isEnabled("playButton"));
}

void TestMedia::playsOnFromTheChosenPlace_data()
{
    QTest::addColumn<int>("state"); // of the class
    QTest::newRow("paused") << Paused;
    QTest::newRow("playing") << Playing;
}

// Not from where the class was when the file failed.
void TestMedia::playsOnFromTheChosenPlace()
{
    QFETCH(int, state);
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Screen teacher(teacherMember), student(studentMember);
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.isEnabled("positionSlider"));
    // A path that no other test uses, so its answers needn't be put back.
    const QString path = "courseware/late.mp4";
    m_cloud.setAnswers(path, {CloudAnswer::notFound()});
    // Sends the class to a file that can't be loaded, at 5000, in the state of the row.
    student.ask("sendPlayer", {{"state", state}, {"position", 5000}, {"path", path}});
    QTRY_VERIFY(teacher.isVisible("errorWidget"));

    // The sample clip under the other path, so that loading succeeds from now on.
    m_cloud.setAnswers(path, {m_folder.answer({"GET", "courseware/" + Clip, {}, {}, {}})});
    teacher.seek(15000);
    teacher.click("playButton");
    QTRY_COMPARE(teacher.state(), Playing);
    // Checked as soon as it plays. Had the player kept the 5000 of the failed status, it would be
    // far below.
    QVERIFY(teacher.position() > 14000);
}

// Other members may be of another version, or hostile.
void TestMedia::badStatusesChangeNothing()
{
    for (const QString &file : {Clip, Sound}) {
        TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
        Screen teacher(teacherMember), student(studentMember);
        teacher.open(file);
        QTRY_VERIFY(teacher.isLoaded() && student.isLoaded());
        // An unknown state, a negative position, a repeat count that makes no sense, and statuses
        // that lack their last 1 or 40 bytes. "sendPlayer" only sends them and doesn't touch the
        // teacher's own player.
        const QJsonObject damages[] = {
            {{"state", 3}},
            {{"state", Playing}, {"position", -1}},
            {{"state", Playing}, {"repeat", -7}},
            {{"state", Playing}, {"cut", 1}},
            {{"state", Playing}, {"cut", 40}},
        };
        for (const QJsonObject &damage : damages)
            teacher.ask("sendPlayer", damage);
        // "sendPlayer" writes a speed only for a sound, so this one would be no damage for a
        // video.
        if (file == Sound)
            teacher.ask("sendPlayer", {{"state", Playing}, {"speed", 0}});
        teacher.ask("sendPlayer", {{"state", Paused}, {"position", 5000}}); // arrives after them
        // Once this good status shows, the bad ones before it have been dealt with. The repeat
        // must still be 0.
        QTRY_COMPARE(student.position(), 5000);
        QTRY_COMPARE(student.state(), Paused);
        QCOMPARE(student.player().value("repeat").toInt(), 0);

        // Far behind the end of either file, which has to stop the player and not be refused.
        teacher.ask("sendPlayer", {{"state", Playing}, {"position", 99999999}});
        QTRY_COMPARE(student.state(), 0); // the end is the end
        teacherMember.ask("close", {{"window", teacher.id()}});
        QTRY_VERIFY(student.id().isEmpty());
    }
}

// Goes through the controls in a classroom of one member: video, full screen, sound, and then ever
// smaller windows.
void TestMedia::electronicClassroom()
{
    TestMember teacherMember(0, m_cloud);
    Screen teacher(teacherMember);
    teacherMember.ask("electronic");
    teacher.open(Clip);
    QTRY_VERIFY(teacher.isLoaded());
    teacher.picture("classroom");
    teacher.click("volumeButton");
    teacher.picture("volume");
    // The end comes half a second after play, and with it the button to restart.
    teacher.seek(29500);
    teacher.click("playButton");
    QTRY_VERIFY(teacher.isVisible("restartButton"));
    teacher.picture("restart");
    teacher.click("restartButton");
    // Frame 100 is at 4 seconds, so the clip has begun again and isn't standing at its last
    // picture.
    QTRY_VERIFY(teacher.frame() > 5 && teacher.frame() < 100);
    teacherMember.ask("fullScreen", {{"on", true}});
    teacher.picture("fullscreen");
    // In full screen the audit must have nothing to report.
    QTRY_COMPARE(teacherMember.ask("audit").toArray(), QJsonArray());
    teacherMember.ask("fullScreen", {{"on", false}});
    teacherMember.ask("close", {{"window", teacher.id()}});

    teacher.open(Sound);
    QTRY_VERIFY(teacher.isLoaded());
    // The button in the middle is there only until the sound plays.
    QTRY_VERIFY(teacher.isVisible("centerPlayButton"));
    teacher.picture("sound");
    teacher.click("moreButton"); // the window is narrow
    teacher.picture("more");
    teacher.click("centerPlayButton");
    QTRY_COMPARE(teacher.state(), Playing);
    QVERIFY(!teacher.isVisible("centerPlayButton"));
    teacherMember.ask("fullScreen", {{"on", true}});
    teacher.picture("fullsound");

    // A small classroom still has room for the button that closes.
    teacherMember.ask("fullScreen", {{"on", false}});
    teacherMember.ask("resize", {{"width", 800}, {"height", 520}});
    QTRY_VERIFY(!teacher.isVisible("currentTimeLabel"));
    teacher.picture("smallsound");
    // Clicks a fixed point of the window and expects it to close. The point fits the size set just
    // above and has to change with the layout.
    teacherMember.ask("click", {{"window", teacher.id()}, {"at", QJsonArray{235, 115}}});
    QTRY_VERIFY(teacher.id().isEmpty());

    teacherMember.ask("resize", {{"width", 640}, {"height", 400}});
    for (const QString &file : {Clip, Sound}) {
        teacher.open(file);
        QTRY_VERIFY(teacher.isLoaded());
        QVERIFY(teacher.isVisible("playButton"));
        // Counts visible buttons that intersect an earlier one. Even at this size none may.
        QTRY_COMPARE(teacher.ask("overlaps").toInt(), 0);
        teacherMember.ask("close", {{"window", teacher.id()}});
        QTRY_VERIFY(teacher.id().isEmpty());
    }
}

// Its switch is in a list of its own.
void TestMedia::narrowSoundKnowsThatItRepeats()
{
    TestMember teacherMember(0, m_cloud);
    Screen teacher(teacherMember);
    teacherMember.ask("electronic");
    teacher.open(Sound);
    // Waits for isLoaded() each time, as that also finds the window that "changeSoundDevice"
    // makes. The same entry switches the repeat on and off.
    const auto press = [&] {
        QTRY_VERIFY(teacher.isLoaded() && teacher.isEnabled("moreButton"));
        teacher.click("moreButton");
        teacher.picture("repeat");
        teacher.click("toolButton_6");
    };
    press();
    QTRY_COMPARE(teacher.player().value("repeat").toInt(), -1);
    teacherMember.ask("changeSoundDevice"); // makes the window anew
    // The new window has to know that the repeat is on. If its list began with it off, this press
    // would switch it on once more and leave -1.
    press();
    QTRY_COMPARE(teacher.player().value("repeat").toInt(), 0);
}

// Makes the main() that runs the private slots. The moc file is included below because a class
// with Q_OBJECT is defined in this source file.
QTEST_MAIN(TestMedia)
#include "tst_media.moc"
