#pragma once

#include <QWidget>

#include <memory>

class SpeedButtons;
namespace Ui {
class QSpeedWidget;
}

// A column of speeds in a small window of its own, which hides once one is chosen.
class QSpeedWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit QSpeedWidget(QWidget *parent);
    ~QSpeedWidget() override;

    void setSpeed(float speed);

signals:
    void speedvalueChanged(float fspeed); // by the user

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    const std::unique_ptr<Ui::QSpeedWidget> ui;
    SpeedButtons *m_buttons;
};
