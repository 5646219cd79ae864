#pragma once

#include "coursewarefiledetail/m3u8info.h"
#include "mediawindowbase/mediawindowbase.h"

#include <QElapsedTimer>

class KvoRestartObscurationWidget;
class QLabel;
class VideoArea;

// A video in class.
class MediaVideoShowWidget final : public MediaWindowBase
{
    Q_OBJECT

public:
    MediaVideoShowWidget(FileKey key, QWidget *parent);
    ~MediaVideoShowWidget() override;

    // All paths are on the web server. thumbnailPath: a picture for while it doesn't play. m3u8Path: the same
    // video as a stream. Each may be empty; m3u8Info has no fileUrl unless the stream is encrypted.
    void openVideo(const QString &fileId, const QString &fileName, const QString &mediaPath, QRect area,
        const QString &thumbnailPath, const QString &m3u8Path, const M3u8Info &m3u8Info);

    void setMaximum(bool maximum) override;

protected:
    QUrl getPlayUrl() override;
    bool mayOperate() const override;
    void fitControls() override;
    void showState(emPlayState state) override;
    void showError(const KVOAVPlayerError &error) override;

    void writeTail(StatusWriter &status) override;
    bool readTail(StatusReader &status, const Received &received) override;

    bool eventFilter(QObject *watched, QEvent *event) override;

private:
    struct Source
    {
        QString thumbnailPath;
        QString m3u8Path;
        M3u8Info m3u8Info;
    };

    void initControlWidget();
    void takeBarIntoClassroomFrame();
    void initRestartOverlay();

    void open(QRect area);
    void onStarted();

    Source m_source;
    VideoArea *m_videoWidget;
    QWidget *m_videoControlWidget = nullptr;
    KvoRestartObscurationWidget *m_restartOverlay = nullptr;
    QLabel *m_dividerLabel = nullptr;
    QElapsedTimer m_playRequestTime; // since the first wish to play, until the first picture moves
    bool m_firstStartPending = true;
};
