/*
 * Drives members of a room against a local cloud server and checks what each of them sees of a
 * shared web page. A TestMember takes named commands and gives back values, and a Page reads one
 * browser window of such a member. Who opened a page is checked through its loaded text and
 * through scripts, who only watches it through colours in his window. Commands that end in a
 * question go out with tell, and the test then polls for the dialog. The server outlives the
 * single test, while members and pages are made anew in each.
 */
#include "page.h"

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>

#include <QTest>

#include <atomic>
#include <memory>
#include <optional>

namespace {

// Text by which isLoaded knows the start page; the link file and the address sent for the phone
// test lead to it as well.
const char Plates[] = "Why do volcanoes stand in rows?";

} // namespace

class TestWebPages : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void classWatchesThePage_data();
    void classWatchesThePage();
    void opensFilesWithPages();
    void showsDocumentsAndTellsOfOtherFiles();
    void savesAGameBeforeItCloses();
    void opensAnAddressFromAPhone();
    void keepsBookmarks();
    void keepsWhatIsMarkedBeforeTheListIsHere();

private:
    // The path brings its own leading slash, because nothing is put between it and the server's
    // address.
    QString address(const char *path) const { return m_cloud.address() + QLatin1String(path); }

    CloudServer m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestWebPages::initTestCase()
{
    m_cloud.setHandler(m_folder);
}

void TestWebPages::classWatchesThePage_data()
{
    // The same test runs once for each way in which the picture can reach the class.
    QTest::addColumn<bool>("stream");
    QTest::newRow("as a stream") << true;
    QTest::newRow("in cells") << false;
}

void TestWebPages::classWatchesThePage()
{
    QFETCH(bool, stream);
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    // Both sides get the same setting, and before a page is open, so that sender and watcher agree
    // on the way from the first picture on.
    for (TestMember *member : {&teacherMember, &studentMember})
        member->ask("setting", {{"key", "UseStreamWebShare"}, {"value", stream}});
    Page teacher(teacherMember, "browser"), student(studentMember, "browser");

    teacherMember.ask("openPage", {{"url", address("/web/#/map")}});
    QTRY_VERIFY(teacher.isLoaded(Plates));
    // The student is asked for a colour and not for a loaded page, as what he has to show is the
    // teacher's view.
    QTRY_VERIFY(student.isLike("#243046"));
    teacherMember.takePicture(stream ? "stream teacher" : "cells teacher");
    studentMember.takePicture(stream ? "stream student" : "cells student");

    // The address stays the same here, so the new colour can reach the student only through a
    // fresh picture.
    teacher.script("document.querySelector('header').style.background = '#B5483A'");
    QTRY_VERIFY(student.isLike("#B5483A"));

    // In full screen, in a link, and for who comes late.
    teacherMember.ask("fullScreen", {{"on", true}});
    // The header was just made #B5483A. Seeing #243046 again therefore proves that the page behind
    // the link has come, and that it isn't the old picture.
    teacher.script("document.querySelector('a[href$=\"rocks.html\"]').click()");
    QTRY_VERIFY(student.isLike("#243046"));
    if (stream) { // he gets the window before he could be told to watch cells
        TestMember lateMember(2, m_cloud);
        Page late(lateMember, "browser");
        QTRY_VERIFY(late.isLike("#243046"));
    }
    studentMember.takePicture(stream ? "stream full" : "cells full");
}

void TestWebPages::opensFilesWithPages()
{
    TestMember teacherMember(0, m_cloud), studentMember(1, m_cloud);
    Page teacher(teacherMember, "browser"), student(studentMember, "browser");
    teacherMember.ask("open", {{"file", "Plate tectonics.edlink"}});
    QTRY_VERIFY(teacher.isLoaded(Plates));
    // Opened over the page of the link file without closing it first: the one window changes its
    // content.
    teacherMember.ask("open", {{"file", "Light the squares.egame"}});
    QTRY_VERIFY(teacher.isLoaded("Light the squares"));
    QTRY_VERIFY(student.isLike("#243046"));
    teacherMember.takePicture("game");

    // A student's own takes its place.
    letWrite(teacherMember, studentMember);
    studentMember.ask("open", {{"file", "Light the squares.egame"}});
    // The teacher reads who took the place and with which file. The text is polled because it has
    // to come over from the student's program.
    QTRY_COMPARE(teacherMember.ask("read", {{"widget", "toast"}, {"property", "text"}}),
        QJsonValue("Mia Berg shows “Light the squares.egame” to the class now."));
}

void TestWebPages::showsDocumentsAndTellsOfOtherFiles()
{
    TestMember member(0, m_cloud);
    Page page(member, "browser");
    member.ask("openPage", {{"url", address("/courseware/Rivers.pdf")}});
    // Asks the page anew at each call, so that QTRY_COMPARE can wait for the document to change.
    const auto type = [&page] { return page.script("document.contentType").toString(); };
    QTRY_COMPARE(type(), QString("application/pdf"));

    member.ask("tips"); // from here on
    member.ask("openPage", {{"url", address("/courseware/Rain.edb")}});
    QTRY_VERIFY(member.ask("tips").toArray().contains(
        "Files can't be downloaded here. Open this one in another browser."));
    // The file that was refused must not push out the document that is already shown.
    QCOMPARE(type(), QString("application/pdf"));
}

void TestWebPages::savesAGameBeforeItCloses()
{
    TestMember member(0, m_cloud);
    Page page(member, "browser");
    // Counts the fields that are lit. Comparing this count before and after reopening shows
    // whether the move was stored.
    const char lit[] = "document.querySelectorAll('[aria-pressed=true]').length";
    const auto open = [&] { member.ask("open", {{"file", "Light the squares.egame"}}); };
    const auto isUnsaved = [&] {
        return page.ask("read", {{"widget", "saveBtn"}, {"property", "enabled"}}).toBool();
    };
    open();
    QTRY_VERIFY(page.isLoaded("Light the squares"));
    // Opening alone is no change, so there must be nothing to save yet.
    QVERIFY(!isUnsaved());
    const int before = page.script(lit).toInt();
    page.ask("clickInPage", {{"element", "#board button"}});
    QTRY_VERIFY(isUnsaved());

    // Closing now waits for an answer, so it is only told, and the answer follows through the
    // dialog.
    member.tell("closePage", {{"window", "browser"}});
    QTRY_VERIFY(member.ask("dialog").isObject());
    member.takePicture("game question");
    member.tell("press", {{"button", "Yes"}});
    QTRY_VERIFY(!page.isOpen());

    open();
    QTRY_VERIFY(page.isLoaded("Light the squares"));
    // The one press lights three fields more. With 4 lit at first, 7 must be lit after reopening;
    // the file without the move would show 4 again.
    QTRY_COMPARE(page.script(lit).toInt(), before + 3);
    member.tell("closePage", {{"window", "browser"}}); // nothing to ask
    QTRY_VERIFY(!page.isOpen());
}

void TestWebPages::opensAnAddressFromAPhone()
{
    TestMember member(0, m_cloud);
    // The second window is opened by the same command with practice set. Each round has a Page of
    // its own for its window.
    for (const char *window : {"browser", "MultBrowser"}) {
        Page page(member, window);
        member.ask(
            "openPage", {{"url", address("/web/")}, {"practice", window == QLatin1String("MultBrowser")}});
        QTRY_VERIFY(page.isLoaded(Plates));
        page.ask("showQrCode");
        // The label carries the coded address as its tool tip, so the test needn't read the
        // picture. It is empty until the code is there.
        const auto code = [&] {
            return member.ask("read", {{"widget", "qrcodeLabel"}, {"property", "toolTip"}}).toString();
        };
        QTRY_VERIFY(!code().isEmpty());
        member.takePicture(QString("phone code ") + window);

        // As the phone does that has read the code.
        const QString phone
            = QStringLiteral("fetch('%1').then(r => r.text()).then(text => fetch('/phone/send',"
                             "{method: 'POST', body: new URLSearchParams({"
                             "id: /id=([^\"&]+)/.exec(text)[1], url: '%2'})})); 0");
        // Only the path of the code's address is fetched, so the request stays on the page's own
        // server. The id ends at a quote or an ampersand: from id=abc&x comes abc. The closing 0
        // makes the script return a plain number instead of a promise.
        page.script(qPrintable(phone.arg(QUrl(code()).path(), address("/web/rocks.html"))));
        QTRY_VERIFY(page.isLoaded("Rocks of a volcano"));
        page.ask("click", {{"widget", "homeBtn"}}); // the code has gone and is not in the way
        QTRY_VERIFY(!page.isLoaded("Rocks of a volcano"));
    }
}

void TestWebPages::keepsBookmarks()
{
    TestMember member(0, m_cloud);
    Page page(member, "browser");
    member.ask("openPage", {{"url", address("/web/rocks.html")}});
    QTRY_VERIFY(page.isLoaded("Rocks of a volcano"));
    page.ask("click", {{"widget", "markButton"}});
    QTRY_COMPARE(page.ask("read", {{"widget", "markButton"}, {"property", "select"}}).toBool(), true);
    page.ask("click", {{"widget", "markButton"}}); // and off again
    QTRY_COMPARE(page.ask("read", {{"widget", "markButton"}, {"property", "select"}}).toBool(), false);
    // Marked a third time, so that the start page has one bookmark to show below.
    page.ask("click", {{"widget", "markButton"}});
    QTRY_COMPARE(page.ask("read", {{"widget", "markButton"}, {"property", "select"}}).toBool(), true);

    page.ask("click", {{"widget", "homeBtn"}});
    // The empty object stands in while there is no button. The result is then undefined instead of
    // an error, which the check after the removal relies on.
    const char first[] = "(document.querySelector('#own button') || {}).textContent";
    // Both kinds of quotes and a backslash are in this title. It comes out equal only if each step
    // on its way into the page escapes it properly.
    QTRY_COMPARE(page.script(first), QJsonValue(R"(O'Neil's "rocks" \ minerals)"));
    member.takePicture("bookmarks");
    page.script("document.querySelector('#own .drop').click()");
    QTRY_VERIFY(!page.script(first).isString());

    // A page of another host gets nothing of them.
    CloudAnswer other;
    other.contentType = "text/html";
    other.body = "<h1>Other</h1>";
    m_cloud.setAnswers("other.html", {other});
    // The same server under another host name, which is enough to make it a foreign page.
    member.ask("openPage", {{"url", address("/other.html").replace("127.0.0.1", "localhost")}});
    QTRY_VERIFY(page.isLoaded("Other"));
    page.script("told = 0; kvoClientAPI = {callback: () => { told = 1; }}; myBrowser.privateBookmark('x')");
    // That something doesn't happen can't be polled for, so the callback gets half a second in
    // which it could come.
    QTest::qWait(500);
    QCOMPARE(page.script("told").toInt(), 0);
}

void TestWebPages::keepsWhatIsMarkedBeforeTheListIsHere()
{
    // Lets the test decide when each bookmark list arrives. Requests are numbered from 1, and a
    // list may come once mayCome has reached its number.
    struct Lists
    {
        std::atomic_int asked{0};
        std::atomic_int mayCome{0};
    };
    // Shared, because the server's handler and answers still held back use it beside the test.
    const auto lists = std::make_shared<Lists>();
    // A server of its own, so that the handler that holds lists back doesn't touch the other
    // tests.
    CloudServer cloud;
    cloud.setHandler([this, lists](const CloudRequest &request) {
        const CloudAnswer answer = m_folder.answer(request);
        if (request.fields.value("action") != "getBookMarks")
            return answer;
        CloudAnswer list;
        // The answer was made when the request came and is only handed out later. So a list shows
        // the bookmarks as they were at the asking, not at the arrival.
        list.later = [lists, answer, number = ++lists->asked] {
            return number <= lists->mayCome ? std::optional(answer) : std::nullopt;
        };
        return list;
    });
    TestMember member(0, cloud);
    Page page(member, "browser");
    member.ask("openPage", {{"url", cloud.address() + "/web/rocks.html"}});
    QTRY_VERIFY(page.isLoaded("Rocks of a volcano"));
    const auto isMarked = [&] {
        return page.ask("read", {{"widget", "markButton"}, {"property", "select"}}).toBool();
    };
    page.ask("click", {{"widget", "markButton"}});
    QTRY_VERIFY(isMarked());
    lists->mayCome = 1; // without it: another one is asked for
    // The first list was asked for before the click and lacks the mark. The program must not
    // believe it but ask again, and keep the button marked meanwhile.
    QTRY_COMPARE(int(lists->asked), 2);
    QVERIFY(isMarked());

    page.ask("click", {{"widget", "markButton"}}); // the second list still has it
    QTRY_VERIFY(!isMarked());
    // Lets the second and the third list through. The second was made while the page was still
    // marked, so taking it at its word would set the mark again.
    lists->mayCome = 3;
    QTRY_COMPARE(int(lists->asked), 3);
    // Time for the late lists to do harm, since the button is expected to stay as it is.
    QTest::qWait(300);
    QVERIFY(!isMarked());
}

QTEST_MAIN(TestWebPages)
#include "tst_webpages.moc"
