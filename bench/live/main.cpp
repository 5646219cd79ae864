// What it costs to show a page to a class, and how soon the class sees a change.
// Run it in a release build: scripts/with-display build/release/bin/bench_live [quick]

#include <live/livewatcher.h>
#include <support/colourdelays.h>
#include <support/processortime.h>
#include <support/progress.h>
#include <support/result.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <KvoCamera/kvolivescreen.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>

#include <QApplication>
#include <QDateTime>
#include <QElapsedTimer>
#include <QPainter>
#include <QTest>

#include <algorithm>
#include <array>

namespace {

constexpr quint64 Teacher = 7;
constexpr int Students = 4;
constexpr int Rounds = 60;
constexpr int HangsMs = 45000; // if pictures waited for him, he would be put out of the class by then
constexpr char Window[] = "browser";

// The colour in the middle changes when asked to, and with "?alive" so does a number, all the time.
constexpr char Page[] = R"(<!doctype html><title>page</title>
<style>body { margin: 0; font: 15px sans-serif; color: #c03020; background: #eef }
#field { position: fixed; inset: 30%; background: #ff0 }</style>
<h1>Sharp red letters</h1><p id="number">0</p><div id="field"></div>
<script>
    function show(colour) { document.getElementById('field').style.background = colour; return Date.now(); }
    if (location.search === '?alive')
        setInterval(() => ++document.getElementById('number').textContent, 50);
</script>)";

bool report(const char *name, double value, const char *unit, double most)
{
    return printResult(value <= most, "%s: %.2f %s; at most %.2f", name, value, unit, most);
}

// Processor time of a sender for these pictures.
double costFor(int watchers)
{
    // The name comes from the clock, so each of the six runs has a room of its own and no pictures
    // of an earlier run reach its watchers.
    const QString room = QStringLiteral("bench %1").arg(QDateTime::currentMSecsSinceEpoch());
    ClassroomSession session;
    session.userId = Teacher;
    session.role = ClassroomSession::Teacher;
    session.room = room;
    Model::join(session);
    // It stands outside the block because the screen and the watcher must be gone before
    // Model::leave() takes the teacher out of the room.
    double cost = 0;
    {
        KvoLiveScreen screen({}, 16, 1.0);
        // The LiveWatcher counts as one of the watchers and is told only of the others: 0 for a
        // single watcher, 29 for thirty.
        LiveWatcher watcher(room, Teacher, watchers - 1);
        QImage page(1280, 720, QImage::Format_RGB32);
        page.fill(Qt::white);
        screen.sendBrowerImage(page);
        // Without a first picture there is nothing to measure, so after 20 seconds the whole
        // program ends with 1 rather than return a cost that would spoil the ratio.
        if (!QTest::qWaitFor([&] { return watcher.shows(Qt::white); }, 20000))
            std::exit(1);
        QTest::qWait(1500); // all have their complete picture

        // Started only now, so that joining and the first complete picture don't count. What
        // follows is the same 50 pictures, 70 ms apart, for any number of watchers.
        const Stopwatch time(Program);
        constexpr int Pictures = 50;
        for (int i = 0; i < Pictures; ++i) {
            // The temporary painter ends with this statement, before the page is sent. The text
            // moves right and wraps: picture 35 is at x = 1105, picture 36 at 20 + 1116 % 1100 =
            // 36. The last line is at y = 363, still on the page.
            QPainter(&page).drawText(20 + i * 31 % 1100, 20 + i * 7, QStringLiteral("Line %1").arg(i));
            screen.sendBrowerImage(page);
            QTest::qWait(70);
        }
        cost = time.elapsed();
    }
    Model::leave();
    return cost;
}

// One and thirty watchers take turns, so that a machine that grows slower or faster meanwhile
// affects both. The sums do as well as means: 300 ms against 330 ms gives 1.10, which passes.
bool benchWatchers()
{
    double one = 0, many = 0;
    for (int i = 0; i < 3; ++i) {
        tellOf("A page for one watcher, then for thirty, time %d of 3", i + 1);
        one += costFor(1);
        many += costFor(30);
    }
    return report("30 watchers cost the sender", many / one, "times as much as one", 1.15);
}

// The teacher is member 0 and the students are members 1 to 4, all at the same cloud. The
// destructor closes the page, so a lesson must end before the next one opens its own.
class Lesson
{
public:
    // Everybody gets the setting, the teacher as well as the students, before any page is opened.
    Lesson(CloudServer &cloud, bool isStream)
        : m_teacher(0, cloud)
        , m_url(cloud.address() + "/page")
    {
        m_teacher.ask("setting", {{"key", "UseStreamWebShare"}, {"value", isStream}});
        for (int seat = 1; seat <= Students; ++seat) {
            m_students.push_back(std::make_unique<TestMember>(seat, cloud));
            m_students.back()->ask("setting", {{"key", "UseStreamWebShare"}, {"value", isStream}});
        }
    }

    ~Lesson() { m_teacher.ask("closePage", {{"window", Window}}); } // else the next one begins with it

    TestMember &teacher() { return m_teacher; }
    std::vector<std::unique_ptr<TestMember>> &students() { return m_students; }

    // An empty query opens the page that stands still; "?alive" makes its number count up every 50
    // ms. Returns only when the whole class sees the page.
    void open(const char *query)
    {
        m_teacher.ask("openPage", {{"url", m_url + query}});
        waitForAll();
    }

    // Until all see the page, in the colour that it begins with.
    void waitForAll()
    {
        // The field begins as #ff0, that is 255, 255, 0; the bounds leave room for what coding
        // does to a colour. A page whose colour was already changed doesn't pass, and after 60
        // seconds that ends the program.
        const bool seen = QTest::qWaitFor(
            [&] {
                return std::all_of(m_students.begin(), m_students.end(), [](const auto &student) {
                    // A student is asked for a colour only once he has the window.
                    if (student->window(Window).isEmpty())
                        return false;
                    const QJsonObject middle{{"window", Window}, {"at", QJsonArray{0.5, 0.5}}};
                    const QColor colour(student->ask("watchedColour", middle).toString());
                    return colour.red() > 240 && colour.green() > 240 && colour.blue() < 16;
                });
            },
            60000);
        if (!seen)
            qFatal("The class doesn't see the page");
        for (const auto &student : m_students)
            student->ask("watchedTimes", {{"window", Window}});
    }

    ColourChange change(int round)
    {
        const QColor colour = ColourChange::colourOf(round);
        const QString script = QStringLiteral("show('%1')").arg(colour.name());
        // The script answers with Date.now(), so the time is that of the change in the page itself
        // and the way of the request to the teacher isn't part of the delay.
        return {colour, m_teacher.ask("pageScript", {{"window", Window}, {"script", script}}).toDouble()};
    }

    QJsonArray times(TestMember &student)
    {
        return student.ask("watchedTimes", {{"window", Window}}).toArray();
    }

private:
    TestMember m_teacher;
    const QString m_url;
    std::vector<std::unique_ptr<TestMember>> m_students;
};

// Makes all changes first and collects each student's times once at the end, so that asking
// doesn't disturb the measuring. Four students give 240 delays, three give 180. moreMs raises both
// limits: 200 makes them 350 and 450.
bool benchDelays(Lesson &lesson, const char *name, int moreMs, const TestMember *without = nullptr)
{
    tellOf("%s: %d changes", name, Rounds);
    std::vector<ColourChange> changes;
    for (int round = 0; round < Rounds; ++round) {
        // The pauses run from 300 to 369 ms: 300, 337, 304 and so on. An even pause could keep
        // meeting the sender at the same point between two pictures.
        QTest::qWait(300 + round * 37 % 70); // at any moment between two pictures
        changes.push_back(lesson.change(round));
    }
    // The last change needs time to arrive before the times are read.
    QTest::qWait(1000);
    std::vector<double> delays;
    for (const auto &student : lesson.students()) {
        // benchHanging passes the suspended student here; only the others' delays count.
        if (student.get() == without)
            continue;
        const QJsonArray times = lesson.times(*student);
        for (const ColourChange &change : changes)
            delays.push_back(delayOf(change, times));
    }
    return reportDelays(name, delays, 150 + moreMs, 250 + moreMs);
}

// Of a member's processor: milliseconds a second.
double loadOf(TestMember &member)
{
    constexpr int Seconds = 6; // a frame of that clock more or less doesn't count
    const double before = member.ask("processorTime").toDouble();
    QTest::qWait(Seconds * 1000);
    // The processor time is a running total, so the difference is divided by the length of the
    // wait: from 1200 to 1500 ms in 6 seconds is 50 ms a second.
    return (member.ask("processorTime").toDouble() - before) / Seconds;
}

// Nothing changes in it. The window around it does: the class has a clock.
bool benchStillPage(Lesson &lesson, const char *name, double studentBefore)
{
    tellOf("%s: what it costs while nothing changes", name);
    QTest::qWait(1000);
    // Must be read before the students leave below, while this one still watches.
    const double watching = loadOf(*lesson.students().front());
    std::array<double, 3> more{}; // one reading alone is off by as much as is allowed
    for (double &cost : more) {
        const double watched = loadOf(lesson.teacher());
        // The sender's cost is a difference: his load with everybody watching, less his load with
        // nobody there.
        for (const auto &student : lesson.students())
            student->ask("leave");
        QTest::qWait(1000);
        cost = watched - loadOf(lesson.teacher());
        for (const auto &student : lesson.students())
            student->ask("join");
        // Needs the field in its first colour, so this bench has to run before benchDelays changes
        // it.
        lesson.waitForAll();
        QTest::qWait(1000);
    }
    // After sorting, more[1] is the median: of 4, 9 and 3 it is 4, and the one odd reading has no
    // say.
    std::sort(more.begin(), more.end());
    std::printf("%s, which doesn't change\n", name);
    const bool isCheap = report("  costs the sender, more than without watchers", more[1], "ms a second", 5);
    return report("  and a watcher, more than before", watching - studentBefore, "ms a second", 5) && isCheap;
}

bool benchHanging(Lesson &lesson, int hangsMs)
{
    // The number that keeps changing makes new pictures for the hanging student all the while.
    // Opening the page again also brings back its first colour, which waitForAll needs.
    lesson.open("?alive");
    TestMember &hanging = *lesson.students().back();
    hanging.suspend(true);
    QElapsedTimer timer;
    timer.start();
    const bool othersGoOn = benchDelays(lesson, "While one of them hangs", 0, &hanging);
    tellOf("One hangs for %d s", hangsMs / 1000);
    // benchDelays has already taken at least 19 seconds of this, 60 pauses of 300 ms and more and
    // one second after them, so a quick run waits no longer.
    QTest::qWait(qMax(0, hangsMs - int(timer.elapsed())));

    // benchDelays ended with the colour of Rounds - 1. Without another colour in between, the next
    // line would change nothing.
    lesson.change(0);
    const ColourChange last = lesson.change(Rounds - 1);
    QTest::qWait(1000);
    const double woken = double(QDateTime::currentMSecsSinceEpoch());
    hanging.suspend(false);
    QTest::qWait(3000);
    // Counted from the waking, not from the change, which he couldn't have seen while he hung. A
    // delay of 0 is taken to mean that the colour never came, so it fails below instead of passing
    // as very quick.
    const double delay = delayOf({last.colour, woken}, lesson.times(hanging));
    if (delay == 0)
        std::printf("Who hung doesn't see the page any more\n");
    return delay > 0 && report("Who hung is up to date after", delay, "ms", 200) && othersGoOn;
}

} // namespace

int main(int argc, char *argv[])
{
    // Whole lines go out at once, even into a pipe, so progress can be followed during the long
    // waits.
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    const QApplication application(argc, argv);
    const bool isQuick = QCoreApplication::arguments().contains(QStringLiteral("quick"));
    KvoEngine::CoreEngine::instance()->signIn({Teacher, "Clara", {}});
    bool isGood = benchWatchers();

    CloudServer cloud;
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = Page;
    cloud.setAnswers(QStringLiteral("page"), {page});
    for (const bool isStream : {true, false}) {
        tellOf("A class of %d", Students + 1);
        Lesson lesson(cloud, isStream);
        // Read before the page opens, as the load that benchStillPage subtracts from that of a
        // watching student.
        const double studentBefore = loadOf(*lesson.students().front());
        lesson.open("");
        const char *name = isStream ? "A page as a stream" : "A page in cells";
        // The &= runs every bench even after one has failed, where && would skip the rest.
        isGood &= benchStillPage(lesson, name, studentBefore);
        isGood &= benchDelays(lesson, name, isStream ? 0 : 200);
        if (isStream)
            isGood &= benchHanging(lesson, isQuick ? 1000 : HangsMs);
    }
    return isGood ? 0 : 1;
}
