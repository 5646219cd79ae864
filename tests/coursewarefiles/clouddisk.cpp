/*
 * Double-clicks files in the cloud disk of a classroom window and checks where each one opens: in
 * a window of a certain class or on the board. initTestCase() fills the cloud and loads the plugin
 * once, and each row then gets a fresh window for a local teacher.
 */
#include "quarnelplugin.h"
#include "sharingwidget/sharingwidget.h"
#include "support/testcloud.h"

#include <cloud/coursewarefolder.h>
#include <hostresources.h>
#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>
#include <shell/classroomwindow.h>
#include <shell/clouddiskpanel.h>

#include <QListWidget>
#include <QTabBar>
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
    // The same id 7 is used for this listing, for signing in and for the session's user, so the
    // files belong to the teacher who opens them.
    m_files = m_folder.listing(7);
    KvoEngine::CoreEngine::instance()->signIn({7, "Clara Weiss", {}});
    QVERIFY(m_plugin.load());
}

void CoursewareFilesCloudDisk::doubleClickOpens_data()
{
    QTest::addColumn<QString>("name");
    QTest::addColumn<QString>("place"); // the kind of its window, or the class's board
    QTest::newRow("document") << "Rivers.pdf"
                              << "QtPdfShowWidget";
    QTest::newRow("converted document") << "Worksheet.docx"
                                        << "QtPdfShowWidget";
    QTest::newRow("picture") << "Landscape.png"
                             << "board";
    QTest::newRow("text") << "Notes.txt"
                          << "CodeEditorWidget";
}

void CoursewareFilesCloudDisk::doubleClickOpens()
{
    QFETCH(QString, name);
    QFETCH(QString, place);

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
    // The name may be a part of the item's text, but must fit one item alone.
    const auto found = list->findItems(name, Qt::MatchContains);
    QCOMPARE(found.size(), 1);
    const QPoint point = list->visualItemRect(found.first()).center();

    // Item views take a double click for a plain press unless the same item was pressed just
    // before, so a click comes first.
    QTest::mouseClick(list->viewport(), Qt::LeftButton, Qt::NoModifier, point);
    QTest::mouseDClick(list->viewport(), Qt::LeftButton, Qt::NoModifier, point);
    // Tells where the file is now, and gives an empty text as long as it is nowhere, so the
    // comparison below can go on asking. A sharing window counts before the board's tabs.
    const auto placeOfFile = [&window] {
        if (const auto *opened = window.findChild<SharingWidget *>())
            return QString(opened->metaObject()->className());
        return QString(window.findChild<QTabBar *>("posterTabs")->count() > 0 ? "board" : "");
    };
    QTRY_COMPARE(placeOfFile(), place);
}

QTEST_MAIN(CoursewareFilesCloudDisk)
#include "clouddisk.moc"
