/*
 * Composes a board of two pages in memory and saves it as a file. writeBoard() places texts and
 * shapes in page units, counted from the top left of the first page; write() and draw() convert
 * these points with toBoard() and fill an item, and add() numbers it and works out its bounds. The
 * result of saving is returned to the caller.
 */
#include "sampleboard.h"

#include <KvoPainter/boardpainting.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/ink.h>

#include <QtMath>

namespace {

constexpr QSize Page(1280, 590);

void add(BoardSnapshot &board, BoardItem item)
{
    // Ids count from 1 in the order of adding. They stay distinct because nothing is removed from
    // the board.
    item.id = {board.items.size() + 1, 1};
    // The bounds come from the item's content, so text, size and points must be set before add()
    // is called.
    item.bounds = item.isText() ? textArea(item) : Ink::bounds(item);
    board.items.emplace(item.id, item);
}

void write(BoardSnapshot &board, const QPointF &corner, int size, const QColor &color, const QString &text)
{
    BoardItem item;
    item.text = text;
    item.size = size;
    item.color = color.rgba();
    item.points = {toBoard(corner)};
    // The text may reach the right edge of the page: from x = 440 it gets 1280 - 440 = 840. This
    // takes the corner as given, before toBoard().
    item.textWidth = int(Page.width() - corner.x());
    add(board, item);
}

void draw(BoardSnapshot &board, BoardToolType::ShapeType shape, int size, const QColor &color,
    const QVector<QPointF> &way)
{
    BoardItem item;
    item.shape = shape;
    item.size = size;
    item.color = color.rgba();
    for (const QPointF &point : way)
        item.points.append(toBoard(point));
    add(board, item);
}

QVector<QPointF> waves(const QPointF &start, double width)
{
    QVector<QPointF> way;
    // A point every 12 units, both ends included if the width is a multiple of 12: 900 gives 76
    // points. The curve swings 10 up and down, and repeats after about 176.
    for (double x = 0; x <= width; x += 12)
        way.append(start + QPointF(x, 10 * qSin(x / 28)));
    return way;
}

} // namespace

bool writeBoard(const QString &path)
{
    using namespace BoardToolType;
    const QColor white(0xF5, 0xF5, 0xF5);
    const QColor yellow(0xFF, 0xC5, 0x3D);
    const QColor blue(0x4C, 0x9B, 0xFF);

    BoardSnapshot board;
    board.page = Page;
    board.pages = 2;
    board.color = QColor(0x25, 0x25, 0x25);

    write(board, {60, 40}, 56, white, QStringLiteral("Where does rain come from?"));
    draw(board, Ellipse, 6, yellow, {{1010, 70}, {1130, 190}});
    draw(board, Chalk, 12, blue, waves({80, 500}, 900));
    draw(board, Arrow, 4, white, {{300, 460}, {420, 260}});
    write(board, {440, 230}, 36, white, QStringLiteral("vapour"));
    draw(board, Arrow, 4, white, {{600, 250}, {800, 250}});
    write(board, {820, 230}, 36, white, QStringLiteral("clouds"));
    draw(board, Arrow, 4, white, {{880, 290}, {820, 460}});

    // The second page lies right below the first, so its heading stands at y = 590 + 40 = 630.
    const double second = Page.height();
    write(board, {60, second + 40}, 56, white, QStringLiteral("For next week"));
    write(board, {60, second + 150}, 36, yellow,
        QStringLiteral("Measure the rain of seven days.\nBring your figures along."));
    return board.saveBoardFile(path);
}
