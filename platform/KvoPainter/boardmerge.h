#pragma once

#include "boardedit.h"

class BoardDocument;
struct BoardSnapshot;
struct EdbFile;

// Makes what a file holds of the same picture and the board doesn't, at its place on the picture, however
// that was turned since.
QVector<BoardEdit> missingOn(const BoardSnapshot &board, const EdbFile &file);

// The same for all boards that show the same, however they came to it.
QByteArray fingerprintOf(const BoardDocument &board);

// What a board holds at some moment, as far as one can tell later whether any of it has gone since.
struct BoardAmount
{
    quint64 time = 0; // of the last thing written there; what came later doesn't count
    quint64 amount = 0;
};
BoardAmount amountOn(const BoardSnapshot &board, quint64 until = BoardLimits::Clock);

// What a former state held and the board doesn't any more. What is as long, or longer, stays as it is now.
void bringBack(BoardSnapshot &board, const BoardSnapshot &former);
