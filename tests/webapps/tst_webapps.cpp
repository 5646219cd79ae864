/*
 * Plays scenes of a class with several members and checks that what one does in a shared window
 * reaches the others in the same state: drawings, chess, web pages and the study room. A test
 * sends commands to its members with ask or tell and then polls with the QTRY macros, since the
 * others hear of it later. Much is read by running scripts in the page of a member's only window.
 * Before each test init() sets up a new cloud server, whose answers a test may replace or delay.
 * Some tests stop the relay process, so that members act without hearing of each other, and must
 * let it go on before they compare.
 */
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QtEndian>
#include <QTest>
#include <QUrl>

#include <csignal>

namespace {

// Its page keeps the strokes in a global array and the kind of paper in paper.value, which the
// helpers below read.
const QString App = QStringLiteral("Drawing together.eda");
// Requested from the cloud when an application is opened. Tests set its answers, or count the
// requests to see how often an opening was tried.
const QString LegalityCheck = QStringLiteral("clouddisk/api/checkEdaLegal");

// Gives an empty text for no window and also for two or more, so a result that is not empty proves
// there is exactly one.
QString onlyWindow(TestMember &member)
{
    const QJsonArray windows = member.ask("windows").toArray();
    return windows.size() == 1 ? windows.first().toObject().value("id").toString() : QString();
}

// In the page of the only window.
QJsonValue inPage(TestMember &member, const QString &script)
{
    // Looks the window up anew each time. While there is none the result is null, which turns into
    // an empty text or 0, so callers can poll before the window has come.
    const QString window = onlyWindow(member);
    return window.isEmpty() ? QJsonValue()
                            : member.ask("pageScript", {{"window", window}, {"script", script}});
}

// Puts paper and strokes into one text that members can be compared by: an empty squared sheet is
// "squares[]". It stays empty until the page has its strokes array, so it also tells that the page
// is ready.
QString drawing(TestMember &member)
{
    return inPage(member, "typeof strokes == 'object' ? paper.value + JSON.stringify(strokes) : ''")
        .toString();
}

// Counts the word in the JSON, which works because each stroke has that key once. A page that is
// not ready also gives 0, so wait for drawing() before you rely on a 0.
int strokes(TestMember &member)
{
    return drawing(member).count("color");
}

// Drags along a shallow V: for y = 200 from (100, 200) over (160, 220) to (220, 200). Another y
// gives a stroke at another height, by which it can be told apart.
void draw(TestMember &member, int y)
{
    const QJsonArray path{QJsonArray{100, y}, QJsonArray{160, y + 20}, QJsonArray{220, y}};
    member.ask("drag", {{"window", onlyWindow(member)}, {"path", path}});
}

// Nobody takes away by accident what the class has done there.
void closeWithWork(TestMember &member)
{
    // The first round answers No, and the second one begins by checking that the window is still
    // there. Only Yes may close it.
    const QString window = onlyWindow(member);
    for (const char *answer : {"No", "Yes"}) {
        QCOMPARE(onlyWindow(member), window);
        // Sent with tell, because the closing goes on only when the commands below have answered
        // the dialog.
        member.tell("close", {{"window", window}});
        QTRY_VERIFY(member.ask("dialog").isObject());
        member.takePicture("webapps-close");
        member.ask("press", {{"button", answer}});
        // The old dialog must be gone before the next round, which would otherwise take it for its
        // own.
        QTRY_VERIFY(member.ask("dialog").isNull());
    }
    QTRY_VERIFY(onlyWindow(member).isEmpty());
}

} // namespace

// Member 0 is the teacher and member 1 a student. What a student does in a shared window counts
// only while the teacher has given him the authority, so tests wait for that state before they let
// him act.
class TestWebApps : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void classDrawsTogether();
    void twoDrawOnOneScreen();
    void manyStepsAtOnceAllArrive();
    void twoTakeTheSamePiece();
    void moveCountsUntilTheRightIsGone();
    void takesTextsCutWithinALetter();
    void beginsForAllOrNobody();
    void beginsAfterALostLine_data();
    void beginsAfterALostLine();
    void comesOnceTheCloudIsBack_data();
    void comesOnceTheCloudIsBack();
    void gamesBringTheirData();
    void opensNothingThatIsNotAllowed();
    void sharedPageOpensOneAfterAnother();
    void smallClassroomShowsAsMuch_data();
    void smallClassroomShowsAsMuch();
    void eduPageKnowsItsVisitor();
    void faultyEduFilesAreRefused();
    void studyRoomIsForOneAlone();
    void nonsenseDoesNoHarm();
    void fillsTheElectronicClass();

private:
    // Behind a pointer so that a test can take the server away and later put another one in its
    // place.
    std::unique_ptr<CloudServer> m_cloud;
    // Shared by all tests. Handlers that only add a delay still take their answers from here.
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

// Qt Test calls this before each test and each row of a table, so neither answers nor counted
// requests carry over.
void TestWebApps::init()
{
    m_cloud = std::make_unique<CloudServer>();
    m_cloud->setHandler(m_folder);
}

// One long scene whose parts build on each other: the late member sees 2 strokes, 0 after the
// clearing, then 1, 2, 3, 5 and 7. A stroke added in between changes the later numbers.
void TestWebApps::classDrawsTogether()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("open", {{"file", App}});
    QTRY_COMPARE(drawing(teacher), QString("squares[]"));
    QTRY_COMPARE(drawing(student), QString("squares[]"));

    draw(teacher, 200);
    QTRY_COMPARE(strokes(student), 1);
    // Drawn without the authority, so it must not arrive. The 2 expected below are the teacher's
    // stroke at 200 and the student's at 260.
    draw(student, 240);
    teacher.ask("authorize", {{"user", int(student.userId())}});
    // Without this wait the next stroke could come too early and be refused like the one before.
    QTRY_VERIFY(student.window(onlyWindow(student)).value("authority").toBool());
    // His clock now stands at the first millisecond of 1970. His stroke must still lie above the
    // older one, so the order cannot rest on the clocks alone.
    inPage(student, "window.clock = Date.now; Date.now = () => 1; 1"); // far behind
    draw(student, 260);
    QTRY_COMPARE(strokes(teacher), 2); // only what he drew with the authority
    // Strokes further back in the array lie on top. The first point tells whose they are: 260 for
    // the student, 200 for the teacher.
    QVERIFY(inPage(teacher, "strokes[1].points[0][1] > strokes[0].points[0][1]").toBool()); // on top
    inPage(student, "Date.now = clock; 1");
    // A value set by script fires no change event, so the handler is called by hand.
    inPage(student, "paper.value = 'lines'; paper.onchange(); 1");
    QTRY_VERIFY(drawing(teacher).startsWith("lines"));
    teacher.takePicture("webapps-drawing");

    TestMember late(2, *m_cloud);
    QTRY_COMPARE(drawing(late), drawing(teacher));
    QCOMPARE(strokes(late), 2);
    const QString before = drawing(late);
    // The mark is lost with the old page. Reading 0 for it therefore proves that the new page
    // answers, whose drawing must have come back from outside it.
    inPage(teacher, "window.isOld = 1; location.reload(); 1");
    QTRY_VERIFY(inPage(teacher, "window.isOld || 0") == 0 && drawing(teacher) == before);
    QCOMPARE(drawing(late), before);

    const QString clear = "document.getElementById('clear').click(); 1";
    // The click returns only when the confirm question is answered, so it goes by tell and the
    // press below answers.
    teacher.tell("pageScript", {{"window", onlyWindow(teacher)}, {"script", clear}});
    QTRY_VERIFY(!teacher.ask("dialog").isNull());
    QCOMPARE(strokes(late), 2);
    teacher.ask("press", {{"button", "OK"}});
    QTRY_COMPARE(strokes(late), 0);
    QCOMPARE(inPage(student, "document.getElementById('notice').textContent").toString(),
        QString("Clara Weiss has cleared the drawings"));
    // From here on a clearing asks nothing, so its script can run through ask without blocking.
    for (TestMember *member : {&teacher, &student})
        inPage(*member, "confirm = () => true; 1");
    draw(teacher, 200);
    QTRY_COMPARE(strokes(late), 1);
    // The id is the same for all members: taken from the student, it also names the teacher's
    // window.
    const QJsonObject window{{"window", onlyWindow(student)}};
    student.ask("drag",
        {{"window", window["window"]}, {"path", QJsonArray{QJsonArray{100, 240}, QJsonArray{160, 260}}},
            {"held", true}});
    // The pen is still down on the student's side. Minimising ends his stroke, which must reach
    // the others as the second one instead of being lost.
    teacher.ask("minimise", window);
    QTRY_COMPARE(strokes(late), 2);
    teacher.ask("restore", window);

    // His authority goes in the middle of a stroke, which counts so far. With a new one he begins anew.
    const auto authorize = [&](bool on) {
        // Returns once the student's window shows the new state, so the steps after it can rely on
        // that. A failed check inside a lambda leaves only the lambda, not the test.
        teacher.ask("authorize", {{"user", int(student.userId())}, {"on", on}});
        const auto isTold
            = [&] { return student.window(onlyWindow(student)).value("authority").toBool() == on; };
        QTRY_COMPARE(isTold(), true);
    };
    const auto drag = [&](const QJsonObject &held) {
        QJsonObject arguments = held;
        arguments.insert("window", window["window"]);
        arguments.insert("path", QJsonArray{QJsonArray{100, 280}, QJsonArray{160, 300}});
        student.ask("drag", arguments);
    };
    drag({{"held", true}});
    // The page keeps the strokes that are not finished in begun: one for the mouse, two for two
    // fingers, none after the authority is gone.
    QTRY_COMPARE(inPage(student, "begun.size").toInt(), 1);
    authorize(false);
    QTRY_COMPARE(inPage(student, "begun.size").toInt(), 0);
    // The unfinished stroke was sent when the authority went, which makes 2 + 1 = 3.
    QTRY_COMPARE(strokes(late), 3);
    QTRY_COMPARE(drawing(student), drawing(teacher));
    // Goes on with the old drag after the authority has gone. That must not begin a stroke, not
    // even once he is authorized again, so the count stays at 3.
    drag({{"goesOn", true}});
    authorize(true);
    QCOMPARE(strokes(late), 3);
    // Two fingers that come one after the other begin two strokes. Both are cut off together
    // below, so 3 becomes 5.
    student.ask("moveTwoFingers", {{"window", window["window"]}, {"by", 40}, {"after", 40}, {"held", true}});
    QTRY_COMPARE(inPage(student, "begun.size").toInt(), 2);
    authorize(false);
    QTRY_COMPARE(strokes(late), 5);
    QTRY_COMPARE(drawing(student), drawing(teacher));
    student.ask("moveTwoFingers", {{"window", window["window"]}, {"goesOn", true}});
    authorize(true);
    QCOMPARE(strokes(late), 5);

    // Some draw while another one clears, and nobody hears of the others before he is done.
    const auto step = [](TestMember &member, int number) {
        // Adds a stroke past the mouse and sends it at once. The number is the height of its only
        // point, by which sheet() finds it again.
        inPage(member,
            QStringLiteral("(s => { strokes.push(s); zembraApp.sendFootpath(JSON.stringify(s)); })"
                           "({color: 'red', points: [[0, %1]]}); 1")
                .arg(number));
    };
    const auto sheet = [](TestMember &member) {
        // Sorted as text, so this compares which strokes are there and not their order. Two
        // strokes of round 1 give "12,13".
        return inPage(member, "strokes.map(stroke => stroke.points[0][1]).sort().join()").toString();
    };
    // While this process is stopped, what the members send waits, and each sees only his own
    // steps. When it goes on, the steps meet in an order that none of them knew.
    const pid_t relay = relayOf(TestMember::room());

    // Two finish theirs in the same millisecond: the same one lies on top for all.
    ::kill(relay, SIGSTOP);
    for (TestMember *member : {&teacher, &student})
        inPage(*member,
            "clock = Date.now; Date.now = () => 1e13; shareStroke({color, points: [[0, 0], [1, 1]]});"
            "Date.now = clock; 1");
    ::kill(relay, SIGCONT);
    // 5 and the two new ones. The whole drawings are compared below and not just the counts,
    // because the order of two equal times is the point here.
    QTRY_COMPARE(strokes(late), 7);
    QTRY_COMPARE(drawing(teacher), drawing(late));
    QTRY_COMPARE(drawing(student), drawing(late));

    // Teacher and student take turns at clearing, each in the middle of his own steps, with
    // strokes of both before and after it.
    for (int round = 1; round < 5; ++round) {
        ::kill(relay, SIGSTOP);
        step(student, 10 * round);
        step(teacher, 10 * round + 1);
        inPage(round % 2 ? teacher : student, clear);
        step(student, 10 * round + 2);
        step(teacher, 10 * round + 3);
        ::kill(relay, SIGCONT);
        // In round 1 the teacher clears after 10 and 11, and his 13 must remain. In round 2 the
        // student clears after 20 and 21, and his 22 must remain. What becomes of the other one's
        // last stroke is left open, as long as all agree.
        const int last = 10 * round + (round % 2 ? 3 : 2); // of who has cleared the sheet
        // The late member draws nothing himself and so knows just what the class has passed on.
        // The other two are measured by him.
        QTRY_VERIFY(sheet(late).contains(QString::number(last)));
        QTRY_COMPARE(sheet(teacher), sheet(late));
        QTRY_COMPARE(sheet(student), sheet(late));
    }

    // Nor has the page that is drawing: it is busy.
    student.tell("pageScript",
        {{"window", onlyWindow(student)},
            {"script",
                "for (const end = Date.now() + 500; Date.now() < end;) {}"
                "strokes.push({color: 'red', points: [[0, 99]]});"
                "zembraApp.sendFootpath(JSON.stringify(strokes[strokes.length - 1])); 1"}});
    // The clearing comes while the student's page is in its loop of half a second. He adds 99
    // before he can hear of it, and that stroke alone must remain for everybody.
    inPage(teacher, clear);
    QTRY_COMPARE(sheet(late), QString("99"));
    QTRY_COMPARE(sheet(student), QString("99"));

    // Closed for all, and empty the next time.
    closeWithWork(student);
    // The student may close the window for all because he has the authority since the two fingers.
    QTRY_VERIFY(onlyWindow(teacher).isEmpty() && onlyWindow(late).isEmpty());
    teacher.ask("open", {{"file", App}});
    QTRY_COMPARE(drawing(student), QString("squares[]"));
    QTRY_COMPARE(drawing(teacher), QString("squares[]"));
    // On an empty sheet no dialog comes, so ask can be used here, unlike in closeWithWork.
    teacher.ask("close", {{"window", onlyWindow(teacher)}}); // there is nothing to lose
    QTRY_VERIFY(onlyWindow(student).isEmpty());
}

void TestWebApps::twoDrawOnOneScreen()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("electronic");
    teacher.ask("open", {{"file", App}});
    QTRY_COMPARE(drawing(teacher), QString("squares[]"));
    QTRY_COMPARE(drawing(student), QString("squares[]"));
    teacher.ask(
        "moveTwoFingers", {{"window", onlyWindow(teacher)}, {"by", 60}}); // one hand: moves the window
    // These fingers come down one after the other, the next pair 200 apart. Both count as two
    // people and give two strokes each, 2 + 2 = 4, while the pair above draws nothing.
    teacher.ask("moveTwoFingers", {{"window", onlyWindow(teacher)}, {"by", 60}, {"after", 40}});
    teacher.ask("moveTwoFingers", {{"window", onlyWindow(teacher)}, {"by", 60}, {"apart", 200}}); // of two
    QTRY_COMPARE(strokes(student), 4);
    QCOMPARE(strokes(teacher), 4);
    // The fingers move straight down or up, so each stroke must keep the x of its first point. A
    // stroke that jumped from one finger to the other would not.
    QVERIFY(
        inPage(student, "strokes.every(({points}) => points.every(([x]) => x === points[0][0]))").toBool());

    // One draws while the other one chooses a colour.
    inPage(teacher,
        "pens.lastChild.style.cssText = 'position: fixed; left: 60%; top: 30%; width: 40%; height: 40%'; 1");
    // The last pen now covers the right part of the page, so one finger lands on it and the other
    // on the sheet. That gives one more stroke, not two.
    teacher.ask(
        "moveTwoFingers", {{"window", onlyWindow(teacher)}, {"by", 60}, {"after", 40}, {"apart", 200}});
    QTRY_COMPARE(strokes(student), 5);
    QVERIFY(inPage(teacher, "color === pens.lastChild.value").toBool());
}

// More than the class takes in a second.
void TestWebApps::manyStepsAtOnceAllArrive()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("open", {{"file", App}});
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(drawing(*member), QString("squares[]"));
    // A single script sends them, so there is no pause in which the class could catch up.
    inPage(teacher, "for (let i = 0; i < 40; ++i) shareStroke({color, points: [[0, i], [1, i]]}); 1");
    QTRY_COMPARE(strokes(student), 40);
    QCOMPARE(drawing(student), drawing(teacher));
    // 40 more strokes, a clearing and two changes of paper in one go. Steps held back from before
    // the clearing must not come after it, and the last paper must win, which leaves "plain[]".
    inPage(teacher,
        "for (let i = 0; i < 40; ++i) shareStroke({color, points: [[0, i], [1, i]]});"
        "zembraApp.clearFootpath(); clearSheet();"
        "paper.value = 'lines'; paper.onchange(); paper.value = 'plain'; paper.onchange(); 1");
    QTRY_COMPARE(drawing(student), QString("plain[]"));
    QCOMPARE(drawing(teacher), QString("plain[]"));
}

void TestWebApps::twoTakeTheSamePiece()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    const auto press = [](TestMember &member, const char *square) {
        inPage(member, QStringLiteral("document.getElementById('%1').click(); 1").arg(square));
    };
    // Gives the pieces row by row from 8 down to 1, with digits for empty squares: "R7" is a rook
    // on the a file and seven empty squares. Empty until the page has loaded.
    const auto board = [](TestMember &member) {
        return inPage(member, "typeof position == 'function' ? position() : ''").toString();
    };
    teacher.ask("authorize", {{"user", int(student.userId())}});
    teacher.ask("open", {{"file", "Rook endgame.fen"}});
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(board(*member), QString("8/8/8/4k3/8/8/R7/4K3"));
    // The student has only picked the rook up when the teacher moves it away.
    press(student, "a2");
    press(teacher, "a2");
    press(teacher, "a8");
    QTRY_COMPARE(board(student), QString("R7/8/8/4k3/8/8/8/4K3"));
    // If his page still held the rook, e1 would be its target and not the next piece he picks.
    press(student, "e1");
    press(student, "f1");
    QTRY_COMPARE(board(teacher), QString("R7/8/8/4k3/8/8/8/5K2"));
    // The rook on a8 is picked first, then the king on f1 in its place. So the king goes to e1 and
    // the rook stays.
    for (const char *square : {"a8", "f1", "e1"}) // he moves the king instead
        press(student, square);
    QTRY_COMPARE(board(teacher), QString("R7/8/8/4k3/8/8/8/4K3"));

    // Both move from the same position, since neither hears of the other before the relay goes on.
    const auto moveAtOnce = [&](const char *from, const char *to, const char *otherFrom, const char *other) {
        const pid_t relay = relayOf(TestMember::room());
        ::kill(relay, SIGSTOP);
        for (const char *square : {from, to})
            press(teacher, square);
        for (const char *square : {otherFrom, other})
            press(student, square);
        ::kill(relay, SIGCONT);
    };
    // Different pieces: both moves must stand, the rook on a1 and the black king on e4.
    moveAtOnce("a8", "a1", "e5", "e4");
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(board(*member), QString("8/8/8/8/4k3/8/8/R3K3"));
    moveAtOnce("a1", "a2", "a1", "b1");
    // Both took the same rook. Either move may win, but all must agree and there must be one rook,
    // neither doubled nor lost.
    QTRY_VERIFY(board(teacher) == board(student) && board(teacher).count('R') == 1);
    TestMember late(2, *m_cloud);
    QTRY_COMPARE(board(late), board(teacher));
}

// The page ends the move as it must let go.
void TestWebApps::moveCountsUntilTheRightIsGone()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    const auto board = [](TestMember &member) {
        return inPage(member, "typeof position == 'function' ? position() : ''").toString();
    };
    // The check runs in the student's window, so this works only after the file is open for him.
    const auto authorize = [&](bool on) {
        teacher.ask("authorize", {{"user", int(student.userId())}, {"on", on}});
        QTRY_COMPARE(student.window(onlyWindow(student)).value("authority").toBool(), on);
    };
    teacher.ask("open", {{"file", "Rook endgame.fen"}});
    const QString start = "8/8/8/4k3/8/8/R7/4K3";
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(board(*member), start);
    // The first time the button goes up, the rook moves from a2 to a8 at once. The second time it
    // would move back, but 1.5 seconds later, when the authority is gone.
    inPage(student,
        "var moved = 0; const move = (...squares) => {"
        " squares.forEach(id => press(document.getElementById(id))); ++moved; };"
        "onmouseup = () => moved ? setTimeout(() => move('a8', 'a2'), 1500) : move('a2', 'a8'); 1");
    for (const int moves : {1, 2}) { // in time, then when the class takes nothing more of him
        authorize(true);
        student.ask("drag",
            {{"window", onlyWindow(student)},
                {"path", QJsonArray{QJsonArray{100, 100}, QJsonArray{101, 100}}}, {"held", true}});
        // Taking the authority away while the button is held makes the page see it go up, which
        // starts the move above.
        authorize(false);
        // Waiting for the counter makes sure that the late move has been tried before the boards
        // are read.
        QTRY_COMPARE(inPage(student, "moved").toInt(), moves);
        // The top row must begin with the rook in both rounds: the move in time has counted, and
        // the late one back to a2 has not, even on the student's own board.
        for (TestMember *member : {&teacher, &student})
            QTRY_COMPARE(board(*member).left(2), QString("R7"));
        // Ends the drag that was held, so that the next round can begin a new one.
        student.ask("drag",
            {{"window", onlyWindow(student)},
                {"path", QJsonArray{QJsonArray{100, 100}, QJsonArray{101, 100}}}, {"goesOn", true}});
        inPage(teacher, "for (const id of ['e1', 'f1']) press(document.getElementById(id)); 1");
        QTRY_COMPARE(board(student), board(teacher));
    }
}

void TestWebApps::takesTextsCutWithinALetter()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("open", {{"file", App}});
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(drawing(*member), QString("squares[]"));
    // The name is one half of a UTF-16 pair and no valid character by itself. The teacher's page
    // gets the stroke directly and sends it as well.
    inPage(teacher,
        "addStroke({color: 'red', points: [[0, 1]], at: 1});"
        "zembraApp.sendFootpath('{\"color\": \"red\", \"points\": [[0, 1]], \"at\": 1, \"name\": "
        "\"\\ud83d\"}'); 1");
    QTRY_COMPARE(strokes(student), 1);
    // An ordinary stroke afterwards shows that the odd text has not blocked the way for others.
    draw(teacher, 200);
    QTRY_COMPARE(strokes(student), 2);
    // A second copy would come late, and a QTRY check ends at the first match, so this waits
    // before it counts.
    QTest::qWait(300);
    QCOMPARE(strokes(teacher), 2); // none of them twice
}

// Its opener may have lost his right before its page could make the first data.
void TestWebApps::beginsForAllOrNobody()
{
    // Holds the files of the page back for a second, so that the authority can be taken away while
    // the page is still loading.
    m_cloud->setHandler([this](const CloudRequest &request) {
        CloudAnswer answer = m_folder.answer(request);
        answer.delayMs = request.path.startsWith("client/eda/") ? 1000 : 0;
        return answer;
    });
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    const auto authorize = [&](bool on) {
        teacher.ask("authorize", {{"user", int(student.userId())}, {"on", on}});
        // Asks the member and not his window, because there is no window yet at the first call.
        QTRY_COMPARE(student.state("authority").toBool(), on);
    };
    authorize(true);
    student.ask("open", {{"file", App}});
    QTRY_VERIFY(!onlyWindow(teacher).isEmpty());
    // The window is open for both now, but the student's page has not loaded and so has made no
    // data.
    authorize(false);
    for (TestMember *member : {&teacher, &student})
        QTRY_VERIFY(!drawing(*member).isEmpty());
    QTest::qWait(300);
    // Nothing is said about what they show without first data, only that it is the same for both.
    QCOMPARE(drawing(student), drawing(teacher));
    authorize(true);
    // With the authority back, the missing first data are made and both begin with an empty sheet.
    QTRY_COMPARE(drawing(teacher), QString("squares[]"));
    QCOMPARE(drawing(student), QString("squares[]"));
}

void TestWebApps::beginsAfterALostLine_data()
{
    QTest::addColumn<bool>("isLong");
    QTest::newRow("loads afterwards") << false;
    QTest::newRow("loads and is drawn on meanwhile") << true;
}

// Nobody has made the first data yet.
void TestWebApps::beginsAfterALostLine()
{
    QFETCH(bool, isLong);
    m_cloud->setHandler([this](const CloudRequest &request) {
        CloudAnswer answer = m_folder.answer(request);
        // Long enough for the line to be cut before the page is ready.
        answer.delayMs = request.path.startsWith("client/eda/") ? 300 : 0;
        return answer;
    });
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("open", {{"file", App}});
    // The window has reached the student, so it is open for the class while the pages still load.
    QTRY_VERIFY(!onlyWindow(student).isEmpty());
    if (!isLong) {
        teacher.ask("cut");
        // The student gets his sheet although the teacher, who opened it, lost his line before the
        // page was ready.
        QTRY_COMPARE(drawing(student), QString("squares[]"));
        return;
    }
    // The line cannot come back while the relay is stopped, so the page loads and is drawn on
    // without one.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    teacher.tell("cut");
    QTRY_COMPARE(drawing(teacher), QString("squares[]"));
    inPage(teacher, "shareStroke({color: 'red', points: [[0, 1]]}); 1");
    ::kill(relay, SIGCONT);
    // The stroke drawn without a line must arrive later, on a sheet that has its paper too.
    QTRY_COMPARE(strokes(student), 1);
    QTRY_COMPARE(drawing(teacher), drawing(student));
    QVERIFY(drawing(student).startsWith("squares"));

    teacher.ask("authorize", {{"user", int(student.userId())}});
    QTRY_VERIFY(student.window(onlyWindow(student)).value("authority").toBool());
    ::kill(relay, SIGSTOP);
    student.tell("cut");
    QTRY_VERIFY(!student.state("authority").toBool()); // a line that is broken gives none
    // Now the student draws while he has neither line nor authority. It counts once the line is
    // back, as he had been authorized before, and makes the second stroke.
    inPage(student, "shareStroke({color: 'red', points: [[0, 2]]}); 1");
    ::kill(relay, SIGCONT);
    QTRY_COMPARE(strokes(teacher), 2);
    QTRY_COMPARE(drawing(student), drawing(teacher));
}

void TestWebApps::comesOnceTheCloudIsBack_data()
{
    QTest::addColumn<QString>("file");
    // The files open in different kinds of pages, so each row brings a script that asks for
    // something of its own.
    QTest::addColumn<QString>("isShown");
    QTest::newRow("application") << App << "typeof strokes";
    QTest::newRow("page") << "The planets.edu"
                          << "document.getElementById('greeting').textContent";
    QTest::newRow("sheet") << "School fair.xlsx"
                           << "sheet.selected";
}

void TestWebApps::comesOnceTheCloudIsBack()
{
    QFETCH(QString, file);
    QFETCH(QString, isShown);
    TestMember teacher(0, *m_cloud);
    teacher.ask("open", {{"file", file}});
    QTRY_VERIFY(!inPage(teacher, isShown).toString().isEmpty());
    // The members know the server by its address, so the next one has to listen on the same port.
    const quint16 port = quint16(QUrl(m_cloud->address()).port());
    TestMember student(1, *m_cloud);
    // Takes the server away just after the student has come, who learns of the window from the
    // class and not from the cloud.
    m_cloud.reset();
    QTRY_VERIFY(!onlyWindow(student).isEmpty());
    QTest::qWait(1000);
    student.takePicture("webapps-no-cloud");
    // The new server knows nothing of the old one and needs its handler again. No command goes to
    // the student after this: his page must come by itself.
    m_cloud = std::make_unique<CloudServer>(port);
    m_cloud->setHandler(m_folder);
    QTRY_VERIFY(!inPage(student, isShown).toString().isEmpty());
}

// A position of chess: the file is the data of the application that plays it.
void TestWebApps::gamesBringTheirData()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    const auto position = [](TestMember &member) { return inPage(member, "position()").toString(); };
    teacher.ask("open", {{"file", "Rook endgame.fen"}});
    const QString start = "8/8/8/4k3/8/8/R7/4K3";
    QTRY_COMPARE(position(teacher), start);
    QTRY_COMPARE(position(student), start);
    // Moves the rook with clicks on the squares themselves, while the moves below call the
    // functions of the page.
    teacher.ask("clickInPage", {{"window", onlyWindow(teacher)}, {"element", "#a2"}, {"to", "#a4"}});
    QTRY_COMPARE(position(student), QString("8/8/8/4k3/R7/8/8/4K3"));
    teacher.takePicture("webapps-chess");

    // Who moves at the same moment as another one has the same position afterwards.
    teacher.ask("authorize", {{"user", int(student.userId())}});
    QTRY_VERIFY(student.window(onlyWindow(student)).value("authority").toBool());
    // Both places are put into the script as code, not as text. A bare b5 works there because
    // browsers offer elements by their id as global names. With tell the two moves follow each
    // other without waiting.
    const auto move = [](TestMember &member, const QString &from, const QString &to) {
        const QString script = QStringLiteral("press(%1); press(%2); 1").arg(from).arg(to);
        member.tell("pageScript", {{"window", onlyWindow(member)}, {"script", script}});
    };
    // The rook goes to the b file and the king to the g file of the same row, so the two never
    // want the same square.
    for (const char row : {'5', '6', '7', '8', '1', '4'}) {
        const QString before = position(teacher);
        const QString rook = "board.querySelector('[data-piece=R]')";
        const QString king = "board.querySelector('[data-piece=k]')";
        move(teacher, rook, QStringLiteral("b%1").arg(row));
        move(student, king, QStringLiteral("g%1").arg(row));
        // First both boards must have changed, because they are equal before the moves as well.
        QTRY_VERIFY(position(teacher) != before && position(student) != before);
        QTRY_COMPARE(position(teacher), position(student));
    }
    // Drops all moves and sends a whole position in their place: the one after the first move,
    // with the rook on a4.
    inPage(teacher,
        "steps = []; zembraApp.clearFootpath();"
        "zembraApp.sendPalette('8/8/8/4k3/R7/8/8/4K3', true); 1"); // and wants it back
    for (TestMember *member : {&teacher, &student})
        QTRY_COMPARE(position(*member), QString("8/8/8/4k3/R7/8/8/4K3"));
    move(teacher, "squareAt('a4')", "squareAt('a5')");
    // The rook is on a5 now, neither where the file has it nor where the position just sent had
    // it. The package below is recognised by that.
    QTRY_COMPARE(position(student), QString("8/8/8/R3k3/8/8/8/4K3"));

    // Opened again from a lesson package, it goes on where it was.
    const QJsonValue package = teacher.ask("package");
    // The package was taken before, while the window still held the position.
    closeWithWork(teacher);
    QTRY_VERIFY(onlyWindow(student).isEmpty());
    teacher.ask("keepPackage", {{"items", package}});
    teacher.ask("open", {{"file", "Rook endgame.fen"}});
    // The file itself would put the rook on a2.
    QTRY_COMPARE(position(student), QString("8/8/8/R3k3/8/8/8/4K3"));

    closeWithWork(teacher);
    // Now the position cannot be fetched, though the application itself could be.
    m_cloud->setAnswers("courseware/Rook endgame.fen", {CloudAnswer::notFound()});
    teacher.ask("open", {{"file", "Rook endgame.fen"}});
    QTRY_VERIFY(!onlyWindow(teacher).isEmpty());
    teacher.takePicture("webapps-chess-missing");
    // Two openings for two members make 4. The third one has added none.
    QCOMPARE(m_cloud->requests("client/eda/chess/").size(), 4); // not loaded without its data
}

void TestWebApps::opensNothingThatIsNotAllowed()
{
    CloudAnswer yes = CloudAnswer::success(QJsonObject());
    CloudAnswer no = CloudAnswer::failure(105);
    // Leaves time to change the class before an answer arrives.
    yes.delayMs = no.delayMs = 500;
    // Used up in this order: the first opening is refused, the second allowed too late, the third
    // refused again.
    m_cloud->setAnswers(LegalityCheck, {no, yes, no});

    TestMember teacher(0, *m_cloud);
    const auto isRefused = [&teacher] { return !teacher.ask("dialog").isNull(); };
    teacher.ask("open", {{"file", App}});
    QTRY_VERIFY(isRefused());
    teacher.takePicture("webapps-refused");
    teacher.ask("press", {{"button", "OK"}});

    // The answer comes when he is in another class already.
    teacher.ask("open", {{"file", App}});
    // The second request must have reached the cloud before he leaves, or the late yes would go to
    // the opening in the new class.
    QTRY_COMPARE(m_cloud->requests(LegalityCheck).size(), 2);
    teacher.ask("leave");
    teacher.ask("join");
    teacher.ask("open", {{"file", App}});
    QTRY_VERIFY(isRefused());
    // The refusal came after the yes, so a window opened by the yes would be here by now.
    QCOMPARE(teacher.ask("windows"), QJsonValue(QJsonArray()));
    teacher.ask("press", {{"button", "OK"}});
}

void TestWebApps::sharedPageOpensOneAfterAnother()
{
    m_cloud->setAnswers(LegalityCheck, {CloudAnswer::success(QJsonObject())});
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    // Applications opened from the shared page use the fixed window edav2. Without that window the
    // title is empty and no script is sent.
    const auto title = [](TestMember &member) {
        const QJsonObject app{{"window", "edav2"}, {"script", "document.title"}};
        return member.window("edav2").isEmpty() ? QString() : member.ask("pageScript", app).toString();
    };

    const QJsonObject hasBridge{{"window", "browser"}, {"script", "typeof myBrowser"}};
    const int before = m_cloud->requests(LegalityCheck).size();
    CloudServer otherServer; // whose pages open nothing
    otherServer.setAnswers("", {CloudAnswer::success("<h1>Other</h1>")});
    // The foreign page comes first. Its call must have no effect, which is checked after the
    // second page has loaded, so that a late request would be counted too.
    for (const QString &page :
        {otherServer.address() + '/', m_cloud->address() + "/client/bookmark/index_room/"}) {
        teacher.ask("openPage", {{"url", page}});
        // The address is checked as well, because the page before it is also complete and would
        // answer.
        const QJsonObject isLoaded{{"window", "browser"},
            {"script", "document.readyState === 'complete' && location.href.startsWith('" + page + "')"}};
        QTRY_VERIFY(teacher.ask("pageScript", isLoaded).toBool());
        QTRY_COMPARE(teacher.ask("pageScript", hasBridge).toString(), QString("object"));
        if (page.startsWith(otherServer.address())) {
            const QString script = "myBrowser.openEda('{\"edaid\": \"drawing\"}')";
            teacher.ask("pageScript", {{"window", "browser"}, {"script", script}});
        }
    }
    QCOMPARE(m_cloud->requests(LegalityCheck).size(), before);
    for (const auto &[id, name] : {std::pair("drawing", "Drawing together"), std::pair("pgn/fen", "Chess")}) {
        // Only one for each press of the user.
        const QString script
            = QStringLiteral("for (const _ of Array(99)) myBrowser.openEda('{\"edaid\": \"%1\"}')").arg(id);
        // The first click only brings the window to the front. The second one is the press that
        // allows an opening.
        teacher.ask("click", {{"window", "browser"}, {"at", QJsonArray{9, 99}}}); // to the front
        teacher.ask("click", {{"window", "browser"}});
        // Counted anew for each round; it hides the count taken before the pages.
        const int before = m_cloud->requests(LegalityCheck).size();
        teacher.ask("pageScript", {{"window", "browser"}, {"script", script}});
        // The second application takes the place of the first in the same window, so the title
        // changes from one name to the other.
        QTRY_COMPARE(title(teacher), QString(name));
        QTRY_COMPARE(title(student), QString(name));
        QTRY_COMPARE(student.window("edav2").value("name").toString(), QString(name));
        // 99 calls after one press may lead to a single request.
        QCOMPARE(m_cloud->requests(LegalityCheck).size(), before + 1);
    }
}

void TestWebApps::smallClassroomShowsAsMuch_data()
{
    QTest::addColumn<QString>("file");
    for (const char *file : {"Drawing together.eda", "The planets.edu", "School fair.xlsx"})
        QTest::newRow(file) << file;
}

void TestWebApps::smallClassroomShowsAsMuch()
{
    QFETCH(QString, file);
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    // The rooms differ in size and also in shape, 1600 to 1000 against 800 to 600, so equal pages
    // cannot come from equal windows.
    teacher.ask("resize", {{"width", 1600}, {"height", 1000}});
    student.ask("resize", {{"width", 800}, {"height", 600}});
    teacher.ask("open", {{"file", file}});
    // Measured in the pixels of the page, which change with its zoom. Until the page has loaded
    // the list is empty and the size 0x0.
    const auto shown = [](TestMember &member) {
        const QJsonArray size = inPage(member,
            "(part => [part.clientWidth, part.clientHeight])"
            "(document.querySelector('main') || document.documentElement)")
                                    .toArray();
        return QSize(size.at(0).toInt(), size.at(1).toInt());
    };
    // To a pixel of the small classroom.
    const auto isSame = [&] {
        // A pixel of the small room is more than one in the page, so differences below 5 are
        // allowed.
        const QSize difference = shown(teacher) - shown(student);
        return !shown(teacher).isEmpty() && qAbs(difference.width()) < 5 && qAbs(difference.height()) < 5;
    };
    QTRY_VERIFY(isSame());
    student.takePicture("webapps-small-" + file);
    teacher.takePicture("webapps-large-" + file);

    // The student now has more room, and what he sees must still match.
    student.ask("resize", {{"width", 1400}, {"height", 900}});
    QTRY_VERIFY(isSame());
}

void TestWebApps::eduPageKnowsItsVisitor()
{
    // Put into the address without encoding, this name would add a uid of its own and end at the
    // #.
    const QString nickname = R"(A&uid=9#"B")";
    TestMember teacher(0, *m_cloud), student(1, *m_cloud, {"--user=" + nickname});
    teacher.ask("open", {{"file", "The planets.edu"}});
    const QString greeting = "document.getElementById('greeting').textContent";
    QTRY_COMPARE(inPage(teacher, greeting).toString(), QString("Hello Clara Weiss (teacher)"));
    QTRY_COMPARE(inPage(student, greeting).toString(), "Hello " + nickname + " (student)");

    const QJsonArray area = student.window(onlyWindow(student)).value("area").toArray();
    QCOMPARE(area.at(2).toInt(), 760);
    QCOMPARE(area.at(3).toInt(), 440);
    const CloudRequest request = m_cloud->requests("edu/planets/").last();
    // The initiator is the teacher who opened the page, whoever loads it.
    QCOMPARE(request.fields.value("initiatorUid"), QString::number(teacher.userId()));
    // This file does not ask for the uid, so one could come only from the nickname.
    QVERIFY(!request.fields.contains("uid"));

    // Each goes his own way through the page; its buttons work for everybody.
    const QJsonValue mars = inPage(student,
        "(r => [r.x + r.width / 2, r.y + 5].map(x => Math.round(x * devicePixelRatio)))"
        "(document.links[3].getBoundingClientRect())");
    // The place was worked out in the page, at the middle of the fourth link and 5 below its top,
    // and multiplied by the pixel ratio to fit the widget.
    student.ask("click", {{"window", onlyWindow(student)}, {"widget", "m_webView"}, {"at", mars}});
    const QString back = QStringLiteral("m_backBtn");
    const auto mayGoBack = [&](TestMember &member) {
        return member.ask("read", {{"window", onlyWindow(member)}, {"widget", back}, {"property", "enabled"}})
            .toBool();
    };
    // Following the link has given the student a page to go back to, but the teacher has not
    // moved.
    QTRY_VERIFY(mayGoBack(student));
    QVERIFY(!mayGoBack(teacher));
    student.takePicture("webapps-edu");
    student.ask("click", {{"window", onlyWindow(student)}, {"widget", back}});
    QTRY_COMPARE(inPage(student, "location.hash").toString(), QString());
}

void TestWebApps::faultyEduFilesAreRefused()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    // A list, a text cut short, a file on the disk, and a good address whose size cannot be used.
    for (const char *content : {"[]", "{", R"({"url": "file:///etc/hostname"})",
             R"({"url": "http://127.0.0.1/", "size": "-1x-1"})"}) {
        teacher.tell("openEduPage", {{"window", "page"}, {"content", content}});
        QTRY_VERIFY2(!teacher.ask("dialog").isNull(), content);
        teacher.ask("press", {{"button", "OK"}});
        // The dialog must not leave a window behind, not even an empty one.
        QTRY_COMPARE(teacher.ask("windows"), QJsonValue(QJsonArray()));
    }

    // One that comes from another member.
    teacher.ask("openEduPage", {{"window", "page"}, {"content", R"({"url": "http://127.0.0.1:1/"})"}});
    QTRY_COMPARE(onlyWindow(student), QString("page"));
    // The real status of an open page is taken from the package and changed, so that all but the
    // address and the id stays as a member would send it.
    const QJsonArray package = teacher.ask("package").toArray();
    QByteArray status
        = QByteArray::fromBase64(package.first().toObject().value("data").toString().toLatin1());
    // Both replacements keep the length, so any lengths inside the data stay right. The 5 takes in
    // the zero byte that ends the id, so "page" inside a longer text is left alone.
    status.replace("http:", "file:").replace(QByteArray("page", 5), QByteArray("pagf", 5));
    teacher.ask("sendStatus", {{"window", "pagf"}, {"data", QString::fromLatin1(status.toBase64())}});
    teacher.ask("share", {{"window", "after"}});
    // The window shared last shows that the status before it has been dealt with. The student has
    // "page" and "after", but not "pagf".
    QTRY_COMPARE(student.ask("windows").toArray().size(), 2);
    QVERIFY(student.ask("dialog").isNull()); // only who opens one is told
}

void TestWebApps::studyRoomIsForOneAlone()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("openStudyRoom");
    QTRY_COMPARE(inPage(teacher, "document.title").toString(), QString("Study room"));
    teacher.takePicture("webapps-studyroom");
    teacher.ask("openStudyRoom");
    // Opening it again must not add a second one, for which onlyWindow would be empty.
    QCOMPARE(onlyWindow(teacher), QString("StudyRoomWidget"));

    teacher.ask("close", {{"window", "StudyRoomWidget"}});
    QTRY_COMPARE(onlyWindow(teacher), QString());
    teacher.ask("share", {{"window", "behind it"}});
    // This window came after the study room was opened and closed. As the student has just this
    // one, nothing of the room has reached him.
    QTRY_COMPARE(onlyWindow(student), QString("behind it"));

    // It stays with its member when he loses his line, and he can close it when he has lost his authority.
    const QJsonObject room{{"window", "StudyRoomWidget"}}, shared{{"window", "behind it"}};
    const auto authorize = [&](bool on) {
        teacher.ask("authorize", {{"user", double(student.userId())}, {"on", on}});
        // Gives the result back instead of checking it here, so that QVERIFY at the call ends the
        // whole test.
        return waitUntil([&] { return student.state("authority").toBool() == on; });
    };
    QVERIFY(authorize(true));
    student.ask("openStudyRoom");
    // The marks show later that the windows are still the same ones and were not closed and built
    // again.
    student.ask("mark", room);
    student.ask("mark", shared);
    student.ask("cut");
    QVERIFY(student.ask("isMarked", room).toBool() && student.ask("isMarked", shared).toBool());
    QVERIFY(authorize(false));
    student.ask("close", room);
    // His own room has gone without the authority, and the shared window has stayed.
    QTRY_COMPARE(onlyWindow(student), QString("behind it"));
}

void TestWebApps::nonsenseDoesNoHarm()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("open", {{"file", App}});
    QTRY_COMPARE(drawing(teacher), QString("squares[]"));
    QTRY_COMPARE(drawing(student), QString("squares[]"));

    const QString window = onlyWindow(teacher);
    // Puts a count of four bytes, lowest byte first, before the steps: for 2 the bytes are 2, 0,
    // 0, 0. The count and what follows can thus contradict each other.
    const auto send = [&](qint32 count, const QByteArray &steps) {
        const qint32 little = qToLittleEndian(count);
        const QByteArray data = QByteArray(reinterpret_cast<const char *>(&little), sizeof little) + steps;
        teacher.ask("sendSteps", {{"window", window}, {"data", QString::fromLatin1(data.toBase64())}});
    };
    // Promises 2147483647 steps and brings none, so no memory may be set aside by the count alone.
    send(0x7fffffff, {});
    send(-1, "x");
    // One step is promised, but its text lacks the zero byte at the end.
    send(1, "no end");
    // 25 letters and the zero byte make 26. The text is whole, but it is one where two are
    // promised.
    send(2, QByteArray("not what the page expects", 26));
    teacher.ask("sendSteps", {{"window", window}, {"data", "AQ=="}});
    const QJsonArray package = teacher.ask("package").toArray();
    const QByteArray status
        = QByteArray::fromBase64(package.first().toObject().value("data").toString().toLatin1());
    // A real status that lacks its last five bytes.
    teacher.ask("sendStatus",
        {{"window", window}, {"data", QString::fromLatin1(status.left(status.size() - 5).toBase64())}});
    // After all this the page must still take a stroke, and the student must have that one and
    // nothing made of the nonsense.
    draw(teacher, 200);
    QTRY_COMPARE(strokes(student), 1);
}

void TestWebApps::fillsTheElectronicClass()
{
    TestMember teacher(0, *m_cloud), student(1, *m_cloud);
    teacher.ask("electronic");
    student.ask("electronic");
    teacher.ask("open", {{"file", App}});
    QTRY_COMPARE(drawing(teacher), QString("squares[]"));
    teacher.takePicture("webapps-electronic-app");
    teacher.ask("close", {{"window", onlyWindow(teacher)}});

    // The next window is found as the only one, so the old one must have gone first.
    QTRY_VERIFY(onlyWindow(teacher).isEmpty());
    teacher.ask("open", {{"file", "The planets.edu"}});
    QTRY_COMPARE(inPage(teacher, "document.title").toString(), QString("The planets"));
    teacher.ask("click", {{"window", onlyWindow(teacher)}, {"widget", "findBtn"}});
    teacher.takePicture("webapps-electronic-edu");
    QTRY_COMPARE(teacher.ask("audit"), QJsonValue(QJsonArray()));
    teacher.ask("closeAtOnce", {{"window", onlyWindow(teacher)}});

    QTRY_VERIFY(onlyWindow(teacher).isEmpty());
    const QString page = m_cloud->address() + "/edu/planets/";
    // Brings only an address and no sizes, unlike a file that may have both.
    teacher.ask("openEduPage", {{"window", "page"}, {"content", "{\"url\": \"" + page + "\"}"}});
    QTRY_COMPARE(inPage(teacher, "document.title").toString(), QString("The planets"));
    teacher.takePicture("webapps-electronic-edu-plain");
    QTRY_COMPARE(inPage(student, "document.title").toString(), QString("The planets"));
    const auto mayPress = [&](const char *button) {
        return student.ask("read", {{"window", "page"}, {"widget", button}, {"property", "enabled"}})
            .toBool();
    };
    QTRY_VERIFY(mayPress("m_reloadBtn")); // each has his own page, but not his own window
    QVERIFY(!mayPress("toolButtonClose") && !mayPress("toolButtonFull"));
    teacher.ask("closeAtOnce", {{"window", onlyWindow(teacher)}});

    QTRY_VERIFY(onlyWindow(teacher).isEmpty());
    teacher.ask("openStudyRoom");
    QTRY_COMPARE(inPage(teacher, "document.title").toString(), QString("Study room"));
    teacher.takePicture("webapps-electronic-studyroom");
    QTRY_COMPARE(teacher.ask("audit"), QJsonValue(QJsonArray()));
}

QTEST_MAIN(TestWebApps)
#include "tst_webapps.moc"
