#include "windowopener.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/windowids.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoUtils/kvoutils.h>
#include <LessonRoom/extendedscreenmgr.h>
#include <LinkEngine/model.h>

namespace {

constexpr int MostExtendedWindows = 2;

} // namespace

WindowOpener::WindowOpener(SharingWidgetMgr *manager)
    : m_manager(manager)
{ }

QObject *WindowOpener::classScope() const
{
    return m_manager->m_classScope.get();
}

// --- Before a window opens

bool WindowOpener::hasAuthority() const
{
    return m_manager->m_authority;
}

bool WindowOpener::checkCanOpenMore() const
{
    return m_manager->checkCanOpenMore();
}

bool WindowOpener::canOpenInSingleRoom() const
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || !model->getCommandClassroomState()->isMasterClassroom())
        return checkCanOpenMore();
    ThemeMessageBox<0>::warning(m_manager, KvoUtils::getMessageBoxTitle(QMessageBox::Warning),
        trId("ID_KvoPainter_NotSupportDoubleTeacher"));
    return false;
}

bool WindowOpener::checkExistAndMoveTop(const QString &fileId) const
{
    return m_manager->checkExistAndMoveTop(fileId);
}

bool WindowOpener::canOpenNew(const QString &fileId) const
{
    return hasAuthority() && !checkExistAndMoveTop(fileId);
}

bool WindowOpener::canOpenExtended(const QString &fileId) const
{
    if (!hasAuthority() || m_manager->checkExistExtendCourseware(fileId))
        return false;
    if (m_manager->m_extendWidgets.size() < MostExtendedWindows)
        return true;
    emit m_manager->extendFileToast(trId("ID_Exten_TwoFilesOnly"));
    return false;
}

void WindowOpener::fileOpens(const QObject *resolver) const
{
    m_manager->onFileOpens(resolver);
}

// --- The new window

bool WindowOpener::openNewWindow(SharingWidget *window, const NewWindow &how, const Open &open)
{
    m_manager->setNewWidgetBasicInfo(window);
    return fill(window, how, open);
}

bool WindowOpener::openNewExtendedWindow(SharingWidget *window, const NewWindow &how, const Open &open)
{
    window->setWindowFlags(window->windowFlags() | Qt::Tool);
    m_manager->createConnections(window);
    return fill(window, how, open);
}

bool WindowOpener::fill(SharingWidget *window, const NewWindow &how, const Open &open)
{
    const QPointer<SharingWidget> guard(window);
    if (how.size.isValid())
        window->setOriginalSize(how.size);
    open(QRect(m_manager->getWidgetInitPos(), how.size));
    if (!guard || guard->hasClosed())
        return false;

    window->setAuthority(hasAuthority());
    if (how.wishes & NewWindow::MinimumSize)
        window->setWidgetMinimumSize();
    if (how.wishes & NewWindow::AtCursor)
        setShowPosition(window);
    if (how.wishes & NewWindow::DragTip)
        window->showDragTips();
    if (how.wishes & NewWindow::FirstStatus)
        window->sendStatus();
    return true;
}

void WindowOpener::manageExtendedWindow(SharingWidget *window)
{
    SharingWidgetMgr *manager = m_manager;
    QObject::connect(manager, &IPptMgr::extendSharingClose, window, [manager, window](QWidget *target) {
        if (target != window)
            return;
        const auto model = Model::getInstance();
        const QString fileId = window->fileId();
        manager->m_extendWidgets.removeAll(window);
        if (model && model->isLogIn())
            window->onCloseTriggered();
        else
            window->close();
        ExtendedScreenMgr::instance().delOpenedExtend(fileId);
    });
    manager->m_extendWidgets.append(window);
}

void WindowOpener::restoreFromPackage(const FileKey &key, const QString &fileId) const
{
    m_manager->restoreFromPackage(key, fileId);
}

void WindowOpener::setShowPosition(SharingWidget *window) const
{
    m_manager->setShowPosition(window);
}

void WindowOpener::bindSharingWidgetSignal(SharingWidget *window) const
{
    QObject::connect(window, &SharingWidget::signalCoursewarePreviewFinished, m_manager,
        &IPptMgr::signalCoursewarePreviewFinished);
}

void WindowOpener::maskLmsWindowFor(
    SharingWidget *window, const QSharedPointer<OpaqueCommonPod> &context) const
{
    if (!context || !context->first().toBool())
        return;
    SharingWidget *page = m_manager->getSharingWidget(WindowIds::StudyActivity);
    if (!page)
        page = m_manager->getSharingWidget(WindowIds::Homework);
    if (page)
        page->enableMasKShow(true,
            QSharedPointer<OpaqueCommonPod>::create(QVariant::fromValue(QPointer<SharingWidget>(window))));
}
