// From an address to a deck that is ready, and what is reported on the way.

#include "pptwebview.h"

#include "common/cloudresourcereload.h"
#include "common/playerkind.h"
#include "ppt/deckaddress.h"
#include "ppt/injectedscripts.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/kvotrack.h>
#include <KvoCoreEngine/coreengine.h>

namespace {

// Between two tries, unless the settings give another time.
constexpr int LoadTimeoutMs = 15000;
constexpr int MostRetries = 5;
constexpr int NeverReady = 100;

} // namespace

// Called once from the constructor, so the timer already runs while the address is still being
// asked for. edpSlideFinish() stops it; until then each timeout is a try in onRetryReload().
void PPTWebview::watchLoading()
{
    connect(page(), &QCefWebPage::loadFinished, this, &PPTWebview::onLoadFinished);
    connect(page(), &QCefWebPage::loadResourceError, this, &PPTWebview::onLoadResourceError);
    connect(page(), &QCefWebPage::loadHtmlResourceComplete, this,
        [this](const QString &loadUrl, const QString &, int status) {
            onLoadHtmlResourceComplete(loadUrl, status);
        });
    // The error code becomes the value of the record: a timeout is recorded as 100, while
    // edpSlideFinish() records success as 0.
    connect(this, &PPTWebview::signalPptError, this, &PPTWebview::sendDevRecordTrack);
    connect(this, &PPTWebview::signalPptError, this, [this] {
        if (!m_isPlaying)
            fetchLostDeck();
    });

    connect(&m_loadTimer, &QTimer::timeout, this, &PPTWebview::onRetryReload);
    m_loadTimer.start(
        KvoSettings::instance()->getSetting(QStringLiteral("Slides/LoadTimeoutMs"), LoadTimeoutMs).toInt());
}

void PPTWebview::loadUrl(const QString &url, const QString &token, bool fromOfflinePackage)
{
    const QUrl address(url);
    m_fromOfflinePackage = fromOfflinePackage;
    // Path and query without the host, such as /play/index.html?id=7, so that onRetryReload() can
    // put another host before them. An offline package leaves the last online address in place for
    // this.
    if (!fromOfflinePackage)
        m_relativeUrl = address.toString(QUrl::RemoveScheme | QUrl::RemoveAuthority);
    m_loadToken = token;
    m_htmlLoaded = false;

    // The folder of the page with its closing slash: /play/ for /play/index.html?id=7. A retry on
    // another host changes it too, and is announced.
    const QString basePath
        = address.adjusted(QUrl::RemoveFilename | QUrl::RemoveQuery | QUrl::RemoveFragment).toString();
    if (basePath != m_basePath) {
        m_basePath = basePath;
        emit basePathChanged(basePath);
    }
    // Starts again with every address, but not with the reload() in onRetryReload(), so durations
    // then include the earlier tries.
    m_loadElapsed.start();
    load(address, token);
}

void PPTWebview::onLoadFinished(bool ok)
{
    if (!ok)
        fetchLostDeck();
    KvoTrack::instance()->track(QStringLiteral("LoadingTips"),
        {{QStringLiteral("product_mode"), QStringLiteral("教室")},
            {QStringLiteral("page_name"), QStringLiteral("PPT加载")},
            {QStringLiteral("event_duration"), double(m_loadElapsed.elapsed()) / 1000.0}});

    // Without a document the scripts would wait for the next one, and come before its own.
    if (m_pptType == IpptDeck || m_pptType == EpptDeck || !page()->isLoadFinished())
        return;
    page()->runJavaScript(InjectedScripts::webChannelScript());
    // m_htmlLoaded tells whether this document has already called loadHtmlFinished(); loadStarted
    // has reset it for the new one.
    page()->runJavaScript(InjectedScripts::binding(!m_htmlLoaded));
}

// One that was there has been lost with its page, and the service can't bring it back just now.
void PPTWebview::fetchLostDeck()
{
    // A deck that has never been ready is still covered by the timer of watchLoading(), or has
    // been given up. While the timer runs, a further failure must not set the count back.
    if (!m_ready || m_loadTimer.isActive())
        return;
    m_retryCount = 0;
    m_loadTimer.start();
}

void PPTWebview::loadHtmlFinished()
{
    m_htmlLoaded = true;
    if (m_pptType < IpptDeck)
        page()->runJavaScript(InjectedScripts::loadPlayerResource(m_pptType));
    // Makes the page report its slides through the bridge, where they arrive as
    // previewAndNoteInfoReady().
    if (m_pptType == DeckV10)
        run(QStringLiteral("window.myHtmlPpt.previewAndNoteInfoReady(JSON.stringify(slidePlayer.slides));"));
}

void PPTWebview::edpSlideFinish()
{
    // Otherwise the next timeout would reload a deck that has come.
    m_loadTimer.stop();
    const double volume = KvoSettings::instance(QString())
                              ->getSetting(QStringLiteral("MediaPlayer/PPT_VOLUME"), 0.5)
                              .toDouble();
    run(QStringLiteral("widgetCtrl.audioVolume(%1)").arg(volume));
    // Either a status that was set while the deck was loading, or the last one before it was lost,
    // so that a reloaded deck goes on where it was.
    if (!m_pendingStatus.isEmpty())
        apply(m_pendingStatus);
    m_ready = true;
    // Set before ready() is emitted, so that a status set by a listener is applied at once and not
    // just kept.
    m_isPlaying = true;
    emit ready();
    if (m_pptType == IpptDeck)
        sendDevRecordTrack(0);
}

// --- When it doesn't come

void PPTWebview::onLoadHtmlResourceComplete(const QString &loadUrl, int status)
{
    // Only the page itself counts, not what it loads. The code decides in onRetryReload() how to
    // try again.
    if (url().toString() == loadUrl)
        m_htmlStatusCode = status;
}

void PPTWebview::onLoadResourceError(
    const QString &loadUrl, const QString &resourceUrl, int status, const QString &statusText)
{
    if (status != 200 && status != 404)
        trackResourceReload(status, statusText, loadUrl, resourceUrl, QStringLiteral("报错"));
}

void PPTWebview::onRetryReload()
{
    ++m_retryCount;
    // With the usual 15 seconds this is reached after 75. The fifth timeout still makes its try
    // below. If the deck had been ready before, the signal leads to fetchLostDeck(), which sets
    // the count to 0 and starts the timer again, so a lost deck is tried on and on.
    if (m_retryCount == MostRetries) {
        m_loadTimer.stop();
        emit signalPptError(NeverReady, QStringLiteral("加载超时"));
    }
    if (m_relativeUrl.isEmpty())
        return; // the address is still being asked for

    // The page itself came, so the same address is loaded again. With any other status the same
    // path is tried on the retry host.
    if (m_htmlStatusCode == 200) {
        // What this breaks off in the old page is no failure.
        run(QStringLiteral("if (window.myHtmlPpt) myHtmlPpt.pptError = () => {};"));
        reload();
        return;
    }
    const auto *engine = KvoEngine::CoreEngine::instance();
    const QString address
        = (m_pptType == EpptDeck ? engine->epptRetryHost() : engine->webRetryHost()) + m_relativeUrl;
    // A retry is online, even if the deck was first loaded from an offline package.
    loadUrl(address, m_loadToken, false);
    // -1 stands for no status, since a timeout has none.
    trackResourceReload(-1, QString(), address, QString(), QStringLiteral("超时"));
}

void PPTWebview::trackResourceReload(int status, const QString &statusText, const QString &loadUrl,
    const QString &resourceUrl, const QString &errorType) const
{
    CloudResourceFailure failure;
    failure.status = status;
    failure.text = statusText;
    failure.loadUrl = loadUrl;
    failure.resourceUrl = resourceUrl;
    failure.errorType = errorType;
    failure.fromClassroom = m_isClassroom;
    failure.userFileId = m_userFileId;
    failure.fileType = QStringLiteral("ppt");
    failure.retryCount = m_retryCount;
    reportCloudResourceReload(failure);
}

void PPTWebview::sendDevRecordTrack(int value) const
{
    const QMap<QString, QVariant> record{
        {QStringLiteral("dev_record_type"), QStringLiteral("PPTOpenRecord_ippt")},
        {QStringLiteral("dev_record_content"), m_fileId},
        {QStringLiteral("dev_record_ext"),
            m_fromOfflinePackage ? page()->versionByBusiness(IpptPackage) : QStringLiteral("online")},
        {QStringLiteral("dev_record_value"), value},
        {QStringLiteral("dev_record_duration"),
            QString::number(m_loadElapsed.isValid() ? m_loadElapsed.elapsed() : 0)},
    };
    qInfo() << "dev_record:" << record;
    KvoTrack::instance()->track(QStringLiteral("dev_record"), record);
}
