/*
 * Places and raises a window without a manager, and decides which surroundings a pointer leads to:
 * the pooled object while it lives, else one empty room that all pointers share.
 */
#include "windowsurroundings.h"

#include "sharingwidget.h"

#include <ExtensionHost/extension.h>

void WindowSurroundings::showWidgetOnCreate(SharingWidget *window)
{
    moveSharingWidget(window, false);
    window->show();
}

void WindowSurroundings::moveSharingWidget(QWidget *widget, bool)
{
    // The margins join after scaling, so toReal leaves them alone. Other widgets are ignored.
    if (auto *window = qobject_cast<SharingWidget *>(widget))
        window->setGeometry(
            toReal(window->area()).marginsAdded(window->windowMargin() + window->shadowMargin()));
}

void WindowSurroundings::changeZIndexOfWidget(SharingWidget *window, uint zIndex)
{
    window->setZIndex(zIndex);
}

SurroundingsPointer::SurroundingsPointer()
    : m_surroundings(Extension::instance()->getObject<WindowSurroundings>())
    , m_object(dynamic_cast<QObject *>(m_surroundings))
{ }

WindowSurroundings *SurroundingsPointer::operator->() const
{
    static WindowSurroundings emptyRoom;
    return m_object ? m_surroundings : &emptyRoom;
}
