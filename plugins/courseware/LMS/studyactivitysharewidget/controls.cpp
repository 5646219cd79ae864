// Scale and reloading of the page.

#include "studyactivitysharewidget.h"

#include "LMS/studyactivitysharesender.h"
#include "LMS/studyactivitywidget.h"

#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvowebview.h>

#include <QPushButton>

// --- Scale

int StudyActivityShareWidget::shareScale(int percent)
{
    // The status carries m_scaleFactor, so it has to be set before sending.
    m_scaleFactor = quint16(percent);
    sendStatus();
    return percent;
}

int StudyActivityShareWidget::zoomIn()
{
    return page() ? shareScale(page()->zoomIn()) : m_scaleFactor;
}

int StudyActivityShareWidget::zoomOut()
{
    return page() ? shareScale(page()->zoomOut()) : m_scaleFactor;
}

int StudyActivityShareWidget::setScaleFactor(QSharedPointer<OpaqueCommonPod> pod)
{
    if (!page())
        return m_scaleFactor;
    const int percent = pod->first().toInt();
    page()->setScaleFactor(percent);
    // The pod holds the percentage and a flag. With the flag true the page is scaled here only:
    // m_scaleFactor stays as it is and no status goes out.
    return pod->second().toBool() ? percent : shareScale(percent);
}

void StudyActivityShareWidget::onClassroomSizeChanged()
{
    if (page())
        page()->setClassroomScale(m_widgetMgr->scaleRatio());
}

void StudyActivityShareWidget::setAuthority(bool authority)
{
    SharingWidget::setAuthority(authority);
    updateControls();
}

void StudyActivityShareWidget::updateControls()
{
    // This has to be asked before setVisible() below, while the button still has its former state.
    if (!m_takeBack->isHidden() && !hasTakeBackButton())
        withdrawTip(); // it names the button
    m_takeBack->setVisible(hasTakeBackButton());
    // He may explain on another device now: then there is nothing here to reload.
    setReloadVisible(page() && canMeUseWebPageReloadBtn());
    const bool mayScale = page() && canMeUseScaleWebPage();
    setScaleVisible(mayScale);
    if (!mayScale)
        return;
    // Brings the page to the stored scale, which may have come from another member. The flag true
    // keeps this refresh from sending a status of its own.
    setScaleFactor(QSharedPointer<OpaqueCommonPod>::create(m_scaleFactor, true));
    showScalePercent(m_scaleFactor);
}

// --- Reloading

void StudyActivityShareWidget::reloadBtnSlot()
{
    // While the mask covers the page, a click does nothing.
    if (!m_sender || !page() || m_sender->isMaskVisible())
        return;
    restReloadButton();
    // The page is first asked to reload itself. If m_reloadTimer then runs out, after 1000 ms, its
    // handler loads the start page instead.
    page()->webView()->webPage()->runJavaScript(
        KvoUtils::catchedJs(QStringLiteral("window.kvoClientAPI.callback('reloadPage')")));
    m_reloadTimer.start();
}
