/*
 * Receives a shared phone screen piece by piece and paints it centred on black, while a second
 * receiver takes care of the sound. onWinChange() gives the full picture its size and onCellDraw()
 * paints the changed cells into it; both then have fitPicture() make the scaled copy that
 * paintEvent() draws. The waiting picture shows as long as nothing is started or no size has come.
 */
#include "screenmirrorrecwidget.h"

#include "mirror/casting/waitingpicture.h"

#include <KvoWidgets/screensharereceiver.h>
#include <LinkEngine/model.h>
#include <LinkEngine/openaudiorecv.h>

#include <QPainter>
#include <QPaintEvent>

namespace {

constexpr ushort PhoneShare = 3; // as KvoVideoPlayer sends it

// A new QPixmap has undefined contents until it is filled.
QPixmap blackPixmap(const QSize &size)
{
    QPixmap pixmap(size);
    pixmap.fill(Qt::black);
    return pixmap;
}

} // namespace

// The pictures start as one black pixel, since scaling a null pixmap would only give a null one
// again.
ScreenMirrorRecWidget::ScreenMirrorRecWidget(
    quint64 senderUid, uchar senderClientId, uchar localClientId, QWidget *parent)
    : QWidget(parent)
    , m_senderUid(senderUid)
    , m_senderClientId(senderClientId)
    , m_localClientId(localClientId)
    , m_fullPixmap(blackPixmap({1, 1}))
    , m_scaledPixmap(blackPixmap({1, 1}))
{ }

ScreenMirrorRecWidget::~ScreenMirrorRecWidget() = default;

void ScreenMirrorRecWidget::startReceive()
{
    if (m_started)
        return;
    clear();
    m_started = true;
    m_sound = std::make_unique<OpenAudioRecv>(m_senderUid);

    // Anew for each phone: it tells only what has changed since its last picture.
    const auto model = Model::getInstance();
    m_receiver = std::make_unique<ScreenShareReceiver>(nullptr, model ? model->getClassroomId() : 0,
        m_senderUid, uchar(0), PhoneShare, ushort(0), m_senderClientId, m_localClientId);
    connect(m_receiver.get(), &ScreenShareReceiver::SSWinChange, this,
        [this](ushort width, ushort height) { onWinChange(width, height); });
    connect(m_receiver.get(), &ScreenShareReceiver::SSCellDraw, this,
        [this](ushort, const QRect &rect, const QPixmap &pixmap) { onCellDraw(rect, pixmap); });
}

void ScreenMirrorRecWidget::stopReceive()
{
    m_started = false;
    m_receiver.reset();
    m_sound.reset();
    clear();
    update();
}

void ScreenMirrorRecWidget::clear()
{
    m_fullPixmap.fill(Qt::black);
    m_scaledPixmap.fill(Qt::black);
}

void ScreenMirrorRecWidget::onWinChange(int width, int height)
{
    const QSize size(width, height);
    // An empty size would turn the full picture into a null pixmap, which could no longer be
    // painted on.
    if (size == m_shareSize || size.isEmpty())
        return;
    m_shareSize = size;
    // The old picture, stretched to the new size, stands in until new cells cover it.
    m_fullPixmap = m_fullPixmap.scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    fitPicture();
}

void ScreenMirrorRecWidget::onCellDraw(const QRect &rect, const QPixmap &pixmap)
{
    // The painter is a temporary that ends with this statement, so the pixmap is free again when
    // fitPicture() reads it.
    QPainter(&m_fullPixmap).drawPixmap(rect, pixmap);
    fitPicture();
}

void ScreenMirrorRecWidget::fitPicture()
{
    const double ratio = devicePixelRatioF();
    // Counted in device pixels: a widget of 400x300 at ratio 1.5 gets 600x450. A phone picture of
    // 1080x1920 then becomes 253x450 and is drawn at x = 173, y = 0.
    m_scaledPixmap = blackPixmap(size() * ratio);
    const QPixmap picture
        = m_fullPixmap.scaled(m_scaledPixmap.size(), Qt::KeepAspectRatio, Qt::SmoothTransformation);
    QPainter(&m_scaledPixmap)
        .drawPixmap((m_scaledPixmap.width() - picture.width()) / 2,
            (m_scaledPixmap.height() - picture.height()) / 2, picture);
    // Set only after drawing, so that the offsets above count device pixels. From here on the
    // pixmap measures as much as the widget in logical pixels.
    m_scaledPixmap.setDevicePixelRatio(ratio);
    update();
}

void ScreenMirrorRecWidget::resizeEvent(QResizeEvent *event)
{
    fitPicture();
    QWidget::resizeEvent(event);
}

void ScreenMirrorRecWidget::paintEvent(QPaintEvent *event)
{
    QWidget::paintEvent(event);
    QPainter painter(this);
    if (m_started && m_shareSize.isValid())
        painter.drawPixmap(0, 0, m_scaledPixmap);
    else
        paintWaitingPicture(painter, rect());
}
