#include <support/member/membercommand.h>

#include <ExtensionHost/extension.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/iclouddiskmgr.h>
#include <KvoUtils/ipptmgr.h>
#include <livescreen/websharereceiverwidgetbase.h>
#include <sharingwidget/sharingwidget.h>

#include <QAbstractButton>
#include <QJsonArray>
#include <QTest>
#include <QWindow>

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
        manager()->openWebShare(
            url, false, WebShowType(arguments.value(QStringLiteral("type")).toInt()), false);
    return QJsonValue();
});

// A game of the material library, as the cloud disk hands it over.
const MemberCommand openMaterial("openMaterial", [](const QJsonObject &arguments) {
    emit Extension::instance()->getObject<ICloudDiskMgr>()->signalOpenMateriallibraryFile(
        arguments.value(QStringLiteral("name")).toString(),
        arguments.value(QStringLiteral("image")).toString(),
        arguments.value(QStringLiteral("url")).toString());
    return QJsonValue();
});

// The code for a phone, also where the window doesn't show its button.
const MemberCommand showQrCode("showQrCode", [](const QJsonObject &arguments) {
    Member::sharedWindow(arguments)->findChild<QAbstractButton *>(QStringLiteral("QRCodeBtn"))->click();
    return QJsonValue();
});

// Two fingers, "apart" by 60, move together, down "by" or "aside", from the middle of the window or "widget".
// "after": the second comes when the first has moved by as much already. "held": they stay until the command
// that says "goesOn", which only lifts them.
const MemberCommand moveTwoFingers("moveTwoFingers", [](const QJsonObject &arguments) {
    static QTouchDevice *const screen = QTest::createTouchDevice();
    const QWidget *touched = arguments.contains(QStringLiteral("widget")) ? Member::widget(arguments)
                                                                          : Member::sharedWindow(arguments);
    QWindow *window = touched->window()->windowHandle();
    const QPoint left = touched->mapTo(touched->window(), touched->rect().center());
    const QPoint right = left + QPoint(arguments.value(QStringLiteral("apart")).toInt(60), 0);
    const QPoint whole(
        arguments.value(QStringLiteral("aside")).toInt(), arguments.value(QStringLiteral("by")).toInt());
    const auto lift = [&] {
        QTest::touchEvent(window, screen).release(0, left + whole, window).release(1, right + whole, window);
        return QJsonValue();
    };
    if (arguments.value(QStringLiteral("goesOn")).toBool())
        return lift();
    const int before = arguments.value(QStringLiteral("after")).toInt();
    if (before != 0) {
        QTest::touchEvent(window, screen).press(0, left - QPoint(0, before), window);
        QTest::touchEvent(window, screen).move(0, left, window);
        QTest::touchEvent(window, screen).move(0, left, window).press(1, right, window);
    } else {
        QTest::touchEvent(window, screen).press(0, left, window).press(1, right, window);
    }
    constexpr int Steps = 12;
    for (int i = 1; i <= Steps; ++i) {
        const QPoint way = whole * i / Steps;
        QTest::touchEvent(window, screen).move(0, left + way, window).move(1, right + way, window);
    }
    return arguments.value(QStringLiteral("held")).toBool() ? QJsonValue() : lift();
});

const MemberCommand isBoardEmpty("isBoardEmpty", [](const QJsonObject &arguments) {
    return Member::sharedWindow(arguments)->getWhiteBoard()->isBoardEmpty();
});

// Where the red strokes on the board begin, from the corner of the page or its picture, and how wide that is.
// Null without any.
const MemberCommand inkCorner("inkCorner", [](const QJsonObject &arguments) -> QJsonValue {
    SharingWidget *window = Member::sharedWindow(arguments);
    const auto *receiver = window->findChild<WebShareReceiverWidgetBase *>();
    const QWidget *player = receiver ? receiver->playerWidget() : nullptr;
    const QRect page = player
        ? receiver->pictureRect().translated(player->mapTo(window, QPoint()))
        : QRect(window->getWhiteBoard()->mapTo(window, QPoint()), window->getWhiteBoard()->size());
    const QPoint corner = window->getWhiteBoard()->mapTo(window, QPoint()) - page.topLeft();
    const QImage board = window->getWhiteBoard()->grab().toImage();
    QRect ink;
    for (int y = 0; y < board.height(); ++y) {
        for (int x = 0; x < board.width(); ++x) {
            const QColor colour = board.pixelColor(x, y);
            if (colour.alpha() > 200 && colour.red() > 200 && colour.green() < 60 && colour.blue() < 60)
                ink |= QRect(x, y, 1, 1);
        }
    }
    ink.translate(corner);
    return ink.isEmpty() ? QJsonValue() : QJsonArray{ink.x(), ink.y(), page.width()};
});

const MemberCommand windowStatus("windowStatus", [](const QJsonObject &arguments) {
    return QString::fromLatin1(
        Member::sharedWindow(arguments)->saveStatusToByteArray(MOLE::Palette).toBase64());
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
