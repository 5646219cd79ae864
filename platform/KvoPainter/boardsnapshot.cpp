/*
 * Writes a board at one moment to an image or a board file. For an image, paint puts the items
 * over the turned picture, or over white, and the result is encoded in memory before it goes to
 * disk. For a board file, toEdb turns the items into edits and may swap their pictures for smaller
 * ones. The snapshot itself stays unchanged.
 */
#include "boardsnapshot.h"

#include "boarddocument.h"
#include "boardpainting.h"
#include "edbfile.h"
#include "parallel.h"

#include <KvoBase/wholefile.h>

#include <QBuffer>
#include <QFileInfo>
#include <QImageWriter>
#include <QPainter>
#include <QSaveFile>
#include <QTransform>

namespace {

constexpr int UsualScreen = 2560; // pixels across, so that nobody sees a difference there
constexpr int LargeScreen = 3840;
constexpr int Quality = 92; // of formats that lose some; for PNG it would mean hardly any compression

QImage paint(const BoardSnapshot &board)
{
    QImage image = board.picture.isNull() ? QImage(board.page, QImage::Format_RGB32)
                                          : board.picture.transformed(QTransform().rotate(board.angle));
    if (image.isNull())
        return image;
    if (board.picture.isNull())
        image.fill(Qt::white);
    if (board.items.empty() || board.page.isEmpty())
        return image;

    // Pictures may come with a palette, which QPainter can't paint on, or with few bits per
    // colour.
    if (image.depth() != 32)
        image = image.convertToFormat(
            image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // Items are in logical units, the image in its own pixels: a picture 2560 wide on a page of
    // 1280 is painted at scale 2.
    painter.scale(double(image.width()) / board.page.width(), double(image.height()) / board.page.height());
    for (const auto &[id, item] : board.items)
        paintItem(painter, item, item.bounds);
    return image;
}

// To as many pixels as they have on a board of this width.
void reducePictures(EdbFile &board, int width)
{
    struct Reduced
    {
        BoardPicturePointer picture;
        QSize size;
    };
    std::map<BoardPicturePointer, Reduced> reduced;
    for (const BoardEdit &edit : qAsConst(board.edits)) {
        if (const auto *placed = std::get_if<PlacePicture>(&edit)) {
            const QRectF shown(fromBoard(placed->corner), fromBoard(placed->opposite));
            // A picture placed several times is reduced once, for the largest need on each side:
            // places of 600 x 400 and 300 x 500 pixels ask for 600 x 500.
            QSize &largest
                = reduced.emplace(placed->picture, Reduced{placed->picture, {}}).first->second.size;
            largest = largest.expandedTo(pixelSize(shown, double(width) / board.page.width()));
        }
    }

    // Each entry is worked on by itself and changes only its own value, so they can run side by
    // side; the map gains no entries meanwhile. Without a smaller version the original stays.
    doForAll(reduced, [](auto &entry) {
        if (const BoardPicturePointer smaller = entry.first->reduced(entry.second.size))
            entry.second.picture = smaller;
    });
    for (BoardEdit &edit : board.edits) {
        if (auto *placed = std::get_if<PlacePicture>(&edit))
            placed->picture = reduced.at(placed->picture).picture;
    }
}

} // namespace

bool BoardSnapshot::exportImage(const QString &path) const
{
    const QImage image = paint(*this);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    QImageWriter writer(&buffer, QFileInfo(path).suffix().toLatin1().toLower());
    if (writer.format() != "png")
        writer.setQuality(Quality);
    return !image.isNull() && writer.write(image) && WholeFile::write(path, bytes);
}

bool BoardSnapshot::saveBoardFile(const QString &path, int imageMode) const
{
    // QSaveFile leaves a file already at the path alone until the commit, which is reached only if
    // everything was written.
    QSaveFile file(path);
    return file.open(QIODevice::WriteOnly) && toEdb(imageMode).write(file) && WholeFile::commit(file);
}

EdbFile BoardSnapshot::toEdb(int imageMode) const
{
    EdbFile board;
    board.page = page;
    board.pages = pages;
    board.angle = angle;
    board.background = background;
    board.color = color;
    board.edits = editsThatMake(items);
    if (imageMode != 0)
        reducePictures(board, imageMode == 2 ? LargeScreen : UsualScreen);
    return board;
}
