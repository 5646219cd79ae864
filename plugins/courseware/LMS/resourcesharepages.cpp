/*
 * Two contents for a window with a resource. The sender holds the real page, with a mask that can
 * lie over it, and gives the page's web view to the capture; the receiver sets up a player for
 * what is shared. Both get their channel in the constructor and report clicks by
 * signalMaskClicked.
 */
#include "resourcesharepages.h"

#include "lmspages.h"
#include "pagemask.h"
#include "studyactivitywebsharewidget.h"

#include <KvoUtils/commoneventfilter.h>
#include <KvoWidgets/kvowebview.h>

#include <QVBoxLayout>

ResourceShareSender::ResourceShareSender(PageShare share, StudyActivityWebShareWidget *page, QWidget *parent)
    : QWidget(parent)
    , m_channel(share)
    , m_page(page)
    , m_mask(new PageMask(this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(m_page);
    m_page->show();
    connect(m_mask, &PageMask::clicked, this, &ResourceShareSender::signalMaskClicked);

    // The capture's widget and view are set before initCapture is called.
    m_captureWidget = this;
    m_pageView = m_page->getWebView();
    initCapture();
}

void ResourceShareSender::load(const QString &url)
{
    m_page->loadExamUrl(LmsPages::address(url.isEmpty() ? QStringLiteral("/") : url)); // never the course's
}

void ResourceShareSender::setMaskVisible(bool visible)
{
    m_mask->setVisible(visible);
}

ResourceShareReceiver::ResourceShareReceiver(PageShare share, QWidget *parent)
    : WebShareReceiverWidgetBase(parent)
    , m_channel(share)
{
    setShowLoading(true);
    initPlayer(new QVBoxLayout(this));
    auto *clicks = new CommonEventFilter(this, QEvent::MouseButtonRelease, [](QEvent *) { return true; });
    installEventFilter(clicks);
    connect(clicks, &CommonEventFilter::eventTriggred, this, &ResourceShareReceiver::signalMaskClicked);
}
