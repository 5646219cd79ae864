/*
 * Checks downloads against a test cloud, which gives out prepared answers for a path one after the
 * other: slow, cut, packed, late or missing ones. A download is started, and its signals are
 * collected while the event loop turns. It ends with either finished or error, after which the
 * same downloader can be started again; many tests use that to see what it has kept from the first
 * try. The last tests cover the list of transfers, which reports states and percentages, and the
 * making of file names from names that come from outside.
 */
#include <support/fulldisk.h>
#include <support/testcloud.h>

#include <KvoUtils/filedownloader.h>
#include <KvoUtils/filetransferstate.h>
#include <KvoUtils/kvoutils.h>

#include <QApplication>
#include <QLabel>
#include <QNetworkReply>
#include <QSignalSpy>
#include <QTest>

namespace {

// Without a leading slash, as the cloud is asked by it; url() puts the address and the slash in
// front.
const QString Path = QStringLiteral("files/lesson.pdf");

// A plain answer of that many letters; the tests then change its fields to slow it down, cut it or
// pack it.
CloudAnswer bytes(int size)
{
    CloudAnswer answer;
    answer.body = QByteArray(size, 'x');
    return answer;
}

} // namespace

// Lets an answer travel through the QVariant of a test data column.
Q_DECLARE_METATYPE(CloudAnswer)

class DownloadsTest : public QObject
{
    Q_OBJECT

private slots:
    void reportsProgress();
    void keepsToItsLimit();
    void endsWithOneError_data();
    void endsWithOneError();
    void leavesNoHalfFile_data();
    void leavesNoHalfFile();
    void noticesTheMissingEndOfAPackedFile();
    void keepsWhatItsServerAllows();
    void goesOnWhereItBrokeOff_data();
    void goesOnWhereItBrokeOff();
    void startsAnew();
    void isSilentOnceDeleted();
    void transferListDownloads();
    void namesFromOutsideStayInTheFolder_data();
    void namesFromOutsideStayInTheFolder();

private:
    QUrl url() const { return QUrl(m_cloud.address() + QLatin1Char('/') + Path); }

    // Shared by all tests, together with its record of requests. Tests that count requests
    // therefore note the number at their start.
    TestCloud m_cloud;
};

void DownloadsTest::reportsProgress()
{
    CloudAnswer slow = bytes(100000);
    // The body takes about a second, which leaves time for several reports.
    slow.bytesPerSecond = 100000;
    m_cloud->setAnswers(Path, {slow});

    FileDownloader downloader;
    downloader.setTargetUrl(url());
    downloader.calcSpeed(true);
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QSignalSpy error(&downloader, &FileDownloader::error);
    QSignalSpy length(&downloader, &FileDownloader::contentLengthChanged);
    QSignalSpy progress(&downloader, &FileDownloader::progress);
    QSignalSpy speed(&downloader, &FileDownloader::speed);
    downloader.startDownload();
    // The end is never reported from within startDownload().
    QVERIFY(finished.isEmpty());

    QTRY_COMPARE(finished.size(), 1);
    QCOMPARE(downloader.downloadedData(), slow.body);
    QCOMPARE(length, {{100000}});
    QCOMPARE(progress.last(), (QVariantList{100000, 100000}));
    QVERIFY(progress.size() > 2);
    QVERIFY(error.isEmpty());

    // Each report of the speed gives the bytes since the one before, so together they must make up
    // the whole file, with nothing left out or counted twice.
    qint64 received = 0;
    for (const QVariantList &report : qAsConst(speed)) {
        received += report.at(0).toLongLong();
        QVERIFY(report.at(1).toLongLong() > 0);
    }
    QCOMPARE(received, 100000);
    QVERIFY(speed.size() > 1);
}

void DownloadsTest::keepsToItsLimit()
{
    constexpr int Size = 300000;
    CloudAnswer answer = bytes(Size);
    answer.delayMs = 500; // else all may be here before the limit holds, on a machine that is busy
    m_cloud->setAnswers(Path, {answer});
    FileDownloader downloader(url());
    // The whole file is one second's worth. With the delay of 500 ms the download takes about 1500
    // ms, of which the check below asks for more than 1000.
    downloader.setDownloadLimit(Size);
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QElapsedTimer clock;
    clock.start();
    downloader.startDownload();
    QTRY_COMPARE(finished.size(), 1);
    QVERIFY(clock.elapsed() > answer.delayMs + 500); // the rest may lie in buffers
    QCOMPARE(downloader.downloadedData().size(), Size);
}

// The cut answer breaks off after 60000 of 100000 bytes; the silent one would come after a minute,
// long after the timeout that its row sets.
void DownloadsTest::endsWithOneError_data()
{
    QTest::addColumn<CloudAnswer>("answer");
    QTest::addColumn<int>("code");

    CloudAnswer cut = bytes(100000);
    cut.cutAfter = 60000;
    CloudAnswer silent;
    silent.delayMs = 60000;
    QTest::newRow("missing") << CloudAnswer::notFound() << int(QNetworkReply::ContentNotFoundError);
    QTest::newRow("broken off") << cut << int(QNetworkReply::RemoteHostClosedError);
    QTest::newRow("silence") << silent << int(QNetworkReply::TimeoutError);
}

void DownloadsTest::endsWithOneError()
{
    QFETCH(CloudAnswer, answer);
    // The second answer is for the new start at the end.
    m_cloud->setAnswers(Path, {answer, bytes(10)});
    const auto setTimeout
        = [](int ms) { KvoSettings::instance()->setSetting(QStringLiteral("Network/TimeoutMs"), ms, false); };
    // Only the silent row gets a short timeout. The others must fail for their own reason, even on
    // a slow machine.
    setTimeout(answer.delayMs ? 300 : Patience);

    FileDownloader downloader(url());
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QSignalSpy error(&downloader, &FileDownloader::error);
    downloader.startDownload();
    QTRY_COMPARE(error.size(), 1);
    QTEST(error.first().first().toInt(), "code");
    QVERIFY(!error.first().last().toString().isEmpty());
    // The 60000 bytes that did arrive in the cut row must not pass for the file.
    QVERIFY(downloader.downloadedData().isEmpty());
    QVERIFY(finished.isEmpty());

    // The setting belongs to the whole process, so it would also hold for the new start and for
    // later tests.
    setTimeout(Patience);
    downloader.startDownload(); // the cloud has recovered
    QTRY_COMPARE(finished.size(), 1);
    // Still the one error from before.
    QCOMPARE(error.size(), 1);
}

// A cutAfter of -1 sends the whole body. The disk is large enough in the rows that are to fail for
// another reason. One row lacks a single byte of space, and one has a file so small that buffered
// writing may notice the full disk only when it flushes.
void DownloadsTest::leavesNoHalfFile_data()
{
    QTest::addColumn<int>("size");
    QTest::addColumn<qint64>("cutAfter");
    QTest::addColumn<int>("diskSize");
    QTest::addColumn<QString>("folder");

    QTest::newRow("broken off") << 400000 << qint64(300000) << 1000000 << ".";
    QTest::newRow("disk full") << 400000 << qint64(-1) << 200000 << ".";
    QTest::newRow("disk full at the end") << 400000 << qint64(-1) << 399999 << ".";
    QTest::newRow("small file, disk full") << 1000 << qint64(-1) << 500 << ".";
    QTest::newRow("no such folder") << 400000 << qint64(-1) << 1000000 << "missing";
}

void DownloadsTest::leavesNoHalfFile()
{
    QFETCH(int, size);
    QFETCH(qint64, cutAfter);
    QFETCH(int, diskSize);
    QFETCH(QString, folder);
    CloudAnswer answer = bytes(size);
    answer.cutAfter = cutAfter;
    m_cloud->setAnswers(Path, {answer});

    const QTemporaryDir disk;
    // An older file lies where the download is to go. A failed download must leave it as it was,
    // so the new content may not be written over it.
    QFile old(disk.filePath("lesson.pdf"));
    QVERIFY(old.open(QIODevice::WriteOnly));
    old.write("old");
    old.close();

    FileDownloader downloader(url());
    downloader.setFileLocation(disk.filePath(folder + "/lesson.pdf"));
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QSignalSpy error(&downloader, &FileDownloader::error);
    // Set up after the old file has been written, so that only the download meets the limit.
    const FullDisk limit(diskSize);
    downloader.startDownload();
    // Even a failure that can be known at once, like the missing folder, is reported later, from
    // the event loop.
    QVERIFY(error.isEmpty());
    QTRY_COMPARE(error.size(), 1);

    QVERIFY(finished.isEmpty());
    // Looks for hidden files too, so that a temporary one left behind is found.
    QCOMPARE(QDir(disk.path()).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot),
        QStringList("lesson.pdf"));
    QVERIFY(old.open(QIODevice::ReadOnly));
    QCOMPARE(old.readAll(), QByteArray("old"));
}

void DownloadsTest::noticesTheMissingEndOfAPackedFile()
{
    const QByteArray content(100000, 'x');
    // The path "packed" gets a whole packed body whether it was asked for or not. The other path
    // gets half a body, packed only if the request allows it, so the test holds whichever way the
    // downloader asks.
    m_cloud->setHandler([&](const CloudRequest &request) {
        const bool alwaysPacks = request.path == "packed";
        CloudAnswer answer = bytes(content.size());
        if (alwaysPacks || request.headers.value("accept-encoding").contains("deflate")) {
            // The line break in the content type adds a header of its own to the answer.
            answer.contentType += "\r\nContent-Encoding: deflate";
            // qCompress() puts four bytes with the length before the zlib stream, which HTTP does
            // not expect.
            answer.body = qCompress(content).mid(4);
        }
        answer.cutAfter = alwaysPacks ? -1 : answer.body.size() / 2;
        return answer;
    });

    FileDownloader downloader;
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QSignalSpy error(&downloader, &FileDownloader::error);
    downloader.setTargetUrl(QUrl(m_cloud.address() + "/cut"));
    downloader.startDownload();
    // Half a packed body may unpack without complaint to a shorter file, so the missing end has to
    // be noticed in some other way.
    QTRY_COMPARE(error.size(), 1);

    downloader.setTargetUrl(QUrl(m_cloud.address() + "/packed"));
    downloader.startDownload();
    QTRY_COMPARE(finished.size(), 1);
    // Arrives unpacked, though the cloud has sent far fewer bytes.
    QCOMPARE(downloader.downloadedData(), content);
}

void DownloadsTest::keepsWhatItsServerAllows()
{
    const QTemporaryDir disk;
    // Gives the cache an empty folder of its own. Has to come before the downloader looks for the
    // place of its cache.
    qputenv("XDG_CACHE_HOME", disk.path().toLocal8Bit());
    CloudAnswer kept = bytes(100000);
    kept.contentType += "\r\nCache-Control: max-age=3600";
    CloudAnswer cut = kept;
    cut.cutAfter = 50000;
    // The last answer must never be given out: it would show that the cache was not used.
    m_cloud->setAnswers(Path, {bytes(1), cut, kept, bytes(2)});
    const int asked = m_cloud->requests(Path).size();

    FileDownloader downloader(url());
    downloader.setCacheEnable(true);
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QSignalSpy error(&downloader, &FileDownloader::error);
    // The first answer may not be kept, so the second start asks again and gets the cut one, which
    // leaves 0 bytes. The cut one must not be kept either, so the third start fetches all 100000,
    // and the fourth finds them in the cache.
    for (const int size : {1, 0, 100000, 100000}) {
        // Counts both signals, because the second start ends with an error.
        const int ends = finished.size() + error.size();
        downloader.startDownload();
        QTRY_COMPARE(finished.size() + error.size(), ends + 1);
        QCOMPARE(downloader.downloadedData().size(), size);
    }
    // Four starts, three requests.
    QCOMPARE(m_cloud->requests(Path).size(), asked + 3);
}

void DownloadsTest::goesOnWhereItBrokeOff_data()
{
    QTest::addColumn<QString>("address");

    QTest::newRow("file") << Path;
    QTest::newRow("file that lies elsewhere") << "moved";
}

void DownloadsTest::goesOnWhereItBrokeOff()
{
    QFETCH(QString, address);
    // The second row goes through a redirection to the same file, and must go on with it just as
    // well.
    m_cloud->setAnswers("moved", {CloudAnswer::elsewhere(url().toEncoded())});
    const QTemporaryDir disk;
    const QString path = disk.filePath("scan.pdf");
    // Two halves of different letters, 'a' then 'b' or 'x' then 'y', so that a piece joined at the
    // wrong place or taken from another version shows in the content.
    const auto write = [&path](char letter) {
        QFile file(path);
        if (file.open(QIODevice::WriteOnly))
            file.write(QByteArray(50000, letter) + QByteArray(50000, letter + 1));
    };
    write('a');
    CloudAnswer cut = CloudAnswer::file(path);
    cut.cutAfter = 60000;
    const int asked = m_cloud->requests(Path).size();
    // Two rounds, each with a line that breaks after 60000 bytes and then a whole answer.
    m_cloud->setAnswers(Path, {cut, CloudAnswer::file(path), cut, CloudAnswer::file(path)});

    FileDownloader downloader(QUrl(m_cloud.address() + '/' + address));
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QSignalSpy error(&downloader, &FileDownloader::error);
    QSignalSpy progress(&downloader, &FileDownloader::progress);
    downloader.startDownload();
    QTRY_COMPARE(error.size(), 1);
    // The first 60000 bytes are kept for the next start, but not given out as the file.
    QVERIFY(downloader.downloadedData().isEmpty());
    progress.clear();
    downloader.startDownload();
    QTRY_COMPARE(finished.size(), 1);
    QCOMPARE(downloader.downloadedData(), QByteArray(50000, 'a') + QByteArray(50000, 'b'));
    // The second request of this test asks only for what is missing. Requests for the redirection
    // are not counted under this path.
    QCOMPARE(m_cloud->requests(Path).value(asked + 1).headers.value("range"), QByteArray("bytes=60000-"));
    // Progress includes the bytes from the first try, so it does not begin at zero again.
    QVERIFY(progress.first().first().toInt() > 60000);
    QCOMPARE(progress.last(), (QVariantList{100000, 100000}));

    downloader.startDownload(); // and the file changes after the line has broken
    QTRY_COMPARE(error.size(), 2);
    // The new file has the same size but other content. The 60000 bytes kept from the old one must
    // be thrown away, or the result would begin with 'a'.
    write('x');
    downloader.startDownload();
    QTRY_COMPARE(finished.size(), 2);
    QCOMPARE(downloader.downloadedData(), QByteArray(50000, 'x') + QByteArray(50000, 'y'));
}

void DownloadsTest::startsAnew()
{
    CloudAnswer slow = bytes(100000);
    // The whole body would take about two seconds, so the first download is still running when the
    // second one starts.
    slow.bytesPerSecond = 50000;
    m_cloud->setAnswers(Path, {slow, bytes(10)});

    FileDownloader downloader(url());
    QSignalSpy finished(&downloader, &FileDownloader::finished);
    QSignalSpy error(&downloader, &FileDownloader::error);
    QSignalSpy progress(&downloader, &FileDownloader::progress);
    downloader.startDownload();
    QTRY_VERIFY(!progress.isEmpty());
    // Takes the place of the running download, which ends silently: there is one finished, with
    // the 10 bytes of the second answer, and no error.
    downloader.startDownload();
    QTRY_COMPARE(finished.size(), 1);
    QCOMPARE(downloader.downloadedData(), QByteArray(10, 'x'));
    QVERIFY(error.isEmpty());
}

void DownloadsTest::isSilentOnceDeleted()
{
    m_cloud->setAnswers(Path, {bytes(1000000)});
    // Becomes null when the object is destroyed, which is what the test waits for below.
    const QPointer<FileDownloader> downloader = new FileDownloader(url());
    int late = 0;
    // Counts the signals that come after deleteLater(). The object lives on until the event loop
    // deletes it, but its owner has finished with it.
    const auto count = [&, downloader] { late += downloader->property("deleted").toBool(); };
    connect(downloader, &FileDownloader::progress, this, count);
    connect(downloader, &FileDownloader::finished, this, count);
    connect(downloader, &FileDownloader::contentLengthChanged, this, [downloader] {
        downloader->deleteLater();
        downloader->setProperty("deleted", true);
    });
    downloader->startDownload();
    QTRY_VERIFY(!downloader);
    QCOMPARE(late, 0);
}

void DownloadsTest::transferListDownloads()
{
    const QTemporaryDir disk;
    const QString path = disk.filePath("lesson.pdf");
    m_cloud->setAnswers(Path, {CloudAnswer::notFound(), bytes(50000)});

    FileTransferState *list = FileTransferState::instance();
    QSignalSpy states(list, &FileTransferState::signalUpdateTransferState);
    QSignalSpy progress(list, &FileTransferState::signalUpdateTransferProgress);
    const auto download = [&](const QString &id, FileTransferState::TransferState end) {
        // The list takes its orders through a signal of its own, so the test emits that from
        // outside.
        emit list->signalAddDownloadFile(url().toString(), path, id, 0, {}, {});
        // The name is taken as soon as the transfer has begun, even though no file of that name is
        // there yet.
        QCOMPARE(KvoUtils::handleSameFileName(path, true), "lesson(1).pdf"); // for others of that name
        // Two states for each transfer, the start and the end. Taking both out leaves the spy
        // empty for the next one.
        QTRY_COMPARE(states.size(), 2);
        QCOMPARE(states.takeFirst(), (QVariantList{id, FileTransferState::Transferring}));
        QCOMPARE(states.takeFirst(), (QVariantList{id, QVariant::fromValue(end)}));
    };

    download("first", FileTransferState::Failed);
    QVERIFY(!QFile::exists(path));
    // The notice of the failure is a window of its own. Without any window value(0) gives null,
    // which the check below catches.
    const auto *notice = qobject_cast<QLabel *>(QApplication::topLevelWidgets().value(0)); // he is elsewhere
    QVERIFY(notice && notice->isVisible());
    // Forgets what the failed transfer has reported.
    progress.clear();
    download("second", FileTransferState::Finished);
    QCOMPARE(QFileInfo(path).size(), 50000);
    // The list reports percent, not bytes.
    QCOMPARE(progress.last(), (QVariantList{"second", 100}));
}

// Each row gives a name from outside, the file name made of it, and the one used when that is
// taken. The number goes before the last suffix, or to the end if there is none.
void DownloadsTest::namesFromOutsideStayInTheFolder_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("first");
    QTest::addColumn<QString>("second");

    const auto row = [](const char *name, const char *first, const char *second) {
        QTest::newRow(name) << name << first << second;
    };
    row("notes.v2.pdf", "notes.v2.pdf", "notes.v2(1).pdf");
    row("notes", "notes", "notes(1)");
    // A percent sign with a digit is a place marker for QString::arg(), so the name must not be
    // put together in a way that replaces it.
    row("100%1.pdf", "100%1.pdf", "100%1(1).pdf");
    row("/etc/passwd", "_etc_passwd", "_etc_passwd(1)");
    // Would lead to the folder above, though it contains no separator.
    row("..", "_", "_(1)");
    // The line break, the backslash and the colon each become an underscore.
    row("a\n\\b:c.pdf", "a__b_c.pdf", "a__b_c(1).pdf");

    const QString character = QStringLiteral("水");
    // In UTF-8 each of these characters takes three bytes: 90 of them make 270, more than the 255
    // that common file systems allow for a name. Shortened they are 75 and the ellipsis, 228
    // bytes, or 235 with "(1).pdf".
    const QString shortened = character.repeated(60) + QStringLiteral("…") + character.repeated(15);
    QTest::newRow("too long") << character.repeated(90) + ".pdf" << shortened + ".pdf"
                              << shortened + "(1).pdf";
}

void DownloadsTest::namesFromOutsideStayInTheFolder()
{
    QFETCH(QString, name);
    QFETCH(QString, first);
    QFETCH(QString, second);

    const QTemporaryDir disk;
    const QString path = disk.filePath(KvoUtils::toPathEscaped(name));
    QCOMPARE(KvoUtils::handleSameFileName(path, false), disk.filePath(first));
    // Creates the empty file that makes the name taken; it is closed again at once.
    QVERIFY(QFile(path).open(QIODevice::WriteOnly));
    QCOMPARE(KvoUtils::handleSameFileName(path, false), disk.filePath(second));
    // With true only the file name comes back, with false the whole path.
    QCOMPARE(KvoUtils::handleSameFileName(path, true), second);
}

// Needs a full QApplication, as the notice of a failed transfer is a widget.
QTEST_MAIN(DownloadsTest)

#include "downloads.moc"
