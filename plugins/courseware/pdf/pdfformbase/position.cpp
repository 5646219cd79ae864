#include "pdfformbase.h"

#include "pdf/pdfsidepanel.h"
#include "pdf/sequentialpagewidget.h"

#include <QDebug>
#include <QScrollArea>
#include <QScrollBar>
#include <QtMath>

void PdfFormBase::setUpScrolling()
{
    connect(scrollBar(), &QScrollBar::rangeChanged, this, &PdfFormBase::onScrollBarRangeChanged);
    connect(scrollBar(), &QScrollBar::valueChanged, this, &PdfFormBase::onScrollBarValueChanged);
    connect(scrollBar(), &QScrollBar::valueChanged, this, &PdfFormBase::signalScrollBarValueChanged);

    constexpr int AtRestMs = 300;
    m_pageScrollTimer.setSingleShot(true);
    m_pageScrollTimer.setInterval(AtRestMs);
    connect(&m_pageScrollTimer, &QTimer::timeout, this, &PdfFormBase::onPageScrolled);
}

QScrollBar *PdfFormBase::scrollBar() const
{
    return m_parts.scrollArea->verticalScrollBar();
}

QPair<int, int> PdfFormBase::convertScrollAreaPos(int pos) const
{
    return m_pageWidget->pageLayout().placeAt(pos);
}

QPair<int, int> PdfFormBase::currentPdfStatus() const
{
    if (!m_scrollRangeReady)
        return {-1, -1};
    return {
        m_currentPage, int(m_pageWidget->pageSize(m_currentPage).height()) - qCeil(m_originOffsetFromTop)};
}

void PdfFormBase::convertPdfStatus(const QPair<int, int> &place)
{
    m_originOffsetFromTop = place.second;
    emit signalPdfScrollChanged(
        place.first, int(m_pageWidget->pageSize(place.first).height()) - place.second);
}

void PdfFormBase::scrollPdfTo(int page, int originOffset)
{
    if (!m_scrollRangeReady || !m_pageWidget->pageLayout().contains(page))
        return; // it may be stale or wrong

    log("scrollPdfTo") << "page:" << page << "origin offset:" << originOffset;
    m_pageScrollTimer.stop();
    m_originOffsetFromTop = m_pageWidget->pageSize(page).height() - originOffset;
    setCurrentPage(page);
    m_placeOfClass = {page, originOffset};
    const int before = scrollBar()->value();
    correctBaseLine();
    endLineFrom(before);
}

// What is under the hand would lead on from there: a pen's line through all pages between, an eraser through
// what is drawn on them. A text goes on in its place, until its writer turns the page himself.
void PdfFormBase::endLineFrom(int position)
{
    constexpr int Hardly = 3; // pixels
    const bool isThere = qAbs(scrollBar()->value() - position) <= Hardly;
    if (!m_board || isThere)
        return;
    if (m_board->needsScrollNotice())
        m_board->leaveText();
    else
        m_board->finishWriting();
}

// Who reads on elsewhere has finished his text: with the next key all would be back at it. He leads the class
// now, and doesn't go back to where it was.
void PdfFormBase::endText()
{
    m_isBackAtText = false;
    if (m_board && m_board->needsScrollNotice())
        m_board->onContentScrolled();
}

void PdfFormBase::setCurrentPage(int page, bool ajustScrollArea)
{
    log("setCurrentPage") << "page:" << page << "adjustScrollArea:" << ajustScrollArea;
    page = qBound(0, page, qMax(0, m_pageCount - 1));
    if (page == m_currentPage && (page != 0 || m_originOffsetFromTop == 0.0))
        return;

    log("setCurrentPage") << "page changed to" << page;
    m_currentPage = page;
    m_sidePanel->setCurrentPage(page);
    setCurrentPageText(page + 1, m_pageCount);
    if (ajustScrollArea) {
        m_pageScrollTimer.stop(); // where he scrolled just before doesn't count any more
        const double top = m_pageWidget->pageTop(page);
        log("setCurrentPage") << "change page widget yoffset to" << top;
        endText();
        const int before = scrollBar()->value();
        setScrollBarOffset(top);
        endLineFrom(before);
        convertPdfStatus({page, 0});
    }
}

// Where the view stops before the offset, that is nobody's scrolling: the place is kept all the same.
void PdfFormBase::setScrollBarOffset(double offset)
{
    if (!m_scrollRangeReady)
        return;
    log("setScrollBarOffset") << "set scroll bar offet to" << offset;
    qInfo() << "ui->scrollArea->verticalScrollBar()" << scrollBar()->maximum();
    m_scrollBarOffset = qBound<double>(scrollBar()->minimum(), offset, scrollBar()->maximum());
    scrollBar()->setValue(qRound(m_scrollBarOffset));
    showVisibleRect();
}

// Brings the view back to its place in the current page.
void PdfFormBase::correctBaseLine()
{
    setScrollBarOffset(m_pageWidget->pageTop(m_currentPage)
        + m_pageWidget->pageScale(m_currentPage) * m_originOffsetFromTop);
}

void PdfFormBase::onScrollBarRangeChanged()
{
    if (!hasPages())
        return;
    if (!m_scrollRangeReady) {
        log("onScrollBarRangeChanged");
        m_scrollRangeReady = true;
        emit signalScrollRangeReady();
    }
    correctBaseLine();
}

void PdfFormBase::onScrollBarValueChanged(int pos)
{
    if (qAbs(m_scrollBarOffset - pos) < 1.0)
        return; // the form's own doing
    endText();

    log("onScrollBarValueChanged") << pos;
    m_scrollBarOffset = pos;
    const QPair<int, int> place = convertScrollAreaPos(pos);
    m_originOffsetFromTop = place.second;
    setCurrentPage(place.first);
    m_isBackAtText |= m_board && m_board->isTextLeft();
    if (!m_isBackAtText) // else all would go back there with each letter
        m_pageScrollTimer.start();
    showVisibleRect();
}

void PdfFormBase::onPageScrolled()
{
    convertPdfStatus(convertScrollAreaPos(scrollBar()->value()));
}

void PdfFormBase::setWhiteboard(KvoPainterBase::KvoPainter *board)
{
    m_board = board;
    connect(board, &KvoPainterBase::KvoPainter::dataModified, this, [this] {
        if (m_isBackAtText && !m_board->isTextLeft()) {
            m_isBackAtText = false;
            scrollPdfTo(m_placeOfClass.first, m_placeOfClass.second);
        }
    });
    m_pageWidget->setWhiteboard(board);
    updateScrollerGrab();
}

QSizeF PdfFormBase::whiteboardLogicSize(int width) const
{
    PageLayout pages = m_pageWidget->pageLayout();
    pages.setWidth(width);
    return pages.size();
}

void PdfFormBase::showVisibleRect()
{
    if (m_board)
        m_board->showVisibleRect(
            QRectF(QPointF(0, scrollBar()->value()), m_parts.scrollArea->viewport()->size()), true);
}
