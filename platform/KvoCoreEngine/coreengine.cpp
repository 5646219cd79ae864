#include "coreengine.h"

#include <KvoBase/kvosettings.h>

#include <QDebug>

using KvoEngine::CoreEngine;

namespace {

const QString LocalCloud = QStringLiteral("http://127.0.0.1:8280");

QString server(const char *name)
{
    return KvoSettings::instance()->getSetting(QLatin1String(name), LocalCloud).toString();
}

} // namespace

CoreEngine *CoreEngine::instance()
{
    static CoreEngine engine;
    return &engine;
}

QString CoreEngine::webHost() const
{
    return server("Server/Web");
}

QString CoreEngine::apiHost() const
{
    return server("Server/Api");
}

QVariant CoreEngine::stagedRollout(const QString &key, const QVariant &defaultValue) const
{
    return KvoSettings::instance()->getBackgroundConfig(key, defaultValue);
}

void CoreEngine::reportResourceAction(const QString &kind, const QString &action, const QString &)
{
    qInfo() << "Resource:" << kind << action;
}
