/*
 * Tests the client's requests against a TestCloud in the same process: how addresses are joined,
 * that each request gets exactly one answer and gets it after the call, and that fields arrive as
 * they were sent. Most tests set the cloud's answers first, ask through KvoHttpManager or
 * KvoNetworkUtil, and then wait in the event loop, without which no answer arrives. Others check
 * the cloud itself, its ranges and its courseware folder, since further tests build on them.
 */
#include <support/testcloud.h>

#include <cloud/coursewarefolder.h>

#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoBase/responsepod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoUtils/filedownloader.h>

#include <QDir>
#include <QJsonArray>
#include <QJsonObject>
#include <QNetworkReply>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

#include <atomic>
#include <thread>

using KvoEngine::CoreEngine;

namespace {

// Has no slash in front. answersOnce() adds one and other tests don't, and the cloud knows the
// path either way.
const QString Path = QStringLiteral("api/test");

CloudAnswer text(const QByteArray &body)
{
    CloudAnswer answer;
    answer.body = body;
    return answer;
}

} // namespace

// Lets an answer be a column of test data. It has to stand outside the unnamed namespace, as the
// macro specialises a template of Qt's.
Q_DECLARE_METATYPE(CloudAnswer)

class RequestsTest : public QObject
{
    Q_OBJECT

private slots:
    void joinsAddresses_data();
    void joinsAddresses();
    void answersOnce_data();
    void answersOnce();
    void answersWhenNobodyListens();
    void dropsTheReplyOfADeadRequester();
    void sendsFieldsUnchanged();
    void servesRanges_data();
    void servesRanges();
    void findsTheSampleCourseware_data();
    void findsTheSampleCourseware();
    void servesFoldersAndNothingBesideThem();
    void filesComeWhileTheyAreListed();
    void takesOverTheCloudsConfiguration();

private:
    void makeRoundTrip();

    // Serves the whole run, so a test that needs certain answers sets them before it asks.
    TestCloud m_cloud;
};

void RequestsTest::joinsAddresses_data()
{
    QTest::addColumn<QString>("base");
    QTest::addColumn<QString>("path");
    QTest::addColumn<QString>("url");

    const QString host = QStringLiteral("https://cloud:8443");
    QTest::newRow("no slash") << host << "a/b.pdf" << host + "/a/b.pdf";
    QTest::newRow("two slashes") << host + '/' << "/a/b.pdf" << host + "/a/b.pdf";
    // What follows the question mark is left as it is: the ".." in it is no step upwards.
    QTest::newRow("base with a path") << host + "/x/"
                                      << "a?b=c/../d#e" << host + "/x/a?b=c/../d#e";
    QTest::newRow("no path") << host << "" << host;
    // As a relative address this would name another host, so the slashes in front shrink to one.
    QTest::newRow("other host") << host << "//evil/a" << host + "/evil/a";
    QTest::newRow("other host, backslashes") << host << "\\\\evil/a" << host + "/evil/a";
    QTest::newRow("whole address") << host << "http://evil/a" << host + "/http://evil/a";
    QTest::newRow("local file") << host << "file:///etc/passwd" << host + "/file:///etc/passwd";
    QTest::newRow("user part") << host << "@evil/a" << host + "/@evil/a";
    // Steps upwards are left out, not carried out: "a/.././b" becomes "a/b" and not "b", and the
    // "/x" of the base can't be left.
    QTest::newRow("upwards") << host + "/x"
                             << "../../a/.././b" << host + "/x/a/b";
    // Encoded dots count as dots and a backslash as a slash, so both steps are left out here too.
    QTest::newRow("upwards, encoded") << host + "/x"
                                      << "%2E%2e/.%2e\\a" << host + "/x/a";
    // Without a base the result begins with a slash: the path can't supply the host itself.
    QTest::newRow("no server") << ""
                               << "http://evil/a"
                               << "/http://evil/a";
}

void RequestsTest::joinsAddresses()
{
    QFETCH(QString, base);
    QFETCH(QString, path);
    QTEST(KvoBaseUtils::urlSplicing({base, path}), "url");
}

void RequestsTest::answersOnce_data()
{
    QTest::addColumn<CloudAnswer>("answer");
    QTest::addColumn<int>("networkError");
    QTest::addColumn<int>("errorNo");

    // The body still holds its error number, so the row expects both the network error and 104.
    CloudAnswer serverError = CloudAnswer::failure(104);
    serverError.status = 500;
    CloudAnswer half = CloudAnswer::success(QJsonObject());
    // Ends the connection one byte before the end of the body; the copy below ends it before the
    // first byte.
    half.cutAfter = half.body.size() - 1;
    CloudAnswer broken = half;
    broken.cutAfter = 0;
    CloudAnswer compressed = CloudAnswer::success(QString(1000, 'x'));
    // The line break ends the content type, and what follows it becomes a header of its own.
    compressed.contentType += "\r\nContent-Encoding: deflate";
    // qCompress() puts four bytes with the length before the zlib data. They aren't part of what
    // HTTP calls deflate.
    compressed.body = qCompress(compressed.body).mid(4);
    CloudAnswer silent;
    // Far longer than the 300 ms that answersOnce() allows for a delayed answer, so the time limit
    // strikes first.
    silent.delayMs = 60000;

    QTest::newRow("success") << CloudAnswer::success(QJsonObject()) << 0 << 1;
    QTest::newRow("compressed") << compressed << 0 << 1;
    QTest::newRow("refused by the service") << CloudAnswer::failure(105) << 0 << 105;
    // An error number of 1 means success. 0 stands for an answer from which none could be read,
    // even if the network reported no error.
    QTest::newRow("no JSON") << text("<html>") << 0 << 0;
    QTest::newRow("no error number") << text("{\"data\": {}}") << 0 << 0;
    QTest::newRow("missing") << CloudAnswer::notFound() << int(QNetworkReply::ContentNotFoundError) << 0;
    QTest::newRow("server error") << serverError << int(QNetworkReply::InternalServerError) << 104;
    QTest::newRow("half an answer") << half << int(QNetworkReply::RemoteHostClosedError) << 0;
    QTest::newRow("no body") << broken << int(QNetworkReply::RemoteHostClosedError) << 0;
    QTest::newRow("silence") << silent << int(QNetworkReply::TimeoutError) << 0;
}

void RequestsTest::answersOnce()
{
    QFETCH(CloudAnswer, answer);
    QFETCH(int, networkError);
    QFETCH(int, errorNo);
    m_cloud->setAnswers(Path, {answer});
    // Set for each row, because the value outlives it. The last argument keeps it out of the
    // settings file.
    KvoSettings::instance()->setSetting(
        QStringLiteral("Network/TimeoutMs"), answer.delayMs ? 300 : Patience, false);

    QStringList results;
    // Notes each answer as a line such as "post 0 105" and checks that it came in the thread of
    // the test.
    const auto add = [&results, this](const char *way, int networkError, int errorNo) {
        QCOMPARE(QThread::currentThread(), thread());
        results += QStringLiteral("%1 %2 %3").arg(QLatin1String(way)).arg(networkError).arg(errorNo);
    };
    const auto context = QSharedPointer<CommonPostParamPod>::create(0, this);
    const auto task = KvoNetworkUtil::instance().getPostByUrlEncodeTask(
        KvoBaseUtils::urlSplicing({CoreEngine::instance()->apiHost(), Path}), {});

    KvoHttpManager::noSetHeaderCommonPost(
        {}, [&](QSharedPointer<ResponsePod> r) { add("post", r->networkError(), r->pareseErrorNo()); },
        QLatin1Char('/') + Path, context, nullptr);
    // The same task is run twice, once with a callback and once for a future, and each run has to
    // give its own answer.
    task->run(this, [&](KvoNetworkTask::Result r) { add("task", r->qtNetworkError(), r->getErrorNo()); });
    task->run().then(
        this, [&](KvoNetworkTask::Result r) { add("future", r->qtNetworkError(), r->getErrorNo()); });
    // No event loop has run since the requests were made, so anything noted by now was answered
    // inside a call, before the caller was done.
    QVERIFY2(results.isEmpty(), "answered inside the call");

    QTRY_COMPARE(results.size(), 3);
    makeRoundTrip(); // a second answer would have come by then
    // The three answers come in no certain order.
    results.sort();
    const QString end = QStringLiteral(" %1 %2").arg(networkError).arg(errorNo);
    QCOMPARE(results, QStringList({"future" + end, "post" + end, "task" + end}));
}

void RequestsTest::answersWhenNobodyListens()
{
    int errors = 0;
    const auto count = [&errors](KvoNetworkTask::Result result) { errors += result->qtNetworkError() != 0; };
    for (const char *url : {"http://127.0.0.1:1/a", "nonsense://x", "", "/api"}) {
        // The caller keeps nothing of the task, and the answer must come all the same. An address
        // that can't work is no exception: its error, too, comes after run() has returned.
        KvoNetworkUtil::instance().getPostByUrlEncodeTask(QLatin1String(url), {})->run(this, count);
        QCOMPARE(errors, 0);
        QTRY_COMPARE(errors, 1);
        // Starts the count again for the next address; a late second answer to this one would
        // disturb the check that follows.
        errors = 0;
    }
}

void RequestsTest::dropsTheReplyOfADeadRequester()
{
    m_cloud->setAnswers(Path, {CloudAnswer::success(QJsonObject())});
    // Both callbacks hold a copy, so the weak pointer expires only when both have been destroyed.
    auto waiting = std::make_shared<int>(0);
    const std::weak_ptr<int> released = waiting;

    auto requester = std::make_unique<QObject>();
    KvoHttpManager::noSetHeaderCommonPost(
        {}, [waiting](QSharedPointer<ResponsePod>) { QFAIL("answered a dead requester"); }, Path,
        QSharedPointer<CommonPostParamPod>::create(0, requester.get()),
        [waiting](quint64, quint64) { QFAIL("reported to a dead requester"); });
    requester.reset();
    // The test's own copy has to go as well, or the pointer would never expire.
    waiting.reset();

    QTRY_VERIFY(released.expired());
    // Shows that the request did go out: it was the reply that was dropped.
    QVERIFY(!m_cloud->requests(Path).isEmpty());
}

void RequestsTest::sendsFieldsUnchanged()
{
    m_cloud->setAnswers(Path, {CloudAnswer::success(QJsonObject())});
    // The text holds what a form uses for itself: plus, ampersand, equals sign and a percent code.
    // The number is 2^64 - 1, which neither a signed integer nor a double can hold exactly.
    const QMap<QString, QVariant> fields{{"text", QStringLiteral("a+b & c=d %41 \u00e4\n")},
        {"big", Q_UINT64_C(18446744073709551615)}, {"flag", 0}};
    bool answered = false;
    KvoHttpManager::noSetHeaderCommonPost(
        fields, [&](QSharedPointer<ResponsePod>) { answered = true; }, Path + "?x=1%262", {}, nullptr);
    QTRY_VERIFY(answered);

    // Earlier tests have asked for the same path, so only the last request is this one.
    const CloudRequest request = m_cloud->requests(Path).last();
    for (auto field = fields.begin(); field != fields.end(); ++field)
        QCOMPARE(request.fields.value(field.key()), field.value().toString());
    // Came with the address, not the body: %26 is decoded once, and the ampersand divides no
    // fields.
    QCOMPARE(request.fields.value("x"), QStringLiteral("1&2"));
}

// Sends one more request and waits for its answer, whatever it says. The caller uses it to give a
// surplus answer the time to arrive.
void RequestsTest::makeRoundTrip()
{
    bool answered = false;
    const QString path = QStringLiteral("api/roundtrip");
    KvoHttpManager::noSetHeaderCommonPost(
        {}, [&](QSharedPointer<ResponsePod>) { answered = true; }, path, {}, nullptr);
    QTRY_VERIFY(answered);
}

void RequestsTest::servesRanges_data()
{
    QTest::addColumn<QByteArray>("range");
    QTest::addColumn<int>("status");
    QTest::addColumn<QByteArray>("content");

    // Both ends of a range are included, counted from 0: 2-4 gives three bytes. An end beyond the
    // content is cut to it, while a start at 10, just behind the last byte, is an error.
    QTest::newRow("middle") << QByteArray("bytes=2-4") << 206 << QByteArray("234");
    QTest::newRow("from there on") << QByteArray("bytes=7-") << 206 << QByteArray("789");
    QTest::newRow("the end") << QByteArray("bytes=-2") << 206 << QByteArray("89");
    QTest::newRow("too long") << QByteArray("bytes=8-99") << 206 << QByteArray("89");
    QTest::newRow("behind the end") << QByteArray("bytes=10-") << 416 << QByteArray();
}

void RequestsTest::servesRanges()
{
    QFETCH(QByteArray, range);
    m_cloud->setAnswers(Path, {text("0123456789")});

    // A plain manager of Qt's, so that nothing of the client's own code can change the range or
    // the status.
    QNetworkAccessManager manager;
    QNetworkRequest request(QUrl(m_cloud.address() + QLatin1Char('/') + Path));
    request.setRawHeader("Range", range);
    const std::unique_ptr<QNetworkReply> reply(manager.get(request));
    QTRY_VERIFY(reply->isFinished());
    QTEST(reply->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(), "status");
    QTEST(reply->readAll(), "content");
}

void RequestsTest::findsTheSampleCourseware_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("type");
    QTest::addColumn<QString>("output");

    QTest::newRow("document") << "The water cycle.pdf"
                              << "kvo-pdf"
                              << "NOOP";
    QTest::newRow("picture") << "Landscape.png"
                             << "kvo-image"
                             << "IMAGE";
    QTest::newRow("text") << "Notes.txt"
                          << "kvo-text"
                          << "SIZELIMITED";
}

void RequestsTest::findsTheSampleCourseware()
{
    QFETCH(QString, name);
    const CoursewareFolder folder = CoursewareFolder::sample();
    m_cloud->setHandler(folder);
    const auto files = folder.files();
    const auto file
        = std::find_if(files.begin(), files.end(), [&](const auto &file) { return file.name == name; });
    QVERIFY(file != files.end());

    QString prefix;
    QJsonObject detail;
    // The details are asked for and parsed in the callback; the loop below runs until they have
    // filled "detail".
    KvoHttpManager::requestTransFileDetail(file->id, 1, false, 0, 1, true, 0,
        [&](QSharedPointer<ResponsePod> response) {
            KvoHttpResponseParser::parseTransFileDetail(response,
                [&](quint64 owner, const QString &path, const QString &text, int networkError, int errorNo,
                    const QString &, bool, const QString &) {
                    QCOMPARE(networkError, 0);
                    QCOMPARE(errorNo, 1);
                    QCOMPARE(owner, 1u);
                    prefix = path;
                    detail = KvoBaseUtils::stringToJsonObject(text);
                });
        },
        {});
    QTRY_VERIFY(!detail.isEmpty());
    QTEST(detail.value("kvoFileType").toString(), "type");
    // The cloud gives the size in KB, rounded up: 1 and 1024 bytes make 1, and 1025 make 2.
    QCOMPARE(detail.value("fileSize").toInt(), int(file->size + 1023) / 1024);

    QFETCH(QString, output);
    const QJsonObject values = detail.value("output").toObject().value(output).toObject();
    // The outputs differ in shape: a picture has its path under "midsize", the others under
    // "path".
    const QString path = values.value(output == "IMAGE" ? "midsize" : "path").toString();
    FileDownloader downloader(
        QUrl(KvoBaseUtils::urlSplicing({CoreEngine::instance()->webHost(), prefix + path})));
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    downloader.startDownload();
    QTRY_COMPARE(finished.size(), 1);
    // Follows the path to its end: what was listed can be fetched, and in full length.
    QCOMPARE(downloader.downloadedData().size(), int(file->size));
}

void RequestsTest::servesFoldersAndNothingBesideThem()
{
    QTemporaryDir root;
    QDir(root.path()).mkpath("disk/Deck.pptx/scripts");
    const auto write = [&](const char *name, const QByteArray &text) {
        QFile file(root.filePath(name));
        QVERIFY(file.open(QIODevice::WriteOnly) && file.write(text) == text.size());
    };
    // Lies beside the served folder and must never be given out.
    write("secret.txt", "no");
    write("disk/Deck.pptx/index.html", "page");
    write("disk/Deck.pptx/scripts/player.js", "script");
    // Says what the folder Deck.pptx is. Folder and record together count as one file.
    write("disk/Deck.pptx.record", R"({"kvoFileType": "kvo-ppt"})");

    const CoursewareFolder folder(root.filePath("disk"));
    QCOMPARE(folder.files().size(), 1);
    // Asks the folder directly, with no network between, so a path arrives exactly as it is
    // written here.
    const auto get = [&folder](const QString &path) {
        CloudRequest request;
        request.path = path;
        return folder.answer(request).content();
    };
    // The path of the deck itself gives its index.html.
    QCOMPARE(get("courseware/Deck.pptx"), "page");
    QCOMPARE(get("courseware/Deck.pptx/scripts/player.js"), "script");
    // Two ways out of the folder, one from its root and one from inside a deck, and the root
    // itself, which isn't listed.
    for (const char *path :
        {"courseware/../secret.txt", "courseware/Deck.pptx/../../secret.txt", "courseware/"})
        QVERIFY(get(path).isEmpty());
}

void RequestsTest::filesComeWhileTheyAreListed()
{
    const QTemporaryDir disk;
    // Leaves an empty file: the temporary QFile closes it at once.
    const auto upload = [&disk](const char *name) { QFile(disk.filePath(name)).open(QIODevice::WriteOnly); };
    upload("Rivers.pdf");
    std::atomic<bool> isListed = false;
    std::thread client([&] {
        // Notes.txt comes and goes as fast as it can, so that some listings meet it between being
        // found and being looked at.
        while (!isListed) {
            upload("Notes.txt");
            QFile::remove(disk.filePath("Notes.txt"));
        }
    });

    const CoursewareFolder folder(disk.path());
    int wrong = 0;
    for (int time = 0; time < 500; ++time) {
        for (const QJsonValue &file : folder.lists(7, false, {})["files"].toArray()) {
            const QString type = file["fileName"] == "Rivers.pdf" ? "kvo-pdf" : "kvo-text";
            // Whether Notes.txt is in the list is left open, but a listed file must have the right
            // type. Errors are only counted: a check that failed here would leave the function
            // with the thread still running, which ends the program.
            wrong += !file["transitionData"].toString().contains(type);
        }
    }
    // Has to come before join(), as the thread stops for nothing else.
    isListed = true;
    client.join();
    QCOMPARE(wrong, 0);
}

void RequestsTest::takesOverTheCloudsConfiguration()
{
    m_cloud->setAnswers(CloudApi::Configuration, {CloudAnswer::success(QJsonObject{{"m3u8First", false}})});
    KvoHttpManager::refreshBackgroundConfig();
    // The default is the opposite of the cloud's value, so it can't be mistaken for it.
    QTRY_COMPARE(KvoSettings::instance()->getLocalThenNet("m3u8First", true).toBool(), false);
}

QTEST_GUILESS_MAIN(RequestsTest)

#include "requests.moc"
