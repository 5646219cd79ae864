/*
 * Plays lessons with several members and casting devices and checks who sees and hears what. A
 * test makes TestMember objects for teacher and students, opens the window with openWindow(), and
 * hands the code from it to a CastingScreen. What the device paints must then turn up at the
 * members, which sees() checks by the colours of the left and right half. Pictures and messages
 * need time to arrive, so most results are awaited with the QTRY macros; a plain check stands
 * where something must hold already. One cloud server is shared by all the tests.
 */
#include "castingscreen.h"

#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <KvoWidgets/castaddress.h>

#include <QTcpSocket>
#include <QtEndian>
#include <QTest>

#include <csignal>
#include <cstdio>

namespace {

// In the form in which "casting" answers, so that isLike() can read both sides alike.
const QString Red = QStringLiteral("#ff0000"), Green = QStringLiteral("#00ff00"),
              Blue = QStringLiteral("#0000ff"), White = QStringLiteral("#ffffff");
const char Window[] = "KvoScreenMirror";

// Coding changes them a little.
bool isLike(const QString &one, const QString &other)
{
    // Each channel may differ by up to 11: "#f80406" still passes for red, being off by 7, 4 and
    // 6. The first colour has to be valid because an empty text, the answer for a hidden picture,
    // would otherwise pass for black.
    const QColor a(one), b(other);
    return a.isValid() && qAbs(a.red() - b.red()) < 12 && qAbs(a.green() - b.green()) < 12
        && qAbs(a.blue() - b.blue()) < 12;
}

// One message as it goes over the line: a byte for the kind, four for the size with the highest
// first, then the data. block(200, 4, "1234") starts with 200, 0, 0, 0, 4. The size is a parameter
// of its own, so that a test can announce another one than it sends.
QByteArray block(int kind, quint32 size, const QByteArray &data)
{
    QByteArray bytes(5, char(kind));
    qToBigEndian(size, bytes.data() + 1);
    return bytes + data;
}

} // namespace

class TestCasting : public QObject
{
    Q_OBJECT

private slots:
    void classSeesADevice();
    void classHearsADevice();
    void severalDevices();
    void tabsForTablets();
    void openerComesBack();
    void windowMovesWhileItsLineIsBroken();
    void studentCastsWithoutAuthority();
    void emptyWindowGivesWay();
    void twoOpenItAtOnce_data();
    void twoOpenItAtOnce();
    void badDevicesDoNoHarm();
    void settingsAreObeyed();
    void electronicClassroom();
    void spokenCommandsAndFullScreen();

private:
    static QJsonObject state(TestMember &member) { return member.ask("casting").toObject(); }
    // Whether the window is there has to be asked first, since "casting" needs its widgets. No "y"
    // is given, so both places lie at half the height. These are two questions, and the picture
    // may change between them; that is why it is mostly awaited.
    static bool sees(TestMember &member, const QString &left, const QString &right = White)
    {
        return !member.window(Window).isEmpty()
            && isLike(member.ask("casting", {{"x", 25}}).toObject().value("colour").toString(), left)
            && isLike(member.ask("casting", {{"x", 75}}).toObject().value("colour").toString(), right);
    }
    // The code is read off the window, so it can be asked only after opening. The result is empty
    // if no label shows one.
    static QString openWindow(TestMember &member, int mode = 0)
    {
        member.ask("openCasting", {{"mode", mode}});
        return member.ask("castingCode").toString();
    }
    static void picture(TestMember &member, const char *name)
    {
        member.takePicture(QStringLiteral("casting-") + name);
    }

    // Handed to each member of every test, so it has to outlive them all; they are local to the
    // tests.
    CloudServer m_cloud;
};

// The plain course of a lesson, from opening to closing: a wrong code, a late comer, clicks on the
// picture, a pause, and the end for everybody.
void TestCasting::classSeesADevice()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    const QString code = openWindow(teacher);
    QTRY_VERIFY(!student.window(Window).isEmpty());
    QCOMPARE(state(teacher).value("casts").toBool(), true);
    QCOMPARE(state(student).value("casts").toBool(), false);
    picture(teacher, "guide");

    CastingScreen phone("Phone", Red);
    QVERIFY(!phone.cast("AAAAAAAA"));
    // The case of the letters doesn't matter, nor does the blank that the window shows in the
    // middle.
    QVERIFY(phone.cast(code.toLower()));
    QTRY_VERIFY(sees(teacher, Red));
    QTRY_VERIFY(sees(student, Red));
    // Whoever joins later has to get the picture too, although the device paints no new one for
    // him.
    TestMember late(2, m_cloud);
    QTRY_VERIFY(sees(late, Red));
    phone.paint(Green, Blue);
    QTRY_VERIFY(sees(student, Green, Blue));
    picture(teacher, "cast");

    // What the teacher does on the picture is done on the device, unless he has a pen in his hand.
    QSignalSpy inputs(&phone.client, &CastClient::input);
    // Asked once before the click, so that the tip it causes is among those of the later question.
    teacher.ask("tips");
    teacher.ask("pen");
    teacher.ask("clickCast", {{"x", 75}, {"y", 50}});
    // Awaiting the tip makes sure that the click with the pen has been dealt with before the pen
    // is laid down.
    QTRY_VERIFY(teacher.ask("tips").toArray().last().toString().contains("Take the arrow"));
    picture(teacher, "pen");
    teacher.ask("pen", {{"on", false}});
    teacher.ask("clickCast", {{"x", 25}, {"y", 50}});
    QTRY_VERIFY(!inputs.isEmpty());
    // The first input must be the second click: 25 percent of 1280 is 320, half of 720 is 360. Had
    // the click with the pen come through, a place near 960 would be first. A few pixels are
    // allowed, as the window shows the picture in another size.
    const auto press = inputs.first().first().value<CastInput>();
    QCOMPARE(int(press.type), int(CastInput::Press));
    QVERIFY(qAbs(press.place.x() - 320) < 5 && qAbs(press.place.y() - 360) < 5);

    // The window stays open without a device, only its picture is hidden. The same code is good
    // for coming back, and the client still has its last picture, so nothing is painted anew.
    phone.client.stop();
    QTRY_COMPARE(state(student).value("colour").toString(), QString());
    QVERIFY(phone.cast(code));
    QTRY_VERIFY(sees(student, Green, Blue));
    QTRY_COMPARE(teacher.ask("audit"), QJsonValue(QJsonArray()));
    QTRY_COMPARE(student.ask("audit"), QJsonValue(QJsonArray()));

    teacher.ask("fullScreen", {{"on", false}});
    QTRY_VERIFY(sees(teacher, Green, Blue) && !student.window(Window).value("maximized").toBool());
    picture(teacher, "window");
    // Closing by the teacher ends it at each member and also sends the device away.
    teacher.ask("close", {{"window", Window}});
    QTRY_VERIFY(student.window(Window).isEmpty() && late.window(Window).isEmpty());
    QTRY_VERIFY(!phone.client.isAccepted());
}

// Sound reaches the class only while the check box allows it, whatever the teacher's own
// loudspeaker does.
void TestCasting::classHearsADevice()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("setting", {{"key", "MirroPlaySound"}, {"value", false}}); // only here
    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(openWindow(teacher)));
    QTRY_VERIFY(sees(student, Red));
    // The first call also starts the counting at the student, so sound from before it is missing.
    const auto heard = [&] { return student.ask("heard", {{"user", int(teacher.userId())}}).toInt(); };
    const QByteArray noise(4 * 441, 'n');
    // The noise is played again at each try, since one played before the student listens would be
    // lost. The inner brackets are needed: without them the macro would take the comma as one
    // between its arguments.
    QTRY_VERIFY((phone.client.play(noise), heard() > 0));

    teacher.ask("shareCastSound", {{"on", false}});
    const int before = heard();
    // That nothing arrives can't be awaited. So a picture is sent after the sound, and once it is
    // seen, the sound would have been there as well.
    phone.client.play(noise);
    phone.paint(Blue);
    QTRY_VERIFY(sees(student, Blue)); // it left later
    QCOMPARE(heard(), before);
    teacher.ask("shareCastSound", {{"on", true}});
    QTRY_VERIFY((phone.client.play(noise), heard() > before));
}

// Several devices at once: one is shown to all, the list chooses which, and the picture must bear
// others leaving.
void TestCasting::severalDevices()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    const QString code = openWindow(teacher, 1);
    CastingScreen first("First", Red), second("Second", Green, White, 1), third("Third", Blue, White, 2);
    for (CastingScreen *screen : {&first, &second, &third})
        QVERIFY(screen->cast(code));
    // They stand in the order in which they were accepted, and the first one is shown without
    // being chosen.
    QTRY_COMPARE(state(teacher).value("devices").toArray(), (QJsonArray{"First", "Second", "Third"}));
    QTRY_VERIFY(sees(student, Red));

    teacher.ask("showDevice", {{"name", "Third"}});
    QTRY_VERIFY(sees(student, Blue));
    QTRY_VERIFY(sees(teacher, Blue));
    // The device itself is told that it is no longer shown.
    QVERIFY(!first.client.isShown());

    // One above it in the list leaves: the picture stays, though its device sends no new one.
    first.client.stop();
    QTRY_COMPARE(state(teacher).value("devices").toArray(), (QJsonArray{"Second", "Third"}));
    // Not awaited on purpose: when the list is shorter, the picture must not even change for a
    // moment to that of another row.
    QVERIFY(sees(teacher, Blue));
    // Now the shown one itself leaves, and the one still in the list takes its place for
    // everybody.
    third.client.stop();
    QTRY_VERIFY(sees(teacher, Green));
    QTRY_VERIFY(sees(student, Green));
}

// On a tablet up to three devices have tabs; with a fourth the list replaces them, and the tabs
// return when one leaves.
void TestCasting::tabsForTablets()
{
    TestMember teacher(0, m_cloud, {"--tablet"});
    const QString code = openWindow(teacher);
    CastingScreen a("A", Red), b("B", Green, White, 1), c("C", Blue, White, 2), d("D", Red);
    for (CastingScreen *screen : {&a, &b, &c})
        QVERIFY(screen->cast(code));
    QTRY_COMPARE(state(teacher).value("tabs").toArray(), (QJsonArray{"A*", "B", "C"}));
    QTRY_VERIFY(sees(teacher, Red));
    QCOMPARE(state(teacher).value("hasList").toBool(), false);
    picture(teacher, "tabs");

    QVERIFY(d.cast(code));
    // The tabs are hidden rather than counted, as "casting" names only visible ones.
    QTRY_COMPARE(state(teacher).value("tabs").toArray(), QJsonArray());
    QCOMPARE(state(teacher).value("hasList").toBool(), true);
    picture(teacher, "list");
    b.client.stop();
    // The one that left stood between the others: "A" must stay checked and shown, and "D" gets a
    // tab for the first time.
    QTRY_COMPARE(state(teacher).value("tabs").toArray(), (QJsonArray{"A*", "C", "D"}));
    QVERIFY(sees(teacher, Red));
}

// What becomes of the picture when a link breaks, when the opener's program dies, and when he
// returns with another client.
void TestCasting::openerComesBack()
{
    TestMember student(1, m_cloud);
    auto teacher = std::make_unique<TestMember>(0, m_cloud);
    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(openWindow(*teacher)));
    QTRY_VERIFY(sees(student, Red));

    // Each loses the class for a moment.
    for (TestMember *member : {teacher.get(), &student}) {
        member->ask("cut");
        // Both must be in the class again before the picture is judged, else an old one could pass
        // the test.
        QTRY_COMPARE(student.state("members").toArray().size(), 2);
        QTRY_VERIFY(sees(student, Red));
    }
    phone.paint(Blue);
    QTRY_VERIFY(sees(student, Blue));

    // A second client of his watches; when the first is gone, everybody waits.
    {
        // The same user with another client number: he sees the picture but doesn't cast, as the
        // opening client is still there. The block ends his visit before the first one is killed;
        // otherwise he would be there to take over.
        TestMember second(0, m_cloud, {"--client=1"});
        QTRY_VERIFY(sees(second, Blue));
        QCOMPARE(state(second).value("casts").toBool(), false);
    }
    // Killed, he can't tell the class that it is over. The others have to notice it themselves,
    // hide the picture and show a notice instead.
    teacher->kill();
    QTRY_COMPARE(state(student).value("colour").toString(), QString());
    const QJsonObject notice{{"window", Window}, {"widget", "sharerGone"}, {"property", "visible"}};
    QTRY_VERIFY(student.ask("read", notice).toBool());
    student.takePicture("caster has gone");
    // The device has to be free before it can cast again below.
    QTRY_VERIFY(!phone.client.isAccepted());

    // He comes with another one, which takes the window over.
    TestMember third(0, m_cloud, {"--client=2"});
    // Nobody opens the window this time: it comes to him with the class, and he finds himself in
    // the casting role. His window has its own code, so it is asked there.
    QTRY_VERIFY(!third.window(Window).isEmpty());
    QCOMPARE(state(third).value("casts").toBool(), true);
    QVERIFY(phone.cast(third.ask("castingCode").toString()));
    QTRY_VERIFY(sees(third, Blue));
    QTRY_VERIFY(sees(student, Blue));
}

// Nobody sees anything then, also not who moves it. All do again when it is back.
void TestCasting::windowMovesWhileItsLineIsBroken()
{
    // The student is to move the window and the watcher to confirm it, while the teacher, who
    // casts, is cut off.
    TestMember student(1, m_cloud), watcher(2, m_cloud), teacher(0, m_cloud);
    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(openWindow(teacher)));
    QTRY_VERIFY(sees(student, Red));
    QTRY_VERIFY(sees(watcher, Red));
    teacher.ask("fullScreen", {{"on", false}});
    teacher.ask("authorize", {{"user", qint64(student.userId())}});
    // Dragging needs a window that isn't full screen, and the student needs the authority for it,
    // so both are awaited at his side.
    QTRY_VERIFY(student.state("authority").toBool() && !student.state("fullScreen").toBool());

    // The link's address is a path. While the file has another name, the teacher can't connect
    // again after the cut, and those already connected go on. The old name must be restored for
    // him to come back.
    const QByteArray relay = ClassroomLink::addressOf(TestMember::room()).toLocal8Bit();
    const QByteArray away = relay + ".away";
    QCOMPARE(std::rename(relay, away), 0);
    teacher.tell("cut");
    QTRY_COMPARE(state(student).value("colour").toString(), QString());
    // Kept from before the drag, so that the watcher's view proves that the move went through the
    // class.
    const QJsonValue place = watcher.window(Window).value("area");
    student.ask("drag",
        {{"window", Window}, {"widget", "SharingWidgetTitleBar"},
            {"path", QJsonArray{QJsonArray{60, 10}, QJsonArray{70, 12}, QJsonArray{120, 60}}}});
    QTRY_VERIFY(watcher.window(Window).value("area") != place);
    QCOMPARE(std::rename(away, relay), 0);

    QTRY_VERIFY(sees(student, Red));
    QTRY_VERIFY(sees(watcher, Red));
    // The moved window must also be complete for somebody who has seen nothing of the break.
    TestMember late(3, m_cloud);
    QTRY_VERIFY(sees(late, Red));
}

// A student may lose the right to speak while he casts. His device and his window remain his, but
// what he can tell the class has to wait.
void TestCasting::studentCastsWithoutAuthority()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    // Returns only when the student knows of it himself; asking the teacher alone would leave the
    // next step to chance.
    const auto authorize = [&](bool on) {
        teacher.ask("authorize", {{"user", qint64(student.userId())}, {"on", on}});
        QTRY_COMPARE(student.state("authority").toBool(), on);
    };
    authorize(true);
    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(openWindow(student)));
    QTRY_VERIFY(sees(teacher, Red));
    teacher.ask("tips"); // from here on
    teacher.ask("pen");
    teacher.ask("clickCast", {{"x", 50}, {"y", 50}});
    // The teacher only watches here, so his click gets a tip instead of reaching the device.
    QTRY_VERIFY(teacher.ask("tips").toArray().first().toString().contains("watching this device"));
    teacher.ask("pen", {{"on", false}});

    // Nothing of the screen stays when he can't say that it is over. He says it as soon as he may.
    authorize(false);
    phone.client.stop();
    // Black and not the last picture: the window stands open, but without authority the student
    // can't report the end. When he has it again, the picture is hidden as after any end, and its
    // colour is empty.
    QTRY_VERIFY(sees(teacher, "#000000", "#000000"));
    authorize(true);
    QTRY_COMPARE(state(teacher).value("colour").toString(), QString());

    // Whoever closes the window sends the devices away.
    QVERIFY(phone.cast(student.ask("castingCode").toString()));
    QTRY_VERIFY(sees(teacher, Red));
    // The teacher closes a window that isn't his, and the device at the student's must still be
    // sent away.
    teacher.ask("close", {{"window", Window}});
    QTRY_VERIFY(!phone.client.isAccepted());
}

// To who wants to cast himself, but no teacher's to a student.
void TestCasting::emptyWindowGivesWay()
{
    // Who gets the casting role when the window is open already but no device is in it.
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    const auto authorize = [&](bool on) {
        teacher.ask("authorize", {{"user", qint64(student.userId())}, {"on", on}});
        QTRY_COMPARE(student.state("authority").toBool(), on);
    };
    authorize(true);
    openWindow(student);
    QTRY_VERIFY(!teacher.window(Window).isEmpty());
    // The student's window is empty, so the teacher becomes the one who casts, and the student
    // turns into a watcher.
    openWindow(teacher);
    QTRY_VERIFY(state(teacher).value("casts").toBool() && !state(student).value("casts").toBool());
    // The other way round nothing may change. There is nothing to await then, so some time is
    // given for a wrong change to show.
    openWindow(student);
    QTest::qWait(300);
    QVERIFY(state(teacher).value("casts").toBool() && !state(student).value("casts").toBool());

    // The class doesn't hear of a device while its member may not speak.
    teacher.ask("close", {{"window", Window}});
    QTRY_VERIFY(student.window(Window).isEmpty());
    const QString code = openWindow(student);
    QTRY_VERIFY(!teacher.window(Window).isEmpty());
    // The window is open to the class by now. The device is still accepted, but only the student
    // sees it, and a tip tells him so. With the authority back, the picture goes out by itself.
    authorize(false);
    student.ask("tips"); // from here on
    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(code));
    QTRY_VERIFY(student.ask("tips").toArray().first().toString().contains("Only you see"));
    authorize(true);
    QTRY_VERIFY(sees(teacher, Red));
}

void TestCasting::twoOpenItAtOnce_data()
{
    QTest::addColumn<bool>("isTeacherFirst"); // in the relay
    QTest::newRow("teacher") << true;
    QTest::newRow("student") << false;
}

void TestCasting::twoOpenItAtOnce()
{
    QFETCH(bool, isTeacherFirst);
    // Both open the window before either has heard of the other. Whichever message is first, the
    // teacher must end up casting and the student watching.
    TestMember teacher(0, m_cloud), student(1, m_cloud), watcher(2, m_cloud);
    teacher.ask("authorize", {{"user", qint64(student.userId())}});
    QTRY_VERIFY(student.state("authority").toBool());
    QTRY_COMPARE(watcher.state("members").toArray().size(), 3);

    // The relay's process is halted, so neither opening reaches the other side. What the two send
    // waits for it and is taken up when it goes on. Until then nothing may be awaited that has to
    // come through the class.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    for (TestMember *member : {isTeacherFirst ? &teacher : &student, isTeacherFirst ? &student : &teacher})
        openWindow(*member);
    ::kill(relay, SIGCONT);
    // Expected in both rows, also when the student's message was the first.
    QTRY_VERIFY(!state(student).value("casts").toBool());

    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(teacher.ask("castingCode").toString()));
    QTRY_VERIFY(sees(watcher, Red));
    QTRY_VERIFY(sees(student, Red));
    TestMember late(3, m_cloud);
    QTRY_VERIFY(sees(late, Red));
    // Full screen must have survived the quarrel at each of them.
    for (TestMember *member : {&teacher, &student, &watcher})
        QTRY_VERIFY(member->state("fullScreen").toBool());
}

void TestCasting::badDevicesDoNoHarm()
{
    // Devices that break the rules of the line must neither end the program nor disturb the good
    // ones.
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    const QString url = teacher.ask("openCasting").toString();
    const QString code = teacher.ask("castingCode").toString();
    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(code));
    QTRY_VERIFY(sees(student, Red));

    QString host;
    quint16 port = 0;
    // Only the port is used; the connections go to this computer.
    QVERIFY(CastAddress::parse(url, host, port));
    const QByteArray hello = CastGreeting{code, "Phone", 7}.toBytes(); // the same name, an unknown kind
    const QByteArray greeting = block(CastSocket::Hello, quint32(hello.size()), hello);
    // In this order: a greeting that announces 4294967295 bytes and brings none, a message of kind
    // 200, a picture without a greeting, a second greeting after a good one, and a picture of huge
    // size after a good one.
    const QByteArray attacks[] = {
        block(CastSocket::Hello, 0xFFFFFFFF, {}),
        block(200, 4, "1234"),
        block(CastSocket::CompletePicture, 4, "1234"),
        greeting + block(CastSocket::Hello, 4, "1234"),
        greeting + block(CastSocket::Picture, 0xFFFFFFFF, {}),
    };
    for (const QByteArray &attack : attacks) {
        QTcpSocket socket;
        socket.connectToHost("127.0.0.1", port);
        QVERIFY(socket.waitForConnected());
        socket.write(attack);
        // Nothing here closes the socket, so this state can only come from the other side hanging
        // up.
        QTRY_COMPARE(socket.state(), QAbstractSocket::UnconnectedState);
    }

    // One that is shown, sends nonsense, and dies in the middle of a picture.
    {
        QTcpSocket socket;
        socket.connectToHost("127.0.0.1", port);
        QVERIFY(socket.waitForConnected());
        socket.write(greeting);
        // A device with the same name gets a row of its own and doesn't replace the first.
        QTRY_COMPARE(state(teacher).value("devices").toArray().size(), 2);
        phone.client.stop();
        QTRY_COMPARE(state(teacher).value("devices").toArray().size(), 1);
        QTRY_VERIFY(sees(student, "#000000", "#000000")); // not what the other one has shown
        // After the greeting come a screen size of one byte, one of four zero bytes, a picture
        // that can't be decoded, and a message that announces 1000 bytes but has only 9.
        socket.write(block(CastSocket::ScreenSize, 1, "1")
            + block(CastSocket::ScreenSize, 4, QByteArray(4, '\0'))
            + block(CastSocket::CompletePicture, 8, "nonsense")
            + block(CastSocket::Picture, 1000, "cut short"));
        // Otherwise the socket could be destroyed at the end of the block with its bytes unsent.
        QVERIFY(socket.waitForBytesWritten());
    }
    QTRY_COMPARE(state(teacher).value("devices").toArray(), QJsonArray());
    QVERIFY(phone.cast(code));
    QTRY_VERIFY(sees(student, Red));
}

// The setting "AllowMirrorSetting" with two of its values: at 2 the teacher is asked about each
// device, at 0 a device with the right code opens the window itself.
void TestCasting::settingsAreObeyed()
{
    TestMember teacher(0, m_cloud);
    teacher.ask("setting", {{"key", "AllowMirrorSetting"}, {"value", 2}});
    const QString code = openWindow(teacher);
    CastingScreen phone("Phone", Red);
    const auto isAsked = [&teacher] {
        return teacher.ask("dialog").toObject().value("texts").toArray().contains(
            "Phone wants to cast its screen into the class. Do you agree?");
    };
    // Not through CastingScreen::cast(), which would wait for an answer that only comes when the
    // question is answered. If the device gives up first, the question must vanish.
    phone.client.cast({}, {code, "Phone", 0});
    QTRY_VERIFY(isAsked());
    phone.client.stop();
    QTRY_VERIFY(!isAsked());
    // "No" has to be first, since the device stays connected after "Yes". The spies are new for
    // each answer and count from zero.
    for (const char *answer : {"No", "Yes"}) {
        QSignalSpy accepted(&phone.client, &CastClient::accepted),
            refused(&phone.client, &CastClient::refused);
        phone.client.cast({}, {code, "Phone", 0});
        QTRY_VERIFY(isAsked());
        picture(teacher, "question");
        teacher.ask("press", {{"button", answer}});
        QTRY_COMPARE(accepted.count() + refused.count(), 1);
        // Compared as QByteArray, so that the text counts and not the pointer.
        QCOMPARE(accepted.count(), answer == QByteArray("Yes") ? 1 : 0);
    }
    QTRY_VERIFY(sees(teacher, Red));

    // Devices may open the window themselves.
    teacher.ask("setting", {{"key", "AllowMirrorSetting"}, {"value", 0}});
    teacher.ask("close", {{"window", Window}});
    QTRY_VERIFY(!phone.client.isAccepted() && teacher.window(Window).isEmpty());
    // The code is the one from before the closing and must still be good.
    QVERIFY(phone.cast(code));
    QTRY_VERIFY(sees(teacher, Red));
}

void TestCasting::electronicClassroom()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    // Both have to be in this mode before the window opens.
    for (TestMember *member : {&teacher, &student})
        member->ask("electronic");
    const QString code = openWindow(teacher);
    CastingScreen phone("Phone", Red);
    QVERIFY(phone.cast(code));
    QTRY_VERIFY(sees(teacher, Red));
    QTRY_VERIFY(sees(student, Red));
    picture(teacher, "electronic");
    teacher.ask("fullScreen", {{"on", false}});
    QTRY_VERIFY(!student.window(Window).value("maximized").toBool() && sees(teacher, Red));
    picture(teacher, "electronicwindow");
    QTRY_COMPARE(teacher.ask("audit"), QJsonValue(QJsonArray()));

    // The signal empties the list but leaves the window open; the second one closes it for
    // everybody. Both are queued in the member, so their effects are awaited.
    teacher.ask("castingSignal", {{"name", "clear"}});
    QTRY_COMPARE(state(teacher).value("devices").toArray(), QJsonArray());
    QCOMPARE(state(teacher).value("hasList").toBool(), false);
    teacher.ask("castingSignal", {{"name", "sigCloseWindow"}});
    QTRY_VERIFY(teacher.window(Window).isEmpty() && student.window(Window).isEmpty());
}

void TestCasting::spokenCommandsAndFullScreen()
{
    // Numbers that "sayToCasting" turns into MirrorOP again. Next goes with "turn", the others
    // with "order".
    enum { Close = 2, Restore = 5, Next = 13, ShowCode = 15 };
    TestMember teacher(0, m_cloud);
    // Something has to lie behind the window, so that closing it leaves another one.
    teacher.ask("share", {{"window", "behind it"}});
    const QString code = openWindow(teacher);
    QVERIFY(teacher.state("fullScreen").toBool());
    const auto turn = [&](int to) { return teacher.ask("sayToCasting", {{"turn", to}}).toArray(); };
    const auto tell = [&](int what) { return teacher.ask("sayToCasting", {{"order", what}}).toArray(); };
    CastingScreen first("First", Red), second("Second", Green);
    QVERIFY(first.cast(code));
    QCOMPARE(turn(Next), (QJsonArray{false, "There is no other device to switch to."}));
    QVERIFY(second.cast(code));
    // Being accepted isn't enough: the next device can be turned to only when the list has it.
    QTRY_COMPARE(state(teacher).value("devices").toArray().size(), 2);
    QCOMPARE(turn(Next), (QJsonArray{true, "The next device is shown."}));
    // There is no going round: after the last device the first one doesn't follow.
    QCOMPARE(turn(Next), (QJsonArray{false, "This is the last device already."}));
    QTRY_VERIFY(sees(teacher, Green));
    tell(ShowCode);
    picture(teacher, "code");

    // Over the whole screen, and back with what has changed meanwhile.
    teacher.ask("pressCasting", {{"button", "fullScreen"}});
    QVERIFY(state(teacher).value("isOnWholeScreen").toBool());
    second.paint(Blue);
    // The device is idle when its picture has been dealt with. Only then does it mean something
    // that the window still shows the old colour while the whole screen is used.
    QTRY_VERIFY(second.client.isIdle());
    QVERIFY(sees(teacher, Green));
    tell(Restore);
    QVERIFY(!state(teacher).value("isOnWholeScreen").toBool());
    QTRY_VERIFY(sees(teacher, Blue));
    // The second way out, past the buttons and the voice. The new colour proves that the window is
    // fed again afterwards.
    teacher.ask("pressCasting", {{"button", "fullScreen"}});
    teacher.ask("closeWholeScreen");
    second.paint(Red);
    QTRY_VERIFY(sees(teacher, Red));
    tell(Close);
    QTRY_VERIFY(teacher.window(Window).isEmpty());
    QTRY_VERIFY(!teacher.state("fullScreen").toBool()); // it came with the window
}

QTEST_MAIN(TestCasting)
#include "tst_casting.moc"
