/*
 * Paints a rounded dark panel as the lowest child of the popup, and watches the popup's events to
 * follow its size less the margins.
 */
#include "controlcenterbackground.h"

#include <QEvent>
#include <QPainter>

ControlCenterBackground::ControlCenterBackground(
    QWidget *popup, double ratio, QWidget *, bool, bool, const QMargins &margins, bool)
    : QWidget(popup)
    , m_ratio(ratio)
    , m_margins(margins)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setGeometry(popup->rect().marginsRemoved(margins));
    popup->installEventFilter(this);
    lower();
    show();
}

bool ControlCenterBackground::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        setGeometry(parentWidget()->rect().marginsRemoved(m_margins));
    // The resize is only observed: the base class returns false, so the popup still handles it.
    return QWidget::eventFilter(watched, event);
}

void ControlCenterBackground::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(0x4D, 0x4D, 0x4D));
    painter.setBrush(QColor(0x2B, 0x2B, 0x2B));
    // Half a pixel inwards, so that the outline, one pixel wide, covers whole pixels and isn't cut
    // off: at a width of 100 it runs from 0.5 to 99.5.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 12 * m_ratio, 12 * m_ratio);
}
