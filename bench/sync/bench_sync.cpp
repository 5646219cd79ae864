// How long a window takes to follow another member's hand.
// Run it in a release build: scripts/with-display build/release/bin/bench_sync

#include <sharingwidgetmgr/classroom.h>
#include <support/testsharewidget.h>

#include <KvoServerProxy/signallistener.h>
#include <mole/molename.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QProcess>
#include <QPropertyAnimation>

#include <algorithm>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr int Rounds = 400;
const QString Window = QStringLiteral("window");
const QString Bare = MOLE::antCaveName(QStringLiteral("bare")); // a message that no window gets
const QString Reply = MOLE::antCaveName(QStringLiteral("reply"));

ClassroomSession memberOf(const QString &room, bool leads)
{
    ClassroomSession session;
    session.room = room;
    session.userId = leads ? 7 : 8;
    session.role = leads ? ClassroomSession::Teacher : ClassroomSession::Student;
    return session;
}

QRect place(int round)
{
    return {100 + round % 2 * 300, 200 + round % 3 * 100, 400, 300};
}

double median(std::vector<double> times)
{
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    return times[times.size() / 2];
}

template <class Step>
double milliseconds(Step step)
{
    QElapsedTimer timer;
    timer.start();
    step();
    return timer.nsecsElapsed() / 1e6;
}

// Says so whenever a window is drawn at its new place: because another member moved his, or because a bare
// message asked for the same widget calls.
int follow(const QString &room)
{
    Classroom classroom(QSize(1280, 900), memberOf(room, false));
    Model *model = Model::getInstance();
    SharingWidget *moved = nullptr;
    const auto reply = [model] {
        QCoreApplication::processEvents(QEventLoop::ExcludeSocketNotifiers); // draws
        model->requestAntMove(Reply, "x");
    };
    QObject::connect(
        model, &Model::pptSharingInform, qApp, [&](const QByteArray &data, qulonglong, const QString &id) {
            moved = classroom.manager->getSharingWidget(id);
            if (data.isEmpty())
                QCoreApplication::quit();
            else
                moved->geometryAnimation()->setDuration(0);
            reply();
        });
    const SignalListener<MoleAntMoveItem> bare(
        [&, round = 0](const std::shared_ptr<MoleAntMoveItem> &item) mutable {
            if (item->getBody()->name != Bare.toStdString())
                return;
            moved->setArea(place(2 * round++));
            classroom.manager->moveSharingWidget(moved, true);
            reply();
        },
        qApp);
    return QApplication::exec();
}

// Milliseconds until the other member has drawn the window at its new place.
double measure(int windowCount, const QString &program, bool &good)
{
    const QString room
        = QStringLiteral("bench %1 %2").arg(QCoreApplication::applicationPid()).arg(windowCount);
    Classroom classroom(QSize(1280, 900), memberOf(room, true));
    Model *model = Model::getInstance();

    QEventLoop waiting;
    const SignalListener<MoleAntMoveItem> replies(
        [&waiting](const std::shared_ptr<MoleAntMoveItem> &item) {
            if (item->getBody()->name == Reply.toStdString())
                waiting.quit();
        },
        qApp);
    QProcess follower;
    follower.setStandardErrorFile(QProcess::nullDevice());
    QObject::connect(&follower, &QProcess::errorOccurred, [] {
        std::fputs("The member that follows has gone.\n", stderr);
        std::exit(1);
    });
    follower.start(program, {QStringLiteral("--follow"), room});
    QObject::connect(model, &Model::onlineStateChanged, &waiting, &QEventLoop::quit);
    waiting.exec();

    TestShareWidget *window = nullptr;
    for (int i = 0; i < windowCount; ++i) {
        window
            = TestShareWidget::open(classroom.manager, Window + QString::number(i), QStringLiteral("a.pdf"));
        waiting.exec();
    }

    const QByteArray status = window->saveStatusToByteArray(MOLE::Palette);
    std::vector<double> bare, followed;
    for (int round = 0; round < Rounds; ++round) {
        bare.push_back(milliseconds([&] {
            model->requestAntMove(Bare, status);
            waiting.exec();
        }));
        followed.push_back(milliseconds([&] {
            window->setArea(place(2 * round + 1));
            window->sendStatus();
            waiting.exec();
        }));
    }
    const double ratio = median(followed) / median(bare);
    std::printf("%2d windows: %.3f ms; the widget calls on a bare message: %.3f ms; ratio %.2f; "
                "at most a third on top: %s\n",
        windowCount, median(followed), median(bare), ratio, ratio < 4 / 3.0 ? "holds" : "FAILS");

    window->sendSharingInfo(MOLE::Palette, false, true, false);
    follower.waitForFinished();
    good &= ratio < 4 / 3.0;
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

    qInstallMessageHandler([](QtMsgType, const QMessageLogContext &, const QString &) {});
    bool good = true;
    const double alone = measure(1, arguments.first(), good);
    const double crowded = measure(50, arguments.first(), good);
    const bool bearsMany = crowded < 2 * alone;
    std::printf("50 windows cost %.2f times as much as one; at most twice: %s\n", crowded / alone,
        bearsMany ? "holds" : "FAILS");
    good &= bearsMany;
    return good ? 0 : 1;
}
