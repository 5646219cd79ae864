/*
 * Follows the mouse events of one hand, finger or pen, and decides which widget it draws on.
 * work() gives each event to draw() and then notes kind, place and window; the queries answer from
 * these and from what the last press has set. After stop() the hand counts as a palm and draws
 * nothing until it presses anew.
 */
#include "firsthand.h"

#include "handevent.h"
#include "handtarget.h"
#include "lastwriter.h"

#include <QApplication>
#include <QMouseEvent>

#include <utility>

namespace {

constexpr int Together = 300; // ms, at most, between two fingers of a gesture

} // namespace

FirstHand::FirstHand(LastWriter &writer)
    : m_writer(writer)
{ }

bool FirstHand::work(QWindow *window, const QMouseEvent &event, bool isPen)
{
    const bool isUsed = draw(event);
    if (event.buttons() == Qt::NoButton)
        m_kind = None;
    else
        m_kind = isPen ? Pen : Finger;
    m_place = event.globalPos();
    m_window = window;
    return isUsed;
}

bool FirstHand::draw(const QMouseEvent &event)
{
    const QWidget *menu = QApplication::activePopupWidget();
    const QPoint place = event.globalPos();
    const bool isPress = event.type() == QEvent::MouseButtonPress;
    if (isPress) {
        m_start = place;
        m_sincePress.start();
        m_isPalm = false;
        m_pressed = targetAt(place);
        m_beginsBesideMenu = menu && m_writer.goesOnAt(place);
        const bool draws = isBoard(m_pressed) && (!menu || m_beginsBesideMenu);
        m_drawnOn = draws ? QApplication::widgetAt(place) : nullptr;
        if (!draws)
            m_writer.pressBeside(place);
    } else if (event.type() == QEvent::MouseMove && event.buttons() == Qt::NoButton) {
        m_drawnOn = nullptr;
        return menu && m_writer.goesOnAt(place); // it would close its submenus, as if the mouse had left it
    }
    if (!m_drawnOn)
        return false;
    if (!isPress)
        m_writer.writeAt(place);
    // An open menu takes the mouse, so the widget gets the event from here, also when the menu has
    // opened in the middle of a stroke.
    if (m_beginsBesideMenu || (menu && !isPress))
        sendMouse(m_drawnOn, event.type(), place);
    return m_beginsBesideMenu;
}

bool FirstHand::isDown() const
{
    return m_kind != None && hearsOfReleases(m_window);
}

bool FirstHand::isAt(const QPoint &globalPos) const
{
    return m_kind != None && areOfOneHand(globalPos, m_place);
}

bool FirstHand::mayBePalm() const
{
    return isFingerDown() && (m_isPalm || (m_drawnOn && !isFarFrom(m_start, m_place)));
}

bool FirstHand::isResting() const
{
    // A finger that has stayed near its start for 301 ms rests; at 300 it may still begin a
    // gesture.
    return mayBePalm() && m_sincePress.elapsed() > Together;
}

void FirstHand::stop()
{
    // Cancels once for each press. The flag also keeps mayBePalm() true while the finger is down,
    // though m_drawnOn is cleared next.
    if (std::exchange(m_isPalm, true))
        return;
    m_drawnOn = nullptr;
    HandEvent cancel(HandEvent::First, HandEvent::Cancel, m_place);
    QCoreApplication::sendEvent(m_pressed, &cancel);
}

QWidget *FirstHand::board() const
{
    return isDown() ? m_drawnOn : nullptr;
}

bool FirstHand::isMenuBesideDrawing(const QObject *object) const
{
    return m_drawnOn && object == QApplication::activePopupWidget();
}
