#include "sharingwidget.h"

#include "common/statusbytes.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoCoreEngine/coreengine.h>
#include <LinkEngine/model.h>
#include <mole/molename.h>

#include <QDateTime>
#include <QDebug>
#include <QMetaEnum>
#include <QScopedValueRollback>

namespace {

constexpr int FileIdOffset = 32; // behind the fixed numbers
constexpr int ExtensionVersion = 1;
constexpr quint64 TextStatusFileId = 1000084;

// Reference units: a classroom is 1280 wide, nothing real reaches this far.
constexpr int FarthestPlace = 10000;
constexpr int LargestContent = 1000000;
constexpr int LongestName = 255;

struct BaseStatus
{
    explicit BaseStatus(StatusReader &status);

    bool isPlausible() const;
    QRect area(int classroomTop) const { return {left, top - classroomTop, width, height}; }

    int widgetType;
    uint zIndex;
    int left, top, width, height; // without a size -1: the window gives itself one
    int originalWidth, originalHeight; // -1: unknown
    QString fileId;
    QString fileName;
    quint64 openerUid;
};

BaseStatus::BaseStatus(StatusReader &status)
    : widgetType(status.int32())
    , zIndex(qMin(status.uint32(), SharingWidget::HighestZIndex))
    , left(status.int32())
    , top(status.int32())
    , width(status.int32())
    , height(status.int32())
    , originalWidth(status.int32())
    , originalHeight(status.int32())
    , fileId(status.text())
    , fileName(status.text().left(LongestName))
    , openerUid(status.uint64())
{ }

bool BaseStatus::isPlausible() const
{
    const auto within = [](int value, int least, int most) { return value >= least && value <= most; };
    const bool isKnown = QMetaEnum::fromType<SharingWidget::WidgetType>().valueToKey(widgetType)
        || WindowFactory::isKnown(widgetType);
    return isKnown && within(left, -FarthestPlace, FarthestPlace)
        && within(top, -FarthestPlace, FarthestPlace) && within(width, -1, FarthestPlace)
        && within(height, -1, FarthestPlace) && within(originalWidth, -1, LargestContent)
        && within(originalHeight, -1, LargestContent);
}

QByteArray tailOf(const QByteArray &status)
{
    StatusReader reader(status);
    const BaseStatus base(reader);
    return reader.rest();
}

} // namespace

void SharingWidget::setFileId(const QString &id)
{
    if (!fileId().isEmpty())
        return;
    setObjectName(id);
    setThumbnail(QPixmap());
    updatePainterInfo();
}

void SharingWidget::setFilename(QString name)
{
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
    if (type != MOLE::Palette)
        return writeEdits(type);

    StatusWriter status;
    status.int32(m_widgetType)
        .uint32(m_zIndex)
        .int32(m_area.x())
        .int32(m_area.y() + m_widgetMgr->getClassroomTopOffSet())
        .int32(m_area.width())
        .int32(m_area.height())
        .int32(qMin(m_originalSize.width(), LargestContent))
        .int32(qMin(m_originalSize.height(), LargestContent))
        .text(fileId())
        .text(filename())
        .uint64(m_openerUid);
    writeTail(status);
    return status.data();
}

bool SharingWidget::restoreStatusFromByteArray(QByteArray &data, quint64 sourceUid, MOLE::MoleType type)
{
    if (type != MOLE::Palette) {
        readEdits(data, sourceUid, type);
        return true;
    }

    StatusReader reader(data);
    const BaseStatus status(reader);
    if (!reader.ok() || !status.isPlausible()) {
        qWarning() << "SharingWidget: status dropped, it is damaged:" << data.size() << "bytes for"
                   << fileId();
        data.clear();
        return false;
    }
    data = reader.rest();

    const bool isFirst = fileId().isEmpty();
    // The type stays what the window was made for: the others' bytes don't change its class.
    setOriginalSize({status.originalWidth, status.originalHeight});
    setFileId(status.fileId);
    setFilename(status.fileName);
    const bool isTakenOver = std::exchange(m_openerUid, status.openerUid) != status.openerUid;
    const QRect area = status.area(m_widgetMgr->getClassroomTopOffSet());
    const SharedStatus::Changes changes = takeChanges({area, status.zIndex, data});
    m_fileKey.userFileId = fileId().count(QLatin1Char('-')) == 1 ? userFileIdOf(fileId()) : 0;
    m_fileKey.fileName = filename();

    if (!isFirst && !isTailWanted(data, changes, isTakenOver))
        return true;
    StatusReader tail(data);
    const QString id = fileId();
    if (readTail(tail, {sourceUid, isFirst, std::exchange(m_isBack, false)}))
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
    if (changes && !readsTailOfMoves())
        return false;
    // What a member does himself just now, and has not sent yet, goes on; but who may not operate the window
    // sees it like the class.
    return isTakenOver || (!m_authority && m_shared.shows(tail));
}

void SharingWidget::restoreFromPackage(QByteArray status, quint64 ownerUid)
{
    const QPointer<SharingWidget> self(this); // the kind may ask something
    m_shared.forget();
    restoreStatusFromByteArray(status, ownerUid, MOLE::Palette);
    if (self)
        m_shared.forget();
}

void SharingWidget::onBackInClass()
{
    m_shared.forget();
    m_isBack = true;
}

bool SharingWidget::isAheadOfClass()
{
    const bool isKnown = isExpansionScreen() || !m_shared.last().area.isNull();
    return !isKnown || countOnTheirWay() > 0;
}

void SharingWidget::mergeOvertaken(const QByteArray &status, quint64 sourceUid)
{
    StatusReader reader(status);
    const BaseStatus base(reader);
    if (!reader.ok() || !base.isPlausible() || (livesAtOpener() && base.openerUid != m_openerUid))
        return;

    const QRect area = base.area(m_widgetMgr->getClassroomTopOffSet());
    if (!(takeChanges({area, base.zIndex, reader.rest()}) & StatusChanges::Content))
        return;
    m_openerUid = base.openerUid; // else this member's own status, which comes later, names him
    readTail(reader, {sourceUid, false, false});
}

SharedStatus::Changes SharingWidget::takeChanges(const SharedStatus::State &status)
{
    const SharedStatus::Changes changes
        = m_shared.receive(status, StatusChanges::current(), countOnTheirWay(), readsTailOfMoves());
    standAsShared();
    return changes;
}

void SharingWidget::standAsShared()
{
    checkAreaChange(m_shared.last().area);
    checkZIndexChange(m_shared.last().zIndex);
}

void SharingWidget::repeatStatus()
{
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
    const QPointer<Model> model = Model::getInstance();
    return !model
        || (model->getCommandClassroomState() && model->getCommandClassroomState()->isSlaveClassroom());
}

bool SharingWidget::restoreStatusFromByteArray(QByteArray &data)
{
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

bool SharingWidget::isValidStatus(const QByteArray &status)
{
    StatusReader reader(status);
    const BaseStatus base(reader);
    return reader.ok() && base.isPlausible();
}

QString SharingWidget::peekFileId(const QByteArray &status)
{
    return StatusReader(status.mid(FileIdOffset)).text();
}

SharingWidget::WidgetType SharingWidget::peekWidgetType(const QByteArray &status)
{
    return WidgetType(StatusReader(status).int32());
}

quint64 SharingWidget::peekOpener(const QByteArray &status)
{
    StatusReader reader(status);
    const BaseStatus base(reader);
    return reader.ok() && base.isPlausible() ? base.openerUid : 0;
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
    const bool minimum = version == ExtensionVersion && status.boolean();
    if (!status.ok()) {
        qWarning() << "SharingWidget: extension status dropped, it is cut short:" << fileId();
        return false;
    }
    data = status.rest();

    if (id != fileId())
        qInfo() << "file id error" << id << fileId();
    if (version != ExtensionVersion)
        return true;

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
    qInfo() << "SharingWidget::sendSharingInfo" << type << m_closeSent << m_canSendStatus << m_widgetType;
    if (type == MOLE::Palette && (m_closeSent || !m_canSendStatus))
        return;

    MOLE::SharingMsg message;
    message.moleName = getMoleName(type);
    message.moleType = type;
    message.isLocalDeliver = isLocalDeliver;
    if (forceUid || isExpansionScreen())
        message.uid = m_openerUid ? m_openerUid : KvoEngine::CoreEngine::instance()->userId();
    if (type == MOLE::Footpath)
        message.extra.insert(0, close ? 1 : 0);
    if (close) {
        m_closeSent = m_closeSent || type == MOLE::Palette;
    } else {
        if (type == MOLE::Palette)
            m_widgetMgr->keepZIndexesLow();
        m_sendSharingTimestamp = QDateTime::currentMSecsSinceEpoch();
        message.data = saveStatusToByteArray(type);
    }
    const StatusChanges said(changesIn(message));
    emit sendSharingMsg(message);
}

std::optional<SharedStatus::Changes> SharingWidget::changesIn(const MOLE::SharingMsg &message)
{
    // Extended windows have one member who operates them.
    const bool isForAll = message.moleType == MOLE::Palette && !isExpansionScreen();
    if (!isForAll || message.data.isEmpty() || !m_widgetMgr->mayOperate())
        return std::nullopt;
    const SharedStatus::State state{m_area, m_zIndex, tailOf(message.data)};
    return m_isRepeating ? m_shared.repeat(state, countOnTheirWay())
                         : m_shared.send(state, countOnTheirWay(), readsTailOfMoves());
}

// Statuses that not all members have yet.
int SharingWidget::countOnTheirWay()
{
    const QPointer<Model> model = Model::getInstance();
    return model ? model->countOnTheirWay(getMoleName(MOLE::Palette)) : 0;
}

void SharingWidget::startSharing()
{
    m_canSendStatus = true;
    if (m_minimum) // since a time when nobody could be told
        sendSharingExtensionInfo(false);
}

void SharingWidget::sendSharingExtensionInfo(bool close)
{
    if (!m_sharingEnabled)
        return;
    qInfo() << "SharingWidget::sendSharingExtensionInfo" << m_closeSent << m_canSendStatus;
    if (m_closeSent || !m_canSendStatus)
        return;

    MOLE::SharingMsg message;
    message.moleName = MOLE::extensionName(fileId());
    if (!close)
        message.data = saveExtensionStatusToByteArray();
    emit sendSharingMsg(message);
}
