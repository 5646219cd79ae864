#pragma once

#include "livescreen/websharereceiverwidgetbase.h"
#include "livescreen/websharesenderbase.h"

class PageMask;
class StudyActivityWebShareWidget;

// What a window with a resource of the learning management system shows to who has opened it: the page. The
// others watch it.
class ResourceShareSender final
    : public QWidget
    , public WebShareSenderBase
{
    Q_OBJECT

public:
    ResourceShareSender(PageShare share, StudyActivityWebShareWidget *page, QWidget *parent);

    void load(const QString &url);
    void setMaskVisible(bool visible);
    StudyActivityWebShareWidget *page() const { return m_page; }

signals:
    void signalMaskClicked();

protected:
    void initShareType() override { m_share = m_channel; }

private:
    const PageShare m_channel;
    StudyActivityWebShareWidget *const m_page;
    PageMask *const m_mask;
};

// What it shows to the others.
class ResourceShareReceiver final : public WebShareReceiverWidgetBase
{
    Q_OBJECT

public:
    ResourceShareReceiver(PageShare share, QWidget *parent);

signals:
    void signalMaskClicked();

protected:
    void initShareType() override { m_share = m_channel; }

private:
    const PageShare m_channel;
};
