#pragma once

#include <QObject>
#include <QRect>

#include <memory>

class QPainter;
class VncConnection;

// One connection to a VNC server, from its greeting to its end, for the thread that this object lives on.
class VncSession final : public QObject
{
    Q_OBJECT

public:
    // Takes over the connected socket. patience: seconds without an answer until the connection counts as
    // lost.
    VncSession(int socket, const QByteArray &password, int patience, QObject *parent);
    ~VncSession() override; // sends the last inputs, and waits for no server that hangs

    void sendPointer(const QPoint &place, int buttons);
    void sendKey(quint32 symbol, bool pressed);

    void paint(QPainter &painter, const QRect &target, const QRect &exposed);

signals:
    void connected();
    void failed(int error); // KvoVncWidget::Error; the last signal
    void resized(QSize size);
    void pictureChanged(QRect area); // of the remote screen

private:
    const std::shared_ptr<VncConnection> m_connection; // its thread has it too
};
