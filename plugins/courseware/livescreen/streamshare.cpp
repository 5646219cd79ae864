/*
 * Lets pages of type 16 stream unless UseStreamWebShare is off.
 */
#include "livescreen/streamshare.h"

#include <KvoBase/kvosettings.h>

bool PageShare::isStream() const
{
    return type == 16
        && KvoSettings::instance()->getLocalThenNet(QStringLiteral("UseStreamWebShare"), true).toBool();
}
