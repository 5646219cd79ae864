// Online documents in an editor.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr/windowfactory.h"

namespace {

const bool registered = WindowFactory::add(SharingWidget::DocumentEditor, {"edoc"}, nullptr);

} // namespace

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
