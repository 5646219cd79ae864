// Code and text files, and online documents.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"

// Stands in for the code and document editors: each function here only reports its own name to
// notBuilt(), with the file key where it has one, and opens no window. The remaining arguments are
// ignored.
void SharingWidgetMgr::createCodeEditorWidget(FileKey fileKey, QString, QString, QString)
{
    notBuilt("createCodeEditorWidget", fileKey);
}

void SharingWidgetMgr::createDocumentEditorWidget(FileKey fileKey, QString, QJsonObject, QString, int)
{
    notBuilt("createDocumentEditorWidget", fileKey);
}

// There is no file behind an empty editor, so only the name is reported.
void SharingWidgetMgr::openEmptyCodeEditor()
{
    notBuilt("openEmptyCodeEditor");
}

void SharingWidgetMgr::openEmptyDocumentEditor()
{
    notBuilt("openEmptyDocumentEditor");
}

void SharingWidgetMgr::createCodeEditorWidgetAsTool()
{
    notBuilt("createCodeEditorWidgetAsTool");
}

void SharingWidgetMgr::createDocumentEditorWidgetAsTool()
{
    notBuilt("createDocumentEditorWidgetAsTool");
}
