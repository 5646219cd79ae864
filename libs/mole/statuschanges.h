#pragma once

#include <QFlags>

// A status holds all of a window, but its sender has mostly changed one thing of it. Another member may have
// changed something else at the same moment, so it says which.
struct StatusChanges
{
    enum Field : quint8 { Nothing = 0, Place = 0x1, Order = 0x2, Content = 0x4, Everything = 0x7 };
    Q_DECLARE_FLAGS(Fields, Field)

    static constexpr int NewsTakesMs = 3000; // all have heard of a change by then, on the slowest lines too
};

Q_DECLARE_OPERATORS_FOR_FLAGS(StatusChanges::Fields)
