#pragma once

#include <QJsonObject>
#include <QString>

// What the cloud says of an online document.
struct OnlineDocInfo
{
    struct UserInfo
    {
        QString userId;
        QString userName;
        QString avatarUrl;
    };

    OnlineDocInfo() = default;
    explicit OnlineDocInfo(const QJsonObject &json); // what is missing stays empty

    QJsonObject toJson() const;

    QString permission; // "write" or "read"
    QString filePath; // below the service
    QString fileName;
    QString fileType;
    QString srcUrl;
    QString author;
    QString authorUid;
    quint64 addTime = 0;
    UserInfo userInfo; // whom the cloud has answered
};
