/*
 * Takes the requests to open or close web pages and web apps. Many of these methods only hand
 * their own name to notBuilt and ignore their arguments. A plain url goes through
 * onOpenUrlByWebShare to openWebShare, which is one of them. EDA content takes another way: it is
 * parsed as JSON, and its ids go through openEda to openWebApp.
 */
#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"

#include <QJsonDocument>

void SharingWidgetMgr::openWebShare(QString, bool, WebShowType, bool)
{
    notBuilt("openWebShare");
}

void SharingWidgetMgr::openTitledWebShare(const QString &, const QString &, const QImage &, const QString &)
{
    notBuilt("openTitledWebShare");
}

void SharingWidgetMgr::openSyncSubWindow(QString, bool, WebShowType, QString)
{
    notBuilt("openSyncSubWindow");
}

void SharingWidgetMgr::closeSyncSubWindow(QString)
{
    notBuilt("closeSyncSubWindow");
}

void SharingWidgetMgr::openMultWebShare(QString, bool, WebShowType)
{
    notBuilt("openMultWebShare");
}

void SharingWidgetMgr::openWebDriveFile(QString, WebShowType, QString)
{
    notBuilt("openWebDriveFile");
}

void SharingWidgetMgr::closeWebDriveFile(QString)
{
    notBuilt("closeWebDriveFile");
}

void SharingWidgetMgr::openUrlByWebShare(QString url)
{
    onOpenUrlByWebShare(url, false);
}

void SharingWidgetMgr::openLinkUrlByWebShare(QString, QString)
{
    notBuilt("openLinkUrlByWebShare");
}

int SharingWidgetMgr::getWebShareType()
{
    notBuilt("getWebShareType");
    // Callers get a defined value all the same.
    return 0;
}

// Without such a window everything is allowed.
void SharingWidgetMgr::multiWebShareStatus(bool &canOperate, bool &notPracticing)
{
    // Both are written whatever they held before, so callers need not set them first.
    canOperate = true;
    notPracticing = true;
}

void SharingWidgetMgr::openEdaByWebShare(const QString &content)
{
    QJsonParseError error;
    const QJsonDocument document = QJsonDocument::fromJson(content.toUtf8(), &error);
    // Empty or broken text stops here. Text such as [1] parses well but is an array, so it needs
    // the second check below.
    if (error.error != QJsonParseError::NoError) {
        qWarning() << "Failed to parse EDA content:" << error.errorString();
        return;
    }
    if (!document.isObject()) {
        qWarning() << "EDA content is not a valid JSON object";
        return;
    }

    constexpr quint64 WebAppsOwner = 1000001;
    const QJsonObject app = document.object();
    // A key that is absent or holds no string gives an empty string, which is passed on without a
    // message.
    openEda(FileKey(FileKey::CloudFile, 0, WebAppsOwner), app.value(QStringLiteral("edaid")).toString(),
        app.value(QStringLiteral("checksum")).toString(), app.value(QStringLiteral("edaid_v2")).toString());
}

void SharingWidgetMgr::openEda(
    const FileKey &key, const QString &edaId, const QString &checkSum, const QString &edaIdV2)
{
    const QString id = QStringLiteral("edav2");
    // The same id fills both of the last arguments.
    openWebApp(key, edaId, checkSum, edaIdV2, id, id);
}

void SharingWidgetMgr::onOpenUrlByWebShare(const QString &url, bool isLocalWeb)
{
    // openUrlByWebShare passes false for isLocalWeb, so its pages are of type Web.
    openWebShare(url, false, isLocalWeb ? LocalOnly : Web, false);
}

void SharingWidgetMgr::onCloseAllWebShareLocal()
{
    notBuilt("onCloseAllWebShareLocal");
}

void SharingWidgetMgr::createWebShareWidgetAsTool(
    QString, bool, WebShowType, bool, QString, QString, QImage, QString, bool)
{
    notBuilt("createWebShareWidgetAsTool");
}

void SharingWidgetMgr::createMultWebShareWidgetAsTool(QString, bool, WebShowType, bool, QString)
{
    notBuilt("createMultWebShareWidgetAsTool");
}
