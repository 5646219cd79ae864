#include <support/member/membercommand.h>

#include <ExtensionHost/extension.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/kvowebview.h>
#include <livescreen/websharereceiverwidgetbase.h>
#include <sharingwidget/sharingwidget.h>

#include <QEventLoop>
#include <QJsonArray>

namespace {

IPptMgr *manager()
{
    return Extension::instance()->getObject<IPptMgr>();
}

// "practice": in the browser where students practise.
const MemberCommand openPage("openPage", [](const QJsonObject &arguments) {
    const QString url = arguments.value(QStringLiteral("url")).toString();
    if (arguments.value(QStringLiteral("practice")).toBool())
        manager()->openMultWebShare(url, false, MultWeb);
    else
        manager()->openWebShare(url, false, Web, false);
    return QJsonValue();
});

// What a script of the page gives, on the member's own page.
const MemberCommand webScript("webScript", [](const QJsonObject &arguments) {
    auto *view = Member::sharedWindow(arguments)->findChild<KvoWebView *>();
    if (!view)
        return QJsonValue();
    QVariant value;
    QEventLoop loop;
    QObject::connect(view, &QObject::destroyed, &loop, &QEventLoop::quit); // its scripts end with it
    view->webPage()->runJavaScript(
        arguments.value(QStringLiteral("script")).toString(), [&](const QVariant &result) {
            value = result;
            loop.quit();
        });
    loop.exec();
    return QJsonValue::fromVariant(value);
});

const MemberCommand closePage("closePage", [](const QJsonObject &arguments) {
    QMetaObject::invokeMethod(Member::sharedWindow(arguments), "onCloseTriggered");
    return QJsonValue();
});

// The colour at a place of the picture that the member watches, "at" [x, y] from 0 to 1. Null: he watches
// none.
const MemberCommand watchedColour("watchedColour", [](const QJsonObject &arguments) -> QJsonValue {
    const auto *receiver = Member::sharedWindow(arguments)->findChild<WebShareReceiverWidgetBase *>();
    if (!receiver || !receiver->isVisible())
        return QJsonValue();
    const QRect picture = receiver->pictureRect();
    const QJsonArray at = arguments.value(QStringLiteral("at")).toArray();
    const QPoint place = picture.topLeft()
        + QPoint(int(at[0].toDouble() * picture.width()), int(at[1].toDouble() * picture.height()));
    return receiver->playerWidget()->grab(QRect(place, QSize(1, 1))).toImage().pixelColor(0, 0).name();
});

} // namespace
