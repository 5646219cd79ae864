/*
 * A label that cuts its text with an ellipsis to fit its width and shows all of it in a tooltip.
 * Painting and tooltip both rely on shownText(), so they agree on whether something is cut.
 */
#include "elidedlabel.h"

#include "plaintooltip.h"

#include <QHelpEvent>
#include <QPainter>
#include <QStyle>
#include <QToolTip>

ElidedLabel::ElidedLabel(QWidget *parent)
    : QLabel(parent)
{
    setTextFormat(Qt::PlainText); // the names of files come from other members
}

QSize ElidedLabel::minimumSizeHint() const
{
    // No least width, so that a layout may make the label narrower than its text.
    return {0, QLabel::minimumSizeHint().height()};
}

QRect ElidedLabel::place() const
{
    const int space = margin();
    return contentsRect().adjusted(space, space, -space, -space);
}

QString ElidedLabel::shownText() const
{
    return fontMetrics().elidedText(text(), Qt::ElideRight, place().width());
}

bool ElidedLabel::event(QEvent *event)
{
    // A tooltip set by the owner takes precedence, and a text that fits needs none.
    if (event->type() != QEvent::ToolTip || !toolTip().isEmpty() || shownText() == text())
        return QLabel::event(event);
    QToolTip::showText(static_cast<QHelpEvent *>(event)->globalPos(), plainToolTip(text()), this);
    return true;
}

void ElidedLabel::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    drawFrame(&painter);
    style()->drawItemText(&painter, place(), int(alignment() | Qt::TextSingleLine), palette(), isEnabled(),
        shownText(), foregroundRole());
}
