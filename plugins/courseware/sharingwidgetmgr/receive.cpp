#include "dock.h"
#include "extendedwindows.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoUtils/iclassroommgr.h>
#include <KvoUtils/skizzepentracker.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <utility>

namespace {

constexpr int GlobalInfoDelayMs = 200;
constexpr int MostFromOthers = 100; // far above what a class needs
constexpr int OldExamType = 21; // of members whose client is older than this one

} // namespace

void SharingWidgetMgr::connectMoleInform()
{
    Model *model = Model::getInstance();
    if (!model)
        return;
    connect(
        model, &Model::pptSharingInform, this, &SharingWidgetMgr::sharingInformSlot, Qt::UniqueConnection);
    connect(model, &Model::statusFactsInform, this, &SharingWidgetMgr::onStatusFacts, Qt::UniqueConnection);
    connect(model, &Model::pptExpansionSharingInform, this, &SharingWidgetMgr::expansionSharingInformSlot,
        Qt::UniqueConnection);
    connect(model, &Model::pptSharingExtensionInform, this, &SharingWidgetMgr::sharingExtensionInformSlot,
        Qt::UniqueConnection);
    connect(model, &Model::quitClassroomForSalve, m_extended.get(), &ExtendedWindows::onClientLeft,
        Qt::UniqueConnection);
    connect(model, &Model::onlineStateChanged, m_extended.get(), &ExtendedWindows::onMembersChanged,
        Qt::UniqueConnection);
    connect(model, &Model::statusOvertaken, this, &SharingWidgetMgr::onStatusOvertaken, Qt::UniqueConnection);
    connect(
        model, &Model::connectionChanged, this, &SharingWidgetMgr::onConnectionChanged, Qt::UniqueConnection);
    connect(model, &Model::signalShowLMSWhenHide, this, &SharingWidgetMgr::onShowLMSWhenHide,
        Qt::UniqueConnection);
}

bool SharingWidgetMgr::canReceive() const
{
    const IClassRoomMgr *classroom = getClassroomMgr();
    if (classroom && classroom->isClassroomOpened() && parentWidget())
        return true;
    qWarning() << "[wrong]: received ppt mole data when classroom is not open";
    return false;
}

// The class, or the next one, tells all of it from the beginning.
void SharingWidgetMgr::forgetStatuses()
{
    m_globalInfoReceived = false;
    m_globalInfoTimer.stop();
    m_dock->forgetExtensionStatuses();
}

// --- Windows in the classroom

void SharingWidgetMgr::onStatusFacts(const MOLE::StatusFacts &facts)
{
    m_nextFacts = facts;
}

void SharingWidgetMgr::sharingInformSlot(
    QByteArray data, qulonglong sourceUid, QString moleFileId, MOLE::MoleType moleType, uchar clientID)
{
    const auto others = SkizzePenTracker::instance()->followOthers();
    const MOLE::StatusFacts facts = std::exchange(m_nextFacts, {});
    if (!data.isEmpty())
        fromBuffer(data, sourceUid, moleFileId, moleType, clientID, facts);
    else
        onRemoteClose(getSharingWidget(moleFileId), sourceUid, moleFileId, moleType);
}

void SharingWidgetMgr::fromBuffer(const QByteArray &data, qulonglong sourceUid, const QString &moleFileId,
    MOLE::MoleType moleType, uchar clientID, const MOLE::StatusFacts &facts)
{
    if (!canReceive())
        return;
    if (moleFileId == MOLE::GlobalDataId) {
        receiveWidgetsGlobalInfo(data);
        return;
    }

    if (SharingWidget *window = moleType == MOLE::Palette ? m_awaited.find(moleFileId) : nullptr)
        m_awaited.bringBack(window);
    QByteArray status = data;
    if (SharingWidget *window = getSharingWidget(moleFileId)) {
        switch (moleType == MOLE::Palette ? rivalOf(window, status, clientID) : Rival::None) {
        case Rival::Leads:
            window->setCreateClientID(clientID);
            Q_FALLTHROUGH();
        case Rival::None:
            window->restoreStatusFromByteArray(status, sourceUid, moleType, facts);
            return;
        case Rival::GivesWay:
            window->sendNews(); // others may have heard of the other window last
            return;
        case Rival::Wins:
            if (describesWindow(status, moleFileId))
                replace(window, status, sourceUid, clientID, facts);
            return;
        }
    }
    if (moleType != MOLE::Palette || !describesWindow(status, moleFileId))
        return;
    if (m_windows.size() >= MostFromOthers) {
        qWarning() << "no room for another window:" << moleFileId;
        return;
    }

    qInfo() << "new window" << moleFileId;
    createNewWidget(status, sourceUid, clientID, facts);
}

// A new window takes its file id from the status: it has to be the one that the message names.
bool SharingWidgetMgr::describesWindow(const QByteArray &status, const QString &fileId)
{
    if (!fileId.isEmpty() && SharingWidget::isValidStatus(status)
        && SharingWidget::peekFileId(status) == fileId)
        return true;
    if (SharingWidget::peekWidgetType(status) == OldExamType)
        qInfo() << "oops hit deprecated logic";
    qWarning() << "no window status for" << fileId << "in" << status.size() << "bytes";
    return false;
}

// Two members may open the same window at the same moment. When each has what it shows, all keep that of the
// first in an order that they share.
SharingWidgetMgr::Rival SharingWidgetMgr::rivalOf(
    const SharingWidget *window, const QByteArray &status, uchar clientID)
{
    const quint64 uid = SharingWidget::peekOpener(status);
    const auto rival = std::make_pair(uid, clientID);
    const auto opener = std::make_pair(window->openerUid(), window->getCreateClientID());
    if (!window->livesAtOpener() || uid == 0 || rival == opener)
        return Rival::None;

    const auto model = Model::getInstance();
    const bool isOwn = window->isMyOpen() && window->isMyClient();
    const bool becomesOwn = model && rival == std::make_pair(Model::getLocalUserId(), model->getClientID());
    if (window->livesAtOthersToo() && !isOwn && !becomesOwn)
        return Rival::Leads;
    // Else the class has gone on meanwhile, or with somebody who has taken it over.
    const bool mayKeepIt = isOwn && window->getAuthority() && model && model->isUpToDate();
    return mayKeepIt && (opener < rival || !model->isOnline(uid, clientID)) ? Rival::GivesWay : Rival::Wins;
}

void SharingWidgetMgr::onStatusOvertaken(
    const QByteArray &status, qulonglong sourceUid, const QString &fileId, const MOLE::StatusFacts &facts)
{
    if (SharingWidget *window = getSharingWidget(fileId))
        window->mergeOvertaken(status, sourceUid, facts);
}

// --- Whether a window is minimised

void SharingWidgetMgr::sharingExtensionInformSlot(QByteArray data, qulonglong, QString fileId, MOLE::MoleType)
{
    const auto others = SkizzePenTracker::instance()->followOthers();
    if (data.isEmpty()) {
        m_dock->takeExtensionStatus(fileId);
        updateRestoreBtn();
        return;
    }
    if (!canReceive())
        return;

    if (SharingWidget *window = getSharingWidget(fileId)) {
        window->restoreExtensionStatusFromByteArray(data, false);
    } else {
        qInfo() << "sharingWidget is null" << fileId;
        m_dock->keepExtensionStatus(fileId, data);
    }
    updateRestoreBtn();
}

void SharingWidgetMgr::applyWaitingExtension(SharingWidget *window)
{
    QByteArray received = m_dock->takeExtensionStatus(window->fileId());
    if (!received.isEmpty())
        window->restoreExtensionStatusFromByteArray(received, false);

    QByteArray stored = m_package.takeExtension(window->fileId());
    if (!stored.isEmpty()) {
        window->restoreExtensionStatusFromByteArray(stored, false);
        window->sendSharingExtensionInfo(false);
    }
}

// --- The state of all windows: full screen, minimised

// Full screen ends with the last window. The member who closes that one says so. But when two members close
// the last two windows at once neither does, and a third one who opens a window meanwhile would stay in full
// screen.
void SharingWidgetMgr::initGlobalInfoTimer()
{
    m_globalInfoTimer.setSingleShot(true);
    m_globalInfoTimer.setInterval(GlobalInfoDelayMs);
    connect(&m_globalInfoTimer, &QTimer::timeout, this, [this] {
        if (m_authority)
            sendWidgetsGlobalInfo();
    });
}

void SharingWidgetMgr::receiveWidgetsGlobalInfo(const QByteArray &data)
{
    m_globalInfoTimer.stop();
    setFullScreen(data.size() > 0 && data.at(0), false);
    setWidgetMinimize(data.size() > 1 && data.at(1), false, false, false);
    if (m_globalInfoReceived)
        return;
    m_globalInfoReceived = true;
    emit receiveWidgetsGlobalInfoFinish();
}
