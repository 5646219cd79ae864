#pragma once

#include "pagerenderer.h"

#include <QAbstractListModel>
#include <QHash>

// The pages of a document as small pictures, one a row. A picture is rendered when somebody asks for it, the
// last one asked for first. At most a hundred are kept.
class PdfThumbnailModel final : public QAbstractListModel
{
    Q_OBJECT

public:
    // The page number, counted from 1, is the display role, the picture the decoration role: null until it is
    // rendered.
    enum Role { ThumbnailSizeRole = Qt::UserRole + 1 }; // a QSizeF

    explicit PdfThumbnailModel(QObject *parent = nullptr);

    void setDocument(const QString &file); // read when the first picture is asked for
    void setPageSizes(const QVector<QSizeF> &sizes); // in the document's units

    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QImage image(int page) const { return m_images.value(page); } // asks for none

signals:
    void requestRenderPage(const RenderData &data);
    void pageReady(int page);

private:
    void pageLoaded(const RenderData &request, const QImage &image);
    void updateLRU(int page);
    void requestImage();
    QSizeF thumbnailSize(int page) const;

    QVector<QSizeF> m_sizes;
    QHash<int, QImage> m_images; // null while it is being rendered
    QList<int> m_recent; // pages asked for, the last one at the end
    bool m_busy = false;
    QString m_file;
    PageRenderer m_renderer;
};
