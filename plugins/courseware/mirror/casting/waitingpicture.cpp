/*
 * Dims the given area and draws a logo with a wrapped text below it, both placed by their measured
 * heights.
 */
#include "waitingpicture.h"

#include "common/textid.h"

#include <QPainter>
#include <QSvgRenderer>

namespace {

constexpr int FontSize = 16;
constexpr int Gap = 40; // between the logo and the foot of the text

} // namespace

void paintWaitingPicture(QPainter &painter, const QRect &area)
{
    // Half transparent, so what was painted before shines through.
    painter.fillRect(area, QColor(28, 30, 38, 128));
    QFont font = painter.font();
    font.setPixelSize(FontSize);
    painter.setFont(font);

    QSvgRenderer logo(QStringLiteral(":/images/logo.svg"));
    const QSizeF size = logo.defaultSize();
    const QPointF corner((area.width() - size.width()) / 2.0,
        (area.height() - size.height() - Gap - painter.fontMetrics().height()) / 2.0);
    logo.render(&painter, QRectF(corner, size));

    // The baseline of the first line lies Gap below the logo. drawText with AlignTop wants the top
    // of the line, so the ascent is taken off: a logo ending at 420 and an ascent of 15 give 445,
    // with the baseline at 460.
    const int textTop = int(corner.y() + size.height()) + Gap - painter.fontMetrics().ascent();
    painter.setPen(QColor(216, 216, 216));
    painter.drawText(area.adjusted(0, textTop, 0, 0), Qt::AlignHCenter | Qt::AlignTop | Qt::TextWordWrap,
        trId("ID_screenmirrorrec_TeacherPreparingToMirror"));
}
