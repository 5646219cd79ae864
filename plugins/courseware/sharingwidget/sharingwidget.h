#pragma once

#include "filekey.h"
#include "sharedstatus.h"
#include "windowsurroundings.h"

#include <mole/mole.h>
#include <mole/windowtypes.h>

#include <QJsonArray>
#include <QJsonObject>
#include <QMargins>
#include <QPixmap>
#include <QPointer>
#include <QSharedPointer>
#include <QTimer>
#include <QVariant>
#include <QWidget>

#include <functional>
#include <memory>

class BalloonTipInRoom;
class DragTooTip;
class ElidedLabel;
class DragAndResize;
class IPptMgr;
class KvoGestureGuideWidget;
class KvoWebView;
class OpaqueCommonPod;
class QPropertyAnimation;
class QToolButton;
class QVBoxLayout;
class SharingWidgetTool;
class StatusReader;
class StatusWriter;
namespace MOLE {
struct WindowHead;
}
namespace KvoPainterBase {
class KvoPainter;
}

// Base of every window that a class shares: its frame, its place, who may operate it, and the status bytes
// with which it keeps in step with the same window of the other members.
//
// A window kind puts m_titleBar and then its form into m_containerLayout, sets the margins of its bars once
// with setWindowMargin(), writes its own fields in writeTail() and reads them back in readTail(). After a
// local change it calls sendStatus().
//
// The manager creates windows, keeps them in its list and deletes them after widgetClose().
class SharingWidget
    : public QWidget
    , public MOLE::WindowTypes
{
    Q_OBJECT
    Q_PROPERTY(QString fileId READ fileId WRITE setFileId)
    Q_PROPERTY(uint zIndex READ zIndex WRITE setZIndex NOTIFY zIndexChanged)
    Q_PROPERTY(QRect area READ area WRITE setArea NOTIFY areaChanged)
    Q_PROPERTY(QMargins windowMargin READ windowMargin WRITE setWindowMargin)
    Q_PROPERTY(QRect preferredClientGeometry READ geometry WRITE setExcludeShadowGeometry)

public:
    SharingWidget(WidgetType type, FileKey key, QWidget *parent, bool compactDragBar);
    ~SharingWidget() override;

    // --- Identity

    QString fileId() const { return objectName(); }
    void setFileId(const QString &id); // only the first id counts
    WidgetType getWidgetType() const { return m_widgetType; }
    virtual bool isSlideKind() const { return false; } // with a board for each page
    FileKey getFileKey() const { return m_fileKey; }
    void setFileKey(const FileKey &key) { m_fileKey = key; }
    // Where what it shows lies, if that stays as it was opened, whatever becomes of the file.
    virtual QString contentAddress() const { return {}; }
    virtual void setFilename(QString name);
    void setCreateClientID(uchar id) { m_createClientID = id; }
    uchar getCreateClientID() const { return m_createClientID; }
    int getWebShowType() const { return m_webShowType; }
    void setCbkey(const QString &key) { m_cbKey = key; }
    QString getCbKey() const { return m_cbKey; }
    bool isExpansionScreen() const { return m_fileKey.isExpansionScreen; }

    // By the extension of the file name, exactly as written.
    bool isPptType() const;
    bool isPdfType() const;
    bool isEpubType() const;
    bool isWordType() const;
    bool isAudioType() const;
    bool isVideoType() const;
    bool isDocumentType() const; // by the kind of window
    bool isCoursewareType() const;

    // --- Keeping in step

    QByteArray saveStatusToByteArray(MOLE::MoleType type);
    // Takes the base part from the front of data and lets the kind read its tail. False: the base part was
    // damaged, then data is empty and the window as before; or the kind refused its tail. The window may be
    // gone when this returns: a kind may ask the user something.
    bool restoreStatusFromByteArray(
        QByteArray &data, quint64 sourceUid, MOLE::MoleType type, const MOLE::StatusFacts &facts);
    bool restoreStatusFromByteArray(QByteArray &data, quint64 sourceUid, MOLE::MoleType type)
    {
        return restoreStatusFromByteArray(data, sourceUid, type, {});
    }
    // For a window that has just opened: what a lesson package holds of it, its place and what it showed.
    void restoreFromPackage(QByteArray status, quint64 ownerUid);
    virtual bool restoreStatusFromByteArray(QByteArray &data); // the text form, "…*…*file name"
    virtual QByteArray saveExtensionStatusToByteArray(); // whether the window is minimised
    virtual bool restoreExtensionStatusFromByteArray(QByteArray &data, bool silent);
    virtual QString getMoleName(MOLE::MoleType type);
    // Whether the base part is whole and makes sense. A new window is only worth making for such a status.
    static bool isValidStatus(const QByteArray &status);
    static QString peekFileId(const QByteArray &status);
    static WidgetType peekWidgetType(const QByteArray &status); // 0 when there is none
    static quint64 peekOpener(const QByteArray &status); // 0 when it is damaged

    // Two members have changed the window at the same moment, and all get this one's status last: from the
    // other one it takes what it has left alone itself, place, order or content.
    void mergeOvertaken(const QByteArray &status, quint64 sourceUid, const MOLE::StatusFacts &facts);
    // The class hasn't heard yet of this window, or of what this member has done with it.
    bool isAheadOfClass();
    bool isKnownToClass() const
    {
        return isExpansionScreen() || (m_sharingEnabled && !m_shared.last().area.isNull());
    }

    bool isShared() const { return m_sharingEnabled && m_canSendStatus; } // the others are told of it
    void keepPrivate() { m_sharingEnabled = false; }
    void startSharing(); // the content is ready: the others get the window
    void sendStatus() { sendSharingInfo(MOLE::Palette); }
    // Without a change of this member's: what others change at the same moment counts.
    void repeatStatus();
    // What this member does counts also where it says what the class heard last: that has gone on by itself.
    void sendNews();
    void sendSharingInfo(MOLE::MoleType type, bool comesBack = false)
    {
        sendSharingInfo(type, comesBack, false, false);
    }
    void sendClosed(MOLE::MoleType type = MOLE::Palette) { sendSharingInfo(type, false, true, false); }
    void sendSharingExtensionInfo(bool close);
    qint64 getSendSharingTimestamp() const { return m_sendSharingTimestamp; } // ms since the epoch

    // --- Who may operate, who opened, closing

    virtual void setAuthority(bool authority);
    virtual bool getAuthority() const { return m_authority; }
    void initOpenerUid();
    bool isMyOpen() const;
    bool isMyClient() const;
    quint64 openerUid() const { return m_openerUid; }
    virtual bool livesAtOpener() const { return false; } // with what it shows: of two openers one counts
    virtual bool showsDevice() const { return false; } // which is connected to its opener's computer
    virtual bool livesAtOthersToo() const { return false; } // there it stays when another one leads it
    // For the whole class it is as if that member had opened it.
    void moveTo(quint64 uid, uchar clientId);
    bool canMeUseWebPageReloadBtn() const;
    void leaveBoard() { m_leavesBoard = true; } // to the next window of the same page
    enum CloseWay {
        Asked, // by its user: as with its button
        Replaced, // another one opens in its place: the user is asked only about what nothing keeps
        Decided, // by the program, or its user knows what is lost: without a question
    };
    // The one way to close the window for the class. closed comes from what is to open in its place, and is
    // called once: when the window has gone for good or stays, whatever has happened since. That is at once
    // when nobody is asked and nothing is to be saved.
    void closeForClass(CloseWay way, std::function<void(bool isGone)> closed = {});
    void closeOnceBack(); // what was decided while the connection was lost
    // Whether it may close, though something of the class is lost for good: drawings, say. Empty: nothing is.
    virtual QString closingQuestion() const;
    bool losesEntries() const; // when it closes: this member's, or perhaps those of who shows his page to all
    // Whether this member has entered something in its pages that nothing keeps: see
    // QCefWebPage::followEntries().
    virtual bool holdsEntries() const;
    // No student takes away by one press what another one shows, or what all work in: he is asked, or it
    // stays. The relay has the same rule, see ClassRelay::mayClose(). Whoever teaches may, then who has
    // opened it, and with neither of them there, who may operate windows.
    bool mayPutAway() const;
    // Each member has a page of his own there. Then others don't minimise or cover it for the class either.
    virtual bool hasPageForEach() const { return false; }
    bool isKeptForEach() const { return hasPageForEach() && !mayPutAway(); }
    void clearRemoteBlackboardData();
    virtual void enableMasKShow(bool, QSharedPointer<OpaqueCommonPod>) { }
    virtual void closeNoticeWhileMaskedByOther(QSharedPointer<OpaqueCommonPod> context);
    virtual bool isNoticeExamImageEditor(bool) { return false; } // called when the window was restacked
    // Of an editor: the file id of the window whose page asked for it.
    virtual QString requester() const { return {}; }
    // Pictures that this window had edited come back with the context of their request: a report of an
    // exam's, or the list of a homework's. False: its page hasn't asked for them.
    virtual bool refreshImageArray(QJsonObject, QSharedPointer<OpaqueCommonPod>) { return false; }
    virtual bool refreshHomeworkImageArray(QJsonArray, QSharedPointer<OpaqueCommonPod>) { return false; }
    virtual void updateWhiteBoardVisible() { } // after that

    void sendFileViewOperationTrack(int operation); // 0 opened, 1 closed
    virtual QMap<QString, QVariant> trackInfo() { return {}; }

    // --- Place. An area is the content's rectangle in units of a classroom 1280 wide.

    QRect area() const { return m_area; }
    void setArea(const QRect &area);
    QRect validArea() const { return m_validArea; } // classroom pixels
    virtual void setValidArea(QRect area);
    // Each change of the order adds one. Near the end of the numbers no window could come to the front.
    static constexpr uint HighestZIndex = 1000000000;
    uint zIndex() const { return m_zIndex; }
    void setZIndex(uint zIndex) { m_zIndex = zIndex; }
    QMargins windowMargin() const; // pixels: the bars, and the border where there is one
    void setWindowMargin(const QMargins &bars); // reference units
    // Of title and controls together, in pixels. They are as high in a small classroom, so the window grows
    // there: else less of the content would show than elsewhere.
    void setHeightOfBars(int height) { m_heightOfBars = height; }
    int growthForBars() const; // pixels, below; negative in a large classroom
    QMargins shadowMargin() const { return m_shadowMargin; }
    virtual int bottomControlHeight() const; // for the client
    void setOriginalSize(const QSize &size) { m_originalSize = size; }
    static constexpr int LeastVisible = 25; // pixels of a window that is dragged out of the classroom
    void setWidgetMinimumSize(const QSize &contentSize);
    void setWidgetMinimumSize();
    virtual QRect widgetContentArea(QWidget *widget, QSize contentSize);
    QRect getContainerGeometry() const;
    void setExcludeShadowGeometry(const QRect &geometry);

    virtual void setMaximum(bool maximum);
    virtual bool isMaximum() const;
    virtual void leaveRoomForTabs(int width); // in full screen, where they lie over the window's left side
    // As pages do, which nobody could read or click there under the tabs. Other content is centred.
    virtual bool beginsAtLeft() const { return false; }
    void setMinimum(bool minimum);
    bool getMinimum() const { return m_minimum; }
    void stopMoveStateForce(); // a drag ends where the window is
    bool isResizable() const { return m_resizable; }
    QPropertyAnimation *geometryAnimation() const { return m_geometryAnimation; }

    virtual void beforeClassroomSizeChanged() { }
    virtual void ZIndexChangeWithFullScreen() { }

    // On an extended screen: from now on the client shows the window, with controls of its own.
    virtual void handToClient() { }

    // --- Frame

    virtual void setAsActiveWidget(bool active);
    void setVisiableMaxAndMinButton(bool visible);
    bool getEnableCloseBtn() const;
    bool isMinimizeEnabled() const;
    void showDragTips();
    void showTip(const QString &text); // over the window, near its top: one at a time
    virtual QPixmap captureContent();
    virtual void setThumbnail(const QPixmap &thumbnail);
    virtual QPixmap getThumbnail() const { return m_thumbnail; }
    virtual QString getDockItemId() const { return fileId(); }
    virtual QString getDockItemName() const { return m_filename; }
    virtual void loadDockBtn() { }
    QString getTypeIconPath() const;

    // --- Board over the content

    virtual KvoPainterBase::KvoPainter *getWhiteBoard() const;
    bool getWhiteBoardEnabled() const { return m_whiteBoardEnabled; }
    void setWhiteBoardEnabled(bool enabled);
    void regWhiteBoard();
    void unRegWhiteBoard();
    void clearWhiteBoard();

    // --- Presenter pen, keyboard and assistant

    // As with the buttons that the member has for it.
    virtual bool mayTurnPages() { return getAuthority() && canOperationWidget(); }
    virtual void onPenPageUpButtonClicked() { }
    virtual void onPenPageUpButtonDblClicked() { }
    virtual void onPenPageDownButtonClicked() { }
    virtual void onPenPageDownButtonDblClicked() { }
    virtual bool isSupportPageOperation(int & /*pageCount*/) { return false; }
    virtual void onTurnToPage(int /*page, from 0*/) { }
    virtual bool isSupportPreview() { return false; }
    virtual void onShowPreview(bool) { }
    virtual void onWatchedKeysReleased(QKeyEvent *) { }
    virtual void onWatchedKeysPressed(QKeyEvent *) { }

    // --- For the client, which is built apart from this program: these stay though nobody here calls them

    // forceUid: names who has opened the window, as windows on extended screens always do.
    void sendSharingInfo(MOLE::MoleType type, bool isLocalDeliver, bool close, bool forceUid);
    int getExpansionScreenIndex() const { return m_expansionScreenIndex; } // -1: on none, or it is led here
    void setExpansionScreenIndex(int index) { m_expansionScreenIndex = index; }
    void setEnableCloseBtn(bool enabled); // until the authority changes
    void setClassroomMode(bool electronic); // whether the title is a bar, or floats for moments
    void closeWidget() { }
    void initDragOpacity() { }

public slots:
    QString filename() const { return m_filename; }
    virtual void onResolutionChanged(QRect newRect, QRect oldRect);
    virtual void onFullScreenTriggered();
    virtual void onMinimizeTriggered();
    virtual void onClassroomSizeChanged() { }
    // The connection to the class is lost: the window lives on, unseen and unheard. When it is back, the next
    // status may have nothing to do with what the class had before.
    virtual void onBasicBreakDown();
    virtual void onBackInClass();
    virtual void deinit();
    virtual void onCloseTriggered() { closeForClass(Asked); }
    virtual void onClosedBy(quint64 /*uid*/) { } // another member has closed it, and here it closes next
    virtual bool closesItself() { return false; } // then, once it has saved what only this member can save
    virtual bool canOperationWidget() { return true; }
    // Whatever ends the window, before its board goes.
    void letGo();
    bool hasClosed() const { return m_closeSent; } // it is deleted soon
    QSharedPointer<OpaqueCommonPod> getCloseTriggeredOnReturnValue() const
    {
        return m_closeTriggeredRetValue;
    }
    virtual void setCurrentIndex() { }
    void onActivateWidget();
    virtual void onMoveFinished();
    virtual void onSeatAreaVisibleChanged(int seatAreaHeight, bool visible);
    void adjustDragWidget();
    // For the client: two fingers, as on the window itself.
    void onScaleAboutToStart();
    void onScalePanned(const QPoint &delta);
    void onScaleUpdated(double scaleH, double scaleV);
    void onScaleEnded();

signals:
    void zIndexChanged();
    void areaChanged();
    void widgetCreated(SharingWidget *pWidget);
    void widgetClose(SharingWidget *pWidget);
    void unmaximize();
    void maximize();
    void activateWidget(SharingWidget *pWidget);
    void sendSharingMsg(MOLE::SharingMsg &msg);
    void sendExtendSharingMsg(QString fileID, bool isMin);
    void horizontalScrolled(int delta, bool isBegin, QPointF startPost = QPointF());
    void verticalScrolled(int delta, bool isBegin, QPointF startPost = QPointF());
    void scrollFinished(bool isHorizantal);
    void doubleClicked();
    void isMoving(bool shiftPressedOrMultiPoint);
    void dragWidgetRaised();
    void isPressing(); // as long as it floats
    void contentPressed(); // also in full screen
    void minimize(SharingWidget *pWidget, bool bMin);
    void ResolutionChanged(bool isGesture);
    void signalCoursewarePreviewFinished(QSharedPointer<OpaqueCommonPod> pod);
    void sigFreeReadChanged(bool free);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void closeEvent(QCloseEvent *event) override;
    bool focusNextPrevChild(bool next) override;

    // --- What a kind adds to the status

    struct Received
    {
        quint64 sourceUid;
        bool isFirst; // the window is new: it opens and shows itself now
        bool isBack; // it was there before the connection was lost, and the class has gone on since
        MOLE::StatusFacts facts;
    };
    virtual void writeTail(StatusWriter &) { }
    // Statuses that only moved or raised an open window don't get here, unless readsTailOfMoves() says so,
    // nor those without a tail. False: the tail makes no sense, and nothing was taken from it. A new window
    // is then none.
    virtual bool readTail(StatusReader &, const Received &) { return true; }
    // Content that gives way to this member's: both may hold what only one has written.
    virtual void mergeTail(StatusReader &) { }
    virtual bool readsTailOfMoves() const; // as it is: in classes that follow another one
    // For kinds whose tails differ from member to member, or follow the window's size. What isn't compared
    // counts as unchanged.
    virtual bool isSameTail(const QByteArray &tail, const QByteArray &other) const { return tail == other; }

    // Without authority or line nothing is sent. But the class still takes for a moment, or once the line is
    // back, what was done in time.
    void sendLastWords(MOLE::MoleType type);

    // Strokes (Footpath) and live edits (AntMove) of windows that have their own.
    virtual QByteArray writeEdits(MOLE::MoleType) { return saveStatusToByteArray(MOLE::Palette); }
    virtual void readEdits(const QByteArray &, quint64 /*sourceUid*/, MOLE::MoleType) { }

    // --- For the kinds

    // For what a window asks as the client does. Null when it stands alone.
    IPptMgr *manager() const;
    virtual KvoWebView *pageWithSound() const { return nullptr; } // which nobody could stop out of sight
    virtual bool canClose();
    // All see the page of one member, and what he has entered there is at him alone: who else closes the
    // window is asked, as he can't know.
    virtual bool hasPageForAll() const { return false; }
    virtual bool isLeader() const { return isMyOpen(); } // of those who don't teach
    virtual bool belongsToTeachers() const; // whoever shows it
    virtual void tellWhyItStays();

    // What a kind adds to closeForClass(), in this order. closingQuestion() comes before endContent().
    virtual bool mustStay(); // for now, or for this member, who is told why
    // The kind asks its own question, or saves. The window closes when `then` is called, and stays when it is
    // dropped. Its user may press again meanwhile.
    virtual void settle(const std::function<void()> &then) { then(); }
    // A student is asked this, too: what others lose when it closes. Empty: nothing.
    virtual QString lossOfOthers() const { return {}; }
    bool isShownByAnother() const; // who is here
    virtual void endContent() { } // it closes now

    bool isAbandoned() const; // its opener has left the class: members who operate windows stand in
    // What this member hasn't saved is kept to be found again. Nobody is asked: that was up to ×.
    virtual void keepWork() { }
    bool isFirstClientAuthorized() const; // of all members this one broadcasts
    bool isHeard(); // a status that is sent now reaches the class
    bool lacksAuthority(); // for that alone: it may be taken at any time, also while content loads
    void makeCloseTriggeredRetValue(bool value);
    void commonCloseNotice(QSharedPointer<OpaqueCommonPod> context);
    void comeForward(); // to be read, also when it is minimised
    void trackOperationNormalInfo(QMap<QString, QVariant> &params) const;

    void loadFileFinished(bool ok, int thumbnailDelayMs);
    // resizeMode: what the board does with its strokes when it changes its size, see KvoXPainterBase.
    void createWhiteBoard(QWidget *parent, const QSizeF &logicalSize = QSizeF(1280, 590), int resizeMode = 0);
    void updatePainterInfo();
    QString boardName() const; // under which the class shares it; boards of single pages add "-" and a number
    void setDblClickTargetForFullScreen(QWidget *target);
    void generateMinSize(int width, int height);
    QRect correctMinSize(QRect rect) const;
    bool canMeUseScaleWebPage() const;

    // Of all windows, and into the dock: who operates only this one, since nobody else sees it, may not.
    bool mayArrangeClass() const;
    // Keeps the new area and tells the others when it really differs.
    void commitArea(const QRect &area);
    // A window whose content is not ready keeps its place to itself.
    virtual bool maySendMovedArea() const { return true; }
    bool checkZIndexChange(uint zIndex); // applies a received one; false: it is the same

    void setTitleText(const QString &text);
    void showTip(const QString &text, const QPoint &globalAnchor); // centred above that place on the screen
    void withdrawTip();
    // To a member who presses the picture of another member's page.
    void explainPicture(const QWidget *page, quint64 sharerUid, const QString &text = {});
    // Once it is pressed on a page without a board.
    void explainPen(const QWidget *page, const char *text = "ID_SharingWidget_NoBoard");
    void tellBoardIsNotKept(); // to a teacher: drawings don't stay with the file
    void tellFollower(bool mayTurn); // a student: pages turn freely now, or no longer
    // The electronic classroom has a form's controls in the frame of the window.
    void takeBarIntoFrame(QLayout *bar);
    void takeTitleIntoFrame(QWidget *controls = nullptr); // for windows without a bar of their own
    Qt::LayoutDirection mirrorFrameBar(); // the controls change sides with the window's buttons
    // What fingers can do here, until the user has seen it. type: of KvoGestureGuideWidget.
    void showGestureGuide(int type);
    void shadeFloatingTitle(); // for windows whose content may be as light as the title
    void closeUnheard(); // which only this member has, without the right to close it

    bool m_sharingEnabled = true; // false: the window never sends anything
    bool m_canSendStatus = true; // false while the content is not ready
    bool m_closeSent = false;
    bool m_hasLetGo = false;
    bool m_leavesBoard = false;
    int m_pageCount = 0; // for usage events
    int m_fileLength = 0;
    int m_webShowType = 0;
    const SurroundingsPointer m_widgetMgr;
    QSize m_originalSize; // the content's own
    QSize m_minimumContentSize; // reference units
    bool m_isTeacher = false;
    bool m_isTeacherAssistant = false;
    bool m_authority = false;
    quint64 m_openerUid = 0;
    uchar m_createClientID = 0;
    WidgetType m_widgetType;
    FileKey m_fileKey;
    QString m_filename;

    int m_titleBarHeight;
    int m_bottomBarHeight = 25;
    QToolButton *m_closeButton;
    QToolButton *m_maximizeButton;
    QToolButton *m_minimizeButton;
    QWidget *m_titleBar;
    ElidedLabel *m_titleLabel; // in the title bar
    ElidedLabel *m_floatingTitleLabel; // over the window, for moments in the electronic classroom
    QWidget *m_container;
    QVBoxLayout *m_containerLayout;

    // Electronic classroom only, else null.
    QWidget *m_bottomSpacer = nullptr;
    QPointer<QWidget> m_dragWidget;
    QPointer<QWidget> m_controlWidget;
    SharingWidgetTool *m_widgetTool = nullptr;
    QMargins m_controlMaximizedMargins;

    QPointer<KvoPainterBase::KvoPainter> m_whiteBoard;
    QString m_whiteBoardName;

private:
    class Closing;
    void beginToClose(const std::shared_ptr<Closing> &closing);
    void endClosing(const std::shared_ptr<Closing> &closing);
    bool losesWriting() const;
    bool isLedByOthers() const;
    bool staysWithLeader();

    // Constructor steps.
    void initFrame();
    void setTitleBar();
    void initTitleClicks();
    void initDragWidget(bool compactDragBar);

    void showTitle3S();
    bool hasFloatingTitle() const;
    void showTip(const QString &text, std::function<void()> place);
    void onPressed(QWindow *pressedWindow, const QPoint &globalPos);

    QString boardNameOf(const QString &fileId) const;
    QStringList boardsInClass() const; // on which somebody has drawn
    void clearPptBoardMoleDataFromRemote();

    bool checkAreaChange(const QRect &area);
    SharedStatus::Changes takeChanges(
        const MOLE::WindowHead &status, const QByteArray &tail, const MOLE::StatusFacts &facts);
    void mergeContent(const SharedStatus::State &before, quint64 sourceUid);
    bool readContent(StatusReader &status, const Received &received);
    void standAsShared(); // also when it has stood elsewhere only here
    bool isTailWanted(const QByteArray &tail, SharedStatus::Changes changes, bool isTakenOver) const;
    std::optional<SharedStatus::Changes> changesIn(const MOLE::SharingMsg &message);
    int countOnTheirWay();

    // Pixels.
    static constexpr QMargins NormalShadow = QMargins(12, 10, 12, 14);
    static constexpr QMargins MaximizedFrame = QMargins(0, 1, 0, 0);

    QPropertyAnimation *const m_geometryAnimation;
    DragAndResize *m_dragAndResize;
    QTimer m_titleHideTimer;
    QPointer<DragTooTip> m_dragTips;
    QPointer<BalloonTipInRoom> m_tip;
    QPointer<KvoGestureGuideWidget> m_gestureGuide;
    QPixmap m_thumbnail;
    QSharedPointer<OpaqueCommonPod> m_closeTriggeredRetValue;
    std::weak_ptr<Closing> m_closing; // while it is under way
    std::shared_ptr<Closing> m_closesOnceBack;

    QRect m_area;
    QRect m_validArea;
    uint m_zIndex = 0;
    QMargins m_windowMargin; // without the border
    int m_heightOfBars = 0;
    int m_borderWidth = 1;
    bool m_hasBorder = false;
    QMargins m_controlMargins; // of the form's controls in the electronic classroom
    bool m_whiteBoardEnabled = false;
    bool m_isRepeating = false;
    bool m_isBack = false; // the next status is the first one since the connection was lost
    SharedStatus m_shared{
        [this](const QByteArray &tail, const QByteArray &other) { return isSameTail(tail, other); }};
    QMargins m_shadowMargin = NormalShadow;
    bool m_resizable = !isExpansionScreen();
    bool m_minimum = false;
    qint64 m_sendSharingTimestamp = 0;
    int m_expansionScreenIndex = -1;
    QString m_cbKey;
};
