#pragma once

#include <QString>

// For names that members gave: buttons, tabs and menus would take an "&" in them for the mark of a shortcut.
inline QString plainCaption(QString text)
{
    return text.replace(QLatin1Char('&'), QLatin1String("&&"));
}

// The file's name without its ending. A name is no path: "Minutes 24/12" stays whole.
inline QString nameWithoutEnding(const QString &fileName)
{
    const int dot = fileName.lastIndexOf(QLatin1Char('.'));
    return dot > fileName.lastIndexOf(QLatin1Char('/')) ? fileName.left(dot) : fileName;
}
