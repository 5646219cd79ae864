#include "pagecommands.h"

#include "membercommand.h"

#include <sharingwidget/sharingwidget.h>

#include <BrowserControl/qcefwebview.h>

#include <QEventLoop>
#include <QKeySequence>
#include <QPointer>
#include <QTest>

QCefWebView *Member::webView(const QJsonObject &arguments)
{
    return partOfWindow<QCefWebView>(arguments);
}

QVariant Member::valueInPage(QCefWebView *view, const QString &script)
{
    QVariant value;
    QEventLoop loop;
    QObject::connect(view, &QObject::destroyed, &loop, &QEventLoop::quit); // its scripts end with it
    view->page()->runJavaScript(script, [&, waiting = QPointer<QEventLoop>(&loop)](const QVariant &result) {
        if (!waiting)
            return;
        value = result;
        waiting->quit();
    });
    loop.exec();
    return value;
}

namespace {

const MemberCommand pageScript("pageScript", [](const QJsonObject &arguments) {
    return QJsonValue::fromVariant(Member::valueInPage(
        Member::webView(arguments), arguments.value(QStringLiteral("script")).toString()));
});

// "text", then "key": a key such as "Return". As from the keyboard: not into a page that is switched off.
const MemberCommand typeInPage("typeInPage", [](const QJsonObject &arguments) {
    QWidget *page = Member::webView(arguments)->renderPage();
    if (!page->isEnabled())
        return QJsonValue(false);
    for (const QChar c : arguments.value(QStringLiteral("text")).toString())
        QTest::keyClick(page, c.toLatin1());
    const QKeySequence key(arguments.value(QStringLiteral("key")).toString());
    if (!key.isEmpty())
        QTest::keyClick(page, Qt::Key(key[0] & ~Qt::KeyboardModifierMask),
            Qt::KeyboardModifiers(key[0] & Qt::KeyboardModifierMask));
    return QJsonValue(true);
});

} // namespace
