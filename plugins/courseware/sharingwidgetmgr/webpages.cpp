#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"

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

void SharingWidgetMgr::openUrlByWebShare(QString)
{
    notBuilt("openUrlByWebShare");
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

void SharingWidgetMgr::multiWebShareStatus(bool &, bool &)
{
    notBuilt("multiWebShareStatus");
}

void SharingWidgetMgr::openEdaByWebShare(const QString &)
{
    notBuilt("openEdaByWebShare");
}

void SharingWidgetMgr::openEda(const FileKey &, const QString &, const QString &, const QString &)
{
    notBuilt("openEda");
}

void SharingWidgetMgr::onOpenUrlByWebShare(const QString &, bool)
{
    notBuilt("onOpenUrlByWebShare");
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
