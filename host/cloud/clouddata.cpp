#include "clouddata.h"

#include <KvoBase/wholefile.h>

#include <QJsonDocument>
#include <QTemporaryDir>

namespace {

QString s_folder;

QString fileOf(const QString &list)
{
    return CloudData::path(list + QStringLiteral(".json"));
}

} // namespace

void CloudData::setFolder(const QString &folder)
{
    s_folder = folder;
}

QString CloudData::path(const QString &name)
{
    if (s_folder.isEmpty()) {
        static const QTemporaryDir passing;
        s_folder = passing.path();
    }
    return s_folder + QLatin1Char('/') + name;
}

QJsonObject CloudData::list(const QString &name)
{
    return QJsonDocument::fromJson(WholeFile::read(fileOf(name))).object();
}

bool CloudData::keep(const QString &name, const QJsonObject &list)
{
    return WholeFile::write(fileOf(name), QJsonDocument(list).toJson());
}
