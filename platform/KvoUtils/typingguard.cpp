#include "typingguard.h"

#include "textwithkeys.h"

#include <QApplication>
#include <QGraphicsView>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>

#include <utility>

// To the next window, as the user wants. Web pages pass these keys on only later.
static bool leavesWindow(const QKeyEvent &event)
{
    const bool isTab = event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
    return isTab && event.modifiers() & Qt::ControlModifier;
}

// With another key only: it says nothing about where the user looks.
static bool isModifier(const QKeyEvent &event)
{
    switch (event.key()) {
    case Qt::Key_Shift:
    case Qt::Key_Control:
    case Qt::Key_Alt:
    case Qt::Key_AltGr:
    case Qt::Key_Meta:
    case Qt::Key_CapsLock:
        return true;
    default:
        return false;
    }
}

// Of a text. Where there is none, a blank would turn the pages of the whole class.
static bool isLetter(const QKeyEvent &event)
{
    const QChar letter = event.text().isEmpty() ? QChar() : event.text().at(0);
    return letter.isPrint() || letter == '\b' || letter == '\r';
}

bool TypingGuard::holdsBack(const QKeyEvent &event, const QObject *window, QWidget *courseware)
{
    if (QApplication::activePopupWidget() || QApplication::activeModalWidget())
        return false;
    if (leavesWindow(event)) {
        m_isTyping = false;
        return false;
    }
    if (m_window == window)
        goBackToText();
    if (isModifier(event))
        return false;
    const bool hasPaused = hasPausedBefore(event); // and has seen what is in front now
    const QWidget *text = textWithKeys(QApplication::focusWidget());
    const bool isUnasked = m_isTyping && text && courseware && courseware != m_chosen && text != m_text;
    const bool isTaken = m_isTyping && m_window == window && isTakenAway();
    const bool isForFront = hasPaused && (text || !isLetter(event));
    const bool isChosen = text && courseware;
    if (isUnasked ? !event.text().isEmpty() : isTaken && !isForFront && !isChosen) {
        if (event.key() == Qt::Key_Escape) { // for users without a mouse
            m_isTyping = false;
            if (isUnasked)
                m_chosen = courseware;
        } else if (isUnasked && hasPaused) {
            emit waitsForPress(courseware);
        }
        return true;
    }
    if (event.type() != QEvent::KeyPress || isUnasked)
        return false;
    m_window = window;
    follow();
    // Once more when the key has done its work: it may have ended the text.
    const auto followOn = [this] {
        if (m_isTyping)
            follow();
    };
    QMetaObject::invokeMethod(this, followOn, Qt::QueuedConnection);
    return false;
}

void TypingGuard::onKeysTaken(QWidget *focused, const QWidget *courseware)
{
    const bool isUnasked = courseware && courseware != m_chosen;
    if (m_isTyping || isUnasked || !textWithKeys(focused))
        return;
    const QObject *window = focused->window()->windowHandle();
    m_window = window;
    setText(textWithKeys(focused));
    m_isTyping = true;
}

void TypingGuard::follow()
{
    setText(textWithKeys(QApplication::focusWidget()));
    m_wasHidden = false;
    m_isTyping = m_text;
}

void TypingGuard::setText(QWidget *text)
{
    if (text == m_text)
        return;
    if (m_text)
        m_text->removeEventFilter(this);
    m_text = text;
    if (m_text)
        m_text->installEventFilter(this);
}

bool TypingGuard::eventFilter(QObject *, QEvent *event)
{
    m_wasHidden |= event->type() == QEvent::Hide;
    if (event->type() == QEvent::Show)
        QMetaObject::invokeMethod(this, &TypingGuard::goBackToText, Qt::QueuedConnection);
    return false;
}

void TypingGuard::goBackToText()
{
    if (!m_isTyping || !m_wasHidden || isTakenAway())
        return;
    m_wasHidden = false;
    m_text->setFocus();
}

bool TypingGuard::isTakenAway() const
{
    if (!m_text || !m_text->isVisible() || !m_text->isEnabled())
        return true;
    // A board stays, and shows another page. The fields of web pages come and go by themselves.
    return qobject_cast<const QGraphicsView *>(m_text) && !textWithKeys(m_text);
}

bool TypingGuard::hasPausedBefore(const QKeyEvent &event)
{
    constexpr ulong PauseMs = 1000;
    if (event.type() != QEvent::KeyPress)
        return false;
    return event.timestamp() > std::exchange(m_lastKey, event.timestamp()) + PauseMs;
}
