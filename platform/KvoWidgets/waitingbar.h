#pragma once

#include <QProgressBar>
#include <QTimer>

// Shows that something is being done of which nobody knows how long it takes: it nears its end ever more
// slowly, and never gets there by itself.
class WaitingBar final : public QProgressBar
{
    Q_OBJECT

public:
    explicit WaitingBar(QWidget *parent = nullptr);

    void start();
    void stop() { m_timer.stop(); }

private:
    QTimer m_timer;
};
