/*
 * Plays sample sounds and videos in the preview window and measures what comes out of them: the
 * position of the player, the number of the picture on show and the state of the controls.
 * MediaPreview finds the form and its player in a window, acts on them as a user does and deletes
 * the window at its end. Positions are in milliseconds for both slider and player, and a position
 * divided by FrameMs is the number of its picture. The cloud of the shared PreviewClient can also
 * give out broken files or lose parts of a stream.
 */
#include "previewclient.h"

#include <coursewarepreviewwidget/coursewarepreviewwidget.h>
#include <media/framecounter.h>
#include <support/widgetaudit.h>
#include <video/audioform.h>
#include <video/kvosliderbarver.h>
#include <video/videoformwithspeed.h>

#include <KvoCamera/kvoavplayer.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/icoursewaremgr.h>
#include <shell/client.h>

#include <QApplication>
#include <QComboBox>
#include <QLabel>
#include <QListWidget>
#include <QMouseEvent>
#include <QSignalSpy>
#include <QSlider>
#include <QTest>
#include <QToolButton>

namespace {

// The samples last 30 seconds, so a jump to ClipMs - 500 reaches the end within half a second at
// normal speed.
constexpr int ClipMs = 30000;
// 25 pictures a second: at 10000 ms picture 250 is on show.
constexpr int FrameMs = 40;

// A preview of sound or a video, and what its user sees and does.
class MediaPreview final
{
public:
    // The player is looked up through the form, so form must be declared before player, and the
    // window must contain a MediaFormBase.
    explicit MediaPreview(CoursewarePreviewWidget *window)
        : window(window)
        , form(window->findChild<MediaFormBase *>())
        , player(form->findChild<KvoAVPlayer *>())
    { }
    // Does nothing when the window has already gone, since the QPointer is null then.
    ~MediaPreview() { delete window; }

    QToolButton *button(const char *name) const { return form->findChild<QToolButton *>(name); }
    void click(const char *name) const { QTest::mouseClick(button(name), Qt::LeftButton); }
    QSlider *slider() const { return form->findChild<QSlider *>("horizontalSlider"); }
    bool isPlaying() const { return player->state() == PlayPlaying; }
    // While the slider counts as down, setting its position emits sliderMoved. The form therefore
    // gets pressed, moved and released in the order of a real press.
    void seek(int position) const // as by a press on the groove
    {
        slider()->setSliderDown(true);
        slider()->setSliderPosition(position);
        slider()->setSliderDown(false);
    }

    // Measured anew when it is asked again: on a busy computer a player stumbles.
    bool playsAt(double speed, double tolerance) const
    {
        // Starts from the same place for every speed, with enough of the clip left to measure.
        seek(5000);
        // The jump takes time; a start value read before it is done would count the jump as
        // playing.
        if (!waitUntil([this] { return player->position() >= 5000; }))
            return false;
        QElapsedTimer clock;
        clock.start();
        const qint64 start = player->position();
        QTest::qWait(600);
        // Played time by real time: 900 ms of sound in 600 ms make 1.5. It divides by the clock,
        // not by 600, because the wait may last longer than asked for.
        return qAbs(double(player->position() - start) / clock.elapsed() - speed) < tolerance;
    }
    QWidget *picture() const { return form->findChild<QWidget *>("videoWidget"); }
    // Read from the picture that the widget really draws, so it also notices a player whose
    // position moves on while its picture stands still.
    int frame() const { return frameNumber(player->widget()->grab().toImage()); }
    // A sound has no videoWidget; its error is a text in a label. For a video it is a widget over
    // the picture.
    bool saysError() const
    {
        return picture() ? shows("errorWidget") : !form->findChild<QLabel *>("label")->text().isEmpty();
    }
    // For videos only: without a picture there is nothing to search in.
    bool shows(const char *name) const { return picture()->findChild<QWidget *>(name)->isVisible(); }

    const QPointer<CoursewarePreviewWidget> window;
    MediaFormBase *const form;
    KvoAVPlayer *const player;

private:
    // A copy would take the window away from the other one at its end.
    Q_DISABLE_COPY(MediaPreview)
};

// Both records name the path "f", for which brokenFile() sets the content. The two places have to
// agree.
const char BrokenVideo[]
    = R"({"kvoFileType":"kvo-video","output":{"V360P":{"path":"f","resolution":"640x360"}}})";
const char BrokenSound[] = R"({"kvoFileType":"kvo-audio","output":{"MP396K":{"path":"f"}}})";

} // namespace

// Sound and videos outside a class.
class TestMediaPreviews : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void soundPlays();
    void videoPlays_data();
    void videoPlays();
    void homeworkPlaysAtEachSpeed();
    void slidePlaysOneVideo();
    void brokenFile_data();
    void brokenFile();
    void goesOnAfterItBrokeOff();

private:
    PreviewClient m_client;
};

void TestMediaPreviews::initTestCase()
{
    // Signals with arguments of this type can be queued, or recorded by a QSignalSpy, only once it
    // is registered.
    qRegisterMetaType<emPlayState>();
    QVERIFY(m_client.start());
}

void TestMediaPreviews::soundPlays()
{
    const MediaPreview preview(m_client.open("Beeps.mp3"));
    QTRY_VERIFY(preview.isPlaying() && preview.player->position() > 0);
    QCOMPARE(WidgetAudit::faults(preview.window), QStringList());

    auto *speeds = preview.form->findChild<QComboBox *>();
    QCOMPARE(speeds->currentText(), "x1.0");
    for (int index = 0; index < speeds->count(); ++index) {
        speeds->setCurrentIndex(index);
        // QTRY_VERIFY2 calls playsAt() again after a bad measurement, and that begins with a new
        // jump to 5000. The text names the speed that failed.
        QTRY_VERIFY2(
            preview.playsAt(speeds->itemData(index).toDouble(), 0.35), qPrintable(speeds->currentText()));
        PreviewClient::takePicture("sound " + speeds->currentText());
    }

    preview.click("btn_volume");
    // Guarded, because the control must survive its closing below, and the last check asks for
    // just that.
    const QPointer<KvoSliderBarVer> volume = preview.form->findChild<KvoSliderBarVer *>();
    QTRY_VERIFY(volume->isVisible());
    PreviewClient::takePicture("volume");

    // It closes in his hand when that goes far away. Afterwards it doesn't follow a pointer that only points.
    QTest::mousePress(volume, Qt::LeftButton);
    QTRY_VERIFY(!volume->isVisible());
    preview.click("btn_volume");
    QTRY_VERIFY(volume->isVisible());
    // The press above had no release. A control that still believed it was held would follow the
    // next movement.
    const int before = volume->volume();
    QMouseEvent move(QEvent::MouseMove, QPointF(6, 10), Qt::NoButton, Qt::NoButton, Qt::NoModifier);
    QCoreApplication::sendEvent(volume, &move);
    QCOMPARE(volume->volume(), before);
    volume->window()->close(); // by the key for that: it has the keyboard
    // Lets pending events and put-off deletions run; if closing had deleted the control, the
    // QPointer would be null after this.
    QTest::qWait(0);
    preview.click("btn_volume");
    QVERIFY(volume && volume->isVisible());

    // At its end it stops there, and starts over when it is to repeat.
    QSignalSpy states(preview.player, &KvoAVPlayer::stateChanged);
    preview.seek(ClipMs - 500);
    QTRY_VERIFY(!preview.isPlaying());
    QTest::qWait(100); // the player goes back to its start
    // The player itself is back at its start by now, but the slider has to stay at the end for the
    // user.
    QCOMPARE(preview.slider()->value(), preview.slider()->maximum());
    preview.click("btn_play");
    // Below 5000 it must have started over, for the slider stood at the end before the click.
    QTRY_VERIFY(preview.isPlaying() && preview.slider()->value() < 5000);
    preview.click("btn_repeat");
    preview.seek(ClipMs - 500);
    // The jump left the slider at 29500, so a value between 0 and 5000 proves a new round.
    QTRY_VERIFY(preview.slider()->value() > 0 && preview.slider()->value() < 5000);
    QVERIFY(preview.isPlaying());
}

void TestMediaPreviews::videoPlays_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<bool>("hasCover");
    QTest::newRow("file") << "Counting.mp4" << false;
    QTest::newRow("stream") << "Counting-streamed.mp4" << true;
    // hasCover says whether the file brings a cover of its own; if not, its first picture is seen
    // when it has ended.
    QTest::newRow("encrypted") << "Counting-encrypted.mp4" << true;
}

void TestMediaPreviews::videoPlays()
{
    QFETCH(QString, file);
    QFETCH(bool, hasCover);

    const MediaPreview preview(m_client.open(file));
    QTRY_VERIFY(preview.frame() > 5);
    QCOMPARE(preview.picture()->size(), QSize(640, 360));
    QCOMPARE(WidgetAudit::faults(preview.window), QStringList());

    // A click stops it, and lets it go on.
    QTest::mouseClick(preview.player->widget(), Qt::LeftButton);
    QTRY_VERIFY(preview.player->isPaused() && preview.shows("widget_play"));
    QVERIFY(!preview.shows("previewLabel"));
    PreviewClient::takePicture("paused " + file);
    preview.seek(10000);
    // Exact, as the video is paused: 10000 / 40 is picture 250.
    QTRY_COMPARE(preview.frame(), 10000 / FrameMs);
    emit KvoGesture::instance()->swipeStart(preview.form, Qt::Horizontal, 50, 50);
    // A swipe of 50 leads 4000 ms on, from picture 250 to 350, and the video stays paused.
    QTRY_COMPARE(preview.frame(), 14000 / FrameMs);
    QTest::mouseClick(preview.player->widget(), Qt::LeftButton);
    QTRY_VERIFY(preview.frame() > 14000 / FrameMs);
    QVERIFY(!preview.shows("widget_play"));

    // A stopped one shows its cover, or its first picture.
    preview.seek(ClipMs - 300);
    QTRY_VERIFY(!preview.isPlaying());
    QTRY_VERIFY(preview.shows("previewLabel"));
    const auto *cover = preview.picture()->findChild<QLabel *>("previewLabel");
    // The label is visible in both cases. Without a cover it has no pixmap.
    QCOMPARE(!cover->pixmap(Qt::ReturnByValue).isNull(), hasCover);
    // The player goes back to picture 0, while the slider stays at the end.
    QTRY_COMPARE(preview.frame(), 0);
    QCOMPARE(preview.slider()->value(), preview.slider()->maximum());
    PreviewClient::takePicture("ended " + file);

    // The client closes a file that was withdrawn.
    preview.click("btn_play");
    QTRY_VERIFY(preview.isPlaying());
    // The second call finds it paused already and must not set it going again, as a toggle would.
    for (int time = 0; time < 2; ++time) {
        preview.window->pause();
        QVERIFY(preview.player->isPaused());
    }
}

void TestMediaPreviews::homeworkPlaysAtEachSpeed()
{
    auto params = QSharedPointer<FilePreviewParamPod>::create();
    params->rectangleStyle = true;
    // Homework may begin in the middle: at 5000 ms, which is picture 125.
    params->startPosition = 5000;
    m_client.manager->openHomeworkFile(3, PreviewClient::User, "Counting.mp4", {},
        R"({"kvoFileType":"kvo-video","output":{"V360P":{"path":"courseware/Counting.mp4","resolution":"640x360"}}})",
        {}, true, &m_client.desktop, false, params);
    const MediaPreview preview(PreviewClient::openWindow());
    QTRY_VERIFY(preview.frame() >= 5000 / FrameMs);

    // Two fingers that begin to move up show what they will change.
    emit KvoGesture::instance()->swipeStart(preview.form, Qt::Vertical, 5, 5);
    QVERIFY(preview.form->findChild<QWidget *>("volumeSlider")->isVisible());

    auto *button = preview.button("speedBtn");
    auto *list = preview.form->findChild<QListWidget *>();
    QCOMPARE(button->text(), "1.0X");
    // The list closes after a choice, so it is opened anew for each speed.
    for (int row = 0; row < list->count(); ++row) {
        preview.click("speedBtn");
        QTRY_VERIFY(list->isVisible());
        if (row == 0)
            PreviewClient::takePicture("speeds");
        // An item view takes the mouse on its viewport, and the rectangle of an item is given in
        // coordinates of that.
        QTest::mouseClick(
            list->viewport(), Qt::LeftButton, {}, list->visualItemRect(list->item(row)).center());
        QVERIFY(!list->isVisible());
        QCOMPARE(button->text(), list->item(row)->text());
        QTRY_VERIFY2(
            preview.playsAt(list->item(row)->data(Qt::UserRole).toDouble(), 0.5), qPrintable(button->text()));
        PreviewClient::takePicture("homework " + button->text());
    }
}

void TestMediaPreviews::slidePlaysOneVideo()
{
    // The deck is there to send the signal by which a page asks for a video. It is declared first
    // and so outlives the video windows.
    std::unique_ptr<CoursewarePreviewWidget> deck(m_client.open("Volcanoes 2010.pptx"));
    const auto play = [&deck](const char *path, const char *size) {
        emit deck->signalPlayVideo(
            QString(R"({"filename":"Eruption","fileUrl":"%1","resolution":"%2"})").arg(path, size));
    };
    // Cut-off JSON must be passed over; the proper request after it still has to open its window.
    emit deck->signalPlayVideo("{");
    play("courseware/Counting.mp4", "640x360");
    QTRY_VERIFY(QApplication::activeWindow() && QApplication::activeWindow()->windowTitle() == "Eruption");
    // Tells whether this very window lives on when further videos are asked for.
    const QPointer<QWidget> first = QApplication::activeWindow();
    const QWidget *film = first->findChild<KvoAVPlayer *>()->widget();
    first->resize(900, 400);
    QCOMPARE(film->size(), film->parentWidget()->size()); // whatever size the deck says it has
    play("courseware/Counting.mp4", "640x360");
    // The same video again keeps its window, whereas another one replaces it, as the next step
    // shows.
    QVERIFY(first);
    play("courseware/Counting-streamed.mp4/stream.m3u8", "");
    QTRY_VERIFY(!first);
    const MediaPreview second(PreviewClient::openWindow());
    QTRY_VERIFY(second.player->position() > 0);
    PreviewClient::takePicture("slide video");
    QVERIFY(!second.window->findChild<QWidget *>("btn_download")->isVisible()); // it is no file of its own
    QVERIFY(!second.window->findChild<QWidget *>("btn_min")->isVisible()); // all others wait for it
}

void TestMediaPreviews::brokenFile_data()
{
    QTest::addColumn<QByteArray>("record");
    QTest::addColumn<QByteArray>("content");
    QTest::newRow("sound") << QByteArray(BrokenSound) << QByteArray("no sound");
    // An answer without a single byte has to end in the error as well, not in waiting.
    QTest::newRow("empty sound") << QByteArray(BrokenSound) << QByteArray();
    QTest::newRow("video") << QByteArray(BrokenVideo) << QByteArray("no video");
}

void TestMediaPreviews::brokenFile()
{
    QFETCH(QByteArray, record);
    QFETCH(QByteArray, content);

    CloudAnswer answer;
    answer.body = content;
    m_client.cloud->setAnswers("f", {answer});
    const MediaPreview preview(m_client.open("Broken", record));
    // With repetition on, an error taken for the end of the sound would start the file again and
    // again. The count of requests shows that it doesn't.
    preview.button("btn_repeat")->setChecked(true);
    QTRY_VERIFY(preview.saysError());
    const int asked = m_client.cloud->requests("f").count();
    QTest::qWait(200); // it isn't tried again
    QCOMPARE(m_client.cloud->requests("f").count(), asked);
    QVERIFY(!preview.button("btn_play")->isEnabled() && !preview.slider()->isEnabled());
    PreviewClient::takePicture(QString("broken ") + QTest::currentDataTag());
    QCOMPARE(WidgetAudit::faults(preview.window), QStringList());
}

// The server loses the rest of the video for a while.
void TestMediaPreviews::goesOnAfterItBrokeOff()
{
    // The parts are numbered from 0 to 7. Eight of 4000 ms are enough for the 30000 ms of the
    // clip.
    constexpr int PartMs = 4000, Parts = 8;
    const auto setMissing = [this](bool missing) {
        // Part 0 stays available, so the video starts and breaks off at 4000 ms.
        for (int part = 1; part < Parts; ++part) {
            const QString path = QStringLiteral("courseware/Counting-streamed.mp4/stream%1.ts").arg(part);
            // To bring a part back, the answer is the one that the sample folder itself gives for
            // this path.
            m_client.cloud->setAnswers(path,
                {missing ? CloudAnswer::notFound() : m_client.folder.answer({"GET", path, {}, {}, {}})});
        }
    };
    setMissing(true);
    const MediaPreview preview(m_client.open("Counting-streamed.mp4"));
    // One second before the gap, to spare the wait for the rest of the first part.
    preview.player->seek(PartMs - 1000);
    QTRY_VERIFY(preview.shows("errorWidget"));
    // The slider stays where the video broke off, give or take half a second, and doesn't fall
    // back to the start.
    QVERIFY(qAbs(preview.slider()->value() - PartMs) < 500);

    setMissing(false);
    preview.click("btn_play");
    // Picture 105 lies beyond the gap at 100, so it can only come from a part that was missing
    // before.
    QTRY_VERIFY(preview.frame() > PartMs / FrameMs + 5);
    QVERIFY(!preview.shows("errorWidget"));
}

int main(int argc, char **argv)
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestMediaPreviews test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_mediapreviews.moc"
