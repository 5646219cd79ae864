#pragma once

#include <QStringList>

struct BoardSnapshot;

// What a user wrote on pictures and could not save before their window closed. It stays on this computer
// until he opens the picture again.
namespace UnsavedBoards {

// The versions name the picture as it is now and as it was before: the board is found by any of them.
void keep(const QString &boardName, const QStringList &versions, BoardSnapshot board);
QByteArray find(const QString &boardName, const QString &version); // a board file; empty when there is none
QString pictureBelow(
    const QString &boardName, const QString &version); // its address, see KvoPainter::setSkinInfo()
void drop(const QString &boardName, const QString &version);

} // namespace UnsavedBoards
