#include "sharingwidget.h"

#include "common/boardfile.h"
#include "common/classroles.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoPainter/boardtools.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <LessonRoom/clientexpansionmgr.h>
#include <LinkEngine/model.h>
#include <LinkEngine/moledatamanagerli.h>

namespace {

constexpr int SendAndReceive = 3;

// The board of the window or of one of its pages. Other windows of the same file only begin alike.
bool isBoardOf(const QString &windowBoard, const QString &name)
{
    if (name == windowBoard)
        return true;
    bool isPage = false;
    name.mid(windowBoard.size() + 1).toUInt(&isPage);
    return isPage && name.startsWith(windowBoard + QLatin1Char('-'));
}

} // namespace

KvoPainterBase::KvoPainter *SharingWidget::getWhiteBoard() const
{
    return m_whiteBoard;
}

void SharingWidget::createWhiteBoard(QWidget *parent, const QSizeF &logicalSize, int resizeMode)
{
    if (WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::PressedOn))
        BoardTools::instance()->setOwnTool(this); // none
    m_whiteBoard = KvoXPainterBase::factoryNew(
        parent, logicalSize.width(), logicalSize.height(), 1, resizeMode, true, 0);
    m_whiteBoard->setObjectName(QStringLiteral("white board of ppt."));
    m_whiteBoard->setExpansionScreen(isExpansionScreen());
    m_whiteBoard->setClassroomBoard(true);
    m_whiteBoard->setEClassroomMode(m_widgetMgr->isEClassroomMode());
    if (const QPointer<Model> model = Model::getInstance())
        m_whiteBoard->setSynchronized(!model->isLocalClassroom());
    setWhiteBoardEnabled(true);
    connect(m_whiteBoard, &KvoPainterBase::KvoPainter::dataModified, this, [this] {
        if (isExpansionScreen())
            ClientExpansionMgr::instance()->expansionChanged(fileId());
    });

    if (parent)
        m_whiteBoard->resize(parent->size());
    m_widgetMgr->offerWhiteBoard(m_whiteBoard);
    m_whiteBoard->setParent(parent);
    m_whiteBoard->raise();
    updatePainterInfo();
}

void SharingWidget::setWhiteBoardEnabled(bool enabled)
{
    const bool onlyWatches = isExpansionScreen() && !ClassRoles::leadsExtendedScreen();
    m_whiteBoardEnabled = enabled && !onlyWatches;
    if (m_whiteBoard)
        m_whiteBoard->setEditable(m_whiteBoardEnabled);
}

void SharingWidget::regWhiteBoard()
{
    if (!m_whiteBoard)
        return;
    m_whiteBoardName = boardName();
    m_whiteBoard->registerBoardName(m_whiteBoardName, SendAndReceive, true);
}

QString SharingWidget::boardName() const
{
    return boardNameOf(isExpansionScreen() ? fileId().section(QLatin1Char('_'), 0, 0) : fileId());
}

void SharingWidget::unRegWhiteBoard()
{
    if (m_whiteBoard)
        m_whiteBoard->unregisterBoardName();
}

void SharingWidget::clearWhiteBoard()
{
    if (m_whiteBoard)
        m_whiteBoard->clearStrokes();
}

bool SharingWidget::losesWriting() const
{
    const KvoPainterBase::KvoPainter *board = getWhiteBoard();
    if (!board || m_leavesBoard)
        return false;
    if (!board->isBoardEmpty())
        return true;
    // Of the other pages the class also keeps what was rubbed out again. Those that showed here are known.
    const QStringList boards = boardsInClass();
    return std::any_of(boards.begin(), boards.end(), [board](const QString &name) {
        static const QByteArray nothing = KvoXPainterBase::fingerprint({});
        return board->fingerprint(name) != nothing;
    });
}

QStringList SharingWidget::boardsInClass() const
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return {};
    const QString name = boardNameOf(fileId());
    const QStringList found = MoleDataManagerLi::instance()->getMatchFootPath(
        name, model->getGroupId(0), model->getClassroomId(), Model::getLocalUserId(), false);
    QStringList own;
    std::copy_if(found.begin(), found.end(), std::back_inserter(own),
        [&name](const QString &other) { return isBoardOf(name, other); });
    return own;
}

void SharingWidget::clearPptBoardMoleDataFromRemote()
{
    KvoXPainterBase::clearFootpath(boardsInClass());
}

// Slide windows have a board for every page; all their names begin with this one.
QString SharingWidget::boardNameOf(const QString &fileId) const
{
    if (!isExpansionScreen())
        return QStringLiteral("WhiteBoard-") + fileId;
    return QStringLiteral("WhiteBoard_s%1-").arg(m_fileKey.expansionScreenNo) + fileId;
}

void SharingWidget::updatePainterInfo()
{
    if (!m_whiteBoard)
        return;
    QMap<QString, QVariant> info{{QStringLiteral("file_id"), fileId().section(QLatin1Char('-'), 0, 0)}};
    const QString scene = WindowFactory::kindOf(m_widgetType).boardScene(m_filename, fileId());
    if (!scene.isEmpty())
        info.insert(QStringLiteral("bb_scene"), scene);
    m_whiteBoard->setBoardInfo(info);
    KvoPainterBase::MoleFileInfo file = m_whiteBoard->moleFileInfo();
    file.name = boardFileName(m_filename); // others read it when somebody deletes what they have drawn
    m_whiteBoard->setMoleFileInfo(file, false);
}
