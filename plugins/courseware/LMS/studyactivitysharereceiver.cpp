/*
 * Shows the sharer's page as a live picture or a local page, as the window's view() says at each
 * refresh. Both live in one stacked layout, whose index 0 is an empty widget and index 1 the local
 * page. usePage stops the picture and connects the page to the window; takePage undoes the
 * connection and gives the page away with its content.
 */
#include "studyactivitysharereceiver.h"

#include "studyactivitysharewidget/studyactivitysharewidget.h"
#include "studyactivitywidget.h"

#include <QStyle>

StudyActivityShareReceiver::StudyActivityShareReceiver(StudyActivityShareWidget *window)
    : WebShareReceiverWidgetBase(window)
    , m_window(window)
    , m_stackedLayout(new QStackedLayout(this))
{
    setShowLoading(true);
    setAttribute(Qt::WA_StyledBackground); // beside the picture
    m_stackedLayout->addWidget(new QWidget(this)); // the picture's place is behind it
    offerToGoOn([window] { return window->mayTakeBack(); }, [window] { window->takeBack(); });
}

void StudyActivityShareReceiver::refresh()
{
    if (m_window->view() == ActivityView::Picture)
        showPicture();
    else
        showLocalPage();
    adjustWhiteBoard();
}

void StudyActivityShareReceiver::showPicture()
{
    if (StudyActivityWidget *page = takePage())
        m_window->retirePage(page);
    const ActivityClient sharer = m_window->sharer();
    // updateSharePerson has to stay the first operand, so that it runs also while there is no
    // player. If it returns false and a player is there, the picture goes on undisturbed.
    if (updateSharePerson(sharer.first, sharer.second) || !playerWidget())
        startReceive(sharer.first, sharer.second, m_stackedLayout);
}

void StudyActivityShareReceiver::showLocalPage()
{
    // A page that is there stays through every refresh; loading the start page again would cost
    // what was typed.
    if (m_page)
        return;
    auto *page = new StudyActivityWidget(m_window->getActivitiesStatusFunc(), this);
    usePage(page);
    m_window->loadStartPage(page);
}

void StudyActivityShareReceiver::usePage(StudyActivityWidget *page)
{
    if (!page)
        return;
    stopReceive(true);
    m_page = page;
    m_stackedLayout->insertWidget(1, page);
    m_stackedLayout->setCurrentWidget(page);
    m_window->connectPage(page);
}

StudyActivityWidget *StudyActivityShareReceiver::takePage()
{
    StudyActivityWidget *page = m_page;
    m_page = nullptr;
    if (!page)
        return nullptr;
    m_stackedLayout->setCurrentIndex(0); // with the keys, which Qt would give to the next window's text
    // The layout lets go of the page, but this widget is still its parent. The caller has to give
    // it another place, else it is deleted together with this widget.
    m_stackedLayout->removeWidget(page);
    page->hide();
    m_window->disconnectPage(page);
    return page;
}

void StudyActivityShareReceiver::initShareType()
{
    m_share = m_window->shareChannel();
}

void StudyActivityShareReceiver::adjustWhiteBoard()
{
    // A picture of 800 x 600 in a widget of 1000 x 600 puts the board at x = 100, over the picture
    // alone. Without a player the board fills the widget.
    const QSize picture = playerWidget() ? pictureRect().size() : size();
    m_window->fitBoard(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, picture, rect()));
}

void StudyActivityShareReceiver::resizeEvent(QResizeEvent *event)
{
    WebShareReceiverWidgetBase::resizeEvent(event);
    adjustWhiteBoard();
}
