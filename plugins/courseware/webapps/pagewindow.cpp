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

void PageWindow::setBarBelow(int height)
{
    m_barBelow = height;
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
    // The bars around the page have the same height in all classrooms.
    const auto units = [scale](int pixels) { return qRound(pixels / scale); };
    if (m_bottomSpacer)
        setWindowMargin({0, 0, 0, units(m_bottomSpacer->minimumHeight())});
    else
        setWindowMargin({0, units(m_titleBarHeight), 0, units(m_barBelow) - m_barBelow});
}
