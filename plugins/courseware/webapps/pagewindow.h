#pragma once

#include "sharingwidget/sharingwidget.h"

#include <QPointer>

class KvoWebView;

// Base of the windows in which each member has a separate page. Its scale follows the size of the classroom
// or of the extended screen, so that everybody sees the same part of it.
class PageWindow : public SharingWidget
{
    Q_OBJECT

public:
    QString closingQuestion() const override;

public slots:
    void onClassroomSizeChanged() override;

protected:
    PageWindow(WidgetType type, const FileKey &key, QWidget *parent);

    void setPage(KvoWebView *page);
    KvoWebView *pageWithSound() const override { return m_page; }
    // A press on a disabled page says why nothing happens. Everybody may load a page again that couldn't be
    // shown.
    void setPageEnabled(bool enabled);
    // Of the window or what is in it. Once enabled again its user goes on writing there, unless something
    // else has the keys by then.
    void enable(QWidget *part, bool enabled);
    virtual double smallestScale() const { return 0; } // below it a classroom shows less than others
    // Nothing but the open window has what was done in it.
    virtual bool hasUnkeptWork() const { return false; }
    void resizeEvent(QResizeEvent *event) override;

private:
    void updatePageEnabled();
    void letGoOfPage();
    void updateScale();

    KvoWebView *m_page = nullptr;
    QPointer<QWidget> m_paused; // in which the user wrote when it was disabled
    bool m_isPageEnabled = true;
    bool m_hasFailed = false;
};
