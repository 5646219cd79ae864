/*
 * Puts one or more members of a class in front of a deck and checks where their decks stand, what
 * they show and how they get over failures. A test makes its members against a cloud server, wraps
 * them in Slides and sends them named commands with JSON arguments; the "deck" command brings back
 * page, position, readiness and failure. News between page, client and other members takes its
 * time, so expected changes are polled with the QTRY macros, and a plain check stands where the
 * state must hold already. Tests that need a server with a behaviour of its own make their own
 * CloudServer, the others share m_cloud.
 */
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

#include <algorithm>
#include <atomic>
#include <csignal>

namespace {

// Waited out in full, because the checks after it are that a sound has changed nothing, and that
// can't be polled for.
constexpr int SoundMs = 4000; // more than that of the deck takes
const QString Ippt = QStringLiteral("Volcanoes.pptx");

// A deck in the hands of one member.
class Slides final : public FirstWindow
{
public:
    using FirstWindow::FirstWindow;

    // Asked of the member and not of a window, as there is none yet. The deck can't be used on
    // return: poll isReady() before turning slides.
    void open(const QString &file = Ippt, bool extended = false)
    {
        m_member.ask("open", {{"file", file}, {"extended", extended}});
    }
    // The id comes first, so that "deck" isn't asked before there is a window to answer it.
    bool isReady() { return !id().isEmpty() && describe().value("ready").toBool(); }
    // The user's number, which starts at 1 and leaves out hidden slides, unlike the slide in
    // isAt(). With one hidden slide before it, page 7 is isAt(7, 0), while page 2 is isAt(1, 0).
    int page() { return describe().value("page").toInt(); }
    bool isBoardEmpty() { return describe().value("boardEmpty").toBool(); }
    // Slide and step, both from 0.
    bool isAt(int slide, int step) { return describe().value("position") == QJsonArray{slide, step}; }

    // Leaves one stroke of three points on the current slide.
    void draw()
    {
        m_member.ask("click", {{"widget", "penButton"}});
        ask("drag",
            {{"widget", "webview"},
                {"path", QJsonArray{QJsonArray{60, 60}, QJsonArray{120, 90}, QJsonArray{180, 60}}}});
        // Back to the pointer, so that the pen isn't left in hand for the steps that follow.
        m_member.ask("click", {{"widget", "pointerButton"}});
    }
    // Asks anew at each call, so two calls in one condition may see different moments. While the
    // page isn't ready, "position" is null, and isAt() is then simply false.
    QJsonObject describe() { return ask("deck").toObject(); }
};

} // namespace

// QTest runs the slots in the order of their declaration, after initTestCase(). Members live as
// long as their test; what passes from one test to the next in here is m_cloud and m_folder.
class TestSlides : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void classStandsOnTheSameStep();
    void studentReadsAlone();
    void textGoesOnWhenItsSlideIsBack();
    void thumbnailsFollowTheirButton();
    void notesFollowTheSlide();
    void extendedScreenFollows();
    void comesBackAfterFailures();
    void tellsWhoHasDrawnThereWhoCloses();
    void tellsOfFailures();
    void slowSlideIsNoFailure();
    void tellsWhatAPageReportsAtOnce();
    void packagedDeckOpensWhileTheServiceRests();
    void slidesComeOnceTheServiceCan();
    void othersSoundTurnsNothingBack();
    void linksOpenForTheClass();
    void nonsenseMovesNobody();

private:
    CloudServer m_cloud;
    // Also gives the genuine answer to a request, for tests that put a failure in front of it or
    // change a part of it.
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestSlides::initTestCase()
{
    m_cloud.setHandler(m_folder);
}

// Every kind of player, one after the other.
void TestSlides::classStandsOnTheSameStep()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    for (const QString &file : {QStringLiteral("Volcanoes 2003.ppt"), QStringLiteral("Volcanoes 2010.pptx"),
             QStringLiteral("Volcanoes.eppt"), Ippt}) {
        teacher.open(file);
        QTRY_VERIFY2(teacher.isReady() && student.isReady(), qPrintable(file));
        // Activating the window is all that the deck gets before the space, which must then turn
        // from (0, 0) to (1, 0).
        teacherMember.ask("activate");
        teacherMember.ask("keyboard", {{"text", " "}}); // nobody has pressed on the slides
        QTRY_VERIFY2(student.isAt(1, 0), qPrintable(file));
        teacher.click("btn_play_2");
        QTRY_VERIFY2(student.isAt(1, 1), qPrintable(file));
        // Polled apart from the position: that is asked of the web page, while this number is kept
        // by the form around it and may come later.
        QTRY_COMPARE(student.page(), 2);
        teacherMember.takePicture("follow " + file);
        // The last deck stays open, as the steps below go on with it from (1, 1).
        if (file != Ippt) {
            teacherMember.ask("close", {{"window", teacher.id()}});
            QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty());
        }
    }

    // By keys and pen, by the page list, and by a press on the slide.
    teacher.ask("watchedKey", {{"key", "Right"}});
    QTRY_VERIFY(student.isAt(1, 2));
    teacher.ask("penDown");
    QTRY_VERIFY(student.isAt(1, 3));
    // Slide 1 has three steps, so from (1, 3) the press goes over to the next slide.
    teacher.click("webview");
    QTRY_VERIFY(student.isAt(2, 0));
    teacher.ask("touchSlide");
    QTRY_VERIFY(student.isAt(2, 1));
    teacher.click("btn_nextSlide_3"); // first all that hasn't come in yet
    QTRY_VERIFY(student.isAt(2, 3));
    // Back from a slide leads to the end of the one before, with all its steps in: from (2, 3) to
    // (1, 3), not to (1, 0).
    teacher.ask("watchedKey", {{"key", "PgUp"}});
    QTRY_VERIFY(student.isAt(1, 3));
    teacher.click("label_page_2");
    // With rows 28 high, 6 * 28 + 10 = 178 lies ten pixels inside the seventh row.
    teacher.ask("click", {{"widget", "pageList"}, {"at", QJsonArray{40, 6 * 28 + 10}}});
    QTRY_VERIFY(student.isAt(7, 0)); // the seventh that is shown, behind a hidden one
    QTRY_COMPARE(student.page(), 7);
    teacherMember.ask("tellPage", {{"page", 8}});
    QTRY_VERIFY(student.isAt(8, 0));
    teacherMember.ask("tellPage", {{"page", 0}}); // the number of hidden slides
    // A plain wait, because nothing is to happen: page 0 must leave both on (8, 0).
    QTest::qWait(500);
    QVERIFY(teacher.isAt(8, 0) && student.isAt(8, 0));
    teacherMember.ask("tellPage", {{"page", 7}});
    QTRY_VERIFY(student.isAt(7, 0));

    // Strokes belong to their slide.
    teacher.draw();
    QTRY_VERIFY(!student.isBoardEmpty());
    teacherMember.takePicture("drawn");
    // Turning away takes the strokes off both boards, but the deck keeps them with slide 7. That
    // is why closing it from slide 8 still has to ask.
    teacherMember.ask("tellPage", {{"page", 8}});
    QTRY_VERIFY(student.isAt(8, 0));
    QTRY_VERIFY(student.isBoardEmpty() && teacher.isBoardEmpty());
    // With tell() and not ask(), since the click leads to a dialog which the next lines have to
    // find and press.
    teacherMember.tell("click", {{"widget", "SharingWidgetClose"}});
    QTRY_VERIFY(teacherMember.ask("dialog").isObject()); // they would be lost, too
    // "No" keeps the deck open, which the steps below need.
    teacherMember.ask("press", {{"button", "No"}});
    teacherMember.ask("tellPage", {{"page", 7}});

    // Whoever joins late must get the slide as well as the strokes drawn on it before.
    TestMember lateMember(2, m_cloud);
    Slides late(lateMember);
    QTRY_VERIFY(late.isReady());
    QTRY_VERIFY(late.isAt(7, 0));
    QTRY_VERIFY(!late.isBoardEmpty() && !student.isBoardEmpty());
    QVERIFY(teacher.isAt(7, 0)); // nobody was pulled along
    // The mark is set on the old page's window and goes with it. Without waiting for that, the
    // check of the position could be met by the old page before the reload has even begun.
    teacher.script("window.isOld = 1; location.reload(); 1"); // as after a crash of the page
    QTRY_VERIFY(teacher.script("window.isOld || 0") == 0 && teacher.isAt(7, 0));
    QTRY_COMPARE(teacher.page(), 7);
    QVERIFY(student.isAt(7, 0) && late.isAt(7, 0));
    // The page reports its list of slides a second time, which must not set the page number back.
    // The callback runs when the client has answered the call, so isListed tells that it got
    // through.
    student.script(
        "myHtmlPpt.previewAndNoteInfoReady(JSON.stringify(deck.slides), () => isListed = true); 1");
    QTRY_VERIFY(student.script("window.isListed || false").toBool());
    QCOMPARE(student.page(), 7);
    lateMember.ask("leave");

    // A lesson package brings back the slide, wherever the window has been.
    teacher.ask(
        "drag", {{"path", QJsonArray{QJsonArray{150, 20}, QJsonArray{160, 30}, QJsonArray{190, 40}}}});
    // Taken while the deck stands on (7, 0) and handed back before the next open(), which has to
    // start there instead of on the first slide.
    const QJsonValue package = teacherMember.ask("package");
    teacherMember.ask("close", {{"window", teacher.id()}});
    QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty());
    teacherMember.ask("keepPackage", {{"items", package}});
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QTRY_VERIFY(teacher.isAt(7, 0) && student.isAt(7, 0));

    // A video of the deck plays in a window of its own, for all.
    teacher.ask("watchedKey", {{"key", "PgUp"}});
    // The slide before 7 is 5, as 6 is the hidden one.
    QTRY_VERIFY(teacher.isAt(5, 0));
    teacher.click("webview");
    // Two windows for each member: the deck and the video.
    for (TestMember *member : {&teacherMember, &studentMember})
        QTRY_COMPARE(member->ask("windows").toArray().size(), 2);
}

// The teacher's button syncScrollCheckout_2 sets the students free and calls them back. In between
// both sides turn for themselves, and each must keep its own place even when the connection
// breaks.
void TestSlides::studentReadsAlone()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    const auto mayUse = [&](const char *widget) { return student.read(widget, "enabled").toBool(); };
    QVERIFY(!mayUse("btn_nextSlide_3"));

    teacher.click("syncScrollCheckout_2");
    QTRY_VERIFY(mayUse("btn_nextSlide_3"));
    // Being free to read means the page buttons: a press on the slide, the thumbnails and the
    // button for the whole class stay out of a student's reach.
    for (const char *dead : {"webview", "toolButtonPreview_3", "syncScrollCheckout_2"})
        QVERIFY2(!mayUse(dead), dead);
    student.click("btn_nextSlide_3");
    QTRY_VERIFY(student.isAt(1, 0));
    QVERIFY(teacher.isAt(0, 0));

    // Brings the teacher to (1, 1) while the student stays on (1, 0). From here the step tells
    // whose position a student has taken up.
    teacher.ask("penDown");
    QTRY_VERIFY(teacher.isAt(1, 0));
    teacher.ask("penDown");
    QTRY_VERIFY(teacher.isAt(1, 1));
    QVERIFY(student.isAt(1, 0));
    studentMember.ask("cut");
    QTRY_COMPARE(studentMember.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
        QString("You are connected to the class again."));
    // His own place after the break, not the teacher's (1, 1).
    QTRY_VERIFY(student.isReady() && student.isAt(1, 0));
    QCOMPARE(student.ask("pageSound").toInt(), 0); // it was mute while its window was out of sight
    teacher.click("syncScrollCheckout_2"); // back to the class
    QTRY_VERIFY(student.isAt(1, 1));
    QTRY_VERIFY(!mayUse("btn_nextSlide_3"));

    // Two who turn at once end on the same slide.
    QCOMPARE(teacher.ask("crossedTurn").toInt(), 0);
    QVERIFY(teacher.isAt(0, 0));
    teacher.click("btn_nextSlide_3");
    QTRY_VERIFY(student.isAt(1, 0));
    // Marks the page that is about to go, so that the wait below can't be met before it has been
    // loaded again.
    teacher.script("window.isOld = 1");
    teacher.ask("lostNews");
    QTRY_VERIFY(
        teacher.script("window.isOld || 0") == 0 && teacher.isReady() && teacher.isAt(0, 0)); // and leads on
    teacher.click("btn_nextSlide_3");
    QTRY_VERIFY(teacher.isAt(1, 0));
    // The student has been on (1, 0) all along, so only a step beyond it shows that the teacher
    // still leads.
    teacher.ask("penDown");
    QTRY_VERIFY(student.isAt(1, 1));

    studentMember.ask("resize", {{"width", 900}, {"height", 700}});
    // With the authority the student's turns count for the class: from here on he turns and the
    // teacher's deck follows.
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(mayUse("webview"));
    student.ask("penDown");
    QTRY_VERIFY(teacher.isAt(1, 2));
    student.ask("penDown");
    QTRY_VERIFY(teacher.isAt(1, 3));

    // The teacher is writing on the slide meanwhile, and goes on for some words.
    QVERIFY(teacherMember.ask("activate").toBool());
    teacher.ask("writeOnBoard", {{"text", "a"}});
    // A space turns the slide when nobody is writing, so the spaces typed here must stay in the
    // text. If this one turned, it would go from (1, 3) to (2, 0), and the student's click would
    // then end on (2, 3).
    teacherMember.ask("keyboard", {{"text", " b"}});
    student.click("btn_nextSlide_3");
    QTRY_VERIFY(teacher.isAt(2, 0));
    teacherMember.ask("keyboard", {{"text", " c d e"}});
    // Two clicks, the first for the steps of slide 2 and the second for the turn to (3, 0). Had
    // the three spaces before turned anything, the second click would lead past it.
    student.click("btn_nextSlide_3");
    student.click("btn_nextSlide_3");
    QTRY_VERIFY(teacher.isAt(3, 0));

    // The turn falls together with the loss of the authority and must not count: he stays with the
    // class.
    student.ask("lateTurn");
    QVERIFY(student.isAt(3, 0));
}

// A text belongs to the slide on which it was begun, and its writer may go on typing while others
// turn. What he types on slides 1 and 2 is added to the text on slide 0, where it is found as a
// whole when the class is back.
void TestSlides::textGoesOnWhenItsSlideIsBack()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    letWrite(teacherMember, studentMember);
    QVERIFY(studentMember.ask("activate").toBool());
    const auto type = [&](const char *letters) { studentMember.ask("keyboard", {{"text", letters}}); };
    // Read at the teacher's, so that it shows what has reached the others and not just what the
    // writer sees.
    const auto texts = [&] { return teacher.ask("boardContent").toArray(); };
    // Slide from 0 to page from 1. This holds for the slides before the hidden one, which are all
    // that this test uses.
    const auto turnTo = [&](int slide) {
        teacherMember.ask("tellPage", {{"page", slide + 1}});
        QTRY_VERIFY(student.isAt(slide, 0));
    };

    student.ask("writeOnBoard"); // nothing yet
    turnTo(1);
    type("It is ");
    turnTo(2);
    QVERIFY(student.isBoardEmpty());
    type("so ");
    turnTo(0);
    type("hot");
    QTRY_COMPARE(texts(), QJsonArray{"It is so hot"});

    // Until its writer begins another one.
    turnTo(1);
    // A new text ends the old one: the "!" typed on slide 0 goes to "Ash" on slide 1, not to "It
    // is so hot".
    student.ask("writeOnBoard", {{"text", "Ash"}});
    QTRY_COMPARE(texts(), QJsonArray{"Ash"});
    turnTo(0);
    type("!");
    turnTo(1);
    QTRY_COMPARE(texts(), QJsonArray{"Ash!"});

    // Or turns the slide himself.
    studentMember.ask("tellPage", {{"page", 3}});
    QTRY_VERIFY(teacher.isAt(2, 0));
    turnTo(1);
    type("?");
    // Time for a wrong "?" to reach the teacher, as the text is expected to stay as it is.
    QTest::qWait(300);
    QCOMPARE(texts(), QJsonArray{"Ash!"});
}

// Whoever opens and closes them.
void TestSlides::thumbnailsFollowTheirButton()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    // For this deck the thumbnails are a list in the client, which can be read as a widget.
    teacher.open("Volcanoes 2010.pptx");
    QTRY_VERIFY(teacher.isReady());
    const auto isListOpen = [&] { return teacher.read("slideList", "visible").toBool(); };
    teacher.ask("showThumbnails");
    QVERIFY(isListOpen());
    teacherMember.takePicture("slideList");
    // The list was opened without the button. The button must know of it all the same, so that its
    // first click closes the list.
    teacher.click("toolButtonPreview_3");
    QVERIFY(!isListOpen());
    teacher.click("webview");
    QVERIFY(!isListOpen());
    teacherMember.ask("close", {{"window", teacher.id()}});
    QTRY_VERIFY(student.id().isEmpty());

    // The newer players have a strip of their own.
    teacher.open();
    QTRY_VERIFY(student.isReady());
    // Waits until the button at the student's has followed, so that the next click doesn't come
    // before the change of authority.
    const auto authorize = [&](bool on) {
        teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", on}});
        QTRY_COMPARE(student.read("toolButtonPreview_3", "enabled").toBool(), on);
    };
    // The strip is part of the web page, so the page is asked. An image inside something that
    // isn't displayed has no offsetParent and doesn't count.
    const auto isStripOpen = [&] {
        return student.script("[...document.images].some(image => image.title && image.offsetParent)")
            .toBool();
    };
    authorize(true);
    student.click("toolButtonPreview_3");
    QTRY_VERIFY(isStripOpen());
    QTRY_VERIFY(teacher.read("toolButtonNote_3", "visible").toBool());
    QVERIFY(!student.read("toolButtonNote_3", "visible").toBool()); // notes are for who has opened the deck
    authorize(false);
    QTRY_VERIFY(!isStripOpen());
    authorize(true);
    // One click must be enough to open it again: the button has to know that the strip was closed
    // when the authority went.
    student.click("toolButtonPreview_3");
    QTRY_VERIFY(isStripOpen());
    student.script("window.isOld = 1; location.reload(); 1"); // as after a crash of the page
    // The new page has to be told that the strip was open, as it can't know it from the old one.
    QTRY_VERIFY(!student.script("window.isOld || 0").toInt() && isStripOpen());
}

void TestSlides::notesFollowTheSlide()
{
    TestMember teacherMember(0, m_cloud);
    Slides teacher(teacherMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady());
    // Asked of the member, because the note isn't looked for inside the window of the deck.
    const auto note = [&] {
        return teacherMember.ask("read", {{"widget", "textEdit"}, {"property", "plainText"}}).toString();
    };
    teacher.click("btn_nextSlide_3");
    QTRY_COMPARE(teacher.page(), 2);
    teacher.click("toolButtonNote_3");
    QTRY_VERIFY(note().startsWith("Let them guess first."));
    teacherMember.takePicture("note");
    const QString before = note();
    // The first click brings in the remaining steps of slide 1, the second one turns to slide 2.
    // The note changes with the slide.
    teacher.click("btn_nextSlide_3");
    teacher.click("btn_nextSlide_3");
    QTRY_VERIFY(note() != before);

    teacherMember.ask("click", {{"widget", "pushButtonClose"}});
    // The note was closed by its own button. If the one in the toolbar stayed checked, the next
    // click on it would uncheck it instead of opening the note.
    QTRY_VERIFY(!teacher.read("toolButtonNote_3", "checked").toBool());
    teacher.click("btn_prevSlide_3");
    QTRY_COMPARE(teacher.page(), 2);
    teacher.click("toolButtonNote_3");
    QTRY_COMPARE(note(), before);
}

void TestSlides::extendedScreenFollows()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    teacher.open(Ippt, true);
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QVERIFY(studentMember.window(student.id()).value("extended").toBool());

    // The first slide may have animations to take back.
    QTRY_VERIFY(teacher.read("previousPage", "enabled").toBool());

    teacher.ask("extendedDeck");
    QTRY_VERIFY(student.isAt(1, 0));
    teacherMember.takePicture("extended");
    // Free reading as in studentReadsAlone(), but switched from beside the extended screen. The
    // student goes on to (1, 1) alone and is brought back to the teacher's (1, 0) when it ends.
    teacher.ask("extendedDeck", {{"freeRead", true}});
    QTRY_VERIFY(student.read("pageSwitch", "visible").toBool());
    student.ask("penDown");
    QTRY_VERIFY(student.isAt(1, 1));
    QVERIFY(teacher.isAt(1, 0));
    teacher.ask("extendedDeck", {{"freeRead", false}});
    QTRY_VERIFY(student.isAt(1, 0));

    // The teacher's line is lost for a moment.
    teacherMember.ask("cut");
    QTRY_COMPARE(teacherMember.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString(),
        QString("You are connected to the class again."));
    QTRY_VERIFY(teacher.isReady() && teacher.isAt(1, 0));
    QVERIFY(student.isAt(1, 0));
    // The teacher must still lead after the break, so his next step has to arrive.
    teacher.ask("extendedDeck");
    QTRY_VERIFY(student.isAt(1, 1));

    teacher.draw();
    QTRY_VERIFY(!student.isBoardEmpty());
    teacherMember.tell("click", {{"widget", "closeButton"}});
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    teacherMember.ask("press", {{"button", "Yes"}});
    QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty());
    teacher.open(Ippt, true);
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // "Yes" has given up the strokes, so the same deck starts with empty boards.
    QVERIFY(teacher.isBoardEmpty() && student.isBoardEmpty());
}

// The first server has gone, the second one has the deck; and a page that hangs at first.
void TestSlides::comesBackAfterFailures()
{
    TestMember member(0, m_cloud);
    Slides slides(member);
    // The settings come before open(), so that the deck is loaded with them. Nothing is expected
    // to listen at the first server, which leaves the deck to the second.
    member.ask("setting", {{"key", "Slides/LoadTimeoutMs"}, {"value", 6000}});
    member.ask("setting", {{"key", "Server/WebRetry"}, {"value", m_cloud.address()}});
    member.ask("setting", {{"key", "Server/Web"}, {"value", "http://127.0.0.1:1"}});
    slides.open();
    QTRY_VERIFY(slides.isReady());

    // The page of the open deck is lost while the server is away for a moment.
    slides.click("btn_nextSlide_3");
    QTRY_VERIFY(slides.isAt(1, 0));
    CloudRequest page;
    page.path = QStringLiteral("client/ippt/1.0/");
    CloudAnswer away;
    away.status = 503;
    // One failure and then the genuine answer, which the folder gives for a request made up by
    // hand.
    m_cloud.setAnswers(page.path, {away, m_folder.answer(page)});
    const int loaded = m_cloud.requests(page.path).size();
    slides.script("location.reload(); 1");
    // Two more requests are the one that failed and the one after it. Without this wait the old
    // page could meet the check of the position.
    QTRY_VERIFY(m_cloud.requests(page.path).size() >= loaded + 2);
    QTRY_VERIFY(slides.isAt(1, 0));

    // Or it has the page, but not the first slide.
    const QVector<CloudRequest> requests = m_cloud.requests();
    // The path is taken from a request that the deck has made before, so the failure hits just the
    // file that it will ask for again.
    const auto slide = std::find_if(requests.begin(), requests.end(),
        [](const CloudRequest &request) { return request.path.endsWith(QLatin1String("/1.svg")); });
    QVERIFY(slide != requests.end());
    m_cloud.setAnswers(slide->path, {away, m_folder.answer(*slide)});
    slides.script("location.reload(); 1");
    // The failure has to be seen before its end is waited for, as the old page isn't failed
    // either.
    QTRY_VERIFY(slides.describe().value("failed").toBool());
    QTRY_VERIFY(!slides.describe().value("failed").toBool() && slides.isAt(1, 0));
}

// The class has turned on since.
void TestSlides::tellsWhoHasDrawnThereWhoCloses()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud), watcher(2, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady() && studentMember.state("authority").toBool());
    QTRY_VERIFY(Slides(watcher).isReady());
    student.draw();
    QTRY_VERIFY(!teacher.isBoardEmpty());
    // Takes the student's strokes out of sight, so the news at closing can't depend on what the
    // boards show at that moment.
    teacherMember.ask("tellPage", {{"page", 3}});
    QTRY_VERIFY(student.isBoardEmpty());
    teacherMember.ask("close", {{"window", teacher.id()}});
    const auto toast = [](TestMember &member) {
        return member.ask("read", {{"widget", "toast"}, {"property", "text"}}).toString();
    };
    QTRY_VERIFY(toast(studentMember).startsWith("Clara Weiss has closed"));
    // The watcher has drawn nothing and so has lost nothing. He is asked after the student's
    // message has come, when one for him would be due as well.
    QVERIFY(!toast(watcher).contains("closed"));
}

// A deck whose page never tells that it is ready, until it does.
void TestSlides::tellsOfFailures()
{
    CloudServer cloud;
    cloud.setHandler(m_folder);
    CloudAnswer silent;
    // A page that loads the channel's script but never uses it: it arrives without an error, and
    // just the time limit can tell that something is wrong.
    silent.contentType = "text/html";
    silent.body = "<script src='/client/webchannel/qwebchannel.js'></script>";
    cloud.setAnswers("client/ippt/1.0/", {silent});

    TestMember member(0, cloud);
    Slides slides(member);
    member.ask("setting", {{"key", "Slides/LoadTimeoutMs"}, {"value", 400}});
    slides.open();
    QTRY_VERIFY(!slides.id().isEmpty() && slides.ask("isBusy").toBool());
    QTRY_VERIFY(slides.describe().value("failed").toBool());
    QCOMPARE(slides.read("errorCode", "text").toString(), "100");
    member.takePicture("failed");
    // Gives true only if the object was there for the call, so the wait below repeats it until one
    // gets through.
    const QJsonObject finish{{"script", "window.myHtmlPpt ? (myHtmlPpt.edpSlideFinish(), true) : false"}};
    // It may just be loading again.
    QTRY_VERIFY(slides.ask("pageScript", finish).toBool() && !slides.describe().value("failed").toBool());

    // An online document that the user may not open.
    member.ask("setting", {{"key", "Slides/LoadTimeoutMs"}, {"value", 15000}});
    member.ask("close", {{"window", slides.id()}});
    QTRY_VERIFY(slides.id().isEmpty());
    cloud.setAnswers("cloudspace/api/onlinedoc/permission/get", {CloudAnswer::failure(5)});
    slides.open("Volcanoes.eppt");
    QTRY_VERIFY(!slides.id().isEmpty() && slides.describe().value("failed").toBool());
    QCOMPARE(slides.read("errorCode", "text").toString(), "403");
}

// Its page is loaded again meanwhile.
void TestSlides::slowSlideIsNoFailure()
{
    std::atomic<int> delay = 4000;
    CloudServer cloud;
    cloud.setHandler([&](const CloudRequest &request) {
        CloudAnswer answer = m_folder.answer(request);
        // exchange() gives 4000 to the first request and 500 to those after it. With a limit of
        // 2000 the first loading can't make it, but the next one can, and the user should see no
        // failure in between.
        if (request.path.endsWith(QLatin1String("/1.svg")))
            answer.delayMs = delay.exchange(500);
        return answer;
    });
    TestMember member(0, cloud);
    Slides slides(member);
    member.ask("setting", {{"key", "Slides/LoadTimeoutMs"}, {"value", 2000}});
    slides.open();
    bool hasFailed = false;
    QTRY_VERIFY(!slides.id().isEmpty());
    // Ends at a failure as well as at success, and hasFailed keeps a failure that was seen in any
    // round, even if the deck recovers later.
    QTRY_VERIFY((hasFailed |= slides.describe().value("failed").toBool()) || slides.isReady());
    QVERIFY(!hasFailed);
}

// Before it says that its document is there, if it ever does.
void TestSlides::tellsWhatAPageReportsAtOnce()
{
    CloudServer cloud;
    cloud.setHandler(m_folder);
    CloudAnswer page;
    page.contentType = "text/html";
    // Reports its error as soon as the channel stands and never says that it is ready. The code
    // shown must be the one from this report.
    page.body = "<script src='/client/webchannel/qwebchannel.js'></script><script>"
                "new QWebChannel(qt.webChannelTransport, channel => {"
                " channel.objects.myHtmlPpt.pptError(404, 'There is no such deck.'); });</script>";
    cloud.setAnswers("client/ippt/1.0/", {page});
    TestMember member(0, cloud);
    Slides slides(member);
    slides.open();
    QTRY_VERIFY(!slides.id().isEmpty() && slides.describe().value("failed").toBool());
    QCOMPARE(slides.read("errorCode", "text").toString(), "404");
}

// Nobody says then what its opener may do today.
void TestSlides::packagedDeckOpensWhileTheServiceRests()
{
    const QString file = QStringLiteral("Volcanoes.eppt");
    CloudServer cloud;
    cloud.setHandler(m_folder);
    TestMember member(0, cloud);
    Slides slides(member);
    slides.open(file);
    QTRY_VERIFY(slides.isReady());
    // The package is made while the service still answers, and kept before the deck is opened
    // again.
    member.ask("keepPackage", {{"items", member.ask("package")}});
    member.ask("close", {{"window", slides.id()}});
    QTRY_VERIFY(slides.id().isEmpty());

    // Here the service gives no verdict, and the deck opens from the package. In tellsOfFailures()
    // it does answer, with a refusal, and the deck must stay shut.
    cloud.setAnswers("cloudspace/api/onlinedoc/permission/get", {CloudAnswer::refused(503)});
    slides.open(file);
    QTRY_VERIFY(slides.isReady());
}

// It has failed for one of them, when the first was there.
void TestSlides::slidesComeOnceTheServiceCan()
{
    std::atomic<bool> isBusy = true;
    CloudServer cloud;
    cloud.setHandler([&](const CloudRequest &request) {
        CloudAnswer answer = m_folder.answer(request);
        // The files count from 1, so this is the slide at isAt(2, 0), which is page 3.
        if (isBusy && request.path.endsWith(QLatin1String("/3.svg")))
            answer.status = 503;
        return answer;
    });
    TestMember member(0, cloud);
    Slides slides(member);
    slides.open();
    QTRY_VERIFY(slides.isReady());
    member.ask("tellPage", {{"page", 3}});
    QTRY_VERIFY(slides.isAt(2, 0));
    QTest::qWait(500);
    // A single missing slide must not put the failure in place of the whole deck, which still
    // turns.
    QVERIFY(!slides.describe().value("failed").toBool());
    // From here the test does nothing but look, so the page has to fetch the slide again by
    // itself.
    isBusy = false;
    QTRY_VERIFY(
        slides.script("document.querySelector('svg').textContent").toString().contains("Inside a volcano"));
}

// The others begin to hear it later. One of them is still at it when the class goes on.
void TestSlides::othersSoundTurnsNothingBack()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // With the authority the student's deck could move the class, so a turn back caused by his
    // sound would show.
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.read("webview", "enabled").toBool());
    teacherMember.ask("tellPage", {{"page", 5}});
    QTRY_VERIFY(student.isAt(4, 0));
    teacher.click("webview");
    QTest::qWait(500);
    // While the relay stands still, no news passes between the members. The teacher goes on to (5,
    // 0), and the student's sound runs out on slide 4. When the relay goes on, the end of that
    // sound meets a class that has moved on and must not pull it back.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    teacher.click("btn_nextSlide_3");
    QTRY_VERIFY(teacher.isAt(5, 0));
    QTest::qWait(SoundMs);
    ::kill(relay, SIGCONT);
    QTRY_VERIFY(student.isAt(5, 0));
    QTest::qWait(500);
    QVERIFY(teacher.isAt(5, 0) && student.isAt(5, 0));

    // Whoever has started one may leave before its end, which nobody tells then.
    teacherMember.ask("tellPage", {{"page", 5}});
    QTRY_VERIFY(student.isAt(4, 0));
    teacher.click("webview");
    QTest::qWait(500);
    // Gone without a word while the sound is playing, so no news of its end will come.
    teacherMember.kill();
    TestMember lateMember(2, m_cloud);
    Slides late(lateMember);
    // The browser lists the files that a page has loaded, so a sound shows there once it has been
    // fetched.
    const auto hasSound = [&late] {
        return late.script("performance.getEntriesByType('resource').some(({name}) => name.endsWith('.ogg'))")
            .toBool();
    };
    QTRY_VERIFY(late.isReady() && late.isAt(4, 0));
    QTest::qWait(SoundMs);
    // Who comes after the start must not begin the old sound from its beginning. The click below
    // shows that a new one does reach him.
    QVERIFY(!hasSound());
    student.click("webview");
    QTRY_VERIFY(hasSound());
}

void TestSlides::linksOpenForTheClass()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady());
    // The link leads to the test's own cloud server, so the test needs nothing from outside.
    teacher.ask("pageScript",
        {{"script", QStringLiteral("myHtmlPpt.linkView('%1/web/'); 1").arg(m_cloud.address())}});
    QTRY_VERIFY(!teacherMember.window("browser").isEmpty());
    QTRY_VERIFY(!studentMember.window("browser").isEmpty());
}

// Pages come from outside, as do the statuses of other members.
void TestSlides::nonsenseMovesNobody()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Slides teacher(teacherMember), student(studentMember);
    teacher.open();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.click("btn_nextSlide_3");
    QTRY_VERIFY(student.isAt(1, 0));

    // Numbers out of range, broken JSON, values of the wrong type, missing arguments, local files
    // and an unknown method. The catch is for calls that throw in the page itself, as the unknown
    // one does, so that the script still comes to its end.
    for (const char *call : {"getDisplayPage('-1')", "getDisplayPage('1000000000')", "getDisplayPage()",
             "playVideo('{')", "playVideo('[]')", "linkView('file:///etc/passwd')", "linkView()",
             "openWindowByUrlInBrowser('/bin/sh')", "updateSlidesThmbsWidth(-2000000000)", "pptError()",
             "edpSlideFinish()", "edpSlideFinish()", "nothingLikeThat()",
             "previewAndNoteInfoReady('[1, null, {}]')"})
        teacher.ask(
            "pageScript", {{"script", QStringLiteral("try { myHtmlPpt.%1 } catch (e) { }; 1").arg(call)}});
    teacher.ask("pageScript", {{"script", "myHtmlPpt.edpSlideFinish(); 1"}}); // the last one said "error"
    // A slide far beyond the deck, and a text with a quote, a backslash and a line break, which
    // would end a string early if it were pasted into a script as it is.
    teacher.ask("pageScript",
        {{"script",
            R"(myHtmlPpt.getHtmlPptStatus(JSON.stringify({progress: [99, 1, 0], text: "'\\\n"})); 1)"}});
    // One step on from (1, 0) shows both that nobody was moved and that the student still follows.
    teacher.ask("penDown");
    QTRY_VERIFY(student.isAt(1, 1));
}

QTEST_MAIN(TestSlides)
#include "tst_slides.moc"
