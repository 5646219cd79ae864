/*
 * Connects the script of a document's page with its view. Calls that need an answer are served at
 * once from the view's settings or the text kept on disk; mere news goes through tell(), which
 * emits the view's signals later.
 */
#include "documentbridge.h"

#include "documentwebview.h"

DocumentBridge::DocumentBridge(DocumentWebview *view)
    : QObject(view)
    , m_view(view)
{ }

// Later: the browser stands still while a page waits for the end of a call, and some of these open a dialog.
template <typename... Parameters, typename... Values>
void DocumentBridge::tell(void (DocumentWebview::*signal)(Parameters...), const Values &...values)
{
    // The values are copied into the call. With the view as its context, the call is dropped if
    // the view is deleted first.
    QMetaObject::invokeMethod(
        m_view, [=, view = m_view] { emit(view->*signal)(values...); }, Qt::QueuedConnection);
}

QJsonObject DocumentBridge::settings() const
{
    return m_view->m_settings;
}

QJsonObject DocumentBridge::unsent(const QString &key)
{
    // The old object must be gone before a new one is made for what may be the same key.
    m_unsent.reset(); // a page that loads again finds its own
    m_unsent = std::make_unique<UnsentText>(key);
    const QJsonObject text = m_unsent->read();
    m_hasUnsent = !text.isEmpty();
    return text;
}

bool DocumentBridge::keepUnsent(const QJsonObject &text)
{
    if (!m_unsent)
        return false;
    // Noted before writing, so that text counts as unsent even if the disk doesn't take it.
    m_hasUnsent = !text.isEmpty();
    return m_isKept = m_unsent->keep(text);
}

QString DocumentBridge::newToken()
{
    return m_view->renewToken();
}

void DocumentBridge::ready()
{
    tell(&DocumentWebview::signalReady);
}

void DocumentBridge::syncChanged(bool on)
{
    // Written past set(), so that the page isn't told through settingsChanged() what it has just
    // reported.
    m_view->m_settings.insert(QStringLiteral("syncScroll"), on);
    tell(&DocumentWebview::syncChangeNotify, on);
}

void DocumentBridge::nameChanged(const QString &name, const QString &uid)
{
    tell(&DocumentWebview::signalUpdateOnlineDocName, name, uid);
}

void DocumentBridge::pagesCounted(int totalPage)
{
    tell(&DocumentWebview::signalUpdateTotalPage, totalPage);
}

void DocumentBridge::openLink(const QString &url)
{
    tell(&DocumentWebview::signalOpenWindowByUrlInBrowser, url);
}

void DocumentBridge::download(const QString &url)
{
    tell(&DocumentWebview::signalDownLoadOnlineDocByUrl, url);
}

void DocumentBridge::openVersion(const QString &fileInfo)
{
    tell(&DocumentWebview::signalOnlineDocOpenHistoryFile, fileInfo);
}
