#include "texthand.h"

#include "boardlayer.h"
#include "boardletters.h"
#include "boardpainting.h"

#include <KvoTouchSupport/kvotouch.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QAbstractTextDocumentLayout>
#include <QClipboard>
#include <QGraphicsScene>
#include <QGraphicsTextItem>
#include <QGraphicsView>
#include <QGuiApplication>
#include <QInputMethod>
#include <QInputMethodEvent>
#include <QKeyEvent>
#include <QScopedValueRollback>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextLayout>
#include <QtMath>
#include <QWindow>

#include <algorithm>
#include <cmath>
#include <utility>

// Another one may paste a text meanwhile.
static constexpr int MostLetters = BoardLimits::TextLetters - BoardLimits::TextLength;

// That was written, or taken out.
static BoardId lastLetter(const ChangeText &edit)
{
    return edit.text.isEmpty() ? edit.gone.last().first
                               : BoardId{edit.time.clock + edit.text.size() - 1, edit.time.author};
}

// Desktops have one of these keys, and the other texts of a class know both.
static bool isRedo(const QKeyEvent &event)
{
    const bool isCtrlY = event.key() == Qt::Key_Y && event.modifiers() == Qt::ControlModifier;
    return isCtrlY || event.matches(QKeySequence::Redo);
}

class TextHand::Editor final : public QGraphicsTextItem
{
public:
    explicit Editor(const BoardItem &text)
        : m_maxWidth(text.textWidth)
    {
        connect(document(), &QTextDocument::contentsChanged, this, &Editor::fitWidth);
        document()->setUndoRedoEnabled(false); // it would forget all whenever others write: see LetterSteps
        setStyle(text.size, text.color);
        setPlainText(text.text);
        setPos(fromBoard(text.corner()));
        setTextInteractionFlags(Qt::TextEditorInteraction);
    }

    int size() const { return font().pixelSize(); }
    QRgb color() const { return defaultTextColor().rgba(); }

    void setStyle(int size, QRgb color)
    {
        layOutText(*document(), size, -1);
        fitWidth();
        setDefaultTextColor(QColor::fromRgba(color));
    }

    // The letters that an input method still underlines.
    QString composed() const { return textCursor().block().layout()->preeditAreaText(); }

protected:
    void keyPressEvent(QKeyEvent *event) override
    {
        if (event->matches(QKeySequence::Paste))
            paste(QGuiApplication::clipboard()->text()); // without its fonts and colours
        else
            QGraphicsTextItem::keyPressEvent(event);
    }

    void contextMenuEvent(QGraphicsSceneContextMenuEvent *) override { }

private:
    void paste(const QString &text)
    {
        const QTextCursor cursor = textCursor();
        const int replaced = cursor.selectionEnd() - cursor.selectionStart();
        const int room = BoardLimits::TextLength + 1 + replaced - document()->characterCount();
        textCursor().insertText(text.left(qMax(0, room)));
        if (text.size() > room)
            SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Board_TextTooLong"), scene()->views().first());
    }

    void fitWidth()
    {
        setTextWidth(-1);
        if (document()->idealWidth() > m_maxWidth)
            setTextWidth(m_maxWidth);
    }

    const int m_maxWidth;
};

TextHand::TextHand(const BoardToolBase &tool, BoardLayer &layer, QGraphicsScene &scene)
    : BoardHand(tool, layer)
    , m_scene(scene)
{ }

TextHand::~TextHand() = default;

void TextHand::press(const QPointF &place)
{
    finish();
    const BoardItem *old = itemFor(place);
    if (old && old->isText() && !mayTake(*old)) {
        tellThatMarksStay();
        return;
    }
    if (old && old->isText()) {
        open(*old);
        const QAbstractTextDocumentLayout *layout = m_editor->document()->documentLayout();
        QTextCursor cursor = m_editor->textCursor();
        cursor.setPosition(layout->hitTest(m_editor->mapFromScene(place), Qt::FuzzyHit));
        m_editor->setTextCursor(cursor);
        return;
    }

    BoardItem item;
    item.size = letterSize();
    item.color = m_tool.color.rgba();

    const int narrowest = 5 * item.size; // some letters fit in also at the edge of the board
    const double left = qMin(place.x(), rightEdge() - narrowest);
    // The first line at the height of the press, but not above what shows.
    const QGraphicsView *board = m_scene.views().first();
    const QRect view = board->viewport()->visibleRegion().boundingRect();
    const double top = qMax(place.y() - item.size, board->mapToScene(view.topLeft()).y());
    item.points = {toBoard(QPointF(left, top))};
    item.textWidth = qBound(narrowest, qFloor(rightEdge() - left), BoardLimits::TextWidth);
    open(item);
}

int TextHand::letterSize() const
{
    return qBound(1, qRound(m_tool.size * m_letterScale), BoardLimits::Size);
}

const BoardItem *TextHand::itemFor(const QPointF &place) const
{
    const BoardDocument &document = m_layer.document();
    const BoardItem *item = document.itemAt(place, reach());
    // A letter beside one of the same size it goes on with that: a new one would soon lie on it.
    const int size = letterSize();
    for (const int aside : {-size, size}) {
        const BoardItem *next = item ? nullptr : document.itemAt(place + QPointF(aside, 0), reach());
        if (next && next->isText() && next->size == size && mayTake(*next))
            item = next;
    }
    return item;
}

void TextHand::open(const BoardItem &text)
{
    if (text.id != m_text.id)
        m_steps = {};
    m_text = text;
    m_lastWritten.invalidate();
    m_layer.document().setHidden(text.id, true);
    m_editor = std::make_unique<Editor>(text);
    QObject::connect(m_editor->document(), &QTextDocument::contentsChanged, m_editor.get(), [this] {
        if (!m_isShowing)
            write();
    });
    // What is pressed may save the board, or close it.
    QObject::connect(KvoTouch::instance(), &KvoTouch::turnedAway, m_editor.get(), [this] { endComposing(); });
    m_scene.addItem(m_editor.get());
    m_editor->setFocus();
}

void TextHand::finish()
{
    if (!m_editor)
        return;
    endComposing();
    m_editor.reset();
    m_layer.endText(m_text.id);
}

// Another colour or size is for the text that is being written, if it is in sight.
bool TextHand::goOnWith(const BoardToolBase &tool)
{
    const bool isSame = tool.size == m_tool.size && tool.color == m_tool.color;
    if (!m_editor || tool.mode != Board::Text || (!isSame && m_editor->opacity() == 0))
        return false;
    if (!m_editor->isEnabled()) {
        m_editor->setEnabled(true);
        m_editor->setFocus();
    }
    if (isSame)
        return true;
    const BoardToolBase former = std::exchange(m_tool, tool);
    const int size = tool.size == former.size ? m_editor->size() : letterSize();
    m_editor->setStyle(size, tool.color == former.color ? m_editor->color() : tool.color.rgba());
    write();
    return true;
}

// Each letter is on the board at once, here and for the others.
void TextHand::write()
{
    const QString text = m_editor->toPlainText().left(BoardLimits::TextLength);
    const bool isNew
        = text != m_text.text || m_editor->size() != m_text.size || m_editor->color() != m_text.color;
    if (isNew && isOutOfView(text)) {
        refuse();
        return;
    }
    if (m_text.id == BoardId())
        place(text);
    else if (isNew)
        change(text);
    if (m_editor->opacity() > 0)
        m_lastWritten.start();
    stayInView();
}

// Nobody would see what is new, or what it has pushed down. Two who write at once may fill more than shows.
bool TextHand::isOutOfView(const QString &text) const
{
    const double height = m_editor->document()->size().height();
    if (m_pageHeight > 0 || height <= lowerEdge())
        return false;
    const bool isBelow = text.size() > m_text.text.size() && cursorArea().top() > lowerEdge();
    return isBelow || height > textArea(m_text).height();
}

// The editor is again as the board has it.
void TextHand::refuse()
{
    const int behindCursor = m_editor->document()->characterCount() - m_editor->textCursor().position();
    const int position = m_text.text.size() + 1 - behindCursor;
    fill(position, position);
    SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Board_TextTooLong"), m_scene.views().first());
}

void TextHand::place(const QString &text)
{
    m_text.text = text;
    m_text.size = m_editor->size();
    m_text.color = m_editor->color();
    if (text.trimmed().isEmpty())
        return;
    BoardDocument &document = m_layer.document();
    const PlaceText edit{
        document.nextId(), m_text.size, m_text.color, toBoard(freeCorner()), m_text.textWidth, text};
    document.setHidden(edit.id, true);
    document.apply(edit);
    if (!document.item(edit.id))
        return; // the board is full
    m_layer.edit(edit);
    m_text = *document.item(edit.id);
    m_editor->setPos(fromBoard(m_text.corner()));
    ChangeText letters;
    letters.time = {edit.id.clock + 1, edit.id.author};
    letters.text = text;
    m_last = lastLetter(letters);
    m_steps.wrote(letters);
}

// Others may have begun a text there since the press.
QPointF TextHand::freeCorner() const
{
    QPointF corner = fromBoard(m_text.corner());
    for (;;) {
        const BoardItem *other = itemFor(corner + QPointF(0, m_editor->size()));
        if (!other || !other->isText() || other->bounds.bottom() <= corner.y())
            return corner;
        corner.setY(other->bounds.bottom());
    }
}

void TextHand::change(const QString &text)
{
    ChangeText edit = changeTo(text, m_text, m_editor->textCursor().position(), m_last);
    if (m_text.letters.size() + edit.text.size() > MostLetters) { // most of them have gone
        m_layer.edit(RemoveItems{{std::exchange(m_text.id, {})}});
        place(text);
        m_steps = {}; // they would take out all of it
        return;
    }
    edit.time = m_layer.document().nextId();
    edit.size = m_editor->size();
    edit.color = m_editor->color();
    m_layer.edit(edit);
    ::change(m_text, edit); // the board may have letters of others already, too
    if (edit.text.isEmpty() && edit.gone.isEmpty())
        return;
    m_last = lastLetter(edit);
    m_steps.wrote(edit);
}

void TextHand::step(bool isAgain)
{
    endComposing();
    follow(); // what others have written just now
    if (!m_editor)
        return;
    std::vector<ChangeText> edits = m_steps.step(isAgain, m_text, m_layer.document().nextId());
    if (edits.empty())
        return;
    BoardItem text = m_text;
    for (ChangeText &edit : edits) {
        edit.size = text.size;
        edit.color = text.color;
        ::change(text, edit);
    }
    if (text.letters.size() > MostLetters) {
        m_editor->setPlainText(text.text); // see change()
        return;
    }
    for (const ChangeText &edit : edits)
        m_layer.edit(edit);
    follow();

    m_last = lastLetter(edits.back());
    QTextCursor cursor = m_editor->textCursor();
    cursor.setPosition(placeBehind(m_last, m_text));
    m_editor->setTextCursor(cursor);
}

// Others write in the text, too, move it or take it away.
void TextHand::follow()
{
    if (!m_editor || m_text.id == BoardId())
        return;
    const BoardItem *text = m_layer.document().item(m_text.id);
    if (!text) {
        lose();
    } else if (m_editor->composed().isEmpty()) {
        show(*text);
    }
}

// Who is writing goes on there in a new one.
void TextHand::lose()
{
    constexpr int PauseMs = 3000; // then he has stopped
    const bool isWriting = m_lastWritten.isValid() && m_lastWritten.elapsed() < PauseMs;
    BoardItem next;
    next.size = m_editor->size();
    next.color = m_editor->color();
    next.points = {m_text.corner()};
    next.textWidth = m_text.textWidth;
    m_editor.reset();
    m_layer.endText(m_text.id);
    if (isWriting)
        open(next);
}

void TextHand::show(const BoardItem &text)
{
    const BoardItem before = std::exchange(m_text, text);
    m_editor->setPos(fromBoard(text.corner()));
    if (text.text == before.text && text.size == before.size && text.color == before.color)
        return;
    const QTextCursor cursor = m_editor->textCursor();
    fill(placeIn(text, before, cursor.anchor()), placeIn(text, before, cursor.position()));
    stayInView(); // two may have made it longer at once
}

void TextHand::fill(int anchor, int position)
{
    const QScopedValueRollback<bool> showing(m_isShowing, true);
    m_editor->setStyle(m_text.size, m_text.color);
    m_editor->setPlainText(m_text.text);
    QTextCursor cursor = m_editor->textCursor();
    cursor.setPosition(anchor);
    cursor.setPosition(position, QTextCursor::KeepAnchor);
    m_editor->setTextCursor(cursor);
}

// They are written, too.
void TextHand::endComposing()
{
    if (m_editor->composed().isEmpty())
        return;
    const QScopedValueRollback<bool> ending(m_isEnding, true);
    QGuiApplication::inputMethod()->commit();
    QGuiApplication::inputMethod()->reset(); // some commit only now
    if (!m_editor) // it has heard only now that others have taken the text away: see follow()
        return;
    QInputMethodEvent rest;
    rest.setCommitString(m_editor->composed());
    m_scene.sendEvent(m_editor.get(), &rest);
}

bool TextHand::keyPress(const QKeyEvent &event)
{
    if (!m_editor || !m_editor->isEnabled())
        return false;
    if (event.matches(QKeySequence::Undo))
        step(false);
    else if (isRedo(event))
        step(true);
    else if (event.key() == Qt::Key_Escape)
        finish();
    else
        return false;
    return true;
}

// A hidden editor would get no keys.
void TextHand::setSeen(bool isSeen)
{
    m_lastWritten.invalidate(); // a text that goes with its page, or while that was away, is no loss
    if (!m_editor)
        return;
    m_lowest = lowerEdge();
    m_width = boardWidth();
    m_editor->setOpacity(isSeen ? 1 : 0);
}

void TextHand::pause()
{
    if (!m_editor->isEnabled())
        return;
    endComposing();
    m_lastWritten.invalidate(); // if others remove the text now, no new one opens
    if (m_editor)
        m_editor->setEnabled(false);
}

QRectF TextHand::cursorArea() const
{
    if (!m_editor || m_isEnding)
        return {};
    const QTextCursor cursor = m_editor->textCursor();
    const QTextLayout *paragraph = cursor.block().layout();
    const int place = cursor.positionInBlock();
    const QTextLine line = paragraph->lineForTextPosition(place);
    if (!line.isValid())
        return {};
    const QPointF corner = paragraph->position() + QPointF(line.cursorToX(place), line.y());
    return m_editor->mapRectToScene(QRectF(corner, QSizeF(1, line.height())));
}

double TextHand::rightEdge() const
{
    const QGraphicsView *board = m_scene.views().first();
    return board->mapToScene(board->viewport()->rect().topRight()).x();
}

double TextHand::lowerEdge() const
{
    if (m_editor->opacity() == 0)
        return m_lowest;
    const QGraphicsView *board = m_scene.views().first();
    return board->mapToScene(board->viewport()->rect().bottomLeft()).y();
}

double TextHand::boardWidth() const
{
    return m_editor->opacity() == 0 ? m_width : m_scene.sceneRect().width();
}

// A text that grows over the lower or right edge of the board or page moves up or left: nobody would see its
// end. Lines break where they did before somebody moved it.
void TextHand::stayInView()
{
    if (!m_editor->isEnabled())
        return; // nobody would hear of it
    const double top = m_editor->y();
    const double firstLine = top + m_editor->size(); // where its user has pressed
    const double page = m_pageHeight > 0 ? std::floor(firstLine / m_pageHeight) : 0;
    const double highest = page * m_pageHeight;
    const double lowest = m_pageHeight > 0 ? highest + m_pageHeight : lowerEdge();
    const double hidden = top + m_editor->document()->size().height() - lowest;
    const double left = m_editor->x();
    const double cutOff = left + m_editor->document()->idealWidth() - boardWidth();
    const QPoint way = toBoard({qMax(0.0, qMin(cutOff, left)), qMax(0.0, qMin(hidden, top - highest))});
    if (way.isNull())
        return;
    m_text.offset -= way;
    m_editor->setPos(fromBoard(m_text.corner()));
    if (m_text.id != BoardId())
        m_layer.edit(MoveItems{m_layer.document().nextId(), {{m_text.id, m_text.offset}}});
}
