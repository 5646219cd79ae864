/*
 * Draws random codes and compares typed ones, ignoring spaces and case.
 */
#include "castcode.h"

#include <QRandomGenerator>

namespace {

constexpr char Characters[] = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789"; // none that look alike

} // namespace

QString CastCode::create()
{
    QString code;
    // Minus one excludes the literal's closing zero, so the index runs from 0 to 31.
    for (int i = 0; i < Length; ++i)
        code += QLatin1Char(Characters[QRandomGenerator::system()->bounded(int(sizeof Characters) - 1)]);
    return code;
}

bool CastCode::isSame(const QString &code, const QString &typed)
{
    return QString(typed).remove(QLatin1Char(' ')).toUpper() == code;
}
