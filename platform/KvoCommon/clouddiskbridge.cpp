/*
 * Passes a web page's calls on as signals of the ICloudDiskMgr object, each queued so that it is
 * emitted only after the slot has returned.
 */
#include "clouddiskbridge.h"

#include <ExtensionHost/extension.h>
#include <KvoUtils/iclouddiskmgr.h>
#include <KvoWidgets/kvowebview.h>

#include <QMetaObject>

namespace {

// After the page's call has returned: what opens may take the place of the page.
template <typename Open>
void later(Open open)
{
    // Without such an object the call is dropped. As the context of the queued call, the object
    // also cancels it by its own end. Since open runs later, it must hold its arguments by value.
    if (auto *disk = Extension::instance()->getObject<ICloudDiskMgr>())
        QMetaObject::invokeMethod(
            disk, [disk, open] { open(disk); }, Qt::QueuedConnection);
}

} // namespace

CloudDiskBridge::CloudDiskBridge(KvoWebView *view, int, QObject *parent)
    : KvoWebBridge(view, parent)
{ }

void CloudDiskBridge::openFile(const QString &userFileId, const QString &fileName)
{
    // The id comes as text because a number in JavaScript is exact only up to 2^53. Text that is
    // no number becomes 0.
    later([id = userFileId.toULongLong(), fileName](
              ICloudDiskMgr *disk) { emit disk->openFile(id, fileName); });
}

void CloudDiskBridge::openMaterial(const QString &fileName, const QString &imageUrl, const QString &fileUrl)
{
    later(
        [=](ICloudDiskMgr *disk) { emit disk->signalOpenMateriallibraryFile(fileName, imageUrl, fileUrl); });
}
