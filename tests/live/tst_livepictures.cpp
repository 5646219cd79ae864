/*
 * Tests how pictures of a screen get from who shows it to who watches: the codec alone,
 * KvoLiveScreen with its monitors, the socket below them, drawing with OpenGL, and the capture of
 * a widget in cells. Most of the tests make a picture with page() or noise(), send it and compare
 * what arrives by likeness() or by the colour in its middle. init() joins a local session before
 * each test and cleanup() leaves it; tests that need a real connection leave it first and join a
 * room of their own.
 */
#include <live/livewatcher.h>
#include <support/relay.h>

#include <KvoCamera/kvolivescreen.h>
#include <KvoCamera/kvolivescreenmonitor.h>
#include <KvoCamera/picturecodec.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/screensharecapture.h>
#include <KvoWidgets/screensharereceiver.h>
#include <LinkEngine/messagesocket.h>
#include <LinkEngine/model.h>
#include <LinkEngine/openglrender.h>

#include <QLabel>
#include <QOpenGLContext>
#include <QPainter>
#include <QQuickWidget>
#include <QRandomGenerator>
#include <QSignalSpy>
#include <QTest>

#include <cmath>
#include <memory>
#include <vector>

#include <sys/socket.h>

namespace {

constexpr quint64 Teacher = 7;

// Coloured text on a coloured ground, the hardest for a screen that is sent.
QImage page(const QSize &size, int number)
{
    // The same size and number give the same picture again, so a test can make anew what it
    // expects instead of keeping what it sent.
    QImage image(size, QImage::Format_RGB32);
    image.fill(QColor("#20407a"));
    QPainter painter(&image);
    painter.setPen(QColor("#ff5030"));
    for (int y = 20; y < size.height(); y += 20)
        painter.drawText(10, y, QStringLiteral("Page %1, line %2: sharp red letters").arg(number).arg(y));
    return image;
}

// Decibels; 40 can't be told from the original.
double likeness(const QImage &one, const QImage &other)
{
    // Pictures of different sizes count as wholly unlike, so each check for more than 40 fails
    // until the right size has come.
    if (one.size() != other.size())
        return 0;
    double error = 0;
    for (int y = 0; y < one.height(); ++y) {
        for (int x = 0; x < one.width(); ++x) {
            const QRgb a = one.pixel(x, y), b = other.pixel(x, y);
            for (const int d : {qRed(a) - qRed(b), qGreen(a) - qGreen(b), qBlue(a) - qBlue(b)})
                error += d * d;
        }
    }
    // Peak signal to noise over the three channels: a mean squared error of 6.5 gives 10 *
    // log10(65025 / 6.5), about 40. The least error of 1 keeps equal pictures from dividing by
    // zero.
    return 10 * std::log10(255.0 * 255.0 * 3 * one.width() * one.height() / qMax(error, 1.0));
}

// As much to send as there can be, with a colour in the middle.
QImage noise(const QColor &colour)
{
    // Four bytes to a pixel and no padding between the lines, so the random numbers fill it
    // exactly. The block from (280, 140) to (359, 219) holds the middle, (319, 179), which is
    // where the watcher process reads its colour.
    QImage image(640, 360, QImage::Format_RGB32);
    QRandomGenerator::global()->fillRange(reinterpret_cast<quint32 *>(image.bits()), 640 * 360);
    QPainter(&image).fillRect(QRect(280, 140, 80, 80), colour);
    return image;
}

void join(const QString &room)
{
    KvoEngine::CoreEngine::instance()->signIn({Teacher, "Clara", {}});
    ClassroomSession session;
    session.userId = Teacher;
    session.role = ClassroomSession::Teacher;
    // Without a room the session stays local; a named room is for tests in which another process
    // or a second link takes part.
    session.isLocal = room.isEmpty();
    session.room = room;
    Model::join(session);
}

} // namespace

class TestLivePictures : public QObject
{
    Q_OBJECT

private slots:
    void init() { join({}); }
    void cleanup() { Model::leave(); }

    void keepsColouredTextSharp()
    {
        PictureCodec::Encoder encoder;
        PictureCodec::Decoder decoder;
        // The same size twice, then another, with one encoder and one decoder throughout and no
        // complete picture asked for. What the encoder made of it is in isComplete, which the
        // decoder has to be told. The odd sizes check that nothing relies on even ones.
        for (const QSize &size : {QSize(641, 363), QSize(641, 363), QSize(320, 200)}) {
            const QImage picture = page(size, 1);
            const PictureCodec::Encoder::Picture encoded = encoder.encode(picture, false);
            const double db = likeness(decoder.decode(encoded.data, encoded.isComplete), picture);
            QVERIFY2(db > 40, qPrintable(QString::number(db)));
        }
        // The order matters: after data that it can't read the decoder also gives nothing for
        // picture 2, which builds on those before it, and recovers only with picture 3, which is
        // asked for as a complete one.
        QVERIFY(decoder.decode("no picture at all", false).isNull());
        QVERIFY(decoder.decode(encoder.encode(page({320, 200}, 2), false).data, false).isNull());
        QVERIFY(!decoder.decode(encoder.encode(page({320, 200}, 3), true).data, true).isNull());
    }

    void showsAScreenToWhoeverWatches()
    {
        KvoLiveScreen screen({}, 16, 1.0);
        screen.sendBrowerImage(page({640, 360}, 1));
        // Lets events run, so that isWatched() would have had time to change.
        QTest::qWait(50);
        QVERIFY(!screen.isWatched());

        KvoLiveScreenMonitor monitor(Teacher, 16, false);
        QSignalSpy shown(&monitor, &KvoLiveScreenMonitor::imageReady);
        QTRY_COMPARE(shown.size(), 1); // the last picture, though it came before
        // Another size in the middle of the stream.
        screen.sendBrowerImage(page({500, 300}, 2));
        QTRY_COMPARE(shown.size(), 2);
        QVERIFY(likeness(shown.last().first().value<QImage>(), page({500, 300}, 2)) > 40);

        // A window that makes its browser anew has both for a moment: the new one is watched at once, the
        // old one no more.
        KvoLiveScreen next({}, 16, 1.0);
        next.sendBrowerImage(page({640, 360}, 3));
        QTRY_COMPARE(shown.size(), 3);
        // Picture 4 comes from the old screen and must not arrive. If it did, it would be the
        // fourth shown, and its size of 500 x 300 would make the likeness below 0.
        screen.sendBrowerImage(page({500, 300}, 4));
        next.sendBrowerImage(page({640, 360}, 5));
        QTRY_COMPARE(shown.size(), 4);
        QVERIFY(likeness(shown.last().first().value<QImage>(), page({640, 360}, 5)) > 40);
    }

    void newcomersBlurNothing()
    {
        KvoLiveScreen screen({}, 16, 1.0);
        // Keeps the earlier monitors watching while the next ones come.
        std::vector<std::unique_ptr<KvoLiveScreenMonitor>> monitors;
        for (int number = 0; number < 3; ++number) {
            screen.sendBrowerImage(page({640, 360}, number));
            monitors.push_back(std::make_unique<KvoLiveScreenMonitor>(Teacher, 16, false));
            QSignalSpy shown(monitors.back().get(), &KvoLiveScreenMonitor::imageReady);
            QTRY_VERIFY(!shown.isEmpty());
            QTest::qWait(1500); // as who can't keep up would ask again
        }
        QSignalSpy shown(monitors.front().get(), &KvoLiveScreenMonitor::imageReady);
        // Upside down, so nearly all of the text has to be sent anew. The first picture that
        // arrives must already be sharp; one that sharpens only later doesn't count.
        const QImage moved = page({640, 360}, 3).mirrored();
        screen.sendBrowerImage(moved);
        QTRY_VERIFY(!shown.isEmpty());
        const double db = likeness(shown.first().first().value<QImage>(), moved);
        QVERIFY2(db > 40, qPrintable(QString::number(db)));
    }

    void waitsForNobodyWhoHangs()
    {
        Model::leave();
        // The process id keeps test runs at the same time out of each other's room.
        const QString room = QStringLiteral("hangs %1").arg(QCoreApplication::applicationPid());
        join(room);
        KvoLiveScreen screen({}, 16, 1.0);
        LiveWatcher quick(room, Teacher), slow(room, Teacher);
        screen.sendBrowerImage(noise(Qt::black));
        QTRY_VERIFY(quick.shows(Qt::black) && slow.shows(Qt::black));

        // Stopped, the process keeps its connection open but reads nothing more from it.
        slow.suspend(true);
        QColor colour;
        for (int hue = 0; hue < 360; hue += 30) { // the connection holds less
            colour = QColor::fromHsv(hue, 255, 255);
            screen.sendBrowerImage(noise(colour));
            // Each of the twelve colours has to reach the quick watcher while the other one hangs;
            // going on without waiting would let pictures be skipped unnoticed.
            QTRY_VERIFY(quick.shows(colour));
        }
        // Once it runs again it must get as far as the last colour, and the white one after that
        // shows that its stream goes on.
        slow.suspend(false);
        QTRY_VERIFY(slow.shows(colour));
        screen.sendBrowerImage(noise(Qt::white));
        QTRY_VERIFY(slow.shows(Qt::white));
    }

    // Else the time until it is back would count as that of a slow line, and sound be recorded for nobody.
    void nobodyWatchesOverALostConnection()
    {
        Model::leave();
        const QString room = QStringLiteral("lost %1").arg(QCoreApplication::applicationPid());
        join(room);
        KvoLiveScreen screen({}, 16, 1.0);
        const KvoLiveScreenMonitor monitor(Teacher, 16, false);
        QSignalSpy shown(&monitor, &KvoLiveScreenMonitor::imageReady);
        screen.sendBrowerImage(page({640, 360}, 1));
        QTRY_COMPARE(shown.size(), 1);

        bool isLost = false, isWatched = false;
        // isWatched() is read within the signal, since by the time the test looks the connection
        // may be back and the screen watched again.
        connect(Model::getInstance(), &Model::connectionChanged, &screen, [&](bool isConnected) {
            if (isConnected)
                return;
            isLost = true;
            isWatched = screen.isWatched();
        });
        QVERIFY(cutConnection(ClassroomLink::addressOf(room)));
        QTRY_VERIFY(isLost);
        QVERIFY(!isWatched);
        // From here only what comes after the loss counts. The last picture is compared, as the
        // first one may be shown again before it.
        shown.clear();
        screen.sendBrowerImage(page({640, 360}, 2));
        QTRY_VERIFY(
            !shown.isEmpty() && likeness(shown.last().first().value<QImage>(), page({640, 360}, 2)) > 40);
    }

    // His computer shows a page; his tablet shows one too for a while.
    void theOtherDeviceGoesOn()
    {
        Model::leave();
        const QString room = QStringLiteral("two devices %1").arg(QCoreApplication::applicationPid());
        join(room);
        KvoLiveScreen screen({}, 16, 1.0);
        const KvoLiveScreenMonitor monitor(Teacher, 16, false);
        QSignalSpy shown(&monitor, &KvoLiveScreenMonitor::imageReady);
        screen.sendBrowerImage(page({640, 360}, 1));
        QTRY_COMPARE(shown.size(), 1);

        ClassroomSession session;
        session.room = room;
        session.userId = Teacher;
        // The same user with another client id, which is what makes it his second device.
        session.clientId = 1;
        ClassroomLink tablet(session);
        bool isWatched = false;
        connect(&tablet, &ClassroomLink::received, this,
            [&](const Message &message) { isWatched |= message.kind == Message::StreamWanted; });
        tablet.send({Message::OfferStream, KvoLiveScreen::streamOf(16)});
        // The tablet is asked for its pictures, so the watcher has turned to it, but it ends its
        // stream without having sent one.
        QTRY_VERIFY(isWatched);
        tablet.send({Message::EndStream, KvoLiveScreen::streamOf(16)});
        // Nothing new was sent: the second picture is the computer's last one, shown again as soon
        // as the tablet has ended.
        QTRY_COMPARE(shown.size(), 2);
        screen.sendBrowerImage(page({640, 360}, 2));
        QTRY_COMPARE(shown.size(), 3);
    }

    // Whose pictures after it would build on those that were lost.
    void dropsNothingOfOtherStreams()
    {
        int ends[2];
        // Both ends are in this process and nothing reads the second one yet, so what is sent
        // piles up.
        QCOMPARE(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
        MessageSocket sender(ends[0]);
        const QByteArray large(1000000, 'x');
        QVERIFY(sender.sendLive({Message::Picture, "slow", large}));
        QVERIFY(sender.sendLive({Message::Picture, "other", "picture"}));
        // Goes on until a picture of the crowded stream is refused. The one of the other stream,
        // taken before, must still arrive, and in its place.
        while (sender.sendLive({Message::Picture, "slow", large})) { }

        MessageSocket reader(ends[1]);
        QByteArrayList names;
        connect(&reader, &MessageSocket::received, this,
            [&](const Message &message) { names.append(message.name); });
        QTRY_COMPARE(names, QByteArrayList({"slow", "other"}));
    }

    void drawsWithOpenGL()
    {
        if (!QOpenGLContext().create())
            QSKIP("There is no OpenGL here");
        OpenGLRender render;
        render.setKeepRatioVisible(true);
        render.setFillColor(Qt::black);
        render.resize(320, 240);
        render.show();
        QVERIFY(QTest::qWaitForWindowExposed(&render));
        QImage picture(1920, 1080, QImage::Format_RGB32);
        picture.fill(Qt::red);
        render.drawImage(picture);
        // Grabbing draws the widget anew, so each call sees the picture set last.
        const auto colour = [&](int y) { return render.grabFramebuffer().pixelColor(160, y); };
        QCOMPARE(colour(120), QColor(Qt::red));
        QCOMPARE(colour(32), QColor(Qt::red)); // 180 of 240 lines
        QCOMPARE(colour(27), QColor(Qt::black));
        // A null picture takes the last one away and leaves only the fill colour.
        render.drawImage(QImage());
        QCOMPARE(colour(120), QColor(Qt::black));
    }

    void sendsWhatChangesInAWidget()
    {
        QLabel label;
        label.resize(400, 300);
        label.setPixmap(QPixmap::fromImage(page({400, 300}, 1)));
        label.show();
        QVERIFY(QTest::qWaitForWindowExposed(&label));

        ScreenShareCaptureParams params;
        params.shareType = 3;
        params.sourceWidget = &label;
        ScreenShareCapture capture(params, nullptr);
        capture.setUnchangedCapInterval(20);
        capture.start();

        ScreenShareReceiver receiver(nullptr, 1, Teacher, 0, 3, 0, 0, 0);
        QPixmap canvas;
        // The size has to come before the cells, as each new size starts an empty canvas.
        connect(&receiver, &ScreenShareReceiver::SSWinChange, this,
            [&](ushort width, ushort height) { canvas = QPixmap(width, height); });
        connect(&receiver, &ScreenShareReceiver::SSCellDraw, this,
            [&](ushort, const QRect &rect, const QPixmap &cell) {
                // The canvas consists of nothing but the cells received, so a changed place that
                // isn't sent keeps its old content and lowers the likeness.
                QPainter(&canvas).drawPixmap(rect, cell);
            });
        // The label already shows page 1, so the first round needs all of it to arrive and the
        // second only what differs on page 2.
        for (const int number : {1, 2}) {
            label.setPixmap(QPixmap::fromImage(page({400, 300}, number)));
            QTRY_VERIFY(likeness(canvas.toImage(), label.grab().toImage()) > 40);
        }

        QQuickWidget still(&label); // as a web page that doesn't move: it isn't painted again
        still.setAttribute(Qt::WA_OpaquePaintEvent);
        still.setClearColor(Qt::darkGreen);
        still.resize(label.size());
        still.show();
        // Made after the other child and so on top of it. Both are declared after the label and go
        // before it, so their parent never deletes them.
        QLabel layer(&label);
        layer.setStyleSheet(QStringLiteral("background: gray"));
        layer.resize(label.size());
        // Covered, the capture has to show the grey; then the layer goes and the green below must
        // come back, though the widget that has it doesn't change.
        for (const bool isCovered : {true, false}) {
            layer.setVisible(isCovered);
            QTRY_VERIFY(likeness(canvas.toImage(), label.grab().toImage()) > 40);
            QTest::qWait(500); // until nothing moves there
        }
    }
};

QTEST_MAIN(TestLivePictures)
#include "tst_livepictures.moc"
