/*
 * Checks the frame of a shared window: dragging, resizing, scaling, full screen, titles and the
 * bars around the content. A TestClassroom holds the windows, Hand plays the user, and the results
 * are read from three places that must agree: area(), the place in the units shared with other
 * members; geometry(), the pixels shown here; and SentMessages, what the others are told. At the
 * default size of the classroom one unit is one pixel; tests that resize it check the conversion.
 * Several tests take the authority away and repeat the gesture, which must then change nothing.
 */
#include "common/barfit.h"
#include "common/playerkind.h"
#include "hand.h"
#include "hostresources.h"
#include "ppt/h5pptextendcontentform.h"
#include "ppt/h5pptshowwidget.h"
#include "ppt/pptnotewidget.h"
#include "sharingwidget/sharingwidgettool.h"
#include "testwindow.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/doubleclicks.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/savetoclouddiskwidget.h>
#include <LessonRoom/decoration.h>

#include <QPropertyAnimation>
#include <QSignalSpy>
#include <QTest>
#include <QToolButton>

namespace {
constexpr QPoint OnTitle(60, 10); // of a title bar, beside its buttons

// Two points in window coordinates that start different gestures: the first lies on the title bar,
// the second in the strip of shadow at the left edge, by which the window is resized. A test using
// these rows runs once for each.
void addGrips()
{
    QTest::addColumn<QPoint>("grip");
    QTest::newRow("dragging") << QPoint(60, 20);
    QTest::newRow("resizing") << QPoint(5, 100);
}

// Another member puts the window there.
void receive(SharingWidget *window, const QRect &area)
{
    // The status is written by a second window of the same type and then restored into the first,
    // so the change arrives as a message would and not through a setter. Both sides have to use
    // the same palette.
    SharingWidget *other = new TestWindow(window->getWidgetType(), FileKey(), window->parentWidget());
    other->setArea(area);
    QByteArray status = other->saveStatusToByteArray(MOLE::Palette);
    QVERIFY(window->restoreStatusFromByteArray(status, 99, MOLE::Palette));
}

QRect placeOf(const SharingWidget *window) // where the others see it
{
    // The area covers the content only. Title bar and border are added first, then the shadow.
    // This equals geometry() only while one unit is one pixel, so it is no use after
    // onParentSizeChanged() with another size.
    return window->area().marginsAdded(window->windowMargin() + window->shadowMargin());
}

} // namespace

// The slots drive the windows by input and also read members such as m_titleBar directly, so
// renaming those breaks this class. Slots ending in _data supply the rows for the test of the same
// name; three of them share addGrips().
class TestWindowFrame : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { installHostTexts(); }

    void staysReachableWhenDragged_data();
    void staysReachableWhenDragged();
    void tellsOthersOnceWhenDragged();
    void clickMovesNothing();
    void gestureEndsWithTheAuthority_data() { addGrips(); }
    void gestureEndsWithTheAuthority();
    void gestureEndsWhenTheWindowHides_data() { addGrips(); }
    void gestureEndsWhenTheWindowHides();
    void secondFingerEndsTheGesture_data() { addGrips(); }
    void secondFingerEndsTheGesture();
    void whoMovesItLastDecides_data();
    void whoMovesItLastDecides();
    void resizesFromWhereOthersHaveIt();
    void resizesByItsFrame();
    void keepsOneBorder();
    void showsAsMuchInASmallClassroom();
    void narrowBarKeepsWhatIsNeededMost();
    void hasAMinimumSize_data();
    void hasAMinimumSize();
    void followsTheSeats();
    void scalesByTwoFingers();
    void secondHandMovesIt();
    void staysWhenItsContentIsMeant();
    void takesAPlaceFromOutside();
    void togglesFullScreenByDoubleClick();
    void reportsPressesOnItsContent();
    void shortensLongTitles();
    void showsNamesAsTheyStand();
    void floatsItsTitleInTheElectronicClassroom();
    void keepsTheDragBarVisible();
    void doubleClickOnTheSideSwitchPressesNoOtherButton();
    void listsTheOpenWindows();
};

void TestWindowFrame::staysReachableWhenDragged_data()
{
    QTest::addColumn<QPoint>("target"); // of the mouse, in the classroom
    QTest::addColumn<QPoint>("corner");

    // 25 pixels stay in the classroom; the top edge never leaves it, but for its shadow.
    QTest::newRow("left") << QPoint(-500, 300) << QPoint(0 - 400 + 25, 300 - 15);
    QTest::newRow("right") << QPoint(1279, 300) << QPoint(1279 - 25, 300 - 15);
    // The mouse asks for y -215 but gets -10, the height of the shadow above the title bar.
    QTest::newRow("top") << QPoint(600, -200) << QPoint(600 - 384, -10);
    QTest::newRow("bottom") << QPoint(600, 719) << QPoint(600 - 384, 719 - 25);
}

void TestWindowFrame::staysReachableWhenDragged()
{
    QFETCH(QPoint, target);
    QFETCH(QPoint, corner);

    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    window->setGeometry(200, 200, 400, 300);
    const QPoint grip(target.x() == 1279 ? 20 : 384, 15); // either end of the title bar
    // The target is given in the classroom, whereas Hand::drag() takes points of the window, as it
    // lies before the drag.
    Hand::drag(window, grip, window->mapFrom(&classroom.area, target));
    QCOMPARE(window->pos(), corner);
}

void TestWindowFrame::tellsOthersOnceWhenDragged()
{
    TestClassroom classroom;
    classroom->onParentSizeChanged(QRect(0, 0, 900, 700)); // pixels don't convert back exactly
    TestWindow *window = classroom.shownWindow({105, 105, 300, 200});
    SentMessages sent(window);

    // A press and release without movement must not write the place back: 105 units are about 73.8
    // pixels here, and converting the rounded pixel would shift the area for everybody.
    Hand::click(window->m_titleBar, OnTitle);
    QCOMPARE(sent.size(), 0);
    QCOMPARE(window->area(), QRect(105, 105, 300, 200));

    Hand::drag(window->m_titleBar, OnTitle, OnTitle + QPoint(90, 45));
    QCOMPARE(sent.size(), 1);
    // The size has to stay exact, since only the position is converted back from pixels when
    // dragging.
    QCOMPARE(window->area().size(), QSize(300, 200));
    // The classroom is 900 instead of 1280 wide, so 90 pixels are 128 units and 45 pixels are 64.
    // Rounding may cost up to 2 units in all.
    QVERIFY((window->area().topLeft() - QPoint(105 + 128, 105 + 64)).manhattanLength() <= 2);

    window->setAuthority(false);
    const QRect place = window->geometry();
    Hand::drag(window->m_titleBar, OnTitle, OnTitle + QPoint(50, 50));
    QCOMPARE(window->geometry(), place);
}

// Others have higher classrooms: here the window is shown further up, so that it stays in reach.
void TestWindowFrame::clickMovesNothing()
{
    TestClassroom classroom;
    const QRect place(100, 800, 300, 200);
    TestWindow *window = classroom.shownWindow(place);
    // The window lies at 800 for the others, but is shown above the lower edge here. If the click
    // took over the shown position, it would move the window for everybody.
    QVERIFY(window->y() < classroom.area.height());
    SentMessages sent(window);
    Hand::click(window->m_titleBar, {60, 2});
    QCOMPARE(window->area(), place);
    QCOMPARE(sent.size(), 0);
}

// Else this member alone would have the window where he left it.
void TestWindowFrame::gestureEndsWithTheAuthority()
{
    QFETCH(QPoint, grip);

    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({300, 200, 400, 300});
    const QRect place = window->geometry();
    SentMessages sent(window);
    const Hand::Grip hand(window, grip);
    hand.move({-60, -40});
    QVERIFY(window->geometry() != place);

    window->setAuthority(false);
    // Losing the authority in mid-gesture puts the window back at once, without waiting for the
    // release.
    QCOMPARE(window->geometry(), place);
    hand.move({-90, -90});
    hand.release({-90, -90});
    // The authority returns only after the release. Nothing left of the old gesture may take
    // effect then, neither as a move nor as a message.
    window->setAuthority(true);
    QCOMPARE(window->geometry(), place);
    QCOMPARE(sent.size(), 0);
}

// Another member moves and minimises it; the button is released while it can't be seen.
void TestWindowFrame::gestureEndsWhenTheWindowHides()
{
    QFETCH(QPoint, grip);

    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({300, 200, 400, 300});
    SentMessages sent(window);
    const Hand::Grip hand(window, grip);
    // The place changes under the hand. The next move makes the shown geometry differ from the
    // area, which is the state that hiding has to clean up.
    receive(window, {100, 100, 300, 250});
    hand.move({-60, 0});
    QVERIFY(window->geometry() != placeOf(window));

    window->hide();
    hand.release({-60, 0});
    window->show();
    QCOMPARE(window->geometry(), placeOf(window));
    // The button is up, so these moves must do nothing. If the release had been missed while the
    // window was hidden, it would now follow the mouse.
    hand.move({1, 0});
    hand.move({3, 0});
    QCOMPARE(window->geometry(), placeOf(window));
    QCOMPARE(sent.size(), 0);
}

void TestWindowFrame::secondFingerEndsTheGesture()
{
    QFETCH(QPoint, grip);

    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({300, 200, 400, 300});
    SentMessages sent(window);
    const Hand::Grip hand(window, grip);
    hand.move({-60, 0});
    // The signals are emitted by hand in place of real touches: only the start of a scale matters
    // here, not its size.
    emit KvoGesture::instance()->scaleAboutToStart(window);
    emit KvoGesture::instance()->scaleEnded(window);
    hand.release({-60, 0});
    // Unlike the loss of authority, this keeps what was done so far: 300 - 60 is 240. It is sent
    // once, and the later release must not send it again.
    QCOMPARE(window->area().left(), 240);
    QCOMPARE(window->geometry(), placeOf(window));
    QCOMPARE(sent.size(), 1);
}

void TestWindowFrame::whoMovesItLastDecides_data()
{
    QTest::addColumn<QPoint>("grip");
    QTest::addColumn<bool>("goesOn");
    QTest::newRow("dragging on") << QPoint(60, 20) << true;
    QTest::newRow("resizing on") << QPoint(5, 100) << true;
    QTest::newRow("dragged before") << QPoint(60, 20) << false;
    QTest::newRow("resized before") << QPoint(5, 100) << false;
}

// Another member moves the window while it is in the hand. It must not come to rest elsewhere than for him.
void TestWindowFrame::whoMovesItLastDecides()
{
    QFETCH(QPoint, grip);
    QFETCH(bool, goesOn);

    const QRect theirs(600, 300, 300, 200);
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({300, 200, 400, 300});
    const Hand::Grip hand(window, grip);
    hand.move({-60, 0});
    receive(window, theirs);
    // At first the window stands at 227, that is 300 - 13 for border and shadow - 60 for the hand.
    // Passing 300 shows that it has left the hand and is moving towards 600.
    QTRY_VERIFY(window->x() > 300); // on its way there
    // A release at -60 adds no movement after the other member's, so his place holds. With -70 the
    // hand has moved last, and its place wins.
    const QPoint way(goesOn ? -70 : -60, 0);
    if (goesOn)
        hand.move(way);
    hand.release(way);

    QTRY_COMPARE(window->geometryAnimation()->state(), QAbstractAnimation::Stopped);
    QCOMPARE(window->area() == theirs, !goesOn);
    // Whoever wins, the window must rest where its area says once the animation has stopped.
    QCOMPARE(window->geometry(), placeOf(window));
}

// He takes it by the frame while it is still on its way to where another member has put it.
void TestWindowFrame::resizesFromWhereOthersHaveIt()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    window->setArea({500, 100, 300, 200});
    // The second argument asks for an animated move, so the drag starts while the window is still
    // near its old place.
    classroom->moveSharingWidget(window, true);
    Hand::drag(window, {5, 100}, {-35, 100});
    // The left edge goes 40 pixels further left, counted from the target and not from the place
    // shown: 500 - 40 is 460 and 300 + 40 is 340.
    QCOMPARE(window->area(), QRect(460, 100, 340, 200));
}

void TestWindowFrame::resizesByItsFrame()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    window->setWidgetMinimumSize({200, 100});
    const QRect before = window->geometry();
    SentMessages sent(window);
    QSignalSpy resized(window, &SharingWidget::ResolutionChanged);

    Hand::drag(
        window, {window->width() - 5, window->height() / 2}, {window->width() + 35, window->height() / 2});
    QCOMPARE(window->geometry(), before.adjusted(0, 0, 40, 0));
    QCOMPARE(window->area(), QRect(100, 100, 340, 200));
    QCOMPARE(sent.size(), 1);
    QCOMPARE(resized.size(), 1);

    // The top left corner is pulled far past the opposite one. The size stops at the minimum, and
    // the bottom right corner must stay put instead of being pushed along.
    Hand::drag(window, {5, 5}, {600, 600});
    QCOMPARE(window->size(), window->minimumSize());
    QCOMPARE(window->geometry().bottomRight(), before.bottomRight() + QPoint(40, 0));

    window->setAuthority(false);
    const QRect place = window->geometry();
    Hand::drag(window, {5, 5}, {-30, -30});
    QCOMPARE(window->geometry(), place);
}

void TestWindowFrame::keepsOneBorder()
{
    TestClassroom classroom;
    TestWindow *window = classroom.window();
    window->setMaximum(false);
    // Called twice on purpose: the margins must be set and not added up, or the border would grow
    // with each call.
    window->setMaximum(false);
    QCOMPARE(window->windowMargin(), QMargins(1, 25, 1, 1));
    // The shadow of 12, 10, 12 and 14 pixels plus a border of 1 on each side. The remaining 24 of
    // the top margin of 25 are the title bar, which is laid out as a widget.
    QCOMPARE(window->layout()->contentsMargins(), QMargins(13, 11, 13, 15));

    window->setMaximum(true);
    QCOMPARE(window->shadowMargin(), QMargins());
    QCOMPARE(window->layout()->contentsMargins(), QMargins(0, 1, 0, 0));

    classroom->onParentSizeChanged(QRect(0, 0, 1920, 1080));
    window->setWindowMargin({0, 40, 0, 0});
    // The margin is given for a classroom 1280 wide and grows with it: 40 * 1920 / 1280 is 60.
    QCOMPARE(window->windowMargin().top(), 60);
}

void TestWindowFrame::showsAsMuchInASmallClassroom()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 400, 300});
    window->setHeightOfBars(24);
    classroom->onParentSizeChanged(QRect(0, 0, 640, 400));
    const auto frameFor = [&](const QRect &area) {
        window->setArea(area);
        classroom->moveSharingWidget(window, false);
        return window->geometry().marginsRemoved(window->shadowMargin());
    };
    const QRect frame = frameFor({100, 100, 400, 300});
    // At 640 instead of 1280 the content shrinks by half, from 300 to 150, while the bar keeps its
    // 24 pixels.
    QVERIFY(qAbs(frame.height() - 24 - 150) <= 2);
    QVERIFY(qAbs(frame.top() - (100 - 24) / 2) <= 2);
    // By the same measure this frame would begin at (495 - 24) / 2, about 235, and end 174 pixels
    // below, at 409. The classroom is 400 high, so the window has to be moved up.
    QVERIFY(frameFor({100, 495, 400, 300}).bottom() <= 400); // the controls below the content stay in view
}

void TestWindowFrame::narrowBarKeepsWhatIsNeededMost()
{
    QWidget bar;
    auto *whole = new QHBoxLayout(&bar);
    QVector<BarControl> controls;
    for (int width : {60, 40, 30}) { // the first is needed most, and stands last
        auto *control = new QWidget;
        control->setFixedSize(width, 20);
        auto *part = new QWidget;
        // Each control sits in a layout nested in that of its part, so fitBar() has to cope with
        // controls that are not direct items of the bar's own layout.
        auto *inner = new QHBoxLayout;
        inner->addWidget(control);
        auto *outer = new QHBoxLayout(part);
        outer->setContentsMargins(0, 0, 0, 0);
        outer->addLayout(inner);
        whole->insertWidget(0, part);
        controls.append({control, true});
    }
    whole->setContentsMargins(0, 0, 0, 0);
    whole->setSpacing(0);
    // Otherwise the layout would give the top-level bar a minimum width, and resize() could not
    // make it narrower than its controls.
    whole->setSizeConstraint(QLayout::SetNoConstraint);
    bar.show();
    const auto shown = [&](int width) {
        bar.resize(width, 20);
        fitBar(whole, controls);
        QString shown;
        // The string follows the order of need, not that on the screen. isHidden() tells what was
        // hidden expressly, whatever the state of the parents.
        for (const BarControl &control : controls)
            shown += control.widget->isHidden() ? '-' : 'x';
        return shown;
    };
    QCOMPARE(shown(200), QString("xxx"));
    // 60 fits, 60 + 40 is too wide, but 60 + 30 is exactly 90. A control that doesn't fit is
    // skipped, and less needed ones still get their chance.
    QCOMPARE(shown(90), QString("x-x"));
    QCOMPARE(shown(50), QString("-x-"));
    // Coming after the width of 50, this also shows that hidden controls return when there is
    // room: 60 + 40 fit into 110, the last 30 don't.
    QCOMPARE(shown(110), QString("xx-"));
}

void TestWindowFrame::hasAMinimumSize_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QSize>("content");
    QTest::addColumn<int>("height");
    QTest::addColumn<QSize>("minimum");

    // The height follows from the shape of the content: 320 * 720 / 1280 is 180.
    QTest::newRow("by width") << 1 << QSize(1280, 720) << 0 << QSize(320, 180);
    QTest::newRow("by height") << 1 << QSize(1280, 720) << 160 << QSize(320, 90);
    QTest::newRow("upright video") << 2 << QSize(720, 1280) << 0 << QSize(320, 443);
    // Without a content size there is no shape to work from, so the minimum set beforehand has to
    // survive.
    QTest::newRow("unknown content") << 1 << QSize(0, 0) << 0 << QSize(50, 60); // as it was
}

void TestWindowFrame::hasAMinimumSize()
{
    QFETCH(int, type);
    QFETCH(QSize, content);
    QFETCH(int, height);
    QFETCH(QSize, minimum);

    TestClassroom classroom;
    TestWindow *window = classroom.window(SharingWidget::WidgetType(type));
    window->setWidgetMinimumSize({50, 60});
    window->setOriginalSize(content);
    window->generateMinSize(320, height);
    QCOMPARE(window->m_minimumContentSize, minimum);

    // Without an argument it applies the minimum just worked out for the content. The widget's own
    // minimum adds the frame: 26 in width and 50 in height for border, title bar and shadow.
    window->setWidgetMinimumSize();
    QCOMPARE(window->minimumSize(), minimum + QSize(1 + 12 + 12 + 1, 25 + 1 + 10 + 14));
}

void TestWindowFrame::followsTheSeats()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    SentMessages sent(window);
    // The seats take 106 from the top, so the window goes down from 100 to 206 and comes back when
    // they hide. Both moves are sent.
    window->onSeatAreaVisibleChanged(106, true);
    QCOMPARE(window->area(), QRect(100, 206, 300, 200));
    window->onSeatAreaVisibleChanged(106, false);
    QCOMPARE(window->area(), QRect(100, 100, 300, 200));
    QCOMPARE(sent.size(), 2);

    window->setArea({100, 690, 300, 200});
    window->onSeatAreaVisibleChanged(106, true);
    // 690 + 106 would be 796, below the classroom. The top is held at 699, so that a strip of the
    // window remains to take hold of.
    QCOMPARE(window->area().top(), 719 - 20);
}

void TestWindowFrame::scalesByTwoFingers()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({400, 200, 300, 200});
    window->setWidgetMinimumSize({100, 80});
    QVERIFY(QTest::qWaitForWindowExposed(&classroom.area));
    SentMessages sent(window);
    QSignalSpy resized(window, &SharingWidget::ResolutionChanged);

    const auto spreadFingers = [&] {
        // Worked out anew for each call, since the window has another size after the first one.
        const QPoint centre = window->geometry().center();
        Hand::moveFingers(&classroom.area, {centre - QPoint(50, 0), centre + QPoint(50, 0)},
            {centre - QPoint(75, 0), centre + QPoint(75, 0)});
    };

    const QRect before = window->geometry();
    spreadFingers();
    // The fingers go from 100 to 150 pixels apart, a factor of 3 / 2. The result may be a little
    // off, but the centre has to stay almost where it was.
    QVERIFY(qAbs(window->width() - before.width() * 3 / 2) < 20);
    QVERIFY((window->geometry().center() - before.center()).manhattanLength() <= 2);
    QCOMPARE(sent.size(), 1);
    QCOMPARE(resized.size(), 1);
    QCOMPARE(resized.first().first(), QVariant(true));

    window->setAuthority(false);
    const QRect place = window->geometry();
    spreadFingers();
    QCOMPARE(window->geometry(), place);
    QCOMPARE(sent.size(), 1);
}

// At a big board somebody writes beside it meanwhile.
void TestWindowFrame::secondHandMovesIt()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({400, 200, 300, 200});
    QWidget *area = &classroom.area;
    QVERIFY(QTest::qWaitForWindowExposed(area));
    SentMessages sent(window);
    QSignalSpy pressed(window, &SharingWidget::isPressing);
    // This is static and outlives the classroom, so it is switched back before the last checks; a
    // failure in those doesn't carry the mode into later tests.
    Decoration::setElectronicMode(true);

    const QPoint writing(50, 600);
    const QPoint grip = window->m_titleBar->mapTo(area, OnTitle);
    const QPoint place = window->pos();
    const QPoint step(20, 10);
    QTouchDevice *const screen = Hand::touchScreen();
    // Each statement sends one touch event, as the temporary sequence commits when it is
    // destroyed. Both points therefore have to be chained into a single statement.
    QTest::touchEvent(area, screen).press(0, writing, area);
    QTest::touchEvent(area, screen).move(0, writing, area).press(1, grip, area);
    for (int i = 1; i <= 5; ++i)
        QTest::touchEvent(area, screen).move(0, writing + i * step, area).move(1, grip + i * step, area);
    QTRY_COMPARE(window->pos(), place + 5 * step);
    // The hand on the window is lifted while the writing one is still down. The move has to be
    // finished and sent at that moment, not when the last finger leaves.
    QTest::touchEvent(area, screen).move(0, writing, area).release(1, grip + 5 * step, area);
    QTRY_COMPARE(sent.size(), 1);
    QTest::touchEvent(area, screen).release(0, writing, area);
    Decoration::setElectronicMode(false);
    QCOMPARE(window->pos(), place + 5 * step);
    QCOMPARE(pressed.size(), 1); // it comes to the front
}

// By two fingers, of which the first works as the mouse, and by the press that puts the hint away.
void TestWindowFrame::staysWhenItsContentIsMeant()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({400, 200, 300, 200});
    KvoGesture::grab(window, KvoGesture::HorizontalSwipe);
    QVERIFY(QTest::qWaitForWindowExposed(&classroom.area));
    SentMessages sent(window);
    QSignalSpy swiped(KvoGesture::instance(), &KvoGesture::swipeStart);

    const QRect place = window->geometry();
    const QLine fingers(place.center(), place.center() + QPoint(50, 0));
    // Both fingers swipe on the content. The content gets its swipe, and the mouse events made
    // from the first finger must not drag the window along.
    Hand::moveFingers(&classroom.area, fingers, fingers.translated(-100, 0));
    QCOMPARE(swiped.size(), 1);
    QCOMPARE(window->geometry(), place);

    const QPointer<QWidget> hint = new KvoGestureGuideWidget(KvoGestureGuideWidget::Video, window);
    hint->show();
    Hand::drag(window, {100, 100}, {150, 120});
    // The QPointer becomes null when the hint has been deleted. The press that does this is used
    // up by it and must not start a drag.
    QTRY_VERIFY(!hint);
    QCOMPARE(window->geometry(), place);
    QCOMPARE(sent.size(), 0);
}

void TestWindowFrame::takesAPlaceFromOutside()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    SentMessages sent(window);
    // The rectangle includes title bar and border but not the shadow. 1 comes off at the left,
    // right and bottom and 25 at the top, which leaves 400 by 300 for the content.
    window->setProperty("preferredClientGeometry", QRect(50, 60, 402, 326));
    QCOMPARE(window->area(), QRect(51, 85, 400, 300)); // without its title bar and border
    QCOMPARE(sent.size(), 1);
    QCOMPARE(window->geometry(), QRect(50, 60, 402, 326).marginsAdded(window->shadowMargin()));
}

void TestWindowFrame::togglesFullScreenByDoubleClick()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    Hand::doubleClick(window->m_titleBar, OnTitle, Qt::RightButton);
    QVERIFY(!classroom->getFullScreen());
    Hand::doubleClick(window->m_titleBar, OnTitle);
    QVERIFY(classroom->getFullScreen());
    // Back to normal, so that the check further down sees only what the button does.
    classroom->setAllFullScreen(false);

    // A window that keeps to itself is maximised by its owner.
    QSignalSpy maximised(window, &SharingWidget::maximize);
    // With sharing off, the button must leave the classroom's full screen alone and only emit
    // maximize().
    window->m_sharingEnabled = false;
    window->m_maximizeButton->click();
    QVERIFY(!classroom->getFullScreen());
    QCOMPARE(maximised.size(), 1);
}

void TestWindowFrame::reportsPressesOnItsContent()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    QVERIFY(QTest::qWaitForWindowExposed(&classroom.area));
    QSignalSpy pressed(window, &SharingWidget::isPressing);
    // The shadow belongs to the widget but not to what the user sees as the window, so a press
    // there doesn't count.
    Hand::click(window, {5, 5}); // its shadow
    QCOMPARE(pressed.size(), 0);
    Hand::click(window, window->rect().center());
    QCOMPARE(pressed.size(), 1);
}

void TestWindowFrame::shortensLongTitles()
{
    TestClassroom classroom;
    TestWindow *window = classroom.window();
    window->setFilename(QStringLiteral("notes.v2.pdf"));
    QCOMPARE(window->m_titleLabel->text(), QStringLiteral("notes.v2.pdf"));
    window->setFilename(QStringLiteral("TCP/IP"));
    QCOMPARE(window->m_titleLabel->text(), QStringLiteral("TCP/IP"));

    window->setFilename(QStringLiteral("<b>a</b>.pdf")); // no markup
    // Read as markup, the label would need room for "a.pdf" only. Being as wide as the raw name
    // shows that the tags are taken as plain text.
    QCOMPARE(window->m_floatingTitleLabel->width(),
        window->m_floatingTitleLabel->fontMetrics().horizontalAdvance(window->filename()));

    window->setFilename(QString(200, 'm') + QStringLiteral(".v2.pdf"));
    const QString title = window->m_titleLabel->text();
    // Only the last suffix is kept, so the kind of file can still be seen; ".v2" goes with the
    // rest. The tool tip has to hold the whole name.
    QVERIFY2(title.endsWith(QStringLiteral("….pdf")), qPrintable(title));
    QVERIFY(window->m_titleLabel->fontMetrics().horizontalAdvance(title) < 300 + 40);
    QVERIFY(window->m_titleLabel->toolTip().contains(window->filename()));
}

// They come from other members: markup in them could show any picture of this computer.
void TestWindowFrame::showsNamesAsTheyStand()
{
    TestClassroom classroom;
    FileKey key;
    key.fileName = QStringLiteral("<b title=a>a.pptx");
    // These widgets are on the stack and have the classroom's area as parent. Declared after the
    // classroom, they are destroyed before it; the other way round, the area would delete them
    // itself.
    H5PptWidget deck(key, &classroom.area, PlainDeck);
    deck.setFilename(key.fileName);
    PptNoteWidget notes(&classroom.area);
    notes.setPptWidget(&deck);
    H5PptExtendContentForm extended(&classroom.area, &classroom.area, PlainDeck);
    extended.setFileKey(key);
    SaveToCloudDiskWidget saving(&classroom.area);
    saving.addUploadItem(key.fileName, 0, {}, false);

    for (const QLabel *label : {notes.findChild<QLabel *>("labelTitle"),
             extended.findChild<QLabel *>("coursewareName"), saving.findChild<QLabel *>()}) {
        QVERIFY(label->text().contains(key.fileName));
        const int width = label->fontMetrics().horizontalAdvance(label->text());
        // text() returns the raw name even if the label draws it as markup. The width gives that
        // away: with the tag swallowed, the size hint would be narrower than the plain text.
        QVERIFY2(label->sizeHint().width() >= width, qPrintable(label->objectName()));
    }
}

void TestWindowFrame::floatsItsTitleInTheElectronicClassroom()
{
    TestClassroom classroom(TestClassroom::teacher(), true);
    TestWindow *slides = classroom.shownWindow({100, 100, 300, 200});
    QVERIFY(slides->m_titleBar->isHidden());
    slides->setFilename(QString(200, 'm') + QStringLiteral(".pptx"));
    QVERIFY(slides->m_floatingTitleLabel->isVisible());
    slides->m_floatingTitleLabel->hide();
    // Setting the same name again must not bring back a floating title that has been hidden.
    slides->setFilename(slides->filename());
    QVERIFY(!slides->m_floatingTitleLabel->isVisible());

    TestWindow *page = classroom.shownWindow({100, 100, 300, 200}, SharingWidget::WebShare);
    page->setFilename(QStringLiteral("page.html"));
    QVERIFY(!page->m_floatingTitleLabel->isVisible());
    // For web pages it depends on the file name: an .egame gets the floating title, an .html page
    // doesn't.
    page->setFilename(QStringLiteral("chess.egame"));
    QVERIFY(page->m_floatingTitleLabel->isVisible());
}

void TestWindowFrame::keepsTheDragBarVisible()
{
    TestClassroom classroom(TestClassroom::teacher(), true);
    TestWindow *window = classroom.shownWindow({100, 100, 300, 200});
    const auto barBottom = [&] {
        return window->m_dragWidget->mapTo(&classroom.area, window->m_dragWidget->rect().bottomLeft()).y();
    };

    window->setGeometry(100, 100, 400, 300);
    // The window ends at 400, less 15 for shadow and border. Another 1 goes because the bottom of
    // a QRect is its last row and not the one after it.
    QCOMPARE(barBottom(), 100 + 300 - 15 - 1);
    window->move(100, 600);
    window->adjustDragWidget();
    // At y 600 the window reaches down to 900, so its own lower edge is out of sight. The bar
    // moves up inside it to 719, the last row of the classroom.
    QCOMPARE(barBottom(), 719);

    window->findChild<QToolButton *>("toolButtonFull")->click();
    QVERIFY(classroom->getFullScreen());
    classroom->setAllFullScreen(false);
}

void TestWindowFrame::doubleClickOnTheSideSwitchPressesNoOtherButton()
{
    guardDoubleClicks();
    TestClassroom classroom(TestClassroom::teacher(), true);
    TestWindow *window = classroom.shownWindow({100, 100, 500, 300});
    const auto *tool = window->findChild<SharingWidgetTool *>();
    auto *close = tool->findChild<QToolButton *>("toolButtonClose");
    QSignalSpy closed(tool, &SharingWidgetTool::closeClicked);
    QCoreApplication::processEvents(); // lays the bar out
    const int before = tool->x();
    // Mirrors the bar only to learn where the close button will stand on the other side, then puts
    // it back. The switch is later laid over exactly that point.
    window->mirrorFrameBar();
    QTRY_VERIFY(tool->x() != before);
    const QPoint place = close->mapTo(window->window(), close->rect().center());
    window->mirrorFrameBar();
    QTRY_COMPARE(tool->x(), before);

    QToolButton sideSwitch(window->window());
    sideSwitch.setGeometry({place - QPoint(10, 10), QSize(20, 20)});
    sideSwitch.show();
    connect(&sideSwitch, &QToolButton::clicked, &sideSwitch, &QWidget::hide);
    // Slots run in the order they were connected: the switch hides, then the bar changes sides and
    // the close button comes to lie under the finger.
    connect(&sideSwitch, &QToolButton::clicked, window, [window] { window->mirrorFrameBar(); });
    const int interval = QApplication::doubleClickInterval();
    QApplication::setDoubleClickInterval(5000); // a busy machine is slower than a hand
    Hand::tap(window->window(), place);
    QTRY_VERIFY(tool->x() != before);
    // The second half of the double click now meets the close button, and the guard has to swallow
    // it.
    Hand::tap(window->window(), place);
    QApplication::setDoubleClickInterval(interval);
    QCOMPARE(closed.size(), 0);
    Hand::tap(window->window(), place); // he has seen it now
    QCOMPARE(closed.size(), 1);
}

void TestWindowFrame::listsTheOpenWindows()
{
    QWidget window;
    QWidget list(nullptr, Qt::Popup);
    auto *tool = new SharingWidgetTool(&window);
    tool->setPopupWidget(&list);
    tool->move(300, 400);
    window.resize(600, 500);
    window.show();
    auto *button = tool->findChild<QToolButton *>("toolButtonList");
    QVERIFY(!button->isVisible());
    // Only a maximised window offers the list; the button has to appear while the tool is already
    // shown.
    tool->setMaximised(true);
    QVERIFY(button->isVisible());

    button->click();
    QVERIFY(list.isVisible());
    const QPoint middle = button->mapToGlobal(button->rect().center());
    // The popup is a window of its own, so its geometry is in screen coordinates, like the
    // button's mapped centre. It opens centred on the button and above it; rounding may cost a
    // pixel.
    QVERIFY(qAbs(list.geometry().center().x() - middle.x()) <= 1);
    QVERIFY(list.geometry().bottom() < middle.y());
    tool->hide();
    QVERIFY(!list.isVisible());
}

QTEST_MAIN(TestWindowFrame)
#include "tst_windowframe.moc"
