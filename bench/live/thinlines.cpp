// What gets through a line of 1 Mbit/s while a page is shared on which everything moves.
// Run it in a release build: scripts/with-display build/release/bin/bench_thinlines

#include <support/result.h>
#include <support/slowlines.h>

#include <KvoCamera/kvolivescreen.h>
#include <KvoCamera/kvolivescreenmonitor.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoServerProxy/signallistener.h>
#include <LinkEngine/classsound.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <QDateTime>
#include <QGuiApplication>
#include <QPainter>
#include <QProcess>
#include <QSocketNotifier>
#include <QTest>
#include <QTimer>

#include <algorithm>
#include <cstdio>
#include <map>
#include <vector>

namespace {

constexpr quint64 Teacher = 1000;
constexpr quint64 Student = 1001;
constexpr uint Screen = 16;
constexpr int MeasuredMs = 20000;
constexpr int SettlesMs = 3000;
constexpr int LearnsMs = 12000; // how much the line takes
constexpr int BetweenPicturesMs = 66;
constexpr int BetweenSoundsMs = 23;
// 372 bytes every 23 ms are 372 * 8 / 23, about 129 bits a millisecond.
constexpr int SoundSize = 372; // 128 kbit a second
constexpr int BetweenPagesMs = 430;
constexpr double MostPageMs = 600;
constexpr double MostPictureMs = 1200;

double now()
{
    return double(QDateTime::currentMSecsSinceEpoch());
}

// Both processes come through here, the program with Teacher and the one it starts with Student;
// the role follows from the number.
void join(const QString &room, quint64 uid)
{
    KvoEngine::CoreEngine::instance()->signIn({uid, "Member", {}});
    ClassroomSession session;
    session.userId = uid;
    session.role = uid == Teacher ? ClassroomSession::Teacher : ClassroomSession::Student;
    session.room = room;
    Model::join(session);
}

// Each picture has a colour of its own in its middle, far enough from all others to survive the coding.
constexpr int Levels = 6;
// 216 colours, one picture every 66 ms: a colour comes back after about 14 seconds.
constexpr int Pictures = Levels * Levels * Levels;
constexpr int LevelStep = 43;

// The number is written with three digits of base 6, red the lowest. Picture 100 has the digits 4,
// 4 and 2, so its colour is 192, 192, 106.
QColor colourOf(int picture)
{
    return {20 + LevelStep * (picture % Levels), 20 + LevelStep * (picture / Levels % Levels),
        20 + LevelStep * (picture / Levels / Levels)};
}

// The inverse of colourOf. Because levels begin at 20, a value may come out up to 20 lower or 22
// higher and still fall into its own step: 192 / 43 is 4 and 106 / 43 is 2, which gives 4 + 6 * (4
// + 6 * 2) = 100.
int pictureWith(const QColor &colour)
{
    const auto level = [](int value) { return qBound(0, value / LevelStep, Levels - 1); };
    return level(colour.red()) + Levels * (level(colour.green()) + Levels * level(colour.blue()));
}

QImage movingPage(int number)
{
    QImage page(1280, 720, QImage::Format_RGB32);
    page.fill(QColor("#eef0ff"));
    QPainter painter(&page);
    for (int line = 0; line < 36; ++line) {
        painter.setPen(QColor::fromHsv(line * 10, 200, 120));
        // Neighbouring lines move in opposite directions, by 3 to 9 pixels a picture. The
        // remainder lies between -399 and 399, so the left end stays between -799 and -1 and no
        // line ever begins inside the page.
        const int left = (number * (3 + line % 7) * (line % 2 ? 1 : -1)) % 400 - 400;
        painter.drawText(left, 16 + 20 * line,
            QStringLiteral("All that stands here moves, line %1. ").arg(line).repeated(10));
    }
    // The square lies around the centre of the page, 640, 360, which is the pixel that watch()
    // reads.
    painter.fillRect(540, 260, 200, 200, colourOf(number % Pictures));
    return page;
}

// Nothing arrived counts as a failure, since there is no slowest one to judge. The limit is for
// the slowest; the median is only printed.
bool report(const char *what, const std::vector<double> &delays, double most)
{
    if (delays.empty())
        return false;
    const double slowest = quantile(delays, 1);
    return printResult(slowest <= most, "  %s: median %.0f ms, slowest %.0f of %zu; at most %.0f", what,
        median(delays), slowest, delays.size(), most);
}

// Writes what arrives and when: "picture NUMBER TIME", and of sounds and turned pages when they were sent.
int watch(const QString &room)
{
    join(room, Student);
    // The time of arrival is taken here, in the student's process, so it doesn't matter when the
    // other one reads the line. Flushing matters: the teacher's side waits for the first line
    // before it measures.
    const auto tell = [](const char *what, double sent) {
        std::printf("%s %.0f %.0f\n", what, sent, now());
        std::fflush(stdout);
    };
    const KvoLiveScreenMonitor monitor(Teacher, Screen, false);
    // A picture carries no time, only its number in the colour; the sender looks up when he showed
    // it.
    QObject::connect(&monitor, &KvoLiveScreenMonitor::imageReady,
        [&](const QImage &image) { tell("picture", pictureWith(image.pixelColor(image.rect().center()))); });
    const StreamWatch sound(Teacher, ClassSound::Stream);
    // The time was padded with spaces to the size of a real sound, hence the trimming.
    QObject::connect(&sound, &StreamWatch::sound,
        [&](const QByteArray &data) { tell("sound", data.trimmed().toDouble()); });
    const SignalListener<MoleAntMoveItem> pages(
        [&](const std::shared_ptr<MoleAntMoveItem> &item) {
            tell("page", QByteArray::fromStdString(item->getBody()->datas.front()).toDouble());
        },
        qApp);
    // Nobody writes to the standard input. It becomes readable when the other process closes it,
    // and that ends the event loop.
    const QSocketNotifier end(0, QSocketNotifier::Read);
    QObject::connect(&end, &QSocketNotifier::activated, qApp, &QCoreApplication::quit);
    const int code = QCoreApplication::exec();
    Model::leave();
    return code;
}

// What a member sends meanwhile, and how long it took to the other one.
class Lesson
{
public:
    explicit Lesson(const QString &room)
    {
        m_student.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        // Starts this same program with the room as its only argument, which main() takes as the
        // sign to watch.
        m_student.start(QCoreApplication::applicationFilePath(), {room});
        QObject::connect(&m_pictureTimer, &QTimer::timeout, [this] {
            // Noted before the page is painted, so painting and coding count as delay. A slot is
            // used again after 216 pictures, about 14 seconds, far longer than a picture may take.
            m_shown[m_pictures % Pictures] = now();
            m_screen.sendBrowerImage(movingPage(m_pictures++));
        });
        QObject::connect(&m_soundTimer, &QTimer::timeout, [this] {
            m_sound.sendSound(QByteArray::number(now(), 'f', 0).leftJustified(SoundSize));
            ++m_sounds;
        });
        // Unlike the other two timers, this one is started only by measure(), once the line has
        // been learnt.
        QObject::connect(&m_pageTimer, &QTimer::timeout, [this] {
            Model::getInstance()->requestAntMove(
                MOLE::antCaveName("page"), QByteArray::number(now(), 'f', 0));
            ++m_pages;
        });
        // Qt's default timer may be off by some percent, which at 23 ms would change the rate of
        // the sounds.
        m_soundTimer.setTimerType(Qt::PreciseTimer);
        m_pictureTimer.start(BetweenPicturesMs);
        m_soundTimer.start(BetweenSoundsMs);
    }

    ~Lesson()
    {
        // The end of its input is what makes the student's process quit; without it the next line
        // would wait in vain until its timeout.
        m_student.closeWriteChannel();
        m_student.waitForFinished();
    }

    bool measure()
    {
        if (!QTest::qWaitFor([this] { return m_student.canReadLine(); }, 20000)) {
            std::fputs("The student sees nothing.\n", stderr);
            return false;
        }
        QTest::qWait(LearnsMs);
        // Drops what arrived while the line was being learnt; the counting begins anew with the
        // next line.
        m_student.readAllStandardOutput();
        m_sounds = 0;
        m_pageTimer.start(BetweenPagesMs);
        QTest::qWait(MeasuredMs);
        m_pageTimer.stop();
        // Sounds go on during the settling time, so their number is kept now. The page timer has
        // stopped, so m_pages stays as it is.
        const int sounds = m_sounds;
        QTest::qWait(SettlesMs);

        std::map<QByteArray, std::vector<double>> delays;
        while (m_student.canReadLine()) {
            const QList<QByteArray> words = m_student.readLine().trimmed().split(' ');
            // For a picture the second word is its number, for the others the time of sending
            // itself.
            const double sent = words[0] == "picture" ? m_shown[words[1].toInt()] : words[1].toDouble();
            delays[words[0]].push_back(words[2].toDouble() - sent);
        }
        const auto whole = [&](const char *what, int sent, double most) {
            const size_t arrived = delays[what].size();
            // Sounds sent just before the count began, or while the lines settle, arrive as well,
            // so there may be more than were counted.
            const bool isWhole
                = printResult(int(arrived) >= sent, "  %s: %zu of %d arrived", what, arrived, sent);
            return report(what, delays[what], most) && isWhole;
        };
        const bool isTurned = whole("page", m_pages, MostPageMs);
        const bool isHeard = whole("sound", sounds, MostPictureMs);
        // Pictures aren't counted, only timed. All three results are worked out before they are
        // joined, so each is printed.
        return report("picture", delays["picture"], MostPictureMs) && isTurned && isHeard;
    }

private:
    KvoLiveScreen m_screen{{}, Screen, 1.0};
    StreamSource m_sound{ClassSound::Stream};
    QTimer m_pictureTimer;
    QTimer m_soundTimer;
    QTimer m_pageTimer;
    int m_pictures = 0;
    int m_sounds = 0;
    int m_pages = 0;
    double m_shown[Pictures] = {}; // when
    QProcess m_student;
};

bool measure(const char *name, const QByteArray &lines)
{
    std::printf("%s\n", name);
    // Has to live until this function ends, so that the line is thin for the whole lesson.
    const SlowLines slow(lines);
    const QString room = QStringLiteral("thin lines %1 %2").arg(QCoreApplication::applicationPid()).arg(name);
    join(room, Teacher);
    // The temporary Lesson ends with this statement, so the student has been told to quit before
    // the teacher leaves the room.
    const bool isGood = Lesson(room).measure();
    Model::leave();
    return isGood;
}

} // namespace

int main(int argc, char *argv[])
{
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const QGuiApplication application(argc, argv);
    if (argc == 2)
        return watch(QCoreApplication::arguments().at(1));
    // Kept in a variable first, so that the second line is measured even if the first one fails.
    const bool isUploaded = measure("The teacher's line is thin", "0:125,0");
    return measure("The student's line is thin", "0,0:125") && isUploaded ? 0 : 1;
}
