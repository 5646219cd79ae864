// The editors for exam and homework pictures. The window whose signal asks for one gets the pictures back.

#include "ExamImageEditor/examimageeditorwidget.h"
#include "HomeworkImageEditor/homeworkimageeditorwidget.h"
#include "imagewindows/imagesharewidget.h"
#include "sharingwidgetmgr/newwindow.h"
#include "sharingwidgetmgr/pageeditors.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"
#include "sharingwidgetmgr/windowfactory.h"

#include "common/textid.h"
#include "common/windowids.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoHomework/examimageeditorpod.h>
#include <KvoUtils/bizutils.h>

#include <QJsonDocument>
#include <QJsonObject>
#include <QUrl>

namespace {

// Shared by all picture windows opened below, for exams and homework alike.
constexpr QSize OpeningSize(600, 360);
constexpr int SharedStage = 1;
constexpr int PreparedExam = 7; // business type

// The page that asked may have been loaded anew since, with the connection to the class.
ExamImageEditorWidget *withRequester(SharingWidgetMgr *manager, ExamImageEditorWidget *editor)
{
    // The page is looked up by its id when the pictures are committed. A pointer kept from the
    // opening would dangle once the page was replaced. onTaken() is called only if the page is
    // found and accepts the pictures.
    QObject::connect(editor, &ExamImageEditorWidget::signalCommitExamEditImgsInfo, manager,
        [manager, editor](const QJsonObject &report, const QSharedPointer<OpaqueCommonPod> &bridgeContext) {
            SharingWidget *page = manager->findAlsoAwaited(editor->requester());
            if (page && page->refreshImageArray(report, bridgeContext))
                editor->onTaken();
        });
    return editor;
}

// A member who has received the window may open other pictures in it.
HomeworkImageEditorWidget *withReturn(SharingWidgetMgr *manager, HomeworkImageEditorWidget *editor)
{
    // Sent before the list changes, so the old pictures go back to their page while the editor
    // still holds them.
    QObject::connect(editor, &HomeworkImageEditorWidget::listAboutToBeReplaced, manager,
        [manager, editor] { manager->pageEditors().returnHomeworkImages(editor); });
    return editor;
}

// The first argument says that the exam is shared, as in openExamEditor(): what arrives from
// another member is shared by nature.
const bool registeredExam
    = WindowFactory::add(SharingWidget::ExamImageEditor, {"jpg"}, [](const WindowFactory::Received &window) {
          return withRequester(window.manager, new ExamImageEditorWidget(true, window.manager, {}));
      });
const bool registeredHomework = WindowFactory::add(SharingWidget::HomeworkImageEditor,
    {"jpg", WindowKind::SwitchesClass}, [](const WindowFactory::Received &window) {
        return withReturn(window.manager, new HomeworkImageEditorWidget(window.manager, {}));
    });

// What a page asks for. Empty when its text is no JSON object.
QJsonObject examOf(const QString &text)
{
    // Text that doesn't parse, and JSON that is an array, both give an empty object here, which
    // mayOpen() then refuses.
    const QJsonDocument exam = QJsonDocument::fromJson(text.toUtf8());
    if (!exam.isObject())
        qInfo() << "parse json error!";
    return exam.object();
}

// A missing examStage reads as 0 and so counts as not shared.
bool isShared(const QJsonObject &exam)
{
    return exam.value(QLatin1String("examStage")).toInt() == SharedStage;
}

// Without authority nobody could close a shared window again.
bool mayOpen(const WindowOpener &opener, const QJsonObject &exam)
{
    // An exam of one's own opens without authority, a shared one only with it, and an empty one
    // never.
    return !exam.isEmpty() && (opener.hasAuthority() || !isShared(exam));
}

// Whether pupils see all pictures of an answer, or only the one that was chosen.
bool showsAllPictures()
{
    return KvoSettings::instance()
        ->getBackgroundConfig(QStringLiteral("ExamMultipleImagesSync"), true)
        .toBool();
}

// wholeHost: servers with this in their name are not the client's own.
QString chosenPicture(const QJsonObject &exam, const QString &wholeHost)
{
    // A missing index reads as 0 and means the first picture. An index outside the list gives an
    // undefined value and no crash.
    const QJsonArray list = exam.value(QLatin1String("list")).toArray();
    const QString address
        = ExamImageEditorWidget::addressOf(list.at(exam.value(QLatin1String("index")).toInt()));
    const QUrl url(address);
    // For host "pics.school" and path "/a/1.png", an empty wholeHost gives "/a/1.png", while
    // "school" gives the full address. The isEmpty() test is needed because every string contains
    // the empty one: without it no address would be shortened. An address without a host stays as
    // it is.
    const bool isWhole = url.host().isEmpty() || (!wholeHost.isEmpty() && url.host().contains(wholeHost));
    return isWhole ? address : url.path();
}

// The editor of a picture that the class doesn't see is another window.
QString homeworkEditorId(const QString &fileId, const QSharedPointer<OpaqueCommonPod> &context)
{
    // The second value of the context is true for a picture that isn't shared. Without a context
    // the picture counts as shared and keeps the plain id.
    return context && context->second().toBool() ? BizUtils::formatNotShareOverMoleFileId(fileId) : fileId;
}

void openExamEditor(WindowOpener &opener, const QString &fileId, const QString &examJson, bool isEdit,
    const QSharedPointer<OpaqueCommonPod> &context, SharingWidget *requester)
{
    SharingWidgetMgr *manager = opener.manager();
    auto *window
        = withRequester(manager, new ExamImageEditorWidget(isShared(examOf(examJson)), manager, context));
    const bool isOpen
        = opener.openNewWindow(window, {OpeningSize, NewWindow::MinimumSize}, [&](const QRect &area) {
              window->applyFileInfoAndShow(fileId, trId("ID_buttonaddimage_Image"), area, false);
          });
    if (!isOpen)
        return;
    // Filled only after the window has opened. The editor keeps the requester's id and not its
    // pointer, and withRequester() uses that id to find the page again. Without a requester the id
    // is empty.
    window->reloadImages(examJson, isEdit, false, requester ? requester->fileId() : QString(), context);
    window->sendNewFeatureNotice();
}

// True when it is open: it shows these pictures now.
bool reloadExamEditor(const WindowOpener &opener, const QString &fileId, const QString &examJson, bool isEdit,
    const SharingWidget *requester, const QSharedPointer<OpaqueCommonPod> &context = {})
{
    // The result says whether a window with this id exists. It is true even if that window is no
    // exam editor, so callers don't open a second one under the same id.
    if (!opener.checkExistAndMoveTop(fileId))
        return false;
    if (auto *editor = qobject_cast<ExamImageEditorWidget *>(opener.manager()->getSharingWidget(fileId)))
        editor->reloadImages(examJson, isEdit, false, requester ? requester->fileId() : QString(), context);
    return true;
}

void openSingleExamImage(
    WindowOpener &opener, const QString &fileId, const QString &url, SharingWidget *requester)
{
    SharingWidgetMgr *manager = opener.manager();
    // Doesn't return: the open window is raised and still replaced below, because this kind of
    // window gets its picture when it is made.
    if (opener.checkExistAndMoveTop(fileId)) {
        // All masks go first, then the requester's comes back. In the other order the requester
        // would lose its own, as it may be among the windows cleared.
        manager->hideExamAllWidgetMaskWidget();
        if (requester)
            requester->enableMasKShow(true, {});
    }
    // opener is held by reference while the rest is copied. Callers pass the manager's m_opener,
    // so it must not be a temporary.
    opener.openInPlaceOf(fileId, [=, &opener] {
        auto *window = new ImageShareWidget(manager);
        const bool isOpen = opener.openNewWindow(window, {OpeningSize, NewWindow::MinimumSize},
            [&](const QRect &area) { window->initWidget(fileId, trId("ID_buttonaddimage_Image"), area); });
        if (isOpen)
            window->setImageUrl(url);
    });
}

void openExamImages(WindowOpener &opener, const QSharedPointer<ExamImageEditorPod> &pod,
    bool fromStudyActivity, SharingWidget *requester)
{
    // A null pod becomes an empty exam, which mayOpen() refuses. That is why pod is used without a
    // check further down.
    const QJsonObject exam = pod ? examOf(pod->examJson) : QJsonObject();
    if (!mayOpen(opener, exam))
        return;

    const QString prefix = fromStudyActivity ? WindowIds::StudyActivityExamImage : WindowIds::ExamImage;
    const bool isPrepared = exam.value(QLatin1String("bizType")).toInt() == PreparedExam;
    // One picture alone is shown only when the setting is off, the exam is shared and it isn't a
    // prepared one. The requester is passed as null, so no page gets its mask back.
    if (!showsAllPictures() && isShared(exam) && !isPrepared) {
        openSingleExamImage(
            opener, prefix + QStringLiteral("Single"), chosenPicture(exam, QString()), nullptr);
        return;
    }
    // Only a shared exam with all pictures gets the plain prefix. An exam of one's own gets "-PC",
    // and so does a shared, prepared one while the setting is off: stage 1 with bizType 7 passes
    // the branch above and ends here.
    const QString fileId = showsAllPictures() && isShared(exam) ? prefix : prefix + QStringLiteral("-PC");
    // Carries the whole exam first and the page's own first value second, so the editor can hand
    // both back with its pictures.
    const auto context
        = QSharedPointer<OpaqueCommonPod>::create(exam, pod->context ? pod->context->first() : QVariant());
    // Masks are cleared only when an open editor is reused, not for one that is newly made.
    if (reloadExamEditor(opener, fileId, pod->examJson, pod->isEdit, requester, context)) {
        if (showsAllPictures())
            opener.manager()->hideExamAllWidgetMaskWidget();
        return;
    }
    openExamEditor(opener, fileId, pod->examJson, pod->isEdit, context, requester);
}

} // namespace

// --- Exams

void SharingWidgetMgr::openExamImageEditor(QString data, bool isEdit, QWidget *parent)
{
    // Never shared, whatever examStage says, and without a requester: the pictures aren't tied to
    // a page by id.
    auto *window = new ExamImageEditorWidget(false, parent, {});
    const bool isOpen
        = m_opener.openNewWindow(window, {OpeningSize, NewWindow::MinimumSize}, [&](const QRect &area) {
              window->applyFileInfoAndShow(
                  WindowIds::OwnExamImage, trId("ID_buttonaddimage_Image"), area, true);
          });
    if (!isOpen)
        return;
    if (parent)
        moveSharingWidget(window, false); // else the desktop finds it a place
    window->reloadImages(data, isEdit, false);
    window->setVisible(true);
}

void SharingWidgetMgr::onOpenExamImageEditorOld(QString data, bool isEdit)
{
    // sender() is null when this is called directly and not through a signal, and the cast gives
    // null for a sender that is no SharingWidget. The steps below therefore check requester.
    auto *requester = qobject_cast<SharingWidget *>(sender());
    const QJsonObject exam = examOf(data);
    if (!mayOpen(m_opener, exam))
        return;

    if (showsAllPictures()) {
        const QString fileId = isShared(exam) ? WindowIds::ExamImage : WindowIds::OwnExamImage;
        // A new editor leaves the masks alone. With one already open, all masks are hidden and the
        // requester's is shown again, in this order for the same reason as in
        // openSingleExamImage().
        if (!reloadExamEditor(m_opener, fileId, data, isEdit, requester)) {
            openExamEditor(m_opener, fileId, data, isEdit, {}, requester);
            return;
        }
        hideExamAllWidgetMaskWidget();
        if (requester)
            requester->enableMasKShow(true, {});
    } else if (isShared(exam)) {
        openSingleExamImage(m_opener, WindowIds::SingleExamImage,
            chosenPicture(exam, QStringLiteral("dazodidir")), requester);
    } else if (!reloadExamEditor(m_opener, WindowIds::OwnExamImage, data, false, requester)) {
        openExamEditor(m_opener, WindowIds::OwnExamImage, data, isEdit, {}, requester);
    }
}

void SharingWidgetMgr::onOpenExamImageEditor(QSharedPointer<ExamImageEditorPod> pod)
{
    // false selects the ids that start with ExamImage; the slot for study activities passes true,
    // so both can have editors open side by side.
    openExamImages(m_opener, pod, false, qobject_cast<SharingWidget *>(sender()));
}

void SharingWidgetMgr::onOpenExamImageEditorStudyActivity(QSharedPointer<ExamImageEditorPod> pod)
{
    openExamImages(m_opener, pod, true, qobject_cast<SharingWidget *>(sender()));
}

void SharingWidgetMgr::hideExamAllWidgetMaskWidget()
{
    // Windows that aren't open are skipped, so this can be called whatever is on the screen.
    for (const QLatin1String fileId : {WindowIds::Exam, WindowIds::TestPaper, WindowIds::ExamResource,
             WindowIds::ExplainedExam, WindowIds::StudyActivity}) {
        if (SharingWidget *window = getSharingWidget(fileId))
            window->enableMasKShow(false, {});
    }
}

// --- Homework

void SharingWidgetMgr::createImageEditorWidgetAsTool(QJsonArray dataArray, int currentImageIndex,
    bool isEnableEdit, bool, QString businessType, QSharedPointer<OpaqueCommonPod> dataPod)
{
    if (!m_authority)
        return;
    // Also right when reached through the slots below: they call this directly while the signal is
    // still being delivered, so sender() is still the page.
    const auto *page = qobject_cast<SharingWidget *>(sender());
    const QString requester = page ? page->fileId() : QString();
    // businessType serves as the window's file id. One editor exists for each, and a second
    // request puts its pictures into the open one.
    if (m_opener.checkExistAndMoveTop(businessType)) {
        if (auto *open = qobject_cast<HomeworkImageEditorWidget *>(getSharingWidget(businessType)))
            open->setImageInfos(dataArray, currentImageIndex, isEnableEdit, requester, dataPod);
        return;
    }

    auto *window = withReturn(this, new HomeworkImageEditorWidget(this, dataPod));
    const bool isOpen = m_opener.openNewWindow(window, {OpeningSize, NewWindow::MinimumSize},
        [&](const QRect &area) { window->initWidget(businessType, trId("ID_sharing_HomeworkImage"), area); });
    if (!isOpen)
        return;
    // Done only after the window has opened, with the same call that fills an editor already open,
    // so both ways end in the same state.
    window->setImageInfos(dataArray, currentImageIndex, isEnableEdit, requester, dataPod);
    window->sendNewFeatureNotice();
}

void SharingWidgetMgr::createHomeworkImageEditorWidgetAsTool(QJsonArray dataArray, int currentImageIndex,
    bool isEnableEdit, bool isOldSingleEdit, QSharedPointer<OpaqueCommonPod> dataPod)
{
    // A picture the class doesn't see gets another id from homeworkEditorId(), so its editor can't
    // take over the shared one.
    createImageEditorWidgetAsTool(dataArray, currentImageIndex, isEnableEdit, isOldSingleEdit,
        homeworkEditorId(WindowIds::HomeworkImage, dataPod), dataPod);
}

void SharingWidgetMgr::createStudyActivityImageEditorWidgetAsTool(QJsonArray dataArray, int currentImageIndex,
    bool isEnableEdit, bool isOldSingleEdit, QSharedPointer<OpaqueCommonPod> dataPod)
{
    createImageEditorWidgetAsTool(dataArray, currentImageIndex, isEnableEdit, isOldSingleEdit,
        homeworkEditorId(WindowIds::StudyActivityImage, dataPod), dataPod);
}

void SharingWidgetMgr::createHomeworkImageEditorWidgetAsToolOld(
    QJsonArray dataArray, int currentImageIndex, bool isEnableEdit, bool isOldSingleEdit)
{
    // Passes neither business type nor context, so the defaults from the declaration decide under
    // which id the window opens.
    createImageEditorWidgetAsTool(dataArray, currentImageIndex, isEnableEdit, isOldSingleEdit);
}
