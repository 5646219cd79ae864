#pragma once

#include <QString>

class QWidget;

// Gives window bars their colour and height.
class KvoWidgetShadowRadiusMgr final
{
public:
    static KvoWidgetShadowRadiusMgr *instance();

    // Replaces the style sheet. Without the object name the colour also reaches every child. An empty colour
    // changes nothing.
    void setWidgetBackground(QWidget *widget, const QString &color, bool withObjectName) const;
    void setWidgetFixedHeight(QWidget *widget, int height) const;

private:
    KvoWidgetShadowRadiusMgr() = default;
};
