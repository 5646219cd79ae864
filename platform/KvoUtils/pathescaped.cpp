// On Qt's core alone, for programs that stand on nothing else.

#include "kvoutils.h"

#include <QFile>

#include <algorithm>

// In bytes. File systems take 255, and a number or a temporary ending may follow.
static constexpr int LongestName = 240;

QString KvoUtils::toPathEscaped(const QString &name)
{
    static const QString forbidden = QStringLiteral("/\\:*?\"<>|");

    QString escaped = name.trimmed();
    for (QChar &c : escaped) {
        if (c.category() == QChar::Other_Control || forbidden.contains(c))
            c = QLatin1Char('_');
    }
    if (QFile::encodeName(escaped).size() > LongestName)
        escaped = escaped.left(60) + QStringLiteral("…") + escaped.right(19); // at most 3 bytes each
    const bool onlyDots
        = std::all_of(escaped.begin(), escaped.end(), [](QChar c) { return c == QLatin1Char('.'); });
    return onlyDots ? QStringLiteral("_") : escaped;
}
