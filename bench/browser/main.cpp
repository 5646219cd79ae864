// How quickly pages are shown and calls of pages answered, against a bare QWebEngineView and its prompt.
// Run it in a release build: scripts/with-display build/release/bin/bench_browser

#include <support/quietmoment.h>
#include <support/result.h>

#include <cloud/cloudserver.h>

#include <KvoBase/kvosettings.h>
#include <KvoWidgets/kvowebbridge.h>
#include <KvoWidgets/kvowebview.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QEventLoop>
#include <QTimer>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineView>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <memory>

static constexpr int Rounds = 21; // the first of each kind is left out
static constexpr int Calls = 500;
static constexpr std::chrono::seconds LongestWait(30);
static constexpr QSize ViewSize(960, 600);

// Tells by its title when its picture has been made.
static constexpr char ShownPage[] = R"(<!doctype html><title>page</title><body>
<script>
    for (let i = 0; i < 300; ++i)
        document.body.insertAdjacentHTML('beforeend', `<p>Line ${i} with <b>some</b> text</p>`);
    requestAnimationFrame(() => requestAnimationFrame(() => document.title = 'shown'));
</script>)";

// Tells by its title how many milliseconds a call took.
static constexpr char CallingPage[] = R"(<!doctype html><title>page</title>
<script>
    const call = window.client ? text => client.echo(text) : text => prompt('echo', text);
    setTimeout(() => {
        const start = performance.now();
        for (let i = 0; i < %d; ++i)
            call('a text');
        document.title = 'took ' + (performance.now() - start) / %d;
    }, 100);
</script>)";

class Bridge final : public KvoWebBridge
{
    Q_OBJECT

public:
    using KvoWebBridge::KvoWebBridge;

    Q_INVOKABLE QString echo(const QString &text) { return text; }
};

// Answers a prompt with its preset and shows no dialog, so prompt('echo', text) returns the text
// just as client.echo(text) does. Both ways carry the same text there and back.
class BarePage final : public QWebEnginePage
{
public:
    using QWebEnginePage::QWebEnginePage;

protected:
    bool javaScriptPrompt(const QUrl &, const QString &, const QString &preset, QString *result) override
    {
        *result = preset;
        return true;
    }
};

// Runs the event loop until the page has the title; the rest of the title.
template <typename Page>
static QString waitForTitle(Page *page, const QString &title)
{
    // Has to be called right after load(), with no event loop in between: a title set earlier
    // sends no signal here, and the wait would end in qFatal(). If the page's title becomes "took
    // 0.05" and "took " is awaited, the result is "0.05".
    QString rest;
    QEventLoop loop;
    // The loop is the context of both the timer and the connection, so neither outlives this call
    // and touches its locals.
    QTimer::singleShot(LongestWait, &loop, [&] {
        qFatal("%s never said \"%s\", its title is \"%s\"", page->metaObject()->className(),
            qPrintable(title), qPrintable(page->title()));
    });
    QObject::connect(page, &Page::titleChanged, &loop, [&](const QString &text) {
        if (text.startsWith(title)) {
            rest = text.mid(title.size());
            loop.quit();
        }
    });
    loop.exec();
    return rest;
}

struct Result
{
    double shownAfter; // ms
    double callTook; // ms
};

// The time includes making the view, not just loading. The object is registered before the first
// load, so that the script finds window.client and takes that way. The second page measures
// itself, and its title brings the milliseconds per call.
static Result measureOurs(const QUrl &shown, const QUrl &calling)
{
    QElapsedTimer timer;
    timer.start();
    KvoWebView view;
    Bridge bridge(&view, &view);
    view.registerObject(&bridge, QStringLiteral("client"));
    view.resize(ViewSize);
    view.show();
    view.load(shown);
    waitForTitle(view.page(), QStringLiteral("shown"));
    const double shownAfter = timer.nsecsElapsed() / 1e6;
    view.load(calling);
    return {shownAfter, waitForTitle(view.page(), QStringLiteral("took ")).toDouble()};
}

static Result measureBare(QWebEngineProfile *profile, const QUrl &shown, const QUrl &calling)
{
    QElapsedTimer timer;
    timer.start();
    QWebEngineView view;
    BarePage page(profile);
    view.setPage(&page);
    view.resize(ViewSize);
    view.show();
    view.load(shown);
    waitForTitle(&page, QStringLiteral("shown"));
    const double shownAfter = timer.nsecsElapsed() / 1e6;
    view.load(calling);
    return {shownAfter, waitForTitle(&page, QStringLiteral("took ")).toDouble()};
}

int main(int argc, char *argv[])
{
    // Must be set before the application object is made; Qt WebEngine needs the shared contexts.
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    const QApplication application(argc, argv);
    QApplication::setQuitOnLastWindowClosed(false);

    CloudServer server;
    KvoSettings::instance()->setSetting(QStringLiteral("Server/Web"), server.address(), false);
    CloudAnswer page;
    page.contentType = "text/html";
    page.body = ShownPage;
    server.setAnswers(QStringLiteral("shown"), {page});
    // The first 500 is the number of calls in the loop, the second the divisor for the mean.
    page.body = QString::asprintf(CallingPage, Calls, Calls).toUtf8();
    server.setAnswers(QStringLiteral("calling"), {page});
    const QUrl shown(server.address() + QStringLiteral("/shown"));
    const QUrl calling(server.address() + QStringLiteral("/calling"));

    measureOurs(shown, calling); // also starts the browser, which a bare profile must not do first
    // Declared out here so that one profile serves all bare measurements, and making it doesn't
    // count in their times.
    QWebEngineProfile profile;
    measureBare(&profile, shown, calling);

    const auto measure = [&] {
        QVector<double> ourPages, barePages, ourCalls, bareCalls;
        // Starts at 1, which leaves 20 runs of each kind, ours and bare in turn.
        for (int i = 1; i < Rounds; ++i) {
            const Result ours = measureOurs(shown, calling);
            const Result bare = measureBare(&profile, shown, calling);
            ourPages.append(ours.shownAfter);
            barePages.append(bare.shownAfter);
            ourCalls.append(ours.callTook);
            bareCalls.append(bare.callTook);
        }
        // Both comparisons are made before their results are joined, so the second takes place
        // even if the first fails.
        const bool pagesHold = compare("page shown", median(ourPages), median(barePages), 1.2);
        const bool callsHold = compare("call of a page", median(ourCalls), median(bareCalls), 1.2);
        return pagesHold && callsHold;
    };
    return holdsInAQuietMoment(measure) ? 0 : 1;
}

#include "main.moc"
