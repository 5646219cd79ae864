/*
 * Qt Test cases that open online document windows, let them load from a test cloud and check what
 * they save, send and store. Many cases follow one path: a window is made from plan(), its status
 * is saved as bytes, and a second window is restored from them. The cases share m_cloud, where
 * they put the answers they need before a window or download asks for them. Answers arrive through
 * the event loop, so results that depend on them are awaited with QTRY_COMPARE. The last cases do
 * without a window and use the stores for unsent text and for documents directly.
 */
#include <documentEditor/documenteditorwidget/documenteditorwidget.h>
#include <documentEditor/folderdownload.h>
#include <support/fulldisk.h>
#include <support/testcloud.h>

#include <cloud/onlinedocument.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/kvosettings.h>
#include <KvoBase/wholefile.h>
#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/documentwebview.h>
#include <KvoWidgets/unsenttext.h>

#include <QApplication>
#include <QDir>
#include <QFileDialog>
#include <QJsonDocument>
#include <QLabel>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>

namespace {

// Comes back as authorUid in plan() and after the dash in "12-7", so the documents here belong to
// whoever is signed in.
constexpr quint64 User = 7;
const QString Path = QStringLiteral("/client/document/?key=plan");
const QRect Area(10, 20, 592, 380);

DocumentWebview *pageOf(const DocumentEditorWidget &window)
{
    return window.findChild<DocumentWebview *>();
}

// The status must have been saved for MOLE::Palette, as that type is passed along. False means
// that the window did not take it.
bool restore(DocumentEditorWidget &window, QByteArray status)
{
    return window.restoreStatusFromByteArray(status, 8, MOLE::Palette);
}

// That the window has sent to the others since.
class Messages final
{
public:
    // Counts from here on: what the window sent while it was being set up is left out, so the
    // place where a counter is made matters.
    explicit Messages(const DocumentEditorWidget &window)
        : m_connection(QObject::connect(
            &window, &SharingWidget::sendSharingMsg, [this](MOLE::SharingMsg &) { ++m_count; }))
    { }
    // The lambda holds this counter's address and the window may live longer, as in the loop of
    // staysAloneUntilItHasAnId(). A message after that would otherwise write to a dead object.
    ~Messages() { QObject::disconnect(m_connection); }

    int size() const { return m_count; }

private:
    // A copy would share the connection but not the count, and its end would cut off the original.
    Q_DISABLE_COPY(Messages)

    int m_count = 0;
    // Declared after m_count, so the count is already 0 when the connection is made.
    const QMetaObject::Connection m_connection;
};

// The uid is a number and the time a string here, while a saved status has them the other way
// round: 7 becomes "7" and "12" becomes 12. othersOpenTheSame() relies on that difference.
QJsonObject plan(const QString &path = Path)
{
    return {{"fileName", "Plan"}, {"filePath", path}, {"authorUid", 7}, {"addTime", "12"}};
}

// Stands in for the user: it emits the dialog's own signal, then closes it so that the next call
// finds the next dialog. It needs a dialog that is already open and has not blocked its caller;
// without one it returns false.
bool chooseFolder(const QString &path)
{
    auto *dialog = qobject_cast<QFileDialog *>(QApplication::activeModalWidget());
    if (!dialog)
        return false;
    emit dialog->fileSelected(path);
    return dialog->close();
}

} // namespace

// The window of an online document without a class: what it tells the others, and what it takes from them.
class TestOnlineDocValues : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void othersOpenTheSame();
    void damagedStatusOpensNothing();
    void loadsFromTheServiceAlone_data();
    void loadsFromTheServiceAlone();
    void staysAloneUntilItHasAnId();
    void onlyWhoRenamesTells();
    void otherServersLearnNothing();
    void downloadsStayInTheirFolder_data();
    void downloadsStayInTheirFolder();
    void downloadsSeveralAtOnce();
    void newestUnsentTextIsFoundFirst();
    void unsentTextOutlivesItsPageOnAFullDisk();
    void deletedTextIsAnEarlierVersion();
    void goesOnBehindAHalfChange();

private:
    // Made with the test object, so it is there before initTestCase() and stays until the last
    // case is over.
    TestCloud m_cloud;
};

// Qt Test runs this once before the first case, so the windows find the texts, the secret and user
// 7 in place.
void TestOnlineDocValues::initTestCase()
{
    installHostTexts();
    KvoSettings::instance()->setSetting("OnlineDoc/TokenSecret", "secret", false);
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", {}});
}

void TestOnlineDocValues::othersOpenTheSame()
{
    DocumentEditorWidget own(FileKey(), nullptr), others(FileKey(), nullptr);
    own.createDocumentEditor("12-7", 1, plan(), Path, Area);
    const QByteArray status = own.saveStatusToByteArray(MOLE::Palette);
    // For these two types there is nothing to save, yet the name for AntMove is still made from
    // the document's id.
    QVERIFY(own.saveStatusToByteArray(MOLE::Footpath).isEmpty());
    QVERIFY(own.saveStatusToByteArray(MOLE::AntMove).isEmpty());
    QCOMPARE(own.getMoleName(MOLE::AntMove), "cave12-7");

    const QList<QByteArray> items = status.split('\0');
    // NUL ends the fields, so the split leaves an empty item behind the last one. The seven items
    // are the path, the JSON, four more values and that empty one; counting from the end keeps the
    // fields before them out of this test.
    const QByteArrayList tail = items.mid(items.size() - 7);
    QCOMPARE(tail[0], Path.toUtf8());
    const QJsonObject info = QJsonDocument::fromJson(tail[1]).object();
    QCOMPARE(info["authorUid"], QJsonValue("7"));
    QCOMPARE(info["addTime"], QJsonValue(12));
    QCOMPARE(tail.mid(2), QByteArrayList({"true", "false", "false", "1", ""}));

    QVERIFY(restore(others, status));
    QCOMPARE(others.filename(), "Plan.edoc");
    // The status carries the path alone; the service's address is put before it when the page
    // loads.
    QCOMPARE(pageOf(others)->url(), QUrl(m_cloud.address() + Path));
    // Saving again must give the same bytes, or a status handed from window to window would change
    // on its way.
    QCOMPARE(others.saveStatusToByteArray(MOLE::Palette), status);
}

// Tries each possible cut of a status in a new window, so that nothing from an earlier attempt can
// help a later one.
void TestOnlineDocValues::damagedStatusOpensNothing()
{
    DocumentEditorWidget own(FileKey(), nullptr);
    own.createDocumentEditor("12-7", 1, plan(), Path, Area);
    const QByteArray status = own.saveStatusToByteArray(MOLE::Palette);
    for (int length = 0; length < status.size(); ++length) {
        DocumentEditorWidget window(FileKey(), nullptr);
        const bool isTaken = restore(window, status.left(length));
        // A cut is still whole if it comes right behind a NUL after the path has begun: the path
        // is complete then, and the fields after it may be missing. One byte less and the status
        // is refused. The first comparison is false for length 0, so status[-1] isn't read.
        const bool isWhole = length > status.indexOf(Path.toUtf8()) && status[length - 1] == '\0';
        QCOMPARE(isTaken, isWhole);
        QCOMPARE(pageOf(window)->url().isEmpty(), !isWhole);
    }
    DocumentEditorWidget window(FileKey(), nullptr);
    // The brackets no longer match, so the JSON can't be read, but the fields and their NULs are
    // where they were. The status is taken without that information.
    QVERIFY(restore(window, QByteArray(status).replace('{', '[')));
    QCOMPARE(window.filename(), "Plan.edoc"); // as the window itself was called
}

void TestOnlineDocValues::loadsFromTheServiceAlone_data()
{
    QTest::addColumn<QString>("path");
    QTest::addColumn<QString>("address"); // below the service; empty: none
    // The missing slash is added, the escape stays as it is, and an address within the query is no
    // reason to refuse.
    QTest::newRow("plain") << "client/a%20b?x=http://c:1/"
                           << "/client/a%20b?x=http://c:1/";
    QTest::newRow("upwards") << "/../../client/a" << QString();
    // Put right behind the service's address, this would turn that address into a user name and
    // other.host into the server.
    QTest::newRow("user") << "@other.host/x" << QString();
    QTest::newRow("host") << "//other.host/x" << QString();
    // Browsers read backslashes in web addresses as slashes, which makes this the same as the row
    // above.
    QTest::newRow("backslashes") << "\\\\other.host\\x" << QString();
    QTest::newRow("port") << ":8080/x" << QString();
    // Appended to a bare host name, this would make a longer name that belongs to someone else.
    QTest::newRow("name goes on") << ".other.host/x" << QString();
    QTest::newRow("whole address") << "http://other.host/x" << QString();
    QTest::newRow("file") << "file:///etc/passwd" << QString();
    QTest::newRow("script") << "javascript:alert(1)" << QString();
}

void TestOnlineDocValues::loadsFromTheServiceAlone()
{
    QFETCH(QString, path);
    QFETCH(QString, address);
    DocumentEditorWidget window(FileKey(), nullptr);
    window.createDocumentEditor("12-7", 1, plan(path), path, Area);
    // A refused path leaves the page without any address, rather than with the service's start
    // page.
    QCOMPARE(pageOf(window)->url(), address.isEmpty() ? QUrl() : QUrl(m_cloud.address() + address));
    // Refusing to load doesn't change the data: the path is saved as it came.
    QVERIFY(window.saveStatusToByteArray(MOLE::Palette).contains(path.toUtf8()));
}

// Two windows ask the cloud for a new document; the first is refused, the second gets its id.
// Until then neither may tell the others anything, since they could not say which document is
// meant.
void TestOnlineDocValues::staysAloneUntilItHasAnId()
{
    CloudAnswer created = CloudAnswer::success(
        QJsonObject{{"userFileId", 12}, {"fileId", 13}, {"fileKey", "plan"}, {"filePath", Path}});
    // Answers are used in turn. The loop waits for one window's request before it makes the next
    // window, so the failure goes to refused and the success to window.
    m_cloud->setAnswers(CloudApi::OnlineDocCreate, {CloudAnswer::failure(104), created});
    m_cloud->setAnswers(CloudApi::OnlineDocPermission, {CloudAnswer::success(plan())});

    DocumentEditorWidget refused(FileKey(), nullptr), window(FileKey(), nullptr);
    for (DocumentEditorWidget *each : {&refused, &window}) {
        each->setAuthority(true);
        const Messages messages(*each);
        each->createDocumentEditorAsTool("1-7", Area);
        QVERIFY(each->findChild<LoadingSpinnerWidget *>());
        // Both calls come before the answer. As the second window ends with exactly one message,
        // they have sent nothing themselves.
        each->sendStatus();
        each->sendSharingExtensionInfo(false);
        // The requests of both windows add up, hence 1 and then 2.
        QTRY_COMPARE(m_cloud->requests(CloudApi::OnlineDocCreate).size(), each == &refused ? 1 : 2);
        QTRY_COMPARE(messages.size(), each == &refused ? 0 : 1);
    }
    // Made of the answer's userFileId 12 and user 7; the fileId 13 ends up as sourceId instead.
    QCOMPARE(window.fileId(), "12-7");
    QCOMPARE(window.filename(), "Plan.edoc");
    QCOMPARE(window.getFileKey().sourceId, quint64(13));
    const QByteArray status = window.saveStatusToByteArray(MOLE::Palette);
    // Called by name through the meta-object, so the argument types must match the slot's exactly,
    // or invokeMethod() returns false. It plays a second answer with other ids.
    QVERIFY(QMetaObject::invokeMethod(&window, "slotOnlineDocCreate", Q_ARG(qulonglong, 14),
        Q_ARG(qulonglong, 15), Q_ARG(QString, "other"), Q_ARG(QString, "/other"), Q_ARG(int, 0),
        Q_ARG(int, 1), Q_ARG(QString, {})));
    QCOMPARE(window.saveStatusToByteArray(MOLE::Palette), status); // one answer is enough
    QVERIFY(refused.fileId().isEmpty() && refused.filename().startsWith("Document_"));
    QVERIFY(!refused.findChild<LoadingSpinnerWidget *>()); // it waits for nothing, and says why
    QVERIFY(!refused.findChild<QLabel *>("label_message")->text().isEmpty());
    const Messages messages(refused);
    // Closing is normally news for the others, but they have never heard of this window.
    refused.onCloseTriggered();
    QCOMPARE(messages.size(), 0);

    // Gone before the answer.
    created.delayMs = 100;
    m_cloud->setAnswers(CloudApi::OnlineDocCreate, {created});
    // On the heap, so that it can be deleted while the answer is still 100 ms away.
    auto *closed = new DocumentEditorWidget(FileKey(), nullptr);
    closed->createDocumentEditorAsTool("1-7", Area);
    delete closed;
    // The answer comes during this wait. There is nothing to compare: a handler that still used
    // the deleted window would end the test here.
    QTest::qWait(200);
}

void TestOnlineDocValues::onlyWhoRenamesTells()
{
    DocumentEditorWidget window(FileKey(), nullptr);
    window.createDocumentEditor("12-7", 1, plan(), Path, Area);
    window.setAuthority(true);
    const Messages messages(window);
    // This is the name the window already has, without its ending. Nothing changes, so nothing is
    // told, although it comes from user 7.
    emit pageOf(window)->signalUpdateOnlineDocName("Plan", "7");
    QCOMPARE(window.filename(), "Plan.edoc");
    // User 8 has renamed it: this window follows, but leaves the telling to the window of user 8.
    emit pageOf(window)->signalUpdateOnlineDocName("Trip.edoc", "8");
    QCOMPARE(window.filename(), "Trip.edoc");
    QCOMPARE(messages.size(), 0);
    emit pageOf(window)->signalUpdateOnlineDocName("Tour.edoc", "7");
    QCOMPARE(messages.size(), 1);

    // Whoever opens it later gets the new name from the status, not the "Plan" the document was
    // created with.
    DocumentEditorWidget late(FileKey(), nullptr);
    QVERIFY(restore(late, window.saveStatusToByteArray(MOLE::Palette)));
    QCOMPARE(late.filename(), "Tour.edoc");
}

// The service's page leads on to another server's.
void TestOnlineDocValues::otherServersLearnNothing()
{
    // A second server has another address, so its page is of another origin than the service's.
    CloudServer other;
    const auto page = [](const QString &script) {
        CloudAnswer answer;
        answer.contentType = "text/html";
        answer.body = "<script>" + script.toUtf8() + "</script>";
        return answer;
    };
    // Lets a page report what it can see: the token and the settings go out through openLink(),
    // where the spy below catches them.
    const QString tell
        = "nativeDocument.openLink(JSON.stringify([window.pageToken, nativeDocument.settings()]));";
    m_cloud->setAnswers("client/document/", {page(tell + "location = '" + other.address() + "/x'")});
    other.setAnswers("x", {page(tell + "document.title = 'open ' + window.pageToken")});

    DocumentWebview view;
    view.setIsRoom(true);
    QSignalSpy links(&view, &DocumentWebview::signalOpenWindowByUrlInBrowser);
    view.load(QUrl(m_cloud.address() + Path), "token");
    // The title is set after the other page's openLink() call. Once it shows, that call has been
    // made, and a count of 1 means that it came to nothing.
    QTRY_COMPARE(view.page()->title(), "open undefined");
    QCoreApplication::processEvents();
    QCOMPARE(links.size(), 1);
    QCOMPARE(links[0][0].toString(), R"(["token",{"isRoom":true}])");

    // Nor does a page that was to have no token get one when it asks.
    m_cloud->setAnswers("client/document/", {page("document.title = `[${nativeDocument.newToken()}]`")});
    // The brackets tell an empty answer from a title that was not set.
    view.load(QUrl(m_cloud.address() + Path), QString());
    QTRY_COMPARE(view.page()->title(), "[]");
}

void TestOnlineDocValues::downloadsStayInTheirFolder_data()
{
    QTest::addColumn<QString>("path");
    // In the order of QDir::Name: capitals come before "_" and small letters, and "(" before ".".
    QTest::addColumn<QStringList>("files"); // afterwards
    const QStringList before{"Plan.txt"};
    QTest::newRow("plain") << "a/Our%20trip.txt" << QStringList{"Our trip.txt", "Plan.txt"};
    QTest::newRow("taken") << "a/Plan.txt" << QStringList{"Plan(1).txt", "Plan.txt"};
    // %2F becomes a slash only once the name is decoded, so the name must be cut after that: of
    // "b/../../c.txt" just "c.txt" is left.
    QTest::newRow("upwards") << "a/b%2F..%2F..%2Fc.txt" << QStringList{"Plan.txt", "c.txt"};
    // What is left here is "..", which is no name for a file and becomes "_".
    QTest::newRow("only upwards") << "a%2F.." << QStringList{"Plan.txt", "_"};
    QTest::newRow("no name") << "a/" << before;
}

void TestOnlineDocValues::downloadsStayInTheirFolder()
{
    QFETCH(QString, path);
    QFETCH(QStringList, files);
    const QTemporaryDir disk;
    // One level below the temporary folder, so that a file that climbs out of it lands where the
    // check of disk.path() finds it.
    const QDir folder(disk.filePath("inner"));
    QVERIFY(QDir().mkpath(folder.path()) && WholeFile::write(folder.filePath("Plan.txt"), "old"));
    KvoSettings::instance()->setSaveAsFilesPath(folder.filePath("file"));
    CloudAnswer file;
    file.body = "new";
    m_cloud->setHandler([file](const CloudRequest &) { return file; });

    QWidget window;
    window.show();
    // An address that isn't the web's is dropped before the user is asked for a folder.
    FolderDownload(&window).onDownLoadOnlineDocByUrl("file:///etc/passwd");
    QVERIFY(!QApplication::activeModalWidget());
    FolderDownload download(&window);
    download.onDownLoadOnlineDocByUrl(m_cloud.address() + '/' + path);
    QVERIFY(chooseFolder(folder.path()));
    const auto filesIn = [](const QString &place) {
        return QDir(place).entryList(QDir::AllEntries | QDir::NoDotAndDotDot, QDir::Name);
    };
    QTRY_COMPARE(filesIn(folder.path()), files);
    QCOMPARE(filesIn(disk.path()), QStringList{"inner"});
    // Its name is in the expected list either way, so only its content shows that nothing was
    // written over it.
    QFile kept(folder.filePath("Plan.txt"));
    QVERIFY(kept.open(QIODevice::ReadOnly));
    QCOMPARE(kept.readAll(), QByteArray("old"));
}

void TestOnlineDocValues::downloadsSeveralAtOnce()
{
    CloudAnswer file;
    file.body = "text";
    // Long enough for the next download to begin while the one before may still be running.
    file.delayMs = 50;
    m_cloud->setHandler([file](const CloudRequest &) { return file; });
    const QTemporaryDir disk;
    QWidget window;
    window.show();
    FolderDownload download(&window);
    // The first and the last have the same name in different folders of the server, so one of them
    // has to become "Plan(1).txt".
    for (const char *name : {"/Plan.txt", "/Trip.txt", "/other/Plan.txt"}) {
        download.onDownLoadOnlineDocByUrl(m_cloud.address() + name);
        QVERIFY(chooseFolder(disk.path()));
    }
    QTRY_COMPARE(
        QDir(disk.path()).entryList(QDir::Files), QStringList({"Plan(1).txt", "Plan.txt", "Trip.txt"}));
}

// Programs have ended that had the same open.
void TestOnlineDocValues::newestUnsentTextIsFoundFirst()
{
    const QString name = "several";
    // Six at once under one name, as if six programs had the same document open; they keep their
    // texts apart.
    std::vector<std::unique_ptr<UnsentText>> open(6);
    for (size_t i = 0; i < open.size(); ++i) {
        open[i] = std::make_unique<UnsentText>(name);
        QVERIFY(open[i]->keep({{"number", int(i)}}));
        QTest::qWait(10); // a file system's time has steps
    }
    // Taken before clear(), after which the size would be 0.
    const int newest = int(open.size()) - 1;
    open.clear();
    QCOMPARE(UnsentText(name).read().value("number").toInt(), newest);
}

void TestOnlineDocValues::unsentTextOutlivesItsPageOnAFullDisk()
{
    const QString name = "on a full disk";
    // Without a kept text this gives 0, which no step here uses as its number.
    const auto numberIn = [](const UnsentText &text) { return text.read().value("number").toInt(); };
    QVERIFY(UnsentText(name).keep({{"number", 1}}));
    {
        // Declared before page and so destroyed after it: the disk is still full when the page
        // goes.
        const FullDisk disk(5);
        UnsentText page(name);
        // keep() admits that it failed, but the text must still reach whoever opens the name next
        // in this program.
        QVERIFY(!page.keep({{"number", 2}}));
    }
    {
        UnsentText next(name);
        QCOMPARE(numberIn(next), 2);
        QVERIFY(UnsentText(name).read().isEmpty()); // else both would send it
        QVERIFY(next.keep(next.read())); // there is room again
    }
    // next is gone by now, so this reads what it wrote once there was room: 2 has replaced 1.
    QCOMPARE(numberIn(UnsentText(name)), 2);
    // Keeping an empty object is how a text is dropped once it is no longer needed.
    QVERIFY(UnsentText(name).keep({}));
    QVERIFY(UnsentText(name).read().isEmpty());
}

// Also when the class hasn't paused since: whoever has deleted it may have left.
void TestOnlineDocValues::deletedTextIsAnEarlierVersion()
{
    OnlineDocument *document = OnlineDocument::create("Poem", "7");
    QVERIFY(document);
    const OnlineDocument::Author mia{"8", "Mia Berg"}, noah{"9", "Noah Lindt"};
    const QString poem = "The rain falls on the hills, the river takes it to the sea";
    QVERIFY(document->write("mia", 1, 0, {poem + "!!"}, mia));
    // In a change, a positive number skips characters, a negative one deletes them and a string is
    // inserted. This one passes over the poem, removes "!!" and adds a full stop.
    QVERIFY(document->write("mia", 2, 1, {poem.size(), -2, "."}, mia));
    // Taking away two characters is too little to make a version.
    QVERIFY(document->versions().isEmpty());
    // Deletes the poem and its full stop. The version made from it holds the text before this
    // change and bears the name of Mia, who wrote it, not of Noah.
    QVERIFY(document->write("noah", 1, 2, {-poem.size() - 1, "x"}, noah));
    QCOMPARE(document->text(), QString("x"));
    QCOMPARE(document->versions().size(), 1);
    QCOMPARE(document->versions().first().author, mia.name);
    QCOMPARE(document->textAt(document->versions().first().revision), poem + ".");
}

// The cloud ended while it wrote a change down, which comes once more.
void TestOnlineDocValues::goesOnBehindAHalfChange()
{
    OnlineDocument *document = OnlineDocument::create("Diary", "7");
    QVERIFY(document && document->write("mia", 1, 0, {"Monday"}, {}));
    QFile file(OnlineDocument::folder() + '/' + document->key());
    // Written past the document object and without a line end, just as an interrupted write would
    // leave it. The flush puts it into the file before the next change is added.
    QVERIFY(file.open(QIODevice::Append) && file.write("{half a change") > 0 && file.flush());
    // Builds on revision 1 and skips the 6 characters of "Monday". The half change before it must
    // not swallow it.
    QVERIFY(document->write("mia", 2, 1, {6, ", Tuesday"}, {}));
    QCOMPARE(document->textAt(2), "Monday, Tuesday"); // as the file has it
}

int main(int argc, char **argv)
{
    // Qt wants this attribute set before the application object exists.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication application(argc, argv);
    // Made after the application and destroyed before it, as its members may need a running one.
    TestOnlineDocValues test;
    return QTest::qExec(&test, argc, argv);
}

#include "tst_onlinedocvalues.moc"
