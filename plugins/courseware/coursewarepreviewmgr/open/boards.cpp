// Boards, in the board editor.

#include "coursewarepreviewmgr/coursewarepreviewmgr.h"

#include "coursewarefiledetail/fileviewtrack.h"
#include "EdbEditorPreview/edbeditorpreview.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>

#include <QApplication>
#include <QFileInfo>

namespace {

// Opens boards in editor windows of their own: one from the cloud, one from a path on this
// computer, or a new one. Each way builds a FileKey and an editor without a parent, and ends its
// setup in showBoardEditor; a board with content is loaded only after that. m_previewRequests ties
// key and window together, so that sharing can find the key by the window. A new board gets its
// entry there only when followBoard hears of a save.
enum Operation { Opened, Closed };

void track(const FileKey &key, Operation operation)
{
    trackFileViewOperation(key, QStringLiteral("kvo-edb"), operation, false, 0, 0);
}

void trackUse(const QObject *editor, const FileKey &key)
{
    // The key is copied into the closing handler, because the editor can no longer be asked for it
    // when destroyed is emitted.
    track(key, Opened);
    QObject::connect(editor, &QObject::destroyed, [key] { track(key, Closed); });
}

EdbEditorPreview *editorOf(const QString &path)
{
    for (QWidget *window : QApplication::topLevelWidgets()) {
        auto *editor = qobject_cast<EdbEditorPreview *>(window);
        // Comparing QFileInfo objects instead of strings lets two spellings of one path match. A
        // hidden editor does not count as open.
        if (editor && editor->isVisible() && QFileInfo(editor->windowFilePath()) == QFileInfo(path))
            return editor;
    }
    return nullptr;
}

} // namespace

void CoursewarePreviewMgr::openEdbFile(FileKey fileKey, QString edbUrl)
{
    // The name in the request wins; the one in the key is only the fallback.
    const QString name = m_previewRequests.value(fileKey).fileName;
    auto *editor = new EdbEditorPreview(
        fileKey, name.isEmpty() ? fileKey.fileName : name, fileKey.allowOperate, nullptr);
    // The key is looked up when the user shares, not captured here, because followBoard may have
    // registered the editor under another key by then.
    connect(editor, &EdbEditorPreview::signalShareFile, this, [this, editor](const QPointer<QWidget> &popup) {
        onFileShared(m_previewRequests.keyOf(editor), false, {}, 0, popup);
    });
    followBoard(editor);
    connect(editor, &EdbEditorPreview::signalSaveHomeworkEdb, this, &ICoursewareMgr::signalSaveHomeworkEdb);

    // Window options, if given, are applied afterwards and win: homework opened with modal false
    // ends up non-modal, though still without a minimise button.
    if (fileKey.kind == FileKey::HomeworkFile) {
        editor->setMinBtnVisible(false);
        editor->setWindowModality(Qt::ApplicationModal);
    }
    const auto params = fileKey.previewParams;
    if (params && params->useWindowOptions) {
        editor->setMinBtnVisible(false); // put away, it would still hold up all others
        editor->setWindowModality(params->modal ? Qt::ApplicationModal : Qt::NonModal);
    }

    // Registered before it is shown and loaded, so the window can already be found by its key
    // while the board is loading.
    m_previewRequests.setWindow(fileKey, editor);
    trackUse(editor, fileKey);
    showBoardEditor(editor);
    const auto *engine = KvoEngine::CoreEngine::instance();
    editor->setFolderId(params ? params->folderId : 0);
    // Two kinds differ in what is passed on: a shared file is opened with the current user's id
    // instead of the owner's, and an appendix goes by its source id, since the others use
    // userFileId.
    editor->openEdb(KvoBaseUtils::urlSplicing({engine->webHost(), edbUrl}),
        fileKey.kind == FileKey::SharedFile ? engine->userId() : fileKey.ownerUid,
        fileKey.kind == FileKey::AppendixFile ? fileKey.sourceId : fileKey.userFileId);
}

void CoursewarePreviewMgr::openEdbEditor(
    bool isClassFile, quint64 courseId, quint64 folderId, int sourceKind, quint64 organizationDiskId, int sid)
{
    const auto params = QSharedPointer<FilePreviewParamPod>::create();
    params->addRecent = 1;
    params->referenceSourceKind = 1;
    params->folderId = folderId;
    params->sid = sid;
    params->organizationDiskId = organizationDiskId;

    const quint64 ownUid = KvoEngine::CoreEngine::instance()->userId();
    // The id is 0 because the new board is no file yet; the user stands in both user fields.
    FileKey key(FileKey::CloudFile, 0, ownUid, ownUid);
    key.isClassFile = isClassFile;
    key.courseId = courseId;
    key.sourceKind = sourceKind;
    key.previewParams = params;

    auto *editor = new EdbEditorPreview(key, nullptr);
    editor->setFolderId(folderId);
    followBoard(editor);
    showBoardEditor(editor);
}

// With its first save a new board becomes a file like others, and one whose file was deleted another file.
void CoursewarePreviewMgr::followBoard(EdbEditorPreview *editor)
{
    connect(editor, &EdbEditorPreview::signalUploadCloudSucess, this,
        [this, editor](qulonglong, const QString &fileName) {
            // The key is read from the editor when the signal arrives, so it is the one valid
            // after the save. The request goes in first, then the window is attached to it.
            m_previewRequests.insert(editor->fileKey(), PreviewRequest(fileName));
            m_previewRequests.setWindow(editor->fileKey(), editor);
        });
}

void CoursewarePreviewMgr::onOpenLocalFile(QString file)
{
    if (EdbEditorPreview *editor = editorOf(file)) { // a second one would write over its changes
        PreviewRequests::bringToFront(editor);
        return;
    }

    const quint64 ownUid = KvoEngine::CoreEngine::instance()->userId();
    const QString name = QFileInfo(file).fileName();
    FileKey key(FileKey::LocalBoard, 0, ownUid, ownUid);
    key.sourceKind = FileKey::OwnDisk;
    key.extraText2 = name;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->addRecent = 1;
    key.previewParams->referenceSourceKind = 1;
    // Nothing has asked for this file earlier, so its request is made here, before setWindow
    // refers to it.
    m_previewRequests.insert(key, PreviewRequest(name));

    auto *editor = new EdbEditorPreview(key, name, false, nullptr);
    m_previewRequests.setWindow(key, editor);
    trackUse(editor, key);
    showBoardEditor(editor);
    editor->openLocalEdb(file);
}

void CoursewarePreviewMgr::showBoardEditor(EdbEditorPreview *editor)
{
    // The editors are created with a null parent, so Qt itself ties their lifetime to no other
    // window.
    closeWithParent(editor);
    placeOverClient(editor);
    editor->show(); // also without a window of the client
}
