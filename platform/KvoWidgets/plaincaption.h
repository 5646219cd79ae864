#pragma once

#include <QString>

// For names that members gave: buttons, tabs and menus would take an "&" in them for the mark of a shortcut.
inline QString plainCaption(QString text)
{
    return text.replace(QLatin1Char('&'), QLatin1String("&&"));
}
