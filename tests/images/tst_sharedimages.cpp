/*
 * Lets several members of one class work against a cloud server of the test's own, and checks that
 * they see the same picture. A Viewer asks its member about one window; a test acts through one
 * member and polls the others with QTRY_VERIFY, because a change reaches them later. Places and
 * ink are compared as parts of the window or the picture, so windows of different sizes can agree.
 * The server's handler reads fields of the test class, by which a test makes downloads or uploads
 * fail; they outlast the test, so each has to end with them back at rest.
 */
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <KvoBase/cloudapi.h>

#include <QBuffer>
#include <QImage>
#include <QPainter>
#include <QTemporaryDir>
#include <QTest>

#include <atomic>
#include <csignal>
#include <memory>

namespace {

const QString HomeworkEditor = QStringLiteral("HomeworkImage");
const QString ExamEditor = QStringLiteral("ExamImage");
constexpr double Near = 0.012; // of the picture: a pixel or two

// The green corner shows in pictures which way the image is turned. Neither it nor the light grey
// used as a ground counts as ink, since "imageView" looks for strong red with little green and
// blue.
QImage picture(const QSize &size, const QColor &color)
{
    QImage image(size, QImage::Format_RGB32);
    image.fill(color);
    QPainter painter(&image);
    painter.fillRect(0, 0, size.width() / 5, size.height() / 5, Qt::darkGreen);
    return image;
}

CloudAnswer fileOf(const QImage &image)
{
    CloudAnswer answer;
    QBuffer buffer(&answer.body);
    image.save(&buffer, "PNG");
    return answer;
}

// Two pages, so there is one to turn to in either direction. Some tests count on exactly two.
QJsonArray homework()
{
    QJsonArray list;
    for (const QString id : {"homework/page1.png", "homework/page2.png"})
        list.append(QJsonObject{{"fileId", id}, {"fileId_source", id}, {"fileName", "page.png"}});
    return list;
}

QJsonObject exam()
{
    return {{"examId", 1}, {"questionId", 1}, {"examStage", 1},
        {"list", QJsonArray{"homework/page1.png", "homework/page2.png"}}};
}

// Empty or missing values are near to nothing, not even to each other. A closed window or a
// picture without ink therefore makes a comparison fail, and a test that polls goes on waiting.
bool isNear(const QJsonValue &one, const QJsonValue &other)
{
    const QJsonArray a = one.toArray(), b = other.toArray();
    if (a.isEmpty() || a.size() != b.size())
        return false;
    for (int i = 0; i < a.size(); ++i) {
        if (qAbs(a.at(i).toDouble() - b.at(i).toDouble()) > Near)
            return false;
    }
    return true;
}

// A picture window in the hands of one member.
class Viewer
{
public:
    Viewer(int seat, const CloudServer &cloud, const QString &window, const QSize &desktop = QSize())
        : member(seat, cloud)
        , m_window(window)
    {
        // The default QSize() is invalid and leaves the member's desktop at the size it starts
        // with.
        if (desktop.isValid())
            member.ask("resize", {{"width", desktop.width()}, {"height", desktop.height()}});
    }

    // Gives an empty object while the window isn't there, so that "imageView" is asked only of an
    // existing one. isReady() and hasInk() are then false, and tests use isEmpty() to see that a
    // window has closed.
    QJsonObject view()
    {
        return member.window(m_window).isEmpty() ? QJsonObject()
                                                 : member.ask("imageView", {{"window", m_window}}).toObject();
    }
    bool isFree() { return !member.ask("isBusy", {{"window", m_window}}).toBool(); } // takes input
    bool isReady() { return view().value("ready").toBool(); }
    bool seesInkAs(Viewer &other) { return isNear(view().value("ink"), other.view().value("ink")); }
    // All that the other one sees, and more only where the window has another shape.
    bool seesAs(Viewer &other)
    {
        const QJsonObject mine = view(), its = other.view();
        const auto rest = [&](int side) {
            return its.value("size")[side].toDouble() - mine.value("size")[side].toDouble();
        };
        return mine.value("angle") == its.value("angle") && isNear(mine.value("center"), its.value("center"))
            && qMin(rest(0), rest(1)) > -Near && qMin(rest(0), rest(1)) < Near;
    }
    bool hasInk() { return view().contains("ink"); }

    void click(const char *button) { member.ask("click", {{"window", m_window}, {"widget", button}}); }
    bool mayClick(const char *button)
    {
        return member.ask("read", {{"window", m_window}, {"widget", button}, {"property", "enabled"}})
            .toBool();
    }
    // The path is in pixels of the viewer, so where the ink lies on the picture depends on how the
    // picture is turned and placed at that moment. Tests therefore compare with a view taken after
    // the drawing.
    void draw()
    {
        member.ask("drawOnImage",
            {{"window", m_window}, {"path", QJsonArray{QJsonArray{280, 100}, QJsonArray{330, 130}}}});
    }

    TestMember member;

private:
    const QString m_window;
};

} // namespace

// Pictures that a class sees together.
class TestSharedImages : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void classSeesOnePicture();
    void fullScreenLeavesNoTrace();
    void saysWhatCannotBeShown_data();
    void saysWhatCannotBeShown();
    void fetchesAgainWhatHasFailed();
    void closesWhatNobodyElseWouldSee();
    void seesAgainWhatTheClassSees();
    void othersMayTurnThePage();
    void othersMayOpenTheirOwnPictures();
    void strokesSurviveACrash();
    void ownStatusesUndoNothing();
    void windowsAskedForAgainStayOne();
    void editorSurvivesALostConnection_data();
    void editorSurvivesALostConnection();
    void bigScreenHasTheControlsInItsFrame();

private:
    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QTemporaryDir m_cache;
    std::atomic_bool m_refusesUploads{false};
    std::atomic_int m_refusedPhoto{0}; // 1 is the next one
};

void TestSharedImages::initTestCase()
{
    // Set before any member is started, so that the caches stay in a folder that goes away with
    // the test.
    qputenv("XDG_CACHE_HOME", m_cache.path().toLocal8Bit());
    m_cloud.setHandler([this](const CloudRequest &request) {
        // Counts down and refuses only the request that reaches zero. With 2 the first request
        // gets the photo, the second gets 503, and later ones get the photo again.
        if (request.path == "photo.png" && m_refusedPhoto > 0 && --m_refusedPhoto == 0)
            return CloudAnswer::failure(503);
        if (request.path == "photo.png")
            return fileOf(picture({800, 500}, Qt::lightGray));
        // A successful answer whose content can't be decoded, unlike a file that is missing.
        if (request.path == "text.png")
            return CloudAnswer::success("no picture");
        if (request.path == CloudApi::UploadHomeworkFile && m_refusesUploads)
            return CloudAnswer::failure(105);
        return m_folder.answer(request);
    });
}

// What isn't saved stays on a computer.
void TestSharedImages::init()
{
    static int computers = 0;
    qputenv("XDG_DATA_HOME", m_cache.filePath(QString::number(++computers)).toLocal8Bit());
}

void TestSharedImages::classSeesOnePicture()
{
    // The desktops differ in shape, so agreement can't come from equal pixels.
    Viewer teacher(0, m_cloud, "photo"), student(1, m_cloud, "photo", {700, 560});
    teacher.member.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw();
    QTRY_VERIFY(teacher.hasInk());
    QTRY_VERIFY(student.seesInkAs(teacher));

    // This button comes before the zoom buttons wherever they are used, and those are then clicked
    // without naming a window.
    teacher.click("scalingRatioBtn1");
    for (int i = 0; i < 3; ++i)
        teacher.member.ask("click", {{"widget", "imageScaleIn"}});
    QTRY_VERIFY(student.seesAs(teacher) && student.seesInkAs(teacher));
    // The picture is now wider than the window, so the latecomer below must be given the place as
    // well as the picture and the strokes.
    QVERIFY(teacher.view().value("size")[0].toDouble() > 1);

    Viewer late(2, m_cloud, "photo", {1000, 620});
    QTRY_VERIFY(late.isReady() && late.seesAs(teacher) && late.seesInkAs(teacher));

    // Turning a picture with strokes asks first. The click goes out with tell(), and the dialog is
    // answered by the press that follows. The student's ink is checked while each dialog is open,
    // so the second round also proves that "No" has removed nothing.
    for (const char *button : {"No", "Yes"}) {
        teacher.member.tell("click", {{"window", "photo"}, {"widget", "rotateBtn"}});
        QTRY_VERIFY(teacher.member.ask("dialog").isObject());
        QVERIFY(student.hasInk());
        teacher.member.ask("press", {{"button", button}});
        QTRY_VERIFY(teacher.member.ask("dialog").isNull());
    }
    // After "Yes" the strokes are gone for all and the picture is turned by 90 degrees. The new
    // stroke then checks that ink also lands in the right place on a turned picture.
    QTRY_VERIFY(student.seesAs(teacher) && !student.hasInk());
    QCOMPARE(student.view().value("angle").toInt(), 90);
    teacher.draw();
    QTRY_VERIFY(student.seesInkAs(teacher) && late.seesInkAs(teacher));

    teacher.member.takePicture("image");
    QTRY_COMPARE(teacher.member.ask("audit"), QJsonArray());
    teacher.member.ask("close", {{"window", "photo"}});
    QTRY_VERIFY(student.view().isEmpty() && late.view().isEmpty());
}

// Also when somebody got the picture meanwhile, in a window of another shape.
void TestSharedImages::fullScreenLeavesNoTrace()
{
    Viewer teacher(0, m_cloud, "photo"), student(1, m_cloud, "photo");
    teacher.member.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.mayClick("rotateBtn"));
    // There is no ink yet, so this turn raises no question and ask() will do, unlike in
    // classSeesOnePicture().
    student.click("rotateBtn");
    student.click("scalingRatioBtn1");
    for (int i = 0; i < 5; ++i)
        student.member.ask("click", {{"widget", "imageScaleIn"}});
    QTRY_VERIFY(teacher.seesAs(student));
    // The size before full screen is kept as a plain value, because both members must come back to
    // it later and neither can be asked for it then.
    const QJsonValue size = student.view()["size"];
    const auto isAsBefore = [&size](Viewer &viewer) { return isNear(viewer.view()["size"], size); };

    teacher.member.ask("fullScreen", {{"on", true}});
    QTRY_VERIFY(!isAsBefore(teacher) && !isAsBefore(student));
    // The student loses the connection during full screen and gets the picture anew in that state.
    // He must still return to the size from before, which he can't have learned from the window he
    // now has.
    student.member.ask("cut");
    QTRY_VERIFY(student.isReady() && !isAsBefore(student));
    teacher.member.ask("fullScreen", {{"on", false}});
    QTRY_VERIFY(isAsBefore(teacher) && isAsBefore(student));
}

void TestSharedImages::saysWhatCannotBeShown_data()
{
    QTest::addColumn<QString>("source");
    QTest::newRow("nothing there") << "missing.png";
    QTest::newRow("no picture") << "text.png";
    // A file on the member's own disk must end in the same message as an address that leads
    // nowhere.
    QTest::newRow("a file of this computer") << "file:///etc/hostname";
    QTest::newRow("no address") << "";
}

void TestSharedImages::saysWhatCannotBeShown()
{
    QFETCH(QString, source);
    Viewer teacher(0, m_cloud, "photo");
    teacher.member.ask("showImage", {{"window", "photo"}, {"src", source}});
    QTRY_VERIFY(teacher.member.ask("dialog").isObject());
    QVERIFY(!teacher.isReady());
    teacher.member.ask("press", {{"button", "OK"}});
    // Counted after the dialog is closed, so that the requests that led up to it don't pass for a
    // new try.
    const int tries = m_cloud.requests(source).size();
    if (source == "missing.png") { // it is tried again, but told once
        QTRY_VERIFY(m_cloud.requests(source).size() > tries);
        QTRY_VERIFY(
            teacher.member.ask("read", {{"window", "photo"}, {"widget", "failure"}, {"property", "visible"}})
                .toBool());
        // The further failure shows only inside the window. This is checked after the notice is
        // visible, when a second dialog would have had its chance.
        QVERIFY(teacher.member.ask("dialog").isNull());
    }
    teacher.member.ask("close", {{"window", "photo"}});
    QTRY_VERIFY(teacher.view().isEmpty());
}

// Nobody is asked anything for what others have opened.
void TestSharedImages::fetchesAgainWhatHasFailed()
{
    Viewer teacher(0, m_cloud, "photo"), student(1, m_cloud, "photo");
    // The teacher opens the picture and fetches it first; the student's request is the second one
    // and is refused.
    m_refusedPhoto = 2;
    teacher.member.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(teacher.isReady() && !student.member.window("photo").isEmpty());
    const auto hasFailed = [&] {
        return student.member
            .ask("read", {{"window", "photo"}, {"widget", "failure"}, {"property", "visible"}})
            .toBool();
    };
    QTRY_VERIFY(hasFailed());
    student.member.takePicture("image failed");
    QVERIFY(student.member.ask("dialog").isNull());
    // The student does nothing himself. He must still get the picture, lose the notice and see the
    // turn that was made while he had no picture.
    teacher.click("rotateBtn");
    QTRY_VERIFY(student.isReady() && !hasFailed() && student.seesAs(teacher));
}

// Its opener has lost his authority while it loaded, and couldn't close it himself.
void TestSharedImages::closesWhatNobodyElseWouldSee()
{
    Viewer teacher(0, m_cloud, "photo"), student(1, m_cloud, "photo");
    const QJsonObject user{{"user", double(student.member.userId())}};
    teacher.member.ask("authorize", user);
    QTRY_VERIFY(student.member.state("authority").toBool());

    // Shared, because the server keeps the answer and may ask it again after this test has
    // returned.
    const auto mayCome = std::make_shared<std::atomic_bool>(false);
    CloudAnswer slow;
    // No value means that the answer isn't ready yet. This holds the picture back until the test
    // lets it come.
    slow.later = [mayCome, file = fileOf(picture({800, 500}, Qt::lightGray))] {
        return *mayCome ? std::optional(file) : std::nullopt;
    };
    m_cloud.setAnswers("slow.png", {slow});
    student.member.ask("showImage", {{"window", "photo"}, {"src", "slow.png"}});
    // The window is already there while its picture loads. The authority has to go in just this
    // state, which the check of isReady() below confirms.
    QVERIFY(!student.view().isEmpty());
    teacher.member.ask("authorize", {{"user", user["user"]}, {"on", false}});
    QTRY_VERIFY(!student.member.state("authority").toBool());
    QVERIFY(!student.isReady());
    *mayCome = true;
    // Once the picture has come, the window must close by itself, since the student may no longer
    // share it.
    QTRY_VERIFY(student.member.window("photo").isEmpty());
    student.member.takePicture("image not shared");
}

// His authority goes just as he zooms, before the class has heard of it.
void TestSharedImages::seesAgainWhatTheClassSees()
{
    Viewer teacher(0, m_cloud, "photo"), student(1, m_cloud, "photo");
    teacher.member.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QJsonObject user{{"user", double(student.member.userId())}};
    teacher.member.ask("authorize", user);
    QTRY_VERIFY(student.mayClick("rotateBtn"));
    student.click("scalingRatioBtn1");
    // Prepared before the zoom, so that the withdrawal follows it with nothing in between.
    user.insert("on", false);
    student.member.ask("click", {{"widget", "imageScaleIn"}});
    teacher.member.ask("authorize", user);
    QTRY_VERIFY(!student.mayClick("rotateBtn"));
    // Whether or not the zoom still reached the class, both must end up with the same view.
    QTRY_VERIFY(student.seesAs(teacher));
}

// Whoever may operate the window, while the opener corrects what it shows.
void TestSharedImages::othersMayTurnThePage()
{
    Viewer teacher(0, m_cloud, HomeworkEditor), student(1, m_cloud, HomeworkEditor);
    teacher.member.ask("editHomework", {{"list", homework()}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.mayClick("rightSwitchBtn"));

    QTRY_VERIFY(teacher.isFree());
    teacher.click("rotateBtn");
    teacher.draw();
    // Taken after the turn and the stroke. It is the state that must come back twice: after a
    // refused upload, and after leaving the page and returning to it.
    const QJsonObject first = teacher.view();
    QTRY_VERIFY(student.isFree() && student.seesInkAs(teacher));

    // What can't be saved comes back, and he reads why, also while the other picture is still on its way.
    const auto mayCome = std::make_shared<std::atomic_bool>(false);
    // Asks the sample folder for the ordinary page, so that the slow answer gives the same file,
    // only later.
    CloudRequest page;
    page.path = "homework/page2.png";
    CloudAnswer slow;
    slow.later
        = [mayCome, file = m_folder.answer(page)] { return *mayCome ? std::optional(file) : std::nullopt; };
    m_cloud.setAnswers(page.path, {slow});
    m_refusesUploads = true;
    // The student turns the page, but the strokes are saved on the teacher's side, so that is
    // where the refusal is reported.
    student.click("rightSwitchBtn");
    QTRY_VERIFY(teacher.member.ask("dialog").isObject());
    teacher.member.ask("press", {{"button", "OK"}});
    *mayCome = true;
    QTRY_VERIFY(isNear(teacher.view()["ink"], first["ink"]) && student.seesInkAs(teacher));
    m_refusesUploads = false;
    // A click while a window is busy would be lost, so both must take input again before the next
    // step.
    QTRY_VERIFY(teacher.isFree() && student.isFree() && student.mayClick("rightSwitchBtn"));

    student.click("rightSwitchBtn");
    QTRY_VERIFY(!teacher.hasInk() && !student.hasInk() && student.seesAs(teacher));
    QTRY_VERIFY(teacher.isFree() && student.isFree() && student.mayClick("leftSwitchBtn"));
    teacher.draw();
    const QJsonObject second = teacher.view();
    // The same refusal in the other direction, now with nothing held back. The strokes must stay
    // on the second page, and the save button must still be enabled because they are unsaved.
    m_refusesUploads = true;
    student.click("leftSwitchBtn");
    QTRY_VERIFY(teacher.member.ask("dialog").isObject());
    teacher.member.ask("press", {{"button", "OK"}});
    QTRY_VERIFY(isNear(teacher.view()["ink"], second["ink"]) && teacher.mayClick("saveBtn"));
    QTRY_VERIFY(student.seesAs(teacher) && student.seesInkAs(teacher));

    m_refusesUploads = false;
    QTRY_VERIFY(teacher.isFree() && student.isFree() && student.mayClick("leftSwitchBtn"));
    student.click("leftSwitchBtn");
    // The way back succeeds now, and the first page must return with both its ink and its turn, so
    // both were stored when it was left.
    QTRY_VERIFY(isNear(teacher.view()["ink"], first["ink"]) && teacher.view()["angle"] == first["angle"]);
    QTRY_VERIFY(student.seesAs(teacher) && student.seesInkAs(teacher));

    // Nobody leads the class to a picture that isn't there.
    QByteArray status = QByteArray::fromBase64(
        student.member.ask("windowStatus", {{"window", HomeworkEditor}}).toString().toLatin1());
    const int index = status.size() - 40; // turn and place follow
    // There are only two pictures, so 7 is no index in the list. The rest of the status stays as
    // the student's window gave it.
    status[index] = 7;
    student.member.ask(
        "sendStatus", {{"window", HomeworkEditor}, {"data", QString::fromLatin1(status.toBase64())}});
    // Sent after the false status and used as a marker: when the teacher has this window, the
    // status before it has arrived too. Without it the check below could pass simply by being too
    // early.
    student.member.ask("share", {{"window", "behind it"}});
    QTRY_VERIFY(!teacher.member.window("behind it").isEmpty());
    QVERIFY(teacher.seesInkAs(student) && teacher.mayClick("rightSwitchBtn"));
}

// All see the newest ones, and whose pictures they replace loses nothing.
void TestSharedImages::othersMayOpenTheirOwnPictures()
{
    Viewer teacher(0, m_cloud, HomeworkEditor), student(1, m_cloud, HomeworkEditor);
    QJsonArray pictures = homework();
    teacher.member.ask("editHomework", {{"list", pictures}});
    QTRY_VERIFY(teacher.isReady() && teacher.isFree() && student.isReady());
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.mayClick("rotateBtn"));
    teacher.draw();
    QTRY_VERIFY(student.seesInkAs(teacher));

    // The student's list holds only the second page, so the counts of 2 and 1 tell below whose
    // pictures are meant.
    pictures.removeFirst();
    student.member.ask("editHomework", {{"list", pictures}});
    QTRY_VERIFY(!student.hasInk() && !teacher.hasInk() && student.isFree() && teacher.isFree());
    // The teacher's stroke was never saved by hand. Its board file must be there all the same, so
    // replacing the pictures has saved it.
    const QJsonValue saved = teacher.member.ask("editedPictures")["homework"];
    QVERIFY(saved.toArray().size() == 2 && saved[0]["edb"].toString() != "");
    student.click("rotateBtn");
    QTRY_COMPARE(teacher.view()["angle"].toInt(), 90);
    teacher.draw();
    // The teacher draws, but the pictures are the student's now, so only the student has something
    // to save.
    QTRY_VERIFY(student.seesInkAs(teacher) && student.mayClick("saveBtn"));
    QVERIFY(!teacher.mayClick("saveBtn"));
    student.click("saveBtn");
    QTRY_VERIFY(student.isFree() && !student.mayClick("saveBtn"));
    teacher.member.ask("close", {{"window", HomeworkEditor}}); // without a question: the student has saved it
    QTRY_VERIFY(student.view().isEmpty());
    QTRY_COMPARE(student.member.ask("editedPictures")["homework"].toArray().size(), 1);
}

void TestSharedImages::strokesSurviveACrash()
{
    // Held by pointer so that the same seat can be filled again within the test.
    auto teacher = std::make_unique<Viewer>(0, m_cloud, HomeworkEditor);
    Viewer student(1, m_cloud, HomeworkEditor);
    teacher->member.ask("editHomework", {{"list", homework()}});
    QTRY_VERIFY(teacher->isReady() && teacher->isFree() && student.isReady());
    teacher->click("rotateBtn");
    teacher->draw();
    const QJsonObject drawn = teacher->view();
    QTRY_VERIFY(student.seesInkAs(*teacher));

    // The kill must come first: the assignment builds the new member before it destroys the old
    // one, and both have seat 0.
    teacher->member.kill();
    teacher = std::make_unique<Viewer>(0, m_cloud, HomeworkEditor);
    // Nobody opens the homework again. The window has to come back from the class, and the unsaved
    // strokes with it.
    QTRY_VERIFY(isNear(teacher->view()["ink"], drawn["ink"]));
    QTRY_VERIFY(teacher->mayClick("saveBtn"));
    // Looked at again once the save button is enabled, so that strokes that show only for a moment
    // don't pass.
    QVERIFY(isNear(teacher->view()["ink"], drawn["ink"]) && teacher->view()["angle"] == drawn["angle"]);
    QTRY_VERIFY(student.seesInkAs(*teacher));
}

// Those of an exam come back to their sender, who has gone on since.
void TestSharedImages::ownStatusesUndoNothing()
{
    Viewer teacher(0, m_cloud, ExamEditor), student(1, m_cloud, ExamEditor);
    teacher.member.ask("editExam", {{"exam", exam()}});
    QTRY_VERIFY(teacher.isReady() && teacher.isFree() && student.isReady());

    // The stopped relay keeps its connections but passes nothing on, so the teacher's statuses
    // pile up while he goes on working.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    teacher.click("restoreBtn");
    teacher.click("scalingRatioBtn1");
    teacher.member.ask("click", {{"widget", "imageScaleOut"}}); // the class hears of it a little later
    const QJsonObject seen = teacher.view();
    ::kill(relay, SIGCONT);
    // When the student agrees with the teacher, the held statuses have gone round. An old one that
    // was applied on its return would have changed the teacher's scale.
    QTRY_VERIFY(student.seesAs(teacher));
    QCOMPARE(teacher.view()["scale"], seen["scale"]);
}

// While the connection is lost the classroom is empty, and the teacher opens all once more.
void TestSharedImages::windowsAskedForAgainStayOne()
{
    TestMember teacher(0, m_cloud);
    // Used twice with the same arguments, so the second call asks for windows that the class
    // already has.
    const auto openAll = [&teacher] {
        teacher.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
        teacher.ask("openHomework", {{"url", "/homework"}});
    };
    const auto isSeen = [&teacher] { return teacher.visiblePart("Homework") > 0; };
    openAll();
    QTRY_VERIFY(isSeen());
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // The relay is stopped before the cut, so the member can't come back until the test lets it,
    // and the second openAll() surely falls into the gap.
    teacher.tell("cut");
    QTRY_VERIFY(!isSeen());
    openAll();
    ::kill(relay, SIGCONT);
    QTRY_VERIFY(isSeen());
    // One photo and one homework. Four would mean that the windows from the class and those asked
    // for again exist side by side.
    QCOMPARE(teacher.ask("windows").toArray().size(), 2);
}

void TestSharedImages::editorSurvivesALostConnection_data()
{
    QTest::addColumn<QString>("window");
    QTest::addColumn<QByteArray>("command");
    QTest::addColumn<QJsonObject>("arguments");
    QTest::newRow("homework") << HomeworkEditor << QByteArray("editHomework")
                              << QJsonObject{{"list", homework()}};
    QTest::newRow("exam") << ExamEditor << QByteArray("editExam") << QJsonObject{{"exam", exam()}};
}

// The same course for both editors: strokes must survive a lost connection, can then be saved by
// turning the page, and reach the page that asked for the editing.
void TestSharedImages::editorSurvivesALostConnection()
{
    QFETCH(QString, window);
    QFETCH(QByteArray, command);
    QFETCH(QJsonObject, arguments);
    Viewer teacher(0, m_cloud, window), student(1, m_cloud, window);
    teacher.member.ask(command, arguments);
    QTRY_VERIFY(teacher.isReady() && teacher.isFree() && student.isReady());
    teacher.click("rotateBtn");
    teacher.draw();
    const QJsonObject drawn = teacher.view();
    QTRY_VERIFY(student.seesInkAs(teacher));

    teacher.member.ask("cut");
    QTRY_VERIFY(isNear(teacher.view()["ink"], drawn["ink"]));
    // The enabled save button shows that the strokes came back as unsaved work, not just as a
    // picture.
    QTRY_VERIFY(teacher.view()["angle"] == drawn["angle"] && teacher.mayClick("saveBtn"));
    teacher.click("rightSwitchBtn"); // saves it
    QTRY_VERIFY(!teacher.hasInk() && teacher.mayClick("leftSwitchBtn") && teacher.isFree());
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(isNear(teacher.view()["ink"], drawn["ink"]) && student.seesInkAs(teacher));

    // The page was loaded anew, and gets them all the same.
    teacher.member.ask("openRequester", {{"window", window == HomeworkEditor ? "Homework" : "ExamResource"}});
    QTRY_VERIFY(teacher.isFree());
    teacher.member.ask("close", {{"window", window}});
    QTRY_VERIFY(teacher.view().isEmpty());
    const QJsonValue edited = teacher.member.ask("editedPictures");
    // Each row fills one side of this: homework lists both pages, the exam only one picture. A
    // missing key gives an empty array, so the other side is simply false.
    QVERIFY(edited["homework"].toArray().size() == 2
        || edited["exam"]["questionList"][0]["imgList"].toArray().size() == 1);
}

void TestSharedImages::bigScreenHasTheControlsInItsFrame()
{
    Viewer editor(0, m_cloud, HomeworkEditor);
    // Comes before any window is opened, so both are created in this mode. The photo is opened
    // first and has the same kind of controls, while the editor is the one that is operated.
    editor.member.ask("electronic");
    editor.member.ask("showImage", {{"window", "photo"}, {"src", "photo.png"}});
    QTRY_VERIFY(!editor.member.window("photo").isEmpty());
    editor.member.ask("editHomework", {{"list", homework()}});
    QTRY_VERIFY(editor.isReady() && editor.isFree());

    editor.click("restoreBtn");
    // A known scale to start from, so that the zoom below must lead to less than 1.
    QTRY_COMPARE(editor.view().value("scale").toDouble(), 1.0);
    editor.click("switchBtn");
    editor.click("scalingRatioBtn");
    editor.member.ask("click", {{"widget", "imageScaleOut"}});
    QVERIFY(editor.view().value("scale").toDouble() < 1);
    editor.member.takePicture("electronic");
    // Polled, because the layout may need a moment to settle; an empty list means that the audit
    // has nothing to report.
    QTRY_COMPARE(editor.member.ask("audit"), QJsonArray());
}

QTEST_MAIN(TestSharedImages)
#include "tst_sharedimages.moc"
