#pragma once

#include <QIcon>
#include <QProxyStyle>

// Writes the titles of the tabs from the start of their tab, beside the icon. A press chooses no tab by
// itself: which one is in front is the class's, so the manager chooses it.
class TabStyle final : public QProxyStyle
{
    Q_OBJECT

public:
    void drawItemText(QPainter *painter, const QRect &rect, int flags, const QPalette &palette, bool enabled,
        const QString &text, QPalette::ColorRole textRole) const override;
    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *widget,
        QStyleHintReturn *returnData) const override;
};

// Full for the current tab, dimmed for the others.
QIcon tabIcon(const QString &svgPath, double deviceRatio);
