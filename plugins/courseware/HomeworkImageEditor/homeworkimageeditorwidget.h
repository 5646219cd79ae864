#pragma once

#include "imagewindows/imageeditorbase.h"

#include <KvoHomework/lmsimgeditmodel.h>

class AttachedFiles;
class KvoNetworkResult;
class OpaqueCommonPod;
class PictureFetcher;

// The pictures of a pupil's homework, on which a teacher writes. They go back to the page of the learning
// management system that asked for the window when it closes, see PageEditors::returnHomeworkImages().
class HomeworkImageEditorWidget final
    : public ImageEditorBase
    , public LMSImgEditModel
{
    Q_OBJECT

public:
    // context: its first value names pupil and homework as a JSON object, with "true" as its second the
    // window stays on this computer. It may be null.
    HomeworkImageEditorWidget(QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context);

    void initWidget(const QString &fileId, const QString &name, const QRect &area);
    // The page's list, see HomeworkRecord. What was drawn on an earlier one is saved first. requester: the
    // file id of the window whose page gets it back, with the context.
    void setImageInfos(const QJsonArray &dataArray, int currentImageIndex, bool isEnableEdit,
        const QString &requester = {}, const QSharedPointer<OpaqueCommonPod> &context = {});
    QString requester() const override { return m_requester; }
    bool holdsPage() const { return isEnableEdit() || !m_sharingEnabled; } // the requester's
    QSharedPointer<OpaqueCommonPod> context() const { return m_context; }

    QJsonArray getImageList() const; // for the page
    bool isImageListChanged() const; // against what the page has
    void onTaken() override;

    void noticeCloseImageFirst();
    KvoPainterBase::KvoPainter *getWhiteBoard() const override; // offered where boards are cleared
    void setFilename(QString name) override; // all have the same title

signals:
    void listAboutToBeReplaced(); // the last moment to take it back
    void signalUploadFileResourceFinish(bool isSuccess, QJsonObject dataObject); // the picture's record
    void signalGetFileInfoFinish(bool isSuccess, QMap<QString, QString> map); // where the files lie, by id

protected:
    QJsonArray sharedList() const override;
    QStringList identifyingKeys() const override;
    void handBack() override { emit listAboutToBeReplaced(); }
    QJsonObject request() const override;
    void takeUp(const QJsonObject &request, int index) override;
    void downloadFileResource(std::function<void()> then) override;
    void uploadFileResource(std::function<void(bool isSaved)> finished) override;
    QStringList versions(const QJsonObject &record) const override;
    bool isMarked(const QJsonObject &record) const override;
    bool hasOwnBoard(const QJsonObject &record) const override;
    QString entrancePage() const override;
    QMap<QString, QVariant> trackIds() const override;

private:
    void takeList(const QJsonArray &dataArray, int index, bool isEnableEdit, const QString &requester,
        const QSharedPointer<OpaqueCommonPod> &context);
    void onFilesInfo(const KvoNetworkResult &result);
    void refuseList(const QString &reason);
    void keepFilesInfo(const QJsonArray &files); // the service's records
    void dropBlockedPictures();

    enum Attempt { First, BoardFetchedAnew, WithoutBoard };
    void fetchBoard(const std::function<void()> &then, Attempt attempt);
    void fetchPicture(const QString &boardFile, const std::function<void()> &then, Attempt attempt);
    void onDamagedBoard(const QString &boardFile, const std::function<void()> &then, Attempt attempt);
    quint64 sid() const;

    void responseHomeworkFile(const QString &fileId); // opens it for the class
    void openHomeworkFile(const KvoNetworkResult &result);

    PictureFetcher *const m_fetcher;
    AttachedFiles *const m_files; // of the current picture
    QJsonArray m_dataArray;
    int m_listNumber = 0; // answers for an earlier list are dropped
    QString m_requester;
    QSharedPointer<OpaqueCommonPod> m_context; // of the page's request
    quint64 m_schoolId = 0;
    quint64 m_homeworkId = 0;
};
