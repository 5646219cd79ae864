/*
 * Writes a snapshot to temporary files on a worker: the picture, then the board data, and last a
 * thumbnail read back from the picture. prepare() gives the result to its callback through a
 * watcher, and the destructor removes the files, also after a failed write.
 */
#include "preparedpicture.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCommon/picturefiles.h>
#include <KvoPainter/edbfile.h>

#include <QDebug>
#include <QFile>
#include <QFutureWatcher>
#include <QImageReader>
#include <QImageWriter>
#include <QtConcurrent>

namespace {

constexpr QSize ThumbnailSize(300, 300);

QString newFile(const QString &suffix)
{
    return QStringLiteral("%1/%2.%3").arg(PictureFiles::tempFilesDir(), KvoBaseUtils::createUuid(), suffix);
}

// Not all that can be read can be written.
QString writableSuffix(const QString &suffix)
{
    // Qt lists the formats in lower case: "JPG" is found as "jpg", but keeps its spelling in the
    // file name.
    return QImageWriter::supportedImageFormats().contains(suffix.toLatin1().toLower())
        ? suffix
        : QStringLiteral("png");
}

} // namespace

// picturePath must stay declared before boardPath, which copies it for Within.
PreparedPicture::PreparedPicture(Board place, const QString &suffix)
    : picturePath(newFile(writableSuffix(suffix)))
    , boardPath(place == Within ? picturePath : newFile(QStringLiteral("edb")))
{ }

PreparedPicture::~PreparedPicture()
{
    QFile::remove(picturePath);
    QFile::remove(boardPath);
}

bool PreparedPicture::write(const BoardSnapshot &board)
{
    QFile file(boardPath);
    // The picture has to be written first. For Within, Append then puts the board behind it, where
    // a plain opening for writing would empty the file.
    const bool isWritten = board.exportImage(picturePath) && file.open(QIODevice::Append)
        && board.toEdb().write(file) && file.flush();
    if (!isWritten) {
        qInfo() << "homework image save failed";
        return false;
    }
    QImageReader reader(picturePath);
    // 4000 x 3000 becomes 300 x 225. Smaller pictures are enlarged: 100 x 50 becomes 300 x 150.
    reader.setScaledSize(reader.size().scaled(ThumbnailSize, Qt::KeepAspectRatio));
    thumbnail = reader.read();
    return true;
}

void PreparedPicture::prepare(
    BoardSnapshot board, Board place, const QString &suffix, QObject *context, const Done &done)
{
    using Result = std::shared_ptr<PreparedPicture>;
    auto *watcher = new QFutureWatcher<Result>(context);
    QObject::connect(watcher, &QFutureWatcher<Result>::finished, context, [watcher, done] {
        watcher->deleteLater();
        done(watcher->result());
    });
    const auto shared = std::make_shared<const BoardSnapshot>(std::move(board));
    watcher->setFuture(QtConcurrent::run([shared, picture = Result(new PreparedPicture(place, suffix))] {
        return picture->write(*shared) ? picture : Result();
    }));
}
