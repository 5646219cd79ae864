#pragma once

#include <QObject>
#include <QPointer>

class QKeyEvent;
class QWidget;

// Whoever types may look at his keys, and not see what others do meanwhile.
//
// A text that they have brought to the front takes nothing from him until he has chosen that window himself.
// When they take away the text that he is writing, letters count for nothing until he presses or scrolls
// somewhere, and other keys until he pauses: they would turn pages or press buttons. Once that text is back
// it takes them again.
class TypingGuard final : public QObject
{
    Q_OBJECT

public:
    // Before the event is delivered to the window; in the courseware that has the keys, if one has.
    bool holdsBack(const QKeyEvent &event, const QObject *window, QWidget *courseware);
    // Its user has pressed there, opened it or brought it forward.
    void choose(QWidget *courseware) { m_chosen = courseware; }
    QWidget *chosen() const { return m_chosen; }
    // By others, from a widget in that courseware: he may be about to write there.
    void onKeysTaken(QWidget *focused, const QWidget *courseware);
    void onPressed() { m_isTyping = false; } // or scrolled: that ends a text on a board
    bool isTypingIn(const QWidget *text) const { return text && m_isTyping && m_text == text; }

signals:
    void waitsForPress(QWidget *courseware); // what has just been typed there counts for nothing

protected:
    bool eventFilter(QObject *text, QEvent *event) override;

private:
    void follow();
    void setText(QWidget *text);
    void goBackToText();
    bool isTakenAway() const;
    bool hasPausedBefore(const QKeyEvent &event);

    QPointer<QWidget> m_chosen;
    QPointer<QWidget> m_text; // that had the last key, or would have had the next one
    QPointer<const QObject> m_window;
    ulong m_lastKey = 0; // its time as events have it: the program may have been busy
    bool m_isTyping = false;
    bool m_wasHidden = false; // the text, since its last key: another widget has the keys now
};
