#pragma once

#include <KvoCamera/picturecodec.h>
#include <KvoWidgets/castinput.h>
#include <KvoWidgets/castsocket.h>

#include <QFutureWatcher>
#include <QPointer>

// A device's connection to the computer that it casts to. Pictures and sound leave only while the computer
// shows them, the newest picture first.
class CastClient final : public QObject
{
    Q_OBJECT

public:
    explicit CastClient(QObject *parent = nullptr);

    // address: "1.2.3.4", with or without ":port", or what the QR code says. Empty: this computer. Without a
    // port the code decides which of the computer's receivers is meant.
    void cast(const QString &address, const CastGreeting &greeting);
    void stop();

    bool isAccepted() const { return m_isAccepted; }
    bool isShown() const { return m_isShown; }
    bool isIdle() const { return !m_isNew && !m_work.isRunning() && m_unseen == 0; } // all was seen

    void setScreenSize(const QSize &size); // pictures may have another one
    void show(const QImage &picture);
    void play(const QByteArray &pcm); // 2 channels, 16 bits, 44100 Hz

signals:
    void accepted();
    void refused(CastSocket::Kind reason); // WrongCode; Refused; KindCount: nobody is there
    void shownChanged(bool shown);
    void input(const CastInput &input);
    void ended();

private:
    void tryNext();
    void receive(CastSocket::Kind kind, const QByteArray &data);
    void onClosed();
    void sendNext();
    void onEncoded();

    CastGreeting m_greeting;
    QString m_host;
    QList<quint16> m_ports; // still to be tried
    CastSocket::Kind m_reason = CastSocket::KindCount;
    QPointer<CastSocket> m_socket;
    bool m_isAccepted = false;
    bool m_isShown = false;

    const std::shared_ptr<PictureCodec::Encoder> m_encoder; // with the work that runs
    QFutureWatcher<PictureCodec::Encoder::Picture> m_work;
    QImage m_picture;
    bool m_isNew = false;
    bool m_needsComplete = true;
    bool m_isEncoding = false; // until the result is taken: a watcher forgets that of work that is replaced
    int m_unseen = 0;
};
