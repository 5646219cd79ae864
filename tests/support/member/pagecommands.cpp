#include "pagecommands.h"

#include "membercommand.h"

#include <support/patience.h>

#include <sharingwidget/sharingwidget.h>

#include <BrowserControl/qcefwebview.h>

#include <QEventLoop>
#include <QKeySequence>
#include <QPointer>
#include <QTest>
#include <QWindow>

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

// Near its upper left corner, as soon as the page shows it.
QJsonArray placeOf(const QString &element, const QJsonObject &arguments)
{
    const QString script = QStringLiteral("(({x, y, width} = {}) => width && [x + 9, y + 9])"
                                          "(document.querySelector('%1')?.getBoundingClientRect())")
                               .arg(element);
    QJsonArray place;
    const auto isShown = [&] {
        place = QJsonValue::fromVariant(Member::valueInPage(Member::webView(arguments), script)).toArray();
        return !place.isEmpty();
    };
    if (!waitUntil(isShown))
        throw MemberError(QStringLiteral("the page shows no ") + element);
    return place;
}

// What the "script" gives in the window's page, on this member's own one. Null: he has none.
const MemberCommand pageScript("pageScript", [](const QJsonObject &arguments) {
    auto *view = Member::sharedWindow(arguments)->findChild<QCefWebView *>();
    if (!view)
        return QJsonValue();
    return QJsonValue::fromVariant(
        Member::valueInPage(view, arguments.value(QStringLiteral("script")).toString()));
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

// With the mouse, "at" [x, y] of this member's own page, as the page measures it, or on an "element" of it.
// "double": a double click. "to": another element, to which it is dragged.
const MemberCommand clickInPage("clickInPage", [](const QJsonObject &arguments) {
    const QCefWebView *view = Member::webView(arguments);
    const QWidget *page = view->renderPage();
    QWindow *window = page->window()->windowHandle();
    const auto pointAt = [&](const QString &element) {
        const QJsonArray at = element.isEmpty() ? arguments.value(QStringLiteral("at")).toArray()
                                                : placeOf(element, arguments);
        const QPointF place = QPointF(at[0].toDouble(), at[1].toDouble()) * view->page()->zoomFactor();
        return page->mapTo(page->window(), place.toPoint());
    };
    const QPoint point = pointAt(arguments.value(QStringLiteral("element")).toString());
    const QString to = arguments.value(QStringLiteral("to")).toString();
    if (!to.isEmpty()) {
        const QPoint end = pointAt(to);
        QTest::mousePress(window, Qt::LeftButton, Qt::NoModifier, point);
        QTest::mouseMove(window, (point + end) / 2);
        QTest::mouseMove(window, end);
        QTest::mouseRelease(window, Qt::LeftButton, Qt::NoModifier, end);
    } else if (arguments.value(QStringLiteral("double")).toBool()) {
        QTest::mouseDClick(window, Qt::LeftButton, Qt::NoModifier, point);
    } else {
        QTest::mouseClick(window, Qt::LeftButton, Qt::NoModifier, point);
    }
    return QJsonValue();
});

} // namespace
