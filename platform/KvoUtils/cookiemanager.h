#pragma once

#include <QString>

// Small texts that the client's windows remember over restarts.
class CookieManager final
{
public:
    static CookieManager *instance();

    void set(const QString &name, const QString &value);
    QString get(const QString &name) const; // empty when unset

private:
    CookieManager() = default;
};
