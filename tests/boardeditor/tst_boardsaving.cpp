/*
 * Plays a user at the board editor's windows, against a cloud served by this program and the real
 * file system, and checks where the changes are after a save, a cancel, a close or a killed
 * program. The tests mostly open a window through open() or openToEdit(), queue answers to its
 * questions, press buttons, then compare savedContent(), what the user would find, with
 * filesBelow(dataFolder()), the copies kept here. The cloud's handler and the tests share the
 * files and the server's state in the members, which init() resets before a test runs. Two tests
 * start this program a second time, and main() turns that one into a victim to be killed.
 */
#include "boarduser.h"
#include "support/fulldisk.h"
#include "support/pictures.h"
#include "support/slowdisk.h"
#include "support/testcloud.h"
#include "support/widgetaudit.h"

#include <cloud/clouddata.h>
#include <cloud/coursewarefolder.h>
#include <cloud/handedin.h>
#include <coursewarepreviewmgr/coursewarepreviewmgr.h>
#include <EdbEditorPreview/kvosharewidget.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/diskthread.h>
#include <KvoBase/kvotrack.h>
#include <KvoBase/wholefile.h>
#include <KvoBasicWidgets/kvomenu.h>
#include <KvoCommon/chatselectwidget.h>
#include <KvoCommon/cloudfolderselectwidget.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoHomework/saveedbfilewithcheckrepeat.h>
#include <KvoPainter/boardsnapshot.h>
#include <KvoPainter/edbfile.h>
#include <KvoWidgets/savetoclouddiskwidget.h>
#include <shell/homeworkboards.h>

#include <QDialogButtonBox>
#include <QDir>
#include <QFileDialog>
#include <QJsonArray>
#include <QJsonObject>
#include <QLabel>
#include <QLineEdit>
#include <QProcess>
#include <QRadioButton>
#include <QRandomGenerator>
#include <QSemaphore>
#include <QSignalSpy>
#include <QStandardPaths>
#include <QtConcurrent>
#include <QTemporaryDir>
#include <QToolButton>
#include <QTreeWidget>

#include <atomic>
#include <sys/stat.h>

namespace {

// The user who is signed in during the tests. The digit is written out again in the file names
// that some tests expect, such as "99-7-" or "1-7-", so another value here has to reach those
// strings, too.
constexpr quint64 Own = 7;
constexpr quint64 Colleague = 8;
// Serves offersChangesToTheirUserAlone() as the id of a second user as well.
constexpr quint64 Other = 99; // another board of the user, which the cloud doesn't know
// First arguments with which a test starts this program again. main() looks for them before it
// sets up a test.
const QString SaveUntilKilled = "--save-until-killed";
const QString HandInUntilKilled = "--hand-in-until-killed";
const QString Sample = "Rain.edb";
// It has no suffix, while savedContent() looks for "Mine.edb": the editor has to add it.
const QString Chosen = "Mine"; // the name in the save dialog

// The order counts: leavesNothingBehind_data() uses the value as an index into its names of
// servers.
enum Server { There, Refuses, Away };
// The order counts here, too: open() picks the kind of file by it, and leavesNothingBehind_data()
// the name of the row. That one has five names, up to New, so a row for Theirs would need a sixth.
enum Kind { OwnBoard, Homework, Shared, OfThisComputer, New, Theirs };
constexpr auto Yes = QMessageBox::Yes, No = QMessageBox::No, None = QMessageBox::NoButton;

// A file that is missing or can't be read gives the same empty array as an empty file. Tests that
// compare two contents therefore also check that one of them isn't empty, or two missing files
// would count as equal.
QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

// The path becomes a QDir by implicit conversion. init() removes this folder with all it holds. A
// second process of this program gets the same one, and so the tests can see what a killed program
// has left.
QDir dataFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
}

QStringList filesBelow(const QDir &folder)
{
    QStringList found;
    for (const QFileInfo &entry :
        folder.entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        found += entry.isDir() ? filesBelow(entry.filePath()) : QStringList(entry.fileName());
    return found;
}

// Null while there is no editor, no dialog, or a dialog that doesn't get onto the screen. The wait
// handles events, so the window may go on working during this call. Tests therefore ask again each
// time instead of keeping the pointer.
SaveEdbFileWithCheckRepeat *dialogOf(const BoardUser &user)
{
    auto *dialog = user.editor() ? user.editor()->findChild<SaveEdbFileWithCheckRepeat *>() : nullptr;
    return dialog && QTest::qWaitForWindowExposed(dialog) ? dialog : nullptr;
}

// The button is found by its object name, and the dialog must have one of that name: the result
// isn't checked.
void pressIn(QWidget *dialog, const char *button)
{
    QTest::mouseClick(dialog->findChild<QWidget *>(button), Qt::LeftButton);
}

// Under the name that the tests look for.
bool confirm(const BoardUser &user)
{
    // The dialog may come only after the user's answer to a question has been handled, so it is
    // waited for. If it doesn't come in time the result is false, which most callers turn into a
    // failed test.
    if (!waitUntil([&] { return dialogOf(user) != nullptr; }))
        return false;
    dialogOf(user)->findChild<QLineEdit *>("fileName")->setText(Chosen);
    pressIn(dialogOf(user), "save");
    return true;
}

// The press opens a menu, and the newest menu is the last among the editor's children. Its first
// button is the entry for saving as something else, so another entry above it would break this.
void chooseSaveAs(const BoardUser &user)
{
    user.press("m_EditSaveAsBtn");
    user.editor()->findChildren<KvoMenu *>().last()->findChild<QPushButton *>()->click();
}

// Fills in Qt's own file dialog through its inner widgets: the first line edit takes the path, and
// a click on Save accepts it. False means that no dialog came in time.
bool chooseFile(const BoardUser &user, const QString &path)
{
    if (!waitUntil([&] { return user.editor()->findChild<QFileDialog *>() != nullptr; }))
        return false;
    auto *dialog = user.editor()->findChild<QFileDialog *>();
    dialog->findChild<QLineEdit *>()->setText(path);
    dialog->findChild<QDialogButtonBox *>()->button(QDialogButtonBox::Save)->click();
    return true;
}

// The other half of survivesItsProgram().
int saveUntilKilled(const QString &address, bool isAsked)
{
    KvoEngine::CoreEngine::instance()->signIn({Own, {}, {}});
    const FileKey key(FileKey::CloudFile, Other, Own, Own, true, false, 0, FileKey::OwnDisk);
    BoardUser user(new EdbEditorPreview(key, Sample, true, nullptr));
    user.editor()->show();
    user.editor()->openEdb(address, Own, Other);
    // The button is enabled once the board has been opened. Without that the program ends with 1,
    // and the test that waits for its files fails.
    if (!waitUntil([&] { return user.find("m_EditSaveBtn")->isEnabled(); }))
        return 1;
    // The same button first means "Edit", then "Save". This press starts editing, so that the
    // stroke after it is a change.
    user.press("m_EditSaveBtn");
    user.draw();
    if (isAsked)
        user.press("closeBtn"); // nobody answers
    // Saves again and again without end, with events handled between the saves, so that the kill
    // may hit any moment of one. With the question open the saves go on behind it.
    for (;;) {
        QMetaObject::invokeMethod(user.editor(), "slotSaveWithUnscaledImages");
        QCoreApplication::processEvents();
    }
}

// The other half of handsInWhatItsProgramHasLeft().
int handInUntilKilled(const QStringList &arguments)
{
    KvoEngine::CoreEngine::instance()->signIn({Own, {}, {}});
    // The test cloud belongs to the process that started this one, so its address has to come as
    // an argument. The others are the id of the file, the path of the saved board and that of its
    // copy.
    KvoSettings::instance()->setSetting("Server/Api", arguments.at(0), false);
    CoursewarePreviewMgr manager;
    // It has to exist before the signal goes out, since it is what takes the board from the
    // manager and sends it.
    const HomeworkBoards desktop(manager);
    emit manager.signalSaveHomeworkEdb(arguments.at(1), arguments.at(2), arguments.at(3));
    // The upload needs an event loop. This one runs until the test kills the process.
    return QApplication::exec();
}

} // namespace

// Whatever the user, the cloud and the disk do, the board is where it should be.
class TestBoardSaving : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    // QTest calls it before each test and before each of its data rows, but after the function
    // that makes the rows.
    void init();
    void leavesNothingBehind_data();
    void leavesNothingBehind();
    void offersWhatNeverArrived_data();
    void offersWhatNeverArrived();
    void keepsWhatItIsStillOpening();
    void keepsWhatWasNotOpened();
    void offersNothingThatHasArrived();
    void aCopySettlesNothing();
    void offersChangesToTheirUserAlone();
    void offersWhatWasOnlyDrawn_data();
    void offersWhatWasOnlyDrawn();
    void offersWhatWasDrawnOnAFileHere();
    void keepsNothingThatWasGivenUp();
    void keepsABoardThatTheCloudRefuses();
    void savesADeletedBoardAnew();
    void savesBesideWhatOthersSaved();
    void offersANewBoardToOneWindow();
    void goesOnWhileItIsSaved();
    void goesAtOnceWithoutItsChanges();
    void writesOnAfterASave();
    void savesPicturesThatAreOnTheirWay();
    void canBeCancelledOnItsWay();
    void goesBackToNothingOlder();
    void keepsBoardsOfOneNameApart();
    void survivesItsProgram_data();
    void survivesItsProgram();
    void takesAnyName_data();
    void takesAnyName();
    void saysWhatCannotBeWritten_data();
    void saysWhatCannotBeWritten();
    void asksWhenAnotherProgramHasSaved();
    void replacesOnlyWhenTold();
    void asksOnceForWhatItMayReplace();
    void staysInSightUnderAnyName();
    void savesAsSomethingElse_data();
    void savesAsSomethingElse();
    void goesOnUnderItsNewName_data();
    void goesOnUnderItsNewName();
    void tellsTheNameThatItGot();
    void savesAFileUnderAnotherName();
    void copiesAFileIntoTheCloud();
    void goesToTheRightDisk_data();
    void goesToTheRightDisk();
    void savesWithoutTheNameOfItsFolder();
    void proposesTheClassForTheTaskAlone();
    void goesWhileItIsAsked();
    void handsOutPictureAndFile();
    void downloadsWhileChangesAreOnTheirWay();
    void sharesWithAChat();
    void saysWhenTheFileLacksChanges();
    void handsInHomework_data();
    void handsInHomework();
    void handsInNothingForADoubleClick();
    void keepsHomeworkThatIsNewer();
    void handsInWhatItsProgramHasLeft_data();
    void handsInWhatItsProgramHasLeft();

private:
    // fileId, name: in place of the sample's. answers: to what it asks first.
    using Answers = QVector<QMessageBox::StandardButton>;
    std::unique_ptr<BoardUser> open(
        Kind board, quint64 fileId = 0, const QString &name = Sample, const Answers &answers = {});
    // Like open(), but with the board ready to be drawn on. The result may be null when no window
    // appeared.
    std::unique_ptr<BoardUser> openToEdit(Kind board, quint64 fileId = 0, const QString &name = Sample);
    QString leaveUnsentBoard(); // of the sample; its path
    QByteArray savedContent(Kind board) const; // where the user would look for it
    quint64 sampleId() const;
    QString sampleAddress() const { return m_cloud.address() + "/courseware/" + Sample; }
    // Takes effect at once, also for windows that are open already.
    void setServer(Server server);

    TestCloud m_cloud;
    QTemporaryDir m_folder;
    // The cloud's handler works on a copy of this object, yet savedContent() reads here what was
    // uploaded there. The tests rely on copies sharing their files.
    CoursewareFolder m_files = CoursewareFolder::sample();
    // These three are atomic because a test changes them while the cloud's handler may be reading
    // them for a request.
    std::atomic<int> m_server = There;
    std::atomic<int> m_uploadTime = 0; // ms
    std::atomic<int> m_folderTime = 0; // until the cloud says what a folder is called
};

void TestBoardSaving::initTestCase()
{
    // Tests close the last window over and over. That must not ask the application to quit while
    // others are still to come.
    QApplication::setQuitOnLastWindowClosed(false);
    installHostTexts();
    // The name matters as well as the id: savesBesideWhatOthersSaved() expects it in the names of
    // the boards that are saved beside another.
    KvoEngine::CoreEngine::instance()->signIn({Own, "Clara Weiss", {}});
}

void TestBoardSaving::init()
{
    anyDiskThread()->waitForDone(); // what the last user's window has left to the disk
    // This must come after the wait above. A write that was still queued would otherwise bring
    // back a file that the next test counts as its own.
    QDir(dataFolder()).removeRecursively();
    QFile::remove(CloudData::path("recent.json"));
    QDir(CloudData::path("handed-in")).removeRecursively();
    setServer(There);
    m_uploadTime = 0;
    m_folderTime = 0;
    m_files = CoursewareFolder::sample();
    // The handler holds a copy of the files, so it has to be set anew once m_files has been
    // replaced. With the old handler uploads would go to the files of the test before.
    m_cloud->setHandler([this, files = m_files](const CloudRequest &request) {
        // Only these three requests are refused or slowed down. Opening a board and listing files
        // go on as usual while the cloud refuses to save.
        const bool isUpload = request.path == CloudApi::EditFile || request.path == CloudApi::UploadFile
            || request.path == "desktop/homework";
        // When the cloud refuses, files.answer() isn't called at all, so that the stored files
        // stay as they were.
        CloudAnswer answer
            = isUpload && m_server == Refuses ? CloudAnswer::failure(104) : files.answer(request);
        // Only the answer is late. By now files.answer() has stored the upload, so savedContent()
        // may show the new board while the editor still waits to hear of it. Tests that need the
        // end of the upload also wait for a button to be enabled again.
        answer.delayMs = isUpload                  ? int(m_uploadTime)
            : request.path == CloudApi::Breadcrumb ? int(m_folderTime)
                                                   : 0;
        return answer;
    });
}

void TestBoardSaving::setServer(Server server)
{
    m_server = server;
    // Away points the setting to a place other than the test cloud, so that the handler gets no
    // request at all. Refuses keeps the right address and leaves the refusal to the handler.
    // sampleAddress() doesn't follow the setting, so a board can still be opened while the cloud
    // is away.
    const QString address = server == Away ? QString("http://127.0.0.1:1") : m_cloud.address();
    KvoSettings::instance()->setSetting("Server/Api", address, false);
}

// Looks the file up by its name each time, as init() may have put other files in place. It gives 0
// when there is none of that name.
quint64 TestBoardSaving::sampleId() const
{
    for (const CoursewareFolder::File &file : m_files.files()) {
        if (file.name == Sample)
            return file.id;
    }
    return 0;
}

std::unique_ptr<BoardUser> TestBoardSaving::open(
    Kind board, quint64 fileId, const QString &name, const Answers &answers)
{
    // 0 stands for the sample, so a caller can't ask for a file with the id 0 itself.
    if (fileId == 0)
        fileId = sampleId();
    // In the order of Kind. New and Theirs are cloud files, too: the first differs by its id of 0
    // and the other constructor, the second by its owner.
    const int kinds[] = {FileKey::CloudFile, FileKey::HomeworkFile, FileKey::SharedFile, FileKey::LocalBoard,
        FileKey::CloudFile, FileKey::CloudFile};
    const quint64 owner = board == Shared || board == Theirs ? Colleague : Own;
    FileKey key(kinds[board], board == New ? 0 : fileId, owner, owner, true, false, 0, FileKey::OwnDisk);
    key.homeworkFlag = board == Homework;

    auto user = std::make_unique<BoardUser>(
        board == New ? new EdbEditorPreview(key, nullptr) : new EdbEditorPreview(key, name, true, nullptr));
    // Before the window is shown, since it may ask about changes of an earlier run while it is
    // still opening the board.
    user->answer(answers);
    user->editor()->show();
    // The file is made afresh on each call, from what the cloud holds for the sample now. Whatever
    // an earlier window saved in Here.edb is gone after this.
    if (board == OfThisComputer) {
        const QString path = m_folder.filePath("Here.edb");
        QFile::remove(path);
        QFile file(path);
        if (file.open(QIODevice::WriteOnly))
            file.write(savedContent(OwnBoard));
        file.close();
        user->editor()->openLocalEdb(path);
    } else if (board != New) {
        // The content is that of the sample, whatever id or name was asked for. For Shared the key
        // names the colleague as owner while this call names the user himself. For Theirs both
        // name the colleague.
        user->editor()->openEdb(sampleAddress(), board == Theirs ? Colleague : Own, fileId);
    }
    // Null if the window doesn't appear in time. Most tests use the result without a check, so
    // such a failure ends them abruptly.
    return QTest::qWaitForWindowExposed(user->editor()) ? std::move(user) : nullptr;
}

std::unique_ptr<BoardUser> TestBoardSaving::openToEdit(Kind board, quint64 fileId, const QString &name)
{
    auto user = open(board, fileId, name);
    // A new board is open for drawing from the start, and there the same button would save it. For
    // the others the press has to wait until the board is loaded. If that takes too long the
    // window is returned without being in editing.
    if (board != New && waitUntil([&] { return user->find("m_EditSaveBtn")->isEnabled(); }))
        user->press("m_EditSaveBtn");
    return user;
}

QByteArray TestBoardSaving::savedContent(Kind board) const
{
    if (board == OfThisComputer)
        return contentOf(m_folder.filePath("Here.edb"));
    // The sample's own place for boards that are saved where they came from. Shared, New and
    // Theirs are saved through the dialog, so they are looked for as "Mine.edb".
    const QString name = board == OwnBoard || board == Homework ? Sample : Chosen + ".edb";
    QVector<CoursewareFolder::File> files = m_files.files();
    // What was handed in lies apart from the files of the cloud disk. It is put into this local
    // list, and m_files keeps its own.
    if (board == Homework)
        HandedIn::putOwn(files, Own);
    for (const CoursewareFolder::File &file : qAsConst(files)) {
        if (file.name == name)
            return contentOf(file.path);
    }
    // Nothing was saved under that name yet. Several tests wait for this to change as the sign
    // that a new board has arrived.
    return {};
}

void TestBoardSaving::leavesNothingBehind_data()
{
    QTest::addColumn<int>("board");
    QTest::addColumn<QString>("way");
    QTest::addColumn<int>("answer");
    QTest::addColumn<int>("server");
    // The window, whether the changes are in their place, and whether a copy will be offered.
    QTest::addColumn<QString>("end");

    // Names the row after its values. OwnBoard, "close", Yes and Away become "own, close, yes,
    // cloud away". The words of the last argument must come in the order in which state() joins
    // them: the window, then "saved", "changed" and "kept".
    const auto add = [](Kind board, const char *way, int answer, Server server, const char *end) {
        const char *boards[] = {"own", "homework", "shared", "local", "new"};
        const char *servers[] = {"there", "refuses", "away"};
        QTest::addRow("%s, %s, %s, cloud %s", boards[board], way,
            answer == Yes      ? "yes"
                : answer == No ? "no"
                               : "nothing",
            servers[server])
            << int(board) << QString(way) << answer << int(server) << QString(end);
    };
    // "looking" is a window that is open without editing, "open" one that still edits. After a
    // refused upload the board no longer counts as changed, since it was saved here, but its copy
    // is kept to be offered later.
    add(OwnBoard, "cancel", Yes, There, "looking saved");
    add(OwnBoard, "cancel", Yes, Refuses, "looking kept");
    add(OwnBoard, "cancel", No, There, "looking");
    add(OwnBoard, "cancel", None, There, "looking changed");
    add(OwnBoard, "close", Yes, There, "closed saved");
    add(OwnBoard, "close", Yes, Away, "open kept");
    add(OwnBoard, "close", No, There, "closed");
    add(OwnBoard, "close", None, There, "open changed kept");
    add(OwnBoard, "system", Yes, There, "closed saved");
    add(OwnBoard, "end", Yes, Away, "open kept");

    // No HomeworkBoards exists in this test, so nobody uploads what the editor leaves. That is why
    // no row of homework ends with "saved", even where the cloud is there and the user said yes.
    add(Homework, "cancel", Yes, Away, "looking kept");
    add(Homework, "cancel", No, There, "looking");
    add(Homework, "cancel", None, There, "open changed");
    add(Homework, "close", Yes, There, "closed kept"); // by the host
    add(Homework, "system", No, There, "closed");

    // A board from somebody else gets a new place through the dialog. If it doesn't reach that
    // place it is still changed, unlike the user's own board after a refusal.
    add(Shared, "cancel", Yes, There, "looking saved");
    add(Shared, "close", Yes, There, "closed saved");
    add(Shared, "close", Yes, Refuses, "open changed kept");
    add(Shared, "end", Yes, Away, "open changed kept");

    // A file of this computer needs no cloud, so it is saved even when the cloud is away.
    add(OfThisComputer, "cancel", Yes, Away, "looking saved");
    add(OfThisComputer, "cancel", No, Away, "looking");
    add(OfThisComputer, "close", Yes, Away, "closed saved");
    add(OfThisComputer, "system", No, There, "closed");

    add(New, "close", Yes, There, "closed saved");
    // The copy of a board without a file has a name such as "new-7-Board.edb". The pattern in
    // state() wants a number first, so "kept" doesn't appear here even if there is a copy.
    add(New, "end", Yes, Refuses, "open changed");
    add(New, "system", No, There, "closed");
}

void TestBoardSaving::leavesNothingBehind()
{
    QFETCH(int, board);
    QFETCH(QString, way);
    QFETCH(int, answer);
    QFETCH(int, server);

    const auto user = openToEdit(Kind(board));
    user->draw();
    QVERIFY(user->board()->isModified());
    const QByteArray before = savedContent(Kind(board));
    // Not earlier: the board has to be opened from a cloud that works, and only the save meets the
    // trouble.
    setServer(Server(server));

    user->answer({QMessageBox::StandardButton(answer)});
    if (way == "cancel")
        user->press("m_EditCancelBtn");
    else if (way == "close")
        user->press("closeBtn");
    else if (way == "system")
        user->editor()->close();
    else
        QApplication::closeAllWindows();

    // These two have no file of their own to go to, so a yes leads to the dialog. The other kinds
    // don't show it, and waiting for it would fail the test.
    if (answer == Yes && (board == Shared || board == New))
        QVERIFY(confirm(*user));

    // Puts what a user could see into words, to be compared with the row. For a new board the
    // content before is empty, so any file named "Mine.edb" makes it "saved".
    const auto state = [&] {
        QStringList parts{!user->isOpen() ? "closed" : user->isEditing() ? "open" : "looking"};
        if (savedContent(Kind(board)) != before)
            parts += "saved";
        if (user->isOpen() && user->board()->isModified())
            parts += "changed";
        const QStringList kept = filesBelow(dataFolder());
        // The id of the file and that of its user come first, then perhaps a part with "v" and
        // hexadecimal digits, then the name. Other files in the folder, such as those of an open
        // window, don't count as kept.
        if (!kept.filter(QRegularExpression("^\\d+-\\d+-(v[0-9a-f]+-)?Rain.edb$")).isEmpty())
            parts += "kept";
        return parts.join(' ');
    };
    QFETCH(QString, end);
    QTRY_VERIFY(!user->isOpen() || user->find("m_EditSaveAsBtn")->isEnabled()); // no upload is under way
    QTRY_COMPARE(state(), end);
    QTest::qWait(50); // it stays so
    QCOMPARE(state(), end);
    // A closed window must have cleaned up after itself, except for homework: those files are left
    // for the desktop to hand in.
    if (!user->isOpen() && board != Homework)
        QTRY_COMPARE(filesBelow(dataFolder()), QStringList());
}

void TestBoardSaving::offersWhatNeverArrived_data()
{
    QTest::addColumn<int>("answer");
    QTest::addColumn<int>("save"); // whether, as it closes
    QTest::addColumn<int>("kept"); // copies, after the answer and in the end
    QTest::addColumn<int>("left");
    QTest::newRow("yes") << int(Yes) << int(Yes) << 1 << 0;
    // The changes were taken into the window but not sent, so their copy has to outlast the
    // window. In the row above they are sent, and the copy goes.
    QTest::newRow("only to look") << int(Yes) << int(No) << 1 << 1;
    QTest::newRow("no") << int(No) << int(None) << 1 << 1;
    // The one answer that removes the copy at once, before the window closes. A plain no leaves it
    // for the next time.
    QTest::newRow("delete") << int(QMessageBox::Discard) << int(None) << 0 << 0;
    QTest::newRow("nothing") << int(None) << int(None) << 1 << 1;
}

void TestBoardSaving::offersWhatNeverArrived()
{
    QFETCH(int, answer);
    const QByteArray before = savedContent(OwnBoard);
    auto user = openToEdit(OwnBoard);
    user->draw();
    setServer(Refuses);
    user->answer({Yes});
    user->press("closeBtn");
    // The upload was refused, so the window is still there, but the board counts as saved because
    // this computer has it. Only now may the second press come, or it would meet the upload under
    // way.
    QTRY_VERIFY(user->find("m_EditCancelBtn")->isEnabled() && !user->board()->isModified());
    user->answer({No}); // it asks again: the cloud doesn't have the changes
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(!user->questions().isEmpty());
    setServer(There);

    user = open(OwnBoard, 0, Sample, {QMessageBox::StandardButton(answer)});
    QTRY_VERIFY(!user->questions().isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    QTEST(int(filesBelow(dataFolder()).size()), "kept");
    QFETCH(int, save);
    user->answer({QMessageBox::StandardButton(save)});
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    // The list starts again with answer(). Whoever took the changes back is asked on closing,
    // since the cloud still lacks them. The others look at the cloud's board, which has nothing to
    // save.
    QCOMPARE(user->questions().isEmpty(), answer != Yes); // nothing is left to ask
    QCOMPARE(savedContent(OwnBoard) != before, save == Yes);
    QTEST(int(filesBelow(dataFolder()).size()), "left");
}

// Makes by hand what a dead program would leave: a board in the cache, named after the file, the
// user and the sample, as in "<id>-7-Rain.edb". The content comes from a new board with a single
// stroke, so it is easy to tell from the sample. An empty path means that it couldn't be written.
QString TestBoardSaving::leaveUnsentBoard()
{
    const QString folder = dataFolder().filePath("CloudEdb/CacheFile");
    const QString path = QString("%1/%2-%3-%4").arg(folder).arg(sampleId()).arg(Own).arg(Sample);
    const auto user = open(New);
    user->draw();
    return QDir().mkpath(folder) && user->board()->saveEdb(path, 0) ? path : QString();
}

// Whoever closes the board before its changes are back finds them the next time.
void TestBoardSaving::keepsWhatItIsStillOpening()
{
    const QString copy = leaveUnsentBoard();
    const QByteArray changes = contentOf(copy);
    const QByteArray before = savedContent(OwnBoard);

    // The first yes takes the changes back. The second is for the case that the window has opened
    // them already and asks on closing whether to save.
    const auto user = open(OwnBoard, 0, Sample, {Yes, Yes});
    QVERIFY(waitUntil([&] { return !user->questions().isEmpty(); })); // and no longer
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(!changes.isEmpty());
    // A fast machine has opened them, and sent them: one stroke in place of a whole drawing.
    QVERIFY(contentOf(copy) == changes || savedContent(OwnBoard).size() < before.size());
}

// Later changes take no place of earlier ones that the user has put off.
void TestBoardSaving::keepsWhatWasNotOpened()
{
    const QString copy = leaveUnsentBoard();
    const QByteArray changes = contentOf(copy);

    // No answer puts the matter off. The window then shows the cloud's board and must leave the
    // earlier copy alone.
    const auto user = open(OwnBoard, 0, Sample, {None});
    QTRY_VERIFY(!user->questions().isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    user->press("m_EditSaveBtn");
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified());
    // A save has just gone through under the same id, user and name. If it used the usual place of
    // the copy, the changes put off would be lost here.
    QCOMPARE(contentOf(copy), changes);
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(!changes.isEmpty());
    QCOMPARE(contentOf(copy), changes);
    QVERIFY(BoardCache(BoardCache::CloudBoards).isOutdated(sampleId(), copy)); // the user will hear of it
}

// But its program ended before the cloud could say so.
void TestBoardSaving::offersNothingThatHasArrived()
{
    const QString copy = leaveUnsentBoard();
    // Gives the copy the very content that the cloud has. The window can tell from this that
    // nothing is missing, so it must remove the copy and ask nothing.
    QVERIFY(WholeFile::write(copy, savedContent(OwnBoard)));
    const auto user = open(OwnBoard);
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    QVERIFY(user->questions().isEmpty());
    QVERIFY(!QFile::exists(copy));
}

// The cloud may have newer changes than those that were found again.
void TestBoardSaving::aCopySettlesNothing()
{
    QVERIFY(!leaveUnsentBoard().isEmpty());
    const QByteArray before = savedContent(OwnBoard);
    auto user = open(OwnBoard, 0, Sample, {Yes});
    QTRY_VERIFY(!user->questions().isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    user->press("m_EditSaveBtn");
    chooseSaveAs(*user);
    QVERIFY(confirm(*user));
    QTRY_VERIFY(!savedContent(New).isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveAsBtn")->isEnabled());
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    // The changes went into a new file, and closing must not send them to the old one as well.
    QCOMPARE(savedContent(OwnBoard), before);

    // Nor does one that he doesn't make: what he has saved goes to the cloud.
    user = open(OwnBoard, 0, Sample, {No});
    // It asks again, as the copy for the old file was not settled by saving another board. The no
    // leaves it alone, and the window starts from the cloud's content.
    QTRY_VERIFY(!user->questions().isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    user->press("m_EditSaveBtn");
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified() && user->find("m_EditSaveAsBtn")->isEnabled()); // it has arrived
    chooseSaveAs(*user);
    QTRY_VERIFY(dialogOf(*user));
    pressIn(dialogOf(*user), "cancel");
    user->answer({No});
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    // The dialog was cancelled after the board had arrived, so nothing is unsaved. A question here
    // would mean that the cancelled save had marked the board as not sent.
    QCOMPARE(user->questions(), QStringList());
    QVERIFY(savedContent(OwnBoard) != before);
}

void TestBoardSaving::offersChangesToTheirUserAlone()
{
    const QString copy = leaveUnsentBoard();
    const BoardCache cache(BoardCache::CloudBoards);
    // The answers are collected first and compared after the usual user is back. A failed
    // comparison returns from the test at once, and would leave the wrong user signed in for the
    // tests that follow.
    KvoEngine::CoreEngine::instance()->signIn({Other, {}, {}}); // at the same computer
    const QString foundByOther = cache.unsentBoard(sampleId());
    KvoEngine::CoreEngine::instance()->signIn({Own, {}, {}, "/8a"}); // a file of that name on another disk
    const QString foundForOther = cache.unsentBoard(sampleId());
    KvoEngine::CoreEngine::instance()->signIn({Own, "Clara Weiss", {}});
    QCOMPARE(foundByOther, QString());
    QCOMPARE(foundForOther, QString());
    QCOMPARE(cache.unsentBoard(sampleId()), copy);
}

void TestBoardSaving::offersWhatWasOnlyDrawn_data()
{
    QTest::addColumn<int>("kind");
    QTest::addColumn<quint64>("owner"); // as the editor gets to know him
    QTest::newRow("from a chat") << int(FileKey::SharedFile) << Own;
    QTest::newRow("homework") << int(FileKey::HomeworkFile) << Colleague;
}

// Its program has ended before the user could save it, or after he went back to looking at it.
void TestBoardSaving::offersWhatWasOnlyDrawn()
{
    QFETCH(int, kind);
    QFETCH(quint64, owner);
    // Takes the place of the member open() here, because the owner given to openEdb() has to come
    // from the row. It returns without waiting for the window to appear.
    const auto open = [&](const Answers &answers) {
        const FileKey key(kind, sampleId(), Colleague, Colleague);
        auto user = std::make_unique<BoardUser>(new EdbEditorPreview(key, Sample, true, nullptr));
        user->answer(answers);
        user->editor()->show();
        user->editor()->openEdb(sampleAddress(), owner, sampleId());
        return user;
    };
    auto user = open({});
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    user->press("m_EditSaveBtn");
    user->draw();
    const size_t drawn = user->board()->snapshot().items.size();
    // One for the press on close, one for the press on cancel. Without an answer neither may drop
    // the stroke.
    user->answer({None, None});
    user->press("closeBtn");
    user->press("m_EditCancelBtn");
    QVERIFY(user->board()->isModified());

    // The window is destroyed without being closed, as if the program had ended. It also has to
    // happen before the next one opens: an assignment alone would destroy the old window after the
    // new one was made.
    user.reset();
    user = open({Yes});
    QTRY_VERIFY(!user->questions().isEmpty());
    QTRY_COMPARE(user->board()->snapshot().items.size(), drawn);
}

// Its program may end before he tries again.
void TestBoardSaving::offersWhatWasDrawnOnAFileHere()
{
    auto user = openToEdit(OfThisComputer);
    user->draw();
    const size_t drawn = user->board()->snapshot().items.size();
    user->answer({None});
    user->press("closeBtn");
    QVERIFY(user->isOpen());
    user.reset(); // the program ends

    // open() writes Here.edb again from the sample, so the stroke can come from the kept copy
    // alone. The number of items then shows that it came back.
    user = open(OfThisComputer, 0, Sample, {Yes});
    QTRY_COMPARE(user->board()->snapshot().items.size(), drawn);
    QTRY_VERIFY(user->board()->isModified()); // the file still lacks it
    user->answer({No});
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QTRY_COMPARE(filesBelow(dataFolder()), QStringList());
}

// The program ends, and the user takes his time over the next window's question.
void TestBoardSaving::keepsNothingThatWasGivenUp()
{
    const auto user = open(New);
    // The window object outlives its closing this way. Were the copy written by something that
    // still runs in it, the file would turn up during the wait below.
    user->editor()->setAttribute(Qt::WA_DeleteOnClose, false);
    user->draw();
    user->answer({No});
    user->press("closeBtn");
    QVERIFY(!user->isOpen());
    constexpr int LaterMs = 6000; // than a board is kept that was drawn on
    QTest::qWait(LaterMs);
    QCOMPARE(filesBelow(dataFolder()).filter("new-"), QStringList());
}

void TestBoardSaving::keepsABoardThatTheCloudRefuses()
{
    setServer(Refuses);
    const auto user = open(New);
    user->draw();
    user->press("m_EditSaveBtn");
    QVERIFY(confirm(*user));
    QTRY_VERIFY(user->find("m_EditSaveAsBtn")->isEnabled());
    constexpr int AtOnceMs = 2000; // a few seconds after each stroke it is kept anyway
    // The copy has to come from the refusal itself, so the limit is shorter than the usual delay
    // after a stroke.
    QTRY_COMPARE_WITH_TIMEOUT(filesBelow(dataFolder()).filter("new-").size(), 1, AtOnceMs);
}

// Somebody has deleted its file meanwhile. It becomes a new one, which gets later changes, too.
void TestBoardSaving::savesADeletedBoardAnew()
{
    // The cloud has no file with this id, and it is opened under the chosen name. The new file is
    // then called "Mine.edb", which is where savedContent(New) looks.
    const auto user = openToEdit(OwnBoard, Other, Chosen);
    user->draw();
    user->answer({Yes});
    user->press("m_EditCancelBtn");
    QTRY_VERIFY(!savedContent(New).isEmpty());
    QTRY_VERIFY(user->find("m_EditCancelBtn")->isEnabled());
    const QByteArray first = savedContent(New);

    user->press("m_EditSaveBtn");
    // At another height than the first stroke, so that the content differs from the first save.
    user->draw(300);
    user->answer({Yes});
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(savedContent(New) != first);
    QTRY_COMPARE(filesBelow(dataFolder()), QStringList());
}

// Two work on it at once. Who saves second gets a board of his own, also when his program has ended before.
void TestBoardSaving::savesBesideWhatOthersSaved()
{
    // All three must be open before the first one saves. They start from the same state of the
    // file, and the second and third then find it changed by someone else.
    const auto first = openToEdit(OwnBoard), second = openToEdit(OwnBoard), third = openToEdit(OwnBoard);
    first->draw();
    first->answer({Yes});
    const QByteArray before = savedContent(OwnBoard);
    first->press("closeBtn");
    QTRY_VERIFY(!first->isOpen());
    const QByteArray theirs = savedContent(OwnBoard);
    QVERIFY(theirs != before);

    const QString own = "Rain (Clara Weiss)";
    const auto namesOfOwn = [&] {
        QStringList names;
        for (const CoursewareFolder::File &file : m_files.files())
            names += file.name;
        return names.filter(own);
    };
    second->draw(300);
    second->answer({Yes});
    // Set up before the press, since the signal may come as soon as the window closes. Its last
    // argument is the name that the board got in the cloud.
    QSignalSpy arrived(second->editor(), &EdbEditorPreview::signalUploadCloudSucess);
    second->press("closeBtn");
    QTRY_VERIFY(!second->isOpen());
    QCOMPARE(namesOfOwn(), QStringList(own + ".edb"));
    QCOMPARE(arrived.last().last().toString(), own + ".edb");

    third->draw(250);
    setServer(Refuses);
    third->press("m_EditSaveBtn");
    QTRY_VERIFY(!third->board()->isModified() && third->find("m_EditSaveAsBtn")->isEnabled());
    // Deleted instead of closed, so nothing is asked or cleaned up. The refused board stays behind
    // as a copy, as after a program's end.
    delete third->editor();
    setServer(There);
    const auto back = open(OwnBoard, 0, Sample, {Yes, Yes});
    QTRY_COMPARE(back->questions().size(), 1);
    QTRY_VERIFY(back->find("m_EditSaveBtn")->isEnabled());
    back->press("closeBtn");
    QTRY_VERIFY(!back->isOpen());
    // The board found again conflicts as well, so it becomes a second one beside the user's first.
    // The file itself still holds what the first window saved.
    QCOMPARE(namesOfOwn().size(), 2);
    QCOMPARE(savedContent(OwnBoard), theirs);
    QTRY_COMPARE(filesBelow(dataFolder()), QStringList());
}

// Its program has ended before it was saved for the first time.
void TestBoardSaving::offersANewBoardToOneWindow()
{
    const QString copy = leaveUnsentBoard();
    // Renames the copy to the form used for boards that have no file yet: "new-7-Board.edb",
    // without the id of a file.
    const QString left = QFileInfo(copy).dir().filePath(QString("new-%1-Board.edb").arg(Own));
    QVERIFY(QFile::rename(copy, left));

    auto one = open(New, 0, {}, {No}); // he needs an empty one now
    QTRY_VERIFY(!one->questions().isEmpty());
    one->press("closeBtn");
    QTRY_VERIFY(!one->isOpen());

    // Destroys the window before the next is opened. The assignment would otherwise make the new
    // window while the old one still lives and may hold the board.
    one.reset();
    one = open(New, 0, {}, {Yes});
    QTRY_VERIFY(!one->questions().isEmpty() && !one->board()->isBoardEmpty());
    one->answer({No}); // he has only looked at it
    one->press("closeBtn");
    QTRY_VERIFY(!one->isOpen());

    one.reset();
    one = open(New, 0, {}, {Yes});
    QTRY_VERIFY(!one->questions().isEmpty() && !one->board()->isBoardEmpty());
    // The first window has the board now, so this one must not be offered it. Its no would answer
    // the question if it came after all, and the question would then show in the list.
    const auto other = open(New, 0, {}, {No});
    QTest::qWait(0);
    QVERIFY(other->questions().isEmpty());
    other->answer({});

    one->answer({Yes});
    one->press("closeBtn");
    QVERIFY(confirm(*one));
    QTRY_VERIFY(!one->isOpen());
    QVERIFY(!savedContent(New).isEmpty());
    QCOMPARE(filesBelow(dataFolder()).filter("Board.edb"), QStringList());
}

void TestBoardSaving::goesOnWhileItIsSaved()
{
    // Long enough for a stroke to be drawn while the upload is under way.
    m_uploadTime = 400;
    const auto user = open(New);
    user->draw();
    user->press("m_EditSaveBtn");
    confirm(*user);
    QTRY_VERIFY(user->editor()->findChild<SaveToCloudDiskWidget *>()->isVisible());
    user->draw(300);
    QTRY_VERIFY(!savedContent(New).isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    // The stroke drawn meanwhile isn't part of what has arrived. The board must not count as saved
    // because of that upload.
    QVERIFY(user->board()->isModified());
    const QByteArray first = savedContent(New);

    // It is that file now: no dialog any more.
    m_uploadTime = 2000;
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified());
    user->press("closeBtn");
    user->press("closeBtn"); // the user is impatient
    QVERIFY(user->isOpen());
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(savedContent(New).size() > first.size());
    QTRY_COMPARE(filesBelow(dataFolder()), QStringList());
}

// A copy of them is just being written. Nobody needs it any more, nor waits for it.
void TestBoardSaving::goesAtOnceWithoutItsChanges()
{
    auto user = openToEdit(OwnBoard);
    user->draw();
    // The disk is slow for as long as this object lives. It is made after the stroke and dropped
    // near the end, which lets the waiting write go on.
    auto disk = std::make_unique<SlowDisk>();
    user->answer({No});
    QElapsedTimer time;
    time.start();
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    // The former window is destroyed only after this one has opened. Both steps have to be done
    // while the disk is still busy, which the time below checks.
    user = open(OwnBoard);
    constexpr int AtOnceMs = 10000;
    QVERIFY(time.elapsed() < AtOnceMs);
    // Proves that the slow write was really pending, else the test would show nothing. Once the
    // disk is quick again the late file must vanish as well.
    QVERIFY(!filesBelow(dataFolder()).isEmpty());
    disk.reset();
    QTRY_COMPARE(filesBelow(dataFolder()), QStringList());
    QVERIFY(user->isOpen() && user->questions().isEmpty());
}

void TestBoardSaving::writesOnAfterASave()
{
    const auto user = openToEdit(OwnBoard);
    const QByteArray before = savedContent(OwnBoard);
    user->press("m_textBtn");
    QTest::mouseClick(user->board()->viewport(), Qt::LeftButton, {}, {400, 500});
    // An empty text field is no change yet. The typing below makes it one.
    QVERIFY(!user->board()->isModified());
    QTest::keyClicks(user->board()->viewport(), "Fg");
    // Puts the cursor between the two letters. After the save an "o" is typed there, and "Fog"
    // appears only if the text is still being edited at the same place. A save that ended the
    // editing would lose the letter or put it elsewhere.
    QTest::keyClick(user->board()->viewport(), Qt::Key_Left);
    QVERIFY(user->board()->isModified());
    QMetaObject::invokeMethod(user->editor(), "slotSaveWithScaledImages");
    QTRY_VERIFY(!user->board()->isModified());
    QTest::keyClicks(user->board()->viewport(), "o");
    QVERIFY(user->board()->isModified());

    const auto items = user->board()->snapshot().items;
    QVERIFY(
        std::any_of(items.begin(), items.end(), [](const auto &each) { return each.second.text == "Fog"; }));
    QTRY_VERIFY(savedContent(OwnBoard) != before); // the class gets what is saved
}

// A stick or a folder in the network takes its time.
void TestBoardSaving::savesPicturesThatAreOnTheirWay()
{
    const QTemporaryDir stick;
    const QString photo = stick.filePath("photo.png");
    // A named pipe stands in for a slow medium: whoever opens it to read has to wait until someone
    // writes. The picture arrives only when the other thread gets its signal.
    QCOMPARE(mkfifo(qPrintable(photo), 0600), 0);
    // Shared between the test and the thread, as a failed check returns from the test while the
    // thread may still use it. The thread also waits for a limited time, so that it doesn't hang
    // in such a case.
    const auto pressed = std::make_shared<QSemaphore>();
    const QFuture<bool> arrival = QtConcurrent::run([photo, pressed] {
        pressed->tryAcquire(1, Patience);
        QFile file(photo);
        return file.open(QIODevice::WriteOnly) && QImage(300, 200, QImage::Format_RGB32).save(&file, "PNG");
    });

    const auto user = openToEdit(OwnBoard);
    user->board()->insertImages({{photo, {}}});
    user->draw();
    user->press("m_EditSaveBtn");
    // The save was pressed while the picture was still missing. Had the window waited for it in
    // its own thread, the press would not have come back before the picture.
    QVERIFY(!arrival.isFinished()); // the window goes on meanwhile
    pressed->release();
    QTRY_VERIFY(!user->board()->isModified());
    QVERIFY(arrival.result());
    const auto saved = [this] { return EdbFile::fromBytes(savedContent(OwnBoard)); };
    QTRY_VERIFY(saved() && saved()->hasPictures());
}

void TestBoardSaving::canBeCancelledOnItsWay()
{
    // Long enough to reach the button while the upload still runs.
    m_uploadTime = 4000;
    const auto user = open(New);
    user->draw();
    user->answer({Yes});
    user->press("closeBtn");
    QVERIFY(confirm(*user));
    auto *cancel = user->editor()->findChild<SaveToCloudDiskWidget *>()->findChild<QToolButton *>();
    QTRY_VERIFY(cancel->isVisible() && cancel->isEnabled());
    Pictures::save(user->editor(), "board on its way");
    QTest::mouseClick(cancel, Qt::LeftButton);
    QTRY_VERIFY(user->find("m_EditSaveAsBtn")->isEnabled());
    QVERIFY(user->isOpen());
    // The user stays in the window with his changes, since a cancelled upload counts as no save.
    QVERIFY(user->board()->isModified());
}

// Pictures take a while to save. Who cancels at once has saved all the same.
void TestBoardSaving::goesBackToNothingOlder()
{
    QImage photo(5000, 4000, QImage::Format_RGB32);
    // Noise can't be packed well, so the picture takes long to save and makes a large file. The
    // image has 5000 x 4000 points of 4 bytes, 80,000,000 bytes in all, which are 20,000,000
    // numbers to fill.
    QRandomGenerator::global()->fillRange(reinterpret_cast<quint32 *>(photo.bits()), photo.sizeInBytes() / 4);
    const auto user = openToEdit(OwnBoard);
    const int before = savedContent(OwnBoard).size();
    user->board()->insertPixmap(QPixmap::fromImage(photo));
    QVERIFY(user->board()->snapshot().items.rbegin()->second.isPicture());

    QMetaObject::invokeMethod(user->editor(), "slotSaveWithScaledImages");
    // The save has just begun when the user cancels. Should he be asked, he says no, and the
    // picture must still be in the file: going back means back to the save under way, not to the
    // state before it.
    user->answer({No});
    user->press("m_EditCancelBtn");
    QTRY_VERIFY(!user->board()->isModified() && user->find("m_EditSaveBtn")->isEnabled());
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(savedContent(OwnBoard).size() > before + 100000);
}

void TestBoardSaving::keepsBoardsOfOneNameApart()
{
    // Refused boards stay here, so the files of both windows can be counted.
    setServer(Refuses);
    const auto one = openToEdit(OwnBoard);
    const auto other = openToEdit(OwnBoard, Other);
    one->draw();
    // Three strokes against one, so that the two boards differ in content although their names are
    // the same.
    for (int y : {200, 300, 400})
        other->draw(y);
    for (const auto &user : {one.get(), other.get()}) {
        user->press("m_EditSaveBtn");
        QTRY_VERIFY(!user->board()->isModified());
    }
    // Of each the saved board and the copy.
    const QStringList files = filesBelow(dataFolder());
    QCOMPARE(files.filter("Rain.edb").size(), 4);
    QCOMPARE(files.filter("99-7-").size(), 1);

    one->press("closeBtn");
    QTRY_VERIFY(one->find("m_EditCancelBtn")->isEnabled());
    QVERIFY(one->isOpen());
    // The cloud refuses again, so the window stays open. The attempt must neither add a file nor
    // take one from the other board.
    QCOMPARE(filesBelow(dataFolder()), files);
}

void TestBoardSaving::survivesItsProgram_data()
{
    QTest::addColumn<QString>("when");
    QTest::newRow("while it saves") << "saving";
    QTest::newRow("while it asks whether to save") << "asked";
}

// Killed at any moment, it leaves a whole board.
void TestBoardSaving::survivesItsProgram()
{
    QFETCH(QString, when);
    QProcess program;
    // Starts this program itself, which then runs saveUntilKilled(). It uses the same data folder,
    // and init() has emptied that, so a file found there comes from the other process.
    program.start(QCoreApplication::applicationFilePath(), {SaveUntilKilled, sampleAddress(), when});
    QDir cache(dataFolder().filePath("CloudEdb/CacheFile"));
    QTRY_VERIFY(!filesBelow(cache).filter("99-7-").isEmpty());
    // Ends the process at once, without a chance to tidy up. It may be in the middle of a write.
    program.kill();
    QVERIFY(program.waitForFinished());
    // Besides the copy there is at least the saved board of the dead program, in a folder of its
    // own.
    QVERIFY(filesBelow(cache).size() > 1);

    const auto user = open(OwnBoard, Other, Sample, {Yes});
    QTRY_VERIFY(!user->questions().isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    user->press("m_EditSaveBtn");
    user->draw();
    QVERIFY(user->board()->isModified());
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified());
    QCOMPARE(cache.entryList(QDir::Dirs | QDir::NoDotAndDotDot).size(), 1); // that of the dead one is gone
}

void TestBoardSaving::takesAnyName_data()
{
    QTest::addColumn<QString>("name");
    QTest::newRow("above") << "../../../x.edb";
    QTest::newRow("without suffix") << "Lesson 1.5";
    // 90 characters look harmless, but each takes 3 bytes in UTF-8. That makes 270 bytes, above
    // the 255 that common file systems allow for a name.
    QTest::newRow("long") << QString(90, QChar(0x677f));
    QTest::newRow("no name") << "..";
}

void TestBoardSaving::takesAnyName()
{
    QFETCH(QString, name);
    m_uploadTime = 1000; // what is kept here goes once it has arrived
    const auto user = openToEdit(OwnBoard, 0, name);
    user->draw();
    user->answer({Yes});
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified());
    QVERIFY(user->questions().isEmpty()); // no trouble
    const auto kept = [] { return filesBelow(dataFolder().filePath("CloudEdb/CacheFile")); };
    QTRY_COMPARE(kept().filter(QRegularExpression("^\\d+-\\d+-.*\\.edb$")).size(), 1); // it has its name last
    // Nothing may lie in the data folder outside the cache. A name with "../" that was used as it
    // is would lead out of it.
    QCOMPARE(filesBelow(dataFolder()), kept());
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QTRY_COMPARE(filesBelow(dataFolder()), QStringList());
}

void TestBoardSaving::saysWhatCannotBeWritten_data()
{
    QTest::addColumn<int>("board");
    QTest::addColumn<bool>("isFull"); // or a folder, or a file, is in the way
    QTest::newRow("local, full") << int(OfThisComputer) << true;
    QTest::newRow("local, folder") << int(OfThisComputer) << false;
    QTest::newRow("own, full") << int(OwnBoard) << true;
    QTest::newRow("own, no folder") << int(OwnBoard) << false;
}

void TestBoardSaving::saysWhatCannotBeWritten()
{
    QFETCH(int, board);
    QFETCH(bool, isFull);
    const auto user = openToEdit(Kind(board));
    user->draw();
    const QByteArray before = savedContent(Kind(board));
    const QString inTheWay = dataFolder().path();
    // A folder with something in it stands where the file should go, so the new file can't take
    // its place.
    if (!isFull && board == OfThisComputer) {
        QFile::remove(m_folder.filePath("Here.edb"));
        QVERIFY(QDir(m_folder.path()).mkpath("Here.edb/with content"));
    } else if (!isFull) {
        // The data folder itself becomes a plain file here. No folder can then be made below it,
        // and the cache has nowhere to write.
        QVERIFY(QDir().mkpath(QFileInfo(inTheWay).path()));
        QDir(inTheWay).removeRecursively();
        QVERIFY(QFile(inTheWay).open(QIODevice::WriteOnly));
    }
    {
        // The disk is full only within this block. The wait for both questions, whether to save
        // and the message of the failure, belongs inside, or the write could still succeed after
        // the block has ended.
        const auto full = isFull ? std::make_unique<FullDisk>(20) : nullptr;
        user->answer({Yes, QMessageBox::Ok});
        user->press("closeBtn");
        QTRY_COMPARE(user->questions().size(), 2);
    }
    QVERIFY(user->isOpen());
    QVERIFY(user->board()->isModified());
    // Only with a full disk is the old file still there to compare. In the other rows it, or the
    // folder of the cache, was replaced above.
    if (isFull)
        QCOMPARE(savedContent(Kind(board)), before);
    // Both lines run for every row. The first leaves a real folder alone and the second a plain
    // file, so they undo just what was put in the way.
    QFile::remove(inTheWay);
    QDir(m_folder.filePath("Here.edb")).removeRecursively();

    // With room again all goes well, and the window doesn't close by itself.
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified());
    QTest::qWait(50);
    QVERIFY(user->isOpen());
}

void TestBoardSaving::asksWhenAnotherProgramHasSaved()
{
    const QByteArray theirs = "another program's";
    const auto user = openToEdit(OfThisComputer);
    user->draw();
    QVERIFY(WholeFile::write(m_folder.filePath("Here.edb"), theirs));
    // A no must leave the other program's file and keep the board changed. The yes then writes
    // over it, and from there on the file is the editor's own again.
    for (const auto answer : {No, Yes}) {
        user->answer({answer});
        user->press("m_EditSaveBtn");
        QTRY_COMPARE(user->board()->isModified(), answer == No);
        QCOMPARE(savedContent(OfThisComputer) == theirs, answer == No);
    }
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified());
    // The one question is that of the yes. Had the save after the new stroke asked again, there
    // would be two.
    QCOMPARE(user->questions().size(), 1); // since the last answer
}

void TestBoardSaving::replacesOnlyWhenTold()
{
    const QByteArray before = savedContent(OwnBoard);
    const auto user = open(New);
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(dialogOf(*user));
    // First into a folder below the disk, then back to the disk itself. The second round shows
    // that the choice can be changed, and ends where the sample lies, so that its name is taken.
    for (const QString folder : {"My cloud disk/Homework", "My cloud disk"}) {
        pressIn(dialogOf(*user), "chooseFolder");
        // The folder window goes away by itself after its signal. The pointer turns null then,
        // which the last line of the loop waits for.
        const QPointer<CloudFolderSelectWidget> folders
            = dialogOf(*user)->findChild<CloudFolderSelectWidget *>();
        auto *tree = folders->findChild<QTreeWidget *>();
        QTRY_VERIFY(tree->isVisible());
        QTreeWidgetItem *disk = tree->topLevelItem(0);
        tree->setCurrentItem(folder.contains('/') ? disk->child(1) : disk);
        Pictures::save(folders->window(), "board folders");
        emit folders->signalOk();
        QCOMPARE(dialogOf(*user)->findChild<QLabel *>("folder")->text(), folder);
        QTRY_VERIFY(!folders);
    }

    dialogOf(*user)->findChild<QLineEdit *>("fileName")->setText(Sample); // some type the suffix, too
    user->answer({No});
    pressIn(dialogOf(*user), "save");
    QTRY_VERIFY(!user->questions().isEmpty());
    // Gives a wrong save time to happen before the content is compared.
    QTest::qWait(50);
    QVERIFY(dialogOf(*user));
    QCOMPARE(dialogOf(*user)->focusWidget()->objectName(), "fileName"); // he types another name
    QCOMPARE(savedContent(OwnBoard), before);

    user->answer({Yes});
    pressIn(dialogOf(*user), "save");
    QTRY_VERIFY(savedContent(OwnBoard) != before);
    QTRY_VERIFY(!user->board()->isModified());
}

// A name with a dot in front would hide the file.
void TestBoardSaving::staysInSightUnderAnyName()
{
    const auto user = open(New);
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(dialogOf(*user));
    dialogOf(*user)->findChild<QLineEdit *>("fileName")->setText(".rain");
    pressIn(dialogOf(*user), "save");
    const auto isListed = [this] {
        const QVector<CoursewareFolder::File> files = m_files.files();
        return std::any_of(files.begin(), files.end(),
            [](const CoursewareFolder::File &file) { return file.name.endsWith(".rain.edb"); });
    };
    QTRY_VERIFY(isListed());
}

void TestBoardSaving::savesAsSomethingElse_data()
{
    QTest::addColumn<int>("type");
    QTest::addColumn<QByteArray>("start");
    // Called before init() runs for the row, so the sample may be as the test before left it. Only
    // the first four bytes are used, which mark the format.
    QTest::newRow("board") << 0 << savedContent(OwnBoard).left(4);
    QTest::newRow("picture") << 1 << QByteArray("\x89PNG");
    QTest::newRow("PDF") << 2 << QByteArray("%PDF");
}

void TestBoardSaving::savesAsSomethingElse()
{
    QFETCH(int, type);
    const auto user = openToEdit(OwnBoard);
    QPixmap picture(300, 200);
    picture.fill(Qt::yellow);
    user->board()->insertPixmap(picture);
    chooseSaveAs(*user);
    QTRY_VERIFY(dialogOf(*user));
    QCOMPARE(WidgetAudit::faults(dialogOf(*user)), QStringList());
    Pictures::save(dialogOf(*user), "board save as");
    // The type of the row is the position of its button in the dialog: 0 for a board, 1 for a
    // picture, 2 for PDF.
    dialogOf(*user)->findChildren<QRadioButton *>().at(type)->click();
    confirm(*user);
    const auto content = [&] {
        for (const CoursewareFolder::File &file : m_files.files()) {
            // The suffix differs with the type, so only the start of the name is compared.
            if (file.name.startsWith(Chosen))
                return contentOf(file.path);
        }
        return QByteArray();
    };
    QTRY_VERIFY(!content().isEmpty());
    QTEST(content().left(4), "start");
    QTRY_VERIFY(user->find("m_EditSaveAsBtn")->isEnabled());
    QCOMPARE(user->board()->isModified(), type != 0); // no board has the picture
}

void TestBoardSaving::goesOnUnderItsNewName_data()
{
    QTest::addColumn<int>("board");
    QTest::newRow("saved as another") << int(OwnBoard);
    QTest::newRow("from a chat") << int(Shared);
    QTest::newRow("another user's in the cloud disk") << int(Theirs);
}

// The former one stays as it was, whatever the user does next.
void TestBoardSaving::goesOnUnderItsNewName()
{
    QFETCH(int, board);
    const QByteArray former = savedContent(OwnBoard);
    const auto user = openToEdit(Kind(board));
    user->draw();
    // The user may write to his own file, so he has to ask for another one. Boards of others lead
    // to the dialog with a plain save.
    if (board == OwnBoard)
        chooseSaveAs(*user);
    else
        user->press("m_EditSaveBtn");
    // Starts to listen before the dialog is confirmed, so that events from the start of the save
    // are caught, too.
    const QSignalSpy events(KvoTrack::instance(), &KvoTrack::tracked);
    QVERIFY(confirm(*user));
    QTRY_VERIFY(!savedContent(New).isEmpty() && user->find("m_EditCancelBtn")->isEnabled());
    QVERIFY(!events.isEmpty());
    for (const QVariantList &event : events) // also once it has arrived: only a new board is "新建"
        QCOMPARE(event.last().toMap()["operation_type"].toString(), "保存至云盘");
    QVERIFY(user->editor()->windowTitle().startsWith(Chosen));
    const QByteArray first = savedContent(New);
    const size_t drawn = user->board()->snapshot().items.size();

    // Back to the last save.
    user->draw(300);
    user->answer({No});
    user->press("m_EditCancelBtn");
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled() && !user->board()->isModified());
    // The stroke since the save is gone and the one before it is still there. Going back leads to
    // the new file's content, not to that of the former board.
    QCOMPARE(user->board()->snapshot().items.size(), drawn);

    user->press("m_EditSaveBtn");
    user->draw(300);
    user->answer({Yes});
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(savedContent(New).size() > first.size());
    QCOMPARE(savedContent(OwnBoard), former);
}

void TestBoardSaving::asksOnceForWhatItMayReplace()
{
    const auto user = openToEdit(Theirs);
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(dialogOf(*user));
    dialogOf(*user)->findChild<QLineEdit *>("fileName")->setText(Sample);
    user->answer({Yes});
    pressIn(dialogOf(*user), "save");
    QTRY_VERIFY(!user->board()->isModified() && user->find("m_EditSaveAsBtn")->isEnabled());

    const QByteArray first = savedContent(OwnBoard);
    user->draw(300);
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(savedContent(OwnBoard).size() > first.size());
}

void TestBoardSaving::tellsTheNameThatItGot()
{
    const QString replaced = "Why?"; // on its way it lies here under another name
    // Puts two files into the cloud directly, without a request over the network: a colleague's
    // "Mine.edb" and the user's own "Why?.edb". The first forces a number into the new name, the
    // second can be replaced.
    for (const auto &[owner, name] : {std::pair(Colleague, Chosen), std::pair(Own, replaced)}) {
        CloudRequest request;
        request.path = CloudApi::UploadFile;
        request.fields = {{"UID", QString::number(owner)}, {"fileName", name + ".edb"}};
        m_files.answer(request);
    }
    const auto user = openToEdit(OwnBoard);
    user->draw();
    chooseSaveAs(*user);
    QVERIFY(confirm(*user));
    QTRY_COMPARE(user->editor()->windowTitle(), Chosen + "(1).edb"); // a colleague's board has the chosen one

    QTRY_VERIFY(user->find("m_EditSaveAsBtn")->isEnabled() && !dialogOf(*user));
    user->draw(300);
    chooseSaveAs(*user);
    QTRY_VERIFY(dialogOf(*user));
    dialogOf(*user)->findChild<QLineEdit *>("fileName")->setText(replaced);
    user->answer({Yes});
    pressIn(dialogOf(*user), "save");
    QTRY_COMPARE(user->editor()->windowTitle(), replaced + ".edb");
    // The question shows the name with "_" in place of "?", while the title of the window gets the
    // name as the cloud has it.
    QVERIFY2(user->questions().first().contains("Why_.edb"), qPrintable(user->questions().first()));
}

void TestBoardSaving::savesAFileUnderAnotherName()
{
    const auto user = openToEdit(OfThisComputer);
    const QByteArray before = savedContent(OfThisComputer);
    user->draw();
    chooseSaveAs(*user);
    const QString path = m_folder.filePath("There.edb");
    QVERIFY(chooseFile(*user, path));
    QTRY_VERIFY(!contentOf(path).isEmpty());
    // Time for a wrong write to the former file to show up before the comparison.
    QTest::qWait(50);
    QCOMPARE(savedContent(OfThisComputer), before);
    QTRY_VERIFY(!user->board()->isModified()); // the user goes on in that one
    const QByteArray first = contentOf(path);
    user->draw(300);
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(contentOf(path).size() > first.size());
    QCOMPARE(savedContent(OfThisComputer), before);
}

void TestBoardSaving::copiesAFileIntoTheCloud()
{
    const auto user = open(OfThisComputer);
    QTRY_VERIFY(user->find("btnSaveToCloud")->isEnabled());
    // The press doesn't return until a folder was chosen, so the choice has to come from a timer
    // that fires meanwhile. It looks every 10 ms for the window with the folders and accepts it as
    // it is.
    QTimer picker;
    picker.callOnTimeout([&] {
        if (auto *folders = user->editor()->findChild<CloudFolderSelectWidget *>())
            emit folders->signalOk();
    });
    picker.start(10);
    user->press("btnSaveToCloud");
    picker.stop();
    QTRY_VERIFY(user->find("btnSaveToCloud")->isEnabled());
    QStringList names;
    for (const CoursewareFolder::File &file : m_files.files())
        names += file.name;
    // The board is called "Rain.edb" in this window though its file is Here.edb. That name is
    // taken in the cloud, so the copy gets a number.
    QVERIFY(names.contains("Rain(1).edb")); // it takes nobody's place
    QTRY_COMPARE(filesBelow(dataFolder()).filter("Rain"), QStringList());
}

void TestBoardSaving::goesToTheRightDisk_data()
{
    QTest::addColumn<bool>("isForClass");
    QTest::addColumn<int>("source");
    QTest::addColumn<QString>("folder");
    QTest::addColumn<QString>("place"); // school and class
    QTest::addColumn<QString>("edit"); // the request that replaces the file later
    QTest::newRow("own") << false << int(FileKey::OwnDisk) << "My cloud disk/Earth science"
                         << "0 0" << CloudApi::EditFile;
    QTest::newRow("class") << true << 0 << "Files of the class"
                           << "0 5" << CloudApi::EditFile;
    QTest::newRow("school") << false << int(FileKey::OrganisationDisk) << "To work with"
                            << "1 0" << CloudApi::EditOrganisationFile;
}

void TestBoardSaving::goesToTheRightDisk()
{
    QFETCH(bool, isForClass);
    QFETCH(int, source);
    QFETCH(QString, edit);
    FileKey key(FileKey::CloudFile, 0, Own, Own, true, isForClass, isForClass ? 5 : 0, source);
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->sid = 1;
    const BoardUser user(new EdbEditorPreview(key, nullptr));
    user.editor()->setFolderId(source == FileKey::OrganisationDisk ? 21 : 11);
    user.editor()->show();
    // The cloud's list of requests may hold those of earlier tests, so the count is compared with
    // this one.
    const int before = m_cloud->requests(edit).size();

    user.draw();
    user.press("m_EditSaveBtn");
    QTRY_VERIFY(dialogOf(user));
    QTEST(dialogOf(user)->findChild<QLabel *>("folder")->text(), "folder");
    QVERIFY(confirm(user));
    QTRY_VERIFY(user.find("m_EditSaveBtn")->isEnabled());
    // The first save is a new upload and has to name the place. The later one goes to the address
    // in "edit", which depends on the disk.
    const QMap<QString, QString> sent = m_cloud->requests(CloudApi::UploadFile).last().fields;
    QTEST(sent["sid"] + ' ' + sent["courseId"], "place");
    for (const QJsonValue &file : m_files.listing(Own)) // as the user finds it
        QCOMPARE(file["isRecent"].toBool(), file["fileName"].toString() == Chosen + ".edb");

    user.draw(300);
    user.press("m_EditSaveBtn");
    QTRY_VERIFY(!user.board()->isModified());
    user.press("closeBtn");
    QTRY_VERIFY(!user.isOpen());
    // The save by hand sent one request. Closing afterwards must not send another, since nothing
    // has changed.
    QCOMPARE(m_cloud->requests(edit).size(), before + 1);
    QVERIFY(m_cloud->requests(edit).last().headers.contains("if-match")); // else it replaces others' changes
}

void TestBoardSaving::savesWithoutTheNameOfItsFolder()
{
    // The cloud's answer with the name comes far too late for this test, so the dialog has to open
    // without it.
    m_folderTime = 2 * Patience;
    const auto user = open(New);
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(dialogOf(*user));
    QCOMPARE(dialogOf(*user)->findChild<QLabel *>("folder")->text(), "My cloud disk");
    dialogOf(*user)->setCloudDiskSaveFolderInfo(11, false, 0, "Chosen folder"); // as he does in the dialog
    QVERIFY(confirm(*user));
    QTRY_VERIFY(!savedContent(New).isEmpty());
    QTRY_VERIFY(user->find("m_EditSaveAsBtn")->isEnabled());
    chooseSaveAs(*user);
    QTRY_VERIFY(dialogOf(*user));
    // The name chosen in the dialog is used again for the next save, although the cloud has still
    // not said what the folder is called.
    QCOMPARE(dialogOf(*user)->findChild<QLabel *>("folder")->text(), "Chosen folder");
}

// Who goes on may draw its solution.
void TestBoardSaving::proposesTheClassForTheTaskAlone()
{
    const auto user = open(New);
    user->editor()->setFolderId(CloudApi::HomeworkFolder);
    user->draw();
    // After the refusal the class's folder is proposed once more. After the save that arrived, the
    // next copy may be the user's solution, and the proposal goes back to his own disk, with 0 as
    // the folder.
    for (const Server server : {Refuses, There}) { // what didn't arrive is no task yet
        setServer(server);
        chooseSaveAs(*user);
        QTRY_VERIFY(dialogOf(*user));
        QCOMPARE(dialogOf(*user)->findChild<QLabel *>("folder")->text(), "My cloud disk/Homework");
        QVERIFY(confirm(*user));
        QTRY_VERIFY(user->find("m_EditSaveAsBtn")->isEnabled());
    }
    chooseSaveAs(*user);
    QTRY_VERIFY(dialogOf(*user));
    QCOMPARE(dialogOf(*user)->findChild<QLabel *>("folder")->text(), "My cloud disk");
    QCOMPARE(dialogOf(*user)->getCloudDiskSaveFolderId(), 0ULL);
}

// Whatever is under way finds nobody any more.
void TestBoardSaving::goesWhileItIsAsked()
{
    m_uploadTime = 100;
    // Destroys the window one step later each time: right after the press, with the dialog open,
    // after "save" was clicked, and once a request has reached the cloud.
    for (int step = 0; step < 4; ++step) {
        auto user = open(New);
        user->draw();
        user->press("m_EditSaveBtn");
        if (step > 0)
            QTRY_VERIFY(dialogOf(*user));
        if (step > 1)
            pressIn(dialogOf(*user), "save");
        if (step > 2)
            QTRY_VERIFY(!m_cloud->requests(CloudApi::UploadFile).isEmpty());
        user.reset();
        // Longer than the 100 ms of the upload, so that a late answer would meet the destroyed
        // window within this test.
        QTest::qWait(150);
        QCOMPARE(filesBelow(dataFolder()), QStringList());
    }
}

void TestBoardSaving::handsOutPictureAndFile()
{
    const auto user = open(OwnBoard);
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    const QSignalSpy shared(user->editor(), &EdbEditorPreview::signalShareFile);
    user->press("m_shareBtn");
    auto *popup = user->editor()->findChild<KvoShareWidget *>();
    QTRY_VERIFY(!m_cloud->requests(CloudApi::UploadBlackboardPicture).isEmpty());
    const QByteArray sent = m_cloud->requests(CloudApi::UploadBlackboardPicture).last().body;
    QCOMPARE(QImage::fromData(sent).width(), 795);
    QTest::qWait(200);
    Pictures::save(popup, "board share");
    emit popup->signalShareToZembra();
    QCOMPARE(shared.count(), 1);
    QTest::keyClick(popup, Qt::Key_Escape);
    QTRY_VERIFY(!user->editor()->findChild<KvoShareWidget *>());

    user->press("m_downloadBtn");
    const QString path = m_folder.filePath("Downloaded.edb");
    QVERIFY(chooseFile(*user, path));
    // The arrow beside the button appears when the file has been written. The button then means
    // "Open" instead of downloading again.
    QTRY_VERIFY(user->find("m_dropdownBtn")->isVisible());
    QCOMPARE(contentOf(path), savedContent(OwnBoard));
    Pictures::save(user->editor(), "board downloaded");
    QCOMPARE(user->find("m_downloadBtn")->toolTip(), QString("Open"));

    // What was downloaded isn't the board any more.
    user->press("m_EditSaveBtn");
    user->draw();
    user->answer({Yes});
    user->press("m_EditCancelBtn");
    // The new content makes the downloaded file out of date, so the arrow has to go and the button
    // downloads once more.
    QTRY_VERIFY(!user->isEditing() && !user->find("m_dropdownBtn")->isVisible());
    user->press("m_downloadBtn");
    QVERIFY(chooseFile(*user, m_folder.filePath("Downloaded again.edb")));
    QTRY_VERIFY(user->find("m_dropdownBtn")->isVisible());
    QCOMPARE(contentOf(m_folder.filePath("Downloaded again.edb")), savedContent(OwnBoard));
    QVERIFY(savedContent(OwnBoard) != contentOf(path));

    // Nor is there anything to open once the user has removed it.
    QVERIFY(QFile::remove(m_folder.filePath("Downloaded again.edb")));
    user->press("m_downloadBtn");
    QVERIFY(chooseFile(*user, m_folder.filePath("Downloaded anew.edb")));
}

void TestBoardSaving::downloadsWhileChangesAreOnTheirWay()
{
    m_uploadTime = 300;
    const auto user = open(OwnBoard);
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    const QByteArray before = savedContent(OwnBoard);
    user->press("m_EditSaveBtn");
    user->draw();
    user->answer({Yes});
    user->press("m_EditCancelBtn");
    QTRY_VERIFY(!user->isEditing());
    // The upload still runs at this press. The file dialog must outlast its end, which the next
    // line waits for, and then still lead to a download.
    user->press("m_downloadBtn");
    QTRY_VERIFY(savedContent(OwnBoard) != before && user->find("m_EditCancelBtn")->isEnabled());
    QVERIFY(chooseFile(*user, m_folder.filePath("Downloaded meanwhile.edb")));
    QTRY_VERIFY(user->find("m_dropdownBtn")->isVisible());
}

void TestBoardSaving::sharesWithAChat()
{
    CoursewarePreviewMgr manager;
    manager.previewFile(sampleId(), Own, Sample, false, 0, 1, FileKey::OwnDisk, nullptr, 0, 0, 0, 0, {}, {},
        {}, 1, 0, 0, 0, 0, 0, {}, 0, 0, 0);
    EdbEditorPreview *editor = nullptr;
    // The manager makes the window itself, so it is found as the active one. The assignment is
    // repeated with each try until such a window is there.
    QTRY_VERIFY((editor = qobject_cast<EdbEditorPreview *>(QApplication::activeWindow())));
    const BoardUser user(editor);
    QTRY_VERIFY(user.find("m_shareBtn")->isEnabled());
    user.press("m_shareBtn");
    emit editor->findChild<KvoShareWidget *>()->signalShareToZembra();

    auto *chats = editor->findChild<ChatSelectWidget *>();
    QVERIFY(chats);
    QCOMPARE(QApplication::activeModalWidget(), chats->window()); // not the popup below it
    auto *list = chats->findChild<QTreeWidget *>();
    QTRY_VERIFY(list->isVisible());
    QTest::mouseClick(
        list->viewport(), Qt::LeftButton, {}, list->visualItemRect(list->topLevelItem(0)).center());
    emit chats->signalOk();
    // The first chat was selected by a click on its row, so exactly one request has to go out.
    QTRY_COMPARE(m_cloud->requests(CloudApi::ShareToChats).size(), 1);
}

// "Cancel" leaves them on a board of somebody else, whose file stays as it is.
void TestBoardSaving::saysWhenTheFileLacksChanges()
{
    const FileKey key(
        FileKey::HomeworkFile, sampleId(), Colleague, Colleague, true, false, 0, FileKey::OwnDisk);
    BoardUser user(new EdbEditorPreview(key, Sample, true, nullptr));
    user.editor()->show();
    user.editor()->openEdb(sampleAddress(), Colleague, sampleId());
    QTRY_VERIFY(user.find("m_EditSaveBtn")->isEnabled());
    user.press("m_EditSaveBtn");
    user.draw();
    user.press("m_EditCancelBtn");

    const QSignalSpy shared(user.editor(), &EdbEditorPreview::signalShareFile);
    user.press("m_shareBtn");
    auto *popup = user.editor()->findChild<KvoShareWidget *>();
    QVERIFY(popup);
    // The no stops the first attempt, the yes lets the second one through without the changes.
    // Each attempt therefore asks once, which makes two questions for a single signal.
    user.answer({No, Yes});
    emit popup->signalShareToZembra();
    QCOMPARE(shared.size(), 0);
    emit popup->signalShareToZembra();
    QCOMPARE(shared.size(), 1);
    QCOMPARE(user.questions().size(), 2);
    QTest::keyClick(popup, Qt::Key_Escape);

    user.answer({No, Yes});
    user.press("m_downloadBtn");
    user.press("m_downloadBtn");
    const QString path = m_folder.filePath("Downloaded without changes.edb");
    QVERIFY(chooseFile(user, path));
    QTRY_VERIFY(user.find("m_dropdownBtn")->isVisible());
    QCOMPARE(user.questions().size(), 2);
}

void TestBoardSaving::handsInHomework_data()
{
    QTest::addColumn<int>("server");
    QTest::addColumn<bool>("isOpenedAgain");
    QTest::newRow("taken") << int(There) << false;
    QTest::newRow("refused, and opened again") << int(Refuses) << true;
    QTest::newRow("refused, and tried again") << int(Refuses) << false;
}

// The desktop uploads it, and clears what the editor has left.
void TestBoardSaving::handsInHomework()
{
    QFETCH(int, server);
    QFETCH(bool, isOpenedAgain);
    CoursewarePreviewMgr manager;
    const HomeworkBoards desktop(manager);
    const QSignalSpy notices(&desktop, &HomeworkBoards::notice);
    const QByteArray before = savedContent(Homework);

    const auto user = openToEdit(Homework);
    // Passes the editor's signal on to the manager, as the editor was not opened through it here.
    // HomeworkBoards gets the board from there.
    connect(user->editor(), &EdbEditorPreview::signalSaveHomeworkEdb, &manager,
        &ICoursewareMgr::signalSaveHomeworkEdb);
    user->draw();
    user->press("m_EditSaveBtn");
    QTRY_VERIFY(!user->board()->isModified());
    setServer(Server(server));
    user->press("closeBtn");
    // A notice comes in both cases, whether the board was taken or refused. What differs is the
    // content in the cloud and the copy that is still offered.
    QTRY_COMPARE(notices.size(), 1);
    QCOMPARE(savedContent(Homework) != before, server == There);
    const auto offered = [this] { return BoardCache(BoardCache::Homework).unsentBoard(sampleId()); };
    QCOMPARE(offered().isEmpty(), server == There);
    if (server == There)
        return;

    // Lists the file as one that the cloud calls handed in, and reads what withWaiting() makes of
    // it. While the new board hasn't arrived it must say "waiting", although an older one may have
    // been handed in.
    const auto noteAfter = [this](const char *note) {
        const QJsonObject listed{
            {"userFileId", qint64(sampleId())}, {"places", QJsonObject{{"homework", note}}}};
        return HomeworkBoards::withWaiting({listed}).first()["places"]["homework"].toString();
    };
    QCOMPARE(noteAfter("handedIn"), "waiting");
    if (!isOpenedAgain) {
        setServer(There);
        // Nobody presses anything here. The second notice has to come from the desktop's own next
        // attempt.
        QTRY_COMPARE(notices.size(), 2);
        QVERIFY(notices[1][0].toString().startsWith(QString::fromUtf8("“") + Sample)); // its own name
        QVERIFY(savedContent(Homework) != before);
        QVERIFY(offered().isEmpty());
        QCOMPARE(noteAfter("handedIn"), "handedIn");
        return;
    }
    const auto later = open(Homework, 0, Sample, {Yes});
    connect(later->editor(), &EdbEditorPreview::signalSaveHomeworkEdb, &manager,
        &ICoursewareMgr::signalSaveHomeworkEdb);
    // With the yes the student's board is opened from the copy. While he works on it the desktop
    // has to leave that copy alone, even though the cloud is back.
    QTRY_VERIFY(!later->questions().isEmpty());
    setServer(There);
    QTRY_VERIFY(later->find("m_EditSaveBtn")->isEnabled());
    later->press("m_EditSaveBtn");
    QTest::qWait(6000); // his own copy isn't handed in while he writes on
    QCOMPARE(notices.size(), 1);
    later->draw();
    later->answer({Yes});
    later->press("closeBtn");
    QTRY_COMPARE(notices.size(), 2);
    QVERIFY(notices.last().first().toString().contains(QString::fromUtf8("“") + Sample)); // its own name
    QVERIFY(savedContent(Homework) != before);
    const BoardCache next(BoardCache::Homework);
    QVERIFY(next.unsentBoard(sampleId()).isEmpty());
    QVERIFY(QDir(next.folder()).isEmpty());
}

// On "Edit", in whose place "Save" comes.
void TestBoardSaving::handsInNothingForADoubleClick()
{
    const auto user = openToEdit(Homework);
    const QSignalSpy handedIn(user->editor(), &EdbEditorPreview::signalSaveHomeworkEdb);
    // openToEdit() has just pressed "Edit", so this is the second half of a double click. It lands
    // on the same button, which means "Save" by now, and must neither save nor end the editing.
    QTest::mouseDClick(user->find("m_EditSaveBtn"), Qt::LeftButton);
    QTest::mouseRelease(user->find("m_EditSaveBtn"), Qt::LeftButton);
    QVERIFY(user->isEditing());
    user->press("closeBtn");
    QTRY_VERIFY(!user->isOpen());
    QVERIFY(handedIn.isEmpty());
}

// The student has opened the board again, and saved it, while the former one was on its way.
void TestBoardSaving::keepsHomeworkThatIsNewer()
{
    CoursewarePreviewMgr manager;
    const HomeworkBoards desktop(manager);
    const QSignalSpy notices(&desktop, &HomeworkBoards::notice);
    const QString path = m_folder.filePath("saved.edb");
    const QString copy = m_folder.filePath("copy.edb");
    const auto write = [](const QString &path, const char *content) {
        QFile file(path);
        QVERIFY(file.open(QIODevice::WriteOnly));
        file.write(content);
    };
    write(path, "former");
    write(copy, "former");
    // Hands over both files while they are equal. The upload runs on from here, and the copy is
    // overwritten before its end.
    emit manager.signalSaveHomeworkEdb(QString::number(sampleId()), path, copy);
    QThread::msleep(20); // a file system's time has steps
    write(copy, "newer");
    QTRY_COMPARE(notices.size(), 1);
    // What was sent is the former board. The copy no longer matches it, so it must not be removed
    // along with it.
    QCOMPARE(savedContent(Homework), "former");
    QCOMPARE(contentOf(copy), "newer");
}

void TestBoardSaving::handsInWhatItsProgramHasLeft_data()
{
    QTest::addColumn<int>("server");
    QTest::newRow("it never arrived") << int(Refuses);
    QTest::newRow("it has arrived, and nobody heard so") << int(There);
}

// A slow line still sends the board when the program dies.
void TestBoardSaving::handsInWhatItsProgramHasLeft()
{
    QFETCH(int, server);
    const QString path = m_folder.filePath("sent/" + Sample);
    const QString copy = m_folder.filePath("1-7-" + Sample);
    for (const QString &file : {path, copy})
        QVERIFY(QDir().mkpath(QFileInfo(file).path()) && WholeFile::write(file, "mine"));
    // Counts the requests that came in, whether they were refused or not.
    const auto arrived = [this] { return m_cloud->requests("desktop/homework").size(); };
    const int before = arrived();
    // The answer is still outstanding when the process is killed. In the row where the cloud is
    // there, the board has then been stored without the program knowing.
    m_uploadTime = 10 * Patience;
    setServer(Server(server));
    QProcess program;
    program.start(QCoreApplication::applicationFilePath(),
        {HandInUntilKilled, m_cloud.address(), QString::number(sampleId()), path, copy});
    // The first request must have come in before the cloud gets quick and willing again, as that
    // change is meant for the second attempt.
    QTRY_COMPARE(arrived(), before + 1);
    m_uploadTime = 0;
    setServer(There);

    CoursewarePreviewMgr manager;
    const HomeworkBoards another(manager); // leaves it to that program
    program.kill();
    QVERIFY(program.waitForFinished());
    // Made after the other process is gone, so this one has to find the board that was left and
    // hand it in.
    const HomeworkBoards next(manager);
    const QSignalSpy notices(&next, &HomeworkBoards::notice);
    QTRY_COMPARE(notices.size(), 1);
    // One request from the killed program and one from the last object. A third would mean that
    // the one made in between had sent the board as well.
    QCOMPARE(arrived(), before + 2);
    QCOMPARE(savedContent(Homework), "mine");
    // In the second row the same homework was handed in twice. It must still count as one.
    QCOMPARE(HandedIn::all().size(), 1);
    QVERIFY(!QFile::exists(path) && !QFile::exists(copy));
}

int main(int argc, char *argv[])
{
    QApplication application(argc, argv);
    // Both checks come before the test object is made, so a process that is to be killed sets up
    // no cloud of its own. mid(2) drops the program and the switch, which leaves the address as
    // the first argument.
    if (QApplication::arguments().value(1) == HandInUntilKilled)
        return handInUntilKilled(QApplication::arguments().mid(2));
    if (QApplication::arguments().value(1) == SaveUntilKilled)
        return saveUntilKilled(
            QApplication::arguments().value(2), QApplication::arguments().value(3) == QLatin1String("asked"));
    TestBoardSaving test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_boardsaving.moc"
