#pragma once

#include <QImage>
#include <QTimer>
#include <QWidget>

#include <memory>

class AudioPlayer;
class KvoFrameData;
class KvoLiveScreenMonitor;
class LoadingSpinnerWidget;
class RenderBase;

// What draws live pictures here: with the graphics card where "OpenGLRenderEnabled" says so. A widget too.
RenderBase *createRenderer();

// Shows the live screen of a member and plays his shared sound; a logo while he shows none.
class DesktopSharePlayer final : public QWidget
{
    Q_OBJECT

public:
    DesktopSharePlayer(uchar shareType, QWidget *parent); // of the live screen
    ~DesktopSharePlayer() override;

    void startPlay(quint64 uid);
    void stopPlay();
    void setShareType(uchar shareType) { m_shareType = shareType; } // of the next one that plays
    bool isPlaying() const { return m_uid != 0; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void onImage(const QImage &image);
    void onFrame(const KvoFrameData &frame);

    uchar m_shareType;
    quint64 m_uid = 0; // 0: nobody
    RenderBase *const m_renderer;
    QWidget *const m_rendererWidget;
    LoadingSpinnerWidget *m_spinner;
    AudioPlayer *const m_audioPlayer;
    std::unique_ptr<KvoLiveScreenMonitor> m_monitor;
    QTimer m_requestTimer;
};
