/*
 * Paints a picture stretched over the whole label, then lets QLabel draw its text on top.
 */
#include "kvoconvertfailedlable.h"

#include <QPainter>

KvoConvertFailedLable::KvoConvertFailedLable(QWidget *parent)
    : QLabel(parent)
    , m_background(QStringLiteral(":/images/convertFailed.png"))
{ }

void KvoConvertFailedLable::paintEvent(QPaintEvent *event)
{
    // The temporary painter ends with this statement: QLabel opens its own on the same widget, and
    // only one may be active at a time.
    QPainter(this).drawPixmap(rect(), m_background);
    QLabel::paintEvent(event);
}
