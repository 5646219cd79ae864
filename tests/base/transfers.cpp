/*
 * Tests what goes to the cloud and back: uploads, edits, copies, downloads of several files,
 * buffered actions, cached pictures and the report of exam pictures. The cloud runs in the same
 * process on a sample folder, so a test can compare what the client was told with what the folder
 * holds. Answers arrive through the event loop; a test therefore starts a request, waits, and
 * often downloads the result to see its real content. init() puts a new folder behind the cloud
 * before each test.
 */
#include <support/testcloud.h>

#include <cloud/coursewarefolder.h>

#include <KvoBase/cloudapi.h>
#include <KvoBase/contentversion.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoBase/responsepod.h>
#include <KvoCommon/examuploadobject.h>
#include <KvoCommon/picturefiles.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/statestore.h>
#include <KvoUtils/filedownloader.h>
#include <KvoUtils/kvoutils.h>
#include <KvoUtils/multiplefiledownloader.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QSignalSpy>
#include <QtConcurrent>
#include <QTest>

#include <optional>

using KvoEngine::CoreEngine;

using Ask = std::function<void(quint64 file, const std::function<void(bool isDone)> &answer)>;
// Starts a request that makes a file from the given one and reports later whether it succeeded.
// Declared as a metatype so that it can be a column of test data.
Q_DECLARE_METATYPE(Ask)

class TransfersTest : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();

    void cloudKeepsExamPictures();
    void cloudKeepsHomeworkFiles();
    void cloudKeepsFilesOfTheDisk();
    void cloudKeepsBlackboardPictures();
    void makesOneFileWhenAnAnswerIsLost_data();
    void makesOneFileWhenAnAnswerIsLost();
    void answersFailedUploadsOnce_data();
    void answersFailedUploadsOnce();

    void fetchesSeveralFiles_data();
    void fetchesSeveralFiles();
    void isSilentAfterAbort();

    void buffersTheLastAction();

    void namesCachedFiles();
    void refusesWhatIsNoPicture();
    void reportsExamPicturesOnce();

private:
    QString write(const QString &name, const QByteArray &content);
    QByteArray download(const QString &path);

    TestCloud m_cloud;
    QTemporaryDir m_folder;
};

void TransfersTest::initTestCase()
{
    // Set before the first test, so that cached pictures land in the temporary folder;
    // namesCachedFiles() relies on it.
    qputenv("XDG_CACHE_HOME", m_folder.filePath(QStringLiteral("cache")).toLocal8Bit());
}

void TransfersTest::init()
{
    // Also replaces a handler that the test before has left, which may refer to variables that are
    // gone.
    m_cloud->setHandler(CoursewareFolder::sample());
}

// Overwrites a file of the same name and returns its path, or an empty string if it couldn't be
// written. The file is closed on return, so its content is there for whoever opens the path next.
QString TransfersTest::write(const QString &name, const QByteArray &content)
{
    const QString path = m_folder.filePath(name);
    QFile file(path);
    return file.open(QIODevice::WriteOnly) && file.write(content) == content.size() ? path : QString();
}

// Waits for the end of a download and returns what has come, which after an error may be nothing.
// quit() has no effect before exec(), so this needs a downloader that answers only after
// startDownload() has returned.
QByteArray TransfersTest::download(const QString &path)
{
    FileDownloader downloader(QUrl(KvoBaseUtils::urlSplicing({CoreEngine::instance()->webHost(), path})));
    QEventLoop loop;
    connect(&downloader, &FileDownloader::finished, &loop, &QEventLoop::quit);
    connect(&downloader, &FileDownloader::error, &loop, &QEventLoop::quit);
    downloader.startDownload();
    loop.exec();
    return downloader.downloadedData();
}

void TransfersTest::cloudKeepsExamPictures()
{
    const QString path = write(QStringLiteral("answer.png"), "first");
    QString taskId;
    QJsonObject answer;
    const auto prefix = QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("06"));
    // Also from a worker, which may change the file at once.
    QtConcurrent::run([&] {
        // waitForFinished() holds up the test's thread meanwhile, so the answer can't come before
        // the wait below.
        FileUploadManager::instance()->requestUploadExamFile(
            taskId, path,
            [&](const QString &id, const QJsonObject &data, int networkError, int errorNo, const QString &) {
                // The request came from a worker, yet its answer belongs in the thread of the
                // test.
                QCOMPARE(QThread::currentThread(), thread());
                QCOMPARE(id, taskId);
                QCOMPARE(networkError, 0);
                QCOMPARE(errorNo, 1);
                answer = data;
            },
            prefix, 0, false);
        // Overwrites the file as soon as the call has returned. The upload must have its content
        // by then: "first" is what the cloud has to keep.
        write(QStringLiteral("answer.png"), "later");
    }).waitForFinished();
    QTRY_VERIFY(!answer.isEmpty());
    QCOMPARE(download(answer.value("imageUrl").toString()), QByteArray("first"));

    // Emptied so that the wait below is for the second answer. This upload goes by another way and
    // finds the file as it was changed above.
    answer = {};
    KvoHttpManager::requestUploadExamFileData(path,
        [&](QSharedPointer<ResponsePod> response) { answer = response->getDataJsonObject(); }, nullptr, true,
        QStringLiteral("quiz"), {});
    QTRY_VERIFY(!answer.isEmpty());
    QCOMPARE(download(answer.value("imageUrl").toString()), QByteArray("later"));
}

void TransfersTest::cloudKeepsHomeworkFiles()
{
    QJsonObject file;
    // A null byte, line breaks and the signs of a form: content that would be cut or changed if it
    // were treated as text. The null byte is also why the length 8 is given.
    KvoHttpManager::uploadFileToNas(write(QStringLiteral("a.edb"), QByteArray("\0\r\n\r\n&=%", 8)),
        QStringLiteral("Anna & Ben 1+1.edb"),
        [&](QSharedPointer<ResponsePod> response) { file = response->getDataJsonObject(); }, nullptr, true,
        QStringLiteral("homework"), {});
    QTRY_VERIFY(!file.isEmpty());
    QCOMPARE(file.value("file_name").toString(), QStringLiteral("Anna & Ben 1+1.edb"));

    QJsonObject record;
    // The cloud has no file 17. It leaves it out of its answer instead of refusing both, so one
    // record is expected.
    const QString ids = QStringLiteral("[\"17\",\"%1\"]").arg(file.value("file_id").toString());
    KvoHttpManager::noSetHeaderCommonPost(
        {{"fileIds", ids}},
        [&](QSharedPointer<ResponsePod> response) {
            QCOMPARE(response->getDataJsonArray().size(), 1);
            record = response->getDataJsonArray().first().toObject();
        },
        QLatin1String(CloudApi::HomeworkFilesInfo), {}, nullptr);
    QTRY_VERIFY(!record.isEmpty());
    // The name comes without its ending here, while the answer to the upload had it.
    QCOMPARE(record.value("file_save_name").toString(), QStringLiteral("Anna & Ben 1+1"));
    QCOMPARE(download(record.value("file_save_path").toString()), QByteArray("\0\r\n\r\n&=%", 8));
}

void TransfersTest::cloudKeepsFilesOfTheDisk()
{
    const CoursewareFolder folder = CoursewareFolder::sample();
    // The handler and "folder" work on the same files: what the cloud changes shows in
    // folder.files().
    m_cloud->setHandler(folder);
    const auto find = [&folder](const QString &name) {
        for (const auto &file : folder.files()) {
            if (file.name == name)
                return file;
        }
        return CoursewareFolder::File{};
    };
    const int filesBefore = folder.files().size();
    const quint64 notes = find(QStringLiteral("Notes.txt")).id;
    int result = 0;
    QString taskId;
    FileUploadManager::instance()->requestEditFileOnline(taskId, notes, 0,
        write(QStringLiteral("x"), "new text"), 1, 0, 0,
        [&](const QString &, int, int errorNo, const QString &) { result = errorNo; });
    QTRY_COMPARE(result, 1);
    // An edit replaces the content in place, with the same id and no further file.
    QCOMPARE(folder.files().size(), filesBefore);
    QCOMPARE(find(QStringLiteral("Notes.txt")).id, notes);
    QCOMPARE(download(QStringLiteral("courseware/Notes.txt")), QByteArray("new text"));

    quint64 newId = 0;
    QString newName;
    FileUploadManager::instance()->requestUploadFile(taskId, write(QStringLiteral("y"), "another"),
        QStringLiteral("../Notes.txt"), 0, 0, {},
        [&](const QString &, int, int, quint64 userFileId, const QString &fileName, const QString &) {
            newId = userFileId;
            newName = fileName;
        });
    QTRY_VERIFY(newId != 0);
    QCOMPARE(folder.files().size(), filesBefore + 1);
    QVERIFY(newId != notes);
    // The way upwards is cut from the name. As Notes.txt is taken, the new file gets a number, and
    // the old one keeps its content.
    QCOMPARE(newName, QStringLiteral("Notes(1).txt"));
    QCOMPARE(download(QStringLiteral("courseware/Notes.txt")), QByteArray("new text"));

    // No file has this id. "result" is still 1 from the edit above, so the wait ends only with the
    // error.
    FileUploadManager::instance()->requestEditFileOnline1(taskId, 4711, 0, write(QStringLiteral("z"), "z"), 1,
        0, 0, [&](int, int errorNo, quint64, const QString &) { result = errorNo; });
    QTRY_COMPARE(result, 100);

    // An answer is lost, and he has gone on since.
    const BaseVersions base = baseOf("new text");
    bool isLost = true;
    // The folder carries out the request first, and only then is its answer exchanged for a
    // refusal, once. The cloud has the new text while the client is told of an error.
    m_cloud->setHandler([&](const CloudRequest &request) {
        const CloudAnswer answer = folder.answer(request);
        return std::exchange(isLost, false) ? CloudAnswer::refused(503) : answer;
    });
    // Both edits name "new text" as the state they began with, though the first has already
    // replaced it. The second must not be taken for a conflict, since it was his own edit that
    // came between. Only the result of the second is checked.
    for (const char *text : {"more", "much more"}) {
        result = 0;
        FileUploadManager::instance()->requestEditFileOnline(
            taskId, notes, 0, write(QStringLiteral("x"), text), 1, 0, 0,
            [&](const QString &, int networkError, int errorNo, const QString &) {
                result = networkError != 0 ? networkError : errorNo;
            },
            base);
        QTRY_VERIFY(result != 0);
    }
    QCOMPARE(result, 1);
    QCOMPARE(download(QStringLiteral("courseware/Notes.txt")), QByteArray("much more"));
    // The handler refers to variables of this function and has to go before they do.
    m_cloud->setHandler({});
}

void TransfersTest::cloudKeepsBlackboardPictures()
{
    QPixmap picture(30, 20);
    picture.fill(Qt::red);
    const QFuture<QString> address = FileUploadManager::instance()->uploadBlackboardPicture(picture);
    QTRY_VERIFY(address.isFinished());
    // The future gives a whole address. download() puts the host in front itself, so it gets the
    // path alone.
    const QString path = QUrl(address.result()).path();
    QCOMPARE(KvoUtils::loadFromData(download(path), true).toImage(), picture.toImage());

    m_cloud->setHandler([](const CloudRequest &) { return CloudAnswer::failure(104); });
    const QFuture<QString> refused = FileUploadManager::instance()->uploadBlackboardPicture(picture);
    QTRY_VERIFY(refused.isFinished());
    // A refused upload cancels the future and leaves no result, so a caller has to ask for this
    // before he takes the address.
    QVERIFY(refused.isCanceled());
}

void TransfersTest::makesOneFileWhenAnAnswerIsLost_data()
{
    QTest::addColumn<Ask>("ask");

    const auto postForm = [](const char *path, const QString &field) -> Ask {
        // Everything is copied into the function, as it runs in the test, long after this one has
        // returned.
        return [=](quint64 file, const auto &answer) {
            KvoHttpManager::noSetHeaderCommonPost(
                {{field, file}, {"UID", 1000}}, [answer](const auto &response) { answer(response->isOk()); },
                QLatin1String(path), {}, nullptr);
        };
    };
    QTest::newRow("new file") << Ask([this](quint64 file, const auto &answer) {
        QString taskId;
        // The content is the number of the file, so another file makes another request, which is
        // no repetition of the first.
        const QString path = write("new", QByteArray::number(file));
        FileUploadManager::instance()->requestUploadFile(taskId, path, "New.txt", 0, 0, {},
            [answer](const QString &, int networkError, int, quint64, const QString &, const QString &) {
                answer(networkError == 0);
            });
    });
    QTest::newRow("copy") << postForm(CloudApi::SaveSharedFile, "userFileId");
    QTest::newRow("copy for a school") << Ask([](quint64 file, const auto &answer) {
        const QString url = KvoBaseUtils::urlSplicing(
            {CoreEngine::instance()->apiHost(), QLatin1String(CloudApi::SaveFileToOrganisation)});
        KvoNetworkUtil::instance()
            .getPostByJsonTask(url, {{"originId", file}, {"UID", 1000}})
            ->run(qApp, [answer](const auto &result) { answer(result->isOk()); });
    });
    QTest::newRow("deck") << postForm(CloudApi::ConvertDeck, "userFileId");
    QTest::newRow("document") << postForm(CloudApi::ConvertWordFile, "userFileId");
    // The number serves as the name here, and again differs from file to file.
    QTest::newRow("new document") << postForm(CloudApi::OnlineDocCreate, "docName");
}

// Somebody has even gone on with it before it is asked for again. Who then wants another one gets it.
void TransfersTest::makesOneFileWhenAnAnswerIsLost()
{
    QFETCH(Ask, ask);
    const CoursewareFolder folder = CoursewareFolder::sample();
    const int before = folder.files().size();
    bool isLost = false;
    m_cloud->setHandler([&](const CloudRequest &request) {
        // The folder does its work before the answer is cut: the file exists even if the client
        // never learns of it.
        CloudAnswer answer = folder(request);
        answer.cutAfter = isLost ? 1 : -1;
        // Some answers are ready only after a while. They are wrapped so that the cut applies to
        // them as well; otherwise the answer that should be lost would arrive whole.
        if (answer.later)
            answer.later = [later = answer.later, cutAfter = answer.cutAfter] {
                std::optional<CloudAnswer> ready = later();
                if (ready)
                    ready->cutAfter = cutAfter;
                return ready;
            };
        return answer;
    });
    // Asks once and waits. False means that the request failed or that no answer came in time.
    const auto isDone = [&](const char *file = "Notes.txt") {
        std::optional<bool> done;
        ask(CoursewareFolder::idOf(file), [&done](bool isDone) { done = isDone; });
        return waitUntil([&] { return done.has_value(); }) && *done;
    };
    isLost = true;
    QVERIFY(!isDone());
    // The client was told of a failure, but the file was made.
    QCOMPARE(folder.files().size(), before + 1);
    isLost = false;
    QString taskId;
    bool isChanged = false;
    // Any answer will do, as the callback doesn't look at the result.
    FileUploadManager::instance()->requestEditFileOnline(taskId, CoursewareFolder::idOf("New.txt"), 0,
        write("newer", "newer"), 1, 0, 0,
        [&](const QString &, int, int, const QString &) { isChanged = true; });
    QTRY_VERIFY(isChanged);
    QVERIFY(isDone("Rain.edb")); // another one, which is no repetition
    QCOMPARE(folder.files().size(), before + 2);
    // Repeats the request whose answer was lost and gets the file that was made then. With 5 files
    // before, there were 6 after the loss and 7 after the other request, and there are 7 still.
    QVERIFY(isDone());
    QCOMPARE(folder.files().size(), before + 2);
    // The last answer arrived, so the same request is now a new wish and makes an eighth file.
    QVERIFY(isDone());
    QCOMPARE(folder.files().size(), before + 3);
}

void TransfersTest::answersFailedUploadsOnce_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<int>("status");
    QTest::addColumn<int>("networkError");
    QTest::addColumn<int>("errorNo");

    // The file can't be read, so the error is the client's own, given in the place of a network
    // error. The status doesn't matter here.
    QTest::newRow("no such file") << "missing.png" << 200 << ResponsePod::CannotReadFile << 0;
    QTest::newRow("refused") << "there.png" << 200 << 0 << 105;
    // The error number is read from the body even if the status is an error.
    QTest::newRow("server error") << "there.png" << 500 << int(QNetworkReply::InternalServerError) << 105;
}

void TransfersTest::answersFailedUploadsOnce()
{
    QFETCH(QString, file);
    QFETCH(int, status);
    write(QStringLiteral("there.png"), "picture");
    // Takes the status by value, since the handler stays in place after the test has returned.
    m_cloud->setHandler([status](const CloudRequest &) {
        CloudAnswer answer = CloudAnswer::failure(105);
        answer.status = status;
        return answer;
    });

    int answers = 0;
    const auto onReply = [&](QSharedPointer<ResponsePod> response) {
        ++answers;
        QTEST(response->networkError(), "networkError");
        QTEST(response->pareseErrorNo(), "errorNo");
    };
    KvoHttpManager::uploadFileToNas(
        m_folder.filePath(file), QString(), onReply, nullptr, true, QString(), {});
    // Even the missing file, which could be noticed at once, isn't reported inside the call.
    QCOMPARE(answers, 0);
    QTRY_COMPARE(answers, 1);
    // The cloud answers this after the upload, which leaves a second answer to it the time to
    // arrive.
    download(QStringLiteral("round/trip"));
    QCOMPARE(answers, 1);
}

void TransfersTest::fetchesSeveralFiles_data()
{
    QTest::addColumn<QStringList>("paths");
    QTest::addColumn<bool>("succeeds");

    const QString there = QStringLiteral("courseware/Notes.txt");
    // An empty list is no error: it finishes like any other.
    QTest::newRow("nothing") << QStringList() << true;
    QTest::newRow("three") << QStringList{there, there, there} << true;
    QTest::newRow("the second is missing") << QStringList{there, "missing", there} << false;
}

void TransfersTest::fetchesSeveralFiles()
{
    QFETCH(QStringList, paths);
    QFETCH(bool, succeeds);
    MultipleFileDownloader downloader(2);
    QStringList files;
    for (const QString &path : paths) {
        files += m_folder.filePath(QStringLiteral("fetched%1").arg(files.size()));
        // The rows use the same names. What an earlier one fetched has to go, or its size would
        // pass for a success of this one.
        QFile::remove(files.last());
        downloader.appendPayload(m_cloud.address() + QLatin1Char('/') + path, files.last());
    }
    // Tells the downloader that the list is complete; it is said before start() here.
    downloader.setNoMoreFiles(true);
    QSignalSpy finished(&downloader, &MultipleFileDownloader::sigFinished);
    QSignalSpy failed(&downloader, &MultipleFileDownloader::sigError);
    downloader.start();
    QCOMPARE(finished.size() + failed.size(), 0);
    // The sum makes sure that either the one signal or the other came, and not both.
    QTRY_COMPARE(finished.size() + failed.size(), 1);
    QCOMPARE(!finished.isEmpty(), succeeds);
    // After an error nothing is asked of the files, as some may have been fetched and others not.
    for (const QString &file : qAsConst(files))
        QVERIFY(!succeeds || QFileInfo(file).size() > 0);
}

void TransfersTest::isSilentAfterAbort()
{
    MultipleFileDownloader downloader;
    QSignalSpy finished(&downloader, &MultipleFileDownloader::sigFinished);
    QSignalSpy failed(&downloader, &MultipleFileDownloader::sigError);
    downloader.appendPayload(m_cloud.address() + QStringLiteral("/courseware/Notes.txt"),
        m_folder.filePath(QStringLiteral("aborted")));
    downloader.setNoMoreFiles(true);
    downloader.start();
    downloader.abortAll();
    // Starting again doesn't undo the abort.
    downloader.start();
    // Time enough for a signal or a file that should not come.
    download(QStringLiteral("round/trip"));
    QCOMPARE(finished.size() + failed.size(), 0);
    QVERIFY(!QFile::exists(m_folder.filePath(QStringLiteral("aborted"))));
}

void TransfersTest::buffersTheLastAction()
{
    QString log;
    QObject window;
    auto leaving = std::make_unique<QObject>();
    // All three have the same id, and each replaces the one before: only "3" is run.
    for (const char *text : {"1", "2", "3"})
        StateStore::instance().bufferActionById(
            QStringLiteral("window"), [&log, text] { log += QLatin1String(text); }, 5, &window);
    // Its owner is deleted before the time is up, so it must not run.
    StateStore::instance().bufferActionById(
        QStringLiteral("gone"), [&log] { log += QLatin1String("gone"); }, 5, leaving.get());
    // Waits for 6 instead of 5 and thus comes last. When the "!" is there, the others have had
    // their turn, and a "gone" would show in the log.
    StateStore::instance().bufferActionById(
        QStringLiteral("last"), [&log] { log += QLatin1String("!"); }, 6, &window);
    leaving.reset();
    QTRY_COMPARE(log, QStringLiteral("3!"));
}

void TransfersTest::namesCachedFiles()
{
    using namespace PictureFiles;
    const QString name = fileName(QStringLiteral("/homework/a/1.png"));
    QVERIFY(name.endsWith(QLatin1String(".png")));
    // Host, port and query don't count: the same picture is found again however its address is
    // written.
    QCOMPARE(fileName(QStringLiteral("http://cloud:80/homework/a/1.png?x")), name);
    // The folder does count, or the two files called 1.png would take each other's place.
    QVERIFY(fileName(QStringLiteral("homework/b/1.png")) != name);
    // Whatever the path is, the name holds no slash of either kind and has more than 20
    // characters, so even ".." turns into the name of a normal file in the folder.
    for (const char *path : {"../../../etc/passwd", "..", "/", "a/..", "a.p/ng", "x.\n", "\\\\a\\b.png"}) {
        const QString unsafe = fileName(QLatin1String(path));
        QVERIFY2(!unsafe.contains('/') && !unsafe.contains('\\') && unsafe.size() > 20, qPrintable(unsafe));
    }
    const QString cache
        = QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + "/pictures/files/";
    QVERIFY(QDir().mkpath(cache));
    // Named by their age in days. They are laid down before filesDir() is called, as it is this
    // call that has to remove the old one.
    for (const int age : {1, 40}) {
        QFile picture(cache + QString::number(age));
        QVERIFY(picture.open(QIODevice::WriteOnly));
        // Both times are set back, so the picture is old by either of them. The file must be open
        // for this.
        for (const auto time : {QFileDevice::FileAccessTime, QFileDevice::FileModificationTime})
            picture.setFileTime(QDateTime::currentDateTime().addDays(-age), time);
    }
    QCOMPARE(QDir(filesDir()).entryList(QDir::Files), QStringList("1"));
    QVERIFY(QFileInfo(filesDir()).isWritable());
    QVERIFY(filesDir().startsWith(m_folder.path()));
}

void TransfersTest::refusesWhatIsNoPicture()
{
    // Only a header: its 100000 x 100000 pixels of three bytes would take 30 GB. It must be
    // refused without asking for that memory.
    QByteArray enormous = "P6\n100000 100000\n255\n";
    for (const QByteArray &data : {QByteArray(), QByteArray("<html>"), enormous})
        QVERIFY(KvoUtils::loadFromData(data, true).isNull());
    // The path exists, but it is a folder.
    QVERIFY(KvoUtils::loadFromPath(m_folder.path()).isNull());
}

void TransfersTest::reportsExamPicturesOnce()
{
    ExamUploadObject exam;
    QVERIFY(!exam.isValidCommitExamEditImgsInfo());
    // Belongs to exam 1. The first picture of exam 2 drops it, so it is missing from the report.
    exam.changeExamImageItem(1, 1, {"lost", ImageInfo::Uploaded, 0, "z"});
    exam.changeExamImageItem(2, 7, {"first", ImageInfo::Uploaded, 0, "a"});
    // Has the same question and index as "first" and replaces it, while index 1 below is added.
    exam.changeExamImageItem(2, 7, {"second", ImageInfo::Uploaded, 0, "a"});
    exam.changeExamImageItem(2, 7, {"third", ImageInfo::Uploaded, 1, "b"});
    QVERIFY(exam.isValidCommitExamEditImgsInfo());

    // Taking the report also empties the object: the check at the end finds nothing left to
    // commit, so no picture is reported twice.
    const QJsonObject report = exam.getCommitExamEditImgsInfo();
    QCOMPARE(report, KvoBaseUtils::stringToJsonObject(R"({"examId": 2, "longTerm": false, "questionList": [{
            "questionId": 7, "imgList": [
                {"imgUrl": "second", "status": 2, "index": 0, "imageKey": "a"},
                {"imgUrl": "third", "status": 2, "index": 1, "imageKey": "b"}]}]})"));
    QVERIFY(!exam.isValidCommitExamEditImgsInfo());
}

// Not the guiless variant: the QPixmap of the blackboard test needs a GUI application.
QTEST_MAIN(TransfersTest)

#include "transfers.moc"
