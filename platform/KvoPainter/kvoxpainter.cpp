#include "kvoxpainter.h"

#include "boardlayer.h"
#include "boardsnapshot.h"

#include <QScrollBar>
#include <QtMath>

#include <cmath>

static bool notBuilt(const char *operation)
{
    qWarning("The board can't do this yet: %s", operation);
    return false;
}

KvoXPainter::KvoXPainter(QWidget *parent, const QSize &page, int pageLimit)
    : BoardView(parent)
    , m_pages(*verticalScrollBar())
{
    connect(&m_pages, &BoardPages::currentChanged, this, &KvoXPainter::currentPageChanged);
    if (pageLimit > 1)
        standAlone();
    setPages(page, pageLimit);
}

KvoXPainter::~KvoXPainter() = default;

int KvoXPainter::boardWidth() const
{
    return qRound(sceneRect().width());
}

int KvoXPainter::boardHeight() const
{
    return qRound(sceneRect().height() / m_pageTotal);
}

int KvoXPainter::pageCount() const
{
    double lowest = 0;
    for (const auto &[id, item] : currentLayer().document().items())
        lowest = qMax(lowest, item.bounds.bottom() - item.margin());
    return qBound(1, qCeil(lowest / boardHeight()), m_pageTotal);
}

void KvoXPainter::setPageLimit(int pages)
{
    setPages({boardWidth(), boardHeight()}, qMax(pages, pageCount()));
}

void KvoXPainter::gotoPage(double page)
{
    if (page >= 0 && page < m_pageTotal)
        m_pages.turnTo(page);
}

void KvoXPainter::nextPage()
{
    gotoPage(std::floor(currentPage()) + 1);
}

void KvoXPainter::previousPage()
{
    gotoPage(std::ceil(currentPage()) - 1);
}

void KvoXPainter::resizeEvent(QResizeEvent *event)
{
    m_pages.hold();
    BoardView::resizeEvent(event);
    m_pages.release(boardHeight() * transform().m22());
}

void KvoXPainter::setPages(const QSize &size, int count)
{
    m_pages.hold();
    m_pageTotal = count;
    setLogicSize(size.width(), size.height() * count, true);
    m_pages.release(boardHeight() * transform().m22());
}

void KvoXPainter::setBackgroundBrush(const QBrush &brush)
{
    const bool isChange = backgroundBrush().style() != Qt::NoBrush && brush != backgroundBrush();
    BoardView::setBackgroundBrush(brush);
    if (isChange)
        currentLayer().document().countChange();
}

bool KvoXPainter::hasImage() const
{
    return false;
}

void KvoXPainter::insertLocalImage()
{
    notBuilt("insertLocalImage");
}

void KvoXPainter::insertImages(const std::vector<std::pair<QString, QSize>> &)
{
    notBuilt("insertImages");
}

void KvoXPainter::insertPixmap(const QPixmap &, bool, const QString &, bool)
{
    notBuilt("insertPixmap");
}

void KvoXPainter::startScreenshot(bool)
{
    notBuilt("startScreenshot");
    QMetaObject::invokeMethod(this, &KvoXPainter::cutPictureCanceled, Qt::QueuedConnection);
}

void KvoXPainter::loadEdbFile(const QString &path)
{
    const bool isLoaded = loadBoardFile(path);
    const auto tell = [this, isLoaded] { isLoaded ? emit loadEdbFinished() : emit loadEdbFailed(QString()); };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

void KvoXPainter::loadEdbFromUrl(quint64, const QString &, bool)
{
    notBuilt("loadEdbFromUrl");
    const auto tell = [this] { emit loadEdbFailed(QString()); };
    QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
}

bool KvoXPainter::saveEdb(const QString &path, int imageMode)
{
    return snapshot().saveBoardFile(path, imageMode);
}

bool KvoXPainter::savePng(const QString &path, const QColor &background, const QStringList &)
{
    return snapshot().savePng(path, background);
}

bool KvoXPainter::savePdf(const QString &path, const QColor &background)
{
    return snapshot().savePdf(path, background);
}

BoardSnapshot KvoXPainter::snapshot()
{
    BoardSnapshot board = BoardView::snapshot();
    board.page = {boardWidth(), boardHeight()};
    board.pages = pageCount();
    return board;
}

QImage KvoXPainter::renderBoardImage(const QColor &background, const QString &, int width)
{
    return snapshot().toImage(background, width);
}
