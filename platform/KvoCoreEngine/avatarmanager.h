#pragma once

#include <QUrl>

// Where the pictures of the users are.
class AvatarManager final
{
public:
    static AvatarManager &instance();

    QUrl getUserAvatarUrl(quint64 uid) const; // below the web server

private:
    AvatarManager() = default;
};
