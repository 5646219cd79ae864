#include "sharingwidget.h"

#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/thememessagebox.h"

#include <KvoBase/opaquecommonpod.h>
#include <KvoUtils/ipptmgr.h>
#include <KvoWidgets/kvowebview.h>
#include <KvoWidgets/simplemessagepopup.h>
#include <LinkEngine/model.h>

#include <QApplication>
#include <QCloseEvent>
#include <QDebug>

#include <algorithm>
#include <utility>
#include <vector>

namespace {

constexpr int NoticeTime = 2000; // ms

} // namespace

// From the wish to close a window until it has gone, or stays. While somebody holds it, the window may still
// close.
class SharingWidget::Closing final
{
public:
    Closing(SharingWidget *window, CloseWay way)
        : m_window(window)
        , m_way(way)
    { }
    ~Closing()
    {
        if (!m_told.empty()) // later: what drops it may be in the middle of something
            QTimer::singleShot(0, qApp, [window = m_window, told = std::move(m_told)] {
                for (const Told &tell : told)
                    tell(!window || window->hasClosed());
            });
    }

    using Told = std::function<void(bool isGone)>;
    void tell(const Told &told)
    {
        if (told)
            m_told.push_back(told);
    }
    bool makesWay() const { return !m_told.empty(); } // what opens in its place waits for it
    void tellThatGone()
    {
        for (const Told &tell : std::exchange(m_told, {}))
            tell(true);
    }

    CloseWay way() const { return m_way; }
    void decide() { m_way = Decided; }
    bool isPossible() const { return m_window && !m_window->hasClosed(); }

private:
    const QPointer<SharingWidget> m_window;
    CloseWay m_way;
    std::vector<Told> m_told;
};

void SharingWidget::closeForClass(CloseWay way, std::function<void(bool isGone)> closed)
{
    qInfo() << "onCloseTriggered";
    std::shared_ptr<Closing> closing = m_closing.lock();
    if (!closing)
        m_closing = closing = std::make_shared<Closing>(this, way);
    closing->tell(closed);
    if (way == Decided)
        closing->decide();
    beginToClose(closing);
}

void SharingWidget::beginToClose(const std::shared_ptr<Closing> &closing)
{
    if (hasClosed())
        return;
    if (closing->way() == Decided) {
        endClosing(closing);
        return;
    }
    const auto askAboutLoss = [this, closing] {
        if (!closing->isPossible())
            return;
        QString question = closingQuestion();
        const QPointer<Model> model = Model::getInstance();
        const QString opener = isShownByAnother() ? model->getUserName(m_openerUid) : QString();
        if (question.isEmpty() && losesEntries())
            question = trId("ID_Close_WrittenOnPage").arg(getDockItemName());
        if (question.isEmpty() && model && !model->teaches())
            question = lossOfOthers();
        if (!question.isEmpty() && !opener.isEmpty())
            question.prepend(trId("ID_SharingWidget_OpenedBy").arg(opener) + QLatin1Char(' '));
        if (!question.isEmpty() && closing->makesWay())
            question.prepend(trId("ID_SharingWidget_MakesWay").arg(getDockItemName()) + QLatin1Char(' '));
        const bool mayClose = question.isEmpty() || ThemeMessageBox<0>::acceptsLoss(this, question);
        if (!closing->isPossible())
            return;
        if (mayClose)
            endClosing(closing);
        else
            m_leavesBoard = false; // no next window takes it over
    };
    if (ThemeMessageBox<0>::isOpenFor(this))
        return;
    if (closing->way() != Replaced) {
        if (!mustStay())
            settle(askAboutLoss);
    } else if (!staysWithLeader()) {
        askAboutLoss();
    }
}

void SharingWidget::endClosing(const std::shared_ptr<Closing> &closing)
{
    if (m_widgetMgr->isAwaited(this)) {
        m_closesOnceBack = closing; // the class couldn't hear of it now
        return;
    }
    if (!m_authority && !isExpansionScreen())
        return;
    endContent();
    if (!isExpansionScreen()) {
        sendFileViewOperationTrack(1);
        sendSharingExtensionInfo(true);
    }
    m_widgetMgr->closeEditorsOf(*this, WindowSurroundings::ClosedHere);
    letGo();
    sendClosed();
    clearRemoteBlackboardData();
    if (!isExpansionScreen()) {
        makeCloseTriggeredRetValue(true);
    }
    emit widgetClose(this); // the window may be gone when this returns
    closing->tellThatGone();
}

// The others may have written there since its user was asked. The question comes later: until all have heard
// that the member is back, the class gets nothing from this program.
void SharingWidget::closeOnceBack()
{
    if (const std::shared_ptr<Closing> closing = std::exchange(m_closesOnceBack, nullptr))
        QTimer::singleShot(0, this, [this, closing] { beginToClose(closing); });
}

QString SharingWidget::closingQuestion() const
{
    return losesWriting() ? trId("ID_SharingWidget_WritingLost").arg(getDockItemName()) : QString();
}

bool SharingWidget::losesEntries() const
{
    return holdsEntries() || (hasPageForAll() && isShownByAnother());
}

bool SharingWidget::holdsEntries() const
{
    const QList<QCefWebPage *> pages = findChildren<QCefWebPage *>();
    return std::any_of(pages.begin(), pages.end(), std::mem_fn(&QCefWebPage::holdsEntries));
}

bool SharingWidget::mustStay()
{
    const bool isForbidden = !m_authority && !isExpansionScreen(); // a tab can be pressed without
    return isForbidden || staysWithLeader();
}

bool SharingWidget::staysWithLeader()
{
    using MOLE::WindowRules;
    const bool hasLeader
        = hasPageForEach() || WindowRules::of(m_widgetType).testFlag(WindowRules::ClosesWithLeader);
    const bool stays = hasLeader && !mayPutAway();
    if (stays)
        tellWhyItStays();
    return stays;
}

void SharingWidget::tellWhyItStays()
{
    showTip(trId(
        hasPageForEach() ? "ID_SharingWidget_PageForEach" : "ID_documenteditor_OnlyTeacherOrOwnerCanClose"));
}

// Nobody else would ever see it.
void SharingWidget::closeUnheard()
{
    if (!manager() || hasClosed())
        return;
    emit manager()->extendFileToast(trId("ID_SharingWidget_NotShared").arg(getDockItemName()));
    m_widgetMgr->onCloseWidget(this, false);
}

void SharingWidget::letGo()
{
    if (!std::exchange(m_hasLetGo, true))
        keepWork();
}

void SharingWidget::closeEvent(QCloseEvent *event)
{
    if (isExpansionScreen() && event->spontaneous() && m_isTeacher) {
        event->ignore(); // the host decides
        QTimer::singleShot(1, this, [this] { m_widgetMgr->closeExtended(this); });
        return;
    }

    letGo();
    m_closeSent = true;
    const QPointer<Model> model = Model::getInstance();
    if (isSlideKind() && model && model->isLocalClassroom())
        clearPptBoardMoleDataFromRemote();
    unRegWhiteBoard(); // its name may belong to another window before this one is deleted
    emit signalCoursewarePreviewFinished(QSharedPointer<OpaqueCommonPod>::create(
        m_fileKey.previewParams ? QVariant::fromValue(m_fileKey.previewParams) : QVariant()));
    QWidget::closeEvent(event);
}

void SharingWidget::clearRemoteBlackboardData()
{
    if (isSlideKind())
        clearPptBoardMoleDataFromRemote();
    else
        deinit();
}

void SharingWidget::deinit()
{
    if (m_whiteBoardEnabled && !m_leavesBoard)
        clearWhiteBoard();
}

void SharingWidget::makeCloseTriggeredRetValue(bool value)
{
    if (!m_closeTriggeredRetValue)
        m_closeTriggeredRetValue = QSharedPointer<OpaqueCommonPod>::create();
    m_closeTriggeredRetValue->setValue(0, value);
}

void SharingWidget::closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context)
{
    commonCloseNotice(context);
}

void SharingWidget::commonCloseNotice(QSharedPointer<OpaqueCommonPod> context)
{
    if (!m_authority)
        return;

    QString text = context ? context->first().toString() : QString();
    if (text.isEmpty())
        text = trId("ID_HomeworkImageEditort_CloseTaskImageFirst");
    comeForward();
    SimpleMessagePopup::popupSimpleMessage(text, NoticeTime, this);
}

void SharingWidget::comeForward()
{
    if (m_minimum)
        m_widgetMgr->clickCoursewareBtn(fileId());
    emit activateWidget(this);
}
