#include "replacedfile.h"

#include "filekey.h"
#include "textid.h"

#include <KvoBase/webproxyerror.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QApplication>
#include <QFontMetrics>

namespace {

// On the screen: the file's window may close now.
void tellOfNewFile(const QString &name)
{
    constexpr int NoticeMs = 5000;
    constexpr int MostWidth = 300;
    const QString shownName = QApplication::fontMetrics().elidedText(name, Qt::ElideMiddle, MostWidth);
    SimpleMessagePopup::popupSimpleMessage(trId("ID_SavedAsNewFile").arg(shownName), NoticeMs, nullptr);
}

} // namespace

// To the folder that the file was opened from, where that is the user's own.
FileUploadManager::EditAnswer1 orAsNewFile(const FileKey &key, const QString &fileName, const QString &path,
    const FileUploadManager::EditAnswer1 &answer)
{
    const bool isOwn = key.sourceKind == FileKey::OwnDisk && key.previewParams;
    const quint64 folderId = isOwn ? key.previewParams->folderId : 0;
    const quint64 courseId = key.isClassFile ? key.courseId : 0;
    const auto onNewFile = [answer, fileName](const QString &, int networkError, int errorNo,
                               quint64 userFileId, const QString &errorString) {
        if (networkError == 0 && errorNo == 1)
            tellOfNewFile(fileName);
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
