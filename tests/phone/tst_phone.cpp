/*
 * Plays a phone against members of a class and checks what each of them shows and hears. Phone
 * listens on a local socket, the teacher's or student's receiver connects to it, and the bytes
 * from PhoneBytes go down that connection. The tests then poll the members through seenBy until
 * the expected word or colour turns up. Each test makes its Phone before its members, so that the
 * variable with the socket's name is already set when they start.
 */
#include "phonebytes.h"

#include <support/soundroom.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QLocalServer>
#include <QLocalSocket>
#include <QTest>

using namespace PhoneBytes;

namespace {

const QString Red = QStringLiteral("#ff0000");
const QString Blue = QStringLiteral("#0000ff");

// A phone that the teacher's receiver has found.
class Phone final
{
public:
    Phone()
    {
        // The process id keeps test programs that run side by side from taking each other's name.
        if (!m_server.listen(QStringLiteral("phone-%1").arg(QCoreApplication::applicationPid())))
            qFatal("The phone can't listen");
        qputenv("QUARNEL_PHONE", m_server.fullServerName().toLocal8Bit());
    }

    bool isFound()
    {
        // True at once while a connection is in use; after leave() it waits for the receiver to
        // connect anew.
        return waitUntil([this] { return m_receiver || m_server.hasPendingConnections(); });
    }
    void send(const QByteArray &bytes)
    {
        // The first send takes the waiting connection, so isFound() must have succeeded before:
        // without one, nextPendingConnection() returns null. The server remains the socket's
        // owner.
        if (!m_receiver)
            m_receiver = m_server.nextPendingConnection();
        m_receiver->write(bytes);
        m_receiver->flush();
    }
    void leave() // its receiver ends with that
    {
        // Needs an earlier send(), which sets the pointer. Clearing it makes isFound() and send()
        // turn to the next connection.
        m_receiver->abort();
        m_receiver = nullptr;
    }

private:
    QLocalServer m_server;
    QLocalSocket *m_receiver = nullptr;
};

QString seenBy(TestMember &member)
{
    // Without a window the answer is an empty string, which equals none of the expected words, so
    // a QTRY_COMPARE simply goes on trying.
    return member.window("ScreenMirror").isEmpty() ? QString() : member.ask("phone").toString();
}

void photograph(TestMember &member, const char *name)
{
    member.takePicture(QStringLiteral("phone-") + name);
}

} // namespace

class TestPhone : public QObject
{
    Q_OBJECT

private slots:
    void classSeesThePhone_data();
    void classSeesThePhone();
    void leavesNothingWithoutAuthority();
    void comesWhileTheWindowIsDragged();
    void classHearsThePhoneWhenItMay();
    void survivesNonsenseAndComesBack();
    void comesBackWithItsOpener();

private:
    // Shared by all tests. The members are local to each test and thus gone before the next one
    // begins.
    CloudServer m_cloud;
};

void TestPhone::classSeesThePhone_data()
{
    QTest::addColumn<bool>("isElectronic");
    QTest::newRow("class") << false;
    QTest::newRow("electronic") << true;
}

void TestPhone::classSeesThePhone()
{
    QFETCH(bool, isElectronic);
    Phone phone;
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    if (isElectronic)
        teacher.ask("electronic");
    teacher.ask("openPhone");
    QTRY_COMPARE(seenBy(student), QString("waiting"));
    QCOMPARE(seenBy(teacher), QString("guide"));
    photograph(teacher, isElectronic ? "electronic-guide" : "guide");
    photograph(student, "waiting");

    QVERIFY(phone.isFound());
    phone.send(picture(Qt::blue) + Start); // too early: it isn't shown
    const QByteArray red = picture(Qt::red);
    // Sends one block in three parts, to show that the receiver puts it together. Working out both
    // ends from i loses no byte to the division; the 96021 bytes here are cut at 32007 and 64014.
    for (int i = 0; i < 3; ++i)
        phone.send(red.mid(i * red.size() / 3, (i + 1) * red.size() / 3 - i * red.size() / 3));
    QTRY_COMPARE(seenBy(teacher), Red);
    QTRY_COMPARE(seenBy(student), Red);
    photograph(teacher, isElectronic ? "electronic" : "class");
    photograph(student, "student");
    QTRY_COMPARE(teacher.ask("audit"), QJsonValue(QJsonArray()));

    // No new picture is sent after this member joins, so it must get the current one from what the
    // class already has.
    TestMember late(2, m_cloud);
    QTRY_COMPARE(seenBy(late), Red);

    phone.send(Stop);
    QTRY_COMPARE(seenBy(student), QString("waiting"));
    QTRY_COMPARE(seenBy(teacher), QString("guide"));
    phone.send(Start + picture(Qt::red)); // it shows the same again
    QTRY_COMPARE(seenBy(student), Red);
    phone.send(picture(Qt::blue));
    QTRY_COMPARE(seenBy(student), Blue);

    teacher.ask("close", {{"window", "ScreenMirror"}});
    QTRY_VERIFY(student.window("ScreenMirror").isEmpty());
}

void TestPhone::leavesNothingWithoutAuthority()
{
    Phone phone;
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    const QJsonObject user{{"user", qint64(student.userId())}};
    teacher.ask("authorize", user);
    QTRY_VERIFY(student.state("authority").toBool());
    student.ask("openPhone");
    QVERIFY(phone.isFound());
    phone.send(Start + picture(Qt::red));
    QTRY_COMPARE(seenBy(teacher), Red);

    teacher.ask("authorize", {{"user", user.value("user")}, {"on", false}});
    QTRY_VERIFY(!student.state("authority").toBool());
    phone.send(Stop);
    // Black and not "waiting": the phone command names a colour only if the watching page still
    // counts as started. So the picture has gone although the stop came from a member without
    // authority.
    QTRY_COMPARE(seenBy(teacher), QString("#000000"));

    // Nor does the phone come back by itself after others have closed the window.
    phone.send(Start + picture(Qt::red));
    QTRY_COMPARE(seenBy(student), Red);
    teacher.ask("close", {{"window", "ScreenMirror"}});
    QTRY_VERIFY(student.window("ScreenMirror").isEmpty());
    teacher.ask("authorize", user);
    QTRY_VERIFY(student.state("authority").toBool());
    student.ask("openPhone");
    // Compared at once, without trying again: the phone was still sending when the window was
    // closed, and its picture must not be in the new window.
    QCOMPARE(seenBy(student), QString("guide"));
}

void TestPhone::comesWhileTheWindowIsDragged()
{
    Phone phone;
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("openPhone");
    QVERIFY(phone.isFound());
    QTRY_COMPARE(seenBy(student), QString("waiting"));
    const auto left
        = [&] { return teacher.window("ScreenMirror").value("geometry").toArray().first().toInt(); };
    // The name of the part is itself the key of the request: "held" begins the drag and "goesOn"
    // carries it on. Each path runs from (200, 80) to that point plus the offset, here (240, 100).
    const auto drag = [&](const char *part, const QPoint &by) {
        teacher.ask("drag",
            {{"window", "ScreenMirror"}, {part, true},
                {"path", QJsonArray{QJsonArray{200, 80}, QJsonArray{200 + by.x(), 80 + by.y()}}}});
    };
    drag("held", {40, 20});
    phone.send(Start + picture(Qt::red));
    QTRY_COMPARE(seenBy(teacher), Red);
    // Taken after the picture has arrived, so that only the second half of the drag can account
    // for the move.
    const int before = left();
    drag("goesOn", {40, 20});
    QVERIFY(left() > before); // it is still in the hand
    QTRY_COMPARE(student.window("ScreenMirror").value("area"), teacher.window("ScreenMirror").value("area"));
}

void TestPhone::classHearsThePhoneWhenItMay()
{
    SoundRoom room;
    Phone phone;
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("openPhone");
    QVERIFY(phone.isFound());
    phone.send(Start + picture(Qt::red));
    QTRY_COMPARE(seenBy(student), Red);

    // Each call sends another piece of sound before it measures, so whoever polls this keeps the
    // phone playing. The wave swings by about 8000, well above the limit of 3000.
    const auto isHeard = [&] {
        phone.send(sound(2205));
        return room.loudness() > 3000;
    };
    // With neither box ticked nothing may be heard. Below, each box is ticked alone and must be
    // enough, and unticking it must bring silence again.
    QVERIFY(!waitUntil(isHeard, 500));
    for (const char *box : {"shareSound", "playSound"}) {
        const QJsonObject target{{"window", "ScreenMirror"}, {"widget", box}};
        teacher.ask("click", target);
        QTRY_VERIFY2(isHeard(), box);
        teacher.ask("click", target);
        QTRY_VERIFY2(!isHeard(), box);
    }
}

void TestPhone::survivesNonsenseAndComesBack()
{
    Phone phone;
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    teacher.ask("openPhone");
    QVERIFY(phone.isFound());
    // Every bad block has a correct length, so the reader can step over it and still find the red
    // picture behind them. The second claims 4000 x 4000 pixels but carries 120 x 200.
    phone.send(Start + picture(Qt::blue, {{120, 200}, 4, -1}) + picture(Qt::blue, {{4000, 4000}})
        + sound(100, 0) + block(200, "what?") + picture(Qt::red));
    QTRY_COMPARE(seenBy(student), Red);

    phone.leave();
    QTRY_COMPARE(seenBy(student), QString("waiting"));
    QVERIFY(phone.isFound());
    phone.send(Start + picture(Qt::blue));
    QTRY_COMPARE(seenBy(student), Blue);

    phone.send(QByteArray(4, char(0xff))); // a block without end
    QTRY_COMPARE(seenBy(student), QString("waiting"));
    // The old connection must be dropped here, or isFound() would be true because of it and prove
    // nothing about a new one.
    phone.leave();
    QVERIFY(phone.isFound());
    phone.send(Start + picture(Qt::red));
    QTRY_COMPARE(seenBy(student), Red);
}

void TestPhone::comesBackWithItsOpener()
{
    Phone phone;
    TestMember student(1, m_cloud);
    {
        TestMember teacher(0, m_cloud), hisTablet(0, m_cloud, {"--client=1"});
        // Three clients but two members: the teacher and his tablet are the same user.
        QTRY_COMPARE(hisTablet.state("members").toArray().size(), 2);
        teacher.ask("openPhone");
        QVERIFY(phone.isFound());
        phone.send(Start + picture(Qt::red));
        QTRY_COMPARE(seenBy(student), Red);

        // A bad network doesn't end it, nor its sound.
        const char *const boxes[] = {"playSound", "shareSound"};
        for (const char *box : boxes)
            teacher.ask("click", {{"window", "ScreenMirror"}, {"widget", box}});
        teacher.ask("cut");
        phone.send(picture(Qt::blue));
        QTRY_COMPARE(seenBy(student), Blue);
        QTRY_COMPARE(seenBy(teacher), Blue);
        for (const char *box : boxes) {
            const QJsonObject checked{{"window", "ScreenMirror"}, {"widget", box}, {"property", "checked"}};
            QVERIFY2(teacher.ask("read", checked).toBool(), box);
        }
        // The teacher goes first, so he can't tell the class any more that the phone has left.
        // After leave(), the next connection can only come from a receiver started or reconnected
        // later.
        teacher.kill();
        phone.leave();
    }
    TestMember teacher(0, m_cloud);
    // Nobody asks for openPhone this time: the window must come back by itself when the same user
    // does.
    QTRY_COMPARE(seenBy(teacher), QString("guide"));
    QTRY_COMPARE(seenBy(student), QString("waiting"));
    QVERIFY(phone.isFound());
    phone.send(Start + picture(Qt::blue));
    QTRY_COMPARE(seenBy(student), Blue);
}

QTEST_GUILESS_MAIN(TestPhone)
#include "tst_phone.moc"
