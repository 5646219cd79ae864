/*
 * Looks up one setting in secrets.ini, one folder above the program's; a missing one gives empty
 * bytes.
 */
#include "localsecrets.h"

#include <QCoreApplication>
#include <QSettings>

QByteArray LocalSecrets::value(const char *setting)
{
    const QSettings secrets(
        QCoreApplication::applicationDirPath() + QStringLiteral("/../secrets.ini"), QSettings::IniFormat);
    return secrets.value(QLatin1String(setting)).toByteArray();
}
