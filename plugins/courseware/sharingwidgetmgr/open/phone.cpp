// The screen of a phone, mirrored into the class.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "mirror/phone/mirrorwidget.h"

#include <LinkEngine/model.h>

void SharingWidgetMgr::openMirrorWidget()
{
    const auto model = Model::getInstance();
    if (!model || !m_opener.checkCanOpenMore({MirrorWidget::FileId})
        || !m_opener.canOpenForDevices(MirrorWidget::FileId, [this] { openMirrorWidget(); }))
        return;
    m_opener.setShowPosition(new MirrorWidget(true, this, {}, 0, MOLE::Palette, model->getClientID()));
}
