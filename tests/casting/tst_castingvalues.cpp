/*
 * Checks the rules and formats of casting that need no window and no class: the role of a client,
 * the mode after a message, the address for devices and its key. These are tables, each with a
 * _data() slot whose columns the slot of the same name fetches for every row. The last test sends
 * real pictures over a local connection, from one CastSocket to a CastingDevice on another.
 */
#include <mirror/casting/castrole.h>

#include <KvoWidgets/castaddress.h>
#include <KvoWidgets/castingdevice.h>
#include <KvoWidgets/castsocket.h>

#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>
#include <QThreadPool>

// Without these, the types couldn't be columns of a test table.
Q_DECLARE_METATYPE(CastRole)
Q_DECLARE_METATYPE(QVector<uchar>)
Q_DECLARE_METATYPE(QVector<QStringList>)

class TestCastingValues : public QObject
{
    Q_OBJECT

private slots:
    void roles_data();
    void roles();
    void modes_data();
    void modes();
    void addresses_data();
    void addresses();
    void keys();
    void everyPictureIsAnswered();
};

void TestCastingValues::roles_data()
{
    // The opener is always user 7, as roles() has it, so a row with Student is about another
    // member.
    constexpr quint64 Teacher = 7, Student = 8;
    QTest::addColumn<int>("openerClient");
    QTest::addColumn<quint64>("local");
    QTest::addColumn<int>("localClient");
    QTest::addColumn<QVector<uchar>>("others"); // of the teacher's clients
    QTest::addColumn<CastRole>("role");

    // Another member only watches, even when the opener is gone: the window waits for its owner.
    QTest::newRow("another member") << 0 << Student << 0 << QVector<uchar>{0} << CastRole::Watch;
    QTest::newRow("another member, the opener is gone")
        << 0 << Student << 0 << QVector<uchar>{} << CastRole::Watch;
    QTest::newRow("back on the same client") << 0 << Teacher << 0 << QVector<uchar>{} << CastRole::Cast;
    QTest::newRow("back on the same client, beside a second one")
        << 0 << Teacher << 0 << QVector<uchar>{1} << CastRole::Cast;
    // While the opening client is there, his other clients watch, whether their number is higher
    // or, as in the next row, lower.
    QTest::newRow("second client beside the opening one")
        << 0 << Teacher << 1 << QVector<uchar>{0} << CastRole::Watch;
    QTest::newRow("lower client beside the opening one")
        << 2 << Teacher << 1 << QVector<uchar>{2} << CastRole::Watch;
    // Once the opening client is gone, the lowest of the user's clients takes over. Client 1 does
    // so beside 2, but client 2 beside 1 and 3 doesn't. So each can decide by itself, and only one
    // of them will.
    QTest::newRow("new client after the old one left")
        << 0 << Teacher << 1 << QVector<uchar>{} << CastRole::TakeOver;
    QTest::newRow("two new clients, the lower")
        << 0 << Teacher << 1 << QVector<uchar>{2} << CastRole::TakeOver;
    QTest::newRow("three new clients, the middle one")
        << 0 << Teacher << 2 << QVector<uchar>{1, 3} << CastRole::Watch;
    QTest::newRow("two new clients, the higher") << 0 << Teacher << 2 << QVector<uchar>{1} << CastRole::Watch;
}

void TestCastingValues::roles()
{
    QFETCH(int, openerClient);
    QFETCH(quint64, local);
    QFETCH(int, localClient);
    QFETCH(QVector<uchar>, others);
    // The pairs are user and client; the numbers are ints in the table and are narrowed here.
    QTEST(castRoleOf({7, uchar(openerClient)}, {local, uchar(localClient)}, others), "role");
}

void TestCastingValues::modes_data()
{
    QTest::addColumn<int>("mode");
    QTest::addColumn<int>("received");
    QTest::addColumn<int>("first"); // what stays
    // The column "first" holds for the call with false. There the first mode other than 0 stays:
    // from 0 to 2 gives 2, but 2 stays when 1 or 0 comes.
    QTest::newRow("ordinary") << 0 << 0 << 0;
    QTest::newRow("the first special one") << 0 << 2 << 2;
    QTest::newRow("another special one") << 2 << 1 << 2;
    QTest::newRow("back to the ordinary one") << 2 << 0 << 2;
}

void TestCastingValues::modes()
{
    QFETCH(int, mode);
    QFETCH(int, received);
    QFETCH(int, first);
    QCOMPARE(int(castModeAfter(uchar(mode), uchar(received), false)), first);
    // With true the received mode is taken as it is, also a return to 0.
    QCOMPARE(int(castModeAfter(uchar(mode), uchar(received), true)), received);
}

void TestCastingValues::addresses_data()
{
    QTest::addColumn<QVector<QStringList>>("interfaces");
    QTest::addColumn<QString>("chosen");

    using Interfaces = QVector<QStringList>;
    // Each inner list holds the addresses of one interface. An address in 10 wins over one in
    // 192.168, wherever it stands; among those in 192.168 the last is taken.
    QTest::newRow("company before home") << Interfaces{{"192.168.1.20"}, {"10.0.0.5"}} << "10.0.0.5";
    QTest::newRow("last home network") << Interfaces{{"192.168.1.20"}, {"192.168.0.7"}} << "192.168.0.7";
    QTest::newRow("loopback hides the rest") << Interfaces{{"127.0.0.1", "10.0.0.5"}} << "0.0.0.0";
    QTest::newRow("none") << Interfaces{{}} << "0.0.0.0";
}

void TestCastingValues::addresses()
{
    QFETCH(QVector<QStringList>, interfaces);
    QTEST(CastAddress::choose(interfaces), "chosen");
}

void TestCastingValues::keys()
{
    // The key is made of an IPv4 address and two ports. An IPv6 address has none and gives an
    // empty key, but one that only wraps an IPv4 address can be unwrapped first.
    QCOMPARE(CastAddress::key("172.16.254.1", 5555, 5556), QByteArray("rBD-ARWzFbQ="));
    QCOMPARE(CastAddress::key("fe80::1", 5555, 5556), QByteArray());
    QCOMPARE(CastAddress::toIPv4("::ffff:10.0.0.5"), QString("10.0.0.5"));

    QString address;
    quint16 port = 0;
    // The way back: the address and the first port come out of the key, not out of the host
    // "class", and the further parameter doesn't matter. A bare address without a key is refused.
    QVERIFY(CastAddress::parse("http://class/index.html?key=rBD-ARWzFbQ=&code=ABCDEFGH", address, port));
    QCOMPARE(address, QString("172.16.254.1"));
    QCOMPARE(port, quint16(5555));
    QVERIFY(!CastAddress::parse("10.0.0.5", address, port));
}

// Else the device waits for ever with the next one.
void TestCastingValues::everyPictureIsAnswered()
{
    // A device sends its next picture after the answer to the last one. So each picture must be
    // answered, also when several arrive at once and decoding is slow.
    QTcpServer server;
    QVERIFY(server.listen(QHostAddress::LocalHost));
    auto *socket = new QTcpSocket;
    CastSocket phone(socket, nullptr);
    socket->connectToHost(server.serverAddress(), server.serverPort());
    QTRY_VERIFY(server.hasPendingConnections());
    // The other end of the same connection; what phone sends arrives here and is handled by the
    // device below.
    auto *here = new CastSocket(server.nextPendingConnection(), nullptr);
    CastingDevice device(here, {}, nullptr);
    device.setShown(true);
    // Each is decoded before the next one is looked at, as on a busy computer.
    connect(here, &CastSocket::received, this, [] { QThreadPool::globalInstance()->waitForDone(); });

    // The comparison adds 1 for PictureSeen and 0 for any other kind of message.
    int answers = 0;
    connect(&phone, &CastSocket::received, this,
        [&answers](CastSocket::Kind kind) { answers += kind == CastSocket::PictureSeen; });
    QImage screen(64, 64, QImage::Format_RGB32);
    screen.fill(Qt::red);
    const QByteArray picture = PictureCodec::Encoder().encode(screen, true).data;
    constexpr int Pictures = 3;
    // All are sent without waiting for an answer, so that they pile up at the other end.
    for (int i = 0; i < Pictures; ++i)
        phone.send(CastSocket::CompletePicture, picture);
    QTRY_COMPARE(answers, Pictures);
}

// Without widgets or a display; an application object is still needed, as sockets and signals
// depend on its event loop.
QTEST_GUILESS_MAIN(TestCastingValues)
#include "tst_castingvalues.moc"
