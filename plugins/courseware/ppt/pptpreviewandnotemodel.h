#pragma once

#include "pptpreviewinfo.h"

#include <QAbstractListModel>
#include <QSortFilterProxyModel>

class FileDownloader;

// The slides of a deck with their notes and thumbnails, in the order of the player.
class PptPreviewAndNoteModel final : public QAbstractListModel
{
    Q_OBJECT

public:
    explicit PptPreviewAndNoteModel(QObject *parent);
    ~PptPreviewAndNoteModel() override;

    // Where the thumbnails are: the folder of the player's page. Another one empties the model. Without it
    // there are none.
    void setThumbnailBaseUrl(const QString &url, int pptType);
    // The list as the player gives it: [{"index", "showIndex", "show", "title", "thmb": {"src"},
    // "note": {"text"}}, …]
    void setPreviewAndNoteInfo(const QString &json, int pptType);

    int rowCount(const QModelIndex &parent = QModelIndex()) const override;
    // Displays a PptPreviewInfo.
    QVariant data(const QModelIndex &index, int role) const override;

    QString noteOfPage(int page) const; // from 1
    const QList<PptPreviewInfo> &previewInfoList() const { return m_items; }

public slots:
    void setCurrentPage(const QModelIndex &index);

signals:
    void currentChanged(const QModelIndex &index);

private:
    void clear();
    void fetchThumbnails();
    void onDownloaded(int row, FileDownloader *downloader);

    int m_currentShowIndex = -1;
    QString m_thumbnailBaseUrl;
    QList<PptPreviewInfo> m_items;
    QVector<QPair<int, QString>> m_waiting; // rows whose thumbnails are still to be asked for
    QList<FileDownloader *> m_downloads;
};

// Leaves out the slides that the deck doesn't show, for players that know such slides.
class PptPreviewAndNoteFilterModel final : public QSortFilterProxyModel
{
    Q_OBJECT

public:
    PptPreviewAndNoteFilterModel(QAbstractItemModel *source, int pptType, QObject *parent);
    void setPptType(int pptType);

protected:
    bool filterAcceptsRow(int row, const QModelIndex &parent) const override;

private:
    int m_pptType;
};
