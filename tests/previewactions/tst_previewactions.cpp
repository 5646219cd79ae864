#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "quarnelplugin.h"
#include "support/testcloud.h"

#include <cloud/coursewarefolder.h>
#include <ExtensionHost/extension.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/icoursewaremgr.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvocustomnormaldialog.h>
#include <shell/client.h>
#include <shell/filelist.h>
#include <shell/fileswindow.h>
#include <shell/shellstyle.h>

#include <QApplication>
#include <QJsonArray>
#include <QJsonObject>
#include <QPushButton>
#include <QScreen>
#include <QSignalSpy>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>

namespace {

constexpr quint64 User = 9007199254740993; // one more than a floating-point number can tell apart
const QString Sheet = "School fair.xlsx";

// Of the screen, into the folder that QUARNEL_PICTURES names, if it does.
void takePicture(const QString &name)
{
    const QString folder = qEnvironmentVariable("QUARNEL_PICTURES");
    if (folder.isEmpty())
        return;
    QTest::qWait(600); // pages paint themselves in their own time
    QGuiApplication::primaryScreen()->grabWindow(0).save(folder + "/action " + name + ".png");
}

// "path?name=value&…" without the user; "{}" for JSON.
QString textOf(const CloudRequest &request)
{
    QStringList fields;
    for (auto field = request.fields.begin(); field != request.fields.end(); ++field) {
        if (field.key() != "UID")
            fields += field.key() + '=' + field.value();
    }
    const bool isJson = request.headers.value("content-type") == "application/json";
    return request.path + (isJson ? "{}" : "?") + fields.join('&');
}

} // namespace

// What a user does with a file outside a class beside reading it.
class TestPreviewActions : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void cleanup();
    void savesFromEachPlace_data();
    void savesFromEachPlace();
    void saysWhySaveFailed_data();
    void saysWhySaveFailed();

private:
    CoursewarePreviewWidget *open(int place, const QString &file);
    void press(const char *button) { m_window->findChild<QPushButton *>(button)->click(); }
    void saveTo(const QString &folder);
    QStringList notices() const;

    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QuarnelPlugin m_plugin;
    std::unique_ptr<FilesWindow> m_files;
    QPointer<CoursewarePreviewWidget> m_window;
};

void TestPreviewActions::initTestCase()
{
    installHostTexts();
    ShellStyle::apply(*qApp);
    QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
    m_cloud->setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", "0123"});
    QVERIFY(m_plugin.load());
    m_files = std::make_unique<FilesWindow>(User);
    const auto refresh = [this] { m_files->setFiles(m_folder.homework(User, m_cloud.address())); };
    connect(ImSignalObject::instance(), &ImSignalObject::signalRefreshCloudDisk, m_files.get(), refresh);
    refresh();
    Extension::instance()->getObject<ICoursewareMgr>()->setParentWidget(m_files.get());
    m_files->show();
}

void TestPreviewActions::cleanup()
{
    if (m_window)
        m_window->close();
    QTRY_VERIFY(!m_window);
}

CoursewarePreviewWidget *TestPreviewActions::open(int place, const QString &file)
{
    auto *places = m_files->findChild<QListWidget *>("places");
    auto *list = m_files->findChild<FileList *>();
    places->setCurrentRow(place);
    emit places->itemClicked(places->item(place)); // leaves the folder
    if (list->findItems(file, Qt::MatchStartsWith).isEmpty())
        emit list->itemActivated(list->item(0));
    list->setCurrentItem(list->findItems(file, Qt::MatchStartsWith).value(0));
    emit list->itemActivated(list->currentItem());

    const auto find = [this] {
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (auto *preview = qobject_cast<CoursewarePreviewWidget *>(window);
                preview && preview->isVisible())
                m_window = preview;
        }
        return !m_window.isNull();
    };
    [&] { QTRY_VERIFY(find()); }();
    return m_window;
}

// Answers the picker, which holds up press().
void TestPreviewActions::saveTo(const QString &folder)
{
    QTimer::singleShot(0, this, [=] {
        auto *dialog = m_window->findChild<KvoCustomNormalDialog *>();
        QVERIFY(dialog);
        auto *tree = dialog->findChild<QTreeWidget *>();
        QTRY_VERIFY(tree->isVisible());
        tree->setCurrentItem(tree->findItems(folder, Qt::MatchExactly | Qt::MatchRecursive).value(0));
        if (folder == "To work with")
            takePicture("folder");
        QTest::keyClick(dialog, tree->currentItem() ? Qt::Key_Return : Qt::Key_Escape);
    });
    press("btnSaveToCloud");
}

QStringList TestPreviewActions::notices() const
{
    QStringList texts;
    for (const auto *tip : m_window->findChildren<BalloonTipInRoom *>())
        texts.append(tip->text());
    return texts;
}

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
    QTest::newRow("chat") << 4 << own
                          << "cloudspace/api/share/save?folderId=13&ownerUid=1001&userFileId=FILE";
    QTest::newRow("chat to school") << 4 << school
                                    << "cloudspace/api/organization/saveSharedFile{}folderId=21&messageType=0"
                                       "&shareId=FILE&shareUid=1001&sid=1";
    QTest::newRow("homework") << 5 << own
                              << "api/homework.cloud.api.php?action=saveCloudFile&fileId=FILE&folderId=13";
    QTest::newRow("homework to school")
        << 5 << school
        << "cloudspace/api/organization/saveBaseFile{}fileName=School fair.xlsx"
           "&folderId=21&originId=FILE&sid=1";
    QTest::newRow("notice") << 6 << own << "cloudspace/api/appendix/saveFile?folderId=13&originId=FILE";
    QTest::newRow("notice to school") << 6 << school
                                      << "cloudspace/api/organization/saveBaseFile{}fileName=School fair.xlsx"
                                         "&folderId=21&originId=FILE&sid=1";
}

void TestPreviewActions::savesFromEachPlace()
{
    QFETCH(int, place);
    QFETCH(QString, folder);
    QFETCH(QString, request);

    const auto copies = [this] {
        QStringList names;
        for (const QJsonValue &file : m_folder.listing(User)) {
            if (!file["folderName"].toString().isEmpty())
                names += file["fileName"].toString() + " in " + file["folderName"].toString();
        }
        return names;
    };
    QVERIFY(open(place, Sheet));
    const QStringList before = copies();
    const FileKey key = m_window->fileKey();
    const int asked = m_cloud->requests().size();
    saveTo(folder);
    QTRY_COMPARE(copies().size(), before.size() + 1);
    request.replace("FILE", QString::number(key.userFileId ? key.userFileId : key.sourceId));
    QStringList sent;
    for (const CloudRequest &other : m_cloud->requests().mid(asked))
        sent += textOf(other);
    QVERIFY2(sent.contains(request), qPrintable(request + "\n" + sent.join('\n')));
    QTRY_VERIFY(notices().contains(qtTrId("ID_coursewarepreviewwidget_SaveToClouddiskSucess")));

    // The copy lies there and opens.
    QStringList now = copies();
    for (const QString &name : before)
        now.removeOne(name);
    QVERIFY(now.first().endsWith(" in " + folder));
    m_window->close();
    QTRY_VERIFY(!m_window);
    const QString copy = now.first().section(" in ", 0, 0);
    QTRY_VERIFY(!m_files->findChild<FileList *>()->findItems(copy, Qt::MatchStartsWith).isEmpty());
    QVERIFY(open(0, copy));
    QCOMPARE(m_window->windowTitle(), copy);
}

void TestPreviewActions::saysWhySaveFailed_data()
{
    QTest::addColumn<int>("place");
    QTest::addColumn<QString>("path");
    QTest::addColumn<int>("errorNo"); // 0: no answer that makes sense
    QTest::addColumn<int>("upgrades");

    QTest::newRow("refused") << 4 << "cloudspace/api/share/save" << 100 << 0;
    QTest::newRow("disk is full") << 4 << "cloudspace/api/share/save" << 20777 << 1;
    QTest::newRow("no answer") << 6 << "cloudspace/api/appendix/saveFile" << 0 << 0;
    QTest::newRow("school refuses") << 2 << "cloudspace/api/organization/copy" << 20777 << 0;
}

void TestPreviewActions::saysWhySaveFailed()
{
    QFETCH(int, place);
    QFETCH(QString, path);
    QFETCH(int, errorNo);
    QFETCH(int, upgrades);

    const CloudAnswer answer = errorNo == 0 ? CloudAnswer::notFound() : CloudAnswer::failure(errorNo);
    m_cloud->setAnswers(path, {answer});
    const QSignalSpy upgrade(ImSignalObject::instance(), &ImSignalObject::signalShowUpgrade);
    open(place, Sheet);
    saveTo("Homework");
    QTRY_COMPARE(notices().size() + upgrade.count(), 1);
    QCOMPARE(upgrade.count(), upgrades);
    QVERIFY(!notices().contains(qtTrId("ID_coursewarepreviewwidget_SaveToClouddiskSucess")));
}

int main(int argc, char **argv)
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestPreviewActions test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_previewactions.moc"
