#include "coveredwindows.h"

#include "sharingwidget/sharingwidget.h"
#include "windowstack.h"

#include <QEvent>

#include <algorithm>

namespace {

// Qt itself repaints only what no opaque child covers: most of a web page's window would stay as it was, and
// the picture of one that has gone out of sight would stay on the class's board.
void repaint(QWidget *widget)
{
    widget->update();
    for (QWidget *child : widget->findChildren<QWidget *>())
        child->update();
}

void repaintBelow(const SharingWidget *window)
{
    for (QObject *child : window->parentWidget()->children()) {
        if (child == window)
            return;
        if (auto *widget = qobject_cast<QWidget *>(child))
            repaint(widget);
    }
}

} // namespace

CoveredWindows::CoveredWindows(const WindowStack &outOfSight)
    : m_outOfSight(outOfSight)
{ }

void CoveredWindows::watch(SharingWidget *window)
{
    window->installEventFilter(this);
}

bool CoveredWindows::liesBehind(const SharingWidget *window)
{
    return !window->isHidden() && !window->mask().isEmpty();
}

bool CoveredWindows::eventFilter(QObject *watched, QEvent *event)
{
    switch (event->type()) {
    case QEvent::Move:
    case QEvent::Resize:
    case QEvent::Show:
    case QEvent::Hide:
    case QEvent::ZOrderChange:
        if (const auto *classroom = qobject_cast<QWidget *>(watched->parent()))
            update(classroom);
        break;
    default:
        break;
    }
    return false;
}

void CoveredWindows::update(const QWidget *classroom) const
{
    const QRegion nothing(-1, -1, 1, 1); // an empty region would be no mask
    QRegion covered;
    const QObjectList &children = classroom->children();
    std::for_each(children.crbegin(), children.crend(), [&](QObject *child) {
        auto *window = qobject_cast<SharingWidget *>(child);
        if (!window)
            return;
        const QRect frame = m_outOfSight.contains(window)
            ? QRect()
            : window->geometry().marginsRemoved(window->shadowMargin());
        const bool isCovered = !window->isHidden() && QRegion(frame).subtracted(covered).isEmpty();
        if (isCovered && window->mask().isEmpty()) {
            window->setMask(nothing);
            if (frame.isEmpty())
                repaintBelow(window);
        } else if (!isCovered && !window->mask().isEmpty()) {
            window->clearMask();
            repaint(window);
        }
        if (!window->isHidden())
            covered += frame;
    });
}
