/*
 * Decides from a board's key and the user's rights which buttons stand around it, and whether it
 * may be shared or edited at all. Nothing here keeps state: BoardButtons::of() builds on
 * mayEditBoardFile() and boardTitleOf(), and these on the small tests of the key. For files of an
 * organisation's disk the permissions in their preview parameters count as well.
 */
#include "boardbuttons.h"

#include <KvoUtils/kvoutils.h>

namespace {

bool isOfOrganisation(const FileKey &key)
{
    return key.comesFrom(FileKey::OrganisationDisk);
}

bool isPermitted(const FileKey &key, KvoUtils::OrgFileAuthInfo permission)
{
    // A key without preview parameters permits nothing.
    return key.previewParams && KvoUtils::isHavePermission(key.previewParams->orgFileAuth, permission);
}

bool maySaveToOwnDisk(const FileKey &key)
{
    if (isOfOrganisation(key))
        return isPermitted(key, KvoUtils::ShareAndSave);
    return !key.comesFrom(FileKey::OwnDisk) && key.sourceKind != FileKey::LessonPackage; // it lies there
}

} // namespace

bool mayShareBoard(const FileKey &key, bool allowOperate)
{
    if (!isOfOrganisation(key))
        return allowOperate;
    return isPermitted(key, KvoUtils::ShareAndSave) || isPermitted(key, KvoUtils::DownloadAndEdit);
}

bool mayEditBoardFile(const FileKey &key, const BoardRights &rights)
{
    if (key.sourceKind == FileKey::MavoDesk || key.kind == FileKey::AppendixFile)
        return false;
    // A file that is already on an organisation's disk needs both the permission and the user as
    // its owner. A new board there goes by the general rule below.
    if (isOfOrganisation(key) && !rights.isNewBoard)
        return isPermitted(key, KvoUtils::DownloadAndEdit) && key.fileOwnerUid == rights.ownUid;
    return rights.canShare || key.isClassFile || key.kind == FileKey::LocalBoard;
}

BoardTitle boardTitleOf(const FileKey &key, const BoardRights &rights)
{
    if (key.kind == FileKey::LocalBoard)
        return BoardTitle::LocalFile;
    return rights.canShare || key.isClassFile ? BoardTitle::Full : BoardTitle::NameOnly;
}

BoardButtons BoardButtons::of(const FileKey &key, const BoardRights &rights, bool isEditing)
{
    BoardButtons shown;
    if (key.sourceKind == FileKey::MavoDesk)
        return shown;

    shown.edit = mayEditBoardFile(key, rights);
    shown.saveAs = shown.edit && (isEditing || isOfOrganisation(key));
    shown.cancel = isEditing && !rights.isNewBoard;
    if (isEditing)
        return shown;

    const BoardTitle title = boardTitleOf(key, rights);
    shown.titleLine = title != BoardTitle::NameOnly;
    shown.saveToCloud
        = title == BoardTitle::LocalFile || (title == BoardTitle::Full && maySaveToOwnDisk(key));
    // An organisation's file that permits DownloadAndEdit but not ShareAndSave gets the download
    // button here, and neither share nor saveToCloud.
    if (title == BoardTitle::Full) {
        shown.share = !isOfOrganisation(key) || isPermitted(key, KvoUtils::ShareAndSave);
        shown.download = !isOfOrganisation(key) || isPermitted(key, KvoUtils::DownloadAndEdit);
    }
    return shown;
}
