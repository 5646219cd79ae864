/*
 * Plays classroom scenes from end to end: members connect to one CloudServer, one of them opens a
 * page, and the checks ask both that member and those who watch. Each test makes members of its
 * own, while the server with its handler and its two switches for uploads is shared by the whole
 * run. Page runs scripts in a window's page, and PictureEditor works the editor that covers the
 * page while its pictures are written on. Since members act on their own time, a step waits for
 * the state it builds on before it goes on. A test that turns one of the switches has to put it
 * back, or the next ones meet slow or refused uploads.
 */
#include "pictureeditor.h"

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>

#include <QImage>
#include <QTemporaryDir>
#include <QTest>

#include <atomic>

namespace {

// These texts address the windows at a member and are also the keys of colourOf, so both uses have
// to agree.
const char Homework[] = "Homework";
const char Question[] = "ExamResource";
const char Paper[] = "PaperResource";

// Each of the sample pages has a colour of its own.
QColor colourOf(const QString &window)
{
    // The operator on a const map doesn't insert: a name that isn't listed gives an invalid
    // QColor, not an error.
    static const QMap<QString, QColor> colours{
        {Homework, "#24303a"}, {Question, "#2f2838"}, {Paper, "#2a3328"}, {"StudyActivity", "#20242e"}};
    return colours[window];
}

// How many pixels of the screen have that colour.
int pixelsOf(TestMember &member, const char *window)
{
    // Goes with the function, and the screenshot in it too.
    const QTemporaryDir folder;
    const QString file = folder.filePath("screen.png");
    member.ask("picture", {{"file", file}});
    // In this format a pixel is one opaque 32 bit QRgb and lines have no padding, so the image can
    // be read as one run of width times height values. They compare directly with QColor::rgb(),
    // which is opaque too.
    const QImage screen = QImage(file).convertToFormat(QImage::Format_RGB32);
    const auto *pixels = reinterpret_cast<const QRgb *>(screen.constBits());
    // Only exact matches count, so blended edges of letters are left out. A screenshot that can't
    // be loaded is an image of 0 by 0 and gives 0.
    return int(std::count(pixels, pixels + screen.width() * screen.height(), colourOf(window).rgb()));
}

// A window with one of the sample pages, at one member.
class Page final : public LmsWindow
{
public:
    using LmsWindow::LmsWindow;

    // Loaded, and its first picture has a web address. The order matters: the picture is asked for
    // only once the document is complete. A page without pictures never gets there, so a test of
    // such a page has to wait for readyState alone.
    bool isOwn() { return script("document.readyState") == "complete" && picture(0).startsWith("http"); }

    // Pictures count from 0 in the order of the document. The src property gives the full address
    // even where the page names a relative one, so two results can be compared as they are.
    QString picture(int number)
    {
        return script(QStringLiteral("document.images[%1].src").arg(number)).toString();
    }
    void clickPicture(int number)
    {
        // The braces keep the constants out of the page's global scope, where a second call would
        // declare them again and fail. The last expression in the block is the result. The place
        // is measured after scrolling, as that moves the picture: a corner at 120.4, 80 gives
        // [170, 130], a point 50 pixels inside it.
        const QJsonValue at
            = script(QStringLiteral("{ const picture = document.images[%1];"
                                    " picture.scrollIntoView({block: 'center'});"
                                    " const place = picture.getBoundingClientRect();"
                                    " [Math.round(place.x + 50), Math.round(place.y + 50)]; }")
                         .arg(number));
        ask("clickInPage", {{"at", at}});
    }

    // Looks for the colour that belongs to the window's own name, so callers needn't know it.
    bool watches() { return LmsWindow::watches(colourOf(m_window)); }
};

// Takes a QString so that the names are compared as text. Whatever is neither homework nor
// question opens the paper, so an activity has to be opened in another way, as fourKindsAtOnce
// does. The page may still be loading afterwards: callers wait for isOwn() or watches().
void open(TestMember &member, const QString &window)
{
    const QString folder = QStringLiteral("/client/lmsbleach/tasks/");
    if (window == Homework)
        member.ask("openHomework", {{"url", folder + "homework.html"}});
    else if (window == Question)
        member.ask(
            "openResource", {{"type", "question"}, {"title", "Angles"}, {"link", folder + "question.html"}});
    else
        member.ask(
            "openResource", {{"type", "paper"}, {"title", "First test"}, {"link", folder + "paper.html"}});
}

} // namespace

// Qt Test runs the private slots in the order of their declaration, with initTestCase before them.
// They share m_cloud, so what one test has saved there can be what a later one finds: they compare
// with a state read at their start, not with fixed addresses or counts.
class TestLmsResources : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void picturesComeBack();
    void picturesOutliveALostLine();
    void picturesOutliveAnAbsence();
    void onePictureForAll();
    void pagesGrowWithTheClassroom();
    void fourKindsAtOnce();
    void pagesShareTheEditor();
    void newPageGetsWhatWasSaved();
    void othersPagesGetNothing();
    void whoWatchesReadsWhy();
    void whoCloses();
    void marksGoWithTheirPage();
    void marksOfWhoLeavesAreSaved();
    void newerMarksStayHere();
    void keysGoToTheWindowBelow();
    void enterOpensNoLink();
    void takesNoDamage();
    void noBoardComesBack();

private:
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    // While set, uploads are answered with a failure. Atomic, so that the handler may read it on
    // another thread than the test that sets it.
    std::atomic_bool m_refuses{false};
    // Holds back the answers to uploads, refused ones included; other requests aren't slowed.
    std::atomic_int m_uploadDelay{0}; // ms
};

void TestLmsResources::initTestCase()
{
    // Both switches are read anew for each request, so a test can turn them in the middle of a
    // scene without setting another handler.
    m_cloud.setHandler([this](const CloudRequest &request) {
        const bool isUpload
            = request.path == CloudApi::UploadHomeworkFile || request.path == CloudApi::UploadExamPicture;
        // The condition is isUpload and m_refuses together: pages and pictures are still served
        // while uploads fail. A refused upload doesn't reach m_folder, so nothing of it can be
        // kept.
        CloudAnswer answer = isUpload && m_refuses ? CloudAnswer::failure(105) : m_folder.answer(request);
        if (isUpload)
            answer.delayMs = m_uploadDelay;
        return answer;
    });
}

// From the page into the editor and back, also when the server refuses them at first.
void TestLmsResources::picturesComeBack()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    // Question and paper share one editor, homework has another.
    const std::pair<const char *, const char *> windows[]
        = {{Homework, "HomeworkImage"}, {Question, "ExamImage"}, {Paper, "ExamImage"}};
    for (const auto &[window, editor] : windows) {
        Page page(clara, window), watched(mia, window);
        PictureEditor pictures(clara, editor);
        open(clara, window);
        WAIT_FOR(page.isOwn() && watched.watches());
        // A saved picture gets another address, so a change from this one is the sign that the
        // page has taken it.
        const QString before = page.picture(1);
        clara.takePicture(QLatin1String(window));

        page.clickPicture(1);
        WAIT_FOR(pictures.isReady());
        QVERIFY(page.isMasked());
        clara.takePicture(QLatin1String(window) + " pictures");
        // The editor is still open, so this must have no effect.
        page.close();
        QVERIFY(page.isOpen() && pictures.isOpen());

        pictures.draw();
        // Two rounds. In the first the upload is refused: a dialog appears, and the editor, the
        // mask and the old address all stay. In the second the same drawing, not made again, is
        // saved and the loop ends. That order also leaves m_refuses false for what follows.
        for (const bool refuses : {true, false}) {
            m_refuses = refuses;
            WAIT_FOR(!pictures.isBusy());
            pictures.close("Save");
            if (!refuses)
                break;
            WAIT_FOR(clara.ask("dialog")["buttons"].toArray().contains("OK"));
            clara.tell("press", {{"button", "OK"}});
            QVERIFY(pictures.isOpen() && page.isMasked() && page.picture(1) == before);
        }
        WAIT_FOR(!pictures.isOpen() && page.picture(1) != before);
        // The mask may go a little later than the address changes, hence a check that tries again.
        QTRY_VERIFY(!page.isMasked());
        clara.takePicture(QLatin1String(window) + " corrected");
        page.close();
        // Waits for the watcher as well, or the next round could begin with a window left over
        // there.
        WAIT_FOR(!page.isOpen() && !watched.isOpen());
        open(clara, window); // the service has kept them
        WAIT_FOR(page.isOwn() && page.picture(1) != before);
        page.close();
        WAIT_FOR(!page.isOpen());
    }
}

// A line breaks while somebody writes. All of it gets to the page that asked for it.
void TestLmsResources::picturesOutliveALostLine()
{
    TestMember clara(0, m_cloud);
    const std::pair<const char *, const char *> windows[]
        = {{Homework, "HomeworkImage"}, {Question, "ExamImage"}, {Paper, "ExamImage"}};
    for (const auto &[window, editor] : windows) {
        Page page(clara, window);
        PictureEditor pictures(clara, editor);
        open(clara, window);
        WAIT_FOR(page.isOwn());
        // Read at each opening, since an earlier test may have saved this picture already.
        const QString before = page.picture(1);
        page.clickPicture(1);
        WAIT_FOR(pictures.isReady());
        pictures.draw();
        clara.ask("cut");
        // After the cut both the editor and the mask must be there, before anything is saved: the
        // drawing made ahead of it is what Save has to deliver.
        QTRY_VERIFY(pictures.isReady() && page.isMasked());
        pictures.close("Save");
        WAIT_FOR(!pictures.isOpen() && page.picture(1) != before);
        QTRY_VERIFY(!page.isMasked());
        page.close();
        WAIT_FOR(!page.isOpen());
    }
}

// Who was away knows what he has saved of a picture only by its id, and so does his page.
void TestLmsResources::picturesOutliveAnAbsence()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Page page(clara, Homework);
    PictureEditor pictures(clara, "HomeworkImage");
    open(clara, Homework);
    WAIT_FOR(page.isOwn());
    const QString before = page.picture(1);
    page.clickPicture(1);
    WAIT_FOR(pictures.isReady());
    pictures.draw();
    pictures.click("leftSwitchBtn"); // saves it
    // No ink means that the editor has moved on to the other picture, with the first one saved.
    WAIT_FOR(pictures.isReady() && !pictures.hasInk());
    clara.ask("leave");
    clara.ask("join");
    // Nobody clicks again after the return: page, editor and mask have to come back by themselves.
    WAIT_FOR(page.isOwn() && pictures.isReady() && page.isMasked());
    // Closed without Save, as nothing was drawn since the switch. The new address can only come
    // from what was saved before the absence.
    pictures.close();
    WAIT_FOR(!pictures.isOpen() && page.picture(1) != before);
    // A changed address alone could lead nowhere. The natural width stays 0 until a picture has
    // really been loaded.
    WAIT_FOR(page.script("document.images[1].naturalWidth > 0").toBool());
}

// Schools may have their pupils see only the picture that was chosen.
void TestLmsResources::onePictureForAll()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    // Set before the page opens. The single picture then has an editor window of its own name, at
    // the opener and at the watcher.
    clara.ask("setting", {{"key", "BackgroundConfig/ExamMultipleImagesSync"}, {"value", false}});
    Page page(clara, Question);
    PictureEditor picture(clara, "ExamImageSingle"), watched(mia, "ExamImageSingle");
    open(clara, Question);
    WAIT_FOR(page.isOwn());
    page.clickPicture(1);
    // Waits at Mia and not at Clara, as what the pupils see is the point here.
    WAIT_FOR(watched.isReady());
    page.close();
    QVERIFY(page.isOpen() && page.isMasked());
    picture.close();
    WAIT_FOR(!watched.isOpen() && !page.isMasked());
}

// Else who watches them in a small one can't read them.
void TestLmsResources::pagesGrowWithTheClassroom()
{
    TestMember clara(0, m_cloud);
    for (const char *window : {Homework, Question}) {
        Page page(clara, window);
        // The size is set before opening because the second round would otherwise start with the
        // small window that the first has left.
        clara.ask("resize", {{"width", 1900}, {"height", 1150}});
        open(clara, window);
        // Browsers count their zoom into devicePixelRatio, so the page itself tells how large it
        // is shown: above 1.2 at 1900 by 1150, and exactly 1 again at 900 by 600.
        WAIT_FOR(page.isOwn() && page.script("devicePixelRatio").toDouble() > 1.2);
        clara.ask("resize", {{"width", 900}, {"height", 600}});
        WAIT_FOR(page.script("devicePixelRatio") == 1);
    }
}

// All of them are open, and each member sees the right page in each window. His own second device too: it
// watches the question and has a test paper of its own.
void TestLmsResources::fourKindsAtOnce()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    clara.ask("openActivity");
    // The question is opened last so that it lies above the paper, which the count of pixels below
    // needs.
    for (const char *window : {Homework, Paper, Question})
        open(clara, window);
    for (const char *window : {"StudyActivity", Homework, Question, Paper})
        WAIT_FOR(Page(mia, window).watches());

    Page question(clara, Question), watched(mia, Question);
    question.ask("click", {{"widget", "scalingRatioBtn1"}});
    question.ask("click", {{"widget", "imageScaleIn"}});
    // Rounded because 1.1 * 100 isn't exactly 110 in floating point.
    WAIT_FOR(question.script("Math.round(devicePixelRatio * 100)") == 110);
    // Were the paper on top, its colour would cover the question's. With 90000 pixels of the paper
    // still to be seen, the question needs more than 270000.
    WAIT_FOR(pixelsOf(clara, Question) > 3 * pixelsOf(clara, Paper)); // which lies below it

    TestMember board(0, m_cloud, {"--client=1"});
    WAIT_FOR(Page(board, Question).watches() && Page(board, Homework).watches());
    WAIT_FOR(Page(board, Paper).isOwn());
    board.takePicture("second device");

    // A link opens for all. A page that names no pictures gets no editor, and nothing covers it.
    question.script("document.querySelector('a').click()");
    WAIT_FOR(!mia.window("browser").isEmpty());
    clara.ask("close", {{"window", "browser"}});
    for (const char *exam : {"", "[1", "[]", "{}"})
        question.script(QStringLiteral("myExam.openExamImages('%1', true, 'exam')").arg(exam));
    // Broken JSON such as [1, and a list or an object with nothing in it, must leave neither a
    // mask on the page nor an editor window.
    QVERIFY(!question.isMasked() && clara.window("ExamImage").isEmpty());
}

// One page asks for the editor while it still saves the pictures of another. Both are served.
void TestLmsResources::pagesShareTheEditor()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Page question(clara, Question), paper(clara, Paper);
    PictureEditor editor(clara, "ExamImage");
    for (const char *window : {Paper, Question}) {
        open(clara, window);
        WAIT_FOR(Page(clara, window).isOwn());
        // Replaces the page's own callback, so a report ends in window.report, where the test can
        // read it, and isn't handled by the page.
        Page(clara, window).script("kvoClientAPI.callback = (key, report) => { window.report = report; }");
    }
    // Calls what a page calls to have its pictures opened. The number becomes the questionId,
    // which tells the two requests apart.
    const auto ask = [](Page &page, int number, const char *list) {
        page.script(QStringLiteral("myExam.openExamImages(JSON.stringify({examId: 1, questionId: %1,"
                                   " examStage: 1, index: 0, list: %2}), true, 'exam')")
                        .arg(number)
                        .arg(list));
    };
    ask(question, 1, "['homework/page1.png', 'homework/page1.png']");
    WAIT_FOR(editor.isReady());
    editor.draw();
    // Has to be set before the click on save: it keeps that upload on its way long enough for the
    // paper's request to arrive in between.
    m_uploadDelay = 700;
    clara.tell("click", {{"window", "ExamImage"}, {"widget", "saveBtn"}});
    ask(paper, 2, "['homework/page3.png']");
    // The question gets its report although the editor has been asked for by the paper meanwhile.
    WAIT_FOR(question.script("window.report").toString().contains("uploads/"));
    // Put back at once, for the later uploads of this and other tests.
    m_uploadDelay = 0;
    WAIT_FOR(paper.isMasked() && !question.isMasked());
    // The ink belonged to the question's picture and mustn't show on the paper's.
    WAIT_FOR(!editor.isBusy() && !editor.hasInk());
    editor.close();
    WAIT_FOR(!editor.isOpen() && !paper.isMasked());
    // Nothing was drawn for the paper, so no report may reach it, least of all the question's.
    QVERIFY(paper.script("window.report").isNull());
    QCOMPARE(
        question.script("window.report").toString().count("uploads/"), 1); // named twice, written on once
}

// The program ends while its user writes on the pictures of a question. The page that comes back hasn't asked
// for them, and gets them.
void TestLmsResources::newPageGetsWhatWasSaved()
{
    // Held by pointer because a second member takes its place within the test.
    auto clara = std::make_unique<TestMember>(0, m_cloud);
    TestMember mia(2, m_cloud);
    QString before;
    {
        // These are made for the first member, so the block ends their life before that one is
        // replaced.
        Page page(*clara, Question);
        PictureEditor pictures(*clara, "ExamImage"), watched(mia, "ExamImage");
        open(*clara, Question);
        WAIT_FOR(page.isOwn());
        before = page.picture(1);
        page.clickPicture(1);
        WAIT_FOR(pictures.isReady());
        pictures.draw();
        // Ink at Mia proves that the drawing has left Clara's program. Killed any earlier, it
        // could take the drawing with it.
        WAIT_FOR(watched.isOpen() && watched.hasInk());
    }
    // The kill has to come first: the assignment below starts the new member before it destroys
    // the old one, and both are member 0.
    clara->kill();
    clara = std::make_unique<TestMember>(0, m_cloud);
    Page page(*clara, Question);
    PictureEditor pictures(*clara, "ExamImage");
    WAIT_FOR(page.isOwn() && pictures.isReady() && page.isMasked());
    // Nothing is drawn after the return, so the new address shows that the ink from before has
    // been saved.
    pictures.close("Save");
    WAIT_FOR(!pictures.isOpen() && !page.isMasked() && page.picture(1) != before);
}

// The window may have been given any address.
void TestLmsResources::othersPagesGetNothing()
{
    CloudServer other;
    CloudAnswer answer;
    answer.contentType = "text/html";
    answer.body = "<script>kvoClientAPI = {callback: () => { told = true; }}; told = false;"
                  "info = lmsWidget.getPageInfo(); lmsWidget.openUrlInClassroom('/web/rocks.html');"
                  "ImMainPageWidget.closeWindow();</script><h1>Other</h1>";
    // The script sets told to false before it calls anything of the program, so the variable can
    // be read even if a later call throws.
    other.setAnswers("page.html", {answer});
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Page page(clara, Homework);
    clara.ask("openHomework", {{"url", other.address() + "/page.html"}});
    // Not isOwn(), as this page has no pictures.
    WAIT_FOR(page.script("document.readyState") == "complete");
    // The alternative appears only when getPageInfo has given the page nothing.
    QCOMPARE(page.script("info || 'nothing'"), QJsonValue("nothing"));
    TestMember ben(3, m_cloud); // of whom pages are told
    // Once Clara counts three members, the news of Ben has arrived, and the check of told means
    // something.
    WAIT_FOR(clara.state("members").toArray().size() == 3);
    QCOMPARE(page.script("told"), QJsonValue(false));
    // Exactly one: none would mean that the page could close its window, two that it could open
    // another.
    QCOMPARE(clara.ask("windows").toArray().size(), 1);
}

// The pages ask to press their pictures, which only who has opened them can do.
void TestLmsResources::whoWatchesReadsWhy()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    // She gets her rights first, so the refusal below is due to watching and not to missing
    // rights.
    clara.ask("authorize", {{"user", double(mia.userId())}});
    for (const char *window : {Question, Paper}) {
        Page watched(mia, window);
        open(clara, window);
        WAIT_FOR(watched.watches());
        mia.ask("tips");
        watched.ask("clickWatched", {{"at", QJsonArray{0.5, 0.5}}});
        QTRY_VERIFY(
            mia.ask("tips").toArray().contains("You are watching this page: it can't be used from here."));

        // Taken just before the drag of 60 to the right and 20 down, which must leave the window
        // where it is.
        const QJsonValue place = mia.window(window)["geometry"];
        watched.ask("drag", {{"path", QJsonArray{QJsonArray{200, 150}, QJsonArray{260, 170}}}});
        QCOMPARE(mia.window(window)["geometry"], place);
        Page(clara, window).close();
        WAIT_FOR(!watched.isOpen());
    }
}

// Who may close them, also when somebody writes on their pictures.
void TestLmsResources::whoCloses()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"}), mia(2, m_cloud),
        ben(3, m_cloud, {"--leader"});
    // Both get the same rights. That Mia is refused and Ben isn't must come from his being a
    // leader.
    for (const TestMember *student : {&mia, &ben})
        clara.ask("authorize", {{"user", double(student->userId())}});
    for (const char *window : {Homework, Question, Paper}) {
        Page page(clara, window), atStudent(mia, window);
        // Each leader closes the page in his round, so it's opened anew for the next: six rounds
        // in all.
        for (TestMember *leader : {&ben, &ines}) {
            open(clara, window);
            WAIT_FOR(page.isOwn() && atStudent.watches() && Page(*leader, window).watches());
            atStudent.close();
            WAIT_FOR(mia.ask("dialog")["texts"].toArray().contains(
                "Only the teachers and whoever opened this window can close it."));
            mia.tell("press", {{"button", "OK"}});
            QVERIFY(page.isOpen());

            page.clickPicture(0);
            // Compares addresses, not text. That works because the loop runs over the very arrays
            // named above; with names from elsewhere it would need a comparison of strings.
            const char *editor = window == Homework ? "HomeworkImage" : "ExamImage";
            // The editor must have reached the leader, or closing would be tried on a page nobody
            // writes on.
            WAIT_FOR(!leader->window(editor).isEmpty());
            Page(*leader, window).close();
            WAIT_FOR(leader->ask("dialog").isObject()); // about what Clara may have entered
            leader->tell("press", {{"button", "Yes"}});
            // Empty lists cover the editor too, not just the page.
            WAIT_FOR(clara.ask("windows").toArray().isEmpty() && mia.ask("windows").toArray().isEmpty());
            const auto readsItWasHer = [leader = leader] {
                const QJsonValue text = leader->ask("read", {{"widget", "toast"}, {"property", "text"}});
                return text.toString().startsWith("Clara Weiss has closed");
            };
            // Here the wait must fail: the leader has closed the window, so a message that names
            // Clara would be wrong. A good run therefore waits the whole time in each round.
            QVERIFY(!waitUntil(readsItWasHer, 1000));
        }
    }
}

// Also when a teacher has wanted to go on in it, and let its opener.
void TestLmsResources::marksGoWithTheirPage()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"});
    Page page(ines, Homework), watched(clara, Homework);
    open(ines, Homework);
    WAIT_FOR(page.isOwn() && watched.watches());
    // Draws again at each try of the wait, so strokes that came too early do no harm. Clara draws,
    // and the ink is looked for at Ines, who has opened the page.
    const auto isDrawn = [&] {
        watched.ask("scribble", {{"times", 3}, {"dots", true}});
        return page.ask("hasInk").toBool();
    };
    WAIT_FOR(isDrawn());
    clara.tell("pushButton", {{"window", Homework}, {"widget", "takeBack"}});
    WAIT_FOR(clara.ask("dialog").isObject());
    clara.ask("press", {{"button", "No"}});
    clara.tell("closePage", {{"window", Homework}});
    WAIT_FOR(clara.ask("dialog").isObject());
    clara.ask("press", {{"button", "Yes"}});
    WAIT_FOR(!page.isOpen() && !watched.isOpen());
    // Now the roles are turned round: watched is Clara's own page, and page is the one that
    // watches.
    open(clara, Homework);
    WAIT_FOR(watched.isOwn() && page.watches());
    QVERIFY(!page.ask("hasInk").toBool());
}

// The page is busy when she leaves: it takes them after its window has closed.
void TestLmsResources::marksOfWhoLeavesAreSaved()
{
    TestMember clara(0, m_cloud);
    Page page(clara, Question);
    PictureEditor pictures(clara, "ExamImage");
    open(clara, Question);
    WAIT_FOR(page.isOwn());
    page.clickPicture(0);
    WAIT_FOR(pictures.isReady());
    pictures.draw();
    WAIT_FOR(pictures.maySave());
    pictures.click("saveBtn");
    // Nothing is left for the editor to save, so what is counted below comes from the page.
    WAIT_FOR(!pictures.isBusy() && !pictures.maySave());

    const auto saved = [this] {
        const auto requests = m_cloud.requests("lms/app/corrections");
        return std::count_if(requests.begin(), requests.end(),
            [](const CloudRequest &request) { return request.fields.contains("pictures"); });
    };
    // The server may hold requests from earlier, so only an increase counts.
    const auto before = saved();
    // The timer lets the script return at once. Then the loop blocks the page for 500 ms, as
    // scripts in a page share one thread, and the leaving falls into that time.
    page.script("setTimeout(() => { const end = Date.now() + 500; while (Date.now() < end); })");
    clara.ask("leave");
    QTRY_VERIFY(saved() > before);
}

// Another page with the same question has kept them while this one handed in its own.
void TestLmsResources::newerMarksStayHere()
{
    TestMember clara(0, m_cloud);
    Page page(clara, Question);
    open(clara, Question);
    WAIT_FOR(page.isOwn());
    // Both statements run in one go, so no answer to the first can be handled before the second
    // has stored new.png with time 2 under the same name.
    page.script("keepMarks('work', [{picture: 'old.png', time: 1}]);"
                "client.keepUnsent(nameOfUnkept('work'), {marks: [{picture: 'new.png', time: 2}]})");
    // Waits until old.png has been handed in. Only then could the newer entry have been removed by
    // mistake.
    WAIT_FOR(page.script("!unkept.work").toBool());
    QCOMPARE(page.script("client.unsent(nameOfUnkept('work')).marks[0].picture"), QJsonValue("new.png"));
}

// And not into a text behind that.
void TestLmsResources::keysGoToTheWindowBelow()
{
    TestMember clara(0, m_cloud);
    clara.ask("open", {{"file", "Prime numbers.py"}});
    const auto code = [&clara] { return clara.ask("windows")[0]["id"]; };
    WAIT_FOR(code().isString());
    // The id is taken here once for all later questions, so it must come after the wait above.
    const QJsonObject hasText{{"window", code()}, {"script", "!!document.querySelector('.CodeMirror')"}};
    WAIT_FOR(clara.ask("pageScript", hasText).toBool());

    Page paper(clara, Paper), question(clara, Question);
    open(clara, Paper);
    WAIT_FOR(paper.isOwn());
    open(clara, Question);
    WAIT_FOR(question.isOwn());
    question.ask("clickInPage", {{"element", "header"}});
    WAIT_FOR(question.script("document.hasFocus()").toBool());

    // Nor by Tab: that goes round in the window.
    bool hasStrayed = false;
    // Each call presses Tab once, and the waits call it again and again. hasStrayed remembers
    // whether the paper had the focus after any of them, even if a later Tab took it away.
    const auto isInPageAfterTab = [&] {
        clara.ask("keyboard", {{"text", "\t"}});
        hasStrayed = hasStrayed || paper.script("document.hasFocus()").toBool();
        return question.script("document.hasFocus()").toBool();
    };
    // First Tab until the focus leaves the page, then until it is back: together they show a
    // round.
    WAIT_FOR(!isInPageAfterTab());
    WAIT_FOR(isInPageAfterTab());
    QVERIFY(!hasStrayed);

    question.close();
    // The code window was opened before both pages, yet the focus must go to the paper.
    WAIT_FOR(paper.script("document.hasFocus()").toBool());

    // Nor does it lead there from the class's board.
    clara.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{5, 300}}});
    WAIT_FOR(!paper.script("document.hasFocus()").toBool());
    clara.ask("keyboard", {{"text", "\t"}});
    WAIT_FOR(paper.script("document.hasFocus()").toBool());
}

// Of the page below, once its pictures have closed.
void TestLmsResources::enterOpensNoLink()
{
    TestMember clara(0, m_cloud);
    Page page(clara, Question);
    PictureEditor pictures(clara, "ExamImage");
    open(clara, Question);
    WAIT_FOR(page.isOwn());
    clara.ask("activate");
    page.clickPicture(0);
    WAIT_FOR(pictures.isReady());
    pictures.click("SharingWidgetClose");
    WAIT_FOR(!pictures.isOpen() && page.script("document.hasFocus()").toBool());
    // The body is the active element when no link or button has the focus, so Enter has nothing to
    // press.
    QVERIFY(page.script("document.activeElement === document.body").toBool());
}

// Statuses from a faulty member: nobody's window changes, and the next good one holds.
void TestLmsResources::takesNoDamage()
{
    TestMember clara(0, m_cloud, {"--electronic"}), mia(2, m_cloud);
    for (const char *window : {Homework, Question, Paper}) {
        Page page(clara, window), watched(mia, window);
        open(clara, window);
        page.close(); // while the page loads
        open(clara, window);
        WAIT_FOR(page.isOwn() && watched.watches());
        // The status is raw bytes, which JSON can't carry, hence Base64 in both directions.
        const QByteArray whole = QByteArray::fromBase64(page.ask("windowStatus").toString().toLatin1());
        const auto send = [&](const QByteArray &status) {
            page.ask("sendStatus", {{"data", QString::fromLatin1(status.toBase64())}});
        };
        // Every shortened status: one of 4 bytes would be sent with 1, 2 and 3 of them. The whole
        // one comes last.
        for (int size = 1; size < whole.size(); ++size)
            send(whole.left(size));
        // The length is given because the first text would otherwise end at its first zero byte
        // and add nothing. The last two bytes become all zeros, then all ones.
        for (const char *scale : {"\0\0", "\xff\xff"})
            send(whole.chopped(2) + QByteArray(scale, 2));
        send(whole);
        // Equal again at both members, so none of the damaged ones has left a trace or stopped the
        // good one.
        WAIT_FOR(watched.ask("windowStatus") == page.ask("windowStatus"));
        QTRY_VERIFY(watched.watches());
    }
    QTRY_COMPARE(clara.ask("audit").toArray(), QJsonArray());
    clara.takePicture("electronic");

    // Who opened them comes back, and has his pages again.
    clara.kill();
    TestMember again(0, m_cloud, {"--electronic"});
    for (const char *window : {Homework, Question, Paper})
        WAIT_FOR(Page(again, window).isOwn() && Page(mia, window).watches());
}

// Who has opened a homework without a board comes back, and his page reports how far it is.
void TestLmsResources::noBoardComesBack()
{
    auto clara = std::make_unique<TestMember>(0, m_cloud);
    TestMember mia(2, m_cloud);
    Page watched(mia, Homework);
    // Written out, since open() can't pass on noBoard.
    clara->ask("openHomework", {{"url", "/client/lmsbleach/tasks/homework.html"}, {"noBoard", true}});
    WAIT_FOR(watched.watches());
    clara->kill();
    clara = std::make_unique<TestMember>(0, m_cloud);
    Page page(*clara, Homework);
    WAIT_FOR(page.isOwn() && watched.watches());
    // Neither the return nor this report may make the board visible, at the opener or at the
    // watcher.
    page.script("lmsWidget.activityStatusChange(JSON.stringify({activityId: 5, status: 0}))");
    page.ask("click", {{"widget", "scalingRatioBtn1"}});
    page.ask("click", {{"widget", "imageScaleIn"}}); // tells the class after it
    for (Page *one : {&page, &watched})
        QVERIFY(!one->ask("read", {{"widget", "white board of studyactivity."}, {"property", "visible"}})
                     .toBool());
}

// Only a QCoreApplication runs in this process, so nothing here may create widgets or a QPixmap;
// QImage needs no more. The moc file is included because a class with Q_OBJECT is defined in this
// source and not in a header.
QTEST_GUILESS_MAIN(TestLmsResources)
#include "tst_lmsresources.moc"
