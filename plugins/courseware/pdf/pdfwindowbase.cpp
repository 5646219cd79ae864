/*
 * Keeps a document window in step with the class. A form shows the pages and a whiteboard lies
 * over them; m_pdfStatus holds what the members exchange: address, place, scroll mode and read
 * mode. Scrolling reported by the form goes into that status and out through sendStatus(), while a
 * received status comes in through readTail(), which opens, reloads or scrolls the form. The
 * derived constructor has to call setUpForm() before anything uses m_form. After that openPdf()
 * starts loading, and the form's signals lead to onPdfReady() and onScrollReady().
 */
#include "pdfwindowbase.h"

#include "common/boardfile.h"
#include "common/classroles.h"
#include "common/closenotice.h"
#include "common/statusbytes.h"
#include "common/textid.h"
#include "common/webserver.h"
#include "pdfformbase/pdfformbase.h"
#include "sequentialpagewidget.h"

#include <KvoBase/kvosettings.h>
#include <KvoBase/kvotrack.h>
#include <KvoBase/opaquecommonpod.h>
#include <KvoPainterBase/kvopainter.h>

#include <QApplication>
#include <QFileInfo>
#include <QMouseEvent>
#include <QResizeEvent>
#include <QTimer>
#include <QWheelEvent>

namespace {

constexpr QSize SmallestContent(456, 291); // reference units
constexpr int CacheDelayMs = 500;
constexpr int ThumbnailDelayMs = 2000;
constexpr int DocumentBoard = 5;
constexpr int NoticeMs = 6000;
const QString ReadModeSetting = QStringLiteral("PDFREADMODE");

} // namespace

PdfWindowBase::PdfWindowBase(FileKey key, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context)
    : SharingWidget(Pdf, key, parent, false)
    , m_resizeTimer(new QTimer(this))
{
    // Without a context the window is shared. setAuthority() relies on this flag to let the member
    // operate a local window even without authority.
    m_sharingEnabled = !context || !context->value(0).toBool();
    m_resizeTimer->setSingleShot(true);
    m_resizeTimer->setInterval(CacheDelayMs);
    setWindowMargin({0, m_titleBarHeight, 0, m_bottomBarHeight});
    setHeightOfBars(m_titleBarHeight + m_bottomBarHeight);
}

// The order matters: m_form is set first because the lambdas below go through it, and
// createWhiteBoard() has to run before m_whiteBoard is handed to the form and connected.
void PdfWindowBase::setUpForm(PdfFormBase *form)
{
    m_form = form;
    form->useLightTheme(false);
    form->setSyncScrollAllowed(true);
    setFocusProxy(form);

    shadeFloatingTitle();
    createWhiteBoard(form->pageWidget());
    form->setWhiteboard(m_whiteBoard);
    const auto followTool = [this] { m_form->setBoardMode(m_whiteBoard->boardMode()); };
    // Called once by hand, as the signal tells of later tool changes but not of the tool that is
    // already chosen.
    followTool();
    connect(m_whiteBoard, &KvoPainterBase::KvoPainter::boardToolNewChanged, form, followTool);

    connect(form, &PdfFormBase::signalPdfReady, this, [this] { onPdfReady(); });
    connect(form, &PdfFormBase::signalIndigestible, this, [this] {
        // One member closes it for all, when they have read why.
        QTimer::singleShot(NoticeMs, this, [this] {
            // The page count is looked at when the notice has been up for its time, not when the
            // failure is reported: if pages have arrived meanwhile, the window stays open.
            if (m_form->pageCount() == 0 && isFirstClientAuthorized())
                closeForClass(Decided);
        });
    });
    connect(form, &PdfFormBase::signalScrollRangeReady, this, &PdfWindowBase::onScrollReady);
    connect(form, &PdfFormBase::signalPdfScrollChanged, this, &PdfWindowBase::onPdfScrolled);
    connect(form, &PdfFormBase::trackOperator, this, &PdfWindowBase::trackOperation);
    connect(form, &PdfFormBase::signalScrollBarValueChanged, m_whiteBoard,
        &KvoPainterBase::KvoPainter::setVerticalScrollValue);
    connect(m_resizeTimer, &QTimer::timeout, form, &PdfFormBase::clearCacheLater);
    connect(this, &SharingWidget::ResolutionChanged, this, [this](bool isGesture) {
        trackOperation(isGesture ? QStringLiteral("双指缩放") : QStringLiteral("边框缩放"));
    });
}

// The file type and the address have to be in place before load(), which reads the address from
// m_pdfStatus. The window is shown right after loading has been started, without waiting for
// onPdfReady().
void PdfWindowBase::openPdf(
    const QString &fileId, const QString &fileName, const QRect &area, const QString &url)
{
    m_form->setFileType(QFileInfo(fileName).suffix());
    setFileId(fileId);
    setFilename(fileName);
    setArea(area);
    if (m_form->isSyncScrollAvailable())
        m_minimumContentSize = SmallestContent;
    else
        generateMinSize(SmallestContent.width(), 0);

    m_pdfStatus.address = url;
    load();
    showOpened();
}

void PdfWindowBase::load()
{
    // The page is given before the location, so the form knows where to begin when loading starts.
    // A negative page means that no place is known yet.
    m_form->setInitialPage(m_pdfStatus.place.first);
    m_form->setPdfLocation(QUrl::fromUserInput(onWebServer(m_pdfStatus.address)));
}

void PdfWindowBase::onPdfReady()
{
    m_pageCount = m_form->pageCount();
    fitBoard();

    // The layout follows the loaded document only when the size changes.
    const QSize size = this->size();
    // Resizing to the present size would change nothing, so the height grows by one pixel and goes
    // back.
    resize(size + QSize(0, 1));
    resize(size);

    // Runs from the event loop, thus after a derived onPdfReady() that called this one has
    // finished too.
    QTimer::singleShot(0, this, [this] { loadFileFinished(true, ThumbnailDelayMs); });
    updateSyncScrollState();
}

// Needs the loaded pages, because the scene and the logic size of the board both come from the
// form's answer.
void PdfWindowBase::fitBoard()
{
    if (!m_whiteBoard)
        return;
    const QSizeF size = m_form->whiteboardLogicSize(m_originalSize.width());
    m_whiteBoard->setBoardType(DocumentBoard);
    m_whiteBoard->setScrollMode(true);
    m_whiteBoard->setSceneRect(QRectF(QPointF(), size));
    m_whiteBoard->setLogicSize(int(size.width()), int(size.height()), true);
    regWhiteBoard();

    const bool fromPackage = m_widgetMgr->isOpenByPrePkgAndRemove(fileId());
    // The board is set up by now in any case. A board file is attached just for a document from a
    // package, or for one that this member opened and whose owner is known. From a package the
    // board may be edited without asking mayEditBoard().
    if (!fromPackage && (!isMyOpen() || m_fileKey.fileOwnerUid == 0))
        return;
    if (!setBoardFile(m_whiteBoard, m_fileKey, fromPackage || mayEditBoard(m_fileKey)))
        tellBoardIsNotKept();
}

// --- Following

void PdfWindowBase::onScrollReady()
{
    // Without a place so far, the form's own start becomes the place and is remembered in m_start,
    // with which isSameTail() fills in a status that has none. Otherwise a place that came before
    // the pages could scroll is caught up with here.
    if (m_pdfStatus.place.first < 0)
        m_pdfStatus.place = m_start = m_form->currentPdfStatus();
    else
        scrollToStatus();
}

void PdfWindowBase::onPdfScrolled(int page, int offsetToBottom)
{
    const QPair<int, int> place(page, offsetToBottom);
    // Scrolling done by scrollToStatus() comes back here with the place that the status already
    // holds. Stopping at it keeps a follower from sending out what he has just received.
    if (PdfStatusTail::isSamePlace(place, m_pdfStatus.place))
        return;
    m_pdfStatus.place = place;
    if (m_pdfStatus.syncScroll)
        sendStatus();
}

void PdfWindowBase::scrollToStatus()
{
    // Nothing is lost by returning early: the place stays in m_pdfStatus, and onScrollReady()
    // calls again once the form can scroll.
    if (m_pdfStatus.place.first < 0 || !m_form->isScrollRangeReady())
        return;
    qInfo().noquote() << QStringLiteral("%1::setStatus").arg(metaObject()->className()) << "scroll pdf to"
                      << m_pdfStatus.place;
    m_form->scrollPdfTo(m_pdfStatus.place.first, m_pdfStatus.place.second);
}

void PdfWindowBase::onSyncScrollStatusChanged(bool isSyncScroll)
{
    // A repeated choice ends here and sends no status.
    if (m_pdfStatus.syncScroll == isSyncScroll)
        return;
    m_pdfStatus.syncScroll = isSyncScroll;
    if (m_form->isScrollRangeReady())
        m_pdfStatus.place = m_form->currentPdfStatus(); // not that of another who has read alone
    sendStatus();
    if (!isSyncScroll)
        trackOperation(QStringLiteral("关闭同步滚动"));
}

void PdfWindowBase::writeTail(StatusWriter &status)
{
    m_pdfStatus.write(status, isReadModeShared());
}

// read() overwrites m_pdfStatus, so a copy taken before it shows what has changed. The steps build
// on each other: a new address clears m_start before a lacking place is filled in from it, and
// scrolling comes last, when a reload has been started.
bool PdfWindowBase::readTail(StatusReader &status, const Received &received)
{
    const PdfStatusTail before = m_pdfStatus;
    if (!m_pdfStatus.read(status, isReadModeShared()))
        return false;
    m_isReadModeGiven = true;
    const bool mayBeReplaced = received.isBack || isExpansionScreen(); // closed meanwhile, and opened again
    const bool isReplaced = mayBeReplaced && m_pdfStatus.address != before.address;
    if (isReplaced)
        m_start = {-1, -1}; // its first page may be longer or shorter
    // After a replacement the place stays negative here, until onScrollReady() takes the start of
    // the new document.
    if (m_pdfStatus.place.first < 0)
        m_pdfStatus.place = m_start;
    if (m_pdfStatus.syncScroll != before.syncScroll) {
        updateSyncScrollState();
        if (!received.isFirst)
            tellFollower(!m_pdfStatus.syncScroll);
    }
    if (m_pdfStatus.readMode != before.readMode)
        applyReadMode();

    // openPdf() loads the document itself, so the first status returns before the reload and the
    // scrolling below.
    if (received.isFirst) {
        openPdf(fileId(), filename(), area(), m_pdfStatus.address);
        return true;
    }
    if (isReplaced)
        load();
    if (m_pdfStatus.syncScroll)
        scrollToStatus();
    return true;
}

// The first status of a new window has no place yet: that of its start is no scrolling.
bool PdfWindowBase::isSameTail(const QByteArray &tail, const QByteArray &other) const
{
    // Both tails are read over a copy of the present status. Whatever read() leaves untouched is
    // therefore equal on both sides and makes no difference.
    const auto read = [this](const QByteArray &bytes) {
        PdfStatusTail status = m_pdfStatus;
        StatusReader reader(bytes);
        status.read(reader, true);
        if (status.place.first < 0)
            status.place = m_start;
        return status;
    };
    return read(tail).showsAs(read(other));
}

// With the setting absent the default false applies, and the read mode is shared.
bool PdfWindowBase::isReadModeShared()
{
    return !KvoSettings::instance(QString())
                ->getLocalThenNet(QStringLiteral("DisablePDFOnePageMode"), false)
                .toBool();
}

quint8 PdfWindowBase::lastReadMode()
{
    return quint8(KvoSettings::instance(QString())->getSetting(ReadModeSetting, 0).toInt());
}

void PdfWindowBase::keepReadMode(quint8 mode)
{
    KvoSettings::instance(QString())->setSetting(ReadModeSetting, int(mode), true);
}

void PdfWindowBase::applyReadMode()
{
    // Fit width is passed on in any case, fit page just when the form supports it. The mode in the
    // status stays as it is, even if the form can't show it.
    if (readMode() != 1 || m_form->isFitPageSupported())
        showReadMode(readMode());
}

void PdfWindowBase::setAuthority(bool authority)
{
    const bool mayOperate = authority || !m_sharingEnabled; // a window that only this member sees
    m_form->setAuthority(mayOperate);
    SharingWidget::setAuthority(mayOperate);
    // Follows the call of the base class, because it asks getAuthority() for the controls.
    updateSyncScrollState();
    if (!mayOperate && m_pdfStatus.syncScroll)
        scrollToStatus(); // the class may not have heard of the last turn
}

// While the class scrolls together, the controls stay enabled for the member with authority and
// are disabled for the others. With free reading they are enabled for both. The board's own
// scrolling is switched just for those who follow.
void PdfWindowBase::updateSyncScrollState()
{
    const bool free = !m_pdfStatus.syncScroll;
    const bool follows = ClassRoles::onlyFollows();
    setFreeReading(free, follows);
    if (m_controlWidget)
        m_controlWidget->setEnabled(free || getAuthority());
    if (follows && m_whiteBoard)
        m_whiteBoard->setFreeScroll(free);
}

// The pages take wheel and fingers themselves, unless they are only followed.
void PdfWindowBase::wheelEvent(QWheelEvent *event)
{
    event->accept();
    explainFollowing();
}

void PdfWindowBase::mousePressEvent(QMouseEvent *event)
{
    SharingWidget::mousePressEvent(event);
    // Qt makes such mouse events out of touches that no widget has accepted, so a real mouse
    // doesn't count. The visible region leaves out the parts of the pages that are scrolled out of
    // view.
    const bool isFinger = event->source() == Qt::MouseEventSynthesizedByQt;
    const QWidget *pages = m_form->pageWidget();
    m_fingerStart.reset();
    if (isFinger && pages->visibleRegion().contains(pages->mapFrom(this, event->pos())))
        m_fingerStart = event->pos();
}

void PdfWindowBase::mouseMoveEvent(QMouseEvent *event)
{
    SharingWidget::mouseMoveEvent(event);
    if (!m_fingerStart
        || (event->pos() - *m_fingerStart).manhattanLength() < QApplication::startDragDistance())
        return;
    // Forgetting the start gives one tip for a touch, however far the finger goes on.
    m_fingerStart.reset();
    explainFollowing();
}

void PdfWindowBase::explainFollowing()
{
    if (m_pageCount > 0 && m_pdfStatus.syncScroll && !getAuthority())
        showTip(trId("ID_SharingWidget_OnlyFollows"));
}

// --- Frame

void PdfWindowBase::resizeEvent(QResizeEvent *event)
{
    SharingWidget::resizeEvent(event);
    m_form->setRatio(m_widgetMgr->scaleRatio());
    // Starting a running timer begins its 500 ms anew: dragging an edge through many sizes clears
    // the cache once, after the last of them.
    m_resizeTimer->start();
}

void PdfWindowBase::closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context)
{
    commonCloseNotice(context ? context : makeCloseNoticePod(trId("ID_InRoom_LMS_CloseFileFirst")));
}

// --- Pen and usage

bool PdfWindowBase::mayTurnPages()
{
    // With free reading everybody turns his own pages; otherwise the base class decides.
    return !m_pdfStatus.syncScroll || SharingWidget::mayTurnPages();
}

void PdfWindowBase::onPenPageUpButtonClicked()
{
    m_form->fakePrevClick();
}

void PdfWindowBase::onPenPageUpButtonDblClicked()
{
    m_form->fakePrevClick();
    m_form->fakePrevClick();
}

void PdfWindowBase::onPenPageDownButtonClicked()
{
    m_form->fakeNextClick();
}

void PdfWindowBase::onPenPageDownButtonDblClicked()
{
    m_form->fakeNextClick();
    m_form->fakeNextClick();
}

QMap<QString, QVariant> PdfWindowBase::trackInfo()
{
    return {{QStringLiteral("page_count"), m_form->pageCount()}};
}

void PdfWindowBase::trackOperation(const QString &operation)
{
    const QString type = filename().contains(QLatin1String("doc")) ? QStringLiteral("word")
        : filename().contains(QLatin1String("epub"))               ? QStringLiteral("epub")
                                                                   : QStringLiteral("pdf");
    QMap<QString, QVariant> event;
    // The common values go in first, so the two inserted below win if a key should be the same.
    trackOperationNormalInfo(event);
    event.insert(QStringLiteral("operation_type"), operation);
    event.insert(QStringLiteral("file_type"), type);
    KvoTrack::instance()->track(QStringLiteral("PDF_WORD_EPUBOperation"), event);
}
