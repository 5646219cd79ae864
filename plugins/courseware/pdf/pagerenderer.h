#pragma once

#include <QImage>
#include <QMutex>
#include <QObject>
#include <QSizeF>
#include <QVector>

class QPdfDocument;

// One page to render: its number, counted from 0, and the size of the picture in device pixels.
struct RenderData
{
    int page = 0;
    QSize size;
};
Q_DECLARE_METATYPE(RenderData)

// Asks Qt PDF on the thread that it lives in. It keeps no queue: its owner chooses what comes next. Without a
// document that is ready it gives no answer.
class PageRenderer final : public QObject
{
    Q_OBJECT

public:
    explicit PageRenderer(QObject *parent = nullptr);

    // From any thread. Waits for a rendering in progress: afterwards the previous document may be deleted.
    void setDocument(QPdfDocument *document);

public slots:
    void renderPage(const RenderData &data);
    void measurePages();

signals:
    // Page and size are those of the request. The image is null when the page can't be shown.
    void pageReady(int page, const QSize &size, const QImage &image);
    void pagesMeasured(const QVector<QSizeF> &sizes); // in the document's units

private:
    bool isDocumentReady() const;

    QMutex m_rendering;
    QPdfDocument *m_document = nullptr;
};
