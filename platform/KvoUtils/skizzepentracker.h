#pragma once

#include "textwithkeys.h"
#include "typingguard.h"

#include <QKeyEvent>
#include <QList>
#include <QObject>
#include <QPointer>
#include <QScopedValueRollback>
#include <QWidget>

// What drives the shared windows of a class besides their own controls: presenter pen, keyboard and
// assistant. Each request is one signal, for the window that the user works on: the one pressed last, or that
// came to the top since. GUI thread only.
class SkizzePenTracker final : public QObject
{
    Q_OBJECT

public:
    static SkizzePenTracker *instance();

    // The windows that are shown now, the top-most last.
    void updateCoursewareWidget(const QList<QWidget *> &windows);
    // While the result lives, other members arrange them. Who is about to write may not have seen it.
    [[nodiscard]] QScopedValueRollback<bool> followOthers()
    {
        return QScopedValueRollback<bool>(m_isByOthers, true);
    }
    void endWriting() { m_typing.end(); } // the user has asked for another window
    // The one that shows on the extended screen, for the keys that are pressed there.
    void setExtendedWidget(QWidget *window) { m_extended = window; }
    // False after a press beside the windows, on the classroom's own board.
    bool isActiveOnCourseware() const { return m_active; }
    // The user has typed there, and pressed or scrolled nowhere since.
    bool isWritingIn(QWidget *focused) const { return m_typing.isWritingIn(textWithKeys(focused)); }
    bool isWritingBeside(QWidget *text) const { return m_typing.isWritingBeside(textWithKeys(text)); }
    // He writes there, or has pressed there to do so.
    bool isTurnedTo(QWidget *text) const;

    // For the driver of the pen.
    enum Button { PageUp, PageDown, NextCourseware, MinRestore };
    void pressPenButton(Button button, bool twice);

signals:
    void coursewarePressed(QWidget *window);
    void turnedTo(QWidget *window); // the same, also on the extended screen; null: the classroom's own board
    void penActivedOn(QWidget *window);
    void penDeactivedOn(QWidget *window);
    // Keys that turn pages, while no text is being entered. An accepted event goes no further.
    void coursewareWatchedKeyPressed(QWidget *window, QKeyEvent *event);
    void coursewareWatchedKeyReleased(QWidget *window, QKeyEvent *event);
    void videowidgetKeyPressed(QKeyEvent *event);
    void waitsForPress(QWidget *window); // somebody types there who was writing elsewhere
    void waitsForTool(QWidget *window); // somebody types there, and no text takes it
    void writesBehind(QWidget *window, QWidget *covered); // after a pause, in a text that it covers

    void coursewarePageUpClicked(QWidget *window);
    void coursewarePageUpDblClicked(QWidget *window);
    void coursewarePageDownClicked(QWidget *window);
    void coursewarePageDownDblClicked(QWidget *window);
    void minRestoreToggled();
    void nextCoursewareRequest();

    // From the assistant. Whoever carries them out sets ok and msg before the signal returns.
    void coursewareTurnToNextPage(QWidget *window, int count, bool &ok, QString &msg);
    void coursewareTurnToPrevPage(QWidget *window, int count, bool &ok, QString &msg);
    void coursewareTurnToPage(QWidget *window, int page, bool &ok, QString &msg);
    void coursewareTurnToNextStep(QWidget *window, bool &ok, QString &msg);
    void coursewareTurnToPrevStep(QWidget *window, bool &ok, QString &msg);
    void coursewarePreview(QWidget *window, bool show, bool &ok, QString &msg);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    SkizzePenTracker();

    QWidget *topmost() const { return m_windows.isEmpty() ? nullptr : m_windows.last().data(); }
    QWidget *windowAround(const QWidget *widget) const; // null: it lies beside them
    QWidget *coverOf(QWidget *text) const; // what lies over the place where he writes; null: he sees it
    void setActive(QWidget *window);
    void onPressed(const QPoint &globalPos);
    QWidget *turnedFrom(const QWindow *window) const;
    bool onKey(QKeyEvent *event, QWidget *courseware);

    QList<QPointer<QWidget>> m_windows;
    QPointer<QWidget> m_active;
    QPointer<QWidget> m_extended;
    QPointer<QWidget> m_pressed; // last
    TypingGuard m_typing;
    bool m_isByOthers = false;
};
