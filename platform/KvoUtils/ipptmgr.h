/*
 * Declares the surface between the client and the window manager of a class, as a tab widget with
 * further operations. Control runs both ways: the client calls the virtual functions, the plugin
 * reports by the first group of signals, and the client steers windows on the extended screen by
 * emitting the second group. Files are mostly addressed by a fileId string, extended windows by
 * their widget pointer. Being a widget, the object belongs to the GUI thread. It is also a QObject
 * already, so one class can't implement this and ICoursewareMgr together by inheriting both.
 */
#pragma once

#include <QJsonObject>
#include <QSharedPointer>
#include <QTabWidget>

#include "coursewaretypes.h"
#include "filepreviewparampod.h"

// Pointers and shared pointers to these types are all that is used below, so changes to them don't
// force this header's users to compile again.
class ButtonRestoreCourseware;
class ClassroomInterface;
class OpaqueCommonPod;

// The client's way to everything that is open in a class. The plugin's window manager implements it; the
// client finds that manager in the object pool. The order of the operations is part of the interface.
class IPptMgr : public QTabWidget
{
    Q_OBJECT

public:
    using QTabWidget::QTabWidget;

    // New operations inserted among these shift the virtual functions after them; a client and a
    // plugin built against different orders would call the wrong ones.
    virtual void setCurrentSharingWidgets(QWidget *widget) = 0;
    virtual void setIsElectronicMode(bool electronic) = 0;
    virtual void setAuthority(bool authority) = 0;
    virtual void enableWhiteBoard() = 0;
    virtual void disableWhiteBoard() = 0;
    virtual void connectMoleInform() = 0;
    virtual void clearPptMgr() = 0;
    virtual void clearCourseWare() = 0;
    virtual void createBtnRestoreShareWidget(ClassroomInterface *classroom, ButtonRestoreCourseware *button)
        = 0;

    virtual void openEmptyCodeEditor() = 0;
    virtual void openEmptyDocumentEditor() = 0;
    virtual void openVncWindow(QString server, ushort port, QString password) = 0;
    virtual void openWebShare(QString url, bool flag, WebShowType type, bool closeBefore) = 0;
    virtual void openTitledWebShare(
        const QString &url, const QString &title, const QImage &icon, const QString &iconUrl)
        = 0;
    // closeSyncSubWindow() gets nothing but a cbKey, so the opener has to keep the key if it wants
    // to close the window later. openWebDriveFile() and closeWebDriveFile() are paired in the same
    // way.
    virtual void openSyncSubWindow(QString url, bool flag, WebShowType type, QString cbKey) = 0;
    virtual void closeSyncSubWindow(QString cbKey) = 0;
    virtual void openMultWebShare(QString url, bool flag, WebShowType type) = 0;
    virtual void openWebDriveFile(QString request, WebShowType type, QString cbKey) = 0;
    virtual void closeWebDriveFile(QString cbKey) = 0;
    virtual void openHomeworkShare(QString url, bool flag, QSharedPointer<OpaqueCommonPod> context) = 0;
    virtual void openStudyActivityShare(QString url, QSharedPointer<OpaqueCommonPod> context) = 0;

    // fileSize is a const reference here, unlike in previewFile(). An override must repeat that
    // exactly; with a plain int it would be another function and the class would stay abstract.
    virtual void openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
        const int &fileSize, const QString &transitionFiles, const QString &transitionData,
        QSharedPointer<FilePreviewParamPod> params)
        = 0;
    virtual void viewFileList(QString filesJson, int index, QWidget *parent, int openMode) = 0;
    // Not the argument order of ICoursewareMgr::previewFile(): there isClassFile and courseId
    // follow the name and the parent stands in the middle, here the parent comes last. Don't carry
    // an argument list over from one to the other.
    virtual void previewFile(quint64 userFileId, quint64 ownerUid, const QString &fileName, int allowOperate,
        int fileSource, int createEppt, quint64 fileId, int fileSize, QString keyFileName, int addRecent,
        int referenceType, quint64 folderId, int startFolderId, int schoolUid, int type, int openMode,
        QString epptVersion, quint64 orgDiskId, quint64 auth, int from, QWidget *parent)
        = 0;

    virtual void openExamShare(ExamShreMode mode, QString url) = 0;
    virtual void openTestResourceShare(TestResourceType type, QString request) = 0;
    virtual void openMirrorWidget() = 0;
    virtual void openStudyRoomWidget() = 0;
    virtual void openExamImageEditor(QString data, bool isEdit, QWidget *parent) = 0;

    virtual void updateRestoreBtn() = 0;
    virtual QWidget *getWidget(QString fileId) = 0;
    // Unlike closeAllWidget(), this hands something back. A shared pointer can be null, so test it
    // before use.
    virtual QSharedPointer<OpaqueCommonPod> closeTriggeredOn(QString fileId) = 0;
    virtual void openKvoMirrorWidget(int mode) = 0;
    virtual void minMirrorWidget() = 0;
    virtual void triggeredOnShow(QString fileId, bool show) = 0;
    virtual void onSeatAreaVisibleChanged(int seatAreaHeight, bool visible) = 0;
    virtual void closeAllWidget() = 0;
    virtual bool isEmpty() = 0;

    virtual void openHistoryFile(QString json, int mode, QWidget *parent) = 0;
    virtual void openUrlByWebShare(QString url) = 0;
    virtual void updateLMS(QString url) = 0;
    // A plain int, though the calls that open a share take a WebShowType; the signature doesn't
    // tie the two together.
    virtual int getWebShareType() = 0;
    // The list is returned by value: adding or removing entries in it doesn't alter the manager's
    // own.
    virtual QList<PkgItemInfo> getAllPkgInfo() = 0;
    virtual void openLinkUrlByWebShare(QString url, QString urlFrom) = 0;
    virtual void addPkgMoleData(QString fileId, QByteArray data) = 0;
    virtual void addPkgExternalData(QString fileId, QByteArray data) = 0;
    virtual void openPkgFileByMole(QString fileId, QByteArray data) = 0;
    virtual void restorePkgExternalData(QString fileId, QByteArray data) = 0;

    virtual void setAllFullScreen(bool fullScreen) = 0;
    virtual void clearExtendSharing() = 0;
    // Answers through its two arguments. Give both variables a value before the call, as the
    // signature doesn't promise that both are written.
    virtual void multiWebShareStatus(bool &canOperate, bool &notPracticing) = 0;
    // The one const operation declared here; even isEmpty() needs a pointer that isn't const.
    virtual bool getFullScreen() const = 0;
    virtual QList<ClearBoardItemData> getClearBoardData() = 0;
    // The caller owns the result; null when no extended window has a board.
    virtual ClearBoardItemData *getExtendClearBoardData() = 0;
    // Boards on the extended screen have a call of their own below, just as their data comes from
    // getExtendClearBoardData() and not from the list.
    virtual void clearBoard(const QString &fileId) = 0;
    virtual void clearExtendScreenBoard(const QString &fileId) = 0;
    virtual void clickCoursewareBtn(const QString &fileId) = 0;

signals:
    // From the plugin to the client.
    void widgetMoving(QWidget *widget, bool shiftPressedOrMultiPoint);
    void widgetPress(QWidget *widget);
    void extendWidgetActive(QWidget *widget);
    // ICoursewareMgr has a signal with the same name and argument; a listener interested in both
    // has to connect to each object.
    void signalCoursewarePreviewFinished(QSharedPointer<OpaqueCommonPod> context);
    void hideCloudDisk();
    void signalOpenEdpxByUrl(QString url);
    void extendFileNoSupport(QString text);
    void extendFileToast(QString text);
    // The window pointer given here is what later page signals and the client's commands carry, so
    // a receiver can tell several windows apart by it.
    void extendPptCreat(QWidget *window, QWidget *content, const QString &fileName, const QString &fileType);
    void extendPptPageChanged(QWidget *window, int currentPage, int pageCount);
    void extendPdfCreat(QWidget *window, QWidget *content, const QString &fileName, const QString &fileType);
    void extendPdfPageChanged(QWidget *window, int currentPage, int pageCount);
    // Has no file type, and no page signals go with it, unlike the two kinds above.
    void extendExcelCreat(QWidget *window, QWidget *content, const QString &fileName);

    // From the client to one window on the extended screen.
    void extendSharingClose(QWidget *window);
    // A signal reaches every slot connected to it. A receiver therefore has to compare the window
    // with its own before it acts.
    void extendPptNextPage(QWidget *window);
    void extendPptPrePage(QWidget *window);
    void extendPptFreeRead(QWidget *window, bool freeRead);
    void extendPdfNextPage(QWidget *window);
    void extendPdfPrePage(QWidget *window);
    void extendPdfFitPage(QWidget *window);
    void extendPdfFitWidth(QWidget *window);
    void extendPdfFreeRead(QWidget *window, bool freeRead);
    void extendExcelFreeRead(QWidget *window, bool freeRead);
};
