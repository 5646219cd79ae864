#include "h5pptextendwidget.h"

#include "common/classroles.h"
#include "common/playerkind.h"
#include "common/statusbytes.h"
#include "h5pptextendcontentform.h"
#include "pptwebview/pptwebview.h"
#include "sharingwidget/sharingwidgettool.h"
#include "sharingwidgetmgr/extendedsignals.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoPainterBase/kvopainter.h>
#include <KvoWidgets/kvogestureguidewidget.h>

#include <QStackedWidget>
#include <QVBoxLayout>

namespace {

constexpr int SlideBoard = 4;

bool enter(SharingWidget::WidgetType type, int playerKind)
{
    return WindowFactory::addExtended(type, ListData::Slides,
        [playerKind](const FileKey &key) { return new H5PptExtendWidget(key, nullptr, playerKind); });
}

const bool registered = enter(SharingWidget::H5Ppt, PlainDeck) && enter(SharingWidget::PptV10, DeckV10)
    && enter(SharingWidget::Ippt, IpptDeck) && enter(SharingWidget::Eppt, EpptDeck);

} // namespace

H5PptExtendWidget::H5PptExtendWidget(FileKey key, QWidget *parent, int playerKind)
    : SlideWindowBase(key, parent, playerKind)
    , m_form(new H5PptExtendContentForm(stack(), this, playerKind))
{
    setUpForm(m_form);
    m_whiteBoard->setBoardType(SlideBoard);
    if (m_isTeacher)
        m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(stack(), 1);
    showGestureGuide(KvoGestureGuideWidget::Extended);

    connect(ClientExpansionMgr::instance(), &ClientExpansionMgr::sigExpansionPptVoiceChanged, this,
        [this](QWidget *window, bool on) {
            if (window == this)
                setAudioEnabled(on);
        });
    connect(m_form, &H5PptExtendContentForm::signalPageChanged, this, [this](int page, int count) {
        if (manager())
            emit manager()->extendPptPageChanged(this, page, count);
    });
}

// --- For the client

void H5PptExtendWidget::goForward()
{
    m_form->onForwardClicked();
}

void H5PptExtendWidget::goBackward()
{
    m_form->onBackwardClicked();
}

void H5PptExtendWidget::setFreeRead(bool free)
{
    if (free == m_freeRead)
        return;
    m_freeRead = free;
    sendStatus();
}

void H5PptExtendWidget::setAudioEnabled(bool on)
{
    webview()->SetAudioFlag(on ? 0 : QCefWebPage::MutedAudio);
}

// --- Opening and following

void H5PptExtendWidget::openBoard(const FileKey &key)
{
    regWhiteBoard(); // the slides' own follow as they are shown
    m_lastBoardPage = 0;
    if (!setFileOfBoard(key, false))
        tellBoardIsNotKept();
}

void H5PptExtendWidget::showOpened(bool byAddress)
{
    if (byAddress)
        show();
    else
        m_widgetMgr->showWidgetOnCreate(this);
}

void H5PptExtendWidget::writeLast(StatusWriter &status) const
{
    status.boolean(!m_freeRead);
}

void H5PptExtendWidget::readLast(StatusReader &status)
{
    const bool wasFree = m_freeRead;
    if (!status.atEnd())
        m_freeRead = status.uint8() == 0;
    if (m_freeRead != wasFree)
        tellFollower(m_freeRead);
    emit sigFreeReadChanged(m_freeRead);
    if (!ClassRoles::leadsExtendedScreen())
        setAuthority(m_freeRead);
}

bool H5PptExtendWidget::hasRestarted(const SlideStatus &before, const SlideStatus &now) const
{
    return now.player.isEmpty() && !before.player.isEmpty();
}

void H5PptExtendWidget::setAuthority(bool authority)
{
    const bool mayTurn = authority || (m_freeRead && !ClassRoles::leadsExtendedScreen());
    if (m_widgetTool)
        m_widgetTool->setEnabled(mayTurn);
    SlideWindowBase::setAuthority(mayTurn);
    emit sigFreeReadChanged(m_freeRead);
}

// --- Frame

QPixmap H5PptExtendWidget::captureContent()
{
    return stack()->grab();
}

void H5PptExtendWidget::showEvent(QShowEvent *event)
{
    SharingWidget::showEvent(event);
    setAudioEnabled(true);
}

void H5PptExtendWidget::hideEvent(QHideEvent *event)
{
    SharingWidget::hideEvent(event);
    setAudioEnabled(false);
}

void H5PptExtendWidget::handToClient()
{
    IPptMgr *client = manager();
    if (!client)
        return;
    onExtendedSignal(client, &IPptMgr::extendPptNextPage, this, &H5PptExtendWidget::goForward);
    onExtendedSignal(client, &IPptMgr::extendPptPrePage, this, &H5PptExtendWidget::goBackward);
    onExtendedSignal(client, &IPptMgr::extendPptFreeRead, this, &H5PptExtendWidget::setFreeRead);
    m_widgetMgr->manageExtendedWindow(this);
    emit client->extendPptCreat(this, webview(), filename(), getFileKey().fileType);
}
