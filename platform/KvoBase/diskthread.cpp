#include "diskthread.h"

#include <QCoreApplication>
#include <QThreadPool>

QThreadPool *diskThread(DiskWork work)
{
    static QThreadPool *const threads = [] {
        auto *pools = new QThreadPool[2];
        for (const DiskWork each : {DiskWork::Settings, DiskWork::Uploads})
            pools[int(each)].setMaxThreadCount(1);
        qAddPostRoutine([] {
            for (const DiskWork each : {DiskWork::Settings, DiskWork::Uploads})
                diskThread(each)->waitForDone();
        });
        return pools;
    }();
    return &threads[int(work)];
}
