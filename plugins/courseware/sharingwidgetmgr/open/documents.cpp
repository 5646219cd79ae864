// Online documents in an editor.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "documentEditor/documenteditorwidget/documenteditorwidget.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoCoreEngine/coreengine.h>

namespace {

// A received window starts with an empty FileKey, since only the member who opened the file has
// its key.
const bool registered = WindowFactory::add(SharingWidget::DocumentEditor, {"edoc", WindowKind::ShowsItsName},
    [](const WindowFactory::Received &window) {
        return new DocumentEditorWidget(FileKey(), window.manager);
    });

// The two numbers of the signal aren't used. The permission is passed on as errNo, through which
// createDocumentEditor() receives it.
const bool opensFiles = FileOpeners::add(&CoursewareFileDetail::signalDocumentFile,
    [](const ResolvedFile &file, const QJsonObject &document, const QString &path, qulonglong, qulonglong,
        int permission) {
        file.manager()->createDocumentEditorWidget(file.key, file.id, document, path, permission);
        file.restoreFromPackage();
    });

} // namespace

void SharingWidgetMgr::createDocumentEditorWidget(
    FileKey fileKey, QString fileId, QJsonObject dataObj, QString path, int errNo)
{
    if (!m_opener.canOpenNew(fileId))
        return;

    auto *window = new DocumentEditorWidget(fileKey, this);
    // Bound before the window opens, so that signals sent during opening already reach their
    // receivers.
    m_opener.bindSharingWidgetSignal(window);
    // With FirstStatus the manager sends the first status as soon as the window is open; the empty
    // document below leaves that to the window.
    m_opener.openNewWindow(window,
        {DocumentEditorWidget::OpeningSize, NewWindow::MinimumSize | NewWindow::FirstStatus},
        [&](const QRect &area) { window->createDocumentEditor(fileId, errNo, dataObj, path, area); });
}

void SharingWidgetMgr::openEmptyDocumentEditor()
{
    createDocumentEditorWidgetAsTool();
}

// The window gets the id that the cloud gives the document, and its name says when it was made.
void SharingWidgetMgr::createDocumentEditorWidgetAsTool()
{
    auto *engine = KvoEngine::CoreEngine::instance();
    // A provisional id, used to ask whether a window may open and to start the document. Time and
    // user id keep it apart from those of other members.
    const QString fileId = QStringLiteral("%1-%2").arg(engine->timestamp()).arg(engine->userId());
    if (!m_opener.canOpenNew(fileId))
        return;

    auto *window = new DocumentEditorWidget(FileKey(), this);
    m_opener.bindSharingWidgetSignal(window);
    m_opener.openNewWindow(window, {DocumentEditorWidget::ToolSize, NewWindow::MinimumSize},
        [&](const QRect &area) { window->createDocumentEditorAsTool(fileId, area); });
}
