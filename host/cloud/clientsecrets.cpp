/*
 * Fills two settings of the client with values of LocalSecrets, and leaves alone those that
 * already hold something.
 */
#include "localsecrets.h"

#include <KvoBase/kvosettings.h>

void LocalSecrets::giveToClient()
{
    KvoSettings *settings = KvoSettings::instance();
    for (const char *name : {"Slides/PlayerKey", "OnlineDoc/TokenSecret"}) {
        if (settings->getSetting(QLatin1String(name), QString()).toString().isEmpty())
            settings->setSetting(QLatin1String(name), QString::fromLatin1(value(name)), false);
    }
}
