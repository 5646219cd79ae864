// Requests to open a file.

#include "sharingwidgetmgr.h"

#include "cloudfilerequest.h"
#include "common/textid.h"
#include "coursewarefiledetail/coursewarefiledetail.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QNetworkReply>

namespace {

quint64 localUid()
{
    return KvoEngine::CoreEngine::instance()->userId();
}

// The document is overwritten even on failure: fromJson() gives a null document then, so a caller
// has to stop at false instead of reading on.
bool parseJson(const QString &text, QJsonDocument &document)
{
    QJsonParseError error;
    document = QJsonDocument::fromJson(text.toUtf8(), &error);
    if (error.error == QJsonParseError::NoError)
        return true;
    qInfo() << "parse json error!";
    return false;
}

} // namespace

// Takes one entry out of a JSON array and hands its fields to previewFile(). Only the open mode
// and the parent come from the caller, not from the entry.
void SharingWidgetMgr::viewFileList(QString filesJson, int index, QWidget *parent, int openMode)
{
    qInfo() << "files:" << withoutQueries(filesJson) << "index:" << index;
    QJsonDocument files;
    if (!parseJson(filesJson, files))
        return;

    // at() gives an undefined value for an index outside the array, and array() is empty when the
    // text holds an object. Either way toObject() makes an object without fields, and
    // fromListEntry() gets that.
    const auto file = CloudFileRequest::fromListEntry(files.array().at(index).toObject(), localUid());
    previewFile(file.userFileId, file.ownerUid, file.fileName, file.allowOperate, file.fileSource,
        file.createEppt, file.fileId, file.fileSize, file.keyFileName, file.addRecent, file.referenceType,
        file.folderId, file.startFolderId, file.schoolUid, file.type, openMode, file.epptVersion,
        file.orgDiskId, file.auth, file.from, parent);
}

void SharingWidgetMgr::previewFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
    int allowOperate, int fileSource, int createEppt, quint64 fileId, int fileSize, QString keyFileName,
    int addRecent, int referenceType, quint64 folderId, int startFolderId, int schoolUid, int type,
    int openMode, QString epptVersion, quint64 orgDiskId, quint64 auth, int from, QWidget *parent)
{
    // The values are matched by position, and many of them are plain integers: two that change
    // places would still compile. Keep this order, the parameters and the call in viewFileList()
    // in step.
    m_openingFiles.openCloudFile(
        {userFileId, ownerUid, fileName, allowOperate, fileSource, createEppt, fileId, fileSize, keyFileName,
            addRecent, referenceType, folderId, startFolderId, schoolUid, type, openMode, epptVersion,
            orgDiskId, auth, from},
        parent);
}

void SharingWidgetMgr::openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
    const int &fileSize, const QString &transitionFiles, const QString &transitionData,
    QSharedPointer<FilePreviewParamPod> params)
{
    FileKey key(FileKey::HomeworkFile, userFileId, ownerUid, ownerUid);
    key.fileSize = fileSize;
    key.fileName = fileName;
    key.previewParams = params;

    // The parameters may be null. That counts as not coming from the page, and the key carries the
    // null pointer on.
    const bool fromLmsPage = params && params->lmsPage;
    auto *detail = new CoursewareFileDetail(this, true, QSharedPointer<OpaqueCommonPod>::create(fromLmsPage));
    m_openingFiles.initConverter(detail, key, fileName, true, false, fromLmsPage);
    detail->openHomeworkFile(key, transitionFiles, transitionData);
}

// Only mode 0 opens anything. Any other mode, or a text that doesn't parse, ends here without a
// message to the user.
void SharingWidgetMgr::openHistoryFile(QString json, int mode, QWidget *parent)
{
    QJsonDocument document;
    if (mode != 0 || !parseJson(json, document))
        return;

    const QJsonObject file = document.object();
    // By way of QVariant, an id may be a number or a string of digits: 123 and "123" both give
    // 123, where toInt() on the JSON value would make 0 of the string. A missing field gives 0.
    const auto number = [&](const char *name) { return file.value(QLatin1String(name)).toVariant(); };
    const quint64 fileId = number("referenceId").toULongLong();

    FileKey key(FileKey::CloudFile, fileId, localUid(), localUid());
    key.allowOperate = false;
    key.isClassFile = number("referenceType").toInt() != FileKey::OrganisationDisk;
    key.courseId = number("courseId").toULongLong();
    key.parentWidget = parent;

    // A resolver is asked to open the file only when checkExist() finds nothing under this id.
    if (!m_opener.checkExist(QString::number(fileId), false))
        m_openingFiles.resolverFor(key, file.value(QStringLiteral("fileName")).toString())->openFile(key, 1);
}

bool SharingWidgetMgr::openFile(qulonglong fileId, QString fileName, qulonglong uid)
{
    return openWaitingFile({}, fileId, fileName, uid);
}

// True means that the name was accepted and the request handed on. What comes of openChecked()
// isn't part of the result.
bool SharingWidgetMgr::openWaitingFile(
    const QString &waitingId, qulonglong fileId, const QString &fileName, qulonglong uid)
{
    if (!m_opener.checkCanOpenFile(fileName))
        return false;

    // A uid of 0 stands for the local user, any other also marks the file as part of a lesson
    // package. So uid 0 gives the local id with source kind 0, and uid 42 gives 42 with
    // LessonPackage.
    FileKey key(FileKey::CloudFile, fileId, uid != 0 ? uid : Model::getLocalUserId());
    key.sourceKind = uid != 0 ? FileKey::LessonPackage : 0;
    key.fileName = fileName;

    m_openingFiles.openChecked(key, fileName, 2, waitingId);
    return true;
}

void SharingWidgetMgr::onFileError(FileKey fileKey, int networkError, int errorNo, QString errorString)
{
    qInfo() << QNetworkReply::NetworkError(networkError) << errorNo;
    // A number in brackets follows the name directly, a sentence doesn't.
    const bool isSentence = !errorString.isEmpty() && errorString.at(0).isLetter();
    // With the file "a.pdf", the error "Not found" gives "a.pdf: Not found", and "(404)" gives
    // "a.pdf(404)". An empty error leaves the name alone.
    const QString text = fileKey.fileName + QLatin1String(isSentence ? ": " : "") + errorString;
    SimpleMessagePopup::popupSimpleMessage(text, fileKey.parentWidget, 0);
}

void SharingWidgetMgr::onFileNotSupport(FileKey fileKey, QString fileType)
{
    qInfo() << fileType;
    SimpleMessagePopup::popupSimpleMessage(trId("ID_sharing_FileTypeCannotOpen"), fileKey.parentWidget, 0);
}
