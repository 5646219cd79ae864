/*
 * Sets background and fixed height of widgets through one shared object without any state; a null
 * widget is skipped.
 */
#include "kvowidgetshadowradiusmgr.h"

#include <QWidget>

KvoWidgetShadowRadiusMgr *KvoWidgetShadowRadiusMgr::instance()
{
    static KvoWidgetShadowRadiusMgr manager;
    return &manager;
}

void KvoWidgetShadowRadiusMgr::setWidgetBackground(
    QWidget *widget, const QString &color, bool withObjectName) const
{
    if (!widget || color.isEmpty())
        return;
    // The name "bar" and the colour "red" give "QWidget#bar{  background: red; }", which matches
    // only widgets with that object name.
    const QString name = withObjectName ? QLatin1Char('#') + widget->objectName() : QString();
    widget->setStyleSheet(
        QStringLiteral("QWidget") + name + QStringLiteral("{  background: ") + color + QStringLiteral("; }"));
}

void KvoWidgetShadowRadiusMgr::setWidgetFixedHeight(QWidget *widget, int height) const
{
    if (widget)
        widget->setFixedHeight(height);
}
