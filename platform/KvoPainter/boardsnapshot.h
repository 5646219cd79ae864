#pragma once

#include "boarditem.h"

#include <QColor>
#include <QImage>
#include <QJsonObject>
#include <QSize>

#include <map>

struct EdbFile;

// A board at one moment, with the picture below it. Cheap to take, not to copy; any thread may write it to
// files.
struct BoardSnapshot
{
    QSize page; // logical units
    int angle = 0; // how far the picture is turned, clockwise
    QJsonObject background;
    QImage picture; // upright; null: none
    std::map<BoardId, BoardItem> items;
    int pages = 1; // one below the other
    QColor color; // of the ground

    // Picture and strokes, in the picture's own size and turned as it is shown. The format goes by the
    // suffix.
    bool exportImage(const QString &path) const;

    // imageMode: what becomes of pictures on the board. 0: they are kept as they came; 1: at most as large as
    // they show on a board 2560 pixels wide; 2: at most one and a half times that.
    bool saveBoardFile(const QString &path, int imageMode = 0) const;
    EdbFile toEdb(int imageMode = 0) const;

    // All pages. A picture of very many is narrower than it was asked for.
    bool savePng(const QString &path, const QColor &background) const;
    bool savePdf(const QString &path, const QColor &background) const;
    QImage toImage(const QColor &background, int width) const;
};
