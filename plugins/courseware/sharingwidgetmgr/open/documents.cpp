// Online documents in an editor.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createDocumentEditorWidget(FileKey fileKey, QString, QJsonObject, QString, int)
{
    notBuilt("createDocumentEditorWidget", fileKey);
}

void SharingWidgetMgr::openEmptyDocumentEditor()
{
    notBuilt("openEmptyDocumentEditor");
}

void SharingWidgetMgr::createDocumentEditorWidgetAsTool()
{
    notBuilt("createDocumentEditorWidgetAsTool");
}
