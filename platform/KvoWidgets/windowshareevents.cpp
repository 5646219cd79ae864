/*
 * Carries a user's mouse, wheel, keys and text from a picture of a page to the page itself. The
 * sender filters the widget's events, turns positions into fractions of the picture and emits the
 * event as bytes through eventReady(). The receiver's replay() reads the bytes, checks them,
 * scales the position to the page's widget and sends a new Qt event there. Pasted and composed
 * text goes as InputMethod events, which insert() writes by script. Both ends have to agree on the
 * order of fields, the stream version and LongestText.
 */
#include "windowshareevents.h"

#include <BrowserControl/qcefwebpage.h>
#include <BrowserControl/qcefwebview.h>
#include <KvoCoreEngine/coreengine.h>

#include <QClipboard>
#include <QCoreApplication>
#include <QDataStream>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QJsonArray>
#include <QJsonDocument>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWheelEvent>

namespace {

// Only moves without a pressed button are thinned out by this; a drag is sent in full.
constexpr int MoveInterval = 40; // ms
constexpr int LongestText = 1000;
// In UTF-16 units, so 100000: write() cuts off what goes beyond and sends the rest in parts of at
// most LongestText, since replay() drops longer ones.
constexpr int LongestPaste = 100 * LongestText;

// Place stays at (0, 0) for keys and text. That counts as on the picture, so they pass the same
// check as the mouse on both ends.
struct InputEvent
{
    quint64 targetUid = 0;
    qint32 type = 0;
    QPointF place;
    qint32 button = 0;
    qint32 buttons = 0;
    qint32 modifiers = 0;
    qint32 key = 0;
    QPoint angleDelta;
    QString text;
};

QDataStream &operator<<(QDataStream &stream, const InputEvent &event)
{
    // The same order as in the operator below; a field added to one has to be added to the other
    // at the same position.
    return stream << event.targetUid << event.type << event.place << event.button << event.buttons
                  << event.modifiers << event.key << event.angleDelta << event.text;
}

QDataStream &operator>>(QDataStream &stream, InputEvent &event)
{
    return stream >> event.targetUid >> event.type >> event.place >> event.button >> event.buttons
        >> event.modifiers >> event.key >> event.angleDelta >> event.text;
}

// Members keep their own clipboards: nobody reaches another one's through a page.
bool usesClipboard(const QKeyEvent &key)
{
    return key.matches(QKeySequence::Copy) || key.matches(QKeySequence::Cut)
        || key.matches(QKeySequence::Paste);
}

bool isWithin(double value)
{
    return value >= 0 && value <= 1; // also false for what is no number
}

bool isOnPicture(const QPointF &place)
{
    return isWithin(place.x()) && isWithin(place.y());
}

QByteArray toBytes(const InputEvent &event)
{
    QByteArray data;
    QDataStream stream(&data, QIODevice::WriteOnly);
    // Qt's own types may be laid out differently from one stream version to another, so replay()
    // sets the same one.
    stream.setVersion(QDataStream::Qt_5_15);
    stream << event;
    return data;
}

} // namespace

WindowShareEventSender::WindowShareEventSender(QWidget *shown, int, int)
    : QObject(shown)
    , m_shown(shown)
{
    // Without tracking, Qt reports moves only while a button is held, and the page would not
    // notice the pointer hovering.
    shown->setMouseTracking(true);
    for (QWidget *widget : shown->findChildren<QWidget *>())
        widget->setMouseTracking(true);
    shown->installEventFilter(this);
}

QPointF WindowShareEventSender::placeOf(const QPointF &pos) const
{
    // With the picture at x 100 and 400 wide, a pointer at x 300 gives (300 - 100) / 400 = 0.5. An
    // empty picture gives -1, which isOnPicture() refuses, and avoids dividing by zero.
    const QRect picture = m_pictureRect ? m_pictureRect() : m_shown->rect();
    if (picture.isEmpty())
        return {-1, -1};
    return {(pos.x() - picture.x()) / picture.width(), (pos.y() - picture.y()) / picture.height()};
}

// What begins on the picture ends there too, wherever the hand lets go: else the page would go on dragging.
QPointF WindowShareEventSender::placeOf(const QMouseEvent &mouse)
{
    const QPointF place = placeOf(mouse.localPos());
    const bool wasHolding = m_isHolding;
    // Ends when the last button is up. The release itself reports no more buttons, so the state
    // from before it decides whether to clamp: let go at 1.3, it is sent as 1.
    m_isHolding = mouse.buttons() != Qt::NoButton && (wasHolding || isOnPicture(place));
    return wasHolding ? QPointF(qBound(0., place.x(), 1.), qBound(0., place.y(), 1.)) : place;
}

bool WindowShareEventSender::eventFilter(QObject *watched, QEvent *event)
{
    // Without a target the widget handles its events as if there were no filter.
    if (m_targetUid == 0)
        return QObject::eventFilter(watched, event);

    InputEvent input;
    input.targetUid = m_targetUid;
    input.type = event->type();
    switch (event->type()) {
    case QEvent::MouseMove:
        // With hovering moves at 0, 20 and 45 ms the second is swallowed and the third sent, as
        // the timer only restarts with a move that gets through. Before the first move the timer
        // is invalid.
        if (static_cast<QMouseEvent *>(event)->buttons() == Qt::NoButton && m_sinceMove.isValid()
            && m_sinceMove.elapsed() < MoveInterval)
            return true;
        m_sinceMove.start();
        Q_FALLTHROUGH();
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick: {
        const auto *mouse = static_cast<QMouseEvent *>(event);
        input.place = placeOf(*mouse);
        input.button = mouse->button();
        input.buttons = mouse->buttons();
        input.modifiers = mouse->modifiers();
        // The filter consumes the press, so the widget has to be given the focus here for the keys
        // to arrive.
        if (event->type() == QEvent::MouseButtonPress)
            m_shown->setFocus();
        break;
    }
    case QEvent::Wheel: {
        const auto *wheel = static_cast<QWheelEvent *>(event);
        // The overload without clamping: a wheel turned beside the picture isn't sent, even during
        // a drag.
        input.place = placeOf(wheel->position());
        input.buttons = wheel->buttons();
        input.modifiers = wheel->modifiers();
        input.angleDelta = wheel->angleDelta();
        break;
    }
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const auto *key = static_cast<QKeyEvent *>(event);
        // Press and release are both swallowed. Pasting sends the text of the local clipboard
        // instead of the keys.
        if (usesClipboard(*key)) {
            if (event->type() == QEvent::KeyPress && key->matches(QKeySequence::Paste))
                write(QGuiApplication::clipboard()->text());
            return true;
        }
        input.key = key->key();
        input.modifiers = key->modifiers();
        input.text = key->text();
        break;
    }
    case QEvent::InputMethod:
        input.text = static_cast<QInputMethodEvent *>(event)->commitString();
        // Text still being composed is left to the widget; only what is committed goes to the
        // page.
        if (input.text.isEmpty())
            return false;
        break;
    default:
        return QObject::eventFilter(watched, event);
    }

    // What happens beside the picture is swallowed all the same, but not sent.
    if (isOnPicture(input.place))
        emit eventReady(toBytes(input));
    return true;
}

void WindowShareEventSender::write(const QString &text)
{
    const int size = qMin(text.size(), LongestPaste);
    for (int begin = 0, end = 0; begin < size; begin = end) {
        end = qMin(begin + LongestText, size);
        // A character outside the basic plane takes two units. If they lie at 999 and 1000, the
        // part ends at 999 and the next begins with the whole pair.
        if (end < size && text[end - 1].isHighSurrogate())
            --end;
        InputEvent part;
        part.targetUid = m_targetUid;
        part.type = QEvent::InputMethod;
        part.text = text.mid(begin, end - begin);
        emit eventReady(toBytes(part));
    }
}

WindowShareEventReceiver::WindowShareEventReceiver(QCefWebView *page, int)
    : QObject(page)
    , m_page(page)
{ }

void WindowShareEventReceiver::replay(const QByteArray &event)
{
    InputEvent input;
    QDataStream stream(event);
    stream.setVersion(QDataStream::Qt_5_15);
    stream >> input;
    QWidget *target = m_page ? m_page->renderPage() : nullptr;
    // Refuses truncated data, a page that is gone, places off the picture, overlong text and
    // events for another user before anything reaches the page.
    if (stream.status() != QDataStream::Ok || !target || !isOnPicture(input.place)
        || input.text.size() > LongestText || input.targetUid != KvoEngine::CoreEngine::instance()->userId())
        return;

    // The page's widget may have another size than the sender's picture: 0.5 becomes 640 on a
    // width of 1280.
    const QPointF pos(input.place.x() * target->width(), input.place.y() * target->height());
    const QPointF global = target->mapToGlobal(pos.toPoint());
    const auto buttons = Qt::MouseButtons(input.buttons);
    const auto modifiers = Qt::KeyboardModifiers(input.modifiers);
    const auto type = QEvent::Type(input.type);
    switch (type) {
    case QEvent::MouseMove:
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick: {
        if (type == QEvent::MouseButtonPress)
            target->setFocus();
        QMouseEvent mouse(type, pos, global, Qt::MouseButton(input.button), buttons, modifiers);
        QCoreApplication::sendEvent(target, &mouse);
        break;
    }
    case QEvent::Wheel: {
        QWheelEvent wheel(
            pos, global, QPoint(), input.angleDelta, buttons, modifiers, Qt::NoScrollPhase, false);
        QCoreApplication::sendEvent(target, &wheel);
        break;
    }
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        if (input.key == Qt::Key_F && modifiers.testFlag(Qt::ControlModifier))
            break; // what it opens lies beside the page, where the sender can't see it
        QKeyEvent key(type, input.key, modifiers, input.text);
        // Which keys mean copy, cut or paste depends on the platform, so the sender's check
        // doesn't settle it for this one.
        if (!usesClipboard(key))
            QCoreApplication::sendEvent(target, &key);
        break;
    }
    case QEvent::InputMethod:
        insert(input.text);
        break;
    default:
        break;
    }
}

// An engine whose window is not in front takes keys, but no text as such.
void WindowShareEventReceiver::insert(const QString &text)
{
    // JSON escapes quotes, backslashes and line breaks, so the text stays a string within the
    // script: a"b becomes ["a\"b"]. The array is there to be unpacked by the function's [text].
    const QString values = QString::fromUtf8(QJsonDocument(QJsonArray{text}).toJson(QJsonDocument::Compact));
    m_page->page()->runJavaScript(QStringLiteral(R"((([text]) => {
        let page = document;
        while (page.activeElement && page.activeElement.contentDocument)
            page = page.activeElement.contentDocument;
        page.execCommand('insertText', false, text);
    })(%1))")
                                      .arg(values));
}
