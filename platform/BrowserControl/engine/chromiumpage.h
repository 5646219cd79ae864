#pragma once

#include <BrowserControl/browserengine.h>

#include <QWebEnginePage>

// A page that asks its client instead of the user.
class ChromiumPage final : public QWebEnginePage
{
    Q_OBJECT

public:
    ChromiumPage(QWebEngineProfile *profile, BrowserEngineClient *client);

    void setClient(BrowserEngineClient *client) { m_client = client; }
    void setMarker(const QString &marker) { m_marker = marker; }
    void setOpensLinks(bool opens) { m_opensLinks = opens; }
    void setLogsConsole(bool logs) { m_logsConsole = logs; }

    bool isWaiting() const { return m_waiting > 0; } // for its client, and must not be deleted

signals:
    void waitingEnded();

protected:
    QWebEnginePage *createWindow(WebWindowType type) override;
    void javaScriptAlert(const QUrl &origin, const QString &text) override;
    bool javaScriptConfirm(const QUrl &origin, const QString &text) override;
    bool javaScriptPrompt(
        const QUrl &origin, const QString &text, const QString &preset, QString *result) override;
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString &message, int line,
        const QString &source) override;

private:
    template <typename Ask>
    void ask(Ask question);

    BrowserEngineClient *m_client;
    QString m_marker;
    int m_waiting = 0;
    bool m_opensLinks = false;
    bool m_logsConsole = false;
};
