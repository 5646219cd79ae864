#include "pdfrenderthread.h"

PdfRenderThread::PdfRenderThread()
    : m_renderer(new PageRenderer)
{
    m_renderer->moveToThread(&m_thread);
    QObject::connect(&m_thread, &QThread::finished, m_renderer, &QObject::deleteLater);
    m_thread.setObjectName("PdfRenderThread");
    m_thread.start();
}

PdfRenderThread::~PdfRenderThread()
{
    m_thread.quit();
    m_thread.wait();
}
