#pragma once

#include <QTemporaryFile>

// A temporary file that moves to the application's data folder when the system has no usable temporary
// folder. Made on the GUI thread.
class TemporaryFileEx final : public QTemporaryFile
{
public:
    TemporaryFileEx();

    bool open(); // in place of QTemporaryFile::open(); an open file stays the same

private:
    static void checkDefaultLocation();

    static bool s_defaultLocationUsable; // once false it stays so
};
