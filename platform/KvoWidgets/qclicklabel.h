/*
 * Emits clicked() when the left button is released inside the label.
 */
#pragma once

#include <QLabel>
#include <QMouseEvent>

// A label that can be clicked.
class QClickLabel final : public QLabel
{
    Q_OBJECT

public:
    using QLabel::QLabel;

signals:
    void clicked();

protected:
    // Accepted, so that the release comes here and not to the parent.
    void mousePressEvent(QMouseEvent *event) override { event->accept(); }
    void mouseReleaseEvent(QMouseEvent *event) override
    {
        if (event->button() == Qt::LeftButton && rect().contains(event->pos()))
            emit clicked();
    }
};
