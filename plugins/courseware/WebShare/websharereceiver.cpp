/*
 * Builds the watching side of a shared page: a player with the window's board on it, and an offer
 * to take the page over.
 */
#include "WebShare/websharereceiver.h"

#include "WebShare/websharewidget/websharewidget.h"

#include <QVBoxLayout>

WebShareReceiver::WebShareReceiver(WebShareWidget *window, QWidget *parent)
    : WebShareReceiverWidgetBase(parent)
    , m_window(window)
{
    QWidget *player = initPlayer(new QVBoxLayout(this));
    window->createWebWhiteBoard(player);
    player->show();
    offerToGoOn([window] { return window->mayTakeOver(); }, [window] { window->takeOver(); }, true);
}

void WebShareReceiver::adjustWhiteBoard()
{
    // The board belongs to the window, which may be destroyed first; the guarded pointer is null
    // then.
    if (m_window)
        m_window->fitBoard(pictureRect());
}
