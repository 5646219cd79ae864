/*
 * Puts into words what leaving costs, and compares that with what the user was told before, to
 * find out whether he must hear of it again.
 */
#include "lostwork.h"

#include <QtGlobal>

#include <algorithm>

namespace {

// Two names A and B are joined as A”, “B, so the outermost quotes have to come from the translated
// text.
QString sentence(const char *textId, const QStringList &names)
{
    return names.isEmpty() ? QString() : qtTrId(textId).arg(names.join(QStringLiteral("”, “")));
}

// Several may have one name.
bool holdsAll(QStringList known, QStringList names)
{
    // std::includes() needs both lists sorted, and counts duplicates: one "Board" told doesn't
    // cover two now.
    known.sort();
    names.sort();
    return std::includes(known.begin(), known.end(), names.begin(), names.end());
}

} // namespace

QString LostWork::text() const
{
    QStringList sentences{
        sentence("ID_Desktop_BoardsNotSaved", boards), sentence("ID_Desktop_CantBeSaved", others)};
    if (hasClosed)
        sentences += qtTrId("ID_Desktop_ClosedNotSaved");
    sentences.removeAll(QString());
    if (!sentences.isEmpty())
        sentences += qtTrId(isLastHere ? "ID_Desktop_LostAfterLast" : "ID_Desktop_LostAfterAll");
    if (!typed.isEmpty())
        sentences += sentence("ID_Desktop_TypedIsLost", typed);
    return sentences.join(QLatin1Char(' '));
}

bool LostWork::isMoreThan(const LostWork &told) const
{
    const bool isLeftToNobody = isLastHere && !told.isLastHere && !boards.isEmpty();
    return isLeftToNobody || (hasClosed && !told.hasClosed) || !holdsAll(told.boards, boards)
        || !holdsAll(told.others, others) || !holdsAll(told.typed, typed);
}
