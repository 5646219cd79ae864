#pragma once

#include "boardtoolbase.h"
#include "shownpictures.h"
#include "tilecache.h"

#include <KvoPainterBase/kvopainter.h>

#include <QImage>
#include <QJsonObject>
#include <QPointer>
#include <QTimer>

#include <map>
#include <memory>

class BoardHand;
class BoardLayer;
class HandEvent;

// The board as it is drawn on. What is finished comes out of tiles; the scene only holds a text while it is
// written.
class BoardView : public KvoPainterBase::KvoPainter
{
    Q_OBJECT

public:
    explicit BoardView(QWidget *parent = nullptr);
    ~BoardView() override;

    void setClassroomBoard(bool on) override;
    void setEClassroomMode(bool on) override;
    void setSynchronized(bool on) override;
    void setEditable(bool on) override;
    void setBoardType(int type) override { m_isOverDocument = type == 5; }
    void setBoardInfo(const QMap<QString, QVariant> &info) override { m_info = info; }
    QMap<QString, QVariant> boardInfo() const override { return m_info; }
    void setMoleFileInfo(KvoPainterBase::MoleFileInfo &info, bool checkRights) override;
    KvoPainterBase::MoleFileInfo moleFileInfo() const override { return m_fileInfo; }

    void finishWriting() override;
    void registerBoardName(const QString &name, int directions, bool show) override;
    void unregisterBoardName() override;
    QString shownName() const override;
    void clearStrokes() override;
    void clearStrokesOf(const QString &name) override;
    void setMarksStay(bool on) override;
    bool hasStayingMarks() const override;
    void markSaved(const QByteArray &edb) override;
    bool clearByUser(const QString &name) override;
    bool giveUpOwn() override;
    // What somebody has removed of the file below a shared board.
    void bringFileBack(const QString &name, bool onlyPictures = false);
    bool isBoardEmpty() const override;
    bool hasOwnStrokes() const override;
    bool isAllInView() const override;

    bool isModified() const override;
    void setModified(bool on) override;
    int revision() const override;
    QByteArray fingerprint(const QString &name) const override;
    void settle(const QString &name, const QByteArray &fingerprint) override;
    QByteArray settledAs(const QString &name) const override;
    void setPicture(const QImage &upright, int angle) override;
    void getSkinInfo(QJsonObject &skin) const override;
    void setSkinInfo(const QJsonObject &skin, int, int) override { m_skin = skin; }
    void tellPictureTurn(int angle) override;
    void turnPicture(int angle) override;
    int pictureTurn(const QString &name, int otherwise) const override;
    void onceTold(const std::function<void()> &then) override;
    bool isTold(const QString &name) const override;
    BoardSnapshot snapshot() override;
    bool loadBoardData(const QByteArray &edb, int) override;
    bool lacksSomeOf(const QByteArray &edb) override;
    void addBoardData(const QByteArray &edb) override;

    void setLogicSize(int width, int height, bool fitView) override;
    void setScrollMode(bool on) override;
    void setVerticalScrollValue(int value) override;
    void showVisibleRect(const QRectF &rect, bool scroll) override;
    void setFreeScroll(bool on) override { m_freeScroll = on; }
    bool needsScrollNotice() const override;
    void onContentScrolled() override;
    void leaveText() override;
    bool isTextLeft() const override { return m_isTextLeft; }
    bool isTextAway() const; // others have turned its page, and another layer shows
    bool isTextIn(const QRectF &area) const; // its cursor

    void setBoardTool(const BoardToolBase &tool) override;
    int boardMode() const override;
    void deleteSelection();
    int keyBlockCount() const override;
    bool hasItemAt(const QPoint &globalPos) const override;
    void setEventTarget(QWidget *target) override { m_eventTarget = target; }
    void clearEventTarget() override { m_eventTarget = nullptr; }

protected:
    // Nothing lies below: the board takes all input, also without a tool.
    void standAlone();
    bool standsAlone() const { return m_isAlone; }
    virtual QSizeF fittedSize() const { return sceneRect().size(); } // what fills the view
    virtual double pageHeight() const { return 0; } // 0: all see what shows here, and nothing below it
    BoardLayer &currentLayer() const { return *m_layer; }
    BoardLayer *layer(const QString &name);
    void dropLayer(const QString &name); // unless it shows

    bool event(QEvent *event) override;
    bool viewportEvent(QEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseMoveEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void wheelEvent(QWheelEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void inputMethodEvent(QInputMethodEvent *event) override;
    void focusOutEvent(QFocusEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void drawBackground(QPainter *painter, const QRectF &area) override;
    void drawForeground(QPainter *painter, const QRectF &area) override;

private:
    void showLayer(BoardLayer *layer);
    void followClassTool();
    void takeUpWaitingTool();
    bool isWorkedOn() const { return m_pressed || !m_otherHands.empty(); } // by any hand
    bool mustLeaveMarks() const;
    bool isHeldBack() const;
    void passInputThrough();
    void takeUpTool();
    std::unique_ptr<BoardHand> newHand();
    double letterScale() const;
    void cancelPress();
    void useOtherHand(const HandEvent &event);
    void press(BoardHand &hand, const QPointF &place);
    void drag(BoardHand &hand, const QPointF &place) const;
    QTransform ground() const;
    template <class Step>
    void useHand(Step step);
    void setPressed(bool isPressed);
    void fit();
    void fitHand();
    void showCursor();
    void sharpen();
    void showPicture(const BoardPicturePointer &picture);
    void updateArea(const QRectF &area);
    bool passOn(QEvent *event);
    QPointF place(const QMouseEvent &event) const;

    std::map<QString, std::unique_ptr<BoardLayer>> m_layers;
    BoardLayer *m_layer = nullptr;
    std::unique_ptr<BoardHand> m_hand; // null: input passes through
    std::map<int, std::unique_ptr<BoardHand>> m_otherHands; // of those who draw at the same time
    QRectF m_paintedHand; // where it shows until the next repaint
    BoardToolBase m_tool;
    ShownPictures m_pictures;
    TileCache m_tiles;
    QTimer m_modifiedNotice;
    QTimer m_sharpening;

    QMap<QString, QVariant> m_info;
    KvoPainterBase::MoleFileInfo m_fileInfo;
    QImage m_picture; // upright
    int m_pictureAngle = 0;
    QJsonObject m_skin;
    std::function<void()> m_onceTold;
    QPointer<QWidget> m_eventTarget;
    bool m_pressed = false;
    bool m_toolWaits = false; // the class's, until the lines that are being drawn have ended
    bool m_editable = true;
    bool m_marksStay = false;
    bool m_synchronized = false;
    bool m_isOverDocument = false;
    bool m_coarse = false;
    bool m_fits = true;
    bool m_scrolls = false;
    bool m_freeScroll = false;
    bool m_isAlone = false;
    bool m_isShown = false;
    bool m_followsCursor = false; // the content scrolls for the text, which goes on
    bool m_isTextLeft = false; // others have turned its page …
    bool m_isBackAtText = false; // … and the view has gone back to it, as its writer went on
};
