// How quickly a video plays and what it costs, against bare libmpv that draws into memory at the same size.
// Run it in a release build: scripts/with-display build/release/bin/bench_media

#include <support/processortime.h>
#include <support/result.h>

#include <KvoCamera/kvoavplayer.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QPaintEvent>
#include <QProcess>
#include <QTemporaryDir>
#include <QTimer>
#include <QWidget>

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <mpv/client.h>
#include <mpv/render.h>

namespace {

// Both players draw at this size. The byte count of Bare::m_memory repeats these numbers, so the
// two have to change together.
constexpr QSize PictureSize(960, 540);
// The last seek goes to second 13 and PlaySeconds follow from there, which ends near second 19. A
// shorter clip would stop before the processor time is taken.
constexpr int ClipSeconds = 20;
constexpr int PlaySeconds = 6;

// A player under test: it tells how long a step takes until there is a new picture.
class Subject : public QObject
{
public:
    virtual void open(const QString &file) = 0; // paused, at its start
    virtual void setPaused(bool paused) = 0;
    virtual void seek(int seconds) = 0;

    // The count is cleared before the step, so a picture that comes during the step already ends
    // the wait. There is no time limit: a step that brings no picture blocks here. Call settle()
    // first, or a late picture of the step before is taken for the new one.
    double untilPicture(const std::function<void()> &step)
    {
        m_pictures = 0;
        QElapsedTimer timer;
        timer.start();
        step();
        while (m_pictures == 0)
            QApplication::processEvents(QEventLoop::WaitForMoreEvents);
        return timer.nsecsElapsed() / 1e6;
    }

    void settle() // until no more pictures come
    {
        // One picture within 150 ms starts another 150 ms. A playing video would keep this going,
        // so the subject has to be paused.
        do {
            m_pictures = 0;
            runFor(150);
        } while (m_pictures > 0);
    }

    static void runFor(int ms)
    {
        QEventLoop loop;
        QTimer::singleShot(ms, &loop, &QEventLoop::quit);
        loop.exec();
    }

protected:
    int m_pictures = 0;
};

class Ours final : public Subject
{
public:
    Ours()
    {
        m_player.widget()->resize(PictureSize);
        m_player.widget()->installEventFilter(this);
        m_player.widget()->show();
        m_player.setVolume(0);
        connect(&m_player, &KvoAVPlayer::mediaStatusChanged, this, [this] { ++m_pictures; });
        // Lets the window appear and paint itself before anything is timed.
        runFor(300);
    }

    void open(const QString &file) override
    {
        m_player.setFile(file);
        m_player.load();
    }
    void setPaused(bool paused) override { m_player.setState(paused ? PlayPaused : PlayPlaying); }
    void seek(int seconds) override { m_player.seek(seconds * 1000); }

private:
    bool eventFilter(QObject *, QEvent *event) override
    {
        // Adds 1 for a paint once the player has loaded, 0 otherwise, so paints of the empty
        // window don't count. False lets the widget still handle the event.
        m_pictures += event->type() == QEvent::Paint && m_player.isLoaded();
        return false;
    }

    KvoAVPlayer m_player{nullptr};
};

// libmpv announces a picture on a thread of its own, the callback queues draw() to this object's
// thread, and draw() renders and counts it. open() creates the handle and the context without
// freeing earlier ones, so each object opens one file.
class Bare final : public Subject
{
public:
    void open(const QString &file) override
    {
        // libmpv wants the C locale for numbers and refuses to create a handle otherwise, while
        // QApplication takes over the user's locale on Unix.
        std::setlocale(LC_NUMERIC, "C");
        m_handle = mpv_create();
        // The render interface needs this output; another one would open a window of its own.
        mpv_set_option_string(m_handle, "vo", "libmpv");
        mpv_set_option_string(m_handle, "ao", "pulse,null");
        mpv_set_option_string(m_handle, "pause", "yes");
        mpv_set_option_string(m_handle, "keep-open", "yes");
        mpv_initialize(m_handle);
        // The parameter takes a pointer to data that isn't const, so the name is copied into an
        // array.
        char type[] = MPV_RENDER_API_TYPE_SW;
        mpv_render_param parameters[]
            = {{MPV_RENDER_PARAM_API_TYPE, type}, {MPV_RENDER_PARAM_INVALID, nullptr}};
        mpv_render_context_create(&m_context, m_handle, parameters);
        // libmpv must not be called from within this callback, so it only queues the drawing. The
        // queued call is bound to the object and is dropped when the object is gone.
        mpv_render_context_set_update_callback(
            m_context,
            [](void *bare) {
                QMetaObject::invokeMethod(
                    static_cast<Bare *>(bare), [bare] { static_cast<Bare *>(bare)->draw(); },
                    Qt::QueuedConnection);
            },
            this);
        command({"loadfile", file.toUtf8()});
    }
    ~Bare() override
    {
        // The render context has to go before the player it belongs to.
        mpv_render_context_free(m_context);
        mpv_terminate_destroy(m_handle);
    }

    void setPaused(bool paused) override
    {
        mpv_set_property_string(m_handle, "pause", paused ? "yes" : "no");
    }
    void seek(int seconds) override { command({"seek", QByteArray::number(seconds), "absolute+exact"}); }

private:
    void command(const QList<QByteArray> &words)
    {
        std::vector<const char *> texts;
        for (const QByteArray &word : words)
            texts.push_back(word.constData());
        // libmpv finds the end of the command by this null.
        texts.push_back(nullptr);
        mpv_command_async(m_handle, 0, texts.data());
    }

    void draw()
    {
        // The callback may also come without a new frame; such a call must not count as a picture.
        if (!(mpv_render_context_update(m_context) & MPV_RENDER_UPDATE_FRAME))
            return;
        int size[] = {PictureSize.width(), PictureSize.height()}, no = 0;
        char format[] = "bgr0";
        // 960 pixels of 4 bytes make 3840 bytes a line, a multiple of 64 like the alignment of
        // m_memory, which suits libmpv's fast copying.
        size_t stride = size_t(size[0]) * 4;
        // With BLOCK_FOR_TARGET_TIME at 0, rendering returns at once instead of holding the GUI
        // thread until the frame is due.
        mpv_render_param parameters[]
            = {{MPV_RENDER_PARAM_SW_SIZE, size}, {MPV_RENDER_PARAM_SW_FORMAT, format},
                {MPV_RENDER_PARAM_SW_STRIDE, &stride}, {MPV_RENDER_PARAM_SW_POINTER, m_memory},
                {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &no}, {MPV_RENDER_PARAM_INVALID, nullptr}};
        mpv_render_context_render(m_context, parameters);
        ++m_pictures;
    }

    mpv_handle *m_handle = nullptr;
    mpv_render_context *m_context = nullptr;
    alignas(64) uchar m_memory[960 * 540 * 4];
};

struct Result
{
    // Three rounds leave 3 values for opening, 21 for play, 15 for seeking and 3 for processor
    // time. The idle time is that of the last round alone.
    std::vector<double> open, play, seek, processor; // ms
    double idle = 0;

    void measure(const std::function<std::unique_ptr<Subject>()> &make, const QString &file)
    {
        const std::unique_ptr<Subject> subject = make();
        open.push_back(subject->untilPicture([&] { subject->open(file); }));
        subject->settle();
        const Stopwatch idleTime(Program);
        Subject::runFor(1000);
        idle = idleTime.elapsed();
        for (const int place : {11, 3, 17, 7, 13}) {
            seek.push_back(subject->untilPicture([&] { subject->seek(place); }));
            subject->settle();
        }
        // The last pass ends with the video playing, which the processor time below relies on.
        for (int i = 0; i < 7; ++i) {
            subject->setPaused(true);
            subject->settle();
            play.push_back(subject->untilPicture([&] { subject->setPaused(false); }));
        }
        const Stopwatch time(Program);
        Subject::runFor(PlaySeconds * 1000);
        processor.push_back(time.elapsed() / PlaySeconds);
    }
};

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const QTemporaryDir folder;
    const QString file = folder.filePath("clip.mp4");
    // Waits until ffmpeg has written the clip. At 30 frames a second, -g 60 puts key frames at
    // most two seconds apart, which limits what an exact seek has to decode.
    QProcess::execute("ffmpeg",
        {"-nostdin", "-v", "error", "-f", "lavfi", "-i", "testsrc2=s=1920x1080:r=30", "-f", "lavfi", "-i",
            "sine", "-t", QString::number(ClipSeconds), "-c:v", "libx264", "-preset", "veryfast", "-pix_fmt",
            "yuv420p", "-g", "60", file});

    Result ours, bare;
    // The two take turns, so a load on the computer that lasts a while meets both.
    for (int round = 0; round < 3; ++round) {
        bare.measure([] { return std::make_unique<Bare>(); }, file);
        ours.measure([] { return std::make_unique<Ours>(); }, file);
    }
    bool good = compare("from opening to the first picture", median(ours.open), median(bare.open));
    // &= rather than && lets each comparison run and print, even after one has failed.
    good &= compare("from play to the next picture", median(ours.play), median(bare.play));
    good &= compare("from a seek to its picture", median(ours.seek), median(bare.seek));
    good &= compare(
        "processor time for a second of 1080p", median(ours.processor), median(bare.processor), 1.2);
    std::printf("processor time while nothing plays: %.1f ms a second (bare %.1f)\n", ours.idle, bare.idle);
    return good ? 0 : 1;
}
