/*
 * Shows an online document and keeps its settings for the page to fetch or be told of. Two static
 * collections link the pages: openPages() lets the authority in a class reach the user's other
 * pages of the same document, and outlivingPages() holds those whose window has ended while text
 * may be unsent. A page is in the first until outliveWindow() moves it to the second.
 */
#include "documentwebview.h"

#include "documentbridge.h"

#include <KvoUtils/edocjwt.h>

#include <QDeadlineTimer>
#include <QMap>
#include <QPointer>
#include <QTimer>

namespace {

QMap<QUrl, QPointer<DocumentWebview>> &outlivingPages()
{
    // Guarded pointers, since these pages delete themselves and leave their entries behind.
    static QMap<QUrl, QPointer<DocumentWebview>> pages;
    return pages;
}

// In windows, of a class or outside it.
QVector<DocumentWebview *> &openPages()
{
    static QVector<DocumentWebview *> pages;
    return pages;
}

const QString Authority = QStringLiteral("authority");
const QString IsRoom = QStringLiteral("isRoom");

} // namespace

DocumentWebview::DocumentWebview(QWidget *parent)
    : KvoWebView(parent)
    , m_bridge(new DocumentBridge(this))
{
    openPages().append(this);
    registerObject(m_bridge, QStringLiteral("nativeDocument"));
    page()->setErrorPageEnabled(true);
    page()->followEntries(QCefWebPage::NoEntries);
}

DocumentWebview::~DocumentWebview()
{
    // A page that has outlived its window is off the list already, and followClass() has run for
    // it.
    if (openPages().removeOne(this))
        followClass(m_address);
}

void DocumentWebview::followClass(const QUrl &document)
{
    // Without a page in a class, those outside get "1". If the class page has "0", they get "0"
    // too, and go back to "1" when it closes. Pages that only read get "0" in either case.
    QString authority = QStringLiteral("1");
    QVector<DocumentWebview *> outside;
    // Gathered first and set afterwards, because the class page may come later in the list than
    // those that follow it.
    for (DocumentWebview *page : qAsConst(openPages())) {
        if (page->m_address != document)
            continue;
        if (page->m_settings.value(IsRoom).toBool())
            authority = page->m_settings.value(Authority).toString(authority); // as long as it isn't known
        else
            outside.append(page);
    }
    for (DocumentWebview *page : qAsConst(outside))
        page->set(Authority, page->m_onlyReads ? QStringLiteral("0") : authority);
}

void DocumentWebview::load(const QUrl &url, const QString &token)
{
    // The page left over from an earlier window goes before the new one loads, so that two never
    // hold the same unsent text.
    delete outlivingPages().take(url);
    m_address = url;
    m_token = token;
    followClass(m_address);
    KvoWebView::load(url, token);
}

QString DocumentWebview::renewToken()
{
    return m_token = KvoUtils::renewedToken(m_token);
}

void DocumentWebview::set(const QString &name, const QJsonValue &value)
{
    // Equal values stop here, so followClass() can run at any time without disturbing pages that
    // don't change.
    if (m_settings.value(name) == value)
        return;
    m_settings.insert(name, value);
    emit m_bridge->settingsChanged(m_settings);
}

void DocumentWebview::setIsRoom(bool isRoom)
{
    set(IsRoom, isRoom);
}

void DocumentWebview::setOpenWay(int way)
{
    set(QStringLiteral("openWay"), way);
}

void DocumentWebview::setTheme(int theme)
{
    KvoWebView::setTheme(theme);
    set(QStringLiteral("theme"), theme);
}

void DocumentWebview::setUserFileId(quint64 id)
{
    set(QStringLiteral("userFileId"), QString::number(id));
}

void DocumentWebview::setAuthority(const QString &authority)
{
    set(Authority, authority);
    // Comes after set(), as it reads the stored value. For a page outside a class its result
    // replaces what was just given.
    followClass(m_address);
}

void DocumentWebview::setOnlyReads()
{
    m_onlyReads = true;
    followClass(m_address);
}

void DocumentWebview::setSyncScroll(bool on)
{
    set(QStringLiteral("syncScroll"), on);
}

void DocumentWebview::onlineDocSetAuthority(const QString &authority)
{
    // Only a signal, not a setting: a page that loads later doesn't hear of it.
    if (authority == QLatin1String("1"))
        emit m_bridge->memberAuthorized();
}

bool DocumentWebview::hasUnsent() const
{
    return m_bridge->hasUnsent();
}

void DocumentWebview::outliveWindow(QWidget *client)
{
    constexpr int LookMs = 500; // the last letter may still be on its way from the page
    constexpr int LongMs = 10000; // a service that only starts anew is back by then
    hide();
    // With a new parent, the page isn't deleted along with its window.
    setParent(client);
    page()->outliveWindow();
    // Off the list before followClass(), so that a class page that has ended no longer decides for
    // the others.
    openPages().removeOne(this);
    followClass(m_address);
    outlivingPages().insert(m_address, this);
    auto *look = new QTimer(this);
    // Looks twice a second. Text that is taken after 3.2 seconds lets the page go at about 3.5.
    // After ten seconds signalStillUnsent() is emitted once, and the page stays on unless the
    // service has refused the text; an earlier refusal doesn't end it yet.
    connect(look, &QTimer::timeout, this, [this, end = QDeadlineTimer(LongMs), isTold = false]() mutable {
        const bool isLate = hasUnsent() && end.hasExpired();
        if (isLate && !std::exchange(isTold, true))
            emit signalStillUnsent(m_bridge->isKept());
        if (!hasUnsent() || (isLate && m_bridge->isRefused()))
            deleteLater();
    });
    look->start(LookMs);
}
