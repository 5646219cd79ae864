// Pages of the learning management system: study activities and their parts, homework, exams.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/textid.h"
#include "common/windowids.h"
#include "LMS/studyactivityhomeworksharewidget.h"
#include "sharingwidgetmgr/newwindow.h"
#include "sharingwidgetmgr/pageeditors.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/imsignalobject.h>
#include <KvoUtils/bizutils.h>

namespace {

using Window = StudyActivityShareWidget;

// What its page asks for opens in the class.
template <class New>
New *connected(SharingWidgetMgr *manager, New *window)
{
    using Manager = SharingWidgetMgr;
    // The slot is chosen once, at connection, so the window must know its kind by the time it is
    // handed in. The two slots open their editor under different file ids, HomeworkImage and
    // StudyActivityImage, so pictures from a homework page never replace those from an activity
    // page.
    QObject::connect(window, &Window::signalOpenHomeworkImageInClassroom, manager,
        window->isHomeworkWindow() ? &Manager::createHomeworkImageEditorWidgetAsTool
                                   : &Manager::createStudyActivityImageEditorWidgetAsTool);
    // Chosen in the same way: the slot decides whether the ids of the picture windows start with
    // ExamImage or with StudyActivityExamImage.
    QObject::connect(window, &Window::signalOpenExamImageEditor, manager,
        window->isExamWindow() ? &Manager::onOpenExamImageEditor
                               : &Manager::onOpenExamImageEditorStudyActivity);
    QObject::connect(window, &Window::signalOpenUrlInClassroom, manager, &Manager::onOpenUrlByWebShare);
    QObject::connect(window, &Window::closeAllWebShareLocal, manager, &Manager::onCloseAllWebShareLocal);
    return window;
}

// isExam and type are independent. An exam window is made with type StudyActivity as well, so only
// isExam tells the two apart.
Window *newWindow(SharingWidgetMgr *manager, bool isExam, SharingWidget::WidgetType type)
{
    Window *window = connected(manager, new Window(manager, isExam, false, false, type));
    // The window is the receiver, so Qt drops this connection when the window is destroyed,
    // although the signal's sender lives on. Exam windows stay out of this exchange.
    if (!isExam) // what one page says to the others
        QObject::connect(ImSignalObject::instance(), &ImSignalObject::signalSendMessageInClassroom, window,
            &Window::postMessageToIm);
    return window;
}

// Exam windows carry the type StudyActivity too, so the type can't choose the icon. The file id
// does: one that contains WindowIds::Exam gets "exam", any other "LMS".
const char *iconOfActivity(const QString &, const QString &fileId)
{
    return fileId.contains(WindowIds::Exam) ? "exam" : "LMS";
}

// The constant exists for its initializer, which registers the type while the program's static
// objects are set up.
const bool registeredActivity = WindowFactory::add(SharingWidget::StudyActivity,
    {iconOfActivity, WindowKind::ShowsItsName | WindowKind::PressedOn},
    [](const WindowFactory::Received &window) {
        return newWindow(window.manager, false, SharingWidget::StudyActivity);
    });
const bool registeredSubActivity = WindowFactory::add(SharingWidget::SubStudyActivity,
    {"unknow", WindowKind::PressedOn}, [](const WindowFactory::Received &window) {
        return newWindow(window.manager, false, SharingWidget::SubStudyActivity);
    });
// Registered under ExamShare, yet the window made here has the type StudyActivity, like the one
// that createExamShareWidgetAsTool() makes.
const bool registeredExam = WindowFactory::add(
    SharingWidget::ExamShare, {"exam", WindowKind::ShowsItsName}, [](const WindowFactory::Received &window) {
        return newWindow(window.manager, true, SharingWidget::StudyActivity);
    });
// Goes through connected() and not newWindow(), so a homework window doesn't listen to the
// messages between pages. The second argument is noWhiteBoard: a received window is made with
// false.
const bool registeredHomework = WindowFactory::add(SharingWidget::StudyActivityHomework,
    {"task", WindowKind::ShowsItsName | WindowKind::PressedOn}, [](const WindowFactory::Received &window) {
        return connected(window.manager, new StudyActivityHomeworkShareWidget(window.manager, false));
    });

// Unless the open window shows that page already, or its user still needs it.
void openLmsPage(
    const WindowOpener &opener, const QString &fileId, const QString &url, const std::function<void()> &open)
{
    // Both checks come before anything is raised or closed, so a refused call leaves the open
    // window as it is.
    if (!opener.hasAuthority() || opener.comesBack(fileId))
        return;
    const SharingWidgetMgr *manager = opener.manager();
    opener.checkExistAndMoveTop(fileId);
    // A QPointer, because the calls below act on windows and may end this one: the later test of
    // before then sees null instead of a dangling pointer.
    const QPointer<SharingWidget> before = manager->getSharingWidget(fileId);
    auto *window = qobject_cast<Window *>(before);
    if (window)
        opener.setShowPosition(window);
    // Example: the window shows page A. Asked for A again, it goes on and is only taken back,
    // unless goesOnAnew() says otherwise. Asked for B, isSamePage is false and the window is
    // replaced further down.
    const bool isSamePage = window && window->url() == url;
    const bool goesOn = isSamePage && !window->goesOnAnew();
    if (goesOn)
        window->takeBack();
    // Asked even when the window goes on, since raising the page would hide its editors in either
    // case. Once the question is put, the request ends here and nothing is replaced.
    const bool isAsked = before && manager->pageEditors().asksToCloseEditorsOf(*before); // it would hide them
    if (goesOn || isAsked)
        return;
    // Reached only when the same page is to start anew; a window with another address is replaced
    // without this step.
    if (isSamePage)
        window->leaveBoard();
    // The new window is made inside open and not before, so nothing has to be thrown away if the
    // old one stays.
    opener.openInPlaceOf(fileId, open, SharingWidget::Replaced);
}

} // namespace

// --- Called by the client

void SharingWidgetMgr::openStudyActivityShare(QString url, QSharedPointer<OpaqueCommonPod> context)
{
    if (m_opener.checkCanOpenMore({WindowIds::StudyActivity}))
        createStudyActivityShareWidgetAsTool(url, context);
}

void SharingWidgetMgr::openExamShare(ExamShreMode mode, QString url)
{
    // Modes other than OpenExam open nothing, though checkCanOpenMore() is called first for them
    // as well.
    if (m_opener.checkCanOpenMore({WindowIds::Exam}) && mode == OpenExam)
        createExamShareWidgetAsTool(mode, url);
}

void SharingWidgetMgr::openHomeworkShare(QString url, bool, QSharedPointer<OpaqueCommonPod> context)
{
    if (m_opener.canOpenInSingleRoom(WindowIds::Homework))
        createHomeworkShareWidgetAsTool(url, context);
}

void SharingWidgetMgr::onShowLMSWhenHide()
{
    m_opener.checkExistAndMoveTop(WindowIds::StudyActivity);
}

void SharingWidgetMgr::updateLMS(QString url)
{
    // Raises the window even when url is empty. If none is open, nothing is created: this only
    // changes a page that is there already.
    m_opener.checkExistAndMoveTop(WindowIds::StudyActivity);
    auto *window = qobject_cast<Window *>(getSharingWidget(WindowIds::StudyActivity));
    if (window && !url.isEmpty())
        window->loadUrl(url);
}

// --- New windows

void SharingWidgetMgr::createStudyActivityShareWidgetAsTool(QString url, QSharedPointer<OpaqueCommonPod>)
{
    // The outer lambda copies what it needs, because it is handed on as a std::function and may
    // outlive this call. The inner one refers to its locals and may therefore run only while
    // openNewWindow() does.
    openLmsPage(m_opener, WindowIds::StudyActivity, url, [=] {
        Window *window = newWindow(this, false, SharingWidget::StudyActivity);
        m_opener.openNewWindow(window, {BizUtils::getInRoomLMSWindowInitialSize(), NewWindow::Tool},
            [&](const QRect &area) { window->createStudyActivityAsTool(url, area); });
    });
}

void SharingWidgetMgr::createExamShareWidgetAsTool(ExamShreMode, QString url)
{
    // Exams don't pass through openLmsPage(), which checks authority for the other pages, so it is
    // checked here.
    if (!m_authority)
        return;
    // An exam that is open already is raised and taken back, but url isn't loaded into it: the
    // running exam stays on its page.
    if (m_opener.checkExistAndMoveTop(WindowIds::Exam)) {
        if (auto *open = qobject_cast<Window *>(getSharingWidget(WindowIds::Exam)))
            open->takeBack();
        return;
    }
    Window *window = newWindow(this, true, SharingWidget::StudyActivity);
    m_opener.openNewWindow(window, {BizUtils::getInRoomLMSWindowInitialSize(), NewWindow::MinimumSize},
        [&](const QRect &area) { window->createStudyActivityAsTool(url, area); });
}

void SharingWidgetMgr::openSubStudyActivityShareWidget(QString, QString, QJsonObject data)
{
    const QJsonObject info = data.value(QLatin1String("classroomSyncInfo")).toObject();
    const QString fileId = info.value(QLatin1String("syncFileId")).toString();
    const QString url = data.value(QLatin1String("url")).toString();
    // The data must name this kind of window twice, by id and by type. If either differs, nothing
    // opens.
    if (fileId != WindowIds::SubStudyActivity
        || info.value(QLatin1String("syncType")).toInt() != SharingWidget::SubStudyActivity)
        return;
    openLmsPage(m_opener, fileId, url, [=] {
        Window *window = newWindow(this, false, SharingWidget::SubStudyActivity);
        // The window may be touched afterwards only when this returned true, so the window info is
        // applied after the check.
        const bool isOpen = m_opener.openNewWindow(window,
            {BizUtils::getInRoomLMSWindowInitialSize(), NewWindow::MinimumSize},
            [&](const QRect &area) { window->createStudyActivityAsTool(url, area); });
        if (!isOpen)
            return;
        window->applyWindowInfo(data);
        m_opener.setShowPosition(window); // which depends on its size
    });
}

// context: its first value is true when nobody is to draw on the page.
void SharingWidgetMgr::createHomeworkShareWidgetAsTool(QString url, QSharedPointer<OpaqueCommonPod> context)
{
    // Worked out before the lambda, which then keeps a bool and not the context. Without a
    // context, drawing is allowed.
    const bool noWhiteBoard = context && context->first().toBool();
    // noWhiteBoard counts only for a window made here. If the open homework window goes on, it
    // keeps the setting it was made with.
    openLmsPage(m_opener, WindowIds::Homework, url, [=] {
        auto *window = connected(this, new StudyActivityHomeworkShareWidget(this, noWhiteBoard));
        m_opener.openNewWindow(window, {BizUtils::getInRoomLMSWindowInitialSize(), NewWindow::Tool},
            [&](const QRect &area) { window->createHomeworkAsTool(url, area); });
    });
}
