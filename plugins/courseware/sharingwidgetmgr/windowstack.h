#pragma once

#include <QList>
#include <QString>

#include <functional>

class SharingWidget;

// The open windows in ascending z-index, the top-most last. Does not own them.
//
// Two members may raise windows at the same moment, and give both the same z-index: their file ids decide
// then, so that everybody has the same order.
class WindowStack
{
public:
    QList<SharingWidget *> windows() const { return m_sharingWidgets; }
    bool isEmpty() const { return m_sharingWidgets.isEmpty(); }
    int size() const { return m_sharingWidgets.size(); }
    bool contains(SharingWidget *window) const { return m_sharingWidgets.contains(window); }

    // For what may close windows or ask the user, who may close others meanwhile: each window gets its turn
    // if it is still open by then.
    enum Order { FromBottom, FromTop };
    void forEach(const std::function<void(SharingWidget *)> &act, Order order = FromBottom) const;

    SharingWidget *find(const QString &fileId) const; // the lowest of that id
    SharingWidget *getPptVideoWidget() const; // a video that a slide deck has opened
    // Null when there is none.
    SharingWidget *topmost(const std::function<bool(const SharingWidget *)> &test) const;
    SharingWidget *topmostShown() const; // null when all are minimised
    // Of those in sight. A member who only watches, or did so until now, may have pressed another one to the
    // front than the class has there.
    SharingWidget *frontHere() const;
    bool allMinimised() const { return !topmostShown(); }
    uint minZIndex() const; // 0 without windows
    uint maxZIndex() const;

    bool isTopmost(const SharingWidget *window) const;

    void insert(SharingWidget *window);
    bool remove(SharingWidget *window) { return m_sharingWidgets.removeOne(window); }

private:
    SharingWidget *lowest(const std::function<bool(const SharingWidget *)> &test) const;

    QList<SharingWidget *> m_sharingWidgets;
};
