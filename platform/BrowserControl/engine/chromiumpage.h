#pragma once

#include "clientlink.h"

#include <QElapsedTimer>
#include <QWebEnginePage>

class BoxRequests;
class PageChannel;

// A page that asks its client instead of the user.
class ChromiumPage final : public QWebEnginePage
{
    Q_OBJECT

public:
    ChromiumPage(QWebEngineProfile *profile, BoxRequests &boxes, ClientLink &client);

    // Of this computer's files a page gets nothing but itself.
    void open(const QUrl &url);
    PageChannel &channel() { return *m_channel; }
    void setScript(const QString &script, const QString &marker);
    void setFrameScript(const QString &script);
    void setOpensLinks(bool opens) { m_opensLinks = opens; }
    void setLogsConsole(bool logs) { m_logsConsole = logs; }
    bool isFilledByPlayer() const { return m_isFilledByPlayer; }
    static constexpr int ClockInaccuracy = 2; // ms, of a page's clock
    double documentTime() const { return m_documentTime; } // when it was asked for, in ms since the epoch

protected:
    bool acceptNavigationRequest(const QUrl &url, NavigationType type, bool isMainFrame) override;
    QWebEnginePage *createWindow(WebWindowType type) override;
    QStringList chooseFiles(FileSelectionMode mode, const QStringList &, const QStringList &) override;
    void javaScriptAlert(const QUrl &origin, const QString &text) override;
    bool javaScriptConfirm(const QUrl &origin, const QString &text) override;
    bool javaScriptPrompt(
        const QUrl &origin, const QString &text, const QString &preset, QString *result) override;
    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel level, const QString &message, int line,
        const QString &source) override;

private:
    void start(const QUrl &url);
    void install(const QString &name, const QString &source, bool runsInFrames);
    void onDocument(double time);
    void limitConsole(int size);
    bool mayOpenBox();
    bool showBox(BrowserEngineClient::Box box, const QString &text, QString *input);
    QString openBox(const QString &call);

    BoxRequests &m_boxes;
    ClientLink &m_client;
    const QString m_documentMarker;
    const QString m_boxMarker;
    PageChannel *const m_channel;
    QString m_marker;
    QUrl m_file; // which the client shows; else empty
    QUrl m_awaited; // opened and asked for, not there yet
    qint64 m_startTime = 0; // of the last load, in ms since the epoch
    qint64 m_requestTime = 0; // when the page before had been left
    double m_documentTime = 0;
    QElapsedTimer m_sinceQuiet;
    int m_said = 0; // bytes on the console since then
    bool m_opensLinks = false;
    bool m_logsConsole = false;
    bool m_isFilledByPlayer = false;
};
