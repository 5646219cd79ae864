/*
 * Collects the state of the shared windows for a lesson package and brings stored state back.
 * getAllPkgInfo() does the collecting. On the way back, openPkgFileByMole() and
 * restorePkgExternalData() send stored bytes on through sendPalette(), while restoreFromPackage()
 * takes the pieces that wait in m_package and applies them to their window.
 */
#include "lessonpackage.h"

#include "common/statusbytes.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <LinkEngine/model.h>
#include <mole/molename.h>
#include <mole/windowhead.h>

QByteArray LessonPackage::updateByteArrayByPrePKg(const QByteArray &status, quint64 openerUid)
{
    const MOLE::WindowHead head(status);
    if (head.size == 0)
        return {};
    // The opener's uid fills the last 8 bytes of the head. With a head of 40 bytes, the first 32
    // stay, the next 8 are replaced, and everything from byte 40 on follows unchanged.
    return status.left(head.size - int(sizeof openerUid)) + StatusWriter().uint64(openerUid).data()
        + status.mid(head.size);
}

QList<PkgItemInfo> SharingWidgetMgr::getAllPkgInfo()
{
    enum Kind { Status = 2, Extension = 4, GlobalState = 5 };
    const auto describe = [](SharingWidget *window, Kind kind) {
        PkgItemInfo item;
        item.kind = kind;
        item.widgetType = window->getWidgetType();
        item.fileName = window->filename();
        item.fileId = window->fileId();
        item.userFileId = window->getFileKey().userFileId;
        item.data = kind == Status ? window->saveStatusToByteArray(MOLE::Palette)
                                   : window->saveExtensionStatusToByteArray();
        return item;
    };

    QList<PkgItemInfo> items;
    // Puts the statuses of all shared windows before their extensions; the full screen state comes
    // last.
    for (const Kind kind : {Status, Extension}) {
        for (SharingWidget *window : m_windows.windows()) {
            if (window->isShared()) // else a package would show the class what only this member has seen
                items.append(describe(window, kind));
        }
    }
    PkgItemInfo global;
    global.kind = GlobalState;
    global.value = getFullScreen() ? QStringLiteral("1") : QStringLiteral("0");
    items.append(global);
    return items;
}

void SharingWidgetMgr::openPkgFileByMole(QString fileId, QByteArray data)
{
    // Marked before the bytes are checked, so the mark stays even when they hold no status.
    m_package.markOpened(fileId);
    const QByteArray status = LessonPackage::updateByteArrayByPrePKg(data, Model::getLocalUserId());
    const auto model = Model::getInstance();
    if (status.isEmpty())
        qWarning() << "no window status in the lesson package for" << fileId;
    else if (model) // a page that the others watch runs on this device
        sendPalette(MOLE::statusName(fileId, model->getClientID()), status, true);
}

void SharingWidgetMgr::restorePkgExternalData(QString fileId, QByteArray data)
{
    sendPalette(MOLE::extensionName(fileId), data, true);
}

void WindowOpener::restoreFromPackage(const FileKey &key, const QString &fileId) const
{
    // Both pieces are taken before the window is looked up, so they are gone even if there is
    // none.
    QByteArray status = m_manager->m_package.takeStatus(fileId);
    QByteArray extension = m_manager->m_package.takeExtension(fileId);
    // Restoring may end the window, so the pointer is asked again before each further step.
    const QPointer<SharingWidget> window = m_manager->getSharingWidget(fileId);
    if (!window)
        return;

    if (!status.isEmpty()) {
        window->restoreFromPackage(status, key.ownerUid);
        if (window)
            window->sendStatus();
    }
    if (window && !extension.isEmpty()) {
        window->restoreExtensionStatusFromByteArray(extension, false);
        window->sendSharingExtensionInfo(false);
    }
}
