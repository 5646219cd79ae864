/*
 * Turns a window's state into the bytes the class shares, and takes such bytes back in. A status
 * is a head with type, z-index, area, sizes, texts and opener, followed by a tail that the
 * window's kind writes and reads. Outgoing messages pass sendSharingInfo, which fills in the bytes
 * and asks changesIn what is new. Incoming ones pass restoreStatusFromByteArray or mergeOvertaken,
 * then takeChanges for the head and readContent for the tail. Both directions compare with
 * m_shared, the states known from the class. Window statuses leave only after startSharing has set
 * m_canSendStatus, and not after a close was sent.
 */
#include "sharingwidget.h"

#include "common/statusbytes.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>
#include <mole/windowhead.h>

#include <QDateTime>
#include <QDebug>
#include <QScopedValueRollback>

namespace {

// Written into each extension status. A status with another version is accepted, but its minimised
// flag is not read.
constexpr int ExtensionVersion = 1;
constexpr quint64 TextStatusFileId = 1000084;

// Counted in QString's 16-bit units, not in UTF-8 bytes.
constexpr int LongestName = 255;

// The view has no closing zero, so its size is passed. The result is a copy and may outlive the
// bytes that the view points into.
QString toText(std::string_view utf8)
{
    return QString::fromUtf8(utf8.data(), int(utf8.size()));
}

bool isKnownWindow(const MOLE::WindowHead &head)
{
    return head.size > 0 && WindowFactory::isKnown(head.type);
}

// Undoes the shift that saveStatusToByteArray adds, since members may have different offsets. A y
// of 100 under an offset of 50 is sent as 150, and a receiver with an offset of 30 places it at
// 120.
QRect areaOf(const MOLE::WindowHead &head, int classroomTop)
{
    return {head.left, head.top - classroomTop, head.width, head.height};
}

uint zIndexOf(const MOLE::WindowHead &head)
{
    return qMin(head.zIndex, SharingWidget::HighestZIndex);
}

} // namespace

void SharingWidget::setFileId(const QString &id)
{
    // The first id stays for the window's life. Later statuses call this too and change nothing.
    if (!fileId().isEmpty())
        return;
    setObjectName(id);
    setThumbnail(QPixmap());
    updatePainterInfo();
}

void SharingWidget::setFilename(QString name)
{
    name.truncate(LongestName);
    // The first name is no renaming. The comparison comes after the cut, so an overlong name that
    // arrives again is not taken for a new one.
    const bool isRenamed = !m_filename.isEmpty() && m_filename != name;
    m_filename = name;
    setTitleText(name);
    updatePainterInfo();
    if (isRenamed)
        m_widgetMgr->updateRestoreBtn(); // and the list of what is open
}

// --- Window status

QByteArray SharingWidget::saveStatusToByteArray(MOLE::MoleType type)
{
    // Types other than Palette carry edits of the content, without a head or a tail.
    if (type != MOLE::Palette)
        return writeEdits(type);

    StatusWriter status;
    // The order is the format that MOLE::WindowHead reads, and peekWidgetType relies on the type
    // being first. A field moved here must move for all readers.
    status.int32(m_widgetType)
        .uint32(m_zIndex)
        .int32(m_area.x())
        .int32(m_area.y() + m_widgetMgr->getClassroomTopOffSet())
        .int32(m_area.width())
        .int32(m_area.height())
        .int32(qMin(m_originalSize.width(), MOLE::WindowHead::LargestContent))
        .int32(qMin(m_originalSize.height(), MOLE::WindowHead::LargestContent))
        .text(fileId())
        .text(filename().left(LongestName)) // a page may have any title
        .uint64(m_openerUid);
    // The tail follows the head without a separator. Readers find it by cutting off head.size
    // bytes.
    writeTail(status);
    return status.data();
}

// On success data keeps only what follows the head. False means that the head or the kind's part
// was damaged; with a damaged head the window stays untouched and data is emptied.
bool SharingWidget::restoreStatusFromByteArray(
    QByteArray &data, quint64 sourceUid, MOLE::MoleType type, const MOLE::StatusFacts &facts)
{
    if (type != MOLE::Palette) {
        readEdits(data, sourceUid, type);
        return true;
    }

    const QByteArray whole = data; // the head's texts lie in it
    const MOLE::WindowHead status(whole);
    if (!isKnownWindow(status)) {
        qWarning() << "SharingWidget: status dropped, it is damaged:" << data.size() << "bytes for"
                   << fileId();
        data.clear();
        return false;
    }
    data = whole.mid(status.size);

    // Asked before setFileId, which ends the state of having no id.
    const bool isFirst = fileId().isEmpty();
    // The type stays what the window was made for: the others' bytes don't change its class.
    setFileId(toText(status.fileId));
    // takeChanges overwrites m_openerUid, so a takeover can only be noticed with the value from
    // before.
    const quint64 openerBefore = m_openerUid;
    const SharedStatus::Changes changes = takeChanges(status, data, facts);
    // Only an id with exactly one dash names a user's file: "12-34" goes to userFileIdOf, while
    // "12" and "12-34-5" give 0.
    m_fileKey.userFileId = fileId().count(QLatin1Char('-')) == 1 ? userFileIdOf(fileId()) : 0;

    // The first status always has its tail read, as the window has no content yet.
    if (!isFirst && !isTailWanted(data, changes, m_openerUid != openerBefore))
        return true;
    StatusReader tail(data);
    // Copied because the kind may close the window while it reads, and the warning below must not
    // touch a member then.
    const QString id = fileId();
    // m_isBack is used up by the first tail that is really read. A status that ends above leaves
    // it set for the next one.
    if (readContent(tail, {sourceUid, isFirst, std::exchange(m_isBack, false), facts}))
        return true;
    qWarning() << "SharingWidget: the kind's part of a status dropped, it is damaged:" << id;
    return false;
}

// Of a window that is open already.
bool SharingWidget::isTailWanted(
    const QByteArray &tail, SharedStatus::Changes changes, bool isTakenOver) const
{
    if (tail.isEmpty())
        return false;
    if (changes & StatusChanges::Content)
        return true;
    // Here the flags tell of something other than content, such as a move, so the tail counts only
    // where readsTailOfMoves says so. With no flags at all, the last line decides.
    if (changes && !readsTailOfMoves())
        return false;
    // What a member does just now, and has not sent yet, goes on. But a member who may not operate the window
    // sees it like the class.
    return isTakenOver || (!m_authority && m_shared.shows(tail));
}

bool SharingWidget::readContent(StatusReader &status, const Received &received)
{
    // If the window is deleted during readTail, self turns null and no member is used afterwards.
    const QPointer<SharingWidget> self(this); // the kind may ask something
    const bool hadPageForEach = hasPageForEach();
    const bool isTaken = readTail(status, received);
    if (!isTaken || !self)
        return isTaken;
    // In full screen who has looked at something else meanwhile would stay there.
    if (hadPageForEach && !hasPageForEach() && !isVisible())
        m_widgetMgr->refreshDisplay();
    return true;
}

void SharingWidget::restoreFromPackage(QByteArray status, quint64 ownerUid)
{
    // The status is taken by value because restoring consumes it. m_shared is cleared before and
    // after, so the package is neither compared with an earlier state nor kept as one that the
    // class has.
    const QPointer<SharingWidget> self(this); // the kind may ask something
    m_shared.forget();
    restoreStatusFromByteArray(status, ownerUid, MOLE::Palette);
    if (self)
        m_shared.forget();
}

void SharingWidget::onBasicBreakDown()
{
    if (KvoWebView *page = pageWithSound())
        page->SetAudioFlag(QCefWebPage::MutedAudio);
}

// Undoes the muting of onBasicBreakDown. The mark m_isBack then goes to the kind with the next
// tail that is read.
void SharingWidget::onBackInClass()
{
    if (KvoWebView *page = pageWithSound())
        page->SetAudioFlag(0);
    m_shared.forget();
    m_isBack = true;
}

// True while the class has not got the window, or while at least one of this member's statuses is
// still under way.
bool SharingWidget::isAheadOfClass()
{
    return !isKnownToClass() || countOnTheirWay() > 0;
}

// For a status of another member that crosses with own ones. It is dropped if its head is damaged,
// or if the window lives at its opener and the status names a different one.
void SharingWidget::mergeOvertaken(
    const QByteArray &status, quint64 sourceUid, const MOLE::StatusFacts &facts)
{
    const MOLE::WindowHead head(status);
    if (!isKnownWindow(head) || (livesAtOpener() && head.opener != m_openerUid))
        return;

    // A copy, taken before takeChanges enters the new status. mergeContent needs it to see what
    // the other member changed.
    const SharedStatus::State before = m_shared.heard(countOnTheirWay());
    const QByteArray content = status.mid(head.size);
    StatusReader tail(content);
    // With the Content flag their tail is read whole; without it, this member's content stands and
    // only their differences are worked in.
    if (!(takeChanges(head, content, facts) & StatusChanges::Content)) {
        mergeTail(tail);
        mergeContent(before, sourceUid);
        return;
    }
    readContent(tail, {sourceUid, false, false, facts});
}

// All get this member's content last, with what the other one has just changed as it was before.
void SharingWidget::mergeContent(const SharedStatus::State &before, quint64 sourceUid)
{
    constexpr int MostMerges = 5; // then the last status counts as it is
    const SharedStatus::State &theirs = m_shared.heard(countOnTheirWay());
    const int merge = m_shared.nextMerge(countOnTheirWay());
    // Nothing to merge if their tail is as before, and no sending for a member who isn't heard.
    // The fifth merge still runs, the sixth does not, so two members can't answer each other
    // without end.
    if (theirs.tail == before.tail || !isHeard() || merge > MostMerges)
        return;
    StatusWriter own;
    writeTail(own);
    // Own bytes are the base, and the difference between the two other tails is laid over them. If
    // that leaves the own bytes as they are, nothing needs to be sent.
    const QByteArray merged = own.merged(before.tail, theirs.tail);
    if (merged == own.data())
        return;

    // Their opener counts only if this member has not changed it: with 7 before, an own 7 becomes
    // their 9, but an own 8 stays.
    if (m_openerUid == before.opener)
        m_openerUid = theirs.opener;
    // The merged bytes must be read in first, because sendStatus writes the tail anew from the
    // window's state.
    StatusReader tail(merged);
    readContent(tail, {sourceUid, false, false, {}});
    sendStatus();
    m_shared.noteMerge(merge);
}

SharedStatus::Changes SharingWidget::takeChanges(
    const MOLE::WindowHead &status, const QByteArray &tail, const MOLE::StatusFacts &facts)
{
    const QRect area = areaOf(status, m_widgetMgr->getClassroomTopOffSet());
    const SharedStatus::Changes changes = m_shared.receive(
        {area, zIndexOf(status), tail, status.opener}, facts, countOnTheirWay(), readsTailOfMoves());
    // Opener, area and z-index come from m_shared and not from the status itself, so receive has
    // to run first.
    m_openerUid = m_shared.last().opener;
    if (!facts.changes
        || changes & StatusChanges::Content) { // who only moves it may not have heard of a new name
        setOriginalSize({status.originalWidth, status.originalHeight});
        setFilename(toText(status.fileName).left(LongestName));
        m_fileKey.fileName = filename();
    }
    standAsShared();
    return changes;
}

void SharingWidget::standAsShared()
{
    checkAreaChange(m_shared.last().area);
    checkZIndexChange(m_shared.last().zIndex);
}

void SharingWidget::moveTo(quint64 uid, uchar clientId)
{
    if (hasClosed())
        return;
    // The client id is part of the name that getMoleName builds, so both values must be set before
    // the status is sent.
    m_openerUid = uid;
    m_createClientID = clientId;
    sendStatus();
    m_widgetMgr->openAnew(this);
}

void SharingWidget::repeatStatus()
{
    // While the flag is set, changesIn calls repeat instead of send. The rollback restores it
    // however sendStatus ends.
    const QScopedValueRollback<bool> repeating(m_isRepeating, true);
    sendStatus();
}

void SharingWidget::sendNews()
{
    m_shared.expectNews();
    sendStatus();
}

bool SharingWidget::readsTailOfMoves() const
{
    // Without a model the answer is true; with a model but no command classroom state it is false.
    const QPointer<Model> model = Model::getInstance();
    return !model
        || (model->getCommandClassroomState() && model->getCommandClassroomState()->isSlaveClassroom());
}

bool SharingWidget::restoreStatusFromByteArray(QByteArray &data)
{
    // The name is the third field: "a*b*Lesson.pdf" gives "Lesson.pdf". Further fields are
    // ignored, and data stays as it was.
    const QStringList fields = QString::fromUtf8(data).split(QLatin1Char('*'));
    if (fields.size() < 3) {
        qWarning() << "SharingWidget: text status dropped, it names no file";
        return false;
    }
    setFilename(fields.at(2));
    m_fileKey.userFileId = TextStatusFileId;
    m_fileKey.fileName = filename();
    return true;
}

// Looks at the head alone; damage in the kind's part only shows when readContent reads it.
bool SharingWidget::isValidStatus(const QByteArray &status)
{
    return isKnownWindow(MOLE::WindowHead(status));
}

QString SharingWidget::peekFileId(const QByteArray &status)
{
    return toText(MOLE::WindowHead(status).fileId);
}

SharingWidget::WidgetType SharingWidget::peekWidgetType(const QByteArray &status)
{
    return WidgetType(StatusReader(status).int32());
}

// 0 stands for a damaged status or an unknown kind of window.
quint64 SharingWidget::peekOpener(const QByteArray &status)
{
    const MOLE::WindowHead head(status);
    return isKnownWindow(head) ? head.opener : 0;
}

// --- Extension status

QByteArray SharingWidget::saveExtensionStatusToByteArray()
{
    return StatusWriter().text(fileId()).uint8(ExtensionVersion).boolean(m_minimum).data();
}

bool SharingWidget::restoreExtensionStatusFromByteArray(QByteArray &data, bool silent)
{
    StatusReader status(data);
    const QString id = status.text();
    const int version = status.uint8();
    // The flag is read only for the known version, as another one may have a different layout. One
    // ok() after all reads covers them together.
    const bool minimum = version == ExtensionVersion && status.boolean();
    if (!status.ok()) {
        qWarning() << "SharingWidget: extension status dropped, it is cut short:" << fileId();
        return false;
    }
    data = status.rest();

    // Another id is only logged; the status still counts for this window.
    if (id != fileId())
        qInfo() << "file id error" << id << fileId();
    if (version != ExtensionVersion)
        return true;

    // Must come before setMinimum, since m_minimum still has to show whether the window is
    // changing.
    if (minimum && !m_minimum && !silent)
        m_widgetMgr->minmizeAnimation(this, false);
    setMinimum(minimum);
    return true;
}

// --- Sending

QString SharingWidget::getMoleName(MOLE::MoleType type)
{
    if (type != MOLE::Palette)
        return MOLE::coursewareName(fileId());
    if (isExpansionScreen())
        return MOLE::extendedStatusName(m_fileKey.expansionScreenNo, fileId(), m_createClientID);
    return MOLE::statusName(fileId(), m_createClientID);
}

void SharingWidget::sendSharingInfo(MOLE::MoleType type, bool isLocalDeliver, bool close, bool forceUid)
{
    if (!m_sharingEnabled)
        return;
    qInfo() << type << m_closeSent << m_canSendStatus << metaObject()->className();
    // Holds back window statuses only; other types may leave before startSharing and after the
    // close.
    if (type == MOLE::Palette && (m_closeSent || !m_canSendStatus))
        return;

    MOLE::SharingMsg message;
    message.moleName = getMoleName(type);
    message.moleType = type;
    message.isLocalDeliver = isLocalDeliver;
    // An opener of 0 means none is known, and this member's own id takes its place.
    if (forceUid || isExpansionScreen())
        message.uid = m_openerUid ? m_openerUid : KvoEngine::CoreEngine::instance()->userId();
    if (type == MOLE::Footpath)
        message.extra.insert(0, close ? 1 : 0);
    if (close) {
        // Once set it stays set, so no window status can follow the close and open the window
        // again for others.
        m_closeSent = m_closeSent || type == MOLE::Palette;
    } else {
        // Before the bytes are written, because they contain m_zIndex.
        if (type == MOLE::Palette)
            m_widgetMgr->keepZIndexesLow();
        m_sendSharingTimestamp = QDateTime::currentMSecsSinceEpoch();
        message.data = saveStatusToByteArray(type);
    }
    // Needs the finished bytes, from which it cuts the tail. A close has none and gets no flags.
    message.changes = changesIn(message);
    emit sendSharingMsg(message);
}

std::optional<SharedStatus::Changes> SharingWidget::changesIn(const MOLE::SharingMsg &message)
{
    // Extended windows have one member who operates them.
    const bool isForAll = message.moleType == MOLE::Palette && !isExpansionScreen();
    if (!isForAll || message.data.isEmpty() || !m_widgetMgr->mayOperate() || !m_widgetMgr->mayTell(*this))
        return std::nullopt;
    // The same form that takeChanges builds for received statuses: the area without the
    // classroom's offset, and the tail without the head. Otherwise equal states would look
    // different.
    const SharedStatus::State state{
        m_area, m_zIndex, message.data.mid(MOLE::WindowHead(message.data).size), m_openerUid};
    return m_isRepeating ? m_shared.repeat(state, countOnTheirWay())
                         : m_shared.send(state, countOnTheirWay(), readsTailOfMoves());
}

// Goes straight to the model, past the conditions of sendSharingInfo, and marks the status as
// changed content.
void SharingWidget::sendLastWords(MOLE::MoleType type)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;
    if (type == MOLE::Palette)
        model->sendChangedStatus(getMoleName(type), saveStatusToByteArray(type), 0, StatusChanges::Content);
    else
        model->sendFootpath(getMoleName(type), saveStatusToByteArray(type), true);
}

// Statuses that not all members have yet.
int SharingWidget::countOnTheirWay()
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->countOnTheirWay(getMoleName(MOLE::Palette)) : 0;
}

bool SharingWidget::isHeard()
{
    return m_widgetMgr->hasAuthority() && m_widgetMgr->mayTell(*this);
}

// Not the opposite of isHeard: if mayTell refuses the window, both are false.
bool SharingWidget::lacksAuthority()
{
    return m_widgetMgr->mayTell(*this) && !m_widgetMgr->hasAuthority();
}

void SharingWidget::startSharing()
{
    m_canSendStatus = true;
    // Opened by this member, and nobody else has it yet.
    const bool isMineAlone = m_sharingEnabled && isMyOpen() && !isKnownToClass();
    if (isMineAlone && lacksAuthority()) {
        // This member's authority was taken while the content loaded, and the window could not be closed
        // here. Not at once: the content's own functions still run.
        QMetaObject::invokeMethod(this, &SharingWidget::closeUnheard, Qt::QueuedConnection);
        return;
    }
    // Only works after m_canSendStatus was set above, as sendSharingExtensionInfo checks it too.
    if (m_minimum) // since a time when nobody could be told
        sendSharingExtensionInfo(false);
    sendStatus();
}

void SharingWidget::sendSharingExtensionInfo(bool close)
{
    if (!m_sharingEnabled)
        return;
    qInfo() << m_closeSent << m_canSendStatus;
    if (m_closeSent || !m_canSendStatus)
        return;

    MOLE::SharingMsg message;
    message.moleName = MOLE::extensionName(fileId());
    // A message without data is the close.
    if (!close)
        message.data = saveExtensionStatusToByteArray();
    emit sendSharingMsg(message);
}
