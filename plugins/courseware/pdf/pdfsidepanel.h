#pragma once

#include <QWidget>

#include <memory>

class BorderWidget;
class PdfThumbnailModel;
class QPropertyAnimation;
struct PdfBookmark;
namespace Ui {
class PdfSidePanel;
}

// Bookmarks and thumbnails of a document, by which the user jumps to a page. The panel lies over its form.
class PdfSidePanel final : public QWidget
{
    Q_OBJECT

public:
    explicit PdfSidePanel(QWidget *parent);
    ~PdfSidePanel() override;

    void setDocument(const QString &file, const QVector<PdfBookmark> &bookmarks);
    PdfThumbnailModel *thumbnails() const { return m_thumbnails; }
    bool isInUse() const; // has the keyboard
    void slide(bool show, bool fromRight); // it has the keyboard while it shows
    void setCoveredWidth(int width); // at its left, where something lies over it

public slots:
    void setOriginPageSize(const QVector<QSizeF> &sizes); // in the document's units
    void setCurrentPage(int page);
    void setCurrentFocus();

signals:
    void turnToPage(int page);

protected:
    void paintEvent(QPaintEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    void switchToBookmarkPage();
    void switchToThumbnailPage();
    void checkBookmarkEmpty();
    void bookmarkSelected(const QModelIndex &index);
    void thumbnailSelected(const QModelIndex &index);

    const std::unique_ptr<Ui::PdfSidePanel> ui;
    QPropertyAnimation *m_animation;
    PdfThumbnailModel *m_thumbnails;
    BorderWidget *m_border;
};
