/*
 * Is the web page inside an engine: it limits what documents may load and ask for, and turns their
 * wishes for files, boxes and calls into questions to the client. A script at the start of each
 * document prints the time at which it began, and onDocument() uses this to notice that an opened
 * address has been overtaken and to open it again. Prompts serve as calls from the page: their
 * text tells whether they are meant for the client, the channel or a box, or are real ones.
 * Markers at the start of console messages tell them apart in the same way.
 */
#include "chromiumpage.h"

#include "boxrequests.h"
#include "pagechannel.h"

#include <QDateTime>
#include <QGuiApplication>
#include <QJsonDocument>
#include <QUuid>
#include <QWebEngineFullScreenRequest>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>

#include <csignal>
#include <utility>

using Client = BrowserEngineClient;

namespace {

// What the document of a local file asks for beside itself.
class FileGuard final : public QWebEngineUrlRequestInterceptor
{
public:
    using QWebEngineUrlRequestInterceptor::QWebEngineUrlRequestInterceptor;

    void interceptRequest(QWebEngineUrlRequestInfo &request) override
    {
        const bool isPage = request.resourceType() == QWebEngineUrlRequestInfo::ResourceTypeMainFrame;
        // Installed by open() while a local file is shown. Pictures, scripts or frames from the
        // disk are blocked; requests to other places pass.
        request.block(request.requestUrl().isLocalFile() && !isPage);
    }
};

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
        // The opener loads the first http or https address, and nothing is ever loaded here.
        // Another address, such as about:blank, leaves the catcher waiting for the next one. It is
        // deleted later because the engine is still calling it, and m_caught keeps a second
        // address from being loaded until then.
        if (!m_caught && url.scheme().startsWith(QLatin1String("http"))) {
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

ChromiumPage::ChromiumPage(QWebEngineProfile *profile, BoxRequests &boxes, ClientLink &client)
    : QWebEnginePage(profile)
    , m_boxes(boxes)
    , m_client(client)
    , m_documentMarker(QUuid::createUuid().toString(QUuid::Id128))
    , m_boxMarker(QUuid::createUuid().toString(QUuid::Id128))
    , m_channel(new PageChannel(this))
{
    settings()->setAttribute(QWebEngineSettings::PlaybackRequiresUserGesture, false);
    settings()->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false); // but a click can
    settings()->setAttribute(QWebEngineSettings::FullScreenSupportEnabled, true);
    settings()->setAttribute(QWebEngineSettings::ScrollAnimatorEnabled, false);
    settings()->setAttribute(QWebEngineSettings::PluginsEnabled, true); // which show PDF documents
    // As the windows around it, unless the page wants another one.
    settings()->setFontFamily(QWebEngineSettings::SansSerifFont, QGuiApplication::font().family());
    // Nobody sees them, and a page that changes its own without end would fill the memory.
    settings()->setAttribute(QWebEngineSettings::AutoLoadIconsForPage, false);
    settings()->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
    // Else a link starts whatever program this computer has for it.
    settings()->setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);

    // Each request for the camera, the microphone, the location and the like is refused at once,
    // without asking the user.
    connect(
        this, &QWebEnginePage::featurePermissionRequested, this, [this](const QUrl &origin, Feature feature) {
            setFeaturePermission(origin, feature, PermissionDeniedByUser);
        });
    // A player fills the page, never the screen.
    connect(this, &QWebEnginePage::fullScreenRequested, this, [this](QWebEngineFullScreenRequest request) {
        request.accept();
        m_isFilledByPlayer = request.toggleOn();
    });
    // Once a load has ended, well or badly, nothing is awaited: a later document is no reason to
    // open the address again.
    connect(this, &QWebEnginePage::loadFinished, this, [this] { m_awaited.clear(); });
}

void ChromiumPage::open(const QUrl &url)
{
    // Set before the load, since acceptNavigationRequest() lets no other local file through.
    m_file = url.isLocalFile() ? url : QUrl();
    // Null takes off the guard of a file that was shown before.
    setUrlRequestInterceptor(m_file.isEmpty() ? nullptr : new FileGuard(this));
    start(url);
}

void ChromiumPage::start(const QUrl &url)
{
    // Serves twice in onDocument(): documents that are older don't count, and a later start
    // changes it, which calls off a repetition that is still queued.
    m_startTime = QDateTime::currentMSecsSinceEpoch();
    load(url);
}

bool ChromiumPage::acceptNavigationRequest(const QUrl &url, NavigationType type, bool isMainFrame)
{
    // A local file comes only into the main frame, and only the one that was opened. The path
    // alone is compared, so its query and fragment may differ.
    if (url.isLocalFile() && !(isMainFrame && url.path() == m_file.path()))
        return false;

    // What load() asks for arrives as typed. A redirect leaves m_awaited alone, for a page that
    // leads on by itself may be just what overtakes it.
    if (isMainFrame && type == NavigationTypeTyped) {
        m_awaited = url;
        m_requestTime = QDateTime::currentMSecsSinceEpoch();
    } else if (isMainFrame && type != NavigationTypeRedirect) {
        m_awaited.clear(); // the user has chosen something else
    }
    return true;
}

// A page that leads on by itself can overtake what was opened, just before that shows.
void ChromiumPage::onDocument(double time)
{
    m_channel->forgetPage();
    m_documentTime = time;
    // Say the start was at 1000 and the request at 1050, leaving the inaccuracy aside. A document
    // begun at 900 is still of the old page, and the wait goes on. One of 1040 is the awaited one.
    // One of 1200 began after the request, so something else has taken its place and the address
    // is opened again.
    if (m_awaited.isEmpty() || time < double(m_startTime - ClockInaccuracy))
        return;

    const QUrl url = std::exchange(m_awaited, {});
    if (time <= double(m_requestTime + ClockInaccuracy))
        return;
    const auto openAgain = [this, url, start = m_startTime] {
        if (m_startTime == start)
            this->start(url);
    };
    QMetaObject::invokeMethod(this, openAgain, Qt::QueuedConnection);
}

QWebEnginePage *ChromiumPage::createWindow(WebWindowType)
{
    // The engine first wants a page and only then tells it the address, so the catcher has to
    // exist before the link is known. Null refuses the window.
    return m_opensLinks ? new LinkCatcher(profile(), this) : nullptr;
}

QStringList ChromiumPage::chooseFiles(FileSelectionMode mode, const QStringList &, const QStringList &)
{
    const Client::Files files = mode == FileSelectOpen ? Client::Files::One
        : mode == FileSelectOpenMultiple               ? Client::Files::Several
                                                       : Client::Files::Folder; // it has no name there
    // Stays empty if nobody answers, which counts as no choice.
    QStringList chosen;
    m_client.call([&](Client &client) { chosen = client.onFilesWanted(files); });
    return chosen;
}

void ChromiumPage::setScript(const QString &text, const QString &marker)
{
    // Date.now() less performance.now() is the time at which the document began: 10500 - 500 =
    // 10000. That line comes first, so that the old page is forgotten before the channel's script
    // starts. The channel's script follows the text directly, so the text must end its last
    // statement.
    m_marker = marker;
    // The boxes come last: they replace the function that the others use.
    install(QStringLiteral("client"),
        QStringLiteral("console.log('%1' + (Date.now() - performance.now()));").arg(m_documentMarker) + text
            + m_channel->script() + BoxRequests::script(m_boxMarker),
        false);
}

void ChromiumPage::setFrameScript(const QString &text)
{
    install(QStringLiteral("frames"), text, true);
}

void ChromiumPage::install(const QString &name, const QString &source, bool runsInFrames)
{
    QWebEngineScript script;
    script.setName(name);
    script.setSourceCode(source);
    script.setInjectionPoint(QWebEngineScript::DocumentCreation);
    script.setWorldId(QWebEngineScript::MainWorld);
    script.setRunsOnSubFrames(runsInFrames);
    // One of the same name is replaced, else both would run. An equal one stays. Either way the
    // change shows only in documents created later.
    const QWebEngineScript old = scripts().findScript(script.name());
    if (old == script)
        return;
    scripts().remove(old);
    scripts().insert(script);
}

bool ChromiumPage::mayOpenBox()
{
    bool may = false;
    m_client.call([&](Client &client) { may = client.allowsBox(); });
    return may;
}

bool ChromiumPage::showBox(Client::Box box, const QString &text, QString *input)
{
    bool accepted = false;
    m_client.call([&](Client &client) { accepted = client.onBox(box, text, input); });
    return accepted;
}

// The page's own boxes. Those of its frames come through the browser, and hold it up.
QString ChromiumPage::openBox(const QString &call)
{
    if (!mayOpenBox())
        return QString();

    // For ["prompt","Title?","Draft"] an input opens that holds Draft; the result is the text, or
    // null if the user declines. Any name but confirm and prompt gives a message, and parts that
    // aren't there are read as empty texts.
    const QJsonArray parts = QJsonDocument::fromJson(call.toUtf8()).array();
    const QString name = parts.at(0).toString();
    const QString text = parts.at(1).toString();
    const QString preset = parts.at(2).toString();
    // Returns the id before the box is shown. By the time the event loop shows it the page may be
    // gone, hence the QPointer.
    return m_boxes.open([page = QPointer<ChromiumPage>(this), name, text, preset] {
        if (!page)
            return QJsonValue();
        if (name == QLatin1String("confirm"))
            return QJsonValue(page->showBox(Client::Box::Question, text, nullptr));
        QString input = preset;
        if (name == QLatin1String("prompt"))
            return page->showBox(Client::Box::Input, text, &input) ? QJsonValue(input) : QJsonValue();
        page->showBox(Client::Box::Message, text, nullptr);
        return QJsonValue();
    });
}

void ChromiumPage::javaScriptAlert(const QUrl &, const QString &text)
{
    if (mayOpenBox())
        showBox(Client::Box::Message, text, nullptr);
}

bool ChromiumPage::javaScriptConfirm(const QUrl &, const QString &text)
{
    return mayOpenBox() && showBox(Client::Box::Question, text, nullptr);
}

bool ChromiumPage::javaScriptPrompt(
    const QUrl &origin, const QString &text, const QString &preset, QString *result)
{
    // The preset carries the call and the result its answer. Until setScript() has given a marker
    // it is empty, and a real prompt without text would match it.
    if (!m_marker.isEmpty() && text == m_marker) {
        m_client.call([&](Client &client) { *result = client.onCall(preset, origin); });
        return true;
    }
    if (text == m_channel->marker()) {
        // The message is dropped unless the client agrees to the origin; the page gets the same
        // empty answer in both cases.
        m_client.call([&](Client &client) {
            if (client.mayUseChannel(origin))
                m_channel->receive(preset);
        });
        result->clear();
        return true;
    }
    if (text == m_boxMarker) {
        *result = openBox(preset);
        return true;
    }
    *result = preset;
    return mayOpenBox() && showBox(Client::Box::Input, text, result);
}

// What a page says without end piles up in the memory, and nothing but its end stops it.
void ChromiumPage::limitConsole(int size)
{
    constexpr int WithinMs = 5000, MostBytes = 20 << 20, BytesOfEach = 100;
    // Counts from the first message for 5 s, then starts anew. The limit is 20 << 20 = 20971520:
    // messages of 900 characters count 1000 each, so the 20972nd within that time ends the page.
    // The fixed share makes even empty ones count.
    if (!m_sinceQuiet.isValid() || m_sinceQuiet.hasExpired(WithinMs)) {
        m_sinceQuiet.start();
        m_said = 0;
    }
    m_said += BytesOfEach + size;
    // Without a process this is 0, and kill() with 0 would hit the whole process group of this
    // program.
    const auto process = pid_t(renderProcessPid());
    if (m_said < MostBytes || process <= 0)
        return;
    qWarning() << "A page of" << url().host() << "is ended, it fills the console";
    // The next process starts with a new count, else its first message would end it, too.
    m_sinceQuiet.invalidate();
    ::kill(process, SIGKILL);
}

void ChromiumPage::javaScriptConsoleMessage(
    JavaScriptConsoleMessageLevel, const QString &message, int line, const QString &source)
{
    // Comes before the markers are looked at, so that calls and messages to the client count as
    // well.
    limitConsole(message.size());
    if (message.startsWith(m_documentMarker)) {
        onDocument(message.mid(m_documentMarker.size()).toDouble());
    } else if (!m_marker.isEmpty() && message.startsWith(m_marker)) {
        m_client.call([&](Client &client) { client.onMessage(message.mid(m_marker.size())); });
    } else if (m_logsConsole) {
        // The address of a page may carry the user's token.
        const QString place
            = QUrl(source).toString(QUrl::RemoveUserInfo | QUrl::RemoveQuery | QUrl::RemoveFragment);
        qDebug("%s:%d: %s", qPrintable(place), line, qPrintable(message));
    }
}
