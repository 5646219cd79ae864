/*
 * Lets the user pick a color as hue, saturation and value, which are the only record of the
 * choice. A press decides which part is held, follow() turns mouse positions into values until the
 * release, and the release emits the result. The field's image depends on the hue alone, so it is
 * cached and dropped when the hue may have changed; paintEvent() then makes it anew.
 */
#include "kvocolorpickerwidget.h"

#include <QMouseEvent>

namespace {

constexpr int FieldSize = 160;
constexpr int BarWidth = 16;
constexpr int Gap = 10;

// Divides by length - 1 so that the last pixel gives exactly 1: in 160 pixels, offset 159 is 1.
// Places outside are clamped, so a drag may leave the part.
double partOf(int place, int begin, int length)
{
    return qBound(0.0, double(place - begin) / (length - 1), 1.0);
}

} // namespace

KvoColorPickerWidget::KvoColorPickerWidget(QWidget *parent)
    : ToolPopup(parent)
{
    const QMargins margins = contentsMargins();
    setFixedSize(margins.left() + FieldSize + Gap + BarWidth + margins.right(),
        margins.top() + FieldSize + margins.bottom());
}

QRect KvoColorPickerWidget::field() const
{
    return {contentsRect().topLeft(), QSize(FieldSize, FieldSize)};
}

QRect KvoColorPickerWidget::bar() const
{
    // QRect::right() is the last column inside, hence the + 1.
    return {field().right() + 1 + Gap, field().top(), BarWidth, FieldSize};
}

void KvoColorPickerWidget::setCurrentSeleteColor(const QColor &color)
{
    const QColor hsv = color.toHsv();
    // Qt reports -1 for greys. The old hue stays, so the field doesn't jump to another color.
    if (hsv.hsvHueF() >= 0) // grey has none
        m_hue = hsv.hsvHueF();
    m_saturation = hsv.hsvSaturationF();
    m_value = hsv.valueF();
    m_field = QImage();
    update();
}

void KvoColorPickerWidget::paintEvent(QPaintEvent *event)
{
    ToolPopup::paintEvent(event);

    if (m_field.isNull()) {
        m_field = QImage(FieldSize, FieldSize, QImage::Format_RGB32);
        for (int y = 0; y < FieldSize; ++y) {
            auto *line = reinterpret_cast<QRgb *>(m_field.scanLine(y));
            for (int x = 0; x < FieldSize; ++x)
                line[x] = QColor::fromHsvF(m_hue, x / (FieldSize - 1.0), 1 - y / (FieldSize - 1.0)).rgb();
        }
    }

    QPainter painter(this);
    painter.drawImage(field(), m_field);
    QLinearGradient hues(bar().topLeft(), bar().bottomLeft());
    // Seven stops for six hues: i % 6 makes the last one red again, like the first.
    for (int i = 0; i <= 6; ++i)
        hues.setColorAt(i / 6.0, QColor::fromHsvF(i % 6 / 6.0, 1, 1));
    painter.fillRect(bar(), hues);

    painter.setRenderHint(QPainter::Antialiasing);
    // A dark ring on pale colors, a white one on the others, to keep the marker visible.
    painter.setPen(QPen(m_value > 0.6 && m_saturation < 0.6 ? Qt::black : Qt::white, 1.5));
    painter.setBrush(color());
    painter.drawEllipse(QPointF(field().left() + m_saturation * (FieldSize - 1),
                            field().top() + (1 - m_value) * (FieldSize - 1)),
        5, 5);
    painter.setPen(QPen(Qt::white, 2));
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(QRectF(bar().left() - 2, bar().top() + m_hue * (FieldSize - 1) - 2, BarWidth + 4, 4));
}

void KvoColorPickerWidget::mousePressEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton)
        return;
    // Fixed until the release, so a drag that starts in the field and crosses the bar still
    // changes only the field's values. A press in the gap holds nothing.
    m_held = field().contains(event->pos()) ? Field : bar().contains(event->pos()) ? Bar : Nothing;
    follow(event->pos());
}

void KvoColorPickerWidget::mouseMoveEvent(QMouseEvent *event)
{
    follow(event->pos());
}

void KvoColorPickerWidget::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::LeftButton || m_held == Nothing)
        return;
    m_held = Nothing;
    emit colorFinish(color());
}

void KvoColorPickerWidget::follow(const QPoint &pos)
{
    if (m_held == Nothing)
        return;
    if (m_held == Field) {
        m_saturation = partOf(pos.x(), field().left(), FieldSize);
        m_value = 1 - partOf(pos.y(), field().top(), FieldSize);
    } else {
        constexpr double LastHue = 359.0 / 360; // 360 is 0 again
        // The bottom of the bar gives 359/360, about 0.997, and not 1, which would be the red of
        // the top.
        m_hue = partOf(pos.y(), bar().top(), FieldSize) * LastHue;
        m_field = QImage();
    }
    update();
}
