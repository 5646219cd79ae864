#pragma once

#include "livescreen/websharereceiverwidgetbase.h"

class WebShareWidget;

// The page of another member, in the window with one shared page.
class WebShareReceiver final : public WebShareReceiverWidgetBase
{
    Q_OBJECT

public:
    WebShareReceiver(WebShareWidget *window, QWidget *parent);

protected:
    void adjustWhiteBoard() override;

private:
    const QPointer<WebShareWidget> m_window;
};
