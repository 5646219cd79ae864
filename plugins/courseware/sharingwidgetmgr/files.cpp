// Requests to open a file: each becomes a key, passes its checks and is handed to a resolver of its own.

#include "sharingwidgetmgr.h"

#include "cloudfilerequest.h"
#include "common/filetypes.h"
#include "common/textid.h"
#include "coursewarefiledetail/coursewarefiledetail.h"
#include "dock.h"
#include "fileopeners.h"
#include "windowfileid.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QNetworkReply>
#include <QTimer>

namespace {

constexpr int EdtPauseMs = 2000;

quint64 localUid()
{
    return KvoEngine::CoreEngine::instance()->userId();
}

bool parseJson(const QString &text, QJsonDocument &document)
{
    QJsonParseError error;
    document = QJsonDocument::fromJson(text.toUtf8(), &error);
    if (error.error == QJsonParseError::NoError)
        return true;
    qInfo() << "parse json error!";
    return false;
}

// Pages for the whole class are the teacher's, and not for group work.
bool mayOpenClassPage()
{
    const auto model = Model::getInstance();
    return !model || (model->getGroupId(0) == 0 && model->isTeacher(0));
}

} // namespace

void SharingWidgetMgr::viewFileList(QString filesJson, int index, QWidget *parent, int openMode)
{
    qInfo() << "files:" << withoutQueries(filesJson) << "index:" << index;
    QJsonDocument files;
    if (!parseJson(filesJson, files))
        return;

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
    openCloudFile({userFileId, ownerUid, fileName, allowOperate, fileSource, createEppt, fileId, fileSize,
                      keyFileName, addRecent, referenceType, folderId, startFolderId, schoolUid, type,
                      openMode, epptVersion, orgDiskId, auth, from},
        parent);
}

void SharingWidgetMgr::openCloudFile(const CloudFileRequest &file, QWidget *parent)
{
    if (file.hasSuffix("edx") && !mayOpenClassPage()) {
        showTips(trId("ID_The_FileNotSupport"), parent);
        return;
    }

    const auto model = Model::getInstance();
    const FileKey key = file.toKey(model ? model->getClassroomId() : 0, parent);
    const bool isEdt = file.hasSuffix("edt");
    if (isEdt && m_openingEdtFiles.contains(key.userFileId))
        return;
    if (file.isForExtendedScreen() && !FileTypes::fitsExtendedScreen(file.fileName)) {
        emit extendFileNoSupport(trId("ID_Exten_CanNot_AddFile"));
        return;
    }
    if (m_opener.checkExist(QString::number(file.fileId), false))
        return;
    // A file that is open comes forward, however many others are.
    const QString windowId = windowFileId(key, localUid(), {});
    const bool isOpen
        = !file.isForExtendedScreen() && (getSharingWidget(windowId) || m_openingFiles.isOnItsWay(windowId));
    if (!isOpen && !m_opener.checkCanOpenFile(file.fileName))
        return;

    resolverFor(key, file.fileName)->openFile(key, 1);
    if (isEdt) {
        m_openingEdtFiles.insert(key.userFileId);
        QTimer::singleShot(EdtPauseMs, this, [this, id = key.userFileId] { m_openingEdtFiles.remove(id); });
    }
}

void SharingWidgetMgr::openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
    const int &fileSize, const QString &transitionFiles, const QString &transitionData,
    QSharedPointer<FilePreviewParamPod> params)
{
    FileKey key(FileKey::HomeworkFile, userFileId, ownerUid, ownerUid);
    key.fileSize = fileSize;
    key.fileName = fileName;
    key.previewParams = params;

    const bool fromLmsPage = params && params->lmsPage;
    auto *detail = new CoursewareFileDetail(this, true, QSharedPointer<OpaqueCommonPod>::create(fromLmsPage));
    initConverter(detail, key, fileName, true, false, fromLmsPage);
    detail->openHomeworkFile(key, transitionFiles, transitionData);
}

void SharingWidgetMgr::openHistoryFile(QString json, int mode, QWidget *parent)
{
    QJsonDocument document;
    if (mode != 0 || !parseJson(json, document))
        return;

    const QJsonObject file = document.object();
    const auto number = [&](const char *name) { return file.value(QLatin1String(name)).toVariant(); };
    const quint64 fileId = number("referenceId").toULongLong();

    FileKey key(FileKey::CloudFile, fileId, localUid(), localUid());
    key.allowOperate = false;
    key.isClassFile = number("referenceType").toInt() != FileKey::OrganisationDisk;
    key.courseId = number("courseId").toULongLong();
    key.parentWidget = parent;

    if (!m_opener.checkExist(QString::number(fileId), false))
        resolverFor(key, file.value(QStringLiteral("fileName")).toString())->openFile(key, 1);
}

bool SharingWidgetMgr::openFile(qulonglong fileId, QString fileName, qulonglong uid)
{
    return openWaitingFile({}, fileId, fileName, uid);
}

bool SharingWidgetMgr::openWaitingFile(
    const QString &waitingId, qulonglong fileId, const QString &fileName, qulonglong uid)
{
    if (!m_opener.checkCanOpenFile(fileName))
        return false;

    FileKey key(FileKey::CloudFile, fileId, uid != 0 ? uid : Model::getLocalUserId());
    key.sourceKind = uid != 0 ? FileKey::LessonPackage : 0;
    key.fileName = fileName;

    resolverFor(key, fileName, waitingId)->openFile(key, 2);
    return true;
}

void SharingWidgetMgr::endWaiting(const QString &waitingId)
{
    m_dock->takeExtensionStatus(waitingId);
    sendClearExtendSharingInfo(waitingId);
    updateRestoreBtn();
}

CoursewareFileDetail *SharingWidgetMgr::resolverFor(
    const FileKey &key, const QString &fileName, const QString &waitingId)
{
    auto *detail = new CoursewareFileDetail(this, true, {});
    initConverter(detail, key, fileName, false, false, false);
    const bool takesWindow = !key.isExpansionScreen && FileTypes::takesWindow(fileName);
    m_openingFiles.add(detail, {windowFileId(key, localUid(), {}), takesWindow, waitingId});
    connect(detail, &QObject::destroyed, this, [this, detail] { m_openingFiles.take(detail); });
    return detail;
}

void SharingWidgetMgr::initConverter(CoursewareFileDetail *detail, const FileKey &fileKey,
    const QString &fileName, bool homework, bool dragged, bool notSharedOverMessages)
{
    const QString fileId = windowFileId(fileKey, localUid(), {homework, dragged, notSharedOverMessages});

    connect(detail, &CoursewareFileDetail::signalFileError, this, &SharingWidgetMgr::onFileError);
    connect(detail, &CoursewareFileDetail::signalNotSupport, this, &SharingWidgetMgr::onFileNotSupport);
    connect(detail, &CoursewareFileDetail::signalFileError, detail, &QObject::deleteLater);
    connect(detail, &CoursewareFileDetail::signalNotSupport, detail, &QObject::deleteLater);
    connect(detail, &CoursewareFileDetail::signalSupport, this, &SharingWidgetMgr::onFileSupported);

    FileOpeners::connectAll(detail, {m_opener, fileKey, fileId, fileName});
}

void SharingWidgetMgr::onFileError(FileKey fileKey, int networkError, int errorNo, QString errorString)
{
    qInfo() << QNetworkReply::NetworkError(networkError) << errorNo;
    // A number in brackets follows the name directly, a sentence doesn't.
    const bool isSentence = !errorString.isEmpty() && errorString.at(0).isLetter();
    const QString text = fileKey.fileName + QLatin1String(isSentence ? ": " : "") + errorString;
    SimpleMessagePopup::popupSimpleMessage(text, fileKey.parentWidget, 0);
}

void SharingWidgetMgr::onFileNotSupport(FileKey fileKey, QString fileType)
{
    qInfo() << fileType;
    SimpleMessagePopup::popupSimpleMessage(trId("ID_sharing_FileTypeCannotOpen"), fileKey.parentWidget, 0);
}

void SharingWidgetMgr::onFileSupported(const FileKey &, const QString &fileType)
{
    static const QStringList withoutWindow = {"kvo-edb", "kvo-image", "kvo-edt"};

    emit hideCloudDisk();
    if (m_dock->isAllMinimized() && !withoutWindow.contains(fileType))
        setWidgetMinimize(false, true, false, true);
}
