#pragma once

#include <QStyle>
#include <QWidget>

// Makes a widget follow its style sheet again after a property that the sheet selects by has changed.
inline void repolish(QWidget *widget)
{
    widget->style()->unpolish(widget);
    widget->style()->polish(widget);
    widget->update();
}
