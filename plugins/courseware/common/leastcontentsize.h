#pragma once

#include <QScreen>
#include <QWidget>

// What the content of a window wants at least, as far as its screen has room below a title bar. Else the
// bar's buttons can't be reached on a small one.
inline QSize leastContentSize(const QWidget *content, const QSize &wanted)
{
    constexpr QSize TitleBar(0, 48);
    return wanted.boundedTo(content->screen()->availableSize() - TitleBar);
}
