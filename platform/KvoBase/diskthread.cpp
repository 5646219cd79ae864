/*
 * Spreads disk work over shared thread pools: one thread each for settings and uploads keeps their
 * steps in order, while forFiles runs up to 16 steps at once. The pools are made on first use and
 * waited for when the application object ends.
 */
#include "diskthread.h"

#include <QCoreApplication>
#include <QThreadPool>

namespace {

struct Threads
{
    QThreadPool forFiles, forUploads, forSettings;
};

Threads &threads()
{
    static Threads *const all = [] {
        auto *made = new Threads;
        made->forFiles.setMaxThreadCount(16);
        made->forUploads.setMaxThreadCount(1);
        made->forSettings.setMaxThreadCount(1);
        qAddPostRoutine([] {
            for (QThreadPool *each : {&threads().forFiles, &threads().forUploads, &threads().forSettings})
                each->waitForDone();
        });
        return made;
    }();
    return *all;
}

} // namespace

QThreadPool *diskThread(DiskWork work)
{
    return work == DiskWork::Settings ? &threads().forSettings : &threads().forUploads;
}

QThreadPool *anyDiskThread()
{
    return &threads().forFiles;
}

void LeftToDisk::operator()(QThreadPool *thread) const
{
    // Deleting a pool blocks until its steps are done, so that wait is moved off the window's
    // thread; the wait for forFiles at the end covers it.
    anyDiskThread()->start([thread] { delete thread; }); // which waits for its last step
}

OwnDiskThread newDiskThread()
{
    OwnDiskThread thread(new QThreadPool);
    thread->setMaxThreadCount(1);
    return thread;
}
