/*
 * Paints the pages of a document below each other and renders just those in view and near it.
 * paintEvent() finds out which pages are shown, draws what there is and calls renderNext(), which
 * asks the renderer for one picture at a time; pageLoaded() stores it, repaints and asks for the
 * next. Loading has two steps: onOpened() lays out the first page alone, and onDescribed() puts
 * all pages in its place. Layout and visible area are in widget units, pictures and their parts in
 * device pixels.
 */
#include "sequentialpagewidget.h"

#include "pdfthumbnailmodel.h"

#include <QDebug>
#include <QPainter>
#include <QPaintEvent>
#include <QTime>
#include <QVBoxLayout>

// In device pixels, 96 MB. Of a larger page only a part is rendered.
static constexpr qint64 largestPicture = 24000000;
// How long a page that nobody sees may hold up one that is seen.
static constexpr int patienceMs = 400;

SequentialPageWidget::SequentialPageWidget(QWidget *parent)
    : QWidget(parent)
    , m_renderer(PageRenderer::First)
{
    m_pages.setWidth(width());
    m_patience.setSingleShot(true);
    m_patience.setInterval(patienceMs);
    connect(this, &SequentialPageWidget::requestRenderPage, &m_renderer, &PageRenderer::renderPage);
    connect(&m_renderer, &PageRenderer::pageReady, this, &SequentialPageWidget::pageLoaded);
    connect(&m_renderer, &PageRenderer::opened, this, &SequentialPageWidget::onOpened);
    connect(&m_renderer, &PageRenderer::described, this, &SequentialPageWidget::onDescribed);
    connect(&m_renderer, &PageRenderer::failed, this, &SequentialPageWidget::failed);
    connect(&m_patience, &QTimer::timeout, this, [this] {
        // Forgetting the page under way lets renderNext() send a request for the one now in view.
        m_rendering = -1;
        renderNext();
    });
    grabGesture(Qt::SwipeGesture);
}

void SequentialPageWidget::setDocument(const QString &file, int firstPage)
{
    m_isOpen = false;
    // Sizes and layout stay good when the same file is opened again, and onOpened() then just
    // repaints.
    m_measured &= file == m_file; // its program has died
    m_file = file;
    m_firstPage = firstPage;
    m_rendering = -1;
    m_patience.stop();
    m_pictures.clear();
    m_renderer.open(file);
    update();
}

void SequentialPageWidget::setPreviews(PdfThumbnailModel *previews)
{
    m_previews = previews;
}

// The layout without margins stretches the board over the whole widget, above the painted pages. A
// widget takes one layout, so this is to be called once.
void SequentialPageWidget::setWhiteboard(QWidget *whiteboard)
{
    auto *box = new QVBoxLayout(this);
    box->setContentsMargins(0, 0, 0, 0);
    box->setSpacing(0);
    box->addWidget(whiteboard);
}

QSizeF SequentialPageWidget::pageSize(int page) const
{
    // A page outside the document gives an invalid size, -1 by -1.
    return m_pages.contains(page) ? m_pages.pageSizes().at(page) : QSizeF(QSize());
}

QSizeF SequentialPageWidget::pageDisplaySize(int page) const
{
    return m_pages.contains(page) ? m_pages.pageRect(page).size() : QSizeF(QSize());
}

void SequentialPageWidget::scaleToWidth(int width)
{
    m_pages.setWidth(width);
    invalidate();
}

void SequentialPageWidget::invalidate()
{
    // An empty rectangle makes updateShownPages() work out the pages again, even if the view
    // hasn't moved, and keeps it from reading a direction out of the change.
    m_visible = QRect();
    if (m_pages.pageCount() > 0)
        setFixedSize(m_pages.size().toSize());
    clearCache();
}

void SequentialPageWidget::clearCache()
{
    // A picture of the right size stays good. A page that couldn't be shown has another chance.
    for (auto picture = m_pictures.begin(); picture != m_pictures.end();)
        picture = picture->image.isNull() ? m_pictures.erase(picture) : std::next(picture);
    update();
}

void SequentialPageWidget::onOpened(const QSizeF &firstPage)
{
    m_isOpen = true;
    m_pixelRatio = devicePixelRatioF();
    if (m_measured) {
        update();
        return;
    }
    m_pages.setPageSizes({firstPage});
    invalidate();
    // Just the first page is laid out by now, so rendering ahead pays only when the reader starts
    // there.
    if (m_firstPage == 0)
        renderNext();
    m_renderer.describe();
}

void SequentialPageWidget::onDescribed(const QVector<QSizeF> &sizes, const QVector<PdfBookmark> &bookmarks)
{
    m_measured = true;
    m_bookmarks = bookmarks;
    m_pages.setPageSizes(sizes);
    invalidate();
    // Emitted last, when sizes, bookmarks and layout are all those of the whole document.
    emit ready();
}

void SequentialPageWidget::paintEvent(QPaintEvent *event)
{
    updateShownPages();

    QPainter painter(this);
    painter.fillRect(event->rect(), Qt::white);
    // From here on the painter counts in device pixels: at a ratio of 1.5, 150 of its units cover
    // 100 of the widget's.
    painter.scale(
        1 / m_pixelRatio, 1 / m_pixelRatio); // pictures lie pixel on pixel, whatever the screen's scale
    const PageLayout::Range pages = m_pages.pagesIn(event->rect());
    for (int page = pages.first; page <= pages.last; ++page)
        paintPage(painter, page);
    renderNext();
}

void SequentialPageWidget::updateShownPages()
{
    m_pixelRatio = devicePixelRatioF();
    // The parent's area in this widget's coordinates. With the widget moved up to y = -300 in a
    // parent 600 high, the visible part begins at 300 and is 600 high.
    const QRect visible = parentWidget()->rect().translated(mapFromParent(QPoint()));
    if (visible == m_visible)
        return;

    if (!m_visible.isNull() && visible.top() != m_visible.top())
        m_isForward = visible.top() > m_visible.top();
    m_visible = visible;
    // A view at the top of a page may have a hair of the page above, which nobody sees.
    const PageLayout::Range shown = m_pages.pagesIn(QRectF(visible).adjusted(0, 1, 0, -1));
    // Going on to a page near those shown before is leafing. A jump isn't, and no page after the
    // next is rendered for it.
    if (shown.first != m_shown.first)
        m_isLeafing = m_shown.isNear(shown.first);
    m_shown = shown;
    // Pictures that are no longer wanted go at once, which keeps the memory to the pages around
    // the view.
    for (auto picture = m_pictures.begin(); picture != m_pictures.end();)
        picture = isWanted(picture.key()) ? std::next(picture) : m_pictures.erase(picture);
}

// Some pages take longer than a hasty reader stays on one: those who leaf get the page after the next too.
int SequentialPageWidget::pageAfterNext() const
{
    if (!m_isLeafing)
        return -1;
    // With pages 4 and 5 shown this gives 7 going forward and 2 going back. Near the ends it may
    // lie outside the document, which nextPage() checks.
    return m_isForward ? m_shown.last + 2 : m_shown.first - 2;
}

bool SequentialPageWidget::isWanted(int page) const
{
    return m_shown.isNear(page) || page == pageAfterNext();
}

void SequentialPageWidget::paintPage(QPainter &painter, int page) const
{
    const QRectF rect = m_pages.pageRect(page);
    const QSize size = pictureSize(page);
    const QPoint corner(0, qRound(rect.top() * m_pixelRatio));
    const auto picture = m_pictures.constFind(page);
    const bool isWhole = picture != m_pictures.end() && picture->part.size() == picture->size;
    // Until the whole page is there, the thumbnail is stretched over its place, and the sharper
    // part is drawn on top.
    if (!isWhole && m_previews)
        painter.drawImage(QRect(corner, size), m_previews->image(page));
    if (picture != m_pictures.end() && picture->size == size) {
        painter.drawImage(corner + picture->part.topLeft(), picture->image);
    } else if (picture != m_pictures.end()) {
        // A picture from before a change of width is stretched until the new one comes: 800 pixels
        // wide on a page now 1000 wide, it is scaled by 1.25, and a part that began at row 400
        // begins at 500.
        const double scale = double(size.width()) / picture->size.width();
        const QRectF part(QPointF(picture->part.topLeft()) * scale, QSizeF(picture->part.size()) * scale);
        painter.drawImage(part.translated(corner), picture->image);
    }

    if (rect.bottom() < m_visible.bottom()) {
        const double bottom = rect.bottom() * m_pixelRatio;
        painter.setPen(QPen(Qt::gray, 2 * m_pixelRatio));
        painter.drawLine(QPointF(0, bottom), QPointF(rect.width() * m_pixelRatio, bottom));
    }
}

QSize SequentialPageWidget::pictureSize(int page) const
{
    return (m_pages.pageRect(page).size() * m_pixelRatio).toSize();
}

// The view plus a quarter of its height above and below, cut to the page. At ratio 1, with a view
// from 1000 that is 600 high and a page beginning at 900, the part runs from -50 to 850 and is cut
// to rows 0 to 849.
QRect SequentialPageWidget::visiblePart(int page) const
{
    const QRectF rect = m_pages.pageRect(page);
    const double margin = m_visible.height() / 4.0;
    const QRectF part = QRectF(m_visible).adjusted(0, -margin, 0, margin).translated(0, -rect.top());
    const QRect inPicture(0, qRound(part.top() * m_pixelRatio), pictureSize(page).width(),
        qRound(part.height() * m_pixelRatio));
    return inPicture & QRect(QPoint(), pictureSize(page));
}

QRect SequentialPageWidget::partToRender(int page) const
{
    const QRect whole(QPoint(), pictureSize(page));
    if (!m_measured) // nobody has painted it yet
        return whole & QRect(0, 0, whole.width(), qRound(window()->height() * m_pixelRatio));
    if (m_shown.contains(page) && !m_pictures.contains(page))
        return visiblePart(page); // which is there sooner; the rest follows
    // Computed in 64 bits, because the product of two large sides can exceed an int.
    if (qint64(whole.width()) * whole.height() <= largestPicture)
        return whole;

    const int viewHeight = qMax(1, qRound(m_visible.height() * m_pixelRatio));
    // At most three views high and within the limit, centred on the view. For a page of 6000 by
    // 8000 pixels and a view of 1000, the height is the smaller of 3000 and 4000; with the middle
    // at row 5000 the part begins at 3500. The page exceeds the limit here, so it is higher than
    // the part and the bounds below are in order.
    const int height = int(qMin<qint64>(3 * viewHeight, largestPicture / whole.width()));
    const int middle = qRound((m_visible.center().y() - m_pages.pageRect(page).top()) * m_pixelRatio);
    const int top = qBound(0, middle - height / 2, whole.height() - height);
    return QRect(0, top, whole.width(), height);
}

bool SequentialPageWidget::hasPicture(int page) const
{
    const auto picture = m_pictures.constFind(page);
    // A null image of the right size counts as well, so a page that couldn't be rendered isn't
    // asked for over and over until clearCache() drops it.
    if (picture == m_pictures.end() || picture->size != pictureSize(page))
        return false;
    const QRect needed = visiblePart(page);
    return needed.isEmpty() || picture->part.contains(needed);
}

bool SequentialPageWidget::lacksItsRest(int page) const
{
    const auto picture = m_pictures.constFind(page);
    // Compares sizes, not positions: the part of a very large page moves with the view, and
    // hasPicture() decides when it no longer covers what is seen. Null images are left out, or
    // they would be requested without end.
    return picture != m_pictures.end() && !picture->image.isNull()
        && picture->part.size() != partToRender(page).size();
}

// What is seen comes before what may be seen next.
int SequentialPageWidget::nextPage() const
{
    int next = -1;
    double mostSeen = 0;
    for (int page = m_shown.first; page <= m_shown.last; ++page) {
        const double seen = (m_pages.pageRect(page) & QRectF(m_visible)).height();
        // Of the pages lacking a picture, the one with the most height in view wins: 400 units of
        // page 4 come before 200 of page 3.
        if (seen > mostSeen && !hasPicture(page)) {
            next = page;
            mostSeen = seen;
        }
    }
    if (next >= 0)
        return next;
    for (int page = m_shown.first; page <= m_shown.last; ++page) {
        if (lacksItsRest(page))
            return page;
    }

    const int after = m_shown.last + 1;
    const int before = m_shown.first - 1;
    // First the neighbour in the direction of reading, then the one behind, then the page after
    // the next.
    for (const int page : {m_isForward ? after : before, m_isForward ? before : after, pageAfterNext()}) {
        if (m_pages.contains(page) && !hasPicture(page))
            return page;
    }
    return -1;
}

// Called after painting, after each picture and when patience runs out. While a page is being
// rendered it sends nothing and just starts or stops the clock, which stops again if the reader
// comes back to that page.
void SequentialPageWidget::renderNext()
{
    const int page = m_isOpen ? nextPage() : -1;
    if (m_rendering >= 0) {
        // What nobody sees may end, if it is quick.
        const bool isInTheWay
            = page != m_rendering && m_shown.contains(page) && !m_shown.contains(m_rendering);
        if (!isInTheWay)
            m_patience.stop();
        else if (!m_patience.isActive())
            m_patience.start();
        return;
    }
    m_patience.stop();
    if (page < 0)
        return;

    // Set before the signal, because pageLoaded() clears it when the answer comes.
    m_rendering = page;
    qInfo() << "request render page:" << page << QTime::currentTime().toString("hh:mm:ss.zzz");
    emit requestRenderPage({page, pictureSize(page), partToRender(page)});
}

void SequentialPageWidget::pageLoaded(const RenderData &request, const QImage &image)
{
    m_rendering = -1;
    const int page = request.page;
    const bool isCurrent = request.size == pictureSize(page);
    // A picture of an outdated size is still better than none and is stretched by paintPage(), but
    // it doesn't replace one that is there.
    if (isWanted(page) && (isCurrent || !m_pictures.contains(page)))
        m_pictures.insert(page, {image, request.size, request.part});
    if (m_shown.contains(page))
        update(m_pages.pageRect(page).toAlignedRect() & m_visible);
    // Still unmeasured, so this is the picture asked for in onOpened(), ahead of the full layout.
    if (!m_measured)
        emit firstPageReady();
    renderNext();
}
