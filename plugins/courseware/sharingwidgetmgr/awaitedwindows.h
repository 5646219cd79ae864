#pragma once

#include "windowstack.h"

#include <QPointer>
#include <QSet>

class QWidget;
class SharingWidgetMgr;

// What becomes of the windows when the connection to the class is lost. They have closed, as far as the
// member sees. But all that he is writing in them goes on, also what he has under his hand, until the class
// has told which of them it still has. These are out of sight meanwhile.
class AwaitedWindows final : public WindowStack
{
public:
    AwaitedWindows(SharingWidgetMgr *manager, WindowStack &open);

    void putAside(); // the open ones
    void bringBack(SharingWidget *window); // the class still has it
    void goOn(); // the class has told all that it has
    void closeAll();
    void onMinimisedTold(const QString &fileId) { m_minimised.remove(fileId); }
    bool waitsForMinimised(const QString &fileId) const { return m_minimised.contains(fileId); }

private:
    void putAside(SharingWidget *window);

    SharingWidgetMgr *const m_manager;
    WindowStack &m_open;
    QSet<QString> m_minimised; // file ids; back, and the class hasn't said yet whether they still are
    QPointer<QWidget> m_lostFocus; // where this member was typing then
};
