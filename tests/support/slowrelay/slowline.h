#pragma once

#include <QElapsedTimer>
#include <QSocketNotifier>
#include <QTimer>

#include <deque>

// Between a member and his relay: what either says arrives at the other later, in order.
class SlowLine final : public QObject
{
    Q_OBJECT

public:
    // Takes over two connected sockets.
    SlowLine(int member, int relay, QObject *parent);
    ~SlowLine() override;

private:
    // One way.
    struct Way
    {
        struct Piece
        {
            qint64 due; // ms
            QByteArray bytes;
        };

        int from;
        int to;
        QSocketNotifier readable;
        QTimer timer = QTimer();
        std::deque<Piece> waiting = {};
        qint64 waitingBytes = 0;
        qint64 lastDue = 0;
    };

    void read(Way &way);
    void write(Way &way);
    void chooseLine(const QByteArray &introduction);
    qint64 dueFor(Way &way, int bytes) const;

    QElapsedTimer m_clock;
    int m_delay = 0; // ms
    int m_rate = 0; // bytes in a ms; 0: any
    int m_gap = 0; // ms for which it stands still, every GapEvery
    bool m_isChosen = false;
    Way m_up;
    Way m_down;
};
