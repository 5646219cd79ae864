#include "screensharecapture.h"

#include <KvoCamera/picturesender.h>

#include <QPixmap>

namespace {

constexpr int CaptureMs = 83;

} // namespace

ScreenShareCapture::ScreenShareCapture(ScreenShareCaptureParams &params, QObject *parent)
    : QObject(parent)
    , m_params(params)
    , m_sender(std::make_unique<PictureSender>(streamOf(params.shareType, params.clientId)))
{
    connect(&m_timer, &QTimer::timeout, this, &ScreenShareCapture::capture);
    connect(m_sender.get(), &PictureSender::wanted, this, [this] {
        if (m_isStarted && !m_timer.isActive())
            capture();
    });
    m_sender->setPaused(true);
}

ScreenShareCapture::~ScreenShareCapture() = default;

QByteArray ScreenShareCapture::streamOf(ushort shareType, uchar clientId)
{
    return "cells/" + QByteArray::number(shareType) + '/' + QByteArray::number(clientId);
}

void ScreenShareCapture::start()
{
    m_isStarted = true;
    m_sender->setPaused(false);
    capture();
}

void ScreenShareCapture::stop()
{
    m_isStarted = false;
    m_timer.stop();
    m_sender->setPaused(true);
}

void ScreenShareCapture::capture()
{
    QWidget *widget = m_params.source.widget;
    if (!widget || !m_sender->isWatched()) {
        m_timer.stop(); // until somebody watches
        return;
    }

    QImage picture = widget->grab().toImage();
    picture.setDevicePixelRatio(1);
    if (picture.width() > m_params.maxSize.width() || picture.height() > m_params.maxSize.height())
        picture = picture.scaled(m_params.maxSize, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    const bool isNew = picture != m_last;
    if (isNew) {
        m_last = picture;
        m_sender->show(picture);
    }
    m_timer.start(isNew ? CaptureMs : m_unchangedInterval);
}
