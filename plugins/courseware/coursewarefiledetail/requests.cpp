// Which request tells of a file, and what else is asked of the cloud before it opens.

#include "coursewarefiledetail.h"

#include "common/textid.h"
#include "m3u8info.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoUtils/kvoutils.h>

namespace {

constexpr int BeingConverted = 107;

QSharedPointer<CommonPostParamPod> guardedBy(QObject *requester)
{
    return QSharedPointer<CommonPostParamPod>::create(0, requester);
}

void readFile(const QJsonObject &data, FileDetail &detail)
{
    detail.path = textOf(data, QStringLiteral("path"));
    detail.detail = textOf(data, QStringLiteral("file"));
    detail.foul = data.value(QStringLiteral("moderationState")).toVariant().toInt() == 1;
    detail.replaceUrl = textOf(data, QStringLiteral("moderationReplace"));
}

} // namespace

void CoursewareFileDetail::requestDetail(const FileKey &key, Login login, const FileDetailCallback &callback)
{
    const int referenceType = key.referenceSourceKind();
    if (key.kind == FileKey::AppendixFile)
        requestAppendixFileInfo(key, callback);
    else if (key.kind != FileKey::CloudFile)
        requestSharedDetail(key, login, callback);
    else if (key.comesFrom(FileKey::MavoDesk))
        requestMavoDeskFileInfo(key, callback);
    else if (key.comesFrom(FileKey::OrganisationDisk))
        requestOrgFileInfo(key, callback);
    else if (referenceType == FileKey::SharedFileReference || referenceType == FileKey::OtherSharedReference)
        requestSharedDetail(key, WithLogin, callback);
    else if (key.sourceKind == FileKey::Reference && login == WithoutLogin)
        requestSharedDetail(key, WithoutLogin, callback);
    else
        requestTranscodedDetail(key, key.sourceKind, m_isClassroom, login, callback);
}

void CoursewareFileDetail::requestSharedDetail(
    const FileKey &key, Login login, const FileDetailCallback &callback)
{
    const auto values = FileDetail::collectInto(callback);
    if (login == WithLogin) {
        KvoHttpManager::requestSharedFileDetail(
            key.userFileId, key.ownerUid, 0,
            [values](QSharedPointer<ResponsePod> response) {
                KvoHttpResponseParser::parseRequestSharedFileDetail(response, values);
            },
            guardedBy(this));
    } else {
        KvoHttpManager::requestSharedFileDetailWithoutLogin(
            key.userFileId, key.ownerUid, 0,
            [values](QSharedPointer<ResponsePod> response) {
                KvoHttpResponseParser::parseTransFileDetailWithoutLogin(response, values);
            },
            guardedBy(this));
    }
}

void CoursewareFileDetail::requestTranscodedDetail(
    const FileKey &key, int sourceKind, bool inClass, Login login, const FileDetailCallback &callback)
{
    const auto values = FileDetail::collectInto(callback);
    const quint64 classroomId = key.previewParams ? key.previewParams->classroomId : 0;
    if (login == WithLogin) {
        KvoHttpManager::requestTransFileDetail(
            key.userFileId, key.ownerUid, key.isClassFile, key.courseId, sourceKind, inClass, classroomId,
            [values](QSharedPointer<ResponsePod> response) {
                KvoHttpResponseParser::parseTransFileDetail(response, values);
            },
            guardedBy(this));
    } else {
        KvoHttpManager::requestTransFileDetailWithoutLogin(
            key.userFileId, key.ownerUid, key.isClassFile, key.courseId, sourceKind, inClass, classroomId,
            [values](QSharedPointer<ResponsePod> response) {
                KvoHttpResponseParser::parseTransFileDetailWithoutLogin(response, values);
            },
            guardedBy(this));
    }
}

void CoursewareFileDetail::requestMavoDeskFileInfo(const FileKey &key, const FileDetailCallback &callback)
{
    const QMap<QString, QVariant> params{
        {QStringLiteral("fileId"), QString::number(key.sourceId)},
        {QStringLiteral("appType"), QStringLiteral("1")},
    };
    requestFileInfo(
        QLatin1String(CloudApi::MavoDeskFileDetail), params, "ID_mavoDesk_FileConertedPleaseWait", callback);
}

void CoursewareFileDetail::requestAppendixFileInfo(const FileKey &key, const FileDetailCallback &callback)
{
    const QMap<QString, QVariant> params{
        {QStringLiteral("originId"), QString::number(key.sourceId)},
        {QStringLiteral("appType"), QStringLiteral("1")},
    };
    requestFileInfo(QLatin1String(CloudApi::AppendixFileDetail), params,
        "ID_WebRelayEngine_FileIsBeingConverted", callback);
}

void CoursewareFileDetail::requestFileInfo(const QString &path, QMap<QString, QVariant> params,
    const char *convertingText, const FileDetailCallback &callback)
{
    params.insert(QStringLiteral("UID"), QString::number(KvoEngine::CoreEngine::instance()->userId()));

    const auto onReply = [convertingText, callback](QSharedPointer<ResponsePod> response) {
        FileDetail detail;
        detail.networkError = response->networkError();
        detail.errorNo = response->pareseErrorNo();
        if (detail.networkError == 0) {
            const QJsonObject data
                = readErrorInfo(response->getJsonObject(), detail.errorNo, detail.errorString);
            readFile(data, detail);
            detail.fileOwner = numberOf(data, QStringLiteral("ownerUid"));
            if (detail.errorNo == BeingConverted && data.contains(QStringLiteral("fileNum")))
                detail.errorString = trId(convertingText);
        }
        callback(detail);
    };
    KvoHttpManager::noSetHeaderCommonPost(params, onReply, path, guardedBy(this), nullptr);
}

void CoursewareFileDetail::requestOrgFileInfo(const FileKey &key, const FileDetailCallback &callback)
{
    const auto engine = KvoEngine::CoreEngine::instance();
    const QString url
        = KvoBaseUtils::urlSplicing({engine->apiHost(), QLatin1String(CloudApi::OrganisationFileDetail)});
    const QMap<QString, QVariant> params{
        {QStringLiteral("UID"), engine->userId()},
        {QStringLiteral("orgFileId"), key.userFileId},
        {QStringLiteral("classroom"), m_isClassroom ? 1 : 0},
        {QStringLiteral("sid"), key.previewParams ? key.previewParams->sid : 0},
        {QStringLiteral("from"), key.previewParams ? key.previewParams->from : 0},
    };

    KvoNetworkUtil::instance()
        .getPostByUrlEncodeTask(url, params)
        ->run(this, [key, callback](std::shared_ptr<KvoNetworkResult> result) {
            FileDetail detail;
            detail.fileOwner = key.fileOwnerUid;
            detail.networkError = result->qtNetworkError();
            detail.errorNo = result->getErrorNo();
            if (detail.errorNo == 1) {
                const QJsonObject data = result->getDataJsonObject();
                readFile(data, detail);
                // Shared by all copies of the key: the report of the opened file sends it on.
                if (key.previewParams && data.contains(QStringLiteral("auth")))
                    key.previewParams->orgFileAuth = numberOf(data, QStringLiteral("auth"));
            }
            callback(detail);
        });
}

void CoursewareFileDetail::requestVideoAccess(
    const FileKey &key, const QString &playlistUrl, std::function<void(const M3u8Info &)> granted)
{
    QByteArray publicKey;
    M3u8Info access;
    KvoUtils::generalRSAPair(publicKey, access.privateKey);
    access.fileUrl = playlistUrl;
    access.publicKey = QString::fromUtf8(publicKey);

    const QString url = KvoBaseUtils::urlSplicing(
        {KvoEngine::CoreEngine::instance()->apiHost(), QLatin1String(CloudApi::FilmAccess)});
    const auto task = KvoNetworkUtil::instance().getPostByUrlEncodeTask(
        url, {{QStringLiteral("publicKey"), access.publicKey}, {QStringLiteral("fileUrl"), playlistUrl}});
    task->run(this, [=](std::shared_ptr<KvoNetworkResult> result) {
        const int networkError = result->qtNetworkError();
        const int errorNo = result->getErrorNo();
        if (errorNo != 1) {
            emit signalFileError(
                key, networkError, errorNo, WebProxyError::convertGeneralError(networkError, errorNo));
            return;
        }
        M3u8Info complete = access;
        complete.token = textOf(result->getDataJsonObject(), QStringLiteral("token")).toUtf8();
        complete.auth = textOf(result->getDataJsonObject(), QStringLiteral("auth")).toUtf8();
        granted(complete);
    });
}
