#pragma once

#include "WebShare/webshareqrcodewidget.h"

// The bubble of the browser in which students practise.
class MultWebShareQRCodeWidget final : public WebShareQRCodeWidget
{
    Q_OBJECT

public:
    MultWebShareQRCodeWidget(QWidget *parent, int placement);
};
