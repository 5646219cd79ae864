/*
 * Turns presses, drags and wheel steps on a fixed bar into a volume from 0 to 100. setVolume
 * starts from a value and updateState from a place, and both end in change(), which stores value
 * and handle, announces the value and repaints. The end of an adjustment is announced apart: on
 * release of the mouse button, or by a timer once the wheel has rested.
 */
#include "kvosliderbarver.h"

#include <QDebug>
#include <QMouseEvent>
#include <QPainter>
#include <QSvgRenderer>

namespace {

constexpr int HandleSize = 12;
constexpr QSize BarSize(HandleSize, 100);
constexpr int WheelStep = 5;
constexpr int WheelEndMs = 500;

} // namespace

KvoSliderBarVer::KvoSliderBarVer(QWidget *parent)
    : QWidget(parent)
{
    setAttribute(Qt::WA_TranslucentBackground);
    setAttribute(Qt::WA_AcceptTouchEvents);
    setMouseTracking(true);
    setCursor(Qt::PointingHandCursor);
    setFixedSize(BarSize);

    m_finishTimer.setSingleShot(true);
    m_finishTimer.setInterval(WheelEndMs);
    connect(&m_finishTimer, &QTimer::timeout, this, &KvoSliderBarVer::signalsFinish);
}

void KvoSliderBarVer::setVolume(int value)
{
    value = qBound(0, value, 100);
    // The bar is 100 high and the handle 12, so 30 puts the handle's top at 58, and from 88
    // upwards it stays at 0.
    change(value, qMax(0, height() - HandleSize - value));
}

void KvoSliderBarVer::updateState(QPoint pos)
{
    const int lowest = height() - HandleSize;
    const int top = qBound(0, pos.y(), lowest);
    // Top 0 gives 100 and 87 gives 13, while 88, the lowest, gives 0. The values 1 to 12 can
    // therefore only come from setVolume.
    change(top == lowest ? 0 : height() - top, top);
}

void KvoSliderBarVer::change(int value, int handleTop)
{
    m_value = value;
    m_handleTop = handleTop;
    qInfo() << "volumeValue" << value << handleTop;
    // Sent even when the value is the same as before, so a receiver must not answer each signal
    // with setVolume.
    emit signalsPotionChanged(value);
    update();
}

bool KvoSliderBarVer::event(QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseMove:
        // Mouse tracking also delivers moves without a button held, and those must not change the
        // volume.
        if (static_cast<QMouseEvent *>(event)->buttons() != Qt::NoButton)
            updateState(static_cast<QMouseEvent *>(event)->pos());
        break;
    case QEvent::MouseButtonRelease:
        emit signalsFinish();
        break;
    default:
        break;
    }
    return QWidget::event(event);
}

void KvoSliderBarVer::wheelEvent(QWheelEvent *event)
{
    setVolume(m_value + (event->angleDelta().y() > 0 ? WheelStep : -WheelStep));
    // Each wheel step restarts the single shot, so a quick run of steps ends in one signalsFinish.
    m_finishTimer.start();
    event->accept();
}

void KvoSliderBarVer::paintEvent(QPaintEvent *)
{
    static QSvgRenderer track(QStringLiteral(":/MediaWidget/images/MediaWidget/Slider-bar-bkprocess.svg"));
    static QSvgRenderer handle(
        QStringLiteral(":/MediaWidget/images/MediaWidget/Sliderbar-handler-12-12.svg"));

    QImage image(size() * devicePixelRatioF(), QImage::Format_ARGB32_Premultiplied);
    image.setDevicePixelRatio(devicePixelRatioF());
    image.fill(Qt::transparent);
    QPainter bar(&image);
    track.render(&bar, rect());
    bar.setCompositionMode(QPainter::CompositionMode_SourceAtop); // only the track turns green
    bar.fillRect(rect().adjusted(0, m_handleTop + HandleSize / 2, 0, 0), QColor(0x00, 0x92, 0x65));
    bar.end();

    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.drawImage(0, 0, image);
    handle.render(&painter, QRectF(0, m_handleTop, HandleSize, HandleSize));
}
