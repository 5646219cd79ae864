/*
 * Joins the deck's player with two bars of the same buttons, of which bar() picks the one in use
 * by the classroom mode. Both are wired alike, and their clicks go to the player or out as signals
 * for the window. Kinds below IpptDeck show thumbnails in a preview list, the others in the
 * player's strip, for which the whiteboard gets a mask. Whether thumbnails and notes are wanted is
 * read from the checked buttons of the bar in use.
 */
#include "h5pptcontentform.h"

#include "common/barfit.h"
#include "common/classroles.h"
#include "common/covers.h"
#include "common/kvowidgetshadowradiusmgr.h"
#include "common/playerkind.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "pptpreviewandnotemodel.h"
#include "pptpreviewlist.h"
#include "ui_h5pptcontentform.h"

#include <KvoBase/kvosettings.h>
#include <KvoTouchSupport/kvotouch.h>

#include <QWindow>

namespace {

constexpr int StripAboveBottom = 20;

} // namespace

H5PptContentForm::H5PptContentForm(QWidget *parent, QWidget *window, int pptType)
    : SlideFormBase(parent, window, pptType)
    , ui(new Ui::H5PptContentForm)
    , m_syncSwitchable(KvoSettings::instance(QString())
                           ->getLocalThenNet(QStringLiteral("SynRollingPPTFlag"), true)
                           .toBool())
{
    ui->setupUi(this);
    // The order must follow the fields of Bar. Two buttons in the wrong places would still
    // compile, since they have the same type.
    m_classroomBar = {ui->widgetBottom, ui->widgetBottom->layout(), ui->btn_prevSlide, ui->btn_play_3,
        ui->btn_nextSlide, ui->label_page, ui->toolButtonNote, ui->toolButtonPreview, ui->syncScrollCheckout};
    m_standardBar = {ui->widgetBottom_2, ui->widgetBottom_2->layout(), ui->btn_prevSlide_3, ui->btn_play_2,
        ui->btn_nextSlide_3, ui->label_page_2, ui->toolButtonNote_3, ui->toolButtonPreview_3,
        ui->syncScrollCheckout_2};
    connectBar(m_classroomBar);
    connectBar(m_standardBar);
    // With one object name, a style rule for that name covers both bars.
    for (const Bar *bar : {&m_classroomBar, &m_standardBar})
        bar->widget->setObjectName(QStringLiteral("SharingWidgetBottom"));
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(
        ui->widgetBottom_2, QStringLiteral("#FF2F2F2F"), true);
    connect(ui->toolButton, &QToolButton::clicked, this, &H5PptContentForm::signalSwitchLayout);
    ui->toolButton->setToolTip(trId("ID_pdfform_ControlsToOtherSide"));
    // A new width calls for a new fit. The row for the classroom gets the same filter in barFor().
    ui->widgetBottom_2->installEventFilter(this);

    setUpPlayer(ui->webview);
    connect(
        ui->webview, &PPTWebview::animationStateChanged, this, &H5PptContentForm::onAnimationStateChanged);
    connect(ui->webview, &PPTWebview::ready, this, [this] {
        if (m_previewShown) // the page was lost meanwhile, and starts without it
            webview()->setSlidesThmbsVisible(true);
    });
    connect(ui->webview, &PPTWebview::signalupdateSlidesThmbsWidth, this,
        &H5PptContentForm::updateWhiteBoardMask);
    connect(model(), &PptPreviewAndNoteModel::currentChanged, this, &H5PptContentForm::refreshNote);
    connect(KvoTouch::instance(), &KvoTouch::turnedAway, this, &H5PptContentForm::closePreviewAt);
    updatePageLabel(0, 0);
    fitBar();
}

// Defined here because the unique_ptr can only delete the Ui class where its full definition is
// known.
H5PptContentForm::~H5PptContentForm() = default;

void H5PptContentForm::connectBar(const Bar &bar)
{
    connect(bar.previous, &QToolButton::clicked, this, &H5PptContentForm::onBackwardClicked);
    connect(bar.next, &QToolButton::clicked, this, &H5PptContentForm::onForwardClicked);
    connect(bar.play, &QToolButton::clicked, this, &H5PptContentForm::onPlayClicked);
    // The cast isn't checked at run time, so both page labels must be made as QClickLabel in the
    // form.
    connect(static_cast<QClickLabel *>(bar.page), &QClickLabel::clicked, this,
        &H5PptContentForm::signalPageClicked);
    // toggled also comes when showPreview() changes the button, clicked only from a click. So
    // thumbnails opened by code appear without being reported as something the user did.
    connect(bar.preview, &QToolButton::toggled, this, &H5PptContentForm::onPreviewToggled);
    connect(bar.preview, &QToolButton::clicked, this,
        [this] { emit trackOperator(QStringLiteral("打开缩略图")); });
    connect(bar.note, &QToolButton::clicked, this, [this](bool checked) {
        emit noteNeedToShowChanged(checked, isEClassroomMode());
        emit trackOperator(QStringLiteral("打开备注"));
    });
    connect(bar.sync, &QCheckBox::toggled, this, &H5PptContentForm::signalSyncChanged);

    bar.sync->setText(trId("ID_SyncScroll"));
    bar.previous->setToolTip(trId("ID_slideform_PreviousSlide"));
    bar.next->setToolTip(trId("ID_slideform_NextSlide"));
    bar.play->setToolTip(trId("ID_slideform_Play"));
    bar.page->setToolTip(trId("ID_slideform_GoToSlide"));
    bar.preview->setToolTip(trId("ID_slideform_Slides"));
    bar.note->setToolTip(trId("ID_slideform_Notes"));
}

QPixmap H5PptContentForm::grabContent() const
{
    return webview()->grab();
}

void H5PptContentForm::turnToPage(int page)
{
    SlideFormBase::turnToPage(page);
    refreshNote();
}

// --- Bar in use

void H5PptContentForm::setEClassroomMode(bool on)
{
    // The base goes first and fitBar() last, because bar() depends on the mode.
    SlideFormBase::setEClassroomMode(on);
    ui->stackedWidget->setFixedHeight(on ? 48 : 24);
    ui->stackedWidget->setCurrentWidget(on ? ui->page : ui->page_2);
    ui->stackedWidget->setVisible(!on);
    fitBar();
}

// Returns the layout of the bar in use at the time of the call, so the classroom mode must be on
// already to get the classroom's layout. The row is watched from now on, to fit the bar again when
// it is resized.
QLayout *H5PptContentForm::barFor(QWidget *row)
{
    row->installEventFilter(this);
    placePageLabelFirst();
    return bar().layout;
}

void H5PptContentForm::placePageLabelFirst()
{
    ui->horizontalLayout->setContentsMargins(4, 0, 0, 0);
    ui->horizontalLayout->insertWidget(0, ui->label_page);
}

void H5PptContentForm::fitBar()
{
    const Bar &bar = this->bar();
    // Notes need both a kind from DeckV10 on and the permission from updateNoteNeedToShow();
    // thumbnails need only the kind.
    const bool hasNotes = m_noteAllowed && pptType() >= DeckV10;
    const bool hasPreview = pptType() >= DeckV10;
    ::fitBar(bar.layout,
        {{bar.page, true}, {ui->toolButton, m_layoutButtonWanted}, {bar.sync, m_syncSwitchable},
            {bar.preview, hasPreview}, {bar.note, hasNotes}, {ui->line_3, true, bar.preview},
            {ui->line, true}});
}

bool H5PptContentForm::eventFilter(QObject *watched, QEvent *event)
{
    // Asking the layout for its parent finds the right widget even after the window has moved the
    // layout into its own row.
    if (event->type() == QEvent::Resize && watched == bar().layout->parentWidget())
        fitBar();
    else if (event->type() == QEvent::Resize && (watched == webview() || watched == m_whiteBoardViewport))
        updateWhiteBoardMask();
    return SlideFormBase::eventFilter(watched, event);
}

void H5PptContentForm::setActived(bool actived)
{
    for (const Bar *bar : {&m_classroomBar, &m_standardBar}) {
        // Style rules that depend on a property aren't evaluated again by themselves when it
        // changes, hence the repolish.
        bar->widget->setProperty("actived", actived);
        repolish(bar->widget);
    }
}

void H5PptContentForm::setControlsEnabled(bool enabled)
{
    SlideFormBase::setControlsEnabled(enabled);
    // Unlike setPageButtonsEnabled(), this reaches both bars, so the one not in use is in the same
    // state when the mode changes.
    for (const Bar *bar : {&m_classroomBar, &m_standardBar}) {
        const std::initializer_list<QWidget *> controls
            = {bar->previous, bar->play, bar->next, bar->page, bar->note, bar->preview, bar->sync};
        for (QWidget *control : controls)
            control->setEnabled(enabled);
    }
}

void H5PptContentForm::setPageButtonsEnabled(bool enabled)
{
    bar().previous->setEnabled(enabled);
    bar().next->setEnabled(enabled);
    // The player's own strip is dead where the player is.
    bar().preview->setEnabled(pptType() < IpptDeck || webview()->isEnabled());
}

// Outside the classroom mode a call has no effect and isn't remembered for later.
void H5PptContentForm::setLayoutButtonVisible(bool visible)
{
    if (!isEClassroomMode() || visible == m_layoutButtonWanted)
        return;
    m_layoutButtonWanted = visible;
    fitBar();
}

QWidget *H5PptContentForm::pageLabel() const
{
    return bar().page;
}

void H5PptContentForm::updatePageLabel(int current, int total)
{
    const QString text = QStringLiteral("<font style = 'font-size:13px;color:#FFFFFF'>%1 /</font>"
                                        "<font style = 'font-size:13px;color:#B0B0B0'>%2</font>")
                             .arg(current)
                             .arg(total);
    // Both labels are kept up to date, so a change of mode needs no new text.
    m_classroomBar.page->setText(text);
    m_standardBar.page->setText(text);
}

void H5PptContentForm::onBackwardClicked()
{
    qInfo() << "user clicked backward";
    turnByUser(&PPTWebview::turnToPrevious, QStringLiteral("上一页"));
}

void H5PptContentForm::onForwardClicked()
{
    qInfo() << "user clicked forward";
    turnByUser(&PPTWebview::turnToNext, QStringLiteral("下一页"));
}

void H5PptContentForm::onPlayClicked()
{
    qInfo() << "user clicked play";
    turnByUser(&PPTWebview::animateSlide, QStringLiteral("播放/暂停"));
}

void H5PptContentForm::onAnimationStateChanged(bool running)
{
    QToolButton *play = bar().play;
    play->setProperty("running", running);
    play->setToolTip(trId(running ? "ID_slideform_Pause" : "ID_slideform_Play"));
    repolish(play);
}

void H5PptContentForm::clickPrevious()
{
    // Clicking the button takes the same way as the user does, through the connected slot, and
    // does nothing while the button is disabled. The same goes for next and play.
    bar().previous->click();
}

void H5PptContentForm::clickNext()
{
    bar().next->click();
}

void H5PptContentForm::clickPlay()
{
    bar().play->click();
}

void H5PptContentForm::setSyncScrollState(bool freeRead, bool keepEnabled)
{
    QCheckBox *box = bar().sync;
    // Without the blocker, setChecked() would send signalSyncChanged as if the user had switched.
    const QSignalBlocker blocker(box);
    box->setChecked(!freeRead);
    // With freeRead false and keepEnabled false the box is checked and locked. With freeRead true
    // it is unchecked, and usable once the player is ready and the role allows it.
    box->setEnabled(webview()->isReady() && ClassRoles::maySwitchSync() && (keepEnabled || freeRead));
}

// --- Thumbnails

void H5PptContentForm::onPreviewToggled(bool show)
{
    emit previewToggled();
    if (pptType() < IpptDeck) {
        positionPreviewList();
        previewList()->setVisible(show);
        return;
    }
    // Set only for the player's own strip. For kinds with a preview list it stays false, so the
    // whiteboard gets no mask and isInPreviewArea() says no.
    m_previewShown = show;
    webview()->setSlidesThmbsVisible(show);
    updateWhiteBoardMask();
}

void H5PptContentForm::showPreview(bool show)
{
    // The rest happens in onPreviewToggled(), which runs only if the state really changes.
    bar().preview->setChecked(show);
}

bool H5PptContentForm::isPreviewShown() const
{
    return bar().preview->isChecked();
}

void H5PptContentForm::hidePreviewList()
{
    showPreview(false);
}

void H5PptContentForm::setThumbsDirection(int direction)
{
    SlideFormBase::setThumbsDirection(direction);
    ui->widget->setLayoutDirection(Qt::LeftToRight);
    updateWhiteBoardMask();
}

QRect H5PptContentForm::playerStrip() const
{
    // In this form's coordinates. At a width of 1000 with thumbnails 200 wide, the strip starts at
    // 800 on the right or at 0 on the left, and ends 20 pixels above the form's bottom.
    return QRect(
        areThumbsAtRight() ? width() - thumbsWidth() : 0, 0, thumbsWidth(), height() - StripAboveBottom);
}

bool H5PptContentForm::isInPreviewArea(const QPoint &globalPos) const
{
    return m_previewShown && playerStrip().contains(mapFromGlobal(globalPos));
}

// The board leaves the player's strip alone.
void H5PptContentForm::updateWhiteBoardMask()
{
    if (!m_whiteBoardViewport)
        return;
    if (!m_previewShown) {
        m_whiteBoardViewport->clearMask();
        return;
    }
    const int boardWidth = m_whiteBoardViewport->width();
    // The mask is in the board's coordinates, and the board is taken to be centred. With a form
    // 1000 wide, a board of 800 and a strip of 200, the margin is 100, so the strip covers 100
    // pixels of the board: on the left the open part starts at x = 100, on the right it is 700
    // wide.
    const int margin = (width() - boardWidth) / 2;
    QRect open(thumbsWidth() - margin, 0, width() - thumbsWidth(), height());
    if (areThumbsAtRight()) {
        // When the margin is wider than the strip nothing is covered, and the board stays open
        // over its full width.
        const int covered = qMax(0, thumbsWidth() - margin);
        open = QRect(0, 0, boardWidth - covered, height());
    }
    m_whiteBoardViewport->setMask(open);
}

void H5PptContentForm::closePreviewAt(QWindow *window, const QPoint &globalPos)
{
    QToolButton *button = bar().preview;
    // A press on the button itself is left to the button. If the thumbnails were closed here
    // first, its own click would open them again.
    if (!button->isChecked() || covers(button, globalPos))
        return;
    // The strip belongs to the player inside this form, so the position is enough. The preview
    // list may be in another window, so the press must have landed in that window too.
    const bool isInside = pptType() >= IpptDeck
        ? isInPreviewArea(globalPos)
        : window == previewList()->window()->windowHandle() && covers(previewList(), globalPos);
    // A click, not setChecked(), so that closing this way is also reported through trackOperator.
    if (!isInside)
        button->click();
}

void H5PptContentForm::setWhiteBoardViewport(QWidget *viewport)
{
    m_whiteBoardViewport = viewport;
    // The mask depends on the board's width and has to follow each resize.
    viewport->installEventFilter(this);
}

// --- Notes

void H5PptContentForm::refreshNote()
{
    // Notes that are closed, or whose button isn't showing, must not be opened by a mere change of
    // page.
    if (bar().note->isVisible() && bar().note->isChecked())
        emit noteNeedToShowChanged(true, false);
}

void H5PptContentForm::updateNoteNeedToShow(bool allowed)
{
    m_noteAllowed = allowed;
    fitBar();
    if (!allowed && bar().note->isChecked()) {
        // setChecked() doesn't emit clicked, the signal that the note button is connected to, so
        // the window has to be told separately.
        bar().note->setChecked(false);
        emit noteNeedToShowChanged(false, false);
    }
}

void H5PptContentForm::resetNoteButton()
{
    // The window gets no signal from this; only the button changes.
    bar().note->setChecked(false);
}

QPoint H5PptContentForm::noteButtonGlobalPos() const
{
    return bar().note->mapToGlobal(QPoint());
}
