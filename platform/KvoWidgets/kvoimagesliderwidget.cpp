/*
 * Maps the slider's positions 0 to 1000 onto scales in equal ratios rather than equal differences.
 * positionOf() and scaleAt() undo each other up to rounding, and both depend on m_smallest and
 * m_largest. A move by the user goes through scaleAt() into signalScaleChanged, while a scale set
 * by the program goes through positionOf() to the slider.
 */
#include "kvoimagesliderwidget.h"

#include <QHBoxLayout>
#include <QSignalBlocker>
#include <QSlider>
#include <QtMath>
#include <QToolButton>

namespace {
constexpr int Steps = 1000; // of the slider; each multiplies the scale by the same factor
}

KvoImageSliderWidget::KvoImageSliderWidget(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint | Qt::WindowDoesNotAcceptFocus)
    , m_zoomOut(new QToolButton(this))
    , m_slider(new QSlider(Qt::Horizontal, this))
    , m_zoomIn(new QToolButton(this))
{
    setAttribute(Qt::WA_ShowWithoutActivating);
    setObjectName(QStringLiteral("imageScale"));
    m_zoomOut->setObjectName(QStringLiteral("imageScaleOut"));
    m_zoomIn->setObjectName(QStringLiteral("imageScaleIn"));
    m_slider->setRange(0, Steps);
    setStyleSheet(QStringLiteral(
        "#imageScale {background: #FF2F2F2F; border: 1px solid #29FFFFFF;}"
        "QToolButton {border: none;}"
        "#imageScaleOut {image: url(:/widgets/images/zoom_out.svg);}"
        "#imageScaleIn {image: url(:/widgets/images/zoom_in.svg);}"
        "QSlider::groove:horizontal {height: 4px; border-radius: 2px; background: #4DFFFFFF;}"
        "QSlider::sub-page:horizontal {border-radius: 2px; background: #FF0089FF;}"
        "QSlider::handle:horizontal {width: 12px; margin: -4px 0; border-radius: 6px; background: white;}"));

    auto *layout = new QHBoxLayout(this);
    layout->setContentsMargins(8, 6, 8, 6);
    layout->setSpacing(6);
    for (QToolButton *button : {m_zoomOut, m_zoomIn})
        button->setFixedSize(20, 20);
    m_slider->setFixedWidth(140);
    layout->addWidget(m_zoomOut);
    layout->addWidget(m_slider);
    layout->addWidget(m_zoomIn);
    resize(sizeHint());

    connect(m_zoomOut, &QToolButton::clicked, this, &KvoImageSliderWidget::signalZoomout);
    connect(m_zoomIn, &QToolButton::clicked, this, &KvoImageSliderWidget::signalZoomin);
    connect(m_slider, &QSlider::valueChanged, this,
        [this](int position) { emit signalScaleChanged(scaleAt(position)); });
    connect(m_slider, &QSlider::sliderReleased, this, &KvoImageSliderWidget::signalScaleFinish);
}

void KvoImageSliderWidget::setRange(double smallest, double largest)
{
    // Read under the old bounds, since the same position means another scale afterwards. Between
    // 0.05 and 8, position 590 is about 1.0; between 0.1 and 10 that scale belongs at 500.
    const double scale = scaleAt(m_slider->value());
    m_smallest = smallest;
    m_largest = largest;
    setCurrentScale(scale);
}

void KvoImageSliderWidget::setCurrentScale(double scale)
{
    // Otherwise valueChanged would send the rounded scale back as if the user had chosen it.
    const QSignalBlocker quiet(m_slider);
    if (positionOf(scale) != m_slider->value())
        m_slider->setValue(positionOf(scale));
}

int KvoImageSliderWidget::positionOf(double scale) const
{
    const double bounded = qBound(m_smallest, scale, m_largest);
    // Needs 0 < m_smallest < m_largest, for the logarithm and the division. A scale of 1.0 between
    // 0.05 and 8 gives 1000 * ln 20 / ln 160, rounded to 590.
    return qRound(Steps * qLn(bounded / m_smallest) / qLn(m_largest / m_smallest));
}

double KvoImageSliderWidget::scaleAt(int position) const
{
    return m_smallest * qPow(m_largest / m_smallest, double(position) / Steps);
}
