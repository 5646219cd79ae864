/*
 * Sends strokes, touches, keys and edits to a drawing board and checks the picture, the stored
 * items and the signals that come of them. Before each test init() lays a fresh board over a white
 * page; input goes in through drag(), Fingers or actWithTabletPen(), mostly at the page's window,
 * so that Qt finds the receiver, and hasInk() or snapshot() shows what arrived. SharedBoard opens
 * the layer beneath the view, so that a test can also play the other members who edit the same
 * document. The electronic mode, the current tool of BoardTools and s_composed outlive a test, so
 * whoever changes them sets them back at the end.
 */
#include "fullscribble.h"

#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoPainter/boarddocument.h>
#include <KvoPainter/boardlayer.h>
#include <KvoPainter/boardletters.h>
#include <KvoPainter/boardpainting.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainter/boardview.h>
#include <KvoPainter/kvoxpainter.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainter/lettersteps.h>
#include <KvoPainter/tilecache.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoTouchSupport/handevent.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoUtils/doubleclicks.h>
#include <KvoUtils/skizzepentracker.h>
#include <KvoWidgets/balloontipinroom.h>
#include <LessonRoom/decoration.h>

#include <QClipboard>
#include <QDialog>
#include <QElapsedTimer>
#include <QGraphicsTextItem>
#include <QInputMethod>
#include <QLineEdit>
#include <QMenu>
#include <QPainter>
#include <QPushButton>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QtMath>
#include <QVBoxLayout>
#include <QWheelEvent>

#include <memory>

using namespace BoardToolType;

// Where Qt hears of tablet pens. Its header isn't installed everywhere.
class QWindowSystemInterface
{
public:
    // Declared but not defined here: the linker takes the function from Qt's own library. The
    // class must stay in the global namespace, and the parameters must match those of the Qt in
    // use, or the program doesn't link.
    static bool handleTabletEvent(QWindow *window, const QPointF &local, const QPointF &global, int device,
        int pointerType, Qt::MouseButtons buttons, qreal pressure, int xTilt, int yTilt,
        qreal tangentialPressure, qreal rotation, int z, qint64 uid, Qt::KeyboardModifiers modifiers);
};

// Test data travel through QVariant, which takes an own enum only after this. The macros have to
// stand in the global namespace, before the first addColumn() or QFETCH with the type.
Q_DECLARE_METATYPE(BoardToolType::ShapeType)
Q_DECLARE_METATYPE(BoardToolType::LineStyle)
Q_DECLARE_METATYPE(BoardToolType::EraserType)
Q_DECLARE_METATYPE(Board::PaintMode)

namespace {

// Page, board and logical board share this size, so a place of the mouse, a place in the picture
// and a place on the board have the same numbers. The fixed coordinates in the tests rest on that,
// until a test moves, scrolls or scales the board.
constexpr QSize Size(400, 300);

// Six wide, so the ink reaches about 3 pixels to both sides of the path. Tests that look for blank
// places nearby count on this width.
BoardToolPen pen(ShapeType shape = FreeHand)
{
    return BoardToolPen(shape, 6, Qt::black, Solid);
}

// A test fills it along with a composing event, as if letters were still in the input method.
// QInputMethod::commit() below empties it, so an empty string afterwards shows that the letters
// were delivered.
QString s_composed; // by an input method

// Remembers what reaches it.
class Page : public QWidget
{
public:
    using QWidget::QWidget;

    // As the board's parent, the page gets a mouse event when the board ignores it or is
    // transparent for it. These counters therefore tell what the board has let through.
    int presses = 0;
    int moves = 0; // while it is pressed
    int wheels = 0;

protected:
    void mousePressEvent(QMouseEvent *) override { ++presses; }
    // Mouse tracking is off by default, so Qt sends no moves to this widget unless a button is
    // down.
    void mouseMoveEvent(QMouseEvent *) override { ++moves; }
    void wheelEvent(QWheelEvent *) override { ++wheels; }
};

// Takes fingers itself, as web pages do.
class TouchedPage final : public Page
{
public:
    using Page::Page;

    int touches = 0;

protected:
    bool event(QEvent *event) override
    {
        // A comparison counts as 0 or 1 here. Touch events end with true and don't reach
        // QWidget::event(), which would ignore them; for ignored touches Qt makes mouse events,
        // and then "presses" would grow as well.
        touches += event->type() == QEvent::TouchBegin;
        return event->type() == QEvent::TouchBegin || event->type() == QEvent::TouchUpdate
            || event->type() == QEvent::TouchEnd || Page::event(event);
    }
};

class TouchedMenu final : public QMenu
{
public:
    using QMenu::QMenu;

    int moves = 0;

protected:
    // Doesn't hand the move on to QMenu, so the menu doesn't react to it: the counter alone shows
    // that one came.
    void mouseMoveEvent(QMouseEvent *) override { ++moves; }
};

// Of several people at one screen, which tells of all that are down whenever one of them does something.
class Fingers final
{
public:
    enum Step { Press, Move, Release };

    // Tells the window of one finger's step together with the fingers that are still down. With
    // finger 0 down, a press of finger 1 sends 0 as moved, at its old place, and 1 as pressed.
    // Press, moves and release of a finger must go through the same object, which remembers the
    // fingers between the calls.
    void act(int finger, Step step, QWindow *window, const QPoint &place, int width = 0)
    {
        // One device for the whole program, shared by the Fingers objects of different tests; a
        // new one for each would add another touch screen to Qt's list.
        static QTouchDevice *const screen = QTest::createTouchDevice();
        for (QTouchEvent::TouchPoint &other : m_down)
            other.setState(Qt::TouchPointMoved);
        // The first access creates the point, so a press needs no other preparation. This comes
        // after the loop above, which would otherwise overwrite the state of this finger with
        // "moved".
        QTouchEvent::TouchPoint &point = m_down[finger];
        point.setId(finger);
        point.setScreenPos(window->mapToGlobal(place));
        point.setEllipseDiameters({double(width), double(width)});
        point.setState(step == Press ? Qt::TouchPointPressed
                : step == Move       ? Qt::TouchPointMoved
                                     : Qt::TouchPointReleased);
        // The map gives the points in the order of the finger numbers, not in the order in which
        // they came down.
        qt_handleTouchEvent(window, screen, m_down.values());
        // Not before the event is sent: Qt has to hear of the release once, and after that no more
        // of the finger.
        if (step == Release)
            m_down.remove(finger);
    }

private:
    QMap<int, QTouchEvent::TouchPoint> m_down;
};

// Qt makes a mouse of it, as of a finger.
void actWithTabletPen(Fingers::Step step, QWindow *window, const QPoint &place)
{
    // Also serves as the pressure, 1 while the pen is down and 0 when it is lifted. The device
    // number and the id stay the same in all calls, so Qt takes them for one pen.
    const bool isDown = step != Fingers::Release;
    QWindowSystemInterface::handleTabletEvent(window, place, window->mapToGlobal(place), QTabletEvent::Stylus,
        QTabletEvent::Pen, isDown ? Qt::LeftButton : Qt::NoButton, isDown, 0, 0, 0, 0, 0, 1, Qt::NoModifier);
    // The event may wait in the queue of the window system. Handling it now keeps the order
    // between the pen and the fingers, which a test mixes step by step.
    QCoreApplication::processEvents();
}

// Others change its layer.
class SharedBoard final : public BoardView
{
public:
    // Made when the page is already visible, so it has to show itself. It lies on the same place
    // as the board of init(), which the tests hide, so that drag() on the window reaches this one.
    explicit SharedBoard(QWidget *page)
        : BoardView(page)
    {
        setLogicSize(Size.width(), Size.height(), true);
        resize(Size);
        setEditable(true);
        show();
    }

    using BoardView::currentLayer;
};

} // namespace

// In place of Qt's own, which asks the desktop: input methods give their letters to what has the focus.
void QInputMethod::commit()
{
    QInputMethodEvent event;
    // Emptied before the event goes out, so that a further commit during its delivery doesn't
    // write the same letters twice. With nothing composed no event is sent.
    event.setCommitString(std::exchange(s_composed, {}));
    if (!event.commitString().isEmpty())
        QCoreApplication::sendEvent(QGuiApplication::focusObject(), &event);
}

// A white page with a board over it, as a shared window has them.
class TestBoard : public QObject
{
    Q_OBJECT

private slots:
    void init();
    // The board is a child of the page and is deleted with it. Until init() sets it again, m_board
    // points nowhere.
    void cleanup() { m_page.reset(); }

    void drawsShapes_data();
    void drawsShapes();
    void goesRoundWhereTheHandTurns();
    void missesNoTurnWhileTheWindowIsBusy();
    void drawsNothingWhenTheBoardMoves_data();
    void drawsNothingWhenTheBoardMoves();
    void letsSeveralPeopleDraw_data();
    void letsSeveralPeopleDraw();
    void writesBesideAPalm_data();
    void writesBesideAPalm();
    void writesWithATabletPen_data();
    void writesWithATabletPen();
    void writesWhileAnotherZooms();
    void swipesQuickly();
    void keepsWhatCancelledFingersHaveDrawn();
    void drawsOnWhileAnotherWritesLetters_data();
    void drawsOnWhileAnotherWritesLetters();
    void drawsOnWhileOthersWorkBesideIt();
    void doubleClickPressesNothingUnseen_data();
    void doubleClickPressesNothingUnseen();
    void doubleClickDrawsNothingUnseen();
    void writesOnBesideAMenu();
    void boxesWaitForTheLine();
    void erases_data();
    void erases();
    void selects_data();
    void selects();
    void noFrameStaysAroundWhatOthersRemove();
    void nothingStaysOfRemovedTexts();
    void severalWriteInOneText();
    void twoBeginATextAtOnePlace();
    void othersLettersStay();
    void showsAnOpenTextOnce();
    void writes();
    void changesTheTextThatIsWritten();
    void textThatGrowsStaysInView();
    void textThatWasMovedStaysInView();
    void takesNoLinesThatNobodySees();
    void tellsThatAPastedTextIsTooLong();
    void keepsTheTextInView();
    void bringsBackWhatIsDraggedAway();
    void pressingElsewhereWritesComposedLetters();
    void passesInputOn();
    void followsTheClassTool();
    void endsTheLineBeforeAnothersTool();
    void keepsOneLayerForEachName();
    void textIsClearedWithItsPage();
    void staysOnItsContent_data();
    void staysOnItsContent();
    void scrollsOverItsContent();
    void becomesSharpAfterResizing();
    void nothingDrawnHoldsTheWindow_data();
    void nothingDrawnHoldsTheWindow();

private:
    // Paints the page and its children anew into a picture, so it doesn't depend on what the
    // screen has shown so far. Whatever isn't pure white counts as ink, even the faint edge of a
    // line, which is why the page needs its white background.
    bool hasInk(const QPoint &place) { return m_page->grab().toImage().pixelColor(place) != Qt::white; }
    void drag(const QVector<QPoint> &path);

    std::unique_ptr<Page> m_page;
    KvoPainterBase::KvoPainter *m_board = nullptr;
};

void TestBoard::init()
{
    QApplication::setDoubleClickInterval(0); // presses on two pages at the same place are no double click
    m_page = std::make_unique<Page>();
    m_page->setStyleSheet("background: white");
    m_page->resize(Size);
    m_board = KvoXPainterBase::factoryNew(m_page.get(), Size.width(), Size.height(), 1, 0, true, 0);
    m_board->resize(Size);
    m_board->setBoardTool(pen());
    // Shown after the board was added, which then shows along with it. Children that tests add
    // later need a show() of their own.
    m_page->show();
    // Keys and focus go to the active window, so the tests have to wait for that.
    QVERIFY(QTest::qWaitForWindowActive(m_page.get()));
}

// Needs at least one place. With a single one it is a click: press, a move on the same spot,
// release. It goes to the window and not to the board, so whatever lies on top there gets it.
void TestBoard::drag(const QVector<QPoint> &path)
{
    QWindow *window = m_page->windowHandle();
    QTest::mousePress(window, Qt::LeftButton, {}, path.first());
    for (const QPoint &place : path)
        QTest::mouseMove(window, place);
    QTest::mouseRelease(window, Qt::LeftButton, {}, path.last());
}

void TestBoard::drawsShapes_data()
{
    QTest::addColumn<ShapeType>("shape");
    QTest::addColumn<QPoint>("ink");
    QTest::addColumn<QPoint>("blank");

    // The drag in drawsShapes() goes from (100, 100) to (300, 200), so its middle is (200, 150),
    // and "top" is the middle of the upper edge of its frame. A line passes through the first, a
    // rectangle or an ellipse through the second.
    const QPoint middle(200, 150);
    const QPoint top(200, 100);
    QTest::newRow("free hand") << FreeHand << middle << top;
    QTest::newRow("marker") << Marker << middle << top;
    QTest::newRow("chalk") << Chalk << middle << top;
    QTest::newRow("line") << Line << middle << top;
    QTest::newRow("arrow") << Arrow << QPoint(282, 200) << top;
    QTest::newRow("rectangle") << Rectangle << top << middle;
    // The corner of the frame, which an ellipse leaves blank and a rectangle would not.
    QTest::newRow("ellipse") << Ellipse << top << QPoint(102, 102);
}

void TestBoard::drawsShapes()
{
    QFETCH(ShapeType, shape);
    QFETCH(QPoint, ink);
    QFETCH(QPoint, blank);

    QSignalSpy modified(m_board, &KvoPainterBase::KvoPainter::dataModified);
    m_board->setBoardTool(pen(shape));
    drag({{100, 100}, {150, 125}, {250, 175}, {300, 200}});
    QVERIFY(hasInk(ink));
    QVERIFY(!hasInk(blank));
    QVERIFY(!m_board->isBoardEmpty());
    // The signal may come later than the ink, so this waits for it.
    QTRY_VERIFY(!modified.isEmpty());

    m_board->clearStrokes();
    QVERIFY(!hasInk(ink));
    QVERIFY(m_board->isBoardEmpty());
}

// As one marks a word, to and fro.
void TestBoard::goesRoundWhereTheHandTurns()
{
    m_board->setBoardTool(BoardToolPen(Marker, 40, Qt::black, Solid));
    // Goes back above, exactly on and below the way there. The marker is 40 wide and turns at x =
    // 200, so a round end reaches to 220 and covers (210, 100), while a flat one would stop at
    // 200.
    for (int back = -4; back <= 4; ++back) {
        m_board->clearStrokes();
        drag({{100, 100}, {190, 100}, {200, 100}, {190, 100 + back}, {100, 100 + back}});
        QVERIFY(hasInk({210, 100}));
    }
}

// The display itself has the moves, and they wait there.
void TestBoard::missesNoTurnWhileTheWindowIsBusy()
{
    const QPoint start(100, 200), top(200, 60), end(300, 200);
    QWindow *window = m_page->windowHandle();
    m_board->viewport()->setMouseTracking(true); // the display doesn't know of the press
    QCursor::setPos(m_page->mapToGlobal(start));
    // Lets the move to the start be handled before the press; else it could arrive among those of
    // the line.
    QTest::qWait(100);
    QTest::mousePress(window, Qt::LeftButton, {}, start);
    // Nothing handles events between these two calls, so both moves are waiting when the window
    // looks for them.
    QCursor::setPos(m_page->mapToGlobal(top));
    QCursor::setPos(m_page->mapToGlobal(end));
    // Waits until the line has reached the end in either way: by the top, through (250, 130), or
    // straight across, through (200, 200). Which of them it was is decided by the last check, half
    // way up at (150, 130).
    QTRY_VERIFY(hasInk((top + end) / 2) || hasInk((start + end) / 2));
    QTest::mouseRelease(window, Qt::LeftButton, {}, end);
    QVERIFY(hasInk((start + top) / 2));
}

void TestBoard::drawsNothingWhenTheBoardMoves_data()
{
    QTest::addColumn<bool>("isFirstHand");
    QTest::newRow("first hand") << true;
    QTest::newRow("second hand") << false;
}

// Somebody else moves the window in which one writes, or erases: the hand stays where it is.
void TestBoard::drawsNothingWhenTheBoardMoves()
{
    QFETCH(bool, isFirstHand);
    // The same step for either hand. The first one works as the mouse through the window, the
    // second one gets its event sent straight to the board, with a place on the screen. Both stay
    // at x = 250 of the page.
    const auto act = [&](HandEvent::Step step, int y) {
        const QPoint place(250, y);
        if (!isFirstHand) {
            HandEvent event(1, step, m_page->mapToGlobal(place));
            QCoreApplication::sendEvent(m_board, &event);
        } else if (step == HandEvent::Press) {
            QTest::mousePress(m_page->windowHandle(), Qt::LeftButton, {}, place);
        } else if (step == HandEvent::Move) {
            QTest::mouseMove(m_page->windowHandle(), place);
        } else {
            QTest::mouseRelease(m_page->windowHandle(), Qt::LeftButton, {}, place);
        }
    };
    // The board goes left by 50 and then to 100 while the hand is down. In between the hand itself
    // moves by a few pixels, to y = 155 and 160, so that the board hears of it at each new
    // position.
    const auto workWhileItMoves = [&] {
        act(HandEvent::Press, 50);
        act(HandEvent::Move, 150);
        for (const int x : {-50, -100}) {
            m_board->move(x, 0);
            act(HandEvent::Move, 150 - x / 10);
        }
        for (const int y : {200, 250})
            act(HandEvent::Move, y);
        act(HandEvent::Release, 250);
    };

    // Drawn at x = 250 before the move, the first part shows at 250 - 100 = 150 afterwards, and
    // the second part is at 250, under the hand. A stroke that joined them, or one drawn on the
    // way, would cross x = 200.
    workWhileItMoves();
    QVERIFY(hasInk({150, 100}));
    QVERIFY(hasInk({250, 200}));
    for (int y = 100; y < 250; y += 2)
        QVERIFY(!hasInk({200, y}));

    // Back at its place the board gets a line at x = 300, between the two parts. After the same
    // movement it shows at 200, and must be whole: the eraser may not sweep over what has only
    // moved along beneath it.
    m_board->move(0, 0);
    drag({{300, 100}, {300, 250}});
    m_board->setBoardTool(BoardToolEraser(Medium));
    workWhileItMoves();
    for (int y = 110; y < 240; y += 2)
        QVERIFY(hasInk({200, y}));
}

void TestBoard::letsSeveralPeopleDraw_data()
{
    QTest::addColumn<bool>("isFirstAPen"); // which works as the mouse
    QTest::addColumn<bool>("isSecondAPen");
    QTest::newRow("fingers") << false << false;
    QTest::newRow("a pen, then a finger") << true << false;
    QTest::newRow("a finger, then a pen") << false << true;
}

// At a big board, each a line from top to bottom at the same time.
void TestBoard::letsSeveralPeopleDraw()
{
    QFETCH(bool, isFirstAPen);
    QFETCH(bool, isSecondAPen);
    QWindow *window = m_page->windowHandle();
    // The two lines are 300 pixels apart and must count as those of two people. On a screen 3000
    // or more pixels wide a tenth isn't less than that, and the test fails here at once instead of
    // with a puzzling picture.
    const int breadthOfHand = QGuiApplication::primaryScreen()->geometry().width() / 10;
    QVERIFY(breadthOfHand < 300);

    using Step = Fingers::Step;
    constexpr Step Press = Fingers::Press, Move = Fingers::Move, Release = Fingers::Release;
    Fingers fingers;
    // A pen has no number: it is the mouse, of which there is one. That is why no row of the data
    // has two pens.
    const auto act = [&](int hand, bool isPen, Step step, const QPoint &place) {
        if (!isPen)
            fingers.act(hand, step, window, place);
        else
            step == Press      ? QTest::mousePress(window, Qt::LeftButton, {}, place)
                : step == Move ? QTest::mouseMove(window, place)
                               : QTest::mouseRelease(window, Qt::LeftButton, {}, place);
    };

    KvoGesture::grab(m_page.get(), KvoGesture::VerticalSwipe); // as two fingers of one hand would
    Decoration::setElectronicMode(true);
    for (const int y : {50, 100, 150, 200, 250}) {
        // Press at 50, three moves, release at 250. The third contact comes down 40 pixels beside
        // the first line and 260 from the second, and is lifted before the lines end.
        const Step step = y == 50 ? Press : y == 250 ? Release : Move;
        act(0, isFirstAPen, step, {50, y});
        act(1, isSecondAPen, step, {350, y});
        if (y == 100) // the side of the first one's hand
            act(2, false, Press, {90, 150});
        else if (y == 200)
            act(2, false, Release, {90, 220});
    }
    Decoration::setElectronicMode(false);
    // Half way between places that were told, or on one of them, so a gap in either line would
    // show. At x = 90 lies the side of the hand, at 200 nobody.
    for (const int y : {75, 150, 225}) {
        QVERIFY(hasInk({50, y}));
        QVERIFY(hasInk({350, y}));
        for (const int blank : {90, 200})
            QVERIFY(!hasInk({blank, y}));
    }
    drag({{200, 50}, {200, 250}}); // nobody holds the mouse any more
    QVERIFY(hasInk({200, 150}));

    // A box opens under one's hand, and its release goes nowhere. The other one can write there.
    act(0, isFirstAPen, Press, {50, 50});
    QDialog box(m_page.get());
    box.setModal(true);
    auto *field = new QLineEdit(&box);
    auto *other = new QLineEdit(&box);
    other->move(0, 100);
    for (QLineEdit *each : {field, other})
        each->setFocusPolicy(Qt::ClickFocus);
    box.resize(300, 200);
    box.show();
    QVERIFY(QTest::qWaitForWindowActive(&box));
    act(0, isFirstAPen, Release, {50, 50});
    // act() holds "window" by reference, so from now on its steps go to the box. The release just
    // before still had to go to the page, where that hand was pressed.
    window = box.windowHandle();
    const auto writes = [&] { // Qt itself loses his first press, and his second one may be a double click
        for (const Step step : {Press, Release})
            act(1, !isFirstAPen, step, field->geometry().center());
        return field->hasFocus();
    };
    // Tries the click again and again until the field has the focus.
    QTRY_VERIFY(writes());
    act(1, !isFirstAPen, Press, field->geometry().center());
    for (const Step step : {Press, Release}) // a finger as close is of his own hand
        act(0, isFirstAPen, step, other->geometry().center());
    act(1, !isFirstAPen, Release, field->geometry().center());
    // With a pen the first hand is the mouse, and its click takes the focus to the other field.
    // Without one it is a finger 100 pixels from the other person's pen, which counts as part of
    // the writing hand, and the focus stays.
    QTRY_COMPARE(box.focusWidget(), isFirstAPen ? other : field);
}

void TestBoard::writesBesideAPalm_data()
{
    QTest::addColumn<bool>("isBigBoard");
    QTest::addColumn<int>("contacts"); // of the palm
    QTest::addColumn<bool>("isAnotherWriting");
    QTest::addColumn<bool>("isAtOnce");
    for (const bool isBigBoard : {true, false}) {
        for (const int contacts : {1, 2}) {
            const char *where = isBigBoard ? "at a big board" : "at a computer";
            QTest::addRow("later, %d contacts, %s", contacts, where)
                << isBigBoard << contacts << false << false;
            QTest::addRow("at once, %d contacts, %s", contacts, where)
                << isBigBoard << contacts << false << true;
        }
    }
    QTest::newRow("while another one writes") << true << 1 << true << false;
}

// It lies there before its user writes, and goes along with the tip.
void TestBoard::writesBesideAPalm()
{
    QFETCH(bool, isBigBoard);
    QFETCH(int, contacts);
    QFETCH(bool, isAnotherWriting);
    QFETCH(bool, isAtOnce);
    constexpr int Palm = 60, Tip = 16;
    QWindow *window = m_page->windowHandle();
    KvoGesture::grab(m_page.get(), KvoGesture::Scale); // as the window of a document
    Fingers fingers;
    // One or two contacts, at y = 250 and 280, which follow the tip sideways. They tell a width
    // only when the palm is to be known at once by its size.
    const auto actWithPalm = [&](Fingers::Step step, int x) {
        for (int i = 0; i < contacts; ++i)
            fingers.act(1 + i, step, window, {x, 250 + 30 * i}, isAtOnce ? Palm : 0);
    };
    Decoration::setElectronicMode(isBigBoard);
    if (isAnotherWriting) {
        fingers.act(0, Fingers::Press, window, {30, 50});
        fingers.act(0, Fingers::Move, window, {30, 200});
    }
    actWithPalm(Fingers::Press, 350);
    if (!isAtOnce) // a board that doesn't tell their size
        QTest::qWait(400); // so two fingers of a gesture don't come
    for (const int y : {100, 150}) { // two letters
        // Gives 102 and 152 as numbers, apart from the palm's 1 and 2 and the other writer's 0. So
        // each letter is a new finger, while the palm stays down as the same one.
        fingers.act(2 + y, Fingers::Press, window, {350, y}, isAtOnce ? Tip : 0);
        for (const int x : {330, 300, 280}) {
            fingers.act(2 + y, Fingers::Move, window, {x, y}, isAtOnce ? Tip : 0);
            actWithPalm(Fingers::Move, x);
        }
        fingers.act(2 + y, Fingers::Release, window, {280, y});
    }
    actWithPalm(Fingers::Release, 280);
    if (isAnotherWriting)
        fingers.act(0, Fingers::Release, window, {30, 200});
    Decoration::setElectronicMode(false);

    // Within the two letters, which run from x = 350 to 280, and at the same places along the way
    // of the palm, which must leave nothing.
    for (const int x : {345, 310, 290}) {
        QVERIFY(hasInk({x, 100}));
        QVERIFY(hasInk({x, 150}));
        QVERIFY(!hasInk({x, 250}));
    }
    QVERIFY(!hasInk({350, 250}));
    // The line of the other writer, from y = 50 to 200. In rows without him this place has to be
    // blank.
    QCOMPARE(hasInk({30, 120}), isAnotherWriting);
}

void TestBoard::writesWithATabletPen_data()
{
    QTest::addColumn<bool>("isBigBoard");
    QTest::addColumn<bool>("isPalmFirst");
    QTest::newRow("palm first") << false << true;
    QTest::newRow("palm after the tip") << false << false;
    QTest::newRow("palm first, at a big board") << true << true;
    QTest::newRow("palm after the tip, at a big board") << true << false;
}

// Where the system tells of both.
void TestBoard::writesWithATabletPen()
{
    QFETCH(bool, isBigBoard);
    QFETCH(bool, isPalmFirst);
    QSignalSpy pressed(KvoTouch::instance(), &KvoTouch::mousePressed);
    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    Decoration::setElectronicMode(isBigBoard);
    // Either order must come to the same: the palm may be down before anybody knows of a pen, or
    // touch when the pen is writing already.
    if (isPalmFirst)
        fingers.act(0, Fingers::Press, window, {350, 250});
    actWithTabletPen(Fingers::Press, window, {350, 100});
    if (!isPalmFirst)
        fingers.act(0, Fingers::Press, window, {350, 250});
    for (const int x : {330, 300, 280}) {
        actWithTabletPen(Fingers::Move, window, {x, 100});
        fingers.act(0, Fingers::Move, window, {x, 250});
    }
    actWithTabletPen(Fingers::Release, window, {280, 100});
    fingers.act(0, Fingers::Release, window, {280, 250});
    Decoration::setElectronicMode(false);
    QVERIFY(hasInk({340, 100}));
    QVERIFY(hasInk({290, 100}));
    // One picture for the whole search, as hasInk() would paint the page for each of the 76000
    // pixels. The line at y = 100 ends at about 103, so from 110 down nothing may be found,
    // wherever the palm went.
    const QImage page = m_page->grab().toImage();
    for (int y = 110; y < Size.height(); ++y)
        for (int x = 0; x < Size.width(); ++x)
            QVERIFY2(page.pixelColor(x, y) == Qt::white, qPrintable(QString("%1, %2").arg(x).arg(y)));
    QCOMPARE(pressed.size(), 2); // closes lists that are open
}

// Whose fingers don't lift at the same time.
void TestBoard::writesWhileAnotherZooms()
{
    KvoGesture::grab(m_page.get(), KvoGesture::Scale);
    QSignalSpy zoomed(KvoGesture::instance(), &KvoGesture::scaleUpdated);
    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    Decoration::setElectronicMode(true);
    fingers.act(0, Fingers::Press, window, {40, 50});
    fingers.act(1, Fingers::Press, window, {60, 50});
    fingers.act(1, Fingers::Move, window, {90, 50});
    fingers.act(1, Fingers::Move, window, {110, 50});
    // Two fingers 20 apart have spread to 70 by now, which must have been told as zooming. From
    // here on the count has to stand still.
    const int steps = zoomed.size();
    QVERIFY(steps > 0);
    // Comes down 240 pixels from the nearer one. Its moves tell of the other two again as moved,
    // though at their old places, and that must not count as another step of zooming.
    fingers.act(2, Fingers::Press, window, {350, 50});
    fingers.act(2, Fingers::Move, window, {350, 150});
    fingers.act(0, Fingers::Release, window, {40, 50});
    fingers.act(2, Fingers::Move, window, {350, 250});
    fingers.act(1, Fingers::Release, window, {110, 50});
    fingers.act(2, Fingers::Release, window, {350, 250});
    Decoration::setElectronicMode(false);
    QCOMPARE(zoomed.size(), steps);
    QVERIFY(hasInk({350, 100}));
    QVERIFY(hasInk({350, 200}));
    QVERIFY(!hasInk({75, 50}));
}

// The screen tells of one finger after the other.
void TestBoard::swipesQuickly()
{
    for (const KvoGesture::Type type : {KvoGesture::Scale, KvoGesture::HorizontalSwipe})
        KvoGesture::grab(m_page.get(), type);
    QSignalSpy swiped(KvoGesture::instance(), &KvoGesture::swipeStart);
    QSignalSpy zoomed(KvoGesture::instance(), &KvoGesture::scaleAboutToStart);
    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    // Both go left by 20 in each round and end up 60 apart. Between the two calls they are 80
    // apart, since the left one is told first: this passing growth must not be taken for zooming.
    for (int i = 0; i < 5; ++i) {
        fingers.act(0, i == 0 ? Fingers::Press : Fingers::Move, window, {250 - 20 * i, 150});
        fingers.act(1, i == 0 ? Fingers::Press : Fingers::Move, window, {310 - 20 * i, 150});
    }
    fingers.act(0, Fingers::Release, window, {170, 150});
    fingers.act(1, Fingers::Release, window, {230, 150});
    QCOMPARE(swiped.size(), 1);
    QCOMPARE(zoomed.size(), 0);
}

// The system takes them away, as for a gesture of its own.
void TestBoard::keepsWhatCancelledFingersHaveDrawn()
{
    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    Decoration::setElectronicMode(true);
    const auto actBoth = [&](Fingers::Step step, int y) {
        fingers.act(0, step, window, {50, y});
        fingers.act(1, step, window, {350, y});
    };
    actBoth(Fingers::Press, 50);
    actBoth(Fingers::Move, 100);
    // sendEvent() would mark the event as made by the program. It is therefore marked by hand as
    // coming from the system, and given to notify() directly.
    QTouchEvent cancel(QEvent::TouchCancel);
    QSpontaneKeyEvent::setSpontaneous(&cancel);
    qApp->notify(window, &cancel); // as from the system
    // The object still holds both fingers and goes on telling of them. What was drawn until the
    // cancel, down to y = 100, must stay, and this move to 200 must add nothing.
    fingers.act(1, Fingers::Move, window, {350, 200});
    actBoth(Fingers::Release, 200);
    Decoration::setElectronicMode(false);
    QVERIFY(hasInk({350, 75}));
    QVERIFY(!hasInk({350, 150}));
}

void TestBoard::drawsOnWhileAnotherWritesLetters_data()
{
    QTest::addColumn<bool>("isPen"); // else he draws in another window, as on an extended screen
    QTest::newRow("with a pen") << true;
    QTest::newRow("in another window") << false;
}

// Each letter is the first finger that its window has.
void TestBoard::drawsOnWhileAnotherWritesLetters()
{
    QFETCH(bool, isPen);
    Page other;
    // Beside the first page and not over it, so that both are exposed and get their own events.
    other.setGeometry(m_page->geometry().translated(Size.width() + 50, 0));
    other.show();
    QVERIFY(QTest::qWaitForWindowExposed(&other));
    QWindow *window = m_page->windowHandle();
    // With a pen, both work in one window, and the letters are its touches while the line is the
    // mouse. Otherwise the line is finger 1, in a window of its own.
    QWindow *letters = isPen ? window : other.windowHandle();
    Fingers fingers;

    Decoration::setElectronicMode(true);
    fingers.act(0, Fingers::Press, letters, {350, 50});
    if (isPen)
        QTest::mousePress(window, Qt::LeftButton, {}, {50, 50});
    else
        fingers.act(1, Fingers::Press, window, {50, 50});
    // The writer of letters lifts and sets down his finger before each piece of the line. If his
    // new press took over the role of the first finger, the line would break at one of the places
    // checked below.
    for (const int y : {100, 150, 200, 250}) {
        fingers.act(0, Fingers::Release, letters, {350, y});
        fingers.act(0, Fingers::Press, letters, {350, y});
        if (isPen)
            QTest::mouseMove(window, {50, y});
        else
            fingers.act(1, Fingers::Move, window, {50, y});
    }
    if (isPen)
        QTest::mouseRelease(window, Qt::LeftButton, {}, {50, 250});
    else
        fingers.act(1, Fingers::Release, window, {50, 250});
    fingers.act(0, Fingers::Release, letters, {350, 250});
    Decoration::setElectronicMode(false);
    for (const int y : {75, 125, 175, 225})
        QVERIFY(hasInk({50, y}));
}

// Who works in such a page, or in a menu, gets what Qt makes of all fingers.
void TestBoard::drawsOnWhileOthersWorkBesideIt()
{
    TouchedPage beside(m_page.get());
    beside.setAttribute(Qt::WA_AcceptTouchEvents);
    // A strip along the right edge, above the board. The line stays in the left part, far enough
    // to belong to another person.
    beside.setGeometry(350, 0, 50, 300);
    beside.show();
    QMenu menu(m_page.get());
    QMenu *more = menu.addMenu("More");
    QSignalSpy chosen(more->addAction("Entry"), &QAction::triggered);

    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    const auto draw = [&](Fingers::Step step, const QPoint &place) { fingers.act(0, step, window, place); };
    Decoration::setElectronicMode(true);
    draw(Fingers::Press, {50, 50});
    fingers.act(1, Fingers::Press, window, {375, 50});
    draw(Fingers::Move, {100, 100});
    draw(Fingers::Move, {50, 150});
    fingers.act(1, Fingers::Release, window, {375, 60});

    menu.popup(m_page->mapToGlobal({375, 150}));
    draw(Fingers::Move, {100, 200});
    // Each menu has one entry, so its middle is on it. The tap on "More" opens the second menu,
    // and the tap there triggers the entry. The line goes on during both and between them.
    for (QMenu *touched : {&menu, more}) {
        QTRY_VERIFY(touched->isVisible());
        fingers.act(1, Fingers::Press, touched->windowHandle(), touched->rect().center());
        draw(Fingers::Move, {50, 240});
        fingers.act(1, Fingers::Release, touched->windowHandle(), touched->rect().center());
        draw(Fingers::Move, {55, 240});
    }
    draw(Fingers::Release, {50, 240});
    QTRY_COMPARE(chosen.size(), 1);
    Decoration::setElectronicMode(false);

    QCOMPARE(beside.touches, 1);
    QCOMPARE(beside.presses, 0); // not the same once more as a mouse
    // The line is a curve from the middle of one piece to the middle of the next, so it passes
    // inside the corners. From (75, 75) by way of (100, 100) to (75, 125) it is at x = 87.5 half
    // way. If a move had been lost, there would be no bend at this place.
    for (const QPoint &bend : {QPoint(88, 100), QPoint(62, 150), QPoint(88, 200)})
        QVERIFY(hasInk(bend));

    // The window in which he writes stays.
    KvoGesture::grab(m_page.get(), KvoGesture::Scale);
    // A plain widget ignores the mouse, so a press on it goes on to the page, as on the title bar
    // of a window. While somebody draws, it must not get there.
    QWidget titleBar(m_page.get());
    titleBar.setGeometry(beside.geometry());
    titleBar.show();
    Decoration::setElectronicMode(true);
    draw(Fingers::Press, {50, 280});
    for (const Fingers::Step step : {Fingers::Press, Fingers::Move, Fingers::Release})
        fingers.act(1, step, window, {375, 50 + 10 * step});
    draw(Fingers::Release, {50, 280});
    Decoration::setElectronicMode(false);
    QCoreApplication::processEvents();
    QCOMPARE(m_page->presses, 0);

    // Also if the other one has it in his hand already.
    Decoration::setElectronicMode(true);
    // Now the other one is first, and his moves reach the page. They have to pause while the line
    // is drawn, so the count stays at 1, and to go on with the next move after it.
    fingers.act(1, Fingers::Press, window, {375, 50});
    fingers.act(1, Fingers::Move, window, {375, 60});
    QTRY_COMPARE(m_page->moves, 1);
    draw(Fingers::Press, {150, 50});
    fingers.act(1, Fingers::Move, window, {375, 70});
    draw(Fingers::Move, {150, 250});
    fingers.act(1, Fingers::Move, window, {375, 80});
    draw(Fingers::Release, {150, 250});
    QCoreApplication::processEvents();
    QCOMPARE(m_page->moves, 1);
    fingers.act(1, Fingers::Move, window, {375, 90});
    QTRY_COMPARE(m_page->moves, 2);
    fingers.act(1, Fingers::Release, window, {375, 90});
    Decoration::setElectronicMode(false);
    QVERIFY(hasInk({150, 150}));

    drag({{200, 50}, {200, 250}}); // nobody holds the mouse any more
    QVERIFY(hasInk({200, 150}));
}

void TestBoard::doubleClickPressesNothingUnseen_data()
{
    QTest::addColumn<QVector<bool>>("isOneWriting"); // as the other one presses
    QTest::addColumn<QPoint>("place"); // else they were clicks of the same hand

    QTest::newRow("during a line") << QVector<bool>{true, true} << QPoint(360, 50);
    QTest::newRow("until a line ends") << QVector<bool>{true, false} << QPoint(360, 100);
    QTest::newRow("until a line begins") << QVector<bool>{false, true} << QPoint(360, 150);
    QTest::newRow("before and after a letter") << QVector<bool>{false, false} << QPoint(360, 200);
}

// At a big board one presses twice what makes way for another button, while somebody else writes.
void TestBoard::doubleClickPressesNothingUnseen()
{
    QFETCH(QVector<bool>, isOneWriting);
    QFETCH(QPoint, place);
    guardDoubleClicks();
    // Both have the same place, and the one made later lies on top. A click hides it and uncovers
    // the first, which a second press in haste would hit.
    QPushButton unseen(m_page.get());
    QPushButton pressed(m_page.get());
    for (QPushButton *button : {&unseen, &pressed}) {
        button->setGeometry({place - QPoint(20, 20), QSize(40, 40)});
        button->show();
    }
    connect(&pressed, &QPushButton::clicked, &pressed, &QWidget::hide);
    QSignalSpy clicked(&unseen, &QPushButton::clicked);

    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    // The steps are numbered 0, 1 and 2, so the press is at y = 50 and the release at 150.
    const auto write = [&](Fingers::Step step) { fingers.act(0, step, window, {50, 50 + 50 * step}); };
    const auto click = [&](bool isBesideLine) {
        if (isBesideLine)
            write(Fingers::Press);
        fingers.act(1, Fingers::Press, window, place);
        fingers.act(1, Fingers::Release, window, place);
        if (isBesideLine)
            write(Fingers::Release);
        QCoreApplication::processEvents();
    };
    Decoration::setElectronicMode(true);
    QApplication::setDoubleClickInterval(5000); // a busy machine is slower than a hand
    // The first value tells whether a line is under way during the first click, the last one the
    // same of the second click. A complete letter always comes in between, which must not make the
    // second click look like a new one.
    click(isOneWriting.first());
    QTRY_VERIFY(!pressed.isVisible());
    write(Fingers::Press);
    write(Fingers::Release);
    click(isOneWriting.last());
    QCOMPARE(clicked.size(), 0);
    click(isOneWriting.last()); // he has seen it now
    QTRY_COMPARE(clicked.size(), 1);
    Decoration::setElectronicMode(false);
}

// With the pen in hand, on the button of a list that closes. Nor does it press the page below.
void TestBoard::doubleClickDrawsNothingUnseen()
{
    guardDoubleClicks();
    QApplication::setDoubleClickInterval(5000);
    for (const bool isDrawnOn : {true, false}) {
        m_board->setVisible(isDrawnOn);
        // Deleted through the queue, as a button can't be deleted within its own signal. The
        // lambda has its own copy of the pointer, and this one becomes null, which shows that the
        // click has arrived.
        const QPointer<QPushButton> pressed = new QPushButton(m_page.get());
        connect(
            pressed, &QPushButton::clicked, m_page.get(), [=] { delete pressed; }, Qt::QueuedConnection);
        // The second round takes another place, so its presses don't join those of the first into
        // one series of clicks.
        pressed->setGeometry(isDrawnOn ? 100 : 200, 100, 40, 40);
        pressed->show();
        QTest::mouseDClick(m_page->windowHandle(), Qt::LeftButton, {}, pressed->geometry().center());
        QVERIFY(!pressed && m_board->isBoardEmpty());
    }
    QCOMPARE(m_page->presses, 0);
}

// With one line after the other, until who has opened it presses beside it.
void TestBoard::writesOnBesideAMenu()
{
    QWidget button(m_page.get());
    button.setGeometry(380, 0, 20, 20);
    button.show();
    TouchedMenu menu(m_page.get());
    menu.addAction("Entry");
    int closings = 0; // of what isn't a menu
    connect(KvoTouch::instance(), &KvoTouch::turnedAway, &menu, [&closings] { ++closings; });
    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    const auto draw = [&](int x) {
        fingers.act(0, Fingers::Press, window, {x, 50});
        fingers.act(0, Fingers::Move, window, {x, 150});
        fingers.act(0, Fingers::Release, window, {x, 250});
    };

    Decoration::setElectronicMode(true);
    draw(50);
    for (const Fingers::Step step : {Fingers::Press, Fingers::Release})
        fingers.act(1, step, window, {390, 10});
    menu.popup(m_page->mapToGlobal({390, 20}));
    QVERIFY(QTest::qWaitForWindowExposed(&menu));
    // Counts anew from here, as the taps that opened the menu may have closed something else.
    closings = 0;
    for (const int x : {70, 90}) {
        draw(x);
        QTRY_VERIFY(hasInk({x, 150}));
        QVERIFY(menu.isVisible());
    }
    QCOMPARE(closings, 0);
    QCOMPARE(menu.moves, 0); // its submenus stay too
    // Near the button with which the menu was opened, about 36 pixels from that tap, so it is the
    // same person's. The lines before were 300 and more away and had to leave his menu open.
    for (const Fingers::Step step : {Fingers::Press, Fingers::Release})
        fingers.act(1, step, window, {370, 40});
    Decoration::setElectronicMode(false);
    QTRY_VERIFY(!menu.isVisible());
    QCOMPARE(closings, 1);
}

// For which the other hand asks meanwhile: a box takes the pen from everybody.
void TestBoard::boxesWaitForTheLine()
{
    QPushButton button(m_page.get());
    button.setGeometry(350, 0, 50, 50);
    button.show();
    int questions = 0;
    int answers = 0;
    connect(&button, &QPushButton::clicked, this, [&] {
        ++questions;
        KvoMessageBox box(m_page.get(), KvoMessageBox::Classroom, "Close", "For everybody?", QMessageBox::Yes,
            QMessageBox::Yes, {});
        // exec() doesn't return before somebody answers. The timer does it, but not until the box
        // is seen: it may have to wait for the end of a line, and an earlier answer would hide
        // that.
        QTimer answer;
        connect(&answer, &QTimer::timeout, &box, [&] {
            if (!box.isVisible())
                return;
            ++answers;
            box.accept();
        });
        answer.start(10);
        box.exec();
    });

    Fingers fingers;
    QWindow *window = m_page->windowHandle();
    const auto ask = [&] {
        fingers.act(1, Fingers::Press, window, {375, 25});
        fingers.act(1, Fingers::Release, window, {375, 25});
    };
    Decoration::setElectronicMode(true);
    fingers.act(0, Fingers::Press, window, {50, 50});
    // Set up before the first question, since asking may start an event loop that lasts until the
    // line has ended. The second tap comes while the first is still waiting, and the two together
    // may lead to one question.
    QTimer::singleShot(100, this, [&] { // after he has asked
        ask(); // nothing has happened yet
        fingers.act(0, Fingers::Move, window, {50, 150});
        fingers.act(0, Fingers::Release, window, {50, 250});
    });
    ask();
    QTRY_VERIFY(hasInk({50, 200}));
    QTRY_COMPARE(questions, 1);
    // Gives a second question the time to turn up, which would otherwise be missed by comparing
    // too early.
    QTest::qWait(50);
    QCOMPARE(questions, 1);

    // Also for that of a page.
    TouchedPage page(m_page.get());
    page.setAttribute(Qt::WA_AcceptTouchEvents);
    page.setGeometry(0, 0, 100, 300);
    page.show();
    // The page takes the touches itself, so the board doesn't know of a line there. After 200 ms
    // with the finger down there must still be the one answer from before; the second may follow
    // after the release.
    KvoGesture::grab(&page, KvoGesture::DrawnTogether);
    fingers.act(0, Fingers::Press, window, {50, 50});
    QTimer::singleShot(200, this, [&] {
        QCOMPARE(answers, 1);
        fingers.act(0, Fingers::Release, window, {50, 50});
    });
    ask();
    QTRY_COMPARE(answers, 2);
    Decoration::setElectronicMode(false);
}

void TestBoard::erases_data()
{
    QTest::addColumn<EraserType>("eraser");
    QTest::addColumn<bool>("isRestLeft");
    QTest::newRow("small") << Small << true;
    QTest::newRow("large") << Large << true;
    QTest::newRow("whole stroke") << WholeStroke << false;
}

void TestBoard::erases()
{
    QFETCH(EraserType, eraser);
    QFETCH(bool, isRestLeft);

    drag({{50, 100}, {350, 100}});
    m_board->setBoardTool(pen(Rectangle));
    drag({{50, 200}, {350, 250}});

    m_board->setBoardTool(BoardToolEraser(eraser));
    // Crosses the line at y = 100 and both long edges of the rectangle. Erasers of a certain size
    // leave the parts at x = 100 and 300, and the one for whole strokes takes these along.
    drag({{200, 50}, {200, 280}}); // one step: nothing between two places of the mouse is left out
    for (const int y : {100, 200, 250}) {
        QVERIFY(!hasInk({200, y}));
        QCOMPARE(hasInk({100, y}), isRestLeft);
        QCOMPARE(hasInk({300, y}), isRestLeft);
    }

    // Forty sweeps, 5 pixels apart, close enough to leave nothing standing between them even with
    // the small eraser. The board must then count as empty, not just look so.
    for (int y = 80; y < 280; y += 5)
        drag({{40, y}, {360, y}});
    QVERIFY(m_board->isBoardEmpty());

    // A text goes as a whole, but only by a press on it.
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    drag({{250, 60}});
    QTest::keyClicks(m_board, "Hello");
    m_board->setBoardTool(BoardToolEraser(eraser));
    // Starts above the word and crosses it from top to bottom. The text must survive that.
    drag({{270, 10}, {270, 290}});
    QVERIFY(!m_board->isBoardEmpty());
    // A line through it or below it goes first, wherever the eraser begins.
    const int bottom
        = m_board->mapFromScene(m_board->snapshot().items.begin()->second.bounds.bottomLeft()).y();
    // Once with a line just below the text and once with one through it. The eraser begins to the
    // left of both and runs 8 pixels above the line, so it touches text and line together, and the
    // line alone may go.
    for (const int y : {bottom + 6, 60}) {
        m_board->setBoardTool(pen(FreeHand));
        drag({{230, y}, {350, y}});
        m_board->setBoardTool(BoardToolEraser(eraser));
        drag({{225, y - 8}, {350, y - 8}});
        QVERIFY(!m_board->isBoardEmpty());
    }
    // Much the same sweep along the word, but now with no line left to take first: this time the
    // text goes.
    drag({{225, 62}, {350, 62}});
    QVERIFY(m_board->isBoardEmpty());

    // One beside it doesn't protect it.
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    drag({{250, 60}});
    QTest::keyClicks(m_board, "Hello");
    m_board->setBoardTool(pen(FreeHand));
    drag({{150, 30}, {150, 90}});
    m_board->setBoardTool(BoardToolEraser(eraser));
    drag({{130, 62}, {170, 62}, {350, 62}});
    const auto rest = m_board->snapshot().items;
    // Asks for texts and not for an empty board, because an eraser with a size leaves both ends of
    // the line at x = 150.
    QVERIFY(std::none_of(rest.begin(), rest.end(), [](const auto &entry) { return entry.second.isText(); }));
    m_board->clearStrokes();

    // One word is not worth a whole poem.
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 40}});
    QTest::keyClicks(m_board, "One");
    for (int i = 0; i < 5; ++i) {
        QTest::keyClick(m_board, Qt::Key_Return);
        QTest::keyClicks(m_board, "more");
    }
    m_board->setBoardTool(BoardToolEraser(eraser));
    // Six lines of text. The first sweep stays within one of them, from y = 50 to 60, and must
    // leave the text. The second goes down to 200 across several and removes it as a whole.
    for (const int end : {60, 200}) {
        drag({{60, 50}, {120, end}});
        QCOMPARE(m_board->isBoardEmpty(), end == 200);
    }
}

void TestBoard::selects_data()
{
    QTest::addColumn<Board::PaintMode>("mode");
    QTest::addColumn<QVector<QPoint>>("around");
    // Frame and lasso go round the line at y = 100 and leave out the one at 250. The click is 2
    // pixels below the middle of the line, still on its ink.
    QTest::newRow("frame") << Board::FrameSelection << QVector<QPoint>{{30, 60}, {220, 140}};
    QTest::newRow("lasso") << Board::LassoSelection
                           << QVector<QPoint>{{30, 60}, {220, 60}, {220, 140}, {30, 140}};
    QTest::newRow("click") << Board::FrameSelection << QVector<QPoint>{{100, 102}};
}

void TestBoard::selects()
{
    QFETCH(Board::PaintMode, mode);
    QFETCH(QVector<QPoint>, around);

    drag({{50, 100}, {200, 100}});
    drag({{50, 250}, {350, 250}});
    m_board->setBoardTool(BoardToolBase(mode));
    // Goes from 0 to 1 with the selection, since the board then wants keys such as Delete, and
    // back to 0 when nothing is selected any more.
    QCOMPARE(m_board->keyBlockCount(), 0);
    drag(around);
    QCOMPARE(m_board->keyBlockCount(), 1);

    // Moves the selected line by (50, 50), so it now runs from (100, 150) to (250, 150). Its old
    // left end must be blank, and the other line must stay where it was.
    drag({{100, 100}, {150, 150}});
    QVERIFY(!hasInk({60, 100}));
    QVERIFY(hasInk({200, 150}));
    QVERIFY(hasInk({100, 250}));

    QTest::keyClick(m_board, Qt::Key_Delete);
    QVERIFY(!hasInk({200, 150}));
    QVERIFY(hasInk({100, 250}));
    QCOMPARE(m_board->keyBlockCount(), 0);

    drag({{100, 250}});
    // The line ends at (350, 250), and the frame lies a little outside its ink. The button is 12
    // pixels to the right of that end and above it.
    drag({{362, 238}}); // the button beside the corner of the frame
    QVERIFY(m_board->isBoardEmpty());
}

void TestBoard::noFrameStaysAroundWhatOthersRemove()
{
    // What the screen repaints; a picture of the board would always be right.
    struct Repaints : QObject
    {
        QRegion region;
        bool eventFilter(QObject *, QEvent *event) override
        {
            if (event->type() == QEvent::Paint)
                region += static_cast<QPaintEvent *>(event)->region();
            // Lets the event go on, so that the board still paints.
            return false;
        }
    } repaints;

    SharedBoard board(m_page.get());
    m_board->hide();
    board.setBoardTool(pen());
    drag({{50, 100}, {200, 100}});
    board.setBoardTool(BoardToolBase(Board::FrameSelection));
    drag({{100, 100}});
    QCOMPARE(board.keyBlockCount(), 1);
    QTest::qWait(300); // until the selection shows, and all is sharp
    board.viewport()->installEventFilter(&repaints);
    board.currentLayer().clear();
    // Outside the line, which ends at (200, 100). A repaint of the line's own area would not reach
    // it, and the button of the frame would stay on the screen.
    const QPoint onDeleteButton(210, 90);
    QTRY_VERIFY(repaints.region.contains(onDeleteButton));
}

// Who comes late hears of it letter by letter, all at once.
void TestBoard::nothingStaysOfRemovedTexts()
{
    SharedBoard board(m_page.get());
    m_board->hide();
    const QImage blank = m_page->grab().toImage();
    BoardDocument &document = board.currentLayer().document();
    const BoardId text{1, 1};
    document.apply(PlaceText{text, 24, 0xff000000, toBoard(QPointF(50, 50)), 300, "H"});
    document.apply(ChangeText{text, {3, 1}, 24, 0xff000000, {2, 1}, "ello", {}});
    // Not just a check: it makes the board paint the text, so that there is something which could
    // stay after the removal.
    QVERIFY(m_page->grab().toImage() != blank);
    document.apply(RemoveItems{{text}});
    QCOMPARE(m_page->grab().toImage(), blank);
}

void TestBoard::severalWriteInOneText()
{
    SharedBoard board(m_page.get());
    m_board->hide();
    board.setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 100}});
    QTest::keyClicks(&board, "Anna:\rBen:");
    drag({{300, 250}}); // ends it
    drag({{51, 100}});
    // End of the first of the two lines. So he writes in the middle of the text, between what the
    // others will add above and below.
    QTest::keyClick(&board, Qt::Key_End);
    QTest::keyClicks(&board, " Dan");

    BoardLayer &layer = board.currentLayer();
    QCOMPARE(int(layer.document().items().size()), 1);
    const auto text = [&layer] { return layer.document().items().begin()->second; };
    // Plays another member: takes the text as the document has it at the moment, works out the
    // change to the wanted one and hands it to the layer. It needs an item in the document, even
    // if that one has no letters.
    const auto write = [&](const QString &wanted, int size = 24) {
        ChangeText edit = changeTo(wanted, text());
        edit.time = layer.document().nextId();
        edit.size = size;
        edit.color = 0xff000000;
        layer.edit(edit);
    };
    // Waits for the signal, or until the wait runs out, and then reads the open editor. The editor
    // must have the focus of the scene, or there is nothing to read.
    const auto shown = [&board] { // in the editor, once it has followed
        QSignalSpy changed(&board, &BoardView::dataModified);
        changed.wait();
        return static_cast<QGraphicsTextItem *>(board.scene()->focusItem())->toPlainText();
    };
    // A line is added above his cursor and a word below it. The three letters he types next must
    // still go behind "Dan", although his editor has yet to follow.
    write("Who?\nAnna: Dan\nBen:");
    write("Who?\nAnna: Dan\nBen: Elbe");
    QTest::keyClicks(&board, "ube"); // before he has seen it
    QCOMPARE(text().text, QString("Who?\nAnna: Danube\nBen: Elbe"));
    QCOMPARE(shown(), text().text);
    // Takes the upper line away and makes the letters larger. What he types after that must
    // neither bring back the old line nor the old size of 24.
    write("Anna: Danube\nBen: Elbe", 30);
    QCOMPARE(shown(), text().text);
    QTest::keyClicks(&board, "!");
    QCOMPARE(text().text, QString("Anna: Danube!\nBen: Elbe"));
    QCOMPARE(text().size, 30);

    // While a letter is being composed nothing moves under it.
    QInputMethodEvent composing("n", {});
    QCoreApplication::sendEvent(&board, &composing);
    write("Anna: Danube!\nBen: Elbe, Oder");
    // The editor keeps the old letters, while the document has the new ones already. When "ñ" is
    // committed, it has to go to its place among the new ones, and the editor catches up.
    QCOMPARE(shown(), QString("Anna: Danube!\nBen: Elbe"));
    QInputMethodEvent composed;
    composed.setCommitString("ñ");
    QCoreApplication::sendEvent(&board, &composed);
    QCOMPARE(text().text, QString("Anna: Danube!ñ\nBen: Elbe, Oder"));
    QCOMPARE(shown(), text().text);

    // Who empties it takes away nothing that somebody else writes there.
    QTest::keyClick(&board, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(&board, Qt::Key_Delete);
    // The board counts as empty, though the text is still among the items without letters. The
    // next change by others refers to that item.
    QVERIFY(layer.document().isEmpty());
    write("Main");
    drag({{300, 250}});
    QVERIFY(!layer.document().isEmpty());

    layer.edit(RemoveItems{{text().id}});
    QVERIFY(layer.document().isEmpty());
    drag({{51, 100}});
    QTest::keyClicks(&board, "Rhine");
    // Letters are still with the input method when the text is removed. Ending the text commits
    // them, and they must not bring the removed text back.
    s_composed = "in";
    QCoreApplication::sendEvent(&board, &composing);
    layer.edit(RemoveItems{{text().id}});
    board.beginBoardSwitch(); // ends it before he has heard of that
    QVERIFY(layer.document().isEmpty());

    // Who is writing goes on at the same place.
    drag({{51, 100}});
    QTest::keyClicks(&board, "Rhine");
    const QPoint corner = text().points.first();
    // Both times others remove the text under his hands: first when he has emptied it himself,
    // then while it still has its letters. What he types next has to start a text at the same
    // corner.
    for (const bool isEmptied : {true, false}) {
        for (int left = isEmptied ? text().text.size() : 0; left > 0; --left)
            QTest::keyClick(&board, Qt::Key_Backspace);
        layer.document().layOutTexts();
        shown();
        layer.edit(RemoveItems{{text().id}});
        shown();
        // True as long as a text is open. It is how the tests tell an open editor from one that
        // was closed.
        QVERIFY(board.needsScrollNotice());
        QTest::keyClicks(&board, "Oder");
        QVERIFY(!layer.document().isEmpty());
        QCOMPARE(text().text, QString("Oder"));
        QCOMPARE(text().points.first(), corner);
    }
    drag({{300, 250}});
    drag({{51, 100}}); // he only looks at it
    // He has typed nothing since he opened it, so the editor has nothing to go on with and closes.
    // The same holds further below for somebody who has lost the right to write, even after
    // typing.
    layer.edit(RemoveItems{{text().id}});
    QTRY_VERIFY(!board.needsScrollNotice());
    drag({{51, 100}});
    QTest::keyClicks(&board, "Saale");
    board.setEditable(false); // he may not write any more
    layer.edit(RemoveItems{{text().id}});
    QTRY_VERIFY(!board.needsScrollNotice());
}

void TestBoard::twoBeginATextAtOnePlace()
{
    SharedBoard board(m_page.get());
    m_board->hide();
    board.setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 100}});
    BoardDocument &document = board.currentLayer().document();
    // Taken before he types, so the text of the other one is the older of the two. His own has
    // been opened, but without letters it isn't in the document yet.
    const BoardId other = document.nextId();
    document.apply(PlaceText{other, 24, 0xff000000, toBoard(QPointF(45, 80)), 300, "Oder\nElbe"});
    QTest::keyClicks(&board, "Main");
    document.layOutTexts();
    QCOMPARE(int(document.items().size()), 2);
    // The newer text has the larger id and is the last in the map. It must have moved below both
    // lines of the other one; one pixel is allowed for rounding.
    QVERIFY(document.items().rbegin()->second.bounds.top() > document.item(other)->bounds.bottom() - 1);
}

void TestBoard::othersLettersStay()
{
    SharedBoard board(m_page.get());
    m_board->hide();
    board.setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 100}});
    QTest::keyClicks(&board, "Elbe");

    BoardLayer &layer = board.currentLayer();
    const auto text = [&layer] { return layer.document().items().begin()->second; };
    // Inserts letters behind a certain letter and not at a number, so the place stays right
    // whatever others type before it. The returned id belongs to the inserted letter, and a later
    // call can write behind that.
    const auto writeBehind = [&](const BoardId &letter, const QString &letters) {
        const BoardId time = layer.document().nextId();
        layer.edit(ChangeText{text().id, time, 24, 0xff000000, letter, letters, {}});
        QSignalSpy changed(&board, &BoardView::dataModified);
        changed.wait(); // until the editor has followed
        return time;
    };
    // Both begin a line below the same one before either has written there.
    const BoardId line = writeBehind(text().letters.last().id, "\n");
    // His line break goes behind the same "e" as the other's, but later, and the later one stands
    // closer to it. So his line with "Main" comes first, and "Oder", written behind the other
    // break, stays below.
    QTest::keyClick(&board, Qt::Key_Return);
    QTest::keyClicks(&board, "Main");
    writeBehind(line, "Oder");
    QCOMPARE(text().text, QString("Elbe\nMain\nOder"));

    QTest::keyClick(&board, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClick(&board, Qt::Key_Delete);
    // The letter behind which this goes has just been deleted, yet its place is still known. When
    // his deletion is undone, the addition stands between that line break and "Oder".
    writeBehind(line, "Rhine, ");
    QCOMPARE(text().text, QString("Rhine, "));
    QTest::keyClick(&board, Qt::Key_Z, Qt::ControlModifier);
    QTest::keyClicks(&board, "!");
    QCOMPARE(text().text, QString("Elbe\nMain\nRhine, Oder!"));
    for (const int again : {Qt::CTRL | Qt::SHIFT | Qt::Key_Z, Qt::CTRL | Qt::Key_Y}) {
        // More often than he has taken steps, and the rest must do nothing. What remains is what
        // others wrote, as he can't take back their letters. Both usual shortcuts must then bring
        // back his own.
        for (int i = 0; i < 10; ++i)
            QTest::keyClick(&board, Qt::Key_Z, Qt::ControlModifier);
        QCOMPARE(text().text, QString("\nRhine, Oder"));
        for (int i = 0; i < 10; ++i)
            QTest::keySequence(&board, again);
        QCOMPARE(text().text, QString("Elbe\nMain\nRhine, Oder!"));
    }

    // Others wipe all while he writes, and bring it back.
    LetterSteps others;
    ChangeText wipe = changeTo({}, text());
    wipe.time = layer.document().nextId();
    layer.edit(wipe);
    // Keeps the change, so that it can be undone from the side of the others. In between he types
    // "?" into the empty text, and this must be there still, behind the letters that return.
    others.wrote(wipe);
    QSignalSpy changed(&board, &BoardView::dataModified);
    QVERIFY(changed.wait());
    QTest::keyClicks(&board, "?");
    QCOMPARE(text().text, QString("?"));
    for (const ChangeText &edit : others.step(false, text(), layer.document().nextId()))
        layer.edit(edit);
    QCOMPARE(text().text, QString("Elbe\nMain\nRhine, Oder!?"));

    // In another text there is nothing to take back yet.
    drag({{300, 250}});
    // Must not reach back into the text he has left. After "Spree" the same keys empty the new
    // text and leave the first as it is.
    QTest::keyClick(&board, Qt::Key_Z, Qt::ControlModifier);
    QTest::keyClicks(&board, "Spree");
    QTest::keyClick(&board, Qt::Key_Z, Qt::ControlModifier);
    QCOMPARE(text().text, QString("Elbe\nMain\nRhine, Oder!?"));
    QVERIFY(layer.document().items().rbegin()->second.text.isEmpty());
}

// All comes again when a broken line is back.
void TestBoard::showsAnOpenTextOnce()
{
    SharedBoard board(m_page.get());
    m_board->hide();
    board.setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 100}});
    QTest::keyClicks(&board, "Hello");
    drag({{300, 250}}); // ends it
    // The edit that makes the whole text, kept from before the letters are deleted, as a
    // reconnected member would get it.
    const BoardEdit original = editsThatMake(board.currentLayer().document().items()).first();
    drag({{90, 100}});
    for (int i = 0; i < 5; ++i)
        QTest::keyClick(&board, Qt::Key_Backspace);

    const QRect behindTheCursor(70, 80, 60, 40);
    const QImage blank = m_page->grab(behindTheCursor).toImage();
    BoardDocument &document = board.currentLayer().document();
    // Empties the document and fills it again with "Hello" while the editor is open. If the board
    // painted the text of the document as well, it would show behind the cursor, where the picture
    // may not change.
    document.takeOver(BoardDocument(), true);
    document.apply(original);
    QCOMPARE(m_page->grab(behindTheCursor).toImage(), blank);
}

void TestBoard::writes()
{
    const auto click = [this](const QPoint &place) { drag({place}); };
    const QRect words(50, 80, 200, 40);
    const auto picture = [&] { return m_page->grab(words).toImage(); };
    const QImage blank = picture();

    m_board->setBoardTool(BoardToolText(24, Qt::black));
    click({50, 100});
    // Opening a text isn't enough: without letters there is nothing to save.
    QVERIFY(m_board->isBoardEmpty());
    QTest::keyClicks(m_board, "Hello");
    QVERIFY(m_board->needsScrollNotice());
    QCOMPARE(m_board->keyBlockCount(), 1);
    QVERIFY(!m_board->isBoardEmpty());

    // Scrolling ends the text. The letters stay, and the editor is closed.
    m_board->onContentScrolled();
    QVERIFY(!m_board->needsScrollNotice());
    QVERIFY(!m_board->isBoardEmpty());
    const QImage hello = picture();
    QVERIFY(hello != blank);

    // An old text opens again, and is the same when nothing was changed.
    click({70, 100});
    QVERIFY(m_board->needsScrollNotice());
    QTest::keyClick(m_board, Qt::Key_Escape);
    QCOMPARE(picture(), hello);

    click({70, 100});
    QTest::keyClick(m_board, Qt::Key_End);
    for (int i = 0; i < 5; ++i)
        QTest::keyClick(m_board, Qt::Key_Backspace);
    click({50, 250});
    m_board->setBoardTool(BoardToolBase());
    QVERIFY(m_board->isBoardEmpty());
    QCOMPARE(picture(), blank);

    // The emptied one is nowhere.
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    click({2, 2});
    QTest::keyClicks(m_board, "Hello");
    // The emptied text is still listed, and the new one comes to it. If the click near the corner
    // had opened the emptied one again, there would be one item.
    QCOMPARE(int(m_board->snapshot().items.size()), 2);

    // Whoever clears the board or goes on elsewhere has finished.
    click({50, 100});
    QTest::keyClicks(m_board, "Hello");
    m_board->clearStrokes();
    // Ends the text that was open when the board was cleared. Its letters must not be written back
    // by that.
    m_board->beginBoardSwitch();
    QVERIFY(m_board->isBoardEmpty());

    click({50, 100});
    QTest::keyClicks(m_board, "Hello");
    m_page->setFocus(Qt::MouseFocusReason);
    QTRY_VERIFY(!m_board->needsScrollNotice());
    QCOMPARE(picture(), hello);

    // So have letters from right to left.
    m_board->clearStrokes();
    click({50, 100});
    QInputMethodEvent shalom;
    shalom.setCommitString("Hello\nשלום");
    QCoreApplication::sendEvent(m_board, &shalom);
    m_board->onContentScrolled();
    // The second line must show within x = 50 to 150, below the first, and not at the far right of
    // the board. An empty spot of the same size is the measure.
    QVERIFY(m_page->grab({50, 112, 100, 30}).toImage() != m_page->grab({50, 200, 100, 30}).toImage());

    // Even at the edge there is room for some letters.
    click({395, 200});
    QTest::keyClicks(m_board, "Hello");
    m_board->onContentScrolled();
    // The click was 5 pixels from the right edge. For the word to be found at x = 300, the text
    // must have moved to the left.
    QVERIFY(m_board->hasItemAt(m_board->viewport()->mapToGlobal({300, 200})));
}

void TestBoard::changesTheTextThatIsWritten()
{
    const auto choose
        = [this](const QColor &color, int size = 24) { m_board->setBoardTool(BoardToolText(size, color)); };
    // Ends the text and gives letters, colour and size in one string. Unless there is exactly one
    // item, an empty one stands in for it, so a text that was doubled or lost fails the
    // comparison, too.
    const auto written = [this] {
        m_board->beginBoardSwitch();
        const auto items = m_board->snapshot().items;
        const BoardItem item = items.size() == 1 ? items.begin()->second : BoardItem();
        return item.text + QColor(item.color).name() + ' ' + QString::number(item.size);
    };
    choose(Qt::black);
    drag({{50, 100}});
    // Chosen after the click but before the first letter, and again later between the letters. The
    // colour applies to the whole text, so the last choice counts for "fish" as well.
    choose(Qt::blue);
    QTest::keyClicks(m_board, "fish");
    choose(Qt::red);
    QTest::keyClicks(m_board, "es");
    QCOMPARE(written(), QString("fishes#ff0000 24"));

    choose(Qt::blue);
    drag({{70, 100}});
    // The tool is already blue, so this is no new choice, and the red text must keep its colour. A
    // different tool, as below, does change it.
    choose(Qt::blue); // the same one again
    QCOMPARE(written(), QString("fishes#ff0000 24"));
    drag({{70, 100}});
    choose(Qt::green, 36);
    QCOMPARE(written(), QString("fishes#00ff00 36"));

    drag({{51, 100}}); // before the first letter
    QTest::keyClicks(m_board, "gold");
    QCOMPARE(written(), QString("goldfishes#00ff00 36"));

    const QRectF line = m_board->snapshot().items.begin()->second.bounds;
    // A click 20 pixels beside the line still opens this text: on the left with the cursor before
    // the first letter, on the right behind the last one.
    for (const double beside : {line.left() - 20, line.right() + 20}) {
        drag({m_board->mapFromScene(beside, line.center().y())});
        QTest::keyClicks(m_board, "!");
    }
    // Others take the right to write away, which takes the tool along, and give it back.
    BoardTools *tools = BoardTools::instance();
    tools->setCurrentTool(BoardToolText(36, Qt::green));
    m_board->setClassroomBoard(true);
    // While the tools can't be used, neither the "?" nor the undoing may change anything.
    // Afterwards the text is still open and takes the next letter.
    tools->setUsable(false);
    QTest::keyClicks(m_board, "?");
    QTest::keyClick(m_board, Qt::Key_Z, Qt::ControlModifier);
    tools->setUsable(true);
    QTest::keyClicks(m_board, "!");
    m_board->registerBoardName("page-1", 3, true);
    // Keeps the text open while another page shows. The letter typed during "page-2" goes into the
    // text on "page-1", so in the end there are three exclamation marks behind the word: one from
    // the click on the right and two from here.
    m_board->leaveText();
    m_board->registerBoardName("page-2", 3, true);
    tools->setUsable(false);
    tools->setUsable(true);
    QTest::keyClicks(m_board, "!");
    m_board->registerBoardName("page-1", 3, true);
    QCOMPARE(written(), QString("!goldfishes!!!#00ff00 36"));

    // He has chosen another tool on a board where nobody may write.
    drag({{70, 100}});
    m_board->setEditable(false);
    tools->setCurrentTool(pen());
    // The text is still open, as the new tool has no effect on a board that can't be edited. When
    // it can be again, the tool is a pen, and the text ends.
    QVERIFY(m_board->needsScrollNotice());
    m_board->setEditable(true);
    QVERIFY(!m_board->needsScrollNotice());
    tools->setCurrentTool(BoardToolBase());

    // The same letters are as large as print on a page, which has no board as wide as the class.
    m_board->clearStrokes();
    m_board->setBoardType(5);
    choose(Qt::black, 32);
    drag({{50, 100}});
    QTest::keyClicks(m_board, "fish");
    // Chosen as 32, stored as 10: on such a board the size of the tool isn't the one that the item
    // gets.
    QCOMPARE(written(), QString("fish#000000 10"));
}

void TestBoard::textThatGrowsStaysInView()
{
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    // In the coordinates of the scene, like the bounds of the items with which it is compared.
    const QRectF view = m_board->mapToScene(m_board->viewport()->rect()).boundingRect();
    const auto bounds = [this] { return m_board->snapshot().items.begin()->second.bounds; };
    // Just 30 pixels above the lower edge, so there is room for hardly more than one line and the
    // text has to move up as it grows.
    drag({QPoint(50, m_board->viewport()->height() - 30)});
    for (const int lines : {3, 1}) { // the board gets it in between
        for (int i = 0; i < lines; ++i)
            QTest::keyClicks(m_board, "Rain\r");
        // Called for what it does: the document receives the text between the two rounds, and the
        // second has to go on from there.
        m_board->snapshot();
        QVERIFY(view.contains(bounds()));
    }
    // It may move up by as much as it needs and no more, so it still ends near the lower edge.
    QVERIFY(bounds().bottom() > view.bottom() - 5);

    // Also while others show another page.
    m_board->registerBoardName("page-1", 3, true);
    m_board->leaveText();
    m_board->registerBoardName("page-2", 3, true);
    QTest::keyClicks(m_board, "Rain\r");
    m_board->registerBoardName("page-1", 3, true);
    QVERIFY(view.contains(bounds()));

    // Letters of another size go on to the next line, too.
    QTest::keyClicks(m_board, "It rains in spring");
    // Larger letters break the long line into several, and with the smaller ones it changes again.
    // The text must be laid out anew for both sizes and moved, though no key was pressed.
    for (const int size : {40, 24}) {
        m_board->setBoardTool(BoardToolText(size, Qt::black));
        QVERIFY(view.contains(bounds()));
    }
    m_board->beginBoardSwitch();
    QVERIFY(view.contains(bounds()));
}

void TestBoard::textThatWasMovedStaysInView()
{
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 100}});
    QTest::keyClicks(m_board, "Sum:");
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection));
    // Pulls the text 250 pixels to the right in one go. The letters added afterwards would run
    // over the right edge, so it has to come back a little, but not as far as where it was first
    // written.
    drag({{70, 100}, {320, 100}});
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    drag({{320, 100}});
    QTest::keyClick(m_board, Qt::Key_End);
    QTest::keyClicks(m_board, " 17 and 25");
    const auto checkText = [this](const QString &words) {
        const BoardItem text = m_board->snapshot().items.begin()->second;
        QCOMPARE(text.text, words);
        QVERIFY(text.bounds.left() > 150);
        QVERIFY(text.bounds.right() <= Size.width());
    };
    checkText("Sum: 17 and 25");

    // Others show a narrower picture meanwhile.
    m_board->registerBoardName("page-1", 3, true);
    m_board->leaveText();
    m_board->registerBoardName("page-2", 3, true);
    // The width is half as large while he types on in the text of the other page. If that width
    // were used for his text, it would be pushed left, and the check for more than 150 would fail.
    m_board->setLogicSize(Size.width() / 2, Size.height(), true);
    QTest::keyClicks(m_board, "!");
    m_board->registerBoardName("page-1", 3, true);
    m_board->setLogicSize(Size.width(), Size.height(), true);
    checkText("Sum: 17 and 25!");
}

void TestBoard::takesNoLinesThatNobodySees()
{
    SharedBoard board(m_page.get());
    m_board->hide();
    board.setLogicSize(Size.width(), 2 * Size.height(), true); // more than shows, as the class's own
    board.setScrollMode(true);
    BoardLayer &layer = board.currentLayer();
    const auto text = [&layer] { return layer.document().items().begin()->second; };
    // Removes the tips it finds, so that the next call tells of new ones and not of those seen
    // before.
    const auto isTold = [&board] {
        const QList<BalloonTipInRoom *> tips = board.findChildren<BalloonTipInRoom *>();
        qDeleteAll(tips);
        return !tips.isEmpty();
    };
    board.setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 100}});
    // Twenty lines of this size are more than the 300 visible pixels hold, though the board is 600
    // high. The lines beyond must be refused with a tip, not written where nobody looks.
    QTest::keyClicks(&board, QString("Rain\r").repeated(20));
    QVERIFY(isTold());
    const QString full = text().text;
    QVERIFY(full.count('\n') > 5);

    QTest::keyClick(&board, Qt::Key_Home, Qt::ControlModifier);
    QGuiApplication::clipboard()->setText("Snow\nHail");
    QTest::keyClick(&board, Qt::Key_V, Qt::ControlModifier);
    QVERIFY(isTold());
    // Larger letters would need more room than there is, so the size must stay at 24. A few
    // letters within a line, as typed next, are still taken without a tip.
    board.setBoardTool(BoardToolText(36, Qt::black));
    QVERIFY(isTold());
    QCOMPARE(text().size, 24);
    QTest::keyClicks(&board, "No ");
    QVERIFY(!isTold());
    QCOMPARE(text().text, "No " + full);
    layer.document().layOutTexts();
    QVERIFY(text().bounds.bottom() < Size.height());
    QCOMPARE(board.mapToScene(0, 0), QPointF());
}

void TestBoard::tellsThatAPastedTextIsTooLong()
{
    m_board->setBoardTool(BoardToolText(1, Qt::black)); // all lines fit on the board
    drag({{50, 60}});
    // The first paste has exactly the greatest length and must pass without a tip, which the check
    // at the start of the second round shows. One letter more is too many.
    for (const int length : {BoardLimits::TextLength, 1}) {
        QVERIFY(!m_board->findChild<BalloonTipInRoom *>());
        QGuiApplication::clipboard()->setText(QString(length, 'x'));
        QTest::keyClick(m_board, Qt::Key_V, Qt::ControlModifier);
    }
    QVERIFY(m_board->findChild<BalloonTipInRoom *>());

    // Those that have gone don't count.
    QGuiApplication::clipboard()->setText(QString(BoardLimits::TextLength, 'x'));
    for (int i = 0; i < 10; ++i) {
        // Replaces the whole text each time, so no more than the greatest length is there at once.
        // If the deleted letters counted, the later rounds and the "end" would be refused.
        QTest::keyClick(m_board, Qt::Key_A, Qt::ControlModifier);
        QTest::keyClick(m_board, Qt::Key_V, Qt::ControlModifier);
    }
    QTest::keyClick(m_board, Qt::Key_A, Qt::ControlModifier);
    QTest::keyClicks(m_board, "end");
    const auto items = m_board->snapshot().items;
    QCOMPARE(int(items.size()), 1);
    QCOMPARE(items.begin()->second.text, QString("end"));
}

void TestBoard::keepsTheTextInView()
{
    QScrollArea area;
    auto *pages = new QWidget;
    pages->resize(380, 2000);
    area.setWidget(pages);
    area.resize(Size);
    // A second board, as long as the content of the scroll area and a child of it. The one from
    // init() stays on its page and takes no part.
    m_board = KvoXPainterBase::factoryNew(pages, 380, 2000, 1, 0, true, 0);
    m_board->resize(pages->size());
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    area.show();
    QVERIFY(QTest::qWaitForWindowActive(&area));

    // Reports scrolling as the window of a document would. This also runs when the board itself
    // scrolls to follow the text, and then the text has to stay open.
    connect(area.verticalScrollBar(), &QScrollBar::valueChanged, m_board, [this] {
        if (m_board->needsScrollNotice())
            m_board->onContentScrolled();
    });
    QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, {50, 250});
    QTest::keyClicks(m_board, "a");
    QCOMPARE(area.verticalScrollBar()->value(), 0);
    // The text begins at y = 250 of 300 visible pixels, so five more lines don't fit. The area
    // must follow, whereas the first letter had room and moved nothing.
    for (int line = 0; line < 5; ++line)
        QTest::keyClick(m_board, Qt::Key_Return);
    QVERIFY(area.verticalScrollBar()->value() > 50);
    QVERIFY(m_board->needsScrollNotice()); // still open
    area.verticalScrollBar()->setValue(600);
    QVERIFY(!m_board->needsScrollNotice());

    // At the upper edge nothing moves: another page would show.
    QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, {50, 608});
    QTest::keyClicks(m_board, "a");
    QCOMPARE(area.verticalScrollBar()->value(), 600);

    // He has scrolled on himself: his keys go on, too.
    SkizzePenTracker::instance();
    QWindow *window = area.windowHandle();
    area.verticalScrollBar()->setValue(0);
    QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, {50, 50});
    QTest::keyClick(window, Qt::Key_A);
    QWheelEvent wheel(
        QPointF(200, 150), area.mapToGlobal({200, 150}), {}, {0, -120}, {}, {}, Qt::NoScrollPhase, false);
    QSpontaneKeyEvent::setSpontaneous(&wheel); // others don't go on to the widget below
    qApp->notify(window, &wheel);
    QVERIFY(!m_board->needsScrollNotice());
    const int scrolled = area.verticalScrollBar()->value();
    // The wheel has ended the text, so the key must reach the scroll area and not an editor that
    // is out of sight.
    QTest::keyClick(window, Qt::Key_PageDown);
    QVERIFY(area.verticalScrollBar()->value() > scrolled);

    // Scrolling ends a text: that is also when the input method gives it the last letters.
    area.verticalScrollBar()->setValue(0);
    QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, {50, 50});
    s_composed = "b";
    QInputMethodEvent composing(s_composed, {});
    QCoreApplication::sendEvent(m_board, &composing);
    // Ends the text, which commits the "b". Writing it would be a reason to scroll back to the
    // text, and the value checked below shows that this doesn't happen.
    area.verticalScrollBar()->setValue(600);
    QCOMPARE(s_composed, QString()); // they are written
    QCOMPARE(area.verticalScrollBar()->value(), 600);
    // The board goes with the scroll area at the end of this function.
    m_board = nullptr;
}

// Beside the board nobody would find it, nor below what shows of it.
void TestBoard::bringsBackWhatIsDraggedAway()
{
    m_board->setLogicSize(Size.width(), 2 * Size.height(), true);
    m_board->setScrollMode(true);
    drag({{100, 100}, {200, 100}});
    m_board->setBoardTool(BoardToolBase(Board::FrameSelection));
    const auto line = [this] { return m_board->snapshot().items.begin()->second.bounds; };
    // Beyond the right, left, upper and lower edge in turn. The board is 600 high but shows 300,
    // so the last place is outside of both. Each round starts where the line came to rest before.
    for (const QPoint &away : {QPoint(900, 100), QPoint(-500, 100), QPoint(200, -300), QPoint(200, 900)}) {
        const QPoint hold = line().center().toPoint();
        drag({hold, hold, away});
        QVERIFY2(QRectF(QPointF(), Size).contains(line().center()), qPrintable(QString::number(away.x())));
    }
    const QPoint hold = line().center().toPoint();
    // The middle of the line is now at the left edge. It is about 100 long, so its left end is
    // near -50: this much may stay outside, and nothing pulls it back.
    drag({hold, hold, {0, 100}}); // half of it is out of the way
    QVERIFY(line().left() < -40);
}

// Its user takes them for written: what he presses may ask whether anything is to be saved.
void TestBoard::pressingElsewhereWritesComposedLetters()
{
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, {50, 50});
    s_composed = "课";
    QInputMethodEvent composing(s_composed, {});
    QCoreApplication::sendEvent(m_board, &composing);
    QVERIFY(!m_board->isModified());
    QPushButton button(m_page.get());
    // The button doesn't take the focus, so the board gets no change of focus at which it could
    // write the letters. They must be written by the press alone, before the click is told.
    button.setFocusPolicy(Qt::NoFocus);
    button.show();
    bool isModified = false;
    // Asks within the handler, since that is when a program would decide whether to save. Later
    // would be too late.
    connect(&button, &QPushButton::clicked, this, [&] { isModified = m_board->isModified(); });
    QTest::mouseClick(m_page->windowHandle(), Qt::LeftButton, {}, button.geometry().center());
    QVERIFY(isModified);
}

void TestBoard::passesInputOn()
{
    const auto wheel = [this] {
        const QPointF place(200, 150);
        QWheelEvent event(place, place, {}, {0, 120}, {}, {}, Qt::NoScrollPhase, false);
        QSpontaneKeyEvent::setSpontaneous(&event); // others don't go on to the widget below
        qApp->notify(m_page->windowHandle(), &event);
    };

    // With a pen the board keeps the presses to itself, but the wheel goes to the page. Without a
    // tool, or when it can't be edited, the presses go there as well.
    drag({{50, 100}, {200, 100}});
    wheel();
    QCOMPARE(m_page->presses, 0);
    QCOMPARE(m_page->wheels, 1);

    m_board->setBoardTool(BoardToolBase());
    drag({{50, 100}, {200, 100}});
    QCOMPARE(m_page->presses, 1);

    m_board->setBoardTool(pen());
    m_board->setEditable(false);
    QCOMPARE(m_board->boardMode(), 0);
    drag({{50, 100}, {200, 100}});
    wheel();
    QCOMPARE(m_page->presses, 2);
    QCOMPARE(m_page->wheels, 2);

    // A window may want the board to hand its input to another widget.
    Page target(m_page.get());
    // The board has to receive the events itself again, or it couldn't hand them to the target.
    // The counters of the page must then stand still.
    m_board->setAttribute(Qt::WA_TransparentForMouseEvents, false);
    m_board->setEventTarget(&target);
    drag({{50, 100}, {200, 100}});
    wheel();
    QCOMPARE(target.presses, 1);
    QCOMPARE(target.wheels, 1);
    QCOMPARE(m_page->presses, 2);
}

void TestBoard::followsTheClassTool()
{
    QSignalSpy changed(m_board, &KvoPainterBase::KvoPainter::boardToolNewChanged);
    BoardTools::instance()->setCurrentTool(BoardToolEraser(Small));
    // An ordinary board doesn't follow the common tool. As a board for the class it takes it over
    // at once, which gives the first signal, and the second comes with the next change.
    QCOMPARE(changed.size(), 0);

    m_board->setClassroomBoard(true);
    QCOMPARE(m_board->boardMode(), int(Board::Eraser));
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    QCOMPARE(m_board->boardMode(), 0);
    QCOMPARE(changed.size(), 2);
    QCOMPARE(changed.last().first().toBool(), false);
}

// Two write at a big board, one of them chooses what to draw with.
void TestBoard::endsTheLineBeforeAnothersTool()
{
    m_board->setClassroomBoard(true);
    QWindow *window = m_page->windowHandle();
    Fingers fingers;
    Decoration::setElectronicMode(true);
    for (const int writer : {0, 1}) { // who has the mouse, and the other one
        BoardTools::instance()->setCurrentTool(pen());
        const int x = 50 + 100 * writer;
        // Puts a finger down in the far corner first, so that the writer is the second one and
        // doesn't have the mouse.
        if (writer == 1)
            fingers.act(0, Fingers::Press, window, {390, 290});
        fingers.act(writer, Fingers::Press, window, {x, 50});
        fingers.act(writer, Fingers::Move, window, {x, 100});
        // Changes the tool in the middle of a line. The rest of it, from y = 100 to 250, must
        // still be drawn and not erased, and the new tool applies once the finger is lifted.
        BoardTools::instance()->setCurrentTool(BoardToolEraser(Small));
        fingers.act(writer, Fingers::Move, window, {x, 250});
        fingers.act(writer, Fingers::Release, window, {x, 250});
        if (writer == 1)
            fingers.act(0, Fingers::Release, window, {390, 290});
        QVERIFY(hasInk({x, 200}));
        QCOMPARE(m_board->boardMode(), int(Board::Eraser));
    }
    Decoration::setElectronicMode(false);
    drag({{20, 200}, {180, 200}});
    QVERIFY(!hasInk({50, 200}));
    QVERIFY(!hasInk({150, 200}));
    // The tools are shared by the whole program, so the next test would find the eraser.
    BoardTools::instance()->setCurrentTool(BoardToolBase());
}

void TestBoard::keepsOneLayerForEachName()
{
    drag({{50, 100}, {200, 100}});
    // What was drawn before the board had a name goes along to the layer of this page.
    m_board->registerBoardName("page-1", 3, true);
    QVERIFY(hasInk({100, 100}));
    const auto useSecondHand = [this](HandEvent::Step step, const QPoint &place) {
        HandEvent event(1, step, m_page->mapToGlobal(place));
        QCoreApplication::sendEvent(m_board, &event);
    };
    // Begins a line and doesn't end it, so it is still open when the page changes. Its part up to
    // (200, 150) must stay on the first page.
    useSecondHand(HandEvent::Press, {50, 150});
    useSecondHand(HandEvent::Move, {200, 150});

    m_board->beginBoardSwitch();
    m_board->registerBoardName("page-2", 3, true);
    QVERIFY(!hasInk({100, 100}));
    useSecondHand(HandEvent::Move, {300, 250}); // the line ended with its page
    drag({{50, 200}, {200, 200}});

    m_board->beginBoardSwitch();
    m_board->registerBoardName("page-1", 3, true);
    QVERIFY(hasInk({100, 100}));
    QVERIFY(hasInk({100, 150}));
    // Half way between (200, 150) and (300, 250), where the last move would have drawn if the line
    // had gone on.
    QVERIFY(!hasInk({250, 200}));
    QVERIFY(!hasInk({100, 200}));
}

// While it is open, and another one shows.
void TestBoard::textIsClearedWithItsPage()
{
    m_board->registerBoardName("page-1", 3, true);
    m_board->setBoardTool(BoardToolText(24, Qt::black));
    drag({{50, 100}});
    QTest::keyClicks(m_board, "Rain");
    m_board->leaveText();
    m_board->registerBoardName("page-2", 3, true);
    // Clears the page on which the open text is, while another one shows. The next letter must
    // neither bring the text back nor land on the page in view.
    m_board->clearStrokesOf("page-1");
    QTest::keyClicks(m_board, "y");
    QVERIFY(m_board->isBoardEmpty());
    m_board->registerBoardName("page-1", 3, true);
    QTRY_VERIFY(!m_board->needsScrollNotice());
    QTest::keyClicks(m_board, "day");
    QVERIFY(m_board->isBoardEmpty());

    // The page may go, too, and the whole board.
    for (const char *next : {"page-2", "page-3"}) {
        drag({{50, 100}});
        m_board->leaveText();
        m_board->registerBoardName(next, 3, true);
        QTest::keyClicks(m_board, "Rain");
        qobject_cast<KvoXPainter *>(m_board)->leaveBoard("page-1");
    }
    QTest::keyClicks(m_board, "Rain");
    // There is still an open text on a page that isn't in view. Nothing is compared: the board
    // just has to cope with being deleted. Setting the pointer to null keeps it from being used
    // again.
    delete std::exchange(m_board, nullptr);
}

void TestBoard::staysOnItsContent_data()
{
    QTest::addColumn<int>("width");
    QTest::newRow("half") << 200;
    QTest::newRow("odd") << 333;
    QTest::newRow("double") << 800;
}

// A document window that changes its size: the ink stays on the word under it, down to the last page.
void TestBoard::staysOnItsContent()
{
    QFETCH(int, width);
    constexpr int LogicHeight = 56700; // a hundred pages

    QScrollArea area;
    area.setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    auto *content = new QWidget;
    content->setStyleSheet("background: white");
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins({});
    // Moves the board from the page into the content, so it is now deleted with the scroll area
    // and not by cleanup().
    layout->addWidget(m_board);
    content->setFixedSize(Size.width(), LogicHeight);
    area.setWidget(content);
    area.resize(Size);
    area.show();
    m_board->setScrollMode(true);
    m_board->setLogicSize(Size.width(), LogicHeight, true);
    connect(area.verticalScrollBar(), &QScrollBar::valueChanged, m_board,
        &KvoPainterBase::KvoPainter::setVerticalScrollValue);

    const QPoint mark(100, LogicHeight - 200);
    // More than the greatest value, which the scroll bar cuts to the end: the last part of the
    // content shows.
    area.verticalScrollBar()->setValue(LogicHeight);
    QTest::mouseClick(m_board->viewport(), Qt::LeftButton, {}, mark);

    const double scale = double(width) / Size.width();
    // For a width of 200 the scale is 0.5 and the height 28350. At such a length a tiny error in
    // the scale moves the ink by several lines near the end.
    content->setFixedSize(width, qRound(LogicHeight * scale));
    area.verticalScrollBar()->setValue(content->height());
    // Cut so that the scaled mark is in its middle, at (20, 20). The dot has a radius of about 3
    // times the scale, so 5 times the scale above and below must be white, which limits how far it
    // may be off.
    const QRect around(mark * scale - QPoint(20, 20), QSize(41, 41));
    const QImage picture = content->grab(around).toImage();
    QVERIFY(picture.pixelColor(20, 20) != Qt::white);
    QCOMPARE(picture.pixelColor(20, 20 - qCeil(5 * scale)), QColor(Qt::white));
    QCOMPARE(picture.pixelColor(20, 20 + qCeil(5 * scale)), QColor(Qt::white));
}

// A board may also be as small as the view and scroll by itself.
void TestBoard::scrollsOverItsContent()
{
    m_board->setScrollMode(true);
    m_board->setLogicSize(Size.width(), 2000, true);
    drag({{50, 100}, {200, 100}});
    // The line at y = 100 of the board now shows at 100 - 60 = 40.
    m_board->setVerticalScrollValue(60);
    QVERIFY(hasInk({100, 40}));
    // Shows the board from 1000 on, so the next line, drawn at 100, is at 1100. With the value 900
    // it has to appear at 200, and the place where it was drawn is blank.
    m_board->showVisibleRect(QRectF(0, 1000, Size.width(), Size.height()), true);
    drag({{50, 100}, {200, 100}});
    m_board->setVerticalScrollValue(900);
    QVERIFY(hasInk({100, 200}));
    QVERIFY(!hasInk({100, 100}));
}

// While it is being resized its last picture is stretched.
void TestBoard::becomesSharpAfterResizing()
{
    constexpr QSize Larger(600, 450);
    const auto picture = [this] { return m_page->grab().toImage(); };
    const auto resize = [this](const QSize &size) {
        m_page->resize(size);
        m_board->resize(size);
    };
    m_board->setLogicSize(Size.width(), Size.height(), true);
    resize(Larger);
    // Drawn on the board at 1.5 times its logical size. At the smaller size (200, 200) becomes
    // (133, 133), where the line is looked for below.
    drag({{60, 60}, {200, 200}, {300, 300}});
    const QImage sharp = picture();

    resize(Size);
    QVERIFY(hasInk({133, 133}));
    resize(Larger);
    // At first a stretched picture may show. The sharp one has to follow by itself and be the
    // same, pixel by pixel.
    QTRY_COMPARE(picture(), sharp);
    resize(Size);
    // Makes the board paint once at the new size, so that it has a stretched picture when the next
    // line is drawn.
    picture();
    drag({{300, 20}, {350, 20}}); // on what is still stretched
    QVERIFY(hasInk({325, 20}));
    QVERIFY(hasInk({133, 133}));
}

void TestBoard::nothingDrawnHoldsTheWindow_data()
{
    QTest::addColumn<ShapeType>("shape");
    QTest::addColumn<LineStyle>("style");
    QTest::addColumn<int>("size");
    QTest::newRow("broad") << Marker << Solid << 20;
    QTest::newRow("dots") << FreeHand << Dotted << 3;
}

// Another member scribbles all over the board, with as many points as go into a message of 20 kB.
void TestBoard::nothingDrawnHoldsTheWindow()
{
    QFETCH(ShapeType, shape);
    QFETCH(LineStyle, style);
    QFETCH(int, size);
    constexpr QRect Screen(0, 0, 512, 256);

    BoardDocument document;
    const AddPoints points = fullScribble({1, 1}, Screen.size());
    // Begins where the scribble ends. The points themselves aren't added before the time is being
    // taken.
    document.apply(BeginStroke{points.id, shape, style, size, 0xffff0000, points.points.last()});

    const DecodedPictures none;
    std::unique_ptr<TileCache> tiles;
    const auto shown = [&] {
        QImage image(Screen.size(), QImage::Format_ARGB32_Premultiplied);
        image.fill(Qt::white);
        QPainter painter(&image);
        tiles->paint(painter, Screen, Screen.size());
        return image;
    };

    // Others may use this computer at the same time: once is enough.
    constexpr int Frame = 16; // ms
    // Starts at the limit, so there is at least one attempt. More follow until one is fast enough
    // or the deadline has passed.
    qint64 held = Frame;
    for (const QDeadlineTimer deadline(Patience); held >= Frame && !deadline.hasExpired();) {
        // A new cache for each attempt, so nothing painted earlier can make it look faster.
        tiles = std::make_unique<TileCache>(none);
        tiles->setDocument(&document);
        tiles->setScale(1, 1);
        QElapsedTimer timer;
        timer.start();
        document.apply(points);
        shown();
        held = timer.elapsed();
    }
    QVERIFY2(held < Frame, qPrintable(QString::number(held)));

    // A tile at a time, as the board does.
    QImage whole(Screen.size(), QImage::Format_ARGB32_Premultiplied);
    whole.fill(Qt::white);
    // The two halves of the picture, 256 pixels wide. Painted straight from the item, they are
    // what the cache has to arrive at.
    for (const QRect &tile : {QRect(0, 0, 256, 256), QRect(256, 0, 256, 256)}) {
        QPainter painter(&whole);
        painter.setClipRect(tile);
        painter.setRenderHint(QPainter::Antialiasing);
        paintItem(painter, *document.item(points.id), tile);
    }
    const auto isPainted = [&] {
        const QImage image = shown();
        // Compares byte by byte, which works because both pictures have the same size and format.
        // Differences below 64 are let pass, as edges may be smoothed a little differently.
        return std::equal(image.constBits(), image.constBits() + image.sizeInBytes(), whole.constBits(),
            [](uchar a, uchar b) { return qAbs(a - b) < 64; });
    };
    // The first picture, made within the limit, may be incomplete. What was left out has to follow
    // while events are handled.
    QTRY_VERIFY(isPainted());
}

// Makes the application and runs the private slots in the order of their declaration. The class is
// declared in a .cpp file, so the output of moc has to be included after it.
QTEST_MAIN(TestBoard)
#include "tst_board.moc"
