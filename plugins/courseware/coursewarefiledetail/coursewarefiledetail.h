#pragma once

#include "common/playerkind.h"
#include "filedetail.h"
#include "filekey.h"

#include <QJsonObject>
#include <QObject>
#include <QSharedPointer>
#include <QSize>
#include <QVariant>

class OpaqueCommonPod;
struct M3u8Info;

// Finds out what a cloud file is: asks the cloud for its detail and answers with exactly one signal, a typed
// one that carries what the file's window needs, signalNotSupport or signalFileError. Several files may be
// under way at once; deleting the resolver drops them.
class CoursewareFileDetail : public QObject
{
    Q_OBJECT

public:
    // In class more types open than in a preview. The context comes back with document and audio files.
    CoursewareFileDetail(QObject *parent, bool isClassroom, QSharedPointer<OpaqueCommonPod> context);

    // In class, or in previews, files of this type lead to signalOtherFile() with the first of these outputs
    // that they have.
    static bool addType(const QString &fileType, const QStringList &outputs, bool isClassroom);

public slots:
    // retry: how often a failed request is sent again, each time after a second.
    void openFile(FileKey fileKey, int retry = 1);
    void openFileWithoutLogin(FileKey fileKey, int retry = 1); // for the client
    // Needs no request: the homework record brings the detail along.
    void openHomeworkFile(FileKey fileKey, QString transitionFiles, QString transitionData);
    // Answers with signalOpenShareEdocFile or signalFileError.
    void openShareEdocFile(FileKey fileKey);
    // Goes on with a detail that was asked for elsewhere. An error text becomes the user's.
    void onGetFileDetail(FileKey fileKey, qulonglong fileOwner, QString path, QString detail,
        int networkError, int errorNo, QString &errorString, bool bFoul, QString replaceUrl);

signals:
    void signalImageFile(FileKey fileKey, QString imageUrl);
    void signalEdbFile(FileKey fileKey, QString edbUrl);
    void signalH5pptFile(FileKey fileKey, QString url, QSize size, int totalPage);
    void signalH5pptV10File(FileKey fileKey, QString url, QSize size, int totalPage);
    void signalH5IpptFile(FileKey filekey, QString url, QSize size, int totalPage, QString version);
    void signalH5EpptFile(FileKey filekey, QString url, QSize size, QString fileKeys);
    void signalVideoFile(FileKey fileKey, QString fileUrl, QString thumbnailUrl, QSize resolution,
        QString m3u8Url, QVariant m3u8Info);
    void signalAudioFile(FileKey fileKey, QString fileUrl, QSharedPointer<OpaqueCommonPod> pod);
    void signalPdfFile(FileKey fileKey, QString pdfFileUrl, QSharedPointer<OpaqueCommonPod> pod);
    void signalTextFile(FileKey fileKey, QString textFileUrl);
    void signalEgameFile(FileKey fileKey, QString egameFileUrl);
    // errNo 1: the member may open the document.
    void signalDocumentFile(
        FileKey fileKey, QJsonObject obj, QString path, qulonglong sourceId, qulonglong authorUid, int errNo);
    void signalExcelFile(FileKey fileKey, QString fileUrl);
    void signalEdaFile(FileKey fileKey, QString edaId, QString checkSum, QString edaid_v2);
    void signalEdurlFile(FileKey fileKey, QString content);
    void signalEdxFile(FileKey fileKey, QString content);
    void signalEdtFile(FileKey fileKey, QString edtFileUrl);
    void signalEdvFile(FileKey fileKey, QString content);
    void signalSgfFile(FileKey fileKey, QString confType, QString type, QString fileUrl);
    void signalEdlinkFile(FileKey fileKey, QString url);
    // The type is known and supported; the typed signal follows.
    void signalSupport(FileKey fileKey, QString fileType);
    void signalFileError(FileKey fileKey, int networkError, int errorNo, QString errorString);
    void signalNotSupport(FileKey fileKey, QString fileType);
    void signalOpenShareEdocFile(FileKey fileKey, QString detail, QString path);
    void signalEdpxFile(FileKey fileKey, QString url);
    void signalOtherFile(FileKey fileKey, QString url); // of a type that was added

private:
    // One file on its way from its detail to its signal.
    struct Resolved
    {
        FileKey key;
        QString path;
        QJsonObject outputs; // by name of the conversion, each with its paths and values
        bool foul;
        QString replaceUrl; // of a foul picture

        QString urlOf(const QString &output, const QString &member = QStringLiteral("path")) const;
        QString firstOutput(const QStringList &names) const; // empty: there is none
        QJsonObject output(const QString &name) const { return outputs.value(name).toObject(); }
    };
    struct FileType
    {
        std::function<void(CoursewareFileDetail *, const Resolved &)> parse; // null: can't be opened here
        QStringList needs; // one of these outputs
    };
    FileType typeOf(const QString &fileType) const;

    enum Login { WithLogin, WithoutLogin };

    void requestDetail(const FileKey &key, Login login, const FileDetailCallback &callback);
    void requestSharedDetail(const FileKey &key, Login login, const FileDetailCallback &callback);
    void requestTranscodedDetail(
        const FileKey &key, int sourceKind, bool inClass, Login login, const FileDetailCallback &callback);
    void requestMavoDeskFileInfo(const FileKey &key, const FileDetailCallback &callback);
    void requestAppendixFileInfo(const FileKey &key, const FileDetailCallback &callback);
    void requestOrgFileInfo(const FileKey &key, const FileDetailCallback &callback);
    void requestFileInfo(const QString &path, QMap<QString, QVariant> params, const char *convertingText,
        const FileDetailCallback &callback);

    void openWithRetry(const FileKey &key, Login login, int retry);
    void dispatch(FileKey key, const FileDetail &detail);
    void parseFileDetail(FileKey key, const FileDetail &detail);

    void parsePdfFile(const Resolved &file);
    void parseConvertedPdf(const Resolved &file);
    void parseTextFile(const Resolved &file);
    void parseDocumentFile(const Resolved &file);
    void parseExcelFile(const Resolved &file);
    void parsePptFile(const Resolved &file, PlayerKind kind);
    void parseEpptFile(const Resolved &file);
    void parseVideoFile(const Resolved &file);
    void requestVideoAccess(
        const FileKey &key, const QString &playlistUrl, std::function<void(const M3u8Info &)> granted);
    void parseAudioFile(const Resolved &file);
    void parseImageFile(const Resolved &file);
    void parseEdbFile(const Resolved &file);
    void parseEdaFile(const Resolved &file);
    void parseSgfFile(const Resolved &file);
    void parseContent(const Resolved &file, void (CoursewareFileDetail::*signal)(FileKey, QString));

    const bool m_isClassroom;
    const QSharedPointer<OpaqueCommonPod> m_context;
};
