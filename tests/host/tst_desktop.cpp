/*
 * Tests a classroom client at two levels. Some functions build its widgets inside the test process
 * and check geometry, keys, touch or plain data. Others start whole programs, as TestMember or
 * QProcess, that meet through a CloudServer, act in one of them and then look at what another one
 * reports. Such effects arrive late, so they are polled with the QTRY_ macros; a plain QVERIFY or
 * QCOMPARE stands where the answer must already hold when the command returns. Clicks that raise a
 * question go out with tell, the question is awaited through "dialog", and "press" answers it. The
 * server is declared ahead of the members that take it, so it outlives them.
 */
#include <support/relay.h>
#include <support/testmember.h>
#include <support/widgetaudit.h>

#include <hostresources.h>
#include <shell/boardpalette.h>
#include <shell/classroomarea.h>
#include <shell/classroomwindow.h>
#include <shell/clouddiskpanel.h>
#include <shell/filelist.h>
#include <shell/fileplaces.h>
#include <shell/lostwork.h>
#include <shell/posters.h>
#include <shell/seatstrip.h>
#include <shell/shellstyle.h>
#include <shell/toast.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <cloud/places.h>

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvosettings.h>
#include <KvoBase/wholefile.h>
#include <KvoPainter/boarddocument.h>
#include <KvoPainter/boardtools.h>
#include <KvoPainter/edbfile.h>
#include <LessonRoom/decoration.h>

#include <QDir>
#include <QGuiApplication>
#include <QHelpEvent>
#include <QLabel>
#include <QLineEdit>
#include <QScopeGuard>
#include <QScreen>
#include <QScrollBar>
#include <QScroller>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTemporaryFile>
#include <QTest>
#include <QToolButton>
#include <QToolTip>
#include <QWindow>

#include <algorithm>
#include <atomic>
#include <csignal>
#include <set>

// Test data travels in QVariants. Without this declaration LostWork could be neither a column for
// addColumn nor fetched with QFETCH.
Q_DECLARE_METATYPE(LostWork)

// The only other one there.
static void letOperate(TestMember &teacher, TestMember &student)
{
    // The count includes the teacher, so two means that the student has arrived. A click before
    // that would find nobody to authorise. The student's own state is polled afterwards, because
    // the permission reaches his program some time after the click.
    QTRY_COMPARE(teacher.state("members").toArray().size(), 2);
    teacher.ask("click", {{"widget", "authorityButton"}});
    QTRY_VERIFY(student.state("authority").toBool());
}

// Answers the question that leaving raises when there are drawings to lose; it fails if no
// question comes. It returns as soon as the answer is sent, not when the member has left or the
// upload is done, so each caller waits for the effect that it needs.
static void saveBoardsAndLeave(TestMember &member)
{
    member.tell("click", {{"widget", "leaveButton"}});
    QTRY_VERIFY(!member.ask("dialog").isNull());
    member.tell("press", {{"button", "Save boards and leave"}});
}

// QTest runs the private slots in the order of their declaration. A slot ending in _data fills the
// table for the slot of the same name, which then runs once for each row. The _data functions
// therefore have to keep their names in step with their tests, and a test that isn't declared
// among the slots doesn't run.
class TestDesktop : public QObject
{
    Q_OBJECT

private slots:
    // Runs once, ahead of all test functions, so the texts are there before a window is built in
    // this process.
    void initTestCase() { installHostTexts(); }
    void auditFindsFaults();
    void windowHasAllTextsAndPictures_data();
    void windowHasAllTextsAndPictures();
    void saysWhatStandsInTheWay_data();
    void saysWhatStandsInTheWay();
    void helpNeedsNoDisplay();
    void onesNameMakesAnotherPerson();
    void signalEndsItLikeTheUser();
    void interruptAsksWhereDrawingsWouldGo();
    void studentsGoOnWithoutTheirTeacher();
    void whatOtherProgramsPutOnTheDiskIsListed();
    void damagedSettingsAreReported();
    void cloudConfiguresTheClient();
    void cloudOutlivesItsUsers();
    void memberComesAndGoes();
    void lastOneWhoLeavesIsAsked();
    void asksAgainOnlyAboutMore_data();
    void asksAgainOnlyAboutMore();
    void teachersHearWhatIsLost();
    void drawingsCanBeTakenHome();
    void hearsOfLinesOnWhatDoesntLoad_data();
    void hearsOfLinesOnWhatDoesntLoad();
    void isNotAskedAboutWhatIsSaved();
    void savedBoardKeepsWhatOthersRubOut();
    void twoWhoLeaveSaveOneBoard();
    void teacherCanSaveCorrections();
    void whatAClassHasDrawnIsWhoseBoardItIs_data();
    void whatAClassHasDrawnIsWhoseBoardItIs();
    void toolTipsLookAlike();
    void cloudDiskKnowsTheKeyboard();
    void changedDiskKeepsTheChosenFile();
    void newFilesMoveNoneThatShows();
    void fingerScrollsTheDisk();
    void filesLieWhereTheyBelong_data();
    void filesLieWhereTheyBelong();
    void placesListWhatTheCloudSays();
    void noticesWaitForEachOther();
    void toolsCanBeMoved();
    void toolsShowWhatIsInHand();
    void smallerWindowBringsAllSeats();
    void fullScreenLeavesTheCoursewareFree();
    void doubleClickClearsNothing();
    void doubleClickClosesOneWindow_data();
    void doubleClickClosesOneWindow();
    void doubleClickShows_data();
    void doubleClickShows();
    void itsButtonBringsAMinimisedWindowBack();
    void secondPressClosesItsMenu();
    void classSharesOneBoard();
    void pictureIsNotHidden();
    void boardGivesBackWhatItShowed();
    void teacherLetsAStudentOperate();
    void extendedScreenDisturbsNobody();
    void extendedScreenStaysInView();
    void extendedScreenFollowsItsTeacher();
    void allWindowsHaveTextsAndPictures();
};

// The audit serves all windows, so it has to see what it is there for.
void TestDesktop::auditFindsFaults()
{
    // Three widgets carry one planted fault each, and a fourth has none. Each has a place of its
    // own, so none covers another and no fault is caused by the layout.
    QWidget window;
    window.setFixedSize(200, 100);
    QLabel untranslated(QStringLiteral("ID_Nowhere"), &window);
    QLabel cutOff(QStringLiteral("A text that is much longer than the label"), &window);
    cutOff.setGeometry(0, 20, 80, 20);
    // A border and a background colour draw a box, but tell nobody what the button does. The audit
    // must not take them for a picture.
    QToolButton blank(&window);
    blank.setStyleSheet(QStringLiteral("border: 1px solid red; border-radius: 4px; background: blue;"));
    blank.setGeometry(0, 50, 24, 24);
    // This button has no icon and no text, yet shows a picture that comes from the style sheet
    // alone. It must not be reported; otherwise there would be four faults instead of three.
    QToolButton drawn(&window);
    drawn.setStyleSheet(QStringLiteral("border: none; image: url(:/desktop/images/close.svg);"));
    drawn.setGeometry(40, 50, 24, 24);
    window.show();

    const QStringList faults = WidgetAudit::faults(&window);
    // The exact count proves both directions: the three planted faults are found and the drawn
    // button is accepted. The checks below rely on the faults being listed in the order in which
    // the widgets were created.
    QCOMPARE(faults.size(), 3);
    QVERIFY(faults.at(0).contains(QLatin1String("ID_Nowhere")));
    QVERIFY(faults.at(1).contains(QLatin1String("too small")));
    QVERIFY(faults.at(2).contains(QLatin1String("neither picture nor text")));
}

// Both rows run the same checks, since the mode changes how the window is decorated and with it
// the room that its texts have.
void TestDesktop::windowHasAllTextsAndPictures_data()
{
    QTest::addColumn<bool>("isElectronic");
    QTest::newRow("computer") << false;
    QTest::newRow("big board") << true;
}

void TestDesktop::windowHasAllTextsAndPictures()
{
    QFETCH(bool, isElectronic);
    Decoration::setElectronicMode(isElectronic);
    // The mode is set through a static function and thus outlives the window. The guard puts it
    // back even when a failed check returns early; else the following tests of this process would
    // run in the big board's mode. It has to be set before the window is built.
    const auto restore = qScopeGuard([] { Decoration::setElectronicMode(false); });
    ClassroomSession session;
    session.room = session.classroomName = QStringLiteral("Biology 7b");
    session.role = ClassroomSession::Teacher;
    session.userId = 1000;
    session.userName = QStringLiteral("Clara Weiss");
    session.isLocal = true;
    ClassroomWindow window(session);
    // The smallest size allowed is the hardest case: a text that fits here isn't cut off in a
    // larger window.
    window.resize(window.minimumSize());
    window.show();
    window.joinClass();
    QVERIFY(QTest::qWaitForWindowExposed(&window));
    QCOMPARE(WidgetAudit::faults(&window), QStringList());
    const auto *palette = window.findChild<QWidget *>(QStringLiteral("boardPalette"));
    // The palette's geometry is relative to its parent, so this comparison holds as long as the
    // palette is a direct child of the area.
    QVERIFY(window.area()->rect().contains(palette->geometry()));
    auto *notice = window.findChild<Toast *>();
    notice->showText(QStringLiteral("Mia Berg has closed it."));
    // The palette's rectangle is mapped to the window first, so that both rectangles are measured
    // from the same corner. A notice must not cover the tools.
    QVERIFY(!notice->geometry().intersects(QRect(palette->mapTo(&window, QPoint()), palette->size())));

    // Outside a class the window shows something else, so it is audited a second time.
    window.leaveClass();
    QCOMPARE(WidgetAudit::faults(&window), QStringList());
}

// Each row gives the arguments and a part of the message that the program must print. Only the
// telling part is compared, so the rest of the sentence may be reworded.
void TestDesktop::saysWhatStandsInTheWay_data()
{
    QTest::addColumn<QStringList>("arguments");
    QTest::addColumn<QString>("message");

    // split makes two arguments of this, "--courseware" and the path, while the next row joins
    // option and value with "=". Both spellings are covered that way.
    QTest::newRow("no plugin") << QStringLiteral("--courseware /nowhere/lib.so").split(' ')
                               << QStringLiteral("/nowhere/lib.so");
    // The program's own file exists and can be read, but isn't a plugin, so it gets past a mere
    // check for existence. The macro must be a string literal, because it is joined to the one
    // before it when this is compiled.
    QTest::newRow("another library") << QStringList{QStringLiteral("--courseware=" CLASSROOM_PROGRAM)}
                                     << QStringLiteral("no plugin of this client");
    // Seats go from 0 to 99, so 100 is the first number that has to be refused.
    QTest::newRow("no seat") << QStringList{QStringLiteral("--student=100")}
                             << QStringLiteral("from 0 to 99");
    QTest::newRow("a word too many") << QStringList{QStringLiteral("class.png")}
                                     << QStringLiteral("\"class.png\" belongs to no option");
    // A name of blanks, a tab and a line break isn't empty, but nobody could read it. It has to be
    // refused like an empty one.
    QTest::newRow("room without a name")
        << QStringList{QStringLiteral("--room= \t\n")} << QStringLiteral("needs a name");
}

// Starts the program with arguments that it has to refuse, and expects it to end by itself with an
// explanation on its standard error.
void TestDesktop::saysWhatStandsInTheWay()
{
    QFETCH(QStringList, arguments);
    QFETCH(QString, message);

    QProcess classroom;
    classroom.start(QStringLiteral(CLASSROOM_PROGRAM),
        arguments << QStringLiteral("--students=0") << QStringLiteral("--picture=/dev/null"));
    QVERIFY(classroom.waitForFinished());
    // NormalExit and a code other than 0 belong together: a crash would fail the first check, and
    // starting in spite of the bad argument would fail the wait above or the code below.
    QCOMPARE(classroom.exitStatus(), QProcess::NormalExit);
    QVERIFY(classroom.exitCode() != 0);
    const QString output = QString::fromUtf8(classroom.readAllStandardError());
    QVERIFY2(output.contains(message), qPrintable(output));
}

void TestDesktop::helpNeedsNoDisplay()
{
    QProcess classroom;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    // Without DISPLAY Qt's X11 platform can't start. The help therefore has to be printed before
    // the program sets up anything graphical. The rest of the environment stays as it is.
    environment.remove("DISPLAY");
    classroom.setProcessEnvironment(environment);
    classroom.start(CLASSROOM_PROGRAM, {"--help"});
    QVERIFY(classroom.waitForFinished());
    QVERIFY(classroom.readAllStandardOutput().contains("--room"));
}

// By "Add a student" once the first one has gone. So does an assistant's role.
void TestDesktop::onesNameMakesAnotherPerson()
{
    const CloudServer cloud;
    // The member is a temporary that lives until its id has been read, so these people come one
    // after the other. The id arrives as a JSON number and is therefore a double, which holds
    // whole numbers exactly up to 2^53.
    const auto idOf = [&cloud](int seat, const QStringList &arguments) {
        return TestMember(seat, cloud, arguments).state("userId").toDouble();
    };
    // Seat 1 without a name and seat 1 as "Mia Berg" must give the same id further down, so that
    // is the seat's own name. At seat 0 the name changes nothing: the teacher stays the same
    // person even as "Anna".
    const double anna = idOf(1, {"--user=Anna"}), mia = idOf(1, {}), clara = idOf(0, {});
    QCOMPARE(idOf(1, {"--user=Anna"}), anna);
    QCOMPARE(idOf(1, {"--user=Mia Berg"}), mia);
    QCOMPARE(idOf(0, {"--user=Anna"}), clara);
    // A set drops duplicates. Six people go in, so a size of 5 would mean that two of them share
    // an id, for example Anna as a student and Anna as an assistant.
    const std::set<double> all{anna, mia, clara, idOf(1, {"--user=Ben"}), idOf(1, {"--assistant"}),
        idOf(1, {"--assistant", "--user=Anna"})};
    QCOMPARE(int(all.size()), 6);
}

void TestDesktop::signalEndsItLikeTheUser()
{
    QProcess classroom;
    classroom.start(
        QStringLiteral(CLASSROOM_PROGRAM), {QStringLiteral("--students=0"), QStringLiteral("--records")});
    // Each read empties the pipe, and the message may come in pieces. The pieces are collected
    // here, so "is loaded" is found even when one poll ends in the middle of it. A signal sent
    // earlier might reach a program that isn't ready for it.
    QByteArray output;
    QTRY_VERIFY((output += classroom.readAllStandardError()).contains("is loaded"));
    classroom.terminate();
    QVERIFY(classroom.waitForFinished());
    // terminate sends SIGTERM. A program that doesn't handle it is ended by the system, which
    // QProcess reports as CrashExit; NormalExit with code 0 shows that it closed down by itself.
    QCOMPARE(classroom.exitStatus(), QProcess::NormalExit);
    QCOMPARE(classroom.exitCode(), 0);
}

void TestDesktop::interruptAsksWhereDrawingsWouldGo()
{
    const CloudServer cloud;
    const QTemporaryDir disk;
    // The assistant uses the same disk folder as the teachers below, because that decides which
    // class a program is in. What is drawn here is what the teacher's program would have to ask
    // about.
    TestMember assistant(5, cloud, {"--assistant", "--disk=" + disk.path()});
    assistant.ask("click", {{"widget", "penButton"}});
    assistant.ask(
        "drag", {{"widget", "classBoard"}, {"path", QJsonArray{QJsonArray{200, 200}, QJsonArray{300, 300}}}});
    // The first SIGINT only raises the question. In round one a second SIGINT ends the program. In
    // round two SIGHUP follows and must leave it running for another second, and then SIGTERM ends
    // it. The last signal of each list is thus the one that has to work.
    for (const QVector<int> &next : {QVector<int>{SIGINT}, {SIGHUP, SIGTERM}}) {
        QProcess teacher;
        teacher.start(CLASSROOM_PROGRAM,
            {"--students=0", "--room=" + TestMember::room(), "--cloud=" + cloud.address(),
                "--disk=" + disk.path()});
        QTRY_COMPARE(assistant.state("members").toArray().size(), 2);
        QTest::qWait(500); // what is drawn there comes next
        ::kill(pid_t(teacher.processId()), SIGINT);
        for (const int signal : next) {
            QVERIFY(!teacher.waitForFinished(1000)); // its user is being asked
            ::kill(pid_t(teacher.processId()), signal);
        }
        QVERIFY(teacher.waitForFinished());
        // The first teacher must be gone from the class before the next round starts; else the
        // count of two there could be his, and the signal would go to a program that hasn't joined
        // yet.
        QTRY_COMPARE(assistant.state("members").toArray().size(), 1);
    }
}

// And who comes back finds them, in place of new ones.
void TestDesktop::studentsGoOnWithoutTheirTeacher()
{
    const CloudServer cloud;
    const QTemporaryDir disk, otherDisk;
    // The observer has the teacher's disk and so lands in the same class; the stranger has another
    // one. Counting through the observer works while the teacher's program is dead.
    TestMember observer(5, cloud, {"--disk=" + disk.path()});
    TestMember stranger(6, cloud, {"--disk=" + otherDisk.path()});
    const auto members = [&observer] { return observer.state("members").toArray().size(); };
    const QStringList arguments{"--students=1", "--room=" + TestMember::room(), "--cloud=" + cloud.address(),
        "--disk=" + disk.path()};
    QProcess teacher;
    teacher.start(CLASSROOM_PROGRAM, arguments);
    // Three are the observer, the teacher and the one student that "--students=1" starts along
    // with the teacher.
    QTRY_COMPARE(members(), 3);
    QCOMPARE(stranger.state("members").toArray().size(), 1); // his class shows other files
    // kill gives the program no chance to tidy up or to end its student. Two must remain, the
    // observer and that student.
    teacher.kill();
    QTRY_COMPARE(members(), 2);

    QProcess again;
    again.start(CLASSROOM_PROGRAM, arguments + QStringList{"--records"});
    // Again three, not four: the second teacher takes the student who is still there. Had it
    // started another one, the count after its end would be three instead of two.
    QTRY_COMPARE(members(), 3);
    again.terminate();
    QVERIFY(again.waitForFinished());
    QTRY_COMPARE(members(), 2);
    // pkill gives 0 when at least one process matched. "-f" compares the whole command line, and
    // "--" ends the options, since the pattern itself begins with dashes. The room's name in it
    // keeps other students on this computer out of it.
    QCOMPARE(
        QProcess::execute("pkill", {"-TERM", "-f", "--", "--student 1 --room=" + TestMember::room()}), 0);
    QTRY_COMPARE(members(), 1); // there was one
}

// The list may stand open.
void TestDesktop::whatOtherProgramsPutOnTheDiskIsListed()
{
    const CloudServer cloud;
    const QTemporaryDir disk;
    TestMember teacher(0, cloud, {"--disk=" + disk.path()});
    // Counts how often the list of files has been fetched. The first fetch is awaited before the
    // folder is made; otherwise that one could already contain it, and a second fetch would prove
    // nothing.
    const auto listings = [&cloud] { return cloud.requests("desktop/files").size(); };
    QTRY_COMPARE(listings(), 1);
    QVERIFY(QDir(disk.path()).mkdir("a file or folder"));
    QTRY_COMPARE(listings(), 2);
}

void TestDesktop::damagedSettingsAreReported()
{
    QTemporaryFile settings;
    QVERIFY(settings.open());
    // Bytes that don't form a settings file. The file is closed before the program starts, so that
    // all of them are on the disk by then.
    settings.write("no settings\x01\xff[");
    settings.close();
    // A program that is started inherits this variable. It is taken away again right after the
    // member exists, so that later tests don't start with the damaged file.
    qputenv("QUARNEL_SETTINGS", settings.fileName().toLocal8Bit());
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    qunsetenv("QUARNEL_SETTINGS");
    const QJsonValue notice = teacher.ask("read",
        {{QStringLiteral("widget"), QStringLiteral("toast")},
            {QStringLiteral("property"), QStringLiteral("text")}});
    QVERIFY2(
        notice.toString().contains(QLatin1String("settings file is damaged")), qPrintable(notice.toString()));
}

void TestDesktop::cloudConfiguresTheClient()
{
    const QTemporaryDir folder;
    const QString settings = folder.filePath(QStringLiteral("settings.ini"));
    const QString key = QStringLiteral("m3u8First");
    CloudServer cloud;
    // The cloud answers false, while the check below passes true as the default. A key that was
    // never stored would give true, so false can only come from the answer having been written to
    // the file.
    cloud.setAnswers(CloudApi::Configuration, {CloudAnswer::success(QJsonObject{{key, false}})});
    qputenv("QUARNEL_SETTINGS", settings.toLocal8Bit());
    TestMember teacher(0, cloud);
    qunsetenv("QUARNEL_SETTINGS");
    // Each poll builds a new KvoSettings on the file that the other program writes, so it doesn't
    // look at values read earlier.
    QTRY_VERIFY(!KvoSettings(settings, {}).getBackgroundConfig(key, true).toBool());
}

// One for all programs of a user, at one address, whichever of them ends.
void TestDesktop::cloudOutlivesItsUsers()
{
    // Finds the shared cloud by its socket in the user's runtime folder. QDir lists sockets only
    // with the System filter. Unless there is exactly one, the result is 0, so that an old socket
    // beside a new one counts as "not known yet" and the callers go on polling.
    const auto cloudProcess = [] {
        const QDir folder(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation));
        const QStringList sockets = folder.entryList({"quarnel-cloud-*"}, QDir::System);
        return sockets.size() == 1 ? processAt(folder.filePath(sockets.first())) : 0;
    };
    const CloudServer unused;
    const QStringList usersCloud{"--cloud="};
    TestMember teacher(0, unused, usersCloud), student(1, unused, usersCloud);
    const QJsonValue address = teacher.state("cloud");
    QCOMPARE(student.state("cloud"), address);
    QTRY_VERIFY(cloudProcess() > 0); // that of another class may only be ending
    // Remembered in order to tell apart two things that look the same from outside: the same
    // process living on, and a new one at the same address.
    const pid_t first = cloudProcess();

    teacher.kill();
    // The user who came first has been killed, and the next one must find the same process at the
    // same address. The cloud doesn't depend on the program that was there first.
    TestMember again(0, unused, usersCloud);
    QCOMPARE(again.state("cloud"), address);
    QCOMPARE(cloudProcess(), first);
    ::kill(first, SIGKILL);
    // Now the cloud itself is killed. Another process has to take its place, and at the old
    // address, since the programs that are running go on using that one.
    QTRY_VERIFY(cloudProcess() > 0 && cloudProcess() != first);
    QCOMPARE(again.state("cloud"), address);
    // An address alone proves little. A file opened by the teacher must reach the student, and a
    // page count above 0 shows that its content was fetched, too.
    again.ask("open", {{"file", "The water cycle.pdf"}});
    FirstWindow document(student);
    QTRY_VERIFY(!document.id().isEmpty());
    QTRY_VERIFY(document.ask("document").toObject()["pages"].toInt() > 0);
}

// What the teacher opens is there for a student who comes late, leaves or loses the connection.
void TestDesktop::memberComesAndGoes()
{
    const CloudServer cloud;
    // The name holds what is special somewhere on its way: "../" and quotes in paths and command
    // lines, "%1" in QString::arg, a line break in messages, and characters beyond ASCII. Both
    // members have to end up in the same room with it.
    const QStringList oddRoom{QStringLiteral("--room=../Größe \"7b\" %1 \n🙂")};
    TestMember teacher(0, cloud, oddRoom);
    teacher.ask("share", {{QStringLiteral("window"), QStringLiteral("lesson")}});

    TestMember student(1, cloud, oddRoom);
    const QString lesson = QStringLiteral("lesson");
    // 100 stands for a window that is visible in full, so the lesson has not only arrived but
    // isn't covered either.
    QTRY_COMPARE(student.visiblePart(lesson), 100);
    QTRY_COMPARE(teacher.state("members").toArray().size(), 2);

    student.ask("leave");
    // His own state holds at once, but the window's end and the teacher's list are polled, since
    // they follow after the command has returned.
    QVERIFY(!student.state("inClass").toBool());
    QTRY_VERIFY(student.window(lesson).isEmpty());
    QTRY_COMPARE(teacher.state("members").toArray().size(), 1);

    student.ask("join");
    QTRY_COMPARE(student.visiblePart(lesson), 100);

    // The page is turned just before the connection is cut. Whether or not the student still hears
    // of it, page 2 must be there after his return, so the state has to be brought up to date, not
    // just the connection.
    teacher.ask("turnTo", {{QStringLiteral("window"), lesson}, {QStringLiteral("page"), 2}});
    student.ask("cut");
    QTRY_COMPARE(teacher.state("members").toArray().size(), 2);
    QTRY_COMPARE(student.visiblePart(lesson), 100);
    QTRY_COMPARE(student.ask("page", {{QStringLiteral("window"), lesson}}).toInt(), 2);
}

// What was drawn is gone five minutes later.
void TestDesktop::lastOneWhoLeavesIsAsked()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud), student(1, cloud);
    QTRY_COMPARE(teacher.state("members").toArray().size(), 2);
    const QJsonObject leave{{QStringLiteral("widget"), QStringLiteral("leaveButton")}};
    student.ask("click", leave);
    QTRY_COMPARE(teacher.state("members").toArray().size(), 1);
    // The board is empty, so no question may come up although this is the last member. The next
    // line would find her still in the class if one did.
    teacher.ask("click", leave); // nothing is written
    QVERIFY(!teacher.state("inClass").toBool());

    student.ask("join");
    teacher.ask("join");
    QTRY_COMPARE(student.state("members").toArray().size(), 2);
    teacher.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.5, 0.5}}});
    // The student must have the line before the teacher goes; otherwise there would be nothing
    // that he could be asked about later.
    QTRY_VERIFY(!student.ask("boardContent").toArray().isEmpty());
    // She is asked although the student stays, because she may want to keep what is drawn. Her
    // "Leave" does not settle it for him: he is asked in his turn when he goes as the last one.
    teacher.tell("click", leave);
    QTRY_VERIFY(!teacher.ask("dialog").isNull());
    teacher.tell("press", {{"button", "Leave"}});
    QTRY_VERIFY(!teacher.state("inClass").toBool());
    teacher.takePicture("left the class");
    QTRY_COMPARE(student.state("members").toArray().size(), 1);
    // "Cancel" comes first and must leave him in the class; the second round shows that the
    // question comes up again after that. The comparison goes through QByteArray because two plain
    // character pointers would be compared by address.
    for (const char *answer : {"Cancel", "Leave"}) {
        student.tell("click", leave);
        QTRY_VERIFY(!student.ask("dialog").isNull());
        student.takePicture("last one leaves");
        student.tell("press", {{"button", answer}});
        QTRY_COMPARE(student.state("inClass").toBool(), answer == QByteArray("Cancel"));
    }
}

// Each row holds what the first question told, what would be lost at the moment of the answer, and
// whether that calls for another question.
void TestDesktop::asksAgainOnlyAboutMore_data()
{
    QTest::addColumn<LostWork>("told");
    QTest::addColumn<LostWork>("lost");
    QTest::addColumn<bool>("isAsked");
    // The three lists of LostWork are filled in this order: boards, documents, and windows in
    // which something was typed. The flags are set separately, as below.
    const LostWork nothing, board{{"Rivers"}, {}, {}}, document{{}, {"Trip.pdf"}, {}};
    // Takes its argument by value, so the same work can stand in a row both with others present
    // and alone.
    const auto alone = [](LostWork work) {
        work.isLastHere = true;
        return work;
    };
    QTest::newRow("nothing is lost") << nothing << alone(nothing) << false;
    QTest::newRow("only what he has typed") << nothing << LostWork{{}, {}, {"Browser"}} << true;
    // Being alone is not enough for a new question; something must still be lost. With the same
    // board unsaved, the next row asks, because those who could have saved it have gone.
    QTest::newRow("the others have gone, and it is saved") << board << alone(nothing) << false;
    QTest::newRow("the others have gone, and nobody saves it") << board << alone(board) << true;
    QTest::newRow("nobody could save it anyway") << document << alone(document) << false;
    // Names are counted, not just looked up. One "Rivers" was told and two are lost now, so one of
    // them is news although the name isn't.
    QTest::newRow("there is another one of that name")
        << board << LostWork{{"Rivers", "Rivers"}, {}, {}} << true;
    // All lists are empty here. The flag alone has to bring the question back when he is the last
    // one.
    LostWork closed = alone(nothing);
    closed.hasClosed = true;
    QTest::newRow("what the others would have saved") << nothing << closed << true;
}

void TestDesktop::asksAgainOnlyAboutMore()
{
    // The comparison has a direction: what is lost now is asked whether it goes beyond what was
    // told. The other way round, saved work would raise questions, too.
    QFETCH(const LostWork, told);
    QFETCH(const LostWork, lost);
    QTEST(lost.isMoreThan(told), "isAsked");
}

// The others go on without her, and don't know what she wants to keep. They may leave while she reads. A
// student who can't open the document isn't asked.
void TestDesktop::teachersHearWhatIsLost()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, cloud), student(1, cloud), assistant(2, cloud, {"--assistant"});
    QTRY_COMPARE(teacher.state("members").toArray().size(), 3);
    // The same line is drawn twice, on the class board and on the document, so the question has
    // two things to name.
    const QJsonObject line{{"colour", "#ff0000"}, {"place", QJsonArray{0.3, 0.3}}};
    teacher.ask("drawLine", line);
    teacher.ask("open", {{"file", "The water cycle.pdf"}});
    FirstWindow document(teacher);
    QTRY_VERIFY(!document.id().isEmpty());
    // Pages are awaited first, because the window exists before its document is loaded and the
    // line has to land on a page.
    QTRY_VERIFY(document.ask("document").toObject()["pages"].toInt() > 0);
    QVERIFY(document.ask("drawLine", line).toBool());
    teacher.tell("click", {{"widget", "leaveButton"}});
    QTRY_VERIFY(!teacher.ask("dialog").isNull());
    // The question's texts are joined to one string, so that the check doesn't depend on which
    // label names what. Both places have to be in it.
    const QString question = teacher.ask("dialog")["texts"].toVariant().toStringList().join(' ');
    QVERIFY2(question.contains("Class board") && question.contains("water cycle"), qPrintable(question));
    teacher.takePicture("drawings on a document");
    assistant.ask("leave");
    // ask is enough for the student, since no question may open. The teacher is still there with
    // hers on the screen, and only afterwards is she alone in the class.
    student.ask("click", {{"widget", "leaveButton"}});
    QVERIFY(!student.state("inClass").toBool());
    QTRY_COMPARE(teacher.state("members").toArray().size(), 1);
    teacher.tell("press", {{"button", "Save boards and leave"}});
    QTRY_VERIFY(!teacher.state("inClass").toBool()); // one answer is enough
    // One upload for two drawings: the class board becomes a file, while the lines on the document
    // don't become a second one.
    QTRY_COMPARE(cloud.requests(CloudApi::UploadFile).size(), 1);

    student.ask("join");
    FirstWindow same(student);
    // The document comes back with its ink when the student joins again. He is alone now, and
    // still no question may keep him from leaving.
    QTRY_VERIFY(!same.id().isEmpty() && same.ask("hasInk").toBool());
    student.ask("click", {{"widget", "leaveButton"}});
    QVERIFY(!student.state("inClass").toBool());
}

// The others go on, and the class ends without the teacher who has opened the picture.
void TestDesktop::drawingsCanBeTakenHome()
{
    const QTemporaryDir disk;
    CloudServer cloud;
    // The files and the records about them get separate folders in a temporary directory, so
    // nothing of this lesson outlives the test.
    cloud.setHandler(CoursewareFolder::sample({disk.path(), disk.path() + "/.records"}));
    TestMember owner(0, cloud), student(1, cloud);
    letOperate(owner, student);
    owner.ask("open", {{"file", "Landscape.png"}});
    // The content has one entry, the picture itself. The line that is drawn later makes it two.
    QTRY_COMPARE(student.ask("boardContent").toArray().size(), 1);
    const QJsonObject leave{{"widget", "leaveButton"}};
    owner.ask("click", leave); // nobody has drawn on it
    QVERIFY(!owner.state("inClass").toBool());

    owner.ask("join");
    QVERIFY(student.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.1, 0.1}}}).toBool());
    QTRY_COMPARE(owner.ask("boardContent").toArray().size(), 2);
    // Taking the picture off empties the board for all, but doesn't settle what was drawn on it.
    // The owner is asked nevertheless when she leaves.
    owner.ask("click", {{"widget", "removePoster"}});
    QTRY_VERIFY(student.ask("boardContent").toArray().isEmpty());
    owner.tell("click", leave);
    QTRY_VERIFY(!owner.ask("dialog").isNull());
    owner.tell("press", {{"button", "Leave"}});
    QTRY_VERIFY(!owner.state("inClass").toBool());
    // Each attempt joins, waits and tries to leave. Without a question she is out again, and the
    // next attempt starts over. With one, the dialog stays open, and the steps after the loop
    // answer it; so nothing may close it in between.
    const auto isAskedAgain = [&] { // once the picture has come again
        owner.ask("join");
        QTest::qWait(500);
        owner.tell("click", leave);
        return !owner.ask("dialog").isNull();
    };
    QTRY_VERIFY(isAskedAgain());
    owner.takePicture("drawings can be saved");
    owner.tell("press", {{"button", "Save boards and leave"}});
    QTRY_VERIFY(!owner.state("inClass").toBool());
    QTRY_COMPARE(cloud.requests(CloudApi::UploadFile).size(), 1);
    const CloudRequest upload = cloud.requests(CloudApi::UploadFile).first();
    const QString fileName = upload.fields.value("fileName");
    // The name is made of the picture's name without its suffix, the day and ".edb". That way the
    // drawing lies beside the picture and doesn't replace it.
    QCOMPARE(fileName, "Landscape " + QDate::currentDate().toString(Qt::ISODate) + ".edb");
    // What was uploaded must be readable as a board again. The picture alone would be one edit, so
    // more than one means that the student's line is in the file.
    const std::optional<EdbFile> saved = EdbFile::fromBytes(upload.body);
    QVERIFY(saved && saved->edits.size() > 1); // beside the picture

    QTRY_COMPARE(student.state("members").toArray().size(), 1);
    student.ask("click", leave); // nothing is lost any more
    QVERIFY(!student.state("inClass").toBool());

    // The next lesson goes on with what was saved.
    TestMember next(0, cloud);
    // What is opened now is a saved board, not a picture. Drawing on it must go into the same
    // file: there is a second upload, with the name unchanged, without the day being added once
    // more.
    next.ask("open", {{"file", fileName}});
    QTRY_VERIFY(!next.ask("boardContent").toArray().isEmpty());
    QVERIFY(next.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.5, 0.5}}}).toBool());
    saveBoardsAndLeave(next);
    QTRY_COMPARE(cloud.requests(CloudApi::UploadFile).size(), 2);
    QCOMPARE(cloud.requests(CloudApi::UploadFile).last().fields.value("fileName"), fileName);
    const auto notice = [&next] { return next.ask("read", {{"widget", "toast"}, {"property", "text"}}); };
    QTRY_VERIFY(notice().toString().contains("is saved")); // else her next program sends it again
}

// Slow and refused differ in when the program learns of it: a refusal comes soon, a slow answer
// not before the question has to be asked. In the third row the picture isn't even on the board
// any more.
void TestDesktop::hearsOfLinesOnWhatDoesntLoad_data()
{
    QTest::addColumn<bool>("isRefused");
    QTest::addColumn<bool>("isShown");
    QTest::newRow("slow") << false << true;
    QTest::newRow("refused") << true << true;
    QTest::newRow("refused, taken off") << true << false;
}

// The picture that they are on was saved before.
void TestDesktop::hearsOfLinesOnWhatDoesntLoad()
{
    QFETCH(bool, isRefused);
    QFETCH(bool, isShown);
    const QTemporaryDir disk;
    CloudServer cloud;
    const CoursewareFolder folder = CoursewareFolder::sample({disk.path(), disk.path() + "/.records"});
    // Off at first, so that the picture loads and its first line can be saved. The flag is atomic
    // because the test changes it while the server may be answering a request.
    std::atomic<bool> isOff = false;
    cloud.setHandler([&](const CloudRequest &request) {
        // Only requests for the picture are disturbed. The class itself and the other files go on
        // as usual.
        if (!isOff || !request.path.contains("Landscape"))
            return folder.answer(request);
        if (isRefused)
            return CloudAnswer::refused(503);
        CloudAnswer answer = folder.answer(request);
        // Longer than the wait below and the five seconds of a QTRY_ check together. The question
        // has to come while the picture is still on its way; it can't be passed by waiting for the
        // picture.
        answer.delayMs = 8000;
        return answer;
    });
    TestMember owner(0, cloud), student(1, cloud);
    letOperate(owner, student);
    owner.ask("open", {{"file", "Landscape.png"}});
    QTRY_COMPARE(student.ask("boardContent").toArray().size(), 1);
    QVERIFY(student.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.1, 0.1}}}).toBool());
    QTRY_COMPARE(owner.ask("boardContent").toArray().size(), 2);
    saveBoardsAndLeave(owner);
    QTRY_VERIFY(!owner.state("inClass").toBool());
    // The upload is awaited before the green line is drawn, so the saved file can't contain it.
    // That line is what would be lost at the end.
    QTRY_COMPARE(cloud.requests(CloudApi::UploadFile).size(), 1);
    QVERIFY(student.ask("drawLine", {{"colour", "#00ff00"}, {"place", QJsonArray{0.3, 0.3}}}).toBool());
    if (!isShown)
        student.ask("click", {{"widget", "removePoster"}});

    isOff = true;
    // She comes after the save and can't load the picture. All that she knows of the lines comes
    // from the class, and once the student is killed, nobody else is left who has them.
    TestMember assistant(2, cloud, {"--assistant"});
    QTRY_COMPARE(assistant.state("members").toArray().size(), 2);
    student.kill();
    QTRY_COMPARE(assistant.state("members").toArray().size(), 1);
    QTest::qWait(1000); // what is refused has failed by then
    assistant.tell("click", {{"widget", "leaveButton"}});
    QTRY_VERIFY(!assistant.ask("dialog").isNull());
}

// Once the student is alone, his program fetches what was taken off.
void TestDesktop::isNotAskedAboutWhatIsSaved()
{
    CloudServer cloud;
    const CoursewareFolder folder = CoursewareFolder::sample();
    std::atomic<bool> isSlow = false;
    // Everything is answered correctly here, the picture just late. A program that waited for it
    // before letting him go would still be waiting when the check at the end gives up.
    cloud.setHandler([&](const CloudRequest &request) {
        CloudAnswer answer = folder.answer(request);
        if (isSlow && request.path.contains("Landscape"))
            answer.delayMs = 8000;
        return answer;
    });
    TestMember teacher(0, cloud), student(1, cloud);
    QTRY_COMPARE(teacher.state("members").toArray().size(), 2);
    teacher.ask("open", {{"file", "Landscape.png"}});
    QTRY_COMPARE(student.ask("boardContent").toArray().size(), 1);
    QVERIFY(teacher.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.1, 0.1}}}).toBool());
    teacher.ask("click", {{"widget", "removePoster"}});
    QTRY_VERIFY(student.ask("boardContent").toArray().isEmpty());
    // Set before the teacher goes, because from the moment when the student is alone his program
    // may fetch the picture again.
    isSlow = true;
    saveBoardsAndLeave(teacher);
    QTRY_COMPARE(student.state("members").toArray().size(), 1);
    // Sent with tell, so that an unwanted question would show in the check below instead of
    // holding up this command. He has to be out within the five seconds that it polls.
    student.tell("click", {{"widget", "leaveButton"}});
    QTRY_VERIFY(!student.state("inClass").toBool());
}

// Who comes back goes on in one file, but not with less than it holds.
void TestDesktop::savedBoardKeepsWhatOthersRubOut()
{
    const QTemporaryDir disk;
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample({disk.path(), disk.path() + "/.records"}));
    TestMember teacher(0, cloud), student(1, cloud);
    letOperate(teacher, student);

    // Replays the edits of each saved file on an empty board and counts the items that aren't
    // erased. QDir gives the newest file first and prepend turns that round, so "2 3" means two
    // lines in the older file and three in the newer. A file that can't be read counts as 0.
    const auto linesSaved = [&disk] { // in each file
        QStringList lines;
        for (const QFileInfo &file : QDir(disk.path()).entryInfoList({"*.edb"}, QDir::Files, QDir::Time)) {
            const std::optional<EdbFile> saved = EdbFile::fromBytes(WholeFile::read(file.filePath()));
            BoardDocument board;
            for (const BoardEdit &edit : saved ? saved->edits : QVector<BoardEdit>())
                board.apply(edit);
            lines.prepend(QString::number(std::count_if(board.items().begin(), board.items().end(),
                [](const auto &item) { return !item.second.isErased(); })));
        }
        return lines.join(' ');
    };
    // One visit: draw a line at the given height, try to leave, and save. The optional step lets
    // the student rub out that same line while the question stands open. The teacher must have
    // seen it disappear before she answers; else the answer might come first.
    const auto drawAndSave = [&](double place, bool isRubbedOutMeanwhile = false) {
        teacher.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.1, place}}});
        teacher.tell("click", {{"widget", "leaveButton"}});
        QTRY_VERIFY(!teacher.ask("dialog").isNull());
        if (isRubbedOutMeanwhile) {
            student.ask("rubOut", {{"place", QJsonArray{0.1, place}}});
            QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 2);
        }
        teacher.tell("press", {{"button", "Save boards and leave"}});
        QTRY_VERIFY(!teacher.state("inClass").toBool());
    };
    drawAndSave(0.1);
    QTRY_COMPARE(linesSaved(), QString("1"));
    teacher.ask("join");
    QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 1);
    // The board holds the line at 0.1 and gets one at 0.3. Nothing of the file would be lost, so
    // it is written again and there is still one file, now with two lines.
    drawAndSave(0.3);
    QTRY_COMPARE(linesSaved(), QString("2"));

    // The line at 0.1 goes while the teacher is away. She finds only the one at 0.3 and adds one
    // at 0.5. Her file still has the line at 0.1, and writing over it would lose that, so a second
    // file appears: "2 2".
    student.ask("rubOut", {{"place", QJsonArray{0.1, 0.1}}});
    teacher.ask("join");
    QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 1);
    drawAndSave(0.5);
    QTRY_COMPARE(linesSaved(), QString("2 2"));

    // While she is asked whether to save it, too.
    teacher.ask("join");
    QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 2);
    // She comes back to 0.3 and 0.5 and adds 0.7, which the student rubs out during the question.
    // The board is down to two lines, but what she was asked about had three, and these are saved.
    // The second file holds nothing else, so it grows from 2 to 3.
    drawAndSave(0.7, true);
    QTRY_COMPARE(linesSaved(), QString("2 3"));
}

// Both read the question as the bell rings, and one of them may not write any more.
void TestDesktop::twoWhoLeaveSaveOneBoard()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    {
        // The third member never draws. He keeps the class going and counts who is left, so
        // neither of the two leaves as the last one.
        TestMember teacher(0, cloud), student(1, cloud), other(2, cloud);
        QTRY_COMPARE(teacher.state("members").toArray().size(), 3);
        // Works in both directions, and waits until the student's own program agrees. A QTRY_
        // macro returns without a value when it fails, so a lambda that contains one can't return
        // anything.
        const auto authorize = [&](bool on) {
            teacher.ask("authorize", {{"user", double(student.userId())}, {"on", on}});
            QTRY_COMPARE(student.state("authority").toBool(), on);
        };
        authorize(true);
        student.ask("open", {{"file", "Landscape.png"}});
        QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 1);
        student.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.1, 0.1}}});
        QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 2);
        authorize(false);
        QTest::qWait(1000); // what he does until then still counts
        // Both questions are open before either is answered. A program that decides on saving when
        // it asks, and not when the answer comes, would upload the board twice.
        for (TestMember *member : {&student, &teacher}) {
            member->tell("click", {{"widget", "leaveButton"}});
            QTRY_VERIFY(!member->ask("dialog").isNull());
        }
        for (TestMember *member : {&student, &teacher}) {
            member->tell("press", {{"button", "Save boards and leave"}});
            // The count starts at three, so the student's departure makes it 2 and the teacher's
            // makes it 1. Waiting here puts the two answers in a fixed order.
            QTRY_COMPARE(other.state("members").toArray().size(), member == &student ? 2 : 1);
        }
    } // their programs end once all is uploaded
    // Counted outside the block, when the members have been destroyed. Inside it, a second upload
    // might still be on its way.
    QCOMPARE(cloud.requests(CloudApi::UploadFile).size(), 1);
}

// On a student's file that was taken off since: only the student was asked whether to save them.
void TestDesktop::teacherCanSaveCorrections()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, cloud), student(1, cloud);
    letOperate(teacher, student);
    student.ask("open", {{"file", "Landscape.png"}});
    QTRY_COMPARE(teacher.ask("boardContent").toArray().size(), 1);
    QVERIFY(teacher.ask("drawLine", {{"colour", "#ff0000"}, {"place", QJsonArray{0.1, 0.1}}}).toBool());
    teacher.ask("click", {{"widget", "removePoster"}});
    QTRY_VERIFY(student.ask("boardContent").toArray().isEmpty());
    // A height 20 pixels above the board's lower edge. The line drawn there tests whether the
    // saved page reaches as far down as what was in view.
    const int low = teacher.ask("read", {{"widget", "classBoard"}, {"property", "height"}}).toInt() - 20;
    teacher.ask("click", {{"widget", "penButton"}});
    teacher.ask(
        "drag", {{"widget", "classBoard"}, {"path", QJsonArray{QJsonArray{20, low}, QJsonArray{60, low}}}});
    saveBoardsAndLeave(teacher);
    // Looks for an upload by the beginning of its file name, since the day follows it. An empty
    // result means that there is none yet, which lets the caller poll for both boards.
    const auto uploadOf = [&cloud](const char *board) { // either may come first
        for (const CloudRequest &request : cloud.requests(CloudApi::UploadFile)) {
            if (request.fields.value("fileName").startsWith(board))
                return request.body;
        }
        return QByteArray();
    };
    QTRY_VERIFY(!uploadOf("Landscape").isEmpty() && !uploadOf("Class board").isEmpty());

    // The class board's first page holds all that was in view.
    const std::optional<EdbFile> saved = EdbFile::fromBytes(uploadOf("Class board"));
    QVERIFY(saved);
    BoardDocument board;
    for (const BoardEdit &edit : saved->edits)
        board.apply(edit);
    QVERIFY(!board.isEmpty());
    // The line's lower end has to lie within the page's height; on a shorter page it would have
    // moved out of sight or to the next one.
    QVERIFY(board.items().begin()->second.bounds.bottom() < saved->page.height());
}

// The saver is given by seat. Whoever it is, the files must end up with the same people, which the
// test compares for all three.
void TestDesktop::whatAClassHasDrawnIsWhoseBoardItIs_data()
{
    QTest::addColumn<int>("saver"); // seat
    QTest::newRow("teacher") << 0;
    QTest::newRow("assistant") << 3;
    QTest::newRow("another student, the last one") << 2;
}

// Whoever has opened it, drawn on it and saves it.
void TestDesktop::whatAClassHasDrawnIsWhoseBoardItIs()
{
    QFETCH(int, saver);
    const QTemporaryDir disk;
    CoursewareFolder folder = CoursewareFolder::sample({disk.path() + "/files", disk.path() + "/records"});
    // Tells the folder who the teacher is. 1000 is the id that is asked about as a teacher at the
    // end; 1001 and 1002 are the two students.
    folder.setTeacher(1000);
    QFile board(QCoreApplication::applicationDirPath() + "/../courseware/Rain.edb");
    QVERIFY(board.open(QIODevice::ReadOnly));
    CloudRequest upload{"POST", CloudApi::UploadFile, {{"UID", "1001"}}, {}, board.readAll()};
    // Puts two boards on Mia's disk before the class begins, by handing upload requests straight
    // to the folder instead of sending them through a server.
    for (const char *name : {"Mia's map.edb", "Mia's poster.edb"}) {
        upload.fields.insert("fileName", name);
        folder(upload);
    }
    CloudServer cloud;
    cloud.setHandler(folder);
    TestMember teacher(0, cloud), mia(1, cloud), noah(2, cloud), assistant(3, cloud, {"--assistant"});
    QMap<int, TestMember *> members{{0, &teacher}, {1, &mia}, {2, &noah}, {3, &assistant}};
    QTRY_COMPARE(teacher.state("members").toArray().size(), 4);
    // There are two students, so each gets permission by id. letOperate expects a class of two and
    // wouldn't do here.
    for (const int student : {1, 2}) {
        teacher.ask("authorize", {{"user", double(members[student]->userId())}});
        QTRY_VERIFY(members[student]->state("authority").toBool());
    }

    int shade = 1;
    // Each pair is a seat and the file that it opens. The empty name stands for drawing on the
    // class board itself. Together that makes five boards by different people, and five uploads at
    // the end.
    for (const auto &[seat, file] : {std::pair(0, ""), {0, "Mia's poster.edb"}, {2, "Rain.edb"},
             {1, "Mia's map.edb"}, {3, "Landscape.png"}}) {
        TestMember &opener = *members[seat];
        const QJsonValue before = opener.ask("boardContent");
        if (*file) {
            opener.ask("open", {{"file", file}});
            // Opening takes a while. A line drawn before the board has changed would land on the
            // one that was shown until then.
            QTRY_VERIFY(opener.ask("boardContent") != before);
        }
        // The shade grows with each round: 40, 60, 80, 100, 120. The first line is "#280000". With
        // a colour of its own, a line can be looked up on each member's board.
        const QString colour = QColor(20 * ++shade, 0, 0).name();
        QVERIFY(opener.ask("drawLine", {{"colour", colour}, {"place", QJsonArray{0.1, 0.1}}}).toBool());
        for (TestMember *member : qAsConst(members))
            QTRY_VERIFY(member->ask("boardContent").toArray().contains(colour));
        // This one board is taken off again after it was drawn on, so the saver has to remember a
        // board that isn't shown any more. The others stay.
        if (file != QByteArray("Mia's poster.edb"))
            continue;
        teacher.ask("click", {{"widget", "removePoster"}});
        for (TestMember *member : qAsConst(members))
            QTRY_VERIFY(!member->ask("boardContent").toArray().contains(colour));
    }

    const auto save = [member = members[saver]] {
        QTRY_VERIFY(!member->ask("dialog").isNull());
        member->takePicture("boards to save");
        member->tell("press", {{"button", "Save boards and leave"}});
    };
    members[saver]->tell("click", {{"widget", "leaveButton"}});
    // Noah is first asked only about what concerns him while the others are there. When they have
    // gone, nobody else can save the rest, so his first answer leads to a second question, and
    // save runs twice.
    if (saver == 2) { // is asked about one board, and while reading that becomes the last one
        QTRY_VERIFY(!noah.ask("dialog").isNull());
        for (TestMember *member : {&teacher, &mia, &assistant})
            member->ask("leave");
        QTRY_COMPARE(noah.state("members").toArray().size(), 1);
        const QJsonValue first = noah.ask("dialog");
        save();
        QTRY_VERIFY(noah.ask("dialog") != first); // else that would be answered again
    }
    save();
    QTRY_VERIFY(!members[saver]->state("inClass").toBool());
    QTRY_COMPARE(cloud.requests(CloudApi::UploadFile).size(), 5);
    const QString day = ' ' + QDate::currentDate().toString(Qt::ISODate);
    // Lists what a user finds on the disk, but only files with the day in their name, as saving
    // makes them. Of each name the part before the day is kept. The boards uploaded at the
    // beginning carry no day and drop out.
    const auto saved = [&](quint64 user, bool isTeacher) {
        QStringList names;
        for (const QJsonValue &file : folder.lists(user, isTeacher, {})["files"].toArray()) {
            const QString name = file["fileName"].toString();
            if (name.contains(day))
                names += name.section(day, 0, 0);
        }
        return names.join(", ");
    };
    const QString all = "Class board, Landscape, Mia's map, Mia's poster, Rain";
    QTRY_COMPARE(saved(1001, false), all);
    // Noah gets the boards of the whole class, including the picture that the assistant opened,
    // but neither of Mia's two. Only as the saver does he have those as well. Mia and the teacher
    // get all five in each row.
    QCOMPARE(saved(1002, false), saver == 2 ? all : "Class board, Landscape, Rain"); // or what he has saved
    QCOMPARE(saved(1000, true), all);
    if (saver != 2) {
        mia.ask("click", {{"widget", "leaveButton"}}); // all of hers is saved
        QVERIFY(!mia.state("inClass").toBool());
    }
}

// On the client's panels, and on shared windows, which have style sheets of their own.
void TestDesktop::toolTipsLookAlike()
{
    ShellStyle::apply(*qApp);
    // Sends the event directly instead of resting the mouse there, and takes a picture of the
    // tip's window. Qt's class for it is private, so it is found by its name among the top-level
    // widgets. The tip is hidden afterwards, so that the next call gets its own.
    const auto tipOf = [](QWidget *widget) {
        widget->setToolTip(QStringLiteral("What it does"));
        QHelpEvent event(QEvent::ToolTip, QPoint(), QPoint(300, 300));
        QApplication::sendEvent(widget, &event);
        QImage picture;
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (window->inherits("QTipLabel"))
                picture = window->grab().toImage();
        }
        QToolTip::hideText();
        return picture;
    };
    QWidget panel, window;
    ShellStyle::apply(&panel);
    panel.setObjectName(QStringLiteral("cloudDisk"));
    auto *shellButton = new QToolButton(&panel);
    auto *windowButton = new QToolButton(&window);
    // Qt lets a tip take over the style sheet of the widget that it belongs to. The missing border
    // and the margin of this rule are the kind of thing that could change the tip's looks.
    windowButton->setStyleSheet(QStringLiteral("QToolButton { border: none; margin: 4px; }"));
    panel.show();
    window.show();
    const QImage tip = tipOf(shellButton);
    // Two empty pictures would be equal. This check shows that a tip was found at all, so the
    // comparison after it means something. The text is the same for both, so any difference comes
    // from the style.
    QVERIFY(!tip.isNull());
    QCOMPARE(tipOf(windowButton), tip);
}

void TestDesktop::cloudDiskKnowsTheKeyboard()
{
    QWidget window;
    const QLineEdit text(&window); // of the class
    CloudDiskPanel disk(&window);
    disk.setFiles({QJsonObject{{QStringLiteral("fileName"), QStringLiteral("Rivers.pdf")}},
        QJsonObject{{QStringLiteral("fileName"), QStringLiteral("Lakes.pdf")}}});
    QSignalSpy opened(&disk, &CloudDiskPanel::openRequested), closed(&disk, &CloudDiskPanel::closeRequested);
    window.show();
    window.activateWindow();
    // Keys go to whichever widget has the focus. Without an active window there is none, and the
    // key presses would have no receiver.
    QVERIFY(QTest::qWaitForWindowActive(&window));
    const auto press = [](Qt::Key key) { QTest::keyClick(QApplication::focusWidget(), key); };
    // The first row is current to begin with, so one step down and Return ask for row 1,
    // "Lakes.pdf". The second value tells whether it is for the extended screen; the button
    // reached with Tab asks for the same row with true.
    press(Qt::Key_Down);
    press(Qt::Key_Return);
    QCOMPARE(opened, QList<QVariantList>({{1, false}}));
    press(Qt::Key_Tab); // to the extended screen
    press(Qt::Key_Return);
    QCOMPARE(opened.last(), QVariantList({1, true}));
    press(Qt::Key_Tab); // to the class
    press(Qt::Key_Tab); // and back to the list
    press(Qt::Key_Up);
    press(Qt::Key_Return);
    QCOMPARE(opened.last(), QVariantList({0, false}));
    // Nothing so far may have asked for the panel to be closed; only Escape does, and once.
    QVERIFY(closed.isEmpty());
    press(Qt::Key_Escape);
    QCOMPARE(closed.size(), 1);
}

// Opening a file changes the disk too: the next key or click would go to another file.
void TestDesktop::changedDiskKeepsTheChosenFile()
{
    QJsonArray files;
    // Rows count from 0 and ids from 1, so row 30 is the file with the id 31.
    for (int id = 1; id <= 40; ++id) {
        files.append(QJsonObject{{QStringLiteral("userFileId"), id},
            {QStringLiteral("fileName"), QStringLiteral("%1.pdf").arg(id)}});
    }
    FileList list;
    list.setFiles(files);
    list.show();
    list.setCurrentRow(30);
    const int offset = list.verticalScrollBar()->value();
    // The list must really be scrolled; with an offset of 0 the last check would hold even if the
    // list jumped to its beginning.
    QVERIFY(offset > 0);

    // One file goes below the chosen one and one comes above it. The id 31 is thus found in row
    // 31, one further down. The number of rows stays at 40, so the scroll bar has the same range
    // and its value can stay, too.
    files.removeAt(35);
    files.prepend(QJsonObject{{QStringLiteral("userFileId"), 50}});
    list.setFiles(files);
    QCOMPARE(list.currentRow(), 31);
    QCOMPARE(list.verticalScrollBar()->value(), offset);
}

// A student saved while the teacher was about to open a file: the class saw her solutions.
void TestDesktop::newFilesMoveNoneThatShows()
{
    // Builds the list as the cloud would send it, with ids by which files can be recognised and
    // names that can be told from the rows.
    const auto files = [](const QVector<int> &ids) {
        QJsonArray files;
        for (const int id : ids)
            files.append(QJsonObject{{QStringLiteral("userFileId"), id},
                {QStringLiteral("fileName"), QStringLiteral("%1.pdf").arg(id)}});
        return files;
    };
    CloudDiskPanel disk;
    disk.setFiles(files({3, 5}));
    disk.show();
    disk.setFiles(files({2, 3, 5})); // it has asked for them: what was saved before stands in its place
    QCOMPARE(disk.files(), files({2, 3, 5}));
    // File 3 has gone; 2 and 5 were there and keep their order at the top. The new ones, 1 and 4,
    // come after them, although the cloud lists 1 first. A click aimed at a visible row thus never
    // meets a newly arrived file.
    disk.setFiles(files({1, 2, 4, 5}));
    QCOMPARE(disk.files(), files({2, 5, 1, 4}));
    const auto *list = disk.findChild<FileList *>();
    // The rows have to follow the same order as files(), because a file is opened by the number of
    // its row.
    QCOMPARE(list->item(1)->text(), QStringLiteral("5.pdf"));
}

// At a board that is touched: its finger chose one file after the other.
void TestDesktop::fingerScrollsTheDisk()
{
    QJsonArray files;
    for (int id = 1; id <= 40; ++id)
        files.append(QJsonObject{{QStringLiteral("fileName"), QStringLiteral("%1.pdf").arg(id)}});
    FileList list;
    list.setFiles(files);
    list.resize(300, 600);
    list.show();
    QVERIFY(QTest::qWaitForWindowExposed(&list));

    QTouchDevice *const screen = QTest::createTouchDevice();
    // QTest sends a touch event when the sequence object is destroyed. Each call makes a new one
    // that ends with its statement, so that press, every move and the release arrive as separate
    // events.
    const auto touch = [&] { return QTest::touchEvent(&list, screen); };
    touch().press(0, QPoint(100, 500), &list);
    // The finger goes up by 400 pixels in steps of 20. Part of the way is used up before it is
    // recognised as scrolling, so just more than 200 is expected.
    for (int y = 480; y >= 100; y -= 20)
        touch().move(0, QPoint(100, y), &list);
    touch().release(0, QPoint(100, 100), &list);
    QTRY_VERIFY(list.verticalScrollBar()->value() > 200);

    // The list would roll on after the release, and a touch during that only stops it. With the
    // motion ended, the next one is a tap that chooses a file.
    QScroller::scroller(list.viewport())->stop();
    touch().press(0, QPoint(100, 300), &list);
    touch().release(0, QPoint(100, 300), &list);
    // itemAt expects a point within the viewport, while the finger's place was given relative to
    // the list.
    QTRY_COMPARE(list.currentItem(), list.itemAt(list.viewport()->mapFrom(&list, QPoint(100, 300))));
}

void TestDesktop::filesLieWhereTheyBelong_data()
{
    using File = ListedFile;
    QTest::addColumn<QString>("places");
    QTest::addColumn<QString>("listed");
    // Turns one file into a line of text that can be compared: the places that placesOf gives for
    // it, each as "place" or "place=state". A QJsonObject goes through its keys in alphabetical
    // order, so the expected texts have to be sorted the same way.
    const auto row = [](const char *title, const char *name, File::Owner owner,
                         std::initializer_list<bool File::*> facts, const char *expected) {
        File file;
        file.name = name;
        file.owner = owner;
        for (bool File::*fact : facts)
            file.*fact = true;
        QStringList listed;
        const QJsonObject places = placesOf(file);
        for (auto place = places.begin(); place != places.end(); ++place)
            listed += place.key() + (place->toString().isEmpty() ? "" : '=' + place->toString());
        QTest::newRow(title) << listed.join(' ') << expected;
    };
    const auto looking = &File::isTeacherLooking, sample = &File::isOfLesson, handedIn = &File::isHandedIn,
               corrected = &File::isCorrected, copy = &File::isCopy, given = &File::isGiven;

    // A sample lies in all these places at once. The next row adds one fact, that a teacher is
    // looking, and gets "teachers" in addition.
    row("sample", "Rivers.pdf", File::Teacher, {sample},
        "chats class classroom disk homework lessons notices page resources school");
    row("sample, to the teacher", "Rivers.pdf", File::User, {sample, looking},
        "chats class classroom disk homework lessons notices page resources school teachers");
    row("teacher's board", "Rain.edb", File::Teacher, {given}, "classroom homework");
    row("teacher's board, to herself", "Rain.edb", File::User, {looking}, "classroom disk");
    row("teacher's task, to herself", "Rain.edb", File::User, {looking, given},
        "classroom disk homework=given");
    // Once the student has handed in his work, the teacher's board turns into the task in the
    // classroom, while "Homework" tells how far the work has got: first handedIn, then corrected.
    row("teacher's board, handed in", "Rain.edb", File::Teacher, {given, handedIn},
        "classroom=task homework=handedIn");
    row("teacher's board, corrected", "Rain.edb", File::Teacher, {given, handedIn, corrected},
        "classroom=task homework=corrected");
    row("own board", "Map.edb", File::User, {&File::isSavedByUser}, "classroom disk homework");
    // What counts is that he has saved it himself. With that and the task, it is work not handed
    // in; in the row below the same task without his saving has no state.
    row("own board under \"Homework\"", "Map.edb", File::User, {&File::isSavedByUser, given},
        "classroom disk homework=notHandedIn");
    row("own board, given back under \"Homework\"", "Map.edb", File::User, {given},
        "classroom disk homework");
    row("own board, handed in", "Map.edb", File::User, {handedIn},
        "classroom=handedIn disk=handedIn homework=handedIn");
    row("own board, changed since", "Map.edb", File::User, {&File::isChanged},
        "classroom=changed disk=changed homework=changed");
    row("own board, corrected", "Map.edb", File::User, {handedIn, corrected},
        "classroom=uncorrected disk=uncorrected homework=corrected");
    // A copy that was handed in is shown to the teacher under "Homework" only. The student's board
    // itself, in the next row, lies in the classroom and on the disk.
    row("student's copy, to the teacher", "Map.edb", File::Student, {copy, handedIn, looking},
        "homework=handedIn");
    row("student's board, to the teacher", "Map.edb", File::Student, {looking}, "classroom disk");
    row("student's board under \"Homework\", to the teacher", "Map.edb", File::Student, {looking, given},
        "classroom disk");
    row("student's board, sent", "Map.edb", File::Student, {&File::isSent}, "chats=sent classroom");
    // Boards and other files of the teacher are treated alike once they are sent, and both stay on
    // the disk. A student's board that was sent is not listed there.
    row("teacher's file, sent", "Plan.pdf", File::Teacher, {&File::isSent}, "chats=sent classroom disk");
    row("teacher's board, sent", "Plan.edb", File::Teacher, {&File::isSent}, "chats=sent classroom disk");
    row("file of the class", "Plan.pdf", File::Teacher, {&File::isOfClass}, "class classroom disk");
    row("board of the class", "Plan.edb", File::Teacher, {&File::isOfClass}, "class classroom disk");
    row("file of the school", "Plan.pdf", File::Teacher, {&File::isOfSchool}, "classroom disk school");
}

void TestDesktop::filesLieWhereTheyBelong()
{
    QFETCH(QString, places);
    QTEST(places, "listed");
}

// What was sent lies above the samples, and each place has a list of the cloud's.
void TestDesktop::placesListWhatTheCloudSays()
{
    const auto file = [](const char *name, const QJsonObject &places) {
        return QJsonObject{{"fileName", name}, {"places", places}};
    };
    // The file that was sent is second in the list and has to come out first. The state "sent"
    // decides that, not the order of the cloud's answer.
    const QJsonArray disk{file("Rain.edb", {{"chats", ""}}), file("Sent.edb", {{"chats", "sent"}})};
    QCOMPARE(FilePlace::filesIn("chats", disk).first()["fileName"], QJsonValue("Sent.edb"));
    ListedFile sample;
    sample.name = "Rivers.pdf";
    sample.isOfLesson = sample.isTeacherLooking = true;
    const QJsonObject known = placesOf(sample);
    // A sample seen by a teacher lies in more places than any other file of the table above, so it
    // serves as the list of place names that the cloud knows. A place of the client that isn't
    // among them would stay empty.
    for (const FilePlace &place : FilePlace::all(true))
        QVERIFY2(known.contains(place.id), qPrintable(place.id));
}

void TestDesktop::noticesWaitForEachOther()
{
    QWidget window;
    Toast toast(&window);
    window.show();
    for (const char *text : {"saved", "loading", "handed in"})
        toast.showText(text);
    // A notice that is still waiting can be taken back without disturbing the one that shows.
    // "handed in" then follows directly after "saved".
    toast.withdraw("loading");
    QCOMPARE(toast.text(), "saved");
    QTRY_VERIFY(toast.text() != "saved");
    QCOMPARE(toast.text(), "handed in");
    // clear must drop the notices in the queue as well as the visible one; otherwise this one
    // would come up later.
    toast.showText("of the class that he leaves");
    toast.clear();
    QVERIFY(toast.isHidden());
}

void TestDesktop::toolsCanBeMoved()
{
    QWidget room;
    room.resize(1000, 600);
    BoardPalette palette(&room);
    const QPoint home(200, 500);
    palette.place(room.rect(), home);
    room.show();
    QCOMPARE(palette.pos(), home);

    // The events go to the window, not to the palette, so Qt finds the widget under the mouse and
    // keeps sending the moves there after the press, as it does for a real mouse.
    QWindow *window = room.windowHandle();
    // A point of the palette that can be dragged: (208, 520) in the room. Moving the mouse by
    // (-100, -300) takes the palette from (200, 500) to (100, 200), so it keeps its distance from
    // the mouse.
    const QPoint grip = home + QPoint(8, 20);
    QTest::mousePress(window, Qt::LeftButton, {}, grip);
    QTest::mouseMove(window, grip - QPoint(100, 300));
    QCOMPARE(palette.pos(), home - QPoint(100, 300));
    QTest::mouseMove(window, QPoint(-50, -50));
    QTest::mouseRelease(window, Qt::LeftButton, {}, QPoint(-50, -50));
    QCOMPARE(palette.pos(), QPoint(0, 0)); // never out of reach
    // A smaller room gets a new home, but the palette was moved by hand. The home's 200 would fit
    // into the width of 700, so x being 0 shows that the user's place is kept.
    palette.place(QRect(0, 0, 700, 300), home);
    QCOMPARE(palette.pos(), QPoint(0, 0));
}

// A page that opens puts the pen down.
void TestDesktop::toolsShowWhatIsInHand()
{
    const BoardPalette palette;
    // The tool is shared by the whole program and changed here behind the palette's back. The
    // palette has to follow the current tool instead of remembering which button was pressed last.
    BoardTools::instance()->setCurrentTool(
        BoardToolPen(BoardToolType::Arrow, 2, Qt::red, BoardToolType::Solid));
    QVERIFY(palette.isDrawing());
    BoardTools::instance()->setCurrentTool(BoardToolBase());
    QVERIFY(!palette.isDrawing());
}

// Opened while a document fills the class.
void TestDesktop::pictureIsNotHidden()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, cloud), student(1, cloud);
    teacher.ask("share", {{QStringLiteral("window"), QStringLiteral("lesson")}});
    QTRY_VERIFY(!student.window(QStringLiteral("lesson")).isEmpty());
    teacher.ask("fullScreen", {{QStringLiteral("on"), true}});
    // The student has to be in full screen before the picture is opened; otherwise the next check
    // of him could hold before anything has happened.
    QTRY_VERIFY(student.state("fullScreen").toBool());
    teacher.ask("open", {{QStringLiteral("file"), QStringLiteral("Landscape.png")}});
    QTRY_VERIFY(!student.state("fullScreen").toBool());
    QVERIFY(!teacher.state("fullScreen").toBool());
}

// Whatever is taken off, and whatever another member says.
void TestDesktop::boardGivesBackWhatItShowed()
{
    Posters posters;
    // An empty name stands for nothing shown, so that each step can be compared in the same way.
    const auto shown = [&posters] { return posters.shown() ? posters.shown()->name : QString(); };
    const auto hang = [&posters](const QString &name, const QString &url = QStringLiteral("http://cloud/x")) {
        posters.take(Posters::hanging({name, url, name}));
    };
    hang("Rain");
    hang("Snow");
    hang("Hail");
    // Hail was hung last, so Rain has to be called up. Taking Hail off then changes nothing on the
    // screen, and the page of 2.5 stays. When Rain goes, Snow is the one that is left and shows.
    posters.take(Posters::showing("Rain"));
    posters.take(Posters::turning("Rain", 2.5));
    posters.take(Posters::removing("Hail")); // which doesn't show
    QCOMPARE(shown(), QString("Rain"));
    QCOMPARE(posters.shown()->page, 2.5);
    posters.take(Posters::removing("Rain"));
    QCOMPARE(shown(), QString("Snow"));
    // Puts away what is shown without taking it off. Hanging Snow once more brings it back as the
    // same poster, so there is one and not two.
    posters.take(Posters::showing({}));
    hang("Snow"); // again
    QCOMPARE(posters.all().size(), size_t(1));
    QCOMPARE(shown(), QString("Snow"));

    // Steps that make no sense: a page far below the first, names that hang nowhere, an empty
    // name, broken JSON and no data. None of them may add, remove or change a poster, and the page
    // is still 0 afterwards.
    for (const QByteArray &step : {Posters::turning("Snow", -1e300), Posters::showing("Rain"),
             Posters::removing("Rain"), Posters::removing({}), QByteArray("[{}"), QByteArray()})
        posters.take(step);
    // The address comes from another member's program and names a file on this computer. Such a
    // poster isn't hung, so the count stays at one.
    hang("Files of his computer", "file:///etc/passwd");
    QCOMPARE(posters.all().size(), size_t(1));
    QCOMPARE(posters.all().front().page, 0.);
    posters.take(Posters::removing("Snow"));
    QVERIFY(!posters.shown());
}

void TestDesktop::smallerWindowBringsAllSeats()
{
    SeatStrip seats;
    // A row 900 pixels wide stands in for a large class. It fits into 1400, so no button is
    // needed; in 760 it doesn't, and the button must appear, at its full width and not squeezed by
    // the seats.
    seats.findChild<QWidget *>(QStringLiteral("seatRow"))->setMinimumWidth(900);
    seats.resize(1400, 60);
    seats.show();
    QVERIFY(QTest::qWaitForWindowExposed(&seats));
    const auto *next = seats.findChild<QToolButton *>(QStringLiteral("nextButton"));
    QTRY_VERIFY(!next->isVisible());
    seats.resize(760, 60);
    QTRY_VERIFY(next->isVisible() && next->width() >= next->sizeHint().width());
}

// The tools are folded beside it, and hide no seat while somebody draws. Escape puts them away, then leaves
// the full screen, for all. They also make way for a window under them that is used.
void TestDesktop::fullScreenLeavesTheCoursewareFree()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud), student(1, cloud);
    teacher.ask("share", {{QStringLiteral("window"), QStringLiteral("lesson")}});
    QTRY_VERIFY(!student.window(QStringLiteral("lesson")).isEmpty());
    teacher.ask("fullScreen", {{QStringLiteral("on"), true}});
    QTRY_VERIFY(student.state("fullScreen").toBool());
    QTRY_COMPARE(teacher.visiblePart(QStringLiteral("lesson")), 100);
    QTRY_COMPARE(student.visiblePart(QStringLiteral("lesson")), 100);

    // Who hides the seats shows no more than the others see.
    const auto heightOf = [](TestMember &member) {
        return member.ask("read", {{"window", "lesson"}, {"property", "height"}}).toInt();
    };
    const int height = heightOf(teacher);
    teacher.ask("click", {{"widget", "seatsButton"}});
    // The height is the same with and without the seats. If the window grew, the teacher could
    // write where it ends for the others.
    QCOMPARE(heightOf(teacher), height);
    teacher.takePicture("full screen without seats");
    teacher.ask("click", {{"widget", "seatsButton"}});

    // The pen's button serves as the sign that the tools are unfolded.
    const auto canDraw = [&teacher] {
        return teacher
            .ask("read",
                {{QStringLiteral("widget"), QStringLiteral("penButton")},
                    {QStringLiteral("property"), QStringLiteral("visible")}})
            .toBool();
    };
    const QJsonObject escape{{QStringLiteral("widget"), QStringLiteral("classroomArea")},
        {QStringLiteral("key"), QStringLiteral("Escape")}};
    QVERIFY(!canDraw());
    teacher.ask("click", {{QStringLiteral("widget"), QStringLiteral("unfoldTools")}});
    QVERIFY(canDraw());
    teacher.ask("click", {{"widget", "penButton"}});
    // The first click on the authority button, at a width of 1100, gives permission, and the
    // second, at 760, takes it back. The student's state thus shows that the button could be
    // reached both times, while the drag before it keeps somebody drawing.
    for (const int width : {1100, 760}) { // the seats make way for the tools, or the tools for the seats
        teacher.ask("resize", {{"width", width}, {"height", 640}});
        teacher.ask(
            "drag", {{"window", "lesson"}, {"path", QJsonArray{QJsonArray{200, 200}, QJsonArray{300, 250}}}});
        teacher.ask("click", {{"widget", "authorityButton"}});
        QTRY_COMPARE(student.state("authority").toBool(), width == 1100);
    }
    // One Escape folds the tools and must not leave the full screen yet. The second one leaves it,
    // and then the tools are visible again without being unfolded.
    teacher.ask("type", escape);
    QVERIFY(!canDraw());
    QVERIFY(teacher.state("fullScreen").toBool());
    teacher.ask("type", escape);
    QVERIFY(canDraw());
    QTRY_VERIFY(!student.state("fullScreen").toBool());

    // This window lies where the tools are in the small room, so they disappear. At 1600 by 1000
    // there is space for both, and they return by themselves.
    const QJsonObject high{{QStringLiteral("window"), QStringLiteral("high")},
        {QStringLiteral("area"), QJsonArray{200, 120, 800, 560}}};
    teacher.ask("share", high);
    QTRY_VERIFY(!canDraw());
    teacher.ask("resize", {{"width", 1600}, {"height", 1000}});
    QTRY_VERIFY(canDraw());
}

// In full screen the tools lie at the top: "Clear" comes in place of the button that brings them, and has no
// room for its menu above it.
void TestDesktop::doubleClickClearsNothing()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    const QJsonObject lesson{{"window", "lesson"}};
    teacher.ask("share", lesson);
    teacher.ask("click", {{"widget", "penButton"}});
    teacher.ask(
        "drag", {{"window", "lesson"}, {"path", QJsonArray{QJsonArray{200, 200}, QJsonArray{300, 250}}}});
    // The pen is put down, so that the clicks below are the only thing that could change the
    // drawing.
    teacher.ask("click", {{"widget", "pointerButton"}});
    QVERIFY(!teacher.ask("isBoardEmpty", lesson).toBool());
    teacher.ask("share", {{"window", "other"}}); // a longer menu
    teacher.ask("fullScreen", {{"on", true}});

    QVERIFY(teacher.ask("activate").toBool()); // later it would take the menu away
    // The first press unfolds the tools, and the second one meets "Clear" at the same spot. It
    // must not open that button's menu.
    teacher.ask("click", {{"widget", "unfoldTools"}, {"double", true}});
    QVERIFY(!teacher.ask("widgets").toArray().contains("QMenu"));
    // Here the first press opens the menu, and the second one may land on one of its entries. The
    // drawing has to survive that.
    teacher.ask("click", {{"widget", "clearButton"}, {"double", true}});
    QVERIFY(!teacher.ask("isBoardEmpty", lesson).toBool());
}

// The two modes have different title bars, and with them different names for the button that
// closes a window.
void TestDesktop::doubleClickClosesOneWindow_data()
{
    QTest::addColumn<bool>("isElectronic");
    QTest::addColumn<QString>("button");
    QTest::newRow("computer") << false << "SharingWidgetClose";
    QTest::newRow("big board") << true << "toolButtonClose";
}

// In full screen the next one has its button at the same place.
void TestDesktop::doubleClickClosesOneWindow()
{
    QFETCH(bool, isElectronic);
    QFETCH(QString, button);
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    // Switched before the windows are shared, so that they are built with the title bar of that
    // mode.
    if (isElectronic)
        teacher.ask("electronic");
    for (const char *window : {"first", "second", "third"})
        teacher.ask("share", {{"window", window}});
    teacher.ask("fullScreen", {{"on", true}});
    // The third window lies on top. When the first press closes it, the second one hits the button
    // of the window below, which must stay; two of three are left.
    teacher.ask("click", {{"window", "third"}, {"widget", button}, {"double", true}});
    QTRY_COMPARE(teacher.ask("windows").toArray().size(), 2);
}

// The middle column says how many windows are shared first, since the same button acts differently
// on one window and on several.
void TestDesktop::doubleClickShows_data()
{
    QTest::addColumn<QString>("button");
    QTest::addColumn<int>("windows");
    QTest::addColumn<QString>("shown");
    QTest::newRow("cloud disk") << "cloudButton" << 0 << "cloudDisk";
    QTest::newRow("extended screen") << "screenButton" << 0 << "extendedScreen";
    QTest::newRow("a minimised window") << "restoreButton" << 1 << "window 0";
    QTest::newRow("list of windows") << "restoreButton" << 2 << "pushButton_extend";
}

// As on an icon of the desktop.
void TestDesktop::doubleClickShows()
{
    QFETCH(QString, button);
    QFETCH(int, windows);
    QFETCH(QString, shown);
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    for (int i = 0; i < windows; ++i)
        teacher.ask("share", {{"window", QString("window %1").arg(i)}});
    // A single shared window is there in either case, so its "minimized" state is what counts. In
    // the other rows the widget's visibility tells.
    const auto isShown = [&] {
        return windows == 1 ? !teacher.window(shown).value("minimized").toBool()
                            : teacher.ask("read", {{"widget", shown}, {"property", "visible"}}).toBool();
    };
    // With one window open, a click on its button puts it away. That makes the starting point of
    // this row like the others: nothing is shown yet.
    if (windows == 1)
        teacher.ask("click", {{"widget", button}});
    QVERIFY(!isShown());
    // The button works as a switch, so a double click taken as two presses would show it and put
    // it away again.
    teacher.ask("click", {{"widget", button}, {"double", true}});
    QVERIFY(isShown());
}

void TestDesktop::itsButtonBringsAMinimisedWindowBack()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    for (const auto &[button, window] :
        {std::pair("filesButton", "files"), {"screenButton", "extendedScreen"}}) {
        // A lambda can't capture a structured binding by itself before C++20, hence the copy with
        // the same name.
        const auto isMinimised = [&, window = window] {
            return teacher.ask("read", {{"widget", window}, {"property", "minimized"}}).toBool();
        };
        teacher.ask("click", {{"widget", button}});
        // Minimised from outside, not with the client's button. The button still has to notice it,
        // and the next click must bring the window back instead of closing it.
        teacher.ask("minimiseOnDesktop", {{"widget", window}});
        QTRY_VERIFY(isMinimised());
        teacher.ask("click", {{"widget", button}});
        QTRY_VERIFY(!isMinimised());
    }
}

// Also that of a hand without Qt's mouse, while somebody else writes at the board.
void TestDesktop::secondPressClosesItsMenu()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    for (const auto &[button, menu] : {std::pair("toolsButton", "ToolsMenu"), {"clearButton", "QMenu"}}) {
        const auto isOpen = [&, menu = menu] { return teacher.ask("widgets").toArray().contains(menu); };
        // The first press has to open the menu at once. The second one must close it and not open
        // it anew, which happens when the menu closes on the press and the button then reacts to
        // the same press.
        teacher.ask("pushButton", {{"widget", button}});
        QVERIFY(isOpen());
        teacher.ask("pushButton", {{"widget", button}});
        QTRY_VERIFY(!isOpen());
    }
}

void TestDesktop::classSharesOneBoard()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    const auto isEmpty = [](TestMember &member) {
        return member
            .ask("read",
                {{QStringLiteral("widget"), QStringLiteral("classBoard")},
                    {QStringLiteral("property"), QStringLiteral("empty")}})
            .toBool();
    };
    QVERIFY(isEmpty(teacher));
    const QJsonObject height{
        {"widget", "classBoard"}, {"property", "height"}}; // what lies lower nobody else sees
    const QJsonValue before = teacher.ask("read", height);
    teacher.ask("click", {{"widget", "seatsButton"}});
    QCOMPARE(teacher.ask("read", height), before);
    teacher.takePicture("desktop-no-seats");
    teacher.ask("click", {{"widget", "seatsButton"}});
    teacher.ask("click", {{QStringLiteral("widget"), QStringLiteral("penButton")}});
    teacher.ask("drag",
        {{QStringLiteral("widget"), QStringLiteral("classBoard")},
            {QStringLiteral("path"), QJsonArray{QJsonArray{200, 100}, QJsonArray{300, 200}}}});
    QVERIFY(!isEmpty(teacher));

    // This student arrives after the line was drawn, so he sees it only if the class hands its
    // content on to those who come late.
    TestMember student(1, cloud);
    QTRY_VERIFY(!isEmpty(student));
    const QJsonObject active{{QStringLiteral("widget"), QStringLiteral("classBoard")},
        {QStringLiteral("property"), QStringLiteral("isActiveWindow")}};
    QTRY_VERIFY(student.ask("read", active).toBool()); // later it would take the menu away
    QVERIFY(teacher.ask("activate").toBool());
    // The menu is chosen from in a second message. Clearing shows at the teacher's at once, and at
    // the student's with some delay.
    teacher.tell("click", {{QStringLiteral("widget"), QStringLiteral("clearButton")}}); // opens a menu
    teacher.ask("choose", {{QStringLiteral("entry"), QStringLiteral("Class board")}});
    QVERIFY(isEmpty(teacher));
    QTRY_VERIFY(isEmpty(student));
}

void TestDesktop::teacherLetsAStudentOperate()
{
    const CloudServer cloud;
    TestMember teacher(0, cloud);
    TestMember student(1, cloud);
    const QJsonObject button{{QStringLiteral("widget"), QStringLiteral("authorityButton")}};
    const QJsonObject lesson{{QStringLiteral("window"), QStringLiteral("lesson")}};
    const QJsonObject palette{{QStringLiteral("widget"), QStringLiteral("boardPalette")},
        {QStringLiteral("property"), QStringLiteral("visible")}};
    QTRY_COMPARE(teacher.state("members").toArray().size(), 2);
    // Nobody has permission to begin with, so he has no tools. His attempt to draw must be
    // answered with a notice instead of being ignored silently.
    QVERIFY(!student.state("authority").toBool());
    QVERIFY(!student.ask("read", palette).toBool());
    student.ask(
        "drag", {{"widget", "classBoard"}, {"path", QJsonArray{QJsonArray{200, 100}, QJsonArray{300, 200}}}});
    QCOMPARE(student.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
        QString("You can draw here once the teacher lets you."));

    teacher.ask("click", button);
    QTRY_VERIFY(student.state("authority").toBool());
    QVERIFY(student.ask("read", palette).toBool());
    student.ask("share", lesson);
    QTRY_VERIFY(!teacher.window(QStringLiteral("lesson")).isEmpty());

    QVERIFY(student.ask("activate").toBool()); // later it would take the menu away
    student.tell("click", {{"widget", "toolsButton"}});
    // This leaves a dialog open on purpose. Taking the permission back must close it, too;
    // otherwise he could still finish what he had begun.
    student.tell("choose", {{"entry", "Web page…"}}); // asks for its address
    QTRY_VERIFY(!student.ask("dialog").isNull());
    teacher.ask("click", button);
    QTRY_VERIFY(!student.state("authority").toBool());
    QTRY_VERIFY(student.ask("dialog").isNull());
    QVERIFY(!student.ask("read", palette).toBool());
    // The window that he has shared loses its permission along with him, although it is his own.
    QTRY_VERIFY(!student.window(QStringLiteral("lesson")).value(QLatin1String("authority")).toBool());
}

// It opens while a student is writing, and comes back as he has left it after a lost connection.
void TestDesktop::extendedScreenDisturbsNobody()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, cloud), student(1, cloud);
    const auto read = [&student](const char *widget, const char *property) {
        return student.ask("read", {{"widget", widget}, {"property", property}});
    };
    QVERIFY(teacher.ask("activate").toBool() && student.ask("activate").toBool());
    teacher.ask("open", {{"file", "Rivers.pdf"}, {"extended", true}});
    QTRY_COMPARE(student.state("extendedPages").toInt(), 1);

    // A width that the screen wouldn't have of its own accord, so finding it again after the cut
    // shows that it was remembered.
    constexpr int Width = 512;
    // Asks for the size and reports success only when a later poll finds it. A single request
    // could be overruled by the window manager.
    const auto isResized = [&] {
        if (read("extendedScreen", "width").toInt() == Width)
            return true;
        student.ask("resize", {{"widget", "extendedScreen"}, {"width", Width}, {"height", 400}});
        return false; // the window manager may still be giving it its first place
    };
    QTRY_VERIFY(isResized());
    // The class keeps the keyboard while the other screen opens. The same is checked after the
    // connection has come back, when the screen is opened a second time.
    QVERIFY(read("classBoard", "isActiveWindow").toBool());
    student.ask("cut");
    QTRY_COMPARE(student.state("extendedPages").toInt(), 1);
    QTRY_COMPARE(read("extendedScreen", "width").toInt(), Width);
    QTRY_VERIFY(read("classBoard", "isActiveWindow").toBool());

    // Its display is unplugged: it doesn't cover the class.
    student.ask("unplugExtendedScreen");
    QTRY_VERIFY(read("extendedScreen", "visible").toBool() && !read("extendedScreen", "fullScreen").toBool());
    QTRY_VERIFY(read("extendedScreen", "width").toInt() < read("classBoard", "width").toInt());

    // Once the class lies before it, its button brings it back, and puts it away with the next press.
    student.ask("click", {{"widget", "extendedScreen"}});
    // Made so large that the class board and this window overlap. The click on the board then
    // brings the class to the front, with the extended screen open behind it.
    student.ask("resize", {{"widget", "extendedScreen"}, {"width", 1600}, {"height", 1100}});
    student.ask("click", {{"widget", "classBoard"}});
    // The screen is open but covered, so this press must raise it and not close it. Only the
    // second press, with the screen in front, hides it.
    student.ask("click", {{"widget", "screenButton"}});
    QVERIFY(read("extendedScreen", "visible").toBool() && read("screenButton", "checked").toBool());
    student.ask("click", {{"widget", "screenButton"}});
    QVERIFY(!read("extendedScreen", "visible").toBool());
}

// Slides need more room than the empty screen, which lies at the display's lower edge.
void TestDesktop::extendedScreenStaysInView()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, cloud), student(1, cloud);
    const auto read = [&student](const char *property) {
        return student.ask("read", {{"widget", "extendedScreen"}, {"property", property}}).toInt();
    };
    student.ask("click", {{"widget", "screenButton"}});
    // Measured while nothing is open on it. The slides have to make the window higher than that;
    // only then is there a danger that its lower edge leaves the display.
    const int empty = read("height");
    teacher.ask("open", {{"file", "Volcanoes.eppt"}, {"extended", true}});
    QTRY_VERIFY(read("height") > empty);
    // The test runs on the same display as its members, so it can take the height from its own
    // screen. A window that grew without being moved up would fail here.
    QTRY_VERIFY(read("y") + read("height") <= QGuiApplication::primaryScreen()->geometry().height());
}

// Also for who comes later, and when her own program has ended.
void TestDesktop::extendedScreenFollowsItsTeacher()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    // Held by pointer because the teacher's program is killed and started anew in the middle of
    // the test, while the student stays.
    auto teacher = std::make_unique<TestMember>(0, cloud);
    TestMember student(1, cloud);
    // Finds a window by the name of its file in the student's list. An empty text means that it
    // hasn't arrived, which lets the callers poll.
    const auto idOf = [&](const char *file) {
        for (const QJsonValue &window : student.ask("windows").toArray()) {
            if (window["name"] == file)
                return window["id"].toString();
        }
        return QString();
    };
    // A window can exist on the extended screen without being the one in front, so its visibility
    // is asked for as well.
    const auto sees = [](TestMember &member, const QString &window) {
        return !member.window(window).isEmpty()
            && member.ask("read", {{"window", window}, {"property", "visible"}}).toBool();
    };
    letWrite(*teacher, student);
    for (const char *file : {"Rivers.pdf", "The water cycle.pdf"}) {
        teacher->ask("open", {{"file", file}, {"extended", true}});
        QTRY_VERIFY(!idOf(file).isEmpty());
        QVERIFY(!student.window(idOf(file))["authority"].toBool()); // here he only follows
    }
    const QString first = idOf("Rivers.pdf"), second = idOf("The water cycle.pdf");
    QTRY_VERIFY(sees(student, second));
    // Two files are open and the third must be refused with a notice. The two that are there have
    // to survive this, as the steps below use them.
    teacher->ask("open", {{"file", "Volcanoes.eppt"}, {"extended", true}});
    QTRY_COMPARE(teacher->ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
        QString("The extended screen has room for two files only. Close one of them first."));

    // The second file was opened last and shows. One step to the left on the tabs goes to the
    // first, and the student's screen has to turn along.
    teacher->ask("type", {{"widget", "extendedTabs"}, {"key", "Left"}});
    QVERIFY(sees(*teacher, first));
    QTRY_VERIFY(sees(student, first));
    TestMember late(2, cloud);
    QTRY_COMPARE(late.state("extendedPages").toInt(), 2);
    QTRY_VERIFY(sees(late, first));

    // Lets the students turn pages by themselves, which shows in the page switch that they get.
    // The button must still be pressed when the teacher's program has been replaced.
    teacher->ask("click", {{"widget", "free-readButton"}});
    QTRY_VERIFY(
        student.ask("read", {{"window", first}, {"widget", "pageSwitch"}, {"property", "visible"}}).toBool());
    // Killed explicitly, because the assignment below builds the new member before it destroys the
    // old one. Otherwise both programs of this seat would run at the same time for a moment.
    teacher->kill();
    teacher = std::make_unique<TestMember>(0, cloud);
    QTRY_COMPARE(teacher->state("extendedPages").toInt(), 2);
    QTRY_VERIFY(sees(*teacher, first));
    QTRY_VERIFY(teacher->ask("read", {{"widget", "free-readButton"}, {"property", "checked"}}).toBool());
    QVERIFY(sees(student, first));

    // Her other computer takes over what this one leaves there.
    TestMember other(0, cloud, {"--client=1"});
    // Four programs are running, but the count is three: both at seat 0 belong to the same person.
    // As long as her first program lives, the second one has no pages on its extended screen.
    QTRY_COMPARE(other.state("members").toArray().size(), 3);
    QCOMPARE(other.state("extendedPages").toInt(), 0);
    teacher->kill();
    QTRY_COMPARE(other.state("extendedPages").toInt(), 2);
    // Closing a file here reaches the student, so this program has really taken over the screen
    // and doesn't just show a copy.
    other.ask("click", {{"widget", "closeButton"}});
    QTRY_COMPARE(student.state("extendedPages").toInt(), 1);
}

void TestDesktop::allWindowsHaveTextsAndPictures()
{
    CloudServer cloud;
    cloud.setHandler(CoursewareFolder::sample());
    TestMember teacher(0, cloud);
    TestMember student(1, cloud);
    const QJsonObject document{{QStringLiteral("file"), QStringLiteral("The water cycle.pdf")}};
    QJsonObject extended = document;
    extended.insert(QStringLiteral("extended"), true);
    teacher.ask("open", document);
    teacher.ask("open", extended);
    teacher.ask("share", {{QStringLiteral("window"), QStringLiteral("lesson")}});
    // The three are the document, its second copy on the extended screen, and the shared lesson.
    // They have to be there before the audit, which can only find faults in windows that exist.
    QTRY_COMPARE(student.ask("windows").toArray().size(), 3);
    QTRY_COMPARE(student.state("extendedPages").toInt(), 1);
    // With several windows this button opens their list, which is audited along with the rest.
    teacher.ask("click", {{QStringLiteral("widget"), QStringLiteral("restoreButton")}});

    // An empty array means no faults. It is polled, since a window may still be filling when it is
    // looked at for the first time.
    QTRY_COMPARE(teacher.ask("audit").toArray(), QJsonArray());
    QTRY_COMPARE(student.ask("audit").toArray(), QJsonArray());
}

// Supplies main with an application object, which widgets need. The class with Q_OBJECT stands in
// this source and not in a header, so the output of moc has to be included after it.
QTEST_MAIN(TestDesktop)
#include "tst_desktop.moc"
