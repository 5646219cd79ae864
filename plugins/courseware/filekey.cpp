/*
 * Tells opened files apart and says where they come from. The ordering rests on isSourceForm(),
 * which picks the id that names the file, and comesFrom() looks through a reference by way of the
 * preview parameters. Two keys are the same file when neither sorts before the other.
 */
#include "filekey.h"

#include <tuple>

FileKey::FileKey(qint32 kind, quint64 userFileId, quint64 ownerUid, quint64 fileOwnerUid, bool allowOperate,
    bool isClassFile, quint64 courseId, qint32 sourceKind, QWidget *parentWidget, bool homeworkFlag,
    qint32 shareFlag, qint32 createEppt, quint64 sourceId, qint32 fileSize, const QString &extraText1,
    const QString &extraText2, const QString &fileName, const QString &fileType,
    QSharedPointer<FilePreviewParamPod> previewParams)
    : kind(kind)
    , userFileId(userFileId)
    , ownerUid(ownerUid)
    , fileOwnerUid(fileOwnerUid)
    , allowOperate(allowOperate)
    , isClassFile(isClassFile)
    , courseId(courseId)
    , sourceKind(sourceKind)
    , parentWidget(parentWidget)
    , homeworkFlag(homeworkFlag)
    , shareFlag(shareFlag)
    , createEppt(createEppt)
    , sourceId(sourceId)
    , fileSize(fileSize)
    , extraText1(extraText1)
    , extraText2(extraText2)
    , fileName(fileName)
    , fileType(fileType)
    , previewParams(std::move(previewParams))
{ }

bool FileKey::isSourceForm() const
{
    return sourceKind == MavoDesk || kind == AppendixFile || kind == LocalFile;
}

int FileKey::referenceSourceKind() const
{
    // A reference without preview parameters gives 0, like a file that is none.
    return sourceKind == Reference && previewParams ? previewParams->referenceSourceKind : 0;
}

bool FileKey::comesFrom(Source source) const
{
    return sourceKind == source || referenceSourceKind() == source;
}

bool FileKey::operator<(const FileKey &other) const
{
    const auto order = [](const FileKey &key) {
        const bool sourceForm = key.isSourceForm();
        // The form stands before the id, so a userFileId of 7 never equals a sourceId of 7. In
        // source form, a different userFileId makes no difference.
        return std::make_tuple(
            key.kind, sourceForm, sourceForm ? key.sourceId : key.userFileId, key.ownerUid);
    };
    return order(*this) < order(other);
}

quint64 userFileIdOf(const QString &windowFileId)
{
    // "12-3" gives 12, and so does "12"; "abc-3" gives 0.
    return windowFileId.section(QLatin1Char('-'), 0, 0).toULongLong();
}
