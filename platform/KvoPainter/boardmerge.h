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
