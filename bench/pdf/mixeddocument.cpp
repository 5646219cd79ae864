/*
 * Writes a PDF whose pages follow from their numbers alone, so each run gets the same content. For
 * each page writeMixedDocument() first sets size and orientation, then starts the page and hands
 * its rectangle to the helpers, which all draw with the one painter. The coloured strip comes
 * last, so that no drawing covers the place where a viewer's picture is checked.
 */
#include "mixeddocument.h"

#include <QImage>
#include <QPageSize>
#include <QPainter>
#include <QPainterPath>
#include <QPdfWriter>
#include <QtMath>

static void drawText(QPainter &painter, const QRect &sheet, int page)
{
    const QString sentence
        = "Page %1, line %2: the area below a curve is the limit of the sum of its strips.";
    const int step = painter.fontMetrics().lineSpacing();
    // The first line stands four line spacings down, clear of the top, and the condition leaves
    // more than one spacing below the last.
    for (int line = 0; (line + 5) * step < sheet.height(); ++line)
        painter.drawText(60, (line + 4) * step, sentence.arg(page + 1).arg(line + 1));
}

static void drawDiagram(QPainter &painter, const QRect &sheet, int page)
{
    for (int curve = 0; curve < 60; ++curve) {
        QPainterPath path(QPointF(0, sheet.height() / 2.0));
        for (int x = 0; x < sheet.width(); x += 12)
            path.lineTo(x, sheet.height() * (0.5 + 0.4 * qSin(x * (curve + 1) / 900.0 + page)));
        // The 60 curves take hues from 0 to 354, within the 359 that QColor allows.
        painter.setPen(QColor::fromHsv(curve * 6, 180, 200));
        painter.drawPath(path);
    }
}

static void drawPhotograph(QPainter &painter, const QRect &sheet, int page)
{
    QImage image(900, 600, QImage::Format_RGB32);
    for (int y = 0; y < image.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x)
            line[x] = qRgb(x * 255 / 900, int(127 + 127 * qSin((x + y * page) / 70.0)), (x * y / 500) & 255);
    }
    painter.drawImage(sheet.adjusted(80, 200, -80, -200), image);
}

QColor pageColour(int page)
{
    // Page 1 gives 163, 151, 113. From one page to the next red changes by 37 or 63, so neighbours
    // are told apart; after 100 pages the colours repeat.
    return QColor(200 - page * 37 % 100, 60 + page * 91 % 100, 60 + page * 53 % 100);
}

void writeMixedDocument(const QString &path, int pages)
{
    const QPageSize sizes[]
        = {QPageSize(QPageSize::A4), QPageSize(QPageSize::Letter), QPageSize(QPageSize::A5)};

    QPdfWriter writer(path);
    writer.setResolution(150);
    writer.setPageMargins(QMarginsF());
    // Declared after the writer, so it is destroyed first and ends its painting while the writer
    // still exists.
    QPainter painter;
    for (int page = 0; page < pages; ++page) {
        // Seven pages take the sizes 0, 1, 2, 0, 1, 2, 0. Size and orientation apply to the next
        // page begun, so they are set before begin() or newPage(). begin() starts the first page
        // itself; newPage() there would leave an empty one.
        writer.setPageSize(sizes[page % 7 % 3]);
        writer.setPageOrientation(page % 5 == 4 ? QPageLayout::Landscape : QPageLayout::Portrait);
        if (page == 0)
            painter.begin(&writer);
        else
            writer.newPage();

        const QRect sheet(0, 0, writer.width(), writer.height());
        painter.setPen(Qt::black);
        drawText(painter, sheet, page);
        if (page % 4 == 1)
            drawDiagram(painter, sheet, page);
        if (page % 4 == 2)
            drawPhotograph(painter, sheet, page);
        painter.fillRect(0, 0, sheet.width(), 30, pageColour(page));
    }
}
