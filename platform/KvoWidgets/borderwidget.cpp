/*
 * Resizes the parent from mouse drags.
 */
#include "borderwidget.h"

#include <QMouseEvent>

BorderWidget::BorderWidget(int edge, QWidget *parent)
    : QWidget(parent)
{
    Q_ASSERT(edge == Right);
    setCursor(Qt::SizeHorCursor);
}

void BorderWidget::mousePressEvent(QMouseEvent *event)
{
    // Keeps the edge from jumping: pressed at 296 of 300 gives 4, so dragging to 350 makes the
    // width 354.
    m_distance = parentWidget()->width() - mapToParent(event->pos()).x();
}

void BorderWidget::mouseMoveEvent(QMouseEvent *event)
{
    QWidget *panel = parentWidget();
    panel->resize(
        mapToParent(event->pos()).x() + m_distance, panel->height()); // kept within its limits by Qt
}
