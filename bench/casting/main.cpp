// How long a change on a casting device takes to a student's screen, in a class of five.
// Run it in a release build: scripts/with-display build/release/bin/bench_casting

#include <casting/castingscreen.h>
#include <support/colourdelays.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>

#include <QApplication>
#include <QDateTime>

namespace {

// Each change is looked up once for every student, so 60 rounds and 4 students give 240 delays to
// judge.
constexpr int Rounds = 60;
constexpr int Students = 4;
constexpr int MedianMs = 150;
constexpr int SlowestMs = 250; // of 95 in a hundred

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
    // Every student gets up to 20 seconds until the mirror window is there and a colour has been
    // seen in it; else the run ends with 1.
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

    std::vector<ColourChange> changes;
    for (int round = 0; round < Rounds; ++round) {
        // 37 and 70 share no divisor, so the 60 rounds get 60 different pauses between 300 and 369
        // ms: round 1 waits 337, round 2 waits 304.
        QTest::qWait(300 + round * 37 % 70); // at any moment between two pictures
        const QColor colour = ColourChange::colourOf(round);
        // The time is noted before painting, so the device's own work counts into the delay.
        changes.push_back({colour, double(QDateTime::currentMSecsSinceEpoch())});
        device.paint(colour, colour);
    }
    // The last change needs time to reach the students before their times are asked for.
    QTest::qWait(1000);

    std::vector<double> delays;
    for (const auto &student : students) {
        const QJsonArray times = student->ask("castingTimes").toArray();
        for (const ColourChange &change : changes)
            delays.push_back(delayOf(change, times));
    }
    const bool isGood
        = reportDelays("From a casting device to a student's screen", delays, MedianMs, SlowestMs);
    return isGood ? 0 : 1;
}
