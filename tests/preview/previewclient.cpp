/*
 * Runs the courseware preview inside a test: start() prepares texts, style, cloud and sign-in,
 * then loads the plugin that provides the manager. After that, open() asks the manager for a file
 * and waits for its window, and valueInPage() reads from the page shown there.
 */
#include "previewclient.h"

#include <coursewarepreviewwidget/coursewarepreviewwidget.h>

#include <BrowserControl/qcefwebview.h>
#include <cloud/localsecrets.h>
#include <ExtensionHost/extension.h>
#include <hostresources.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/icoursewaremgr.h>
#include <shell/shellstyle.h>
#include <support/pictures.h>

#include <QApplication>
#include <QJsonArray>
#include <QJsonObject>
#include <QTest>

#include <memory>

bool PreviewClient::start()
{
    installHostTexts();
    LocalSecrets::giveToClient();
    ShellStyle::apply(*qApp);
    cloud->setHandler(folder);
    KvoEngine::CoreEngine::instance()->signIn({User, "Clara Weiss", {}});
    // If this fails, the manager isn't fetched, so nothing may be opened after start() has
    // returned false.
    if (!plugin.load())
        return false;
    desktop.resize(1200, 800);
    manager = Extension::instance()->getObject<ICoursewareMgr>();
    manager->setParentWidget(&desktop);
    return true;
}

CoursewarePreviewWidget *PreviewClient::open(const QString &file)
{
    request(file);
    return openWindow();
}

void PreviewClient::request(const QString &file)
{
    // A name that isn't in the listing requests nothing, and open() then waits in vain for a
    // window.
    for (const QJsonValue &entry : folder.listing(User)) {
        if (entry["fileName"] == file)
            manager->previewFile(entry["userFileId"].toVariant().toULongLong(), User, file, false, 0, 1,
                FileKey::OwnDisk, &desktop, 0, 0, entry["fileId"].toVariant().toULongLong(), 0, {}, {}, {}, 0,
                0, 0, 0, 0, 0, {}, 0, 0, 0);
    }
}

CoursewarePreviewWidget *PreviewClient::open(const QString &name, const QByteArray &record)
{
    manager->openHomeworkFile(2, User, name, {}, record, {}, true, &desktop, false, {});
    return openWindow();
}

QVariant PreviewClient::valueInPage(const QCefWebView *view, const QString &script)
{
    const auto value = std::make_shared<QVariant>(); // it may still come when nobody waits any more
    view->page()->runJavaScript(script, [value](const QVariant &result) { *value = result; });
    // QTRY_VERIFY2 leaves its function with a plain return, which only a function without a result
    // allows, hence the lambda. After a timeout the code goes on and returns an invalid QVariant.
    [&] { QTRY_VERIFY2(value->isValid(), qPrintable(script)); }();
    return *value;
}

CoursewarePreviewWidget *PreviewClient::openWindow()
{
    const auto active = [] { return qobject_cast<CoursewarePreviewWidget *>(QApplication::activeWindow()); };
    // Waits in a lambda for the same reason; if no preview becomes the active window in time, the
    // result is null.
    [&] { QTRY_VERIFY(active()); }();
    return active();
}

void PreviewClient::takePicture(const QString &name)
{
    Pictures::saveScreen("preview " + name);
}
