#pragma once

#include <QFileDevice>

// What the user reads when a file can't be written.
QString writeErrorText(QFileDevice::FileError error);
