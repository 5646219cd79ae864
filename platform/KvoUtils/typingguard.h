#pragma once

#include <QObject>
#include <QPointer>

class QKeyEvent;
class QWidget;

// When another member takes a text away, its writer still types a word or two. Those keys must not turn
// pages, press buttons or end up in another text: they count for nothing until the writer pauses, presses or
// scrolls somewhere, or until the text is back and takes them again. After a pause, letters still go to texts
// only.
class TypingGuard final : public QObject
{
    Q_OBJECT

public:
    // Before the event is delivered to the window.
    bool holdsBack(const QKeyEvent &event, const QObject *window);
    void onPressed() { m_isTyping = false; } // or scrolled: that ends a text on a board
    bool isTypingIn(const QWidget *text) const { return text && m_isTyping && m_text == text; }

protected:
    bool eventFilter(QObject *text, QEvent *event) override;

private:
    void follow();
    void setText(QWidget *text);
    void goBackToText();
    bool isTakenAway() const;
    bool hasPausedBefore(const QKeyEvent &event);

    QPointer<QWidget> m_text; // that had the last key
    QPointer<const QObject> m_window;
    ulong m_lastKey = 0; // its time as events have it: the program may have been busy
    bool m_isTyping = false;
    bool m_wasHidden = false; // the text, since its last key: another widget has the keys now
};
