#pragma once

#include <QString>

namespace Org {

// What a school has settled for its members.
class SchoolSettingManager final
{
public:
    static SchoolSettingManager *getInstance();

    // The host, and the port if it isn't the usual one, of the links that a user gives away.
    QString getUidDomainName(quint64 uid, int) const;

private:
    SchoolSettingManager() = default;
};

} // namespace Org
