// How far the activity is, and who sees whose page.

#include "studyactivitysharewidget.h"

#include "common/textid.h"
#include "common/windowids.h"
#include "ExamImageEditor/examimageeditorwidget.h"
#include "LMS/lmspages.h"
#include "LMS/studyactivitysharesender.h"
#include "LMS/studyactivitywidget.h"

#include <KvoHomework/activitypod.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/kvowebview.h>
#include <LinkEngine/model.h>

#include <QVBoxLayout>

namespace {

bool isTeacherLike()
{
    const QPointer<Model> model = Model::getInstance();
    return model && model->isTeacherLike(0);
}

} // namespace

// --- Whose page shows

ActivityView StudyActivityShareWidget::viewIn(
    int status, ActivityClient sharer, ActivityClient me, bool isTeacherLike)
{
    if (me == sharer)
        return ActivityView::SharedPage;
    switch (status) {
    case WebCommon::Overview:
    case WebCommon::Explaining:
        return ActivityView::Picture;
    case WebCommon::Reviewing:
        return isTeacherLike ? ActivityView::OwnPage : ActivityView::Picture;
    default:
        return ActivityView::OwnPage;
    }
}

ActivityClient StudyActivityShareWidget::sharer() const
{
    return {m_openerUid, m_sharePersonClientId == NoClient ? m_createClientID : m_sharePersonClientId};
}

// A member who explains is named as the opener meanwhile. So it isn't known then that a student has opened
// it.
bool StudyActivityShareWidget::isMine() const
{
    const QPointer<Model> model = Model::getInstance();
    const bool isExplained = m_activity.explainerId != 0 && m_activity.explainerId == m_openerUid;
    if (!isMyClient() || !model || !isExplained || model->isTeacherLike(m_openerUid))
        return isMyOpen() && isMyClient();
    return model->isTeacher();
}

ActivityView StudyActivityShareWidget::view() const
{
    const QPointer<Model> model = Model::getInstance();
    const ActivityClient me(Model::getLocalUserId(), model ? model->getClientID() : 0);
    return viewIn(m_activity.status, sharer(), me, isTeacherLike());
}

bool StudyActivityShareWidget::isPageWatched() const
{
    const int status = m_isHomework ? int(WebCommon::Overview) : m_activity.status; // homework has no test
    return view() == ActivityView::SharedPage && viewIn(status, sharer(), {}, false) == ActivityView::Picture;
}

void StudyActivityShareWidget::adjustExamShareMode()
{
    const bool leads = isTeacherLike() || view() == ActivityView::SharedPage;
    if (!m_page || leads != !m_sender.isNull())
        replacePage(leads);
    m_page->refresh();
    updateWhiteBoardVisible();
    updateControls();
}

void StudyActivityShareWidget::replacePage(bool leads)
{
    const QPointer<StudyActivityShareReceiver> old = m_page;
    m_sender = leads ? new StudyActivityShareSender(this) : nullptr;
    m_page = leads ? m_sender.data() : new StudyActivityShareReceiver(this);
    m_contentLayout->addWidget(m_page);
    createStudyActivityWhiteBoard(m_page);
    connect(this, &SharingWidget::contentPressed, m_page, [this] {
        if (m_page->playerWidget())
            explainPicture(m_page, sharer().first, howToTakeBack());
    });
    if (m_sender)
        connect(m_sender, &StudyActivityShareSender::signalMaskClicked, this,
            &StudyActivityShareWidget::asksToCloseHomeworkImages);

    // What was typed there stays, also when this member has another role now.
    if (old)
        m_page->usePage(old->takePage());
    if (m_sender)
        m_sender->setMaskVisible(isHeldByEditor());
    if (old) {
        old->hide();
        old->deleteLater();
    }
}

StudyActivityWidget *StudyActivityShareWidget::page() const
{
    return m_page ? m_page->page() : nullptr;
}

void StudyActivityShareWidget::keepWork()
{
    m_activity.status = WebCommon::Ended;
    if (StudyActivityWidget *page = m_page ? m_page->takePage() : nullptr)
        retirePage(page);
}

void StudyActivityShareWidget::retirePage(StudyActivityWidget *page)
{
    m_retired = page;
    page->retire(fileId());
}

// --- Pages

std::function<QString()> StudyActivityShareWidget::getActivitiesStatusFunc()
{
    return [this] { return m_activity.toJson(); };
}

void StudyActivityShareWidget::loadStartPage(StudyActivityWidget *page)
{
    const bool hasOwnAddress = m_isHomework || m_widgetType == SubStudyActivity;
    page->loadUrl(hasOwnAddress && view() == ActivityView::SharedPage ? m_url : QString());
}

void StudyActivityShareWidget::connectPage(StudyActivityWidget *page)
{
    using Page = StudyActivityWidget;
    using Window = StudyActivityShareWidget;
    setFocusProxy(page->webView());
    // A course keeps answers that are half written.
    page->webView()->webPage()->followEntries(m_isHomework ? QCefWebPage::Answers : QCefWebPage::NoEntries);
    page->setActivitiesStatusFunc(getActivitiesStatusFunc());
    page->setClassroomScale(m_widgetMgr->scaleRatio());
    connect(page, &Page::signalOpenExamImageEditor, this, &Window::signalOpenExamImageEditor);
    connect(page, &Page::signalOpenUrlInClassroom, this, &Window::openUrl);
    if (!m_sender)
        return; // the class doesn't follow this page

    connect(page, &Page::signalActivityStatusChange, this, &Window::onActivityStatusChange);
    connect(page, &Page::signalUpdateWindow, this, &Window::applyWindowInfo);
    connect(page, &Page::signalCloseWidget, this, &Window::forceCloseHomeworkAndImageWidget);
    connect(page, &Page::signalShowRereshButton, this, [this](bool show) { setReloadVisible(show); });
    connect(page, &Page::signalReloadPageRecevied, &m_reloadTimer, &QTimer::stop);
    connect(
        page, &Page::signalOpenHomeworkImageInClassroom, this, &Window::signalOpenHomeworkImageInClassroom);
}

void StudyActivityShareWidget::disconnectPage(StudyActivityWidget *page)
{
    setFocusProxy(nullptr);
    page->disconnect(this);
    page->disconnect(&m_reloadTimer);
    page->setActivitiesStatusFunc([last = m_activity.toJson()] { return last; });
}

// While all see one page, its links open for all.
void StudyActivityShareWidget::openUrl(const QString &url)
{
    const bool isForClass = m_isHomework || m_activity.status == WebCommon::Overview
        || m_activity.status == WebCommon::Explaining;
    const QPointer<StudyActivityShareWidget> self(this);
    emit signalOpenUrlInClassroom(LmsPages::address(url), !isForClass); // which may ask or refuse
    if (!self || !m_widgetMgr->getSharingWidget(WindowIds::LocalBrowser))
        return;
    // Else he would speak to the class about a page that nobody else sees.
    if (isForClass && !m_authority)
        m_widgetMgr->showTips(trId("ID_LMS_OnlyYouSeeLink"), nullptr);
    else if (!isForClass && m_isTeacher)
        m_widgetMgr->showTips(trId("ID_LMS_LinkForYou"), nullptr);
}

void StudyActivityShareWidget::postMessageToIm(
    const QString &type, const QString &msgId, const QJsonObject &data)
{
    if (m_sender && page())
        page()->postMessageToIm(type, msgId, data);
}

// --- What the page reports

void StudyActivityShareWidget::onActivityStatusChange(const QSharedPointer<WebCommon::ActivityPod> &pod)
{
    qInfo() << "XXXXXXXXXXX pod" << pod->toString();
    const ActivityStatus reported = ActivityStatus::of(*pod);
    const bool isNew = reported != m_activity || pod->endStatus != m_activityEndStatus;
    if (!isNew || !m_authority) // without authority the others would hear nothing of it
        return;

    const QPointer<Model> model = Model::getInstance();
    if (pod->isExplaining() && pod->explainerId != 0 && model && !model->isOnline(pod->explainerId)) {
        showTip(trId("ID_LMS_ExplainerIsAway"));
        return; // the page hears that nothing has changed
    }

    const ActivityStatus before = std::exchange(m_activity, reported);
    m_activityEndStatus = pod->endStatus;
    if (pod->isExplaining() && !m_isHomework)
        selectExplainer(*pod);
    const bool leavesResults = reported.status == WebCommon::Overview && before.status != WebCommon::Overview;
    if (std::exchange(m_whiteBoardVisible, mayDraw()) && (!m_whiteBoardVisible || leavesResults))
        clearWhiteBoard(); // what was drawn there would lie over another page
    adjustExamShareMode();
    onActivityChanged(before);
    if (pod->isExplaining() && mayTakeBack()) // a student may have no button to give it back
        showTip(howToTakeBack());
    shareReport();
}

// The first one at once. Of a page that reports without end the class hears now and then how far it is.
void StudyActivityShareWidget::shareReport()
{
    m_hasNewReport = m_reportPause.isActive();
    if (m_hasNewReport)
        return;
    sendStatus();
    m_reportPause.start();
}

QString StudyActivityShareWidget::howToTakeBack() const
{
    const QPointer<Model> model = Model::getInstance();
    if (!mayTakeBack())
        return QString();
    const QString name = model->getUserName(sharer().first);
    return hasTakeBackButton() ? trId("ID_LMS_HowToGoOn").arg(name, trId("ID_LiveScreen_GoOn"))
                               : trId("ID_LMS_HowToTakeBack").arg(name, shareTitle());
}

// An assistant doesn't stop the teacher by a slip.
bool StudyActivityShareWidget::hasTakeBackButton() const
{
    const QPointer<Model> model = Model::getInstance();
    return mayTakeBack() && (model->isTeacher() || !model->isTeacherLike(sharer().first));
}

bool StudyActivityShareWidget::mayTakeBack() const
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || !m_authority || !isTeacherLike())
        return false;
    const bool isLed = model->isOnline(sharer().first, sharer().second);
    const bool isUnseen = m_activity.status == WebCommon::Reviewing && !isLed; // students see nobody's page
    if (view() != ActivityView::Picture && !isUnseen)
        return false;
    return m_activity.status != WebCommon::Overview || !isLed || model->isTeacher()
        || !model->isTeacherLike(sharer().first); // an assistant looks at a teacher's
}

void StudyActivityShareWidget::takeBack()
{
    using namespace WebCommon;
    if (!mayTakeBack())
        return;
    if (goesOnAnew()) {
        manager()->openHomeworkShare(m_url, false, QSharedPointer<OpaqueCommonPod>::create(!m_hasBoard));
        return;
    }
    const auto pod = QSharedPointer<ActivityPod>::create(m_activity.id, EnLMSActivityFrom(m_activity.type),
        EnLMSExamStatus(m_activity.status), m_activity.passThrough, Model::getLocalUserId(),
        EnActivityEndStatus(0));
    selectExplainer(*pod);
    m_activityEndStatus = -1; // new, even where the same member only changes the device
    onActivityStatusChange(pod);
}

void StudyActivityShareWidget::selectExplainer(const WebCommon::ActivityPod &pod)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model || pod.explainerId == 0 || !model->isOnline(pod.explainerId))
        return; // nobody could show anything
    if (pod.endStatus == WebCommon::ExplanationEnded)
        m_sharePersonClientId = m_createClientID;
    else if (pod.explainerId == Model::getLocalUserId())
        m_sharePersonClientId = model->getClientID();
    else if (pod.explainerId != m_openerUid) // else the status says on which device
        m_sharePersonClientId = NoClient;
    m_openerUid = pod.explainerId;
    if (!model->isOnline(m_openerUid, sharer().second))
        m_sharePersonClientId = model->getCurrentMicDeviceClientID(m_openerUid);
}

void StudyActivityShareWidget::onActivityChanged(const ActivityStatus &before)
{
    const int status = m_activity.status;
    if (status == WebCommon::Explaining && m_activity != before)
        emit closeAllWebShareLocal();
    if (status == WebCommon::Answering && m_sender && page() && !ownExamImages()) // it still has to report
        page()->clearExamEditImgCbKey();
    if (status == before.status || isTeacherLike())
        return;
    const bool mayAnswer = status == WebCommon::Answering || status == WebCommon::Testing;
    SharingWidget *lookedUp = m_widgetMgr->getSharingWidget(WindowIds::LocalBrowser);
    // A page that the student has looked up would cover the new question, or what the teacher speaks about.
    if (status != WebCommon::Ended && lookedUp && lookedUp->zIndex() >= zIndex())
        m_widgetMgr->changeZIndexOfWidget(lookedUp, qMax(1U, zIndex()) - 1);
    SharingWidget *window = m_widgetMgr->findAlsoAwaited(WindowIds::OwnStudyActivityExamImage);
    auto *image = qobject_cast<ExamImageEditorWidget *>(window);
    if (image && image->isOver() && mayAnswer)
        image->closeForClass(Decided); // the strokes are back when the picture is opened again
    else if (image)
        image->finish();
}
