#pragma once

#include "newwindow.h"
#include "sharingwidget/sharingwidget.h"

#include <QRect>
#include <QSharedPointer>
#include <QStringList>

#include <functional>

class OpaqueCommonPod;
class QObject;
class SharingWidgetMgr;
struct FileKey;

// What all kinds of windows have in common on their way into the class, when the local member opens them. The
// manager has the one opener; the sources in open/ use it:
//
//     if (!opener.canOpenNew(fileId))
//         return;
//     auto *window = new SheetWindow(fileKey, opener.manager());
//     opener.openNewWindow(window, {SheetWindow::OpeningSize},
//         [&](const QRect &area) { window->open(fileId, filename, area); });
class WindowOpener final
{
public:
    // Gives the window its id, name, place and content, and shows it.
    using Open = std::function<void(const QRect &area)>;

    explicit WindowOpener(SharingWidgetMgr *manager);

    SharingWidgetMgr *manager() const { return m_manager; } // the parent for new windows
    QObject *classScope() const; // ends with the class: the context of all that a window waits for

    // --- Before a window opens. A user who may not open it is told why, or sees the one that is open
    // already.

    bool hasAuthority() const; // of this member, in silence
    // A class has so many windows at most. One of these that is open gives way, or comes forward.
    bool checkCanOpenMore(const QStringList &inPlaceOf = {}) const;
    bool checkCanOpenPage() const;
    bool checkCanOpenFile(const QString &fileName) const;
    bool canOpenInSingleRoom(const QString &inPlaceOf) const; // homework and tests are not for two
    // address: of what would open; with it the user learns when the open window shows an older version.
    bool canOpenNew(const QString &fileId, const QString &address = {}) const;
    // Of the window to whose opener devices connect. Another member's gives way to one that open() makes,
    // while it shows no device.
    bool canOpenForDevices(const QString &fileId, const std::function<void()> &open) const;
    // It is open, and out of sight until the connection to the class is back.
    bool comesBack(const QString &fileId) const;
    bool canOpenExtended(const QString &fileId, const QString &address = {}) const;
    bool checkExist(const QString &fileId, bool countSharedImage) const; // a minimised one stays so
    bool checkExistAndMoveTop(const QString &fileId) const; // false: there is no such window
    void showAll() const; // when all are minimised
    // Asks and closes what is open under this id, as its button does, and opens once it has gone for good.
    // False: not yet, or not at all. Then the open window comes forward.
    bool openInPlaceOf(const QString &fileId, const std::function<void()> &open,
        SharingWidget::CloseWay way = SharingWidget::Asked) const;

    QString takeOffItsWay(const QObject *resolver) const; // the id under which all members list its file
    void endWaiting(const QString &waitingId) const; // the file has opened

    // --- The new window. Opening may ask the user something: false when the window, or the class, has ended
    // meanwhile.

    bool openNewWindow(SharingWidget *window, const NewWindow &how, const Open &open);
    bool openNewExtendedWindow(SharingWidget *window, const NewWindow &how, const Open &open);

    // After it has opened: the state that a lesson package holds for it.
    void restoreFromPackage(const FileKey &key, const QString &fileId) const;
    void setShowPosition(SharingWidget *window) const; // at the cursor, in an electronic classroom
    void bindSharingWidgetSignal(SharingWidget *window) const; // the client hears when it closes
    // A file that was opened from a page of the learning management system covers that page meanwhile.
    void maskLmsWindowFor(SharingWidget *window, const QSharedPointer<OpaqueCommonPod> &context) const;

private:
    void bringForward(SharingWidget *window) const;
    void tellIfOutdated(const SharingWidget *window, const QString &address) const;
    bool fill(SharingWidget *window, const NewWindow &how, const Open &open);

    SharingWidgetMgr *const m_manager;
};
