// What lies over a window for moments: tips, and the guide to its gestures.

#include "sharingwidget.h"

#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/kvogestureguidewidget.h>

namespace {

constexpr int WidestTip = 416;
constexpr int TipAboveAnchor = 40; // its top; more when it has several lines
constexpr int LeastGapBelowTip = 8;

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
        const int left
            = qBound(room.left(), anchor.x() - m_tip->width() / 2, room.right() + 1 - m_tip->width());
        m_tip->move(left, anchor.y() - qMax(TipAboveAnchor, m_tip->height() + LeastGapBelowTip));
    });
}

void SharingWidget::showTip(const QString &text, std::function<void()> place)
{
    delete m_tip;
    m_tip = new BalloonTipInRoom(this);
    m_tip->setMaximumWidth(WidestTip);
    m_tip->setTopmost();
    m_tip->setText(text, Qt::PlainText);
    if (place)
        m_tip->setPositionFunction(std::move(place));
    m_tip->show();
}

void SharingWidget::showGestureGuide(int type)
{
    if (!m_widgetMgr->isEClassroomMode())
        return;
    m_gestureGuide = KvoGestureGuideWidget::createIfNeedShow(type, this);
    if (!m_gestureGuide)
        return;
    m_gestureGuide->setShrinkedMargin(m_shadowMargin);
    connect(this, &SharingWidget::dragWidgetRaised, m_gestureGuide, &QWidget::raise);
    m_gestureGuide->show();
    m_gestureGuide->raise();
}
