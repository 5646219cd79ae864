/*
 * Shows the latest picture of a device as large as fits, centred on black, and turns input on it
 * into data for the device. Every event passes through event(), which first takes out Escape, then
 * offers the rest to m_input, and leaves to QWidget what that does not consume. Leaving is only
 * announced by left(); the receiver has to close the window.
 */
#include "castfullscreen.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>
#include <QToolButton>

namespace {

constexpr int ButtonSize = 36;
constexpr int ButtonMargin = 16;

} // namespace

CastFullScreen::CastFullScreen()
    : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint)
    , m_input(nullptr)
    , m_leave(new QToolButton(this))
{
    // Closing deletes the window, so no pointer to it may be used afterwards.
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_OpaquePaintEvent);
    m_leave->setFixedSize(ButtonSize, ButtonSize);
    m_leave->setToolTip(qtTrId("ID_Mirror_LeaveFullScreen"));
    m_leave->setStyleSheet(
        QStringLiteral("QToolButton{border:none;border-radius:18px;background:rgba(28,28,28,160);padding:6px;"
                       "image:url(:/casting/leave_fullscreen.svg);}"
                       "QToolButton:hover{background:rgba(64,64,64,220);}"));
    connect(m_leave, &QToolButton::clicked, this, &CastFullScreen::left);
    connect(&m_input, &pcmirror::PcMirrorEventSender::sendCtrlData, this, &CastFullScreen::input);
}

void CastFullScreen::drawImage(const QImage &image)
{
    m_image = image;
    update();
}

QRect CastFullScreen::picturePlace() const
{
    // A 1920x1080 picture in a 1600x1200 window becomes 1600x900, 150 pixels from the top.
    QRect place(QPoint(), (m_image.isNull() ? m_size : m_image.size()).scaled(size(), Qt::KeepAspectRatio));
    place.moveCenter(rect().center());
    return place;
}

// What is done on the picture is for the device.
bool CastFullScreen::event(QEvent *event)
{
    if (event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape) {
        emit left();
        return true;
    }
    const QRect place = picturePlace();
    // Also keeps the divisions below from dividing by zero.
    if (!place.isEmpty() && !m_size.isEmpty()) {
        m_input.setOrigin(place.topLeft());
        // Set anew for each event because window and picture may have changed size. A 2560x1440
        // device shown at 1280x720 gets factors of 2.
        m_input.setTransform(
            double(m_size.width()) / place.width(), double(m_size.height()) / place.height());
        if (m_input.eventFilter(this, event))
            return true;
    }
    return QWidget::event(event);
}

// Also by the window manager's own key.
void CastFullScreen::closeEvent(QCloseEvent *event)
{
    // A receiver that answers left() by closing the window gets it once more from here.
    emit left();
    QWidget::closeEvent(event);
}

void CastFullScreen::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.fillRect(rect(), Qt::black);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(picturePlace(), m_image);
}

void CastFullScreen::resizeEvent(QResizeEvent *)
{
    m_leave->move(width() - ButtonSize - ButtonMargin, ButtonMargin);
}
