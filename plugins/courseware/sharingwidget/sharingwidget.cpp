/*
 * Builds the window from a container, an optional strip at the bottom, buttons and titles, and
 * then handles its events. Content is captured from the container into a thumbnail, after loading
 * with a delay, and shown through the dock button. Presses arrive from the touch support and are
 * passed on as signals once they prove to be on this window's content. Painting depends on the
 * layout margins, which tell a maximised window from one with a shadow.
 */
#include "sharingwidget.h"

#include "coursewareContainer/coursewareicons.h"
#include "dragandresize.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoTouchSupport/kvotouch.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/elidedlabel.h>
#include <LessonRoom/classroomcontrolcenter.h>
#include <LessonRoom/clientexpansionmgr.h>
#include <LinkEngine/model.h>

#include <QApplication>
#include <QDebug>
#include <qdrawutil.h>
#include <QPainter>
#include <QPropertyAnimation>
#include <QToolButton>
#include <QVBoxLayout>
#include <QWindow>

namespace {

constexpr int AnimationTime = 500; // ms
constexpr int BottomSpace = 48; // for the drag bar of the electronic classroom

QVBoxLayout *plainLayout(QWidget *widget)
{
    auto *layout = new QVBoxLayout(widget);
    layout->setSpacing(0);
    layout->setContentsMargins(0, 0, 0, 0);
    return layout;
}

QWidget *transparentStrip(QWidget *parent, int height)
{
    auto *strip = new QWidget(parent);
    strip->setStyleSheet(QStringLiteral("background: transparent;"));
    strip->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    strip->setFixedHeight(height);
    strip->setCursor(Qt::ArrowCursor);
    return strip;
}

// Shadow and edge of the frame, to be stretched between its corners. Qt keeps the loaded picture.
QPixmap framePicture(qreal pixelRatio)
{
    return QPixmap(QStringLiteral(":/SharingWidget/images/SharingWidget/shadow_margin12-10-12-14%1.png")
                       .arg(pixelRatio > 1 ? QStringLiteral("@2x") : QString()));
}

} // namespace

// The layout is created on m_container within the initialiser list. Members are initialised in the
// order of their declaration, so m_container has to stay declared before m_containerLayout.
SharingWidget::SharingWidget(WidgetType type, FileKey key, QWidget *parent, bool compactDragBar)
    : QWidget(parent)
    , m_widgetType(type)
    , m_fileKey(std::move(key))
    , m_titleBarHeight(WindowFactory::kindOf(type).titleBarHeight)
    , m_closeButton(new QToolButton(this))
    , m_maximizeButton(new QToolButton(this))
    , m_minimizeButton(new QToolButton(this))
    , m_titleBar(new QWidget(this))
    , m_titleLabel(new ElidedLabel(this))
    , m_floatingTitleLabel(new ElidedLabel(this))
    , m_container(new QWidget(this))
    , m_containerLayout(plainLayout(m_container))
    , m_geometryAnimation(new QPropertyAnimation(this, "geometry", this))
{
    setAttribute(Qt::WA_DeleteOnClose);
    // Without a model the client ID and the two roles keep their defaults.
    if (const QPointer<Model> model = Model::getInstance()) {
        m_createClientID = model->getClientID();
        m_isTeacher = model->isTeacher(0);
        m_isTeacherAssistant = model->isTeacherAssistant(0);
    }

    initFrame();
    setTitleBar();
    if (m_widgetMgr->isEClassroomMode())
        initDragWidget(compactDragBar);
    initTitleClicks();
    // setMaximum(), setValidArea() and the gesture handlers use this object without a check, so
    // none of them may run earlier in the constructor.
    m_dragAndResize = new DragAndResize(this);
    setClassroomMode(m_widgetMgr->isEClassroomMode());

    m_geometryAnimation->setEasingCurve(QEasingCurve::InOutQuad);
    m_geometryAnimation->setDuration(AnimationTime);
    // The drag widget is placed once more when the window has reached the end of its animation.
    connect(m_geometryAnimation, &QPropertyAnimation::finished, this, &SharingWidget::adjustDragWidget);
    // The signal isn't limited to this window; onPressed() sorts out the presses that are.
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this, &SharingWidget::onPressed);

    if (m_fileKey.userFileId || m_fileKey.sourceId)
        sendFileViewOperationTrack(0);
}

IPptMgr *SharingWidget::manager() const
{
    return qobject_cast<IPptMgr *>(m_widgetMgr.object());
}

SharingWidget::~SharingWidget()
{
    if (!isExpansionScreen())
        return;
    // The file may have been opened again since: then the screen shows another window under its id.
    ClientExpansionMgr *screens = ClientExpansionMgr::instance();
    const QWidget *listed = screens->getExpansionWidget(fileId());
    // Closes the screen's entry also if nothing is listed under the id, and leaves it alone only
    // if another window is there.
    if (!listed || listed == this)
        screens->expansionClose(fileId(), true);
}

void SharingWidget::initFrame()
{
    // A widget without a cursor of its own shows that of its parent, so a cursor set on the window
    // for its frame would appear over the content too.
    m_container->setCursor(Qt::ArrowCursor);
    m_floatingTitleLabel->hide();
    m_floatingTitleLabel->setStyleSheet(QStringLiteral("color: #FFE2E2E2;"));
    // The title lies over the content, and clicks on it are to reach what is beneath.
    m_floatingTitleLabel->setAttribute(Qt::WA_TransparentForMouseEvents);
    m_floatingTitleLabel->move(24, 12);
    m_titleHideTimer.setSingleShot(true);
    connect(&m_titleHideTimer, &QTimer::timeout, m_floatingTitleLabel, &QWidget::hide);

    QVBoxLayout *layout = plainLayout(this);
    layout->addWidget(m_container);
    // In the other cases there is no strip, which is why growthForBars() and bottomControlHeight()
    // check for it.
    if (m_widgetMgr->isEClassroomMode() && !isExpansionScreen()) {
        m_bottomSpacer = transparentStrip(this, BottomSpace);
        layout->addWidget(m_bottomSpacer);
    }
}

// --- Picture of the content, and the dock

QPixmap SharingWidget::captureContent()
{
    return m_container->grab();
}

void SharingWidget::setThumbnail(const QPixmap &thumbnail)
{
    m_thumbnail = thumbnail;
    loadDockBtn();
}

void SharingWidget::loadFileFinished(bool ok, int thumbnailDelayMs)
{
    const auto refreshButtons = [this] {
        // Only the topmost window updates the restore button, so one that finishes loading behind
        // others leaves it alone.
        if (m_widgetMgr->isTopmost(this))
            m_widgetMgr->updateRestoreBtn();
    };
    // After a failure there is nothing to capture: the dock button is loaded with the thumbnail as
    // it stands, and without the delay.
    if (!ok) {
        loadDockBtn();
        refreshButtons();
        return;
    }
    // With this window as the context, Qt drops the call if the window is destroyed during the
    // delay. The check inside covers a window that has closed but still exists.
    QTimer::singleShot(thumbnailDelayMs, this, [this, refreshButtons] {
        if (hasClosed())
            return; // its page may be gone already
        setThumbnail(captureContent());
        refreshButtons();
    });
}

QString SharingWidget::getTypeIconPath() const
{
    return getWidgetTypeIconPath(m_widgetType, filename(), fileId());
}

// --- Events

// Tab stays in the window: Qt would go on to the next one, also where this one covers it.
bool SharingWidget::focusNextPrevChild(bool next)
{
    // Without a focused child the search starts at the window itself.
    QWidget *const from = focusWidget() ? focusWidget() : this;
    // The focus chain is a ring, so the loop ends at the latest when it is back where it began.
    // Both ways out return true, which tells Qt that the key has been dealt with.
    for (QWidget *to = from;;) {
        to = next ? to->nextInFocusChain() : to->previousInFocusChain();
        if (to == from) {
            if (!from->isVisible() || !from->isEnabled()) // Qt asks for another one as it goes
                window()->setFocus();
            return true;
        }
        // A widget with a focus proxy is passed over, because setFocus() would hand the focus to
        // the proxy, which may be elsewhere.
        const bool takesKeys = to->focusPolicy() & Qt::TabFocus && !to->focusProxy() && to->isEnabled();
        if (takesKeys && isAncestorOf(to) && to->isVisible()) {
            to->setFocus(next ? Qt::TabFocusReason : Qt::BacktabFocusReason);
            return true;
        }
    }
}

// Media windows install themselves as their own filter, so that their dock item follows what is shown.
bool SharingWidget::eventFilter(QObject *watched, QEvent *event)
{
    // The filter returns false in every case, so the events it watches still reach the window.
    if (watched != this || isExpansionScreen())
        return false;
    // Full screen hides windows that stay in the dock.
    const bool leaves = event->type() == QEvent::Hide && (m_minimum || !isMaximum());
    if (leaves || event->type() == QEvent::Show)
        emit ClassroomControlCenter::instance()->signalDockItemStatusChange(getDockItemId(), !leaves);
    return false;
}

void SharingWidget::onPressed(QWindow *pressedWindow, const QPoint &globalPos)
{
    const KvoTouch::DeviceType device = KvoTouch::instance()->deviceType();
    // Presses in another top-level window, from the two noisy devices, or without authority over
    // this window are ignored.
    if (pressedWindow != window()->windowHandle() || device == KvoTouch::NoisyFrame
        || device == KvoTouch::NoisyPen || !m_authority)
        return;

    // widgetAt() gives the uppermost widget at this point, so a press on something that covers the
    // window doesn't count as one on its content. A press on the frame is left to the resizing.
    const QWidget *pressed = QApplication::widgetAt(globalPos);
    if (!pressed || (pressed != this && !isAncestorOf(pressed))
        || m_dragAndResize->isOnFrame(mapFromGlobal(globalPos)))
        return;
    qInfo() << "SharingWidget: pressed" << m_filename;
    emit contentPressed();
    // In full screen contentPressed() is still emitted, but isPressing() is not.
    if (!m_widgetMgr->getFullScreen())
        emit isPressing();
}

void SharingWidget::paintEvent(QPaintEvent *)
{
    const QMargins frame = layout()->contentsMargins();
    QPainter painter(this);
    // setMaximum() gives exactly these margins to a maximised window, which gets a plain dark
    // rectangle with a thin edge instead of the shadow.
    if (frame == MaximizedFrame) {
        painter.setPen(QColor("#4D979797"));
        painter.setBrush(QColor("#FF2C2C2C"));
        painter.drawRect(rect());
        return;
    }
    const QPixmap picture = framePicture(devicePixelRatioF());
    // The corner pieces reach 6 pixels beyond the frame and are drawn without stretching. In the
    // picture they are measured in its own pixels: with a margin of 12 the corner is 18 wide, and
    // 36 pixels are cut from the @2x picture for it.
    const QMargins corners = frame + QMargins(6, 6, 6, 6);
    qDrawBorderPixmap(
        &painter, rect(), corners, picture, picture.rect(), corners * picture.devicePixelRatioF());
}
