#pragma once

#include <QObject>
#include <QPointer>
#include <QTimer>

class QWidget;
class SharingWidget;
class WindowStack;

// Decides who has the keys once windows have come, gone or changed places: the window in front, whoever has
// done it. Only a text that isn't hidden keeps them: its writer goes on there, whatever others open beside
// it, or over it.
//
// Whatever else goes out of sight leaves them to the client's window, and so to the window in front.
class Keyboard final : public QObject
{
    Q_OBJECT

public:
    // While the line is broken, and windows await the class, the keys stay where they are.
    Keyboard(const WindowStack &windows, const WindowStack &awaited);

    void watch(QWidget *window);
    void settleSoon() { m_settling.start(); } // once for all changes of a moment
    void giveToFront(); // also from a text: the user has asked for the window in front

    // Before the widget goes out of sight: Qt would give the keys to any other one, also to a covered text.
    static void takeFrom(QWidget *widget);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void settle();
    bool isKept(QWidget *focused, const SharingWidget *front) const;

    const WindowStack &m_windows;
    const WindowStack &m_awaited;
    QPointer<QWidget> m_given; // by the last decision; null once the user has pressed there
    QTimer m_settling;
};
