/*
 * Turns a file and a target folder into the request that has the cloud copy the one into the
 * other. requestFor() tests the file's origin and hands over to one of the builders, which fill in
 * the address, the fields and how the answer is to be treated; saveRequestFor() then adds the
 * user's id. The first test that matches wins, so the order of the tests counts. If none matches,
 * the path stays empty while the fields still hold the user's id, so callers have to look at the
 * path.
 */
#include "saverequest.h"

#include <KvoBase/cloudapi.h>
#include <KvoCoreEngine/coreengine.h>

namespace {

// Some requests carry an id as text and others as a number, and that belongs to the request.
// Folder 42 goes out as "42" from saveHomeworkFile(), but as the number 42 from saveShareFile().
template <class Number>
QString textOf(Number number)
{
    return QString::number(number, 10);
}

SaveRequest saveClassFile(const FileKey &key, quint64 folderId)
{
    SaveRequest request;
    request.operation = "saveClassFile";
    request.path = QLatin1String(CloudApi::SaveClassFile);
    request.fields = {
        {QStringLiteral("courseId"), key.courseId},
        {QStringLiteral("fileIds"), textOf(key.userFileId)},
        {QStringLiteral("folderId"), folderId},
    };
    // onSavedToCloud() then asks for a refresh of the cloud disk instead of recording a recently
    // opened file.
    request.isRecentlyOpened = false;
    return request;
}

SaveRequest saveShareFile(quint64 userFileId, quint64 folderId, quint64 ownerUid)
{
    SaveRequest request;
    request.operation = "saveShareFile";
    request.path = QLatin1String(CloudApi::SaveSharedFile);
    request.fields = {
        {QStringLiteral("userFileId"), userFileId},
        {QStringLiteral("folderId"), folderId},
        {QStringLiteral("ownerUid"), ownerUid},
    };
    request.idField = QStringLiteral("fileId");
    // With this a full disk leads to the upgrade offer rather than to an error message.
    request.offersUpgrade = true;
    return request;
}

// fields: what names the file.
SaveRequest saveToOrganisation(
    const char *operation, const char *path, QMap<QString, QVariant> fields, const CloudFolder &folder)
{
    // fields is a copy, so the target can be added to what names the file. These requests go out
    // as JSON, where a number and its text differ, so the folder's id stays a number here.
    fields.insert(QStringLiteral("folderId"), qint64(folder.folderId));
    fields.insert(QStringLiteral("sid"), folder.sid);

    SaveRequest request;
    request.operation = operation;
    request.path = QLatin1String(path);
    request.format = SaveRequest::Json;
    request.fields = fields;
    request.idField = QStringLiteral("fileId");
    return request;
}

// requestFor() passes the file's userFileId as shareId and its ownerUid as shareUid.
SaveRequest saveOrgSharedFile(quint64 shareId, quint64 shareUid, const CloudFolder &folder)
{
    return saveToOrganisation("saveSharedFile", CloudApi::SaveSharedFileToOrganisation,
        {{QStringLiteral("shareUid"), shareUid}, {QStringLiteral("shareId"), shareId},
            {QStringLiteral("messageType"), 0}},
        folder);
}

// Which id serves as originId depends on the file: requestFor() passes userFileId for homework,
// but sourceId for an appendix.
SaveRequest saveOrgBaseFile(quint64 originId, const QString &fileName, const CloudFolder &folder)
{
    return saveToOrganisation("saveBaseFile", CloudApi::SaveFileToOrganisation,
        {{QStringLiteral("originId"), originId}, {QStringLiteral("fileName"), fileName}}, folder);
}

SaveRequest saveHomeworkFile(quint64 userFileId, quint64 folderId)
{
    SaveRequest request;
    request.operation = "saveHomeworkFile";
    // The action is part of the address; the fields are sent separately, as a form.
    request.path = QLatin1String(CloudApi::SaveHomeworkFile) + QLatin1String("?action=saveCloudFile");
    request.fields = {
        {QStringLiteral("fileId"), textOf(userFileId)},
        {QStringLiteral("folderId"), textOf(folderId)},
    };
    request.isRecentlyOpened = false;
    return request;
}

SaveRequest saveAppendixFile(quint64 sourceId, quint64 folderId)
{
    SaveRequest request;
    request.operation = "saveAppendixFile";
    request.path = QLatin1String(CloudApi::SaveAppendixFile);
    request.fields = {
        {QStringLiteral("originId"), textOf(sourceId)},
        {QStringLiteral("folderId"), textOf(folderId)},
    };
    return request;
}

// Serves both authorised resources and the resource centre. The fields up to isNew are common to
// them, and the source kind adds one of its own.
SaveRequest saveAuthFile(const FileKey &key, int sid, quint64 folderId)
{
    SaveRequest request;
    request.operation = "saveAuthFile";
    request.path = QLatin1String(CloudApi::SaveAuthorisedFile);
    request.fields = {
        {QStringLiteral("fileIdStr"), textOf(key.userFileId)},
        {QStringLiteral("folderId"), textOf(folderId)},
        {QStringLiteral("sid"), textOf(sid)},
        {QStringLiteral("isNew"), true},
    };
    if (key.sourceKind == FileKey::AuthorisedResource)
        request.fields.insert(QStringLiteral("telephone"), KvoEngine::CoreEngine::instance()->telephone());
    if (key.sourceKind == FileKey::ResourceCentre)
        request.fields.insert(QStringLiteral("goodsId"), QStringLiteral("0"));
    request.idField = QStringLiteral("userFileId");
    // A copy from the resource centre isn't recorded as recently opened; the cloud disk is
    // refreshed instead.
    request.isRecentlyOpened = key.sourceKind != FileKey::ResourceCentre;
    // No other builder asks for its save to be tracked.
    request.isTracked = true;
    return request;
}

SaveRequest copyOrgFile(quint64 userFileId, const FilePreviewParamPod &params, quint64 folderId)
{
    SaveRequest request;
    request.operation = "copyOrgFile";
    request.path = QLatin1String(CloudApi::CopyOrganisationFile);
    // sid and organizationDiskId come from the preview's parameters and belong to the file's side;
    // only destFolderId comes from the chosen folder.
    request.fields = {
        {QStringLiteral("sid"), textOf(params.sid)},
        {QStringLiteral("organizationDiskId"), textOf(params.organizationDiskId)},
        {QStringLiteral("orgFileIds"), textOf(userFileId)},
        {QStringLiteral("destFolderId"), textOf(folderId)},
        {QStringLiteral("destType"), 1},
        {QStringLiteral("operation"), 2},
    };
    return request;
}

SaveRequest requestFor(const FileKey &key, const CloudFolder &folder)
{
    // Tested before kind: a class file takes this way whatever its kind, and whoever owns the
    // folder.
    if (key.isClassFile)
        return saveClassFile(key, folder.folderId);

    // An orgDiskId of 0 stands for the user's own disk. Homework, for instance, goes through
    // saveHomeworkFile() when it is 0 and through saveOrgBaseFile() when it is 7.
    const bool isOwnDisk = folder.orgDiskId == 0;
    switch (key.kind) {
    case FileKey::SharedFile:
        return isOwnDisk ? saveShareFile(key.userFileId, folder.folderId, key.ownerUid)
                         : saveOrgSharedFile(key.userFileId, key.ownerUid, folder);
    case FileKey::HomeworkFile:
        return isOwnDisk ? saveHomeworkFile(key.userFileId, folder.folderId)
                         : saveOrgBaseFile(key.userFileId, key.fileName, folder);
    case FileKey::AppendixFile:
        return isOwnDisk ? saveAppendixFile(key.sourceId, folder.folderId)
                         : saveOrgBaseFile(key.sourceId, key.fileName, folder);
    default:
        break;
    }

    // A default pod takes the place of missing parameters, so the builders needn't test for null.
    // From here on only the folder's id is passed on, not whose disk it lies on.
    const FilePreviewParamPod params = key.previewParams ? *key.previewParams : FilePreviewParamPod();
    if (key.comesFrom(FileKey::AuthorisedResource) || key.comesFrom(FileKey::ResourceCentre))
        return saveAuthFile(key, params.sid, folder.folderId);
    if (key.referenceSourceKind() == FileKey::SharedFileReference)
        return saveShareFile(key.userFileId, folder.folderId, key.ownerUid);
    if (key.comesFrom(FileKey::OrganisationDisk))
        return copyOrgFile(key.userFileId, params, folder.folderId);
    return SaveRequest();
}

} // namespace

SaveRequest saveRequestFor(const FileKey &key, const CloudFolder &folder)
{
    SaveRequest request = requestFor(key, folder);
    request.fields.insert(QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId());
    return request;
}
