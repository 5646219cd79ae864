/*
 * Pairs each kind of file with its suffix, the id of its failure text and the function that writes
 * it. The functions hold copies of the mode or colour, so they can run after the caller's own has
 * gone.
 */
#include "boardfiletype.h"

#include <KvoPainter/boardsnapshot.h>

BoardFileType BoardFileType::board(int imageMode)
{
    return {QStringLiteral(".edb"), "ID_BlackboardContent_SaveToEdbFailed",
        [=](const BoardSnapshot &board, const QString &path) {
            return board.saveBoardFile(path, imageMode);
        }};
}

BoardFileType BoardFileType::picture(const QColor &background)
{
    return {QStringLiteral(".png"), "ID_BlackboardContent_SaveToPNGFailed",
        [=](const BoardSnapshot &board, const QString &path) { return board.savePng(path, background); }};
}

BoardFileType BoardFileType::document(const QColor &background)
{
    return {QStringLiteral(".pdf"), "ID_BlackboardContent_SaveToPDFFailed",
        [=](const BoardSnapshot &board, const QString &path) { return board.savePdf(path, background); }};
}
