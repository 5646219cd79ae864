#include "sharingwidget.h"

#include "common/gesturegeometry.h"

#include <KvoBase/kvosettings.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <KvoWidgets/resizehandler.h>

#include <QDebug>
#include <QLayout>
#include <QMouseEvent>
#include <QPropertyAnimation>
#include <QToolButton>

namespace {

// Pixels.
constexpr int GripWidth = 1; // the frame reaches this far into the window from the shadow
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
    qInfo() << "SharingWidget::setArea" << m_filename << area;
}

void SharingWidget::commitArea(const QRect &area)
{
    if (area == m_area)
        return;
    setArea(area);
    sendStatus();
}

bool SharingWidget::checkAreaChange(const QRect &area)
{
    if (area == m_area)
        return false;
    const bool animated = !m_area.isNull(); // the first place is taken at once
    setArea(area);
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
    m_resizeHandler->setAllowedRect(area.marginsAdded(NormalShadow));
}

QRect SharingWidget::getContainerGeometry() const
{
    return m_container->frameGeometry();
}

void SharingWidget::onSeatAreaVisibleChanged(int seatAreaHeight, bool visible)
{
    const QRect valid = m_widgetMgr->to1280(m_validArea.adjusted(0, -m_shadowMargin.top(), 0, 0));
    QRect area = m_area.translated(0, visible ? seatAreaHeight : -seatAreaHeight);
    area.moveTop(qMin(area.top(), valid.bottom() - LeastVisibleBelowSeats));
    commitArea(area);
}

void SharingWidget::setExcludeShadowGeometry(const QRect &geometry)
{
    qInfo() << "SharingWidget::setExcludeShadowGeometry" << m_filename << geometry
            << m_widgetMgr->getFullScreen() << m_moveState;
    if (m_widgetMgr->getFullScreen())
        return;
    cancelDrag();
    commitArea(m_widgetMgr->to1280(geometry.marginsRemoved(windowMargin())));
    m_widgetMgr->moveSharingWidget(this, false);
}

// --- Margins and sizes

QMargins SharingWidget::windowMargin() const
{
    return (m_windowMargin + allSides(m_hasBorder ? m_borderWidth : 0)) * m_widgetMgr->scaleRatio();
}

void SharingWidget::setWindowMargin(const QMargins &bars)
{
    m_windowMargin = bars;
}

int SharingWidget::bottomControlHeight() const
{
    return layout()->contentsMargins().bottom() + (m_bottomSpacer ? m_bottomSpacer->height() : 0);
}

void SharingWidget::generateMinSize(int width, int height)
{
    if (m_originalSize.isEmpty())
        return;
    const int reference = height > 0 ? height : width;
    int minimumHeight = int(qint64(m_originalSize.height()) * reference / m_originalSize.width());
    if (m_widgetType == Video)
        minimumHeight = qMin(minimumHeight, LargestVideoMinimum);
    m_minimumContentSize = QSize(width, minimumHeight);
}

void SharingWidget::setWidgetMinimumSize(const QSize &contentSize)
{
    if (contentSize.isValid())
        m_minimumContentSize = contentSize;
    setWidgetMinimumSize();
}

void SharingWidget::setWidgetMinimumSize()
{
    const auto sides = [](const QMargins &margins, int least) {
        return QSize((margins.left() ? margins.left() : least) + (margins.right() ? margins.right() : least),
            margins.top() + margins.bottom());
    };

    QSize content = m_minimumContentSize;
    if (m_widgetMgr->isEClassroomMode())
        content.rheight() -= m_titleBar->height();
    QSize size = content.expandedTo(QSize(0, 0)) * m_widgetMgr->scaleRatio() + sides(windowMargin(), 1)
        + sides(m_shadowMargin, NormalShadow.left());
    size.setHeight(qMin(size.height(), m_validArea.height()));
    setMinimumSize(size);
}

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
    m_resizable = !maximum && !isExpansionScreen();
    updateResizeEnabled();
    m_maximizeButton->setChecked(maximum);

    m_hasBorder = m_resizable;
    m_shadowMargin = m_hasBorder ? NormalShadow : QMargins();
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
    m_minimum = minimum;
    if (minimum)
        setThumbnail(captureContent());
    setVisible(!minimum);
    emit minimize(this, minimum);
}

void SharingWidget::onMinimizeTriggered()
{
    m_widgetMgr->minmizeAnimation(this, true);
    emit activateWidget(this);
    setMinimum(true);
    sendSharingExtensionInfo(false);
}

void SharingWidget::onFullScreenTriggered()
{
    if (!m_sharingEnabled && m_widgetType != StudyRoom) {
        emit maximize();
        return;
    }
    if (!m_authority)
        return;
    emit activateWidget(this);
    m_widgetMgr->setAllFullScreen(!m_widgetMgr->getFullScreen());
    qInfo() << "333333: "
            << "SharingWidget::onFullScreenTriggered" << geometry();
}

// --- Dragging and resizing

void SharingWidget::initResizeHandler()
{
    m_resizeHandler->setTargetWidget(this, NormalShadow + allSides(GripWidth));
    connect(m_resizeHandler, &ResizeHandler::resolutionChanged, this, &SharingWidget::onResolutionChanged);
    connect(
        m_resizeHandler, &ResizeHandler::resolutionChanged, this, [this] { emit ResolutionChanged(false); });
}

void SharingWidget::updateResizeEnabled()
{
    m_resizeHandler->setEnabled(m_authority && m_resizable && canOperationWidget());
}

bool SharingWidget::isOnFrame(const QPoint &pos) const
{
    return rect().contains(pos) && !rect().marginsRemoved(m_shadowMargin + allSides(GripWidth)).contains(pos);
}

void SharingWidget::mousePressEvent(QMouseEvent *event)
{
    const bool mayMove = m_authority && !m_widgetMgr->getFullScreen();
    if (mayMove && !canOperationWidget())
        return;
    if (mayMove)
        arrive();

    if (mayMove && event->button() == Qt::LeftButton) {
        if (isOnFrame(event->pos())) {
            m_moveState = PressedOnFrame;
        } else {
            m_resizeHandler->setEnabled(false);
            m_pressPos = event->pos();
            m_moveState = Dragging;
        }
    }
    QWidget::mousePressEvent(event);
}

void SharingWidget::mouseMoveEvent(QMouseEvent *event)
{
    if (m_moveState == Dragging && !m_doubleClicked && (event->buttons() & Qt::LeftButton) && m_authority
        && !isExpansionScreen() && !m_widgetMgr->getFullScreen()) {
        emit isMoving(event->modifiers() & Qt::ShiftModifier);
        dragTo(mapToParent(event->pos()));
    }
    QWidget::mouseMoveEvent(event);
}

void SharingWidget::dragTo(const QPoint &cursor)
{
    m_geometryAnimation->stop(); // another member's move has come meanwhile: the hand decides
    const QRect valid = m_validArea.adjusted(0, -m_shadowMargin.top(), 0, 0);
    const QPoint held(qBound(valid.left(), cursor.x(), valid.right()),
        qBound(valid.top() + m_pressPos.y(), cursor.y(), valid.bottom()));
    const QPoint corner = held - m_pressPos;
    move(qBound(valid.left() - width() + LeastVisible, corner.x(), valid.right() - LeastVisible),
        qBound(valid.top(), corner.y(), valid.bottom() - LeastVisible));
}

void SharingWidget::mouseReleaseEvent(QMouseEvent *event)
{
    if (!isExpansionScreen()) {
        m_doubleClicked = false;
        if (m_moveState == Dragging && event->button() == Qt::LeftButton && m_authority
            && !m_widgetMgr->getFullScreen())
            onMoveFinished();
    }
    QWidget::mouseReleaseEvent(event);
}

void SharingWidget::leaveEvent(QEvent *event)
{
    QWidget::leaveEvent(event);
    if (m_moveState == Dragging && !isExpansionScreen())
        onMoveFinished();
}

void SharingWidget::cancelDrag()
{
    if (m_moveState != Dragging)
        return;
    m_moveState = Idle;
    updateResizeEnabled();
}

// Still on its way to where another member has put it, the window would leave the hand again, or stay for the
// class where the hand has caught it.
void SharingWidget::arrive()
{
    if (m_geometryAnimation->state() == QAbstractAnimation::Running)
        m_widgetMgr->moveSharingWidget(this, false);
}

// Back to where the others see the window.
void SharingWidget::abandonGesture()
{
    m_moveState = Idle;
    m_scaleStartGeometry = QRect();
    m_widgetMgr->moveSharingWidget(this, false);
}

void SharingWidget::onMoveFinished()
{
    m_geometryAnimation->stop();
    m_moveState = Idle;
    updateResizeEnabled();
    if (m_widgetMgr->getFullScreen())
        return;

    const QMargins frame = windowMargin() + m_shadowMargin;
    const QPoint corner = pos() + QPoint(frame.left(), frame.top());
    // A click moves nothing, though the pixels would not always convert back to the same units.
    if (corner != m_widgetMgr->toReal(m_area.topLeft())) {
        const QRect area(m_widgetMgr->to1280(corner), m_area.size());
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
    m_moveState = Idle;
    if (!m_widgetMgr->getFullScreen())
        commitArea(m_widgetMgr->to1280(newRect.marginsRemoved(windowMargin() + m_shadowMargin)));
}

void SharingWidget::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    adjustDragWidget();
    m_floatingTitleLabel->setMaximumWidth(qMax(0, width() - FloatingTitleMargin));
    m_floatingTitleLabel->adjustSize();
}

// --- Scaling by two fingers

void SharingWidget::initScaleGesture()
{
    if (isExpansionScreen())
        return;
    KvoGesture::grab(this, KvoGesture::Scale);
    const KvoGesture *gesture = KvoGesture::instance();
    connect(gesture, &KvoGesture::scaleAboutToStart, this, [this](QObject *target) {
        if (target == this)
            onScaleAboutToStart();
    });
    connect(gesture, &KvoGesture::scalePanned, this, [this](QObject *target, const QPoint &delta) {
        if (target == this)
            onScalePanned(delta);
    });
    connect(gesture, &KvoGesture::scaleUpdated, this, [this](QObject *target, double scaleH, double scaleV) {
        if (target == this)
            onScaleUpdated(scaleH, scaleV);
    });
    connect(gesture, &KvoGesture::scaleEnded, this, [this](QObject *target) {
        if (target == this)
            onScaleEnded();
    });
}

void SharingWidget::onScaleAboutToStart()
{
    cancelDrag(); // that of the first finger
    const bool mayScale = m_authority && canOperationWidget() && !m_widgetMgr->getFullScreen();
    if (mayScale)
        arrive();
    m_scaleStartGeometry = mayScale ? geometry() : QRect();
}

bool SharingWidget::isScaling() const
{
    return !m_scaleStartGeometry.isNull() && !m_widgetMgr->getFullScreen();
}

QRect SharingWidget::getValidScaleArea() const
{
    return m_validArea.marginsAdded(m_shadowMargin) | m_scaleStartGeometry;
}

void SharingWidget::onScalePanned(QPoint delta)
{
    if (isScaling())
        setGeometry(panned(geometry(), delta, getValidScaleArea()));
}

void SharingWidget::onScaleUpdated(double scaleH, double scaleV)
{
    if (isScaling())
        setGeometry(scaled(geometry(), scaleH, scaleV, minimumSize(), getValidScaleArea()));
}

void SharingWidget::onScaleEnded()
{
    if (!isScaling() || geometry() == m_scaleStartGeometry)
        return;
    onResolutionChanged(geometry(), m_scaleStartGeometry);
    emit ResolutionChanged(true);
}

bool SharingWidget::canMeUseScaleWebPage() const
{
    return isMyOpen() && isMyClient()
        && KvoSettings::instance()
               ->getBackgroundConfig(QStringLiteral("LMSSupportInRoomScale"), true)
               .toBool();
}
