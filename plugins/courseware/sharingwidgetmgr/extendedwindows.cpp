/*
 * Keeps the windows on extended screens in step with the class, in two roles: m_windows holds
 * those that this member leads, m_followed those built from the statuses of others. Messages come
 * in through receive, where a leader reopens, replaces or closes windows and a follower goes on to
 * fromExpansionBuffer, which updates or builds one. When a client leaves or the leading role
 * changes, takeOver and standIn build windows anew from a status. Around a lost connection await
 * comes first, then the statuses that arrive, then closeMissing.
 */
#include "extendedwindows.h"

#include "common/classroles.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"
#include "windowfactory.h"

#include <KvoUtils/skizzepentracker.h>
#include <LessonRoom/extendedscreenmgr.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <QTimer>

#include <algorithm>
#include <utility>

static constexpr int ShortBreakMs = 5000; // of a client, which then comes back for what it shows

ExtendedWindows::ExtendedWindows(SharingWidgetMgr *manager)
    : m_manager(manager)
{ }

// --- Those that this member leads

SharingWidget *ExtendedWindows::find(const QString &fileId) const
{
    const auto found = std::find_if(m_windows.begin(), m_windows.end(),
        [&fileId](const SharingWidget *window) { return window->fileId() == fileId; });
    return found == m_windows.end() ? nullptr : *found;
}

// Although const, it has an effect: the client is told to bring the window that was found forward.
bool ExtendedWindows::checkExist(const QString &fileId) const
{
    SharingWidget *window = find(fileId);
    if (window)
        emit m_manager->extendWidgetActive(window);
    return window;
}

uint ExtendedWindows::highest() const
{
    uint highest = 0;
    for (const SharingWidget *window : m_windows)
        highest = qMax(highest, window->zIndex());
    return highest;
}

void ExtendedWindows::setCurrent(SharingWidget *window)
{
    m_current = window;
    SkizzePenTracker::instance()->setExtendedWidget(window);
    // Null and followed windows end here, before zIndex is called, so choosing a followed window
    // changes nothing for the class.
    if (!m_windows.contains(window) || window->zIndex() == highest())
        return;
    // One above the highest: with 4 and 7 open, choosing the first makes it 8.
    window->setZIndex(highest() + 1); // the others turn to it too
    window->sendStatus();
}

// --- From the class

void ExtendedWindows::receive(const QByteArray &data, uchar screenIndex, qulonglong sourceUid,
    const QString &moleFileId, MOLE::MoleType moleType, bool realTime, uchar clientID)
{
    const auto model = Model::getInstance();
    // The class still shows this file, so closeMissing has to leave it alone.
    if (!data.isEmpty())
        m_awaited.remove(moleFileId);
    if (model && (model->isTeacher(0) || m_standsIn)) { // the windows themselves are here
        // Statuses of a client that has gone are treated as this client's own, since no other
        // client of this teacher is there to lead the window. While that client is online its
        // status is just remembered in m_elsewhere.
        const bool isOwn
            = clientID == model->getClientID() || !model->isOnline(Model::getLocalUserId(), clientID);
        if (isOwn || data.isEmpty())
            m_elsewhere.remove(moleFileId);
        else
            m_elsewhere.insert(moleFileId, {data, screenIndex, sourceUid, moleFileId, clientID});
        SharingWidget *window = find(moleFileId);
        // Null and ahead of the class both give false, so a window with newer content survives a
        // closing message and is not replaced below.
        const bool isOutdated = window && !window->isAheadOfClass(); // if the teacher's line was broken
        if (data.isEmpty() && isOutdated)
            m_manager->onRemoteClose(window, sourceUid, moleFileId, moleType);
        // What follows may build a window, for which a closing, a live update or a status led by
        // another online client is no ground.
        if (data.isEmpty() || realTime || !isOwn)
            return;
        // Someone else sent the last status while the window here fell behind, so it is closed and
        // built again from that status. If the sender is this user, the window stays as it is.
        const bool hasAnotherLed = isOutdated && sourceUid != Model::getLocalUserId();
        if (hasAnotherLed)
            closeHere(window, moleFileId);
        if (hasAnotherLed || !window)
            reopen(data, screenIndex, moleFileId, clientID);
        return;
    }

    if (!data.isEmpty()) {
        fromExpansionBuffer(data, screenIndex, sourceUid, moleFileId, moleType, realTime, clientID);
    } else {
        // Null if the window was not built here; onRemoteClose is still called, but the screen's
        // own closing is left out.
        auto *window
            = qobject_cast<SharingWidget *>(ClientExpansionMgr::instance()->getExpansionWidget(moleFileId));
        m_manager->onRemoteClose(window, sourceUid, moleFileId, moleType);
        if (window && moleType == MOLE::Palette)
            ClientExpansionMgr::instance()->expansionClose(moleFileId, false);
    }
}

void ExtendedWindows::onClientLeft(quint64 uid)
{
    // Without remembered windows there is nothing to wait for. The class scope as context drops
    // the call if it is destroyed before the time is up.
    if (uid == Model::getLocalUserId() && !m_elsewhere.isEmpty())
        QTimer::singleShot(ShortBreakMs, m_manager->m_classScope.get(), [this] { takeOver(); });
}

// Nobody else could turn or close what a client of this teacher has left there.
void ExtendedWindows::takeOver()
{
    const QPointer<Model> model = Model::getInstance();
    const quint64 uid = Model::getLocalUserId();
    if (!model || !model->isOnline(uid))
        return;
    // reopen and remove work on the members, so the loop walks a copy.
    const QMap<QString, KejieInfo> shown = m_elsewhere;
    for (const KejieInfo &info : shown) {
        // The client has returned in the meantime and leads its window itself.
        if (model->isOnline(uid, info.clientId))
            continue;
        m_elsewhere.remove(info.moleFileId);
        if (!find(info.moleFileId))
            reopen(info.status, info.screenIndex, info.moleFileId, info.clientId);
    }
}

// An assistant leads while no teacher is there.
void ExtendedWindows::onMembersChanged()
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || model->isTeacher(0))
        return;
    // Stepping back is immediate, stepping in waits. The role is asked for again when the timer
    // fires, so a teacher who returns within the 5 seconds keeps the lead. Several timers may be
    // under way; standIn ignores a repeated value.
    if (!ClassRoles::leadsExtendedScreen())
        standIn(false);
    else if (!m_standsIn)
        QTimer::singleShot(ShortBreakMs, m_manager->m_classScope.get(),
            [this] { standIn(ClassRoles::leadsExtendedScreen()); });
}

// Each window is built anew: its controls differ.
void ExtendedWindows::standIn(bool on)
{
    const QPointer<Model> model = Model::getInstance();
    const bool isInClass = model && model->isOnline(Model::getLocalUserId(), model->getClientID());
    // The order matters: outside the class m_standsIn must keep its value, so the exchange comes
    // second. It returns the old value, and an unchanged role ends here without rebuilding.
    if (!isInClass || std::exchange(m_standsIn, on) == on)
        return;
    // A copy of guarded pointers, because closing and reopening change both lists and may destroy
    // windows that are still to come.
    QVector<QPointer<SharingWidget>> windows = m_followed;
    if (!on)
        windows = {m_windows.begin(), m_windows.end()};
    for (const QPointer<SharingWidget> &window : qAsConst(windows)) {
        if (!window || window->hasClosed())
            continue;
        // All that the new window needs is read before closeHere, after which the old one must not
        // be used.
        const QByteArray status = window->saveStatusToByteArray(MOLE::Palette);
        const QString fileId = window->fileId();
        const quint64 opener = window->openerUid();
        const uchar clientID = window->getCreateClientID();
        // The two kinds keep their screen in different places: fromExpansionBuffer sets it on a
        // followed window, reopen puts it in the file key of a led one.
        const uchar screen
            = uchar(on ? window->getExpansionScreenIndex() : window->getFileKey().expansionScreenNo);
        // Closed before the new one is built: fromExpansionBuffer looks the id up first and would
        // merely refresh a window still registered under it.
        closeHere(window, fileId);
        if (on)
            reopen(status, screen, fileId, clientID);
        else
            fromExpansionBuffer(status, screen, opener, fileId, MOLE::Palette, false, clientID);
    }
}

// The teacher's program has ended while the class went on with the windows.
void ExtendedWindows::reopen(QByteArray status, uchar screenIndex, const QString &fileId, uchar clientID)
{
    // Nothing is sent in this case, so the status that the class has is left untouched.
    if (!m_manager->canReceive())
        return;
    FileKey key;
    key.isExpansionScreen = true;
    key.expansionScreenNo = screenIndex;
    const QPointer<SharingWidget> window = SharingWidgetMgr::describesWindow(status, fileId)
        ? WindowFactory::createExtended(SharingWidget::peekWidgetType(status), key)
        : nullptr;
    // Either the status does not describe this file's window or none could be made for its type.
    // The empty data marks the window as closed for everyone.
    if (!window) {
        m_manager->sendPalette(
            MOLE::extendedStatusName(screenIndex, fileId, clientID), {}); // nobody else can close it
        return;
    }

    window->setWindowFlag(Qt::Tool);
    m_manager->createConnections(window);
    window->setCreateClientID(clientID);
    // If restoring fails the window gets neither rights nor size and is not handed to the client.
    if (!m_manager->restoreNewWindow(window, status, Model::getLocalUserId(), MOLE::Palette))
        return;
    window->setAuthority(m_manager->mayOperate());
    window->setWidgetMinimumSize();
    window->handToClient();
}

void ExtendedWindows::fromExpansionBuffer(const QByteArray &data, uchar screenIndex, qulonglong sourceUid,
    const QString &moleFileId, MOLE::MoleType moleType, bool realTime, uchar clientID)
{
    if (!m_manager->canReceive())
        return;
    // This id stands for data about the windows together, not for a file, so it must not reach the
    // search below.
    if (moleFileId == MOLE::GlobalDataId) {
        m_manager->receiveWidgetsGlobalInfo(data);
        return;
    }

    ClientExpansionMgr *screens = ClientExpansionMgr::instance();
    // The copy may be altered while a window is built from it; data itself is saved unchanged
    // further down.
    QByteArray status = data;
    if (const QPointer<SharingWidget> window
        = qobject_cast<SharingWidget *>(screens->getExpansionWidget(moleFileId))) {
        const uint zIndex = window->zIndex();
        window->restoreStatusFromByteArray(status, sourceUid, moleType);
        // Restoring can end the window's life, hence the second test. The client turns to it if
        // its z-index rose, and not for other changes.
        if (window && window->zIndex() > zIndex)
            emit m_manager->extendWidgetActive(window);
        return;
    }
    // With no window to update, a message other than a palette has nothing to act on.
    if (moleType != MOLE::Palette || !SharingWidgetMgr::describesWindow(status, moleFileId))
        return;

    qInfo() << "777777: " << moleFileId << realTime;
    const int type = SharingWidget::peekWidgetType(status);
    SharingWidget *window = createNewExpansionWidget(type, status, sourceUid, moleType, realTime, clientID);
    if (!window)
        return;

    screens->saveKejieInfo(window->fileId(), data, screenIndex, sourceUid, moleFileId, clientID);
    QRect screen = screens->getExpansionScreenGeometry(m_manager->getClassroom());
    // Position before showing: showMaximized takes the screen on which the window lies.
    window->move(screen.center());
    window->setExpansionScreenIndex(screenIndex);
    window->setGeometry(screen.translated(-10, -10));
    window->showMaximized();
    window->hide(); // the extended screen shows it
}

SharingWidget *ExtendedWindows::createNewExpansionWidget(
    int type, QByteArray &data, quint64 sourceUid, MOLE::MoleType moleType, bool realTime, uchar clientID)
{
    FileKey key;
    key.isExpansionScreen = true;
    const QPointer<SharingWidget> window = WindowFactory::createExtended(type, key);
    if (!window)
        return nullptr;

    // Entered before it is connected and restored, so isFollowed already answers true during both.
    // If restoring fails and the window is destroyed, its pointer turns null and goes at the next
    // sweep.
    m_followed.removeAll(nullptr);
    m_followed.append(window);
    window->setWindowFlag(Qt::FramelessWindowHint);
    m_manager->createConnections(window);
    window->setCreateClientID(clientID);
    if (!m_manager->restoreNewWindow(window, data, sourceUid, moleType))
        return nullptr;
    // The id and name are read from the window, so it has to be restored by now.
    ClientExpansionMgr::instance()->expansionCreate(window->fileId(), window->filename(),
        WindowFactory::listType(type, window->filename()), window.data(), realTime);
    window->setAuthority(false); // members who follow turn pages only while they read freely
    return window;
}

// --- A lost connection

void ExtendedWindows::await()
{
    for (const SharingWidget *window : qAsConst(m_windows))
        m_awaited.insert(window->fileId());
    for (const auto &window : qAsConst(m_followed)) {
        if (window && !window->hasClosed())
            m_awaited.insert(window->fileId());
    }
}

void ExtendedWindows::closeMissing()
{
    ClientExpansionMgr *screens = ClientExpansionMgr::instance();
    // What is left are files for which no content came since await. Taking the set over first
    // leaves m_awaited empty for the next break.
    for (const QString &fileId : std::exchange(m_awaited, {})) {
        SharingWidget *own = find(fileId);
        if (own && own->isAheadOfClass())
            continue;
        // The window may be null; closeHere still clears the file id in both screen managers.
        closeHere(own ? own : qobject_cast<SharingWidget *>(screens->getExpansionWidget(fileId)), fileId);
    }
}

// The id is passed separately because the window may be null, and may be gone after the first
// step.
void ExtendedWindows::closeHere(SharingWidget *window, const QString &fileId)
{
    m_manager->onCloseWidget(window, false);
    ExtendedScreenMgr::instance().delOpenedExtend(fileId);
    ClientExpansionMgr::instance()->expansionClose(fileId, false);
}

// --- Closing

void ExtendedWindows::add(SharingWidget *window)
{
    // The signal reaches the handlers of all windows added here, so each compares the target with
    // its own. As context object the window takes its connection with it.
    connect(m_manager, &IPptMgr::extendSharingClose, window, [this, window](QWidget *target) {
        if (target != window)
            return;
        const auto model = Model::getInstance();
        const QString fileId = window->fileId();
        // Logged in, onCloseTriggered takes over and the list is not touched here. Otherwise the
        // window is closed and struck off directly, by the id copied beforehand.
        if (model && model->isLogIn()) {
            window->onCloseTriggered();
            return;
        }
        window->close();
        m_windows.removeAll(window);
        ExtendedScreenMgr::instance().delOpenedExtend(fileId);
    });
    m_windows.append(window);
}

void ExtendedWindows::leave()
{
    m_elsewhere.clear();
    // Set directly, as standIn(false) would build the windows again as followed ones.
    m_standsIn = false;
    // Each round must shorten m_windows, which is left to onCloseWidget.
    while (!m_windows.isEmpty())
        m_manager->onCloseWidget(m_windows.first(), false);
}
