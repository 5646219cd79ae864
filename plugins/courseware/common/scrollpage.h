#pragma once

#include <BrowserControl/qcefwebpage.h>

#include <QWheelEvent>

// Turns the wheel over the middle of a page, as the buttons of a presenter pen do. Notches above 0 lead up.
inline void scrollPage(QCefWebPage *page, int notches)
{
    const QWidget *view = page->view();
    const QPoint centre = view->rect().center();
    QWheelEvent event(centre, view->mapToGlobal(centre), QPoint(), QPoint(0, 120 * notches), Qt::NoButton,
        Qt::NoModifier, Qt::NoScrollPhase, false);
    page->wheelEvent(&event);
}
