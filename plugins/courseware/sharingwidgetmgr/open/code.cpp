// Code and text files in an editor.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

void SharingWidgetMgr::createCodeEditorWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createCodeEditorWidget", fileKey);
}

void SharingWidgetMgr::openEmptyCodeEditor()
{
    notBuilt("openEmptyCodeEditor");
}

void SharingWidgetMgr::createCodeEditorWidgetAsTool()
{
    notBuilt("createCodeEditorWidgetAsTool");
}
