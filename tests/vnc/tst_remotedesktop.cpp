/*
 * Lets several members of a class share remote computers and checks what each of them sees and may
 * do. A test steers its members by named requests, reads the colour they see at a place of the
 * remote screen, and compares the input that arrived on the remote side. Most effects take time,
 * so they are polled with the QTRY macros. Where something must not happen, a window shared
 * afterwards serves as a marker: once it has arrived, the messages sent before it have arrived
 * too. To make members miss each other's messages, the relay process is stopped and continued by
 * signals.
 */
#include "remotecomputer.h"

#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QTcpServer>
#include <QTest>

#include <csignal>

namespace {

const QString Password = QStringLiteral("secret");
const QString Red = QStringLiteral("#ff0000");

} // namespace

class TestRemoteDesktop : public QObject
{
    Q_OBJECT

private slots:
    // Starting the server anew drops connections left from the test before and puts the password
    // back. The screen behind it lives on through all tests, so its last quarter may be black or
    // white at the start.
    void init() { m_computer.share(Password); }
    void classWatchesAndSomeOperate();
    void anotherPasswordMendsIt();
    void allGoToAnotherComputer();
    void twoOpenDifferentOnes_data();
    void twoOpenDifferentOnes();
    void followsAfterABrokenLine();
    void comesBackByItsButton();
    void showsThatItConnects();
    void badStatusesDoNoHarm();
    void fillsTheClass() { fill(false); }
    void fillsTheElectronicClass() { fill(true); }

private:
    void fill(bool electronic);
    void open(TestMember &member, const QString &password = Password)
    {
        member.ask("openRemoteDesktop", {{"port", m_computer.port()}, {"password", password}});
    }
    static void letOperate(TestMember &teacher, TestMember &student)
    {
        teacher.ask("authorize", {{"user", int(student.userId())}});
        // A failure here returns only from this helper, and the test goes on.
        QTRY_VERIFY(student.window("VNC").value("authority").toBool());
    }
    // In the first quarter of the remote screen.
    static QString seenBy(TestMember &member)
    {
        // Without a window there is nothing to ask. The empty string equals no colour, so a QTRY
        // around this just tries again.
        if (member.window("VNC").isEmpty())
            return QString();
        // Places are in percent of the remote screen: 25,25 is 200,150 of 800 by 600 and lies in
        // the red quarter, which no click changes. The answer can also be the text of an error.
        return member.ask("remoteDesktop", {{"x", 25}, {"y", 25}}).toString();
    }
    static void picture(TestMember &member, const char *name)
    {
        member.takePicture(QStringLiteral("vnc-") + name);
    }

    CloudServer m_cloud;
    RemoteComputer m_computer;
};

void TestRemoteDesktop::classWatchesAndSomeOperate()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    open(teacher);
    QTRY_COMPARE(seenBy(teacher), Red);
    QTRY_COMPARE(seenBy(student), Red);
    picture(teacher, "class");

    // Of a student only what he does with the authority arrives.
    m_computer.forgetEvents();
    // Sent without authority, so it must get lost. Had it arrived, the events would begin with a
    // press near 200 and not with the one near 600 expected below.
    student.ask("clickRemote", {{"x", 25}, {"y", 75}});
    letOperate(teacher, student);
    student.ask("clickRemote", {{"x", 75}, {"y", 25}, {"text", "a"}});
    // The key is sent last, so once it is there the click has arrived as well.
    QTRY_VERIFY2(m_computer.events().endsWith("key a"), qPrintable(m_computer.events()));
    // 75 percent of 800 is 600. The last digit is left out, which leaves room for rounding up to
    // 609.
    QVERIFY2(m_computer.events().startsWith("press 1 at 60"), qPrintable(m_computer.events()));

    // After a lost line he types on without another click.
    student.ask("cut");
    // Each try activates the window again until the view has the focus, for there is no click that
    // would give it.
    QTRY_VERIFY(student.ask("activate").toBool()
        && student.ask("read", {{"window", "VNC"}, {"property", "focus"}}).toBool());
    QTRY_COMPARE(seenBy(student), Red);

    // And whatever another member brings to the front.
    teacher.ask("share", {{"window", "beside"}, {"area", QJsonArray{0, 120, 300, 200}}});
    QTRY_VERIFY(!student.window("beside").isEmpty());
    QTest::qWait(100); // the keys may go there later
    student.ask("keyboard", {{"text", "b"}});
    QTRY_VERIFY2(m_computer.events().endsWith("key b"), qPrintable(m_computer.events()));
    teacher.ask("close", {{"window", "beside"}});

    // With a pen in the hand the board gets the click. All see the stroke, also who comes later.
    m_computer.forgetEvents();
    teacher.ask("pen");
    teacher.ask("clickRemote", {{"x", 75}, {"y", 75}});
    QTRY_VERIFY(student.ask("hasInk", {{"window", "VNC"}}).toBool());
    TestMember late(2, m_cloud);
    QTRY_COMPARE(seenBy(late), Red);
    QTRY_VERIFY(late.ask("hasInk", {{"window", "VNC"}}).toBool());
    QVERIFY(teacher.ask("hasInk", {{"window", "VNC"}}).toBool()); // his arrival wiped nothing
    // Looked at last, when the stroke has gone round: a click that had gone to the remote computer
    // would have left a press here.
    QCOMPARE(m_computer.events(), QString());

    // Another screen: places of strokes mean nothing on it.
    m_computer.scale("1/2");
    QTRY_VERIFY(!late.ask("hasInk", {{"window", "VNC"}}).toBool());
    QTRY_VERIFY(!student.ask("hasInk", {{"window", "VNC"}}).toBool());
    QTRY_COMPARE(seenBy(student), Red);
    // The screen gets its full size again once the strokes are gone.
    m_computer.scale("1");

    // He has opened it. Once he has left, whoever has the authority closes it.
    teacher.ask("leave");
    // The student and the late one remain.
    QTRY_COMPARE(student.state("members").toArray().size(), 2);
    const QJsonObject bar{{"window", "VNC"}, {"widget", "SharingWidgetTitleBar"}, {"property", "width"}};
    // The place is counted from the right end of the title bar, whose width is read first: a bar
    // 300 wide is clicked at 282,12.
    student.ask("click",
        {{"window", "VNC"}, {"widget", "SharingWidgetTitleBar"},
            {"at", QJsonArray{student.ask("read", bar).toInt() - 18, 12}}});
    QTRY_VERIFY(student.window("VNC").isEmpty() && late.window("VNC").isEmpty());
}

void TestRemoteDesktop::anotherPasswordMendsIt()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    open(teacher, "secert");
    for (TestMember *member : {&teacher, &student}) {
        QTRY_VERIFY(!member->window("VNC").isEmpty());
        // A hidden spinner means that the attempt has ended. Only then is the right password
        // tried, so that it meets a failed view and not one that still connects.
        QTRY_VERIFY(!member->ask("read", {{"window", "VNC"}, {"widget", "spinner"}, {"property", "visible"}})
                         .toBool());
    }
    // The window is still open and the port the same; only the password differs.
    open(teacher);
    QTRY_COMPARE(seenBy(teacher), Red);
    QTRY_COMPARE(seenBy(student), Red);
}

// Each notices by himself that the first one has gone. Somebody may have named the next by then.
void TestRemoteDesktop::allGoToAnotherComputer()
{
    RemoteComputer next;
    next.share(Password);
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    open(teacher);
    QTRY_COMPARE(seenBy(student), Red);
    letOperate(teacher, student);
    // While the first computer is open, this one isn't opened; the teacher gets a balloon instead.
    teacher.ask("openRemoteDesktop", {{"port", next.port()}, {"password", Password}});
    QTRY_VERIFY(teacher.ask("widgets").toArray().contains("BalloonTipInRoom")); // to close this one first
    picture(teacher, "one remote computer at a time");
    const QJsonObject item = teacher.ask("package").toArray().first().toObject();
    // Takes the status of the open window and exchanges only the digits of the port, so 24567 may
    // become 24568 while the rest stays as it was packed.
    const QByteArray status
        = QByteArray::fromBase64(item.value("data").toString().toLatin1())
              .replace(QByteArray::number(m_computer.port()), QByteArray::number(next.port()));
    teacher.ask("sendStatus", {{"window", "VNC"}, {"data", QString::fromLatin1(status.toBase64())}});
    // When this window reaches the student, so has the status sent before it. Only then does the
    // first server stop.
    teacher.ask("share", {{"window", "behind it"}});
    QTRY_VERIFY(!student.window("behind it").isEmpty());
    teacher.ask("close", {{"window", "behind it"}});

    m_computer.stopSharing();
    // A click made while the student still connects may be lost, so it is repeated. Both screens
    // are red at this place; only an event on the next computer proves that he has moved.
    const auto operatesNext = [&] {
        student.ask("clickRemote", {{"x", 25}, {"y", 25}});
        return !next.events().isEmpty();
    };
    QTRY_VERIFY(operatesNext());
}

void TestRemoteDesktop::twoOpenDifferentOnes_data()
{
    QTest::addColumn<bool>("isTeacherFirst"); // in the relay
    QTest::newRow("teacher") << true;
    QTest::newRow("assistant") << false;
}

// Neither has heard of the other. The last quarter of the assistant's computer turns black.
void TestRemoteDesktop::twoOpenDifferentOnes()
{
    QFETCH(bool, isTeacherFirst);
    // The colour of the last quarter tells the two computers apart here, so both must begin white.
    // The computer shared by the tests may have been clicked before.
    RemoteComputer teachers, assistants; // nobody has clicked there yet
    const auto openOn = [](TestMember &member, RemoteComputer &computer) {
        computer.share(Password);
        member.ask("openRemoteDesktop", {{"port", computer.port()}, {"password", Password}});
    };
    const auto lastQuarter = [](TestMember &member) {
        return member.window("VNC").isEmpty()
            ? QString()
            : member.ask("remoteDesktop", {{"x", 90}, {"y", 90}}).toString();
    };
    TestMember teacher(0, m_cloud), assistant(1, m_cloud, {"--assistant"}), student(2, m_cloud);
    QTRY_COMPARE(student.state("members").toArray().size(), 3);
    // Leaving and joining again puts a member at the end of the relay's order. With isTeacherFirst
    // the assistant does so, otherwise the teacher.
    TestMember &newest = isTeacherFirst ? assistant : teacher; // the relay reads his messages last
    newest.ask("leave");
    QTRY_COMPARE(student.state("members").toArray().size(), 2);
    newest.ask("join");
    QTRY_COMPARE(student.state("members").toArray().size(), 3);
    // Both need the authority again before they open anything, also the one who has just come
    // back.
    QTRY_VERIFY(teacher.state("authority").toBool() && assistant.state("authority").toBool());

    // While the relay stands still, neither learns what the other opens, and each sees his own
    // computer.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    openOn(teacher, teachers);
    openOn(assistant, assistants);
    QTRY_COMPARE(seenBy(teacher), Red);
    QTRY_COMPARE(seenBy(assistant), Red);
    assistant.ask("clickRemote", {{"x", 75}, {"y", 75}});
    QTRY_COMPARE(lastQuarter(assistant), QString("#000000"));
    ::kill(relay, SIGCONT);

    const QString white = "#ffffff";
    // White again means that the assistant has left his own computer, whose last quarter is black,
    // for the teacher's. Both rows expect this, whatever the order in the relay.
    QTRY_COMPARE(lastQuarter(assistant), white);
    teacher.ask("share", {{"window", "behind it"}});
    QTRY_VERIFY(!student.window("behind it").isEmpty());
    // Who joins after the conflict must find the same computer as the others.
    TestMember late(3, m_cloud);
    for (TestMember *member : {&teacher, &student, &late})
        QTRY_COMPARE(lastQuarter(*member), white);
}

// The teacher has closed the first one meanwhile, and opened another.
void TestRemoteDesktop::followsAfterABrokenLine()
{
    RemoteComputer next;
    next.share(Password);
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    open(teacher);
    QTRY_COMPARE(seenBy(student), Red);
    letOperate(teacher, student);

    // The closing, the opening and the cut all happen while the relay passes nothing on, so the
    // student's line breaks before he has heard of the change.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    teacher.ask("close", {{"window", "VNC"}});
    teacher.ask("openRemoteDesktop", {{"port", next.port()}, {"password", Password}});
    student.tell("cut");
    ::kill(relay, SIGCONT);
    const auto operatesNext = [&] {
        // The click waits until a picture is there. Red may still be that of the old computer, so
        // the events of the next one decide.
        if (seenBy(student) == Red)
            student.ask("clickRemote", {{"x", 25}, {"y", 25}});
        return !next.events().isEmpty();
    };
    QTRY_VERIFY(operatesNext());
}

void TestRemoteDesktop::comesBackByItsButton()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    // Starts the server again at the same port with another password, while open still sends the
    // usual one.
    m_computer.share("other");
    open(teacher);
    const QString wrong = "The remote computer doesn't accept the password.";
    QTRY_COMPARE(seenBy(teacher), wrong);
    QTRY_COMPARE(seenBy(student), wrong);
    picture(teacher, "error");

    m_computer.share(Password);
    // Only the teacher reloads. The student's view keeps its error, though the password would now
    // be accepted.
    teacher.ask("reloadRemote");
    QTRY_COMPARE(seenBy(teacher), Red);
    QCOMPARE(seenBy(student), wrong); // each has a connection of his own
    m_computer.stopSharing();
    QTRY_VERIFY(seenBy(teacher).contains("doesn't answer"));
}

void TestRemoteDesktop::showsThatItConnects()
{
    // The system completes connections to a listening port, but nothing is ever written to them,
    // so the view stays in the middle of connecting.
    QTcpServer silent;
    QVERIFY(silent.listen(QHostAddress::LocalHost));
    TestMember teacher(0, m_cloud);
    teacher.ask("openRemoteDesktop", {{"port", silent.serverPort()}});
    const auto turns = [&teacher] {
        return teacher.ask("read", {{"window", "VNC"}, {"widget", "spinner"}, {"property", "visible"}})
            .toBool();
    };
    QVERIFY(turns());
    picture(teacher, "connects");
    silent.close();
    while (QTcpSocket *connection = silent.nextPendingConnection())
        connection->abort();
    QTRY_VERIFY(seenBy(teacher).contains("doesn't answer"));
    QVERIFY(!turns());

    teacher.ask("close", {{"window", "VNC"}});
    open(teacher);
    QTRY_COMPARE(seenBy(teacher), Red);
    QVERIFY(!turns());
}

void TestRemoteDesktop::badStatusesDoNoHarm()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    open(teacher);
    QTRY_COMPARE(seenBy(student), Red);
    const QJsonObject item = teacher.ask("package").toArray().first().toObject();
    const QByteArray status = QByteArray::fromBase64(item.value("data").toString().toLatin1());
    // The part of the status before its JSON object. The broken ones below keep it, so that they
    // differ only in what follows.
    const QByteArray head = status.left(status.indexOf("{\""));
    const auto send = [&teacher](const char *window, const QByteArray &data) {
        teacher.ask("sendStatus", {{"window", window}, {"data", QString::fromLatin1(data.toBase64())}});
    };

    // The length of 9 takes in the zero byte behind the eight letters.
    send("VNX", QByteArray(head).replace("VNC", "VNX") + QByteArray("nonsense", 9));
    send("VNC", head + QByteArray("nonsense", 9));
    send("VNC", head);
    teacher.ask("share", {{"window", "behind them"}});
    QTRY_VERIFY(!student.window("behind them").isEmpty());
    // The marker has arrived, so a window for this status would be there by now.
    QVERIFY(student.window("VNX").isEmpty());
    // Connects again from what the student has kept, which shows whether a broken status has
    // overwritten it.
    student.ask("reloadRemote");
    QTRY_COMPARE(seenBy(student), Red); // the server and its password are still known

    const QByteArray port = QByteArray::number(m_computer.port());
    // A port that doesn't fit into 16 bits. Cut down to them, 24567 + 65536 = 90103 would be 24567
    // again and reach the server, so a view that shows the picture has not checked the range.
    send("VNC", QByteArray(status).replace(port, QByteArray::number(m_computer.port() + 0x10000)));
    // The comma makes each try reload first and then look.
    QTRY_VERIFY((student.ask("reloadRemote"), seenBy(student).contains("doesn't answer")));
}

void TestRemoteDesktop::fill(bool electronic)
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    if (electronic)
        teacher.ask("electronic");
    open(teacher);
    QTRY_COMPARE(seenBy(teacher), Red);
    QTRY_COMPARE(seenBy(student), Red);
    picture(teacher, electronic ? "electronic" : "window");

    teacher.ask("fullScreen", {{"on", true}});
    // The teacher's full screen has to arrive at the student as a maximized window.
    QTRY_VERIFY(student.window("VNC").value("maximized").toBool());
    m_computer.forgetEvents();
    teacher.ask("clickRemote", {{"x", 75}, {"y", 25}});
    // The picture now has another size on the teacher's side, yet 75 percent must still land at
    // 600 of 800.
    QTRY_VERIFY2(m_computer.events().startsWith("press 1 at 60"), qPrintable(m_computer.events()));
    picture(teacher, electronic ? "electronicfull" : "full");
    // Passes once the audit returns an empty list.
    QTRY_COMPARE(teacher.ask("audit"), QJsonValue(QJsonArray()));
}

QTEST_MAIN(TestRemoteDesktop)
#include "tst_remotedesktop.moc"
