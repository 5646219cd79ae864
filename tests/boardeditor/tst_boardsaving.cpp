#include "boarduser.h"
#include "support/fulldisk.h"
#include "support/testcloud.h"
#include "support/widgetaudit.h"

#include <cloud/coursewarefolder.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoHomework/saveedbfilewithcheckrepeat.h>

#include <QDir>
#include <QLineEdit>
#include <QProcess>
#include <QRadioButton>
#include <QSignalSpy>
#include <QStandardPaths>

#include <atomic>

namespace {

constexpr quint64 Own = 7;
constexpr quint64 Colleague = 8;
const QString Sample = "Rain.edb";
const QString Chosen = "Mine"; // the name in the save dialog

enum Server { There, Refuses, Away };
enum Board { OwnBoard, Homework, Shared, OfThisComputer, New };
constexpr auto Yes = QMessageBox::Yes, No = QMessageBox::No, None = QMessageBox::NoButton;

QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

QDir dataFolder()
{
    return QStandardPaths::writableLocation(QStandardPaths::AppDataLocation);
}

QStringList filesBelow(const QDir &folder)
{
    QStringList found;
    for (const QFileInfo &entry : folder.entryInfoList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot))
        found += entry.isDir() ? filesBelow(entry.filePath()) : QStringList(entry.fileName());
    return found;
}

SaveEdbFileWithCheckRepeat *dialogOf(const BoardUser &user)
{
    auto *dialog = user.editor() ? user.editor()->findChild<SaveEdbFileWithCheckRepeat *>() : nullptr;
    return dialog && dialog->isVisible() ? dialog : nullptr;
}

void pressIn(QWidget *dialog, const char *button)
{
    QTest::mouseClick(dialog->findChild<QWidget *>(button), Qt::LeftButton);
}

} // namespace

// Whatever the user, the cloud and the disk do, the board is where it should be.
class TestBoardSaving : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void init();
    void leavesNothingBehind_data();
    void leavesNothingBehind();

private:
    std::unique_ptr<BoardUser> open(Board board);
    QByteArray savedContent(Board board) const; // where the user would look for it
    void setServer(Server server);

    TestCloud m_cloud;
    QTemporaryDir m_folder;
    CoursewareFolder m_files = CoursewareFolder::sample();
    std::atomic<int> m_server = There;
};

void TestBoardSaving::initTestCase()
{
    QApplication::setQuitOnLastWindowClosed(false);
    installHostTexts();
    KvoEngine::CoreEngine::instance()->signIn({Own, "Clara Weiss", {}});
}

void TestBoardSaving::init()
{
    QDir(dataFolder()).removeRecursively();
    setServer(There);
    m_files = CoursewareFolder::sample();
    m_cloud->setHandler([this, files = m_files](const CloudRequest &request) {
        const bool isUpload = request.path == CloudApi::EditFile || request.path == CloudApi::UploadFile;
        return isUpload && m_server == Refuses ? CloudAnswer::failure(104) : files.answer(request);
    });
}

void TestBoardSaving::setServer(Server server)
{
    m_server = server;
    const QString address = server == Away ? QString("http://127.0.0.1:1") : m_cloud.address();
    KvoSettings::instance()->setSetting("Server/Api", address, false);
}

std::unique_ptr<BoardUser> TestBoardSaving::open(Board board)
{
    quint64 fileId = 0;
    QString path;
    for (const CoursewareFolder::File &file : m_files.files()) {
        if (file.name == Sample) {
            fileId = file.id;
            path = file.path;
        }
    }
    const QString local = m_folder.filePath("Here.edb");
    const int kinds[]
        = {FileKey::CloudFile, FileKey::HomeworkFile, FileKey::SharedFile, FileKey::LocalBoard, FileKey::CloudFile};
    const quint64 owner = board == Shared ? Colleague : Own;
    FileKey key(kinds[board], board == New ? 0 : fileId, owner, owner, true, false, 0, FileKey::OwnDisk);
    key.homeworkFlag = board == Homework;

    auto *editor = board == New ? new EdbEditorPreview(key, nullptr)
                                : new EdbEditorPreview(key, board == OfThisComputer ? "Here.edb" : Sample, true, nullptr);
    auto user = std::make_unique<BoardUser>(editor);
    editor->show();
    if (!QTest::qWaitForWindowExposed(editor))
        return nullptr;
    if (board == OfThisComputer) {
        QFile::remove(local);
        QFile::copy(path, local);
        editor->openLocalEdb(local);
    } else if (board != New) {
        editor->openEdb(m_cloud.address() + "/courseware/" + Sample, Own, fileId);
    }
    return user;
}

QByteArray TestBoardSaving::savedContent(Board board) const
{
    if (board == OfThisComputer)
        return contentOf(m_folder.filePath("Here.edb"));
    const QString name = board == OwnBoard || board == Homework ? Sample : Chosen + ".edb";
    for (const CoursewareFolder::File &file : m_files.files()) {
        if (file.name == name)
            return contentOf(file.path);
    }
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

    const auto add = [](Board board, const char *way, int answer, Server server, const char *end) {
        const char *boards[] = {"own", "homework", "shared", "local", "new"};
        const char *servers[] = {"there", "refuses", "away"};
        QTest::addRow("%s, %s, %s, cloud %s", boards[board], way,
            answer == Yes      ? "yes"
                : answer == No ? "no"
                               : "nothing",
            servers[server])
            << int(board) << QString(way) << answer << int(server) << QString(end);
    };
    add(OwnBoard, "cancel", Yes, There, "looking saved");
    add(OwnBoard, "cancel", Yes, Refuses, "looking kept");
    add(OwnBoard, "cancel", Yes, Away, "looking kept");
    add(OwnBoard, "cancel", No, There, "looking");
    add(OwnBoard, "cancel", None, There, "looking changed");
    add(OwnBoard, "close", Yes, There, "closed saved");
    add(OwnBoard, "close", Yes, Refuses, "open kept");
    add(OwnBoard, "close", Yes, Away, "open kept");
    add(OwnBoard, "close", No, There, "closed");
    add(OwnBoard, "close", No, Away, "closed");
    add(OwnBoard, "close", None, There, "open changed");
    add(OwnBoard, "system", Yes, There, "closed saved");
    add(OwnBoard, "system", None, There, "open changed");
    add(OwnBoard, "end", Yes, There, "closed saved");
    add(OwnBoard, "end", Yes, Away, "open kept");
    add(OwnBoard, "end", No, There, "closed");

    add(Homework, "cancel", Yes, Away, "looking kept");
    add(Homework, "cancel", No, There, "looking");
    add(Homework, "cancel", None, There, "open changed");
    add(Homework, "close", Yes, There, "closed kept"); // by the host
    add(Homework, "system", No, There, "closed");

    add(Shared, "cancel", Yes, There, "looking saved");
    add(Shared, "close", Yes, There, "closed saved");
    add(Shared, "close", Yes, Refuses, "open changed");
    add(Shared, "end", Yes, Away, "open changed");
    add(Shared, "system", No, There, "closed");

    add(OfThisComputer, "cancel", Yes, Away, "looking saved");
    add(OfThisComputer, "cancel", No, Away, "looking");
    add(OfThisComputer, "close", Yes, Away, "closed saved");
    add(OfThisComputer, "end", Yes, There, "closed saved");
    add(OfThisComputer, "system", No, There, "closed");
    add(OfThisComputer, "close", None, There, "open changed");

    add(New, "close", Yes, There, "closed saved");
    add(New, "end", Yes, Refuses, "open changed");
    add(New, "system", No, There, "closed");
}

void TestBoardSaving::leavesNothingBehind()
{
    QFETCH(int, board);
    QFETCH(QString, way);
    QFETCH(int, answer);
    QFETCH(int, server);

    const auto user = open(Board(board));
    QTRY_VERIFY(user->find("m_EditSaveBtn")->isEnabled());
    if (board != New)
        user->press("m_EditSaveBtn");
    user->draw();
    QVERIFY(user->board()->isModified());
    const QByteArray before = savedContent(Board(board));
    setServer(Server(server));

    user->answer(QMessageBox::StandardButton(answer));
    if (way == "cancel")
        user->press("m_EditCancelBtn");
    else if (way == "close")
        user->press("closeBtn");
    else if (way == "system")
        user->editor()->close();
    else
        QApplication::closeAllWindows();

    if (answer == Yes && (board == Shared || board == New)) {
        QTRY_VERIFY(dialogOf(*user));
        dialogOf(*user)->findChild<QLineEdit *>("fileName")->setText(Chosen);
        pressIn(dialogOf(*user), "save");
    }

    const auto end = [&] {
        QStringList parts{!user->isOpen() ? "closed" : user->isEditing() ? "open" : "looking"};
        if (savedContent(Board(board)) != before)
            parts += "saved";
        if (user->isOpen() && user->board()->isModified())
            parts += "changed";
        const QStringList kept = filesBelow(dataFolder());
        if (!kept.filter(QRegularExpression("^\\d+-Rain.edb$")).isEmpty())
            parts += "kept";
        return parts.join(' ');
    };
    QTRY_COMPARE(end(), *static_cast<const QString *>(QTest::qData("end", QMetaType::QString)));
    QTest::qWait(50); // it stays so
    QTEST(end(), "end");
    if (!user->isOpen() && board != Homework)
        QCOMPARE(filesBelow(dataFolder()), QStringList());
}

QTEST_MAIN(TestBoardSaving)
#include "tst_boardsaving.moc"
