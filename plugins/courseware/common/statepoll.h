#pragma once

#include <QElapsedTimer>
#include <QTimer>

#include <functional>

// Asks the cloud for a state until an answer is final. Questions are an interval apart, the first comes after
// one; none before the last was answered.
//
// Whoever gets the final answer deletes the poll: nothing comes after that, nor after the owner's end.
class StatePoll final : public QObject
{
    Q_OBJECT

public:
    // Sends one question, with the poll as guard of the request, and has it go on after each answer that
    // isn't final.
    using Ask = std::function<void(StatePoll *)>;

    StatePoll(int intervalMs, Ask ask, QObject *owner);

    void goOn();

private:
    const int m_intervalMs;
    const Ask m_ask;
    QElapsedTimer m_sinceQuestion;
    QTimer m_timer;
};
