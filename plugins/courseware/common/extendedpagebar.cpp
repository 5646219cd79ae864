#include "extendedpagebar.h"

#include "classroles.h"

#include <KvoBasicWidgets/extenedpageswitch.h>
#include <KvoBasicWidgets/extenedpageswitchunable.h>

#include <QEvent>

ExtendedPageBar::ExtendedPageBar(QWidget *form, QWidget *window)
    : QObject(form)
    , m_form(form)
    , m_switch(new ExtenedPageSwitch(window))
{
    m_switch->setObjectName(QStringLiteral("pageSwitch"));
    m_switch->setMinPage(1);
    form->installEventFilter(this);
    if (ClassRoles::leadsExtendedScreen())
        return;
    m_number = new ExtenedPageSwitchUnable(window);
    m_number->setObjectName(QStringLiteral("pageNumber"));
    m_number->setMinPage(1);
    m_number->setFixedSize(96, 36);
    m_switch->hide();
}

void ExtendedPageBar::setFreeRead(bool isFree)
{
    if (!follows())
        return;
    m_switch->setVisible(isFree);
    m_number->setVisible(!isFree);
    (isFree ? static_cast<QWidget *>(m_switch) : m_number)->raise();
}

void ExtendedPageBar::showPage(int page, int count)
{
    m_switch->setMaxPage(count);
    m_switch->setCurrentPage(page);
    if (m_number) {
        m_number->setMaxPage(count);
        m_number->setCurrentPage(page);
    }
}

void ExtendedPageBar::place()
{
    constexpr int Margin = 28;
    const int left = follows() ? (m_form->width() - m_switch->width()) / 2 : Margin;
    const QPoint corner(left, m_form->height() - m_switch->height() - Margin);
    m_switch->move(corner);
    if (m_number)
        m_number->move(corner);
}

bool ExtendedPageBar::eventFilter(QObject *watched, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        place();
    return QObject::eventFilter(watched, event);
}
