#pragma once

#include <KvoUtils/ipptmgr.h>

// The client drives the windows on extended screens by signals of the manager that name the window, some with
// a value: calls that operation of this window.
template <class Window, class Operation, class... Values>
void onExtendedSignal(
    IPptMgr *manager, void (IPptMgr::*signal)(QWidget *, Values...), Window *window, Operation operation)
{
    QObject::connect(manager, signal, window, [window, operation](QWidget *target, Values... values) {
        if (target == window)
            (window->*operation)(values...);
    });
}
