#pragma once

#include <QObject>
#include <QPoint>
#include <QTimer>
#include <QVector>

#include <functional>

class QWidget;

// Popups that open when the pointer comes over their button, or a finger taps it. They close when it goes
// away, and when something else is pressed. One is open at a time.
class ToolPopups final : public QObject
{
    Q_OBJECT

public:
    struct Popup
    {
        QWidget *button;
        QWidget *widget;
        std::function<QPoint()> place; // where its corner comes, in its parent
        QWidget *companion = nullptr; // opened from the popup, closed with it
        int reach = 0; // pixels around them that the pointer may stray
    };

    explicit ToolPopups(QObject *parent);

    void add(const Popup &popup);
    void close();

signals:
    void closed(QWidget *popup);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void open(int index);
    bool isInside(const QPoint &globalPos) const;
    void followPointer();

    QVector<Popup> m_popups;
    int m_open = -1;
    QPoint m_pointer; // as last seen
    QTimer m_check;
};
