#pragma once

#include "windowtypes.h"

#include <QByteArray>
#include <QtEndian>

#include <cstring>
#include <string_view>

namespace MOLE {

// What the status of every window begins with: eight numbers of four bytes, two texts that end with a zero
// byte, and who has opened it. Members and relay both read it here: else a member could see a window that the
// relay doesn't know.
struct WindowHead
{
    static constexpr int LargestContent = 1000000;

    explicit WindowHead(const QByteArray &status);

    bool has(WindowRules::Rule rule) const { return WindowRules::of(type).testFlag(rule); }
    static constexpr int LongestWithoutWriting = 256 * 1024; // bytes of the whole status
    // The browser in which students practise.
    bool isPracticeBrowser() const { return type == WindowTypes::MultWebShare; }
    // status: the one that begins with this head. True also while the practice pauses.
    bool isPractice(const QByteArray &status) const;

    // Between two statuses of a window.
    static void copyOrder(const QByteArray &from, QByteArray &to) { copy(from, to, 4, 4); }
    static void copyPlace(const QByteArray &from, QByteArray &to) { copy(from, to, 8, 16); }

    // From there on all counts as the content: natural size, names, who has opened it, and the kind's own
    // part.
    static constexpr int ContentBegin = 24;

    int type = 0;
    uint zIndex = 0;
    int left = 0, top = 0, width = 0, height = 0; // without a size -1: the window gives itself one
    int originalWidth = 0, originalHeight = 0; // -1: unknown
    std::string_view fileId, fileName; // UTF-8, in the status
    quint64 opener = 0; // 0: it names nobody
    int size = 0; // in bytes. The kind's own part follows. 0: this is no window status

private:
    // Mostly they are the same: then the status, which may be a megabyte, isn't written anew.
    static void copy(const QByteArray &from, QByteArray &to, int place, int size)
    {
        if (memcmp(from.constData() + place, to.constData() + place, size_t(size)) != 0)
            to.replace(place, size, from.constData() + place, size);
    }

    bool isPlausible() const;
};

inline WindowHead::WindowHead(const QByteArray &status)
{
    constexpr int Numbers = 32;
    constexpr int MostSize = 8192; // far above any window's
    const int readable = qMin(status.size(), MostSize);
    const char *const begin = status.constData();
    if (readable < Numbers)
        return;

    const auto number = [begin](int index) { return qFromLittleEndian<qint32>(begin + 4 * index); };
    type = number(0);
    zIndex = uint(number(1));
    left = number(2);
    top = number(3);
    width = number(4);
    height = number(5);
    originalWidth = number(6);
    originalHeight = number(7);
    int end = Numbers;
    for (std::string_view *text : {&fileId, &fileName}) {
        const void *zero = memchr(begin + end, 0, size_t(readable - end));
        if (!zero)
            return;
        *text = {begin + end, size_t(static_cast<const char *>(zero) - begin - end)};
        end += int(text->size()) + 1;
    }
    if (readable - end < int(sizeof(quint64)) || !isPlausible())
        return;
    opener = qFromLittleEndian<quint64>(begin + end);
    size = end + int(sizeof(quint64));
}

inline bool WindowHead::isPractice(const QByteArray &status) const
{
    constexpr int Switches = 2; // bytes between its address and the state
    const int state = isPracticeBrowser() ? status.indexOf('\0', size) + 1 + Switches : 0;
    return state > Switches && status.size() >= state + int(sizeof(qint32))
        && qFromLittleEndian<qint32>(status.constData() + state) != 0;
}

// Places are in reference units: a classroom is 1280 wide, nothing real reaches this far.
inline bool WindowHead::isPlausible() const
{
    constexpr int Farthest = 10000;
    const auto within = [](int value, int least, int most) { return value >= least && value <= most; };
    return type > 0 && within(left, -Farthest, Farthest) && within(top, -Farthest, Farthest)
        && within(width, -1, Farthest) && within(height, -1, Farthest)
        && within(originalWidth, -1, LargestContent) && within(originalHeight, -1, LargestContent);
}

} // namespace MOLE
