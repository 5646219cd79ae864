#include "vncsession.h"

#include "kvovncwidget.h"

#include <rfb/rfbclient.h>

#include <QDeadlineTimer>
#include <QPainter>

#include <algorithm>
#include <csignal>
#include <cstring>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr qint64 MostPixels = 64 * 1000 * 1000; // two 8K screens; 256 MB
constexpr int Quality = 8; // of 9; text stays sharp
constexpr std::chrono::milliseconds Farewell(500); // for what was pressed or released so shortly before
char sessionTag;

// How many pixels in a row become one before the picture is drawn. Drawing blends two at most: when a picture
// shrinks further, letters and lines would get lost.
int mergedPixels(const QSize &picture, qreal shownWidth)
{
    int count = 1;
    while (picture.width() >= 2 * count * shownWidth)
        count *= 2;
    return count;
}

} // namespace

VncSession::VncSession(int socket, const QByteArray &password, int patience, QObject *parent)
    : QObject(parent)
    , m_socket(socket)
    , m_wake(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC))
    , m_password(password)
    , m_patience(patience)
    , m_thread([this] { run(); })
{ }

VncSession::~VncSession()
{
    {
        std::unique_lock lock(m_mutex);
        m_stopped = true;
        eventfd_write(m_wake, 1);
        if (m_sincePress.isValid() && !m_sincePress.hasExpired(Farewell.count()))
            m_finished.wait_for(lock, Farewell, [this] { return m_hasFinished; });
    }
    shutdown(m_socket, SHUT_RDWR); // ends every wait for the server
    m_thread.join();
    close(m_socket);
    close(m_wake);
}

VncSession *VncSession::of(rfbClient *client)
{
    return static_cast<VncSession *>(rfbClientGetClientData(client, &sessionTag));
}

// What this session posts to itself goes with it.
template <class Call>
void VncSession::later(Call call)
{
    QMetaObject::invokeMethod(this, std::move(call), Qt::QueuedConnection);
}

// --- Input and picture, on the thread of the widget

void VncSession::sendPointer(const QPoint &place, int buttons)
{
    add({false, 0, place, buttons});
}

void VncSession::sendKey(quint32 symbol, bool pressed)
{
    add({true, symbol, QPoint(), pressed});
}

void VncSession::add(const Input &input)
{
    const std::lock_guard lock(m_mutex);
    // Of a movement only its end counts.
    const bool isMovement
        = !input.isKey && !m_inputs.empty() && !m_inputs.back().isKey && m_inputs.back().state == input.state;
    if (isMovement)
        m_inputs.back() = input;
    else
        m_inputs.push_back(input);
    if (input.isKey || std::exchange(m_buttons, input.state) != input.state)
        m_sincePress.start();
    eventfd_write(m_wake, 1);
}

void VncSession::paint(QPainter &painter, const QRect &target, const QRect &exposed)
{
    const std::lock_guard lock(m_mutex);
    if (m_picture.isNull() || target.isEmpty())
        return;
    painter.setClipRect(exposed & target);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, target.size() != m_picture.size());
    const int merged = mergedPixels(m_picture.size(), target.width() * painter.device()->devicePixelRatioF());
    if (merged == 1) {
        painter.drawImage(target, m_picture);
        return;
    }

    const QTransform toTarget
        = QTransform::fromTranslate(target.x(), target.y())
              .scale(qreal(target.width()) / m_picture.width(), qreal(target.height()) / m_picture.height());
    const QRectF needed = toTarget.inverted().mapRect(QRectF(exposed & target));
    // From whole groups of pixels, and one more at each side, so that parts drawn one by one fit together.
    const QPoint first(int(needed.left()) / merged - 1, int(needed.top()) / merged - 1);
    const QPoint last(int(needed.right()) / merged + 1, int(needed.bottom()) / merged + 1);
    const QRect part
        = QRect(first * merged, (last + QPoint(1, 1)) * merged - QPoint(1, 1)) & m_picture.rect();
    const QSize size((part.width() + merged - 1) / merged, (part.height() + merged - 1) / merged);
    painter.drawImage(toTarget.mapRect(QRectF(part)),
        m_picture.copy(part).scaled(size, Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
}

// --- The thread

void VncSession::run()
{
    sigset_t brokenPipe; // told by the return value
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
    rfbEnableClientLogging = FALSE; // it prints whatever the server says

    rfbClient *client = rfbGetClient(8, 3, 4);
    client->format.redShift = 16; // as QImage has them
    client->format.greenShift = 8;
    client->format.blueShift = 0;
    rfbClientSetClientData(client, &sessionTag, this);
    client->sock = dup(m_socket); // closed with the client
    client->readTimeout = uint(m_patience);
    client->canHandleNewFBSize = TRUE;
    client->appData.qualityLevel = Quality;
    // Passwords only: the others need a name, a certificate or questions to the user.
    const uint32_t schemes[] = {rfbVncAuth, rfbNoAuth};
    SetClientAuthSchemes(client, schemes, 2);

    client->GetPassword = [](rfbClient *client) {
        of(client)->m_passwordAsked = true;
        const QByteArray &password = of(client)->m_password;
        return password.isEmpty() ? nullptr : strdup(password.constData()); // freed by the library
    };
    client->MallocFrameBuffer
        = [](rfbClient *client) -> rfbBool { return of(client)->makePicture(client) ? TRUE : FALSE; };
    client->GotFrameBufferUpdate = [](rfbClient *client, int x, int y, int width, int height) {
        of(client)->m_decodedArea += QRect(x, y, width, height);
    };
    client->FinishedFrameBufferUpdate = [](rfbClient *client) { of(client)->publishPicture(); };

    int error = greet(client);
    if (error < 0) {
        later([this] { emit connected(); });
        error = serve(client);
    }
    if (m_stopped)
        sayGoodbye(client);
    client->frameBuffer = nullptr; // ours
    rfbClientCleanup(client);
    {
        const std::lock_guard lock(m_mutex);
        m_hasFinished = true;
        m_finished.notify_one();
    }
    if (!m_stopped)
        later([this, error] { emit failed(error); });
}

// The error, or −1.
int VncSession::greet(rfbClient *client)
{
    const QDeadlineTimer patience(m_patience * 1000);
    if (!InitialiseRFBConnection(client)) {
        const bool isVncServer = client->major > 0;
        if (patience.hasExpired() || !isVncServer)
            return KvoVncWidget::ConnectError;
        return m_passwordAsked ? KvoVncWidget::PasswordError : KvoVncWidget::AuthorizeError;
    }

    client->width = client->si.framebufferWidth;
    client->height = client->si.framebufferHeight;
    client->updateRect = {0, 0, client->width, client->height};
    if (!makePicture(client))
        return KvoVncWidget::PictureError;
    const bool isAsked = SetFormatAndEncodings(client)
        && SendFramebufferUpdateRequest(client, 0, 0, client->width, client->height, FALSE);
    return isAsked ? -1 : int(KvoVncWidget::ConnectError);
}

int VncSession::serve(rfbClient *client)
{
    QDeadlineTimer patience(m_patience * 1000);
    bool isAsked = false;
    while (!m_stopped && sendInputs(client)) {
        // A screen on which nothing happens sends nothing: ask for a pixel, which every server that lives
        // sends.
        if (patience.hasExpired()) {
            if (isAsked || !SendFramebufferUpdateRequest(client, 0, 0, 1, 1, FALSE))
                break;
            isAsked = true;
            patience.setRemainingTime(m_patience * 1000);
        }

        pollfd sources[] = {{client->sock, POLLIN, 0}, {m_wake, POLLIN, 0}};
        if (client->buffered == 0)
            poll(sources, 2, int(patience.remainingTime()));
        if (client->buffered == 0 && !sources[0].revents)
            continue;
        if (!HandleRFBServerMessage(client))
            break;
        isAsked = false;
        patience.setRemainingTime(m_patience * 1000);
    }
    return m_isTooLarge ? KvoVncWidget::PictureError : KvoVncWidget::ConnectError;
}

// What was pressed goes up, else it stays pressed over there. A socket that is closed with something unread
// loses what was sent last: read on until the server has closed its side, or the waiting is ended here.
void VncSession::sayGoodbye(rfbClient *client)
{
    if (!sendInputs(client))
        return;
    shutdown(client->sock, SHUT_WR);
    pollfd source = {client->sock, POLLIN, 0};
    char rest[4096];
    while (poll(&source, 1, -1) > 0 && recv(client->sock, rest, sizeof(rest), 0) > 0) { }
}

bool VncSession::sendInputs(rfbClient *client)
{
    std::deque<Input> inputs;
    {
        const std::lock_guard lock(m_mutex);
        eventfd_t count;
        eventfd_read(m_wake, &count);
        inputs.swap(m_inputs);
    }
    for (const Input &input : inputs) {
        const bool isSent = input.isKey
            ? SendKeyEvent(client, input.symbol, input.state != 0)
            : SendPointerEvent(client, input.place.x(), input.place.y(), input.state);
        if (!isSent)
            return false;
    }
    return true;
}

// For a new size, also in the middle of a session.
bool VncSession::makePicture(rfbClient *client)
{
    m_isTooLarge = qint64(client->width) * client->height > MostPixels;
    if (m_isTooLarge)
        return false;
    m_decoded = QImage(client->width, client->height, QImage::Format_RGB32);
    QImage picture = m_decoded.copy();
    if (picture.isNull())
        return false;
    m_decoded.fill(Qt::black);
    picture.fill(Qt::black);
    m_decodedArea = QRegion();
    client->frameBuffer = m_decoded.bits();

    const QSize size = picture.size();
    const std::lock_guard lock(m_mutex);
    m_picture = picture;
    m_changed = QRect();
    later([this, size] { emit resized(size); });
    return true;
}

void VncSession::publishPicture()
{
    const std::lock_guard lock(m_mutex);
    for (const QRect &area : m_decodedArea &m_decoded.rect()) {
        for (int y = area.top(); y <= area.bottom(); ++y) {
            const auto *decoded = reinterpret_cast<const QRgb *>(m_decoded.constScanLine(y)) + area.left();
            auto *shown = reinterpret_cast<QRgb *>(m_picture.scanLine(y)) + area.left();
            // Servers leave the fourth byte open. Over a page of the browser it would be seen through.
            std::transform(
                decoded, decoded + area.width(), shown, [](QRgb pixel) { return pixel | 0xff000000; });
        }
    }
    const bool isTold = !m_changed.isNull();
    m_changed |= m_decodedArea.boundingRect();
    m_decodedArea = QRegion();
    if (isTold || m_changed.isNull())
        return;
    later([this] {
        std::unique_lock lock(m_mutex);
        const QRect changed = std::exchange(m_changed, QRect());
        lock.unlock();
        if (!changed.isNull())
            emit pictureChanged(changed);
    });
}
