#pragma once

#include <QObject>
#include <QPointer>

class QKeyEvent;
class QWidget;

// Who writes a text goes on for a word or two after another member has taken it away. That must not turn
// pages, press buttons or end up in another text: his keys count for nothing until he presses or scrolls
// somewhere, or until the text is back. Then he goes on in it.
class TypingGuard final : public QObject
{
    Q_OBJECT

public:
    // Before the event is delivered to the window.
    bool holdsBack(const QKeyEvent &event, const QObject *window);
    void onPressed() { m_isTyping = false; } // or scrolled: that ends a text on a board
    bool isTypingIn(const QWidget *text) const { return m_isTyping && m_text == text; }

protected:
    bool eventFilter(QObject *text, QEvent *event) override;

private:
    void follow();
    void setText(QWidget *text);
    void goBackToText();
    bool isTakenAway() const;

    QPointer<QWidget> m_text; // that had the last key
    QPointer<const QObject> m_window;
    bool m_isTyping = false;
    bool m_wasHidden = false; // the text, since its last key: another widget has the keys now
};
