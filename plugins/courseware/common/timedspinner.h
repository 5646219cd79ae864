#pragma once

#include <QTimer>

class LoadingSpinnerWidget;
class QWidget;

// Covers a window while it loads, for a limited time: whatever hangs, the user gets his window back.
class TimedSpinner final : public QObject
{
    Q_OBJECT

public:
    TimedSpinner(QWidget *window, int limitMs);

    void start(const QString &text = QString());
    void stop();
    bool isSpinning() const { return m_limit.isActive(); }

signals:
    void timedOut();

private:
    LoadingSpinnerWidget *const m_spinner;
    QTimer m_limit;
};
