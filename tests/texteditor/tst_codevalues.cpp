/*
 * Checks the parts of the code editor that need no window: who may save a file, how its bytes
 * become text, what is written into its address, which unsaved text belongs to which class, how a
 * conversion is followed, and where previews are stored. The tests with a _data method run once
 * per row and judge plain values. The two conversion tests instead queue answers in m_cloud and
 * watch the signals of a FileConversion. That cloud is one object for the whole run, so requests
 * are counted against an earlier count. initTestCase has to come first, because it moves the
 * storage folders and signs User in.
 */
#include <codeEditor/codefile.h>
#include <codeEditor/codepreviews.h>
#include <codeEditor/fileconversion.h>

#include <cloud/cloudserver.h>
#include <support/testcloud.h>

#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/unsenttext.h>

#include <QDir>
#include <QJsonArray>
#include <QJsonObject>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QTemporaryDir>
#include <QTest>
#include <QTextCodec>

Q_DECLARE_METATYPE(CodeFile)

namespace {

constexpr quint64 User = 456;
// 0xC is 8 and 4 together. The row with 0x8 alone expects no right to save, so the 4 must be there
// as well.
constexpr quint64 MayEdit = 0xC;

} // namespace

// What is decided about a code file without its window.
class TestCodeValues : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void whoMaySave_data();
    void whoMaySave();
    void textsAreDecodedWhole_data();
    void textsAreDecodedWhole();
    void addressesStayAsTheyCame();
    void eachWindowKeepsItsText();
    void progressSlowsDown();
    void conversionIsFollowed();
    void answersOfAnEarlierSaveAreIgnored();
    void previewsStayInTheirFolder_data();
    void previewsStayInTheirFolder();

private:
    // Holds the folders named in initTestCase. QTemporaryDir deletes them with the test object, so
    // they outlast each test.
    const QTemporaryDir m_folder;
    TestCloud m_cloud;
};

// The variables are set before the sign-in, so that a path looked up from then on already lies in
// the temporary folder. Each variable's name serves as its folder's name too, which keeps cache
// and data apart.
void TestCodeValues::initTestCase()
{
    for (const char *folder : {"XDG_CACHE_HOME", "XDG_DATA_HOME"}) // the same test may run beside this one
        qputenv(folder, m_folder.filePath(folder).toLocal8Bit());
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", {}});
}

void TestCodeValues::whoMaySave_data()
{
    QTest::addColumn<CodeFile>("file");
    QTest::addColumn<QString>("saves"); // "-": nobody, "teacher", "all"; "+": a teacher hears whose it is
    // The defaults describe an ordinary file: source 1, no permissions, not new, no reference. A
    // row names just what differs.
    const auto row = [](const char *name, const char *saves, const QString &windowId, int source = 1,
                         quint64 permissions = 0, bool isNew = false, int reference = 0) {
        CodeFile file;
        file.windowId = windowId;
        file.isNewFile = isNew;
        file.key.sourceKind = source;
        file.key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
        file.key.previewParams->orgFileAuth = permissions;
        file.key.previewParams->referenceSourceKind = reference;
        QTest::newRow(name) << file << saves;
    };
    row("own", "all", "12-456");
    row("another's", "-+", "12-789");
    row("no owner", "-+", "12");
    row("homework", "-", "12-456-HomeWork");
    // The second number is not User's, yet the teacher may save and isn't told of another owner,
    // as a new file has none to protect. The student has to wait until it is made.
    row("new", "teacher", "1700000000-789", 0, 0, true);
    row("organisation's", "-", "12-456", 8);
    row("organisation's, may edit", "all", "12-456", 8, MayEdit);
    row("organisation's, may only read", "-", "12-456", 8, 0x8);
    row("reference", "-", "12-456", 6);
    // Both the permission and the organisation's source kind stand in the parameters, but the
    // file's own kind is 6, and that decides.
    row("reference to an organisation's", "-", "12-456", 6, MayEdit, false, 8);
    row("resource", "-", "12-456", 5);
    row("another resource", "-", "12-456", 9);
}

void TestCodeValues::whoMaySave()
{
    QFETCH(CodeFile, file);
    QFETCH(QString, saves);
    const CodeFile::SaveRight teacher = file.saveRight(User, true), student = file.saveRight(User, false);
    QCOMPARE(teacher.maySave, saves == "all" || saves == "teacher");
    QCOMPARE(student.maySave, saves == "all");
    QCOMPARE(teacher.isOthers, saves.endsWith('+'));
    QVERIFY(!student.isOthers);
    // For a new file this marks it as made, and now the student may save too. In the other rows
    // the value is false and the condition passes at once.
    file.isMade = file.isNewFile;
    QVERIFY(!file.isNewFile || file.saveRight(User, false).maySave);
    // An owner set in the key takes the right even from a teacher, whatever the window id says,
    // except for a new file.
    file.key.ownerUid = 1000084; // the service
    QVERIFY(file.isNewFile || !file.saveRight(User, true).maySave);
}

void TestCodeValues::textsAreDecodedWhole_data()
{
    QTest::addColumn<QByteArray>("bytes");
    QTest::addColumn<QString>("text");
    QTest::addColumn<bool>("isUtf8");
    QTest::newRow("empty") << QByteArray("") << QString("") << true;
    // The literal is split because a hex escape takes in each hex digit that follows, and "a" is
    // one. The length 6 counts three bytes of mark and a, NUL, b; without it the array would end
    // at the NUL. The mark stays in the text as U+FEFF.
    QTest::newRow("NUL and mark") << QByteArray("\xef\xbb\xbf"
                                                "a\0b",
        6) << QString(QChar(0xfeff)) + "a" + QChar(0) + "b"
                                  << true;
    QTest::newRow("GBK") << QByteArray("\xd6\xd0") << QString(QChar(0x4e2d)) << false;
    QTest::newRow("Latin-1") << QByteArray("Gr\xfc\xdf"
                                           "e")
                             << QString::fromUtf8("Grüße") << false;
    for (const char *alphabet : {"windows-1251", "KOI8-R"}) {
        const QString text = QString::fromUtf8("Сегодня мы изучаем дождь и реки.\n");
        QTest::newRow(alphabet) << QTextCodec::codecForName(alphabet)->fromUnicode(text) << text << false;
    }
    const QString korean = QString::fromUtf8("오늘은 비가 옵니다. 우리는 물의 순환을 배웁니다.");
    QTest::newRow("Korean") << QTextCodec::codecForName("EUC-KR")->fromUnicode(korean) << korean << false;
    // The bytes 2D 4E, low one first, give U+4E2D. The mark in front chooses that order and is not
    // part of the text.
    QTest::newRow("UTF-16") << QByteArray("\xff\xfe\x2d\x4e", 4) << QString(QChar(0x4e2d)) << false;
    // A null text means that the row doesn't say what comes out, just that it isn't UTF-8. The
    // text of the row "empty" is empty but not null, so it is compared.
    QTest::newRow("cut off") << QByteArray("a\xe4\xb8") << QString() << false;
    // E4 B8 AD is a whole letter, U+4E2D, and E6 96 the beginning of a next one. The whole letter
    // is kept and the rest dropped.
    QTest::newRow("Chinese, cut off")
        << QByteArray("\xe4\xb8\xad\xe6\x96") << QString(QChar(0x4e2d)) << false;
}

void TestCodeValues::textsAreDecodedWhole()
{
    QFETCH(QByteArray, bytes);
    QFETCH(QString, text);
    QFETCH(bool, isUtf8);
    const DecodedText decoded(bytes);
    QCOMPARE(decoded.isUtf8, isUtf8);
    // A file called UTF-8 must give back the same bytes, mark and NUL included, or saving it
    // unchanged would alter it.
    if (isUtf8)
        QCOMPARE(decoded.text.toUtf8(), bytes);
    if (!text.isNull())
        QCOMPARE(decoded.text, text);
}

void TestCodeValues::addressesStayAsTheyCame()
{
    for (const char *given : {"/upload/课 1.py", "/upload/%E8%AF%BE%201.py", "/upload/a.py?name=课&x=%20y"}) {
        const QString address = given;
        // The second withFile has to replace the 4, not add a 5 behind it. The address in front
        // must keep its spelling, whether its letters are encoded or not, and whether it already
        // has a query.
        const QString told = withSavedVersion(withFile(withFile(address, 4), 5), "ab,cd");
        QVERIFY(told.startsWith(address));
        QCOMPARE(userFileIn(told), 5u);
        QCOMPARE(versionIn(told), "ab,cd");
        // An empty version takes the earlier one out again and leaves no separator behind.
        QCOMPARE(withSavedVersion(withSavedVersion(address, "ab"), {}), address);
    }
}

void TestCodeValues::eachWindowKeepsItsText()
{
    CodeFile file;
    file.windowId = "12-7";
    file.savedText = "file";
    const QString state = R"({"owners":{"12":7,"34":8},"writer":%1,"update":""})";
    {
        // Both are held at the same time, so the second call must find a place other than the
        // first. The block ends their hold before the search below.
        const auto first = file.findKeptOf({}), second = file.findKeptOf({});
        QVERIFY(file.keep(*first, "first", state.arg(34)));
        QTest::qSleep(20); // the times of files are no finer
        QVERIFY(file.keep(*second, "second", state.arg(56)));
    }
    // The state asked with has the owners 12 and 34. The first text was kept with the writer 34,
    // the second with 56, who is not among them, so the older text is the right one here.
    auto back = file.findKeptOf(state.arg(12)); // to the class that has the first one
    QCOMPARE(CodeFile::unsavedIn(*back), "first");

    file.savedText = "other";
    QVERIFY(file.isOutdated(*back));

    // News is there once for each keep(): the second call finds none, and the keep() at the end
    // brings it back.
    QVERIFY(CodeFile::takeNews(*back));
    QVERIFY(!CodeFile::takeNews(*back));
    back.reset();
    back = file.findKept();
    QCOMPARE(CodeFile::unsavedIn(*back), "second"); // still the latest
    QVERIFY(file.keep(*back, "longer", state.arg(12)) && CodeFile::takeNews(*back));
}

void TestCodeValues::progressSlowsDown()
{
    const QVector<qint64> delays = FileConversion::progressDelays();
    QCOMPARE(delays.size(), 69);
    QCOMPARE(delays.first(), 0);
    QCOMPARE(delays.last(), 840000);
    QVERIFY(std::is_sorted(delays.begin(), delays.end()));
}

static CloudAnswer state(int state)
{
    return CloudAnswer::success(QJsonArray{QJsonObject{{"transitionState", state}}});
}

// Until it is there, whatever goes wrong on the way.
void TestCodeValues::conversionIsFollowed()
{
    // The five answers stand for a whole conversion: a state, a refusal, an empty list, another
    // state, and with 2 the end. Just one of them may be told as failed, and the asking must go on
    // after it.
    m_cloud->setAnswers("clouddisk/api/getFilesTransitionState",
        {state(1), CloudAnswer::failure(104), CloudAnswer::success(QJsonArray()), state(3), state(2)});
    m_cloud->setAnswers("clouddisk/api/getFileInfo",
        {CloudAnswer::success(QJsonObject{
            {"path", "/files/"}, {"file", R"({"output": {"SIZELIMITED": {"path": "new.html"}}})"}})});
    FileConversion conversion;
    QSignalSpy progressed(&conversion, &FileConversion::progressed);
    QSignalSpy failed(&conversion, &FileConversion::failed);
    QSignalSpy finished(&conversion, &FileConversion::finished);
    conversion.startConvertProgress();
    conversion.follow(FileKey(), 12);
    QVERIFY(finished.wait(Patience));
    QCOMPARE(finished.first().first().toString(), "/files/new.html");
    QCOMPARE(failed.size(), 1);
    QVERIFY(progressed.size() > 2);
    const CloudRequest asked = m_cloud->requests("clouddisk/api/getFileInfo").last();
    QCOMPARE(asked.fields["userFileId"], "12");
    QCOMPARE(asked.fields["UID"], QString::number(User));

    // Once finished, the object must stop asking, so the number of requests stays the same for
    // half a second.
    const int count = m_cloud->requests().size();
    QTest::qWait(500);
    QCOMPARE(m_cloud->requests().size(), count);
}

void TestCodeValues::answersOfAnEarlierSaveAreIgnored()
{
    CloudAnswer late = state(2);
    late.delayMs = 400;
    m_cloud->setAnswers("clouddisk/api/getFilesTransitionState", {late, state(1)});
    const int before = m_cloud->requests("clouddisk/api/getFilesTransitionState").size();
    FileConversion conversion;
    QSignalSpy finished(&conversion, &FileConversion::finished);
    conversion.follow(FileKey(), 12);
    // The second start waits until the first request is out, so that this one takes the late
    // answer. Otherwise the new save could get it and finish rightly.
    QTRY_VERIFY(m_cloud->requests("clouddisk/api/getFilesTransitionState").size() > before);
    conversion.startConvertProgress();
    conversion.follow(FileKey(), 12);
    // 800 ms is longer than the 400 ms of delay, so the late 2 arrives within this time and must
    // be dropped.
    QVERIFY(!finished.wait(800));
}

void TestCodeValues::previewsStayInTheirFolder_data()
{
    QTest::addColumn<QString>("name");
    // In a URL, # and ? end the path and % begins an escape, while .. and / lead to other folders.
    for (const char *name : {"C#.html", "50%.html", "../../away.html", "..", "a/b.html", "what?.html"})
        QTest::newRow(name) << name;
}

void TestCodeValues::previewsStayInTheirFolder()
{
    QFETCH(QString, name);
    const QUrl url = CodePreviews::write(name, "text");
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + "/codePreviw");
    QCOMPARE(QFileInfo(url.toLocalFile()).absolutePath(), folder.absolutePath());
    QCOMPARE(url.query(), "source=codePreview");
    // The way through the encoded string shows that the address still finds the file after it was
    // handed on as text.
    QFile file(QUrl(url.toString(QUrl::FullyEncoded)).toLocalFile());
    QVERIFY(file.open(QIODevice::ReadOnly));
    QCOMPARE(file.readAll(), "text");
    // Four bytes are the word "text" alone, so the folder must be empty when a row begins. The
    // deletion below sees to that for the next row.
    QCOMPARE(CodePreviews::folderSize(folder.path()), 4);
    QVERIFY(CodePreviews::deleteFolderContents(folder.path()));
    QVERIFY(folder.exists() && folder.isEmpty());
}

QTEST_GUILESS_MAIN(TestCodeValues)
#include "tst_codevalues.moc"
