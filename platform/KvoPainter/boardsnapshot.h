#pragma once

#include "boarditem.h"

#include <QImage>
#include <QJsonObject>
#include <QSize>

#include <map>

// A board at one moment, with the picture below it. Cheap to take; any thread may write it to files.
struct BoardSnapshot
{
    QSize page; // logical units
    int angle = 0; // how far the picture is turned, clockwise
    QJsonObject background;
    QImage picture; // upright; null: a white page
    std::map<BoardId, BoardItem> items;

    // Picture and strokes, in the picture's own size and turned as it is shown. The format goes by the
    // suffix.
    bool exportImage(const QString &path) const;
    bool saveBoardFile(const QString &path) const;
};
