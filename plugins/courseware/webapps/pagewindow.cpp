#include "pagewindow.h"

#include <KvoWidgets/kvowebview.h>

PageWindow::PageWindow(WidgetType type, const FileKey &key, QWidget *parent)
    : SharingWidget(type, key, parent, false)
{
    if (m_bottomSpacer)
        setWindowMargin({0, 0, 0, m_bottomSpacer->minimumHeight()});
    else
        setWindowMargin({0, m_titleBarHeight, 0, 0});
    setHeightOfBars(m_titleBarHeight);
}

void PageWindow::setPage(KvoWebView *page)
{
    m_page = page;
    connect(page->webPage(), &QCefWebPage::loadFinished, this, [this](bool ok) {
        m_hasFailed = !ok;
        updatePageEnabled();
    });
    updateScale();
}

void PageWindow::setPageEnabled(bool enabled)
{
    m_isPageEnabled = enabled;
    updatePageEnabled();
}

void PageWindow::updatePageEnabled()
{
    m_page->setEnabled(m_isPageEnabled || m_hasFailed);
}

void PageWindow::onClassroomSizeChanged()
{
    updateScale();
}

void PageWindow::updateScale()
{
    const double scale = m_widgetMgr->scaleRatio();
    if (!isExpansionScreen() && scale > 0)
        m_page->webPage()->setZoomFactor(scale);
}
