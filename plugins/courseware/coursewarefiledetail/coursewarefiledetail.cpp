#include "coursewarefiledetail.h"

#include "common/recentopen.h"

#include <KvoBase/webproxyerror.h>

#include <QHash>
#include <QPointer>
#include <QTimer>

#include <algorithm>

namespace {

constexpr int RetryDelayMs = 1000;

QString userTextOf(const FileKey &key, const FileDetail &detail)
{
    return key.kind == FileKey::CloudFile
        ? WebProxyError::convertGetTransFilesError(detail.networkError, detail.errorNo, detail.errorString)
        : WebProxyError::convertGetSharedFilesError(detail.networkError, detail.errorNo, detail.errorString);
}

// What can be shown of each, the best first. Filled while the libraries load.
QHash<QString, QStringList> &addedTypes(bool isClassroom)
{
    static QHash<QString, QStringList> inClass, outside;
    return isClassroom ? inClass : outside;
}

} // namespace

bool CoursewareFileDetail::addType(const QString &fileType, const QStringList &outputs, bool isClassroom)
{
    addedTypes(isClassroom).insert(fileType, outputs);
    return true;
}

CoursewareFileDetail::FileType CoursewareFileDetail::typeOf(const QString &fileType) const
{
    using Self = CoursewareFileDetail;
    const auto deck = [](PlayerKind kind) {
        return [kind](Self *self, const Resolved &file) { self->parsePptFile(file, kind); };
    };
    const auto content = [](void (Self::*signal)(FileKey, QString)) {
        return [signal](Self *self, const Resolved &file) { self->parseContent(file, signal); };
    };
    const auto url = [](void (Self::*signal)(FileKey, QString), const QStringList &outputs) {
        return FileType{[signal, outputs](Self *self, const Resolved &file) {
                            emit(self->*signal)(file.key, file.urlOf(file.firstOutput(outputs)));
                        },
            outputs};
    };

    static const QHash<QString, FileType> everywhere = {
        {"kvo-image", {&Self::parseImageFile, {"IMAGE"}}},
        {"kvo-edb", {&Self::parseEdbFile, {"MIGRATION"}}},
        {"kvo-ppt", {deck(PlainDeck), {"HTML5"}}},
        {"kvo-pdf", {&Self::parsePdfFile, {"NOOP", "SHRINK"}}},
        {"kvo-doc", {&Self::parseConvertedPdf, {"PDF"}}},
        {"kvo-text", {&Self::parseTextFile, {"SIZELIMITED"}}},
        {"kvo-edoc", {&Self::parseDocumentFile, {}}},
        {"kvo-audio", {&Self::parseAudioFile, {"AAC96K", "MP396K"}}},
        {"kvo-video", {&Self::parseVideoFile, {"V360P", "v360p"}}},
        {"kvo-xls", {&Self::parseExcelFile, {"HTML5"}}},
        {"kvo-ppt-i10", {deck(DeckV10), {"HTML5"}}},
        {"kvo-epub", {&Self::parseConvertedPdf, {"PDF"}}},
        {"kvo-ppt-ippt", {deck(IpptDeck), {"HTML5"}}},
        {"kvo-emp4", {&Self::parseVideoFile, {"V360P", "v360p"}}},
        {"kvo-eppt", {&Self::parseEpptFile, {"HTML5"}}},
        {"kvo-egame", url(&Self::signalEgameFile, {"SIZELIMITED"})},
        {"kvo-edu", {content(&Self::signalEdurlFile), {"NAN"}}},
        {"kvo-edx", {content(&Self::signalEdxFile), {"NAN"}}},
    };
    static const QHash<QString, FileType> inClassOnly = {
        {"kvo-edpx", url(&Self::signalEdpxFile, {"NOOP", "SHRINK"})},
        {"kvo-eda", {&Self::parseEdaFile, {"NAN"}}},
        {"kvo-edv", {content(&Self::signalEdvFile), {"NAN"}}},
        {"kvo-edt", url(&Self::signalEdtFile, {"VALIDATION"})},
        {"kvo-sgf", {&Self::parseSgfFile, {"NOOP"}}},
        {"kvo-fen", {&Self::parseSgfFile, {"NOOP"}}},
        {"kvo-pgn", {&Self::parseSgfFile, {"NOOP"}}},
    };
    const QHash<QString, QStringList> &added = addedTypes(m_isClassroom);
    if (added.contains(fileType))
        return url(&Self::signalOtherFile, added.value(fileType));
    if (!m_isClassroom)
        return everywhere.value(fileType);
    return everywhere.value(fileType, inClassOnly.value(fileType));
}

CoursewareFileDetail::CoursewareFileDetail(
    QObject *parent, bool isClassroom, QSharedPointer<OpaqueCommonPod> context)
    : QObject(parent)
    , m_isClassroom(isClassroom)
    , m_context(std::move(context))
{ }

void CoursewareFileDetail::openFile(FileKey fileKey, int retry)
{
    openWithRetry(fileKey, WithLogin, retry);
}

void CoursewareFileDetail::openFileWithoutLogin(FileKey fileKey, int retry)
{
    openWithRetry(fileKey, WithoutLogin, retry);
}

void CoursewareFileDetail::openHomeworkFile(FileKey fileKey, QString transitionFiles, QString transitionData)
{
    FileDetail detail;
    detail.path = transitionFiles;
    detail.detail = transitionData;
    parseFileDetail(fileKey, detail);
}

void CoursewareFileDetail::openShareEdocFile(FileKey fileKey)
{
    if (fileKey.kind != FileKey::CloudFile)
        return;

    const FileDetailCallback callback = [this, fileKey](const FileDetail &detail) {
        qInfo() << "openShareEdocFile" << fileKey.userFileId << detail.foul
                << withoutQueries(detail.replaceUrl);
        if (detail.isOk())
            emit signalOpenShareEdocFile(fileKey, detail.detail, detail.path);
        else
            emit signalFileError(fileKey, detail.networkError, detail.errorNo, userTextOf(fileKey, detail));
    };

    if (fileKey.comesFrom(FileKey::OrganisationDisk))
        requestOrgFileInfo(fileKey, callback);
    else if (fileKey.sourceKind != FileKey::Reference)
        requestTranscodedDetail(fileKey, 0, false, WithLogin, callback);
    else if (fileKey.referenceSourceKind() == FileKey::SharedFileReference)
        requestSharedDetail(fileKey, WithLogin, callback);
    else
        requestTranscodedDetail(fileKey, fileKey.sourceKind, m_isClassroom, WithLogin, callback);
}

void CoursewareFileDetail::openWithRetry(const FileKey &key, Login login, int retry)
{
    requestDetail(key, login, [this, key, login, retry](const FileDetail &detail) {
        if (detail.isOk() || retry < 1) {
            dispatch(key, detail);
            return;
        }
        QTimer::singleShot(RetryDelayMs, this, [this, key, login, retry] {
            qInfo() << "openFile retrying" << key.userFileId << key.sourceKind << retry - 1;
            openWithRetry(key, login, retry - 1);
        });
    });
}

void CoursewareFileDetail::onGetFileDetail(FileKey fileKey, qulonglong fileOwner, QString path,
    QString detail, int networkError, int errorNo, QString &errorString, bool bFoul, QString replaceUrl)
{
    FileDetail answer{fileOwner, path, detail, networkError, errorNo, errorString, bFoul, replaceUrl};
    if (!answer.isOk())
        answer.errorString = errorString = userTextOf(fileKey, answer);
    dispatch(fileKey, answer);
}

void CoursewareFileDetail::dispatch(FileKey key, const FileDetail &detail)
{
    key.fileOwnerUid = detail.fileOwner;
    if (detail.isOk())
        parseFileDetail(key, detail);
    else
        emit signalFileError(key, detail.networkError, detail.errorNo, userTextOf(key, detail));
}

void CoursewareFileDetail::parseFileDetail(FileKey key, const FileDetail &detail)
{
    const QJsonObject record = jsonObjectFromString(detail.detail);
    key.fileType = textOf(record, QStringLiteral("kvoFileType"));
    if (!key.isSourceForm()) // else that id is the file's name
        key.sourceId = numberOf(record, QStringLiteral("sourceId"));
    if (key.fileName.isEmpty()) // the client knew the file's number only
        key.fileName = textOf(record, QStringLiteral("fileName"));
    key.fileSize = static_cast<qint32>(record.value(QStringLiteral("fileSize")).toVariant().toLongLong());

    const QString output = QStringLiteral("output");
    const QJsonObject outputs = record.contains(output) ? record.value(output).toObject() : record;
    const FileType type = typeOf(key.fileType);
    const bool isReplaced = detail.foul && key.fileType == QLatin1String("kvo-image");
    const bool isComplete = type.needs.isEmpty() || isReplaced
        || std::any_of(type.needs.cbegin(), type.needs.cend(),
            [&outputs](const QString &name) { return outputs.contains(name); });
    if (!type.parse || !isComplete) {
        qWarning() << "no viewer for" << key.fileType << "with" << outputs.keys();
        emit signalNotSupport(key, key.fileType);
        return;
    }

    // Whoever hears a signal may delete the resolver.
    const QPointer<CoursewareFileDetail> self = this;
    emit signalSupport(key, key.fileType);
    if (!self)
        return;
    const bool readsOuterRecord
        = key.fileType == QLatin1String("kvo-eppt") || key.fileType == QLatin1String("kvo-edoc");
    type.parse(this, {key, detail.path, readsOuterRecord ? record : outputs, detail.foul, detail.replaceUrl});
    if (belongsToRecentlyOpened(key))
        reportRecentOpen(key, key.previewParams ? key.previewParams->orgFileAuth : 0);
}
