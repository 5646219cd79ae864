#include "fileversion.h"

#include <KvoBase/contentversion.h>

#include <QCache>
#include <QFile>
#include <QMutex>

#include <ctime>

#include <sys/stat.h>

QByteArray versionOf(QFile &file, QByteArray *content)
{
    constexpr int MostKnown = 10'000;
    static QMutex mutex;
    static QCache<QByteArray, QByteArray> known(MostKnown); // by what the system says of the file

    struct stat info;
    QByteArray state;
    // What has just changed may change once more within the same tick of the system's clock.
    if (fstat(file.handle(), &info) == 0 && info.st_ctim.tv_sec + 1 < time(nullptr)) {
        for (const qint64 part : {qint64(info.st_dev), qint64(info.st_ino), qint64(info.st_size),
                 qint64(info.st_ctim.tv_sec), qint64(info.st_ctim.tv_nsec)})
            state += QByteArray::number(part) + ' ';
    }
    if (!state.isEmpty()) {
        const QMutexLocker locker(&mutex);
        if (const QByteArray *version = known.object(state))
            return *version;
    }
    const QByteArray read = file.readAll();
    if (content)
        *content = read;
    const QByteArray version = contentVersion(read);
    if (!state.isEmpty()) {
        const QMutexLocker locker(&mutex);
        known.insert(state, new QByteArray(version));
    }
    return version;
}
