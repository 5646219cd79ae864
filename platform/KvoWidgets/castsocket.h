#pragma once

#include <QByteArray>
#include <QObject>
#include <QTimer>

class QTcpSocket;

// One end of the connection between a device that casts its screen and the computer that shows it. Both say
// blocks of a kind with data.
class CastSocket final : public QObject
{
    Q_OBJECT

public:
    enum Kind : quint8 {
        // From the device.
        Hello, // a CastGreeting, first of all
        ScreenSize, // two numbers of 16 bits, big-endian
        CompletePicture, // as PictureCodec makes them
        Picture,
        Sound, // 2 channels, 16 bits, 44100 Hz

        // To the device.
        Accepted,
        WrongCode,
        Refused, // the user doesn't want it, or there are enough
        Show, // pictures are wanted from now on, beginning with a complete one
        Hide,
        PictureSeen, // time for another one
        Input, // a CastInput

        // Answered by the socket itself.
        AreYouThere,
        StillHere,

        KindCount
    };

    // Receivers listen on the first of these that is free: several may run on one computer.
    static constexpr quint16 FirstPort = 7410;
    static constexpr quint16 LastPort = 7429;

    CastSocket(QTcpSocket *socket, QObject *parent); // takes the socket over

    // Before anything is known of the other end only small blocks make sense. Larger ones end the connection.
    void setLargestBlock(quint32 size) { m_largestBlock = size; }
    void noticeLoss(); // it closes some seconds after the other end has vanished or hangs
    QString peer() const; // its address, for the log
    void send(Kind kind, const QByteArray &data = {});
    void close(); // what was sent still arrives

signals:
    void received(CastSocket::Kind kind, const QByteArray &data);
    void closed();

private:
    void read();

    QTcpSocket *const m_socket;
    quint32 m_largestBlock = 1024;
    QTimer m_asking;
    int m_unanswered = 0;
};

// Who wants to cast.
struct CastGreeting
{
    QString code;
    QString name;
    qint32 type = 0; // KvoAirPlayerSenderConnectionInfo::type

    QByteArray toBytes() const;
    static bool fromBytes(const QByteArray &bytes, CastGreeting &greeting);
};
