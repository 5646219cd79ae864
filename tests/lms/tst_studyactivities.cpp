/*
 * Plays whole lessons with real member programs: each test starts some against one cloud, presses
 * and types in their windows, and waits until everybody either works in the page or watches it as
 * the status demands. The handler set at the start answers the pages' requests from a sample
 * folder, and the tests' switches make it refuse, delay or hold back answers. Cloud, switches and
 * data directory are shared by all tests, so a test puts back the switches it has used, and some
 * empty the stored answers before they begin.
 */
#include "activity.h"
#include "pictureeditor.h"

#include <support/guest.h>
#include <support/relay.h>

#include <cloud/clouddata.h>
#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QJsonDocument>
#include <QScopeGuard>
#include <QTemporaryDir>
#include <QTest>

#include <atomic>
#include <csignal>

class TestStudyActivities : public QObject
{
    Q_OBJECT

private slots:
    // Runs before all others, which then follow in the order of this list.
    void initTestCase();
    void explainingGoesRound();
    void marksStayOnWhatTheyMark();
    void explainerStaysWhoeverMovesTheWindow();
    void onlyOneDeviceExplains();
    void othersGoOnForWhoExplains();
    void teacherTakesOverFromAStudent();
    void whoAnswersGoesOnWriting();
    void testGoesOn();
    void answersOutliveTheirPage();
    void answersAreKept();
    void handsInAtOnce();
    void timeIsUpWhileHeWrites_data();
    void timeIsUpWhileHeWrites();
    void answersOutliveTheirProgram();
    void newestAnswerStays();
    void answerGoesOnAtAnotherComputer();
    void nobodyIsAskedInVain();
    void allSeeTheSame();
    void pageLoadsForLong();
    void pageOpensWindows();
    void lookedUpPageKeepsItsWords();
    void closesWhileALinkAsks();
    void filesOfThePageAreForOneAlone();
    void whoLeadsCloses();
    void examHasOneWindow();

private:
    // The member programs find their data directory here. It outlives each of them, so one that is
    // killed and started again finds what its predecessor has left, as on the same computer.
    const QTemporaryDir m_disk; // of everybody
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    // The course's page.
    std::atomic_bool m_serverRests{false};
    // While this is set, each request to lms/app/answers is refused, whether it reads or writes,
    // and counted below. A rising count tells a test that a page has really tried.
    std::atomic_bool m_refusesAnswers{false};
    std::atomic_int m_refusedAnswers{0};
    std::atomic_int m_ownAnswers{0}; // how often students' pages have asked for theirs
    // Holds back just those answers that m_ownAnswers counts, which are the requests with a uid.
    std::atomic_int m_answersDelay{0}; // ms
    // Counts down with each refused request for lms.js, so the service recovers by itself after
    // that many.
    std::atomic_int m_scriptsToRefuse{0};
    // Puts a picture into the page that takes ten minutes to come, longer than a test waits, so
    // the page never counts as completely loaded.
    bool m_pictureNeverComes = false;
};

void TestStudyActivities::initTestCase()
{
    // A program takes over the environment when it starts, so this has to be set before the first
    // member.
    qputenv("XDG_DATA_HOME", m_disk.path().toLocal8Bit());
    m_cloud.setHandler([this](const CloudRequest &request) {
        // Comes before the folder is asked, so a refused answer doesn't get there. It isn't
        // counted in m_ownAnswers either.
        if (m_refusesAnswers && request.path == "lms/app/answers") {
            ++m_refusedAnswers;
            return CloudAnswer::notKept();
        }
        if (request.path.endsWith("/lms.js") && m_scriptsToRefuse > 0) {
            --m_scriptsToRefuse;
            return CloudAnswer::refused(503);
        }
        CloudAnswer answer = m_folder.answer(request);
        if (request.path == "lms/app/answers" && request.fields.contains("uid")) {
            ++m_ownAnswers;
            answer.delayMs = m_answersDelay;
        }
        if (request.path.endsWith("/never.png"))
            answer.delayMs = 600000;
        if (!request.path.endsWith("/lms-room/"))
            return answer;
        if (m_pictureNeverComes) {
            // The picture goes in front of the footer. The changed text is now in body, so the
            // answer must no longer name a file.
            answer.body = answer.content().replace("<footer", "<img src='never.png' hidden><footer");
            answer.bodyFile.clear();
        }
        CloudAnswer afterRest;
        // Gives nothing as long as the service rests, and the finished answer afterwards. The
        // answer is copied into the function because that is called after this handler has
        // returned.
        afterRest.later = [this, answer] { return m_serverRests ? std::nullopt : std::optional(answer); };
        return afterRest;
    });
}

// The class works on an exercise. Then the teacher explains it, an assistant and a student, and he has it
// back from each.
void TestStudyActivities::explainingGoesRound()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant", "--user=Ines"}), mia(2, m_cloud);
    Activity teacher(clara), assistant(ines), student(mia);
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    WAIT_FOR(assistant.watches(Overview) && student.watches(Overview));
    clara.takePicture("overview");

    // Her page, whatever his own program shows of it: once all work alone, it has their answers.
    Guest curious(intrude(TestMember::room()), 1999, ClassroomSession::Student);
    const QByteArray user = QByteArray::number(clara.userId());
    // Tells whether a picture of the teacher's page reaches somebody who merely listens. He leaves
    // both streams and joins them again, so that he is treated as a newcomer, and what he heard
    // earlier is thrown away first. Then any picture within the given time counts.
    const auto seesPage = [&](int ms) {
        curious.messagesUntilNow(); // what the class has seen before
        for (const char *stream : {"/screen/21", "/cells/8/0"})
            curious.send({{Message::LeaveStream, user + stream}, {Message::WatchStream, user + stream}});
        QTest::qWait(ms);
        const std::vector<Message> heard = curious.messagesUntilNow();
        return std::any_of(heard.begin(), heard.end(),
            [](const Message &message) { return message.kind == Message::Picture; });
    };
    WAIT_FOR(seesPage(2000));

    teacher.clickFirstButton();
    WAIT_FOR(student.worksIn(Answering) && assistant.worksIn(Answering));
    // The wait above has shown that pictures do arrive while the page is shared. Without that,
    // silence for two seconds would prove nothing here.
    QVERIFY(!seesPage(2000));
    student.type("70 degrees");
    student.press("Hand in");
    WAIT_FOR(
        teacher.script("document.getElementById('answers').textContent").toString().contains("70 degrees"));
    clara.takePicture("answering");
    clara.ask("tips"); // and now a link, while each has a page of his own
    // The script ends with 0 so that its value is a plain number and not whatever the call
    // returns.
    teacher.script("lmsWidget.openUrlInClassroom('/web/rocks.html'); 0");
    WAIT_FOR(clara.ask("tips").toArray().contains("Only you see this page."));
    clara.ask("close", {{"window", "browser_local"}});

    teacher.press("Discuss");
    WAIT_FOR(assistant.watches(Explaining) && student.watches(Explaining));
    QVERIFY(teacher.worksIn(Explaining));
    clara.ask("pen");
    teacher.ask(
        "drag", {{"path", QJsonArray{QJsonArray{60, 200}, QJsonArray{200, 230}, QJsonArray{340, 200}}}});
    clara.ask("pen", {{"on", false}});
    // Compares all three with the expected value, so haveInk(false) means that nobody has ink, and
    // not just that somebody lacks it.
    const auto haveInk = [&](bool expected) {
        return teacher.ask("hasInk") == expected && assistant.ask("hasInk") == expected
            && student.ask("hasInk") == expected;
    };
    WAIT_FOR(haveInk(true));
    teacher.script("lmsWidget.openUrlInClassroom('/web/rocks.html'); 0"); // a link in what all look at
    WAIT_FOR(!mia.window("browser").isEmpty());
    clara.ask("close", {{"window", "browser"}});

    teacher.press("Let explain", "Ines");
    WAIT_FOR(assistant.worksIn(Explaining));
    WAIT_FOR(teacher.watches(Explaining) && student.watches(Explaining));
    clara.takePicture("assistant explains");

    assistant.press("Give back");
    WAIT_FOR(teacher.worksIn(Explaining));
    WAIT_FOR(assistant.watches(Explaining) && student.watches(Explaining));

    // A student is chosen by the answer he has handed in, an assistant by her name.
    teacher.press("Let explain", "70 degrees");
    WAIT_FOR(student.worksIn(Explaining));
    WAIT_FOR(teacher.watches(Explaining) && assistant.watches(Explaining));
    clara.takePicture("student explains");
    const auto authorize = [&](bool on) {
        clara.ask("authorize", {{"user", double(mia.userId())}, {"on", on}});
    };
    // He gives the page back while he is authorized, and must watch afterwards like anybody else.
    // The next time he isn't, and the teacher takes the page from him.
    authorize(true);
    student.press("Give back");
    WAIT_FOR(teacher.worksIn(Explaining) && student.watches(Explaining));
    authorize(false);
    clara.ask("tips");
    teacher.press("Let explain", "70 degrees");
    WAIT_FOR(student.worksIn(Explaining) && teacher.watches(Explaining));
    const auto readsHowToGoOn = [&clara] {
        return clara.ask("tips").toArray().contains("Noah Lindt is showing this page now, and can use it if "
                                                    "allowed to write and draw. To go on yourself,"
                                                    " press “Go on here” in the window's bar.");
    };
    QVERIFY(readsHowToGoOn());
    // She presses into the middle of the page she merely watches, first in full screen and then in
    // the window. Each time the hint must be among the tips.
    for (const bool isFull : {true, false}) { // and again, when she has forgotten it
        clara.ask("fullScreen", {{"on", isFull}});
        teacher.ask("clickWatched", {{"at", QJsonArray{0.5, 0.5}}});
        QVERIFY(readsHowToGoOn());
        clara.takePicture(isFull ? "how to go on full" : "how to go on");
    }

    mia.ask("tips");
    student.script("lmsWidget.openUrlInClassroom('/web/rocks.html'); 0");
    WAIT_FOR(!mia.window("browser_local").isEmpty());
    QVERIFY(mia.ask("tips").toArray().contains("Only you see this page: you can't open one for the class."));
    mia.takePicture("page for the explainer alone");

    clara.ask("click", {{"widget", "takeBack"}}); // the student may not operate the window
    WAIT_FOR(teacher.worksIn(Explaining));
    WAIT_FOR(assistant.watches(Explaining) && student.watches(Explaining));
    QTRY_VERIFY(haveInk(true));
    clara.takePicture("strokes");
    // The assistant leads the class back to the course and still has the page then: the teacher
    // watches the overview until she opens the activity herself. Opening it again doesn't start a
    // second one but makes her the one who works in it.
    teacher.press("Let explain", "Ines");
    WAIT_FOR(assistant.worksIn(Explaining));
    assistant.press("Back to the course"); // and keeps it
    WAIT_FOR(teacher.watches(Overview) && student.watches(Overview));
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview) && assistant.watches(Overview) && student.watches(Overview));
    teacher.press("Start", "Areas");
    // The strokes belonged to the exercise that was explained, so none may be left when the next
    // one starts.
    WAIT_FOR(student.worksIn(Testing) && haveInk(false));
}

// In small windows the page's picture leaves room beside it, where pages of their own have none.
void TestStudyActivities::marksStayOnWhatTheyMark()
{
    TestMember clara(0, m_cloud), mia(1, m_cloud), noah(2, m_cloud);
    // Three sizes of different proportions, so that the picture of the teacher's page is scaled
    // differently for each student.
    clara.ask("resize", {{"width", 1920}, {"height", 1080}});
    mia.ask("resize", {{"width", 1366}, {"height", 768}});
    noah.ask("resize", {{"width", 1024}, {"height", 600}});
    Activity teacher(clara), laptop(mia), small(noah);
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview) && laptop.watches(Overview) && small.watches(Overview));
    teacher.press("Start", "Areas");
    WAIT_FOR(laptop.worksIn(Testing) && small.worksIn(Testing));
    teacher.press("End");
    teacher.press("Discuss");
    WAIT_FOR(laptop.watches(Explaining) && small.watches(Explaining));

    clara.ask("pen");
    teacher.ask("drag", {{"path", QJsonArray{QJsonArray{60, 600}, QJsonArray{240, 600}}}});
    // The first two numbers are the corner of the strokes, and the third gives the scale between
    // both windows. If it is 1200 for the teacher and 600 for the student, the scale is 0.5, and a
    // corner drawn at 60, 600 must be seen at 30, 300, give or take 2. As long as the student has
    // no strokes, the size isn't 3 and the result is false.
    const auto seesInPlace = [&teacher](Activity &student) {
        const QJsonArray drawn = teacher.ask("inkCorner").toArray(),
                         seen = student.ask("inkCorner").toArray();
        const double scale = seen[2].toDouble() / drawn[2].toDouble();
        return seen.size() == 3 && qAbs(seen[0].toInt() - drawn[0].toInt() * scale) <= 2
            && qAbs(seen[1].toInt() - drawn[1].toInt() * scale) <= 2;
    };
    WAIT_FOR(seesInPlace(laptop) && seesInPlace(small));
    noah.takePicture("marks in small windows");
}

void TestStudyActivities::explainerStaysWhoeverMovesTheWindow()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant", "--user=Ines"}), mia(2, m_cloud);
    Activity teacher(clara), assistant(ines), student(mia);
    // Without this the student couldn't move the window below.
    clara.ask("authorize", {{"user", double(mia.userId())}});
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.clickFirstButton();
    WAIT_FOR(student.worksIn(Answering) && assistant.worksIn(Answering));
    teacher.press("Discuss");
    WAIT_FOR(assistant.watches(Explaining) && student.watches(Explaining));

    // Stopping the relay makes both act before either can hear of the other: the teacher names an
    // explainer while the student drags the window. Once the relay goes on, both messages come
    // through, and the news of the window's place must not bring back the former explainer.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    teacher.press("Let explain", "Ines");
    student.ask("drag",
        {{"widget", "SharingWidgetTitleBar"}, {"path", QJsonArray{QJsonArray{90, 10}, QJsonArray{120, 40}}}});
    ::kill(relay, SIGCONT);
    WAIT_FOR(assistant.worksIn(Explaining));
    WAIT_FOR(teacher.watches(Explaining) && student.watches(Explaining));
}

void TestStudyActivities::onlyOneDeviceExplains()
{
    // Clara and the board are the same user at two devices, told apart by the client number alone.
    TestMember clara(0, m_cloud), board(0, m_cloud, {"--client=1"}), mia(2, m_cloud);
    Activity atDesk(clara), atBoard(board), student(mia);
    clara.ask("openActivity");
    WAIT_FOR(atDesk.worksIn(Overview) && atBoard.watches(Overview) && student.watches(Overview));
    atDesk.press("Start", "Angles");
    WAIT_FOR(atBoard.worksIn(Answering) && student.worksIn(Answering));
    atDesk.ask("click", {{"widget", "scalingRatioBtn1"}});
    QCOMPARE(clara.ask("hasNativeWidgets"), QJsonValue(false));
    // Whoever presses this goes on to explain, here the board, although the exercise was started
    // at the desk.
    atBoard.press("Discuss");
    WAIT_FOR(atDesk.watches(Explaining) && student.watches(Explaining) && atBoard.worksIn(Explaining));
    // The desk could use these while it had a page of its own. For a picture they would do
    // nothing, so they have to disappear.
    for (const char *control : {"reloadBtn1", "scalingRatioBtn1", "imageScale"})
        QTRY_COMPARE(atDesk.ask("read", {{"widget", control}, {"property", "visible"}}), QJsonValue(false));
    // Takes the page over from her own other device, just as from another member.
    clara.ask("openActivity");
    WAIT_FOR(atDesk.worksIn(Explaining) && atBoard.watches(Explaining) && student.watches(Explaining));
}

void TestStudyActivities::othersGoOnForWhoExplains()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud), ben(3, m_cloud);
    Activity teacher(clara), student(mia), other(ben);
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    // Names an activity and the explainer directly in the page, so that no exercise has to be
    // worked through and no answer handed in before.
    teacher.script(QStringLiteral("now.activityId = '1'; letExplain('%1')").arg(mia.userId()));
    WAIT_FOR(student.worksIn(Explaining) && teacher.watches(Explaining) && other.watches(Explaining));
    // His program ends without taking leave, so the others must notice by themselves that he has
    // gone.
    mia.kill();
    // The teacher gets a button to go on herself, the other student merely a notice. So each is
    // asked for a different widget.
    const auto seesGone = [](Activity &activity, const char *widget) {
        return activity.ask("read", {{"widget", widget}, {"property", "visible"}}).toBool();
    };
    WAIT_FOR(seesGone(teacher, "goOnBtn") && seesGone(other, "sharerGone"));
    clara.takePicture("who explains has gone");
    teacher.ask("click", {{"widget", "goOnBtn"}});
    WAIT_FOR(teacher.worksIn(Explaining) && other.watches(Explaining) && !seesGone(other, "sharerGone"));
}

void TestStudyActivities::teacherTakesOverFromAStudent()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia);
    clara.ask("authorize", {{"user", double(mia.userId())}});
    // The right has to reach him first, since he opens the course for the whole class next.
    WAIT_FOR(mia.state("authority").toBool());
    mia.ask("openActivity");
    WAIT_FOR(teacher.watches(Overview));
    WAIT_FOR(teacher.ask("read", {{"widget", "takeBack"}, {"property", "visible"}}).toBool());
    clara.takePicture("student has opened the course");
    teacher.ask("click", {{"widget", "takeBack"}});
    WAIT_FOR(teacher.worksIn(Overview) && student.watches(Overview));
    // He opened the course, but the teacher has taken it over. His wish to close it now ends in a
    // dialog, and the window stays with both of them.
    mia.tell("close", {{"window", Window}});
    WAIT_FOR(!mia.ask("dialog").isNull());
    mia.takePicture("course is taken over");
    QVERIFY(!mia.window(Window).isEmpty() && !clara.window(Window).isEmpty());
    mia.tell("press", {{"button", "OK"}});
}

// Whatever the teacher opens meanwhile, and when his line breaks.
void TestStudyActivities::whoAnswersGoesOnWriting()
{
    TestMember clara(0, m_cloud), mia(1, m_cloud);
    Activity teacher(clara), student(mia);
    clara.ask("authorize", {{"user", double(mia.userId())}});
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.clickFirstButton();
    WAIT_FOR(student.worksIn(Answering));
    // Makes his window the active one, since the keys below go to the program and not to a certain
    // page.
    QVERIFY(mia.ask("activate").toBool());
    student.click("#answer");
    mia.ask("keyboard", {{"text", "7"}});

    // His eyes on the keys, while the teacher shows a text in which all may write.
    clara.ask("open", {{"file", "Prime numbers.py"}});
    clara.ask("fullScreen", {{"on", true}});
    WAIT_FOR(mia.ask("windows").toArray().size() == 2 && mia.state("fullScreen").toBool());
    const QJsonValue code = mia.ask("windows").toArray().last()["id"];
    // Reads the class's text from its editor. Until that is there, the script yields null, which
    // becomes an empty string, so waiting for any text is waiting for the editor.
    const auto text = [&] {
        const char *script = "(at => at && at.CodeMirror.getValue())(document.querySelector('.CodeMirror'))";
        return mia.ask("pageScript", {{"window", code}, {"script", script}}).toString();
    };
    WAIT_FOR(!text().isEmpty());
    // Kept to show below that none of his keys has got into the text of the class.
    const QString before = text();
    QTest::qWait(1200); // a pause to think
    // His page is covered at this moment, so these letters go nowhere: neither the answer nor the
    // class's text has them at the end.
    mia.ask("keyboard", {{"text", " or"}});
    clara.ask("restore", {{"window", Window}});
    WAIT_FOR(!student.script("document.hidden").toBool());
    // An octal escape has at most three digits, so this is Escape followed by the digit 0.
    // Together with the 7 from before the answer is 70.
    mia.ask("keyboard", {{"text", "\0330"}}); // Escape is for his answer, not for the class
    WAIT_FOR(student.typed() == "70");
    QCOMPARE(text(), before);
    QVERIFY(mia.state("fullScreen").toBool());
    clara.ask("fullScreen", {{"on", false}});
    clara.ask("closeAtOnce", {{"window", code}});
    WAIT_FOR(mia.ask("windows").toArray().size() == 1);

    student.ask("click", {{"at", QJsonArray{60, 16}}}); // its title
    // His page is the first window, and each file adds one. Waiting for the count makes sure that
    // the new window has come before he types on, and his words must still land in the answer.
    int windows = 1;
    for (const char *file : {"Volcanoes.pptx", "School fair.xlsx"}) {
        clara.ask("open", {{"file", file}});
        ++windows;
        WAIT_FOR(mia.ask("windows").toArray().size() == windows);
        mia.ask("keyboard", {{"text", " degrees"}});
    }
    WAIT_FOR(mia.ask("read", {{"widget", "btn_nextSlide_3"}, {"property", "enabled"}}).toBool());
    mia.ask("cut");
    WAIT_FOR(mia.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString()
        == "You are connected to the class again.");
    // The expected text is the sum of all that was typed: 70, then one " degrees" for each of the
    // two files, then tab, blank and exclamation mark. So nothing was lost while the line was cut.
    mia.ask("keyboard", {{"text", "\t !"}}); // the next blank after a tab presses no button
    WAIT_FOR(student.typed() == "70 degrees degrees\t !");

    // What the teacher has opened doesn't keep him from his page, nor that page from what she shows.
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    WAIT_FOR(!mia.state("authority").toBool());
    const auto visiblePart = [&] { return mia.visiblePart(Window); };
    QVERIFY(visiblePart() < 60);
    // A point near the right edge, worked out in the page itself because its width depends on the
    // window. A press into the page brings it to the front, and one on its title lets the
    // teacher's windows cover it again.
    student.ask("clickInPage", {{"at", student.script("[innerWidth - 20, 60]")}});
    QCOMPARE(visiblePart(), 100);
    student.ask("click", {{"at", QJsonArray{60, 16}}}); // its title
    QVERIFY(visiblePart() < 60);

    // Nor once he may operate windows, though his page stays in front until then.
    const QString sheet = mia.ask("windows").toArray().last()["id"].toString();
    clara.ask("drag", {{"window", sheet}, {"path", QJsonArray{QJsonArray{60, 16}, QJsonArray{210, 60}}}});
    WAIT_FOR(mia.window(sheet)["area"] == clara.window(sheet)["area"]);
    // Looks at the place twice, 100 ms apart. It is still when both are equal.
    const auto isStill = [&] {
        const QJsonValue place = mia.window(sheet)["geometry"];
        QTest::qWait(100);
        return mia.window(sheet)["geometry"] == place;
    };
    WAIT_FOR(isStill()); // it glides there, over what is pressed next
    student.ask("clickInPage", {{"at", student.script("[innerWidth - 20, 20]")}});
    clara.ask("authorize", {{"user", double(mia.userId())}});
    // The right to operate windows must not change by itself what is in front: his page stays
    // whole, and the sheet comes forward when he presses on it.
    WAIT_FOR(mia.state("authority").toBool() && mia.visiblePart(sheet) > 30);
    QCOMPARE(visiblePart(), 100);
    mia.ask("click", {{"window", sheet}, {"at", QJsonArray{350, 100}}});
    QCOMPARE(mia.visiblePart(sheet), 100);
}

// Nobody loses what he has typed, whatever happens to the others or to his line.
void TestStudyActivities::testGoesOn()
{
    // Held by a pointer because her program is killed and replaced below. An Activity belongs to
    // one member, so hers is made anew for each use.
    auto clara = std::make_unique<TestMember>(0, m_cloud);
    TestMember mia(2, m_cloud), ben(3, m_cloud);
    Activity student(mia), other(ben);
    clara->ask("openActivity");
    WAIT_FOR(Activity(*clara).worksIn(Overview));
    Activity(*clara).press("Start", "Areas");
    WAIT_FOR(student.worksIn(Testing) && other.worksIn(Testing));
    student.type("130 m");
    other.type("1000 m2");

    // A student doesn't take the others' pages away.
    const auto isMinimised
        = [&](TestMember &member) { return member.window(Window).value("minimized").toBool(); };
    // Even with the right to write he can't minimise the page for the class, nor for himself. The
    // teacher does it for all.
    letWrite(*clara, mia);
    mia.ask("minimise", {{"window", Window}});
    QVERIFY(!isMinimised(mia));
    clara->ask("minimise", {{"window", Window}});
    QTRY_VERIFY(isMinimised(mia) && isMinimised(ben));
    clara->ask("restore", {{"window", Window}});
    QTRY_VERIFY(!isMinimised(mia) && !isMinimised(ben));

    // She comes when the test has already begun, and must get straight to a page of her own in it.
    TestMember ines(1, m_cloud, {"--assistant", "--user=Ines"});
    Activity assistant(ines);
    WAIT_FOR(assistant.worksIn(Testing));

    mia.ask("cut");
    WAIT_FOR(student.worksIn(Testing));
    QCOMPARE(student.typed(), QString("130 m"));

    // The teacher's program ends and comes back. She must find the test still going on, and the
    // students' pages must not be loaded anew meanwhile, which would show in what they have typed.
    clara->kill();
    clara = std::make_unique<TestMember>(0, m_cloud);
    WAIT_FOR(Activity(*clara).worksIn(Testing));
    for (Activity *activity : {&assistant, &student, &other})
        QVERIFY(activity->worksIn(Testing));
    QCOMPARE(student.typed(), QString("130 m"));
    QCOMPARE(other.typed(), QString("1000 m2"));
    student.press("Hand in");
    WAIT_FOR(student.script("document.getElementById('state').textContent") == "Handed in");
    ines.takePicture("test");
    // The end of the test hands in for him what he has typed.
    Activity(*clara).press("End"); // before Ben has handed in
    WAIT_FOR(other.script("document.getElementById('state').textContent") == "Handed in");
}

// He hasn't handed them in himself: all that he has written counts, whatever the class did meanwhile.
void TestStudyActivities::answersOutliveTheirPage()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia);
    // Asks the service itself, from the teacher's page, for the first answer to activity 1. The
    // request is synchronous, so its reply is the value of the script. The outer braces keep the
    // constant local, and the script can run again and again without declaring it twice. Without
    // an answer the value is undefined, which becomes an empty text.
    const auto isHandedIn = [&teacher](const char *text) {
        const QString answers
            = "{ const request = new XMLHttpRequest(); request.open('POST', '/lms/app/answers', false);"
              " request.setRequestHeader('Content-Type', 'application/x-www-form-urlencoded');"
              " request.send(`course=${page.courseId}&activity=1&over=1`);"
              " JSON.parse(request.responseText).data[0]?.text; }";
        return teacher.script(answers).toString().contains(text);
    };
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(student.worksIn(Answering));
    student.type("70 degrees");
    teacher.press("Discuss");
    WAIT_FOR(student.watches(Explaining) && isHandedIn("70 degrees"));

    teacher.press("Back to the course");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(teacher.hasAnswers(1));
    // There is an answer from the first round, so the teacher is asked what to do with it before
    // the exercise starts.
    teacher.press("Go on with them");
    WAIT_FOR(student.worksIn(Answering));
    student.type("Seventy");
    // This time the page disappears at once, without the step to explaining. What was typed last
    // must still arrive.
    clara.ask("close", {{"window", Window}});
    WAIT_FOR(mia.window(Window).isEmpty());
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview) && isHandedIn("Seventy"));

    teacher.press("Start", "Angles"); // the service is away until all have gone on
    WAIT_FOR(teacher.hasAnswers(1));
    teacher.press("Go on with them");
    WAIT_FOR(student.worksIn(Answering) && student.typed().contains("Seventy"));
    m_refusesAnswers = true;
    student.type("!");
    // Sets the page's count of failed tries high, so the test needn't wait until its pauses have
    // grown.
    student.script("unseenTries = 40"); // as after a while
    teacher.press("End");
    WAIT_FOR(student.worksIn(Ended));
    teacher.press("Back to the course");
    const int refused = m_refusedAnswers;
    // Fewer than six tries in eleven seconds means pauses of about two seconds or more. The count
    // is taken before and after, since it runs on through all tests.
    QTest::qWait(11000);
    QVERIFY(m_refusedAnswers - refused < 6); // more and more seldom
    m_refusesAnswers = false;
    // After all these refusals the page must still have the answer and hand it in.
    WAIT_FOR(isHandedIn("!"));
}

// Until the teacher deletes them. Students get their own ones alone.
void TestStudyActivities::answersAreKept()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud), ben(3, m_cloud);
    Activity teacher(clara), student(mia), other(ben);
    const auto state = [](Activity &page) {
        return page.script("document.getElementById('state').textContent").toString();
    };
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Areas");
    WAIT_FOR(student.worksIn(Testing) && other.worksIn(Testing));
    m_refusesAnswers = true;
    student.type("130 m");
    student.press("Hand in");
    WAIT_FOR(state(student).startsWith("Not handed in yet"));
    WAIT_FOR(m_refusedAnswers > 1); // it keeps drafts, too
    m_refusesAnswers = false;
    // Looks into the cloud's data directly: the text arrives by itself as soon as the service
    // takes answers again, without another press.
    WAIT_FOR(QJsonDocument(CloudData::list("answers")).toJson().contains("130 m"));
    other.type("1000 m2");
    other.press("Hand in");
    WAIT_FOR(state(other) == "Handed in");
    teacher.press("End");
    WAIT_FOR(state(student) == "Handed in"); // the page has tried again
    WAIT_FOR(teacher.script("answers.length") == 2);
    mia.takePicture("time is up");

    teacher.press("Back to the course");
    WAIT_FOR(student.watches(Overview));
    teacher.press("Start", "Areas");
    WAIT_FOR(teacher.hasAnswers(2));
    clara.takePicture("answers from before");
    teacher.press("Go on with them");
    // Going on with the earlier answers brings back both his text and its state.
    WAIT_FOR(student.worksIn(Testing) && student.typed() == "130 m" && state(student) == "Handed in");
    // Ben's answer exists as well, but the page of a student has no list of the others' answers.
    QCOMPARE(student.script("document.querySelectorAll('#answers li').length"), QJsonValue(0));

    // His answer stays in the teacher's list when he has left, which the attempt to let him
    // explain needs.
    ben.ask("leave");
    // The second press of the double click falls on the button that has taken the place of the
    // first. It must have no effect, so the class stays at the end of the test.
    teacher.doubleClick("#tools button"); // "End", and then "Discuss" is there: all would see all answers
    WAIT_FOR(student.worksIn(Ended));
    clara.ask("tips");
    // The one who wrote this has left. The teacher gets a tip, and the status stays as it is, for
    // otherwise all would wait for somebody absent.
    teacher.press("Let explain", "1000 m2");
    WAIT_FOR(!clara.ask("tips").toArray().isEmpty());
    WAIT_FOR(teacher.worksIn(Ended) && student.worksIn(Ended));
    teacher.press("Back to the course");
    WAIT_FOR(student.watches(Overview));
    teacher.press("Start", "Areas");
    WAIT_FOR(teacher.hasAnswers(2));
    // Deleting empties the teacher's list and also the field in the student's page, which would
    // otherwise bring his old text back.
    teacher.press("Delete them and start");
    WAIT_FOR(student.worksIn(Testing));
    WAIT_FOR(teacher.script("answers.length") == 0);
    WAIT_FOR(student.typed().isEmpty());

    student.type("150 m"); // and leaves for a moment
    mia.ask("leave");
    mia.ask("join");
    WAIT_FOR(student.worksIn(Testing) && student.typed() == "150 m");
}

// His program may end in the next moment. What he still writes may wait.
void TestStudyActivities::handsInAtOnce()
{
    // Answers outlive the test that made them. If some were left, the teacher would be asked about
    // them after the start, and the counts below would be wrong.
    QVERIFY(CloudData::keep("answers", {}));
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia);
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(student.worksIn(Answering));
    // Makes the pause between two tries endless, and then hands over two drafts. Whatever waits
    // for its next turn now waits forever, so the answer can arrive only if handing in doesn't
    // wait. It must be the newer text, 70, and not 7.
    student.script("untilNextTry = () => new Promise(() => {});"
                   "for (const draft of ['7', '70']) mine.write({draft})");
    student.press("Hand in");
    WAIT_FOR(teacher.script("answers.map(({text}) => text).join()") == "70");
}

void TestStudyActivities::timeIsUpWhileHeWrites_data()
{
    // Whether he presses the button once more while the service refuses everything.
    QTest::addColumn<bool>("handsIn");
    QTest::addColumn<bool>("writesOn"); // until the last moment
    // Whether his program ends after the time is up and is started again before the service takes
    // anything.
    QTest::addColumn<bool>("isKilled");
    QTest::newRow("he hands it in") << true << false << false;
    QTest::newRow("he hands it in and writes on") << true << true << false;
    QTest::newRow("he writes on") << false << true << false;
    QTest::newRow("he hands it in, and his program ends") << true << false << true;
    QTest::newRow("he writes on, and his program ends") << false << true << true;
}

// He has handed in an answer before, and written more since. The service takes nothing until time is up.
void TestStudyActivities::timeIsUpWhileHeWrites()
{
    QFETCH(bool, handsIn);
    QFETCH(bool, writesOn);
    QFETCH(bool, isKilled);
    QVERIFY(CloudData::keep("answers", {}));
    TestMember clara(0, m_cloud);
    auto mia = std::make_unique<TestMember>(2, m_cloud);
    Activity teacher(clara);
    // The member behind the pointer changes when his program is killed, so each use asks for the
    // present one.
    const auto student = [&mia] { return Activity(*mia); };
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(student().worksIn(Answering));
    student().type("70");
    student().press("Hand in");
    // Both waits make sure of what the service knows before it begins to refuse: the answer 70,
    // and the draft "70 degrees" written after it.
    WAIT_FOR(student().script("mine.kept.text") == "70");
    student().type(" degrees");
    WAIT_FOR(student().script("mine.kept.draft") == "70 degrees");

    m_refusesAnswers = true;
    // A failed check leaves the function at once. The guard resets the switch even then, so that
    // the later tests don't run against a service that refuses.
    const auto takesAgain = qScopeGuard([this] { m_refusesAnswers = false; });
    if (handsIn)
        student().press("Hand in");
    if (writesOn)
        student().type("!");
    teacher.press("End");
    WAIT_FOR(student().worksIn(Ended));
    if (isKilled) {
        // The new program has only what the old one left on the disk and what the service knew
        // before it refused.
        mia->kill();
        mia = std::make_unique<TestMember>(2, m_cloud);
        WAIT_FOR(student().worksIn(Ended));
    }
    m_refusesAnswers = false;
    // What he handed in last counts as the answer, and what he wrote later is kept beside it. If
    // he hands in and writes on, they are "70 degrees" and "70 degrees!". If he just writes on,
    // the answer stays 70 with the same draft.
    const QString answer = handsIn ? "70 degrees" : "70";
    const QString told
        = writesOn ? "Handed in. What you wrote later is below it: “70 degrees!”" : "Handed in";
    WAIT_FOR(student().typed() == answer && student().script("at('state').textContent") == told);
    // Text and draft are joined by a comma, which stays even if there is no draft: "70 degrees,".
    // So this also checks that no draft is left where he hasn't written on.
    WAIT_FOR(teacher.script("answers.map(({text, draft}) => [text, draft].join()).join()")
        == answer + (writesOn ? ",70 degrees!" : ","));
}

// Also what the cloud refuses until time is up.
void TestStudyActivities::answersOutliveTheirProgram()
{
    QVERIFY(CloudData::keep("answers", {}));
    TestMember clara(0, m_cloud);
    auto mia = std::make_unique<TestMember>(2, m_cloud);
    Activity teacher(clara);
    // Opens the course and starts the exercise. It is used twice, and looks up the student's
    // program each time.
    const auto start = [&] {
        clara.ask("openActivity");
        WAIT_FOR(teacher.worksIn(Overview));
        teacher.press("Start", "Angles");
        WAIT_FOR(Activity(*mia).worksIn(Answering));
    };
    start();
    m_refusesAnswers = true;
    const int refused = m_refusedAnswers;
    Activity(*mia).type("70 degrees");
    // One more refusal than before shows that the page has tried to send the text, so it isn't
    // merely too early.
    WAIT_FOR(m_refusedAnswers > refused);
    clara.ask("close", {{"window", Window}});
    WAIT_FOR(mia->window(Window).isEmpty());
    start(); // while the earlier page still tries to hand it in
    WAIT_FOR(Activity(*mia).typed() == "70 degrees");
    mia->kill();
    mia = std::make_unique<TestMember>(2, m_cloud);
    // The service hasn't taken anything yet, so the new program can have this text only from the
    // disk.
    WAIT_FOR(Activity(*mia).typed() == "70 degrees");
    mia->kill(); // and is back when the class does something else
    teacher.press("End");
    teacher.press("Back to the course");
    // The class is at another exercise when he comes back, so his page there must also send what
    // is left of the earlier one.
    teacher.press("Start", "Areas");
    mia = std::make_unique<TestMember>(2, m_cloud);
    WAIT_FOR(Activity(*mia).worksIn(Testing));
    m_refusesAnswers = false;
    WAIT_FOR(QJsonDocument(CloudData::list("answers")).toJson().contains("70 degrees"));
    // Once the service has the text, the copy on his computer must no longer hold a draft, or it
    // would be sent again later.
    WAIT_FOR(Activity(*mia).script("'draft' in lmsWidget.unsent(answerTo[1].name)") == false);

    Activity(*mia).type("130 m");
    WAIT_FOR(QJsonDocument(CloudData::list("answers")).toJson().contains("130 m"));
    mia->kill(); // and isn't back when the test ends
    teacher.press("End");
    // He hasn't pressed the button, and his program is gone. The draft that the service has
    // already got becomes his answer when the test ends.
    WAIT_FOR(teacher.script("answers.map(({text}) => text).join()") == "130 m");
}

// What the cloud refused on one computer comes after what he has written on another one.
void TestStudyActivities::newestAnswerStays()
{
    QVERIFY(CloudData::keep("answers", {}));
    TestMember clara(0, m_cloud);
    Activity teacher(clara);
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");

    auto mia = std::make_unique<TestMember>(2, m_cloud);
    WAIT_FOR(Activity(*mia).worksIn(Answering));
    m_refusesAnswers = true;
    const int refused = m_refusedAnswers;
    Activity(*mia).type("old");
    WAIT_FOR(m_refusedAnswers > refused);
    mia->kill();
    m_refusesAnswers = false;

    const QTemporaryDir otherComputer;
    // A data directory of its own makes the next program one on another computer. The variable is
    // set back right after the start, since the program keeps what it was given and the next one
    // belongs to the first computer again.
    qputenv("XDG_DATA_HOME", otherComputer.path().toLocal8Bit());
    mia = std::make_unique<TestMember>(2, m_cloud);
    qputenv("XDG_DATA_HOME", m_disk.path().toLocal8Bit());
    const auto handedIn = [&] { return teacher.script("answers.map(({text}) => text).join()").toString(); };
    WAIT_FOR(Activity(*mia).worksIn(Answering));
    Activity(*mia).type("new");
    Activity(*mia).press("Hand in");
    WAIT_FOR(handedIn() == "new");
    mia->kill();

    // Back at the first computer, where "old" is still waiting to be sent. The page must see that
    // the service has something newer and show that.
    mia = std::make_unique<TestMember>(2, m_cloud);
    WAIT_FOR(Activity(*mia).typed() == "new");
    teacher.press("End");
    WAIT_FOR(Activity(*mia).worksIn(Ended));
    // Longer than the pause between two drafts, so "old" would have arrived by now if the page
    // still sent it.
    QTest::qWait(1500); // drafts go once a second
    QCOMPARE(handedIn(), QString("new"));
}

// The clock of one is far behind.
void TestStudyActivities::answerGoesOnAtAnotherComputer()
{
    QVERIFY(CloudData::keep("answers", {}));
    TestMember clara(0, m_cloud), one(2, m_cloud);
    Activity teacher(clara);
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(Activity(one).worksIn(Answering));
    Activity(one).type("begun");

    const QTemporaryDir otherComputer;
    qputenv("XDG_DATA_HOME", otherComputer.path().toLocal8Bit());
    // The same user with both programs running, told apart by the client number.
    TestMember other(2, m_cloud, {"--client=1"});
    qputenv("XDG_DATA_HOME", m_disk.path().toLocal8Bit());
    WAIT_FOR(Activity(other).worksIn(Answering) && Activity(other).typed() == "begun");
    // To this page it is always the first millisecond of 1970. If the time of writing decided, its
    // words would lose against all that the other one has written.
    Activity(other).script("Date.now = () => 1");
    Activity(other).type("ended");
    // Both words must be there, in whatever order the pages have put them together.
    const auto hasAll = [](const QString &text) { return text.contains("begun") && text.contains("ended"); };
    WAIT_FOR(hasAll(Activity(one).typed()));
    QVERIFY(hasAll(Activity(other).typed()));

    clara.ask("minimise", {{"window", Window}}); // he goes on before he sees what he has written
    // Sets the field and calls its handler directly, as the window is minimised and takes no keys.
    Activity(one).script("at('answer').value = 'rewritten'; at('answer').oninput()");
    WAIT_FOR(QJsonDocument(CloudData::list("answers")).toJson().contains("rewritten"));
    // The other page learns of "rewritten" two seconds late, and he types in the meantime. The
    // late news must not wipe out "more", nor may "more" go out over the rewritten text, so both
    // pages have to end with both.
    m_answersDelay = 2000;
    clara.ask("restore", {{"window", Window}});
    WAIT_FOR(Activity(other).script("!document.hidden").toBool());
    Activity(other).type("more");
    m_answersDelay = 0;
    WAIT_FOR(Activity(one).typed().contains("rewritten") && Activity(one).typed().contains("more"));
}

// A large class would keep the service busy.
void TestStudyActivities::nobodyIsAskedInVain()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia);
    // Starts counting anew and waits for a second request, because a single one may have been on
    // its way already. Patience is the longest wait unless a shorter one is given.
    const auto isAsked = [this](int limit = Patience) {
        m_ownAnswers = 0;
        return waitUntil([this] { return m_ownAnswers > 1; }, limit);
    };
    // With a request every two seconds, at least two would fall into five seconds, so fewer than
    // two show that the asking has stopped.
    const auto isLeftAlone = [&] { return !isAsked(5000); }; // else it is asked every two seconds
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Areas");
    WAIT_FOR(student.worksIn(Testing));
    // Shows first that the page asks at all while the test runs. Otherwise the silence checked
    // below would mean nothing.
    QVERIFY(isAsked());
    clara.ask("minimise", {{"window", Window}});
    WAIT_FOR(student.script("document.hidden").toBool());
    WAIT_FOR(isLeftAlone()); // what is on its way still comes
    clara.ask("restore", {{"window", Window}});
    QVERIFY(isAsked());
    teacher.press("End");
    WAIT_FOR(student.worksIn(Ended));
    WAIT_FOR(isLeftAlone());
}

// Members report at the same moment, a page reports without end, and somebody sends damaged statuses.
void TestStudyActivities::allSeeTheSame()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"}), mia(2, m_cloud);
    Activity teacher(clara), assistant(ines), student(mia);
    // Compares the whole status each program holds, not just what its window shows. Which status
    // it is doesn't matter.
    const auto agree = [&] {
        const QJsonValue status = teacher.ask("windowStatus");
        return status == assistant.ask("windowStatus") && status == student.ask("windowStatus");
    };
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Areas");
    teacher.press("End"); // while the others' pages still load
    WAIT_FOR(student.worksIn(Ended) && assistant.worksIn(Ended));
    teacher.press("Back to the course");
    teacher.press("Start", "Angles");
    WAIT_FOR(student.worksIn(Answering) && assistant.worksIn(Answering));

    // The places stand for the number of reports, the activity's id and a word that makes each
    // report different. Even turns report status 3, odd ones 1: with 500 turns and "a" the last is
    // status 1 with the word a499. The blank in "i % 2" is needed, as arg() would otherwise take
    // it for the second place.
    const QString report
        = "for (let i = 0; i < %1; ++i) lmsWidget.activityStatusChange(JSON.stringify("
          "{activityId: '%2', activityType: 1, status: i % 2 ? 1 : 3, passThrough: '%3' + i}))";
    // First the teacher's page alone sends 500 reports in a row, then she and the assistant send
    // one each at the same moment. Either may win, as long as all end with the same one.
    for (const bool fromBoth : {false, true}) {
        clara.tell(
            "pageScript", {{"window", Window}, {"script", report.arg(fromBoth ? 1 : 500).arg(1).arg("a")}});
        if (fromBoth)
            ines.tell("pageScript", {{"window", Window}, {"script", report.arg(1).arg(1).arg("b")}});
        // Without this pause they could still agree on the status from before the reports.
        QTest::qWait(500);
        WAIT_FOR(agree());
    }

    // The pages know the last 32 bits of an id, the class all 64.
    teacher.script(report.arg(2).arg("18446744069414584325").arg(""));
    WAIT_FOR(
        student.script("JSON.parse(lmsWidget.getActivitiesStatus()).activitiesStatus[0].activityId") == 5);
    WAIT_FOR(agree());

    const QByteArray whole = QByteArray::fromBase64(teacher.ask("windowStatus").toString().toLatin1());
    // Sends every beginning of a valid status, from a single byte to all but the last. None of
    // them may change what the members hold, and a proper report must still come through
    // afterwards.
    for (int size = 1; size < whole.size(); ++size)
        teacher.ask("sendStatus", {{"data", QString::fromLatin1(whole.left(size).toBase64())}});
    WAIT_FOR(agree());
    teacher.script("report({status: Testing})");
    WAIT_FOR(student.worksIn(Testing) && assistant.worksIn(Testing) && agree());
}

// He sees that it does, also when the cloud goes away meanwhile. Whoever uses the page goes on with the
// class.
void TestStudyActivities::pageLoadsForLong()
{
    m_pictureNeverComes = true;
    m_serverRests = true;
    // If both requests are refused, the page is there without its script, and has to be loaded
    // once more.
    m_scriptsToRefuse = 2; // the browser asks twice
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"});
    Activity teacher(clara), assistant(ines);
    clara.ask("openActivity");
    WAIT_FOR(teacher.ask("isBusy").toBool());
    m_serverRests = false;
    // The picture in the page is still on its way. So the page has to count as ready, and stop
    // looking busy, before everything in it has come.
    WAIT_FOR(teacher.worksIn(Overview) && !teacher.ask("isBusy").toBool());
    teacher.press("Start", "Angles");
    WAIT_FOR(assistant.worksIn(Answering));
    // The assistant ends the exercise that the teacher has started: any of them may do the next
    // step, and the one who begins to discuss has the page.
    assistant.press("End");
    WAIT_FOR(teacher.worksIn(Ended));
    teacher.press("Discuss");
    WAIT_FOR(assistant.watches(Explaining));
    m_pictureNeverComes = false;
}

// Another window for the class, an editor for pictures, and links.
void TestStudyActivities::pageOpensWindows()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    // The map is a second window of the same kind under another name, so it can be asked and
    // pressed like the first.
    Activity teacher(clara), student(mia), map(clara, "SubStudyActivity");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview) && student.watches(Overview));
    teacher.press("Open", "Map");
    WAIT_FOR(map.script("document.title") == "Map" && Activity(mia, "SubStudyActivity").watches(Overview));

    // The last two numbers are width and height as the page has asked for. The student's window
    // must have the same area.
    const QJsonArray place = clara.window("SubStudyActivity").value("area").toArray();
    QVERIFY(place.at(2) == 620 && place.at(3) == 420);
    WAIT_FOR(mia.window("SubStudyActivity").value("area") == place);

    const auto isMinimised = [&mia] { return mia.window("SubStudyActivity").value("minimized").toBool(); };
    // The page changes its own window through the program, and the class's windows have to follow,
    // so the student's one is watched.
    map.script("ImMainPageWidget.updateWindow({windowState: 'minimized'})");
    WAIT_FOR(isMinimised());
    map.script("ImMainPageWidget.updateWindow({windowState: 'normal'})");
    WAIT_FOR(!isMinimised());

    map.script("document.querySelector('polygon').dispatchEvent(new Event('click'))");
    // A press in the map changes the text in the course's page, which shows that one page can
    // reach the other.
    WAIT_FOR(teacher.script("document.getElementById('welcome').textContent").toString().contains("roof"));

    // The page that asked gets the pictures back, not the one below it.
    PictureEditor editor(clara, "StudyActivityImage");
    // The callback stores each value in the window under its key. So the pictures, asked for with
    // the key 'marked', can be read from window.marked.
    map.script(
        "window.kvoClientAPI = {callback: (key, value) => { window[key] = value; }};"
        "const id = 'homework/page1.png';"
        "lmsWidget.openHomeworkImages([{fileId: id, fileId_source: id, fileName: 'page.png'}], 0, true,"
        " 'marked', {}, false)");
    WAIT_FOR(editor.isReady());
    // While the editor is open, the page that has asked for it is covered, and no other one.
    QVERIFY(map.isMasked() && !teacher.isMasked());
    clara.takePicture("pictures");
    editor.draw();
    editor.close("Save");
    WAIT_FOR(map.script("window.marked && JSON.parse(marked).length") == 1);
    QTRY_VERIFY(!map.isMasked());
    map.press("Close");
    WAIT_FOR(!map.isOpen() && mia.window("SubStudyActivity").isEmpty());

    // While all see one page, its links open for all.
    const QString follow = "document.getElementById('link').click()";
    teacher.script(follow);
    WAIT_FOR(!clara.window("browser").isEmpty() && !mia.window("browser").isEmpty());
    clara.ask("close", {{"window", "browser"}});
    teacher.press("Start", "Angles");
    WAIT_FOR(student.worksIn(Answering));
    student.script(follow);
    // During an exercise each has a page of his own, so the link opens a window of the student's
    // alone and the teacher gets none.
    WAIT_FOR(!mia.window("browser_local").isEmpty());
    QVERIFY(clara.window("browser_local").isEmpty());
    teacher.press("Back to the course");
    teacher.press("Start", "Areas");
    WAIT_FOR(mia.ask("windows")[0]["id"] == "browser_local"); // the new question is in front

    // The link brings it back, with what was typed there; a press into the answer the course, with the keys.
    Activity lookedUp(mia, "browser_local");
    const auto seesLookedUp = [&lookedUp] { return lookedUp.ask("visiblePart").toInt() > 50; };
    const auto holdsEntries = [&mia] { return !mia.ask("ownEntries").toArray().isEmpty(); };
    WAIT_FOR(student.worksIn(Testing));
    student.script(follow);
    WAIT_FOR(seesLookedUp());
    // Replacing the content earlier would be in vain, as the page that is still loading would put
    // its own in place. The new field gets the id of the field for answers, so type() and typed()
    // work here, too.
    WAIT_FOR(lookedUp.script("document.readyState") == "complete");
    lookedUp.script("document.body.innerHTML = '<input id=answer>'");
    lookedUp.type("7");
    WAIT_FOR(holdsEntries());
    // A point 9 pixels inside the upper right corner of the field. With its right edge at 400 and
    // its top at 100 this is 391, 109.
    const QJsonValue besideIt = student.script("(({right, top}) => [right - 9, top + 9])"
                                               "(document.getElementById('answer').getBoundingClientRect())");
    mia.ask("activate");
    student.ask("clickInPage", {{"at", besideIt}});
    WAIT_FOR(!seesLookedUp());
    mia.ask("keyboard", {{"text", "130 m"}});
    WAIT_FOR(student.typed() == "130 m");
    student.script(follow);
    WAIT_FOR(seesLookedUp());
    QCOMPARE(lookedUp.typed(), QString("7"));

    // Who has gone back to his answer stays there when the test ends.
    student.ask("clickInPage", {{"at", besideIt}});
    WAIT_FOR(!seesLookedUp());
    teacher.press("End");
    WAIT_FOR(student.worksIn(Ended));
    QVERIFY(!seesLookedUp());

    // What he has looked up goes when all are to look at one page, but not with what was typed there.
    teacher.press("Discuss");
    WAIT_FOR(student.watches(Explaining));
    // All look at one page now, yet this window stays because somebody has written in it.
    QVERIFY(lookedUp.isOpen());
    // Deletes the only character, the 7. Without entries of his own the window goes at the next
    // change of who explains.
    lookedUp.ask("typeInPage", {{"key", "Backspace"}});
    WAIT_FOR(!holdsEntries());
    teacher.script(QStringLiteral("letExplain('%1')").arg(mia.userId()));
    WAIT_FOR(!lookedUp.isOpen());
}

// Follows the link in a page and writes into the window that opens. The title shows that the
// linked page has come, and only then is its content replaced by a field in which type() works.
static void writeInLinkOf(Activity &page, Activity &lookedUp)
{
    page.script("document.getElementById('link').click()");
    WAIT_FOR(lookedUp.script("document.title") == "Triangles");
    lookedUp.script("document.body.innerHTML = '<input id=answer>'");
    lookedUp.type("a + b + c");
}

// Its user types on in his answer, his eyes on the keys, and that goes.
void TestStudyActivities::lookedUpPageKeepsItsWords()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia), lookedUp(mia, "browser_local");
    clara.ask("authorize", {{"user", double(mia.userId())}});
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Areas");
    WAIT_FOR(student.worksIn(Testing));
    writeInLinkOf(student, lookedUp);

    const QJsonValue besideIt = student.script("(({right, top}) => [right - 9, top + 9])"
                                               "(document.getElementById('answer').getBoundingClientRect())");
    mia.ask("activate");
    // Brings the answer back to the front and the keys with it, while the other window stays open
    // behind it.
    student.ask("clickInPage", {{"at", besideIt}});
    teacher.press("End");
    WAIT_FOR(student.worksIn(Ended));
    mia.ask("keyboard", {{"text", "130"}});
    teacher.press("Discuss");
    WAIT_FOR(student.watches(Explaining));
    // His answer has gone from under his hands, as all watch one page now. These keys must not
    // fall into the other window, which is still open and has a field.
    mia.ask("keyboard", {{"text", " m"}});
    // Keys that went to the wrong window need a moment to show up there.
    QTest::qWait(300);
    QCOMPARE(lookedUp.typed(), QString("a + b + c"));
}

void TestStudyActivities::closesWhileALinkAsks()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"});
    Activity teacher(clara), assistant(ines), lookedUp(clara, "browser_local");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(assistant.worksIn(Answering));
    // The teacher has something to lose in this window, so the next link asks her before it takes
    // the window's place.
    writeInLinkOf(teacher, lookedUp);

    clara.ask("tips");
    clara.tell(
        "pageScript", {{"window", Window}, {"script", "lmsWidget.openUrlInClassroom('/web/rocks.html')"}});
    WAIT_FOR(clara.ask("dialog").isObject()); // about what she has typed
    // The page that has asked is closed by the assistant while the question is still open. The
    // answer "No" then comes for a page that is gone, and must do no harm: the words stay, and no
    // tip tells of a new page.
    ines.ask("closeAtOnce", {{"window", Window}});
    WAIT_FOR(!teacher.isOpen());
    clara.ask("press", {{"button", "No"}});
    QCOMPARE(lookedUp.typed(), QString("a + b + c"));
    QVERIFY(!clara.ask("tips").toArray().contains("Only you see this page."));
}

void TestStudyActivities::filesOfThePageAreForOneAlone()
{
    TestMember clara(0, m_cloud), mia(1, m_cloud);
    Activity teacher(clara), student(mia);
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview) && student.isOpen());

    // Opens a file as the page would: the record names its type and, under the given output, its
    // path. All three are filled in at once, so a percent sign in a name isn't taken for a place.
    const auto open = [&clara](const char *name, const char *type, const char *output) {
        const QString record = R"({"kvoFileType":"%1","output":{"%2":{"path":"%3"}}})";
        clara.ask("openPageFile", {{"name", name}, {"record", record.arg(type, output, name)}});
    };
    open("The water cycle.pdf", "kvo-pdf", "NOOP");
    const char file[] = "1-1000-homework-PC";
    QTRY_VERIFY(!clara.window(file).isEmpty() && teacher.isMasked());
    clara.ask("minimise", {{"window", file}});
    clara.ask("cut");
    // A window that the class doesn't know must come through a break of the line as it was, here
    // minimised.
    QVERIFY(clara.window(file)["minimized"].toBool());
    teacher.ask("click", {{"widget", "pageMask"}}); // then it says why
    // The covered page can't be used as long as the file is open, so a press on the cover brings
    // its window back.
    QTRY_VERIFY(!clara.window(file)["minimized"].toBool());
    clara.ask("share", {{"window", "after"}});
    QTRY_COMPARE(mia.ask("windows").toArray().size(), 2);
    clara.ask("close", {{"window", file}});
    QTRY_VERIFY(!teacher.isMasked());

    // What he hears stays his own on another sound device.
    open("Birds.mp3", "kvo-audio", "MP396K");
    QTRY_VERIFY(!clara.window(file).isEmpty());
    clara.ask("changeSoundDevice");
    // After the change of the sound device and a break of the line, the window must still be
    // there.
    clara.ask("cut");
    QVERIFY(!clara.window(file).isEmpty());
}

void TestStudyActivities::whoLeadsCloses()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud), ben(3, m_cloud, {"--leader"});
    Activity teacher(clara), student(mia);
    // Tries to close the window and waits for a dialog with exactly this reason. It presses OK
    // only if that has come, and the result is true only if the window is still open afterwards as
    // well.
    const auto isRefused = [](TestMember &member, const char *reason) {
        member.tell("close", {{"window", Window}});
        const auto hasReason = [&] {
            return member.ask("dialog").toObject().value("texts").toArray().contains(QLatin1String(reason));
        };
        const bool isTold = waitUntil(hasReason);
        if (isTold)
            member.tell("press", {{"button", "OK"}});
        return isTold && !member.window(Window).isEmpty();
    };
    // Both may operate windows, so it isn't for want of that right that Mia is refused. Ben also
    // leads, and closes the window in the end.
    for (const TestMember *member : {&mia, &ben})
        clara.ask("authorize", {{"user", double(member->userId())}});
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview) && student.watches(Overview));
    const char onlyTeachers[] = "Only the teachers and whoever opened this window can close it.";
    QVERIFY(isRefused(mia, onlyTeachers));

    teacher.script(QStringLiteral("letExplain('%1')").arg(mia.userId()));
    WAIT_FOR(student.worksIn(Explaining) && teacher.watches(Explaining));
    mia.ask("leave");
    mia.ask("join"); // the class names him as the opener
    WAIT_FOR(student.worksIn(Explaining));
    // Having left and come back while he explains, he is named as the opener, but that alone must
    // not allow him to close the window.
    QVERIFY(isRefused(mia, onlyTeachers));
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Explaining));

    teacher.press("Back to the course");
    WAIT_FOR(student.watches(Overview));
    teacher.press("Start", "Areas");
    WAIT_FOR(student.worksIn(Testing));
    // While a test is running not even the teacher can close the window. Once it has ended, the
    // leader can, and it closes for all.
    QVERIFY(isRefused(clara, "Please end the test before you close this window."));
    teacher.press("End");
    WAIT_FOR(student.worksIn(Ended) && Activity(ben).worksIn(Ended));
    ben.ask("close", {{"window", Window}});
    WAIT_FOR(!teacher.isOpen() && !student.isOpen());
}

void TestStudyActivities::examHasOneWindow()
{
    TestMember clara(0, m_cloud, {"--electronic"}), mia(2, m_cloud);
    Activity teacher(clara, "Exam"), student(mia, "Exam");
    clara.ask("openExam");
    WAIT_FOR(teacher.worksIn(Overview) && student.watches(Overview));
    teacher.press("Start", "Proofs");
    WAIT_FOR(student.worksIn(Testing));
    teacher.press("End");
    WAIT_FOR(student.worksIn(Ended));
    teacher.press("Discuss");
    WAIT_FOR(student.watches(Explaining));
    // The course opens further windows, but the exam must go through all its steps in this single
    // one.
    QCOMPARE(mia.ask("windows").toArray().size(), 1);
    teacher.ask("click", {{"widget", "scalingRatioBtn1"}});
    QTRY_COMPARE(clara.ask("audit").toArray(), QJsonArray());
    clara.takePicture("electronic");

    const QString letExplain = "letExplain('%1')";
    // The id 0 belongs to no member and leaves the teacher in charge, so the call after it must
    // still work.
    teacher.script(letExplain.arg(0)); // nobody: he goes on himself
    teacher.script(letExplain.arg(mia.userId()));
    WAIT_FOR(student.worksIn(Explaining) && teacher.watches(Explaining));
    student.script("document.getElementById('link').click()"); // he may open nothing for the class
    WAIT_FOR(!mia.window("browser_local").isEmpty());
    const QString openPictures = "myExam.openExamImages(JSON.stringify({examId: 1, questionId: 1, index: 0,"
                                 " examStage: %1, list: ['homework/page1.png']}), true, 'exam')";
    for (const int stage : {1, 2}) // only those of the first are the class's business
        student.script(openPictures.arg(stage));
    const QString own = "StudyActivityExamImage-PC";
    WAIT_FOR(!mia.window(own).isEmpty());
    // He asked for the pictures of both stages. Those for the class he may not open, so just the
    // window of his own has appeared.
    QVERIFY(mia.window("StudyActivityExamImage").isEmpty());
    QTRY_VERIFY(mia.ask("read", {{"window", own}, {"widget", "penBtn"}, {"property", "checked"}}).toBool());
    mia.ask("close", {{"window", own}});
    WAIT_FOR(mia.window(own).isEmpty());
    clara.ask("openExam");
    WAIT_FOR(teacher.worksIn(Explaining) && student.watches(Explaining));

    // A page that doesn't answer is loaded anew.
    teacher.script("window.isOld = true; delete window.kvoClientAPI");
    teacher.ask("click", {{"widget", "reloadBtn1"}});
    WAIT_FOR(teacher.script("!window.isOld").toBool() && teacher.worksIn(Explaining));
    clara.ask("close", {{"window", "Exam"}});
    WAIT_FOR(mia.ask("windows").toArray().isEmpty());
}

// The windows are those of the member programs, so the test itself needs no graphical application.
QTEST_GUILESS_MAIN(TestStudyActivities)
#include "tst_studyactivities.moc"
