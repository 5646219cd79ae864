#include "MultWebShare/multwebshareqrcodewidget.h"

MultWebShareQRCodeWidget::MultWebShareQRCodeWidget(QWidget *parent, int placement)
    : WebShareQRCodeWidget(parent,
        placement == BelowButton ? Look{"MultWebShareQRCodeWidget", 179, {10, 10, 10, 15}, "bubble_down"}
                                 : Look{"MultWebShareQRCodeWidget_Down", 180, {10, 20, 10, 6}, "bubble"})
{ }
