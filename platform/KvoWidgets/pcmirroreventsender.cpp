/*
 * Turns mouse, wheel and key events of a watched widget into serialised input messages.
 * eventFilter() fills one CastInput per event, maps positions through origin and scale, and emits
 * the bytes; the widget itself does not get these events. Origin and scale are read at each event,
 * so they must be up to date before input arrives.
 */
#include "pcmirroreventsender.h"

#include "castinput.h"

#include <QKeyEvent>
#include <QMouseEvent>
#include <QWheelEvent>

namespace pcmirror {

PcMirrorEventSender::PcMirrorEventSender(QObject *parent, unsigned int, quint64)
    : QObject(parent)
{ }

void PcMirrorEventSender::setTransform(double sx, double sy)
{
    m_scaleX = sx;
    m_scaleY = sy;
}

QPoint PcMirrorEventSender::toDevice(const QPointF &place) const
{
    // The origin comes off before scaling because it is in widget pixels. With origin (10, 20) and
    // scale 2, the place (60, 70) becomes (100, 100). The result is rounded but not clamped to the
    // picture.
    return QPointF((place.x() - m_origin.x()) * m_scaleX, (place.y() - m_origin.y()) * m_scaleY).toPoint();
}

bool PcMirrorEventSender::eventFilter(QObject *, QEvent *event)
{
    CastInput input;
    switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease: {
        const auto *mouse = static_cast<QMouseEvent *>(event);
        const bool isMove = event->type() == QEvent::MouseMove;
        // Qt sends a double click in place of the second press, so it goes out as a Press;
        // otherwise the device would get a release without one.
        input.type = isMove                               ? CastInput::Move
            : event->type() == QEvent::MouseButtonRelease ? CastInput::Release
                                                          : CastInput::Press;
        input.place = toDevice(mouse->localPos());
        // button() is NoButton for a move, so the held buttons are sent there, and otherwise the
        // one that changed.
        input.buttons = isMove ? int(mouse->buttons()) : int(mouse->button());
        input.modifiers = int(mouse->modifiers());
        break;
    }
    case QEvent::Wheel: {
        const auto *wheel = static_cast<QWheelEvent *>(event);
        input.type = CastInput::Wheel;
        input.place = toDevice(wheel->position());
        input.wheelDelta = wheel->angleDelta().y();
        break;
    }
    case QEvent::KeyPress:
    case QEvent::KeyRelease: {
        const auto *key = static_cast<QKeyEvent *>(event);
        input.type = event->type() == QEvent::KeyPress ? CastInput::KeyPress : CastInput::KeyRelease;
        input.key = key->key();
        input.modifiers = int(key->modifiers());
        input.text = key->text();
        break;
    }
    default:
        return false;
    }
    emit sendCtrlData(input.toBytes());
    return true; // else the window would be dragged
}

} // namespace pcmirror
