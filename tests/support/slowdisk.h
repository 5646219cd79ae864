#pragma once

// While it exists, this process gets no file to the disk: what a stick does that takes its time. Half a
// minute at most.
class SlowDisk final
{
public:
    SlowDisk();
    ~SlowDisk();
};
