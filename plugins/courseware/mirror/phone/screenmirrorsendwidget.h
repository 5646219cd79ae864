#pragma once

#include "kvovideoplayer.h"
#include "phoneblock.h"

#include <QPointer>
#include <QProcess>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

class MirrorWidget;

// Receives a phone through a helper program of the client, which phones find in the network. The helper
// connects to a server of this page; when it is gone, it starts again.
class ScreenMirrorSendWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit ScreenMirrorSendWidget(MirrorWidget *parent);
    ~ScreenMirrorSendWidget() override;

    void startServer();

private slots:
    void onClientError(QAbstractSocket::SocketError socketError);
    void onProcessError(QProcess::ProcessError error);

private:
    void onNewConnection();
    void onReadyRead();
    void onClientDisconnected();
    void onAcceptError(QAbstractSocket::SocketError socketError);
    void handle(const PhoneBlock &block);
    void setStarted(bool started);
    void dropClient();

    MirrorWidget *const m_mirrorWidget;
    QProcess m_process;
    QTcpServer m_server; // of this computer only
    QPointer<QTcpSocket> m_client;
    PhoneBlockReader m_reader;
    KvoVideoPlayer m_player;
    QImage m_newest; // of those that have come at once
    QTimer m_restart;
    bool m_started = false; // the phone mirrors its screen
};
