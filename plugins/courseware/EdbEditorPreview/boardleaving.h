#pragma once

#include "savetarget.h"

// What becomes of a board when editing is cancelled or the window closes.
struct BoardLeaving
{
    enum Way { Cancel, Close };
    enum Answer { NotAsked, Yes, No, Dismissed };

    enum Save {
        Nothing,
        Here, // on this computer, done when the call returns
        InPlace, // written here, then sent to the cloud
        LastSave, // what was saved last is sent to the cloud, without later changes
        AskForPlace,
    };

    struct Board
    {
        SaveTarget target = SaveTarget::Dialog;
        bool isOthers = false; // shared or homework
        bool mayEdit = false;
        bool isModified = false;
        bool hasUnuploadedChanges = false; // saved, but on this computer only
        bool isUndecided = false; // whether they shall go there: they didn't arrive, or were found again
    };

    bool stays = false; // in edit mode, or open
    Save save = Nothing;
    bool goesBack = false; // to the board as it was saved last
    bool notifiesHost = false; // of saved homework

    static bool asks(const Board &board, Way way);
    static BoardLeaving decide(const Board &board, Way way, Answer answer);
};
