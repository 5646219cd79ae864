#include "previewfileitem.h"

#include <KvoCoreEngine/coreengine.h>

#include <QJsonObject>
#include <QStringList>

namespace {

// The values of an entry. Numbers may come as text.
class Entry final
{
public:
    explicit Entry(const QJsonObject &values)
        : m_values(values)
    { }

    bool has(const char *name) const { return m_values.contains(QLatin1String(name)); }
    QString text(const char *name) const { return m_values.value(QLatin1String(name)).toString(); }
    quint64 id(const char *name, quint64 missing = 0) const
    {
        const QJsonValue value = m_values.value(QLatin1String(name));
        return value.isUndefined() ? missing : value.toVariant().toULongLong();
    }
    int number(const char *name, int missing = 0) const { return int(id(name, quint64(missing))); }

private:
    const QJsonObject m_values;
};

} // namespace

bool PreviewFileItem::isImageFile(const QString &fileName)
{
    static const QStringList suffixes{"png", "jpg", "jpeg", "jpe", "bmp"};
    return suffixes.contains(fileName.section(QLatin1Char('.'), -1), Qt::CaseInsensitive);
}

PreviewFileItem PreviewFileItem::fromCloud(const QJsonObject &object)
{
    const Entry entry(object);
    PreviewFileItem item;
    item.request.fileName = entry.text(entry.has("userFileName") ? "userFileName" : "fileName");

    const auto params = QSharedPointer<FilePreviewParamPod>::create();
    params->addRecent = entry.number("addRecent", 1);
    params->referenceType = entry.number("referenceType", 1);
    params->folderId = entry.id("folderId");
    params->startFolderId = entry.number("startFolderId");
    params->type = entry.number("type");
    params->sid = entry.number(entry.has("sid") ? "sid" : "schoolUid");
    if (entry.has("epptVersion"))
        params->epptVersion = QString::number(entry.id("epptVersion"));

    FileKey &key = item.key;
    key.previewParams = params;
    key.userFileId = entry.id("userFileId");
    key.ownerUid = entry.id(entry.has("ownerUid") ? "ownerUid" : "schoolUid");
    key.allowOperate = entry.number("allowOperate", 1) != 0;
    key.sourceKind = entry.number("fileSource");
    key.sourceId = entry.id("fileId");
    key.fileSize = entry.number("fileSize");
    key.shareFlag = entry.number("alias");
    key.createEppt = entry.number(entry.has("create") ? "create" : "createEppt");
    key.extraText1 = entry.text("resourceName");
    key.extraText2 = entry.text("schoolUidList");
    key.fileName = item.request.fileName;

    // What it refers to.
    const int reference = key.referenceType();
    if (key.sourceKind == FileKey::Reference)
        key.userFileId = entry.id("referenceId", key.userFileId);
    if (reference == FileKey::SharedFileReference)
        key.ownerUid = entry.id("shareUid", key.ownerUid);
    if (reference == FileKey::OwnDisk)
        key.allowOperate = true;
    if (reference == FileKey::AuthorisedResource)
        key.allowOperate = entry.number("allowOperate") != 0
            || entry.id("ownerUid") == KvoEngine::CoreEngine::instance()->userId();
    if (key.comesFrom(FileKey::OrganisationDisk)) {
        params->sid = entry.number("sid");
        params->organizationDiskId = entry.id("orgDiskId");
        params->orgAuthInfo = entry.id("auth");
        params->from = entry.number("from");
    }
    key.fileOwnerUid = key.ownerUid;
    return item;
}
