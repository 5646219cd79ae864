#include "pagerenderer.h"

#include <QDebug>
#include <QPdfDocument>

PageRenderer::PageRenderer(QObject *parent)
    : QObject(parent)
{
    qRegisterMetaType<RenderData>("RenderData");
    qRegisterMetaType<QVector<QSizeF>>("QVector<QSizeF>");
}

void PageRenderer::setDocument(QPdfDocument *document)
{
    const QMutexLocker lock(&m_rendering);
    m_document = document;
}

void PageRenderer::renderPage(const RenderData &data)
{
    QImage image;
    {
        const QMutexLocker lock(&m_rendering);
        if (!isDocumentReady())
            return;

        QPdfDocumentRenderOptions options;
        options.setRenderFlags(QPdf::RenderAnnotations | QPdf::RenderForceHalftone);
        image = m_document->render(data.page, data.size, options);
    }
    qInfo() << "img:---->" << image.sizeInBytes();
    emit pageReady(data.page, data.size, image);
}

void PageRenderer::measurePages()
{
    QVector<QSizeF> sizes;
    {
        const QMutexLocker lock(&m_rendering);
        if (!isDocumentReady())
            return;

        const int count = m_document->pageCount();
        sizes.reserve(count);
        for (int page = 0; page < count; ++page)
            sizes.append(m_document->pageSize(page));
    }
    emit pagesMeasured(sizes);
}

bool PageRenderer::isDocumentReady() const
{
    return m_document && m_document->status() == QPdfDocument::Ready;
}
