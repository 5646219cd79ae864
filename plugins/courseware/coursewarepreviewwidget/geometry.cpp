// Place and size of the window, and what floats over it.

#include "coursewarepreviewwidget.h"

#include "common/gesturegeometry.h"
#include "common/repolish.h"
#include "ui_coursewarepreviewwidget.h"

#include <KvoBasicWidgets/framelessmanager.h>
#include <KvoTouchSupport/kvogesture.h>
#include <KvoUtils/commoneventfilter.h>
#include <KvoWidgets/kvoconvertepptwidget.h>

#include <QMouseEvent>
#include <QScreen>

namespace {

constexpr int ResizeSettledMs = 350;
constexpr double LargestShareOfScreen = 0.9;
constexpr QSize SmallestContent(100, 60);

// Turns a content size into a window size; shrunkBy() in resizeToContent() is the way back.
QSize sizeWithMargins(const QSize &size, const QMargins &margins)
{
    return {
        size.width() + margins.left() + margins.right(), size.height() + margins.top() + margins.bottom()};
}

} // namespace

void CoursewarePreviewWidget::setUpFrame()
{
    // Comes first, since windowHandle() is null for a widget without a native window.
    FramelessManager::createWindowHandle(this);
    FramelessManager::Options options;
    options.titleHeight = ui->widget_title->height();
    options.isResizable = true;
    // Evaluated whenever it is asked, so it follows the current state and not the one at set-up.
    options.isFixed = [this](QPoint) { return isMaximized(); };
    FramelessManager::addWindow(windowHandle(), options);
    setDblClickTargetForFullScreen(ui->widget_title);

    m_resizeTimer.setSingleShot(true);
    m_resizeTimer.setInterval(ResizeSettledMs);
    connect(&m_resizeTimer, &QTimer::timeout, this, &CoursewarePreviewWidget::signalResizeFinished);

    KvoGesture::grab(ui->widget_central, KvoGesture::Scale);
    // The gesture object is shared, so its signals also tell of other windows' targets. A
    // maximized window ignores gestures.
    const auto isForThis
        = [this](const QObject *target) { return target == ui->widget_central && !isMaximized(); };
    connect(
        KvoGesture::instance(), &KvoGesture::scalePanned, this, [=](QObject *target, const QPoint &delta) {
            if (isForThis(target))
                setGeometry(panned(geometry(), delta, screen()->availableGeometry()));
        });
    connect(KvoGesture::instance(), &KvoGesture::scaleUpdated, this,
        [=](QObject *target, double horizontally, double vertically) {
            if (isForThis(target))
                setGeometry(scaled(
                    geometry(), horizontally, vertically, minimumSize(), screen()->availableGeometry()));
        });
}

void CoursewarePreviewWidget::setDblClickTargetForFullScreen(QWidget *widget)
{
    // The predicate lets only the left button through; other double clicks don't toggle the
    // window.
    auto *filter = new CommonEventFilter(widget, QEvent::MouseButtonDblClick,
        [](QEvent *event) { return static_cast<QMouseEvent *>(event)->button() == Qt::LeftButton; });
    connect(filter, &CommonEventFilter::eventTriggred, this, &CoursewarePreviewWidget::onShowMaximized);
    widget->installEventFilter(filter);
}

void CoursewarePreviewWidget::resizeToContent(const QSize &size, const QSize &minSize)
{
    // Everything around the content: with margins of 10 and a title bar of 40, the frame is 10
    // left and right, 50 above and 10 below. A minimum of 20 x 10 then becomes 40 x 70, is raised
    // to 100 x 70, and leaves 80 x 10 for the content.
    const QMargins frame = layout()->contentsMargins() + QMargins(0, ui->widget_title->height(), 0, 0);
    const QSize largest = screen()->availableSize() * LargestShareOfScreen;
    // Not the window's own, which would let it become narrower than its title bar.
    ui->widget_central->setMinimumSize(
        sizeWithMargins(minSize, frame).expandedTo(SmallestContent).boundedTo(largest).shrunkBy(frame));
    // Width and height are limited separately: on 1920 x 1080 available, a framed size of 2020 x
    // 900 becomes 1728 x 900.
    resize(sizeWithMargins(size, frame).boundedTo(largest));
}

void CoursewarePreviewWidget::resizeWithinScreen(const QSize &size)
{
    resize(size.boundedTo(screen()->availableSize()));
}

void CoursewarePreviewWidget::onShowMaximized()
{
    // Read before the switch, because the signal has to carry the new state.
    const bool maximize = !isMaximized();
    if (maximize)
        showMaximized();
    else
        showNormal();
    emit signalWidgetMaxed(maximize);
}

void CoursewarePreviewWidget::updateMaxButtonState()
{
    ui->btn_max->setProperty("maxed", isMaximized());
    repolish(ui->btn_max);
}

void CoursewarePreviewWidget::updateFloatingWidgets()
{
    // Runs on each move and resize, so what floats over the window keeps its place relative to it.
    m_form.placeFloating();
    if (m_convertEpptWidget)
        placeConvertWidget();
}

void CoursewarePreviewWidget::moveEvent(QMoveEvent *event)
{
    StyledWidget::moveEvent(event);
    updateFloatingWidgets();
}

void CoursewarePreviewWidget::resizeEvent(QResizeEvent *event)
{
    StyledWidget::resizeEvent(event);
    // Each change restarts the timer: resizes at 0, 200 and 400 ms give one
    // signalResizeFinished(), at about 750 ms.
    m_resizeTimer.start();
    updateFloatingWidgets();
}

void CoursewarePreviewWidget::changeEvent(QEvent *event)
{
    // Covers state changes made by the system as well, which don't pass through onShowMaximized().
    if (event->type() == QEvent::WindowStateChange)
        updateMaxButtonState();
    StyledWidget::changeEvent(event);
}
