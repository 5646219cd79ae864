#pragma once

#include <QtGlobal>

// What a page's sender and its receivers agree on.
struct PageShare
{
    quint8 type = 16;
    quint16 subType = 1;

    // Whether the page goes as a video stream, else as the rectangles that change. The cloud may switch the
    // streams off at any time.
    bool isStream() const;
};
