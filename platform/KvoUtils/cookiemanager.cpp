#include "cookiemanager.h"

#include <KvoBase/kvosettings.h>

namespace {

KvoSettings *cookies()
{
    return KvoSettings::instance(QStringLiteral("Cookies"));
}

} // namespace

CookieManager *CookieManager::instance()
{
    static CookieManager manager;
    return &manager;
}

void CookieManager::set(const QString &name, const QString &value)
{
    cookies()->setSetting(name, value, true);
}

QString CookieManager::get(const QString &name) const
{
    return cookies()->getSetting(name, QString()).toString();
}
