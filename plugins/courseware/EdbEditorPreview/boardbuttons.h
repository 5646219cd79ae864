#pragma once

#include "filekey.h"

// What the user may do with the board of an editor, beside what its key tells.
struct BoardRights
{
    bool canShare = false;
    bool isNewBoard = false;
    quint64 ownUid = 0;
};

bool mayShareBoard(const FileKey &key, bool allowOperate);
bool mayEditBoardFile(const FileKey &key, const BoardRights &rights);

// Which buttons its title bar has at all, beside the window's own.
enum class BoardTitle {
    LocalFile, // only the one that saves into the cloud
    Full,
    NameOnly,
};

BoardTitle boardTitleOf(const FileKey &key, const BoardRights &rights);

// The buttons around a board. Decided anew whenever a board is opened and editing begins or ends.
struct BoardButtons
{
    bool saveToCloud = false;
    bool share = false;
    bool download = false;
    bool titleLine = false; // between these and the window's own buttons
    bool edit = false; // or Save
    bool saveAs = false;
    bool cancel = false;

    static BoardButtons of(const FileKey &key, const BoardRights &rights, bool isEditing);
};
