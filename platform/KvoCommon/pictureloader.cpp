#include "pictureloader.h"

#include <QBuffer>
#include <QFile>
#include <QFutureWatcher>
#include <QImageReader>
#include <QtConcurrent>

namespace {

QImage read(QIODevice *device)
{
    QImageReader reader(device);
    reader.setAutoTransform(true);
    reader.setDecideFormatFromContent(true);
    return reader.read();
}

} // namespace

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
    start(
        [path] {
            QFile file(path);
            return file.open(QIODevice::ReadOnly) ? read(&file) : QImage();
        },
        std::move(done));
}

void PictureLoader::loadData(const QByteArray &bytes, Done done)
{
    start(
        [bytes] {
            QBuffer buffer;
            buffer.setData(bytes);
            return buffer.open(QIODevice::ReadOnly) ? read(&buffer) : QImage();
        },
        std::move(done));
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
    watcher->setFuture(QtConcurrent::run([newest = m_newest, request, read = std::move(read)] {
        return request == *newest ? ScaledPicture(read()) : ScaledPicture();
    }));
}
