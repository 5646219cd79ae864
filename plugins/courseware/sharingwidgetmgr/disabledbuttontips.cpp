/*
 * Explains greyed-out buttons from one event filter on the whole application, so no button has to
 * register. Tooltip requests and mouse releases are picked out of the stream of events; reason()
 * then walks up from the button to the window it belongs to and picks a text id, or null when the
 * lack of rights doesn't explain the grey. showTip adds the translated text to the button's own
 * tooltip.
 */
#include "disabledbuttontips.h"

#include "common/classroles.h"
#include "common/textid.h"
#include "livescreen/websharereceiverwidgetbase.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <QAbstractButton>
#include <QCheckBox>
#include <QComboBox>
#include <QCoreApplication>
#include <QCursor>
#include <QTabBar>
#include <QTimer>
#include <QToolTip>

namespace {

// Combo boxes and tab bars don't derive from QAbstractButton, so each needs a test of its own.
bool isButton(const QWidget *widget)
{
    return qobject_cast<const QAbstractButton *>(widget) || qobject_cast<const QComboBox *>(widget)
        || qobject_cast<const QTabBar *>(widget);
}

// Its buttons are only a picture. Who follows an activity may have a page of his own there, too.
bool isWatchedPage(const QWidget *widget)
{
    // The climb ends at the nearest receiver or at null. A null argument is allowed and gives
    // false.
    while (widget && !qobject_cast<const WebShareReceiverWidgetBase *>(widget))
        widget = widget->parentWidget();
    return widget && static_cast<const WebShareReceiverWidgetBase *>(widget)->playerWidget();
}

void showTip(const QWidget *button, const QString &reason)
{
    // A button with the tooltip "Next" shows "Next" and the reason on a second line. The rectangle
    // is in the client's coordinates; the tip goes away when the mouse leaves it.
    const QString name = button->toolTip();
    QWidget *client = button->window(); // the button's own style may not suit a tip
    QToolTip::showText(QCursor::pos(), name.isEmpty() ? reason : name + QLatin1Char('\n') + reason, client,
        QRect(button->mapTo(client, QPoint()), button->size()));
}

} // namespace

DisabledButtonTips::DisabledButtonTips(SharingWidgetMgr *manager)
    : QObject(manager)
    , m_manager(manager)
{
    // A disabled widget doesn't handle mouse events itself, but a filter on the application still
    // sees them.
    QCoreApplication::instance()->installEventFilter(this);
}

bool DisabledButtonTips::eventFilter(QObject *watched, QEvent *event)
{
    const bool isClick = event->type() == QEvent::MouseButtonRelease;
    if (!isClick && event->type() != QEvent::ToolTip)
        return false;
    // Events also go to objects that aren't widgets; the cast gives null for these, and both tests
    // below allow for it.
    auto *button = qobject_cast<QWidget *>(watched);
    const bool isOfPicture = isClick && isWatchedPage(button);
    const bool isGrey = button && !button->isEnabled() && isButton(button);
    // A watched page, too, needs a reason first; its text is then replaced by the one for
    // pictures.
    const char *id = isGrey || isOfPicture ? reason(button) : nullptr;
    if (!id)
        return false;
    if (isOfPicture)
        id = "ID_SharingWidget_OnlyWatched";

    // Waits until the release has been dealt with. With the button as context the call is dropped
    // if the button is deleted meanwhile; id points to a literal and stays valid.
    if (isClick) // which hides all tips
        QTimer::singleShot(0, button, [button, id] { showTip(button, trId(id)); });
    else
        showTip(button, trId(id));
    // A tooltip request ends here, or the plain tooltip would replace this one. A release goes on
    // to its receiver.
    return !isClick;
}

const char *DisabledButtonTips::reason(const QWidget *button) const
{
    constexpr const char *OnlyAuthorized = "ID_SharingWidget_OnlyAuthorized";
    const auto *tabs = qobject_cast<const QTabBar *>(button);
    if (tabs && tabs->tabAt(tabs->mapFromGlobal(QCursor::pos())) == tabs->currentIndex())
        return nullptr; // it shows, see Pen::onPressed()
    // The nearest enclosing window decides; windows further out are not asked.
    for (QWidget *widget = button->parentWidget(); widget; widget = widget->parentWidget()) {
        auto *window = qobject_cast<SharingWidget *>(widget);
        if (!window)
            continue;
        if (qobject_cast<const QCheckBox *>(button) && !ClassRoles::maySwitchSync())
            return "ID_SharingWidget_OnlyTeachers";
        // Else this member may read alone, and there is nothing before the first page.
        const bool isOfBar = !button->parentWidget()->isEnabled();
        // If the parent is disabled too, the whole bar is grey, not just this button. A member
        // with authority is then told about the opener, unless he may operate the window.
        if (window->getAuthority() && isOfBar && !window->canOperationWidget())
            return "ID_SharingWidget_OnlyOpener";
        // Without authority but with an enabled bar and the right to turn pages, the result is
        // null: the button is grey for another reason.
        return !window->getAuthority() && (isOfBar || !window->mayTurnPages()) ? OnlyAuthorized : nullptr;
    }
    // Reached when no window encloses the button; then it matters only if it lies in the manager
    // itself.
    return m_manager->isAncestorOf(button) && !m_manager->hasAuthority() ? OnlyAuthorized : nullptr;
}
