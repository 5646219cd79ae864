#pragma once

#include "pagerenderer.h"

#include <QPointer>
#include <QThread>

// A thread with a page renderer. Deleting it waits for a rendering in progress.
class PdfRenderThread final
{
public:
    PdfRenderThread();
    ~PdfRenderThread();

    PageRenderer *renderer() const { return m_renderer; }

private:
    Q_DISABLE_COPY(PdfRenderThread)

    QThread m_thread;
    QPointer<PageRenderer> m_renderer; // deleted by its thread
};
