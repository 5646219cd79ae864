// How the window gets its document, and what becomes of it.

#include "documenteditorwidget.h"

#include "common/onlinedoctoken.h"
#include "common/pagespinner.h"
#include "common/recentopen.h"
#include "common/textid.h"
#include "documentEditor/documenteditorcontrolform.h"

#include <KvoBase/cloudapi.h>
#include <KvoBase/commonpostparampod.h>
#include <KvoBase/kvohttpmanager.h>
#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoCoreEngine/kvohttpresponseparser.h>
#include <KvoWidgets/documentwebview.h>
#include <LinkEngine/model.h>

#include <QDateTime>
#include <QFileInfo>

namespace {

enum OpenWay { Existing = 0, New = 1 };

quint64 localUid()
{
    return KvoEngine::CoreEngine::instance()->userId();
}

bool isSuccess(int networkError, int errorNo)
{
    return networkError == 0 && errorNo == 1;
}

QString windowIdOf(quint64 userFileId)
{
    return QStringLiteral("%1-%2").arg(userFileId).arg(localUid());
}

// The event has a form of its own, without what the class says of itself elsewhere. openTime: when it began,
// in seconds since the epoch. Returns how many it took, at least 1.
uint track(
    const QString &fileId, const QString &place, const QString &operation, bool isAuthor, qint64 openTime)
{
    const uint duration = uint(qMax<qint64>(1, QDateTime::currentSecsSinceEpoch() - openTime));
    QMap<QString, QVariant> event{
        {QStringLiteral("file_id"), fileId},
        {QStringLiteral("entry_mode"), place},
        {QStringLiteral("operation_type"), operation},
        {QStringLiteral("event_duration"), duration},
        {QStringLiteral("user_type"), isAuthor ? QStringLiteral("创建者") : QStringLiteral("协作者")},
    };
    if (const QPointer<Model> model = Model::getInstance()) {
        event.insert(QStringLiteral("school_id"), model->getSchoolId());
        event.insert(QStringLiteral("class_id"), model->getClassroomId());
    }
    KvoTrack::instance()->track(QStringLiteral("UseCDocuments"), event);
    return duration;
}

} // namespace

void DocumentEditorWidget::showOpened(const QRect &area)
{
    setArea(area);
    generateMinSize(SmallestWidth, 0);
    delete m_spinner;
    m_spinner = spinUntilReady(m_webView, &DocumentWebview::signalReady);
    m_widgetMgr->showWidgetOnCreate(this);
}

void DocumentEditorWidget::giveUp(const QString &reason)
{
    delete m_spinner;
    showErrorHint(reason);
    m_controlForm->displayMessage(EditorControlBar::Error, reason); // the window stays, and empty
    m_hasGivenUp = true;
    closeIfLocked();
}

void DocumentEditorWidget::closeIfLocked()
{
    if (m_hasGivenUp && !getAuthority() && !isKnownToClass())
        QMetaObject::invokeMethod(this, &DocumentEditorWidget::closeUnheard, Qt::QueuedConnection);
}

void DocumentEditorWidget::parseDocInfo(const QJsonObject &json)
{
    m_docInfo = OnlineDocInfo(json);
    const QString name = m_docInfo.fileName;
    if (name.isEmpty())
        return; // the status has one, or the user's own
    m_docName = QFileInfo(name).suffix() == QLatin1String("edoc") ? name : name + QStringLiteral(".edoc");
    setFilename(m_docName);
}

// --- An existing document

void DocumentEditorWidget::createDocumentEditor(const QString &fileId, int permission,
    const QJsonObject &docJson, const QString &filePath, const QRect &area)
{
    const qint64 openTime = QDateTime::currentSecsSinceEpoch();
    m_webView->setOpenWay(m_newDocument ? New : Existing);
    m_filePath = filePath;
    m_permission = permission;
    setFileId(fileId);
    parseDocInfo(docJson);
    showOpened(area);
    loadPage(docJson);

    const bool isAuthor = Model::getInstance() && m_docInfo.authorUid.toULongLong() == localUid();
    const uint duration
        = track(fileId, QStringLiteral("教室-云盘"), QStringLiteral("打开"), isAuthor, openTime);
    qInfo() << "KvoTrack UseCDocuments Cloud in classroom:" << fileId << duration << openTime << m_docName
            << m_docInfo.authorUid;
}

// Another member may have named the path, and the token is for the service alone.
void DocumentEditorWidget::loadPage(const QJsonObject &docJson)
{
    if (hasClosed()) // the cloud was slow, and the page has gone already
        return;
    const QUrl page = onlineDocAddress(m_filePath);
    if (page.isEmpty()) {
        qWarning() << "An online document is not opened, its path leads elsewhere";
        giveUp(trId("ID_documenteditor_LeadsElsewhere"));
        return;
    }
    m_webView->load(page, onlineDocToken(docJson, m_permission, page));
}

void DocumentEditorWidget::slotOnlineDocOpen(
    qlonglong fileId, QString fileKey, QString filePath, int networkError, int errorNo, QString errorString)
{
    if (!isSuccess(networkError, errorNo)) {
        giveUp(errorString);
        return;
    }
    setFileId(windowIdOf(quint64(fileId)));
    m_filePath = filePath;
    askOnlineDocPermission(this, fileKey, [this](const QJsonObject &info, int permission) {
        m_permission = permission;
        if (permission == 1)
            parseDocInfo(info);
        else
            qWarning() << "parseDocumentFile:" << permission;
        loadPage(info);
        sendStatus();
    });
}

// --- A new one

void DocumentEditorWidget::createDocumentEditorAsTool(const QString &fileId, const QRect &area)
{
    const qint64 openTime = QDateTime::currentSecsSinceEpoch();
    m_webView->setOpenWay(New);
    m_newDocument = true;
    m_canSendStatus = false; // before it has an id
    m_docName = trId("ID_documenteditor_NewWritingDocuments") + QLatin1Char('_')
        + QDateTime::currentDateTime().toString(QStringLiteral("yyyyMMdd_hhmmss"));

    const auto onAnswer = [this](const QSharedPointer<ResponsePod> &response) {
        KvoHttpResponseParser::parseOnlineDocCreate(
            response, [this](auto... values) { slotOnlineDocCreate(values...); });
    };
    KvoHttpManager::noSetHeaderCommonPost(
        {{QStringLiteral("UID"), localUid()}, {QStringLiteral("docName"), m_docName},
            {QStringLiteral("folderId"), QStringLiteral("0")}},
        onAnswer, QLatin1String(CloudApi::OnlineDocCreate),
        QSharedPointer<CommonPostParamPod>::create(0, this), nullptr);

    setFilename(m_docName + QStringLiteral(".edoc"));
    showOpened(area);
    const uint duration
        = track(fileId, QStringLiteral("教室-小工具-协作-文档"), QStringLiteral("新建"), true, openTime);
    qInfo() << "KvoTrack UseCDocuments Toolbar in classroom:" << fileId << duration << m_docName;
}

void DocumentEditorWidget::slotOnlineDocCreate(qulonglong userFileId, qulonglong fileId, QString fileKey,
    QString filePath, int networkError, int errorNo, QString errorString)
{
    if (!isSuccess(networkError, errorNo)) {
        giveUp(errorString);
        return;
    }
    if (!m_filePath.isEmpty())
        return; // it has its document
    addRecentOpen(userFileId);
    setFileId(windowIdOf(userFileId));
    m_filePath = filePath;
    askOnlineDocPermission(this, fileKey, [=](const QJsonObject &info, int permission) {
        if (permission != 1)
            qWarning() << "parseDocumentFile:" << permission << networkError << errorString;
        parseDocInfo(info);
        useCreatedFile(userFileId, fileId);
        loadPage(info);
        startSharing();
    });
}

void DocumentEditorWidget::useCreatedFile(quint64 userFileId, quint64 fileId)
{
    const QPointer<Model> model = Model::getInstance();
    const quint64 uid = model ? Model::getLocalUserId() : 0;
    const quint64 courseId = model ? model->getCourseId() : 0;
    FileKey key(FileKey::CloudFile, userFileId, uid, uid);
    key.allowOperate = false;
    key.courseId = courseId;
    key.sourceKind = FileKey::OwnDisk;
    key.parentWidget = this;
    key.createEppt = 1;
    key.sourceId = fileId;
    key.extraText1 = QStringLiteral("我的云盘");
    key.fileName = m_docInfo.fileName;
    setFileKey(key);
    m_widgetMgr->updateRestoreBtn(); // the list of what is open knows it by its id
}

void DocumentEditorWidget::addRecentOpen(quint64 userFileId)
{
    FileKey key(FileKey::CloudFile, userFileId);
    key.sourceKind = FileKey::OwnDisk;
    key.previewParams = getFileKey().previewParams
        ? QSharedPointer<FilePreviewParamPod>::create(*getFileKey().previewParams)
        : QSharedPointer<FilePreviewParamPod>::create();
    key.previewParams->referenceSourceKind = FileKey::OwnDisk;
    reportRecentOpen(key, 0, this);
}

// --- Notices of the service

void DocumentEditorWidget::showResult(const QString &text)
{
    m_widgetMgr->showTips(text, parentWidget());
}

void DocumentEditorWidget::slotOnlineDocSave(int networkError, int errorNo, QString errorString)
{
    qInfo() << "slotOnlineDocSave" << networkError << errorNo << errorString;
    if (!isSuccess(networkError, errorNo)) {
        showResult(errorString);
        return;
    }
    m_saved = true;
    setFilename(m_docName);
    showResult(trId("ID_documenteditor_SaveSuccess"));
    sendStatus();
}

void DocumentEditorWidget::slotOnlineDocClose(int networkError, int errorNo, QString errorString)
{
    qInfo() << "slotOnlineDocClose" << networkError << errorNo << errorString;
    if (!isSuccess(networkError, errorNo))
        showResult(errorString);
}
