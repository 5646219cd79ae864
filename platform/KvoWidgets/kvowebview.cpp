/*
 * Puts a browser widget behind the view interface by handing calls on to its page. The constructor
 * sets the rule for which origins get the registered objects and relays the page's signals into
 * the helper, so that users of the interface can connect without knowing the browser class.
 */
#include "kvowebview.h"

#include "kvowebbridge.h"
#include "kvowebpageinterfacesignalhelper.h"

#include <KvoCoreEngine/coreengine.h>

KvoWebView::KvoWebView(QWidget *parent, bool, bool, bool, bool, int)
    : QCefWebView(parent)
    , m_signals(new KvoWebPageInterfaceSignalHelper(this))
{
    // The engine is looked up at each call, so nothing is captured that would have to outlive the
    // page.
    page()->setObjectsOnlyFor(
        [](const QUrl &origin) { return KvoEngine::CoreEngine::instance()->isOnWebHost(origin); });
    using Helper = KvoWebPageInterfaceSignalHelper;
    // Signal to signal: the helper emits again what the page emits, with the same arguments.
    connect(page(), &QCefWebPage::loadStarted, m_signals, &Helper::loadStarted);
    connect(page(), &QCefWebPage::loadProgress, m_signals, &Helper::loadProgress);
    connect(page(), &QCefWebPage::loadFinished, m_signals, &Helper::loadFinished);
    connect(page(), &QCefWebPage::loadingStateChanged, m_signals, &Helper::loadingStateChanged);
    connect(page(), &QCefWebPage::urlChanged, m_signals, &Helper::urlChanged);
    connect(page(), &QCefWebPage::titleChanged, m_signals, &Helper::titleChanged);
    connect(page(), &QCefWebPage::onGestureHScroll, m_signals, &Helper::onGestureHScroll);
    connect(page(), &QCefWebPage::onGestureVScroll, m_signals, &Helper::onGestureVScroll);
}

void KvoWebView::registerObject(KvoWebBridge *bridge, const QString &name, const QStringList &forAll)
{
    page()->registerObject(name, bridge, forAll);
}

void KvoWebView::registerObject(QObject *object, const QString &name)
{
    page()->registerObject(name, object);
}

void KvoWebView::registerObject(const QString &name, QObject *object)
{
    // The same as the overload above with the arguments swapped; i_registerObject() comes in here.
    page()->registerObject(name, object);
}

void KvoWebView::setCourseId(const QString &courseId)
{
    page()->setPageValue(QStringLiteral("courseId"), courseId);
}

void KvoWebView::i_setOpenLinkPolicy(int policy)
{
    // The interface carries a plain int and the cast checks nothing, so the value must be one of
    // the enumeration's.
    page()->setOpenLinkPolicy(QCefWebPage::OpenLinkPolicy(policy));
}

void KvoWebView::i_setUrlVisibleInErrorPage(bool visible)
{
    page()->setUrlVisibleInErrorPage(visible);
}

void KvoWebView::i_setAllowFind(bool allow, const std::function<QPoint(const QSize &)> &place)
{
    page()->setAllowFind(allow, place);
}

void KvoWebView::i_pushTouchEvent(QEvent::Type type, const QList<QTouchEvent::TouchPoint> &points)
{
    page()->pushTouchEvent(type, points);
}
