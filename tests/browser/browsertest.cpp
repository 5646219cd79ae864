#include "browsertest.h"

#include <QSignalSpy>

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
    QVariant value;
    bool answered = false;
    view.page()->runJavaScript(script, [&](const QVariant &result) {
        value = result;
        answered = true;
    });
    return QTest::qWaitFor([&] { return answered; }) ? value : QVariant(QStringLiteral("no answer"));
}

bool show(QCefWebView &view, const QUrl &url)
{
    if (!view.isVisible()) {
        view.resize(600, 400);
        view.show();
    }
    QSignalSpy finished(view.page(), &QCefWebPage::loadFinished);
    view.load(url);
    return finished.wait(20000) && finished.first().first().toBool();
}
