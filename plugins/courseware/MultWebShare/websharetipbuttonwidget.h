#pragma once

#include <QWidget>

// What a button is for, in a bubble that points up at it. A window of its own, which goes with its parent.
class WebShareTipButtonWidget final : public QWidget
{
public:
    WebShareTipButtonWidget(const QString &text, QWidget *parent);

    void showBelow(const QWidget *button);
};
