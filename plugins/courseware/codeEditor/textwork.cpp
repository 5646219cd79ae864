#include "textwork.h"

#include <KvoWidgets/textwebview.h>
#include <KvoWidgets/unsenttext.h>

#include <QPointer>

namespace {

constexpr int KeepMs = 500;
constexpr int LettersPerMs = 500;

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
    if (copy && !m_keepsSoon.isActive())
        m_keepsSoon.start();
}

void TextWork::keepNow()
{
    if (!copy)
        return;
    withText(this, [this](const QString &text) {
        if (!m_isKept)
            return;
        m_keepsSoon.setInterval(qMax(KeepMs, text.size() / LettersPerMs)); // of a large one less often
        file.isOthersToo &= !file.isSettled(text);
        isAheadOfCopy = !file.keep(*copy, text, state) || m_keepsSoon.isActive();
    });
}

void TextWork::keepNoMore()
{
    m_isKept = false;
    m_keepsSoon.stop();
}

void TextWork::goOnIn(quint64 userFileId)
{
    const QString before = file.keptAs();
    file.userFileId = userFileId;
    if (!copy || file.keptAs() == before)
        return;
    copy->keep({});
    copy = file.findKeptOf({});
    keepNow();
}
