#pragma once

#include "sharingwidget/sharingwidget.h"

class KvoWebView;

// Base of the windows with a page that each member has for himself. Its scale follows the size of his
// classroom, so that everybody sees the same part of it.
class PageWindow : public SharingWidget
{
    Q_OBJECT

public slots:
    void onClassroomSizeChanged() override;

protected:
    PageWindow(WidgetType type, const FileKey &key, QWidget *parent);

    void setPage(KvoWebView *page); // again when another one takes its place
    void setPageEnabled(bool enabled); // everybody may load a page again that couldn't be shown

private:
    void updatePageEnabled();
    void updateScale();

    KvoWebView *m_page = nullptr;
    bool m_isPageEnabled = true;
    bool m_hasFailed = false;
};
