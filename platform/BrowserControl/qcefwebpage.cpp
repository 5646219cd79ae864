/*
 * Joins a view, a browser engine and the objects for a page's script into one web page. The engine
 * is made at the first load; settings, objects and scripts given earlier are kept and handed over
 * later. A load goes through m_loadTimer to loadNow, and the engine answers through EngineClient,
 * which updates the state here and has signals sent from the event loop. Scripts wait until
 * onDocument, which the page's own message or a successful end of the load brings about.
 * forgetPage ends what belonged to the old document, and has to come before the state of the next
 * one is set.
 */
#include "qcefwebpage.h"

#include "browserengine.h"
#include "findbar.h"
#include "pagebox.h"
#include "pageobjects.h"
#include "pagesounds.h"
#include "renderpage.h"

#include <KvoWidgets/errorwidget.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QAction>
#include <QDialog>
#include <QJsonDocument>
#include <QJsonObject>
#include <QKeyEvent>
#include <QScopedValueRollback>

namespace {

// About 12 pictures a second, as 1000 / 83 is 12. updateEmitImage doesn't wait for it.
constexpr int PictureInterval = 83; // ms: more of them would hold up the window
// ms. Nothing is painted while the engine starts: its window shows itself first, if it does so soon.
constexpr int BeforeEngine = 20;
constexpr int MostWaitingScripts = 1000;
constexpr int MostBoxes = 5; // in a row: a page must not keep the user from leaving it
constexpr int MostCrashes = 2; // then the user decides about the next try
// zoomBy goes through these by index, so they must stay in rising order. The last one is also the
// upper bound in setZoomFactor.
constexpr double ZoomSteps[]
    = {0.25, 0.33, 0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3, 4, 5};
constexpr char PageTokenName[] = "pageToken";

// As a page's location.origin has it.
QString originOf(const QUrl &url)
{
    QUrl origin = url;
    // A page leaves out the usual port: https with 443 loses it here, https with 8443 keeps it.
    // Otherwise the comparison in runForCallers would fail for the same origin.
    if (origin.port() == (origin.scheme() == QLatin1String("https") ? 443 : 80))
        origin.setPort(-1);
    return origin.toString(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment
        | QUrl::FullyEncoded);
}

// The engine shows an empty page for others, and calls that a success. A script is no address.
bool isAddress(const QUrl &url)
{
    const bool needsHost = url.scheme().startsWith(QLatin1String("http"));
    // An empty address goes on to the engine. "about:blank" passes without a host, while "http:"
    // alone does not.
    return url.isEmpty()
        || (url.isValid() && !url.isRelative() && url.scheme() != QLatin1String("javascript")
            && !(needsHost && url.host().isEmpty()));
}

QString elided(const QString &address)
{
    constexpr int Longest = 60;
    // An address of 100 characters becomes its first 30, the ellipsis and its last 30: 61 in all.
    return address.size() <= Longest ? address
                                     : address.left(Longest / 2) + QChar(0x2026) + address.right(Longest / 2);
}

} // namespace

// What the engine tells goes to the page. Signals follow from the event loop: a slot may open a box, and
// while the browser waits for the end of a call, all pages of this process stand still.
class QCefWebPage::EngineClient final : public BrowserEngineClient
{
public:
    explicit EngineClient(QCefWebPage *page)
        : m_page(page)
    { }

    void onLoadStarted() override { m_page->onLoadStarted(); }
    void onLoadProgress(int percent) override { m_page->emitLater(&QCefWebPage::loadProgress, percent); }
    // While m_loadTimer runs, m_url already names the next page and has to stay. After a crash it
    // stays too, as navigate compares it with m_shownUrl to find out what to load.
    void onLoadFinished(bool ok) override
    {
        // A download or a stop leaves the page that was there, unless that has crashed.
        if (!m_page->m_loadTimer.isActive() && !m_page->m_shownUrl.isEmpty() && m_page->m_crashes == 0)
            m_page->m_url = m_page->m_shownUrl;
        m_page->onLoadFinished(ok);
    }

    void onCrashed(bool isLeft) override { m_page->onCrashed(isLeft); }

    void onAudibleChanged(bool audible) override { PageSounds::instance()->setAudible(m_page, audible); }

    void onHistoryChanged(bool canGoBack, bool canGoForward) override
    {
        m_page->m_canGoBack = canGoBack;
        m_page->m_canGoForward = canGoForward;
        m_page->updateNavigation();
    }

    void onUrlChanged(const QUrl &url) override
    {
        m_page->m_shownUrl = url;
        if (!m_page->m_loadTimer.isActive()) { // else the old page still moves, and another one is due
            m_page->m_url = url;
            if (!m_page->m_started)
                m_page->m_loading = false; // it was a load to another place of the same document
        }
        m_page->emitLater(&QCefWebPage::urlChanged, url);
    }

    void onTitleChanged(const QString &title) override
    {
        m_page->m_title = title;
        m_page->emitLater(&QCefWebPage::titleChanged, title);
    }

    void onMessage(const QString &message) override { m_page->onMessage(message); }
    bool mayUseChannel(const QUrl &origin) override { return m_page->mayUseObjects(origin); }
    QString onCall(const QString &call, const QUrl &origin) override
    {
        return m_page->m_objects->answer(call, origin, m_page->mayUseObjects(origin));
    }

    // load and a press set the count back to 0. Without either, the fifth box still opens and the
    // sixth is refused.
    bool allowsBox() override { return !m_page->m_outlivesWindow && ++m_page->m_boxes <= MostBoxes; }
    bool onBox(Box box, const QString &text, QString *input) override
    {
        // Its picture has the box, too.
        const QPointer<QCefWebPage> page(m_page);
        // The page may be gone before the box is closed, and this client with it. So the pointer
        // is checked both in the callback and afterwards, before a member is touched.
        const bool accepted
            = PageBox::show(box, m_page->m_renderPage, m_page->m_theme, text, input, [this, page] {
                  if (page)
                      onPainted();
              });
        // The last picture still shows the box, so a new one is due at once.
        if (page)
            page->updateEmitImage();
        return accepted;
    }

    QStringList onFilesWanted(Files files) override
    {
        return m_page->m_outlivesWindow ? QStringList() : PageBox::chooseFiles(files, m_page->m_renderPage);
    }

    void onPainted() override
    {
        // Starts with what is left of the interval: 30 ms after a picture it waits 53 ms more.
        // Further paintings meanwhile add nothing, since the timer is running already.
        if (m_page->m_emitsPictures && !m_page->m_pictureTimer.isActive())
            m_page->m_pictureTimer.start(int(m_page->m_nextPicture.remainingTime()));
    }

    void onInputWidgetChanged() override { m_page->m_renderPage->followInputWidget(); }

    void onKeyLeftOver(const QKeyEvent &event) override
    {
        // The event is copied, because the engine's own one may be gone when the call is run.
        QMetaObject::invokeMethod(
            m_page, [page = m_page, key = event]() mutable { page->onKeyLeftOver(&key); },
            Qt::QueuedConnection);
    }

    void onDownloadRequested(const QUrl &url) override
    {
        m_page->emitLater(&QCefWebPage::downloadRequested, QNetworkRequest(url));
    }

private:
    QCefWebPage *const m_page;
};

template <typename... Parameters, typename... Values>
void QCefWebPage::emitLater(void (QCefWebPage::*signal)(Parameters...), const Values &...values)
{
    // The values are copied, so the slots get them as they were at this moment, though the page's
    // state may have moved on. With the page as context, a call still waiting is dropped when the
    // page is deleted.
    QMetaObject::invokeMethod(
        this, [=] { emit(this->*signal)(values...); }, Qt::QueuedConnection);
}

QCefWebPage::QCefWebPage(RenderPage *renderPage, QObject *parent)
    : QObject(parent)
    , m_renderPage(renderPage)
    , m_objects(std::make_unique<PageObjects>([this](const QString &script) { runJavaScript(script); }))
    , m_client(std::make_unique<EngineClient>(this))
{
    // An action's index is its WebAction, which navigate gets and updateNavigation uses to look it
    // up.
    for (int i = 0; i < int(m_actions.size()); ++i) {
        m_actions[size_t(i)] = new QAction(this);
        connect(m_actions[size_t(i)], &QAction::triggered, this, [this, i] { navigate(WebAction(i)); });
    }
    m_pictureTimer.setSingleShot(true);
    connect(&m_pictureTimer, &QTimer::timeout, this, &QCefWebPage::emitPicture);
    m_loadTimer.setSingleShot(true);
    connect(&m_loadTimer, &QTimer::timeout, this, &QCefWebPage::loadNow);
    // The window has shown itself, so a load that waits for BeforeEngine needn't wait any longer.
    connect(renderPage, &RenderPage::painted, this, [this] {
        m_isPainted = true;
        if (m_loadTimer.isActive())
            m_loadTimer.start(0);
    });
    connect(renderPage, &RenderPage::resized, this, &QCefWebPage::updateFindPosition);
    // The user is active: the page may show boxes again and open one more page.
    connect(renderPage, &RenderPage::pressed, this, [this] {
        m_boxes = 0;
        m_mayOpen = true;
    });
    connect(renderPage, &RenderPage::pressed, this, &QCefWebPage::pressed);
    connect(renderPage, &RenderPage::zoomTurned, this, &QCefWebPage::zoomBy);
    updateNavigation();
}

QCefWebPage::~QCefWebPage()
{
    // PageSounds keeps bare pointers to pages, so this one has to be taken out.
    PageSounds::instance()->remove(this);
    // Before the release, so that the view isn't left with an engine that has been given up.
    m_renderPage->setEngine(nullptr);
    if (m_engine)
        m_engine->release();
}

QWidget *QCefWebPage::view() const
{
    return m_renderPage;
}

QUrl QCefWebPage::url() const
{
    return m_url;
}

QString QCefWebPage::title() const
{
    return m_title;
}

bool QCefWebPage::isLoadFinished() const
{
    // After a failed load without a document this stays false, although nothing loads any more.
    return m_hasDocument && !m_loading;
}

// --- Loading

void QCefWebPage::load(const QUrl &url, const QString &token)
{
    m_url = url;
    m_crashes = 0;
    m_boxes = 0;
    m_mayOpen = true;
    // Tied to the origin of the address asked for, so a page of another origin that is reached
    // from there doesn't get the token.
    m_objects->setSecret(QLatin1String(PageTokenName), originOf(url), token);
    m_loading = true;
    // Several loads in a row become one: a timer that runs is left alone, and loadNow takes the
    // last m_url.
    if (!m_loadTimer.isActive())
        m_loadTimer.start(m_engine || m_isPainted ? 0 : BeforeEngine);
}

void QCefWebPage::loadNow()
{
    // navigate comes here directly, too. A timer left running would load the page twice, and
    // onLoadFinished would take it for another load to come.
    m_loadTimer.stop();
    // The address is looked at first, so that a bad one doesn't start an engine.
    if (!isAddress(m_url) || (!m_engine && !startEngine())) {
        // Without this, onLoadFinished could still find the old document and ask it for a status,
        // instead of showing the error page.
        forgetPage();
        onLoadFinished(false);
        return;
    }
    // Made anew for each load, since objects, values and the token may have changed. It has to be
    // there before the load begins.
    m_engine->setPageScript(m_objects->script(), m_objects->marker());
    m_engine->setFrameScript(m_objects->entriesScript());
    m_engine->load(m_url);
}

bool QCefWebPage::startEngine()
{
    BrowserEngineFactory *factory = browserEngineFactory();
    if (!factory)
        return false;

    m_engine = factory->create(m_renderPage, m_client.get());
    // Catches up on registerObject calls from the time before the engine.
    for (auto it = m_channelObjects.cbegin(); it != m_channelObjects.cend(); ++it) {
        if (it.value())
            m_engine->addChannelObject(it.key(), it.value());
    }
    updateSettings();
    m_renderPage->setEngine(m_engine);
    return true;
}

void QCefWebPage::reload()
{
    navigate(Reload);
}

QAction *QCefWebPage::action(int webAction) const
{
    return webAction >= Back && webAction <= Reload ? m_actions[size_t(webAction)] : nullptr;
}

void QCefWebPage::navigate(WebAction action)
{
    // After a crash the engine would load the page that has died.
    const bool isNextDue = m_crashes > 0 && m_url != m_shownUrl;
    // The cast needs both enumerations to have the same values. With no engine, Reload loads m_url
    // if there is one, and the other actions do nothing. It also does so after a crash during a
    // load to a new address, where the engine would go back to m_shownUrl.
    if (m_engine && !(action == Reload && isNextDue))
        m_engine->navigate(BrowserEngine::Navigation(action));
    else if (action == Reload && !m_url.isEmpty())
        loadNow();
}

// To be called after a change of m_loading, m_url or the history flags. The signal is sent even if
// the values are the same as before.
void QCefWebPage::updateNavigation()
{
    m_actions[Back]->setEnabled(m_canGoBack);
    m_actions[Forward]->setEnabled(m_canGoForward);
    m_actions[Stop]->setEnabled(m_loading);
    m_actions[Reload]->setEnabled(!m_url.isEmpty());
    emitLater(&QCefWebPage::loadingStateChanged, m_loading, m_canGoBack, m_canGoForward);
}

void QCefWebPage::onLoadStarted()
{
    m_loading = true;
    // Lets onUrlChanged tell a real load, which will come to its end in onLoadFinished, from a
    // move within the document.
    m_started = true;
    if (m_errorPage)
        m_errorPage->hide();
    updateNavigation();
    emitLater(&QCefWebPage::loadStarted);
}

void QCefWebPage::onLoadFinished(bool ok)
{
    // With another load waiting in the timer, the page counts as loading still.
    m_loading = m_loadTimer.isActive();
    m_started = false;
    updateNavigation();
    if (ok) {
        onDocument(); // also one without our script
        reportStatus(200, QStringLiteral("OK"));
    } else if (m_hasDocument) {
        // The answer comes later as a "status" message, and onMessage reports it.
        m_engine->runJavaScript(m_objects->statusScript(), {}); // the server's own page for the failure
    } else {
        showErrorPage();
        // Status 0 stands for a failure that left no document to ask.
        reportStatus(0, QString());
    }
    emitLater(&QCefWebPage::loadFinished, ok);
}

void QCefWebPage::reportStatus(int status, const QString &text)
{
    // Read now, since m_url may have changed when the signals are sent. The page is its own
    // resource here, hence the address twice; a "failure" message names another one.
    const QString address = m_url.toString();
    emitLater(&QCefWebPage::loadHtmlResourceComplete, address, address, status, text);
    if (status != 200)
        emitLater(&QCefWebPage::loadResourceError, address, address, status, text);
}

void QCefWebPage::onMessage(const QString &message)
{
    // Text that isn't a JSON object gives an empty type, and nothing happens.
    const QJsonObject content = QJsonDocument::fromJson(message.toUtf8()).object();
    const QString type = content.value(QLatin1String("type")).toString();
    const int status = content.value(QLatin1String("status")).toInt();
    const QString text = content.value(QLatin1String("text")).toString();
    if (type == QLatin1String("document")) {
        // Before onDocument: the other way round it would clear m_hasDocument again and answer
        // handlers of scripts that have just been started.
        forgetPage();
        if (!content.value(QLatin1String("isError")).toBool())
            onDocument();
    } else if (type == QLatin1String("entries")) {
        m_holdsEntries = content.value(QLatin1String("are")).toBool();
    } else if (type == QLatin1String("status")) {
        reportStatus(status, text);
    } else if (type == QLatin1String("failure")) {
        const QString address = content.value(QLatin1String("address")).toString();
        emitLater(&QCefWebPage::loadResourceError, m_url.toString(), address, status, text);
    }
}

void QCefWebPage::onDocument()
{
    m_hasDocument = true;
    // Taken out before the loop, so that the list can't change under it. A second call for the
    // same document, at the end of its load, finds nothing left to run.
    const QVector<Script> scripts = std::exchange(m_waitingScripts, {});
    for (const Script &script : scripts)
        runNow(script);
}

void QCefWebPage::onCrashed(bool isLeft)
{
    // Has to be asked before forgetPage, which clears m_holdsEntries.
    if (m_holdsEntries && !isLeft)
        SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_browser_EntriesLost"), m_renderPage);
    forgetPage();
    if (isLeft)
        return;
    // The first and second crash reload the page, the third one ends in the error page, because
    // forgetPage has left no document. The count begins anew with load, not with a reload.
    if (++m_crashes <= MostCrashes) // the engine still tidies up
        QTimer::singleShot(0, this, &QCefWebPage::reload);
    else
        onLoadFinished(false);
}

// --- Scripts and objects

void QCefWebPage::runJavaScript(const QString &script)
{
    // Inside runAsOne the script is only collected. One with a handler goes its own way, as its
    // result must not be mixed with others.
    if (m_joinedScripts)
        m_joinedScripts->append(script);
    else
        runJavaScript(script, {});
}

void QCefWebPage::runJavaScript(const QString &script, const ResultHandler &handler)
{
    if (m_hasDocument) {
        runNow({script, handler});
        return;
    }
    // When the list is full, the oldest script makes room for the new one.
    if (m_waitingScripts.size() == MostWaitingScripts)
        m_waitingScripts.removeFirst();
    m_waitingScripts.append({script, handler});
}

void QCefWebPage::runAsOne(const std::function<void()> &tell, const ResultHandler &handler)
{
    QStringList scripts;
    {
        // Scripts that tell() runs without a handler land in this list: "a" and "b" become
        // "a;\nb". The rollback brings back the outer list, so calls may be nested, and does so
        // even if tell() throws.
        const QScopedValueRollback<QStringList *> joining(m_joinedScripts, &scripts);
        tell();
    }
    runJavaScript(scripts.join(QLatin1String(";\n")), handler);
}

// The page may change before it runs.
void QCefWebPage::runForCallers(const QString &script)
{
    // Checked twice: here for the address known now, and in the page for the origin it has when
    // the script runs. A page of another origin that came in between skips the script.
    if (mayUseObjects(m_url))
        runJavaScript(QStringLiteral("if (location.origin === '") + originOf(m_url) + QStringLiteral("') {")
            + script + QLatin1Char('}'));
}

// Needs a document, and with it an engine; both callers see to that.
void QCefWebPage::runNow(const Script &script)
{
    if (!script.handler) {
        m_engine->runJavaScript(script.text, {});
        return;
    }
    const int id = ++m_lastScript;
    // Kept here instead of in the engine's callback, so that forgetPage can answer it when the
    // engine no longer does.
    m_resultHandlers.insert(id, script.handler);
    m_engine->runJavaScript(script.text, [page = QPointer<QCefWebPage>(this), id](const QVariant &result) {
        if (page)
            page->handleResult(id, result);
    });
}

void QCefWebPage::handleResult(int id, const QVariant &result)
{
    // take() leaves nothing behind, so a handler runs once at most: a late result for a page
    // already forgotten finds none.
    if (const ResultHandler handler = m_resultHandlers.take(id))
        QMetaObject::invokeMethod(
            this, [handler, result] { handler(result); }, Qt::QueuedConnection);
}

// The engine forgets the scripts of a page that has gone.
void QCefWebPage::forgetPage()
{
    m_hasDocument = false;
    m_holdsEntries = false;
    m_objects->forgetPage();
    // A copy of the keys, as handleResult removes entries during the loop. The handlers get an
    // invalid QVariant, so that nobody waits for a page that has gone. Scripts in m_waitingScripts
    // stay for the next document.
    const QList<int> scripts = m_resultHandlers.keys();
    for (const int id : scripts)
        handleResult(id, QVariant());
}

void QCefWebPage::registerObject(const QString &name, QObject *object, const QStringList &forAll)
{
    m_objects->add(name, object, forAll);
    m_channelObjects.insert(name, object);
    if (m_engine)
        m_engine->addChannelObject(name, object);
    updatePageScript();
}

void QCefWebPage::setObjectsOnlyFor(const std::function<bool(const QUrl &origin)> &isMeant)
{
    m_isMeant = isMeant;
}

bool QCefWebPage::mayUseObjects(const QUrl &page) const
{
    // Without a rule from setObjectsOnlyFor, pages of any origin count as meant.
    return !m_isMeant || m_isMeant(page);
}

QUrl QCefWebPage::caller()
{
    return PageObjects::caller();
}

void QCefWebPage::setPageValue(const QString &name, const QString &value)
{
    m_objects->setValue(name, value);
    updatePageScript();
}

void QCefWebPage::followEntries(Entries kind)
{
    // Indexed by Entries, so the order must be that of the enumeration. A change takes effect with
    // the next load, when loadNow hands over the frame script.
    static const QString Names[] = {QString(), QStringLiteral("words"), QStringLiteral("answers")};
    m_objects->followEntries(Names[kind]);
}

void QCefWebPage::updatePageScript()
{
    if (!m_engine)
        return;
    const QString script = m_objects->script();
    // For documents to come; the one that is there gets the script by running it once more.
    // Without an engine there is nothing to do, since loadNow makes the script itself.
    m_engine->setPageScript(script, m_objects->marker());
    if (m_hasDocument)
        m_engine->runJavaScript(script, {});
}

// --- Look and sound

void QCefWebPage::updateSettings()
{
    // The view gets its colour even without an engine. The engine gets the settings as a whole,
    // and startEngine calls this for what was set before.
    m_renderPage->setBackground(m_settings.background);
    if (m_engine)
        m_engine->setSettings(m_settings);
}

void QCefWebPage::setOpenLinkPolicy(OpenLinkPolicy policy)
{
    m_settings.opensLinks = policy == OpenInSameView;
    updateSettings();
}

void QCefWebPage::setJavaScriptOutputEnabled(bool enabled)
{
    m_settings.logsConsole = enabled;
    updateSettings();
}

void QCefWebPage::setErrorPageEnabled(bool enabled)
{
    m_settings.showsErrors = enabled;
}

void QCefWebPage::setUrlVisibleInErrorPage(bool visible)
{
    m_showsUrlInErrorPage = visible;
}

void QCefWebPage::setBackgroundColor(const QColor &color)
{
    m_settings.background = color;
    updateSettings();
}

void QCefWebPage::setTheme(int theme)
{
    m_theme = theme;
    // Find bar and error page are made on demand and take m_theme then; only those that exist need
    // to be told.
    if (m_findBar)
        m_findBar->setDark(theme == ClassroomTheme);
    if (m_errorPage)
        m_errorPage->setTheme(theme == ClassroomTheme ? 0 : 1);
    updateSettings();
}

void QCefWebPage::setAudioFlags(unsigned flags)
{
    m_audioFlags = flags;
    m_settings.muted = flags & MutedAudio;
    PageSounds::instance()->setShared(this, flags & SharedAudio);
    updateSettings();
}

unsigned QCefWebPage::audioFlags() const
{
    return m_audioFlags;
}

void QCefWebPage::outliveWindow()
{
    m_outlivesWindow = true;
    // Replaces the flags as a whole, so the page is no longer shared with the class either.
    // m_outlivesWindow is set before the boxes close, so that the page can't follow up with a new
    // one.
    setAudioFlags(MutedAudio);
    for (QDialog *box : m_renderPage->findChildren<QDialog *>(QString(), Qt::FindDirectChildrenOnly))
        box->reject();
}

void QCefWebPage::showErrorPage()
{
    if (!m_settings.showsErrors)
        return;
    if (!m_errorPage) {
        m_errorPage = new ErrorWidget(m_renderPage);
        m_errorPage->setAttribute(Qt::WA_NoMousePropagation);
        m_errorPage->setTheme(m_theme == ClassroomTheme ? 0 : 1);
        connect(m_errorPage, &ErrorWidget::signalReloadClicked, this, &QCefWebPage::reload);
        connect(m_renderPage, &RenderPage::resized, m_errorPage,
            [this] { m_errorPage->resize(m_renderPage->size()); });
    }
    QString text = qtTrId("ID_browser_LoadFailed");
    if (m_showsUrlInErrorPage)
        text += QStringLiteral("\n\n") + elided(m_url.toDisplayString());
    m_errorPage->setErrorHintWithAutoReload(text);
    m_errorPage->resize(m_renderPage->size());
    // The error page goes to the bottom first and the engine's widget then below it: from the
    // bottom up they are engine, error page, boards.
    m_errorPage->lower(); // boards stay above
    if (m_engine)
        m_engine->widget()->lower();
    m_errorPage->show();
}

bool QCefWebPage::takePermissionToOpen()
{
    // One press or load is good for one opening; a second call gets false until the next.
    return std::exchange(m_mayOpen, false);
}

// --- Zoom and find

void QCefWebPage::setAllowZoom(bool allow)
{
    m_allowsZoom = allow;
}

void QCefWebPage::setZoomFactor(double factor)
{
    m_settings.zoomFactor = qBound(ZoomSteps[0], factor, 5.0);
    updateSettings();
}

double QCefWebPage::zoomFactor() const
{
    return m_settings.zoomFactor;
}

void QCefWebPage::zoomBy(int steps)
{
    if (!m_allowsZoom)
        return;
    const auto closest = [factor = m_settings.zoomFactor](
                             double a, double b) { return qAbs(a - factor) < qAbs(b - factor); };
    // The factor may lie between the steps: 1.2 is closest to 1.25, and one step up gives 1.5. At
    // 5 a step up stays at 5, because the index is bounded.
    const auto *step = std::min_element(std::begin(ZoomSteps), std::end(ZoomSteps), closest);
    const int index = int(step - ZoomSteps) + steps;
    setZoomFactor(ZoomSteps[qBound(0, index, int(std::size(ZoomSteps)) - 1)]);
}

void QCefWebPage::onKeyLeftOver(QKeyEvent *event)
{
    const bool isPress = event->type() == QEvent::KeyPress && event->modifiers() & Qt::ControlModifier;
    // 0 for a release or a key without Ctrl, so that no shortcut fits. A shortcut that isn't
    // allowed also goes on to the view.
    const int key = isPress ? event->key() : 0;
    // It has closed a list: the page keeps the keys.
    const bool isTab = event->key() == Qt::Key_Tab || event->key() == Qt::Key_Backtab;
    if (m_allowsZoom && (key == Qt::Key_Plus || key == Qt::Key_Equal))
        zoomBy(1);
    else if (m_allowsZoom && key == Qt::Key_Minus)
        zoomBy(-1);
    else if (m_allowsZoom && key == Qt::Key_0)
        setZoomFactor(m_usualZoom);
    else if (m_allowsFind && key == Qt::Key_F)
        triggerFind();
    else if (!isTab || event->modifiers() & Qt::ControlModifier)
        m_renderPage->passToView(event);
}

void QCefWebPage::setAllowFind(bool allow, const std::function<QPoint(const QSize &)> &place)
{
    m_allowsFind = allow;
    m_findPlace = place;
    if (!allow && m_findBar)
        m_findBar->close();
    updateFindPosition();
}

void QCefWebPage::updateFindPosition()
{
    if (!m_findBar)
        return;
    // 16 from the right edge and 8 from the top: in a view of 800 a bar of 300 begins at 484.
    // m_findPlace, if given, decides instead.
    const QPoint corner(m_renderPage->width() - m_findBar->width() - 16, 8);
    m_findBar->move(m_findPlace ? m_findPlace(m_findBar->size()) : corner);
}

void QCefWebPage::triggerFind()
{
    if (!m_allowsFind || !m_engine)
        return;
    if (!m_findBar) {
        m_findBar = new FindBar(m_renderPage);
        m_findBar->setDark(m_theme == ClassroomTheme);
        connect(m_findBar, &FindBar::searched, this, [this](const QString &text, bool backwards) {
            // The matches come later, when the bar may be gone.
            m_engine->find(text, backwards, [bar = QPointer<FindBar>(m_findBar)](int matches) {
                if (bar)
                    bar->setMatches(matches);
            });
        });
    }
    updateFindPosition();
    m_findBar->open();
}

// --- Pictures

void QCefWebPage::setAllowEmitImg(bool allow)
{
    m_emitsPictures = allow;
    updateEmitImage();
}

void QCefWebPage::updateEmitImage()
{
    // Starts the timer anew without the rest of the interval. Several calls before the event loop
    // runs still give one picture.
    if (m_emitsPictures)
        m_pictureTimer.start(0);
}

void QCefWebPage::emitPicture()
{
    if (!m_emitsPictures || !m_engine)
        return;
    m_nextPicture.setRemainingTime(PictureInterval);
    // The error page lies over the engine's widget, so the engine's own picture would not be what
    // the user sees.
    const bool failed = m_errorPage && m_errorPage->isVisible();
    QImage picture = failed ? m_errorPage->grab().toImage() : m_engine->picture();
    PageBox::paintInto(picture, m_renderPage);
    if (!picture.isNull())
        emit imgUpdated(picture);
}

// --- Input from outside

void QCefWebPage::wheelEvent(QWheelEvent *event)
{
    m_renderPage->scroll(event->position(), event->angleDelta());
}

void QCefWebPage::fakePageUp()
{
    m_renderPage->scrollPage(true);
}

void QCefWebPage::fakePageDown()
{
    m_renderPage->scrollPage(false);
}

void QCefWebPage::pushTouchEvent(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points)
{
    reportGesture(type, points);
    m_renderPage->pushTouch(type, points);
}

void QCefWebPage::reportGesture(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points)
{
    if (points.isEmpty() || (type != QEvent::TouchBegin && type != QEvent::TouchUpdate))
        return;
    QPointF centre;
    // The mean of the fingers: 100 and 200 give 50 + 100 = 150.
    for (const QTouchEvent::TouchPoint &point : points)
        centre += point.pos() / points.size();

    const bool begins = type == QEvent::TouchBegin;
    if (begins)
        m_touchStart = m_touchCentre = centre;
    const QPoint move = (centre - m_touchCentre).toPoint();
    // Moves on by the rounded step, not to the centre itself, so that fractions add up. Three
    // moves of 0.4 give 0, 1 and 0; otherwise a slow finger would not scroll at all.
    m_touchCentre += move;
    // The beginning is reported even without a move, with 0, so that the receiver knows of a new
    // gesture.
    if (begins || move.x())
        emit onGestureHScroll(move.x(), begins, m_touchStart);
    if (begins || move.y())
        emit onGestureVScroll(move.y(), begins, m_touchStart);
}
