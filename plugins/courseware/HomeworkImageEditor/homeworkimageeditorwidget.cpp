// The list of pictures: from the page, to the class, and back.

#include "homeworkimageeditorwidget.h"

#include "attachedfiles.h"
#include "common/textid.h"
#include "homeworkrecord.h"
#include "imagewindows/picturefetcher.h"
#include "lmsgetfilesinfohttppod.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoBase/webproxyerror.h>
#include <KvoCommon/imageviewer.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <LinkEngine/model.h>

using HomeworkRecord::text;

// Without a context the homework id stays 0 and the start is tracked without ids.
HomeworkImageEditorWidget::HomeworkImageEditorWidget(
    QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : ImageEditorBase(HomeworkImageEditor, parent)
    , m_fetcher(new PictureFetcher("room homework download img failed", this))
    , m_files(new AttachedFiles(imageViewer()))
{
    if (const QPointer<Model> model = Model::getInstance())
        m_schoolId = model->getSchoolId();
    connect(m_files, &AttachedFiles::signalRequestHomeworkFile, this,
        &HomeworkImageEditorWidget::responseHomeworkFile);

    QMap<QString, QVariant> params;
    if (context) {
        const QJsonObject ids = context->first().toJsonObject();
        m_homeworkId = text(ids, "homeworkId").toULongLong();
        m_sharingEnabled = !context->second().toBool();
        // trackIds() reads m_homeworkId, so the id has to be set before.
        params = trackIds();
        params.insert(QStringLiteral("student_id"), text(ids, "studentId"));
    }
    track(QStringLiteral("StartEditingPictures"), params);
}

void HomeworkImageEditorWidget::initWidget(const QString &fileId, const QString &name, const QRect &area)
{
    openWindow(fileId, name, area, SmallestWidth);
}

// The school's id goes first; the user's own id serves when there was no model or its school id is
// 0.
quint64 HomeworkImageEditorWidget::sid() const
{
    return m_schoolId ? m_schoolId : KvoEngine::CoreEngine::instance()->userId();
}

// --- The page's list

void HomeworkImageEditorWidget::setImageInfos(const QJsonArray &dataArray, int currentImageIndex,
    bool isEnableEdit, const QString &requester, const QSharedPointer<OpaqueCommonPod> &context)
{
    // The list is captured by value because it may be taken over only after the earlier drawing
    // has been saved.
    replaceList([=] { takeList(dataArray, currentImageIndex, isEnableEdit, requester, context); });
}

void HomeworkImageEditorWidget::takeList(const QJsonArray &dataArray, int index, bool isEnableEdit,
    const QString &requester, const QSharedPointer<OpaqueCommonPod> &context)
{
    // Both old lists are read before anything below changes them. The previous records count only
    // if the same page asks again, which must be compared before m_requester is overwritten.
    const QJsonArray before = requester == m_requester ? m_shareArray : QJsonArray();
    const QJsonArray ofClass = listOfClass();
    returnSaved();
    maskPage(false);
    m_requester = requester;
    m_context = context;
    startList(index, isEnableEdit);
    // holdsPage() depends on whether editing is enabled, so it is asked after startList(). The
    // call with false above comes before the requester changes.
    maskPage(holdsPage());
    m_fetcher->cancel();
    m_dataArray = dataArray;
    m_shareArray = {};
    QVector<QString> ids;
    bool hasCloudEntry = false;
    for (const QJsonValue &entry : dataArray) {
        const QJsonObject given = HomeworkRecord::fromEntry(entry.toObject());
        // A page may give an old version again: if it gives "5" and this window has meanwhile
        // saved "9" on it, the known record with "9" is kept. Only if nothing newer is known here
        // is the class's list asked.
        QJsonObject record = HomeworkRecord::newest(given, before);
        if (record == given)
            record = HomeworkRecord::asInClass(given, ofClass, isMyOpen());
        m_shareArray.append(record);
        ids += HomeworkRecord::fileIds(record);
        hasCloudEntry = hasCloudEntry || record.contains(QLatin1String("fileId"));
    }

    // Counted up for lists without cloud files too, so that they also outdate a running request:
    // an answer for list 1 is dropped once list 2 has been taken.
    const int number = ++m_listNumber;
    if (!hasCloudEntry) {
        finishList();
        return;
    }
    startLoading(trId("ID_Loading"));
    LMSGetFilesInfoHttpPod::request(ids, sid(), this)
        ->getFuture()
        .then(this, [this, number](const LMSGetFilesInfoHttpPod::Answer &answer) {
            if (number == m_listNumber)
                onFilesInfo(*std::get<1>(answer));
        });
}

// Writes the service's paths and moderation states into the records before anything is shown. A
// blocked current picture refuses the whole list, while other blocked ones are merely left out.
void HomeworkImageEditorWidget::onFilesInfo(const KvoNetworkResult &result)
{
    stopLoading();
    if (!result.isOk()) {
        emit signalGetFileInfoFinish(false, {});
        refuseList(WebProxyError::convertUploadHomeworkFileError(
            result.qtNetworkError(), result.getErrorNo(), QString()));
        return;
    }

    const QJsonArray files = result.getDataJsonArray();
    keepFilesInfo(files);
    // toObject() gives a copy, so the completed record has to be assigned back through the
    // reference.
    for (QJsonValueRef value : m_shareArray) {
        QJsonObject record = value.toObject();
        HomeworkRecord::takeFiles(record, files);
        value = record;
    }

    // Has to come before the dropping, which would otherwise remove the current picture and leave
    // the index on its neighbour.
    if (HomeworkRecord::isBlocked(currentRecord())) {
        refuseList(WebProxyError::convertUploadHomeworkFileError(0, HomeworkRecord::BlockedError, QString()));
        return;
    }
    dropBlockedPictures();
    finishList();
}

void HomeworkImageEditorWidget::refuseList(const QString &reason)
{
    // While the message is shown, the window may be deleted or closed or may get a new list. The
    // reason then no longer concerns what is there, and nothing more is done.
    const QPointer<HomeworkImageEditorWidget> guard(this);
    const int number = m_listNumber;
    showMissing(reason);
    if (!guard || number != m_listNumber || hasClosed())
        return;
    // Closes the window only where this member has the authority, opened it and the current
    // picture is blocked. In all other cases, such as a failed request, just the list goes.
    if (getAuthority() && isMyOpen() && HomeworkRecord::isBlocked(currentRecord()))
        closeUnasked();
    else
        dropList();
}

// Keeps each file's record and then reports all paths in one map from file id to save path.
void HomeworkImageEditorWidget::keepFilesInfo(const QJsonArray &files)
{
    QMap<QString, QString> paths;
    for (const QJsonValue &value : files) {
        const QJsonObject file = value.toObject();
        upsertFileId2FileSaveName(file, false);
        paths.insert(text(file, "file_id"), text(file, "file_save_path"));
    }
    emit signalGetFileInfoFinish(true, paths);
}

void HomeworkImageEditorWidget::dropBlockedPictures()
{
    // Runs backwards, so that a removal doesn't shift pictures still to be checked. Each one
    // removed before the current picture lowers the index: with 0 and 3 blocked and 2 current, the
    // index becomes 1.
    for (int i = m_shareArray.size() - 1; i >= 0; --i) {
        if (!HomeworkRecord::isBlocked(m_shareArray.at(i).toObject()))
            continue;
        m_shareArray.removeAt(i);
        if (i < m_currentImageIndex)
            --m_currentImageIndex;
    }
}

QJsonArray HomeworkImageEditorWidget::getImageList() const
{
    QJsonArray list;
    for (const QJsonValue &record : m_shareArray)
        list.append(HomeworkRecord::toEntry(record.toObject()));
    return list;
}

// Compares only file ids, by position; changed marks alone don't count, but a picture that was
// dropped does, as the lengths then differ. An empty list from the page counts as unchanged.
bool HomeworkImageEditorWidget::isImageListChanged() const
{
    const auto isSame = [](const QJsonValue &one, const QJsonValue &two) {
        return text(one.toObject(), "fileId") == text(two.toObject(), "fileId");
    };
    const QJsonArray list = getImageList();
    return !m_dataArray.isEmpty()
        && !std::equal(list.begin(), list.end(), m_dataArray.begin(), m_dataArray.end(), isSame);
}

// The page has what it knows now, whatever is saved from here on.
void HomeworkImageEditorWidget::onTaken()
{
    m_dataArray = getImageList();
    ImageEditorBase::onTaken();
}

// The current version comes first, then the one the page gave. Both can be the same.
QStringList HomeworkImageEditorWidget::versions(const QJsonObject &record) const
{
    QStringList versions{HomeworkRecord::version(record)};
    const QString given = HomeworkRecord::givenVersion(record);
    if (!given.isEmpty()) // else another member's page has given it
        versions.append(given);
    return versions;
}

bool HomeworkImageEditorWidget::isMarked(const QJsonObject &record) const
{
    return HomeworkRecord::hasBoard(record);
}

// HomeworkRecord builds the mole of a cloud picture from this id. Without it, such pictures would
// all have the bare prefix as their mole and couldn't be told apart.
bool HomeworkImageEditorWidget::hasOwnBoard(const QJsonObject &record) const
{
    return !text(record, "fileId_source").isEmpty();
}

// --- For the class

QJsonArray HomeworkImageEditorWidget::sharedList() const
{
    QJsonArray list;
    for (const QJsonValue &record : m_shareArray)
        list.append(HomeworkRecord::shared(record.toObject()));
    return list;
}

QStringList HomeworkImageEditorWidget::identifyingKeys() const
{
    // HomeworkRecord::shared() has to copy each of these keys, else the list for the class would
    // lack it.
    return {QStringLiteral("fileId"), QStringLiteral("edb"), QStringLiteral("fileId_source"),
        QStringLiteral("whiteBoardMole"), QStringLiteral("source_src")};
}

// --- The window

void HomeworkImageEditorWidget::setFilename(QString)
{
    ImageEditorBase::setFilename(
        trId(KvoUtils::lmsSwitchOn(false) ? "ID_buttonaddimage_Image" : "ID_HomeworkImageEditor_TaskImage"));
}

KvoPainterBase::KvoPainter *HomeworkImageEditorWidget::getWhiteBoard() const
{
    return imageViewer()->getPainter();
}

void HomeworkImageEditorWidget::noticeCloseImageFirst()
{
    commonCloseNotice(QSharedPointer<OpaqueCommonPod>::create(trId("ID_InRoom_LMS_CloseImgFirst")));
}

QString HomeworkImageEditorWidget::entrancePage() const
{
    return QStringLiteral("编辑作业页面");
}

QMap<QString, QVariant> HomeworkImageEditorWidget::trackIds() const
{
    return {{QStringLiteral("work_id"), m_homeworkId}};
}

// --- Until its user closes it

QJsonObject HomeworkImageEditorWidget::request() const
{
    // Keeps the list as the page knows it, not the records. Of the context only the fourth value
    // is kept, as takeUp() needs it.
    return {{QStringLiteral("list"), m_dataArray}, {QStringLiteral("isEnableEdit"), isEnableEdit()},
        {QStringLiteral("requester"), m_requester},
        {QStringLiteral("key"), m_context ? m_context->value(3).toString() : QString()}};
}

// Calls takeList() directly, without the saving that setImageInfos() puts before it. The key goes
// back to the fourth place of the new context, where request() looks for it; the places before it
// are only filled up.
void HomeworkImageEditorWidget::takeUp(const QJsonObject &request, int index)
{
    takeList(request[QLatin1String("list")].toArray(), index, request[QLatin1String("isEnableEdit")].toBool(),
        text(request, "requester"),
        QSharedPointer<OpaqueCommonPod>::create(QVariant(), false, QVariant(), text(request, "key")));
}
