#pragma once

#include "scaledpicture.h"

#include <KvoPainterBase/kvopainter.h>

#include <QAbstractScrollArea>
#include <QPixmap>
#include <QPointer>
#include <QTimer>

// Shows one picture with a board over it. The picture's place is kept relative to the viewer, so that viewers
// of all sizes show the same part of it. The image container is the rectangle that the turned picture takes,
// in viewer pixels.
//
// Only what the user does here is told with imageSizeChange() and imagePositionChange(); what the program
// sets is not, else members would answer each other for ever.
class ImageViewer : public QAbstractScrollArea
{
    Q_OBJECT

public:
    explicit ImageViewer(QWidget *parent = nullptr);
    ~ImageViewer() override;

    // --- Set-up

    void setIsOnline(bool on); // strokes travel to the other members
    void setIsInClassroom(bool on) { m_isInClassroom = on; } // the board takes the tool chosen for the class

    void setEnableZoom(bool on) { m_mayZoom = on; } // by the user
    void setAuthority(bool on); // without it no input moves the picture or draws
    void setEnableEdit(bool on); // drawing

    // --- Picture and board. First the name of the board, then the picture, then setupImageAndPainter().

    void setMoleName(const QString &name); // each name is a board of its own
    QString getMoleName() const { return m_moleName; }
    void setPicture(ScaledPicture picture); // see PictureLoader
    void setOriginalPixmap(const QPixmap &picture) { setPicture(ScaledPicture(picture.toImage())); }
    QPixmap getOriginalPixmap() const { return QPixmap::fromImage(m_picture.full()); }
    bool hasPicture() const { return !m_picture.isNull(); }
    const ScaledPicture &picture() const { return m_picture; }
    // Shows both, turned clockwise by 0, 90, 180 or 270 degrees; other angles count as 0. The place stays.
    void setupImageAndPainter(int angle);
    void loadPixmap(const QPixmap &picture); // a new one, upright and fitted

    KvoPainterBase::KvoPainter *getPainter() const { return m_board; } // null before the first picture
    void clearKvoPainter(); // the strokes shown now, for all members; no change to be saved
    void deleteAllPainter(); // here only

    // --- Size, place and turn

    void adjustImageToViewerSize(); // fits
    void adjustViewerToImageSize(); // a pixel of the picture is one of the screen
    void setImageScale(double scale); // 1.0: 100 %
    double getImageScale() const;
    void zoominImage(const QPoint &around = {}); // one step; a null point is the middle
    void zoomoutImage(const QPoint &around = {});
    bool getZoominEnableState() const;
    bool getZoomoutEnableState() const;
    void rotateImage(bool reverse); // by a quarter
    int getImageRotate() const { return m_angle; }

    QPointF getImageContainerPoint() const { return container().topLeft(); }
    QPointF getImageContainerCenterPoint() const { return container().center(); }
    QSizeF getImageContainerSize() const { return container().size(); }
    // As parts of the viewer's own size, to be told to others: what was set, also where a viewer that has
    // changed its shape since then shows less. Else each telling would make the picture smaller.
    QSizeF placedSize() const;
    void setImageContainerGeometry(const QRectF &container);
    // Centre and size as parts of the viewer's own size. Values that make no sense change nothing.
    void setImageContainerGeometryWithRatio(double centerX, double centerY, double width, double height);

signals:
    void imageSizeChange(double scale); // by the user
    void imagePositionChange(); // by the user
    void scaleChanged(double scale); // by whomever
    void addWhiteBoardToManager(QGraphicsView *painter); // a new board
    void signalActived(); // touched
    void doubleClicked(); // beside the board's tools
    void signalDataModified(int itemCount); // the board has changed

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;

private:
    QRectF container() const;
    QSizeF turnedSize() const;
    double fittingScale() const;
    double limited(double scale) const;
    void setPlace(const QPointF &center, const QSizeF &size);
    void place(double scale, QPointF center);
    void zoomTo(double scale, const QPointF &around);
    void moveBy(const QPointF &distance);
    void onPlaceChanged();
    void createBoard();
    void updateBoardEditable();

    ScaledPicture m_picture;
    int m_angle = 0;
    // Relative to the viewer: how the place was last set. A viewer that changes its size goes by it.
    QPointF m_center = {0.5, 0.5};
    QSizeF m_size = {1, 1};

    QPointer<KvoPainterBase::KvoPainter> m_board;
    QString m_moleName;
    bool m_isOnline = false;
    bool m_isInClassroom = false;
    bool m_mayZoom = false;
    bool m_authority = false;
    bool m_mayEdit = false;
    QPoint m_dragged; // the last place of the mouse
    bool m_isDragging = false;
    QTimer m_moving; // some moves a second are enough for the others
};

using ImageViewerWidget = ImageViewer; // the client's other name for it
