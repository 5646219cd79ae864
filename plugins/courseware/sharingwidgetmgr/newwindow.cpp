// What all kinds of windows have in common on their way into the class.

#include "newwindow.h"

#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoBase/opaquecommonpod.h>
#include <LessonRoom/extendedscreenmgr.h>
#include <LinkEngine/model.h>

namespace {

constexpr int MostExtendedWindows = 2;

} // namespace

bool SharingWidgetMgr::canOpenNew(const QString &fileId)
{
    return m_authority && !checkExistAndMoveTop(fileId);
}

bool SharingWidgetMgr::openNewWindow(
    SharingWidget *window, const NewWindow &how, const std::function<void(const QRect &area)> &open)
{
    setNewWidgetBasicInfo(window);
    return fillNewWindow(window, how, open);
}

// Opening may ask the user something, and the window or the class may have ended when he has answered.
bool SharingWidgetMgr::fillNewWindow(
    SharingWidget *window, const NewWindow &how, const std::function<void(const QRect &area)> &open)
{
    const QPointer<SharingWidget> guard(window);
    if (how.size.isValid())
        window->setOriginalSize(how.size);
    open(QRect(getWidgetInitPos(), how.size));
    if (!guard || guard->hasClosed())
        return false;

    window->setAuthority(m_authority);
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

// A file that was opened from a page of the learning management system covers that page meanwhile.
void SharingWidgetMgr::maskLmsWindowFor(SharingWidget *window, const QSharedPointer<OpaqueCommonPod> &context)
{
    if (!context || !context->first().toBool())
        return;
    SharingWidget *page = getSharingWidget(QStringLiteral("StudyActivity"));
    if (!page)
        page = getSharingWidget(QStringLiteral("Homework"));
    if (page)
        page->enableMasKShow(true,
            QSharedPointer<OpaqueCommonPod>::create(QVariant::fromValue(QPointer<SharingWidget>(window))));
}

// --- On extended screens

bool SharingWidgetMgr::canOpenExtended(const QString &fileId)
{
    if (!m_authority || checkExistExtendCourseware(fileId))
        return false;
    if (m_extendWidgets.size() < MostExtendedWindows)
        return true;
    emit extendFileToast(QStringLiteral("暂时仅支持添加两个课件"));
    return false;
}

bool SharingWidgetMgr::openNewExtendedWindow(
    SharingWidget *window, const NewWindow &how, const std::function<void(const QRect &area)> &open)
{
    window->setWindowFlags(window->windowFlags() | Qt::Tool);
    createConnections(window);
    return fillNewWindow(window, how, open);
}

void SharingWidgetMgr::manageExtendedWindow(SharingWidget *window)
{
    connect(this, &IPptMgr::extendSharingClose, window, [this, window](QWidget *target) {
        if (target != window)
            return;
        const auto model = Model::getInstance();
        const QString fileId = window->fileId();
        m_extendWidgets.removeAll(window);
        if (model && model->isLogIn())
            window->onCloseTriggered();
        else
            window->close();
        ExtendedScreenMgr::instance().delOpenedExtend(fileId);
    });
    m_extendWidgets.append(window);
}
