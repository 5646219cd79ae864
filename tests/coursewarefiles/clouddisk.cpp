#include "quarnelplugin.h"
#include "support/testcloud.h"

#include <cloud/coursewarefolder.h>
#include <hostresources.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>
#include <shell/classroomwindow.h>
#include <shell/clouddiskpanel.h>

#include <QListWidget>
#include <QSignalSpy>
#include <QTest>
#include <QToolButton>

// A double click on a file of the cloud disk, all the way to what shows it.
class CoursewareFilesCloudDisk : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void doubleClickOpens_data();
    void doubleClickOpens();

private:
    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QJsonArray m_files;
    QuarnelPlugin m_plugin;
};

void CoursewareFilesCloudDisk::initTestCase()
{
    installHostTexts();
    m_cloud->setHandler(m_folder);
    m_files = m_folder.listing(7);
    KvoEngine::CoreEngine::instance()->signIn({7, "Clara Weiss", {}});
    QVERIFY(m_plugin.load());
}

void CoursewareFilesCloudDisk::doubleClickOpens_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("notice"); // of what takes the file
    QTest::newRow("document") << "Rivers.pdf"
                              << "new window";
    QTest::newRow("converted document") << "Worksheet.docx"
                                        << "new window";
    QTest::newRow("picture") << "Landscape.png"
                             << "CoursewareFileDetail::parseImageFile";
    QTest::newRow("text") << "Notes.txt"
                          << "new window";
}

void CoursewareFilesCloudDisk::doubleClickOpens()
{
    QFETCH(QString, name);
    QFETCH(QString, notice);

    ClassroomSession session;
    session.role = ClassroomSession::Teacher;
    session.userId = 7;
    session.isLocal = true;
    ClassroomWindow window(session);
    window.setFiles(m_files);
    window.resize(1200, 800);
    window.show();
    window.joinClass();
    window.findChild<QToolButton *>("cloudButton")->click();

    auto *list = window.findChild<CloudDiskPanel *>()->findChild<QListWidget *>();
    QTRY_VERIFY(list->isVisible());
    const auto found = list->findItems(name, Qt::MatchContains);
    QCOMPARE(found.size(), 1);
    const QPoint point = list->visualItemRect(found.first()).center();

    static QString heard;
    heard.clear();
    const auto hear
        = [](QtMsgType, const QMessageLogContext &, const QString &text) { heard += text + '\n'; };
    const QtMessageHandler before = qInstallMessageHandler(hear);
    QTest::mouseClick(list->viewport(), Qt::LeftButton, Qt::NoModifier, point);
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, Qt::NoModifier, point);
    const bool opened = QTest::qWaitFor([&] { return heard.contains(notice); });
    qInstallMessageHandler(before);
    QVERIFY2(opened, qPrintable(heard));
}

QTEST_MAIN(CoursewareFilesCloudDisk)
#include "clouddisk.moc"
