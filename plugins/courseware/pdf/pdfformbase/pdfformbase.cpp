/*
 * Builds the viewer out of the widgets that a derived class hands over, the page widget and the
 * side panel, and keeps its layout and enabled state. The derived class calls setUp after building
 * its ui and before using the other methods, as they reach the widgets through m_parts. Changes of
 * ratio, fit mode and window size meet in recaculateHeight, which sets the margins and the width
 * of the pages. Permission to control the document takes effect through the virtual
 * setControlEnabled, which derived classes extend to their bars.
 */
#include "pdfformbase.h"

#include "common/darkscrollbar.h"
#include "common/textid.h"
#include "pdf/pdfsidepanel.h"
#include "pdf/sequentialpagewidget.h"

#include <KvoBase/kvosettings.h>
#include <KvoWidgets/errorwidget.h>

#include <QDebug>
#include <QFile>
#include <QLabel>
#include <QScrollArea>
#include <QScrollBar>
#include <QScroller>
#include <QStackedWidget>
#include <QVBoxLayout>

PdfFormBase::PdfFormBase(QWidget *parent)
    : StyledWidget(parent)
    , m_sidePanel(new PdfSidePanel(this))
    , m_pageWidget(new SequentialPageWidget(this))
{ }

void PdfFormBase::setUp(const Parts &parts)
{
    m_parts = parts;
    m_parts.stack->setObjectName("stackedwidgetpdfcon");
    m_parts.stack->setCurrentWidget(m_parts.downloadPage);
    m_parts.speedTitle->setText(trId("ID_Speed"));
    m_parts.sizeTitle->setText(trId("ID_Size"));

    m_percentLabel = new QLabel(m_parts.downloadPage);
    m_percentLabel->setStyleSheet("QLabel{background:transparent;"
                                  "border-image: url(:/PdfShowWidget/images/PdfShowWidget/percent-bg.svg);"
                                  "color: white;padding: 5px;padding-bottom: 9px;}");
    m_percentLabel->hide();

    connect(m_parts.errorPage, &ErrorWidget::signalReloadClicked, this, &PdfFormBase::retryLoading);

    setUpPages();
    setUpScrolling();
    setUpGestures();
    // Comes last, since it needs the scroll area with its pages and sets the first gesture grabs.
    setControlEnabled(false);
}

QDebug PdfFormBase::log(const char *operation) const
{
    // metaObject() is virtual, so the line names the derived class, as in PdfForm::showErrorMsg.
    // Callers can stream more into the result.
    return qInfo().noquote() << QStringLiteral("%1::%2").arg(metaObject()->className(), operation);
}

void PdfFormBase::setUpPages()
{
    QScrollArea *area = m_parts.scrollArea;
    // takeWidget gives up ownership of the placeholder, so it has to be deleted here.
    delete area->takeWidget();
    area->setWidget(m_pageWidget);
    setFocusProxy(area);
    setDarkStyle(scrollBar(), "transparent");

    connect(m_pageWidget, &SequentialPageWidget::firstPageReady, this, &PdfFormBase::onFirstPageReady);
    connect(m_pageWidget, &SequentialPageWidget::ready, this, &PdfFormBase::onPdfReady);
    connect(m_pageWidget, &SequentialPageWidget::failed, this, [this](int code, const QString &text) {
        showErrorMsg(code, text);
        if (code == PageRenderer::Indigestible)
            emit signalIndigestible();
    });
    m_pageWidget->setPreviews(m_sidePanel->thumbnails());

    // The ui's widgets are made after the panel and would cover it. It waits just beyond the left
    // edge: 240 wide, it stands at -241.
    m_sidePanel->raise();
    m_sidePanel->move(-m_sidePanel->width() - 1, 0);
    connect(m_sidePanel, &PdfSidePanel::turnToPage, this, [this](int page) {
        setCurrentPage(page, true);
        emit trackOperator("切换缩略图");
    });
}

void PdfFormBase::useLightTheme(bool light)
{
    // The width that recaculateHeight leaves free for the scroll bar when pages fit the width; it
    // counts from the next call.
    m_scrollBarReserve = light ? scrollBar()->sizeHint().width() : 9;
    m_parts.stack->setStyleSheet(light ? "" : "QWidget#stackedwidgetpdfcon {background:black;}");
    QFile file(light ? ":/PdfShowWidget/images/PdfShowWidget/zembra_pdf.qss"
                     : ":/PdfShowWidget/images/PdfShowWidget/classroom_pdf.qss");
    if (!file.open(QFile::ReadOnly)) {
        qInfo() << "no style sheet for documents:" << file.errorString();
        return;
    }
    setStyleSheet(QString::fromUtf8(file.readAll()));
    m_parts.errorPage->setTheme(light ? 1 : 0);
}

bool PdfFormBase::isFitPageSupported() const
{
    // recaculateHeight measures page 0 alone, so fitting a whole page needs pages of one size.
    return m_pageWidget->isUniformPageSize();
}

bool PdfFormBase::isSyncScrollAvailable() const
{
    return m_syncScrollAllowed && KvoSettings::instance()->getSetting("PDFSyncScroll", true).toBool();
}

void PdfFormBase::setAuthority(bool authority)
{
    m_authority = authority;
    // The wish is kept in m_authority even without pages, and onParsePdfFinished applies it once
    // they are there.
    setControlEnabled(hasPages() && authority);
}

void PdfFormBase::setControlEnabled(bool enabled)
{
    // A scroll area that is switched on or off may move its content: nobody is to see or hear of it.
    const QSignalBlocker blocker(scrollBar());
    const int position = scrollBar()->value();
    m_parts.scrollArea->setEnabled(enabled);
    if (!enabled) // a flick would go on
        QScroller::scroller(m_parts.scrollArea->viewport())->stop();
    // After the flick has been stopped, which could otherwise move the content on from the
    // restored place.
    scrollBar()->setValue(position);
    // Reads the enabled state set above, so it can't come earlier.
    updateScrollerGrab();
}

void PdfFormBase::setRatio(double ratio)
{
    m_ratio = ratio;
    recaculateHeight();
}

void PdfFormBase::setFitMode(int mode)
{
    m_fitMode = mode;
    // A whole page has nothing to scroll to. For the width, a bar that is there all the time keeps
    // the room for the page constant.
    m_parts.scrollArea->setVerticalScrollBarPolicy(
        mode == 1 ? Qt::ScrollBarAlwaysOff : Qt::ScrollBarAlwaysOn);
    recaculateHeight();
}

// What the classroom's bars take from the height when they grow with its scale.
int PdfFormBase::extraHeight() const
{
    // A ratio of 1.25 gives 60 - 48 = 12; a ratio of 1 or less gives 0.
    return qMax(0, int(48.0 * m_ratio) - 48);
}

void PdfFormBase::recaculateHeight()
{
    int side = 0;
    if (m_fitMode == 1 && m_pageWidget->pageCount() > 0) {
        const QSizeF page = m_pageWidget->pageSize(0);
        const QSize room = viewportSize();
        const double ratio = page.width() / page.height();
        // A page of 600 x 800 in a room of 1000 x 800 needs 600 of the width, so each side gets
        // 200. A page too wide for the room at full height keeps side 0 and is bounded by the
        // width.
        if (ratio * room.height() <= room.width())
            side = (room.width() - int(room.height() * ratio)) / 2;
    }
    const int extra = extraHeight();
    // The second half is a difference, so that no pixel is lost: 13 splits into 6 and 7.
    m_parts.scrollAreaLayout->setContentsMargins(side, extra / 2, side, extra - extra / 2);
    m_pageWidget->scaleToWidth(width() - (m_fitMode == 1 ? 2 * side : m_scrollBarReserve));
}

void PdfFormBase::slideSidePanel(bool show, bool fromRight)
{
    m_sidePanel->resize(m_sidePanel->width(), m_parts.scrollArea->height());
    m_sidePanel->slide(show, fromRight);
}

void PdfFormBase::resizeEvent(QResizeEvent *event)
{
    StyledWidget::resizeEvent(event);
    m_sidePanel->hide();
    // Half the window, but not below the minimum width: with a minimum of 200, a window of 700
    // allows 350 and one of 300 allows 200.
    m_sidePanel->setMaximumWidth(qMax(m_sidePanel->minimumWidth(), width() / 2));
    m_sidePanel->resize(m_sidePanel->width(), m_parts.scrollArea->height());
    setCurrentPageText(m_currentPage + 1, m_pageCount);
    if (m_percentLabel->isVisible())
        placePercent();
    recaculateHeight();
    // Follows the scaling, since what is visible depends on the new size of the pages.
    showVisibleRect();
}

void PdfFormBase::showEvent(QShowEvent *event)
{
    StyledWidget::showEvent(event);
    // The layout may give the scroll area its height as late as on showing, so the panel is
    // matched to it again.
    m_sidePanel->resize(m_sidePanel->width(), m_parts.scrollArea->height());
}

void PdfFormBase::clearCacheLater()
{
    log("clearCacheLater");
    m_pageWidget->clearCache();
}
