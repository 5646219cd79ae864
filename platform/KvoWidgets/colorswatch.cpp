/*
 * Paints a disc in the button's color, with a ring around it when it is checked or under the
 * mouse. A fully transparent color is painted as a wheel of hues.
 */
#include "colorswatch.h"

#include <QPainter>

ColorSwatch::ColorSwatch(const QColor &color, QWidget *parent)
    : QAbstractButton(parent)
    , m_color(color)
{
    setCheckable(true);
    setFocusPolicy(Qt::NoFocus);
}

void ColorSwatch::setColor(const QColor &color)
{
    m_color = color;
    update();
}

void ColorSwatch::paintEvent(QPaintEvent *)
{
    const QPointF centre = QRectF(rect()).center();
    QBrush fill = m_color;
    if (m_color.alpha() == 0) {
        QConicalGradient hues(centre, 0);
        // Seven stops for six hues: i = 3 gives 0.5, and i = 6 wraps to hue 0, so that the wheel
        // closes without a seam.
        for (int i = 0; i <= 6; ++i)
            hues.setColorAt(i / 6.0, QColor::fromHsvF(i % 6 / 6.0, 0.85, 1));
        fill = hues;
    }

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setBrush(fill);
    painter.setPen(QPen(QColor(255, 255, 255, 90), 1));
    painter.drawEllipse(centre, 8, 8);

    if (!isChecked() && !underMouse())
        return;
    painter.setBrush(Qt::NoBrush);
    painter.setPen(QPen(isChecked() ? QColor(0x30, 0xBA, 0x78) : QColor(0xA0, 0xA2, 0xAA), 2));
    painter.drawEllipse(centre, 11, 11);
}
