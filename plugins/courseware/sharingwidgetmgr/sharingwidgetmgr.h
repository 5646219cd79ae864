#pragma once

#include "awaitedwindows.h"
#include "coursewarefiledetail/m3u8info.h"
#include "coveredwindows.h"
#include "filekey.h"
#include "keyboard.h"
#include "lessonpackage.h"
#include "openingfiles.h"
#include "shadowpresses.h"
#include "sharingwidget/windowsurroundings.h"
#include "windowopener.h"

#include <KvoUtils/classroominterface.h>
#include <KvoUtils/ipptmgr.h>
#include <mole/mole.h>

#include <QHash>
#include <QImage>
#include <QJsonArray>
#include <QJsonObject>
#include <QPointer>
#include <QRect>
#include <QTimer>

#include <map>
#include <memory>

class Assistant;
class Dock;
class ExamImageEditorPod;
class ExcelShowExtendWidget;
class ExtendedWindows;
class FullScreen;
class H5PptExtendWidget;
class H5PptWidget;
class IClassRoomMgr;
class MoleAntMoveItem;
class PageEditors;
class Pen;
class QGraphicsView;
class QtExtendedPdfShowWidget;
class ReferenceArea;
class SharingWidget;
enum class CourseWareOP;
enum class CourseWareType;
enum class PlayerOP;
template <class Event>
class SignalListener;
namespace Relay {
struct AccessDisconnected;
}

// All shared windows of a class: opens them, keeps them in step with those of the other members, and lays
// them out. The windows float in the classroom area, stacked by their z-index, or fill it as the tabs of this
// widget (full screen).
//
// The client finds the one manager in the object pool, takes it into the classroom area as a child, and shows
// and restacks the windows as showSharingWidget() and reorderSharingWidget() say. All on the GUI thread.
class SharingWidgetMgr final
    : public IPptMgr
    , public WindowSurroundings
{
    Q_OBJECT
    Q_INTERFACES(WindowSurroundings)

public:
    explicit SharingWidgetMgr(QWidget *parent = nullptr);
    ~SharingWidgetMgr() override;

    // --- The classroom around the windows

    void createBtnRestoreShareWidget(ClassroomInterface *classroom, ButtonRestoreCourseware *button) override;
    QPointer<ClassroomInterface> getClassroom() const { return m_classroom; }
    IClassRoomMgr *getClassroomMgr() const;
    void setIsElectronicMode(bool electronic) override { m_electronicMode = electronic; }
    bool isEClassroomMode() const override { return m_electronicMode; }
    void setAuthority(bool authority) override;
    bool mayOperate() const override { return m_authority; } // as the client has set it
    bool mayTell(SharingWidget &window) const override;
    bool hasAuthority() const override; // as the class itself says

    // --- Open windows. Those on extended screens are a list of their own.

    SharingWidget *getSharingWidget(const QString &fileId) const override { return m_windows.find(fileId); }
    QWidget *getWidget(QString fileId) override;
    bool isEmpty() override { return m_windows.isEmpty(); }

    // --- New windows

    void setNewWidgetBasicInfo(SharingWidget *window) override;
    QPoint getWidgetInitPos() const override; // for the window registered last
    void showWidgetOnCreate(SharingWidget *window) override;
    void openAnew(SharingWidget *window) override;

    // --- Place

    double scaleRatio() const override;
    QPoint to1280(const QPoint &local) const override;
    QRect to1280(const QRect &local) const override;
    QPoint toReal(const QPoint &reference) const override;
    QRect toReal(const QRect &reference) const override;
    bool seatAreaVisible() const;
    void moveSharingWidget(QWidget *window, bool animated) override;
    void onSeatAreaVisibleChanged(int seatAreaHeight, bool visible) override;

    // --- Stacking

    uint getMaxZIndex() const { return qMax(m_windows.maxZIndex(), m_awaited.maxZIndex()); }
    // Of a window that this member opens or raises. In full screen nobody sees what lies below: there it
    // stays behind the page in which everybody works, unless the member may put that away.
    uint frontZIndex(const SharingWidget *window) const;
    void showHere(SharingWidget *window); // in full screen, also what the others don't see in front
    bool isTopmost(const SharingWidget *window) const override; // for the class and here
    void keepZIndexesLow() override; // others take none higher than SharingWidget::HighestZIndex
    void changeZIndexOfWidget(SharingWidget *window, uint zIndex) override;
    void refreshDisplay() override;
    // Shows, unfolds and raises the window, for all members.
    void bringForward(SharingWidget *window);

    // --- Full screen and minimising

    bool getFullScreen() const override;
    void setAllFullScreen(bool fullScreen) override;
    void setFullScreen(bool fullScreen, bool send);
    void setWidgetMinimize(bool minimize, bool send, bool withoutAnimation, bool animateEach);
    void minmizeAnimation(SharingWidget *window, bool isLocal) override;
    void setTabPosWhenShownMaximized();
    void updateTabWidgetText(SharingWidget *window) override;
    QWidget *getPopupWidget() const override;
    void showTips(const QString &text, QWidget *parent) override;

    // --- Messages to and from the other members

    void connectMoleInform() override;
    bool isFirstGlobalInfoFinish() const { return m_globalInfoReceived; }
    static QString getMoleName(MOLE::MoleType type, const QString &fileId);
    void sendCloseWebShareMole();
    void sendCloseMirrorMole();

    // --- Boards and live edits

    void registerFootpath(const QString &name) override;
    void unregisterFootpath(const QString &name) override;
    void registerAntCave(const QString &name) override;
    void unregisterAntCave(const QString &name) override;
    void offerWhiteBoard(QGraphicsView *board) override { emit addWhiteBoard(board); }
    void enableWhiteBoard() override { }
    void disableWhiteBoard() override { }
    QList<ClearBoardItemData> getClearBoardData() override;
    ClearBoardItemData *getExtendClearBoardData() override;
    void clearBoard(const QString &fileId) override;
    void clearExtendScreenBoard(const QString &fileId) override;

    // --- Restore button and dock

    void updateRestoreBtn() override;
    void clickCoursewareBtn(const QString &fileId) override;
    void triggeredOnShow(QString fileId, bool show) override;
    void minMirrorWidget() override;

    // --- Closing. Only closeAllWidget() and closeTriggeredOn() tell the other members.

    void closeAllWidget() override;
    QSharedPointer<OpaqueCommonPod> closeTriggeredOn(QString fileId) override;
    // Names of the windows of which something is lost for good when the class ends.
    Q_INVOKABLE QStringList unkeptWork() const;
    Q_INVOKABLE QStringList ownEntries() const; // … when this member leaves it
    void clearCourseWare() override;
    void clearPptMgr() override;
    void clearExtendSharing() override;

    // --- Lesson packages: the windows of a class, stored by the client and brought back in another one

    QList<PkgItemInfo> getAllPkgInfo() override;
    void addPkgMoleData(QString fileId, QByteArray data) override { m_package.addStatus(fileId, data); }
    void addPkgExternalData(QString fileId, QByteArray data) override
    {
        m_package.addExtension(fileId, data);
    }
    void openPkgFileByMole(QString fileId, QByteArray data) override;
    void restorePkgExternalData(QString fileId, QByteArray data) override;
    bool isOpenByPrePkgAndRemove(const QString &fileId) override { return m_package.takeOpened(fileId); }

    // --- Opening files of the cloud disk

    void viewFileList(QString filesJson, int index, QWidget *parent, int openMode) override;
    void previewFile(quint64 userFileId, quint64 ownerUid, const QString &fileName, int allowOperate,
        int fileSource, int createEppt, quint64 fileId, int fileSize, QString keyFileName, int addRecent,
        int referenceType, quint64 folderId, int startFolderId, int schoolUid, int type, int openMode,
        QString epptVersion, quint64 orgDiskId, quint64 auth, int from, QWidget *parent) override;
    void openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName, const int &fileSize,
        const QString &transitionFiles, const QString &transitionData,
        QSharedPointer<FilePreviewParamPod> params) override;
    void openHistoryFile(QString json, int mode, QWidget *parent) override;
    // A file that all members list under waitingId until it opens. False: there is no room for its window.
    bool openWaitingFile(
        const QString &waitingId, qulonglong fileId, const QString &fileName, qulonglong uid);
    bool isOpening(const QString &waitingId) const { return m_openingFiles.isWaitedFor(waitingId); }

    // --- Opening web pages and web applications

    void openWebShare(QString url, bool flag, WebShowType type, bool closeBefore) override;
    void openTitledWebShare(
        const QString &url, const QString &title, const QImage &icon, const QString &iconUrl) override;
    void openSyncSubWindow(QString url, bool flag, WebShowType type, QString cbKey) override;
    void closeSyncSubWindow(QString cbKey) override;
    void openMultWebShare(QString url, bool flag, WebShowType type) override;
    void openWebDriveFile(QString request, WebShowType type, QString cbKey) override;
    void closeWebDriveFile(QString cbKey) override;
    void openUrlByWebShare(QString url) override;
    void openLinkUrlByWebShare(QString url, QString urlFrom) override;
    int getWebShareType() override;
    void multiWebShareStatus(bool &canOperate, bool &notPracticing) override;
    void openEdaByWebShare(const QString &content) override;
    void openEda(const FileKey &key, const QString &edaId, const QString &checkSum, const QString &edaIdV2);

    // --- Opening tools

    void openEmptyCodeEditor() override;
    void openEmptyDocumentEditor() override;
    void openVncWindow(QString server, ushort port, QString password) override;
    void openMirrorWidget() override;
    void openKvoMirrorWidget(int mode) override;
    void openStudyRoomWidget() override;

    // --- Opening pages and images of the learning management system

    void openHomeworkShare(QString url, bool flag, QSharedPointer<OpaqueCommonPod> context) override;
    void openStudyActivityShare(QString url, QSharedPointer<OpaqueCommonPod> context) override;
    void updateLMS(QString url) override;
    void openExamShare(ExamShreMode mode, QString url) override;
    void openTestResourceShare(TestResourceType type, QString request) override;
    void openExamImageEditor(QString data, bool isEdit, QWidget *parent) override;
    void hideExamAllWidgetMaskWidget();
    void closeEditorsOf(const SharingWidget &page, PageEnd end) override;
    const PageEditors &pageEditors() const { return *m_pageEditors; }
    bool isAwaited(SharingWidget *window) const override { return m_awaited.contains(window); }
    SharingWidget *findAlsoAwaited(const QString &fileId) const override
    {
        SharingWidget *window = getSharingWidget(fileId);
        return window ? window : m_awaited.find(fileId);
    }

    // --- Extended screens

    void manageExtendedWindow(SharingWidget *window) override;
    void closeExtended(SharingWidget *window) override;
    // The window that getExtendClearBoardData() means. When its teacher chooses it, all see it.
    void setCurrentSharingWidgets(QWidget *widget) override;

    // --- For the client, which is built apart from this program: these stay though nobody here calls them.
    // So do the slots under the same heading.

    MainMenuBar *getMainMenuBar() const { return m_classroom ? m_classroom->mainMenuBar() : nullptr; }
    uint getMinZindex() const { return m_windows.minZIndex(); }
    void clearFootpath(const QString & /*name*/) { }
    void tabletMinimizeAnimation(SharingWidget *window, bool isLocal);
    void updateTabBar();
    void showHideTabbar();
    void setTabImage(int index, const QString &svgPath);
    QString getTabShowName(const QString &name) const;

public slots:
    // --- From the client

    void onBeforeClassroomSizeChanged();
    void onParentSizeChanged(const QRect &classroom);
    void onNetworkBreakdown();

    // --- From the windows

    void setActiveWidgetSlot(SharingWidget *window);
    void setMinimizeSlot(SharingWidget *window, bool minimised);
    bool isAllSharingWidgetMin() const { return m_windows.allMinimised(); }
    void onCloseWidget(SharingWidget *window, bool sendToMole = true) override;
    void clearSharingWidgetPlugin();
    void updateToTracker(); // tells the presenter pen which windows are shown
    void reopenMediaWidget();
    void onOpenUrlByWebShare(const QString &url, bool isLocalWeb = false);
    void onCloseAllWebShareLocal();

    // --- From the class. data is empty when the window has closed.

    void sharingInformSlot(QByteArray data, qulonglong sourceUid, QString moleFileId, MOLE::MoleType moleType,
        uchar clientID = 0);
    void expansionSharingInformSlot(QByteArray data, uchar screenIndex, qulonglong sourceUid,
        QString moleFileId, MOLE::MoleType moleType, bool realTime, uchar clientID = 0);
    void sharingExtensionInformSlot(
        QByteArray data, qulonglong sourceUid, QString fileId, MOLE::MoleType moleType);
    void sendClearExtendSharingInfo(const QString &fileId);

    // --- From the assistant. Failures are answered in suc and errorMsg.

    void onControlCourseware(CourseWareOP op, CourseWareType type, bool &suc, QString &errorMsg);
    void onControlCoursewareTurnPage(
        CourseWareOP op, CourseWareType type, int pageNum, bool &suc, QString &errorMsg);
    void onControlPptStep(bool bForward, bool &suc, QString &errorMsg);
    void onControlPlayer(PlayerOP op, CourseWareType type, bool &suc, QString &errorMsg);
    void onShowLMSWhenHide();

    // --- Files of the cloud disk

    bool openFile(qulonglong fileId, QString fileName, qulonglong uid = 0); // false: no room for its window
    void onOpenMateriallibraryFile(QString fileName, QString fileImage, QString fileUrl);
    void openImageInEdb(const QString &fileId, const QString &url);
    void onFileError(FileKey fileKey, int networkError, int errorNo, QString errorString);
    void onFileNotSupport(FileKey fileKey, QString fileType);

    // --- Windows for files. version: a PlayerKind.

    void createH5PptWidget(
        FileKey fileKey, QString fileId, QString filename, QSize pptSize, int totalPage, int version = 0);
    void createH5PptWidget(FileKey fileKey, QString fileId, QString filename, QString url, QSize pptSize,
        int totalPage, int version = 0, QString fileKeys = QString(""), int createEppt = 0);
    void createVideoWidget(FileKey fileKey, QString fileId, QString filename, QString fileUrl,
        QSize resolution, QString thumbnail, QString m3u8Url, bool isFromPpt = false,
        M3u8Info m3u8Info = M3u8Info());
    void openSlideVideo(const QString &fileId, const DeckVideo &video) override;
    void createAudioWidget(FileKey fileKey, QString fileId, QString filename, QString fileUrl, QString title,
        QSharedPointer<OpaqueCommonPod> pod = {});
    void createPdfWidget(FileKey fileKey, QString fileId, QString filename, QString pdfFileUrl,
        QSharedPointer<OpaqueCommonPod> pod = {});
    void createCodeEditorWidget(FileKey fileKey, QString fileId, QString filename, QString codeFileUrl);
    void previewHtml(const QString &url); // of a code editor
    void createDocumentEditorWidget(
        FileKey fileKey, QString fileId, QJsonObject dataObj, QString path, int errNo);
    void createCoursewareWidget(FileKey fileKey, QString fileId, QString filename, QString appUrl,
        QString fileUrl, QString sizeString);
    void createEdurlWidget(FileKey fileKey, QString fileId, QString filename, QString content);
    void createExcelWidget(FileKey fileKey, QString fileId, QString filename, QString fileUrl);
    void createImageShareWidget(QString imageData);
    void createEgameWidget(FileKey fileKey, QString egameFileUrl);
    void createLinkWidget(FileKey fileKey, QString fileId, QString filename, QString codeFileUrl);
    void showPptWidgetNoteInfo(H5PptWidget *pptWidget, bool needMove = false, QPoint pos = QPoint()) override;
    void hidePptWidgetNoteInfo(H5PptWidget *pptWidget) override;

    // --- Windows for extended screens

    void createH5PptExtendWidget(const FileKey &fileKey, const QString &fileId, const QString &filename,
        const QSize &pptSize, int totalPage, int version = 0);
    void createH5PptExtendWidget(const FileKey &fileKey, const QString &fileId, const QString &filename,
        QString url, const QSize &pptSize, int totalPage, int version = 0,
        const QString &fileKeys = QString(""), int createEppt = 0);
    void createExtendedPdfWidget(FileKey fileKey, QString fileId, QString filename, QString pdfFileUrl,
        QSharedPointer<OpaqueCommonPod> pod = {});
    void createExcelExtendWidget(
        const FileKey &fileKey, const QString &fileId, const QString &filename, const QString &fileUrl);
    // From now on the client shows the window, with controls of its own.
    void manageExtendedPptWidget(H5PptExtendWidget *pptWidget);
    void manageExtendedPdfWidget(QtExtendedPdfShowWidget *pdfWidget);
    void manageExtendedExcelWidget(ExcelShowExtendWidget *excelWidget);

    // --- Windows for tools

    void createCodeEditorWidgetAsTool();
    void createDocumentEditorWidgetAsTool();
    void createVncWidgetAsTool(QString server, ushort port, QString pwd);
    // Title and icon change nothing, nor does the size of the papers below: the client passes them.
    void createWebShareWidgetAsTool(QString url, bool isHideAddressBar = false, WebShowType webType = Web,
        bool isLabPage = false, QString urlFrom = {}, QString title = {}, QImage icon = {},
        QString iconUrl = {}, bool isCloseBefore = false);
    void createMultWebShareWidgetAsTool(QString url, bool isHideAddressBar, WebShowType webType = Web,
        bool isLabPage = false, QString urlFrom = {});
    void createHomeworkShareWidgetAsTool(QString url, QSharedPointer<OpaqueCommonPod> pod = {});
    void createStudyActivityShareWidgetAsTool(QString url, QSharedPointer<OpaqueCommonPod> pod = {});
    void createExamShareWidgetAsTool(ExamShreMode examShareMode, QString url);
    void createExamResourceShareWidgetAsTool(QString filename, QString url, QSize size = {});
    void createTestPaperResourceShareWidgetAsTool(QString filename, QString url, QSize size = {});
    void openSubStudyActivityShareWidget(QString type, QString msgId, QJsonObject data);

    // --- Windows for images. The window whose signal asks for one gets the images back.

    void onOpenExamImageEditorOld(QString data, bool isEdit);
    void onOpenExamImageEditor(QSharedPointer<ExamImageEditorPod> pod);
    void onOpenExamImageEditorStudyActivity(QSharedPointer<ExamImageEditorPod> pod);
    void createImageEditorWidgetAsTool(QJsonArray dataArray, int currentImageIndex, bool isEnableEdit,
        bool isOldSingleEdit = false, QString businessType = QStringLiteral("HomeworkImage"),
        QSharedPointer<OpaqueCommonPod> dataPod = {});
    void createHomeworkImageEditorWidgetAsTool(QJsonArray dataArray, int currentImageIndex, bool isEnableEdit,
        bool isOldSingleEdit = false, QSharedPointer<OpaqueCommonPod> dataPod = {});
    void createStudyActivityImageEditorWidgetAsTool(QJsonArray dataArray, int currentImageIndex,
        bool isEnableEdit, bool isOldSingleEdit = false, QSharedPointer<OpaqueCommonPod> dataPod = {});
    void createHomeworkImageEditorWidgetAsToolOld(
        QJsonArray dataArray, int currentImageIndex, bool isEnableEdit, bool isOldSingleEdit = false);

    // --- For the client

    void onMaximizeWidget();
    void onUnmaximizeWidget();
    void createPptV10Widget(FileKey fileKey, QString fileId, QString filename, QSize pptSize, int totalPage);
    void createPptV10Widget(
        FileKey fileKey, QString fileId, QString filename, QString url, QSize pptSize, int totalPage);
    void createIpptWidget(FileKey fileKey, QString fileId, QString filename, QSize pptSize, int totalPage);
    void createPptV10ExtendWidget(const FileKey &fileKey, const QString &fileId, const QString &filename,
        const QString &url, const QSize &pptSize, int totalPage);

signals:
    // The client takes the window into the classroom area and shows it there.
    void showSharingWidget(QWidget *pWidget, uint nZIndex);
    void maximizeSharingWidget();
    void reorderSharingWidget(QVector<QWidget *> vecWidget); // the lowest first
    void addWhiteBoard(QGraphicsView *widget);
    void receiveWidgetsGlobalInfoFinish();
    void login(QString resourceName);
    void openEdv(QString fileId, QString fileName, QString content);
    void openEdt(QString url);
    void scaleRatioChanged(double ratio);
    void sigCloseWidget(QString fileId);
    void sigShowWidget(QString fileId);
    void sigFullScreenChanged(bool fullscreen);

private slots:
    void sendSharingInfo(MOLE::SharingMsg &msg);
    void sendExtendSharingInfo(const QStringList &fileIds, bool isMin);
    void onStatusFacts(const MOLE::StatusFacts &facts);
    void onStatusOvertaken(const QByteArray &status, qulonglong sourceUid, const QString &fileId,
        const MOLE::StatusFacts &facts);
    void onConnectionChanged(bool isConnected);

private:
    // Constructor steps.
    void connectCloudDisk();
    void connectEnvironment();
    void initGlobalInfoTimer();
    void sendLeftTexts(); // see LeftText
    void tellOfUnsavedText();

    // A new window.
    void createNewWidget(QByteArray &data, quint64 sourceUid, uchar clientID, const MOLE::StatusFacts &facts);
    bool restoreNewWindow(const QPointer<SharingWidget> &window, QByteArray &status, quint64 sourceUid,
        MOLE::MoleType moleType, const MOLE::StatusFacts &facts = {}); // false: there is no window
    void replace(SharingWidget *window, QByteArray status, quint64 sourceUid, uchar clientID,
        const MOLE::StatusFacts &facts);
    void createConnections(SharingWidget *window);
    void applyWaitingExtension(SharingWidget *window);

    // Messages.
    bool canReceive() const;
    void forgetStatuses();
    // Whether it is the whole status of the window that its message names.
    static bool describesWindow(const QByteArray &status, const QString &fileId);
    void fromBuffer(const QByteArray &data, qulonglong sourceUid, const QString &moleFileId,
        MOLE::MoleType moleType, uchar clientID, const MOLE::StatusFacts &facts);
    enum class Rival { None, GivesWay, Wins, Leads }; // Leads: this member's window follows the other one
    static Rival rivalOf(const SharingWidget *window, const QByteArray &status, uchar clientID);
    void onRemoteClose(
        SharingWidget *window, quint64 sourceUid, const QString &moleFileId, MOLE::MoleType moleType);
    void tellWhoCloses(const SharingWidget &window, quint64 uid);
    void receiveWidgetsGlobalInfo(const QByteArray &data);
    void sendWidgetsGlobalInfo();
    void sendPalette(const QString &name, const QByteArray &data, bool isLocalDeliver = false);
    void deliverHere(const MOLE::SharingMsg &msg);
    static void sendSteps(const MOLE::SharingMsg &msg); // whoever has the authority
    void onMoleAntMoveItem(const QString &listener, const MoleAntMoveItem &item);

    // Layout.
    ReferenceArea referenceArea() const;
    QRect keptInView(QRect frame, const QMargins &shadow) const;
    void bringIntoView(SharingWidget *window);
    void onSharingWidgetSorted();
    void putOwnPagesBelow(const SharingWidget *window);

    // Closing.
    bool hasWindowsOfClass() const;
    void forgetClass();

    // Its parts.
    friend class AwaitedWindows;
    friend class ExtendedWindows;
    friend class WindowOpener;
    WindowOpener m_opener{this};

    QObject *const m_cloudDisk;
    QPointer<ClassroomInterface> m_classroom;

    WindowStack m_windows;
    AwaitedWindows m_awaited{this, m_windows};
    const std::unique_ptr<FullScreen> m_fullScreen;
    const std::unique_ptr<Dock> m_dock;
    const std::unique_ptr<Assistant> m_assistant;
    const std::unique_ptr<Pen> m_pen;
    const ShadowPresses m_shadowPresses{m_windows}; // after the pen, whose filter looks who is pressed
    CoveredWindows m_coveredWindows{m_awaited};
    Keyboard m_keyboard{m_windows, m_awaited};
    const std::unique_ptr<ExtendedWindows> m_extended;
    const std::unique_ptr<PageEditors> m_pageEditors;
    QHash<SharingWidget *, QString> m_offeredBoards; // to clear: their names. Pages may turn meanwhile

    // Goes with the class: what still waits for an answer then must not act in the next one.
    std::unique_ptr<QObject> m_classScope = std::make_unique<QObject>();

    QRect m_classroomRect;
    bool m_electronicMode = false;
    bool m_authority = false;
    bool m_globalInfoReceived = false;
    QTimer m_globalInfoTimer; // nobody has said yet what became of full screen
    MOLE::StatusFacts m_nextFacts; // of the window status that comes now

    LessonPackage m_package;
    OpeningFiles m_openingFiles{this, m_opener};

    std::map<QString, std::unique_ptr<SignalListener<MoleAntMoveItem>>> m_antCaveListeners;
    std::unique_ptr<SignalListener<Relay::AccessDisconnected>> m_disconnectListener;
};
