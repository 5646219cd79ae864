#include "sequentialpagewidget.h"

#include "renderpriority.h"

#include <QDebug>
#include <QPainter>
#include <QPaintEvent>
#include <QPdfDocument>
#include <QTime>
#include <QVBoxLayout>

static constexpr int pictureLimit = 10;

SequentialPageWidget::SequentialPageWidget(QWidget *parent)
    : QWidget(parent)
    , m_pictures(pictureLimit)
{
    m_pages.setWidth(width());
    connect(
        this, &SequentialPageWidget::requestRenderPage, m_renderThread.renderer(), &PageRenderer::renderPage);
    connect(this, &SequentialPageWidget::requestPageSizes, m_renderThread.renderer(),
        &PageRenderer::measurePages);
    connect(m_renderThread.renderer(), &PageRenderer::pageReady, this, &SequentialPageWidget::pageLoaded);
    connect(
        m_renderThread.renderer(), &PageRenderer::pagesMeasured, this, &SequentialPageWidget::pagesMeasured);
    grabGesture(Qt::SwipeGesture);
}

SequentialPageWidget::~SequentialPageWidget()
{
    RenderPriority::instance()->setPageWanted(this, false);
}

void SequentialPageWidget::setDocument(QPdfDocument *document)
{
    if (m_document)
        m_document->disconnect(this);
    m_renderThread.renderer()->setDocument(document);
    m_document = document;

    // The renderer may have dropped a request of the previous document without an answer.
    m_rendering = false;
    RenderPriority::instance()->setPageWanted(this, false);
    if (!document)
        return;

    connect(document, &QPdfDocument::statusChanged, this, &SequentialPageWidget::documentStatusChanged);
    documentStatusChanged();
    update();
}

void SequentialPageWidget::setWhiteboard(QWidget *whiteboard)
{
    auto *box = new QVBoxLayout(this);
    box->setContentsMargins(0, 0, 0, 0);
    box->setSpacing(0);
    box->addWidget(whiteboard);
}

bool SequentialPageWidget::isDocumentReady() const
{
    return m_document && m_document->status() == QPdfDocument::Ready;
}

QSizeF SequentialPageWidget::pageSize(int page) const
{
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
    m_wanted.clear();
    m_visible = QRect();
    if (m_pages.pageCount() > 0)
        setFixedSize(m_pages.size().toSize());
    clearCache();
}

void SequentialPageWidget::clearCache()
{
    const QList<int> pages = m_pictures.keys();
    for (int page : pages)
        m_pictures.object(page)->outdated = true;
    update();
}

void SequentialPageWidget::documentStatusChanged()
{
    if (m_measured || !isDocumentReady())
        return;

    m_pages.setPageSizes({m_document->pageSize(0)});
    invalidate();
    requestPage(0);
    emit requestPageSizes();
}

void SequentialPageWidget::pagesMeasured(const QVector<QSizeF> &sizes)
{
    if (m_measured)
        return;
    m_measured = true;
    m_pages.setPageSizes(sizes);
    invalidate();
    emit ready();
}

void SequentialPageWidget::paintEvent(QPaintEvent *event)
{
    const bool moved = updateShownPages();

    QPainter painter(this);
    painter.fillRect(event->rect(), Qt::white);
    painter.scale(
        1 / m_pixelRatio, 1 / m_pixelRatio); // pictures lie pixel on pixel, whatever the screen's scale
    const PageStack::Range pages = m_pages.pagesIn(event->rect());
    for (int page = pages.first; page <= pages.last; ++page)
        paintPage(painter, page);

    if (moved && !m_rendering)
        requestNeighbours();
}

bool SequentialPageWidget::updateShownPages()
{
    if (!qFuzzyCompare(m_pixelRatio, devicePixelRatioF())) {
        m_pixelRatio = devicePixelRatioF();
        clearCache();
    }

    const QRect visible = parentWidget()->rect().translated(mapFromParent(QPoint()));
    if (visible == m_visible)
        return false;

    m_visible = visible;
    m_shown = m_pages.pagesIn(visible);
    const QList<int> pages = m_pictures.keys();
    for (int page : pages) {
        if (!m_shown.isNear(page))
            m_pictures.remove(page);
    }
    return true;
}

void SequentialPageWidget::paintPage(QPainter &painter, int page)
{
    if (!hasPicture(page))
        requestPage(page);

    const QRectF rect = m_pages.pageRect(page);
    const QPoint corner(0, qRound(rect.top() * m_pixelRatio));
    const Picture *picture = m_pictures.object(page);
    if (picture && picture->image.size() == pictureSize(page))
        painter.drawImage(corner, picture->image);
    else if (picture)
        painter.drawImage(QRect(corner, pictureSize(page)), picture->image);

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

// Whether the page has a picture that needs no new rendering. An old one of the right size will do.
bool SequentialPageWidget::hasPicture(int page)
{
    Picture *picture = m_pictures.object(page);
    if (picture && picture->image.size() == pictureSize(page))
        picture->outdated = false;
    return picture && !picture->outdated;
}

void SequentialPageWidget::requestPage(int page)
{
    if (!m_pages.contains(page))
        return;
    m_wanted.removeOne(page);
    m_wanted.append(page);
    sendNextRequest();
}

void SequentialPageWidget::requestNeighbours()
{
    requestPage(m_shown.last + 1);
    requestPage(m_shown.first - 1);
}

void SequentialPageWidget::sendNextRequest()
{
    while (!m_rendering && !m_wanted.isEmpty()) {
        const int page = m_wanted.takeLast();
        if (!m_shown.isNear(page) || hasPicture(page))
            continue;

        m_rendering = true;
        RenderPriority::instance()->setPageWanted(this, true);
        qInfo() << "request render page:" << page << QTime::currentTime().toString("hh:mm:ss.zzz");
        emit requestRenderPage({page, pictureSize(page)});
    }
}

void SequentialPageWidget::pageLoaded(int page, const QSize &size, const QImage &image)
{
    const bool current = size == pictureSize(page);
    if (m_shown.isNear(page) && (current || !m_pictures.contains(page)))
        m_pictures.insert(page, new Picture{image, !current});
    if (m_shown.contains(page))
        update(m_pages.pageRect(page).toAlignedRect() & m_visible);
    if (!m_measured)
        emit firstPageReady();

    m_rendering = false;
    sendNextRequest();
    if (!m_rendering)
        requestNeighbours();
    RenderPriority::instance()->setPageWanted(this, m_rendering);
}
