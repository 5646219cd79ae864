/*
 * Puts on its way to the class what this member's windows have to tell. The palette senders build
 * a name and a payload and end in sendSharingInfo(), which chooses the way by message type;
 * without authority or model nothing leaves there. In a classroom without server, deliverHere()
 * feeds local messages into the slots that otherwise receive from the class.
 * sendWidgetsGlobalInfo() stands apart and goes straight to the model.
 */
#include "common/windowids.h"
#include "dock.h"
#include "extendedwindows.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <KvoPainter/kvoxpainterbase.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <QJsonDocument>

#include <array>

// While the connection is lost the class goes on without the window. On the extended screen only one leads.
bool SharingWidgetMgr::mayTell(SharingWidget &window) const
{
    return !m_awaited.contains(&window) && !m_extended->isFollowed(&window);
}

void SharingWidgetMgr::sendSharingInfo(MOLE::SharingMsg &msg)
{
    const auto model = Model::getInstance();
    if (!m_authority || !model)
        return;

    if (msg.isLocalDeliver && model->isLocalClassroom()) {
        // The lambda keeps a copy, since the caller's msg may be gone by then. Waiting for the
        // event loop keeps the receiving slots from running inside the sender's call, and with
        // this as context nothing arrives after the manager is gone.
        QTimer::singleShot(0, this, [this, msg] { deliverHere(msg); });
        return;
    }

    qInfo() << "SharingWidgetMgr::sendSharingInfo"
            << "[" << msg.moleType << "]" << msg.moleName << msg.isLocalDeliver << msg.data.size();
    switch (msg.moleType) {
    case MOLE::Palette:
        if (msg.changes)
            model->sendChangedStatus(msg.moleName, msg.data, msg.uid, *msg.changes, msg.isLocalDeliver);
        else
            model->requestMolePalette(msg.moleName, msg.data, msg.uid, msg.isLocalDeliver, 0, true);
        break;
    case MOLE::Footpath:
        sendSteps(msg);
        break;
    case MOLE::AntMove:
        model->sendAntMove(msg.moleName, msg.data, msg.isLocalDeliver);
        break;
    }
}

void SharingWidgetMgr::sendSteps(const MOLE::SharingMsg &msg)
{
    KvoXPainterBase::sendBoardData(
        msg.moleName, {msg.data}, 0, uchar(msg.extra.value(0).toUInt()), msg.isLocalDeliver);
}

// A class without server brings nothing back: the manager gives itself what would have come.
void SharingWidgetMgr::deliverHere(const MOLE::SharingMsg &msg)
{
    if (msg.moleType == MOLE::Footpath) {
        // The slot wants the bare file id. The prefix is cut by its length, so the name has to
        // start with it.
        sharingInformSlot(msg.data, 0, msg.moleName.mid(MOLE::CoursewarePrefix.size()), msg.moleType);
    } else if (msg.moleType == MOLE::AntMove) {
        sharingInformSlot(msg.data, 0, msg.moleName.mid(MOLE::AntCavePrefix.size()), msg.moleType);
    } else {
        const MOLE::StatusName name = MOLE::splitStatusName(msg.moleName);
        if (name.kind == MOLE::StatusName::Extension) {
            sharingExtensionInformSlot(msg.data, 0, name.fileId, msg.moleType);
        } else if (name.kind == MOLE::StatusName::Window) {
            // Has to precede the status, as the facts are kept for the one that comes next.
            onStatusFacts({StatusChanges::Everything}); // a page wants its own state back
            sharingInformSlot(msg.data, 0, name.fileId, msg.moleType, name.creatorClientId);
        }
    }
}

QString SharingWidgetMgr::getMoleName(MOLE::MoleType type, const QString &fileId)
{
    return type == MOLE::Palette ? MOLE::statusName(fileId, 0) : MOLE::coursewareName(fileId);
}

void SharingWidgetMgr::sendPalette(const QString &name, const QByteArray &data, bool isLocalDeliver)
{
    MOLE::SharingMsg msg;
    msg.moleName = name;
    msg.data = data;
    msg.isLocalDeliver = isLocalDeliver;
    sendSharingInfo(msg);
}

void SharingWidgetMgr::sendExtendSharingInfo(const QStringList &fileIds, bool isMin)
{
    QByteArray status = QJsonDocument(QJsonArray::fromStringList(fileIds)).toJson(QJsonDocument::Compact);
    // Compact JSON escapes control characters, so the first zero byte marks its end. A list with
    // only the id a and isMin set gives the five characters ["a"] and then 0, 1, 1: eight bytes.
    status.append('\0').append('\1').append(isMin ? '\1' : '\0');
    sendPalette(MOLE::extensionName({}), status);
}

void SharingWidgetMgr::sendClearExtendSharingInfo(const QString &fileId)
{
    sendPalette(MOLE::extensionName(fileId), {});
}

void SharingWidgetMgr::sendCloseWebShareMole()
{
    // Empty data says that the window has closed.
    sendPalette(getMoleName(MOLE::Palette, WindowIds::Browser), {});
    sendPalette(getMoleName(MOLE::Palette, WindowIds::PracticeBrowser), {});
}

void SharingWidgetMgr::sendCloseMirrorMole()
{
    sendPalette(getMoleName(MOLE::Palette, WindowIds::Casting), {});
}

// Doesn't look at this member's authority: the callers have. While the line is broken the class's windows
// aren't known here.
void SharingWidgetMgr::sendWidgetsGlobalInfo()
{
    m_globalInfoTimer.stop();
    const auto model = Model::getInstance();
    if (!model || !model->isUpToDate())
        return;
    // The position gives the meaning: {1, 0} is full screen with the windows not all minimised.
    std::array<char, 2> state = {char(getFullScreen()), char(m_dock->isAllMinimized())};
    model->requestMolePalette(
        MOLE::globalDataName().toStdString(), state.size(), state.data(), false, false, 0);
}
