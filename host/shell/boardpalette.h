#pragma once

#include <KvoPainter/boardtoolbase.h>

#include <QWidget>

class QButtonGroup;
class QHBoxLayout;
class QToolButton;

// What is drawn with, on the class board and on every shared window.
class BoardPalette final : public QWidget
{
    Q_OBJECT

public:
    explicit BoardPalette(QWidget *parent = nullptr);

    void putDown(); // back to the pointer

signals:
    void clearRequested(const QPoint &globalPos);

private:
    void addTool(QHBoxLayout *layout, const QString &icon, const QString &toolTip, const BoardToolBase &tool);
    void addColor(QHBoxLayout *layout, const QColor &color, const QString &name);
    void choose();

    QVector<BoardToolBase> m_tools;
    QVector<QColor> m_colors;
    QButtonGroup *m_toolButtons;
    QButtonGroup *m_colorButtons;
};
