// What lies over a window for moments: tips, and the guide to its gestures.

#include "sharingwidget.h"

#include "common/classroles.h"
#include "common/textid.h"
#include "dragtootip.h"

#include <KvoPainter/boardtools.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <LinkEngine/model.h>

#include <QTimer>

namespace {

constexpr int TipAboveAnchor = 40; // its top; more when it has several lines
constexpr int LeastGapBelowTip = 8;
constexpr int DragTipTop = 34;
constexpr int DragTipTime = 3000; // ms

} // namespace

void SharingWidget::showTip(const QString &text)
{
    showTip(text, std::function<void()>());
}

void SharingWidget::showTip(const QString &text, const QPoint &globalAnchor)
{
    showTip(text, [this, globalAnchor] {
        const QPoint anchor = mapFromGlobal(globalAnchor);
        const QRect room = getContainerGeometry();
        // Centred over the anchor but kept inside the container. With a container from 0 to 799
        // and a tip 200 wide, an anchor at 50 gives 0 instead of -50, and one at 780 gives 600
        // instead of 680.
        const int left
            = qBound(room.left(), anchor.x() - m_tip->width() / 2, room.right() + 1 - m_tip->width());
        // A tip 24 high stands 40 above the anchor, one 50 high stands 58 above it, so the gap of
        // 8 remains.
        m_tip->move(left, anchor.y() - qMax(TipAboveAnchor, m_tip->height() + LeastGapBelowTip));
    });
}

void SharingWidget::explainPicture(const QWidget *page, quint64 sharerUid, const QString &text)
{
    const QPointer<Model> model = Model::getInstance();
    const KvoPainterBase::KvoPainter *board = getWhiteBoard();
    // No board counts as not drawing. While somebody draws, a press on the page is a stroke and
    // needs no explanation.
    const bool isDrawing = board && board->boardMode() != 0;
    if (model && page->underMouse() && !isDrawing)
        showTip(text.isEmpty() ? trId("ID_WebShare_OnlyOpener").arg(model->getUserName(sharerUid)) : text);
}

void SharingWidget::explainPen(const QWidget *page, const char *text)
{
    // The lambda keeps its own known tool, so the tip comes once per change to a pen and not at
    // each press. It also keeps the bare pointer, so text must live as long as the page.
    connect(this, &SharingWidget::contentPressed, page, [this, page, text, known = Board::Neutral]() mutable {
        const Board::PaintMode tool = BoardTools::instance()->currentTool().mode;
        if (page->underMouse() && std::exchange(known, tool) != tool && tool != Board::Neutral)
            showTip(trId(text));
    });
}

void SharingWidget::tellBoardIsNotKept()
{
    const QPointer<Model> model = Model::getInstance();
    if (model && model->isTeacherLike(0))
        showTip(trId("ID_NoEditPermission"));
}

void SharingWidget::tellFollower(bool mayTurn)
{
    if (ClassRoles::isStudentLike())
        showTip(trId(mayTurn ? "ID_SharingWidget_TurnsAlone" : "ID_SharingWidget_FollowsAgain"));
}

void SharingWidget::showTip(const QString &text, std::function<void()> place)
{
    // A window has one tip at a time; the new one replaces the old.
    delete m_tip;
    m_tip = new BalloonTipInRoom(this);
    m_tip->setTopmost();
    // Plain text, so that signs like < in a name are shown and not read as markup.
    m_tip->setText(text, Qt::PlainText);
    if (place)
        m_tip->setPositionFunction(std::move(place));
    m_tip->show();
}

void SharingWidget::withdrawTip()
{
    delete m_tip;
}

void SharingWidget::showDragTips()
{
    if (!fileId().endsWith(QLatin1String("drag")))
        return;
    if (!m_dragTips)
        m_dragTips = new DragTooTip(this);
    // The size must be settled first, since the centring uses the width: 200 in a window of 600
    // starts at 200.
    m_dragTips->adjustSize();
    m_dragTips->move((width() - m_dragTips->width()) / 2, DragTipTop);
    m_dragTips->show();
    m_dragTips->raise();
    QTimer::singleShot(DragTipTime, m_dragTips, &QWidget::hide);
}

void SharingWidget::showGestureGuide(int type)
{
    if (!m_widgetMgr->isEClassroomMode())
        return;
    m_gestureGuide = KvoGestureGuideWidget::createIfNeedShow(type, this);
    if (!m_gestureGuide)
        return;
    m_gestureGuide->setShrinkedMargin(isExpansionScreen() ? QMargins() : m_shadowMargin);
    // adjustDragWidget raises the bar above everything in the window, so the guide has to come up
    // again after it.
    connect(this, &SharingWidget::dragWidgetRaised, m_gestureGuide, &QWidget::raise);
    m_gestureGuide->show();
    m_gestureGuide->raise();
}
