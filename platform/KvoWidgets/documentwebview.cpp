#include "documentwebview.h"

#include "documentbridge.h"

DocumentWebview::DocumentWebview(QWidget *parent)
    : KvoWebView(parent)
    , m_bridge(new DocumentBridge(this))
{
    registerObject(m_bridge, QStringLiteral("nativeDocument"));
    page()->setErrorPageEnabled(true);
}

void DocumentWebview::load(const QUrl &url, const QString &token)
{
    m_address = url;
    KvoWebView::load(url, token);
}

bool DocumentWebview::showsDocument() const
{
    const auto server = [](const QUrl &url) {
        return url.adjusted(QUrl::RemovePath).toString(QUrl::RemoveQuery | QUrl::RemoveFragment);
    };
    return server(url()) == server(m_address);
}

void DocumentWebview::set(const QString &name, const QJsonValue &value)
{
    if (m_settings.value(name) == value)
        return;
    m_settings.insert(name, value);
    emit m_bridge->settingsChanged(m_settings);
}

void DocumentWebview::setIsRoom(bool isRoom)
{
    set(QStringLiteral("isRoom"), isRoom);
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
    set(QStringLiteral("authority"), authority);
}

void DocumentWebview::setSyncScroll(bool on)
{
    set(QStringLiteral("syncScroll"), on);
}

void DocumentWebview::onlineDocSetAuthority(const QString &authority)
{
    if (authority == QLatin1String("1"))
        emit m_bridge->memberAuthorized();
}
