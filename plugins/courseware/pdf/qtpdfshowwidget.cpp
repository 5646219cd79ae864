#include "qtpdfshowwidget.h"

#include "common/textid.h"
#include "pdfcontrolform.h"
#include "sharingwidgetmgr/sharingwidgetmgr.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/kvosettings.h>
#include <KvoTouchSupport/kvotouch.h>
#include <KvoWidgets/balloontipinroom.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvocoursewarepagelistview.h>
#include <LessonRoom/decoration.h>
#include <LinkEngine/commandusersettings.h>
#include <LinkEngine/model.h>

#include <QVBoxLayout>
#include <QWindow>

namespace {

const bool registered = WindowFactory::add(SharingWidget::Pdf,
    [](const WindowFactory::Received &window) { return new QtPdfShowWidget(FileKey(), window.manager, {}); });

constexpr int WidestTip = 416;
constexpr int TipAboveAnchor = 40; // its top; more when it has several lines
constexpr int LeastGapBelowTip = 8;
constexpr int MaximisedBarMargin = 32; // room for the list of windows

} // namespace

QtPdfShowWidget::QtPdfShowWidget(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : PdfWindowBase(key, parent, context)
    , m_form(new PdfControlForm(this))
    , m_pageList(new KvoCoursewarePageListView(this))
{
    setUpForm(m_form);
    m_form->setEClassroomMode(m_widgetMgr->isEClassroomMode());
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_form, 1);

    connect(m_form, &PdfControlForm::signalFitPageClicked, this, [this] { onReadModeStatusChanged(1); });
    connect(m_form, &PdfControlForm::signalFitWidthClicked, this, [this] { onReadModeStatusChanged(0); });
    connect(m_form, &PdfControlForm::signalNotSupportFitPage, this,
        [this] { showTip(trId("ID_PdfPageSizeSame"), m_form->fitButtonGlobalPos()); });
    connect(m_form, &PdfControlForm::signalPdfSyncScroll, this, &QtPdfShowWidget::onSyncScrollChosen);

    if (m_form->isEClassroomMode())
        setUpClassroomBar();
    else
        setDblClickTargetForFullScreen(m_form->bottomBar());
    setUpPageList();

    const auto model = Model::getInstance();
    if (isStudentLike() && !model->isGroupLeaderInRoom())
        m_form->setFitButtonsVisible(false);
}

// The electronic classroom has the form's controls in the frame of the window.
void QtPdfShowWidget::setUpClassroomBar()
{
    m_form->moveBarTo(m_controlWidget);
    m_controlMargins = m_controlWidget->layout()->contentsMargins();
    m_controlMaximizedMargins = m_controlMargins;
    m_controlMaximizedMargins.setLeft(MaximisedBarMargin);

    connect(m_form, &PdfControlForm::signalSwitchLayout, this, [this] {
        const bool wasLeftToRight = m_dragWidget->layoutDirection() == Qt::LeftToRight;
        const Qt::LayoutDirection direction = wasLeftToRight ? Qt::RightToLeft : Qt::LeftToRight;
        m_dragWidget->setLayoutDirection(direction);
        m_form->setPanelDirection(direction);
        trackOperation(QStringLiteral("换边"));
    });
}

void QtPdfShowWidget::onPdfReady()
{
    PdfWindowBase::onPdfReady();
    m_pageList->initPages(m_form->pageCount());

    if (!isReadModeShared())
        return;
    if (!isMyOpen() || !isMyClient()) {
        applyReadMode();
        return;
    }
    const int chosen = KvoSettings::instance(QString())->getSetting(ReadModeSetting, 0).toInt();
    setReadMode(chosen == 1 && m_form->isFitPageSupported() ? 1 : 0);
    if (readMode() == 1) {
        applyReadMode();
        onReadModeStatusChanged(1);
    }
}

void QtPdfShowWidget::showOpened()
{
    m_widgetMgr->showWidgetOnCreate(this);
}

bool QtPdfShowWidget::restoreStatusFromByteArray(QByteArray &data)
{
    const QStringList fields = QString::fromUtf8(data.constData()).split(QLatin1Char('*'));
    if (fields.size() < 3) {
        qWarning() << "QtPdfShowWidget: text status dropped, it names no file";
        return false;
    }
    if (m_form->pageCount() == 0)
        openPdf(fileId(), fields[2], area(), fields[1]);
    else
        setFilename(fields[2]);
    return true;
}

// --- Following

void QtPdfShowWidget::onSyncScrollChosen(bool isSyncScroll)
{
    if (isSyncScroll == this->isSyncScroll())
        return;
    onSyncScrollStatusChanged(isSyncScroll);
    showTip(trId(isSyncScroll ? "ID_qtpdfshow_ScrolledSynchronously"
                              : "ID_qtpdfshow_NoLongerScrollsSynchronously"),
        m_form->syncScrollGlobalPos());
}

void QtPdfShowWidget::onReadModeStatusChanged(quint8 readMode)
{
    setReadMode(readMode);
    if (isReadModeShared())
        KvoSettings::instance(QString())->setSetting(ReadModeSetting, int(readMode), true);
    send();
    if (isVisible())
        showTip(trId(readMode == 1 ? "ID_FitPageSize" : "ID_FitWindowWidth"), m_form->fitButtonGlobalPos());
}

void QtPdfShowWidget::showReadMode(quint8 mode)
{
    m_form->setFitPage(mode == 1);
}

void QtPdfShowWidget::showFreeReading(bool free, bool follows)
{
    m_form->setFreeScroll(free, !follows);
    m_form->setFitButtonsEnabled(!follows);
}

void QtPdfShowWidget::onBoardReadOnly()
{
    const auto model = Model::getInstance();
    if (model && model->isTeacherLike(0))
        showTip(trId("ID_NoEditPermission"));
}

// --- Page list

void QtPdfShowWidget::setUpPageList()
{
    m_pageList->setObjectName(QStringLiteral("pageList"));
    connect(m_pageList, &KvoCoursewarePageListView::signalPageIndexClicked, this,
        &QtPdfShowWidget::onPageIndexClicked);
    connect(m_form, &PdfControlForm::signalPageClicked, this, &QtPdfShowWidget::togglePageList);
    connect(KvoTouch::instance(), &KvoTouch::mousePressed, this,
        [this](QWindow *, const QPoint &globalPos) { hidePageListAt(globalPos); });
    const auto model = Model::getInstance();
    if (model && model->getCommandUserSettings())
        connect(model->getCommandUserSettings().get(), &CommandUserSettings::authorizeStateChanged,
            m_pageList, &QWidget::hide);
}

void QtPdfShowWidget::togglePageList()
{
    if (m_pageList->isVisible()) {
        m_pageList->hide();
        return;
    }
    m_pageList->setCurrentPage(m_form->currentPageNumber() - 1);
    m_pageList->setWidgetWidth(m_form->pageLabelSize().width());
    const int gap = Decoration::isElectronicMode() ? -10 : 1;
    m_pageList->move(m_form->pageLabelGlobalPos() + QPoint(-10, gap - m_pageList->height()));
    m_pageList->show();
}

void QtPdfShowWidget::hidePageListAt(const QPoint &globalPos)
{
    const auto contains
        = [&](const QWidget *widget) { return widget->rect().contains(widget->mapFromGlobal(globalPos)); };
    if (!contains(m_pageList) && !contains(m_form->pageLabel()))
        m_pageList->hide();
}

void QtPdfShowWidget::onPageIndexClicked(const QModelIndex &index)
{
    const int page = index.data().toInt();
    if (page == m_form->currentPageNumber())
        return;
    m_pageList->hide();
    m_form->setCurrentPage(page - 1, true);
    trackOperation(QStringLiteral("切换页码"));
}

// --- Tips

void QtPdfShowWidget::showTip(const QString &text)
{
    showTip(text, std::function<void()>());
}

void QtPdfShowWidget::showTip(const QString &text, const QPoint &globalAnchor)
{
    showTip(text, [this, globalAnchor] {
        const QPoint anchor = mapFromGlobal(globalAnchor);
        const QRect room = getContainerGeometry();
        const int left
            = qBound(room.left(), anchor.x() - m_tip->width() / 2, room.right() + 1 - m_tip->width());
        m_tip->move(left, anchor.y() - qMax(TipAboveAnchor, m_tip->height() + LeastGapBelowTip));
    });
}

void QtPdfShowWidget::showTip(const QString &text, std::function<void()> place)
{
    delete m_tip;
    m_tip = new BalloonTipInRoom(this);
    m_tip->setMaximumWidth(WidestTip);
    m_tip->setTopmost();
    m_tip->setText(text, Qt::PlainText);
    if (place)
        m_tip->setPositionFunction(std::move(place));
    m_tip->show();
}

// --- Pen, keys and assistant

void QtPdfShowWidget::onPenPageUpButtonClicked()
{
    m_pageList->hide();
    PdfWindowBase::onPenPageUpButtonClicked();
}

void QtPdfShowWidget::onPenPageUpButtonDblClicked()
{
    m_pageList->hide();
    PdfWindowBase::onPenPageUpButtonDblClicked();
}

void QtPdfShowWidget::onPenPageDownButtonClicked()
{
    m_pageList->hide();
    PdfWindowBase::onPenPageDownButtonClicked();
}

void QtPdfShowWidget::onPenPageDownButtonDblClicked()
{
    m_pageList->hide();
    PdfWindowBase::onPenPageDownButtonDblClicked();
}

bool QtPdfShowWidget::isSupportPageOperation(int &pageCount)
{
    pageCount = m_pageCount;
    return true;
}

void QtPdfShowWidget::onTurnToPage(int page)
{
    m_form->setCurrentPage(page, true);
}

void QtPdfShowWidget::onShowPreview(bool show)
{
    m_form->setThumbnailShown(show);
}

void QtPdfShowWidget::onWatchedKeysPressed(QKeyEvent *event)
{
    if (getAuthority())
        m_form->onWatchedKeysPressed(event);
}

// --- Frame

void QtPdfShowWidget::setMaximum(bool maximum)
{
    m_form->setWindowMaximized(maximum);
    PdfWindowBase::setMaximum(maximum);
}

void QtPdfShowWidget::setAsActiveWidget(bool active)
{
    PdfWindowBase::setAsActiveWidget(active);
    m_form->setActived(active);
}

QPixmap QtPdfShowWidget::captureContent()
{
    return m_form->captureContent();
}

void QtPdfShowWidget::moveEvent(QMoveEvent *event)
{
    PdfWindowBase::moveEvent(event);
    m_pageList->hide();
}

void QtPdfShowWidget::resizeEvent(QResizeEvent *event)
{
    PdfWindowBase::resizeEvent(event);
    m_pageList->hide();
}

void QtPdfShowWidget::hideEvent(QHideEvent *event)
{
    PdfWindowBase::hideEvent(event);
    m_pageList->hide();
}
