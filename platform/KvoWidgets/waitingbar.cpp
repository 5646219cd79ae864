/*
 * A timer moves the bar by a hundredth of what is left, ten times a second.
 */
#include "waitingbar.h"

namespace {

constexpr int Steps = 1000;
constexpr int StepMs = 100;
constexpr int Slowness = 100; // how many steps it takes for the first two thirds

} // namespace

WaitingBar::WaitingBar(QWidget *parent)
    : QProgressBar(parent)
{
    setStyleSheet(QStringLiteral("QProgressBar { border: none; border-radius: 2px; background: #E6E9EF; }"
                                 "QProgressBar::chunk { border-radius: 2px; background: #2D7FF0; }"));
    setTextVisible(false);
    setFixedHeight(4);
    m_timer.setInterval(StepMs);
    // Whole-number division: the first step adds 10, and at 901 of 1000 the step becomes 0.
    connect(
        &m_timer, &QTimer::timeout, this, [this] { setValue(value() + (maximum() - value()) / Slowness); });
}

void WaitingBar::start()
{
    setRange(0, Steps);
    setValue(0);
    m_timer.start();
}
