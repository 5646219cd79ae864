// Screens of other devices, cast into the class.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/classroles.h"
#include "mirror/casting/kvomirrorwidget/kvomirrorwidget.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <LinkEngine/model.h>

namespace {

const bool registered = WindowFactory::add(SharingWidget::KvoMirror, {"mirror", WindowKind::ShowsItsName},
    [](const WindowFactory::Received &window) {
        return new KvoMirrorWidget(0, false, window.manager, window.manager->getClassroom(), window.status,
            window.sourceUid, window.moleType, window.clientId);
    });

} // namespace

void SharingWidgetMgr::openKvoMirrorWidget(int mode)
{
    const auto model = Model::getInstance();
    if (!model || !m_opener.checkCanOpenMore({KvoMirrorWidget::FileId})
        || !m_opener.canOpenForDevices(KvoMirrorWidget::FileId, [=] { openKvoMirrorWidget(mode); }))
        return;
    if (ClassRoles::teachesInMasterRoom())
        sendCloseMirrorMole();

    auto *window
        = new KvoMirrorWidget(mode, true, this, m_classroom, {}, 0, MOLE::Palette, model->getClientID());
    window->sendStatus();
    m_opener.setShowPosition(window);
    const bool wasFullScreen = getFullScreen();
    setAllFullScreen(true);
    showHere(window);
    if (wasFullScreen)
        return;
    // The other windows lie as they did before, unless this one only gives way to another member's, or the
    // user has left full screen since.
    const auto end = connect(window, &QObject::destroyed, m_classScope.get(), [this] {
        if (getFullScreen() && hasWindowsOfClass() && mayOperate()
            && !findAlsoAwaited(KvoMirrorWidget::FileId))
            setAllFullScreen(false);
    });
    connect(this, &SharingWidgetMgr::sigFullScreenChanged, window, [end](bool isFull) {
        if (!isFull)
            disconnect(end);
    });
}
