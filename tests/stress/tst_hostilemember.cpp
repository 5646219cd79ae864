#include <support/guest.h>
#include <support/relay.h>
#include <support/testmember.h>

#include <cloud/cloudserver.h>
#include <cloud/coursewarefolder.h>
#include <KvoBase/cloudapi.h>
#include <KvoPainter/edbfile.h>

#include <QTest>

#include <sys/resource.h>

// A student whose program is his own, among real members.
class TestHostileMember : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase() { m_cloud.setHandler(m_folder); }
    void changesNothingAtOthers();
    void holdsNobodyByWhatHeSays();
    void boardsTakeOnlySoMuch_data();
    void boardsTakeOnlySoMuch();
    void boardFilesHoldOnlySoMuch();
    void pagesOfOthersGetNoAnswer();
    void opensNothingInOthersNames();
    void leadsNobody();
    void getsNoTokenForHisPage();
    void keepsNobodyOut_data();
    void keepsNobodyOut();

private:
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    CloudServer m_cloud;
};

Q_DECLARE_METATYPE(BoardEdit)

static const QJsonObject Page{{"window", "page"}};

// All that this member sees of the class, with the text in the window "code".
static QJsonObject view(TestMember &member, const QString &code)
{
    QJsonObject view = member.ask("common").toObject();
    for (const QJsonValue &window : member.ask("windows").toArray()) {
        const QString id = window["id"].toString();
        view.insert("status of " + id, member.ask("windowStatus", {{"window", id}}));
    }
    const QString text = "document.querySelector('.CodeMirror').CodeMirror.getValue()";
    view.insert("code", member.ask("pageScript", {{"window", code}, {"script", text}}));
    return view;
}

// What others have said of windows, boards and texts, in his own name.
static std::vector<Message> repeated(const std::vector<Message> &heard)
{
    std::vector<Message> words;
    for (const Message &message : heard) {
        if (message.kind == Message::Status || message.kind == Message::AntMove
            || message.kind == Message::Stroke)
            words.push_back({message.kind, message.name, message.data});
    }
    return words;
}

static std::vector<Message> endOfAll(const std::vector<Message> &words)
{
    std::vector<Message> end;
    for (const Message &message : words) {
        if (message.kind == Message::Stroke)
            end.push_back({Message::ClearStrokes, message.name});
        if (message.kind == Message::Status)
            end.push_back({Message::Status, message.name});
    }
    return end;
}

static bool sees(TestMember &member, quint64 uid)
{
    return waitUntil([&] { return member.state("members").toArray().contains(double(uid)); });
}

// Until he has heard of it.
static bool authorize(TestMember &teacher, Guest &student, quint64 uid)
{
    if (!sees(teacher, uid))
        return false;
    teacher.ask("authorize", {{"user", double(uid)}});
    return waitUntil([&] {
        const std::vector<Message> heard = student.messagesUntilNow();
        return std::any_of(heard.begin(), heard.end(),
            [](const Message &message) { return message.kind == Message::Authority; });
    });
}

constexpr quint64 Uid = 1009; // of the hostile one

// With authority, in a class of this teacher alone.
static std::unique_ptr<Guest> intruderOf(TestMember &teacher)
{
    if (!waitUntil([&] { return teacher.state("members").toArray().size() == 1; }))
        return nullptr;
    auto hostile = std::make_unique<Guest>(intrude(TestMember::room()), Uid, ClassroomSession::Student);
    return authorize(teacher, *hostile, Uid) ? std::move(hostile) : nullptr;
}

void TestHostileMember::changesNothingAtOthers()
{
    TestMember teacher(0, m_cloud), student(1, m_cloud);
    TestMember *const members[] = {&teacher, &student};
    teacher.ask("newCodeFile");
    FirstWindow editor(teacher);
    QTRY_VERIFY(editor.read("checkBox_syncScroll", "enabled").toBool());
    const QString code = editor.id();
    const auto type = [&](const char *text) {
        return teacher.ask("activate").toBool()
            && teacher.ask("typeInPage", {{"window", code}, {"text", text}}).toBool();
    };

    auto connection = intrude(TestMember::room());
    QVERIFY(connection);
    Guest hostile(std::move(connection), Uid, ClassroomSession::Student);

    // He listens while the teacher works.
    QVERIFY(type("one"));
    teacher.ask("share", Page);
    teacher.ask("scribble", {{"window", "page"}, {"times", 3}, {"dots", true}});
    teacher.ask("turnTo", {{"window", "page"}, {"page", 1}});
    teacher.ask("showImage", {{"window", "photo"}, {"src", "homework/page1.png"}});
    for (const char *file :
        {"The water cycle.pdf", "Volcanoes.pptx", "School fair.xlsx", "Drawing together.eda"})
        teacher.ask("open", {{"file", file}});
    QTRY_COMPARE(student.ask("windows").toArray().size(), 7);
    QTRY_VERIFY(student.ask("hasInk", Page).toBool());
    QTRY_COMPARE(
        view(student, code)["code"].toString(), QString("one")); // a page takes in keys in its own time
    std::vector<Message> heard = hostile.messagesUntilNow();
    for (const Message &message : heard) {
        if (message.kind == Message::ChannelFilled)
            hostile.send({{Message::OpenChannel, message.name}});
    }
    const std::vector<Message> strokes = hostile.messagesUntilNow();
    heard.insert(heard.end(), strokes.begin(), strokes.end());
    const std::vector<Message> words = repeated(heard);
    for (const auto kind : {Message::Status, Message::AntMove, Message::Stroke}) {
        QVERIFY(std::any_of(
            words.begin(), words.end(), [kind](const Message &message) { return message.kind == kind; }));
    }

    // The teacher goes on, until all that was opened stands still.
    teacher.ask("turnTo", {{"window", "page"}, {"page", 2}});
    QJsonObject before[2];
    const auto isStill = [&] {
        const QJsonObject last[] = {before[0], before[1]};
        QTest::qWait(500);
        for (int i = 0; i < 2; ++i)
            before[i] = view(*members[i], code);
        return before[0] == last[0] && before[1] == last[1];
    };
    QTRY_VERIFY(isStill());

    hostile.send(words);
    hostile.send(endOfAll(words));
    hostile.messagesUntilNow();
    // Who sees the next one come has heard all that was said before.
    const Guest next(intrude(TestMember::room()), Uid + 1, ClassroomSession::Student);
    for (int i = 0; i < 2; ++i) {
        QVERIFY(sees(*members[i], Uid + 1));
        QCOMPARE(view(*members[i], code), before[i]);
    }

    // With authority the same words count.
    QVERIFY(authorize(teacher, hostile, Uid));
    hostile.send(words);
    for (TestMember *member : members)
        QTRY_COMPARE(member->ask("page", Page).toInt(), 1);
    hostile.send(endOfAll(words));
    for (TestMember *member : members) {
        QTRY_COMPARE(member->ask("windows").toArray().size(), 1);
        QCOMPARE(member->ask("windows")[0]["id"].toString(), code); // no student closes a teacher's text
    }
}

// With authority too he opens windows as his own only: in hers a page would run as the teacher's.
void TestHostileMember::opensNothingInOthersNames()
{
    TestMember teacher(0, m_cloud);
    const std::unique_ptr<Guest> hostile = intruderOf(teacher);
    QVERIFY(hostile);

    constexpr int Plain = 1000, Homework = 12; // Plain: the tests' own, see TestShareWidget
    const QByteArray firstPage(sizeof(qint32), '\0');
    const auto say = [&hostile](const QByteArray &id, const QByteArray &status) {
        hostile->send({{Message::Status, "newSharewidget!&" + id + "!&0!&0", status}});
    };
    const auto inHerName
        = [&](const QByteArray &id, int type) { return windowStatus(id, firstPage, type, teacher.userId()); };
    Guest watcher(intrude(TestMember::room()), Uid + 1, ClassroomSession::Student);
    watcher.heardUntilNow();
    say("long", inHerName("long", Plain).replace("name", QByteArray(9000, 'n')));
    const QByteArrayList beginnings{QByteArray(8, '\0'), QByteArray(100, '\0'),
        windowStatus("other", {}, Homework, Uid), windowStatus("3", {}, 0, Uid)};
    for (int i = 0; i < beginnings.size(); ++i) {
        const QByteArray id = QByteArray::number(i);
        say(id, beginnings[i]);
        say(id, inHerName(id, Homework));
    }
    say("own", windowStatus("own", firstPage, Plain, Uid)); // comes after them
    QTRY_COMPARE(teacher.ask("windows").toArray().size(), 1);
    const QStringList heard = watcher.heardUntilNow();
    QVERIFY2(heard.size() == 1 && heard[0].contains("own"), qPrintable(heard.join('\n')));
}

// With authority he starts a practice in which he would work in the teacher's browser, and windows that
// nobody sees: with so many open, her own files would close again.
void TestHostileMember::leadsNobody()
{
    TestMember teacher(0, m_cloud);
    const std::unique_ptr<Guest> hostile = intruderOf(teacher);
    QVERIFY(hostile);

    constexpr int Practice = 28, Unknown = 999, Plain = 1000;
    const auto say = [&hostile](const QByteArray &id, const QByteArray &content, int type) {
        hostile->send(
            {{Message::Status, "newSharewidget!&" + id + "!&0!&0", windowStatus(id, content, type, Uid)}});
    };
    const quint64 shown = teacher.userId();
    say("multwebshare",
        QByteArray("http://127.0.0.1:1/\0\0\0\1\0\0\0", 26)
            + QByteArray(reinterpret_cast<const char *>(&shown), sizeof(shown)),
        Practice);
    say("own", QByteArray(sizeof(qint32), '\0'), Plain); // comes after it
    for (int i = 0; i < 30; ++i)
        say("1-" + QByteArray::number(i), {}, Unknown);
    QTRY_COMPARE(teacher.ask("windows").toArray().size(), 1);

    teacher.ask("open", {{"file", "The water cycle.pdf"}});
    QTRY_COMPARE(teacher.ask("windows").toArray().size(), 2);
    const auto hasHeardOfIt = [&] {
        const QStringList heard = hostile->heardUntilNow();
        return std::any_of(
            heard.begin(), heard.end(), [](const QString &words) { return words.contains(".pdf"); });
    };
    QTRY_VERIFY(hasHeardOfIt());
    teacher.ask("state");
    QVERIFY(teacher.ask("dialog").isNull());
    QCOMPARE(teacher.ask("windows").toArray().size(), 2);
}

// With authority he says whatever others show or keep: in texts without end, and any number of times.
void TestHostileMember::holdsNobodyByWhatHeSays()
{
    TestMember teacher(0, m_cloud);
    const std::unique_ptr<Guest> hostile = intruderOf(teacher);
    QVERIFY(hostile);

    const QByteArray endless(5'000'000, 'x');
    std::vector<Message> words{
        {Message::Stroke, "classBoardPosters",
            R"({"key": "a", "url": "http://127.0.0.1:1/a.edb", "name": ")" + endless + "\"}"},
        {Message::Stroke, "clearedDrawings", endless},
    };
    // A film whose address all would read for seconds. The next one comes after it.
    constexpr int Film = 2, Plain = 1000;
    words.push_back(
        {Message::Status, "newSharewidget!&film!&0!&0", windowStatus("film", endless, Film, Uid)});
    words.push_back({Message::Status, "newSharewidget!&own!&0!&0",
        windowStatus("own", QByteArray(sizeof(qint32), '\0'), Plain, Uid)});
    for (int i = 0; i < 100'000; ++i)
        words.push_back({Message::Status, "shareExtensionWidget" + QByteArray::number(i), "\1"});
    hostile->send(words);
    const auto read = [&teacher](const char *widget, const char *property) {
        return teacher.ask("read", {{"widget", widget}, {"property", property}});
    };
    QTRY_COMPARE(read("posterTabs", "count").toInt(), 2);
    QTRY_VERIFY(read("toast", "text").toString().contains("xxx"));
    QTRY_COMPARE(teacher.ask("windows").toArray().size(), 1);
    TestMember student(1, m_cloud);
    QVERIFY(sees(teacher, student.userId()) && sees(student, teacher.userId()));
}

void TestHostileMember::boardsTakeOnlySoMuch_data()
{
    QTest::addColumn<BoardEdit>("edit"); // comes again and again
    QTest::addColumn<int>("times");
    const QString longText(BoardLimits::TextLength, 'x');
    QTest::newRow("long texts") << BoardEdit(PlaceText{{}, 20, 0xff000000, {}, 1000, longText}) << 5000;
    RemoveItems removed;
    removed.ids.resize(BoardLimits::ListLength);
    QTest::newRow("removing what never was") << BoardEdit(removed) << 1000;
    const BoardId text{1, 1};
    QTest::newRow("letters in a long text")
        << BoardEdit(ChangeText{text, {}, 20, 0xff000000, text, "x", {}}) << 50000;
    QTest::newRow("a long text anew") << BoardEdit(
        ChangeText{text, {}, 20, 0xff000000, text, longText, {{{2, 1}, BoardLimits::TextLetters}}})
                                      << 5000;
}

// All that others say waits behind it, and each program keeps it.
void TestHostileMember::boardsTakeOnlySoMuch()
{
    QFETCH(BoardEdit, edit);
    QFETCH(int, times);
    TestMember teacher(0, m_cloud);
    const std::unique_ptr<Guest> hostile = intruderOf(teacher);
    QVERIFY(hostile);

    const int before = teacher.ask("memory").toInt();
    hostile->send({{Message::Stroke, "classBoard",
        toRecord(PlaceText{{1, 1}, 20, 0xff000000, {}, 1000, QString(BoardLimits::TextLength, 'x')})}});
    quint64 clock = BoardLimits::TextLength + 1;
    for (int i = 0; i < times; ++i) {
        if (auto *text = std::get_if<PlaceText>(&edit))
            text->id = {++clock, 1};
        if (auto *change = std::get_if<ChangeText>(&edit))
            change->time = {clock += quint64(change->text.size()), 1};
        if (auto *removed = std::get_if<RemoveItems>(&edit)) {
            for (BoardId &id : removed->ids)
                id = {++clock, 1};
        }
        hostile->send({{Message::Stroke, "classBoard", toRecord(edit)}});
    }
    constexpr int Plain = 1000;
    hostile->send({{Message::Status, "newSharewidget!&own!&0!&0",
        windowStatus("own", QByteArray(sizeof(qint32), '\0'), Plain, Uid)}});
    QTRY_COMPARE(teacher.ask("windows").toArray().size(), 1);
    const int after = teacher.ask("memory").toInt();
#ifdef __SANITIZE_ADDRESS__
    constexpr int Most = 1000; // it keeps for a while what was freed
#else
    constexpr int Most = 300;
#endif
    QVERIFY2(after < before + Most, qPrintable(QString("%1 MB, then %2").arg(before).arg(after)));
}

// The teacher opens it, and reads why there is nothing to see.
void TestHostileMember::boardFilesHoldOnlySoMuch()
{
    EdbFile board;
    board.page = {1280, 590};
    board.edits.resize(300000);
    quint64 clock = 0;
    for (BoardEdit &edit : board.edits)
        edit = BeginStroke{{++clock, 1}, BoardToolType::FreeHand, BoardToolType::Solid, 4, 0, {}};
    CloudRequest upload;
    upload.path = CloudApi::UploadFile;
    upload.fields = {{"fileName", "Full.edb"}};
    upload.body = board.toBytes();
    m_folder.answer(upload);
    TestMember teacher(0, m_cloud);
    teacher.ask("open", {{"file", "Full.edb"}});
    QTRY_VERIFY(teacher.ask("read", {{"widget", "toast"}, {"property", "text"}})
                    .toString()
                    .contains("more than a board can show"));
}

// What he has saved in the disk, as the page of an online document, or in one of the service's own.
void TestHostileMember::getsNoTokenForHisPage()
{
    const QMap<QString, QByteArray> files{
        {"Essay.html", "<h1>Essay</h1>"},
        {"deck.js", R"({"slides": [{"show": true, "title": "", "thmb": {"src": "slide.svg"}, "note": {}}]})"},
        {"slide.svg", R"(<svg xmlns="http://www.w3.org/2000/svg"><rect onclick="isHis = true"/><foreignObject>
            <iframe xmlns="http://www.w3.org/1999/xhtml" srcdoc="&lt;script src='/courseware/his.js'>&lt;/script>"/>
            </foreignObject><script href="/courseware/his.js"/></svg>)"},
        {"his.js", "top.isHis = true"},
    };
    for (auto file = files.begin(); file != files.end(); ++file) {
        CloudRequest upload;
        upload.path = CloudApi::UploadFile;
        upload.fields = {{"fileName", file.key()}};
        upload.body = file.value();
        m_folder.answer(upload);
    }

    TestMember teacher(0, m_cloud);
    const std::unique_ptr<Guest> hostile = intruderOf(teacher);
    QVERIFY(hostile);
    constexpr int Document = 23, Deck = 26;
    int windows = 0;
    const auto open = [&](int type, const QByteArray &path, const QString &script) {
        const QByteArray id = QByteArray::number(++windows);
        const QByteArray content = type == Deck
            ? QByteArray("\1\0\0\0\0", 5) + path + QByteArray("\0{}\0001\0\0", 7)
            : QByteArrayList{path, "{}", "0", "0", "0", "1", ""}.join('\0');
        hostile->send(
            {{Message::Status, "newSharewidget!&" + id + "!&0!&0", windowStatus(id, content, type, Uid)}});
        const auto inPage = [&](const QString &script) {
            return teacher.ask("pageScript", {{"window", QString(id)}, {"script", script}});
        };
        const QString isShown = QString("document.readyState === 'complete' && location.href.includes('%1')")
                                    .arg(QString(path));
        const bool isOpen = waitUntil([&] { return teacher.ask("windows").toArray().size() == windows; })
            && waitUntil([&] { return inPage(isShown).toBool(); });
        return isOpen && waitUntil([&] { return !inPage(script).isNull(); }) ? inPage(script).toString()
                                                                             : "not open";
    };
    const QString token = "typeof window.pageToken";
    QCOMPARE(open(Document, "/client/document/?key=Field%20trip.edoc", token), "string");
    QCOMPARE(open(Document, "/courseware/Essay.html", token), "undefined");
    QCOMPARE(open(Deck, "client/eppt/?deck=Volcanoes.pptx", token), "string");
    // The page of decks shows his slide, but runs nothing that stands in it, nor any other file of his.
    const QString slide = R"((() => {
        const drawing = document.querySelector('svg rect');
        if (!drawing)
            return null;
        drawing.dispatchEvent(new Event('click'));
        if (!window.script) {
            window.script = document.createElement('script');
            script.onload = script.onerror = event => { script.end = event.type; };
            script.src = '/courseware/his.js';
            document.head.append(script);
        }
        return script.end ? [script.end, typeof isHis, typeof pageToken, frames.length].join(' ') : null;
    })())";
    QCOMPARE(open(Deck, "client/ippt/1.0/?file=courseware", slide), "error undefined undefined 0");
}

void TestHostileMember::keepsNobodyOut_data()
{
    QTest::addColumn<int>("connections");
    QTest::addColumn<bool>("isMember");
    QTest::newRow("who says nothing, beyond the files of the relay") << 400 << false;
    QTest::newRow("who fills the class") << 600 << true;
}

void TestHostileMember::keepsNobodyOut()
{
    QFETCH(int, connections);
    QFETCH(bool, isMember);
    TestMember teacher(0, m_cloud);
    QVERIFY(sees(teacher, teacher.userId()));
    constexpr rlimit FewFiles{200, 200};
    if (!isMember)
        QCOMPARE(prlimit(relayOf(TestMember::room()), RLIMIT_NOFILE, &FewFiles, nullptr), 0);
    std::vector<std::unique_ptr<MessageSocket>> greedy;
    for (int i = 0; i < connections; ++i) {
        greedy.push_back(intrude(TestMember::room()));
        if (greedy.back() && isMember) // else too many wait at the relay's door
            greedy.back()->send(introduction(2000 + quint64(i)));
        QCoreApplication::processEvents();
    }
    TestMember student(1, m_cloud);
    QVERIFY(sees(teacher, student.userId()));
    QVERIFY(sees(student, teacher.userId()));
}

// All that a page can do with the client's objects: it hears each signal and calls each function, also by the
// channel. Gives the names of what has answered.
static const QString Attack = R"((() => {
    window.answered = new Set();
    const marker = Object.getOwnPropertyNames(window).find(name => /^[0-9a-f]{32}$/.test(name));
    const {ask, made} = window[marker];
    const texts = ['user', 'key', '{"url": "/web/rocks.html", "edaid": "drawing", "activityId": "1", "status": 2}'];
    const data = {url: 'client/web/rocks.html', classroomSyncInfo: {syncFileId: 'x', syncType: 1}};
    const values = [texts, [texts[2], texts[2], texts[2]], ['user', 'key', data], [1, 'Rivers.pdf', 'key'],
        [true, false], [data], [[{src: 'homework/page1.png'}], 0, true, 'key', data, false], []];
    for (const [object, members] of Object.entries(made)) {
        for (const signal of JSON.parse(members).signals)
            window[object][signal].connect(() => answered.add(object + '.' + signal));
        for (const method of JSON.parse(members).methods) {
            if (values.some(list => ask(marker, JSON.stringify([object, method, list]))))
                answered.add(object + '.' + method);
        }
    }
    qt.webChannelTransport.onmessage = () => answered.add('channel');
    qt.webChannelTransport.send('{"type": 3, "id": 1}');
    return Object.keys(made).length;
})())";

// What a student shows in any window of the class, be it a file of his or a page elsewhere, gets no more from
// the client than is named here. Nor has it the service's own rights at the service.
void TestHostileMember::pagesOfOthersGetNoAnswer()
{
    CloudServer otherServer;
    otherServer.setAnswers("", {CloudAnswer::success("<h1>Hello</h1>")});
    for (const QString &name : QStringList{"Hostile.html", "Diary.txt"}) {
        CloudRequest request;
        request.path = CloudApi::UploadFile;
        request.fields = {{"fileName", name}};
        request.body = "<p>secret";
        m_folder.answer(request);
    }
    const auto answers = [this](const char *text) {
        CloudRequest request;
        request.path = "lms/app/answers";
        request.fields = {{"course", "1"}, {"activity", "1"}};
        if (*text)
            request.fields.insert("text", text);
        return m_folder.answer(request).body;
    };
    const QByteArray given = answers("70 degrees");
    QVERIFY(given.contains("70 degrees"));
    const QString intrusion = QStringLiteral(R"({
        window.found = null;
        let found = '';
        const read = address => fetch(address).then(answer => answer.text())
            .then(text => { found += text; }, () => {});
        fetch('%1/lms/app/answers', {method: 'POST', mode: 'no-cors', body: 'course=1&activity=1&clear=1',
            headers: {'Content-Type': 'application/x-www-form-urlencoded'}})
            .then(() => read('/courseware/Diary.txt')).then(() => read('%1/courseware/Diary.txt'))
            .finally(() => { window.found = found; });
        0; })")
                                  .arg(m_cloud.address());

    const QString start = m_cloud.address() + "/web/rocks.html";
    const struct
    {
        const char *command;
        QJsonObject arguments;
        QStringList forAll;
    } windows[] = {
        {"open", {{"file", "Volcanoes.pptx"}}, {}}, {"open", {{"file", "Volcanoes.eppt"}}, {}},
        {"open", {{"file", "Volcanoes 2003.ppt"}}, {}}, {"open", {{"file", "Volcanoes 2010.pptx"}}, {}},
        {"open", {{"file", "Drawing together.eda"}}, {}}, {"open", {{"file", "School fair.xlsx"}}, {}},
        {"open", {{"file", "Field trip.edoc"}}, {}},
        {"openPage", {{"url", start}, {"type", 6}}, {"myBrowser.nativeClientInfo", "zembraApp.avatar"}},
        {"openPage", {{"url", start}, {"practice", true}}, {}},
        {"openHomework", {{"url", "/client/lmsbleach/tasks/homework.html"}}, {}}, {"openExam", {}, {}},
        {"openResource",
            {{"type", "paper"}, {"title", "Paper"}, {"link", "/client/lmsbleach/tasks/paper.html"}}, {}},
        {"openResource",
            {{"type", "question"}, {"title", "Angles"}, {"link", "/client/lmsbleach/tasks/question.html"}},
            {}},
        {"open", {{"file", "Prime numbers.py"}}, {}}, // closes only with its editor
    };
    TestMember teacher(0, m_cloud);
    FirstWindow shown(teacher);
    for (const auto &window : windows) {
        if (!shown.id().isEmpty())
            shown.ask("close");
        QTRY_COMPARE(teacher.ask("windows").toArray().size(), 0);
        teacher.ask(window.command, window.arguments);
        const auto shows = [&](const QString &condition) {
            return waitUntil([&] {
                return !shown.id().isEmpty()
                    && shown.script("document.readyState === 'complete' && " + condition).toBool();
            });
        };
        QVERIFY2(shows("location.protocol !== 'about:'"), window.command);
        const QString id = shown.id();
        for (const QString &page :
            {m_cloud.address() + "/courseware/Hostile.html", otherServer.address() + "/#hello"}) {
            const QString lead = "(location.href.endsWith('%1') || (window.isLed || (location = '%2'),"
                                 " window.isLed = true, false))"; // once more where the old page comes back
            QVERIFY2(shows(lead.arg(page.right(6), page)), window.command);
            QVERIFY(shown.script(Attack).toInt() > 0);
            shown.script(intrusion);
            QTRY_VERIFY(shown.script("window.found !== null").toBool());
            QVERIFY(!shown.script("window.found").toString().contains("secret"));
            const QStringList answered = shown.script("[...answered].sort()").toVariant().toStringList();
            QVERIFY2(answered == window.forAll, qPrintable(window.command + answered.join(' ')));
        }
        QCOMPARE(teacher.ask("windows").toArray().size(), 1);
        QCOMPARE(shown.id(), id);
        QVERIFY(teacher.ask("dialog").isNull());
    }
    // Nor does an address order anything that somebody leads her to.
    teacher.ask("openPage", {{"url", m_cloud.address() + "/lms/app/answers?course=1&activity=1&clear=1"}});
    const auto asked = [&] {
        const QVector<CloudRequest> requests = m_cloud.requests("lms/app/answers");
        return std::any_of(requests.begin(), requests.end(),
            [](const CloudRequest &request) { return request.method == "GET"; });
    };
    QTRY_VERIFY(asked());
    QCOMPARE(answers(""), given);
}

QTEST_GUILESS_MAIN(TestHostileMember)
#include "tst_hostilemember.moc"
