#include "quitsignals.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <sys/eventfd.h>

namespace {

// All that a signal handler can reach.
int s_event = -1;
volatile std::sig_atomic_t s_isUsersWish = 0;

void onSignal(int signal)
{
    s_isUsersWish = signal != SIGTERM;
    eventfd_write(s_event, 1);
}

// SIGINT and SIGTERM once.
void listen()
{
    struct sigaction action = {};
    action.sa_handler = onSignal;
    action.sa_flags = SA_RESTART;
    struct sigaction before = {};
    sigaction(SIGHUP, nullptr, &before);
    if (before.sa_handler != SIG_IGN) // else it was started to outlive the terminal
        sigaction(SIGHUP, &action, nullptr); // which may tell of its end twice
    action.sa_flags |= SA_RESETHAND;
    sigaction(SIGINT, &action, nullptr);
    sigaction(SIGTERM, &action, nullptr);
}

} // namespace

void catchQuitSignals()
{
    s_event = eventfd(0, EFD_CLOEXEC);
    if (s_event >= 0)
        listen();
}

void onQuitSignal(const std::function<bool(bool isUsersWish)> &close)
{
    auto *notifier = new QSocketNotifier(s_event, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, [close] {
        eventfd_t count;
        eventfd_read(s_event, &count);
        if (close(s_isUsersWish))
            listen();
    });
}
