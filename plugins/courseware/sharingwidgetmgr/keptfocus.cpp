/*
 * Shields a text from changes of focus by swallowing its focus events between constructor and
 * destructor. At the end it gets the keys back or, if covered, learns that it has lost them.
 */
#include "keptfocus.h"

#include <KvoUtils/textwithkeys.h>

#include <QCoreApplication>
#include <QFocusEvent>
#include <QWidget>

KeptFocus::KeptFocus(const QWidget *window)
{
    QWidget *focused = window->focusWidget();
    if (!textWithKeys(focused))
        return;
    m_text = focused;
    m_text->installEventFilter(this);
}

KeptFocus::~KeptFocus()
{
    if (!m_text)
        return;
    const bool isCovered = !m_text->isVisible(); // by another window
    if (!isCovered)
        m_text->setFocus();
    // After setFocus(), whose event is to be swallowed too, and before the one below, which has to
    // arrive.
    m_text->removeEventFilter(this);
    if (isCovered) {
        QFocusEvent left(QEvent::FocusOut, Qt::OtherFocusReason);
        QCoreApplication::sendEvent(m_text, &left);
    }
}

bool KeptFocus::eventFilter(QObject *, QEvent *event)
{
    return event->type() == QEvent::FocusIn || event->type() == QEvent::FocusOut;
}
