#pragma once

#include "clouduploadpathprefixpod.h"

#include <KvoBase/contentversion.h>

#include <QFuture>
#include <QJsonObject>
#include <QPixmap>
#include <QSharedPointer>

#include <functional>

// What is saved in class is for the class, else for its user alone.
enum class SavedFrom { Class, Home };

// Of a new file: it tells the cloud whose it is.
struct FileOrigin
{
    // Another file of the cloud: its id there, or its path where no more is known of it; "0": none. A
    // teacher's version of a student's is the student's.
    QString madeOf = {};
    // Which the whole class has drawn on, and BoardAmount::time there: "1a2b.17"; empty: it is none.
    QString classBoard = {};
    SavedFrom from = SavedFrom::Home;
};

// Sends files to the cloud, from any thread. Each may be gone once the call has returned, which fills in the
// id of its task; each is answered once, on the GUI thread and never inside the call, also when nothing was
// reached. errorNo 1 is success, and errorString tells the user why else. Answers come whoever is gone: hold
// a QPointer.
class FileUploadManager final
{
public:
    using Prefix = QSharedPointer<CloudUploadPathPrefixPod>;
    using Progress = std::function<void(quint64 sent, quint64 total)>;

    static FileUploadManager *instance();

    // A new file of the user's cloud disk, of a school's (sid) or of a class (courseId). Its name may be
    // taken: the answer has the one that it got. requestId: of a file that waits beyond the program's end,
    // the same each time.
    using NewFileAnswer = std::function<void(const QString &taskId, int networkError, int errorNo,
        quint64 userFileId, const QString &fileName, const QString &errorString)>;
    bool requestUploadFile(QString &taskId, const QString &localPath, const QString &fileName,
        quint64 folderId, quint64 sid, const Prefix &prefix, const NewFileAnswer &answer,
        const Progress &progress = nullptr, quint64 courseId = 0, const QString &requestId = {},
        const FileOrigin &origin = {});

    void cancelUpload(const QString &taskId); // on the GUI thread; it is answered as a failure

    // Replace the content of a file of the cloud disk, or of an organisation's, which keeps its id. With a
    // base, any other content than that stays: see WebProxyError::isOutdated(). What arrives is the next
    // base.
    using EditAnswer = std::function<void(
        const QString &taskId, int networkError, int errorNo, const QString &errorString)>;
    bool requestEditFileOnline(QString &taskId, quint64 userFileId, quint64 courseId,
        const QString &localPath, int sourceKind, quint64 folderId, quint64 sid, const EditAnswer &answer,
        const BaseVersions &base = {});
    bool requestOrgEditFileOnline(QString &taskId, quint64 userFileId, quint64 courseId,
        const QString &localPath, int sourceKind, quint64 folderId, quint64 sid, const EditAnswer &answer,
        const BaseVersions &base = {});
    using EditAnswer1
        = std::function<void(int networkError, int errorNo, quint64 userFileId, const QString &errorString)>;
    bool requestEditFileOnline1(QString &taskId, quint64 userFileId, quint64 courseId,
        const QString &localPath, int sourceKind, quint64 folderId, quint64 sid, const EditAnswer1 &answer,
        const BaseVersions &base = {}, SavedFrom from = SavedFrom::Home);

    // data: "imageUrl", without the server.
    using ExamAnswer = std::function<void(const QString &taskId, const QJsonObject &data, int networkError,
        int errorNo, const QString &errorString)>;
    bool requestUploadExamFile(
        QString &taskId, const QString &localPath, const ExamAnswer &answer, const Prefix &prefix, int, bool);

    // The picture's address, or canceled.
    QFuture<QString> uploadBlackboardPicture(const QPixmap &picture);

private:
    FileUploadManager() = default;
};
