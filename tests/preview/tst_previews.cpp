#include "coursewarepreviewwidget/coursewarepreviewwidget.h"
#include "quarnelplugin.h"
#include "support/testcloud.h"
#include "support/widgetaudit.h"

#include <cloud/coursewarefolder.h>
#include <hostresources.h>
#include <KvoCoreEngine/coreengine.h>
#include <shell/client.h>
#include <shell/filelist.h>
#include <shell/fileswindow.h>
#include <shell/shellstyle.h>

#include <QApplication>
#include <QScreen>
#include <QTest>
#include <QWindow>

// The user's way to his files outside a class: a double click, and what opens.
class TestPreviews : public QObject
{
    Q_OBJECT

private slots:
    void initTestCase();
    void tryit();

private:
    TestCloud m_cloud;
    const CoursewareFolder m_folder = CoursewareFolder::sample();
    QuarnelPlugin m_plugin;
};

void TestPreviews::initTestCase()
{
    installHostTexts();
    ShellStyle::apply(*qApp);
    m_cloud->setHandler([this](const CloudRequest &request) { return m_folder.answer(request); });
    KvoEngine::CoreEngine::instance()->signIn({7, "Clara Weiss", {}});
    QVERIFY(m_plugin.load());
}

void TestPreviews::tryit()
{
    FilesWindow files(7, m_folder.homework(7, m_cloud.address()));
    files.show();
    QVERIFY(QTest::qWaitForWindowExposed(&files));
    auto *list = files.findChild<FileList *>();
    auto *places = files.findChild<QListWidget *>("places");
    qDebug() << WidgetAudit::faults(&files);
    for (int place = 0; place < places->count(); ++place) {
        places->setCurrentRow(place);
        if (place == 2)
            emit list->itemActivated(list->item(0));
        const auto found = list->findItems("School fair.xlsx", Qt::MatchContains);
        QCOMPARE(found.size(), 1);
        list->setCurrentItem(found.first());
        emit list->itemActivated(found.first());
        QTest::qWait(1500);
        for (QWidget *w : qApp->topLevelWidgets())
            if (auto *p = qobject_cast<CoursewarePreviewWidget *>(w)) {
                qDebug() << p->windowTitle() << p->geometry() << p->frameGeometry()
                         << p->windowHandle()->geometry() << p->mapToGlobal(QPoint()) << p->windowModality()
                         << WidgetAudit::faults(p);
            }
        qApp->primaryScreen()->grabWindow(0).save(QString("/tmp/pic%1.png").arg(place));
        for (QWidget *w : qApp->topLevelWidgets())
            if (auto *p = qobject_cast<CoursewarePreviewWidget *>(w))
                p->close();
    }
}

int main(int argc, char **argv)
{
    Client::prepareApplication();
    QApplication application(argc, argv);
    TestPreviews test;
    return QTest::qExec(&test, argc, argv);
}
#include "tst_previews.moc"
