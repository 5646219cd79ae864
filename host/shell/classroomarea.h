#pragma once

#include <KvoUtils/classroominterface.h>

#include <QPointer>
#include <QVector>

class SeatStrip;

// The classroom on screen, below the menu bar. Its seats are as high as its width allows, so that a shared
// window lies at the same place for all members. From back to front: the class board, the seats (another
// member may have put a window there), the shared windows in the order that the courseware manager gives
// them, and the client's own bars and panels.
class ClassroomArea final : public ClassroomInterface
{
    Q_OBJECT

public:
    ClassroomArea(MainMenuBar *menuBar, QWidget *parent);

    QRect boundingRect() const override;
    bool isSeatAreaVisible() const override;
    MainMenuBar *mainMenuBar() const override { return m_menuBar; }
    bool circleBarShown() const override { return true; }
    bool regionBVisible() const override { return true; }
    bool isScreenSharing() const override { return false; }

    SeatStrip *seatStrip() const { return m_seats; }
    void setSeatsVisible(bool visible);

    void addBar(QWidget *bar); // stays in front of all shared windows
    void setBoard(QWidget *board); // lies behind them, below the seats

    void take(QWidget *window); // a shared window, placed in classroom coordinates already
    void follow(QWidget *window) { window->installEventFilter(this); } // tell of its places
    void stack(const QVector<QWidget *> &windows); // the lowest first
    bool hasWindowUnder(const QRect &place) const;

signals:
    void windowPlaced(QWidget *window); // also shown, and again and again while somebody drags it
    void windowHidden();
    void aboutToResize();
    void boundingRectChanged(QRect rect);
    void seatsVisibleChanged(int height, bool visible);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override; // of the shared windows
    void resizeEvent(QResizeEvent *event) override;

private:
    void arrange();
    void raiseBars();

    MainMenuBar *const m_menuBar;
    SeatStrip *m_seats;
    QWidget *m_board = nullptr;
    QVector<QPointer<QWidget>> m_bars;
};
