// How long a click on a shared page takes to a student's screen, a key on a student's page that the teacher
// operates to the teacher's, and what a page costs on which nothing moves. Run it in a release build:
// scripts/with-display build/release/bin/bench_web

#include <support/colourdelays.h>
#include <support/result.h>
#include <web/page.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QApplication>
#include <QDateTime>
#include <QFile>
#include <QTest>

#include <cstdio>
#include <unistd.h>

namespace {

constexpr int Rounds = 60;
constexpr int MedianMs = 150;
constexpr int OperatedMedianMs = 200; // there and back
constexpr int SlowestMs = 250; // of 95 in a hundred
constexpr int SlowestOperatedMs = 300;
constexpr int StillSeconds = 10;
constexpr double StillPercent = 2; // of a core, teacher and student with their browsers

// Each press gives the page another of them.
const QColor Colours[] = {"#B5483A", "#2F8F5E", "#2F66DD", "#8A4FBF"};
constexpr char Clicked[] = R"(<!doctype html><h1>Page</h1><script>
    const colours = ['#B5483A', '#2F8F5E', '#2F66DD', '#8A4FBF'];
    let presses = 0;
    document.onmousedown = document.onkeydown = () => { document.documentElement.style.background = colours[presses++ % 4]; };
</script>)";

// Processor time of this program's children and theirs, in seconds.
double timeOfMembers()
{
    const QString all = QStringLiteral("/proc/%1/task/%1/children");
    QStringList pids{QString::number(getpid())};
    qint64 ticks = 0;
    for (int i = 0; i < pids.size(); ++i) {
        QFile children(all.arg(pids.at(i)));
        if (children.open(QIODevice::ReadOnly))
            pids += QString::fromLatin1(children.readAll()).split(QLatin1Char(' '), Qt::SkipEmptyParts);
        QFile stat(QStringLiteral("/proc/%1/stat").arg(pids.at(i)));
        if (i == 0 || !stat.open(QIODevice::ReadOnly))
            continue;
        const QList<QByteArray> fields = stat.readAll().split(')').last().simplified().split(' ');
        ticks += fields.value(11).toLongLong() + fields.value(12).toLongLong();
    }
    return double(ticks) / double(sysconf(_SC_CLK_TCK));
}

double loadWhileStill()
{
    const double before = timeOfMembers();
    QTest::qWait(StillSeconds * 1000);
    return (timeOfMembers() - before) * 100 / StillSeconds;
}

const QJsonArray Middle{0.5, 0.5};

// act() changes the colour of the page that watcher looks at.
template <class Act>
std::vector<double> delaysOf(Page &watcher, Act act)
{
    watcher.ask("watchedTimes");
    std::vector<ColourChange> changes;
    for (int round = 0; round < Rounds; ++round) {
        QTest::qWait(400 + round * 37 % 70); // at any moment between two pictures
        changes.push_back({Colours[round % 4], double(QDateTime::currentMSecsSinceEpoch())});
        act();
    }
    QTest::qWait(1000);

    const QJsonArray times = watcher.ask("watchedTimes").toArray();
    std::vector<double> delays;
    for (const ColourChange &change : changes)
        delays.push_back(delayOf(change, times));
    return delays;
}

bool isWhite(Page &watcher)
{
    return QTest::qWaitFor([&] { return watcher.isLike(Qt::white, Middle); }, Patience);
}

// The teacher types into the page of a student.
bool measurePractice(TestMember &teacherMember, TestMember &studentMember, const QString &url)
{
    Page teacher(teacherMember, "MultBrowser"), student(studentMember, "MultBrowser");
    teacherMember.ask("openPage", {{"url", url}, {"practice", true}});
    const bool isOpen
        = QTest::qWaitFor([&] { return teacher.isLoaded("Page"); }, Patience) && isWhite(student);
    teacher.ask("click", {{"widget", "practiceBtn"}});
    teacher.ask("click", {{"widget", "rightBtn"}});
    if (!isOpen || !isWhite(teacher)) {
        std::fputs("The teacher doesn't see the student's page.\n", stderr);
        return false;
    }
    const auto type = [&] { teacher.ask("type", {{"widget", "watchedPage"}, {"text", "x"}}); };
    return reportDelays("From the teacher's keyboard through a student's page to the teacher's screen",
        delaysOf(teacher, type), OperatedMedianMs, SlowestOperatedMs);
}

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    const CoursewareFolder folder = CoursewareFolder::sample();
    CloudServer cloud;
    cloud.setHandler(folder);
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = Clicked;
    cloud.setAnswers(QStringLiteral("page"), {page});
    TestMember teacherMember(0, cloud), studentMember(1, cloud);
    QTest::qWait(2000);
    const double withoutPage = loadWhileStill();

    Page teacher(teacherMember, "browser"), student(studentMember, "browser");
    const QString url = cloud.address() + QStringLiteral("/page");
    teacherMember.ask("openPage", {{"url", url}});
    if (!isWhite(student)) {
        std::fputs("The student doesn't see the page.\n", stderr);
        return 1;
    }
    QTest::qWait(3000);
    const double withPage = loadWhileStill();

    const bool isFast = reportDelays("From a click on the page to a student's screen",
        delaysOf(student, [&] { teacher.ask("click"); }), MedianMs, SlowestMs);
    const double still = withPage - withoutPage;
    const bool isCheap = printResult(still <= StillPercent,
        "A page on which nothing moves: %.1f %% of a core; at most %.0f", still, StillPercent);
    const bool isDirect = measurePractice(teacherMember, studentMember, url);
    return isFast && isCheap && isDirect ? 0 : 1;
}
