#include <support/member/membercommand.h>

#include <ppt/pptwebview/pptwebview.h>
#include <ppt/slideformbase.h>
#include <sharingwidget/sharingwidget.h>

#include <KvoBase/kvosettings.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>

#include <ExtensionHost/extension.h>

#include <QEventLoop>
#include <QJsonArray>
#include <QKeyEvent>
#include <QStackedWidget>

namespace {

SlideFormBase *form(const QJsonObject &arguments)
{
    auto *form = Member::sharedWindow(arguments)->findChild<SlideFormBase *>();
    if (!form)
        throw MemberError(QStringLiteral("the window shows no slides"));
    return form;
}

QVariant valueInPage(PPTWebview *view, const QString &script)
{
    QVariant value;
    QEventLoop loop;
    view->page()->runJavaScript(script, [&](const QVariant &result) {
        value = result;
        loop.quit();
    });
    loop.exec();
    return value;
}

// Where the deck stands: the user's number, and slide and step of the page itself.
const MemberCommand deck("deck", [](const QJsonObject &arguments) {
    const SlideFormBase *slides = form(arguments);
    const bool isReady = slides->webview()->isReady();
    return QJsonObject{
        {QStringLiteral("ready"), isReady},
        {QStringLiteral("page"), slides->currentPage()},
        {QStringLiteral("pages"), slides->pageCount()},
        {QStringLiteral("failed"), !slides->isVisible()},
        {QStringLiteral("position"),
            isReady ? QJsonValue::fromVariant(
                valueInPage(slides->webview(), QStringLiteral("slidePlayer.position()")))
                    : QJsonValue()},
        {QStringLiteral("boardEmpty"), Member::sharedWindow(arguments)->getWhiteBoard()->isBoardEmpty()},
    };
});

const MemberCommand pageScript("pageScript", [](const QJsonObject &arguments) {
    return QJsonValue::fromVariant(
        valueInPage(form(arguments)->webview(), arguments.value(QStringLiteral("script")).toString()));
});

// A key of those that the client watches, such as "Right".
const MemberCommand watchedKey("watchedKey", [](const QJsonObject &arguments) {
    const QKeySequence key(arguments.value(QStringLiteral("key")).toString());
    QKeyEvent event(QEvent::KeyRelease, key[0], Qt::NoModifier);
    Member::sharedWindow(arguments)->onWatchedKeysReleased(&event);
    return event.isAccepted();
});

const MemberCommand penDown("penDown", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->onPenPageDownButtonClicked();
    return QJsonValue();
});

// As the client does from beside its extended screen.
const MemberCommand extendedDeck("extendedDeck", [](const QJsonObject &arguments) {
    auto *manager = Extension::instance()->getObject<IPptMgr>();
    SharingWidget *window = Member::sharedWindow(arguments);
    if (arguments.contains(QStringLiteral("freeRead")))
        emit manager->extendPptFreeRead(window, arguments.value(QStringLiteral("freeRead")).toBool());
    else
        emit manager->extendPptNextPage(window);
    return QJsonValue();
});

const MemberCommand setting("setting", [](const QJsonObject &arguments) {
    KvoSettings::instance()->setSetting(arguments.value(QStringLiteral("key")).toString(),
        arguments.value(QStringLiteral("value")).toVariant(), false);
    return QJsonValue();
});

} // namespace
