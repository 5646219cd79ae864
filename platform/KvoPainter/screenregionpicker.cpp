/*
 * Covers all screens with one window that paints pictures of them, and hands over the part that
 * the user frames. Press, move and release set m_start and m_frame in the window's coordinates,
 * and a release with a large enough frame emits picked and closes. A close by any other way emits
 * canceled from closeEvent, where m_isDone sees to it that one signal is all.
 */
#include "screenregionpicker.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPainter>

#include <algorithm>

ScreenRegionPicker::ScreenRegionPicker()
    : QWidget(nullptr, Qt::Window | Qt::FramelessWindowHint | Qt::WindowStaysOnTopHint)
{
    // The pictures are taken before this window shows, or it would be in them. Places count from
    // the top left of all screens: one at x = -1920 gets 0, its neighbour at 0 gets 1920.
    const QRect all = QGuiApplication::primaryScreen()->virtualGeometry();
    for (QScreen *screen : QGuiApplication::screens())
        m_screens.push_back({screen->geometry().translated(-all.topLeft()), screen->grabWindow(0)});

    setAttribute(Qt::WA_DeleteOnClose);
    setWindowModality(Qt::ApplicationModal); // the window that asked may be so itself
    setCursor(Qt::CrossCursor);
    setGeometry(all);
}

void ScreenRegionPicker::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    for (const Screen &screen : m_screens)
        painter.drawPixmap(screen.place, screen.picture);

    const QColor shade(0, 0, 0, 110);
    const QColor edge(0x2a, 0x82, 0xe4);
    for (const QRect &outside : QRegion(rect()) - m_frame)
        painter.fillRect(outside, shade);
    if (m_frame.isValid()) {
        painter.setPen(edge);
        // The line runs just outside the frame, so it hides nothing of what is picked.
        painter.drawRect(m_frame.adjusted(-1, -1, 0, 0));
    }
}

void ScreenRegionPicker::mousePressEvent(QMouseEvent *event)
{
    if (event->button() == Qt::LeftButton)
        m_start = event->pos();
    else
        close();
}

void ScreenRegionPicker::mouseMoveEvent(QMouseEvent *event)
{
    if (!m_start)
        return;
    m_frame = QRect(*m_start, event->pos()).normalized() & rect();
    update();
}

void ScreenRegionPicker::mouseReleaseEvent(QMouseEvent *event)
{
    constexpr int Smallest = 4; // less is a click
    if (event->button() != Qt::LeftButton || !m_start)
        return;
    // Takes in the place of the release, and needs m_start for that.
    mouseMoveEvent(event);
    m_start.reset();
    // The window stays open, and the user can try again.
    if (m_frame.width() < Smallest || m_frame.height() < Smallest)
        return;
    m_isDone = true;
    emit picked(region());
    close();
}

void ScreenRegionPicker::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Escape)
        close();
}

void ScreenRegionPicker::closeEvent(QCloseEvent *event)
{
    QWidget::closeEvent(event);
    if (!std::exchange(m_isDone, true))
        emit canceled();
}

// In the pixels of the finest screen that it touches.
QPixmap ScreenRegionPicker::region() const
{
    double ratio = 1;
    for (const Screen &screen : m_screens) {
        if (screen.place.intersects(m_frame))
            ratio = std::max(ratio, screen.picture.devicePixelRatio());
    }

    QPixmap region(m_frame.size() * ratio);
    // Shows where the frame covers a gap between screens.
    region.fill(Qt::black);
    QPainter painter(&region);
    painter.scale(ratio, ratio);
    painter.translate(-m_frame.topLeft());
    for (const Screen &screen : m_screens)
        painter.drawPixmap(screen.place, screen.picture);
    return region;
}
