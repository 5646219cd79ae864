// Files and online documents on their way into chats.

#include "coursewarepreviewmgr.h"

#include "common/gesturegeometry.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "coursewarefiledetail/filedetail.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCommon/kvodocumentsharewidget.h>
#include <KvoCommon/sharetochattool.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/schoolsettingmanager.h>

#include <QCursor>
#include <QDebug>
#include <QJsonDocument>
#include <QScreen>

namespace {

// There, or as near as its whole size allows.
void showOnScreen(QWidget *panel, const QPoint &corner)
{
    const QRect room = KvoBaseUtils::screen(corner)->availableGeometry();
    panel->move(panned(QRect(corner, panel->size()), {}, room).topLeft());
    panel->show();
    panel->activateWindow();
}

} // namespace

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
    params->referenceSourceKind = int(number("referenceType"));
    params->sid = int(number("sid"));
    params->organizationDiskId = number("orgDiskId");

    FileKey key(FileKey::CloudFile);
    key.previewParams = params;
    key.sourceKind = int(number("fileSource"));
    key.userFileId = number(key.sourceKind == FileKey::Reference ? "referenceId" : "userFileId");
    key.ownerUid = key.referenceSourceKind() == FileKey::SharedFileReference
        ? number("shareUid")
        : KvoEngine::CoreEngine::instance()->userId();
    key.fileOwnerUid = key.ownerUid;
    key.isClassFile = isClassFile;
    key.courseId = courseId;
    key.sourceId = number("fileId");
    m_fileDetail->openShareEdocFile(key);
}

// The resolver knows the document now.
void CoursewarePreviewMgr::onOpenShareEdocFile(FileKey fileKey, QString detail, QString path)
{
    qInfo() << "fileId" << fileKey.userFileId << withoutQueries(path) << QCursor::pos();
    const QJsonObject document = KvoBaseUtils::stringToJsonObject(detail);
    const auto number = [&document](const char *name) {
        return document.value(QLatin1String(name)).toVariant().toULongLong();
    };
    QWidget *panel = createSharePanel(fileKey, document.value(QStringLiteral("path")).toString(),
        number("authorUid"), number("sourceId"), fileKey.isClassFile, nullptr);

    constexpr int BesidePress = 20;
    const int above = m_lastPressPos.y() - panel->height();
    showOnScreen(
        panel, {m_lastPressPos.x() - panel->width() - BesidePress, above > 0 ? above : m_lastPressPos.y()});
}

void CoursewarePreviewMgr::onShareRequested(QPoint pos, const QString &fileType, const QString &path,
    quint64 authorUid, quint64 fileId, const FileKey &fileKey)
{
    if (fileType != QLatin1String("edoc")) {
        onFileShared(fileKey);
        return;
    }
    const PreviewRequest request = m_previewRequests.value(fileKey);
    QWidget *panel
        = createSharePanel(fileKey, path, authorUid, fileId, request.isCourseFile, request.previewWidget);
    showOnScreen(panel, pos + QPoint(30 - panel->width(), 15));
}

QWidget *CoursewarePreviewMgr::createSharePanel(const FileKey &fileKey, const QString &path,
    quint64 authorUid, quint64 fileId, bool isCourseFile, QWidget *parent)
{
    const QString domain = Org::SchoolSettingManager::getInstance()->getUidDomainName(
        KvoEngine::CoreEngine::instance()->userId(), 2);
    auto *panel = new KvoDocumentShareWidget(fileId, authorUid, isCourseFile, parent);
    panel->setFromData(fileKey.isClassFile, fileKey.courseId);
    panel->setUrl(KvoBaseUtils::urlSplicing({QStringLiteral("https://") + domain, path}));
    connect(panel, &KvoDocumentShareWidget::signalShareToZembra, this,
        [this, panel, fileKey](const QList<KvoEngine::ClusterID> &selects) {
            onFileShared(fileKey, true, selects, panel->getPublicType(), panel);
        });
    connect(panel, &KvoDocumentShareWidget::signalClosed, panel, &QObject::deleteLater);
    if (m_sharePanel) // asked for again
        m_sharePanel->close();
    m_sharePanel = panel;
    return panel;
}

void CoursewarePreviewMgr::onFileShared(
    FileKey fileKey, bool isEdoc, QList<KvoEngine::ClusterID> selects, int publicType, QWidget *over)
{
    const PreviewRequest request = m_previewRequests.value(fileKey);
    QWidget *parent = over ? over : request.previewWidget.data();
    const bool shareFlag = fileKey.shareFlag != 0;
    const auto params = fileKey.previewParams ? *fileKey.previewParams : FilePreviewParamPod();
    ShareToChatTool *tool = ShareToChatTool::instance();

    const auto shareNoticeFile = [&] {
        tool->shareClusterNoticAttachFile(
            fileKey.sourceId, parent, isEdoc, selects, shareFlag, publicType, fileKey.fileName);
    };
    switch (fileKey.kind) {
    case FileKey::CloudFile:
        if (fileKey.referenceSourceKind() == FileKey::SharedFileReference)
            tool->shareImCloudFile(fileKey.sourceId, parent, isEdoc, selects, shareFlag, publicType);
        else if (fileKey.comesFrom(FileKey::OrganisationDisk))
            tool->shareCloudFile(params.sid, params.organizationDiskId, QString::number(fileKey.userFileId),
                selects, isEdoc, parent);
        else if (fileKey.sourceKind == FileKey::MavoDesk)
            shareNoticeFile();
        else
            tool->shareCloudFile(fileKey.userFileId, parent, fileKey.isClassFile, fileKey.courseId, isEdoc,
                selects, shareFlag, publicType);
        break;
    case FileKey::SharedFile: {
        constexpr int FileMessage = 6;
        tool->shareSharedCloudFile(FileMessage, request.shareText1, request.shareText2, parent, isEdoc,
            selects, fileKey.userFileId, publicType);
        break;
    }
    case FileKey::HomeworkFile:
        tool->shareHomeworkCloudFile(fileKey.userFileId, QString(), parent, isEdoc);
        break;
    case FileKey::AppendixFile:
        shareNoticeFile();
        break;
    default:
        break;
    }
}
