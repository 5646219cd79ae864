/*
 * Takes input in place of the browser's widgets and hands it on to them. Mouse, wheel and touch
 * events arrive in event(), are rebuilt for the widget that should get them and go there through
 * deliver(). Keys come by two ways: those sent to this widget through event(), those of the
 * focused input widget through eventFilter(). Both meet in takeKeyPress(). An engine has to be set
 * before followInputWidget() is called; until there is an input widget, mouse, wheel and touch
 * input is swallowed.
 */
#include "renderpage.h"

#include "browserengine.h"

#include <QApplication>
#include <QDropEvent>
#include <QElapsedTimer>
#include <QPainter>
#include <QTouchDevice>
#include <QWindow>

#include <utility>

// Past the application's own delivery: that would offer what the page ignores to this widget again.
static bool deliver(QObject *target, QEvent *event)
{
    // False also without a target, so callers may pass the input widget before there is one.
    return target && target->event(event);
}

RenderPage::RenderPage(QWidget *view)
    : QWidget(view)
{
    setMouseTracking(true);
    setFocusPolicy(Qt::WheelFocus);
    setAttribute(Qt::WA_AcceptTouchEvents);
    setAttribute(Qt::WA_OpaquePaintEvent);
    setAttribute(Qt::WA_InputMethodEnabled);
    connect(qGuiApp, &QGuiApplication::focusWindowChanged, this, [this](const QWindow *now) {
        // The exchange stands last, so that the flag outlasts a change to some other window and is
        // cleared only when this one gets the keys.
        if (now && now == window()->windowHandle() && std::exchange(m_awaitsWindow, false))
            giveFocus();
    });
}

void RenderPage::setEngine(BrowserEngine *engine)
{
    m_engine = engine;
    m_inputWidget = nullptr;
    if (!engine) {
        setFocusProxy(nullptr); // else Qt doesn't see this widget go while it still has the keys itself
        return;
    }
    QWidget *widget = engine->widget();
    // The mouse then finds this widget instead of the browser's, and event() decides where it
    // goes.
    widget->setAttribute(Qt::WA_TransparentForMouseEvents);
    widget->installEventFilter(this);
    widget->setGeometry(rect());
    widget->lower();
    widget->show();
    followInputWidget();
}

void RenderPage::setBackground(const QColor &color)
{
    m_background = color;
    update();
}

void RenderPage::followInputWidget()
{
    QWidget *widget = m_engine->inputWidget();
    if (!widget || widget == m_inputWidget)
        return;

    // An earlier input widget keeps its filter, which is why eventFilter() compares the watched
    // object with the current one.
    m_inputWidget = widget;
    widget->installEventFilter(this);
    setCursor(widget->cursor());
    setFocusProxy(widget);
    passFocusOn();
}

// Qt leaves the focus with this widget when the browser's own one comes or is enabled later. But this widget
// always seems to take text, so that keys wouldn't turn slides.
void RenderPage::passFocusOn()
{
    // With a proxy set, setFocus() moves the focus on to the proxy. If another widget of the
    // window has the focus, it keeps it.
    if (focusProxy() && window()->focusWidget() == this)
        setFocus();
}

bool RenderPage::event(QEvent *event)
{
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
        emit pressed();
        Q_FALLTHROUGH();
    case QEvent::MouseButtonRelease:
    case QEvent::MouseMove:
        return passMouse(*static_cast<QMouseEvent *>(event));
    case QEvent::Wheel:
        return passWheel(*static_cast<QWheelEvent *>(event));
    case QEvent::TouchBegin:
        emit pressed();
        Q_FALLTHROUGH();
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::TouchCancel:
        if (parentWidget()->testAttribute(Qt::WA_AcceptTouchEvents))
            return passTouch(*static_cast<QTouchEvent *>(event));
        event->ignore(); // Qt makes mouse events of them
        return false;
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::InputMethod:
        // A key that comes back while passToView() is sending it to the view gets Qt's usual
        // handling; given to the page again, it could go round in circles.
        if (m_passesToView || !m_inputWidget)
            break;
        // True from takeKeyPress() means that the page already has the press in another form, so
        // it mustn't get it twice.
        if (event->type() != QEvent::KeyPress || !takeKeyPress(*static_cast<QKeyEvent *>(event)))
            deliver(m_inputWidget, event);
        event->accept();
        return true;
    case QEvent::EnabledChange:
        passFocusOn();
        break;
    case QEvent::Enter:
    case QEvent::Leave:
        deliver(m_inputWidget, event);
        break;
    case QEvent::ContextMenu: // the page has seen the press
        event->accept();
        return true;
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::DragLeave:
    case QEvent::Drop:
        return passDrop(event);
    default:
        break;
    }
    return QWidget::event(event);
}

// Other members press what they see in the picture of the page.
QPoint RenderPage::globalPlaceOf(const QPoint &pos, const QEvent &event) const
{
    const QPoint place = mapToGlobal(pos);
    // Only events that the program itself sends are translated; those from the window system
    // already carry the real place.
    return m_engine && !event.spontaneous() ? m_engine->placeBehindPicture(place) : place;
}

QWidget *RenderPage::targetAt(const QPoint &globalPos) const
{
    // A popup of the engine goes before the page that it covers.
    QWidget *popup = m_engine ? m_engine->popupAt(globalPos) : nullptr;
    return popup ? popup : m_inputWidget.data();
}

bool RenderPage::passMouse(const QMouseEvent &event)
{
    // Positions from others may lie anywhere on the screen: what counts is the place in this widget.
    const QPoint globalPos = globalPlaceOf(event.pos(), event);
    QWidget *target = targetAt(globalPos);
    if (!target)
        return true;
    // For the input widget the local position stays as it is, with its fractions. A popup has
    // coordinates of its own, so there it is worked out from the global place.
    const QPointF pos
        = target == m_inputWidget ? event.localPos() : QPointF(target->mapFromGlobal(globalPos));
    // Mouse events that Qt has made out of touches lose that mark here and reach the browser as
    // plain ones.
    QMouseEvent passed(event.type(), pos, target->window()->mapFromGlobal(globalPos), globalPos,
        event.button(), event.buttons(), event.modifiers(), Qt::MouseEventNotSynthesized);
    passed.setTimestamp(event.timestamp());
    deliver(target, &passed);
    return true;
}

bool RenderPage::passWheel(const QWheelEvent &event)
{
    // One step for each event, whatever its angle: 120 and 240 both give 1. Turned sideways only,
    // the wheel still scrolls the page with Ctrl held.
    if (event.modifiers() & Qt::ControlModifier && event.angleDelta().y()) {
        emit zoomTurned(event.angleDelta().y() > 0 ? 1 : -1);
        return true;
    }
    const QPoint globalPos = globalPlaceOf(event.position().toPoint(), event);
    QWidget *target = targetAt(globalPos);
    if (!target)
        return true;
    const QPointF pos
        = target == m_inputWidget ? event.position() : QPointF(target->mapFromGlobal(globalPos));
    QWheelEvent passed(pos, globalPos, event.pixelDelta(), event.angleDelta(), event.buttons(),
        event.modifiers(), event.phase(), event.inverted(), event.source());
    passed.setTimestamp(event.timestamp());
    deliver(target, &passed);
    return true;
}

void RenderPage::scroll(const QPointF &pos, const QPoint &angleDelta)
{
    // A place outside the widget would miss the page, so the centre stands in for it.
    const QPointF inside = rect().contains(pos.toPoint()) ? pos : QPointF(rect().center());
    passWheel(QWheelEvent(inside, mapToGlobal(inside.toPoint()), QPoint(), angleDelta, Qt::NoButton,
        Qt::NoModifier, Qt::NoScrollPhase, false));
}

void RenderPage::scrollPage(bool up)
{
    constexpr int PixelsPerLine = 20;
    constexpr int AnglePerNotch = 120;
    const int notch = PixelsPerLine * QApplication::wheelScrollLines();
    // Nine tenths of the height, so that a strip of the old view stays visible. At 3 lines a notch
    // is 60 pixels; a height of 800 gives 720 pixels, 720 * 120 / 60 = 1440, which is 12 notches.
    // qMax() keeps a setting of 0 lines from dividing by zero.
    const int angle = height() * 9 / 10 * AnglePerNotch / qMax(notch, 1);
    scroll(rect().center(), QPoint(0, up ? angle : -angle));
}

bool RenderPage::passTouch(const QTouchEvent &event)
{
    if (!m_inputWidget)
        return true;
    // liftFingers() comes back here with at least one finger or not at all, so this doesn't go on
    // forever.
    if (event.type() == QEvent::TouchEnd && event.touchPoints().isEmpty()) {
        liftFingers();
        return true;
    }
    QTouchEvent passed(
        event.type(), event.device(), event.modifiers(), event.touchPointStates(), event.touchPoints());
    passed.setTimestamp(event.timestamp());
    passed.setWindow(event.window());
    passed.setTarget(m_inputWidget);
    deliver(m_inputWidget, &passed);
    // Kept for liftFingers(), which needs the points, device, window and time of the last event.
    // After a lift all kept points are released, so a second empty TouchEnd sends nothing.
    m_lastTouch = passed;
    return true;
}

void RenderPage::liftFingers()
{
    QList<QTouchEvent::TouchPoint> fingers;
    // Each finger is a copy, as its state is changed below. Those released earlier are left out,
    // or they would be lifted twice.
    for (QTouchEvent::TouchPoint finger : m_lastTouch.touchPoints()) {
        if (finger.state() == Qt::TouchPointReleased)
            continue;
        finger.setState(Qt::TouchPointReleased);
        fingers.append(finger);
    }
    if (fingers.isEmpty())
        return;
    QTouchEvent end(QEvent::TouchEnd, m_lastTouch.device(), Qt::NoModifier, Qt::TouchPointReleased, fingers);
    end.setTimestamp(m_lastTouch.timestamp());
    end.setWindow(m_lastTouch.window());
    passTouch(end);
}

// Goes to passTouch() directly: neither pressed() is emitted nor the view's touch attribute asked.
// An empty TouchEnd lifts the fingers here too.
void RenderPage::pushTouch(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points)
{
    static QTouchDevice device;
    static const QElapsedTimer clock = [] {
        QElapsedTimer started;
        started.start();
        return started;
    }();
    device.setType(QTouchDevice::TouchScreen);

    Qt::TouchPointStates states;
    // The event carries the states of all its points together: one finger pressed and one moved
    // give both flags.
    for (const QTouchEvent::TouchPoint &point : points)
        states |= point.state();
    QTouchEvent event(type, &device, Qt::NoModifier, states, points);
    // Counts milliseconds from the first call; the 1 added keeps the first time stamp from being
    // 0.
    event.setTimestamp(ulong(clock.elapsed()) + 1);
    event.setWindow(window()->windowHandle());
    passTouch(event);
}

bool RenderPage::passDrop(QEvent *event)
{
    // Drops go to the engine's outer widget, not to the input widget. Without an engine the event
    // counts as not handled.
    return m_engine && deliver(m_engine->widget(), event);
}

void RenderPage::passToView(QKeyEvent *event)
{
    if (m_passesToView)
        return;
    m_passesToView = true;
    QApplication::sendEvent(parentWidget(), event);
    m_passesToView = false;
}

// True holds the event back from the watched widget. What deliver() sends doesn't pass through
// here, so a key from event() isn't reported as pressed twice.
bool RenderPage::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::CursorChange && watched == m_inputWidget)
        setCursor(m_inputWidget->cursor());
    else if (event->type() == QEvent::ToolTipChange && m_engine && watched == m_engine->widget())
        setToolTip(m_engine->widget()->toolTip());
    else if (event->type() == QEvent::KeyPress && watched == m_inputWidget)
        return takeKeyPress(*static_cast<QKeyEvent *>(event));
    else if (event->type() == QEvent::FocusIn && watched == m_inputWidget)
        return takeFocus(*static_cast<QFocusEvent *>(event));
    return false;
}

// The page goes on where it was.
bool RenderPage::takeFocus(const QFocusEvent &event)
{
    switch (event.reason()) {
    case Qt::TabFocusReason: // Qt says so also when a button has been disabled, or a window has gone
    case Qt::BacktabFocusReason:
        // The browser gets a FocusIn with a neutral reason in place of this one, which is held
        // back.
        giveFocus(); // else the page would choose its first link, and Enter open that
        return true;
    case Qt::PopupFocusReason:
        // If the window already has the keys again, the event passes at once. Otherwise it is held
        // back, and the handler in the constructor makes up for it.
        m_awaitsWindow = QGuiApplication::focusWindow() != window()->windowHandle();
        return m_awaitsWindow;
    default:
        return false;
    }
}

void RenderPage::giveFocus()
{
    QFocusEvent plain(QEvent::FocusIn, Qt::OtherFocusReason);
    // The focus may have moved on while the window was waited for; then the page must not hear of
    // it.
    if (m_inputWidget && m_inputWidget->hasFocus())
        deliver(m_inputWidget, &plain);
}

// True: the page has got it. Alt, say, may only lead to another window.
bool RenderPage::takeKeyPress(const QKeyEvent &event)
{
    // The range runs from Shift over Ctrl, Meta, Alt and Caps Lock to Num Lock and Scroll Lock. A
    // key held down counts as one press, as its repeats are left out.
    const bool isModifier = event.key() >= Qt::Key_Shift && event.key() <= Qt::Key_ScrollLock;
    if (!isModifier && !event.isAutoRepeat())
        emit pressed();
    return passEscape(event);
}

// With its text the engine keeps the press, also when the page has no use for it.
bool RenderPage::passEscape(const QKeyEvent &event)
{
    if (event.key() != Qt::Key_Escape || event.text().isEmpty())
        return false;
    // The same key with its native codes, but without the text. An Escape that has none to begin
    // with goes the usual way.
    QKeyEvent press(event.type(), event.key(), event.modifiers(), event.nativeScanCode(),
        event.nativeVirtualKey(), event.nativeModifiers());
    deliver(m_inputWidget, &press);
    return true;
}

void RenderPage::paintEvent(QPaintEvent *)
{
    // The widget is marked as opaque, so Qt clears nothing beforehand and the whole area has to be
    // filled here.
    QPainter(this).fillRect(rect(), m_background);
    emit painted();
}

void RenderPage::resizeEvent(QResizeEvent *)
{
    // No layout holds the browser's widget, so it has to be resized by hand.
    if (m_engine)
        m_engine->widget()->setGeometry(rect());
    emit resized();
}
