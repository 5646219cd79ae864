#pragma once

#include <QTextDocument>

// For names that members gave: a tool tip would take markup in them for its own.
inline QString plainToolTip(const QString &text)
{
    if (text.isEmpty())
        return text; // which shows none
    constexpr int LongestLine = 80;
    return Qt::convertFromPlainText(
        text, text.size() > LongestLine ? Qt::WhiteSpaceNormal : Qt::WhiteSpaceNoWrap);
}
