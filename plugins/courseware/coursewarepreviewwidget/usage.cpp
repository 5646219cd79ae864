// What the client is told about the user's work with the file.

#include "coursewarepreviewwidget.h"

#include "common/cloudfileoperation.h"
#include "common/recentopen.h"

#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>

#include <QFileInfo>

namespace {

// Both trackers end here, so the event has the same name for each and its parameters are set
// before it is tracked.
void send(QMap<QString, QVariant> event)
{
    KvoTrack::instance()->setCloudFileOpParams(event);
    KvoTrack::instance()->track(QStringLiteral("CloudFileOperation"), event);
}

} // namespace

QString CoursewarePreviewWidget::usageFileType() const
{
    static const QMap<QString, QString> names{{QStringLiteral("doc"), QStringLiteral("word")},
        {QStringLiteral("docx"), QStringLiteral("word")}, {QStringLiteral("epub"), QStringLiteral("epub")},
        {QStringLiteral("edb"), QStringLiteral("Zembra板书")}};
    // The suffix of the name goes first, and the type name that the form has given is the
    // fallback: "plan.docx" counts as word, while "talk.mp3" keeps m_fileTypeName.
    return names.value(QFileInfo(m_fileName).suffix(), m_fileTypeName);
}

// Collects what all operations have in common. The callers add file_id themselves, since they
// don't use the same id for it.
QMap<QString, QVariant> CoursewarePreviewWidget::cloudFileOperation(
    const QString &operation, const QString &fileType, bool isFromClassroom) const
{
    static const QMap<int, QString> channels{{FileKey::AuthorisedResource, QStringLiteral("授权资源")},
        {FileKey::ResourceCentre, QStringLiteral("资源中心")},
        {FileKey::LessonPackage, QStringLiteral("备课包")}, {FileKey::Reference, QStringLiteral("首页")}};

    QMap<QString, QVariant> event{
        {QStringLiteral("operation_type"), operation},
        {QStringLiteral("file_name"), m_fileName},
        {QStringLiteral("file_type"), fileType},
        {QStringLiteral("is_from_classroom"), isFromClassroom},
        {QStringLiteral("user_nickname"), KvoEngine::CoreEngine::instance()->nickname()},
        {QStringLiteral("operation_entrance"), QStringLiteral("文件预览")},
    };
    // Saving a file that was opened by reference leaves out the channel; other operations on such
    // a file name it.
    const bool isUnnamed
        = operation == QStringLiteral("保存至云盘") && m_fileKey.sourceKind == FileKey::Reference;
    // A source kind outside the table, such as OwnDisk, gets no channel_source at all rather than
    // an empty one.
    if (channels.contains(m_fileKey.sourceKind) && !isUnnamed)
        event.insert(QStringLiteral("channel_source"), channels.value(m_fileKey.sourceKind));
    return event;
}

void CoursewarePreviewWidget::trackCloudFileOperation(
    const QString &operation, const QString &fileType, bool isFromClassroom) const
{
    QMap<QString, QVariant> event = cloudFileOperation(operation, fileType, isFromClassroom);
    // This is the sourceId, whereas trackShare() sends the userFileId.
    event.insert(QStringLiteral("file_id"), m_fileKey.sourceId);
    // Inserted last: where originOf() has a key that is already there, its value replaces the
    // earlier one.
    event.insert(originOf(m_fileKey));
    send(event);
}

void CoursewarePreviewWidget::trackShare() const
{
    QMap<QString, QVariant> event
        = cloudFileOperation(QStringLiteral("转发"), usageFileType(), m_fileKey.isClassFile);
    event.insert(QStringLiteral("file_id"), m_fileKey.userFileId);
    send(event);
}

// The key is a parameter because onSavedToCloud() records the new copy, not always the file in the
// window. Files with the source kind Popup are left out.
void CoursewarePreviewWidget::addRecentOpen(const FileKey &fileKey)
{
    if (fileKey.sourceKind != FileKey::Popup)
        reportRecentOpen(fileKey); // the views reload, also when the window has closed
}
