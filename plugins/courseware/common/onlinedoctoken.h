#pragma once

#include <QJsonObject>
#include <QString>

// The signed token with which the local user opens an online document: who he is, and what the cloud has
// answered to the question what he may do with it. server: where the document is. For the document's page
// alone, never for a log.
QString onlineDocToken(const QJsonObject &permissionInfo, int permission, const QString &server);
