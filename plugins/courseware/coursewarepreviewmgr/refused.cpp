// Files that the cloud or this client can't show.

#include "coursewarepreviewmgr.h"

#include "common/localfile.h"
#include "common/textid.h"

#include <KvoWidgets/simplemessagepopup.h>

#include <QDebug>
#include <QNetworkReply>

void CoursewarePreviewMgr::copeFileError(FileKey fileKey, int networkError, int errorNo, QString errorString)
{
    constexpr int NotApproved = 116;
    if (skipPicture(fileKey, networkError))
        return;

    const PreviewRequest request = m_previewRequests.take(fileKey);
    if (errorNo == NotApproved && !request.localFilePath.isEmpty()) {
        openLocalFile(request.localFilePath);
        return;
    }
    qWarning() << "a file can't be shown:" << QNetworkReply::NetworkError(networkError) << errorNo;
    tell(fileKey, errorString);
}

void CoursewarePreviewMgr::copeFileNotSupport(FileKey fileKey, QString fileType)
{
    static const QStringList inClassOnly{
        "kvo-edp", "kvo-edt", "kvo-eda", "kvo-edu", "kvo-edv", "kvo-fen", "kvo-pgn", "kvo-sgf"};
    if (skipPicture(fileKey))
        return;

    const PreviewRequest request = m_previewRequests.take(fileKey);
    if (inClassOnly.contains(fileType))
        tell(fileKey, trId("ID_coursewarepreview_NoSupportedViewInClassroom"));
    else if (request.localFilePath.isEmpty())
        tell(fileKey, trId("ID_coursewarepreview_NoSupported"));
    else
        openLocalFile(request.localFilePath);
}

void CoursewarePreviewMgr::tell(const FileKey &fileKey, const QString &text) const
{
    SimpleMessagePopup::popupSimpleMessage(
        text, fileKey.parentWidget ? fileKey.parentWidget : m_parentWidget);
}
