/*
 * Runs the image editor for the pictures of an exam answer: it takes a list from a page, gives
 * each picture a record with its addresses and its board, and reports the uploads back.
 * reloadImages() is the entry for a page and takeUp() the one for a request made by request();
 * both end in takeList(), which rebuilds the records in m_shareArray. m_exam holds what belongs to
 * the present list, and its ids must be set before recordOf() builds board names from them.
 * noteSaved() collects the uploads that report() sends.
 */
#include "examimageeditorwidget.h"

#include "common/textid.h"
#include "imagewindows/picturefetcher.h"
#include "writingtools.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoBase/ownfiles.h>
#include <KvoHomework/lmsbridge.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QJsonDocument>
#include <QToolButton>

namespace {

constexpr int SharedStage = 1;
constexpr int NoticeMs = 2000;
constexpr int UsualExam = 3; // business type

} // namespace

ExamImageEditorWidget::ExamImageEditorWidget(
    bool inClassroom, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : ImageEditorBase(ExamImageEditor, parent)
    , m_fetcher(new PictureFetcher("room exam download img failed", this))
{
    m_sharingEnabled = inClassroom;
    if (!parent) {
        setAttribute(Qt::WA_ShowModal);
        setWindowFlag(Qt::FramelessWindowHint);
        setAttribute(Qt::WA_TranslucentBackground);
        lendTools(); // modal: the class can't lend its own
    }

    QMap<QString, QVariant> params;
    if (context) {
        const QJsonObject ids = context->first().toJsonObject();
        // Going through QVariant accepts the id as a number or as a string.
        params.insert(
            QStringLiteral("student_id"), ids.value(QLatin1String("studentId")).toVariant().toString());
    }
    track(QStringLiteral("StartEditingPictures"), params);
}

void ExamImageEditorWidget::applyFileInfoAndShow(
    const QString &fileId, const QString &fileName, const QRect &area, bool skipShow)
{
    if (!skipShow) {
        openWindow(fileId, fileName, area, SmallestWidth);
        return;
    }
    // Sets the window's values without opening it.
    setFileId(fileId);
    setFilename(fileName);
    setArea(area);
    generateMinSize(SmallestWidth, 0);
}

// --- The list

QString ExamImageEditorWidget::addressOf(const QJsonValue &image)
{
    // A list may hold plain addresses or objects, and both kinds are read here.
    return image.isObject() ? image[QLatin1String("url")].toString() : image.toString();
}

void ExamImageEditorWidget::reloadImages(const QString &examJson, bool enableEdit, bool,
    const QString &requester, const QSharedPointer<OpaqueCommonPod> &context)
{
    const QJsonDocument exam = QJsonDocument::fromJson(examJson.toUtf8());
    // The list on display stays as it is when the text is no JSON object.
    if (!exam.isObject()) {
        qInfo() << "parse json error!";
        return;
    }
    // The arguments are captured by value, so the step doesn't depend on the caller's strings
    // still existing when it runs.
    replaceList([=] {
        const bool isOtherPage = !requester.isEmpty() && requester != m_exam.requester;
        // This has to come before the lines below, while m_exam still has the requester, the
        // context and the ids for which the pictures were saved.
        if (isOtherPage || exam[QLatin1String("examId")].toInt() != m_exam.id)
            returnSaved(); // each page gets what was saved for it
        if (isOtherPage)
            m_exam.requester = requester;
        takeContext(context);
        takeList(exam.object(), enableEdit);
    });
}

void ExamImageEditorWidget::takeContext(const QSharedPointer<OpaqueCommonPod> &context)
{
    const QJsonObject exam = context ? context->first().toJsonObject() : QJsonObject();
    // A missing context or type reads as 0 and becomes UsualExam.
    const int type = exam.value(QLatin1String("bizType")).toInt();
    m_exam.businessType = type ? type : UsualExam;
    m_exam.bridgeContext = context && context->second().isValid()
        ? QSharedPointer<OpaqueCommonPod>::create(context->second())
        : nullptr;
}

// Its board is named after it: else the marks of one pupil would show on the picture of the next one who
// answers this question. What somebody has drawn for himself is part of the picture for all others.
QJsonObject ExamImageEditorWidget::recordOf(
    int index, const QString &below, const QString &given, const QString &saved) const
{
    // In class the name has no writer, so all members arrive at the same board. Otherwise the
    // local user's id goes into the hash, and two users get separate boards for the same picture.
    const QString writer = m_sharingEnabled ? QString() : QString::number(Model::getLocalUserId());
    const QString board = QStringLiteral("WhiteBoard-ExamImage-%1%2-%3-%4-%5")
                              .arg(QLatin1String(m_sharingEnabled ? "" : "PC"))
                              .arg(m_exam.id)
                              .arg(m_exam.question)
                              .arg(index)
                              .arg(OwnFiles::hash(pathOf(below) + writer));
    // Addresses equal to the one below are left out. With A below, A given and B saved, the record
    // holds only A as "url" and B as "saved", and addressIn() returns A when asked for the given
    // one.
    QJsonObject record{{BelowKey, below}, {QStringLiteral("whiteBoardMole"), board}};
    if (given != below)
        record.insert(GivenKey, given);
    if (saved != below)
        record.insert(SavedKey, saved);
    return record;
}

QJsonObject ExamImageEditorWidget::withBelow(const QString &picture) const
{
    // Only what lies below the strokes changes, and with it the board's name. The given and saved
    // addresses are carried over.
    const QJsonObject record = currentRecord();
    return recordOf(m_currentImageIndex, picture, addressIn(record, GivenKey), addressIn(record, SavedKey));
}

QString ExamImageEditorWidget::addressIn(const QJsonObject &record, QLatin1String key)
{
    return record.value(key).toString(record.value(BelowKey).toString());
}

// For the page, and for a member who takes the pictures over.
void ExamImageEditorWidget::noteSaved(int index, const QString &url)
{
    // The record and its key must both be in place already: m_shareArray.at(index) is replaced
    // below, and the key goes into the upload's entry.
    const QString key = m_exam.imageKeys.value(index);
    m_exam.uploads.changeExamImageItem(m_exam.id, m_exam.question, {url, ImageInfo::Uploaded, index, key});
    QJsonObject record = m_shareArray.at(index).toObject();
    record.insert(SavedKey, url);
    m_exam.wholeBoards.append(moleName(record));
    m_shareArray.replace(index, record);
}

void ExamImageEditorWidget::takeList(const QJsonObject &exam, bool enableEdit)
{
    const auto number = [&exam](const char *key) { return exam.value(QLatin1String(key)).toInt(); };
    const QJsonArray ofClass = listOfClass();
    startList(number("index"), enableEdit);
    m_fetcher->cancel();
    m_exam.given = exam;
    m_exam.id = number("examId");
    m_exam.question = number("questionId");
    // Set before the records are built, because the board names depend on it. Calling
    // setAuthority() with the unchanged authority then fits the buttons and tools to the new mode.
    m_sharingEnabled = number("examStage") == SharedStage;
    setAuthority(getAuthority());

    m_shareArray = {};
    m_exam.imageKeys.clear();
    m_exam.wholeBoards.clear();
    for (const QJsonValue &image : exam.value(QLatin1String("list")).toArray()) {
        const int index = m_shareArray.size();
        const QString given = addressOf(image);
        const QString source = image[QLatin1String("source")].toString();
        // Past the end of the class's list this is an empty object. Its addresses are empty too,
        // so a picture with an address counts as unknown.
        const QJsonObject known = ofClass.at(index).toObject();
        const QString saved = addressIn(known, SavedKey);
        // The page may name the picture by the address it gave before or by that of the saved
        // version. If the class has A given and B saved, both A and B are recognized.
        const bool isKnown = saved == given || addressIn(known, GivenKey) == given;
        const QJsonObject inClass = recordOf(index, addressIn(known, BelowKey), given, saved);
        // The class goes on where it writes. The page hears of what was saved there from who did that.
        const bool goesOn = isKnown && hasStrokesInClass(moleName(inClass));
        // Three outcomes. A known picture with strokes in class keeps the class's board. Otherwise
        // the given picture becomes the base, unless it has a source S and no strokes on its own
        // board: then S lies below, and the given address stands for both the given and the saved
        // version.
        QJsonObject record = goesOn ? inClass : recordOf(index, given, given, given);
        if (goesOn)
            m_exam.wholeBoards.append(moleName(inClass));
        else if (!source.isEmpty() && !hasStrokesInClass(moleName(record)))
            record = recordOf(index, source, given, given);
        m_exam.imageKeys.append(KvoBaseUtils::createUuid());
        m_shareArray.append(record);
        // Comes after both appends, since noteSaved() reads the record and the key by index.
        if (goesOn && isMyOpen() && saved != given) // this member is back, and the page lacks it
            noteSaved(index, saved);
    }
    startLoading();
    // The strokes found are laid on first, and only then is the list finished.
    fetchSaved([this](const QString &, const QJsonObject &found, const Picture &) {
        layOn(found); // before the class hears of it
        finishList();
    });
}

QStringList ExamImageEditorWidget::identifyingKeys() const
{
    return {BelowKey, QStringLiteral("whiteBoardMole"), SavedKey};
}

QJsonObject ExamImageEditorWidget::request() const
{
    // takeUp() reads these same keys, so the two have to change together.
    return {{QStringLiteral("exam"), m_exam.given}, {QStringLiteral("isEnableEdit"), isEnableEdit()},
        {QStringLiteral("requester"), m_exam.requester},
        {QStringLiteral("businessType"), m_exam.businessType}};
}

void ExamImageEditorWidget::takeUp(const QJsonObject &request, int index)
{
    m_exam.requester = request[QLatin1String("requester")].toString();
    maskPage(true);
    m_exam.businessType = request[QLatin1String("businessType")].toInt();
    QJsonObject exam = request[QLatin1String("exam")].toObject();
    // The request carries no context object, so one is made from the exam's own entry, with an
    // empty first value.
    m_exam.bridgeContext
        = QSharedPointer<OpaqueCommonPod>::create(QVariant(), exam.value(LMSBridge::ExamKey).toString());
    // Overwrites the index that the page gave, so takeList() starts at the picture asked for.
    exam.insert(QStringLiteral("index"), index);
    takeList(exam, request[QLatin1String("isEnableEdit")].toBool());
}

// --- Closing

void ExamImageEditorWidget::onLeaving(QMessageBox::StandardButton answer)
{
    if (!isEnableEdit())
        return;
    const QString way = answer == QMessageBox::Yes ? QStringLiteral("关闭弹窗保存")
        : answer == QMessageBox::No                ? QStringLiteral("关闭弹窗不保存")
                                                   : QStringLiteral("返回(无弹窗)");
    const int savedNow = answer == QMessageBox::Yes ? 1 : 0;
    QMap<QString, QVariant> params = trackIds();
    params.insert(QStringLiteral("leave_type"), way);
    // Closing with Yes counts one more picture: two edited keys then give 3, and with No or
    // without a question they give 2.
    params.insert(QStringLiteral("editpicture_number"), m_exam.editedImageKeys.size() + savedNow);
    track(QStringLiteral("LeaveEditingPicturesPage"), params);
}

void ExamImageEditorWidget::report()
{
    // Emits nothing unless there are uploads that make a valid report.
    if (m_exam.uploads.isValidCommitExamEditImgsInfo())
        emit signalCommitExamEditImgsInfo(m_exam.uploads.getCommitExamEditImgsInfo(), m_exam.bridgeContext);
}

void ExamImageEditorWidget::keepWork()
{
    report();
    ImageEditorBase::keepWork();
}

void ExamImageEditorWidget::showCloseImageFirstNotice(bool isFromBuffer)
{
    SimpleMessagePopup::popupSimpleMessage(trId("ID_InRoom_LMS_CloseImgFirst"), NoticeMs, this);
    // The notice shows in either case, but the window comes forward only for a member with
    // authority, and not when the call comes from the buffer.
    if (getAuthority() && !isFromBuffer)
        comeForward();
}

// --- The window

void ExamImageEditorWidget::lendTools()
{
    // The exchange sets the flag and returns its former value, so the tools are made once,
    // although both the constructor and setAuthority() may ask for them.
    if (!std::exchange(m_hasTools, true))
        toolBar()->setTools(new WritingTools(this, toolBar()));
}

void ExamImageEditorWidget::setAuthority(bool authority)
{
    if (!authority && !m_sharingEnabled)
        lendTools(); // members who may operate windows have those of the class
    // These follow the sharing and not the authority: outside a shared exam the window can be
    // neither maximized nor minimized by its buttons.
    m_maximizeButton->setVisible(m_sharingEnabled);
    m_minimizeButton->setVisible(m_sharingEnabled);
    setVisiableMaxAndMinButton(m_sharingEnabled);
    ImageEditorBase::setAuthority(authority);
}

void ExamImageEditorWidget::setFilename(QString)
{
    ImageEditorBase::setFilename(trId("ID_buttonaddimage_Image"));
}

QString ExamImageEditorWidget::entrancePage() const
{
    return QStringLiteral("批阅测验页面");
}

QMap<QString, QVariant> ExamImageEditorWidget::trackIds() const
{
    return {{QStringLiteral("quiz_id"), m_exam.id}};
}
