#pragma once

#include <QWidget>

inline bool covers(const QWidget *widget, const QPoint &globalPos)
{
    return widget->rect().contains(widget->mapFromGlobal(globalPos));
}
