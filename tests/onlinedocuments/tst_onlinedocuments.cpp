/*
 * Plays a teacher and students of one class against a cloud service that runs in the test, and
 * checks that they end up with the same online document. A test makes its members first and wraps
 * them in Document objects, which may exist before any window does. What a test does goes as a
 * named command to a member's client, or as a script into the page there. The result is read back
 * from the page and polled, as edits travel through the service while class messages go through a
 * separate relay. Tests swap the service's handler, or end it and start it anew, to bring about
 * slow, refused and lost answers.
 */
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/clouddata.h>
#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>

#include <QDeadlineTimer>
#include <QDir>
#include <QJsonDocument>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QRegularExpression>
#include <QSet>
#include <QTemporaryDir>
#include <QTest>
#include <QUrl>

#include <csignal>

namespace {

// Other names are derived from this one: the download is expected as "Field trip.txt" and an
// earlier version as "Field trip, " with a date. Whoever changes it has to change those
// expectations, too.
const QString Sample = QStringLiteral("Field trip.edoc");

// An online document in the hands of one member.
class Document final : public FirstWindow
{
public:
    using FirstWindow::FirstWindow;

    // The id comes first, so the page is asked only when there is a window. A name in "user" then
    // shows that the page has come far enough to know its member.
    bool isReady() { return !id().isEmpty() && !shows("user").isEmpty(); }
    // Fields answer with their value, other elements with their text. A missing element gives the
    // same empty string as an empty one, so waiting for some text also waits for the element.
    QString shows(const char *element) // the page's
    {
        return script(
            QString(
                "(({value, textContent}) => value || textContent || '')(document.querySelector('#%1') || {})")
                .arg(element))
            .toString();
    }
    QString text() { return shows("text"); }
    // The window's name carries the ending, the field in the page doesn't: "Our story.edoc" here
    // is "Our story" in shows("name").
    QString title() { return m_member.window(id())["name"].toString(); }
    // Unlike type(), this doesn't activate the member's window first.
    void press(const QString &key) { ask("typeInPage", {{"key", key}}); }
    void pressButton(const char *button) // once it is there
    {
        // The button is looked up anew at each try, as the page may make it later. The selector
        // stands between single quotes in the script and so can't contain one itself.
        const QString pressed = QString("(button => button ? (button.click(), true) : false)"
                                        "(document.querySelector('%1'))")
                                    .arg(button);
        QTRY_VERIFY2(script(pressed).toBool(), button);
    }
    void clickInPage(const char *element) { ask("clickInPage", {{"element", element}}); }
    // Gives false as soon as one of the two waits runs out, so callers check it with QVERIFY.
    // Authority is given only after both pages are ready, and the final wait is for the student's
    // page to have noticed it.
    bool openWith(Document &student) // who may write, too
    {
        m_member.ask("open", {{"file", Sample}});
        if (!waitUntil([&] { return isReady() && student.isReady(); }))
            return false;
        // The cast picks the constructor of QJsonValue for double, which holds whole numbers
        // exactly up to 2^53.
        m_member.ask("authorize", {{"user", double(student.m_member.userId())}});
        return waitUntil([&] { return student.mayWrite(); });
    }
    // Both have to agree: a window can be enabled, so that its member may scroll, while its text
    // field is still read-only. The script needs the field, so wait for isReady() before relying
    // on the answer.
    bool mayWrite()
    {
        return read("", "enabled").toBool() && !script("document.querySelector('#text').readOnly").toBool();
    }
    // Without the activation nothing is typed and the answer is false.
    bool type(const QString &text)
    {
        return m_member.ask("activate").toBool() && ask("typeInPage", {{"text", text}}).toBool();
    }
    // Counted in UTF-16 units like the places in a QString, so it can be compared with what
    // indexOf() gives for the same text.
    int caret() { return script("document.querySelector('#text').selectionEnd").toInt(); }
    // The whole height of the letter's line must be in view, give or take two pixels. With
    // scrollTop 200 and a clientHeight of 500, its top must lie below 198 and its bottom above
    // 702.
    bool showsLetter(int index) // to a pixel, as a page rounds places
    {
        return script("(({text, top, bottom}) =>"
                      "top > text.scrollTop - 2 && bottom < text.scrollTop + text.clientHeight + 2)"
            + lineOf(index))
            .toBool();
    }
    // Puts the letter's line at the upper edge of the field. Near the end of the text the browser
    // stops earlier, at the last place it can scroll to.
    void beginWith(int index) { script("(({text, top}) => {text.scrollTop = top;})" + lineOf(index)); }
    void scrollTo(int place) { script(QString("document.querySelector('#text').scrollTop = %1").arg(place)); }
    // For 1000, anything between 997 and 1003 will do, both ends excluded.
    bool isAt(int place) // roughly: the browser rounds the places of a scaled page
    {
        return qAbs(script("document.querySelector('#text').scrollTop").toDouble() - place) < 3;
    }
    // A script can't hand back what a promise gives later, so the result is left in window.result
    // and polled there. A rejection becomes its text, which then shows up in the caller's
    // comparison. Nothing clears window.result, so use this once per page, and with promises whose
    // result isn't empty.
    QString resultOf(const QString &promise) // in the page
    {
        // The closing 1 makes the script's own value a plain number instead of the promise.
        script(promise + ".catch(String).then(result => { window.result = result; }); 1");
        const auto result = [this] { return script("window.result || ''").toString(); };
        return waitUntil([&] { return !result().isEmpty(); }) ? result() : "none yet";
    }
    // Setting a value from a script fires no event, so "change" is sent by hand. The field needs
    // neither focus nor the right to write for this. A name with an apostrophe would end the
    // quoted string in the script.
    void rename(const QString &name)
    {
        script(QString("(name => {name.value = '%1'; name.dispatchEvent(new Event('change'));})"
                       "(document.querySelector('#name'))")
                   .arg(name));
    }

private:
    // Gives a script expression, not a result: callers put a function in front, which is then
    // called with {text, top, bottom}. The copy is given the field's present width and text each
    // time, so that its lines wrap as they do there.
    QString lineOf(int letter) // measured on the text that lies behind the field
    {
        // The space added behind the text lets a place at its very end be measured: in a text of
        // 13 letters, place 13 needs the range from 13 to 14, and a range beyond the node's end
        // would throw. arg() fills in both places marked %1.
        return QString("((() => {"
                       "  const [text, copy] = ['text', 'copy'].map(id => document.getElementById(id));"
                       "  copy.style.width = `${text.clientWidth}px`;"
                       "  copy.firstChild.data = `${text.value} `;"
                       "  const range = document.createRange();"
                       "  range.setStart(copy.firstChild, %1);"
                       "  range.setEnd(copy.firstChild, %1 + 1);"
                       "  const {top, bottom} = range.getBoundingClientRect();"
                       "  return {text, top, bottom};"
                       "})())")
            .arg(letter);
    }
};

} // namespace

// A macro and not a function, because QTRY_VERIFY leaves the function it stands in when it fails.
// In a helper it would end only the helper, and the test would go on. The condition is evaluated
// repeatedly.
#define WAIT_FOR(condition) QTRY_VERIFY(condition)

// The tests share one service, one data folder and one network manager. What could carry over from
// one test to the next is renewed or removed in init().
class TestOnlineDocuments : public QObject
{
    Q_OBJECT

public:
    // Set before the first test runs, so that whatever follows the XDG convention and starts later
    // keeps its data in the temporary folder and not in the user's own. m_disk is already there,
    // as members are made before the constructor's body.
    TestOnlineDocuments() { qputenv("XDG_DATA_HOME", m_disk.path().toLocal8Bit()); }

private slots:
    // Qt Test calls this before each test function.
    void init()
    {
        // The old service has to be gone before its folders are removed under it.
        m_cloud.reset();
        for (const char *kept : {"documents", "texts"}) // by the test before
            QDir(CloudData::path(kept)).removeRecursively();
        // With 0 no particular port is asked for. Tests that bring the service back read the port
        // from address() and pass it here again.
        startCloud(0);
    }
    void classWritesANewOne();
    void eachNewOneIsItsOwn();
    void whoBeginsOneGoesOnInIt();
    void inputMethodKeepsItsPlace();
    void writerGoesOnWithTheRightToWrite();
    void wordsStayWhole();
    void nothingTypedIsLost();
    void lastWordsReachTheOthers();
    void refusedWordsWaitForTheirWriter();
    void whoOnlyWatchesWritesNowhereElse();
    void scrollsTogether();
    void smallWindowsShowWhatSheWritesAndPointsAt();
    void endlessWordHoldsNobodyUp();
    void endlessEditsHoldNobodyUp();
    void versionsAndDownloads();
    void onlyTeacherAndOpenerClose();
    void refusedOneDoesNotStay();

private:
    // The new server is made before the assignment lets go of the old one, so on the same port
    // m_cloud must be reset first. Stored documents are left alone, which is what lets a text
    // outlive a restart in the middle of a test.
    void startCloud(quint16 port)
    {
        m_cloud = std::make_unique<CloudServer>(port);
        m_cloud->setHandler(CoursewareFolder::sample());
    }
    // The numbers go to the service as they are, as "publicType".
    enum Access { Read = 1, Write = 2 };
    // By its author. In class the authority there decides.
    void letOthers(Access access, Document &document, const TestMember &author)
    {
        // Sent by the test itself and not by a member's client. The file's id is the part of the
        // window's id before the first hyphen, so the document has to be open when this is called.
        QNetworkRequest request(QUrl(m_cloud->address() + '/' + CloudApi::OnlineDocAccess));
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
        const QString form = QString("UID=%1&publicType=%2&fileId=%3")
                                 .arg(author.userId())
                                 .arg(int(access))
                                 .arg(document.id().section('-', 0, 0));
        QNetworkReply *reply = m_network.post(request, form.toUtf8());
        // Waits for the end of the request only; whether it was granted shows in what the members
        // may do afterwards.
        QTRY_VERIFY(reply->isFinished());
    }

    // Asks the service directly what a reader may do when no class is involved. The document is
    // named by the key in its page's own address, so its window must be open. An unusable answer
    // gives an empty string, which fails the comparison.
    QString permissionOutside(Document &document, const TestMember &reader)
    {
        QNetworkRequest request(QUrl(m_cloud->address() + '/' + CloudApi::OnlineDocPermission));
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
        const QString key = document.script("new URLSearchParams(location.search).get('key')").toString();
        QNetworkReply *reply
            = m_network.post(request, QString("UID=%1&fileKey=%2").arg(reader.userId()).arg(key).toUtf8());
        // QTRY_VERIFY would return without a value, which a function that gives a QString can't
        // do.
        waitUntil([&] { return reply->isFinished(); });
        return QJsonDocument::fromJson(reply->readAll())["data"]["permission"].toString();
    }

    // The replies are its children and live until it goes.
    QNetworkAccessManager m_network;
    // Declared before m_cloud and so destroyed after it: the service has ended by the time its
    // folder is removed.
    const QTemporaryDir m_disk;
    // Null between a reset and the next startCloud(). New members and anything that asks for the
    // address need it to be there.
    std::unique_ptr<CloudServer> m_cloud;
};

// Follows one document through a lesson, and each part builds on the text and the name that the
// part before has left. The expected lengths count everything typed so far, so a word added early
// changes the numbers below it.
void TestOnlineDocuments::classWritesANewOne()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    QVERIFY(clara.ask("activate").toBool());
    clara.ask("newDocument");
    clara.ask("keyboard", {{"text", "one "}}); // the browser only starts
    WAIT_FOR(teacher.isReady() && student.isReady());
    QCOMPARE(teacher.shows("user"), "Clara Weiss");
    QCOMPARE(student.shows("user"), "Mia Berg");
    QVERIFY(!student.mayWrite());
    clara.ask("authorize", {{"user", double(mia.userId())}});
    WAIT_FOR(student.mayWrite());

    // Typed before there was a page to type in, these four letters must have been kept and handed
    // on to it.
    WAIT_FOR(student.text() == "one ");
    QVERIFY(student.type("two "));
    QVERIFY(teacher.type("three"));
    // 4 letters of "one ", 4 of "two " and 5 of "three" make 13. Where "three" lands depends on
    // the teacher's caret, so only the length is fixed, and that both have the same.
    WAIT_FOR(teacher.text().size() == 13 && student.text() == teacher.text());
    clara.takePicture("online document");
    mia.takePicture("online document, student");
    QTRY_COMPARE(clara.ask("audit"), QJsonValue(QJsonArray()));

    // Each takes back his own, whatever the others have written since.
    teacher.press("Ctrl+Z");
    WAIT_FOR(!student.text().contains("three") && student.text().contains("two "));
    QVERIFY(student.type("2025"));
    WAIT_FOR(teacher.text().contains("2025"));
    teacher.press("Ctrl+Y");
    WAIT_FOR(student.text().contains("three"));
    // The 13 from before and the 4 of "2025", with "three" back in its place.
    QTRY_COMPARE(student.text().size(), 17);

    // One stands in the name meanwhile, and leaves it as it is.
    student.clickInPage("#name");
    // Both now have the caret in the name. The student's window takes the new title at once, while
    // his field is looked at only after he has left it.
    teacher.clickInPage("#name");
    teacher.press("Ctrl+A");
    QVERIFY(teacher.type("Our story"));
    teacher.press("Return");
    WAIT_FOR(student.title() == "Our story.edoc" && teacher.title() == "Our story.edoc");
    student.clickInPage("#text");
    WAIT_FOR(student.shows("name") == "Our story");
    QCOMPARE(teacher.text().size(), 17); // the key that ended the name breaks no line
    // In the text the key writes a tab instead of moving on to the next element.
    teacher.press("Tab");
    QVERIFY(teacher.type("socks"));
    WAIT_FOR(student.text().contains("\tsocks"));

    // As from outside the class, which has the old name.
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    WAIT_FOR(!student.mayWrite());
    // He has no right to write in class at this moment, and the new name still has to reach the
    // teacher.
    student.rename("Our book");
    WAIT_FOR(teacher.title() == "Our book.edoc");
    // Switching this tells the class something about the window, which must not bring the old name
    // back.
    teacher.click("checkBox_syncScroll");
    WAIT_FOR(!student.read("checkBox_syncScroll", "checked").toBool());
    // That nothing changes can't be waited for, so the test gives a late message half a second to
    // do its harm.
    QTest::qWait(500);
    QCOMPARE(student.title(), "Our book.edoc");
    clara.ask("authorize", {{"user", double(mia.userId())}});
    // Somebody who comes later has to get the present name and text, not those from the beginning.
    TestMember noah(2, *m_cloud);
    Document late(noah);
    WAIT_FOR(late.isReady());
    WAIT_FOR(late.title() == "Our book.edoc");
    QTRY_COMPARE(late.text(), teacher.text());

    // One moves the window before he has heard of its new name.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    // The relay is stopped, not ended, so the news of this move waits in it until it continues. By
    // then the document has another name.
    clara.ask("drag",
        {{"widget", "SharingWidgetTitleBar"}, {"path", QJsonArray{QJsonArray{90, 10}, QJsonArray{120, 40}}}});
    // The new name reaches the teacher while the relay stands still, so it travels through the
    // service.
    student.rename("Our novel");
    WAIT_FOR(student.title() == "Our novel.edoc" && teacher.title() == "Our novel.edoc");
    ::kill(relay, SIGCONT);
    // Time for the held messages to arrive. None of them may set the name back.
    QTest::qWait(1000);
    for (Document *document : {&teacher, &student, &late})
        QCOMPARE(document->title(), "Our novel.edoc");

    // Its author lets the others only read: not in class, and that changes nothing for who is outside it.
    letOthers(Read, teacher, clara);
    clara.ask("authorize", {{"user", double(noah.userId())}});
    WAIT_FOR(late.mayWrite());
    QVERIFY(student.mayWrite() && teacher.mayWrite());
    // The same member writes in class and may only read outside it: the two permissions are kept
    // apart.
    QCOMPARE(permissionOutside(teacher, mia), "read");

    // All write at the end at once, and the service's answers take their time.
    m_cloud->setHandler([sample = CoursewareFolder::sample()](const CloudRequest &request) {
        CloudAnswer slow;
        // The request is carried out at once, while it is captured, and only its answer waits. The
        // delay is 30 to 99 ms and depends on the request's size: 250 bytes give 30 + 250 % 70 =
        // 70 ms. So a later answer can overtake an earlier one.
        slow.later = [answer = sample(request), arrival = QDeadlineTimer(30 + request.body.size() % 70)] {
            // No value means that the answer isn't ready and will be asked for again.
            if (!arrival.hasExpired())
                return std::optional<CloudAnswer>();
            // The sample's answer may itself be one that comes later; then its own function
            // decides from here on.
            return answer.later ? answer.later() : answer;
        };
        return slow;
    });
    // All three have 14 letters, which the loop below relies on: it counts by the first one and
    // takes a letter of each in turn.
    const QStringList sentences{" We saw a fox.", " I liked soup.", " It was sunny."};
    for (Document *document : {&teacher, &student, &late})
        document->press("Ctrl+End");
    for (int i = 0; i < sentences[0].size(); ++i) {
        QVERIFY(teacher.type(sentences[0].mid(i, 1)));
        QVERIFY(student.type(sentences[1].mid(i, 1)));
        QVERIFY(late.type(sentences[2].mid(i, 1)));
    }
    // Which sentence comes first is left open. Each has to be in one piece in every window, though
    // its letters were sent between those of the others.
    for (const QString &sentence : sentences) {
        for (Document *document : {&teacher, &student, &late})
            QTRY_VERIFY2(document->text().contains(sentence), qPrintable(document->text()));
    }
    m_cloud->setHandler(CoursewareFolder::sample());
}

// Opened before the service has answered for the first, and more than a browser has connections.
void TestOnlineDocuments::eachNewOneIsItsOwn()
{
    // Chromium opens at most six connections to one host over HTTP/1.1, so with eight documents
    // some have to wait for their turn.
    constexpr int Count = 8;
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    for (int i = 0; i < Count; ++i)
        clara.ask("newDocument");
    const auto windows = [](TestMember &member) { return member.ask("windows").toArray(); };
    WAIT_FOR(windows(mia).size() == Count);
    // Two windows that got the same document would fall together in the set and leave it smaller
    // than Count.
    QSet<QString> ids;
    for (const QJsonValue &window : windows(clara))
        ids.insert(window["id"].toString());
    QCOMPARE(ids.size(), Count);
    // Document looks at the first window only, so these are asked one by one by their ids. Until
    // the element exists the answer is empty.
    const auto isReady = [&](const QJsonValue &window) {
        return mia.ask("pageScript",
                      {{"window", window["id"]}, {"script", "document.querySelector('#user')?.textContent"}})
                   .toString()
            == "Mia Berg";
    };
    for (const QJsonValue &window : windows(mia))
        WAIT_FOR(isReady(window));
}

// She writes at once, while the browser only starts, and the teacher opens another one.
void TestOnlineDocuments::whoBeginsOneGoesOnInIt()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    clara.ask("authorize", {{"user", double(mia.userId())}});
    WAIT_FOR(mia.state("authority").toBool());
    QVERIFY(mia.ask("activate").toBool());
    mia.ask("newDocument");
    mia.ask("keyboard", {{"text", "My "}});
    clara.ask("newDocument");
    QString typed = "My ";
    // Sorting makes the comparison independent of which window came first: the empty text stands
    // before the written one. A page without its field yet counts as "none yet", which keeps it
    // apart from an empty text.
    const auto texts = [&] { // in the order in which they have come
        QStringList found;
        for (const QJsonValue &window : mia.ask("windows").toArray())
            found.append(mia.ask("pageScript",
                                {{"window", window["id"]},
                                    {"script", "(document.querySelector('#text') || {}).value"}})
                             .toString("none yet"));
        found.sort();
        return found;
    };
    // The condition counts as 1 or 0, so the rest goes down only while both pages have their
    // field. She therefore types 20 more letters after the other document is there, however long
    // that takes.
    for (int rest = 20; rest > 0; rest -= texts().size() == 2 && !texts().contains("none yet")) {
        // The letter follows from the length so far: after "My " it is 'a' + 3, a "d". A lost or
        // doubled letter thus breaks the sequence.
        const QString letter(QChar('a' + typed.size() % 26));
        mia.ask("keyboard", {{"text", letter}});
        typed += letter;
        // Ends the loop when one of the pages never gets ready.
        QVERIFY(typed.size() < 2000);
    }
    // One document has every letter and the other none. Nothing went astray when the second one
    // opened.
    QTRY_COMPARE(texts(), QStringList({"", typed}));
}

// The teacher has taken it away for a moment.
void TestOnlineDocuments::writerGoesOnWithTheRightToWrite()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    QVERIFY(teacher.openWith(student));
    QVERIFY(mia.ask("activate").toBool());
    student.clickInPage("#text");
    mia.ask("keyboard", {{"text", "wa"}});
    WAIT_FOR(teacher.text().contains("wa"));

    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    // Without this wait the "x" could still be typed with the right to write.
    WAIT_FOR(!student.mayWrite());
    // This letter must go nowhere. "waffles" in one piece below shows both that it was dropped and
    // that his caret stayed behind "wa".
    mia.ask("keyboard", {{"text", "x"}});
    clara.ask("authorize", {{"user", double(mia.userId())}});
    WAIT_FOR(student.mayWrite());
    mia.ask("keyboard", {{"text", "ffles"}});
    WAIT_FOR(teacher.text().contains("waffles"));
}

// It writes over its own letters, while another one writes.
void TestOnlineDocuments::inputMethodKeepsItsPlace()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady() && student.isReady());
    clara.ask("authorize", {{"user", double(mia.userId())}});
    WAIT_FOR(student.mayWrite());
    QVERIFY(teacher.type("ab"));
    WAIT_FOR(student.text() == "ab");
    teacher.ask("compose", {{"text", "ni"}});
    WAIT_FOR(teacher.text() == "abni");
    // The letter goes in at the very beginning, in front of what is being composed. setRangeText()
    // fires no event, so the handler is called by hand.
    student.script(
        "(text => {text.setRangeText('1', 0, 0, 'end'); text.oninput();})(document.querySelector('#text'))");
    // The student's letter has to arrive while the teacher's composition is still open; only then
    // does its place move.
    QTest::qWait(1000);
    teacher.ask("compose", {{"text", "nihao"}});
    teacher.ask("compose", {{"text", "你好"}, {"isDone", true}});
    // "ni" began at place 2 and now begins at 3. The final text replaces just the composed letters
    // there, so "ab" stays whole and no "ni" is left over.
    WAIT_FOR(teacher.text() == "1ab你好" && student.text() == teacher.text());
}

// Up to five who write at once, with the page's own scripts, on slow lines and with answers that get lost.
// They stand at the end of the text, where somebody else is writing, take back what they wrote and bring it
// again. All have the same text in the end, and every word is whole.
void TestOnlineDocuments::wordsStayWhole()
{
    // Each Writer has its own SharedText and Undo, as a page would, and all run in one page
    // against the real service. exchange() works in two calls: the first sends and stores the
    // answer, the next takes it in, or drops it once in five times. Between the two the writer may
    // go on typing, so answers meet a changed text, and after a lost one the news must not be
    // counted twice. The random numbers start from a fixed seed, so the choices repeat: 1 becomes
    // 48271, which is odd, and the second of the first two writers begins.
    const char *const simulation = R"(
        (async () => {
            const load = name => import(`/client/document/${name}.js`);
            const [{default: SharedText}, {default: Undo}, {apply, between}]
                = await Promise.all(['sharedtext', 'undo', 'edits'].map(load));
            const key = new URLSearchParams(location.search).get('key');
            const ask = async fields => (await fetch('/client/document/service', {method: 'POST',
                headers: {Authorization: `Bearer ${pageToken}`},
                body: JSON.stringify({key, ask: 'sync', ...fields})})).json();
            let seed = 1;
            const below = limit => (seed = seed * 48271 % 2147483647) % limit;

            class Writer {
                constructor(letter, round, answer) {
                    this.letter = letter;
                    this.shared = new SharedText({client: `${letter}${round}`}, () => {});
                    this.undo = new Undo();
                    this.text = this.shared.begin(answer);
                    this.caret = this.text.length;
                    this.word = []; // what is still to be written of it
                }
                type(letters) {
                    const before = this.text;
                    this.text = before.slice(0, this.caret) + letters + before.slice(this.caret);
                    this.caret += letters.length;
                    const edit = between(before, this.text, this.caret);
                    this.undo.wrote(edit, before);
                    this.shared.write(edit);
                }
                goOn() {
                    if (!this.word.length)
                        this.word = [...`[${this.letter.repeat(2 + below(6))}]`];
                    this.type(this.word.shift());
                    if (!this.word.length)
                        this.caret = this.text.length;
                }
                takeBackAndAgain() {
                    for (const isAgain of [false, true]) {
                        const edit = this.undo.step(isAgain, this.text);
                        this.text = apply(this.text, edit);
                        this.shared.write(edit);
                    }
                }
                // The service has the request at once, and the writer its answer some time later, or never.
                async exchange() {
                    if (!this.answer) {
                        const news = this.shared.send();
                        this.answer = await ask({revision: this.shared.revision, ...news});
                        if (news && !this.answer.changes.some(({client}) => client === news.client))
                            throw 'An edit waits for the next request.';
                        return;
                    }
                    if (below(5)) {
                        const {edit, selection} = this.shared.take(this.answer, [this.caret, this.caret]);
                        this.undo.othersWrote(edit);
                        this.text = apply(this.text, edit);
                        [this.caret] = selection;
                    }
                    this.answer = null;
                }
            }

            for (let round = 0; round < 4; ++round) {
                const answer = await ask({isFirst: true});
                const writers = [...'ab😀de'].slice(0, 2 + round).map(letter => new Writer(letter, round, answer));
                for (let step = 0; step < 60 * writers.length; ++step) {
                    const writer = writers[below(writers.length)];
                    if (!below(3))
                        await writer.exchange();
                    else if (!writer.word.length && writer.undo.back.length && !below(8))
                        writer.takeBackAndAgain();
                    else
                        writer.goOn();
                }
                for (const writer of writers) {
                    while (writer.word.length)
                        writer.goOn();
                }
                for (const writer of [...writers, ...writers]) {
                    const {revision} = await ask({isFirst: true});
                    while (writer.answer || !writer.shared.isSaved || writer.shared.revision < revision)
                        await writer.exchange();
                }
                const {text} = await ask({isFirst: true});
                if (writers.some(writer => writer.text !== text) || !/^(\[(a+|b+|(😀)+|d+|e+)\])+$/.test(text))
                    return JSON.stringify([round, text, ...writers.map(writer => writer.text)]);
            }
            return 'whole';
        })())";
    // Rounds 0 to 3 have 2 to 5 writers and 60 steps for each of them, so 120 to 300 steps, all in
    // the same document. About a third of the steps are exchanges. Undo and redo happen only
    // between words. At the end everybody finishes his word, and then the writers exchange in two
    // passes, as those who come later in the first pass can still add what the earlier ones
    // haven't seen.
    TestMember clara(0, *m_cloud);
    Document teacher(clara);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady());
    // A word is a pair of brackets around 2 to 7 times the same letter, and the whole text must
    // consist of such words. One of the letters takes two UTF-16 units, so an edit that cuts
    // through it would show as well. Otherwise the result is the round, the service's text and
    // those of the writers, which the comparison prints.
    QCOMPARE(teacher.resultOf(simulation), "whole");
}

// The service ends and comes back; the relay ends, and lines break.
void TestOnlineDocuments::nothingTypedIsLost()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    QVERIFY(teacher.openWith(student));

    // Read now, as the address goes with the server. The clients know only this port, so the
    // service must come back on it.
    const quint16 port = quint16(QUrl(m_cloud->address()).port());
    m_cloud.reset();
    QVERIFY(teacher.type("A") && student.type("B"));
    WAIT_FOR(student.shows("state").contains("kept here"));
    clara.takePicture("online document without its service");
    mia.ask("cut");
    mia.takePicture("online document waits for its service");
    startCloud(port);
    WAIT_FOR(student.isReady() && student.text() == teacher.text());
    // Both wrote at the beginning of the text while the service was away. Either may come first,
    // but both letters must be there.
    QVERIFY(teacher.text().startsWith("AB") || teacher.text().startsWith("BA"));

    QVERIFY(teacher.type("C"));
    kill(relayOf(TestMember::room()), SIGKILL);
    WAIT_FOR(teacher.isReady() && student.isReady());
    WAIT_FOR(teacher.text().left(3).contains('C') && student.text() == teacher.text());
    // Everything up to and including the "C", "ABC" for example. The next letter must come right
    // behind it, so his caret has to survive the loss of the relay.
    const QString before = teacher.text().left(teacher.text().indexOf('C') + 1);
    QVERIFY(teacher.type("E")); // where he was
    WAIT_FOR(student.text().startsWith(before + 'E'));
    // He types only once he may write again after the break.
    WAIT_FOR(student.mayWrite() && student.type("D"));
    WAIT_FOR(teacher.text().left(5).contains('D'));

    m_cloud.reset();
    // Neither this letter nor the new name below can reach the service before the teacher's client
    // is killed. They come back only if his computer has kept them.
    QVERIFY(teacher.type("F"));
    WAIT_FOR(teacher.text().left(6).contains('F') && teacher.shows("state").contains("kept here"));
    teacher.rename("Our trip");
    clara.kill();
    startCloud(port);
    // The same member with a new client. It has to send what the killed one left behind, so that
    // the student gets it, too.
    TestMember again(0, *m_cloud);
    Document later(again);
    WAIT_FOR(later.isReady() && later.text().left(6).contains('F') && student.text() == later.text());
    WAIT_FOR(student.shows("name") == "Our trip");
}

// A student writes while the service is away and the teacher closes the document. He never opens it again.
void TestOnlineDocuments::lastWordsReachTheOthers()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    QVERIFY(teacher.openWith(student));

    const quint16 port = quint16(QUrl(m_cloud->address()).port());
    m_cloud.reset();
    QVERIFY(student.type("last words "));
    WAIT_FOR(student.text().contains("last words ") && student.shows("state").contains("kept here"));
    // The timer lets script() return before the alert stops the page. Until somebody answers it,
    // the page can't run the code that would send his words.
    student.script("setTimeout(() => alert('The service is away'))"); // the page waits for him
    WAIT_FOR(mia.ask("dialog").isObject());
    teacher.ask("close");
    // The teacher's closing takes the window away from the student as well, even with a dialog
    // open in it.
    WAIT_FOR(student.id().isEmpty() && teacher.id().isEmpty());
    startCloud(port);
    // The server is a new one, so its list holds only what has come since the restart. A part of
    // the words is enough, as they may be spread over several requests.
    const auto isSent = [this] {
        const auto requests = m_cloud->requests("client/document/service");
        return std::any_of(requests.begin(), requests.end(),
            [](const CloudRequest &request) { return request.body.contains("words "); }); // they go in parts
    };
    WAIT_FOR(isSent());
    // With his client gone, the teacher can get the words only from the service.
    mia.kill();
    clara.ask("open", {{"file", Sample}});
    WAIT_FOR(teacher.isReady() && teacher.text().contains("last words "));

    // Who opens it again before they are sent has them once.
    m_cloud.reset();
    QVERIFY(teacher.type("more "));
    WAIT_FOR(teacher.text().contains("more ") && teacher.shows("state").contains("kept here"));
    teacher.ask("close");
    WAIT_FOR(teacher.id().isEmpty());
    startCloud(port);
    clara.ask("open", {{"file", Sample}});
    WAIT_FOR(teacher.isReady() && teacher.shows("state") == "Everything is saved");
    // The words kept on the computer are sent when the document opens again. Were they also put in
    // a second time, the count would be 2.
    QCOMPARE(teacher.text().count("more "), 1);
}

// He may only read the document by the time the service could take his last words, and it has closed.
void TestOnlineDocuments::refusedWordsWaitForTheirWriter()
{
    // This long without a request counts as having given up.
    constexpr int QuietMs = 3000;
    const QString service = "client/document/service";
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    QVERIFY(teacher.openWith(student));
    // Only the document's own service is refused. The rest, such as the change of access below,
    // still gets its usual answers.
    m_cloud->setHandler([service, sample = CoursewareFolder::sample()](const CloudRequest &request) {
        return request.path == service ? CloudAnswer::refused(503) : sample(request);
    });
    QVERIFY(student.type("refused words "));
    WAIT_FOR(student.text().contains("refused words ") && student.shows("state").contains("kept here"));
    // Has to come before the document is closed, because it reads the id from the open window.
    letOthers(Read, teacher, clara);
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    mia.ask("tips");
    teacher.ask("close");
    WAIT_FOR(student.id().isEmpty() && teacher.id().isEmpty());
    // The request is taken by value so that its body can be changed. Without the class, what
    // counts is the access that the author gave, and that is now to read only, so his words are
    // refused for good and not just for the moment.
    m_cloud->setHandler([sample = CoursewareFolder::sample()](CloudRequest request) {
        request.body.replace("\"isInClass\":true", "\"isInClass\":false"); // the class closed it long ago
        return sample(request);
    });

    WAIT_FOR(mia.ask("tips").toArray().contains("What was done in “Field trip.edoc” isn't saved yet. This "
                                                "computer keeps it until you open it again."));
    // Compares the number of requests before and after a quiet time. A client that kept trying
    // would raise it.
    const auto asksNoMore = [&] {
        const int before = m_cloud->requests(service).size();
        QTest::qWait(QuietMs);
        return m_cloud->requests(service).size() == before;
    };
    WAIT_FOR(asksNoMore());

    // He gets the right to write back before it is open again.
    m_cloud->setHandler(CoursewareFolder::sample());
    clara.ask("authorize", {{"user", double(mia.userId())}});
    clara.ask("open", {{"file", Sample}});
    WAIT_FOR(teacher.isReady() && student.isReady() && student.mayWrite());
    // The kept words arrive once he may write again, and just once, in both windows.
    WAIT_FOR(teacher.text().count("refused words ") == 1 && student.text() == teacher.text());
}

// He has opened it from "My files", too.
void TestOnlineDocuments::whoOnlyWatchesWritesNowhereElse()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    // Compared as JSON values, so that a missing answer is neither true nor false and the wait
    // goes on.
    const auto isReadOnly = [&mia](bool expected) {
        return mia.ask("scriptOutside", {{"script", "document.querySelector('#text').readOnly"}})
            == QJsonValue(expected);
    };
    WAIT_FOR(mia.ask("openOutside", {{"file", Sample}}).toBool());
    WAIT_FOR(isReadOnly(false));
    // The same document is now open in class, too, where he has no right to write yet. His window
    // outside must follow that, or he could write around the teacher's decision, until the class
    // closes it again.
    clara.ask("open", {{"file", Sample}});
    WAIT_FOR(isReadOnly(true));
    clara.ask("authorize", {{"user", double(mia.userId())}});
    WAIT_FOR(isReadOnly(false));
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    WAIT_FOR(isReadOnly(true));
    teacher.ask("close");
    WAIT_FOR(isReadOnly(false));
}

// Tries the common scrolling while it is on, while it is off, and when it is switched on again,
// also for somebody who joins in between.
void TestOnlineDocuments::scrollsTogether()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady() && student.isReady());
    teacher.script(
        "(text => {text.value = 'line\\n'.repeat(300); text.oninput();})(document.querySelector('#text'))");
    // 300 lines of "line" and a line break, 5 units each.
    WAIT_FOR(student.text().size() == 1500);

    // His caret stays at the top, so his view must follow the teacher and not his own caret.
    student.script(
        "(text => {text.focus(); text.setSelectionRange(0, 0);})(document.querySelector('#text'))");
    teacher.scrollTo(1000);
    WAIT_FOR(student.isAt(1000));
    teacher.click("checkBox_syncScroll");
    WAIT_FOR(!student.read("checkBox_syncScroll", "checked").toBool());
    WAIT_FOR(student.read("", "enabled").toBool() && !student.mayWrite()); // he reads on by himself
    teacher.scrollTo(200);
    // The beginning of the 56th line, as each takes 5 units. It is in view at place 1000, where he
    // still is, though the teacher has gone to 200.
    const int letter = 5 * 55;
    QVERIFY(student.showsLetter(letter));
    teacher.script("(text => {text.setRangeText('\\n'.repeat(40), 0, 0, 'end'); text.oninput();})"
                   "(document.querySelector('#text'))");
    WAIT_FOR(student.text().size() == 1540);
    // 40 line breaks in front move the letter from 275 to 315. The same line must still be in
    // view, so his scrollTop has to grow along with the text above it.
    QVERIFY(student.showsLetter(letter + 40)); // what he reads stays where it was
    TestMember noah(2, *m_cloud);
    Document late(noah);
    WAIT_FOR(late.isReady());
    QTRY_VERIFY(!late.read("checkBox_syncScroll", "checked").toBool());
    // The latecomer begins at the top, as he isn't to follow the teacher now.
    QVERIFY(student.showsLetter(letter + 40) && late.isAt(0));
    teacher.click("checkBox_syncScroll");
    // Switching it on brings both to where the teacher stands, without her scrolling again.
    WAIT_FOR(student.isAt(200) && late.isAt(200));
    QTRY_VERIFY(late.read("checkBox_syncScroll", "checked").toBool());
}

// With lines that a small window wraps more often.
void TestOnlineDocuments::smallWindowsShowWhatSheWritesAndPointsAt()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud), noah(2, *m_cloud);
    Document teacher(clara), laptop(mia), small(noah);
    // Three widths make the same text wrap differently, so equal pixels would show different
    // lines. What has to agree is the letter in view.
    clara.ask("resize", {{"width", 1920}, {"height", 1080}});
    mia.ask("resize", {{"width", 1366}, {"height", 768}});
    noah.ask("resize", {{"width", 1024}, {"height", 600}});
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady() && laptop.isReady() && small.isReady());
    const QString text = teacher
                             .script("(text => {text.value = Array.from({length: 200}, (_, i) =>"
                                     "`Line ${i} ${'goes on '.repeat(i * 7 % 40)}`).join('\\n');"
                                     "text.oninput(); return text.value;})(document.querySelector('#text'))")
                             .toString();
    const auto allShow = [&](int letter) {
        return teacher.showsLetter(letter) && laptop.showsLetter(letter) && small.showsLetter(letter);
    };
    for (const char *line : {"Line 40 ", "Line 150 ", "Line 90 "}) { // she reads there
        const int letter = text.indexOf(line);
        teacher.beginWith(letter);
        // The second letter lies 60 further on, so that more than the first line has to be in
        // view.
        WAIT_FOR(allShow(letter) && allShow(letter + 60));
    }

    // She points at a word far below, and writes at the end.
    const QJsonValue place
        = teacher.script("(text => [text.offsetLeft + 99, text.offsetTop + text.offsetHeight - 20])"
                         "(document.querySelector('#text'))");
    teacher.ask("clickInPage", {{"at", place}});
    // The click was 20 pixels above the field's lower edge, so the caret must have moved well past
    // the line at the top.
    WAIT_FOR(teacher.caret() > text.indexOf("Line 90 ") + 60 && allShow(teacher.caret()));
    teacher.press("Ctrl+End");
    for (int i = 0; i < 5; ++i) {
        QVERIFY(teacher.type("These are new words. And these, too."));
        teacher.press("Return");
    }
    WAIT_FOR(laptop.text() == teacher.text() && small.text() == teacher.text());
    // The caret stands behind the last line break. One back is the break itself, two back the full
    // stop of the last sentence.
    WAIT_FOR(allShow(teacher.caret() - 2));
    clara.takePicture("document at 1920, 1366 and 1024 pixels");
}

// A picture as text, say.
void TestOnlineDocuments::endlessWordHoldsNobodyUp()
{
    TestMember clara(0, *m_cloud);
    Document teacher(clara);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady());
    // Only the handler for a moved selection is timed, after a line of 100000 letters without a
    // space has been put in.
    const double ms = teacher
                          .script("(text => {text.value = 'a'.repeat(100000) + '\\n'; text.oninput();"
                                  "const begin = performance.now(); document.onselectionchange();"
                                  "return performance.now() - begin;})(document.querySelector('#text'))")
                          .toDouble();
    QVERIFY2(ms < 1000, qPrintable(QString::number(ms)));
}

// Who may write may do so with a program of his own: in any number of places at once, for a text long past.
void TestOnlineDocuments::endlessEditsHoldNobodyUp()
{
    // An edit is a list in which a number passes over letters and a string is put in: places(2) is
    // [1, '-', 1, '-'], two dashes, each behind one letter. The script sends one edit with far
    // more places than the text of 20000 letters has, then seven with 4000 each, then one from
    // each of 100 other clients. The last one, with 5000 places, still names the revision from
    // before those 100.
    const char *const attack = R"(
        (async () => {
            const key = new URLSearchParams(location.search).get('key');
            const send = async (number, revision, edit, client = 'his') =>
                (await fetch('/client/document/service', {
                    method: 'POST', headers: {Authorization: `Bearer ${pageToken}`},
                    body: JSON.stringify({key, ask: 'sync', client, number, revision, edit})})).json();
            const places = count => Array.from({length: 2 * count}, (_, i) => i % 2 ? '-' : 1);
            let {revision} = await send(1, 0, ['A line of this text\n'.repeat(1000)]);
            await send(2, revision, places(100000)).catch(() => {});
            for (let number = 3; number < 10; ++number)
                ({revision} = await send(number, revision, places(4000)));
            await Promise.all(Array.from({length: 100}, (_, i) => send(1, revision, ['+'], `other ${i}`)));
            const {changes} = await send(10, revision, places(5000)); // he is to fit it in himself
            return changes.some(({number}) => number === 10) ? 'taken' : 'left to him';
        })())";
    TestMember clara(0, *m_cloud);
    Document teacher(clara);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady());
    // The service may decline to fit an old edit with so many places into the newer text. Then
    // number 10 isn't among the changes it returns.
    QCOMPARE(teacher.resultOf(attack), "left to him");
    // The edits before it did count: the 100 others each put a "+" at the beginning, and behind
    // them comes the first letter with its dash.
    WAIT_FOR(teacher.text().startsWith(QString(100, '+') + "A-"));
}

void TestOnlineDocuments::versionsAndDownloads()
{
    TestMember clara(0, *m_cloud);
    Document teacher(clara);
    QTemporaryDir stick;
    clara.ask("saveFilesIn", {{"folder", stick.path()}});
    clara.ask("open", {{"file", Sample}});
    WAIT_FOR(teacher.isReady());
    clara.ask("fullScreen", {{"on", true}}); // and the keys still write in the text
    QVERIFY(teacher.type("New "));
    WAIT_FOR(teacher.text().startsWith("New "));
    clara.ask("fullScreen", {{"on", false}});
    teacher.clickInPage("#history");
    // The list of versions names who wrote them.
    WAIT_FOR(teacher.shows("versions").contains("Clara Weiss"));
    // The click on the history must not take the caret out of the text: these letters continue
    // right behind "New ".
    QVERIFY(teacher.type("and "));
    WAIT_FOR(teacher.text().startsWith("New and "));
    clara.takePicture("online document, versions");
    teacher.pressButton("#versions li:last-child button");
    WAIT_FOR(clara.ask("windows").toArray().size() == 2);
    const QJsonValue version = clara.ask("windows")[1];
    QVERIFY(QRegularExpression("^Field trip, \\d{4}-\\d\\d-\\d\\d ")
                .match(version["name"].toString())
                .hasMatch());
    // An earlier version opens in a CodeMirror editor, not in the document's page. Until that
    // editor exists the expression gives null, and the waits below go on.
    const auto editor = [&](const char *expression) {
        const QString script = QString("(editor => editor && editor.CodeMirror.%1)"
                                       "(document.querySelector('.CodeMirror'))")
                                   .arg(expression);
        return clara.ask("pageScript", {{"window", version["id"]}, {"script", script}});
    };
    WAIT_FOR(editor("getValue()").toString().contains("8:30"));
    QTRY_VERIFY(editor("getOption('readOnly')").toBool());
    // An earlier version is there to be read, so its window offers no saving.
    QVERIFY(!clara.ask("read", {{"window", version["id"]}, {"widget", "btn_save"}, {"property", "visible"}})
                 .toBool());
    clara.takePicture("online document, earlier version");

    clara.ask("tips");
    teacher.pressButton("#download");
    WAIT_FOR(clara.ask("dialog").isObject());
    clara.takePicture("online document, folder");
    clara.tell("press", {{"button", "Choose"}});
    // Empty as long as the file can't be opened, so the comparison is tried again until the
    // download is there.
    const auto downloaded = [&stick] {
        QFile file(stick.filePath("Field trip.txt"));
        return file.open(QIODevice::ReadOnly) ? QString(file.readAll()) : QString();
    };
    QTRY_COMPARE(downloaded(), teacher.text());
    QTRY_VERIFY(clara.ask("tips").toArray().contains("“Field trip.txt” is in the folder that you chose."));

    // The document has been open for longer than its token holds. And the next download fails.
    const auto tokenOf = [](const CloudRequest &request) { return request.headers.value("authorization"); };
    // The token that the page uses now. From here on the service refuses it, as it would one that
    // has run out.
    const QByteArray old = tokenOf(m_cloud->requests("client/document/service").last());
    // Files are checked first, so the download fails whichever token it brings. Any other request
    // succeeds with a new token only.
    m_cloud->setHandler([=, sample = CoursewareFolder::sample()](const CloudRequest &request) {
        if (request.path.startsWith("client/document/files/"))
            return CloudAnswer::notFound();
        return tokenOf(request) == old ? CloudAnswer::refused(401) : sample(request);
    });
    QVERIFY(teacher.type("later"));
    // Can come about only if the page got itself a new token and sent the refused words again.
    WAIT_FOR(teacher.shows("state") == "Everything is saved");
    teacher.pressButton("#download");
    WAIT_FOR(clara.ask("dialog").isObject());
    clara.tell("press", {{"button", "Choose"}});
    QTRY_VERIFY(clara.ask("tips").toArray().contains("The download failed."));
    m_cloud->setHandler(CoursewareFolder::sample());
}

void TestOnlineDocuments::onlyTeacherAndOpenerClose()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    clara.ask("electronic");
    Document teacher(clara), student(mia);
    clara.ask("open", {{"file", Sample}});
    WAIT_FOR(teacher.isReady() && student.isReady());
    QVERIFY(teacher.read("checkBox_syncScroll", "visible").toBool());
    clara.ask("authorize", {{"user", double(mia.userId())}});
    WAIT_FOR(student.mayWrite());
    // The click goes 18 pixels in from the right end of the title bar. The student may write at
    // this point, and even so it must not close the window.
    const int width = student.read("SharingWidgetTitleBar", "width").toInt();
    student.ask("click", {{"widget", "SharingWidgetTitleBar"}, {"at", QJsonArray{width - 18, 12}}});
    // Time for a wrong closing to take effect before the window is looked at.
    QTest::qWait(300);
    mia.takePicture("online document not closed");
    QTRY_COMPARE(clara.ask("audit"), QJsonValue(QJsonArray()));
    QVERIFY(student.isReady());
    teacher.ask("close");
    WAIT_FOR(student.id().isEmpty());
}

// With who may close nothing any more, and alone has it.
void TestOnlineDocuments::refusedOneDoesNotStay()
{
    // Set before anybody asks for a document, so that the student's first request to create one
    // fails.
    m_cloud->setAnswers(CloudApi::OnlineDocCreate, {CloudAnswer::failure(104)});
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document student(mia);
    letWrite(clara, mia);
    mia.ask("newDocument");
    const auto windows = [&mia] { return mia.ask("windows").toArray().size(); };
    // The window stays at first, with a message in it, so that he learns why there is no document.
    QTRY_VERIFY(windows() == 1 && !student.read("label_message", "text").toString().isEmpty());
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    // Without the right to write he couldn't close the window himself, and nobody else has it. It
    // must go by itself when the right is taken away.
    QTRY_COMPARE(windows(), 0);
}

QTEST_MAIN(TestOnlineDocuments)

#include "tst_onlinedocuments.moc"
