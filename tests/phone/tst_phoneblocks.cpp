/*
 * Tests the reading of phone blocks from a device, and the restart of the receiving program. A
 * block that is complete but senseless must be consumed and give nothing, an incomplete one must
 * wait, and an impossible length must end the reading. The last test runs the real PhoneReceiver
 * and needs Linux's /proc to find its child process.
 */
#include "phonebytes.h"

#include <mirror/phone/phoneblock.h>
#include <mirror/phone/phonereceiver.h>

#include <QBuffer>
#include <QFile>
#include <QLocalServer>
#include <QTest>

#include <csignal>

using namespace PhoneBytes;

class TestPhoneBlocks : public QObject
{
    Q_OBJECT

private slots:
    void readsOnlyWhatMakesSense_data();
    void readsOnlyWhatMakesSense();
    void waitsForTheWholeBlock();
    void givesUpOnImpossibleSizes();
    void programThatEndsAtOnceStartsAgain();
};

void TestPhoneBlocks::readsOnlyWhatMakesSense_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<bool>("isGood");

    QTest::newRow("picture") << picture(Qt::red) << true;
    QTest::newRow("negative size") << picture(Qt::red, {{120, 200}, 4, -1}) << false;
    QTest::newRow("no pixels") << picture(Qt::red, {{120, 200}, 4, 0}) << false;
    // Claims 1073741824 bytes where 96000 follow.
    QTest::newRow("more than there is") << picture(Qt::red, {{120, 200}, 4, 1 << 30}) << false;
    // 120 x 201 pixels of 4 bytes need 96480 bytes, 480 more than there are.
    QTest::newRow("taller than its pixels") << picture(Qt::red, {{120, 201}}) << false;
    QTest::newRow("no width") << picture(Qt::red, {{0, 200}}) << false;
    // A row would be 0x40000001 * 4 bytes, which wraps to 4 in 32 bits. Four such rows would seem
    // to need only 16 bytes and pass a careless check of the size.
    QTest::newRow("overflowing") << picture(Qt::red, {{0x40000001, 4}}) << false;
    QTest::newRow("unknown format") << picture(Qt::red, {{120, 200}, 9999}) << false;
    QTest::newRow("format 0") << picture(Qt::red, {{120, 200}, 0}) << false;
    QTest::newRow("cut picture") << block(0, "abc") << false;
    QTest::newRow("sound") << sound(100) << true;
    QTest::newRow("no channels") << sound(100, 0) << false;
    QTest::newRow("one channel, of which the players would read twice as much") << sound(100, 1) << false;
    QTest::newRow("negative samples") << sound(100, 2, -2) << false;
    // 100 frames of 4 bytes are 400 bytes, not 5000.
    QTest::newRow("more sound than there is") << sound(100, 2, 2, 5000) << false;
    QTest::newRow("cut sound") << block(1, "abc") << false;
    QTest::newRow("unknown type") << block(77, "abc") << false;
}

void TestPhoneBlocks::readsOnlyWhatMakesSense()
{
    QFETCH(QByteArray, bytes);
    QFETCH(bool, isGood);
    QBuffer device(&bytes);
    device.open(QIODevice::ReadOnly);
    PhoneBlockReader reader;
    PhoneBlock read;
    // Read means only that the block was complete. Whether its content makes sense shows in the
    // next line: a bad one has neither a picture nor frames.
    QCOMPARE(reader.read(device, read), PhoneBlockReader::Read);
    QCOMPARE(!read.picture().isNull() || read.sound().frames > 0, isGood);
    // Bad blocks must be used up to their end as well, or the next length would be read from the
    // middle of this one.
    QVERIFY(device.atEnd());
}

void TestPhoneBlocks::waitsForTheWholeBlock()
{
    const QByteArray bytes = picture(Qt::red) + Stop;
    QBuffer device;
    device.open(QIODevice::ReadWrite);
    PhoneBlockReader reader;
    PhoneBlock read;
    QVector<int> types;
    for (int i = 0; i < bytes.size(); i += 1111) {
        // The new bytes go behind those already there, and the device returns to where the reader
        // had stopped.
        const qint64 place = device.pos();
        device.buffer().append(bytes.mid(i, 1111));
        device.seek(place);
        // One piece can complete two blocks: the last of the 87 pieces holds the end of the
        // picture and all of Stop, so a single read wouldn't do.
        while (reader.read(device, read) == PhoneBlockReader::Read)
            types.append(read.type());
    }
    QCOMPARE(types, QVector<int>({PhoneBlock::Picture, PhoneBlock::Stopped}));
}

void TestPhoneBlocks::givesUpOnImpossibleSizes()
{
    // A length includes the type byte, so 0 is impossible, and ffffffff would mean waiting for 4
    // GB. Both must be refused from the four bytes alone.
    for (const char *size : {"00000000", "ffffffff"}) {
        QByteArray bytes = QByteArray::fromHex(size);
        QBuffer device(&bytes);
        device.open(QIODevice::ReadOnly);
        PhoneBlockReader reader;
        PhoneBlock read;
        QCOMPARE(reader.read(device, read), PhoneBlockReader::Broken);
    }
}

// As when the one before still holds what it needs.
void TestPhoneBlocks::programThatEndsAtOnceStartsAgain()
{
    QLocalServer phone; // which the program looks for
    QVERIFY(phone.listen(QStringLiteral("phone-%1").arg(QCoreApplication::applicationPid())));
    // Must be set before start(), as the program gets its environment then.
    qputenv("QUARNEL_PHONE", phone.fullServerName().toLocal8Bit());
    const auto receiver = PhoneReceiver::take();
    receiver->start();
    // Lists the children of the main thread, whose id is that of the process.
    QFile children(QStringLiteral("/proc/self/task/%1/children").arg(QCoreApplication::applicationPid()));
    QVERIFY(children.open(QIODevice::ReadOnly));
    const int program = children.readAll().trimmed().toInt();
    // Several children would give "12 34", which toInt() turns into 0. The check also keeps kill()
    // from getting 0, which would signal the whole process group of the test.
    QVERIFY(program > 0);
    kill(program, SIGKILL);
    QTRY_VERIFY(phone.hasPendingConnections());
}

QTEST_GUILESS_MAIN(TestPhoneBlocks)
#include "tst_phoneblocks.moc"
