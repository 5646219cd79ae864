/*
 * Checks the window base class from outside: the bytes of its status, what it sends and when, who
 * may operate and close it, and what it makes of file names and ids. A test builds a classroom,
 * takes a window from it, feeds it bytes, calls or clicks and compares its state or the recorded
 * messages; one test does without a classroom. PdfStatus is the common measure for the binary
 * status, and the damaged variants are made from it by offset.
 */
#include "hand.h"
#include "hostresources.h"
#include "testwindow.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoPainterBase/kvopainter.h>

#include <QSignalSpy>
#include <QTemporaryDir>
#include <QtEndian>
#include <QTest>
#include <QToolButton>

namespace {

// Type 4, z-index 2, place (10, 20) 300 x 200, content 800 x 600, "123-456", "a.pdf", opener 7.
const QByteArray PdfStatus = QByteArray::fromHex("04000000"
                                                 "02000000"
                                                 "0a000000140000002c010000c8000000"
                                                 "2003000058020000"
                                                 "3132332d34353600"
                                                 "612e70646600"
                                                 "0700000000000000");

// Overwrites four bytes in a copy and keeps the length, so the other fields stay at their offsets:
// offset 4 with value 5 turns the z-index bytes 02000000 into 05000000. The offset has to be the
// start of a number within the status.
QByteArray withInt32(QByteArray status, int offset, qint32 value)
{
    const qint32 little = qToLittleEndian(value);
    return status.replace(offset, 4, reinterpret_cast<const char *>(&little), 4);
}

} // namespace

class TestSharingWidget : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();

    void writesAndReadsItsStatus();
    void dropsDamagedStatus_data();
    void dropsDamagedStatus();
    void readsNoTailOfMoves_data();
    void readsNoTailOfMoves();
    void readsTheTextStatus();
    void keepsMinimisedStateInStep();
    void dropsDamagedExtensionStatus();
    void sendsNothingAfterItsClose();
    void takesOnlyWhatOthersHaveChanged();
    void startsFromWhatTheClassHas();
    void namesItsMessages();

    void letsTheRightMembersOperate_data();
    void letsTheRightMembersOperate();
    void closesForEverybody();
    void closesOnRightClickOnlyWhereTheButtonDoes();
    void survivesBeingDeletedByItsClose();
    void asksTheHostBeforeItLeavesAnExtendedScreen();
    void standsAlone();
    void knowsFilesByTheirSuffix_data();
    void knowsFilesByTheirSuffix();

    void namesItsBoard_data();
    void namesItsBoard();

private:
    QTemporaryDir m_settings;
};

// Qt Test runs this once before the other test functions, so the settings path is in place before
// the first classroom. The directory is a member because it has to outlive them all.
void TestSharingWidget::initTestCase()
{
    installHostTexts();
    qputenv("QUARNEL_SETTINGS", m_settings.filePath(QStringLiteral("settings.ini")).toLocal8Bit());
}

// --- Keeping in step

void TestSharingWidget::writesAndReadsItsStatus()
{
    // Written, read and written again has to give the same bytes, so a field that is saved but not
    // restored shows up in the second comparison.
    TestClassroom classroom;
    TestWindow *sender = classroom.window(SharingWidget::Pdf);
    sender->setFileId(QStringLiteral("123-456"));
    sender->setFilename(QStringLiteral("a.pdf"));
    sender->setZIndex(2);
    sender->setArea({10, 20, 300, 200});
    sender->setOriginalSize({800, 600});
    sender->initOpenerUid();
    QCOMPARE(sender->saveStatusToByteArray(MOLE::Palette), PdfStatus);
    QCOMPARE(SharingWidget::peekFileId(PdfStatus), QStringLiteral("123-456"));
    QCOMPARE(SharingWidget::peekWidgetType(PdfStatus), SharingWidget::Pdf);

    TestWindow *receiver = classroom.window(SharingWidget::Pdf);
    // The window takes its own 54 bytes and leaves the 4 behind them, where a window kind finds
    // its own fields.
    QByteArray data = PdfStatus + "tail";
    QVERIFY(receiver->restoreStatusFromByteArray(data, 0, MOLE::Palette));
    QCOMPARE(data, QByteArray("tail"));
    QCOMPARE(receiver->saveStatusToByteArray(MOLE::Palette), PdfStatus);
    QCOMPARE(receiver->getFileKey().userFileId, 123u);
    QCOMPARE(receiver->getFileKey().fileName, QStringLiteral("a.pdf"));
    // Contained and not equal, as the geometry also has the title bar and the shadow around the
    // shared area.
    QVERIFY(receiver->geometry().contains(classroom->toReal(QRect(10, 20, 300, 200))));

    // A file id is for ever; one with a third part names no cloud file.
    data = PdfStatus;
    data.replace("123-456", "9-8-homework");
    QVERIFY(receiver->restoreStatusFromByteArray(data, 0, MOLE::Palette));
    QCOMPARE(receiver->fileId(), QStringLiteral("123-456"));
    TestWindow *homework = classroom.window(SharingWidget::Pdf);
    data = PdfStatus;
    data.replace("123-456", "9-8-homework");
    // This window has no id yet, so it takes the new one. With three parts its userFileId stays 0,
    // where "123-456" gave 123.
    QVERIFY(homework->restoreStatusFromByteArray(data, 0, MOLE::Palette));
    QCOMPARE(homework->getFileKey().userFileId, 0u);

    // Strokes are none of its business.
    QByteArray strokes("\1\2\3");
    QVERIFY(receiver->restoreStatusFromByteArray(strokes, 0, MOLE::Footpath));
    QCOMPARE(strokes, QByteArray("\1\2\3"));
}

void TestSharingWidget::dropsDamagedStatus_data()
{
    QTest::addColumn<QByteArray>("status");

    // Lengths 0 to 53, so the cut falls into each field and on each border between two.
    for (int length = 0; length < PdfStatus.size(); ++length)
        QTest::addRow("cut to %d", length) << PdfStatus.left(length);
    for (const int type : {0, -1, 9, 13, 21, 999})
        QTest::addRow("type %d", type) << withInt32(PdfStatus, 0, type);
    // The four numbers of the place and the two of the content size. The value is 15 below the
    // largest qint32, so an x like this plus the width of 300 would overflow.
    for (const int offset : {8, 12, 16, 20, 24, 28})
        QTest::addRow("huge number at %d", offset) << withInt32(PdfStatus, offset, 0x7FFFFFF0);
    QTest::newRow("negative width") << withInt32(PdfStatus, 16, -300);
    // The 32 bytes of numbers are whole, but the text behind them never ends.
    QTest::newRow("no zero bytes") << PdfStatus.left(32) + QByteArray(100, 'x');
}

// The window gets a state of its own first, so that a status applied by half would show in the
// saved bytes or in the geometry.
void TestSharingWidget::dropsDamagedStatus()
{
    QFETCH(QByteArray, status);

    TestClassroom classroom;
    TestWindow *window = classroom.window(SharingWidget::H5Ppt);
    window->setFileId(QStringLiteral("1-2"));
    window->setArea({1, 2, 30, 40});
    const QByteArray before = window->saveStatusToByteArray(MOLE::Palette);
    const QRect place = window->geometry();

    QVERIFY(!SharingWidget::isValidStatus(status));
    SharingWidget::peekFileId(status);
    // Announced beforehand, since Qt Test checks messages as they come and fails the test when an
    // announced one stays out.
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("status dropped"));
    QVERIFY(!window->restoreStatusFromByteArray(status, 0, MOLE::Palette));
    QVERIFY(status.isEmpty()); // nothing left that the window kind could take for its own fields
    QCOMPARE(window->saveStatusToByteArray(MOLE::Palette), before);
    QCOMPARE(window->geometry(), place);
}

void TestSharingWidget::readsNoTailOfMoves_data()
{
    QTest::addColumn<int>("side");
    QTest::addColumn<int>("type");
    QTest::addColumn<bool>("restacked");
    QTest::addColumn<bool>("readsOn");

    // Of these three only the first leaves the tail unread: a single room and a new z-index, which
    // marks the status as a mere move. With the z-index as before the tail is read, and a slave
    // classroom reads it even when the window was restacked.
    QTest::newRow("slides, restacked") << int(ClassroomSession::SingleRoom) << 1 << true << false;
    QTest::newRow("slides, unchanged") << int(ClassroomSession::SingleRoom) << 1 << false << true;
    QTest::newRow("slave classroom") << int(ClassroomSession::SlaveRoom) << 1 << true << true;
}

void TestSharingWidget::readsNoTailOfMoves()
{
    QFETCH(int, side);
    QFETCH(int, type);
    QFETCH(bool, restacked);
    QFETCH(bool, readsOn);

    ClassroomSession session = TestClassroom::student();
    session.side = ClassroomSession::Side(side);
    TestClassroom classroom(session);
    TestWindow *window = classroom.window(SharingWidget::WidgetType(type));
    // The first status brings z-index 2 and its tail is read. The second has the same place and
    // z-index 5 or 2, so the z-index alone tells a move from new content.
    QByteArray first = withInt32(PdfStatus, 0, type) + "tail";
    window->restoreStatusFromByteArray(first, 0, MOLE::Palette);
    QCOMPARE(window->tailsRead, 1);

    // Where the window stands here doesn't count: a student may have opened his own seats.
    window->setArea({10, 200, 300, 200});
    QByteArray second = withInt32(withInt32(PdfStatus, 0, type), 4, restacked ? 5 : 2) + "tail";
    QVERIFY(window->restoreStatusFromByteArray(second, 0, MOLE::Palette));
    QCOMPARE(window->tailsRead, readsOn ? 2 : 1);
    QCOMPARE(window->zIndex(), restacked ? 5u : 2u);
    QCOMPARE(window->area(), QRect(10, 20, 300, 200));
}

// Fields are parted by asterisks and the third is the file name. With two fields there is none, so
// the text is dropped and the earlier name stays.
void TestSharingWidget::readsTheTextStatus()
{
    TestClassroom classroom;
    TestWindow *window = classroom.window();
    QByteArray status("a*b*lesson.pdf*c");
    QVERIFY(window->SharingWidget::restoreStatusFromByteArray(status));
    QCOMPARE(window->filename(), QStringLiteral("lesson.pdf"));
    QCOMPARE(window->getFileKey().userFileId, 1000084u);

    QByteArray damaged("a*b");
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("text status dropped"));
    QVERIFY(!window->SharingWidget::restoreStatusFromByteArray(damaged));
    QCOMPARE(window->filename(), QStringLiteral("lesson.pdf"));
}

// The extension status is the file id with its zero, a byte 1 and the minimised flag, which is 0
// while the window is open. The length 6 must be given, as QByteArray would otherwise stop at the
// first zero.
void TestSharingWidget::keepsMinimisedStateInStep()
{
    TestClassroom classroom;
    TestWindow *sender = classroom.shownWindow({10, 100, 300, 200});
    sender->setFileId(QStringLiteral("5-6"));
    QCOMPARE(sender->saveExtensionStatusToByteArray(), QByteArray("5-6\0\1\0", 6));

    SentMessages sent(sender);
    sender->m_minimizeButton->click();
    QVERIFY(sender->isHidden());
    QCOMPARE(sent.size(), 1);
    QCOMPARE(sent.last().moleName, QStringLiteral("shareExtensionWidget5-6"));

    TestWindow *receiver = classroom.shownWindow({10, 100, 300, 200});
    receiver->setFileId(QStringLiteral("5-6"));
    QByteArray data = sent.last().data;
    QVERIFY(receiver->restoreExtensionStatusFromByteArray(data, false));
    QVERIFY(receiver->getMinimum());
    QVERIFY(receiver->isHidden());
    QVERIFY(data.isEmpty());

    // A 2 in place of the 1 is accepted, but the flag behind it isn't used: 0 would bring the
    // window back, and it stays minimised.
    QByteArray otherVersion("5-6\0\2\0", 6);
    QVERIFY(receiver->restoreExtensionStatusFromByteArray(otherVersion, false));
    QVERIFY(receiver->getMinimum());
}

// The whole status would minimise the window, so a cut of 0 to 5 bytes that took effect would show
// in getMinimum().
void TestSharingWidget::dropsDamagedExtensionStatus()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({10, 100, 300, 200});
    window->setFileId(QStringLiteral("5-6"));
    const QByteArray whole("5-6\0\1\1", 6);
    for (int length = 0; length < whole.size(); ++length) {
        QByteArray cut = whole.left(length);
        QTest::ignoreMessage(QtWarningMsg, QRegularExpression("extension status dropped"));
        QVERIFY(!window->restoreExtensionStatusFromByteArray(cut, false));
        QVERIFY(!window->getMinimum());
    }
}

// Two things silence a window: m_canSendStatus and its own close. A close is a message with empty
// data, and status, extension status and a second close are held back after it, so that nothing
// follows the empty message. Footpath is closed on its own and still goes out.
void TestSharingWidget::sendsNothingAfterItsClose()
{
    TestClassroom classroom;
    TestWindow *window = classroom.window();
    window->setFileId(QStringLiteral("5-6"));
    SentMessages sent(window);

    window->m_canSendStatus = false;
    window->sendStatus();
    window->sendSharingExtensionInfo(false);
    QCOMPARE(sent.size(), 0);
    window->m_canSendStatus = true;

    window->sendClosed();
    QCOMPARE(sent.size(), 1);
    QVERIFY(sent.last().data.isEmpty());

    window->sendClosed();
    window->sendStatus();
    window->sendSharingExtensionInfo(false);
    QCOMPARE(sent.size(), 1);

    window->sendClosed(MOLE::Footpath);
    QCOMPARE(sent.size(), 2);
    QCOMPARE(sent.last().extra.value(0).toInt(), 1);
}

void TestSharingWidget::takesOnlyWhatOthersHaveChanged()
{
    TestClassroom classroom;
    Extension::instance()->getObject<SharingWidgetMgr>()->setAuthority(true);
    TestWindow *window = classroom.shownWindow({10, 100, 300, 200});
    window->setFileId(QStringLiteral("5-6"));
    window->setAuthority(true);
    window->sendStatus();
    // Saved before setArea(), so these bytes carry the old place. Taken whole they would throw the
    // window back; the Content flag lets only the tail through.
    QByteArray written = window->saveStatusToByteArray(MOLE::Palette) + "written";
    const QRect moved(50, 150, 300, 200);
    window->setArea(moved);
    window->sendStatus();

    // Who writes in it has not heard of the move.
    window->restoreStatusFromByteArray(written, 7, MOLE::Palette, {StatusChanges::Content});
    QCOMPARE(window->tailsRead, 1);
    QCOMPARE(window->area(), moved);
}

// Who may not operate a window may still have it elsewhere: he has opened his own seats.
void TestSharingWidget::startsFromWhatTheClassHas()
{
    TestClassroom classroom(TestClassroom::student());
    auto *manager = Extension::instance()->getObject<SharingWidgetMgr>();
    manager->setAuthority(false);
    TestWindow *window = classroom.window(SharingWidget::H5Ppt);
    QByteArray status = withInt32(PdfStatus, 0, SharingWidget::H5Ppt) + "tail";
    window->restoreStatusFromByteArray(status, 7, MOLE::Palette);
    const QRect shared = window->area();
    window->onSeatAreaVisibleChanged(106, true);
    QVERIFY(window->area() != shared);

    // The open seats have shifted the window here, while the class has it where the status put it.
    // With authority this member's window counts for everybody, so he has to start from the shared
    // place and not from his own.
    manager->setAuthority(true);
    window->setAuthority(true);
    QCOMPARE(window->area(), shared);
}

// The parts are joined with "!&" and end in the client id, 3 here. An extended screen puts its
// number, 2, in front of the file id and, with no client id set, ends in 0.
void TestSharingWidget::namesItsMessages()
{
    TestClassroom classroom;
    TestWindow *window = classroom.window();
    window->setFileId(QStringLiteral("123-456"));
    window->setCreateClientID(3);
    SentMessages sent(window);
    window->sendSharingInfo(MOLE::Palette, true);
    QCOMPARE(sent.last().moleName, QStringLiteral("newSharewidget!&123-456!&0!&3"));
    QCOMPARE(sent.last().uid, 0u);
    QVERIFY(sent.last().isLocalDeliver);
    window->m_openerUid = 99;
    window->sendSharingInfo(MOLE::Palette, false, false, true);
    QCOMPARE(sent.last().uid, 99u);
    QCOMPARE(window->getMoleName(MOLE::Footpath), QStringLiteral("courseware123-456"));

    FileKey key;
    key.isExpansionScreen = true;
    key.expansionScreenNo = 2;
    TestWindow *extended = classroom.window(SharingWidget::H5Ppt, key);
    extended->setFileId(QStringLiteral("123-456"));
    SentMessages sentExtended(extended);
    extended->sendStatus();
    QCOMPARE(sentExtended.last().moleName, QStringLiteral("expansionScreenShareWidget!&2!&123-456!&0!&0"));
    QCOMPARE(sentExtended.last().uid, LocalUser);
}

// --- Who may operate, closing

void TestSharingWidget::letsTheRightMembersOperate_data()
{
    QTest::addColumn<bool>("limited"); // the school lets students close only what is theirs
    QTest::addColumn<bool>("isTeacher");
    QTest::addColumn<bool>("isLeader");
    QTest::addColumn<bool>("isOpener");
    QTest::addColumn<bool>("authority");
    QTest::addColumn<bool>("mayClose");

    // The rows follow one rule: closing needs authority and, where the school limits it, also
    // being teacher, group leader or opener. Having opened a window gives no authority, as the
    // second row shows.
    QTest::newRow("authorised") << false << false << false << false << true << true;
    QTest::newRow("opener without authority") << false << false << false << true << false << false;
    QTest::newRow("limited, stranger's window") << true << false << false << false << true << false;
    QTest::newRow("limited, own window") << true << false << false << true << true << true;
    QTest::newRow("limited, teacher") << true << true << false << false << true << true;
    QTest::newRow("limited, group leader") << true << false << true << false << true << true;
    // Nobody closes a window without authority, so the button must not promise it.
    QTest::newRow("limited, own window without authority")
        << true << false << false << true << false << false;
}

void TestSharingWidget::letsTheRightMembersOperate()
{
    QFETCH(bool, limited);
    QFETCH(bool, isTeacher);
    QFETCH(bool, isLeader);
    QFETCH(bool, isOpener);
    QFETCH(bool, authority);
    QFETCH(bool, mayClose);

    ClassroomSession session = isTeacher ? TestClassroom::teacher() : TestClassroom::student();
    session.isGroupLeader = isLeader;
    session.organization = ClassroomConfig({{QStringLiteral("limitStudentsCloseCourseWare"), limited}});
    // Electronic mode brings further buttons, found by their object names, which must agree with
    // those of the title bar. Each round ends its classroom before the next one begins.
    for (const bool electronic : {false, true}) {
        TestClassroom classroom(session, electronic);
        TestWindow *window = classroom.window();
        // Written straight into the member, which updates no button, so setAuthority() has to come
        // after it.
        window->m_openerUid = isOpener ? LocalUser : 99;
        window->setAuthority(authority);
        QCOMPARE(window->m_closeButton->isEnabled(), mayClose);
        QCOMPARE(window->m_minimizeButton->isEnabled(), authority);
        QCOMPARE(window->m_maximizeButton->isEnabled(), authority);
        if (electronic) {
            QCOMPARE(window->findChild<QToolButton *>("toolButtonClose")->isEnabled(), mayClose);
            QCOMPARE(window->findChild<QToolButton *>("toolButtonMin")->isEnabled(), authority);
        }

        // Of a page that nobody else sees: full screen and dock are the class's.
        window->m_canSendStatus = false;
        // Called again with the same value, because it works the buttons out anew and then takes
        // m_canSendStatus into account.
        window->setAuthority(authority);
        QCOMPARE(window->m_closeButton->isEnabled(), mayClose);
        // Minimise and maximise now need the manager's authority as well, while close keeps to the
        // same rule as before.
        const bool mayArrange = authority && classroom->hasAuthority();
        QCOMPARE(window->m_minimizeButton->isEnabled(), mayArrange);
        QCOMPARE(window->m_maximizeButton->isEnabled(), mayArrange);
    }
}

// Without authority the request has no effect and leaves no return value. With it one click gives
// one signal and two messages, both empty: first the one for the extension status, then the one
// for the window itself.
void TestSharingWidget::closesForEverybody()
{
    TestClassroom classroom;
    TestWindow *window = classroom.shownWindow({10, 100, 300, 200});
    window->setFileId(QStringLiteral("5-6"));
    SentMessages sent(window);
    QSignalSpy closed(window, &SharingWidget::widgetClose);

    window->setAuthority(false);
    window->onCloseTriggered();
    QCOMPARE(closed.size(), 0);
    QCOMPARE(sent.size(), 0);
    QVERIFY(!window->getCloseTriggeredOnReturnValue());

    window->setAuthority(true);
    window->m_closeButton->click();
    QCOMPARE(closed.size(), 1);
    QCOMPARE(sent.size(), 2);
    QCOMPARE(sent.at(0).moleName, QStringLiteral("shareExtensionWidget5-6"));
    QVERIFY(sent.at(0).data.isEmpty());
    QCOMPARE(sent.at(1).moleName, window->getMoleName(MOLE::Palette));
    QVERIFY(sent.at(1).data.isEmpty());
    QCOMPARE(window->getCloseTriggeredOnReturnValue()->first(), QVariant(true));
}

void TestSharingWidget::closesOnRightClickOnlyWhereTheButtonDoes()
{
    // Switched on only while the window is made. The window keeps what it found then, as the last
    // click shows, and the following tests meet the setting switched off again.
    KvoSettings::instance()->setSetting(QStringLiteral("Courseware/RightClickToClose"), true, false);
    ClassroomSession session = TestClassroom::student();
    session.organization = ClassroomConfig({{QStringLiteral("limitStudentsCloseCourseWare"), true}});
    TestClassroom classroom(session);
    TestWindow *window = classroom.shownWindow({10, 100, 300, 200});
    KvoSettings::instance()->setSetting(QStringLiteral("Courseware/RightClickToClose"), false, false);
    QSignalSpy closed(window, &SharingWidget::widgetClose);

    Hand::click(window->m_titleBar, {60, 10}, Qt::RightButton);
    QCOMPARE(closed.size(), 0);

    window->initOpenerUid();
    // Works out anew whether he may close, now that he is the opener; before this the school's
    // limit kept the right click from doing anything.
    window->setAuthority(true);
    Hand::click(window->m_titleBar, {60, 10}, Qt::RightButton);
    QCOMPARE(closed.size(), 1);
}

// A slot may delete the window while onCloseTriggered() is still running. After the signal the
// method must therefore touch no member unless it knows that the window is alive.
void TestSharingWidget::survivesBeingDeletedByItsClose()
{
    TestClassroom classroom;
    QPointer<TestWindow> window = classroom.shownWindow({10, 100, 300, 200});
    connect(window, &SharingWidget::widgetClose, [](SharingWidget *closing) { delete closing; });
    window->onCloseTriggered();
    QVERIFY(!window);
}

// A close by the window system is refused and becomes a question to the host through the manager.
// A close() from the program goes through without asking again, so the count stays at 1.
void TestSharingWidget::asksTheHostBeforeItLeavesAnExtendedScreen()
{
    TestClassroom classroom;
    FileKey key;
    key.isExpansionScreen = true;
    QPointer<TestWindow> window = classroom.window(SharingWidget::H5Ppt, key);
    QSignalSpy asked(classroom.operator->(), &IPptMgr::extendSharingClose);

    QCloseEvent bySystem;
    // An event made in code counts as the program's own. It is marked as spontaneous by hand and
    // given to notify(), because sendEvent() would clear the mark.
    QSpontaneKeyEvent::setSpontaneous(&bySystem);
    qApp->notify(window, &bySystem);
    QVERIFY(!bySystem.isAccepted());
    QTRY_COMPARE(asked.size(), 1);
    QVERIFY(window);

    window->close();
    QTRY_VERIFY(!window);
    QCOMPARE(asked.size(), 1);
}

// No manager, no class: an empty room of reference size.
void TestSharingWidget::standsAlone()
{
    // At reference size a shared unit is one pixel, so area and geometry can be compared without
    // conversion.
    QWidget room;
    room.resize(1280, 720);
    room.show();
    QPointer<TestWindow> window = new TestWindow(SharingWidget::Pdf, FileKey(), &room);
    const SentMessages sent(window);
    window->setValidArea(room.rect());
    window->setAuthority(true);
    window->setArea({100, 120, 400, 300});
    window->m_widgetMgr->showWidgetOnCreate(window);
    QVERIFY(window->isVisible());
    QCOMPARE(
        window->geometry().marginsRemoved(window->windowMargin() + window->shadowMargin()), window->area());

    // The new geometry comes first, the old one second: 50 pixels to the right turn x 100 into
    // 150, and one message goes out.
    window->onResolutionChanged(window->geometry().translated(50, 0), window->geometry());
    QCOMPARE(window->area(), QRect(150, 120, 400, 300));
    QCOMPARE(sent.size(), 1);

    // Nothing is compared after these two: they have to get along without a classroom and leave a
    // window that can still be closed.
    window->onFullScreenTriggered();
    window->onMinimizeTriggered();
    QSignalSpy closed(window, &SharingWidget::widgetClose);
    window->onCloseTriggered();
    QCOMPARE(closed.size(), 1);
}

// The second column holds every kind that answers yes, in the order in which the test asks. Case
// counts, a name without a dot is taken as a suffix, and a dot at the end leaves an empty one.
// Sound and film are courseware as well.
void TestSharingWidget::knowsFilesByTheirSuffix_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("kinds");

    QTest::newRow("slides") << "lesson.v2.pptx"
                            << "ppt";
    QTest::newRow("upper case") << "lesson.PPTX"
                                << "";
    QTest::newRow("suffix alone") << "pptx"
                                  << "ppt";
    QTest::newRow("dot at the end") << "lesson.pdf."
                                    << "";
    QTest::newRow("pdf") << "a.pdf"
                         << "pdf";
    QTest::newRow("epub") << "a.epub"
                          << "epub";
    QTest::newRow("word") << "a.docx"
                          << "word";
    QTest::newRow("sound") << "a.opus"
                           << "audio courseware";
    QTest::newRow("film") << "a.webm"
                          << "video courseware";
}

void TestSharingWidget::knowsFilesByTheirSuffix()
{
    QFETCH(QString, name);
    QFETCH(QString, kinds);

    TestClassroom classroom;
    TestWindow *window = classroom.window(SharingWidget::WebShare);
    window->setFilename(name);
    const QList<QPair<QString, bool>> answers = {{"ppt", window->isPptType()}, {"pdf", window->isPdfType()},
        {"epub", window->isEpubType()}, {"word", window->isWordType()}, {"audio", window->isAudioType()},
        {"video", window->isVideoType()}, {"courseware", window->isCoursewareType()}};
    QStringList found;
    for (const auto &answer : answers) {
        if (answer.second)
            found.append(answer.first);
    }
    QCOMPARE(found.join(' '), kinds);
}

// --- Board

void TestSharingWidget::namesItsBoard_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QString>("fileId");
    QTest::addColumn<QString>("fileName");
    QTest::addColumn<int>("screen"); // 0: in the classroom
    QTest::addColumn<QString>("board");
    QTest::addColumn<QString>("scene");

    // This row and the next two have the same type, so their scene comes from the suffix: docx
    // gives word, epub gives epub and pdf gives pdf.
    QTest::newRow("document") << 4 << "123-456"
                              << "notes.docx" << 0 << "WhiteBoard-123-456"
                              << "word";
    QTest::newRow("book") << 4 << "123-456"
                          << "a.epub" << 0 << "WhiteBoard-123-456"
                          << "epub";
    QTest::newRow("paper") << 4 << "123-456"
                           << "a.pdf" << 0 << "WhiteBoard-123-456"
                           << "pdf";
    QTest::newRow("slides") << 1 << "123-456"
                            << "a.pptx" << 0 << "WhiteBoard-123-456"
                            << "ppt";
    QTest::newRow("ePPT") << 26 << "123-456"
                          << "a.eppt" << 0 << "WhiteBoard-123-456"
                          << "";
    // The screen number goes into the prefix as s1, and the underscore with what follows it is
    // left out of the board's name.
    QTest::newRow("extended") << 1 << "123-456_2"
                              << "a.pptx" << 1 << "WhiteBoard_s1-123-456"
                              << "ppt";
}

void TestSharingWidget::namesItsBoard()
{
    QFETCH(int, type);
    QFETCH(QString, fileId);
    QFETCH(QString, fileName);
    QFETCH(int, screen);
    QFETCH(QString, board);
    QFETCH(QString, scene);

    FileKey key;
    key.isExpansionScreen = screen > 0;
    key.expansionScreenNo = screen;
    TestClassroom classroom(TestClassroom::student());
    TestWindow *window = classroom.window(SharingWidget::WidgetType(type), key);
    // The board has to exist, and file id and name have to be set, before regWhiteBoard() puts the
    // board's name and info together from them.
    window->createWhiteBoard(window);
    window->setFileId(fileId);
    window->setFilename(fileName);
    window->regWhiteBoard();
    QCOMPARE(window->m_whiteBoardName, board);
    QCOMPARE(window->getWhiteBoard()->boardInfo().value("bb_scene").toString(), scene);
    // Just the part before the hyphen, also for the extended "123-456_2".
    QCOMPARE(window->getWhiteBoard()->boardInfo().value("file_id").toString(), QStringLiteral("123"));
    // Students only watch what is on an extended screen.
    QCOMPARE(window->getWhiteBoardEnabled(), screen == 0);
}

QTEST_MAIN(TestSharingWidget)
#include "tst_sharingwidget.moc"
