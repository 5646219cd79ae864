// Single files and lists of them: from the client's request to the resolver.

#include "coursewarepreviewmgr.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "coursewarepreviewwidget/coursewarepreviewwidget.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QDebug>
#include <QFileInfo>
#include <QJsonArray>
#include <QJsonDocument>

namespace {

// Common start of the keys below. Both owner fields get the same user; callers add the id, which
// belongs in userFileId or sourceId depending on the kind.
FileKey keyOf(FileKey::Kind kind, quint64 ownerUid, QWidget *parent)
{
    FileKey key(kind);
    key.ownerUid = key.fileOwnerUid = ownerUid;
    key.parentWidget = parent;
    return key;
}

// An appendix is known by its sourceId, with the user who is logged in as owner. The parameters
// are always allocated, so callers may write to them without a test for null.
FileKey appendixKey(quint64 fileId, const QString &fileName, int sid, quint64 courseId, QWidget *parent)
{
    FileKey key = keyOf(FileKey::AppendixFile, KvoEngine::CoreEngine::instance()->userId(), parent);
    key.sourceId = fileId;
    key.courseId = courseId;
    key.fileName = fileName;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->sid = sid;
    return key;
}

} // namespace

void CoursewarePreviewMgr::previewFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
    bool isClassFile, quint64 courseId, int allowOperate, int sourceKind, QWidget *parent, int alias,
    int createEppt, quint64 sourceId, int fileSize, QString resourceName, QString schoolUidList,
    QString userFileName, int addRecent, int referenceType, quint64 folderId, int startFolderId, int sid,
    int type, QString epptVersion, quint64 organizationDiskId, quint64 orgAuthInfo, int from)
{
    // New for each call, since copies of a key share the object: a change made through one copy
    // shows in all of them.
    const auto params = QSharedPointer<FilePreviewParamPod>::create();
    params->epptVersion = epptVersion;
    params->addRecent = addRecent;
    params->referenceSourceKind = referenceType;
    params->folderId = folderId;
    params->startFolderId = startFolderId;
    params->sid = sid;
    params->type = type;
    params->organizationDiskId = organizationDiskId;
    params->orgFileAuth = orgAuthInfo;
    params->from = from;

    FileKey key = keyOf(FileKey::CloudFile, ownerUid, parent);
    key.userFileId = userFileId;
    key.allowOperate = allowOperate != 0;
    key.isClassFile = isClassFile;
    key.courseId = courseId;
    key.sourceKind = sourceKind;
    key.shareFlag = alias;
    key.createEppt = createEppt;
    key.sourceId = sourceId;
    key.fileSize = fileSize;
    key.extraText1 = resourceName;
    key.extraText2 = schoolUidList;
    // The user's own name for the file wins: with "Unit 1.pptx" in userFileName and "a.pptx" in
    // fileName the key says "Unit 1.pptx", and with an empty userFileName "a.pptx". The request
    // below is given fileName in either case.
    key.fileName = userFileName.isEmpty() ? fileName : userFileName;
    key.previewParams = params;
    openOnce(key, PreviewRequest(fileName));
}

void CoursewarePreviewMgr::openSharedFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
    const QString &localFilePath, const QString &shareText1, const QString &shareText2, QWidget *parent,
    int sid)
{
    // suffix() is what follows the last dot, so "a.b.egame" is turned away too. This happens
    // before anything is recorded, so there is no entry to clean up.
    if (QFileInfo(fileName).suffix() == QLatin1String("egame")) {
        SimpleMessagePopup::popupSimpleMessage(
            trId("ID_WebProxyError_FileFormatSotSupported"), m_parentWidget, 0);
        return;
    }

    FileKey key = keyOf(FileKey::SharedFile, ownerUid, parent);
    key.userFileId = userFileId;
    key.fileName = fileName;
    key.previewParams = QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->addRecent = 1;
    key.previewParams->referenceSourceKind = FileKey::SharedFileReference;
    key.previewParams->sid = sid;

    // The local path and the texts travel with the request and not in the key, because
    // closeSharedFile() has to find the entry with nothing but the kind, the file id and the
    // owner.
    PreviewRequest request(fileName);
    request.localFilePath = localFilePath;
    request.shareText1 = shareText1;
    request.shareText2 = shareText2;
    openOnce(key, request);
}

void CoursewarePreviewMgr::openAppendixFile(
    quint64 fileId, QString fileName, int sid, quint64 courseId, QWidget *parent)
{
    FileKey key = appendixKey(fileId, fileName, sid, courseId, parent);
    // Set for a single appendix only; those opened through openAppendixFileList() keep the
    // default.
    key.previewParams->referenceSourceKind = FileKey::SharedFileReference;
    openOnce(key, PreviewRequest(fileName));
}

void CoursewarePreviewMgr::openAppendixFileList(
    QList<QPair<quint64, QString>> files, int index, int sid, quint64 courseId, QWidget *parent)
{
    // One item for each file in the same order, so the caller's index fits the new list as well.
    // An empty list ends at the range check in openFileListItem().
    QVector<PreviewFileItem> items;
    for (const auto &[fileId, fileName] : files)
        items.append({appendixKey(fileId, fileName, sid, courseId, parent), PreviewRequest(fileName)});
    openFileListItem(items, index);
}

void CoursewarePreviewMgr::viewFileList(
    QString files, int index, bool isClassFile, quint64 courseId, QWidget *parent)
{
    const QJsonDocument list = QJsonDocument::fromJson(files.toUtf8());
    // Null means that the text couldn't be parsed. Valid JSON that is no array gets past this, but
    // array() is then empty and nothing opens.
    if (list.isNull()) {
        qInfo() << "parse json error!";
        return;
    }

    QVector<PreviewFileItem> items;
    // No entry is skipped, not even one that is no object, as index counts positions in the list
    // that the client sent.
    for (const QJsonValue &entry : list.array()) {
        PreviewFileItem item = PreviewFileItem::fromCloud(entry.toObject());
        // Set after fromCloud(), so that the caller's values replace whatever it has filled in.
        item.key.isClassFile = isClassFile;
        item.key.courseId = courseId;
        item.key.parentWidget = parent;
        items.append(item);
    }
    openFileListItem(items, index);
}

void CoursewarePreviewMgr::openFileListItem(const QVector<PreviewFileItem> &files, int index)
{
    qInfo() << "files:" << files.size() << "index:" << index;
    // The range has to be tested before at(), which must not be called outside it: of 3 files,
    // index 2 is the last to pass. A file that isn't in the cloud is passed over without a word to
    // the user.
    if (index < 0 || index >= files.size() || !files.at(index).isInCloud())
        return;

    const PreviewFileItem &file = files.at(index);
    if (!file.isImageFile()) {
        openOnce(file.key, file.request);
        return;
    }
    const PictureList pictures = PictureList::among(files, index);
    qInfo() << "currIsImg=" << true << "m_index=" << pictures.index();
    openPictures(pictures);
}

void CoursewarePreviewMgr::openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
    const QString &transitionFiles, const QString &transitionData, const QString &fileUrl, bool allowOperate,
    QWidget *parent, bool homeworkFlag, QSharedPointer<FilePreviewParamPod> previewParams)
{
    // Does the work of openOnce() itself, because the resolver has an entry of its own for
    // homework that also takes the transition data. The one id serves as both userFileId and
    // sourceId.
    FileKey key = keyOf(FileKey::HomeworkFile, ownerUid, parent);
    key.userFileId = key.sourceId = userFileId;
    key.allowOperate = allowOperate;
    key.homeworkFlag = homeworkFlag;
    key.fileName = fileName;
    key.previewParams = previewParams;
    if (m_previewRequests.raiseExistingPreview(key))
        return;

    PreviewRequest request(fileName);
    request.fileUrl = fileUrl;
    // Has to come before the call of the resolver: onResolved() drops the answer to a key that
    // isn't entered, and the file would never open.
    m_previewRequests.insert(key, request);
    m_fileDetail->openHomeworkFile(key, transitionFiles, transitionData);
}

void CoursewarePreviewMgr::openHistoryFile(QString json, int type, QWidget *parent)
{
    enum { CloudFileEntry = 0 };
    // Entries of other types open nothing and leave no trace in the log.
    if (type != CloudFileEntry)
        return;
    const QJsonDocument document = QJsonDocument::fromJson(json.toUtf8());
    if (document.isNull()) {
        qInfo() << "parse json error!";
        return;
    }

    const QJsonObject entry = document.object();
    FileKey key = keyOf(FileKey::CloudFile, KvoEngine::CoreEngine::instance()->userId(), parent);
    // Through QVariant the id may be a JSON number or a string: 123 and "123" both give 123. A
    // missing field gives 0.
    key.userFileId = entry.value(QStringLiteral("referenceId")).toVariant().toULongLong();
    key.courseId = entry.value(QStringLiteral("courseId")).toVariant().toULongLong();
    // Decided by exclusion: everything but the organisation's disk counts as a class file. A
    // missing referenceType is compared as 0.
    key.isClassFile
        = entry.value(QStringLiteral("referenceType")).toVariant().toInt() != FileKey::OrganisationDisk;
    key.fileName = entry.value(QStringLiteral("fileName")).toString();
    openOnce(key, PreviewRequest(key.fileName));
}

// The way to the resolver for all but homework and pictures. A file with a window already is only
// raised, and its entry stays as it was; otherwise the request is entered first, so that the
// answer finds it.
void CoursewarePreviewMgr::openOnce(const FileKey &fileKey, const PreviewRequest &request)
{
    if (m_previewRequests.raiseExistingPreview(fileKey))
        return;
    m_previewRequests.insert(fileKey, request);
    m_fileDetail->openFile(fileKey, 1);
}

void CoursewarePreviewMgr::closeSharedFile(quint64 userFileId, quint64 ownerUid, const QString &message)
{
    qInfo() << "closeSharedFile";
    const FileKey key(FileKey::SharedFile, userFileId, ownerUid);
    // Taking the entry out also withdraws a file that is still being resolved, since onResolved()
    // then finds no request and opens no window. The pointer is weak because the window may go
    // while the message is up.
    const QPointer<QWidget> window = m_previewRequests.take(key).previewWidget;
    // Without a window the message isn't shown either.
    if (!window)
        return;

    // Printing and playback stop before the message appears, or they would go on behind it until
    // the user answers.
    if (auto *preview = qobject_cast<CoursewarePreviewWidget *>(window)) {
        preview->stopPrintTimer();
        preview->pause();
    }
    ThemeMessageBox<1>::information(
        window, KvoUtils::getMessageBoxTitle(QMessageBox::Information), message, QMessageBox::Ok);
    // Tested again, as the window may have been closed and destroyed while the message waited for
    // its answer.
    if (window)
        window->close();
}
