/*
 * Hands a page's request for another window on, unchanged, as a signal of the shared
 * ImSignalObject; opens nothing itself.
 */
#include "imbasebridge.h"

#include <KvoCoreEngine/imsignalobject.h>
#include <KvoWidgets/kvowebview.h>

ImBaseBridge::ImBaseBridge(KvoWebView *view, QObject *parent)
    : GlobalWebBridge(view, parent)
{ }

void ImBaseBridge::openWindow(const QString &type, const QString &msgId, const QJsonObject &data)
{
    emit ImSignalObject::instance()->signalOpenWindowInClassroom(type, msgId, data);
}
