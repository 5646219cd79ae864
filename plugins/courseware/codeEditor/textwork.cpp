/*
 * Stores the unsaved text of a page while it is being written, and notices when others have taken
 * most of it away. keepSoon() starts a timer, keepNow() asks the page, and the answer goes to
 * keep(), or to left if there is no copy. noteOthers() and goOnWithKept() set a flag for the next
 * keep(), which then compares the text with m_fullest.
 */
#include "textwork.h"

#include <KvoWidgets/textwebview.h>
#include <KvoWidgets/unsenttext.h>

#include <QPointer>
#include <QRegularExpression>
#include <QSet>

#include <algorithm>
#include <iterator>
#include <utility>

namespace {

constexpr int KeepMs = 500;
// Up to 250000 letters the interval stays at 500 ms; with a million it is 2000.
constexpr int LettersPerMs = 500;

// Somebody may have written as much in its place, or here and there.
bool isMostlyGone(const QString &before, const QString &text)
{
    const auto begin = std::mismatch(before.begin(), before.end(), text.begin(), text.end());
    // The search from behind stops where the one from the front did, so no letter counts for both:
    // "aaaa" cut to "aa" has lost 2, not 0.
    const auto end = std::mismatch(before.rbegin(), std::make_reverse_iterator(begin.first), text.rbegin(),
        std::make_reverse_iterator(begin.second));
    if (2 * std::distance(begin.first, end.first.base()) <= before.size())
        return false;

    static const QRegularExpression gap(
        QStringLiteral("\\W+"), QRegularExpression::UseUnicodePropertiesOption);
    // "one two three" turned into "three two one" has lost nearly everything by place, but no
    // word, so it isn't gone. Cut to "one" it has lost 8 of 11 letters, and is.
    const QStringList present = text.split(gap);
    const QSet<QString> words(present.begin(), present.end());
    int all = 0;
    int gone = 0;
    for (const QString &word : before.split(gap)) {
        all += word.size();
        gone += words.contains(word) ? 0 : word.size();
    }
    // A text of signs alone has no words to count, so emptiness is tested separately.
    return text.isEmpty() || 2 * gone > all;
}

} // namespace

TextWork::TextWork(TextWebView *page)
    : m_page(page)
{
    m_keepsSoon.setSingleShot(true);
    m_keepsSoon.setInterval(KeepMs);
    connect(&m_keepsSoon, &QTimer::timeout, this, &TextWork::keepNow);
}

void TextWork::withText(const QObject *context, const std::function<void(const QString &text)> &handler) const
{
    m_page->saveContent([guard = QPointer<const QObject>(context), handler](const QString &text) {
        if (guard)
            handler(text);
    });
}

void TextWork::showState()
{
    m_page->setPaletteStatus(state, stateUid, givesWay);
}

void TextWork::keepSoon()
{
    isAheadOfCopy = true;
    // A running timer isn't started again, so steady typing can't put off the keeping.
    if ((copy || !leftFile.isEmpty()) && !m_keepsSoon.isActive())
        m_keepsSoon.start();
}

void TextWork::keepNow()
{
    if (!copy && leftFile.isEmpty())
        return;
    withText(this, [this](const QString &text) {
        if (!m_isKept)
            return;
        if (!copy) {
            leftFile.isEmpty() ? left.drop() : left.keep(leftFile, text);
            return;
        }
        m_keepsSoon.setInterval(qMax(KeepMs, text.size() / LettersPerMs)); // of a large one less often
        file.isOthersToo &= !file.isSettled(text);
        // A timer that runs again means that the text has changed since the page was asked.
        isAheadOfCopy = !keep(text) || m_keepsSoon.isActive();
    });
}

// What others take away stays as it was: there may be no other copy.
bool TextWork::keep(const QString &text)
{
    const bool haveOthersWritten = std::exchange(m_haveOthersWritten, false);
    const bool isTakenAway = haveOthersWritten && isMostlyGone(m_fullest, text);
    if (isTakenAway && isOnlyHere(m_fullest)) {
        CodeFile::leave(*copy, m_fullest);
        copy = file.findKeptOf({});
        file.isOwnToo = false;
    }
    // While others write, this stays at the longest text. If they take 100 of 1000 letters at a
    // time, each step is small, but measured against the 1000 the sixth can count as most.
    if (!haveOthersWritten || isTakenAway || text.size() > m_fullest.size())
        m_fullest = text;
    file.isOwnToo = !file.isSettled(text) && (file.isOwnToo || !file.isOthersToo);
    return file.keep(*copy, text, state);
}

// A word that others have added to what is saved, and taken away with it, is theirs.
bool TextWork::isOnlyHere(const QString &text) const
{
    return !file.isSettled(text)
        && (file.isOwnToo || (isMostlyGone(text, file.savedText) && isMostlyGone(text, file.sentText)));
}

void TextWork::noteOthers()
{
    file.isOthersToo = m_haveOthersWritten = true;
}

void TextWork::goOnWithKept()
{
    copy = file.findKeptOf(state);
    file.isOwnToo = CodeFile::isOwn(*copy);
    m_fullest = CodeFile::unsavedIn(*copy);
    // Makes the next keep() compare the page with what the copy had, instead of taking the page's
    // text as the new measure.
    m_haveOthersWritten = true;
}

void TextWork::keepNoMore()
{
    // Holds back answers that are still to come; keep() itself goes on working for OutlivingPage.
    m_isKept = false;
    m_keepsSoon.stop();
}

void TextWork::goOnIn(quint64 userFileId)
{
    const QString before = file.keptAs();
    file.userFileId = userFileId;
    if (!copy || file.keptAs() == before)
        return;
    // The text moves to a copy under the new name, so that it isn't found under both.
    copy->keep({});
    copy = file.findKeptOf({});
    keepNow();
}
