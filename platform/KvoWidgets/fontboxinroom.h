#pragma once

#include "toolpopup.h"

#include <KvoPainter/boardtoolbase.h>

class ColorSwatch;
class QButtonGroup;
class QGridLayout;

// The style of a pen or of texts: shape, line, size and color. Its signals tell what the user chooses; the
// setters are silent.
class FontBoxInRoom final : public ToolPopup
{
    Q_OBJECT

public:
    enum Tool { Pen, Text };
    static constexpr int MoreColors = 12; // the id of the button behind the preset colors

    FontBoxInRoom(Tool tool, QWidget *parent);

    BoardToolType::ShapeType getSelectedShape() const;
    void setShape(int shape);
    BoardToolType::LineStyle getLineStyle() const;

    int getSelectedSize() const; // logical units
    void setSelectedSize(int size);
    void setSize(int index); // from the smallest, 0

    QColor getSelectedColor() const { return m_color; }
    void setSelectedColor(const QColor &color);
    void setColor(int index); // one of the preset colors
    void updataMorebuttonColor(const QColor &color); // transparent: it shows all

signals:
    void shapeChanged();
    void lineStyleChange();
    void sizeChanged();
    void colorChanged(int id); // a preset color, or MoreColors: that button was pressed, the color is the old

private:
    void addShapes(QGridLayout *layout);
    void addSizes(QGridLayout *layout);
    void addColors(QGridLayout *layout);

    const Tool m_tool;
    QButtonGroup *m_shapes;
    QButtonGroup *m_lineStyles;
    QButtonGroup *m_sizes; // by size
    QButtonGroup *m_colors;
    ColorSwatch *m_moreColors = nullptr;
    QColor m_color;
};
