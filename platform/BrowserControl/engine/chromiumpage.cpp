#include "chromiumpage.h"

#include <QWebEngineFullScreenRequest>
#include <QWebEngineSettings>

namespace {

// Stands for the window that a link asks for, until it is known where it leads.
class LinkCatcher final : public QWebEnginePage
{
public:
    LinkCatcher(QWebEngineProfile *profile, QWebEnginePage *opener)
        : QWebEnginePage(profile, opener)
        , m_opener(opener)
    { }

protected:
    bool acceptNavigationRequest(const QUrl &url, NavigationType, bool) override
    {
        if (!m_caught && url.isValid() && url.scheme() != QLatin1String("about")) {
            m_caught = true;
            m_opener->load(url);
            deleteLater();
        }
        return false;
    }

private:
    QWebEnginePage *const m_opener;
    bool m_caught = false;
};

} // namespace

ChromiumPage::ChromiumPage(QWebEngineProfile *profile, BrowserEngineClient *client)
    : QWebEnginePage(profile)
    , m_client(client)
{
    settings()->setAttribute(QWebEngineSettings::PlaybackRequiresUserGesture, false);
    settings()->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false); // but a click can
    settings()->setAttribute(QWebEngineSettings::FullScreenSupportEnabled, true);
    settings()->setAttribute(QWebEngineSettings::ScrollAnimatorEnabled, false);

    connect(
        this, &QWebEnginePage::featurePermissionRequested, this, [this](const QUrl &origin, Feature feature) {
            setFeaturePermission(origin, feature, PermissionDeniedByUser);
        });
    // A player fills the page, never the screen.
    connect(this, &QWebEnginePage::fullScreenRequested, this,
        [](QWebEngineFullScreenRequest request) { request.accept(); });
}

QWebEnginePage *ChromiumPage::createWindow(WebWindowType)
{
    return m_opensLinks ? new LinkCatcher(profile(), this) : nullptr;
}

// What the client does may last, run an event loop and close the page's window.
template <typename Ask>
void ChromiumPage::ask(Ask question)
{
    if (!m_client)
        return;
    ++m_waiting;
    question();
    if (--m_waiting == 0)
        emit waitingEnded();
}

void ChromiumPage::javaScriptAlert(const QUrl &, const QString &text)
{
    ask([&] { m_client->onBox(BrowserEngineClient::Box::Message, text, nullptr); });
}

bool ChromiumPage::javaScriptConfirm(const QUrl &, const QString &text)
{
    bool accepted = false;
    ask([&] { accepted = m_client->onBox(BrowserEngineClient::Box::Question, text, nullptr); });
    return accepted;
}

bool ChromiumPage::javaScriptPrompt(const QUrl &, const QString &text, const QString &preset, QString *result)
{
    const bool isCall = !m_marker.isEmpty() && text == m_marker;
    bool accepted = isCall;
    ask([&] {
        if (isCall) {
            *result = m_client->onCall(preset);
        } else {
            *result = preset;
            accepted = m_client->onBox(BrowserEngineClient::Box::Input, text, result);
        }
    });
    return accepted;
}

void ChromiumPage::javaScriptConsoleMessage(
    JavaScriptConsoleMessageLevel, const QString &message, int line, const QString &source)
{
    if (!m_marker.isEmpty() && message.startsWith(m_marker)) {
        if (m_client)
            m_client->onMessage(message.mid(m_marker.size()).trimmed());
    } else if (m_logsConsole) {
        qDebug("%s:%d: %s", qPrintable(source), line, qPrintable(message));
    }
}
