#pragma once

#include "qcefwebpage.h"

#include <QtPlugin>
#include <QWidget>

class QKeyEvent;

// What a page's callers have set. The engine gets all of it when it starts, and again at each change.
struct PageSettings
{
    QColor background = Qt::white;
    double zoomFactor = 1;
    unsigned audioFlags = 0;
    int theme = QCefWebPage::NormalTheme;
    QCefWebPage::OpenLinkPolicy openLinkPolicy = QCefWebPage::OpenNowhere;
    bool logsConsole = false;
    bool allowsZoom = false;
    bool showsErrorPage = true;
    bool showsUrlInErrorPage = false;
};

// The browser behind one page. It lies in a module of its own, which is loaded with the first page.
class BrowserEngine : public QObject
{
    Q_OBJECT

public:
    // Answers a call of the page, which waits for it.
    using CallHandler = std::function<QString(const QString &call)>;

    // Ends the engine, its widget included: at once, or when the call or box that the page has open returns.
    virtual void release() = 0;

    virtual QWidget *widget() const = 0; // shows the page
    virtual QWidget *inputWidget() const = 0; // takes its input; another one after a change of site
    virtual QWidget *popupAt(
        const QPoint &globalPos) const = 0; // a list of the page that drops down, or null

    virtual void setSettings(const PageSettings &settings) = 0;
    virtual void setCallHandler(const CallHandler &handler) = 0;
    // Runs in each new document before its own scripts. Prompts and console messages that start with the
    // marker are calls and messages to the client.
    virtual void setPageScript(const QString &script, const QString &marker) = 0;
    virtual void addChannelObject(const QString &name, QObject *object) = 0;

    virtual void load(const QUrl &url) = 0;
    virtual void navigate(QCefWebPage::WebAction action) = 0;
    virtual void runJavaScript(const QString &script, const QCefWebPage::ResultHandler &handler) = 0;
    // An empty text ends the search. Tells how many places were found.
    virtual void find(const QString &text, bool backwards, const std::function<void(int)> &handler) = 0;

    virtual QImage picture() const = 0; // with lists that have dropped down

signals:
    void loadStarted();
    void loadProgress(int percent);
    void loadFinished(bool ok);
    void historyChanged(bool canGoBack, bool canGoForward);
    void urlChanged(const QUrl &url);
    void titleChanged(const QString &title);
    void messageSent(const QString &message); // by the page script, without its marker
    void crashed(); // the page has gone until it is loaded again
    void inputWidgetChanged();
    void keyLeftOver(QKeyEvent *event); // the page has no use for it
    void painted();
    void downloadRequested(const QNetworkRequest &request);
};

class BrowserEngineFactory
{
public:
    virtual ~BrowserEngineFactory() = default;
    virtual BrowserEngine *create(QWidget *parent) = 0;
};

Q_DECLARE_INTERFACE(BrowserEngineFactory, "quarnel.BrowserEngineFactory/1")

// Null when the module can't be loaded.
BrowserEngineFactory *browserEngineFactory();
