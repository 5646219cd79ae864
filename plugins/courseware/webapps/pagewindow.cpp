#include "pagewindow.h"

#include "common/textid.h"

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
    connect(page->webPage(), &QCefWebPage::pressed, this, [this] {
        if (!m_page->isEnabled())
            showTip(trId("ID_sharing_OnlyWatches"));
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

void PageWindow::resizeEvent(QResizeEvent *event)
{
    SharingWidget::resizeEvent(event);
    if (isExpansionScreen())
        updateScale();
}

void PageWindow::onClassroomSizeChanged()
{
    updateScale();
}

void PageWindow::updateScale()
{
    constexpr double UsualWidth = 960; // of the extended screen
    const double scale = isExpansionScreen() ? width() / UsualWidth : m_widgetMgr->scaleRatio();
    if (scale > 0)
        m_page->webPage()->setZoomFactor(qMax(scale, smallestScale()));
}
