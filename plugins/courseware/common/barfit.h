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

// Else a layout within the bar goes on counting what has just been hidden there.
inline void measureAgain(QLayout *layout)
{
    for (int i = 0; i < layout->count(); ++i) {
        if (QLayout *part = layout->itemAt(i)->layout())
            measureAgain(part);
    }
    layout->invalidate();
}

// Shows of the controls what the bar has room for beside its other ones, the most needed first.
inline void fitBar(QLayout *bar, const QVector<BarControl> &controls)
{
    // A control that comes or goes may change the bar's width, for which its owner would fit it again.
    static const QLayout *fitting = nullptr;
    if (fitting == bar)
        return;
    const QScopedValueRollback<const QLayout *> guard(fitting, bar);

    // The bar is measured at once, not with the next event.
    const auto setVisible = [bar](QWidget *widget, bool visible) {
        widget->setVisible(visible);
        measureAgain(widget->parentWidget()->layout());
        widget->parentWidget()->updateGeometry();
        measureAgain(bar);
    };
    for (const BarControl &control : controls)
        setVisible(control.widget, false);
    for (const BarControl &control : controls) {
        setVisible(control.widget, control.isWanted && !(control.beside && control.beside->isHidden()));
        if (bar->minimumSize().width() > bar->parentWidget()->width())
            setVisible(control.widget, false);
    }
}
