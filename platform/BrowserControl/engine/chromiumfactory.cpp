#include "boxrequests.h"
#include "chromiumengine.h"

#include <QCoreApplication>
#include <QPointer>
#include <QQuickRenderControl>
#include <QVector>
#include <QWebEngineDownloadItem>
#include <QWebEnginePage>
#include <QWebEngineProfile>

#include <algorithm>
#include <utility>

#include <unistd.h>

namespace {

// One for all pages of this process, in memory: two processes on one profile wait for each other.
QWebEngineProfile *profile = nullptr;
BoxRequests *boxes = nullptr; // the profile's
QVector<QPointer<ChromiumEngine>> engines;

void endProfile()
{
    for (const QPointer<ChromiumEngine> &engine : std::exchange(engines, {}))
        delete engine; // of windows that were left open
    delete profile;
    profile = nullptr;
}

} // namespace

class ChromiumFactory final
    : public QObject
    , public BrowserEngineFactory
{
    Q_OBJECT
    Q_PLUGIN_METADATA(IID "quarnel.BrowserEngineFactory/1")
    Q_INTERFACES(BrowserEngineFactory)

public:
    BrowserEngine *create(QWidget *parent, BrowserEngineClient *client) override
    {
        if (!profile)
            startProfile();
        engines.erase(std::remove(engines.begin(), engines.end(), nullptr), engines.end());
        engines.append(new ChromiumEngine(profile, *boxes, parent, client));
        return engines.last();
    }

private:
    void startProfile();
};

void ChromiumFactory::startProfile()
{
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1"); // it refuses to start for this user
    BoxRequests::registerScheme();
    profile = new QWebEngineProfile;
    boxes = new BoxRequests(profile);
    profile->installUrlSchemeHandler(BoxRequests::Scheme, boxes);
    // The last one added runs first. Qt Quick adds its own with its first object, and without OpenGL the
    // views that are left end only before it.
    const QQuickRenderControl first;
    qAddPostRoutine(endProfile);
    connect(profile, &QWebEngineProfile::downloadRequested, this, [](QWebEngineDownloadItem *download) {
        download->cancel();
        const QWidget *view = download->page() ? download->page()->view() : nullptr;
        if (auto *engine = view ? qobject_cast<ChromiumEngine *>(view->parentWidget()) : nullptr)
            engine->reportDownload(download->url());
    });
}

#include "chromiumfactory.moc"
