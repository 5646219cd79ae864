#pragma once

#include <QMap>
#include <QWidget>

class PcMirrorSubPage;
class RenderBase;
namespace pcmirror {
class PcMirrorEventSender;
}

// Shows the screen that a device casts here, as large as it fits, and how to cast while none does.
class CastPlayerArea final : public QWidget
{
    Q_OBJECT

public:
    explicit CastPlayerArea(QWidget *parent);

    void setPlaying(bool playing);
    void fit(const QSize &window); // after each change of the window's size

    void setDevice(const QString &uuid); // whose pictures follow
    void setDeviceScreen(const QString &uuid, const QSize &size); // from now on it keeps that size
    void onImageReady(const QImage &image);
    void showWaiting(); // until its first picture
    void forgetSize();
    QSize imageSize() const { return m_imageSize; }

    PcMirrorSubPage *guidePage() const { return m_guidePage; }

signals:
    void input(const QByteArray &data); // for the device
    void writingRefused(); // there is no board over the picture

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    void changePlayerSize();

    RenderBase *const m_render;
    QWidget *const m_renderWidget;
    PcMirrorSubPage *m_guidePage;
    pcmirror::PcMirrorEventSender *m_eventSender;
    QMap<QString, QSize> m_senderSizes; // that they have said, by uuid
    QString m_device;
    QSize m_imageSize;
};
