// Files and online documents on their way into chats.

#include "coursewarepreviewmgr.h"

#include "common/notbuilt.h"
#include "coursewarefiledetail/coursewarefiledetail.h"

#include <KvoCoreEngine/coreengine.h>

#include <QDebug>
#include <QJsonDocument>

void CoursewarePreviewMgr::shareEdoc(QString json, bool isClassFile, quint64 courseId)
{
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8());
    if (document.isNull()) {
        qInfo() << "parse json error!";
        return;
    }

    const QVariantMap file = document.object().toVariantMap();
    const auto number = [&file](const char *name) { return file.value(QLatin1String(name)).toULongLong(); };

    const auto params = QSharedPointer<FilePreviewParamPod>::create();
    params->referenceType = int(number("referenceType"));
    params->sid = int(number("sid"));
    params->organizationDiskId = number("orgDiskId");

    FileKey key(FileKey::CloudFile);
    key.previewParams = params;
    key.sourceKind = int(number("fileSource"));
    key.userFileId = number(key.sourceKind == FileKey::Reference ? "referenceId" : "userFileId");
    key.ownerUid = key.referenceType() == FileKey::SharedFileReference
        ? number("shareUid")
        : KvoEngine::CoreEngine::instance()->userId();
    key.fileOwnerUid = key.ownerUid;
    key.isClassFile = isClassFile;
    key.courseId = courseId;
    key.sourceId = number("fileId");
    m_fileDetail->openShareEdocFile(key);
}

void CoursewarePreviewMgr::onOpenShareEdocFile(FileKey fileKey, QString, QString)
{
    notBuilt("onOpenShareEdocFile", fileKey);
}

void CoursewarePreviewMgr::onFileShared(FileKey fileKey)
{
    notBuilt("onFileShared", fileKey);
}
