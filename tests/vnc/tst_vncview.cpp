/*
 * Tests the VNC widget against two kinds of servers. A real x11vnc, started once for all tests,
 * shows whether picture and input are right; its events tell what arrived. A small TCP server that
 * recites prepared bytes plays those that refuse, are broken or ask too much, and keeps what the
 * widget sends for comparison. Tests that stop, suspend or scale the shared computer bring it back
 * before they end, since the next ones rely on it.
 */
#include "remotecomputer.h"

#include <KvoVnc/kvovncwidget.h>

#include <QSignalSpy>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTest>

namespace {

const QString Password = QStringLiteral("secret");

class View : public KvoVncWidget
{
public:
    View()
    {
        resize(400, 400);
        show();
    }

    // At a place of the remote screen.
    QPoint at(int x, int y) const
    {
        // The place counts in the full 800 by 600, whatever size the server has at the moment.
        // With the picture at 0,50 and 400 by 300 large, 200,100 becomes 100,100 of the widget.
        const QRect image = imageRect();
        return image.topLeft()
            + QPoint(x * image.width() / RemoteComputer::Width, y * image.height() / RemoteComputer::Height);
    }
    QColor colorAt(int x, int y) { return grab().toImage().pixelColor(at(x, y)); }
    bool isSharing(RemoteComputer &computer, const QString &password = Password)
    {
        // The spies exist before the connection begins, so that no signal is missed. Either signal
        // ends the wait, and isConnected then tells which it was.
        QSignalSpy connected(this, &KvoVncWidget::onConnected), failed(this, &KvoVncWidget::onError);
        setVncPassword(password);
        connectVnc("127.0.0.1", computer.port());
        return waitUntil([&] { return connected.size() + failed.size() > 0; }, 20000) && isConnected();
    }
};

// What a server says that shares a screen of this size, and what it tells of its picture then. All in hex.
QByteArray sharing(const QByteArray &size, const QByteArray &changes = {})
{
    // In version 3.3 of the protocol the server names the kind of security by itself. Nothing here
    // depends on an answer of the client, so all can be written at once.
    const QByteArray noPassword = "00000001", format = "2018000100ff00ff00ff100800000000",
                     noName = "00000000";
    return "RFB 003.003\n" + QByteArray::fromHex(noPassword + size + format + noName + changes);
}

const QByteArray OnePixel = "00010001";
// Color and place of a single change, appended to what sharing says.
const QByteArray OrangePixel = "00000001" // one change
                               "00000000" // its place
    + OnePixel
    + "00000000" // as it is
      "2080f000";

QByteArray refusing(const QByteArray &why)
{
    // Seven zero bytes and the length: four for the refusal, and four for the length of the
    // reason, of which only the last is filled. A reason may thus have at most 255 bytes; "Too
    // many security failures" has 26.
    return "RFB 003.003\n" + QByteArray::fromHex("00000000000000") + char(why.size()) + why;
}

// Says this, whatever it is asked: to each who comes the next text, then always the last.
class TellingServer : public QTcpServer
{
public:
    // The list must not be empty, as the last text is looked up by its index.
    explicit TellingServer(const QByteArrayList &texts)
    {
        connect(this, &QTcpServer::newConnection, this, [=] {
            QTcpSocket *client = nextPendingConnection();
            // What all guests say is gathered in one text, in the order it arrives.
            connect(client, &QTcpSocket::readyRead, this, [=] { heard += client->readAll(); });
            // With three texts the guests get the first, second and third, and the fourth guest
            // gets the third again.
            client->write(texts.at(qMin(guests++, texts.size() - 1)));
        });
        // The system chooses a free port, which the tests read from serverPort.
        listen(QHostAddress::LocalHost);
    }

    QByteArray heard;
    int guests = 0;
};

} // namespace

class TestVncView : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { m_computer.share(Password); }
    void showsAndOperates();
    void leavesNothingPressed();
    void onlyViews();
    void followsTheSize();
    void tellsWhyNot();
    void noticesSilence();
    void coversWhatIsBelow();
    void losesNoLinesWhenSmall();
    void refusesGiantScreens();
    void closesWhileMuchIsPainted();
    void waitsWhileNobodyIsLetIn();
    void tellsWhoLetsNobodyIn_data();
    void tellsWhoLetsNobodyIn();
    void letsGoWhatNobodyHolds();

private:
    RemoteComputer m_computer;
};

void TestVncView::showsAndOperates()
{
    View view;
    QVERIFY(view.isSharing(m_computer));
    // 800 by 600 fits into 400 by 400 as 400 by 300, which leaves 50 above and below.
    QCOMPARE(view.imageRect(), QRect(0, 50, 400, 300)); // whole, in the middle
    QTRY_COMPARE(view.colorAt(100, 100), QColor(Qt::red));
    QTRY_COMPARE(view.colorAt(700, 500), QColor(Qt::white));

    m_computer.forgetEvents();
    QTest::mouseClick(&view, Qt::LeftButton, {}, view.at(200, 100));
    QTest::mouseClick(&view, Qt::RightButton, {}, view.at(600, 500));
    QTest::keyClicks(&view, "aB?");
    QTest::keyClick(&view, Qt::Key_Tab);
    QTest::keyClick(&view, Qt::Key_C, Qt::ControlModifier);
    const QPoint place = view.at(10, 10);
    // One notch of a wheel is 120. Two halves must add up to a single notch on the remote side,
    // neither none nor two.
    QWheelEvent halfNotch(place, view.mapToGlobal(place), {}, {0, 60}, {}, {}, Qt::NoScrollPhase, false);
    QApplication::sendEvent(&view, &halfNotch);
    QApplication::sendEvent(&view, &halfNotch);
    QTRY_COMPARE(m_computer.events(),
        QString("press 1 at 200,100; release 1 at 200,100; press 2 at 600,500; release 2 at 600,500; "
                "key a; key B; key ?; key Tab; key Ctrl+C; wheel 120"));
}

void TestVncView::leavesNothingPressed()
{
    m_computer.forgetEvents();
    {
        View view;
        QVERIFY(view.isSharing(m_computer));
        QTest::keyPress(&view, Qt::Key_Control);
        QTest::mousePress(&view, Qt::LeftButton, {}, view.at(200, 100));
    }
    // The first view was destroyed with Ctrl and the left button down. Had it not released them,
    // the y would arrive as Ctrl+Y and the release would be missing.
    View next;
    QVERIFY(next.isSharing(m_computer));
    QTest::keyClicks(&next, "y");
    QTRY_COMPARE(m_computer.events(), QString("press 1 at 200,100; release 1 at 200,100; key y"));
}

void TestVncView::onlyViews()
{
    View view;
    QVERIFY(view.isSharing(m_computer));
    m_computer.forgetEvents();
    QTest::mousePress(&view, Qt::LeftButton, {}, view.at(200, 100));
    view.setViewOnly(true); // in the middle of a press: nothing stays pressed
    // The release expected below is at 200,100, where the press was, so it comes from setViewOnly
    // and not from this one at 300,100.
    QTest::mouseRelease(&view, Qt::LeftButton, {}, view.at(300, 100));
    QTest::mouseClick(&view, Qt::LeftButton, {}, view.at(300, 100));
    QTest::keyClicks(&view, "no");
    view.setViewOnly(false);
    QTest::keyClicks(&view, "y");
    QTRY_COMPARE(m_computer.events(), QString("press 1 at 200,100; release 1 at 200,100; key y"));
}

void TestVncView::followsTheSize()
{
    View view;
    QVERIFY(view.isSharing(m_computer));
    QSignalSpy resized(&view, &KvoVncWidget::onResize);
    m_computer.scale("1/2");
    QTRY_VERIFY(!resized.isEmpty());
    QCOMPARE(resized.last(), QVariantList({400, 300}));
    // Half as large on the server, the screen still has its blue quarter at the same place of the
    // view.
    QTRY_COMPARE(view.colorAt(100, 500), QColor(Qt::blue));
    // Later tests count on the full size.
    m_computer.scale("1");
    QTRY_COMPARE(resized.last(), QVariantList({800, 600}));
}

void TestVncView::tellsWhyNot()
{
    View view;
    QSignalSpy failed(&view, &KvoVncWidget::onError);
    QVERIFY(!view.isSharing(m_computer, "wrong"));
    QVERIFY(!view.isSharing(m_computer, QString()));
    QVERIFY(view.isSharing(m_computer));
    m_computer.stopSharing();
    // Two wrong passwords and the lost connection make three. The attempt on the stopped server
    // adds the fourth.
    QTRY_COMPARE(failed.size(), 3);
    QVERIFY(!view.isConnected());
    QVERIFY(!view.isSharing(m_computer));
    m_computer.share(Password);
    QVERIFY(view.isSharing(m_computer));

    QVector<int> errors;
    // The spy outside isSharing has gathered the failures of all attempts, so their order is
    // compared too.
    for (const QVariantList &failure : qAsConst(failed))
        errors.append(failure.first().toInt());
    QCOMPARE(errors,
        QVector<int>({KvoVncWidget::PasswordError, KvoVncWidget::PasswordError, KvoVncWidget::ConnectError,
            KvoVncWidget::ConnectError}));
}

void TestVncView::noticesSilence()
{
    // Who accepts and says nothing.
    QTcpServer silent;
    QVERIFY(silent.listen(QHostAddress::LocalHost));
    View view;
    QSignalSpy failed(&view, &KvoVncWidget::onError);
    // A short patience, so that the error comes while QTRY_COMPARE still waits.
    view.setPatience(1);
    view.connectVnc("127.0.0.1", silent.serverPort());
    QTRY_COMPARE(failed.size(), 1);
    // Taking the failure out empties the spy, and the count for the second server begins at 0.
    QCOMPARE(failed.takeFirst().first().toInt(), int(KvoVncWidget::ConnectError));
    view.setPatience(5); // with a busy one

    // Who hangs in the middle. One whose screen stands still is no such server.
    QVERIFY(view.isSharing(m_computer));
    // The stopped process keeps its connection open, so only its silence can give it away.
    m_computer.suspend(true);
    QTRY_COMPARE(failed.size(), 1);
    m_computer.suspend(false);
    QCOMPARE(failed.first().first().toInt(), int(KvoVncWidget::ConnectError));
}

// Pages of the browser shine through what isn't opaque, and servers leave the fourth byte of a pixel open.
void TestVncView::coversWhatIsBelow()
{
    TellingServer server({sharing(OnePixel, OrangePixel)});
    View view;
    view.connectVnc("127.0.0.1", server.serverPort());
    // The pixel is sent as 20 80 f0 and a zero, blue first. Used as opacity, that zero would let
    // the background through. The expected colour is opaque, and the comparison includes that.
    QTRY_COMPARE(view.grab().toImage().pixelColor(view.rect().center()), QColor(0xf0, 0x80, 0x20));
}

// Every fourth column is black: a quarter as large, all is the same grey.
void TestVncView::losesNoLinesWhenSmall()
{
    constexpr int Width = 1600, Height = 16;
    const QByteArray size = "06400010", columns = "ffffffffffffffff00000000ffffffff";
    TellingServer server({sharing(size,
        "00000001" // one change: all of it, as it is
        "00000000"
            + size + "00000000" + columns.repeated(Width / 4 * Height))});
    View view;
    view.connectVnc("127.0.0.1", server.serverPort());
    // Three white pixels and a black one make 255 × 3 / 4 = 191. Picking one pixel of four would
    // give 255 or 0 instead. The picture is only 4 high in the view, so the row is taken from the
    // middle.
    const auto isGrey
        = [&view](int x) { return qAbs(qGray(view.grab().toImage().pixel(x, view.height() / 2)) - 191) < 3; };
    QTRY_VERIFY(isGrey(100) && isGrey(301));
}

// It would take 17 GB.
void TestVncView::refusesGiantScreens()
{
    TellingServer server({sharing("ffffffff")}); // 65535 × 65535
    View view;
    QSignalSpy failed(&view, &KvoVncWidget::onError);
    view.connectVnc("127.0.0.1", server.serverPort());
    QTRY_COMPARE(failed.size(), 1);
    // The size must be refused as such, not end as a lost connection.
    QCOMPARE(failed.first().first().toInt(), int(KvoVncWidget::PictureError));
}

// 24 kB that take the thread a minute.
void TestVncView::closesWhileMuchIsPainted()
{
    const QByteArray size = "1f401f40", all = "00000000" + size; // 8000 × 8000
    // Each of the 2000 covers the whole screen of 64 million pixels, so a few bytes ask for 128
    // billion pixels to be painted.
    const QByteArray rectangles = "00000001" + all + "00000002" // one change, made of 2000 of them
        + "000007d0"
          "00000000"
        + QByteArray("2080f000" + all).repeated(2000);
    TellingServer server({sharing(size, OrangePixel + rectangles)});
    QElapsedTimer closing;
    {
        View view;
        view.connectVnc("127.0.0.1", server.serverPort());
        // This request for further changes follows the first picture. The rectangles were sent
        // along with it, so the thread has them next.
        QTRY_VERIFY(
            server.heard.contains(QByteArray::fromHex("0301" + all))); // it has the pixel, and wants more
        // Started last in the block, it measures little but the destruction of the view.
        closing.start();
    }
    // The view may not wait for the painting to end.
    QVERIFY2(closing.elapsed() < 2000, qPrintable(QString::number(closing.elapsed())));
}

// As servers do for some seconds when a whole class comes at once, or with a wrong password.
void TestVncView::waitsWhileNobodyIsLetIn()
{
    // Two refusals, then a server that lets the view in: it has to come back by itself, and
    // without reporting an error.
    TellingServer server(
        {refusing("Too many security failures"), refusing("Too many security failures"), sharing(OnePixel)});
    View view;
    QSignalSpy failed(&view, &KvoVncWidget::onError);
    view.connectVnc("127.0.0.1", server.serverPort());
    QTRY_VERIFY(view.isConnected());
    QCOMPARE(failed.size(), 0);
}

void TestVncView::tellsWhoLetsNobodyIn_data()
{
    QTest::addColumn<QByteArray>("greeting");
    QTest::addColumn<int>("error");
    QTest::addColumn<bool>("triesAgain");
    QTest::newRow("for the moment") << refusing("Too many security failures")
                                    << int(KvoVncWidget::RefusedError) << true;
    // A version 3.8 server offers a list, here a single kind of security. Trying again would not
    // change the offer, so one visit must be enough.
    QTest::newRow("by password") << "RFB 003.008\n" + QByteArray::fromHex("0113")
                                 << int(KvoVncWidget::AuthorizeError) << false;
}

void TestVncView::tellsWhoLetsNobodyIn()
{
    QFETCH(QByteArray, greeting);
    TellingServer server({greeting});
    View view;
    // Limits how long the view goes on trying before it reports the refusal.
    view.setPatience(1);
    QSignalSpy failed(&view, &KvoVncWidget::onError);
    view.connectVnc("127.0.0.1", server.serverPort());
    QTRY_COMPARE(failed.size(), 1);
    QTEST(failed.first().first().toInt(), "error");
    // More than one guest means that the view has come again before it gave up.
    QTEST(server.guests > 1, "triesAgain");
}

// The desktop takes the keyboard when windows are switched by Alt and Tab.
void TestVncView::letsGoWhatNobodyHolds()
{
    TellingServer server({sharing(OnePixel)});
    View view;
    view.connectVnc("127.0.0.1", server.serverPort());
    QTRY_VERIFY(view.isConnected());
    QTest::keyPress(&view, Qt::Key_Right); // held for longer
    QTest::keyPress(&view, Qt::Key_Alt);
    // A message 04 followed by 00 releases a key; ffe9 is Alt and ff53 the right arrow. The test
    // releases neither, so the view must let go of Alt by itself and still hold the arrow.
    QTRY_VERIFY(server.heard.endsWith(QByteArray::fromHex("040000000000ffe9")));
    QVERIFY(!server.heard.contains(QByteArray::fromHex("040000000000ff53")));
}

QTEST_MAIN(TestVncView)
#include "tst_vncview.moc"
