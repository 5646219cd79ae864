#pragma once

#include "EdbEditorPreview/boardbuttons.h"
#include "EdbEditorPreview/boardleaving.h"

#include <KvoUtils/filetransferstate.h>

#include <QPixmap>
#include <QPointer>
#include <QWidget>

#include <utility>
#include <vector>

class BackgroundColorBox;
class CoursewareDownloader;
class ToolPopups;
class KvoLineEdit;
class KvoMenu;
class KvoPainterTablePenButton;
class KvoShareWidget;
class KvoXPainter;
class PainterToolWidget;
class QAbstractButton;
class QBoxLayout;
class QButtonGroup;
class QIntValidator;
class QKeySequence;
class QLabel;
class QLineEdit;
class QProgressBar;
class QPushButton;
class QTimer;
class QToolButton;
class RubberSelectWidgetNormal;
class SaveToCloudDiskWidget;
class TimedSpinner;
class ToolStyle;
class UploadImageByQRCodeWidget;

// The window in which a board is looked at and drawn on outside a class: a new one, one of the cloud, or a
// file of this computer. It looks first and edits on request; a new board is edited at once.
class EdbEditorPreview final : public QWidget
{
    Q_OBJECT

public:
    // A board that exists: openEdb() or openLocalEdb() follows.
    EdbEditorPreview(FileKey key, QString fileName, bool allowOperate, QWidget *parent);
    EdbEditorPreview(FileKey key, QWidget *parent); // a new board
    ~EdbEditorPreview() override;

    void openEdb(QString url, quint64 ownerUid, quint64 fileId);
    void openLocalEdb(QString path);
    void setFolderId(quint64 folderId); // where a save into the cloud begins to look
    void setMinBtnVisible(bool visible);

signals:
    void signalShareFile(QPointer<QWidget> parentWidget);
    void signalUploadCloudSucess(qulonglong fileId, QString fileName); // a new board has become this file
    void signalSaveHomeworkEdb(QString fileId, QString edbPath, QString edbCacePath);

protected:
    bool eventFilter(QObject *watched, QEvent *event) override;
    void changeEvent(QEvent *event) override;
    void mouseDoubleClickEvent(QMouseEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;
    void closeEvent(QCloseEvent *event) override;

private slots:
    // Leaving
    void returnBtnSlot();
    void closeBtnSlot();

    // Sharing and downloading
    void shareBtnSlot();
    void downloadBtnSlot();
    void dropdownBtnSlot();
    void onMenuOpenFile();
    void onMenuOpenFolder();
    void downloadProgress(QString uuid, int progress);
    void downloadStatus(QString uuid, FileTransferState::TransferState state);
    void onDownloadOk(QString savePath);
    void onDownloadError(QString errorString);

    // Window
    void minBtnSlot();
    void maxBtnSlot();
    void startLoading(QString text);
    void stopLoading();
    void loadEdbFinishedSlot();
    void loadEdbFailedSlot(QString reason);

    // Tools
    void selectBtnSlot();
    void frameSelectBtnSlot();
    void freeSelectBtnSlot();
    void penBtnSlot();
    void onChalkShapeTypeChange();
    void onChalkPenColorChange(int id);
    void onColorPenPickFinsh(QColor color);
    void onColorTextPickFinsh(QColor color);
    void eraserBtnSlot();
    void eraserSateChange(int type);
    void textBtnSlot();
    void onTextColorChange(int id);
    void deleteBtnSlot();
    void onBoardToolNewChanged(bool penPressed);

    // Pictures
    void shotBtnSlot();
    void onMenuShot();
    void onMenuShotWithHide();
    void onShotFinished();
    void onShotCanceled();
    void onMenuUploadImageByQrCode();
    void onAcceptUploadImage(QPixmap pixmap);
    void onRejectUploadImage();
    void onQRCodeUploadMultipleImagesFinished(std::vector<std::pair<QString, QSize>> images);
    void onMenuOpenLocalImage();
    void loadImageBtnSlot();

    // Bottom bar
    void backgroundColorBtnSlot();
    void onPageNumChanged();
    void leftSwitchBtnSlot();
    void rightSwitchBtnSlot();
    void edbPageNumModifiedSlot(double page);

    // Saving
    void EditSaveSlot(); // the button that reads Edit, then Save
    void EditSaveAsSlot();
    void onSaveAs();
    void EditCancelSaveSlot();
    void onCloseSaveAsWidgetTimeOut();
    void slotSaveWithScaledImages();
    void slotSaveWithUnscaledImages();
    void slotSaveWithScaled150Images();

    // Saving into the cloud
    void onSaveToCloudBtnClicked();
    void onSaveToCloudDiskSucess(qulonglong fileId);
    void onEditFileOnline(QString taskId, int networkError, int errorNo, QString errorString);
    void onSourceFilePathFinished(
        qulonglong fileId, QString url, int networkError, int errorNo, QString errorString);

private:
    static constexpr int MostPages = 50; // while it is edited

    // Window
    void initUi();
    void initMainWidget();
    void initTitleBar();
    void addFileButtons(QBoxLayout *layout);
    void addSharingButtons(QBoxLayout *layout);
    void addWindowButtons(QBoxLayout *layout);
    void initEdbView();
    void initSaving(); // once, when all widgets stand

    BoardRights rights() const;
    void setEditing(bool on);
    void showButtons();
    void offerCache();
    void addSaveKey(int key, void (EdbEditorPreview::*save)());
    void saveByKey(int imageMode);

    // Bottom bar
    void initBackgroundBar();
    void addEditButtons(QBoxLayout *layout);
    void addPageField(QBoxLayout *layout);
    void showBackgroundColor();
    void showPageLimit();

    // Tools
    void initToolBar();
    void addTool(
        QAbstractButton *button, const char *name, const QKeySequence &key, void (EdbEditorPreview::*slot)());
    void initStyles();
    void initToolMenus();
    void addToolPopup(QWidget *tool, QWidget *popup, int gap, int drop, QWidget *companion = nullptr);
    void takeSelection(bool isLasso);
    void resetPenTool();
    void closeImageUpload();

    // Leaving
    BoardLeaving::Board leavingBoard() const;
    BoardLeaving askHowToLeave(BoardLeaving::Way way);
    bool saveToLeave(BoardLeaving::Save save);
    bool mayCloseNow();
    QString lastSave() const;
    void loadLastSave();
    // Each upload sets m_isUploading. When it ends it first takes off the marks that no longer hold
    // (modified, m_hasUnuploadedChanges) and then calls this: the window may wait for it. So does
    // saveToCloud() when the user picks no place.
    void saveEnded(bool arrived);

    // Saving on this computer. The image modes are those of KvoXPainter::saveEdb().
    void saveBoard(int imageMode);
    bool saveToLocal(int imageMode, bool showTip);
    bool saveLocalBoardFile(int imageMode);
    void saveAsLocalFile(int imageMode);
    void closeSaveAsMenu();
    bool canSaveInPlace() const;
    QString cacheFolder() const; // ends with "/"; empty: there is none
    QString offeredCache() const; // changes of this board that never reached the cloud; empty: none

    // Saving into the cloud
    bool saveToCloud(int imageMode, bool saveAs);
    bool saveToCloudConfirm(int imageMode, bool saveAs);
    void startUpload(const QString &path, quint64 folderId, bool asNewFile);
    void startUploadAsEdit(const QString &path, quint64 fileId, quint64 folderId);
    void uploadEditedFile(QString &taskId, quint64 fileId, quint64 courseId, const QString &path);
    void uploadEditedOrgFile(QString &taskId, quint64 fileId, quint64 courseId, const QString &path);
    void addRecentOpen();
    void showBalloonTip(const QString &text);

    // The board
    FileKey m_fileKey;
    const qint32 m_fileKind;
    const bool m_isNewBoard;
    const bool m_canShare;
    QString m_fileName;
    QString m_edbUrl;
    quint64 m_ownerUid = 0;
    quint64 m_fileId = 0; // 0: not in the cloud yet
    QString m_localFilePath;
    bool m_hasEditPermission = false;
    bool m_isLoaded = false;
    bool m_isEditing = false;

    // Leaving
    bool m_isUploading = false;
    bool m_closeAfterSave = false;
    bool m_saveWasRefused = false;
    bool m_returnedFromEdit = false; // then no cache is offered
    bool m_cacheLoaded = false; // or on its way
    bool m_isLoadingCache = false;

    // Saving
    bool m_hasUnuploadedChanges = false; // saved, but on this computer only
    QString m_localSaveFile; // the board as it was saved last
    QString m_localCachePath; // its copy that is offered when the board is opened again
    KvoMenu *m_saveAsMenu = nullptr;
    QTimer *m_saveAsMenuTimer = nullptr;
    quint64 m_folderId = 0;
    QString m_folderName;
    QString m_editTaskId;
    SaveToCloudDiskWidget *m_saveToCloudWidget = nullptr;

    // Sharing and downloading
    QPointer<CoursewareDownloader> m_downloader;
    QString m_downloadUuid;
    QString m_downloadedFilePath;
    bool m_isDownloaded = false;
    KvoShareWidget *m_shareWidget = nullptr;

    // Title bar. Which of its buttons exist depends on the board.
    QWidget *m_titleBar = nullptr;
    KvoLineEdit *m_fileNameEdit = nullptr;
    QPushButton *btnSaveToCloud = nullptr;
    QPushButton *m_shareBtn = nullptr;
    QPushButton *m_downloadBtn = nullptr;
    QPushButton *m_dropdownBtn = nullptr;
    QProgressBar *m_progressBar = nullptr;
    QLabel *m_separateLineTitle = nullptr;
    QPushButton *m_minBtn = nullptr;
    QPushButton *m_maxBtn = nullptr;
    QPushButton *closeBtn = nullptr;

    QWidget *m_mainFrame = nullptr;
    KvoXPainter *m_edbView = nullptr;
    TimedSpinner *m_loading = nullptr; // over the board
    TimedSpinner *m_saving = nullptr; // over the window

    // Bottom bar
    QWidget *m_bottomBar = nullptr;
    QWidget *m_saveBtnFrame = nullptr;
    QPushButton *m_backColorBtn = nullptr;
    BackgroundColorBox *m_backColorBox = nullptr;
    QPushButton *m_EditSaveBtn = nullptr;
    QLabel *m_saveSeparator = nullptr;
    QPushButton *m_EditSaveAsBtn = nullptr;
    QPushButton *m_EditCancelBtn = nullptr;
    QLineEdit *m_gotoPage = nullptr;
    QLabel *totalPageLabel = nullptr;
    QIntValidator *m_pageValidator = nullptr;
    int m_pageLimit = MostPages;

    // Tools
    QButtonGroup *m_toolButtonGroup = nullptr;
    ToolPopups *m_popups = nullptr;
    PainterToolWidget *m_toolStrip = nullptr;
    QToolButton *selectBtnLasso = nullptr;
    KvoPainterTablePenButton *m_penBtn = nullptr;
    QToolButton *eraserBtn = nullptr;
    QToolButton *m_textBtn = nullptr;
    QPushButton *m_deleteBtn = nullptr;
    QPushButton *m_shotBtn = nullptr;
    QWidget *m_selectMenu = nullptr;
    QWidget *m_shotMenu = nullptr;
    RubberSelectWidgetNormal *m_rubberSelectWidget = nullptr;
    ToolStyle *m_penStyle = nullptr;
    ToolStyle *m_textStyle = nullptr;
    bool m_isLassoSelect = false;
    bool m_hiddenForShot = false;
    QPointer<UploadImageByQRCodeWidget> m_uploadImageWidget;
};
