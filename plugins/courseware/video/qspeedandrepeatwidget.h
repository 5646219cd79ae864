#pragma once

#include <QWidget>

#include <memory>

class SpeedButtons;
namespace Ui {
class QSpeedAndRepeatWidget;
}

// Speeds, and a switch for playing without end, in a small window of its own.
class QSpeedAndRepeatWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit QSpeedAndRepeatWidget(QWidget *parent);
    ~QSpeedAndRepeatWidget() override;

    void setSpeed(float speed);
    void setRepeat(bool on); // sends repeatPlayopen() for a change

signals:
    void speedvalueChanged(float fspeed); // by the user
    void repeatPlayopen(bool brepeat);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void btnRepeattriggered(bool bchecked);

    const std::unique_ptr<Ui::QSpeedAndRepeatWidget> ui;
    SpeedButtons *m_buttons;
};
