// Online documents in an editor.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/notbuilt.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/windowfactory.h"

namespace {

const bool registered = WindowFactory::add(SharingWidget::DocumentEditor, {"edoc"}, nullptr);

const bool opensFiles = FileOpeners::add(&CoursewareFileDetail::signalDocumentFile,
    [](const ResolvedFile &file, const QJsonObject &document, const QString &path, qulonglong, qulonglong,
        int errNo) {
        file.manager()->createDocumentEditorWidget(file.key, file.id, document, path, errNo);
        file.restoreFromPackage();
    });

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
