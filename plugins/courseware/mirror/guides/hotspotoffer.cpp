#include "hotspotoffer.h"

#include <KvoBase/kvosettings.h>
#include <KvoTouchSupport/kvotouch.h>

bool isHotspotOffered()
{
    return !KvoSettings::instance()->getSetting(QStringLiteral("DisableHotspot"), false).toBool()
        && KvoTouch::hasKvoDisplay();
}

QString hotspotPassword()
{
    return KvoSettings::instance()
        ->getSetting(QStringLiteral("HotspotPassword"), QStringLiteral("40917263"))
        .toString();
}
