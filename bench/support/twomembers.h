#pragma once

#include "result.h"

#include <KvoServerProxy/signallistener.h>
#include <LinkEngine/classroomsession.h>
#include <LinkEngine/model.h>

#include <sharingwidgetmgr/sharingwidgetmgr.h>

#include <shell/client.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QProcess>
#include <QTemporaryFile>

#include <cstdio>
#include <vector>

// For benchmarks that measure from one member's hand to another member's window.

ClassroomSession memberOf(const QString &room, bool leads);
void useCloud(const QString &address);

// Keeps the log out of the results, but for what ends the program.
void hideLog();

// The main function of a benchmark of two members: the one who leads measures; the other one, started by a
// Follower, is told the room and the address of the cloud.
template <class Application = QApplication>
int runTwoMembers(int argc, char *argv[], int (*follow)(const QString &room, const QString &cloud),
    int (*lead)(const QString &room))
{
    Client::prepareApplication();
    Application application(argc, argv);
    std::setvbuf(stdout, nullptr, _IOLBF, 0);
    hideLog();
    const QStringList arguments = QCoreApplication::arguments();
    return arguments.value(1) == QLatin1String("--follow")
        ? follow(arguments.value(2), arguments.value(3))
        : lead(QStringLiteral("bench %1").arg(QCoreApplication::applicationPid()));
}

void wait(int ms);

template <class Step>
double milliseconds(Step step)
{
    QElapsedTimer timer;
    timer.start();
    step();
    return double(timer.nsecsElapsed()) / 1e6;
}

// The member who follows is this program again, started with "--follow" and what it has to know.
class Follower final
{
public:
    explicit Follower(const QStringList &arguments);
    ~Follower(); // waits until it has ended

    void waitForReply(); // not for ever: ends the program with the member's last words

private:
    [[noreturn]] void giveUp(const char *reason);

    QEventLoop m_waiting;
    const SignalListener<MoleAntMoveItem> m_replies;
    QTemporaryFile m_errors;
    QProcess m_process;
};

// A message that no window gets, and the follower's answer to whatever was measured.
void sendBare(const QByteArray &data);
SignalListener<MoleAntMoveItem> onBare(std::function<void(const QString &data)> callback);
void reply();

// In the follower: calls back with the first window that the leader opens, and ends the program when he
// closes it.
template <class Window, class Found>
void followWindow(SharingWidgetMgr *manager, Found found)
{
    QObject::connect(Model::getInstance(), &Model::pptSharingInform, qApp,
        [manager, found, known = false](const QByteArray &data, qulonglong, const QString &id) mutable {
            if (data.isEmpty()) {
                QCoreApplication::quit();
                return;
            }
            auto *window = qobject_cast<Window *>(manager->getSharingWidget(id));
            if (known || !window)
                return;
            known = true;
            found(window);
        });
}
