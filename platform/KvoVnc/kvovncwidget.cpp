/*
 * A widget that reaches a VNC server, draws its screen and sends it mouse and keyboard.
 * connectVnc() opens a socket, startSession() hands its connection to a VncSession, and the
 * signals of that session bring the size, the changes of the picture and the outcome. A refusal
 * leads to further tries until m_lastTry expires; other errors end in onError(). Presses go out
 * only while operates() holds. m_pressedKeys and m_buttons remember what is down over there, so
 * that releaseAll() can let it go.
 */
#include "kvovncwidget.h"

#include "keysymbols.h"
#include "vncsession.h"

#include <QGuiApplication>
#include <QKeyEvent>
#include <QNetworkProxy>
#include <QPainter>
#include <QRandomGenerator>
#include <QTcpSocket>

#include <fcntl.h>

namespace {

enum WheelButton { WheelUp = 0x08, WheelDown = 0x10, WheelLeft = 0x20, WheelRight = 0x40 };

int protocolButtons(Qt::MouseButtons buttons)
{
    // One bit for each button: left and right together are 5.
    return (buttons & Qt::LeftButton ? 1 : 0) | (buttons & Qt::MiddleButton ? 2 : 0)
        | (buttons & Qt::RightButton ? 4 : 0);
}

// With Shift the same key has another name when it goes up.
quint32 placeOnKeyboard(const QKeyEvent &event)
{
    return event.nativeScanCode() ? event.nativeScanCode() : quint32(event.key());
}

} // namespace

KvoVncWidget::KvoVncWidget(QWidget *parent)
    : QWidget(parent)
{
    setFocusPolicy(Qt::StrongFocus);
    setMouseTracking(true);
    m_connectTimer.setSingleShot(true);
    connect(&m_connectTimer, &QTimer::timeout, this, [this] { fail(ConnectError); });
    m_nextTry.setSingleShot(true);
    connect(&m_nextTry, &QTimer::timeout, this, &KvoVncWidget::reachServer);
    m_modifierCheck.setInterval(300);
    connect(&m_modifierCheck, &QTimer::timeout, this, &KvoVncWidget::releaseForgottenModifiers);
}

KvoVncWidget::~KvoVncWidget()
{
    closeVnc();
}

// --- Connection

void KvoVncWidget::connectVnc(const QString &server, quint16 port)
{
    m_server = server;
    m_port = port;
    // Set here and not in reachServer(), so that further tries don't prolong it: with a patience
    // of 10 seconds, a refusal after 20 seconds is final.
    m_lastTry.setRemainingTime(2 * m_patience * 1000);
    reachServer();
}

void KvoVncWidget::reachServer()
{
    closeVnc();
    m_socket = new QTcpSocket(this);
    m_socket->setProxy(QNetworkProxy::NoProxy);
    connect(m_socket, &QTcpSocket::connected, this, &KvoVncWidget::startSession);
    // Queued, so that fail() doesn't abort the socket in the middle of its own signal.
    connect(
        m_socket, &QTcpSocket::errorOccurred, this, [this] { fail(ConnectError); }, Qt::QueuedConnection);
    m_connectTimer.start(m_patience * 1000);
    m_socket->connectToHost(m_server, m_port);
}

void KvoVncWidget::startSession()
{
    m_connectTimer.stop();
    m_socket->setSocketOption(QAbstractSocket::LowDelayOption, 1);
    // The session gets a descriptor of its own: abort() below closes that of the socket, while the
    // connection lives on in the copy. Programs started from here don't inherit it.
    const int descriptor = fcntl(int(m_socket->socketDescriptor()), F_DUPFD_CLOEXEC, 0);
    m_socket->disconnect(this);
    m_socket->abort();
    m_socket->deleteLater();
    m_socket = nullptr;

    m_session = new VncSession(descriptor, m_password.toUtf8(), m_patience, this);
    connect(m_session, &VncSession::resized, this, &KvoVncWidget::onRemoteResized);
    connect(m_session, &VncSession::pictureChanged, this, &KvoVncWidget::onPictureChanged);
    connect(m_session, &VncSession::failed, this, &KvoVncWidget::onSessionFailed);
    connect(m_session, &VncSession::connected, this, [this] {
        // From here on operates() may be true; before, no input is sent.
        m_connected = true;
        emit onConnected();
    });
}

// A class comes all at once, often from one address. Servers take that for an attack, as they do wrong
// passwords, and refuse everybody from there for some ten seconds.
void KvoVncWidget::onSessionFailed(int error)
{
    if (error != RefusedError || m_lastTry.hasExpired()) {
        fail(error);
        return;
    }
    // Must come before the timer is started, because closeVnc() stops it.
    closeVnc();
    m_nextTry.start(QRandomGenerator::global()->bounded(500, 2500)); // not all at once again
}

void KvoVncWidget::fail(int error)
{
    // Closed before the signal, so that whoever receives it may call connectVnc() at once without
    // losing the new connection.
    closeVnc();
    emit onError(error);
}

void KvoVncWidget::closeVnc()
{
    m_connectTimer.stop();
    m_nextTry.stop();
    // While m_connected and the session are still there, else the releases would not be sent.
    releaseAll();
    m_connected = false;
    if (m_socket) {
        m_socket->disconnect(this);
        m_socket->abort();
        m_socket->deleteLater();
        m_socket = nullptr;
    }
    if (m_session) {
        // What the session still emits before it is deleted no longer arrives here.
        m_session->disconnect(this);
        m_session->deleteLater(); // it may be the one who calls
        m_session = nullptr;
    }
    update();
}

void KvoVncWidget::setViewOnly(bool viewOnly)
{
    // Before m_viewOnly changes, as releaseAll() sends nothing once operates() is false.
    if (viewOnly)
        releaseAll();
    m_viewOnly = viewOnly;
}

// --- Picture

void KvoVncWidget::onRemoteResized(const QSize &size)
{
    m_remoteSize = size;
    fitImage();
    emit onResize(size.width(), size.height());
}

void KvoVncWidget::onPictureChanged(const QRect &area)
{
    if (m_imageRect.isEmpty())
        return;
    // One scale does for both directions, since fitImage() keeps the proportions. If 1920 pixels
    // are shown on 960, an area from 100 with a width of 40 lies at 50 and is 20 wide.
    const qreal scale = qreal(m_imageRect.width()) / m_remoteSize.width();
    const QRectF scaled(QPointF(area.topLeft()) * scale, QSizeF(area.size()) * scale);
    // Neighbouring pixels blend where the picture is scaled.
    update(scaled.translated(m_imageRect.topLeft()).toAlignedRect().adjusted(-2, -2, 2, 2));
}

void KvoVncWidget::fitImage()
{
    // A screen of 1920 × 1080 in a widget of 800 × 600 becomes 800 × 450, with 75 rows free above
    // it.
    QRect rect(QPoint(), m_remoteSize.scaled(size(), Qt::KeepAspectRatio));
    rect.moveCenter(this->rect().center());
    update();
    if (m_remoteSize.isEmpty() || rect == m_imageRect)
        return;
    m_imageRect = rect;
    emit imageRectChanged(rect);
}

void KvoVncWidget::paintEvent(QPaintEvent *event)
{
    QPainter painter(this);
    if (m_session)
        m_session->paint(painter, m_imageRect, event->rect());
}

void KvoVncWidget::resizeEvent(QResizeEvent *)
{
    fitImage();
}

// --- Mouse

void KvoVncWidget::sendPointer(const QPointF &place, Qt::MouseButtons buttons)
{
    // An empty picture would also mean a division by zero below.
    if (!operates() || m_imageRect.isEmpty())
        return;
    const QPointF inside = place - m_imageRect.topLeft();
    const auto scaled = [](qreal value, int shown, int remote) {
        // In a picture 800 wide of a screen of 1920, 400 becomes 960. Places beside the picture,
        // as when dragging out of it, go to the nearest edge: 0 or 1919.
        return qBound(0, int(value * remote / shown), remote - 1);
    };
    m_pointer = {scaled(inside.x(), m_imageRect.width(), m_remoteSize.width()),
        scaled(inside.y(), m_imageRect.height(), m_remoteSize.height())};
    m_buttons = protocolButtons(buttons);
    m_session->sendPointer(m_pointer, m_buttons);
}

void KvoVncWidget::mousePressEvent(QMouseEvent *event)
{
    sendPointer(event->localPos(), event->buttons());
}

void KvoVncWidget::mouseReleaseEvent(QMouseEvent *event)
{
    // buttons() has what is still held, so the button that went up is missing from the mask, and
    // the server sees it released.
    sendPointer(event->localPos(), event->buttons());
}

void KvoVncWidget::mouseDoubleClickEvent(QMouseEvent *event)
{
    // Qt sends this in place of the second press, so it has to go out like one.
    sendPointer(event->localPos(), event->buttons());
}

void KvoVncWidget::mouseMoveEvent(QMouseEvent *event)
{
    sendPointer(event->localPos(), event->buttons());
}

void KvoVncWidget::wheelEvent(QWheelEvent *event)
{
    // Also when only viewing, so that the wheel doesn't scroll what lies around this widget.
    event->accept();
    if (!operates())
        return;
    m_wheelRest += event->angleDelta();
    turnWheel(event->angleDelta().y(), WheelUp, WheelDown, &m_wheelRest.ry());
    turnWheel(event->angleDelta().x(), WheelLeft, WheelRight, &m_wheelRest.rx());
}

// A notch is a button that goes down and up. Touchpads send parts of it.
void KvoVncWidget::turnWheel(int delta, int forwards, int backwards, int *rest)
{
    constexpr int Notch = QWheelEvent::DefaultDeltasPerStep;
    // With 100 left over and −30 coming, the sum is 70: its sign differs from that of the
    // movement, and −30 is kept instead.
    if (delta * *rest < 0)
        *rest = delta; // the other way: what was left over is void
    // A step is 120: a rest of 300 gives two notches and leaves 60 for the next event.
    for (; qAbs(*rest) >= Notch; *rest -= *rest > 0 ? Notch : -Notch) {
        m_session->sendPointer(m_pointer, m_buttons | (*rest > 0 ? forwards : backwards));
        m_session->sendPointer(m_pointer, m_buttons);
    }
}

// --- Keyboard

bool KvoVncWidget::event(QEvent *event)
{
    if (operates()) {
        // Tab and the shortcuts of this program belong to the remote computer too.
        if (event->type() == QEvent::ShortcutOverride) {
            // Accepting makes Qt deliver the key as a press instead of triggering the shortcut.
            event->accept();
            return true;
        }
        if (event->type() == QEvent::KeyPress) {
            // Called directly, since QWidget::event() would move the focus on Tab.
            keyPressEvent(static_cast<QKeyEvent *>(event));
            return true;
        }
    }
    return QWidget::event(event);
}

void KvoVncWidget::keyPressEvent(QKeyEvent *event)
{
    const quint32 symbol = operates() ? keySymbolOf(*event) : 0;
    if (symbol == 0) {
        QWidget::keyPressEvent(event);
        return;
    }
    // The release looks up the symbol here, so what goes up is what went down. A repeated key
    // replaces its own entry.
    m_pressedKeys.insert(placeOnKeyboard(*event), symbol);
    m_session->sendKey(symbol, true);
    if (modifierOf(symbol) && !m_modifierCheck.isActive())
        m_modifierCheck.start();
}

void KvoVncWidget::keyReleaseEvent(QKeyEvent *event)
{
    // A key that is held repeats its presses over there, and goes up once, at the end.
    if (event->isAutoRepeat())
        return;
    // 0 if the press was never sent or releaseAll() has already undone it.
    const quint32 symbol = m_pressedKeys.take(placeOnKeyboard(*event));
    if (symbol != 0 && m_session)
        m_session->sendKey(symbol, false);
}

void KvoVncWidget::focusOutEvent(QFocusEvent *event)
{
    releaseAll();
    QWidget::focusOutEvent(event);
}

// Nothing stays pressed over there when the hand has gone.
void KvoVncWidget::releaseAll()
{
    if (operates()) {
        for (const quint32 symbol : qAsConst(m_pressedKeys))
            m_session->sendKey(symbol, false);
        if (m_buttons != 0)
            m_session->sendPointer(m_pointer, 0);
    }
    // Forgotten even if nothing could be sent, so that no old key is released in the next
    // connection.
    m_pressedKeys.clear();
    m_buttons = 0;
}

// Who switches windows by Alt and Tab lets Alt go while the desktop has the keyboard: nobody tells this
// window.
void KvoVncWidget::releaseForgottenModifiers()
{
    // Asks the window system for the present state; keyboardModifiers() would know only what
    // events have told this program.
    const Qt::KeyboardModifiers held = QGuiApplication::queryKeyboardModifiers();
    bool isAnyPressed = false;
    for (auto key = m_pressedKeys.begin(); key != m_pressedKeys.end();) {
        const Qt::KeyboardModifier modifier = modifierOf(*key);
        // Other keys are left alone, and don't keep the timer running. The next modifier pressed
        // starts it again.
        if (!modifier || held & modifier) {
            isAnyPressed |= modifier != Qt::NoModifier;
            ++key;
            continue;
        }
        if (m_session)
            m_session->sendKey(*key, false);
        key = m_pressedKeys.erase(key);
    }
    if (!isAnyPressed)
        m_modifierCheck.stop();
}
