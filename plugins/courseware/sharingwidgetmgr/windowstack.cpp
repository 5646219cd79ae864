#include "windowstack.h"

#include "sharingwidget/sharingwidget.h"

#include <algorithm>

SharingWidget *WindowStack::find(const QString &fileId) const
{
    const auto found = std::find_if(m_windows.begin(), m_windows.end(),
        [&fileId](const SharingWidget *window) { return window->fileId() == fileId; });
    return found == m_windows.end() ? nullptr : *found;
}

SharingWidget *WindowStack::topmostShown() const
{
    const auto found = std::find_if(m_windows.rbegin(), m_windows.rend(),
        [](const SharingWidget *window) { return !window->getMinimum(); });
    return found == m_windows.rend() ? nullptr : *found;
}

uint WindowStack::minZIndex() const
{
    return m_windows.isEmpty() ? 0 : m_windows.first()->zIndex();
}

uint WindowStack::maxZIndex() const
{
    return m_windows.isEmpty() ? 0 : m_windows.last()->zIndex();
}

void WindowStack::insert(SharingWidget *window)
{
    const auto place = std::lower_bound(m_windows.begin(), m_windows.end(), window->zIndex(),
        [](const SharingWidget *other, uint zIndex) { return other->zIndex() < zIndex; });
    m_windows.insert(place, window);
}
