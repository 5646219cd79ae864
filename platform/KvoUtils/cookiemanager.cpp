/*
 * Stores strings in KvoSettings with "Cookies/" before their key, so "a" becomes "Cookies/a" and
 * stays apart from settings outside that group.
 */
#include "cookiemanager.h"

#include <KvoBase/kvosettings.h>

namespace {

const QString Group = QStringLiteral("Cookies/");

} // namespace

CookieManager *CookieManager::instance()
{
    static CookieManager manager;
    return &manager;
}

void CookieManager::set(const QString &key, const QString &value)
{
    KvoSettings::instance()->setSetting(Group + key, value, true);
}

QString CookieManager::get(const QString &key) const
{
    return KvoSettings::instance()->getSetting(Group + key, QString()).toString();
}
