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
    if (QFile::encodeName(escaped).size() > LongestName) {
        // At most 3 bytes each, and no half letters: on the disk the name would be another one.
        const int begin = escaped.at(59).isHighSurrogate() ? 59 : 60;
        const int end = escaped.at(escaped.size() - 19).isLowSurrogate() ? 18 : 19;
        escaped = escaped.left(begin) + QStringLiteral("…") + escaped.right(end);
    }
    const bool onlyDots
        = std::all_of(escaped.begin(), escaped.end(), [](QChar c) { return c == QLatin1Char('.'); });
    return onlyDots ? QStringLiteral("_") : escaped;
}
