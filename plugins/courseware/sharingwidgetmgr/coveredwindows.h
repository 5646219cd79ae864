#pragma once

#include <QObject>

class QWidget;
class SharingWidget;
class WindowStack;

// Spares the painting of windows that lie whole behind others. Qt paints every window under a change, however
// many there are: with its shadow none of them is opaque as a whole, though its frame is.
//
// Windows that are out of sight look hidden, but keep the keyboard and the mouse.
class CoveredWindows final : public QObject
{
public:
    explicit CoveredWindows(const WindowStack &outOfSight);

    void watch(SharingWidget *window);
    void update(const QWidget *classroom) const; // other windows are out of sight
    static bool liesBehind(const SharingWidget *window); // whole: nothing of it shows

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    const WindowStack &m_outOfSight;
};
