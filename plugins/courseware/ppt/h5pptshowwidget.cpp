#include "h5pptshowwidget.h"

#include "common/classroles.h"
#include "common/pagelistpopup.h"
#include "common/playerkind.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "h5pptcontentform.h"
#include "pptwebview/pptwebview.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/kvosettings.h>
#include <KvoPainterBase/kvopainter.h>
#include <KvoUtils/kvoutils.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <LinkEngine/model.h>

#include <QResizeEvent>
#include <QStackedWidget>
#include <QVBoxLayout>

namespace {

constexpr int EmptyBoard = 5;
constexpr int SlideBoard = 4;
constexpr int WidthForLayoutButton = 500; // pixels
constexpr QPoint NoteBesideButton(-170, -300);

bool enter(SharingWidget::WidgetType type, int playerKind,
    const WindowKind &kind = {"PPT", WindowKind::Document | WindowKind::Paged, "ppt"})
{
    return WindowFactory::add(type, kind, [playerKind](const WindowFactory::Received &window) {
        return new H5PptWidget(FileKey(), window.parent(), playerKind);
    });
}

const bool registered = enter(SharingWidget::H5Ppt, PlainDeck) && enter(SharingWidget::PptV10, DeckV10)
    && enter(SharingWidget::Ippt, IpptDeck)
    && enter(SharingWidget::Eppt, EpptDeck, {"eppt", WindowKind::Document | WindowKind::Paged});

// Members can switch free reading off; the status then says nothing of it.
bool isSyncSwitchable()
{
    return KvoSettings::instance(QString())
        ->getLocalThenNet(QStringLiteral("SynRollingPPTFlag"), true)
        .toBool();
}

} // namespace

H5PptWidget::H5PptWidget(FileKey key, QWidget *parent, int playerKind)
    : SlideWindowBase(key, parent, playerKind)
    , m_form(new H5PptContentForm(stack(), this, playerKind))
{
    setUpForm(m_form);
    m_whiteBoard->setBoardType(EmptyBoard);
    m_form->setWhiteBoardViewport(m_whiteBoard->viewport());
    m_pageListView = new PageListPopup(
        m_form->pageLabel(), [this] { return m_form->currentPage(); }, this);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(stack(), 1);

    if (m_form->isEClassroomMode())
        setUpClassroomBar();
    else
        setDblClickTargetForFullScreen(m_form->bottomBar());

    connect(m_form, &SlideFormBase::signalSetPageCount, m_pageListView, &PageListPopup::setPageCount);
    connect(m_form, &H5PptContentForm::signalPageClicked, m_pageListView, &PageListPopup::toggle);
    connect(m_pageListView, &PageListPopup::pageChosen, this, &H5PptWidget::onPageIndexClicked);
    connect(m_form, &SlideFormBase::noteNeedToShowChanged, this, &H5PptWidget::onNoteWanted);
    connect(m_form, &H5PptContentForm::previewToggled, this, [this] { leaveRoomForTabs(m_tabsWidth); });
    connect(m_form, &H5PptContentForm::signalSyncChanged, this, [this](bool checked) {
        m_syncScroll = checked;
        sendStatus();
    });
}

H5PptWidget::~H5PptWidget()
{
    m_widgetMgr->hidePptWidgetNoteInfo(this);
}

void H5PptWidget::onPageIndexClicked(int page)
{
    m_form->turnToPage(page);
    trackOperation(QStringLiteral("切换页码"));
}

void H5PptWidget::setUpClassroomBar()
{
    takeBarIntoFrame(m_form->barFor(m_controlWidget));
    connect(m_form, &H5PptContentForm::signalSwitchLayout, this, [this] {
        m_form->setThumbsDirection(mirrorFrameBar() == Qt::RightToLeft ? 1 : 0);
        trackOperation(QStringLiteral("换边"));
    });
    showGestureGuide(KvoGestureGuideWidget::Slides);
}

// --- Opening

void H5PptWidget::openBoard(const FileKey &key)
{
    if (!m_whiteBoard)
        return;
    registerPageBoard(1);
    m_lastBoardPage = 1;
    m_whiteBoard->setBoardType(SlideBoard);

    if (!setFileOfBoard(key, true))
        tellBoardIsNotKept();
}

void H5PptWidget::showOpened(bool)
{
    m_widgetMgr->showWidgetOnCreate(this);
}

void H5PptWidget::onReady()
{
    SlideWindowBase::onReady();
    applySyncScrollState();
}

// --- Following

void H5PptWidget::writeLast(StatusWriter &status) const
{
    if (isSyncSwitchable())
        status.apart().boolean(m_syncScroll);
}

void H5PptWidget::readLast(StatusReader &status)
{
    if (!isSyncSwitchable() || status.atEnd())
        return;
    const bool wasSynchronous = m_syncScroll;
    m_syncScroll = status.uint8() != 0;
    applySyncScrollState();
    if (m_syncScroll != wasSynchronous && webview()->isReady())
        tellFollower(!m_syncScroll);
}

// While the class reads together, only who has the authority turns the slides.
void H5PptWidget::applySyncScrollState()
{
    const bool authority = getAuthority();
    const bool mayTurn = !m_syncScroll || authority;
    m_form->setEnabled(mayTurn);
    if (m_controlWidget)
        m_controlWidget->setEnabled(mayTurn);
    if (webview()->isReady()) {
        webview()->setEnabled(authority);
        m_form->setPageButtonsEnabled(mayTurn);
    }
    m_form->setSyncScrollState(!m_syncScroll, !ClassRoles::onlyFollows());
}

void H5PptWidget::setAuthority(bool authority)
{
    SlideWindowBase::setAuthority(authority);
    applySyncScrollState();
}

// --- Notes

void H5PptWidget::onNoteWanted(bool needShow, bool needMove)
{
    if (needShow)
        m_widgetMgr->showPptWidgetNoteInfo(this, needMove, m_form->noteButtonGlobalPos() + NoteBesideButton);
    else
        m_widgetMgr->hidePptWidgetNoteInfo(this);
}

QString H5PptWidget::currentNote() const
{
    return m_form->currentNote();
}

int H5PptWidget::currentPage() const
{
    return m_form->currentPage();
}

int H5PptWidget::pageCount() const
{
    return m_form->pageCount();
}

void H5PptWidget::resetNoteButton()
{
    m_form->resetNoteButton();
}

// --- Pen, keys and assistant

bool H5PptWidget::isSupportPageOperation(int &pageCount)
{
    pageCount = m_pageCount;
    return true;
}

void H5PptWidget::onTurnToPage(int page)
{
    m_form->turnToPage(page + 1);
}

bool H5PptWidget::isSupportPreview()
{
    return m_form->isSupportPreview();
}

void H5PptWidget::onShowPreview(bool show)
{
    m_form->showPreview(show);
}

void H5PptWidget::endContent()
{
    constexpr int Closed = 3;
    const QPointer<Model> model = Model::getInstance();
    KvoUtils::sendKvoPptTrack(userFileIdOf(fileId()), m_playerKind, Closed, true,
        model ? model->getCourseId() : 0, model ? model->getClassroomId() : 0);
}

// --- Frame

// Only the small slides stand at the left.
void H5PptWidget::leaveRoomForTabs(int width)
{
    m_tabsWidth = width;
    m_containerLayout->setContentsMargins(m_form->isPreviewShown() ? width : 0, 0, 0, 0);
}

void H5PptWidget::setAsActiveWidget(bool active)
{
    SharingWidget::setAsActiveWidget(active);
    m_form->setActived(active);
}

QPixmap H5PptWidget::captureContent()
{
    return m_form->grabContent();
}

void H5PptWidget::resizeEvent(QResizeEvent *event)
{
    m_form->setLayoutButtonVisible(event->size().width() >= WidthForLayoutButton);
    SharingWidget::resizeEvent(event);
}
