/*
 * Derives a short version from a file's bytes and carries it in addresses and file names.
 * withVersion() and versionIn() write and read it in the query, withBase() and baseIn() in the
 * name of a waiting file.
 */
#include "contentversion.h"

#include <QCryptographicHash>
#include <QFileInfo>
#include <QRegularExpression>
#include <QUrlQuery>

QByteArray contentVersion(const QByteArray &content)
{
    // 16 lower-case hex digits, which is exactly what the pattern in baseIn() looks for.
    return QCryptographicHash::hash(content, QCryptographicHash::Sha1).toHex().left(16);
}

BaseVersions baseOf(const QByteArray &content)
{
    return BaseVersions::create(QByteArrayList{contentVersion(content)});
}

QUrl withVersion(QUrl address, const QByteArray &version)
{
    QUrlQuery query(address);
    query.removeAllQueryItems(VersionItem);
    if (!version.isEmpty())
        query.addQueryItem(VersionItem, QString::fromLatin1(version));
    address.setQuery(query);
    return address;
}

QByteArray versionIn(const QUrl &address)
{
    return QUrlQuery(address).queryItemValue(VersionItem).toLatin1();
}

QString nameOfOwnVersion(const QString &fileName, const QString &userName)
{
    constexpr int LongestUser = 30;
    const QFileInfo file(fileName);
    const QString ending
        = QStringLiteral(" (%1)").arg(userName.left(LongestUser).replace(QLatin1Char('/'), QLatin1Char('_')));
    // A name that already has this ending stays, so saving again doesn't add a second one.
    if (file.completeBaseName().contains(ending))
        return fileName;
    return file.completeBaseName() + ending
        + (file.suffix().isEmpty() ? QString() : QLatin1Char('.') + file.suffix());
}

QString withBase(const QString &fileName, const BaseVersions &base)
{
    // Of several possible versions, the one added last goes into the name.
    return base && !base->isEmpty()
        ? QStringLiteral("v%1-%2").arg(QString::fromLatin1(base->last()), fileName)
        : fileName;
}

BaseVersions baseIn(const QString &path)
{
    // The version may also stand after a prefix and a hyphen, as in
    // "3-v0123456789abcdef-plan.txt".
    static const QRegularExpression version(QStringLiteral("(?:^|-)v([0-9a-f]{16})-"));
    const QString found = version.match(QFileInfo(path).fileName()).captured(1);
    return BaseVersions::create(found.isEmpty() ? QByteArrayList() : QByteArrayList{found.toLatin1()});
}
