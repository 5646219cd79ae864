#pragma once

#include <QElapsedTimer>
#include <QJsonObject>
#include <QLocalSocket>

// The line to the class's cloud, a program that its members on this computer share. Starts it when there is
// none, and again when it has died.
class CloudLink final : public QObject
{
    Q_OBJECT

public:
    // classFolder: in a folder of the user's own files; empty: the class has the sample lesson.
    CloudLink(const QString &room, const QString &classFolder);

    bool wait(); // for the first answer; false: there is none

signals:
    // With the settings that lead to the cloud; each time, and when others have sent something there.
    void connected(const QJsonObject &settings);

private:
    void connectToCloud();

    const QString m_data;
    const QString m_classFolder;
    QLocalSocket m_socket;
    QElapsedTimer m_sinceStart; // of the last cloud that this member has started
    int m_pauseMs = 0; // until the next one: ever longer while they die soon
};
