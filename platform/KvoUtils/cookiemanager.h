#pragma once

#include <QString>

// Small things that the client remembers for the user, over restarts.
class CookieManager final
{
public:
    static CookieManager *instance();

    void set(const QString &key, const QString &value);
    QString get(const QString &key) const; // empty when it was never set
};
