// How long a window takes to follow another member's hand.
// Run it in a release build: scripts/with-display build/release/bin/bench_sync

#include <sharingwidgetmgr/classroom.h>
#include <support/testsharewidget.h>
#include <support/twomembers.h>

#include <QApplication>
#include <QPropertyAnimation>

#include <cstdio>

namespace {

constexpr int Rounds = 400;
const QString Window = QStringLiteral("window");

// Consecutive numbers never share an x: 0 gives (100, 200), 1 gives (400, 300), 2 gives (100,
// 400). Bare messages take the even numbers and the leader's moves the odd ones, so the window
// changes its place between one and the next.
QRect place(int round)
{
    return {100 + round % 2 * 300, 200 + round % 3 * 100, 400, 300};
}

// Says so whenever a window is drawn at its new place: because another member moved his, or because a bare
// message asked for the same widget calls.
int follow(const QString &room)
{
    Classroom classroom(QSize(1280, 900), memberOf(room, false));
    Model *model = Model::getInstance();
    SharingWidget *moved = nullptr;
    // Sockets are left out, so that no further message is read between the drawing and the answer.
    const auto replyDrawn = [] {
        QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers); // draws
        reply();
    };
    QObject::connect(
        model, &Model::pptSharingInform, qApp, [&](const QByteArray &data, qulonglong, const QString &id) {
            // Bare messages move the window heard of last, which is also the one that the leader
            // moves: he opens it last.
            moved = classroom.manager->getSharingWidget(id);
            if (data.isEmpty())
                QCoreApplication::quit();
            else
                moved->geometryAnimation()->setDuration(0);
            replyDrawn();
        });
    // The follower counts the bare messages itself. The leader sends one in each round, so both
    // arrive at the same number.
    const auto bare = onBare([&, round = 0](const QString &) mutable {
        moved->setArea(place(2 * round++));
        classroom.manager->moveSharingWidget(moved, true);
        replyDrawn();
    });
    // Answers the first waitForReply() in measure(), which opens no window before.
    reply();
    return QApplication::exec();
}

// Milliseconds until the other member has drawn the window at its new place.
double measure(int windowCount, bool &good)
{
    const QString room
        = QStringLiteral("bench %1 %2").arg(QCoreApplication::applicationPid()).arg(windowCount);
    Classroom classroom(QSize(1280, 900), memberOf(room, true));
    // Declared after the classroom and so destroyed before it: the wait for the other process to
    // end happens while the leader's classroom still exists.
    Follower follower({room});
    follower.waitForReply();

    TestShareWidget *window = nullptr;
    for (int i = 0; i < windowCount; ++i) {
        window
            = TestShareWidget::open(classroom.manager, Window + QString::number(i), QStringLiteral("a.pdf"));
        // Each opening is answered too. An answer left over would end the first timed wait too
        // early.
        follower.waitForReply();
    }

    const QByteArray status = window->saveStatusToByteArray(MOLE::Palette);
    std::vector<double> bare, followed;
    for (int round = 0; round < Rounds; ++round) {
        bare.push_back(milliseconds([&] {
            sendBare(status);
            follower.waitForReply();
        }));
        followed.push_back(milliseconds([&] {
            window->setArea(place(2 * round + 1));
            window->sendStatus();
            follower.waitForReply();
        }));
    }
    const QByteArray what = "one of " + QByteArray::number(windowCount) + " windows moves";
    // The divisor is a double because 4 / 3 would be 1. With &= an earlier failure stays.
    good &= compare(what, median(followed), median(bare), 4 / 3.0);

    // The follower runs until its window is closed, and the destructor of Follower waits for that
    // end.
    window->sendClosed();
    return median(followed);
}

} // namespace

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    TestShareWidget::enterKind();
    const QStringList arguments = QCoreApplication::arguments();
    if (arguments.value(1) == QLatin1String("--follow"))
        return follow(arguments.value(2));

    hideLog();
    bool good = true;
    const double alone = measure(1, good);
    const double crowded = measure(50, good);
    good &= printResult(
        crowded < 2 * alone, "50 windows cost %.2f times as much as one; at most twice", crowded / alone);
    return good ? 0 : 1;
}
