#include "cloudfileoperation.h"

#include "filekey.h"

#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>

namespace {

QString channelOf(const FileKey &key)
{
    switch (key.sourceKind) {
    case FileKey::AuthorisedResource:
        return QStringLiteral("授权资源");
    case FileKey::ResourceCentre:
        return QStringLiteral("资源中心");
    case FileKey::LessonPackage:
        return QStringLiteral("备课包");
    case FileKey::Reference:
        return QStringLiteral("首页");
    default:
        return key.kind == FileKey::AppendixFile ? QStringLiteral("班级通知附件") : QString();
    }
}

void addText(QMap<QString, QVariant> &values, const QString &name, const QString &text)
{
    if (!text.isEmpty())
        values.insert(name, text);
}

} // namespace

void trackCloudFileOperation(const FileKey &key, const QMap<QString, QVariant> &values)
{
    QMap<QString, QVariant> event{
        {QStringLiteral("is_from_classroom"), key.isClassFile},
        {QStringLiteral("user_nickname"), KvoEngine::CoreEngine::instance()->nickname()},
        {QStringLiteral("operation_entrance"), QStringLiteral("文件预览")},
    };
    addText(event, QStringLiteral("channel_source"), channelOf(key));
    for (auto value = values.begin(); value != values.end(); ++value)
        event.insert(value.key(), value.value());

    KvoTrack::instance()->setCloudFileOpParams(event);
    KvoTrack::instance()->track(QStringLiteral("CloudFileOperation"), event);
}

QMap<QString, QVariant> originOf(const FileKey &key)
{
    QMap<QString, QVariant> values{
        {QStringLiteral("file_size"), key.fileSize},
        {QStringLiteral("file_schoolID"), key.ownerUid},
    };
    addText(values, QStringLiteral("resource_name"), key.extraText1);
    addText(values, QStringLiteral("school_id"), key.extraText2);
    return values;
}
