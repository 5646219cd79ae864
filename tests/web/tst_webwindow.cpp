/*
 * Tests the shared browser window end to end, with members in one room and a local cloud server
 * that can be told to fail, delay or refuse. Much of it is about unsaved games: whether a move
 * survives closing, a broken line, a killed program or a failed save. The rest covers who holds
 * the page and who watches it, damaged window statuses, hostile pages, sound, pen and touch. The
 * server and the courseware folder are shared by the tests, so most count requests from a number
 * taken beforehand or use a server of their own.
 */
#include "page.h"

#include <support/relay.h>
#include <support/samplegame.h>
#include <support/soundroom.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>

#include <QFile>
#include <QJsonDocument>
#include <QTemporaryDir>
#include <QTest>

#include <csignal>
#include <functional>

namespace {

const char Browser[] = "browser";
const char LocalBrowser[] = "browser_local";
const char Rocks[] = "Rocks of a volcano";
const char Game[] = "Light the squares";

// Wraps markup as a web answer for addresses that the courseware folder doesn't have; the tests
// register it with setAnswers.
CloudAnswer htmlPage(const QByteArray &body)
{
    CloudAnswer answer;
    answer.contentType = "text/html";
    answer.body = body;
    return answer;
}

} // namespace

// The window with one shared page: what must not get lost in it, and what others must not do to it.
class TestWebWindow : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void savesANewGame();
    void aGameComesBackAsItWas();
    void keepsAGameThatEndsUnasked();
    void keepsTheGameOfEachWindow();
    void savesAClassesGameForTheClass();
    void losesNothingWhenASaveFails();
    void openerComesBackToHisPage();
    void whoWritesAnAddressGoesOn();
    void othersGoOnForHisOpener();
    void openerWatchesWhoGoesOn();
    void othersCloseItWhileItsUserChooses();
    void dropsDamagedStatuses();
    void classHearsThePage();
    void outlivesNastyPages_data();
    void outlivesNastyPages();
    void cloudDiskPagesOpenFiles();
    void aSettingNamesWhoGetsTheRoster();
    void twoFingersScrollThePage();
    void marksStayOnWhatTheyMark();
    void penIsForOtherWindows();
    void localPagesStayWithTheirMember();

private:
    QString address(const char *path) const { return m_cloud.address() + QLatin1String(path); }
    void openNewGame(TestMember &member, Page &page);

    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestWebWindow::initTestCase()
{
    m_cloud.setHandler(m_folder);
}

// The save button is enabled exactly while there is something to save, so it stands for the
// unsaved state throughout.
static bool isUnsaved(Page &page)
{
    return page.ask("read", {{"widget", "saveBtn"}, {"property", "enabled"}}).toBool();
}

// Makes one move and returns when the program has noticed it. A failing QTRY_VERIFY leaves only
// this helper and not the test that called it.
static void play(Page &page)
{
    page.ask("clickInPage", {{"element", "#board button"}});
    QTRY_VERIFY(isUnsaved(page));
}

// As the material library hands it out: it is in nobody's cloud disk yet.
void TestWebWindow::openNewGame(TestMember &member, Page &page)
{
    // The name, picture and address are given by hand, as no file stands behind the game. Saving
    // must therefore ask for a place first.
    member.ask(
        "openMaterial", {{"name", "Squares.egame"}, {"image", "squares.png"}, {"url", "web/game.html"}});
    QTRY_VERIFY(page.isLoaded(Game));
    play(page);
}

void TestWebWindow::savesANewGame()
{
    const QTemporaryDir folder;
    TestMember member(0, m_cloud);
    Page page(member, Browser);
    // Sends the folder choice of the save dialog to a directory that is removed at the end of the
    // test.
    member.ask("setting", {{"key", "SaveAsFolder"}, {"value", folder.path()}});

    // A move counts before the last picture is there.
    CloudAnswer late = CloudAnswer::notFound();
    // The picture is held back for five seconds, so the page is still loading when the click
    // comes. The click changes the address, which is how a move shows, and it must count already.
    late.delayMs = 5000;
    m_cloud.setAnswers("late.png", {late});
    m_cloud.setAnswers("slow.html",
        {htmlPage("<h1>Slow</h1><img src='late.png'><script>onmousedown = () => { location.hash = 'moved'; }"
                  "</script>")});
    member.ask("openMaterial", {{"name", "Slow.egame"}, {"url", "slow.html"}});
    QTRY_VERIFY(page.isLoaded("Slow"));
    QVERIFY(!isUnsaved(page));
    member.ask("click", {{"window", Browser}});
    QTRY_VERIFY(isUnsaved(page));

    openNewGame(member, page);

    // Into a folder.
    member.tell("click", {{"window", Browser}, {"widget", "saveBtn"}});
    // The first save has no file to go to, so it opens a dialog.
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.ask("click", {{"widget", "toFolder"}});
    member.takePicture("save dialog");
    // While the disk is held up the dialog must close all the same, and the file must not be there
    // yet. Writing goes on behind the user's back.
    member.ask("slowDisk", {{"on", true}});
    member.tell("press", {{"button", "Save"}});
    QTRY_VERIFY(member.ask("dialog").isNull());
    QFile file(folder.filePath("Squares.egame"));
    QVERIFY(!file.exists());
    member.ask("slowDisk", {{"on", false}});
    // Opening is tried again until the file has appeared.
    QTRY_VERIFY(file.open(QIODevice::ReadOnly));
    QVERIFY(!isUnsaved(page));
    const QJsonObject game = QJsonDocument::fromJson(file.readAll()).object();
    // QJsonObject gives its keys in sorted order, so the list can be compared as it stands.
    QCOMPARE(game.keys(), QStringList({"fileImage", "fileName", "fileUrl"}));
    // The moves are part of the address, so storing the page's current address stores the state of
    // the game.
    QCOMPARE(game.value("fileUrl"), page.script("location.href"));

    // Into the cloud disk: asked once, from then on that file is meant. All read its name.
    play(page);
    // Joins only now and must still learn the window's name, which changes for him when the file
    // gets another one.
    TestMember student(1, m_cloud);
    QTRY_COMPARE(student.window(Browser)["name"], QJsonValue("Squares.egame"));
    member.tell("click", {{"window", Browser}, {"widget", "saveBtn"}});
    QTRY_VERIFY(member.ask("dialog").isObject());
    // Puts the cursor before the suggested name, so that typing makes My Squares.egame and doesn't
    // replace it.
    member.ask("type", {{"widget", "fileName"}, {"key", "Home"}});
    member.ask("type", {{"widget", "fileName"}, {"text", "My "}});
    member.tell("press", {{"button", "Save"}});
    QTRY_VERIFY(!isUnsaved(page));
    QTRY_COMPARE(student.window(Browser)["name"], QJsonValue("My Squares.egame"));
    member.takePicture("saved game");
    // These counts are absolute. That works because this is the first test to save on the shared
    // server; one put before it that saves there would upset them.
    QTRY_COMPARE(m_cloud.requests(CloudApi::UploadFile).size(), 1);
    play(page);
    // No dialog is expected now, so ask is enough. The save has to edit the known file instead of
    // uploading another.
    member.ask("click", {{"window", Browser}, {"widget", "saveBtn"}});
    QTRY_COMPARE(m_cloud.requests(CloudApi::EditFile).size(), 1);
    QTRY_VERIFY(!isUnsaved(page));

    // Also when the cloud had no room for it.
    m_cloud.setAnswers(CloudApi::EditFile, {CloudAnswer::notKept(), CloudAnswer::success(QJsonObject())});
    play(page);
    // One edit has been made before. The second is answered as not kept, so the game stays
    // unsaved, and the third succeeds.
    for (int tries = 2; tries <= 3; ++tries) {
        QTRY_VERIFY(isUnsaved(page));
        member.tell("click", {{"window", Browser}, {"widget", "saveBtn"}});
        QTRY_COMPARE(m_cloud.requests(CloudApi::EditFile).size(), tries);
    }
    QTRY_VERIFY(!isUnsaved(page));

    // Others have saved theirs meanwhile.
    constexpr int Outdated = 412;
    m_cloud.setAnswers(CloudApi::EditFile, {CloudAnswer::failure(Outdated)});
    play(page);
    member.ask("click", {{"window", Browser}, {"widget", "saveBtn"}});
    // When the edit is turned down because the file has changed, the game goes up as a new file,
    // and the number of uploads rises from 1 to 2.
    QTRY_COMPARE(m_cloud.requests(CloudApi::UploadFile).size(), 2);
}

void TestWebWindow::aGameComesBackAsItWas()
{
    // Held by pointer, so that the program can be killed and replaced by a new one for the same
    // user in mid-test. The Page in the inner block refers to the old one and has to go first.
    auto member = std::make_unique<TestMember>(0, m_cloud);
    {
        Page page(*member, Browser);
        openNewGame(*member, page);
        member->tell("click", {{"window", Browser}, {"widget", "saveBtn"}});
        QTRY_VERIFY(member->ask("dialog").isObject());
        member->tell("press", {{"button", "Save"}});
        QTRY_VERIFY(!isUnsaved(page));
        play(page);
        // A variable that lives only in the loaded page. If it is still there after the cut, the
        // page wasn't loaded anew.
        page.script("isSame = true");

        member->ask("cut");
        QVERIFY(page.script("isSame").toBool());
        QVERIFY(isUnsaved(page));

        // Into the file that it has.
        const int before = m_cloud.requests(CloudApi::EditFile).size();
        member->ask("click", {{"window", Browser}, {"widget", "saveBtn"}});
        QTRY_COMPARE(m_cloud.requests(CloudApi::EditFile).size(), before + 1);
        QTRY_VERIFY(!isUnsaved(page));
        // One more move that isn't saved, for the next program to find.
        play(page);
    }

    // A new program knows that file, too.
    member->kill();
    member = std::make_unique<TestMember>(0, m_cloud);
    Page page(*member, Browser);
    // Nothing is opened here: the window comes back from the room, with its unsaved move.
    QTRY_VERIFY(page.isLoaded(Game));
    QTRY_VERIFY(isUnsaved(page));
    const int before = m_cloud.requests(CloudApi::EditFile).size();
    member->ask("click", {{"window", Browser}, {"widget", "saveBtn"}});
    QTRY_COMPARE(m_cloud.requests(CloudApi::EditFile).size(), before + 1);
    // The new program was never told of the picture. Its name can be in the saved file only if it
    // came back together with the game.
    QVERIFY(m_cloud.requests(CloudApi::EditFile).last().body.contains("squares.png"));
    QTRY_VERIFY(!isUnsaved(page));
}

void TestWebWindow::keepsAGameThatEndsUnasked()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    letWrite(teacher, student);
    Page page(student, Browser);
    openNewGame(student, page);
    // The address with the moves in it. Each reopening below is compared with it to see whether
    // the kept game or a fresh one has come.
    const QString moves = page.script("location.href").toString();
    // Gives back whether the game came, for the caller to verify. A failed check inside the lambda
    // would leave only the lambda.
    const auto open = [&] {
        student.ask("openMaterial", {{"name", "Squares.egame"}, {"url", "web/game.html"}});
        return waitUntil([&] { return page.isLoaded(Game); });
    };

    // Fetches earlier tips, because the comparison below wants exactly one in the list.
    student.ask("tips");
    // The teacher can close the window only after it has reached him.
    QTRY_VERIFY(!teacher.window(Browser).isEmpty());
    teacher.ask("close", {{"window", Browser}});
    QTRY_VERIFY(!page.isOpen());
    QTRY_COMPARE(student.ask("tips"),
        QJsonValue(
            QJsonArray{"What was done in “Squares.egame” isn't saved yet. This computer keeps it until you "
                       "open it again."}));
    QVERIFY(open());
    QCOMPARE(page.script("location.href").toString(), moves);
    QVERIFY(!student.ask("widgets").toArray().contains("BalloonTipInRoom")); // it said so
    QTRY_VERIFY(isUnsaved(page));

    student.ask("leave");
    student.ask("join"); // and has it from the class
    QTRY_VERIFY(page.isLoaded(Game));
    teacher.ask("close", {{"window", Browser}});
    QTRY_VERIFY(!page.isOpen());
    // After joining anew his authority takes a moment to return, and without it he couldn't open
    // the game for the class.
    QTRY_VERIFY(student.state("authority").toBool());
    QVERIFY(open());
    QCOMPARE(page.script("location.href").toString(), moves);

    student.ask("openPage", {{"url", address("/web/rocks.html")}}); // in its place
    QTRY_VERIFY(page.isLoaded(Rocks));
    // Another page took the window without any question, so the game has to be kept here as well.
    QVERIFY(open());
    QCOMPARE(page.script("location.href").toString(), moves);

    student.tell("closePage", {{"window", Browser}});
    QTRY_VERIFY(student.ask("dialog").isObject());
    student.tell("press", {{"button", "No"}});
    QTRY_VERIFY(!page.isOpen());
    QVERIFY(open());
    // Whoever answers No has given the game up, so this time a fresh one opens.
    QVERIFY(page.script("location.href").toString() != moves);

    // The teacher takes over while he is asked: nothing opens that the class couldn't see.
    play(page);
    // Asks about the unsaved game before it opens the second browser, and the question stays open
    // during what follows.
    student.tell("openPage", {{"url", address("/web/rocks.html")}, {"practice", true}});
    QTRY_VERIFY(student.ask("dialog").isObject());
    teacher.ask("authorize", {{"user", double(student.userId())}, {"on", false}});
    QTRY_VERIFY(!student.state("authority").toBool());
    teacher.ask("close", {{"window", Browser}});
    // The window goes although its question is unanswered, and the question goes with it.
    QTRY_VERIFY(!page.isOpen() && student.ask("dialog").isNull());
    QVERIFY(student.window("MultBrowser").isEmpty());
}

// What is given up in one window may still go on in the other.
void TestWebWindow::keepsTheGameOfEachWindow()
{
    CloudServer cloud; // takes all
    cloud.setHandler(m_folder);
    const QString file = "Light the squares.egame";
    // Runs a script in the window that a member has outside the class.
    const auto outside = [](TestMember &member, const QString &script) {
        return member.ask("scriptOutside", {{"script", script}});
    };
    TestMember member(0, cloud);
    QTRY_VERIFY(member.ask("openOutside", {{"file", file}}).toBool());
    // Repeated until the page is there to take the move. Afterwards the address ends in #outside,
    // by which this game is known below.
    QTRY_VERIFY(outside(member, moveOfSampleGame("outside")).toBool());

    Page page(member, Browser);
    member.ask("open", {{"file", file}});
    QTRY_VERIFY(page.isLoaded(Game));
    play(page);
    member.tell("closePage", {{"window", Browser}});
    QTRY_VERIFY(member.ask("dialog").isObject());
    // Gives up only the game in the class's window. The one outside is still unsaved when the
    // program is killed.
    member.tell("press", {{"button", "No"}});
    QTRY_VERIFY(!page.isOpen());
    member.kill();

    TestMember next(0, cloud);
    QTRY_VERIFY(next.ask("openOutside", {{"file", file}}).toBool());
    // Had the No dropped what is kept for the whole file, the move made outside would be lost
    // here.
    QTRY_COMPARE(outside(next, "location.hash").toString(), "#outside");
    next.kill(); // else it asks whether to save

    // Somebody else has saved it since: both games are there in the end.
    CloudRequest theirs;
    // Hands the edit straight to the folder, past the server and the program, which thus learns
    // nothing of the new content before it saves.
    theirs.path = CloudApi::EditFile;
    theirs.fields = {{"UID", "1000"}, {"userFileId", QString::number(CoursewareFolder::idOf(file))}};
    theirs.body = R"({"fileName": "Light the squares.egame", "fileUrl": "/web/game.html#theirs"})";
    m_folder(theirs);
    TestMember last(0, cloud);
    QTRY_VERIFY(last.ask("openOutside", {{"file", file}}).toBool());
    QTRY_COMPARE(outside(last, "location.hash").toString(), "#outside");
    last.tell("closeOutside");
    QTRY_VERIFY(last.ask("dialog").isObject());
    last.tell("press", {{"button", "Yes"}});
    // Reads a file back from the folder in the same direct way.
    const auto contentOf = [this](const QString &name) {
        CloudRequest request;
        request.path = "courseware/" + name;
        return m_folder(request).content();
    };
    // The older game goes into a second file with a name in brackets, and the other's content
    // stays untouched under the old name.
    QTRY_VERIFY(contentOf("Light the squares (Clara Weiss).egame").contains("#outside"));
    QCOMPARE(contentOf(file), theirs.body);
}

// Also at home: else the file that its teacher has prepared for all her classes would hold this one's moves.
void TestWebWindow::savesAClassesGameForTheClass()
{
    // On a server of its own the one edit below can be counted from zero.
    CloudServer cloud;
    cloud.setHandler(m_folder);
    const QString file = "Light the squares.egame";
    TestMember member(0, cloud);
    Page page(member, Browser);
    member.ask("open", {{"file", file}});
    QTRY_VERIFY(page.isLoaded(Game));
    play(page);
    const QString moves = page.script("location.hash").toString();
    // He leaves with an unsaved move, and the same file opened outside must show it.
    member.ask("leave");
    QTRY_VERIFY(member.ask("openOutside", {{"file", file}}).toBool());
    QTRY_COMPARE(member.ask("scriptOutside", {{"script", "location.hash"}}).toString(), moves);
    member.tell("closeOutside");
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.tell("press", {{"button", "Yes"}});
    QTRY_COMPARE(cloud.requests(CloudApi::EditFile).size(), 1);
    // This field marks the save as one that belongs to the class, although he is no longer in it
    // when he saves.
    QVERIFY(cloud.requests(CloudApi::EditFile).last().fields.contains("savedInClass"));
}

void TestWebWindow::losesNothingWhenASaveFails()
{
    TestMember member(0, m_cloud);
    Page page(member, Browser);
    openNewGame(member, page);

    // Who wants another browser and then keeps the game has one window.
    member.tell("openPage", {{"practice", true}});
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.tell("press", {{"button", "Yes"}});
    // Two dialogs follow each other. The Cancel button tells the second one, about where to save,
    // from the first, which may still be seen for a moment.
    QTRY_VERIFY(member.ask("dialog").toObject().value("buttons").toArray().contains("Cancel"));
    member.tell("press", {{"button", "Cancel"}});
    QTRY_VERIFY(isUnsaved(page));
    // Cancelling the save cancels the opening too, so no second browser may stand beside the game.
    QCOMPARE(member.ask("windows").toArray().size(), 1);

    // The next upload fails. Closing depends on it, so the window must stay, with the game still
    // unsaved.
    m_cloud.setAnswers(CloudApi::UploadFile, {CloudAnswer::failure(105)});
    member.tell("closePage", {{"window", Browser}});
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.tell("press", {{"button", "Yes"}});
    QTRY_VERIFY(member.ask("dialog").toObject().value("buttons").toArray().contains("Cancel"));
    const int before = m_cloud.requests(CloudApi::UploadFile).size();
    member.tell("press", {{"button", "Save"}});
    QTRY_COMPARE(m_cloud.requests(CloudApi::UploadFile).size(), before + 1);
    QTRY_VERIFY(isUnsaved(page));
    member.takePicture("failed save");

    // Closing waits for a save that runs, and its end is no better.
    CloudAnswer late = CloudAnswer::failure(105);
    // Half a second is enough for the close command to arrive while the upload runs.
    late.delayMs = 500;
    m_cloud.setAnswers(CloudApi::UploadFile, {late});
    member.tell("click", {{"window", Browser}, {"widget", "saveBtn"}});
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.ask("press", {{"button", "Save"}});
    member.ask("closePage", {{"window", Browser}});
    // The close waited for the upload, and as that failed the window is still there with its game.
    QTRY_VERIFY(isUnsaved(page));

    // The window asks again; whoever says no wants it closed.
    member.tell("closePage", {{"window", Browser}});
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.tell("press", {{"button", "No"}});
    QTRY_VERIFY(!page.isOpen());
}

void TestWebWindow::openerComesBackToHisPage()
{
    auto teacherMember = std::make_unique<TestMember>(0, m_cloud);
    teacherMember->ask("resize", {{"width", 1600}, {"height", 1000}});
    TestMember studentMember(1, m_cloud);
    Page student(studentMember, Browser);
    teacherMember->ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_VERIFY(student.isLike("#243046"));
    {
        Page teacher(*teacherMember, Browser);
        const QJsonValue scale = teacher.script("devicePixelRatio");
        // If the page were shown at scale 1, the comparison after the cut couldn't tell a kept
        // scale from one that was reset.
        QVERIFY(scale != 1);
        // Both values live in the page, so a reload would lose them. The counter also shows
        // whether the link between page and program was made twice.
        teacher.script(
            "typed = 'Granite'; heard = 0; myBrowser.nativeClientInfo.connect(() => { ++heard; }); 0");
        teacherMember->ask("cut");
        QCOMPARE(teacher.script("typed").toString(), QString("Granite"));
        QTRY_COMPARE(teacher.script("devicePixelRatio"), scale);
        teacher.script("myBrowser.getClientInfo('classroom', '')");
        // Exactly one answer to one question: the link still works after the cut and isn't
        // doubled.
        QTRY_COMPARE(teacher.script("heard").toInt(), 1);
        teacher.script("document.querySelector('header').style.background = '#3E7A55'");
        QTRY_VERIFY(student.isLike("#3E7A55"));
        teacherMember->takePicture("page of a window that came back");

        // The page leads on while the line is broken.
        const auto isAtOres = [](Page &page) {
            // The status travels as Base64 of raw bytes and has the page's address in it.
            return QByteArray::fromBase64(page.ask("windowStatus").toString().toLatin1()).contains("#ores");
        };
        // Stopping the process that carries the room's traffic breaks the line without ending
        // anything. The teacher's page changes its address meanwhile, and the student must hear of
        // it once the process runs again.
        const pid_t relay = relayOf(TestMember::room());
        ::kill(relay, SIGSTOP);
        teacherMember->tell("cut");
        teacher.script("location.hash = 'ores'; 0");
        QTRY_VERIFY(isAtOres(teacher));
        ::kill(relay, SIGCONT);
        QTRY_VERIFY(isAtOres(student));
    }
    teacherMember->kill();
    teacherMember = std::make_unique<TestMember>(0, m_cloud);

    // The new program has the page itself again and isn't a mere watcher: its scripts reach it,
    // and the student sees the change.
    Page teacher(*teacherMember, Browser);
    QTRY_VERIFY(teacher.isLoaded(Rocks));
    teacher.script("document.querySelector('header').style.background = '#B5483A'");
    QTRY_VERIFY(student.isLike("#B5483A"));

    // Somebody has put a file of the teacher's computer into the window's status.
    QByteArray status = QByteArray::fromBase64(teacher.ask("windowStatus").toString().toLatin1());
    // The address in the status ends with a zero byte. Only the bytes before that are exchanged,
    // so the rest stays well formed.
    const int begin = status.indexOf("http://");
    status.replace(begin, status.indexOf('\0', begin) - begin, "file:///etc/passwd");
    teacherMember->ask("authorize", {{"user", qint64(studentMember.userId())}});
    teacherMember->ask("leave");
    QTRY_VERIFY(studentMember.state("authority").toBool());
    // Sent while the teacher is away, so that he meets the altered status when he joins.
    student.ask("sendStatus", {{"data", QString::fromLatin1(status.toBase64())}});
    teacherMember->ask("join");
    // The window may come back, but with a web page. The file address from the room must not be
    // opened.
    QTRY_VERIFY(teacher.isOpen() && teacher.script("location.protocol") == QJsonValue("http:"));
}

// Pages lead on by themselves, and some come late.
void TestWebWindow::whoWritesAnAddressGoesOn()
{
    TestMember member(0, m_cloud);
    Page page(member, Browser);
    const QJsonObject line{{"window", Browser}, {"widget", "m_urlLineEdit"}};
    const auto read = [&member](const char *property) {
        return member.ask("read",
            {{"window", Browser}, {"widget", "m_urlLineEdit"}, {"property", QLatin1String(property)}});
    };
    // What the address line shows at present.
    const auto written = [&] { return read("text").toString(); };
    member.ask("resize", {{"width", 1024}, {"height", 580}}); // a small laptop
    member.ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_VERIFY(written() == address("/web/rocks.html") && page.isLoaded(Rocks));

    // The line has to stay usable between the buttons of a narrow window; the message gives the
    // width when it doesn't.
    QVERIFY2(read("width").toInt() >= 140, qPrintable(QString::number(read("width").toInt())));

    member.ask("activate");
    member.ask("click", line);
    QTRY_VERIFY(read("cursorPosition").toInt() > 0);
    member.ask("click", {{"window", Browser}});
    QTRY_COMPARE(read("cursorPosition").toInt(), 0); // else he sees only the end of a long one

    member.ask("click", line);
    // One change of address falls between the click and the first letter, the next after the
    // typing. Neither may overwrite what the user writes.
    page.script("location.hash = 'basalt'; 0"); // before the first letter
    QTest::qWait(300);
    member.ask("keyboard", {{"text", "seas.example"}});
    page.script("location.hash = 'ores'; 0");
    QTest::qWait(300);
    QCOMPARE(written(), QString("seas.example"));
    member.ask("click", {{"window", Browser}}); // he stays
    // A click on the page gives the typing up, and the line catches up with the address that the
    // page has reached meanwhile.
    QTRY_COMPARE(written(), address("/web/rocks.html#ores"));

    member.ask("click", {{"window", Browser}, {"widget", "markButton"}}); // writes nothing
    page.script("location.hash = 'gems'; 0");
    QTRY_COMPARE(written(), address("/web/rocks.html#gems"));

    member.ask("click", line);
    member.ask("keyboard", {{"text", "wrong"}});
    member.ask("click", {{"window", Browser}, {"widget", "toolButton"}}); // empties the line
    // Typed without another click, so emptying the line must leave the keyboard in it.
    member.ask("keyboard", {{"text", address("/web/rocks.html?2")}});
    member.ask("type", {{"window", Browser}, {"widget", "m_urlLineEdit"}, {"key", "Return"}});
    QTRY_VERIFY(page.isLoaded(Rocks) && page.script("location.search") == "?2");
    page.script("location.hash = 'ores'; 0");
    // Once Return has sent the address, the line follows the page again.
    QTRY_COMPARE(written(), address("/web/rocks.html?2#ores"));

    // Words with blanks and a single one without a dot: neither counts as an address. The user is
    // told so, while his text and the page stay.
    for (const char *words : {"what is basalt", "basalt"}) {
        member.ask("click", {{"window", Browser}});
        member.ask("click", line);
        member.ask("keyboard", {{"text", words}});
        member.ask("tips");
        member.ask("type", {{"window", Browser}, {"widget", "m_urlLineEdit"}, {"key", "Return"}});
        QVERIFY(member.ask("tips").toArray().last().toString().contains("These are words"));
        QVERIFY(written() == words && page.isLoaded(Rocks));
    }

    // Also before the page has come, where students can practise on it then.
    CloudAnswer late = htmlPage("<h1>Late</h1>");
    // The two seconds leave time to click into the line before the page arrives.
    late.delayMs = 2000;
    m_cloud.setAnswers("late.html", {late});
    Page practice(member, "MultBrowser");
    member.ask("openPage", {{"url", address("/late.html")}, {"practice", true}});
    practice.ask("click", {{"widget", "m_urlLineEdit"}});
    QTRY_VERIFY(practice.isLoaded("Late"));
    QTRY_VERIFY(practice.ask("read", {{"widget", "practiceBtn"}, {"property", "visible"}}).toBool());
}

void TestWebWindow::othersGoOnForHisOpener()
{
    TestMember teacherMember(0, m_cloud), annaMember(1, m_cloud), benMember(2, m_cloud);
    Page teacher(teacherMember, Browser), ben(benMember, Browser);
    const auto sees = [](Page &page, const char *widget) {
        return page.ask("read", {{"widget", widget}, {"property", "visible"}}).toBool();
    };
    teacherMember.ask("authorize", {{"user", qint64(annaMember.userId())}});
    QTRY_VERIFY(annaMember.state("authority").toBool());
    annaMember.ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_VERIFY(teacher.isLike("#243046") && ben.isLike("#243046"));
    QTRY_VERIFY(!sees(teacher, "sharerGone"));
    // The opener is the one with the real page, so only hers can take scripts and typed text.
    Page anna(annaMember, Browser);
    anna.script("document.body.insertAdjacentHTML('afterbegin', '<input id=answer>'); answer.focus(); 0");
    // Taken after the field was added and before anything is typed, so a difference below could
    // come only from the typing.
    const QJsonValue status = anna.ask("windowStatus");
    anna.ask("typeInPage", {{"text", "Basalt"}});
    // Her own program knows that she has typed, which is what the question before taking over
    // rests on.
    QTRY_VERIFY(!annaMember.ask("ownEntries").toArray().isEmpty());
    QCOMPARE(anna.ask("windowStatus"), status); // others don't hear of it
    for (const bool on : {false, true}) { // without authority she can only watch her page
        teacherMember.ask("authorize", {{"user", qint64(annaMember.userId())}, {"on", on}});
        // The button is there exactly while she may not operate the page: shown for false, hidden
        // for true.
        QTRY_COMPARE(sees(teacher, "goOnBtn"), !on);
        teacherMember.takePicture(on ? "opener goes on" : "opener only watches");
        if (!on) {
            teacherMember.tell("click", {{"window", Browser}, {"widget", "goOnBtn"}});
            QTRY_VERIFY(teacherMember.ask("dialog").isObject());
            teacherMember.takePicture("goes on with what was typed");
            teacherMember.ask("press", {{"button", "No"}});
            // No leaves everything as it was, with her page and her entry untouched.
            QCOMPARE(anna.script("answer.value"), QJsonValue("Basalt"));
        }
    }
    QVERIFY(!sees(ben, "sharerGone"));
    annaMember.kill();
    QTRY_VERIFY(sees(teacher, "goOnBtn") && sees(ben, "sharerGone"));
    // Ben is told that she has gone but can't take over before he has authority, which he gets
    // further down.
    QVERIFY(!sees(ben, "goOnBtn"));
    teacherMember.takePicture("opener has gone");
    TestMember lateMember(3, m_cloud);
    Page late(lateMember, Browser);
    QTRY_VERIFY(late.isOpen() && sees(late, "sharerGone"));

    teacherMember.ask("authorize", {{"user", qint64(benMember.userId())}});
    QTRY_VERIFY(sees(ben, "goOnBtn"));
    teacherMember.ask("pen", {{"window", Browser}});
    teacher.ask("drag", {{"path", QJsonArray{QJsonArray{100, 150}, QJsonArray{300, 170}}}});
    QTRY_VERIFY(ben.ask("hasInk").toBool());
    // No question this time, as her program has ended and nothing typed there can be lost by it.
    ben.ask("click", {{"widget", "goOnBtn"}});
    QTRY_VERIFY(ben.isLoaded(Rocks) && teacher.isLike("#243046") && late.isLike("#243046"));
    QTRY_VERIFY(!sees(teacher, "sharerGone"));
    const QJsonValue toast = teacherMember.ask("read", {{"widget", "toast"}, {"property", "text"}});
    // The window passes to its new holder. Were it closed and opened again, the class would read
    // that it was closed.
    QVERIFY(!toast.toString().contains("closed"));
    for (Page *page : {&teacher, &ben, &late}) // what was drawn over it, too
        QTRY_VERIFY(page->ask("hasInk").toBool());
}

// She may not operate windows any more: of two who have the page she isn't the one who keeps it.
void TestWebWindow::openerWatchesWhoGoesOn()
{
    TestMember teacherMember(0, m_cloud), annaMember(1, m_cloud), benMember(2, m_cloud);
    Page teacher(teacherMember, Browser), anna(annaMember, Browser), ben(benMember, Browser);
    // Returns when the member's own program knows of the change, so that the steps below come in a
    // fixed order.
    const auto authorize = [&](TestMember &member, bool on) {
        teacherMember.ask("authorize", {{"user", qint64(member.userId())}, {"on", on}});
        QTRY_COMPARE(member.state("authority").toBool(), on);
    };
    authorize(annaMember, true);
    annaMember.ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_VERIFY(ben.isLike("#243046"));
    // She loses her authority before Ben gets his, but her page stays loaded, so for a while there
    // are two who could hold it.
    authorize(annaMember, false);
    authorize(benMember, true);
    QTRY_VERIFY(ben.ask("read", {{"widget", "goOnBtn"}, {"property", "visible"}}).toBool());
    benMember.tell("click", {{"window", Browser}, {"widget", "goOnBtn"}});
    QTRY_VERIFY(benMember.ask("dialog").isObject()); // about what she may have typed
    benMember.ask("press", {{"button", "Yes"}});
    QTRY_VERIFY(ben.isLoaded(Rocks) && teacher.isLike("#243046"));
    // She must give up her loaded page and see Ben's like the others.
    QTRY_VERIFY(anna.isLike("#243046"));
}

void TestWebWindow::othersCloseItWhileItsUserChooses()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Page teacher(teacherMember, Browser), student(studentMember, Browser);
    teacherMember.ask("authorize", {{"user", qint64(studentMember.userId())}});
    // A click anywhere on this page opens the file chooser, so the test needn't find the field.
    m_cloud.setAnswers("upload.html",
        {htmlPage("<h1>Upload</h1><input type=file><script>onclick = () => "
                  "document.querySelector('input').click()</script>")});
    // First a menu is open when the window goes, then a file dialog. Both wait for the user, and
    // the window they belong to disappears under them.
    for (const bool isFile : {false, true}) {
        teacherMember.ask("openPage", {{"url", address("/upload.html")}});
        QTRY_VERIFY(teacher.isLoaded("Upload") && student.isOpen());
        if (isFile) {
            teacherMember.tell("click", {{"window", Browser}});
            QTRY_VERIFY(teacherMember.ask("dialog").isObject());
        } else {
            teacher.ask("click", {{"widget", "m_urlLineEdit"}, {"right", true}});
            teacherMember.takePicture("menu of the address line");
            teacherMember.ask("choose", {{"entry", "Copy"}});
            // The first menu has shown that its entries work. This one stays open.
            teacher.ask("click", {{"widget", "m_urlLineEdit"}, {"right", true}});
        }
        student.ask("closeAtOnce");
        QTRY_VERIFY(!teacher.isOpen());
        // The dialog has to go with its window, and the program must still answer afterwards.
        QTRY_VERIFY(teacherMember.ask("dialog").isNull());
    }
}

void TestWebWindow::dropsDamagedStatuses()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Page teacher(teacherMember, Browser), student(studentMember, Browser);
    teacherMember.ask("openPage", {{"url", address("/web/")}});
    QTRY_VERIFY(student.isLike("#243046"));
    const QByteArray good = QByteArray::fromBase64(teacher.ask("windowStatus").toString().toLatin1());
    // From here on this number hides the class's address(), so the test can't call that below.
    const int address = good.indexOf("http://");
    QVERIFY(address > 0 && good.size() > address);
    // The first byte behind the zero that ends the address.
    const int flags = good.indexOf('\0', address) + 1;
    const auto send = [&](const QByteArray &status) {
        teacher.ask("sendStatus", {{"data", QString::fromLatin1(status.toBase64())}});
    };
    const auto with = [&](const QByteArray &other) {
        // Exchanges the address and keeps its closing zero. With the address at 20 and the zero at
        // 50, flags is 51 and 30 bytes are replaced.
        return QByteArray(good).replace(address, flags - 1 - address, other);
    };
    const auto sendDamaged = [&] {
        // Cuts the status at each length up to the last byte of the address, so the zero that ends
        // it is missing even in the longest piece.
        for (int size = 1; size < flags; ++size)
            send(good.left(size));
        send(QByteArray(good).replace(0, 4, "\x0a\0\0\x7f"));
        // A megabyte of letters without a zero byte, so a reader looking for the end of the
        // address finds none.
        send(QByteArray(good).replace(address, good.size() - address, QByteArray(1 << 20, 'a')));
    };

    sendDamaged();
    // These keep the structure and spoil only the address. Type 10 is the one with which members
    // open pages for themselves, and the last text isn't valid UTF-8.
    for (const char *odd : {"http://a/?webshare_showtype=99", "http://a/?webshare_showtype=10", "\xff\xfe"})
        send(with(odd));
    send(good.left(flags + 1));
    // The student's program has got through all this and his window still follows the teacher's.
    teacher.script("document.querySelector('header').style.background = '#B5483A'");
    QTRY_VERIFY(student.isLike("#B5483A"));

    teacher.ask("closePage");
    QTRY_VERIFY(!student.isOpen());
    sendDamaged();
    // Shared after the damaged statuses, so its arrival marks the point at which they should have
    // been dealt with.
    teacherMember.ask("share", {{"window", "last"}});
    QTRY_VERIFY(!studentMember.window("last").isEmpty());
    QVERIFY(!student.isOpen()); // one that was made for a damaged status goes at once
    send(good);
    // Having dropped the damaged ones, the program must still open the window for a proper status.
    QTRY_VERIFY(student.isOpen());
}

void TestWebWindow::classHearsThePage()
{
    // Each sits in a room of his own.
    const QByteArray server = qgetenv("PULSE_SERVER");
    // The order matters: a room and its member are made while the variable names their sound
    // server. It is then changed for the student's pair and put back afterwards.
    SoundRoom teachersRoom;
    TestMember teacherMember(0, m_cloud, {"--client=1"});
    qputenv("PULSE_SERVER", server + "2");
    SoundRoom studentsRoom;
    TestMember studentMember(1, m_cloud);
    qputenv("PULSE_SERVER", server);
    Page teacher(teacherMember, Browser), student(studentMember, Browser);

    // Plays a steady tone by itself as soon as it is loaded.
    m_cloud.setAnswers("web/tone.html",
        {htmlPage("<h1>Tone</h1><script>const context = new AudioContext();"
                  "const tone = context.createOscillator(); tone.connect(context.destination);"
                  "tone.start();</script>")});
    teacherMember.ask("openPage", {{"url", address("/web/tone.html")}});
    QTRY_VERIFY(teachersRoom.loudness() > 5000);
    QTRY_VERIFY(student.isOpen());
    // Until the box is ticked the sound stays with the teacher, although the student has the
    // window already.
    QVERIFY(studentsRoom.loudness() == 0);
    teacher.ask("click", {{"widget", "shareSoundBox"}, {"at", QJsonArray{8, 10}}});
    QTRY_VERIFY(studentsRoom.loudness() > 1000);
    teacherMember.takePicture("shared sound");

    // His microphone is at another device now: the page's sound doesn't go out any more.
    TestMember otherDevice(0, m_cloud);
    // The same user has joined with a second device. The first one loses the sharing: its box is
    // both disabled and unticked.
    QTRY_VERIFY(!teacher.ask("read", {{"widget", "shareSoundBox"}, {"property", "enabled"}}).toBool());
    QVERIFY(!teacher.ask("read", {{"widget", "shareSoundBox"}, {"property", "checked"}}).toBool());
    QTRY_VERIFY(studentsRoom.loudness() == 0);
}

void TestWebWindow::outlivesNastyPages_data()
{
    QTest::addColumn<QByteArray>("script");
    // The random query makes each address a new one, so the page goes on leading to itself without
    // end.
    QTest::newRow("redirects") << QByteArray("location.replace(location.pathname + '?' + Math.random())");
    QTest::newRow("windows") << QByteArray(
        "setInterval(() => window.open(location.pathname + '?' + Math.random()), 5)");
    // Each box that is closed is followed by the next, so the script never gives control back.
    QTest::newRow("boxes") << QByteArray("for (;;) alert('Again')");
    QTest::newRow("addresses") << QByteArray("setInterval(() => { location.hash = Math.random(); }, 1)");
    QTest::newRow("files") << QByteArray("location = 'file:///etc/passwd'");
}

void TestWebWindow::outlivesNastyPages()
{
    QFETCH(QByteArray, script);
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Page teacher(teacherMember, Browser), student(studentMember, Browser);
    m_cloud.setAnswers("web/nasty.html", {htmlPage("<h1>Nasty</h1><script>" + script + "</script>")});
    // Only told, as the test must go on even if the page keeps the program busy.
    teacherMember.tell("openPage", {{"url", address("/web/nasty.html")}});
    QTRY_VERIFY(student.isOpen());
    // Makes sure that the page was really fetched before the next one takes its place.
    QTRY_VERIFY(!m_cloud.requests("web/nasty.html").isEmpty());
    teacherMember.takePicture(QString("nasty ") + QTest::currentDataTag());

    teacherMember.tell("openPage", {{"url", address("/web/rocks.html")}});
    // However the page behaves, the teacher can still replace it, and the class sees the new one.
    QTRY_VERIFY(teacher.isLoaded(Rocks));
    QTRY_VERIFY(student.isLike("#243046"));
}

// What the user picks on a page of the cloud disk opens; a page of another server gets nothing.
void TestWebWindow::cloudDiskPagesOpenFiles()
{
    TestMember member(0, m_cloud);
    Page page(member, Browser);
    member.ask("openPage", {{"url", address("/web/")}, {"type", 6}});
    QTRY_VERIFY(page.isLoaded("Why do volcanoes stand in rows?"));
    // The page asks through the cloudDisk object, and the game then replaces it in the same
    // window.
    page.script("cloudDisk.openMaterial('Squares.egame', '', 'web/game.html'); 0");
    QTRY_VERIFY(page.isLoaded(Game));
}

void TestWebWindow::aSettingNamesWhoGetsTheRoster()
{
    TestMember member(0, m_cloud);
    Page page(member, Browser);
    m_cloud.setAnswers("web/asks.html", {htmlPage("<h1>Asks</h1>")});
    member.ask("openPage", {{"url", address("/web/asks.html")}});
    QTRY_VERIFY(page.isLoaded("Asks"));
    // Notes only the first key of each answer, which is enough to tell a roster from the
    // classroom's data.
    page.script("heard = []; myBrowser.nativeClientInfo.connect(info => "
                "heard.push(Object.keys(JSON.parse(info))[0]))");
    const auto ask = [&page] {
        // The classroom is asked for second and is answered in each case. When its answer is there
        // without a roster before it, the roster was refused, and no waiting time is needed.
        page.script("myBrowser.getClientInfo('roster', ''); myBrowser.getClientInfo('classroom', '')");
    };
    ask();
    // Without the setting the page gets both. The list then grows by one entry while its host
    // isn't named, and by two when it is.
    QTRY_COMPARE(page.script("heard.join(' ')").toString(), QString("rosterlist classroomType"));
    member.ask("setting", {{"key", "Browser/RosterDomains"}, {"value", "school.example"}});
    ask();
    QTRY_COMPARE(
        page.script("heard.join(' ')").toString(), QString("rosterlist classroomType classroomType"));
    // The page's host stands second, behind a comma and a blank, so the list has to be split and
    // trimmed.
    member.ask("setting", {{"key", "Browser/RosterDomains"}, {"value", "school.example, 127.0.0.1"}});
    ask();
    QTRY_VERIFY(page.script("heard.join(' ')").toString().endsWith("rosterlist classroomType"));
}

// In a larger window the page shows more, and nothing larger.
void TestWebWindow::marksStayOnWhatTheyMark()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Page teacher(teacherMember, Browser), student(studentMember, Browser);
    m_cloud.setAnswers("web/map.html", {htmlPage("<h1>Map</h1>")});
    teacherMember.ask("openPage", {{"url", address("/web/map.html")}});
    QTRY_VERIFY(teacher.isLoaded("Map") && student.isOpen());
    teacherMember.ask("pen", {{"window", Browser}, {"on", true}});
    teacher.ask(
        "drag", {{"path", QJsonArray{QJsonArray{200, 200}, QJsonArray{260, 200}, QJsonArray{260, 240}}}});
    teacherMember.ask("pen", {{"window", Browser}, {"on", false}});

    // Two coordinates of the drawing's corner and a third number that grows with the view, used
    // below as its measure.
    const QJsonArray before = teacher.ask("inkCorner").toArray();
    QCOMPARE(before.size(), 3);
    // Within three pixels of where it was drawn, in the teacher's own window.
    const auto isInPlace = [&] {
        const QJsonArray now = teacher.ask("inkCorner").toArray();
        return now.size() == 3 && qAbs(now[0].toInt() - before[0].toInt()) <= 3
            && qAbs(now[1].toInt() - before[1].toInt()) <= 3;
    };
    const auto seeTheSame = [&] { // the student's picture is smaller
        const QJsonArray own = teacher.ask("inkCorner").toArray();
        const QJsonArray watched = student.ask("inkCorner").toArray();
        // With 1200 for the teacher and 600 for the student the scale is 0.5, so a corner at 200
        // has to be near 100 for the student, give or take four.
        const double scale = watched[2].toDouble() / own[2].toDouble();
        return watched.size() == 3 && qAbs(watched[0].toInt() - own[0].toInt() * scale) <= 4
            && qAbs(watched[1].toInt() - own[1].toInt() * scale) <= 4;
    };
    QTRY_VERIFY(seeTheSame());
    teacherMember.ask("fullScreen", {{"on", true}});
    // Waits until the view is more than half as large again, else the next check could pass before
    // full screen has come.
    QTRY_VERIFY(teacher.ask("inkCorner").toArray()[2].toInt() > before[2].toInt() * 3 / 2);
    // The page isn't magnified in the larger view, so the ink keeps its pixel position and isn't
    // stretched with the window.
    QTRY_VERIFY(isInPlace());
    QTRY_VERIFY(seeTheSame());
    teacherMember.takePicture("marks in full screen");
}

// However one comes there: it is for pressing, and a stroke would be one. All else has the chosen tool.
void TestWebWindow::penIsForOtherWindows()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    Page page(teacher, Browser);
    const auto hasPen = [](TestMember &member) { return member.ask("hasPen").toBool(); };
    const auto press = [](TestMember &member, const char *window) {
        const int place = QLatin1String(window) == Browser ? 250 : 30; // where the other one doesn't cover it
        // The closure keeps a reference to the member and the bare pointer to the name, so both
        // must live as long as the list of ways.
        return [&member, window, place] {
            member.ask("click", {{"window", window}, {"at", QJsonArray{place, 120}}});
        };
    };
    const auto ask = [](TestMember &member, const char *command, const char *window) {
        return [&member, command, window] { member.ask(command, {{"window", window}}); };
    };
    teacher.ask("authorize", {{"user", double(student.userId())}});
    teacher.ask("share", {{"window", "leaf"}, {"area", QJsonArray{0, 120, 250, 200}}});
    QTRY_VERIFY(student.state("authority").toBool() && !student.window("leaf").isEmpty());
    // Both hold a pen before the page opens, and its opening must take it from both of them.
    teacher.ask("pen");
    student.ask("pen");
    teacher.ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_VERIFY(page.isLoaded(Rocks) && !student.window(Browser).isEmpty());
    // Each pair leads away from the browser and back to it by one route: a press, minimising, the
    // list or a tab.
    const std::pair<std::function<void()>, std::function<void()>> ways[] = {
        {press(teacher, "leaf"), press(teacher, Browser)}, {press(student, "leaf"), press(student, Browser)},
        {ask(teacher, "minimise", Browser), ask(teacher, "restore", Browser)},
        {ask(student, "restore", "leaf"), ask(student, "restore", Browser)}, // from the list
        {[&] {
             teacher.ask("fullScreen", {{"on", true}});
             ask(teacher, "restore", "leaf")();
         },
            ask(teacher, "restore", Browser)}, // by a tab
    };
    for (const auto &[leave, comeBack] : ways) {
        // Each round begins at the browser, so this also checks the return of the round before.
        // Both members are looked at, though only one of them acts.
        QTRY_VERIFY(!hasPen(teacher) && !hasPen(student));
        leave();
        QTRY_VERIFY(hasPen(teacher) && hasPen(student));
        comeBack();
    }
    teacher.ask("fullScreen", {{"on", false}});
    QTRY_VERIFY(!hasPen(teacher) && !hasPen(student));

    // Who takes it up there draws over the page, whatever others turn to meanwhile, until he works elsewhere.
    student.ask("pen");
    press(teacher, "leaf")();
    QTRY_VERIFY(hasPen(teacher));
    press(teacher, Browser)();
    QTRY_VERIFY(!hasPen(teacher));
    // The teacher's going to and fro takes his own pen, but not the one that the student has taken
    // up on the page.
    QVERIFY(hasPen(student));
    student.ask(
        "drag", {{"window", Browser}, {"path", QJsonArray{QJsonArray{200, 200}, QJsonArray{260, 240}}}});
    QTRY_VERIFY(teacher.ask("hasInk", {{"window", Browser}}).toBool());
    // Working in the other window ends that exception, and on his return he presses again instead
    // of drawing.
    press(student, "leaf")();
    press(student, Browser)();
    QVERIFY(!hasPen(student));

    teacher.ask("pen", {{"on", false}}); // as he chooses it
    teacher.ask("close", {{"window", Browser}});
    QTRY_VERIFY(student.window(Browser).isEmpty());
    // With the page closed each gets back the tool he had chosen: the teacher none, the student
    // his pen.
    QVERIFY(!hasPen(teacher) && hasPen(student));
}

void TestWebWindow::twoFingersScrollThePage()
{
    TestMember member(0, m_cloud);
    Page page(member, Browser);
    m_cloud.setAnswers("web/long.html", {htmlPage("<h1>Long</h1><div style='height: 9000px'></div>")});
    // Switched on before the page opens, to see that opening it puts the pen down.
    member.ask("pen", {{"window", Browser}, {"on", true}});
    member.ask("openPage", {{"url", address("/web/long.html")}});
    QTRY_VERIFY(page.isLoaded("Long"));
    // Shows whether a click gets through to the page or ends as a stroke over it.
    page.script("pressed = false; onmousedown = () => { pressed = true; }; 0");
    member.ask("click", {{"window", Browser}});
    QTRY_VERIFY(page.script("pressed").toBool()); // he has put down the pen that he held

    // Below a pen.
    member.ask("pen", {{"window", Browser}, {"on", true}});
    page.ask("moveTwoFingers", {{"by", -120}});
    // The fingers move by 120, so about 120 is expected. Above 60 shows that the page follows, and
    // below 180 that the movement isn't applied twice, which would give 240.
    QTRY_VERIFY(page.script("scrollY").toDouble() > 60);
    QVERIFY(page.script("scrollY").toDouble() < 180);
    QVERIFY(page.ask("isBoardEmpty").toBool()); // the first finger has drawn nothing

    // Without one they are the page's own, and don't move the window.
    member.ask("pen", {{"window", Browser}, {"on", false}});
    // Back to the top, else the position from the first part would satisfy the check below at
    // once.
    page.script("scrollTo(0, 0)");
    const QJsonValue place = member.window(Browser).value("geometry");
    page.ask("moveTwoFingers", {{"by", -120}});
    QTRY_VERIFY(page.script("scrollY").toDouble() > 60);
    QCOMPARE(member.window(Browser).value("geometry"), place);
}

// As the LMS opens them: the class neither sees them nor closes them.
void TestWebWindow::localPagesStayWithTheirMember()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    // The student's view of the class's window, beside the local windows that both members have
    // for themselves.
    Page shared(studentMember, Browser);
    Page teachers(teacherMember, LocalBrowser), students(studentMember, LocalBrowser);
    m_cloud.setAnswers("web/own.html", {htmlPage("<body style='background: red'><h1>Own</h1>")});
    teacherMember.ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_VERIFY(shared.isLike("#243046"));

    // Type 10 puts the page into the local window instead of the shared one.
    const QJsonObject own{{"url", address("/web/own.html")}, {"type", 10}};
    teacherMember.ask("openPage", own);
    QTRY_VERIFY(teachers.isLoaded("Own"));
    studentMember.ask("openPage", own);
    QTRY_VERIFY(students.isLoaded("Own"));
    // Neither of the two red pages may show up in the class's window.
    QVERIFY(shared.isLike("#243046"));

    teachers.ask("closePage");
    teacherMember.ask("closePage", {{"window", Browser}});
    QTRY_VERIFY(!shared.isOpen());
    // The teacher has closed both of his windows. Only the shared one may take the student's copy
    // along.
    QVERIFY(students.isOpen());

    // What the class opens next comes before it.
    teacherMember.ask("share", {{"window", "new"}});
    QTRY_VERIFY(!studentMember.window("new").isEmpty());
    const auto height
        = [&](const char *window) { return studentMember.window(window).value("zIndex").toInt(); };
    // Something new from the class must not open hidden behind a member's own page.
    QTRY_VERIFY(height("new") > height(LocalBrowser));
    teacherMember.ask("close", {{"window", "new"}});

    // So is the game of a member who may open nothing for the class.
    openNewGame(studentMember, students);
    // The same helper as for shared games, but without authority the game lands in the student's
    // local window.
    studentMember.takePicture("own game");
    studentMember.tell("closePage", {{"window", LocalBrowser}});
    // An unsaved game is asked about here, too, before its window closes.
    QTRY_VERIFY(studentMember.ask("dialog").isObject());
    studentMember.tell("press", {{"button", "No"}});
    QTRY_VERIFY(!students.isOpen());
}

QTEST_MAIN(TestWebWindow)
#include "tst_webwindow.moc"
