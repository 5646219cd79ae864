/*
 * Builds a relative picture address from the user's id: 7 gives upload/images/avatar/7.png.
 */
#include "avatarmanager.h"

AvatarManager &AvatarManager::instance()
{
    static AvatarManager manager;
    return manager;
}

QUrl AvatarManager::getUserAvatarUrl(quint64 uid) const
{
    return QUrl(QStringLiteral("upload/images/avatar/%1.png").arg(uid));
}
