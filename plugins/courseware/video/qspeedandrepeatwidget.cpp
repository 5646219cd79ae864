/*
 * Links a speed pop-up's buttons and repeat switch with its two signals: a click on another speed
 * goes out as it comes from SpeedButtons, while a toggled switch changes its text first.
 */
#include "qspeedandrepeatwidget.h"

#include "common/textid.h"
#include "paintstretched.h"
#include "speedbuttons.h"
#include "ui_qspeedandrepeatwidget.h"

QSpeedAndRepeatWidget::QSpeedAndRepeatWidget(QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint)
    , ui(std::make_unique<Ui::QSpeedAndRepeatWidget>())
{
    setAttribute(Qt::WA_TranslucentBackground);
    ui->setupUi(this);
    ui->label->setText(trId("ID_SpeedX"));
    // toggled() tells only of changes, so the text for "off" is set by hand. The signal sent along
    // reaches nobody, as no one can be connected yet.
    btnRepeattriggered(false);

    m_buttons = new SpeedButtons(ui->buttonGroup);
    connect(m_buttons, &SpeedButtons::chosen, this, &QSpeedAndRepeatWidget::speedvalueChanged);
    connect(ui->toolButton_6, &QToolButton::toggled, this, &QSpeedAndRepeatWidget::btnRepeattriggered);
}

QSpeedAndRepeatWidget::~QSpeedAndRepeatWidget() = default;

void QSpeedAndRepeatWidget::setSpeed(float speed)
{
    m_buttons->setSpeed(speed);
}

void QSpeedAndRepeatWidget::setRepeat(bool on)
{
    ui->toolButton_6->setChecked(on);
}

void QSpeedAndRepeatWidget::btnRepeattriggered(bool bchecked)
{
    ui->label_2->setText(bchecked ? trId("ID_Repeatplay_Open") : trId("ID_Repeatplay_Close"));
    emit repeatPlayopen(bchecked);
}

void QSpeedAndRepeatWidget::paintEvent(QPaintEvent *)
{
    paintStretched(this, QStringLiteral(":/MediaWidget/images/MediaWidget/bj-speedWidget-big.png"));
}
