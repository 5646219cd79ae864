#pragma once

#include "common/lmssharewidgetsharepersonclientinfo.h"
#include "livescreen/websharereceiverwidgetbase.h"

#include <QStackedLayout>

class StudyActivityShareWidget;
class StudyActivityWidget;

// What a window with a study activity shows to who follows it: the page of another member as a live picture,
// or a page of his own, on which he works. The window decides which.
class StudyActivityShareReceiver
    : public WebShareReceiverWidgetBase
    , public LMSShareWidgetSharePersonClientInfo
{
    Q_OBJECT

public:
    explicit StudyActivityShareReceiver(StudyActivityShareWidget *window);

    virtual void refresh(); // as the window says now

    StudyActivityWidget *page() const { return m_page; } // null while he sees another member's
    // A page that somebody works on can go on elsewhere. Gives it up, or null.
    StudyActivityWidget *takePage();
    void usePage(StudyActivityWidget *page); // in place of a new one; may be null

protected:
    void initShareType() override;
    void adjustWhiteBoard() override;
    void resizeEvent(QResizeEvent *event) override;

    StudyActivityShareWidget *const m_window;

private:
    void showPicture();
    void showLocalPage();

    QStackedLayout *const m_stackedLayout;
    QPointer<StudyActivityWidget> m_page;
};
