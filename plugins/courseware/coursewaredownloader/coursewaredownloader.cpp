#include "coursewaredownloader.h"

#include "common/localfile.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/webserver.h"
#include "coursewarefiledetail/filedetail.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvobaseutils.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvonetworkutil.h>
#include <KvoBase/kvosettings.h>
#include <KvoBase/responsepod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoUtils/filetransferstate.h>
#include <KvoUtils/kvoutils.h>

#include <QFileDialog>
#include <QFileInfo>
#include <QJsonArray>
#include <QPointer>

namespace {

QString lastPath(const KvoNetworkResult &result)
{
    const QJsonArray files = result.getDataJsonArray();
    return files.isEmpty() ? QString() : textOf(files.last().toObject(), QStringLiteral("path"));
}

QString source(const KvoNetworkResult &result)
{
    return textOf(result.getDataJsonObject(), QStringLiteral("src"));
}

} // namespace

CoursewareDownloader::CoursewareDownloader(FileKey fileKey, QObject *parent)
    : QObject(parent)
    , m_fileKey(std::move(fileKey))
{ }

void CoursewareDownloader::setFileKey(const FileKey &fileKey)
{
    m_fileKey = fileKey;
    m_fileUrl.clear(); // that of the former file
}

void CoursewareDownloader::startDownload(QString filename, QString uuid)
{
    if (m_isRequesting || (m_dialog && m_dialog->isVisible()))
        return;
    m_fileName = filename;
    m_uuid = uuid;
    if (m_fileUrl.isEmpty())
        requestAddress();
    else
        onDownloadFileUrlReceived();
}

void CoursewareDownloader::requestAddress()
{
    m_isRequesting = true;
    switch (m_fileKey.kind) {
    case FileKey::CloudFile:
        requestCloudFile();
        break;
    case FileKey::SharedFile:
        requestSharedFile();
        break;
    case FileKey::HomeworkFile:
        requestByUrl(QLatin1String(CloudApi::HomeworkDownload),
            {{QStringLiteral("fileId"), QString::number(m_fileKey.sourceId)}}, source);
        break;
    case FileKey::AppendixFile:
        requestByPath(QLatin1String(CloudApi::AppendixDownload), QStringLiteral("originId"));
        break;
    default: // nothing of these kinds lies in the cloud
        m_isRequesting = false;
        break;
    }
}

void CoursewareDownloader::requestCloudFile()
{
    if (m_fileKey.comesFrom(FileKey::OrganisationDisk)) {
        requestByUrl(QLatin1String(CloudApi::OrganisationDownload),
            {{QStringLiteral("fileIds"), QString::number(m_fileKey.userFileId)},
                {QStringLiteral("sid"), m_fileKey.previewParams ? m_fileKey.previewParams->sid : 0}},
            lastPath);
    } else if (m_fileKey.sourceKind == FileKey::MavoDesk) {
        requestByPath(QLatin1String(CloudApi::MavoDeskDownload), QStringLiteral("fileId"));
    } else if (m_fileKey.referenceSourceKind() == FileKey::SharedFileReference) {
        requestSharedFile();
    } else {
        KvoHttpManager::requestDownloadSoureceFile(m_fileKey.userFileId, m_fileKey.ownerUid, 0,
            m_fileKey.isClassFile, m_fileKey.courseId, 0,
            readBy(&KvoHttpResponseParser::parseRequestDownloadSoureceFile), guard());
    }
}

void CoursewareDownloader::requestSharedFile()
{
    KvoHttpManager::requestDownloadSharedFileUrl(m_fileKey.userFileId, m_fileKey.ownerUid,
        readBy(&KvoHttpResponseParser::parseRequestDownloadSharedFileUrl), guard());
}

QSharedPointer<CommonPostParamPod> CoursewareDownloader::guard()
{
    return QSharedPointer<CommonPostParamPod>::create(0, this);
}

CoursewareDownloader::ReplyHandler CoursewareDownloader::readBy(
    void (*parser)(const QSharedPointer<ResponsePod> &, const AddressHandler &))
{
    return [this, parser](const QSharedPointer<ResponsePod> &response) {
        parser(
            response, [this](const QString &path, int networkError, int errorNo, const QString &errorString) {
                onDownloadUrlResponse(path, networkError, errorNo, errorString);
            });
    };
}

void CoursewareDownloader::requestByUrl(const QString &path, QMap<QString, QVariant> params,
    const std::function<QString(const KvoNetworkResult &)> &pathOf)
{
    const auto engine = KvoEngine::CoreEngine::instance();
    params.insert(QStringLiteral("UID"), engine->userId());
    KvoNetworkUtil::instance()
        .getPostByUrlEncodeTask(KvoBaseUtils::urlSplicing({engine->apiHost(), path}), params)
        ->run(this, [this, pathOf](std::shared_ptr<KvoNetworkResult> result) {
            const bool ok = result->isOk();
            onDownloadUrlResponse(ok ? pathOf(*result) : QString(), result->qtNetworkError(),
                result->getErrorNo(), ok ? QString() : trId("ID_downloadfailed"));
        });
}

void CoursewareDownloader::requestByPath(const QString &path, const QString &idField)
{
    const QMap<QString, QVariant> params{
        {QStringLiteral("UID"), QString::number(KvoEngine::CoreEngine::instance()->userId())},
        {idField, QString::number(m_fileKey.sourceId)},
    };
    const auto onReply = [this](QSharedPointer<ResponsePod> response) {
        int errorNo = response->pareseErrorNo();
        QString errorString;
        QString filePath;
        if (response->networkError() == 0) {
            const QJsonObject data = readErrorInfo(response->getJsonObject(), errorNo, errorString);
            filePath = textOf(data, QStringLiteral("filePath"));
        }
        onDownloadUrlResponse(filePath, response->networkError(), errorNo, errorString);
    };
    KvoHttpManager::noSetHeaderCommonPost(params, onReply, path, guard(), nullptr);
}

void CoursewareDownloader::onDownloadUrlResponse(
    const QString &path, int networkError, int errorNo, const QString &errorString)
{
    m_isRequesting = false;
    // An answer without a path would save the server's start page under the name of the file.
    if (networkError != 0 || errorNo != 1 || !errorString.isEmpty() || path.isEmpty()) {
        emit failed(WebProxyError::convertGeneralError(networkError, errorNo));
        return;
    }
    m_fileUrl = onWebServer(path);
    onDownloadFileUrlReceived();
}

void CoursewareDownloader::onDownloadFileUrlReceived()
{
    if (m_fileUrl.isEmpty()) {
        qWarning() << "CoursewarePreviewWidget url is empty";
        return;
    }

    const QString name = KvoUtils::toPathEscaped(m_fileName);
    const QString folder = KvoSettings::instance(QString())->getSaveAsFilesPath();
    const QString suggested = KvoUtils::handleSameFileName(folder + QLatin1Char('/') + name, false);
    const QString ending = QFileInfo(name).suffix();
    const QString suffix = KvoUtils::isNumber(ending) ? QString() : ending;

    QWidget *owner = qobject_cast<QWidget *>(parent());
    auto *dialog = new QFileDialog(
        owner ? owner->window() : nullptr, trId("ID_SaveFile"), suggested, saveFilterFor(suffix));
    m_dialog = dialog;
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setAcceptMode(QFileDialog::AcceptSave);
    dialog->selectFile(suggested);
    connect(dialog, &QFileDialog::accepted, this, [this, dialog, suffix] {
        // Later: a question asked from here would delete the dialog while it is still accepting.
        const QString path = dialog->selectedFiles().value(0);
        QMetaObject::invokeMethod(
            this, [=] { onPathChosen(path, suffix); }, Qt::QueuedConnection);
    });
    dialog->open();
}

void CoursewareDownloader::onPathChosen(QString savePath, const QString &suffix)
{
    qInfo() << "CoursewarePreviewWidget download savePath" << savePath << ", uuid" << m_uuid;
    if (savePath.isEmpty())
        return;

    KvoSettings::instance(QString())->setSaveAsFilesPath(savePath);
    if (!suffix.isEmpty() && QFileInfo(savePath).suffix().compare(suffix, Qt::CaseInsensitive) != 0) {
        // The dialog asked about the name as it was typed, not about this one.
        savePath += QLatin1Char('.') + suffix;
        if (QFileInfo::exists(savePath) && !mayReplace(savePath))
            return;
    }

    const QString url = m_fileUrl;
    const QString uuid = m_uuid;
    emit ok(savePath); // whoever hears it may delete the downloader
    emit FileTransferState::instance()->signalAddDownloadFile(url, savePath, uuid, 0, QString(), QString());
}

// False also when the downloader is gone before the user has answered.
bool CoursewareDownloader::mayReplace(const QString &path)
{
    const QPointer<CoursewareDownloader> self = this;
    QWidget *owner = qobject_cast<QWidget *>(parent());
    const auto answer = ThemeMessageBox<1>::question(owner ? owner->window() : nullptr,
        KvoUtils::getMessageBoxTitle(QMessageBox::Question),
        trId("ID_ReplaceFile").arg(QFileInfo(path).fileName()), QMessageBox::Yes | QMessageBox::No,
        QMessageBox::No);
    return self && answer == QMessageBox::Yes;
}
