/*
 * Builds a fixed-height bubble around one translated label and paints its rounded background
 * itself; the label's style sheet is transparent so that this painting shows through.
 */
#include "dragtootip.h"

#include "common/textid.h"

#include <QHBoxLayout>
#include <QLabel>
#include <QPainter>

DragTooTip::DragTooTip(QWidget *window)
    : QWidget(window)
{
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setFixedHeight(33);

    auto *label = new QLabel(trId("ID_sharing_HasBeenSaveToMyDrive"), this);
    label->setStyleSheet(
        QStringLiteral("QLabel{background:transparent;font-size: 12px;font-weight: 400;color: #F4F4F4;}"));
    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(15, 0, 15, 0);
    layout->addWidget(label);
}

void DragTooTip::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QColor(58, 58, 58));
    painter.setBrush(QColor(91, 91, 91));
    // The outline is centred on the rectangle's edge, so half a pixel inwards keeps its full width
    // inside the widget.
    painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 3, 3);
}
