#pragma once

#include <QPoint>

#include <functional>

class QWidget;
class QWindow;

// Windows without a frame of the system that the user moves by their title and sizes by their edges.
class FramelessManager final
{
public:
    struct Options
    {
        int titleHeight = -1; // moves the window; 0 and less: see isTitle
        bool hasShadow = false; // that of a KvoShadowWindow: the edges are those of its content
        bool isResizable = false;
        std::function<bool(QPoint)> isTitle; // points of the content; buttons on the title stay buttons
        std::function<bool(QPoint)> isFixed; // neither moves nor sizes now, as when it fills the screen
    };

    static void createWindowHandle(QWidget *widget); // afterwards it has a windowHandle()
    static void addWindow(QWindow *window, const Options &options);
};
