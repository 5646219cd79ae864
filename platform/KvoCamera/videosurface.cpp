#include "videosurface.h"

#include "mediaengine.h"
#include "mpvfunctions.h"

#include <QDebug>
#include <QPainter>
#include <QPaintEvent>

namespace {

constexpr size_t Alignment = 64; // bytes: else libmpv draws elsewhere and copies

} // namespace

void VideoSurface::Free::operator()(mpv_render_context *context) const
{
    Late::mpv_render_context_set_update_callback(context, nullptr, nullptr);
    MediaEngine::endInBackground([context, player = player] { Late::mpv_render_context_free(context); });
}

// The player leaves the fourth byte of each pixel open. Over a page of the browser it would be seen through.
static void makeOpaque(QImage &picture)
{
    const int width = picture.width(); // a call for each pixel would cost more than the rest
    for (int y = 0; y < picture.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(picture.scanLine(y));
        for (int x = 0; x < width; ++x)
            line[x] |= 0xff000000;
    }
}

VideoSurface::VideoSurface(QWidget *parent)
    : QWidget(parent)
{
    setAttribute(Qt::WA_OpaquePaintEvent);
}

VideoSurface::~VideoSurface() = default;

void VideoSurface::attach(const std::shared_ptr<mpv_handle> &player)
{
    char type[] = MPV_RENDER_API_TYPE_SW;
    mpv_render_param parameters[] = {{MPV_RENDER_PARAM_API_TYPE, type}, {MPV_RENDER_PARAM_INVALID, nullptr}};
    mpv_render_context *context = nullptr;
    if (const int error = Late::mpv_render_context_create(&context, player.get(), parameters); error < 0) {
        qWarning() << "VideoSurface: no picture:" << Late::mpv_error_string(error);
        return;
    }
    m_context = {context, Free{player}};
    Late::mpv_render_context_set_update_callback(
        context, // called on the player's threads
        [](void *surface) {
            auto *self = static_cast<VideoSurface *>(surface);
            if (!self->m_isUpdateDue.exchange(true))
                QMetaObject::invokeMethod(self, &VideoSurface::onUpdate, Qt::QueuedConnection);
        },
        this);
}

void VideoSurface::detach()
{
    m_context.reset();
    m_hasPicture = false;
    update();
}

// There is a picture. The player no longer calls it a new one when this thread was busy for a moment, but
// sends no other while the film stands.
void VideoSurface::onUpdate()
{
    m_isUpdateDue = false;
    if (!m_context)
        return;
    m_hasPicture = true;
    m_isStale = true;
    if (isVisible() && !visibleRegion().isEmpty()) {
        draw();
        update();
        return;
    }
    // The player waits until its picture was taken.
    int yes = 1, no = 0;
    mpv_render_param parameters[] = {{MPV_RENDER_PARAM_SKIP_RENDERING, &yes},
        {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &no}, {MPV_RENDER_PARAM_INVALID, nullptr}};
    Late::mpv_render_context_render(m_context.get(), parameters);
}

void VideoSurface::draw()
{
    const QSize size = this->size() * devicePixelRatioF();
    if (m_picture.size() != size) {
        const size_t bytesPerLine = (size_t(size.width()) * 4 + Alignment - 1) / Alignment * Alignment;
        m_memory.assign(bytesPerLine * size_t(size.height()) + Alignment, 0);
        void *start = m_memory.data();
        size_t space = m_memory.size();
        std::align(Alignment, bytesPerLine * size_t(size.height()), start, space);
        m_picture = QImage(static_cast<uchar *>(start), size.width(), size.height(), int(bytesPerLine),
            QImage::Format_RGB32);
    }
    if (m_picture.isNull())
        return;

    int dimensions[] = {size.width(), size.height()};
    char format[] = "bgr0";
    size_t stride = size_t(m_picture.bytesPerLine());
    int no = 0;
    mpv_render_param parameters[] = {
        {MPV_RENDER_PARAM_SW_SIZE, dimensions},
        {MPV_RENDER_PARAM_SW_FORMAT, format},
        {MPV_RENDER_PARAM_SW_STRIDE, &stride},
        {MPV_RENDER_PARAM_SW_POINTER, const_cast<uchar *>(m_picture.constBits())},
        {MPV_RENDER_PARAM_BLOCK_FOR_TARGET_TIME, &no},
        {MPV_RENDER_PARAM_INVALID, nullptr},
    };
    Late::mpv_render_context_render(m_context.get(), parameters);
    makeOpaque(m_picture);
    m_isStale = false;
}

void VideoSurface::resizeEvent(QResizeEvent *event)
{
    QWidget::resizeEvent(event);
    m_isStale = true;
}

void VideoSurface::paintEvent(QPaintEvent *event)
{
    if (m_context && m_hasPicture && m_isStale)
        draw();
    QPainter painter(this);
    if (m_hasPicture && !m_picture.isNull())
        painter.drawImage(rect(), m_picture);
    else
        painter.fillRect(event->rect(), Qt::black);
}
