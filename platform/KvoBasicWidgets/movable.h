#pragma once

#include <QObject>
#include <QPoint>

class QWidget;

// Lets the user move a window without a frame: pressed where nothing else takes the press, it follows the
// pointer. Belongs to the window.
class Movable final : public QObject
{
    Q_OBJECT

public:
    enum MoveType { MoveByContent = 2 };

    Movable(QWidget *window, MoveType type);

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWidget *const m_window;
    QPoint m_grip; // of the pointer in the window
    bool m_isMoving = false;
};
