#pragma once

#include "kvoframedata.h"

#include <QImage>
#include <QObject>

#include <memory>

class PictureReceiver;

// Shows what another member's KvoLiveScreen of the same type sends.
class KvoLiveScreenMonitor final : public QObject
{
    Q_OBJECT

public:
    KvoLiveScreenMonitor(quint64 uid, uint shareType, bool);
    ~KvoLiveScreenMonitor() override;

    void StartupActivePullMode(bool pull) { m_pulls = pull; } // pictures only on request
    // Answered by imageReady() when there is a newer picture than the last one.
    void requestOneImage();
    void changeOutput(int, int, int, int) { } // the whole picture

public slots:
    void changeDelay() { } // for the client: here sound and pictures are shown as they come

signals:
    void imageReady(const QImage &image);
    void frameReady(const KvoFrameData &frame); // of sources that give raw frames: none here

private:
    const std::unique_ptr<PictureReceiver> m_receiver;
    bool m_pulls = false;
    QImage m_newest;
};
