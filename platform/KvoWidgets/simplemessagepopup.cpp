#include "simplemessagepopup.h"

#include "balloontipinroom.h"

#include <QGuiApplication>
#include <QScreen>

static constexpr int BottomDistance = 64; // above the bar that most windows have there

void SimpleMessagePopup::popupSimpleMessage(const QString &text, int milliseconds, QWidget *over, int)
{
    auto *popup = new BalloonTipInRoom(over, milliseconds);
    popup->setText(text, Qt::PlainText);
    popup->setTopmost();
    popup->setPositionFunction([popup, over] {
        const QRect place = over ? over->rect() : QGuiApplication::primaryScreen()->availableGeometry();
        QRect box = popup->rect();
        box.moveCenter(place.center());
        // Questions and what the message speaks of lie further up.
        box.moveBottom(qMax(box.bottom(), place.bottom() - BottomDistance));
        popup->move(box.topLeft());
    });
    popup->show();
}

void SimpleMessagePopup::popupSimpleMessage(const QString &text, QWidget *over, int)
{
    popupSimpleMessage(text, 4000, over);
}
