/*
 * Translates between the pixels of a scroll bar and a position in pages, keeping the exact
 * position where the bar can only hold a rounded one.
 */
#include "boardpages.h"

#include <QScrollBar>

BoardPages::BoardPages(QScrollBar &scrollBar)
    : m_scrollBar(scrollBar)
{
    connect(&scrollBar, &QScrollBar::valueChanged, this, &BoardPages::follow);
}

void BoardPages::turnTo(double page)
{
    m_scrollBar.setValue(qRound(page * m_pageHeight));
}

void BoardPages::release(double pageHeight)
{
    m_pageHeight = pageHeight;
    turnTo(m_current);
    m_isHeld = false;
    follow(); // there may be fewer pages now
}

void BoardPages::follow()
{
    // The bar only knows whole pixels.
    const auto isAt = [this](double page) { return qRound(page * m_pageHeight) == m_scrollBar.value(); };
    if (m_isHeld || isAt(m_current))
        return;

    const double page = m_scrollBar.value() / m_pageHeight;
    // At a page height of 100.4, page 1 puts the bar at 100, which divides to 0.996 and is taken
    // as 1 again.
    m_current = isAt(qRound(page)) ? qRound(page) : page;
    emit currentChanged(m_current);
}
