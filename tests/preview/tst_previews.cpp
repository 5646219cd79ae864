/*
 * Plays a user who opens files from the client's window and checks what appears, against a cloud
 * that runs inside the test. The plugin is loaded and the user signed in once; then every test and
 * every row gets a fresh files window, which the manager takes as parent. Most tests choose an
 * entry in its lists or call the manager directly, wait for the preview, and then inspect widgets
 * by their object names. Cloud answers and windows arrive through the event loop, so results are
 * mostly awaited, not read at once.
 */
#include "boardeditor/boarduser.h"
#include "common/localfile.h"
#include "coursewarepreviewmgr/coursewarepreviewmgr.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "ExamImageEditor/examimageeditorwidget.h"
#include "previewclient.h"
#include "support/widgetaudit.h"

#include <cloud/coursewarefolder.h>
#include <cloud/localsecrets.h>
#include <ExtensionHost/extension.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoBasicWidgets/loadingspinnerwidget.h>
#include <KvoCommon/imageviewer.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/filetransferstate.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvowebview.h>
#include <shell/client.h>
#include <shell/filelist.h>
#include <shell/fileswindow.h>
#include <shell/shellstyle.h>

#include <QAbstractButton>
#include <QApplication>
#include <QDesktopServices>
#include <QFileDialog>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLabel>
#include <QLineEdit>
#include <QProgressBar>
#include <QScreen>
#include <QSignalSpy>
#include <QTest>
#include <QWindow>

namespace {

// Signed in for the whole run. Where a record names no owner, requests are expected to carry this
// id.
constexpr quint64 User = 7;
constexpr quint64 Colleague = 999; // owns what the window of files shows of others
const QString Sheet = QStringLiteral("School fair.xlsx");

// Hidden windows are left out, so one that was closed but not yet deleted counts as gone. The
// order isn't defined; taking the first is meaningful just while there is a single one.
template <class Widget>
QList<Widget *> visibleWindows()
{
    QList<Widget *> found;
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (auto *widget = qobject_cast<Widget *>(window); widget && widget->isVisible())
            found.append(widget);
    }
    return found;
}

// Null when no preview is visible, which cleanup() and several tests wait for.
CoursewarePreviewWidget *preview()
{
    return visibleWindows<CoursewarePreviewWidget>().value(0);
}

// Gives the visible buttons in the order of this list, which the expected strings follow. Each
// name must exist in the window, for the result of findChild() is used unchecked.
QStringList offers(const CoursewarePreviewWidget *window)
{
    QStringList buttons;
    for (const char *name :
        {"btnSaveToCloud", "btn_share", "btn_download", "btn_print", "btn_min", "btn_max"}) {
        // The longer prefix goes first: "btn_share" becomes "share" and "btnSaveToCloud" becomes
        // "SaveToCloud". The other way round, an underscore would be left over.
        if (window->findChild<QWidget *>(name)->isVisible())
            buttons.append(QString(name).remove("btn_").remove("btn"));
    }
    return buttons;
}

} // namespace

// Lets a table have a column of cloud answers. It has to stand outside the unnamed namespace.
Q_DECLARE_METATYPE(CloudAnswer)

// The user's way to his files outside a class: a double click, and the window that opens.
class TestPreviews : public QObject
{
    Q_OBJECT

private slots:
    // QTest finds these three by name: the first runs once, the other two around every test and
    // every row of a table.
    void initTestCase();
    void init();
    void cleanup();
    void opensFromEachPlace_data();
    void opensFromEachPlace();
    void cancelTakesHomeworkBack();
    void onlineDocumentAddsNoRights();
    void opensOnce();
    void opensOverTheNextClient();
    void titleFillsTheScreen();
    void downloadsAndOpens();
    void startsNoProgram_data();
    void startsNoProgram();
    void saysWhatCannotBeShown_data();
    void saysWhatCannotBeShown();
    void withdrawnFileCloses();
    void addedViewerShowsItsFiles();
    void eduFileShowsItsPage_data();
    void eduFileShowsItsPage();
    void readsWhatTheClientNames_data();
    void readsWhatTheClientNames();
    void onlineDocumentFollowsItsPermission_data();
    void onlineDocumentFollowsItsPermission();
    void examPicturesAreWrittenOn();

public slots:
    // Called through the name given to setUrlHandler(), so it must stay a slot taking a QUrl. As
    // it isn't private, QTest doesn't run it as a test.
    void onOpened(const QUrl &url) { m_opened.append(url.toLocalFile()); }

private:
    QStringList notices() const; // that the user reads over his files
    void choose(int place, const QString &file, int folder = 0);
    CoursewarePreviewWidget *open(int place, const QString &file, int folder = 0);

    TestCloud m_cloud;
    // Both the lists in the window and the cloud's answers come from this one sample, so a file
    // that can be chosen is also known to the cloud.
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QuarnelPlugin m_plugin;
    // Fetched from the extension host after the plugin is loaded; it isn't deleted here.
    ICoursewareMgr *m_manager = nullptr;
    std::unique_ptr<FilesWindow> m_files;
    QStringList m_opened; // by the desktop
};

void TestPreviews::initTestCase()
{
    qRegisterMetaType<QSharedPointer<OpaqueCommonPod>>("QSharedPointer<OpaqueCommonPod>");
    installHostTexts();
    ShellStyle::apply(*qApp);
    // downloadsAndOpens() types into the file dialog's line edit, which exists just in Qt's own
    // dialog, not in a native one.
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    // Keeps file URLs from reaching the desktop: no program starts, and the tests can read in
    // m_opened what would have been opened.
    QDesktopServices::setUrlHandler("file", this, "onOpened");
    m_cloud->setHandler(m_folder);
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", {}});
    // A failure here leaves the function before the manager is fetched, and QTest then skips the
    // tests.
    QVERIFY(m_plugin.load());
    m_manager = Extension::instance()->getObject<ICoursewareMgr>();
}

// Also called by hand in opensOverTheNextClient(), to put a second files window in place of one
// that has gone.
void TestPreviews::init()
{
    m_opened.clear();
    m_files = std::make_unique<FilesWindow>(1);
    m_files->setFiles(m_folder.lists(User, true, m_cloud.address())["files"].toArray());
    m_manager->setParentWidget(m_files.get());
    m_files->show();
    // Some tests check which window is active or send keys, so the files window must have the
    // focus before they begin.
    QVERIFY(QTest::qWaitForWindowActive(m_files.get()));
}

void TestPreviews::cleanup()
{
    m_files.reset();
    // Without this wait the next row's open() could find the old preview and take it for its own.
    QTRY_VERIFY(!preview()); // they close with it
}

// Chooses a file as a double click would. A name that isn't in the place itself is looked for in
// the entry with the number folder, which is otherwise ignored. The list must be refilled before
// the signal returns, as it is searched again at once.
void TestPreviews::choose(int place, const QString &file, int folder)
{
    auto *places = m_files->findChild<QListWidget *>("places");
    auto *list = m_files->findChild<FileList *>();
    places->setCurrentRow(place);
    // Setting the row in code doesn't emit itemClicked, so the signal is sent by hand.
    emit places->itemClicked(places->item(place)); // leaves the folder
    if (list->findItems(file, Qt::MatchStartsWith).isEmpty())
        emit list->itemActivated(list->item(folder));
    // Names are matched by their beginning, so an entry may carry more text after the file's name.
    list->setCurrentItem(list->findItems(file, Qt::MatchStartsWith).value(0));
    emit list->itemActivated(list->currentItem());
}

CoursewarePreviewWidget *TestPreviews::open(int place, const QString &file, int folder)
{
    choose(place, file, folder);
    // On failure QTRY_VERIFY does a plain return, which a function with a result can't contain.
    // Inside the lambda it just ends the lambda: the failure is recorded and open() returns null,
    // so callers check the window themselves.
    [] { QTRY_VERIFY(preview()); }();
    return preview();
}

void TestPreviews::opensFromEachPlace_data()
{
    QTest::addColumn<int>("place");
    QTest::addColumn<int>("folder");
    QTest::addColumn<QString>("buttons");

    // The folder comes last to have a default, though its column stands before the buttons.
    const auto row = [](const char *name, int place, const char *buttons, int folder = 0) {
        QTest::newRow(name) << place << folder << buttons;
    };
    row("own disk", 0, "share download print min max");
    row("class", 1, "SaveToCloud share download print min max");
    // The three school rows differ in the folder opened, and with it in the rights: 0 offers
    // everything, 1 downloading and printing, 2 neither.
    row("school, all rights", 2, "SaveToCloud share download print min max", 0);
    row("school, to download", 2, "download print min max", 1);
    row("school, to read", 2, "min max", 2);
    row("authorised resource", 3, "SaveToCloud share download min max");
    row("chat", 4, "SaveToCloud share download print min max");
    // Homework opens as a modal window, which has no button to minimise it.
    row("homework", 5, "SaveToCloud share download print max");
    row("notice of the class", 6, "SaveToCloud share download min max");
    row("past lesson", 7, "SaveToCloud share download print min max");
}

void TestPreviews::opensFromEachPlace()
{
    QFETCH(int, place);
    QFETCH(int, folder);
    QFETCH(QString, buttons);

    // The pointer becomes null when the window is deleted, which is how the test sees below that
    // closing also destroys it.
    const QPointer<CoursewarePreviewWidget> window = open(place, Sheet, folder);
    QVERIFY(window);
    QCOMPARE(window->windowTitle(), Sheet);
    QCOMPARE(offers(window).join(' '), buttons);
    QCOMPARE(WidgetAudit::faults(window), QStringList());
    // Awaited because the window system may move the window only after it has been shown.
    QTRY_COMPARE(window->geometry().center(), m_files->geometry().center());

    PreviewClient::takePicture(QTest::currentDataTag());

    // Set up after the opening, so it counts just the signal sent on closing.
    QSignalSpy finished(m_manager, &ICoursewareMgr::signalCoursewarePreviewFinished);
    QVERIFY(QTest::qWaitForWindowActive(window));
    if (window->isModal()) // homework
        QTest::keyPress(window->windowHandle(), Qt::Key_Escape);
    else
        QTest::mouseClick(window->findChild<QWidget *>("btn_close"), Qt::LeftButton);
    QTRY_VERIFY(!window);
    QCOMPARE(finished.count(), 1);
}

void TestPreviews::cancelTakesHomeworkBack()
{
    m_files->setFiles(m_folder.lists(User, false, m_cloud.address())["files"].toArray());
    // Calls choose() and waits itself, because open() waits for a different class of window.
    choose(5, "Rain.edb");
    QTRY_VERIFY(!visibleWindows<EdbEditorPreview>().isEmpty());
    BoardUser user(visibleWindows<EdbEditorPreview>().first());
    QTRY_VERIFY(user.find("m_EditSaveBtn")->isEnabled());
    user.press("m_EditSaveBtn");
    user.draw();
    // Proves that the drawing arrived. Otherwise the last check would hold even if cancelling
    // discarded nothing.
    QVERIFY(user.board()->isModified());
    // The answer is prepared before the button that brings up the question is pressed. With No,
    // editing ends and the board is unmodified again.
    user.answer({QMessageBox::No});
    user.press("m_EditCancelBtn");
    QTRY_VERIFY(!user.isEditing() && !user.board()->isModified());
}

void TestPreviews::onlineDocumentAddsNoRights()
{
    LocalSecrets::giveToClient();
    // The window is owned here, so it is deleted when the test ends, also after a failed check,
    // and before cleanup() removes the files window.
    const std::unique_ptr<CoursewarePreviewWidget> window(open(2, "Field trip.edoc", 2));
    QVERIFY(window);
    QCOMPARE(offers(window.get()).join(' '), QString("min max"));
    const auto *page = window->findChild<KvoWebView *>();
    const auto inPage = [page](const QString &script) { return PreviewClient::valueInPage(page, script); };
    // The page loads on its own time. Until the text field exists the script yields the text
    // "undefined", so the check is simply repeated.
    QTRY_VERIFY(inPage("String(document.querySelector('#text')?.value)").toString().contains("Field trip"));
    QCOMPARE(inPage("document.querySelector('#text').readOnly"), true);
    PreviewClient::takePicture("document to read");
}

void TestPreviews::opensOnce()
{
    // The cloud lives as long as the whole run and has counted the requests of earlier tests, so
    // just the difference is meaningful.
    const int asked = m_cloud->requests(CloudApi::FileDetail).size();
    const auto requests = [&] { return m_cloud->requests(CloudApi::FileDetail).size() - asked; };
    // Chosen twice in a row: the second choice meets a request that is still under way and must
    // neither ask the cloud nor open a window again.
    choose(0, Sheet);
    QPointer<CoursewarePreviewWidget> window = open(0, Sheet);
    QTest::qWait(100); // nothing may follow
    QCOMPARE(visibleWindows<CoursewarePreviewWidget>().size(), 1);
    QCOMPARE(requests(), 1);

    window->showMinimized();
    QTRY_VERIFY(!window->isActiveWindow());
    // Choosing a file that is already shown brings its minimised window back, with the number of
    // requests unchanged.
    choose(0, Sheet);
    QTRY_VERIFY(window->isActiveWindow() && !window->isMinimized());
    QCOMPARE(requests(), 1);

    window->close();
    // After closing, nothing is remembered: the file is asked for again, which makes two requests.
    window = open(0, Sheet);
    QVERIFY(window);
    QCOMPARE(requests(), 2);

    // The same file from elsewhere is another matter.
    choose(4, Sheet);
    // The same name chosen in the chat is a different file to the manager, so it gets a window
    // beside the first.
    QTRY_COMPARE(visibleWindows<CoursewarePreviewWidget>().size(), 2);
}

// The client's window goes while the cloud is still asked what the file is.
void TestPreviews::opensOverTheNextClient()
{
    QSignalSpy finished(m_manager, &ICoursewareMgr::signalCoursewarePreviewFinished);
    choose(0, Sheet);
    m_files.reset();
    // The end is reported although no preview ever appeared, so a client waiting for it isn't left
    // hanging.
    QTRY_COMPARE(finished.count(), 1);

    // The same file is chosen in a new client window. Had the lost request stayed behind, it would
    // count as a preview under way and nothing would open.
    init();
    QVERIFY(open(0, Sheet));
}

void TestPreviews::titleFillsTheScreen()
{
    const CoursewarePreviewWidget *window = open(0, Sheet);
    QVERIFY(QTest::qWaitForWindowActive(window->windowHandle()));
    // The first double click maximises the window, the second restores it.
    for (const bool fills : {true, false}) {
        QTest::mouseDClick(window->windowHandle(), Qt::LeftButton, {}, {60, 24}); // on its name
        QTRY_COMPARE(window->isMaximized(), fills);
    }
}

void TestPreviews::downloadsAndOpens()
{
    const QTemporaryDir folder;
    // Points the setting into the temporary folder, which is removed with its contents when the
    // test ends.
    KvoSettings::instance()->setSaveAsFilesPath(folder.filePath("any"));
    CoursewarePreviewWidget *window = open(0, "Questions about plates.edx");
    const auto button = [window](const char *name) { return window->findChild<QAbstractButton *>(name); };
    const auto *bar = window->findChild<QProgressBar *>("bar_progress");
    QVERIFY(!bar->isVisible() && !button("btn_dropdown")->isVisible());

    QVERIFY(QTest::qWaitForWindowActive(window));
    // Starts a download behind the window's back and returns the text of the balloon that explains
    // its failure. The balloon is deleted, or the next call would find the old one. If none
    // appears the text is empty and the comparison fails.
    const auto reasonOf = [&](const QString &url, const QString &path) {
        emit FileTransferState::instance()->signalAddDownloadFile(
            url, folder.filePath(path), "any", 0, {}, {});
        const BalloonTipInRoom *tip = nullptr;
        const bool isTold = waitUntil([&] { return (tip = window->findChild<BalloonTipInRoom *>()); });
        const QString text = isTold ? tip->text() : QString();
        delete tip;
        return text;
    };
    // First the source is missing, then the folder to save into; each has a message of its own.
    QCOMPARE(reasonOf(m_cloud.address() + "/none", "none"), qtTrId("ID_downloadfailed"));
    QCOMPARE(reasonOf(m_cloud.address(), "no/such/folder"), qtTrId("ID_Download_CannotSave"));

    button("btn_download")->click();
    QTRY_VERIFY(window->findChild<QFileDialog *>());
    // Presses the button again at each progress report until the file is there. A press during the
    // download must not bring up a second dialog, which is checked once the first has gone.
    connect(FileTransferState::instance(), &FileTransferState::signalUpdateTransferState, window, [=] {
        if (!button("btn_dropdown")->isVisible())
            button("btn_download")->click(); // nothing has come yet
    });
    QPointer<QFileDialog> dialog = window->findChild<QFileDialog *>();
    const QString path = folder.filePath("plates.edx");
    dialog->findChild<QLineEdit *>()->setText(path);
    // accept() is protected in QFileDialog, so it is invoked by name.
    QMetaObject::invokeMethod(dialog, "accept");
    QTRY_VERIFY(button("btn_dropdown")->isVisible());
    QVERIFY(!bar->isVisible());
    QVERIFY(QFileInfo(path).size() > 0);
    QTRY_VERIFY(!dialog);
    QVERIFY(!window->findChild<QFileDialog *>());

    // With the file on the disk, the same button now opens it instead of asking where to save.
    button("btn_download")->click();
    QCOMPARE(m_opened, QStringList{path});

    // Queued before the click below, because that click is expected to return only when the menu
    // is done with. The timer fires while the menu is open and presses its last entry, which opens
    // the folder.
    QTimer::singleShot(0, this, [] {
        QTRY_VERIFY(!visibleWindows<KvoMenu>().isEmpty());
        KvoMenu *menu = visibleWindows<KvoMenu>().first();
        QCOMPARE(WidgetAudit::faults(menu), QStringList());
        PreviewClient::takePicture("menu");
        menu->findChildren<QAbstractButton *>().last()->click();
    });
    button("btn_dropdown")->click();
    QCOMPARE(m_opened, (QStringList{path, folder.path()}));

    // The button looks for the file again each time: once it is deleted, the dialog returns.
    QVERIFY(QFile::remove(path));
    button("btn_download")->click();
    QTRY_VERIFY(window->findChild<QFileDialog *>()); // asks where to again
    window->findChild<QFileDialog *>()->reject();
}

void TestPreviews::startsNoProgram_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QByteArray>("content");
    QTest::addColumn<bool>("opens");

    // "#" and "%" have a meaning in URLs; the path must still come back unchanged from the URL
    // handed to the desktop.
    QTest::newRow("document") << "Plan #1 100%.pdf" << QByteArray("%PDF-1.4") << true;
    QTest::newRow("text") << "notes.txt" << QByteArray("Buy milk") << true;
    QTest::newRow("program") << "game.exe" << QByteArray("MZ") << false;
    QTest::newRow("capitals and a dot") << "game.EXE." << QByteArray("MZ") << false;
    // Here the name gives no hint, so the content has to be looked at.
    QTest::newRow("script without a suffix") << "start" << QByteArray("#!/bin/sh\n") << false;
    QTest::newRow("shortcut") << "holiday.jpg.desktop" << QByteArray("[Desktop Entry]") << false;
}

void TestPreviews::startsNoProgram()
{
    QFETCH(QString, name);
    QFETCH(QByteArray, content);
    QFETCH(bool, opens);

    const QTemporaryDir folder;
    QFile file(folder.filePath(name));
    QVERIFY(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
    file.close();
    // A file that might run isn't opened; its folder is shown instead. Either way exactly one path
    // must reach the desktop.
    openLocalFile(file.fileName());
    QCOMPARE(m_opened, QStringList{opens ? file.fileName() : folder.path()});
}

void TestPreviews::saysWhatCannotBeShown_data()
{
    QTest::addColumn<QByteArray>("record");
    QTest::addColumn<QString>("text");

    const char unknown[]
        = "This file can't be shown. If it is a picture, save it as a JPEG; if it holds a text, slides or a "
          "sheet, as a PDF.";
    QTest::newRow("no record") << QByteArray() << unknown;
    QTest::newRow("no outputs") << QByteArray(R"({"kvoFileType":"kvo-pdf","output":{}})") << unknown;
    QTest::newRow("nonsense") << QByteArray("<html>") << unknown;
    // The record is valid and its kind known, but its output can't be previewed, so the user is
    // told where the file does open.
    QTest::newRow("only in class") << QByteArray(R"({"kvoFileType":"kvo-edt","output":{"VALIDATION":{}}})")
                                   << "This file can only be opened in a class, by “Cloud disk”.";
}

void TestPreviews::saysWhatCannotBeShown()
{
    QFETCH(QByteArray, record);
    QFETCH(QString, text);

    for (int time = 1; time <= 2; ++time) { // each time anew
        m_manager->openHomeworkFile(1, Colleague, "a.pdf", "/f/", record, {}, true, m_files.get(), false, {});
        // The first notice is still there in the second round, so the count must rise from 1 to 2.
        // A notice that was merely reused would leave it at 1.
        QTRY_COMPARE(notices().count(text), time);
    }
    QVERIFY(!preview());
}

// Searches at any depth below the files window and counts hidden balloons too.
QStringList TestPreviews::notices() const
{
    QStringList texts;
    for (const auto *tip : m_files->findChildren<BalloonTipInRoom *>())
        texts.append(tip->text());
    return texts;
}

void TestPreviews::withdrawnFileCloses()
{
    const QPointer<CoursewarePreviewWidget> window = open(4, Sheet);
    // A copy, since the key is still needed below when the window no longer exists.
    const FileKey key = window->fileKey();
    const auto withdraw
        = [&] { m_manager->closeSharedFile(key.userFileId, key.ownerUid, "It was withdrawn."); };
    const auto box = [] { return visibleWindows<KvoMessageBox>().value(0); };

    // The client closes the window itself while the user still reads why.
    QTimer::singleShot(0, this, [&] {
        // Runs while closeSharedFile() waits for its message box. Deleting the window at this
        // point means that the manager must not touch it after the box has ended.
        QTRY_VERIFY(box());
        QVERIFY(window);
        delete window;
    });
    withdraw();
    QVERIFY(!window);

    // Under way: the answer of the cloud opens nothing.
    m_manager->openSharedFile(key.userFileId, key.ownerUid, Sheet, {}, {}, {}, m_files.get(), 0);
    // No events are handled between opening and withdrawing, so the cloud's answer is certainly
    // still to come.
    withdraw();
    // That nothing opens can't be awaited: a repeated check would succeed at once. The test
    // therefore lets time pass first.
    QTest::qWait(300);
    QVERIFY(!preview());
}

void TestPreviews::addedViewerShowsItsFiles()
{
    // Ties a kind of file and the name of an output to a function that fills the window. The
    // function gets the full address: "/f/" from the call and "Rivers.pages" from the record make
    // "/f/Rivers.pages".
    CoursewarePreviewMgr::addViewer(
        "kvo-pages", {"PAGES"}, [](CoursewarePreviewWidget *window, const QString &url) {
            window->enterForm(new QLabel(url), "pages", {500, 400}, {300, 200});
        });
    m_manager->openHomeworkFile(1, Colleague, "Rivers.pages", "/f/",
        R"({"kvoFileType":"kvo-pages","output":{"PAGES":{"path":"Rivers.pages"}}})", {}, true, m_files.get(),
        false, {});
    // Read without waiting: the record is passed along, so the window must already be there when
    // the call returns.
    const CoursewarePreviewWidget *window = preview();
    QVERIFY(window);
    const QList<QLabel *> labels = window->findChildren<QLabel *>();
    QVERIFY(std::any_of(labels.begin(), labels.end(),
        [](const QLabel *label) { return label->isVisible() && label->text() == "/f/Rivers.pages"; }));
}

void TestPreviews::eduFileShowsItsPage_data()
{
    QTest::addColumn<QString>("content");
    QTest::addColumn<QSize>("size");
    QTest::addColumn<bool>("hasPage");

    // The window takes the first of the two sizes, 700 x 500.
    QTest::newRow("page") << R"({"url":"http://127.0.0.1:1/","size":"700x500,400x300"})" << QSize(700, 500)
                          << true;
    // An address of a local file is refused: the window opens without a page, at 600 x 400.
    QTest::newRow("program") << R"({"url":"file:///etc/passwd"})" << QSize(600, 400) << false;
    // The numbers don't fit into an int. The invalid QSize stands for the room available on the
    // screen, as the test puts it in.
    QTest::newRow("as large as the moon")
        << R"({"url":"http://127.0.0.1:1/","size":"10000000000x10000000000"})" << QSize() << true;
    QTest::newRow("nothing") << "" << QSize(300, 200) << false;
}

void TestPreviews::eduFileShowsItsPage()
{
    QFETCH(QString, content);
    QFETCH(QSize, size);
    QFETCH(bool, hasPage);

    // The content is itself JSON, but it is stored as text within the record, so it is built here
    // and not written out by hand.
    const QJsonObject record{
        {"kvoFileType", "kvo-edu"}, {"output", QJsonObject{{"NAN", QJsonObject{{"content", content}}}}}};
    m_manager->openHomeworkFile(
        1, Colleague, "page.edu", "/f/", QJsonDocument(record).toJson(), {}, true, m_files.get(), false, {});
    CoursewarePreviewWidget *window = preview();
    QVERIFY(window);
    QCOMPARE(window->size(), size.isValid() ? size : window->screen()->availableSize());
    QCOMPARE(window->findChild<KvoWebView *>() != nullptr, hasPage);
}

void TestPreviews::readsWhatTheClientNames_data()
{
    QTest::addColumn<bool>("isHistory");
    QTest::addColumn<QString>("json");
    QTest::addColumn<QString>("path"); // of the request; empty: nothing is asked
    QTest::addColumn<QString>("file");
    QTest::addColumn<QString>("owner");

    const auto row = [](const char *name, bool isHistory, const char *json, const QString &path = {},
                         const char *file = "", const char *owner = "") {
        QTest::newRow(name) << isHistory << json << path << file << owner;
    };
    // The id is 2^53 + 1. Read as a double it would become 9007199254740992, so it must be taken
    // as a whole number. No owner is named, hence the user's 7.
    row("past lesson", true, R"({"referenceId":9007199254740993,"referenceType":1,"fileName":"a.pdf"})",
        CloudApi::FileDetail, "9007199254740993", "7");
    row("no lesson", true, "[");
    row("own document", false, R"({"userFileId":"12","fileSource":1})", CloudApi::FileDetail, "12", "7");
    // For a reference the request carries referenceId 13 and the sharer 5, not the record's own id
    // 1, and goes to another path.
    row("document of a chat", false,
        R"({"userFileId":1,"fileSource":6,"referenceType":6,"referenceId":13,"shareUid":5})",
        CloudApi::SharedFileDetail, "13", "5");
    row("no document", false, "");
}

void TestPreviews::readsWhatTheClientNames()
{
    QFETCH(bool, isHistory);
    QFETCH(QString, json);
    QFETCH(QString, path);
    QFETCH(QString, file);
    QFETCH(QString, owner);

    const int asked = m_cloud->requests().size();
    if (isHistory)
        m_manager->openHistoryFile(json, 0, m_files.get());
    else
        m_manager->shareEdoc(json, false, 0);
    // Broken or empty JSON must ask nothing. Silence can't be awaited, so the test waits a moment
    // and compares the count.
    if (path.isEmpty()) {
        QTest::qWait(50);
        QCOMPARE(m_cloud->requests().size(), asked);
        return;
    }
    QTRY_VERIFY(m_cloud->requests().size() > asked);
    // The count taken before the call is also the index of the first new request.
    const CloudRequest request = m_cloud->requests().at(asked);
    QCOMPARE(request.path, path);
    QCOMPARE(request.fields.value("userFileId"), file);
    QCOMPARE(request.fields.value("ownerUid"), owner);
}

void TestPreviews::onlineDocumentFollowsItsPermission_data()
{
    QTest::addColumn<CloudAnswer>("permission");
    QTest::addColumn<QString>("title");
    QTest::addColumn<QString>("buttons");

    // The name in the answer has no suffix; the window's title adds it, giving "Plan B.edoc".
    const auto granted = [](const char *permission) {
        return CloudAnswer::success(QJsonObject{{"fileName", "Plan B"}, {"permission", permission}});
    };
    QTest::newRow("to write") << granted("write") << "Plan B.edoc"
                              << "share print min max";
    QTest::newRow("to read") << granted("read") << "Plan B.edoc"
                             << "share min max";
    // When the permission is refused the document still opens, with the name from the call and the
    // buttons of a reader.
    QTest::newRow("refused") << CloudAnswer::failure(105) << "Plan.edoc"
                             << "share min max";
}

void TestPreviews::onlineDocumentFollowsItsPermission()
{
    QFETCH(CloudAnswer, permission);
    QFETCH(QString, title);
    QFETCH(QString, buttons);

    // The signed-in user is the author here, yet the buttons follow the permission in the cloud's
    // answer.
    const QString record = R"({"kvoFileType":"kvo-edoc","path":"/plan","authorUid":7})";
    m_cloud->setAnswers(
        CloudApi::SharedFileDetail, {CloudAnswer::success(QJsonObject{{"path", ""}, {"file", record}})});
    m_cloud->setAnswers(CloudApi::OnlineDocPermission, {permission});
    m_manager->openSharedFile(1, Colleague, "Plan.edoc", {}, {}, {}, m_files.get(), 0);
    QTRY_VERIFY(preview());
    QCOMPARE(preview()->windowTitle(), title);
    QCOMPARE(offers(preview()).join(' '), buttons);
}

void TestPreviews::examPicturesAreWrittenOn()
{
    QSignalSpy committed(m_manager, &ICoursewareMgr::signalCommitExamEditImgs);
    const QString exam = R"({"examId":3,"questionId":4,"index":0,"list":["/homework/page1.png"]})";
    m_manager->openExamImageEditor(exam, true, m_files.get());
    m_manager->openExamImageEditor(exam, true, m_files.get()); // there is one at a time
    const auto editors = visibleWindows<ExamImageEditorWidget>();
    QCOMPARE(editors.size(), 1);
    const QPointer<ExamImageEditorWidget> editor = editors.first();
    auto *save = editor->findChild<QAbstractButton *>("saveBtn");
    const auto *viewer = editor->findChild<ImageViewer *>();
    // The editor is at rest when none of its spinners is visible; hidden ones may remain among its
    // children.
    const auto isFree = [&] {
        const auto spinners = editor->findChildren<LoadingSpinnerWidget *>();
        return std::none_of(spinners.begin(), spinners.end(), std::mem_fn(&QWidget::isVisible));
    };
    QTRY_VERIFY(viewer->hasPicture() && isFree());
    QWidget *picture = viewer->viewport();
    PreviewClient::takePicture("exam");
    QWindow *window = editor->windowHandle();
    // The mouse events go to the window, so the middle of the picture is translated into the
    // editor's coordinates.
    const QPoint middle = picture->mapTo(editor, picture->rect().center());
    QTest::mousePress(window, Qt::LeftButton, {}, middle);
    // Moves in ten small steps, up to (45, 27) from the middle, since a press and a distant
    // release alone would hardly make a stroke.
    for (int i = 0; i < 10; ++i)
        QTest::mouseMove(window, middle + QPoint(5 * i, 3 * i));
    QTest::mouseRelease(window, Qt::LeftButton, {}, middle + QPoint(50, 30));
    QTRY_VERIFY(save->isEnabled());
    PreviewClient::takePicture("exam, written on");
    save->click();
    // Saving has ended when there is nothing left to save and no spinner turns; closing before
    // that would cut it short.
    QTRY_VERIFY(!save->isEnabled() && isFree());
    // The loop runs on after the click, so the editor must be deleted later and not within click()
    // itself.
    for (QAbstractButton *button : editor->findChildren<QAbstractButton *>()) {
        if (button->accessibleName() == "close")
            button->click();
    }
    QTRY_VERIFY(!editor);
    QCOMPARE(committed.count(), 1);
    const QJsonObject report = committed[0][0].toJsonObject();
    QCOMPARE(report["examId"].toInt(), 3);
    // A missing level yields an undefined value and finally an empty text, so an incomplete report
    // fails the check without a crash.
    QVERIFY(!report["questionList"][0]["imgList"][0]["imgUrl"].toString().isEmpty());
}

// Written out in place of QTEST_MAIN because the client's preparation has to run before the
// application object exists. The test object is created after the application and so is destroyed
// before it, together with the plugin it holds.
int main(int argc, char **argv)
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestPreviews test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_previews.moc"
