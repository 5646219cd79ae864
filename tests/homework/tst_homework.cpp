/*
 * Runs the homework and exam editors of several class members at once and checks what becomes of
 * their marks, turns and texts. Each seat is a program of its own, steered by named requests
 * through TestMember, while one CloudServer answers them from a sample folder. Switches in
 * TestHomework make that cloud slow, forgetful or unwilling, and init() puts them back. Editor
 * joins one program with one window, and the free functions set up situations that several tests
 * share. Marks are compared by the centre of all red pixels, on the screen and in saved files.
 * What another program brings about comes late, so it is polled.
 */
#include <support/guest.h>
#include <support/relay.h>
#include <support/slowlines.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <KvoBase/cloudapi.h>
#include <KvoPainter/edbfile.h>

#include <QImage>
#include <QJsonDocument>
#include <QRandomGenerator>
#include <QTemporaryDir>
#include <QTest>

#include <atomic>

namespace {

// Two centres count as the same if both coordinates differ by less than this. On a picture of 900
// x 1200 pixels that is 13.5 across and 18 down, so strokes that a test has to tell apart must
// move the common centre further than that.
constexpr double Near = 0.015; // of the picture
// The windows that the whole class sees, as the requests name them. The ones that only their owner
// sees have the same names with -PC behind them.
const QString HomeworkEditor = QStringLiteral("HomeworkImage");
const QString ExamEditor = QStringLiteral("ExamImage");

// The cases of turnsOnlyWhatWasTurned(). Its table holds them as int, so the type needn't be made
// known to QVariant.
enum Since { GivenUp, LeftAfterThat, SameBoard }; // a picture was turned

// The entries as a page names them before anything was saved: fileId and fileId_source are the
// same. Tests vary them from there. Without fileId_source pictures share a board, and with another
// fileId but the old source an entry stands for a picture that was saved since.
QJsonArray samplePictures(int count)
{
    QJsonArray list;
    // Counted from 1 like the files, while the index in requests and lists starts at 0: page2.png
    // is at index 1.
    for (int number = 1; number <= count; ++number) {
        const QString id = QStringLiteral("homework/page%1.png").arg(number);
        list.append(QJsonObject{{"fileId", id}, {"fileId_source", id}, {"fileName", "page.png"}});
    }
    return list;
}

// Only the first point is tested for null. So isNear(teacher.ink(), ink) fails as long as the
// window shows no red, and QTRY_VERIFY goes on waiting. The reverse, !isNear(...), is also true
// for a window without ink.
bool isNear(const QPointF &one, const QPointF &other)
{
    return !one.isNull() && qAbs(one.x() - other.x()) < Near && qAbs(one.y() - other.y()) < Near;
}

// Where the middle of all that is red lies, from 0 to 1. Null without red.
QPointF inkOf(const QImage &image)
{
    QPointF sum;
    int count = 0;
    // An image that couldn't be read has the height 0. The loop doesn't run then, and the result
    // is null as for a picture without red.
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            const QRgb pixel = image.pixel(x, y);
            // Scaling and compression move the colours a little, so there is room around pure red:
            // (230, 60, 60) counts, the pale (255, 120, 120) at the edge of a line doesn't.
            if (qRed(pixel) > 200 && qGreen(pixel) < 90 && qBlue(pixel) < 90) {
                // Fractions of the size make a scaled view comparable with the file: x = 450 of
                // 900 pixels and x = 200 of 400 both give 0.5.
                sum += QPointF(double(x) / image.width(), double(y) / image.height());
                ++count;
            }
        }
    }
    // The null point also keeps the sum from being divided by 0.
    return count ? sum / count : QPointF();
}

// A pupil's own program can hand in what takes minutes to show.
QByteArray boardOfAThousandTexts()
{
    EdbFile board;
    board.page = QSize(800, 600);
    // EdbFile writes the file itself, so its format is right. It is the amount, a thousand texts
    // of BoardLimits::TextLength letters each, that the editor has to turn down.
    board.edits.resize(1000);
    // Raised before each use, so the edits are numbered from 1 to 1000 and no two share a number.
    quint64 clock = 0;
    for (BoardEdit &edit : board.edits)
        edit = PlaceText{{++clock, 1}, 20, 0xffff0000, {}, 500, QString(BoardLimits::TextLength, 'x')};
    return board.toBytes();
}

// Sets moderation_state to 1 for the third sample picture and to 0 for the others, then packs the
// list into a new answer. The picture is known by its id and not by its place, because a test may
// ask for it in any order.
CloudAnswer withBlockedPicture(const CloudAnswer &answer)
{
    QJsonArray files = QJsonDocument::fromJson(answer.body)["data"].toArray();
    for (QJsonValueRef value : files) {
        QJsonObject file = value.toObject();
        file.insert("moderation_state", int(file["file_id"] == "homework/page3.png"));
        // toObject() gave a copy. Only the assignment through the reference brings the changed
        // entry back into the array.
        value = file;
    }
    return CloudAnswer::success(files);
}

// Each member has a computer of his own, a new one in each test.
std::unique_ptr<TestMember> startMember(
    int seat, const CloudServer &cloud, const QString &client = "--client=0")
{
    // One folder for the whole run, since it is static. A program that is started again in the
    // same test finds there what the one before it has kept, and all of it is removed when the
    // tests end.
    static const QTemporaryDir computers;
    // Test, row, seat and client make the name, as in "savedMarksOfAnExamStay-without
    // it-0--client=0". The same seat started twice in one row gets the same computer, on which the
    // tests with a crash rely. Another client number gives the same person a second computer.
    const QString computer = QStringLiteral("%1-%2-%3%4")
                                 .arg(QTest::currentTestFunction(), QTest::currentDataTag())
                                 .arg(seat)
                                 .arg(client);
    // This changes the environment of the test itself, from which the new program gets it, and it
    // stays so after the call. A test that looks for kept files with qEnvironmentVariable()
    // therefore finds the folder of whoever was started last.
    for (const char *folder : {"XDG_CACHE_HOME", "XDG_DATA_HOME"})
        qputenv(folder, computers.filePath(computer).toLocal8Bit());
    // The variables must be set by now: a program that already runs doesn't notice a later change.
    return std::make_unique<TestMember>(seat, cloud, QStringList(client));
}

// An editor in the hands of one member.
class Editor
{
public:
    // Starts a program for the seat and owns it, so it ends with this object. Tests use that to
    // replace a program in the middle, by a block of their own or by a unique_ptr.
    Editor(int seat, const CloudServer &cloud, const QString &window = HomeworkEditor)
        : m_own(startMember(seat, cloud))
        , member(*m_own)
        , m_window(window)
    { }
    // Starts nothing and ends nothing: the program belongs to somebody else, who must keep it for
    // longer than this object lives. What happens to the member, such as leaving the class,
    // concerns all of his windows.
    Editor(TestMember &member, const QString &window) // another one of his
        : member(member)
        , m_window(window)
    { }

    // Without the window there is nothing to ask, and an empty object comes back. The getters then
    // give false, 0 and the null point, so a test may poll them before the window has opened.
    QJsonObject view()
    {
        return isOpen() ? member.ask("imageView", {{"window", m_window}}).toObject() : QJsonObject();
    }
    // In an exam each address becomes an entry whose source is the sample page of the same
    // position. With {"homework/page1.png", saved address} the second entry still has page2.png as
    // its source, so a picture that was saved under a new address is known again. In the homework
    // window the argument is left aside, and the first two sample pictures open as they were at
    // first.
    void openPictures(QJsonArray list = {"homework/page1.png", "homework/page2.png"}) // of an exam
    {
        for (int i = 0; i < list.size(); ++i)
            list[i] = QJsonObject{
                {"url", QJsonValue(list[i])}, {"source", QStringLiteral("homework/page%1.png").arg(i + 1)}};
        // Stage 1 is what the class sees together; with stage 2 the tests expect the window that
        // has -PC in its name. The numbers stay the same from call to call, so opening again means
        // the same question.
        const QJsonObject exam{{"examId", 1}, {"questionId", 1}, {"examStage", 1}, {"list", list}};
        if (isExam())
            member.ask("editExam", {{"exam", exam}});
        else
            member.ask("editHomework", {{"list", samplePictures(2)}});
    }
    bool isExam() const { return m_window == ExamEditor; }
    bool isOpen() { return !member.window(m_window).isEmpty(); }
    bool isReady() { return view().value("ready").toBool(); }
    // A closed window gives 0 as well. To learn that an open picture isn't turned, ask isReady()
    // with it.
    int angle() { return view().value("angle").toInt(); }
    QPointF ink()
    {
        // An array without values gives undefined for both places, and that becomes 0. So no ink
        // arrives here as the null point, which hasInk() and isNear() understand.
        const QJsonArray ink = view().value("ink").toArray();
        return {ink.at(0).toDouble(), ink.at(1).toDouble()};
    }
    bool hasInk() { return !ink().isNull(); }

    // Draws one short line from (280, y) to (330, y + 30). The same y again covers the former line
    // and leaves the centre where it was; a test that wants to see a second line in ink() has to
    // take another y.
    void draw(int y)
    {
        waitUntilFree();
        member.ask("drawOnImage",
            {{"window", m_window}, {"path", QJsonArray{QJsonArray{280, y}, QJsonArray{330, y + 30}}}});
    }
    // Draws further to the left and flatter than draw(), from (150, y) to (200, y + 10). The
    // result is the centre of everything red on the picture, also of what others have drawn there,
    // and not that of the new line alone.
    QPointF drawBesideTools(int y) // which a student gets with his authority
    {
        waitUntilFree();
        member.ask("drawOnImage",
            {{"window", m_window}, {"path", QJsonArray{QJsonArray{150, y}, QJsonArray{200, y + 10}}}});
        return ink();
    }
    // Waits first, because a window that is uploading or still receiving is busy. It gives no
    // result, so the caller has to wait for what the button brings about.
    void click(const char *button)
    {
        waitUntilFree();
        member.tell("click", {{"window", m_window}, {"widget", button}});
    }
    bool isBusy() { return member.ask("isBusy", {{"window", m_window}}).toBool(); }
    // A QVERIFY in a helper only leaves the helper. If the time runs out, the failure is noted,
    // but the test that has called goes on with its next line.
    void waitUntilFree()
    {
        QVERIFY(waitUntil([this] { return !isBusy(); }));
    }
    // Reads whether the button is enabled. The tests use that as news of the state: saveBtn tells
    // whether something is left to save, leftSwitchBtn and rightSwitchBtn whether there is a page
    // on that side.
    bool mayClick(const char *button)
    {
        return member.ask("read", {{"window", m_window}, {"widget", button}, {"property", "enabled"}})
            .toBool();
    }
    void close() { member.tell("close", {{"window", m_window}}); }
    // The request names no window, so a dialog that belongs to another window of this member
    // counts, too.
    bool isAsked() { return member.ask("dialog").isObject(); }
    void answer(const char *button) { member.tell("press", {{"button", button}}); }
    void closeAndSave() { closeAndAnswer("Save"); }
    // Works with and without a question. If the window closes by itself because there is nothing
    // to ask about, the answer is left out. Afterwards the window has gone, so the test can look
    // at once at what the page has got back.
    void closeAndAnswer(const char *button)
    {
        waitUntilFree();
        close();
        // One of the two has to come first: the window goes, or a dialog appears. Without this
        // wait the test below might look before the program has done either, and answer a dialog
        // that isn't there.
        QTRY_VERIFY(!isOpen() || isAsked());
        if (isOpen())
            answer(button);
        QTRY_VERIFY(!isOpen());
    }
    // Tests read the tips once beforehand to be rid of older ones, since a request gives what has
    // come since the last one. In a polled condition this call therefore stands last, behind the
    // cheaper ones: read too early, the tip would be used up.
    bool isToldThatItIsKept()
    {
        return member.ask("tips").toArray().contains("What was written on the picture isn't saved yet. This "
                                                     "computer keeps it until you open the picture again.");
    }
    // What the page has got back last, in the order of its list. It outlives the window and the
    // class, and is empty as long as nothing came back.
    QJsonArray homework() { return member.ask("editedPictures").toObject().value("homework").toArray(); }

private:
    // Must be declared before member: the fields are set up in this order, and member refers to
    // what this one owns. It stays empty in an Editor that uses somebody else's program.
    const std::unique_ptr<TestMember> m_own;

public:
    TestMember &member;

private:
    const QString m_window;
};

// Hands on to the function of the same name that takes members.
void letWrite(Editor &teacher, Editor &other)
{
    letWrite(teacher.member, other.member);
}

// The teacher opens pictures of a homework, on which the student may write, too.
bool openForBoth(Editor &teacher, Editor &student, int count = 2, int index = 0)
{
    // The right comes before the pictures, so that the student's buttons can become enabled as
    // soon as they show. JSON knows only floating-point numbers, hence the cast of the id.
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    teacher.member.ask("editHomework", {{"list", samplePictures(count)}, {"index", index}});
    // There must be a page to the right of the first one shown, or this doesn't become true: 0 of
    // 2 and 1 of 3 will do, 1 of 2 won't. The caller has to check the result, which is false when
    // the time has run out.
    const auto mayBegin = [&] {
        return teacher.isReady() && student.isReady() && student.mayClick("rotateBtn")
            && student.mayClick("rightSwitchBtn");
    };
    return waitUntil(mayBegin);
}

// The programs go on running, only the class is a new one. So what comes back afterwards was kept
// by a page, a computer or the cloud, not by the class. The student's right is given anew by the
// tests that need it.
bool beginNewClass(Editor &teacher, Editor &student)
{
    // Both leave before the class is ended, and both come back only after it. Somebody who stayed
    // in between could bring the old state along.
    for (Editor *editor : {&teacher, &student})
        editor->member.ask("leave");
    endClass(TestMember::room());
    for (Editor *editor : {&teacher, &student})
        editor->member.ask("join");
    return waitUntil([&] { return teacher.member.state("authority").toBool(); });
}

// With 60 KB that nobody can read.
void fillSecondPicture()
{
    Guest guest(intrude(TestMember::room()), 1009, ClassroomSession::Assistant);
    // A board is named after the window and the source of its picture, so this lands on the second
    // sample picture alone. It shows nothing there, but whoever turns to that page has to receive
    // it, and with SlowLines that takes long enough for a test to act meanwhile.
    guest.send({{Message::Stroke, "WhiteBoard-HomeworkImage-homework/page2.png", QByteArray(60000, 'x')}});
    guest.messagesUntilNow();
}

// In the same window, then the first two again, from their first files.
bool openOthersBetween(Editor &teacher, Editor &student)
{
    // The list is replaced twice: by the third picture alone, then by the first two under their
    // first ids. The page doesn't name any saved file that way, so what shows on them afterwards
    // has to come from what the members and the class remember.
    const QJsonArray pictures = samplePictures(3);
    for (const QJsonArray &list : {QJsonArray{pictures[2]}, QJsonArray{pictures[0], pictures[1]}}) {
        teacher.member.ask("editHomework", {{"list", list}});
        // Each list has to be settled before the next one is asked for. The teacher must be free,
        // too, as opening may set off a save of the list before.
        if (!waitUntil([&] {
                return teacher.isReady() && student.isReady() && !teacher.isBusy() && student.angle() == 0;
            }))
            return false;
    }
    return true;
}

// Of a picture of an exam, as its page has got it back.
QString savedAddress(Editor &editor, int index = 0)
{
    // The report holds only pictures that were changed, so the place in the array says nothing: of
    // two pictures with one mark a single entry comes back. The index field tells which one it is.
    // Without a match the result is empty, which means that nothing was saved for it.
    const QJsonValue list = editor.member.ask("editedPictures")["exam"]["questionList"][0]["imgList"];
    for (const QJsonValue &picture : list.toArray()) {
        if (picture["index"] == index)
            return picture["imgUrl"].toString();
    }
    return {};
}

// The service gives a picture of an exam to whoever asks as it was saved last.
class ExamPicture
{
public:
    void open(Editor &editor)
    {
        // A list of one picture at its newest address. Its position makes page1.png its source
        // each time, so all who open it work on the same picture, however often it was saved.
        editor.openPictures({m_newest});
        QTRY_VERIFY(editor.isReady() && editor.mayClick("rotateBtn") && !editor.isBusy());
    }
    void takeFrom(Editor &editor) // what the page there got back
    {
        // To be called once the save is through, and before somebody else opens the picture. The
        // report is still there after its member has left the class.
        m_newest = savedAddress(editor);
        QVERIFY(!m_newest.isEmpty());
    }

private:
    // Until takeFrom() was called, this is the picture without any marks.
    QString m_newest = QStringLiteral("homework/page1.png");
};

// The pictures of an exam in the next lesson, and the mark on the second one.
std::pair<QJsonArray, QPointF> markSecondPicture(Editor &teacher, Editor &other)
{
    teacher.openPictures();
    waitUntil([&] { return teacher.isReady() && teacher.mayClick("rightSwitchBtn"); });
    teacher.click("rightSwitchBtn");
    // The left button can only be enabled when the second page shows. From the right one alone
    // nobody could tell that the page has been turned.
    waitUntil([&] { return teacher.isReady() && teacher.mayClick("leftSwitchBtn"); });
    teacher.draw(60);
    // Asked for while the window is still open: a closed one has no ink.
    const QPointF ink = teacher.ink();
    teacher.closeAndSave();
    // Only the second picture was changed, so only it has a new address, and the first one keeps
    // its old one. Both are taken before the new class begins.
    const QJsonArray pictures{"homework/page1.png", savedAddress(teacher, 1)};
    beginNewClass(teacher, other);
    letWrite(teacher, other);
    return {pictures, ink};
}

} // namespace

// A teacher corrects pictures, and nothing of it gets lost.
class TestHomework : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test runs this once, before the first test.
    void initTestCase();
    // Runs before each test, and before each row of a table.
    void init();
    void teacherCorrectsAHomework();
    void keepsWhatCannotBeSaved();
    void classEndsDuringAnUpload();
    void correctionsSurviveACrash_data();
    void correctionsSurviveACrash();
    void keepsNothingThatWasRubbedOut_data();
    void keepsNothingThatWasRubbedOut();
    void textStaysInItsPlace();
    void keepsWhatWasSavedTwice();
    void goesOnAfterAnAbsence_data();
    void goesOnAfterAnAbsence();
    void savesWhatOthersClose();
    void studentsClearNoSavedMarks_data();
    void studentsClearNoSavedMarks();
    void freshMarksStayOnTheirLines_data();
    void freshMarksStayOnTheirLines();
    void marksStayDuringAQuestion();
    void studentsChangeTheirOwnAnswers();
    void nextPictureWaitsForNoWriter();
    void textGoesOnWhenOthersTurnThePage_data();
    void textGoesOnWhenOthersTurnThePage();
    void savesATextOnAnotherPage();
    void textGoesOnWhenOthersOpenThePicture_data();
    void textGoesOnWhenOthersOpenThePicture();
    void picturesStayTurned_data();
    void picturesStayTurned();
    void savedTurnOutlastsAQuickHand();
    void seesWhatWasTurnedWithoutHim_data();
    void seesWhatWasTurnedWithoutHim();
    void turnsOnlyWhatWasTurned_data();
    void turnsOnlyWhatWasTurned();
    void staysTurnedWithoutItsOpener();
    void keepsTheLastMarkWithoutItsOpener();
    void keepsMarksWhileTheNextPictureComes();
    void marksStayForWhoComesBack_data();
    void marksStayForWhoComesBack();
    // Borrows the table of another test, so the columns there must be the ones that this test
    // fetches. The same goes for the other one-line tables below.
    void savesWhatWasWrittenWithoutHim_data() { marksStayForWhoComesBack_data(); }
    void savesWhatWasWrittenWithoutHim();
    void showsWhatWasSavedWithoutHim();
    void keepsWhatIsClosedWithoutHim();
    void savedMarksOfAnExamStay_data();
    void savedMarksOfAnExamStay();
    void nextPictureOfAnExamHasItsMarks();
    void quickHandMarksTheNextPicture();
    void quickHandMarksItInTheSameClass();
    void unsavedMarksOutlastTheirOpener_data() { savedMarksOfAnExamStay_data(); }
    void unsavedMarksOutlastTheirOpener();
    void savedMarksStayAtHerOtherComputer_data() { marksStayForWhoComesBack_data(); }
    void savedMarksStayAtHerOtherComputer();
    void marksOfAnExamReachItsNextOpener();
    void asksNobodyAboutSavedMarks();
    void showsSavedMarksWithoutThePictureBelow();
    void marksOfTheLastOneReachTheNextClass_data();
    void marksOfTheLastOneReachTheNextClass();
    void examMayHaveNoPictures();
    void tellsNobodyThatSavedMarksAreKept_data() { marksStayForWhoComesBack_data(); }
    void tellsNobodyThatSavedMarksAreKept();
    void privateMarksStayPrivate();
    void pageGetsWhatItMissed_data() { marksStayForWhoComesBack_data(); }
    void pageGetsWhatItMissed();
    void newPageLosesNoMarks_data() { marksStayForWhoComesBack_data(); }
    void newPageLosesNoMarks();
    void marksStayOnTheirPicture();
    void marksThatWentStayAway();
    void allMarksOfTwoStay_data();
    void allMarksOfTwoStay();
    void marksOnAStudentsPicturesStay_data();
    void marksOnAStudentsPicturesStay();
    void keepsMarksOnAbandonedPictures_data();
    void keepsMarksOnAbandonedPictures();
    void keepsMarksWhenOtherPicturesFollow_data();
    void keepsMarksWhenOtherPicturesFollow();
    void teacherCorrectsAnExam();
    void studentTurnsThePage();
    void passesOverBadPictures();
    void locksPicturesWithUnreadableStrokes_data();
    void locksPicturesWithUnreadableStrokes();
    void leavesOutBlockedPictures();
    void newListWaitsForTheOldOne();
    void oldListBringsTheNewestPictures();
    void goesOnDuringASlowUpload();
    void examsGoWhereTheyBelong();
    void marksStayWithoutSaving();
    void keepsWhatNoPageHasAskedFor();
    void keepsWhatAnEndedProgramHasSaved();
    void forgetsWhatHisOtherComputerGaveUp();
    void privatePicturesOutliveTheirClass();
    void opensWhatBelongsToAPicture();
    void othersGoOnDuringAnUpload();
    void othersTurnThePageAtOnce();
    void laterTurnOfThePageCounts();
    void goesOnWhereHeCouldNotClose();
    void othersGoOnDuringAQuestion_data();
    void othersGoOnDuringAQuestion();
    void givesUpOnlyWhatHeWasAskedAbout();
    void asksWhoHasOnlyWatched();
    void givesUpOnlyHisOwnStrokes_data();
    void givesUpOnlyHisOwnStrokes();
    void newListForgetsWhoTurnedThePage();
    void nextPupilGetsNoMarks_data();
    void nextPupilGetsNoMarks();
    void otherTeacherTakesTheNextPupil_data();
    void otherTeacherTakesTheNextPupil();
    void classGoesOnUntilAListIsKnown();
    void asksTwiceForAList();
    void asksAgainForARefusedList();
    void losesAuthorityDuringAnUpload_data();
    void losesAuthorityDuringAnUpload();
    void closesPicturesThatNobodyElseWouldSee();

private:
    QByteArray fileOf(const QString &path);
    QImage savedPicture(const QJsonValue &entry);
    QImage savedBy(Editor &editor, int index);

    // Runs as long as the tests do. Each member gets it when he is started, and it counts the
    // requests, by which tests see that an upload has begun.
    CloudServer m_cloud;
    // The sample files, and what was uploaded since. The handler answers from it, and the helpers
    // above read from it directly.
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    // The tests set these switches while the handler reads them for requests that arrive
    // meanwhile. They are atomic, so that the two may run in different threads. This one is
    // counted down by uploads alone, and 0 refuses nothing.
    std::atomic_int m_refusedUpload{0}; // 1 is the next one
    std::atomic_int m_uploadDelay{0}; // ms
    std::atomic_int m_infoDelay{0}; // ms
    std::atomic_int m_secondPageDelay{0}; // ms
    std::atomic_bool m_refusesInfo{false};
    std::atomic_bool m_losesBoards{false}; // within pictures
    std::atomic_bool m_losesFirstPage{false};
    std::atomic_bool m_isBlocking{false};
};

void TestHomework::initTestCase()
{
    // The order matters. Odd and bad addresses are answered first, then come the refusals, and
    // only what is left reaches the folder, whose answer the switches further down may still
    // change.
    m_cloud.setHandler([this](const CloudRequest &request) {
        const bool isUpload
            = request.path == CloudApi::UploadHomeworkFile || request.path == CloudApi::UploadExamPicture;
        // The path arrives here decoded once. The page asks for "Why%3F%20%233%2C%2050%2520.png",
        // where %25 is the percent sign itself, so the name ends in "50%20.png". Decoded twice, it
        // would end in "50 .png" and not match.
        if (request.path == "odd/Why? #3, 50%20.png") {
            CloudRequest page;
            page.path = "homework/page3.png";
            return m_folder.answer(page);
        }
        if (request.path == "bad/page.png")
            return CloudAnswer::success("no picture");
        if (request.path == "bad/heavy.edb") {
            CloudAnswer answer;
            answer.body = boardOfAThousandTexts();
            return answer;
        }
        if (request.path == "bad/enormous.png") {
            CloudAnswer answer;
            // The head of a PPM file that promises 100000 x 100000 pixels of three bytes, which
            // makes 30 GB, with nothing behind it. The editor has to turn it down by its size
            // before it makes room for it.
            answer.body = "P6\n100000 100000\n255\n";
            return answer;
        }
        // With 2, the first upload makes it 1 and goes through, the second makes it 0 and fails.
        // The first condition keeps it from falling below 0, so later uploads pass until a test
        // sets it again.
        if (isUpload && m_refusedUpload > 0 && --m_refusedUpload == 0)
            return CloudAnswer::failure(105);
        if (m_losesFirstPage && request.path == "homework/page1.png")
            return CloudAnswer::notFound();
        // From here on the folder has done its work: an upload is stored, even if its answer is
        // sent late.
        CloudAnswer answer = m_folder.answer(request);
        if (isUpload)
            answer.delayMs = m_uploadDelay;
        // Loses the strokes but not the image. A saved picture has its board behind the image
        // data, beginning with EdbFile::Signature, and all from there on is cut off. In a file
        // without a board indexOf() gives -1, and mid(0, -1) returns it whole.
        if (m_losesBoards && request.path.startsWith("uploads/")) {
            const QByteArray picture = answer.content();
            answer = {};
            answer.body = picture.mid(0, picture.indexOf(EdbFile::Signature));
        }
        if (request.path == "homework/page2.png")
            answer.delayMs = m_secondPageDelay;
        // The programs ask here for the files behind the ids of a homework, both when a list opens
        // and when pictures were saved. Refusing wins over blocking if both are switched on.
        if (request.path == CloudApi::HomeworkFilesInfo) {
            if (m_refusesInfo)
                answer = CloudAnswer::failure(105);
            else if (m_isBlocking)
                answer = withBlockedPicture(answer);
            // Set last, because both branches above have put a new answer in place of the old one.
            // A refusal is to come just as late as a list, so that the class can go on meanwhile.
            answer.delayMs = m_infoDelay;
        }
        return answer;
    });
}

// A check that fails leaves its test at once, with its switches still on. That is why they are put
// back here and not at the end of each test.
void TestHomework::init()
{
    m_refusedUpload = 0;
    m_uploadDelay = 0;
    m_infoDelay = 0;
    m_secondPageDelay = 0;
    m_refusesInfo = false;
    m_losesBoards = false;
    m_losesFirstPage = false;
    m_isBlocking = false;
}

// Asks the folder itself and not the server, so the delays, refusals and losses that a test has
// switched on don't touch what it checks.
QByteArray TestHomework::fileOf(const QString &path)
{
    CloudRequest request;
    request.path = path;
    return m_folder.answer(request).content();
}

// Goes the way of a page: from the fileId of the entry to the path of the file, and from there to
// the image. If any step finds nothing, the image is null and has no ink.
QImage TestHomework::savedPicture(const QJsonValue &entry)
{
    CloudRequest request;
    request.path = QLatin1String(CloudApi::HomeworkFilesInfo);
    // The field holds a JSON array as text, here with one id in it.
    request.fields.insert("fileIds", "[\"" + entry["fileId"].toString() + "\"]");
    const QJsonDocument reply = QJsonDocument::fromJson(m_folder.answer(request).body);
    return QImage::fromData(fileOf(reply["data"][0]["file_save_path"].toString()));
}

// Of what its page has got back.
QImage TestHomework::savedBy(Editor &editor, int index)
{
    // A homework comes back as a whole list, so the index is the place in it. An exam comes back
    // with its changed pictures only, which savedAddress() looks through.
    const QJsonObject pages = editor.member.ask("editedPictures").toObject();
    if (!editor.isExam())
        return savedPicture(pages["homework"][index]);
    return QImage::fromData(fileOf(savedAddress(editor, index)));
}

// Goes through three pages with one line on each, at different heights, and leaves each page in
// another way: by turning it, by the save button and by closing the window. Then all of it has to
// be found in the files and in the reopened window.
void TestHomework::teacherCorrectsAHomework()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(3)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());

    // One centre for each page, in the order of the pages, and so at the index that its picture
    // has in the list that comes back.
    QVector<QPointF> ink;
    teacher.draw(60);
    QTRY_VERIFY(student.hasInk());
    ink += teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink.last()));

    teacher.click("rightSwitchBtn"); // saves it
    // No ink on either side shows that the second page is there. The button is enabled once the
    // teacher may work on it.
    QTRY_VERIFY(!teacher.hasInk() && !student.hasInk() && teacher.mayClick("rotateBtn"));
    teacher.click("rotateBtn");
    QTRY_COMPARE(teacher.angle(), 90);
    QTRY_COMPARE(student.angle(), 90);
    teacher.draw(90);
    QTRY_VERIFY(student.hasInk());
    ink += teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink.last()));
    teacher.member.takePicture("homework");
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    // The save button goes out when nothing is left to save. Together with the ink below it shows
    // that saving doesn't take the strokes off the screen.
    QTRY_VERIFY(!teacher.mayClick("saveBtn"));
    QTRY_VERIFY(teacher.mayClick("rightSwitchBtn"));
    QVERIFY(isNear(teacher.ink(), ink.last()));

    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(!teacher.hasInk() && !student.hasInk());
    teacher.draw(120);
    ink += teacher.ink();
    // The line on the third page isn't saved yet, so closing has to ask. On the second page it was
    // saved already, which is why turning the page went without a question.
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Save");
    QTRY_VERIFY(!teacher.isOpen() && !student.isOpen());

    const QJsonArray list = teacher.homework();
    QCOMPARE(list.size(), 3);
    for (int i = 0; i < list.size(); ++i) {
        const QImage picture = savedPicture(list.at(i));
        QVERIFY2(isNear(inkOf(picture), ink.at(i)), QByteArray::number(i));
        // The second picture, which was turned by 90 degrees, has to have this size as well.
        QCOMPARE(picture.size(), QSize(900, 1200));
    }

    // All of it is there when the pictures are opened again, also for who comes late.
    teacher.member.ask("editHomework", {{"list", list}, {"index", 1}});
    QTRY_VERIFY(teacher.hasInk() && student.hasInk());
    // The new list names only the saved files. The angle has to come back with them, and the
    // strokes have to lie where they were after the turn.
    QTRY_VERIFY(teacher.angle() == 90 && isNear(teacher.ink(), ink.at(1)));
    QTRY_VERIFY(isNear(student.ink(), ink.at(1)));
    Editor late(2, m_cloud);
    QTRY_VERIFY(isNear(late.ink(), ink.at(1)));

    // Who turns back to it needn't have seen how it lay.
    QTRY_VERIFY(teacher.mayClick("rightSwitchBtn"));
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(isNear(teacher.ink(), ink.at(2)) && teacher.angle() == 0);
    // He comes while the third page shows, so he hasn't seen the second one or its angle. He
    // himself turns back to it, and what the others know has to reach him.
    Editor latest(3, m_cloud);
    teacher.member.ask("authorize", {{"user", double(latest.member.userId())}});
    QTRY_VERIFY(latest.isReady() && latest.mayClick("leftSwitchBtn"));
    latest.click("leftSwitchBtn");
    QTRY_VERIFY(isNear(teacher.ink(), ink.at(1)) && isNear(latest.ink(), ink.at(1)));
    QVERIFY(teacher.angle() == 90 && latest.angle() == 90);
    teacher.close(); // unchanged: nobody is asked
    QTRY_VERIFY(!teacher.isOpen());
}

void TestHomework::keepsWhatCannotBeSaved()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw(60);
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    QTRY_VERIFY(!teacher.mayClick("saveBtn"));
    // One mark is saved before the trouble begins. The failures below thus meet a picture that has
    // a saved and an unsaved line, and neither may go.
    const QPointF saved = teacher.ink();
    teacher.draw(120);
    const QPointF ink = teacher.ink();
    QVERIFY(!isNear(saved, ink));
    QTRY_VERIFY(isNear(student.ink(), ink));

    struct
    {
        // The first row refuses the next upload, the second lets one through and refuses the one
        // after it, the third refuses none but fills the disk of the teacher's computer.
        int refusedUpload;
        bool isDiskFull;
    } const failures[]{{1, false}, {2, false}, {0, true}};
    for (const auto &failure : failures) {
        teacher.member.ask("fillDisk", {{"on", failure.isDiskFull}});
        // Each failure is met in both ways that save by themselves: turning the page and closing
        // the window.
        for (const bool closes : {false, true}) {
            // Set anew for each attempt, since the one before has counted it down to 0.
            m_refusedUpload = failure.refusedUpload;
            if (closes) {
                teacher.close();
                QTRY_VERIFY(teacher.isAsked());
                teacher.answer("Save");
            } else {
                QTRY_VERIFY(teacher.mayClick("rightSwitchBtn"));
                teacher.click("rightSwitchBtn");
            }
            // A message with OK, and no longer the question whether to save. The window must stay
            // open, on the same page, with the button ready for another try.
            QTRY_VERIFY(teacher.member.ask("dialog")["buttons"].toArray().contains("OK"));
            teacher.answer("OK");
            QTRY_VERIFY(!teacher.isAsked());
            QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
            QTRY_VERIFY(teacher.mayClick("saveBtn"));
        }
    }

    // A student turns the page, and the next picture hasn't come yet when this one can't be saved.
    teacher.draw(180);
    // The disk is still full from the last round. So the save fails that the student's turn of the
    // page sets off in the teacher's program.
    const QPointF all = teacher.ink();
    QVERIFY(!isNear(all, ink));
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.mayClick("rightSwitchBtn"));
    // The second page takes three seconds, so the message comes while it is still on its way. Both
    // windows then have to go back to the first page instead of showing the second.
    m_secondPageDelay = 3000;
    student.click("rightSwitchBtn");
    QTRY_VERIFY(m_cloud.requests("homework/page2.png").size() > 1);
    QTRY_VERIFY(teacher.member.ask("dialog")["buttons"].toArray().contains("OK"));
    teacher.answer("OK");
    QTRY_VERIFY(teacher.mayClick("saveBtn") && isNear(teacher.ink(), all) && isNear(student.ink(), all));
    m_secondPageDelay = 0;

    teacher.member.ask("fillDisk", {{"on", false}});
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Save");
    QTRY_VERIFY(!teacher.isOpen());
    const QJsonArray list = teacher.homework();
    QCOMPARE(list.size(), 2);
    QVERIFY(isNear(inkOf(savedPicture(list.at(0))), all));
    // Nobody has written there, so the failed turns of the page must not have left a new file for
    // it.
    QCOMPARE(list.at(1)["fileId"].toString(), QStringLiteral("homework/page2.png")); // as it was
}

void TestHomework::classEndsDuringAnUpload()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(!teacher.hasInk());
    teacher.draw(90);
    const QPointF unsaved = teacher.ink();
    // The number of uploads so far. When it has risen, the request has reached the cloud, whose
    // answer then takes another five seconds: time enough to leave in the middle.
    const int uploads = m_cloud.requests(CloudApi::UploadHomeworkFile).size();
    m_uploadDelay = 5000;
    teacher.click("saveBtn");
    QTRY_VERIFY(m_cloud.requests(CloudApi::UploadHomeworkFile).size() > uploads);
    // Leaving doesn't wait for the upload. The window goes at once, and the page gets its list
    // with the first picture as it was saved and the second one without the line.
    teacher.member.ask("leave");
    QVERIFY(!teacher.isOpen());

    // Each picture is whole, or as it was.
    QCOMPARE(teacher.homework().size(), 2);
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
    QVERIFY(inkOf(savedPicture(teacher.homework().at(1))).isNull());

    m_uploadDelay = 0;
    teacher.member.ask("join");
    // The line whose upload was cut off comes back with the class and counts as unsaved. Nothing
    // may be taken for saved before the answer to its upload was there.
    QTRY_VERIFY(isNear(teacher.ink(), unsaved) && teacher.mayClick("saveBtn"));
    teacher.member.ask("openRequester", {{"window", "Homework"}});
    QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
    teacher.click("leftSwitchBtn"); // saves it
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    teacher.closeAndSave();
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(1))), unsaved));
}

void TestHomework::correctionsSurviveACrash_data()
{
    QTest::addColumn<bool>("haveSources"); // else they share a board
    QTest::newRow("pictures with a source") << true;
    QTest::newRow("pictures without one") << false;
}

void TestHomework::correctionsSurviveACrash()
{
    // Without a source the three pictures lie on one board, and their strokes must not be mixed up
    // when they are restored.
    QFETCH(bool, haveSources);
    QJsonArray pictures = samplePictures(3);
    for (QJsonValueRef value : pictures) {
        QJsonObject picture = value.toObject();
        if (!haveSources)
            picture.remove("fileId_source");
        value = picture;
    }
    Editor student(1, m_cloud);
    QVector<QPointF> ink;
    {
        // The block ends with the program killed, so it has no chance to save or to say goodbye.
        // The student stays and keeps the class open.
        Editor teacher(0, m_cloud);
        teacher.member.ask("editHomework", {{"list", pictures}});
        QTRY_VERIFY(teacher.isReady() && student.isReady());
        // Three heights for three pages. Lines at the same height would hide it if the strokes of
        // one page came back on another.
        for (const int y : {60, 90, 120}) {
            if (!ink.isEmpty()) {
                QTRY_VERIFY(teacher.mayClick("rightSwitchBtn"));
                teacher.click("rightSwitchBtn"); // saves the one before
                QTRY_VERIFY(!teacher.hasInk() && !student.hasInk());
            }
            teacher.draw(y);
            ink += teacher.ink();
            QTRY_VERIFY(isNear(student.ink(), ink.last()));
        }
        teacher.member.kill();
    }

    Editor teacher(0, m_cloud); // goes on where he was
    teacher.member.ask("openRequester", {{"window", "Homework"}});
    // He was on the last page, so the way goes back from there: index 2, 1, 0. The left button is
    // needed for each step but the last.
    for (int i = ink.size() - 1; i >= 0; --i) {
        QTRY_VERIFY(isNear(teacher.ink(), ink.at(i)) && isNear(student.ink(), ink.at(i)));
        QTRY_VERIFY(i == 0 || teacher.mayClick("leftSwitchBtn"));
        if (i > 0)
            teacher.click("leftSwitchBtn");
    }
    teacher.closeAndSave();
    for (int i = 0; i < ink.size(); ++i)
        QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(i))), ink.at(i)));
}

void TestHomework::keepsNothingThatWasRubbedOut_data()
{
    QTest::addColumn<bool>("isOwn"); // else a student has opened the picture, and left
    QTest::newRow("her own pictures") << true;
    QTest::newRow("a student's") << false;
}

// It would come back in the next lesson, and be saved with the next page.
void TestHomework::keepsNothingThatWasRubbedOut()
{
    QFETCH(bool, isOwn);
    // Longer than the program takes to write to its disk. It is waited for twice: once for the
    // line, and once for its removal, as only what has reached the disk survives the kill.
    constexpr int KeptMs = 1500; // until this computer has what was written
    const auto open = [](Editor &teacher) {
        teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
        QTRY_VERIFY(teacher.isReady());
    };
    {
        Editor student(1, m_cloud), teacher(0, m_cloud);
        letWrite(teacher, student);
        open(isOwn ? teacher : student);
        QTRY_VERIFY(teacher.isReady() && teacher.mayClick("rotateBtn"));
        // The student goes, and nobody but the teacher is left who could bring the line back.
        student.member.ask("leave");
        teacher.draw(60);
        QTest::qWait(KeptMs);
        teacher.member.ask("clearByUser", {{"window", HomeworkEditor}});
        QVERIFY(!teacher.hasInk());
        QTest::qWait(KeptMs);
        teacher.member.kill();
        // The class has to end as well. Otherwise the new program would get its strokes from
        // there, and the test would say nothing about what the computer has kept.
        endClass(TestMember::room());
    }
    Editor teacher(0, m_cloud);
    open(teacher);
    QVERIFY(!teacher.hasInk());
}

// The class tells a teacher who comes back also of how it was before she wrote on.
void TestHomework::textStaysInItsPlace()
{
    const Editor student(1, m_cloud); // keeps the class open
    QPointF ink;
    {
        Editor teacher(0, m_cloud);
        teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
        QTRY_VERIFY(teacher.isReady());
        // Two texts, one behind the other, so there is an older and a newer state of the board.
        // Put together wrongly, the second one would move, and with it the centre of the ink.
        for (const char *text : {"Well", " done"}) {
            teacher.member.ask("writeOnBoard", {{"window", HomeworkEditor}, {"text", text}});
            teacher.member.ask("endText");
        }
        ink = teacher.ink();
        QVERIFY(!ink.isNull());
        QTest::qWait(1500); // until this computer keeps it
        teacher.member.kill();
    }

    Editor teacher(0, m_cloud);
    teacher.member.ask("openRequester", {{"window", "Homework"}});
    QTRY_VERIFY(teacher.isReady());
    teacher.closeAndSave();
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().first())), ink));
}

// He has looked at the first picture again since. Its page knows nothing of it yet.
void TestHomework::keepsWhatWasSavedTwice()
{
    Editor student(1, m_cloud);
    QPointF ink;
    {
        Editor teacher(0, m_cloud);
        teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
        teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
        QTRY_VERIFY(teacher.isReady() && student.isReady());
        // Saves the page twice, with one line and then with both. The centre after the second
        // round is that of both, so falling back to the first file would show.
        for (const int y : {60, 120}) {
            teacher.draw(y);
            ink = teacher.ink();
            teacher.click("saveBtn");
            teacher.waitUntilFree();
            QTRY_VERIFY(!teacher.mayClick("saveBtn"));
        }
        for (const char *button : {"rightSwitchBtn", "leftSwitchBtn", "rightSwitchBtn"}) {
            // Only the first page has ink, so each turn must change whether there is some. That
            // tells more reliably than the buttons that the turn has reached both windows.
            const bool hadInk = teacher.hasInk();
            QTRY_VERIFY(teacher.mayClick(button));
            teacher.click(button);
            QTRY_VERIFY(teacher.hasInk() != hadInk && student.hasInk() != hadInk);
        }
        QTRY_VERIFY(student.mayClick("leftSwitchBtn")); // now the class knows of the second one
        teacher.member.kill();
    }

    // The same seat and so the same computer. No page is opened here, so the newer of the two
    // files has to be known without one.
    Editor teacher(0, m_cloud);
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("leftSwitchBtn"));
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
}

void TestHomework::goesOnAfterAnAbsence_data()
{
    QTest::addColumn<QString>("window");
    QTest::addColumn<bool>("isCrash");
    QTest::newRow("homework, he leaves for a moment") << HomeworkEditor << false;
    QTest::newRow("homework, his program ends") << HomeworkEditor << true;
    QTest::newRow("exam, his program ends") << ExamEditor << true;
}

// The first picture is corrected and saved, the second one turned. A student turns back and writes meanwhile.
void TestHomework::goesOnAfterAnAbsence()
{
    QFETCH(QString, window);
    QFETCH(bool, isCrash);
    Editor student(1, m_cloud, window);
    // Held by a pointer, because in the rows with a crash a second program takes the place of the
    // first.
    auto teacher = std::make_unique<Editor>(0, m_cloud, window);
    const QJsonObject exam{{"examId", 1}, {"questionId", 1}, {"examStage", 1},
        {"list", QJsonArray{"homework/page1.png", "homework/page2.png"}}};
    if (window == ExamEditor)
        teacher->member.ask("editExam", {{"exam", exam}});
    else
        teacher->member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher->isReady() && student.isReady());
    teacher->draw(60);
    const QPointF first = teacher->ink();
    teacher->click("rightSwitchBtn");
    QTRY_VERIFY(!teacher->hasInk() && teacher->mayClick("rotateBtn"));
    teacher->click("rotateBtn");
    QTRY_COMPARE(student.angle(), 90);
    teacher->draw(120);
    const QPointF second = teacher->ink();
    QTRY_VERIFY(isNear(student.ink(), second));
    // The student gets his right before the teacher goes. Without it he could neither turn the
    // page nor write while she is away.
    teacher->member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.mayClick("leftSwitchBtn"));

    if (isCrash)
        teacher->member.kill();
    else
        teacher->member.ask("leave");
    student.click("leftSwitchBtn");
    QTRY_VERIFY(student.isReady() && student.angle() == 0 && isNear(student.ink(), first));
    // Drawn on the saved first page, so its file is out of date from now on. The teacher has to
    // find both lines there, and the save button enabled again.
    student.member.ask("drawOnImage",
        {{"window", window}, {"path", QJsonArray{QJsonArray{150, 150}, QJsonArray{200, 180}}}});
    const QPointF both = student.ink();
    QVERIFY(!isNear(both, first));
    // The new program gets the folders of the one that was killed, as test, row, seat and client
    // are the same.
    if (isCrash)
        teacher = std::make_unique<Editor>(0, m_cloud, window);
    else
        teacher->member.ask("join");

    QTRY_VERIFY(isNear(teacher->ink(), both) && isNear(student.ink(), both) && teacher->mayClick("saveBtn"));
    QTRY_VERIFY(teacher->mayClick("rightSwitchBtn"));
    // The second page wasn't touched meanwhile. Its line and its turn have to be as he left them.
    teacher->click("rightSwitchBtn");
    QTRY_VERIFY(isNear(teacher->ink(), second) && isNear(student.ink(), second));
    QTRY_VERIFY(teacher->angle() == 90 && student.angle() == 90);
}

// Whoever may operate the window may close it, whatever he or another one has written there.
void TestHomework::savesWhatOthersClose()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    // Something of the student's and something of the teacher's, so the save has to hold both.
    student.drawBesideTools(60);
    teacher.draw(120);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    // The upload runs in the teacher's program, though the student has closed the window. His
    // window may go, but hers has to stay open and tell that it failed.
    m_refusedUpload = 1;
    student.close();
    QTRY_VERIFY(!student.isOpen() && teacher.isAsked());
    teacher.answer("OK");
    QTRY_VERIFY(!teacher.isAsked());
    QVERIFY(isNear(teacher.ink(), ink));

    teacher.click("saveBtn");
    QTRY_VERIFY(!teacher.mayClick("saveBtn") && !teacher.isBusy());
    // Brings the student's window back, and he writes on a picture that was saved before. This
    // time the upload succeeds and both windows close.
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(student.isReady() && isNear(student.ink(), ink) && student.mayClick("rotateBtn"));
    student.drawBesideTools(180);
    const QPointF all = student.ink();
    QVERIFY(!isNear(all, ink));
    QTRY_VERIFY(isNear(teacher.ink(), all));
    student.close();
    QTRY_VERIFY(!student.isOpen() && !teacher.isOpen());
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), all));
}

void TestHomework::studentsClearNoSavedMarks_data()
{
    QTest::addColumn<QByteArray>("button"); // none: he closes the pictures
    QTest::addColumn<bool>("isTurned");
    QTest::newRow("he clears them and turns the page") << QByteArray("rightSwitchBtn") << false;
    QTest::newRow("he clears them and closes the pictures") << QByteArray() << false;
    QTest::newRow("he turns the picture and then the page") << QByteArray("rightSwitchBtn") << true;
}

// He reads why they stay.
void TestHomework::studentsClearNoSavedMarks()
{
    // A student may operate the window but must not take away what was saved, be it by clearing,
    // by turning the picture or by what follows when he goes on.
    QFETCH(QByteArray, button);
    QFETCH(bool, isTurned);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    QTRY_VERIFY(!teacher.mayClick("saveBtn") && isNear(student.ink(), ink));

    // Only asked to be rid of older tips. The next request then shows what the attempt has
    // brought.
    student.member.ask("tips");
    if (isTurned)
        student.click("rotateBtn");
    else
        QVERIFY(!student.member.ask("clearByUser", {{"window", HomeworkEditor}}).toBool());
    const QString why = isTurned
        ? "Only teachers can turn this picture now: what is written on it would be gone."
        : "This stays: a teacher has written it, or it was saved.";
    QTRY_VERIFY(student.member.ask("tips").toArray().contains(why));
    QVERIFY(isNear(student.ink(), ink) && isNear(teacher.ink(), ink));
    // An empty name stands for closing the window instead of a button.
    if (button.isEmpty())
        student.close();
    else
        student.click(button);
    QTRY_VERIFY(button.isEmpty() ? !teacher.isOpen() : teacher.mayClick("leftSwitchBtn"));
    if (teacher.isOpen())
        teacher.closeAndSave();
    // Read from the file: the save that his turning or closing sets off must not have written a
    // picture without the mark.
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
}

void TestHomework::freshMarksStayOnTheirLines_data()
{
    QTest::addColumn<bool>("isByTeacher"); // the mark; the other one turns the picture
    QTest::addColumn<int>("turns");
    QTest::newRow("a teacher writes, and a student turns it twice") << true << 2;
    QTest::newRow("a student writes, and a teacher turns it") << false << 1;
}

// They haven't come yet to who turns the picture: it looks empty to him.
void TestHomework::freshMarksStayOnTheirLines()
{
    // Two members do something at the same moment that doesn't go together: one writes, the other
    // turns the picture, which would take the marks away. In the end the mark stays and the turn
    // is undone, for both alike.
    QFETCH(bool, isByTeacher);
    QFETCH(int, turns);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    // Turned once beforehand, while it is empty. The picture has to fall back to this angle of 90
    // and not simply to 0.
    teacher.click("rotateBtn");
    QTRY_VERIFY(student.angle() == 90 && teacher.mayClick("rotateBtn"));
    Editor &writer = isByTeacher ? teacher : student;
    Editor &other = isByTeacher ? student : teacher;

    // The relay passes messages between the members. While it is stopped, the new line stays with
    // its writer, and the other one can still turn what looks like an empty picture to him.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    const QPointF ink = writer.drawBesideTools(60);
    for (int turn = 1; turn <= turns; ++turn) {
        QTRY_VERIFY(other.mayClick("rotateBtn"));
        other.click("rotateBtn");
        // Starts at 90: the first turn gives 180, the second 270. Two turns make sure that all of
        // them are undone and not only the last one.
        QTRY_COMPARE(other.angle(), 90 + 90 * turn);
    }
    ::kill(relay, SIGCONT);
    QTRY_VERIFY(isNear(other.ink(), ink));
    // Another line after that shows that both still agree on how the picture lies. With different
    // angles its centre would differ between the windows.
    const QPointF both = student.drawBesideTools(120);
    QTRY_VERIFY(isNear(teacher.ink(), both));
    QVERIFY(teacher.angle() == 90 && student.angle() == 90);
}

// A student is asked whether his own line may go, and the teacher writes below it.
void TestHomework::marksStayDuringAQuestion()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    const QPointF own = student.drawBesideTools(60);
    QTRY_VERIFY(isNear(teacher.ink(), own));
    // Turning would take his own line away, and since it is his, he may decide that. So he is
    // asked instead of being refused.
    student.click("rotateBtn");
    QTRY_VERIFY(student.isAsked());
    // This line comes after the question was put, so his answer doesn't cover it. "Yes" must not
    // take it away, and a tip has to tell why nothing happens.
    teacher.draw(150);
    const QPointF both = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), both));
    student.member.ask("tips");
    student.answer("Yes");
    QTRY_VERIFY(!student.member.ask("tips").toArray().isEmpty()); // why not
    QVERIFY(isNear(student.ink(), both) && isNear(teacher.ink(), both));
}

// Which nobody else sees, and which they have saved before.
void TestHomework::studentsChangeTheirOwnAnswers()
{
    // Opens the window that nobody else sees, as the stage below is 2. The rule for the shared
    // window, that a student can't remove saved marks, doesn't hold here.
    Editor student(1, m_cloud, "ExamImage-PC");
    const QJsonObject exam{{"examId", 1}, {"questionId", 1}, {"examStage", 2}, {"index", 0},
        {"list", QJsonArray{"homework/page1.png"}}};
    student.member.ask("editExam", {{"exam", exam}});
    QTRY_VERIFY(student.isReady());
    const auto drawAlong = [&] { // with the tool of this window
        student.waitUntilFree();
        // Drags the mouse over the viewer instead of asking for a line, so the tool that is chosen
        // does its work. The same path draws with the pen and, after the click on the eraser, rubs
        // out what it has drawn.
        student.member.ask("drag",
            {{"window", "ExamImage-PC"}, {"widget", "imageViewer"},
                {"path", QJsonArray{QJsonArray{150, 60}, QJsonArray{170, 65}, QJsonArray{200, 70}}}});
    };
    drawAlong();
    QVERIFY(student.hasInk());
    student.click("saveBtn");
    student.waitUntilFree();
    QTRY_VERIFY(!student.mayClick("saveBtn"));
    student.click("eraserBtn");
    drawAlong();
    QVERIFY(!student.hasInk());
}

// A student draws one line after the other.
void TestHomework::nextPictureWaitsForNoWriter()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    m_uploadDelay = 500;
    teacher.click("rightSwitchBtn");
    // waitUntil() calls this again and again, and each time the student draws another line. So the
    // picture changes all through the upload, and a program that waited until it was still before
    // turning the page would not get there.
    const auto isNext = [&] {
        // Heights from 60 to 179, so the lines don't cover each other.
        const int y = QRandomGenerator::global()->bounded(60, 180);
        student.member.ask("drawOnImage",
            {{"window", HomeworkEditor}, {"path", QJsonArray{QJsonArray{150, y}, QJsonArray{200, y}}}});
        return teacher.mayClick("leftSwitchBtn");
    };
    QVERIFY(waitUntil(isNext, 10000));
}

void TestHomework::textGoesOnWhenOthersTurnThePage_data()
{
    QTest::addColumn<bool>("isHisOwn");
    QTest::newRow("the teacher's pictures") << false;
    QTest::newRow("his own") << true;
}

// A student writes on a picture, and goes on while another one shows and when his is back.
void TestHomework::textGoesOnWhenOthersTurnThePage()
{
    // Somebody is in the middle of a text when the page is turned under his hands. His keys must
    // go on filling that text, not start one on the page that shows.
    QFETCH(bool, isHisOwn);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    letWrite(teacher, student);
    (isHisOwn ? student : teacher).openPictures();
    QTRY_VERIFY(student.isReady() && teacher.isReady() && student.mayClick("rightSwitchBtn"));
    // The texts on the board that shows, as plain strings. This compares the wording, which the
    // centre of the ink couldn't.
    const auto texts = [&](Editor &editor) {
        return editor.member.ask("boardContent", {{"window", HomeworkEditor}}).toArray();
    };
    student.waitUntilFree();
    student.member.ask("writeOnBoard", {{"window", HomeworkEditor}, {"text", "It rains"}});
    QTRY_COMPARE(texts(teacher), QJsonArray{"It rains"});

    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(student.mayClick("leftSwitchBtn") && student.isReady() && texts(student).isEmpty());
    // Typed while the second page shows. Nothing may appear there, and the words have to be in the
    // first picture when it is back.
    student.member.ask("keyboard", {{"text", " on the"}});
    QCOMPARE(texts(student), QJsonArray());
    QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
    teacher.click("leftSwitchBtn");
    QTRY_COMPARE(texts(teacher), QJsonArray{"It rains on the"});
    QTRY_COMPARE(texts(student), QJsonArray{"It rains on the"});
    // The text has to be still open for writing after the page has come back.
    student.member.ask("keyboard", {{"text", " sea"}});
    QTRY_COMPARE(texts(teacher), QJsonArray{"It rains on the sea"});
}

// The teacher has turned the page, and gives up what she has drawn on the next one.
void TestHomework::savesATextOnAnotherPage()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    student.waitUntilFree();
    student.member.ask("writeOnBoard", {{"window", HomeworkEditor}, {"text", "It rains"}});
    QTRY_VERIFY(teacher.hasInk());
    // This saves the first picture with "It rains". The rest is typed after that, so the saved
    // file lacks it, and closing has to save that picture once more.
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(student.isReady() && !student.hasInk() && !teacher.hasInk());
    student.member.ask("keyboard", {{"text", " on the sea"}});
    teacher.draw(60);
    // The question is about the line on the second page. Giving that up must neither leave it in
    // the file nor keep the longer text from being saved on the first.
    teacher.closeAndAnswer("Don't save");
    const QImage saved = savedPicture(teacher.homework().at(0));
    QVERIFY(inkOf(savedPicture(teacher.homework().at(1))).isNull());
    teacher.member.ask("editHomework", {{"list", teacher.homework()}});
    // Compares the reopened window with the file, since the text has no known place.
    QTRY_VERIFY(isNear(teacher.ink(), inkOf(saved)));
    QCOMPARE(teacher.member.ask("boardContent", {{"window", HomeworkEditor}}).toArray(),
        QJsonArray{"It rains on the sea"});
}

void TestHomework::textGoesOnWhenOthersOpenThePicture_data()
{
    QTest::addColumn<QString>("window");
    QTest::newRow("homework") << HomeworkEditor;
    QTest::newRow("exam") << ExamEditor;
}

// His own, which are saved for that.
void TestHomework::textGoesOnWhenOthersOpenThePicture()
{
    QFETCH(QString, window);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    letWrite(teacher, student);
    student.openPictures();
    QTRY_VERIFY(student.isReady() && teacher.isReady() && student.mayClick("rotateBtn"));
    student.waitUntilFree();
    student.member.ask("writeOnBoard", {{"window", window}, {"text", "It rains"}});
    QTRY_VERIFY(teacher.hasInk());
    student.member.ask("tips");
    // The same pictures, now opened by the teacher, so from here on her program saves them. The
    // student's window stays, and the tip tells him of the change.
    teacher.openPictures();
    QTRY_VERIFY(student.member.ask("tips").toArray().contains(
        "Clara Weiss has opened pictures here, and saves them from now on."));
    // Typed after the pictures have changed hands. It has to go on in the same text and reach the
    // new owner.
    student.member.ask("keyboard", {{"text", " on the sea"}});
    QTRY_COMPARE(teacher.member.ask("boardContent", {{"window", window}}).toArray(),
        QJsonArray{"It rains on the sea"});
}

void TestHomework::picturesStayTurned_data()
{
    QTest::addColumn<bool>("isSavedOneKnown");
    QTest::newRow("the page knows what was saved") << true;
    QTest::newRow("the page opens them as they were") << false;
}

// Their window has closed. When they are opened again, a student turns to the turned one first.
void TestHomework::picturesStayTurned()
{
    // In one row the page names the saved file, in the other the first one. The turn and the line
    // have to come back either way.
    QFETCH(bool, isSavedOneKnown);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(teacher.mayClick("leftSwitchBtn") && teacher.isReady());
    teacher.click("rotateBtn");
    QTRY_COMPARE(student.angle(), 90);
    teacher.draw(90);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    teacher.click("leftSwitchBtn"); // saves it
    QTRY_VERIFY(teacher.mayClick("rightSwitchBtn") && !teacher.hasInk());
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen() && !student.isOpen());

    // He came after the windows had closed, so his program has neither the file nor the angle.
    // That he is the one who turns the page means that nobody can rely on having seen it before.
    Editor late(2, m_cloud); // who has never seen it
    teacher.member.ask("authorize", {{"user", double(late.member.userId())}});
    teacher.member.ask("editHomework", {{"list", isSavedOneKnown ? teacher.homework() : samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady() && late.isReady() && late.mayClick("rightSwitchBtn"));
    late.click("rightSwitchBtn");
    for (Editor *editor : {&teacher, &student, &late})
        QTRY_VERIFY(editor->angle() == 90 && isNear(editor->ink(), ink));
}

// In the next class a student turns to a picture, and writes before the teacher's program has brought its
// file.
void TestHomework::savedTurnOutlastsAQuickHand()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    // Starts with the second of three pictures, which is the one that gets turned. The next class
    // begins with the first, so the second one is still unread when the student turns to it.
    QVERIFY(openForBoth(teacher, student, 3, 1));
    teacher.click("rotateBtn");
    QTRY_COMPARE(student.angle(), 90);
    teacher.draw(60);
    teacher.closeAndSave();
    QVERIFY(beginNewClass(teacher, student));
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    teacher.member.ask("editHomework", {{"list", teacher.homework()}});
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rightSwitchBtn"));

    // The teacher's program stands still and can't bring the saved file. The student sees the
    // picture as it lay at first and writes on it that way.
    teacher.member.suspend(true);
    student.click("rightSwitchBtn");
    QTRY_VERIFY(student.mayClick("leftSwitchBtn") && student.isReady());
    const QPointF own = student.drawBesideTools(120);
    teacher.member.suspend(false);
    QTRY_VERIFY(teacher.angle() == 90 && student.angle() == 90);
    // All must end at 90 degrees. The common centre differs from that of his own line, because the
    // saved line has joined it.
    QTRY_VERIFY(isNear(student.ink(), teacher.ink()) && !isNear(student.ink(), own));
}

void TestHomework::seesWhatWasTurnedWithoutHim_data()
{
    QTest::addColumn<int>("seat");
    QTest::addColumn<bool>("isOpenedAnew");
    QTest::newRow("his teacher comes back to it") << 0 << false;
    QTest::newRow("he himself comes back to it") << 1 << false;
    QTest::newRow("he has closed the pictures before") << 1 << true;
    QTest::newRow("who has come meanwhile turns to it") << 2 << false;
}

// The teacher turns a student's picture while he is away.
void TestHomework::seesWhatWasTurnedWithoutHim()
{
    QFETCH(int, seat);
    QFETCH(bool, isOpenedAnew);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    letWrite(teacher, student);
    student.openPictures();
    // Clicks the button and waits until the one for the way back is enabled, which shows that the
    // page has been turned. Then it waits for the window to be free, so the calls can follow each
    // other.
    const auto turnPage = [&](Editor &who, const char *button, const char *back) {
        QTRY_VERIFY(who.mayClick(button));
        who.click(button);
        QTRY_VERIFY(who.mayClick(back) && who.isReady());
        who.waitUntilFree();
    };
    // To the second page and back, so the student has seen that picture before it was turned. What
    // he remembers of it is out of date later.
    turnPage(student, "rightSwitchBtn", "leftSwitchBtn");
    turnPage(student, "leftSwitchBtn", "rightSwitchBtn");
    student.member.ask("leave");

    // The teacher turns the picture, marks it and goes back to the first page, while the opener of
    // the list is away and can't save anything.
    turnPage(teacher, "rightSwitchBtn", "leftSwitchBtn");
    teacher.click("rotateBtn");
    QTRY_COMPARE(teacher.angle(), 90);
    teacher.draw(90);
    const QPointF ink = teacher.ink();
    turnPage(teacher, "leftSwitchBtn", "rightSwitchBtn");
    QTRY_VERIFY(!teacher.hasInk());
    Editor late(2, m_cloud);
    teacher.member.ask("authorize", {{"user", double(late.member.userId())}});
    QTRY_VERIFY(late.isReady());
    // In the order of the seats, so the number from the table is the index here.
    const QVector<Editor *> all{&teacher, &student, &late};
    if (seat == 2) // he may find nobody who has its file
        turnPage(late, "rightSwitchBtn", "leftSwitchBtn");
    student.member.ask("join");
    // The save button is visible only to the one who saves the pictures. So this tells that the
    // student has his list again after coming back, and not merely that he sees the window.
    const auto hasHisList = [&] {
        return student.isReady()
            && student.member
                   .ask("read", {{"window", HomeworkEditor}, {"widget", "saveBtn"}, {"property", "visible"}})
                   .toBool();
    };
    QTRY_VERIFY(hasHisList());
    student.waitUntilFree();
    if (isOpenedAnew) {
        student.closeAndSave();
        QTRY_VERIFY(!teacher.isOpen());
        student.openPictures();
        QTRY_VERIFY(student.isReady() && teacher.isReady());
    }
    if (seat != 2)
        turnPage(*all[seat], "rightSwitchBtn", "leftSwitchBtn");
    for (Editor *editor : all)
        QTRY_VERIFY(editor->angle() == 90 && isNear(editor->ink(), ink));
}

void TestHomework::turnsOnlyWhatWasTurned_data()
{
    QTest::addColumn<int>("since");
    QTest::newRow("the teacher has given the turn up") << int(GivenUp);
    QTest::newRow("the teacher has given the turn up, and left") << int(LeftAfterThat);
    QTest::newRow("another picture on the same board was turned") << int(SameBoard);
}

// A student who may operate the pictures has seen a turn that no longer counts.
void TestHomework::turnsOnlyWhatWasTurned()
{
    QFETCH(int, since);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    // The picture in question is the second one. In two cases the test begins there, in the third
    // on the page before it.
    QVERIFY(openForBoth(teacher, student, 3, since == SameBoard ? 0 : 1));
    if (since == SameBoard) {
        // Without a source the two pictures share a board. Turning the first one must not turn the
        // second.
        const QJsonArray list{QJsonObject{{"path", "."}, {"src", "page1.png"}},
            QJsonObject{{"path", "."}, {"src", "page2.png"}}};
        teacher.member.ask("editHomework", {{"list", list}});
        QTRY_VERIFY(teacher.isReady() && student.isReady() && !teacher.isBusy());
    }
    teacher.click("rotateBtn");
    QTRY_COMPARE(student.angle(), 90);
    // The turn is given up by closing without saving, and the pictures are opened again at the
    // first page. The student's program has seen the turn and could still believe in it.
    if (since == GivenUp || since == LeftAfterThat) {
        teacher.closeAndAnswer("Don't save");
        QTRY_VERIFY(!student.isOpen());
        QVERIFY(openForBoth(teacher, student));
    }
    if (since == LeftAfterThat)
        teacher.member.ask("leave");

    // Who turns the page now. If the teacher has left, it is the student, whose memory alone could
    // bring the old angle back.
    Editor &next = since == LeftAfterThat ? student : teacher;
    QTRY_VERIFY(next.mayClick("rightSwitchBtn"));
    next.click("rightSwitchBtn");
    QTRY_VERIFY(next.mayClick("leftSwitchBtn") && next.isReady());
    next.drawBesideTools(90);
    QTRY_VERIFY(student.hasInk());
    // That nothing happens can't be waited for. This gives a late turn a moment to arrive before
    // the angles are checked.
    QTest::qWait(100);
    for (Editor *editor : {&next, &student})
        QCOMPARE(editor->angle(), 0);
}

// A student is left who knows how the picture lay.
void TestHomework::staysTurnedWithoutItsOpener()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student, 3, 1));
    teacher.click("rotateBtn");
    QTRY_COMPARE(student.angle(), 90);
    teacher.draw(90);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(teacher.mayClick("rightSwitchBtn") && !student.hasInk());
    // The list is given up and opened again with the first ids, so the page names no file in which
    // the turn is saved.
    QVERIFY(openOthersBetween(teacher, student));

    Editor late(2, m_cloud);
    teacher.member.ask("authorize", {{"user", double(late.member.userId())}});
    QTRY_VERIFY(late.isReady() && late.mayClick("rightSwitchBtn"));
    // Her program could have told how the picture lies. Now the newcomer, who turns to it, depends
    // on what the first student has seen.
    teacher.member.ask("leave");
    late.click("rightSwitchBtn");
    for (Editor *editor : {&student, &late})
        QTRY_VERIFY(editor->angle() == 90 && isNear(editor->ink(), ink));
}

// A student writes on, and leaves at once.
void TestHomework::keepsTheLastMarkWithoutItsOpener()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.member.ask("leave");
    // He must be alone as far as his program knows, or his line would be left to others.
    QTRY_COMPARE(student.member.state("members").toArray().size(), 1);
    student.drawBesideTools(90);
    // Right after the line, with no pause for the regular saving to the disk. Leaving itself has
    // to write what is on the picture.
    student.member.ask("leave");
    // The student was started last, so the variable names the folder of his computer.
    const QDir kept(qEnvironmentVariable("XDG_DATA_HOME") + "/classroom/kept");
    QCOMPARE(kept.entryList({"*saved"}, QDir::Files).size(), 1);
}

// A student writes and turns the page at once. What is on the next one comes slowly.
void TestHomework::keepsMarksWhileTheNextPictureComes()
{
    // Made before the programs start, and in force until the test ends.
    const SlowLines lines("0,20:20");
    Editor teacher(0, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}, {"index", 1}});
    QTRY_VERIFY(teacher.isReady());
    teacher.draw(150);
    const QPointF next = teacher.ink();
    // Sent once the teacher's own line is there, so her line and the large message both have to
    // reach whoever turns to that page.
    fillSecondPicture();
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(teacher.isReady() && !teacher.hasInk());

    Editor student(1, m_cloud);
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.isReady() && student.mayClick("rightSwitchBtn"));
    // From here on nobody is there who would save the student's line on the first page. His own
    // program has to keep it while it waits for the second one.
    teacher.member.ask("leave");
    const QPointF ink = student.drawBesideTools(60);
    student.click("rightSwitchBtn");
    // The centre of the teacher's line shows that the contents of the second page have arrived at
    // last.
    QTRY_VERIFY(isNear(student.ink(), next));
    QTest::qWait(1500); // until this computer keeps what is written there
    // The new class knows nothing of the line, and it was not uploaded. It can only come from his
    // computer.
    QVERIFY(beginNewClass(teacher, student));
    letWrite(teacher, student);
    student.openPictures();
    QTRY_VERIFY(student.isReady());
    QTRY_VERIFY(isNear(student.ink(), ink));
}

// For tests that have to hold in both windows alike. Others borrow this table.
void TestHomework::marksStayForWhoComesBack_data()
{
    QTest::addColumn<QString>("window");
    QTest::newRow("homework") << HomeworkEditor;
    QTest::newRow("exam") << ExamEditor;
}

// A student has left with his pictures open. The teacher writes on, and closes them.
void TestHomework::marksStayForWhoComesBack()
{
    QFETCH(QString, window);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    letWrite(teacher, student);
    student.openPictures();
    QTRY_VERIFY(student.isReady() && teacher.isReady() && teacher.mayClick("rotateBtn"));
    teacher.draw(60);
    const QPointF before = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), before));
    student.member.ask("leave");
    // Drawn while the opener is away, so his program can't know of it. The earlier line is in both
    // centres, which is why they are compared before going on.
    teacher.draw(180);
    const QPointF ink = teacher.ink();
    QVERIFY(!isNear(ink, before));
    QTest::qWait(100);
    // No question is expected: the pictures are the student's, and it isn't up to her to save
    // them.
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen());
    student.member.ask("join");
    QTRY_VERIFY(student.member.state("authority").toBool());
    student.openPictures();
    QTRY_VERIFY(student.isReady());
    QTRY_VERIFY(isNear(student.ink(), ink));
}

// Who has opened the pictures has left the class. Another one writes there, and turns the page.
void TestHomework::savesWhatWasWrittenWithoutHim()
{
    QFETCH(QString, window);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    // The teacher opens them and so is the one who would save. She leaves before anything was
    // written.
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rightSwitchBtn"));
    teacher.member.ask("leave");
    const QPointF ink = student.drawBesideTools(60);
    student.click("rightSwitchBtn");
    QTRY_VERIFY(student.isReady() && !student.hasInk());
    teacher.member.ask("join");
    // The page is needed to take what is saved. It has another name than the editor, depending on
    // the kind of pictures.
    teacher.member.ask("openRequester", {{"window", teacher.isExam() ? "ExamResource" : "Homework"}});
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("leftSwitchBtn"));
    teacher.closeAndSave();
    // The student's line was on the first page and he had turned to the second. So the page that
    // doesn't show at the time of closing has to be saved as well.
    QVERIFY(isNear(inkOf(savedBy(teacher, 0)), ink));
}

// In an earlier class. Who has opened the pictures leaves before that one shows.
void TestHomework::showsWhatWasSavedWithoutHim()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.closeAndSave();
    QVERIFY(beginNewClass(teacher, student));
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    // Begins with the second page. The first one, which has the saved line, hasn't been shown in
    // this class when the teacher leaves.
    teacher.member.ask("editHomework", {{"list", teacher.homework()}, {"index", 1}});
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("leftSwitchBtn"));
    teacher.member.ask("leave");
    // The student turns to it without anyone there whose list it is. The saved marks have to be
    // found all the same.
    student.click("leftSwitchBtn");
    QTRY_VERIFY(isNear(student.ink(), ink));
}

// The teacher has left the class meanwhile.
void TestHomework::keepsWhatIsClosedWithoutHim()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    // Leaves both windows closed and the teacher in the class again: she authorizes the student,
    // goes away, and he closes what she had opened. She gets it neither saved nor asked about, so
    // her next opening has to bring it back.
    const auto studentCloses = [&](Editor &his, Editor &mine) {
        teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
        QTRY_VERIFY(his.mayClick("rotateBtn"));
        teacher.member.ask("leave");
        his.close();
        QTRY_VERIFY(!his.isOpen());
        teacher.member.ask("join");
        QTRY_VERIFY(teacher.member.state("authority").toBool());
        // Coming back must not open the pictures again that were closed without her.
        QVERIFY(!mine.isOpen());
    };
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.click("rotateBtn");
    QTRY_COMPARE(student.angle(), 90);
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    studentCloses(student, teacher);

    // Opened from the first files, and still with the line and the turn. They count as unsaved, so
    // the button is enabled and closing has to ask.
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
    QTRY_VERIFY(teacher.angle() == 90 && student.angle() == 90 && teacher.mayClick("saveBtn"));
    teacher.waitUntilFree();
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Don't save");
    QTRY_VERIFY(!teacher.isOpen());
    // After "Don't save" the same list has to come without them. What was given up must not be
    // kept anywhere.
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady());
    QVERIFY(!teacher.hasInk() && teacher.angle() == 0);

    // In the next class. Somebody has saved the picture since, turned otherwise.
    teacher.draw(60);
    studentCloses(student, teacher);
    QVERIFY(beginNewClass(teacher, student));
    QJsonObject changed = samplePictures(1).first().toObject();
    // The source is still page1.png but the file is another one, as if the picture had been saved
    // by somebody since. The kept marks belong to its former state, so the teacher is asked first,
    // and nothing shows until she has answered.
    changed.insert("fileId", "homework/page2.png");
    teacher.member.ask("editHomework", {{"list", QJsonArray{changed}}});
    QTRY_VERIFY(teacher.isAsked());
    QVERIFY(!teacher.hasInk());
    teacher.answer("Yes");
    QTRY_VERIFY(teacher.mayClick("saveBtn") && isNear(student.ink(), teacher.ink()));
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Don't save");
    QTRY_VERIFY(!teacher.isOpen());
    teacher.member.ask("editHomework", {{"list", QJsonArray{changed}}}); // without any question
    QTRY_VERIFY(teacher.isReady() && !teacher.isBusy());
    QVERIFY(!teacher.hasInk());
    teacher.close();

    // The page of an exam knows the picture by another address once it was saved.
    Editor exam(teacher.member, ExamEditor), watched(student.member, ExamEditor);
    QJsonObject question{{"examId", 812}, {"questionId", 3}, {"examStage", 1}, {"index", 0},
        {"list", QJsonArray{"homework/page1.png"}}};
    teacher.member.ask("editExam", {{"exam", question}});
    QTRY_VERIFY(exam.isReady() && watched.isReady());
    exam.draw(60);
    exam.click("saveBtn");
    exam.waitUntilFree();
    exam.draw(120);
    const QPointF both = exam.ink();
    studentCloses(watched, exam);
    const QJsonValue saved = teacher.member.ask("editedPictures")["exam"]["questionList"][0]["imgList"][0];
    // The address under which the first line was saved. The second line was drawn after that and
    // belongs on the same picture, though the page had named another address when it was drawn.
    question.insert("list", QJsonArray{saved["imgUrl"]});
    teacher.member.ask("editExam", {{"exam", question}});
    QTRY_VERIFY(isNear(exam.ink(), both) && isNear(watched.ink(), both));
    QTRY_VERIFY(exam.mayClick("saveBtn"));
}

void TestHomework::savedMarksOfAnExamStay_data()
{
    QTest::addColumn<bool>("losesBoards"); // the cloud, which keeps what it can show
    QTest::newRow("with their board") << false;
    QTest::newRow("without it") << true;
}

// In the next lesson another one opens the picture, and leaves. The teacher, who had it open, writes on.
void TestHomework::savedMarksOfAnExamStay()
{
    QFETCH(bool, losesBoards);
    // Switched on before the first save, so no saved picture in this test comes back with its
    // board. The line is then part of the image alone, and has to show all the same.
    m_losesBoards = losesBoards;
    Editor teacher(0, m_cloud, ExamEditor), other(1, m_cloud, ExamEditor);
    ExamPicture picture;
    picture.open(teacher);
    teacher.draw(60);
    const QPointF first = teacher.ink();
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    QVERIFY(beginNewClass(teacher, other));
    picture.takeFrom(teacher);

    letWrite(teacher, other);
    picture.open(other);
    QTRY_VERIFY(isNear(teacher.ink(), first) && isNear(other.ink(), first));
    // She who writes next isn't the one who has opened the picture now, and he can't save any
    // more. Her line must still be there, on top of the saved one, when she opens it herself.
    other.member.ask("leave");
    teacher.draw(180);
    const QPointF all = teacher.ink();
    QVERIFY(!isNear(all, first));
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen());
    picture.open(teacher);
    QTRY_VERIFY(isNear(teacher.ink(), all));
}

// A student opens them in the next lesson, and leaves. The teacher turns to the one that she had marked.
void TestHomework::nextPictureOfAnExamHasItsMarks()
{
    Editor teacher(0, m_cloud, ExamEditor), other(1, m_cloud, ExamEditor);
    // The second picture has a saved mark, and a new class has begun that knows nothing of it.
    const auto [pictures, ink] = markSecondPicture(teacher, other);
    other.openPictures(pictures);
    QTRY_VERIFY(other.isReady() && teacher.isReady() && teacher.mayClick("rightSwitchBtn"));
    // He leaves while the first page shows, so his program hasn't brought the second one to the
    // class.
    other.member.ask("leave");
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(isNear(teacher.ink(), ink));
}

// She writes there before the program of who has opened them has read what was saved.
void TestHomework::quickHandMarksTheNextPicture()
{
    Editor teacher(0, m_cloud, ExamEditor), other(1, m_cloud, ExamEditor);
    const auto [pictures, ink] = markSecondPicture(teacher, other);
    other.openPictures(pictures);
    QTRY_VERIFY(other.isReady() && teacher.isReady() && teacher.mayClick("rightSwitchBtn"));
    // Stopped before the page is turned. The file of the second page stays unread as long as his
    // program stands still, and the teacher writes without the saved mark in sight.
    other.member.suspend(true);
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(teacher.mayClick("leftSwitchBtn") && teacher.isReady());
    teacher.draw(180);
    const QPointF own = teacher.ink();
    other.member.suspend(false);
    // The centre that both see must be neither that of her new line nor, as checked next, that of
    // the saved one.
    QTRY_VERIFY(isNear(other.ink(), teacher.ink()) && !isNear(other.ink(), own));
    QVERIFY(!isNear(other.ink(), ink)); // both are there
}

// The same, and the class still has what was written there before it was saved.
void TestHomework::quickHandMarksItInTheSameClass()
{
    Editor teacher(0, m_cloud, ExamEditor), other(1, m_cloud, ExamEditor);
    teacher.member.ask("authorize", {{"user", double(other.member.userId())}});
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("rightSwitchBtn"));
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("leftSwitchBtn"));
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.closeAndSave();
    QTRY_VERIFY(!other.isOpen());
    other.openPictures({"homework/page1.png", savedAddress(teacher, 1)});
    QTRY_VERIFY(other.isReady() && teacher.isReady() && teacher.mayClick("rightSwitchBtn"));
    other.member.suspend(true);
    teacher.click("rightSwitchBtn");
    // Unlike in a new class, the line is there though his program stands still, because the class
    // has kept it from before the save.
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    teacher.draw(180);
    const QPointF both = teacher.ink();
    other.member.suspend(false);
    QTRY_VERIFY(other.mayClick("leftSwitchBtn") && other.isReady() && !other.isBusy());
    // The file brings the same line that the class already has, and nothing may change by that.
    // The centre must be that of the two lines as it was before his program went on.
    QVERIFY(!isNear(both, ink) && isNear(other.ink(), both) && isNear(teacher.ink(), both));
}

// The teacher has saved a picture, written on, and left. Her assistant opens it then.
void TestHomework::unsavedMarksOutlastTheirOpener()
{
    QFETCH(bool, losesBoards);
    m_losesBoards = losesBoards;
    Editor teacher(0, m_cloud, ExamEditor), other(1, m_cloud, ExamEditor);
    letWrite(teacher, other);
    ExamPicture picture;
    picture.open(teacher);
    teacher.draw(60);
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    // Drawn after the save, so it isn't in the file that the other one opens next. Only the class
    // still has it.
    teacher.draw(180);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(other.ink(), ink));
    teacher.member.ask("leave");
    picture.takeFrom(teacher);
    // He opens the newest file, on which one of the two lines is part of the saved picture. The
    // other one must be added and not be lost to it.
    picture.open(other);
    QVERIFY(isNear(other.ink(), ink));
}

// Its page knows what she has saved at the first one.
void TestHomework::savedMarksStayAtHerOtherComputer()
{
    QFETCH(QString, window);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    // The same person at a second computer, with a folder of its own. It has none of what the
    // first one has kept.
    const auto otherMember = startMember(0, m_cloud, "--client=1");
    Editor other(*otherMember, window);
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("rightSwitchBtn"));
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    teacher.member.ask("leave");
    // The page at the second computer is given what the first one got back, as both would learn it
    // from the service.
    if (teacher.isExam())
        other.openPictures({savedAddress(teacher), "homework/page2.png"});
    else
        other.member.ask("editHomework", {{"list", teacher.homework()}});
    QTRY_VERIFY(isNear(other.ink(), ink) && other.mayClick("rightSwitchBtn") && !other.isBusy());
    other.close();
    QTRY_VERIFY(!other.isOpen());
    // She has only looked at the pictures there. If closing them reported something, it would take
    // the place of what she has saved at the first computer.
    QCOMPARE(savedAddress(other), QString()); // the page gets nothing that would replace it
    QCOMPARE(other.homework(), QJsonArray());
}

// A student writes on after one who has saved his marks, and is away now. The teacher opens the picture then.
void TestHomework::marksOfAnExamReachItsNextOpener()
{
    Editor teacher(0, m_cloud, ExamEditor), student(1, m_cloud, ExamEditor), other(2, m_cloud, ExamEditor);
    for (Editor *editor : {&student, &other}) {
        letWrite(teacher, *editor);
    }
    ExamPicture picture;
    picture.open(other);
    other.drawBesideTools(60);
    other.click("saveBtn");
    other.waitUntilFree();
    other.member.ask("leave");
    picture.takeFrom(other);
    QTRY_VERIFY(student.isReady());
    // Whose list it is has left after saving, so this line can't reach any file. Closing keeps it,
    // and the teacher has to find it together with the saved one.
    const QPointF ink = student.drawBesideTools(180);
    student.close();
    QTRY_VERIFY(!student.isOpen() && !teacher.isOpen());
    picture.open(teacher);
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
}

// Their writer was away for a moment. Somebody else has turned the picture since: they don't fit any more.
void TestHomework::asksNobodyAboutSavedMarks()
{
    Editor teacher(0, m_cloud, ExamEditor), student(1, m_cloud, ExamEditor);
    letWrite(teacher, student);
    ExamPicture picture;
    picture.open(student);
    student.member.ask("leave");
    student.member.ask("join");
    QTRY_VERIFY(student.isReady() && student.mayClick("rotateBtn"));
    // The page has to be there again, as the student has been away. It is to take what he saves.
    student.member.ask("openRequester", {{"window", "ExamResource"}});
    student.drawBesideTools(60);
    student.closeAndSave();
    picture.takeFrom(student);

    picture.open(teacher);
    teacher.click("rotateBtn");
    // The student's saved line would go with the turn. The teacher is allowed to do that, but has
    // to confirm it.
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Yes");
    QTRY_COMPARE(teacher.angle(), 90);
    teacher.draw(180);
    const QPointF ink = teacher.ink();
    teacher.closeAndSave();
    picture.takeFrom(teacher);
    picture.open(student);
    QTRY_VERIFY(isNear(student.ink(), ink));
    // Time for a question that must not come. The kept marks of the student are saved already and
    // later ones have replaced them, so there is nothing to decide.
    QTest::qWait(500);
    QVERIFY(!student.isAsked());
    student.close(); // nothing was changed
    QTRY_VERIFY(!student.isOpen());
}

void TestHomework::showsSavedMarksWithoutThePictureBelow()
{
    Editor teacher(0, m_cloud, ExamEditor);
    ExamPicture picture;
    picture.open(teacher);
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.closeAndSave();
    picture.takeFrom(teacher);
    // She leaves and the class ends, so neither can help out with strokes. What shows later is
    // read from the saved picture.
    teacher.member.ask("leave");
    endClass(TestMember::room());
    teacher.member.ask("join");
    QTRY_VERIFY(teacher.member.state("authority").toBool());

    // From now on the cloud doesn't find the source of the picture. The saved file is elsewhere
    // and still comes.
    m_losesFirstPage = true;
    Editor other(1, m_cloud, ExamEditor);
    letWrite(teacher, other);
    picture.open(other);
    QTRY_VERIFY(isNear(other.ink(), ink) && isNear(teacher.ink(), ink));
    QVERIFY(!other.isAsked());
}

void TestHomework::marksOfTheLastOneReachTheNextClass_data()
{
    QTest::addColumn<QString>("window");
    QTest::addColumn<bool>("isLate");
    QTest::newRow("homework") << HomeworkEditor << false;
    QTest::newRow("exam") << ExamEditor << false;
    QTest::newRow("he gets the right to write later") << ExamEditor << true;
}

// A student has written on when nobody else was there any more.
void TestHomework::marksOfTheLastOneReachTheNextClass()
{
    QFETCH(QString, window);
    QFETCH(bool, isLate);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    letWrite(teacher, student);
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rotateBtn"));
    teacher.member.ask("leave");
    // He is alone, and the class ends after that. His computer is the only one that has the line.
    const QPointF ink = student.drawBesideTools(60);
    QVERIFY(beginNewClass(teacher, student));

    // In the late row the pictures show first, and he gets the right to write afterwards. His line
    // must be brought in then, and not only at the moment of opening.
    if (!isLate)
        letWrite(teacher, student);
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    if (isLate)
        letWrite(teacher, student);
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));

    // What the teacher gives up stays away.
    teacher.closeAndAnswer("Don't save");
    QTRY_VERIFY(!student.isOpen());
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rotateBtn"));
    // His computer had the line and would bring it back by now. The time has to pass, since only
    // the absence of the line is checked.
    QTest::qWait(2000);
    QVERIFY(!teacher.hasInk() && !student.hasInk());
}

// A student's mark came back with him, and the teacher has saved it. She leaves first.
void TestHomework::tellsNobodyThatSavedMarksAreKept()
{
    QFETCH(QString, window);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    letWrite(teacher, student);
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rotateBtn"));
    teacher.member.ask("leave");
    const QPointF ink = student.drawBesideTools(60);
    QVERIFY(beginNewClass(teacher, student));
    letWrite(teacher, student);
    teacher.openPictures();
    // The line has come back from the student's computer and counts as unsaved with the teacher.
    // Her save makes the kept copy superfluous.
    QTRY_VERIFY(isNear(teacher.ink(), ink) && teacher.mayClick("saveBtn"));
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    // She goes first, which leaves the student alone with a picture that bears his mark. He would
    // be told that it is kept if his program didn't know of her save.
    teacher.member.ask("leave");
    student.member.ask("tips");
    student.member.ask("leave");
    QCOMPARE(student.member.ask("tips").toArray(), QJsonArray());
}

// A student has written for himself. In the next class the teacher opens the same picture for all.
void TestHomework::privateMarksStayPrivate()
{
    Editor teacher(0, m_cloud), student(1, m_cloud), own(student.member, HomeworkEditor + "-PC");
    // The field "private" opens the window with -PC, in the same program in which the shared one
    // may be open, too.
    const QJsonObject request{{"list", samplePictures(1)}, {"private", true}};
    letWrite(teacher, student);
    student.member.ask("editHomework", request);
    QTRY_VERIFY(own.isReady() && own.mayClick("rotateBtn"));
    own.drawBesideTools(120);
    QTest::qWait(1500); // until this computer keeps it
    QVERIFY(beginNewClass(teacher, student));
    letWrite(teacher, student);
    teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rotateBtn"));
    // His computer has kept marks for the same picture, and he may write here. They must not get
    // into the shared window, and to see that the test has to wait a while.
    QTest::qWait(2000);
    QVERIFY(!teacher.hasInk());
    student.member.ask("editHomework", request);
    // The marks are not lost either: his own window shows them again.
    QTRY_VERIFY(own.hasInk());
}

void TestHomework::examMayHaveNoPictures()
{
    Editor teacher(0, m_cloud, ExamEditor);
    // An empty list must open a window and not end the program. The next list then opens in it as
    // usual.
    teacher.openPictures({});
    QTRY_VERIFY(teacher.isOpen());
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("rightSwitchBtn"));
}

// It was closed when its pictures were saved, and asks for them as it knows them.
void TestHomework::pageGetsWhatItMissed()
{
    QFETCH(QString, window);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    // Leaving and coming back brings the editor back but not the page. What is saved next has
    // nobody to take it.
    teacher.member.ask("leave");
    teacher.member.ask("join");
    QTRY_VERIFY(isNear(teacher.ink(), ink) && teacher.mayClick("saveBtn"));
    teacher.closeAndSave();
    // The page comes with its old list. The editor has to show the newer state, and this time
    // closing hands it to the page, where savedBy() finds it.
    teacher.openPictures();
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    teacher.closeAndSave();
    QVERIFY(isNear(inkOf(savedBy(teacher, 0)), ink));
}

// It was loaded while its user was away, and takes what it hadn't asked for. In the next class it names the
// pictures as they were before.
void TestHomework::newPageLosesNoMarks()
{
    QFETCH(QString, window);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window);
    teacher.openPictures();
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("rotateBtn"));
    teacher.draw(60);
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    teacher.member.ask("leave");
    teacher.member.ask("join");
    QTRY_VERIFY(teacher.hasInk() && teacher.mayClick("rotateBtn"));
    teacher.member.ask("openRequester", {{"window", teacher.isExam() ? "ExamResource" : "Homework"}});
    teacher.waitUntilFree();
    // The new page must not make the pictures look unsaved. It gets the saved state only when
    // something is handed over.
    QVERIFY(!teacher.mayClick("saveBtn")); // it is saved
    teacher.draw(120);
    const QPointF ink = teacher.ink();
    teacher.closeAndSave();
    QVERIFY(beginNewClass(teacher, student));
    // The first ids again, in a class without memory. The line of the second save has to be found
    // nevertheless.
    teacher.openPictures();
    QTRY_VERIFY(isNear(teacher.ink(), ink));
}

// Those without a source share a board. Between two of them lies one that has its own.
void TestHomework::marksStayOnTheirPicture()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QJsonArray pictures = samplePictures(3);
    // The first and the third picture lose their source and end up on one board, while the one
    // between them keeps its own.
    for (const int index : {0, 2}) {
        QJsonObject picture = pictures.at(index).toObject();
        picture.remove("fileId_source");
        pictures.replace(index, picture);
    }
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    teacher.member.ask("editHomework", {{"list", pictures}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw(60);
    QTRY_VERIFY(student.hasInk());
    // Neither page may show the line of the first one: not the second, which has another board,
    // and above all not the third, which has the same.
    for (int page = 1; page < pictures.size(); ++page) {
        QTRY_VERIFY(student.mayClick("rightSwitchBtn"));
        student.click("rightSwitchBtn");
        QTRY_VERIFY(teacher.isReady() && student.isReady() && !student.hasInk() && !teacher.hasInk());
    }
}

// Their opener has turned the picture and saved it anew. The others know only the file from before.
void TestHomework::marksThatWentStayAway()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    teacher.closeAndSave();
    // Opened from the saved file, so the programs of both read the mark from there. The student's
    // still has that file when it is out of date.
    teacher.member.ask("editHomework", {{"list", teacher.homework()}});
    QTRY_VERIFY(teacher.hasInk() && student.hasInk());
    // The mark is saved, so turning has to be confirmed. After "Yes" it is gone and the picture is
    // empty until the next line.
    teacher.click("rotateBtn");
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Yes");
    QTRY_COMPARE(student.angle(), 90);
    teacher.draw(90);
    const QPointF ink = teacher.ink();
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    QTRY_VERIFY(isNear(student.ink(), ink) && student.mayClick("rightSwitchBtn"));
    teacher.member.ask("leave");
    // Away from the page and back, with nobody but the student there. His program must take the
    // newer state of the class and not the file that it read first.
    student.click("rightSwitchBtn");
    QTRY_VERIFY(student.isReady() && !student.hasInk() && student.mayClick("leftSwitchBtn"));
    student.click("leftSwitchBtn");
    QTRY_VERIFY(student.isReady() && student.hasInk());
    QVERIFY(isNear(student.ink(), ink));
}

void TestHomework::allMarksOfTwoStay_data()
{
    QTest::addColumn<QString>("window");
    QTest::addColumn<bool>("isPageNewer");
    QTest::newRow("homework") << HomeworkEditor << false;
    QTest::newRow("exam") << ExamEditor << false;
    QTest::newRow("exam, saved since the first one opened it") << ExamEditor << true;
}

// The page of each knows the pictures as they were before either began.
void TestHomework::allMarksOfTwoStay()
{
    QFETCH(QString, window);
    QFETCH(bool, isPageNewer);
    Editor teacher(0, m_cloud, window), other(1, m_cloud, window);
    letWrite(teacher, other);
    QJsonArray newest{"homework/page1.png", "homework/page2.png"};
    // In this row the pictures were saved before, in a class that has ended, and the teacher's
    // page names those files. The other one still opens the first ones and draws at the same
    // places, so the expected centres are the same in all rows.
    if (isPageNewer) { // with marks where he makes his first ones below
        other.openPictures();
        QTRY_VERIFY(other.isReady() && other.mayClick("rightSwitchBtn"));
        other.drawBesideTools(60);
        other.click("rightSwitchBtn");
        QTRY_VERIFY(!other.hasInk() && other.isReady());
        other.drawBesideTools(180);
        other.closeAndSave();
        for (int i = 0; i < 2; ++i)
            newest[i] = savedAddress(other, i);
        QVERIFY(beginNewClass(teacher, other));
        letWrite(teacher, other);
    }
    other.openPictures();
    QTRY_VERIFY(other.isReady() && teacher.isReady() && other.mayClick("rightSwitchBtn"));
    // The first page, and below the second one follows at its index.
    QVector<QPointF> ink{other.drawBesideTools(60)};
    other.click("rightSwitchBtn"); // saves it
    QTRY_VERIFY(!other.hasInk() && !teacher.hasInk() && other.isReady());
    ink += other.drawBesideTools(180);
    QTRY_VERIFY(isNear(teacher.ink(), ink.last()));

    other.member.ask("tips");
    // Both have opened the same pictures one after the other, and from here on the teacher's
    // program saves them. She must get what he has saved on the first page and what he has not yet
    // saved on the second.
    teacher.openPictures(newest);
    QTRY_VERIFY(teacher.mayClick("rightSwitchBtn") && isNear(teacher.ink(), ink.first()));
    QTRY_VERIFY(other.member.ask("tips").toArray().contains(
        "Clara Weiss has opened pictures here, and saves them from now on."));
    for (int i = 0; i < 2; ++i) {
        QTRY_VERIFY(isNear(teacher.ink(), ink.at(i)) && isNear(other.ink(), ink.at(i)));
        // Between his two heights, so the centre moves on both pages and the new line can be told
        // from his.
        teacher.draw(120);
        ink[i] = teacher.ink();
        QTRY_VERIFY(isNear(other.ink(), ink.at(i)));
        if (i == 0)
            teacher.click("rightSwitchBtn");
    }
    teacher.closeAndSave();
    for (int i = 0; i < 2; ++i)
        QVERIFY(isNear(inkOf(savedBy(teacher, i)), ink.at(i)));
}

void TestHomework::marksOnAStudentsPicturesStay_data()
{
    QTest::addColumn<QString>("window");
    QTest::addColumn<bool>("studentCloses");
    QTest::addColumn<bool>("studentDraws");
    QTest::newRow("he closes them") << HomeworkEditor << true << false;
    QTest::newRow("he gives up what he has drawn") << HomeworkEditor << true << true;
    QTest::newRow("he does so in an exam") << ExamEditor << true << true;
    QTest::newRow("the teacher closes them, who has taken his right") << HomeworkEditor << false << false;
}

// A student explains his own, on which the teacher writes.
void TestHomework::marksOnAStudentsPicturesStay()
{
    QFETCH(QString, window);
    QFETCH(bool, studentCloses);
    QFETCH(bool, studentDraws);
    Editor teacher(0, m_cloud, window);
    const QDir kept(qEnvironmentVariable("XDG_DATA_HOME") + "/classroom/kept"); // on her computer
    Editor student(1, m_cloud, window);
    // Gives the right or takes it, and waits until the student's program knows. Nothing may be
    // checked before that.
    const auto authorize = [&](bool on) {
        teacher.member.ask("authorize", {{"user", double(student.member.userId())}, {"on", on}});
        QTRY_COMPARE(student.member.state("authority").toBool(), on);
    };
    authorize(true);
    student.openPictures();
    QTRY_VERIFY(student.isReady() && teacher.isReady() && student.mayClick("rotateBtn"));
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    if (studentDraws) {
        student.drawBesideTools(180);
        QTRY_VERIFY(!isNear(teacher.ink(), ink));
    }
    // Without his right the student can't save, so what the teacher draws now has to be kept on
    // her side.
    authorize(false);
    teacher.member.ask("tips"); // from here on
    // A new line that covers her old one leaves the centre in place, so the same value can be
    // expected below in all rows.
    teacher.draw(60); // at the same place
    if (studentCloses) {
        // One file on her computer shows that the marks are kept there, as long as nobody has
        // saved them.
        QTRY_COMPARE(kept.entryList({"*saved"}, QDir::Files).size(), 1);
        authorize(true);
        student.waitUntilFree();
        student.close();
        // He is asked only if there is something of his own. The teacher's lines alone are saved
        // without a question.
        QTRY_VERIFY(!studentDraws || student.isAsked());
        if (studentDraws)
            student.answer("Don't save");
        QTRY_VERIFY(!student.isOpen() && !teacher.isOpen());
        // "Don't save" concerns his line. The file must hold hers and nothing of his, as the
        // centre shows.
        QVERIFY(isNear(inkOf(savedBy(student, 0)), ink));
        QCOMPARE(kept.entryList({"*saved"}, QDir::Files), QStringList()); // what he gave up
    } else {
        // She may close the window but can't save for him, so a tip tells her that her marks are
        // kept.
        teacher.close();
        QTRY_VERIFY(!student.isOpen() && !teacher.isOpen() && teacher.isToldThatItIsKept());
    }
    teacher.openPictures();
    QTRY_VERIFY(isNear(teacher.ink(), ink));
}

void TestHomework::keepsMarksOnAbandonedPictures_data()
{
    QTest::addColumn<bool>("isSaved");
    QTest::addColumn<bool>("turnsPage");
    QTest::addColumn<bool>("opensAgain"); // without closing them first
    QTest::newRow("as they were") << false << false << false;
    QTest::newRow("saved by who has opened them") << true << false << false;
    QTest::newRow("on two pages of three") << false << true << false;
    QTest::newRow("opened again") << false << false << true;
}

// Who has opened the pictures has left the class, and nobody else there could save them.
void TestHomework::keepsMarksOnAbandonedPictures()
{
    QFETCH(bool, isSaved);
    QFETCH(bool, turnsPage);
    QFETCH(bool, opensAgain);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student, 3));
    // Turning the page saves the first picture, and turning back lets the class know of that file.
    // What the student writes later comes on top of it.
    if (isSaved) {
        teacher.draw(60);
        teacher.click("rightSwitchBtn");
        QTRY_VERIFY(student.isReady() && !student.hasInk() && teacher.mayClick("leftSwitchBtn"));
        teacher.click("leftSwitchBtn"); // now the class knows the saved one
        QTRY_VERIFY(student.hasInk() && teacher.hasInk());
    }
    teacher.member.ask("leave");

    const QPointF ink = student.drawBesideTools(120);
    QPointF second;
    // Two pages with marks and a third without. Both have to be kept, and not only the one that
    // shows when the window closes.
    if (turnsPage) {
        student.click("rightSwitchBtn");
        QTRY_VERIFY(student.isReady() && !student.hasInk());
        second = student.drawBesideTools(60);
        student.click("rightSwitchBtn");
        QTRY_VERIFY(student.isReady() && !student.hasInk());
    }
    student.member.ask("tips"); // from now on
    // Opened again while the window is still open. The marks then pass over into his own list as
    // unsaved, and telling him that they are kept would be wrong.
    if (opensAgain) {
        student.member.ask("editHomework", {{"list", samplePictures(3)}});
        QTRY_VERIFY(isNear(student.ink(), ink) && student.mayClick("saveBtn"));
        QVERIFY(!student.isToldThatItIsKept()); // until he opens it again
        return;
    }
    student.close();
    QTRY_VERIFY(!student.isOpen() && student.isToldThatItIsKept());
    student.member.takePicture("homework kept");

    student.member.ask("editHomework", {{"list", samplePictures(3)}});
    QTRY_VERIFY(isNear(student.ink(), ink) && student.mayClick("saveBtn"));
    if (turnsPage) {
        student.click("rightSwitchBtn");
        QTRY_VERIFY(isNear(student.ink(), second));
    }
}

void TestHomework::keepsMarksWhenOtherPicturesFollow_data()
{
    QTest::addColumn<bool>("closes");
    QTest::newRow("they open") << false;
    QTest::newRow("he closes the window before they do") << true;
}

// Who has opened the first one has left the class, which ends soon. Until the service has named the files of
// the next one, another student writes on.
void TestHomework::keepsMarksWhenOtherPicturesFollow()
{
    QFETCH(bool, closes);
    QPointF ink;
    // Short for giving somebody the right to write in the teacher's class.
    const auto meet = [](Editor &teacher, Editor &student) { letWrite(teacher, student); };
    {
        // All three programs end with this block, and the class is ended after it. So the
        // student's computer alone can bring the marks back.
        Editor teacher(0, m_cloud), student(1, m_cloud), other(2, m_cloud);
        meet(teacher, student);
        meet(teacher, other);
        teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
        QTRY_VERIFY(teacher.isReady() && student.mayClick("rotateBtn") && other.mayClick("rotateBtn"));
        QTRY_VERIFY(student.isReady() && other.isReady());
        teacher.member.ask("leave");
        const QPointF first = student.drawBesideTools(120);
        QTRY_VERIFY(isNear(other.ink(), first));
        student.member.ask("tips"); // from now on
        // Two seconds in which the student has asked for the next picture but the old one still
        // shows. That is when the other one writes.
        m_infoDelay = 2000;
        student.member.ask("editHomework", {{"list", QJsonArray{samplePictures(2).last()}}});
        // The student's program has begun to leave the picture already, and has to keep this line
        // as well as his own.
        ink = other.drawBesideTools(60);
        QVERIFY(!isNear(ink, first));
        QTRY_VERIFY(isNear(student.ink(), ink));
        // If he closes the window first, the list that comes after that must not open any more.
        // The marks are kept in both cases.
        if (closes) {
            student.close();
            QTRY_VERIFY(!student.isOpen() && !other.isOpen());
        } else {
            QTRY_VERIFY(student.isReady() && !student.isBusy() && !student.hasInk());
        }
        QVERIFY(student.isToldThatItIsKept());
        m_infoDelay = 0;
    }
    endClass(TestMember::room());

    Editor teacher(0, m_cloud), student(1, m_cloud);
    meet(teacher, student);
    // The old picture, opened by the one who left it. The centre is that of both lines, his and
    // that of the other student.
    student.member.ask("editHomework", {{"list", samplePictures(1)}});
    QTRY_VERIFY(isNear(student.ink(), ink) && student.mayClick("saveBtn"));
}

void TestHomework::teacherCorrectsAnExam()
{
    Editor teacher(0, m_cloud, ExamEditor), student(1, m_cloud, ExamEditor);
    // The second address is a full one with escaped signs. The server gets it decoded, and its
    // handler answers it with another sample page.
    QJsonObject exam{{"examId", 812}, {"questionId", 3}, {"examStage", 1}, {"index", 0}, {"bizType", 7},
        {"list",
            QJsonArray{"homework/page1.png", m_cloud.address() + "/odd/Why%3F%20%233%2C%2050%2520.png"}}};
    teacher.member.ask("editExam", {{"exam", exam}, {"asPod", true}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(!teacher.hasInk() && teacher.mayClick("leftSwitchBtn"));
    QTRY_VERIFY(teacher.isReady() && !teacher.isAsked());
    teacher.click("leftSwitchBtn"); // its strokes are on this computer
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
    // The same files under another question belong to other boards and have to come without marks.
    // Going back to the first question must bring them again.
    exam.insert("questionId", 4);
    teacher.member.ask("editExam", {{"exam", exam}, {"asPod", true}});
    QTRY_VERIFY(!teacher.hasInk() && !student.hasInk());
    exam.insert("questionId", 3);
    teacher.member.ask("editExam", {{"exam", exam}, {"asPod", true}});
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));

    teacher.waitUntilFree();
    // No question: moving on to another list has saved the line already, and nothing was drawn
    // since.
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen() && !student.isOpen());
    const QJsonObject report = teacher.member.ask("editedPictures")["exam"].toObject();
    QCOMPARE(report["examId"].toInt(), 812);
    const QJsonArray pictures = report["questionList"][0]["imgList"].toArray();
    // Two pictures were open and one was changed, so one is reported.
    QCOMPARE(pictures.size(), 1);
    QCOMPARE(pictures[0]["status"].toInt(), 2);
    QVERIFY(isNear(inkOf(QImage::fromData(fileOf(pictures[0]["imgUrl"].toString()))), ink));

    // Later stages are nobody else's business. A list may be wrong.
    exam.insert("examStage", 2);
    exam.insert("examId", 813);
    teacher.member.ask("editExam", {{"exam", exam}});
    Editor alone(teacher.member, "ExamImage-PC");
    QTRY_VERIFY(alone.isReady());
    alone.draw(60);
    // The private window must not close on a failed save either. It tells so, stays open and can
    // be saved once there is room again.
    teacher.member.ask("fillDisk", {{"on", true}}); // what can't be saved stays open
    alone.close();
    QTRY_VERIFY(alone.isAsked());
    alone.answer("Save");
    QTRY_VERIFY(teacher.member.ask("dialog")["buttons"].toArray().contains("OK"));
    alone.answer("OK");
    QTRY_VERIFY(!alone.isAsked());
    QVERIFY(alone.isOpen() && alone.mayClick("saveBtn"));
    teacher.member.ask("fillDisk", {{"on", false}});
    alone.close();
    QTRY_VERIFY(alone.isAsked());
    alone.answer("Save");
    QTRY_VERIFY(!alone.isOpen());
    QCOMPARE(teacher.member.ask("editedPictures")["exam"]["examId"].toInt(), 813);
    QTRY_COMPARE(student.member.ask("windows").toArray().size(), 0);
}

void TestHomework::locksPicturesWithUnreadableStrokes_data()
{
    QTest::addColumn<QString>("board");
    QTest::newRow("no board file") << "homework/page3.png";
    QTest::newRow("too much on it") << "bad/heavy.edb";
}

void TestHomework::locksPicturesWithUnreadableStrokes()
{
    QFETCH(QString, board);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QJsonObject entry = samplePictures(1).first().toObject();
    // Names a file with the strokes that belong to the picture. If these can't be read or are too
    // many, the picture shows, but must not be written on.
    entry.insert("edb", board);
    teacher.member.ask("editHomework", {{"list", QJsonArray{entry, samplePictures(2).last()}}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // Has no effect on a locked picture. Otherwise saving would replace strokes that nobody has
    // been able to see.
    teacher.draw(60);
    QVERIFY(!teacher.hasInk());
    QVERIFY(!teacher.mayClick("saveBtn"));

    teacher.click("rightSwitchBtn");
    // The lock holds for the one picture. The next in the same list can be written on as usual.
    QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
    teacher.draw(60);
    QVERIFY(teacher.hasInk());
}

void TestHomework::leavesOutBlockedPictures()
{
    Editor teacher(0, m_cloud);
    m_isBlocking = true; // the third one
    QJsonArray list = samplePictures(3);
    // Makes the order page3, page1, page2, with the blocked one in front. Index 1 is page1.png
    // then, and with nothing left before it the left button stays off.
    list.prepend(list.takeAt(2));
    teacher.member.ask("editHomework", {{"list", list}, {"index", 1}});
    QTRY_VERIFY(teacher.isReady());
    QVERIFY(!teacher.mayClick("leftSwitchBtn"));
    QTRY_VERIFY(teacher.mayClick("rightSwitchBtn"));

    // Now the blocked picture itself is asked for. There is nothing to show, so a message comes,
    // and the window closes after it.
    teacher.member.tell("editHomework", {{"list", list}, {"index", 0}});
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("OK");
    QTRY_VERIFY(!teacher.isOpen());
}

void TestHomework::studentTurnsThePage()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QTRY_VERIFY(student.mayClick("rightSwitchBtn"));
    // The student turns the page, but the teacher's program has to save her line, since she has
    // opened the pictures.
    student.click("rightSwitchBtn");
    QTRY_VERIFY(!teacher.hasInk() && !student.hasInk());
    QTRY_COMPARE(teacher.angle(), student.angle());

    student.draw(40);
    QTRY_VERIFY(teacher.hasInk());
    teacher.waitUntilFree();
    QTRY_VERIFY(teacher.mayClick("saveBtn"));
    QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
    // His program must not wait for a save that isn't its own.
    QTRY_VERIFY(!student.isBusy());
    // The first picture was saved when the page was turned, the second one when it was turned
    // back. So nothing is left to ask about.
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen());
    QCOMPARE(teacher.homework().size(), 2);
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
    QVERIFY(!inkOf(savedPicture(teacher.homework().at(1))).isNull());
}

// What can't be shown is passed over, and nothing is written on the picture before it in its place.
void TestHomework::passesOverBadPictures()
{
    const auto byPath = [](const char *name) {
        return QJsonObject{{"path", "../bad"}, {"src", name}, {"src_source", name}};
    };
    // In turn: a file that is no image, one of a monstrous size, a path to the local disk, an id
    // of 2^63, which is one more than a signed 64-bit number holds, and an entry without anything.
    const QJsonArray bad{byPath("page.png"), byPath("enormous.png"), byPath("file:///etc/passwd"),
        QJsonObject{{"fileId", 9223372036854775808.0}}, QJsonObject()};

    Editor teacher(0, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
    QTRY_VERIFY(teacher.isReady());
    for (const QJsonValue &entry : bad) {
        // A good picture first, then the bad one, which is asked for. The window has to stay
        // usable, so that the way back to the first picture is open at the end.
        const QJsonArray list{samplePictures(1).first(), entry};
        teacher.member.tell("editHomework", {{"list", list}, {"index", 1}});
        QTRY_VERIFY(teacher.isAsked());
        teacher.answer("OK");
        QTRY_VERIFY(!teacher.isAsked());
        // Not ready means that nothing can be drawn. Otherwise the line would go to the good
        // picture, whose board was there before.
        QVERIFY(!teacher.isReady());
    }
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(teacher.isReady());
    // A list without pictures is allowed, too. It leaves the window open with nothing in it.
    teacher.member.ask("editHomework", {{"list", QJsonArray()}});
    QVERIFY(!teacher.isReady());
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen());
    QCOMPARE(teacher.homework(), QJsonArray()); // nothing has changed
}

void TestHomework::oldListBringsTheNewestPictures()
{
    Editor teacher(0, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(3)}});
    QTRY_VERIFY(teacher.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    // Replaces the list by itself while the line isn't saved. The page doesn't know of it, so the
    // editor has to match the old ids with the newer file that it makes of the first picture.
    teacher.member.ask("editHomework", {{"list", samplePictures(3)}, {"index", 1}}); // as the page knew it
    QTRY_VERIFY(teacher.isReady() && !teacher.hasInk() && teacher.mayClick("leftSwitchBtn"));
    teacher.click("leftSwitchBtn");
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    teacher.closeAndSave();
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
}

void TestHomework::newListWaitsForTheOldOne()
{
    Editor teacher(0, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
    QTRY_VERIFY(teacher.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    // Long enough for the new list to arrive during the upload.
    m_uploadDelay = 200;
    teacher.click("saveBtn");
    QJsonArray other = samplePictures(3);
    other.removeFirst();
    teacher.member.ask("editHomework", {{"list", other}});
    // The page has to get the old list, with its one picture, before the editor goes over to the
    // new one. Both don't fit into the window at the same time.
    QTRY_COMPARE(teacher.homework().size(), 1);
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
    QTRY_VERIFY(teacher.isReady() && !teacher.hasInk());
}

void TestHomework::goesOnDuringASlowUpload()
{
    Editor teacher(0, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
    QTRY_VERIFY(teacher.isReady());
    teacher.draw(60);
    teacher.member.ask("tips");
    // Far longer than the test wants to wait. The second upload below gets no delay, so the two
    // may overlap.
    m_uploadDelay = 5000;
    teacher.click("saveBtn");
    QTRY_VERIFY(teacher.isBusy());
    // Lets the window go on before the upload has ended. From then on it isn't busy, so draw()
    // doesn't wait either.
    teacher.member.ask("endWaiting", {{"window", HomeworkEditor}});
    QCOMPARE(teacher.member.ask("tips"),
        QJsonValue(QJsonArray{"Your picture is still being saved. You can go on meanwhile."}));

    teacher.draw(120);
    const QPointF ink = teacher.ink();
    // The first save, which is still on its way, holds only the first line. The file that the page
    // gets in the end must hold both, even if the older answer comes last.
    teacher.click("saveBtn");
    m_uploadDelay = 0;
    teacher.waitUntilFree();
    QTRY_VERIFY(!teacher.mayClick("saveBtn"));
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen());
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
}

// Exams of two kinds, one after the other in the same window.
void TestHomework::examsGoWhereTheyBelong()
{
    Editor teacher(0, m_cloud, ExamEditor);
    QJsonObject exam{{"examId", 1}, {"questionId", 1}, {"examStage", 1}, {"bizType", 7},
        {"list", QJsonArray{"homework/page1.png"}}};
    // With bizType the upload carries the field pathPrefix, without it purpose. The first round
    // has it, and the second exam, from which it was removed, hasn't.
    for (const char *field : {"pathPrefix", "purpose"}) {
        teacher.member.ask("editExam", {{"exam", exam}, {"asPod", true}});
        QTRY_VERIFY(teacher.isReady() && !teacher.hasInk());
        teacher.draw(60);
        teacher.click("saveBtn");
        teacher.waitUntilFree();
        QVERIFY(m_cloud.requests(CloudApi::UploadExamPicture).last().fields.contains(field));
        exam.insert("examId", 2);
        exam.remove("bizType");
    }
    // The second exam is saved but still open, and a report is made when its list ends. So the
    // page knows the first one only.
    QCOMPARE(
        teacher.member.ask("editedPictures")["exam"]["examId"].toInt(), 1); // before the other one opened
}

void TestHomework::forgetsWhatHisOtherComputerGaveUp()
{
    Editor teacher(0, m_cloud);
    // A second computer of the same person. It was started last, so the folder below is that of
    // this one, which has seen the line but not drawn it.
    TestMember boardMember(0, m_cloud, {"--client=1"});
    Editor board(boardMember, HomeworkEditor);
    teacher.member.ask("editHomework", {{"list", samplePictures(1)}});
    QTRY_VERIFY(teacher.isReady() && board.isReady());
    teacher.draw(60);
    QTRY_VERIFY(board.hasInk());
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Don't save");
    QTRY_VERIFY(!teacher.isOpen() && !board.isOpen());
    const QDir kept(qEnvironmentVariable("XDG_DATA_HOME") + "/classroom/kept");
    // She has given the line up at her first computer. A copy that the second one kept would come
    // back with the next opening.
    QCOMPARE(kept.entryList({"*saved"}, QDir::Files), QStringList());
}

// A page counts the marks on its pictures. Turning one takes them away, once it is saved.
void TestHomework::marksStayWithoutSaving()
{
    Editor teacher(0, m_cloud);
    QJsonArray list = samplePictures(2);
    QJsonObject marked = list.first().toObject();
    const QJsonObject marks{{"iconNums", QJsonObject{{"right", "3"}}}};
    marked.insert("markInfo", marks);
    list.replace(0, marked);
    // The second round goes on with the list from the first, which gave the turn up and must still
    // have its marks.
    for (const bool isSaved : {false, true}) {
        teacher.member.ask("editHomework", {{"list", list}, {"index", 1}});
        QTRY_VERIFY(teacher.isReady());
        // Drawn on the second page, and saved by going to the first. This alone must not cost the
        // first picture its marks, as nothing was changed on it.
        teacher.draw(isSaved ? 90 : 60);
        QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
        teacher.click("leftSwitchBtn"); // saves it
        QTRY_VERIFY(!teacher.hasInk() && teacher.mayClick("rotateBtn"));
        teacher.click("rotateBtn");
        QTRY_COMPARE(teacher.angle(), 90);
        if (isSaved) { // later, when he is back from a lost line
            // Breaks the connection. The turn isn't saved yet, and the marks have to go with it
            // also when it is saved after the reconnection and through a new page.
            teacher.member.ask("cut");
            teacher.waitUntilFree();
            teacher.member.ask("openRequester", {{"window", "Homework"}});
        }
        teacher.close();
        QTRY_VERIFY(teacher.isAsked());
        teacher.answer(isSaved ? "Save" : "Don't save");
        QTRY_VERIFY(!teacher.isOpen());
        list = teacher.homework();
        // Given up, the picture is as it was and the marks still count. Saved, it lies otherwise,
        // and they are gone.
        QCOMPARE(list.first()["markInfo"] == marks, !isSaved);
    }
}

void TestHomework::keepsWhatNoPageHasAskedFor()
{
    Editor teacher(0, m_cloud);
    // With byClient no page stands behind the list, so nobody takes the new ids. The computer
    // itself has to remember which file belongs to the old ones.
    const QJsonObject pictures{{"list", samplePictures(1)}, {"byClient", true}};
    teacher.member.ask("editHomework", pictures);
    QTRY_VERIFY(teacher.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    teacher.member.ask("tips"); // from here on
    teacher.closeAndSave();
    QTRY_VERIFY(teacher.member.ask("tips").toArray().contains(
        "What is on these pictures now is saved. This computer shows it when you open them again."));
    teacher.member.ask("editHomework", pictures);
    QTRY_VERIFY(isNear(teacher.ink(), ink));
}

// The pictures are opened as they were before it saved them.
void TestHomework::keepsWhatAnEndedProgramHasSaved()
{
    const QJsonObject pictures{{"list", samplePictures(2)}, {"byClient", true}};
    auto teacher = std::make_unique<Editor>(0, m_cloud);
    teacher->member.ask("editHomework", pictures);
    QTRY_VERIFY(teacher->isReady());
    teacher->draw(60);
    const QPointF ink = teacher->ink();
    teacher->click("rightSwitchBtn");
    QTRY_VERIFY(teacher->isReady() && !teacher->hasInk() && teacher->mayClick("leftSwitchBtn"));
    // Ends the program in the regular way and not by a kill. What it has uploaded by then is known
    // to no page.
    teacher.reset();

    teacher = std::make_unique<Editor>(0, m_cloud); // goes on where he was
    QTRY_VERIFY(teacher->isReady() && teacher->mayClick("leftSwitchBtn"));
    teacher->click("leftSwitchBtn");
    QTRY_VERIFY(isNear(teacher->ink(), ink));
    teacher->closeAndSave();
    // The program goes and the class after it, so the next one has only the kept folder and the
    // first ids.
    teacher.reset();
    endClass(TestMember::room());

    teacher = std::make_unique<Editor>(0, m_cloud);
    teacher->member.ask("editHomework", pictures);
    QTRY_VERIFY(isNear(teacher->ink(), ink));

    // They count as saved, also when the user gives up what he has drawn since.
    QTRY_VERIFY(!teacher->mayClick("saveBtn"));
    // A new line on the saved ones. Giving it up must lead back to the saved state and not to the
    // empty picture that the list names.
    teacher->draw(160);
    QTRY_VERIFY(teacher->mayClick("saveBtn"));
    QTest::qWait(1500); // it keeps them, too
    teacher->closeAndAnswer("Don't save");
    teacher->member.ask("editHomework", pictures);
    QTRY_VERIFY(isNear(teacher->ink(), ink));
    QTRY_VERIFY(!teacher->mayClick("saveBtn"));
}

// It knows nothing of them.
void TestHomework::privatePicturesOutliveTheirClass()
{
    Editor teacher(0, m_cloud, "ExamImage-PC");
    const QJsonObject exam{{"examId", 1}, {"questionId", 1}, {"examStage", 2}, {"index", 0},
        {"list", QJsonArray{"homework/page1.png"}}};
    teacher.member.ask("editExam", {{"exam", exam}});
    QTRY_VERIFY(teacher.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    // Breaks the connection. The class can't give anything back for a private window, which has to
    // keep its strokes by itself.
    teacher.member.ask("cut");
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    teacher.member.ask("tips");
    // Leaving closes this window, too. Its strokes aren't uploaded but kept on the computer, and
    // the member is told so.
    teacher.member.ask("leave");
    QTRY_VERIFY(!teacher.isOpen());
    QTRY_VERIFY(teacher.isToldThatItIsKept());
    teacher.member.ask("join");
    QTRY_VERIFY(teacher.member.state("authority").toBool());
    teacher.member.ask("editExam", {{"exam", exam}});
    QTRY_VERIFY(isNear(teacher.ink(), ink));
}

void TestHomework::opensWhatBelongsToAPicture()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QJsonArray list = samplePictures(3);
    const QString comment = "999999"; // in the sample cloud
    const QJsonObject lost{{"fileId", "nobody's"}, {"fileName", "Lost.mp3"}};
    const QJsonArray files{lost, QJsonObject{{"fileId", comment}, {"fileName", "Well done, Mia.txt"}}};
    // Replaces the entry by one that has the given files in its markInfo. list is captured by
    // reference, as a JSON array would otherwise be changed in a copy.
    const auto attach = [&list](int index, const QJsonArray &files) {
        QJsonObject entry = list.at(index).toObject();
        entry.insert("markInfo", QJsonObject{{"files", files}});
        list.replace(index, entry);
    };
    // The first picture has both files, the second one only the lost one, the third none. So the
    // list of files has to be shown or hidden as the pages are turned.
    attach(0, files);
    attach(1, {lost});
    const auto showsFiles = [&teacher] {
        return teacher.member
            .ask("read", {{"window", HomeworkEditor}, {"widget", "homeworkFiles"}, {"property", "visible"}})
            .toBool();
    };
    teacher.member.ask("editHomework", {{"list", list}, {"index", 2}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QVERIFY(!showsFiles());
    // Backwards from the third page: the second, then the first, where the test goes on.
    for (int picture = 1; picture >= 0; --picture) {
        QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
        teacher.click("leftSwitchBtn");
        QTRY_VERIFY(showsFiles() && teacher.isReady());
    }
    teacher.member.takePicture("files of a picture");

    teacher.click("homeworkFile");
    // The click opens the first entry, which the cloud doesn't have.
    QTRY_VERIFY(
        teacher.member.ask("dialog")["texts"].toArray().contains("The file does not exist any more."));
    teacher.answer("OK");
    for (const char *button : {"rotateBtn", "saveBtn"}) { // they stay when the picture is turned
        QTRY_VERIFY(teacher.mayClick(button));
        teacher.click(button);
    }
    teacher.waitUntilFree();
    // A click into the list, below the first entry, on the file that exists.
    teacher.member.ask(
        "click", {{"window", HomeworkEditor}, {"widget", "homeworkFiles"}, {"at", QJsonArray{20, 40}}});
    // Looks for a window that has both the id of the file and its name. The student must have it
    // as well, because the class sees what the teacher opens.
    const auto isOpen = [&comment](Editor &editor) {
        const QJsonArray windows = editor.member.ask("windows").toArray();
        return std::any_of(windows.begin(), windows.end(), [&](const QJsonValue &window) {
            return window["id"].toString().contains(comment) && window["name"] == "Well done, Mia.txt";
        });
    };
    QTRY_VERIFY(isOpen(teacher) && isOpen(student));
}

// A student writes on the picture that the teacher is saving, and turns the page.
void TestHomework::othersGoOnDuringAnUpload()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.click("rotateBtn");
    QTRY_COMPARE(student.angle(), 90);
    teacher.draw(60);
    QTRY_VERIFY(student.hasInk());
    m_uploadDelay = 1500;
    teacher.click("saveBtn");
    QTRY_VERIFY(teacher.isBusy());
    const QPointF before = student.ink();
    // Asked for directly and without drawBesideTools(), as the line must fall into the time of the
    // teacher's upload. It is missing in what is being uploaded.
    student.member.ask("drawOnImage",
        {{"window", HomeworkEditor},
            {"path", QJsonArray{QJsonArray{150, 120}, QJsonArray{200, 130}}}}); // small
    const QPointF ink = student.ink();
    QVERIFY(!isNear(ink, before));
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    // His page turns at once although the teacher's program is still busy with the first one. Her
    // window follows when the upload is through.
    student.click("rightSwitchBtn");
    QTRY_VERIFY(student.isReady() && !student.hasInk());
    student.draw(120);
    const QPointF next = student.ink();
    m_uploadDelay = 0;
    QTRY_VERIFY(isNear(teacher.ink(), next) && isNear(student.ink(), next));
    QTRY_VERIFY(teacher.angle() == 0 && student.angle() == 0);
    teacher.waitUntilFree();
    // The second part: now the teacher is closing when the student turns the page. The window has
    // to close nevertheless, and not follow him.
    m_uploadDelay = 1500;
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("Save");
    QTRY_VERIFY(teacher.isBusy());
    QTRY_VERIFY(student.mayClick("leftSwitchBtn"));
    student.click("leftSwitchBtn");
    QTRY_VERIFY(!teacher.isOpen());
    // The small line came during the first upload. It must have been saved afterwards, and not
    // been taken for a part of that.
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
}

// The teacher still hears what is on the next picture.
void TestHomework::othersTurnThePageAtOnce()
{
    const SlowLines lines("0:20");
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    fillSecondPicture();
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(student.mayClick("leftSwitchBtn") && student.isReady());
    // Checked right after the student is ready. His turn must not depend on how long the teacher's
    // program takes to receive the second page.
    QVERIFY(teacher.isBusy());
}

// The teacher turns it too, but his strokes have to be saved first.
void TestHomework::laterTurnOfThePageCounts()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student, 3, 1));
    teacher.draw(60);
    m_uploadDelay = 1500;
    // She wants to go from the second page to the third, but her line must be uploaded first.
    // Meanwhile the student goes to the first page.
    teacher.click("rightSwitchBtn");
    QTRY_VERIFY(teacher.isBusy());
    student.click("leftSwitchBtn");
    // The first of several pages: there is one to the right and none to the left. Her earlier
    // wish, the third page, would show it the other way round.
    const auto isAtStart = [](Editor &editor) {
        return editor.mayClick("rightSwitchBtn") && !editor.mayClick("leftSwitchBtn");
    };
    QTRY_VERIFY(isAtStart(teacher) && isAtStart(student) && !teacher.isBusy());
}

// A student's right goes while his strokes are saved, and comes back. What he draws then isn't saved when the
// teacher closes the window.
void TestHomework::goesOnWhereHeCouldNotClose()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    const auto authorize = [&](bool on) {
        teacher.member.ask("authorize", {{"user", double(student.member.userId())}, {"on", on}});
        QTRY_COMPARE(student.member.state("authority").toBool(), on);
    };
    authorize(true);
    student.member.ask("editHomework", {{"list", samplePictures(1)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QTRY_VERIFY(student.mayClick("rotateBtn"));
    student.drawBesideTools(60);
    QTRY_VERIFY(student.mayClick("saveBtn"));
    m_uploadDelay = 1500;
    student.close();
    QTRY_VERIFY(student.isAsked());
    student.answer("Save");
    QTRY_VERIFY(student.isBusy());
    // He is in the middle of closing with "Save" when his right goes. The window can't be closed
    // for the class any more, so it stays open.
    authorize(false);
    student.waitUntilFree();
    m_uploadDelay = 0;
    authorize(true);
    // Drawn after the save that was meant for closing. It must count as a new, unsaved change and
    // not be forgotten with the old wish to close.
    const QPointF ink = student.drawBesideTools(120);
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    // She closes it in the end, and his program can't put this line into the file any more. When
    // he opens the pictures again, it has to be there.
    teacher.close();
    QTRY_VERIFY(!student.isOpen());
    student.member.ask("editHomework", {{"list", student.homework()}});
    QTRY_VERIFY(isNear(student.ink(), ink));
}

void TestHomework::othersGoOnDuringAQuestion_data()
{
    QTest::addColumn<bool>("closes");
    QTest::addColumn<int>("delay"); // ms, of the next picture
    QTest::newRow("the teacher closes the window") << true << 3000;
    QTest::newRow("he turns the picture") << false << 3000;
    QTest::newRow("he turns the picture, and sees the next one") << false << 0;
}

// A student turns the page before the teacher answers.
void TestHomework::othersGoOnDuringAQuestion()
{
    QFETCH(bool, closes);
    QFETCH(int, delay);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    if (closes)
        teacher.close();
    else
        teacher.click("rotateBtn");
    QTRY_VERIFY(teacher.isAsked());
    // A save also asks for the file information. When the number rises, the student's turn of the
    // page has made the teacher's program save the first picture behind the open question.
    const int savesBefore = m_cloud.requests(CloudApi::HomeworkFilesInfo).size();
    m_secondPageDelay = delay;
    student.click("rightSwitchBtn");
    QTRY_VERIFY(m_cloud.requests(CloudApi::HomeworkFilesInfo).size() > savesBefore);
    QTest::qWait(500); // until the teacher's program knows what was saved
    // Without a delay the next page already shows below the dialog when the teacher answers. With
    // one it is still on its way.
    QTRY_VERIFY(delay != 0 || !teacher.hasInk());
    teacher.answer(closes ? "Save" : "Yes");
    if (!closes) {
        QTRY_VERIFY(!teacher.isAsked() && !teacher.isBusy() && !teacher.hasInk());
        // He was asked about the first picture. His "Yes" must not turn the second one, nor the
        // first, which he has left.
        QCOMPARE(teacher.angle(), 0);
        QTRY_VERIFY(teacher.mayClick("leftSwitchBtn"));
        teacher.click("leftSwitchBtn");
        QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
        teacher.close();
    }
    QTRY_VERIFY(!teacher.isOpen());
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
    // The answer came when the second page was the current one, yet nothing was changed on it, and
    // it must not have been saved.
    QCOMPARE(teacher.homework().at(1)["fileId"].toString(), QStringLiteral("homework/page2.png"));
}

// The student has turned the page meanwhile, which saves the first picture, and has drawn on the next one.
void TestHomework::givesUpOnlyWhatHeWasAskedAbout()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    // Saves the first picture, so what the question was about is settled before it is answered.
    student.click("rightSwitchBtn");
    QTRY_VERIFY(student.isReady() && !student.hasInk() && !teacher.hasInk());
    const QPointF ink = student.drawBesideTools(120);
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    // Comes when another picture shows than the one he was asked about. Taken for that one, the
    // answer would throw the student's line away.
    teacher.answer("Don't save");
    QTRY_VERIFY(!teacher.isOpen() && !student.isOpen());
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(1))), ink));
}

// He would give up what isn't his.
void TestHomework::asksWhoHasOnlyWatched()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    const QPointF ink = student.drawBesideTools(120);
    QTRY_VERIFY(isNear(teacher.ink(), ink));
    teacher.close();
    QTRY_VERIFY(teacher.isAsked());
    // The wording tells the teacher that the marks aren't hers. The question would otherwise read
    // as if only her own were at stake.
    QVERIFY(teacher.member.ask("dialog")["texts"].toArray().contains(
        "Do you want to save what you or others have changed in this picture?"));
    teacher.answer("Save");
    QTRY_VERIFY(!teacher.isOpen());
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
}

void TestHomework::givesUpOnlyHisOwnStrokes_data()
{
    QTest::addColumn<QString>("window");
    QTest::addColumn<bool>("isMarked");
    QTest::addColumn<bool>("isTurned");
    QTest::addColumn<bool>("draws");
    QTest::newRow("homework") << HomeworkEditor << false << false << true;
    QTest::newRow("exam") << ExamEditor << false << false << true;
    QTest::newRow("exam that bears a mark") << ExamEditor << true << false << true;
    QTest::newRow("he has drawn nothing") << HomeworkEditor << false << false << false;
    QTest::newRow("nothing, and another one has turned it") << HomeworkEditor << false << true << false;
}

// Another student has written there, too. His words stay for all, also for whose page knows the old picture.
void TestHomework::givesUpOnlyHisOwnStrokes()
{
    QFETCH(QString, window);
    QFETCH(bool, isMarked);
    QFETCH(bool, isTurned);
    QFETCH(bool, draws);
    Editor teacher(0, m_cloud, window), student(1, m_cloud, window), other(2, m_cloud, window);
    for (Editor *editor : {&student, &other}) {
        letWrite(teacher, *editor);
    }
    student.openPictures();
    QTRY_VERIFY(teacher.isReady() && student.isReady() && other.isReady() && other.mayClick("rotateBtn"));
    // Turned before anybody writes, as a picture with marks isn't turned without a question.
    if (isTurned)
        teacher.click("rotateBtn");
    QTRY_COMPARE(other.angle(), isTurned ? 90 : 0);
    // A mark of the teacher's at the same height. What the student gives up must leave that alone,
    // too.
    if (isMarked)
        teacher.draw(60);
    other.drawBesideTools(60);
    QTRY_VERIFY(!isMarked || isNear(other.ink(), teacher.ink()));
    // The centre before the student's own line. It is what all have to see again in the end, in
    // the file and in the window.
    const QPointF ink = other.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    if (draws) {
        student.drawBesideTools(180);
        QTRY_VERIFY(!isNear(other.ink(), ink));
    }

    student.close();
    QTRY_VERIFY(student.isAsked() || !student.isOpen());
    // He is asked only about what he has drawn. What others did on his pictures is saved without a
    // question.
    QCOMPARE(student.isAsked(), draws);
    if (draws) {
        QVERIFY(student.member.ask("dialog")["texts"].toArray().contains(
            "Do you want to save what you have changed in this picture?"));
        student.answer("Don't save");
    }
    QTRY_VERIFY(!student.isOpen() && !other.isOpen());
    QVERIFY(isNear(inkOf(savedBy(student, 0)), ink));
    // The page of the other student names the first files, in which no line is. His words have to
    // come back nevertheless.
    other.openPictures();
    QTRY_VERIFY(isNear(other.ink(), ink) && isNear(student.ink(), ink));
}

// Another member did, in the list before, and the teacher's window was to follow him after its upload.
void TestHomework::newListForgetsWhoTurnedThePage()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    m_uploadDelay = 1500;
    teacher.click("saveBtn");
    QTRY_VERIFY(teacher.isBusy());
    // The state of the window as the class knows it. Its change is the sign that the student's
    // turn has reached the teacher's program, while the upload still keeps her from following.
    const auto status = [&teacher] {
        return teacher.member.ask("windowStatus", {{"window", HomeworkEditor}});
    };
    const QJsonValue before = status();
    student.click("rightSwitchBtn");
    QTRY_VERIFY(status() != before);
    // The new list comes before she could follow. The turn belonged to the old one and must be
    // forgotten with it.
    teacher.member.ask("editHomework", {{"list", samplePictures(3)}});
    m_uploadDelay = 0;
    teacher.waitUntilFree();
    QTRY_VERIFY(teacher.isReady() && teacher.mayClick("rightSwitchBtn"));
    // The left button stays off on the first page only. If the old turn were still carried out,
    // the second one would show.
    QVERIFY(!teacher.mayClick("leftSwitchBtn"));
}

void TestHomework::nextPupilGetsNoMarks_data()
{
    QTest::addColumn<int>("closer"); // his seat
    QTest::newRow("the editor stays open") << -1;
    QTest::newRow("the teacher closes it") << 0;
    QTest::newRow("a student closes it") << 1;
}

// A student turns the page of an answer that the teacher has marked. All answers to a question have the same
// boards.
void TestHomework::nextPupilGetsNoMarks()
{
    // The next answer lies on the same boards as this one, so the marks must go whether the window
    // stays open or somebody closes it. -1 means that nobody does.
    QFETCH(int, closer);
    Editor teacher(0, m_cloud, ExamEditor), student(1, m_cloud, ExamEditor);
    teacher.member.ask("authorize", {{"user", double(student.member.userId())}});
    QJsonObject exam{{"examId", 812}, {"questionId", 3}, {"examStage", 1}, {"index", 0},
        {"list", QJsonArray{"homework/page1.png", "homework/page2.png"}}};
    teacher.member.ask("editExam", {{"exam", exam}});
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rightSwitchBtn"));
    teacher.draw(60);
    QTRY_VERIFY(student.hasInk());
    student.click("rightSwitchBtn");
    QTRY_VERIFY(!teacher.hasInk() && !student.hasInk());
    teacher.draw(120);
    // The height of one line at 120 with nothing else on its page, to be compared with the next
    // answer.
    const double height = teacher.ink().y();
    teacher.click("saveBtn");
    teacher.waitUntilFree();
    QTRY_VERIFY(!teacher.mayClick("saveBtn"));
    if (closer >= 0) {
        (closer == 0 ? teacher : student).close();
        QTRY_VERIFY(!teacher.isOpen() && !student.isOpen());
    }

    // The same exam and question with the picture of another pupil, and so the same boards as
    // before.
    exam.insert("list", QJsonArray{"homework/page3.png"});
    teacher.member.ask("editExam", {{"exam", exam}});
    QTRY_VERIFY(teacher.isReady() && student.isReady() && !teacher.hasInk() && !teacher.isBusy());
    teacher.draw(120);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    // With the old line at 60 on it as well, the centre would lie higher up than that of a single
    // line.
    QVERIFY(qAbs(teacher.ink().y() - height) < Near); // nothing else is there
}

void TestHomework::otherTeacherTakesTheNextPupil_data()
{
    QTest::addColumn<bool>("isSaved");
    QTest::addColumn<bool>("isSameTeacher"); // at her other computer
    QTest::newRow("once the marks are saved") << true << false;
    QTest::newRow("before the marks are saved") << false << false;
    QTest::newRow("the same one") << true << true;
}

void TestHomework::otherTeacherTakesTheNextPupil()
{
    QFETCH(bool, isSaved);
    QFETCH(bool, isSameTeacher);
    Editor teacher(0, m_cloud, ExamEditor);
    // Either another person or the same one at a second computer. Both have a program and a folder
    // of their own.
    const auto otherMember = isSameTeacher ? startMember(0, m_cloud, "--client=1") : startMember(1, m_cloud);
    Editor other(*otherMember, ExamEditor);
    letWrite(teacher, other);
    QJsonObject exam{{"examId", 812}, {"questionId", 3}, {"examStage", 1}, {"index", 0},
        {"list", QJsonArray{"homework/page1.png"}}};
    teacher.member.ask("editExam", {{"exam", exam}});
    QTRY_VERIFY(teacher.isReady() && other.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(other.ink(), ink));
    if (isSaved) {
        teacher.click("saveBtn");
        teacher.waitUntilFree();
        QTRY_VERIFY(!teacher.mayClick("saveBtn"));
    }

    // The next pupil's answer to the same question, opened by the other one while the first answer
    // still shows.
    QJsonObject next = exam;
    next.insert("list", QJsonArray{"homework/page3.png"});
    other.member.ask("editExam", {{"exam", next}});
    QTRY_VERIFY(other.isReady() && teacher.isReady() && !teacher.hasInk() && !other.hasInk());
    // The same person has a teacher's window at both computers. Somebody else draws further to the
    // left, beside the tools.
    if (isSameTeacher)
        other.draw(120);
    else
        other.drawBesideTools(120);
    const QPointF his = other.ink();
    QTRY_VERIFY(isNear(teacher.ink(), his));
    other.click("saveBtn");
    other.waitUntilFree();

    // Back to the first answer, by its old address. Its line must be there again, without the one
    // from the other pupil's picture, whether it was saved or only handed over.
    teacher.member.ask("editExam", {{"exam", exam}});
    QTRY_VERIFY(isNear(teacher.ink(), ink) && isNear(other.ink(), ink));
}

// A student asks for other pictures. Until the service has named their files, the teacher works on.
void TestHomework::classGoesOnUntilAListIsKnown()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    // While his request waits for the service, the teacher turns the picture. The old list must go
    // on working until the new one is known.
    const auto askAndTurnMeanwhile = [&] {
        QTRY_VERIFY(teacher.mayClick("rotateBtn") && !student.isBusy());
        student.member.ask("editHomework", {{"list", QJsonArray{samplePictures(3).last()}}});
        teacher.click("rotateBtn");
    };

    // A page is masked while its pictures are edited. If it stayed so after a failed request, it
    // would wait for pictures that nobody edits.
    const auto pageWaits
        = [](Editor &editor) { return editor.member.ask("editedPictures")["masked"].toBool(); };

    m_infoDelay = 1500;
    // Two ways in which a list fails: the service refuses to answer, or the only picture in it is
    // blocked. Either way the student has to come back to the teacher's pictures, and to their
    // present angle.
    for (std::atomic_bool *isInTheWay : {&m_refusesInfo, &m_isBlocking}) {
        *isInTheWay = true;
        askAndTurnMeanwhile();
        QTRY_VERIFY(student.isAsked());
        student.answer("OK");
        QTRY_VERIFY(student.isReady() && student.angle() == teacher.angle());
        QVERIFY(!pageWaits(student));
        *isInTheWay = false;
    }
    QTRY_VERIFY(teacher.mayClick("saveBtn") && pageWaits(teacher));

    // Nothing is in the way this time. The new list has a single picture, so the teacher's right
    // button goes out, which shows that her window has come along.
    askAndTurnMeanwhile();
    QTRY_VERIFY(!teacher.mayClick("rightSwitchBtn") && student.isReady() && !student.isBusy()); // only one
    teacher.draw(60);
    QTRY_VERIFY(student.mayClick("saveBtn")); // who has the list
    // Saving has passed to the student with his list. The teacher's page gets its pictures back
    // and is free again.
    QTRY_VERIFY(!teacher.mayClick("saveBtn") && !pageWaits(teacher) && pageWaits(student));
}

// A student presses the button twice, while the teacher's strokes aren't saved yet.
void TestHomework::asksTwiceForAList()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QVERIFY(openForBoth(teacher, student));
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    // The service takes a second, so the second request arrives while the first is still waiting.
    m_infoDelay = 1000;
    for (int time = 0; time < 2; ++time)
        student.member.ask("editHomework", {{"list", QJsonArray{samplePictures(3).last()}}});
    // The teacher's program must save and hand over its two pictures once the list has changed,
    // although it was asked for twice.
    QTRY_COMPARE(teacher.homework().size(), 2);
    QVERIFY(isNear(inkOf(savedPicture(teacher.homework().at(0))), ink));
}

// He comes back to his class, and the service can't name the files of his pictures yet.
void TestHomework::asksAgainForARefusedList()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.draw(60);
    const QPointF ink = teacher.ink();
    QTRY_VERIFY(isNear(student.ink(), ink));
    teacher.member.ask("leave");
    // Switched on while she is away, so the request on her return is the first to be refused.
    m_refusesInfo = true;
    teacher.member.ask("join");
    QTRY_VERIFY(teacher.isAsked());
    teacher.answer("OK");
    QTRY_VERIFY(isNear(teacher.ink(), ink)); // the class still has it
    // The strokes come from the class, but without the files of her list there is nothing that she
    // could save to.
    QVERIFY(!teacher.mayClick("saveBtn"));

    m_refusesInfo = false;
    // Asking once more must be enough. The strokes, which were only in the class all the while,
    // now belong to her list again.
    teacher.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.mayClick("saveBtn") && isNear(teacher.ink(), ink) && isNear(student.ink(), ink));
}

void TestHomework::losesAuthorityDuringAnUpload_data()
{
    QTest::addColumn<bool>("turnsPage");
    QTest::newRow("he turns the page") << true;
    QTest::newRow("he asks for other pictures") << false;
}

// The class doesn't come along any more. So he stays where it is, and goes on once he may.
void TestHomework::losesAuthorityDuringAnUpload()
{
    QFETCH(bool, turnsPage);
    Editor teacher(0, m_cloud), student(1, m_cloud);
    const auto authorize = [&](bool on) {
        teacher.member.ask("authorize", {{"user", double(student.member.userId())}, {"on", on}});
        QTRY_COMPARE(student.member.state("authority").toBool(), on);
    };
    authorize(true);
    student.member.ask("editHomework", {{"list", samplePictures(2)}});
    QTRY_VERIFY(teacher.isReady() && student.isReady() && student.mayClick("rotateBtn"));
    const QPointF ink = student.drawBesideTools(60);
    // Leaves time to take the right away while the student's line is being uploaded, before the
    // page or the list changes.
    m_uploadDelay = 2000;
    if (turnsPage)
        student.click("rightSwitchBtn");
    else
        student.member.ask("editHomework", {{"list", QJsonArray{samplePictures(3).last()}}});
    QTRY_VERIFY(student.isBusy());
    authorize(false);
    m_uploadDelay = 0;
    student.waitUntilFree();
    // The upload ends, but without his right he can't take the class along. His window has to stay
    // with the picture that all the others see.
    QTRY_VERIFY(student.isReady() && isNear(student.ink(), ink) && isNear(teacher.ink(), ink));

    authorize(true);
    QTRY_VERIFY(student.mayClick("rotateBtn"));
    // Drawn on the picture that was just saved, and once he has his right again. The step that he
    // couldn't finish must not keep him from writing.
    const QPointF both = student.drawBesideTools(120);
    QVERIFY(!isNear(both, ink));
    QTRY_VERIFY(isNear(teacher.ink(), both));
    teacher.close();
    QTRY_VERIFY(!teacher.isOpen() && !student.isOpen());
    // The teacher has closed the window, so this line may not be in the file. It has to come back
    // when he opens the list that his page got.
    student.member.ask("editHomework", {{"list", student.homework()}});
    QTRY_VERIFY(isNear(student.ink(), both));
}

// He may not close them himself any more, and his page would wait for them.
void TestHomework::closesPicturesThatNobodyElseWouldSee()
{
    Editor teacher(0, m_cloud), student(1, m_cloud);
    QJsonObject user{{"user", double(student.member.userId())}};
    teacher.member.ask("authorize", user);
    QTRY_VERIFY(student.member.state("authority").toBool());
    // Holds the answer of the service back until the right has gone. Otherwise the pictures would
    // already be open for all.
    m_infoDelay = 1500;
    student.member.ask("editHomework", {{"list", samplePictures(2)}});
    // The same object as before, now with "on" set to false, which takes the right away.
    user.insert("on", false);
    teacher.member.ask("authorize", user);
    QTRY_VERIFY(!student.member.state("authority").toBool());
    // The window is there while the request waits, and the loss of the right alone doesn't close
    // it. It goes when the list arrives and can't be shown to the class.
    QVERIFY(student.isOpen());
    QTRY_VERIFY(!student.isOpen());
    QVERIFY(!teacher.isOpen() && !student.member.ask("editedPictures")["masked"].toBool());
}

QTEST_MAIN(TestHomework)
#include "tst_homework.moc"
