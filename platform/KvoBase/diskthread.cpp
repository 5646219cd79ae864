#include "diskthread.h"

#include <QCoreApplication>
#include <QThreadPool>

QThreadPool *diskThread()
{
    static QThreadPool *const thread = [] {
        auto *pool = new QThreadPool;
        pool->setMaxThreadCount(1);
        qAddPostRoutine([] { diskThread()->waitForDone(); });
        return pool;
    }();
    return thread;
}
