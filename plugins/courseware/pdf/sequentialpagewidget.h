#pragma once

#include "pagerenderer.h"
#include "pagestack.h"
#include "pdfrenderthread.h"

#include <QCache>
#include <QPointer>
#include <QWidget>

class QPdfDocument;

// All pages of a document as one tall widget, for a scroll area: its parent is the viewport. It renders the
// pages on screen and their neighbours, one at a time, and keeps at most ten pictures.
//
// While a page is being rendered every question to Qt PDF waits. So this asks the document for the first
// page's size only, shows that page at once, and lays out the others when the render thread has measured
// them.
class SequentialPageWidget final : public QWidget
{
    Q_OBJECT

public:
    explicit SequentialPageWidget(QWidget *parent = nullptr);
    ~SequentialPageWidget() override;

    // Null waits for a rendering in progress and lets the document go; the pages stay laid out.
    void setDocument(QPdfDocument *document);
    void setWhiteboard(QWidget *whiteboard); // spans all pages

    bool isDocumentReady() const;
    bool isUniformPageSize() const { return isDocumentReady() && m_pages.isUniform(); }
    int pageCount() const { return m_pages.pageCount(); }
    int firstShownPage() const { return m_shown.first; }
    double targetWidth() const { return m_pages.width(); }

    // In the document's units; -1 x -1 for a page that doesn't exist.
    QSizeF pageSize(int page) const;
    QVector<QSizeF> pageSizes() const { return m_pages.pageSizes(); }

    // In pixels of this widget.
    QSizeF pageDisplaySize(int page) const;
    double pageTop(int page) const { return m_pages.pageRect(page).top(); }
    double pageScale(int page) const { return m_pages.scale(page); } // of a page that exists
    const PageStack &pageStack() const { return m_pages; }

public slots:
    void scaleToWidth(int width);
    void invalidate();
    void clearCache(); // pictures stay on screen until new ones are there

signals:
    void firstPageReady(); // it can be painted; the other pages are not laid out yet
    void ready(); // all pages are laid out; once
    void requestRenderPage(const RenderData &request);
    void requestPageSizes();

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *) override { }
    void mouseReleaseEvent(QMouseEvent *) override { }
    void mouseDoubleClickEvent(QMouseEvent *) override { }
    void mouseMoveEvent(QMouseEvent *) override { }

private:
    struct Picture
    {
        QImage image;
        bool outdated;
    };

    void documentStatusChanged();
    void pagesMeasured(const QVector<QSizeF> &sizes);
    void pageLoaded(int page, const QSize &size, const QImage &image);

    bool updateShownPages();
    void paintPage(QPainter &painter, int page);
    QSize pictureSize(int page) const; // in device pixels
    bool hasPicture(int page);
    void requestPage(int page);
    void requestNeighbours();
    void sendNextRequest();

    QPointer<QPdfDocument> m_document;
    bool m_measured = false;
    PageStack m_pages;

    QRect m_visible; // the part of this widget that the viewport showed at the last paint
    PageStack::Range m_shown;
    double m_pixelRatio = 1.0;

    QCache<int, Picture> m_pictures;
    QVector<int> m_wanted; // the newest last, served first
    bool m_rendering = false;
    PdfRenderThread m_renderThread;
};
