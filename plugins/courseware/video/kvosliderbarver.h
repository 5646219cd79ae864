#pragma once

#include <QTimer>
#include <QWidget>

// An upright bar for the volume, 0 to 100. Its handle hangs below the pointer, so the lowest places are 0.
class KvoSliderBarVer final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoSliderBarVer(QWidget *parent);

    void setVolume(int value);
    int volume() const { return m_value; }
    void updateState(QPoint pos); // the value that belongs to this place

signals:
    void signalsPotionChanged(double scaling); // the value, also one that was set
    void signalsFinish(); // the user has let go

protected:
    bool event(QEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void change(int value, int handleTop);

    int m_value = 0;
    int m_handleTop = 0;
    QTimer m_finishTimer; // for the wheel, which never lets go
};
