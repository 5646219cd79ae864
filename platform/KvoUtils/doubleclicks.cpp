#include "doubleclicks.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMenu>
#include <QMouseEvent>
#include <QPointer>

#include <utility>

namespace {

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
        QWidget *below = QApplication::widgetAt(static_cast<QMouseEvent *>(event)->globalPos());
        if (!isDouble) {
            m_firstHalf = std::exchange(m_pressed, below);
            return false;
        }
        const bool isPressable = qobject_cast<QAbstractButton *>(below) || qobject_cast<QMenu *>(below);
        return isPressable && below != m_firstHalf;
    }

private:
    QPointer<QWidget> m_pressed;
    QPointer<QWidget> m_firstHalf;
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
