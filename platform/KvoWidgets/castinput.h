#pragma once

#include <QByteArray>
#include <QMetaType>
#include <QPoint>
#include <QString>

// What somebody does on the picture of a cast screen, for the device that casts it.
struct CastInput
{
    enum Type : quint8 { Press, Move, Release, Wheel, KeyPress, KeyRelease };

    quint8 type = Move;
    QPoint place; // pixels of the device's screen
    qint32 buttons = 0; // Qt::MouseButton: the one of this press or release, else all that are held
    qint32 wheelDelta = 0;
    qint32 key = 0; // Qt::Key
    qint32 modifiers = 0;
    QString text;

    QByteArray toBytes() const;
    static bool fromBytes(const QByteArray &bytes, CastInput &input);
};
Q_DECLARE_METATYPE(CastInput)
