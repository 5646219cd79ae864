#pragma once

#include <QByteArray>
#include <QtEndian>

namespace MOLE {

// What the status of every window says of itself, for those who only pass it on.
struct WindowHead
{
    int type = 0; // 0: this is no window status
    quint64 opener = 0; // 0: it names nobody

    // A study activity and its relatives name the member who explains in place of who has opened them.
    bool mayNameAnother() const { return type == 12 || type == 19 || type == 27 || type == 29; }
};

// Eight numbers of four bytes, two texts that end with a zero byte, and the opener. The first number is the
// type.
inline WindowHead windowHead(const QByteArray &status)
{
    constexpr int Numbers = 32;
    constexpr int MostSize = 8192; // far above any window's
    const auto head = QByteArray::fromRawData(status.constData(), qMin(status.size(), MostSize));
    const int idEnd = head.size() < Numbers ? -1 : head.indexOf('\0', Numbers);
    const int nameEnd = idEnd < 0 ? -1 : head.indexOf('\0', idEnd + 1);
    if (nameEnd < 0 || head.size() - nameEnd - 1 < int(sizeof(quint64)))
        return {};
    return {qFromLittleEndian<qint32>(head.constData()),
        qFromLittleEndian<quint64>(head.constData() + nameEnd + 1)};
}

} // namespace MOLE
