#pragma once

#include <QThreadPool>

// Lets go of a photo, or of a large file's bytes: for the window's own thread that takes as long as a frame.
template <class Value>
void freeInBackground(Value value)
{
    QThreadPool::globalInstance()->start([value = std::move(value)] { Q_UNUSED(value) });
}
