// Who works on which page, and whose all watch.

#include "multwebsharewidget.h"

#include "common/textid.h"
#include "livescreen/websharereceiverwidgetbase.h"
#include "MultWebShare/multwebsharesender.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"
#include "WebShare/browserbar.h"

#include <KvoWidgets/comboboxinroom.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/windowshareevents.h>
#include <LinkEngine/model.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QPushButton>
#include <QSignalBlocker>
#include <QStackedWidget>
#include <QToolButton>

namespace {

const QString ButtonStyle
    = QStringLiteral("QPushButton {padding: 0 10px; background: %1; border: none; border-radius: 3px;"
                     " color: white; font: 12px;}"
                     "QPushButton:hover {background: %2;}");

bool isPerson(const QPointer<Model> &model, quint64 uid)
{
    return model && uid != 0 && model->isOnline(uid);
}

const char *buttonText(int state)
{
    if (PracticeView::isPractising(state))
        return "ID_Stop_Practicing";
    return state == PracticeView::Paused ? "ID_Continue_Practicing" : "ID_Start_Practicing";
}

} // namespace

// --- Controls of the teacher

void MultWebShareWidget::setPracticeButtonVisible(bool visible)
{
    const QPointer<Model> model = Model::getInstance();
    if (m_practiceBtn)
        m_bar->setWanted(m_practiceBtn,
            model && model->isTeacherLike(0) && (visible || m_shareStatus != PracticeView::None));
}

void MultWebShareWidget::setPracticeButtonState()
{
    if (!m_practiceBtn)
        return;
    m_practiceBtn->setText(trId(buttonText(m_shareStatus)));
    m_practiceBtn->setStyleSheet(isNotPracticing()
            ? ButtonStyle.arg(QStringLiteral("#009265"), QStringLiteral("#04BD84"))
            : ButtonStyle.arg(QStringLiteral("#E06666"), QStringLiteral("#E06666")));
}

void MultWebShareWidget::setStudentSelectorVisible(bool visible)
{
    const QPointer<Model> model = Model::getInstance();
    const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr;
    const bool mayShow = visible && !(state && state->isMasterClassroom());
    for (QWidget *widget : std::initializer_list<QWidget *>{m_leftBtn, m_studentBox, m_rightBtn})
        if (widget)
            m_bar->setWanted(widget, mayShow);
}

void MultWebShareWidget::fillStudentBox()
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;
    m_studentBox->addItem(model->getUserName(m_openerUid), m_openerUid);
    for (const quint64 uid : model->getOnlinePersons())
        if (model->isStudent(uid) && uid != m_openerUid)
            m_studentBox->addItem(model->getUserName(uid), uid);
}

void MultWebShareWidget::onPersonOnlineChanged(quint64 uid)
{
    const QPointer<Model> model = Model::getInstance();
    if (!m_studentBox || !model || uid == m_openerUid)
        return;
    const int index = m_studentBox->findData(uid);
    if (index < 0 && model->isOnline(uid) && model->isStudent(uid)) {
        m_studentBox->addItem(model->getUserName(uid), uid);
    } else if (index >= 0 && !model->isOnline(uid)) {
        if (uid == m_recvUid) // all watch the teacher again, not the next in the list
            selectStudent(m_openerUid);
        m_studentBox->removeItem(index);
    }
}

void MultWebShareWidget::selectStudent(quint64 uid)
{
    const int index = m_studentBox ? m_studentBox->findData(uid) : -1;
    if (index >= 0)
        m_studentBox->setCurrentIndex(index);
}

void MultWebShareWidget::onLeftRightClicked(bool left)
{
    const int index = m_studentBox->currentIndex() + (left ? -1 : 1);
    m_studentBox->setCurrentIndex(qBound(0, index, m_studentBox->count() - 1));
}

void MultWebShareWidget::onChangeRecvUid()
{
    const quint64 uid = m_studentBox->currentData().toULongLong();
    const bool isOther = uid != m_recvUid;
    m_recvUid = uid;
    if (m_shareStatus == PracticeView::None || uid == m_openerUid)
        showOwnPage(true);
    else
        showReceiverPage();
    updateOperateState();
    if (isOther)
        sendStatus();
}

void MultWebShareWidget::onPracticeButtonClicked()
{
    const QString start = addressText();
    if (start.isEmpty() && isNotPracticing()) {
        showBalloonTip(trId("ID_Need_Open_Page_Before_Practicing"));
        return;
    }
    switch (m_shareStatus) {
    case PracticeView::None:
        m_shareStatus = PracticeView::Practising;
        setStudentSelectorVisible(true);
        break;
    case PracticeView::Paused:
        m_shareStatus = PracticeView::PractisingAgain;
        break;
    default:
        m_shareStatus = PracticeView::Paused;
        showBalloonTip(trId("ID_Student_View_My_Page_When_End"));
        break;
    }
    setPracticeButtonState();

    if (isNotPracticing()) {
        const QSignalBlocker blocker(m_studentBox); // one status says it all
        selectStudent(m_openerUid);
        m_recvUid = m_openerUid;
        showOwnPage(true);
        updateOperateState();
    } else {
        m_url = start;
    }
    m_isShareAudio = isNotPracticing();
    sendStatus();
}

// --- The others

void MultWebShareWidget::applyPractice(int stateBefore)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return;
    const quint64 user = Model::getLocalUserId();
    const PracticeView::Member member{m_recvUid == user, isMyOpen(), model->isTeacher(0), model->isStudent(0),
        model->isAuditorLike(user) || model->isTeacherAssistant(user)};
    const PracticeView view = PracticeView::of(member, m_shareStatus, stateBefore);
    if (view.page == PracticeView::Watched)
        showReceiverPage();
    else
        showOwnPage(view.page == PracticeView::OwnForClass);
    showTipOf(view.tip);
    updateOperateState();
}

void MultWebShareWidget::showTipOf(PracticeView::Tip tip)
{
    static bool hasToldOfTeacher = false;
    const QPointer<Model> model = Model::getInstance();
    switch (tip) {
    case PracticeView::NoTip:
        break;
    case PracticeView::WatchingTeacher:
        if (!hasToldOfTeacher)
            showBalloonTip(trId("ID_View_Teacher_Page"));
        hasToldOfTeacher = true;
        break;
    case PracticeView::MayOperate:
        showBalloonTip(trId("ID_Can_Operate_Page"));
        break;
    case PracticeView::PracticeEnded:
        showBalloonTip(trId("ID_View_Teacher_Page_When_End"));
        break;
    case PracticeView::WatchingOther:
        if (isPerson(model, m_recvUid))
            showBalloonTip(trId("ID_Watching_Who_Page").arg(model->getUserName(m_recvUid)));
        break;
    }
}

// --- Pages

void MultWebShareWidget::showOwnPage(bool forClass)
{
    if (!m_sender)
        return;
    const QPointer<Model> model = Model::getInstance();
    const bool isNew = m_pageStack->currentWidget() != m_sender || m_sender->isCapturing() != forClass;
    m_pageStack->setCurrentWidget(m_sender);
    m_receiver->stopWatching();
    m_watchedUid = 0;
    if (!isOwn() && m_loadedUrl != m_url) {
        m_loadedUrl = m_url;
        setUrl(m_url);
    }

    const bool isHeard = forClass && isOwn() && isNotPracticing();
    m_sender->webView()->SetAudioFlag(isHeard ? QCefWebPage::SharedAudio : 0);
    shareSound(isHeard);
    if (!forClass) {
        m_sender->stopCapture();
    } else {
        m_sender->startCapture();
        m_sender->webView()->webPage()->updateEmitImage();
        if (isNew && model && model->isStudent(0))
            showBalloonTip(trId("ID_MutiPartScreenShareHandler_LookingAtScreen").arg(trId("ID_me"))
                + trId("ID_comma1") + trId("ID_Teacher_Operator"));
    }
    if (m_bar)
        allowFind(true);
}

void MultWebShareWidget::showReceiverPage()
{
    const QPointer<Model> model = Model::getInstance();
    if (!m_receiver || !model)
        return;
    m_sender->stopCapture();
    m_sender->webView()->SetAudioFlag(QCefWebPage::MutedAudio);
    shareSound(false);
    if (m_bar)
        allowFind(false);
    m_pageStack->setCurrentWidget(m_receiver);
    const quint64 shown = m_shareStatus == PracticeView::None ? m_openerUid : m_recvUid;
    const uchar client = shown == m_openerUid ? m_createClientID : uchar(0);
    if (m_watchedUid != shown)
        m_receiver->setSharePerson(shown, client, model->getClientID());
    m_watchedUid = shown;
    if (isOwn()) {
        m_eventSender->SetTargetUID(shown);
        m_receiver->setFocus();
    }
}

void MultWebShareWidget::shareSound(bool on)
{
    ShareAudioInfo sound(fileId());
    if (on)
        sound.startShareAudio();
    else
        sound.stopShareAudio();
}

// --- Assistant

void MultWebShareWidget::onControlMultWebShare(bool open, bool &suc, QString &errorMsg)
{
    if (open || !getEnableCloseBtn())
        return;
    if (getAuthority() && isNotPracticing()) {
        onCloseTriggered();
        return;
    }
    suc = false;
    errorMsg = trId(getAuthority() ? "ID_Stop_Ppracticing_When_Close" : "ID_VoiceAI_PermissionDenied");
}
