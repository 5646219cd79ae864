#pragma once

#include <QColor>
#include <QImage>
#include <QtPlugin>
#include <QUrl>
#include <QVariant>

#include <functional>

class QKeyEvent;
class QWidget;

// The browser behind one page. It lies in a module of its own, which is loaded with the first page and knows
// nothing of this library but what stands here.
class BrowserEngine
{
public:
    enum class Navigation { Back, Forward, Stop, Reload };

    struct Settings
    {
        QColor background = Qt::white;
        double zoomFactor = 1;
        bool muted = false;
        bool opensLinks = false; // those for a window of their own; in this page
        bool logsConsole = false;
        bool showsErrors = true; // as a page, which the client covers with its own
    };

    // Ends the engine and its widget, soon after the last call of the client has returned. It hears nothing
    // more.
    virtual void release() = 0;

    virtual QWidget *widget() const = 0; // shows the page
    virtual QWidget *inputWidget() const = 0; // takes its input; another one after a change of site
    virtual QWidget *popupAt(
        const QPoint &globalPos) const = 0; // a list of the page that drops down, or null
    // From a place in the picture of the page to the place that it shows. They differ on a list that reaches
    // beyond the page: the picture has all of it, further up.
    virtual QPoint placeBehindPicture(const QPoint &globalPos) const = 0;

    virtual void setSettings(const Settings &settings) = 0;
    // Runs in each new document before its own scripts. Prompts and console messages that start with the
    // marker are calls and messages to the client.
    virtual void setPageScript(const QString &script, const QString &marker) = 0;
    virtual void setFrameScript(const QString &script) = 0; // the same in the documents of frames, too
    virtual void addChannelObject(const QString &name, QObject *object) = 0;

    virtual void load(const QUrl &url) = 0;
    virtual void navigate(Navigation step) = 0;
    virtual void runJavaScript(
        const QString &script, const std::function<void(const QVariant &result)> &handler)
        = 0;
    // An empty text ends the search.
    virtual void find(const QString &text, bool backwards, const std::function<void(int matches)> &handler)
        = 0;

    virtual QImage picture() const = 0; // with lists that have dropped down

protected:
    ~BrowserEngine() = default;
};

// Hears of the page.
class BrowserEngineClient
{
public:
    enum class Box { Message, Question, Input };
    enum class Files { One, Several, Folder };

    virtual void onLoadStarted() = 0;
    virtual void onLoadProgress(int percent) = 0;
    virtual void onLoadFinished(bool ok) = 0;
    virtual void onHistoryChanged(bool canGoBack, bool canGoForward) = 0;
    virtual void onUrlChanged(const QUrl &url) = 0;
    virtual void onTitleChanged(const QString &title) = 0;
    virtual void onAudibleChanged(bool audible) = 0;
    // There is no page until one is loaded again. isLeft: another one comes by itself.
    virtual void onCrashed(bool isLeft) = 0;

    virtual void onMessage(const QString &message) = 0;
    // Both while the page waits. origin: scheme, host and port of the document that calls.
    virtual bool mayUseChannel(const QUrl &origin) = 0;
    virtual QString onCall(const QString &call, const QUrl &origin) = 0;
    virtual bool allowsBox() = 0; // asked once for each
    virtual bool onBox(Box box, const QString &text, QString *input) = 0; // the page waits; true: accepted
    virtual QStringList onFilesWanted(Files files) = 0; // the user's choice; empty: none

    virtual void onPainted() = 0;
    virtual void onInputWidgetChanged() = 0;
    virtual void onKeyLeftOver(const QKeyEvent &event) = 0; // the page has no use for it
    virtual void onDownloadRequested(const QUrl &url) = 0;

protected:
    ~BrowserEngineClient() = default;
};

class BrowserEngineFactory
{
public:
    virtual ~BrowserEngineFactory() = default;
    virtual BrowserEngine *create(QWidget *parent, BrowserEngineClient *client) = 0;
};

Q_DECLARE_INTERFACE(BrowserEngineFactory, "quarnel.BrowserEngineFactory/1")

// Null when the module can't be loaded.
BrowserEngineFactory *browserEngineFactory();
