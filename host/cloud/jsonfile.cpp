/*
 * Keeps the last object parsed from each path in memory, shared by all threads under one mutex. A
 * read takes it from there while the file's stat is the same, and parses the file anew if that
 * differs or the last try failed. A write drops the entry, so the next read goes to the disk.
 */
#include "jsonfile.h"

#include <KvoBase/wholefile.h>

#include <QFile>
#include <QHash>
#include <QJsonDocument>
#include <QMutex>

#include <cerrno>

#include <sys/stat.h>

namespace {

struct Known
{
    QJsonObject object;
    struct stat file
    { };
    bool isUnread = false;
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
    struct stat file = {}; // QFileInfo would look for the time zone each time
    // Only a file that surely isn't there drops its entry and so isn't unread; after other errors
    // the read below is still tried.
    const bool isMissing = stat(QFile::encodeName(path).constData(), &file) != 0 && errno == ENOENT;
    QMutexLocker locker(&s_mutex);
    if (isMissing) {
        s_known.remove(path);
        return {};
    }
    const auto known = s_known.constFind(path);
    if (known != s_known.constEnd() && !known->isUnread && areSame(known->file, file))
        return known->object;
    // Others needn't wait for the disk. The stat is older than the content, so a change in between
    // shows at the next call.
    locker.unlock();
    QString error;
    const QJsonObject object = QJsonDocument::fromJson(WholeFile::read(path, &error)).object();
    locker.relock();
    s_known.insert(path, {object, file, !error.isEmpty()});
    return object;
}

bool JsonFile::isUnread(const QString &path)
{
    const QMutexLocker locker(&s_mutex);
    return s_known.value(path).isUnread;
}

bool JsonFile::write(const QString &path, const QJsonObject &object)
{
    const bool isWritten = WholeFile::write(path, QJsonDocument(object).toJson());
    const QMutexLocker locker(&s_mutex);
    s_known.remove(path); // two within a moment have the same time
    return isWritten;
}
