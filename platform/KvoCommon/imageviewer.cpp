/*
 * Shows a picture that can be zoomed, moved and turned, with a drawing board laid exactly over it.
 * The place is kept in m_center and m_size as parts of the view, so it holds when the view is
 * resized and suits viewers of other sizes; container() turns it into pixels. Changes of place end
 * in onPlaceChanged(), which moves the board, repaints and emits scaleChanged. zoomTo() and
 * moveBy() also keep the limits and emit signals of their own. After setPicture(),
 * setupImageAndPainter() has to run.
 */
#include "imageviewer.h"

#include <KvoBase/freeinbackground.h>
#include <KvoPainter/kvoxpainterbase.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoTouchSupport/kvogesture.h>

#include <QMouseEvent>
#include <QPainter>
#include <QtMath>

#include <utility>

namespace {

constexpr double Smallest = 0.05;
constexpr double Largest = 8;
constexpr double Step = 1.25;
constexpr double SameScale = 1e-6; // less is no change
constexpr int MoveInterval = 40; // ms
constexpr int SendAndReceive = 3;
const QColor Ground(0x25, 0x25, 0x25);

// A line is as thick on a picture that fills the classroom as on the class's own board.
constexpr QSizeF LargestBoard(1280, 720);

QSize boardSize(const QSizeF &picture)
{
    // 4000 x 3000 becomes 960 x 720. A strip of 1 x 5000 would be 0.144 wide and round to 0, hence
    // the least size of 1 x 1.
    return picture.scaled(LargestBoard, Qt::KeepAspectRatio).toSize().expandedTo({1, 1});
}

QPointF dividedBy(const QPointF &point, const QSizeF &size)
{
    return {point.x() / size.width(), point.y() / size.height()};
}

// A picture larger than the view covers it, a smaller one stays in the middle.
double covering(double center, double length, double view)
{
    // With a view of 800 and a length of 1000 the centre may lie between 300 and 500: at 300 the
    // picture reaches from -200 to 800, just to the far edge.
    return length <= view ? view / 2 : qBound(view - length / 2, center, length / 2);
}

} // namespace

ImageViewer::ImageViewer(QWidget *parent)
    : QAbstractScrollArea(parent)
{
    setFrameShape(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
    // paintEvent() fills the whole exposed area itself, so Qt needn't erase it before.
    viewport()->setAttribute(Qt::WA_OpaquePaintEvent);
    m_moving.setSingleShot(true);
    m_moving.setInterval(MoveInterval);
    connect(&m_moving, &QTimer::timeout, this, &ImageViewer::imagePositionChange);

    const KvoGesture *gesture = KvoGesture::instance();
    // The gesture object is shared, so its signals have to be sorted by target.
    connect(gesture, &KvoGesture::scalePanned, this, [this](QObject *target, const QPoint &distance) {
        if (target == this)
            moveBy(distance);
    });
    connect(gesture, &KvoGesture::scaleUpdated, this, [this, gesture](QObject *target, double factor) {
        if (target == this && m_authority)
            zoomTo(getImageScale() * factor, viewport()->mapFromGlobal(gesture->centre()));
    });
}

ImageViewer::~ImageViewer()
{
    freeInBackground(std::move(m_picture));
}

// Like the other setters, keeps the value even without a board; createBoard() hands it on later.
void ImageViewer::setIsOnline(bool on)
{
    m_isOnline = on;
    if (m_board)
        m_board->setSynchronized(on);
}

void ImageViewer::setAuthority(bool on)
{
    m_authority = on;
    updateBoardEditable();
}

void ImageViewer::setEnableEdit(bool on)
{
    m_mayEdit = on;
    updateBoardEditable();
}

// --- Picture and board

void ImageViewer::setMoleName(const QString &name)
{
    m_moleName = name;
    if (m_board)
        m_board->registerBoardName(name, SendAndReceive, true);
}

void ImageViewer::setPicture(ScaledPicture picture)
{
    freeInBackground(std::exchange(m_picture, std::move(picture)));
}

void ImageViewer::setupImageAndPainter(int angle)
{
    // Leaves 0, 90, 180 or 270: -90 becomes 270, 450 becomes 90, and 45, no quarter turn, becomes
    // 0.
    m_angle = angle % 90 ? 0 : (angle % 360 + 360) % 360;
    if (!m_board)
        createBoard();
    // The board takes the shape of the turned picture, so that it covers it without distortion.
    const QSize size = boardSize(turnedSize());
    m_board->setLogicSize(size.width(), size.height(), true);
    m_board->setPicture(m_picture.full(), m_angle);
    m_board->setVisible(hasPicture());
    onPlaceChanged();
}

void ImageViewer::loadPixmap(const QPixmap &picture)
{
    setOriginalPixmap(picture);
    setupImageAndPainter(0);
    adjustImageToViewerSize();
}

void ImageViewer::clearKvoPainter()
{
    if (!m_board)
        return;
    m_board->clearStrokes();
    // After the strokes are gone, so that the emptied board counts as unmodified.
    m_board->setModified(false);
}

void ImageViewer::deleteAllPainter()
{
    if (!m_board)
        return;
    m_board->unregisterBoardName();
    m_board->hide();
    m_board->deleteLater(); // it may have led here itself
    // The other methods now do without a board, and the next setupImageAndPainter() creates a new
    // one.
    m_board = nullptr;
}

void ImageViewer::createBoard()
{
    m_board = KvoXPainterBase::factoryNew(viewport(), 1, 1, 1, 0, true, 0);
    m_board->setClassroomBoard(m_isInClassroom);
    m_board->setSynchronized(m_isOnline);
    m_board->registerBoardName(m_moleName, SendAndReceive, true);
    // The board lies over the picture and gets the presses there; the filter lets signalActived be
    // emitted for them too.
    m_board->viewport()->installEventFilter(this);
    updateBoardEditable();
    connect(m_board, &KvoPainterBase::KvoPainter::dataModified, this, &ImageViewer::signalDataModified);
    connect(m_board, &KvoPainterBase::KvoPainter::pictureTurned, this, [this](int angle) {
        // Without this check, an angle reported back after setupImageAndPainter() had set it would
        // start the same work again and undo the user's zoom.
        if (angle == m_angle)
            return;
        setupImageAndPainter(angle);
        adjustImageToViewerSize();
    });
    emit addWhiteBoardToManager(m_board);
}

void ImageViewer::updateBoardEditable()
{
    if (m_board)
        m_board->setEditable(m_authority && m_mayEdit);
}

// --- Place

QSizeF ImageViewer::turnedSize() const
{
    const QSizeF size = m_picture.size();
    // At 90 and 270 degrees, 4000 x 3000 takes the room of 3000 x 4000.
    return m_angle % 180 ? size.transposed() : size;
}

double ImageViewer::fittingScale() const
{
    // Divides by the picture's size, so callers check hasPicture() first.
    const QSizeF picture = turnedSize();
    const QSizeF view = viewport()->size();
    return qMin(view.width() / picture.width(), view.height() / picture.height());
}

// Whatever fits stays allowed.
double ImageViewer::limited(double scale) const
{
    // A picture of 100 x 100 fits a view of 1000 x 1000 at 10, which raises the upper limit from 8
    // to 10. One 40000 wide fits a view 800 wide at 0.02 or less, which lowers the other limit
    // below 0.05.
    return qBound(qMin(Smallest, fittingScale()), scale, qMax(Largest, fittingScale()));
}

double ImageViewer::getImageScale() const
{
    // Worked out from the place each time instead of stored, so it changes with the view's size. 1
    // means one pixel of the picture to one of the view.
    return hasPicture() ? container().width() / turnedSize().width() : 1;
}

QRectF ImageViewer::container() const
{
    if (!hasPicture())
        return {};
    const QSizeF view = viewport()->size();
    const QSizeF room(m_size.width() * view.width(), m_size.height() * view.height());
    // The kept size is a box into which the picture is fitted. With {1, 1}, a view of 800 x 600
    // and a picture of 400 x 400, the container is 600 x 600, 100 from the left edge.
    QRectF container(QPointF(), turnedSize().scaled(room, Qt::KeepAspectRatio));
    container.moveCenter({m_center.x() * view.width(), m_center.y() * view.height()});
    return container;
}

void ImageViewer::setPlace(const QPointF &center, const QSizeF &size)
{
    m_center = center;
    m_size = size;
    onPlaceChanged();
}

// Takes the centre in pixels of the view, shifts it so that no needless gap shows, and stores both
// values as parts of the view.
void ImageViewer::place(double scale, QPointF center)
{
    const QSizeF view = viewport()->size();
    const QSizeF size = turnedSize() * scale;
    center = {
        covering(center.x(), size.width(), view.width()), covering(center.y(), size.height(), view.height())};
    setPlace(dividedBy(center, view), {size.width() / view.width(), size.height() / view.height()});
}

void ImageViewer::onPlaceChanged()
{
    // Rounded just as in paintEvent(), or the strokes could be off the picture by a pixel.
    if (m_board)
        m_board->setGeometry(container().toRect());
    viewport()->update();
    emit scaleChanged(getImageScale());
}

void ImageViewer::adjustImageToViewerSize()
{
    // A size of {1, 1} is the mark of a fitted picture: it goes on fitting when the view is
    // resized or the picture turned.
    setPlace({0.5, 0.5}, {1, 1});
}

void ImageViewer::adjustViewerToImageSize()
{
    if (hasPicture())
        place(limited(1), container().center());
}

QSizeF ImageViewer::placedSize() const
{
    const QSizeF view = viewport()->size();
    const QSizeF size = container().size();
    const bool fits = m_size == QSizeF(1, 1);
    // Gives the real extent instead of the mark: a square picture fitted into 800 x 600 is 0.75 x
    // 1. The longer side of 1 is what setImageContainerGeometryWithRatio() recognises.
    return fits ? QSizeF(size.width() / view.width(), size.height() / view.height()) : m_size;
}

void ImageViewer::setImageContainerGeometry(const QRectF &container)
{
    const QSizeF view = viewport()->size();
    const QPointF center = dividedBy(container.center(), view);
    setImageContainerGeometryWithRatio(
        center.x(), center.y(), container.width() / view.width(), container.height() / view.height());
}

void ImageViewer::setImageContainerGeometryWithRatio(
    double centerX, double centerY, double width, double height)
{
    // From other members. Much more than the largest scale of a picture makes no place.
    constexpr double Far = 1000;
    // NaN fails every comparison and so is refused too, as are the infinities that come from
    // dividing by an empty view.
    const auto isWithin = [](double value, double least) { return value > least && value < Far; };
    if (!isWithin(centerX, -Far) || !isWithin(centerY, -Far) || !isWithin(width, 0) || !isWithin(height, 0))
        return;

    // What fits there fits here too, whatever the two viewers' shapes.
    constexpr double Near = 1e-3;
    // For example 0.75 x 1 in the middle. Taken literally, that box would make the picture smaller
    // than it could be in a view of another shape.
    const bool fits
        = qAbs(centerX - 0.5) < Near && qAbs(centerY - 0.5) < Near && qAbs(qMax(width, height) - 1) < Near;
    if (fits)
        adjustImageToViewerSize();
    else
        setPlace({centerX, centerY}, {width, height});
}

// --- The user's hand

void ImageViewer::setImageScale(double scale)
{
    zoomTo(scale, viewport()->rect().center());
}

void ImageViewer::zoominImage(const QPoint &around)
{
    // The point is in the viewport's coordinates; a null one, (0, 0), stands for the middle.
    zoomTo(getImageScale() * Step, around.isNull() ? viewport()->rect().center() : around);
}

void ImageViewer::zoomoutImage(const QPoint &around)
{
    zoomTo(getImageScale() / Step, around.isNull() ? viewport()->rect().center() : around);
}

bool ImageViewer::getZoominEnableState() const
{
    // Uses the limits and the tolerance of zoomTo(), so that the button is disabled exactly when a
    // further step would change nothing.
    return hasPicture() && getImageScale() < qMax(Largest, fittingScale()) - SameScale;
}

bool ImageViewer::getZoomoutEnableState() const
{
    return hasPicture() && getImageScale() > qMin(Smallest, fittingScale()) + SameScale;
}

void ImageViewer::rotateImage(bool reverse)
{
    // 270 is a quarter turn the other way; setupImageAndPainter() brings the sum back below 360.
    // The place isn't fitted anew, which is up to the caller.
    setupImageAndPainter(m_angle + (reverse ? 270 : 90));
}

void ImageViewer::zoomTo(double scale, const QPointF &around)
{
    if (!hasPicture() || qIsNaN(scale))
        return;
    const double before = getImageScale();
    scale = limited(scale);
    // At a limit nothing changes, so nothing is reported either.
    if (qAbs(scale - before) < SameScale)
        return;
    // Keeps the point at around where it is: with around at 100, the centre at 300 and the scale
    // doubled, the centre moves to 500, twice as far away. place() may still shift it to cover the
    // view.
    place(scale, around + (container().center() - around) * (scale / before));
    emit imageSizeChange(scale);
}

void ImageViewer::moveBy(const QPointF &distance)
{
    const QPointF before = m_center;
    if (!hasPicture() || !m_authority)
        return;
    place(getImageScale(), container().center() + distance);
    // At the edge the centre doesn't change and nothing is reported. Otherwise the first move
    // starts the timer and those of the next 40 ms share its signal, so a fast drag doesn't emit
    // one for each mouse event, yet its last position is still reported.
    if (m_center != before && !m_moving.isActive())
        m_moving.start();
}

void ImageViewer::mousePressEvent(QMouseEvent *event)
{
    emit signalActived();
    m_isDragging = m_authority && event->button() == Qt::LeftButton;
    m_dragged = event->pos();
    if (m_isDragging)
        viewport()->setCursor(Qt::ClosedHandCursor);
}

void ImageViewer::mouseMoveEvent(QMouseEvent *event)
{
    // The way since the last event; the exchange stores the new position for the next one.
    if (m_isDragging)
        moveBy(event->pos() - std::exchange(m_dragged, event->pos()));
}

void ImageViewer::mouseReleaseEvent(QMouseEvent *)
{
    m_isDragging = false;
    viewport()->unsetCursor();
}

void ImageViewer::mouseDoubleClickEvent(QMouseEvent *event)
{
    // Qt sends this event in place of the second press, so a drag that begins with it has to be
    // prepared here.
    mousePressEvent(event);
    if (m_authority && event->button() == Qt::LeftButton)
        emit doubleClicked();
}

void ImageViewer::wheelEvent(QWheelEvent *event)
{
    constexpr double NotchAngle = 120;
    // Accepted even when nothing is zoomed, so that the wheel doesn't scroll a widget around this
    // one.
    event->accept();
    // One notch up multiplies by 1.25, one down divides by it, and half a notch, 60, gives about
    // 1.12. Small steps of a touchpad thus add up to the same scale as whole notches.
    if (m_mayZoom && m_authority)
        zoomTo(getImageScale() * qPow(Step, event->angleDelta().y() / NotchAngle), event->position());
}

bool ImageViewer::eventFilter(QObject *watched, QEvent *event)
{
    if (m_board && watched == m_board->viewport() && event->type() == QEvent::MouseButtonPress)
        emit signalActived();
    return QAbstractScrollArea::eventFilter(watched, event);
}

// --- Painting

void ImageViewer::resizeEvent(QResizeEvent *event)
{
    QAbstractScrollArea::resizeEvent(event);
    // The parts of the view stay, but their pixels don't: the board has to move, and the scale may
    // be a new one.
    onPlaceChanged();
}

void ImageViewer::paintEvent(QPaintEvent *event)
{
    QPainter painter(viewport());
    painter.fillRect(event->rect(), Ground);
    if (!hasPicture())
        return;

    const QRectF place = container().toRect(); // as the board
    // The painter is turned, so the target is given in the unturned picture's directions: a place
    // of 300 x 400 at 90 degrees is drawn as 400 x 300.
    const QSizeF size = m_angle % 180 ? place.size().transposed() : place.size();
    // In pixels of the device: on a screen with a ratio of 2, a place of 400 x 300 asks for 800 x
    // 600 and stays sharp.
    const QImage &image = m_picture.atLeast((size * devicePixelRatioF()).toSize());
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    // Moved before it is turned, so that the picture turns about its own centre.
    painter.translate(place.center());
    painter.rotate(m_angle);
    painter.drawImage(QRectF({-size.width() / 2, -size.height() / 2}, size), image);
}
