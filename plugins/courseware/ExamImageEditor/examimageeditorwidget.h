#pragma once

#include "imagewindows/imageeditorbase.h"

#include <KvoCommon/examuploadobject.h>

class OpaqueCommonPod;
class PictureFetcher;
class PreparedPicture;

// The pictures with which a pupil answered a question of an exam, on which a teacher writes. What was saved
// is reported when the window closes.
class ExamImageEditorWidget final : public ImageEditorBase
{
    Q_OBJECT

public:
    // inClassroom: shared with the class; reloadImages() decides it anew. context: see there.
    ExamImageEditorWidget(bool inClassroom, QWidget *parent, const QSharedPointer<OpaqueCommonPod> &context);

    // skipShow: the caller shows the window.
    void applyFileInfoAndShow(
        const QString &fileId, const QString &fileName, const QRect &area, bool skipShow);
    // {"examId", "questionId", "examStage", "index", "list"}: a list of addresses, or of objects with a
    // "url" and, where somebody has written on the picture, the pupil's own as its "source": others may turn
    // to it before the saved one was read. Stage 1 is shared with the class. What was drawn on an
    // earlier list is saved first. requester: the file id of the window whose page asks for the pictures and
    // gets the report. context: its first value names pupil and exam as a JSON object, its second comes back
    // with the report. It may be null.
    void reloadImages(const QString &examJson, bool enableEdit, bool, const QString &requester = {},
        const QSharedPointer<OpaqueCommonPod> &context = {});
    QString requester() const override { return m_exam.requester; }
    static QString addressOf(const QJsonValue &image); // of that list

    void showCloseImageFirstNotice(bool isFromBuffer);
    void setAuthority(bool authority) override;
    void setFilename(QString name) override; // all have the same title

signals:
    // See ExamUploadObject for the report.
    void signalCommitExamEditImgsInfo(QJsonObject report, QSharedPointer<OpaqueCommonPod> bridgeContext);
    void signalUploadFileResourceFinish(bool isSuccess, ImageInfo dataObject);

protected:
    QStringList identifyingKeys() const override;
    void handBack() override { report(); }
    QJsonObject request() const override;
    void takeUp(const QJsonObject &request, int index) override;
    void downloadFileResource(std::function<void()> then) override;
    void uploadFileResource(std::function<void(bool isSaved)> finished) override;
    void onLeaving(QMessageBox::StandardButton answer) override;
    QStringList versions(const QJsonObject &record) const override;
    bool isMarked(const QJsonObject &record) const override { return record.contains(SavedKey); }
    QString entrancePage() const override;
    QMap<QString, QVariant> trackIds() const override;
    void keepWork() override;

private:
    // The addresses of a picture. That below the strokes gives its board the name. The others are in its
    // record only where they differ from that one.
    static constexpr QLatin1String BelowKey{"url"};
    static constexpr QLatin1String GivenKey{"given"}; // by which the page knows it
    static constexpr QLatin1String SavedKey{"saved"}; // as it was saved last: with its board within
    static QString addressIn(const QJsonObject &record, QLatin1String key);

    // The present server has a picture, whichever its address names.
    static QString pathOf(const QString &address);
    QJsonObject recordOf(int index, const QString &below, const QString &given, const QString &saved) const;
    void noteSaved(int index, const QString &url);
    void takeList(const QJsonObject &exam, bool enableEdit);
    void takeContext(const QSharedPointer<OpaqueCommonPod> &context);
    QJsonObject withBelow(const QString &picture) const; // the current record
    // found: the current record with what lies below the strokes.
    using Found = std::function<void(const QString &error, const QJsonObject &found, const Picture &saved)>;
    void fetchSaved(const Found &then);
    void fetchBelow(const QJsonObject &found, Picture picture, const std::function<void()> &then);
    void layOn(const QJsonObject &found);
    void send(const std::shared_ptr<PreparedPicture> &files,
        const std::function<void(const QString &url)> &sent,
        const std::function<void(const QString &error)> &failed);
    void report();
    void lendTools();

    struct Exam
    {
        QJsonObject given; // by the page
        QString requester;
        QSharedPointer<OpaqueCommonPod> bridgeContext;
        int businessType = 0;
        int id = 0;
        int question = 0;
        QStringList imageKeys; // one for each record
        QStringList wholeBoards; // on which the class has all that was saved, whatever the file carries
        QStringList editedImageKeys;
        ExamUploadObject uploads;
    };

    PictureFetcher *const m_fetcher;
    Exam m_exam;
    bool m_hasTools = false;
};
