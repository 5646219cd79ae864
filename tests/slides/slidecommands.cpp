#include <support/member/membercommand.h>
#include <support/member/pagecommands.h>

#include <ppt/pptwebview/pptwebview.h>
#include <ppt/slideformbase.h>
#include <sharingwidget/sharingwidget.h>

#include <KvoBase/aisignals.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/ipptmgr.h>

#include <ExtensionHost/extension.h>

#include <QJsonArray>
#include <QKeyEvent>
#include <QSignalSpy>
#include <QStackedWidget>
#include <QTest>
#include <QWindow>

namespace {

SlideFormBase *form(const QJsonObject &arguments)
{
    return Member::partOfWindow<SlideFormBase>(arguments);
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
                Member::valueInPage(slides->webview(), QStringLiteral("slidePlayer.position()")))
                    : QJsonValue()},
        {QStringLiteral("boardEmpty"), Member::sharedWindow(arguments)->getWhiteBoard()->isBoardEmpty()},
    };
});

// A key of those that the client watches, such as "Right".
const MemberCommand watchedKey("watchedKey", [](const QJsonObject &arguments) {
    const QKeySequence key(arguments.value(QStringLiteral("key")).toString());
    QKeyEvent event(QEvent::KeyRelease, key[0], Qt::NoModifier);
    Member::sharedWindow(arguments)->onWatchedKeysReleased(&event);
    return event.isAccepted();
});

// The assistant is told to turn to "page".
const MemberCommand tellPage("tellPage", [](const QJsonObject &arguments) {
    bool ok = false;
    QString answer;
    emit AISignals::instance().controlCoursewareTurnPage(CourseWareOP::TurnToPage, CourseWareType::Slides,
        arguments.value(QStringLiteral("page")).toInt(), ok, answer);
    return answer;
});

// As the client does for the presenter's pen.
const MemberCommand showThumbnails("showThumbnails", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->onShowPreview(true);
    return QJsonValue();
});

const MemberCommand penDown("penDown", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->onPenPageDownButtonClicked();
    return QJsonValue();
});

// This member turns the slide at the moment in which the news comes that another one has turned to the first.
// How often the class hears of it.
const MemberCommand crossedTurn("crossedTurn", [](const QJsonObject &arguments) {
    SlideFormBase *slides = form(arguments);
    const QSignalSpy reports(slides, &SlideFormBase::signalStatusChanged);
    slides->webview()->turnToNext();
    slides->setStatus(QStringLiteral(R"({"progress": [1, 0, 0]})"));
    Member::valueInPage(slides->webview(), QStringLiteral("0")); // it has done both
    return reports.count();
});

// This member turns the slide at the moment in which he loses the authority.
const MemberCommand lateTurn("lateTurn", [](const QJsonObject &arguments) {
    PPTWebview *player = form(arguments)->webview();
    player->turnToNext();
    Member::sharedWindow(arguments)->setAuthority(false);
    Member::valueInPage(player, QStringLiteral("0")); // it has done both
    return QJsonValue();
});

// The page goes at the moment in which it is told of another member.
const MemberCommand lostNews("lostNews", [](const QJsonObject &arguments) {
    SlideFormBase *slides = form(arguments);
    slides->webview()->page()->runJavaScript(QStringLiteral("location.reload()"));
    for (int i = 0; i < 100; ++i)
        slides->setStatus(QStringLiteral(R"({"progress": [1, 0, 0]})"));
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

// A finger touches the middle of the slide.
const MemberCommand touchSlide("touchSlide", [](const QJsonObject &arguments) {
    static QTouchDevice *const screen = QTest::createTouchDevice();
    const QWidget *page = form(arguments)->webview();
    QWindow *window = page->window()->windowHandle();
    const QPoint place = page->mapTo(page->window(), page->rect().center());
    QTest::touchEvent(window, screen).press(0, place, window);
    QTest::touchEvent(window, screen).release(0, place, window);
    return QJsonValue();
});

} // namespace
