#include "simplemessagepopup.h"

#include "balloontipinroom.h"

#include <QApplication>
#include <QScreen>

namespace {

constexpr int BottomDistance = 64; // above the bar that most windows have there

// Of the window that the user looks at: on a large screen nobody reads what is far away from it.
QRect placeOnScreen()
{
    const QWidget *window = QApplication::activeWindow();
    while (window && window->isModal() && window->parentWidget()) // a question over it
        window = window->parentWidget()->window();
    const QRect screen = (window ? window->screen() : QGuiApplication::primaryScreen())->availableGeometry();
    return window ? window->geometry() & screen : screen;
}

} // namespace

void SimpleMessagePopup::popupSimpleMessage(const QString &text, int milliseconds, QWidget *over, int)
{
    auto *popup = new BalloonTipInRoom(over, milliseconds);
    popup->setText(text, Qt::PlainText);
    popup->setTopmost();
    popup->setPositionFunction([popup, over] {
        const QRect place = over ? over->rect() : placeOnScreen();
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
