#pragma once

#include <QByteArray>

#include <zlib.h>

// CRC-32, as in PNG files.
inline quint32 checksum(const QByteArray &bytes)
{
    return quint32(::crc32(0, reinterpret_cast<const Bytef *>(bytes.constData()), uInt(bytes.size())));
}
