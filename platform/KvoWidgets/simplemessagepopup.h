#pragma once

#include <QString>

class QWidget;

// A short text in the middle of a widget that goes by itself. Without a widget it shows on the screen.
class SimpleMessagePopup final
{
public:
    static void popupSimpleMessage(const QString &text, int milliseconds, QWidget *over, int = 0);
    static void popupSimpleMessage(const QString &text, QWidget *over, int = 0);
};
