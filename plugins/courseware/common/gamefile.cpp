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
    return {file.value(Name).toString(), file.value(Image).toString(),
        pageInFile(file.isEmpty() ? text : file.value(Page).toString())};
}

QByteArray GameFile::toBytes() const
{
    return KvoBaseUtils::jsonObjectToString({{Name, name}, {Image, image}, {Page, addressInFile(page)}})
        .toUtf8();
}
