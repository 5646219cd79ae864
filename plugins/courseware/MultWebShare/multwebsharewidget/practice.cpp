// Which member works on which page, and whose page all watch.

#include "multwebsharewidget.h"

#include "common/textid.h"
#include "common/thememessagebox.h"
#include "livescreen/websharereceiverwidgetbase.h"
#include "MultWebShare/multwebsharesender.h"
#include "WebShare/browserbar.h"

#include <KvoWidgets/comboboxinroom.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/windowshareevents.h>
#include <LinkEngine/commandusersettings.h>
#include <LinkEngine/model.h>
#include <LinkEngine/shareaudioinfo.h>

#include <QDebug>
#include <QPushButton>
#include <QSignalBlocker>
#include <QStackedWidget>
#include <QToolButton>

#include <algorithm>
#include <array>

namespace {

const QString ButtonStyle
    = QStringLiteral("QPushButton {padding: 0 10px; background: %1; border: none; border-radius: 3px;"
                     " color: white; font: 12px;}"
                     "QPushButton:hover {background: %2;}");

// Only there can another member work on the page.
bool isPcDevice(const Model &model, quint64 uid)
{
    // Only the listed mobile types rule a member out. An unknown type and one in neither list both
    // count as a PC, the latter with a warning in the log.
    constexpr std::array<quint32, 5> Mobile = {0x1000000, 0x2000000, 0x4000000, 0x5000000, 0x6000000};
    constexpr quint32 Unknown = 0, Pc = 0x8000000;
    const quint32 type = model.getClientType(uid);
    if (std::find(Mobile.begin(), Mobile.end(), type) != Mobile.end())
        return false;
    if (type != Unknown && type != Pc)
        qWarning() << "Unsupported  ClientType" << type << "maybe offline?";
    return true;
}

// The text names what the next click does, not the present state: states 1 and 3 give stop, 2
// gives continue and 0 gives start.
const char *practiceButtonText(int state)
{
    if (PracticeView::isPractising(state))
        return "ID_Stop_Practicing";
    return state == PracticeView::Paused ? "ID_Continue_Practicing" : "ID_Start_Practicing";
}

} // namespace

// --- Controls of the teacher

void MultWebShareWidget::setPracticeButtonVisible(bool visible)
{
    // Once a practice has begun the button stays wanted for whoever teaches, even if the caller
    // passes false, because the practice is ended and continued only through it.
    const QPointer<Model> model = Model::getInstance();
    if (m_practiceBtn)
        m_bar->setWanted(m_practiceBtn,
            model && model->isTeacherLike(0) && (visible || m_shareStatus != PracticeView::None));
}

void MultWebShareWidget::setPracticeButtonState()
{
    if (!m_practiceBtn)
        return;
    m_practiceBtn->setText(trId(practiceButtonText(m_shareStatus)));
    m_practiceBtn->setStyleSheet(isNotPracticing()
            ? ButtonStyle.arg(QStringLiteral("#009265"), QStringLiteral("#04BD84"))
            : ButtonStyle.arg(QStringLiteral("#E06666"), QStringLiteral("#E06666")));
}

void MultWebShareWidget::setStudentSelectorVisible(bool visible)
{
    // A master classroom keeps the selector hidden whatever the caller asks for. Without a model
    // or a classroom state, the argument alone decides.
    const QPointer<Model> model = Model::getInstance();
    const CommandClassroomState *state = model ? model->getCommandClassroomState() : nullptr;
    const bool mayShow = visible && !(state && state->isMasterClassroom());
    for (QWidget *widget : std::initializer_list<QWidget *>{m_leftBtn, m_studentBox, m_rightBtn})
        if (widget)
            m_bar->setWanted(widget, mayShow);
}

// The opener is back in the class.
void MultWebShareWidget::resumePractice()
{
    // The box is set with its signals blocked, so that onChangeRecvUid() runs exactly once, by the
    // direct call, whether or not the index moved. That call takes the uid from the box: if the
    // student watched before isn't listed yet, m_recvUid falls back to the entry that is current
    // there. It also clears m_awaitedUid, so the student must be noted after it, and
    // updateStudentBox() selects him when he appears.
    setStudentSelectorVisible(m_shareStatus != PracticeView::None);
    setPracticeButtonVisible(true);
    setPracticeButtonState();
    const quint64 watched = m_recvUid;
    {
        const QSignalBlocker blocker(m_studentBox);
        selectStudent(watched);
    }
    onChangeRecvUid();
    if (m_recvUid != watched)
        m_awaitedUid = watched;
}

void MultWebShareWidget::fillStudentBox()
{
    const QPointer<Model> model = Model::getInstance();
    m_studentBox->addItem(model ? model->getUserName(m_openerUid) : QString(), m_openerUid);
    updateStudentBox();
}

// The opener stays at its top.
void MultWebShareWidget::updateStudentBox()
{
    const QPointer<Model> model = Model::getInstance();
    if (!m_studentBox || !model)
        return;
    // Selecting the opener below runs onChangeRecvUid() through the box's signal, and that clears
    // m_awaitedUid. The copy keeps the awaited student through the clean-up.
    const quint64 awaited = m_awaitedUid;
    // Runs from the end because removing a row moves up those behind it, and stops before row 0,
    // the opener's.
    for (int i = m_studentBox->count() - 1; i > 0; --i) {
        const quint64 uid = m_studentBox->itemData(i).toULongLong();
        if (model->isOnline(uid))
            continue;
        if (i == m_studentBox->currentIndex()) // all watch the teacher again, not the next in the list
            selectStudent(m_openerUid);
        m_studentBox->removeItem(i);
    }
    m_awaitedUid = awaited; // whoever was chosen in between
    for (const quint64 uid : model->getOnlinePersons())
        if (uid != m_openerUid && model->isStudent(uid) && m_studentBox->findData(uid) < 0)
            m_studentBox->addItem(model->getUserName(uid), uid);
    // The awaited student is in the list only while he is online. Until he is found, m_awaitedUid
    // keeps its value for the next call; once he is, it is reset, so he is selected only once.
    if (m_studentBox->findData(m_awaitedUid) >= 0)
        selectStudent(std::exchange(m_awaitedUid, 0));
}

// Who teaches may stand in at once, a student only for a student.
bool MultWebShareWidget::isWithoutLeader() const
{
    // The device that leads the practice never counts as without a leader. Elsewhere it does when
    // the opener's client is gone, or when he is still there but may no longer operate.
    const QPointer<Model> model = Model::getInstance();
    return model && !isOwn() && mayPutAway()
        && (model->presence(m_openerUid, m_createClientID) == Model::Gone || !model->mayOperate(m_openerUid));
}

bool MultWebShareWidget::mayTakeOver() const
{
    // Stricter than isWithoutLeader(): the member also needs authority and has to be one who
    // teaches.
    const QPointer<Model> model = Model::getInstance();
    return isWithoutLeader() && m_authority && model->teaches();
}

void MultWebShareWidget::takeOver()
{
    // The old leader and isMyOpen() are read first, since the base class's call changes who leads.
    // If the leader's own page was watched, the new leader's takes its place, while a watched
    // student stays. The window is then looked up again by its file. It remembers whom it stands
    // in for, unless the member only moved the lead between his own devices, and
    // onPersonOnlineChanged() uses this to hand the lead back.
    const quint64 leader = m_openerUid;
    const bool isOtherDevice = isMyOpen(); // of this member
    if (m_recvUid == leader)
        m_recvUid = Model::getLocalUserId();
    BrowserWindowBase::takeOver();
    auto *own = qobject_cast<MultWebShareWidget *>(m_widgetMgr->getSharingWidget(fileId()));
    if (own && !isOtherDevice)
        own->m_standsInFor = leader;
}

QString MultWebShareWidget::whyItStays() const
{
    const QPointer<Model> model = Model::getInstance();
    // Three things decide the text: whether this member may close the window, whether a practice
    // is running, and whether the opener's name is known. The texts with a name would have a gap
    // without one, so that case is settled first.
    const bool mayClose = isMyOpen() || isWithoutLeader() || !model;
    const QString leader = model ? model->getUserName(m_openerUid) : QString();
    if (!mayClose && leader.isEmpty()) // his line has just broken
        return trId(hasPageForEach() ? "ID_SharingWidget_PageForEach"
                                     : "ID_documenteditor_OnlyTeacherOrOwnerCanClose");
    if (isNotPracticing())
        return mayClose ? trId("ID_You_Need_To_Close_MultWebShare")
                        : trId("ID_Practice_OpenedBy").arg(leader);
    return isOwn() || !model ? trId("ID_Stop_Ppracticing_When_Close") : trId("ID_Practice_LedBy").arg(leader);
}

void MultWebShareWidget::onPersonOnlineChanged(quint64 uid)
{
    const QPointer<Model> model = Model::getInstance();
    if (!m_sender || !model || !model->isOnline(Model::getLocalUserId(), model->getClientID()))
        return; // without a connection everybody seems to have left

    // Hands the lead back to the teacher or assistant who had it. As in takeOver(), a watched
    // leader's page is replaced by that of the next leader, and a watched student stays. The
    // return skips the updates below, which are for a window that keeps its lead.
    if (uid == m_standsInFor && model->isOnline(uid) && model->isTeacherLike(uid)) {
        if (m_recvUid == m_openerUid)
            m_recvUid = uid;
        moveTo(uid, model->getCurrentMicDeviceClientID(uid));
        return;
    }
    updateStudentBox();
    if (uid == m_openerUid)
        setAuthority(getAuthority());
    if (uid == m_recvUid && model->isOnline(uid))
        showPage(m_shareStatus); // perhaps on another device of the same member
}

// An unknown uid, or a device without the box, changes nothing. Otherwise a new index makes the
// box emit its signal and so runs onChangeRecvUid(), which may send a status. Callers who don't
// want that block the box's signals first.
void MultWebShareWidget::selectStudent(quint64 uid)
{
    const int index = m_studentBox ? m_studentBox->findData(uid) : -1;
    if (index >= 0)
        m_studentBox->setCurrentIndex(index);
}

// Students who are only passed hear nothing of it.
void MultWebShareWidget::onLeftRightClicked(bool left)
{
    // With the signals blocked the box moves on without onChangeRecvUid(), and each click starts
    // the timer afresh. At the ends the index stays put: with three entries, a step right from
    // index 2 gives 3 and is bound to 2. The opener's row keeps the count at one or more, so the
    // bounds are valid.
    const QSignalBlocker blocker(m_studentBox);
    const int index = m_studentBox->currentIndex() + (left ? -1 : 1);
    m_studentBox->setCurrentIndex(qBound(0, index, m_studentBox->count() - 1));
    m_choosing.start();
}

void MultWebShareWidget::onChangeRecvUid()
{
    // A choice made directly in the box overrides the steps still waiting for the timer. The page
    // is applied even if the uid is the same, but a status goes out only when it differs. Passing
    // the present state as the one before means that no practice seems to have begun or ended.
    // Callers who still need m_awaitedUid have to restore it afterwards.
    m_choosing.stop();
    const quint64 uid = m_studentBox->currentData().toULongLong();
    const bool isOther = std::exchange(m_recvUid, uid) != uid;
    m_awaitedUid = 0;
    applyPractice(m_shareStatus);
    if (isOther)
        sendStatus();
    const QPointer<Model> model = Model::getInstance();
    if (model && uid != m_openerUid && !isPcDevice(*model, uid))
        showBalloonTip(trId("ID_Unable_Operate_Not_PC"));
}

void MultWebShareWidget::onPracticeButtonClicked()
{
    const QString start = isBookmarkPage() ? QString() : m_sender->currentUrl(); // whatever the line says
    // Only starting and continuing need a page. A running practice can be ended from the bookmark
    // page too.
    if (start.isEmpty() && isNotPracticing()) {
        showBalloonTip(trId("ID_Need_Open_Page_Before_Practicing"));
        return;
    }
    // The window may be closed or destroyed while the question is open, so the guard is tested
    // before hasClosed() touches the object. The question comes only if continuing would replace
    // the students' pages: with the same start as before they go on where they were.
    const QPointer<MultWebShareWidget> guard(this);
    if (m_shareStatus == PracticeView::Paused && start != m_url && hasStudentsPages()
        && (!ThemeMessageBox<0>::acceptsLoss(this, trId("ID_Practice_OnAnotherPage")) || !guard
            || hasClosed()))
        return;
    // The states run from 0 to 1, then change between 2 and 3. Nothing here leads back to None, so
    // the selector has to be shown only once.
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
        // The blocked signal kept onChangeRecvUid() from doing this, so the watched member and the
        // awaited one are set by hand.
        m_recvUid = m_openerUid;
        m_awaitedUid = 0;
    } else {
        // Set only when a practice begins or goes on. During a pause m_url keeps the last start,
        // with which the next click compares the current page.
        m_url = start;
    }
    m_isShareAudio = isNotPracticing();
    applyPractice(m_shareStatus);
    sendStatus();
}

// They outlive the practice, with all that was typed there.
bool MultWebShareWidget::hasStudentsPages() const
{
    // The box holds the opener too, so a count above 1 means that at least one student is listed.
    // Devices without the box can't tell and assume there are pages.
    return m_shareStatus != PracticeView::None && (!m_studentBox || m_studentBox->count() > 1);
}

// --- Who sees which page

// Of several devices of a student the first one counts. A teacher who hasn't opened the window never shows a
// page, whoever is named: another member would work in it.
bool MultWebShareWidget::isShownHere() const
{
    const QPointer<Model> model = Model::getInstance();
    return m_recvUid == Model::getLocalUserId()
        && (isMyOpen() ? isMyClient() : model->isStudent(0) && model->isClientIdMinimum());
}

void MultWebShareWidget::applyPractice(int stateBefore)
{
    // onBackInClass() and onPersonOnlineChanged() call showPage() directly instead and drop its
    // tip, since the practice itself hasn't changed there.
    showTipOf(showPage(stateBefore), stateBefore == PracticeView::Unknown);
}

PracticeView::Tip MultWebShareWidget::showPage(int stateBefore)
{
    const QPointer<Model> model = Model::getInstance();
    if (!model)
        return PracticeView::NoTip;
    // The values are matched by position: isOpener, isShown, teaches, onlyWatches.
    const PracticeView::Member member{isOwn(), isShownHere(), model->isTeacher(0) || isMyOpen(),
        model->isAuditorLike(0) || model->isTeacherAssistant(0)};
    const PracticeView view = PracticeView::of(member, m_shareStatus, stateBefore);
    if (view.page == PracticeView::Watched)
        showReceiverPage();
    else
        showOwnPage(view.page == PracticeView::OwnForClass);
    // Has to follow the switch of pages, because it reads from the stack which one is in front.
    updateOperateState();
    return view.tip;
}

void MultWebShareWidget::showTipOf(PracticeView::Tip tip, bool isNew)
{
    // Shared by all windows of the program: the tip about the teacher's page comes once per run,
    // and again only for a window that is new here. If another member is shown during a practice
    // or a pause, that tip gives way to the one with his name.
    static bool hasToldOfTeacher = false;
    const QPointer<Model> model = Model::getInstance();
    const bool isOthers = m_shareStatus != PracticeView::None && m_recvUid != m_openerUid;
    switch (tip) {
    case PracticeView::NoTip:
        break;
    case PracticeView::MayOperate:
        showBalloonTip(trId("ID_Can_Operate_Page"));
        break;
    case PracticeView::PracticeEnded:
        showBalloonTip(trId("ID_View_Teacher_Page_When_End"));
        break;
    case PracticeView::WatchingTeacher:
        if (!isOthers) {
            if (!std::exchange(hasToldOfTeacher, true) || isNew)
                showBalloonTip(trId("ID_View_Teacher_Page"));
            break;
        }
        Q_FALLTHROUGH();
    case PracticeView::WatchingOther:
        if (model && model->isOnline(m_recvUid))
            showBalloonTip(trId("ID_Watching_Who_Page").arg(model->getUserName(m_recvUid)));
        break;
    }
}

// --- Pages

void MultWebShareWidget::showOwnPage(bool forClass)
{
    if (!m_sender)
        return;
    m_pageStack->setCurrentWidget(m_sender);
    setFocusProxy(m_sender->webView());
    leaveFingersToPage(true);
    // Forgetting whom the receiver watched makes showReceiverPage() set the person again next
    // time, even if it is the same one.
    m_receiver->stopWatching();
    m_watched = {};
    // The start page is loaded only if it differs from the one last loaded here. A student who
    // began at page A and continues at A keeps what he has done; if the teacher continues at page
    // B, B is loaded.
    if (!isOwn() && std::exchange(m_practiceStart, m_url) != m_url)
        setUrl(m_url);

    // Only the page shown to the class outside a running practice shares its sound. During the
    // practice even the watched page doesn't.
    const bool isHeard = forClass && !PracticeView::isPractising(m_shareStatus);
    m_sender->webView()->SetAudioFlag(isHeard ? QCefWebPage::SharedAudio : 0);
    shareSound(isHeard);
    if (!forClass) {
        m_sender->endCapture();
    } else if (!m_sender->isCapturing()) {
        // Reached only when a capture begins, so the member isn't told again at each later update
        // that the others are looking at his page.
        m_sender->initCapture();
        if (!isOwn())
            showBalloonTip(trId("ID_MutiPartScreenShareHandler_LookingAtScreen").arg(trId("ID_me"))
                + trId("ID_comma1") + trId("ID_Teacher_Operator"));
    }
    if (m_bar)
        allowFind(true);
}

// Others may need longer to come back.
void MultWebShareWidget::onBasicBreakDown()
{
    // Noted before the connection is dealt with, as updateStudentBox() may later drop the student
    // from the list and return to the opener's page.
    if (isOwn() && m_recvUid != m_openerUid)
        m_awaitedUid = m_recvUid;
    BrowserWindowBase::onBasicBreakDown();
}

void MultWebShareWidget::onBackInClass()
{
    showPage(m_shareStatus); // with its sound
    BrowserWindowBase::onBackInClass();
}

void MultWebShareWidget::showReceiverPage()
{
    const QPointer<Model> model = Model::getInstance();
    if (!m_receiver || !model)
        return;
    // The member's own page goes on existing behind the picture, so its capture and sound have to
    // be stopped here.
    m_sender->endCapture();
    m_sender->webView()->SetAudioFlag(QCefWebPage::MutedAudio);
    shareSound(false);
    if (m_bar)
        allowFind(false);
    m_pageStack->setCurrentWidget(m_receiver);
    setFocusProxy(m_receiver);
    leaveFingersToPage(false);
    // Before a practice the opener's page is the one to watch, whatever m_recvUid says. His client
    // is the one that opened the window, while a student's is taken from the model.
    const quint64 uid = m_shareStatus == PracticeView::None ? m_openerUid : m_recvUid;
    const uchar client = uid == m_openerUid ? m_createClientID : model->getCurrentMicDeviceClientID(uid);
    // Every status and every change of a member's presence may lead here. Comparing user and
    // client leaves a running picture alone, yet follows a student to another device.
    if (m_watched != std::pair(uid, client))
        m_receiver->setSharePerson(uid, client, model->getClientID());
    m_watched = {uid, client};
    if (isOwn()) {
        // Only the opener's device sends input to the watched page. For a student on a mobile
        // device the target is 0 instead of his uid.
        m_eventSender->SetTargetUID(isPcDevice(*model, uid) ? uid : 0);
        m_receiver->setFocus();
    } else {
        m_receiver->tellWhenGone(m_openerUid, m_createClientID); // nobody else can go on with the practice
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
    // Only requests to close are handled. With the close button disabled or a question open, the
    // request is passed over and suc keeps the caller's value.
    if (open || !getEnableCloseBtn() || ThemeMessageBox<0>::isOpenFor(this))
        return;
    if (getAuthority() && isNotPracticing()) {
        onCloseTriggered();
        return;
    }
    // A refusal has to be reported through both arguments: members with authority learn why the
    // window stays, others that they lack the permission.
    suc = false;
    errorMsg = getAuthority() ? whyItStays() : trId("ID_VoiceAI_PermissionDenied");
}
