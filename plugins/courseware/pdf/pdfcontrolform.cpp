/*
 * Runs a document view with two sets of buttons, one for classroom mode and one for the standard
 * layout. Both are connected to the same handlers, and much of the code works on whichever set
 * bar() returns. The thumbnail button holds the state of the side panel: code that opens or closes
 * the panel checks or unchecks it, and its toggled signal does the sliding. fitBar() has to run
 * again whenever the room or the parts that want it change.
 */
#include "pdfcontrolform.h"

#include "common/barfit.h"
#include "common/classroles.h"
#include "common/covers.h"
#include "common/kvowidgetshadowradiusmgr.h"
#include "common/repolish.h"
#include "common/textid.h"
#include "pdfsidepanel.h"
#include "ui_pdfcontrolform.h"

#include <KvoBase/kvosettings.h>
#include <KvoTouchSupport/kvotouch.h>

#include <QScroller>
#include <QWindow>

PdfControlForm::PdfControlForm(QWidget *parent)
    : PdfFormBase(parent)
    , ui(new Ui::PdfControlForm)
{
    ui->setupUi(this);
    // Both sets list their widgets in the same order: row, layout, thumbnails, sync box, previous,
    // page, next, fit.
    m_classroomBar = {ui->widgetBottom, ui->widgetBottom->layout(), ui->btn_thumbnail, ui->syncScrollCheckout,
        ui->btn_prevPage, ui->label_page, ui->btn_nextPage, ui->toolButtonLargeFitPage};
    m_standardBar
        = {ui->widgetBottom_2, ui->widgetBottom_2->layout(), ui->btn_thumbnail_2, ui->syncScrollCheckout_2,
            ui->btn_prevPage_2, ui->label_page_2, ui->btn_nextPage_2, ui->toolButtonFitPage};
    ui->widgetBottom->setObjectName("SharingWidgetBottom");
    KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(ui->widgetBottom_2, "#FF2F2F2F", false);
    ui->syncScrollCheckout->setText(trId("ID_SyncScroll"));
    ui->syncScrollCheckout_2->setText(trId("ID_SyncScroll"));

    connectBar(m_classroomBar);
    connectBar(m_standardBar);
    connect(ui->label_page, &QClickLabel::clicked, this, &PdfControlForm::signalPageClicked);
    connect(ui->label_page_2, &QClickLabel::clicked, this, &PdfControlForm::signalPageClicked);
    connect(ui->toolButton, &QToolButton::clicked, this, &PdfControlForm::signalSwitchLayout);
    ui->toolButton->setToolTip(trId("ID_pdfform_ControlsToOtherSide"));
    // Only inside a SharingWidget does turnedAway close the side panel.
    if (parent && parent->inherits("SharingWidget"))
        connect(KvoTouch::instance(), &KvoTouch::turnedAway, this, &PdfControlForm::closeSidePanelAt);

    // Its resizes reach eventFilter(), which fits the bar anew.
    ui->widgetBottom_2->installEventFilter(this);

    setUp(Parts(*ui));
    setCurrentPageText(0, 0);
    if (KvoSettings::instance()->getLocalThenNet("DisablePDFOnePageMode", false).toBool())
        setFitButtonsVisible(false);
}

PdfControlForm::~PdfControlForm() = default;

void PdfControlForm::connectBar(const Bar &bar)
{
    connect(bar.previous, &QToolButton::clicked, this, &PdfFormBase::onPrevPageClicked);
    connect(bar.next, &QToolButton::clicked, this, &PdfFormBase::onNextPageClicked);
    connect(bar.thumbnail, &QToolButton::toggled, this, &PdfControlForm::onBtnThumbnailToggled);
    connect(bar.syncScroll, &QCheckBox::toggled, this, &PdfControlForm::signalPdfSyncScroll);
    connect(bar.fit, &QToolButton::clicked, this, &PdfControlForm::onFitClicked);

    bar.thumbnail->setToolTip(trId("ID_pdfform_BookmarksAndPages"));
    bar.previous->setToolTip(trId("ID_pdfform_PreviousPage"));
    bar.page->setToolTip(trId("ID_pdfform_GoToPage"));
    bar.next->setToolTip(trId("ID_pdfform_NextPage"));
    // The tooltip names the fit that a click would change to, so a checked button offers the
    // window's width. It is called once by hand because toggled comes only with a change.
    const auto nameOtherFit = [button = bar.fit] {
        button->setToolTip(trId(button->isChecked() ? "ID_FitWindowWidth" : "ID_FitPageSize"));
    };
    nameOtherFit();
    connect(bar.fit, &QToolButton::toggled, this, nameOtherFit);
}

QLayout *PdfControlForm::barFor(QWidget *row)
{
    row->installEventFilter(this);
    return bar().layout;
}

void PdfControlForm::fitBar()
{
    // The flags are read from the present state, so this must run again when the page count, the
    // sync box's availability or m_fitButtonsWanted changes. The call with :: goes to the free
    // function and not back to this method.
    const Bar &bar = this->bar();
    ::fitBar(bar.layout,
        {{bar.page, pageCount() > 0}, {bar.syncScroll, isSyncScrollAvailable()}, {bar.thumbnail, true},
            {bar.fit, m_fitButtonsWanted}, {ui->toolButton, true}, {ui->line, true, bar.thumbnail},
            {ui->line_2, true}});
}

bool PdfControlForm::eventFilter(QObject *watched, QEvent *event)
{
    // Resizes of the row that is not in use are passed over. In either case the event goes on to
    // the base.
    if (event->type() == QEvent::Resize && watched == bar().layout->parentWidget())
        fitBar();
    return PdfFormBase::eventFilter(watched, event);
}

void PdfControlForm::useLightTheme(bool light)
{
    PdfFormBase::useLightTheme(light);
    if (light) {
        ui->widgetBottom->setFixedHeight(48);
        ui->btn_thumbnail->setFixedSize(26, 20);
    }
}

void PdfControlForm::setEClassroomMode(bool on)
{
    m_eClassroomMode = on;
    // In classroom mode this widget is hidden and viewportSize() leaves its height out. Otherwise
    // its 24 pixels are taken from the pages.
    ui->stackedWidget_2->setFixedHeight(on ? 48 : 24);
    ui->stackedWidget_2->setCurrentWidget(on ? ui->page : ui->page_2);
    ui->stackedWidget_2->setVisible(!on);
    if (on)
        KvoWidgetShadowRadiusMgr::instance()->setWidgetBackground(ui->stackedWidget, "black", true);
}

void PdfControlForm::setWindowMaximized(bool maximized)
{
    m_windowMaximized = maximized;
}

QPixmap PdfControlForm::captureContent() const
{
    // Only the viewport, so neither the scroll bars nor the buttons below are in the picture.
    return scrollArea()->viewport()->grab();
}

void PdfControlForm::setActived(bool actived)
{
    bar().widget->setProperty("actived", actived);
    repolish(bar().widget);
}

void PdfControlForm::setPanelDirection(Qt::LayoutDirection direction)
{
    // Only kept here; onBtnThumbnailToggled() reads it when the panel slides.
    m_panelDirection = direction;
    ui->widget->setLayoutDirection(Qt::LeftToRight);
}

QPoint PdfControlForm::syncScrollGlobalPos() const
{
    const QWidget *anchor = m_eClassroomMode ? ui->syncScrollCheckout : ui->widgetBottom_2;
    return anchor->mapToGlobal(QPoint());
}

QPoint PdfControlForm::fitButtonGlobalPos() const
{
    return bar().fit->mapToGlobal(QPoint(bar().fit->width() / 2, 0));
}

void PdfControlForm::setCurrentPageText(int page, int count)
{
    QString total = QString::number(count);
    // In a form of at most 500 pixels the total is shortened to fit 25 pixels, so that a long
    // number doesn't widen the bar.
    if (width() <= 500)
        total = ui->label_page->fontMetrics().elidedText(total, Qt::ElideRight, 25);
    const QString text = QString("<font style = 'font-size:13px;color:#FFFFFF'>%1 /</font>"
                                 "<font style = 'font-size:13px;color:#B0B0B0'>%2</font>")
                             .arg(page)
                             .arg(total);
    ui->label_page->setText(text);
    ui->label_page_2->setText(text);
    updatePageButtons();
}

void PdfControlForm::updatePageButtons()
{
    // Pages count from 0: of 5 pages, the first has no previous and page 4 no next. Without pages
    // the limit is -1, so both buttons are off.
    bar().previous->setEnabled(currentPage() > 0);
    bar().next->setEnabled(currentPage() < pageCount() - 1);
}

void PdfControlForm::clickPrevious()
{
    // By way of the button, since click() does nothing on a disabled one. So the limits set in
    // updatePageButtons() hold here too.
    bar().previous->click();
}

void PdfControlForm::clickNext()
{
    bar().next->click();
}

void PdfControlForm::setAuthority(bool authority)
{
    // Unchecking the button also closes an open side panel, through onBtnThumbnailToggled().
    if (!authority)
        bar().thumbnail->setChecked(false);
    PdfFormBase::setAuthority(authority);
}

void PdfControlForm::setControlEnabled(bool enabled)
{
    ui->widget->setEnabled(enabled);
    if (m_eClassroomMode) {
        ui->btn_thumbnail->setEnabled(enabled);
        ui->label_page->setEnabled(enabled);
    } else {
        // Disabling the row disables the widgets in it whatever their own state, so
        // updatePageButtons() can't make them usable again.
        ui->widgetBottom_2->setEnabled(enabled);
    }
    updatePageButtons();
    PdfFormBase::setControlEnabled(enabled);
    // The panel doesn't stay open without control.
    if (!enabled)
        bar().thumbnail->setChecked(false);
    updateSyncScrollBox(enabled);
}

void PdfControlForm::updateSyncScrollBox(bool enabled)
{
    // Takes both control and the right role. The bar is fitted after it, as the box may have
    // become available or not.
    bar().syncScroll->setEnabled(enabled && ClassRoles::maySwitchSync());
    fitBar();
}

void PdfControlForm::setFreeScroll(bool free, bool keepControls)
{
    // The box only shows a state that was decided elsewhere. Without the blocker it would emit
    // signalPdfSyncScroll as if the user had clicked.
    const QSignalBlocker blocker(bar().syncScroll);
    bar().syncScroll->setChecked(!free);
    if (!keepControls)
        setControlEnabled(hasPages() && free);
}

QSize PdfControlForm::viewportSize() const
{
    // With a bar of 24 and no extra height, a form of 800x600 leaves 800x576 for the pages.
    const int barHeight = m_eClassroomMode ? 0 : ui->stackedWidget_2->height();
    return size() - QSize(0, extraHeight() + barHeight);
}

void PdfControlForm::onFitClicked(bool page)
{
    if (!isFitPageSupported()) {
        // The click has already checked the button, so it is put back. setChecked() emits toggled
        // but not clicked, so this handler isn't entered again.
        bar().fit->setChecked(false);
        emit signalNotSupportFitPage();
        return;
    }
    // A flick that is still running would go on moving the pages after their size has changed.
    QScroller::scroller(scrollArea()->viewport())->stop();
    setFitPage(page);
    if (page)
        emit signalFitPageClicked();
    else
        emit signalFitWidthClicked();
}

void PdfControlForm::setFitPage(bool on)
{
    // Both buttons are set, so that they agree when the mode changes. As this emits no clicked,
    // onFitClicked() doesn't run and no signal goes out for a call from code.
    m_classroomBar.fit->setChecked(on);
    m_standardBar.fit->setChecked(on);
    setFitMode(on ? 1 : 0);
}

void PdfControlForm::setFitButtonsEnabled(bool enabled)
{
    m_classroomBar.fit->setEnabled(enabled);
    m_standardBar.fit->setEnabled(enabled);
}

void PdfControlForm::setFitButtonsVisible(bool visible)
{
    // Remembered, because each later fitBar() needs it again.
    m_fitButtonsWanted = visible;
    fitBar();
}

void PdfControlForm::leaveRoomForTabs(int width)
{
    sidePanel()->setCoveredWidth(width);
}

void PdfControlForm::onBtnThumbnailToggled(bool checked)
{
    slideSidePanel(checked, m_eClassroomMode && m_panelDirection != Qt::RightToLeft);
    emit trackOperator("打开缩略图");
}

void PdfControlForm::setThumbnailShown(bool shown)
{
    // The panel follows by the toggled signal. If the button is in that state already, nothing
    // happens.
    bar().thumbnail->setChecked(shown);
}

void PdfControlForm::closeSidePanelAt(QWindow *window, const QPoint &globalPos)
{
    QToolButton *button = bar().thumbnail;
    // The button counts as inside: otherwise a press on it would close the panel here, and its own
    // click would open it again. Positions in another window are outside, even if they lie over
    // the panel.
    const bool inside = window == sidePanel()->window()->windowHandle()
        && (covers(sidePanel(), globalPos) || covers(button, globalPos));
    if (button->isChecked() && !inside)
        button->click();
}

void PdfControlForm::resizeEvent(QResizeEvent *event)
{
    PdfFormBase::resizeEvent(event);
    // Blocked, as toggled would set off a slide of the panel and the tracking signal in the middle
    // of a resize.
    const QSignalBlocker blocker(bar().thumbnail);
    bar().thumbnail->setChecked(false); // the panel is hidden
    ui->label_2->setVisible(!m_eClassroomMode && m_windowMaximized);
    ui->label_4->setVisible(!m_eClassroomMode && m_windowMaximized);
    fitBar(); // they have taken room, or given it back
}
