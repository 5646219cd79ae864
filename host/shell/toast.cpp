#include "toast.h"

#include "shellstyle.h"

#include <KvoTouchSupport/kvotouch.h>

#include <QWindow>

namespace {

constexpr int LongestMs = 4000;
constexpr int ShortestMs = 1500; // until it has been read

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
    m_hideTimer.setInterval(LongestMs);
    connect(&m_hideTimer, &QTimer::timeout, this, &QWidget::hide);
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this, [this] {
        if (m_hideTimer.isActive() && m_hideTimer.remainingTime() < LongestMs - ShortestMs)
            hide();
    });
}

void Toast::setTop(int top)
{
    m_top = top;
    move((parentWidget()->width() - width()) / 2, m_top);
}

void Toast::showText(const QString &text)
{
    const int widest = parentWidget()->width() - 48;
    setText(text);
    setWordWrap(false);
    setWordWrap(sizeHint().width() > widest);
    resize(wordWrap() ? QSize(widest, heightForWidth(widest)) : sizeHint());
    setTop(m_top);
    show();
    raise();
    m_hideTimer.start();
}

void Toast::showUntilNext(const QString &text)
{
    showText(text);
    m_hideTimer.stop();
}
