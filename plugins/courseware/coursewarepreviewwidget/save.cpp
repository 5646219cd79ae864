// Changes of the file, and copies of it in the cloud disk.

#include "coursewarepreviewwidget.h"

#include "common/textid.h"
#include "saverequest.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QCoreApplication>
#include <QDebug>
#include <QPointer>

namespace {

// For requests with offersUpgrade, onSavedToCloud() answers this number with the upgrade offer
// instead of an error message.
constexpr int DiskIsFull = 20777;

// Over the window, or on the screen.
void tellOfSave(const KvoNetworkResult &result, QWidget *over)
{
    SimpleMessagePopup::popupSimpleMessage(result.isOk()
            ? trId("ID_coursewarepreviewwidget_SaveToClouddiskSucess")
            : WebProxyError::convertGeneralError(result.qtNetworkError(), result.getErrorNo()),
        over, 0);
}

} // namespace

void CoursewarePreviewWidget::onSaved(bool success)
{
    // The form learns the result first, before the window tells the user or closes.
    m_form.saved(success);
    if (success)
        addRecentOpen(m_fileKey);
    showTip(trId(success ? "ID_SaveSuccessfully" : "ID_SAVEFAILED"));
    // The exchange stands left of the &&, so the wish to close is cleared after a failure too. The
    // window then stays open, and a later save that succeeds doesn't close it unasked.
    if (std::exchange(m_closeAfterSave, false) && success)
        close();
}

void CoursewarePreviewWidget::onSaveToCloud()
{
    if (!takesFileAsItIs())
        return;
    const FileKey key = m_fileKey; // a conversion may end while the user chooses
    const auto folder = pickCloudFolder(this, key);
    if (!folder)
        return;
    // An empty path means that saveRequestFor() knows no way to copy this file; nothing is sent.
    const SaveRequest request = saveRequestFor(key, *folder);
    if (request.path.isEmpty())
        return;

    const auto &network = KvoNetworkUtil::instance();
    const QString url
        = KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->apiHost(), request.path});
    const auto task = request.format == SaveRequest::Json
        ? network.getPostByJsonTask(url, request.fields)
        : network.getPostByUrlEncodeTask(url, request.fields);
    // The answer may come after the window has closed, which the QPointer shows. In that case the
    // cloud disk is refreshed whatever the result, the message appears without a parent, and
    // nothing is recorded or tracked.
    task->run(qApp, [self = QPointer<CoursewarePreviewWidget>(this), request](const auto &result) {
        if (self) {
            self->onSavedToCloud(request, *result);
            return;
        }
        emit ImSignalObject::instance()->signalRefreshCloudDisk();
        tellOfSave(*result, nullptr);
    });
}

void CoursewarePreviewWidget::onSavedToCloud(const SaveRequest &request, const KvoNetworkResult &result)
{
    const int errorNo = result.getErrorNo();
    qInfo() << request.operation << result.qtNetworkError() << errorNo << result.qtErrorString();
    // Returns before tellOfSave(), so the user sees the offer and no error besides.
    if (errorNo == DiskIsFull && request.offersUpgrade) {
        emit ImSignalObject::instance()->signalShowUpgrade(this, true, QString(), QString());
        return;
    }

    const bool isSaved = result.isOk();
    if (isSaved && request.isRecentlyOpened) {
        FileKey copy = m_fileKey;
        // toVariant() lets the id arrive as a number or as a string of digits. If the answer has
        // none, the result is 0 and copy keeps the key of the previewed file; otherwise it becomes
        // a file of the user's own disk.
        if (const quint64 id = result.getDataJsonObject().value(request.idField).toVariant().toULongLong()) {
            copy.kind = FileKey::CloudFile;
            copy.userFileId = id;
            copy.sourceKind = FileKey::OwnDisk;
        }
        addRecentOpen(copy);
    } else if (isSaved) {
        emit ImSignalObject::instance()->signalRefreshCloudDisk();
    }
    tellOfSave(result, this);

    // Reached after a failed copy as well, so the event counts attempts rather than finished
    // copies.
    if (request.isTracked) {
        trackCloudFileOperation(QStringLiteral("保存至云盘"), usageFileType(), m_fileKey.isClassFile);
        qInfo() << "CloudFileOperation SaveToCloud:" << m_fileKey.userFileId << m_fileKey.sourceKind
                << KvoEngine::CoreEngine::instance()->nickname();
    }
}
