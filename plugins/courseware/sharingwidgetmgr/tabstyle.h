#pragma once

#include <QIcon>
#include <QProxyStyle>

// Writes the titles of the tabs from the start of their tab, beside the icon.
class TabStyle final : public QProxyStyle
{
    Q_OBJECT

public:
    void drawItemText(QPainter *painter, const QRect &rect, int flags, const QPalette &palette, bool enabled,
        const QString &text, QPalette::ColorRole textRole) const override;
};

// Full for the current tab, dimmed for the others.
QIcon tabIcon(const QString &svgPath, double deviceRatio);
