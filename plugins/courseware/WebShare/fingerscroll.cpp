/*
 * Turns two-finger swipes on the board into wheel events for the page below it. The router decides
 * through follow() whether the board holds the swipe gestures, and scroll() builds and sends one
 * event for each movement that isn't zero.
 */
#include "WebShare/fingerscroll.h"

#include "common/boardinputrouter.h"

#include <KvoTouchSupport/kvogesture.h>
#include <KvoWidgets/kvowebview.h>

#include <QApplication>
#include <QWheelEvent>

FingerScroll::FingerScroll(QWidget *board, KvoWebView *page, BoardInputRouter *router)
    : QObject(board)
    , m_board(board)
    , m_page(page)
{
    connect(router, &BoardInputRouter::routed, this, &FingerScroll::follow);
    const auto onSwipe = [this](QObject *target, Qt::Orientation orientation, int, int movement) {
        scroll(target, orientation, movement);
    };
    connect(KvoGesture::instance(), &KvoGesture::swipeStart, this, onSwipe);
    connect(KvoGesture::instance(), &KvoGesture::swipeUpdate, this, onSwipe);
    // The signal tells only of later changes, so the present state is applied here.
    follow(router->isForPage());
}

void FingerScroll::follow(bool toPage)
{
    for (const KvoGesture::Type swipe : {KvoGesture::HorizontalSwipe, KvoGesture::VerticalSwipe}) {
        if (toPage)
            KvoGesture::ungrab(m_board, swipe);
        else
            KvoGesture::grab(m_board, swipe);
    }
}

void FingerScroll::scroll(QObject *target, Qt::Orientation orientation, int movement)
{
    QWidget *page = m_page ? m_page->renderPage() : nullptr;
    // The gesture object is shared, so swipes on other widgets are dropped here.
    if (target != m_board || !page || movement == 0)
        return;
    const QPoint way = orientation == Qt::Vertical ? QPoint(0, movement) : QPoint(movement, 0);
    const QPoint centre = KvoGesture::instance()->centre();
    // The browser reckons in lines of the wheel.
    constexpr double PixelsPerLine = 100.0 / 3;
    // With 3 lines a step this is 120 / 100 = 1.2, so a movement of 50 pixels becomes an angle of
    // 60.
    const double perPixel
        = QWheelEvent::DefaultDeltasPerStep / (PixelsPerLine * QApplication::wheelScrollLines());
    QWheelEvent wheel(page->mapFromGlobal(centre), centre, way, way * perPixel, Qt::NoButton, Qt::NoModifier,
        Qt::NoScrollPhase, false);
    QCoreApplication::sendEvent(page, &wheel);
}
