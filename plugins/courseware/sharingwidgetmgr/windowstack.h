#pragma once

#include <QList>
#include <QString>

class SharingWidget;

// The open windows in ascending z-index, the top-most last. Does not own them.
class WindowStack final
{
public:
    // A copy: windows may close while it is walked.
    const QList<SharingWidget *> windows() const { return m_windows; }
    bool isEmpty() const { return m_windows.isEmpty(); }
    int size() const { return m_windows.size(); }

    SharingWidget *find(const QString &fileId) const; // the lowest of that id
    SharingWidget *topmostShown() const; // null when all are minimised
    bool allMinimised() const { return !topmostShown(); }
    uint minZIndex() const; // 0 without windows
    uint maxZIndex() const;

    // Below all windows that have the same z-index.
    void insert(SharingWidget *window);
    bool remove(SharingWidget *window) { return m_windows.removeOne(window); }

private:
    QList<SharingWidget *> m_windows;
};
