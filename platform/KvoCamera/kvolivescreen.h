#pragma once

#include "screensharecaptureinfoparams.h"

#include <QObject>

#include <memory>

class PictureSender;

// The pictures that this member gives it, for all who watch his screen of that type (KvoLiveScreenMonitor).
class KvoLiveScreen final : public QObject
{
    Q_OBJECT

public:
    KvoLiveScreen(ScreenShareCaptureInfoParams params, uint shareType, float quality);
    ~KvoLiveScreen() override;

    static QByteArray streamOf(uint shareType);

    bool isWatched() const; // else no picture need be made
    void pause();
    void resume();
    void sigForceKeyFrameOut(); // the next picture is complete

public slots:
    void sendBrowerImage(const QImage &image);

signals:
    void pictureWanted(); // somebody has begun to watch

private:
    const std::unique_ptr<PictureSender> m_sender;
};
