#include "support/testcloud.h"
#include "support/widgetaudit.h"

#include <cloud/coursewarefolder.h>
#include <hostresources.h>
#include <KvoBase/cloudapi.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoCommon/cloudfolderselectwidget.h>
#include <KvoCommon/sharetochattool.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/kvocustomnormaldialog.h>
#include <shell/shellstyle.h>

#include <QApplication>
#include <QPushButton>
#include <QSignalSpy>
#include <QTest>
#include <QTreeWidget>

namespace {

constexpr quint64 User = 9007199254740993; // one more than a floating-point number can tell apart

// Into the folder that QUARNEL_PICTURES names, if it does.
void takePicture(QWidget *window, const QString &name)
{
    const QString folder = qEnvironmentVariable("QUARNEL_PICTURES");
    if (!folder.isEmpty())
        window->grab().save(folder + "/dialog " + name + ".png");
}

} // namespace

// The panels of the client that let its user choose where a file goes.
class TestClientDialogs : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void jsonKeepsAllDigits();
    void offersFolders_data();
    void offersFolders();
    void saysWhenFoldersDontCome();
    void sharesWithChosenChats();

private:
    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
};

void TestClientDialogs::initTestCase()
{
    installHostTexts();
    ShellStyle::apply(*qApp);
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", {}});
    m_cloud->setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
}

void TestClientDialogs::jsonKeepsAllDigits()
{
    bool isAnswered = false;
    KvoNetworkUtil::instance()
        .getPostByJsonTask(m_cloud.address() + "/any",
            {{"id", User}, {"largest", ~0ULL}, {"none", qint64(-1)}, {"name", "\"a\"\n"}, {"is", true}})
        ->run(this, [&](const auto &) { isAnswered = true; });
    QTRY_VERIFY(isAnswered);
    const CloudRequest request = m_cloud->requests("any").value(0);
    QCOMPARE(request.headers.value("content-type"), QByteArray("application/json"));
    const QByteArray sent
        = R"({"id":9007199254740993,"is":true,"largest":18446744073709551615,"name":"\"a\"\n","none":-1})";
    QCOMPARE(request.body, sent);
}

void TestClientDialogs::offersFolders_data()
{
    QTest::addColumn<quint64>("school");
    QTest::addColumn<int>("mode");
    QTest::addColumn<QString>("folder");
    QTest::addColumn<QString>("info");

    QTest::newRow("own") << 0ULL << 1 << "Plates and volcanoes"
                         << R"({"folderId":"12","orgDiskId":"0","sid":"0"})";
    QTest::newRow("own disk itself") << 0ULL << 3 << "My cloud disk"
                                     << R"({"folderId":"0","orgDiskId":"0","sid":"0"})";
    QTest::newRow("school") << 1ULL << 3 << "To work with"
                            << R"({"folderId":"21","orgDiskId":"1","sid":"1"})";
    QTest::newRow("only the own") << 1ULL << 1 << "To work with"
                                  << "";
    QTest::newRow("another school") << 2ULL << 3 << "To work with"
                                    << "";
}

void TestClientDialogs::offersFolders()
{
    QFETCH(quint64, school);
    QFETCH(int, mode);
    QFETCH(QString, folder);
    QFETCH(QString, info);

    KvoCustomNormalDialog dialog(1, nullptr);
    dialog.setTitleText("My cloud disk");
    auto *picker = new CloudFolderSelectWidget(0, &dialog, 0, school, mode);
    dialog.setCenterWidget(picker, true);
    dialog.show();
    auto *tree = picker->findChild<QTreeWidget *>();
    QTRY_VERIFY(tree->isVisible());
    takePicture(&dialog, QString("folders %1").arg(mode));
    QCOMPARE(WidgetAudit::faults(&dialog), QStringList());

    const auto found = tree->findItems(folder, Qt::MatchExactly | Qt::MatchRecursive);
    QCOMPARE(found.isEmpty(), info.isEmpty());
    if (found.isEmpty())
        return;
    tree->setCurrentItem(found.first());
    const QSignalSpy ok(picker, &CloudFolderSelectWidget::signalOk);
    QTest::keyClick(&dialog, Qt::Key_Return);
    QCOMPARE(ok.count(), 1);
    QCOMPARE(picker->folderInfo(), info);
}

void TestClientDialogs::saysWhenFoldersDontCome()
{
    m_cloud->setAnswers(CloudApi::Folders, {CloudAnswer::failure(100)});
    CloudFolderSelectWidget picker(0, nullptr, 0, 0, 3);
    picker.show();
    const auto *ok = picker.findChildren<QPushButton *>().first();
    QTRY_VERIFY(!m_cloud->requests(CloudApi::Folders).isEmpty());
    QTest::qWait(100);
    takePicture(&picker, "no folders");
    QVERIFY(!ok->isEnabled());
    QCOMPARE(picker.folderInfo(), QString("{}"));
}

void TestClientDialogs::sharesWithChosenChats()
{
    QWidget window;
    window.resize(800, 500);
    window.show();
    ShareToChatTool::instance()->shareCloudFile(User, &window, true, 5, false, {}, true, 2);
    auto *dialog = window.findChild<KvoCustomNormalDialog *>();
    QVERIFY(dialog);
    auto *list = dialog->findChild<QTreeWidget *>();
    QTRY_VERIFY(list->isVisible());
    for (int row : {0, 2}) {
        const QRect place = list->visualItemRect(list->topLevelItem(row));
        QTest::mouseClick(list->viewport(), Qt::LeftButton, {}, place.center());
    }
    takePicture(dialog, "chats");
    QCOMPARE(WidgetAudit::faults(dialog), QStringList());
    QTest::keyClick(dialog, Qt::Key_Return);
    QTRY_COMPARE(m_cloud->requests(CloudApi::ShareToChats).size(), 1);
    const auto sent = m_cloud->requests(CloudApi::ShareToChats).first().fields;
    QCOMPARE(sent.value("operation"), QString("shareCloudFile"));
    QCOMPARE(sent.value("fileId"), QString::number(User));
    const QString chats = R"([{"id":"1","type":0},{"id":"3","type":1}])";
    QCOMPARE(sent.value("chats"), chats);
    QTRY_VERIFY(!window.findChild<KvoCustomNormalDialog *>());
}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    TestClientDialogs test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_clientdialogs.moc"
