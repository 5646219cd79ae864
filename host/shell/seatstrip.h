#pragma once

#include <QTimer>
#include <QWidget>

class QHBoxLayout;
class QScrollBar;
class QToolButton;

// The members of the class, side by side. The teacher lets students write and draw here.
class SeatStrip final : public QWidget
{
    Q_OBJECT

public:
    static constexpr int Height = 106; // in a classroom 1280 wide
    static int heightFor(int width);

    explicit SeatStrip(QWidget *parent = nullptr);

    // From the class that the user is in; once for all changes of a moment.
    void refresh();

    // The seats make way for what lies on the strip's right end, where that leaves them room.
    void setCovered(int width);
    bool hasRoomBeside(int width) const;

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void seatMembers();
    void offerMore();
    int seatHeight() const;

    QHBoxLayout *m_seats;
    QScrollBar *m_place;
    QToolButton *m_previous; // these are there while some have no room
    QToolButton *m_next;
    QTimer m_refresh;
};
