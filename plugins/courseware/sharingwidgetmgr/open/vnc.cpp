// The remote desktop.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "sharingwidgetmgr/newwindow.h"
#include "vnc/vncwidget.h"

namespace {

const QString VncFileId = QStringLiteral("VNC"); // a class has one
constexpr QMargins Frame(1, 24, 1, 1); // reference units

} // namespace

void SharingWidgetMgr::openVncWindow(QString server, ushort port, QString password)
{
    if (checkCanOpenMore())
        createVncWidgetAsTool(server, port, password);
}

void SharingWidgetMgr::createVncWidgetAsTool(QString server, ushort port, QString pwd)
{
    if (!canOpenNew(VncFileId))
        return;

    auto *window = new VncWidget(FileKey(), this);
    openNewWindow(window, {VncWidget::OpeningSize, NewWindow::MinimumSize | NewWindow::FirstStatus},
        [&](const QRect &) {
            // In the middle of the classroom, with its frame.
            QRect area(QPoint(), VncWidget::OpeningSize);
            area.moveTopLeft(to1280(m_classroomRect).center() - area.marginsAdded(Frame).center());
            window->createVncAsTool(VncFileId, server, port, pwd, area, true);
        });
}
