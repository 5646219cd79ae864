/*
 * Gives the general board view pages, pictures, files and screenshots. The scene is as high as all
 * its pages together, so setPages() sets the page total and the scene size in one go. Pictures
 * from files, the screen or a pixmap meet in insert(), wait in m_incoming and reach the document
 * through place(). Loading ends in takeUp(), which replaces the board's content. Saving and
 * rendering start from snapshot(), which first has the awaited pictures finish.
 */
#include "kvoxpainter.h"

#include "boardlayer.h"
#include "boardsnapshot.h"
#include "screenregionpicker.h"

#include <KvoCoreEngine/coreengine.h>
#include <KvoWidgets/simplemessagepopup.h>

#include <QDir>
#include <QFileDialog>
#include <QPainter>
#include <QScrollBar>
#include <QStandardPaths>
#include <QTimer>
#include <QtMath>

#include <algorithm>
#include <cmath>

// The largest part of the area beside what is written there. A picture can't be enlarged afterwards, so if
// there is little room it gets the whole area.
static QRectF freePartOf(const QRectF &area, const BoardDocument &document)
{
    constexpr double Gap = 10;
    QRectF drawn;
    for (const auto &[id, item] : document.items()) {
        if (!item.isPicture())
            drawn |= item.bounds & area;
    }
    if (drawn.isNull())
        return area;
    drawn.adjust(-Gap, -Gap, Gap, Gap);
    // The strips below, right of, left of and above the writing. Where the writing reaches an edge
    // of the area, the gap pushes the strip's side past that edge; its width or height turns
    // negative and it loses the comparison.
    const QRectF parts[] = {{QPointF(area.left(), drawn.bottom()), area.bottomRight()},
        {QPointF(drawn.right(), area.top()), area.bottomRight()},
        {area.topLeft(), QPointF(drawn.left(), area.bottom())},
        {area.topLeft(), QPointF(area.right(), drawn.top())}};
    const auto sizeOf = [](const QRectF &part) { return qMin(part.width(), part.height()); };
    const QRectF &largest = *std::max_element(std::begin(parts), std::end(parts),
        [&](const QRectF &one, const QRectF &other) { return sizeOf(one) < sizeOf(other); });
    // A part counts by its shorter side. In an area of 1600 x 900 with writing 300 high across the
    // top, 590 are left below: more than 0.6 * 900 = 540, so the picture goes there. With writing
    // 400 high only 490 are left, and it gets the whole area.
    return sizeOf(largest) < 0.6 * sizeOf(area) ? area : largest;
}

KvoXPainter::KvoXPainter(QWidget *parent, const QSize &page, int pageLimit)
    : BoardView(parent)
    , m_pages(*verticalScrollBar())
{
    connect(&m_pages, &BoardPages::currentChanged, this, &KvoXPainter::currentPageChanged);
    connect(&m_incoming, &IncomingPictures::arrived, this, &KvoXPainter::place);
    connect(&m_incoming, &IncomingPictures::refused, this,
        [this] { SimpleMessagePopup::popupSimpleMessage(qtTrId("ID_Board_NoPicture"), this); });
    connect(&m_loader, &BoardLoader::loaded, this, &KvoXPainter::takeUp);
    connect(&m_loader, &BoardLoader::failed, this, &KvoXPainter::loadEdbFailed);
    if (pageLimit > 1)
        standAlone();
    setPages(page, pageLimit);
}

KvoXPainter::~KvoXPainter()
{
    if (m_picker)
        m_picker->deleteLater(); // this may happen in answer to its signal
}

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
    // Without the margin, so that an item ending at a page's edge doesn't claim the next page by
    // it. With pages 900 high, a lowest place of 900 gives one page and 901 gives two; an empty
    // board gives 0, which is raised to 1 below.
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
    // From 2.5 this goes to 3 and previousPage() to 2; from 2 they go to 3 and 1. On the last page
    // gotoPage() refuses the step.
    gotoPage(std::floor(currentPage()) + 1);
}

void KvoXPainter::previousPage()
{
    gotoPage(std::ceil(currentPage()) - 1);
}

bool KvoXPainter::isModified() const
{
    return BoardView::isModified() || !m_incoming.isEmpty();
}

void KvoXPainter::resizeEvent(QResizeEvent *event)
{
    m_pages.hold();
    BoardView::resizeEvent(event);
    // Worked out after the base class has handled the new size, as that may change the scale.
    m_pages.release(boardHeight() * transform().m22());
}

// Between two pages the edge shows, where a PDF will break.
void KvoXPainter::drawForeground(QPainter *painter, const QRectF &area)
{
    const double next = std::ceil(currentPage());
    if (next != currentPage() && next < m_pageTotal) {
        const double edge = next * boardHeight();
        QPen pen(QColor(128, 128, 128, 160), 1, Qt::DotLine);
        pen.setCosmetic(true);
        painter->setPen(pen);
        painter->drawLine(QLineF(area.left(), edge, area.right(), edge));
    }
    BoardView::drawForeground(painter, area);
}

void KvoXPainter::setPages(const QSize &size, int count)
{
    m_pages.hold();
    // Has to be set before setLogicSize(): fittedSize() and pageHeight() depend on it, and
    // boardHeight() divides the new scene height by it.
    m_pageTotal = count;
    setLogicSize(size.width(), size.height() * count, true);
    m_pages.release(boardHeight() * transform().m22());
}

void KvoXPainter::clearBoard()
{
    // Else pictures still on their way would land on the cleared board.
    m_incoming.drop();
    clearStrokes();
}

void KvoXPainter::setBackgroundBrush(const QBrush &brush)
{
    // The first brush a board gets is no change, nor is the same one again. takeUp() and
    // shareBoard() call the base class directly, so a color that comes with a board isn't counted
    // here.
    const bool isChange = backgroundBrush().style() != Qt::NoBrush && brush != backgroundBrush();
    BoardView::setBackgroundBrush(brush);
    if (isChange)
        currentLayer().document().countChange();
}

bool KvoXPainter::hasImage() const
{
    return !currentLayer().document().pictures().empty() || !m_incoming.isEmpty();
}

void KvoXPainter::insertLocalImage()
{
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::PicturesLocation));
    auto *dialog = new QFileDialog(this, qtTrId("ID_Board_ChoosePictures"),
        folder.exists() ? folder.path() : QDir::homePath(), // else its name would stand as the file's
        qtTrId("ID_Board_Pictures") + QStringLiteral(" (*.png *.jpg *.jpeg *.bmp *.gif)"));
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(QFileDialog::ExistingFiles);
    connect(dialog, &QFileDialog::filesSelected, this, &KvoXPainter::insertFiles);
    dialog->open();
}

void KvoXPainter::insertImages(const std::vector<std::pair<QString, QSize>> &files)
{
    QStringList paths;
    for (const auto &[path, size] : files)
        paths.append(path);
    insertFiles(paths);
}

void KvoXPainter::insertPixmap(const QPixmap &pixmap, bool, const QString &, bool)
{
    // Converted right here, as a QPixmap belongs to the GUI thread while a QImage can be used on
    // any.
    insert({[image = pixmap.toImage()] { return BoardPicture::fromImage(image); }});
}

void KvoXPainter::startScreenshot(bool)
{
    if (std::exchange(m_isCutting, true))
        return; // its end is still to come

    constexpr int Repainted = 100; // ms until menus that were just closed have gone from the screen
    QTimer::singleShot(Repainted, this, &KvoXPainter::pickRegion);
}

void KvoXPainter::loadEdbFile(const QString &path)
{
    // Without an owner takeUp() leaves m_mayReplaceSource and m_sourceVersion as they are.
    m_newOwner.reset();
    m_loader.loadFile(path);
}

void KvoXPainter::loadEdbFromUrl(quint64 ownerUid, const QString &url, bool)
{
    m_newOwner = ownerUid;
    m_loader.loadUrl(QUrl(url));
}

void KvoXPainter::shareBoard(const QString &name, const LoadedBoard &board)
{
    if (name == shownName())
        finishWriting(); // its version changes
    registerBoardName(name, BoardLayer::Receive | BoardLayer::Send, true);
    currentLayer().layOver(board.document);
    const QColor color = board.file->color;
    // A board without a color takes the present one away here, while takeUp() keeps it.
    BoardView::setBackgroundBrush(color.isValid() ? QBrush(color) : QBrush());
    setPages(board.file->page, board.file->pages);
}

void KvoXPainter::followBoard(const QString &name, const LoadedBoard &board)
{
    registerBoardName(name, BoardLayer::Receive | BoardLayer::Send, false);
    layer(name)->layOver(board.document);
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
    // Comes before the copy is made, which would lack these pictures otherwise.
    m_incoming.finish();
    BoardSnapshot board = BoardView::snapshot();
    board.page = {boardWidth(), boardHeight()};
    board.pages = pageCount();
    return board;
}

QImage KvoXPainter::renderBoardImage(const QColor &background, const QString &, int width)
{
    return snapshot().toImage(background, width);
}

void KvoXPainter::insertFiles(const QStringList &paths)
{
    QVector<IncomingPictures::Source> pictures;
    for (const QString &path : paths)
        pictures.append([path] { return BoardPicture::fromFile(path); });
    insert(pictures);
}

void KvoXPainter::insert(const QVector<IncomingPictures::Source> &pictures)
{
    if (!standsAlone())
        return;
    // Each picture gets its id now, in the order of the list, whenever it may arrive.
    QVector<BoardId> ids(pictures.size());
    std::generate(ids.begin(), ids.end(), [this] { return currentLayer().document().nextId(); });
    const QRectF shown = viewportTransform().inverted().mapRect(QRectF(viewport()->rect()));
    const QRectF room = freePartOf(shown & sceneRect(), currentLayer().document());
    // The last value is device pixels per logical unit: a scale of 0.5 on a screen with a ratio of
    // 2 gives 1.
    m_incoming.add(pictures, ids, room, transform().m11() * viewport()->devicePixelRatioF());
}

void KvoXPainter::place(PlacePicture edit)
{
    BoardLayer &layer = currentLayer();
    for (const BoardId &id : layer.document().pictures()) {
        const BoardPicturePointer &other = layer.document().item(id)->picture;
        // A picture the board already holds is shared instead of kept twice. The bytes are
        // compared only when the checksums agree, and they decide.
        if (other->checksum() == edit.picture->checksum() && other->bytes() == edit.picture->bytes())
            edit.picture = other;
    }
    layer.edit(edit);
}

void KvoXPainter::pickRegion()
{
    m_picker = new ScreenRegionPicker;
    connect(m_picker, &ScreenRegionPicker::picked, this, [this](const QPixmap &region) {
        // Cleared before the signal, so that whoever receives it can start the next screenshot at
        // once.
        m_isCutting = false;
        insertPixmap(region, true, QString(), true);
        emit cutPictureFinished();
    });
    connect(m_picker, &ScreenRegionPicker::canceled, this, [this] {
        m_isCutting = false;
        emit cutPictureCanceled();
    });
    m_picker->show();
    m_picker->activateWindow();
}

void KvoXPainter::takeUp(const LoadedBoard &board)
{
    // What was awaited for the old board must not arrive on the new one.
    m_incoming.drop();
    finishWriting();
    const EdbFile &file = *board.file;
    if (file.color.isValid())
        BoardView::setBackgroundBrush(file.color);
    setPicture(QImage(), file.angle);
    setSkinInfo(file.background, 0, 1);
    currentLayer().takeOver(*board.document);
    setPages(file.page, file.pages);
    // Set only by loadEdbFromUrl(): the source may be replaced if its owner is the user who is
    // logged in.
    if (m_newOwner) {
        m_mayReplaceSource = *m_newOwner == KvoEngine::CoreEngine::instance()->userId();
        m_sourceVersion = BaseVersions::create(QByteArrayList{board.version});
    }
    emit loadEdbFinished();
}
