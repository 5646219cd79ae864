#include "texthand.h"

#include "boardlayer.h"
#include "boardpainting.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QAbstractTextDocumentLayout>
#include <QClipboard>
#include <QGraphicsScene>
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

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

constexpr int KeepMs = 2000;

class TextEditor final : public QGraphicsTextItem
{
public:
    explicit TextEditor(const BoardItem &item)
        : m_maxWidth(item.textWidth)
    {
        layOutText(*document(), item.size, -1);
        connect(document(), &QTextDocument::contentsChanged, this, &TextEditor::fitWidth);
        setPlainText(item.text);
        setDefaultTextColor(QColor::fromRgba(item.color));
        setPos(fromBoard(item.corner()));
        setTextInteractionFlags(Qt::TextEditorInteraction);
    }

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

// Where the text is; below the versions that others have put there since.
QPoint placeFor(const BoardItem &edited, const BoardDocument &document)
{
    if (edited.text.isEmpty())
        return edited.corner(); // a new one
    const BoardItem *present = document.item(edited.id);
    return present ? present->corner() : document.freeCornerFor(edited);
}

// Of a cursor that stays before the same letters while others change the text.
int placeAfterChange(int place, const QString &before, const QString &after)
{
    const auto difference = std::mismatch(before.begin(), before.end(), after.begin(), after.end()).first;
    const int same = int(difference - before.begin());
    const bool isBehind = place > same || place == before.size();
    return isBehind ? qMax(same, place + after.size() - before.size()) : place;
}

} // namespace

TextHand::TextHand(const BoardToolBase &tool, BoardLayer &layer, QGraphicsScene &scene)
    : BoardHand(tool, layer)
    , m_scene(scene)
{
    m_keeping.setSingleShot(true);
    m_keeping.setInterval(KeepMs);
    QObject::connect(&m_keeping, &QTimer::timeout, &m_keeping, [this] { keep(); });
    QObject::connect(&layer.document(), &BoardDocument::changed, &m_keeping, [this] {
        if (isReplaced()) // the new version comes after this
            QMetaObject::invokeMethod(
                &m_keeping, [this] { followOthers(); }, Qt::QueuedConnection);
    });
}

TextHand::~TextHand() = default;

void TextHand::press(const QPointF &place)
{
    finish();
    const BoardItem *old = m_layer.document().itemAt(place, reach());
    if (old && old->isText()) {
        open(*old);
        const QAbstractTextDocumentLayout *layout = m_editor->document()->documentLayout();
        QTextCursor cursor = m_editor->textCursor();
        cursor.setPosition(layout->hitTest(m_editor->mapFromScene(place), Qt::FuzzyHit));
        m_editor->setTextCursor(cursor);
        return;
    }

    BoardItem item;
    item.size = qBound(1, m_tool.size, BoardLimits::Size);
    item.color = m_tool.color.rgba();

    const int narrowest = 5 * item.size; // some letters fit in also at the edge of the board
    const double left = qMin(place.x(), rightEdge() - narrowest);
    // The first line at the height of the click.
    item.points = {toBoard(QPointF(left, place.y() - item.size))};
    item.textWidth = qBound(narrowest, qFloor(rightEdge() - left), BoardLimits::TextWidth);
    open(item);
}

void TextHand::finish()
{
    if (!m_editor)
        return;
    endComposing();
    keep();
    m_keeping.stop();
    m_editor.reset();
    m_layer.document().setHidden(m_edited.id, false);
}

// Another colour or size is for the text that is being written.
bool TextHand::goOnWith(const BoardToolBase &tool)
{
    if (!m_editor || tool.mode != Board::Text)
        return false;
    const BoardToolBase former = std::exchange(m_tool, tool);
    if (tool.color != former.color)
        m_editor->setDefaultTextColor(tool.color);
    if (tool.size != former.size)
        layOutText(*m_editor->document(), qBound(1, tool.size, BoardLimits::Size), -1);
    if (hasChanges())
        m_keeping.start();
    return true;
}

bool TextHand::hasChanges() const
{
    if (!m_editor)
        return false;
    const bool isNew = m_edited.text.isEmpty();
    return written() != m_edited.text || (!isNew && (color() != m_edited.color || size() != m_edited.size));
}

// The others read along, and have it should this program end.
void TextHand::keep()
{
    if (!hasChanges())
        return;
    const QPoint place = placeFor(m_edited, m_layer.document()) - QPoint(0, std::exchange(m_lift, 0));
    if (!m_edited.text.isEmpty())
        m_layer.edit(RemoveItems{{m_edited.id}});
    m_edited.text = written();
    m_edited.color = color();
    m_edited.size = size();
    m_edited.points = {place};
    m_edited.offset = {};
    if (m_edited.text.isEmpty())
        return;
    m_edited.id = m_layer.document().nextId();
    m_layer.edit(
        PlaceText{m_edited.id, m_edited.size, m_edited.color, place, m_edited.textWidth, m_edited.text});
    m_layer.document().setHidden(m_edited.id, true);
}

// The letters that an input method still underlines.
QString TextHand::composed() const
{
    return m_editor->textCursor().block().layout()->preeditAreaText();
}

// They are written, too.
void TextHand::endComposing()
{
    if (composed().isEmpty())
        return;
    const QScopedValueRollback<bool> ending(m_isEnding, true);
    QGuiApplication::inputMethod()->commit();
    QGuiApplication::inputMethod()->reset(); // some commit only now
    QInputMethodEvent rest;
    rest.setCommitString(composed());
    m_scene.sendEvent(m_editor.get(), &rest);
}

QRgb TextHand::color() const
{
    return m_editor->defaultTextColor().rgba();
}

int TextHand::size() const
{
    return m_editor->font().pixelSize();
}

QString TextHand::written() const
{
    const QString text = m_editor->toPlainText();
    return text.trimmed().isEmpty() ? QString() : text.left(BoardLimits::TextLength);
}

bool TextHand::keyPress(const QKeyEvent &event)
{
    if (!m_editor || event.key() != Qt::Key_Escape)
        return false;
    finish();
    return true;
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

// A text that grows over the lower edge of the board or page moves up: the others wouldn't see its end.
void TextHand::stayInView()
{
    const double top = m_editor->y();
    const double hidden = top + m_editor->document()->size().height() - m_lowest;
    const int lift = toBoard({0, qMin(hidden, top - m_highest)}).y();
    if (lift <= 0)
        return;
    m_lift += lift;
    m_editor->setY(top - double(lift) / BoardPrecision);
}

// Or rubbed out, by another member.
bool TextHand::isReplaced() const
{
    return m_editor && !m_edited.text.isEmpty() && !m_layer.document().item(m_edited.id);
}

// Another member has corrected the text, and its writer has written nothing since: the cursor goes over to
// the new version, which would lie on the old one.
void TextHand::followOthers()
{
    if (!isReplaced() || hasChanges() || !composed().isEmpty())
        return;
    const auto &items = m_layer.document().items();
    const auto corrected = std::find_if(items.rbegin(), items.rend(), [this](const auto &entry) {
        return entry.second.isText() && entry.second.corner() == m_edited.corner();
    });
    if (corrected == items.rend())
        return; // not yet, or the text was rubbed out
    const int place
        = placeAfterChange(m_editor->textCursor().position(), m_edited.text, corrected->second.text);
    open(BoardItem(corrected->second));
    QTextCursor cursor = m_editor->textCursor();
    cursor.setPosition(qMin(place, m_editor->document()->characterCount() - 1));
    m_editor->setTextCursor(cursor);
}

void TextHand::open(const BoardItem &item)
{
    m_edited = item;
    m_lift = 0;
    const QGraphicsView *board = m_scene.views().first();
    const double firstLine = fromBoard(item.corner()).y() + item.size; // where its user has pressed
    const double page = m_pageHeight > 0 ? std::floor(firstLine / m_pageHeight) : 0;
    m_highest = page * m_pageHeight;
    m_lowest = m_pageHeight > 0 ? m_highest + m_pageHeight
                                : board->mapToScene(board->viewport()->rect().bottomLeft()).y();
    m_layer.document().setHidden(item.id, true);
    m_editor = std::make_unique<TextEditor>(m_edited);
    QObject::connect(m_editor->document(), &QTextDocument::contentsChanged, &m_keeping, [this] {
        stayInView();
        if (!m_keeping.isActive())
            m_keeping.start();
    });
    m_scene.addItem(m_editor.get());
    m_editor->setFocus();
}
