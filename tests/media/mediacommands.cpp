#include "framecounter.h"

#include <support/member/membercommand.h>

#include <common/statusbytes.h>
#include <sharingwidget/sharingwidget.h>
#include <sharingwidgetmgr/sharingwidgetmgr.h>
#include <video/mediawindowbase/mediawindowbase.h>

#include <ExtensionHost/extension.h>
#include <KvoBase/aisignals.h>
#include <KvoCamera/kvoavplayer.h>
#include <KvoTouchSupport/kvogesture.h>
#include <mole/windowhead.h>

#include <QAbstractButton>
#include <QDateTime>

namespace {

KvoAVPlayer *player(const QJsonObject &arguments)
{
    return Member::partOfWindow<KvoAVPlayer>(arguments);
}

// What the player of "window" does. frame: that the user sees of a sample clip. time: when, in ms.
const MemberCommand describePlayer("player", [](const QJsonObject &arguments) {
    KvoAVPlayer *player = ::player(arguments);
    QJsonObject state{
        {QStringLiteral("loaded"), player->isLoaded()},
        {QStringLiteral("state"), player->state()},
        {QStringLiteral("position"), player->position()},
        {QStringLiteral("repeat"), player->repeat()},
        {QStringLiteral("time"), QDateTime::currentMSecsSinceEpoch()},
    };
    const auto *window = qobject_cast<MediaWindowBase *>(Member::sharedWindow(arguments));
    state.insert(QStringLiteral("volume"), window->volume());
    if (window->getWidgetType() == SharingWidget::Video)
        state.insert(QStringLiteral("frame"), frameNumber(player->widget()->grab().toImage()));
    return state;
});

// Tells the others that the player of "window" does this, whatever it really does: "state", "position",
// "speed", "repeat" and "path" of another file. "cut": without so many bytes of the end.
const MemberCommand sendPlayer("sendPlayer", [](const QJsonObject &arguments) {
    SharingWidget *window = Member::sharedWindow(arguments);
    const QByteArray status = window->saveStatusToByteArray(MOLE::Palette);
    const int headSize = MOLE::WindowHead(status).size;
    StatusReader reader(status.mid(headSize));
    reader.int32();
    reader.int64();
    const QString path = reader.text();
    const qint64 duration = reader.int64();
    const QString thirdText = reader.text();

    StatusWriter tail;
    tail.int32(arguments.value(QStringLiteral("state")).toInt())
        .int64(arguments.value(QStringLiteral("position")).toInt())
        .text(arguments.value(QStringLiteral("path")).toString(path))
        .int64(duration)
        .text(thirdText);
    if (window->getWidgetType() == SharingWidget::Audio)
        tail.float32(float(arguments.value(QStringLiteral("speed")).toDouble(1)));
    tail.int32(arguments.value(QStringLiteral("repeat")).toInt());

    MOLE::SharingMsg message;
    message.moleName = window->getMoleName(MOLE::Palette);
    message.data = status.left(headSize) + tail.data();
    message.data.chop(arguments.value(QStringLiteral("cut")).toInt());
    emit window->sendSharingMsg(message);
    return QJsonValue();
});

// How many buttons of "window" lie on another one.
const MemberCommand overlaps("overlaps", [](const QJsonObject &arguments) {
    const SharingWidget *window = Member::sharedWindow(arguments);
    QVector<QRect> places;
    int count = 0;
    for (const QAbstractButton *button : window->findChildren<QAbstractButton *>()) {
        if (!button->isVisible() || button->window() != window->window())
            continue;
        const QRect place(button->mapTo(window, QPoint()), button->size());
        count += int(std::count_if(
            places.begin(), places.end(), [&place](const QRect &other) { return place.intersects(other); }));
        places.append(place);
    }
    return count;
});

// Moves the real pointer, for what opens below it.
const MemberCommand pointAt("pointAt", [](const QJsonObject &arguments) {
    const QWidget *widget = Member::widget(arguments);
    QCursor::setPos(widget->mapToGlobal(widget->rect().center()));
    return QJsonValue();
});

// Two fingers move over "window": "x" pixels to the right and "y" down.
const MemberCommand swipe("swipe", [](const QJsonObject &arguments) {
    KvoGesture *gesture = KvoGesture::instance();
    const int x = arguments.value(QStringLiteral("x")).toInt();
    const int y = arguments.value(QStringLiteral("y")).toInt();
    const Qt::Orientation orientation = x != 0 ? Qt::Horizontal : Qt::Vertical;
    QObject *window = Member::sharedWindow(arguments);
    emit gesture->swipeStart(window, orientation, 0, 0);
    emit gesture->swipeUpdate(window, orientation, x + y, x + y);
    emit gesture->swipeFinished(window, orientation, x + y, 0);
    return QJsonValue();
});

// The assistant is told to let it "play", or not.
const MemberCommand tellAssistant("tellAssistant", [](const QJsonObject &arguments) {
    bool ok = false;
    QString answer;
    const PlayerOP operation
        = arguments.value(QStringLiteral("play")).toBool() ? PlayerOP::Play : PlayerOP::Pause;
    emit AISignals::instance().controlPlayer(operation, CourseWareType::Document, ok, answer);
    return answer;
});

// The system plays on another sound device from now on.
const MemberCommand changeSoundDevice("changeSoundDevice", [](const QJsonObject &) {
    Extension::instance()->getObject<SharingWidgetMgr>()->reopenMediaWidget();
    return QJsonValue();
});

} // namespace
