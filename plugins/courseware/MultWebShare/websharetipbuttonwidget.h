#pragma once

#include <QWidget>

// What a button is for, in a bubble that points at it. A window of its own, which goes with its parent.
class WebShareTipButtonWidget final : public QWidget
{
public:
    WebShareTipButtonWidget(const QString &text, QWidget *parent);

    void showAt(const QWidget *button); // below it, or above where the screen ends

private:
    QWidget *const m_arrow; // upwards
};
