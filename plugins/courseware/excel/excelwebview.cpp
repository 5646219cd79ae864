/*
 * Loads the spreadsheet page and carries its state both ways as text. loadExcel() starts a load,
 * and loadHtmlFinished() from the page ends it; a status set in between waits in m_cachedStatus.
 * After that, setStatus() and merge() send to the page through the bridge, while
 * changeHtmlExcelStatus() takes its reports and emits them as statusChanged(), or as lastWords()
 * while endWriting() is under way. Whether the view is enabled decides if a report counts or is
 * overruled.
 */
#include "excelwebview.h"

#include "common/cloudresourcereload.h"
#include "excelwebbridge.h"

#include <KvoBase/kvobaseutils.h>
#include <KvoCoreEngine/coreengine.h>

#include <QEvent>
#include <QRegularExpression>
#include <QUrlQuery>

ExcelWebview::ExcelWebview(QWidget *parent)
    : KvoWebView(parent, true, true, false, false, 60)
    , m_bridge(new ExcelWebBridge(this))
    , m_news(page())
{
    registerObject(m_bridge, QStringLiteral("nativeBridge"));
    page()->setJavaScriptOutputEnabled(true);
    page()->setErrorPageEnabled(true);
    page()->followEntries(QCefWebPage::NoEntries);
    setAcceptTouchEvents(true);
    // With each load the page has to report ready anew, and an ending that the old page never
    // finished must not turn a report of the new one into last words.
    connect(page(), &QCefWebPage::loadStarted, this, [this] { m_ready = m_isEnding = false; });
    connect(page(), &QCefWebPage::loadResourceError, this, &ExcelWebview::onLoadResourceError);
}

QUrl ExcelWebview::pageUrl(const QString &host, const QString &excelUrl, const QColor &background)
{
    // The page decodes the file's address once. A plus would become a space, and an encoded mark that has a
    // meaning in addresses would get it back.
    QString file = excelUrl;
    // "a%23b+c" becomes "a%2523b%2Bc", which decodes once to "a%23b+c" again. Other escapes, such
    // as %20, stay as they are and are decoded by the page.
    file.replace(QRegularExpression(QStringLiteral("%(?=23|25|3[fF])")), QStringLiteral("%25"))
        .replace(QLatin1Char('+'), QLatin1String("%2B"));

    QUrl url(KvoBaseUtils::urlSplicing({host, QStringLiteral("/client/eda/h5excel/index.html")}));
    QUrlQuery query;
    query.addQueryItem(QStringLiteral("excelUrl"), file);
    query.addQueryItem(QStringLiteral("bgColor"), background.name().mid(1));
    url.setQuery(query);
    return url;
}

void ExcelWebview::loadExcel(const QString &excelUrl, const QColor &background)
{
    m_cachedStatus.clear();
    page()->setBackgroundColor(background);
    QUrl url = pageUrl(KvoEngine::CoreEngine::instance()->webHost(), excelUrl, background);
    if (!m_fromClassroom) // nobody would keep what is written there
        url.setQuery(url.query(QUrl::FullyEncoded) + QStringLiteral("&readOnly"));
    load(url);
}

void ExcelWebview::setStatus(const QString &status)
{
    // An empty status doesn't wipe the sheet of somebody who may edit. A disabled view takes it
    // and is emptied.
    if (status == m_cachedStatus || (status.isEmpty() && isEnabled()))
        return;
    m_cachedStatus = status;
    if (m_ready)
        apply();
}

void ExcelWebview::merge(const QString &status)
{
    if (status.isEmpty() || status == m_cachedStatus || m_cachedStatus.isEmpty() || !m_ready)
        return;
    // Theirs goes first and the own one last, so that the page ends on its own newest status.
    m_news.send([this, status] {
        emit m_bridge->signalSetHtmlStatus(status);
        emit m_bridge->signalSetHtmlStatus(m_cachedStatus);
    });
}

// Told the same again, the page also gives up what was written in it and has reached nobody.
void ExcelWebview::apply()
{
    if (m_cachedStatus.isEmpty() && isEnabled())
        return;
    // Only a disabled view gets here with an empty status, and its page is told "{}" instead.
    m_news.send([this, status = m_cachedStatus.isEmpty() ? QStringLiteral("{}") : m_cachedStatus] {
        emit m_bridge->signalSetHtmlStatus(status);
        if (!isEnabled())
            emit m_bridge->signalSetHtmlStatus(status);
    });
}

void ExcelWebview::endWriting()
{
    if (!m_ready || !isEnabled())
        return;
    m_isEnding = true;
    // Taking the focus away makes the page finish the open cell. If the view was disabled
    // meanwhile, changeEvent() has left its apply() to this callback. A load that started in
    // between has cleared the flag, and nothing is left to do.
    page()->runJavaScript(QStringLiteral("document.activeElement.blur()"), [this](const QVariant &) {
        if (std::exchange(m_isEnding, false) && !isEnabled())
            apply();
    });
}

void ExcelWebview::changeEvent(QEvent *event)
{
    KvoWebView::changeEvent(event);
    // During an ending the page must first tell what was typed; applying the cached status now
    // would discard it.
    if (event->type() == QEvent::EnabledChange && !isEnabled() && m_ready && !m_isEnding)
        apply();
}

// --- For the page

void ExcelWebview::loadHtmlFinished()
{
    apply();
    m_ready = true;
    emit ready();
}

void ExcelWebview::changeHtmlExcelStatus(const QString &statusMsg)
{
    // Dropped, so that it can't replace the status that is still waiting for the page.
    if (!m_ready) {
        qWarning() << "send status before ready may lead to wrong status!"
                   << "status msg:" << statusMsg << "status cached:" << m_cachedStatus;
        return;
    }
    // Asked before isEnabled(), since the view may be disabled already when the last words come.
    if (m_isEnding) {
        m_cachedStatus = statusMsg;
        emit lastWords(statusMsg);
        return;
    }
    // Such a report may be older than what was just sent, and would overwrite the newer cached
    // status.
    if (m_news.areUnheard())
        return;
    // The page of somebody who only watches has changed by itself: it gets the cached status back.
    if (!isEnabled()) {
        apply();
        return;
    }
    m_cachedStatus = statusMsg;
    emit statusChanged(statusMsg);
}

void ExcelWebview::onLoadResourceError(
    const QString &loadUrl, const QString &resourceUrl, int status, const QString &statusText)
{
    CloudResourceFailure failure;
    failure.status = status;
    failure.text = statusText;
    failure.loadUrl = loadUrl;
    failure.resourceUrl = resourceUrl;
    failure.fromClassroom = m_fromClassroom;
    failure.userFileId = m_userFileId;
    failure.fileType = QStringLiteral("excel");
    reportPageFailure(failure);
}
