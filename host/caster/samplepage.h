#pragma once

#include <QPainterPath>
#include <QWidget>

// Something to cast: text, colours, a clock, and a place to draw on, also from the class.
class SamplePage final : public QWidget
{
    Q_OBJECT

public:
    SamplePage(const QString &title, const QColor &colour);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;

private:
    const QString m_title;
    const QColor m_colour;
    QPainterPath m_strokes;
};
