/*
 * Runs a window with one picture, its controls and a board over it. What the user does is reported
 * through onOperation() and changes the viewer; the new view then goes out by syncShareInfo(), at
 * once or after a short wait. Views from others come in through applyView(). The viewer and the
 * failure message take turns in the same place. Derived classes decide how a picture is fetched,
 * what the rotate button does and how the view of the class is restored.
 */
#include "imagewindow.h"

#include "common/covers.h"
#include "common/kvowidgetshadowradiusmgr.h"
#include "common/textid.h"
#include "common/thememessagebox.h"
#include "common/timedspinner.h"

#include <KvoCommon/imageviewer.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoWidgets/errorwidget.h>
#include <KvoWidgets/kvoimagesliderwidget.h>
#include <LinkEngine/model.h>

#include <QFile>
#include <QResizeEvent>
#include <QToolButton>
#include <QVBoxLayout>
#include <QWindow>

namespace {

constexpr double ReferenceWidth = 1280;
constexpr int LoadingLimitMs = 30000;
constexpr int ResizeSendingMs = 200;
constexpr int GapBelowSlider = 8;

QString styleSheetText()
{
    QFile file(QStringLiteral(":/ImageEditor/images/ImageEditor/HomeworkImageEditorWidget.qss"));
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

} // namespace

ImageWindow::ImageWindow(WidgetType type, ImageToolBar::Kind controls, QWidget *parent)
    : SharingWidget(type, FileKey(), parent, false)
    , m_content(new QWidget(this))
    , m_viewer(new ImageViewer(m_content))
    , m_toolBar(new ImageToolBar(controls, m_widgetMgr->isEClassroomMode(), this))
    , m_scaleSlider(new KvoImageSliderWidget(this))
    , m_spinner(new TimedSpinner(this, LoadingLimitMs))
    , m_failure(new ErrorWidget(m_content))
{
    setFocusPolicy(Qt::ClickFocus);
    setStyleSheet(styleSheetText());
    shadeFloatingTitle();
    setWindowMargin({0, m_titleBarHeight, 0, 0});
    setHeightOfBars(m_titleBarHeight + m_toolBar->minimumHeight());
    m_resizeSending.setSingleShot(true);
    m_resizeSending.setInterval(ResizeSendingMs);
    connect(&m_resizeSending, &QTimer::timeout, this, [this] { syncShareInfo(); });
    connect(m_spinner, &TimedSpinner::timedOut, this, [this] { loadingTimeOutSlot(); });

    initImageViewer();
    initToolBar();
    initScaleSlider();
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_content, 1);
    // In an electronic classroom initToolBar() has already given the controls to the frame.
    if (!m_widgetMgr->isEClassroomMode())
        m_containerLayout->addWidget(m_toolBar);
}

ImageWindow::~ImageWindow() = default;

void ImageWindow::initImageViewer()
{
    m_content->setObjectName(QStringLiteral("contentWidget"));
    m_viewer->setObjectName(QStringLiteral("imageViewer"));
    auto *layout = new QVBoxLayout(m_content);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_viewer);
    // A hidden widget takes no room in the layout, so whichever of the two shows fills the
    // content.
    layout->addWidget(m_failure);
    m_failure->setObjectName(QStringLiteral("failure"));
    m_failure->hide();
    connect(m_failure, &ErrorWidget::signalReloadClicked, this, [this] { fetchAgain(); });

    m_viewer->setIsInClassroom(true);
    m_viewer->setEnableEdit(true);
    connect(m_viewer, &ImageViewer::imageSizeChange, this, [this] {
        m_toolBar->setRestoreBtnVisible(true);
        // A running timer is not started again, so a long zoom doesn't put the sending off: while
        // the size keeps changing, a status goes out about every 200 ms.
        if (!m_resizeSending.isActive())
            m_resizeSending.start();
    });
    connect(m_viewer, &ImageViewer::imagePositionChange, this, [this] {
        // The first change of position reports the move, the later ones only send the status. The
        // flag falls when the viewer is activated again.
        if (!std::exchange(m_isMoving, true))
            onOperation(Move);
        syncShareInfo();
    });
    connect(m_viewer, &ImageViewer::signalActived, this, [this] { m_isMoving = false; });
    connect(m_viewer, &ImageViewer::scaleChanged, this, [this](double scale) {
        m_toolBar->setScale(scale);
        m_scaleSlider->setCurrentScale(scale);
    });
    connect(m_viewer, &ImageViewer::signalActived, this, &SharingWidget::onActivateWidget);
    connect(m_viewer, &ImageViewer::addWhiteBoardToManager, this, [this](QGraphicsView *board) {
        m_viewer->getPainter()->setEClassroomMode(m_widgetMgr->isEClassroomMode());
        emit addWhiteBoardToManager(board);
    });
    connect(this, &ImageWindow::addWhiteBoardToManager, this,
        [this](QGraphicsView *board) { m_widgetMgr->offerWhiteBoard(board); });
    connect(KvoGesture::instance(), &KvoGesture::scaleAboutToStart, this, [this](QObject *target) {
        // The gesture object is shared by the whole program and also tells of other widgets.
        if (target != m_viewer)
            return;
        // Set first, so that the changes of position that the fingers cause are not reported as a
        // Move as well.
        m_isMoving = true;
        onOperation(MoveByFingers);
    });
}

void ImageWindow::initToolBar()
{
    connect(m_toolBar->adaptBtn, &QToolButton::clicked, this, &ImageWindow::adaptBtnSlot);
    connect(m_toolBar->restoreBtn, &QToolButton::clicked, this, &ImageWindow::restoreBtnSlot);
    connect(m_toolBar->scaleBtn, &QToolButton::clicked, this, &ImageWindow::toggleScaleSlider);
    connect(m_toolBar->rotateBtn, &QToolButton::clicked, this, [this] { rotateBtnSlot(); });

    if (m_widgetMgr->isEClassroomMode()) {
        connect(m_toolBar->switchBtn, &QToolButton::clicked, this, &ImageWindow::switchBtnSlot);
        takeBarIntoFrame(m_toolBar->takeRow());
        // The bar itself doesn't show in this mode, but it is still the object through which the
        // buttons are set.
        m_toolBar->hide();
        return;
    }
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(m_toolBar, QStringLiteral("#FF2F2F2F"), false);
    setDblClickTargetForFullScreen(m_toolBar);
}

void ImageWindow::initScaleSlider()
{
    connect(m_scaleSlider, &KvoImageSliderWidget::signalZoomin, this, &ImageWindow::zoominBtnSlot);
    connect(m_scaleSlider, &KvoImageSliderWidget::signalZoomout, this, &ImageWindow::zoomoutBtnSlot);
    connect(m_scaleSlider, &KvoImageSliderWidget::signalScaleChanged, this, &ImageWindow::setImageScale);
    connect(
        m_scaleSlider, &KvoImageSliderWidget::signalScaleFinish, this, [this] { onOperation(DragSlider); });
    connect(
        KvoTouch::instance(), &KvoTouch::turnedAway, m_scaleSlider, [this](QWindow *, const QPoint &place) {
            // A press on the scale button must not hide the slider here: the click that follows
            // would find it hidden and open it again, so the button could never close it.
            if (!covers(m_scaleSlider, place) && !covers(m_toolBar->scaleBtn, place))
                m_scaleSlider->hide();
        });
}

void ImageWindow::openWindow(
    const QString &fileId, const QString &fileName, const QRect &area, int smallestWidth)
{
    setFileId(fileId);
    setFilename(fileName);
    setArea(area);
    generateMinSize(smallestWidth, 0);
    // Comes last, so that the window has its file, name, area and smallest size when it is shown.
    m_widgetMgr->showWidgetOnCreate(this);
}

// --- The view

void ImageWindow::adaptBtnSlot()
{
    if (!getAuthority())
        return;
    onOperation(Fit);
    // The picture is fitted now, so the button that shows offers the other choice, the original
    // size.
    m_toolBar->setRestoreBtnVisible(true);
    m_viewer->adjustImageToViewerSize();
    syncShareInfo();
}

void ImageWindow::restoreBtnSlot()
{
    if (!getAuthority())
        return;
    onOperation(OriginalSize);
    m_toolBar->setRestoreBtnVisible(false);
    m_viewer->adjustViewerToImageSize();
    syncShareInfo();
}

void ImageWindow::zoominBtnSlot()
{
    if (!getAuthority())
        return;
    onOperation(ZoomIn);
    // No status is sent from here, unlike in adaptBtnSlot(): that is left to the timer that
    // imageSizeChange starts.
    m_viewer->zoominImage();
}

void ImageWindow::zoomoutBtnSlot()
{
    if (!getAuthority())
        return;
    onOperation(ZoomOut);
    m_viewer->zoomoutImage();
}

// Follows the slider while it is dragged, so it reports no operation. DragSlider is reported once,
// when the slider signals its end.
void ImageWindow::setImageScale(double scale)
{
    if (getAuthority())
        m_viewer->setImageScale(scale);
}

// Gives the viewer the board's name and the picture before it is set up at the angle. The picture
// ends up fitted, so a received view has to be applied after this call, not before.
void ImageWindow::showPicture(const ScaledPicture &picture, const QString &boardName, int angle)
{
    showViewer();
    const QPointer<Model> model = Model::getInstance();
    // Without a model the picture counts as offline, just as in a local classroom.
    m_viewer->setIsOnline(m_sharingEnabled && model && !model->isLocalClassroom());
    m_viewer->setMoleName(boardName);
    m_viewer->setPicture(picture);
    m_viewer->setupImageAndPainter(angle);
    m_viewer->adjustImageToViewerSize();
    m_toolBar->setRestoreBtnVisible(true);
}

void ImageWindow::applyView(const ImageViewTail &tail)
{
    // The tail is not kept for later: whoever loads the picture has to apply it again once it
    // shows.
    if (!m_viewer->hasPicture())
        return;
    // The rotation comes before the place, since the tail's place was measured on the turned
    // picture. Nothing is set up anew when only the place differs.
    if (m_viewer->getImageRotate() != tail.rotation)
        m_viewer->setupImageAndPainter(tail.rotation);
    tail.applyPlace(*m_viewer);
}

// Compares what shows, not the bytes, so differences too small to see count as no change. Two
// tails that can't be read both become the default one and count as the same.
bool ImageWindow::isSameTail(const QByteArray &tail, const QByteArray &other) const
{
    return ImageViewTail::fromBytes(tail).showsAs(ImageViewTail::fromBytes(other));
}

bool ImageWindow::mayClearToTurn()
{
    const KvoPainterBase::KvoPainter *board = m_viewer->getPainter();
    if (!board || board->isBoardEmpty())
        return true;
    // While the question is open, the window may be closed or destroyed, lose its authority, or
    // get another picture or rotation. So the guard is tested before any member is used, and the
    // answer counts only if the name and the rotation are still those that were asked about.
    const QPointer<ImageWindow> guard(this);
    const auto shown = [this] { return std::pair(m_viewer->getMoleName(), m_viewer->getImageRotate()); };
    const auto asked = shown();
    const bool isAccepted = ThemeMessageBox<0>::acceptsLoss(this, trId("ID_HomeworkImagePreview_EditsLost"));
    return isAccepted && guard && !hasClosed() && getAuthority() && shown() == asked;
}

// Asks nothing itself: mayClearToTurn() is there for that and comes first. The viewer must have
// its painter by now.
void ImageWindow::turnPicture()
{
    m_viewer->getPainter()->finishWriting(); // a text that was begun has no place there any more
    // Read after finishWriting(), so that a finished text counts, and before the board is cleared,
    // which would always give false.
    const bool wasMarked = !m_viewer->getPainter()->isBoardEmpty();
    turnWithBoard(wasMarked);
    // The class is told only if there was something to clear and the window is shared.
    if (const QPointer<Model> model = Model::getInstance(); model && wasMarked && m_sharingEnabled)
        model->tellCleared(getDockItemName());
    m_toolBar->setRestoreBtnVisible(true);
}

void ImageWindow::turnWithBoard(bool isMarked)
{
    if (isMarked)
        m_viewer->clearKvoPainter();
    m_viewer->rotateImage(false);
    // A quarter turn swaps width and height, so the old fit no longer holds.
    m_viewer->adjustImageToViewerSize();
}

void ImageWindow::switchBtnSlot()
{
    mirrorFrameBar();
    onOperation(SwitchSides);
}

void ImageWindow::tipAtFitButtons(const char *textId)
{
    const QWidget *buttons = m_toolBar->fitButtons;
    // The fit buttons are 32 pixels wide here, so the tip is placed at x = 16 on their upper edge.
    if (m_widgetMgr->isEClassroomMode())
        showTip(trId(textId), buttons->mapToGlobal({buttons->width() / 2, 0}));
    else
        showTip(trId(textId));
}

void ImageWindow::toggleScaleSlider()
{
    if (m_scaleSlider->isVisible()) {
        m_scaleSlider->hide();
        return;
    }
    const QToolButton *button = m_toolBar->scaleBtn;
    const QPoint above = button->mapToGlobal({button->width() / 2, -GapBelowSlider});
    QRect place(QPoint(), m_scaleSlider->size());
    place.moveCenter(above);
    place.moveBottom(above.y());
    // The slider is placed on the screen, centered 8 pixels above the button, but not further left
    // than the content of the window. One that is 201 wide and centered at 80 would begin at -20;
    // with the content at 10 it begins at 10.
    place.moveLeft(qMax(place.left(), mapToGlobal(getContainerGeometry().topLeft()).x()));
    m_scaleSlider->setCurrentScale(m_viewer->getImageScale());
    m_scaleSlider->move(place.topLeft());
    m_scaleSlider->show();
}

// --- Loading

void ImageWindow::startLoading(const QString &text)
{
    showViewer();
    KvoPainterBase::KvoPainter *board = m_viewer->getPainter();
    // Asked before the spinner starts, as the focus may have moved afterwards.
    const bool isWritingOn = board && board->needsScrollNotice() && board->hasFocus();
    m_spinner->start(text);
    if (isWritingOn)
        board->setFocus(); // others make it load, for whom his next letters don't wait
}

void ImageWindow::stopLoading()
{
    m_spinner->stop();
}

void ImageWindow::loadingTimeOutSlot()
{
    showTip(trId("ID_Image_StillLoading"));
}

void ImageWindow::showFailure(const QString &text)
{
    // Otherwise the time limit could still bring the tip that the picture is loading, over the
    // failure message.
    stopLoading();
    m_failure->setErrorHintWithAutoReload(text);
    m_viewer->hide();
    m_failure->show();
}

bool ImageWindow::hasFailed() const
{
    // Not isVisible(), which is also false while the whole window is hidden.
    return !m_failure->isHidden();
}

void ImageWindow::showViewer()
{
    m_failure->hide();
    m_viewer->show();
}

// --- The window

void ImageWindow::setAuthority(bool authority)
{
    // Has to be read before the base class takes the new value, or the loss of authority would go
    // unnoticed.
    const bool isTaken = getAuthority() && !authority;
    SharingWidget::setAuthority(authority);
    setEnabled(authority);
    m_viewer->setEnableZoom(authority);
    m_viewer->setAuthority(authority);
    m_toolBar->setAuthority(authority);
    if (authority)
        KvoGesture::grab(m_viewer, KvoGesture::ScaleContent);
    else
        KvoGesture::ungrab(m_viewer, KvoGesture::ScaleContent);
    if (isTaken)
        showAsClass(); // it may not have heard of the last move
}

void ImageWindow::setValidArea(QRect area)
{
    SharingWidget::setValidArea(area);
    adjustContentMargins();
}

// The bars keep their height in a large classroom. The picture's room has the same shape for all members.
void ImageWindow::adjustContentMargins()
{
    if (m_widgetMgr->isEClassroomMode())
        return;
    const double scale = validArea().width() / ReferenceWidth;
    // Adds half of what the bars would have grown by, above and below. In an area 1920 wide the
    // scale is 1.5, so bars of 60 pixels together give margins of 15. Below 1280 the value would
    // be negative and stays 0.
    const int margin = qMax(0, int((m_titleBar->height() + m_toolBar->height()) * (scale - 1) / 2));
    m_content->layout()->setContentsMargins(0, margin, 0, margin);
}

void ImageWindow::onFullScreenTriggered()
{
    // The window may be gone or hidden after the call of the base class; then there is no view to
    // send.
    const QPointer<ImageWindow> guard(this);
    SharingWidget::onFullScreenTriggered();
    if (guard && isVisible())
        syncShareInfo();
}

QPixmap ImageWindow::captureContent()
{
    // Leaves out the title bar and the tool bar. If loading has failed, the picture taken is that
    // of the failure message.
    return m_content->grab();
}

void ImageWindow::deinit()
{
    SharingWidget::deinit();
    m_viewer->clearKvoPainter();
}

// The slider has a place on the screen and doesn't follow the window, so it is hidden whenever the
// window moves, changes its size or hides.
void ImageWindow::moveEvent(QMoveEvent *event)
{
    m_scaleSlider->hide();
    SharingWidget::moveEvent(event);
}

void ImageWindow::resizeEvent(QResizeEvent *event)
{
    m_scaleSlider->hide();
    if (m_widgetMgr->isEClassroomMode())
        m_toolBar->fitInto(event->size().width());
    SharingWidget::resizeEvent(event);
}

void ImageWindow::hideEvent(QHideEvent *event)
{
    m_scaleSlider->hide();
    SharingWidget::hideEvent(event);
}

void ImageWindow::closeEvent(QCloseEvent *event)
{
    SharingWidget::closeEvent(event);
    // The painters are gone after this, so whatever still needs a board has to run before it.
    m_viewer->deleteAllPainter();
}
