/*
 * Downloads courseware through the downloader's file dialog and compares the saved bytes with
 * those on a test server. init() gives each test a new folder and window and sets up the usual two
 * steps: a service answers with a path, and that path leads to the bytes. The tests then start a
 * download, answer the dialog with accept() and read the result with saved().
 */
#include "common/thememessagebox.h"
#include "coursewaredownloader/coursewaredownloader.h"
#include "support/testcloud.h"

#include <KvoBase/cloudapi.h>

#include <QApplication>
#include <QFileDialog>
#include <QJsonObject>
#include <QLineEdit>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>

// Saves files as a user does, through the dialog.
class CoursewareFilesDownload : public QObject
{
    Q_OBJECT

private slots:
    void init();
    void savesTheBytes_data();
    void savesTheBytes();
    void asksTheRightService_data();
    void asksTheRightService();
    void asksBeforeItReplaces();
    void answerWithoutAddressFails();

private:
    QFileDialog *dialog() const { return m_window->findChild<QFileDialog *>(); }
    void accept(const QString &name);
    QByteArray saved(const QString &name) const;
    void save(const QString &name, const QByteArray &bytes);

    TestCloud m_cloud;
    std::unique_ptr<QTemporaryDir> m_folder;
    std::unique_ptr<QWidget> m_window;
};

void CoursewareFilesDownload::init()
{
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    // The old window goes first and takes a dialog left over from the last test with it, before
    // the folder that the dialog shows is removed. Otherwise dialog() might find the old one.
    m_window.reset();
    m_folder = std::make_unique<QTemporaryDir>();
    m_window = std::make_unique<QWidget>();
    m_window->show();
    KvoSettings::instance()->setSaveAsFilesPath(m_folder->filePath("any"));

    CloudAnswer file;
    file.body = "the server's bytes";
    m_cloud->setAnswers("f/report.pdf", {file});
    m_cloud->setAnswers(
        CloudApi::FileDownload, {CloudAnswer::success(QJsonObject{{"path", "/f/report.pdf"}})});
}

// Waits for the dialog, as it opens some time after the download was started, and types a full
// path so that the folder it shows doesn't matter.
void CoursewareFilesDownload::accept(const QString &name)
{
    QTRY_VERIFY(dialog() && dialog()->isVisible());
    dialog()->findChild<QLineEdit *>()->setText(m_folder->filePath(name));
    QMetaObject::invokeMethod(dialog(), "accept");
}

// A missing file reads as empty, so a test can ask again and again until the bytes are there.
QByteArray CoursewareFilesDownload::saved(const QString &name) const
{
    QFile file(m_folder->filePath(name));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void CoursewareFilesDownload::save(const QString &name, const QByteArray &bytes)
{
    QFile file(m_folder->filePath(name));
    QVERIFY(file.open(QIODevice::WriteOnly));
    file.write(bytes);
}

// A missing suffix is added, while one in capitals counts as present: "copy.PDF" must not become
// "copy.PDF.pdf".
void CoursewareFilesDownload::savesTheBytes_data()
{
    QTest::addColumn<QString>("typed");
    QTest::addColumn<QString>("name");
    QTest::newRow("no suffix") << "copy"
                               << "copy.pdf";
    QTest::newRow("in capitals") << "copy.PDF"
                                 << "copy.PDF";
}

void CoursewareFilesDownload::savesTheBytes()
{
    QFETCH(QString, typed);
    QFETCH(QString, name);
    // Occupies the proposed name, so the dialog has to suggest one that is still free and the
    // older file must survive.
    save("report.pdf", "older");
    CoursewareDownloader downloader(FileKey(FileKey::CloudFile, 11), m_window.get());
    QSignalSpy ok(&downloader, &CoursewareDownloader::ok);
    // The cloud keeps requests from earlier rows, so the number is taken before. The two starts
    // below may add just one.
    const int requestCount = m_cloud->requests(CloudApi::FileDownload).size();
    downloader.startDownload("../report.pdf", "1");
    downloader.startDownload("../report.pdf", "1"); // an impatient click

    QTRY_VERIFY(dialog());
    const QString suggested = QFileInfo(dialog()->selectedFiles().value(0)).fileName();
    QVERIFY2(!QFileInfo::exists(m_folder->filePath(suggested)), qPrintable(suggested));
    accept(typed);
    QTRY_COMPARE(ok.count(), 1);
    QTRY_COMPARE(saved(name), QByteArray("the server's bytes"));
    QCOMPARE(saved("report.pdf"), QByteArray("older"));
    QCOMPARE(m_cloud->requests(CloudApi::FileDownload).size(), requestCount + 1);
}

// The kind or the source decides which service is asked. With source 6, a reference, the
// reference's own type decides instead, so 6 with type 8 goes where source 8 goes.
void CoursewareFilesDownload::asksTheRightService_data()
{
    QTest::addColumn<int>("kind");
    QTest::addColumn<int>("source");
    QTest::addColumn<int>("referenceType");
    QTest::addColumn<QString>("service");
    QTest::addColumn<QByteArray>("data");

    const char Organisation[] = "cloudspace/api/organization/download";
    const QByteArray path = R"({"path":"/f/report.pdf"})";
    // The second path is the right one. Nothing is set up under the first, so taking that wouldn't
    // bring the expected bytes.
    const QByteArray lastOfTwo = R"([{"path":"/f/other.pdf"},{"path":"/f/report.pdf"}])";
    const QByteArray filePath = R"({"filePath":"/f/report.pdf"})";
    QTest::newRow("shared file") << 1 << 0 << 0 << CloudApi::SharedFileDownload << path;
    QTest::newRow("homework") << 2 << 0 << 0 << "lms/app/file/getDownInfo"
                              << QByteArray(R"({"src":"/f/report.pdf"})");
    QTest::newRow("appendix") << 4 << 0 << 0 << "cloudspace/api/appendix/downloadSourceFile" << filePath;
    QTest::newRow("teacher resource") << 0 << 5 << 0 << "clouddisk/api/mavodesk/download" << filePath;
    QTest::newRow("organisation") << 0 << 8 << 0 << Organisation << lastOfTwo;
    QTest::newRow("reference to organisation") << 0 << 6 << 8 << Organisation << lastOfTwo;
    QTest::newRow("reference to shared file") << 0 << 6 << 6 << CloudApi::SharedFileDownload << path;
    // Type 5 behind a reference goes to the usual download, unlike source 5 itself above.
    QTest::newRow("reference to teacher resource") << 0 << 6 << 5 << CloudApi::FileDownload << path;
}

void CoursewareFilesDownload::asksTheRightService()
{
    QFETCH(int, kind);
    QFETCH(int, source);
    QFETCH(int, referenceType);
    QFETCH(QString, service);
    QFETCH(QByteArray, data);
    CloudAnswer answer;
    // The row's data is JSON already and goes into the answer as it stands.
    answer.body = R"({"error_info":{"errno":1},"data":)" + data + "}";
    m_cloud->setAnswers(service, {answer});

    FileKey key(kind, 11, 7);
    key.sourceKind = source;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceSourceKind = referenceType;
    CoursewareDownloader downloader(key, m_window.get());
    downloader.startDownload("report.pdf", "4");
    accept("copy.pdf");
    QTRY_COMPARE(saved("copy.pdf"), QByteArray("the server's bytes"));
}

void CoursewareFilesDownload::asksBeforeItReplaces()
{
    save("copy.pdf", "older");
    CoursewareDownloader downloader(FileKey(FileKey::CloudFile, 11), m_window.get());
    downloader.startDownload("report.pdf", "2");

    // "copy" is free, "copy.pdf" is not.
    bool asked = false;
    // The question may keep accept() from returning until it is answered, so a timer looks for it
    // every 20 ms and refuses. While the file dialog is the modal one, the cast gives null and the
    // timer tries again.
    QTimer answer;
    connect(&answer, &QTimer::timeout, this, [&] {
        auto *box = qobject_cast<KvoMessageBox *>(QApplication::activeModalWidget());
        if (!box)
            return;
        asked = true;
        box->reject();
    });
    answer.start(20);
    accept("copy");
    QTRY_VERIFY(asked);
    // Time for a wrong replacement to happen before the old bytes are checked.
    QTest::qWait(100);
    QCOMPARE(saved("copy.pdf"), QByteArray("older"));
}

// An answer that succeeds but holds no path must end in a failure with a text to show, and before
// the user is asked for a place to save.
void CoursewareFilesDownload::answerWithoutAddressFails()
{
    m_cloud->setAnswers(CloudApi::FileDownload, {CloudAnswer::success(QJsonObject())});
    CoursewareDownloader downloader(FileKey(FileKey::CloudFile, 11), m_window.get());
    QSignalSpy failed(&downloader, &CoursewareDownloader::failed);
    downloader.startDownload("report.pdf", "3");
    QTRY_COMPARE(failed.count(), 1);
    QVERIFY(!failed[0][0].toString().isEmpty());
    QVERIFY(!dialog());
}

QTEST_MAIN(CoursewareFilesDownload)
#include "download.moc"
