/*
 * A label that shows the current page and the last one; each setter stores its value and writes
 * the text anew, so their order doesn't matter.
 */
#include "extenedpageswitchunable.h"

ExtenedPageSwitchUnable::ExtenedPageSwitchUnable(QWidget *parent)
    : QLabel(parent)
{
    setAlignment(Qt::AlignCenter);
    setStyleSheet("color: white; background: rgba(20, 22, 28, 204); border-radius: 18px; font-size: 14px;");
}

void ExtenedPageSwitchUnable::setMinPage(int page)
{
    m_min = page;
    showPage();
}

void ExtenedPageSwitchUnable::setMaxPage(int page)
{
    m_max = page;
    showPage();
}

void ExtenedPageSwitchUnable::setCurrentPage(double page)
{
    m_current = int(page);
    showPage();
}

void ExtenedPageSwitchUnable::showPage()
{
    // qMax keeps the limits of qBound in order while the maximum is still unset: with minimum 1
    // and the rest 0 it shows "1 / 0".
    setText(QString("%1 / %2").arg(qBound(m_min, m_current, qMax(m_min, m_max))).arg(m_max));
}
