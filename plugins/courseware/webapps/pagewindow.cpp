#include "pagewindow.h"

#include <KvoWidgets/kvowebview.h>

PageWindow::PageWindow(WidgetType type, const FileKey &key, QWidget *parent)
    : SharingWidget(type, key, parent, false)
{
    setWindowMargin({0, m_titleBarHeight, 0, 0});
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
    setWidgetMinimumSize();
    m_widgetMgr->moveSharingWidget(this, false);
}

void PageWindow::updateScale()
{
    const double scale = m_widgetMgr->scaleRatio();
    if (isExpansionScreen() || scale <= 0)
        return;
    m_page->webPage()->setZoomFactor(scale);
    // The bar around the page has the same height in all classrooms.
    if (m_bottomSpacer)
        setWindowMargin({0, 0, 0, qRound(m_bottomSpacer->minimumHeight() / scale)});
    else
        setWindowMargin({0, qRound(m_titleBarHeight / scale), 0, 0});
}
