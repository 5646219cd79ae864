/*
 * Exercises a SharingWidgetMgr from outside: windows are opened in it directly, or by status bytes
 * such as another member sends, and the tests read back stacking, areas, tabs, focus and the
 * requests a window has noted. Each test builds its own Classroom, so windows do not pass from one
 * test to the next. Singletons such as SkizzePenTracker, BoardTools and Model do outlive a test,
 * which is why some tests first end the writing or put a tool back. Key and mouse events mostly go
 * to the native window handle, so that they take the way of real input through focus and event
 * filters. Where the manager works later, in the event loop, a test waits with QTRY macros or a
 * short qWait.
 */
#include "classroom.h"
#include "common/statusbytes.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "support/testsharewidget.h"

#include <hostresources.h>
#include <KvoBase/aisignals.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainter/edbfile.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/skizzepentracker.h>
#include <LessonRoom/clientexpansionmgr.h>
#include <mole/molename.h>

#include <QAbstractItemView>
#include <QDialog>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QSignalSpy>
#include <QSlider>
#include <QTabBar>
#include <QTest>
#include <QToolButton>
#include <QToolTip>

namespace {

using Window = TestShareWidget;

QStringList idsOf(const QVector<QWidget *> &windows)
{
    QStringList ids;
    for (const QWidget *window : windows)
        ids.append(window->objectName());
    return ids;
}

// The windows as they lie on screen, the lowest first.
QStringList stacking(const ClassroomArea &area)
{
    QVector<QWidget *> windows;
    // Qt keeps children() in stacking order, as raise() moves a widget to the end of its parent's
    // list. Only direct children are looked at, so windows that lie in the manager's tabs are left
    // out, as are hidden ones.
    for (QObject *child : area.children()) {
        auto *window = qobject_cast<SharingWidget *>(child);
        if (window && window->isVisible())
            windows.append(window);
    }
    return idsOf(windows);
}

// What another member sends of a window.
QByteArray statusOf(
    const QString &fileId, uint zIndex, const QRect &area, int type = Window::Type, int page = 0)
{
    // The order of the fields is the format the manager reads. Eight 4-byte numbers come first:
    // type, z-index, four for the area and the pair 400 and 300. So the file id starts at byte 32,
    // a fact the rows with cut statuses rely on. The page comes last, as the part that belongs to
    // the kind of window.
    StatusWriter status;
    status.int32(type).uint32(zIndex);
    status.int32(area.x()).int32(area.y()).int32(area.width()).int32(area.height());
    status.int32(400).int32(300).text(fileId).text(fileId + ".pdf").uint64(99).int32(page);
    return status.data();
}

// Counts the events of one type that reach a watched object, from the moment the counter is built.
// Tests create it after their preparations, so that what these cause does not count.
class EventCounter final : public QObject
{
public:
    EventCounter(QObject *watched, QEvent::Type type)
        : m_type(type)
    {
        watched->installEventFilter(this);
    }

    int count = 0;

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        count += event->type() == m_type;
        // Returning false passes the event on, so the watched widget behaves as if nobody counted.
        return false;
    }

private:
    const QEvent::Type m_type;
};

// Climbs from the widget itself through its parents to the first SharingWidget. The result is null
// when there is none, or when the widget is null, as it is with no focus at all.
const SharingWidget *windowAround(const QWidget *widget)
{
    while (widget && !qobject_cast<const SharingWidget *>(widget))
        widget = widget->parentWidget();
    // The loop ends at a SharingWidget or at null, so the static cast needs no second check.
    return static_cast<const SharingWidget *>(widget);
}

// Finds a button by its accessible name, such as "close", "minimize" or "fullscreen". The window
// must have a button of that name, since the found iterator is dereferenced at once.
QToolButton *titleButton(const SharingWidget *window, const QString &name)
{
    const QList<QToolButton *> buttons = window->findChildren<QToolButton *>();
    const auto isNamed = [&](const QToolButton *button) { return button->accessibleName() == name; };
    return *std::find_if(buttons.begin(), buttons.end(), isNamed);
}

QByteArray extensionOf(const QString &fileId, bool minimised)
{
    // The id leads and the minimised state comes last. Tests pass the same id beside these bytes,
    // as the message's own.
    return StatusWriter().text(fileId).uint8(1).boolean(minimised).data();
}

} // namespace

// Lets a std::function be a column of test data, which QTest stores in a QVariant. The macro
// specialises a Qt template and so has to stand outside the unnamed namespace.
Q_DECLARE_METATYPE(std::function<void(SharingWidgetMgr *)>)

class SharingWidgetMgrTest : public QObject
{
    Q_OBJECT

private slots:
    // QtTest calls this once before the first test. The texts and the window kind have to be there
    // before a classroom opens windows or shows a tool tip.
    void initTestCase()
    {
        installHostTexts();
        Window::enterKind();
    }

    // QtTest runs the slots in the order of their declaration, within one process. What a test
    // leaves in a singleton is therefore met by the tests declared after it.
    void findsWindowsByTheirId();
    void placesNewWindowsInACascade();
    // A slot whose name ends in _data is no test of its own: QtTest calls it first and then runs
    // the slot of the same name once for each row it has added.
    void convertsCoordinates_data();
    void convertsCoordinates();
    void movesWindowsWithTheClassroom();

    void opensAndUpdatesWhatOthersShare();
    void givesAWindowItsOwnStatusBack();
    void survivesTheEndOfTheClassWhileOpening();
    void ignoresWhatIsNoWindow_data();
    void ignoresWhatIsNoWindow();
    void windowsFromOthersStayInReach_data();
    void windowsFromOthersStayInReach();
    void othersOpenOnlySoManyWindows();
    void keepsHomeworkOutOfTwoRooms();
    void keepsExtensionStatusForLater();
    void appliesTheStateOfAllWindows();

    void stacksWindowsByTheirZIndex();
    void noWindowIsOutOfReachAtTheTop();
    void activatesAWindow();
    void shadowLetsPressesThrough();
    void paintsOnlyWhatIsSeen();
    void showsWindowsAsTabs();
    void pressedTabsComeForwardForAll();
    void minimisesInFullScreen();
    void leavesTheStyleOfOthersInFullScreen();
    void fullScreenIsForWhoMayOperateAll();

    void storesAndRestoresALessonPackage();
    void countsOnTheRestoreButton();
    void turnsPagesForAssistantAndPen();
    void whoWritesGoesOnWriting();
    void textThatGoesLeavesTheKeys();
    void windowInFrontHasTheKeys_data();
    void windowInFrontHasTheKeys();
    void newPageTakesTheKeysFromAText();
    void onePressClosesTheWindowBehind();
    void keysTurnWhatOneLooksAt_data();
    void keysTurnWhatOneLooksAt();
    void lettersInVainTurnNothing();
    void boxWaitsUntilOneStopsTyping();
    void brokenLineLeavesTheKeyboardElsewhere();
    void assistantDoesWhatTheButtonsAllow();
    void takesTurnsWithThePen();
    void closesOnlyWhatMayClose();
    void greyButtonsSayWhoMayPressThem();
    void closesTheOthersWhenOneHasGoneMeanwhile();

    void clearsBoards();
    void rebuildsPlayersForAnotherSoundDevice();
    void showsOneVideoOfSlides();
    void followsTheExtendedScreen();
};

void SharingWidgetMgrTest::findsWindowsByTheirId()
{
    Classroom classroom;
    QVERIFY(classroom.manager->isEmpty());

    Window *a = Window::open(classroom.manager, "a", "a.pdf");
    Window::open(classroom.manager, "b", "b.pdf");
    QCOMPARE(classroom.manager->getWidget("a"), a);
    // Ids are compared with their case, so "A" does not find the window "a".
    QCOMPARE(classroom.manager->getWidget("A"), nullptr);

    // The closed window must be gone from the lookup at once, without a turn of the event loop,
    // while "b" still keeps the manager from being empty.
    a->onCloseTriggered();
    QCOMPARE(classroom.manager->getWidget("a"), nullptr);
    QVERIFY(!classroom.manager->isEmpty());
}

void SharingWidgetMgrTest::placesNewWindowsInACascade()
{
    Classroom classroom;
    // Each new window lies 20 to the right and 20 below the last, and after three places the
    // cascade begins again: the fourth is back at (48, 98).
    const QList<QPoint> places = {{48, 98}, {68, 118}, {88, 138}, {48, 98}};
    for (const QPoint &place : places)
        QCOMPARE(Window::open(classroom.manager, "w", "w.pdf")->area().topLeft(), place);

    // Clearing also starts the cascade afresh. Four windows have been opened, so without that "a"
    // would take the second place and "b" the third, at x = 88. Instead "b" has the second, x =
    // 68, and the visible seats push it from y = 118 down to 224.
    classroom.manager->clearPptMgr();
    classroom.area.setSeatsVisible(true);
    Window::open(classroom.manager, "a", "a.pdf");
    QCOMPARE(Window::open(classroom.manager, "b", "b.pdf")->area().topLeft(), QPoint(68, 224));
}

void SharingWidgetMgrTest::convertsCoordinates_data()
{
    QTest::addColumn<QRect>("classroomRect");
    QTest::addColumn<bool>("seats");
    QTest::addColumn<QRect>("local");
    QTest::addColumn<QRect>("reference");

    // A width of 640 is half of the reference width 1280, so 200 x 150 here stands for 400 x 300
    // there, and x = 320 for 640. The seats matter to y alone: 300 stands for 500 without them and
    // for 600 with them.
    const QRect small(0, 100, 640, 400);
    QTest::newRow("same width") << QRect(0, 0, 1280, 720) << false << QRect(3, 5, 70, 90)
                                << QRect(3, 5, 70, 90);
    QTest::newRow("half") << small << false << QRect(320, 300, 200, 150) << QRect(640, 500, 400, 300);
    QTest::newRow("half, with seats")
        << small << true << QRect(320, 300, 200, 150) << QRect(640, 600, 400, 300);
}

void SharingWidgetMgrTest::convertsCoordinates()
{
    QFETCH(QRect, classroomRect);
    QFETCH(bool, seats);
    QFETCH(QRect, local);
    QFETCH(QRect, reference);

    Classroom classroom;
    classroom.area.setSeatsVisible(seats);
    classroom.manager->onParentSizeChanged(classroomRect);
    // Both directions are checked with the same pair, as areas are sent in reference coordinates
    // and shown in real ones. If they did not undo each other, a window would shift with each
    // exchange.
    QCOMPARE(classroom.manager->to1280(local), reference);
    QCOMPARE(classroom.manager->toReal(reference), local);
}

void SharingWidgetMgrTest::movesWindowsWithTheClassroom()
{
    Classroom classroom;
    Window *window = Window::open(classroom.manager, "a", "a.pdf", QRect(200, 200, 400, 300));
    const int widthBefore = window->width();
    QSignalSpy scaled(classroom.manager, &SharingWidgetMgr::scaleRatioChanged);

    classroom.area.resize(640, 450);
    // The resize may be reported more than once, and later, so the test waits until the last
    // reported ratio is 640 / 1280 = 0.5.
    QTRY_VERIFY(!scaled.isEmpty() && scaled.last().first().toDouble() == 0.5);
    QVERIFY(window->width() < widthBefore);
    // area() speaks of the 1280 reference and must stay what it was, though the widget on screen
    // has become narrower. Otherwise a member with a small client would move the window for the
    // others.
    QCOMPARE(window->area(), QRect(200, 200, 400, 300));
}

// --- Messages

void SharingWidgetMgrTest::opensAndUpdatesWhatOthersShare()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;

    // Under Footpath alone no window opens. Only a status that comes as Palette does that.
    manager->sharingInformSlot("strokes", 9, "a", MOLE::Footpath);
    QVERIFY(manager->isEmpty());

    manager->sharingInformSlot(statusOf("a", 3, {100, 100, 400, 300}), 9, "a", MOLE::Palette, 2);
    auto *window = qobject_cast<Window *>(manager->getSharingWidget("a"));
    QVERIFY(window);
    QVERIFY(window->isVisible());
    QCOMPARE(window->parentWidget(), &classroom.area);
    QCOMPARE(window->getCreateClientID(), uchar(2));
    QCOMPARE(window->area(), QRect(100, 100, 400, 300));
    QCOMPARE(window->zIndex(), 3u);

    // A second status for an id that is already open changes the existing window, here to page 2.
    // The same pointer must come back, not a new window.
    manager->sharingInformSlot(
        statusOf("a", 3, {100, 100, 400, 300}, Window::Type, 2), 9, "a", MOLE::Palette, 2);
    QCOMPARE(manager->getSharingWidget("a"), window);
    QCOMPARE(window->page(), 2);

    // Empty data means that the window was closed, but again only under Palette. Under Footpath it
    // leaves the window alone.
    manager->sharingInformSlot({}, 9, "a", MOLE::Footpath);
    QVERIFY(!manager->isEmpty());
    manager->sharingInformSlot({}, 9, "a", MOLE::Palette);
    QVERIFY(manager->isEmpty());
    manager->sharingInformSlot({}, 9, "a", MOLE::Palette); // the other member's close crossed ours
}

void SharingWidgetMgrTest::ignoresWhatIsNoWindow_data()
{
    QTest::addColumn<QByteArray>("status");

    const QByteArray good = statusOf("a", 1, {0, 0, 400, 300});
    // The cuts fall at borders of the format: 4 bytes are just the type, 32 end right before the
    // id, and 33 hold its one letter but nothing after it. The longer ones reach into what follows
    // the id.
    for (const int length : {1, 4, 32, 33, 34, 40, 47})
        QTest::addRow("first %d bytes", length) << good.left(length);
    // The id "a" lies at byte 32, so byte 33 is what ends it. That byte and then the zero bytes
    // everywhere become "x", so that a reader looking for the end of the text finds none. The copy
    // is needed because replace() changes the array it is called on.
    QTest::newRow("no end of the id") << QByteArray(good).replace(33, 1, "x").replace('\0', 'x');
    // These numbers belong to no window that may be opened from a message here, though the rest of
    // the status is whole.
    for (const int type : {0, -1, 9, 13, 21, 30, 999})
        QTest::addRow("type %d", type) << statusOf("a", 1, {0, 0, 400, 300}, type);
    // The id inside the status has to be the id the message came under, which is "a" in the test.
    QTest::newRow("another id") << statusOf("b", 1, {0, 0, 400, 300});
}

void SharingWidgetMgrTest::ignoresWhatIsNoWindow()
{
    QFETCH(QByteArray, status);

    Classroom classroom;
    classroom.manager->sharingInformSlot(status, 9, "a", MOLE::Palette);
    // An empty id is refused as well, even when the message and the status agree on it.
    classroom.manager->sharingInformSlot(statusOf({}, 1, {0, 0, 400, 300}), 9, {}, MOLE::Palette);
    QVERIFY(classroom.manager->isEmpty());

    const QRect area(100, 100, 400, 300);
    classroom.manager->sharingInformSlot(statusOf("a", 1, area), 9, "a", MOLE::Palette);
    QVERIFY(classroom.manager->getSharingWidget("a"));

    // Now that the window is open, bad bytes must not be applied in part. The statuses of the rows
    // carry an area at (0, 0), so a half-read one would show as a moved window.
    classroom.manager->sharingInformSlot(status.left(40), 9, "a", MOLE::Palette);
    QCOMPARE(classroom.manager->getSharingWidget("a")->area(), area);
}

void SharingWidgetMgrTest::windowsFromOthersStayInReach_data()
{
    QTest::addColumn<QRect>("area");
    // Too far right, left, down and up, and at last one that is larger than the classroom on both
    // axes and covers it on all sides.
    for (const QRect &area : {QRect(9000, 100, 400, 300), QRect(-9000, 100, 400, 300),
             QRect(100, 9000, 400, 300), QRect(100, -9000, 400, 300), QRect(-5000, -5000, 10000, 10000)})
        QTest::addRow("%d %d %d", area.x(), area.y(), area.width()) << area;
}

void SharingWidgetMgrTest::windowsFromOthersStayInReach()
{
    QFETCH(QRect, area);

    Classroom classroom;
    const QRect room = classroom.area.boundingRect();
    classroom.manager->sharingInformSlot(statusOf("a", 1, area), 9, "a", MOLE::Palette);
    const SharingWidget *window = classroom.manager->getSharingWidget("a");
    // The widget is larger than its visible frame by the shadow around it. Without taking that
    // off, a strip of mere shadow could pass for a window one can reach.
    const QRect frame = window->geometry().marginsRemoved(window->shadowMargin());
    const QRect seen = frame & room;
    QVERIFY(seen.width() >= 10 && seen.height() >= 10);
    QVERIFY(frame.top() >= room.top()); // that is where a hand takes it
    QVERIFY(frame.width() <= room.width() && frame.height() <= room.height());
    // The correction is for this screen alone. A window sent to x = 9000 is shown within reach
    // here but still reports 9000, so its next status does not move it for the others.
    QCOMPARE(window->area(), area); // as all others have it

    // Who opens its file again wants to see it.
    classroom.manager->createPdfWidget(FileKey(), "a", "a.pdf", QString());
    QCOMPARE(classroom.manager->getSharingWidget("a"), window);
    QVERIFY(room.contains(window->geometry().marginsRemoved(window->shadowMargin())));
}

void SharingWidgetMgrTest::othersOpenOnlySoManyWindows()
{
    Classroom classroom;
    for (int i = 0; i < 150; ++i) {
        const QString id = QString::number(i);
        classroom.manager->sharingInformSlot(statusOf(id, 1, {0, 0, 400, 300}), 9, id, MOLE::Palette);
    }
    // Ids count from 0, so "60" is the 61st window and must still open, while the 150th must not.
    // The limit lies somewhere between, and the newest windows are the ones refused.
    QVERIFY(classroom.manager->getSharingWidget("60"));
    QVERIFY(!classroom.manager->getSharingWidget("149"));
}

void SharingWidgetMgrTest::keepsHomeworkOutOfTwoRooms()
{
    ClassroomSession session = Classroom::localSession();
    session.side = ClassroomSession::MasterRoom;
    Classroom classroom(QSize(1280, 900), session);
    int refusals = 0;
    QTimer answer;
    // The refusals come as modal boxes, which run an event loop of their own. The timer fires in
    // that loop too, counts the box and closes it, so that the call that opened it can return.
    connect(&answer, &QTimer::timeout, [&refusals] {
        if (QWidget *box = QApplication::activeModalWidget()) {
            ++refusals;
            box->close();
        }
    });
    answer.start(0);
    classroom.manager->openHomeworkShare(QString(), false, {});
    classroom.manager->openTestResourceShare(TestPaper, QStringLiteral(R"({"link": "/"})"));
    // One box for each of the two calls, and no window from either.
    QCOMPARE(refusals, 2);
    QVERIFY(stacking(classroom.area).isEmpty());
}

void SharingWidgetMgrTest::keepsExtensionStatusForLater()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    const auto open = [manager](const QString &id) {
        manager->sharingInformSlot(statusOf(id, 1, {0, 0, 400, 300}), 9, id, MOLE::Palette);
        return manager->getSharingWidget(id);
    };

    // The extension status comes before the window it speaks of. The manager has to keep it and
    // apply it as the window opens, which then starts out minimised.
    manager->sharingExtensionInformSlot(extensionOf("a", true), 9, "a", MOLE::Palette);
    QVERIFY(open("a")->getMinimum());

    manager->sharingExtensionInformSlot(extensionOf("b", true), 9, "b", MOLE::Palette);
    // An empty extension status takes back the one that was kept, so "b" opens as usual.
    manager->sharingExtensionInformSlot({}, 9, "b", MOLE::Palette);
    QVERIFY(!open("b")->getMinimum());
}

void SharingWidgetMgrTest::appliesTheStateOfAllWindows()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    Window::open(manager, "a", "a.pdf");
    QSignalSpy finished(manager, &SharingWidgetMgr::receiveWidgetsGlobalInfoFinish);

    // One byte of 1 under the global id switches full screen on, and zeros switch it off, whether
    // one byte comes or two. The end of the first exchange is reported once, though two messages
    // have come.
    manager->sharingInformSlot(QByteArray(1, '\1'), 9, MOLE::GlobalDataId, MOLE::AntMove);
    QVERIFY(manager->getFullScreen());
    QVERIFY(manager->isVisible());
    manager->sharingInformSlot(QByteArray(2, '\0'), 9, MOLE::GlobalDataId, MOLE::Palette);
    QVERIFY(!manager->getFullScreen());
    QCOMPARE(finished.count(), 1);

    // Empty global data resets the state: the first global information counts as not received yet.
    manager->sharingInformSlot({}, 9, MOLE::GlobalDataId, MOLE::Palette);
    QVERIFY(!manager->isFirstGlobalInfoFinish());
}

// --- Layout

void SharingWidgetMgrTest::stacksWindowsByTheirZIndex()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    // They arrive as 3, 7, 5 and must lie as 3, 5, 7, since the index decides and not the order of
    // arrival.
    for (const uint zIndex : {3, 7, 5})
        manager->sharingInformSlot(statusOf(QString::number(zIndex), zIndex, {0, 0, 400, 300}), 9,
            QString::number(zIndex), MOLE::Palette);
    QCOMPARE(stacking(classroom.area), QStringList({"3", "5", "7"}));

    // Whoever comes first, an equal index has the same order for all.
    manager->sharingInformSlot(statusOf("new", 5, {0, 0, 400, 300}), 9, "new", MOLE::Palette);
    QCOMPARE(stacking(classroom.area), QStringList({"3", "5", "new", "7"}));
    // Equal indexes are ordered by file id. "new" came after "5" and lies above it, but "0" comes
    // last of all and still goes below both.
    manager->sharingInformSlot(statusOf("0", 5, {0, 0, 400, 300}), 9, "0", MOLE::Palette);
    QCOMPARE(stacking(classroom.area), QStringList({"3", "0", "5", "new", "7"}));
    manager->getSharingWidget("0")->onCloseTriggered();

    QSignalSpy reordered(manager, &SharingWidgetMgr::reorderSharingWidget);
    // The window has index 3 already, so there is nothing to reorder and no signal may go out.
    manager->changeZIndexOfWidget(manager->getSharingWidget("3"), 3);
    QCOMPARE(reordered.count(), 0);
    // With index 6 the window passes the two with 5 and stops below the one with 7.
    manager->changeZIndexOfWidget(manager->getSharingWidget("3"), 6);
    QCOMPARE(stacking(classroom.area), QStringList({"5", "new", "3", "7"}));
}

void SharingWidgetMgrTest::noWindowIsOutOfReachAtTheTop()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    Window *a = Window::open(manager, "a", "a.pdf");
    // This is the largest value an unsigned 32-bit index can have, so no window could be put above
    // by adding one.
    for (const char *id : {"b", "c"})
        manager->sharingInformSlot(statusOf(id, 0xffffffff, {0, 0, 400, 300}), 9, id, MOLE::Palette);
    QCOMPARE(stacking(classroom.area), QStringList({"a", "b", "c"}));

    // What the member sends now others can read, of the windows below too.
    QSignalSpy sentByB(manager->getSharingWidget("b"), &SharingWidget::sendSharingMsg);
    // To bring "a" forward the manager numbers the windows anew from the bottom: b, c and a, with
    // 3 as the highest of three. "b" has to send its new index too, or the others would keep it at
    // the old maximum, above "a".
    emit a->activateWidget(a);
    QCOMPARE(stacking(classroom.area), QStringList({"b", "c", "a"}));
    QCOMPARE(manager->getMaxZIndex(), 3u);
    QCOMPARE(sentByB.count(), 1);
}

void SharingWidgetMgrTest::activatesAWindow()
{
    Classroom classroom;
    Window *a = Window::open(classroom.manager, "a", "a.pdf");
    Window *b = Window::open(classroom.manager, "b", "b.pdf");
    QSignalSpy sentByA(a, &SharingWidget::sendSharingMsg);
    QSignalSpy sentByB(b, &SharingWidget::sendSharingMsg);

    // "b" was opened last and is in front already, so activating it changes no index and sends
    // nothing. Activating "a" does, and "a" sends its status once.
    emit b->activateWidget(b);
    QCOMPARE(sentByB.count(), 0);
    emit a->activateWidget(a);
    QCOMPARE(sentByA.count(), 1);
    QCOMPARE(stacking(classroom.area), QStringList({"b", "a"}));
}

// To the title that peeks out from behind a window, where small classrooms have them close together.
void SharingWidgetMgrTest::shadowLetsPressesThrough()
{
    Classroom classroom;
    constexpr QRect Place(300, 200, 400, 300);
    // The upper window lies 13 to the right and 13 below, so of the lower one only a strip at the
    // top and at the left shows. The shadow of the upper window falls on that strip.
    constexpr int Step = 13;
    Window *below = Window::open(classroom.manager, "below", "a.pdf", Place);
    Window::open(classroom.manager, "above", "b.pdf", Place.translated(Step, Step));
    QVERIFY(QTest::qWaitForWindowExposed(&classroom.area)); // it may get another size with that
    const auto pressTitle = [&](int y) {
        const QRect frame = below->geometry().marginsRemoved(below->shadowMargin());
        QTest::mouseClick(
            classroom.area.windowHandle(), Qt::LeftButton, {}, {frame.center().x(), frame.top() + y});
    };
    // 11 below the lower frame's top is 2 above the upper frame, still within the border that
    // resizes it, so the order stays. One pixel higher the press belongs to the title below, and
    // that window comes forward.
    pressTitle(Step - 2); // at the frame of the upper one, which is pulled there
    QCOMPARE(stacking(classroom.area), QStringList({"below", "above"}));
    pressTitle(Step - 3);
    QCOMPARE(stacking(classroom.area), QStringList({"above", "below"}));

    // With a pen, also to the class's board.
    const auto pressed = [&] {
        // 8 to the left of the frame is inside the shadow. Without a drawing tool that place still
        // belongs to a window; with a pen it has to be the board behind, or one could not draw
        // close to a window.
        const QRect frame = below->geometry().marginsRemoved(below->shadowMargin());
        const QPoint place(frame.left() - 8, frame.center().y());
        QTest::mouseClick(classroom.area.windowHandle(), Qt::LeftButton, {}, place);
        return classroom.area.childAt(place);
    };
    QVERIFY(windowAround(pressed()));
    BoardTools::instance()->setCurrentTool(
        BoardToolPen(BoardToolType::FreeHand, 2, Qt::red, BoardToolType::Solid));
    QVERIFY(!windowAround(pressed()));
    // The current tool is held by a singleton, so it is put back before the next test.
    BoardTools::instance()->setCurrentTool(BoardToolBase());
}

void SharingWidgetMgrTest::paintsOnlyWhatIsSeen()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    const QRect area(200, 200, 400, 300);
    Window *below = Window::open(manager, "below", "below.pdf", area);
    Window *above = Window::open(manager, "above", "above.pdf", area);
    below->turnTo(1);
    above->turnTo(3);
    // Tells which page is seen by the colour at one point, as each page of the test window has its
    // own. The answer is -1 where the colour is that of no page, such as the classroom's
    // background.
    const auto pageIn = [](const QPixmap &picture, const QPoint &pos) {
        const QRgb color = picture.toImage().pixel(pos);
        for (int page = 0; page < 5; ++page) {
            if (color == Window::colorOf(page).rgb())
                return page;
        }
        return -1;
    };
    const QPoint inBoth = manager->toReal(area.center() + QPoint(100, 80)); // beside the number
    const auto seenPage = [&] { return pageIn(classroom.area.grab(), inBoth); };
    const auto moveAbove = [&](const QRect &place) {
        above->setArea(place);
        manager->moveSharingWidget(above, false);
    };

    QCOMPARE(seenPage(), 3);
    // "below" is covered completely, so repainting the whole area must not reach it. The counter
    // starts only now, as the grab before may have painted what it liked.
    const EventCounter paints(below, QEvent::Paint);
    classroom.area.repaint();
    QCOMPARE(paints.count, 0);
    // A covered window still has to give its picture when asked, so leaving out the painting must
    // not leave the capture empty or out of date.
    QCOMPARE(pageIn(below->captureContent(), QPoint(20, 60)), 1); // for the dock

    // From here the upper window is moved, lowered, minimised, hidden and closed in turn. After
    // each step the point must show the right page: a window wrongly held for covered would leave
    // an old picture there.
    moveAbove(area.translated(500, 0));
    QCOMPARE(seenPage(), 1);
    moveAbove(area.translated(5, 5));
    QCOMPARE(seenPage(), 3);
    emit below->activateWidget(below);
    QCOMPARE(seenPage(), 1);
    emit above->activateWidget(above);
    QCOMPARE(seenPage(), 3);
    above->setMinimum(true);
    QCOMPARE(seenPage(), 1);
    above->setMinimum(false);
    QCOMPARE(seenPage(), 3);

    // Full screen puts the windows into tabs and back, and hiding the area hides both of them.
    // What is known to be covered has to be worked out again after either.
    moveAbove(area);
    manager->setAllFullScreen(true);
    manager->setAllFullScreen(false);
    QCOMPARE(seenPage(), 3);
    classroom.area.hide();
    classroom.area.show();
    QCOMPARE(seenPage(), 3);
    above->onCloseTriggered();
    QCOMPARE(seenPage(), 1);
}

void SharingWidgetMgrTest::showsWindowsAsTabs()
{
    Classroom classroom;
    classroom.area.setSeatsVisible(true);
    SharingWidgetMgr *manager = classroom.manager;
    Window *b = Window::open(manager, "b", "b.pdf");
    Window::open(manager, "a", "1&A.pdf"); // the first by its name
    Window::open(manager, "c", "c.pdf");
    emit b->activateWidget(b);
    manager->getSharingWidget("c")->setMinimum(true);

    manager->setAllFullScreen(true);
    // Three windows are open, but "c" is minimised and gets no tab. "b" was activated last and is
    // the current one.
    QCOMPARE(manager->count(), 2);
    QCOMPARE(manager->currentWidget(), b);
    QVERIFY(b->isVisible());
    QCOMPARE(manager->geometry(), classroom.area.boundingRect());
    QVERIFY(manager->findChild<QTabBar *>()->isVisible());
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    // An ampersand in a tab's text would make Alt+A its shortcut and bring "a" forward, so the
    // name has to be escaped before it becomes a tab text.
    QTest::keyClick(manager, Qt::Key_A, Qt::AltModifier); // the name marks no shortcut
    QCOMPARE(manager->currentWidget(), b);

    // A window opened during full screen gets its tab and comes to the front.
    Window *late = Window::open(manager, "d", "d.pdf");
    QCOMPARE(manager->currentWidget(), late);

    // The other tab comes forward for all members.
    QSignalSpy sent(manager->getSharingWidget("a"), &SharingWidget::sendSharingMsg);
    // Tab 0 is "a", whose file name 1&A.pdf sorts first, though the window was opened second. The
    // click must also send its status, so that the others see the same tab.
    emit manager->tabBarClicked(0);
    QCOMPARE(manager->currentWidget(), manager->getSharingWidget("a"));
    QCOMPARE(sent.count(), 1);
    // The tabs stand as a, b, d, so Ctrl+Tab goes from "a" to "b", and with Shift back again. A
    // change by key raises the z-index as a click does.
    QTest::keyClick(manager, Qt::Key_Tab, Qt::ControlModifier);
    QCOMPARE(manager->currentWidget(), b);
    QCOMPARE(b->zIndex(), manager->getMaxZIndex());
    QTest::keyClick(manager, Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier);
    QCOMPARE(manager->currentWidget(), manager->getSharingWidget("a"));
    QTest::keyClick(manager, Qt::Key_Tab, Qt::ControlModifier);

    manager->setAllFullScreen(false);
    QVERIFY(!manager->isVisible());
    // The order on leaving follows the last activations. "d" was in front when it opened, then a,
    // b, a and b took turns, which leaves d, a, b. "c" is minimised and not seen.
    QCOMPARE(stacking(classroom.area), QStringList({"d", "a", "b"}));
}

// Also where the bar scrolls: a tab that is cut off moves under the press, and a scroll button at its end
// lets the press through.
void SharingWidgetMgrTest::pressedTabsComeForwardForAll()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    for (const QString id : {"a", "b", "c", "d", "e", "f", "g", "h"})
        Window::open(manager, id, id + ".pdf");
    manager->setAllFullScreen(true);

    QTabBar *bar = manager->tabBar();
    manager->getSharingWidget("a")->setFilename("Week 5/6.pdf");
    manager->updateTabWidgetText(manager->getSharingWidget("a"));
    // Renamed, "a" goes from the first of eight tabs to the last: "Week" sorts behind "h",
    // although a capital letter has the smaller code. The extension is dropped from the text.
    QCOMPARE(bar->tabText(7), QString("Week 5/6")); // by its new name
    QVERIFY(bar->sizeHint().height() > bar->height());
    // Goes down the bar in steps of 7 pixels, so that whole tabs, cut ones and scroll buttons are
    // all likely to be hit.
    for (int y = 2; y < bar->height(); y += 7) {
        const QPoint place(bar->width() / 2, y);
        // What should happen is worked out before the press, because the bar may scroll under it.
        // A child widget at that place is a scroll button and must leave the current tab;
        // otherwise the tab there has to become the current one.
        const QWidget *pressed
            = bar->childAt(place) ? manager->currentWidget() : manager->widget(bar->tabAt(place));
        QTest::mouseClick(
            classroom.area.windowHandle(), Qt::LeftButton, {}, bar->mapTo(&classroom.area, place));
        QCOMPARE(manager->currentWidget(), pressed);
        QVERIFY(manager->isTopmost(qobject_cast<SharingWidget *>(manager->currentWidget())));
    }
}

void SharingWidgetMgrTest::minimisesInFullScreen()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    Window *a = Window::open(manager, "a", "a.pdf");
    Window *b = Window::open(manager, "b", "b.pdf");
    manager->setAllFullScreen(true);

    b->setMinimum(true);
    QCOMPARE(manager->currentWidget(), a);
    QVERIFY(a->isVisible());
    // With the last window minimised there is nothing to show and the tabs hide, yet full screen
    // stays on. That is why restoring "b" brings the tabs back and not a single window.
    a->setMinimum(true);
    QVERIFY(!manager->isVisible());
    b->setMinimum(false);
    QVERIFY(manager->isVisible());
    QCOMPARE(manager->currentWidget(), b);

    // "a" is still minimised, so closing "b" again leaves nothing to show. Only when "a" closes as
    // well, and no window is left, does full screen itself end.
    b->onCloseTriggered();
    QVERIFY(!manager->isVisible());
    a->setMinimum(false);
    QVERIFY(a->isVisible());
    a->onCloseTriggered();
    QVERIFY(!manager->getFullScreen());

    manager->setAllFullScreen(true);
    // Clearing must end full screen even when it was switched on with no window open.
    manager->clearPptMgr();
    QVERIFY(!manager->getFullScreen());
}

// With many windows open, going through all of them would take longer than opening one.
void SharingWidgetMgrTest::leavesTheStyleOfOthersInFullScreen()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    manager->setIsElectronicMode(true);
    Window *a = Window::open(manager, "a", "a.pdf");
    Window::open(manager, "b", "b.pdf");
    manager->setAllFullScreen(true);

    // Counts from here, since going full screen may restyle "a" itself. Opening, minimising,
    // restoring and closing "c" must then not touch it.
    const EventCounter styles(a, QEvent::StyleChange);
    Window *c = Window::open(manager, "c", "c.pdf");
    c->setMinimum(true);
    c->setMinimum(false);
    c->onCloseTriggered();
    QCOMPARE(styles.count, 0);
    manager->setIsElectronicMode(false);
}

// He works in a window of his own, and could not leave a full screen in which others show theirs.
void SharingWidgetMgrTest::fullScreenIsForWhoMayOperateAll()
{
    // Builds a class for the given role, opens one private window of the given type, asks that
    // window for full screen and tells whether the whole class went along. The window has its
    // rights in either case, so a different answer for the same type comes from the role.
    const auto switchesClass = [](ClassroomSession::Role role, SharingWidget::WidgetType type) {
        ClassroomSession session = Classroom::localSession();
        session.role = role;
        Classroom classroom(QSize(1280, 900), session);
        Window *window = Window::open(classroom.manager, "a", "a.pdf", {}, type);
        window->keepPrivate();
        window->setAuthority(true);
        window->onFullScreenTriggered();
        return classroom.manager->getFullScreen();
    };
    for (const auto type : {SharingWidget::Pdf, SharingWidget::Audio, SharingWidget::HomeworkImageEditor,
             SharingWidget::StudyRoom}) {
        QVERIFY2(switchesClass(ClassroomSession::Teacher, type), qPrintable(QString::number(type)));
        QVERIFY2(!switchesClass(ClassroomSession::Student, type), qPrintable(QString::number(type)));
    }
    // For this type not even the teacher's window takes the class along.
    QVERIFY(!switchesClass(ClassroomSession::Teacher, SharingWidget::ExamImageEditor));
}

// --- What the client asks for

void SharingWidgetMgrTest::storesAndRestoresALessonPackage()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    manager->sharingInformSlot(statusOf("a", 4, {10, 20, 300, 200}, Window::Type, 3), 9, "a", MOLE::Palette);
    Window::open(manager, "b", "b.pdf", QRect(500, 100, 400, 300))->setMinimum(true);

    const QList<PkgItemInfo> package = manager->getAllPkgInfo();
    // Four items stand for the two windows, and a last one belongs to none of them. That one
    // remains when no window is open, so the package is never empty.
    QCOMPARE(package.size(), 5);
    QCOMPARE(package.last().value, QString("0"));
    manager->clearPptMgr();
    QCOMPARE(manager->getAllPkgInfo().size(), 1);

    // Items of kind 2 open a window from its status, and those of kind 4 give back what is stored
    // beside it, such as being minimised.
    for (const PkgItemInfo &item : package) {
        if (item.kind == 2)
            manager->openPkgFileByMole(item.fileId, item.data);
        else if (item.kind == 4)
            manager->restorePkgExternalData(item.fileId, item.data);
    }
    QTRY_VERIFY(manager->getSharingWidget("b") && manager->getSharingWidget("b")->getMinimum());
    auto *restored = qobject_cast<Window *>(manager->getSharingWidget("a"));
    QVERIFY(restored);
    QCOMPARE(restored->area(), QRect(10, 20, 300, 200));
    QCOMPARE(restored->page(), 3);
    // The window had come from another member, but whoever opens the package is now the one who
    // opened it. Area, page and the order of the two windows are as before.
    QVERIFY(restored->isMyOpen());
    QVERIFY(restored->zIndex() < manager->getSharingWidget("b")->zIndex());

    // The question also takes the id off the list, so the second time the answer is no.
    QVERIFY(manager->isOpenByPrePkgAndRemove("a"));
    QVERIFY(!manager->isOpenByPrePkgAndRemove("a"));
    // Bytes that are no status must simply be passed over; the test only needs the call to return.
    manager->openPkgFileByMole("broken", "no status");
}

void SharingWidgetMgrTest::countsOnTheRestoreButton()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    RestoreButton *button = classroom.host->restoreButton();
    QVERIFY(!button->isButtonVisible());

    Window *a = Window::open(manager, "a", "a.pdf");
    QVERIFY(button->isButtonVisible());
    QCOMPARE(button->coursewareCount(), 1);
    // The button keeps 8 from the left edge and 38 from the bottom, measured from the real height
    // of the area.
    QCOMPARE(button->pos(), QPoint(8, classroom.area.height() - button->height() - 38));
    // With a single window the button needs no list: one press minimises it and the next brings it
    // back.
    button->click();
    QVERIFY(a->getMinimum());
    button->click();
    QVERIFY(!a->getMinimum());

    Window::open(manager, "b", "b.pdf");
    // With two windows the press opens a list to choose from, and it closes by itself once a
    // single window is left.
    button->click();
    auto *list = classroom.area.findChild<QAbstractItemView *>("listView");
    QVERIFY(list && list->isVisible());
    QCOMPARE(list->model()->rowCount(), 2);
    a->onCloseTriggered();
    QTRY_VERIFY(!list->isVisible());

    // An id without a window is ignored.
    manager->clickCoursewareBtn("nobody");
    manager->triggeredOnShow("b", false);
    QVERIFY(manager->getSharingWidget("b")->getMinimum());
    manager->clickCoursewareBtn("b");
    QVERIFY(!manager->getSharingWidget("b")->getMinimum());
}

void SharingWidgetMgrTest::turnsPagesForAssistantAndPen()
{
    Classroom classroom;
    Window *document = Window::open(classroom.manager, "a", "a.pdf");

    bool ok = false;
    QString message;
    // The slot answers through ok and message, which are passed by reference, so both are filled
    // as soon as the emit returns. The message is emptied first, so that an old one does not count
    // as an answer.
    const auto turn = [&](CourseWareOP op, int page = 0) {
        message.clear();
        emit AISignals::instance().controlCoursewareTurnPage(op, CourseWareType::Pdf, page, ok, message);
        return document->page();
    };
    // The assistant counts pages from 1 and page() counts from 0, so page 3 is 2 here and the last
    // of five is 4. Asked for page 7, the window stays at the last one, and the message names the
    // 5 pages there are.
    QCOMPARE(turn(CourseWareOP::TurnToPage, 3), 2);
    QCOMPARE(turn(CourseWareOP::LastPage), 4);
    QCOMPARE(turn(CourseWareOP::TurnToPage, 7), 4);
    QVERIFY(ok && message.contains("5"));
    turn(CourseWareOP::NextPage);
    // Going to the next page is passed to the window as a request, since only the window knows
    // what "next" is. A jump sets the page directly.
    QCOMPARE(document->requests, QStringList({"down"}));
    // Without a count of pages a jump has no target, so each kind of jump fails with a message and
    // leaves the page alone.
    document->hasPages = false;
    for (const CourseWareOP op :
        {CourseWareOP::TurnToPage, CourseWareOP::FirstPage, CourseWareOP::LastPage}) {
        QCOMPARE(turn(op, 1), 4);
        QVERIFY(!ok && !message.isEmpty());
    }
    document->hasPages = true;

    // Nobody sees a minimised window, so the assistant may not turn its pages.
    document->setMinimum(true);
    turn(CourseWareOP::FirstPage);
    QVERIFY(!ok && !message.isEmpty());
    document->setMinimum(false);

    SkizzePenTracker *pen = SkizzePenTracker::instance();
    // A page below the first leaves the window where it is, but still counts as done.
    emit pen->coursewareTurnToPage(document, -1, ok, message);
    QVERIFY(ok);
    QCOMPARE(document->page(), 4);
    document->requests.clear();
    // Going back by 2 becomes two single requests. The step after it adds nothing for this
    // document, so the list reads up, up, PgDown.
    emit pen->coursewareTurnToPrevPage(document, 2, ok, message);
    emit pen->coursewareTurnToNextStep(document, ok, message); // only slides have steps
    QTest::keyClick(classroom.area.windowHandle(), Qt::Key_PageDown);
    QCOMPARE(document->requests, QStringList({"up", "up", "PgDown"}));

    // Keys turn the pages of what lies before the user.
    QWidget fileOutsideTheClass, extendedScreen;
    FileKey shownThere;
    shownThere.isExpansionScreen = true;
    auto *extended = new Window(shownThere, &extendedScreen);
    classroom.manager->setCurrentSharingWidgets(extended);
    // In the classroom PageDown closes such a film, as keysTurnWhatOneLooksAt shows. That it is
    // still open at the end proves that the keys pressed elsewhere did not get here.
    const QString film = "ppt_video_id1"; // of the slides in the classroom
    classroom.manager->createVideoWidget(
        FileKey(), film, "v.mp4", "v.mp4", QSize(), QString(), QString(), true);
    for (QWidget *other : {&fileOutsideTheClass, &extendedScreen}) {
        other->show();
        // One key goes to a window that has nothing to do with the class and turns nothing. The
        // other goes to the extended screen and reaches its own window alone, so the document
        // keeps its three requests.
        QTest::keyClick(other->windowHandle(), Qt::Key_PageDown);
    }
    QCOMPARE(document->requests.size(), 3);
    QCOMPARE(extended->requests, QStringList({"PgDown"}));
    QVERIFY(classroom.manager->getSharingWidget(film));
}

// While another member switches full screen, and closes what he writes in.
void SharingWidgetMgrTest::whoWritesGoesOnWriting()
{
    Classroom classroom;
    Window *deck = Window::open(classroom.manager, "deck", "a.pptx");
    auto *text = new QLineEdit(Window::open(classroom.manager, "text", "a.txt"));
    text->show();
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    text->setFocus();
    QWindow *keyboard = classroom.area.windowHandle();
    const auto write = [keyboard](const char *words) {
        for (const char *letter = words; *letter; ++letter)
            QTest::keyClick(keyboard, *letter);
    };

    write("on");
    // Full screen moves the text's window to another parent and back, and a widget loses the focus
    // on the way. Each time it has to return before the next letter, or "one two" would have gaps.
    classroom.manager->sharingInformSlot(QByteArray(1, '\1'), 9, MOLE::GlobalDataId, MOLE::Palette);
    write("e t");
    classroom.manager->sharingInformSlot(QByteArray(2, '\0'), 9, MOLE::GlobalDataId, MOLE::Palette);
    write("wo");
    QCOMPARE(text->text(), QString("one two"));

    // The window is closed by somebody else in the middle of a sentence. The next words must be
    // lost rather than reach the deck, where a blank would turn a page.
    classroom.manager->sharingInformSlot({}, 9, "text", MOLE::Palette);
    write(" three ");
    // After a pause of more than a second, keys are meant for the deck again: Right and Space
    // turn, while Shift and Backspace do nothing. The letters of "Four" count as writing again, so
    // the blank after them turns nothing.
    QTest::qWait(1100); // a pause to think
    for (const Qt::Key key : {Qt::Key_Right, Qt::Key_Space, Qt::Key_Shift, Qt::Key_Backspace})
        QTest::keyClick(keyboard, key);
    write("Four ");
    QCOMPARE(deck->requests, QStringList({"Right", "Space"}));
    deck->requests.clear();
    // A press on the deck says plainly where the keys should go, so the blank right after it
    // counts without a pause.
    QTest::mouseClick(keyboard, Qt::LeftButton, {}, deck->mapTo(&classroom.area, deck->rect().center()));
    write(" ");
    QCOMPARE(deck->requests, QStringList({"Space"}));

    // Also before his first letter.
    text = new QLineEdit(Window::open(classroom.manager, "next", "b.txt"));
    text->show();
    QTest::mouseClick(keyboard, Qt::LeftButton, {}, text->mapTo(&classroom.area, text->rect().center()));
    // A press into the text is enough to count as writing. The blank after the window has gone is
    // lost, and the list still holds only the "Space" from before.
    classroom.manager->sharingInformSlot({}, 9, "next", MOLE::Palette);
    write(" ");
    QCOMPARE(deck->requests, QStringList({"Space"}));

    // Nor do the words go on here of whose window beside the class has gone, unless he has closed it.
    text = new QLineEdit(Window::open(classroom.manager, "last", "c.txt"));
    text->show();
    for (const bool isHisWish : {false, true}) {
        auto beside = std::make_unique<QLineEdit>();
        beside->show();
        beside->activateWindow();
        beside->setFocus();
        QVERIFY(QTest::qWaitForWindowActive(beside.get()));
        QTest::keyClick(beside->windowHandle(), 'a');
        QCOMPARE(beside->text(), QString("a"));
        // A close event sent to the native window is the user's own wish, while beside->close() is
        // the program's. After the program has closed it, the "b" is lost; after the user has, it
        // is typed into the text here.
        QCloseEvent close; // as the desktop sends it
        isHisWish ? QCoreApplication::sendEvent(beside->windowHandle(), &close) : beside->close();
        beside.reset();
        classroom.area.activateWindow();
        QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
        text->setFocus();
        write("b");
        QCOMPARE(text->text(), QString(isHisWish ? "b" : ""));
    }
}

// Else it would keep those that turn the pages, too. It is the only place to write in its window.
void SharingWidgetMgrTest::textThatGoesLeavesTheKeys()
{
    Classroom classroom;
    Window *deck = Window::open(classroom.manager, "deck", "a.pptx");
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    SkizzePenTracker::instance()->endWriting(); // of the test before
    // A text can stop taking keys by being hidden or by being disabled. In both cases PageDown
    // must reach the deck right away.
    for (const bool isHidden : {true, false}) {
        auto *text = new QLineEdit(deck);
        text->show();
        text->setFocus();
        QVERIFY(text->hasFocus());
        isHidden ? text->hide() : text->setEnabled(false);
        QTest::keyClick(classroom.area.windowHandle(), Qt::Key_PageDown);
        QCOMPARE(deck->requests, QStringList({"PgDown"}));
        deck->requests.clear();
    }
}

static void openText(SharingWidgetMgr *manager, const QString &id)
{
    Window *window = Window::open(manager, id, "text.txt", {100, 100, 400, 300});
    auto *text = new QLineEdit(window);
    // The name tells the tests which text a letter has reached. With the two proxies below, a
    // window or a board that is given the focus hands it on to the text.
    text->setObjectName(id);
    text->show();
    window->setFocusProxy(text);
    window->getWhiteBoard()->setFocusProxy(text);
}

// Three files lie over each other, "c" in front.
void SharingWidgetMgrTest::windowInFrontHasTheKeys_data()
{
    using Act = std::function<void(SharingWidgetMgr *)>;
    QTest::addColumn<Act>("act");
    QTest::addColumn<QString>("typedOn"); // in "c", as it happens: its text, or what takes no letters
    QTest::addColumn<QString>("expected"); // the window that has the keys; empty: the next letter is lost

    // The button is looked up when the row is run, not when it is made, as there is no classroom
    // yet while the rows are collected. The press goes through the native window, like one by
    // hand.
    const auto press = [](const char *fileId, const char *button) {
        return [=](SharingWidgetMgr *manager) {
            const QToolButton *one = titleButton(manager->getSharingWidget(fileId), button);
            QTest::mouseClick(one->window()->windowHandle(), Qt::LeftButton, {},
                one->mapTo(one->window(), one->rect().center()));
        };
    };
    // Joins two actions with a short turn of the event loop between them, so that the second meets
    // the result of the first.
    const auto after = [](const Act &first, const Act &second) {
        return [=](SharingWidgetMgr *manager) {
            first(manager);
            QTest::qWait(1);
            second(manager);
        };
    };
    const Act fillsScreen = press("c", "fullscreen");
    const auto own = [](const char *name, const Act &act, const char *expected) {
        QTest::newRow(name) << act << "" << expected;
    };
    own("closed", press("c", "close"), "b");
    own("minimised", press("c", "minimize"), "b");
    own("full screen", fillsScreen, "c");
    own("full screen left", after(fillsScreen, fillsScreen), "c");
    own("closed in full screen", after(fillsScreen, press("c", "close")), "b");
    own("minimised in full screen", after(fillsScreen, press("c", "minimize")), "b");
    const Act pressesTab = [](SharingWidgetMgr *manager) {
        QTabBar *bar = manager->tabBar();
        QTest::mouseClick(bar->window()->windowHandle(), Qt::LeftButton, {},
            bar->mapTo(bar->window(), bar->tabRect(0).center()));
    };
    own("tab", after(fillsScreen, pressesTab), "a");
    // The pen's button works both ways: the first press minimises the windows and the second
    // brings them back.
    const Act toggleAll = [](SharingWidgetMgr *) {
        SkizzePenTracker::instance()->pressPenButton(SkizzePenTracker::MinRestore, false);
    };
    own("all shown again", after(toggleAll, toggleAll), "c");
    own(
        "chosen from the dock", [](SharingWidgetMgr *manager) { manager->clickCoursewareBtn("a"); }, "a");
    own("back from the dock",
        after(press("c", "minimize"), [](SharingWidgetMgr *manager) { manager->clickCoursewareBtn("c"); }),
        "c");

    // Pressed on the close button but released at (1, 1), far from it, which makes no click. The
    // window stays, and so does the place where one writes.
    const Act changesHisMind = [](SharingWidgetMgr *manager) {
        const QToolButton *close = titleButton(manager->getSharingWidget("c"), "close");
        QWindow *client = close->window()->windowHandle();
        QTest::mousePress(client, Qt::LeftButton, {}, close->mapTo(close->window(), close->rect().center()));
        QTest::mouseRelease(client, Qt::LeftButton, {}, QPoint(1, 1));
    };
    QTest::newRow("pressed × by mistake, as one writes") << changesHisMind << "text"
                                                         << "c";

    // Makes two rows of one action by another member: one for a user who is idle, and one for a
    // user who has just typed in "c". The idle one gets the window now in front; the writer keeps
    // his text, or loses the letter if the text is no longer to be seen.
    const auto others = [](const char *name, const Act &act, const char *expected, const char *ifWriting) {
        QTest::newRow(qPrintable(QString("others: ") + name)) << act << "" << expected;
        QTest::newRow(qPrintable(QString("others, as one writes: ") + name)) << act << "text" << ifWriting;
    };
    const auto tell = [](const QString &fileId, const QByteArray &status) {
        return
            [=](SharingWidgetMgr *manager) { manager->sharingInformSlot(status, 9, fileId, MOLE::Palette); };
    };
    const auto minimise = [](bool minimised) {
        return [=](SharingWidgetMgr *manager) {
            manager->sharingExtensionInformSlot(extensionOf("c", minimised), 9, "c", MOLE::Palette);
        };
    };
    // The object from followOthers() is kept in a local until the index has changed, so that the
    // change counts as one by the others and not as the user's own.
    const Act raisesA = [](SharingWidgetMgr *manager) {
        const auto others = SkizzePenTracker::instance()->followOthers();
        manager->changeZIndexOfWidget(manager->getSharingWidget("a"), manager->getMaxZIndex() + 1);
    };
    const auto fullScreen = [&](bool on) { return tell(MOLE::GlobalDataId, QByteArray(1, char(on))); };
    own("tab of what others show", after(after(fullScreen(true), raisesA), pressesTab), "a");
    others("closed", tell("c", {}), "b", "");
    others("minimised", minimise(true), "b", "");
    others("back", after(minimise(true), minimise(false)), "c", "c");
    // Without full screen "c" can still be seen behind "a", so the writer stays in it. In full
    // screen only the current tab shows: his letters are lost while "a" is in front, and go on in
    // "c" after it.
    others("another one raised", raisesA, "a", "c");
    others("full screen", fullScreen(true), "c", "c");
    others("full screen with another one", after(fullScreen(true), raisesA), "a", "");
    others("full screen with another one, left", after(after(fullScreen(true), raisesA), fullScreen(false)),
        "a", "c");

    // Plays a break of the line: the user types one more letter, the windows are announced again
    // with the indexes 1, 2 and 3, and then the connection is reported back. "c" is in front once
    // more and must have the keys.
    const Act writesAsTheLineBreaks = [](SharingWidgetMgr *manager) {
        manager->onNetworkBreakdown();
        QTest::keyClick(manager->window()->windowHandle(), 'w');
        int zIndex = 0;
        for (const char *id : {"a", "b", "c"})
            manager->sharingInformSlot(statusOf(id, ++zIndex, QRect(0, 0, 400, 300)), 9, id, MOLE::Palette);
        emit Model::getInstance()->connectionChanged(true);
    };
    QTest::newRow("line broken, as one writes") << writesAsTheLineBreaks << "text"
                                                << "c";
    QTest::newRow("line broken, as one writes in what others have minimised")
        << Act(after(minimise(true), writesAsTheLineBreaks)) << "text"
        << "c";

    // The user is typing in a box while something happens behind it. The box is tied to the window
    // "c" and is rejected when that is destroyed, as boxes about a window are.
    const auto typesInBox = [](const char *name, const Act &closing, const char *expected) {
        const Act act = [closing](SharingWidgetMgr *manager) {
            SkizzePenTracker::instance()->endWriting(); // he has pressed what asks for a name
            QDialog box(manager->window());
            auto *field = new QLineEdit(&box);
            connect(field, &QLineEdit::returnPressed, &box, &QDialog::accept);
            connect(manager->getSharingWidget("c"), &QObject::destroyed, &box, &QDialog::reject);
            box.open();
            QTRY_VERIFY(field->hasFocus());
            QTest::keyClick(box.windowHandle(), 'w');
            // Lets the key be handled completely before the closing action runs.
            QTest::qWait(1);
            closing(manager);
            QTRY_VERIFY(!box.isVisible());
            QVERIFY(QTest::qWaitForWindowActive(manager->window()));
        };
        QTest::newRow(name) << act << "text" << expected;
    };
    typesInBox("others, as one types in a box: closed", tell("c", {}), "");
    const Act pressesReturn = [](SharingWidgetMgr *) {
        QTest::keyClick(QApplication::activeModalWidget()->windowHandle(), Qt::Key_Return);
    };
    typesInBox("box closed by Return", pressesReturn, "c");

    // These rows type on a slider, which takes no letters. Whoever types there means to write
    // somewhere, so if another member changes the front window, the next letter must not land in
    // it. A window he opens himself does get it.
    const auto typesBeside = [](const char *name, const Act &act, const char *expected) {
        QTest::newRow(name) << act << "slider" << expected;
    };
    typesBeside("others, as one types without a text: closed", tell("c", {}), "");
    typesBeside("others, as one types without a text: another one raised", raisesA, "");
    typesBeside(
        "opened, as one can't wait to type in it", [](SharingWidgetMgr *manager) { openText(manager, "d"); },
        "d");
}

void SharingWidgetMgrTest::windowInFrontHasTheKeys()
{
    QFETCH(std::function<void(SharingWidgetMgr *)>, act);
    QFETCH(QString, typedOn);
    QFETCH(QString, expected);
    Classroom classroom;
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    for (const char *id : {"a", "b", "c"})
        openText(classroom.manager, id);
    QWindow *keyboard = classroom.area.windowHandle();
    SkizzePenTracker::instance()->endWriting(); // of the row before
    QWidget *window = classroom.manager->getSharingWidget("c");
    // Gives "c" a second place for the focus besides its text. In the idle rows it holds the
    // focus, so that a move to another window shows.
    auto *control = new QSlider(window);
    control->show();
    (typedOn == "text" ? window : control)->setFocus();
    // One letter beforehand makes the user someone who is writing; without it he counts as idle.
    if (!typedOn.isEmpty())
        QTest::keyClick(keyboard, 'w');

    act(classroom.manager);
    QTest::qWait(1);
    const auto write = [&] { // a letter, and where it goes
        QTest::keyClick(keyboard, 'x');
        QString written;
        // Looks through the texts of the whole classroom and joins the names of those that hold an
        // "x", so a letter that arrived twice would show as two names. An empty result means that
        // it was lost.
        for (const QLineEdit *text : classroom.area.findChildren<QLineEdit *>()) {
            if (text->text().contains('x'))
                written += text->objectName();
        }
        return written;
    };
    // Taken before a letter is typed, as the press below has to go to where the focus was after
    // the action.
    const QWidget *focused = QApplication::focusWidget();
    if (!typedOn.isEmpty()) {
        QCOMPARE(write(), expected);
        if (!expected.isEmpty())
            return;
        // He may look at his keys, until he presses there.
        QTest::mouseClick(
            keyboard, Qt::LeftButton, {}, focused->mapTo(&classroom.area, focused->rect().center()));
        QCOMPARE(write(), focused->objectName());
        return;
    }
    const SharingWidget *owner = windowAround(focused);
    QCOMPARE(owner ? owner->fileId() : QString(), expected);
    if (expected != "c") // there the slider has them
        QCOMPARE(write(), expected);
}

// Its user has asked for it: what he types next is meant for it.
void SharingWidgetMgrTest::newPageTakesTheKeysFromAText()
{
    Classroom classroom;
    openText(classroom.manager, "text");
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    const QWidget *text = classroom.area.findChild<QLineEdit *>("text");
    QTest::mouseClick(classroom.area.windowHandle(), Qt::LeftButton, {},
        text->mapTo(&classroom.area, text->rect().center()));
    QTest::keyClick(classroom.area.windowHandle(), 'w');

    // A press beside the windows leaves the focus in the text, so the change checked below comes
    // from the new window alone.
    QTest::mouseClick(classroom.area.windowHandle(), Qt::LeftButton, {}, {5, 5}); // a menu, say
    QCOMPARE(QApplication::focusWidget(), text);
    classroom.manager->openStudyRoomWidget();
    QTest::qWait(1);
    const SharingWidget *owner = windowAround(QApplication::focusWidget());
    QVERIFY(owner && owner->fileId() != "text");
}

void SharingWidgetMgrTest::onePressClosesTheWindowBehind()
{
    Classroom classroom;
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    const Window *behind = Window::open(classroom.manager, "a", "a.pdf", {0, 0, 300, 200});
    Window::open(classroom.manager, "b", "b.pdf", {400, 0, 300, 200});
    QTest::qWait(1);
    const QToolButton *close = titleButton(behind, "close");
    const QPoint place = close->mapTo(close->window(), close->rect().center());
    QTest::mousePress(close->window()->windowHandle(), Qt::LeftButton, {}, place);
    // The press raises the window while the button is still held. The pause lets that take effect,
    // and the release must still find the same button pressed, or closing would need a second
    // press.
    QTest::qWait(50); // a hand is that slow
    QCOMPARE(stacking(classroom.area), QStringList({"b", "a"}));
    QTest::mouseRelease(close->window()->windowHandle(), Qt::LeftButton, {}, place);
    QTRY_VERIFY(!classroom.manager->getSharingWidget("a"));
}

void SharingWidgetMgrTest::keysTurnWhatOneLooksAt_data()
{
    QTest::addColumn<int>("key");
    QTest::addColumn<bool>("closesFilm");
    // The second value tells whether the key closes a film of the slides. The arrows to the sides
    // and the page keys do, while the others leave it open.
    for (const auto &[key, closesFilm] : std::initializer_list<std::pair<Qt::Key, bool>>{{Qt::Key_Left, true},
             {Qt::Key_Right, true}, {Qt::Key_PageUp, true}, {Qt::Key_PageDown, true}, {Qt::Key_Up, false},
             {Qt::Key_Down, false}, {Qt::Key_Home, false}, {Qt::Key_End, false}, {Qt::Key_Space, false}})
        QTest::newRow(qPrintable(QKeySequence(key).toString())) << int(key) << closesFilm;
}

void SharingWidgetMgrTest::keysTurnWhatOneLooksAt()
{
    QFETCH(int, key);
    Classroom classroom;
    Window *deck = Window::open(classroom.manager, "deck", "a.pptx");
    QLineEdit text(&classroom.area);
    QListWidget list(&classroom.area);
    list.addItems({"1", "2", "3"});
    // The middle row is chosen so that the list itself has somewhere to go with Up, Down, Home and
    // End.
    list.setCurrentRow(1);
    text.show();
    list.show();
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    // Empties the requests after the focus has moved, so that the answer speaks of this one key
    // alone.
    const auto turnsDeck = [&](QWidget *focused) {
        focused->setFocus();
        deck->requests.clear();
        QTest::keyClick(classroom.area.windowHandle(), Qt::Key(key));
        return !deck->requests.isEmpty();
    };
    QVERIFY(turnsDeck(deck));
    QVERIFY(!turnsDeck(&text));
    QVERIFY(!turnsDeck(&list));

    // Who turns a page has finished his text. What turns as the key is released does so at once.
    KvoPainterBase::KvoPainter *board = deck->getWhiteBoard();
    board->setBoardTool(BoardToolText(24, Qt::black));
    // The press starts a text on the deck's own board. The key then belongs to that text and turns
    // nothing. PageUp and PageDown leave the board without need of a notice, while the rest, such
    // as Home, do not.
    QTest::mouseClick(board->viewport(), Qt::LeftButton, {}, {50, 50});
    QVERIFY(!turnsDeck(board));
    QCOMPARE(board->needsScrollNotice(), key != Qt::Key_PageUp && key != Qt::Key_PageDown);

    const QString film = "ppt_video_id1";
    Window::open(classroom.manager, film, "film.mp4")->setFocus();
    deck->requests.clear();
    QTest::keyClick(classroom.area.windowHandle(), Qt::Key(key));
    // While a film lies over the slides, no key may turn the deck behind it, whether the key
    // closes the film or not.
    QCOMPARE(deck->requests, QStringList());
    QTEST(!classroom.manager->getSharingWidget(film), "closesFilm");
}

// Somebody has forgotten to press before he types.
void SharingWidgetMgrTest::lettersInVainTurnNothing()
{
    Classroom classroom;
    Window *deck = Window::open(classroom.manager, "deck", "a.pptx");
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    deck->setFocus();
    const QSignalSpy hints(SkizzePenTracker::instance(), &SkizzePenTracker::waitsForTool);
    // Each blank follows a letter, so it is taken for a part of the words and turns nothing.
    // Instead the tracker signals that a tool is needed first.
    for (const Qt::Key key : {Qt::Key_I, Qt::Key_Space, Qt::Key_A, Qt::Key_M, Qt::Key_Space})
        QTest::keyClick(classroom.area.windowHandle(), key);
    QCOMPARE(deck->requests, QStringList());
    QVERIFY(!hints.isEmpty());
    // After more than two seconds without a key the typing is over, and a blank turns the deck
    // again.
    QTest::qWait(2100); // he has stopped
    QTest::keyClick(classroom.area.windowHandle(), Qt::Key_Space);
    QCOMPARE(deck->requests, QStringList({"Space"}));
}

// Else a blank presses its button before he has read a word.
void SharingWidgetMgrTest::boxWaitsUntilOneStopsTyping()
{
    Classroom classroom;
    openText(classroom.manager, "text");
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));
    classroom.manager->getSharingWidget("text")->setFocus();
    QTest::keyClick(classroom.area.windowHandle(), 'w');
    QTest::keyClick(classroom.area.windowHandle(), Qt::Key_Backspace); // it was the wrong one

    QDialog box(&classroom.area);
    auto *button = new QPushButton(&box);
    connect(button, &QPushButton::clicked, &box, &QDialog::accept);
    box.open();
    QTRY_VERIFY(button->hasFocus());
    // The button has the focus and a blank would press it, but the user was typing a moment ago,
    // so this one is swallowed. After 1100 ms the same key closes the box.
    QTest::keyClick(box.windowHandle(), Qt::Key_Space);
    QVERIFY(box.isVisible());
    QTest::qWait(1100);
    QTest::keyClick(box.windowHandle(), Qt::Key_Space);
    QVERIFY(!box.isVisible());

    // His own Return has opened it, before the last letter was up: the next one closes it at once.
    QTest::keyPress(classroom.area.windowHandle(), 'w');
    QTest::keyClick(classroom.area.windowHandle(), Qt::Key_Return);
    box.open();
    QTRY_VERIFY(button->hasFocus());
    QTest::keyRelease(box.windowHandle(), 'w');
    QTest::keyClick(box.windowHandle(), Qt::Key_Space);
    QVERIFY(!box.isVisible());
}

// He may tell the others that he is gone.
void SharingWidgetMgrTest::brokenLineLeavesTheKeyboardElsewhere()
{
    Classroom classroom;
    auto *text = new QLineEdit(Window::open(classroom.manager, "text", "a.txt"));
    auto *message = new QLineEdit(&classroom.area);
    text->show();
    message->show();
    classroom.area.activateWindow();
    QVERIFY(QTest::qWaitForWindowActive(&classroom.area));

    using Fields = std::pair<QLineEdit *, QLineEdit *>; // before the line broke, and since then
    // In the first pair the user writes the message throughout, in the second he goes there during
    // the break, and in the third he stays with the text in the window and must find it again.
    for (const auto &[before, since] :
        {Fields(message, message), Fields(text, message), Fields(text, text)}) {
        classroom.manager->setAllFullScreen(true);
        before->setFocus();
        classroom.manager->onNetworkBreakdown();
        // The break must not move the focus into the message by itself: it has it afterwards only
        // if it had it before.
        QCOMPARE(message->hasFocus(), before == message);
        if (since == message)
            message->setFocus();
        // The window is announced again before the connection is reported back, which is the
        // moment when the focus is settled.
        classroom.manager->sharingInformSlot(
            statusOf("text", 1, QRect(0, 0, 400, 300)), 9, "text", MOLE::Palette);
        emit Model::getInstance()->connectionChanged(true);
        QVERIFY(since->hasFocus());
    }
}

void SharingWidgetMgrTest::assistantDoesWhatTheButtonsAllow()
{
    Classroom classroom;
    bool ok = false;
    QString message;
    AISignals &assistant = AISignals::instance();
    // Gives the assistant's orders to minimise and close one after the other. What they lead to
    // depends on the rights of the window, so the same list serves for both cases.
    const auto commandAll = [&] {
        for (const CourseWareOP op :
            {CourseWareOP::Minimize, CourseWareOP::MinimizeAll, CourseWareOP::Close, CourseWareOP::CloseAll})
            emit assistant.controlCourseware(op, CourseWareType::Any, ok, message);
        for (const PlayerOP op : {PlayerOP::Minimize, PlayerOP::Close, PlayerOP::CloseAll})
            emit assistant.controlPlayer(op, CourseWareType::Document, ok, message);
    };
    // A QPointer turns null when the window is deleted, so the checks after an order to close do
    // not touch a window that is gone.
    QPointer<Window> film = Window::open(classroom.manager, "a", "a.mp4");
    film->setAuthority(false);
    commandAll();
    QVERIFY(film && !film->hasClosed() && !film->getMinimum());
    // The test minimises the window itself, as the assistant could not. Without rights it may not
    // restore it either, by whichever of the three orders.
    film->setMinimum(true);
    emit assistant.controlCourseware(CourseWareOP::Restore, CourseWareType::Any, ok, message);
    emit assistant.controlCourseware(CourseWareOP::RestoreAll, CourseWareType::Any, ok, message);
    emit assistant.controlPlayer(PlayerOP::Restore, CourseWareType::Document, ok, message);
    QVERIFY(film->getMinimum());
    film->setMinimum(false);

    // Only where courseware as a whole is meant, any kind will do.
    emit assistant.controlCoursewareTurnPage(CourseWareOP::NextPage, CourseWareType::Any, 0, ok, message);
    QVERIFY(!ok);
    message.clear();
    film->setAuthority(true);
    // The order to close a player must name a kind. With any kind allowed it closes nothing, even
    // though the window now has its rights, and the message says so.
    emit assistant.controlPlayer(PlayerOP::Close, CourseWareType::Any, ok, message);
    QVERIFY(!message.isEmpty() && !film->hasClosed());

    commandAll();
    QVERIFY(classroom.manager->isEmpty());
}

void SharingWidgetMgrTest::takesTurnsWithThePen()
{
    Classroom classroom;
    for (const char *id : {"a", "b", "c"})
        Window::open(classroom.manager, id, "x.pdf");

    SkizzePenTracker *pen = SkizzePenTracker::instance();
    // The window in front goes behind the others: from a, b, c to c, a, b, with "b" now on top.
    pen->pressPenButton(SkizzePenTracker::NextCourseware, false);
    QCOMPARE(stacking(classroom.area), QStringList({"c", "a", "b"}));

    // A video of a slide deck goes before a page turns, even when its own close refuses.
    Window::open(classroom.manager, "ppt_video_id1", "film.mp4")->setAuthority(false);
    auto *top = qobject_cast<Window *>(classroom.manager->getSharingWidget("b"));
    emit pen->coursewarePageDownClicked(top);
    // The film is gone although its own authority is off, and the request still reaches "b", the
    // window the pen has named.
    QVERIFY(!classroom.manager->getSharingWidget("ppt_video_id1"));
    QCOMPARE(top->requests, QStringList({"down"}));
}

void SharingWidgetMgrTest::closesOnlyWhatMayClose()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    // Two of these ids are special and outlast the clearing of the courseware at the end, while
    // "a" and "b" are ordinary files.
    for (const char *id : {"browser", "a", "KvoScreenMirror", "b"})
        Window::open(manager, id, "x.pdf");

    classroom.host->setAuthority(false);
    // Without the right to operate, closing the windows together has no effect, and closing a
    // single one answers false.
    manager->closeAllWidget();
    QVERIFY(!manager->closeTriggeredOn("a"));
    QVERIFY(manager->getSharingWidget("a"));

    classroom.host->setAuthority(true);
    QVERIFY(manager->closeTriggeredOn("a"));
    // The window has just been closed, so the same id is no longer found and the answer is false.
    QVERIFY(!manager->closeTriggeredOn("a"));
    manager->clearCourseWare();
    QCOMPARE(stacking(classroom.area), QStringList({"browser", "KvoScreenMirror"}));
}

void SharingWidgetMgrTest::greyButtonsSayWhoMayPressThem()
{
    Classroom classroom;
    const Window *window = Window::open(classroom.manager, "a", "a.pdf");
    QToolButton *close = titleButton(window, "close");
    const auto tip = [close] {
        // The event is sent directly, so the test need not hover and wait for the tip.
        QHelpEvent event(QEvent::ToolTip, close->rect().center(), close->mapToGlobal({2, 2}));
        QApplication::sendEvent(close, &event);
        return QToolTip::text();
    };
    QCOMPARE(tip(), QString("Close"));

    classroom.host->setAuthority(false);
    QCOMPARE(tip(), QString("Close\nOnly for who may write and draw"));
    // The old tip must be gone first; then one that shows after the press can come only from the
    // press. A grey button explains itself and closes nothing.
    QToolTip::hideText();
    QTRY_VERIFY(!QToolTip::isVisible());
    QTest::mouseClick(close->window()->windowHandle(), Qt::LeftButton, {},
        close->mapTo(close->window(), close->rect().center()));
    QTRY_VERIFY(QToolTip::isVisible());
    QVERIFY(classroom.manager->getSharingWidget("a"));
}

void SharingWidgetMgrTest::closesTheOthersWhenOneHasGoneMeanwhile()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    const Window *first = Window::open(manager, "a", "a.pdf");
    Window::open(manager, "b", "b.pdf");
    Window::open(manager, "c", "c.pdf");

    // As "a" closes it sends a message, and a slot deletes "b" in the middle of closing the
    // windows. The manager must not use "b" any more and still has to reach "c".
    connect(first, &SharingWidget::sendSharingMsg, this, [&] { delete manager->getSharingWidget("b"); });
    manager->closeAllWidget();
    QVERIFY(manager->isEmpty());
}

void SharingWidgetMgrTest::clearsBoards()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    Window *a = Window::open(manager, "a", "a.pdf");
    FileKey key;
    // Only the last extension goes when the board gets its name, so "lesson.final.pdf" becomes
    // "lesson.final".
    key.fileName = "lesson.final.pdf";
    a->setFileKey(key);
    Window::open(manager, "b", "b.pdf")->setMinimum(true);
    Window::open(manager, "c", "c.pdf");

    const QList<ClearBoardItemData> boards = manager->getClearBoardData();
    // The minimised "b" is not offered. Of the other two the one in front comes first, so the list
    // begins with "c".
    QCOMPARE(boards.size(), 2);
    QCOMPARE(boards.first().fileId, QString("c"));
    QVERIFY(!boards.first().thumbnail.isNull());

    manager->clearBoard("nobody");
    manager->clearBoard("a");
    QCOMPARE(a->getWhiteBoard()->moleFileInfo().name, QByteArray("lesson.final"));

    // Somebody may turn the page before the user has chosen from the list.
    EdbFile ink;
    ink.page = {400, 300};
    ink.edits = {BeginStroke{{1, 1}, BoardToolType::FreeHand, BoardToolType::Solid, 5, 0, {}}};
    KvoPainterBase::KvoPainter *board = a->getWhiteBoard();
    const auto turnTo = [board](const QString &page) { board->registerBoardName(page, 3, true); };
    // Puts one stroke on each of two pages and ends at page 1, which makes that the page the list
    // below is drawn up for.
    for (const char *page : {"page 2", "page 1"}) {
        turnTo(page);
        QVERIFY(board->loadBoardData(ink.toBytes()));
    }
    manager->getClearBoardData();
    // The window is at page 2 as the user chooses, but he has seen page 1 in the list. So page 1
    // has to be emptied, and the stroke on page 2 stays.
    turnTo("page 2");
    manager->clearBoard("a");
    QVERIFY(!board->isBoardEmpty());
    turnTo("page 1");
    QVERIFY(board->isBoardEmpty());
}

void SharingWidgetMgrTest::rebuildsPlayersForAnotherSoundDevice()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    Window::open(manager, "a", "a.pdf");
    manager->createVideoWidget(FileKey(), "v", "v.mp4", "v.mp4", QSize(400, 300), "v.png", QString());
    SharingWidget *before = manager->getSharingWidget("v");
    before->setCreateClientID(3);
    before->setMinimum(true);
    manager->setAllFullScreen(true);
    // Taken before the rebuilding, to compare the new player's whole status with it, byte by byte.
    const QByteArray status = before->saveStatusToByteArray(MOLE::Palette);

    manager->reopenMediaWidget();
    SharingWidget *after = manager->getSharingWidget("v");
    // A new object must have replaced the old one. To the others it stays the same window: name,
    // status and being minimised do not change, and the class stays in full screen.
    QVERIFY(after && after != before);
    QCOMPARE(after->getMoleName(MOLE::Palette), before->getMoleName(MOLE::Palette));
    QCOMPARE(after->saveStatusToByteArray(MOLE::Palette), status);
    QVERIFY(after->getMinimum());
    QVERIFY(manager->getFullScreen());
    // The player is still minimised, so "a" remains the only tab.
    QCOMPARE(manager->count(), 1);

    // What a member hears alone stays so, and the client learns when it really closes.
    const QString ownId = "1-7-homework-PC";
    QSignalSpy finished(manager, &IPptMgr::signalCoursewarePreviewFinished);
    manager->createAudioWidget(
        FileKey(), ownId, "a.mp3", "a.mp3", QString(), QSharedPointer<OpaqueCommonPod>::create(true));
    manager->reopenMediaWidget();
    SharingWidget *own = manager->getSharingWidget(ownId);
    QVERIFY(own && !own->isShared());
    // Rebuilding closes the old player, but that must not be reported as the end of the preview.
    // Only the user's own closing is, and for a window he has to himself it works without the
    // right to operate.
    QCOMPARE(finished.count(), 0);
    classroom.host->setAuthority(false);
    own->onCloseTriggered();
    QCOMPARE(finished.count(), 1);
}

void SharingWidgetMgrTest::showsOneVideoOfSlides()
{
    Classroom classroom;
    SharingWidgetMgr *manager = classroom.manager;
    const auto open = [manager](const QString &id, const QSize &size) {
        manager->createVideoWidget(FileKey(), id, "v.mp4", "v.mp4", size, QString(), QString(), true);
        return manager->getSharingWidget(id);
    };
    // A film of 1920 x 1080 opens at half its size, 960 x 540 in reference coordinates.
    QCOMPARE(open("ppt_video_id1", QSize(1920, 1080))->area().size(), QSize(960, 540));
    QVERIFY(open("ppt_video_id2", QSize(200, 100)));
    // A second film of the slides takes the place of the first. The plain video "v" that comes
    // after it does not, and it opens even without a size.
    QVERIFY(!manager->getSharingWidget("ppt_video_id1"));
    QVERIFY(open("v", QSize())); // a size that nobody knows
    QVERIFY(manager->getSharingWidget("ppt_video_id2"));
}

// In a class without others, too.
void SharingWidgetMgrTest::givesAWindowItsOwnStatusBack()
{
    Classroom classroom;
    Window *window = Window::open(classroom.manager, "a", "a.pdf");
    // Opening the window has sent a status too. That must have arrived first, or it could come
    // between the pages below.
    QTRY_COMPARE(Model::getInstance()->countOnTheirWay(MOLE::statusName("a", 0)), 0);
    window->showPage(2);
    window->sendSharingInfo(MOLE::Palette, true);
    // The status with page 2 is still on its way as the window goes to page 3. When it comes back
    // the window follows it, so that the sender ends where the others are.
    window->showPage(3);
    QTRY_COMPARE(window->page(), 2);
}

void SharingWidgetMgrTest::survivesTheEndOfTheClassWhileOpening()
{
    Classroom classroom;
    const auto receive = [&classroom](const QByteArray &status) {
        classroom.manager->sharingInformSlot(status, 9, "a", MOLE::Palette);
    };

    // The kind asks the user something, and the class, or only the window, ends before he has answered.
    const QVector<std::function<void()>> endings{[&] { classroom.manager->clearPptMgr(); },
        [&] { classroom.manager->sharingInformSlot({}, 9, "a", MOLE::Palette); }};
    for (const auto &end : endings) {
        // The hook runs a nested event loop in the middle of opening, as a question to the user
        // would. The ending comes in the first turn of that loop, and 20 ms later the loop is
        // left, so the opening goes on after its window has gone.
        Window::whileOpening = [&end] {
            QEventLoop box;
            QTimer::singleShot(0, &box, end);
            QTimer::singleShot(20, &box, &QEventLoop::quit); // by then the window is deleted
            box.exec();
        };
        receive(statusOf("a", 1, {0, 0, 400, 300}));
        // A window whose opening was overtaken must not be entered afterwards, or the manager
        // would hold one that is deleted.
        QVERIFY(classroom.manager->isEmpty());
    }
    // The hook is static and would otherwise act in each later test that opens a window, with a
    // reference to a local that no longer exists.
    Window::whileOpening = nullptr;

    // A status cut in its tail makes no window, and the next whole one does.
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("the kind's part of a status dropped"));
    // Without its last byte the page number at the end is cut, while the part common to the kinds
    // of window is whole. The status is dropped with the warning announced above.
    receive(statusOf("a", 1, {0, 0, 400, 300}).chopped(1));
    QVERIFY(classroom.manager->isEmpty());
    receive(statusOf("a", 1, {0, 0, 400, 300}));
    QVERIFY(classroom.manager->getSharingWidget("a")->isVisible());
}

void SharingWidgetMgrTest::followsTheExtendedScreen()
{
    ClassroomSession student = Classroom::localSession();
    student.role = ClassroomSession::Student;
    Classroom classroom(QSize(1280, 900), student);
    ClientExpansionMgr *screens = ClientExpansionMgr::instance();
    QSignalSpy created(screens, &ClientExpansionMgr::extendedCreated);
    // Sends a status for "a" on screen 1, as the teacher's client would. The flag that is true
    // here is false in the last part of this test, where a former leader gets his window back.
    const auto receive = [&classroom](const QByteArray &status) {
        classroom.manager->expansionSharingInformSlot(status, 1, 9, "a", MOLE::Palette, true, 0);
    };

    receive(statusOf("a", 1, {0, 0, 400, 300}));
    const QPointer<Window> window = qobject_cast<Window *>(screens->getExpansionWidget("a"));
    QVERIFY(window);
    QCOMPARE(window->getExpansionScreenIndex(), 1);
    QCOMPARE(created.count(), 1);
    // The window belongs to ClientExpansionMgr, so the manager of the classroom still counts as
    // empty.
    QVERIFY(classroom.manager->isEmpty());
    receive(statusOf("a", 1, {0, 0, 400, 300}, Window::Type, 3));
    QCOMPARE(window->page(), 3);
    receive({});
    QVERIFY(!screens->getExpansionWidget("a"));
    // Old and new window share the id for a moment. As the old one is deleted later, it must not
    // take the entry of the new one with it.
    receive(statusOf("a", 1, {0, 0, 400, 300})); // opened again before the old window is gone
    QTRY_VERIFY(!window);
    QVERIFY(screens->getExpansionWidget("a"));
    receive({});

    // There only some kinds of window exist.
    receive(statusOf("a", 1, {0, 0, 400, 300}, SharingWidget::Video));
    QVERIFY(!screens->getExpansionWidget("a"));

    // Leaves the class as a student and joins again with the plain local session, so that the same
    // message now meets another role.
    classroom.host->leaveClass();
    Model::join(Classroom::localSession());
    receive(statusOf("a", 1, {0, 0, 400, 300})); // the teacher has it himself
    QVERIFY(!screens->getExpansionWidget("a"));

    // After a lost line he has it as who led meanwhile.
    QPointer<Window> led;
    // The window is announced by a signal here, so the test takes it from there. The QPointer
    // shows if it has been deleted since.
    connect(classroom.manager, &IPptMgr::extendExcelCreat, classroom.manager,
        [&led](QWidget *window) { led = qobject_cast<Window *>(window); });
    // The first status has to bring the window up with page 2, and after the second it must show
    // page 3.
    for (const int page : {2, 3}) {
        classroom.manager->expansionSharingInformSlot(
            statusOf("a", 1, {0, 0, 400, 300}, Window::Type, page), 1, 9, "a", MOLE::Palette, false, 0);
        QVERIFY(led);
        QCOMPARE(led->page(), page);
    }
}

// Provides main() with a QApplication, which the widgets need, and runs the slots. The moc output
// is included below because the class with Q_OBJECT stands in this source and not in a header.
QTEST_MAIN(SharingWidgetMgrTest)
#include "tst_sharingwidgetmgr.moc"
