#pragma once

#include "pagelayout.h"
#include "pagerenderer.h"

#include <QHash>
#include <QPointer>
#include <QTimer>
#include <QWidget>

class PdfThumbnailModel;

// All pages of a document as one tall widget, for a scroll area: its parent is the viewport. It renders what
// is on screen and the pages next to it, one at a time, and keeps nothing else. While the user leafs it also
// renders the page after next. Of a page that is very long it renders the part around what shows.
//
// The first page can be shown before the others are measured.
class SequentialPageWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit SequentialPageWidget(QWidget *parent = nullptr);

    // The page is the one that will be shown first. Pages of a document before stay laid out.
    void setDocument(const QString &file, int firstPage = 0);
    void setPreviews(PdfThumbnailModel *previews); // shown while a page is being rendered
    void setWhiteboard(QWidget *whiteboard); // spans all pages

    bool isDocumentReady() const { return m_isOpen; }
    bool isUniformPageSize() const { return m_isOpen && m_pages.isUniform(); }
    int pageCount() const { return m_pages.pageCount(); }

    // In the document's units; -1 x -1 for a page that doesn't exist.
    QSizeF pageSize(int page) const;
    QVector<QSizeF> pageSizes() const { return m_pages.pageSizes(); }
    const QVector<PdfBookmark> &bookmarks() const { return m_bookmarks; }

    // In pixels of this widget.
    QSizeF pageDisplaySize(int page) const;
    double pageTop(int page) const { return m_pages.pageRect(page).top(); }
    double pageScale(int page) const { return m_pages.scale(page); } // of a page that exists
    const PageLayout &pageLayout() const { return m_pages; }

public slots:
    void scaleToWidth(int width);
    void invalidate();
    void clearCache(); // pictures stay on screen until new ones are there

signals:
    void firstPageReady(); // it can be painted; the other pages are not laid out yet
    void ready(); // all pages are laid out; once
    void failed(int code, const QString &text); // see PageRenderer
    void requestRenderPage(const RenderData &request);

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *) override { }
    void mouseReleaseEvent(QMouseEvent *) override { }
    void mouseDoubleClickEvent(QMouseEvent *) override { }
    void mouseMoveEvent(QMouseEvent *) override { }

private:
    struct Picture
    {
        QImage image; // null when the page can't be shown
        QSize size; // of the whole page's picture
        QRect part; // which the image shows
    };

    void onOpened(const QSizeF &firstPage);
    void onDescribed(const QVector<QSizeF> &sizes, const QVector<PdfBookmark> &bookmarks);
    void pageLoaded(const RenderData &request, const QImage &image);

    void updateShownPages();
    int pageAfterNext() const; // -1: nobody is about to see it
    bool isWanted(int page) const;
    void paintPage(QPainter &painter, int page) const;
    QSize pictureSize(int page) const; // in device pixels
    QRect visiblePart(int page) const; // of its picture, with a margin below and above
    QRect partToRender(int page) const;
    bool hasPicture(int page) const; // that needs no new rendering
    bool lacksItsRest(int page) const; // which nobody sees yet
    int nextPage() const; // -1: nothing is missing
    void renderNext();

    bool m_isOpen = false;
    QString m_file;
    bool m_measured = false;
    int m_firstPage = 0;
    PageLayout m_pages;
    QVector<PdfBookmark> m_bookmarks;

    QRect m_visible; // the part of this widget that the viewport showed at the last paint
    PageLayout::Range m_shown;
    bool m_isForward = true; // the way the user went last
    bool m_isLeafing = false; // from page to page, and not to one far away
    double m_pixelRatio = 1.0;

    QHash<int, Picture> m_pictures;
    QPointer<PdfThumbnailModel> m_previews;
    int m_rendering = -1; // page in progress
    QTimer m_patience; // with a page in progress that nobody sees, while others are awaited
    PageRenderer m_renderer;
};
