#include "cloudfilerequest.h"

#include "common/filetypes.h"

#include <QFileInfo>
#include <QVariant>

namespace {

// Reads numbers of any form; a missing key leaves the default.
class Entry final
{
public:
    explicit Entry(const QJsonObject &object)
        : m_object(object)
    { }

    bool has(const char *key) const { return m_object.contains(QLatin1String(key)); }
    QString text(const char *key) const { return m_object.value(QLatin1String(key)).toString(); }
    quint64 number(const char *key) const
    {
        return m_object.value(QLatin1String(key)).toVariant().toULongLong();
    }

    template <class T>
    void read(const char *key, T &value) const
    {
        if (has(key))
            value = static_cast<T>(number(key));
    }

private:
    const QJsonObject m_object;
};

void readReference(const Entry &entry, quint64 localUid, CloudFileRequest &request)
{
    entry.read("referenceId", request.userFileId);
    switch (request.referenceType) {
    case FileKey::SharedFileReference:
        entry.read("shareUid", request.ownerUid);
        break;
    case FileKey::AuthorisedResource:
        request.allowOperate = entry.number("allowOperate") != 0 || entry.number("ownerUid") == localUid;
        break;
    case FileKey::OwnDisk:
        request.allowOperate = 1;
        break;
    default:
        break;
    }
}

void readOrganisation(const Entry &entry, CloudFileRequest &request)
{
    request.schoolUid = static_cast<int>(entry.number("sid"));
    request.orgDiskId = entry.number("orgDiskId");
    request.auth = entry.number("auth");
    request.from = static_cast<int>(entry.number("from"));
}

} // namespace

CloudFileRequest CloudFileRequest::fromListEntry(const QJsonObject &object, quint64 localUid)
{
    const Entry entry(object);
    CloudFileRequest request;
    entry.read("userFileId", request.userFileId);
    entry.read("fileId", request.fileId);
    entry.read("fileSize", request.fileSize);
    request.fileName = entry.text(entry.has("userFileName") ? "userFileName" : "fileName");
    request.keyFileName = request.fileName;
    entry.read("schoolUid", request.ownerUid);
    entry.read("ownerUid", request.ownerUid);
    entry.read("fileSource", request.fileSource);
    entry.read("allowOperate", request.allowOperate);
    entry.read("createEppt", request.createEppt);
    entry.read("create", request.createEppt);
    entry.read("addRecent", request.addRecent);
    entry.read("referenceType", request.referenceType);
    if (request.fileSource == FileKey::Reference)
        readReference(entry, localUid, request);
    entry.read("folderId", request.folderId);
    entry.read("startFolderId", request.startFolderId);
    entry.read("schoolUid", request.schoolUid);
    entry.read("type", request.type);
    if (entry.has("epptVersion"))
        request.epptVersion = QString::number(entry.number("epptVersion"));

    const bool isOrganisationFile = request.fileSource == FileKey::OrganisationDisk
        || (request.fileSource == FileKey::Reference && request.referenceType == FileKey::OrganisationDisk);
    if (isOrganisationFile)
        readOrganisation(entry, request);
    return request;
}

FileKey CloudFileRequest::toKey(quint64 classroomId, QWidget *parent) const
{
    FileKey key;
    key.userFileId = fileSource == FileKey::MavoDesk ? fileId : userFileId;
    key.ownerUid = ownerUid;
    key.fileOwnerUid = ownerUid;
    key.allowOperate = allowOperate != 0;
    key.sourceKind = fileSource;
    key.parentWidget = parent;
    key.createEppt = createEppt;
    key.sourceId = fileId;
    key.fileSize = fileSize;
    key.fileName = keyFileName;
    key.isExpansionScreen = isForExtendedScreen();
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create(false, false, nullptr, epptVersion,
        addRecent, referenceType, classroomId, folderId, QString(), startFolderId, schoolUid, type, false,
        false, orgDiskId, auth, from);
    return key;
}

bool CloudFileRequest::fitsExtendedScreen() const
{
    return FileTypes::fitsExtendedScreen(fileName);
}

bool CloudFileRequest::takesWindow() const
{
    return FileTypes::takesWindow(fileName);
}

bool CloudFileRequest::hasSuffix(const char *suffix) const
{
    return QFileInfo(fileName).suffix() == QLatin1String(suffix);
}
