/*
 * Paints a board snapshot into an image, a PNG file or a PDF file. paintPage() draws one page's
 * share of the items for both ways: toImage() stacks the pages in one image, which savePng()
 * encodes, while savePdf() gives each its own sheet. Both files are built in memory before they
 * are written.
 */
#include "boardpainting.h"
#include "boardsnapshot.h"
#include "parallel.h"

#include <KvoBase/wholefile.h>

#include <QBuffer>
#include <QPageSize>
#include <QPainter>
#include <QPdfWriter>

#include <cmath>
#include <numeric>

namespace {

// What of the board lies on a page. Pictures get so many pixels in a logical unit.
void paintPage(QPainter &painter, const BoardSnapshot &board, int page, double pictureScale)
{
    painter.setRenderHints(
        QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
    const QRectF area(0, double(page) * board.page.height(), board.page.width(), board.page.height());
    for (const auto &[id, item] : board.items) {
        // An item across a page border is painted on both pages, and each shows its part.
        if (!item.bounds.intersects(area))
            continue;
        DecodedPictures pictures;
        if (item.isPicture())
            pictures[item.picture] = item.picture->decoded(pixelSize(item.bounds, pictureScale));
        paintItem(painter, item, area, pictures);
    }
}

// A file may have any number of pages.
double widest(const BoardSnapshot &board)
{
    constexpr double MostPixels = 40e6;
    // Solves width times total height = MostPixels for the width: one page of 1000 by 1600 units
    // gives 5000, four such pages 2500.
    return std::sqrt(MostPixels * board.page.width() / board.page.height() / board.pages);
}

} // namespace

QImage BoardSnapshot::toImage(const QColor &background, int width) const
{
    width = qBound(1, width, int(widest(*this)));
    const double scale = double(width) / page.width();
    // A page ends where the next begins, as both come from the same rounding: pages 400.5 pixels
    // tall start at 0, 401 and 801.
    const auto top = [&](int number) { return int(std::lround(number * scale * page.height())); };
    QImage image(width, top(pages), QImage::Format_RGB32);
    if (image.isNull())
        return image;
    image.fill(background);

    // Painters lose their way in pictures as tall as this one. So each page has its own, on the same bytes.
    uchar *const bytes = image.bits();
    std::vector<int> numbers(size_t(pages), 0);
    std::iota(numbers.begin(), numbers.end(), 0);
    doForAll(numbers, [&, stride = image.bytesPerLine()](int number) {
        // No copy: part writes into rows of image that no other page touches.
        QImage part(bytes + qptrdiff(top(number)) * stride, width, top(number + 1) - top(number), stride,
            image.format());
        QPainter painter(&part);
        // Before the scaling, so in pixels, as top() gives them.
        painter.translate(0, -top(number));
        painter.scale(scale, scale);
        paintPage(painter, *this, number, scale);
    });
    return image;
}

bool BoardSnapshot::savePng(const QString &path, const QColor &background) const
{
    // Two pixels a unit if they fit, else one, which toImage() may still reduce.
    const int fine = 2 * page.width();
    const QImage image = toImage(background, fine <= widest(*this) ? fine : page.width());
    QByteArray png;
    QBuffer buffer(&png);
    return image.save(&buffer, "PNG") && WholeFile::write(path, png);
}

bool BoardSnapshot::savePdf(const QString &path, const QColor &background) const
{
    constexpr int PictureScale = 2;
    QByteArray pdf; // the writer wouldn't tell that a disk is full
    QBuffer buffer(&pdf);
    buffer.open(QIODevice::WriteOnly);
    QPdfWriter writer(&buffer);
    writer.setPageSize(QPageSize(page, {}, QPageSize::ExactMatch)); // a point for each unit
    writer.setPageMargins({});
    QPainter painter(&writer);
    const double scale = double(writer.width()) / page.width();
    for (int number = 0; number < pages; ++number) {
        if (number > 0)
            writer.newPage();
        painter.fillRect(QRect(0, 0, writer.width(), writer.height()), background);
        // Without this, the scaling of one page would multiply that of the next.
        painter.save();
        painter.scale(scale, scale);
        painter.translate(0, -double(number) * page.height());
        paintPage(painter, *this, number, PictureScale);
        painter.restore();
    }
    // end() completes the PDF in the buffer, so it must come before the write; if it fails,
    // nothing is written.
    return painter.end() && WholeFile::write(path, pdf);
}
