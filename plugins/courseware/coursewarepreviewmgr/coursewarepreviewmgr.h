#pragma once

#include "filekey.h"
#include "picturelist.h"
#include "previewrequests.h"

#include <KvoContactsEngine/clusterid.h>
#include <KvoUtils/icoursewaremgr.h>

#include <QPoint>
#include <QPointer>
#include <QSize>

#include <functional>

class CoursewareFileDetail;
class CoursewarePreviewWidget;
class DownloadButton;
class EdbEditorPreview;
class ExamImageEditorWidget;
class ImagePreview;
class PictureDownload;
class ScaledPicture;

// Shows files outside a class, each in a window of its own; a file that is open already comes to the front.
// The client finds the one manager in the object pool.
//
// The resolver finds out what a file is and calls the open slot of its viewer. Each viewer has a source of
// its own in open/: with its open slots, which make the window, and with the window's create operation, which
// makes the form and enters it (see previewform.h).
class CoursewarePreviewMgr final : public ICoursewareMgr
{
    Q_OBJECT

public:
    explicit CoursewarePreviewMgr(QObject *parent = nullptr);

    // A viewer for a type of files that the resolver has no signal of its own for. It enters itself, in its
    // source in open/: view makes the form and gives it to the window's enterForm().
    using View = std::function<void(CoursewarePreviewWidget *window, const QString &url)>;
    static bool addViewer(const QString &fileType, const QStringList &outputs, const View &view);

    // Previews open over its window, and close when it goes.
    void setParentWidget(QWidget *parent) override { m_parentWidget = parent; }

    // --- Files and lists of them (files.cpp)

    void previewFile(quint64 userFileId, quint64 ownerUid, const QString &fileName, bool isClassFile,
        quint64 courseId, int allowOperate, int sourceKind, QWidget *parent, int alias, int createEppt,
        quint64 sourceId, int fileSize, QString resourceName, QString schoolUidList, QString userFileName,
        int addRecent, int referenceType, quint64 folderId, int startFolderId, int sid, int type,
        QString epptVersion, quint64 organizationDiskId, quint64 orgAuthInfo, int from) override;
    void openSharedFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
        const QString &localFilePath, const QString &shareText1, const QString &shareText2, QWidget *parent,
        int sid) override;
    void openAppendixFile(
        quint64 fileId, QString fileName, int sid, quint64 courseId, QWidget *parent) override;
    void openAppendixFileList(
        QList<QPair<quint64, QString>> files, int index, int sid, quint64 courseId, QWidget *parent) override;
    void closeSharedFile(quint64 userFileId, quint64 ownerUid, const QString &message) override;
    void openHomeworkFile(quint64 userFileId, quint64 ownerUid, const QString &fileName,
        const QString &transitionFiles, const QString &transitionData, const QString &fileUrl,
        bool allowOperate, QWidget *parent, bool homeworkFlag,
        QSharedPointer<FilePreviewParamPod> previewParams) override;
    void openHistoryFile(QString json, int type, QWidget *parent) override;
    void viewFileList(QString files, int index, bool isClassFile, quint64 courseId, QWidget *parent) override;

    // --- In the sources of their viewers

    void imgsView(QString json, bool isVisiblePrint, QWidget *fromWidget) override;
    void openEdbEditor(bool isClassFile, quint64 courseId, quint64 folderId, int sourceKind,
        quint64 organizationDiskId, int sid) override;
    void openLocalPdfFile(QString json, QWidget *parent) override;
    void openExamImageEditor(QString json, bool flag, QWidget *parent) override;

    void shareEdoc(QString json, bool isClassFile, quint64 courseId) override; // share.cpp

private slots:
    // --- What the resolver has found
    void openImageFile(FileKey fileKey, QString imageUrl);
    void openEdbFile(FileKey fileKey, QString edbUrl);
    void openH5pptFile(FileKey fileKey, QString url, QSize size, int totalPage);
    void openH5pptV10File(FileKey fileKey, QString url, QSize size, int totalPage);
    void openIpptFile(FileKey fileKey, QString url, QSize size, int totalPage, QString version);
    void openEpptFile(FileKey fileKey, QString url, QSize size, QString fileKeys);
    void openVideoFile(FileKey fileKey, QString fileUrl, QString thumbnailUrl, QSize resolution,
        QString m3u8Url, QVariant m3u8Info);
    void openAudioFile(FileKey fileKey, QString fileUrl);
    void openPdfFile(FileKey fileKey, QString pdfFileUrl);
    void openTextFile(FileKey fileKey, QString textFileUrl);
    void openEgameFile(FileKey fileKey, QString egameFileUrl);
    void openEdlinkFile(FileKey fileKey, QString textFileUrl);
    void openEduFile(FileKey fileKey, QString textFileUrl);
    void openDocumentFile(FileKey fileKey, QJsonObject obj, QString path, qulonglong sourceId,
        qulonglong authorUid, int permission);
    void openExcelFile(FileKey fileKey, QString fileUrl);
    void openOtherFile(FileKey fileKey, QString fileUrl); // with an added viewer
    void onOpenShareEdocFile(FileKey fileKey, QString detail, QString path);
    void copeFileError(FileKey fileKey, int networkError, int errorNo, QString errorString);
    void copeFileNotSupport(FileKey fileKey, QString fileType);

    // --- What the client's menu opens
    void onOpenLocalFile(QString file); // a board
    void onOpenMavoDeskFile(qulonglong fileId);

    // --- What previews ask for
    void onPlayVideo(QString videoJson); // open/video.cpp
    // share.cpp. Without selects the user chooses the chats, over the file's window or what stands before it.
    void onFileShared(FileKey fileKey, bool isEdoc = false, QList<KvoEngine::ClusterID> selects = {},
        int publicType = 0, QWidget *over = nullptr);
    void onStaticPptToEppt(FileKey oldFileKey, qulonglong fileId, QString fileName);
    void onWordToEdoc(FileKey oldFileKey, qulonglong fileId, QString fileName);

private:
    void connectFileDetailSignals();
    template <class... Values, class Open>
    void onResolved(void (CoursewareFileDetail::*signal)(FileKey, Values...), Open open);
    void openOnce(const FileKey &fileKey, const PreviewRequest &request);
    // A picture opens among the others of the list, any other file by itself.
    void openFileListItem(const QVector<PreviewFileItem> &files, int index);
    void tell(const FileKey &fileKey, const QString &text) const; // who has asked for the file

    // --- Sharing (share.cpp)

    void onShareRequested(QPoint pos, const QString &fileType, const QString &path, quint64 authorUid,
        quint64 fileId, const FileKey &fileKey);
    // Of an online document; still hidden.
    QWidget *createSharePanel(const FileKey &fileKey, const QString &path, quint64 authorUid, quint64 fileId,
        bool isCourseFile, QWidget *parent);

    // --- For the viewers

    // The window of the file, still hidden.
    CoursewarePreviewWidget *createPreviewWidget(const FileKey &fileKey);
    void placeOverClient(QWidget *window); // over its window, as far as the screen has room, also in size
    void showPreviewCentered(QWidget *window); // there; without the client's window it closes
    void closeWithParent(QWidget *window);

    void followBoard(EdbEditorPreview *editor);
    void showBoardEditor(EdbEditorPreview *editor); // open/boards.cpp

    void openDeck(const FileKey &fileKey, const QString &address, const QSize &size, int totalPage,
        int pptType); // open/slides.cpp
    QPointer<CoursewarePreviewWidget> m_slideVideo; // open/video.cpp
    QString m_slideVideoPath;
    void openText(const FileKey &fileKey, const QString &url, int codeType); // open/texts.cpp

    // --- Pictures (open/pictures.cpp)

    void openPictures(const PictureList &pictures);
    void onChageImage(int page); // the user turns to another one
    void leavePicture();
    void requestPicture(); // the current one
    void awaitPicture();
    void fetchPicture(const FileKey &fileKey, const QString &path);
    void reportGalleryFailure(int code, const QString &text, int retryCount);
    void showPicture(const FileKey &fileKey, const ScaledPicture &picture);
    void openImagePreview(const FileKey &fileKey);
    void closeImagePreview();
    // Goes on from one that can't be shown. False: there is nowhere to go, and the user is to be told.
    bool skipPicture(const FileKey &fileKey, int networkError = 0);

    QPointer<QWidget> m_parentWidget;
    PreviewRequests m_previewRequests;
    CoursewareFileDetail *const m_fileDetail;
    QPoint m_lastPressPos; // of mouse or finger, on the screen
    QPointer<QWidget> m_sharePanel; // of an online document

    PictureList m_pictures;
    PictureDownload *const m_pictureDownload; // of the one that the user has turned to
    QPointer<ImagePreview> m_imagePreview;
    DownloadButton *m_pictureButton = nullptr; // in it
    QPointer<ExamImageEditorWidget> m_examImagesPreview;
};
