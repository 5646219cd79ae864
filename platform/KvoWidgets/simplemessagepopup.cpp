#include "simplemessagepopup.h"

#include "balloontipinroom.h"

#include <QGuiApplication>
#include <QScreen>

void SimpleMessagePopup::popupSimpleMessage(const QString &text, int milliseconds, QWidget *over, int)
{
    auto *popup = new BalloonTipInRoom(over, milliseconds);
    popup->setText(text, Qt::PlainText);
    popup->setTopmost();
    popup->setPositionFunction([popup, over] {
        const QRect place = over ? over->rect() : QGuiApplication::primaryScreen()->availableGeometry();
        popup->move(place.center() - popup->rect().center());
    });
    popup->show();
}

void SimpleMessagePopup::popupSimpleMessage(const QString &text, QWidget *over, int)
{
    popupSimpleMessage(text, 2000, over);
}
