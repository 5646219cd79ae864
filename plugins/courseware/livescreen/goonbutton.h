#pragma once

#include "common/textid.h"

#include <QPushButton>

// "Go on here": who presses it takes over the page that another member shows, or has shown.
inline QPushButton *newGoOnButton(QWidget *parent)
{
    auto *button = new QPushButton(trId("ID_LiveScreen_GoOn"), parent);
    button->setStyleSheet(QStringLiteral(
        "QPushButton {padding: 2px 12px; background: #31518F; border: none; border-radius: 3px;"
        " color: white; font-size: 12px;} QPushButton:hover {background: #3D64B0;}"));
    return button;
}
