#pragma once

class QThreadPool;

// For what a window leaves to the disk, which may take a second. One step follows the other, so that of a
// file the last version stays. Ends before the application does.
QThreadPool *diskThread();
