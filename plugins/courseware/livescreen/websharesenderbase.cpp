/*
 * Sends the picture of one widget to the class, either as a stream or in cells, depending on the
 * share type that initShareType() sets. initCapture() builds the object for that type and then a
 * Visibility filter, which starts and stops the sending as the widget is shown and hidden.
 * endCapture() takes all of it down again, and the destructor calls it too. The widget to capture
 * must be set before initCapture(), because the filter uses it at once.
 */
#include "livescreen/websharesenderbase.h"

#include <KvoCamera/kvolivescreen.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/screensharecapture.h>
#include <LinkEngine/model.h>

#include <QEvent>

// Starts and stops the capture with the page.
class WebShareSenderBase::Visibility final : public QObject
{
public:
    explicit Visibility(WebShareSenderBase *sender)
        : m_sender(sender)
    {
        sender->m_captureWidget->installEventFilter(this);
        if (sender->m_captureWidget->isVisible())
            sender->startCapture();
    }

protected:
    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Show)
            m_sender->startCapture();
        else if (event->type() == QEvent::Hide && !event->spontaneous()) // else the program is minimised
            m_sender->stopCapture(); // and the others go on watching
        return false;
    }

private:
    WebShareSenderBase *const m_sender;
};

WebShareSenderBase::~WebShareSenderBase()
{
    endCapture();
}

void WebShareSenderBase::initCapture()
{
    initShareType();
    if (m_share.isStream())
        initStream();
    else
        initCells();
    // Comes last: the filter starts the capture in its constructor if the widget is already
    // visible, and needs the encoder or the cell capture for that.
    m_visibility = std::make_unique<Visibility>(this);
}

void WebShareSenderBase::initStream()
{
    ScreenShareCaptureInfoParams params;
    params.source.kind = 2;
    params.source.widget = m_captureWidget;
    if (!m_pageView)
        params.source.rate = 10;

    // A repeated initCapture() replaces the encoder; the old one is deleted once control is back
    // in the event loop.
    if (m_streamEncoder)
        m_streamEncoder->deleteLater();
    m_streamEncoder = new KvoLiveScreen(params, m_share.type, 1.0f);
    if (!m_pageView || Model::getInstance()->isLocalClassroom())
        return;

    QCefWebPage *page = m_pageView->webPage();
    page->setAllowEmitImg(true);
    QObject::connect(page, &QCefWebPage::imgUpdated, m_streamEncoder, &KvoLiveScreen::sendBrowerImage);
    // A still page makes no new picture for latecomers.
    QObject::connect(m_streamEncoder, &KvoLiveScreen::pictureWanted, page, &QCefWebPage::updateEmitImage);
}

void WebShareSenderBase::initCells()
{
    const QPointer<Model> model = Model::getInstance();
    ScreenShareCaptureParams params;
    params.isLocalClassroom = model->isLocalClassroom();
    params.classroomId = model->getClassroomId();
    params.userId = model->getLocalUserId();
    params.sourceKind = 2;
    params.sourceWidget = m_captureWidget;
    params.shareType = m_share.subType;
    params.subType = 0;
    params.clientId = model->getClientID();

    if (m_cellCapture)
        m_cellCapture->deleteLater();
    m_cellCapture = new ScreenShareCapture(params, nullptr);
    m_cellCapture->setUnchangedCapInterval(200);
}

void WebShareSenderBase::startCapture()
{
    if (m_share.isStream()) {
        if (m_streamEncoder) {
            m_streamEncoder->resume();
            m_streamEncoder->sigForceKeyFrameOut();
        }
    } else if (m_cellCapture && !m_cellCapture->isStarted()) {
        // isStarted() is asked first because Show can arrive while the cells are already running.
        m_cellCapture->start();
    }
}

// Both, whatever the setting says by now: what was started has to end.
void WebShareSenderBase::stopCapture()
{
    if (m_streamEncoder)
        m_streamEncoder->pause();
    if (m_cellCapture && m_cellCapture->isStarted())
        m_cellCapture->stop();
}

void WebShareSenderBase::endCapture()
{
    // The filter goes first, so that a late Show can't start again what is being ended.
    // isCapturing() is false from here on.
    m_visibility.reset();
    stopCapture();
    if (m_pageView)
        m_pageView->webPage()->setAllowEmitImg(false);
    // Both are QPointers and read null after this, so a second call, as from the destructor,
    // deletes nothing twice.
    delete m_cellCapture;
    delete m_streamEncoder;
}
