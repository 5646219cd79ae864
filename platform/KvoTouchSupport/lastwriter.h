#pragma once

#include <QElapsedTimer>
#include <QPoint>

#include <optional>

// Who wrote last at a big board. When somebody else presses a button beside him, what that one has opened
// stays while the writer goes on. Nobody tells whose a hand is, but the writer's is nearer to his line.
class LastWriter final
{
public:
    void writeAt(const QPoint &globalPos);
    void pressBeside(const QPoint &globalPos); // anything but a board, maybe by himself

    bool goesOnAt(const QPoint &globalPos) const;

private:
    QPoint m_place;
    QElapsedTimer m_sinceWriting;
    std::optional<QPoint> m_besideAt; // where another one has pressed
};
