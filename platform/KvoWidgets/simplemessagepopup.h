#pragma once

#include <QString>

class QWidget;

// A short text over a widget, near its lower edge, that goes by itself. Without a widget it shows over
// the window that the user is in, and stays when that closes.
class SimpleMessagePopup final
{
public:
    static void popupSimpleMessage(const QString &text, int milliseconds, QWidget *over, int = 0);
    static void popupSimpleMessage(const QString &text, QWidget *over, int = 0);
};
