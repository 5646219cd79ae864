#pragma once

#include "imagewindows/imageeditorframe.h"

#include <KvoCommon/examuploadobject.h>

class OpaqueCommonPod;
class PictureFetcher;
class PreparedPicture;

// The pictures with which a pupil answered a question of an exam, on which a teacher writes. What was saved
// is reported when the window closes.
class ExamImageEditorWidget final : public ImageEditorFrame
{
    Q_OBJECT

public:
    // inClassroom: shared with the class; reloadImages() decides it anew. context: its first value names
    // pupil and exam as a JSON object, its second comes back with the report. It may be null.
    ExamImageEditorWidget(bool inClassroom, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context);

    // skipShow: whoever opens the window shows it himself.
    void applyFileInfoAndShow(
        const QString &fileId, const QString &fileName, const QRect &area, bool skipShow);
    // {"examId", "questionId", "examStage", "index", "list"}: a list of addresses, or of objects with a
    // "url". Stage 1 is shared with the class. What was drawn on an earlier list is saved first.
    void reloadImages(const QString &examJson, bool enableEdit, bool);

    void showCloseImageFirstNotice(bool isFromBuffer);
    void setAuthority(bool authority) override;
    void setFilename(QString name) override; // all have the same title

signals:
    // See ExamUploadObject for the report.
    void signalCommitExamEditImgsInfo(QJsonObject report, QSharedPointer<OpaqueCommonPod> bridgeContext);

protected:
    QStringList identifyingKeys() const override;
    void downloadFileResource(std::function<void()> then) override;
    void uploadFileResource(std::function<void(bool isSaved)> finished) override;
    void onLeaving(QMessageBox::StandardButton answer) override;
    void beforeClose() override { report(); }
    QString entrancePage() const override;
    QMap<QString, QVariant> trackIds() const override;
    void closeEvent(QCloseEvent *event) override;

private:
    void takeList(const QJsonObject &exam, bool enableEdit);
    void send(const std::shared_ptr<PreparedPicture> &files,
        const std::function<void(const QString &url)> &sent,
        const std::function<void(const QString &error)> &failed);
    void report();

    PictureFetcher *const m_fetcher;
    QSharedPointer<OpaqueCommonPod> m_bridgeContext;
    int m_businessType = 3;
    int m_examId = 0;
    int m_questionId = 0;
    QStringList m_imageKeys; // one for each record
    // By board and address. The board files are only kept here, also while another list shows.
    QMap<QString, std::shared_ptr<PreparedPicture>> m_saved;
    QStringList m_editedImageKeys;
    ExamUploadObject m_uploads;
};
