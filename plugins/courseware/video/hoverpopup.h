#pragma once

#include <QObject>
#include <QPoint>
#include <QPointer>
#include <QTimer>

class QAbstractButton;

// Keeps a small window over its button: open while the pointer is at one of them, closed by a press elsewhere
// and whenever the window below moves, changes its size or hides.
class HoverPopup final : public QObject
{
    Q_OBJECT

public:
    // offset: of its corner from that of the button. button: its parent, and checked while it is open.
    HoverPopup(QAbstractButton *button, QWidget *popup, const QPoint &offset, QWidget *window);

    void openOnHover();

    void open();
    void openByHover();
    void leave(); // closes it unless the pointer is over it
    void close();
    void toggle();
    void stayAWhile(); // the user changes something in it from elsewhere

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    bool isUnder(const QPoint &globalPos) const; // popup or button

    QAbstractButton *m_button;
    const QPointer<QWidget> m_popup;
    const QPoint m_offset;
    const QPointer<QWidget> m_window;
    QTimer m_hideTimer;
    bool m_openedByHover = false; // then the click that follows asks for what is already there
};
