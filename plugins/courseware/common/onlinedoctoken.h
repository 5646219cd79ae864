#pragma once

#include <QJsonObject>
#include <QString>
#include <QUrl>

#include <functional>

class QObject;

// Asks the cloud what the local user may do with an online document. permission: 1 when he may open it; else
// info is empty. No answer comes when the asker has gone.
void askOnlineDocPermission(QObject *asker, const QString &fileKey,
    const std::function<void(const QJsonObject &info, int permission)> &answer);

// The page of the document with that path. Empty when the path leads away from the service: another member
// may have named it.
QUrl onlineDocAddress(const QString &path);

// The signed token with which the local user opens the page of an online document or deck: who he is, and
// what the cloud has answered. Empty for any other page. Never for a log.
QString onlineDocToken(const QJsonObject &permissionInfo, int permission, const QUrl &page);
