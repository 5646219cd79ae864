// How long a change on a casting device takes to a student's screen, in a class of five.
// Run it in a release build: scripts/with-display build/release/bin/bench_casting

#include <casting/castingscreen.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QApplication>
#include <QDateTime>

#include <algorithm>
#include <cstdio>

namespace {

constexpr int Rounds = 100;
constexpr int Students = 4;
constexpr int MedianMs = 150;
constexpr int SlowestMs = 250; // of 95 in a hundred

QColor colourOf(int round)
{
    return QColor((round * 2 + 40) % 256, 255 - round * 2, 128);
}

int distance(const QColor &a, const QColor &b)
{
    return qAbs(a.red() - b.red()) + qAbs(a.green() - b.green()) + qAbs(a.blue() - b.blue());
}

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    CloudServer cloud;
    TestMember teacher(0, cloud);
    std::vector<std::unique_ptr<TestMember>> students;
    for (int seat = 1; seat <= Students; ++seat)
        students.push_back(std::make_unique<TestMember>(seat, cloud));

    teacher.ask("openCasting");
    const QString code = teacher.ask("castingCode").toString();
    CastingScreen device("Device", Qt::white);
    if (!device.cast(code)) {
        std::fputs("The class doesn't take the device.\n", stderr);
        return 1;
    }
    for (const auto &student : students) {
        const bool sees = QTest::qWaitFor(
            [&] {
                return !student->window("KvoScreenMirror").isEmpty()
                    && !student->ask("casting").toObject().value("colour").toString().isEmpty();
            },
            20000);
        if (!sees)
            return 1;
        student->ask("castingTimes");
    }

    std::vector<double> sent;
    for (int round = 0; round < Rounds; ++round) {
        QTest::qWait(300 + round * 37 % 70); // at any moment between two pictures
        sent.push_back(double(QDateTime::currentMSecsSinceEpoch()));
        device.paint(colourOf(round), colourOf(round));
    }
    QTest::qWait(1000);

    std::vector<double> delays;
    for (const auto &student : students) {
        const QJsonObject times = student->ask("castingTimes").toObject();
        for (int round = 0; round < Rounds; ++round) {
            double first = 0;
            for (auto time = times.begin(); time != times.end(); ++time) {
                const bool isIt = distance(QColor(time.key()), colourOf(round)) <= 3
                    && time.value().toDouble() >= sent[size_t(round)];
                if (isIt && (first == 0 || time.value().toDouble() < first))
                    first = time.value().toDouble();
            }
            if (first > 0)
                delays.push_back(first - sent[size_t(round)]);
        }
    }
    std::sort(delays.begin(), delays.end());
    if (delays.size() < size_t(Rounds * Students * 9 / 10)) {
        std::printf("Only %zu of %d changes arrived.\n", delays.size(), Rounds * Students);
        return 1;
    }
    const double median = delays[delays.size() / 2], slow = delays[delays.size() * 95 / 100];
    const bool isGood = median <= MedianMs && slow <= SlowestMs;
    std::printf("From a casting device to a student's screen: median %.0f ms, 95 of 100 within %.0f ms; "
                "at most %d and %d: %s\n",
        median, slow, MedianMs, SlowestMs, isGood ? "holds" : "FAILS");
    return isGood ? 0 : 1;
}
