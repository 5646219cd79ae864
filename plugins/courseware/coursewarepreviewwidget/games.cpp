// A game is a small file that says where its page was left.

#include "coursewarepreviewwidget.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/wholefile.h>
#include <KvoUtils/kvoutils.h>
#include <WebRelayEngine/fileuploadmanager.h>

#include <QFileInfo>
#include <QTemporaryDir>

// Ends in onSaved(). The file is read before the upload is under way.
void CoursewarePreviewWidget::saveEgameToCloud(
    const QString &fileName, const QString &fileImage, const QString &fileUrl)
{
    const QString game = KvoBaseUtils::jsonObjectToString({{QStringLiteral("fileName"), fileName},
        {QStringLiteral("fileImage"), fileImage}, {QStringLiteral("fileUrl"), fileUrl}});
    const QTemporaryDir folder;
    const QString path = folder.filePath(KvoUtils::toPathEscaped(QFileInfo(fileName).fileName()));
    if (!WholeFile::write(path, game.toUtf8())) {
        onSaved(false);
        return;
    }

    const QPointer<CoursewarePreviewWidget> self = this;
    const auto params = m_fileKey.previewParams ? *m_fileKey.previewParams : FilePreviewParamPod();
    QString taskId;
    FileUploadManager::instance()->requestEditFileOnline(taskId, m_fileKey.userFileId, 0, path,
        m_fileKey.sourceKind, params.folderId, quint64(params.sid),
        [self](const QString &, int networkError, int errorNo, const QString &) {
            if (self)
                self->onSaved(networkError == 0 && errorNo == 1);
        });
}
