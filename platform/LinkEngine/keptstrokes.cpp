/*
 * Keeps messages in order and lets a whole one take the place of its earlier pieces. addTo() does
 * this on any list and returns what it replaced; add() then brings the index for contains() and
 * the bytes of each user up to date. Whatever leaves the list has to pass through forget(), or
 * both would go wrong.
 */
#include "keptstrokes.h"

#include <algorithm>
#include <iterator>

namespace {

// So many messages of others may come between two pieces of a line. What lies before more of them stays, too.
constexpr int MostBetween = 1000;

// With a keySize of 4, the first four bytes must agree and the rest may differ. The size is tested
// before std::equal, which would read past the end of a shorter piece. The result refers to the
// message and must not outlive it.
auto isReplacedBy(const Message &whole)
{
    return [&whole](const Message &piece) {
        return piece.uid == whole.uid && piece.clientId == whole.clientId && piece.kind == whole.kind
            && piece.data.size() >= whole.keySize
            && std::equal(whole.data.begin(), whole.data.begin() + whole.keySize, piece.data.begin())
            && piece.name == whole.name;
    };
}

} // namespace

std::vector<Message> KeptStrokes::addTo(std::vector<Message> &messages, const Message &message)
{
    std::vector<Message> replaced;
    const bool isWhole = message.keySize > 0 && message.data.size() >= message.keySize;
    const auto isPiece = isReplacedBy(message);
    auto first = messages.end();
    // Walks back from the end. Each piece found becomes the new point to count from: with pieces
    // 900 and 1800 places before the end, both are found, as the second lies 900 before the first.
    for (auto place = first; isWhole && place != messages.begin() && first - place < MostBetween;) {
        if (isPiece(*--place))
            first = place;
    }
    if (first == messages.end()) {
        messages.push_back(message);
        return replaced;
    }
    // Has to come before the next step, which overwrites the first of the pieces.
    std::copy_if(first, messages.end(), std::back_inserter(replaced), isPiece);
    *first = message;
    messages.erase(std::remove_if(first + 1, messages.end(), isPiece), messages.end());
    return replaced;
}

// With what it holds: else a member who gives all strokes the same number would make each search a long one.
KeptStrokes::Number KeptStrokes::numberOf(const Message &stroke)
{
    // Client 2 with serial 5 gives 131077 before the hash is mixed in. Two strokes may still share
    // a number, so lookups compare the data, too.
    return {stroke.uid,
        (quint32(stroke.clientId) << 16 | stroke.serial) ^ qHash(stroke.data, qGlobalQHashSeed())};
}

void KeptStrokes::add(const Message &stroke)
{
    forget(addTo(m_strokes, stroke));
    m_dataOf.insert(numberOf(stroke), stroke.data);
    m_sizes[stroke.uid] += stroke.keptSize();
}

void KeptStrokes::removeUntil(qint64 time)
{
    // Relies on the list being in order of time, since it stops at the first later step. A step of
    // exactly this time goes, too.
    const auto firstKept = std::find_if(
        m_strokes.begin(), m_strokes.end(), [time](const Message &step) { return step.time > time; });
    forget({m_strokes.begin(), firstKept});
    m_strokes.erase(m_strokes.begin(), firstKept);
}

void KeptStrokes::forget(const std::vector<Message> &strokes)
{
    for (const Message &stroke : strokes) {
        m_dataOf.remove(numberOf(stroke), stroke.data);
        m_sizes[stroke.uid] -= stroke.keptSize();
    }
}

bool KeptStrokes::contains(const Message &stroke) const
{
    return m_dataOf.contains(numberOf(stroke), stroke.data);
}
