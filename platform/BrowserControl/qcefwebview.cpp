/*
 * Joins a widget that fills the view and takes its input with a page object that drives the
 * browser. Loading, reloading and the address go straight to the page, and four of its signals
 * come out again as the view's own.
 */
#include "qcefwebview.h"

#include "renderpage.h"

#include <QVBoxLayout>

QCefWebView::QCefWebView(QWidget *parent)
    : QWidget(parent)
    , m_renderPage(new RenderPage(this))
    , m_page(new QCefWebPage(m_renderPage, this))
{
    auto *layout = new QVBoxLayout(this);
    layout->setContentsMargins(QMargins());
    layout->addWidget(m_renderPage);
    setFocusProxy(m_renderPage);
    setFocusPolicy(Qt::WheelFocus);
    setAcceptTouchEvents(true);

    connect(m_page, &QCefWebPage::urlChanged, this, &QCefWebView::urlChanged);
    connect(m_page, &QCefWebPage::titleChanged, this, &QCefWebView::titleChanged);
    connect(m_page, &QCefWebPage::onGestureHScroll, this, &QCefWebView::onGestureHScroll);
    connect(m_page, &QCefWebPage::onGestureVScroll, this, &QCefWebView::onGestureVScroll);
}

QCefWebView::~QCefWebView()
{
    // As a child it would otherwise go only in QObject's destructor, in the order of the children,
    // with the render page first.
    delete m_page; // while its widgets stand
}

void QCefWebView::load(const QUrl &url, const QString &token)
{
    m_page->load(url, token);
}

void QCefWebView::reload()
{
    m_page->reload();
}

QUrl QCefWebView::url() const
{
    return m_page->url();
}

QWidget *QCefWebView::renderPage() const
{
    return m_renderPage;
}

void QCefWebView::setAcceptDrops(bool accept)
{
    QWidget::setAcceptDrops(accept);
    m_renderPage->setAcceptDrops(accept);
}

void QCefWebView::setAcceptTouchEvents(bool accept)
{
    // RenderPage looks at this attribute of its parent at each touch.
    setAttribute(Qt::WA_AcceptTouchEvents, accept);
}
