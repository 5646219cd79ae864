/*
 * Tells by time and distance whether the last writer goes on beside somebody else's press.
 */
#include "lastwriter.h"

#include "handtarget.h"

#include <LessonRoom/decoration.h>

namespace {

constexpr int Reach = 500; // ms: sooner nobody has left his line and pressed something beside it

} // namespace

void LastWriter::writeAt(const QPoint &globalPos)
{
    m_place = globalPos;
    m_sinceWriting.start();
}

void LastWriter::pressBeside(const QPoint &globalPos)
{
    // The timer is invalid until the first writeAt(), so before that nobody counts as another.
    const bool isAnother = Decoration::isElectronicMode() && m_sinceWriting.isValid()
        && m_sinceWriting.elapsed() < Reach && !areOfOneHand(globalPos, m_place);
    m_besideAt = isAnother ? std::optional(globalPos) : std::nullopt;
}

bool LastWriter::goesOnAt(const QPoint &globalPos) const
{
    // With the line at x = 1000 and the other press at 2000, 1400 on a board goes on (400 < 600),
    // 1600 doesn't.
    return m_besideAt && isBoard(targetAt(globalPos))
        && (globalPos - m_place).manhattanLength() < (globalPos - *m_besideAt).manhattanLength();
}
