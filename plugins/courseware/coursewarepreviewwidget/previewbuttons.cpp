/*
 * Decides from a file's origin, its suffix and the client's word which buttons a preview offers.
 * The constructor fills in all flags for the general case, replaces them for files of the
 * organisation disk by what its permissions allow, and last takes away what the suffix rules out.
 * Later steps override earlier ones, so their order counts.
 */
#include "previewbuttons.h"

#include <KvoUtils/kvoutils.h>

#include <QStringList>

namespace {

// Somebody else's file, which the user may take over.
bool isForeign(const FileKey &key)
{
    switch (key.kind) {
    case FileKey::SharedFile:
    case FileKey::HomeworkFile:
    case FileKey::AppendixFile:
        return true;
    default:
        return key.isClassFile || key.comesFrom(FileKey::AuthorisedResource)
            || key.comesFrom(FileKey::ResourceCentre)
            || key.referenceSourceKind() == FileKey::SharedFileReference;
    }
}

bool isConvertible(const QString &suffix)
{
    static const QStringList suffixes{"doc", "docx", "ppt", "pptx", "pptm"};
    return suffixes.contains(suffix);
}

} // namespace

PreviewButtons::PreviewButtons(const FileKey &key, const QString &suffix, bool canShare)
{
    // A class file can be shared and downloaded even when canShare is false. It still can't be
    // converted, as isForeign() is true for it.
    const bool isFree = canShare || key.isClassFile;
    const bool isOnlineDocument = suffix == QLatin1String("edoc");
    const bool isResource
        = key.sourceKind == FileKey::AuthorisedResource || key.sourceKind == FileKey::ResourceCentre;

    share = isFree;
    download = isFree;
    saveToCloud = isFree && key.sourceKind != FileKey::OwnDisk && isForeign(key) && !isOnlineDocument;
    print = isFree && (!isResource || isOnlineDocument) && key.kind != FileKey::AppendixFile;
    convert = canShare && !isForeign(key);

    // From here canShare no longer counts: the permissions alone decide, except that a foreign
    // file stays unconvertible. Without previewParams they are 0.
    if (key.comesFrom(FileKey::OrganisationDisk)) {
        const quint64 permissions = key.previewParams ? key.previewParams->orgFileAuth : 0;
        const auto may
            = [permissions](auto permission) { return KvoUtils::isHavePermission(permissions, permission); };
        share = saveToCloud = may(KvoUtils::ShareAndSave);
        download = may(KvoUtils::DownloadAndEdit);
        print = may(KvoUtils::Print);
        convert = may(KvoUtils::Convert) && !isForeign(key);
    }
    convert = convert && isConvertible(suffix);
    if (suffix == QLatin1String("egame"))
        share = saveToCloud = download = print = false; // its own button saves it
}
