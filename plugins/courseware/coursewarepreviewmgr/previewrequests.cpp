#include "previewrequests.h"

void PreviewRequests::bringToFront(QWidget *window)
{
    window->setWindowState((window->windowState() & ~Qt::WindowMinimized) | Qt::WindowActive);
    window->raise();
    window->activateWindow();
}

bool PreviewRequests::raiseExistingPreview(const FileKey &key) const
{
    const auto request = m_requests.constFind(key);
    if (request == m_requests.constEnd())
        return false;

    if (request->previewWidget)
        bringToFront(request->previewWidget);
    return true;
}

PreviewRequest PreviewRequests::take(const FileKey &key)
{
    const PreviewRequest request = m_requests.take(key);
    m_keys.remove(request.previewWidget);
    return request;
}

void PreviewRequests::setWindow(const FileKey &key, QWidget *window)
{
    const PreviewRequest request = value(key); // it may be the window's own
    removeWindow(window);
    m_requests.insert(key, request);
    m_requests[key].previewWidget = window;
    m_keys.insert(window, key);
    connect(window, &QObject::destroyed, this, &PreviewRequests::removeWindow, Qt::UniqueConnection);
}

void PreviewRequests::removeWindow(QObject *window)
{
    const auto key = m_keys.find(window);
    if (key == m_keys.end())
        return;

    // Another window may show the file by now.
    const QWidget *current = value(*key).previewWidget;
    if (!current || current == window)
        m_requests.remove(*key);
    m_keys.erase(key);
}
