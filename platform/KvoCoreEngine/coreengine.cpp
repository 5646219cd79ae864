/*
 * Keeps the signed-in user and looks up the server addresses in the settings at each call, so
 * nothing is cached here. Unset servers fall back in a chain: webRetryHost, epptHost and fileHost
 * to webHost, epptRetryHost to epptHost, and webHost and apiHost to LocalCloud.
 */
#include "coreengine.h"

#include <KvoBase/kvosettings.h>

#include <QDateTime>
#include <QDebug>
#include <QUrl>

using KvoEngine::CoreEngine;

namespace {

const QString LocalCloud = QStringLiteral("http://127.0.0.1:8280");

QString server(const char *name, const QString &defaultAddress)
{
    return KvoSettings::instance()->getSetting(QLatin1String(name), defaultAddress).toString();
}

} // namespace

CoreEngine *CoreEngine::instance()
{
    static CoreEngine engine;
    return &engine;
}

void CoreEngine::signIn(const User &user)
{
    m_user = user;
}

QString CoreEngine::webHost() const
{
    return server("Server/Web", LocalCloud);
}

bool CoreEngine::isOnWebHost(const QUrl &page) const
{
    const auto isAt = [&page](const QUrl &server) {
        return page.scheme() == server.scheme() && page.authority() == server.authority();
    };
    return isAt(webHost()) || isAt(epptHost()) || isAt(webRetryHost()) || isAt(epptRetryHost());
}

QString CoreEngine::apiHost() const
{
    return server("Server/Api", LocalCloud);
}

QString CoreEngine::epptHost() const
{
    return server("Server/Eppt", webHost());
}

QString CoreEngine::fileHost() const
{
    return server("Server/File", webHost());
}

QString CoreEngine::webRetryHost() const
{
    return server("Server/WebRetry", webHost());
}

QString CoreEngine::epptRetryHost() const
{
    return server("Server/EpptRetry", epptHost());
}

qint64 CoreEngine::timestamp()
{
    // Rises even when the clock stands still or is set back: after 1000, a clock at 1000 or 990
    // gives 1001.
    m_lastTimestamp = qMax(m_lastTimestamp + 1, QDateTime::currentMSecsSinceEpoch());
    return m_lastTimestamp;
}

QVariant CoreEngine::stagedRollout(const QString &key, const QVariant &defaultValue) const
{
    return KvoSettings::instance()->getBackgroundConfig(key, defaultValue);
}

void CoreEngine::reportResourceAction(const QString &kind, const QString &action, const QString &)
{
    // The address isn't written to the log.
    qInfo() << "Resource:" << kind << action;
}
