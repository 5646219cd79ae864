#pragma once

#include "boardloader.h"
#include "boardpages.h"
#include "boardview.h"
#include "incomingpictures.h"

#include <KvoBase/contentversion.h>

#include <functional>
#include <utility>
#include <vector>

class QPixmap;
class ScreenRegionPicker;

// A board with pages and pictures, as it is edited outside a class. Its pages lie one below the other and
// scroll as one; with a single page it lies over content as any board.
//
// What takes time is written from a snapshot() on another thread; the operations here that write files wait.
class KvoXPainter final : public BoardView
{
    Q_OBJECT

public:
    KvoXPainter(QWidget *parent, const QSize &page, int pageLimit);
    ~KvoXPainter() override;

    // Pages are counted from 0: at 2.5 the view begins in the middle of the third.
    int boardWidth() const; // of a page, in logical units. The file that is loaded decides it
    int boardHeight() const;
    int pageCount() const; // up to the last one that holds something, at least 1
    void setPageLimit(int pages); // pages beyond it stay as long as they hold something
    double currentPage() const { return m_pages.current(); }
    void gotoPage(double page); // outside the board: stays
    void nextPage();
    void previousPage();

    int paintMode() const { return boardMode(); }
    using BoardView::setBoardTool;
    void setBoardTool(const BoardToolBase &tool, int, int) { setBoardTool(tool); }
    void clearBoard();
    // Another color is a change of the board, and kept in its file.
    void setBackgroundBrush(const QBrush &brush);

    // Pictures come into the middle of what shows, as large as they fit, and never enlarged. A board over
    // content takes none.
    bool hasImage() const;
    // Those on their way may take as long as a stick or a folder in the network does. snapshot() waits for
    // them, and holds its window: ask for it once they are there.
    bool isAwaitingImages() const { return !m_incoming.isEmpty(); }
    void onceImagesCame(const std::function<void()> &then) { m_incoming.whenAllCame(then); }
    void insertLocalImage(); // asks for the files
    void insertImages(const std::vector<std::pair<QString, QSize>> &files);
    void insertPixmap(const QPixmap &pixmap, bool = true, const QString & = {}, bool = true);
    void startScreenshot(bool = false); // the user picks a region; ends with a cutPicture signal

    // Loading ends with a signal, never inside the call. When it fails the board stays as it was. Only the
    // last one started counts.
    void loadEdbFile(const QString &path);
    void loadEdbFromUrl(quint64 ownerUid, const QString &url, bool = true);
    bool inPlaceSaveFlag() const { return m_mayReplaceSource; } // it is a new board or the user's own
    void becomeOwn() { m_mayReplaceSource = true; } // the user has saved it as a file of his own
    BaseVersions sourceVersion() const { return m_sourceVersion; } // of what came from the cloud last

    // In a class everybody goes on with what that board holds, on the channel of that name. Register no other
    // names then. The board itself stays as it is: clearing comes back to it. What was drawn on one version
    // of it lies on the next one, too.
    void shareBoard(const QString &name, const LoadedBoard &board);
    void followBoard(const QString &name, const LoadedBoard &board); // the same without showing it
    void leaveBoard(const QString &name) { dropLayer(name); } // another one shows; what was drawn stays there

    // imageMode: see BoardSnapshot::saveBoardFile().
    bool saveEdb(const QString &path, int imageMode);
    bool savePng(const QString &path, const QColor &background, const QStringList & = {});
    bool savePdf(const QString &path, const QColor &background);
    QImage renderBoardImage(const QColor &background, const QString &, int width); // for the client
    BoardSnapshot snapshot() override;
    bool isModified() const override;

    void setBoardName(const QString &name, bool = true, bool = true) { m_name = name; }
    QString boardName() const { return m_name; }
    void setHomeworkBoard(bool) { }

signals:
    void currentPageChanged(double page);
    void loadEdbFinished();
    void loadEdbFailed(const QString &reason); // translated
    // Exactly one of them ends a screenshot.
    void cutPictureFinished();
    void cutPictureCanceled();

protected:
    QSizeF fittedSize() const override { return {double(boardWidth()), double(boardHeight())}; }
    double pageHeight() const override { return m_pageTotal > 1 ? boardHeight() : 0; }
    void resizeEvent(QResizeEvent *event) override;
    void drawForeground(QPainter *painter, const QRectF &area) override;

private:
    void setPages(const QSize &size, int count);
    void insertFiles(const QStringList &paths);
    void insert(const QVector<IncomingPictures::Source> &pictures);
    void place(PlacePicture edit);
    void pickRegion();
    void takeUp(const LoadedBoard &board);

    BoardPages m_pages;
    int m_pageTotal = 1; // that there is room for
    IncomingPictures m_incoming;
    QPointer<ScreenRegionPicker> m_picker;
    bool m_isCutting = false; // a screenshot

    BoardLoader m_loader;
    std::optional<quint64> m_newOwner; // of what is being loaded; none: it stays the same
    bool m_mayReplaceSource = true;
    BaseVersions m_sourceVersion;
    QString m_name;
};
