// Pictures in a window of their own. Editors are opened in imageeditors.cpp; picture files go to the class's
// board, by way of boards.cpp.

#include "sharingwidgetmgr/sharingwidgetmgr.h"

#include "imagewindows/imagesharewidget.h"
#include "sharingwidgetmgr/newwindow.h"

#include <KvoBase/kvobaseutils.h>

#include <QJsonObject>

namespace {
constexpr QSize OpeningSize(592, 336);
}

void SharingWidgetMgr::createImageShareWidget(QString imageData)
{
    const QJsonObject image = KvoBaseUtils::stringToJsonObject(imageData);
    const auto text = [&image](const char *key) { return image.value(QLatin1String(key)).toString(); };
    const QString fileId = text("fileId");
    if (fileId.isEmpty() || !m_opener.canOpenNew(fileId))
        return;

    auto *window = new ImageShareWidget(this);
    const bool isOpen = m_opener.openNewWindow(window, {OpeningSize, NewWindow::MinimumSize},
        [&](const QRect &area) { window->initWidget(fileId, text("fileName"), area); });
    if (isOpen)
        window->setImageUrl(text("viewSrc"));
}
