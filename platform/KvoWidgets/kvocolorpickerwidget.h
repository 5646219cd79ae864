#pragma once

#include "toolpopup.h"

#include <QImage>

// Any color: its hue on the bar, the rest in the field beside it.
class KvoColorPickerWidget final : public ToolPopup
{
    Q_OBJECT

public:
    explicit KvoColorPickerWidget(QWidget *parent);

    void setCurrentSeleteColor(const QColor &color);

signals:
    void colorFinish(const QColor &color); // the mouse has let go of it

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    enum Part { Nothing, Field, Bar };

    QRect field() const;
    QRect bar() const;
    QColor color() const { return QColor::fromHsvF(m_hue, m_saturation, m_value); }
    void follow(const QPoint &pos);

    double m_hue = 0;
    double m_saturation = 1;
    double m_value = 1;
    QImage m_field; // for m_hue; null: to be made
    Part m_held = Nothing;
};
