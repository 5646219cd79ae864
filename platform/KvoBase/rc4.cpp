/*
 * Enciphers bytes or a whole file with a stream of bytes drawn from the key; each call builds its
 * state anew from m_key, so running the same call on its result gives back the input.
 */
#include "rc4.h"

#include <QFile>

#include <array>
#include <numeric>
#include <utility>

QByteArray Rc4::cryptFile(const QString &path) const
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? crypt(file.readAll()) : QByteArray();
}

QByteArray Rc4::crypt(QByteArray data) const
{
    if (m_key.isEmpty())
        return QByteArray();

    std::array<quint8, 256> state;
    std::iota(state.begin(), state.end(), quint8(0));
    quint8 j = 0;
    for (int i = 0; i < 256; ++i) {
        j = quint8(j + state[size_t(i)] + quint8(m_key.at(i % m_key.size())));
        std::swap(state[size_t(i)], state[j]);
    }

    quint8 i = 0;
    j = 0;
    for (char &byte : data) {
        // Both indexes wrap at 256 through quint8: i runs 1, 2 and so on to 255, then 0, so no
        // bounds check is needed.
        j = quint8(j + state[++i]);
        std::swap(state[i], state[j]);
        byte = char(quint8(byte) ^ state[quint8(state[i] + state[j])]);
    }
    return data;
}
