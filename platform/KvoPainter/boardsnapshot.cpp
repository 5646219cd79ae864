#include "boardsnapshot.h"

#include "boarddocument.h"
#include "boardpainting.h"
#include "edbfile.h"

#include <KvoBase/wholefile.h>

#include <QBuffer>
#include <QFileInfo>
#include <QImageWriter>
#include <QPainter>
#include <QTransform>

namespace {

constexpr int Quality = 92; // of formats that lose some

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

    if (image.depth() != 32)
        image = image.convertToFormat(
            image.hasAlphaChannel() ? QImage::Format_ARGB32_Premultiplied : QImage::Format_RGB32);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(double(image.width()) / board.page.width(), double(image.height()) / board.page.height());
    for (const auto &[id, item] : board.items) {
        if (!item.hidden)
            paintItem(painter, item, item.bounds);
    }
    return image;
}

} // namespace

bool BoardSnapshot::exportImage(const QString &path) const
{
    const QImage image = paint(*this);
    QByteArray bytes;
    QBuffer buffer(&bytes);
    QImageWriter writer(&buffer, QFileInfo(path).suffix().toLatin1().toLower());
    writer.setQuality(Quality);
    return !image.isNull() && writer.write(image) && WholeFile::write(path, bytes);
}

bool BoardSnapshot::saveBoardFile(const QString &path, int) const
{
    EdbFile board;
    board.page = page;
    board.pages = pages;
    board.angle = angle;
    board.background = background;
    board.edits = editsThatMake(items);

    return WholeFile::write(path, board.toBytes());
}

bool BoardSnapshot::savePng(const QString &path, const QColor &background) const
{
    const QImage image = toImage(background, page.width());
    QByteArray bytes;
    QBuffer buffer(&bytes);
    return !image.isNull() && image.save(&buffer, "PNG") && WholeFile::write(path, bytes);
}

bool BoardSnapshot::savePdf(const QString &, const QColor &) const
{
    qWarning("The board can't do this yet: savePdf");
    return false;
}

QImage BoardSnapshot::toImage(const QColor &background, int width) const
{
    const double scale = double(width) / page.width();
    QImage image(width, qRound(pages * page.height() * scale), QImage::Format_RGB32);
    if (image.isNull())
        return image;
    image.fill(background);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.scale(scale, scale);
    for (const auto &[id, item] : items) {
        if (!item.hidden)
            paintItem(painter, item, item.bounds);
    }
    return image;
}
