#pragma once

#include "EdbEditorPreview/boardbuttons.h"
#include "EdbEditorPreview/boardcache.h"
#include "EdbEditorPreview/boardleaving.h"
#include "EdbEditorPreview/boardupload.h"

#include <KvoBase/contentversion.h>
#include <KvoBase/diskthread.h>

#include <QMap>
#include <QPixmap>
#include <QPointer>
#include <QTimer>
#include <QVariant>
#include <QWidget>

#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

class BackgroundColorBox;
class CoursewareDownloader;
class DownloadButton;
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
class QPushButton;
class QToolButton;
class RubberSelectWidgetNormal;
class SaveEdbFileWithCheckRepeat;
class SaveToCloudDiskWidget;
class TimedSpinner;
class ToolPopups;
class ToolStyle;
class UploadImageByQRCodeWidget;
struct BoardFileType;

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
    const FileKey &fileKey() const { return m_fileKey; } // of the file that the board is now

signals:
    void signalShareFile(QPointer<QWidget> parentWidget);
    void signalUploadCloudSucess(qulonglong fileId, QString fileName); // the board has become this new file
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
    void onSaveToCloudDiskFailed();
    void onEditFileOnline(QString taskId, int networkError, int errorNo, QString errorString);
    void onSourceFilePathFinished(
        qulonglong fileId, QString url, int networkError, int errorNo, QString errorString);

private:
    static constexpr int MostPages = 50; // while it is edited

    // Window
    void initUi();
    void makeFrame(); // by which the window is moved and resized
    void initMainWidget();
    void initTitleBar();
    void addFileButtons(QBoxLayout *layout);
    void addSharingButtons(QBoxLayout *layout);
    void addWindowButtons(QBoxLayout *layout);
    void initEdbView();
    void placeBoard();
    void initSaving(); // once, when all widgets stand

    BoardRights rights() const;
    void beginLoading();
    void setEditing(bool on);
    void showName(const QString &name); // of the file that it is from now on
    void showButtons();
    void offerCache();
    quint64 idInCache() const;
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
    void keepUndecided();
    // then: once it is written here, if it has to be. Not when that failed, of which the user knows.
    void saveToLeave(BoardLeaving::Save save, const std::function<void()> &then);
    bool mayCloseNow();
    QString lastSave() const;
    void loadLastSave();

    // Saving. Each save counts in m_saves from its beginning until it calls saveEnded(), when the window may
    // wait for it. The marks (modified, m_hasUnuploadedChanges, m_isUndecided) are set right before. The
    // image modes are those of KvoXPainter::saveEdb().
    void saveEnded(bool arrived);
    SaveTarget saveTarget() const;
    bool canSaveInPlace() const;
    void saveBoard(int imageMode);
    // then hears which state of the board was written. A failure ends the save.
    void writeBoard(
        const QString &path, const BoardFileType &type, const std::function<void(int revision)> &then);
    void takeOffMark(int revision);
    void showInformation(const char *textId);

    // On this computer
    void saveToLocal(int imageMode, bool showTip, const std::function<void()> &then);
    void saveLocalBoardFile(int imageMode, const std::function<void()> &then = nullptr);
    void saveAsLocalFile(int imageMode);
    void saveBoardTo(const QString &path, int imageMode, const std::function<void()> &then);
    void closeSaveAsMenu();

    // Into the cloud, one at a time
    void saveToCloud(int imageMode, bool saveAs);
    void saveToCloudConfirm(int imageMode, bool saveAs);
    void saveAsChosen(const SaveEdbFileWithCheckRepeat &dialog);
    void uploadLastSave(BoardUpload::Attention attention = BoardUpload::Seen);
    void beginUpload();
    void writeAndUpload(const BoardFileType &type);
    void startUpload();
    bool isSavedSince(const BoardUpload &upload) const;
    void changesArrived();
    void removeLater(const QString &path);
    void takeOver(quint64 fileId, const QString &name);
    void goOnAs(quint64 newFileId, const QString &name);
    void becomeOwn();
    void requestSourcePath();
    void addRecentOpen(FileKey key);
    void showBalloonTip(const QString &text);

    bool savesToOrganisation() const;
    int schoolId() const;
    void findFolder(const std::function<void()> &then);

    // Sharing
    void shareToChat();
    // Asks the user if the board shows changes that its file lacks.
    bool takesFileAsItIs(QWidget *window);
    QColor backgroundColor() const;
    void trackUse(const QString &operation, const QMap<QString, QVariant> &values = {}) const;

    // The board
    FileKey m_fileKey;
    const qint32 m_fileKind;
    const bool m_isNewBoard;
    const bool m_canShare;
    QString m_fileName;
    QString m_edbUrl;
    quint64 m_ownerUid = 0;
    quint64 m_fileId = 0; // 0: not in the cloud yet
    BaseVersions m_base; // of the changes
    QString m_localFilePath;
    QString m_localVersion; // see mayReplaceLocalFile()
    bool m_hasEditPermission = false;
    bool m_isLoaded = false;
    bool m_isLoading = false; // what was drawn now would go
    bool m_isEditing = false;

    // Leaving
    bool m_closeAfterSave = false;
    bool m_isUndecided = false; // see BoardLeaving
    int m_givenUpRevision = -1; // of the board, whose changes the user doesn't want
    bool m_returnedFromEdit = false; // then no cache is offered
    bool m_cacheLoaded = false; // or on its way
    bool m_isLoadingCache = false;

    // Saving
    std::shared_ptr<BoardCache> m_cache = std::make_shared<BoardCache>(
        m_fileKind == FileKey::HomeworkFile ? BoardCache::Homework : BoardCache::CloudBoards);
    const OwnDiskThread m_writer = newDiskThread(); // files come in the order of the saves
    int m_saves = 0; // that have not ended yet
    std::optional<BoardUpload> m_upload;
    bool m_hasUnuploadedChanges = false; // saved, but on this computer only
    QString m_localSaveFile; // the board as it was saved last
    QString m_localCachePath; // its copy that is offered when the board is opened again
    int m_savedRevision = 0; // of the board in them
    QString m_undecidedBoard; // with unsaved changes, for when the program ends
    QTimer m_keepsSoon;
    QPointer<KvoMenu> m_saveAsMenu;
    QTimer *m_saveAsMenuTimer = nullptr;
    quint64 m_folderId = 0;
    QString m_folderName;
    SaveToCloudDiskWidget *m_saveToCloudWidget = nullptr;

    // Sharing and downloading
    QPointer<CoursewareDownloader> m_downloader;
    QPointer<KvoShareWidget> m_shareWidget;

    // Title bar. Which of its buttons exist depends on the board.
    QWidget *m_titleBar = nullptr;
    KvoLineEdit *m_fileNameEdit = nullptr;
    QPushButton *btnSaveToCloud = nullptr;
    QPushButton *m_shareBtn = nullptr;
    DownloadButton *m_download = nullptr;
    QLabel *m_separateLineTitle = nullptr;
    QPushButton *m_minBtn = nullptr;
    QPushButton *m_maxBtn = nullptr;

    QWidget *m_mainFrame = nullptr;
    KvoXPainter *m_edbView = nullptr;
    TimedSpinner *m_loadingWidget = nullptr; // over the board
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
    RubberSelectWidgetNormal *m_rubberSelectWidget = nullptr;
    ToolStyle *m_penStyle = nullptr;
    ToolStyle *m_textStyle = nullptr;
    bool m_isLassoSelect = false;
    bool m_hiddenForShot = false;
    QPointer<UploadImageByQRCodeWidget> m_uploadImageWidget;
};
