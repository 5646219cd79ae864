#pragma once

#include <QFlags>

#include <optional>

// A status holds all of a window, but its sender has mostly changed one thing of it. Another member may have
// changed something else at the same moment, so it says which. While such an object lives, it goes with the
// statuses that this member sends; while the Model reports one, it tells what came with that. For the GUI
// thread.
class StatusChanges final
{
public:
    enum Field : quint8 { Nothing = 0, Place = 0x1, Order = 0x2, Content = 0x4, Everything = 0x7 };
    Q_DECLARE_FLAGS(Fields, Field)

    static constexpr int NewsTakesMs = 3000; // all have heard of a change by then, on the slowest lines too

    // None: the sender doesn't say, and the window is to be taken as it stands.
    explicit StatusChanges(std::optional<Fields> fields);
    ~StatusChanges();
    static std::optional<Fields> current();

private:
    Q_DISABLE_COPY(StatusChanges)

    const std::optional<Fields> m_before;
};

Q_DECLARE_OPERATORS_FOR_FLAGS(StatusChanges::Fields)
