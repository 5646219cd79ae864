#pragma once

#include "phoneblock.h"

#include <QImage>
#include <QProcess>
#include <QTcpServer>
#include <QTimer>

#include <memory>

class QTcpSocket;

// Runs the program to which phones mirror their screen, and takes what it says. It starts anew whenever it
// ends.
class PhoneReceiver final : public QObject
{
    Q_OBJECT

public:
    // The window is made anew when its member has lost the class for a moment. The phone shall not notice.
    static std::unique_ptr<PhoneReceiver> take(); // what the window before has left, else a new one
    static void leave(std::unique_ptr<PhoneReceiver> receiver);

    ~PhoneReceiver() override;

    void start();
    bool isStarted() const { return m_started; } // a phone mirrors its screen
    QImage picture() const { return m_picture; } // its last one

    // What the user wants of its sound.
    struct SoundChoice
    {
        bool isPlayedHere = false;
        bool isShared = false;
    };
    SoundChoice soundChoice;

signals:
    void startedChanged(bool started);
    void pictureCame();
    void soundCame(const QByteArray &pcm, int frames);

private:
    PhoneReceiver();

    void onNewConnection();
    void onReadyRead();
    void onClientDisconnected();
    void onClientError(QAbstractSocket::SocketError socketError);
    void onAcceptError(QAbstractSocket::SocketError socketError);
    void onProcessError(QProcess::ProcessError error);
    void handle(const PhoneBlock &block);
    void setStarted(bool started);
    void dropClient();

    QProcess m_process;
    QTcpServer m_server;
    QTcpSocket *m_client = nullptr; // the program's connection
    PhoneBlockReader m_reader;
    QTimer m_patience; // without a window
    QTimer m_restart;
    bool m_started = false;
    QImage m_picture;
    QImage m_newest; // of what has just been read
};
