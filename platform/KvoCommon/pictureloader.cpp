/*
 * Reads pictures on Qt's global thread pool and hands them to the callback on the loader's own
 * thread. Each request takes the next number of a shared counter; once that has moved on, the
 * request isn't read, or its result is dropped.
 */
#include "pictureloader.h"

#include <KvoUtils/kvoutils.h>

#include <QFutureWatcher>
#include <QtConcurrent>

PictureLoader::PictureLoader(QObject *parent)
    : QObject(parent)
    , m_newest(std::make_shared<std::atomic_int>(0))
{ }

PictureLoader::~PictureLoader()
{
    cancel();
}

void PictureLoader::loadFile(const QString &path, Done done)
{
    start([path] { return KvoUtils::imageFromPath(path); }, std::move(done));
}

void PictureLoader::loadData(const QByteArray &bytes, Done done)
{
    start([bytes] { return KvoUtils::imageFromData(bytes); }, std::move(done));
}

void PictureLoader::start(std::function<QImage()> read, Done done)
{
    const int request = ++*m_newest;
    auto *watcher = new QFutureWatcher<ScaledPicture>(this);
    connect(watcher, &QFutureWatcherBase::finished, this, [this, watcher, request, done = std::move(done)] {
        watcher->deleteLater();
        if (request == *m_newest)
            done(watcher->result());
    });
    // The task holds the counter itself, as it may outlive the loader, whose destructor doesn't
    // wait for it.
    watcher->setFuture(QtConcurrent::run([newest = m_newest, request, read = std::move(read)] {
        return request == *newest ? ScaledPicture(read()) : ScaledPicture();
    }));
}
