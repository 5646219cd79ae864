/*
 * Hides the pop-up when the speed changes, whether clicked here or set from outside, and sends
 * only the clicked one on.
 */
#include "qspeedwidget.h"

#include "paintstretched.h"
#include "speedbuttons.h"
#include "ui_qspeedwidget.h"

QSpeedWidget::QSpeedWidget(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint)
    , ui(std::make_unique<Ui::QSpeedWidget>())
{
    setAttribute(Qt::WA_TranslucentBackground);
    ui->setupUi(this);
    m_buttons = new SpeedButtons(ui->buttonGroup);
    connect(m_buttons, &SpeedButtons::chosen, this, [this](float speed) {
        hide();
        emit speedvalueChanged(speed);
    });
}

QSpeedWidget::~QSpeedWidget() = default;

void QSpeedWidget::setSpeed(float speed)
{
    // After a click SpeedButtons already has the new speed, so a listener that hands it back ends
    // here.
    if (speed == m_buttons->speed())
        return;
    m_buttons->setSpeed(speed);
    hide();
}

void QSpeedWidget::paintEvent(QPaintEvent *)
{
    paintStretched(this, QStringLiteral(":/MediaWidget/images/MediaWidget/bg-speedWidget.png"));
}
