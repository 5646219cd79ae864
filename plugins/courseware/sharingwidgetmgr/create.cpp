#include "sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createH5PptWidget(FileKey, QString, QString, QSize, int, int)
{
    notBuilt("createH5PptWidget");
}

void SharingWidgetMgr::createH5PptWidget(FileKey, QString, QString, QString, QSize, int, int, QString, int)
{
    notBuilt("createH5PptWidget");
}

void SharingWidgetMgr::createPptV10Widget(FileKey, QString, QString, QSize, int)
{
    notBuilt("createPptV10Widget");
}

void SharingWidgetMgr::createPptV10Widget(FileKey, QString, QString, QString, QSize, int)
{
    notBuilt("createPptV10Widget");
}

void SharingWidgetMgr::createIpptWidget(FileKey, QString, QString, QSize, int)
{
    notBuilt("createIpptWidget");
}

void SharingWidgetMgr::createVideoWidget(
    FileKey, QString, QString, QString, QSize, QString, QString, bool, M3u8Info)
{
    notBuilt("createVideoWidget");
}

void SharingWidgetMgr::createAudioWidget(
    FileKey, QString, QString, QString, QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createAudioWidget");
}

void SharingWidgetMgr::createPdfWidget(FileKey, QString, QString, QString, QSharedPointer<OpaqueCommonPod>)
{
    notBuilt("createPdfWidget");
}

void SharingWidgetMgr::createCodeEditorWidget(FileKey, QString, QString, QString)
{
    notBuilt("createCodeEditorWidget");
}

void SharingWidgetMgr::createDocumentEditorWidget(FileKey, QString, QJsonObject, QString, int)
{
    notBuilt("createDocumentEditorWidget");
}

void SharingWidgetMgr::createCoursewareWidget(FileKey, QString, QString, QString, QString, QString)
{
    notBuilt("createCoursewareWidget");
}

void SharingWidgetMgr::createEdurlWidget(FileKey, QString, QString, QString)
{
    notBuilt("createEdurlWidget");
}

void SharingWidgetMgr::createExcelWidget(FileKey, QString, QString, QString)
{
    notBuilt("createExcelWidget");
}

void SharingWidgetMgr::createImageShareWidget(QString)
{
    notBuilt("createImageShareWidget");
}

void SharingWidgetMgr::createEgameWidget(FileKey, QString)
{
    notBuilt("createEgameWidget");
}

void SharingWidgetMgr::createLinkWidget(FileKey, QString, QString, QString)
{
    notBuilt("createLinkWidget");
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
