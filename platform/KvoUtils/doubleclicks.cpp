#include "doubleclicks.h"

#include <QAbstractButton>
#include <QApplication>
#include <QGraphicsView>
#include <QMenu>
#include <QMouseEvent>
#include <QPointer>
#include <QStyleHints>

#include <algorithm>
#include <vector>

namespace {

struct Press
{
    QPoint place;
    ulong time;
    QPointer<QWidget> widget;
    bool isOnButton; // which may have gone with its window
};

bool areOfOneClick(const QPoint &one, const QPoint &other)
{
    const QPoint way = one - other;
    return qMax(qAbs(way.x()), qAbs(way.y())) <= qApp->styleHints()->touchDoubleTapDistance();
}

class DoubleClickGuard final : public QObject
{
public:
    using QObject::QObject;

protected:
    // Windows hear of it before it is known who gets it, and of the second half twice: as of a press, which
    // no widget gets, and as of a double click.
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        const bool isDouble = event->type() == QEvent::MouseButtonDblClick;
        if ((!isDouble && event->type() != QEvent::MouseButtonPress) || !watched->isWindowType())
            return false;
        const auto &mouse = static_cast<const QMouseEvent &>(*event);
        if (!isDouble)
            m_isUnseen = notePress(mouse.globalPos(), mouse.timestamp());
        return m_isUnseen && (isDouble || !(mouse.flags() & Qt::MouseEventCreatedDoubleClick));
    }

private:
    bool m_isUnseen = false;
};

class SecondHalfFilter final : public QObject
{
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        return event->type() == QEvent::MouseButtonDblClick;
    }
};

} // namespace

void guardDoubleClicks()
{
    static QPointer<DoubleClickGuard> guard;
    if (guard)
        return;
    guard = new DoubleClickGuard(qApp);
    qApp->installEventFilter(guard);
}

void ignoreDoubleClicks(QWidget *button)
{
    button->installEventFilter(new SecondHalfFilter(button));
}

bool notePress(const QPoint &globalPos, ulong time)
{
    // Of all hands, within the time of a double click: at a big board somebody else may press between its
    // halves, and Qt takes them for two clicks then.
    static std::vector<Press> presses;
    const auto interval = ulong(qApp->styleHints()->mouseDoubleClickInterval());
    const auto isOver = [=](const Press &press) { return time - press.time >= interval; };
    presses.erase(std::remove_if(presses.begin(), presses.end(), isOver), presses.end());

    QWidget *below = QApplication::widgetAt(globalPos);
    const auto first = std::find_if(presses.begin(), presses.end(),
        [&](const Press &press) { return areOfOneClick(press.place, globalPos); });
    const bool isOther = first != presses.end() && first->widget != below;
    const bool wasButton = first != presses.end() && first->isOnButton;
    const bool isButton = qobject_cast<QAbstractButton *>(below);
    if (first != presses.end())
        presses.erase(first);
    presses.push_back({globalPos, time, below, isButton});
    const bool isBoard = below && qobject_cast<QGraphicsView *>(below->parentWidget());
    return isOther && (wasButton || isButton || isBoard || qobject_cast<QMenu *>(below));
}
