#pragma once

#include <QLayout>
#include <QScopedValueRollback>
#include <QVector>
#include <QWidget>

// A control of a window's bar and whether it is wanted there now.
struct BarControl
{
    QWidget *widget;
    bool isWanted;
    const QWidget *beside = nullptr; // for a line that goes with this one
};

// Shows of the controls what the bar has room for beside its other ones, the most needed first.
inline void fitBar(const QLayout *bar, const QVector<BarControl> &controls)
{
    // A control that comes or goes may change the bar's width, for which its owner would fit it again.
    static const QLayout *fitting = nullptr;
    if (fitting == bar)
        return;
    const QScopedValueRollback<const QLayout *> guard(fitting, bar);

    const auto setVisible = [](QWidget *widget, bool visible) {
        widget->setVisible(visible);
        widget->parentWidget()->updateGeometry(); // now, since the bar is measured at once
    };
    for (const BarControl &control : controls)
        setVisible(control.widget, false);
    for (const BarControl &control : controls) {
        setVisible(control.widget, control.isWanted && !(control.beside && control.beside->isHidden()));
        if (bar->minimumSize().width() > bar->parentWidget()->width())
            setVisible(control.widget, false);
    }
}
