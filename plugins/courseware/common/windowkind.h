#pragma once

#include <QString>

// Windows with slides differ by the player of their deck. The types are those of SharingWidget.

// 0 plain, 10 version 10, 11 iPPT, 12 ePPT; also 0 for any other window.
constexpr int playerKindOf(int widgetType)
{
    switch (widgetType) {
    case 7:
        return 10;
    case 24:
        return 11;
    case 26:
        return 12;
    default:
        return 0;
    }
}

constexpr bool isSlideKind(int widgetType)
{
    return widgetType == 1 || playerKindOf(widgetType) != 0;
}

// The cloud file of a window: its file id begins with that number and a "-". 0 when there is none.
inline quint64 userFileIdOf(const QString &fileId)
{
    return fileId.section(QLatin1Char('-'), 0, 0).toULongLong();
}
