/*
 * Packs an input event for the socket and unpacks it; both sides must stream the fields in the
 * same order.
 */
#include "castinput.h"

#include <QDataStream>

QByteArray CastInput::toBytes() const
{
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    stream << type << place << buttons << wheelDelta << key << modifiers << text;
    return bytes;
}

bool CastInput::fromBytes(const QByteArray &bytes, CastInput &input)
{
    QDataStream stream(bytes);
    stream >> input.type >> input.place >> input.buttons >> input.wheelDelta >> input.key >> input.modifiers
        >> input.text;
    // A block that is too short fails by the stream's status. On false, input may be partly
    // overwritten.
    return stream.status() == QDataStream::Ok && input.type <= KeyRelease;
}
