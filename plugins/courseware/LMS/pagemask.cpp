/*
 * A grey sheet, hidden at first, that follows the size of its page through an event filter,
 * swallows mouse presses and turns a release within its bounds into a click.
 */
#include "pagemask.h"

#include <QMouseEvent>

PageMask::PageMask(QWidget *page)
    : QWidget(page)
{
    setObjectName(QStringLiteral("pageMask"));
    setAttribute(Qt::WA_StyledBackground);
    setStyleSheet(QStringLiteral("background-color:rgba(127, 127, 127, 127);"));
    setCursor(Qt::ForbiddenCursor);
    hide();
    page->installEventFilter(this);
}

bool PageMask::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        resize(parentWidget()->size());
    return QWidget::eventFilter(watched, event);
}

void PageMask::showEvent(QShowEvent *event)
{
    raise(); // the page may be newer
    QWidget::showEvent(event);
}

void PageMask::mousePressEvent(QMouseEvent *event)
{
    event->accept(); // else the page's window would be dragged
}

void PageMask::mouseReleaseEvent(QMouseEvent *event)
{
    // Qt sends the release to the widget that was pressed, also when the pointer has left it; such
    // a release is no click.
    if (rect().contains(event->pos()))
        emit clicked();
}
