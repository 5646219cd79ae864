#pragma once

#include <memory>

class QThreadPool;

// For what a window leaves to the disk, which may take a second, and a stick a minute. All of it ends before
// the application does.

// In each sort of work one step follows the other, so that of a file the last version stays.
enum class DiskWork { Settings, Uploads };
QThreadPool *diskThread(DiskWork work);

// With files that the user has chosen, which may lie anywhere: no step waits for the others.
QThreadPool *anyDiskThread();

// For one window alone, one step after the other. They go on when the window has gone.
struct LeftToDisk
{
    void operator()(QThreadPool *thread) const;
};
using OwnDiskThread = std::unique_ptr<QThreadPool, LeftToDisk>;
OwnDiskThread newDiskThread();
