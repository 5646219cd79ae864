/*
 * Runs whole programs of teachers, assistants and students against a local cloud, and checks that
 * what they draw on a course's pictures gets to the right page and to the service. Activity drives
 * the page and PictureEditor the window with its pictures; both only name a window at a member, so
 * several may stand for the same one. Most checks remember the marks that the service has, let
 * something happen, and wait until they differ. The cloud can be told to refuse pictures, and
 * members can be suspended, killed or cut off, to show that marks outlive it.
 */
#include "activity.h"
#include "pictureeditor.h"

#include <support/relay.h>

#include <cloud/clouddata.h>
#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>

#include <QJsonDocument>
#include <QScopeGuard>
#include <QTemporaryDir>

#include <atomic>
#include <csignal>

namespace {

// Leaves the editor open with a stroke from (150, 120) to (200, 150) that nobody has saved. It
// draws only when the picture is ready, as the stroke is meant for the picture and not for a
// window that still loads.
void drawAnswer(Activity &student, PictureEditor &picture)
{
    student.script("myExam.openExamImages(JSON.stringify({examId: 1, questionId: 1, index: 0, examStage: 2,"
                   " list: ['homework/page1.png']}), true, 'exam 9')");
    WAIT_FOR(picture.isReady());
    picture.draw({150, 120});
}

// Until his program goes on. The other one is in the class again, with his activity.
void loseLine(TestMember &member, TestMember &other)
{
    // He is suspended before the relay dies, so his program can't notice the loss and come back
    // before the other one does. Whoever calls this has to end it with suspend(false).
    member.suspend(true);
    ::kill(relayOf(TestMember::room()), SIGKILL);
    // A list of members with nobody but the other one shows that the class has given the suspended
    // one up.
    WAIT_FOR(other.state("members") == QJsonArray{qint64(other.userId())} && other.visiblePart(Window) > 0);
}

} // namespace

// Pictures of the course's tasks, on which teachers and students write.
class TestCoursePictures : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void picturesToLookAtLeaveThePageFree();
    void penIsForPicturesOnly();
    void pageBesidePicturesIsPressed();
    void picturesKeepTheirPage();
    void picturesEndBeforeTheirPage();
    void picturesGoWhereTheyWereAsked();
    void marksGoToTheirActivity();
    void marksOutliveWhoTakesTheEditorOver();
    void marksReachAPageThatIsGone();
    void marksReachAPageThatIsNew_data();
    void marksReachAPageThatIsNew();
    void pageStaysWithWhatIsOnIt();
    void twoEditorsShareAPicture();
    void editorComesBackToASharedPicture();
    void drawnAnswersAreHandedIn_data();
    void drawnAnswersAreHandedIn();
    void drawnAnswersOutliveALongBreak();
    void drawnAnswersWaitForTheCloud();

private:
    // Both editors show the same pictures afterwards, the homework's above the course's. They stay
    // open when this returns.
    void openBothEditors(TestMember &member);

    // The pictures that the service was given last. Null: nobody has written on it.
    QJsonArray keptMarks() const
    {
        // Searched from the newest request backwards, past those that carry no "pictures", since
        // the same address gets other requests too.
        const auto requests = m_cloud.requests("lms/app/corrections");
        const auto last = std::find_if(requests.rbegin(), requests.rend(),
            [](const CloudRequest &request) { return request.fields.contains("pictures"); });
        return last == requests.rend() ? QJsonArray()
                                       : QJsonDocument::fromJson(last->fields["pictures"].toUtf8()).array();
    }
    // The course is read from the latest request for corrections, so there must have been one
    // before this is called. marksOf("1") then looks up the course followed by "/activity 1".
    QJsonArray marksOf(const char *activity) const // as the service has them
    {
        const QString course = m_cloud.requests("lms/app/corrections").last().fields["course"];
        return CloudData::list("corrections")[course + "/activity " + activity].toArray();
    }

    const QTemporaryDir m_disk; // of everybody
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    // While this is set, the handler fails uploads of homework and exam pictures and counts them
    // below. Other requests are still answered, so the course itself goes on.
    std::atomic_bool m_refusesPictures{false};
    std::atomic_int m_refusedPictures{0};
};

void TestCoursePictures::initTestCase()
{
    // Programs inherit the environment when they start, so this has to be set before the first
    // member is made.
    qputenv("XDG_DATA_HOME", m_disk.path().toLocal8Bit());
    m_cloud.setHandler([this](const CloudRequest &request) {
        const bool isPicture
            = request.path == CloudApi::UploadHomeworkFile || request.path == CloudApi::UploadExamPicture;
        if (m_refusesPictures && isPicture) {
            ++m_refusedPictures;
            return CloudAnswer::failure(105);
        }
        return m_folder.answer(request);
    });
}

// Also when their user comes back to the class.
void TestCoursePictures::picturesToLookAtLeaveThePageFree()
{
    TestMember clara(0, m_cloud);
    Activity teacher(clara);
    PictureEditor pictures(clara, "StudyActivityImage");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    // The third argument is false here, and true in the tests that write on pictures. With true
    // the page that asked is masked until it has its pictures back.
    teacher.script("const id = 'homework/page1.png';"
                   "lmsWidget.openHomeworkImages([{fileId: id, fileId_source: id, fileName: 'page.png'}], 0,"
                   " false, 'shown', {}, false)");
    WAIT_FOR(pictures.isReady());
    QVERIFY(!teacher.isMasked());
    clara.ask("leave");
    clara.ask("join");
    // Nothing opens the page or the pictures again here: both have to return with their user.
    WAIT_FOR(teacher.worksIn(Overview) && pictures.isReady());
    QVERIFY(!teacher.isMasked());
}

// Who marks one after the other presses on the page between them.
void TestCoursePictures::penIsForPicturesOnly()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara);
    const auto hasPen = [&] { return clara.ask("hasPen").toBool(); };
    // Both choose the pen before any window is open. The page takes it away, each editor brings it
    // back while it is open, and the last check finds it again once the page has closed.
    clara.ask("pen");
    mia.ask("pen");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    QVERIFY(!hasPen());
    const std::pair<const char *, const char *> editors[] = {
        {"StudyActivityImage",
            "lmsWidget.openHomeworkImages([{fileId: 'homework/page1.png',"
            " fileId_source: 'homework/page1.png'}], 0, true, 'key', {}, false)"},
        {"StudyActivityExamImage",
            "myExam.openExamImages(JSON.stringify({examId: 1, questionId: 1, index: 0, examStage: 1,"
            " list: ['homework/page1.png']}), true, 'exam')"},
    };
    for (const auto &[window, open] : editors) {
        PictureEditor picture(clara, window), watched(mia, window);
        teacher.script(open);
        WAIT_FOR(picture.isReady());
        QVERIFY(hasPen());
        // Asking for the page again mustn't take the pen from the editor that is still open.
        clara.ask("openActivity"); // it has to wait for the picture
        QVERIFY(hasPen());
        WAIT_FOR(watched.isReady());
        QVERIFY(mia.ask("hasPen").toBool()); // both write on it
        clara.ask("close", {{"window", window}});
        WAIT_FOR(!picture.isOpen() && !watched.isOpen());
        QVERIFY(!hasPen());
        QVERIFY(!mia.ask("hasPen").toBool());
    }
    clara.ask("close", {{"window", Window}});
    WAIT_FOR(!teacher.isOpen());
    QVERIFY(hasPen());
}

// A teacher goes on with the course while the pictures are still open, and then with them.
void TestCoursePictures::pageBesidePicturesIsPressed()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia);
    PictureEditor pictures(clara, "StudyActivityExamImage");
    // Takes any window with a page of the courses, so the same stroke can go to the editor and
    // later to the page itself.
    const auto write = [](LmsWindow &window) {
        window.ask("drag", {{"path", QJsonArray{QJsonArray{250, 120}, QJsonArray{290, 150}}}});
    };
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Proofs");
    teacher.press("End");
    WAIT_FOR(teacher.worksIn(Ended));
    teacher.click("#pictures");
    WAIT_FOR(pictures.isReady());
    clara.ask("pen");
    write(pictures);
    WAIT_FOR(pictures.hasInk());

    // This goes through clickInPage, where press() would call the button's click() from a script
    // and so get past whatever lies over the page.
    teacher.click("#tools button:last-child");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.click("#activities button");
    WAIT_FOR(student.worksIn(Answering));
    clara.ask("restore", {{"window", "StudyActivityExamImage"}});
    // There is ink already, so hasInk() would tell nothing about the second stroke. Only a change
    // of the ink does; the stroke is 100 lower than the first one.
    const QJsonValue before = pictures.ask("imageView")["ink"];
    pictures.ask("drag", {{"path", QJsonArray{QJsonArray{250, 220}, QJsonArray{290, 250}}}});
    WAIT_FOR(pictures.ask("imageView")["ink"] != before);

    teacher.press("Back to the course");
    WAIT_FOR(teacher.worksIn(Overview) && student.watches(Overview));
    teacher.click("#present"); // beside the picture
    clara.ask("pen"); // for this page
    write(teacher);
    WAIT_FOR(student.ask("hasInk").toBool());
}

// What was written on an exam's pictures gets to the page, whoever closes it.
void TestCoursePictures::picturesKeepTheirPage()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"});
    Activity teacher(clara);
    PictureEditor pictures(clara, "StudyActivityExamImage");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.script("myExam.openExamImages(JSON.stringify({examId: 1, questionId: 1, index: 0, examStage: 1,"
                   " list: ['homework/page1.png']}), true, 'exam')");
    WAIT_FOR(pictures.isReady());
    clara.ask("close", {{"window", Window}});
    // Checked at once after the request to close: the page has to stay as long as its pictures are
    // open, since it is the one that takes them back.
    QVERIFY(teacher.isOpen() && pictures.isOpen());
    pictures.draw();
    pictures.click("saveBtn");
    WAIT_FOR(!pictures.isBusy());
    WAIT_FOR(!ines.window("StudyActivityExamImage").isEmpty());
    // Remembered after the teacher has saved, so a later change comes from the closing and not
    // from the button.
    const QJsonArray before = keptMarks();
    ines.ask("close", {{"window", Window}});
    WAIT_FOR(clara.ask("windows").toArray().isEmpty() && keptMarks() != before);
}

// An assistant writes on pictures, and closes the page below them, which isn't hers.
void TestCoursePictures::picturesEndBeforeTheirPage()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"});
    Activity teacher(clara), assistant(ines);
    PictureEditor pictures(ines, "StudyActivityImage");
    // Used twice: the second time, ink must be there though nobody has drawn since the pictures
    // were opened. So closing the page has kept the marks.
    const auto openPictures = [&] {
        clara.ask("openActivity");
        WAIT_FOR(teacher.worksIn(Overview));
        teacher.press("Start", "Angles");
        WAIT_FOR(assistant.worksIn(Answering));
        assistant.script("document.getElementById('pictures').click()");
        WAIT_FOR(pictures.isReady());
    };
    openPictures();
    pictures.draw({180, 60});
    WAIT_FOR(pictures.hasInk());
    ines.ask("close", {{"window", Window}});
    WAIT_FOR(clara.ask("windows").toArray().isEmpty() && ines.ask("windows").toArray().isEmpty());
    openPictures();
    WAIT_FOR(pictures.hasInk());
}

// Two pages have pictures edited in the same window. Only the one that waits for them is grey.
void TestCoursePictures::picturesGoWhereTheyWereAsked()
{
    TestMember clara(0, m_cloud);
    Activity exam(clara, "Exam"), course(clara);
    PictureEditor pictures(clara, "StudyActivityImage");
    clara.ask("openExam");
    clara.ask("openActivity");
    for (Activity *page : {&exam, &course}) {
        WAIT_FOR(page->worksIn(Overview));
        // Each page gathers the keys it is called back with, in their order. A key that came
        // twice, or to the wrong page, would show in the string.
        page->script("window.keys = ''; kvoClientAPI.callback = (key) => { keys += key; }");
    }
    const auto ask = [](Activity &page, const char *bridge, const char *key) {
        page.script(QStringLiteral("%1.openHomeworkImages([{fileId: 'homework/page1.png', fileId_source:"
                                   " 'homework/page1.png'}], 0, true, '%2', {}, false)")
                        .arg(QLatin1String(bridge), QLatin1String(key)));
    };
    const auto draw = [&] {
        WAIT_FOR(pictures.isReady());
        pictures.draw();
    };
    ask(exam, "lmsWidget", "A");
    draw();
    // The editor can't pass to the course before the exam's picture is uploaded. As that fails, a
    // message appears, the exam goes on waiting, and the course's request is dropped without
    // masking it.
    m_refusesPictures = true;
    ask(course, "lmsWidget", "B");
    WAIT_FOR(clara.ask("dialog").isObject());
    clara.tell("press", {{"button", "OK"}});
    QVERIFY(exam.isMasked() && !course.isMasked());

    m_refusesPictures = false;
    // The same request once more. Now "A" is uploaded and handed to the exam, and the editor is
    // free for "B".
    ask(course, "lmsWidget", "B");
    WAIT_FOR(!exam.isMasked() && course.isMasked() && exam.script("keys") == "A");
    draw();
    // Another bridge, but the same page and the same editor: "B" is handed over before "C" is
    // shown.
    ask(course, "myHomework", "C");
    WAIT_FOR(course.script("keys") == "B");
    draw();
    pictures.click("saveBtn");
    WAIT_FOR(!pictures.isBusy());
    pictures.ask("close");
    // The course was called for "B" and then "C", and the exam for "A" alone.
    WAIT_FOR(!course.isMasked() && course.script("keys") == "BC" && exam.script("keys") == "A");
}

// A teacher goes on with the next activity while the pictures of an exam are still open.
void TestCoursePictures::marksGoToTheirActivity()
{
    TestMember clara(0, m_cloud);
    Activity teacher(clara);
    PictureEditor exam(clara, "StudyActivityExamImage"), homework(clara, "StudyActivityImage");
    // Begins at the course's overview, so whoever calls it for a second activity has to have ended
    // the first one and gone back.
    const auto mark = [&](const char *activity, Status status, PictureEditor &pictures) {
        WAIT_FOR(teacher.worksIn(Overview));
        teacher.press("Start", activity);
        WAIT_FOR(teacher.worksIn(status));
        teacher.script("document.getElementById('pictures').click()");
        WAIT_FOR(pictures.isReady());
        pictures.draw();
    };
    clara.ask("openActivity");
    mark("Proofs", Testing, exam);
    // No wait is needed between the two: press() tries until its button is on the page.
    teacher.press("End");
    teacher.press("Back to the course");
    mark("Angles", Answering, homework);
    const QJsonArray before = keptMarks();
    exam.close("Save");
    WAIT_FOR(keptMarks() != before);
    // "Proofs" is activity 3. The teacher is in "Angles", activity 1, by now, so marks filed under
    // the current activity would be in the wrong place.
    QCOMPARE(m_cloud.requests("lms/app/corrections").last().fields["work"], QString("activity 3"));
    // The original was "homework/page1.png". A name below "uploads/" shows that the service got
    // the written picture instead.
    QVERIFY(keptMarks().first().toString().startsWith("uploads/"));

    // The service is slow: marks that came before others don't arrive after them.
    QCOMPARE(teacher.script("asked = 0; askService = () => { ++asked; return new Promise(() => {}); };"
                            " for (const picture of ['first', 'second']) keepCorrections('work', [picture]);"
                            " asked"),
        QJsonValue(1));
}

// An assistant marks the second picture after the teacher has marked the first one.
void TestCoursePictures::marksOutliveWhoTakesTheEditorOver()
{
    TestMember clara(0, m_cloud), ben(3, m_cloud, {"--assistant"});
    Activity teacher(clara), assistant(ben);
    PictureEditor first(clara, "StudyActivityImage"), second(ben, "StudyActivityImage");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(teacher.worksIn(Answering) && assistant.worksIn(Answering));
    teacher.script("document.getElementById('pictures').click()");
    WAIT_FOR(first.isReady() && second.isReady());
    first.draw();
    first.click("rightSwitchBtn");
    // That the ink is gone tells that the page has turned: the first picture has a stroke, the
    // second one none yet.
    WAIT_FOR(first.isReady() && !first.hasInk());
    first.draw();
    const QJsonArray before = marksOf("1");
    // Opening the same pictures moves the editing to the assistant. That has to save both of the
    // teacher's strokes, also the one on the second picture, for which she never pressed a button.
    assistant.script("document.getElementById('pictures').click()");
    WAIT_FOR(marksOf("1") != before && second.isReady() && second.hasInk());
    const QJsonArray marked = marksOf("1");
    QVERIFY(marked.size() >= 2 && marked[0] != before[0] && marked[1] != before[1]);

    second.click("rightSwitchBtn");
    WAIT_FOR(second.isReady() && second.hasInk());
    // Lower than the teacher's stroke, which began at (280, 60), so that the second picture really
    // changes.
    second.draw({280, 90});
    WAIT_FOR(first.isReady()); // else the arrow hears no click yet
    first.click("leftSwitchBtn"); // the assistant's program saves it
    WAIT_FOR(second.isReady() && second.ask("imageView")["angle"] == 0);
    second.close();
    WAIT_FOR(!first.isOpen() && marksOf("1") != marked);
    // The assistant wrote on the second picture only. A first one that changed would mean that her
    // marks were saved for the wrong picture, or his were lost.
    QCOMPARE(marksOf("1")[0], marked[0]);
    QVERIFY(marksOf("1")[1] != marked[1]);

    teacher.script("document.getElementById('pictures').click()");
    WAIT_FOR(first.isReady());
    first.click("rightSwitchBtn");
    WAIT_FOR(first.isReady() && first.hasInk());
    QVERIFY(!first.maySave()); // it is saved
}

// One on the course's page, one on the homework's.
void TestCoursePictures::openBothEditors(TestMember &member)
{
    // These are handles that own nothing: the windows stay open when they go out of scope, and
    // callers make their own for the same names.
    Activity course(member), homework(member, "Homework");
    member.ask("openActivity");
    member.ask("openHomework", {{"url", "/client/lmsbleach/lms-room/"}});
    PictureEditor first(member, "StudyActivityImage"), second(member, "HomeworkImage");
    // The order matters: the homework's editor opens last and so lies above the other one.
    for (const auto &[page, pictures] : {std::pair(&course, &first), std::pair(&homework, &second)}) {
        WAIT_FOR(page->worksIn(Overview));
        page->script("document.getElementById('pictures').click()");
        WAIT_FOR(pictures->isReady());
    }
}

// The teacher goes on while an assistant marks, then closes the course while the assistant's line is broken.
void TestCoursePictures::marksReachAPageThatIsGone()
{
    TestMember clara(0, m_cloud), ines(1, m_cloud, {"--assistant"});
    Activity teacher(clara), assistant(ines);
    PictureEditor pictures(ines, "StudyActivityImage");
    clara.ask("openActivity");
    const auto mark = [&] {
        WAIT_FOR(teacher.worksIn(Overview));
        teacher.press("Start", "Angles");
        WAIT_FOR(assistant.worksIn(Answering));
        assistant.script("document.getElementById('pictures').click()");
        WAIT_FOR(pictures.isReady());
        pictures.draw({180, 60});
        WAIT_FOR(pictures.hasInk());
    };
    mark();
    QJsonArray before = keptMarks();
    // The assistant's editor stays open while the activity below it ends. Saving must still bring
    // the marks to the service.
    teacher.press("Back to the course");
    WAIT_FOR(assistant.watches(Overview));
    pictures.close("Save");
    WAIT_FOR(!pictures.isOpen() && keptMarks() != before);

    mark();
    pictures.click("saveBtn");
    WAIT_FOR(pictures.isReady());
    // Taken after the save and before the line breaks, so the change at the end can come only from
    // what the assistant's program does once it goes on and finds the page closed.
    before = keptMarks();
    loseLine(ines, clara);
    clara.ask("close", {{"window", Window}});
    WAIT_FOR(clara.ask("windows").toArray().isEmpty());
    ines.suspend(false);
    WAIT_FOR(ines.ask("windows").toArray().isEmpty() && keptMarks() != before);
}

// The number is the one under which marksOf() finds the activity. Exercises and exams use
// different editors, so both ways are tried.
void TestCoursePictures::marksReachAPageThatIsNew_data()
{
    QTest::addColumn<QByteArray>("activity");
    QTest::addColumn<QByteArray>("number");
    QTest::addColumn<QByteArray>("editor");
    QTest::newRow("exercise") << QByteArray("Angles") << QByteArray("1") << QByteArray("StudyActivityImage");
    QTest::newRow("exam") << QByteArray("Proofs") << QByteArray("3") << QByteArray("StudyActivityExamImage");
}

// Its teacher's program has ended in the middle of her correction.
void TestCoursePictures::marksReachAPageThatIsNew()
{
    QFETCH(QByteArray, activity);
    QFETCH(QByteArray, number);
    QFETCH(QByteArray, editor);
    // A directory of its own, so marks of earlier tests don't show up here. It is declared before
    // the members and therefore removed after them.
    const QTemporaryDir computer; // it keeps the marks until she opens the pictures again
    qputenv("XDG_DATA_HOME", computer.path().toLocal8Bit());
    // A guard, because a failing check returns from the middle of the test and later tests need
    // the shared directory again.
    const auto backToTheOthers
        = qScopeGuard([this] { qputenv("XDG_DATA_HOME", m_disk.path().toLocal8Bit()); });
    const TestMember mia(2, m_cloud); // else the class ends
    auto clara = std::make_unique<TestMember>(0, m_cloud);
    clara->ask("openActivity");
    WAIT_FOR(Activity(*clara).worksIn(Overview));
    Activity(*clara).press("Start", activity);
    WAIT_FOR(Activity(*clara).worksIn(Answering) || Activity(*clara).worksIn(Testing));
    Activity(*clara).script("document.getElementById('pictures').click()");
    {
        // The handle refers to the member that is replaced below, so it lives in a block that ends
        // before. For the same reason each Activity here is made anew.
        PictureEditor pictures(*clara, editor);
        WAIT_FOR(pictures.isReady());
        pictures.draw();
        pictures.click("rightSwitchBtn");
        WAIT_FOR(pictures.isReady() && !pictures.hasInk());
        pictures.draw({280, 90});
    }
    // She has saved nothing herself: one stroke was left behind by turning the page, the other is
    // on the picture she still sees.
    clara->kill();
    const QJsonArray before = marksOf(number);

    clara = std::make_unique<TestMember>(0, m_cloud);
    PictureEditor pictures(*clara, editor);
    // Nobody opens the activity or the pictures again. The new program has to bring back both,
    // with the ink.
    WAIT_FOR(pictures.isReady() && pictures.hasInk());
    // The page takes the marks and sends them on, so it has to be loaded before they are saved.
    WAIT_FOR(Activity(*clara).script("document.readyState") == "complete");
    WAIT_FOR(pictures.maySave());
    pictures.close("Save");
    WAIT_FOR(!pictures.isOpen() && marksOf(number) != before);
    QVERIFY(marksOf(number)[0] != before[0] && marksOf(number)[1] != before[1]);
}

// Also when somebody chooses it once more, or another one.
void TestCoursePictures::pageStaysWithWhatIsOnIt()
{
    auto clara = std::make_unique<TestMember>(0, m_cloud);
    TestMember ines(1, m_cloud, {"--assistant"});
    Activity assistant(ines, "Homework");
    const QString course = "/client/lmsbleach/lms-room/", map = "/client/lmsbleach/map/";
    const auto open = [](TestMember &member, const QString &url) {
        // Sent with tell, since choosing another page may bring up a question that the test has to
        // answer next.
        member.tell("openHomework", {{"url", url}});
    };
    open(*clara, course);
    WAIT_FOR(Activity(*clara, "Homework").worksIn(Overview) && assistant.watches(Overview));
    ines.ask("pen");
    assistant.ask("drag", {{"path", QJsonArray{QJsonArray{60, 200}, QJsonArray{200, 230}}}});
    ines.ask("pen", {{"on", false}});
    const auto hasInk = [&] { return Activity(*clara, "Homework").ask("hasInk").toBool(); };
    WAIT_FOR(hasInk());
    // A variable of the page that is loaded now. Loading it again, even from the same address,
    // would lose it.
    Activity(*clara, "Homework").script("window.isOld = true");
    open(*clara, course);
    // The same page once more changes nothing, but another one would cost what is drawn on this
    // one, so the teacher is asked.
    open(*clara, map);
    WAIT_FOR(clara->ask("dialog").isObject());
    clara->takePicture("another page");
    clara->tell("press", {{"button", "No"}});
    WAIT_FOR(clara->ask("dialog").isNull());
    QVERIFY(hasInk() && Activity(*clara, "Homework").script("window.isOld").toBool());

    // While somebody writes on its pictures, nothing takes its place.
    Activity(*clara, "Homework").script("document.getElementById('pictures').click()");
    PictureEditor pictures(*clara, "HomeworkImage");
    WAIT_FOR(pictures.isReady() && !ines.window("HomeworkImage").isEmpty());
    open(*clara, course); // nor hides them
    // 100 means that nothing covers the editor, not even the page that was just chosen again.
    WAIT_FOR(clara->visiblePart("HomeworkImage") == 100);
    open(ines, map);
    // Nothing is to happen here, so there is no state to wait for, only some time in which a
    // question could appear.
    QTest::qWait(500);
    QVERIFY(ines.ask("dialog").isNull() && pictures.isOpen());
    pictures.close();
    // Either outcome is fine: the editor closes at once, or it asks because there are marks to
    // save.
    WAIT_FOR(!pictures.isOpen() || clara->ask("dialog").isObject());
    if (pictures.isOpen()) // an earlier test has left marks
        clara->tell("press", {{"button", "Don't save"}});
    WAIT_FOR(ines.window("HomeworkImage").isEmpty());

    clara->kill(); // the assistant goes on with the same page, and all that was drawn on it
    WAIT_FOR(assistant.ask("read", {{"widget", "goOnBtn"}, {"property", "visible"}}).toBool());
    assistant.ask("click", {{"widget", "goOnBtn"}});
    WAIT_FOR(assistant.worksIn(Overview) && assistant.ask("hasInk").toBool());
    // Her own request for the map was turned down before, so she must still be on the course's
    // page.
    QCOMPARE(assistant.script("location.pathname").toString(), course);
}

// The page of one is turned, then it closes. What is written in the other one stays, and all see what
// follows.
void TestCoursePictures::twoEditorsShareAPicture()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    openBothEditors(clara);
    Activity course(clara);
    PictureEditor first(clara, "StudyActivityImage"), second(clara, "HomeworkImage"),
        watched(mia, "HomeworkImage");
    second.draw();
    const auto hasInk = [&] { return watched.isOpen() && watched.hasInk(); };
    // One stroke in the second editor shows up in the first one and at the student: all three have
    // the same picture.
    WAIT_FOR(hasInk() && first.hasInk());
    first.click("rightSwitchBtn");
    WAIT_FOR(!first.hasInk() && !first.isBusy());
    // Another list takes the place of one that shows it.
    for (const QByteArray page : {"homework/page1.png", "homework/page2.png"}) {
        course.script("lmsWidget.openHomeworkImages([{fileId: '" + page + "', fileId_source: '" + page
            + "'}], 0, true, 'key', {}, false)");
        // Without the name of the new page, a "homework/page" that is left belongs to the old
        // list. While both pages are still listed, page1.png leaves page2.png behind and the count
        // is 1.
        WAIT_FOR(QByteArray::fromBase64(first.ask("windowStatus").toString().toLatin1())
                     .replace(page, "")
                     .count("homework/page")
            == 0);
        WAIT_FOR(first.isReady());
    }
    clara.ask("close", {{"window", "StudyActivityImage"}});
    WAIT_FOR(mia.window("StudyActivityImage").isEmpty());
    // Closing one editor mustn't clear the picture for those who still look at it in the other.
    QVERIFY(hasInk());
    const QJsonValue before = watched.ask("imageView")["ink"];
    second.draw({280, 120});
    WAIT_FOR(watched.ask("imageView")["ink"] != before);
}

// One turns the page, and the other one closes: that clears the board of their picture.
void TestCoursePictures::editorComesBackToASharedPicture()
{
    TestMember clara(0, m_cloud);
    openBothEditors(clara);
    PictureEditor first(clara, "StudyActivityImage"), second(clara, "HomeworkImage");
    second.draw();
    // The second editor leaves the picture with a stroke on it, while the first one still shows
    // it.
    second.click("rightSwitchBtn");
    WAIT_FOR(second.isReady() && !second.hasInk());
    first.ask("restore"); // above the other one
    first.draw({280, 120});
    first.close("Don't save");
    WAIT_FOR(!first.isOpen());
    second.click("leftSwitchBtn");
    // The board was cleared when the first editor closed without saving, so the second one has to
    // put its own stroke back.
    WAIT_FOR(second.isReady() && second.hasInk());
}

void TestCoursePictures::drawnAnswersAreHandedIn_data()
{
    QTest::addColumn<QByteArray>("activity");
    QTest::addColumn<QByteArray>("button"); // that ends it
    QTest::addColumn<bool>("isAway");
    QTest::newRow("at the end") << QByteArray("Areas") << QByteArray("End") << false;
    QTest::newRow("while his line is broken") << QByteArray("Areas") << QByteArray("End") << true;
    QTest::newRow("for a discussion") << QByteArray("Angles") << QByteArray("Discuss") << false;
}

void TestCoursePictures::drawnAnswersAreHandedIn()
{
    QFETCH(QByteArray, activity);
    QFETCH(QByteArray, button);
    QFETCH(bool, isAway);
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia);
    // A student's own answers are drawn in a window with another name than the one in which
    // teachers mark.
    PictureEditor picture(mia, "StudyActivityExamImage-PC");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", activity);
    WAIT_FOR(student.worksIn(Answering) || student.worksIn(Testing));
    drawAnswer(student, picture);
    const QJsonArray before = keptMarks();
    if (isAway)
        loseLine(mia, clara);
    teacher.press(button);
    // Which of the two it is depends on the button: "End" or "Discuss".
    WAIT_FOR(teacher.worksIn(Ended) || teacher.worksIn(Explaining));
    // Does its work only in the row where loseLine() has suspended him.
    mia.suspend(false);
    // He never presses a button: when the activity ends, his editor has to close by itself and
    // hand in what he drew.
    WAIT_FOR(!picture.isOpen() && keptMarks() != before);
    QVERIFY(keptMarks().first().toString().startsWith("uploads/"));
}

// The class goes on, and then the student's network is gone for a while.
void TestCoursePictures::drawnAnswersOutliveALongBreak()
{
    TestMember clara(0, m_cloud), mia(2, m_cloud);
    Activity teacher(clara), student(mia);
    PictureEditor picture(mia, "StudyActivityExamImage-PC");
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(student.worksIn(Answering));
    drawAnswer(student, picture);
    const QJsonArray before = keptMarks();
    // Refused from before the end of the activity, so the answer can't be handed in until the
    // network is gone.
    m_refusesPictures = true;
    teacher.press("Discuss");
    WAIT_FOR(student.watches(Explaining));
    // The relay is only stopped, not killed as in loseLine(): it stays there but answers nobody,
    // so there is no way back to the class.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    mia.tell("cut");
    QTest::qWait(22000); // pages that hand nothing in any more end sooner
    m_refusesPictures = false;
    // Kept in a variable instead of checked at once, since a failing check would return and leave
    // the relay stopped. The uploads work again but the class is still out of reach, so the answer
    // must get there without it.
    const bool isHandedIn = waitUntil([&] { return keptMarks() != before; });
    ::kill(relay, SIGCONT);
    QVERIFY(isHandedIn);
    QVERIFY(keptMarks().first().toString().startsWith("uploads/"));
}

// Nobody need be there to press a button, and his program may end.
void TestCoursePictures::drawnAnswersWaitForTheCloud()
{
    TestMember clara(0, m_cloud);
    auto mia = std::make_unique<TestMember>(2, m_cloud);
    Activity teacher(clara);
    // Makes a new handle at every call, because the member behind it is replaced when his program
    // is killed.
    const auto picture = [&mia] { return PictureEditor(*mia, "StudyActivityExamImage-PC"); };
    const auto openPicture = [&] {
        // The callback keeps the value under its key, here "exam", so window.exam tells at the end
        // what was handed in. It is set with each opening, as a new program has a new page.
        Activity(*mia).script(
            "kvoClientAPI.callback = (key, value) => { window[key] = value; };"
            " myExam.openExamImages(JSON.stringify({examId: 7, questionId: 1, index: 0, examStage: 2,"
            " list: ['homework/page1.png']}), true, 'exam')");
        WAIT_FOR(picture().isReady());
    };
    clara.ask("openActivity");
    WAIT_FOR(teacher.worksIn(Overview));
    teacher.press("Start", "Angles");
    WAIT_FOR(Activity(*mia).worksIn(Answering));
    openPicture();
    picture().draw({150, 120});

    m_refusesPictures = true;
    picture().click("saveBtn");
    WAIT_FOR(mia->ask("dialog").isObject()); // and he goes
    int refused = m_refusedPictures;
    teacher.press("End");
    // One more refusal could be a single try at the end of the activity. With two more, 3 after 1
    // for example, the program must be trying again by itself, and without a message that somebody
    // would have to close.
    WAIT_FOR(m_refusedPictures > refused + 1);
    QVERIFY(!mia->ask("dialog").isObject());
    mia->takePicture("a drawn answer waits for the cloud");

    teacher.press("Back to the course");
    teacher.press("Start", "Angles");
    // The next activity closes the old picture although it hasn't been uploaded. That the ink
    // returns below, in a new program, shows that it was kept on the disk.
    WAIT_FOR(Activity(*mia).worksIn(Answering) && !picture().isOpen());
    mia->kill();
    mia = std::make_unique<TestMember>(2, m_cloud);
    WAIT_FOR(Activity(*mia).worksIn(Answering));
    openPicture();
    WAIT_FOR(picture().hasInk());
    refused = m_refusedPictures;
    teacher.press("End");
    // At least one try has to fail before the cloud takes pictures again, so what arrives in the
    // end comes from a later one.
    WAIT_FOR(m_refusedPictures > refused);
    m_refusesPictures = false;
    WAIT_FOR(!picture().isOpen() && Activity(*mia).script("window.exam").toString().contains("uploads/"));
}

QTEST_GUILESS_MAIN(TestCoursePictures)
#include "tst_coursepictures.moc"
