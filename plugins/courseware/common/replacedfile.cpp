#include "replacedfile.h"

#include "filekey.h"
#include "textid.h"

#include <KvoBase/webproxyerror.h>
#include <KvoWidgets/simplemessagepopup.h>

// To the folder that the file was opened from, where that is the user's own.
FileUploadManager::EditAnswer1 orAsNewFile(const FileKey &key, const QString &fileName, const QString &path,
    const FileUploadManager::EditAnswer1 &answer)
{
    const bool isOwn = key.sourceKind == FileKey::OwnDisk && key.previewParams;
    const quint64 folderId = isOwn ? key.previewParams->folderId : 0;
    const quint64 courseId = key.isClassFile ? key.courseId : 0;
    const auto onNewFile = [answer](const QString &, int networkError, int errorNo, quint64 userFileId,
                               const QString &errorString) {
        constexpr int NoticeMs = 5000;
        if (networkError == 0 && errorNo == 1) // on the screen: the file's window may close now
            SimpleMessagePopup::popupSimpleMessage(trId("ID_SavedAsNewFile"), NoticeMs, nullptr);
        answer(networkError, errorNo, userFileId, errorString);
    };
    return [=](int networkError, int errorNo, quint64 userFileId, const QString &errorString) {
        if (networkError != 0 || !WebProxyError::isMissing(errorNo)) {
            answer(networkError, errorNo, userFileId, errorString);
            return;
        }
        QString taskId;
        FileUploadManager::instance()->requestUploadFile(taskId, path, fileName, folderId, 0,
            QSharedPointer<CloudUploadPathPrefixPod>::create(QStringLiteral("00")), onNewFile, nullptr,
            courseId);
    };
}
