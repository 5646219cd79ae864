#include "studyactivitysharesender.h"

#include "studyactivitysharewidget/studyactivitysharewidget.h"
#include "studyactivitywidget.h"

#include <KvoUtils/commoneventfilter.h>

StudyActivityShareSender::StudyActivityShareSender(StudyActivityShareWidget *window)
    : StudyActivityShareReceiver(window)
    , m_mask(new QWidget(this))
{
    m_mask->setObjectName(QStringLiteral("pageMask"));
    m_mask->setStyleSheet(QStringLiteral("background-color:rgba(127, 127, 127, 127);"));
    m_mask->setCursor(Qt::ForbiddenCursor);
    m_mask->hide();
    auto *clicks = new CommonEventFilter(m_mask, QEvent::MouseButtonRelease, [](QEvent *) { return true; });
    m_mask->installEventFilter(clicks);
    connect(clicks, &CommonEventFilter::eventTriggred, this, &StudyActivityShareSender::signalMaskClicked);
}

void StudyActivityShareSender::refresh()
{
    StudyActivityShareReceiver::refresh();

    const bool isShared = m_window->view() == ActivityView::SharedPage;
    if (!isShared || m_captureWidget != page()) {
        endCapture();
        m_captureWidget = nullptr;
    }
    if (!isShared || m_captureWidget)
        return;
    m_captureWidget = page();
    initCapture();
    if (m_window->isVisible())
        startCapture();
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
    return !m_mask->isHidden();
}

void StudyActivityShareSender::resizeEvent(QResizeEvent *event)
{
    StudyActivityShareReceiver::resizeEvent(event);
    m_mask->setGeometry(rect());
}
