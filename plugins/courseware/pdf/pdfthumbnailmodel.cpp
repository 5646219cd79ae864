#include "pdfthumbnailmodel.h"

#include <QGuiApplication>

#include <utility>

static constexpr int imageLimit = 100;
static constexpr double thumbnailWidth = 150.0;
static constexpr double tallestThumbnail = 600.0;

PdfThumbnailModel::PdfThumbnailModel(QObject *parent)
    : QAbstractListModel(parent)
    , m_renderer(PageRenderer::Last)
{
    connect(this, &PdfThumbnailModel::requestRenderPage, &m_renderer, &PageRenderer::renderPage);
    connect(&m_renderer, &PageRenderer::pageReady, this, &PdfThumbnailModel::pageLoaded);
}

void PdfThumbnailModel::setDocument(const QString &file)
{
    m_file = file;
    m_renderer.open(QString());
    m_images.clear();
    m_recent.clear();
    m_busy = false;
}

void PdfThumbnailModel::setPageSizes(const QVector<QSizeF> &sizes)
{
    beginResetModel();
    m_sizes = sizes;
    endResetModel();
}

int PdfThumbnailModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : m_sizes.size();
}

QVariant PdfThumbnailModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || index.row() >= m_sizes.size())
        return QVariant();

    switch (role) {
    case Qt::DisplayRole:
        return index.row() + 1;
    case Qt::DecorationRole:
        // Views ask only for what they paint, which is how the model learns what is wanted.
        const_cast<PdfThumbnailModel *>(this)->updateLRU(index.row());
        return m_images.value(index.row());
    case ThumbnailSizeRole:
        return thumbnailSize(index.row());
    default:
        return QVariant();
    }
}

void PdfThumbnailModel::updateLRU(int page)
{
    m_recent.removeOne(page);
    if (m_recent.size() >= imageLimit)
        m_images.remove(m_recent.takeFirst());
    m_recent.append(page);
    requestImage();
}

void PdfThumbnailModel::requestImage()
{
    if (m_busy)
        return;

    for (auto page = m_recent.crbegin(); page != m_recent.crend(); ++page) {
        if (*page >= m_sizes.size() || m_images.contains(*page))
            continue;
        if (!m_file.isEmpty())
            m_renderer.open(std::exchange(m_file, {}));
        m_busy = true;
        m_images.insert(*page, QImage());
        const QSize size = (thumbnailSize(*page) * qApp->devicePixelRatio()).toSize();
        emit requestRenderPage({*page, size, QRect(QPoint(), size)});
        return;
    }
}

void PdfThumbnailModel::pageLoaded(const RenderData &request, const QImage &image)
{
    const int page = request.page;
    const auto entry = m_images.find(page);
    if (entry != m_images.end()) {
        *entry = image;
        emit pageReady(page);
        emit dataChanged(index(page), index(page), {Qt::DecorationRole});
    }
    m_busy = false;
    requestImage();
}

QSizeF PdfThumbnailModel::thumbnailSize(int page) const
{
    return m_sizes.at(page).scaled(thumbnailWidth, tallestThumbnail, Qt::KeepAspectRatio);
}
