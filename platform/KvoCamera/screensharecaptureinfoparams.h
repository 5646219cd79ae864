#pragma once

#include <QList>
#include <QPointer>
#include <QRect>
#include <QWidget>

// What a live screen shows, as the client tells it. Nothing here reads it: pictures are given to the screen.
struct ScreenShareCaptureInfoParams
{
    struct Source
    {
        int kind = 0; // 2: a widget
        QPointer<QWidget> widget;
        int rate = 15; // pictures a second, at most
    };

    QRect area;
    Source source;
    QList<quint64> excludedWindows;
    quint64 userId = 0;
    bool isCursorShown = true;
    bool isHardwareUsed = false;
    bool isLocal = false;
};
