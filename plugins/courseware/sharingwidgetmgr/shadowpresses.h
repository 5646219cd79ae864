#pragma once

#include <QObject>

class WindowStack;

// What peeks out from behind a window can be used up to near its frame: the outer part of the shadow lets
// mouse and fingers through to another window, and a pen to the class's board. The inner part is for who
// pulls at the frame.
class ShadowPresses final : public QObject
{
public:
    explicit ShadowPresses(const WindowStack &windows);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void letThrough(const QPoint &globalPos) const;

    const WindowStack &m_windows;
};
