#pragma once

#include "cloudmessages.h"

#include <QMutex>
#include <QThread>
#include <QVector>

#include <functional>

// The cloud on this computer: an HTTP server that only 127.0.0.1 reaches, on a thread of its own. It answers
// range requests. Paths are without the leading slash.
class CloudServer final
{
public:
    using Handler = std::function<CloudAnswer(const CloudRequest &)>;

    explicit CloudServer(quint16 port = 0); // 0: any free one
    ~CloudServer();

    bool isListening() const { return m_port != 0; } // false: another program holds the port
    quint16 port() const { return m_port; }
    QString address() const; // such as "http://127.0.0.1:8280"

    // One answer after the other, the last one from then on.
    void setAnswers(const QString &path, const QVector<CloudAnswer> &answers);
    // From now on requests() has no more: who serves a class for hours would fill the memory.
    void forgetRequests();
    // For all other paths; called on the server's thread.
    void setHandler(const Handler &handler);

    QVector<CloudRequest> requests() const;
    QVector<CloudRequest> requests(const QString &path) const;

private:
    CloudAnswer answerTo(const CloudRequest &request);

    QThread m_thread;
    quint16 m_port = 0;

    mutable QMutex m_mutex; // for all below
    QMap<QString, QVector<CloudAnswer>> m_answers;
    Handler m_handler;
    bool m_remembers = true;
    QVector<CloudRequest> m_requests;
};
