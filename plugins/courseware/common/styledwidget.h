#pragma once

#include <QPainter>
#include <QStyleOption>
#include <QWidget>

// Base of widgets with a class of their own that take their background from a style sheet.
class StyledWidget : public QWidget
{
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent *) override
    {
        QStyleOption option;
        option.initFrom(this);
        QPainter painter(this);
        style()->drawPrimitive(QStyle::PE_Widget, &option, &painter, this);
    }
};
