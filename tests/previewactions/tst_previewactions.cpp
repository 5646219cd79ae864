/*
 * Drives the window that previews a cloud file through its actions of saving a copy, sending to
 * chats, printing, converting and downloading, and checks both what it asks of the cloud and what
 * it then shows. A local TestCloud takes the requests and answers from the sample folder, unless a
 * test has set other answers for a path. Tests typically select a row in the files window, open
 * the preview, press a button by its object name and wait for the request, the notice or the new
 * title. initTestCase must have set up cloud, plugin and files window first, and these are shared
 * by the tests, so files made by one are still there for the next. cleanup closes the preview in
 * between.
 */
#include "common/statepoll.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "documentEditor/documenteditorform.h"
#include "pdf/documents.h"
#include "pdf/pdfform.h"
#include "ppt/pptform.h"
#include "ppt/pptwebview/pptwebview.h"
#include "quarnelplugin.h"
#include "support/pictures.h"
#include "support/testcloud.h"

#include <cloud/coursewarefolder.h>
#include <cloud/localsecrets.h>
#include <ExtensionHost/extension.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBasicWidgets/kvomessagebox.h>
#include <KvoCommon/kvodocumentsharewidget.h>
#include <KvoCommon/kvoprintwidget.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/filetransferstate.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvoconvertepptwidget.h>
#include <KvoWidgets/kvocustomnormaldialog.h>
#include <shell/client.h>
#include <shell/filelist.h>
#include <shell/fileswindow.h>
#include <shell/shellstyle.h>

#include <QApplication>
#include <QComboBox>
#include <QFileDialog>
#include <QJsonArray>
#include <QJsonObject>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpression>
#include <QSignalSpy>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>

namespace {

// As a double it would come back as 9007199254740992, so an id that had passed through a JSON
// number would name another user.
constexpr quint64 User = 9007199254740993; // one more than a floating-point number can tell apart
const QString Document = "Rivers.pdf";
const QString Sheet = "School fair.xlsx"; // shown by a page

// "path?name=value&…" without the user; "{}" for JSON.
QString textOf(const CloudRequest &request)
{
    // Fields come in the order of the request's own container. The expected strings in the data
    // tables list them by ascending name with capitals before small letters, so "orgFileIds"
    // stands before "organizationDiskId"; a new row must do the same.
    QStringList fields;
    for (auto field = request.fields.begin(); field != request.fields.end(); ++field) {
        if (field.key() != "UID")
            fields += field.key() + '=' + field.value();
    }
    // Compared as a whole: a content type with a charset appended would count as a form and give
    // "?".
    const bool isJson = request.headers.value("content-type") == "application/json";
    return request.path + (isJson ? "{}" : "?") + fields.join('&');
}

} // namespace

// Lets CloudAnswer be a column of test data, which is kept in QVariants. The macro must stand
// outside of any namespace, hence after the anonymous one.
Q_DECLARE_METATYPE(CloudAnswer)

// What a user does with a file outside a class beside reading it.
class TestPreviewActions : public QObject
{
    Q_OBJECT

private slots:
    // Qt Test calls initTestCase once before the others and cleanup after every test function and
    // data row, failed ones too. A slot ending in _data fills the table for the slot of the same
    // name, which then runs once for each row.
    void initTestCase();
    void cleanup();
    void savesFromEachPlace_data();
    void savesFromEachPlace();
    void newTasksAreForTheClassAndCopiesAreNot();
    void saysWhySaveFailed_data();
    void saysWhySaveFailed();
    void failureOutlivesItsWindow_data();
    void failureOutlivesItsWindow();
    void sharesFromEachPlace_data();
    void sharesFromEachPlace();
    void sharesOnlineDocument();
    void opensTeachersResource();
    void prints_data();
    void prints();
    void refusesToPrint_data();
    void refusesToPrint();
    void saysWhyPrintFailed_data();
    void saysWhyPrintFailed();
    void converts_data();
    void converts();
    void forgetsTheDownloadOfTheFormerFile_data();
    void forgetsTheDownloadOfTheFormerFile();
    void savesWhatWasShownWhenAsked();
    void conversionFails_data();
    void conversionFails();
    void offersWhatTheConvertedFileAllows();
    void windowGoesMeanwhile_data();
    void windowGoesMeanwhile();
    void stopsPrintingInTime();
    void asksOnceAtATime();

private:
    void select(int place, const QString &file);
    CoursewarePreviewWidget *open(int place, const QString &file);
    bool findWindow();
    // Finds the button by object name and doesn't check that it exists. click() runs the connected
    // slots before it returns, so a dialog with an event loop of its own keeps the caller here
    // until it is closed.
    void press(const char *button) { m_window->findChild<QPushButton *>(button)->click(); }
    void saveTo(const QString &folder);
    void sendToChat();
    QStringList notices() const;
    QString offers() const; // the buttons

    // Members are destroyed from the last to the first, so the files window goes before the
    // plugin, the sample folder and the cloud it works with.
    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QuarnelPlugin m_plugin;
    std::unique_ptr<FilesWindow> m_files;
    // Turns null by itself when the window is deleted; the tests wait for that to know that a
    // closed window is really gone.
    QPointer<CoursewarePreviewWidget> m_window;
};

// A failing check here leaves the function, and Qt Test then runs none of the tests. They can
// therefore use m_files without asking whether it exists.
void TestPreviewActions::initTestCase()
{
    installHostTexts();
    LocalSecrets::giveToClient();
    ShellStyle::apply(*qApp);
    // The tests type into the QLineEdit inside QFileDialog, which a dialog of the platform
    // wouldn't have.
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    m_cloud->setHandler(m_folder);
    // The number "0123" comes back as "telephone" in the request that saves a resource.
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", "0123"});
    QVERIFY(m_plugin.load());
    m_files = std::make_unique<FilesWindow>(1);
    // Lists the sample folder anew, so that files added by a save or a conversion show up. The
    // signal calls it later; the first listing needs the call by hand below. With m_files as
    // context the connection ends together with that window.
    const auto refresh
        = [this] { m_files->setFiles(m_folder.lists(User, true, m_cloud.address())["files"].toArray()); };
    connect(ImSignalObject::instance(), &ImSignalObject::signalRefreshCloudDisk, m_files.get(), refresh);
    refresh();
    Extension::instance()->getObject<ICoursewareMgr>()->setParentWidget(m_files.get());
    m_files->show();
}

// Waits until the window is deleted and not merely hidden, because findWindow() reports success as
// long as m_window is set: a leftover would be taken for the window of the next test. Without a
// window both steps pass at once.
void TestPreviewActions::cleanup()
{
    if (m_window)
        m_window->close();
    QTRY_VERIFY(!m_window);
}

// Makes the file the current item of the given place, a row in the list of places. If the file
// isn't at the top level, the first item is opened as a folder and searched instead. The name is
// matched by its beginning and the first match wins; with no match the list is left without a
// current item.
void TestPreviewActions::select(int place, const QString &file)
{
    auto *places = m_files->findChild<QListWidget *>("places");
    auto *list = m_files->findChild<FileList *>();
    places->setCurrentRow(place);
    // Emitted by hand because setCurrentRow() doesn't emit itemClicked, and changes nothing at all
    // if the row is current already.
    emit places->itemClicked(places->item(place)); // leaves the folder
    if (list->findItems(file, Qt::MatchStartsWith).isEmpty())
        emit list->itemActivated(list->item(0));
    list->setCurrentItem(list->findItems(file, Qt::MatchStartsWith).value(0));
}

// Activates the file as a double click would and returns its preview once that is visible, or null
// if none has come in time.
CoursewarePreviewWidget *TestPreviewActions::open(int place, const QString &file)
{
    select(place, file);
    auto *list = m_files->findChild<FileList *>();
    emit list->itemActivated(list->currentItem());

    // QTRY_VERIFY contains a return without a value, which a function returning a pointer can't
    // hold; the lambda gives it a void function to leave. A failure therefore goes on to the
    // return below, and callers check the result.
    [this] { QTRY_VERIFY(findWindow()); }();
    return m_window;
}

// Takes the last visible preview among the top-level windows. If there is none, m_window stays as
// it was, so the result says something new only when m_window was null before.
bool TestPreviewActions::findWindow()
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        if (auto *preview = qobject_cast<CoursewarePreviewWidget *>(window); preview && preview->isVisible())
            m_window = preview;
    }
    return m_window;
}

// Answers the picker, which holds up press().
void TestPreviewActions::saveTo(const QString &folder)
{
    // Queued before the button is pressed, so that it runs inside the event loop of the picker.
    // Were it placed after press(), it would wait for a dialog that nobody closes.
    QTimer::singleShot(0, this, [=] {
        auto *dialog = m_window->findChild<KvoCustomNormalDialog *>();
        QVERIFY(dialog);
        auto *tree = dialog->findChild<QTreeWidget *>();
        QTRY_VERIFY(tree->isVisible());
        // Passes at once if nothing is being converted. In savesWhatWasShownWhenAsked() it delays
        // the choice until the window has gone over to the new file.
        QTRY_VERIFY(!m_window->findChild<KvoConvertEpptWidget *>()); // a conversion goes on meanwhile
        // Searches nested folders too; an unknown name gives null and leaves no current item.
        tree->setCurrentItem(tree->findItems(folder, Qt::MatchExactly | Qt::MatchRecursive).value(0));
        if (folder == "To work with")
            Pictures::saveScreen("action folder");
        // Escape closes the picker if the folder is missing, so press() returns and the test fails
        // at a later check instead of hanging.
        QTest::keyClick(dialog, tree->currentItem() ? Qt::Key_Return : Qt::Key_Escape);
    });
    press("btnSaveToCloud");
}

// Unlike the picker for folders, this dialog lets press() return, so it can be operated right
// after. The second chat is chosen, which sharesFromEachPlace() expects as id 1001 of type 1.
void TestPreviewActions::sendToChat()
{
    press("btn_share");
    auto *dialog = m_window->findChild<KvoCustomNormalDialog *>();
    QVERIFY(dialog);
    auto *chats = dialog->findChild<QTreeWidget *>();
    QTRY_VERIFY(chats->isVisible());
    chats->topLevelItem(1)->setSelected(true);
    QTest::keyClick(dialog, Qt::Key_Return);
}

// Gathers the tips that belong to the preview, shown or not. It needs a living m_window, so
// failureOutlivesItsWindow() looks through the top-level windows instead.
QStringList TestPreviewActions::notices() const
{
    QStringList texts;
    for (const auto *tip : m_window->findChildren<BalloonTipInRoom *>())
        texts.append(tip->text());
    return texts;
}

// Gives the visible buttons in the fixed order of the list, without their prefix: "btnSaveToCloud"
// and "btn_share" become "SaveToCloud share". The longer prefix is removed first, otherwise
// "_share" would remain. A hidden window yields an empty string, since its children don't count as
// visible.
QString TestPreviewActions::offers() const
{
    QStringList buttons;
    for (const char *name : {"btnSaveToCloud", "btn_share", "btn_download", "btn_print", "btn_convert"}) {
        if (m_window->findChild<QWidget *>(name)->isVisible())
            buttons.append(QString(name).remove("btn_").remove("btn"));
    }
    return buttons.join(' ');
}

// Each place has its own request for the same act. FILE stands for the id of the opened file,
// which the test fills in; 13 and 21 are the ids of the folders "Homework" and "To work with" as
// they appear in the requests.
void TestPreviewActions::savesFromEachPlace_data()
{
    QTest::addColumn<int>("place");
    QTest::addColumn<QString>("folder");
    QTest::addColumn<QString>("request");

    const QString own = "Homework";
    const QString school = "To work with";
    QTest::newRow("class") << 1 << own
                           << "clouddisk/api/course/saveToMine?courseId=1&fileIds=FILE&folderId=13";
    QTest::newRow("school") << 2 << own
                            << "cloudspace/api/organization/copy?destFolderId=13&destType=1&operation=2"
                               "&orgFileIds=FILE&organizationDiskId=1&sid=1";
    QTest::newRow("resource") << 3 << own
                              << "clouddisk/api/saveAuthFile?fileIdStr=FILE&folderId=13&isNew=true&sid=1"
                                 "&telephone=0123";
    QTest::newRow("chat") << 4 << own << "cloudspace/api/share/save?folderId=13&ownerUid=999&userFileId=FILE";
    QTest::newRow("chat to school") << 4 << school
                                    << "cloudspace/api/organization/saveSharedFile{}folderId=21&messageType=0"
                                       "&shareId=FILE&shareUid=999&sid=1";
    QTest::newRow("homework") << 5 << own
                              << "api/homework.cloud.api.php?action=saveCloudFile&fileId=FILE&folderId=13";
    QTest::newRow("homework to school") << 5 << school
                                        << "cloudspace/api/organization/saveBaseFile{}fileName=Rivers.pdf"
                                           "&folderId=21&originId=FILE&sid=1";
    QTest::newRow("notice") << 6 << own << "cloudspace/api/appendix/saveFile?folderId=13&originId=FILE";
    QTest::newRow("notice to school") << 6 << school
                                      << "cloudspace/api/organization/saveBaseFile{}fileName=Rivers.pdf"
                                         "&folderId=21&originId=FILE&sid=1";
}

// Saves a copy through the window, then checks the request, the notice and the copy itself: it
// must lie in the chosen folder, be absent from the place it came from and open from the user's
// own disk.
void TestPreviewActions::savesFromEachPlace()
{
    QFETCH(int, place);
    QFETCH(QString, folder);
    QFETCH(QString, request);

    // Names the user's files that lie in a folder, such as "Rivers.pdf in Homework"; those outside
    // of folders are left out. It reads m_folder directly and so doesn't depend on the files
    // window having been refreshed.
    const auto copies = [this] {
        QStringList names;
        for (const QJsonValue &file : m_folder.listing(User)) {
            if (!file["folderName"].toString().isEmpty())
                names += file["fileName"].toString() + " in " + file["folderName"].toString();
        }
        return names;
    };
    QVERIFY(open(place, Document));
    const QStringList before = copies();
    const FileKey key = m_window->fileKey();
    // Marks where the requests of this save begin; mid(asked) below then skips those made by
    // opening the file and by earlier tests.
    const int asked = m_cloud->requests().size();
    saveTo(folder);
    QTRY_COMPARE(copies().size(), before.size() + 1);
    // A file without a userFileId is known by its sourceId. The replacement minds case, so the
    // "File" in paths such as "saveAuthFile" stays.
    request.replace("FILE", QString::number(key.userFileId ? key.userFileId : key.sourceId));
    QStringList sent;
    for (const CloudRequest &other : m_cloud->requests().mid(asked))
        sent += textOf(other);
    // Only asks that the request is among those sent, since choosing a folder causes others; the
    // message lists them all on failure.
    QVERIFY2(sent.contains(request), qPrintable(request + "\n" + sent.join('\n')));
    QTRY_VERIFY(notices().contains(qtTrId("ID_coursewarepreviewwidget_SaveToClouddiskSucess")));

    // The copy lies there and opens.
    QStringList now = copies();
    // Takes away one entry for each earlier copy, so exactly the new one remains even if an equal
    // text was there before.
    for (const QString &name : before)
        now.removeOne(name);
    QVERIFY(now.first().endsWith(" in " + folder));
    m_window->close();
    QTRY_VERIFY(!m_window);
    // Cuts the name out of the text made by copies(): "Rivers.pdf in Homework" gives "Rivers.pdf".
    const QString copy = now.first().section(" in ", 0, 0);
    const auto *list = m_files->findChild<FileList *>();
    auto *places = m_files->findChild<QListWidget *>("places");
    places->setCurrentRow(0);
    QTRY_VERIFY(!list->findItems(copy, Qt::MatchStartsWith).isEmpty());
    places->setCurrentRow(place);
    QVERIFY(list->findItems(copy, Qt::MatchStartsWith).isEmpty()); // he has given it to nobody
    QVERIFY(open(0, copy));
    QCOMPARE(m_window->windowTitle(), copy);
}

// A copy may be its solution.
void TestPreviewActions::newTasksAreForTheClassAndCopiesAreNot()
{
    // Saves the class's file into the user's folder 13 by handing the request straight to the
    // sample folder, without any window. The answer is of no interest, only the new file
    // "Rain(1).edb"; the signal then makes the files window list it.
    CloudRequest give;
    give.path = CloudApi::SaveClassFile;
    give.fields = {{"UID", QString::number(User)}, {"folderId", "13"},
        {"fileIds", QString::number(CoursewareFolder::idOf("Rain.edb"))}};
    m_folder.answer(give);
    emit ImSignalObject::instance()->signalRefreshCloudDisk();
    select(5, "Rain(1).edb");
    auto *list = m_files->findChild<FileList *>();
    // select() leaves no current item when it finds nothing, and the lambda further down would
    // activate a null item.
    QVERIFY(list->currentItem());

    // Runs an action that opens an editor and returns the folder the editor asks the cloud about.
    // Waiting for one request more than before keeps the answer to an earlier action from being
    // read.
    const auto proposed = [this](const std::function<void()> &open) { // the folder for "Save" and "Save as"
        const auto asked = [this] { return m_cloud->requests(CloudApi::Breadcrumb); };
        const int before = asked().size();
        open();
        [&] { QTRY_COMPARE(asked().size(), before + 1); }();
        // These editors are closed here because cleanup() knows only m_window. They are recognised
        // by class name, which needs no header of theirs.
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (window->inherits("EdbEditorPreview"))
                window->close();
        }
        return asked().last().fields.value("folderId");
    };
    // The copy itself lies in folder 13, yet the editor must propose 0.
    QCOMPARE(proposed([&] { emit list->itemActivated(list->currentItem()); }), QString("0"));
    // Finds the button by its text in the current language, so the same text has to be used by the
    // window.
    const auto pressNewBoard = [](const FilesWindow &files) {
        for (QPushButton *button : files.findChildren<QPushButton *>()) {
            if (button->text() == qtTrId("ID_Desktop_NewBoard"))
                button->click();
        }
    };
    // Relies on select() above having left m_files at place 5: a new board made there belongs into
    // folder 13.
    QCOMPARE(proposed([&] { pressNewBoard(*m_files); }), QString("13"));

    // A window made with false as second argument proposes 0 at the same place, where m_files
    // proposes 13.
    FilesWindow student(1, false);
    student.findChild<QListWidget *>("places")->setCurrentRow(5);
    QCOMPARE(proposed([&] { pressNewBoard(student); }), QString("0"));
}

// The same number can mean different things: 20777 is a full disk when a chat's file is saved, but
// an unknown error when the school's copy request returns it.
void TestPreviewActions::saysWhySaveFailed_data()
{
    QTest::addColumn<int>("place");
    QTest::addColumn<QString>("path");
    QTest::addColumn<int>("errorNo"); // 0: no answer that makes sense
    QTest::addColumn<QByteArray>("text"); // its id

    QTest::newRow("refused") << 4 << "cloudspace/api/share/save" << 105
                             << QByteArray("ID_WebProxyError_NotAllowed");
    QTest::newRow("disk is full") << 4 << "cloudspace/api/share/save" << 20777
                                  << QByteArray("ID_Desktop_DiskIsFull");
    QTest::newRow("no answer") << 6 << "cloudspace/api/appendix/saveFile" << 0
                               << QByteArray("ID_WebProxyError_NotFound");
    QTest::newRow("school refuses") << 2 << "cloudspace/api/organization/copy" << 20777
                                    << QByteArray("ID_WebProxyError_UnknownError");
}

void TestPreviewActions::saysWhySaveFailed()
{
    QFETCH(int, place);
    QFETCH(QString, path);
    QFETCH(int, errorNo);
    QFETCH(QByteArray, text);

    // 0 becomes an answer of "not found", which has no number to explain it.
    const CloudAnswer answer = errorNo == 0 ? CloudAnswer::notFound() : CloudAnswer::failure(errorNo);
    m_cloud->setAnswers(path, {answer});
    open(place, Document);
    saveTo("Homework");
    // Compares the whole list, so a notice of success beside the failure, or the failure shown
    // twice, would fail the test.
    QTRY_COMPARE(notices(), QStringList(qtTrId(text)));
}

// Covers both acts that end with a notice: saving a copy and sending to chats.
void TestPreviewActions::failureOutlivesItsWindow_data()
{
    QTest::addColumn<QString>("path");
    QTest::newRow("saved") << "cloudspace/api/share/save";
    QTest::newRow("sent") << CloudApi::ShareToChats;
}

// Who has closed it takes it for done.
void TestPreviewActions::failureOutlivesItsWindow()
{
    QFETCH(QString, path);
    // The answer comes a second after the request, which leaves time to close the window in
    // between.
    CloudAnswer late = CloudAnswer::failure(105);
    late.delayMs = 1000;
    m_cloud->setAnswers(path, {late, CloudAnswer::success(QJsonObject())});
    const int before = m_cloud->requests(path).size();
    QVERIFY(open(4, Document));
    if (path == CloudApi::ShareToChats)
        sendToChat();
    else
        saveTo("Homework");
    // The window may close only after the request has reached the cloud; before that there would
    // be nothing to fail.
    QTRY_COMPARE(m_cloud->requests(path).size(), before + 1);
    m_window->close();
    QTRY_VERIFY(!m_window);
    // The preview is gone together with its children, so the notice must now be a window of its
    // own. 105 is the refusal, with the same text as in saysWhySaveFailed_data().
    QTRY_VERIFY([] {
        const QWidgetList windows = QApplication::topLevelWidgets();
        return std::any_of(windows.begin(), windows.end(), [](QWidget *window) {
            const auto *notice = qobject_cast<BalloonTipInRoom *>(window);
            return notice && notice->text() == qtTrId("ID_WebProxyError_NotAllowed");
        });
    }());
}

// "call" is the operation, a space and the remaining fields. Chats and user name are left out
// because the test checks them apart.
void TestPreviewActions::sharesFromEachPlace_data()
{
    QTest::addColumn<int>("place");
    QTest::addColumn<QString>("call");

    const char *plain
        = "shareCloudFile courseId=0&fileId=FILE&isClassFile=0&isEdoc=0&publicType=0&shareFlag=0";
    QTest::newRow("own disk") << 0 << plain;
    // Turns the plain call into that of a class: "courseId=0" becomes "courseId=1", and "File=0"
    // matches only the end of "isClassFile=0".
    QTest::newRow("class") << 1
                           << QString(plain).replace("courseId=0", "courseId=1").replace("File=0", "File=1");
    QTest::newRow("school") << 2 << "shareOrganisationFile fileId=FILE&isEdoc=0&organizationDiskId=1&sid=1";
    QTest::newRow("chat")
        << 4 << "shareSharedCloudFile fileId=FILE&isEdoc=0&messageType=6&publicType=0&text1=&text2=";
    QTest::newRow("homework") << 5 << "shareHomeworkCloudFile fileId=FILE&isEdoc=0&text1=";
    QTest::newRow("notice") << 6
                            << "shareClusterNoticAttachFile fileId=FILE&fileName=Rivers.pdf&isEdoc=0"
                               "&publicType=0&shareFlag=0";
}

// All places send through the same path and differ in the "operation" field, so the test compares
// that field and what goes with it.
void TestPreviewActions::sharesFromEachPlace()
{
    QFETCH(int, place);
    QFETCH(QString, call);

    QVERIFY(open(place, Document));
    const FileKey key = m_window->fileKey();
    const int before = m_cloud->requests(CloudApi::ShareToChats).size();
    sendToChat();
    QTRY_COMPARE(m_cloud->requests(CloudApi::ShareToChats).size(), before + 1);
    // A copy of the request, because take() removes the fields checked one by one until only those
    // named in the row are left.
    CloudRequest request = m_cloud->requests(CloudApi::ShareToChats).last();
    const QString chosen = R"([{"id":"1001","type":1}])";
    QCOMPARE(request.fields.take("chats"), chosen);
    QVERIFY(!request.fields.take("userName").isEmpty()); // which the receiver reads
    // With the operation put in place of the path, textOf() gives "shareCloudFile?courseId=0&…",
    // and the "?" is then turned into the space of the table.
    request.path = request.fields.take("operation");
    QCOMPARE(textOf(request).replace('?', ' '),
        call.replace("FILE", QString::number(key.userFileId ? key.userFileId : key.sourceId)));
    QTRY_VERIFY(notices().contains(qtTrId("ID_ChatSelect_Sent")));
}

// Without opening it.
void TestPreviewActions::sharesOnlineDocument()
{
    // Selecting is enough: the button belongs to the files window and works on the current item.
    select(0, "Field trip.edoc");
    auto *share = m_files->findChild<QPushButton *>("share");
    QVERIFY(share->isVisible());
    share->click();
    // Looks for the active window anew at each call, so it gives null as soon as the panel has
    // closed, which the last check waits for.
    const auto panel = [] { return qobject_cast<KvoDocumentShareWidget *>(QApplication::activeWindow()); };
    QTRY_VERIFY(panel());
    Pictures::saveScreen("action document");
    const auto *link = panel()->findChild<QLineEdit *>();
    // The space in the name has to be encoded, or the link would break there.
    QVERIFY(link->text().endsWith("/client/document/?key=Field%20trip.edoc"));
    QVERIFY(!link->isVisible()); // it leads to this computer
    // The access in force is awaited, because the panel may show itself before it knows it. Only
    // then is another one chosen, so that a late answer can't overwrite the choice.
    QTRY_COMPARE(panel()->getPublicType(), int(KvoDocumentShareWidget::Editors)); // what holds

    const int before = m_cloud->requests(CloudApi::ShareToChats).size();
    auto *access = panel()->findChild<QComboBox *>();
    access->setCurrentIndex(access->findData(KvoDocumentShareWidget::Readers));
    auto *chats = panel()->findChild<QTreeWidget *>();
    QTRY_VERIFY(chats->isVisible());
    chats->topLevelItem(0)->setSelected(true);
    QTest::keyClick(panel(), Qt::Key_Return);
    QTRY_COMPARE(m_cloud->requests(CloudApi::ShareToChats).size(), before + 1);
    // An online document differs from the files in sharesFromEachPlace_data() by isEdoc 1, and
    // Readers arrives as publicType 1.
    const auto sent = m_cloud->requests(CloudApi::ShareToChats).last().fields;
    QCOMPARE(sent.value("isEdoc"), QString("1"));
    QCOMPARE(sent.value("publicType"), QString("1"));
    QVERIFY(chats->selectedItems().isEmpty()); // it isn't sent twice
    QTRY_VERIFY(panel()->findChild<BalloonTipInRoom *>()); // above it: it may cover the window
    QTest::keyClick(panel(), Qt::Key_Escape);
    QTRY_VERIFY(!panel());
}

// Row 9 of the places must lead to files with a source kind of their own, and the title must still
// be the file's name.
void TestPreviewActions::opensTeachersResource()
{
    QVERIFY(open(9, Document));
    QCOMPARE(m_window->fileKey().sourceKind, int(FileKey::MavoDesk));
    QCOMPARE(m_window->windowTitle(), Document);
}

// "requests" is how often the cloud is asked to prepare pages: a PDF is printed from what is
// loaded already, the others need one request.
void TestPreviewActions::prints_data()
{
    QTest::addColumn<QString>("file");
    QTest::addColumn<int>("requests");

    QTest::newRow("document as it is") << Document << 0;
    QTest::newRow("sheet as what the cloud makes of it") << Sheet << 1;
    QTest::newRow("online document as its text") << "Field trip.edoc" << 1;
}

// Prints into a file through panel and file dialog, then checks the notice, the size of the file
// and how often the cloud was asked.
void TestPreviewActions::prints()
{
    QFETCH(QString, file);
    QFETCH(int, requests);

    const QTemporaryDir folder;
    const QString path = folder.filePath("printed.pdf");
    CloudAnswer converted;
    converted.body = TestDocument{{QSize(595, 842)}}.toPdf(); // six pages take a busy computer a minute
    m_cloud->setAnswers("courseware/The water cycle.pdf", {converted});
    QVERIFY(open(0, file));
    // A document that is still loading is refused, as refusesToPrint() shows, so the form has to
    // be ready before the button is pressed. Files shown by other means have no such form.
    if (const auto *document = m_window->findChild<PdfForm *>())
        QTRY_VERIFY(document->isLoaded());
    const auto *text = m_window->findChild<DocumentEditorForm *>();
    if (text)
        QTRY_VERIFY(text->isHtmlReady());
    const auto asked = [this](const char *path) { return m_cloud->requests(path).size(); };
    // Counted after loading and before printing, so that requests made by opening the file don't
    // matter.
    const int before = asked("cloudspace/api/print/file"), samples = asked("courseware/The water cycle.pdf");
    press("btn_print");
    // The panel deletes itself when it is done; the pointer turning null is the sign that printing
    // has ended.
    const QPointer<KvoPrintWidget> panel = m_window->findChild<KvoPrintWidget *>();
    QVERIFY(panel);
    Pictures::saveScreen("action preparing to print");
    // The last button starts printing and appears only once there are pages to print, which may
    // need an answer from the cloud.
    auto *print = panel->findChildren<QPushButton *>().last();
    QTRY_VERIFY(print->isVisible());
    print->click();
    auto *files = m_window->findChild<QFileDialog *>();
    Pictures::saveScreen("action printing into a file");
    files->findChild<QLineEdit *>()->setText(path);
    // accept() is protected in QFileDialog, but being a slot it can be called by name.
    QMetaObject::invokeMethod(files, "accept");
    QTRY_VERIFY(!panel);
    QCOMPARE(notices(), QStringList(qtTrId("ID_PrintPanel_Written").arg("printed.pdf")));
    // A bare existence check would pass for a file without content.
    QVERIFY(QFileInfo(path).size() > 10000);
    QCOMPARE(asked("cloudspace/api/print/file"), before + requests);
    // The online document must be printed from its own text, so the prepared sample may not have
    // been fetched.
    if (text)
        QCOMPARE(asked("courseware/The water cycle.pdf"), samples);
}

// 100 pages are the most that may be printed, hence a row on either side of the limit. The third
// has a single page that arrives only after five seconds, while the button is pressed at once.
void TestPreviewActions::refusesToPrint_data()
{
    QTest::addColumn<int>("pages");
    QTest::addColumn<int>("delay");
    QTest::addColumn<QByteArray>("text"); // its id; empty: it prints

    QTest::newRow("100 pages") << 100 << 0 << QByteArray();
    QTest::newRow("101 pages") << 101 << 0 << QByteArray("ID_Print_File_Overrun");
    QTest::newRow("still loading") << 1 << 5000 << QByteArray("ID_File_Loading");
}

void TestPreviewActions::refusesToPrint()
{
    QFETCH(int, pages);
    QFETCH(int, delay);
    QFETCH(QByteArray, text);

    CloudAnswer document;
    document.body = TestDocument{QVector<QSize>(pages, QSize(200, 100))}.toPdf();
    document.delayMs = delay;
    m_cloud->setAnswers("courseware/long.pdf", {document});
    // Opens the document without a row in the files window. The folder and the path in the JSON
    // together make "courseware/long.pdf", for which the answer was set above.
    Extension::instance()->getObject<ICoursewareMgr>()->openHomeworkFile(1, 2, "long.pdf", "/courseware/",
        R"({"kvoFileType":"kvo-pdf","output":{"NOOP":{"path":"long.pdf"}}})", {}, true, m_files.get(), false,
        {});
    [this] { QTRY_VERIFY(findWindow()); }();
    // Without delay the document must be complete, or the refusal would be the one for loading. In
    // the delayed row waiting here would defeat the purpose.
    if (delay == 0)
        QTRY_VERIFY(m_window->findChild<PdfForm *>()->isLoaded());

    press("btn_print");
    // Either the panel or the message appears, not both and not neither.
    QCOMPARE(m_window->findChild<KvoPrintWidget *>() != nullptr, text.isEmpty());
    const auto *box = m_window->findChild<KvoMessageBox *>();
    QCOMPARE(box != nullptr, !text.isEmpty());
    if (box)
        QCOMPARE(box->findChildren<QLabel *>().last()->text(), qtTrId(text));
}

// Status 1 means that the pages are being prepared and sends the client on to the second request,
// 2 that they are ready, 3 that they can't be made. Where the first answer already fails, the
// second is left at its default. In the last row the pages are ready, but the answer names no
// file.
void TestPreviewActions::saysWhyPrintFailed_data()
{
    QTest::addColumn<CloudAnswer>("first");
    QTest::addColumn<CloudAnswer>("second");

    const auto status = [](int status) { return CloudAnswer::success(QJsonObject{{"printStatus", status}}); };
    QTest::newRow("refused") << CloudAnswer::failure(100) << CloudAnswer();
    QTest::newRow("can't be made") << status(3) << CloudAnswer();
    QTest::newRow("refused later") << status(1) << CloudAnswer::notFound();
    QTest::newRow("ready, but where?") << status(1) << status(2);
}

void TestPreviewActions::saysWhyPrintFailed()
{
    QFETCH(CloudAnswer, first);
    QFETCH(CloudAnswer, second);
    m_cloud->setAnswers("cloudspace/api/print/file", {first});
    m_cloud->setAnswers("cloudspace/api/print/getFile", {second});
    QVERIFY(open(0, Sheet));
    press("btn_print");
    const QPointer<KvoPrintWidget> panel = m_window->findChild<KvoPrintWidget *>();
    QVERIFY(panel);
    // The panel stays open with the reason in its first label instead of closing, so it has to be
    // closed by hand afterwards.
    QTRY_COMPARE(panel->findChild<QLabel *>()->text(), qtTrId("ID_PrintPanel_Failed"));
    QTest::keyClick(panel->window(), Qt::Key_Escape);
    QTRY_VERIFY(!panel);
}

// "buttons" is what offers() gives after the conversion. The names depend on the rows before: the
// first Worksheet takes "Worksheet.edoc", so the school's becomes "Worksheet(1).edoc". New rows or
// another order change these numbers.
void TestPreviewActions::converts_data()
{
    QTest::addColumn<int>("place");
    QTest::addColumn<QString>("file");
    QTest::addColumn<QString>("converted");
    QTest::addColumn<QString>("request");
    QTest::addColumn<QString>("buttons");

    QTest::newRow("deck") << 0 << "Volcanoes.pptx"
                          << "Volcanoes(1).eppt"
                          << "cloudspace/api/eppt/convert?saveOrigin=1&timeStamp=TIME&userFileId=FILE"
                          << "share print";
    QTest::newRow("document") << 0 << "Worksheet.docx"
                              << "Worksheet.edoc"
                              << "cloudspace/api/edoc/convert?saveOrigin=1&userFileId=FILE"
                              << "share print";
    QTest::newRow("deck of the school") << 2 << "Volcanoes.pptx"
                                        << "Volcanoes(2).eppt"
                                        << "cloudspace/api/organization/eppt/convert?orgFileId=FILE&sid=1"
                                        << "SaveToCloud share download print convert";
    QTest::newRow("document of the school") << 2 << "Worksheet.docx"
                                            << "Worksheet(1).edoc"
                                            << "cloudspace/api/organization/edoc/convert?orgFileId=FILE&sid=1"
                                            << "SaveToCloud share download print";
}

// Converts the shown file and follows the window over to the new one: title, key, buttons, sharing
// and printing must all belong to the converted file.
void TestPreviewActions::converts()
{
    QFETCH(int, place);
    QFETCH(QString, file);
    QFETCH(QString, converted);
    QFETCH(QString, request);
    QFETCH(QString, buttons);

    QVERIFY(open(place, file));
    // Kept from before the conversion, because fileKey() later tells the new file. The request
    // must carry this one.
    const FileKey key = m_window->fileKey();
    const int asked = m_cloud->requests().size();
    auto *convert = m_window->findChild<QPushButton *>("btn_convert");
    convert->click();
    auto *progress = m_window->findChild<KvoConvertEpptWidget *>();
    QVERIFY(progress->isVisible());
    QTest::qWait(300);
    Pictures::saveScreen(QString("action converting ") + QTest::currentDataTag());
    // A second conversion would show up as another entry in the list of requests compared below.
    convert->click(); // changes nothing
    QTRY_COMPARE(m_window->windowTitle(), converted);
    Pictures::saveScreen(QString("action converted ") + QTest::currentDataTag());

    QStringList sent;
    for (const CloudRequest &other : m_cloud->requests().mid(asked)) {
        // Leaves out the questions about progress, whose number depends on time. The time stamp
        // differs in each run and is replaced by a fixed word.
        if (other.path.endsWith("/convert"))
            sent += textOf(other).replace(QRegularExpression("timeStamp=\\d+"), "timeStamp=TIME");
    }
    QCOMPARE(sent, QStringList{request.replace("FILE", QString::number(key.userFileId))});
    QTRY_VERIFY(!m_window->findChild<KvoConvertEpptWidget *>());
    QCOMPARE(offers(), buttons);

    // One row is enough for sharing and printing the converted document, though both rows with
    // this file take it.
    if (file == "Worksheet.docx") {
        // Pressed twice to see that a single panel remains. The comparison is repeated for a
        // while, since a replaced panel may be deleted a little later.
        press("btn_share");
        press("btn_share");
        QTRY_COMPARE(m_window->findChildren<KvoDocumentShareWidget *>().size(), 1);
        auto *panel = m_window->findChild<KvoDocumentShareWidget *>();
        QVERIFY(panel && panel->isVisible());
        QTRY_VERIFY(panel->findChild<QTreeWidget *>()->isVisible());
        Pictures::saveScreen("action share a document");
        QVERIFY(panel->findChild<QComboBox *>()->isEnabled()); // the user is its author
        panel->close();

        QTRY_VERIFY(m_window->findChild<PdfForm *>()->isLoaded());
        const auto asked = [this] { return m_cloud->requests("cloudspace/api/print/file"); };
        const int before = asked().size();
        press("btn_print");
        QTRY_COMPARE(asked().size(), before + 1);
        // Printing must name the converted file, not the one the window was opened with.
        QCOMPARE(asked().last().fields.value("originId"), QString::number(m_window->fileKey().userFileId));
    }

    // Only the school's deck still has the button after conversion. It now begins editing instead
    // of converting again.
    if (buttons.contains("convert")) {
        QTRY_VERIFY(m_window->findChild<PPTForm *>()->isPptReady());
        auto *page = m_window->findChild<PPTWebview *>()->page();
        // Replaces the page's function by one that writes its arguments into the title. An array
        // becomes text with commas, so the call with "setEdit" and true reads "setEdit,true".
        page->runJavaScript("syncClient.apiNode = (...call) => { document.title = call; }");
        press("btn_convert");
        QVariant call;
        // The result comes through a callback later, which is why the comparison below waits for
        // it.
        page->runJavaScript("document.title", [&call](const QVariant &title) { call = title; });
        QTRY_COMPARE(call, QVariant("setEdit,true"));
    }

    // The window is that of the new file: it comes forth again when that is opened.
    QVERIFY(m_window->fileKey().userFileId != key.userFileId);
    // A second pointer to the window, because open() may set m_window to another one.
    const QPointer<CoursewarePreviewWidget> window = m_window;
    m_files->findChild<QListWidget *>("places")->setCurrentRow(0);
    QTRY_VERIFY(!m_files->findChild<FileList *>()->findItems(converted, Qt::MatchStartsWith).isEmpty());
    // Opening the new file while its window is there must bring back that same window. After
    // closing it, the file must open from the list on its own, without anything left from the
    // conversion.
    if (place == 0) {
        open(0, converted);
        QTest::qWait(300);
        QCOMPARE(m_window, window);
        window->close();
        QTRY_VERIFY(!window);
        QVERIFY(open(0, converted));
        QCOMPARE(m_window->windowTitle(), converted);
    }
}

void TestPreviewActions::forgetsTheDownloadOfTheFormerFile_data()
{
    QTest::addColumn<bool>("isChosenLate");

    QTest::newRow("under way") << false;
    QTest::newRow("the user still looks for a place") << true;
}

void TestPreviewActions::forgetsTheDownloadOfTheFormerFile()
{
    // Starts a download, converts the file in the same window and sees that the end of the
    // download no longer affects the window. The two rows differ in whether the place is chosen
    // before or after the conversion.
    QFETCH(bool, isChosenLate);

    // The sample has no original.
    m_cloud->setAnswers("cloudspace/api/organization/download",
        {CloudAnswer::success(QJsonArray{QJsonObject{{"path", "courseware/Notes.txt"}}})});
    const QTemporaryDir folder;
    const QString path = folder.filePath("Volcanoes.pptx");
    QVERIFY(open(2, "Volcanoes.pptx"));
    // Created before the download begins, since it records only signals emitted from then on.
    const QSignalSpy transfers(FileTransferState::instance(), &FileTransferState::signalAddDownloadFile);
    const auto choosePlace = [&] {
        auto *dialog = m_window->findChild<QFileDialog *>();
        dialog->findChild<QLineEdit *>()->setText(path);
        QMetaObject::invokeMethod(dialog, "accept");
        // Returns only when the transfer is announced, so that its id can be read from the spy
        // later.
        QTRY_COMPARE(transfers.count(), 1);
    };
    const auto convert = [this] {
        press("btn_convert");
        QTRY_VERIFY(m_window->windowTitle().endsWith(".eppt"));
    };
    press("btn_download");
    QTRY_VERIFY(m_window->findChild<QFileDialog *>());
    if (isChosenLate) {
        convert();
        choosePlace();
    } else {
        choosePlace();
        convert();
    }
    // The window forgets the download, but the download itself must still finish and write the
    // former file.
    QTRY_VERIFY(QFileInfo(path).size() > 0);
    // The third argument of the recorded signal is the transfer's id. Announcing its end once more
    // is what the window must now ignore: its button for finished downloads may not appear.
    emit FileTransferState::instance()->signalUpdateTransferState(
        transfers.first().at(2).toString(), FileTransferState::Finished); // it was large
    QVERIFY(!m_window->findChild<QWidget *>("btn_dropdown")->isVisible());

    press("btn_download"); // of the new one
    QTRY_VERIFY(m_window->findChild<QFileDialog *>());
    // The proposed name shows that the new download is about the converted file.
    QVERIFY(m_window->findChild<QFileDialog *>()->selectedFiles().first().endsWith(".eppt"));
}

// Begins a conversion and opens the folder picker while it runs. saveTo() chooses a folder only
// after the conversion has ended, and the copy must still be that of the file shown when the
// button was pressed.
void TestPreviewActions::savesWhatWasShownWhenAsked()
{
    const QString path = "cloudspace/api/organization/copy";
    QVERIFY(open(2, "Volcanoes.pptx"));
    const QString file = QString::number(m_window->fileKey().userFileId);
    const int before = m_cloud->requests(path).size();
    press("btn_convert");
    saveTo("Homework");
    // Without this the test could pass although the window had not changed its file yet.
    QVERIFY(m_window->windowTitle().endsWith(".eppt"));
    QTRY_COMPARE(m_cloud->requests(path).size(), before + 1);
    QCOMPARE(m_cloud->requests(path).last().fields.value("orgFileIds"), file);
}

// A conversion can fail when it is asked for, by an answer that names no file, or later by
// transitionState 3. Rows that fail at once don't need the second column, but it must be filled.
void TestPreviewActions::conversionFails_data()
{
    QTest::addColumn<CloudAnswer>("conversion");
    QTest::addColumn<CloudAnswer>("state");

    const CloudAnswer begun = CloudAnswer::success(QJsonObject{{"userFileId", 5}});
    const CloudAnswer failed = CloudAnswer::success(QJsonArray{QJsonObject{{"transitionState", 3}}});
    QTest::newRow("refused") << CloudAnswer::failure(100) << failed;
    QTest::newRow("of nothing") << CloudAnswer::success(QJsonObject()) << failed;
    QTest::newRow("failed later") << begun << failed;
}

void TestPreviewActions::conversionFails()
{
    QFETCH(CloudAnswer, conversion);
    QFETCH(CloudAnswer, state);
    m_cloud->setAnswers("cloudspace/api/eppt/convert", {conversion});
    // The first question about progress gets no sensible answer; the state that follows it
    // decides.
    m_cloud->setAnswers(CloudApi::FileStates, {CloudAnswer::notFound(), state});
    QVERIFY(open(0, "Volcanoes.pptx"));
    press("btn_convert");
    const auto *notice = m_window->findChild<QLabel *>("label_convertFailed");
    // The label exists from the start and is merely hidden, so the check right after pressing
    // shows that nothing is reported too early.
    QVERIFY(!notice->isVisible());
    QTRY_VERIFY(notice->isVisible());
    QTRY_VERIFY(!m_window->findChild<KvoConvertEpptWidget *>());
    // After a failure the window must be as before: the same text on the button and still the
    // former file, so the user can try again.
    QCOMPARE(m_window->findChild<QPushButton *>("btn_convert")->text(), qtTrId("ID_Online_Editing"));
    QCOMPARE(m_window->windowTitle(), QString("Volcanoes.pptx"));
    Pictures::saveScreen("action conversion failed");
}

void TestPreviewActions::offersWhatTheConvertedFileAllows()
{
    // The answer carries "auth" 0, which must take away all buttons. The name comes without an
    // ending, and the title has to get ".eppt".
    m_cloud->setAnswers("cloudspace/api/organization/eppt/convert",
        {CloudAnswer::success(QJsonObject{{"userFileId", 5}, {"fileName", "Volcanoes"}, {"auth", 0}})});
    m_cloud->setAnswers(
        CloudApi::FileStates, {CloudAnswer::success(QJsonArray{QJsonObject{{"transitionState", 2}}})});
    QVERIFY(open(2, "Volcanoes.pptx"));
    const auto *line = m_window->findChild<QWidget *>("separateLineTitle");
    QVERIFY(line->isVisible());
    press("btn_convert");
    QTRY_COMPARE(m_window->windowTitle(), QString("Volcanoes.eppt"));
    QCOMPARE(offers(), QString());
    // With no button left there is nothing for the line to separate.
    QVERIFY(!line->isVisible());
}

// Names the button that starts an act and the path whose answer is still awaited when the window
// is deleted.
void TestPreviewActions::windowGoesMeanwhile_data()
{
    QTest::addColumn<QString>("button");
    QTest::addColumn<QString>("path");

    QTest::newRow("choosing a folder") << "btnSaveToCloud" << CloudApi::Folders;
    QTest::newRow("asking for a conversion") << "btn_convert"
                                             << "cloudspace/api/organization/eppt/convert";
    QTest::newRow("converting") << "btn_convert" << CloudApi::FileStates;
    QTest::newRow("asking for pages") << "btn_print"
                                      << "cloudspace/api/print/file";
}

void TestPreviewActions::windowGoesMeanwhile()
{
    QFETCH(QString, button);
    QFETCH(QString, path);

    // One answer serves all rows: the conversion reads userFileId from it, printing reads
    // printStatus.
    CloudAnswer late = CloudAnswer::success(QJsonObject{{"userFileId", 5}, {"printStatus", 2}});
    late.delayMs = 200;
    m_cloud->setAnswers(
        "cloudspace/api/organization/eppt/convert", {CloudAnswer::success(QJsonObject{{"userFileId", 5}})});
    // Set after the quick answer to the conversion, because in one row both are for the same path
    // and the late one has to hold. For "converting" the quick one stays and only the question
    // about the state is late.
    m_cloud->setAnswers(path, {late, CloudAnswer::success(QJsonObject())});
    QVERIFY(open(2, "Volcanoes.pptx"));
    QTRY_VERIFY(m_window->findChild<PPTForm *>()->isPptReady());

    const int asked = m_cloud->requests(path).size();
    // The folder picker holds up press(), so the window has to be deleted from within its event
    // loop. Deleting instead of closing leaves the window no chance to end its work first.
    QTimer::singleShot(0, this, [&] {
        QTRY_VERIFY(m_cloud->requests(path).size() > asked);
        delete m_window;
    });
    press(button.toLatin1());
    QTRY_VERIFY(!m_window);
    // Longer than the delay of 200 ms, so the answer does arrive while the test still runs.
    QTest::qWait(300); // the answer finds nobody
}

// The answer is there already when the user gives up.
void TestPreviewActions::stopsPrintingInTime()
{
    // Status 1 would make the client ask for the state next. The test counts those questions to
    // see that cancelling prevents them.
    const QString path = CloudApi::PrintableFile;
    CloudAnswer preparing = CloudAnswer::success(QJsonObject{{"printStatus", 1}});
    preparing.delayMs = 300;
    m_cloud->setAnswers(path, {preparing});
    m_cloud->setAnswers(
        CloudApi::PrintableFileState, {CloudAnswer::success(QJsonObject{{"printStatus", 3}})});
    QVERIFY(open(0, Sheet));
    const int asked = m_cloud->requests(path).size();
    const int askedForState = m_cloud->requests(CloudApi::PrintableFileState).size();
    press("btn_print");
    QTRY_VERIFY(m_cloud->requests(path).size() > asked);
    // Sleeps without handling events, unlike qWait(). The answer, due after 300 ms, arrives
    // meanwhile but waits unprocessed, and the click below is handled before it.
    QThread::msleep(600);
    // The first button of the panel gives up; the last one, used in prints(), starts printing.
    m_window->findChild<KvoPrintWidget *>()->findChildren<QPushButton *>().first()->click();
    // Gives the unprocessed answer, and a question that might follow it, time to happen before
    // counting.
    QTest::qWait(1500);
    QCOMPARE(m_cloud->requests(CloudApi::PrintableFileState).size(), askedForState);
}

void TestPreviewActions::asksOnceAtATime()
{
    // The poll gets 20 ms, but each question takes 60 to be answered. If it didn't wait for
    // goOn(), a second question would begin meanwhile and "waiting" would reach 2.
    int asked = 0;
    int waiting = 0;
    const QPointer<StatePoll> poll = new StatePoll(
        20,
        [&](StatePoll *poll) {
            QCOMPARE(++waiting, 1);
            ++asked;
            // Bound to the poll, so it isn't called once the poll is gone. The third answer
            // deletes the poll instead of continuing it, which has to end the questions for good.
            QTimer::singleShot(60, poll, [&, poll] {
                --waiting;
                if (asked == 3)
                    delete poll;
                else
                    poll->goOn();
            });
        },
        this);
    QTRY_VERIFY(!poll);
    QTest::qWait(50); // nothing may follow
    QCOMPARE(asked, 3);
}

// Written out instead of using QTEST_MAIN, because prepareApplication() has to run before the
// QApplication is made. The exit code is that of qExec(), which is 0 only if no test failed.
int main(int argc, char **argv)
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestPreviewActions test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_previewactions.moc"
