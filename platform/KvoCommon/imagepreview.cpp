/*
 * Connects the form's buttons to an image viewer and keeps them in step with it. Whatever changes
 * the picture's place comes back as scaleChanged, from which updateTools() sets the percentage and
 * enables the buttons. Turning a page only emits changeImage; the caller answers with
 * setPageValue() and load(). While it fetches the picture, startLoading() may announce the wait,
 * which load() or stopLoading() ends.
 */
#include "imagepreview.h"

#include "pictureprinting.h"
#include "ui_imagepreview.h"

#include <KvoBasicWidgets/framelessmanager.h>
#include <KvoBasicWidgets/loadingspinnerwidget.h>

#include <QMouseEvent>
#include <QShortcut>
#include <QStyle>

ImagePreview::ImagePreview(QWidget *parent)
    : QWidget(parent, Qt::Window)
    , ui(new Ui::ImagePreview)
{
    ui->setupUi(this);
    setUpFrame();
    setUpTools();

    // The spinner appears only after this time: a picture that is there after 150 ms shows none,
    // since stopLoading() stops the timer first.
    constexpr int QuickMs = 200;
    m_spinner = new LoadingSpinnerWidget(ui->viewer, true, false);
    m_spinner->setOpacity(0.5);
    m_spinnerDelay.setSingleShot(true);
    m_spinnerDelay.setInterval(QuickMs);
    connect(&m_spinnerDelay, &QTimer::timeout, m_spinner, &LoadingSpinnerWidget::start);
}

// Defined here because the unique_ptr needs the complete Ui::ImagePreview, which the header only
// declares.
ImagePreview::~ImagePreview() = default;

void ImagePreview::setUpFrame()
{
    // windowHandle() is null until the widget has a native window, so this has to come before
    // addWindow().
    FramelessManager::createWindowHandle(this);
    FramelessManager::Options options;
    options.titleHeight = ui->titleBar->minimumHeight();
    options.isResizable = true;
    options.isFixed = [this](QPoint) { return isMaximized(); };
    FramelessManager::addWindow(windowHandle(), options);

    connect(ui->minimize, &QPushButton::clicked, this, &QWidget::showMinimized);
    connect(ui->maximize, &QPushButton::clicked, this, &ImagePreview::toggleMaximized);
    connect(ui->close, &QPushButton::clicked, this, &QWidget::close);
}

void ImagePreview::setUpTools()
{
    ui->share->setToolTip(qtTrId("ID_ChatMessageExam_Transmit"));
    ui->download->setToolTip(qtTrId("ID_Download"));
    ui->print->setToolTip(qtTrId("ID_Print"));
    ui->fit->setToolTip(qtTrId("ID_AdaptiveImageSize"));
    ui->originalSize->setToolTip(qtTrId("ID_OriginalImageSize"));
    ui->turn->setToolTip(qtTrId("ID_Rotate_Flip"));
    connect(ui->share, &QPushButton::clicked, this, &ImagePreview::signalShareFile);
    connect(ui->print, &QPushButton::clicked, this, &ImagePreview::print);

    // m_index isn't touched here. It changes in setPageValue(), so the window stays on its page if
    // the caller doesn't follow.
    connect(ui->previous, &QPushButton::clicked, this, [this] { emit changeImage(m_index - 1); });
    connect(ui->next, &QPushButton::clicked, this, [this] { emit changeImage(m_index + 1); });
    // By way of the buttons, because click() does nothing on a disabled one: the keys stop at both
    // ends of the list too.
    connect(new QShortcut(Qt::Key_Left, this), &QShortcut::activated, ui->previous, &QPushButton::click);
    connect(new QShortcut(Qt::Key_Right, this), &QShortcut::activated, ui->next, &QPushButton::click);

    // Without authority the viewer ignores dragging, the wheel, pinching and double clicks.
    ui->viewer->setAuthority(true);
    ui->viewer->setEnableZoom(true);
    connect(ui->viewer, &ImageViewer::scaleChanged, this, &ImagePreview::updateTools);
    connect(ui->viewer, &ImageViewer::doubleClicked, this, &ImagePreview::toggleSize);
    connect(ui->zoomOut, &QPushButton::clicked, this, [this] { ui->viewer->zoomoutImage(); });
    connect(ui->zoomIn, &QPushButton::clicked, this, [this] { ui->viewer->zoominImage(); });
    connect(ui->fit, &QPushButton::clicked, ui->viewer, &ImageViewer::adjustImageToViewerSize);
    connect(ui->originalSize, &QPushButton::clicked, ui->viewer, &ImageViewer::adjustViewerToImageSize);
    // Turning swaps width and height but leaves the place as it was, so the picture is fitted
    // anew.
    connect(ui->turn, &QPushButton::clicked, this, [this] {
        ui->viewer->rotateImage(false);
        showWhole();
    });
}

ImagePreview::Download ImagePreview::download() const
{
    return {ui->download, ui->downloadMenu, ui->downloadProgress};
}

void ImagePreview::setPageValue(int size, int index)
{
    m_index = index;
    // The index counts from 0: index 2 of 5 reads "3 / 5", and both buttons are enabled.
    ui->page->setText(QStringLiteral("%1 / %2").arg(index + 1).arg(size));
    ui->previous->setEnabled(index > 0);
    ui->next->setEnabled(index + 1 < size);
    for (QWidget *widget : QList<QWidget *>{ui->previous, ui->page, ui->next, ui->toolLine})
        widget->setVisible(size > 1);
}

void ImagePreview::setPrintBtnIsVisible(bool visible)
{
    ui->print->setVisible(visible);
}

// --- The picture

void ImagePreview::startLoading()
{
    if (!m_spinner->isSpinning())
        m_spinnerDelay.start();
}

void ImagePreview::stopLoading()
{
    m_spinnerDelay.stop();
    m_spinner->stop();
}

// setPicture() only exchanges the picture; setupImageAndPainter() then lays it out, and so has to
// follow. Its angle of 0 keeps the turn of the previous picture from being carried over. Both also
// run for a null picture, to clear the view and disable the tools.
void ImagePreview::load(const ScaledPicture &picture, bool canOperate, const QString &name)
{
    stopLoading();
    setWindowTitle(name);
    ui->name->setText(name);
    ui->share->setVisible(canOperate);
    ui->viewer->setPicture(picture);
    ui->viewer->setupImageAndPainter(0);
    showWhole();
}

void ImagePreview::updateTools(double scale)
{
    const bool hasPicture = ui->viewer->hasPicture();
    // Without a picture the viewer reports a scale of 1, which would read as 100%.
    ui->scale->setText(hasPicture ? QStringLiteral("%1%").arg(qRound(scale * 100)) : QString());
    ui->zoomOut->setEnabled(ui->viewer->getZoomoutEnableState());
    ui->zoomIn->setEnabled(ui->viewer->getZoominEnableState());
    for (QWidget *button : {ui->fit, ui->originalSize, ui->turn, ui->print})
        button->setEnabled(hasPicture);
}

void ImagePreview::showWhole()
{
    // Fitted first, since only then does the scale tell whether the picture was enlarged. In a
    // view of 800 x 600, one of 200 x 100 fits at 4 and goes back to 1, while one of 4000 x 3000
    // fits at 0.2 and stays so.
    ui->viewer->adjustImageToViewerSize();
    if (ui->viewer->getImageScale() > 1)
        ui->viewer->adjustViewerToImageSize();
}

void ImagePreview::toggleSize()
{
    // Compared loosely because the scale is a quotient of sizes. Any other scale, fitted or
    // zoomed, leads to the original size first.
    if (qFuzzyCompare(ui->viewer->getImageScale(), 1))
        ui->viewer->adjustImageToViewerSize();
    else
        ui->viewer->adjustViewerToImageSize();
}

void ImagePreview::print()
{
    // The viewer keeps its picture unturned, so the angle goes along. The title is the name given
    // to load().
    printPicture(ui->viewer->picture(), ui->viewer->getImageRotate(), windowTitle(), this);
}

// --- The window

void ImagePreview::toggleMaximized()
{
    // Flips this one flag and leaves the other window states alone.
    setWindowState(windowState() ^ Qt::WindowMaximized);
}

void ImagePreview::mouseDoubleClickEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton && ui->titleBar->geometry().contains(event->pos()))
        toggleMaximized();
}

void ImagePreview::changeEvent(QEvent *event)
{
    if (event->type() == QEvent::WindowStateChange) {
        ui->maximize->setProperty("maxed", isMaximized());
        // A style sheet that depends on the property is evaluated when the widget is polished;
        // setting the property alone doesn't change its look.
        style()->unpolish(ui->maximize);
        style()->polish(ui->maximize);
    }
    QWidget::changeEvent(event);
}
