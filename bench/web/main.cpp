// How long a click on a shared page takes to a student's screen, and what a page costs on which nothing
// moves. Run it in a release build: scripts/with-display build/release/bin/bench_web

#include <support/colourdelays.h>
#include <web/page.h>

#include <cloud/cloudserver.h>

#include <QApplication>
#include <QDateTime>
#include <QFile>
#include <QTest>

#include <cstdio>
#include <unistd.h>

namespace {

constexpr int Rounds = 100;
constexpr int MedianMs = 150;
constexpr int SlowestMs = 250; // of 95 in a hundred
constexpr int StillSeconds = 10;
constexpr double StillPercent = 2; // of a core, teacher and student with their browsers

// Each press gives the page another of them.
const QColor Colours[] = {"#B5483A", "#2F8F5E", "#2F66DD", "#8A4FBF"};
constexpr char Clicked[] = R"(<!doctype html><h1>Page</h1><script>
    const colours = ['#B5483A', '#2F8F5E', '#2F66DD', '#8A4FBF'];
    let presses = 0;
    document.onmousedown = () => { document.documentElement.style.background = colours[presses++ % 4]; };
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

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    CloudServer cloud;
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = Clicked;
    cloud.setAnswers(QStringLiteral("page"), {page});
    TestMember teacherMember(0, cloud), studentMember(1, cloud);
    QTest::qWait(2000);
    const double withoutPage = loadWhileStill();

    Page teacher(teacherMember, "browser"), student(studentMember, "browser");
    teacherMember.ask("openPage", {{"url", cloud.address() + QStringLiteral("/page")}});
    const QJsonArray middle{0.5, 0.5};
    if (!QTest::qWaitFor([&] { return student.isLike(Qt::white, middle); }, Patience)) {
        std::fputs("The student doesn't see the page.\n", stderr);
        return 1;
    }
    QTest::qWait(3000);
    const double withPage = loadWhileStill();

    student.ask("watchedTimes");
    std::vector<ColourChange> presses;
    for (int round = 0; round < Rounds; ++round) {
        QTest::qWait(400 + round * 37 % 70); // at any moment between two pictures
        presses.push_back({Colours[round % 4], double(QDateTime::currentMSecsSinceEpoch())});
        teacher.ask("click");
    }
    QTest::qWait(1000);

    const QJsonArray times = student.ask("watchedTimes").toArray();
    std::vector<double> delays;
    for (const ColourChange &press : presses)
        delays.push_back(delayOf(press, times));
    const bool isFast
        = reportDelays("From a click on the page to a student's screen", delays, MedianMs, SlowestMs);
    const double still = withPage - withoutPage;
    const bool isCheap = still <= StillPercent;
    std::printf("A page on which nothing moves: %.1f %% of a core; at most %.0f: %s\n", still, StillPercent,
        isCheap ? "holds" : "FAILS");
    return isFast && isCheap ? 0 : 1;
}
