#pragma once

#include <QObject>

class Dock;
class QKeyEvent;
class QWidget;
class SharingWidgetMgr;
class WindowStack;

// The presenter pen, and the keys and the assistant that work like it. Requests come for the window that the
// user works on, or for all.
class Pen final : public QObject
{
    Q_OBJECT

public:
    Pen(SharingWidgetMgr *manager, const WindowStack &windows, Dock *dock);

    void updateToTracker(); // tells it which windows are shown

private:
    void initSkizzePen();
    void onKeyPressed(QWidget *widget, QKeyEvent *event);
    void onPressed(const QPoint &place);
    void closeSlideVideos();
    void toggleAll();
    void activateNextWindow();

    SharingWidgetMgr *const m_manager;
    const WindowStack &m_windows;
    Dock *const m_dock;
};
