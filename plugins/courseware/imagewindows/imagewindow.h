#pragma once

#include "imagetoolbar.h"
#include "imageviewtail.h"
#include "sharingwidget/sharingwidget.h"

#include <QGraphicsView>

class ErrorWidget;
class ImageViewer;
class KvoImageSliderWidget;
class ScaledPicture;
class TimedSpinner;

// Base of the windows that show a picture to the class, with a board over it: the picture's view, its
// controls, and the part that shows in the status.
class ImageWindow : public SharingWidget
{
    Q_OBJECT

public:
    void setValidArea(QRect area) override;
    void setAuthority(bool authority) override;
    void onFullScreenTriggered() override;
    QPixmap captureContent() override;

signals:
    void addWhiteBoardToManager(QGraphicsView *painter);

protected:
    enum Operation { Fit, OriginalSize, ZoomIn, ZoomOut, DragSlider, Turn, SwitchSides, Move, MoveByFingers };

    ImageWindow(WidgetType type, ImageToolBar::Kind controls, QWidget *parent);
    ~ImageWindow() override;

    ImageViewer *imageViewer() const { return m_viewer; }
    ImageToolBar *toolBar() const { return m_toolBar; }

    // Names a new window and shows it. fileId and area are those in its first status, or the opener's.
    void openWindow(const QString &fileId, const QString &fileName, const QRect &area, int smallestWidth);

    // --- What the user does with the view. Each does nothing without authority.

    void adaptBtnSlot();
    void restoreBtnSlot();
    void zoominBtnSlot();
    void zoomoutBtnSlot();
    void setImageScale(double scale);
    virtual void rotateBtnSlot() = 0;
    void switchBtnSlot();
    virtual void onOperation(Operation) { } // for usage events

    void showPicture(const ScaledPicture &picture, const QString &boardName, int angle); // fitted
    void applyView(const ImageViewTail &tail); // to the picture that shows
    // Strokes belong to a picture as it lies. False: the user keeps them, or something else shows by now.
    bool mayClearToTurn();
    void turnPicture(); // clears its board, and fits it
    virtual void turnWithBoard(bool isMarked); // the picture, and what is drawn on it goes
    void tipAtFitButtons(const char *textId);

    // --- Loading

    void startLoading(const QString &text = QString()); // for 30 s at most
    void stopLoading();
    virtual void loadingTimeOutSlot(); // what it waits for goes on
    // In place of the picture, until one is shown or loaded: what others have opened tells of itself in its
    // window, where it can be fetched again.
    void showFailure(const QString &text);
    bool hasFailed() const;
    virtual void fetchAgain() = 0;

    virtual void syncShareInfo() { sendStatus(); }
    virtual void showAsClass() = 0; // the picture's view, if it is the one that the class sees

    void deinit() override; // the others have closed their windows: nobody misses the strokes
    void moveEvent(QMoveEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void hideEvent(QHideEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

    bool readsTailOfMoves() const override { return true; } // the view follows the window's size by itself
    bool isSameTail(const QByteArray &tail, const QByteArray &other) const override;

private:
    void initImageViewer();
    void initToolBar();
    void initScaleSlider();
    void showViewer();
    void toggleScaleSlider();
    void adjustContentMargins();

    QWidget *m_content;
    ImageViewer *m_viewer;
    ImageToolBar *m_toolBar;
    KvoImageSliderWidget *m_scaleSlider;
    TimedSpinner *m_spinner;
    ErrorWidget *m_failure;
    QTimer m_resizeSending;
    bool m_isMoving = false; // one usage event for each move
};
