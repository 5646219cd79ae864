/*
 * Starts the cloud's program as a process of its own for each test, asks it over HTTP, and checks
 * its answers and what it leaves on the disk. init() makes a new folder and calls startProgram(),
 * which reads the web address from the first line on a local socket; begin(), send() and ask()
 * build their requests on that address. A restart within a test keeps the folder, so what is found
 * afterwards was saved before. The open socket keeps the program running, and m_errorNo tells how
 * the last ask() went.
 */
#include <KvoBase/cloudapi.h>
#include <KvoBase/contentversion.h>
#include <KvoBase/wholefile.h>

#include <QDateTime>
#include <QEventLoop>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLocalSocket>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QProcess>
#include <QSettings>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QTest>
#include <QUrlQuery>

#include <csignal>

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>

using Fields = QList<QPair<QString, QString>>;

// Most lists of fields begin with this pair, and whoFindsANewFile() relies on the user's id being
// the first pair.
const QPair<QString, QString> Teacher("UID", "1000");

// The cloud's program, asked as clients ask it.
class TestCloudProgram : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    // Waiting matters: init() drops the former folder next, and a process that still runs could
    // write into it meanwhile.
    void cleanup()
    {
        m_program.kill();
        m_program.waitForFinished();
    }
    void keepsWhatItIsGiven_data();
    void keepsWhatItIsGiven();
    void aStudentsWorkIsHisOwn();
    void whoHandsInSecondReplacesNothing();
    void aNewTaskReachesWhoHandedInTheFormer();
    void aStudentsOwnBoardChangesAsItIsHandedIn();
    void whoSendsHomeworkSendsWhatWasWritten();
    void aFileHasOneOwner();
    void whoFindsANewFile_data();
    void whoFindsANewFile();
    void aClassThatGoesOnSavesOneBoard();
    void chatsAreCalledAsTheirUsers();
    void whatOneSendsHisChatsGet_data();
    void whatOneSendsHisChatsGet();
    void refusesWhatItCannotKeep();
    void aNewFileTakesNoOthersPlace();
    void longFilesComeAtOnce();
    void eachFolderHasFilesOfItsOwn();
    void tellsFilmsAndPicturesByWhatTheyAre();
    void marksThatComeTwiceCountOnce();
    void picturesThatWereReplacedGo();
    void whatAClassHasOpenedStays();
    void readsForAClassBesideOthers();
    void knowsAFileByItsOwnRecord();
    void anAuthorKeepsOthersFromWriting();
    void aDamagedDocumentIsNoSampleAgain();
    void aDocumentThatCannotBeReadIsNotEmpty();
    void aDamagedListStaysBesideTheNewOne();
    void aListThatCannotBeReadStays();
    void aStudentsFileStaysHers_data();
    void aStudentsFileStaysHers();
    void aRemovedBookmarkIsNoOther();
    void takesWhatPhonesSend();
    void othersPagesOrderNothing_data();
    void othersPagesOrderNothing();
    void usersPagesAreShownElsewhere();
    void runsNoScriptOfAUserAsItsOwn();
    void answersItsOwnUserAlone();
    void answersBesideIdleConnections();
    void awaitsOnlySoMuch();
    void endsAfterItsUsers();
    void aUsersFolderIsHis();
    void eachClassHasItsOwnWork_data();
    void eachClassHasItsOwnWork();

private:
    void startProgram();
    // A path must begin with a slash: for class 7a, data("/uploads") is classes/7a/uploads in the
    // temporary folder.
    QString data(const QString &path = {}) const { return m_folder->filePath("classes/" + m_class + path); }
    // Returns at once with a running request, for tests in which several overlap. The others wait
    // in send() or ask().
    QNetworkReply *begin(const QString &path, const Fields &fields = {}, const QByteArray &body = {},
        const QMap<QByteArray, QByteArray> &headers = {});
    QNetworkReply *send(const QString &path, const Fields &fields = {}, const QByteArray &body = {},
        const QMap<QByteArray, QByteArray> &headers = {});
    QJsonValue ask(const QString &path, const Fields &fields = {}, const QByteArray &body = {});
    QJsonObject file(const QString &name);
    QByteArray contentOf(const QString &name);
    // The base is the content that the writer had opened. It is sent as a version, by which the
    // program tells whether somebody else has written since.
    QJsonValue handIn(const QString &uid, const QString &name, const QJsonValue &board,
        const QByteArray &base, const QByteArray &content);

    // Shared, since eachClassHasItsOwnWork() runs a second program in the same folder. The folder
    // is deleted when its last holder lets go.
    std::shared_ptr<QTemporaryDir> m_folder;
    QString m_disk; // of the user's own files; empty: the sample lesson
    // Names the socket, the folder of the data and the subfolder on the user's disk, so two
    // programs with different classes can run side by side.
    QString m_class;
    QProcess m_program;
    // Carries the address as its first line and later a line when there is news. When it closes,
    // the program ends.
    QLocalSocket m_line;
    QString m_address;
    QNetworkAccessManager m_network;
    // 1 is success and more than 1 a refusal. It becomes 0 when the answer holds no such number,
    // and send() and handIn() leave it as it was.
    int m_errorNo = 0; // of the last answer
};

// The program, too, then hears of a full disk only.
void TestCloudProgram::initTestCase()
{
    // An ignored signal stays ignored in the started process. Without this, a write beyond the
    // limit that refusesWhatItCannotKeep() sets would end the program instead of failing with an
    // error.
    std::signal(SIGXFSZ, SIG_IGN);
}

void TestCloudProgram::init()
{
    // Qt Test uses one object for all tests, so what an earlier test has set must be put back
    // before the program starts.
    m_folder = std::make_shared<QTemporaryDir>();
    m_disk.clear();
    m_class = "7a";
    startProgram();
}

void TestCloudProgram::startProgram()
{
    // Killed, not asked to end: it can't save anything on its way out, so what the next process
    // finds was written before. When nothing runs yet, both calls do nothing.
    m_program.kill();
    m_program.waitForFinished();
    // The loop below connects again only from the unconnected state, so the line to the former
    // process has to be dropped first.
    m_line.abort();
    const QString socket = m_folder->filePath(m_class);
    QStringList arguments{socket, data()};
    // The program gets a third argument only for files of the user's own, the disk's path followed
    // by the class, such as "/7a".
    if (!m_disk.isEmpty())
        arguments += m_disk + '/' + m_class;
    m_program.start(CLOUD_PROGRAM, arguments);
    // Tried again and again while events are handled, since the socket doesn't exist until the
    // program listens. On failure the macro leaves this method, and m_address stays as it was.
    QTRY_VERIFY([&] {
        if (m_line.state() == QLocalSocket::UnconnectedState)
            m_line.connectToServer(socket);
        // Waits for the whole line, as half of it would be no JSON and give an empty address.
        return m_line.canReadLine();
    }());
    m_address = QJsonDocument::fromJson(m_line.readLine()).object()["Server/Web"].toString();
}

QNetworkReply *TestCloudProgram::begin(const QString &path, const Fields &fields, const QByteArray &body,
    const QMap<QByteArray, QByteArray> &headers)
{
    QUrl url(m_address);
    // Taken as decoded text, so that the # in "Größe #1.txt" is part of the name and doesn't begin
    // a fragment. A path that is already percent-encoded must be decoded before it comes here.
    url.setPath('/' + path);
    QUrlQuery query;
    query.setQueryItems(fields);
    url.setQuery(query);
    QNetworkRequest request(url);
    // A default that the headers below may replace, as takesWhatPhonesSend() does for a form.
    request.setHeader(QNetworkRequest::ContentTypeHeader, "application/octet-stream");
    // A program that hangs ends the reply with an error, without which the loop in send() would
    // wait for ever.
    request.setTransferTimeout(Patience);
    for (auto header = headers.begin(); header != headers.end(); ++header)
        request.setRawHeader(header.key(), header.value());
    // Null and empty differ here: {} sends a GET, "" a POST without content.
    return body.isNull() ? m_network.get(request) : m_network.post(request, body);
}

QNetworkReply *TestCloudProgram::send(const QString &path, const Fields &fields, const QByteArray &body,
    const QMap<QByteArray, QByteArray> &headers)
{
    QNetworkReply *reply = begin(path, fields, body, headers);
    // The reply can't finish before the loop runs, since it needs events for that, so connecting
    // after begin() misses nothing. The reply stays a child of m_network, and callers need not
    // delete it.
    QEventLoop loop;
    connect(reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    loop.exec();
    return reply;
}

QJsonValue TestCloudProgram::ask(const QString &path, const Fields &fields, const QByteArray &body)
{
    // A GET is refused for these addresses, as othersPagesOrderNothing() checks, so a missing body
    // must become an empty one that isn't null.
    const QByteArray order = body.isNull() ? QByteArray("") : body; // which is sent by POST
    // A reply that is no JSON, such as an error page, gives an empty object: the number is then 0
    // and the data undefined.
    const QJsonObject answer = QJsonDocument::fromJson(send(path, fields, order)->readAll()).object();
    m_errorNo = answer["error_info"].toObject()["errno"].toInt();
    return answer["data"];
}

QJsonObject TestCloudProgram::file(const QString &name)
{
    // Asked as the teacher, so a file that the teacher isn't shown counts as missing. The first of
    // that name is taken, and an empty object says that there is none.
    for (const QJsonValue &file : ask("desktop/files", {Teacher, {"isTeacher", "1"}})["files"].toArray()) {
        if (file["fileName"] == name)
            return file.toObject();
    }
    return {};
}

QByteArray TestCloudProgram::contentOf(const QString &name)
{
    // Goes by the name, not by the id, and names no user. The status of the reply is not looked
    // at.
    return send("courseware/" + name)->readAll();
}

void TestCloudProgram::keepsWhatItIsGiven_data()
{
    QTest::addColumn<bool>("hasDisk");
    QTest::newRow("sample lesson") << false;
    QTest::newRow("own files") << true;
}

// Killed in the moment after its answers.
void TestCloudProgram::keepsWhatItIsGiven()
{
    QFETCH(bool, hasDisk);
    const QTemporaryDir disk;
    if (hasDisk) {
        // Opening it for writing makes an empty file. The rest of the test needs a Notes.txt,
        // which the sample lesson has by itself.
        QFile(disk.filePath("Notes.txt")).open(QIODevice::WriteOnly);
        m_disk = disk.path();
        // The disk is handed over as an argument at the start, so the program that init() has
        // started doesn't know of it.
        startProgram();
    }
    const QString before = m_address;
    const Fields user{Teacher, {"savedInClass", "1"}};
    const auto with = [&user](const Fields &more) { return user + more; };

    ask(CloudApi::UploadFile, with({{"fileName", "Größe #1.txt"}}), "saved");
    // The program uses this ending for records of its own, and must still list a user's file that
    // has it.
    ask(CloudApi::UploadFile, with({{"fileName", "x.record"}}), "a file like others");
    // Ids come as JSON numbers, which are doubles. Written straight from a double, a long one
    // would be rounded to six digits with an exponent, so it goes through qint64 here and in the
    // other tests.
    const QString notes = QString::number(qint64(file("Notes.txt")["userFileId"].toDouble()));
    ask(CloudApi::EditFile, with({{"userFileId", notes}}), "edited");
    ask(CloudApi::AddRecentOpen, {Teacher, {"userFileId", notes}}, "");
    const QString picture
        = ask(CloudApi::UploadExamPicture, with({{"fileName", "answer.png"}}), "picture")["imageUrl"]
              .toString();
    const QJsonValue homework
        = ask(CloudApi::UploadHomeworkFile, with({{"fileName", "a.png"}}), "page")["file_id"];
    ask("api/zembra.api.php", with({{"action", "addBookMark"}, {"collectUrl", "http://a.example"}}));
    ask("lms/app/answers", {{"course", "1"}, {"activity", "2"}, {"uid", "7"}, {"text", "70°"}});
    // Each place in the list is a picture of the work. The first order leaves place 0 open with
    // null and fills place 1, the second fills place 0 and doesn't mention place 1. Together they
    // must give 9 and 10.
    for (const char *pictures : {R"([null, {"fileId": "10"}])", R"([{"fileId": "9"}])"}) // of two teachers
        ask("lms/app/corrections", {{"course", "1"}, {"work", "3"}, {"pictures", pictures}});
    const QJsonValue document = ask(CloudApi::OnlineDocCreate, with({{"docName", "Essay"}}))["fileKey"];

    // Everything from here on is answered by a new process that knows only what the former one had
    // written.
    startProgram();
    QCOMPARE(m_address, before); // open windows go on
    QCOMPARE(contentOf("Größe #1.txt"), "saved");
    QCOMPARE(contentOf("Notes.txt"), "edited");
    QVERIFY(!file("x.record").isEmpty());
    QVERIFY(!file("Größe #1.txt")["places"].toObject().contains("school")); // where the samples are
    QVERIFY(file("Notes.txt")["isRecent"].toBool());
    QVERIFY(!file("Essay.edoc").isEmpty());
    QCOMPARE(send(picture)->readAll(), "picture");
    // The ids are sent as a JSON list of texts, here with one element.
    const QString ids = "[\"" + homework.toString() + "\"]";
    const QJsonArray known = ask(CloudApi::HomeworkFilesInfo, {{"fileIds", ids}}).toArray();
    QCOMPARE(known.size(), 1);
    QCOMPARE(send(known[0]["file_save_path"].toString())->readAll(), "page");
    QCOMPARE(ask("api/zembra.api.php", with({{"action", "getBookMarks"}})).toArray().size(), 1);
    QCOMPARE(ask("lms/app/answers", {{"course", "1"}, {"activity", "2"}})[0]["text"], QJsonValue("70°"));
    const QJsonValue corrected = ask("lms/app/corrections", {{"course", "1"}, {"work", "3"}});
    QCOMPARE(corrected[0]["fileId"], QJsonValue("9"));
    QCOMPARE(corrected[1]["fileId"], QJsonValue("10"));
    // A document that can't be found gives no fileName at all, which other tests rely on too.
    QVERIFY(!ask(CloudApi::OnlineDocPermission, with({{"fileKey", document.toString()}}))["fileName"]
                 .isUndefined());
    // With a disk, new files go to the class's subfolder there. Without one, this path must not
    // appear.
    QCOMPARE(QFile::exists(disk.filePath("7a/Größe #1.txt")), hasDisk);
}

// A board that is handed in becomes a copy of that student's. He sees it in place of the one that
// all got, and the teacher sees the copies in a list of their own.
void TestCloudProgram::aStudentsWorkIsHisOwn()
{
    const QString rain = QString::number(qint64(file("Rain.edb")["userFileId"].toDouble()));
    // The folder comes with a leading slash, which is cut off because begin() puts one in front
    // itself.
    const auto boardOf = [this](const QJsonValue &entry) {
        return send(entry["transitionFiles"].toString().mid(1) + entry["fileName"].toString())->readAll();
    };
    // User 7 plays the teacher here, all others are students.
    const auto listFor = [this](const QString &uid, const char *list) {
        return ask("desktop/files", {{"UID", uid}, {uid == "7" ? "isTeacher" : "isStudent", "1"}})[list]
            .toArray();
    };
    for (const QString &uid : QStringList{"1001", "1002"}) {
        const Fields board{{"userFileId", rain}, {"UID", uid}, {"userName", "Student " + uid}};
        ask("desktop/homework", board, "by " + uid.toUtf8());
        ask("lms/app/answers", {{"course", "1"}, {"activity", "2"}, {"uid", uid}, {"text", "by " + uid}});
    }
    for (const QJsonValue &entry : listFor("1001", "files")) {
        if (entry["fileName"] == "Rain.edb")
            QCOMPARE(boardOf(entry), "by 1001");
    }
    QVERIFY(!contentOf("Rain.edb").startsWith("by")); // what all got is as it was
    // His copy stands among his files already, in the place of the given board, so it isn't listed
    // a second time.
    QVERIFY(listFor("1001", "handedIn").isEmpty());
    const QJsonArray handedIn = listFor("7", "handedIn");
    QCOMPARE(handedIn.size(), 2);
    QCOMPARE(handedIn[1]["ownerName"], QJsonValue("Student 1002"));
    const QString second = QString::number(qint64(handedIn[1]["userFileId"].toDouble()));
    // This id is that of the second student's copy, so the correction goes there and not into the
    // board of all.
    ask("desktop/homework", {{"userFileId", second}, {"UID", "7"}, {"userName", "Clara"}}, "corrected");
    QCOMPARE(boardOf(handedIn[1]), "corrected");

    // The board that all got was renamed while he wrote on his.
    ask("desktop/homework", {{"userFileId", "1"}, {"fileName", "Snow.edb"}, {"UID", "1002"}}, "late");
    // There is no given board whose place it could take, so it is listed as handed in for the
    // student as well.
    for (const QString &uid : QStringList{"1002", "7"})
        QCOMPARE(boardOf(listFor(uid, "handedIn").last()), "late");
    QCOMPARE(listFor("7", "handedIn").size(), 3);

    const Fields test{{"course", "1"}, {"activity", "2"}};
    // With a uid the list holds this student's answer alone, without one the answers of all.
    QCOMPARE(ask("lms/app/answers", test + Fields{{"uid", "1001"}}).toArray().size(), 1);
    QCOMPARE(ask("lms/app/answers", test).toArray().size(), 2);
    QVERIFY(ask("lms/app/answers", {{"course", "2"}, {"activity", "2"}}).toArray().isEmpty());

    // A program sends an answer once more that was deleted meanwhile.
    const auto answer = [&](double seen, const char *text) {
        // Fixed notation without decimals, as a time in milliseconds would otherwise be written
        // with an exponent.
        ask("lms/app/answers",
            test + Fields{{"uid", "1001"}, {"seen", QString::number(seen, 'f', 0)}, {"text", text}});
        return ask("lms/app/answers", test).toArray().size();
    };
    // Still 2, since the old text replaces this student's answer and the other student's stays.
    QCOMPARE(answer(0, "old"), 2);
    ask("lms/app/answers", test + Fields{{"clear", "1"}});
    // Sent again after the clearing, it still says that it has seen nothing, and is dropped.
    QCOMPARE(answer(0, "old"), 0);
    // The time is asked for first and sent as seen. That tells an answer written after the
    // clearing from one that is merely repeated, so it is taken.
    QCOMPARE(answer(ask("lms/app/answers", test + Fields{{"uid", "1001"}})[0]["time"].toDouble(), "new"), 1);
}

// What he has written on that board, which held the base as he opened it.
QJsonValue TestCloudProgram::handIn(const QString &uid, const QString &name, const QJsonValue &board,
    const QByteArray &base, const QByteArray &content)
{
    // Goes through send() and not ask(), because ask() can't set headers.
    const Fields fields{{"UID", uid}, {"userName", name},
        {"userFileId", QString::number(qint64(board["userFileId"].toDouble()))}};
    // If-Match takes the version in quotes, as HTTP writes an ETag. Both sides must compute it in
    // the same way, hence the shared contentVersion().
    const QByteArray answer
        = send("desktop/homework", fields, content, {{"If-Match", '"' + contentVersion(base) + '"'}})
              ->readAll();
    return QJsonDocument::fromJson(answer)["data"];
}

// Both have written on the same board: the student gets both, and each hears of the other's.
void TestCloudProgram::whoHandsInSecondReplacesNothing()
{
    // From each board's name to who has corrected it. The map sorts by name, so the order of the
    // answer plays no part in the comparisons.
    const auto handedIn = [this](const Fields &user) {
        QMap<QString, QString> boards;
        for (const QJsonValue &board : ask("desktop/files", user)["handedIn"].toArray())
            boards.insert(board["fileName"].toString(), board["corrector"].toString());
        return boards;
    };
    // The name of the first piece of news for this user, or an empty text when there is none.
    const auto news = [this](const char *uid) {
        return ask("desktop/arrived", {{"UID", uid}})[0]["fileName"].toString();
    };
    const Fields teacher{Teacher, {"isTeacher", "1"}};
    const QJsonObject rain = file("Rain.edb");
    const QByteArray given = contentOf("Rain.edb");
    // The second round sends the same base and content, though the base is no longer what is kept.
    // Equal content must be recognised, or a lost answer would leave a second board.
    for (int tries = 0; tries < 2; ++tries) // the first answer was lost
        QCOMPARE(handIn("1001", "Mia", rain, given, "first")["savedBeside"], QJsonValue(""));
    const QJsonValue board = ask("desktop/files", teacher)["handedIn"][0];
    // Her base "first" is what is kept, so the correction replaces it, and the answer names the
    // student whom it is for.
    QCOMPARE(handIn("1000", "Clara", board, "first", "corrected")["correctedFor"], QJsonValue("Mia"));
    QCOMPARE(news("1001"), QString("Rain.edb"));
    // What the student sends again was already taken before the correction. It must neither undo
    // the correction nor be kept beside it.
    QCOMPARE(handIn("1001", "Mia", rain, given, "first")["savedBeside"], QJsonValue("")); // no answer came
    // The base "first" is outdated, as "corrected" is kept now, and the content is new. So it goes
    // beside under the student's name, and the teacher hears of it.
    QCOMPARE(handIn("1001", "Mia", rain, "first", "more")["savedBeside"], QJsonValue("Rain (Mia).edb"));
    QCOMPARE(news("1000"), QString("Rain (Mia).edb"));

    const QMap<QString, QString> both{{"Rain.edb", "Clara"}, {"Rain (Mia).edb", ""}};
    QCOMPARE(handedIn(teacher), both);
    QVERIFY(handedIn({{"UID", "1002"}}).isEmpty());
    QCOMPARE(
        handedIn({{"UID", "1001"}}).keys(), QStringList("Rain (Mia).edb")); // the other one is in its place
    QCOMPARE(send("handed-in/1001/Rain.edb")->readAll(), "corrected");
    QCOMPARE(send("handed-in/1001/Rain (Mia).edb")->readAll(), "more");

    const QString id = QString::number(qint64(board["userFileId"].toDouble()));
    // Sending the handed-in board makes a file for the chats out of it. Its name carries the
    // student's, so that it doesn't cover the board that all got.
    ask(CloudApi::ShareToChats, {Teacher, {"fileId", id}, {"userName", "Clara"}});
    QCOMPARE(contentOf("Rain (Mia).edb"), "corrected");
    ask(CloudApi::ShareToChats, {Teacher, {"fileId", "1"}, {"userName", "Clara"}});
    QVERIFY(m_errorNo > 1); // there is none to send
}

// The teacher has put another board in its place, or mended a mistake in it.
void TestCloudProgram::aNewTaskReachesWhoHandedInTheFormer()
{
    // The task has to change on the disk behind the program's back, as when the teacher puts a
    // file there with other means.
    const QTemporaryDir disk;
    m_disk = disk.path();
    QVERIFY(QDir(m_disk).mkdir(m_class));
    const auto putTask
        = [&disk](const char *task) { QVERIFY(WholeFile::write(disk.filePath("7a/Worksheet.edb"), task)); };
    putTask("task 1");
    startProgram();
    // The contents of all boards that the user sees, first those in their usual place, then those
    // handed in.
    const auto lists = [this](const Fields &user) {
        QStringList boards;
        const QJsonValue answer = ask("desktop/files", user);
        for (const char *list : {"files", "handedIn"}) {
            for (const QJsonValue &board : answer[list].toArray()) {
                // The record is JSON within a text, so it has to be parsed once more.
                const QJsonObject record
                    = QJsonDocument::fromJson(board["transitionData"].toString().toUtf8()).object();
                const QByteArray path = record["output"]["MIGRATION"]["path"].toString().toLatin1();
                // The path is percent-encoded in the record and begin() encodes it again, so it is
                // decoded in between.
                boards += send(board["transitionFiles"].toString().mid(1) + QUrl::fromPercentEncoding(path))
                              ->readAll();
            }
        }
        return boards;
    };
    const Fields mia{{"UID", "1001"}}, teacher{Teacher, {"isTeacher", "1"}};
    const QJsonObject board = file("Worksheet.edb");
    // The file's id stays the same throughout. The base alone tells which task the work belongs
    // to.
    handIn("1001", "Mia", board, "task 1", "Mia 1");
    handIn("1001", "Mia", board, "Mia 1", "Mia 1, more");
    QCOMPARE(lists(mia), QStringList("Mia 1, more"));

    putTask("task 2");
    // The changed file is a new task. It takes the usual place again, and the work on the former
    // one moves to the list of what was handed in.
    QCOMPARE(lists(mia), (QStringList{"task 2", "Mia 1, more"}));
    // This base is the work on the former task, so that work goes on. The next call is based on
    // "task 2" and begins the work on the new one. Neither replaces the other.
    handIn("1001", "Mia", board, "Mia 1, more", "Mia 1, at last"); // which was open meanwhile
    handIn("1001", "Mia", board, "task 2", "Mia 2");
    QCOMPARE(lists(mia), (QStringList{"Mia 2", "Mia 1, at last"}));
    // The teacher's first entry is the task itself, which is skipped.
    QCOMPARE(lists(teacher).mid(1), (QStringList{"Mia 2", "Mia 1, at last"}));
}

// For a board that the student has made, the file itself changes when it is handed in, while the
// teacher corrects a copy. The file must not lose what was written on it elsewhere meanwhile.
void TestCloudProgram::aStudentsOwnBoardChangesAsItIsHandedIn()
{
    const char name[] = "My volcano.edb";
    ask(CloudApi::UploadFile, {{"UID", "1001"}, {"fileName", name}}, "drawn");
    // By this the program learns the name that belongs to the id, from which ownerName is taken
    // below.
    ask("desktop/arrived", {{"UID", "1001"}, {"userName", "Mia"}});
    const QJsonObject board = file(name);
    QCOMPARE(board["ownerName"], QJsonValue("Mia")); // as the teacher sees it
    // Gives back what the student's own file holds afterwards, not the copy that the teacher gets.
    const auto handInOwn = [&](const char *base, const char *content) {
        handIn("1001", "Mia", board, base, content);
        return contentOf(name);
    };
    QCOMPARE(handInOwn("drawn", "more"), "more");
    QCOMPARE(handInOwn("more", "still more"), "still more");
    const QJsonValue copy = ask("desktop/files", {Teacher, {"isTeacher", "1"}})["handedIn"][0];
    handIn("1000", "Clara", copy, "still more", "corrected");
    // The correction went to the copy. The student's file follows only when the student goes on
    // from the corrected state, as the next line does.
    QCOMPARE(contentOf(name), "still more");
    QCOMPARE(handInOwn("corrected", "better"), "better");
    QVERIFY(ask("desktop/files", {{"UID", "1001"}})["handedIn"].toArray().isEmpty()); // in its place

    const QString id = QString::number(qint64(board["userFileId"].toDouble()));
    // Writes to the file directly, as a class does, so the copy that was handed in no longer
    // matches it.
    ask(CloudApi::EditFile, {{"UID", "1001"}, {"userFileId", id}}, "drawn in class");
    // The base "better" is not what the file holds now, so the file keeps the class's drawing.
    QCOMPARE(handInOwn("better", "drawn at home meanwhile"), "drawn in class");

    // It is still one board, which the student may hand in as it is now.
    const auto notes = [&] {
        const QJsonValue lists = ask("desktop/files", {{"UID", "1001"}});
        QStringList notes;
        for (const QJsonValue &entry : lists["files"].toArray()) {
            if (entry["fileName"] == name)
                notes += entry["places"]["homework"].toString();
        }
        for (const QJsonValue &entry : lists["handedIn"].toArray())
            notes += entry["fileName"].toString();
        return notes;
    };
    QCOMPARE(notes(), QStringList("changed"));
    // Sends no content: the program hands in the file as it lies there.
    ask("desktop/finishedHomework", {{"UID", "1001"}, {"userName", "Mia"}, {"userFileId", id}});
    QCOMPARE(notes(), QStringList("handedIn"));
    QCOMPARE(ask("desktop/files", {Teacher, {"isTeacher", "1"}})["handedIn"].toArray().size(), 1);
    QCOMPARE(send("handed-in/1001/My volcano.edb")->readAll(), "drawn in class");

    handIn("1000", "Clara", copy, "drawn in class", "corrected");
    ask(CloudApi::EditFile, {{"UID", "1001"}, {"userFileId", id}}, "drawn on, without the corrections");
    // The file was changed after the correction without taking it over. The corrected copy can't
    // stand for it any longer, and so is listed on its own under the corrector's name.
    QCOMPARE(notes(), (QStringList{"", "My volcano (Clara).edb"}));
}

void TestCloudProgram::whoSendsHomeworkSendsWhatWasWritten()
{
    // Sends the board to one student's chat and returns the contents of all that this student has
    // been sent so far.
    const auto sendToNoah = [this](const QJsonValue &board) {
        ask(CloudApi::ShareToChats,
            {{"UID", "1001"}, {"userName", "Mia"}, {"operation", "shareHomeworkCloudFile"},
                {"fileId", QString::number(qint64(board["userFileId"].toDouble()))},
                {"chats", R"([{"id":"1002","type":1}])"}});
        QStringList sent;
        for (const QJsonValue &file : ask("desktop/files", {{"UID", "1002"}})["files"].toArray()) {
            if (file["places"]["chats"] == "sent")
                sent += contentOf(file["fileName"].toString().toUtf8());
        }
        return sent;
    };
    const QJsonObject rain = file("Rain.edb");
    const QByteArray given = contentOf("Rain.edb");
    handIn("1001", "Mia", rain, given, "first");
    // The student has picked the board that all got, but what was handed in for it is what must
    // arrive.
    QCOMPARE(sendToNoah(rain), QStringList("first"));

    // Student and teacher have written at once. The name of the student's version is that of the sent copy.
    const QJsonValue copy = ask("desktop/files", {Teacher, {"isTeacher", "1"}})["handedIn"][0];
    handIn("1000", "Clara", copy, "first", "corrected");
    handIn("1001", "Mia", rain, "first", "beside");
    const QJsonValue beside = ask("desktop/files", {{"UID", "1001"}})["handedIn"][0];
    // The second sending makes another file. Had it gone by the name alone, it would have replaced
    // "first", which was sent before.
    QCOMPARE(sendToNoah(beside), (QStringList{"beside", "first"}));

    ask(CloudApi::UploadFile, {{"UID", "1001"}, {"fileName", "My volcano.edb"}}, "drawn");
    const QJsonObject own = file("My volcano.edb");
    handIn("1001", "Mia", own, "drawn", "more");
    sendToNoah(own);
    // A board of the student's own needs no copy for the chats, so none appears under the name
    // that a copy would have.
    QVERIFY(file("My volcano (Mia).edb").isEmpty()); // it is on the disk itself
}

// Only he replaces it, whoever may open it.
void TestCloudProgram::aFileHasOneOwner()
{
    const auto ownerOf = [this](const char *name) { return file(name)["ownerUid"].toInt(); };
    // Tries to write as this user and tells whether the program took it. The id is looked up as
    // the teacher, so it is known also for files that the writer doesn't own.
    const auto replace = [this](const char *uid, const char *name, const char *content) {
        const QString id = QString::number(qint64(file(name)["userFileId"].toDouble()));
        ask(CloudApi::EditFile, {{"UID", uid}, {"userFileId", id}}, content);
        return m_errorNo == 1;
    };
    const Fields plan{{"UID", "1001"}, {"fileName", "plan.txt"}};
    QCOMPARE(ask(CloudApi::UploadFile, plan, "Mia's")["fileName"], QJsonValue("plan.txt"));
    const Fields same{Teacher, {"fileName", "plan.txt"}};
    // Name and content are the same, but the user is another one, so it becomes a file of its own
    // and doesn't pass as a repetition.
    QCOMPARE(ask(CloudApi::UploadFile, same, "Mia's")["fileName"], QJsonValue("plan(1).txt"));
    QCOMPARE(ownerOf("plan.txt"), 1001);
    QCOMPARE(ownerOf("Notes.txt"), 1000);
    QVERIFY(!replace("1000", "plan.txt", "Clara's"));
    QVERIFY(!replace("1001", "Notes.txt", "Mia's"));
    QVERIFY(replace("1000", "Notes.txt", "Clara's"));
    QVERIFY(replace("1001", "plan.txt", "newer"));
    QCOMPARE(ownerOf("plan.txt"), 1001);
    // 0 says that there is no such file for this user. A client that asks before saving is thus
    // not led to replace the student's.
    QCOMPARE(ask(CloudApi::FindFile, {Teacher, {"fileName", "plan.txt"}})["userFileId"], QJsonValue(0));
}

void TestCloudProgram::whoFindsANewFile_data()
{
    QTest::addColumn<QString>("source");
    QTest::addColumn<QString>("savedBy");
    QTest::addColumn<Fields>("more");
    QTest::addColumn<QString>("finders");
    // 1a.17 marks a board that the class has written on; what is made of another file also sends
    // that file along, which the test adds itself.
    const Fields none, classBoard{{"classBoard", "1a.17"}, {"savedInClass", "1"}}, school{{"folderId", "21"}},
        homework{{"folderId", "13"}}, classFile{{"courseId", "3"}};
    // Written in the order in which the test asks the users, since both sides are compared as one
    // text.
    const QString all = "1000 1001 1002 1003", teachers = "1000 1003", mias = "1000 1001 1003",
                  noahs = "1000 1002 1003";
    const auto row
        = [](const char *title, const char *source, const char *savedBy, const Fields &more,
              const QString &finders) { QTest::newRow(title) << source << savedBy << more << finders; };
    // What teachers save for themselves stays among them, unless it goes to "Homework", which
    // reaches the students.
    row("teacher", "", "1000", none, teachers);
    row("teacher, in \"Homework\"", "", "1000", homework, all);
    row("assistant", "", "1003", none, teachers);
    row("assistant, in \"Homework\"", "", "1003", homework, all);
    // What a student saves reaches that student and the teachers, even in "Homework". The school's
    // disk shows it to all.
    row("student", "", "1002", none, noahs);
    row("student, in \"Homework\"", "", "1002", homework, noahs);
    row("student, on the school's disk", "", "1002", school, all);
    row("student, of a task", "Rain.edb", "1002", none, noahs);
    // Map.edb is Mia's, so what teachers make of it reaches her and no other student. The folder
    // or course chosen for it doesn't change that.
    row("teacher, of a student's", "Map.edb", "1000", none, mias);
    row("teacher, of a student's, as a file of the class", "Map.edb", "1000", classFile, mias);
    row("assistant, of a student's", "Map.edb", "1003", none, mias);
    // Another student who makes something of it has a file of his own, which Mia isn't shown.
    row("another student, of a student's", "Map.edb", "1002", none, noahs);
    row("teacher, of what was handed in", "handed in", "1000", none, mias);
    row("class board", "", "1000", classBoard, all);
    row("class board, by the last student", "", "1002", classBoard, all);
    row("class on a task, by the last student", "Rain.edb", "1002", classBoard, all);
    // On a class board it matters who saves: with the teacher it stays Mia's, with another student
    // it belongs to the class and all find it.
    row("class on a student's, by the teacher", "Map.edb", "1000", classBoard, mias);
    row("class on a student's, by the last student", "Map.edb", "1002", classBoard, all);
}

// Whose it is follows from what it was made of. Names don't matter.
void TestCloudProgram::whoFindsANewFile()
{
    QFETCH(QString, source);
    QFETCH(QString, savedBy);
    QFETCH(Fields, more);
    QFETCH(QString, finders);
    const Fields teacher{Teacher, {"isTeacher", "1"}}, mia{{"UID", "1001"}};
    const QVector<Fields> users{teacher, mia, {{"UID", "1002"}}, {{"UID", "1003"}, {"isTeacher", "1"}}};
    // Makes all four known before anything is saved, two of them as teachers.
    for (const Fields &user : users)
        ask("desktop/arrived", user + Fields{{"userName", "Clara"}});
    ask(CloudApi::UploadFile, {{"UID", "1001"}, {"fileName", "Map.edb"}}, "drawn");
    handIn("1001", "Mia", file("Rain.edb"), contentOf("Rain.edb"), "handed in");
    const QJsonValue made
        = source == "handed in" ? ask("desktop/files", teacher)["handedIn"][0] : QJsonValue(file(source));

    // value() gives an empty pair for rows without more fields, so this needs no check of the
    // size.
    const bool isOfClass = more.value(0).first == "classBoard"; // there only its path is known
    // The source is named by its id, or by its path for a class board.
    const Fields saving{{"UID", savedBy}, {"fileName", "Made (Noah).edb"},
        {"madeOf",
            isOfClass ? "/courseware/" + source : QString::number(qint64(made["userFileId"].toDouble()))}};
    ask(CloudApi::UploadFile, saving + more, "new");
    QStringList found, writers; // who go on in it at home
    for (const Fields &user : users) {
        for (const QJsonValue &entry : ask("desktop/files", user)["files"].toArray()) {
            if (entry["fileName"] != "Made (Noah).edb")
                continue;
            found += user.first().second;
            // Tells who of the finders has saved the file, which is not the same as owning it.
            if (entry["isSavedByUser"].toBool())
                writers += user.first().second;
        }
    }
    QCOMPARE(found.join(' '), finders);
    QCOMPARE(writers.join(' '), isOfClass ? "" : savedBy);
    const bool isHers = file("Made (Noah).edb")["ownerUid"].toInt() == 1001;
    // Mia hears of the file exactly when it has become hers, for example when the teacher has made
    // it of Map.edb.
    QCOMPARE(ask("desktop/arrived", mia)[0]["fileName"].toString(), isHers ? "Made (Noah).edb" : "");

    const QString id = QString::number(qint64(file("Made (Noah).edb")["userFileId"].toDouble()));
    // Who saved it may go on writing, even where the file belongs to Mia and a teacher made it.
    ask(CloudApi::EditFile, {{"UID", savedBy}, {"userFileId", id}}, "written on"); // its editor is still open
    QCOMPARE(m_errorNo, 1);
}

// For each who saves it, unless somebody has changed that file since. A former state that had to wait for the
// cloud comes too late.
void TestCloudProgram::aClassThatGoesOnSavesOneBoard()
{
    // Saves a state of the board and returns the contents of all files that came of it, sorted, so
    // that neither their names nor their order matter.
    const auto save = [this](const char *board, const char *uid, const char *content) {
        ask(CloudApi::UploadFile, {{"UID", uid}, {"fileName", "Class board.edb"}, {"classBoard", board}},
            content);
        QStringList saved;
        for (const QJsonValue &entry :
            ask("desktop/files", {Teacher, {"isTeacher", "1"}})["files"].toArray()) {
            if (entry["fileName"].toString().startsWith("Class board"))
                saved += contentOf(entry["fileName"].toString());
        }
        saved.sort();
        return saved.join(' ');
    };
    QCOMPARE(save("1a.10", "1000", "a"), "a");
    // The same board 1a at a later state, so the file is replaced and still there is one.
    QCOMPARE(save("1a.30", "1000", "ab"), "ab");
    // 20 comes after 30 has been saved. It is the older state and is dropped.
    QCOMPARE(save("1a.20", "1000", "late"), "ab");
    // 2b is another board, as after clearing, and gets a file of its own although the name is the
    // same.
    QCOMPARE(save("2b.40", "1000", "cleared"), "ab cleared");
    // The first board's file, which holds "ab" now.
    const QString id = QString::number(qint64(file("Class board.edb")["userFileId"].toDouble()));
    ask(CloudApi::EditFile, {Teacher, {"userFileId", id}}, "at home");
    // The file was changed at home since the class last saved it, so the board goes to a new file
    // and "at home" stays. At state 60 that new file is replaced, and the number of files doesn't
    // grow.
    QCOMPARE(save("1a.50", "1000", "abc"), "abc at home cleared");
    QCOMPARE(save("1a.60", "1000", "abcd"), "abcd at home cleared");
    // Another user saves the same board, and the teacher's file must not take over that user's
    // state.
    QCOMPARE(save("1a.70", "1001", "rubbed out"), "abcd at home cleared rubbed out");
}

void TestCloudProgram::chatsAreCalledAsTheirUsers()
{
    // The name given on arrival must replace whatever the list of chats showed for this id. One
    // entry is expected, so the former name may not stand beside it.
    ask("desktop/arrived", {{"UID", "1000"}, {"userName", "Mr Kim"}});
    QStringList names;
    for (const QJsonValue &chat : ask(CloudApi::Chats, {{"UID", "1001"}}).toArray()) {
        if (chat["id"].toInt() == 1000)
            names += chat["name"].toString();
    }
    QCOMPARE(names, QStringList("Mr Kim"));
}

void TestCloudProgram::whatOneSendsHisChatsGet_data()
{
    QTest::addColumn<QString>("chats");
    QTest::addColumn<QStringList>("receivers");
    // Type 1 sends to one person, type 0 to the class. The class means all others who have
    // arrived, without the sender.
    QTest::newRow("one") << R"([{"id":"7","type":1}])" << QStringList{"7"};
    QTest::newRow("the class") << R"([{"id":"1","type":0}])" << QStringList{"7", "8"};
}

// They are told at once, and only once.
void TestCloudProgram::whatOneSendsHisChatsGet()
{
    QFETCH(QString, chats);
    QFETCH(QStringList, receivers);
    const QStringList all{"1001", "7", "8"};
    // Makes the three known, as the chat of the class reaches those whom the program has seen.
    for (const QString &uid : all)
        ask("desktop/arrived", {{"UID", uid}});
    const QJsonValue notes = file("Notes.txt")["userFileId"];
    // A moment before the sending, as another computer of the same user would remember it.
    const QString before = QString::number(QDateTime::currentMSecsSinceEpoch() - 1);
    ask(CloudApi::ShareToChats,
        {{"fileId", QString::number(qint64(notes.toDouble()))}, {"UID", "1001"}, {"userName", "Mia"},
            {"chats", chats}});
    QCOMPARE(m_errorNo, 1);
    // The program writes a line by itself when there is news, so clients need not ask again and
    // again.
    QTRY_VERIFY(m_line.canReadLine());
    for (const QString &uid : all) {
        const bool isReceiver = receivers.contains(uid);
        // Compares two truths: the notes must be marked as sent for receivers, and nothing else
        // for anybody.
        for (const QJsonValue &entry : ask("desktop/files", {{"UID", uid}})["files"].toArray())
            QCOMPARE(entry["places"]["chats"] == "sent", entry["userFileId"] == notes && isReceiver);
        const QJsonArray news = ask("desktop/arrived", {{"UID", uid}}).toArray();
        QCOMPARE(news.size(), int(isReceiver));
        // On an empty list at(0) gives an undefined value, whose text is empty, so this holds for
        // those who got nothing.
        QCOMPARE(news.at(0)["userName"].toString(), isReceiver ? "Mia" : "");
        const QString heardUntil = QString::number(qint64(news.at(0)["time"].toDouble()));
        // The client sends back the time of what it has heard, and gets that no more.
        QVERIFY(ask("desktop/arrived", {{"UID", uid}, {"heardUntil", heardUntil}}).toArray().isEmpty());
        const Fields otherComputer{{"UID", uid}, {"heardUntil", before}};
        // How far a user has heard is kept by the client, not by the program. A second computer
        // with an earlier time still gets the same news.
        QCOMPARE(ask("desktop/arrived", otherComputer).toArray(), news);
    }
}

// The old version stays whole, and the client hears of it.
void TestCloudProgram::refusesWhatItCannotKeep()
{
    const Fields notes{
        Teacher, {"userFileId", QString::number(qint64(file("Notes.txt")["userFileId"].toDouble()))}};
    ask(CloudApi::EditFile, notes, "old");
    // Only the soft limit is lowered. The hard one stays open so that it can be raised again
    // below.
    const rlimit full{1000, RLIM_INFINITY}; // no file grows beyond it
    QCOMPARE(prlimit(pid_t(m_program.processId()), RLIMIT_FSIZE, &full, nullptr), 0);

    // 2000 bytes don't fit under the limit of 1000, so writing fails on the way, when the old file
    // must still be whole.
    ask(CloudApi::EditFile, notes, QByteArray(2000, 'n'));
    QVERIFY(m_errorNo > 1);
    QCOMPARE(contentOf("Notes.txt"), "old");
    // Gives back the expected value when both sizes behaved so, and its opposite at the first that
    // didn't. Hence the ! in the first call and none in the second.
    const auto areLongFilesTaken = [this](bool expected) {
        for (const int size : {2000, 9'000'000}) { // notes, and a film
            const QString name = QString::number(size) + ".txt";
            // The key depends on the size alone, so the later round repeats the refused orders. A
            // refusal must not be remembered as if the file had been taken.
            const QMap<QByteArray, QByteArray> id{{"Idempotency-Key", QByteArray::number(size)}};
            QNetworkReply *reply
                = send(CloudApi::UploadFile, {{"fileName", name}}, QByteArray(size, 'n'), id);
            const bool isTaken = QJsonDocument::fromJson(reply->readAll())["error_info"]["errno"] == 1;
            // Where a file is refused, nothing may be found under its name, not even its
            // beginning.
            if (isTaken != expected || contentOf(name).size() != (expected ? size : 0))
                return !expected;
        }
        return expected;
    };
    QVERIFY(!areLongFilesTaken(false));
    ask("lms/app/answers", {{"course", "1"}, {"activity", "2"}, {"uid", "7"}, {"text", QString(2000, 'n')}});
    QVERIFY(m_errorNo > 1);

    const auto count = [this] { return ask("desktop/files", {{"UID", "7"}})["files"].toArray().size(); };
    const int before = count();
    // So low that a document can't be created whole. What had been written for it until then must
    // not show up as a file.
    const rlimit fuller{100, RLIM_INFINITY};
    QCOMPARE(prlimit(pid_t(m_program.processId()), RLIMIT_FSIZE, &fuller, nullptr), 0);
    ask(CloudApi::OnlineDocCreate, {{"UID", "7"}, {"docName", "Essay"}});
    QVERIFY(m_errorNo > 1);
    QCOMPARE(count(), before);

    const rlimit free{RLIM_INFINITY, RLIM_INFINITY};
    QCOMPARE(prlimit(pid_t(m_program.processId()), RLIMIT_FSIZE, &free, nullptr), 0);
    QVERIFY(areLongFilesTaken(true)); // the client asks for the same again
}

// Its name is so long that it is cut, here where a letter is.
void TestCloudProgram::aNewFileTakesNoOthersPlace()
{
    // Counts what the teacher sees, whatever the names have become.
    const auto count = [this] { return ask("desktop/files", {Teacher})["files"].toArray().size(); };
    const int before = count();
    // The smiley takes two UTF-16 units, at positions 59 and 60, so a cut after 60 units would
    // split it. The whole name has 267 bytes in UTF-8, more than the 255 that usual Linux file
    // systems allow.
    const QString name = QString(59, 'a') + QString::fromUtf8("😀") + QString(200, 'b') + ".txt";
    // Both names are the same after cutting, and still the second file must not replace the first.
    for (const char *content : {"first", "second"})
        ask(CloudApi::UploadFile, {{"fileName", name}}, content);
    QCOMPARE(count(), before + 2);
}

// One of them twice, since its client has lost the line.
void TestCloudProgram::longFilesComeAtOnce()
{
    const auto count = [this] { return ask("desktop/files", {{"UID", "7"}})["files"].toArray().size(); };
    const int before = count();
    const QByteArray film(4'000'000, 'f'), other(3'000'000, 'o');
    // The same key marks the second order as a repetition of the first, while the other film has
    // the same name but no key.
    const QMap<QByteArray, QByteArray> id{{"Idempotency-Key", "film"}};
    const Fields name{{"UID", "7"}, {"fileName", "Film.mp4"}};
    // All three are begun before any is awaited, so their parts arrive mixed. The repetition comes
    // while the first may still be under way.
    QNetworkReply *replies[] = {begin(CloudApi::UploadFile, name, film, id),
        begin(CloudApi::UploadFile, name, film, id), begin(CloudApi::UploadFile, name, other)};
    QStringList names;
    for (QNetworkReply *reply : replies) {
        // Handles events while it waits, by which the other two go on as well.
        QTRY_VERIFY(reply->isFinished());
        names += QJsonDocument::fromJson(reply->readAll())["data"]["fileName"].toString();
    }
    // Both orders with the key are told of the same file, so three uploads leave two files.
    QCOMPARE(names.at(0), names.at(1));
    QVERIFY(contentOf(names.at(0)) == film && contentOf(names.at(2)) == other);
    QCOMPARE(count(), before + 2);
}

void TestCloudProgram::eachFolderHasFilesOfItsOwn()
{
    // The same name in the folder that is asked for.
    const auto fields = [](const char *folder) {
        return Fields{Teacher, {"fileName", "Group A.edb"}, {"folderId", folder}};
    };
    const auto find
        = [&](const char *folder) { return ask(CloudApi::FindFile, fields(folder))["userFileId"]; };
    const QJsonValue id = ask(CloudApi::UploadFile, fields("11"), "board")["userFileId"];
    QCOMPARE(find("11"), id);
    // Looking for a file goes by its folder: the one in 11 isn't found in 0.
    QCOMPARE(find("0"), QJsonValue(0));
    // Its name must be a new one nevertheless, since files are reached by name alone, as
    // contentOf() does.
    QCOMPARE(ask(CloudApi::UploadFile, fields("0"), "another")["fileName"], QJsonValue("Group A(1).edb"));
}

void TestCloudProgram::tellsFilmsAndPicturesByWhatTheyAre()
{
    const QTemporaryDir disk;
    // A packet of an MPEG transport stream has 188 bytes and begins with a G. Two in a row make
    // the file a film, while the same ending on a text leaves it a text.
    const QByteArray packet = 'G' + QByteArray(187, ' ');
    QVERIFY(WholeFile::write(disk.filePath("film.ts"), packet + packet));
    QVERIFY(WholeFile::write(disk.filePath("text.ts"), "Good morning"));
    QVERIFY(WholeFile::write(disk.filePath("phone.heic"), "picture"));
    m_disk = disk.path();
    startProgram();
    // The type stands in the record that is sent as text with each file.
    const auto typeOf = [this](const char *name) {
        const QByteArray record = file(name)["transitionData"].toString().toUtf8();
        return QJsonDocument::fromJson(record)["kvoFileType"].toString();
    };
    QCOMPARE(typeOf("film.ts"), QString("kvo-video"));
    QCOMPARE(typeOf("text.ts"), QString("kvo-text"));
    QCOMPARE(typeOf("phone.heic"), QString()); // can't be shown
}

void TestCloudProgram::marksThatComeTwiceCountOnce()
{
    // The ages go with the pictures place by place; the greater one is the older. The answer is
    // the list as it stands afterwards.
    const auto save = [this](const char *picture, const char *age) {
        const QString pictures = QStringLiteral("[\"%1\"]").arg(picture);
        const QString ages = QStringLiteral("[%1]").arg(age);
        return ask(
            "lms/app/corrections", {{"course", "1"}, {"work", "3"}, {"pictures", pictures}, {"ages", ages}});
    };
    save("first.png", "60000");
    save("second.png", "0");
    // first.png has been replaced by the younger second.png and now comes again with age 90000. It
    // is an old acquaintance, so the list stays as it is.
    QCOMPARE(save("first.png", "90000"), QJsonValue(QJsonArray{"second.png"}));
    // late.png is as old but was never there, so it is no repetition. It may not replace the
    // younger picture and goes to the next place instead of being lost.
    QCOMPARE(save("late.png", "90000"), QJsonValue(QJsonArray{"second.png", "late.png"}));
}

// After a month.
void TestCloudProgram::picturesThatWereReplacedGo()
{
    const QDir uploads(data("/uploads"));
    const auto upload = [this] {
        return ask(CloudApi::UploadHomeworkFile, {{"fileName", "a.png"}}, "page")["file_id"].toString();
    };
    // Four files are uploaded in all. The list of corrections then names one by its id and one by
    // its address; first and loose are named nowhere.
    const QString first = upload(), second = upload();
    const QString loose
        = ask(CloudApi::UploadExamPicture, {{"fileName", "a.png"}}, "page")["imageUrl"].toString();
    const QString named
        = ask(CloudApi::UploadExamPicture, {{"fileName", "a.png"}}, "page")["imageUrl"].toString();
    ask("lms/app/corrections",
        {{"course", "1"}, {"work", "3"},
            {"pictures",
                QString(R"([{"fileId": "%1"}, {"url": "http://127.0.0.1/%2"}])").arg(second, named)}});
    startProgram();
    // The program clears up at its start, but none of the four is old enough yet.
    QCOMPARE(uploads.entryList(QDir::Files).size(), 4);
    // The time of the last change is what counts as a file's age, so it is set back by 31 days.
    const QDateTime longAgo = QDateTime::currentDateTime().addDays(-31);
    for (const QFileInfo &file : uploads.entryInfoList(QDir::Files)) {
        QFile picture(file.filePath());
        QVERIFY(picture.open(QIODevice::ReadWrite)
            && picture.setFileTime(longAgo, QFileDevice::FileModificationTime));
    }
    // Also named nowhere, but new. It must outlast the clearing up.
    const QString newest = upload();
    const QString list = data("/corrections.json"), away = m_folder->filePath("away");
    // A folder in place of the list makes reading fail although the path exists. If that passed
    // for an empty list, the start would delete pictures which the corrections still name.
    QVERIFY(QFile::rename(list, away) && QDir().mkdir(list)); // for a moment it can't be read
    startProgram();
    QVERIFY(QDir().rmdir(list) && QFile::rename(away, list));
    // Now the list can be read again, and this start does the clearing up.
    startProgram();
    // Looks up the id and loads the file, since a record without its file would not be enough.
    const auto isKnown = [this](const QString &id) {
        const QJsonValue record = ask(CloudApi::HomeworkFilesInfo, {{"fileIds", "[\"" + id + "\"]"}})[0];
        return send(record["file_save_path"].toString())->readAll() == "page";
    };
    QVERIFY(!isKnown(first) && isKnown(second) && isKnown(newest));
    QCOMPARE(send(named)->readAll(), "page");
    QVERIFY(send(loose)->error() != 0);
    // Ids of files that are gone are not given out again.
    QVERIFY(upload() != newest);
}

// As it was opened, also when its file has changed since, and the cloud has ended.
void TestCloudProgram::whatAClassHasOpenedStays()
{
    // Asking for a version keeps the content as it is at that moment. Asking by the name alone, as
    // contentOf() does, gives the present one.
    const auto opened = [this](const QString &version) {
        return send("courseware/Notes.txt", {{"contentVersion", version}})->readAll();
    };
    const QByteArray before = opened(CurrentVersion);
    ask(CloudApi::EditFile,
        {Teacher, {"userFileId", QString::number(qint64(file("Notes.txt")["userFileId"].toDouble()))}},
        "new");
    // The kept version has to come from the disk, not from memory.
    startProgram();
    QCOMPARE(contentOf("Notes.txt"), "new");
    QVERIFY(before != "new");
    QCOMPARE(opened(CurrentVersion), "new"); // by another class
    // The version is computed here from the content, and must match the one under which the
    // program has kept it.
    QCOMPARE(opened(contentVersion(before)), before);

    // A download that broke off can go on, though others have opened the file since.
    const auto tagOfNew = [this] {
        // Clients resume a download only when the ETag is still the same, so it may not depend on
        // when the version was last opened.
        return send("courseware/Notes.txt", {{"contentVersion", contentVersion("new")}})->rawHeader("ETag");
    };
    const QByteArray tag = tagOfNew();
    QVERIFY(!tag.isEmpty() && opened(CurrentVersion) == "new");
    QCOMPARE(tagOfNew(), tag);

    // Of documents, films and sound the address that the class gets says so.
    const QVector<QPair<QString, QString>> others{{"Größe.pdf", "NOOP"}, {"Größe.mp4", "V360P"}};
    for (const auto &[name, output] : others) {
        ask(CloudApi::UploadFile, {Teacher, {"fileName", name}}, "first");
        const QPair<QString, QString> other{
            "userFileId", QString::number(qint64(file(name)["userFileId"].toDouble()))};
        // Asked for a classroom, the answer names the version in the address itself. The text is
        // JSON again and is parsed once more.
        const QJsonValue detail = ask(CloudApi::FileDetail, {other, {"classroom", "1"}})["file"];
        const QUrl address(
            QJsonDocument::fromJson(detail.toString().toUtf8())["output"][output]["path"].toString());
        ask(CloudApi::EditFile, {Teacher, other}, "second");
        QCOMPARE(contentOf(name), "second");
        // The query of the address holds the version. Without it the path would lead to "second".
        QCOMPARE(send("courseware/" + address.path(), QUrlQuery(address).queryItems())->readAll(), "first");
    }

    // Who saves and opens in turn doesn't fill the disk.
    const QDir versions(data("/versions"));
    for (int i = 0; i < 8; ++i)
        QVERIFY(QFile(versions.filePath(QString::number(i))).open(QIODevice::WriteOnly)
            && QFile::resize(versions.filePath(QString::number(i)), 200'000'000));
    // Opening a file is what makes the program drop old versions, but the one just asked for must
    // be there afterwards.
    QCOMPARE(opened(CurrentVersion), "new");
    QCOMPARE(opened(contentVersion("new")), "new");
    QVERIFY(versions.entryList(QDir::Files).size() < 8);

    // Nor does a class that never meets again.
    const QString left = m_folder->filePath("classes/old/versions/1");
    QVERIFY(QDir().mkpath(QFileInfo(left).path()) && WholeFile::write(left, "left"));
    QFile file(left);
    QVERIFY(file.open(QIODevice::ReadWrite)
        && file.setFileTime(QDateTime::currentDateTime().addDays(-3), QFileDevice::FileModificationTime));
    startProgram();
    // Tried repeatedly, since the program may have told its address before it clears up.
    QTRY_VERIFY(!file.exists());
}

// From a slow disk, here a pipe. Others have their answers meanwhile, and may replace the file.
void TestCloudProgram::readsForAClassBesideOthers()
{
    const QString name = "Slow.pdf";
    ask(CloudApi::UploadFile, {Teacher, {"fileName", name}}, "none");
    const QString path = data("/files/" + name);
    const QByteArray pipe = QFile::encodeName(m_folder->filePath("pipe"));
    // The file is replaced by a link to the pipe, so whoever reads it is held up until somebody
    // writes into the pipe.
    QVERIFY(mkfifo(pipe.constData(), 0600) == 0 && QFile::remove(path) && QFile::link(pipe, path));

    const QString id = QString::number(qint64(file(name)["userFileId"].toDouble()));
    QNetworkReply *reply = begin(CloudApi::FileDetail, {{"userFileId", id}, {"classroom", "1"}}, "");
    int disk = -1;
    // Without waiting, a pipe can be opened for writing only while somebody has it open for
    // reading. Success therefore proves that the program is in the middle of its reading.
    QTRY_VERIFY((disk = open(pipe.constData(), O_WRONLY | O_NONBLOCK)) >= 0); // it has begun to read
    // An answer to somebody else while that reading is still held up.
    QVERIFY(!file(name).isEmpty());
    // Removes the link and puts a common file in its place. The reading that has begun keeps the
    // pipe.
    QVERIFY(QFile::remove(path) && WholeFile::write(path, "second"));
    // Closing the pipe is the end of the file for the reader, who would otherwise wait on.
    QVERIFY(write(disk, "first", 5) == 5 && close(disk) == 0);

    QTRY_VERIFY(reply->isFinished());
    const QJsonObject answer = QJsonDocument::fromJson(reply->readAll()).object();
    const QUrl address(
        QJsonDocument::fromJson(answer["data"]["file"].toString().toUtf8())["output"]["NOOP"]["path"]
            .toString());
    QCOMPARE(contentOf(name), "second");
    // The class gets what it had begun to open, not what came in its place meanwhile.
    QCOMPARE(send("courseware/" + address.path(), QUrlQuery(address).queryItems())->readAll(), "first");
}

// Neither an upload beside it nor a copy's original says what a file is.
void TestCloudProgram::knowsAFileByItsOwnRecord()
{
    ask(CloudApi::UploadFile, {{"fileName", "Own.txt"}}, "own");
    // Looks like a record that belongs to Own.txt. It is a user's file, and its path must not
    // become that of the other.
    ask(CloudApi::UploadFile, {{"fileName", "Own.txt.record"}},
        R"({"kvoFileType": "kvo-edoc", "path": "/courseware/thief.html"})");
    QVERIFY(!file("Own.txt")["transitionData"].toString().contains("thief"));

    const QString id = QString::number(qint64(file("Own.txt")["userFileId"].toDouble()));
    ask(CloudApi::SaveClassFile, {{"fileIds", id}, {"folderId", "0"}}, "");
    // The copy's record must lead to the copy. %28 and %29 are the parentheses of its name.
    QVERIFY(file("Own(1).txt")["transitionData"].toString().contains("Own%281%29.txt"));

    const QString trip = QString::number(qint64(file("Field trip.edoc")["userFileId"].toDouble()));
    // The same file copied twice gives two names, and neither copy replaces the other.
    for (const char *copy : {"Field trip(1).edoc", "Field trip(2).edoc"}) {
        ask(CloudApi::CopyOrganisationFile, {{"orgFileIds", trip}}, "");
        QVERIFY(!file(copy).isEmpty());
    }
}

// Also of a document in which nobody has written yet.
void TestCloudProgram::anAuthorKeepsOthersFromWriting()
{
    const QString key = "Field trip.edoc";
    const QString trip = QString::number(qint64(file(key)["userFileId"].toDouble()));
    // User 1000 sets who may do what. The sample document has no changes of its own at this point,
    // so the setting must be kept without them.
    ask(CloudApi::OnlineDocAccess, {{"fileId", trip}, {"UID", "1000"}, {"publicType", "1"}});
    QCOMPARE(m_errorNo, 1);
    const QJsonValue rights = ask(CloudApi::OnlineDocPermission, {{"fileKey", key}, {"UID", "7"}});
    QCOMPARE(rights["permission"], QJsonValue("read"));
}

void TestCloudProgram::aDamagedDocumentIsNoSampleAgain()
{
    const Fields trip{{"UID", "7"}, {"fileKey", "Field trip.edoc"}};
    // The document counts as there when the answer names it.
    const auto isThere = [&] { return !ask(CloudApi::OnlineDocPermission, trip)["fileName"].isUndefined(); };
    // At first it is the sample. What lies in the folder of the documents from now on goes before
    // it.
    QVERIFY(isThere());
    const QDir documents(data("/documents"));
    QVERIFY(documents.mkpath("."));
    QFile text(documents.filePath("Field trip.edoc")), record(documents.filePath("Field trip.edoc.record"));
    // flush() brings the bytes to the disk while the file stays open, as the program reads it from
    // there.
    QVERIFY(text.open(QIODevice::WriteOnly) && text.write("damaged\n") && text.flush());
    QVERIFY(record.open(QIODevice::WriteOnly) && record.write(R"({"name": "Field trip.edoc"})")
        && record.flush());
    startProgram();
    // Showing the sample again would hide the damage, and what is written next would replace what
    // may still be saved of the text.
    QVERIFY(!isThere());
}

// Else the next letter would replace all of it.
void TestCloudProgram::aDocumentThatCannotBeReadIsNotEmpty()
{
    const Fields trip{{"UID", "7"}, {"fileKey", "Field trip.edoc"}};
    const auto name = [&] { return ask(CloudApi::OnlineDocPermission, trip)["fileName"].toString(); };
    const QString documents = data("/documents"), away = m_folder->filePath("away");
    QFile text(documents + "/Field trip.edoc"), record(text.fileName() + ".record");
    // A record without its text: the text can't be read, which is not the same as an empty
    // document.
    QVERIFY(QDir().mkpath(documents) && record.open(QIODevice::WriteOnly)
        && record.write(R"({"name": "Our trip.edoc"})") && record.flush());
    startProgram();
    QCOMPARE(name(), QString()); // a new one has a file, too
    // Opening it makes an empty file, which is how a new document begins.
    QVERIFY(text.open(QIODevice::WriteOnly));
    QFile other(documents); // in place of the whole folder, which comes back as it was
    // With a file where the folder should be, paths below it fail otherwise than by "not found".
    // The program must tell the two apart.
    QVERIFY(QFile::rename(documents, away) && other.open(QIODevice::WriteOnly));
    QCOMPARE(name(), QString()); // nor is it the sample again
    QVERIFY(other.remove() && QFile::rename(away, documents));
    // None of the failed questions has left a trace, so the name comes from the record as soon as
    // it can be read, without its ending.
    QCOMPARE(name(), "Our trip");
}

// It may hold the work of the whole class.
void TestCloudProgram::aDamagedListStaysBesideTheNewOne()
{
    const QDir folder(data());
    QFile list(folder.filePath("answers.json"));
    // This is no JSON, but it can be read, unlike in the next test. So the program may begin a new
    // list, provided that it puts the old one aside.
    QVERIFY(list.open(QIODevice::WriteOnly) && list.write("{damaged") && list.flush());
    ask("lms/app/answers", {{"course", "1"}, {"activity", "2"}, {"uid", "7"}, {"text", "70°"}});
    QCOMPARE(m_errorNo, 1);
    const QStringList both = folder.entryList({"answers.json*"});
    QCOMPARE(both.size(), 2);
    // The names are sorted, and the second is the longer one that was put aside. It must have all
    // 8 bytes of the damaged list.
    QCOMPARE(QFileInfo(folder.filePath(both[1])).size(), list.size());
}

// For a moment, as on a disk of the network.
void TestCloudProgram::aListThatCannotBeReadStays()
{
    // Sends one student's answer and tells whether it was taken.
    const auto answer = [this](const char *uid) {
        ask("lms/app/answers", {{"course", "1"}, {"activity", "3"}, {"uid", uid}, {"text", "70°"}});
        return m_errorNo == 1;
    };
    QVERIFY(answer("7"));
    const QString list = data("/answers.json"), away = m_folder->filePath("away");
    // The path exists but is a folder, so reading fails. A missing file would rightly count as an
    // empty list.
    QVERIFY(QFile::rename(list, away) && QDir().mkdir(list));
    // Refused and not begun anew: a new list with this answer alone would cost the first student
    // hers.
    QVERIFY(!answer("8"));
    QVERIFY(QDir().rmdir(list) && QFile::rename(away, list));
    QVERIFY(answer("8"));
    QCOMPARE(ask("lms/app/answers", {{"course", "1"}, {"activity", "3"}}).toArray().size(), 2);

    QFile other(data()); // in place of the whole folder, which comes back as it was
    // Here a file stands in place of the whole folder, so that not even the list's path can be
    // looked at.
    QVERIFY(QFile::rename(data(), away) && other.open(QIODevice::WriteOnly));
    QVERIFY(!answer("9"));
    QVERIFY(other.remove() && QFile::rename(away, data()));
    QVERIFY(answer("9"));
}

void TestCloudProgram::aStudentsFileStaysHers_data()
{
    QTest::addColumn<QString>("unread");
    // The folder of all records, the record of this one file, and its content.
    for (const char *path : {"/records", "/records/Volcano.edb", "/files/Volcano.edb"})
        QTest::newRow(path) << path;
}

// Also when the cloud can't read for a moment what is in it, or whose it is.
void TestCloudProgram::aStudentsFileStaysHers()
{
    QFETCH(QString, unread);
    const Fields mia{{"UID", "1001"}, {"userName", "Mia"}};
    ask(CloudApi::UploadFile, mia + Fields{{"fileName", "Volcano.edb"}}, "hers");
    const Fields board{{"userFileId", QString::number(qint64(file("Volcano.edb")["userFileId"].toDouble()))}};
    // Handed in once while all can be read, so that a good copy exists which the failed order
    // could spoil.
    ask("desktop/finishedHomework", mia + board);
    const QString path = data(unread), away = m_folder->filePath("away");
    const bool isFile = QFileInfo(path).isFile();
    // A file is replaced by a folder, which can't be read as one. The folder of the records is
    // just moved away.
    QVERIFY(QFile::rename(path, away) && (!isFile || QDir().mkdir(path)));

    // Handing in again must fail as a whole, or an empty board would replace the copy.
    ask("desktop/finishedHomework", mia + board);
    QVERIFY(m_errorNo != 1);
    // As long as it can't be told whose the file is, nobody else may write to it.
    ask(CloudApi::EditFile, Fields{Teacher} + board, "the teacher's");
    QVERIFY(m_errorNo != 1);
    // Nor may another student be shown it, as would happen if a file without a readable owner
    // counted as everybody's.
    for (const QJsonValue &entry : ask("desktop/files", {{"UID", "1002"}})["files"].toArray())
        QVERIFY(entry["fileName"] != "Volcano.edb");

    // The folder that stood in must go first, since rename() of QFile doesn't replace what exists.
    QVERIFY((!isFile || QDir().rmdir(path)) && QFile::rename(away, path));
    QCOMPARE(contentOf("Volcano.edb"), "hers");
    QCOMPARE(send("handed-in/1001/Volcano.edb")->readAll(), "hers");
    QCOMPARE(file("Volcano.edb")["ownerUid"].toInt(), 1001);
}

// Two windows show the user's bookmarks.
void TestCloudProgram::aRemovedBookmarkIsNoOther()
{
    // Sends an order about the bookmarks of user 7, with the action among the fields.
    const auto order = [this](const char *action, const Fields &mark) {
        return ask("api/zembra.api.php", Fields{{"UID", "7"}, {"action", action}} + mark);
    };
    const QString first
        = QString::number(order("addBookMark", {{"collectUrl", "http://a.example"}})["id"].toInt());
    order("deleteBookMark", {{"id", first}});
    order("addBookMark", {{"collectUrl", "http://b.example"}});
    // The second window still shows the mark that is gone and deletes it again. This succeeds
    // without effect, as its id has not passed to the new mark.
    order("deleteBookMark", {{"id", first}});
    QCOMPARE(m_errorNo, 1);
    QCOMPARE(order("getBookMarks", {}).toArray().size(), 1);
}

void TestCloudProgram::takesWhatPhonesSend()
{
    // What a window asks that shows a code for the phone. Asking also tells the program that
    // somebody waits under this id.
    const auto received = [this](const char *id) { return ask(CloudApi::FromPhone, {{"requestUUid", id}}); };
    ask("phone/send", {{"id", "1"}, {"url", "http://a.example"}});
    QVERIFY(m_errorNo > 1); // nobody waits for it
    // Shows that the refused address wasn't kept, and begins the waiting under id 1.
    QVERIFY(received("1").toObject().isEmpty());
    QJsonValue former;
    for (int times = 0; times < 2; ++times) { // meanwhile the class has gone on to another page
        // In a form a + stands for a space and %2B for a plus, so "One+%2B+two" must arrive as
        // "One + two".
        send("phone/send", {}, "id=1&url=http%3A%2F%2Fa.example%2FOne+%2B+two",
            {{"Content-Type", "application/x-www-form-urlencoded"}});
        QVERIFY(received("1")["photoData"].toString().contains("/One + two"));
        // The same address sent twice must give two different answers, as the window would
        // otherwise take the second for the first.
        QVERIFY(received("1") != former);
        former = received("1");
    }

    // Begins the waiting under the second id, without which the phone would be refused as above.
    received("2");

    for (const char *pictures : {"[\"first\"]", "[\"second\"]"}) { // two have read the same code
        ask("phone/send", {{"id", "2"}, {"pictures", pictures}});
        // Success is expected exactly for the first phone. The second is told that it came too
        // late, and replaces nothing.
        QCOMPARE(m_errorNo == 1, QString(pictures).contains("first"));
    }
    QCOMPARE(received("2")["photoData"].toString(), QString("[\"first\"]"));
}

void TestCloudProgram::othersPagesOrderNothing_data()
{
    // Each row is one header that a browser sends by itself and that a page can't change.
    QTest::addColumn<QByteArray>("header");
    QTest::addColumn<QByteArray>("value");
    QTest::newRow("another server") << QByteArray("Origin") << QByteArray("http://school.example");
    // The same machine and port under another name, which is where pages of users are shown. PORT
    // is filled in later, as it is known only when the program runs.
    QTest::newRow("a page of a user") << QByteArray("Origin") << QByteArray("http://localhost:PORT");
    QTest::newRow("a page without a server") << QByteArray("Origin") << QByteArray("null");
    // A picture's address is loaded without an Origin, so this header is all that tells where the
    // request comes from.
    QTest::newRow("a picture's address") << QByteArray("Sec-Fetch-Site") << QByteArray("cross-site");
    // A browser sends the name that it was given, even when that name leads to this machine.
    QTest::newRow("a name that leads here") << QByteArray("Host") << QByteArray("school.example:PORT");
}

void TestCloudProgram::othersPagesOrderNothing()
{
    QFETCH(QByteArray, header);
    QFETCH(QByteArray, value);
    value.replace("PORT", QByteArray::number(QUrl(m_address).port()));
    const Fields activity{{"course", "1"}, {"activity", "2"}};
    // The one answer that the orders below try to clear, and that must still be there at the end.
    ask("lms/app/answers", activity + Fields{{"uid", "7"}, {"text", "70°"}});

    QVERIFY(send("lms/app/answers", activity + Fields{{"clear", "1"}}, "", {{header, value}})->error() != 0);
    // A form that opens a page is a navigation. Its reply isn't looked at, as a page may well be
    // shown; what counts is that nothing was cleared.
    send("lms/app/answers", activity + Fields{{"clear", "1"}}, "",
        {{"Sec-Fetch-Site", "cross-site"}, {"Sec-Fetch-Mode", "navigate"}}); // a form that leads here
    // Where a link or a typed address leads, or what another member has named as a file.
    QVERIFY(send("lms/app/answers", activity + Fields{{"clear", "1"}})->error() != 0);
    // The lists of users aren't given to a GET either.
    QVERIFY(send("desktop/files", {{"UID", "7"}})->error() != 0);
    QCOMPARE(ask("lms/app/answers", activity).toArray().size(), 1);
}

// Under another name, where nothing of the service is.
void TestCloudProgram::usersPagesAreShownElsewhere()
{
    ask(CloudApi::UploadFile, {{"fileName", "My page.html"}}, "<p>Hello");
    // By this header the program tells a browser that wants to show a page from a client that
    // loads a file.
    const QMap<QByteArray, QByteArray> browser{{"Accept", "text/html,*/*"}};
    const QString id = QString::number(qint64(file("My page.html")["userFileId"].toDouble()));
    ask("desktop/homework", {{"userFileId", id}, {"UID", "7"}}, "<p>Hello");
    const QString sent
        = ask(CloudApi::UploadHomeworkFile, {{"fileName", "My page.html"}}, "<p>Hello")["file_id"].toString();
    const QString record
        = ask(CloudApi::HomeworkFilesInfo, {{"fileIds", "[\"" + sent + "\"]"}})[0]["file_save_path"]
              .toString();
    // Files that were handed in or sent as homework are given to clients as they are, but not
    // shown as pages of the service.
    for (const QString &path : {QString("handed-in/7/My page.html"), record}) {
        QCOMPARE(send(path)->readAll(), "<p>Hello");
        QCOMPARE(send(path, {}, {}, browser)->error(), QNetworkReply::ContentAccessDenied);
    }

    // Files of the courseware may be shown, so the browser is led on to another name.
    const QUrl page = send("courseware/My page.html", {}, {}, browser)
                          ->attribute(QNetworkRequest::RedirectionTargetAttribute)
                          .toUrl();
    QVERIFY(page.host().endsWith(".localhost"));
    QCOMPARE(page.port(), QUrl(m_address).port());
    // The connection goes to the same address as before, and the Host header alone tells the
    // program under which name it was asked.
    const QMap<QByteArray, QByteArray> fromPage{{"Host", page.authority().toLatin1()}};
    QCOMPARE(send(page.path().mid(1), {}, {}, fromPage)->readAll(), "<p>Hello");
    // What belongs to the service itself can't be found under that name.
    QCOMPARE(send("client/document/", {}, {}, fromPage)->error(), QNetworkReply::ContentNotFoundError);
    // Other files come from another server: browsers show them there, but don't let the page read them.
    ask(CloudApi::UploadFile, {{"fileName", "Diary.txt"}}, "secret");
    QNetworkReply *other = send("courseware/Diary.txt", {}, {}, fromPage);
    QCOMPARE(other->readAll(), "");
    // From the page's name the request is led on to the service's own, so for the browser it is
    // another server's file.
    QCOMPARE(other->attribute(QNetworkRequest::RedirectionTargetAttribute).toUrl(),
        QUrl(m_address + "/courseware/Diary.txt"));
}

// Wherever it lies. Pages of his own may run it.
void TestCloudProgram::runsNoScriptOfAUserAsItsOwn()
{
    ask(CloudApi::UploadFile, {{"fileName", "his.js"}}, "his");
    const QString answer
        = ask(CloudApi::UploadExamPicture, {{"fileName", "his.js"}}, "his")["imageUrl"].toString();
    // One file of the courseware and one picture of an answer, as these are kept in different
    // places.
    for (const QString &path : {QStringLiteral("courseware/his.js"), answer}) {
        // A request from the service's own page. "empty" is what a browser sends when a script
        // loads data, and this is answered.
        QMap<QByteArray, QByteArray> headers{{"Sec-Fetch-Site", "same-origin"}, {"Sec-Fetch-Dest", "empty"}};
        QCOMPARE(send(path, {}, {}, headers)->readAll(), "his");
        for (const char *use : {"script", "worker", "serviceworker"}) {
            // The same file and page, but now it would be run, which is refused for all three
            // ways.
            headers["Sec-Fetch-Dest"] = use;
            QCOMPARE(send(path, {}, {}, headers)->error(), QNetworkReply::ContentAccessDenied);
        }
    }
    // For his own page, which is led on to it.
    QMap<QByteArray, QByteArray> fromHisPage{
        {"Host", "his.localhost:1"}, {"Sec-Fetch-Site", "same-origin"}, {"Sec-Fetch-Dest", "script"}};
    // Under the name of his own pages the same use is no error.
    QCOMPARE(send("courseware/his.js", {}, {}, fromHisPage)->error(), QNetworkReply::NoError);
    // Once led on, the browser calls the request cross-site, and the script is given out.
    fromHisPage = {{"Sec-Fetch-Site", "cross-site"}, {"Sec-Fetch-Dest", "script"}};
    QCOMPARE(send("courseware/his.js", {}, {}, fromHisPage)->readAll(), "his");
    // With this header browsers go by the declared type and don't guess one from the content.
    QCOMPARE(send("client/player/player.js")->rawHeader("X-Content-Type-Options"), "nosniff");
}

void TestCloudProgram::answersItsOwnUserAlone()
{
    class Visitor final : public QProcess
    {
    public:
        uid_t user = geteuid();

    protected:
        // Runs in the child before bash is started, so that the request comes from a process of
        // that user.
        void setupChildProcess() override { setuid(user); }
    };
    // Connects from bash, says "asked" once the connection stands, and then prints the first line
    // of the answer. If the program closes without a word, "asked" remains alone.
    const auto read = [this](uid_t user) {
        Visitor visitor;
        visitor.user = user;
        visitor.start("bash",
            {"-c",
                QString("exec 3<>/dev/tcp/127.0.0.1/%1 && echo asked;"
                        " printf 'GET /courseware/Notes.txt HTTP/1.1\\r\\n\\r\\n' >&3; head -n 1 <&3")
                    .arg(QUrl(m_address).port())});
        visitor.waitForFinished();
        return visitor.readAllStandardOutput().trimmed();
    };
    // The user's own request must work by the same way, or the silence expected below would prove
    // nothing. trimmed() has cut off the end of the line.
    QCOMPARE(read(geteuid()), "asked\nHTTP/1.1 200");
    constexpr uid_t Nobody = 65534;
    // Changing the user takes root's rights, so for others the test ends after its first half.
    if (geteuid() != 0)
        QSKIP("Only root can be somebody else");
    QCOMPARE(read(Nobody), "asked");
}

void TestCloudProgram::answersBesideIdleConnections()
{
    std::vector<std::unique_ptr<QTcpSocket>> idle(600);
    constexpr rlimit FewFiles{500, 500};
    // 600 connections against 500 open files: the program can't hold them all and must let idle
    // ones go to answer anybody.
    QCOMPARE(prlimit(pid_t(m_program.processId()), RLIMIT_NOFILE, &FewFiles, nullptr), 0);
    for (auto &socket : idle) {
        socket = std::make_unique<QTcpSocket>();
        socket->connectToHost(QHostAddress::LocalHost, quint16(QUrl(m_address).port()));
        QVERIFY(socket->waitForConnected());
    }
    // A new request after all of them, while they are still held open on this side.
    QVERIFY(!file("Notes.txt").isEmpty());
}

// Uploads that keep back their end lie in its memory.
void TestCloudProgram::awaitsOnlySoMuch()
{
    std::vector<std::unique_ptr<QTcpSocket>> uploads;
    for (int i = 0; i < 6; ++i) {
        uploads.push_back(std::make_unique<QTcpSocket>());
        uploads.back()->connectToHost("127.0.0.1", quint16(QUrl(m_address).port()));
        QVERIFY(uploads.back()->waitForConnected());
        // Announces 1,000,000,000 bytes and sends two, so the program has to go on waiting for the
        // rest.
        uploads.back()->write("POST /desktop/files HTTP/1.1\r\nContent-Length: 1000000000\r\n\r\nab");
        QVERIFY(uploads.back()->waitForBytesWritten());
        // The order decides which of them are closed, so the program must have accepted one before
        // the next connects.
        QTest::qWait(50); // they come in this order
    }
    const auto isOpen = [&](int i) { return uploads[size_t(i)]->state() == QTcpSocket::ConnectedState; };
    // The oldest three are given up and the newest three stay, so bodies of 3,000,000,000 bytes
    // together are still awaited, and not six.
    QTRY_VERIFY(!isOpen(0) && !isOpen(1) && !isOpen(2));
    QVERIFY(isOpen(3) && isOpen(4) && isOpen(5));
    QVERIFY(!file("Notes.txt").isEmpty());
}

void TestCloudProgram::endsAfterItsUsers()
{
    // This is the only line to the program, so with it the last user is gone.
    m_line.disconnectFromServer();
    QTRY_COMPARE(m_program.state(), QProcess::NotRunning);
    QCOMPARE(m_program.exitCode(), 0);
    // The socket and the lock have to go as well, as they would otherwise speak of a program that
    // no longer runs.
    QVERIFY(!QFile::exists(m_folder->filePath(m_class)));
    QVERIFY(!QFile::exists(data("/lock")));
}

// What he has linked there is shown, and nothing stands in when the folder is away: its files come back.
void TestCloudProgram::aUsersFolderIsHis()
{
    // The file is closed at the end of the lambda, so its content is on the disk before the next
    // request.
    const auto write = [](const QString &path, const char *content) {
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
    };
    const QString elsewhere = m_folder->filePath("elsewhere.txt");
    const QString folder = m_folder->filePath("Lessons"), away = m_folder->filePath("away");
    write(elsewhere, "linked");
    QVERIFY(QDir().mkpath(folder));
    QVERIFY(QFile::link(elsewhere, folder + "/Plan.txt"));
    m_disk = folder;
    startProgram();
    QCOMPARE(contentOf("Plan.txt"), "linked");
    // The linked file is reached by the link's name, but not by a path that climbs out of the
    // folder.
    QCOMPARE(contentOf("../elsewhere.txt"), "");
    const QJsonArray places = ask(CloudApi::Folders).toArray();
    QCOMPARE(places.size(), 1); // none of the sample lesson
    // The one folder there is the homework's, under the id that clients know from CloudApi.
    QCOMPARE(places[0]["folders"][0]["name"], QJsonValue("Homework"));
    QCOMPARE(places[0]["folders"][0]["folderId"], QJsonValue(CloudApi::HomeworkFolder));

    ask(CloudApi::UploadFile, {{"UID", "1001"}, {"fileName", "Mia (1001).txt"}}, "hers");
    // An empty folder in its place looks like a disk that isn't mounted. Missing files must not
    // make the program forget whose they were.
    QVERIFY(QDir().rename(folder, away) && QDir().mkpath(folder)); // where its disk isn't mounted
    QVERIFY(file("Mia (1001).txt").isEmpty());
    QVERIFY(QDir().rmdir(folder) && QDir().rename(away, folder));
    QCOMPARE(file("Mia (1001).txt")["ownerUid"].toInt(), 1001);
    const QString hers = folder + "/7a/Mia (1001).txt"; // also when her teacher has corrected it elsewhere
    // The file is really gone now and then written by other means. Under the same name in the same
    // place it is still the student's.
    QVERIFY(QFile::remove(hers));
    QVERIFY(file("Mia (1001).txt").isEmpty());
    write(hers, "corrected");
    QCOMPARE(file("Mia (1001).txt")["ownerUid"].toInt(), 1001);

    // Away before the start, and with nothing in its place. The program must refuse lists and
    // uploads, not fall back to the sample lesson.
    QVERIFY(QDir().rename(folder, away));
    startProgram();
    ask("desktop/files", {{"UID", "7"}});
    QVERIFY(m_errorNo > 1);
    ask(CloudApi::UploadFile, {{"fileName", "New.txt"}}, "new");
    QVERIFY(m_errorNo > 1);
    QVERIFY(QDir().rename(away, folder));
    // No restart was needed: the folder is looked for again with each request.
    QVERIFY(!file("Plan.txt").isEmpty());
}

void TestCloudProgram::eachClassHasItsOwnWork_data()
{
    QTest::addColumn<bool>("hasDisk");
    QTest::newRow("sample lesson") << false;
    QTest::newRow("own files") << true;
}

// Mia is in both, and Clara teaches both. What is prepared is there in each, as it was.
void TestCloudProgram::eachClassHasItsOwnWork()
{
    QFETCH(bool, hasDisk);
    const QTemporaryDir disk;
    if (hasDisk) {
        // Squares.egame is never touched by a class, so it shows below what merely lies on the
        // disk.
        for (const char *name : {"Notes.txt", "Rain.edb", "Squares.egame"})
            QVERIFY(WholeFile::write(disk.filePath(name), "prepared"));
        m_disk = disk.path();
        startProgram();
    }
    // A second object as a mere helper. Qt Test calls init() and cleanup() for the running one
    // alone, so its members are set here and its program is ended by hand.
    TestCloudProgram other;
    // The same folder with another class: the socket and the data have different names, while what
    // is prepared is common to both.
    other.m_folder = m_folder;
    other.m_disk = m_disk;
    other.m_class = "7b";
    other.startProgram();

    // The names that a user sees in both lists, sorted without regard to case.
    const auto filesOf = [](TestCloudProgram &cloud, const char *uid) {
        QStringList names;
        for (const char *list : {"files", "handedIn"}) {
            for (const QJsonValue &entry : cloud.ask("desktop/files", {{"UID", uid}})[list].toArray())
                names += entry["fileName"].toString();
        }
        names.sort(Qt::CaseInsensitive);
        return names;
    };
    const QStringList prepared = filesOf(*this, "1001");
    QCOMPARE(prepared.isEmpty(), hasDisk); // what a teacher has prepared on a disk of her own is hers
    const QJsonValue notes = file("Notes.txt")["userFileId"];
    // Taken before either class has worked, to compare with what the second one finds.
    const QByteArray text = contentOf("Notes.txt"), task = contentOf("Rain.edb");
    // Checks first that the class finds all as prepared, then changes a file, adds some, hands in
    // a board and answers. For the second class the first part shows that nothing of 7a has come
    // over.
    const auto work = [&](TestCloudProgram &cloud) {
        const QString name = cloud.m_class;
        QCOMPARE(filesOf(cloud, "1001"), prepared);
        QCOMPARE(cloud.contentOf("Notes.txt"), text);
        QCOMPARE(cloud.file("Notes.txt")["userFileId"], notes);
        // Saved in class, so the students see it from then on, also where it was prepared on the
        // teacher's own disk.
        const Fields lesson{
            Teacher, {"userFileId", QString::number(qint64(notes.toDouble()))}, {"savedInClass", "1"}};
        cloud.ask(CloudApi::EditFile, lesson, name.toUtf8());
        cloud.ask(CloudApi::UploadFile,
            {Teacher, {"fileName", "Words of " + name + ".txt"}, {"savedInClass", "1"}}, "new");
        cloud.ask("desktop/arrived", {{"UID", "1001"}, {"userName", "Mia"}});
        cloud.ask(CloudApi::UploadFile, {{"UID", "1001"}, {"fileName", "Mia in " + name + ".txt"}}, "hers");
        cloud.handIn("1001", "Mia", cloud.file("Rain.edb"), task, "Mia in " + name.toUtf8());
        cloud.ask(CloudApi::OnlineDocCreate, {Teacher, {"docName", "Essay of " + name}});
        cloud.ask("lms/app/answers", {{"course", "1"}, {"activity", "2"}, {"uid", "1001"}, {"text", name}});
    };
    work(*this);
    work(other);
    // Both are started anew, so that the comparison below rests on what each has written to the
    // disk.
    startProgram();
    other.startProgram();
    for (TestCloudProgram *cloud : {this, &other}) {
        const QString name = cloud->m_class;
        QCOMPARE(cloud->contentOf("Notes.txt"), name.toUtf8());
        // On a disk the student sees just what the class has worked on, so Squares.egame is
        // missing. In the sample lesson all prepared files were visible from the start.
        QStringList expected = hasDisk ? QStringList{"Notes.txt", "Rain.edb"} : prepared;
        // On the user's disk a student's file is listed with the student's name, here as "Mia in
        // 7a (Mia).txt".
        expected << "Essay of " + name + ".edoc"
                 << "Mia in " + name + (hasDisk ? " (Mia).txt" : ".txt") << "Words of " + name + ".txt";
        expected.sort(Qt::CaseInsensitive);
        QCOMPARE(filesOf(*cloud, "1001"), expected);
        QCOMPARE(cloud->send("handed-in/1001/Rain.edb")->readAll(), "Mia in " + name.toUtf8());
        const QJsonArray answers
            = cloud->ask("lms/app/answers", {{"course", "1"}, {"activity", "2"}}).toArray();
        QCOMPARE(answers.size(), 1);
        QCOMPARE(answers[0]["text"], QJsonValue(name));
    }

    if (hasDisk) {
        const QDir ofClass(disk.filePath("7a"));
        // The class has changed a copy in its own folder, so the prepared file is as it was for
        // the next class.
        QCOMPARE(WholeFile::read(disk.filePath("Notes.txt")), "prepared");
        QCOMPARE(WholeFile::read(ofClass.filePath("Notes.txt")), "7a");
        // What its teacher puts there is for this class alone, and what she takes away comes back as
        // prepared.
        QVERIFY(WholeFile::write(ofClass.filePath("Plan.edb"), "for 7a"));
        QVERIFY(filesOf(*this, "1001").contains("Plan.edb") && !filesOf(other, "1001").contains("Plan.edb"));
        // What she makes or changes at home stays hers, or the class's.
        ask(CloudApi::UploadFile, {Teacher, {"fileName", "Solutions.edb"}}, "new");
        // Without savedInClass the change goes into the file that she sees, in the class's folder
        // or beside it. Of the four, students see only what lies in the folder of the class.
        for (const char *name : {"7a/Plan.edb", "Rain.edb", "Solutions.edb", "Squares.egame"}) {
            const QString listed = QFileInfo(name).fileName();
            const QString id = QString::number(qint64(file(listed)["userFileId"].toDouble()));
            ask(CloudApi::EditFile, {Teacher, {"userFileId", id}}, "changed");
            QCOMPARE(WholeFile::read(disk.filePath(name)), "changed");
            QCOMPARE(filesOf(*this, "1002").contains(listed), listed == "Plan.edb");
        }
        // With the class's copy gone, the prepared file of that name shows again.
        QVERIFY(QFile::remove(ofClass.filePath("Notes.txt")));
        QCOMPARE(contentOf("Notes.txt"), "prepared");
        // Wherever she puts a file, it stands beside a student's of that name.
        for (const char *path : {"Mia in 7a.txt", "7a/Mia in 7a.txt"}) {
            QVERIFY(WholeFile::write(disk.filePath(path), path));
            QCOMPARE(contentOf("Mia in 7a.txt"), path);
            QCOMPARE(contentOf("Mia in 7a (Mia).txt"), "hers");
        }
        const Fields again{{"UID", "1001"}, {"fileName", "Mia in 7a.txt"}};
        // The student still finds the file under the name that she gave it, though it is listed
        // with her own name added.
        QCOMPARE(ask(CloudApi::FindFile, again)["userFileId"], file("Mia in 7a (Mia).txt")["userFileId"]);
    }
    // Ends the second program while the folder that both share still exists.
    other.cleanup();
}

QTEST_GUILESS_MAIN(TestCloudProgram)
#include "tst_cloud.moc"
