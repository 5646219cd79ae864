/*
 * Keeps the web page of a window at the right scale and enables or disables it. Two flags decide
 * on the latter, the wish given to setPageEnabled and the result of the last load, and
 * updatePageEnabled joins them. A subclass has to call setPage before anything that enables or
 * scales, since those methods work on that page.
 */
#include "pagewindow.h"

#include "common/textid.h"

#include <KvoWidgets/kvowebview.h>

#include <QCursor>
#include <QGuiApplication>
#include <QTouchEvent>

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
    setFocusProxy(page);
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
    // After a failed load the page stays enabled without the right to use it. The next load that
    // succeeds applies the right again.
    const bool enabled = m_isPageEnabled || m_hasFailed;
    // The releases have to go out while the page is still enabled, as Qt withholds such input from
    // a disabled widget.
    if (!enabled && m_page->isEnabled())
        letGoOfPage();
    enable(m_page, enabled);
}

void PageWindow::enable(QWidget *part, bool enabled)
{
    // Asked before setEnabled, because disabling a widget takes the focus away from it.
    QWidget *focused = window()->focusWidget();
    if (!enabled && part->isAncestorOf(focused))
        m_paused = focused;
    part->setEnabled(enabled);
    if (!enabled)
        return;
    if (m_paused && (!focused || focused == this))
        m_paused->setFocus();
    // Forgotten even if the focus wasn't given back, so that a later call doesn't pull it to an
    // old place.
    m_paused.clear();
}

// A disabled page hears of no release: it would take the next moves for a drag.
void PageWindow::letGoOfPage()
{
    QWidget *page = m_page->renderPage();
    if (QGuiApplication::mouseButtons() & Qt::LeftButton) {
        const QPoint place = page->mapFromGlobal(QCursor::pos());
        QMouseEvent release(QEvent::MouseButtonRelease, place, Qt::LeftButton, Qt::NoButton, Qt::NoModifier);
        QCoreApplication::sendEvent(page, &release);
    }
    QTouchEvent allLift(QEvent::TouchEnd);
    QCoreApplication::sendEvent(page, &allLift);
}

void PageWindow::resizeEvent(QResizeEvent *event)
{
    SharingWidget::resizeEvent(event);
    // Elsewhere the scale comes from the classroom, not from the width of this window.
    if (isExpansionScreen())
        updateScale();
}

QString PageWindow::closingQuestion() const
{
    return hasUnkeptWork() ? trId("ID_Close_UnkeptWork").arg(filename()) : SharingWidget::closingQuestion();
}

void PageWindow::onClassroomSizeChanged()
{
    updateScale();
}

void PageWindow::updateScale()
{
    constexpr double UsualWidth = 960; // of the extended screen
    // An extended screen 1440 wide gives 1.5. A result of 0 leaves the zoom as it was.
    const double scale = isExpansionScreen() ? width() / UsualWidth : m_widgetMgr->scaleRatio();
    if (scale > 0)
        m_page->webPage()->setZoomFactor(qMax(scale, smallestScale()));
}
