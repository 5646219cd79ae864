#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>

#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QRegularExpression>
#include <QSet>
#include <QTemporaryDir>
#include <QTest>
#include <QUrl>

#include <csignal>

namespace {

const QString Sample = QStringLiteral("Field trip.edoc");

// An online document in the hands of one member.
class Document final : public FirstWindow
{
public:
    using FirstWindow::FirstWindow;

    bool isReady() { return !id().isEmpty() && !shows("user").isEmpty(); }
    QString shows(const char *element) // the page's
    {
        return script(
            QString(
                "(({value, textContent}) => value || textContent || '')(document.querySelector('#%1') || {})")
                .arg(element))
            .toString();
    }
    QString text() { return shows("text"); }
    QString title() { return m_member.window(id())["name"].toString(); }
    void press(const char *button) // once it is there
    {
        const QString pressed = QString("(button => button ? (button.click(), true) : false)"
                                        "(document.querySelector('%1'))")
                                    .arg(button);
        QTRY_VERIFY2(script(pressed).toBool(), button);
    }
    void clickInPage(const char *element) { ask("clickInPage", {{"element", element}}); }
    bool openWith(Document &student) // who may write, too
    {
        m_member.ask("open", {{"file", Sample}});
        if (!QTest::qWaitFor([&] { return isReady() && student.isReady(); }, Patience))
            return false;
        m_member.ask("authorize", {{"user", double(student.m_member.userId())}});
        return QTest::qWaitFor([&] { return student.mayWrite(); }, Patience);
    }
    bool mayWrite()
    {
        return read("", "enabled").toBool() && !script("document.querySelector('#text').readOnly").toBool();
    }
    bool type(const QString &text)
    {
        return m_member.ask("activate").toBool() && ask("typeInPage", {{"text", text}}).toBool();
    }
    void scrollTo(int place) { script(QString("document.querySelector('#text').scrollTop = %1").arg(place)); }
    bool isAt(int place) // roughly: the browser rounds the places of a scaled page
    {
        return qAbs(script("document.querySelector('#text').scrollTop").toDouble() - place) < 3;
    }
    void rename(const QString &name)
    {
        script(QString("(name => {name.value = '%1'; name.dispatchEvent(new Event('change'));})"
                       "(document.querySelector('#name'))")
                   .arg(name));
    }
};

} // namespace

#define WAIT_FOR(condition) QVERIFY(QTest::qWaitFor([&] { return condition; }, Patience))

class TestOnlineDocuments : public QObject
{
    Q_OBJECT

public:
    TestOnlineDocuments() { qputenv("XDG_DATA_HOME", m_disk.path().toLocal8Bit()); }

private slots:
    void initTestCase() { startCloud(0); }
    void classWritesANewOne();
    void eachNewOneIsItsOwn();
    void inputMethodKeepsItsPlace();
    void editsFitTogether();
    void nothingTypedIsLost();
    void lastWordsReachTheOthers();
    void refusedWordsWaitForTheirWriter();
    void scrollsTogether();
    void endlessWordHoldsNobodyUp();
    void versionsAndDownloads();
    void onlyTeacherAndOpenerClose();
    void refusedOneDoesNotStay();

private:
    void startCloud(quint16 port)
    {
        m_cloud = std::make_unique<CloudServer>(port);
        m_cloud->setHandler(CoursewareFolder::sample());
    }
    // By its author. Until others get authority.
    void letOthersOnlyRead(Document &document, const TestMember &author)
    {
        QNetworkRequest access(QUrl(m_cloud->address() + '/' + CloudApi::OnlineDocAccess));
        access.setHeader(QNetworkRequest::ContentTypeHeader, "application/x-www-form-urlencoded");
        const QString form = QString("UID=%1&publicType=1&fileId=").arg(author.userId());
        QNetworkReply *reply = m_network.post(access, (form + document.id().section('-', 0, 0)).toUtf8());
        QTRY_VERIFY(reply->isFinished());
    }

    QNetworkAccessManager m_network;
    const QTemporaryDir m_disk;
    std::unique_ptr<CloudServer> m_cloud;
};

void TestOnlineDocuments::classWritesANewOne()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady() && student.isReady());
    QCOMPARE(teacher.shows("user"), "Clara Weiss");
    QCOMPARE(student.shows("user"), "Mia Berg");
    QVERIFY(!student.mayWrite());
    clara.ask("authorize", {{"user", double(mia.userId())}});
    WAIT_FOR(student.mayWrite());

    QVERIFY(teacher.type("one "));
    QVERIFY(student.type("two "));
    QVERIFY(teacher.type("three"));
    WAIT_FOR(teacher.text().size() == 13 && student.text() == teacher.text());
    clara.takePicture("online document");
    mia.takePicture("online document, student");
    QTRY_COMPARE(clara.ask("audit"), QJsonValue(QJsonArray()));

    // Each takes back his own, whatever the others have written since.
    teacher.ask("typeInPage", {{"key", "Ctrl+Z"}});
    WAIT_FOR(!student.text().contains("three") && student.text().contains("two "));
    QVERIFY(student.type("2025"));
    WAIT_FOR(teacher.text().contains("2025"));
    teacher.ask("typeInPage", {{"key", "Ctrl+Y"}});
    WAIT_FOR(student.text().contains("three"));
    QTRY_COMPARE(student.text().size(), 17);

    // One stands in the name meanwhile, and leaves it as it is.
    student.clickInPage("#name");
    teacher.rename("Our story");
    WAIT_FOR(student.title() == "Our story.edoc" && teacher.title() == "Our story.edoc");
    student.clickInPage("#text");
    WAIT_FOR(student.shows("name") == "Our story");

    // As from outside the class, which has the old name.
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    WAIT_FOR(!student.mayWrite());
    student.rename("Our book");
    WAIT_FOR(teacher.title() == "Our book.edoc");
    teacher.click("checkBox_syncScroll");
    WAIT_FOR(!student.read("checkBox_syncScroll", "checked").toBool());
    QTest::qWait(500);
    QCOMPARE(student.title(), "Our book.edoc");
    clara.ask("authorize", {{"user", double(mia.userId())}});
    TestMember noah(2, *m_cloud);
    Document late(noah);
    WAIT_FOR(late.isReady());
    WAIT_FOR(late.title() == "Our book.edoc");
    QTRY_COMPARE(late.text(), teacher.text());

    // One moves the window before he has heard of its new name.
    const pid_t relay = relayOf(TestMember::room());
    ::kill(relay, SIGSTOP);
    clara.ask("drag",
        {{"widget", "SharingWidgetTitleBar"}, {"path", QJsonArray{QJsonArray{90, 10}, QJsonArray{120, 40}}}});
    student.rename("Our novel");
    WAIT_FOR(student.title() == "Our novel.edoc" && teacher.title() == "Our novel.edoc");
    ::kill(relay, SIGCONT);
    QTest::qWait(1000);
    for (Document *document : {&teacher, &student, &late})
        QCOMPARE(document->title(), "Our novel.edoc");

    // Its author lets the others only read, until one gets authority.
    letOthersOnlyRead(teacher, clara);
    WAIT_FOR(!student.mayWrite() && student.shows("state").contains("only read"));
    QVERIFY(teacher.mayWrite());
    clara.ask("authorize", {{"user", double(noah.userId())}});
    WAIT_FOR(student.mayWrite() && late.mayWrite());
}

// Opened before the service has answered for the first, and more than a browser has connections.
void TestOnlineDocuments::eachNewOneIsItsOwn()
{
    constexpr int Count = 8;
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    for (int i = 0; i < Count; ++i)
        clara.ask("newDocument");
    const auto windows = [](TestMember &member) { return member.ask("windows").toArray(); };
    WAIT_FOR(windows(mia).size() == Count);
    QSet<QString> ids;
    for (const QJsonValue &window : windows(clara))
        ids.insert(window["id"].toString());
    QCOMPARE(ids.size(), Count);
    const auto isReady = [&](const QJsonValue &window) {
        return mia.ask("pageScript",
                      {{"window", window["id"]}, {"script", "document.querySelector('#user')?.textContent"}})
                   .toString()
            == "Mia Berg";
    };
    for (const QJsonValue &window : windows(mia))
        WAIT_FOR(isReady(window));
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
    student.script(
        "(text => {text.setRangeText('1', 0, 0, 'end'); text.oninput();})(document.querySelector('#text'))");
    QTest::qWait(1000);
    teacher.ask("compose", {{"text", "nihao"}});
    teacher.ask("compose", {{"text", "你好"}, {"isDone", true}});
    WAIT_FOR(teacher.text() == "1ab你好" && student.text() == teacher.text());
}

// Four who write at once, on slow lines and with answers that get lost: all have the same text in the end,
// and every letter that nobody has taken out.
void TestOnlineDocuments::editsFitTogether()
{
    const char *const simulation = R"(
        (async () => {
            const {default: SharedText} = await import('/client/document/sharedtext.js');
            const {apply, between} = await import('/client/document/edits.js');
            let seed = 1;
            const below = limit => (seed = seed * 48271 % 2147483647) % limit;
            for (let round = 0; round < 300; ++round) {
                const log = [];
                let letters = 0, text = '';
                const numbers = {};
                const writers = [0, 1, 2, 3].map(i => ({shared: new SharedText({client: i + 1}, () => {}), shown: ''}));
                const exchange = (writer, isLost) => {
                    const {revision, news} = {revision: writer.shared.revision, news: writer.shared.news};
                    if (news && revision === log.length && !(news.number <= numbers[news.client])) {
                        text = apply(text, news.edit);
                        numbers[news.client] = news.number;
                        log.push(JSON.parse(JSON.stringify(news)));
                    }
                    if (!isLost) {
                        for (const edit of writer.shared.take({revision: log.length, changes: log.slice(revision)}))
                            writer.shown = apply(writer.shown, edit);
                    }
                };
                for (let step = 0; step < 60; ++step) {
                    const writer = writers[below(4)];
                    if (below(3)) {
                        const at = below(writer.shown.length + 1);
                        const gone = round % 2 ? below(4) : 0;
                        const isNew = below(4) > 0;
                        const next = writer.shown.slice(0, at) + (isNew ? 'ab😀'.slice(0, 1 + below(2)) : '')
                            + writer.shown.slice(at + gone);
                        letters += next.length - writer.shown.length;
                        writer.shared.write(between(writer.shown, next, at + (isNew ? 1 : 0)));
                        writer.shown = next;
                    } else {
                        exchange(writer, below(4) === 0);
                    }
                }
                for (let i = 0; i < 40; ++i)
                    exchange(writers[i % 4], false);
                if (writers.some(({shown}) => shown !== text) || (round % 2 === 0 && text.length !== letters))
                    return `round ${round}: ${JSON.stringify([text, letters, ...writers.map(({shown}) => shown)])}`;
            }
            return 'equal';
        })().catch(String).then(result => { window.result = result; });
        1)";
    TestMember clara(0, *m_cloud);
    Document teacher(clara);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady());
    teacher.script(simulation);
    WAIT_FOR(!teacher.script("window.result || ''").toString().isEmpty());
    QCOMPARE(teacher.script("window.result").toString(), "equal");
}

// The service ends and comes back; the relay ends, and lines break.
void TestOnlineDocuments::nothingTypedIsLost()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    QVERIFY(teacher.openWith(student));

    const quint16 port = quint16(QUrl(m_cloud->address()).port());
    m_cloud.reset();
    QVERIFY(teacher.type("A") && student.type("B"));
    WAIT_FOR(student.shows("state").contains("kept here"));
    clara.takePicture("online document without its service");
    mia.ask("cut");
    mia.takePicture("online document waits for its service");
    startCloud(port);
    WAIT_FOR(student.isReady() && student.text() == teacher.text());
    QVERIFY(teacher.text().startsWith("AB") || teacher.text().startsWith("BA"));

    QVERIFY(teacher.type("C"));
    kill(relayOf(TestMember::room()), SIGKILL);
    WAIT_FOR(teacher.isReady() && student.isReady());
    WAIT_FOR(teacher.text().left(3).contains('C') && student.text() == teacher.text());
    const QString before = teacher.text().left(teacher.text().indexOf('C') + 1);
    QVERIFY(teacher.type("E")); // where he was
    WAIT_FOR(student.text().startsWith(before + 'E'));
    WAIT_FOR(student.mayWrite() && student.type("D"));
    WAIT_FOR(teacher.text().left(5).contains('D'));

    m_cloud.reset();
    QVERIFY(teacher.type("F"));
    WAIT_FOR(teacher.text().left(6).contains('F') && teacher.shows("state").contains("kept here"));
    clara.kill();
    startCloud(port);
    TestMember again(0, *m_cloud);
    Document later(again);
    WAIT_FOR(later.isReady() && later.text().left(6).contains('F') && student.text() == later.text());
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
    teacher.ask("close");
    WAIT_FOR(student.id().isEmpty() && teacher.id().isEmpty());
    startCloud(port);
    const auto isSent = [this] {
        const auto requests = m_cloud->requests("client/document/service");
        return std::any_of(requests.begin(), requests.end(),
            [](const CloudRequest &request) { return request.body.contains("words "); }); // they go in parts
    };
    WAIT_FOR(isSent());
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
    QCOMPARE(teacher.text().count("more "), 1);
}

// He may only read the document by the time the service could take his last words, and it has closed.
void TestOnlineDocuments::refusedWordsWaitForTheirWriter()
{
    constexpr int QuietMs = 3000;
    const QString service = "client/document/service";
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    QVERIFY(teacher.openWith(student));
    m_cloud->setHandler([service, sample = CoursewareFolder::sample()](const CloudRequest &request) {
        return request.path == service ? CloudAnswer::refused(503) : sample(request);
    });
    QVERIFY(student.type("refused words "));
    WAIT_FOR(student.text().contains("refused words ") && student.shows("state").contains("kept here"));
    letOthersOnlyRead(teacher, clara);
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    mia.ask("tips");
    teacher.ask("close");
    WAIT_FOR(student.id().isEmpty() && teacher.id().isEmpty());
    m_cloud->setHandler(CoursewareFolder::sample());

    WAIT_FOR(mia.ask("tips").toArray().contains("What you did in “Field trip.edoc” isn't saved yet. This "
                                                "computer keeps it until you open it again."));
    const auto asksNoMore = [&] {
        const int before = m_cloud->requests(service).size();
        QTest::qWait(QuietMs);
        return m_cloud->requests(service).size() == before;
    };
    WAIT_FOR(asksNoMore());
    QVERIFY(teacher.openWith(student));
    WAIT_FOR(teacher.text().count("refused words ") == 1 && student.text() == teacher.text());
}

void TestOnlineDocuments::scrollsTogether()
{
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document teacher(clara), student(mia);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady() && student.isReady());
    teacher.script(
        "(text => {text.value = 'line\\n'.repeat(300); text.oninput();})(document.querySelector('#text'))");
    WAIT_FOR(student.text().size() == 1500);

    teacher.scrollTo(1000);
    WAIT_FOR(student.isAt(1000));
    teacher.click("checkBox_syncScroll");
    WAIT_FOR(!student.read("checkBox_syncScroll", "checked").toBool());
    teacher.scrollTo(200);
    TestMember noah(2, *m_cloud);
    Document late(noah);
    WAIT_FOR(late.isReady());
    QTRY_VERIFY(!late.read("checkBox_syncScroll", "checked").toBool());
    QVERIFY(student.isAt(1000) && late.isAt(0));
    teacher.click("checkBox_syncScroll");
    WAIT_FOR(student.isAt(200) && late.isAt(200));
    QTRY_VERIFY(late.read("checkBox_syncScroll", "checked").toBool());
}

// A picture as text, say.
void TestOnlineDocuments::endlessWordHoldsNobodyUp()
{
    TestMember clara(0, *m_cloud);
    Document teacher(clara);
    clara.ask("newDocument");
    WAIT_FOR(teacher.isReady());
    const double ms = teacher
                          .script("(text => {text.value = 'a'.repeat(100000) + '\\n'; text.oninput();"
                                  "const begin = performance.now(); document.onselectionchange();"
                                  "return performance.now() - begin;})(document.querySelector('#text'))")
                          .toDouble();
    QVERIFY2(ms < 1000, qPrintable(QString::number(ms)));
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
    teacher.press("#history");
    WAIT_FOR(teacher.shows("versions").contains("Clara Weiss"));
    clara.takePicture("online document, versions");
    teacher.press("#versions li:last-child button");
    WAIT_FOR(clara.ask("windows").toArray().size() == 2);
    const QJsonValue version = clara.ask("windows")[1];
    QVERIFY(QRegularExpression("^Field trip, \\d{4}-\\d\\d-\\d\\d ")
                .match(version["name"].toString())
                .hasMatch());
    const auto editor = [&](const char *expression) {
        const QString script = QString("(editor => editor && editor.CodeMirror.%1)"
                                       "(document.querySelector('.CodeMirror'))")
                                   .arg(expression);
        return clara.ask("pageScript", {{"window", version["id"]}, {"script", script}});
    };
    WAIT_FOR(editor("getValue()").toString().contains("8:30"));
    QTRY_VERIFY(editor("getOption('readOnly')").toBool());
    QVERIFY(!clara.ask("read", {{"window", version["id"]}, {"widget", "btn_save"}, {"property", "visible"}})
                 .toBool());
    clara.takePicture("online document, earlier version");

    teacher.press("#download");
    WAIT_FOR(clara.ask("dialog").isObject());
    clara.takePicture("online document, folder");
    clara.tell("press", {{"button", "Choose"}});
    const auto downloaded = [&stick] {
        QFile file(stick.filePath("Field trip.txt"));
        return file.open(QIODevice::ReadOnly) ? QString(file.readAll()) : QString();
    };
    QTRY_COMPARE(downloaded(), teacher.text());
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
    const int width = student.read("SharingWidgetTitleBar", "width").toInt();
    student.ask("click", {{"widget", "SharingWidgetTitleBar"}, {"at", QJsonArray{width - 18, 12}}});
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
    m_cloud->setAnswers(CloudApi::OnlineDocCreate, {CloudAnswer::failure(104)});
    TestMember clara(0, *m_cloud), mia(1, *m_cloud);
    Document student(mia);
    clara.ask("authorize", {{"user", double(mia.userId())}});
    QTRY_VERIFY(mia.state("authority").toBool());
    mia.ask("newDocument");
    const auto windows = [&mia] { return mia.ask("windows").toArray().size(); };
    QTRY_VERIFY(windows() == 1 && !student.read("label_message", "text").toString().isEmpty());
    clara.ask("authorize", {{"user", double(mia.userId())}, {"on", false}});
    QTRY_COMPARE(windows(), 0);
}

QTEST_MAIN(TestOnlineDocuments)

#include "tst_onlinedocuments.moc"
