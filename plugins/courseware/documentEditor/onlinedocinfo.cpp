#include "onlinedocinfo.h"

#include <QVariant>

// Numbers may come as texts, and ids as numbers.
OnlineDocInfo::OnlineDocInfo(const QJsonObject &json)
{
    const auto text = [](const QJsonObject &object, const char *name) {
        return object.value(QLatin1String(name)).toVariant().toString();
    };
    permission = text(json, "permission");
    filePath = text(json, "filePath");
    fileName = text(json, "fileName");
    fileType = text(json, "fileType");
    srcUrl = text(json, "srcUrl");
    author = text(json, "author");
    authorUid = text(json, "authorUid");
    addTime = json.value(QStringLiteral("addTime")).toVariant().toULongLong();
    const QJsonObject user = json.value(QStringLiteral("userInfo")).toObject();
    userInfo = {text(user, "userId"), text(user, "userName"), text(user, "avatarUrl")};
}

QJsonObject OnlineDocInfo::toJson() const
{
    return {
        {QStringLiteral("permission"), permission},
        {QStringLiteral("filePath"), filePath},
        {QStringLiteral("fileName"), fileName},
        {QStringLiteral("fileType"), fileType},
        {QStringLiteral("srcUrl"), srcUrl},
        {QStringLiteral("author"), author},
        {QStringLiteral("authorUid"), authorUid},
        {QStringLiteral("addTime"), qint64(addTime)},
        {QStringLiteral("userInfo"),
            QJsonObject{{QStringLiteral("userId"), userInfo.userId},
                {QStringLiteral("userName"), userInfo.userName},
                {QStringLiteral("avatarUrl"), userInfo.avatarUrl}}},
    };
}
