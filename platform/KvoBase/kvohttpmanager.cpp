/*
 * Turns the client's named requests into posts to the cloud and hands the answers back. A named
 * request gathers its fields, sendForm() adds the user's id where a login is needed, and
 * noSetHeaderCommonPost() sends them as a form. uploadFile() sends a file as the body instead,
 * with the fields in the address, and keeps the caller's list of base versions up to date. Both
 * ways lead through answerTo() and reportTo(), which ask the guard on arrival whether somebody
 * still waits. Unnamed parameters go into no request.
 */
#include "kvohttpmanager.h"

#include "cloudapi.h"
#include "diskthread.h"
#include "kvobaseutils.h"
#include "kvosettings.h"
#include "webaccess.h"

#include <KvoCoreEngine/coreengine.h>

#include <QCoreApplication>
#include <QFile>
#include <QFileInfo>
#include <QtConcurrent>
#include <QThread>
#include <QUrl>

#include <memory>

namespace {

using Fields = QMap<QString, QVariant>;

enum class Login { Without, With };

// The fields come by value, so the user's id is added to this call's copy alone. It is read at the
// time of the call, so that a request after a change of user carries the new one.
void sendForm(Fields fields, Login login, const char *path, const KvoHttpManager::Callback &callback,
    const KvoHttpManager::Guard &guard)
{
    if (login == Login::With)
        fields.insert(QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId());
    KvoHttpManager::noSetHeaderCommonPost(fields, callback, QLatin1String(path), guard, nullptr);
}

Fields fileFields(quint64 userFileId, quint64 ownerUid)
{
    return {{QStringLiteral("userFileId"), userFileId}, {QStringLiteral("ownerUid"), ownerUid}};
}

Fields diskFileFields(quint64 userFileId, quint64 ownerUid, bool isClassFile, quint64 courseId)
{
    Fields fields = fileFields(userFileId, ownerUid);
    // Sent as a number, 0 or 1: a bool in a QVariant would turn into the text "true" or "false".
    fields.insert(QStringLiteral("isClassFile"), int(isClassFile));
    fields.insert(QStringLiteral("courseId"), courseId);
    return fields;
}

Fields detailFields(quint64 userFileId, quint64 ownerUid, bool isClassFile, quint64 courseId, int sourceKind,
    bool classroom, quint64 classroomId)
{
    Fields fields = diskFileFields(userFileId, ownerUid, isClassFile, courseId);
    fields.insert(QStringLiteral("sourceKind"), sourceKind);
    fields.insert(QStringLiteral("classroom"), int(classroom));
    fields.insert(QStringLiteral("classroomId"), classroomId);
    return fields;
}

QString addressOf(const QString &path)
{
    // The path may also be a caller's own, through noSetHeaderCommonPost(); urlSplicing() keeps it
    // below the API host.
    return KvoBaseUtils::urlSplicing({KvoEngine::CoreEngine::instance()->apiHost(), path});
}

// Without a guard nobody can be gone, so the answer counts as awaited. With one, it depends on the
// object in it: a guard made around a null object drops its answers from the start.
bool isWaiting(const KvoHttpManager::Guard &guard)
{
    return !guard || guard->guard;
}

std::function<void(const ResponsePod &)> answerTo(
    const KvoHttpManager::Callback &callback, const KvoHttpManager::Guard &guard)
{
    // Callback and guard are copied into the function, as the caller's own may have gone by the
    // time the answer comes. The callback isn't tested for being empty, unlike progress below, so
    // a caller must give one.
    return [=](const ResponsePod &response) {
        if (isWaiting(guard))
            callback(QSharedPointer<ResponsePod>::create(response));
    };
}

KvoHttpManager::Progress reportTo(
    const KvoHttpManager::Progress &progress, const KvoHttpManager::Guard &guard)
{
    return [=](quint64 sent, quint64 total) {
        if (progress && isWaiting(guard))
            progress(sent, total);
    };
}

// Keeps the list of versions that the cloud's file may have now. From [A], an upload of B whose
// answer is lost gives [A, B]; the next one, C, may replace either, and its success leaves [C]. An
// answer that arrives but reports an error changes nothing. An empty list stays empty after a
// loss, because [B] alone would rule out the unknown version before it.
void noteAnswer(QByteArrayList &base, const QByteArray &version, const ResponsePod &response)
{
    if (response.isOk() && response.pareseErrorNo() == 1)
        base = {version};
    else if (!response.isOk() && !base.isEmpty())
        base += version; // it may have arrived
}

} // namespace

void KvoHttpManager::noSetHeaderCommonPost(const QMap<QString, QVariant> &params, const Callback &callback,
    const QString &path, const Guard &guard, const Progress &progress)
{
    WebAccess::post(WebAccess::formRequest(QUrl(addressOf(path))), WebAccess::formBody(params),
        answerTo(callback, guard), reportTo(progress, guard));
}

void KvoHttpManager::uploadFile(const QString &localPath, Fields fields, const QString &path,
    const Callback &callback, const Progress &progress, const Guard &guard, const QString &id,
    const BaseVersions &base, const QString &requestId)
{
    const auto done = answerTo(callback, guard);
    // Opened before anything is queued: a missing file is noticed here, and one that is deleted
    // meanwhile can still be read. It is shared because the function below is copied and a QFile
    // can't be.
    const auto file = std::make_shared<QFile>(localPath);
    if (!file->open(QIODevice::ReadOnly)) {
        const ResponsePod failure(ResponsePod::CannotReadFile, file->errorString(), QByteArray());
        // Queued, so that a failure too reaches the caller after this call has returned, and in
        // the application's thread.
        QMetaObject::invokeMethod(
            QCoreApplication::instance(), [done, failure] { done(failure); }, Qt::QueuedConnection);
        return;
    }

    // requestUploadExamFileData() gives no name, and other callers may give an empty one; the
    // local file's name then takes its place.
    if (fields.value(QStringLiteral("fileName")).toString().isEmpty())
        fields.insert(QStringLiteral("fileName"), QFileInfo(localPath).fileName());
    fields.insert(QStringLiteral("UID"), KvoEngine::CoreEngine::instance()->userId());
    QUrl url(addressOf(path));
    // The file takes up the body, so the form's encoding serves as the query.
    url.setQuery(QString::fromLatin1(WebAccess::formBody(fields)));
    QNetworkRequest request = WebAccess::request(url);
    request.setHeader(QNetworkRequest::ContentTypeHeader, QStringLiteral("application/octet-stream"));
    // Ties the upload to a file that still holds one of these versions: a base of A and B gives
    // "A", "B", each in its own quotes. With an unknown base no condition goes along.
    if (base && !base->isEmpty())
        request.setRawHeader("If-Match", '"' + base->join("\", \"") + '"');
    if (!requestId.isEmpty())
        WebAccess::setId(request, requestId);
    // cancelUpload() passes the same id on to name the request that it means.
    WebAccess::setName(request, id);
    const auto send = [=] {
        // The whole file is read into memory here, which may take long on a slow disk; the choice
        // of thread below depends on that.
        const QByteArray content = file->readAll();
        // The version is worked out from the very bytes that are sent, and beforehand, so the
        // function for the answer needn't hold them. Without a base the hash is spared.
        const auto onAnswer
            = [=, version = base ? contentVersion(content) : QByteArray()](const ResponsePod &response) {
                  // The list comes first, so that the callback already sees the new base. This
                  // stands outside answerTo() and so takes place even when the waiting object is
                  // gone.
                  if (base)
                      noteAnswer(*base, version, response);
                  done(response);
              };
        WebAccess::post(request, content, onAnswer, reportTo(progress, guard));
    };
    const QCoreApplication *app = QCoreApplication::instance();
    if (!app)
        return; // the program ends, and only waits for this thread
    // The upload pool has one thread, so files sent from the application's thread are read and
    // posted in the order of the calls. A caller in another thread may wait for the disk: there
    // the file is read at once and the post handed over before this returns.
    if (QThread::currentThread() == app->thread())
        QtConcurrent::run(diskThread(DiskWork::Uploads), send);
    else
        send();
}

void KvoHttpManager::cancelUpload(const QString &id)
{
    WebAccess::cancel(id);
}

void KvoHttpManager::uploadFileToNas(const QString &localPath, const QString &fileName,
    const Callback &callback, const Progress &progress, bool, const QString &purpose, const Guard &guard)
{
    // uploadFile() replaces an empty fileName by the local file's name.
    uploadFile(localPath, {{QStringLiteral("fileName"), fileName}, {QStringLiteral("purpose"), purpose}},
        QLatin1String(CloudApi::UploadHomeworkFile), callback, progress, guard);
}

void KvoHttpManager::requestUploadExamFileData(const QString &localPath, const Callback &callback,
    const Progress &progress, bool, const QString &purpose, const Guard &guard)
{
    uploadFile(localPath, {{QStringLiteral("purpose"), purpose}}, QLatin1String(CloudApi::UploadExamPicture),
        callback, progress, guard);
}

QString KvoHttpManager::getDynamicCdn()
{
    const QString apiHost = KvoEngine::CoreEngine::instance()->apiHost();
    return KvoSettings::instance()->getSetting(QStringLiteral("Server/Lms"), apiHost).toString();
}

void KvoHttpManager::requestSharedFileDetail(
    quint64 userFileId, quint64 ownerUid, int, const Callback &callback, const Guard &guard)
{
    sendForm(fileFields(userFileId, ownerUid), Login::With, CloudApi::SharedFileDetail, callback, guard);
}

void KvoHttpManager::requestSharedFileDetailWithoutLogin(
    quint64 userFileId, quint64 ownerUid, int, const Callback &callback, const Guard &guard)
{
    // No user id goes along, hence a path of its own that asks for none.
    sendForm(fileFields(userFileId, ownerUid), Login::Without, CloudApi::SharedFileDetailWithoutLogin,
        callback, guard);
}

void KvoHttpManager::requestTransFileDetail(quint64 userFileId, quint64 ownerUid, bool isClassFile,
    quint64 courseId, int sourceKind, bool classroom, quint64 classroomId, const Callback &callback,
    const Guard &guard)
{
    sendForm(detailFields(userFileId, ownerUid, isClassFile, courseId, sourceKind, classroom, classroomId),
        Login::With, CloudApi::FileDetail, callback, guard);
}

void KvoHttpManager::requestTransFileDetailWithoutLogin(quint64 userFileId, quint64 ownerUid,
    bool isClassFile, quint64 courseId, int sourceKind, bool classroom, quint64 classroomId,
    const Callback &callback, const Guard &guard)
{
    // The same fields as with a login; the path and the missing user id make the difference.
    sendForm(detailFields(userFileId, ownerUid, isClassFile, courseId, sourceKind, classroom, classroomId),
        Login::Without, CloudApi::FileDetailWithoutLogin, callback, guard);
}

void KvoHttpManager::requestGetQRCode(
    int tag, const QString &parameters, const QString &, const Callback &callback, const Guard &guard)
{
    sendForm({{QStringLiteral("tag"), tag}, {QStringLiteral("parameters"), parameters}}, Login::With,
        CloudApi::QrCodePage, callback, guard);
}

void KvoHttpManager::requstLurlTransToSurl(
    const QString &longUrl, const Callback &callback, const Guard &guard)
{
    sendForm({{QStringLiteral("url"), longUrl}}, Login::With, CloudApi::ShortAddress, callback, guard);
}

void KvoHttpManager::requestOnlineDocPermission(
    const QString &fileKey, const Callback &callback, const Guard &guard)
{
    sendForm(
        {{QStringLiteral("fileKey"), fileKey}}, Login::With, CloudApi::OnlineDocPermission, callback, guard);
}

void KvoHttpManager::requestDownloadSharedFileUrl(
    quint64 userFileId, quint64 ownerUid, const Callback &callback, const Guard &guard)
{
    sendForm(fileFields(userFileId, ownerUid), Login::With, CloudApi::SharedFileDownload, callback, guard);
}

void KvoHttpManager::requestDownloadSoureceFile(quint64 userFileId, quint64 ownerUid, quint64,
    bool isClassFile, quint64 courseId, quint64, const Callback &callback, const Guard &guard)
{
    sendForm(diskFileFields(userFileId, ownerUid, isClassFile, courseId), Login::With, CloudApi::FileDownload,
        callback, guard);
}

void KvoHttpManager::requestFilesTransitionState(
    quint64 userFileId, const Callback &callback, const Guard &guard)
{
    sendForm({{QStringLiteral("filesIdStr"), userFileId}, {QStringLiteral("appType"), 1}}, Login::With,
        CloudApi::FileStates, callback, guard);
}

void KvoHttpManager::requestBreadcrumb(quint64 folderId, const Callback &callback, const Guard &guard)
{
    sendForm({{QStringLiteral("folderId"), folderId}}, Login::With, CloudApi::Breadcrumb, callback, guard);
}

void KvoHttpManager::requestOrgBreadcrumb(
    quint64 folderId, quint64 sid, const Callback &callback, const Guard &guard)
{
    sendForm({{QStringLiteral("folderId"), folderId}, {QStringLiteral("sid"), sid}}, Login::With,
        CloudApi::OrganisationBreadcrumb, callback, guard);
}

void KvoHttpManager::requestAddRecntOpen(bool shared, quint64 userFileId, int sourceKind, int referenceType,
    bool isClassFile, int startFolderId, int sid, int type, const Callback &callback, const Guard &guard,
    quint64 auth)
{
    const Fields fields{
        {QStringLiteral("shared"), int(shared)},
        {QStringLiteral("userFileId"), userFileId},
        {QStringLiteral("sourceKind"), sourceKind},
        {QStringLiteral("referenceType"), referenceType},
        {QStringLiteral("isClassFile"), int(isClassFile)},
        {QStringLiteral("startFolderId"), startFolderId},
        {QStringLiteral("sid"), sid},
        {QStringLiteral("type"), type},
        {QStringLiteral("auth"), auth},
    };
    sendForm(fields, Login::With, CloudApi::AddRecentOpen, callback, guard);
}

void KvoHttpManager::refreshBackgroundConfig()
{
    // Captures nothing and is sent with an empty guard, so the answer is used whenever it comes,
    // whoever asked for it.
    const auto onReply = [](QSharedPointer<ResponsePod> response) {
        // Without a successful answer the settings aren't touched, so a configuration set earlier
        // isn't replaced by an empty one.
        if (response->isOk() && response->pareseErrorNo() == 1)
            KvoSettings::instance()->setBackgroundConfig(response->getDataJsonObject().toVariantMap());
        else
            qWarning() << "The cloud's configuration did not come:" << response->text();
    };
    sendForm({}, Login::With, CloudApi::Configuration, onReply, {});
}
