/*
 * Tests code files that a class writes together. Member programs run as processes of their own
 * against a cloud in this one, and some tests stop or kill the relay between them. Code works one
 * member's editor through scripts, clicks and keys. The tests then compare three places: the text
 * in the editors, the file in the cloud folder and the unsaved copies on this computer. init()
 * clears the copies and resets the cloud's handler before each row, while files in m_disk stay.
 * What one program does shows in another only later, so most checks are tried again until they
 * hold.
 */
#include <support/relay.h>
#include <support/slowlines.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/wholefile.h>

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>

#include <algorithm>
#include <atomic>
#include <csignal>

namespace {

// A code file in the hands of one member.
class Code final : public FirstWindow
{
public:
    using FirstWindow::FirstWindow;

    void open(const CoursewareFolder &disk, const QString &name)
    {
        // The list is the one made for this member's user. A name that isn't in it opens nothing
        // and reports nothing, so the caller has to wait for the text.
        for (const QJsonValue &file : disk.listing(m_member.userId())) {
            if (file["fileName"] == name)
                m_member.ask("open", {{"entry", file}});
        }
    }
    QJsonValue editor(const QString &expression)
    {
        // CodeMirror leaves its object as a property of its outermost element. "editor.getValue()"
        // thus becomes the body of a function that gets this object as "editor".
        return script("(editor => " + expression + ")(document.querySelector('.CodeMirror').CodeMirror)");
    }
    // Empty while there is no window, so a test may begin to wait for a text before the window has
    // come.
    QString text() { return id().isEmpty() ? QString() : editor("editor.getValue()").toString(); }
    QString line(int number) { return editor(QString("editor.getLine(%1)").arg(number)).toString(); }
    // An empty file is never ready by this. Tests of new files wait for the box
    // "checkBox_syncScroll" to be enabled.
    bool isReady() { return !text().isEmpty(); }
    // Puts the caret there with a real click, which also gives the page the keyboard. The point
    // lies 1 to the right and 5 below the letter's corner. With a ratio of 1.5, a letter at 20, 40
    // is clicked at 32, 68.
    void goTo(int line, int letter)
    {
        // A page is scaled with the classroom.
        const QJsonArray place = editor(QString("(({left, top}) => [left + 1, top + 5].map("
                                                "place => Math.round(place * devicePixelRatio)))"
                                                "(editor.charCoords({line: %1, ch: %2}, 'window'))")
                                            .arg(line)
                                            .arg(letter))
                                     .toArray();
        ask("click", {{"widget", "page"}, {"at", place}});
        const QString isThere = QString("(({line, ch}) => line === %1 && ch === %2)(editor.getCursor())");
        // Keys that follow must not arrive before the click has taken effect. On failure only this
        // method returns, not the test.
        QTRY_VERIFY(editor(isThere.arg(line).arg(letter)).toBool());
    }
    void scrollTo(int line)
    {
        // Measured from the start of the text, not from the window. The null leaves the sideways
        // position alone.
        editor(QString("editor.scrollTo(null, editor.heightAtLine(%1, 'local'))").arg(line));
    }
    // Both places are measured from the start of the text. With the view from 100 to 300, a row
    // from 99 to 115 counts as shown, one from 97 to 113 doesn't.
    bool showsLetter(int index) // to a pixel, as a page rounds places
    {
        return editor(
            QString("((row, view) => row.top > view.top - 2 && row.bottom < view.top + view.clientHeight + 2)"
                    "(editor.charCoords(editor.posFromIndex(%1), 'local'), editor.getScrollInfo())")
                .arg(index))
            .toBool();
    }
    // Goes by letter and not by line: a wrapped line has several rows, and this one may be any of
    // them.
    void beginWith(int index)
    {
        editor(QString("editor.scrollTo(null, editor.charCoords(editor.posFromIndex(%1), 'local').top)")
                   .arg(index));
    }
    // Counted from the start of the whole text, so it can be compared with places found in the
    // file's bytes.
    int caret() { return editor("editor.indexFromPos(editor.getCursor())").toInt(); }
    // Looks 4 pixels below the upper edge. Otherwise a place rounded down by one pixel would give
    // the line above.
    int topLine() { return editor("editor.lineAtHeight(editor.getScrollInfo().top + 4, 'local')").toInt(); }
    QJsonObject window() { return m_member.window(id()); }
    void save() { ask("typeInPage", {{"key", "Ctrl+S"}}); }
    bool tellsWholeText(Code &other) // which follows the letters a little later
    {
        // Has this page send its whole text now instead of some time later. The 1 at the end is
        // what the script returns.
        script("textEditor.sendState(); 1");
        // Both programs then hold the same status for the window. Nobody may go on writing
        // meanwhile, or they may not become equal.
        return waitUntil([&] { return other.ask("windowStatus") == ask("windowStatus"); });
    }
    QString message() { return read("label_message", "text").toString(); }
    bool type(const QString &text)
    {
        // False when the program can't come to the front or the page doesn't take the keys. True
        // says only that the keys went in, not that the text has changed.
        return m_member.ask("activate").toBool() && ask("typeInPage", {{"text", text}}).toBool();
    }
};

// The browser's page.
QString shownIn(TestMember &member)
{
    // The preview's window has the fixed id "browser". Without it the result is empty, so this can
    // be waited for, too.
    const QJsonObject text{{"window", "browser"}, {"script", "document.body.textContent"}};
    return member.window("browser").isEmpty() ? QString() : member.ask("pageScript", text).toString();
}

} // namespace

class TestCodeFiles : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void classWritesTogether();
    void takesWhatIsTypedBeforeItCan();
    void slowFileTakesNoLettersFromIt_data();
    void slowFileTakesNoLettersFromIt();
    void slowFileTakesNoLettersFromTheBoard();
    void languageAndPlaceAreShared();
    void smallWindowsShowWhatSheWritesAndPointsAt();
    void savesWhatIsOnScreen();
    void savesAfterComingBack();
    void asksBeforeItCloses();
    void savesAndClosesWhileOthersWrite();
    void savesADeletedFileAnew();
    void savesBesideWhatOthersSaved();
    void savesBesideBeforeItKnowsTheFile();
    void isTheTeachersWhoeverOpensIt();
    void keepsWhatItsOwnerDidNotSave();
    void leavesWhatItsOwnerHasSaved();
    void waitsForNoCloudThatHangs();
    void readsAtHomeWhatIsNotSaved();
    void opensOthersTextOnlyIfWanted();
    void tellsOfNoLaterTextInVain_data();
    void tellsOfNoLaterTextInVain();
    void keepsWhatOthersTakeAway_data();
    void keepsWhatOthersTakeAway();
    void keepsWhatOthersClose();
    void keepsWhatWasWrittenInAnEarlierText();
    void keepsWhatIsOpenAsAProgramEnds();
    void newFileIsEmptyUntilHeSaysSo();
    void keepsWhatTheClassLacks();
    void keepsWhatComesTooLate();
    void keepsWhatADeadPageHad();
    void pageOutlivesItsWindowQuietly();
    void newFileStaysItsMakers();
    void newFileStaysSaved();
    void newFileStaysOneByItsChosenName();
    void keepsWhatWasSavedOfAnothersNewFile();
    void newFileAsksForItsPlaceOnce();
    void waitsForNoStick();
    void onlyReadsOtherAlphabets();
    void onlyReadsWhatNobodyCanSave_data();
    void onlyReadsWhatNobodyCanSave();
    void authorityDecides();
    void keepsWhatWasWrittenInTime();
    void comesBackWhileItOpens();
    void savesNoTextThatHasNotCome();
    void lessonComesBack();
    void closesWhatCannotBeFetched();
    void previewsWhatIsSaved();

private:
    // Writes past the members: m_folder works on this directory, so a file written during a test
    // has been changed elsewhere. QVERIFY leaves only this function when it fails.
    void write(const QString &name, const QByteArray &bytes) const
    {
        QFile file(m_disk.filePath(name));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(bytes) == bytes.size());
    }
    // Replaces the handler of init(), so m_refusesFiles has no effect from here on. It stays until
    // the next row or the next handler.
    void answerSlowly()
    {
        m_cloud.setHandler([this](const CloudRequest &request) {
            CloudAnswer answer = m_folder.answer(request);
            answer.delayMs = 1500;
            return answer;
        });
    }
    // Asks the folder itself and not the server. Delays and refusals of a handler don't touch it,
    // and it isn't counted among the cloud's requests. Tests take an empty result for a file that
    // doesn't exist.
    QByteArray content(const QString &name) const
    {
        CloudRequest request;
        request.path = "courseware/" + name;
        return m_folder.answer(request).content();
    }

    // Until the test ends its files are this user's: the teacher's, if no other is named.
    CoursewareFolder lendFolder(quint64 owner = 1000)
    {
        // A copy gets the other owner, and m_folder keeps its own. Both work on the same
        // directory, so content() sees what is saved through either. Tests open files from the
        // returned one, as its list names the right owner.
        CoursewareFolder folder = m_folder;
        folder.setTeacher(owner);
        m_cloud.setHandler(folder);
        return folder;
    }

    // Texts that aren't saved, on this computer.
    static QDir unsaved()
    {
        // The member programs write here, and all of a test's members run for the same user of
        // this computer. A count of copies therefore covers all of them.
        const QDir data(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation));
        return data.filePath("classroom/kept");
    }
    static int copies() { return unsaved().entryList({"*.unsaved"}, QDir::Files).size(); }
    static bool isKept(const char *text) // the page tells it a little later
    {
        const QFileInfoList copies = unsaved().entryInfoList({"*.unsaved"}, QDir::Files);
        // Looks for the text anywhere in a copy. Texts stand there in quotation marks, so a test
        // that means the whole text gives them too: "our" in quotation marks isn't found in a copy
        // that holds "ours".
        return std::any_of(copies.begin(), copies.end(),
            [text](const QFileInfo &copy) { return WholeFile::read(copy.filePath()).contains(text); });
    }

    // The handlers read it while a test function may write it. init() doesn't reset it, so a test
    // that sets it also clears it.
    std::atomic<bool> m_refusesFiles = false;
    CloudServer m_cloud;
    const QTemporaryDir m_disk;
    // Made from the path of m_disk, which therefore has to be declared before it.
    const CoursewareFolder m_folder = CoursewareFolder::sampleWithFiles(m_disk.path());
};

void TestCodeFiles::initTestCase()
{
    // Line n reads "line n", so a test can tell from the text which line it has before it.
    QByteArray text;
    for (int line = 0; line < 5000; ++line)
        text += "line " + QByteArray::number(line) + '\n';
    write("long.py", text);
}

void TestCodeFiles::init()
{
    // A copy from an earlier row would be found again and raise questions or tips in this one.
    unsaved().removeRecursively();
    m_cloud.setHandler([this](const CloudRequest &request) {
        const bool isSaving = request.path == CloudApi::EditFile || request.path == CloudApi::UploadFile;
        // Downloads fail as missing files, and saving fails with an error of the cloud. Lists and
        // other requests are still answered, so members can join and see their files.
        if (m_refusesFiles && request.path.startsWith("courseware/"))
            return CloudAnswer::notFound();
        return m_refusesFiles && isSaving ? CloudAnswer::failure(104) : m_folder.answer(request);
    });
}

// A long file, bad luck with everything, and nothing that anybody has seen is lost.
void TestCodeFiles::classWritesTogether()
{
    TestMember teacherMember(0, m_cloud);
    auto studentMember = std::make_unique<TestMember>(1, m_cloud);
    Code teacher(teacherMember), student(*studentMember);
    teacher.open(m_folder, "long.py");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // Without the right to write, the page doesn't take the letters.
    QVERIFY(!student.type("x"));
    teacherMember.ask("authorize", {{"user", double(studentMember->userId())}});
    QTRY_VERIFY(student.read("", "enabled").toBool());
    // The right to write in the file isn't the right to save it.
    student.save();
    QTRY_COMPARE(student.message(), "Only its owner can save this file.");

    // Both carets stand at the same place, so the two words compete for it.
    teacher.goTo(1, 0);
    student.goTo(1, 0);
    QVERIFY(teacher.type("abc") && student.type("xyz") && teacher.type("def"));
    QTRY_COMPARE(teacher.script("document.querySelector('.author').textContent").toString(), "Mia Berg");
    teacherMember.takePicture("code written together");
    // Either word may come first, as that depends on whose letters arrive earlier. Neither may be
    // torn apart: "def" follows "abc" although "xyz" was typed in between.
    QTRY_VERIFY(teacher.line(1) == "abcdefxyzline 1" || teacher.line(1) == "xyzabcdefline 1");
    QTRY_COMPARE(student.text(), teacher.text());

    TestMember thirdMember(2, m_cloud);
    Code third(thirdMember);
    QVERIFY(teacher.type("1"));
    QTRY_COMPARE(third.text(), teacher.text());
    // The mark lives in the old page only. Once it is gone the new page is there, and its text
    // can't be the one from before.
    third.script("window.isOld = 1; location.reload(); 1"); // as after a crash of the page
    QTRY_VERIFY(third.script("window.isOld || 0") == 0 && third.text() == teacher.text());

    QVERIFY(teacher.type("2"));
    // The letter has to be in her own text before the line is cut, else the cut would test
    // something else.
    QTRY_VERIFY(teacher.line(1).contains("12"));
    teacherMember.ask("cut");
    // Written while she is away. She has to get it when she comes back, and the others must not
    // lose her "2".
    QVERIFY(student.type("3"));
    QTRY_VERIFY(student.line(1).contains("xyz3"));
    QTRY_COMPARE(teacher.text(), student.text());
    QTRY_COMPARE(third.text(), student.text());
    QVERIFY(teacher.line(1).contains("abcdef12"));
    // Refused until her window may be written in again, so it is tried until the letter goes in
    // once.
    QTRY_VERIFY(teacher.type("4"));

    QVERIFY(student.type("5"));
    // Once another member shows the letter it has left its writer's program, and must outlive it.
    QTRY_VERIFY(third.line(1).contains("xyz35"));
    studentMember->kill();
    // Joins when the writer of some of the words is already gone.
    TestMember fourthMember(3, m_cloud);
    Code fourth(fourthMember);
    QTRY_COMPARE(fourth.text(), teacher.text());
    QTRY_COMPARE(third.text(), teacher.text());
    QVERIFY(teacher.line(1).contains("xyz35") && teacher.line(1).contains("abcdef124"));

    // Nobody is left who could tell a whole text that has the last words.
    QVERIFY(teacher.type("6"));
    QTRY_VERIFY(third.line(1).contains("abcdef1246"));
    teacherMember.kill();
    // The text to be kept, read from a member that has the last letter and stays connected.
    const QString last = third.text();
    fourthMember.ask("cut");
    TestMember fifthMember(4, m_cloud);
    Code fifth(fifthMember);
    QTRY_COMPARE(fifth.text(), last);
    // Who was cut off and who has just come have to arrive at the same text.
    QTRY_COMPARE(fourth.text(), last);
}

// The browser starts with the first page.
void TestCodeFiles::takesWhatIsTypedBeforeItCan()
{
    constexpr int Least = 10; // a quick browser may be ready after one letter
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    studentMember.ask("state"); // her window takes the keyboard as it opens
    QVERIFY(teacherMember.ask("activate").toBool());
    teacherMember.ask("newCodeFile");
    QString typed;
    QDeadlineTimer end(Patience);
    // The box becomes enabled when the new file can be written in. Letters go on until then, and
    // at least ten are sent.
    while ((typed.size() < Least || !teacher.read("checkBox_syncScroll", "enabled").toBool())
        && !end.hasExpired()) {
        // The letters run through the alphabet, and after "z" comes "a" again. A lost, doubled or
        // swapped one shows in the comparison.
        const QString letter(QChar('a' + typed.size() % 26));
        // Goes to the program's keyboard and not to a certain page, since the page may not be
        // there yet.
        teacherMember.ask("keyboard", {{"text", letter}});
        typed += letter;
        QTest::qWait(20); // nobody writes faster
    }
    QTRY_COMPARE(teacher.text(), typed);
    QTRY_COMPARE(student.text(), typed);
}

void TestCodeFiles::slowFileTakesNoLettersFromIt_data()
{
    QTest::addColumn<QString>("name");
    // Three kinds of file that open in different windows. None may take the keyboard from somebody
    // who is writing.
    for (const char *name : {"slow.pdf", "slow.txt", "slow.edlink"})
        QTest::newRow(name) << QString(name);
}

// Its user has pressed in his text meanwhile.
void TestCodeFiles::slowFileTakesNoLettersFromIt()
{
    QFETCH(QString, name);
    TestMember member(0, m_cloud);
    Code code(member);
    write("written.txt", "line");
    write("slow.txt", "other");
    write("slow.edlink", "{\"url\": \"https://a.example\"}");
    const QString samples = QCoreApplication::applicationDirPath() + "/../courseware/";
    const QString document = m_disk.filePath("slow.pdf");
    // Files stay in the folder between rows, and QFile::copy() fails where the target exists.
    QVERIFY(QFile::exists(document) || QFile::copy(samples + "The water cycle.pdf", document));
    code.open(m_folder, "written.txt");
    QTRY_VERIFY(code.isReady());
    // Only now, so that the first file opens quickly and the second one is still on its way when
    // its user clicks.
    answerSlowly();
    QVERIFY(member.ask("activate").toBool());
    // Kept, because with two windows the first in the list need not be this one.
    const QString id = code.id();
    code.open(m_folder, name);
    // The click into the first text falls between the request for the other file and its window.
    code.goTo(0, 0);
    QTRY_COMPARE(member.ask("windows").toArray().size(), 2);
    // Goes wherever the program has its focus. Had the new window taken it, the letters would be
    // missing from the first text.
    member.ask("keyboard", {{"text", "and "}});
    const QString text = "document.querySelector('.CodeMirror').CodeMirror.getValue()";
    QTRY_COMPARE(member.ask("pageScript", {{"window", id}, {"script", text}}).toString(), "and line");
}

// Nor from the class's own board.
void TestCodeFiles::slowFileTakesNoLettersFromTheBoard()
{
    TestMember member(0, m_cloud);
    write("slow.txt", "other");
    answerSlowly();
    QVERIFY(member.ask("activate").toBool());
    // Asked for before the click on the board, so its window comes while a text is begun there.
    Code(member).open(m_folder, "slow.txt");
    member.ask("click", {{"widget", "textButton"}});
    const int height = member.ask("read", {{"widget", "classBoard"}, {"property", "height"}}).toInt();
    // 40 from the left edge and 120 above the lower one: on a board 700 high, at 40, 580.
    member.ask("click", {{"widget", "classBoard"}, {"at", QJsonArray{40, height - 120}}});
    QTRY_COMPARE(member.ask("windows").toArray().size(), 1);
    member.ask("keyboard", {{"text", "abc"}});
    // The text belongs to the board only when it is ended. Until then the board might still count
    // as empty.
    member.ask("endText");
    QTRY_VERIFY(!member.ask("read", {{"widget", "classBoard"}, {"property", "empty"}}).toBool());
}

void TestCodeFiles::languageAndPlaceAreShared()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    teacher.open(m_folder, "long.py");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacher.scrollTo(2000);
    // Her place is shared by line, and it is compared by the first visible line.
    QTRY_COMPARE(student.topLine(), 2000);
    teacher.script("textEditor.setLanguage('Ruby')");
    QTRY_COMPARE(student.read("comboBox_language", "currentText").toString(), "Ruby");

    // The box was on, so the click turns the shared place off for everybody.
    teacher.click("checkBox_syncScroll");
    QTRY_VERIFY(!student.read("checkBox_syncScroll", "checked").toBool());
    QTRY_VERIFY(student.read("", "enabled").toBool()); // he reads on by himself
    student.goTo(2001, 0);
    // The keys go in, since his window is enabled for reading. He has no right to write, and the
    // comparison of the texts below checks that they agree.
    QVERIFY(student.type("x"));
    student.ask("typeInPage", {{"key", "PgDown"}});
    // By then his place is his own, below the one that he clicked at.
    QTRY_VERIFY(student.topLine() > 2001);
    const int place = student.topLine();
    teacher.ask("typeInPage", {{"key", "Return"}}); // what he reads stays where it was
    // Her new line lies above the part that he reads. The same rows stay in view, so their numbers
    // go up by one.
    QTRY_COMPARE(student.topLine(), place + 1);
    QCOMPARE(student.text(), teacher.text());
    // Language and the switched-off box have to reach somebody who wasn't there when they were
    // set.
    TestMember lateMember(2, m_cloud);
    Code late(lateMember);
    QTRY_VERIFY(late.isReady());
    QTRY_COMPARE(late.read("comboBox_language", "currentText").toString(), "Ruby");
    QTRY_VERIFY(!late.read("checkBox_syncScroll", "checked").toBool());

    // The bar of a window that comes back says the same.
    teacherMember.ask("cut");
    QTRY_COMPARE(teacher.read("comboBox_language", "currentText").toString(), "Ruby");
    QTRY_VERIFY(!teacher.read("checkBox_syncScroll", "checked").toBool());
    teacher.scrollTo(100);
    // On again: both others jump from wherever they were to her line, and the window of the one
    // who may not write is closed to him as before.
    teacher.click("checkBox_syncScroll");
    QTRY_VERIFY(student.topLine() == 100 && late.topLine() == 100);
    QVERIFY(!student.read("", "enabled").toBool());
}

// With lines that a small window wraps more often.
void TestCodeFiles::smallWindowsShowWhatSheWritesAndPointsAt()
{
    QByteArray lines;
    for (int i = 0; i < 200; ++i)
        lines += "line " + QByteArray::number(i) + " = " + QByteArray("goes on ").repeated(i * 7 % 40) + '\n';
    write("wrapped.py", lines);
    TestMember clara(0, m_cloud), mia(1, m_cloud), noah(2, m_cloud);
    Code teacher(clara), laptop(mia), small(noah);
    // Three widths, so that the same line takes a different number of rows in each. A place shared
    // by pixels or rows would not fit.
    clara.ask("resize", {{"width", 1920}, {"height", 1080}});
    mia.ask("resize", {{"width", 1366}, {"height", 768}});
    noah.ask("resize", {{"width", 1024}, {"height", 600}});
    teacher.open(m_folder, "wrapped.py");
    QTRY_VERIFY(teacher.isReady() && laptop.isReady() && small.isReady());
    // Takes a place in the text that is the same for all, however their windows wrap it.
    const auto allShow = [&](int letter) {
        return teacher.showsLetter(letter) && laptop.showsLetter(letter) && small.showsLetter(letter);
    };
    for (const char *line : {"line 40 ", "line 150 ", "line 90 "}) { // she reads there
        const int letter = lines.indexOf(line);
        teacher.beginWith(letter);
        // Not only the row at her upper edge, but also what follows 60 letters later.
        QTRY_VERIFY(allShow(letter) && allShow(letter + 60));
    }

    // She points at the last letter that she sees, and writes at the end.
    const QJsonValue place = teacher.editor("[200, editor.getScrollInfo().clientHeight - 20].map("
                                            "place => Math.round(place * devicePixelRatio))");
    // The point lies 20 above the lower edge of her editor. With a height of 600 and a ratio of
    // 1.5, the click goes to 300, 870.
    teacher.ask("click", {{"widget", "page"}, {"at", place}});
    // The caret has gone down from the place she began with, so the smaller windows have to move
    // to show it.
    QTRY_VERIFY(teacher.caret() > lines.indexOf("line 90 ") + 60 && allShow(teacher.caret()));
    teacher.ask("typeInPage", {{"key", "Ctrl+End"}});
    for (int i = 0; i < 5; ++i) {
        // The lines are long enough that a narrow window may have to scroll several times as they
        // grow.
        QVERIFY(teacher.type("these are new words, and these, too"));
        teacher.ask("typeInPage", {{"key", "Return"}});
    }
    QTRY_VERIFY(laptop.text() == teacher.text() && small.text() == teacher.text());
    // The caret stands on the empty last line. One letter before it is the line break, and two
    // before it is the last letter that she wrote.
    QTRY_VERIFY(allShow(teacher.caret() - 2));
    clara.takePicture("code with long lines");

    // So do who had the right to write, and who comes now.
    for (const bool on : {true, false}) {
        // Given and taken back: once he has lost the right again his window has to follow her as
        // before.
        clara.ask("authorize", {{"user", int(noah.userId())}, {"on", on}});
        QTRY_COMPARE(noah.state("authority").toBool(), on);
    }
    TestMember ben(3, m_cloud);
    ben.ask("resize", {{"width", 1024}, {"height", 600}});
    Code late(ben);
    QTRY_VERIFY(late.isReady() && late.text() == teacher.text());
    // Nobody scrolls after he has joined, so the place has to come with the text.
    QTRY_VERIFY(late.showsLetter(teacher.caret() - 2));
    QVERIFY(allShow(teacher.caret() - 2));
}

void TestCodeFiles::savesWhatIsOnScreen()
{
    // A byte order mark, letters outside ASCII, one outside the first Unicode plane, Windows line
    // ends and a null character. Each of them is easily lost on the way through a page and back.
    write("page.html",
        (QChar(0xfeff) + QString::fromUtf8("<p>中文 😀</p>\r\n<p>") + QChar(0) + "</p>\r\n").toUtf8());
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    teacher.open(m_folder, "page.html");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    const QByteArray before = content("page.html");
    teacher.goTo(1, 0);
    QVERIFY(teacher.type("new "));
    QTRY_VERIFY(teacher.line(1).startsWith("new"));
    teacher.save();
    // Built from the bytes before, so anything but the inserted word would show as a difference.
    QTRY_COMPARE(content("page.html"), QByteArray(before).replace("\r\n<p>", "\r\nnew <p>"));
    QTRY_COMPARE(teacher.message(), "Saved.");
    teacherMember.takePicture("code saved");
    QTRY_VERIFY(teacher.read("previewButton", "enabled").toBool()); // converted

    // What the cloud refuses counts as changed: the preview saves it again.
    m_refusesFiles = true;
    // The text is changed again, so that there is something to refuse.
    QVERIFY(teacher.type("more "));
    QTRY_VERIFY(teacher.line(1).startsWith("new more "));
    teacher.save();
    QTRY_COMPARE(teacher.message(), "The cloud reported an unknown error.");
    m_refusesFiles = false;

    // So does what a full disk keeps from the cloud.
    const int uploads = m_cloud.requests(CloudApi::EditFile).size();
    teacherMember.ask("fillDisk", {{"on", true}});
    teacher.save();
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    // Only waits until it is taken, as the box may give way to another.
    teacherMember.tell("press", {{"button", "OK"}});
    QTRY_VERIFY(teacherMember.ask("dialog").isNull());
    QCOMPARE(m_cloud.requests(CloudApi::EditFile).size(), uploads);
    teacherMember.ask("fillDisk", {{"on", false}});
    // The click alone has to save first. The words that were refused before appear in the cloud
    // without another Ctrl+S.
    teacher.click("previewButton");
    QTRY_VERIFY(!teacherMember.window("browser").isEmpty());
    QTRY_VERIFY(content("page.html").contains("\r\nnew more <p>"));
    teacherMember.takePicture("code preview");
}

// His window comes from the class then, and doesn't know the file.
void TestCodeFiles::savesAfterComingBack()
{
    write("rubbed out.txt", "text");
    auto teacherMember = std::make_unique<TestMember>(0, m_cloud);
    TestMember studentMember(1, m_cloud);
    Code student(studentMember);
    Code(*teacherMember).open(m_folder, "rubbed out.txt");
    QTRY_COMPARE(student.text(), "text");
    teacherMember->kill();
    // The same seat is the same user, in a new program that has no memory of the file but what the
    // class and this computer tell it.
    teacherMember = std::make_unique<TestMember>(0, m_cloud);
    Code teacher(*teacherMember);
    QTRY_COMPARE(teacher.text(), "text");

    // Removes the four letters of "text". An empty text that was made empty has to be saved,
    // unlike one that hasn't come yet.
    teacher.editor("editor.replaceRange('', {line: 0, ch: 0}, {line: 0, ch: 4})");
    QTRY_COMPARE(student.text(), "");
    teacher.save();
    QTRY_COMPARE(teacher.message(), "Saved.");
    QTRY_COMPARE(content("rubbed out.txt"), "");
    // The last file that was reported to the cloud as opened, or nothing when there was no report.
    const auto reported = [this] {
        const auto requests = m_cloud.requests(CloudApi::AddRecentOpen);
        return requests.isEmpty() ? QString() : requests.last().fields.value("userFileId");
    };
    // The window's id begins with that of the file: of "12-3" only "12" counts.
    QTRY_COMPARE(reported(), teacher.id().section('-', 0, 0));
}

void TestCodeFiles::asksBeforeItCloses()
{
    write("notes.txt", "text");
    // Compared with later counts, so the test doesn't depend on what else is kept.
    const int copiesBefore = copies();
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    teacher.open(m_folder, "notes.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QVERIFY(teacher.type("new "));
    QTRY_COMPARE(student.text(), "new text");

    // False when no question comes within the time, so that the caller's QVERIFY stops the test in
    // the right place.
    const auto close = [&](const char *answer) {
        teacher.ask("close");
        if (!waitUntil([&] { return teacherMember.ask("dialog").isObject(); }))
            return false;
        teacherMember.takePicture("code closes");
        teacherMember.ask("press", {{"button", answer}});
        return true;
    };
    m_refusesFiles = true;
    QVERIFY(close("Save"));
    // The question was answered with "Save", but the cloud refused. The window has to stay, for
    // her and for the others, with the text that nobody has yet.
    QTRY_VERIFY(teacher.message().startsWith("The cloud"));
    QCOMPARE(student.text(), "new text");
    m_refusesFiles = false;
    QVERIFY(close("Save"));
    QTRY_VERIFY(student.id().isEmpty() && teacher.id().isEmpty());
    QCOMPARE(content("notes.txt"), "new text");

    {
        // A second program of the same user. The inner braces end it before the rest of the test.
        TestMember boardMember(0, m_cloud, {"--client=1"}); // hers, too
        Code board(boardMember);
        teacher.open(m_folder, "notes.txt");
        QTRY_VERIFY(teacher.isReady() && board.isReady());
        QVERIFY(teacher.type("old "));
        QTRY_VERIFY(board.text().startsWith("old "));
        // One copy for each of her two programs. The student, who has written nothing, has none.
        QTRY_COMPARE(copies(), copiesBefore + 2);
        QVERIFY(close("Don't save"));
        QTRY_VERIFY(teacher.id().isEmpty() && board.id().isEmpty());
        // Her decision counts for both computers: the other one must not bring the text back
        // later.
        QTRY_COMPARE(copies(), copiesBefore);
        QCOMPARE(content("notes.txt"), "new text");
    }

    // Meanwhile an earlier save may have gone through.
    teacher.open(m_folder, "notes.txt");
    QTRY_VERIFY(teacher.isReady());
    QVERIFY(teacher.type("last "));
    QTRY_VERIFY(teacher.text().startsWith("last "));
    teacher.ask("close");
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    // Presses the window's own button behind the question, which an ordinary click couldn't reach.
    // So a save runs while the question stands.
    teacher.ask("pushButton", {{"widget", "btn_save"}});
    // Fits both "Saved." and a message that says under which name.
    QTRY_VERIFY(teacher.message().contains("aved"));
    // Nothing may be left to save by now. The answer still has to close the window.
    teacherMember.ask("press", {{"button", "Save"}});
    QTRY_VERIFY(teacher.id().isEmpty());
}

void TestCodeFiles::savesAndClosesWhileOthersWrite()
{
    write("busy.txt", "text");
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    teacher.open(m_folder, "busy.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // About fifty letters a second, typed by the student's own page until its window goes.
    student.editor("setInterval(() => editor.replaceSelection('x'), 20)");
    QTRY_VERIFY(teacher.text().startsWith("xx"));
    // Each save takes longer than the pause between two letters. The text is never the saved one
    // when the answer comes.
    answerSlowly();
    teacher.save(); // which still runs as she answers
    teacher.ask("close");
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    const int sizeWhenAsked = teacher.text().size();
    // The text goes on growing behind the question.
    QTRY_VERIFY(teacher.text().size() > sizeWhenAsked + 20);
    // What she could see as she answered. Letters that come after that may be in the file or not.
    const int sizeOnScreen = teacher.text().size();
    teacherMember.ask("press", {{"button", "Save"}});
    QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty()); // she isn't asked again
    // At least the text of that moment is saved, and not just that of the Ctrl+S before the
    // question.
    QVERIFY(content("busy.txt").size() >= sizeOnScreen);
}

void TestCodeFiles::savesADeletedFileAnew()
{
    write("deleted.txt", "text");
    TestMember member(0, m_cloud);
    Code code(member);
    code.open(m_folder, "deleted.txt");
    QTRY_VERIFY(code.isReady());
    QVERIFY(code.type("new "));
    QTRY_COMPARE(code.text(), "new text");
    // Deleted behind the program's back while the file is open.
    QVERIFY(QFile::remove(m_disk.filePath("deleted.txt")));
    // What is read here isn't returned again, so the check below finds only tips that come later.
    member.ask("tips");
    code.save();
    QTRY_VERIFY(member.ask("tips").toArray().contains(
        "“deleted.txt” was no longer in the cloud. It has been saved there again, as a new file."));
    QTRY_COMPARE(content("deleted.txt"), QByteArray("new text"));
    QTRY_COMPARE(code.message(), "Saved.");
}

// He goes on with a file of his own. His program has started again since.
void TestCodeFiles::savesBesideWhatOthersSaved()
{
    const QString own = "plan (Clara Weiss).txt";
    write("plan.txt", "text");
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    teacher.open(m_folder, "plan.txt");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    QVERIFY(teacher.type("new "));
    QTRY_COMPARE(teacher.text(), "new text");
    // Somebody else's version, written after the file was opened. She has not seen it.
    write("plan.txt", "theirs");
    // After this her window comes from the class. It must still know that its text began with the
    // earlier version.
    teacherMember.ask("leave");
    teacherMember.ask("join");
    QTRY_COMPARE(teacher.text(), "new text");
    teacherMember.ask("tips");
    // Neither version may replace the other, so hers goes to a file that bears her name.
    teacher.save();
    QTRY_VERIFY(
        teacherMember.ask("tips").toArray().contains("“plan.txt” has been changed elsewhere meanwhile. "
                                                     "That version stays; yours lies beside it now, "
                                                     "as “plan (Clara Weiss).txt”."));
    // The window belongs to the new file now, for the others as well.
    QTRY_COMPARE(assistant.window()["name"], QJsonValue(own));
    teacherMember.takePicture("code saved beside");

    // A second time, now with the file of her own. Saving must go straight there instead of making
    // a third file.
    teacherMember.ask("leave");
    teacherMember.ask("join");
    QTRY_COMPARE(teacher.text(), "new text");
    teacher.goTo(0, 0);
    QVERIFY(teacher.type("more "));
    QTRY_VERIFY(teacher.text().contains("more "));
    teacher.save();
    QTRY_COMPARE(content(own), teacher.text().toUtf8());
    QCOMPARE(content("plan.txt"), "theirs");

    // From the disk it comes forward, for whoever opens it.
    for (Code *code : {&teacher, &assistant}) {
        code->ask("minimise");
        QTRY_VERIFY(code->window()["minimized"].toBool());
        code->open(m_folder, own);
        QTRY_VERIFY(!code->window()["minimized"].toBool());
    }
    QCOMPARE(assistantMember.ask("windows").toArray().size(), 1);

    // What isn't saved is kept for that file.
    QVERIFY(teacher.type("late "));
    QTRY_VERIFY(assistant.text().contains("late "));
    const QString text = assistant.text();
    // The assistant closes without a question to her, with a word in the text that hasn't been
    // saved.
    assistant.ask("close");
    QTRY_VERIFY(teacher.id().isEmpty());
    QTest::qWait(1000); // its page tells the text
    // Opened by its new name: the kept text has to be found under that and not under "plan.txt".
    teacher.open(m_folder, own);
    QTRY_COMPARE(teacher.text(), text);
}

// Her program is back, and the cloud still hasn't told what the file holds.
void TestCodeFiles::savesBesideBeforeItKnowsTheFile()
{
    write("evening.txt", "text");
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    teacher.open(m_folder, "evening.txt");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    teacherMember.ask("leave");
    write("evening.txt", "written at home");
    // Only the file itself comes late. Lists and saving are answered at once, so she can save
    // before her program has seen what the cloud holds.
    m_cloud.setHandler([this](const CloudRequest &request) {
        CloudAnswer answer = m_folder.answer(request);
        answer.delayMs = request.path.startsWith("courseware/") ? 10000 : 0;
        return answer;
    });
    teacherMember.ask("join");
    // Comes from the class, as the cloud's answer is still on its way.
    QTRY_COMPARE(teacher.text(), "text");
    QVERIFY(teacher.type("new "));
    QTRY_COMPARE(assistant.text(), "new text");
    teacher.save();
    QTRY_VERIFY(!m_cloud.requests(CloudApi::EditFile).isEmpty());
    // What was written at home isn't lost, although the program could not compare it when she
    // pressed Ctrl+S.
    QTRY_COMPARE(content("evening (Clara Weiss).txt"), "new text");
    QCOMPARE(content("evening.txt"), "written at home");
}

// All have one window of it. What somebody else saves is his.
void TestCodeFiles::isTheTeachersWhoeverOpensIt()
{
    write("worksheet.txt", "text");
    // The files are those of the teacher now, and the student opens them from the same list.
    const CoursewareFolder folder = lendFolder();
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    letWrite(teacherMember, studentMember);
    student.open(folder, "worksheet.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // The file is open already, so this must not make a second window. It is counted below.
    teacher.open(folder, "worksheet.txt");
    QVERIFY(student.type("mine "));
    QTRY_COMPARE(teacher.text(), "mine text");
    student.save();
    // The student may write but not replace the teacher's file. His save makes one in his name,
    // and the original stays as it was.
    QTRY_COMPARE(content("worksheet (Mia Berg).txt"), "mine text");
    QTRY_COMPARE(student.message(), "Saved as “worksheet (Mia Berg).txt”.");
    QCOMPARE(content("worksheet.txt"), "text");
    for (TestMember *member : {&teacherMember, &studentMember})
        QCOMPARE(member->ask("windows").toArray().size(), 1);
    // The window goes on belonging to the teacher's file, though the student has saved his own.
    QCOMPARE(teacher.window()["name"], QJsonValue("worksheet.txt"));
    teacher.save();
    QTRY_COMPARE(content("worksheet.txt"), "mine text");

    // He has a second computer, and starts his program again.
    TestMember secondMember(0, m_cloud, {"--client=1"});
    Code second(secondMember);
    QTRY_VERIFY(second.isReady());
    // First the second computer saves, then the first one twice, with a new start between. A
    // version that the same user saved elsewhere isn't foreign, so worksheet.txt is replaced and
    // nothing goes beside it.
    for (Code *writer : {&second, &teacher, &teacher}) {
        QVERIFY(student.type("more "));
        QTRY_COMPARE(writer->text(), student.text());
        writer->save();
        QTRY_COMPARE(content("worksheet.txt"), student.text().toUtf8());
        // Only the first computer leaves and comes back. The second one stays in the class
        // throughout.
        if (writer == &second)
            continue;
        teacherMember.ask("leave");
        teacherMember.ask("join");
    }

    // He has all now. Her own one doesn't.
    student.ask("close");
    // Words have come since he last saved his own file, so he is asked although the teacher has
    // saved them.
    QTRY_VERIFY(studentMember.ask("dialog").isObject());
    studentMember.ask("press", {{"button", "Save"}});
    QTRY_COMPARE(content("worksheet (Mia Berg).txt"), content("worksheet.txt"));
}

// The cloud refuses it once, and he gives it up.
void TestCodeFiles::keepsWhatItsOwnerDidNotSave()
{
    write("task.txt", "text");
    CoursewareFolder folder = m_folder;
    folder.setTeacher(1000);
    m_cloud.setHandler([&](const CloudRequest &request) {
        // Refuses saving alone. Opening the file goes on working, unlike with the handler of
        // init().
        const bool isRefused = m_refusesFiles && request.path == CloudApi::EditFile;
        return isRefused ? CloudAnswer::failure(104) : folder.answer(request);
    });
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    letWrite(teacherMember, studentMember);
    // The saved round comes first and leaves no copy, so the counts of the second one start from
    // nothing.
    for (const bool isSaved : {true, false}) {
        student.open(folder, "task.txt");
        QTRY_VERIFY(teacher.isReady() && student.isReady());
        QVERIFY(student.type("mine "));
        // In the second round the file already holds the words of the first, so the two texts are
        // compared with each other.
        QTRY_COMPARE(teacher.text(), student.text());
        // One for the teacher and one for the student, who wrote the words.
        QTRY_COMPARE(copies(), 2);
        studentMember.ask("tips");
        m_refusesFiles = !isSaved;
        if (!isSaved) {
            teacher.save();
            QTRY_VERIFY(teacher.message().startsWith("The cloud"));
        }
        teacher.ask("close");
        QTRY_VERIFY(teacherMember.ask("dialog").isObject());
        teacherMember.ask("press", {{"button", isSaved ? "Save" : "Don't save"}});
        QTRY_VERIFY(student.id().isEmpty());
        // If the owner saves, nobody needs a copy. If he gives the text up, his goes and that of
        // the student stays.
        QTRY_COMPARE(copies(), isSaved ? 0 : 1);
        QTest::qWait(1000); // it would say so
        // The student is told only when his words are not in the file.
        QCOMPARE(studentMember.ask("tips").toArray().isEmpty(), isSaved);
    }
    m_refusesFiles = false;
}

// Who had opened it neither gets that as a file of her own, nor brings back an older text.
void TestCodeFiles::leavesWhatItsOwnerHasSaved()
{
    write("exercise.txt", "some words that all know");
    const CoursewareFolder folder = lendFolder();
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    letWrite(teacherMember, studentMember);
    // Writes at the very start, and returns when the cloud has the text and the window says so.
    // Both are needed, as the file changes before the answer is back.
    const auto writeAndSave = [&](const char *text) {
        teacher.goTo(0, 0);
        QVERIFY(teacher.type(text));
        QTRY_VERIFY(teacher.text().startsWith(text));
        teacher.save();
        QTRY_COMPARE(content("exercise.txt"), teacher.text().toUtf8());
        QTRY_COMPARE(teacher.message(), "Saved.");
    };
    student.open(folder, "exercise.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    writeAndSave("hint ");
    QVERIFY(teacher.tellsWholeText(student));
    QTRY_VERIFY(isKept("hint "));
    // Replaces everything at once, so an older copy can be told from the newer text by its words.
    teacher.editor("editor.setValue('next') || 1");
    QTRY_VERIFY(isKept("\"next\""));
    writeAndSave("the ");
    QVERIFY(teacher.tellsWholeText(student));
    teacher.ask("close");
    QTRY_VERIFY(student.id().isEmpty());
    // The student's copy goes as well, because the owner has saved what it held.
    QTRY_COMPARE(copies(), 0);

    // Her line breaks before he writes on.
    student.open(folder, "exercise.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    writeAndSave("now ");
    QVERIFY(teacher.tellsWholeText(student));
    student.goTo(0, 0);
    QVERIFY(student.type("mine "));
    QTRY_COMPARE(teacher.text(), "mine now the next");
    // His program stands still and can't connect again when the relay dies. The teacher's can, and
    // finds herself alone in the class.
    studentMember.suspend(true);
    ::kill(relayOf(TestMember::room()), SIGKILL);
    QTRY_COMPARE(teacherMember.state("members").toArray().size(), 1);
    // Saved with his words in it, but he hasn't seen "later".
    writeAndSave("later ");
    teacher.ask("close");
    QTRY_VERIFY(teacher.id().isEmpty());
    studentMember.suspend(false);
    // Awake again, he comes back to a class where the file is closed. His program has to find out
    // that nothing of his is missing.
    QTRY_VERIFY(student.id().isEmpty());
    QTest::qWait(1000); // her page tells the text
    student.open(folder, "exercise.txt");
    // The saved text, not the shorter one that his computer had last.
    QTRY_COMPARE(teacher.text(), "later mine now the next");
}

// Her program would go on unseen, and her next one join as a second computer.
void TestCodeFiles::waitsForNoCloudThatHangs()
{
    write("hanging.txt", "text");
    const CoursewareFolder folder = lendFolder();
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    assistant.open(folder, "hanging.txt");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    QVERIFY(teacher.type("new "));
    QTRY_COMPARE(assistant.text(), "new text");
    teacher.save();
    QTRY_COMPARE(teacher.message(), "Saved.");
    // Her program has the whole text before she leaves. It doesn't know by itself whether the
    // owner saved it.
    QVERIFY(teacher.tellsWholeText(assistant));
    // From now on every answer takes a minute, the file's own included. It captures a copy of the
    // folder and so doesn't depend on this function's variables.
    m_cloud.setHandler([folder](const CloudRequest &request) {
        CloudAnswer answer = folder.answer(request);
        answer.delayMs = 60000;
        return answer;
    });
    constexpr int QuickMs = 15000; // a request gives up after twice as long
    assistantMember.ask("tips");
    // What she has may be saved or not, and the cloud won't say in time. Leaving has to go on
    // without its answer.
    assistantMember.ask("leave");
    QTRY_VERIFY_WITH_TIMEOUT(!assistantMember.ask("tips").toArray().isEmpty(), QuickMs); // her page goes
}

// Also in a file of the teacher's.
void TestCodeFiles::readsAtHomeWhatIsNotSaved()
{
    write("lent.txt", "text");
    const CoursewareFolder folder = lendFolder();
    TestMember member(1, m_cloud, {"--assistant"});
    Code code(member);
    code.open(folder, "lent.txt");
    QTRY_VERIFY(code.isReady());
    QVERIFY(code.type("mine "));
    QTRY_COMPARE(code.text(), "mine text");
    member.ask("leave");
    QTRY_VERIFY(isKept("mine text"));
    // Opens the file without a class, in a window that the ordinary commands for the first window
    // don't reach. It is asked again until it succeeds.
    QTRY_VERIFY(member.ask("openOutside", {{"file", "lent.txt"}}).toBool());
    const QJsonObject text{{"script", "document.querySelector('.CodeMirror').CodeMirror.getValue()"}};
    // The text comes from the copy on this computer. The cloud still has only "text".
    QTRY_COMPARE(member.ask("scriptOutside", text).toString(), "mine text");
    member.takePicture("code at home");
}

// A student has replaced the teacher's text for fun.
void TestCodeFiles::opensOthersTextOnlyIfWanted()
{
    write("mean.txt", "text");
    const CoursewareFolder folder = lendFolder();
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    letWrite(teacherMember, studentMember);
    student.open(folder, "mean.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // Set by script in one step, so the teacher's words are gone for both.
    student.editor("editor.setValue('haha') || 1");
    QTRY_COMPARE(teacher.text(), "haha");
    QTRY_COMPARE(copies(), 2);
    // Only waits until the command is taken, as closing brings up a question that has to be
    // answered first.
    studentMember.tell("close", {{"window", student.id()}});
    QTRY_VERIFY(studentMember.ask("dialog").isObject());
    // The student's copy goes with this, while the teacher's computer still has "haha".
    studentMember.ask("press", {{"button", "Don't save"}});
    QTRY_VERIFY(teacher.id().isEmpty());

    // The teacher did not open the file, so his program must not put its kept text before the
    // class. It only tells him.
    student.open(folder, "mean.txt");
    QTRY_VERIFY(
        teacherMember.ask("tips").toArray().contains("This computer has a later text of “mean.txt” "
                                                     "that isn't saved. To see it, close the file and "
                                                     "open it yourself."));
    student.ask("close");
    QTRY_VERIFY(teacher.id().isEmpty());

    // "No" comes first: it must leave the copy where it is, or there would be nothing to ask about
    // in the second round.
    for (const auto &[answer, text] : {std::pair("No", "text"), std::pair("Yes", "haha")}) {
        teacher.open(folder, "mean.txt");
        QTRY_VERIFY(teacherMember.ask("dialog").isObject());
        teacherMember.takePicture("code of others");
        teacherMember.ask("press", {{"button", answer}});
        QTRY_COMPARE(teacher.text(), text);
        if (answer == QLatin1String("Yes"))
            break;
        // Back in the class, the file is still open with the text of the cloud. Neither a question
        // nor a tip may come for a text that he has just turned down.
        teacherMember.ask("leave"); // until then it isn't asked again
        teacherMember.ask("tips");
        teacherMember.ask("join");
        QTRY_COMPARE(teacher.text(), text);
        QTest::qWait(1000); // it would tell him of what he didn't want
        QCOMPARE(teacherMember.ask("tips").toArray(), QJsonArray());
        teacher.ask("close");
        QTRY_VERIFY(teacher.id().isEmpty());
    }
}

void TestCodeFiles::tellsOfNoLaterTextInVain_data()
{
    QTest::addColumn<int>("owner");
    QTest::addColumn<QString>("text");
    // The number is the owner's seat. The text is what has to stand in the window when the file is
    // opened the second time.
    QTest::newRow("the class has it") << 0 << "later text";
    QTest::newRow("a student can't close the file") << 1 << "text";
}

// Both computers keep what was written. Who opens the file again has that text, or has given it up.
void TestCodeFiles::tellsOfNoLaterTextInVain()
{
    QFETCH(int, owner);
    QFETCH(QString, text);
    write("later.txt", "text");
    const CoursewareFolder folder = lendFolder(1000 + owner);
    TestMember ownerMember(owner, m_cloud);
    // The opener takes the other seat: for owner 0 it is 1, for owner 1 it is 0. In seat 1 he
    // needs the assistant's rights to write.
    TestMember openerMember(1 - owner, m_cloud, owner == 0 ? QStringList{"--assistant"} : QStringList());
    Code code(ownerMember), opener(openerMember);
    opener.open(folder, "later.txt");
    QTRY_VERIFY(code.isReady() && opener.isReady());
    QVERIFY(opener.type("later "));
    QTRY_COMPARE(code.text(), "later text");
    QTRY_COMPARE(copies(), 2);
    // Here the opener gives the text up, and only the owner's copy is left.
    if (text == "text") {
        openerMember.tell("close", {{"window", opener.id()}});
        QTRY_VERIFY(openerMember.ask("dialog").isObject());
        openerMember.ask("press", {{"button", "Don't save"}});
        QTRY_VERIFY(code.id().isEmpty());
        QTRY_COMPARE(copies(), 1);
    } else {
        openerMember.ask("leave");
        ownerMember.ask("leave");
        // With the class ended nothing of the text is left in it. It can come back only from the
        // copies of the two computers.
        endClass(TestMember::room());
        openerMember.ask("join");
        ownerMember.ask("join");
    }
    QTest::qWait(1000); // the pages tell their texts
    ownerMember.ask("tips");
    opener.open(folder, "later.txt");
    QTRY_COMPARE(code.text(), text);
    QTest::qWait(1000); // it would say so
    // In the first row the class shows the later text already. In the second the owner is a
    // student who could not follow the advice to close the file.
    QCOMPARE(ownerMember.ask("tips").toArray(), QJsonArray());
}

void TestCodeFiles::keepsWhatOthersTakeAway_data()
{
    QTest::addColumn<bool>("isSaved");
    QTest::addColumn<bool>("isAway");
    // The second flag says whether the teacher is out of the class while the others delete her
    // words.
    QTest::newRow("nobody has saved it") << false << false;
    QTest::newRow("she has left") << false << true;
    QTest::newRow("it is saved") << true << false;
}

// They add a word, delete all and write something shorter.
void TestCodeFiles::keepsWhatOthersTakeAway()
{
    QFETCH(bool, isSaved);
    QFETCH(bool, isAway);
    const QString name = QTest::currentDataTag();
    const char text[] = "all that the teacher wrote";
    // Where it is saved the file holds her words from the start. Otherwise it begins with a longer
    // text and she types hers before it.
    write(name + ".txt", isSaved ? text : "a long program that she has prepared at home");
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    teacher.open(m_folder, name + ".txt");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    if (!isSaved) {
        QVERIFY(teacher.type(text));
        QTRY_VERIFY(isKept(text));
    }
    QTRY_COMPARE(assistant.text(), teacher.text());
    QVERIFY(assistant.type("why "));
    // By then the copy has the assistant's word as well.
    QTRY_VERIFY(isKept("why "));
    if (isAway)
        teacherMember.ask("leave");
    for (const char *others : {"", "our"}) {
        assistant.editor(QString("editor.setValue('%1') || 1").arg(others));
        // While she is away only the assistant's window can be asked.
        QTRY_COMPARE((isAway ? assistant : teacher).text(), others);
    }
    if (isAway)
        teacherMember.ask("join");
    // A copy of the short text exists now, and it must not have displaced the one with her words.
    QTRY_VERIFY(isKept("\"our\""));
    assistant.editor("editor.setValue('ours') || 1"); // the file opens with what was kept last
    QTRY_VERIFY(isKept("\"ours\""));

    teacherMember.ask("tips"); // from here on
    if (isSaved) {
        teacherMember.tell("close", {{"window", teacher.id()}});
        QTRY_VERIFY(teacherMember.ask("dialog").isObject());
        teacherMember.ask("press", {{"button", "Don't save"}});
        // Her words are in the cloud and the others' she has given up, so no copy is needed.
        QTRY_COMPARE(copies(), 0);
    } else {
        assistant.ask("close");
        QTRY_VERIFY(!teacherMember.ask("tips").toArray().isEmpty()); // that it is kept
    }
    QTRY_VERIFY(teacher.id().isEmpty());
    teacher.open(m_folder, name + ".txt");
    if (!isSaved) {
        QTRY_VERIFY(teacherMember.ask("dialog").isObject());
        teacherMember.ask("press", {{"button", "Yes"}});
        // The window gets the latest text, "ours". Her own, which the others had deleted, comes as
        // a file beside it.
        QTRY_VERIFY(content(name + "(1).txt").contains(text));
    }
    QTRY_COMPARE(teacher.text(), isSaved ? text : "ours");
}

void TestCodeFiles::keepsWhatOthersClose()
{
    auto teacherMember = std::make_unique<TestMember>(0, m_cloud);
    TestMember assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(*teacherMember), assistant(assistantMember);
    write("closed.txt", "line");
    const auto open = [&] {
        teacher.open(m_folder, "closed.txt");
        return waitUntil([&] { return teacher.isReady() && assistant.isReady(); });
    };
    // Reading the tips takes them away, so each later use needs a new one.
    const auto isTold = [&] {
        return teacherMember->ask("tips").toArray().contains(
            "What was done in “closed.txt” isn't saved yet. This computer keeps it until you open it again.");
    };
    QVERIFY(open());
    QVERIFY(teacher.type("unsaved "));
    QTRY_COMPARE(assistant.text(), "unsaved line");
    teacherMember->ask("tips");
    // The assistant may close the file without a question to its owner, whose words aren't saved.
    assistant.ask("close");
    QTRY_VERIFY(teacher.id().isEmpty());
    QVERIFY(waitUntil(isTold));
    teacherMember->takePicture("code kept");

    QVERIFY(open());
    // The kept text comes back by opening the file, without a question, since it is her own.
    QTRY_COMPARE(teacher.text(), "unsaved line");
    QVERIFY(!teacherMember->ask("widgets").toArray().contains("BalloonTipInRoom")); // it said so
    QTRY_COMPARE(assistant.text(), teacher.text());
    teacher.save();
    QTRY_COMPARE(content("closed.txt"), QByteArray("unsaved line"));

    // Also of a text that his program is only getting from the class.
    QVERIFY(teacher.type("new "));
    QTRY_VERIFY(assistant.text().contains("new "));
    const QString text = assistant.text();
    // The class has to hold the whole text before her program dies, for the next one gets it from
    // there.
    QVERIFY(teacher.tellsWholeText(assistant));
    teacherMember->kill();
    teacherMember = std::make_unique<TestMember>(0, m_cloud);
    Code back(*teacherMember);
    teacherMember->ask("tips");
    // The window is there, but its text may still be on its way when the assistant closes it.
    QTRY_VERIFY(!back.id().isEmpty());
    assistant.ask("close");
    QVERIFY(waitUntil(isTold));
    back.open(m_folder, "closed.txt");
    QTRY_COMPARE(back.text(), text);

    // And of one that his program hasn't shown again before it ends.
    assistant.ask("close");
    QVERIFY(waitUntil(isTold));
    back.open(m_folder, "closed.txt");
    // As soon as the others see the window her program is killed. It has asked for the text, and
    // the copy must survive that.
    QTRY_VERIFY(!assistant.id().isEmpty());
    teacherMember->kill();
    assistant.ask("close");
    QTRY_VERIFY(assistant.id().isEmpty());
    teacherMember = std::make_unique<TestMember>(0, m_cloud);
    Code again(*teacherMember);
    again.open(m_folder, "closed.txt");
    // The text went through two closings and a crash without being saved, and nothing is missing.
    QTRY_COMPARE(again.text(), text);

    // Where the cloud doesn't tell what is saved of it, he gets all in a file of his own.
    QVERIFY(again.type("late "));
    QTRY_VERIFY(assistant.text().contains("late "));
    QVERIFY(again.tellsWholeText(assistant));
    teacherMember->kill();
    m_refusesFiles = true;
    // Counts how often the file itself was fetched, whoever did so.
    const auto fetched = [this] { return m_cloud.requests("courseware/closed.txt").size(); };
    const int before = fetched();
    teacherMember = std::make_unique<TestMember>(0, m_cloud);
    Code last(*teacherMember);
    // Her new program has asked for the file once and was refused, so it can't tell which words
    // are new.
    QTRY_VERIFY(!last.id().isEmpty() && fetched() == before + 1);
    assistant.ask("close");
    QTRY_VERIFY(last.id().isEmpty() && fetched() == before + 2); // once more, and refused again
    m_refusesFiles = false;
    // Without the saved version to compare with, the whole text goes to a file beside it, as soon
    // as the cloud takes files again.
    QTRY_VERIFY(content("closed(1).txt").contains("late "));
}

// The file has got another one since.
void TestCodeFiles::keepsWhatWasWrittenInAnEarlierText()
{
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    write("outgrown.txt", "line");
    teacher.open(m_folder, "outgrown.txt");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    QVERIFY(teacher.type("unsaved "));
    QTRY_COMPARE(assistant.text(), "unsaved line");
    assistant.ask("close");
    QTRY_VERIFY(teacher.id().isEmpty());
    QTest::qWait(1000); // its page tells the text

    // The copy belongs to the text "line". Put over "other" it would undo somebody's work.
    write("outgrown.txt", "other");
    for (int i = 0; i < 2; ++i) { // it comes once
        teacher.open(m_folder, "outgrown.txt");
        QTRY_COMPARE(teacher.text(), "other");
        const QVariantList widgets = teacherMember.ask("widgets").toArray().toVariantList();
        QVERIFY(widgets.count("BalloonTipInRoom") < 2); // no longer that the text is kept
        // The earlier text goes to the cloud as a file of its own, and the window shows what the
        // file holds now.
        QTRY_COMPARE(content("outgrown(1).txt"), "unsaved line");
        if (i == 0)
            teacherMember.takePicture("code of an earlier text");
        teacher.ask("close");
        QTRY_VERIFY(teacher.id().isEmpty());
    }
    // The second opening has not delivered it again.
    QCOMPARE(content("outgrown(2).txt"), "");
    write("outgrown.txt", "line"); // as before: it has come already
    teacher.open(m_folder, "outgrown.txt");
    QTRY_VERIFY(teacher.isReady());
    // Even though the file matches the copy's beginnings again, "unsaved" doesn't come back a
    // second time.
    QCOMPARE(teacher.text(), "line");
}

// However it ends, until he has saved it. Another class finds nothing of it.
void TestCodeFiles::keepsWhatIsOpenAsAProgramEnds()
{
    write("quit.txt", "line");
    const int before = copies();
    std::unique_ptr<TestMember> member;
    // Ended properly, killed, and in the last round not ended at all, as the empty word leaves the
    // loop with the program still running.
    for (const char *end : {"quit", "kill", ""}) {
        member = std::make_unique<TestMember>(0, m_cloud);
        Code code(*member);
        code.open(m_folder, "quit.txt");
        // True in the first round only. The later ones type nothing and have to find the words of
        // the first.
        if (copies() == before) {
            QTRY_VERIFY(code.isReady());
            QVERIFY(code.type("unsaved "));
        }
        QTRY_COMPARE(code.text(), "unsaved line");
        QTRY_COMPARE(copies(), before + 1);
        if (*end == 0)
            break;
        if (end == QLatin1String("quit"))
            member->tell("quit");
        else
            member->kill();
        // Waits for the program's end, so that its copy is written before the class is ended.
        member = nullptr;
        endClass(TestMember::room());

        TestMember otherMember(0, m_cloud, {"--room=7b"});
        Code other(otherMember);
        other.open(m_folder, "quit.txt");
        // The same user and the same file in another class. The words were written for the first
        // one and stay out of this one.
        QTRY_COMPARE(other.text(), "line");
        other.ask("close");
        QTRY_VERIFY(other.id().isEmpty());
    }

    // He writes on in it when he comes back to the class.
    QVERIFY(Code(*member).type("more "));
    QTRY_VERIFY(isKept("more unsaved line")); // by then the copy belongs to this class's text
    TestMember assistantMember(1, m_cloud, {"--assistant"});
    Code assistant(assistantMember);
    QTRY_COMPARE(assistant.text(), "more unsaved line");
    member->kill();
    assistant.goTo(0, 0);
    // Written after his program was killed, so his copy doesn't have it.
    QVERIFY(assistant.type("late "));
    QTRY_VERIFY(assistant.text().contains("late "));
    member = std::make_unique<TestMember>(0, m_cloud);
    Code back(*member);
    // Class and copy have a common beginning, so he gets the words of both once.
    QTRY_COMPARE(back.text(), assistant.text());
    back.save();
    QTRY_COMPARE(content("quit.txt"), assistant.text().toUtf8());
    QTRY_COMPARE(copies(), before);
    back.ask("close");
    QTRY_VERIFY(back.id().isEmpty());
    // Nothing was left over that would have needed a file beside it.
    QCOMPARE(content("quit(1).txt"), "");
}

// He opens an empty file before the class. What he wrote before may not be for its eyes.
void TestCodeFiles::newFileIsEmptyUntilHeSaysSo()
{
    { // a student has one, too, and may not write the next time
        TestMember member(0, m_cloud), writer(1, m_cloud);
        letWrite(member, writer);
        writer.ask("newCodeFile");
        // A new file has no text to wait for. This box tells that its page is ready.
        QTRY_VERIFY(Code(writer).read("checkBox_syncScroll", "enabled").toBool());
        QVERIFY(Code(writer).type("his"));
        QTRY_VERIFY(isKept("\"his\""));
    }
    // Both programs have ended with the braces above. This ends the class too, so their window
    // isn't found in it.
    endClass(TestMember::room());
    // The student's copy counts here already, and it has to be there at the end as well.
    const int before = copies();
    const auto answer = [](TestMember &member, const char *button) {
        if (!waitUntil([&] { return member.ask("dialog").isObject(); }))
            return false;
        member.takePicture("code found again");
        member.ask("press", {{"button", button}});
        return true;
    };
    TestMember first(0, m_cloud);
    first.ask("newCodeFile");
    QTRY_VERIFY(Code(first).read("checkBox_syncScroll", "enabled").toBool());
    QVERIFY(Code(first).type("marks"));
    QTRY_COMPARE(copies(), before + 1);
    // Dies without a chance to say anything, so the copy is all that is left of "marks".
    first.kill();
    endClass(TestMember::room());

    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    const auto isTold = [](TestMember &member) {
        return member.ask("tips").toArray().contains(
            "A text of yours isn't saved yet. This computer "
            "keeps it, and asks about it when you choose “New code file”.");
    };
    studentMember.ask("tips"); // from here on
    QVERIFY(waitUntil([&] { return isTold(teacherMember); }));
    teacherMember.ask("newCodeFile");
    // The class sees the empty window before the teacher has answered what to do with the kept
    // text.
    QTRY_VERIFY(!student.id().isEmpty());
    QVERIFY(answer(teacherMember, "No"));
    QTRY_VERIFY(teacher.read("checkBox_syncScroll", "enabled").toBool());
    QVERIFY(teacher.type("lesson"));
    QTRY_COMPARE(student.text(), "lesson");
    QVERIFY(!isTold(studentMember)); // who couldn't open his
    teacher.ask("close");
    QVERIFY(answer(teacherMember, "Don't save"));
    QTRY_VERIFY(teacher.id().isEmpty());
    // "Don't save" throws away the lesson's text. "marks", which he only turned down, stays.
    QTRY_COMPARE(copies(), before + 1);

    // The next time he is asked again, and so is his next program.
    teacherMember.ask("leave");
    // A "No" holds for that one file. The next new file asks again.
    teacherMember.ask("join");
    teacherMember.ask("newCodeFile");
    QVERIFY(answer(teacherMember, "No"));
    teacherMember.kill();
    studentMember.kill();
    endClass(TestMember::room());

    // The others see it at once, also where they have begun to write.
    TestMember last(0, m_cloud), other(1, m_cloud);
    last.ask("authorize", {{"user", double(other.userId())}});
    last.ask("newCodeFile");
    QTRY_VERIFY(Code(other).read("checkBox_syncScroll", "enabled").toBool());
    QVERIFY(Code(other).type("Clara"));
    Code asked(last);
    // The other one's word has to be in the teacher's program before the answer, so the kept text
    // meets one that isn't empty.
    QVERIFY(Code(other).tellsWholeText(asked));
    QVERIFY(answer(last, "Yes"));
    // The kept text is added to what has been written meanwhile and doesn't replace it.
    QTRY_VERIFY(asked.text().contains("marks") && asked.text().contains("Clara"));
    QTRY_COMPARE(Code(other).text(), asked.text());
    Code(last).ask("close");
    QVERIFY(answer(last, "Don't save"));
    // "marks" was shown and given up, so its copy goes, too.
    QTRY_COMPARE(copies(), before);
}

// A student may not save the file. What he had written as his line broke is on his own disk, as soon as the
// cloud takes it.
void TestCodeFiles::keepsWhatTheClassLacks()
{
    write("shared.txt", "line");
    TestMember teacherMember(0, m_cloud);
    auto member = std::make_unique<TestMember>(1, m_cloud);
    // Names the first of the student's two programs. It must not be used once "member" gets the
    // second at the end.
    TestMember &studentMember = *member;
    Code teacher(teacherMember), student(studentMember);
    teacher.open(m_folder, "shared.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.window()["authority"].toBool());

    // What it has after all is nothing to keep.
    student.goTo(0, 0);
    QVERIFY(student.type("heard "));
    // Cut off right after the word, which may not have left his program yet.
    studentMember.ask("cut");
    QTRY_VERIFY(teacher.text().startsWith("heard "));
    QTRY_COMPARE(student.text(), teacher.text());
    teacher.save();
    // After this the class and the cloud have everything, so his program must keep nothing for
    // itself.
    QTRY_COMPARE(content("shared.txt"), teacher.text().toUtf8());
    teacher.ask("close");
    QTRY_VERIFY(student.id().isEmpty() && teacher.id().isEmpty());
    teacher.open(m_folder, "shared.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());

    studentMember.ask("tips");
    student.goTo(0, 0);
    // A stopped relay keeps its connections but passes nothing on. His words stay between him and
    // the class.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    QVERIFY(student.type("unheard "));
    QTRY_VERIFY(student.text().contains("unheard "));
    studentMember.tell("cut");
    // For the teacher nothing has changed since the file was opened, so no question comes.
    teacher.ask("close");
    // Set before the relay goes on, so that his first attempt to upload is certain to be refused.
    m_refusesFiles = true;
    ::kill(relay, SIGCONT);
    QTRY_VERIFY(student.id().isEmpty() && teacher.id().isEmpty());
    // The attempt was made. Only now does the check after the restart show that a refused text is
    // tried again.
    QTRY_VERIFY(!m_cloud.requests(CloudApi::UploadFile).isEmpty());
    QVERIFY(waitUntil([&] {
        return studentMember.ask("tips").toArray().contains(
            "“shared.txt” was closed while you weren't "
            "connected. The text as you last saw it goes to your cloud disk.");
    }));
    studentMember.takePicture("code of a student kept");
    member->kill();
    m_refusesFiles = false;
    // The next program finds the text on this computer and uploads it without being asked.
    member = std::make_unique<TestMember>(1, m_cloud);
    QTRY_VERIFY(content("shared(1).txt").contains("unheard "));
}

// The line of its writer stands still as the file closes.
void TestCodeFiles::keepsWhatComesTooLate()
{
    write("slow.txt", "line");
    const SlowLines lines("0,3200");
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    teacher.open(m_folder, "slow.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.window()["authority"].toBool());
    student.goTo(0, 0);
    // The window shows his word at once, but the line is too slow to bring it to the teacher
    // before the file closes.
    QVERIFY(student.type("late "));
    teacher.ask("close");
    // The teacher isn't asked, since the word hasn't arrived there.
    QTRY_VERIFY(teacher.id().isEmpty() && student.id().isEmpty());
    // The word turns up in a file beside the first one instead of being dropped with the window.
    QTRY_VERIFY(content("slow(1).txt").contains("late "));
}

void TestCodeFiles::keepsWhatADeadPageHad()
{
    const int before = copies();
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    write("dead.txt", "line");
    teacher.open(m_folder, "dead.txt");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    QVERIFY(teacher.type("unsaved "));
    QTRY_COMPARE(assistant.text(), "unsaved line");
    // Written while the page still works. Later it can't be asked for anything.
    QTRY_COMPARE(copies(), before + 1);
    teacherMember.ask("tips");
    // An endless loop stops the page for good. It starts from a timer, so this script itself can
    // still return.
    teacher.script("setTimeout(() => { for (;;); }); 1");
    assistant.ask("close");
    // The window has to close and tell of the kept text from the copy alone, without waiting for
    // the page.
    QVERIFY(waitUntil([&] {
        return teacherMember.ask("tips").toArray().contains(
            "What was done in “dead.txt” isn't saved yet. This computer keeps it until you open it "
            "again.");
    }));
}

// Somebody's right to write ends meanwhile.
void TestCodeFiles::pageOutlivesItsWindowQuietly()
{
    qputenv("MALLOC_PERTURB_", "85"); // what is freed can't be read any more
    TestMember teacherMember(0, m_cloud);
    // A program inherits the setting when it starts. Only the teacher's has it, and the others
    // start after this.
    qunsetenv("MALLOC_PERTURB_");
    TestMember assistantMember(1, m_cloud, {"--assistant"}), studentMember(2, m_cloud);
    Code teacher(teacherMember), assistant(assistantMember);
    const auto let = [&](bool on) {
        teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", on}});
        QTRY_COMPARE(studentMember.state("authority").toBool(), on);
    };
    let(true);
    write("hangs.txt", "line");
    teacher.open(m_folder, "hangs.txt");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    QVERIFY(teacher.type("unsaved "));
    QTRY_COMPARE(assistant.text(), "unsaved line");
    // The page can't finish, so it is still there when its window has gone.
    teacher.script("setTimeout(() => { for (;;); }); 1");
    assistant.ask("close");
    QTRY_VERIFY(teacher.id().isEmpty());
    // News about rights goes to everything that shows a file. It must not reach for the window
    // that has been deleted.
    let(false);
    QVERIFY(teacher.id().isEmpty()); // his program is there
}

void TestCodeFiles::newFileStaysItsMakers()
{
    TestMember teacherMember(0, m_cloud);
    auto studentMember = std::make_unique<TestMember>(1, m_cloud);
    letWrite(teacherMember, *studentMember);
    studentMember->ask("newCodeFile");
    Code teacher(teacherMember);
    QTRY_VERIFY(!teacher.id().isEmpty());

    studentMember->kill();
    studentMember = std::make_unique<TestMember>(1, m_cloud);
    Code student(*studentMember);
    QTRY_VERIFY(!student.id().isEmpty());
    // The button to save belongs to the maker, and the class has told his new program that he is
    // the one.
    QTRY_VERIFY(student.read("btn_save", "visible").toBool());

    // No list has it: he reads how he gets it back.
    QTRY_VERIFY(student.read("checkBox_syncScroll", "enabled").toBool());
    student.goTo(0, 0);
    QVERIFY(student.type("mine"));
    QTRY_COMPARE(teacher.text(), "mine");
    const QString name = student.window()["name"].toString();
    QTRY_VERIFY(isKept("\"mine\""));
    // The whole text is replaced, so his computer now has his own version and the one that the
    // teacher made of it.
    teacher.editor("editor.setValue('hers') || 1");
    QTRY_VERIFY(isKept("\"hers\""));
    studentMember->ask("tips");
    teacher.ask("close");
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    teacherMember.tell("press", {{"button", "Don't save"}});
    QTRY_VERIFY(studentMember->ask("tips").toArray().contains("What you wrote in “" + name
        + "” isn't saved yet. This computer keeps it, and asks about it when you choose “New code file”."));

    // His own words come first.
    studentMember->ask("newCodeFile");
    QTRY_VERIFY(studentMember->ask("dialog").isObject());
    studentMember->tell("press", {{"button", "Yes"}});
    // Asked again by the next new file, he gets "mine" first and not the later "hers".
    QTRY_COMPARE(student.text(), "mine");
    studentMember->tell("close", {{"window", student.id()}});
    QTRY_VERIFY(studentMember->ask("dialog").isObject());
    studentMember->tell("press", {{"button", "Don't save"}});
    QTRY_VERIFY(student.id().isEmpty());
    // The first text was given up, so this question is about the other one.
    studentMember->ask("newCodeFile");
    QTRY_VERIFY(studentMember->ask("dialog").isObject());
    studentMember->tell("press", {{"button", "Delete it"}});
    QTRY_VERIFY(student.read("checkBox_syncScroll", "enabled").toBool());
    // Both are gone, so the file begins empty.
    QCOMPARE(student.text(), "");

    // With two texts he reads it of both as he leaves.
    QVERIFY(student.type("first"));
    QTRY_COMPARE(teacher.text(), "first");
    studentMember->ask("newCodeFile");
    // The newest window stands last in the list. "student" goes on meaning the first.
    const QJsonValue second = studentMember->ask("windows").toArray().last()["id"];
    QTRY_VERIFY(studentMember->ask("typeInPage", {{"window", second}, {"text", "second"}}).toBool());
    QTRY_VERIFY(isKept("\"first\"") && isKept("\"second\""));
    studentMember->ask("leave");
    // One tip for each of the two files, as neither is saved.
    QTRY_COMPARE(studentMember->ask("widgets").toArray().toVariantList().count("BalloonTipInRoom"), 2);

    // What she writes there while he is away is her own file, with a suffix.
    const QString left = teacher.window()["name"].toString() + ".txt";
    QTRY_COMPARE(teacherMember.state("members").toArray().size(), 1);
    // CodeMirror marks typed letters with "+input", so the page takes this as the teacher's own
    // writing.
    teacher.editor("editor.replaceRange('her ', {line: 0, ch: 0}, undefined, '+input') || 1");
    QTRY_VERIFY(isKept("her "));
    teacherMember.kill();
    const TestMember back(0, m_cloud);
    // For her it isn't a new file to be asked about. Her next program puts it on her cloud disk
    // under the window's name.
    QTRY_VERIFY(content(left).contains("her "));
}

// Its maker comes back to the class, which doesn't know that he has saved it.
void TestCodeFiles::newFileStaysSaved()
{
    TestMember teacherMember(0, m_cloud);
    auto member = std::make_unique<TestMember>(1, m_cloud, QStringList{"--assistant"});
    Code teacher(teacherMember);
    member->ask("newCodeFile");
    QTRY_COMPARE(Code(*member).read("checkBox_syncScroll", "enabled").toBool(), true);
    QVERIFY(Code(*member).type("saved"));
    QTRY_COMPARE(teacher.text(), "saved");
    const QString name = Code(*member).window()["name"].toString() + ".txt";
    Code(*member).save();
    // A new file has no place yet, so saving asks for one.
    QTRY_VERIFY(member->ask("dialog").isObject());
    member->tell("press", {{"button", "Save"}});
    QTRY_COMPARE(content(name), "saved");
    // The class has the whole text now, but nothing in it says where it was saved.
    QVERIFY(Code(*member).tellsWholeText(teacher));

    member->kill();
    member = std::make_unique<TestMember>(1, m_cloud, QStringList{"--assistant"});
    Code assistant(*member);
    QTRY_COMPARE(assistant.text(), "saved");
    // Behind the five letters of "saved".
    assistant.goTo(0, 5);
    QVERIFY(assistant.type(" again"));
    QTRY_COMPARE(teacher.text(), "saved again");
    assistant.save();
    QTRY_VERIFY(member->ask("dialog").isObject());
    member->tell("press", {{"button", "Save"}});
    // His computer remembers which file came from this window, so the same name replaces it and
    // doesn't become "(1)".
    QTRY_COMPARE(content(name), "saved again"); // there, and not as another file
    teacher.ask("close");
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    teacherMember.tell("press", {{"button", "Don't save"}});
    QTRY_VERIFY(assistant.id().isEmpty());
    QTest::qWait(1000); // its page tells the text
    member->ask("newCodeFile");
    // Comes without a question about an old text: the last state was saved, although the teacher
    // closed without saving.
    QTRY_VERIFY(assistant.read("checkBox_syncScroll", "enabled").toBool());
    QCOMPARE(assistant.text(), "");
}

// That was taken, so it has got another one. She types the same again.
void TestCodeFiles::newFileStaysOneByItsChosenName()
{
    write("loop.txt", "another");
    TestMember member(0, m_cloud);
    Code code(member);
    member.ask("newCodeFile");
    QTRY_VERIFY(code.read("checkBox_syncScroll", "enabled").toBool());
    for (const QString text : {"one", "one two"}) {
        // Types only what is missing: for the second text " two", after the three letters that are
        // there.
        QVERIFY(code.type(text.mid(code.text().size())));
        QTRY_COMPARE(code.text(), text);
        code.save();
        QTRY_VERIFY(member.ask("dialog").isObject());
        // The name that is taken by another file, entered both times.
        member.ask("type", {{"widget", "fileName"}, {"text", "loop"}});
        member.tell("press", {{"button", "Save"}});
        // The first save makes this file, the second replaces it. A "loop(2)" would leave this one
        // at "one".
        QTRY_COMPARE(content("loop(1).txt"), text);
    }
    QCOMPARE(content("loop.txt"), "another");
}

// Who has made it closes it without saving, while she writes on in hers.
void TestCodeFiles::keepsWhatWasSavedOfAnothersNewFile()
{
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    assistantMember.ask("newCodeFile");
    QTRY_VERIFY(!teacher.id().isEmpty());
    QTRY_VERIFY(teacher.read("checkBox_syncScroll", "enabled").toBool());
    const QString name = teacher.window()["name"].toString();
    QVERIFY(teacher.type("saved"));
    // The teacher saves what the assistant has made, to her own disk. For the assistant the file
    // stays unsaved.
    teacher.save();
    QTRY_VERIFY(teacherMember.ask("dialog").isObject());
    teacherMember.tell("press", {{"button", "Save"}});
    QTRY_COMPARE(content(name + ".txt"), "saved");
    // Not in her file, and lost for her if the window goes now.
    QVERIFY(teacher.type(" and more"));
    QTRY_COMPARE(assistant.text(), "saved and more");

    teacherMember.ask("tips");
    assistant.ask("close");
    QTRY_VERIFY(assistantMember.ask("dialog").isObject());
    assistantMember.tell("press", {{"button", "Don't save"}});
    // The assistant has decided for his own text only. Hers is taken care of without a question.
    QTRY_VERIFY(teacherMember.ask("tips").toArray().contains(
        "“" + name + ".txt” was closed before you had saved all of it. The text goes to your cloud disk."));
    QTRY_COMPARE(content(name + "(1).txt"), "saved and more");
}

void TestCodeFiles::newFileAsksForItsPlaceOnce()
{
    QTemporaryDir stick;
    auto member = std::make_unique<TestMember>(0, m_cloud);
    Code code(*member);
    member->ask("saveFilesIn", {{"folder", stick.path()}});
    member->ask("newCodeFile");
    QTRY_VERIFY(code.read("checkBox_syncScroll", "enabled").toBool());
    // Decides the ending of the file name, ".py" below.
    code.script("textEditor.setLanguage('Python')");
    QVERIFY(code.type("one"));
    QTRY_COMPARE(code.text(), "one");
    QTRY_COMPARE(code.read("comboBox_language", "currentText").toString(), "Python");
    const QString path = stick.filePath(code.window()["name"].toString() + ".py");
    // Empty while the file can't be read, so it can be waited for.
    const auto saved = [&path] {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? QString(file.readAll()) : QString();
    };

    code.save();
    QTRY_VERIFY(member->ask("dialog").isObject());
    member->tell("press", {{"button", "Save"}});
    QTRY_COMPARE(content(QFileInfo(path).fileName()), "one"); // on the cloud disk
    // After a save to the cloud disk the place is asked for again, and this time the folder is
    // chosen.
    code.save();
    QTRY_VERIFY(member->ask("dialog").isObject());
    member->ask("click", {{"widget", "toFolder"}});
    member->takePicture("code dialog");
    member->tell("press", {{"button", "Save"}});
    QTRY_COMPARE(saved(), "one");

    QVERIFY(code.type(" two"));
    QTRY_COMPARE(code.text(), "one two");
    code.save();
    // No dialog any more: the folder and the name hold for this file from now on.
    QTRY_COMPARE(saved(), "one two");
    QCOMPARE(code.text(), "one two"); // by then he knows so himself

    // Nor when his program starts anew. What another one has written there meanwhile isn't replaced unasked.
    member->kill();
    member = std::make_unique<TestMember>(0, m_cloud);
    Code again(*member);
    QTRY_COMPARE(again.text(), "one two");
    // Behind the seven letters of "one two".
    again.goTo(0, 7);
    QVERIFY(again.type("!"));
    QTRY_COMPARE(again.text(), "one two!");
    again.save();
    // The new program knows the place from its predecessor, without a dialog.
    QTRY_COMPARE(saved(), "one two!");
    // Written by somebody else, so the file no longer holds what was last saved there.
    QVERIFY(WholeFile::write(path, "theirs"));
    QVERIFY(again.type("?"));
    QTRY_COMPARE(again.text(), "one two!?");
    again.save();
    QTRY_VERIFY(member->ask("dialog").isObject());
    member->tell("press", {{"button", "No"}});
    // "No" to replacing leads on to the choice of another place, which is cancelled.
    QTRY_VERIFY(member->ask("dialog")["buttons"].toArray().contains("Save")); // elsewhere
    member->tell("press", {{"button", "Cancel"}});
    QTRY_VERIFY(member->ask("dialog").isNull());
    QCOMPARE(saved(), "theirs");

    // The folder is gone as if the stick had been pulled out.
    QVERIFY(stick.remove());
    QVERIFY(again.type(" three"));
    QTRY_COMPARE(again.text(), "one two!? three");
    again.save();
    QTRY_VERIFY(member->ask("dialog").isObject());
    member->tell("press", {{"button", "OK"}});
    QTRY_VERIFY(member->ask("dialog").isNull());
    // The first attempt reported the failure. The next one asks for a place instead of failing in
    // the same way.
    again.save();
    QTRY_VERIFY(member->ask("dialog")["buttons"].toArray().contains("Save"));
    member->ask("click", {{"widget", "toFolder"}});
    member->tell("click", {{"widget", "chooseFolder"}});
    // The box in front now is the one for choosing a folder, opened from the first.
    QTRY_VERIFY(!member->ask("dialog")["buttons"].toArray().contains("Save"));
    member->ask("leave"); // the class ends behind it
    // Both boxes have to go with the class, though nobody has answered them.
    QTRY_VERIFY(member->ask("dialog").isNull());
}

// The class goes on while a slow one takes the file. Who closes it meanwhile loses nothing.
void TestCodeFiles::waitsForNoStick()
{
    const QTemporaryDir stick;
    TestMember member(0, m_cloud);
    Code code(member);
    member.ask("saveFilesIn", {{"folder", stick.path()}});
    member.ask("newCodeFile");
    QTRY_VERIFY(code.read("checkBox_syncScroll", "enabled").toBool());
    QVERIFY(code.type("one"));
    QTRY_COMPARE(code.text(), "one");
    const QString path = stick.filePath(code.window()["name"].toString() + ".txt");

    // Holds back writing until it is switched off below.
    member.ask("slowDisk", {{"on", true}});
    code.save();
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.ask("click", {{"widget", "toFolder"}});
    member.tell("press", {{"button", "Save"}});
    // The dialog closes before the file is written, so the user isn't held up by the disk.
    QTRY_VERIFY(member.ask("dialog").isNull());
    code.ask("close");
    QTest::qWait(500); // its page tells the text
    // A save is running already, so closing asks nothing.
    QVERIFY(member.ask("dialog").isNull());
    QVERIFY(!QFile::exists(path));
    // The window waits for the end of the save. Until then it is the only place that has the text.
    QCOMPARE(code.text(), "one");
    member.ask("slowDisk", {{"on", false}});
    QTRY_VERIFY(code.id().isEmpty());
    // The window goes only when the file is there, so it can be read at once.
    QCOMPARE(WholeFile::read(path), QByteArray("one"));
}

void TestCodeFiles::onlyReadsOtherAlphabets()
{
    // Two characters in GBK. These bytes aren't valid UTF-8, so the file has to be read by another
    // encoding and couldn't be written back as it was.
    write("gbk.txt", "\xd6\xd0\xce\xc4");
    auto member = std::make_unique<TestMember>(0, m_cloud);
    TestMember studentMember(1, m_cloud);
    Code student(studentMember);
    Code(*member).open(m_folder, "gbk.txt");
    QTRY_COMPARE(student.text(), QString::fromUtf8("中文"));
    QVERIFY(!Code(*member).read("btn_save", "visible").toBool());

    // Nor when the file comes back to its owner from the class.
    member->kill();
    // The new program gets the text from the class, where it is plain Unicode. That it may only be
    // read has to come along.
    member = std::make_unique<TestMember>(0, m_cloud);
    Code code(*member);
    QTRY_COMPARE(code.text(), QString::fromUtf8("中文"));
    QVERIFY(!code.read("btn_save", "visible").toBool());
    code.goTo(0, 0);
    QVERIFY(code.type("x"));
    // That nothing changes can't be waited for, so the keys get some time to do harm.
    QTest::qWait(300);
    QCOMPARE(code.text(), QString::fromUtf8("中文"));
}

void TestCodeFiles::onlyReadsWhatNobodyCanSave_data()
{
    QTest::addColumn<int>("source");
    QTest::addColumn<bool>("isWritable");
    // Both rows mark the file as not to be changed. They differ in the source and in whether the
    // class may write in it all the same.
    QTest::newRow("resource that was shared") << 2 << true;
    QTest::newRow("teachers' resource service") << 5 << false;
}

// Of files that a list marks as not for changing elsewhere.
void TestCodeFiles::onlyReadsWhatNobodyCanSave()
{
    QFETCH(int, source);
    QFETCH(bool, isWritable);
    write("marked.txt", "line");
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    for (const QJsonValue &listed : m_folder.listing(teacherMember.userId())) {
        // Changes a copy of the list's entry, as the folder itself doesn't make such files.
        QJsonObject file = listed.toObject();
        file.insert("fileSource", source);
        file.insert("allowOperate", 0);
        if (file["fileName"] == "marked.txt")
            teacherMember.ask("open", {{"entry", file}});
    }
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    QCOMPARE(teacher.read("btn_save", "visible").toBool(), isWritable);
    assistant.goTo(0, 0);
    QVERIFY(assistant.type("x"));
    // In the second row the text is right from the start, so without this pause the comparison
    // would prove nothing.
    QTest::qWait(300);
    QTRY_COMPARE(assistant.text(), isWritable ? "xline" : "line");
}

void TestCodeFiles::authorityDecides()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    teacherMember.ask("electronic");
    Code teacher(teacherMember), student(studentMember);
    write("page.html", "<p>Page</p>");
    teacher.open(m_folder, "page.html");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    QCOMPARE(teacher.read("checkBox_syncScroll", "visible").toBool(), true);
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.read("", "enabled").toBool());
    // He may write but not preview, which goes with the file's owner.
    QVERIFY(!student.read("previewButton", "visible").toBool());
    const int width = student.read("SharingWidgetTitleBar", "width").toInt();
    // Near the right end of the title bar, where a button to close would be: in a bar 500 wide, at
    // 482, 12.
    student.ask("click", {{"widget", "SharingWidgetTitleBar"}, {"at", QJsonArray{width - 18, 12}}});
    QTest::qWait(300);
    studentMember.takePicture("code not closed");
    // With one window in two states of rights, no button may be empty and no text cut off.
    QTRY_COMPARE(teacherMember.ask("audit"), QJsonValue(QJsonArray()));
    QTRY_COMPARE(studentMember.ask("audit"), QJsonValue(QJsonArray()));
    QVERIFY(student.isReady());

    // What he writes as he loses it comes too late for the others.
    student.script("textEditor.setAuthority(false)");
    student.editor("editor.replaceRange('late', {line: 0, ch: 0})");
    QVERIFY(student.text().startsWith("late"));
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", false}});
    // When the right is really withdrawn his window returns to the text of the class, without
    // "late".
    QTRY_COMPARE(student.text(), teacher.text());

    // Once its opener has left, whoever has the authority closes it.
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    teacherMember.ask("leave");
    // He has to know that the opener is gone before he closes, or the window wouldn't be his to
    // close.
    QTRY_COMPARE(studentMember.state("members").toArray().size(), 1);
    student.goTo(0, 0);
    QVERIFY(student.type("more "));
    QTRY_VERIFY(student.text().contains("more "));
    student.ask("close");
    QTRY_VERIFY(student.id().isEmpty());
    // The file belongs to somebody who isn't there. His words go to a file beside it.
    QTRY_VERIFY(content("page(1).html").contains("more ")); // nobody could save it
}

// The others hear of it when his authority has gone, and his page tells the whole text only later.
void TestCodeFiles::keepsWhatWasWrittenInTime()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    write("late.txt", "text");
    teacher.open(m_folder, "late.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}});
    QTRY_VERIFY(student.read("", "enabled").toBool());

    // With the relay stopped, his words are on their way as his right ends.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    student.editor("editor.replaceRange('in time ', {line: 0, ch: 0}, undefined, '+input')");
    // Gives his page time to pass the change on to his program while he still may write.
    QTest::qWait(150);
    teacherMember.ask("authorize", {{"user", double(studentMember.userId())}, {"on", false}});
    QTest::qWait(500);
    // On coming back he learns that he has lost the right, so the words must not be dropped for
    // that reason.
    studentMember.tell("cut");
    QTRY_VERIFY(!studentMember.state("authority").toBool());
    ::kill(relay, SIGCONT);
    // Counted as written in time: the right was still his when the words left.
    QTRY_COMPARE(teacher.text(), "in time text");
    QTRY_VERIFY(!student.read("", "enabled").toBool());
    QTRY_COMPARE(student.text(), "in time text");
}

// Nobody else has the text yet. Its opener writes on where he was.
void TestCodeFiles::comesBackWhileItOpens()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    write("early.txt", "text");
    teacher.open(m_folder, "early.txt");
    // Only the window is waited for and not its text, so the cut falls while the file is opening.
    QTRY_VERIFY(!student.id().isEmpty());
    teacherMember.ask("cut");
    QTRY_COMPARE(student.text(), "text");
    QTRY_COMPARE(teacher.text(), "text");
    // The window was made anew, and its page has to have the keyboard again without a click.
    QTRY_VERIFY(teacherMember.ask("activate").toBool() && teacher.read("page", "focus").toBool());
    QVERIFY(teacher.type("new "));
    QTRY_COMPARE(student.text(), "new text");

    // Its page grows with the classroom as before.
    const double scale = teacher.script("devicePixelRatio").toDouble();
    teacherMember.ask("resize", {{"width", 800}, {"height", 600}});
    // The ratio of the page follows the size of the classroom. A page that lost touch with its
    // window would keep the old one.
    QTRY_VERIFY(teacher.script("devicePixelRatio").toDouble() < scale);
}

// Its opener is still loading it, for seconds on a slow line. The file would become empty.
void TestCodeFiles::savesNoTextThatHasNotCome()
{
    QByteArray text;
    // Ten thousand squares, enough that a slow line needs a while for them.
    for (int i = 0; i < 10000; ++i)
        text += QByteArray::number(i * i) + '\n';
    write("slow table.txt", text);
    const CoursewareFolder folder = lendFolder();
    const SlowLines lines("0,0:10");
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    letWrite(teacherMember, studentMember);
    student.open(folder, "slow table.txt");
    QTRY_VERIFY(!teacher.id().isEmpty());
    // The page runs already and could answer a save, but it has no text yet.
    QTRY_VERIFY(teacher.script("Boolean(window.textEditor)").toBool());
    teacher.save();
    QTest::qWait(500);
    // Makes sure that the text had really not come, as otherwise the test would show nothing.
    QCOMPARE(teacher.text(), QString());
    teacher.ask("close");
    // An empty window that was never filled has no change to ask about.
    QTRY_VERIFY(teacher.id().isEmpty()); // without a question
    QCOMPARE(content("slow table.txt"), text);
}

// All see what the lesson has kept, also when the file has another text by now.
void TestCodeFiles::lessonComesBack()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Code teacher(teacherMember), student(studentMember);
    write("lesson.txt", "monday 2");
    teacher.open(m_folder, "lesson.txt");
    QTRY_VERIFY(teacher.isReady() && student.isReady());
    // Done before the lesson is packed, so that being minimised is part of what it keeps.
    teacher.ask("minimise");
    const QJsonValue package = teacherMember.ask("package");
    teacher.ask("close");
    QTRY_VERIFY(student.id().isEmpty() && teacher.id().isEmpty());

    write("lesson.txt", "tuesday 2");
    // Gives the program the packed lesson again, with "monday 2" in it.
    teacherMember.ask("keepPackage", {{"items", package}});
    teacher.open(m_folder, "lesson.txt");
    // The lesson's text goes before that of the file, for the one who opens it and for the others.
    QTRY_COMPARE(student.text(), "monday 2");
    QTRY_COMPARE(teacher.text(), "monday 2");
    for (Code *code : {&teacher, &student})
        QTRY_VERIFY(code->window()["minimized"].toBool());
}

void TestCodeFiles::closesWhatCannotBeFetched()
{
    TestMember member(0, m_cloud);
    Code code(member);
    write("gone.txt", "text");
    code.open(m_folder, "gone.txt");
    QTRY_VERIFY(code.isReady());
    // Taken while the file is open and readable, for the second round below.
    const QJsonValue package = member.ask("package");
    code.ask("close");
    QTRY_VERIFY(code.id().isEmpty());

    for (const bool isOfLesson : {false, true}) { // which has kept a text of it
        if (isOfLesson)
            member.ask("keepPackage", {{"items", package}});
        // Set anew in each round, so that fetching the file fails in both.
        m_cloud.setAnswers("courseware/gone.txt", {CloudAnswer::notFound()});
        code.open(m_folder, "gone.txt");
        QTRY_VERIFY(member.ask("dialog").isObject());
        member.tell("press", {{"button", "OK"}});
        // Even with a text from the lesson the window doesn't stay when the file can't be had.
        QTRY_VERIFY(code.id().isEmpty());
    }

    // Nor does it stay with who may close nothing any more.
    TestMember studentMember(1, m_cloud);
    Code student(studentMember);
    const auto authorize = [&](bool on) {
        member.ask("authorize", {{"user", double(studentMember.userId())}, {"on", on}});
        return waitUntil([&] { return studentMember.state("authority").toBool() == on; });
    };
    QVERIFY(authorize(true));
    student.open(m_folder, "gone.txt");
    QTRY_VERIFY(studentMember.ask("dialog").isObject());
    // The right ends while the message still stands, so by the time he presses "OK" he could no
    // longer close a window of the class.
    QVERIFY(authorize(false));
    studentMember.tell("press", {{"button", "OK"}});
    QTRY_VERIFY(student.id().isEmpty());
}

// The cloud puts each version elsewhere. The others' windows still name the former one.
void TestCodeFiles::previewsWhatIsSaved()
{
    write("plan.html", "<p>former</p>");
    write("version 2.html", "<p>saved</p>");
    TestMember teacherMember(0, m_cloud), assistantMember(1, m_cloud, {"--assistant"});
    Code teacher(teacherMember), assistant(assistantMember);
    teacher.open(m_folder, "plan.html");
    QTRY_VERIFY(teacher.isReady() && assistant.isReady());
    // What the cloud tells of the converted file: the saved version lies under another name, here
    // "version 2.html" with its blank encoded.
    const QJsonObject version{
        {"path", "/courseware/"}, {"file", R"({"output": {"SIZELIMITED": {"path": "version%202.html"}}})"}};
    m_cloud.setAnswers(CloudApi::ConvertedFileDetail, {CloudAnswer::success(version)});
    // Opening has asked for this, too, so only requests beyond this number belong to the save.
    const int before = m_cloud.requests(CloudApi::ConvertedFileDetail).size();
    QVERIFY(teacher.type("new "));
    QTRY_VERIFY(teacher.text().startsWith("new "));
    teacher.save();
    QTRY_VERIFY(m_cloud.requests(CloudApi::ConvertedFileDetail).size() > before);
    QTRY_VERIFY(teacher.read("previewButton", "enabled").toBool());

    const QJsonValue status = teacher.ask("windowStatus");
    // The assistant's program sends its own idea of the window, which still names the former
    // version.
    assistant.script("textEditor.sendState(); 1");
    // Waits until that has arrived in her program. Only then could it lead the preview to the
    // wrong file.
    QTRY_VERIFY(teacher.ask("windowStatus") != status);
    teacher.click("previewButton");
    QTRY_COMPARE(shownIn(teacherMember), "saved");
}

QTEST_MAIN(TestCodeFiles)

#include "tst_codefiles.moc"
