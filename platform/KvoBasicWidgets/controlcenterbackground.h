#pragma once

#include <QMargins>
#include <QWidget>

// The rounded ground of a popup without a frame: lies behind what the popup holds, and follows its size.
class ControlCenterBackground final : public QWidget
{
    Q_OBJECT

public:
    ControlCenterBackground(
        QWidget *popup, double ratio, QWidget *, bool, bool, const QMargins &margins, bool);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    const double m_ratio;
    const QMargins m_margins;
};
