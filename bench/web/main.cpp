// How long a click on a shared page takes to a student's screen, and what a page costs on which nothing
// moves. Run it in a release build: scripts/with-display build/release/bin/bench_web

#include <web/page.h>

#include <cloud/cloudserver.h>

#include <QApplication>
#include <QDateTime>
#include <QFile>
#include <QTest>

#include <algorithm>
#include <cstdio>
#include <unistd.h>

namespace {

constexpr int Rounds = 100;
constexpr int MedianMs = 150;
constexpr int StillSeconds = 10;
constexpr double StillPercent = 2; // of a core, teacher and student with their browsers

// Each press gives it another colour.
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

    student.ask("colourTimes", {{"at", middle}});
    QVector<qint64> presses;
    for (int round = 0; round < Rounds; ++round) {
        QTest::qWait(400 + round * 37 % 70); // at any moment between two pictures
        presses.append(QDateTime::currentMSecsSinceEpoch());
        teacher.ask("click");
    }
    QTest::qWait(1000);

    const QJsonArray times = student.ask("colourTimes").toArray();
    QVector<double> delays;
    for (const qint64 press : qAsConst(presses)) {
        for (const QJsonValue &time : times) {
            const double delay = time.toArray().at(0).toDouble() - double(press);
            if (delay < 0)
                continue;
            if (delay < 400)
                delays.append(delay);
            break;
        }
    }
    std::sort(delays.begin(), delays.end());
    if (delays.size() < Rounds * 9 / 10) {
        std::printf("Only %d of %d clicks arrived in time.\n", delays.size(), Rounds);
        return 1;
    }
    const double median = delays.at(delays.size() / 2);
    const double still = withPage - withoutPage;
    const bool isGood = median <= MedianMs && still <= StillPercent;
    std::printf("From a click on the page to a student's screen: median %.0f ms, 95 of 100 within %.0f ms; "
                "at most %d.\n"
                "A page on which nothing moves: %.1f %% of a core; at most %.0f. %s\n",
        median, delays.at(delays.size() * 95 / 100), MedianMs, still, StillPercent,
        isGood ? "Holds." : "FAILS.");
    return isGood ? 0 : 1;
}
