/*
 * Shows one notice at a time and queues the others. A running m_hideTimer means that the present
 * notice has a limited time; its end, or a press, leads to showNext(), which takes the next from
 * m_waiting or hides the label.
 */
#include "toast.h"

#include "shellstyle.h"

#include <KvoTouchSupport/kvotouch.h>

#include <QWindow>

namespace {

constexpr int ShownMs = 4000; // or longer, for a long text
constexpr int ReadMs = 2500; // while others wait
constexpr int MostWaiting = 5;
constexpr int ShortestMs = 1500; // whatever is pressed

// A text of 100 characters gets 5000 ms alone, but 3000 when others wait.
int timeFor(const QString &text, bool othersWait)
{
    return othersWait ? qMax(ReadMs, 30 * text.size()) : qMax(ShownMs, 50 * text.size());
}

} // namespace

Toast::Toast(QWidget *parent)
    : QLabel(parent)
{
    setObjectName(QStringLiteral("toast"));
    ShellStyle::apply(this);
    setAttribute(Qt::WA_TransparentForMouseEvents);
    setTextFormat(Qt::PlainText);
    setAlignment(Qt::AlignCenter);
    hide();

    m_hideTimer.setSingleShot(true);
    connect(&m_hideTimer, &QTimer::timeout, this, &Toast::showNext);
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this, [this] {
        if (m_hideTimer.isActive() && m_sinceShown.hasExpired(ShortestMs))
            showNext();
    });
}

void Toast::setTop(int top)
{
    m_top = top;
    move((parentWidget()->width() - width()) / 2, m_top);
}

void Toast::showText(const QString &text)
{
    // Without a running timer, nothing is shown or the notice has no limit, so the new one takes
    // its place. A repeated text just starts its time anew.
    if (!m_hideTimer.isActive() || text == this->text()) {
        present(text);
        return;
    }
    m_waiting.removeAll(text);
    m_waiting.append(text);
    if (m_waiting.size() > MostWaiting) // others may cause any number
        m_waiting.removeFirst();
    // The shorter time counts from when the notice appeared: after 1000 of 2500 ms, 1500 remain.
    m_hideTimer.start(int(qMax<qint64>(0, timeFor(this->text(), true) - m_sinceShown.elapsed())));
}

void Toast::showUntilNext(const QString &text)
{
    m_waiting.clear();
    present(text);
    // Has to follow present(), which starts the timer.
    m_hideTimer.stop();
}

void Toast::withdraw(const QString &text)
{
    m_waiting.removeAll(text);
    if (text == this->text())
        showNext();
}

void Toast::clear()
{
    m_waiting.clear();
    showNext();
}

void Toast::showNext()
{
    m_hideTimer.stop();
    if (m_waiting.isEmpty())
        hide();
    else
        present(m_waiting.takeFirst());
}

void Toast::present(const QString &text)
{
    const int widest = parentWidget()->width() - 48;
    setText(text);
    // Wrapping goes off first so that the size hint tells the width of a single line.
    setWordWrap(false);
    setWordWrap(sizeHint().width() > widest);
    resize(wordWrap() ? QSize(widest, heightForWidth(widest)) : sizeHint());
    // Centres the label again, now that its width is known.
    setTop(m_top);
    show();
    raise();
    m_sinceShown.start();
    m_hideTimer.start(timeFor(text, !m_waiting.isEmpty()));
}
