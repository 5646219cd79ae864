#pragma once

#include <KvoPainter/boardtoolbase.h>

#include <QWidget>

class QButtonGroup;
class QHBoxLayout;
class QToolButton;

// What is drawn with, on the class board and on every shared window. Where it would cover them, it is folded
// to one button while nothing is drawn.
class BoardPalette final : public QWidget
{
    Q_OBJECT

public:
    explicit BoardPalette(QWidget *parent = nullptr);

    void putDown(); // back to the pointer

    void setFolding(bool folding); // begins folded; else always unfolded
    bool isUnfolded() const; // and could be folded
    void fold();
    // At home, or where the user has moved it, as far as that lies in the room.
    void place(const QRect &room, const QPoint &home);

signals:
    void clearRequested(const QPoint &globalPos);
    void resized(); // folded or unfolded by the user

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    void addTool(QHBoxLayout *layout, const QString &icon, const QString &toolTip, const BoardToolBase &tool);
    void addColor(QHBoxLayout *layout, const QColor &color, const QString &name);
    void choose();
    void setFolded(bool isFolded);

    QVector<BoardToolBase> m_tools;
    QVector<QColor> m_colors;
    QRect m_room;
    QPoint m_home;
    QPointF m_chosenPlace{-1, -1}; // of its corner, as a part of the room; below 0: at home
    QPoint m_hold; // where the mouse holds it; null when it doesn't
    bool m_isFolding = false;
    QToolButton *m_unfold;
    QWidget *m_content; // all but the grip, while unfolded
    QButtonGroup *m_toolButtons;
    QButtonGroup *m_colorButtons;
};
