#pragma once

#include <cloud/cloudserver.h>

#include <KvoBase/kvosettings.h>

#include <QTemporaryDir>

// A cloud for one test program, and settings of its own that send the client there. Make it before anything
// that reads a setting.
class TestCloud final
{
public:
    TestCloud()
    {
        qputenv("QUARNEL_SETTINGS", m_folder.filePath(QStringLiteral("settings.ini")).toLocal8Bit());
        for (const char *server : {"Server/Web", "Server/Api"})
            KvoSettings::instance()->setSetting(QLatin1String(server), m_server.address(), false);
    }

    CloudServer *operator->() { return &m_server; }
    QString address() const { return m_server.address(); }

private:
    QTemporaryDir m_folder;
    CloudServer m_server;
};
