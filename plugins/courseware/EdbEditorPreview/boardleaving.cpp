/*
 * Works out, without touching the board, whether leaving it needs a question and what follows from
 * the answer.
 */
#include "boardleaving.h"

bool BoardLeaving::asks(const Board &board, Way way)
{
    if (way == Cancel)
        return board.mayEdit && board.isModified;
    return board.isModified || (board.isUndecided && board.hasUnuploadedChanges);
}

BoardLeaving BoardLeaving::decide(const Board &board, Way way, Answer answer)
{
    BoardLeaving leaving;
    if (way == Cancel && !board.mayEdit)
        return leaving;

    const bool isHomework = board.target == SaveTarget::Homework;
    const bool isDecided = board.hasUnuploadedChanges && !board.isUndecided;
    // The host hears of homework when it is saved now or was saved before without doubt.
    leaving.notifiesHost = way == Close && isHomework && (answer == Yes || isDecided);

    switch (answer) {
    case Dismissed:
        leaving.stays = way == Close || board.isOthers;
        leaving.notifiesHost = false;
        break;
    case No:
        leaving.goesBack = way == Cancel;
        // No refuses the changes since the last save. That save itself was already meant for the
        // cloud and is still sent.
        if (board.target == SaveTarget::CloudFile && isDecided)
            leaving.save = LastSave;
        break;
    case NotAsked:
        if (!isDecided || isHomework)
            break; // closing will ask
        // Changes that were saved for the cloud but haven't arrived are sent without a question,
        // as after a Yes.
        Q_FALLTHROUGH();
    case Yes:
        if (board.target == SaveTarget::CloudFile)
            leaving.save = InPlace;
        else
            leaving.save = board.target == SaveTarget::Dialog ? AskForPlace : Here;
        break;
    }
    return leaving;
}
