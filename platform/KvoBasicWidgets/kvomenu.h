#pragma once

#include <QAction>
#include <QPainterPath>
#include <QPointer>
#include <QWidget>

class QVBoxLayout;

// A list of actions and, if wished, an arrow that points at its button. It opens as a popup with exec(), or
// stands in a window that shows and hides it itself, and has a shadow there: see carpace().
class KvoMenu final : public QWidget
{
    Q_OBJECT

public:
    enum Look { Dark = 0, Light = 2, DarkBesideTools = 5 };

    static constexpr int ShadowWidth = 10; // on all sides, part of the menu's size; empty around a popup

    explicit KvoMenu(int look, QWidget *parent = nullptr);

    void setItemMargins(const QMargins &margins);

    // The arrow stands on the top or bottom edge and begins `offset` pixels behind the ground's left end.
    void setArrow(Qt::Alignment edge, int offset);
    void setArrowSize(const QSize &size); // empty: no arrow

    // The slot is a member of the receiver, or any callable without arguments that lives as long as it.
    template <class Receiver, class Slot>
    QAction *addAction(
        const QString &text, const Receiver *receiver, Slot slot, const QKeySequence &shortcut = {})
    {
        QAction *action = appendAction(text, shortcut);
        connect(action, &QAction::triggered, receiver, slot);
        return action;
    }
    void addSeparator();

    // Opens the menu with its top left corner, shadow included, at a point of the screen, and returns when it
    // has closed: the chosen action, or nothing. The action has been triggered then.
    QPointer<QAction> exec(const QPoint &pos);

    // The menu as a child of this widget, hidden; whoever asked shows and hides it.
    QWidget *carpace(QWidget *parent);

signals:
    void signalEnterEvent();
    void signalLeaveEvent();
    void closed(); // it is hidden, with or without a choice

protected:
    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QAction *appendAction(const QString &text, const QKeySequence &shortcut);
    void choose(QAction *action);
    QRectF ground() const;
    QPainterPath outline() const; // with the arrow
    bool isLight() const { return m_look == Light; }

    const int m_look;
    QVBoxLayout *m_layout;
    QMargins m_itemMargins{12, 0, 12, 0};
    Qt::Alignment m_arrowEdge = Qt::AlignTop;
    int m_arrowOffset = -1; // none yet
    QSize m_arrowSize{10, 5};
    QPointer<QAction> m_chosen;
};
