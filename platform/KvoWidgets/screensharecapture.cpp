/*
 * While started, an event filter on the application marks the source as painted, and a single-shot
 * timer turns a burst of such marks into one look. The look grabs the source with its popups,
 * compares the result with the last picture and shows the sender a differing one. It then starts
 * the timer again as a pause, during which new marks merely wait. Without a watcher no timer is
 * started after a look, and the sender's wanted signal gets things going again.
 */
#include "screensharecapture.h"

#include <KvoCamera/picturesender.h>

#include <QApplication>
#include <QPainter>
#include <QPixmap>

namespace {

constexpr int CaptureMs = 83;

// Also over the border of windows.
bool isWithin(const QWidget *outer, const QWidget *inner)
{
    // Starts at the parent, so a widget is not within itself; a null outer gives false, as the
    // climb ends at null.
    do
        inner = inner->parentWidget();
    while (inner && inner != outer);
    return inner;
}

} // namespace

ScreenShareCapture::ScreenShareCapture(ScreenShareCaptureParams &params, QObject *parent)
    : QObject(parent)
    , m_params(params)
    , m_sender(std::make_unique<PictureSender>(streamOf(params.shareType, params.clientId)))
{
    m_timer.setSingleShot(true);
    connect(&m_timer, &QTimer::timeout, this, [this] {
        // No mark during the pause means no look: the timer then rests until the next event starts
        // it with 0.
        if (m_isPainted)
            capture();
    });
    connect(m_sender.get(), &PictureSender::wanted, this, [this] {
        if (m_isStarted && !m_timer.isActive())
            capture();
    });
    m_sender->setPaused(true);
}

ScreenShareCapture::~ScreenShareCapture() = default;

QByteArray ScreenShareCapture::streamOf(ushort shareType, uchar clientId)
{
    // ScreenShareReceiver builds its name here too, so both ends have to agree: type 3 and client
    // 7 give "cells/3/7".
    return "cells/" + QByteArray::number(shareType) + '/' + QByteArray::number(clientId);
}

void ScreenShareCapture::start()
{
    m_isStarted = true;
    qApp->installEventFilter(this);
    m_sender->setPaused(false);
    capture();
}

void ScreenShareCapture::stop()
{
    m_isStarted = false;
    qApp->removeEventFilter(this);
    m_timer.stop();
    m_sender->setPaused(true);
}

void ScreenShareCapture::clear()
{
    if (m_last.isNull())
        return;
    // Kept as the last picture too, so the next look compares the source with black and sends it
    // again.
    m_last.fill(Qt::black);
    m_sender->show(m_last);
}

// The window around the source also changes, with each second of the class's clock.
bool ScreenShareCapture::isChange(const QWidget &widget, const QEvent &event) const
{
    const QWidget *source = m_params.sourceWidget;
    if (!source)
        return false;
    switch (event.type()) {
    case QEvent::Paint:
        return &widget == source || isWithin(source, &widget);
    case QEvent::Timer: // a web page has a new picture; it isn't painted while others cover it
        return widget.inherits("QQuickWidget") && isWithin(source, &widget);
    case QEvent::Hide: // a web page isn't painted for what no longer covers it
        return isWithin(source, &widget);
    default:
        return false;
    }
}

bool ScreenShareCapture::eventFilter(QObject *watched, QEvent *event)
{
    const bool mayChange = event->type() == QEvent::Paint || event->type() == QEvent::Timer
        || event->type() == QEvent::Hide; // most events are others, also for objects of other libraries
    // The cast needs isWidgetType() tested before it. One mark is enough until the next look, so
    // further events are passed over cheaply.
    if (!mayChange || m_isLooking || m_isPainted || !watched->isWidgetType()
        || !isChange(*static_cast<QWidget *>(watched), *event))
        return false;
    m_isPainted = true;
    if (!m_timer.isActive())
        m_timer.start(0);
    return false;
}

void ScreenShareCapture::capture()
{
    m_isPainted = false;
    if (!m_params.sourceWidget || !m_sender->isWatched())
        return; // until somebody watches

    // grab() paints the widgets, and those paint events pass this same filter. Without the flag
    // each look would cause the next.
    m_isLooking = true;
    const bool isHidden = !m_params.sourceWidget->isVisible();
    const QImage now = isHidden && !m_last.isNull() ? m_last : picture(); // a hidden page is blank
    m_isLooking = false;
    const bool isNew = now != m_last;
    if (isNew) {
        m_last = now;
        m_sender->show(now);
    }
    // After a change the next look comes 83 ms later at the earliest, so at most about 12 pictures
    // go out in a second.
    m_timer.start(isNew ? CaptureMs : m_unchangedInterval);
}

QVector<QWidget *> ScreenShareCapture::popups() const
{
    QVector<QWidget *> found;
    const QWidgetList windows = QApplication::topLevelWidgets();
    for (QWidget *window : windows) {
        if (window->isVisible() && isWithin(m_params.sourceWidget, window))
            found.append(window);
    }
    return found;
}

QImage ScreenShareCapture::picture() const
{
    QWidget *widget = m_params.sourceWidget;
    QPixmap whole = widget->grab();
    for (QWidget *popup : popups())
        QPainter(&whole).drawPixmap(widget->mapFromGlobal(popup->pos()), popup->grab());

    QImage picture = whole.toImage();
    // Up to here the painter worked in widget coordinates; now sizes count in pixels. At a ratio
    // of 2, a widget of 1280x720 gives 2560x1440, which the default maximum brings down to
    // 1920x1080.
    picture.setDevicePixelRatio(1);
    if (picture.width() > m_params.maxSize.width() || picture.height() > m_params.maxSize.height())
        picture = picture.scaled(m_params.maxSize, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    return picture;
}
