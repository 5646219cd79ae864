/*
 * Leads a window that the local member opens through its stages: checks of authority, number and
 * duplicates, then opening, placing and announcing it. The checks answer whether the caller may go
 * on, and on the way they may show a message or bring an open window forward. They are separate:
 * canOpenNew() doesn't count windows, and checkCanOpenMore() doesn't ask for authority. All state
 * lies in the manager. Opening and closing may wait for the user, so the code looks again
 * afterwards whether window, class and authority are still there.
 */
#include "windowopener.h"

#include "common/filetypes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/windowids.h"
#include "dock.h"
#include "extendedwindows.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/kvosettings.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoCoreEngine/coreengine.h>
#include <KvoUtils/kvoutils.h>
#include <KvoUtils/skizzepentracker.h>
#include <LessonRoom/extendedscreenmgr.h>
#include <LinkEngine/classnotices.h>
#include <LinkEngine/model.h>

#include <QApplication>

#include <algorithm>

namespace {

// checkCanOpenMore() refuses at 10, before the new window exists; the handler in the constructor
// acts only above 10, because the new window is already counted there.
constexpr int MostWindows = 10;
// Holds in every class, whatever isNumberLimited() says.
constexpr int MostExtendedWindows = 2;

// The limit needs one of the two switches, a class of the type LimitedClassroom, and a member who
// isn't an assistant before the lesson. Without a model there is no limit.
bool isNumberLimited()
{
    const bool isLimited = KvoSettings::instance()
                               ->getBackgroundConfig(QStringLiteral("UseNewPrepareLessonPackage"), true)
                               .toBool()
        || KvoEngine::CoreEngine::instance()
                ->stagedRollout(QStringLiteral("openPrepPackage_HuiDu"), 0)
                .toInt()
            == 1;
    const auto model = Model::getInstance();
    return isLimited && model && model->getCommandClassroomState()->getType() == LimitedClassroom
        && !model->isAssistantInPreLesson();
}

void tellThatFull(QWidget *parent)
{
    ThemeMessageBox<0>::warning(
        parent, KvoUtils::getMessageBoxTitle(QMessageBox::Warning), trId("ID_CanNotOpenMore"));
}

} // namespace

WindowOpener::WindowOpener(SharingWidgetMgr *manager)
    : m_manager(manager)
{
    // Others may have opened files at the same moment: then the last ones go again. What the class counts and
    // nobody sees takes no place.
    QObject::connect(ClassNotices::instance(), &ClassNotices::windowCounted, manager,
        [manager](const QString &fileId, int number) {
            SharingWidget *window = manager->getSharingWidget(fileId);
            const bool isLimited = manager->m_openingFiles.isLimited(fileId) && isNumberLimited();
            // The smaller number decides. With 11 counted and 11 windows here, 11 is above 10 and
            // the window goes; with 12 counted and 10 here, it stays.
            const int open = qMin(number, manager->m_windows.size());
            if (!window || !isLimited || open <= MostWindows)
                return;
            window->closeForClass(SharingWidget::Decided);
            // Later: the window goes only once this handler has ended, and the box waits for its user.
            QMetaObject::invokeMethod(
                manager, [manager] { tellThatFull(manager); }, Qt::QueuedConnection);
        });
}

QObject *WindowOpener::classScope() const
{
    return m_manager->m_classScope.get();
}

// --- Before a window opens

bool WindowOpener::hasAuthority() const
{
    return m_manager->m_authority;
}

bool WindowOpener::checkCanOpenMore(const QStringList &inPlaceOf) const
{
    const WindowStack &windows = m_manager->m_windows;
    // Files still on their way count as well, or several started in quick succession would all
    // pass. With 8 windows open and 2 new ones to come, open is 10, and the next is refused where
    // the limit holds.
    const int open = windows.size() + m_manager->m_openingFiles.newWindows(windows);
    const bool isReplaced = std::any_of(
        inPlaceOf.begin(), inPlaceOf.end(), [&](const QString &fileId) { return windows.find(fileId); });
    // The limit is asked for last, only when the places are taken and nothing gives way.
    if (open < MostWindows || isReplaced || !isNumberLimited())
        return true;
    tellThatFull(m_manager);
    return false;
}

bool WindowOpener::checkCanOpenPage() const
{
    return checkCanOpenMore({WindowIds::Browser, WindowIds::PracticeBrowser});
}

bool WindowOpener::checkCanOpenFile(const QString &fileName) const
{
    // Asked first, because a page can take the place of an open browser even when the class is
    // full. A file that takes no window passes without being counted.
    if (FileTypes::opensInBrowser(fileName))
        return checkCanOpenPage();
    return !FileTypes::takesWindow(fileName) || checkCanOpenMore();
}

// Without a model only the number of windows is checked.
bool WindowOpener::canOpenInSingleRoom(const QString &inPlaceOf) const
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || !model->getCommandClassroomState()->isMasterClassroom())
        return checkCanOpenMore({inPlaceOf});
    ThemeMessageBox<0>::warning(m_manager, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
        trId("ID_KvoPainter_NotSupportDoubleTeacher"));
    return false;
}

bool WindowOpener::checkExist(const QString &fileId, bool countSharedImage) const
{
    SharingWidget *window = m_manager->getSharingWidget(fileId);
    // With countSharedImage false, a shared image under this id counts as not there, and nothing
    // is brought forward.
    if (!window || (!countSharedImage && window->getWidgetType() == SharingWidget::ImageShare))
        return false;

    showAll();
    bringForward(window);
    return true;
}

bool WindowOpener::comesBack(const QString &fileId) const
{
    return m_manager->m_awaited.find(fileId);
}

bool WindowOpener::checkExistAndMoveTop(const QString &fileId) const
{
    // True here doesn't mean that getSharingWidget() finds a window: it may still be waiting to
    // return. A caller has to expect null, as tellIfOutdated() does.
    if (comesBack(fileId))
        return true;
    // Comes before the search, so windows that were all minimised return even when the answer is
    // false and a new one is about to open.
    showAll();
    SharingWidget *window = m_manager->getSharingWidget(fileId);
    if (!window)
        return false;
    if (window->getMinimum()) {
        window->setMinimum(false);
        window->sendSharingExtensionInfo(false);
    }
    bringForward(window);
    return true;
}

void WindowOpener::showAll() const
{
    if (m_manager->m_dock->isAllMinimized())
        m_manager->setWidgetMinimize(false, true, false, true);
}

void WindowOpener::bringForward(SharingWidget *window) const
{
    m_manager->setActiveWidgetSlot(window);
    m_manager->bringIntoView(window);
    // Comes last: it names no window, and goes by what the activation above has put in front.
    m_manager->m_keyboard.giveToFront();
}

bool WindowOpener::canOpenNew(const QString &fileId, const QString &address) const
{
    if (!hasAuthority())
        return false;
    if (!checkExistAndMoveTop(fileId))
        return true;
    tellIfOutdated(m_manager->getSharingWidget(fileId), address);
    return false;
}

bool WindowOpener::canOpenForDevices(const QString &fileId, const std::function<void()> &open) const
{
    const QPointer<Model> model = Model::getInstance();
    const SharingWidget *before = m_manager->getSharingWidget(fileId);
    // A window that this member opened from another client isn't treated as his own here. With no
    // window, no model or no authority, the usual check decides.
    if (!model || !before || (before->isMyOpen() && before->isMyClient()) || !hasAuthority())
        return canOpenNew(fileId);
    const bool isShown = model->isOnline(before->openerUid(), before->getCreateClientID());
    // The other window gives way if it may be put away and either its opener has gone offline or
    // it shows no device. The answer is false even when the new one opens at once, since open()
    // has been handed on and the caller must not open a second.
    if (before->mayPutAway() && !(isShown && before->showsDevice())) {
        openInPlaceOf(fileId, open);
        return false;
    }
    if (isShown)
        emit m_manager->extendFileToast(
            trId("ID_SharingWidget_ShownBy")
                .arg(model->getUserName(before->openerUid()), before->getDockItemName()));
    return canOpenNew(fileId);
}

// The class goes on with what it has open, and all that was drawn there.
void WindowOpener::tellIfOutdated(const SharingWidget *window, const QString &address) const
{
    // Without a window the version stays empty, and the test below then fails before window is
    // used. A version unknown on either side says nothing about age, so the user isn't told
    // anything.
    const QByteArray shown = window ? versionIn(window->contentAddress()) : QByteArray();
    const QByteArray version = versionIn(address);
    if (!shown.isEmpty() && !version.isEmpty() && version != shown)
        emit m_manager->extendFileToast(trId("ID_Sharing_OlderVersion").arg(window->filename()));
}

bool WindowOpener::openInPlaceOf(
    const QString &fileId, const std::function<void()> &open, SharingWidget::CloseWay way) const
{
    if (comesBack(fileId))
        return false;
    SharingWidget *before = m_manager->getSharingWidget(fileId);
    if (!before) {
        open();
        return true;
    }
    // A member without authority may still see a page alone.
    const auto isOpen = std::make_shared<bool>(false);
    // Runs once the closing is decided, perhaps long after this method has returned. So it holds
    // open, way and the shared flag by value, and tests the scope before it asks the manager for
    // anything. It gives up when the class has ended or the member has lost an authority that he
    // had at the start.
    const auto onClosed
        = [=, scope = QPointer<QObject>(classScope()), hadAuthority = hasAuthority()](bool isGone) {
              if (!scope || (hadAuthority && !hasAuthority()))
                  return;
              // Starts over instead of calling open() directly: if there is a new window with this
              // id, that one is asked and closed first, and open() runs only when none is left.
              if (isGone) {
                  *isOpen = openInPlaceOf(fileId, open, way); // others may have opened one meanwhile
              } else if (SharingWidget *kept = m_manager->getSharingWidget(fileId);
                         kept && kept->canOperationWidget()) { // else it only covers what the class looks at
                  showAll();
                  m_manager->bringForward(kept);
              }
          };
    before->closeForClass(way, onClosed);
    // True only if onClosed has already run and opened the new window. If the answer comes later,
    // this returns false and open() may still follow.
    return *isOpen;
}

bool WindowOpener::canOpenExtended(const QString &fileId, const QString &address) const
{
    if (!hasAuthority())
        return false;
    // Asked before the number, so a file that is already there comes up even when both places are
    // taken.
    if (m_manager->m_extended->checkExist(fileId)) {
        tellIfOutdated(m_manager->m_extended->find(fileId), address);
        return false;
    }
    if (m_manager->m_extended->windows().size() < MostExtendedWindows)
        return true;
    emit m_manager->extendFileToast(trId("ID_Exten_TwoFilesOnly"));
    return false;
}

QString WindowOpener::takeOffItsWay(const QObject *resolver) const
{
    return m_manager->m_openingFiles.take(resolver).waitingId;
}

void WindowOpener::endWaiting(const QString &waitingId) const
{
    if (waitingId.isEmpty())
        return;
    m_manager->m_dock->takeExtensionStatus(waitingId);
    m_manager->sendClearExtendSharingInfo(waitingId);
    m_manager->updateRestoreBtn();
}

// --- The new window

bool WindowOpener::openNewWindow(SharingWidget *window, const NewWindow &how, const Open &open)
{
    // Has to come before fill(): when that returns false the window may be deleted, and nothing
    // may touch it any more.
    m_manager->setNewWidgetBasicInfo(window);
    if (!fill(window, how, open))
        return false;
    // Its user has asked for it, and goes on there, unless it was slow and he has gone back to a text.
    if (!SkizzePenTracker::instance()->isTurnedTo(QApplication::focusWidget()))
        window->setFocus();
    return true;
}

bool WindowOpener::openNewExtendedWindow(SharingWidget *window, const NewWindow &how, const Open &open)
{
    // setWindowFlags() hides a widget that is already visible, so it comes before fill(). The flag
    // is added to those the window has.
    window->setWindowFlags(window->windowFlags() | Qt::Tool);
    window->setZIndex(m_manager->m_extended->highest() + 1);
    m_manager->createConnections(window);
    return fill(window, how, open);
}

bool WindowOpener::fill(SharingWidget *window, const NewWindow &how, const Open &open)
{
    // open() may ask the user something, and the window can be closed or deleted meanwhile. The
    // guard turns null on deletion; hasClosed() catches a window that has closed but still exists.
    const QPointer<SharingWidget> guard(window);
    // An invalid size leaves the window's own original size alone, yet is passed on to open() as
    // it is.
    if (how.size.isValid())
        window->setOriginalSize(how.size);
    open(QRect(m_manager->getWidgetInitPos(), how.size));
    if (!guard || guard->hasClosed())
        return false;

    // Windows on an extended screen aren't shown through the manager's own area.
    if (!window->isExpansionScreen())
        m_manager->showHere(window);
    window->setAuthority(hasAuthority());
    if (how.wishes & NewWindow::MinimumSize)
        window->setWidgetMinimumSize();
    if (how.wishes & NewWindow::AtCursor)
        setShowPosition(window);
    if (how.wishes & NewWindow::DragTip)
        window->showDragTips();
    // After the placing at the cursor, so that the first status carries the final position.
    if (how.wishes & NewWindow::FirstStatus)
        window->sendStatus();
    return true;
}

// In an electronic classroom a window opens where the hand is.
void WindowOpener::setShowPosition(SharingWidget *window) const
{
    if (!m_manager->isEClassroomMode() || m_manager->getFullScreen())
        return;

    QRect geometry = window->geometry();
    const QPoint cursor = QCursor::pos();
    // The cursor is in screen coordinates, the geometry of a child in those of its parent.
    QPoint centre = window->parentWidget() ? window->parentWidget()->mapFromGlobal(cursor) : cursor;
    if (const QPointer<ClassroomInterface> classroom = m_manager->getClassroom()) {
        const QRect bounds = classroom->boundingRect();
        // Keeps one axis within the classroom. With half 200, start 0 and length 1000, a cursor at
        // 100 gives 200, one at 950 gives 800, and 500 stays.
        const auto clamp = [](int value, int half, int start, int length) {
            if (value - half < start)
                return start + half;
            return value + half > start + length ? start + length - half : value;
        };
        centre = {clamp(centre.x(), geometry.width() / 2, bounds.left(), bounds.width()),
            clamp(centre.y(), geometry.height() / 2, bounds.top(), bounds.height())};
    }
    geometry.moveCenter(centre);
    window->setGeometry(geometry);

    // The area begins inside frame and shadow. A window at (100, 50) with margins of 8 on the left
    // and 32 on top passes (108, 82) to to1280().
    const QMargins frame = window->windowMargin() + window->shadowMargin();
    QRect area = window->area();
    area.moveTopLeft(m_manager->to1280(window->pos() + QPoint(frame.left(), frame.top())));
    // A status goes out only if the area has really changed.
    if (area != window->area()) {
        window->setArea(area);
        window->sendStatus();
    }
    window->adjustDragWidget();
}

void WindowOpener::bindSharingWidgetSignal(SharingWidget *window) const
{
    // Signal to signal: whoever listens to the manager needn't know the window.
    QObject::connect(window, &SharingWidget::signalCoursewarePreviewFinished, m_manager,
        &IPptMgr::signalCoursewarePreviewFinished);
}

void WindowOpener::maskLmsWindowFor(
    SharingWidget *window, const QSharedPointer<OpaqueCommonPod> &context) const
{
    if (!context || !context->first().toBool())
        return;
    // The study activity comes first; the homework page is covered only when there is none.
    SharingWidget *page = m_manager->getSharingWidget(WindowIds::StudyActivity);
    if (!page)
        page = m_manager->getSharingWidget(WindowIds::Homework);
    // The page gets a QPointer, which turns null if the window is deleted first.
    if (page)
        page->enableMasKShow(true,
            QSharedPointer<OpaqueCommonPod>::create(QVariant::fromValue(QPointer<SharingWidget>(window))));
}
