// Code and text files in an editor.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "codeEditor/codeeditorwidget/codeeditorwidget.h"
#include "codeEditor/codefile.h"
#include "codeEditor/lefttext.h"
#include "common/textid.h"
#include "common/unsavedwork.h"
#include "common/windowids.h"
#include "sharingwidgetmgr/fileopeners.h"
#include "sharingwidgetmgr/newwindow.h"
#include "sharingwidgetmgr/windowfactory.h"
#include "WebShare/websharewidget/websharewidget.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/unsenttext.h>
#include <LinkEngine/model.h>

#include <QRandomGenerator>
#include <QTimer>
#include <QUrl>

#include <algorithm>

namespace {

// Received, opened and empty editors are all made here, so the HTML preview is connected for each
// of them.
CodeEditorWidget *newCodeEditor(const FileKey &fileKey, SharingWidgetMgr *manager)
{
    auto *window = new CodeEditorWidget(fileKey, manager);
    QObject::connect(window, &CodeEditorWidget::signalPreviewHtml, manager, &SharingWidgetMgr::previewHtml);
    return window;
}

const bool registered
    = WindowFactory::add(SharingWidget::CodeEditor, {"text", WindowKind::ShowsItsName | WindowKind::Paged},
        [](const WindowFactory::Received &window) { return newCodeEditor(FileKey(), window.manager); });

const bool opensFiles = FileOpeners::add(
    &CoursewareFileDetail::signalTextFile, [](const ResolvedFile &file, const QString &url) {
        file.manager()->createCodeEditorWidget(file.key, file.id, file.name, url);
        file.restoreFromPackage();
    });

} // namespace

// What lies on this computer has been written anew, also at the same address.
void SharingWidgetMgr::previewHtml(const QString &url)
{
    // Null both when no browser window is open and when it is no WebShareWidget; the page is then
    // opened below.
    const auto *page = qobject_cast<WebShareWidget *>(getSharingWidget(WindowIds::Browser));
    // A page with the same address on a server is only raised and placed, not loaded again. A
    // local file always goes on to openWebShare().
    if (page && page->addressText() == url && !QUrl(url).isLocalFile()) {
        m_opener.checkExistAndMoveTop(WindowIds::Browser);
        m_opener.setShowPosition(getSharingWidget(WindowIds::Browser));
        return;
    }
    openWebShare(url, false, Web, true);
}

void SharingWidgetMgr::sendLeftTexts()
{
    LeftText::send([this](const QString &fileName) {
        UnsavedWork::tell(window(), trId("ID_codeeditor_LeftToYou").arg(fileName));
    });
}

// Who has closed the whole client has read nothing of his new text: he is told once, on a slow line the next
// time. A window that the class still has takes it first; who may not write couldn't open it.
void SharingWidgetMgr::tellOfUnsavedText()
{
    constexpr int ClassComesMs = 5000;
    // m_classScope is the context object: if it is destroyed within the five seconds, the call is
    // dropped and never runs for a class that has ended.
    QTimer::singleShot(ClassComesMs, m_classScope.get(), [this] {
        CodeFile made;
        made.isMade = true;
        const QPointer<Model> model = Model::getInstance();
        // takeNews() stands last on purpose. && reaches it only when the model is up to date and
        // the user has authority, so the single notice isn't used up while it can't be shown.
        if (model && model->isUpToDate() && hasAuthority() && CodeFile::takeNews(*made.findKept()))
            UnsavedWork::tell(window(), trId("ID_codeeditor_TextWaits"));
    });
}

void SharingWidgetMgr::createCodeEditorWidget(
    FileKey fileKey, QString fileId, QString filename, QString codeFileUrl)
{
    // What somebody has opened may go on in this file since, see replaceInCloud().
    const QList<SharingWidget *> windows = m_windows.windows();
    // Compares the file a window saves to, which may differ from the window's own id. If window
    // "5000-42" has been saved as file "55", opening "55" finds that window, and canOpenNew() is
    // asked about "5000-42" instead of "55".
    const auto open = std::find_if(windows.begin(), windows.end(), [&fileId](const SharingWidget *window) {
        const auto *editor = qobject_cast<const CodeEditorWidget *>(window);
        return editor && editor->savedFileId() == fileId;
    });
    if (!m_opener.canOpenNew(open == windows.end() ? fileId : (*open)->fileId()))
        return;

    auto *window = newCodeEditor(fileKey, this);
    // FirstStatus is left out, so the editor itself has to send its first status when it is ready.
    m_opener.openNewWindow(window,
        {CodeEditorWidget::OpeningSize, NewWindow::MinimumSize | NewWindow::DragTip},
        [&](const QRect &area) { window->openFile(fileId, filename, area, codeFileUrl, true); });
}

void SharingWidgetMgr::openEmptyCodeEditor()
{
    createCodeEditorWidgetAsTool();
}

void SharingWidgetMgr::createCodeEditorWidgetAsTool()
{
    auto *engine = KvoEngine::CoreEngine::instance();
    // Time and user id together, such as "5000-42": two members who open an editor at the same
    // moment still get different ids.
    const QString fileId = QStringLiteral("%1-%2").arg(engine->timestamp()).arg(engine->userId());
    if (!m_opener.canOpenNew(fileId))
        return;

    // The upper bound is exclusive, so the number runs from 10000 to 99999 and always has five
    // digits. It may repeat; windows are told apart by fileId and not by this name.
    const QString name = trId("ID_sharing_ExtEditor").arg(QRandomGenerator::global()->bounded(10000, 100000));
    auto *window = newCodeEditor(FileKey(), this);
    m_opener.openNewWindow(window, {CodeEditorWidget::ToolSize, NewWindow::Tool},
        [&](const QRect &area) { window->openEmptyFile(fileId, name, area); });
}
