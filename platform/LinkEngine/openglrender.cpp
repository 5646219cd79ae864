/*
 * Keeps the latest picture and paints it when Qt next calls paintGL(), over a background fill.
 */
#include "openglrender.h"

#include <QPainter>

OpenGLRender::OpenGLRender(QWidget *parent)
    : QOpenGLWidget(parent)
{ }

void OpenGLRender::drawImage(const QImage &image)
{
    m_image = image;
    update();
}

void OpenGLRender::paintGL()
{
    QPainter painter(this);
    painter.fillRect(rect(), getFillColor());
    if (m_image.isNull() || m_drawsNothing)
        return;
    QRect target = rect();
    if (isKeepRatioVisible()) {
        // A picture of 1600x900 in a widget of 800x800 becomes 800x450 and is centred, with the
        // fill above and below.
        target.setSize(m_image.size().scaled(size(), Qt::KeepAspectRatio));
        target.moveCenter(rect().center());
    }
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(target, m_image);
}
