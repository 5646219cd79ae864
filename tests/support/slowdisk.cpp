#include "slowdisk.h"

#include <atomic>
#include <chrono>
#include <thread>

#include <sys/syscall.h>
#include <unistd.h>

static std::atomic<bool> isSlow = false;

SlowDisk::SlowDisk()
{
    isSlow = true;
}

SlowDisk::~SlowDisk()
{
    isSlow = false;
}

// All libraries of this program call it in place of the system's.
extern "C" int fdatasync(int file)
{
    using namespace std::chrono;
    const auto end = steady_clock::now() + 30s;
    while (isSlow && steady_clock::now() < end)
        std::this_thread::sleep_for(10ms);
    return int(syscall(SYS_fdatasync, file));
}
