// Slide decks, in class and on extended screens.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createH5PptWidget(FileKey fileKey, QString, QString, QSize, int, int)
{
    notBuilt("createH5PptWidget", fileKey);
}

void SharingWidgetMgr::createH5PptWidget(
    FileKey fileKey, QString, QString, QString, QSize, int, int, QString, int)
{
    notBuilt("createH5PptWidget", fileKey);
}

void SharingWidgetMgr::createPptV10Widget(FileKey fileKey, QString, QString, QSize, int)
{
    notBuilt("createPptV10Widget", fileKey);
}

void SharingWidgetMgr::createPptV10Widget(FileKey fileKey, QString, QString, QString, QSize, int)
{
    notBuilt("createPptV10Widget", fileKey);
}

void SharingWidgetMgr::createIpptWidget(FileKey fileKey, QString, QString, QSize, int)
{
    notBuilt("createIpptWidget", fileKey);
}

void SharingWidgetMgr::showPptWidgetNoteInfo(H5PptWidget *, bool, QPoint)
{
    notBuilt("showPptWidgetNoteInfo");
}

void SharingWidgetMgr::hidePptWidgetNoteInfo(H5PptWidget *)
{
    notBuilt("hidePptWidgetNoteInfo");
}

void SharingWidgetMgr::trackPpt(const QString &, int)
{
    notBuilt("trackPpt");
}

void SharingWidgetMgr::createH5PptExtendWidget(
    const FileKey &fileKey, const QString &, const QString &, const QSize &, int, int)
{
    notBuilt("createH5PptExtendWidget", fileKey);
}

void SharingWidgetMgr::createH5PptExtendWidget(const FileKey &fileKey, const QString &, const QString &,
    QString, const QSize &, int, int, const QString &, int)
{
    notBuilt("createH5PptExtendWidget", fileKey);
}

void SharingWidgetMgr::createPptV10ExtendWidget(
    const FileKey &fileKey, const QString &, const QString &, const QString &, const QSize &, int)
{
    notBuilt("createPptV10ExtendWidget", fileKey);
}

void SharingWidgetMgr::manageExtendedPptWidget(H5PptExtendWidget *)
{
    notBuilt("manageExtendedPptWidget");
}
