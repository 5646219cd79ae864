#include "typingguard.h"

#include "textwithkeys.h"

#include <LinkEngine/model.h>

#include <QApplication>
#include <QGraphicsView>
#include <QKeyEvent>
#include <QWidget>
#include <QWindow>

#include <utility>

static constexpr ulong PauseMs = 1000;

// To the next window, as the user wants. Web pages pass these keys on only later.
static bool leavesWindow(const QKeyEvent &event)
{
    const bool isTab = event.key() == Qt::Key_Tab || event.key() == Qt::Key_Backtab;
    return isTab && event.modifiers() & Qt::ControlModifier;
}

// Who teaches does so by Space, Return and Escape, too.
static bool leadsClass(const QKeyEvent &event)
{
    const QPointer<Model> model = Model::getInstance();
    return model && model->teaches() && (event.text().trimmed().isEmpty() || event.key() == Qt::Key_Escape);
}

static bool isWritten(const QKeyEvent &event)
{
    return event.key() == Qt::Key_Backspace
        || (!event.text().trimmed().isEmpty() && event.text().at(0).isPrint());
}

TypingGuard::TypingGuard(CoursewareAround coursewareAround)
    : m_coursewareAround(std::move(coursewareAround))
{ }

bool TypingGuard::holdsBack(const QKeyEvent &event, const QObject *window)
{
    if (QApplication::activePopupWidget())
        return false;
    if (QApplication::activeModalWidget())
        return holdsBackFromBox(event, window);
    if (leavesWindow(event)) {
        end();
        return false;
    }
    if (m_window == window)
        goBackToText();

    const QWidget *text = textWithKeys(QApplication::focusWidget());
    QWidget *courseware = m_coursewareAround(text);
    // While the line is broken a text lies in no courseware.
    const bool isElsewhere
        = text ? text != m_text && courseware && courseware != m_courseware : isTakenAway();
    const bool hasLeft = m_window != window && !isTakenAway(); // by a key of the desktop
    const bool isHeldBack = m_isWriting && isElsewhere && !hasLeft;
    // Or changes a text in another way.
    const bool isLetter = !event.text().isEmpty() && (text || !leadsClass(event));
    if (isHeldBack && !isLetter && event.timestamp() > m_lastKey + PauseMs)
        return false; // he has seen what is in front

    m_lastKey = event.timestamp();
    if (isHeldBack) {
        if (event.key() == Qt::Key_Escape) // for users without a mouse
            end();
        else if (text && isLetter)
            emit waitsForPress(courseware);
    } else if (event.type() == QEvent::KeyPress) {
        if (event.key() != Qt::Key_Space && event.key() != Qt::Key_Shift)
            m_lastLetter = isWritten(event) ? event.timestamp() : 0;
        m_window = window;
        m_sinceAct.start();
        follow(QApplication::focusWidget());
        // Once more when the key has done its work: it may have ended the text.
        const auto followOn = [this] {
            if (m_isWriting)
                follow(QApplication::focusWidget());
        };
        QMetaObject::invokeMethod(this, followOn, Qt::QueuedConnection);
    }
    return isHeldBack;
}

bool TypingGuard::holdsBackFromBox(const QKeyEvent &event, const QObject *window)
{
    // It has come up under his hands: a blank would press its button before he has read a word.
    const bool isUnread = m_isWriting && m_window != window && event.timestamp() - m_lastLetter < PauseMs;
    if (event.type() != QEvent::KeyPress) // a letter may come up after the key that has opened the box
        return isUnread;
    QWidget *focused = QApplication::focusWidget();
    // Other letters choose in a list, say.
    const bool isOfText = isWritten(event) && (isUnread || textWithKeys(focused));
    if (isOfText)
        m_lastLetter = event.timestamp();
    if (isUnread)
        return true;

    if (isOfText) { // others may close the box with the window behind it
        m_window = window;
        follow(focused);
    } else if (m_window == window && event.key() != Qt::Key_Space) {
        end(); // Return, say, closes it for himself
    }
    return false;
}

void TypingGuard::end()
{
    m_isWriting = false;
    m_inVain.invalidate();
}

bool TypingGuard::typesInVain() const
{
    constexpr int StoppedAfter = 2000; // ms
    return m_inVain.isValid() && !m_inVain.hasExpired(StoppedAfter);
}

void TypingGuard::onPressed(const QWidget *widget)
{
    end();
    m_sinceAct.start();
    if (QWidget *courseware = m_coursewareAround(widget))
        m_courseware = courseware;
}

void TypingGuard::onKeysTaken(QWidget *focused)
{
    const QWidget *courseware = m_coursewareAround(focused);
    if (m_isWriting || (courseware && courseware != m_courseware))
        return;
    m_window = focused->window()->windowHandle();
    follow(focused);
}

void TypingGuard::follow(QWidget *focused)
{
    setText(textWithKeys(focused));
    if (m_text)
        m_courseware = m_coursewareAround(m_text);
    m_hasLostKeys = false;
    m_isWriting = m_text;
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
    const bool isSwitched = event->type() == QEvent::EnabledChange;
    m_hasLostKeys |= isSwitched || event->type() == QEvent::Hide;
    if (isSwitched || event->type() == QEvent::Show)
        QMetaObject::invokeMethod(this, &TypingGuard::goBackToText, Qt::QueuedConnection);
    return false;
}

void TypingGuard::goBackToText()
{
    if (!m_isWriting || !m_hasLostKeys || isTakenAway())
        return;
    m_hasLostKeys = false;
    m_text->setFocus();
}

bool TypingGuard::isTakenAway() const
{
    if (!m_text || !m_text->isVisible() || !m_text->isEnabled())
        return true;
    // A board stays, and shows another page. The fields of web pages come and go by themselves.
    return qobject_cast<const QGraphicsView *>(m_text) && !textWithKeys(m_text);
}
