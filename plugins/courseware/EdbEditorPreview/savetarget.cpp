/*
 * Picks where a board's changes go by the kind of its file key, and falls back to the dialog.
 */
#include "savetarget.h"

SaveTarget saveTargetOf(const FileKey &key, quint64 fileId, bool mayReplaceSource)
{
    switch (key.kind) {
    case FileKey::LocalBoard:
        return SaveTarget::LocalFile;
    case FileKey::HomeworkFile:
        return key.homeworkFlag ? SaveTarget::Homework : SaveTarget::Dialog;
    case FileKey::CloudFile:
        // A file id of 0, a reference or a missing permission is each enough for the dialog.
        return fileId != 0 && key.sourceKind != FileKey::Reference && mayReplaceSource ? SaveTarget::CloudFile
                                                                                       : SaveTarget::Dialog;
    default:
        return SaveTarget::Dialog;
    }
}
