#pragma once

#include "kvoairplayersenderconnectioninfo.h"

#include <KvoCamera/picturecodec.h>

#include <QFutureWatcher>
#include <QObject>
#include <QQueue>

class CastSocket;

// A device that may cast its screen to this computer. It sends pictures and sound while it is shown.
class CastingDevice final : public QObject
{
    Q_OBJECT

public:
    CastingDevice(CastSocket *socket, const KvoAirPlayerSenderConnectionInfo &info, QObject *parent);

    const KvoAirPlayerSenderConnectionInfo &info() const { return m_info; }
    void setShown(bool shown);
    void sendInput(const QByteArray &input); // a CastInput

signals:
    void picture(const QImage &picture);
    void sound(const QByteArray &pcm);
    void screenSize(const QByteArray &size); // two numbers of 16 bits, big-endian
    void left();

private:
    struct Part
    {
        QByteArray data;
        bool isComplete;
    };

    void receive(int kind, const QByteArray &data);
    void takePicture(const Part &part);
    void decodeNext();
    void onDecoded();

    CastSocket *const m_socket;
    const KvoAirPlayerSenderConnectionInfo m_info;
    const std::shared_ptr<PictureCodec::Decoder> m_decoder; // with the work that runs
    QFutureWatcher<QImage> m_work;
    QQueue<Part> m_waiting;
    bool m_isShown = false;
    bool m_needsComplete = true;
    bool m_isDecoding = false; // until the result is taken: a watcher forgets that of work that is replaced
    int m_damaged = 0; // in a row
};
