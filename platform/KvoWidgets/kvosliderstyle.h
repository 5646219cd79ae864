#pragma once

#include <QProxyStyle>

// Lets a slider jump to where its groove is pressed. Set it before the style sheet, and give it an owner:
// QWidget::setStyle() takes none.
class KvoSliderStyle final : public QProxyStyle
{
    Q_OBJECT

public:
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
        QStyleHintReturn *returnData) const override
    {
        if (hint == SH_Slider_AbsoluteSetButtons)
            return Qt::LeftButton;
        return QProxyStyle::styleHint(hint, option, widget, returnData);
    }
};
