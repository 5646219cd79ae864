#include "doubleclicks.h"

#include <QEvent>
#include <QWidget>

namespace {

class DoubleClickFilter final : public QObject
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

void ignoreDoubleClicks(QWidget *button)
{
    button->installEventFilter(new DoubleClickFilter(button));
}
