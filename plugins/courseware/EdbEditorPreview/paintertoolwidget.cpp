/*
 * Changes the alpha of the strip's background: 242 of 255, about 95 percent, as soon as the
 * pointer enters, and 255 again two seconds after it leaves.
 */
#include "paintertoolwidget.h"

#include <QTimer>

PainterToolWidget::PainterToolWidget(QWidget *parent)
    : StyledWidget(parent)
{
    setObjectName(QStringLiteral("PainterToolWidget"));
    setOpacity(255);
}

void PainterToolWidget::setOpacity(int alpha)
{
    // The selector names the object, so the rule doesn't reach child widgets.
    setStyleSheet(QStringLiteral("QWidget#PainterToolWidget{border-top-left-radius:4px;"
                                 "border-bottom-left-radius:4px;background-color:rgba(64,64,64,%1);}")
                      .arg(alpha));
}

void PainterToolWidget::enterEvent(QEvent *event)
{
    setOpacity(242);
    StyledWidget::enterEvent(event);
}

void PainterToolWidget::leaveEvent(QEvent *event)
{
    QTimer::singleShot(2000, this, [this] { setOpacity(255); });
    StyledWidget::leaveEvent(event);
}
