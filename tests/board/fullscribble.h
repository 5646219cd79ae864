#pragma once

#include <KvoPainter/boardedit.h>

#include <QRandomGenerator>
#include <QSize>

// To and fro all over an area, with as many points as go into a message of 20 kB.
inline AddPoints fullScribble(const BoardId &id, const QSize &area)
{
    constexpr int MessageBytes = 20000;
    constexpr int PointBytes = 6; // at most
    QRandomGenerator random(1);
    AddPoints edit{id, 1, {}};
    while (edit.points.size() < MessageBytes / PointBytes)
        edit.points.append(
            QPoint(random.bounded(area.width()), random.bounded(area.height())) * BoardPrecision);
    return edit;
}
