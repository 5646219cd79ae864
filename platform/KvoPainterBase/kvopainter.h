#pragma once

#include <QByteArray>
#include <QGraphicsView>
#include <QMap>
#include <QVariant>

#include <functional>

class BoardToolBase;
class QImage;
class QJsonObject;
struct BoardSnapshot;

namespace KvoPainterBase {

// The cloud file that a board belongs to.
struct MoleFileInfo
{
    bool editable = false;
    quint64 fileId = 0;
    quint64 ownerUid = 0;
    QByteArray name; // UTF-8
};

// A whiteboard over shared content, transparent and without a border. Strokes lie in logical coordinates that
// all members share; the board scales them to its own size, so it may be as tall as a whole document.
// Input that the board does not use goes on to the widget below. GUI thread only.
class KvoPainter : public QGraphicsView
{
    Q_OBJECT

public:
    using QGraphicsView::QGraphicsView;

    // Set-up. A board starts editable, with a tool of its own, and keeps its strokes to itself.
    virtual void setClassroomBoard(bool on) = 0; // follows the tool chosen for the class, see BoardTools
    virtual void setEClassroomMode(bool on) = 0; // a big touch screen: fingers need not hit so exactly
    virtual void setSynchronized(bool on)
        = 0; // strokes travel to the other members once a name is registered
    virtual void setEditable(bool on) = 0;
    virtual void setBoardType(int type) = 0; // 5 over documents, 4 over slides
    virtual void setBoardInfo(const QMap<QString, QVariant> &info) = 0;
    virtual QMap<QString, QVariant> boardInfo() const = 0;
    void setExpansionScreen(bool on) { m_isExtended = on; }
    bool isExpansionScreen() const { return m_isExtended; }

    // The file of the board. With checkRights, info.editable is cleared when nobody can draw here.
    virtual void setMoleFileInfo(MoleFileInfo &info, bool checkRights) = 0;
    virtual MoleFileInfo moleFileInfo() const = 0;

    // Each name is a layer of its own: registering the next one shows its strokes and keeps the others.
    // directions: 1 receive, 2 send, 3 both. Call finishWriting() first.
    virtual void registerBoardName(const QString &name, int directions, bool show) = 0;
    virtual void unregisterBoardName() = 0;
    virtual void finishWriting() = 0; // the open text, and what is under the hand
    void beginBoardSwitch() { finishWriting(); } // the client's name for it

    virtual QString shownName() const = 0;
    virtual void clearStrokes() = 0; // for all members
    virtual void clearStrokesOf(const QString &name) = 0; // also while another one shows
    // On pictures that are marked, the board tells how they lie before anything is drawn. Students leave what
    // teachers and assistants have written, and what was saved: with eraser, frame and text tool, and when
    // they clear the board.
    virtual void setMarksStay(bool on) = 0;
    virtual bool hasStayingMarks() const = 0; // which the user must leave
    virtual void markSaved(const QByteArray &edb) = 0; // for all members: what this file holds
    virtual bool clearByUser(const QString &name) = 0; // for all members. True: others have lost something
    // What a student has drawn since it was saved goes, for all members. False: there is nothing else, or the
    // user may decide about all of it. Then it stays as it is.
    virtual bool giveUpOwn() = 0;
    virtual bool isBoardEmpty() const = 0;
    virtual bool hasOwnStrokes() const = 0; // of this user, also on pages that showed before
    virtual bool isAllInView() const = 0; // nothing lies where the user would have to scroll to

    // Changed since it was loaded; a text that is being written counts. Saving leaves the mark. The caller
    // takes it off once the file has arrived, if revision() is still that of the snapshot.
    virtual bool isModified() const = 0;
    virtual void setModified(bool on) = 0;
    virtual int revision() const = 0;
    // Of what lies under a name, also while another one shows. Empty when nothing was ever there.
    virtual QByteArray fingerprint(const QString &name) const = 0;
    // For all members: what lies there with this fingerprint is saved, or given up. Nobody need save it again
    // until it changes.
    virtual void settle(const QString &name, const QByteArray &fingerprint) = 0;
    virtual QByteArray settledAs(const QString &name) const = 0;
    bool isSettled(const QString &name) const { return settledAs(name) == fingerprint(name); }

    // The picture below the board, for files: the board doesn't paint it. Its description says where it comes
    // from, "url" and "fileId"; the board adds its "angle".
    virtual void setPicture(const QImage &upright, int angle) = 0;
    virtual void getSkinInfo(QJsonObject &skin) const = 0;
    virtual void setSkinInfo(const QJsonObject &skin, int = 0, int = 1) = 0;
    // Strokes lie on a picture as it was turned for them. So the board tells all members of that, too, and
    // forgets it with the strokes, unless its user clears them.
    virtual void tellPictureTurn(int angle) = 0;
    virtual void turnPicture(int angle) = 0; // the same for one that the user turns: its strokes go
    virtual int pictureTurn(const QString &name, int otherwise) const = 0; // also while another one shows
    // False also where the class has lost the board.
    bool wasWrittenOn(const QString &name) const { return pictureTurn(name, -1) != -1; }
    // The class tells what it has under a name a moment after that was registered. Runs the function then, or
    // now; not when another board shows by then, or after the next call.
    virtual void onceTold(const std::function<void()> &then) = 0;
    virtual bool isTold(const QString &name) const = 0;

    // Board files and pictures, see EdbFile and BoardSnapshot. What is under the hand is on them, and goes
    // on. Loading replaces the board for all members; a file that can't be read in full changes nothing.
    virtual BoardSnapshot snapshot() = 0;
    bool exportImage(const QString &path);
    bool saveBoardFile(const QString &path, int = 0);
    bool loadBoardFile(const QString &path); // for the client
    virtual bool loadBoardData(const QByteArray &edb, int = 0) = 0;
    // What a file of the same picture holds beside the board's own, however the picture is turned here.
    virtual bool lacksSomeOf(const QByteArray &edb) = 0;
    virtual void addBoardData(const QByteArray &edb) = 0; // for all members. Unmodified if that is all

    // Size and place. The visible rectangle and the scroll value are pixels of the content below.
    virtual void setLogicSize(int width, int height, bool fitView) = 0;
    virtual void setScrollMode(bool on) = 0; // fill the width and scroll, else show the logical size whole
    virtual void setVerticalScrollValue(int value) = 0;
    virtual void showVisibleRect(const QRectF &rect, bool scroll) = 0;
    virtual void setFreeScroll(bool on) = 0; // the wheel scrolls the board alone
    virtual bool needsScrollNotice() const = 0; // a text is being edited …
    virtual void onContentScrolled() = 0; // … and finished by this
    // Others have turned the page below that text. Its writer may go on there, and begin further ones, until
    // he has finished.
    virtual void leaveText() = 0;
    virtual bool isTextLeft() const = 0;

    // Tools. 0: none, input passes through; 1 frame selection, 2 pen, 3 text, 4 eraser, 8 lasso.
    virtual void setBoardTool(const BoardToolBase &tool) = 0;
    virtual int boardMode() const = 0;
    virtual int keyBlockCount() const = 0; // above 0 the board needs the keys itself
    virtual bool hasItemAt(const QPoint &globalPos) const = 0;
    virtual void setEventTarget(QWidget *target) = 0; // takes unused input in place of the widget below
    virtual void clearEventTarget() = 0;

signals:
    void boardToolNewChanged(bool drawing); // boardMode() changed
    void dataModified(int itemCount);
    void pictureTurned(int angle); // by whomever

private:
    bool m_isExtended = false;
};

} // namespace KvoPainterBase
