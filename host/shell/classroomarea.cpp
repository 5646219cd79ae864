/*
 * Lays out the room below the menu bar and keeps the shared windows in order there. A change of
 * size or of the seats first emits aboutToResize(), then goes through arrange(), which places
 * seats and board and emits boundingRectChanged(), and ends with a signal that the change is done.
 * Windows come in by take() and are watched through eventFilter(), which turns their moves and
 * hides into signals. take() leaves a new window in front of the bars until stack() raises them
 * again.
 */
#include "classroomarea.h"

#include "mainmenubar.h"
#include "seatstrip.h"

#include <QEvent>

ClassroomArea::ClassroomArea(MainMenuBar *menuBar, QWidget *parent)
    : ClassroomInterface(parent)
    , m_menuBar(menuBar)
    , m_seats(new SeatStrip(this))
{
    setObjectName(QStringLiteral("classroomArea"));
    connect(m_menuBar, &MainMenuBar::seatsToggled, this, &ClassroomArea::setSeatsVisible);
}

// What the seats leave free: with them hidden it starts at 0 and has the full height. The board
// doesn't follow this, see arrange().
QRect ClassroomArea::boundingRect() const
{
    const int top = isSeatAreaVisible() ? SeatStrip::heightFor(width()) : 0;
    return QRect(0, top, width(), height() - top);
}

bool ClassroomArea::isSeatAreaVisible() const
{
    return !m_seats->isHidden();
}

void ClassroomArea::setSeatsVisible(bool visible)
{
    if (isSeatAreaVisible() == visible)
        return;

    // Comes before anything moves, so that listeners still find the old boundingRect().
    emit aboutToResize();
    m_seats->setVisible(visible);
    arrange();
    emit seatsVisibleChanged(SeatStrip::Height, visible);
}

void ClassroomArea::addBar(QWidget *bar)
{
    m_bars.append(bar);
    bar->raise();
}

void ClassroomArea::setBoard(QWidget *board)
{
    m_board = board;
    board->lower();
    arrange();
}

void ClassroomArea::take(QWidget *window)
{
    if (window->parentWidget() == this)
        return;

    const QRect place = window->geometry(); // a new parent would move it to the corner
    window->setParent(this);
    window->setGeometry(place);
    follow(window);
}

void ClassroomArea::stack(const QVector<QWidget *> &windows)
{
    // children() has the stacking order, the lowest first, and raise() puts a child last. So the
    // two lists can be compared as they are: if B, A is wanted and A, B is there, raising B and
    // then A gives it.
    QVector<QWidget *> present;
    for (QObject *child : children()) {
        auto *widget = qobject_cast<QWidget *>(child);
        if (widget && windows.contains(widget))
            present.append(widget);
    }
    QVector<QWidget *> wanted;
    std::copy_if(windows.cbegin(), windows.cend(), std::back_inserter(wanted),
        [this](const QWidget *window) { return window && window->parentWidget() == this; });
    if (present != wanted) {
        for (QWidget *window : qAsConst(wanted))
            window->raise();
    }
    raiseBars();
}

bool ClassroomArea::hasWindowUnder(const QRect &place) const
{
    const auto isCovered = [&](const QObject *child) {
        const auto *widget = qobject_cast<const QWidget *>(child);
        const bool isInClassroom = widget && widget->isVisible() && !widget->isWindow()
            && !widget->testAttribute(Qt::WA_TransparentForMouseEvents); // a picture that flies past
        return isInClassroom && widget != m_board && widget != m_seats
            && !m_bars.contains(const_cast<QWidget *>(widget)) && widget->geometry().intersects(place);
    };
    return std::any_of(children().begin(), children().end(), isCovered);
}

bool ClassroomArea::eventFilter(QObject *watched, QEvent *event)
{
    const bool isPlaced
        = event->type() == QEvent::Move || event->type() == QEvent::Resize || event->type() == QEvent::Show;
    auto *window = qobject_cast<QWidget *>(watched);
    if (isPlaced && window && window->parentWidget() == this && window->isVisible())
        emit windowPlaced(window);
    else if (event->type() == QEvent::Hide)
        emit windowHidden();
    return ClassroomInterface::eventFilter(watched, event);
}

void ClassroomArea::resizeEvent(QResizeEvent *event)
{
    emit aboutToResize();
    ClassroomInterface::resizeEvent(event);
    arrange();
    emit resized();
}

void ClassroomArea::arrange()
{
    m_seats->setGeometry(0, 0, width(), SeatStrip::heightFor(width()));
    if (m_board) // as high without the seats: what is written lowest shows for all
        m_board->setGeometry(rect().adjusted(0, SeatStrip::heightFor(width()), 0, 0));
    emit boundingRectChanged(boundingRect());
}

void ClassroomArea::raiseBars()
{
    // A bar that was deleted has left a null pointer here, which must go before the loop calls
    // raise().
    m_bars.removeAll(nullptr);
    for (QWidget *bar : qAsConst(m_bars))
        bar->raise();
}
