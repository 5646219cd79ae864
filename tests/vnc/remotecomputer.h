#pragma once

#include <QProcess>
#include <QStringList>

// A computer that shares its screen, as people have them at home: x11vnc on a display of its own. The screen
// is red, green, blue and white; its last quarter turns black and back with each click.
class RemoteComputer final
{
public:
    static constexpr int Width = 800, Height = 600;

    RemoteComputer();
    ~RemoteComputer();

    void share(const QString &password); // on the same port again, whoever was connected
    void stopSharing();
    void suspend(bool suspended); // the server hangs, with its connections open
    void scale(const char *factor); // as if the screen had changed its size

    quint16 port() const { return m_port; }
    QString events(); // what was done there, "; " between
    void forgetEvents();

private:
    QProcess m_display;
    QProcess m_screen;
    QProcess m_server;
    QString m_name;
    QString m_events;
    quint16 m_port = 0;
};
