#include "coreengine.h"

#include <KvoBase/kvosettings.h>

#include <QDateTime>
#include <QDebug>

using KvoEngine::CoreEngine;

namespace {

QString server(const QString &key)
{
    return KvoSettings::instance()->getSetting(key, QStringLiteral("http://127.0.0.1:8280")).toString();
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
    return server(QStringLiteral("Server/Web"));
}

QString CoreEngine::apiHost() const
{
    return server(QStringLiteral("Server/Api"));
}

qint64 CoreEngine::timestamp()
{
    m_lastTimestamp = qMax(m_lastTimestamp + 1, QDateTime::currentMSecsSinceEpoch());
    return m_lastTimestamp;
}

QVariant CoreEngine::stagedRollout(const QString &key, const QVariant &defaultValue) const
{
    return KvoSettings::instance()->getBackgroundConfig(key, defaultValue);
}

void CoreEngine::reportResourceAction(const QString &kind, const QString &action, const QString &)
{
    qInfo() << "Resource:" << kind << action;
}
