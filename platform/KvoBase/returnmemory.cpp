/*
 * Calls less than three seconds apart restart one shared timer, so a burst of them ends in a
 * single malloc_trim, which runs on a pool thread and doesn't hold up the one with the timer.
 */
#include "returnmemory.h"

#include <QCoreApplication>
#include <QPointer>
#include <QThreadPool>
#include <QTimer>

#include <malloc.h>

void returnMemorySoon()
{
    constexpr int UntilAllIsFree = 3000; // ms
    static QPointer<QTimer> timer;
    if (!timer) {
        timer = new QTimer(qApp);
        timer->setSingleShot(true);
        timer->setInterval(UntilAllIsFree);
        QObject::connect(timer, &QTimer::timeout, qApp,
            [] { QThreadPool::globalInstance()->start([] { malloc_trim(0); }); });
    }
    timer->start();
}
