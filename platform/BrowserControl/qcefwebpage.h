#pragma once

#include "browserengine.h"

#include <QDeadlineTimer>
#include <QMap>
#include <QNetworkRequest>
#include <QObject>
#include <QPointer>
#include <QTimer>
#include <QTouchEvent>

#include <array>
#include <functional>
#include <memory>

class ErrorWidget;
class FindBar;
class PageObjects;
class QAction;
class QWheelEvent;
class RenderPage;

// The page of a web view. It is there as long as its view; the browser behind it starts with the first
// address.
class QCefWebPage final : public QObject
{
    Q_OBJECT

public:
    enum WebAction {
        Back = 0,
        Forward = 1,
        Stop = 2,
        Reload = 3,
    };

    // Where a link leads that asks for a window of its own.
    enum OpenLinkPolicy {
        OpenNowhere = 0,
        OpenInSameView = 1,
    };

    enum AudioFlag {
        SharedAudio = 1, // the class hears the page too
        MutedAudio = 8,
    };

    enum Theme {
        NormalTheme = 0,
        ClassroomTheme = 1, // dark
    };

    // What is lost with a page of all that its user enters there.
    enum Entries {
        NoEntries = 0, // it keeps them, or its window does
        Words = 1, // all that is typed
        Answers = 2, // ticked boxes and choices, too: elsewhere these only say what shows
    };

    // Gets the value of the script, as JSON would carry it; invalid when the page has left meanwhile.
    using ResultHandler = std::function<void(const QVariant &)>;

    QCefWebPage(RenderPage *renderPage, QObject *parent);
    ~QCefWebPage() override;

    QWidget *view() const; // takes the keyboard focus; the same from the start
    QUrl url() const;
    QString title() const;
    bool isLoadFinished() const; // there is a page, and nothing more of it to come

    void load(const QUrl &url, const QString &token); // emits nothing before it returns
    void reload(); // also a page that couldn't be loaded
    QAction *action(int webAction) const; // a WebAction; null for other numbers

    // Runs once there is a document: what comes before the first one, or after the page has crashed, waits.
    void runJavaScript(const QString &script);
    void runJavaScript(const QString &script, const ResultHandler &handler);
    // What tell() runs, signals of the objects below included, as one script: the page does nothing in
    // between, and the handler knows before it hears of anything that the page does next.
    void runAsOne(const std::function<void()> &tell, const ResultHandler &handler);
    // Only in a page that may use the objects below.
    void runForCallers(const QString &script);

    // The object's signals, slots and invokable methods stand under the name in every page that the view
    // loads, before the page's own scripts run. Also an object of a web channel. forAll: those that also
    // answer pages which may not use the objects.
    void registerObject(const QString &name, QObject *object, const QStringList &forAll = {});
    // By default every page may use them. To others they give no answer.
    void setObjectsOnlyFor(const std::function<bool(const QUrl &origin)> &isMeant);
    // Whose call runs now: scheme, host and port. Whatever the view shows meanwhile. Empty in a call through
    // a channel.
    static QUrl caller();
    // A text under that name in the page's window, beside the objects.
    void setPageValue(const QString &name, const QString &value);

    void followEntries(Entries kind); // from the next load() on, also in frames. By default Words
    bool holdsEntries() const { return m_holdsEntries; } // which it hasn't taken yet

    void setOpenLinkPolicy(OpenLinkPolicy policy);
    void setJavaScriptOutputEnabled(bool enabled); // console output to the log, at the debug level
    void setErrorPageEnabled(
        bool enabled); // a page with a reload button in place of one that can't be loaded
    void setUrlVisibleInErrorPage(bool visible);
    void setBackgroundColor(const QColor &color); // until the page paints its own
    void setTheme(int theme); // of find bar and error page
    void setAudioFlags(unsigned flags); // AudioFlag
    unsigned audioFlags() const;
    void outliveWindow(); // for what it has still to do: without a sound or a box from now on
    void shareCache() { } // for the client: here all pages of a member share one

    // To open something outside the page: once after each load and each press of the user.
    bool takePermissionToOpen();

    void setAllowZoom(bool allow); // by the user: Ctrl with the wheel, with plus, minus and 0
    void setZoomModel(int) { } // for the client: here a factor holds for one page, whatever the site
    void setZoomFactor(double factor); // 1: 100 %
    double zoomFactor() const;
    void setUsualZoom(double factor) { m_usualZoom = factor; } // to which Ctrl+0 goes back

    // The place is the bar's top left corner in the render page, for the bar's size.
    void setAllowFind(bool allow, const std::function<QPoint(const QSize &)> &place = {});
    void updateFindPosition();
    void triggerFind(); // opens the bar

    // While allowed, imgUpdated brings each new picture of the page, at most twelve a second.
    void setAllowEmitImg(bool allow);
    void updateEmitImage(); // the current picture once more

    // Input from outside.
    void wheelEvent(QWheelEvent *event); // scrolls by the angle delta, wherever the event points
    void fakePageUp();
    void fakePageDown();
    void pushTouchEvent(
        QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points); // render page's pixels

    // Packages of pages that lie on this computer: there are none.
    QUrl urlByBusiness(int) const { return QUrl(); }
    QString versionByBusiness(int) const { return QString(); }

signals:
    void pressed(); // also while the view is disabled and the page hears nothing of it
    void loadStarted();
    void loadProgress(int percent);
    void loadFinished(bool ok);
    void loadingStateChanged(bool isLoading, bool canGoBack, bool canGoForward);
    void urlChanged(const QUrl &url); // also by the page's own scripts, and when only the fragment changes
    void titleChanged(const QString &title);

    // The document's own status. 0: no answer at all. After a failure it may come later than loadFinished.
    void loadHtmlResourceComplete(
        const QString &loadUrl, const QString &resourceUrl, int status, const QString &statusText);
    // One for each failed picture, script, style sheet or frame of the page, and for the document itself.
    void loadResourceError(
        const QString &loadUrl, const QString &resourceUrl, int status, const QString &statusText);

    void imgUpdated(const QImage &image);
    void downloadRequested(const QNetworkRequest &request); // the page itself downloads nothing
    void onGestureHScroll(int delta, bool isBegin, QPointF startPos); // by touch points from outside
    void onGestureVScroll(int delta, bool isBegin, QPointF startPos);

private:
    class EngineClient;
    struct Script
    {
        QString text;
        ResultHandler handler;
    };

    template <typename... Parameters, typename... Values>
    void emitLater(void (QCefWebPage::*signal)(Parameters...), const Values &...values);

    void loadNow();
    bool startEngine();
    void navigate(WebAction action);
    void updateSettings();
    void updatePageScript(); // also in the document that is there
    void updateNavigation();

    void onLoadStarted();
    void onLoadFinished(bool ok);
    void onMessage(const QString &message);
    void onCrashed(bool isLeft);
    void onKeyLeftOver(QKeyEvent *event);
    void onDocument();

    void runNow(const Script &script);
    void handleResult(int id, const QVariant &result);
    void forgetPage();
    bool mayUseObjects(const QUrl &page) const;

    void reportStatus(int status, const QString &text);
    void showErrorPage();
    void zoomBy(int steps);
    void emitPicture();
    void reportGesture(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points);

    RenderPage *const m_renderPage;
    const std::unique_ptr<PageObjects> m_objects;
    const std::unique_ptr<EngineClient> m_client;
    BrowserEngine *m_engine = nullptr;
    BrowserEngine::Settings m_settings;
    QMap<QString, QPointer<QObject>> m_channelObjects;
    std::function<bool(const QUrl &origin)> m_isMeant; // null: every page
    unsigned m_audioFlags = 0;
    int m_theme = NormalTheme;

    QUrl m_url; // shown, or about to be
    QUrl m_shownUrl;
    QString m_title;
    std::array<QAction *, 4> m_actions;
    bool m_loading = false; // or about to
    bool m_started = false; // the engine loads
    bool m_hasDocument = false; // a real one, not the browser's error page
    bool m_holdsEntries = false;
    bool m_canGoBack = false;
    bool m_canGoForward = false;
    int m_crashes = 0; // since the last address
    QVector<Script> m_waitingScripts;
    QStringList *m_joinedScripts = nullptr; // while some run as one
    QMap<int, ResultHandler> m_resultHandlers; // by number, of scripts that the page has got
    int m_lastScript = 0;
    int m_boxes = 0; // since the user's last press
    bool m_outlivesWindow = false;
    bool m_mayOpen = true;

    ErrorWidget *m_errorPage = nullptr;
    bool m_showsUrlInErrorPage = false;
    bool m_allowsZoom = false;
    double m_usualZoom = 1;
    FindBar *m_findBar = nullptr;
    std::function<QPoint(const QSize &)> m_findPlace;
    bool m_allowsFind = false;

    QTimer m_loadTimer;
    bool m_isPainted = false;
    QTimer m_pictureTimer;
    QDeadlineTimer m_nextPicture; // not before
    bool m_emitsPictures = false;
    QPointF m_touchStart;
    QPointF m_touchCentre;
};
