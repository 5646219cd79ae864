/*
 * Converts between the bytes of a web game's file and its name, cover and page address, stored as
 * a JSON object.
 */
#include "gamefile.h"

#include "webserver.h"

#include <QJsonObject>

namespace {

const QString Name = QStringLiteral("fileName");
const QString Image = QStringLiteral("fileImage");
const QString Page = QStringLiteral("fileUrl");

} // namespace

GameFile GameFile::read(const QByteArray &bytes)
{
    const QString text = QString::fromUtf8(bytes);
    const QJsonObject file = KvoBaseUtils::stringToJsonObject(text);
    // Text that is no JSON object gives an empty one. The whole text then counts as the address,
    // and name and image stay empty.
    QUrl page = pageInFile(file.isEmpty() ? text : file.value(Page).toString());
    const QUrl service(onWebServer({}));
    if (page.host() == service.host()) // it may have been at another port
        page.setPort(service.port());
    return {file.value(Name).toString(), file.value(Image).toString(), page};
}

QByteArray GameFile::toBytes() const
{
    return KvoBaseUtils::jsonObjectToString({{Name, name}, {Image, image}, {Page, page.toString()}}).toUtf8();
}
