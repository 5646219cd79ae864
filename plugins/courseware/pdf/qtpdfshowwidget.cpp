/*
 * Puts a document window with title bar, control form and page list into the class. What the user
 * chooses in the form or the list comes here as a signal, is written to the status of the base
 * class where the others need it, and is sent, mostly with a tip or a usage record. The other way
 * round, the base class calls showReadMode() and setFreeReading() to bring the form in line with a
 * received status.
 */
#include "qtpdfshowwidget.h"

#include "common/classroles.h"
#include "common/filetypes.h"
#include "common/pagelistpopup.h"
#include "common/textid.h"
#include "pdfcontrolform.h"
#include "sharingwidgetmgr/windowfactory.h"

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

// Differs from iconOf() in the fallback alone, "pdf" against "PDF". The spelling is part of the
// answer, so the two can't share one function as they are.
const char *sceneOf(const QString &fileName, const QString &)
{
    const FileTypes::Sort sort = FileTypes::sortOfPages(fileName);
    return sort == FileTypes::Word ? "word" : sort == FileTypes::Epub ? "epub" : "pdf";
}

const bool registered = WindowFactory::add(SharingWidget::Pdf,
    {iconOf, WindowKind::Document | WindowKind::Paged | WindowKind::SwitchesClass, sceneOf},
    [](const WindowFactory::Received &window) {
        // The empty context makes the window a shared one, by the rule in the base constructor.
        return new QtPdfShowWidget(FileKey(), window.parent(), {});
    });

} // namespace

QtPdfShowWidget::QtPdfShowWidget(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : PdfWindowBase(key, parent, context)
    , m_pdfForm(new PdfControlForm(this))
{
    // Has to come before the other calls: it gives the base class its form and creates the board.
    setUpForm(m_pdfForm);
    m_pdfForm->setEClassroomMode(m_widgetMgr->isEClassroomMode());
    m_pageListView = new PageListPopup(
        m_pdfForm->pageLabel(), [this] { return m_pdfForm->currentPageNumber(); }, this);
    m_containerLayout->addWidget(m_titleBar);
    m_containerLayout->addWidget(m_pdfForm, 1);

    connect(m_pdfForm, &PdfControlForm::signalFitPageClicked, this, [this] { onReadModeStatusChanged(1); });
    connect(m_pdfForm, &PdfControlForm::signalFitWidthClicked, this, [this] { onReadModeStatusChanged(0); });
    connect(m_pdfForm, &PdfControlForm::signalNotSupportFitPage, this,
        [this] { showTip(trId("ID_PdfPageSizeSame"), m_pdfForm->fitButtonGlobalPos()); });
    connect(m_pdfForm, &PdfControlForm::signalPdfSyncScroll, this, &QtPdfShowWidget::onSyncScrollChosen);

    if (m_pdfForm->isEClassroomMode())
        setUpClassroomBar();
    else
        setDblClickTargetForFullScreen(m_pdfForm->bottomBar());
    connect(m_pdfForm, &PdfControlForm::signalPageClicked, m_pageListView, &PageListPopup::toggle);
    connect(m_pageListView, &PageListPopup::pageChosen, this, &QtPdfShowWidget::onPageIndexClicked);

    const auto model = Model::getInstance();
    // Student-like members who don't lead a group in the room get no fit buttons.
    if (ClassRoles::isStudentLike() && !model->isGroupLeaderInRoom())
        m_pdfForm->setFitButtonsVisible(false);
}

void QtPdfShowWidget::setUpClassroomBar()
{
    takeBarIntoFrame(m_pdfForm->barFor(m_controlWidget));
    connect(m_pdfForm, &PdfControlForm::signalSwitchLayout, this, [this] {
        // mirrorFrameBar() moves the bar to the other side, and its result tells the form which
        // way its panels open from there.
        m_pdfForm->setPanelDirection(mirrorFrameBar());
        trackOperation(QStringLiteral("换边"));
    });
    showGestureGuide(KvoGestureGuideWidget::Document);
}

void QtPdfShowWidget::onPageIndexClicked(int page)
{
    // The list counts from 1 and the form from 0: choosing page 3 sets index 2.
    m_pdfForm->setCurrentPage(page - 1, true);
    trackOperation(QStringLiteral("切换页码"));
}

void QtPdfShowWidget::onPdfReady()
{
    PdfWindowBase::onPdfReady();
    m_pageListView->setPageCount(m_pdfForm->pageCount());

    if (!isReadModeShared())
        return;
    // A mode that came from the class or a package is shown as it is, and so is that of a document
    // opened by somebody else or on another client. Just the member who opened it here goes on to
    // his own last choice.
    if (!isMyOpen() || !isMyClient() || isReadModeGiven()) {
        applyReadMode();
        return;
    }
    // A last choice of 1 turns into 0 when this document doesn't support fit page. Mode 0 is
    // neither applied nor announced, while mode 1 is shown first and then sent to the class.
    setReadMode(lastReadMode() == 1 && m_pdfForm->isFitPageSupported() ? 1 : 0);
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
    // constData() is read as a C string, so the text ends at the first zero byte.
    // "x*a/b.pdf*b.pdf" gives the address "a/b.pdf" and the name "b.pdf"; with fewer than three
    // fields nothing is changed.
    const QStringList fields = QString::fromUtf8(data.constData()).split(QLatin1Char('*'));
    if (fields.size() < 3) {
        qWarning() << "QtPdfShowWidget: text status dropped, it names no file";
        return false;
    }
    // With pages already loaded just the name is taken over, so the document isn't loaded a second
    // time.
    if (m_pdfForm->pageCount() == 0)
        openPdf(fileId(), fields[2], area(), fields[1]);
    else
        setFilename(fields[2]);
    return true;
}

// --- Following

void QtPdfShowWidget::onSyncScrollChosen(bool isSyncScroll)
{
    // The parameter hides the method of the same name, hence this->. The check spares the user a
    // tip about a state that he already has.
    if (isSyncScroll == this->isSyncScroll())
        return;
    onSyncScrollStatusChanged(isSyncScroll);
    showTip(trId(isSyncScroll ? "ID_qtpdfshow_ScrolledSynchronously"
                              : "ID_qtpdfshow_NoLongerScrollsSynchronously"),
        m_pdfForm->syncScrollGlobalPos());
}

// Records and announces the mode but leaves the form alone, which is why onPdfReady() calls
// applyReadMode() before it. The mode has to be set before sendStatus(), which writes it out.
void QtPdfShowWidget::onReadModeStatusChanged(quint8 readMode)
{
    setReadMode(readMode);
    if (isReadModeShared())
        keepReadMode(readMode);
    sendStatus();
    if (isVisible())
        showTip(
            trId(readMode == 1 ? "ID_FitPageSize" : "ID_FitWindowWidth"), m_pdfForm->fitButtonGlobalPos());
}

void QtPdfShowWidget::showReadMode(quint8 mode)
{
    m_pdfForm->setFitPage(mode == 1);
}

void QtPdfShowWidget::setFreeReading(bool free, bool follows)
{
    m_pdfForm->setFreeScroll(free, !follows);
    // Depends on following alone: those who follow can't use the fit buttons even while they read
    // freely.
    m_pdfForm->setFitButtonsEnabled(!follows);
}

// --- Pen, keys and assistant

bool QtPdfShowWidget::isSupportPageOperation(int &pageCount)
{
    // Comes from the base class, which sets it when the document is ready.
    pageCount = m_pageCount;
    return true;
}

void QtPdfShowWidget::onTurnToPage(int page)
{
    // Passed on unchanged, so this page counts from 0, unlike that of onPageIndexClicked().
    m_pdfForm->setCurrentPage(page, true);
}

void QtPdfShowWidget::onShowPreview(bool show)
{
    m_pdfForm->setThumbnailShown(show);
}

void QtPdfShowWidget::onWatchedKeysPressed(QKeyEvent *event)
{
    // While the class scrolls together, keys reach the form just for members whom the base class
    // lets turn pages.
    if (mayTurnPages())
        m_pdfForm->onWatchedKeysPressed(event);
}

// --- Frame

void QtPdfShowWidget::setMaximum(bool maximum)
{
    m_pdfForm->setWindowMaximized(maximum);
    PdfWindowBase::setMaximum(maximum);
}

void QtPdfShowWidget::leaveRoomForTabs(int width)
{
    m_pdfForm->leaveRoomForTabs(width);
}

void QtPdfShowWidget::setAsActiveWidget(bool active)
{
    PdfWindowBase::setAsActiveWidget(active);
    m_pdfForm->setActived(active);
}

QPixmap QtPdfShowWidget::captureContent()
{
    return m_pdfForm->captureContent();
}
