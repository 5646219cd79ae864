#include "vncconnection.h"

#include "kvovncwidget.h"
#include "vncsession.h"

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
char connectionTag;

// How many pixels in a row become one before the picture is drawn. Drawing blends two at most: when a picture
// shrinks further, letters and lines would get lost.
int mergedPixels(const QSize &screen, qreal shownWidth)
{
    int count = 1;
    while (screen.width() >= 2 * count * qMax(1.0, shownWidth))
        count *= 2;
    return count;
}

// Why a server lets nobody in, the library tells its log only. It would also print whatever the server says.
thread_local bool offersOtherWaysOnly;

void listen(const char *format, ...)
{
    if (strstr(format, "Unknown authentication scheme"))
        offersOtherWaysOnly = true;
}

} // namespace

VncConnection::VncConnection(int socket, const QByteArray &password, int patience, VncSession *session)
    : m_socket(socket)
    , m_wake(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC))
    , m_password(password)
    , m_patience(patience)
    , m_session(session)
{ }

VncConnection::~VncConnection()
{
    close(m_socket);
    close(m_wake);
}

VncConnection *VncConnection::of(rfbClient *client)
{
    return static_cast<VncConnection *>(rfbClientGetClientData(client, &connectionTag));
}

// --- On the thread of the session

void VncConnection::leaveSession()
{
    {
        std::unique_lock lock(m_mutex);
        m_session = nullptr;
        eventfd_write(m_wake, 1);
        if (m_sincePress.isValid() && !m_sincePress.hasExpired(Farewell.count()))
            m_finished.wait_for(lock, Farewell, [this] { return m_hasFinished; });
    }
    shutdown(m_socket, SHUT_RDWR); // ends every wait for the server
}

void VncConnection::add(const Input &input)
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

void VncConnection::paint(QPainter &painter, const QRect &target, const QRect &exposed)
{
    if (target.isEmpty())
        return;
    const std::lock_guard lock(m_mutex);
    const int needed = mergedPixels(m_size, target.width() * painter.device()->devicePixelRatioF());
    if (std::exchange(m_neededMerged, needed) != needed)
        eventfd_write(m_wake, 1); // the thread makes one of that size, and tells
    painter.setClipRect(exposed & target);
    painter.setRenderHint(QPainter::SmoothPixmapTransform, target.size() != m_picture.size());
    painter.drawImage(target, m_picture);
}

// --- The thread

template <class Signal, class... Arguments>
void VncConnection::tell(Signal signal, Arguments... arguments)
{
    const std::lock_guard lock(m_mutex);
    if (VncSession *session = m_session)
        QMetaObject::invokeMethod(
            session, [=] { emit(session->*signal)(arguments...); }, Qt::QueuedConnection);
}

// The library goes on with what it has received already. Small messages can ask for hours of painting.
template <class... Arguments>
void VncConnection::paintWhileSeen(void (*&paint)(rfbClient *, Arguments...))
{
    static const auto paintAlways = paint;
    paint = [](rfbClient *client, Arguments... arguments) {
        if (of(client)->m_session)
            paintAlways(client, arguments...);
    };
}

void VncConnection::run()
{
    sigset_t brokenPipe; // told by the return value
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);
    static const bool listens = (rfbClientLog = rfbClientErr = listen);
    Q_UNUSED(listens)

    rfbClient *client = rfbGetClient(8, 3, 4);
    client->format.redShift = 16; // as QImage has them
    client->format.greenShift = 8;
    client->format.blueShift = 0;
    rfbClientSetClientData(client, &connectionTag, this);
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
    paintWhileSeen(client->GotFillRect);
    paintWhileSeen(client->GotCopyRect);
    paintWhileSeen(client->GotBitmap);
    client->GotFrameBufferUpdate = [](rfbClient *client, int x, int y, int width, int height) {
        of(client)->m_decodedArea += QRect(x, y, width, height);
    };
    client->FinishedFrameBufferUpdate = [](rfbClient *client) { of(client)->publishPicture(); };

    int error = greet(client);
    if (error < 0) {
        tell(&VncSession::connected);
        error = serve(client);
    }
    if (!m_session)
        sayGoodbye(client);
    client->frameBuffer = nullptr; // ours
    rfbClientCleanup(client);
    {
        const std::lock_guard lock(m_mutex);
        m_hasFinished = true;
        m_finished.notify_one();
    }
    tell(&VncSession::failed, error);
}

// The error, or −1.
int VncConnection::greet(rfbClient *client)
{
    const QDeadlineTimer patience(m_patience * 1000);
    if (!InitialiseRFBConnection(client)) {
        const bool isVncServer = client->major > 0;
        if (patience.hasExpired() || !isVncServer)
            return KvoVncWidget::ConnectError;
        if (m_passwordAsked)
            return KvoVncWidget::PasswordError;
        return offersOtherWaysOnly ? KvoVncWidget::AuthorizeError : KvoVncWidget::RefusedError;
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

int VncConnection::serve(rfbClient *client)
{
    QDeadlineTimer patience(m_patience * 1000);
    bool isAsked = false;
    while (m_session && sendInputs(client)) {
        fitPicture();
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
void VncConnection::sayGoodbye(rfbClient *client)
{
    if (!sendInputs(client))
        return;
    shutdown(client->sock, SHUT_WR);
    pollfd source = {client->sock, POLLIN, 0};
    char rest[4096];
    while (poll(&source, 1, -1) > 0 && recv(client->sock, rest, sizeof(rest), 0) > 0) { }
}

bool VncConnection::sendInputs(rfbClient *client)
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
bool VncConnection::makePicture(rfbClient *client)
{
    m_isTooLarge = qint64(client->width) * client->height > MostPixels;
    if (m_isTooLarge)
        return false;
    m_decoded = QImage(client->width, client->height, QImage::Format_RGB32);
    if (m_decoded.isNull())
        return false;
    m_decoded.fill(Qt::black);
    m_decodedArea = QRegion();
    m_merged = 0;
    client->frameBuffer = m_decoded.bits();
    {
        const std::lock_guard lock(m_mutex);
        m_picture = QImage();
        m_size = m_decoded.size();
        m_neededMerged = 0;
        m_changed = QRect();
    }
    tell(&VncSession::resized, m_decoded.size());
    return true;
}

// To the size at which it is drawn now.
void VncConnection::fitPicture()
{
    {
        const std::lock_guard lock(m_mutex);
        if (m_merged == m_neededMerged)
            return;
        m_merged = m_neededMerged;
    }
    const QSize size(qMax(1, m_decoded.width() / m_merged), qMax(1, m_decoded.height() / m_merged));
    const QImage picture = shrunk(QRect(QPoint(), size));
    {
        const std::lock_guard lock(m_mutex);
        m_picture = picture;
    }
    tellChange(m_decoded.rect());
}

void VncConnection::publishPicture()
{
    const QRegion changed = std::exchange(m_decodedArea, QRegion()) & m_decoded.rect();
    if (m_merged == 0)
        return; // not drawn yet
    for (const QRect &area : changed) {
        const QPoint first(area.left() / m_merged, area.top() / m_merged);
        const QPoint last(area.right() / m_merged, area.bottom() / m_merged);
        const QRect place = QRect(first, last) & m_picture.rect();
        const QImage part = shrunk(place);
        const std::lock_guard lock(m_mutex);
        for (int y = 0; y < part.height(); ++y) {
            auto *line = reinterpret_cast<QRgb *>(m_picture.scanLine(place.top() + y));
            memcpy(line + place.left(), part.constScanLine(y), size_t(part.width()) * sizeof(QRgb));
        }
    }
    tellChange(changed.boundingRect());
}

// An area of the picture, from what was decoded.
QImage VncConnection::shrunk(const QRect &area) const
{
    QImage part = m_decoded.copy(QRect(area.topLeft() * m_merged, area.size() * m_merged));
    if (m_merged > 1)
        part = part.scaled(area.size(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    // Servers leave the fourth byte open. Over a page of the browser it would be seen through.
    for (int y = 0; y < part.height(); ++y) {
        auto *line = reinterpret_cast<QRgb *>(part.scanLine(y));
        std::transform(line, line + part.width(), line, [](QRgb pixel) { return pixel | 0xff000000; });
    }
    return part;
}

void VncConnection::tellChange(const QRect &area)
{
    const std::lock_guard lock(m_mutex);
    const bool isTold = !m_changed.isNull();
    m_changed |= area;
    VncSession *session = m_session;
    if (isTold || m_changed.isNull() || !session)
        return;
    const auto tellAll = [this, session] {
        std::unique_lock lock(m_mutex);
        const QRect changed = std::exchange(m_changed, QRect());
        lock.unlock();
        if (!changed.isNull())
            emit session->pictureChanged(changed);
    };
    QMetaObject::invokeMethod(session, tellAll, Qt::QueuedConnection);
}
