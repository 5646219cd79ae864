#include "jsonfile.h"

#include <KvoBase/wholefile.h>

#include <QFile>
#include <QHash>
#include <QJsonDocument>
#include <QMutex>

#include <sys/stat.h>

namespace {

struct Known
{
    QJsonObject object;
    struct stat file
    { };
};

QMutex s_mutex;
QHash<QString, Known> s_known; // by path

bool areSame(const struct stat &one, const struct stat &other)
{
    return one.st_ino == other.st_ino && one.st_size == other.st_size
        && one.st_mtim.tv_sec == other.st_mtim.tv_sec && one.st_mtim.tv_nsec == other.st_mtim.tv_nsec;
}

} // namespace

QJsonObject JsonFile::read(const QString &path)
{
    struct stat file; // QFileInfo would look for the time zone each time
    if (stat(QFile::encodeName(path).constData(), &file) != 0)
        return {};
    QMutexLocker locker(&s_mutex);
    const auto known = s_known.constFind(path);
    if (known != s_known.constEnd() && areSame(known->file, file))
        return known->object;
    locker.unlock();
    const QJsonObject object = QJsonDocument::fromJson(WholeFile::read(path)).object();
    locker.relock();
    s_known.insert(path, {object, file});
    return object;
}

bool JsonFile::write(const QString &path, const QJsonObject &object)
{
    const bool isWritten = WholeFile::write(path, QJsonDocument(object).toJson());
    const QMutexLocker locker(&s_mutex);
    s_known.remove(path); // two within a moment have the same time
    return isWritten;
}
