// Where the classroom's window has its drawing tools and its cloud disk, and how the tools make way for
// courseware.

#include "classroomwindow.h"

#include "boardpalette.h"
#include "classboard.h"
#include "classroomarea.h"
#include "clouddiskpanel.h"
#include "seatstrip.h"
#include "toast.h"

#include <LessonRoom/decoration.h>

namespace {

// Between the client's panels, and beside them.
constexpr int Gap = 16;
constexpr int Edge = 12;
constexpr int LowestDisk = 360; // where there is room for it

// Where something of that size lies at the right end of the row.
QPoint endOf(const QRect &row, const QSize &size)
{
    return {row.right() - size.width() - Edge, row.center().y() - size.height() / 2};
}

} // namespace

void ClassroomWindow::arrangePanels()
{
    const QRect room = m_area->boundingRect();
    const QRect seats(0, 0, room.width(), room.top()); // empty while they are hidden
    if (RestoreButton *button = m_courseware->restoreButton())
        button->setShelf(seats);

    const bool isOverSeats = isPaletteOverSeats();
    const QPoint home = isOverSeats ? endOf(seats, m_palette->size()) : homeOfPalette();
    m_palette->place(m_area->rect(), home);
    const bool isBelowTools = Decoration::isElectronicMode() && !isOverSeats;
    const int top = isBelowTools
        ? home.y() + m_palette->height()
        : m_board->y() + m_board->barHeight(); // the seats have names and buttons, the board has tabs
    m_toast->setTop(m_area->y() + top + 8);
    const bool isOnSeats = !m_palette->isHidden() && m_palette->geometry().intersects(seats);
    m_area->seatStrip()->setCovered(isOnSeats ? seats.width() - m_palette->x() + Edge : 0);

    QRect besidePalette = room.adjusted(0, Edge, -Edge, -Gap);
    if (home.y() > room.center().y())
        besidePalette.setBottom(home.y() - Edge);
    else if (!isOverSeats)
        besidePalette.setTop(home.y() + m_palette->height() + Edge);
    if (besidePalette.height() < LowestDisk)
        besidePalette.setTop(qMax(Edge, besidePalette.bottom() - LowestDisk)); // over the seats
    m_cloudDisk->setGeometry(besidePalette.right() - m_cloudDisk->width(), besidePalette.top(),
        m_cloudDisk->width(), besidePalette.height());
}

QPoint ClassroomWindow::homeOfPalette() const
{
    constexpr int RestoreButtonEnd = 88; // it is down there while there are no seats
    constexpr int CoursewareBar = 28; // of a window in full screen
    const QRect room = m_area->boundingRect();
    const QSize size = m_palette->size();
    const int left = m_area->isSeatAreaVisible() ? Edge : RestoreButtonEnd;
    const int x = isFilled() ? endOf(room, size).x() : qMax(left, room.center().x() - size.width() / 2);
    if (Decoration::isElectronicMode()) // the windows have their bars below
        return {x, room.top() + m_board->barHeight() + Gap};
    return {x, room.bottom() - size.height() - (isFilled() ? CoursewareBar + 8 : Gap)};
}

void ClassroomWindow::makeWayFor(const QPoint &pressed)
{
    const QPoint point = m_area->mapFromGlobal(pressed);
    const bool isOnSeats = m_area->rect().contains(point) && point.y() < m_area->boundingRect().top();
    const bool isOnPalette = m_palette->geometry().contains(point);
    const bool isOnWindow = m_area->hasWindowUnder(QRect(point, QSize(1, 1)));
    if (!isOnPalette)
        m_isInWindow = isOnWindow;
    const bool isBeside = !isOnPalette && (isPaletteOverSeats() || isOnWindow);
    if (isBeside && (!isOnSeats || isPaletteHidingSeats())) // else they would move away below the mouse
        foldIdlePalette();
}

void ClassroomWindow::makeWayFor(const QWidget &window)
{
    if (!window.isVisible())
        return;
    if (&window == manager())
        unfoldPalette(); // its place beside a full screen is another one
    else if (window.geometry().intersects(m_palette->geometry()))
        foldIdlePalette();
}

// Once no courseware is in sight.
void ClassroomWindow::bringToolsBack()
{
    if (!m_area->hasWindowUnder(m_area->boundingRect()))
        unfoldPalette();
}

// But not over courseware, unless somebody draws there. Who draws with the tools aside has them there until
// their usual place is free.
void ClassroomWindow::unfoldPalette()
{
    const QRect usualPlace(homeOfPalette(), m_palette->size());
    m_isPaletteAside &= m_palette->isDrawing() && m_area->hasWindowUnder(usualPlace);
    m_palette->setFolded(false);
    foldIdlePalette();
}

void ClassroomWindow::foldIdlePalette()
{
    if (!canFoldPalette() || (m_palette->isDrawing() && !isPaletteHidingSeats()))
        return;
    m_isPaletteAside = true;
    m_palette->setFolded(true);
}

// Whether it lies on the courseware, or on the seats.
bool ClassroomWindow::canFoldPalette() const
{
    return m_palette->isVisible() && !m_palette->isFolded()
        && (isFilled() || isPaletteOverSeats() || m_area->hasWindowUnder(m_palette->geometry()));
}

bool ClassroomWindow::isPaletteOverSeats() const
{
    return (isFilled() || m_isPaletteAside) && m_area->isSeatAreaVisible();
}

bool ClassroomWindow::isPaletteHidingSeats() const
{
    return m_palette->y() < m_area->boundingRect().top() // unless the user has moved it
        && !m_area->seatStrip()->hasRoomBeside(m_palette->width() + Edge);
}
