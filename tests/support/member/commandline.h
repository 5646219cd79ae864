#pragma once

#include <QByteArray>
#include <QJsonObject>
#include <QSocketNotifier>

// Reads commands from the standard input and answers on the standard output, one JSON object a line:
//
//     {"id": 1, "do": "open", "file": "Notes.pdf"}
//     {"id": 1, "taken": true}      before the command runs
//     {"id": 1, "answer": …}        or "error": what went wrong
//
// Commands are taken also while another one stands in a modal box. The end of the input ends the program.
class CommandLine final : public QObject
{
    Q_OBJECT

public:
    CommandLine();

private:
    void readInput();
    void take(const QJsonObject &command);
    void run(const QJsonObject &command);

    QSocketNotifier m_notifier;
    QByteArray m_input;
};
