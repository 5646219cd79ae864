#pragma once

#include <QLabel>

#include <functional>

// A short message over a classroom window. It shows until it is read and then deletes itself. Several lie one
// below the other.
class BalloonTipInRoom final : public QLabel
{
    Q_OBJECT

public:
    // Without a parent it is a window of its own.
    explicit BalloonTipInRoom(QWidget *parent, int milliseconds = 3000);

    void setText(const QString &text, Qt::TextFormat format, bool = false);
    void setTopmost() { m_topmost = true; } // comes to the front whenever it shows
    void disableAutoHide() { m_milliseconds = 0; } // stays, and belongs to the caller
    // Moves the tip whenever it shows. Without it the tip stands in the middle, near the top.
    void setPositionFunction(std::function<void()> place) { m_place = std::move(place); }

signals:
    void signalHide(); // its time is up

protected:
    void showEvent(QShowEvent *event) override;

private:
    void keepClearOfOthers();

    int m_milliseconds;
    bool m_topmost = false;
    std::function<void()> m_place;
};
