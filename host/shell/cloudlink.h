#pragma once

#include <QJsonObject>
#include <QLocalSocket>

// The line to the user's cloud, a program that all his classes on this computer share. Starts it when there
// is none, and again when it has died.
class CloudLink final : public QObject
{
    Q_OBJECT

public:
    explicit CloudLink(const QString &disk); // a folder of the user's own files; empty: the sample lesson

    bool wait(); // for the first answer; false: there is none

signals:
    void connected(const QJsonObject &settings); // that lead to the cloud; each time

private:
    void connectToCloud();

    const QString m_disk;
    const QString m_data;
    QLocalSocket m_socket;
    int m_tries = 0;
};
