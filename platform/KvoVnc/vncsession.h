#pragma once

#include <QByteArray>
#include <QElapsedTimer>
#include <QImage>
#include <QObject>
#include <QRegion>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

class QPainter;
struct _rfbClient;

// One connection to a VNC server, from its greeting to its end. A thread of its own talks to the server and
// decodes the picture; the signals come on the thread that this object lives on.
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
    struct Input
    {
        bool isKey;
        quint32 symbol;
        QPoint place;
        int state; // buttons, or whether the key is pressed
    };

    void run();
    int greet(_rfbClient *client);
    int serve(_rfbClient *client);
    void sayGoodbye(_rfbClient *client);
    bool sendInputs(_rfbClient *client);
    bool makePicture(_rfbClient *client);
    void publishPicture();
    void add(const Input &input);
    template <class Call>
    void later(Call call);

    static VncSession *of(_rfbClient *client);

    const int m_socket;
    const int m_wake; // becomes readable when there is input to send
    const QByteArray m_password;
    const int m_patience;
    std::atomic_bool m_stopped{false};

    // Of the thread.
    QImage m_decoded;
    QRegion m_decodedArea;
    bool m_passwordAsked = false;
    bool m_isTooLarge = false;

    std::mutex m_mutex; // guards the rest
    QImage m_picture;
    QRect m_changed; // not yet told
    std::deque<Input> m_inputs;
    int m_buttons = 0; // as last entered
    QElapsedTimer m_sincePress; // or release, of keys too
    bool m_hasFinished = false;
    std::condition_variable m_finished;

    std::thread m_thread; // last: it uses all others
};
