#pragma once

#include <QVariant>
#include <QWidget>

constexpr char GrabbedTypes[] = "grabbedGestures";

inline int grabbedTypes(const QWidget *widget) // of KvoGesture
{
    return widget->property(GrabbedTypes).toInt();
}

// The widget itself or the nearest one around it that grabbed one of the types.
inline QWidget *grabber(QWidget *widget, int types)
{
    while (widget && !(grabbedTypes(widget) & types))
        widget = widget->parentWidget();
    return widget;
}
