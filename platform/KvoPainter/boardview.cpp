/*
 * Paints the layer that shows and turns mouse, key and touch input into work on its document.
 * Input goes to a hand that newHand() makes for the current tool; the document's change signal
 * then invalidates tiles, repaints and starts a notice that ends in dataModified. m_layers owns
 * the layers by name, m_layer points to one of them, and m_hand works on the layer for which it
 * was made. Changing the tool or the layer runs through finishWriting(), so that open lines and
 * texts end first. A text left by leaveText() is the exception: showLayer() carries its hand
 * along.
 */
#include "boardview.h"

#include "boardhand.h"
#include "boardlayer.h"
#include "boardmerge.h"
#include "boardsnapshot.h"
#include "boardtools.h"
#include "edbfile.h"

#include <KvoBase/freeinbackground.h>
#include <KvoTouchSupport/handevent.h>
#include <KvoTouchSupport/kvogesture.h>
#include <LinkEngine/model.h>

#include <QCoreApplication>
#include <QMouseEvent>
#include <QPainter>
#include <QScopedValueRollback>
#include <QScrollArea>
#include <QScrollBar>

#include <algorithm>
#include <utility>

// Milliseconds after a change of size, until the next one is unlikely.
static constexpr int StillAfter = 100;

// m_tiles takes what m_pictures hands out, so m_pictures has to stay declared before m_tiles in
// the class.
BoardView::BoardView(QWidget *parent)
    : KvoPainter(parent)
    , m_tiles(m_pictures.decoded())
{
    setScene(new QGraphicsScene(this));
    scene()->setItemIndexMethod(QGraphicsScene::NoIndex);
    setStyleSheet(QStringLiteral("QGraphicsView { background: transparent; border: none; }"));
    setAlignment(Qt::AlignLeft | Qt::AlignTop);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setFocusPolicy(Qt::ClickFocus);

    // With no interval set, the timer fires on the next round of the event loop. A hundred changes
    // in one go thus lead to one dataModified.
    m_modifiedNotice.setSingleShot(true);
    connect(&m_modifiedNotice, &QTimer::timeout, this, [this] {
        if (m_hand)
            useHand([this] { m_hand->follow(); });
        emit dataModified(static_cast<int>(m_layer->document().items().size()));
    });

    KvoGesture::grab(this, KvoGesture::ManyHands);
    // This timer repeats until sharpen() stops it.
    connect(&m_sharpening, &QTimer::timeout, this, &BoardView::sharpen);
    connect(KvoGesture::instance(), &KvoGesture::begun, this, &BoardView::cancelPress);
    connect(&m_pictures, &ShownPictures::arrived, this, &BoardView::showPicture);
    connect(&m_tiles, &TileCache::painted, this, &BoardView::updateArea);
    // A layer without a name is there from the start, so m_layer is never null afterwards and the
    // other methods use it unchecked.
    showLayer(layer({}));
}

BoardView::~BoardView()
{
    // Dropping of moves is switched for the whole application, so a board that goes in the middle
    // of a line has to switch it back.
    setPressed(false);
    freeInBackground(std::move(m_picture));
}

void BoardView::setClassroomBoard(bool on)
{
    // Comes first also when switching on, else a second call would connect twice and each choice
    // would arrive twice.
    disconnect(BoardTools::instance(), nullptr, this, nullptr);
    if (!on)
        return;

    connect(BoardTools::instance(), &BoardTools::toolChangedOn, this, [this](const QWidget *window) {
        if (!window || window->isAncestorOf(this))
            followClassTool();
    });
    setBoardTool(BoardTools::instance()->toolOn(this));
}

// At a big board one person may choose a tool while another one writes: that line ends first. A tool that is
// chosen twice doesn't wait.
void BoardView::followClassTool()
{
    // While somebody draws, the first choice gives true && !false, so it waits. A second one gives
    // true && !true and is taken up at once, which ends the line. When takeUpWaitingTool() calls,
    // nobody draws any more, so the flag falls and the tool is set.
    m_toolWaits = isWorkedOn() && !m_toolWaits;
    if (!m_toolWaits)
        setBoardTool(BoardTools::instance()->toolOn(this));
}

void BoardView::takeUpWaitingTool()
{
    if (m_toolWaits && !isWorkedOn())
        followClassTool();
}

void BoardView::setEClassroomMode(bool on)
{
    // A hand learns of this when newHand() makes it, hence the new hand.
    m_coarse = on;
    takeUpTool();
}

void BoardView::setSynchronized(bool on)
{
    // Layers that are registered already aren't opened or closed by this; registerBoardName()
    // reads it for each name that comes.
    m_synchronized = on;
}

void BoardView::setEditable(bool on)
{
    if (on == m_editable)
        return;
    m_editable = on;
    // The tool is the same, but boardMode() and newHand() depend on m_editable, so it has to be
    // taken up again.
    setBoardTool(m_tool);
}

void BoardView::setMoleFileInfo(KvoPainterBase::MoleFileInfo &info, bool checkRights)
{
    // The caller's own struct is changed too, not just the copy kept here.
    if (checkRights && !m_editable)
        info.editable = false;
    m_fileInfo = info;
}

// Ends what all hands have begun, but keeps the tool: m_hand stays and can begin anew. It is
// called before the hand, the layer or the content is replaced.
void BoardView::finishWriting()
{
    setPressed(false);
    // The map is emptied before the hands finish, so isWorkedOn() is already false for anything
    // that their last edits set off.
    for (const auto &[id, hand] : std::exchange(m_otherHands, {}))
        hand->finish();
    if (m_hand)
        useHand([this] { m_hand->finish(); });
    // The text belonged to a layer that no longer shows. Its hand would go on drawing there, so
    // the layer that shows gets one of its own.
    if (isTextAway())
        m_hand = newHand();
    // Not at once, since taking up a tool replaces m_hand, and callers may still be in the middle
    // of using or replacing it.
    if (m_toolWaits)
        QTimer::singleShot(0, this, &BoardView::takeUpWaitingTool);
}

void BoardView::registerBoardName(const QString &name, int directions, bool show)
{
    // What was drawn before there was a name belongs to the first one.
    if (m_layers.count(QString()) && !m_layers.count(name))
        m_layers[name] = std::move(m_layers.extract(QString()).mapped());

    // A layer that was just renamed is found here and not made anew. Its object hasn't moved, so
    // m_layer still points to it.
    BoardLayer *registered = layer(name);
    if (m_synchronized)
        registered->open(name, directions);
    if (show)
        showLayer(registered);
}

void BoardView::unregisterBoardName()
{
    for (const auto &[name, layer] : m_layers)
        layer->close();
}

QString BoardView::shownName() const
{
    // Used without a check for end(): m_layer is in the map at all times, as dropLayer() refuses
    // to erase the layer that shows.
    const auto shown = std::find_if(m_layers.begin(), m_layers.end(),
        [this](const auto &layer) { return layer.second.get() == m_layer; });
    return shown->first;
}

void BoardView::clearStrokes()
{
    clearStrokesOf(shownName());
}

void BoardView::clearStrokesOf(const QString &name)
{
    const auto cleared = m_layers.find(name);
    if (cleared == m_layers.end())
        return;
    // An open line or text ends before the clearing, so that it goes too and doesn't arrive on the
    // emptied board.
    if (cleared->second.get() == m_layer)
        finishWriting();
    cleared->second->clear();
}

void BoardView::setMarksStay(bool on)
{
    m_marksStay = on;
    if (m_hand)
        m_hand->setMarksStay(mustLeaveMarks());
}

bool BoardView::mustLeaveMarks() const
{
    // Without a model nobody is known to be a pupil, so marks needn't stay.
    const QPointer<Model> model = Model::getInstance();
    return m_marksStay && model && !model->teaches();
}

bool BoardView::hasStayingMarks() const
{
    const auto &items = m_layer->document().items();
    return mustLeaveMarks() && std::any_of(items.begin(), items.end(), [](const auto &entry) {
        return !entry.second.isErased() && entry.second.isMark();
    });
}

void BoardView::markSaved(const QByteArray &edb)
{
    if (const std::optional<EdbFile> file = EdbFile::fromBytes(edb))
        m_layer->markSaved(file->edits);
}

// Returns whether this takes something from others. With marks that stay, a foreign line on a
// shared board gives true, while a foreign mark alone gives false.
bool BoardView::clearByUser(const QString &name)
{
    const auto layer = m_layers.find(name);
    if (layer == m_layers.end())
        return false;
    const bool leavesMarks = mustLeaveMarks();
    const auto &items = layer->second->document().items();
    // Has to be worked out before the clearing, after which nothing would be left to find.
    const bool takesOthers = layer->second->isShared()
        && std::any_of(items.begin(), items.end(), [leavesMarks](const auto &entry) {
               const BoardItem &item = entry.second;
               return !item.isErased() && !BoardLayer::isOwn(item.id) && !(leavesMarks && item.isMark());
           });
    if (layer->second.get() == m_layer)
        finishWriting(); // also a text, which goes
    if (!leavesMarks)
        layer->second->clearDrawings();
    else if (layer->second->clearButMarks())
        BoardHand::tellThatMarksStay();
    return takesOthers;
}

bool BoardView::giveUpOwn()
{
    // Also ahead of the check, so a line that is still open ends even if nothing is given up.
    finishWriting();
    return mustLeaveMarks() && m_layer->removeOwn();
}

void BoardView::bringFileBack(const QString &name, bool onlyPictures)
{
    const auto layer = m_layers.find(name);
    if (layer != m_layers.end())
        layer->second->bringGroundBack(onlyPictures);
}

bool BoardView::isBoardEmpty() const
{
    return m_layer->document().isEmpty(); // each letter is there at once
}

bool BoardView::hasOwnStrokes() const
{
    return std::any_of(m_layers.begin(), m_layers.end(), [](const auto &layer) {
        const auto &items = layer.second->document().items();
        // Erased items stay in the list with a flag, so finding an own one isn't enough.
        return std::any_of(items.begin(), items.end(),
            [](const auto &item) { return BoardLayer::isOwn(item.first) && !item.second.isErased(); });
    });
}

bool BoardView::isAllInView() const
{
    // Just the part of the viewport that isn't clipped by the widgets around it counts.
    const QRect view = viewport()->visibleRegion().boundingRect(); // of a board as long as its text
    return m_layer->isAllDrawnIn(mapToScene(view).boundingRect());
}

bool BoardView::isModified() const
{
    return m_layer->isModified();
}

void BoardView::setModified(bool on)
{
    m_layer->setModified(on);
}

int BoardView::revision() const
{
    return m_layer->document().revision();
}

QByteArray BoardView::fingerprint(const QString &name) const
{
    const auto layer = m_layers.find(name);
    return layer == m_layers.end() ? QByteArray() : layer->second->fingerprint();
}

void BoardView::settle(const QString &name, const QByteArray &fingerprint)
{
    const auto layer = m_layers.find(name);
    if (layer != m_layers.end())
        layer->second->settle(fingerprint);
}

QByteArray BoardView::settledAs(const QString &name) const
{
    const auto layer = m_layers.find(name);
    return layer == m_layers.end() ? QByteArray() : layer->second->settledAs();
}

void BoardView::setPicture(const QImage &upright, int angle)
{
    // The picture isn't painted by this view; it is kept for snapshot(). The old one may be large
    // and is freed in the background.
    freeInBackground(std::exchange(m_picture, upright));
    m_pictureAngle = angle;
}

void BoardView::getSkinInfo(QJsonObject &skin) const
{
    skin = m_skin;
    // An empty skin stays empty and gets no angle, so that it can still be told from a real one.
    if (!skin.isEmpty())
        skin.insert(QStringLiteral("angle"), m_pictureAngle);
}

void BoardView::tellPictureTurn(int angle)
{
    m_layer->tellTurn(angle);
}

void BoardView::turnPicture(int angle)
{
    finishWriting();
    m_layer->turnPicture(angle);
}

int BoardView::pictureTurn(const QString &name, int otherwise) const
{
    const auto layer = m_layers.find(name);
    return layer == m_layers.end() ? otherwise : layer->second->document().turn(otherwise);
}

// Keeps one callback at most: a new one replaces the one that waits, null drops it, and so does
// showLayer(). The layer's told signal comes back here with m_onceTold itself.
void BoardView::onceTold(const std::function<void()> &then)
{
    m_onceTold = then;
    // The member is emptied before the call, so it runs once and may itself register the next one.
    if (then && m_layer->isTold())
        std::exchange(m_onceTold, nullptr)();
}

bool BoardView::isTold(const QString &name) const
{
    const auto layer = m_layers.find(name);
    return layer != m_layers.end() && layer->second->isTold();
}

BoardSnapshot BoardView::snapshot()
{
    // Before the items are copied below, so that the copies carry the laid out texts.
    m_layer->document().layOutTexts();
    QJsonObject skin;
    getSkinInfo(skin);
    // Without a brush the colour is an invalid QColor, which can be told from a white or black
    // background.
    BoardSnapshot board{sceneRect().size().toSize(), m_pictureAngle, skin, m_picture,
        m_layer->document().items(), 1,
        backgroundBrush().style() == Qt::NoBrush ? QColor() : backgroundBrush().color()};
    for (auto &[id, item] : board.items)
        item.hidden = false; // here it stands in the editor
    return board;
}

bool BoardView::loadBoardData(const QByteArray &edb, int)
{
    const std::optional<EdbFile> file = EdbFile::fromBytes(edb);
    if (!file || file->hasPictures()) // they don't travel to the others
        return false;
    // After the checks, so that a file that is turned down neither ends a text nor changes the
    // board.
    finishWriting();
    m_layer->load(file->edits);
    m_skin = file->background;
    return true;
}

bool BoardView::lacksSomeOf(const QByteArray &edb)
{
    const std::optional<EdbFile> file = EdbFile::fromBytes(edb);
    return file && !missingOn(snapshot(), *file).isEmpty();
}

void BoardView::addBoardData(const QByteArray &edb)
{
    const std::optional<EdbFile> file = EdbFile::fromBytes(edb);
    if (!file)
        return;
    // Just what is missing is added, so adding the same file twice doesn't double its items.
    for (const BoardEdit &edit : missingOn(snapshot(), *file))
        m_layer->edit(edit);
    // An empty board that has taken in a file equals that file and has nothing to save. If there
    // was a line of its own before, the board stays modified.
    if (m_layer->holdsJust(file->edits))
        m_layer->setModified(false);
}

void BoardView::setLogicSize(int width, int height, bool fitView)
{
    m_fits = fitView;
    scene()->setSceneRect(0, 0, width, height);
    // The view gets its own copy of the rectangle, since a text in the scene mustn't change what
    // can be scrolled to.
    setSceneRect(scene()->sceneRect());
    fit();
}

void BoardView::setScrollMode(bool on)
{
    m_scrolls = on;
    fit();
}

void BoardView::setVerticalScrollValue(int value)
{
    // A board that is as tall as the content moves with it and has nothing to scroll.
    verticalScrollBar()->setValue(value);
}

void BoardView::showVisibleRect(const QRectF &rect, bool scroll)
{
    if (scroll)
        setVerticalScrollValue(qRound(rect.top()));
}

bool BoardView::needsScrollNotice() const
{
    // True while a text is open, except when showCursor() itself scrolls the content. Other
    // methods here use it as the test for an open text.
    return m_hand && m_hand->isEditing() && !m_followsCursor;
}

void BoardView::onContentScrolled()
{
    finishWriting();
}

bool BoardView::isTextAway() const
{
    return m_hand && !m_hand->isOn(*m_layer);
}

bool BoardView::isTextIn(const QRectF &area) const
{
    return m_hand && m_hand->cursorArea().intersects(area);
}

// Has to come before showLayer(), which finishes the text unless m_isTextLeft is set.
void BoardView::leaveText()
{
    m_isTextLeft = needsScrollNotice();
    m_isBackAtText = false;
}

void BoardView::setBoardTool(const BoardToolBase &tool)
{
    m_tool = tool;
    // A text whose writer has lost the tool to others is paused and keeps its hand. Otherwise the
    // hand may go on with the new tool, say in another colour; if it can't, takeUpTool() ends its
    // work and makes a new one.
    if (isHeldBack() && m_hand && m_hand->isEditing())
        m_hand->pause();
    else if (!m_editable || !m_hand || !m_hand->goOnWith(tool))
        takeUpTool();
    passInputThrough();
    emit boardToolNewChanged(boardMode() != Board::Neutral);
}

// Others have taken the tool from its user, and may give it back.
bool BoardView::isHeldBack() const
{
    // Having no tool while tools are usable is the user's own choice and doesn't hold him back.
    const bool hasNone = m_tool.mode == Board::Neutral && !BoardTools::instance()->isUsable();
    return !m_isAlone && (!m_editable || hasNone);
}

// To what lies below, unless there is a tool.
void BoardView::passInputThrough()
{
    setAttribute(Qt::WA_TransparentForMouseEvents, boardMode() == Board::Neutral && !m_isAlone);
}

int BoardView::boardMode() const
{
    return m_editable ? m_tool.mode : Board::Neutral;
}

void BoardView::deleteSelection()
{
    if (m_hand)
        useHand([this] { m_hand->deleteSelection(); });
}

int BoardView::keyBlockCount() const
{
    return m_hand && boardMode() != Board::Neutral ? m_hand->keyBlockCount() : 0;
}

bool BoardView::hasItemAt(const QPoint &globalPos) const
{
    return m_layer->document().itemAt(mapToScene(viewport()->mapFromGlobal(globalPos)), 0);
}

void BoardView::standAlone()
{
    // Has to be set before takeUpTool(), which asks for it when it decides whether input passes
    // through.
    m_isAlone = true;
    m_scrolls = true;
    m_freeScroll = true;
    m_layer->stayClosed();
    takeUpTool();
}

bool BoardView::event(QEvent *event)
{
    if (event->type() == HandEvent::eventType()) {
        useOtherHand(static_cast<HandEvent &>(*event));
        return true;
    }
    if (event->type() == QEvent::WindowBlocked && m_pressed) { // a box opens: nobody tells of the release
        setPressed(false);
        // Released without a look at m_hand, which mousePressEvent() has checked; see there.
        useHand([this] { m_hand->release(); });
        QTimer::singleShot(0, this, &BoardView::takeUpWaitingTool);
    }
    return KvoPainter::event(event);
}

bool BoardView::viewportEvent(QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::Wheel:
        // Without a tool these go to the event target, unless nothing lies below.
        return boardMode() != Board::Neutral || m_isAlone ? KvoPainter::viewportEvent(event) : passOn(event);
    // The scene counts them, and gives its text no keys once it has heard of more that hide than that show.
    // Qt tells again when what lies around a hidden board is hidden, too.
    case QEvent::Show:
        m_isShown = true;
        return KvoPainter::viewportEvent(event);
    case QEvent::Hide:
        // After Show, Hide, Hide the second Hide ends here and the scene counts one of each.
        // Spontaneous ones pass and leave m_isShown as it is.
        if (!event->spontaneous() && !std::exchange(m_isShown, false))
            return true;
        return KvoPainter::viewportEvent(event);
    default:
        return KvoPainter::viewportEvent(event);
    }
}

void BoardView::mousePressEvent(QMouseEvent *event)
{
    if (itemAt(event->pos())) {
        KvoPainter::mousePressEvent(event); // in the text that is being written
        return;
    }
    if (!m_hand || event->button() != Qt::LeftButton) {
        event->ignore();
        return;
    }
    // The press is meant for the page that shows, so a text on another page ends and a hand for
    // this page takes over.
    if (isTextAway())
        finishWriting();
    // A left text keeps its mark just if the view had scrolled back to it; otherwise the writer
    // has moved on to where the others are.
    m_isTextLeft &= m_isBackAtText; // so is the next one that he begins there
    if (m_pressed) // nobody has told of its release
        useHand([this] { m_hand->release(); });
    // From here on m_pressed vouches for m_hand: move, release and cancelPress() use the hand
    // unchecked. So m_hand may be replaced only after setPressed(false), as finishWriting() does
    // it.
    setPressed(true);
    useHand([&] { press(*m_hand, place(*event)); });
}

// Of the moves that wait while the window is busy Qt drops all but the last one. Lines need them all.
void BoardView::setPressed(bool isPressed)
{
    if (m_pressed == isPressed)
        return;
    m_pressed = isPressed;
    constexpr Qt::ApplicationAttribute Drops = Qt::AA_CompressHighFrequencyEvents;
    // Read once, before this method first changes the attribute, so it holds the system's own
    // setting. Where that is true, a press switches it off and the release on again; where it is
    // false, it stays false.
    static const bool isDropping = QCoreApplication::testAttribute(Drops); // not on every system
    QCoreApplication::setAttribute(Drops, isDropping && !isPressed);
}

void BoardView::mouseMoveEvent(QMouseEvent *event)
{
    if (m_pressed)
        useHand([&] { drag(*m_hand, place(*event)); });
    else
        KvoPainter::mouseMoveEvent(event);
}

void BoardView::mouseReleaseEvent(QMouseEvent *event)
{
    if (m_pressed && event->button() == Qt::LeftButton) {
        // Before the two calls below: takeUpWaitingTool() does nothing while the board counts as
        // worked on.
        setPressed(false);
        useHand([this] { m_hand->release(); });
        takeUpWaitingTool();
    } else {
        KvoPainter::mouseReleaseEvent(event);
    }
}

void BoardView::mouseDoubleClickEvent(QMouseEvent *event)
{
    // Qt sends this in place of the second press. Without it the second of two quick dots would be
    // missing.
    mousePressEvent(event);
}

void BoardView::wheelEvent(QWheelEvent *event)
{
    if (m_freeScroll && verticalScrollBar()->maximum() > 0)
        KvoPainter::wheelEvent(event);
    else
        event->setAccepted(passOn(event));
}

void BoardView::keyPressEvent(QKeyEvent *event)
{
    // Who turns the page of the class has finished his text. The board itself would move at him alone.
    const bool turnsPage = event->key() == Qt::Key_PageUp || event->key() == Qt::Key_PageDown;
    if (turnsPage && !m_isAlone && needsScrollNotice())
        finishWriting();

    bool used = false;
    // The hand comes first and may take a key; what it leaves goes to the text in the scene, or to
    // the parent if no text has the focus.
    if (m_hand)
        useHand([&] { used = m_hand->keyPress(*event); });
    if (used)
        return;
    if (scene()->focusItem()) {
        KvoPainter::keyPressEvent(event);
        showCursor();
    } else {
        event->ignore();
    }
}

void BoardView::inputMethodEvent(QInputMethodEvent *event)
{
    KvoPainter::inputMethodEvent(event);
    if (m_hand)
        useHand([this] { m_hand->follow(); }); // it doesn't in the middle of a letter
    showCursor();
}

// A text is finished once its writer goes on elsewhere, but not for another program or a menu, nor because
// others cover the board or switch it off.
void BoardView::focusOutEvent(QFocusEvent *event)
{
    KvoPainter::focusOutEvent(event);
    const bool isAway
        = event->reason() == Qt::ActiveWindowFocusReason || event->reason() == Qt::PopupFocusReason;
    if (isAway)
        return;
    // Another window gets the keys before this one is hidden.
    QTimer::singleShot(0, this, [this] {
        if (needsScrollNotice() && isVisible() && isEnabled() && !hasFocus())
            finishWriting();
    });
}

void BoardView::resizeEvent(QResizeEvent *event)
{
    KvoPainter::resizeEvent(event);
    fit();
}

void BoardView::drawBackground(QPainter *painter, const QRectF &area)
{
    KvoPainter::drawBackground(painter, area);

    // Tiles go to whole device pixels, whatever the scale of the screen and the place of the board.
    const double ratio = painter->device()->devicePixelRatioF();
    // Each change of scale starts the 100 ms anew, so during a steady resize the work of sharpen()
    // waits until the last one.
    if (m_tiles.setScale(transform().m11() * ratio, transform().m22() * ratio))
        m_sharpening.start(StillAfter);
    // Tiles count from the board's corner, rounded to a whole device pixel. If that corner falls
    // on 10.4, origin is 10, and an exposed area that begins at 60 begins at 50 for the tiles.
    const QPoint origin = painter->deviceTransform().map(QPointF()).toPoint();
    const QRect exposed = painter->deviceTransform().mapRect(area).toAlignedRect().translated(-origin);
    const QSize visible = viewport()->visibleRegion().boundingRect().size() * ratio;
    // Pictures aren't asked for at sizes that are just passing. sharpen() repaints once it is
    // done, and then this runs.
    if (!m_sharpening.isActive()) {
        const QRectF shown = viewportTransform().inverted().mapRect(QRectF(viewport()->rect()));
        m_pictures.show(m_layer->document(), shown, transform().m11() * ratio);
    }

    painter->save();
    // Has to come before the next step: deviceTransform() then holds just what the device adds,
    // such as a factor of 2 on a dense screen. Its inverse takes that out, so that one unit is one
    // device pixel.
    painter->resetTransform();
    painter->setTransform(
        QTransform::fromTranslate(origin.x(), origin.y()) * painter->deviceTransform().inverted());
    m_tiles.paint(*painter, exposed, visible);
    painter->restore();
}

void BoardView::drawForeground(QPainter *painter, const QRectF &)
{
    if (!m_hand)
        return;
    m_hand->paint(*painter);
    // Once others have changed the document, area() may already be elsewhere. The old place is
    // then repainted from this.
    m_paintedHand = m_hand->area();
}

BoardLayer *BoardView::layer(const QString &name)
{
    std::unique_ptr<BoardLayer> &layer = m_layers[name];
    if (!layer)
        layer = std::make_unique<BoardLayer>();
    return layer.get();
}

void BoardView::dropLayer(const QString &name)
{
    const auto found = m_layers.find(name);
    if (found == m_layers.end() || found->second.get() == m_layer)
        return;
    // The hand works on the layer that is about to go. As that layer doesn't show, finishWriting()
    // also replaces the hand by one for m_layer.
    if (m_hand && m_hand->isOn(*found->second))
        finishWriting();
    m_layers.erase(found);
}

void BoardView::showLayer(BoardLayer *layer)
{
    if (layer == m_layer)
        return;

    // Taken out of m_hand before finishWriting(), which would otherwise end the text.
    std::unique_ptr<BoardHand> writing = m_isTextLeft ? std::move(m_hand) : nullptr;
    finishWriting();
    // Asks the old layer too, so it has to come before m_layer changes.
    const bool isSeen = !layer->document().isEmpty() || (m_layer && !m_layer->document().isEmpty());
    if (m_layer) {
        disconnect(&m_layer->document(), nullptr, this, nullptr);
        disconnect(m_layer, nullptr, this, nullptr);
    }
    m_layer = layer;
    // Whoever waited did so for the layer that went.
    m_onceTold = nullptr;
    connect(layer, &BoardLayer::told, this, [this] { onceTold(m_onceTold); });
    connect(&layer->document(), &BoardDocument::turned, this, &BoardView::pictureTurned);
    m_tiles.setDocument(&layer->document());
    connect(&layer->document(), &BoardDocument::changed, this, [this](const QRectF &area) {
        m_tiles.invalidate(area);
        updateArea(area);
        if (m_hand) { // others may have moved or removed what it holds
            updateArea(m_paintedHand);
            updateArea(m_hand->area());
        }
        m_modifiedNotice.start();
    });
    takeUpTool();
    if (writing) { // it has the keys meanwhile, and is open again when its page is back
        // Replaces the hand that takeUpTool() has just made. Say a text is left on page A: when B
        // shows, isTextAway() is true and the text is hidden; when A is back, it is false, the
        // text shows and no longer counts as left.
        m_hand = std::move(writing);
        m_isTextLeft = isTextAway();
        m_hand->setSeen(!m_isTextLeft);
        fitHand();
    }
    if (isSeen) // else whatever lies below would be painted anew too
        viewport()->update();
    m_modifiedNotice.start();
}

void BoardView::takeUpTool()
{
    // The old hand has to finish before it is replaced, and this also sets m_pressed back.
    finishWriting();
    m_hand = newHand();
    passInputThrough();
    // fitHand() returns at once without a hand, so the last tool's cursor would stay.
    if (!m_hand)
        viewport()->unsetCursor();
    fitHand();
}

std::unique_ptr<BoardHand> BoardView::newHand()
{
    // Null if the board can't be edited, and callers have to reckon with that.
    std::unique_ptr<BoardHand> hand = m_editable ? makeHand(m_tool, *m_layer, *scene()) : nullptr;
    if (hand) {
        hand->setCoarse(m_coarse);
        // The width of a view pixel on the board: at a scale of 0.5 it is 2.
        hand->setPixel(1 / transform().m11());
        hand->setLetterScale(letterScale());
        hand->setPageHeight(pageHeight());
        hand->setMarksStay(mustLeaveMarks());
    }
    return hand;
}

// Letters are chosen for a board 1280 wide. A page has less than half of that: there they would be headlines.
double BoardView::letterScale() const
{
    // A page 640 wide gives 0.5, so its letters are half as large.
    return m_isOverDocument ? sceneRect().width() / 1280 : 1;
}

void BoardView::cancelPress()
{
    if (!m_pressed)
        return;
    setPressed(false);
    useHand([this] { m_hand->cancel(); });
    takeUpWaitingTool();
}

// It draws and erases. There is one text and one selection at a time.
void BoardView::useOtherHand(const HandEvent &event)
{
    if (event.hand == HandEvent::First)
        cancelPress();
    const bool mayBegin = m_hand && (m_tool.mode == Board::Pen || m_tool.mode == Board::Eraser);
    // A hand comes into being with its press alone. If finishWriting() has ended a line while the
    // finger is still down, its further moves and its release find no hand below and are dropped.
    if (event.step == HandEvent::Press && mayBegin)
        m_otherHands[event.hand] = newHand();
    const auto hand = m_otherHands.find(event.hand);
    if (hand == m_otherHands.end())
        return;

    const QPointF place = viewportTransform().inverted().map(QPointF(viewport()->mapFromGlobal(event.place)));
    switch (event.step) {
    case HandEvent::Press:
        press(*hand->second, place);
        return;
    case HandEvent::Move:
        drag(*hand->second, place);
        return;
    case HandEvent::Release:
        hand->second->release();
        break;
    case HandEvent::Cancel:
        hand->second->cancel();
        break;
    }
    // Erased before the waiting tool is taken up, since isWorkedOn() counts the entries of this
    // map.
    m_otherHands.erase(hand);
    takeUpWaitingTool();
}

void BoardView::press(BoardHand &hand, const QPointF &place)
{
    if (m_marksStay && m_layer->document().isEmpty())
        m_layer->tellTurn(m_pictureAngle); // for which it is written; somebody may just be turning it
    // Gives the hand the place of the board at the press, against which drag() notices a change.
    hand.setGround(ground());
    hand.press(place);
}

// Others may move the window meanwhile, or make it larger. That draws and erases nothing.
void BoardView::drag(BoardHand &hand, const QPointF &place) const
{
    // A resting finger gets new board coordinates when the board moves beneath it. jump() takes
    // the hand there, where drag() would draw a line across.
    if (hand.setGround(ground()))
        hand.jump(place);
    else
        hand.drag(place);
}

QTransform BoardView::ground() const
{
    // From board to screen, so scale, scrolling and the place of the window all count as a change.
    const QPoint corner = viewport()->mapToGlobal(QPoint());
    return viewportTransform() * QTransform::fromTranslate(corner.x(), corner.y());
}

// Lets the hand work and repaints what it shows above the board.
template <class Step>
void BoardView::useHand(Step step)
{
    // Repainted before and after the step, as the hand may have moved and its old place has to be
    // wiped. Callers make sure that m_hand isn't null.
    updateArea(m_hand->area());
    const bool wasWriting = needsScrollNotice();
    step();
    // Once the text has ended there is nothing left behind.
    m_isTextLeft &= m_hand->isEditing();
    updateArea(m_hand->area());
    // The beginning and the end of a text are told as well, even if the document hasn't changed.
    if (needsScrollNotice() != wasWriting)
        m_modifiedNotice.start();
}

void BoardView::fit()
{
    double x = 1;
    double y = 1;
    const QSizeF fitted = fittedSize();
    // An empty size on either side would give a division by zero or a scale of zero, which can't
    // be inverted.
    if (m_fits && !fitted.isEmpty() && !viewport()->size().isEmpty()) {
        const double fullX = viewport()->width() / fitted.width();
        const double fullY = viewport()->height() / fitted.height();
        // With 1290 by 720 for a board of 1280 by 720, fullX is 1.0078 and fullY is 1, so scale is
        // 1. fullX is off by less than 1 percent and is kept, which fills the last ten pixels. At
        // 1920 by 720 it is 1.5, so x becomes 1.
        const double scale = m_scrolls ? fullX : qMin(fullX, fullY);
        // The content below is rounded to whole pixels: end where it ends.
        const auto rounded = [scale](double full) { return qAbs(full / scale - 1) < 0.01 ? full : scale; };
        x = rounded(fullX);
        y = rounded(fullY);
    }
    setTransform(QTransform::fromScale(x, y));
    fitHand();
}

void BoardView::fitHand()
{
    if (!m_hand)
        return;
    if (!isTextAway()) { // that one keeps to its own board
        m_hand->setPixel(1 / transform().m11());
        m_hand->setLetterScale(letterScale());
        m_hand->setPageHeight(pageHeight());
    }
    viewport()->setCursor(m_hand->cursor());
}

// Over a document the board is as tall as all pages, and the area around it scrolls.
void BoardView::showCursor()
{
    const QRectF cursor = m_hand ? m_hand->cursorArea() : QRectF();
    if (cursor.isNull())
        return;
    for (QWidget *above = parentWidget(); above; above = above->parentWidget()) {
        auto *area = qobject_cast<QScrollArea *>(above);
        if (!area || !area->widget() || !area->widget()->isAncestorOf(this))
            continue;
        const QRect place = viewportTransform().mapRect(cursor).toAlignedRect();
        const QPoint middle = viewport()->mapTo(area->widget(), place.center());
        // Set before the scrolling, so that needsScrollNotice() is false meanwhile and following
        // the cursor isn't taken for the class scrolling away.
        const QScopedValueRollback<bool> follows(m_followsCursor, true);
        const int before = area->verticalScrollBar()->value();
        // Half the height above and below the middle brings the whole cursor into view.
        area->ensureVisible(middle.x(), middle.y(), 0, place.height() / 2);
        m_isBackAtText |= area->verticalScrollBar()->value() != before;
        return;
    }
}

// Bit by bit, so that whatever else happens needn't wait.
void BoardView::sharpen()
{
    const double ratio = viewport()->devicePixelRatioF();
    const QRectF visible = viewport()->visibleRegion().boundingRect();
    const QPointF origin = viewportTransform().map(QPointF());
    // In the same device pixels from the board's corner that drawBackground() uses. With a ratio
    // of 2 and the corner scrolled 300 above the view, the area begins at 600.
    const QRectF area((visible.topLeft() - origin) * ratio, visible.size() * ratio);
    // Goes over from the wait of 100 ms to short steps, until a call reports that all is sharp.
    m_sharpening.start(1); // some of it may be painted in the background
    if (m_tiles.sharpen(area.toAlignedRect())) {
        m_sharpening.stop();
        viewport()->update();
    }
}

void BoardView::showPicture(const BoardPicturePointer &picture)
{
    const BoardDocument &document = m_layer->document();
    // No return after a match, since several items may share one picture.
    for (const BoardId &id : document.pictures()) {
        const BoardItem &item = *document.item(id);
        if (item.picture != picture)
            continue;
        m_tiles.invalidate(item.bounds);
        updateArea(item.bounds);
    }
}

void BoardView::updateArea(const QRectF &area)
{
    if (!area.isEmpty())
        viewport()->update(viewportTransform().mapRect(area).toAlignedRect().adjusted(-1, -1, 1, 1));
}

bool BoardView::passOn(QEvent *event)
{
    // The pointer clears itself when the target is deleted, so this covers that case too.
    if (!m_eventTarget)
        return false;

    const auto toTarget
        = [this](const QPoint &global) { return QPointF(m_eventTarget->mapFromGlobal(global)); };
    if (event->type() == QEvent::Wheel) {
        const auto &wheel = static_cast<const QWheelEvent &>(*event);
        // A copy is needed because the local position differs: it is worked out anew from the
        // global one, while the rest is kept.
        QWheelEvent copy(toTarget(wheel.globalPosition().toPoint()), wheel.globalPosition(),
            wheel.pixelDelta(), wheel.angleDelta(), wheel.buttons(), wheel.modifiers(), wheel.phase(),
            wheel.inverted(), wheel.source());
        return QCoreApplication::sendEvent(m_eventTarget, &copy);
    }
    // The cast holds because viewportEvent() and wheelEvent() pass on nothing but mouse and wheel
    // events.
    const auto &mouse = static_cast<const QMouseEvent &>(*event);
    QMouseEvent copy(mouse.type(), toTarget(mouse.globalPos()), mouse.windowPos(), mouse.screenPos(),
        mouse.button(), mouse.buttons(), mouse.modifiers(), mouse.source());
    return QCoreApplication::sendEvent(m_eventTarget, &copy);
}

QPointF BoardView::place(const QMouseEvent &event) const
{
    // Uses localPos() and not pos(), so that fractions of a pixel aren't lost on the way to the
    // board.
    return viewportTransform().inverted().map(event.localPos());
}
