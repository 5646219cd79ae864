#include "kvoxpainter.h"

#include "boardsnapshot.h"

static bool notBuilt(const char *operation)
{
    qWarning("The board can't do this yet: %s", operation);
    return false;
}

KvoXPainter::KvoXPainter(QWidget *parent, const QSize &page, int pageLimit)
    : BoardView(parent)
{
    Q_UNUSED(pageLimit)
    setLogicSize(page.width(), page.height(), true);
}

KvoXPainter::~KvoXPainter() = default;

int KvoXPainter::boardWidth() const
{
    return qRound(sceneRect().width());
}

int KvoXPainter::boardHeight() const
{
    return qRound(sceneRect().height());
}

int KvoXPainter::pageCount() const
{
    return 1;
}

void KvoXPainter::setPageLimit(int)
{
    notBuilt("setPageLimit");
}

double KvoXPainter::currentPage() const
{
    return 0;
}

void KvoXPainter::gotoPage(double)
{
    notBuilt("gotoPage");
}

void KvoXPainter::nextPage()
{
    gotoPage(currentPage() + 1);
}

void KvoXPainter::previousPage()
{
    gotoPage(currentPage() - 1);
}

void KvoXPainter::deleteSelection()
{
    notBuilt("deleteSelection");
}

void KvoXPainter::setBackgroundBrush(const QBrush &brush)
{
    BoardView::setBackgroundBrush(brush);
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

QImage KvoXPainter::renderBoardImage(const QColor &background, const QString &, int width)
{
    return snapshot().toImage(background, width);
}
