#pragma once

#include <mole/windowhead.h>

#include <QByteArray>

// What the class takes for a window. The text stands for the kind's own part.
inline QByteArray windowStatus(
    const QByteArray &fileId, const QByteArray &text = {}, int type = 4, quint64 opener = 0)
{
    QByteArray numbers(32, '\0');
    qToLittleEndian(qint32(type), numbers.data());
    return numbers + fileId + '\0' + "name" + '\0'
        + QByteArray(reinterpret_cast<const char *>(&opener), sizeof(opener)) + text;
}

// Of what is none, all.
inline QByteArray textOf(const QByteArray &status)
{
    return status.mid(MOLE::WindowHead(status).size);
}
