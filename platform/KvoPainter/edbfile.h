#pragma once

#include "boardedit.h"

#include <QJsonObject>
#include <QSize>

// A board as it is kept in a file (".edb"):
//
//     signature, 8 bytes, the last is the version of the form
//     length of the table, CRC-32 of the table
//     the table: kind, length and CRC-32 of each part
//     the parts in this order, and nothing behind them
//
// Numbers take 4 bytes, the lowest first. Part 1 is a JSON object: "width" and "height" of a page, "pages",
// "angle", "background". Part 2 holds the edits that make the board, as they travel, each behind its length.
struct EdbFile
{
    QSize page; // logical units
    int pages = 1; // one below the other
    int angle = 0; // of the picture below, clockwise: 0, 90, 180 or 270
    QJsonObject background; // describes that picture: "url", "fileId", "angle"
    QVector<BoardEdit> edits;

    QByteArray toBytes() const;
    // Nothing comes back for a file that is cut, damaged, of a later version or holds what isn't known here.
    static std::optional<EdbFile> fromBytes(const QByteArray &bytes);
};
