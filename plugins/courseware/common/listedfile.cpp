/*
 * Builds a FileKey from one JSON entry of a cloud listing. listedFile() reads the values through
 * Entry, which fills in defaults, and starts with the preview parameters. For a reference,
 * follow() then replaces id, owner or rights. The order counts: follow() falls back on what the
 * key already holds, and fileOwnerUid is copied last, when the owner is settled.
 */
#include "listedfile.h"

#include <QJsonObject>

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
    // The way through QVariant makes 7 and "7" both give 7. Only an absent name gives the default;
    // null and text that is no number give 0.
    quint64 id(const char *name, quint64 missing = 0) const
    {
        const QJsonValue value = m_values.value(QLatin1String(name));
        return value.isUndefined() ? missing : value.toVariant().toULongLong();
    }
    int number(const char *name, int missing = 0) const { return int(id(name, quint64(missing))); }

private:
    const QJsonObject m_values;
};

QSharedPointer<FilePreviewParamPod> paramsOf(const Entry &entry)
{
    const auto params = QSharedPointer<FilePreviewParamPod>::create();
    params->addRecent = entry.number("addRecent", 1);
    params->referenceSourceKind = entry.number("referenceType", 1);
    params->folderId = entry.id("folderId");
    params->startFolderId = entry.number("startFolderId");
    params->type = entry.number("type");
    params->sid = entry.number(entry.has("sid") ? "sid" : "schoolUid");
    // Without this value the parameter keeps its initial state instead of becoming "0".
    if (entry.has("epptVersion"))
        params->epptVersion = QString::number(entry.id("epptVersion"));
    return params;
}

// What a reference leads to.
void follow(const Entry &entry, quint64 userId, FileKey &key)
{
    key.userFileId = entry.id("referenceId", key.userFileId);
    switch (key.referenceSourceKind()) {
    case FileKey::SharedFileReference:
        key.ownerUid = entry.id("shareUid", key.ownerUid);
        break;
    case FileKey::AuthorisedResource:
        // The owner may operate the file whatever the entry says. For others a missing
        // allowOperate means no here, though it means yes in listedFile().
        key.allowOperate = entry.number("allowOperate") != 0 || entry.id("ownerUid") == userId;
        break;
    case FileKey::OwnDisk:
        key.allowOperate = true;
        break;
    default:
        break;
    }
}

} // namespace

FileKey listedFile(const QJsonObject &values, quint64 userId)
{
    const Entry entry(values);
    FileKey key;
    key.previewParams = paramsOf(entry);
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
    // A userFileName that is there but empty counts as missing, so fileName takes its place.
    key.fileName = entry.text(entry.text("userFileName").isEmpty() ? "fileName" : "userFileName");

    if (key.sourceKind == FileKey::Reference)
        follow(entry, userId, key);
    if (key.comesFrom(FileKey::OrganisationDisk)) {
        // For these files an absent sid means 0. This replaces the schoolUid that paramsOf() may
        // have put there.
        key.previewParams->sid = entry.number("sid");
        key.previewParams->organizationDiskId = entry.id("orgDiskId");
        key.previewParams->orgFileAuth = entry.id("auth");
        key.previewParams->from = entry.number("from");
    }
    key.fileOwnerUid = key.ownerUid;
    return key;
}
