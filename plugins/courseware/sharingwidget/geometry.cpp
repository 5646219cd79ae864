/*
 * Keeps the place of the window's content in reference units in m_area and converts between it and
 * pixels through the manager, with frame and shadow taken off first. Changes made here go through
 * commitArea(), which also sends a status, while checkAreaChange() takes an area without sending
 * one. The handlers that end a move or a resize first stop the drag handler and then work out the
 * new area from the window's pixels. Full screen leaves m_area alone in these handlers. Margins,
 * minimum sizes and the maximised and minimised states are worked out here too, and they share the
 * border and shadow values that setMaximum() sets.
 */
#include "sharingwidget.h"

#include "common/textid.h"
#include "dragandresize.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <LinkEngine/model.h>

#include <QDebug>
#include <QLayout>
#include <QPropertyAnimation>
#include <QToolButton>

namespace {

// Pixels.
constexpr int FloatingTitleMargin = 40;

// Reference units.
constexpr int LeastVisibleBelowSeats = 20;
constexpr int LargestVideoMinimum = 443;

constexpr QMargins allSides(int width)
{
    return QMargins(width, width, width, width);
}

} // namespace

// --- Place and order

void SharingWidget::setArea(const QRect &area)
{
    m_area = area;
    qInfo() << m_filename << area;
}

void SharingWidget::commitArea(const QRect &area)
{
    // An unchanged area sends nothing, so callers may commit after every gesture without checking
    // first.
    if (area == m_area)
        return;
    setArea(area);
    sendStatus();
}

// Takes an area without sending a status, and returns whether it was a new one. The drag handler
// gives way before the window is moved, so what the hand has done so far no longer counts as a
// move.
bool SharingWidget::checkAreaChange(const QRect &area)
{
    if (area == m_area)
        return false;
    // Has to be read before setArea() overwrites the old area.
    const bool animated = !m_area.isNull(); // the first place is taken at once
    setArea(area);
    m_dragAndResize->giveWay();
    m_widgetMgr->moveSharingWidget(this, animated);
    return true;
}

bool SharingWidget::checkZIndexChange(uint zIndex)
{
    if (zIndex == m_zIndex)
        return false;
    m_widgetMgr->changeZIndexOfWidget(this, zIndex);
    isNoticeExamImageEditor(true);
    if (m_widgetMgr->getFullScreen())
        ZIndexChangeWithFullScreen();
    return true;
}

void SharingWidget::setValidArea(QRect area)
{
    m_validArea = area;
    m_dragAndResize->setValidArea(area.marginsAdded(NormalShadow));
}

QRect SharingWidget::getContainerGeometry() const
{
    return m_container->frameGeometry();
}

// Shifts the window by the height of the seats, down when they appear and up when they go. The top
// is held 20 units above the lower edge of the valid area: with that edge at 700 it goes no lower
// than 680, so a strip stays within reach. moveTop() leaves the size as it is.
void SharingWidget::onSeatAreaVisibleChanged(int seatAreaHeight, bool visible)
{
    const QRect valid = m_widgetMgr->to1280(m_validArea.adjusted(0, -m_shadowMargin.top(), 0, 0));
    QRect area = m_area.translated(0, visible ? seatAreaHeight : -seatAreaHeight);
    area.moveTop(qMin(area.top(), valid.bottom() - LeastVisibleBelowSeats));
    commitArea(area);
}

// The geometry is in pixels and has the frame but not the shadow, so only windowMargin() comes
// off, unlike in onResolutionChanged(). A running drag is stopped before the new area is
// committed, and the window then goes there without animation.
void SharingWidget::setExcludeShadowGeometry(const QRect &geometry)
{
    qInfo() << m_filename << geometry << m_widgetMgr->getFullScreen() << m_dragAndResize->moveState();
    if (m_widgetMgr->getFullScreen())
        return;
    m_dragAndResize->stopMove();
    commitArea(m_widgetMgr->to1280(geometry.marginsRemoved(windowMargin())));
    m_widgetMgr->moveSharingWidget(this, false);
}

// --- Margins and sizes

QMargins SharingWidget::windowMargin() const
{
    // The frame is scaled, but the growth for the bars is already in pixels and so is added after
    // the scaling.
    const QMargins frame = m_windowMargin + allSides(m_hasBorder ? m_borderWidth : 0);
    return frame * m_widgetMgr->scaleRatio() + QMargins(0, 0, 0, growthForBars());
}

void SharingWidget::setWindowMargin(const QMargins &bars)
{
    m_windowMargin = bars;
}

// Gives back what scaling takes from a bar's height. A bar of 48 at scale 0.75 is counted as 36 in
// a scaled margin; the 12 from here make it 48 again. Above scale 1 the result is negative and
// takes the excess off.
int SharingWidget::growthForBars() const
{
    const double scale = m_widgetMgr->scaleRatio();
    if (m_heightOfBars == 0 || isExpansionScreen() || scale <= 0)
        return 0;
    const int height = m_bottomSpacer ? m_bottomSpacer->minimumHeight() : m_heightOfBars;
    return qRound(height * (1 - scale));
}

int SharingWidget::bottomControlHeight() const
{
    return layout()->contentsMargins().bottom() + (m_bottomSpacer ? m_bottomSpacer->height() : 0);
}

// Derives the smallest content height from the proportions of the original. With an original of
// 1600 by 900, a width of 320 and no height, it is 180. An upright video of 1080 by 1920 would get
// 568 and is held at 443.
void SharingWidget::generateMinSize(int width, int height)
{
    // Keeps the earlier minimum while the original size is unknown, and keeps the division below
    // from meeting a zero width.
    if (m_originalSize.isEmpty())
        return;
    const int reference = height > 0 ? height : width;
    // The product is taken in 64 bits, as a large original could overflow an int.
    int minimumHeight = int(qint64(m_originalSize.height()) * reference / m_originalSize.width());
    if (m_widgetType == Video)
        minimumHeight = qMin(minimumHeight, LargestVideoMinimum);
    m_minimumContentSize = QSize(width, minimumHeight);
}

void SharingWidget::setWidgetMinimumSize(const QSize &contentSize)
{
    // An invalid size leaves the stored minimum as it is; it is still applied again with the
    // present margins and scale.
    if (contentSize.isValid())
        m_minimumContentSize = contentSize;
    setWidgetMinimumSize();
}

void SharingWidget::setWidgetMinimumSize()
{
    // A missing left or right margin counts as the given least width, while missing top and bottom
    // margins add nothing.
    const auto sides = [](const QMargins &margins, int least) {
        return QSize((margins.left() ? margins.left() : least) + (margins.right() ? margins.right() : least),
            margins.top() + margins.bottom());
    };

    QSize content = m_minimumContentSize;
    if (m_widgetMgr->isEClassroomMode())
        content.rheight() -= m_titleBar->height();
    // The content height may have gone below zero when the title bar was taken off, and a size
    // never set is negative too; both count as zero here.
    QSize size = content.expandedTo(QSize(0, 0)) * m_widgetMgr->scaleRatio() + sides(windowMargin(), 1)
        + sides(m_shadowMargin, NormalShadow.left());
    // A minimum taller than the valid area would leave no height at which the window fits into it.
    size.setHeight(qMin(size.height(), m_validArea.height()));
    setMinimumSize(size);
}

// Enlarges a rectangle that is too small and gives it the proportions of the original, with the
// top left corner kept. For a minimum of 320 by 180 and an original of 1600 by 900, both 200 by
// 150 and 400 by 100 become 320 by 180. The height is tested after the width because the first
// step may already have raised it.
QRect SharingWidget::correctMinSize(QRect rect) const
{
    if (!m_minimumContentSize.isValid() || m_originalSize.isEmpty())
        return rect;
    const QSize least = m_minimumContentSize;
    if (rect.width() < least.width())
        rect.setSize({least.width(), least.width() * m_originalSize.height() / m_originalSize.width()});
    if (rect.height() < least.height())
        rect.setSize({least.height() * m_originalSize.width() / m_originalSize.height(), least.height()});
    return rect;
}

// Centres the content in the widget at the largest size that keeps its proportions. Content of
// 1600 by 900 in a widget of 800 by 600 gets 800 by 450, 75 pixels from the top. Without a valid
// size it gets the whole widget.
QRect SharingWidget::widgetContentArea(QWidget *widget, QSize contentSize)
{
    const QRect whole = widget->rect();
    if (!contentSize.isValid())
        return whole;
    const QSize size = contentSize.scaled(whole.size(), Qt::KeepAspectRatio);
    return {
        QPoint(qRound((whole.width() - size.width()) / 2.0), qRound((whole.height() - size.height()) / 2.0)),
        size};
}

// --- Full screen and minimising

void SharingWidget::setMaximum(bool maximum)
{
    // On the expansion screen the window has neither border nor resizing, even when it isn't
    // maximised.
    m_resizable = !maximum && !isExpansionScreen();
    m_dragAndResize->updateResizeEnabled();
    m_maximizeButton->setChecked(maximum);

    m_hasBorder = m_resizable;
    m_shadowMargin = m_hasBorder ? NormalShadow : QMargins();
    // paintEvent() tells from these margins which frame to draw, so they have to change together
    // with the state.
    layout()->setContentsMargins(m_hasBorder ? allSides(m_borderWidth) + NormalShadow : MaximizedFrame);
    if (m_gestureGuide)
        m_gestureGuide->setShrinkedMargin(m_shadowMargin);
    if (!maximum)
        leaveRoomForTabs(0);
}

void SharingWidget::leaveRoomForTabs(int width)
{
    if (beginsAtLeft())
        m_containerLayout->setContentsMargins(width, 0, 0, 0);
}

bool SharingWidget::isMaximum() const
{
    return m_maximizeButton->isChecked();
}

void SharingWidget::setMinimum(bool minimum)
{
    // The picture is taken only on the way into the minimised state, and before the window is
    // hidden. A repeated call keeps that picture but still emits minimize().
    const bool wasMinimum = std::exchange(m_minimum, minimum);
    if (minimum && !wasMinimum) // hidden, a web page would be black
        setThumbnail(captureContent());
    setVisible(!minimum);
    emit minimize(this, minimum);
}

void SharingWidget::onMinimizeTriggered()
{
    if (isKeptForEach()) {
        showTip(trId("ID_SharingWidget_PageForEach"));
        return;
    }
    m_widgetMgr->minmizeAnimation(this, true);
    emit activateWidget(this);
    setMinimum(true);
    sendSharingExtensionInfo(false);
}

void SharingWidget::onFullScreenTriggered()
{
    // A window that isn't shared, and whose kind doesn't switch the class, only emits maximize().
    // In the other cases full screen is toggled for all windows, which needs the right to arrange
    // the class.
    if (!m_sharingEnabled
        && !WindowFactory::kindOf(m_widgetType).traits.testFlag(WindowKind::SwitchesClass)) {
        emit maximize();
        return;
    }
    if (!mayArrangeClass())
        return;
    emit activateWidget(this);
    m_widgetMgr->setAllFullScreen(!m_widgetMgr->getFullScreen());
    qInfo() << "333333: "
            << "SharingWidget::onFullScreenTriggered" << geometry();
}

bool SharingWidget::mayArrangeClass() const
{
    return m_authority && (isShared() || m_widgetMgr->hasAuthority());
}

// --- After a gesture

void SharingWidget::stopMoveStateForce()
{
    m_dragAndResize->stopMove();
}

void SharingWidget::onMoveFinished()
{
    m_dragAndResize->stopMove();
    if (m_widgetMgr->getFullScreen())
        return;

    const QMargins frame = windowMargin() + m_shadowMargin;
    const QPoint corner = pos() + QPoint(frame.left(), frame.top());
    // The pixels do not always convert back to the same units.
    if (corner != m_widgetMgr->toReal(m_area.topLeft())) {
        // A move keeps the size in units as it was; converting it from pixels each time would let
        // rounding errors add up.
        const QRect area(m_widgetMgr->to1280(corner), m_area.size());
        // A member who may not send the move still keeps the new place here, so that m_area agrees
        // with the window.
        if (maySendMovedArea())
            commitArea(area);
        else
            setArea(area);
    }
    adjustDragWidget();
}

void SharingWidget::onResolutionChanged(QRect newRect, QRect)
{
    if (!canOperationWidget())
        return;
    m_dragAndResize->stopMove();
    if (!m_widgetMgr->getFullScreen())
        commitArea(m_widgetMgr->to1280(newRect.marginsRemoved(windowMargin() + m_shadowMargin)));
}

void SharingWidget::onScaleAboutToStart()
{
    m_dragAndResize->onScaleAboutToStart();
}

void SharingWidget::onScalePanned(const QPoint &delta)
{
    m_dragAndResize->onScalePanned(delta);
}

void SharingWidget::onScaleUpdated(double scaleH, double scaleV)
{
    m_dragAndResize->onScaleUpdated(scaleH, scaleV);
}

void SharingWidget::onScaleEnded()
{
    m_dragAndResize->onScaleEnded();
}

void SharingWidget::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    adjustDragWidget();
    // A window narrower than the margin would otherwise give a negative maximum width. The limit
    // is set before adjustSize(), which has to respect it.
    m_floatingTitleLabel->setMaximumWidth(qMax(0, width() - FloatingTitleMargin));
    m_floatingTitleLabel->adjustSize();
}
