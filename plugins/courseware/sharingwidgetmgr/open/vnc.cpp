// The remote desktop.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "common/windowids.h"
#include "sharingwidgetmgr/newwindow.h"
#include "vnc/vncwidget.h"

namespace {

constexpr QMargins Frame(1, 24, 1, 1); // reference units

} // namespace

void SharingWidgetMgr::openVncWindow(QString server, ushort port, QString password)
{
    if (m_opener.checkCanOpenMore({WindowIds::RemoteDesktop}))
        createVncWidgetAsTool(server, port, password);
}

void SharingWidgetMgr::createVncWidgetAsTool(QString server, ushort port, QString pwd)
{
    if (!m_opener.canOpenNew(WindowIds::RemoteDesktop)) {
        if (auto *open = qobject_cast<VncWidget *>(getSharingWidget(WindowIds::RemoteDesktop)))
            open->tryServer(server, port, pwd);
        return;
    }

    auto *window = new VncWidget(FileKey(), this);
    m_opener.openNewWindow(window, {VncWidget::OpeningSize, NewWindow::MinimumSize | NewWindow::FirstStatus},
        [&](const QRect &) {
            // In the middle of the classroom, with its frame.
            QRect area(QPoint(), VncWidget::OpeningSize);
            area.moveTopLeft(to1280(m_classroomRect).center() - area.marginsAdded(Frame).center());
            window->createVncAsTool(WindowIds::RemoteDesktop, server, port, pwd, area, true);
        });
}
