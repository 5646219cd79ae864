#pragma once

#include <QPainter>
#include <QWidget>

// The ground of what opens beside a tool of the board editor. It starts hidden.
class ToolPopup : public QWidget
{
public:
    explicit ToolPopup(QWidget *parent)
        : QWidget(parent)
    {
        setContentsMargins(8, 8, 8, 8);
        hide();
    }

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QColor(0x5A, 0x5A, 0x5A));
        painter.setBrush(QColor(0x2B, 0x2B, 0x2B));
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), 6, 6);
    }

    // What lies below doesn't hear of it.
    void mousePressEvent(QMouseEvent *) override { }
    void mouseReleaseEvent(QMouseEvent *) override { }
    void wheelEvent(QWheelEvent *) override { }
};
