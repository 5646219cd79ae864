#include "disabledbuttontips.h"

#include "common/textid.h"
#include "sharingwidget/sharingwidget.h"
#include "sharingwidgetmgr.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QCoreApplication>
#include <QCursor>
#include <QTabBar>
#include <QTimer>
#include <QToolTip>

namespace {

bool isButton(const QWidget *widget)
{
    return qobject_cast<const QAbstractButton *>(widget) || qobject_cast<const QComboBox *>(widget)
        || qobject_cast<const QTabBar *>(widget);
}

void showTip(QWidget *button)
{
    const QString reason = trId("ID_SharingWidget_OnlyAuthorized");
    const QString name = button->toolTip();
    QToolTip::showText(
        QCursor::pos(), name.isEmpty() ? reason : name + QLatin1Char('\n') + reason, button, button->rect());
}

} // namespace

DisabledButtonTips::DisabledButtonTips(SharingWidgetMgr *manager)
    : QObject(manager)
    , m_manager(manager)
{
    QCoreApplication::instance()->installEventFilter(this);
}

bool DisabledButtonTips::eventFilter(QObject *watched, QEvent *event)
{
    const bool isPress = event->type() == QEvent::MouseButtonRelease;
    if (!isPress && event->type() != QEvent::ToolTip)
        return false;
    auto *button = qobject_cast<QWidget *>(watched);
    if (!button || button->isEnabled() || !isButton(button) || !needsAuthority(button))
        return false;

    if (isPress) // which hides all tips
        QTimer::singleShot(0, button, [button] { showTip(button); });
    else
        showTip(button);
    return !isPress;
}

bool DisabledButtonTips::needsAuthority(const QWidget *button) const
{
    for (QWidget *widget = button->parentWidget(); widget; widget = widget->parentWidget()) {
        auto *window = qobject_cast<SharingWidget *>(widget);
        if (!window)
            continue;
        // Else he may read alone, and there is nothing before the first page.
        const bool isOfBar = !button->parentWidget()->isEnabled();
        return !window->getAuthority() && (isOfBar || !window->mayTurnPages());
    }
    return m_manager->isAncestorOf(button) && !m_manager->hasAuthority();
}
