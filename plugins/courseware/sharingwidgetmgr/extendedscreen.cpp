// Windows on the classroom's extended screens: a list of their own, led by the teacher and followed by the
// others. The teacher's are made in open/, beside those for the classroom.

#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"
#include "windowfactory.h"

#include <KvoUtils/skizzepentracker.h>
#include <LessonRoom/clientexpansionmgr.h>
#include <LessonRoom/extendedscreenmgr.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <QTimer>

#include <algorithm>
#include <utility>

// Searches the windows that this member leads; those followed from others are kept in
// m_followedWidgets and are not found here.
SharingWidget *SharingWidgetMgr::findExtended(const QString &fileId) const
{
    const auto found = std::find_if(m_extendWidgets.begin(), m_extendWidgets.end(),
        [&fileId](const SharingWidget *window) { return window->fileId() == fileId; });
    return found == m_extendWidgets.end() ? nullptr : *found;
}

// More than a question: a window that is found is also brought forward through extendWidgetActive.
bool SharingWidgetMgr::checkExistExtendCourseware(const QString &fileId)
{
    SharingWidget *window = findExtended(fileId);
    if (window)
        emit extendWidgetActive(window);
    return window;
}

uint SharingWidgetMgr::highestExtended() const
{
    uint highest = 0;
    for (const SharingWidget *window : m_extendWidgets)
        highest = qMax(highest, window->zIndex());
    return highest;
}

void SharingWidgetMgr::setCurrentSharingWidgets(QWidget *widget)
{
    // Null, or a widget that is no SharingWidget, becomes null here and is passed on as such, so
    // no extended window is current any more.
    auto *window = qobject_cast<SharingWidget *>(widget);
    m_currentExtendWidget = window;
    SkizzePenTracker::instance()->setExtendedWidget(window);
    // The test for the list comes first, since it stops a null window before zIndex is called on
    // it. A window already on top sends nothing. With z-indexes 3 and 5, choosing the first makes
    // it 6.
    if (!m_extendWidgets.contains(window) || window->zIndex() == highestExtended())
        return;
    window->setZIndex(highestExtended() + 1); // the others turn to it too
    window->sendStatus();
}

// --- From the class

void SharingWidgetMgr::expansionSharingInformSlot(QByteArray data, uchar screenIndex, qulonglong sourceUid,
    QString moleFileId, MOLE::MoleType moleType, bool realTime, uchar clientID)
{
    const auto model = Model::getInstance();
    // Content shows that the class still has this window, so closeMissingExtended must not close
    // it after a reconnection.
    if (!data.isEmpty())
        m_awaitedExtended.remove(moleFileId);
    if (model && model->isTeacher(0)) { // he has the windows themselves, whoever has sent the last status
        // A status also counts as this client's own when the client that made the window is gone.
        // Say client 2 gets one marked 3: while 3 is online it is kept in m_extendedElsewhere for
        // a later takeover, and once 3 has left it is handled as if it were from here.
        const bool isOwn
            = clientID == model->getClientID() || !model->isOnline(Model::getLocalUserId(), clientID);
        if (isOwn || data.isEmpty())
            m_extendedElsewhere.remove(moleFileId);
        else
            m_extendedElsewhere.insert(moleFileId, {data, screenIndex, sourceUid, moleFileId, clientID});
        SharingWidget *window = findExtended(moleFileId);
        // A window comes back from a status that is not real-time, and just when none is here; one
        // that exists keeps its own state.
        if (isOwn && !realTime && !data.isEmpty() && !window)
            reopenExtended(data, screenIndex, moleFileId, clientID);
        else if (data.isEmpty() && window && !window->isAheadOfClass()) // he had closed it as his line broke
            onRemoteClose(window, sourceUid, moleFileId, moleType);
        return;
    }

    if (!data.isEmpty()) {
        fromExpansionBuffer(data, screenIndex, sourceUid, moleFileId, moleType, realTime, clientID);
    } else {
        // There may be no such window. onRemoteClose is then given null, and the extended screen
        // is not told to close anything.
        auto *window
            = qobject_cast<SharingWidget *>(ClientExpansionMgr::instance()->getExpansionWidget(moleFileId));
        onRemoteClose(window, sourceUid, moleFileId, moleType);
        if (window && moleType == MOLE::Palette)
            ClientExpansionMgr::instance()->expansionClose(moleFileId, false);
    }
}

void SharingWidgetMgr::onClientLeft(quint64 uid)
{
    constexpr int ShortBreakMs = 5000; // then it comes back for what it shows
    // The class scope is the timer's context, so if it is destroyed within the 5 seconds the
    // takeover does not run.
    if (uid == Model::getLocalUserId() && !m_extendedElsewhere.isEmpty())
        QTimer::singleShot(ShortBreakMs, m_classScope.get(), [this] { takeOverExtended(); });
}

// Nobody else could turn or close what a client of this teacher has left there.
void SharingWidgetMgr::takeOverExtended()
{
    const QPointer<Model> model = Model::getInstance();
    const quint64 uid = Model::getLocalUserId();
    if (!model || !model->isOnline(uid))
        return;
    // A copy, because the loop removes entries from the map.
    const QMap<QString, KejieInfo> shown = m_extendedElsewhere;
    for (const KejieInfo &info : shown) {
        // A client that is back after the break goes on leading, and its entry stays for the next
        // time it leaves.
        if (model->isOnline(uid, info.clientId))
            continue;
        m_extendedElsewhere.remove(info.moleFileId);
        if (!findExtended(info.moleFileId))
            reopenExtended(info.status, info.screenIndex, info.moleFileId, info.clientId);
    }
}

// The teacher's program has ended while the class went on with what he shows.
void SharingWidgetMgr::reopenExtended(
    QByteArray status, uchar screenIndex, const QString &fileId, uchar clientID)
{
    if (!canReceive())
        return;
    FileKey key;
    key.isExpansionScreen = true;
    key.expansionScreenNo = screenIndex;
    const QPointer<SharingWidget> window = describesWindow(status, fileId)
        ? createSharingWidget(SharingWidget::peekWidgetType(status), key)
        : nullptr;
    // Null has two causes: the status does not describe a window for this file, or no window could
    // be made for its type. The empty palette stands for a closed window, so the class does not
    // keep a status that nobody can open.
    if (!window) {
        sendPalette(MOLE::extendedStatusName(screenIndex, fileId, clientID), {}); // nobody else can close it
        return;
    }

    window->setWindowFlag(Qt::Tool);
    createConnections(window);
    window->setCreateClientID(clientID);
    // The connections and the creator's id are in place before the content is restored. Rights,
    // size and the handing over to the client wait until that has succeeded.
    if (!restoreNewWindow(window, status, Model::getLocalUserId(), MOLE::Palette))
        return;
    window->setAuthority(m_authority);
    window->setWidgetMinimumSize();
    window->handToClient();
}

void SharingWidgetMgr::fromExpansionBuffer(const QByteArray &data, uchar screenIndex, qulonglong sourceUid,
    const QString &moleFileId, MOLE::MoleType moleType, bool realTime, uchar clientID)
{
    if (!canReceive())
        return;
    if (moleFileId == MOLE::GlobalDataId) {
        receiveWidgetsGlobalInfo(data);
        return;
    }

    ClientExpansionMgr *screens = ClientExpansionMgr::instance();
    // A working copy: createNewExpansionWidget takes it by non-const reference, while
    // saveKejieInfo below is given the bytes as they came.
    QByteArray status = data;
    if (const QPointer<SharingWidget> window
        = qobject_cast<SharingWidget *>(screens->getExpansionWidget(moleFileId))) {
        const uint zIndex = window->zIndex();
        window->restoreStatusFromByteArray(status, sourceUid, moleType);
        // The QPointer is tested again in case restoring has destroyed the window. A z-index that
        // grew, say from 3 to 6, means that whoever leads has turned to this window, so the client
        // follows.
        if (window && window->zIndex() > zIndex)
            emit extendWidgetActive(window);
        return;
    }
    // A new window needs a palette status that describes it; other messages for a file without a
    // window are dropped.
    if (moleType != MOLE::Palette || !describesWindow(status, moleFileId))
        return;

    qInfo() << "777777: " << moleFileId << realTime;
    const int type = SharingWidget::peekWidgetType(status);
    SharingWidget *window = createNewExpansionWidget(type, status, sourceUid, moleType, realTime, clientID);
    if (!window)
        return;

    screens->saveKejieInfo(window->fileId(), data, screenIndex, sourceUid, moleFileId, clientID);
    QRect screen = screens->getExpansionScreenGeometry(m_classroom);
    // The window is placed first because showMaximized fills the screen it lies on. A screen whose
    // corner is at (1920, 0) gives a window at (1910, -10) of the same size.
    window->move(screen.center());
    window->setExpansionScreenIndex(screenIndex);
    window->setGeometry(screen.translated(-10, -10));
    window->showMaximized();
    window->hide(); // the extended screen shows it
}

SharingWidget *SharingWidgetMgr::createNewExpansionWidget(
    int type, QByteArray &data, quint64 sourceUid, MOLE::MoleType moleType, bool realTime, uchar clientID)
{
    FileKey key;
    key.isExpansionScreen = true;
    const QPointer<SharingWidget> window = createSharingWidget(type, key);
    if (!window)
        return nullptr;

    window->setWindowFlag(Qt::FramelessWindowHint);
    createConnections(window);
    window->setCreateClientID(clientID);
    // Restoring comes before expansionCreate, which is given the window's id and name.
    if (!restoreNewWindow(window, data, sourceUid, moleType))
        return nullptr;
    ClientExpansionMgr::instance()->expansionCreate(window->fileId(), window->filename(),
        WindowFactory::listType(type, window->filename()), window.data(), realTime);
    window->setAuthority(false); // who follows turns pages only while he reads freely
    // Pointers to destroyed windows have become null; they are swept out whenever a new window is
    // entered.
    m_followedWidgets.removeAll(nullptr);
    m_followedWidgets.append(window);
    return window;
}

SharingWidget *SharingWidgetMgr::createSharingWidget(int type, const FileKey &key)
{
    qInfo() << "777777: "
            << "SharingWidgetMgr::createSharingWidget";
    return WindowFactory::createExtended(type, key);
}

// --- A lost connection: the screen shows nothing until it is back

void SharingWidgetMgr::awaitExtended()
{
    // Both roles are noted. A followed window counts while it exists and has not closed; a status
    // that arrives later takes its id out again.
    for (const SharingWidget *window : qAsConst(m_extendWidgets))
        m_awaitedExtended.insert(window->fileId());
    for (const auto &window : qAsConst(m_followedWidgets)) {
        if (window && !window->hasClosed())
            m_awaitedExtended.insert(window->fileId());
    }
}

void SharingWidgetMgr::closeMissingExtended()
{
    ClientExpansionMgr *screens = ClientExpansionMgr::instance();
    // The set is emptied before the loop starts, so closing cannot disturb the walk. With A and B
    // awaited and a status received for A, B alone is left to close.
    for (const QString &fileId : std::exchange(m_awaitedExtended, {})) {
        SharingWidget *own = findExtended(fileId);
        // A window led here that is ahead of the class stays open, although the class has sent
        // nothing for it.
        if (own && own->isAheadOfClass())
            continue;
        onCloseWidget(own ? own : qobject_cast<SharingWidget *>(screens->getExpansionWidget(fileId)), false);
        ExtendedScreenMgr::instance().delOpenedExtend(fileId);
        screens->expansionClose(fileId, false);
    }
}

// --- Closing

void SharingWidgetMgr::closeExtended(SharingWidget *window)
{
    emit extendSharingClose(window);
}

void SharingWidgetMgr::clearExtendSharing()
{
    // The drawings are cleared before leaving, as leaveExtended empties the list.
    for (SharingWidget *window : qAsConst(m_extendWidgets))
        window->clearRemoteBlackboardData();
    leaveExtended();
}

// The class keeps them, with all that was drawn there.
void SharingWidgetMgr::leaveExtended()
{
    // Emptied so that a takeover still waiting for its timer finds nothing to reopen.
    m_extendedElsewhere.clear();
    // The loop relies on onCloseWidget taking the window out of the list; without that it would
    // not end.
    while (!m_extendWidgets.isEmpty())
        onCloseWidget(m_extendWidgets.first(), false);
}
