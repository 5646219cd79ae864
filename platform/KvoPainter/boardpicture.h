#pragma once

#include <QByteArray>
#include <QImage>
#include <QSize>

#include <map>
#include <memory>

class BoardPicture;
using BoardPicturePointer = std::shared_ptr<const BoardPicture>;

// Pictures decoded for painting, each at the size at which it shows.
using DecodedPictures = std::map<BoardPicturePointer, QImage>;

// A picture on a board: its file, byte for byte. Never changes, so boards, snapshots and threads share it.
class BoardPicture final
{
public:
    // Null for bytes that hold no picture, or a monstrous one.
    static BoardPicturePointer fromBytes(const QByteArray &bytes);
    static BoardPicturePointer fromFile(const QString &path);
    static BoardPicturePointer fromImage(const QImage &image);

    const QByteArray &bytes() const { return m_bytes; }
    quint32 checksum() const { return m_checksum; }
    QSize size() const { return m_size; } // upright, as its camera was held

    QImage decoded(const QSize &size) const; // upright; of its own size at most
    // One of that size; null when its file would be no smaller.
    BoardPicturePointer reduced(const QSize &size) const;

private:
    BoardPicture() = default;

    QByteArray m_bytes;
    quint32 m_checksum = 0;
    QSize m_size;
};
