#pragma once

#include "boardedit.h"

#include <QColor>
#include <QJsonObject>
#include <QSize>

class QIODevice;

// A board as it is kept in a file (".edb"):
//
//     signature, 8 bytes, the last is the version of the form
//     length of the table, CRC-32 of the table
//     the table: kind, length and CRC-32 of each part
//     the parts in this order, and nothing behind them
//
// Numbers take 4 bytes, the lowest first. Part 1 is a JSON object: "width" and "height" of a page, "pages",
// "angle", "background", and "color" where the board has one of its own. Part 2 holds the edits that make the
// board, as they travel, each behind its length. Each further part, of kind 3, is the file of a picture; the
// edits count them from 0.
struct EdbFile
{
    static const QByteArray Signature;

    QSize page; // logical units
    int pages = 1; // one below the other
    int angle = 0; // of the picture below, clockwise: 0, 90, 180 or 270
    QJsonObject background; // describes that picture: "url", "fileId", "angle"
    QColor color; // of the ground
    QVector<BoardEdit> edits;

    bool write(QIODevice &file) const;
    // Nothing comes back for a file that is cut, damaged, of a later version, or holds too much or what isn't
    // known here.
    static std::optional<EdbFile> read(QIODevice &file);

    QByteArray toBytes() const;
    static std::optional<EdbFile> fromBytes(const QByteArray &bytes);

    bool hasPictures() const;
};
