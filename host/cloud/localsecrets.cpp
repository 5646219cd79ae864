#include "localsecrets.h"

#include <KvoBase/kvosettings.h>

#include <QCoreApplication>
#include <QSettings>

QByteArray LocalSecrets::value(const char *setting)
{
    const QSettings secrets(
        QCoreApplication::applicationDirPath() + QStringLiteral("/../secrets.ini"), QSettings::IniFormat);
    return secrets.value(QLatin1String(setting)).toByteArray();
}

void LocalSecrets::giveToClient()
{
    KvoSettings *settings = KvoSettings::instance();
    for (const char *name : {"Slides/PlayerKey", "OnlineDoc/TokenSecret"}) {
        if (settings->getSetting(QLatin1String(name), QString()).toString().isEmpty())
            settings->setSetting(QLatin1String(name), QString::fromLatin1(value(name)), false);
    }
}
