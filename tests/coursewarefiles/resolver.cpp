/*
 * Runs CoursewareFileDetail against a scripted cloud and compares the signals it emits with
 * expected text. openHomeworkFile() is handed the file's record directly, whereas openFile() first
 * has to fetch it from the cloud, where setAnswers() has laid out replies for a path. Outcomes
 * turns the emissions into lines such as "PdfFile /f/a.pdf", so that one list comparison finds a
 * wrong, a missing and a surplus signal. The later tests cover what happens around a reply:
 * retries, deletion of the resolver before or during it, tokens for video and what reaches the
 * log.
 */
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "coursewarefiledetail/m3u8info.h"
#include "support/testcloud.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/imsignalobject.h>

#include <QJsonDocument>
#include <QMetaMethod>
#include <QSignalSpy>
#include <QTest>

#include <atomic>
#include <memory>

namespace {

// Gives one signal argument as comparable text. The special types are tested first because
// toString() at the end yields nothing for a type it can't convert. Keys and preview parameters
// become empty text, so they don't clutter the expected lines.
QString toText(const QVariant &value)
{
    if (value.canConvert<FileKey>() || value.userType() == qMetaTypeId<QSharedPointer<FilePreviewParamPod>>())
        return {};
    if (value.userType() == QMetaType::QVariant)
        return toText(value.value<QVariant>());
    if (value.userType() == qMetaTypeId<M3u8Info>())
        return "token " + value.value<M3u8Info>().token;
    if (value.type() == QVariant::Size)
        return QString("%1x%2").arg(value.toSize().width()).arg(value.toSize().height());
    if (value.userType() == QMetaType::QJsonObject)
        return QJsonDocument(value.toJsonObject()).toJson(QJsonDocument::Compact);
    return value.toString();
}

// Hears every signal of a resolver.
class Outcomes
{
public:
    // Spies hear what is emitted after they are attached, so create this before the call that
    // opens the file.
    explicit Outcomes(CoursewareFileDetail *detail)
    {
        const QMetaObject *meta = detail->metaObject();
        // Starting at methodOffset() leaves out the signals inherited from QObject, such as
        // destroyed(), which are no outcome.
        for (int i = meta->methodOffset(); i < meta->methodCount(); ++i) {
            const QMetaMethod method = meta->method(i);
            if (method.methodType() == QMetaMethod::Signal)
                m_spies.emplace_back(method.name(), std::make_unique<QSignalSpy>(detail, method));
        }
    }

    // "PdfFile a b": name and arguments but the key. Without the notice that the type is supported.
    QStringList all() const
    {
        // Lines are grouped by signal, in the order the class declares them, and not by time. The
        // list can't tell which of two different signals came first.
        QStringList outcomes;
        for (const auto &[name, spy] : m_spies) {
            for (const QList<QVariant> &arguments : *spy) {
                if (name == "signalSupport")
                    continue;
                // Cuts the first six letters: "signalPdfFile" becomes "PdfFile".
                QStringList parts = {QString(name).mid(int(strlen("signal")))};
                for (const QVariant &argument : arguments.mid(1))
                    parts.append(toText(argument));
                // Empty arguments at the end leave blanks, which trimmed() removes. So a missing
                // type reads "NotSupport", and a video without m3u8 ends with its size.
                outcomes.append(parts.join(' ').trimmed());
            }
        }
        return outcomes;
    }

private:
    std::vector<std::pair<QByteArray, std::unique_ptr<QSignalSpy>>> m_spies;
};

QJsonObject parsed(const char *json)
{
    return QJsonDocument::fromJson(json).object();
}

// What the cloud answers for a file with this record.
CloudAnswer describing(const char *record)
{
    // The record travels as text inside the JSON reply and has to be parsed a second time. "path"
    // is the folder put before the names in it: "/f/" and "a.pdf" give "/f/a.pdf".
    return CloudAnswer::success(QJsonObject{{"path", "/f/"}, {"file", record}, {"ownerUid", 9}});
}

// A record that opens without further requests, for tests that are about the way to the record and
// not about its type.
constexpr char Pdf[] = R"({"kvoFileType":"kvo-pdf","output":{"NOOP":{"path":"a.pdf"}}})";

} // namespace

class CoursewareFilesResolver : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void opensEachType_data();
    void opensEachType();
    void asksTheRightService_data();
    void asksTheRightService();
    void answersBadRepliesOnce_data();
    void answersBadRepliesOnce();
    void retriesUntilItWorks();
    void deletedResolverStaysSilent();
    void reportsTheFileThatReleasedIt();
    void encryptedVideoGetsItsOwnAccess();
    void logsNothingThatOpensAFile();

private:
    // One cloud serves all slots and rows, so a number of requests has to be compared with the
    // number before the call.
    TestCloud m_cloud;
};

void CoursewareFilesResolver::initTestCase()
{
    // A spy can't record arguments of unregistered types, so this has to come before the first
    // Outcomes is built.
    qRegisterMetaType<FileKey>("FileKey");
    qRegisterMetaType<QSharedPointer<OpaqueCommonPod>>("QSharedPointer<OpaqueCommonPod>");
    // A request that reaches this handler is told "not found"; a slot that wants a file sets an
    // answer for its path first.
    m_cloud->setHandler([](const CloudRequest &) { return CloudAnswer::notFound(); });
}

void CoursewareFilesResolver::opensEachType_data()
{
    QTest::addColumn<QByteArray>("record");
    QTest::addColumn<QString>("outcome");
    QTest::addColumn<bool>("inClass");

    const auto row = [](const char *name, const char *record, const char *outcome, bool inClass = true) {
        QTest::newRow(name) << QByteArray(record) << QString(outcome) << inClass;
    };

    row("pdf", Pdf, "PdfFile /f/a.pdf");
    // Without NOOP the SHRINK output is taken.
    row("pdf, shrunk", R"({"kvoFileType":"kvo-pdf","output":{"SHRINK":{"path":"s.pdf"}}})",
        "PdfFile /f/s.pdf");
    row("word", R"({"kvoFileType":"kvo-doc","output":{"PDF":{"path":"w.pdf"}}})", "PdfFile /f/w.pdf");
    row("text", R"({"kvoFileType":"kvo-text","fileSize":1024,"output":{"SIZELIMITED":{"path":"a.txt"}}})",
        "TextFile /f/a.txt");
    // The size is also read from text. 1025 is one more than the 1024 that still opens in the row
    // above.
    row("long text",
        R"({"kvoFileType":"kvo-text","fileSize":"1025","output":{"SIZELIMITED":{"path":"a.txt"}}})",
        "FileError 0 0 ID_NewChat_FileSizeOver");
    // The size limit doesn't hold for a game: 5000 opens, although the type is kvo-text.
    row("long game",
        R"({"kvoFileType":"kvo-text","fileSize":5000,"output":{"SIZELIMITED":{"path":"g","sourceType":"egame"}}})",
        "EgameFile /f/g");
    row("link", R"({"kvoFileType":"kvo-text","output":{"SIZELIMITED":{"path":"l","sourceType":"edlink"}}})",
        "EdlinkFile /f/l");
    row("spreadsheet", R"({"kvoFileType":"kvo-xls","output":{"HTML5":{"rootPath":"x"}}})",
        "ExcelFile /f/x/index.html");
    row("slides",
        R"({"kvoFileType":"kvo-ppt","output":{"HTML5":{"rootPath":"p","width":1280,"height":720,"pageNumber":7}}})",
        "H5pptFile /f/p/index.html 640x360 7");
    // The same numbers as text are not read for this type: the size becomes 210x210 instead of
    // 640x360, and the missing page number 0.
    row("slides, size as text",
        R"({"kvoFileType":"kvo-ppt","output":{"HTML5":{"rootPath":"p","width":"1280","height":"720"}}})",
        "H5pptFile /f/p/index.html 210x210 0");
    // 100x50 is enlarged to 210x105, which keeps the ratio of 2 to 1. Here the folder is handed on
    // without index.html, followed by the page number 0 and the playVersion.
    row("ippt",
        R"({"kvoFileType":"kvo-ppt-ippt","output":{"HTML5":{"rootPath":"p","width":100,"height":50,"playVersion":"3"}}})",
        "H5IpptFile /f/p 210x105 0 3");
    // This type does read its size from text, and its source is passed on without the "/f/" in
    // front.
    row("eppt",
        R"({"kvoFileType":"kvo-eppt","source":"/s","fileKey":"k","output":{"HTML5":{"width":"1280","height":"720"}}})",
        "H5EpptFile /s 640x360 k");
    row("slides without output", R"({"kvoFileType":"kvo-ppt","output":{}})", "NotSupport kvo-ppt");
    row("page in preview", R"({"kvoFileType":"kvo-edpx","output":{"NOOP":{"path":"e"}}})",
        "NotSupport kvo-edpx", false);
    // The output is found under "v360p" as well as under "V360P", which the next row uses.
    row("video",
        R"({"kvoFileType":"kvo-video","output":{"v360p":{"path":"v.mp4","resolution":"1280x720","m3u8":"v.m3u8","thumbnail":"t.png"}}})",
        "VideoFile /f/v.mp4 /f/t.png 640x360 /f/v.m3u8");
    // The capital X keeps the resolution from being read, so the size is 480x360. Without a
    // thumbnail its address is just the folder.
    row("video of odd size",
        R"({"kvoFileType":"kvo-emp4","output":{"V360P":{"path":"v","resolution":"1280X720"}}})",
        "VideoFile /f/v /f/ 480x360");
    // AAC96K is preferred when both outputs exist, although it comes second here.
    row("audio", R"({"kvoFileType":"kvo-audio","output":{"MP396K":{"path":"m"},"AAC96K":{"path":"a"}}})",
        "AudioFile /f/a");
    // The class gets the middle size, the preview in the next row the large one.
    row("picture in class", R"({"kvoFileType":"kvo-image","output":{"IMAGE":{"midsize":"m","large":"l"}}})",
        "ImageFile /f/m");
    row("picture in preview", R"({"kvoFileType":"kvo-image","output":{"IMAGE":{"midsize":"m","large":"l"}}})",
        "ImageFile /f/l", false);
    row("board", R"({"kvoFileType":"kvo-edb","output":{"MIGRATION":{"path":"b"}}})", "EdbFile /f/b");
    // "content" is again JSON written as text, hence the escaped quotes; the two values are taken
    // out of it.
    row("web app",
        R"({"kvoFileType":"kvo-eda","output":{"NAN":{"content":"{\"edaid\":\"e\",\"checksum\":\"c\"}"}}})",
        "EdaFile e c");
    // The source type is handed on in small letters.
    row("game record", R"({"kvoFileType":"kvo-fen","output":{"NOOP":{"path":"g","sourceType":"PGN"}}})",
        "SgfFile pgn/fen pgn /f/g");
    row("game record in preview", R"({"kvoFileType":"kvo-fen","output":{"NOOP":{"path":"g"}}})",
        "NotSupport kvo-fen", false);
    row("link file", R"({"kvoFileType":"kvo-edlink","output":{}})", "NotSupport kvo-edlink");
    // Types are compared with their case, and an unknown one is reported just as it was written.
    row("other type", R"({"kvoFileType":"KVO-PDF"})", "NotSupport KVO-PDF");
    row("no type", R"({"output":{}})", "NotSupport");
    row("no json", "<html>", "NotSupport");
}

void CoursewareFilesResolver::opensEachType()
{
    QFETCH(QByteArray, record);
    QFETCH(QString, outcome);
    QFETCH(bool, inClass);

    CoursewareFileDetail detail(nullptr, inClass, {});
    const Outcomes outcomes(&detail);
    detail.openHomeworkFile(FileKey(FileKey::HomeworkFile), "/f/", record);
    // There is no waiting here, so these types have to be signalled before openHomeworkFile()
    // returns. A type that needs a request first belongs in a test of its own.
    QCOMPARE(outcomes.all(), outcome.isEmpty() ? QStringList() : QStringList{outcome});
}

void CoursewareFilesResolver::asksTheRightService_data()
{
    QTest::addColumn<int>("kind");
    QTest::addColumn<int>("source");
    QTest::addColumn<int>("referenceType");
    QTest::addColumn<QString>("path");

    const char MavoDesk[] = "clouddisk/api/mavodesk/getFileInfo";
    const char Organisation[] = "cloudspace/api/organization/fileinfo/get";
    // Kinds 1 and 4 have a service of their own. For kind 0 the source decides, and for source 6
    // the type of the file referred to: 5, 6 and 8 go to the service of that type, 1 to the one
    // for own files.
    QTest::newRow("own file") << 0 << 1 << 0 << CloudApi::FileDetail;
    QTest::newRow("shared file") << 1 << 0 << 0 << CloudApi::SharedFileDetail;
    QTest::newRow("appendix") << 4 << 0 << 0 << "cloudspace/api/appendix/getFileInfo";
    QTest::newRow("teacher resource") << 0 << 5 << 0 << MavoDesk;
    QTest::newRow("organisation") << 0 << 8 << 0 << Organisation;
    QTest::newRow("reference to teacher resource") << 0 << 6 << 5 << MavoDesk;
    QTest::newRow("reference to shared file") << 0 << 6 << 6 << CloudApi::SharedFileDetail;
    QTest::newRow("reference to organisation") << 0 << 6 << 8 << Organisation;
    QTest::newRow("reference to own file") << 0 << 6 << 1 << CloudApi::FileDetail;
}

void CoursewareFilesResolver::asksTheRightService()
{
    QFETCH(int, kind);
    QFETCH(int, source);
    QFETCH(int, referenceType);
    QFETCH(QString, path);

    m_cloud->setAnswers(path, {describing(Pdf)});
    const int asked = m_cloud->requests(path).size();

    FileKey key(kind, 11, 7);
    key.sourceKind = source;
    // Set for the rows without a reference as well, where the type 0 must not change the choice of
    // service.
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceSourceKind = referenceType;
    CoursewareFileDetail detail(nullptr, true, {});
    const Outcomes outcomes(&detail);
    detail.openFile(key, 0);
    QTRY_COMPARE(outcomes.all(), QStringList{"PdfFile /f/a.pdf"});
    // With no retries there is exactly one request, so opening may not try the same service twice.
    QCOMPARE(m_cloud->requests(path).size(), asked + 1);
}

void CoursewareFilesResolver::answersBadRepliesOnce_data()
{
    QTest::addColumn<int>("status");
    QTest::addColumn<QByteArray>("body");
    // -1 where the body is sent whole; in "cut short" the reply breaks off, so its errno 1 must
    // not pass for success.
    QTest::addColumn<int>("cutAfter");
    QTest::addColumn<QString>("text");

    QTest::newRow("not found") << 404 << QByteArray() << -1 << "";
    QTest::newRow("refused") << 200 << QByteArray(R"({"error_info":{"errno":100}})") << -1 << "";
    // Number 107 has a text of its own. Rows with an empty text accept whatever message is shown,
    // as long as there is one.
    QTest::newRow("being converted") << 200
                                     << QByteArray(R"({"error_info":{"errno":107},"data":{"fileNum":1}})")
                                     << -1 << "ID_mavoDesk_FileConertedPleaseWait";
    QTest::newRow("nonsense") << 200 << QByteArray("<html>oops</html>") << -1 << "";
    QTest::newRow("cut short") << 200 << QByteArray(R"({"error_info":{"errno":1},"data":{}})") << 9 << "";
    // Data without error_info has to end as an error too, and not be read as a record without a
    // type.
    QTest::newRow("without error number")
        << 200 << QByteArray(R"({"data":{"path":"/f/","file":"{}"}})") << -1 << "";
}

void CoursewareFilesResolver::answersBadRepliesOnce()
{
    QFETCH(int, status);
    QFETCH(QByteArray, body);
    QFETCH(int, cutAfter);
    QFETCH(QString, text);

    CloudAnswer answer;
    answer.status = status;
    answer.body = body;
    answer.cutAfter = cutAfter;
    m_cloud->setAnswers("clouddisk/api/mavodesk/getFileInfo", {answer});

    FileKey key(FileKey::CloudFile, 11);
    // Source 5 leads to the service whose answer was set above.
    key.sourceKind = 5;
    CoursewareFileDetail detail(nullptr, true, {});
    const Outcomes outcomes(&detail);
    QSignalSpy errors(&detail, &CoursewareFileDetail::signalFileError);
    detail.openFile(key, 0);
    QTRY_COMPARE(errors.count(), 1);
    QTest::qWait(50); // nothing may follow
    // Outcomes hears the other signals too, so an error followed by an opened file would count 2.
    QCOMPARE(outcomes.all().size(), 1);

    // The arguments are the key, two numbers and then the message for the user.
    const QString shown = errors[0][3].toString();
    QVERIFY(!shown.isEmpty());
    if (!text.isEmpty())
        QCOMPARE(shown, text);
}

void CoursewareFilesResolver::retriesUntilItWorks()
{
    const QString path = CloudApi::FileDetail;
    const auto open = [&](int retry) {
        // Laid out anew for both calls: the first two replies fail in different ways and the third
        // would open the file. With 2 retries the third is reached after 3 requests; with 1 the
        // resolver gives up after 2 and reports the error.
        m_cloud->setAnswers(path, {CloudAnswer::failure(3), CloudAnswer::notFound(), describing(Pdf)});
        const int asked = m_cloud->requests(path).size();
        CoursewareFileDetail detail(nullptr, true, {});
        const Outcomes outcomes(&detail);
        detail.openFile(FileKey(FileKey::CloudFile, 11), retry);
        // QTRY_VERIFY returns without a value when it fails, which doesn't compile in a lambda
        // that returns a pair. The inner lambda takes that return; value(0) then copes with an
        // empty list.
        [&] { QTRY_VERIFY(!outcomes.all().isEmpty()); }();
        return qMakePair(m_cloud->requests(path).size() - asked, outcomes.all().value(0).section(' ', 0, 0));
    };
    QCOMPARE(open(2), qMakePair(3, QString("PdfFile")));
    QCOMPARE(open(1), qMakePair(2, QString("FileError")));
}

void CoursewareFilesResolver::deletedResolverStaysSilent()
{
    // Shared, because the cloud can still hold the answer's lambda after this slot has ended, and
    // atomic so that it may be read from another thread.
    const auto mayCome = std::make_shared<std::atomic_bool>(false);
    CloudAnswer late;
    // Holds the reply back until the flag is set, which puts the deletion between request and
    // reply.
    late.later = [mayCome] { return *mayCome ? std::optional(describing(Pdf)) : std::nullopt; };
    m_cloud->setAnswers(CloudApi::FileDetail, {late});

    const int asked = m_cloud->requests(CloudApi::FileDetail).size();
    auto *detail = new CoursewareFileDetail(nullptr, true, {});
    QSignalSpy opened(detail, &CoursewareFileDetail::signalPdfFile);
    detail->openFile(FileKey(FileKey::CloudFile, 11), 0);
    // The request has to be on its way before the resolver is deleted, or the test would prove
    // nothing about a late reply.
    QTRY_COMPARE(m_cloud->requests(CloudApi::FileDetail).size(), asked + 1);
    delete detail;
    *mayCome = true;
    // Runs the event loop, so a reply to the deleted resolver would have time to show. The spy is
    // an object of its own and may still be asked afterwards.
    QTest::qWait(200);
    QCOMPARE(opened.count(), 0);
}

void CoursewareFilesResolver::reportsTheFileThatReleasedIt()
{
    m_cloud->setAnswers(CloudApi::FileDetail, {describing(Pdf)});
    m_cloud->setAnswers(CloudApi::AddRecentOpen, {CloudAnswer::success(QJsonObject())});
    QSignalSpy refreshed(ImSignalObject::instance(), &ImSignalObject::signalRefreshCloudDisk);
    const QPointer<CoursewareFileDetail> detail = new CoursewareFileDetail(nullptr, true, {});
    // The resolver is deleted inside its own signal, so whatever it does after emitting must not
    // touch its members. Reporting the recent file still has to happen.
    connect(detail, &CoursewareFileDetail::signalPdfFile, this, [detail] { delete detail; });

    FileKey key(FileKey::CloudFile, 11);
    key.sourceKind = FileKey::OwnDisk;
    detail->openFile(key, 0);
    // This signal comes from the shared ImSignalObject and can therefore arrive after the resolver
    // is gone.
    QTRY_COMPARE(refreshed.count(), 1);
    QVERIFY(!detail);
}

void CoursewareFilesResolver::encryptedVideoGetsItsOwnAccess()
{
    const QString path = "cloudspace/api/vodcloud/getM3u8Token";
    m_cloud->setAnswers(path, {CloudAnswer::success(parsed(R"({"token":"t","auth":5})"))});
    // The record has "pm3u8" instead of "m3u8", and for that the resolver asks for a token before
    // it signals the video.
    const char video[]
        = R"({"kvoFileType":"kvo-video","output":{"V360P":{"path":"v","pm3u8":"secret.m3u8"}}})";

    CoursewareFileDetail detail(nullptr, true, {});
    const Outcomes outcomes(&detail);
    // Opened twice, so that the keys of two requests can be compared below.
    for (int i = 0; i < 2; ++i)
        detail.openHomeworkFile(FileKey(FileKey::HomeworkFile), "/f/", video);
    QTRY_COMPARE(outcomes.all().size(), 2);
    QVERIFY(outcomes.all().first().endsWith("token t"));

    const QVector<CloudRequest> requests = m_cloud->requests(path);
    QCOMPARE(requests[0].fields["fileUrl"], QString("/f/secret.m3u8"));
    QVERIFY(requests[0].fields["publicKey"].startsWith("-----BEGIN PUBLIC KEY-----"));
    // A new key pair is expected for each request, even for the same file and resolver.
    QVERIFY(requests[0].fields["publicKey"] != requests[1].fields["publicKey"]);

    // When the token is refused, the video has to end in an error with a text.
    m_cloud->setAnswers(path, {CloudAnswer::notFound()});
    const QSignalSpy errors(&detail, &CoursewareFileDetail::signalFileError);
    detail.openHomeworkFile(FileKey(FileKey::HomeworkFile), "/f/", video);
    QTRY_COMPARE(errors.size(), 1);
    QVERIFY(!errors.first().at(3).toString().isEmpty()); // what the user reads
}

void CoursewareFilesResolver::logsNothingThatOpensAFile()
{
    // One answer for each of the two kvo-edoc records below: first a token that must stay out of
    // the log, then error 105.
    m_cloud->setAnswers(CloudApi::OnlineDocPermission,
        {CloudAnswer::success(QJsonObject{{"token", "SECRET"}}), CloudAnswer::failure(105)});
    // Static, because a message handler is a plain function pointer and its lambda can't capture a
    // local variable.
    static QString log;
    log.clear();
    const QtMessageHandler before = qInstallMessageHandler(
        [](QtMsgType, const QMessageLogContext &, const QString &text) { log += text + '\n'; });

    CoursewareFileDetail detail(nullptr, true, {});
    QSignalSpy documents(&detail, &CoursewareFileDetail::signalDocumentFile);
    // The last two records carry the secret in the query of an address, whose part before the "?"
    // may be logged.
    for (const char *record :
        {R"({"kvoFileType":"kvo-edoc"})", R"({"kvoFileType":"kvo-edoc"})",
            R"({"kvoFileType":"kvo-image","output":{"IMAGE":{"midsize":"a.png?sign=SECRET"}}})",
            R"({"kvoFileType":"kvo-edu","output":{"NAN":{"content":"{\"url\":\"https://a/b?t=SECRET\"}"}}})"})
        detail.openHomeworkFile(FileKey(FileKey::HomeworkFile), "/f/", record);
    // The refused document is signalled too, so 2 means that both replies were handled. The result
    // is kept and not checked yet: a failing QVERIFY returns at once and would leave the handler
    // installed.
    const bool answered = waitUntil([&] { return documents.count() == 2; });
    qInstallMessageHandler(before);

    QVERIFY(answered);
    // Proves that these steps were logged at all; otherwise an empty log would pass the check for
    // the secret.
    for (const char *known : {"data---->", "parseDocumentFile: 105", "/f/a.png", "https://a/b"})
        QVERIFY2(log.contains(known), known);
    QVERIFY2(!log.contains("SECRET"), qPrintable(log));
}

QTEST_MAIN(CoursewareFilesResolver)
#include "resolver.moc"
