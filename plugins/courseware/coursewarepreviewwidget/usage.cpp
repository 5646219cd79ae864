// What the client is told about the user's work with the file.

#include "coursewarepreviewwidget.h"

#include "common/recentopen.h"

#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>

#include <QFileInfo>

QString CoursewarePreviewWidget::usageFileType() const
{
    static const QMap<QString, QString> names{{QStringLiteral("doc"), QStringLiteral("word")},
        {QStringLiteral("docx"), QStringLiteral("word")}, {QStringLiteral("epub"), QStringLiteral("epub")},
        {QStringLiteral("edb"), QStringLiteral("Zembra板书")}};
    return names.value(QFileInfo(m_fileName).suffix(), m_fileTypeName);
}

void CoursewarePreviewWidget::trackCloudFileOperation(
    const QString &operation, const QString &fileType, bool isFromClassroom) const
{
    static const QMap<int, QString> channels{{FileKey::AuthorisedResource, QStringLiteral("授权资源")},
        {FileKey::ResourceCentre, QStringLiteral("资源中心")},
        {FileKey::LessonPackage, QStringLiteral("备课包")}, {FileKey::Reference, QStringLiteral("首页")}};

    QMap<QString, QVariant> event{
        {QStringLiteral("operation_type"), operation},
        {QStringLiteral("file_name"), m_fileName},
        {QStringLiteral("file_id"), m_fileKey.sourceId},
        {QStringLiteral("file_size"), m_fileKey.fileSize},
        {QStringLiteral("file_schoolID"), m_fileKey.ownerUid},
        {QStringLiteral("file_type"), fileType},
        {QStringLiteral("is_from_classroom"), isFromClassroom},
        {QStringLiteral("user_nickname"), KvoEngine::CoreEngine::instance()->nickname()},
        {QStringLiteral("operation_entrance"), QStringLiteral("文件预览")},
    };
    const auto addText = [&event](const QString &name, const QString &text) {
        if (!text.isEmpty())
            event.insert(name, text);
    };
    addText(QStringLiteral("resource_name"), m_fileKey.extraText1);
    addText(QStringLiteral("school_id"), m_fileKey.extraText2);
    addText(QStringLiteral("channel_source"), channels.value(m_fileKey.sourceKind));

    KvoTrack::instance()->setCloudFileOpParams(event);
    KvoTrack::instance()->track(QStringLiteral("CloudFileOperation"), event);
}

void CoursewarePreviewWidget::addRecentOpen(const FileKey &fileKey)
{
    if (fileKey.sourceKind != FileKey::Popup)
        reportRecentOpen(fileKey); // the views reload, also when the window has closed
}
