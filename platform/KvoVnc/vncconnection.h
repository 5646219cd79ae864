#pragma once

#include <QByteArray>
#include <QElapsedTimer>
#include <QImage>
#include <QPoint>
#include <QRegion>

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>

class QPainter;
class VncSession;
struct _rfbClient;

// Talks to a VNC server and decodes its picture, on a thread of its own. The thread keeps it until the server
// is done with, however long that takes: nobody waits for it.
class VncConnection final
{
public:
    struct Input
    {
        bool isKey;
        quint32 symbol;
        QPoint place;
        int state; // buttons, or whether the key is pressed
    };

    // Takes over the connected socket.
    VncConnection(int socket, const QByteArray &password, int patience, VncSession *session);
    ~VncConnection();
    VncConnection(const VncConnection &) = delete;

    void run(); // on the thread

    // On the thread of the session.
    void add(const Input &input);
    void paint(QPainter &painter, const QRect &target, const QRect &exposed);
    void leaveSession(); // it gets no signals any more; what was pressed shortly before is still sent

private:
    int greet(_rfbClient *client);
    int serve(_rfbClient *client);
    void sayGoodbye(_rfbClient *client);
    bool sendInputs(_rfbClient *client);
    bool makePicture(_rfbClient *client);
    void fitPicture();
    void publishPicture();
    QImage shrunk(const QRect &area) const;
    template <class Signal, class... Arguments>
    void tell(Signal signal, Arguments... arguments);
    void tellChange(const QRect &area);

    static VncConnection *of(_rfbClient *client);
    template <class... Arguments>
    static void paintWhileSeen(void (*&paint)(_rfbClient *, Arguments...));

    const int m_socket;
    const int m_wake; // becomes readable when there is something to do
    const QByteArray m_password;
    const int m_patience;
    std::atomic<VncSession *> m_session; // null once it has left

    // Of the thread.
    QImage m_decoded;
    QRegion m_decodedArea;
    int m_merged = 0; // pixels in a row that became one of the picture; 0: there is none yet
    bool m_passwordAsked = false;
    bool m_isTooLarge = false;

    std::mutex m_mutex; // guards the rest; never held for long, the window waits for it
    QImage m_picture; // about as large as it is drawn
    QSize m_size; // of the remote screen
    int m_neededMerged = 0; // as last drawn
    QRect m_changed; // not yet told
    std::deque<Input> m_inputs;
    int m_buttons = 0; // as last entered
    QElapsedTimer m_sincePress; // or release, of keys too
    bool m_hasFinished = false;
    std::condition_variable m_finished;
};
