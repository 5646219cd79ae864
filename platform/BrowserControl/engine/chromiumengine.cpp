/*
 * Puts a Qt WebEngine view into a plain widget and carries news and orders between its page and
 * the client. What the page reports goes out through m_client, which release() and the destructor
 * end. Loads and history steps go in through go(), which then watches whether a new document comes
 * or the process still answers, and otherwise ends the process and repeats the step. Pictures and
 * places are worked out from the quick widgets inside the view, so followInputWidget() looks for
 * them again whenever a load ends or a child widget appears.
 */
#include "chromiumengine.h"

#include "chromiumpage.h"
#include "pagechannel.h"

#include <QChildEvent>
#include <QDateTime>
#include <QKeyEvent>
#include <QMenu>
#include <QPainter>
#include <QQuickWidget>
#include <QQuickWindow>
#include <QTimer>
#include <QWebEngineContextMenuData>
#include <QWebEngineFindTextResult>
#include <QWebEngineHistory>
#include <QWebEngineSettings>
#include <QWebEngineView>

#include <csignal>
#include <memory>
#include <utility>

using Client = BrowserEngineClient;

ChromiumEngine::ChromiumEngine(
    QWebEngineProfile *profile, BoxRequests &boxes, QWidget *parent, BrowserEngineClient *client)
    : QWidget(parent)
    , m_client(client)
    , m_page(new ChromiumPage(profile, boxes, m_client))
    , m_view(new QWebEngineView(this))
{
    // The page was made without a parent. From here it belongs to the view and is deleted with it.
    m_page->setParent(m_view);
    m_view->setPage(m_page);
    m_view->installEventFilter(this);
    m_view->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(m_view, &QWidget::customContextMenuRequested, this, &ChromiumEngine::showMenu);
    connectPage();
}

ChromiumEngine::~ChromiumEngine()
{
    // The link ends first, so that the client isn't called while the view goes. Left to ~QWidget,
    // the view would go only after the members of this class, which its events still use.
    m_client.end();
    delete m_view; // it still sends events here
}

void ChromiumEngine::connectPage()
{
    connect(m_page, &QWebEnginePage::loadStarted, this,
        [this] { m_client.call([&](Client &client) { client.onLoadStarted(); }); });
    connect(m_page, &QWebEnginePage::loadProgress, this,
        [this](int percent) { m_client.call([&](Client &client) { client.onLoadProgress(percent); }); });
    connect(m_page, &QWebEnginePage::loadFinished, this, [this](bool ok) {
        // Done before the client hears of the end, so that the input widget and the history are up
        // to date when it asks for them.
        followInputWidget();
        reportHistory();
        m_client.call([&](Client &client) { client.onLoadFinished(ok); });
    });
    connect(m_page, &QWebEnginePage::urlChanged, this, [this](const QUrl &url) {
        m_page->setZoomFactor(m_zoomFactor); // the engine forgets it with a change of site
        reportHistory();
        m_client.call([&](Client &client) { client.onUrlChanged(url); });
    });
    connect(m_page, &QWebEnginePage::titleChanged, this, [this](const QString &title) {
        m_client.call([&](Client &client) { client.onTitleChanged(title); });
    });
    connect(m_page, &QWebEnginePage::recentlyAudibleChanged, this,
        [this](bool audible) { m_client.call([&](Client &client) { client.onAudibleChanged(audible); }); });
    connect(m_page, &QWebEnginePage::renderProcessTerminated, this, [this] {
        // Taken out here, so that the next crash doesn't find it again. With a step the client
        // hears true, and the step follows from the event loop; a crash of the page's own finds
        // none.
        const auto step = std::exchange(m_stepAfterEnd, {});
        m_client.call([&](Client &client) { client.onCrashed(bool(step)); });
        if (step)
            QTimer::singleShot(0, this, [this, step] { go(step); }); // the engine still tidies up
    });
}

// What helps to type and to copy. The engine's own menu also reloads, saves and shows sources.
void ChromiumEngine::showMenu(const QPoint &pos)
{
    const QWebEngineContextMenuData &place = m_page->contextMenuData();
    auto *menu = new QMenu(m_view);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    const auto add = [&](const QString &text, QWebEnginePage::WebAction action) {
        menu->addAction(text, m_page, [page = m_page, action] { page->triggerAction(action); });
    };
    const QWebEngineContextMenuData::EditFlags can = place.editFlags();
    if (can & QWebEngineContextMenuData::CanCut)
        add(qtTrId("ID_browser_Cut"), QWebEnginePage::Cut);
    if (can & QWebEngineContextMenuData::CanCopy)
        add(qtTrId("ID_browser_Copy"), QWebEnginePage::Copy);
    if (can & QWebEngineContextMenuData::CanPaste)
        add(qtTrId("ID_browser_Paste"), QWebEnginePage::Paste);
    if (place.isContentEditable())
        add(qtTrId("ID_browser_SelectAll"), QWebEnginePage::SelectAll);
    if (place.linkUrl().isValid())
        add(qtTrId("ID_browser_CopyLink"), QWebEnginePage::CopyLinkToClipboard);

    // A menu that is never shown never closes, so WA_DeleteOnClose wouldn't delete it.
    if (menu->isEmpty())
        delete menu;
    else
        menu->popup(m_view->mapToGlobal(pos));
}

void ChromiumEngine::reportHistory()
{
    m_client.call([&](Client &client) {
        client.onHistoryChanged(m_page->history()->canGoBack(), m_page->history()->canGoForward());
    });
}

void ChromiumEngine::release()
{
    // Without a parent it can't be deleted along with the window while it waits for the link. The
    // connection stands before end(), so that a signal sent from within that call isn't missed.
    hide();
    setParent(nullptr);
    connect(&m_client, &ClientLink::ended, this, &QObject::deleteLater);
    m_client.end();
}

QWidget *ChromiumEngine::widget() const
{
    return const_cast<ChromiumEngine *>(this);
}

QWidget *ChromiumEngine::inputWidget() const
{
    return m_inputWidget;
}

void ChromiumEngine::followInputWidget()
{
    // This runs many times over the same widgets: the unique connection keeps one frame from being
    // reported twice, and a filter that is installed again still hears each event once.
    for (QQuickWidget *widget : m_view->findChildren<QQuickWidget *>()) {
        connect(widget->quickWindow(), &QQuickWindow::afterRendering, this, &ChromiumEngine::reportPicture,
            Qt::UniqueConnection);
        widget->installEventFilter(this);
    }
    // The view's focus proxy is the widget that takes the input. There may be none yet; then the
    // one known so far stays.
    QWidget *widget = m_view->focusProxy();
    if (!widget || widget == m_inputWidget)
        return;

    m_inputWidget = widget;
    m_client.call([](Client &client) { client.onInputWidgetChanged(); });
}

void ChromiumEngine::reportPicture()
{
    // Grabbing a picture renders, and so leads back here. A client that answers onPainted() by
    // taking a picture would otherwise keep itself busy without end.
    if (!m_takesPicture)
        m_client.call([](Client &client) { client.onPainted(); });
}

QVector<QQuickWidget *> ChromiumEngine::popups() const
{
    QVector<QQuickWidget *> found;
    for (QQuickWidget *widget : m_view->findChildren<QQuickWidget *>()) {
        // The page's own quick widget is embedded in the view; one that is a window is a list that
        // has dropped down.
        if (widget->isWindow() && widget->isVisible())
            found.append(widget);
    }
    return found;
}

QWidget *ChromiumEngine::popupAt(const QPoint &globalPos) const
{
    for (QQuickWidget *popup : popups()) {
        if (popup->geometry().contains(globalPos))
            return popup;
    }
    return nullptr;
}

QRect ChromiumEngine::placeInPicture(const QQuickWidget &popup) const
{
    // Moves the list up until it ends within the page, but not above its top, which is why the top
    // comes last. In a page 600 high, a list of 200 at y 500 would end at 699; it is moved to end
    // at 599 and starts at 400. One of 700 would then start at -100 and is put at 0.
    QRect place(m_inputWidget->mapFromGlobal(popup.pos()), popup.size());
    place.moveBottom(qMin(place.bottom(), m_inputWidget->rect().bottom()));
    place.moveTop(qMax(place.top(), 0));
    return place;
}

QPoint ChromiumEngine::placeBehindPicture(const QPoint &globalPos) const
{
    // The way back from placeInPicture(). With the input widget in the corner of the screen, the
    // list that stands at y 500 is drawn at 400: a point at 450 leads to 500 + 450 - 400 = 550.
    // Points outside of lists stay as they are.
    for (const QQuickWidget *popup : popups()) {
        const QRect place = placeInPicture(*popup);
        const QPoint pos = m_inputWidget->mapFromGlobal(globalPos);
        if (place.contains(pos))
            return popup->pos() + pos - place.topLeft();
    }
    return globalPos;
}

void ChromiumEngine::setSettings(const Settings &settings)
{
    m_page->setBackgroundColor(settings.background);
    m_page->setAudioMuted(settings.muted);
    m_page->setOpensLinks(settings.opensLinks);
    m_page->setLogsConsole(settings.logsConsole);
    m_page->settings()->setAttribute(QWebEngineSettings::ErrorPageEnabled, settings.showsErrors);
    m_zoomFactor = settings.zoomFactor;
    m_page->setZoomFactor(m_zoomFactor);
}

void ChromiumEngine::setPageScript(const QString &script, const QString &marker)
{
    m_page->setScript(script, marker);
}

void ChromiumEngine::setFrameScript(const QString &script)
{
    m_page->setFrameScript(script);
}

void ChromiumEngine::addChannelObject(const QString &name, QObject *object)
{
    m_page->channel().add(name, object);
}

void ChromiumEngine::load(const QUrl &url)
{
    go([this, url] { m_page->open(url); });
}

void ChromiumEngine::navigate(Navigation step)
{
    // In the order of Navigation, whose value is the index: a new step there needs its action at
    // the same place here.
    constexpr QWebEnginePage::WebAction Actions[]
        = {QWebEnginePage::Back, QWebEnginePage::Forward, QWebEnginePage::Stop, QWebEnginePage::Reload};
    const auto navigate = [this, action = Actions[int(step)]] { m_page->triggerAction(action); };
    // Stopping brings no new document, so there is nothing to wait for and nothing to repeat.
    if (step == Navigation::Stop)
        navigate();
    else
        go(navigate);
}

void ChromiumEngine::go(const std::function<void()> &step)
{
    // Taken before the step and set back by the inaccuracy, so that a document which the step
    // brings at once still counts as new.
    const qint64 now = QDateTime::currentMSecsSinceEpoch() - ChromiumPage::ClockInaccuracy;
    step();
    endWhenHanging(step, now);
}

// A page with a script that never ends keeps its process, and the next page would wait there for ever. One
// unanswered test may come from a change of the page, and the script may begin just after the first one.
void ChromiumEngine::endWhenHanging(
    const std::function<void()> &step, qint64 since, int tests, int unanswered)
{
    constexpr int Patience = 3000; // ms
    const qint64 process = m_page->renderProcessPid();
    if (process == 0) { // the first page of all may just be on its way
        // Without a process it looks once more after the wait, now with tests at 1, and then gives
        // up.
        if (tests == 0)
            QTimer::singleShot(Patience, this, [=] { endWhenHanging(step, since, 1); });
        return;
    }
    // Shared by both lambdas, since the answer may come long after the timer has run, or not at
    // all.
    const auto answers = std::make_shared<bool>(false);
    m_page->runJavaScript(QStringLiteral("0"), [answers](const QVariant &) { *answers = true; });
    // A document begun since the step, or another process, shows that the old page is out of the
    // way: the watch ends.
    QTimer::singleShot(Patience, this, [=] {
        // A new page may stand in a box that the user reads.
        if (m_page->documentTime() >= since || m_page->renderProcessPid() != process)
            return;
        // A page that hangs from the start has missing at 1 after 3 s and at 2 after 6 s, and is
        // ended. If it answers the first test, a second one follows; if that one fails, a third
        // decides. An answer to any test but the first ends the watch.
        const int missing = *answers ? 0 : unanswered + 1;
        if (missing > 1) {
            // Must be set before the process ends: the handler of renderProcessTerminated takes it
            // from here and goes the step again, with a new watch.
            m_stepAfterEnd = step;
            ::kill(pid_t(process), SIGKILL);
        } else if (missing > 0 || tests == 0) {
            endWhenHanging(step, since, tests + 1, missing);
        }
    });
}

void ChromiumEngine::runJavaScript(
    const QString &script, const std::function<void(const QVariant &result)> &handler)
{
    // An empty std::function throws when it is called, so it isn't handed on.
    if (handler)
        m_page->runJavaScript(script, handler);
    else
        m_page->runJavaScript(script);
}

void ChromiumEngine::find(
    const QString &text, bool backwards, const std::function<void(int matches)> &handler)
{
    // Else the handlers of earlier searches would hear this result, too. The new one is called
    // without a test, so it must not be empty.
    disconnect(m_page, &QWebEnginePage::findTextFinished, this, nullptr);
    connect(m_page, &QWebEnginePage::findTextFinished, this,
        [handler](const QWebEngineFindTextResult &result) { handler(result.numberOfMatches()); });
    m_page->findText(text, backwards ? QWebEnginePage::FindBackward : QWebEnginePage::FindFlags());
}

QImage ChromiumEngine::picture() const
{
    // Null until followInputWidget() has found the widget; the caller then gets a null image.
    auto *widget = qobject_cast<QQuickWidget *>(m_inputWidget);
    if (!widget)
        return QImage();

    m_takesPicture = true;
    QImage image = widget->grabFramebuffer();
    // Lists are windows of their own and absent from the page's framebuffer. They are painted in
    // where placeInPicture() puts them, which placeBehindPicture() relies on.
    for (QQuickWidget *popup : popups())
        QPainter(&image).drawImage(placeInPicture(*popup).topLeft(), popup->grabFramebuffer());
    m_takesPicture = false;
    return image;
}

void ChromiumEngine::reportDownload(const QUrl &url)
{
    m_client.call([&](Client &client) { client.onDownloadRequested(url); });
}

bool ChromiumEngine::event(QEvent *event)
{
    // The view sends its parent the keys that the page hasn't used.
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::KeyRelease) {
        if (static_cast<QKeyEvent *>(event)->key() == Qt::Key_Escape && m_page->isFilledByPlayer())
            m_page->triggerAction(QWebEnginePage::ExitFullScreen);
        else
            m_client.call([&](Client &client) { client.onKeyLeftOver(*static_cast<QKeyEvent *>(event)); });
        // Accepted in both cases, else Qt would offer the key to the parent of this widget as
        // well.
        event->accept();
        return true;
    }
    switch (event->type()) {
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::DragLeave:
    case QEvent::Drop:
        // Through QObject, where event() is public; in the view it is protected.
        return static_cast<QObject *>(m_view)->event(event);
    default:
        return QWidget::event(event);
    }
}

bool ChromiumEngine::eventFilter(QObject *watched, QEvent *event)
{
    // Only a hide that comes from the window system is held back. One from hide(), as in
    // release(), passes.
    if (event->type() == QEvent::Hide && event->spontaneous())
        return true; // the program is minimised, and others may go on watching the page
    // Queued, because ChildAdded arrives while the child is still being constructed:
    // findChildren() wouldn't yet know it as a QQuickWidget.
    if (event->type() == QEvent::ChildAdded && static_cast<QChildEvent *>(event)->child()->isWidgetType())
        QMetaObject::invokeMethod(this, &ChromiumEngine::followInputWidget, Qt::QueuedConnection);
    else if (event->type() == QEvent::ChildRemoved) // a list has closed
        reportPicture();
    else if (event->type() == QEvent::ToolTipChange)
        setToolTip(m_view->toolTip());
    return QWidget::eventFilter(watched, event);
}

void ChromiumEngine::resizeEvent(QResizeEvent *)
{
    m_view->setGeometry(rect());
}
