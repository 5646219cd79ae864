/*
 * Serves pages from a local server and drives a web view through them. A page is added under a
 * path, show() loads it and waits until it has drawn, and valueOf() turns the asynchronous script
 * call into a plain return value. Both run an event loop, so the test's own timers and signals go
 * on meanwhile.
 */
#include "browsertest.h"

#include <KvoBase/kvosettings.h>

#include <QEventLoop>
#include <QPointer>
#include <QSignalSpy>
#include <QTimer>

TestPages::TestPages(Owner owner)
{
    if (owner == Service)
        KvoSettings::instance()->setSetting(QStringLiteral("Server/Web"), m_server.address(), false);
}

void TestPages::add(const QString &path, const QByteArray &html, int status)
{
    CloudAnswer answer;
    answer.status = status;
    answer.contentType = "text/html; charset=utf-8";
    answer.body = html;
    m_server.setAnswers(path, {answer});
}

QVariant valueOf(QCefWebView &view, const QString &script)
{
    // A loop of its own: the browser crawls while a test only looks for events now and then.
    QVariant value = QStringLiteral("no answer");
    QEventLoop loop;
    QTimer::singleShot(Patience, &loop, &QEventLoop::quit);
    view.page()->runJavaScript(script, [&, waiting = QPointer<QEventLoop>(&loop)](const QVariant &result) {
        // An answer can come after the time is up, when the loop and the value on this stack are
        // gone. The pointer is captured by copy and tells so.
        if (!waiting)
            return;
        value = result;
        waiting->quit();
    });
    loop.exec();
    return value;
}

bool show(QCefWebView &view, const QUrl &url)
{
    if (!view.isVisible()) {
        view.resize(600, 400);
        view.show();
    }
    QSignalSpy finished(view.page(), &QCefWebPage::loadFinished);
    view.load(url);
    if (!finished.wait(Patience) || !finished.first().first().toBool())
        return false;
    // Before its first picture a page gets no input.
    valueOf(view,
        QStringLiteral("requestAnimationFrame(() => requestAnimationFrame(() => window.drawn = true)); 0"));
    return waitUntil([&] { return valueOf(view, QStringLiteral("window.drawn")) == QVariant(true); });
}
