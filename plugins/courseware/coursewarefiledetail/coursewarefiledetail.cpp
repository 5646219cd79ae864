#include "coursewarefiledetail.h"

#include <KvoBase/webproxyerror.h>

#include <QTimer>

#include <algorithm>

namespace {

constexpr int RetryDelayMs = 1000;

// Where a cloud-disk file comes from. A reference names the source of the file it points to in the same
// numbers.
enum Source {
    AuthorisedResource = 2,
    MavoDesk = 5,
    Reference = 6,
    SharedReference = 7,
    OrganisationDisk = 8,
    OwnDisk = 1,
};

int referenceTypeOf(const FileKey &key)
{
    return key.previewParams ? key.previewParams->referenceType : 0;
}

// The source of the file itself, also behind a reference.
int effectiveSource(const FileKey &key)
{
    return key.sourceKind == Reference ? referenceTypeOf(key) : key.sourceKind;
}

bool isSharedReference(const FileKey &key)
{
    return key.sourceKind == Reference
        && (referenceTypeOf(key) == Reference || referenceTypeOf(key) == SharedReference);
}

bool belongsToRecentlyOpened(const FileKey &key)
{
    if (key.kind == FileKey::SharedFile)
        return true;
    if (key.kind != FileKey::CloudFile)
        return false;
    if (key.sourceKind == AuthorisedResource)
        return key.previewParams && key.previewParams->addRecent != 0;
    return key.sourceKind == OwnDisk || key.sourceKind == Reference || key.sourceKind == OrganisationDisk;
}

QString userTextOf(const FileKey &key, const FileDetail &detail)
{
    return key.kind == FileKey::CloudFile
        ? WebProxyError::convertGetTransFilesError(detail.networkError, detail.errorNo, detail.errorString)
        : WebProxyError::convertGetSharedFilesError(detail.networkError, detail.errorNo, detail.errorString);
}

} // namespace

// What opens a file of one type.
struct CoursewareFileDetail::Type
{
    enum Where { Everywhere, InClassOnly };

    const char *tag;
    Where where;
    std::function<void(CoursewareFileDetail *, const Resolved &)> parse;
};

const QVector<CoursewareFileDetail::Type> &CoursewareFileDetail::types()
{
    using Self = CoursewareFileDetail;
    const auto deck = [](PlayerKind kind) {
        return [kind](Self *self, const Resolved &file) { self->parsePptFile(file, kind); };
    };
    const auto content = [](void (Self::*signal)(FileKey, QString)) {
        return [signal](Self *self, const Resolved &file) { self->parseContent(file, signal); };
    };
    const auto url = [](void (Self::*signal)(FileKey, QString), QStringList outputs) {
        return [signal, outputs](Self *self, const Resolved &file) {
            emit(self->*signal)(file.key, file.urlOf(file.firstOutput(outputs)));
        };
    };
    const auto nothing = [](Self *, const Resolved &) {};

    static const QVector<Type> table = {
        {"kvo-image", Type::Everywhere, &Self::parseImageFile},
        {"kvo-edb", Type::Everywhere, &Self::parseEdbFile}, {"kvo-ppt", Type::Everywhere, deck(PlainDeck)},
        {"kvo-pdf", Type::Everywhere, &Self::parsePdfFile},
        {"kvo-doc", Type::Everywhere, &Self::parseConvertedPdf},
        {"kvo-text", Type::Everywhere, &Self::parseTextFile},
        {"kvo-edoc", Type::Everywhere, &Self::parseDocumentFile},
        {"kvo-audio", Type::Everywhere, &Self::parseAudioFile},
        {"kvo-video", Type::Everywhere, &Self::parseVideoFile},
        {"kvo-xls", Type::Everywhere, &Self::parseExcelFile},
        {"kvo-ppt-i10", Type::Everywhere, deck(DeckV10)},
        {"kvo-epub", Type::Everywhere, &Self::parseConvertedPdf},
        {"kvo-ppt-ippt", Type::Everywhere, deck(Ippt)}, {"kvo-emp4", Type::Everywhere, &Self::parseVideoFile},
        {"kvo-eppt", Type::Everywhere, &Self::parseEpptFile},
        {"kvo-edpx", Type::Everywhere, url(&Self::signalEdpxFile, {"NOOP", "SHRINK"})},
        {"kvo-egame", Type::Everywhere, url(&Self::signalEgameFile, {"SIZELIMITED"})},
        {"kvo-edu", Type::Everywhere, content(&Self::signalEdurlFile)},
        {"kvo-edx", Type::Everywhere, content(&Self::signalEdxFile)},
        {"kvo-eda", Type::InClassOnly, &Self::parseEdaFile},
        {"kvo-edv", Type::InClassOnly, content(&Self::signalEdvFile)},
        {"kvo-edt", Type::InClassOnly, url(&Self::signalEdtFile, {"VALIDATION"})},
        {"kvo-sgf", Type::InClassOnly, &Self::parseSgfFile},
        {"kvo-fen", Type::InClassOnly, &Self::parseSgfFile},
        {"kvo-pgn", Type::InClassOnly, &Self::parseSgfFile},
        {"kvo-edlink", Type::InClassOnly, nothing}, // links open as text files
    };
    return table;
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
        if (detail.isOk())
            emit signalOpenShareEdocFile(fileKey, detail.detail, detail.path);
        else
            emit signalFileError(fileKey, detail.networkError, detail.errorNo, userTextOf(fileKey, detail));
    };

    if (effectiveSource(fileKey) == OrganisationDisk)
        requestOrgFileInfo(fileKey, callback);
    else if (fileKey.sourceKind != Reference)
        requestTranscodedDetail(fileKey, 0, false, WithLogin, callback);
    else if (referenceTypeOf(fileKey) == Reference)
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

void CoursewareFileDetail::requestDetail(const FileKey &key, Login login, const FileDetailCallback &callback)
{
    if (key.kind == FileKey::AppendixFile)
        requestAppendixFileInfo(key, callback);
    else if (key.kind != FileKey::CloudFile)
        requestSharedDetail(key, login, callback);
    else if (effectiveSource(key) == MavoDesk)
        requestMavoDeskFileInfo(key, callback);
    else if (effectiveSource(key) == OrganisationDisk)
        requestOrgFileInfo(key, callback);
    else if (isSharedReference(key))
        requestSharedDetail(key, WithLogin, callback);
    else if (key.sourceKind == Reference && login == WithoutLogin)
        requestSharedDetail(key, WithoutLogin, callback);
    else
        requestTranscodedDetail(key, key.sourceKind, m_isClassroom, login, callback);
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
    QJsonObject record = jsonObjectFromString(detail.detail);
    key.fileType = textOf(record, QStringLiteral("kvoFileType"));
    key.sourceId = numberOf(record, QStringLiteral("sourceId"));
    key.fileSize = static_cast<qint32>(record.value(QStringLiteral("fileSize")).toVariant().toLongLong());

    const bool readsOuterRecord
        = key.fileType == QLatin1String("kvo-eppt") || key.fileType == QLatin1String("kvo-edoc");
    if (!readsOuterRecord && record.contains(QStringLiteral("output")))
        record = record.value(QStringLiteral("output")).toObject();

    const auto type = std::find_if(types().begin(), types().end(), [&](const Type &candidate) {
        return key.fileType == QLatin1String(candidate.tag)
            && (m_isClassroom || candidate.where == Type::Everywhere);
    });
    if (type == types().end()) {
        emit signalNotSupport(key, key.fileType);
        return;
    }

    // Whoever hears a signal may delete the resolver.
    const QPointer<CoursewareFileDetail> self = this;
    emit signalSupport(key, key.fileType);
    if (self)
        type->parse(this, {key, detail.path, record, detail.foul, detail.replaceUrl});
    if (self && belongsToRecentlyOpened(key))
        addRecentOpen(key);
}
