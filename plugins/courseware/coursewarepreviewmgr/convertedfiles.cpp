// A preview whose file was converted shows the new one.

#include "coursewarepreviewmgr.h"

#include "coursewarepreviewwidget/coursewarepreviewwidget.h"

void CoursewarePreviewMgr::onStaticPptToEppt(FileKey oldFileKey, qulonglong fileId, QString fileName)
{
    auto *window = qobject_cast<CoursewarePreviewWidget *>(sender());
    if (!window)
        return;

    FileKey key = oldFileKey;
    key.kind = FileKey::CloudFile;
    key.userFileId = fileId;
    key.fileOwnerUid = oldFileKey.ownerUid;
    if (key.isSourceForm())
        key.sourceKind = FileKey::OwnDisk; // the new file lies there, and is asked for by its own id
    key.parentWidget = nullptr;
    window->setFileKey(key);
    m_previewRequests.insert(key, PreviewRequest(fileName));
    m_previewRequests.setWindow(key, window);
}

void CoursewarePreviewMgr::onWordToEdoc(FileKey oldFileKey, qulonglong fileId, QString fileName)
{
    onStaticPptToEppt(oldFileKey, fileId, fileName);
}
