#include "quitsignals.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <sys/eventfd.h>

namespace {

int s_event = -1; // all that a signal handler can reach

void onSignal(int)
{
    eventfd_write(s_event, 1);
}

} // namespace

void quitOnSignals()
{
    s_event = eventfd(0, EFD_CLOEXEC);
    if (s_event < 0)
        return;
    auto *notifier = new QSocketNotifier(s_event, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, &QCoreApplication::quit);

    struct sigaction action = {};
    action.sa_handler = onSignal;
    action.sa_flags = SA_RESTART | SA_RESETHAND;
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
}
