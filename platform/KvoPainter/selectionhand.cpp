/*
 * Turns presses, drags and keys into a selection of board items and into edits that move or remove
 * them. A press on the frame keeps the selection, another one starts anew; after that, an empty
 * m_outline tells drag and release that items are moved and no outline is drawn. While a drag
 * lasts, move changes only the document, and release hands the outcome in m_move to the layer as
 * one edit. The selection is kept as ids and looked up at each use, so items that are gone drop
 * out by themselves.
 */
#include "selectionhand.h"

#include "boardlayer.h"
#include "ink.h"

#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoPainterBase/kvopainter.h>
#include <LinkEngine/model.h>

#include <QGraphicsScene>
#include <QGraphicsView>
#include <QKeyEvent>
#include <QPainter>

#include <algorithm>

namespace {

const QColor FrameColor(0x2a, 0x82, 0xe4);

QVector<QPointF> samples(const BoardItem &item)
{
    if (item.isLine())
        return Ink::samples(item, 20);

    // A grid of 5 by 5 points with the edges: at a width of 100 they lie at 0, 25, 50, 75 and 100.
    constexpr int Steps = 4;
    QVector<QPointF> points;
    for (int i = 0; i <= Steps; ++i) {
        for (int j = 0; j <= Steps; ++j)
            points.append(
                item.bounds.topLeft() + QPointF(item.bounds.width() * i, item.bounds.height() * j) / Steps);
    }
    return points;
}

void paintDeleteButton(QPainter &painter, const QRectF &button)
{
    if (button.isEmpty())
        return;
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(FrameColor);
    painter.drawEllipse(button);
    const double inset = button.width() / 3;
    const QRectF cross = button.adjusted(inset, inset, -inset, -inset);
    painter.setPen(QPen(Qt::white, button.width() / 10, Qt::SolidLine, Qt::RoundCap));
    painter.drawLine(cross.topLeft(), cross.bottomRight());
    painter.drawLine(cross.topRight(), cross.bottomLeft());
    painter.restore();
}

} // namespace

SelectionHand::SelectionHand(const BoardToolBase &tool, BoardLayer &layer, const QGraphicsScene &scene)
    : BoardHand(tool, layer)
    , m_scene(scene)
{ }

SelectionHand::~SelectionHand()
{
    // The box belongs to the view and could outlive this hand, which its answer still uses. If it
    // has deleted itself already, the pointer is null.
    delete m_question;
}

void SelectionHand::press(const QPointF &place)
{
    m_last = place;
    // Comes before the frame, since at the upper edge of the board the button may lie over it.
    if (deleteButton().contains(place)) {
        deleteSelection();
        return;
    }
    if (frame().contains(place))
        return;

    m_selected.clear();
    const BoardItem *item = m_layer.document().itemAt(place, reach());
    // What is taken here can be moved by the same drag. Anything else under the press only begins
    // an outline, and release decides whether it was a click.
    if (item && mayTake(*item) && !isWrittenOn(*item))
        m_selected.append(item->id);
    else
        m_outline.append(place);
}

void SelectionHand::drag(const QPointF &place)
{
    if (m_outline.isEmpty()) {
        move(toBoard(place) - toBoard(m_last));
        m_last = place;
    } else if (m_tool.mode == Board::LassoSelection) {
        m_outline.append(place);
    } else {
        // Here m_last stays where the press was, as the fixed corner; while items move it goes
        // along.
        m_outline = QRectF(m_last, place).normalized();
    }
}

void SelectionHand::release()
{
    if (!m_outline.isEmpty())
        select(std::exchange(m_outline, {}));
    if (m_move.places.isEmpty())
        return;
    // Must come before the edit, as it may replace m_move by a corrected one.
    bringBack();
    m_layer.edit(std::exchange(m_move, {}));
}

void SelectionHand::finish()
{
    // Ends a move or an outline that is still under way, so that a move reaches the layer before
    // the selection goes.
    release();
    m_selected.clear();
}

void SelectionHand::deleteSelection()
{
    if (!mustAsk()) {
        remove();
        return;
    }
    delete m_question;
    m_question = new KvoMessageBox(m_scene.views().first(), KvoMessageBox::Classroom, qtTrId("ID_Question"),
        qtTrId("ID_Board_DeleteForAll"), QMessageBox::Yes | QMessageBox::No, QMessageBox::No);
    m_question->setAttribute(Qt::WA_DeleteOnClose);
    QObject::connect(m_question, &QDialog::finished, m_question, [this](int answer) {
        // The box doesn't block, so the selection may have changed or gone by the time of the
        // answer.
        if (answer != QMessageBox::Yes || selection().isEmpty())
            return;
        remove();
        const auto *board = qobject_cast<const KvoPainterBase::KvoPainter *>(m_scene.views().first());
        const QByteArray name = board ? board->moleFileInfo().name : QByteArray();
        if (const QPointer<Model> model = Model::getInstance(); model && !name.isEmpty())
            model->tellCleared(QString::fromUtf8(name));
    });
    m_question->open();
}

bool SelectionHand::mustAsk() const
{
    const QVector<const BoardItem *> items = selection();
    // One item of somebody else is enough for the question.
    return std::any_of(items.begin(), items.end(), [this](const BoardItem *item) { return isOthers(*item); });
}

void SelectionHand::remove()
{
    if (!selection().isEmpty())
        m_layer.edit(RemoveItems{m_selected});
    m_selected.clear();
}

bool SelectionHand::keyPress(const QKeyEvent &event)
{
    if (selection().isEmpty())
        return false;

    const int step = qRound(5 * m_pixel * BoardPrecision);
    switch (event.key()) {
    case Qt::Key_Delete:
    case Qt::Key_Backspace:
        deleteSelection();
        return true;
    case Qt::Key_Escape:
        m_selected.clear();
        return true;
    case Qt::Key_Left:
        move({-step, 0});
        break;
    case Qt::Key_Right:
        move({step, 0});
        break;
    case Qt::Key_Up:
        move({0, -step});
        break;
    case Qt::Key_Down:
        move({0, step});
        break;
    default:
        return false;
    }
    // Only the arrow keys get here. Each stroke is an edit of its own, and m_move is left empty,
    // or the next release would send it again.
    m_layer.edit(std::exchange(m_move, {}));
    return true;
}

QRectF SelectionHand::area() const
{
    // Leaves room for the lines, which are drawn half outside their shapes.
    const double margin = 2 * m_pixel;
    return (frame() | deleteButton() | m_outline.boundingRect()).adjusted(-margin, -margin, margin, margin);
}

void SelectionHand::paint(QPainter &painter) const
{
    QPen pen(FrameColor, 1, Qt::DashLine);
    pen.setCosmetic(true);
    painter.setPen(pen);
    painter.setBrush(Qt::NoBrush);
    painter.drawRect(frame());
    paintDeleteButton(painter, deleteButton());

    QColor inside = FrameColor;
    inside.setAlpha(24);
    painter.setBrush(inside);
    painter.drawPolygon(m_outline);
}

QVector<const BoardItem *> SelectionHand::selection() const
{
    QVector<const BoardItem *> items;
    for (const BoardId &id : m_selected) {
        if (const BoardItem *item = m_layer.document().item(id))
            items.append(item);
    }
    return items;
}

QRectF SelectionHand::frame() const
{
    // Stays empty without a selection, so no press counts as inside it and there is no delete
    // button.
    QRectF frame;
    for (const BoardItem *item : selection())
        frame |= item->bounds;
    return frame;
}

QRectF SelectionHand::deleteButton() const
{
    const QRectF frame = this->frame();
    if (frame.isEmpty())
        return {};
    QRectF button(0, 0, 4 * reach(), 4 * reach());
    const QRectF board = m_scene.sceneRect();
    // The button stands on the upper right corner of the frame, but is pushed in at the edges of
    // the board. With a board from 0 to 1000 and a button of 40, a frame that ends at 980 gets it
    // at 960, and one whose top is at 10 gets its lower edge at 40.
    button.moveLeft(qMin(frame.right(), board.right() - button.width()));
    button.moveBottom(qMax(frame.top(), board.top() + button.height()));
    return button;
}

// Who frames some of what is written there doesn't want to pull the picture away from under it. After a click
// it can be moved.
bool SelectionHand::isWrittenOn(const BoardItem &item) const
{
    const auto &items = m_layer.document().items();
    // Only items with a greater id than the picture's count, which the order of the map gives
    // without a look at the others.
    return item.isPicture()
        && std::any_of(items.upper_bound(item.id), items.end(), [&item](const auto &entry) {
               const BoardItem &other = entry.second;
               return !other.isPicture() && !other.hidden && other.bounds.intersects(item.bounds);
           });
}

void SelectionHand::select(const QPolygonF &outline)
{
    const QRectF size = outline.boundingRect();
    if (qMax(size.width(), size.height()) < reach()) { // a click
        // This is also how a picture that is written on gets selected, since press passes it over.
        if (const BoardItem *item = m_layer.document().itemAt(outline.first(), reach()))
            mayTake(*item) ? m_selected.append(item->id) : tellThatMarksStay();
        return;
    }
    bool meetsMarks = false;
    for (const auto &[id, item] : m_layer.document().items()) {
        if (m_selected.size() == BoardLimits::ListLength)
            break;
        // Spares the samples of items that can't have a point inside.
        if (!item.bounds.intersects(outline.boundingRect()))
            continue;
        const QVector<QPointF> points = samples(item);
        // Where a lasso crosses itself, parts that it encloses twice count as outside.
        const int inside = std::count_if(points.begin(), points.end(),
            [&](const QPointF &point) { return outline.containsPoint(point, Qt::OddEvenFill); });
        // Of the 25 points of a grid 13 must be inside: 2 * 12 is less than 25, 2 * 13 is not.
        if (2 * inside < points.size())
            continue;
        if (mayTake(item))
            m_selected.append(id);
        else
            meetsMarks = true;
    }
    // If something else was selected, the marks are passed over silently.
    if (m_selected.isEmpty() && meetsMarks)
        tellThatMarksStay();
}

void SelectionHand::move(const QPoint &distance)
{
    if (selection().isEmpty())
        return;
    m_move = {m_layer.document().nextId(), {}};
    // These are whole offsets, not distances, so each move can replace the one before: from 100,
    // two steps of 10 give 110 and then 120, and the 120 is all that has to be sent.
    for (const BoardItem *item : selection())
        m_move.places.append({item->id, item->offset + distance});
    m_layer.document().apply(m_move);
}

// Nobody would find what was dragged beside the board, or below what shows if that is its last page.
void SelectionHand::bringBack()
{
    QRectF board = m_scene.sceneRect();
    const QGraphicsView *view = m_scene.views().first();
    if (m_pageHeight == 0)
        board &= view->mapToScene(view->viewport()->rect()).boundingRect();
    const QRectF frame = this->frame();
    // It is enough if a part of it can still be seen.
    if (frame.intersects(board))
        return;
    // On a board from 0 to 1000, a frame 200 wide that was dropped at 1100 goes to 800, and one at
    // -300 goes to 0. If it is larger than the board, its left and top edges win.
    const QPointF inside(qMax(board.left(), qMin(frame.left(), board.right() - frame.width())),
        qMax(board.top(), qMin(frame.top(), board.bottom() - frame.height())));
    move(toBoard(inside - frame.topLeft()));
}
