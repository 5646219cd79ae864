// The shared web page, and what opens in it.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createEgameWidget(FileKey fileKey, QString)
{
    notBuilt("createEgameWidget", fileKey);
}

void SharingWidgetMgr::createLinkWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createLinkWidget", fileKey);
}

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
    return 0;
}

void SharingWidgetMgr::onOpenUrlByWebShare(const QString &url, bool isLocalWeb)
{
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

void SharingWidgetMgr::onOpenMateriallibraryFile(QString, QString, QString)
{
    notBuilt("onOpenMateriallibraryFile");
}
