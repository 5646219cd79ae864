#pragma once

#include <QImage>
#include <QTcpSocket>

// The receiver's side of its talk with the phone window: blocks with their size before them.
class PhoneConnection final
{
public:
    PhoneConnection(quint16 port, QObject *parent);

    QTcpSocket *socket() const { return m_socket; }
    void start() { send(Started, {}); }
    void stop() { send(Stopped, {}); }
    void sendPicture(const QImage &picture);
    void sendSound(const QByteArray &pcm); // 2 channels, 16 bits, 44100 Hz

private:
    enum Type : quint8 { Picture, Sound, Started, Stopped };

    void send(Type type, const QByteArray &payload);

    QTcpSocket *const m_socket;
};
