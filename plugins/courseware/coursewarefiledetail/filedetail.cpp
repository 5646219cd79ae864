#include "filedetail.h"

#include "common/textid.h"

#include <QJsonDocument>
#include <QRegularExpression>
#include <QVariant>

FileDetail::Values FileDetail::collectInto(std::function<void(const FileDetail &)> callback)
{
    return
        [callback = std::move(callback)](quint64 fileOwner, const QString &path, const QString &detail,
            int networkError, int errorNo, const QString &errorString, bool foul, const QString &replaceUrl) {
            callback({fileOwner, path, detail, networkError, errorNo, errorString, foul, replaceUrl});
        };
}

QString textOf(const QJsonObject &object, const QString &name)
{
    return object.value(name).toString();
}

quint64 numberOf(const QJsonObject &object, const QString &name)
{
    return object.value(name).toVariant().toULongLong();
}

QJsonObject jsonObjectFromString(const QString &text)
{
    return QJsonDocument::fromJson(text.toUtf8()).object();
}

QString withoutQueries(QString text)
{
    static const QRegularExpression query(QStringLiteral(R"([?#][^\s"]*)"));
    return text.remove(query);
}

QJsonObject readErrorInfo(const QJsonObject &reply, int &errorNo, QString &errorString)
{
    const QJsonValue info = reply.value(QStringLiteral("error_info"));
    if (!info.isObject())
        errorString = trId("ID_mavoDesk_CannotParseFileidErrorInfo");
    else if (!info.toObject().contains(QStringLiteral("errno")))
        errorString = trId("ID_mavoDesk_CannotGetErrorCode");
    else
        errorNo = info.toObject().value(QStringLiteral("errno")).toInt();
    return reply.value(QStringLiteral("data")).toObject();
}
