/*
 * Tests the class engine from single sockets and journals up to whole members in processes of
 * their own. Where ClassRelay and Guest are used, relay and members live in this process;
 * ClassMember starts programs that meet in the room named by init. The tests share a temporary
 * folder for sockets and journals and two counters that move this process's clocks. Hearing
 * nothing proves nothing by itself, so checks that something is absent first wait for a later
 * sign, such as reach, heardUntilNow or a last message.
 */
#include "classmember.h"

#include <support/guest.h>
#include <support/relay.h>
#include <support/windowstatus.h>

#include <LinkEngine/classjournal.h>
#include <LinkEngine/classmembers.h>
#include <LinkEngine/classmemory.h>
#include <LinkEngine/classrelay.h>
#include <LinkEngine/messagesocket.h>
#include <LinkEngine/relay/endwhenempty.h>
#include <mole/molename.h>

#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QLocalServer>
#include <QRegularExpression>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QUuid>

#include <csignal>
#include <limits>
#include <random>

#include <sys/socket.h>
#include <sys/syscall.h>
#include <unistd.h>

// Added to CLOCK_BOOTTIME, which on Linux goes on while the computer is suspended. The counter is
// only ever increased, so that clock can't run backwards between tests.
static qint64 s_sleptSeconds = 0;
// Added to CLOCK_MONOTONIC, which stands still during a suspension. Kept apart from the other
// counter, so a test can let time pass on one clock and not on the other.
static qint64 s_passedSeconds = 0; // awake

// A computer that has slept, in place of the system's own function.
extern "C" int clock_gettime(clockid_t clock, timespec *time) noexcept
{
    // The kernel is asked directly, because a call by name would end in this function again.
    // Programs started from here are not affected, as the replacement belongs to this one alone; a
    // failure is passed on as -1.
    const long result = syscall(SYS_clock_gettime, clock, time);
    if (clock == CLOCK_BOOTTIME)
        time->tv_sec += s_sleptSeconds;
    if (clock == CLOCK_MONOTONIC)
        time->tv_sec += s_passedSeconds;
    return int(result);
}

namespace {

constexpr auto Teacher = ClassroomSession::Teacher;
constexpr auto Assistant = ClassroomSession::Assistant;
constexpr auto Student = ClassroomSession::Student;
using Changes = StatusChanges;

// Builds a window status as client 0 would name it: the file id "a" becomes the name
// "newSharewidget!&a!&0!&0", and the status itself carries the same id.
Message window(const QByteArray &fileId, const QByteArray &text)
{
    return {Message::Status, "newSharewidget!&" + fileId + "!&0!&0", windowStatus(fileId, text)};
}

// In place of the relay, for one member.
class OtherEnd final : public QLocalServer
{
public:
    std::vector<Message> kept; // what the member hears when he comes
    QStringList heard; // the names of the statuses that he has sent since
    void cut() { m_line.reset(); }

protected:
    void incomingConnection(quintptr socket) override
    {
        // Each connection starts a new list, so after a cut the test sees what has been sent again
        // and nothing from before.
        heard.clear();
        m_line = std::make_unique<MessageSocket>(int(socket));
        connect(m_line.get(), &MessageSocket::received, this, [this](const Message &message) {
            if (message.kind == Message::Status)
                heard.append(message.name);
        });
        for (const Message &message : kept)
            m_line->send(message);
        m_line->send({Message::Ready});
    }

private:
    std::unique_ptr<MessageSocket> m_line;
};

bool hearsFarewell(Guest &guest)
{
    const std::vector<Message> heard = guest.messagesUntilNow();
    return std::any_of(
        heard.begin(), heard.end(), [](const Message &message) { return message.kind == Message::Left; });
}

// To a board, so many ms ago.
Message said(Message::Kind kind, const char *data, int age, int flags = 0)
{
    // Counts through all calls, so messages built one after the other have rising serials. The
    // time is fixed here, while the rows of a test are set up: an age of 1600 means 1600 ms before
    // that moment, and the message gets older until it is sent.
    static quint16 serial = 0;
    return {kind, "board", data, quint8(flags), 0, 0, Message::now() - age, ++serial};
}

} // namespace

Q_DECLARE_METATYPE(Message)
Q_DECLARE_METATYPE(std::vector<Message>)

class EngineTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    // A new name for each row keeps a relay or a journal that an earlier test has left from being
    // found again.
    void init() { m_room = QUuid::createUuid().toString(); }

    void namesAreSplit_data();
    void namesAreSplit();
    void orderIsKept();
    void senderMayWantItBack();
    void latecomerSeesWhatIsOpen();
    void strokesAreKeptUntilCleared();
    void strokesBeforeAClearingAreGone();
    void strokesSinceTwoClearingsStay();
    void channelsAreListedByPrefix();
    void teachersGiveAuthority();
    void membersKnowWhoLeads_data();
    void membersKnowWhoLeads();
    void rolesOutliveTheirMembers();

    void killedMemberLeavesTheClass();
    void hangingMemberIsDropped();
    void socketEndsOnce();
    void killedRelayIsReplaced();
    void onlyAFreshJournalIsInherited();
    void classOfWhoCameBackIsInherited();
    void classEndsWhileTheComputerSleeps();
    void computerIsSwitchedOff_data();
    void computerIsSwitchedOff();
    void noPasswordLiesOnTheDisk();
    void keptStatusesTellTheirAge();
    void messageThatHasWaitedIsOld();
    void cutMemberComesBack();
    void nothingIsLostWithTheLine_data();
    void nothingIsLostWithTheLine();
    void whatOthersHaveSaidSinceIsHeard();
    void lateWordsCountForTheirTime_data();
    void lateWordsCountForTheirTime();
    void authorityCountsForItsTime_data();
    void authorityCountsForItsTime();
    void drawsOnOnceBackInClass();
    void lateChangeLeavesWhatOthersHaveDone_data();
    void lateChangeLeavesWhatOthersHaveDone();
    void lineThatStoodStillTurnsNothingBack();
    void lineThatStoodStillClearsNothingNew_data();
    void lineThatStoodStillClearsNothingNew();
    void boardBeginsAnewOrNotAtAll_data();
    void boardBeginsAnewOrNotAtAll();
    void allHearWhereABoardBegins();
    void streamGoesOnForWhoComesBack();
    void whoWatchesEverythingHarmsNobody();
    void garbageHarmsNobody_data();
    void garbageHarmsNobody();
    void connectionsOfOneProgramShareItsSpace();
    void senderIsTakenFromTheConnection();
    void withoutAuthorityNobodyChangesAnything();
    void whatIsRefusedIsGivenBack_data();
    void whatIsRefusedIsGivenBack();
    void windowsKeepTheirOpenerAndKind_data();
    void windowsKeepTheirOpenerAndKind();
    void onlyWhoLeadsChangesIt_data();
    void onlyWhoLeadsChangesIt();
    void studentsCloseWhatNobodyLeads_data();
    void studentsCloseWhatNobodyLeads();
    void oneStudentTakesNotAllRoom();
    void authorityLastsUntilItsEndIsHeard();
    void lateStatusOpensNoClosedWindow();
    void stepsWaitForTheirText();
    void latecomersGetLinesWhole();
    void memoryHasWhatTwoHaveChanged();
    void nobodyHearsAnOldPlace();
    void memoryHasBounds();

    void anyRoomName_data();
    void anyRoomName();
    void oneProcessJoinsAgain();
    void messagesArriveBehindModalBoxes();
    void classMayBeLeftInAHandler();
    void localClassKeepsStrokes();
    void classWaitsForWhoComesBack();
    void socketLiesInAPrivateFolder();

private:
    bool isInJournal(const QByteArray &text) const;

    QTemporaryDir m_folder;
    QString m_room;
};

// The environment is set before the first member starts, since child processes inherit it, and so
// they look for sockets and journals in the same folder as this one.
void EngineTest::initTestCase()
{
    QVERIFY(m_folder.isValid());
    qputenv("XDG_RUNTIME_DIR", m_folder.path().toLocal8Bit());
    qputenv("XDG_STATE_HOME", m_folder.path().toLocal8Bit());
}

// Each row gives a command for the teacher and the line that the student must write for it. In
// "window 123-456 0 7 3 page2" the words after the id are the type 0, the teacher's uid 7, the
// client 3 from the end of the name, and the text.
void EngineTest::namesAreSplit_data()
{
    QTest::addColumn<QString>("command");
    QTest::addColumn<QString>("heard");

    QTest::newRow("window") << "status newSharewidget!&123-456!&0!&3 page2"
                            << "window 123-456 0 7 3 page2";
    // The command has no text, so the status is empty and the window closed. The expected line
    // ends in a space, as the empty text is still joined as a word.
    QTest::newRow("closed window") << "status newSharewidget!&browser!&0!&0"
                                   << "window browser 0 7 0 ";
    QTest::newRow("global state") << "global"
                                  << "window globalData 0 7 0 10";
    // Screen 2 and client 1 stand in the name; the listener writes the client first, hence "1 2".
    // "now" marks a status that has just been sent, as opposed to one kept for a latecomer.
    QTest::newRow("extended screen") << "status expansionScreenShareWidget!&2!&123-456!&0!&1 page2"
                                     << "expansion 123-456 0 7 1 2 now page2";
    QTest::newRow("extension") << "status shareExtensionWidget123-456 min"
                               << "extension 123-456 0 7 min";
    // A courseware name is heard as a window with type 2, while a cave name keeps its prefix and
    // comes through the signal listener as a "cave" line.
    QTest::newRow("ant move of a window") << "ant courseware123-456 step"
                                          << "window 123-456 2 7 0 step";
    QTest::newRow("ant move of an editor") << "ant cave123-456 step"
                                           << "cave cave123-456 7 step";
}

void EngineTest::namesAreSplit()
{
    QFETCH(QString, command);
    QFETCH(QString, heard);

    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    QVERIFY(teacher.says("online 8"));
    student.reach(teacher);
    teacher.reach(student);
    teacher.forget();
    student.forget();

    QCOMPARE(teacher.ask(command), QString("0"));
    // The first call makes sure that the student has heard what the command brought about. The
    // second does the same for the teacher, so that his empty list shows that nothing came back.
    teacher.reach(student);
    student.reach(teacher);
    QCOMPARE(student.said(), QStringList(heard));
    QCOMPARE(teacher.said(), QStringList()); // no echo
}

// Sends 1000 rounds of a window status, an ant move and a stroke, and expects the same 3000 lines
// in the same order at two listeners. Messages of one kind must not overtake those of another.
void EngineTest::orderIsKept()
{
    constexpr int Count = 1000;
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember first(m_room, 8, Student);
    ClassMember second(m_room, 9, Student);
    QStringList expected;
    for (int i = 0; i < Count; ++i) {
        expected << QStringLiteral("window burst 0 7 0 %1").arg(i)
                 << QStringLiteral("window burst 2 7 0 %1").arg(i)
                 << QStringLiteral("stroke burst 7 0 %1").arg(i);
    }
    // Strokes go to those who have opened the board, so without this the "stroke burst" lines
    // would be missing.
    first.ask("open burst");
    second.ask("open burst");
    first.reach(teacher);
    second.reach(teacher);
    teacher.reach(first);
    first.forget();
    second.forget();

    teacher.ask(QStringLiteral("burst %1").arg(Count));
    teacher.reach(first);
    teacher.reach(second);
    QCOMPARE(first.said(), expected);
    QCOMPARE(second.said(), expected);
}

void EngineTest::senderMayWantItBack()
{
    ClassMember teacher(m_room, 7, Teacher);
    teacher.ask("open board");
    teacher.ask("status newSharewidget!&a!&0!&0 kept back");
    teacher.ask("draw board one back");
    QVERIFY(teacher.says("window a 0 7 0 kept"));
    QVERIFY(teacher.says("stroke board 7 0 one"));
}

void EngineTest::latecomerSeesWhatIsOpen()
{
    ClassMember teacher;
    // Sent by hand, since join of ClassMember would wait until the member is online.
    teacher.ask("join " + m_room.toLatin1().toHex() + " 7 3");
    // The connection does not stand yet.
    for (const char *status :
        {"newSharewidget!&a!&0!&0 a1", "newSharewidget!&b!&0!&0 b1", "shareExtensionWidgetb min",
            "newSharewidget!&browser!&0!&3 open", "shareExtensionWidgetbrowser min",
            "expansionScreenShareWidget!&1!&e!&0!&0 e1", "shareExtensionWidgetwaiting min",
            "newSharewidget!&a!&0!&0 a2", "newSharewidget!&browser!&0!&0"})
        teacher.ask(QStringLiteral("status ") + status);

    ClassMember student(m_room, 8, Student);
    teacher.reach(student);
    // Nine statuses leave five. The browser and its extension are gone, though it was opened as
    // client 3 and closed as client 0; b keeps its extension; "waiting" stays without a window;
    // and a comes last, because a2 has moved it to the end of the order. "kept" tells the
    // latecomer that the screen was shared before.
    QCOMPARE(student.said().mid(2), // after both have come online
        QStringList({"window b 0 7 0 b1", "extension b 0 7 min", "expansion e 0 7 0 1 kept e1",
            "extension waiting 0 7 min", "window a 0 7 0 a2"}));
}

void EngineTest::strokesAreKeptUntilCleared()
{
    ClassMember teacher(m_room, 7, Teacher, 2);
    ClassMember student(m_room, 8, Student);
    teacher.ask("authorize 8 on");
    teacher.ask("open board");
    teacher.ask("draw board one");
    teacher.ask("draw board two");
    // Sent like a stroke, but the student hears it as a window of type 1 once he has opened that
    // channel.
    teacher.ask("draw courseware123-456 step");
    teacher.reach(student);
    QVERIFY(student.said("stroke").isEmpty()); // not opened

    student.ask("open board");
    student.ask("open courseware123-456");
    student.reach(teacher);
    teacher.ask("draw board three");
    student.ask("draw board four");
    teacher.reach(student);
    const QStringList three{"stroke board 7 2 one", "stroke board 7 2 two", "stroke board 7 2 three"};
    QCOMPARE(student.said("stroke"), three);
    QCOMPARE(student.said("window"), QStringList("window 123-456 1 7 0 step"));
    student.reach(teacher);
    QCOMPARE(teacher.said("stroke"), QStringList("stroke board 8 0 four"));

    // A second board on the same channel starts over, with the member's own strokes.
    student.forget();
    // Opening a board again brings "cleared board 0", where uid 0 stands for nobody in the class,
    // and then everything kept, his own stroke included, which he isn't told while he draws it.
    student.ask("open board");
    QVERIFY(student.says("stroke board 8 0 four"));
    QCOMPARE(student.said("cleared"), QStringList("cleared board 0"));
    QCOMPARE(student.said("stroke"), three + QStringList("stroke board 8 0 four"));

    student.ask("close board");
    student.forget();
    teacher.ask("draw board five");
    teacher.reach(student);
    QVERIFY(student.said("stroke").isEmpty());

    ClassMember other(m_room, 9, Assistant);
    other.ask("open board");
    QVERIFY(other.says("stroke board 7 2 five"));
    other.ask("clear board");
    // The teacher's line proves that the relay has cleared the board before the student opens it.
    // He finds it empty and hears "six" alone, and the one who cleared it isn't told of his own
    // clearing.
    QVERIFY(teacher.says("cleared board 9"));
    other.forget();
    student.ask("open board");
    student.reach(teacher);
    teacher.ask("draw board six");
    QVERIFY(student.says("stroke board 7 2 six"));
    QCOMPARE(student.said("stroke").size(), 1);
    QVERIFY(other.said("cleared").isEmpty());
}

void EngineTest::strokesBeforeAClearingAreGone()
{
    ClassMember student(m_room, 8, Student);
    ClassMember teacher(m_room, 7, Teacher);
    student.ask("open board");

    // Someone draws on while the clearing is on its way to him.
    const auto busy = intrude(m_room);
    QVERIFY(busy);
    busy->send(introduction(9));
    QVERIFY(teacher.says("online 9"));
    teacher.ask("authorize 9 on");
    teacher.ask("clear board");
    QVERIFY(student.says("cleared board 7"));
    // He hasn't answered the clearing, so it counts as unheard: "before" belongs to the old board
    // and is dropped. Seen says that he knows of it, and "after" is on the new one.
    busy->send({Message::Stroke, "board", "before"});
    busy->send({Message::Seen});
    busy->send({Message::Stroke, "board", "after"});
    QVERIFY(student.says("stroke board 9 0 after"));
    QCOMPARE(student.said("stroke").size(), 1);

    // While his own board starts over, he is told again what he draws.
    QByteArrayList heard;
    connect(busy.get(), &MessageSocket::received, this, [&heard](const Message &message) {
        if (message.kind == Message::Stroke)
            heard.append(message.data);
    });
    // With StartOver he gets the kept strokes once more, and until his next Seen also what he
    // draws himself, as his new board would otherwise lack it. "later" follows Seen and isn't told
    // back, which leaves "after", "meanwhile" and the teacher's "end".
    busy->send({Message::OpenChannel, "board", {}, Message::StartOver});
    busy->send({Message::Stroke, "board", "meanwhile"});
    busy->send({Message::Seen});
    busy->send({Message::Stroke, "board", "later"});
    QVERIFY(student.says("stroke board 9 0 later"));
    teacher.ask("draw board end");
    QTRY_VERIFY(heard.contains("end"));
    QCOMPARE(heard, QByteArrayList({"after", "meanwhile", "end"}));
}

// Two clear a board at once, and each draws on.
void EngineTest::strokesSinceTwoClearingsStay()
{
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember assistant(m_room, 9, Assistant);
    for (ClassMember *member : {&teacher, &assistant})
        member->ask("open board");
    teacher.ask("draw board old");
    QVERIFY(assistant.says("stroke board 7 0 old"));

    // While the relay stands still, both clear and draw without hearing of each other. Once it
    // goes on, it meets clearings whose senders didn't know of the other's.
    const pid_t relay = relayOf(m_room);
    ::kill(relay, SIGSTOP);
    for (ClassMember *member : {&teacher, &assistant}) {
        member->ask("clear board");
        member->ask("clear board"); // a double click
        member->ask("draw board new");
    }
    ::kill(relay, SIGCONT);
    // Each "new" has to outlive the other one's clearings, the second of the double click
    // included.
    QVERIFY(teacher.says("stroke board 9 0 new"));
    QVERIFY(assistant.says("stroke board 7 0 new"));

    ClassMember late(m_room, 8, Student);
    late.ask("open board");
    teacher.reach(late);
    QStringList strokes = late.said("stroke");
    // Which of the two the relay reads first is open, so the strokes are sorted before they are
    // compared.
    strokes.sort();
    QCOMPARE(strokes, QStringList({"stroke board 7 0 new", "stroke board 9 0 new"}));
}

// A prefix has to end at a dash or at the end of the name: "WhiteBoard-1-45" finds itself and
// "WhiteBoard-1-45-1" but not "WhiteBoard-1-456-1". The assistant has opened none of these
// channels and still lists them.
void EngineTest::channelsAreListedByPrefix()
{
    ClassMember teacher(m_room, 7, Teacher);
    for (const char *name : {"WhiteBoard-1-45-1", "WhiteBoard-1-456-1", "WhiteBoard-1-45", "Other-1-45"})
        teacher.ask(QStringLiteral("draw %1 stroke").arg(name));
    QCOMPARE(teacher.ask("channels WhiteBoard-1-45"), QString("WhiteBoard-1-45 WhiteBoard-1-45-1"));

    ClassMember student(m_room, 8, Assistant);
    teacher.reach(student);
    QCOMPARE(student.ask("channels WhiteBoard-1-45"), QString("WhiteBoard-1-45 WhiteBoard-1-45-1"));
    student.ask("clear WhiteBoard-1-45 WhiteBoard-1-45-1");
    student.reach(teacher);
    QCOMPARE(teacher.ask("channels"), QString("Other-1-45 WhiteBoard-1-456-1"));
    QCOMPARE(student.ask("channels"), QString("Other-1-45 WhiteBoard-1-456-1"));
}

// The answers of the student, his second device and the teacher are put together into one string,
// so "001" means that the teacher alone sees himself as first. It stays "001" after the student
// has been given authority.
void EngineTest::teachersGiveAuthority()
{
    ClassMember student(m_room, 8, Student);
    ClassMember second(m_room, 8, Student, 1); // his tablet
    ClassMember teacher(m_room, 7, Teacher);
    const auto first = [&] { return student.ask("first") + second.ask("first") + teacher.ask("first"); };
    QCOMPARE(first(), QString("001"));
    // A student can't give it to himself: "0" is the answer, where the teacher gets "1" for the
    // same command.
    QCOMPARE(student.ask("authorize 8 on"), QString("0"));

    QCOMPARE(teacher.ask("authorize 8 on"), QString("1"));
    for (ClassMember *member : {&student, &second, &teacher})
        QVERIFY(member->says("authority 8 on"));
    QCOMPARE(first(), QString("001")); // though he came last

    // He has come after the change, so this line must stem from what the relay keeps.
    ClassMember latecomer(m_room, 9, Student);
    QVERIFY(latecomer.says("authority 8 on"));
    teacher.ask("authorize 8 off");
    QVERIFY(student.says("authority 8 off"));
    QVERIFY(latecomer.says("authority 8 off"));
}

// A row is a little history, read word by word: "t me t-breaks" means that a teacher was there,
// the own line came up, and the teacher's line broke. The two flags are what isTaught and
// isLastToKeep must say at its end.
void EngineTest::membersKnowWhoLeads_data()
{
    QTest::addColumn<int>("role");
    QTest::addColumn<QString>(
        "heard"); // t, a, s: a teacher, assistant, student has come; me: the own line is up
    QTest::addColumn<bool>("isTaught");
    QTest::addColumn<bool>("isLast");
    QTest::newRow("alone") << int(Student) << "me" << false << true;
    QTest::newRow("with a teacher") << int(Student) << "t me" << true << false;
    QTest::newRow("with an assistant") << int(Student) << "a me" << true << false;
    QTest::newRow("with a student") << int(Student) << "s me" << false << false;
    QTest::newRow("the teacher leaves") << int(Student) << "t me t-leaves" << false << true;
    // This row and the next differ in time alone: 60 seconds after the break the class still
    // counts as taught, after 180 seconds it no longer does.
    QTest::newRow("the teacher's line breaks") << int(Student) << "t me t-breaks" << true << true;
    QTest::newRow("it stays broken") << int(Student) << "t me t-broke" << false << true;
    QTest::newRow("a student's line breaks") << int(Student) << "s me s-breaks" << false << true;
    QTest::newRow("the teacher has broken before") << int(Student) << "t-breaks s me" << true << false;
    QTest::newRow("the teacher is back") << int(Student) << "t me t-broke t" << true << false;
    QTest::newRow("the own line breaks") << int(Student) << "t me breaks" << false << false;
    QTest::newRow("a teacher with students") << int(Teacher) << "s me" << true << true;
    QTest::newRow("an assistant with students") << int(Assistant) << "s me" << true << true;
    QTest::newRow("a teacher with an assistant") << int(Teacher) << "a s me" << true << false;
    QTest::newRow("a teacher's line breaks") << int(Teacher) << "s me breaks" << true << false;
    QTest::newRow("on another computer, too") << int(Teacher) << "mine me" << true << false;
}

void EngineTest::membersKnowWhoLeads()
{
    QFETCH(int, role);
    QFETCH(QString, heard);
    constexpr quint64 Me = 1;
    const QMap<QString, std::pair<quint64, int>> people{{"me", {Me, role}}, {"mine", {Me, role}},
        {"t", {7, Teacher}}, {"a", {8, Assistant}}, {"s", {9, Student}}};

    ClassroomSession session;
    session.userId = Me;
    session.role = ClassroomSession::Role(role);
    ClassMembers members(session);
    for (const QString &word : heard.split(' ')) {
        // A break of the own line empties the list of members. After that a student counts as
        // neither taught nor last, and a teacher still as taught, by his own role.
        if (word == "breaks") {
            members.clear();
            continue;
        }
        // The part before the dash names the person, the rest what becomes of him: "t-broke" gives
        // uid 7 and "broke", while a plain "t" has an empty end and is added.
        const auto [uid, theirRole] = people.value(word.section('-', 0, 0));
        Message message{Message::Joined, "x", toBytes(MemberTraits{quint8(theirRole), 0, 0, 0, 0}), 0, uid};
        message.clientId = word == "mine" ? 1 : 0;
        const QString end = word.section('-', 1);
        // A farewell with a time tells when the line broke; one without, as for "leaves", that he
        // went of his own accord.
        if (end == "breaks")
            message.time = Message::now() - 60'000;
        else if (end == "broke")
            message.time = Message::now() - 180'000;
        if (end.isEmpty())
            members.add(message);
        else
            members.remove(message);
    }

    QTEST(members.isTaught(), "isTaught");
    QTEST(members.isLastToKeep(), "isLast");
    QCOMPARE(members.teaches(Me), role != Student);
    QCOMPARE(members.teaches(7), heard.contains('t')); // wherever that one is now
    QCOMPARE(members.teaches(9), false);
    QCOMPARE(members.teaches(0), false); // nobody, whoever asks
}

// Who comes later, and the next relay, know them, too.
void EngineTest::rolesOutliveTheirMembers()
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("journal");
    // The second round opens a new relay on the journal of the first. No teacher or assistant
    // comes to it, so what it tells of 7 and 8 can only stem from there.
    for (const bool isNextRelay : {false, true}) {
        ClassRelay relay;
        relay.keepMemoryIn(path);
        Guest student(relay, 9, Student);
        if (!isNextRelay) {
            // The teacher says nothing before his Guest is destroyed at the end of this block,
            // which looks like a broken line. The assistant says Left.
            Guest teacher(relay, 7, Teacher), assistant(relay, 8, Assistant);
            teacher.heardUntilNow();
            assistant.send({{Message::Left}});
            assistant.heardUntilNow();
        }
        QMap<quint64, bool> mayBeBack;
        // Each call lets somebody new come in and counts the farewells that he is given. One with
        // a time means that the person may be back.
        const auto hear = [&] {
            Guest late(relay, 10, Student);
            mayBeBack.clear();
            for (const Message &message : late.messagesUntilNow()) {
                if (message.kind == Message::Left)
                    mayBeBack.insert(message.uid, message.time != 0);
            }
            return mayBeBack.size();
        };
        // Repeated, since the relay has yet to notice that the teacher's connection is gone.
        QTRY_COMPARE(hear(), 2);
        QCOMPARE(mayBeBack.value(8), false);
        if (!isNextRelay)
            QCOMPARE(mayBeBack.value(7), true);
    }
}

void EngineTest::killedMemberLeavesTheClass()
{
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember victim(m_room, 8, Student);
    ClassMember student(m_room, 9, Student);
    teacher.reach(victim);
    // The killed program can't say good-bye, so the relay has to tell from the connection that he
    // is gone.
    victim.kill();
    QVERIFY(teacher.says("offline 8"));
    QVERIFY(student.says("offline 8"));
    teacher.reach(student);
}

void EngineTest::hangingMemberIsDropped()
{
    constexpr int Megabyte = 1024 * 1024;
    // Messages of a megabyte each, ten more than MaxBacklog has room for, so a member who reads
    // nothing must go over the limit, while the one who reads gets every message.
    constexpr int Count = MessageSocket::MaxBacklog / Megabyte + 10;
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember hanging(m_room, 8, Student);
    ClassMember student(m_room, 9, Student);
    teacher.reach(hanging);
    hanging.suspend(true);

    // The sizes differ by one byte each, which makes the last one recognisable: it is heard as
    // Megabyte + Count - 1 with a "B" behind it.
    for (int i = 0; i < Count; ++i)
        teacher.ask(QStringLiteral("bigstatus newSharewidget!&a!&0!&0 %1").arg(Megabyte + i));
    teacher.reach(student);
    QCOMPARE(student.said("window").size(), Count);
    QVERIFY(teacher.says("offline 8"));

    // Awake again, he finds his line gone, comes back and gets the window's latest status.
    hanging.suspend(false);
    QVERIFY(hanging.says("lost"));
    QVERIFY(hanging.says(QStringLiteral("window a 0 7 0 %1B").arg(Megabyte + Count - 1)));
    teacher.reach(hanging);
}

// Also when its owner finds out in the middle of what he hears.
void EngineTest::socketEndsOnce()
{
    int ends[2];
    QCOMPARE(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    MessageSocket near(ends[0]);
    MessageSocket far(ends[1]);
    const Message large{Message::Status, "a", QByteArray(Message::MaxDataSize, 'x')};
    constexpr int TooMany = MessageSocket::MaxBacklog / Message::MaxDataSize + 1;

    // What the class has kept may be any amount, but once it is read the limit is back.
    int arrived = 0;
    connect(&far, &MessageSocket::received, this, [&arrived] { ++arrived; });
    for (int i = 0; i < TooMany; ++i)
        near.sendKept(large);
    QTRY_COMPARE(arrived, TooMany);

    int heard = 0;
    connect(&near, &MessageSocket::received, this, [&] {
        ++heard;
        // The limit is passed inside the handler, while two more messages may already be waiting
        // to be delivered. closed must come once, and after it nothing more may be received, so
        // heard stays 1.
        for (int i = 0; i < TooMany; ++i)
            near.send(large);
    });
    QSignalSpy closed(&near, &MessageSocket::closed);
    for (int i = 0; i < 3; ++i)
        far.send({Message::Status, "b"});
    QTRY_COMPARE(closed.size(), 1);
    QCOMPARE(heard, 1);
}

// The relay answers before it has written down what the next one is to know.
bool EngineTest::isInJournal(const QByteArray &text) const
{
    QFile journal(ClassJournal::pathOf(QFileInfo(ClassroomLink::addressOf(m_room)).fileName()));
    return journal.open(QIODevice::ReadOnly) && journal.readAll().contains(text);
}

void EngineTest::killedRelayIsReplaced()
{
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    teacher.ask("authorize 8 on");
    // What must be left in the end: a as the student has changed it, no b, and a single stroke, as
    // "gone" was cleared away.
    teacher.ask("status newSharewidget!&a!&0!&0 a1");
    teacher.ask("status newSharewidget!&b!&0!&0 b1");
    QVERIFY(student.says("window b 0 7 0 b1"));
    student.ask("status newSharewidget!&a!&0!&0 a2");
    student.ask("status newSharewidget!&b!&0!&0");
    student.ask("open board");
    student.ask("draw board gone");
    student.ask("clear board");
    student.ask("draw board old");
    student.reach(teacher);
    teacher.reach(student);
    teacher.forget();
    student.forget();

    // Killed too early, the relay would take the last words with it. "old" was said last, which
    // makes it the sign to wait for.
    QTRY_VERIFY(isInJournal("old"));
    QCOMPARE(::kill(relayOf(m_room), SIGKILL), 0);
    for (ClassMember *member : {&teacher, &student}) {
        QVERIFY(member->says("lost"));
        QVERIFY(member->says("online 7"));
        QVERIFY(member->says("online 8"));
    }
    for (ClassMember *member : {&teacher, &student}) {
        QVERIFY(member->says("back"));
        QCOMPARE(member->said("window"), QStringList("window a 0 8 0 a2"));
        // Coming back starts from no authority, so his is first taken and then given again.
        QCOMPARE(member->said("authority"), QStringList({"authority 8 off", "authority 8 on"}));
    }
    QVERIFY(student.says("cleared board 0"));

    teacher.ask("draw board new");
    teacher.reach(student);
    QCOMPARE(student.said("stroke"), QStringList({"stroke board 8 0 old", "stroke board 7 0 new"}));

    // The age is that of the class and not of the relay: a latecomer to the new relay must be told
    // at least what the teacher says now.
    const qlonglong age = teacher.ask("age").toLongLong();
    ClassMember late(m_room, 9, Student);
    teacher.reach(late);
    QVERIFY(late.ask("age").toLongLong() >= age);
}

// A status that stands in a journal with a time 30 days back must be handed on with that age, also
// by a relay that has just started, and one sent now must come with an age of nearly nothing.
void EngineTest::keptStatusesTellTheirAge()
{
    constexpr qint64 LongAgo = 30LL * 24 * 60 * 60 * 1000; // before the computer was started
    const Message status{Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "a1"), 0, 7, 0,
        Message::now() - LongAgo};
    ClassJournal before(m_folder.filePath("aged"));
    before.replace({status});
    ClassRelay relay;
    relay.keepMemoryIn(m_folder.filePath("aged"));

    Guest late(relay, 8, Student);
    late.heardUntilNow();
    QVERIFY2(late.lastAge() >= LongAgo && late.lastAge() < LongAgo + 30000,
        qPrintable(QString::number(late.lastAge())));
    Guest teacher(relay, 7, Teacher);
    teacher.send({window("a", "a2")});
    teacher.heardUntilNow();
    late.heardUntilNow();
    QVERIFY2(late.lastAge() >= 0 && late.lastAge() < 30000, qPrintable(QString::number(late.lastAge())));
}

// As when the program that should read it sleeps: a film has gone on since.
void EngineTest::messageThatHasWaitedIsOld()
{
    int ends[2];
    QCOMPARE(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
    MessageSocket sender(ends[0]);
    // 5000 ms old when sent, then at least 100 ms unread: the reader must see 5100 or more, so the
    // time of waiting counts.
    sender.send({Message::Status, "a", "a1", 0, 7, 0, Message::now() - 5000});
    // A header alone, written past MessageSocket, as name and data are empty. Its time lies as far
    // ahead as the type allows, and yet its age has to come out between 0 and 100 ms.
    const MessageHeader fromTheFuture({Message::Ready, {}, {}, 0, 0, 0, std::numeric_limits<qint64>::max()});
    QCOMPARE(write(ends[0], &fromTheFuture, sizeof(fromTheFuture)), ssize_t(sizeof(fromTheFuture)));
    QTest::qSleep(100);

    MessageSocket reader(ends[1]);
    QVector<qint64> ages;
    connect(&reader, &MessageSocket::received, this, [&](const Message &message) { ages << message.age(); });
    QTRY_COMPARE(ages.size(), 2);
    QVERIFY2(ages[0] >= 5100 && ages[0] < Patience, qPrintable(QString::number(ages[0])));
    QVERIFY(ages[1] >= 0 && ages[1] < 100);
}

void EngineTest::onlyAFreshJournalIsInherited()
{
    const QString path = m_folder.filePath("journal");
    const std::vector<Message> messages{
        {Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "a1"), 0, 7},
        {Message::Stroke, "board", "one", 0, 8, 2}, {Message::Stroke, "board", "two", 0, 8, 2}};
    ClassJournal journal(path);
    journal.replace({messages[0]});
    journal.append({messages[1], messages[2]});

    const auto inherited = [&path] {
        QByteArrayList data;
        const ClassJournal next(path);
        for (const Message &message : next.inherited())
            data.append(message.name + ' ' + textOf(message.data) + ' ' + QByteArray::number(message.uid));
        return data;
    };
    const auto setAge = [&path](int minutes) {
        // Moves the file's modification time back, by which the journal's age is judged. A check
        // that fails in here leaves the lambda and not the test.
        QFile file(path);
        QVERIFY(file.open(QIODevice::ReadWrite));
        const QDateTime time = QDateTime::currentDateTime().addSecs(-60 * minutes);
        QVERIFY(file.setFileTime(time, QFileDevice::FileModificationTime));
    };
    const QByteArrayList all{"newSharewidget!&a!&0!&0 a1 7", "board one 8", "board two 8"};
    QCOMPARE(inherited(), all);
    setAge(30); // the computer was started anew
    QCOMPARE(inherited(), all);
    setAge(90);
    QVERIFY(inherited().isEmpty());

    // With Left at its end the same journal is good for a shorter time: 30 minutes were fine
    // before and are too many now.
    journal.append({{Message::Left}});
    QCOMPARE(inherited().size(), 4);
    setAge(30);
    QVERIFY(inherited().isEmpty());

    // One byte less makes the last message incomplete. It is left out, which takes Left away, and
    // shortening the file also sets its modification time to now, so the three messages before it
    // count again.
    QVERIFY(QFile::resize(path, QFileInfo(path).size() - 1)); // died in the middle of a word
    QCOMPARE(inherited(), all);
}

// Left at the end of a journal marks a class that everybody has left and gives it a shorter life.
// When somebody comes back, the journal must no longer end that way, or the next relay would take
// the class for an abandoned one.
void EngineTest::classOfWhoCameBackIsInherited()
{
    const QString path = m_folder.filePath("left");
    ClassRelay relay;
    relay.keepMemoryIn(path);
    Guest before(relay, 7, Teacher);
    before.send({window("a", "a1"), {Message::Left}});
    before.heardUntilNow();
    const auto isLeft = [&path] {
        const std::vector<Message> inherited = ClassJournal(path).inherited();
        return !inherited.empty() && inherited.back().kind == Message::Left;
    };
    QTRY_VERIFY(isLeft());
    Guest back(relay, 7, Teacher);
    back.heardUntilNow();
    QTRY_VERIFY(!isLeft()); // else it ends in minutes
}

void EngineTest::classEndsWhileTheComputerSleeps()
{
    ClassRelay relay;
    EndWhenEmpty end(relay, m_folder.path());
    Guest teacher(relay, 7, Teacher);
    teacher.send({window("a", "a1"), {Message::Left}});
    teacher.heardUntilNow();

    // Lets the computer sleep, then has a member come in, count what he is told of the class and
    // leave, so that it is empty again for the next call.
    const auto countAfter = [&](qint64 seconds) {
        s_sleptSeconds += seconds;
        end.openDoor();
        Guest next(relay, 7, Teacher);
        const int count = next.heardUntilNow().size();
        next.send({{Message::Left}});
        next.heardUntilNow();
        return count;
    };
    // One minute is survived, and the window is still there. After 16 hours more, 57600 seconds on
    // the clock that counts sleep, the member must find nothing.
    QCOMPARE(countAfter(60), 1);
    QCOMPARE(countAfter(16 * 60 * 60), 0);
}

void EngineTest::computerIsSwitchedOff_data()
{
    QTest::addColumn<bool>("areMembersFirst");
    QTest::newRow("the members' programs end after the relay is asked to") << false;
    QTest::newRow("the members' programs end first") << true;
}

// In order, so the class stays only for who comes back soon, whether or not its members could say good-bye.
void EngineTest::computerIsSwitchedOff()
{
    QFETCH(bool, areMembersFirst);
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    teacher.ask("status newSharewidget!&a!&0!&0 a1");
    teacher.reach(student);
    const QString address = ClassroomLink::addressOf(m_room);
    const pid_t relay = relayOf(m_room);
    if (!areMembersFirst) {
        // Asked to end, the relay still serves the members who are there, which the next line
        // shows: reach needs its answer.
        QCOMPARE(::kill(relay, SIGTERM), 0);
        teacher.reach(student);
    }
    teacher.kill();
    student.kill();
    if (areMembersFirst)
        QCOMPARE(::kill(relay, SIGTERM), 0);
    // The lock file goes when the relay has ended, so the journal is read in its final state.
    QTRY_VERIFY(!QFileInfo::exists(address + ".lock"));
    const std::vector<Message> inherited
        = ClassJournal(ClassJournal::pathOf(QFileInfo(address).fileName())).inherited();
    QVERIFY(inherited.size() > 2);
    // Killed programs say no good-bye, so the mark has to come from the relay itself, in either
    // order.
    QCOMPARE(int(inherited.back().kind), int(Message::Left));
}

void EngineTest::noPasswordLiesOnTheDisk()
{
    constexpr int RemoteDesktop = 11;
    const QString path = m_folder.filePath("passwords");
    const auto written = [&path] {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    };
    for (int i = 0; i < 2; ++i) { // the second one writes all anew
        ClassRelay relay;
        relay.keepMemoryIn(path);
        Guest teacher(relay, 7, Teacher);
        // The window with the secret goes first and "end" after it. Once "end" is in the file,
        // whatever the relay writes of the first one would be there, too, so its absence tells
        // something.
        teacher.send(
            {{Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "secret", RemoteDesktop)},
                window("b", "end")});
        teacher.heardUntilNow();
        QTRY_VERIFY(written().contains("end"));
        QVERIFY(!written().contains("secret"));
    }
}

// The line is cut on the student's side while the class goes on. Coming back, he must hear once
// what the class has, his own window included, and the others must hear no more than that he was
// away.
void EngineTest::cutMemberComesBack()
{
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    for (const char *right : {"on", "off", "on"}) // only the last one counts
        teacher.ask(QStringLiteral("authorize 8 %1").arg(right));
    teacher.ask("status newSharewidget!&a!&0!&0 a1");
    teacher.ask("draw board one");
    student.ask("open board");
    student.ask("status newSharewidget!&b!&0!&0 b1");
    student.reach(teacher);
    teacher.reach(student);
    teacher.forget();
    student.forget();

    student.ask("cut " + ClassroomLink::addressOf(m_room));
    QVERIFY(student.says("lost"));
    QVERIFY(student.says("stroke board 7 0 one"));
    // "off" is where he starts after coming back, and "on" is what he is told then. The changes
    // before the last one are not repeated.
    QCOMPARE(student.said("authority"), QStringList({"authority 8 off", "authority 8 on"}));
    QCOMPARE(student.said("window"), QStringList({"window a 0 7 0 a1", "window b 0 8 0 b1"}));
    QCOMPARE(student.said("cleared"), QStringList("cleared board 0"));
    QCOMPARE(student.said("stroke").size(), 1);
    QVERIFY(teacher.says("online 8"));
    QCOMPARE(teacher.said(), QStringList({"offline 8", "online 8"}));
}

void EngineTest::nothingIsLostWithTheLine_data()
{
    QTest::addColumn<bool>("isRelayLost");
    QTest::newRow("the relay has got it, but not said so") << false;
    QTest::newRow("the relay has not got it") << true;
}

// Nor is anything there twice.
void EngineTest::nothingIsLostWithTheLine()
{
    QFETCH(bool, isRelayLost);
    constexpr int Strokes = 250;
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    ClassMember teachersPhone(m_room, 7, Teacher, 1);
    for (ClassMember *member : {&teacher, &student, &teachersPhone})
        member->ask("open board");
    teacher.ask("open other");
    student.ask("open cavea"); // the new relay may have the step before this student is back
    teacher.ask("status newSharewidget!&a!&0!&0 a1");
    teacher.ask("draw board same");
    teacher.reach(student);
    student.reach(teacher);
    QTRY_VERIFY(isInJournal("same"));

    const pid_t relay = relayOf(m_room);
    ::kill(relay, SIGSTOP);
    // Stopped, the relay leaves all that follows in the air: sent by the teacher and not
    // confirmed. Afterwards it either goes on and finds it in its socket, or is killed and takes
    // it along.
    QStringList drawn{"stroke board 7 0 same"};
    for (int i = 0; i < Strokes; ++i) {
        // Every second stroke is the same word, so repeated ones can't be sorted out by their
        // content. After the loop drawn has 126 times "same" and 125 numbers, and exactly these
        // have to arrive.
        const QString stroke = i % 2 ? "same" : QString::number(i);
        teacher.ask("draw board " + stroke);
        drawn.append("stroke board 7 0 " + stroke);
    }
    teacher.ask("status newSharewidget!&a!&0!&0 a2");
    teacher.ask("status newSharewidget!&b!&0!&0 b1");
    teacher.ask("ant cavea typed");
    teacher.ask("clear other");
    if (!isRelayLost) {
        teacher.ask("cut " + ClassroomLink::addressOf(m_room));
        QVERIFY(teacher.says("lost"));
        // Drawn without a line on a board that is closed again before the line is back: the
        // latecomer opens "closed" and must hear nothing there.
        for (const char *step : {"open closed", "draw closed given-up", "close closed"})
            teacher.ask(step);
    }
    ::kill(relay, isRelayLost ? SIGKILL : SIGCONT);
    QVERIFY(teacher.says("back"));
    teacher.ask("draw board after");
    drawn.append("stroke board 7 0 after");
    QVERIFY(teachersPhone.says("stroke board 7 0 after"));
    // His other device loses its line if the relay dies, and notices nothing if just the teacher's
    // own line is cut.
    QCOMPARE(teachersPhone.said("lost").size(), int(isRelayLost));
    QVERIFY(student.says("stroke board 7 0 after"));
    QVERIFY(student.says("cave cavea 7 typed"));
    teacher.reach(student);
    // The teacher still has "other" open after his clearing and his return, so he must hear what
    // is drawn there now.
    teachersPhone.ask("draw other after");
    QVERIFY(teacher.says("stroke other 7 1 after"));

    ClassMember late(m_room, 9, Student);
    late.ask("open closed");
    late.ask("open board");
    QVERIFY(late.says("stroke board 7 0 after"));
    QCOMPARE(late.said("stroke"), drawn);
    QCOMPARE(late.said("window"), QStringList({"window a 0 7 0 a2", "window b 0 7 0 b1"}));
    for (ClassMember *member : {&teacher, &student}) {
        QCOMPARE(member->said("window a").last(), QString("window a 0 7 0 a2"));
        QCOMPARE(member->said("window b").last(), QString("window b 0 7 0 b1"));
        const QStringList lines = member->said();
        // The last "cleared board 0" is where the member's board started over; without one the
        // index is -1 and all lines count. From there 251 strokes must match. The teacher doesn't
        // hear his own "after", which is why it is left out.
        const int startsOver = lines.lastIndexOf("cleared board 0");
        QCOMPARE(lines.mid(startsOver + 1).filter("stroke").mid(0, Strokes + 1), drawn.mid(0, Strokes + 1));
    }
}

// His own words that it has made outdated don't count as on their way.
void EngineTest::whatOthersHaveSaidSinceIsHeard()
{
    // It confirms nothing, so what the link has sent stays open and is sent again after a cut,
    // except for what the class has overtaken.
    OtherEnd relay;
    QVERIFY(relay.listen(ClassroomLink::addressOf(m_room)));
    ClassroomSession session;
    session.room = m_room;
    ClassroomLink link(session);
    QStringList onTheirWay;
    connect(&link, &ClassroomLink::received, this, [&](const Message &message) {
        if (link.countOnTheirWay(message.name) > 0)
            onTheirWay.append(message.name);
    });

    relay.kept = {{Message::Status, "turned before", "theirs", 0, 8, 0, Message::now()}};
    // Puts the following words some ms after the kept status of 8, so that they are the newer
    // ones.
    QTest::qWait(5);
    const QStringList names{"turned before", "turned since", "moved since", "closed since", "new"};
    for (const QString &name : names) {
        // "moved since" is marked as a change of place alone, and "closed since" has no data,
        // which closes. Newer content from others leaves these two standing, while it overtakes
        // "turned since".
        Message status{Message::Status, name.toUtf8(), name.startsWith("closed") ? "" : "mine"};
        if (name.startsWith("moved"))
            status.changes = Changes::Place;
        QVERIFY(link.send(status));
    }
    QTRY_COMPARE(relay.heard, names);
    for (const char *name : {"turned since", "moved since", "closed since"})
        relay.kept.push_back({Message::Status, name, "theirs", 0, 8, 0, Message::now() + 5});
    onTheirWay.clear();
    relay.cut();
    // "turned before" is sent again, as theirs is older, and "new" because the class has nothing
    // under that name.
    QTRY_COMPARE(relay.heard, QStringList({"turned before", "moved since", "closed since", "new"}));
    QCOMPARE(onTheirWay, QStringList({"turned before", "moved since", "closed since"}));
}

// Each row is a message that comes late from the assistant. With isOld it is dated 60 seconds
// back, before all that the teacher has done; otherwise it is dated now. isTaken tells whether the
// others get to hear it.
void EngineTest::lateWordsCountForTheirTime_data()
{
    QTest::addColumn<Message>("late");
    QTest::addColumn<bool>("isOld"); // before what the class has
    QTest::addColumn<bool>("isTaken");
    const auto row = [](const char *name, Message::Kind kind, const char *what, const QByteArray &data,
                         bool isOld, bool isTaken) {
        QTest::newRow(name) << Message{kind, what, data} << isOld << isTaken;
    };
    row("a change", Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "a2"), false, true);
    row("others have changed it since", Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "a2"),
        true, false);
    row("others have closed it since", Message::Status, "newSharewidget!&b!&0!&0", windowStatus("b", "b2"),
        true, false);
    row("and it was minimised", Message::Status, "shareExtensionWidgetb", "min", true, false);
    row("it isn't minimised, as it closes", Message::Status, "shareExtensionWidgeta", "", true, false);
    row("it doesn't wait in the list, as it opens", Message::Status, "shareExtensionWidgeta", "", false,
        true);
    // Old, but the class has nothing newer under this name that it could undo.
    row("another window", Message::Status, "newSharewidget!&c!&0!&0", windowStatus("c", "c1"), true, true);
    row("closing what has changed", Message::Status, "newSharewidget!&a!&0!&0", "", true, false);
    // Strokes add to a board and take nothing away, so an old one is welcome unless the board was
    // cleared after it.
    row("a stroke", Message::Stroke, "board", "two", true, true);
    row("a stroke on a board cleared since", Message::Stroke, "cleared", "two", true, false);
    row("a clearing", Message::ClearStrokes, "board", "", false, true);
    // Arriving late, a clearing would take away what was drawn after it, so an old one is refused
    // while a new one is taken.
    row("others have drawn since", Message::ClearStrokes, "board", "", true, false);
}

void EngineTest::lateWordsCountForTheirTime()
{
    QFETCH(Message, late);
    QFETCH(bool, isOld);
    QFETCH(bool, isTaken);

    ClassRelay relay;
    Guest teacher(relay, 7, Teacher);
    Guest assistant(relay, 8, Assistant);
    // Sets up the states that the rows need: a is open, b has been closed again, and of the two
    // boards one has a stroke and one is cleared. The channels are opened so that the teacher
    // hears strokes and clearings.
    teacher.send({window("a", "a1"), window("b", "b1"), {Message::Status, "newSharewidget!&b!&0!&0"},
        {Message::Stroke, "board", "one"}, {Message::Stroke, "cleared", "one"},
        {Message::ClearStrokes, "cleared"}, {Message::OpenChannel, "board"},
        {Message::OpenChannel, "cleared"}});
    teacher.heardUntilNow();
    assistant.heardUntilNow();

    late.flags = Message::Late;
    QTest::qWait(5); // on the way a message is a ms old at least
    late.time = Message::now() - (isOld ? 60000 : 0);
    assistant.send({late});
    assistant.heardUntilNow();
    QCOMPARE(teacher.heardUntilNow().size(), isTaken ? 1 : 0);
}

// Student 8 has lost his authority 1000 ms ago, while he was away. What he did 5000 ms ago was
// still his right, what he did 500 ms ago was not.
void EngineTest::authorityCountsForItsTime_data()
{
    QTest::addColumn<Message>("late");
    QTest::addColumn<int>("age"); // ms; his authority was taken 1000 ms ago
    QTest::addColumn<bool>("hasHeard"); // of it, since he is back
    QTest::addColumn<int>("answer");
    const Message stroke{Message::Stroke, "board", "line"};
    QTest::newRow("a stroke from before") << stroke << 5000 << false << int(Confirmation::Taken);
    QTest::newRow("a stroke from after") << stroke << 500 << false << int(Confirmation::NoRight);
    // Dated after his return, but he hasn't yet answered the news that his right has ended, so it
    // is taken.
    QTest::newRow("what ends as he comes back") << stroke << 0 << false << int(Confirmation::Taken);
    // The same stroke as in the first row, refused because Seen tells that he knows: the time he
    // gives no longer helps him.
    QTest::newRow("a stroke that he dates back") << stroke << 5000 << true << int(Confirmation::NoRight);
    QTest::newRow("a window of his") << window("mine", "text") << 5000 << false << int(Confirmation::Taken);
    // He could open windows at that time, but in his own name: this one names 7 as its opener, and
    // the answer is NoWindow instead of NoRight.
    QTest::newRow("a window in the teacher's name")
        << Message{Message::Status, "newSharewidget!&new!&0!&0", windowStatus("new", {}, 4, 7)} << 5000
        << false << int(Confirmation::NoWindow);
}

// Taken while his line was gone.
void EngineTest::authorityCountsForItsTime()
{
    QFETCH(Message, late);
    QFETCH(int, age);
    QFETCH(bool, hasHeard);
    QFETCH(int, answer);

    const Message given{Message::Authority, {}, toBytes(AuthorityChange{8, true})};
    const Message ended{
        Message::Authority, {}, toBytes(AuthorityChange{8, false}), 0, 7, 0, Message::now() - 1000};
    ClassMemory memory;
    for (const Message &change : {given, ended})
        memory.keep(change);
    ClassJournal before(m_folder.filePath("authority"));
    before.replace(memory.messages());
    ClassRelay relay;
    relay.keepMemoryIn(m_folder.filePath("authority"));
    Guest teacher(relay, 7, Teacher);
    teacher.send({{Message::OpenChannel, "board"}});
    teacher.heardUntilNow();
    Guest student(relay, 8, Student);
    student.heardUntilNow();
    if (hasHeard)
        student.send({{Message::Seen}});

    QTest::qWait(5); // on the way a message is a ms old at least
    late.flags = Message::Late;
    late.time = Message::now() - age;
    student.send({late});
    const std::vector<Message> answers = student.messagesUntilNow();
    // The teacher has opened the board, so he hears the message exactly if it is taken; the
    // student gets an answer either way.
    QCOMPARE(teacher.heardUntilNow().size(), answer == Confirmation::Taken ? 1 : 0);
    const auto confirmed = std::find_if(answers.begin(), answers.end(),
        [](const Message &message) { return message.kind == Message::Confirmed; });
    Confirmation confirmation{};
    QVERIFY(confirmed != answers.end() && fromBytes(confirmed->data, confirmation));
    QCOMPARE(int(confirmation.answer), answer);
}

// Who left and came again numbers his messages from the start. His line broke under the new stroke.
void EngineTest::drawsOnOnceBackInClass()
{
    ClassRelay relay;
    // A serial of 300 from ten minutes ago, against 20 in the new stroke of the same uid and
    // client. Compared by number, the stroke would look older than the clearing and be lost; its
    // time, one second ago, puts it after it.
    Message cleared{Message::ClearStrokes, "board"};
    cleared.flags = Message::Late;
    cleared.time = Message::now() - 600000;
    cleared.serial = 300;
    Guest before(relay, 7, Teacher);
    before.send({cleared});
    before.heardUntilNow();

    Guest student(relay, 8, Student);
    student.send({{Message::OpenChannel, "board"}});
    student.heardUntilNow();
    Message stroke{Message::Stroke, "board", "new"};
    stroke.flags = Message::Late;
    stroke.time = Message::now() - 1000;
    stroke.serial = 20;
    Guest teacher(relay, 7, Teacher);
    teacher.send({stroke});
    teacher.heardUntilNow();
    QCOMPARE(student.heardUntilNow().size(), 1);
}

// The window starts as "0 old 8". The others set place 50 and text "new" with opener 7, the late
// one place 60 and text "late" with opener 8. "60 new 7" thus has the late place and the others'
// content. An empty string means that nothing is sent round.
void EngineTest::lateChangeLeavesWhatOthersHaveDone_data()
{
    QTest::addColumn<int>("others"); // what they have changed since
    QTest::addColumn<int>("late");
    QTest::addColumn<QString>("expected"); // place, text and whose it is
    const auto row = [](const char *name, int others, int late, const char *expected) {
        QTest::newRow(name) << others << late << QString(expected);
    };
    row("a move, and they turned its page", Changes::Content, Changes::Place, "60 new 7");
    row("a page, and they moved it", Changes::Place, Changes::Content, "50 late 8");
    row("both, and they turned its page", Changes::Content, Changes::Place | Changes::Content, "60 new 7");
    row("both, and they moved it", Changes::Place, Changes::Place | Changes::Content, "50 late 8");
    row("a move, and they moved it", Changes::Place, Changes::Place, "");
    row("nothing, and they moved it", Changes::Place, Changes::Nothing, "");
    row("a move, and they did nothing", Changes::Nothing, Changes::Place, "60 old 8");
}

// A status holds all of a window, and its sender's line was gone.
void EngineTest::lateChangeLeavesWhatOthersHaveDone()
{
    QFETCH(int, others);
    QFETCH(int, late);
    QFETCH(QString, expected);

    const auto status = [](int left, const QByteArray &text, quint64 opener, int changes, qint64 age) {
        QByteArray data = windowStatus("a", text, 4, opener);
        // The place lies as a little-endian number at byte 8 of the status; MOLE::WindowHead reads
        // it back as left.
        qToLittleEndian(qint32(left), data.data() + 8);
        // The serial falls with the age: 40 for 60000 ms, 70 for 30000 ms and 100 for now, so the
        // numbers agree with the times.
        return Message{Message::Status, "newSharewidget!&a!&0!&0", data, Message::Late, 0, 0,
            Message::now() - age, quint16(100 - age / 1000), 0, Changes::Fields(changes)};
    };
    const auto last = [](const std::vector<Message> &heard) {
        const auto status = std::find_if(heard.rbegin(), heard.rend(), [](const Message &message) {
            return message.kind == Message::Status && !message.data.isEmpty();
        });
        if (status == heard.rend())
            return QString();
        const MOLE::WindowHead head(status->data);
        return QString("%1 %2 %3").arg(head.left).arg(textOf(status->data).constData()).arg(head.opener);
    };
    ClassRelay relay;
    Guest teacher(relay, 7, Teacher), assistant(relay, 8, Assistant);
    assistant.send({status(0, "old", 8, Changes::Everything, 60000)});
    assistant.heardUntilNow();
    // A status holds the whole window, so whatever they haven't changed goes out with its old
    // value: place 0, text "old", opener 8.
    teacher.send({status(others & Changes::Place ? 50 : 0, others & Changes::Content ? "new" : "old",
        others & Changes::Content ? 7 : 8, others, 0)});
    teacher.heardUntilNow();
    assistant.send({status(60, "late", 8, late, 30000)});
    const std::vector<Message> heard = assistant.messagesUntilNow();
    QCOMPARE(last(teacher.messagesUntilNow()), expected);
    if (!expected.isEmpty()) { // he takes theirs in place of what he has changed in vain
        QCOMPARE(last(heard), expected);
        QVERIFY(heard.back().changes);
        // Every field that he has tried to change must be named in the answer, or he would keep
        // his own value for it.
        QCOMPARE(*heard.back().changes & late, Changes::Fields(late));
    }
    // He had closed it. What stays is minimised as before.
    teacher.heardUntilNow();
    // Serial 71 follows the 70 of his late status. Where the others have changed something since,
    // the teacher must hear nothing of this; where they did nothing, it is passed on.
    assistant.send(
        {{Message::Status, "shareExtensionWidgeta", {}, Message::Late, 0, 0, Message::now() - 30000, 71}});
    assistant.heardUntilNow();
    QCOMPARE(teacher.heardUntilNow().isEmpty(), others != Changes::Nothing);
    if (!expected.isEmpty()) {
        Guest newcomer(relay, 9, Student);
        QCOMPARE(last(newcomer.messagesUntilNow()), expected);
    }
}

// It isn't broken: what its member said arrives late, and he hears late of what others have done.
void EngineTest::lineThatStoodStillTurnsNothingBack()
{
    const auto turn = [](const char *page, int age, int type = 4) {
        return Message{Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", page, type), 0, 0, 0,
            Message::now() - age, 0, 0, Changes::Content};
    };
    const auto heardBy = [](Guest &guest) { return guest.heardUntilNow().join(", "); };
    for (const int type : {4, 5}) { // a document; a text, where nothing may be lost that two have written
        ClassRelay relay;
        Guest teacher(relay, 7, Teacher), slow(relay, 8, Assistant);
        // Page 5 is 2 seconds old and the slow one's page 2 is 5 seconds old, so the class has the
        // newer one, though page 2 arrives last. The teacher must not be turned back to it.
        teacher.send({turn("page 1", 60000, type), turn("page 5", 2000, type)});
        teacher.heardUntilNow();
        slow.heardUntilNow();
        slow.send({turn("page 2", 5000, type)});
        const std::vector<Message> answers = slow.messagesUntilNow();
        if (type == 5) {
            // A text goes through in spite of its age, as turning it down would lose what he has
            // written.
            QCOMPARE(heardBy(teacher), QString("newSharewidget!&a!&0!&0 page 2 8"));
            continue;
        }
        QCOMPARE(textOf(answers.back().data), QByteArray("page 5"));
        // With AnswerWhenSeen he is asked to tell when he has got this page. Until then his
        // changes refer to another one: page 3 is dropped although it is new, and page 6, after
        // Seen, is taken.
        QVERIFY(answers.back().flags & Message::AnswerWhenSeen);
        slow.send({turn("page 3", 0)}); // he still sees the second one
        slow.heardUntilNow();
        QCOMPARE(heardBy(teacher), QString());
        slow.send({{Message::Seen}, turn("page 6", 0)});
        slow.heardUntilNow();
        QCOMPARE(heardBy(teacher), QString("newSharewidget!&a!&0!&0 page 6 8"));
    }
}

// 20 seconds stand for a line that stood still and 1600 ms for one that is merely slow, where the
// order of arrival decides. The last column lists what a latecomer must find.
void EngineTest::lineThatStoodStillClearsNothingNew_data()
{
    QTest::addColumn<std::vector<Message>>("others");
    QTest::addColumn<std::vector<Message>>("own"); // on a line that stands still
    QTest::addColumn<QStringList>("board"); // of who comes later
    constexpr auto Stroke = Message::Stroke, Clear = Message::ClearStrokes;
    const auto row = [](const char *name, const std::vector<Message> &others, const std::vector<Message> &own,
                         const QStringList &board) { QTest::newRow(name) << others << own << board; };
    row("he clears, and others have drawn since", {said(Stroke, "new", 0)}, {said(Clear, "", 20000)},
        {"new"});
    row("the same on a line that is only slow", {said(Stroke, "new", 0)}, {said(Clear, "", 1600)}, {});
    // A clearing that comes too late is refused as a whole: even his own earlier "mine" stays,
    // though he drew it before he cleared.
    row("he has drawn before, and the line broke", {said(Stroke, "new", 0)},
        {said(Stroke, "mine", 20000, Message::Late), said(Clear, "", 19000, Message::Late)}, {"new", "mine"});
    // The clearing is 20 seconds old. "before", at 21 seconds, belongs to the old board, while
    // "since", at 19 seconds, is kept, although he hasn't answered the clearing.
    row("others clear, and he draws on", {said(Clear, "", 20000, Message::Late)},
        {said(Stroke, "before", 21000), said(Stroke, "since", 19000), said(Stroke, "last", 0)},
        {"since", "last"});
    // On a slow line the missing answer decides, and the stroke goes the way of the old board.
    row("the same on a line that is only slow", {said(Clear, "", 1600, Message::Late)},
        {said(Stroke, "since", 800)}, {});
}

// Each sees what the class has.
void EngineTest::lineThatStoodStillClearsNothingNew()
{
    QFETCH(std::vector<Message>, others);
    QFETCH(std::vector<Message>, own);
    QFETCH(QStringList, board);

    ClassRelay relay;
    Guest teacher(relay, 7, Teacher), slow(relay, 8, Assistant);
    slow.send({{Message::OpenChannel, "board"}});
    slow.heardUntilNow();
    teacher.send(others);
    teacher.heardUntilNow();
    slow.heardUntilNow(); // and doesn't answer
    slow.send(own);

    // Rebuilds his board from what he is told: a clearing empties it, a stroke is added. It must
    // end up equal to that of a latecomer.
    QStringList seen;
    for (const Message &message : slow.messagesUntilNow()) {
        if (message.kind == Message::ClearStrokes)
            seen.clear();
        else if (message.kind == Message::Stroke)
            seen.append(message.data);
    }
    QCOMPARE(seen, board);
    teacher.send({{Message::OpenChannel, "clearedDrawings"}});
    teacher.heardUntilNow();
    // Where "new" has stayed, in the first and the third row, his word on this channel isn't
    // passed on; in the other rows the teacher hears it with the uid 8.
    slow.send({{Message::Stroke, "clearedDrawings", "Map"}});
    slow.heardUntilNow();
    QCOMPARE(teacher.heardUntilNow().join(' '), board.contains("new") ? "" : "clearedDrawings Map 8");
    Guest late(relay, 9, Student);
    late.send({{Message::OpenChannel, "board"}});
    // Takes off the board's name and the uids: "board new 7 board mine 8" becomes "new mine".
    QCOMPARE(
        late.heardUntilNow().join(' ').remove("board ").remove(QRegularExpression(" [78]")), board.join(' '));
}

// A clearing with data starts the board with that stroke: "first" takes the place of "old". Such a
// beginning is either taken as a whole or, if it comes too late, not at all.
void EngineTest::boardBeginsAnewOrNotAtAll_data()
{
    QTest::addColumn<std::vector<Message>>("others");
    QTest::addColumn<std::vector<Message>>("own"); // on a line that stands still
    QTest::addColumn<QString>("board"); // of who comes later
    constexpr auto Stroke = Message::Stroke, Clear = Message::ClearStrokes;
    const auto row = [](const char *name, const std::vector<Message> &others, const std::vector<Message> &own,
                         const char *board) { QTest::newRow(name) << others << own << QString(board); };
    row("he begins anew", {said(Stroke, "old", 0)}, {said(Clear, "first", 0)}, "first");
    row("he does, and others have drawn since", {said(Stroke, "new", 0)}, {said(Clear, "first", 20000)},
        "new");
    // Unlike after a plain clearing, the time doesn't help here: "since" and "last" were drawn by
    // somebody who hasn't answered the new beginning, and both are dropped.
    row("others do, and he draws on", {said(Clear, "first", 20000, Message::Late)},
        {said(Stroke, "since", 19000), said(Stroke, "last", 0)}, "first");
    // He hasn't answered the new beginning, so his clearing is meant for the old board and leaves
    // "first" alone.
    row("others do, and he clears and draws on", {said(Clear, "first", 0)},
        {said(Clear, "", 0), said(Stroke, "since", 0)}, "first");
}

// A picture is turned: what is drawn for it as it lay would be in a wrong place.
void EngineTest::boardBeginsAnewOrNotAtAll()
{
    QFETCH(std::vector<Message>, others);
    QFETCH(std::vector<Message>, own);
    QFETCH(QString, board);
    // The rows share a folder, so the tag goes into the name to give each a journal of its own.
    const QString path = m_folder.filePath(QString("anew-") + QTest::currentDataTag());
    {
        ClassRelay relay;
        relay.keepMemoryIn(path);
        Guest teacher(relay, 7, Teacher), slow(relay, 8, Assistant);
        slow.heardUntilNow();
        teacher.send(others);
        teacher.heardUntilNow();
        slow.heardUntilNow(); // and doesn't answer
        slow.send(own);
        slow.heardUntilNow();
    }
    ClassRelay next; // has it from the journal
    next.keepMemoryIn(path);
    Guest late(next, 9, Student);
    late.send({{Message::OpenChannel, "board"}});
    QCOMPARE(late.heardUntilNow().join(' ').remove(QRegularExpression("board | [78]")), board);
}

// Whoever saves a picture looks where something was done, also if it was only turned.
void EngineTest::allHearWhereABoardBegins()
{
    ClassRelay relay;
    Guest teacher(relay, 7, Teacher), student(relay, 8, Student);
    student.heardUntilNow();
    teacher.send({{Message::ClearStrokes, "board", "first"}});
    teacher.heardUntilNow();
    // The student has opened no channel, so he doesn't follow the board itself; he must still get
    // ChannelFilled with its name.
    const std::vector<Message> heard = student.messagesUntilNow();
    QVERIFY(std::any_of(heard.begin(), heard.end(), [](const Message &message) {
        return message.kind == Message::ChannelFilled && message.name == "board";
    }));
}

// The picture that still answers his first request must not pass for all that he wants.
void EngineTest::streamGoesOnForWhoComesBack()
{
    ClassRelay relay;
    const auto source = connectionTo(relay), watcher = connectionTo(relay);
    QVector<Message::Kind> heard;
    connect(source.get(), &MessageSocket::received, this, [&heard](const Message &message) {
        if (message.kind == Message::StreamWanted || message.kind == Message::StreamUnwanted)
            heard.append(message.kind);
    });
    bool isShown = false;
    connect(watcher.get(), &MessageSocket::received, this,
        [&isShown](const Message &message) { isShown |= message.kind == Message::Picture; });

    source->send(introduction(7, Teacher));
    source->send({Message::OfferStream, "screen"});
    watcher->send(introduction(8));
    watcher->send({Message::WatchStream, "7/screen"});
    QTRY_VERIFY(heard.contains(Message::StreamWanted));

    // The wait for StreamUnwanted proves that the relay has got his leave. The whole picture that
    // is sent next still answers the first request, so the source has to be asked once more: the
    // last word it hears must be StreamWanted.
    watcher->send({Message::LeaveStream, "7/screen"});
    watcher->send({Message::WatchStream, "7/screen"});
    QTRY_VERIFY(heard.contains(Message::StreamUnwanted));
    source->sendLive({Message::Picture, "screen", "whole", Message::Complete});
    QTRY_VERIFY(isShown);
    QTRY_COMPARE(heard.last(), Message::StreamWanted);
}

void EngineTest::whoWatchesEverythingHarmsNobody()
{
    ClassRelay relay;
    const auto source = connectionTo(relay), greedy = connectionTo(relay);
    bool hasCaughtUp = false, isShown = false;
    connect(source.get(), &MessageSocket::received, this,
        [&hasCaughtUp](const Message &message) { hasCaughtUp |= message.kind == Message::AntMove; });
    connect(greedy.get(), &MessageSocket::received, this,
        [&isShown](const Message &message) { isShown |= message.kind == Message::Picture; });

    source->send(introduction(7, Teacher));
    source->send({Message::OfferStream, "screen"});
    greedy->send(introduction(8, Assistant));
    greedy->send({Message::WatchStream, "7/screen"});
    // A thousand streams that nobody offers, "7/0" to "7/999", come after the one that exists. The
    // ant move goes behind them on the same line, so once the source hears it, the relay has dealt
    // with them, and the first wish must still stand.
    for (int i = 0; i < 1000; ++i)
        greedy->send({Message::WatchStream, "7/" + QByteArray::number(i)});
    greedy->send({Message::AntMove, "all said"});
    QTRY_VERIFY(hasCaughtUp);
    source->sendLive({Message::Picture, "screen", "whole", Message::Complete});
    QTRY_VERIFY(isShown);
}

void EngineTest::garbageHarmsNobody_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<std::vector<Message>>("messages");
    const auto row = [](const char *name, const QByteArray &bytes, const std::vector<Message> &messages) {
        QTest::newRow(name) << bytes << messages;
    };

    QByteArray noise(100000, '\0');
    // A fixed seed gives the same noise in every run, so a failure can be repeated.
    std::minstd_rand random(1);
    std::generate(noise.begin(), noise.end(), [&random] { return char(random()); });
    row("noise", noise, {});
    row("text", "GET / HTTP/1.1\r\nHost: localhost\r\n\r\n", {});
    row("no introduction", {},
        {{Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "forged"), 0, 7}});
    row("introduction without content", {}, {{Message::Joined, "guest"}});
    row("second introduction", {}, {introduction(9), introduction(7)});
    row("too long", {},
        {introduction(9),
            {Message::Status, "newSharewidget!&a!&0!&0", QByteArray(Message::MaxDataSize + 1, 'x')}});
    // Left with a uid is for the relay to say. Here member 9 says it of 7, and the class must not
    // take the teacher for gone.
    row("words of the relay", {}, {introduction(9), {Message::Left, {}, {}, 0, 7}});
    row("authority from a student", {},
        {introduction(9), {Message::Authority, {}, toBytes(AuthorityChange{9, true}), 0, 7}});
}

void EngineTest::garbageHarmsNobody()
{
    QFETCH(QByteArray, bytes);
    QFETCH(std::vector<Message>, messages);

    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    const auto intruder = intrude(m_room, bytes);
    QVERIFY(intruder);
    QSignalSpy thrownOut(intruder.get(), &MessageSocket::closed);
    for (const Message &message : messages)
        intruder->send(message);
    QTRY_COMPARE(thrownOut.size(), 1);

    // A message that the class had accepted would have reached the student before this returns, so
    // the empty lists mean something.
    teacher.reach(student);
    QVERIFY(student.said("window").isEmpty());
    QVERIFY(student.said("authority").isEmpty());
    QVERIFY(student.said("offline 7").isEmpty());
    QVERIFY(student.said("lost").isEmpty());
}

void EngineTest::connectionsOfOneProgramShareItsSpace()
{
    // Three connections from this one process, each with a message of the largest size. They have
    // to share what one program may take up, so two must be ended and one stays.
    constexpr int Connections = 3;
    const ClassMember teacher(m_room, 7, Teacher);
    std::vector<std::unique_ptr<MessageSocket>> greedy;
    int ended = 0;
    for (int i = 0; i < Connections; ++i) {
        greedy.push_back(intrude(m_room));
        QVERIFY(greedy.back());
        connect(greedy.back().get(), &MessageSocket::closed, this, [&ended] { ++ended; });
        greedy.back()->send(introduction(quint64(20 + i)));
        greedy.back()->send(
            {Message::Status, "newSharewidget!&a!&0!&0", QByteArray(Message::MaxDataSize, 'x')});
    }
    QTRY_COMPARE(ended, Connections - 1);
}

void EngineTest::senderIsTakenFromTheConnection()
{
    ClassMember student(m_room, 8, Student);
    const auto intruder = intrude(m_room);
    QVERIFY(intruder);
    // An assistant may open windows without being given authority, so what is tested here is the
    // uid alone: he writes 7 into the message and the class hears 9.
    intruder->send(introduction(9, Assistant));
    intruder->send({Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "forged"), 0, 7});
    QVERIFY(student.says("window a 0 9 0 forged"));
}

// Whatever messages there will be: a member without authority, whose program is his own, tries each on all
// that the class has and on what it doesn't have yet.
void EngineTest::withoutAuthorityNobodyChangesAnything()
{
    ClassRelay relay;
    Guest teacher(relay, 7, Teacher);
    Guest student(relay, 8, Student);
    const QByteArrayList names{"newSharewidget!&a!&0!&0", "newSharewidget!&a!&0!&5",
        "expansionScreenShareWidget!&1!&a!&0!&0", "shareExtensionWidgeta", "newSharewidget!&globalData!&0",
        "coursewarea", "cavea", "WhiteBoard-a"};
    for (Guest *guest : {&teacher, &student}) {
        for (const QByteArray &name : names)
            guest->send({{Message::OpenChannel, name}});
    }
    teacher.send({{Message::Status, names[0], windowStatus("a", {}, 4, 7)},
        {Message::Status, names[2], windowStatus("a", {}, 4, 7)}, {Message::Status, names[3], "minimised"},
        {Message::Status, names[4], "10"}, {Message::Stroke, names[5], "line"},
        {Message::Stroke, names[7], "line"}});
    teacher.heardUntilNow();
    student.heardUntilNow();
    const auto whatAllSee = [&] {
        Guest late(relay, 10, Student);
        for (const QByteArray &name : names)
            late.send({{Message::OpenChannel, name}});
        return late.heardUntilNow();
    };
    const QStringList before = whatAllSee();
    // The teacher has filled six of the eight names. names[1] is window a as another client would
    // name it, and names[6] stays empty.
    QCOMPARE(before.size(), 6);

    QByteArrayList all = names;
    // Names that the class doesn't have yet, a stream with and without its owner's uid, and an
    // empty one. That makes 16 names with four kinds of data, 64 tries for each kind of message.
    all << "newSharewidget!&new!&0!&0"
        << "expansionScreenShareWidget!&1!&new!&0!&0"
        << "shareExtensionWidgetnew"
        << "coursewarenew"
        << "cavenew"
        << "7/mark"
        << "mark" << QByteArray();
    for (int kind = 0; kind <= Message::LastKind; ++kind) {
        for (const QByteArray &name : qAsConst(all)) {
            for (const QByteArray &data : {QByteArray(), windowStatus("new", {}, 10, 9),
                     windowStatus("a", {}, 4, 7), toBytes(AuthorityChange{9, true})}) {
                Guest hostile(relay, 9, Student); // anew, since the relay throws him out for some
                // First with every flag but Late and with the teacher's uid, then plainly, since a
                // flag could lead to another path in the relay.
                hostile.send({{Message::Kind(kind), name, data, 0xff & ~Message::Late, 7}});
                hostile.send({{Message::Kind(kind), name, data}});
                hostile.heardUntilNow();
            }
        }
        // Both listeners have all these channels open, so anything that is passed on shows up
        // here.
        const QStringList heard = teacher.heardUntilNow() + student.heardUntilNow();
        QVERIFY2(heard.isEmpty(), qPrintable(QStringLiteral("kind %1: %2").arg(kind).arg(heard.join(", "))));
    }
    // Something might be kept without being passed on, so the state is compared as well.
    QCOMPARE(whatAllSee(), before);
}

// When a member is refused, he has to get back into step with the class. He is sent what the class
// has in place of what he tried, with the uid of who said it.
void EngineTest::whatIsRefusedIsGivenBack_data()
{
    QTest::addColumn<Message>("message");
    QTest::addColumn<QString>("heard");
    const auto row = [](const char *name, const Message &message, const char *heard) {
        QTest::newRow(name) << message << heard;
    };
    row("closes a window", {Message::Status, "newSharewidget!&a!&0!&0"}, "newSharewidget!&a!&0!&0 a1 7");
    // The window is held under client 0, and the answer uses that name and not the one he wrote.
    row("closes it by another name", {Message::Status, "newSharewidget!&a!&0!&5"},
        "newSharewidget!&a!&0!&0 a1 7");
    // The class has no b, so the answer is an empty status from uid 0, which closes it for him.
    // The two spaces stand around the empty text.
    row("opens a window", window("b", "b1"), "newSharewidget!&b!&0!&0  0");
    row("minimises a window", {Message::Status, "shareExtensionWidgeta", "min"}, "shareExtensionWidgeta  0");
    row("all windows", {Message::Status, "newSharewidget!&globalData!&0", "full"},
        "newSharewidget!&globalData!&0 10 7");
    // Whether he clears or draws, he is sent the strokes that the board has.
    row("clears a board", {Message::ClearStrokes, "board"}, "board one 7");
    row("draws", {Message::Stroke, "board", "two"}, "board one 7");
}

void EngineTest::whatIsRefusedIsGivenBack()
{
    QFETCH(Message, message);
    QFETCH(QString, heard);

    ClassRelay relay;
    Guest teacher(relay, 7, Teacher);
    Guest student(relay, 8, Student);
    teacher.send({window("a", "a1"), {Message::Status, "newSharewidget!&globalData!&0", "10"},
        {Message::Stroke, "board", "one"}});
    teacher.heardUntilNow();
    student.send({{Message::OpenChannel, "board"}});
    student.heardUntilNow();

    student.send({message});
    QCOMPARE(student.heardUntilNow(), QStringList(heard));
}

// Also a member who may operate the windows says only what his client would.
void EngineTest::windowsKeepTheirOpenerAndKind_data()
{
    QTest::addColumn<quint64>("sender");
    QTest::addColumn<QByteArray>("name");
    QTest::addColumn<QByteArray>("status");
    QTest::addColumn<bool>("isTaken");
    // A type below 0 stands for closing and gives an empty status; otherwise the status is built
    // with the file id from the name, so that name and content agree.
    const auto row = [](const char *name, quint64 sender, const QByteArray &window, int type, quint64 opener,
                         bool isTaken) {
        QTest::newRow(name) << sender << window
                            << (type < 0 ? QByteArray()
                                         : windowStatus(
                                             MOLE::splitStatusName(window).fileId.toUtf8(), {}, type, opener))
                            << isTaken;
    };
    const QByteArray open = "newSharewidget!&pdf!&0!&0";
    const QByteArray activity = "newSharewidget!&activity!&0!&0";
    const QByteArray extended = "expansionScreenShareWidget!&1!&new!&0!&0";
    // Student 8 has been given authority. He may open windows in his own name, work on the
    // teacher's document and take it over, but not hand it to 9.
    row("a window of one's own", 8, "newSharewidget!&new!&0!&0", 10, 8, true);
    row("a window in the teacher's name", 8, "newSharewidget!&new!&0!&0", 10, 7, false);
    // The teacher is bound by it, too: he can't open a window of this type in the name of 8.
    row("a window in a student's name", 7, "newSharewidget!&new!&0!&0", 28, 8, false);
    row("a change", 8, open, 4, 7, true);
    row("taking it over", 8, open, 4, 8, true);
    const auto practice = [](const char *name, quint64 leader) {
        // The length is given, since the text has zero bytes in it: 11 characters of address and 7
        // bytes after them make 18.
        const QByteArray state("http://page\0\0\0\1\0\0\0", 18); // the address, two switches, it goes on
        QTest::newRow(name) << leader << QByteArray("newSharewidget!&new!&0!&0")
                            << windowStatus("new", state, 28, leader) << (leader == 7);
    };
    practice("a practice", 7);
    practice("a student's practice", 8);
    row("giving it to somebody else", 8, open, 4, 9, false);
    row("another kind", 7, open, 1, 7, false);
    row("no window status", 7, open, 0, 7, false);
    // What the class has for this window is the word "damage" and no window status, so there is no
    // opener or type to hold on to, and a proper status may replace it.
    row("a window after damage", 7, "newSharewidget!&damaged!&0!&0", 4, 7, true);
    row("who explains in an activity", 7, activity, 27, 9, true);
    // With the same authority as above, the student can neither open, turn nor close a window on
    // an extended screen.
    row("the teacher's extended screen", 7, extended, 4, 7, true);
    row("a student's extended screen", 8, extended, 4, 8, false);
    row("a student turns it there", 8, "expansionScreenShareWidget!&1!&open!&0!&0", 4, 7, false);
    row("a student closes it there", 8, "expansionScreenShareWidget!&1!&open!&0!&0", -1, 7, false);
}

void EngineTest::windowsKeepTheirOpenerAndKind()
{
    QFETCH(quint64, sender);
    QFETCH(QByteArray, name);
    QFETCH(QByteArray, status);
    QFETCH(bool, isTaken);

    ClassRelay relay;
    Guest teacher(relay, 7, Teacher);
    Guest student(relay, 8, Student);
    Guest watcher(relay, 9, Student);
    teacher.send({{Message::Authority, {}, toBytes(AuthorityChange{8, true})},
        {Message::Status, "newSharewidget!&pdf!&0!&0", windowStatus("pdf", {}, 4, 7)},
        {Message::Status, "newSharewidget!&activity!&0!&0", windowStatus("activity", {}, 27, 7)},
        {Message::Status, "expansionScreenShareWidget!&1!&open!&0!&0", windowStatus("open", {}, 4, 7)},
        {Message::Status, "newSharewidget!&damaged!&0!&0", "damage"}});
    teacher.heardUntilNow();
    watcher.heardUntilNow();

    Guest &guest = sender == 7 ? teacher : student;
    guest.send({{Message::Status, name, status}});
    guest.heardUntilNow();
    QCOMPARE(watcher.heardUntilNow().size(), isTaken ? 1 : 0);
}

// A course, a test, a practice or a remote desktop: who names himself or another one there would choose whose
// page all see, and at which address.
void EngineTest::onlyWhoLeadsChangesIt_data()
{
    // Leader 10 is a student who has been there and left. "7 old" in the last column means that
    // the change was refused, "7 new" that it was taken.
    QTest::addColumn<int>("type");
    QTest::addColumn<int>("leader"); // 7: the teacher, 8 and 9: students who may operate windows
    QTest::addColumn<int>("named"); // by student 8; 0: he closes it
    QTest::addColumn<QString>("expected"); // leader and content for who comes later
    constexpr int Desktop = 11, Homework = 12, Course = 27, Practice = 28;
    QTest::newRow("another one explains") << Course << 7 << 9 << "7 old";
    QTest::newRow("he explains himself") << Course << 7 << 8 << "7 old";
    QTest::newRow("he goes on in the teacher's name") << Homework << 7 << 7 << "7 old";
    // The one who explains may give the course back to the teacher, but not on to another student.
    QTest::newRow("he has explained") << Course << 8 << 7 << "7 new";
    QTest::newRow("he has explained, and names a student") << Course << 8 << 9 << "8 old";
    // With homework even giving it back is refused: the content would then stand in the teacher's
    // name.
    QTest::newRow("a teacher loads his address") << Homework << 8 << 7 << "8 old";
    QTest::newRow("he goes on explaining") << Homework << 8 << 8 << "8 new";
    QTest::newRow("another remote desktop") << Desktop << 7 << 8 << "7 old";
    QTest::newRow("he leads the practice") << Practice << 7 << 8 << "7 old";
    QTest::newRow("he closes a course") << Course << 7 << 0 << "7 old";
    QTest::newRow("he closes his own") << Course << 8 << 0 << "";
    QTest::newRow("he closes that of who has left") << Course << 10 << 0 << "10 old"; // the teacher may
    QTest::newRow("he closes that desktop") << Desktop << 10 << 0 << "";
}

void EngineTest::onlyWhoLeadsChangesIt()
{
    QFETCH(int, type);
    QFETCH(int, leader);
    QFETCH(int, named);
    QFETCH(QString, expected);

    const auto status = [type](quint64 opener, const QByteArray &text) {
        return Message{Message::Status, "newSharewidget!&a!&0!&0",
            opener ? windowStatus("a", text, type, opener) : QByteArray()};
    };
    ClassRelay relay;
    Guest teacher(relay, 7, Teacher), student(relay, 8, Student), other(relay, 9, Student);
    for (const quint64 uid : {8, 9, 10})
        teacher.send({{Message::Authority, {}, toBytes(AuthorityChange{uid, true})}});
    teacher.heardUntilNow();
    if (leader == 7) {
        teacher.send({status(7, "old")});
    } else {
        // Anybody but the teacher has to open the window himself, as the opener must be the
        // sender. He then leaves, so for leader 8 the test goes on with the other connection of
        // the same uid.
        Guest opener(relay, quint64(leader), Student);
        opener.send({status(quint64(leader), "old")});
        opener.heardUntilNow();
        opener.send({{Message::Left}});
        opener.heardUntilNow();
    }
    teacher.heardUntilNow();
    student.send({status(quint64(named), "new")});
    student.heardUntilNow();

    Guest late(relay, 11, Student);
    const std::vector<Message> heard = late.messagesUntilNow();
    const auto kept = std::find_if(
        heard.begin(), heard.end(), [](const Message &message) { return message.kind == Message::Status; });
    const QString found = kept == heard.end() ? QString()
                                              : QStringLiteral("%1 %2")
                                                    .arg(MOLE::WindowHead(kept->data).opener)
                                                    .arg(textOf(kept->data).constData());
    // Judged by what a latecomer finds: an empty string if there is no status, that is, if the
    // window was closed.
    QCOMPARE(found, expected);
}

// Of windows that nobody sees, or strokes that no board has.
void EngineTest::studentsCloseWhatNobodyLeads_data()
{
    // A student with authority closes the teacher's window. A document may go while she is there;
    // for the other types it depends on whether she is present, has just lost her line or is gone
    // for good.
    QTest::addColumn<int>("type"); // of the teacher's window
    QTest::addColumn<bool>("isExplained"); // by the student who closes it
    QTest::addColumn<QString>("teacher"); // meanwhile
    QTest::addColumn<bool>("isClosed");
    constexpr int Document = 4, Code = 5, Course = 27, Practice = 28;
    QTest::newRow("document") << Document << false << "stays" << true;
    QTest::newRow("code") << Code << false << "stays" << false;
    QTest::newRow("code, her line breaks") << Code << false << "breaks" << false;
    QTest::newRow("code, she leaves") << Code << false << "leaves" << true;
    QTest::newRow("practice, her line breaks") << Practice << false << "breaks" << false;
    QTest::newRow("practice, it stays broken") << Practice << false << "broke" << true;
    QTest::newRow("practice, she leaves") << Practice << false << "leaves" << true;
    QTest::newRow("course") << Course << true << "stays" << false;
    QTest::newRow("course, she leaves") << Course << true << "leaves" << true;
}

void EngineTest::studentsCloseWhatNobodyLeads()
{
    QFETCH(int, type);
    QFETCH(bool, isExplained);
    QFETCH(QString, teacher);
    QFETCH(bool, isClosed);

    const QByteArray name = "newSharewidget!&a!&0!&0";
    ClassRelay relay;
    // Held by pointer, so that the test can destroy her in the middle: that cuts the line without
    // a Left.
    auto clara = std::make_unique<Guest>(relay, 7, Teacher);
    Guest student(relay, 8, Student);
    clara->send({{Message::Authority, {}, toBytes(AuthorityChange{8, true})},
        {Message::Status, name, windowStatus("a", {}, type, 7)}});
    // A second status names 8, so the student who closes the course is the one who explains.
    // Unlike with a course that he has opened himself, this doesn't suffice while the teacher is
    // there.
    if (isExplained)
        clara->send({{Message::Status, name, windowStatus("a", {}, type, 8)}});
    clara->heardUntilNow();
    if (teacher == "leaves") {
        clara->send({{Message::Left}});
        clara->heardUntilNow();
    } else if (teacher != "stays") {
        clara.reset();
        // The relay has to have noticed the break before the clock is moved, or the time would be
        // counted from the wrong moment.
        QTRY_VERIFY(hearsFarewell(student));
    }
    // Moves the clock by 121 seconds, after which a broken line counts as gone for good; without
    // that the practice stays open.
    s_passedSeconds += teacher == "broke" ? 121 : 0;

    student.send({{Message::Status, name}});
    student.heardUntilNow();
    Guest late(relay, 9, Student);
    QCOMPARE(late.heardUntilNow().isEmpty(), isClosed);
}

void EngineTest::oneStudentTakesNotAllRoom()
{
    ClassRelay relay;
    Guest teacher(relay, 7, Teacher), student(relay, 8, Student), late(relay, 9, Student);
    teacher.send({{Message::Authority, {}, toBytes(AuthorityChange{8, true})}});
    teacher.heardUntilNow();
    // Twice as many windows as the whole class may have, and all from one sender, who must get no
    // further than MostWindowsOfOne.
    for (int i = 0; i < 2 * ClassMemory::MostWindows; ++i)
        student.send({window(QByteArray::number(i), "x")});
    for (int i = 0; i < 20; ++i)
        student.send({{Message::Stroke, "none", QByteArray(1000 * 1000, 'x')}});
    student.heardUntilNow();
    QCOMPARE(late.heardUntilNow().size(), ClassMemory::MostWindowsOfOne);
    teacher.send({{Message::OpenChannel, "none"}});
    // Records of a million bytes each: dividing the limit by 1000 twice tells how many whole ones
    // fit.
    QCOMPARE(
        teacher.heardUntilNow().filter("none").size(), int(ClassMemory::MostStrokeBytesOfOne / 1000 / 1000));
    teacher.send({window("file", "a"), {Message::Stroke, "board", QByteArray(1000 * 1000, 'x')}});
    teacher.heardUntilNow();
    // He hears the teacher's window, for which there is still room. The stroke isn't sent to him,
    // as he hasn't opened the board.
    QCOMPARE(late.heardUntilNow().size(), 1);

    constexpr int Many = 1000;
    // The beginnings of boards take room, too, here with names of more than 4000 characters. Of
    // 1000 such messages fewer than 500 may leave a trace with the latecomer.
    for (int i = 0; i < Many; ++i)
        student.send({{Message::ClearStrokes, QByteArray(4000, 'x') + QByteArray::number(i), "first"}});
    student.heardUntilNow();
    QVERIFY(late.heardUntilNow().size() < Many / 2);
}

void EngineTest::authorityLastsUntilItsEndIsHeard()
{
    ClassMember teacher(m_room, 7, Teacher);
    for (const char *window : {"a", "b"})
        teacher.ask(QStringLiteral("status newSharewidget!&%1!&0!&0 open").arg(window));
    auto student = intrude(m_room);
    QVERIFY(student);
    student->send(introduction(9));
    QVERIFY(teacher.says("online 9"));
    teacher.ask("authorize 9 on");
    teacher.ask("authorize 9 off");
    QVERIFY(teacher.says("authority 9 off"));

    // He hasn't answered the end of his authority yet, so closing a still counts. Seen says that
    // he has heard of it, and closing b is refused.
    student->send({Message::Status, "newSharewidget!&a!&0!&0"}); // on its way before
    student->send({Message::Seen});
    student->send({Message::Status, "newSharewidget!&b!&0!&0"});
    // Ending the connection gives the sign to wait for: once the teacher hears "offline 9", what 9
    // said before has been dealt with.
    student.reset();
    QVERIFY(teacher.says("offline 9"));
    QCOMPARE(teacher.said("window"), QStringList("window a 0 9 0 "));
}

// However late the news of the close comes.
void EngineTest::lateStatusOpensNoClosedWindow()
{
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    teacher.ask("authorize 9 on");
    teacher.ask("status newSharewidget!&a!&0!&0 a1");
    teacher.ask("status newSharewidget!&b!&0!&0 b1");
    const auto slow = intrude(m_room);
    QVERIFY(slow);
    slow->send(introduction(9));
    QVERIFY(teacher.says("online 9"));
    teacher.ask("status newSharewidget!&a!&0!&0");
    QVERIFY(student.says("window a 0 7 0 "));
    student.forget();

    // The close of a is unanswered, so a2 and the extension are taken for words about the old
    // window and dropped. b wasn't closed, so b2 passes. After Seen, a may be opened anew.
    slow->send(window("a", "a2"));
    slow->send({Message::Status, "shareExtensionWidgeta", "min"});
    slow->send(window("b", "b2"));
    slow->send({Message::Seen});
    slow->send(window("a", "opened anew"));
    QVERIFY(student.says("window a 0 9 0 opened anew"));
    QCOMPARE(student.said(), QStringList({"window b 0 9 0 b2", "window a 0 9 0 opened anew"}));
}

// Who comes later gets what was typed since the last whole text.
void EngineTest::stepsWaitForTheirText()
{
    ClassRelay relay;
    Guest teacher(relay, 7, Teacher);
    const auto heardLater = [&relay] {
        Guest late(relay, 8, Student);
        late.send({{Message::OpenChannel, "cavea"}, {Message::OpenChannel, "coursewarea"}});
        return late.heardUntilNow().filter("step");
    };
    const auto status = [](Changes::Field changed) {
        return Message{
            Message::Status, "newSharewidget!&a!&0!&0", windowStatus("a", "text"), 0, 0, 0, 0, 0, 0, changed};
    };
    // One step is 60 seconds old and one is new, both for "cavea"; the one for "coursewarea" isn't
    // handed to latecomers.
    const Message old{Message::AntMove, "cavea", "old step", Message::Late, 0, 0, Message::now() - 60000};
    teacher.send({old, {Message::AntMove, "cavea", "step"}, {Message::AntMove, "coursewarea", "step"},
        status(Changes::Place)});
    teacher.heardUntilNow();
    // A change of place brings no newer text, so both steps are still needed.
    QCOMPARE(heardLater(), QStringList({"cavea old step 7", "cavea step 7"}));

    teacher.send({status(Changes::Content)});
    teacher.heardUntilNow();
    QCOMPARE(heardLater(), QStringList("cavea step 7")); // it may have crossed that text
    // With the window its steps go, too, the recent one included.
    teacher.send({{Message::Status, "newSharewidget!&a!&0!&0"}});
    teacher.heardUntilNow();
    QCOMPARE(heardLater(), QStringList());
}

void EngineTest::latecomersGetLinesWhole()
{
    // keySize counts the leading bytes that name a line: with 2 the key of "1: a b c" is "1:". The
    // records with 0 are simply added.
    const auto record = [](const char *data, quint8 keySize = 0) {
        Message stroke{Message::Stroke, "board", data};
        stroke.keySize = keySize;
        return stroke;
    };
    const QString path = m_folder.filePath("whole");
    const auto heardLater = [](ClassRelay &relay) {
        Guest late(relay, 9, Student);
        late.send({{Message::OpenChannel, "board"}});
        return late.heardUntilNow();
    };
    const QStringList whole{"board begin 1 7", "board 1: a b c 7", "board 1: of another 8", "board 2: d 7"};
    {
        ClassRelay relay;
        relay.keepMemoryIn(path);
        Guest teacher(relay, 7, Teacher), assistant(relay, 8, Assistant);
        teacher.send({record("begin 1"), record("1: a")});
        teacher.heardUntilNow();
        assistant.send({record("1: of another")});
        assistant.heardUntilNow();
        // The whole line takes the place of the sender's first record that begins with its key and
        // drops his others, here "1: b". "1: of another" begins the same but has another sender,
        // and stays.
        Message again = record("1: a b c", 2);
        again.serial = 5;
        teacher.send({record("2: d"), record("1: b"), again});
        // Sent again with the same serial 5, so it must be recognised and not kept twice.
        again.flags = Message::Late; // he hasn't heard that it has arrived
        again.time = Message::now();
        teacher.send({again});
        teacher.heardUntilNow();
        QCOMPARE(heardLater(relay), whole);
    }
    ClassRelay next;
    next.keepMemoryIn(path);
    QCOMPARE(heardLater(next), whole);
}

// Neither has heard yet of the other's change.
void EngineTest::memoryHasWhatTwoHaveChanged()
{
    ClassMemory memory;
    const QByteArray name = "newSharewidget!&a!&0!&0";
    // Writes the place at byte 8, keeps a status marked with what it changes, and returns text,
    // place and time as the memory has them then.
    const auto keep = [&](StatusChanges::Field changed, int left, const QByteArray &text, qint64 time) {
        QByteArray data = windowStatus("a", text);
        qToLittleEndian(qint32(left), data.data() + 8);
        memory.keep({Message::Status, name, data, 0, 7, 0, time, 0, 0, changed});
        const Message kept = memory.status(name);
        return QString("%1 at %2, %3")
            .arg(textOf(kept.data).constData())
            .arg(MOLE::WindowHead(kept.data).left)
            .arg(kept.time);
    };
    QCOMPARE(keep(StatusChanges::Everything, 0, "old", 1000), QString("old at 0, 1000"));
    // The place moves to 50, but the time stays at 1000: it tells when the content last changed.
    QCOMPARE(keep(StatusChanges::Place, 50, "old", 5000), QString("old at 50, 1000"));
    // The place 0 in this status is out of date and ignored; its text and time are taken.
    QCOMPARE(keep(StatusChanges::Content, 0, "new", 5100), QString("new at 50, 5100"));
    QCOMPARE(keep(StatusChanges::Place, 60, "old", 5200), QString("new at 60, 5100"));
    // The program of who has moved it may have stood still. A film tells by itself how far it is.
    QCOMPARE(keep(StatusChanges::Place, 70, "old", 9000), QString("new at 70, 5100"));
    // A status that names no change still brings its content and time, while the place 0 in it is
    // ignored.
    QCOMPARE(keep(StatusChanges::Nothing, 0, "gone on", 9100), QString("gone on at 70, 9100"));
}

// However long its sender's program has stood still.
void EngineTest::nobodyHearsAnOldPlace()
{
    const auto status = [](StatusChanges::Field changed, int order, int left) {
        QByteArray data = windowStatus("a");
        qToLittleEndian(qint32(order), data.data() + 4);
        qToLittleEndian(qint32(left), data.data() + 8);
        return Message{Message::Status, "newSharewidget!&a!&0!&0", data, 0, 0, 0, 0, 0, 0, changed};
    };
    ClassRelay relay;
    Guest teacher(relay, 7, Teacher), assistant(relay, 8, Assistant), student(relay, 9, Student);
    teacher.send({status(StatusChanges::Everything, 1, 0)});
    teacher.heardUntilNow();
    assistant.send({status(StatusChanges::Order, 2, 0), status(StatusChanges::Place, 2, 50)});
    assistant.heardUntilNow();
    // The teacher turns a page while his status still says order 1 and place 0. The student must
    // be sent that page with order 2 and place 50, as the assistant left them, so the relay has to
    // fill in what it knows before it passes the status on.
    teacher.send({status(StatusChanges::Content, 1, 0)});
    teacher.heardUntilNow();
    const std::vector<Message> heard = student.messagesUntilNow();
    const MOLE::WindowHead last(heard.back().data);
    QCOMPARE(heard.back().uid, 7ULL);
    QCOMPARE(last.zIndex, 2U);
    QCOMPARE(last.left, 50);
}

void EngineTest::memoryHasBounds()
{
    constexpr int Many = 2 * ClassMemory::MostStatuses;
    ClassMemory memory;
    // Tries twice the number of statuses that fit and counts those for which there was room. A
    // name with %1 gives a different status each time; one without is a board that gets stroke
    // after stroke.
    const auto fill = [&memory](const QByteArray &name, int size) {
        int kept = 0;
        const QByteArray data(size, 'x');
        for (int i = 0; i < Many; ++i) {
            const Message message{name.contains("%1") ? Message::Status : Message::Stroke,
                QByteArray(name).replace("%1", QByteArray::number(i)), data, 0, 7};
            if (memory.hasRoomFor(message)) {
                memory.keep(message);
                ++kept;
            }
        }
        return kept;
    };
    QCOMPARE(fill("newSharewidget!&%1!&0!&0", 100), ClassMemory::MostWindows);
    // Windows and extensions share one limit: after the windows, the extensions get what is left
    // of MostStatuses.
    QCOMPARE(fill("shareExtensionWidget%1", 10), int(ClassMemory::MostStatuses) - ClassMemory::MostWindows);
    QVERIFY(fill("board", 1000 * 1000) > 100);
    QVERIFY(!memory.hasRoomFor({Message::Stroke, "board", QByteArray(1000 * 1000, 'x')}));
    // Window 1 is there already, so this would replace a status, and there has to be room for it
    // even with the strokes at their limit.
    QVERIFY(memory.hasRoomFor({Message::Status, "newSharewidget!&1!&0!&0", QByteArray(1000 * 1000, 'x')}));

    // What goes makes room.
    memory.keep({Message::ClearStrokes, "board"});
    // Closes every name that was tried, also those for which there was no room. If anything of
    // them stayed behind, the size would not get back to 0.
    for (int i = 0; i < Many; ++i) {
        for (const char *name : {"newSharewidget!&%1!&0!&0", "shareExtensionWidget%1"})
            memory.keep({Message::Status, QString(name).arg(i).toUtf8()});
    }
    QCOMPARE(memory.size(), 0);
}

// Names are sent to the member in hex, so a line break or a space can't split the command. An
// address has to be found for each of them, also for 5000 characters, which no file name on Linux
// could hold as they are.
void EngineTest::anyRoomName_data()
{
    QTest::addColumn<QString>("room");
    QTest::newRow("none") << QString();
    QTest::newRow("path") << "../../etc/passwd";
    QTest::newRow("line break") << "a\nb c";
    QTest::newRow("other script") << QString::fromUtf8("数学 🎓 \"7b\"");
    QTest::newRow("long") << QString(5000, 'x');
}

void EngineTest::anyRoomName()
{
    QFETCH(QString, room);
    ClassMember teacher(room, 7, Teacher);
    ClassMember student(room, 8, Student);
    // One space more makes it another room: the stranger must not find the teacher there.
    ClassMember stranger(room + ' ', 9, Student);
    teacher.reach(student);
    QVERIFY(stranger.said("online 7").isEmpty());
}

void EngineTest::oneProcessJoinsAgain()
{
    const QString otherRoom = m_room + "2";
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    teacher.ask("authorize 8 on");
    teacher.ask("status newSharewidget!&a!&0!&0 a1");
    QVERIFY(student.says("window a 0 7 0 a1"));

    // Said right before leaving, so the class must still get it. Who leaves on purpose hears no
    // "lost".
    student.ask("status newSharewidget!&last!&0!&0 word");
    QCOMPARE(student.ask("leave"), QString("left"));
    QVERIFY(teacher.says("window last 0 8 0 word"));
    QVERIFY(teacher.says("offline 8"));
    QVERIFY(student.said("lost").isEmpty());

    student.forget();
    student.join(otherRoom, 8, Student);
    teacher.ask("status newSharewidget!&a!&0!&0 a2");
    student.join(m_room, 8, Student); // leaves the other one by itself
    QVERIFY(student.says("window a 0 7 0 a2"));
    QCOMPARE(student.said("window").size(), 2); // and his own last word
    teacher.reach(student);
}

// The first window makes the student's handler start an inner event loop, and what follows has to
// arrive through that. The burst gives 200 window lines, a status and an ant move for each number,
// and the closing one makes 201.
void EngineTest::messagesArriveBehindModalBoxes()
{
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    student.ask("modal");
    teacher.ask("burst 100");
    teacher.ask("status newSharewidget!&a!&0!&0");
    QVERIFY(student.says("box closed"));
    teacher.reach(student);
    QCOMPARE(student.said("window").size(), 201);
}

void EngineTest::classMayBeLeftInAHandler()
{
    ClassMember teacher(m_room, 7, Teacher);
    ClassMember student(m_room, 8, Student);
    student.ask("leave-on-message");
    teacher.ask("burst 100");
    QVERIFY(teacher.says("offline 8"));
    // The handler that writes the window was connected first, then the second one leaves the
    // class. Of the 200 window messages one is heard, so nothing may be delivered after the leave,
    // and joining again must still work.
    QCOMPARE(student.said("window").size(), 1);

    student.join(m_room, 8, Student);
    teacher.reach(student);
}

void EngineTest::localClassKeepsStrokes()
{
    // The program starts in the constructor and takes over the environment there, so the variable
    // can be removed right away, and later members don't see it.
    qputenv("QUARNEL_RELAY", "/none");
    ClassMember teacher;
    qunsetenv("QUARNEL_RELAY");
    teacher.ask("join local 7 3");
    QVERIFY(teacher.says("online 7"));
    teacher.ask("open board");
    teacher.ask("draw board one");
    teacher.ask("close board");
    teacher.ask("open board");
    // He hears his own stroke after opening the board again, so a class without a relay program
    // keeps strokes as well.
    QVERIFY(teacher.says("stroke board 7 0 one"));
}

void EngineTest::classWaitsForWhoComesBack()
{
    {
        ClassMember teacher(m_room, 7, Teacher);
        teacher.ask("open board");
        teacher.ask("draw board one");
    }
    constexpr int LongerThanALostLine = 4000;
    // The first member has ended with the block above. For four seconds nobody is in the class,
    // and the stroke has to be there for the next one.
    QTest::qWait(LongerThanALostLine);
    {
        ClassMember teacher(m_room, 7, Teacher);
        teacher.ask("open board");
        QVERIFY(teacher.says("stroke board 7 0 one"));
    }
    const QString address = ClassroomLink::addressOf(m_room);
    QVERIFY(QFile::remove(address)); // nobody could come any more
    QTRY_VERIFY(!QFileInfo::exists(address + ".lock"));
}

void EngineTest::socketLiesInAPrivateFolder()
{
    const QTemporaryDir open;
    // The hexadecimal digits stand for owner, user, group and others: 7775 lets the group write,
    // which is too open for a runtime folder.
    QFile(open.path()).setPermissions(QFile::Permissions(0x7775));
    qputenv("XDG_RUNTIME_DIR", open.path().toLocal8Bit());
    // Qt writes this warning when it turns such a folder down, and the test also fails if the
    // warning doesn't come.
    QTest::ignoreMessage(QtWarningMsg, QRegularExpression("wrong permissions on runtime directory"));
    const QFileInfo folder(QFileInfo(ClassroomLink::addressOf(m_room)).path());
    // Put back before the first check, since a failing one returns at once and later tests would
    // be left with the open folder.
    qputenv("XDG_RUNTIME_DIR", m_folder.path().toLocal8Bit());
    QVERIFY(folder.isDir());
    // 0x0077 covers group and others, who may have no right at all there.
    QVERIFY(!(folder.permissions() & 0x0077));
}

QTEST_GUILESS_MAIN(EngineTest)
#include "tst_engine.moc"
