/*
 * Adds to the receiver a capture of the local page, which runs only while the window says that the
 * page is watched, and a mask that can be laid over it.
 */
#include "studyactivitysharesender.h"

#include "pagemask.h"
#include "studyactivitysharewidget/studyactivitysharewidget.h"
#include "studyactivitywidget.h"

StudyActivityShareSender::StudyActivityShareSender(StudyActivityShareWidget *window)
    : StudyActivityShareReceiver(window)
    , m_mask(new PageMask(this))
{
    connect(m_mask, &PageMask::clicked, this, &StudyActivityShareSender::signalMaskClicked);
}

void StudyActivityShareSender::refresh()
{
    StudyActivityShareReceiver::refresh();

    const bool isWatched = m_window->isPageWatched();
    // The base has refreshed before, so page() may be another one or null by now. The old capture
    // then ends before a new one begins; the same page, still watched, keeps its capture.
    if (!isWatched || m_captureWidget != page()) {
        endCapture();
        m_captureWidget = nullptr;
    }
    if (!isWatched || m_captureWidget)
        return;
    m_captureWidget = page();
    initCapture();
}

void StudyActivityShareSender::initShareType()
{
    StudyActivityShareReceiver::initShareType();
    WebShareSenderBase::m_share = m_window->shareChannel();
}

void StudyActivityShareSender::setMaskVisible(bool visible)
{
    m_mask->setVisible(visible);
}

void StudyActivityShareSender::raiseMask()
{
    m_mask->raise();
}

bool StudyActivityShareSender::isMaskVisible() const
{
    // Not isVisible(), which is false also while a parent is hidden.
    return !m_mask->isHidden();
}
