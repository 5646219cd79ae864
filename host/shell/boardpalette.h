#pragma once

#include <KvoPainter/boardtoolbase.h>

#include <QWidget>

class QButtonGroup;
class QHBoxLayout;
class QToolButton;

// What is drawn with, on the class board and on every shared window. Folded, it is one button, with the tool
// that is in use.
class BoardPalette final : public QWidget
{
    Q_OBJECT

public:
    explicit BoardPalette(QWidget *parent = nullptr);

    void putDown(); // back to the pointer
    bool isDrawing() const; // holds another tool
    void setFolded(bool isFolded);
    bool isFolded() const;
    // At home, or where the user has moved it, as far as that lies in the room.
    void place(const QRect &room, const QPoint &home);

signals:
    void clearRequested(const QRect &button); // its place on the screen
    void resized(); // folded or unfolded

protected:
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    void addTool(QHBoxLayout *layout, const QString &icon, const QString &toolTip, const BoardToolBase &tool);
    void addColor(QHBoxLayout *layout, const QColor &color, const QString &name);
    void takePen();
    void choose();
    void followTool();
    void showToolInUse();

    QVector<BoardToolBase> m_tools;
    QVector<QColor> m_colors;
    QRect m_room;
    QPoint m_home;
    QPointF m_chosenPlace{-1, -1}; // of its corner, as a part of the room; below 0: at home
    QPoint m_hold; // where the mouse holds it; null when it doesn't
    QToolButton *m_unfold;
    QWidget *m_content; // all but the grip; hidden while folded
    QButtonGroup *m_toolButtons;
    QButtonGroup *m_colorButtons;
};
