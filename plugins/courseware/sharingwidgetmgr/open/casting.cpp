// Screens of other devices, cast into the class.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/classroles.h"
#include "mirror/casting/kvomirrorwidget/kvomirrorwidget.h"

#include <LinkEngine/model.h>

void SharingWidgetMgr::openKvoMirrorWidget(int mode)
{
    const auto model = Model::getInstance();
    if (!model || !m_opener.checkCanOpenMore() || !m_opener.canOpenNew(KvoMirrorWidget::FileId))
        return;
    if (ClassRoles::teachesInMasterRoom())
        sendCloseMirrorMole();

    auto *window
        = new KvoMirrorWidget(mode, true, this, m_classroom, {}, 0, MOLE::Palette, model->getClientID());
    window->sendStatus();
    setShowPosition(window);
    setAllFullScreen(true);
}
