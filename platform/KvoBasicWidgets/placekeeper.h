#pragma once

#include <QObject>
#include <QPoint>

class QWindow;

// Window managers may report a window at 0, 0 while they put it into its place, and never again. Its next
// resize would then move it there. Belongs to the window.
class PlaceKeeper final : public QObject
{
    Q_OBJECT

public:
    explicit PlaceKeeper(QWindow *window);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    QWindow *const m_window;
    QPoint m_place; // while it is being shown
};
