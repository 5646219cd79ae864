/*
 * Turns the slide list that a player hands over as JSON into rows for a view, and fills in the
 * thumbnails as they arrive. setThumbnailBaseUrl() has to come before setPreviewAndNoteInfo(),
 * which queues thumbnails just when a base is known. From the queue a few downloads start at a
 * time; a worker thread decodes what has come, the picture goes into its row and the next download
 * starts. A download knows its slide by row number alone, so clear() drops downloads, queue and
 * rows together. The filter model on top hides slides depending on the type of player.
 */
#include "pptpreviewandnotemodel.h"

#include "common/playerkind.h"

#include <KvoUtils/filedownloader.h>
#include <KvoWidgets/plaintooltip.h>

#include <QBuffer>
#include <QFutureWatcher>
#include <QImageReader>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QtConcurrent>
#include <QUrl>

namespace {

constexpr int MostDownloads = 6; // at a time: a long deck must not hold up the slide that is shown
constexpr int MostSlides = 10000;
constexpr QSize LargestThumbnail(312, 172); // four times as large as the list shows it

// Large pictures are read small, since all of a deck's stay in memory. On a worker: some take longer than a
// frame.
QImage readThumbnail(QByteArray data)
{
    QBuffer buffer(&data);
    QImageReader reader(&buffer);
    const QSize size = reader.size();
    // A format that doesn't tell its size gives -1 x -1 here and is read unscaled, as are small
    // pictures. One of 1280 x 720 is read as 305 x 172: the height is the tighter limit.
    if (size.width() > LargestThumbnail.width() || size.height() > LargestThumbnail.height())
        reader.setScaledSize(size.scaled(LargestThumbnail, Qt::KeepAspectRatio));
    return reader.read();
}

} // namespace

PptPreviewAndNoteModel::PptPreviewAndNoteModel(QObject *parent)
    : QAbstractListModel(parent)
{ }

PptPreviewAndNoteModel::~PptPreviewAndNoteModel()
{
    clear();
}

void PptPreviewAndNoteModel::clear()
{
    // Takes the connections and the watchers along, which are children of the downloaders, so no
    // late result can reach a row that is gone. A worker still decoding has its own copy of the
    // data, and its image is dropped.
    qDeleteAll(m_downloads);
    m_downloads.clear();
    m_waiting.clear();
    m_items.clear();
}

void PptPreviewAndNoteModel::setThumbnailBaseUrl(const QString &url, int pptType)
{
    QString base = url;
    if (pptType == IpptDeck) {
        const QUrl address(url);
        const QString query = address.query();
        const QString file = QStringLiteral("file=");
        // Without a leading "file=" there is no folder to derive, and the model keeps its old base
        // and rows.
        if (!query.startsWith(file))
            return;
        // The folder is named by the query, not by the path: /player/index.html?file=decks/7
        // becomes /decks/7/ on the same host. The closing slash is needed because
        // fetchThumbnails() joins base and picture name as they are.
        base = address.adjusted(QUrl::RemovePath | QUrl::RemoveQuery).toString() + QLatin1Char('/')
            + query.mid(file.size()) + QLatin1Char('/');
    }
    if (base == m_thumbnailBaseUrl)
        return;
    beginResetModel();
    clear();
    endResetModel();
    m_thumbnailBaseUrl = base;
}

void PptPreviewAndNoteModel::setPreviewAndNoteInfo(const QString &json, int pptType)
{
    beginResetModel();
    clear();
    // Text that is no JSON array gives an empty array, and so an empty model.
    const QJsonArray slides = QJsonDocument::fromJson(json.toUtf8()).array();
    for (const QJsonValue &value : slides) {
        if (m_items.size() == MostSlides)
            break;
        const QJsonObject slide = value.toObject();
        const auto textIn = [&slide](const char *object, const char *name) {
            return slide.value(QLatin1String(object)).toObject().value(QLatin1String(name)).toString();
        };
        // Has to come before the append below: the size is still the row that this slide is about
        // to get, 2 for the third slide.
        if (pptType < IpptDeck && !m_thumbnailBaseUrl.isEmpty())
            m_waiting.append({m_items.size(), textIn("thmb", "src")});
        m_items.append(PptPreviewInfo(slide.value(QLatin1String("index")).toInt(),
            slide.value(QLatin1String("title")).toString(), textIn("note", "text"),
            slide.value(QLatin1String("showIndex")).toInt(), slide.value(QLatin1String("show")).toBool()));
    }
    endResetModel();
    // After the reset has ended, so that views know the rows before a thumbnail is announced for
    // one.
    fetchThumbnails();
}

void PptPreviewAndNoteModel::fetchThumbnails()
{
    while (!m_waiting.isEmpty() && m_downloads.size() < MostDownloads) {
        const QPair<int, QString> next = m_waiting.takeFirst();
        auto *downloader = new FileDownloader(this);
        m_downloads.append(downloader);
        const auto done = [this, row = next.first, downloader] { onDownloaded(row, downloader); };
        connect(downloader, &FileDownloader::finished, this, done);
        // An error takes the same path as success, so that a failed download gives up its place
        // and the next can start.
        connect(downloader, &FileDownloader::error, this, done);
        downloader->setTargetUrl(QUrl(m_thumbnailBaseUrl + next.second));
        downloader->startDownload();
    }
}

void PptPreviewAndNoteModel::onDownloaded(int row, FileDownloader *downloader)
{
    auto *reading = new QFutureWatcher<QImage>(downloader); // dropped with it
    // Connected before setFuture(), or a quick result could be missed. The lambda runs on the
    // model's thread, where the QPixmap may be made.
    connect(reading, &QFutureWatcher<QImage>::finished, this, [this, row, downloader, reading] {
        const QPixmap thumbnail = QPixmap::fromImage(reading->result());
        m_downloads.removeAll(downloader);
        // Not deleted at once: the watcher whose signal is being handled is a child of the
        // downloader.
        downloader->deleteLater();
        m_items[row].setThumbnail(thumbnail);
        if (!thumbnail.isNull())
            emit dataChanged(index(row), index(row));
        fetchThumbnails();
    });
    reading->setFuture(QtConcurrent::run(readThumbnail, downloader->downloadedData()));
}

int PptPreviewAndNoteModel::rowCount(const QModelIndex &) const
{
    return m_items.size();
}

QVariant PptPreviewAndNoteModel::data(const QModelIndex &index, int role) const
{
    if (index.row() < 0 || index.row() >= m_items.size())
        return QVariant();
    if (role == Qt::ToolTipRole)
        return plainToolTip(m_items.at(index.row()).title());
    if (role != Qt::DisplayRole)
        return QVariant();
    // The mark is set on a copy. The rows don't store which slide is current, so there is none to
    // unmark when it changes.
    PptPreviewInfo info = m_items.at(index.row());
    info.setCurrent(info.showIndex() == m_currentShowIndex);
    return QVariant::fromValue(info);
}

void PptPreviewAndNoteModel::setCurrentPage(const QModelIndex &index)
{
    if (!index.isValid() || index.row() >= m_items.size())
        return;
    // The row is looked up in m_items, so the index must be this model's own; one of the filter
    // model has to be mapped to its source first.
    m_currentShowIndex = m_items.at(index.row()).showIndex();
    emit dataChanged(index, index);
    emit currentChanged(index);
}

QString PptPreviewAndNoteModel::noteOfPage(int page) const
{
    // The page is a position in the list, not a showIndex: page 3 reads item 2. Page 0 or one past
    // the end has an empty note.
    return page >= 1 && page <= m_items.size() ? m_items.at(page - 1).note() : QString();
}

// --- Filter

PptPreviewAndNoteFilterModel::PptPreviewAndNoteFilterModel(
    QAbstractItemModel *source, int pptType, QObject *parent)
    : QSortFilterProxyModel(parent)
    , m_pptType(pptType)
{
    setSourceModel(source);
}

void PptPreviewAndNoteFilterModel::setPptType(int pptType)
{
    m_pptType = pptType;
    // The type is no part of the source's data, so the rows would stay filtered by the old one
    // without this.
    invalidateFilter();
}

bool PptPreviewAndNoteFilterModel::filterAcceptsRow(int row, const QModelIndex &parent) const
{
    qInfo() << "source_row" << row << parent;
    // A slide that came without "show" counts as not shown, and is left out from DeckV10 on.
    return m_pptType < DeckV10
        || sourceModel()->index(row, 0, parent).data().value<PptPreviewInfo>().isShow();
}
