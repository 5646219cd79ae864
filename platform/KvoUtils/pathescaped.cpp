// On Qt's core alone, for programs that stand on nothing else.

#include "kvoutils.h"

#include <QFile>
#include <QFileInfo>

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

QString KvoUtils::handleSameFileName(const QString &path, bool onlyName)
{
    const QFileInfo wanted(path);
    const QString suffix = wanted.suffix().isEmpty() ? QString() : QLatin1Char('.') + wanted.suffix();
    QString free = path;
    for (int number = 1; QFileInfo::exists(free); ++number) {
        free = QStringLiteral("%1/%2(%3)%4")
                   .arg(wanted.path(), wanted.completeBaseName(), QString::number(number), suffix);
    }
    return onlyName ? QFileInfo(free).fileName() : free;
}
