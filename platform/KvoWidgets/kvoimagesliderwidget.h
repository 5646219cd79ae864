#pragma once

#include <QWidget>

class QSlider;
class QToolButton;

// A popup with which the user sets a scale: a slider between two buttons. A window of its own, placed in
// global coordinates. All its signals come from the user only.
class KvoImageSliderWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoImageSliderWidget(QWidget *parent);

    void setRange(double smallest, double largest); // 0.05 to 8 at first
    void setCurrentScale(double scale); // 1.0: 100 %

signals:
    void signalZoomin();
    void signalZoomout();
    void signalScaleChanged(double scale);
    void signalScaleFinish(); // the slider was let go

private:
    int positionOf(double scale) const;
    double scaleAt(int position) const;

    double m_smallest = 0.05;
    double m_largest = 8;
    QToolButton *m_zoomOut;
    QSlider *m_slider;
    QToolButton *m_zoomIn;
};
