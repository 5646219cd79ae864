/*
 * Answers from the stored settings, the touch library and the host name whether a hotspot is
 * offered and how to join it.
 */
#include "hotspotoffer.h"

#include <KvoBase/kvosettings.h>
#include <KvoTouchSupport/kvotouch.h>

#include <QSysInfo>

bool isHotspotOffered()
{
    // The setting switches off, so a user who never touched it has the offer.
    return !KvoSettings::instance()->getSetting(QStringLiteral("DisableHotspot"), false).toBool()
        && KvoTouch::hasKvoDisplay();
}

QString hotspotName()
{
    return QSysInfo::machineHostName();
}

QString hotspotPassword()
{
    return KvoSettings::instance()
        ->getSetting(QStringLiteral("HotspotPassword"), QStringLiteral("40917263"))
        .toString();
}
