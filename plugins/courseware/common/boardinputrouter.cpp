#include "boardinputrouter.h"

#include <BrowserControl/qcefwebview.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoTouchSupport/kvotouch.h>

#include <QApplication>
#include <QDebug>
#include <QWindow>

BoardInputRouter::BoardInputRouter(KvoPainterBase::KvoPainter *board, QObject *parent)
    : QObject(parent)
    , m_board(board)
{
    connect(board, &KvoPainterBase::KvoPainter::boardToolNewChanged, this, [this] {
        route();
        emit routed(isForPage());
    });
    connect(KvoTouch::instance(), &KvoTouch::touchBegin, this, &BoardInputRouter::routeTouch);
    connect(
        KvoTouch::instance(), &KvoTouch::mousePressed, this, [this](QWindow *, const QPoint &, bool byTouch) {
            if (!byTouch && KvoTouch::instance()->deviceType() != KvoTouch::WritingFrame)
                letThrough(isForPage());
        });
}

void BoardInputRouter::setPage(QCefWebView *page)
{
    m_page = page;
    route();
}

bool BoardInputRouter::isForPage() const
{
    return m_board && m_board->boardMode() == 0;
}

void BoardInputRouter::route()
{
    if (!m_board)
        return;
    const bool toPage = isForPage();
    letThrough(toPage);
    if (m_page)
        m_page->setAcceptTouchEvents(toPage);

    QWidget *target = toPage && m_page ? m_page->renderPage() : nullptr;
    m_board->setFocusProxy(target);
    if (target)
        m_board->setEventTarget(target);
    else
        m_board->clearEventTarget();
}

void BoardInputRouter::routeTouch(const QPoint &globalPos)
{
    const QWidget *touched = QApplication::widgetAt(globalPos);
    if (!m_board || !m_page || !touched || (touched != m_page && !m_page->isAncestorOf(touched)))
        return;

    // A fine tip writes. A finger on a stroke may want to take it.
    const bool isThin = KvoTouch::instance()->isThinTouch();
    const bool wantsPage = isForPage() || (m_isAlwaysOfPage && m_isAlwaysOfPage(globalPos));
    m_page->setAcceptTouchEvents(wantsPage && !isThin && !m_board->hasItemAt(globalPos));
    letThrough(isForPage() && !isThin);
}

void BoardInputRouter::letThrough(bool through)
{
    if (!m_board) {
        qInfo() << "whiteBoare is nullptr";
        return;
    }
    qInfo() << "transparent:" << through;
    m_board->setAttribute(Qt::WA_TransparentForMouseEvents, through);
}
