#pragma once

#include "common/styledwidget.h"

// The strip of the board's tools. It lets the board through a little while the pointer is over it.
class PainterToolWidget final : public StyledWidget
{
    Q_OBJECT

public:
    explicit PainterToolWidget(QWidget *parent);

protected:
    void enterEvent(QEvent *event) override;
    void leaveEvent(QEvent *event) override;

private:
    void setOpacity(int alpha); // up to 255
};
