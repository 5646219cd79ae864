#pragma once

#include <QColor>

namespace Board {

enum PaintMode {
    Neutral = 0, // input passes through to the content
    FrameSelection = 1,
    Pen = 2,
    Text = 3,
    Eraser = 4,
    LassoSelection = 8,
};

} // namespace Board

namespace BoardToolType {

// Shapes and line styles travel as these numbers, and lie in files: never change one. Who doesn't know one
// yet draws a plain line, and keeps it.
enum ShapeType : quint8 {
    FreeHand = 0,
    Marker = 1,
    Line = 2,
    Arrow = 3,
    Rectangle = 4,
    Ellipse = 5,
    Chalk = 15,
};

enum LineStyle : quint8 {
    Solid = 0,
    Dashed = 1,
    Dotted = 2,
};

enum EraserType {
    WholeStroke = 0,
    Small = 1,
    Medium = 2,
    Large = 3,
};

} // namespace BoardToolType

// The tool in the user's hand. The subclasses only fill it, so a board may copy it as a BoardToolBase.
class BoardToolBase
{
public:
    explicit BoardToolBase(Board::PaintMode mode = Board::Neutral)
        : mode(mode)
    { }

    Board::PaintMode mode;
    BoardToolType::ShapeType shape = BoardToolType::FreeHand;
    BoardToolType::LineStyle lineStyle = BoardToolType::Solid;
    BoardToolType::EraserType eraser = BoardToolType::Small;
    int size = 0; // width of the line or height of the text, in logical units
    QColor color;
};

class BoardToolPen : public BoardToolBase
{
public:
    BoardToolPen(
        BoardToolType::ShapeType shape, int size, const QColor &color, BoardToolType::LineStyle style)
        : BoardToolBase(Board::Pen)
    {
        this->shape = shape;
        this->size = size;
        this->color = color;
        lineStyle = style;
    }
};

class BoardToolText : public BoardToolBase
{
public:
    BoardToolText(int size, const QColor &color)
        : BoardToolBase(Board::Text)
    {
        this->size = size;
        this->color = color;
    }
};

class BoardToolEraser : public BoardToolBase
{
public:
    explicit BoardToolEraser(BoardToolType::EraserType type)
        : BoardToolBase(Board::Eraser)
    {
        eraser = type;
    }
};
