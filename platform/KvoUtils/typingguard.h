#pragma once

#include <QElapsedTimer>
#include <QObject>
#include <QPointer>

#include <functional>

class QKeyEvent;
class QWidget;

// Whoever types may look at his keys, and not see what others do meanwhile. So his letters belong to the
// window in which he writes, until he presses or scrolls somewhere, or asks for another one: they go into no
// text that others bring to the front, nor do they turn its pages or press its buttons. Other keys do once he
// has paused. When his text is back it takes them again.
//
// It is the same with letters that no text takes, say because he has forgotten to press.
//
// A box that comes up meanwhile waits until he has paused, too.
//
// Who writes nowhere yet may begin in whatever is in front.
class TypingGuard final : public QObject
{
    Q_OBJECT

public:
    using CoursewareAround = std::function<QWidget *(const QWidget *)>; // null: it lies beside them

    explicit TypingGuard(CoursewareAround coursewareAround);

    // Before the event is delivered to the window.
    bool holdsBack(const QKeyEvent &event, const QObject *window);
    void onPressed(const QWidget *widget);
    void onKeysTaken(QWidget *focused); // by others: who has pressed there was about to write
    void onLetterInVain() { m_inVain.start(); }
    bool typesInVain() const; // and hasn't stopped yet
    void onCovered() { m_isWriting |= typesInVain(); } // others have brought another courseware to the front
    void end();
    bool isWritingIn(const QWidget *text) const { return text && m_isWriting && m_text == text; }
    bool isWritingBeside(const QWidget *text) const { return text && m_isWriting && m_text != text; }
    bool hasPaused() const { return !m_sinceAct.isValid() || m_sinceAct.hasExpired(LongPauseMs); }

signals:
    void waitsForPress(QWidget *courseware); // what has just been typed there counts for nothing

protected:
    bool eventFilter(QObject *text, QEvent *event) override;

private:
    static constexpr int LongPauseMs = 3000; // he has looked up

    bool holdsBackFromBox(const QKeyEvent &event, const QObject *window);
    void follow(QWidget *focused);
    void setText(QWidget *text);
    void goBackToText();
    bool isTakenAway() const;

    const CoursewareAround m_coursewareAround;
    QPointer<QWidget> m_courseware; // in which he writes, or has pressed last
    QPointer<QWidget> m_text;
    QPointer<const QObject> m_window;
    ulong m_lastKey = 0; // for his text. Its time as events have it: the program may have been busy
    QElapsedTimer m_sinceAct; // his last press or key
    ulong m_lastLetter = 0; // 0: another key has followed, which may open a box
    QElapsedTimer m_inVain; // since the last letter that no text has taken
    bool m_isWriting = false;
    bool m_hasLostKeys = false; // the text, since its last one: it was hidden or switched off
};
