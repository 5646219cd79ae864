#pragma once

class QThreadPool;

// For what a window leaves to the disk, which may take a second, and a stick a minute. In each sort of work
// one step follows the other, so that of a file the last version stays. Ends before the application does.
enum class DiskWork { Settings, Uploads };
QThreadPool *diskThread(DiskWork work);
