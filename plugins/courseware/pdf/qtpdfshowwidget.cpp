#include "qtpdfshowwidget.h"

#include "common/classroles.h"
#include "common/filetypes.h"
#include "common/pagelistpopup.h"
#include "common/textid.h"
#include "pdfcontrolform.h"
#include "sharingwidgetmgr/windowfactory.h"

#include <KvoBase/kvosettings.h>
#include <KvoWidgets/elidedlabel.h>
#include <KvoWidgets/kvogestureguidewidget.h>
#include <LinkEngine/model.h>

#include <QVBoxLayout>

namespace {

const char *iconOf(const QString &fileName, const QString &)
{
    const FileTypes::Sort sort = FileTypes::sortOfPages(fileName);
    return sort == FileTypes::Word ? "word" : sort == FileTypes::Epub ? "epub" : "PDF";
}

const char *sceneOf(const QString &fileName, const QString &)
{
    const FileTypes::Sort sort = FileTypes::sortOfPages(fileName);
    return sort == FileTypes::Word ? "word" : sort == FileTypes::Epub ? "epub" : "pdf";
}

const bool registered = WindowFactory::add(SharingWidget::Pdf,
    {iconOf, WindowKind::Document | WindowKind::Paged, sceneOf}, [](const WindowFactory::Received &window) {
        return new QtPdfShowWidget(FileKey(), window.parent(), {});
    });

} // namespace

QtPdfShowWidget::QtPdfShowWidget(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : PdfWindowBase(key, parent, context)
    , m_form(new PdfControlForm(this))
{
    setUpForm(m_form);
    m_form->setEClassroomMode(m_widgetMgr->isEClassroomMode());
    m_pageList = new PageListPopup(m_form->pageLabel(), this);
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
    connect(m_form, &PdfControlForm::signalPageClicked, this,
        [this] { m_pageList->toggle(m_form->currentPageNumber()); });
    connect(m_pageList, &PageListPopup::pageChosen, this, [this](int page) {
        m_form->setCurrentPage(page - 1, true);
        trackOperation(QStringLiteral("切换页码"));
    });

    const auto model = Model::getInstance();
    if (ClassRoles::isStudentLike() && !model->isGroupLeaderInRoom())
        m_form->setFitButtonsVisible(false);
}

void QtPdfShowWidget::setUpClassroomBar()
{
    takeBarIntoFrame(m_form->barFor(m_controlWidget));
    connect(m_form, &PdfControlForm::signalSwitchLayout, this, [this] {
        m_form->setPanelDirection(mirrorFrameBar());
        trackOperation(QStringLiteral("换边"));
    });
    showGestureGuide(KvoGestureGuideWidget::Document);
}

void QtPdfShowWidget::onPdfReady()
{
    PdfWindowBase::onPdfReady();
    m_pageList->setPageCount(m_form->pageCount());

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
    sendStatus();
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
    if (mayTurnPages())
        m_form->onWatchedKeysPressed(event);
}

// --- Frame

void QtPdfShowWidget::setMaximum(bool maximum)
{
    m_form->setWindowMaximized(maximum);
    PdfWindowBase::setMaximum(maximum);
}

void QtPdfShowWidget::leaveRoomForTabs(int width)
{
    m_form->leaveRoomForTabs(width);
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
