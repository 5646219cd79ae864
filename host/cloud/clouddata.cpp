/*
 * Keeps named lists as JSON files in one folder, which has to be set before the first use if they
 * are to last. keep() avoids needless writes and puts a damaged file aside first.
 */
#include "clouddata.h"

#include "jsonfile.h"

#include <KvoBase/wholefile.h>
#include <KvoUtils/kvoutils.h>

#include <QFileInfo>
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
    if (!s_folder.isEmpty())
        return s_folder + QLatin1Char('/') + name;
    // Without a folder the files go to a temporary one, shared by all calls and removed when the
    // program ends.
    static const QTemporaryDir passing;
    return passing.filePath(name);
}

QJsonObject CloudData::list(const QString &name)
{
    return JsonFile::read(fileOf(name));
}

// One that couldn't be read may hold the work of the whole class: it stays beside the new one.
bool CloudData::keep(const QString &name, const QJsonObject &list)
{
    const QString path = fileOf(name);
    if (JsonFile::isUnread(path))
        return false;
    const QJsonObject before = JsonFile::read(path);
    if (!before.isEmpty() && before == list)
        return true;
    // An empty list, "{}", parses and so isn't damaged. If the rename fails, nothing is written.
    const bool isDamaged = before.isEmpty() && QFileInfo(path).size() > 0
        && QJsonDocument::fromJson(WholeFile::read(path)).isNull();
    if (isDamaged
        && !QFile::rename(path, KvoUtils::handleSameFileName(path + QStringLiteral(".damaged"), false)))
        return false;
    return JsonFile::write(path, list);
}
