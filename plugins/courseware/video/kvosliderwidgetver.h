#pragma once

#include <QTimer>
#include <QWidget>

class KvoSliderBarVer;

// The volume's slider in a small window of its own.
class KvoSliderWidgetVer final : public QWidget
{
    Q_OBJECT

public:
    explicit KvoSliderWidgetVer(QWidget *parent);
    ~KvoSliderWidgetVer() override;

    void setVolume(int value);
    int volume() const;

public slots:
    void doSomeWork(); // hides itself in three seconds. For the client

signals:
    void signalPosChanged(double scale);
    void sliderbarUserPressed(); // with each change of the value
    void signalsFinish();

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    KvoSliderBarVer *m_bar;
    QTimer m_hideTimer;
};
