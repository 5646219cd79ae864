/*
 * Holds the open windows in one sorted list and answers searches from its lower or upper end. The
 * order is made in insert() alone: a window whose z-index or file id changes has to be removed
 * before and inserted again after, or the list is no longer sorted.
 */
#include "windowstack.h"

#include "common/windowids.h"
#include "sharingwidget/sharingwidget.h"

#include <QPointer>

#include <algorithm>
#include <tuple>

void WindowStack::forEach(const std::function<void(SharingWidget *)> &act, Order order) const
{
    // A copy, since act() may change the list. A deleted window turns null in it, a removed one is
    // no longer in the list, and both are passed over.
    QVector<QPointer<SharingWidget>> windows(m_sharingWidgets.begin(), m_sharingWidgets.end());
    if (order == FromTop)
        std::reverse(windows.begin(), windows.end());
    for (const auto &window : qAsConst(windows)) {
        if (m_sharingWidgets.contains(window))
            act(window);
    }
}

SharingWidget *WindowStack::find(const QString &fileId) const
{
    return lowest([&fileId](const SharingWidget *window) { return window->fileId() == fileId; });
}

SharingWidget *WindowStack::getPptVideoWidget() const
{
    return lowest(
        [](const SharingWidget *window) { return window->fileId().startsWith(WindowIds::SlideVideo); });
}

SharingWidget *WindowStack::lowest(const std::function<bool(const SharingWidget *)> &test) const
{
    const auto found = std::find_if(m_sharingWidgets.begin(), m_sharingWidgets.end(), test);
    return found == m_sharingWidgets.end() ? nullptr : *found;
}

SharingWidget *WindowStack::topmost(const std::function<bool(const SharingWidget *)> &test) const
{
    const auto found = std::find_if(m_sharingWidgets.rbegin(), m_sharingWidgets.rend(), test);
    return found == m_sharingWidgets.rend() ? nullptr : *found;
}

SharingWidget *WindowStack::topmostShown() const
{
    return topmost([](const SharingWidget *window) { return !window->getMinimum(); });
}

SharingWidget *WindowStack::frontHere() const
{
    SharingWidget *front = topmost(std::mem_fn(&QWidget::isVisible));
    // Qt keeps siblings in stacking order, the front one last, and raise() changes that without
    // touching this list. A window with another parent has index -1 and can't win.
    const QObjectList order = front && front->parent() ? front->parent()->children() : QObjectList();
    for (SharingWidget *window : m_sharingWidgets) {
        if (window->isVisible() && order.indexOf(window) > order.indexOf(front))
            front = window;
    }
    return front;
}

uint WindowStack::minZIndex() const
{
    return m_sharingWidgets.isEmpty() ? 0 : m_sharingWidgets.first()->zIndex();
}

uint WindowStack::maxZIndex() const
{
    return m_sharingWidgets.isEmpty() ? 0 : m_sharingWidgets.last()->zIndex();
}

bool WindowStack::isTopmost(const SharingWidget *window) const
{
    return !m_sharingWidgets.isEmpty() && m_sharingWidgets.last() == window;
}

void WindowStack::insert(SharingWidget *window)
{
    const auto place = [](const SharingWidget *one) {
        // With equal z-index an own page lies above other windows, because false sorts before
        // true; then the ids decide. At z-index 5, "12-7" lies below "15-3".
        return std::make_tuple(one->zIndex(), WindowIds::isOwnPage(one->fileId()), one->fileId());
    };
    const auto isBelow = [&place](const SharingWidget *one, const SharingWidget *other) {
        return place(one) < place(other);
    };
    // The binary search relies on a sorted list, and on the window having its final z-index and id
    // already.
    m_sharingWidgets.insert(
        std::lower_bound(m_sharingWidgets.begin(), m_sharingWidgets.end(), window, isBelow), window);
}
