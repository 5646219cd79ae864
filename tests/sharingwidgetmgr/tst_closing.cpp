/*
 * Drives a teacher and a student in one class: they open windows, work in them and close them, and
 * the tests check who is asked, who is refused and what stays open. A case is plain data, one
 * command that opens something and an array of steps, and run() carries out both. open() does so
 * and leaves the window's id in m_window, which the later commands and checks share. The tests up
 * to practiceOfWhoHasLeft() use the same class one after the other; those declared after cleanup()
 * call meet() first to get a new one.
 */
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

#include <csignal>
#include <memory>

// What members are asked before a window closes for the class: each kind of window, whoever closes it and
// however.

namespace {

// Questions, by what they have in common.
const QString Drawn = "What is written on";
// These are fragments: a question counts as asked when the text of the dialog contains one of
// them.
const QString Entered = "Anything entered in";
const QString Done = "isn't kept when it closes";
const QString Text = "Save this text";
const QString Game = "Save the game";
const QString Picture = "save what you or others have changed";
const QString Practice = "The students' pages close";
// A text that a row lists under "opener" needs its button here. For a missing key the lookup gives
// an empty string, and no button would be named to press.
const QMap<QString, QString> Closes{{Drawn, "Yes"}, {Entered, "Yes"}, {Done, "Yes"}, {Text, "Don't save"},
    {Game, "No"}, {Picture, "Don't save"}, {Practice, "Yes"}}; // by which button

// Not a text on the screen but a mark in the column "other": the student's closing has no effect,
// with or without a dialog that says so.
const QString Refused = "refused";
const QString Typed = "What you have entered in"; // when he leaves

// Packs a command and its arguments into one object, so that a column of test data can hold it.
// run() takes "do" out again and passes on the rest.
QJsonObject command(const char *name, QJsonObject arguments = {})
{
    arguments.insert("do", name);
    return arguments;
}

// Without "erases" run() waits until the student's window has ink, with it until the ink is gone.
const QJsonObject Draw = command("scribble", {{"times", 3}, {"dots", true}});
const QJsonObject RubOut = command("scribble", {{"times", 3}, {"dots", true}, {"erases", true}});

// Waits until the page says so.
QJsonObject page(const char *script)
{
    // run() repeats the script until it gives something true. A script that changes the page must
    // therefore be true as soon as it has worked, or it would change the page again.
    return command("pageScript", {{"script", script}});
}

// The first press starts the practice and the second ends it. Other rows pick single steps by
// index, so the order matters: [0] waits for the page, [1] is one press.
const QJsonArray Practise{page("document.readyState === 'complete'"),
    command("pushButton", {{"widget", "practiceBtn"}}), command("pushButton", {{"widget", "practiceBtn"}})};
// The last step looks at the student's page, not the teacher's: the exercise counts as begun only
// when the field for the answer has reached him.
const QJsonArray Exercise{page("!!document.querySelector('button:not([hidden])')"),
    command("clickInPage", {{"element", "button:not([hidden])"}}),
    command("studentsPage", {{"script", "!!document.getElementById('answer')"}})};

QJsonArray type(const char *element, const char *text)
{
    return {command("clickInPage", {{"element", element}}),
        command("typeInPage", {{"text", text}, {"key", "Return"}})};
}

// Waits for the field as well as for the page, because some rows first add a field with this id
// themselves.
const QJsonArray Answer{page("document.readyState === 'complete' && !!document.getElementById('answer')"),
    command("clickInPage", {{"element", "#answer"}}),
    command("typeInPage", {{"text", "Pacific"}, {"key", "Return"}})};
// An assignment yields the assigned text, which "!!" turns into true, so the paragraph is replaced
// just once. The last step makes sure that the click has hit the box.
const QJsonArray Tick{page("document.readyState === 'complete'"), // else the box may still move
    page("!!(document.querySelector('p').innerHTML = '<input type=checkbox id=box>')"),
    command("clickInPage", {{"element", "#box"}}), page("document.getElementById('box').checked")};
// The click on the heading is real input in the page; only then does the script move the focus to
// the list. A list shows its first entry, "north", so typing "s" has to change it to "south".
// focus() returns nothing, hence the "!".
const QJsonArray Choose{page("!!document.querySelector('p')"),
    page("!!(document.querySelector('p').innerHTML = '<select id=list><option>north<option>south</select>')"),
    command("clickInPage", {{"element", "h1"}}), page("!document.getElementById('list').focus()"),
    command("typeInPage", {{"text", "s"}}), page("document.getElementById('list').value === 'south'")};

// insertAdjacentHTML() returns nothing, so "!" makes the step true at once and one field is added,
// not several. The fixed position and the high z-index keep it above the page's own content, where
// a click reaches it.
const QJsonObject AddField = page("!document.body.insertAdjacentHTML('afterbegin',"
                                  "'<input id=answer style=\"position: fixed; z-index: 99\">')");
// The frame takes the id "answer" and gets a "value" that reads the field inside it. So the steps
// of Answer and the later check for "Pacific" work on it unchanged, as if it were a plain field.
const QJsonObject AddFrame = page("!document.body.insertAdjacentHTML('afterbegin',"
                                  "'<iframe id=answer style=\"position: fixed; z-index: 99\""
                                  " srcdoc=\"<input style=position:fixed;top:0;left:0>\">')"
                                  " && !!Object.defineProperty(document.getElementById('answer'), 'value',"
                                  " {get() { return this.contentDocument.querySelector('input').value; }})");

// Gives all texts of the open dialog in one string. Without a dialog there are no texts, so an
// empty result means that the member isn't being asked.
QString question(TestMember &member)
{
    const QJsonValue box = member.ask("dialog");
    QStringList texts;
    for (const QJsonValue &text : box["texts"].toArray())
        texts.append(text.toString());
    return texts.join(' ');
}

} // namespace

// Qt Test runs the private slots in the order of their declaration, apart from initTestCase(),
// cleanup() and cleanupTestCase(), which it knows by name. The order counts:
// practiceOfWhoHasLeft() ends with the teacher out of the shared class, so whatever follows it has
// to meet anew.
class ClosingTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void asksBeforeWorkIsLost_data();
    void asksBeforeWorkIsLost();
    void asksWhoLeaves_data();
    void asksWhoLeaves();
    void leavesOthersTheirPages();
    void noStudentTakesWorkAway_data();
    void noStudentTakesWorkAway();
    void opensWhatOthersMakeRoomFor();
    void practiceOfWhoHasLeft();
    // Runs after each row of each test, wherever it stands in this list.
    void cleanup();
    void whoTeachesLeadsOn();
    void workStaysInFront();
    void whoWatchesGetsBackToWork();
    void allComeBackFromWork_data();
    void allComeBackFromWork();
    void cleanupTestCase();

private:
    void meet(); // in the class of this test function
    void run(QJsonObject what); // by the teacher
    void open(const QJsonObject &how, const QJsonArray &work);
    static bool answer(TestMember &member, const QString &text, const QString &button);
    bool answerWithoutALine(TestMember &member, const QString &text);
    QString outcomeOf(const char *press, const QString &expected); // the student's
    // Closing may bring up a question, so this only sends the request. Callers look for the
    // outcome themselves.
    void close(TestMember &member) { member.tell("closePage", {{"window", m_window}}); }
    bool isOpen(TestMember &member) { return !member.window(m_window).isEmpty(); }
    bool isOpen() { return isOpen(*m_teacher) && isOpen(*m_student); }
    // Not the opposite of isOpen(): while a change has reached only one of the two, both are
    // false. So a test has to wait for the one it means.
    bool isClosed() { return !isOpen(*m_teacher) && !isOpen(*m_student); }

    CloudServer m_cloud;
    // Kept to find the relay of this class when answerWithoutALine() halts it.
    QString m_room;
    std::unique_ptr<TestMember> m_teacher, m_student;
    // run() adds this id to each command unless it's empty, and open() sets it anew. Tests that
    // open something by other means set it by hand.
    QString m_window;
};

void ClosingTest::initTestCase()
{
    // The server has to know what to deliver before meet() starts members that use it.
    m_cloud.setHandler(CoursewareFolder::sample());
    meet();
}

// Each new member is made before the one that it replaces is destroyed, as the assignment comes
// last.
void ClosingTest::meet()
{
    m_room = TestMember::room();
    m_teacher = std::make_unique<TestMember>(0, m_cloud);
    m_student = std::make_unique<TestMember>(1, m_cloud);
    m_teacher->ask("authorize", {{"user", qint64(m_student->userId())}});
    // The right to operate windows has to arrive at the student. Before that his presses would be
    // judged as those of someone who only watches.
    QTRY_VERIFY(m_student->state("authority").toBool());
}

void ClosingTest::cleanupTestCase()
{
    m_student.reset();
    m_teacher.reset();
}

// A failed check in here ends only this function. open() would still go on to the next step, which
// is why the loop below also looks at currentTestFailed().
void ClosingTest::run(QJsonObject what)
{
    const QByteArray name = what.take("do").toString().toLatin1();
    // While open() runs the opening command m_window is empty, and no window is named.
    if (!m_window.isEmpty())
        what.insert("window", m_window);
    // Waits until the student's side knows that there is something to lose; the teacher's may know
    // earlier.
    if (name == "losesWork") {
        QTRY_VERIFY(m_student->ask("losesWork", what).toBool());
        return;
    }
    // Both are the same request to a member. The name only chooses whose page runs the script.
    if (name == "pageScript" || name == "studentsPage") {
        TestMember &member = name == "pageScript" ? *m_teacher : *m_student;
        QTRY_VERIFY(member.ask("pageScript", what).toBool());
        return;
    }
    // For Draw, ink has to be there: true != false. For RubOut it has to be gone: false != true.
    // An absent "erases" counts as false.
    const auto isDrawn = [&] {
        return m_student->ask("hasInk", {{"window", m_window}}).toBool() != what["erases"].toBool();
    };
    // Any command but "scribble" is sent once and done. A drawing is repeated each second until
    // the student has it or the time is up.
    for (const QDeadlineTimer deadline(Patience); !deadline.hasExpired() && !QTest::currentTestFailed();) {
        m_teacher->ask(name, what);
        if (name != "scribble" || waitUntil(isDrawn, 1000))
            return;
    } // content that opens just now may clear its board
    QFAIL("nothing can be drawn");
}

// Opens a window and does some work in it. The id comes from the student's side, so by then the
// window has reached both. It takes his first window, so no other may be open in the class.
void ClosingTest::open(const QJsonObject &how, const QJsonArray &work)
{
    // Otherwise run() would pass the id of the window before to the command that opens this one.
    m_window.clear();
    run(how);
    QTRY_VERIFY(!FirstWindow(*m_student).id().isEmpty());
    m_window = FirstWindow(*m_student).id();
    // Steps such as clicks and scripts need content that has finished loading.
    QTRY_VERIFY(!m_teacher->ask("isBusy", {{"window", m_window}}).toBool());
    for (const QJsonValue &step : work)
        run(step.toObject());
}

// False: the member isn't asked.
bool ClosingTest::answer(TestMember &member, const QString &text, const QString &button)
{
    const bool isAsked = waitUntil([&] { return question(member).contains(text); });
    if (isAsked)
        member.ask("press", {{"button", button}});
    return isAsked;
}

// The others may go on meanwhile, so the question comes once more. Only a text is known to be the same.
bool ClosingTest::answerWithoutALine(TestMember &member, const QString &text)
{
    // Answers while the class can't be reached, then again when it can. Only once the question
    // shows is the relay halted, so the loss of the line falls between asking and answering.
    if (!waitUntil([&] { return question(member).contains(text); }))
        return false;
    // SIGSTOP halts the process without ending it, and SIGCONT lets it go on where it was. So the
    // line comes back as the same class, with its windows.
    const pid_t relay = relayOf(m_room);
    ::kill(relay, SIGSTOP);
    member.ask("cut", {{"wait", false}});
    const auto isLost = [&] { return member.state("coursewareCount").toInt() == 0; };
    // The result is kept rather than returned here, as the relay has to be woken whatever
    // happened; a halted one would hold up all later tests.
    const bool isAnswered = waitUntil(isLost) && answer(member, text, Closes[text]);
    ::kill(relay, SIGCONT);
    // Both answers use the button that closes. For Text one is enough, since that question isn't
    // put again.
    return isAnswered && (text == Text || answer(member, text, Closes[text]));
}

// A row with "instead" needs at least one text in "opener", because the test answers the last of
// them when the other page is opened. An empty "other" means that the student closes the window
// unasked.
void ClosingTest::asksBeforeWorkIsLost_data()
{
    QTest::addColumn<QJsonObject>("how");
    QTest::addColumn<QJsonArray>("work");
    QTest::addColumn<QStringList>("opener"); // what its opener is asked, one after the other
    QTest::addColumn<QString>("other"); // what another member is, who may operate windows
    QTest::addColumn<QJsonObject>("instead"); // opens something in its place

    const auto add = [](const char *name, const QJsonObject &how, const QJsonArray &work,
                         const QStringList &opener, const QString &other, const QJsonObject &instead = {}) {
        QTest::newRow(name) << how << work << opener << other << instead;
    };
    const auto file = [](const char *name) { return command("open", {{"file", name}}); };
    const auto lms = [](const char *name, const char *path) {
        const QString url = QStringLiteral("/client/lmsbleach/tasks/") + path;
        return command(name, {{"url", url}, {"link", url}, {"type", "question"}, {"title", "Angles"}});
    };
    // The pages come from the test's own server, so nothing outside is needed.
    const auto web = [this](const char *path, bool isPractice = false) {
        return command("openPage", {{"url", m_cloud.address() + path}, {"practice", isPractice}});
    };
    const QJsonObject link = file("Plate tectonics.edlink");
    const QString picture = "homework/page1.png";
    const QJsonArray pictures{
        QJsonObject{{"fileId", picture}, {"fileId_source", picture}, {"fileName", "page.png"}}};

    add("document", file("The water cycle.pdf"), {Draw}, {Drawn}, Drawn);
    add("document, untouched", file("The water cycle.pdf"), {}, {}, "");
    add("slides", file("Volcanoes.pptx"), {Draw}, {Drawn}, Drawn);
    // The pages count from 0 in the script, so page 2 is position 1. The ink is gone from a slide
    // that no longer shows, and nobody may be asked about it.
    add("slides, rubbed out on another one", file("Volcanoes.pptx"),
        {Draw, RubOut, command("tellPage", {{"page", 2}}), page("slidePlayer.position()[0] === 1")}, {}, "");
    add("sound", file("Beeps.mp3"), {}, {}, "");
    add("sheet", file("School fair.xlsx"), type("[data-name=B3]", "7"), {Done}, Done);
    add("code", file("Prime numbers.py"), type(".CodeMirror", "x"), {Text}, Refused);
    add("online document", file("Field trip.edoc"), {}, {}, Refused);
    add("web page", web("/web/rocks.html"), {Draw}, {Drawn}, Drawn, link);
    add("web page, filled in", web("/web/"), Answer, {Entered}, Entered, web("/web/rocks.html"));
    // The teacher's side knows that a tick isn't worth a question and asks nothing. The student's
    // side only knows that somebody used the page, and asks.
    add("web page, with a box to tick", web("/web/"), Tick, {}, Entered); // who doesn't show it can't know
    add("web page, for a practice", web("/web/rocks.html"), {Draw}, {Drawn}, Drawn, web("/web/", true));
    // Two questions in this order: the game first, then what is drawn on it. Opening the link
    // instead brings up only the second.
    add("game", file("Light the squares.egame"),
        {page("!!document.querySelector('#board button')"),
            command("clickInPage", {{"element", "#board button"}}), Draw},
        {Game, Drawn}, Drawn, link);
    add("practice", web("/web/", true), Practise, {Practice}, Refused, link);
    add("homework", lms("openHomework", "homework.html"), {Draw}, {Drawn}, Refused,
        lms("openHomework", "question.html"));
    add("question", lms("openResource", "question.html"), {}, {}, Refused);
    add("question, with a box to tick", lms("openResource", "question.html"), Tick, {Entered}, Refused);
    add("question, with a list to choose from", lms("openResource", "question.html"), Choose, {Entered},
        Refused);
    add("homework picture", command("editHomework", {{"list", pictures}, {"byClient", true}}), {Draw},
        {Picture}, ""); // the teacher's program saves it first
}

// Goes through one window's ends in turn: the student closes it, the teacher declines to replace
// it, she closes it with the line cut, and at last she does replace it. Where a step has really
// closed it, open() builds the same case again.
void ClosingTest::asksBeforeWorkIsLost()
{
    QFETCH(const QJsonObject, how);
    QFETCH(const QJsonArray, work);
    QFETCH(const QStringList, opener);
    QFETCH(const QString, other);
    QFETCH(const QJsonObject, instead);
    open(how, work);

    // He is asked by what his own side knows, so the work has to have arrived there. If he closed
    // sooner, the window could go without a question.
    if (other == Drawn || other == Entered || other == Done)
        QTRY_VERIFY(m_student->ask("losesWork", {{"window", m_window}}).toBool());
    close(*m_student);
    if (other.isEmpty()) {
        QTRY_VERIFY(isClosed());
        open(how, work);
    } else if (other == Refused) {
        // That nothing happens can't be waited for, so a wrong closing gets this time to show.
        QTest::qWait(300);
        if (!question(*m_student).isEmpty()) // it says why
            m_student->ask("press", {{"button", "OK"}});
    } else {
        QTRY_VERIFY(question(*m_student).contains(other));
        m_student->ask("press", {{"button", "No"}});
    }
    QVERIFY(isOpen());

    // Doesn't use run(), which would add the id of the open window and wait for the command's
    // answer while the question is still to be put.
    const auto openInstead = [&] {
        QJsonObject arguments = instead;
        const QByteArray name = arguments.take("do").toString().toLatin1();
        m_teacher->tell(name, arguments);
    };
    if (!instead.isEmpty()) {
        openInstead();
        QVERIFY(answer(*m_teacher, opener.last(), "No")); // what else there is, is kept
        QTest::qWait(300);
        QVERIFY(isOpen());
    }

    close(*m_teacher);
    // The second press must not bring a second question; that none is left is checked once the
    // window has closed.
    close(*m_teacher); // a double press
    // Answers all but the last, which is left for the moment without a line. With one text this
    // does nothing; for the game it presses "No" to saving and leaves the drawing.
    for (const QString &text : opener) {
        if (text != opener.last())
            QVERIFY(answer(*m_teacher, text, Closes[text]));
    }
    if (!opener.isEmpty())
        QVERIFY(answerWithoutALine(*m_teacher, opener.last()));
    QTRY_VERIFY(isClosed());
    QVERIFY(question(*m_teacher).isEmpty());

    if (instead.isEmpty())
        return;
    open(how, work);
    // The new page may come under the same id, so the id can't tell whether it is there. The mark
    // goes with the old one.
    m_student->ask("mark", {{"window", m_window}});
    openInstead();
    QVERIFY(answerWithoutALine(*m_teacher, opener.last()));
    QTRY_VERIFY(!m_student->ask("isMarked", {{"window", m_window}}).toBool());
    QTRY_VERIFY(!FirstWindow(*m_student).id().isEmpty());
    // One window, not two: the new page has taken the place of the old one rather than opened
    // beside it.
    QCOMPARE(m_teacher->ask("windows").toArray().size(), 1);
    m_window = FirstWindow(*m_student).id();
    // Nothing has been done in the new page, so it has to close without a question.
    close(*m_teacher);
    QTRY_VERIFY(isClosed());
}

// A teacher whom only students outlast: about what she has typed, and what the class has together. The
// students' pages go on.
void ClosingTest::asksWhoLeaves_data()
{
    QTest::addColumn<QJsonObject>("how");
    QTest::addColumn<QJsonArray>("work");
    QTest::addColumn<QString>("expected"); // empty: she has left

    const auto file = [](const char *name) { return command("open", {{"file", name}}); };
    const auto web = [this](bool isPractice) {
        return command("openPage", {{"url", m_cloud.address() + "/web/"}, {"practice", isPractice}});
    };
    const QJsonObject isLoaded = page("document.readyState === 'complete'");
    // The courseware has no field with the id that Answer looks for, so one is added before the
    // same steps run.
    QJsonArray answerInField{isLoaded, AddField};
    QJsonArray answerInFrame{isLoaded, AddFrame, page("document.getElementById('answer').value === ''")};
    for (const QJsonValue &step : Answer) {
        answerInField.append(step);
        answerInFrame.append(step);
    }
    // After typing, waits for the student to know of it, as the question depends on what the class
    // has together.
    QJsonArray counts = type("[data-name=B3]", "7");
    counts.append(command("losesWork")); // all know by then

    QTest::newRow("web page") << web(false) << Answer << Typed;
    QTest::newRow("practice") << web(true) << Answer << Typed;
    // A tick isn't text: it has to stay out of "ownEntries", and she leaves unasked.
    QTest::newRow("practice, with a box to tick") << web(true) << Tick << "";
    QTest::newRow("practice, with students' pages") << web(true) << Practise << "";
    QTest::newRow("page for each") << file("The planets.edu") << answerInField << Typed;
    QTest::newRow("page for each, with a frame") << file("The planets.edu") << answerInFrame << Typed;
    QTest::newRow("page for each, untouched") << file("The planets.edu") << QJsonArray() << "";
    // This question differs from Typed, so the test also expects that the sheet adds nothing to
    // her own entries.
    QTest::newRow("sheet") << file("School fair.xlsx") << counts << "can only be kept";
    QTest::newRow("online document") << file("Field trip.edoc") << QJsonArray() << "";
}

void ClosingTest::asksWhoLeaves()
{
    QFETCH(const QJsonObject, how);
    QFETCH(const QJsonArray, work);
    QFETCH(const QString, expected);
    open(how, work);

    // Only rows that expect Typed may have own entries. Waiting for this first keeps her from
    // leaving before her typing is noticed.
    QTRY_COMPARE(!m_teacher->ask("ownEntries").toArray().isEmpty(), expected == Typed);
    m_teacher->tell("click", {{"widget", "leaveButton"}});
    // Either she is asked or she is out. Which of them it was is kept in "asked" and judged
    // further down.
    QTRY_VERIFY(!question(*m_teacher).isEmpty() || !m_teacher->state("inClass").toBool());
    const QString asked = question(*m_teacher);
    if (asked.isEmpty())
        m_teacher->ask("join");
    else
        m_teacher->ask("press", {{"button", "No"}});
    // Declining has kept her in the class, or joining has brought her back. In both cases the
    // window must still be there for both.
    QTRY_VERIFY(isOpen());
    // Checked only now that she is in the class again, so that a failure doesn't leave the next
    // row without a teacher.
    QVERIFY2(expected.isEmpty() ? asked.isEmpty() : asked.contains(expected), qPrintable(asked));
    if (expected == Typed)
        run(page("document.getElementById('answer').value === 'Pacific'"));
    // Closes without a question, even with something typed.
    m_teacher->ask("closeAtOnce", {{"window", m_window}});
    QTRY_VERIFY(isClosed());
}

// What a student has typed in the page that he shows stays with him.
void ClosingTest::leavesOthersTheirPages()
{
    // The student opens this page himself, so open(), which works through the teacher, can't find
    // the id.
    m_window = "browser";
    // One set of arguments for several commands; each takes what it needs, the element to click or
    // the text to type.
    const QJsonObject field{{"window", m_window}, {"element", "#answer"}, {"text", "Pacific"},
        {"script", "document.readyState === 'complete'"}};
    m_student->ask("openPage", {{"url", m_cloud.address() + "/web/"}});
    QTRY_VERIFY(isOpen() && m_student->ask("pageScript", field).toBool());
    m_student->ask("clickInPage", field);
    m_student->ask("typeInPage", field);
    QTRY_VERIFY(!m_student->ask("ownEntries").toArray().isEmpty());
    m_teacher->tell("click", {{"widget", "leaveButton"}});
    // She gets out without an answer from anyone: the entry is the student's, and his page stays
    // open.
    QTRY_VERIFY(!m_teacher->state("inClass").toBool());
    m_teacher->ask("join");
    QTRY_VERIFY(isOpen());
    m_teacher->ask("closeAtOnce", field);
    QTRY_VERIFY(isClosed());
}

// A window that a failed test has left open would be the next one's.
void ClosingTest::cleanup()
{
    if (!QTest::currentTestFailed())
        return;
    for (TestMember *member : {m_teacher.get(), m_student.get()}) {
        // One question may follow another, so this goes on until none is left. The last button is
        // the one that declines.
        while (!member->ask("dialog").isNull())
            member->ask("press", {{"button", member->ask("dialog")["buttons"].toArray().last()}});
    }
    for (const QJsonValue &window : m_student->ask("windows").toArray())
        m_teacher->ask("closeAtOnce", {{"window", window["id"]}});
}

// The window goes, the student is asked, or it stays.
QString ClosingTest::outcomeOf(const char *press, const QString &expected)
{
    m_student->tell(press, {{"window", m_window}});
    QString outcome = "stays";
    // "expected" doesn't decide the result, only how long to wait: "stays" is the lack of any
    // change, so 700 ms have to do, while the others get the full time.
    waitUntil(
        [&] {
            const QJsonArray buttons = m_student->ask("dialog")["buttons"].toArray();
            const QJsonObject window = m_student->window(m_window);
            if (!buttons.isEmpty()) {
                // A dialog with "OK" only explains a refusal, so the window stays. Any other one
                // leaves him the choice.
                outcome = buttons.contains("OK") ? "stays" : "asks";
                // Declines, so the window is still open for the caller after "asks".
                m_student->ask("press", {{"button", buttons.last()}});
            } else if (window.isEmpty() || window["minimized"].toBool()) {
                outcome = "goes";
            }
            return outcome == "goes" || !buttons.isEmpty();
        },
        expected == "stays" ? 700 : Patience);
    return outcome;
}

// By one press: what the teacher shows, or what all work in. The student may operate windows.
void ClosingTest::noStudentTakesWorkAway_data()
{
    QTest::addColumn<QJsonObject>("how");
    QTest::addColumn<QJsonArray>("work");
    QTest::addColumn<QString>("minimised");
    QTest::addColumn<QString>("closed");
    QTest::addColumn<QString>("replaced"); // by a link. Empty: nothing takes its place
    QTest::addColumn<QString>("leftBehind"); // closed, once the teacher has left the class

    // Qt Test stores a literal as a QString, which is what these columns are.
    const auto add
        = [](const char *name, const QJsonObject &how, const QJsonArray &work, const char *minimised,
              const char *closed, const char *replaced, const char *leftBehind) {
              QTest::newRow(name) << how << work << minimised << closed << replaced << leftBehind;
          };
    const auto file = [](const char *name) { return command("open", {{"file", name}}); };
    // An empty path gives an empty address, which opens the start page.
    const auto web = [this](const char *path, bool isPractice = false) {
        return command(
            "openPage", {{"url", *path ? m_cloud.address() + path : ""}, {"practice", isPractice}});
    };
    const QJsonObject homework = command("openHomework", {{"url", "/client/lmsbleach/tasks/homework.html"}});

    add("document", file("The water cycle.pdf"), {}, "goes", "goes", "", "goes");
    add("sound", file("Beeps.mp3"), {}, "goes", "goes", "", "goes");
    QJsonArray counts = type("[data-name=B3]", "7");
    counts.append(command("losesWork")); // as the student knows by then
    add("sheet", file("School fair.xlsx"), counts, "goes", "asks", "", "asks");
    // Closing depends on the teacher: with her in the class the code stays, after she has left the
    // same press closes it.
    add("code", file("Prime numbers.py"), {}, "goes", "stays", "", "goes");
    add("online document", file("Field trip.edoc"), {}, "goes", "stays", "", "goes");
    add("remote desktop", command("openRemoteDesktop", {{"port", 1}}), {}, "goes", "stays", "", "goes");
    add("web page", web("/web/rocks.html"), {}, "goes", "asks", "asks", "goes");
    add("web page, filled in", web("/web/"), Answer, "goes", "asks", "asks", "goes");
    const QJsonArray home{Practise[0], command("pushButton", {{"widget", "homeBtn"}})};
    add("start page", web(""), home, "goes", "goes", "goes", "goes");
    add("game", file("Light the squares.egame"), {}, "goes", "goes", "goes", "goes");
    add("page for each", file("The planets.edu"), {}, "stays", "stays", "", "goes");
    // Only the first press, so the practice is still running. While she is there, nothing the
    // student does can end it; after she has left he is asked.
    add("practice", web("/web/", true), {Practise[0], Practise[1]}, "stays", "stays", "stays", "asks");
    add("course", command("openActivity"), {}, "goes", "stays", "", "goes");
    add("exercise", command("openActivity"), Exercise, "stays", "stays", "", "asks");
    add("homework", homework, {}, "goes", "stays", "", "goes");
}

void ClosingTest::noStudentTakesWorkAway()
{
    QFETCH(const QJsonObject, how);
    QFETCH(const QJsonArray, work);
    QFETCH(const QString, minimised);
    QFETCH(const QString, closed);
    QFETCH(const QString, replaced);
    QFETCH(const QString, leftBehind);
    open(how, work);

    // The windows that each student must keep are just those that can't be minimised. Waiting for
    // this lets the state arrive before the first press.
    QTRY_COMPARE(m_student->ask("isKeptForEach", {{"window", m_window}}).toBool(), minimised == "stays");
    QCOMPARE(outcomeOf("minimise", minimised), minimised);
    m_student->ask("restore", {{"window", m_window}});
    QTRY_VERIFY(!m_teacher->window(m_window)["minimized"].toBool());

    if (!replaced.isEmpty()) {
        m_student->ask("mark", {{"window", m_window}});
        m_student->tell("open", {{"file", "Plate tectonics.edlink"}});
        const auto isAsked = [&] { return !question(*m_student).isEmpty(); };
        // Also true when he is asked, so that the wait ends early. That is why the comparison
        // below looks at isAsked() first.
        const auto isGone = [&] {
            return isAsked() || !m_student->ask("isMarked", {{"window", m_window}}).toBool();
        };
        waitUntil(isGone, replaced == "stays" ? 1000 : Patience);
        QCOMPARE(isAsked() ? "asks" : isGone() ? "goes" : "stays", replaced);
        if (isAsked())
            m_student->ask("press", {{"button", "No"}});
        // The question is answered by now, so this is true only if the mark has gone with the old
        // page. Then the new one is closed and the case set up again.
        if (isGone()) {
            QTRY_VERIFY(!FirstWindow(*m_student).id().isEmpty());
            m_window = FirstWindow(*m_student).id();
            close(*m_student);
            QTRY_VERIFY(isClosed());
            open(how, work);
        }
    }

    QCOMPARE(outcomeOf("closePage", closed), closed);
    if (closed == "goes") {
        QTRY_VERIFY(isClosed());
        open(how, work);
    }
    QVERIFY(isOpen());
    // She leaves without closing anything, and the student is the only member when he presses
    // again.
    m_teacher->ask("leave");
    QTRY_COMPARE(m_student->state("members").toArray().size(), 1);
    QCOMPARE(outcomeOf("closePage", leftBehind), leftBehind);

    m_teacher->ask("join");
    QTRY_COMPARE(m_student->state("members").toArray().size(), 2);
    // If the window outlasted his press, she gets it back on joining, and it is closed for the
    // next row.
    if (isOpen(*m_student)) {
        QTRY_VERIFY(isOpen());
        m_teacher->ask("closeAtOnce", {{"window", m_window}});
    }
    QTRY_VERIFY(isClosed());
}

// Who opens another page is asked about the one that is open, and somebody else closes that meanwhile.
void ClosingTest::opensWhatOthersMakeRoomFor()
{
    open(command("open", {{"file", "Plate tectonics.edlink"}}), {Draw});
    m_teacher->tell("openPage", {{"url", m_cloud.address() + "/web/"}, {"practice", true}});
    QTRY_VERIFY(question(*m_teacher).contains(Drawn));
    QVERIFY(question(*m_teacher).contains("takes the place of “Browser”"));
    m_teacher->takePicture("closing for another");
    close(*m_student);
    QTRY_VERIFY(question(*m_student).contains(Drawn));
    m_student->ask("press", {{"button", "Yes"}});
    // The student has closed the page about which she is still being asked. Her own opening then
    // goes ahead without an answer, and her question disappears.
    QTRY_VERIFY(isClosed());
    QTRY_VERIFY(!m_student->window("MultBrowser").isEmpty());
    QVERIFY(question(*m_teacher).isEmpty());
}

// A student stands in for its teacher, and opens another page to practise on.
void ClosingTest::practiceOfWhoHasLeft()
{
    const auto address = [this](const char *path) {
        return QJsonObject{{"url", m_cloud.address() + path}, {"practice", true}};
    };
    open(command("openPage", address("/web/")), Practise);
    m_student->ask("mark", {{"window", m_window}});
    m_teacher->ask("leave");
    m_student->tell("openPage", address("/web/rocks.html"));
    QVERIFY(answerWithoutALine(*m_student, Practice));
    // The id is the same as before, but the mark is gone: another page has taken the place.
    QTRY_VERIFY(isOpen(*m_student) && !m_student->ask("isMarked", {{"window", m_window}}).toBool());
    QCOMPARE(m_student->ask("windows").toArray().size(), 1);
}

// Also while her line is broken: she may be back soon.
void ClosingTest::whoTeachesLeadsOn()
{
    meet();
    open(command("open", {{"file", "The planets.edu"}}), {});
    // Ends her program without leaving the class. After a proper "leave" the student may close
    // this very courseware; here both presses have to fail.
    m_teacher->kill();
    QTRY_COMPARE(m_student->state("members").toArray().size(), 1);
    for (const char *press : {"minimise", "closePage"})
        QCOMPARE(outcomeOf(press, "stays"), "stays");
    m_teacher = std::make_unique<TestMember>(0, m_cloud);
    QTRY_VERIFY(isOpen());
}

// In full screen nobody sees what lies below.
void ClosingTest::workStaysInFront()
{
    meet();
    TestMember noah(2, m_cloud); // who only watches
    open(command("open", {{"file", "The water cycle.pdf"}}), {});
    // open() has to find its window alone, so the second one is opened by hand and the id of the
    // first kept here.
    const QString document = m_window;
    m_window.clear();
    m_teacher->ask("open", {{"file", "The planets.edu"}});
    const auto last = [&] { return noah.ask("windows").toArray().last()["id"].toString(); };
    QTRY_COMPARE(noah.ask("windows").toArray().size(), 2);
    m_window = last();
    const auto sees = [](TestMember &member, const QString &window) {
        return waitUntil([&] { return member.visiblePart(window) > 50; });
    };
    // The one who watches and the teacher have to see the work all the time; the student, who
    // moves about between windows, isn't part of this.
    const auto goOnWorking = [&] { return sees(noah, m_window) && sees(*m_teacher, m_window); };

    m_student->ask("switchFullScreen", {{"window", document}});
    QTRY_VERIFY(noah.state("fullScreen").toBool());
    QVERIFY(sees(*m_student, document));
    QVERIFY(goOnWorking());
    m_student->ask("pressTab", {{"window", m_window}});
    QVERIFY(sees(*m_student, m_window));
    m_student->ask("pressTab", {{"window", document}});
    QVERIFY(sees(*m_student, document));
    m_student->ask("openCasting");
    QTRY_VERIFY(!noah.window("KvoScreenMirror").isEmpty());
    QVERIFY(sees(*m_student, "KvoScreenMirror"));
    // Time for a late change of the order to show, before the work is checked to be in front
    // still.
    QTest::qWait(300);
    QVERIFY(goOnWorking());
    // Once she minimises the work nothing holds the others back, and all three see the same
    // window.
    m_teacher->ask("minimise", {{"window", m_window}});
    for (TestMember *member : {m_teacher.get(), m_student.get(), &noah})
        QVERIFY(sees(*member, "KvoScreenMirror")); // the same, once the work is done
    m_teacher->ask("restore", {{"window", m_window}});
    QVERIFY(goOnWorking());
    m_student->ask("closeAtOnce", {{"window", "KvoScreenMirror"}});
    QTRY_VERIFY(noah.window("KvoScreenMirror").isEmpty());
    QVERIFY(goOnWorking());

    m_teacher->ask("pressTab", {{"window", document}});
    QVERIFY(sees(noah, document));
    noah.ask("pressTab", {{"window", m_window}}); // back to the own work
    QVERIFY(sees(noah, m_window));
    // He alone has gone back to the work; her view must not follow his.
    QVERIFY(sees(*m_teacher, document));
}

// He has no list of windows, and nothing of his page shows.
void ClosingTest::whoWatchesGetsBackToWork()
{
    meet();
    TestMember noah(2, m_cloud);
    open(command("open", {{"file", "The planets.edu"}}), {});
    // Serves both as the window to share and as the one to press. It covers the work for all.
    const QJsonObject large{{"window", "large"}, {"area", QJsonArray{0, 0, 1280, 700}}};
    m_student->ask("share", large);
    QTRY_COMPARE(noah.visiblePart(m_window), 0);
    noah.ask("click", large);
    QTRY_VERIFY(noah.visiblePart(m_window) > 50);
    // His press brings the work to the front for him only.
    QCOMPARE(m_teacher->visiblePart(m_window), 0);
    noah.ask("click", {{"window", "large"}, {"at", QJsonArray{20, 300}}});
    QTRY_COMPARE(noah.visiblePart(m_window), 0);

    // Unless he uses what he presses: a document that each reads alone.
    m_teacher->ask("open", {{"file", "Rivers.pdf"}});
    const auto front = [&] { return noah.ask("windows").toArray().last()["id"].toString(); };
    QTRY_VERIFY(front() != "large");
    // The id is taken once, while the document is in front, and stays the same for the checks
    // below.
    const QJsonObject next{{"window", front()}, {"widget", "btn_nextPage_2"}, {"property", "enabled"}};
    QTRY_VERIFY(m_teacher->ask("read", next).toBool());
    m_teacher->ask("pushButton", {{"window", front()}, {"widget", "syncScrollCheckout_2"}});
    // His button to turn pages works only after the teacher has let each read alone. Then a press
    // on it must turn the page, not bring the work forward.
    QTRY_VERIFY(noah.ask("read", next).toBool());
    noah.ask("click", next);
    QCOMPARE(noah.visiblePart(m_window), 0);
}

void ClosingTest::allComeBackFromWork_data()
{
    QTest::addColumn<QJsonObject>("how");
    QTest::addColumn<QJsonArray>("work");
    QTest::addColumn<QJsonObject>("end");
    QTest::newRow("practice") << command(
        "openPage", {{"url", m_cloud.address() + "/web/"}, {"practice", true}})
                              << QJsonArray{Practise[0], Practise[1]} << Practise[1].toObject();
    // "!" makes the step true when report() returns nothing.
    QTest::newRow("exercise") << command("openActivity") << Exercise << page("!report({status: Ended})");
}

// In full screen a student has opened something there, which only she sees.
void ClosingTest::allComeBackFromWork()
{
    QFETCH(const QJsonObject, how);
    QFETCH(const QJsonArray, work);
    QFETCH(const QJsonObject, end);
    // A row ends in full screen with a document open, so each begins with a class of its own.
    meet();
    open(how, work);
    QTRY_VERIFY(m_student->ask("isKeptForEach", {{"window", m_window}}).toBool());
    m_teacher->ask("fullScreen", {{"on", true}});
    QTRY_VERIFY(m_student->state("fullScreen").toBool());
    m_student->ask("open", {{"file", "The water cycle.pdf"}});
    QTRY_COMPARE(m_teacher->ask("windows").toArray().size(), 2);
    // The student's document covers the work for her, while the teacher still sees it. Ending the
    // work has to bring her back to it.
    QTRY_COMPARE(m_student->visiblePart(m_window), 0);
    QVERIFY(m_teacher->visiblePart(m_window) > 50);

    run(end);
    QTRY_VERIFY(m_student->visiblePart(m_window) > 50);
    QVERIFY(m_teacher->visiblePart(m_window) > 50);
}

// An application without a GUI is enough: what shows on the screen is asked of the members.
QTEST_GUILESS_MAIN(ClosingTest)
#include "tst_closing.moc"
